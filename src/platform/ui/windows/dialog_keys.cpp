#include "platform/ui/windows/dialog_keys.h"

#include <QAbstractNativeEventFilter>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QPointer>
#include <QShortcut>
#include <QWidget>
#include <QWindow>

#include <algorithm>
#include <utility>
#include <vector>

namespace platform {

namespace {

const QList<QKeySequence>& typedKeys()
{
    static const QList<QKeySequence> all = [] {
        QList<QKeySequence> keys;
        for (const int key : {Qt::Key_Return, Qt::Key_Enter, Qt::Key_Tab, Qt::Key_Backspace, Qt::Key_Escape, Qt::Key_Up,
                 Qt::Key_Down, Qt::Key_Ccedilla, Qt::Key_Ntilde})
            keys.append(QKeySequence(key));
        for (int key = Qt::Key_Space; key <= Qt::Key_Z; ++key)
            keys.append(QKeySequence(key));
        for (int key = Qt::Key_A; key <= Qt::Key_Z; ++key)
            keys.append(QKeySequence(Qt::SHIFT | Qt::Key(key)));
        return keys;
    }();
    return all;
}

/// As Qt does when the dialog gets the keys.
void focusFirst(const QWidget& dialog)
{
    for (QWidget* each = dialog.nextInFocusChain(); !dialog.focusWidget() && each != &dialog;
         each = each->nextInFocusChain())
        if (each->focusPolicy() & Qt::TabFocus && each->isEnabled() && each->isVisibleTo(&dialog))
            each->setFocus();
}

/// For a locked window Qt still looks whether a key is somebody's shortcut.
class EarlyKeys : public QShortcut {
public:
    explicit EarlyKeys(QWidget& dialog)
        : QShortcut(&dialog)
        , dialog_(dialog)
    {
        setContext(Qt::ApplicationShortcut);
        setKeys(typedKeys());
        connect(qApp, &QGuiApplication::focusWindowChanged, this, [this](const QWindow* window) {
            if (window)
                deleteLater();
        });
    }

    bool event(QEvent* event) override
    {
        if (event->type() != QEvent::Shortcut)
            return QShortcut::event(event);
        const QKeyCombination typed = static_cast<QShortcutEvent*>(event)->key()[0];
        const bool isCapital = typed.keyboardModifiers() & Qt::ShiftModifier;
        const QString text = typed.key() < Qt::Key_Escape ? QString(QChar(typed.key())) : QString();
        QKeyEvent press(QEvent::KeyPress, typed.key(), typed.keyboardModifiers(), isCapital ? text : text.toLower());
        focusFirst(dialog_);
        const QPointer<EarlyKeys> alive(this);
        setEnabled(false); // Qt asks for shortcuts again
        QCoreApplication::sendEvent(dialog_.windowHandle(), &press);
        if (alive)
            setEnabled(true);
        return true;
    }

private:
    QWidget& dialog_;
};

/// What was typed for a window that has closed goes on to the one that had the keys before.
class LateKeys : public QObject, public QAbstractNativeEventFilter {
public:
    explicit LateKeys(QObject* program)
        : QObject(program)
    {
        connect(qApp, &QGuiApplication::focusWindowChanged, this, [this](QWindow* window) {
            std::erase_if(hadKeys_, [&](const auto& each) { return !each || each == window; });
            if (!window)
                return;
            hadKeys_.push_back(window);
            connect(window, &QWindow::visibleChanged, this, &LateKeys::leadOn, Qt::UniqueConnection);
        });
    }

    bool eventFilter(QObject* receiver, QEvent* event) override
    {
        const bool isAnnounced = event->type() == QEvent::ShortcutOverride;
        if ((!isAnnounced && event->type() != QEvent::KeyPress) || !receiver->isWindowType())
            return false;
        // An open list closes at the announcement of its Esc or Enter, which nobody else may use then.
        const bool isThere = static_cast<const QWindow*>(receiver)->isVisible();
        if (std::exchange(wasThere_, isAnnounced && isThere) || isAnnounced || isThere)
            return false;
        QWindow* next = lastWithKeys();
        return next && QCoreApplication::sendEvent(next, event);
    }

    /// For a window that does not exist any more Qt has no event. Only X names a window with each key.
    bool nativeEventFilter(const QByteArray& type, void* message, qintptr*) override
    {
        struct Key {
            quint8 kind, code;
            quint16 sequence;
            quint32 time, root, window;
        };
        constexpr int press = 2;
        auto* key = static_cast<Key*>(message);
        if (type == "xcb_generic_event_t" && key->kind == press && !QWidget::find(key->window))
            if (const QWindow* next = lastWithKeys())
                key->window = quint32(next->winId());
        return false;
    }

private:
    /// Before a dialog has gone: else nobody has the keys until the desktop has found the next window.
    void leadOn(bool isVisible)
    {
        if (QWindow* next = lastWithKeys(); next && !isVisible && QGuiApplication::modalWindow() == sender())
            next->requestActivate();
    }

    QWindow* lastWithKeys() const
    {
        const auto isThere = [](const QWindow* window) { return window && window->isVisible(); };
        const auto found = std::find_if(hadKeys_.rbegin(), hadKeys_.rend(), isThere);
        return found == hadKeys_.rend() ? nullptr : found->data();
    }

    std::vector<QPointer<QWindow>> hadKeys_; ///< the last one at the end
    bool wasThere_ = false; ///< the window of the key that has been announced
};

}

void takeKeysFromTheStart(QWidget& dialog)
{
    new EarlyKeys(dialog);
}

void handOnKeysOfClosedWindows()
{
    auto* keys = new LateKeys(qApp);
    qApp->installEventFilter(keys);
    qApp->installNativeEventFilter(keys);
}

}
