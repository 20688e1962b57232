import Gio from 'gi://Gio';
import GLib from 'gi://GLib';
import Meta from 'gi://Meta';
import * as Main from 'resource:///org/gnome/shell/ui/main.js';

const programTypes = [Meta.WindowType.NORMAL, Meta.WindowType.DIALOG, Meta.WindowType.MODAL_DIALOG];

function allWindows() {
    return global.get_window_actors().map(actor => actor.meta_window);
}

function boxOf(actor) {
    const {origin, size} = actor.get_transformed_extents();
    return [origin.x, origin.y, origin.x + size.width, origin.y + size.height];
}

// These lie below what X11 programs place themselves: Quillaby has to leave them free.
function notifications() {
    const tray = Main.messageTray;
    if (!tray.visible) return [];
    const [left, top, right, bottom] = boxOf(tray._bannerBin);
    return [[left, Math.max(top, tray.y), right, bottom]];  // it slides in from behind the panel
}

// So do docks, as far as they have slid in: Dash to Dock's and Ubuntu's, which can have one on each monitor.
function docks() {
    return Main.uiGroup.get_children()
        .filter(({name, mapped}) => name === 'dashtodockContainer' && mapped)
        .map(dock => boxOf(dock.first_child));
}

// Tells Quillaby, while it runs, where all windows are, from the lowest to the topmost.
export default class WindowsForQuillaby {
    enable() {
        this.watch = Gio.bus_watch_name(Gio.BusType.SESSION, 'quillaby.Windows', Gio.BusNameWatcherFlags.NONE,
            () => this.start(), () => this.stop());
    }

    disable() {
        this.stop();
        Gio.bus_unwatch_name(this.watch);
        this.send('');  // what it knows won't be true any more
    }

    start() {
        const soon = () => this.tellSoon();
        const follow = window => window.connectObject('position-changed', soon, 'size-changed', soon,
            'notify::minimized', soon, 'notify::fullscreen', soon, 'notify::title', soon, 'unmanaged', soon, this);
        allWindows().forEach(follow);
        global.display.connectObject('window-created', (_, window) => follow(window), 'restacked', soon,
            'notify::focus-window', soon, this);
        global.workspace_manager.connectObject('active-workspace-changed', soon, 'showing-desktop-changed', soon, this);
        Main.layoutManager.connectObject('monitors-changed', soon, this);
        global.stage.connectObject('after-paint', () => this.followShell(), this);
        soon();
    }

    stop() {
        const sources = [global.display, global.workspace_manager, Main.layoutManager, global.stage, ...allWindows()];
        for (const source of sources) source.disconnectObject(this);
        if (this.later) global.compositor.get_laters().remove(this.later);
        this.later = null;
    }

    // Nothing tells of all that slides, and docks are made anew whenever their settings or the monitors change.
    followShell() {
        const shown = JSON.stringify([notifications(), docks()]);
        if (shown !== this.shown) this.tellSoon();
        this.shown = shown;
    }

    // One change brings many signals.
    tellSoon() {
        this.later ??= global.compositor.get_laters().add(Meta.LaterType.BEFORE_REDRAW, () => {
            this.later = null;
            this.tell();
            return GLib.SOURCE_REMOVE;
        });
    }

    tell() {
        const workspace = global.workspace_manager.get_active_workspace();
        const shown = allWindows().filter(window => programTypes.includes(window.window_type) &&
            window.showing_on_its_workspace() && window.located_on_workspace(workspace));
        const isProgram = window => !window.skip_taskbar || window.get_transient_for();
        const frameOf = window => {
            const {x, y, width, height} = window.get_frame_rect();
            return [x, y, x + width, y + height];
        };
        const windows = shown.filter(isProgram).map(window => ({
            id: window.get_id(), box: frameOf(window), active: window.has_focus(), fullscreen: window.is_fullscreen(),
            process: window.get_pid(), program: window.get_wm_class() ?? '', title: window.get_title() ?? '',
        }));
        // Terminals that drop down, keyboards on the screen.
        const aboveAll = shown.filter(window => !isProgram(window) && (window.has_focus() || window.is_above()));
        const menus = [...notifications(), ...aboveAll.map(frameOf)];
        this.send(JSON.stringify({width: global.screen_width, windows, docks: docks(), menus}));
    }

    send(desktop) {
        Gio.DBus.session.call('quillaby.Windows', '/', 'quillaby.Windows', 'Tell', new GLib.Variant('(s)', [desktop]),
            null, Gio.DBusCallFlags.NO_AUTO_START, -1, null, null);
    }
}
