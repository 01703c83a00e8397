#pragma once
#include "sprints/ui/sprint_desk.h"

#include <QGroupBox>

class QGridLayout;
class QListWidget;

namespace sprints {

/// The laps and the withdrawal of one rider, and the way back for those who have withdrawn.
class RiderPanel : public QGroupBox {
public:
    explicit RiderPanel(const SprintDesk& desk);

    /// Nothing empties the boxes.
    void display(const racedata::Rider* rider);

private:
    QLineEdit* addLaps(QGridLayout* grid, int racedata::Rider::*laps, bool isOn);
    /// The bib in the box, looked up; 0 when there is none or it was refused.
    int chosenBib();
    void withdraw();
    void toggleWithdrawn();
    void reinstate(int dorsal);

    const SprintDesk& desk_;
    platform::EntryBox* bib_;
    QLineEdit* lost_;
    QLineEdit* gained_;
    QListWidget* withdrawn_;
};

}
