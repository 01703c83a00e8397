#pragma once
#include "mtb/ui/console/desk.h"

#include <QPushButton>

namespace common {
class RaceButtons;
class TimeBox;
}
namespace platform {
class Figure;
}

namespace mtb {

/// The right end of the console's band: the races of the event, the race clock, and what starts it.
class ClockBar : public QWidget {
public:
    explicit ClockBar(Desk& desk);

    void tick();
    /// To the button that starts the clock; false while it runs.
    bool takeFocus();
    const QWidget* startButton() const { return start_; }

private:
    QWidget* startControls();
    void display();
    void chooseRace(int number);
    void start(std::optional<common::RaceTime> hour);
    std::optional<std::vector<int>> startAtHour(common::RaceTime hour);
    void followStart(common::RaceTime hour, bool hadPasses, const std::vector<int>& keeping);
    void startAsTyped();
    void synchronise();

    Desk& desk_;
    common::RaceButtons* races_;
    common::TimeBox* hour_;
    platform::Figure* clock_;
    QWidget* starter_ = nullptr;
    QPushButton* start_ = nullptr;
    common::RaceTime added_; ///< what the clock is to read at its start
};

}
