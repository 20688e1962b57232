#include "platform/overlay_window.h"

#include "platform/asked_window.h"
#include "platform/compositor.h"
#include "platform/frame_block.h"
#include "platform/frame_memory.h"
#include "platform/frame_pace.h"
#include "platform/pointer.h"
#include "platform/stacking.h"
#include "platform/tray_notice.h"
#include "platform/x11.h"

#include <xcb/shape.h>
#include <QDBusConnection>
#include <QExposeEvent>
#include <QGuiApplication>
#include <QRegion>
#include <QTimer>
#include <QWindow>
#include <algorithm>
#include <array>
#include <bit>
#include <cstdio>

namespace {

// What the overlay shows.
struct ShownFrame {
    std::shared_ptr<FrameBlock> block;  // null at first
    int width = 0;
    int height = 0;

    PixelBox whole() const { return {0, 0, width, height}; }
    const uint32_t* row(int y) const { return block->pixels() + static_cast<size_t>(y) * static_cast<size_t>(width); }
};

constexpr uint16_t size16(int value) {
    return static_cast<uint16_t>(value);
}

constexpr int16_t place16(int value) {
    return static_cast<int16_t>(value);
}

// Through the socket: whole rows, as many as one request holds.
void send_rows(const ShownFrame& frame, xcb_window_t window, xcb_gcontext_t gc, int first, int end) {
    xcb_connection_t* x = x_events();
    const uint32_t row_bytes = static_cast<uint32_t>(frame.width) * 4;
    const int most = std::max(static_cast<int>((xcb_get_maximum_request_length(x) * 4 - 64) / row_bytes), 1);
    for (int y = first; y < end; y += most) {
        const int rows = std::min(most, end - y);
        xcb_put_image(x, XCB_IMAGE_FORMAT_Z_PIXMAP, window, gc, size16(frame.width), size16(rows), 0, place16(y), 0, 32,
                      row_bytes * static_cast<uint32_t>(rows), reinterpret_cast<const uint8_t*>(frame.row(y)));
    }
}

void put_frame(const ShownFrame& frame, xcb_window_t window, xcb_gcontext_t gc, std::span<const PixelBox> parts) {
    xcb_connection_t* x = x_events();
    const xcb_shm_seg_t segment = frame.block->segment();
    int first = frame.height;
    int end = 0;
    for (const PixelBox& part : parts) {
        const PixelBox box{std::max(part.x0, 0), std::max(part.y0, 0), std::min(part.x1, frame.width),
                           std::min(part.y1, frame.height)};
        if (box.empty()) continue;
        first = std::min(first, box.y0);
        end = std::max(end, box.y1);
        if (segment == 0) continue;
        xcb_shm_put_image(x, window, gc, size16(frame.width), size16(frame.height), size16(box.x0), size16(box.y0),
                          size16(box.x1 - box.x0), size16(box.y1 - box.y0), place16(box.x0), place16(box.y0), 32,
                          XCB_IMAGE_FORMAT_Z_PIXMAP, 0, segment, 0);
    }
    if (segment == 0) send_rows(frame, window, gc, first, end);
    xcb_flush(x);
}

// Where a part of the frame holds anything at all, in tiles of 8 x 8 px; one word a row.
class InkMap {
public:
    static constexpr int tile = 8;
    static constexpr int tiles = 32;

    // Starts at the given corner. Ink reaches a tile further than drawn: figures move between two frames. The middle,
    // where the pointer is, always counts: a click may be wanted in an empty sky.
    InkMap(const ShownFrame& frame, int left, int top) : left_(left), top_(top) {
        std::array<uint32_t, tiles> drawn{};
        drawn[tiles / 2] = 1u << (tiles / 2);
        const int bottom = std::min(top + tile * tiles, frame.height);
        const int right = std::min(left + tile * tiles, frame.width);
        for (int y = std::max(top, 0); y < bottom; ++y) {
            uint32_t& bits = drawn[static_cast<size_t>((y - top) / tile)];
            const uint32_t* pixels = frame.row(y);
            for (int x = std::max(left, 0); x < right; ++x)
                if (pixels[x] != 0) bits |= 1u << ((x - left) / tile);
        }
        for (size_t i = 0; i < drawn.size(); ++i) {
            const uint32_t near = drawn[i] | (i > 0 ? drawn[i - 1] : 0) | (i + 1 < drawn.size() ? drawn[i + 1] : 0);
            rows_[i] = near | near << 1 | near >> 1;
        }
    }

