#include "platform/ui/windows/dialog_keys.h"

#include <QGuiApplication>
#include <QKeyEvent>
#include <QPointer>
#include <QShortcut>
#include <QWidget>
#include <QWindow>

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

}

void takeKeysFromTheStart(QWidget& dialog)
{
    new EarlyKeys(dialog);
}

}
