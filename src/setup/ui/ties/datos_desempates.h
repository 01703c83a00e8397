#pragma once
#include "common/ui/settings_window.h"
#include "common/ui/typed_ahead.h"
#include "platform/ui/grids/grid.h"
#include "setup/scales/special_scales.h"
#include "setup/ties/race_rules.h"

namespace setup {

class TeamsPanel;
class TiesPanel;
struct ScaleTask;

/// How a race is ranked: ties, teams, and the points of the special classifications.
class DatosDesempates : public common::SettingsWindow<RaceRules> {
public:
    DatosDesempates(std::shared_ptr<common::Race> race, platform::Reply<> done, QWidget* opener);

protected:
    void showEvent(QShowEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    RaceRules stored() override;
    RaceRules entered() override;

private:
    void addScales(QBoxLayout* into);
    void showScales();
    void editScale(const ScaleTask& task);
    void editGroups();
    /// False, with the reason at its box, when something cannot be stored.
    bool isSound();
    void storeAsPreset();

    RaceRules rules_;
    TiesPanel* ties_;
    TeamsPanel* teams_;
    platform::Rows<SpecialScale> scales_;
    common::EnterUnderWay enter_; ///< for the window behind this one, which opens by itself
};

}
