#pragma once
#include "common/installation.h"
#include "platform/ui/window.h"

namespace setup {

/// Chooses the first page header and the first page footer of printed reports.
class FormCabezal : public platform::Window {
public:
    FormCabezal(const common::Installation& installation, QWidget* opener);
};

}
