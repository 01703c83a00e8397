#include "screens/ui/console_keys.h"

#include "common/ui/typed_ahead.h"
#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/windows/placement.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLineEdit>
#include <QScopedValueRollback>

namespace screens {

namespace {

/// Screens and their panels never have the keys.
bool isKeyless(const QWidget& window)
{
    return window.windowFlags().testFlag(Qt::WindowDoesNotAcceptFocus);
}

}

ConsoleKeys::ConsoleKeys(QWidget& console)
    : console_(console)
{
    qApp->installEventFilter(this);
}

platform::Answer ConsoleKeys::ask(const platform::Question& question)
{
    const QScopedValueRollback asking(isAsking_, platform::isTypedIn(console_));
    return platform::ask(&console_, question);
}

bool ConsoleKeys::confirms(
    const platform::Text& question, const QString& title, const QString& shown, decltype(platform::confirms)* asks)
{
    const QScopedValueRollback asking(isAsking_, platform::isTypedIn(console_));
    return asks(&console_, question, title, shown);
}

void ConsoleKeys::tell(const QString& message)
{
    const QScopedValueRollback asking(isAsking_, platform::isTypedIn(console_));
    platform::tell(&console_, message);
}

bool ConsoleKeys::eventFilter(QObject* receiver, QEvent* event)
{
    // A list that is open chooses at the first of the two.
    const bool isAnnounced = event->type() == QEvent::ShortcutOverride;
    if ((!isAnnounced && event->type() != QEvent::KeyPress) || !receiver->isWidgetType() || isPassingOn_)
        return false;
    const QWidget& front = *static_cast<QWidget*>(receiver)->window();
    const auto& key = static_cast<QKeyEvent&>(*event);
    if (&front == &console_) {
        isChoosing_ = false;
        if (std::exchange(hasBegun_, false) && common::isFigure(key))
            goOnTyping();
    }
    if (!console_.focusWidget() || !isOfScreens(front) || !areOfConsole(key, front))
        return false;
    const QScopedValueRollback passing(isPassingOn_, true);
    if (isAnnounced)
        event->accept();
    else
        QCoreApplication::sendEvent(console_.focusWidget(), event);
    return true;
}

/// Of the dialogs of a screen only the questions: in the others there is something to type.
bool ConsoleKeys::isOfScreens(const QWidget& front) const
{
    const bool isQuestion = front.objectName() == "question";
    if (!isQuestion && front.windowType() != Qt::Popup)
        return false;
    const QWidget* opener = front.parentWidget();
    while (opener && opener != &console_ && !isKeyless(*opener))
        opener = opener->parentWidget();
    return opener == &console_ ? isQuestion && isAsking_ : opener && opener->parentWidget() == &console_;
}

/// What has been begun is also ended there. A menu or list of a screen was opened with the mouse, and has no use for
/// an Enter before an arrow has led through it.
bool ConsoleKeys::areOfConsole(const QKeyEvent& key, const QWidget& front)
{
    if (common::isFigure(key)) {
        isChoosing_ = false;
        return hasBegun_ = true;
    }
    if (key.key() >= Qt::Key_Home && key.key() <= Qt::Key_PageDown)
        isChoosing_ = true;
    if (!platform::isEnter(key) && key.key() != Qt::Key_Space && key.key() != Qt::Key_Backspace)
        return false;
    const auto* box = qobject_cast<const QLineEdit*>(console_.focusWidget());
    if (box && box->text().isEmpty())
        hasBegun_ = false;
    if (isChoosing_)
        return false;
    return hasBegun_ || front.windowType() == Qt::Popup || (box && box->isModified() && !box->text().isEmpty());
}

/// Boxes select all when they get the keys back, and the next figure would take the place of those before it.
void ConsoleKeys::goOnTyping()
{
    auto* box = qobject_cast<QLineEdit*>(console_.focusWidget());
    if (box && box->isModified())
        box->end(false);
}

}
