#pragma once
#include "common/ui/side_window.h"
#include "common/values/shared_settings.h"
#include "platform/ui/boxes/number_box.h"
#include "setup/race/race_passes.h"

class QCheckBox;
class QLabel;

namespace platform {
class ChoiceBox;
class EntryBox;
}

namespace setup {

/// The passes of one special classification: how many, their names, climbs and seconds.
class Datos_Muntanya : public common::SideWindow {
public:
    /// `classification` is its place in passClassifications().
    Datos_Muntanya(std::shared_ptr<common::Race> race, int classification, platform::Reply<> done, QWidget* opener);

private:
    struct Row {
        QLabel* number;
        platform::EntryBox* name;
        platform::ChoiceBox* climb;
        QCheckBox* seconds;
    };

    void layOut();
    void restore();
    void showRows();
    std::vector<PassSetting> entered() const;
    void store();

    const PassClassification& classification_;
    const bool withSeconds_;
    platform::NumberBox* count_ = nullptr;
    std::vector<Row> rows_;
    common::SharedSettings<std::vector<PassSetting>> opened_;
};

}
