#include "racedata/timing/kept_starts.h"

#include "common/race/race_database.h"
#include "common/stored_names.h"
#include "platform/text/listed.h"
#include "racedata/backups.h"
#include "racedata/entries/paired_riders.h"
#include "racedata/rider_ids.h"
#include "racedata/texts.h"
#include "racedata/timing/chip_reads.h"

#include <algorithm>

namespace racedata {

namespace {

const QString keptStarters = "sortidesGuardades";

std::set<int> placesWithStart(const Starters& starters, int serie)
{
    std::set<int> places;
    for (const Starter& starter : starters)
        if (starter.start(serie))
            places.insert(starter.order(serie));
    return places;
}

/// Nobody gets a place in the order that another one has there.
void giveStart(Starter& starter, const Starter& known, int serie, const std::set<int>& taken)
{
    if (starter.start(serie) || known.order(serie) <= 0 || taken.contains(known.order(serie)))
        return;
    starter.setOrder(serie, known.order(serie));
    starter.setStart(serie, known.start(serie));
    starter.markStarted(serie, known.hasStarted(serie));
}

}

bool startAlone(const common::Race& event)
{
    return common::rules::startsApart.holdsFor(event.kind()) && !common::rules::isTeamTimeTrial.holdsFor(event.kind())
        && !event.isTrackMeeting();
}

void keepStarts(platform::Transaction& riders, const Condition& leaving)
{
    if (!common::isRaceDatabase(riders.database().path()) || !keepsIds(riders))
        return;
    riders.run("CREATE TABLE IF NOT EXISTS " + keptStarters + " AS SELECT * FROM " + tables::riders + " WHERE false");
    tornaFiles(riders, keptStarters, tables::riders, leaving && Condition{"(orden>0 OR orden2>0)", {}});
}

StartsBesideCopy::StartsBesideCopy(platform::Transaction& riders, const common::Race& event, const QString& copy)
    : riders_(riders)
    , event_(event)
    , startAlone_(startAlone(event) && riders.database().hasTable(copy))
{
    if (!startAlone_)
        return;
    Starters starters;
    if (riders.database().hasTable(keptStarters))
        starters = readRows<Starter>(riders, keptStarters);
    const size_t left = starters.size();
    std::ranges::move(readStarters(riders, tables::riders), std::back_inserter(starters));
    readChipReads(event, starters);
    const PairedRiders pairs(
        KnownRider::allOf(riders, tables::riders), KnownRider::allOf(riders, copy), PairedRiders::Lists::ofOneTable);
    for (size_t index = 0; index < starters.size(); ++index) {
        const int id = pairs.rowOf(starters[index].id).value_or(starters[index].id);
        known_.insert(id, starters[index]);
        if (index >= left)
            listed_.insert(id);
    }
}

QString StartsBesideCopy::follow()
{
    if (!startAlone_)
        return {};
    const Starters before = readStarters(riders_, tables::riders);
    Starters after = before;
    for (const bool isListed : {true, false}) // who was deleted comes behind them
        for (const int serie : {1, 2}) {
            const std::set<int> taken = placesWithStart(after, serie);
            for (Starter& starter : after)
                if (known_.contains(starter.id) && listed_.contains(starter.id) == isListed)
                    giveStart(starter, known_[starter.id], serie, taken);
        }
    for (Starter& starter : after)
        if (const auto known = known_.constFind(starter.id); known != known_.constEnd())
            std::tie(starter.chipReads, starter.formerArrivals) = std::tie(known->chipReads, known->formerArrivals);
    storeStarters(riders_, tables::riders, before, after);
    storeChipReads(riders_, event_, before, after);
    if (riders_.database().hasTable(keptStarters))
        riders_.run("DELETE FROM " + keptStarters + " WHERE id IN (SELECT id FROM " + tables::riders + ")");
    return missingIn(after);
}

/// Also who was deleted before the order was made. Others may be out of it on purpose.
QString StartsBesideCopy::missingIn(const Starters& starters) const
{
    QStringList missing;
    for (const Starter& starter : starters)
        if (starter.order(1) <= 0 && starter.retirat != Status::withdrawn
            && (!listed_.contains(starter.id) || known_[starter.id].order(1) > 0))
            missing.append(QString("%1 %2 %3").arg(starter.dorsal).arg(starter.nom, starter.cognom1));
    const bool isMade = std::ranges::any_of(starters, [](const Starter& starter) { return starter.order(1) > 0; });
    return isMade && !missing.isEmpty() ? text::missingInStartOrder.with(platform::listed(missing)) : QString();
}

}
