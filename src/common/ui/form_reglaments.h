#pragma once
#include "common/office/installation.h"
#include "platform/ui/grids/grid.h"
#include "platform/ui/windows/window.h"

namespace common {

/// The rule books that the office keeps, to look something up.
class FormReglaments : public platform::Window {
public:
    FormReglaments(const Installation& installation, QWidget* opener);

private:
    QString folder_;
    platform::Rows<QString> files_;
    platform::Grid* grid_;
};

}
