#include "riders/changes/given_offsets.h"

#include "common/values/names.h"
#include "riders/kind_rules.h"
#include "riders/texts.h"

namespace riders {

using platform::Transaction;
using racedata::Rider;

namespace {

QString outcomeOf(std::span<const Rider> riders)
{
    return text::offsetsGiven.with(int(riders.size()), racedata::offsetsOf(riders));
}

/// "70 Vidal, Oriol (0:00:00)": who started otherwise than his category, and does no longer.
QString whoLostHisOwn(const std::vector<Rider>& before, const std::vector<Rider>& after)
{
    const racedata::CategoryStarts starts(before);
    QStringList riders;
    for (size_t i = 0; i < before.size(); ++i) {
        const common::RaceTime own = racedata::offsetOf(before[i]);
        if (own != racedata::offsetOf(after[i]) && own != starts.commonOffset(before[i].categoria).value_or(own))
            riders.append(QString("%1 (%2)").arg(common::bibAndName(before[i]), racedata::offsetsOf({&before[i], 1})));
    }
    return riders.isEmpty() ? QString() : text::ownOffsetsReplaced.with(riders.join("; "));
}

}

OffsetsGiven giveStartOffsets(const RiderList& list, const racedata::StartOffsets& offsets)
{
    std::vector<Rider> before;
    for (const ListRow& rider : list.rows())
        before.push_back(list.stored(rider->id));
    std::vector<Rider> after = before;
    const std::span<const Rider> given = posarTempsSortida(after, offsets);
    const RiderTable& table = list.table();
    const bool isStartOrder = table.isRace() && rules::startsApart.holdsFor(table.race()->kind());
    const bool isKept = isStartOrder && offsets.numbers == racedata::StartOffsets::Numbers::none;
    table.store([&](Transaction& transaction) {
        changeRows(transaction, table.name(), before, after,
            racedata::columnsNamed<Rider>(isKept ? QStringList{"difTemps"} : QStringList{"difTemps", "orden"}));
    });
    return {outcomeOf(given), whoLostHisOwn(before, after)};
}

OffsetsGiven copiaDifTempsSortida(const RiderTable& table)
{
    table.store([&](Transaction& transaction) {
        transaction.run("UPDATE " + platform::quotedName(table.name()) + " SET difTemps=substr(tempsSortida,2,7)");
    });
    return {outcomeOf(
                racedata::readRows<Rider>(table.database(), table.name(), racedata::columnsNamed<Rider>({"difTemps"}))),
        {}};
}

}
