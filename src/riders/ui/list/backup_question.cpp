#include "riders/ui/list/backup_question.h"

#include "platform/ui/operator/operator.h"
#include "riders/changes/recovery.h"
#include "riders/list/list_remarks.h"
#include "riders/texts.h"

namespace riders {

bool agreesToRestore(QWidget* window, const RiderTable& table, const QString& backup, const platform::Text& warning)
{
    QStringList lines = {warning.trimmed()};
    const auto add = [&](const platform::Text& caption, const std::vector<racedata::Rider>& riders) {
        if (!riders.empty())
            lines << QString() << caption.trimmed() << namesOf(riders);
    };
    if (table.isRace()) {
        const RecoveryChanges changes = changesWith(table, backup);
        add(text::copyLacks, changes.leaving);
        add(text::copyLacksArrival, changes.losingArrival);
    }
    return platform::confirmsLoss(window, warning, text::substitucioBaseDadesCopiaSeguretat, lines.join(u'\n'));
}

}
