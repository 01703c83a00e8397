#pragma once
#include "common/race/unfinished_work.h"
#include "common/ui/job_window.h"
#include "screens/ui/live_publisher.h"
#include "screens/ui/screen_link.h"
#include "timetrial/ui/timing/time_taking.h"
#include "timetrial/ui/trial_commands.h"

class QComboBox;

namespace common {
class RaceButtons;
}

namespace platform {
class Figure;
}

namespace timetrial {

class CapturedPanel;
class CapturePanel;
class ChipPanel;
class FormCorredorsEquip;
class FormRavodPantalla;

/// The time-trial window: the work on the left, the classification on the right, the race clock in the band. It only
/// shows what `Trial` and `Timekeeper` hold.
class FormRavod : public common::JobWindow {
public:
    /// With `track` it times that event of a track meeting.
    FormRavod(std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed, QWidget* opener = nullptr,
        std::optional<TimedEvent> track = {}, const platform::Clock& clock = platform::computerClock());

    void tellFirst(const QString& message) override { screens_.keys().tell(message); }

protected:
    void refresh(common::Changes what) override;
    void showEvent(QShowEvent* event) override;
    bool mayClose() override;
    void leave() override;

private:
    void layOut();
    void layOutBand();
    void layOutFooter();
    void connectPanels();
    std::vector<platform::Command> menus();
    platform::Command optionsMenu();

    void display();
    void displayLater();
    /// Reads that were too early for the old ones may be finishes.
    void followKilometres();
    void sayWhatStartsLack();
    void displayHeading();
    void displayClock();
    void setWide(bool wide);

    void awaitDorsal(int dorsal);
    void pick(const Row& starter);
    void afterTime(const Row& starter);
    void enterTeamRiders();
    /// A bib that is typed among the riders of a team may also be that of one still on the road.
    QString takeOtherTeam(int dorsal);
    void choosePoint(int place);
    bool firstLeavesNow(common::RaceTime start);
    platform::Answer goesOnBy(const common::ClockStart& stopped);
    void startClock();
    void startClockAnew(common::RaceTime pressedAt);
    void stopClock();

    bool hasOnlyStartOrder() const { return trial_.track() && trial_.track()->hasOnlyStartOrder(); }
    bool mayTransfer() const { return !trial_.isOfTeams(); }
    void openScreen();
    void renewBoard();
    void showBoard();

    std::optional<common::UnfinishedWork> untilLeft_;
    Trial trial_;
    Timekeeper timekeeper_;
    screens::ScreenLink screens_;
    screens::LivePublisher livePage_;
    QPointer<FormRavodPantalla> board_;
    FormCorredorsEquip* teamRiders_ = nullptr; ///< while it is open
    std::vector<int> teams_; ///< bibs of those whose riders are still to be entered

    ArrivalPanel* arrival_;
    StartListGrid* startList_;
    CapturedPanel* captured_;
    ClassificationPanel* classification_;
    TimeTaking taking_;
    ChipPanel* chips_;
    CapturePanel* capture_;
    Desk desk_;

    QGridLayout* grid_ = nullptr;
    QComboBox* point_ = nullptr;
    common::RaceButtons* races_ = nullptr;
    platform::Figure* clock_ = nullptr;
    platform::Figure* entered_ = nullptr;
    platform::Figure* drawn_ = nullptr;
    platform::Figure* classified_ = nullptr;

    std::optional<RaceTime> firstStart_; ///< time of day, as the heading says it
    std::optional<common::ClockStart> shownStart_; ///< of the clock that the screens have
    QString withoutStart_; ///< who of the start list, as it is said
    QString leftOut_; ///< who is timed and in no classification, as it is said
    QString clockDiffers_; ///< from the starts, as it is said
    QString startsLack_; ///< all of them, as it is said
    QString waitsForChronometer_; ///< what is said while the clock is armed
    bool isStale_ = false; ///< something was stored that is not shown yet
    bool wasShown_ = false;
};

}
