#pragma once
#include "platform/ui/windows/window.h"

namespace common {

/// What this program is and does, which version it is, and where a newer one may be.
class FrmAbout : public platform::Window {
public:
    explicit FrmAbout(QWidget* opener);

private:
    void startSysInfo();
};

}
