#pragma once
#include <QString>

#include <functional>

class QWidget;

namespace common {
class Installation;
}

/// The ways to the display screen. There is one at a time; it finds what has been handed over by itself.
namespace screens {

class PublicScreen;

/// For a timing window, after `HandOff` has filled the display folder: beside the window, or on the second monitor. It
/// goes when the window does, and is returned. `event` is the title of an event of a track meeting. While the window
/// publishes its race on the web, the screen does so with the general.
PublicScreen* openDisplayScreen(const common::Installation& installation, QWidget* opener, const QString& event = {},
    const std::function<bool()>& isPublished = {});

/// The meeting has gone on to another event; nothing unless the screen is open.
void nameShownEvent(const QString& event);

/// For a computer that only shows: asks on which drive the race office's display folder is, and fills the monitor.
void openSharedDisplayScreen(const common::Installation& installation, QWidget* opener);

}
