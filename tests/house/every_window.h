#pragma once
#include "common/race/race.h"
#include "platform/ui/windows/window.h"
#include "support/desk/clerk.h"

#include <memory>
#include <vector>

/// Every window that the house has, and how an official comes to it.
namespace house {

/// What there is to open windows on: an installation with the example race, and an opener.
struct Desk {
    const common::Installation& installation;
    std::shared_ptr<common::Race> race;
    QWidget* opener;
    test::Clerk& clerk; ///< says which words are expected
};

struct WindowOfTheHouse {
    const char* name; ///< object name of the window that is in front then
    std::function<void(const Desk&)> open;
    /// Where work must not end by a slip, Esc goes one step back and no further.
    bool closesWithEsc = true;
};

inline constexpr bool staysOpen = false;

/// Each room has one of these in `windows/`; being there adds its windows to those of the house.
struct Listed {
    Listed(std::initializer_list<WindowOfTheHouse> windows);
};

const std::vector<WindowOfTheHouse>& everyWindow();

using platform::Window;

/// A window of the race alone.
template <class Kind>
void open(const Desk& desk)
{
    Window::open(new Kind(desk.race, {}, desk.opener));
}

/// One that all races of this computer share.
template <class Kind>
void openForAll(const Desk& desk)
{
    Window::open(new Kind(desk.installation, {}, desk.opener));
}

}
