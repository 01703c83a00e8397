#include "platform/ui/windows/dialog_keys.h"

#include <QAbstractNativeEventFilter>
#include <QApplication>
#include <QKeyEvent>
#include <QPointer>
#include <QProgressDialog>
#include <QShortcut>
#include <QTimer>
#include <QWindow>

#if QT_CONFIG(xcb)
#include <xcb/xproto.h>
#endif

#include <algorithm>
#include <cstdlib>
#include <deque>
#include <memory>
#include <utility>
#include <vector>

namespace platform {

using namespace std::chrono_literals;

namespace {

const QList<QKeySequence>& typedKeys()
{
    static const QList<QKeySequence> all = [] {
        QList<QKeySequence> keys;
        for (const int key : {Qt::Key_Return, Qt::Key_Enter, Qt::Key_Tab, Qt::Key_Backspace, Qt::Key_Escape, Qt::Key_Up,
                 Qt::Key_Down, Qt::Key_Underscore, Qt::Key_Ccedilla, Qt::Key_Ntilde})
            keys.append(QKeySequence(key));
        for (int key = Qt::Key_Space; key <= Qt::Key_Z; ++key)
            keys.append(QKeySequence(key));
        for (int key = Qt::Key_A; key <= Qt::Key_Z; ++key)
            keys.append(QKeySequence(Qt::SHIFT | Qt::Key(key)));
        for (const Qt::Key key : {Qt::Key_Ccedilla, Qt::Key_Ntilde})
            keys.append(QKeySequence(Qt::SHIFT | key));
        return keys;
    }();
    return all;
}

constexpr Qt::Key composedLetter = Qt::Key_unknown; ///< it has only a text
constexpr auto earlyKeys = "earlyKeys";

QShortcut* earlyKeysOf(const QWidget* dialog)
{
    return dialog ? dialog->findChild<QShortcut*>(earlyKeys, Qt::FindDirectChildrenOnly) : nullptr;
}

/// While the dialog's opener still has the keys, or nobody.
void enableBeforeItsTurn(QShortcut& early)
{
    const QWindow* focus = QGuiApplication::focusWindow();
    const auto* opener = static_cast<const QWidget*>(early.parent())->parentWidget();
    while (focus && opener && opener->windowHandle() != focus)
        opener = opener->parentWidget();
    early.setEnabled(!focus || opener);
}

/// At once. Qt asks with the time of the last key, and X turns that down when the desktop has moved the keys since.
void giveKeysTo(QWindow& window)
{
#if QT_CONFIG(xcb)
    const auto* x = qApp->nativeInterface<QNativeInterface::QX11Application>();
    if (x && x->connection()) {
        xcb_set_input_focus(x->connection(), XCB_INPUT_FOCUS_PARENT, xcb_window_t(window.winId()), XCB_CURRENT_TIME);
        return;
    }
#endif
    window.requestActivate();
}

/// Shift and its like write nothing themselves.
bool isModifier([[maybe_unused]] quint8 code)
{
#if QT_CONFIG(xcb)
    static const std::vector<quint8> all = [] {
        std::vector<quint8> codes;
        const auto* x = qApp->nativeInterface<QNativeInterface::QX11Application>();
        if (!x || !x->connection())
            return codes;
        const auto asked = xcb_get_modifier_mapping(x->connection());
        const std::unique_ptr<xcb_get_modifier_mapping_reply_t, decltype(&std::free)> reply(
            xcb_get_modifier_mapping_reply(x->connection(), asked, nullptr), &std::free);
        if (reply) {
            const quint8* first = xcb_get_modifier_mapping_keycodes(reply.get());
            codes.assign(first, first + xcb_get_modifier_mapping_keycodes_length(reply.get()));
        }
        return codes;
    }();
    return std::ranges::count(all, code) > 0;
#else
    return false;
#endif
}

class WaitingKeys : public QObject, public QAbstractNativeEventFilter {
public:
    explicit WaitingKeys(QObject* program)
        : QObject(program)
    {
        connect(qApp, &QGuiApplication::focusWindowChanged, this, [this](QWindow* window) {
            std::erase_if(hadKeys_, [&](const auto& each) { return !each || each == window; });
            if (!window)
                return;
            waitedFor_ = nullptr;
            hadKeys_.push_back(window);
            connect(window, &QWindow::visibleChanged, this, &WaitingKeys::leadOn, Qt::UniqueConnection);
        });
    }

