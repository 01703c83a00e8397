#pragma once
#include "common/office/installation.h"
#include "platform/ui/windows/window.h"

namespace setup {

/// The edition's own shield, a file among the pictures.
QString shieldOf(const common::Installation& installation);

/// Chooses the first page header and the first page footer of printed reports.
class FormCabezal : public platform::Window {
public:
    FormCabezal(const common::Installation& installation, QWidget* opener);
};

}
