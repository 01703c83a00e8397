#include "riders/listings/listed_riders.h"

#include "riders/kind_rules.h"

namespace riders {

ListedRiders ListedRiders::of(const RiderList& list, const common::Installation& installation)
{
    const RiderTable& table = list.table();
    const common::Folders& folders = installation.folders();
    const bool isCatalan = installation.edition().language == platform::Language::catalan;
    return {table, list.rows(), list.setting(), list.view(), list.filterText().trimmed(),
        table.isRace() ? printing::ReportSubject::of(*table.race())
                       : printing::ReportSubject{.title = table.title().trimmed(),
                           .titles = common::PrintTitles::read(isCatalan ? folders.catala : folders.castella)}};
}

QHash<int, QString> ListedRiders::column(const QString& name) const
{
    QHash<int, QString> values;
    table.database().each("SELECT id," + platform::quotedName(name) + " FROM " + platform::quotedName(table.name()), {},
        [&](const platform::Row& row) { values.insert(row.number(0), row.text(1)); });
    return values;
}

ListRows ListedRiders::byBibs() const
{
    const bool hasLegs = rules::isRelay.holdsFor(setting.kind);
    ListRows sorted = riders;
    std::ranges::stable_sort(sorted, {}, [&](const ListRow& rider) {
        return std::tuple(rider->dorsal, hasLegs ? rider->copa : QString(), rider->club, rider->key);
    });
    return sorted;
}

}