    QRegion region() const {
        QRegion region;
        for (int row = 0; row < tiles; ++row) {
            uint64_t bits = rows_[static_cast<size_t>(row)];
            while (bits != 0) {
                const int first = std::countr_zero(bits);
                const int count = std::countr_one(bits >> first);
                bits &= ~(((uint64_t{1} << count) - 1) << first);
                region += QRect(left_ + first * tile, top_ + row * tile, count * tile, tile);
            }
        }
        return region;
    }

private:
    int left_;
    int top_;
    std::array<uint32_t, tiles> rows_{};
};

// 0 = another window manager.
int mutter_version() {
    XProperty version(window_manager(), "_MUTTER_VERSION");
    return std::atoi(std::string(version.text()).c_str());
}

// Sway, labwc and others of their kind show every window at full strength.
bool compositor_ignores_opacity() {
    XProperty name(window_manager(), "_NET_WM_NAME");
    return name.text() == "wlroots wm";
}

// Rounded up: what is there at all still takes clicks.
uint32_t faded(uint32_t pixel, uint32_t opacity) {
    if (pixel == 0) return 0;
    uint32_t result = 0;
    for (int shift = 0; shift < 32; shift += 8) result |= ((pixel >> shift & 255) * opacity + 254) / 255 << shift;
    return result;
}

// Whether this compositor of Wayland is one that never takes a window's clicks for another.
bool knows_whose_clicks() {
    if (x_queries() == nullptr) return false;
    constexpr uint32_t xwayland_24_1 = 12401000;
    constexpr int mutter_45 = 45;
    if (const int version = mutter_version(); version > 0) return version >= mutter_45;
    return xcb_get_setup(x_queries())->release_number >= xwayland_24_1;
}

// In a Wayland session the X server hears of the pointer only over the windows of X11 programs. When it moves where
// none of them takes it, the compositor doesn't know what this window leaves free: it gives us the clicks for all
// others.
class ClickThief {
public:
    bool caught(const PointerState& pointer) {
        if (!suspected_) return false;
        const bool moved = std::exchange(x_, pointer.x) != pointer.x || std::exchange(y_, pointer.y) != pointer.y;
        if (pointer.on_window) moves_ = 0;
        if (moved && !pointer.on_window) ++moves_;
        constexpr int leaving = 3;  // a window
        return moves_ > leaving;
    }

private:
    bool suspected_ = pointer_hides() && !knows_whose_clicks();
    int x_ = 0;
    int y_ = 0;
    int moves_ = 0;
};

constexpr int click_reach = InkMap::tile * InkMap::tiles / 2;

QRegion region_of(std::span<const PixelBox> boxes) {
    QRegion region;
    for (const PixelBox& box : boxes) region += QRect(box.x0, box.y0, box.x1 - box.x0, box.y1 - box.y0);
    return region;
}

std::vector<xcb_rectangle_t> boxes_of(const QRegion& region) {
    std::vector<xcb_rectangle_t> boxes;
    for (const QRect& box : region)
        boxes.push_back({place16(box.x()), place16(box.y()), size16(box.width()), size16(box.height())});
    return boxes;
}

class Overlay : public OverlayWindow, private QWindow {
public:
    Overlay(std::string_view title, std::function<void(const OverlayEvent&)> handler) : handler_(std::move(handler)) {
        QSurfaceFormat format = QSurfaceFormat::defaultFormat();
        format.setAlphaBufferSize(8);
        setFormat(format);
        setTitle(QString::fromUtf8(title));
        setFlags(Qt::Tool | Qt::FramelessWindowHint | Qt::BypassWindowManagerHint | Qt::WindowStaysOnTopHint |
                 Qt::WindowDoesNotAcceptFocus);
        setCursor(Qt::PointingHandCursor);
        QWindow::create();
        xcb_connection_t* x = x_events();
        if (x == nullptr) return;
        window_ = static_cast<xcb_window_t>(winId());
        const uint32_t transparent = 0;
        xcb_change_window_attributes(x, window_, XCB_CW_BACK_PIXEL, &transparent);
        gc_ = xcb_generate_id(x);
        xcb_create_gc(x, gc_, window_, 0, nullptr);
        // Compositors give other windows shadows, blur or transitions. Some of Wayland's give docks the keyboard, and
        // docks of GNOME's shell that dodge windows hide from them.
        std::array types{x_atom("_NET_WM_WINDOW_TYPE_DOCK"), x_atom("_NET_WM_WINDOW_TYPE_NOTIFICATION")};
        if (mutter_version() > 0) std::ranges::reverse(types);
        xcb_change_property(x, XCB_PROP_MODE_REPLACE, window_, x_atom("_NET_WM_WINDOW_TYPE"), XCB_ATOM_ATOM, 32,
                            pointer_hides() ? 2 : 1, types.data());
        // Who lets picom blur what lies behind panels leaves out windows that draw their own shadow.
        const std::array<uint32_t, 4> no_shadow{};
        xcb_change_property(x, XCB_PROP_MODE_REPLACE, window_, x_atom("_GTK_FRAME_EXTENTS"), XCB_ATOM_CARDINAL, 32,
                            no_shadow.size(), no_shadow.data());
        take_clicks({});
        stacking_.emplace(window_);
        if (x_has(xcb_sync_id)) pace_.emplace(window_);
        compositor_.emplace([this] { show_or_hide(); });
        last_frame_.setSingleShot(true);
        last_frame_.callOnTimeout([this] { send_frame(std::array{frame_.whole()}); });
        missed_.setSingleShot(true);
        missed_.callOnTimeout([this] { miss_compositor(); });
        if (pointer_hides()) lose_title_bars();
    }

