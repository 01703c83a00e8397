#pragma once
#include "common/ui/settings_window.h"
#include "platform/ui/boxes/number_box.h"
#include "setup/scales/scale_task.h"

namespace setup {

class PlaceBoxes;
class ScalePart;

/// Edits one scale by place, points or money. When it is gone it hands back what was stored;
/// nothing when the operator left without storing.
class Datos_Puntos : public common::SettingsWindow<ScaleSheet, platform::Window> {
public:
    Datos_Puntos(ScaleTask task, platform::Reply<std::optional<ScaleSheet>> done, QWidget* opener);
    ~Datos_Puntos() override;

protected:
    ScaleSheet stored() override;
    ScaleSheet entered() override;

private:
    void layOut();
    void addTotal();
    void addCommands(QBoxLayout* into);
    void displayStored();
    void display(const ScaleSheet& sheet);
    void showTitle();
    /// The first box whose text cannot be stored.
    platform::NumberBox* wrong() const;
    void pickTable();
    /// To the box that is typed next.
    void goOn();
    void store();

    ScaleTask task_;
    platform::Reply<std::optional<ScaleSheet>> done_;
    std::optional<ScaleSheet> accepted_;
    PrizeTable table_;
    Allowances allowances_;
    platform::NumberBox* count_ = nullptr;
    PlaceBoxes* places_ = nullptr;
    std::vector<ScalePart*> parts_;
};

}
