#pragma once
#include "platform/ui/windows/window.h"
#include "screens/ui/console_keys.h"
#include "timetrial/timing/timekeeper.h"

/// The menus of the time-trial window that work on its start list and its reports.
namespace timetrial {

class ClassificationPanel;
class StartListGrid;

/// What the commands work on. It lives as long as the window.
struct Desk {
    platform::Window& window;
    Trial& trial;
    Timekeeper& timekeeper;
    StartListGrid& startList;
    ClassificationPanel& classification;
    screens::ConsoleKeys& keys; ///< for questions, under which riders arrive
    /// After something has changed that the race does not tell of.
    std::function<void()> display;
    /// When a team has got its time: its riders are entered next.
    std::function<void(const Row& team)> teamTimed;
    Row copied = {}; ///< to be pasted at another place of the start list
};

/// Opcions: the two runs of a downhill.
std::vector<platform::Command> seriesCommands(Desk& desk);
/// Opcions: printing, editing and the word processor, then the files for the start clock.
std::vector<platform::Command> reportMenus(Desk& desk);

platform::Command startOrderMenu(Desk& desk);
platform::Command modifyMenu(Desk& desk);

/// Everything is read and shown anew, as when the window opens.
void reopen(Desk& desk);
/// What is asked for when the window opens: start data that are missing, and the options of a team time trial.
void askForWhatIsMissing(Desk& desk);

}
