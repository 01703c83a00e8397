#pragma once
#include "mtb/race/leader.h"
#include "platform/ui/windows/window.h"

namespace platform {
class NumberBox;
}

namespace mtb {

/// Changes, in the middle of a race, the laps and distance of its groups, and says how long each will take at the pace
/// so far. Hands back the whole set-up.
class LapsDialog : public platform::Window {
public:
    LapsDialog(
        const TimedRace& timed, const Leader& leader, platform::Reply<racedata::LapSetup> changed, QWidget* opener);

protected:
    bool mayClose() override;

private:
    struct Row {
        platform::NumberBox* laps;
        platform::NumberBox* km;
    };
    Row addRow(QGridLayout* grid, int index, bool inRace, const Leader& leader);
    /// With the laps and kilometres that the boxes show.
    racedata::LapSetup entered() const;
    void accept();

    racedata::LapSetup setup_;
    platform::Reply<racedata::LapSetup> changed_;
    std::vector<Row> rows_;
    QPushButton* continue_ = nullptr;
};

}
