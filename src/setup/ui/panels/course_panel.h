#pragma once
#include "setup/ui/panels/panel.h"

#include <array>

class QCheckBox;
class QPushButton;

namespace setup {

/// The way of the race, as its kind has it: kilometres, laps, legs, or the track.
class CoursePanel : public Panel {
public:
    CoursePanel();

    void display(const RaceEntries& entries, const Offer& offer) override;
    void collect(RaceEntries& entries) const override;
    QWidget* boxOf(Field field) const override;

    /// Opens the window of laps and races by groups.
    QPushButton* circuitButton() const { return circuit_; }

    /// Opens the window of the events of a track meeting.
    QPushButton* eventsButton() const { return events_; }

private:
    void nameDistances(Distances distances);
    void showTotal();
    void showKilometre();
    void keepPassesInOrder();

    Distances distances_ = Distances::laps;
    std::array<platform::EntryBox*, 3> boxes_;
    QLabel* total_;
    QLabel* secondRace_; ///< the boxes hold the way of the first
    platform::Options* takings_;
    platform::EntryBox* together_;
    QPushButton* circuit_;
    QPushButton* events_;
    QWidget* passes_;
    std::array<QCheckBox*, 4> pass_;
    platform::EntryBox* track_;
    QLabel* kilometre_;
    platform::EntryBox* limit_;
};

}
