#include "riders/ui/list/backup_question.h"

#include "platform/ui/operator/operator.h"
#include "racedata/texts.h"
#include "riders/texts.h"
#include "riders/ui/list/rider_commands.h"

namespace riders {

bool agreesToRestore(QWidget* window, const RiderTable& table, const QString& backup, const platform::Text& warning)
{
    QStringList lines = {warning.trimmed()};
    const auto add = [&](const platform::Text& caption, const QString& condition) {
        const auto riders = racedata::readRows<racedata::Rider>(table.database(), table.name(),
            racedata::entryColumns(), QString(condition).arg(platform::quotedName(backup)) + " ORDER BY dorsal");
        if (!riders.empty())
            lines << QString() << caption.trimmed() << namesOf(riders);
    };
    if (table.isRace() && table.database().hasTable(backup)) {
        add(text::copyLacks, " WHERE id NOT IN (SELECT id FROM %1)");
        add(text::copyLacksArrival,
            " WHERE retirat IN ('','F') AND id IN (SELECT id FROM %1 WHERE retirat NOT IN ('','F'))");
    }
    return platform::confirmsLoss(window, warning, text::substitucioBaseDadesCopiaSeguretat, lines.join(u'\n'));
}

}
