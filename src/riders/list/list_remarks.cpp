#include "riders/list/list_remarks.h"

#include "common/values/names.h"
#include "printing/texts.h"
#include "racedata/backups.h"
#include "racedata/ranking/classification.h"
#include "racedata/track/event_entries.h"
#include "racedata/track/track_events.h"
#include "riders/texts.h"
#include "setup/race/pass_orders.h"

namespace riders {

using common::bibAndFullName;
using racedata::Rider;

namespace {

racedata::Columns<Rider> namedColumns()
{
    return racedata::columnsNamed<Rider>({"dorsal", "nom", "cognom1", "cognom2", "DNI", "retirat"});
}

}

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
    QStringList names;
    for (const Rider& rider : riders)
        names.append(bibAndFullName(rider));
    return common::firstOf(names);
}

common::Loss lossOf(const RiderTable& list, const QString& question, const std::vector<Rider>& riders)
{
    if (!list.isRace())
        return {question};
    const QStringList events = racedata::eventTables(*list.race());
    const auto hasResult = [&](const Rider& rider) {
        return events.isEmpty() ? racedata::isRanked(rider) : std::ranges::any_of(events, [&](const QString& event) {
            return racedata::hasEventResult(list.database(), event, rider.DNI);
        });
    };
    common::Loss loss{question};
    std::vector<Rider> arrived;
    for (const Rider& rider : riders) {
        const bool hasArrived = hasResult(rider);
        if (hasArrived)
            arrived.push_back(rider);
        loss.going.append(hasArrived ? text::riderWithResult.with(bibAndFullName(rider)) : bibAndFullName(rider));
    }
    if (!arrived.empty())
        loss.question += "\n\n" + text::deletionTakesResults + u'\n' + namesOf(arrived).join(u'\n');
    return loss;
}

common::Loss lossOf(const RiderTable& list, const QString& question)
{
    if (!list.isRace() || list.isEmpty())
        return {question};
    const platform::Database& race = list.database();
    const QString table = racedata::isEmptied(race) ? racedata::automaticBackup : list.name();
    return lossOf(list, question, racedata::readRows<Rider>(race, table, namedColumns(), " ORDER BY arribada,dorsal"));
}

common::Loss lossOfResults(const RiderTable& list)
{
    std::vector<Rider> riders;
    if (list.isRace())
        riders = racedata::readRows<Rider>(list.database(), list.name(), namedColumns(), " WHERE retirat<>'A'");
    return riders.empty()
        ? common::Loss()
        : common::Loss{text::copyResetsResults.with(int(riders.size())), lossOf(list, {}, riders).going};
}

QString placesThatStay(const RiderTable& list)
{
    const auto& race = list.race();
    const QStringList passes = race ? setup::enteredPassesLost(*race, {}) : QStringList();
    return passes.isEmpty() ? QString() : "\n\n" + text::placesStayWithBibs.with(passes.join("; "));
}

}
