#pragma once
#include "setup/race_passes.h"
#include "setup/ui/side_window.h"

class QCheckBox;
class QLabel;

namespace platform {
class ChoiceBox;
class EntryBox;
}

namespace setup {

class NumberBox;

/// The passes of one special classification: how many, their names, climbs and seconds.
class Datos_Muntanya : public SideWindow {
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
    void store();

    const PassClassification& classification_;
    const bool withSeconds_;
    NumberBox* count_ = nullptr;
    std::vector<Row> rows_;
};

}
