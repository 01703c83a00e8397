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

    /// Without a rider the boxes are empty. A bib that is being typed stays.
    void display(const racedata::Rider* rider);
    /// Esc wipes away what was refused or had no effect; false when there was nothing.
    bool forget();
    /// Whoever was looked up and stands in this sprint was meant for it.
    void haveScored(const Sprint& sprint);

protected:
    /// A click into the bib box empties it for the next bib. A sprint that was typed before lacks only its Enter.
    bool eventFilter(QObject* box, QEvent* event) override;
    /// A figure at a lap button begins the next bib. The Enter behind it must not give a lap to the rider before.
    void keyPressEvent(QKeyEvent* event) override;

private:
    QLineEdit* addLaps(QGridLayout* grid, int racedata::Rider::*laps, bool isOn);
    /// The bib in the box, looked up; 0 when there is none or it was refused.
    int chosenBib();
    /// The same for whatever is then done to the rider.
    int bibToChange();
    QString problem() const;
    /// Enter behind a bib.
    void lookUp();
    void withdraw();
    void toggleWithdrawn();
    void reinstate(int dorsal);

    const SprintDesk& desk_;
    platform::EntryBox* bib_;
    QLineEdit* lost_;
    QLineEdit* gained_;
    QListWidget* withdrawn_;
    QStringList refused_;
    QStringList lookedUp_; ///< one after the other, and nothing was done to them
    QStringList withoutLap_; ///< of them, those whose Enter may have been meant for one
};

}
