#pragma once
#include "track/ui/tournament/round_panel.h"

class QLineEdit;

namespace track {

/// The heats of a round: their riders on the left, and on the right a box for the bib that took each place.
class HeatPanel : public RoundPanel {
public:
    HeatPanel(platform::Window& window, Tournament& tournament);

    void display() override;
    void refuse(size_t row, const QString& problem) override;

private:
    QWidget* addHeat(int heat);
    bool store(size_t line);

    std::vector<QLineEdit*> boxes_;
};

}
