#include "platform/ui/windows/placement.h"

#include <QApplication>
#include <QLayout>
#include <QLineEdit>
#include <QPointer>
#include <QResizeEvent>
#include <QScreen>
#include <QStatusBar>
#include <QTimer>
#include <QWidget>

#include <algorithm>

namespace platform {

namespace {

QPointer<QWidget> calledToFront;

/// With the desktop's frame, which is taken to be like the opener's. Controls have the sizes of the style sheet only
/// once they are polished.
QSize sizeToCome(QWidget& window, const QWidget& opener)
{
    window.ensurePolished();
    for (const QWidget* part : window.findChildren<QWidget*>())
        part->ensurePolished();
    if (window.layout())
        window.layout()->activate();
    if (!window.testAttribute(Qt::WA_Resized))
        window.adjustSize();
    return window.size() + opener.frameSize() - opener.size();
}

/// The row of buttons, and the status line below it.
int heightOfFoot(const QWidget& opener)
{
    constexpr int row = 64;
    const auto* status = opener.findChild<QStatusBar*>();
    return status && status->isVisible() ? row + status->height() : row;
}

void moveWithin(QWidget& window, const QRect& place, const QRect& screen)
{
    window.move(std::max(std::min(place.left(), screen.right() + 1 - place.width()), screen.left()),
        std::max(std::min(place.top(), screen.bottom() + 1 - place.height()), screen.top()));
}

class ScreenKeeper : public QObject {
public:
    using QObject::QObject;

    bool eventFilter(QObject* object, QEvent* event) override
    {
        auto& window = static_cast<QWidget&>(*object);
        if (event->type() != QEvent::Resize || !window.isVisible())
            return false;
        // A size beyond the least is one that the operator has drawn.
        const QSize before = static_cast<QResizeEvent*>(event)->oldSize();
        const bool hadToGrow = before.width() < window.minimumWidth() || before.height() < window.minimumHeight();
        const QRect screen = window.screen()->availableGeometry();
        if (hadToGrow && !screen.contains(window.frameGeometry()))
            moveWithin(window, window.frameGeometry(), screen);
        return false;
    }
};

class FrontWatch : public QObject {
public:
    FrontWatch(QWidget& window, std::function<void()> work)
        : QObject(&window)
        , work_(std::move(work))
    {
    }

protected:
    bool eventFilter(QObject* watched, QEvent* event) override
    {
        if (event->type() == QEvent::WindowActivate) {
            QTimer::singleShot(comingToFrontTakes, watched, std::move(work_));
            deleteLater();
            watched->removeEventFilter(this);
        }
        return false;
    }

private:
    std::function<void()> work_;
};

}

void keepOnScreen(QWidget& window)
{
    window.installEventFilter(new ScreenKeeper(&window));
}

void centreOverOpener(QWidget& window)
{
    if (!window.parentWidget())
        return;
    const QWidget& opener = *window.parentWidget()->window();
    QRect place({}, sizeToCome(window, opener));
    place.moveCenter(opener.frameGeometry().center());
    moveWithin(window, place, opener.screen()->availableGeometry());
}

void placeBesideOpener(QWidget& window)
{
    if (!window.parentWidget())
        return;
    const QWidget& opener = *window.parentWidget()->window();
    const QRect screen = opener.screen()->availableGeometry();
    const QRect taken = opener.frameGeometry();
    QRect place(taken.topLeft(), sizeToCome(window, opener));
    if (taken.right() + place.width() <= screen.right())
        place.moveLeft(taken.right() + 1);
    else if (taken.left() - place.width() >= screen.left())
        place.moveRight(taken.left() - 1);
    else
        place.moveBottomRight(taken.bottomRight() - QPoint(16, heightOfFoot(opener)));
    moveWithin(window, place, screen);
}

void whenInFront(QWidget& window, std::function<void()> work)
{
    window.installEventFilter(new FrontWatch(window, std::move(work)));
}

void returnFocusTo(QWidget* opener)
{
    if (!opener || !opener->window()->isVisible())
        return;
    QWidget* window = opener->window();
    if (window->windowFlags() & Qt::WindowDoesNotAcceptFocus) {
        returnFocusTo(window->parentWidget());
        // A screen stays in front of its own opener, which has the keys. Some desktops put that in front only after.
        window->raise();
        QTimer::singleShot(comingToFrontTakes, window, [window] {
            if (!QApplication::activeWindow() && window->parentWidget()) // they offered the keys to the screen
                window->parentWidget()->window()->activateWindow();
            window->raise();
        });
    } else {
        calledToFront = window;
        window->activateWindow();
    }
}

QWidget* windowInFront()
{
    QWidget* active = QApplication::activeWindow();
    return active ? active : calledToFront.data();
}

bool isTypedIn(const QWidget& window)
{
    // Screens, which may ask too, never have them.
    const auto leavesKeys = [](const QWidget& front) {
        const bool isQuestion = front.objectName() == "question" && !front.findChild<QLineEdit*>();
        return isQuestion || front.windowFlags().testFlag(Qt::WindowDoesNotAcceptFocus);
    };
    const QWidget* front = windowInFront();
    while (front && front != &window && leavesKeys(*front))
        front = front->parentWidget();
    return !front || front == &window;
}

}
