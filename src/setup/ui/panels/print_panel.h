#pragma once
#include "setup/ui/panels/panel.h"

namespace setup {

/// In which language the race is printed, and how its teams are named there.
class PrintPanel : public Panel {
public:
    explicit PrintPanel(const common::Installation& installation);

    void display(const RaceEntries& entries, const Offer& offer) override;
    void collect(RaceEntries& entries) const override;

private:
    const common::Installation& installation_;
    platform::Options* language_;
    platform::Options* teams_;
};

}