    void place(const PixelBox& area) override {
        if (window_ == 0) return;
        setGeometry(area.x0, area.y0, area.x1 - area.x0, area.y1 - area.y0);
        if (pointer_hides()) repeat_place();
        placed_ = true;
        cut_out();
        show_or_hide();
    }

    bool can_be_seen() const override { return can_be_seen_; }

    void set_empty(bool empty) override {
        if (std::exchange(empty_, empty) == empty) return;
        show_or_hide();
    }

    void stay_on_top() override {
        if (isVisible()) stacking_->raise();
    }

    void set_interactive(bool interactive) override {
        interactive_ = interactive;
        if (interactive)
            take_clicks_near_pointer();
        else
            take_clicks({});
    }

    void leave_free(std::span<const PixelBox> covered, std::span<const PixelBox> others_clicks) override {
        others_clicks_ = region_of(others_clicks);
        taskbars_ = region_of(covered);
        cut_out();
    }

    void lie_behind(std::span<const PixelBox> panel) override {
        panel_ = region_of(panel);
        cut_out();
    }

    void wait_for_pointer_at(std::span<const PixelBox> figures) override {
        figures_ = region_of(figures);
        if (!interactive_) take_clicks({});
    }

    bool ready() const override { return !pace_ || pace_->ready(); }

