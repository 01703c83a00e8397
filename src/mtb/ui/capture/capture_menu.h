#pragma once
#include "platform/ui/commands/command.h"

class QGroupBox;

namespace platform {
class Window;
}

namespace mtb {

class ChipCapture;

/// The timing systems, connecting and disconnecting, and the lists of what was read.
platform::Command captureMenu(ChipCapture& capture);
/// A lamp, the state in words, and one button for the next step.
QGroupBox* captureSheet(platform::Window& console, ChipCapture& capture);

}
