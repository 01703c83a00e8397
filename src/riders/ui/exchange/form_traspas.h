#pragma once
#include "platform/ui/windows/window.h"
#include "racedata/masters/passed_riders.h"

namespace riders {

using racedata::DorsalsDelMaster;

/// Asks which bibs riders keep before a race's list is copied into a master. "Sortir" hands back nothing.
class FormTraspas : public platform::Window {
public:
    explicit FormTraspas(platform::Reply<DorsalsDelMaster> done, QWidget* opener);
};

}
