#pragma once
#include "common/ui/side_window.h"
#include "common/ui/typed_ahead.h"
#include "common/values/shared_settings.h"
#include "platform/ui/grids/grid.h"
#include "setup/scales/special_scales.h"
#include "setup/ties/race_rules.h"

namespace setup {

class TeamsPanel;
class TiesPanel;
struct ScaleTask;

/// How a race is ranked: ties, teams, and the points of the special classifications.
class DatosDesempates : public common::SideWindow {
public:
    DatosDesempates(std::shared_ptr<common::Race> race, platform::Reply<> done, QWidget* opener);

protected:
    void showEvent(QShowEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    bool mayClose() override;

private:
    void addScales(QBoxLayout* into);
    void showScales();
    void editScale(const ScaleTask& task);
    void editGroups();
    RaceRules read();
    /// What the window shows; nothing, and the reason at its box, when something cannot be stored.
    std::optional<RaceRules> entered();
    /// False, and said so, when another computer has stored other rules since.
    bool showsWhatIsStored();
    void storeAsPreset();

    RaceRules rules_;
    common::SharedSettings<RaceRules> opened_;
    TiesPanel* ties_;
    TeamsPanel* teams_;
    platform::Rows<SpecialScale> scales_;
    common::EnterUnderWay enter_; ///< for the window behind this one, which opens by itself
};

}