    void present(const Picture& picture, std::span<const PixelBox> changed, uint8_t opacity) override {
        if (window_ == 0 || picture.width <= 0 || picture.height <= 0) return;
        const bool same_size = picture.width == frame_.width && picture.height == frame_.height;
        frame_ = {frame_block(picture.pixels.data()), picture.width, picture.height};
        PixelBox all = frame_.whole();
        const bool fades = fades_itself_ && opacity != 255;
        if (fades)
            fade(picture, same_size ? changed : std::span(&all, 1), opacity);
        else if (!frame_.block)
            copy_.assign(picture.pixels.begin(), picture.pixels.end());
        if (fades || !frame_.block) frame_.block = frame_block(copy_.data());
        if (same_size && one_box_) {
            const QRect box = region_of(changed).boundingRect();
            all = {box.x(), box.y(), box.x() + box.width(), box.y() + box.height()};
        }
        send_frame(same_size && !one_box_ ? changed : std::span(&all, 1));
        // GNOME misses a frame now and then. Nothing would follow the last one before a pause, and snow would stand
        // still on the screen, even over a film: it is sent once more.
        constexpr int pause_ms = 500;
        last_frame_.start(pause_ms);
        set_opacity(fades ? 255 : opacity);
        const PointerState pointer = pointer_state();
        compositor_->look_for_overview(pointer.on_shell);
        if (!steals_clicks_ && thief_.caught(pointer)) {
            steals_clicks_ = true;
            show_or_hide();
        }
    }

protected:
    bool event(QEvent* event) override {
        switch (event->type()) {
            case QEvent::Expose:
                if (isExposed()) send_frame(std::array{frame_.whole()});
                return true;
            case QEvent::MouseMove:
            case QEvent::MouseButtonPress:
            case QEvent::MouseButtonRelease: {
                mouse(static_cast<const QMouseEvent&>(*event));
                return true;
            }
            case QEvent::Wheel: {
                const auto& wheel = static_cast<const QWheelEvent&>(*event);
                const QPoint turn = wheel.angleDelta();
                const bool alt = wheel.modifiers().testFlag(Qt::AltModifier);  // turns the wheel sideways
                const float notches = static_cast<float>(alt ? turn.x() : turn.y()) / 120.0f;
                if (notches != 0) send(OverlayEventKind::Wheel, wheel.position(), wheel.modifiers(), notches);
                return true;
            }
            case QEvent::Leave: {
                // The last news for a while: tells that the pointer isn't over a figure any more.
                const PointerState pointer = pointer_state();
                const QPointF place(pointer.x - x(), pointer.y - y());
                if (interactive_) take_clicks_near_pointer();
                send(OverlayEventKind::Move, place, QGuiApplication::keyboardModifiers());
                return true;
            }
            case QEvent::Move:
            case QEvent::Resize:
                cut_out();
                return QWindow::event(event);
            case QEvent::Hide:
                if (std::exchange(left_down_, false)) send(OverlayEventKind::GrabLost, {}, {});
                return QWindow::event(event);
            default:
                return QWindow::event(event);
        }
    }

private:
    void mouse(const QMouseEvent& event) {
        const QPointF place = event.position();
        if (event.type() != QEvent::MouseMove) forget_pointer_state();
        if (event.type() == QEvent::MouseMove) {
            const QPointF way = place - click_centre_;
            if (interactive_ && std::max(std::abs(way.x()), std::abs(way.y())) > click_reach / 2.0)
                take_clicks_near_pointer();
            send(OverlayEventKind::Move, place, event.modifiers());
        } else if (event.button() == Qt::LeftButton) {
            left_down_ = event.type() == QEvent::MouseButtonPress;
            if (interactive_) take_clicks_near_pointer();
            send(left_down_ ? OverlayEventKind::LeftDown : OverlayEventKind::LeftUp, place, event.modifiers());
        } else if (event.button() == Qt::RightButton && event.type() == QEvent::MouseButtonPress) {
            send(OverlayEventKind::RightDown, place, event.modifiers());
        }
    }

    void send(OverlayEventKind kind, QPointF place, Qt::KeyboardModifiers held, float notches = 0) {
        handler_(
            {kind, static_cast<int>(place.x()), static_cast<int>(place.y()), notches, held.testFlag(Qt::AltModifier)});
    }

