#pragma once
#include "common/ui/race_buttons.h"
#include "riders/list/rider_list.h"

#include <QWidget>

#include <map>

class QCheckBox;
class QLabel;
class QToolButton;

namespace riders {

/// Says above the rider list which race is in view, in which order and with which columns, and
/// lets the operator choose others.
class ViewBar : public QWidget {
    Q_OBJECT

public:
    ViewBar();

    /// For the window to place in its band.
    QWidget* raceButtons() const { return races_; }

    /// The race's settings say which races and boxes there are.
    void build(const RiderList& list);
    void display(const RiderList& list);
    /// Whether a double click on a rider shows his events.
    void showTrackEvents(bool chosen);

Q_SIGNALS:
    void trackEventsChosen(bool chosen);
    void raceChosen(int number);
    void sortedChosen(bool sorted);
    void repeatedBibsChosen(bool allowed);
    void columnsChosen(riders::ColumnSet set);

private:
    common::RaceButtons* races_;
    QCheckBox* sorted_;
    QLabel* alwaysSorted_;
    QLabel* order_;
    QCheckBox* trackEvents_;
    QCheckBox* repeatedBibs_;
    std::map<ColumnSet, QToolButton*> sets_;
};

}
