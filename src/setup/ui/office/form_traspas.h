#pragma once
#include "platform/ui/window.h"

namespace setup {

/// Which bibs riders keep when a race's list is copied into the principal master.
enum class DorsalsDelMaster {
    cap, ///< all get 0
    marcats, ///< those of the riders marked "*"
    tots,
};

/// Asks for it before the copy. "Sortir" hands back nothing.
class FormTraspas : public platform::Window {
public:
    explicit FormTraspas(platform::Reply<DorsalsDelMaster> done, QWidget* opener);
};

}
