#include "platform/tray.h"

#include "platform/notifications.h"
#include "platform/tray_notice.h"
#include "platform/x11.h"

#include <QActionGroup>
#include <QDBusConnection>
#include <QDBusConnectionInterface>
#include <QDBusMessage>
#include <QDBusServiceWatcher>
#include <QDBusVariant>
#include <QElapsedTimer>
#include <QMenu>
#include <QPixmap>
#include <QSystemTrayIcon>
#include <QTimer>

namespace {

constexpr const char* tray_selection = "_NET_SYSTEM_TRAY_S0";
constexpr const char* tray_service = "org.kde.StatusNotifierWatcher";

bool tray_window_exists() {
    if (x_queries() == nullptr) return false;
    XAsked<xcb_get_selection_owner_reply> asked(x_queries(),
                                                xcb_get_selection_owner(x_queries(), x_atom(tray_selection)));
    return asked.get() != nullptr && asked.get()->owner != 0;
}

// Newer desktops show icons that are described over D-Bus. Waiting: the service runs, but the taskbar doesn't yet.
enum class TrayService : uint8_t { None, Busy, Waiting, Ready };

TrayService tray_service_state(int patience_ms) {
    auto question = QDBusMessage::createMethodCall(tray_service, "/StatusNotifierWatcher",
                                                   "org.freedesktop.DBus.Properties", "Get");
    question << tray_service << "IsStatusNotifierHostRegistered";
    const QDBusMessage answer = QDBusConnection::sessionBus().call(question, QDBus::Block, patience_ms);
    if (answer.errorName() == "org.freedesktop.DBus.Error.NoReply") return TrayService::Busy;
    if (answer.type() != QDBusMessage::ReplyMessage || answer.arguments().isEmpty()) return TrayService::None;
    const bool ready = qvariant_cast<QDBusVariant>(answer.arguments().front()).variant().toBool();
    return ready ? TrayService::Ready : TrayService::Waiting;
}

void fill(QMenu& menu, const std::vector<TrayItem>& items, const std::function<void(int)>& chosen) {
    menu.setAttribute(Qt::WA_TranslucentBackground);  // picom 12 hides what is solid in front of the effects
    QActionGroup* radio = nullptr;
    for (const TrayItem& item : items) {
        if (item.separator) {
            menu.addSeparator();
            radio = nullptr;
            continue;
        }
        const QString label = QString::fromUtf8(item.label).replace('&', "&&");
        if (!item.submenu.empty()) {
            fill(*menu.addMenu(label), item.submenu, chosen);
            continue;
        }
        QAction* action = menu.addAction(label, [chosen, id = item.id] { chosen(id); });
        action->setCheckable(item.checked || item.radio);
        action->setChecked(item.checked);
        if (item.radio) {
            if (radio == nullptr) radio = new QActionGroup(&menu);
            radio->addAction(action);
        }
    }
}

// What came before there was a tray to say it.
std::vector<Notice>& waiting_notices() {
    static std::vector<Notice> list;
    return list;
}

class TrayIcon* tray = nullptr;

class TrayIcon : public Tray {
public:
    TrayIcon(const QIcon& picture, QString tip, std::function<std::vector<TrayItem>()> items,
             std::function<void(TrayEvent, int)> handler)
        : picture_(picture),
          tip_(std::move(tip)),
          items_(std::move(items)),
          handler_(std::move(handler)),
          events_([this](const xcb_generic_event_t& event) { return hear(event); }) {
        age_.start();
        QObject::connect(&menu_, &QMenu::aboutToShow, &menu_, [this] { update_menu(); });
        QObject::connect(&service_, &QDBusServiceWatcher::serviceRegistered, &menu_, [this] { tell_tray_is_back(); });
        QObject::connect(&notifications_, &Notifications::clicked, &menu_,
                         [this] { handler_(TrayEvent::MessageClick, 0); });
        next_notice_.setSingleShot(true);
        next_notice_.callOnTimeout([this] { show_next_notice(); });
        select_root_events(XCB_EVENT_MASK_STRUCTURE_NOTIFY);
        tray = this;
        show_waiting_notices();
    }
    ~TrayIcon() override {
        if (tray == this) tray = nullptr;
    }

    bool add() override {
        icon_.reset();
        if (!tray_is_ready()) return false;
        icon_ = std::make_unique<QSystemTrayIcon>(picture_);
        icon_->setToolTip(tip_);
        update_menu();
        icon_->setContextMenu(&menu_);
        QObject::connect(icon_.get(), &QSystemTrayIcon::activated, &menu_, [this](auto reason) {
            if (reason == QSystemTrayIcon::Trigger) handler_(TrayEvent::Click, 0);
        });
        QObject::connect(icon_.get(), &QSystemTrayIcon::messageClicked, &menu_,
                         [this] { handler_(TrayEvent::MessageClick, 0); });
        icon_->show();
        show_waiting_notices();
        return true;
    }

