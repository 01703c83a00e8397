#pragma once
#include "platform/ui/windows/window.h"
#include "road/finish_entry.h"
#include "screens/ui/screen_link.h"

/// The commands of the finish window, as tables for its menus, its toolbar and its narrow strip.
namespace road {

/// What the commands work with. It lives as long as its window.
struct FinishDesk {
    platform::Window* window;
    std::shared_ptr<common::Race> race;
    /// Another one with each race that is chosen.
    std::function<FinishEntry&()> entry;
    /// Does the work, then shows what became of it.
    std::function<void(const std::function<void()>&)> act;
    std::function<void(bool)> setNarrow;
    screens::ScreenLink* screens;
    /// While it is ticked, a rider who is chosen gets a diploma.
    platform::Command diplomas;
};

std::vector<platform::Command> finishMenus(const FinishDesk& desk);
std::vector<platform::Command> finishTools(const FinishDesk& desk);
/// Opens the sprints of a points race, or the heats of a Sky Speed race; other races do not show it.
platform::Command sprintsOrHeats(const FinishDesk& desk);
platform::Command removeFromStrip(const FinishDesk& desk);

/// Name of the menu that a right click on the arrivals opens.
inline constexpr auto editMenu = "modificar";

}
