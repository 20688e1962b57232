/*
 * Shows pictures handed in by a caller in a frameless, translucent Qt widget and turns mouse,
 * keys, composed text, timers and window changes into PanelInput values for one handler. The
 * handler is called directly from within Qt's events, so it may run in the middle of a call to the
 * panel. A new place of another size waits for the next picture, and present() then changes both
 * together. Meanwhile a short-lived helper has the X server paint that picture. The outline taken
 * from the picture serves twice: as the area reported to be covered, and as the window's mask
 * while nothing composites.
 */
#include "platform/panel_window.h"

#include "platform/asked_window.h"
#include "platform/compositor.h"
#include "platform/desktop.h"
#include "platform/hotkeys.h"
#include "platform/pointer.h"
#include "platform/x11.h"

#include <QCloseEvent>
#include <QGuiApplication>
#include <QInputMethod>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QPainter>
#include <QTimer>
#include <QWidget>
#include <QWindow>
#include <algorithm>
#include <array>
#include <chrono>
#include <optional>
#include <thread>
#include <utility>

namespace {

uint32_t modifiers_of(Qt::KeyboardModifiers held) {
    return (held & Qt::AltModifier ? KeyModifier::Alt : 0u) | (held & Qt::ControlModifier ? KeyModifier::Ctrl : 0u) |
           (held & Qt::ShiftModifier ? KeyModifier::Shift : 0u) | (held & Qt::MetaModifier ? KeyModifier::Win : 0u);
}

// A key that is held down with Alt, Win or Ctrl writes no letter; with Ctrl it may stand for a control character.
bool types_text(const QKeyEvent& event) {
    // Alt and Win rule out text even when Ctrl is held too. With Ctrl alone only text below a
    // space passes: Ctrl+A arrives as U+0001 and counts, while a Ctrl combination that yields "1"
    // doesn't. Empty text passes as well, but send_text() then has nothing to send.
    if ((event.modifiers() & (Qt::AltModifier | Qt::MetaModifier)) != 0) return false;
    return (event.modifiers() & Qt::ControlModifier) == 0 || event.text() < QChar(32);
}

constexpr uint32_t from_program = 1;  // who asks the window manager

// The kind is both the key by which set_timer() finds the timer and the event sent when it runs
// out.
struct Tick {
    PanelInputKind kind;
    QTimer timer{};
};

// Size and picture of a window change at different times, and one in the wrong size would flash up in between. So while
// this lives, the X server itself paints the picture as soon as the window has its size.
class ServerPicture {
public:
    // The pixmap has depth 32, and X accepts a background pixmap only of the window's own depth,
    // so a window of another depth is left alone.
    ServerPicture(WId window, const QImage& picture)
        : x_(x_events()), window_(static_cast<xcb_window_t>(window)), size_(picture.size()) {
        if (x_ == nullptr || picture.isNull() || !geometry_is([](const auto& now) { return now.depth == 32; })) return;
        const auto width = static_cast<uint16_t>(picture.width());
        const auto height = static_cast<uint16_t>(picture.height());
        const xcb_pixmap_t pixmap = xcb_generate_id(x_);
        const xcb_gcontext_t gc = xcb_generate_id(x_);
        xcb_create_pixmap(x_, 32, pixmap, window_, width, height);
        xcb_create_gc(x_, gc, pixmap, 0, nullptr);
        // One row a request keeps each request small, and no padding at the end of a QImage row
        // can slip into the data.
        for (int y = 0; y < height; ++y) {
            xcb_put_image(x_, XCB_IMAGE_FORMAT_Z_PIXMAP, pixmap, gc, width, 1, 0, static_cast<int16_t>(y), 0, 32,
                          width * 4u, picture.constScanLine(y));
        }
        // The server holds on to a pixmap that is a window's background, so our own name for it
        // can be freed right after.
        paint_background(XCB_CW_BACK_PIXMAP, pixmap);
        xcb_free_gc(x_, gc);
        xcb_free_pixmap(x_, pixmap);
    }
    ServerPicture(const ServerPicture&) = delete;
    ServerPicture& operator=(const ServerPicture&) = delete;
    // Back to a transparent background; otherwise the server would go on painting this old picture
    // wherever the window is exposed. present() keeps the object until its own repaint is done.
    ~ServerPicture() {
        if (x_ != nullptr) paint_background(XCB_CW_BACK_PIXEL, 0);
    }