    void add(const QKeyEvent& key)
    {
        if (keys_.empty())
            QTimer::singleShot(0, this, &WaitingKeys::giveOn);
        std::unique_ptr<QKeyEvent> typed(key.clone());
        if (key.timestamp() == 0)
            typed->setTimestamp(typedAt_); // times are taken by it
        // Under X a letter with its accent overtakes the keys before it, which Qt has read and not yet told.
        const auto hasOvertaken = [&](const auto& other) {
            return other->key() == composedLetter && other->timestamp() > typed->timestamp();
        };
        const auto place = std::find_if_not(keys_.rbegin(), keys_.rend(), hasOvertaken).base();
        keys_.insert(place, std::move(typed));
    }

    bool eventFilter(QObject* receiver, QEvent* event) override
    {
        if (event->type() == QEvent::Show && receiver->isWidgetType())
            noteDialog(static_cast<QWidget*>(receiver));
        if (event->type() == QEvent::InputMethod && receiver == QGuiApplication::focusObject())
            addComposed(*static_cast<QInputMethodEvent*>(event));
        if (!receiver->isWindowType() || !event->spontaneous())
            return false;
        const bool isThere = static_cast<const QWindow*>(receiver)->isVisible();
        if (event->type() == QEvent::ShortcutOverride) {
            wasThere_ = isThere;
            std::erase_if(
                untold_, [now = static_cast<QKeyEvent*>(event)->timestamp()](quint64 at) { return at <= now; });
        }
        if (event->type() != QEvent::KeyPress && event->type() != QEvent::KeyRelease)
            return false;
        // An open list closes at the announcement of its Esc or Enter, which nobody else may use then.
        if (!isThere && std::exchange(wasThere_, false))
            return false;
        // While work is under way, keys are for nobody.
        if (qobject_cast<QProgressDialog*>(QApplication::activeModalWidget()))
            return false;
        if (keys_.empty() && isThere && QGuiApplication::focusWindow() && !isAnswerUnderWay())
            return false;
        add(*static_cast<const QKeyEvent*>(event));
        return true;
    }

    /// For a window that does not exist any more Qt has no event, nor for a locked one while nobody has the keys. Only
    /// X names a window with each key.
    bool nativeEventFilter(const QByteArray& type, void* message, qintptr*) override
    {
        struct Key {
            quint8 kind, code;
            quint16 sequence;
            quint32 time, root, window;
        };
        constexpr int press = 2;
        auto* key = static_cast<Key*>(message);
        if (type != "xcb_generic_event_t" || key->kind != press)
            return false;
        typedAt_ = key->time;
        lastPressed_ = key->code;
        if (!isModifier(key->code))
            untold_.push_back(key->time);
        if (!QGuiApplication::focusWindow() || !QWidget::find(key->window))
            if (const QWindow* next = windowInFront())
                key->window = quint32(next->winId());
        return false;
    }

    /// Of the key that Qt tells without its time.
    quint64 nextTime()
    {
        if (untold_.empty())
            return typedAt_;
        const quint64 next = untold_.front();
        untold_.pop_front();
        return next;
    }

    /// Its code on the keyboard; 0 where X is not.
    quint32 lastPressed() const { return lastPressed_; }

private:
    void addComposed(QInputMethodEvent& letter)
    {
        if (letter.commitString().isEmpty())
            return;
        for (int key = 0; key < 2 && !untold_.empty(); ++key)
            untold_.pop_back(); // the accent and its letter
        add(QKeyEvent(QEvent::KeyPress, composedLetter, Qt::NoModifier, letter.commitString()));
        letter.setCommitString({});
    }

    void noteDialog(QWidget* window)
    {
        if (!window->isModal())
            return;
        std::erase(dialogs_, window);
        dialogs_.push_back(window);
    }

    /// The last dialog has closed, and is still there: its opener has not taken the answer yet.
    bool isAnswerUnderWay()
    {
        std::erase(dialogs_, nullptr);
        return !dialogs_.empty() && !dialogs_.back()->isVisible();
    }

