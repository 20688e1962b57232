// KWin runs this while Quillaby does: it tells where all windows are, from the lowest to the topmost.

const soon = new QTimer();  // one move of a window brings many signals
soon.singleShot = true;
soon.interval = 8;
soon.timeout.connect(tell);

let peeks = false;  // at the desktop

function boxOf(place) {
    return [place.x, place.y, place.x + place.width, place.y + place.height];
}

function isShown(window) {
    const here = window.desktops.length === 0 || window.desktops.some(desktop => desktop.id === workspace.currentDesktop.id);
    const now = window.activities.length === 0 || window.activities.includes(workspace.currentActivity);
    return here && now && !window.minimized && !window.hidden;
}

// Or a notification, a terminal that drops down, a keyboard: nothing may lie on what the user wants to read and click.
function isMenu(window) {
    const aboveAll = window.normalWindow && window.skipTaskbar && !window.transient && (window.active || window.keepAbove);
    return aboveAll || window.popupWindow || window.appletPopup || window.notification || window.criticalNotification;
}

function isProgram(window) {
    return (window.normalWindow || window.dialog) && !isMenu(window) && (!window.skipTaskbar || window.transient);
}

function tell() {
    const shown = workspace.stackingOrder.filter(isShown);
    const windows = shown.filter(window => isProgram(window) && !peeks).map(window => ({
        id: parseInt(String(window.internalId).replace(/[^0-9a-f]/g, "").slice(0, 13), 16),
        box: boxOf(window.frameGeometry),
        active: window.active,
        fullscreen: window.fullScreen,
        process: window.pid,
        program: String(window.resourceClass),
        title: window.caption,
    }));
    const screens = workspace.screens.map(screen =>
        boxOf(workspace.clientArea(KWin.MaximizeArea, screen, workspace.currentDesktop)));
    const boxesOf = kind => shown.filter(kind).map(window => boxOf(window.frameGeometry));
    const desktop = {
        width: workspace.virtualScreenSize.width, windows: windows, workAreas: screens,
        docks: boxesOf(window => window.dock && window.managed), menus: boxesOf(isMenu),
    };
    callDBus("quillaby.Windows", "/", "quillaby.Windows", "Tell", JSON.stringify(desktop));
}

function tellSoon() {
    if (!soon.active) soon.start();
}

// The windows that a peek at the desktop hides don't say so themselves.
function seeWhetherPeeks() {
    callDBus("org.kde.KWin", "/KWin", "org.freedesktop.DBus.Properties", "Get", "org.kde.KWin", "showingDesktop", now => {
        if (peeks !== now) tellSoon();
        peeks = now;
    });
}

// Quillaby unloads this when it ends, but not when it was killed.
function endWithoutQuillaby() {
    callDBus("org.freedesktop.DBus", "/", "org.freedesktop.DBus", "NameHasOwner", "quillaby.Windows", runs => {
        if (!runs) callDBus("org.kde.KWin", "/Scripting", "org.kde.kwin.Scripting", "unloadScript", "quillaby");
    });
}

// Not every release has all of these signals.
function follow(window) {
    for (const change of [window.frameGeometryChanged, window.stackingOrderChanged, window.hiddenChanged,
                          window.minimizedChanged, window.fullScreenChanged, window.desktopsChanged,
                          window.activitiesChanged, window.captionChanged])
        change?.connect(tellSoon);
    window.hiddenByShowDesktopChanged?.connect(seeWhetherPeeks);
}

workspace.stackingOrder.forEach(follow);
workspace.windowAdded.connect(follow);
workspace.windowRemoved.connect(endWithoutQuillaby);
for (const change of [workspace.windowAdded, workspace.windowRemoved, workspace.windowActivated,
                      workspace.currentDesktopChanged, workspace.currentActivityChanged, workspace.screensChanged,
                      workspace.virtualScreenSizeChanged])
    change.connect(tellSoon);
tell();
seeWhetherPeeks();
