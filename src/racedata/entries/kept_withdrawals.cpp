#include "racedata/entries/kept_withdrawals.h"

#include "common/stored_names.h"
#include "platform/text/listed.h"
#include "racedata/conditions.h"
#include "racedata/texts.h"

namespace racedata {

namespace {

const QString keptTable = "retiradesGuardades";
const QString areAbsent = "(SELECT id FROM " + tables::riders + Condition::didNotStart().where() + ")";

}

KeptWithdrawals::KeptWithdrawals(platform::Transaction& riders)
    : riders_(riders)
{
    if (riders.database().hasTable(keptTable))
        riders.run("DELETE FROM " + keptTable + " WHERE id NOT IN " + areAbsent);
    const Condition hadWithdrawn = Condition::hasWithdrawn() && !Condition::didNotStart();
    riders.database().each("SELECT id,IRM FROM " + tables::riders + hadWithdrawn.where(), hadWithdrawn.values,
        [&](const platform::Row& row) { before_[row.number(0)] = row.text(1); });
}

QString KeptWithdrawals::follow()
{
    for (const int id : riders_.database().read(
             "SELECT id FROM " + areAbsent, {}, [](const platform::Row& row) { return row.number(0); }))
        if (const auto had = before_.find(id); had != before_.end()) {
            riders_.run("CREATE TABLE IF NOT EXISTS " + keptTable + " (id INTEGER PRIMARY KEY, IRM TEXT)");
            riders_.run("INSERT OR REPLACE INTO " + keptTable + " VALUES (?,?)", {id, had->second});
        }
    if (!riders_.database().hasTable(keptTable))
        return {};
    const QString areBack = " WHERE retirat='A' AND id IN (SELECT id FROM " + keptTable + ")";
    const auto bibs = riders_.database().read("SELECT dorsal FROM " + tables::riders + areBack + " ORDER BY dorsal", {},
        [](const platform::Row& row) { return row.number(0); });
    if (bibs.empty())
        return {};
    riders_.run("UPDATE " + tables::riders + " SET retirat='R',IRM=(SELECT IRM FROM " + keptTable
        + " AS kept WHERE kept.id=" + tables::riders + ".id)" + areBack);
    return text::hadWithdrawnBefore.with(platform::listed(bibs));
}

}
