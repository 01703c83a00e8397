#pragma once
#include "common/texts.h"

class QWidget;

namespace common {

/// For a window that closes with something unstored, because of `reason` where there is one: whether the operator
/// leaves all the same.
bool leavesUnstored(QWidget* window, const QString& reason = {}, const platform::Text& question = text::leaveUnstored);

}
