#pragma once
#include "mtb/ui/console/desk.h"

#include <QGroupBox>

namespace platform {
class Figure;
}

namespace mtb {

/// The lap in work, how long the leader has been on it, how much of it is left at his pace, and the change of lap.
class LapPanel : public QGroupBox {
public:
    explicit LapPanel(Desk& desk);

    void tick();
    /// What stands there in the place of the lap times while the lap is a point on the course.
    void addPointState(QWidget* state);

    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void display();

    Desk& desk_;
    QLabel* lap_;
    QLabel* laps_;
    platform::Figure* lapTime_;
    platform::Figure* left_;
    QLabel* checkpoint_;
    QLabel* distance_; ///< of the first group, where categories ride in several
    QWidget* pointState_ = nullptr;
};

}
