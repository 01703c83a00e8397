#include "common/ui/leave_unstored.h"

#include "common/texts.h"
#include "platform/ui/operator/operator.h"

namespace common {

bool leavesUnstored(QWidget* window, const QString& reason)
{
    return platform::agrees(window, {text::leaveUnstored, reason + "\n\n" + text::leaveUnstored});
}

}
