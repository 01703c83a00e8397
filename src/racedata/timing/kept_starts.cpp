#include "racedata/timing/kept_starts.h"

#include "common/race/race_database.h"
#include "common/stored_names.h"
#include "platform/text/listed.h"
#include "racedata/backups.h"
#include "racedata/entries/paired_riders.h"
#include "racedata/ranking/bonuses.h"
#include "racedata/rider_ids.h"
#include "racedata/texts.h"
#include "racedata/timing/chip_reads.h"
#include "racedata/timing/second_series.h"

#include <algorithm>
#include <map>

namespace racedata {

namespace {

const QString keptStarters = "sortidesGuardades"; ///< whoever was deleted
const QString orderThen = "ordreGuardat"; ///< in which he had his place, with all the others

/// A chronometer may have seen him leave some seconds off.
bool startsOtherwise(const Starter& now, const Starter& before, int serie)
{
    return now.order(serie) <= 0 || (now.start(serie) != before.start(serie) && !now.hasStarted(serie));
}

/// Whoever was deleted has his start as long as the next one behind him, or else the last one ahead, starts as before:
/// new orders, intervals and delays change that, wherever they come from.
void forgetFormerStarts(platform::Transaction& riders)
{
    const auto columns
        = columnsNamed<Starter>({"orden", "tempsSortida", "sortit1", "orden2", "tempsSortida2", "sortit2"});
    const Starters deleted = readRows<Starter>(riders, keptStarters, columns);
    if (deleted.empty() || !riders.database().hasTable(orderThen))
        return;
    QHash<int, Starter> listed;
    for (const Starter& starter : readRows<Starter>(riders, tables::riders, columns))
        listed.insert(starter.id, starter);
    const Starters then = readRows<Starter>(riders, orderThen, columns);
    Starters kept = deleted;
    for (const int serie : {1, 2}) {
        std::map<int, bool> otherwise; // by their places then
        for (const Starter* before : startListOf(then, serie))
            if (const auto now = listed.constFind(before->id); now != listed.constEnd())
                otherwise[before->order(serie)] = startsOtherwise(*now, *before, serie);
        if (otherwise.empty())
            continue;
        for (Starter& starter : kept) {
            const auto behind = otherwise.upper_bound(starter.order(serie));
            if (behind == otherwise.end() ? otherwise.rbegin()->second : behind->second)
                starter.setOrder(serie, 0);
        }
    }
    changeRows(riders, keptStarters, deleted, kept, columns);
}

void keepOrder(platform::Transaction& riders)
{
    forgetFormerStarts(riders);
    riders.run("DROP TABLE IF EXISTS " + orderThen);
    riders.run("CREATE TABLE " + orderThen
        + " AS SELECT id,orden,tempsSortida,sortit1,orden2,tempsSortida2,sortit2 FROM " + tables::riders);
}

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
    keepOrder(riders);
    tornaFiles(riders, keptStarters, tables::riders, leaving && Condition{"(orden>0 OR orden2>0)", {}});
}

StartsBesideCopy::StartsBesideCopy(platform::Transaction& riders, const common::Race& event, const QString& copy)
    : riders_(riders)
    , event_(event)
    , startAlone_(startAlone(event))
{
    if (!startAlone_)
        return;
    Starters starters;
    if (riders.database().hasTable(keptStarters)) {
        forgetFormerStarts(riders);
        starters = readRows<Starter>(riders, keptStarters);
    }
    const size_t left = starters.size();
    std::ranges::move(readStarters(riders, tables::riders), std::back_inserter(starters));
    readChipReads(event, starters);
    const PairedRiders pairs = PairedRiders::withCopy(riders, copy);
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
    giveTimes(after);
    storeStarters(riders_, tables::riders, before, after);
    storeChipReads(riders_, event_, before, after);
    if (riders_.database().hasTable(keptStarters)) {
        riders_.run("DELETE FROM " + keptStarters + " WHERE id IN (SELECT id FROM " + tables::riders + ")");
        keepOrder(riders_);
    }
    return missingIn(after);
}

void StartsBesideCopy::giveTimes(Starters& starters) const
{
    const bool isDownhill = common::rules::isDownhill.holdsFor(event_.kind());
    const TotalRule rule(SecondSeries::read(event_).countedIn(starters), countsBonuses(event_));
    for (const int serie : isDownhill ? std::vector{1, 2} : std::vector{0})
        for (Starter& starter : starters)
            if (known_.contains(starter.id) && known_[starter.id].start(serie) != starter.start(serie))
                calculaTempsCursa(starter, serie, rule);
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
