#pragma once
#include "riders/ui/entry/entry_panel.h"
#include "setup/ui/panels/panel.h"

#include <array>

class QCheckBox;

namespace riders {

/// In which classifications the rider counts; in a relay, which leg he rides.
class MarksPanel : public EntryPanel {
public:
    explicit MarksPanel(const EntryOffer& offer);

    void display(const RiderEntry& entry) override;
    void collect(Rider& rider) const override;

private:
    QCheckBox* cup_;
    QCheckBox* teams_;
    std::array<QCheckBox*, 4> classifications_;
    platform::Options* leg_ = nullptr;
};

}
