#pragma once
#include "racedata/laps/lap_setup.h"

#include <QHash>
#include <QWidget>

class QGridLayout;
class QLabel;

namespace platform {
class NumberBox;
class Options;
}

namespace setup {

/// One group of a lap race: its race, laps, distance and start, and its categories with their own starts.
class GroupPanel : public QWidget {
public:
    /// Groups count from 1.
    GroupPanel(const racedata::LapSetup& setup, int number);

    void showRaces(const racedata::LapSetup& setup);
    /// What the other kinds of start ask for keeps what was typed, and does not count.
    void offerStarts(racedata::StartType start);
    void collect(racedata::LapSetup& setup) const;
    /// As they were typed, those for the other kinds of start too.
    racedata::LapGroup starts() const;
    /// A category that `starts` has not keeps its own.
    void showStarts(const racedata::LapGroup& starts);

    /// The laps come first.
    const std::vector<platform::NumberBox*>& boxes() const { return boxes_; }
    platform::Options& races() const { return *races_; }

private:
    QGridLayout* figures();
    QGridLayout* categories(const racedata::LapGroup& group);

    int number_;
    std::vector<platform::NumberBox*> boxes_;
    platform::Options* races_;
    QLabel* openRaces_; ///< why some of them are off
    platform::NumberBox* laps_;
    platform::NumberBox* km_;
    platform::NumberBox* interval_;
    QHash<QString, platform::NumberBox*> offsets_; ///< by category
};

/// Switches the buttons of a row of options on or off by their place in it.
void enableOptions(const platform::Options& options, const std::function<bool(int place)>& isOn);

}
