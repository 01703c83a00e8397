#pragma once
#include <chrono>
#include <functional>

class QWidget;

/// Where a window that is not shown yet will stand. Its opener is its parent; it stays on the opener's screen.
namespace platform {

void centreOverOpener(QWidget& window);
/// At the opener's right or left where the screen has room, else in its lower right corner.
void placeBesideOpener(QWidget& window);
/// From now on a window that its contents make grow moves up and left as far as it must to stay on the screen.
void keepOnScreen(QWidget& window);

/// Some desktops put a window in front only after it has the keys.
inline constexpr std::chrono::milliseconds comingToFrontTakes(500);
/// Once, as soon as the window stands in front: what opens before would be covered by it.
void whenInFront(QWidget& window, std::function<void()> work);
/// Not every desktop activates the opener when the window in front of it has gone.
void returnFocusTo(QWidget* opener);
/// The window that has the keys, or gets them back as soon as the desktop has seen to it.
QWidget* windowInFront();
/// Whether this window is in front but for questions, which have no use for what is typed on under them unless they are
/// answered with a text.
bool isTypedIn(const QWidget& window);

}
