#include "riders/listings/listing_source.h"

#include "platform/files/paths.h"
#include "riders/kind_rules.h"
#include "riders/next_start.h"

namespace riders {

ListingSource ListingSource::of(const RiderList& list, const common::Installation& installation)
{
    const RiderTable& table = list.table();
    const common::Folders& folders = installation.folders();
    const bool isCatalan = installation.edition().language == platform::Language::catalan;
    ListingSource source{table, list.rows(), list.setting(), list.view(), list.filterText().trimmed(),
        table.isRace() ? printing::ReportSubject::of(*table.race())
                       : printing::ReportSubject{.title = table.title().trimmed(),
                           .titles = common::PrintTitles::read(isCatalan ? folders.catala : folders.castella)}};
    if (list.race().number > 0)
        source.subject.fileName += " - " + list.race().name();
    return source;
}

QHash<int, QString> ListingSource::column(const QString& name) const
{
    QHash<int, QString> values;
    table.database().each("SELECT id," + platform::quotedName(name) + " FROM " + platform::quotedName(table.name()), {},
        [&](const platform::Row& row) { values.insert(row.number(0), row.text(1)); });
    return values;
}

ListRows ListingSource::byBibs() const
{
    const bool hasLegs = rules::isRelay.holdsFor(setting.kind);
    ListRows sorted = riders;
    std::ranges::stable_sort(sorted, {}, [&](const ListRow& rider) {
        return std::tuple(rider->dorsal, hasLegs ? rider->copa : QString(), rider->club, rider->key);
    });
    return sorted;
}

ListingSource ListingSource::atNextStart() const
{
    const NextStart start = NextStart::of(table, setting, NextStart::For::signingOn);
    ListingSource next = *this;
    if (start.stage) {
        next.setting.record = start.stage->record();
        next.subject = printing::ReportSubject::of(*start.stage);
    } else if (!start.isFirst) {
        next.subject.title = next.setting.record.titolCursa = setting.series.nameWithoutNumber();
        next.subject.date = next.setting.record.dataCursa = QString();
        next.subject.fileName = platform::nameOf(table.race()->folderAround());
    }
    std::erase_if(next.riders, [&](const ListRow& row) { return start.left.contains(row->id); });
    return next;
}

}
