#include "riders/entry/rider_search.h"

#include "common/values/names.h"
#include "platform/text/numbers.h"
#include "racedata/conditions.h"
#include "racedata/entries/paired_riders.h"

#include <algorithm>

namespace riders {

using racedata::Condition;

namespace {

const QString select = "SELECT rider.id,dorsal,cognom1,cognom2,nom,categoria,publicitat,codiUCI FROM ";

FoundRider found(const platform::Row& row)
{
    return {row.number(0), row.number(1), row.text(2), row.text(3), row.text(4), row.text(5), row.text(6),
        racedata::yearOfBirth(row.text(7))};
}

std::vector<FoundRider> withSurname(const RiderTable& table, const QString& beginning)
{
    const QStringList ids = platform::textsOf(table.idsWithSurname(beginning));
    // The ids as one value: a statement for all of them, in their order.
    return table.database().read(select + "json_each(?) AS wanted JOIN " + platform::quotedName(table.name())
            + " AS rider ON rider.id=wanted.value ORDER BY wanted.key",
        {QString(u'[' + ids.join(u',') + u']')}, found);
}

Condition conditionOf(const RiderSearch& search)
{
    switch (search.by) {
    case RiderSearch::By::dorsal:
        return {"dorsal=?", {platform::parseWhole(search.text).value_or(0)}};
    case RiderSearch::By::codiUCI:
        return Condition::equal("codiUCI", search.text);
    case RiderSearch::By::club:
        return Condition::club(search.text);
    case RiderSearch::By::publicitat:
        return Condition::sponsor(search.text);
    case RiderSearch::By::beginningOfClub:
        return Condition::beginsWith("club", {search.text});
    default:
        return {};
    }
}

}

std::vector<FoundRider> cercaCorredors(const RiderTable& table, const RiderSearch& search)
{
    std::vector<FoundRider> riders;
    if (search.by == RiderSearch::By::cognom) {
        const QString typed = QString(search.text).replace(u',', u' ').simplified();
        riders = withSurname(table, typed);
        if (const qsizetype blank = typed.indexOf(u' '); riders.empty() && blank > 0) { // a whole name
            riders = withSurname(table, typed.first(blank));
            std::erase_if(riders, [key = common::searchKey(typed)](const FoundRider& rider) {
                FoundRider shown = rider;
                shown.cognom2.clear(); // as messages name him
                return !common::searchKey(racedata::fullNameKey(rider)).startsWith(key)
                    && !common::searchKey(racedata::fullNameKey(shown)).startsWith(key);
            });
        }
        // Whoever types "muñoz" means "MUÑOZ" sooner than "MUNOZ".
        std::ranges::stable_partition(riders, [key = common::nameKey(typed)](const FoundRider& rider) {
            return racedata::fullNameKey(rider).startsWith(key);
        });
    } else {
        const Condition condition = conditionOf(search) && Condition::categories(search.categories);
        riders = table.database().read(
            select + platform::quotedName(table.name()) + " AS rider" + condition.where(), condition.values, found);
        ordena(riders, FoundOrder::cognomsNom);
    }
    if (!search.categories.isEmpty())
        std::erase_if(riders, [&](const FoundRider& rider) { return !search.categories.contains(rider.categoria); });
    return riders;
}

void ordena(std::vector<FoundRider>& riders, FoundOrder order)
{
    if (order != FoundOrder::cognomsNom)
        ordena(riders, FoundOrder::cognomsNom);
    const auto keyOf = [order](const FoundRider& rider) {
        switch (order) {
        case FoundOrder::dorsal:
            return QString("%1").arg(rider.dorsal, 10, 10, QChar(u'0'));
        case FoundOrder::categoria:
            return rider.categoria;
        case FoundOrder::publicitat:
            return common::nameKey(rider.publicitat);
        case FoundOrder::naixement:
            return rider.naixement;
        default:
            return common::nameKey(rider.cognom1 + u'\t' + rider.cognom2 + u'\t' + rider.nom);
        }
    };
    std::vector<std::pair<QString, size_t>> keys;
    keys.reserve(riders.size());
    for (size_t place = 0; place < riders.size(); ++place)
        keys.emplace_back(keyOf(riders[place]), place);
    std::sort(keys.begin(), keys.end());
    std::vector<FoundRider> sorted;
    sorted.reserve(riders.size());
    for (const auto& key : keys)
        sorted.push_back(std::move(riders[key.second]));
    riders = std::move(sorted);
}

}
