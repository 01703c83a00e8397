#pragma once
#include "platform/ui/operator/operator.h"

namespace platform {

/// The dialog behind `askForFile`, the desktop's own where it has one. Gives the real path.
std::optional<QString> showFileDialog(QWidget* opener, const FileQuestion& question);

}
