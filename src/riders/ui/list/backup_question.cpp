#include "riders/ui/list/backup_question.h"

#include "riders/changes/recovery.h"
#include "riders/list/list_remarks.h"
#include "riders/texts.h"

namespace riders {

common::LossQuestion questionToRestore(
    const RiderTable& table, const QString& backup, const platform::Text& warning, racedata::CopiedResults wanted)
{
    const auto loss = [=] {
        QStringList lines = {warning.trimmed()}, going;
        const auto add = [&](const platform::Text& caption, const std::vector<racedata::Rider>& riders) {
            if (!riders.empty())
                lines << QString() << caption.trimmed() << namesOf(riders);
            going += lossOf(table, {}, riders).going;
        };
        if (table.isRace()) {
            const RecoveryChanges changes = changesWith(table, backup, wanted);
            add(text::copyLacks, changes.leaving);
            add(text::copyLacksArrival, changes.losingArrival);
            add(text::copyLacksWithdrawal, changes.losingWithdrawal);
            add(text::copyHasOtherResult, changes.finishingOtherwise);
            add(text::copyHasOtherStart, changes.startingOtherwise);
        }
        return common::Loss{lines.join(u'\n'), going};
    };
    return {warning, text::substitucioBaseDadesCopiaSeguretat, loss};
}

}