    // The window manager takes a moment.
    bool window_gets_size() const {
        if (x_ == nullptr) return true;
        xcb_flush(x_);
        const auto arrived = [this](const auto& now) { return QSize(now.width, now.height) == size_; };
        // Asks up to 50 times with a pause of 1 ms after each miss, so the calling thread is held
        // up for about 50 ms plus the round trips at worst. False tells present() to insist.
        for (int ms = 0; ms < 50; ++ms) {
            if (geometry_is(arrived)) return true;
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return false;
    }

private:
    void paint_background(uint32_t kind, uint32_t value) const {
        // X reads the values in the order of their mask bits: the background comes before the
        // gravity. Forget makes the server drop the old contents on a resize and fill the window
        // with the background, which is what brings the new picture up.
        const std::array<uint32_t, 2> values{value, XCB_GRAVITY_BIT_FORGET};
        xcb_change_window_attributes(x_, window_, kind | XCB_CW_BIT_GRAVITY, values.data());
    }

    // A round trip to the server on each call. No reply counts as a failed test.
    template <typename Test>
    bool geometry_is(Test test) const {
        XAsked<xcb_get_geometry_reply> asked(x_, xcb_get_geometry(x_, window_));
        return asked.get() != nullptr && test(*asked.get());
    }

    xcb_connection_t* x_;
    xcb_window_t window_;
    QSize size_;
};

class PanelWidget final : public QWidget, public PanelWindow {
public:
    PanelWidget(std::string_view title, std::function<void(const PanelInput&)> handler)
        : QWidget(nullptr, Qt::Tool | Qt::FramelessWindowHint | Qt::WindowStaysOnTopHint | Qt::NoDropShadowWindowHint),
          handler_(std::move(handler)) {
        setWindowTitle(QString::fromUtf8(title));
        setAttribute(Qt::WA_TranslucentBackground);
        setAttribute(Qt::WA_QuitOnClose, false);
        setAttribute(Qt::WA_InputMethodEnabled);
        setMouseTracking(true);
        setFocusPolicy(Qt::StrongFocus);
        for (auto& [tick, timer] : timers_) {
            // The thumbnail timer repeats until it is stopped; the other two run out once for each
            // start.
            timer.setSingleShot(tick != PanelInputKind::ThumbnailTick);
            connect(&timer, &QTimer::timeout, this, [this, kind = tick] { send({.kind = kind}); });
        }
    }

    float scale() const override { return scale_from_dpi(display_dpi()); }

    void show(const PixelBox& area) override {
        appear_at(area, true);
        take_focus();
    }

    void place(const PixelBox& area) override { appear_at(area, false); }

    void raise() override { QWidget::raise(); }

    void step_aside(bool aside) override {
        // While the window is hidden, aside_ stays as it is and nothing is asked. Otherwise only a
        // change goes to the window manager.
        if (!isVisible() || std::exchange(aside_, aside) == aside) return;
        change_state(aside, "_NET_WM_STATE_BELOW");
        change_state(!aside, "_NET_WM_STATE_ABOVE");
    }

    void hide() override { QWidget::hide(); }

    void take_focus() override {
        activateWindow();
        setFocus();
    }

    // Only notes the wish. The keyboard is grabbed while the panel also has the focus, and again
    // whenever the focus comes back.
    void take_all_keys(bool on) override {
        wants_all_keys_ = on;
        follow_focus();
    }

    PixelBox area() const override {
        // A place that still waits for its picture counts already, so a caller sees what it asked
        // for last. The far edges are exclusive: 300 x 200 at (100, 50) gives {100, 50, 400, 250}.
        const QRect place = next_place_.value_or(geometry());
        return {place.x(), place.y(), place.x() + place.width(), place.y() + place.height()};
    }

    std::vector<PixelBox> covered() const override {
        std::vector<PixelBox> boxes;
        if (!isVisible() || isMinimized()) return boxes;
        // Some compositors of Wayland leave it where it is, and don't say so.
        const PixelBox place = AskedPlace(static_cast<xcb_window_t>(winId())).box();
        // solid_ is measured from the picture's corner and has to be moved to where the X server
        // says the window is.
        for (const QRect& box : solid_.translated(place.x0, place.y0))
            boxes.push_back({box.x(), box.y(), box.x() + box.width(), box.y() + box.height()});
        return boxes;
    }