    void show_or_hide() {
        if (!placed_) return;
        const bool composited = compositor_->composes();
        if (steals_clicks_) {
            complain("this Wayland session would lose all clicks, so nothing is drawn; an X11 session lets them pass",
                     "Quillaby has to hide here",
                     "This Wayland session would lose your clicks. I'll be back when you log in to an X11 session.");
        } else if (composited) {
            missed_.stop();
        } else {
            constexpr int patience_ms = 5000;  // while a desktop starts, it may come after us
            missed_.start(patience_ms);
        }
        one_box_ = compositor_wants_one_box();
        const bool could_be_seen = std::exchange(can_be_seen_, composited && !steals_clicks_);
        const bool shown = can_be_seen_ && !empty_;
        // A restarted xfwm4 knows nothing of windows that were hidden then: it has to hear of this one again.
        if (shown && compositor_->is_new() && !isVisible())
            xcb_reparent_window(x_events(), window_, x_root(), place16(x()), place16(y()));
        setVisible(shown);
        stay_on_top();
        if (can_be_seen_ && !could_be_seen) handler_({.kind = OverlayEventKind::CanBeSeen});
    }

    void fade(const Picture& picture, std::span<const PixelBox> parts, uint8_t opacity) {
        copy_.resize(picture.pixels.size());
        for (const PixelBox& part : parts) {
            for (int y = part.y0; y < part.y1; ++y) {
                const int row = y * picture.width;
                for (auto i = static_cast<size_t>(row + part.x0); i < static_cast<size_t>(row + part.x1); ++i)
                    copy_[i] = faded(picture.pixels[i], opacity);
            }
        }
    }

    void send_frame(std::span<const PixelBox> parts) {
        if (!isVisible() || !frame_.block || parts.empty()) return;
        put_frame(frame_, window_, gc_, parts);
        if (pace_) pace_->sent();
    }

    // In Wayland sessions KWin has places at the screen's scale. When only that changes, the X server has no news of
    // this window, and KWin goes on with its old size.
    void repeat_place() {
        union {
            char whole[32] = {};
            xcb_configure_notify_event_t place;
        } event;
        event.place.response_type = XCB_CONFIGURE_NOTIFY;
        event.place.event = event.place.window = window_;
        event.place.x = place16(x());
        event.place.y = place16(y());
        event.place.width = size16(width());
        event.place.height = size16(height());
        event.place.override_redirect = 1;
        xcb_send_event(x_events(), 0, window_, XCB_EVENT_MASK_STRUCTURE_NOTIFY, event.whole);
        xcb_flush(x_events());
    }

    // When its settings change, KWin may give every window a new title bar, even this one, which loses it only by being
    // shown anew.
    void lose_title_bars() {
        constexpr int patience_ms = 1000;  // until KWin has done so
        show_anew_.setSingleShot(true);
        show_anew_.setInterval(patience_ms);
        show_anew_.callOnTimeout([this] {
            hide();
            show_or_hide();
        });
        struct News {
            const char* path;
            const char* interface;
            const char* signal;
        };
        for (const News& news :
             {News{"/KWin", "org.kde.KWin", "reloadConfig"}, News{"/kwinrc", "org.kde.kconfig.notify", "ConfigChanged"},
              News{"/KDEPlatformTheme", "org.kde.KDEPlatformTheme", "refreshFonts"}}) {
            QDBusConnection::sessionBus().connect({}, news.path, news.interface, news.signal, &show_anew_,
                                                  SLOT(start()));
        }
    }

    void miss_compositor() {
        if (compositor_->pauses() || compositor_->composes()) return;
        complain("the desktop runs no compositor; nothing is drawn until one is there, like picom",
                 "Quillaby needs a compositor",
                 "This desktop can't show transparent windows yet. Switch compositing on, or start picom.");
    }

    // Each thing once.
    void complain(const char* reason, const char* title, const char* text) {
        if (std::exchange(complaint_, title) == title) return;
        std::fprintf(stderr, "quillaby: %s\n", reason);
        show_tray_notice(title, text);
    }

    void set_opacity(uint8_t opacity) {
        if (opacity == opacity_) return;
        opacity_ = opacity;
        const uint32_t value = opacity * 0x01010101u;
        xcb_change_property(x_events(), XCB_PROP_MODE_REPLACE, window_, x_atom("_NET_WM_WINDOW_OPACITY"),
                            XCB_ATOM_CARDINAL, 32, 1, &value);
        xcb_flush(x_events());
    }

