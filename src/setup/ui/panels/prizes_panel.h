#pragma once
#include "setup/ui/panels/panel.h"

class QPushButton;

namespace setup {

/// What the race pays in all.
class PrizesPanel : public Panel {
public:
    explicit PrizesPanel(const common::Race& race);

    void display(const RaceEntries& entries, const Offer& offer) override;
    void collect(RaceEntries&) const override { }

    void showTotal();
    /// Opens the window of the prizes.
    QPushButton* prizesButton() const { return prizes_; }

private:
    const common::Race& race_;
    QPushButton* prizes_;
    QLabel* total_;
};

}