    void present(const Picture& picture) override {
        // This image only borrows the caller's pixels. The copy below makes them ours, as
        // paintEvent() may need them long after this call.
        const QImage source(reinterpret_cast<const uchar*>(picture.pixels.data()), picture.width, picture.height,
                            static_cast<qsizetype>(picture.width) * 4, QImage::Format_ARGB32_Premultiplied);
        const bool same_size = picture_.size() == source.size();
        picture_ = source.copy();
        // Worked out only when the size changes: pictures of one size share the outline of the
        // first of them.
        if (!same_size) solid_ = QBitmap::fromImage(picture_.createAlphaMask(Qt::ThresholdDither | Qt::AvoidDither));
        std::optional<ServerPicture> resized;
        // Without a waiting place, a visible window keeps its corner and takes the picture's size.
        // With one, corner and size change together.
        if (next_place_ || (isVisible() && !same_size)) {
            // Must come before setGeometry(), so that the server has the picture when the new size
            // takes effect.
            resized.emplace(winId(), picture_);
            setGeometry(std::exchange(next_place_, std::nullopt).value_or(QRect(pos(), picture_.size())));
            if (!resized->window_gets_size()) insist_on_size();
            raise();
        } else if (size() != picture_.size()) {
            resize(picture_.size());
        }
        cut_shadow();
        repaint();
        // Sent last, when outline, place and picture agree, since the handler may ask for
        // covered() or area() at once.
        if (!same_size) send({.kind = PanelInputKind::Placed});
    }

    void set_timer(PanelInputKind tick, int ms) override {
        for (auto& [kind, timer] : timers_) {
            if (kind != tick) continue;
            // Every call drops the time that was left. Zero or less only stops the timer.
            timer.stop();
            if (ms > 0) timer.start(ms);
        }
    }

protected:
    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        // Replaces what is there, alpha included. Blending would let the old picture shine through
        // wherever the new one is transparent.
        painter.setCompositionMode(QPainter::CompositionMode_Source);
        painter.drawImage(0, 0, picture_);
    }

    void mouseMoveEvent(QMouseEvent* event) override { send_mouse(PanelInputKind::MouseMove, event); }

    void mousePressEvent(QMouseEvent* event) override {
        if (event->button() != Qt::LeftButton) return;
        // What an input method still puts together belongs to the box that the click may close.
        if (!composing_.empty()) QGuiApplication::inputMethod()->commit();
        // Kept for inputMethodQuery(), which names this point as the place of the text cursor.
        press_ = event->position().toPoint();
        forget_pointer_state();  // a finger comes from nowhere
        send_mouse(PanelInputKind::MouseDown, event);
    }

    void mouseReleaseEvent(QMouseEvent* event) override {
        if (event->button() == Qt::LeftButton) send_mouse(PanelInputKind::MouseUp, event);
    }

    void leaveEvent(QEvent*) override { send({.kind = PanelInputKind::MouseLeave}); }

    void keyPressEvent(QKeyEvent* event) override {
        const uint32_t modifiers = modifiers_of(event->modifiers());
        // A held key is reported once as a key, but its letter goes on repeating below: holding A
        // gives one Key and many Characters.
        if (!event->isAutoRepeat()) {
            send({.kind = PanelInputKind::Key,
                  .keysym = hotkey_keysym(event->nativeScanCode()),
                  .modifiers = modifiers});
        }
        if (event->matches(QKeySequence::Paste)) {
            // Character 22 is what Ctrl+V types by itself, so other paste shortcuts look the same
            // to the handler. The else keeps Ctrl+V from arriving twice.
            send_text(QString(QChar(22)));
        } else if (types_text(*event)) {
            send_text(event->text());
        }
    }

    void inputMethodEvent(QInputMethodEvent* event) override {
        // Finished text goes out before the news of what is still being composed. After a commit
        // that is usually empty, and the handler then hears of an empty string.
        send_text(event->commitString());
        const std::string composing = event->preeditString().toStdString();
        if (std::exchange(composing_, composing) != composing) {
            send({.kind = PanelInputKind::Composing, .text = composing});
        }
        event->accept();
    }

    // Suggestions of an input method open at the box that was clicked.
    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override {
        if (query == Qt::ImCursorRectangle) return QRect(press_, QSize(1, 16));
        return QWidget::inputMethodQuery(query);
    }

    // Qt would use up Tab to move the focus; refused here, it reaches keyPressEvent() like other
    // keys.
    bool focusNextPrevChild(bool) override { return false; }

    void moveEvent(QMoveEvent*) override { send({.kind = PanelInputKind::Placed}); }
    void showEvent(QShowEvent*) override { send({.kind = PanelInputKind::Placed}); }
    void hideEvent(QHideEvent*) override {
        // The next window shown starts without the "below" state, so a later step_aside(true) has
        // to count as a change.
        aside_ = false;
        send({.kind = PanelInputKind::Placed});
    }

