#pragma once
#include "common/ui/settings_window.h"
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
class Datos_Muntanya : public common::SettingsWindow<std::vector<PassSetting>> {
public:
    /// `classification` is its place in passClassifications().
    Datos_Muntanya(std::shared_ptr<common::Race> race, int classification, platform::Reply<> done, QWidget* opener);

protected:
    std::vector<PassSetting> stored() override;
    std::vector<PassSetting> entered() override;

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
    void store();

    const PassClassification& classification_;
    const bool withSeconds_;
    platform::NumberBox* count_ = nullptr;
    std::vector<Row> rows_;
};

}
