#include "riders/changes/start_control.h"

#include "platform/text/numbers.h"
#include "racedata/timing/lap_files.h"

namespace riders {

namespace {

int bibOf(const QString& entry)
{
    return int(std::clamp(platform::leadingNumber(entry), 0., 1e9));
}

}

StartControl::StartControl(const RiderList& list)
    : NotedBibs(
        *list.table().race(), QString("control de salida %1.txtFormato_Masters.dat").arg(list.race().number), " 0")
    , list_(list)
{
}

QSet<int> StartControl::started() const
{
    QSet<int> bibs;
    for (const QString& entry : entries())
        bibs.insert(bibOf(entry));
    const RiderTable& table = list_.table();
    for (const int bib : racedata::bibsWithLaps(table.race()->folder()))
        bibs.insert(bib);
    QSet<int> withResult;
    table.database().each("SELECT id FROM " + platform::quotedName(table.name())
            + " WHERE retirat<>? AND NOT (retirat=? AND coalesce(IRM,'')='DNS')",
        {racedata::letterOf(racedata::Status::notArrived), racedata::letterOf(racedata::Status::withdrawn)},
        [&](const platform::Row& row) { withResult.insert(row.number(0)); });
    for (const ListRow& rider : list_.rows())
        if (withResult.contains(rider->id))
            bibs.insert(rider->dorsal);
    return bibs;
}

ListRows StartControl::absent() const
{
    ListRows riders = list_.rows();
    std::erase_if(riders,
        [bibs = started()](const ListRow& rider) { return rider->dorsal <= 0 || bibs.contains(rider->dorsal); });
    return riders;
}

QSet<int> StartControl::idsOfAbsent() const
{
    QSet<int> ids;
    for (const ListRow& rider : absent())
        ids.insert(rider->id);
    return ids;
}

QStringList StartControl::notStarted() const
{
    QStringList bibs;
    for (const ListRow& rider : absent())
        bibs.append(QString::number(rider->dorsal));
    return bibs;
}

QStringList StartControl::notEntered() const
{
    QSet<int> entered = {0};
    for (const ListRow& rider : list_.rows())
        entered.insert(rider->dorsal);
    QStringList bibs = entries();
    bibs.removeIf([&](const QString& entry) { return entered.contains(bibOf(entry)); });
    return bibs;
}

QString StartControl::deleteNotStarted()
{
    const RiderTable& table = list_.table();
    QSet<int> absent = idsOfAbsent();
    QString remark;
    table.store([&](platform::Transaction& transaction) {
        // Whoever was noted on another computer meanwhile has started.
        refresh();
        absent &= idsOfAbsent();
        remark = racedata::esborraInscrits(transaction, table.name(), racedata::Condition::riders(absent.values()));
    });
    return remark;
}

}
