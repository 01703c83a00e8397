#pragma once
#include "common/race/job.h"
#include "common/race/race.h"
#include "platform/ui/windows/window.h"
#include "racedata/masters/masters.h"
#include "shell/race_lists.h"

namespace shell {

struct TitleQuestion;

/// What the menus and commands of the main window see of it, and what they can ask of it.
class MainDesk {
public:
    virtual platform::Window& frame() = 0;
    virtual const common::Installation& installation() const = 0;
    /// The list that is shown.
    virtual const Place& place() const = 0;
    /// The race in work; none until one is chosen.
    virtual common::Race* race() const = 0;
    /// There is one, and its folder is within reach.
    virtual bool hasRace() const = 0;

    /// Whose officials work here, under which shield.
    virtual void showOffice() = 0;
    /// A race or a list of licence holders is opened: until the program ends its files may be in use.
    virtual void beginWork() = 0;
    virtual bool hasWorkBegun() const = 0;
    /// A new main window goes on with what is on that drive, and this one closes. After a Failure it stays.
    virtual void changeDrive(const QString& drive) = 0;
    virtual void showFirstList() = 0;
    /// No race is in work afterwards.
    virtual void showPlace(const Place& place) = 0;
    /// The series that is shown has another folder now; the race in work stays.
    virtual void followSeries(const QString& folder) = 0;
    virtual void refreshList() = 0;

    /// An entry of the list, by the name of its folder.
    virtual void choose(const QString& name) = 0;
    virtual void closeRace() = 0;
    virtual bool mayBegin(common::Job job) const = 0;
    virtual void begin(common::Job job) = 0;
    /// The operator maintains licence holders.
    virtual void openMaster(const racedata::MasterChoice& master) = 0;

    /// The rest of the window is off until `endOfTitle`.
    virtual void askForTitle(TitleQuestion question) = 0;
    virtual void endOfTitle() = 0;

protected:
    ~MainDesk() = default;
};

}
