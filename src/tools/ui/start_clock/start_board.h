#pragma once
#include "tools/start_clock/start_clock.h"

#include <QFrame>

#include <array>

class QLabel;

namespace tools {

/// What the riders see of the start clock. It grows with the window; its colours are in the style sheet.
class StartBoard : public QFrame {
public:
    StartBoard();

    void visaulitzar(const StartClock& clock, const QDateTime& now, QTime hour);

private:
    QWidget* clocks();
    QWidget* nextRider();

    QLabel* countdown_;
    QLabel* raceTime_;
    QLabel* hour_;
    std::array<QLabel*, 3> ready_;
    QLabel* bib_;
    QLabel* name_;
    QLabel* team_;
    QLabel* category_;
    QLabel* startTime_;
};

}
