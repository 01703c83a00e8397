#include "common/ui/leave_unstored.h"

#include "platform/ui/operator/operator.h"

namespace common {

bool leavesUnstored(QWidget* window, const QString& reason, const platform::Text& question)
{
    return platform::agrees(window, {question, reason.isEmpty() ? QString() : reason + "\n\n" + question});
}

}
