#include "screens/ui/frame/place_on_monitors.h"

#include "platform/ui/operator/documents.h"
#include "platform/ui/windows/placement.h"
#include "screens/ui/frame/public_screen.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QScreen>

#include <algorithm>

namespace screens {

using namespace platform;

namespace {

constexpr int edgeOfOpener = 24;
constexpr int mostSteps = 3; ///< of screens that stand one before the other

QWidget& openerOf(PublicScreen& screen)
{
    return screen.parentWidget() ? *screen.parentWidget()->window() : screen;
}

/// One that repeats the opener's does not count.
std::optional<QRect> secondMonitor(const QWidget& opener)
{
    for (const QRect& monitor : theDesktop().monitors())
        if (!monitor.intersects(opener.screen()->geometry()))
            return monitor;
    return {};
}

/// Whether a window there would hide where the opener's keys go, how many of its controls, and any of it. Lists can be
/// scrolled.
std::tuple<bool, int, bool> coveredAt(const QRect& place, const QWidget& opener)
{
    const auto isCovered = [&](const QWidget* part) {
        return part->focusPolicy() != Qt::NoFocus && part->isVisible() && !qobject_cast<const QAbstractItemView*>(part)
            && place.intersects({part->mapToGlobal(QPoint()), part->size()});
    };
    return {opener.focusWidget() && isCovered(opener.focusWidget()),
        int(std::ranges::count_if(opener.findChildren<QWidget*>(), isCovered)),
        place.intersects(opener.frameGeometry())};
}

/// Where it stands, or in the corner that leaves the operator more of his controls.
void leaveControlsFree(PublicScreen& screen, const QWidget& opener)
{
    const QRect desktop = opener.screen()->availableGeometry();
    QRect best(screen.pos(), screen.size() + opener.frameSize() - opener.size());
    const int inOpenersLeft = std::max(opener.frameGeometry().left() + edgeOfOpener, desktop.left());
    for (const QPoint corner : {QPoint(inOpenersLeft, best.top()),
             QPoint(desktop.right() + 1 - best.width(), desktop.bottom() + 1 - best.height()),
             QPoint(desktop.left(), desktop.bottom() + 1 - best.height())})
        if (const QRect other(corner, best.size()); coveredAt(other, opener) < coveredAt(best, opener))
            best = other;
    screen.move(best.topLeft());
}

void placeAmongOthers(PublicScreen& screen, const QWidget& opener)
{
    const auto isOther = [&](const QObject* child) {
        const auto* other = dynamic_cast<const PublicScreen*>(child);
        return other && other != &screen && other->isVisible() && !other->isFullScreen();
    };
    const int steps = int(std::ranges::count_if(opener.children(), isOther)) % mostSteps;
    placeBesideOpener(screen);
    leaveControlsFree(screen, opener);
    const bool isOverOpener = screen.geometry().intersects(opener.geometry());
    const int titleHeight = opener.geometry().top() - opener.frameGeometry().top() + 8;
    const QPoint place = screen.pos() + QPoint(0, titleHeight * (isOverOpener ? -steps : steps));
    const QRect there(place, screen.size());
    const bool hidesKeys = std::get<0>(coveredAt(there, opener));
    if (opener.screen()->availableGeometry().contains(there) && !hidesKeys)
        screen.move(place);
    keepOnScreen(screen);
}

}

PlaceOnMonitors::PlaceOnMonitors(PublicScreen& screen)
    : screen_(screen)
{
    // One that is there again before the next look has lost the screen too.
    on(qApp, &QGuiApplication::screenRemoved, &screen, [this] { monitors_.clear(); });
}

void PlaceOnMonitors::take(bool isWhole)
{
    isWhole_ = isWhole;
    take();
}

void PlaceOnMonitors::take()
{
    const QWidget& opener = openerOf(screen_);
    monitors_ = theDesktop().monitors();
    const std::optional<QRect> second = secondMonitor(opener);
    const bool filledMonitor = std::exchange(fillsMonitor_, second || isWhole_);
    screen_.setWindowState(screen_.windowState() & ~Qt::WindowFullScreen); // or it would not leave its monitor
    if (fillsMonitor_) {
        screen_.setGeometry(second.value_or(opener.screen()->geometry()));
        screen_.setWindowState(screen_.windowState() | Qt::WindowFullScreen);
    } else {
        screen_.ensurePolished();
        if (filledMonitor || !screen_.testAttribute(Qt::WA_Resized))
            screen_.resize(QSize(16, 9) * ((opener.width() / 2 - edgeOfOpener) / 16));
        placeAmongOthers(screen_, opener);
    }
}

void PlaceOnMonitors::goToSecond()
{
    const QWidget& opener = openerOf(screen_);
    const bool isThere = screen_.isFullScreen() && screen_.screen() != opener.screen();
    if (!isThere && secondMonitor(opener))
        take();
}

void PlaceOnMonitors::followMonitors()
{
    if (monitors_ != theDesktop().monitors() && (fillsMonitor_ || secondMonitor(openerOf(screen_))))
        take();
}

void PlaceOnMonitors::makeRoomOnce()
{
    if (!screen_.isFullScreen() && screen_.parentWidget() && std::exchange(isToGrow_, false))
        leaveControlsFree(screen_, openerOf(screen_));
}

}