    /// One key at a time: each may open or close a window.
    void giveOn()
    {
        constexpr int patience = 100; // with a desktop that gives the keys to nobody, or a dialog that stays hidden
        QWindow* next = windowInFront();
        const bool isListOpen = QApplication::activePopupWidget(); // it takes them from any window
        const bool hasKeys = next == QGuiApplication::focusWindow() || (next && next == waitedFor_);
        const bool isReady = isListOpen || (!isAnswerUnderWay() && hasKeys);
        if (!isReady && ++looks_ < patience) {
            QTimer::singleShot(10ms, this, &WaitingKeys::giveOn);
            return;
        }
        looks_ = 0;
        if (!isReady)
            waitedFor_ = next;
        std::erase_if(dialogs_, [](const auto& dialog) { return !dialog || !dialog->isVisible(); });
        const std::unique_ptr<QKeyEvent> key = std::move(keys_.front());
        keys_.pop_front();
        if (!keys_.empty())
            QTimer::singleShot(0, this, &WaitingKeys::giveOn);
        if (!next)
            return;
        const QPointer<QShortcut> early = earlyKeysOf(QApplication::activeModalWidget());
        if (early)
            early->setEnabled(false); // Qt asks for shortcuts again
        QCoreApplication::sendEvent(next, key.get());
        if (early)
            enableBeforeItsTurn(*early);
    }

    /// Before a dialog has gone: else nobody has the keys until the desktop has found the next window.
    void leadOn(bool isVisible)
    {
        if (QWindow* next = lastWithKeys(); next && !isVisible && QGuiApplication::modalWindow() == sender())
            giveKeysTo(*next);
    }

    QWindow* windowInFront() const
    {
        QWindow* dialog = QGuiApplication::modalWindow();
        return dialog ? dialog : lastWithKeys();
    }

    QWindow* lastWithKeys() const
    {
        const auto isThere = [](const QWindow* window) { return window && window->isVisible(); };
        const auto found = std::find_if(hadKeys_.rbegin(), hadKeys_.rend(), isThere);
        return found == hadKeys_.rend() ? nullptr : found->data();
    }

    std::deque<std::unique_ptr<QKeyEvent>> keys_;
    std::deque<quint64> untold_; ///< when the keys were pressed that Qt has read and not yet told
    quint64 typedAt_ = 0; ///< by the clock of X, the last one; 0 elsewhere
    quint32 lastPressed_ = 0;
    int looks_ = 0; ///< since one of them was given on
    QPointer<QWindow> waitedFor_; ///< in vain: Qt may miss that X has given it the keys, and the next key waits no more
    std::vector<QPointer<QWindow>> hadKeys_; ///< the last one at the end
    std::vector<QPointer<QWidget>> dialogs_; ///< in the order in which they were shown
    bool wasThere_ = false; ///< the window of the key that has been announced
};

QPointer<WaitingKeys> waitingKeys;

/// For a locked window Qt still looks whether a key is somebody's shortcut.
class EarlyKeys : public QShortcut {
public:
    explicit EarlyKeys(QWidget& dialog)
        : QShortcut(&dialog)
    {
        setObjectName(earlyKeys);
        setContext(Qt::ApplicationShortcut);
        setKeys(typedKeys());
        connect(qApp, &QGuiApplication::focusWindowChanged, this, [this] { enableBeforeItsTurn(*this); });
    }

    bool event(QEvent* event) override
    {
        if (event->type() != QEvent::Shortcut)
            return QShortcut::event(event);
        const QKeyCombination typed = static_cast<QShortcutEvent*>(event)->key()[0];
        const bool isCapital = typed.keyboardModifiers() & Qt::ShiftModifier;
        const QString text = typed.key() < Qt::Key_Escape ? QString(QChar(typed.key())) : QString();
        const quint64 at = waitingKeys->nextTime();
        for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease}) {
            QKeyEvent key(type, typed.key(), typed.keyboardModifiers(), isCapital ? text : text.toLower());
            key.setTimestamp(at);
            waitingKeys->add(key);
        }
        return true;
    }
};

}

void keepTypedKeys()
{
    waitingKeys = new WaitingKeys(qApp);
    qApp->installEventFilter(waitingKeys);
    qApp->installNativeEventFilter(waitingKeys);
}

void takeKeysFromTheStart(QWidget& dialog)
{
    new EarlyKeys(dialog);
}

bool wasPressedAlone(const QKeyEvent& release)
{
    return !waitingKeys || waitingKeys->lastPressed() == release.nativeScanCode();
}

}