    void focusInEvent(QFocusEvent*) override { follow_focus(); }
    void focusOutEvent(QFocusEvent*) override { follow_focus(); }

    void closeEvent(QCloseEvent* event) override {
        // Qt would hide the widget if the event were accepted. The handler decides what closing
        // means.
        event->ignore();
        send({.kind = PanelInputKind::Close});
    }

private:
    void appear_at(const PixelBox& area, bool with_focus) {
        const QRect place(area.x0, area.y0, area.x1 - area.x0, area.y1 - area.y0);
        // A visible window of 300 x 200 that is to become 300 x 260 stays untouched until
        // present() brings a picture. A mere move, or any place for a hidden window, takes effect
        // at once.
        if (isVisible() && place.size() != size()) {
            next_place_ = place;
            return;
        }
        next_place_.reset();
        setGeometry(place);
        if (!isVisible()) {
            // Creates the native window, without which windowHandle() would be null. The property
            // has to be set before the window is shown.
            winId();
            windowHandle()->setProperty("_q_showWithoutActivating", !with_focus);
            QWidget::show();
            belong_to_the_desktop();
        }
        raise();
    }

    // It would be black without a compositor.
    void cut_shadow() {
        // Runs after each picture and whenever compositor_ calls back, so the mask follows a
        // compositor that comes or goes.
        if (compositor_.composes()) {
            clearMask();
        } else {
            setMask(solid_);
        }
    }

    // With a new scale, GNOME tells windows sizes that it doesn't give them. When asked for such a size it sees nothing
    // to change, unless there was another one in between.
    void insist_on_size() {
        const QSize wanted = size();
        // For a panel of 300 x 200 this asks for 308 x 208 and then for 300 x 200 again.
        resize(wanted + QSize(8, 8));
        resize(wanted);
    }

    // Like the tray icon that opens it: on all workspaces and in no list of windows. The window manager hears this only
    // while the window is shown, and forgets it with the window.
    void belong_to_the_desktop() {
        constexpr uint32_t all_workspaces = 0xffffffff;
        ask_window_manager(static_cast<xcb_window_t>(winId()), "_NET_WM_DESKTOP", {all_workspaces, from_program});
        change_state(true, "_NET_WM_STATE_SKIP_TASKBAR", "_NET_WM_STATE_SKIP_PAGER");
    }

    void change_state(bool on, const char* state, const char* second = nullptr) {
        ask_window_manager(static_cast<xcb_window_t>(winId()), "_NET_WM_STATE",
                           {on ? 1u : 0u, x_atom(state), second == nullptr ? 0 : x_atom(second), from_program});
    }

    // Whoever goes on with another window gets the keyboard back.
    void follow_focus() {
        const bool take = wants_all_keys_ && hasFocus();
        // Grabs or releases only on a change, however often focus events and take_all_keys() lead
        // here.
        if (std::exchange(has_all_keys_, take) == take) return;
        if (take) {
            grabKeyboard();
        } else {
            releaseKeyboard();
        }
    }

    void send(const PanelInput& input) {
        if (handler_) handler_(input);
    }

    void send_mouse(PanelInputKind kind, const QMouseEvent* event) {
        const QPointF at = event->position();
        send({.kind = kind, .x = static_cast<float>(at.x()), .y = static_cast<float>(at.y())});
    }

    void send_text(const QString& text) {
        // Goes by whole code points: an emoji that QString keeps as two UTF-16 units arrives as
        // one Character.
        for (const char32_t character : text.toStdU32String()) {
            send({.kind = PanelInputKind::Character, .character = character});
        }
    }

    std::function<void(const PanelInput&)> handler_;
    QImage picture_;
    QRegion solid_;  // of the picture
    QPoint press_;
    std::optional<QRect> next_place_;  // of another size, for the next picture
    bool aside_ = false;
    bool wants_all_keys_ = false;
    bool has_all_keys_ = false;
    std::string composing_;
    // Declared after solid_, which its callback reads, so that region is built earlier and
    // destroyed later.
    Compositor compositor_{[this] { cut_shadow(); }};
    // set_timer() quietly ignores a kind that isn't listed here.
    std::array<Tick, 3> timers_{
        {{PanelInputKind::FocusTick}, {PanelInputKind::ThumbnailTick}, {PanelInputKind::StatusTick}}};
};

}  // namespace

std::unique_ptr<PanelWindow> create_panel_window(std::string_view title,
                                                 std::function<void(const PanelInput&)> handler) {
    return std::make_unique<PanelWidget>(title, std::move(handler));
}
