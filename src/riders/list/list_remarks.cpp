#include "riders/list/list_remarks.h"

#include "common/values/names.h"
#include "printing/texts.h"
#include "racedata/backups.h"
#include "racedata/ranking/classification.h"
#include "racedata/texts.h"
#include "racedata/track/event_entries.h"
#include "racedata/track/track_events.h"
#include "riders/texts.h"
#include "setup/race/pass_orders.h"

namespace riders {

using common::bibAndFullName;
using racedata::Rider;

QString whyMissing(const RiderList& list, int id)
{
    const Rider rider = list.stored(id);
    if (list.table().isRace() && !list.admits(rider.categoria))
        return text::riderIsNotAdmitted.with(bibAndFullName(rider), rider.categoria) + u' '
            + whatToDoWithNotAdmitted(list, rider.categoria);
    if (list.rowOf(id) >= 0)
        return {};
    if (list.activeFilter())
        return text::riderIsFilteredOut.with(bibAndFullName(rider));
    const auto race
        = std::ranges::find_if(list.races(), [&](const ListRace& each) { return each.number > 0 && each.has(rider); });
    if (race == list.races().end())
        return text::riderIsNotListed.with(bibAndFullName(rider));
    return (race->isGroup ? text::riderIsInGroup : text::riderIsInRace).with(bibAndFullName(rider), race->number);
}

QString whatToDoWithNotAdmitted(const RiderList& list, const QString& category)
{
    const bool isOpen = category.isEmpty() || list.races().front().categories.contains(category);
    const platform::Text& admission
        = isOpen && racedata::isSplitInTwo(*list.table().race()) ? text::splitAgainToAdmit : text::admittedBySettings;
    return text::notAdmittedStandThere.with(text::edicio.trimmed(), text::filterNotAdmitted.trimmed()) + u' '
        + admission;
}

QStringList namesOf(const std::vector<Rider>& riders)
{
    constexpr size_t mostNamed = 8;
    QStringList lines;
    for (size_t place = 0; place < std::min(riders.size(), mostNamed); ++place)
        lines.append(bibAndFullName(riders[place]));
    if (riders.size() > mostNamed)
        lines.append(text::andMoreRiders.with(int(riders.size() - mostNamed)));
    return lines;
}

QString resultsLost(const RiderTable& list, const std::vector<Rider>& riders)
{
    const QStringList events = list.isRace() ? racedata::eventTables(*list.race()) : QStringList();
    const auto hasResult = [&](const Rider& rider) {
        return events.isEmpty() ? racedata::isRanked(rider) : std::ranges::any_of(events, [&](const QString& event) {
            return racedata::hasEventResult(list.database(), event, rider.DNI);
        });
    };
    std::vector<Rider> arrived;
    if (list.isRace())
        std::ranges::copy_if(riders, std::back_inserter(arrived), hasResult);
    return arrived.empty() ? QString() : "\n\n" + text::deletionTakesResults + u'\n' + namesOf(arrived).join(u'\n');
}

QString resultsLost(const RiderTable& list)
{
    if (!list.isRace() || list.isEmpty())
        return {};
    const platform::Database& race = list.database();
    const QString table = racedata::isEmptied(race) ? racedata::automaticBackup : list.name();
    static const auto columns
        = racedata::columnsNamed<Rider>({"dorsal", "nom", "cognom1", "cognom2", "DNI", "retirat"});
    return resultsLost(list, racedata::readRows<Rider>(race, table, columns, " ORDER BY arribada,dorsal"));
}

int notOnTheRoad(const RiderTable& list)
{
    return list.isRace() ? racedata::countRows(list.database(), list.name(), {"retirat<>'A'", {}}) : 0;
}

QString placesThatStay(const RiderTable& list)
{
    const auto& race = list.race();
    const QStringList passes = race ? setup::enteredPassesLost(*race, {}) : QStringList();
    return passes.isEmpty() ? QString() : "\n\n" + text::placesStayWithBibs.with(passes.join("; "));
}

}
