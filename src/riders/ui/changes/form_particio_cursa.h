#pragma once
#include "platform/ui/windows/window.h"
#include "riders/changes/rewrites.h"

class QCheckBox;

namespace platform {
class NumberBox;
}

namespace riders {

/// Distance and laps of the two races into which one is split. Only its buttons change anything.
class FormParticioCursa : public platform::Window {
public:
    FormParticioCursa(std::shared_ptr<common::Race> race, const RaceSplit& split, QWidget* opener);

private:
    void accept();

    std::shared_ptr<common::Race> race_;
    RaceSplit split_;
    std::vector<platform::NumberBox*> boxes_; ///< kilometres and laps of each race
    QCheckBox* halves_;
};

}
