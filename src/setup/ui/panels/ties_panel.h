#pragma once
#include "setup/ties/race_rules.h"
#include "setup/ui/panels/panel.h"

class QCheckBox;
class QVBoxLayout;

namespace setup {

/// How riders are told apart who are equal: in the general classification, at the passes, and
/// in the points for their place.
class TiesPanel : public QWidget {
public:
    explicit TiesPanel(const common::Race& race);

    void display(const RaceRules& rules);
    void collect(RaceRules& rules) const;

private:
    void addGeneral(QVBoxLayout* into);
    void addPasses(QVBoxLayout* into);
    void addExequo(QVBoxLayout* into);
    /// First places count before second ones, and those before third ones.
    void settlePlaces(int clicked);

    std::vector<OrderOption> generalOptions_;
    platform::Options* general_;
    platform::Options* passes_;
    std::array<QCheckBox*, 3> places_;
    platform::Options* exequo_;
};

}