    void show_message(std::string_view title, std::string_view text, std::string_view action) override {
        waiting_notices().push_back(
            {QString::fromUtf8(title).left(63), QString::fromUtf8(text).left(255), QString::fromUtf8(action)});
        show_waiting_notices();
    }

    // One after the other. A fresh icon needs a moment to find its place, where its own messages point to.
    void show_waiting_notices() {
        constexpr int settle_ms = 500;
        if (!next_notice_.isActive()) next_notice_.start(settle_ms);
    }

private:
    // The kind of tray is settled when the first icon is made. While a desktop starts, a makeshift window for old
    // programs can be there before the real tray.
    bool tray_is_ready() const {
        constexpr qint64 patience_ms = 15000;
        // Until it answers the snow stands still.
        const bool starts = age_.elapsed() < 1000;
        const TrayService service = tray_service_state(starts ? 250 : 20);
        if (service == TrayService::Busy) return false;  // Qt would wait for it, for 25 s
        if (service == TrayService::Waiting && age_.elapsed() < patience_ms) return false;
        return service == TrayService::Ready || tray_window_exists();
    }

    // Trays that show the menu themselves ask too late for some; so it is always filled, and changed only if needed.
    void update_menu() {
        std::vector<TrayItem> items = items_();
        if (items != shown_) {
            shown_ = std::move(items);
            menu_.clear();
            qDeleteAll(menu_.findChildren<QMenu*>(Qt::FindDirectChildrenOnly));
            qDeleteAll(menu_.findChildren<QActionGroup*>(Qt::FindDirectChildrenOnly));
            fill(menu_, shown_, [this](int id) {
                shown_.clear();  // the choice has moved the marks by itself
                handler_(TrayEvent::Item, id);
            });
        }
        // Unless a submenu has changed, Plasma reads what it holds only while it opens: too late for its place.
        for (QMenu* submenu : menu_.findChildren<QMenu*>(Qt::FindDirectChildrenOnly))
            delete submenu->addAction(QString());
    }

    void show_next_notice() {
        constexpr int reading_ms = 8000;
        auto& waiting = waiting_notices();
        if (waiting.empty()) return;
        const Notice notice = waiting.front();
        waiting.erase(waiting.begin());
        next_notice_.start(reading_ms);
        notifications_.show(notice, reading_ms, [this, notice] {
            if (icon_) {
                icon_->showMessage(notice.title, notice.text, picture_, reading_ms);
            } else {
                waiting_notices().insert(waiting_notices().begin(), notice);
                next_notice_.stop();  // until there is an icon
            }
        });
    }

    bool hear(const xcb_generic_event_t& event) {
        if (event_type(event) != XCB_CLIENT_MESSAGE) return false;
        const auto& message = reinterpret_cast<const xcb_client_message_event_t&>(event);
        const bool new_tray = message.type == x_atom("MANAGER") && message.data.data32[1] == x_atom(tray_selection);
        // GNOME renews the one for old programs whenever its overview opens or closes. The bus itself is asked, since
        // the service is busy then.
        if (new_tray && !QDBusConnection::sessionBus().interface()->isServiceRegistered(tray_service))
            tell_tray_is_back();
        return false;
    }

    void tell_tray_is_back() {
        QTimer::singleShot(0, &menu_, [this] { handler_(TrayEvent::TrayBack, 0); });
    }

    QIcon picture_;
    QString tip_;
    std::function<std::vector<TrayItem>()> items_;
    std::function<void(TrayEvent, int)> handler_;
    QMenu menu_;
    std::vector<TrayItem> shown_;
    QTimer next_notice_;
    QElapsedTimer age_;
    std::unique_ptr<QSystemTrayIcon> icon_;
    Notifications notifications_{picture_};
    XEventWatch events_;
    QDBusServiceWatcher service_{tray_service, QDBusConnection::sessionBus(),
                                 QDBusServiceWatcher::WatchForRegistration};
};

}  // namespace

void show_tray_notice(const std::string& title, const std::string& text) {
    waiting_notices().push_back({QString::fromUtf8(title), QString::fromUtf8(text), {}});
    if (tray != nullptr) tray->show_waiting_notices();
}

std::unique_ptr<Tray> create_tray(std::span<const uint32_t> icon, int size, std::string_view tip,
                                  std::function<std::vector<TrayItem>()> menu,
                                  std::function<void(TrayEvent, int id)> handler) {
    QPixmap picture;
    if (size > 0 && icon.size() >= static_cast<size_t>(size) * static_cast<size_t>(size))
        picture = QPixmap::fromImage(
            QImage(reinterpret_cast<const uchar*>(icon.data()), size, size, QImage::Format_ARGB32).copy());
    return std::make_unique<TrayIcon>(QIcon(picture), QString::fromUtf8(tip).left(127), std::move(menu),
                                      std::move(handler));
}
