#pragma once
#include "common/office/installation.h"
#include "platform/ui/windows/window.h"

namespace tools::ravod {

/// The first window of the start clock: on which drive the start files are.
class Form2 : public platform::Window {
public:
    explicit Form2(const common::Folders& folders);
};

}