    // Clicks count where something is drawn. Only the surroundings of the pointer are looked at; they go along with it.
    // What other programs drag is dropped on what lies below. What we drag may need the whole screen.
    void take_clicks_near_pointer() {
        const PointerState pointer = pointer_state();
        if (pointer.on_shell || (pointer.left_down && !left_down_)) return take_clicks({});
        click_centre_ = {pointer.x - x(), pointer.y - y()};
        if (pointer.left_down && held_mouse_strays_) return take_clicks_at(QRect(QPoint(), size()));
        const QPoint corner = click_centre_ - QPoint(click_reach, click_reach);
        if (frame_.block) take_clicks(InkMap(frame_, corner.x(), corner.y()).region());
    }

    void take_clicks(const QRegion& wanted) {
        take_clicks_at((wanted + figures_) - (others_clicks_ + panel_).translated(-position()));
    }

    void take_clicks_at(const QRegion& area) {
        if (window_ == 0 || clicks_ == area) return;
        const std::vector<xcb_rectangle_t> boxes = boxes_of(area);
        xcb_shape_rectangles(x_events(), XCB_SHAPE_SO_SET, XCB_SHAPE_SK_INPUT, XCB_CLIP_ORDERING_YX_BANDED, window_, 0,
                             0, static_cast<uint32_t>(boxes.size()), boxes.data());
        xcb_flush(x_events());
        clicks_ = area;
    }

    // What lies in front is left out by drawing nothing there. Compositors see a plain window: some go on with its last
    // shape, show what lies outside of it, or tear the desktop where its parts meet.
    void cut_out() {
        const QRegion seen = QRegion(QRect(QPoint(), size())) - (taskbars_ + panel_).translated(-position());
        if (window_ == 0 || seen == seen_) return;
        const std::vector<xcb_rectangle_t> boxes = boxes_of(seen);
        xcb_set_clip_rectangles(x_events(), XCB_CLIP_ORDERING_YX_BANDED, gc_, 0, 0, static_cast<uint32_t>(boxes.size()),
                                boxes.data());
        constexpr uint8_t expose = 1;  // the frame is drawn again
        for (const xcb_rectangle_t& box : boxes_of(seen ^ seen_))
            xcb_clear_area(x_events(), expose, window_, box.x, box.y, box.width, box.height);
        xcb_flush(x_events());
        seen_ = seen;
    }

    std::function<void(const OverlayEvent&)> handler_;
    ShownFrame frame_;
    FramePixels copy_;  // of a picture that the X server can't read, or that is faded here
    std::optional<AboveClients> stacking_;
    std::optional<FramePace> pace_;
    std::optional<Compositor> compositor_;
    xcb_window_t window_ = 0;
    xcb_gcontext_t gc_ = 0;
    std::optional<QRegion> clicks_;  // input shape as last set
    QRegion figures_;
    QRegion others_clicks_;  // this and the next two on the virtual screen
    QRegion taskbars_;
    QRegion panel_;
    QRegion seen_;
    QPoint click_centre_;
    uint8_t opacity_ = 255;
    bool placed_ = false;
    bool can_be_seen_ = false;
    bool empty_ = false;
    bool interactive_ = false;
    bool left_down_ = false;
    // Sway gives a held mouse to whatever takes clicks where it is. GNOME doesn't, and once this window has taken the
    // clicks of the whole screen, those for programs of Wayland go on coming here.
    const bool held_mouse_strays_ = pointer_hides() && mutter_version() == 0;
    const bool fades_itself_ = pointer_hides() && compositor_ignores_opacity();
    bool one_box_ = false;  // around all changes
    ClickThief thief_;
    bool steals_clicks_ = false;
    std::string_view complaint_;  // title of the last one
    QTimer last_frame_;           // runs out when no other has followed
    QTimer missed_;               // runs out when no compositor has come
    QTimer show_anew_;            // after a change of KWin's settings
};

}  // namespace

std::unique_ptr<OverlayWindow> create_overlay_window(std::string_view title,
                                                     std::function<void(const OverlayEvent&)> handler) {
    return std::make_unique<Overlay>(title, std::move(handler));
}
