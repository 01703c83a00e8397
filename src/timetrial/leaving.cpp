#include "timetrial/leaving.h"

#include "common/race/unfinished_work.h"
#include "common/stored_names.h"
#include "racedata/entries/rider_counts.h"
#include "racedata/ranking/resets.h"
#include "racedata/track/entrant.h"

#include <algorithm>

namespace timetrial {

namespace {

void numeraArribadesPerTemps(platform::Transaction& transaction, const common::RegistreCursa& record)
{
    const Starters before = racedata::readStarters(transaction, tables::riders);
    Starters riders = before;
    racedata::renumeraArribades(riders, record);
    racedata::storeStarters(transaction, tables::riders, before, riders);
    // Now each has a place of his own. A mark that stayed would tie him to the next one who has such a mark.
    racedata::reinicia(transaction, tables::riders, {"exequoArr"});
}

/// Somebody typed "99:99:99" in the finish, or a heat of a Sky Speed race has placed him and taken his time away.
bool hasArrivedWithoutTime(const Starter& rider)
{
    return rider.retirat == racedata::Status::arrived && rider.clasificacio == 0
        && (!rider.temps.isEmpty() || rider.arribada > 0);
}
/// The same in the rows of those who have arrived.
racedata::Condition arrivedWithoutTime()
{
    return !racedata::Condition::hasTime("temps") && racedata::Condition{"temps<>'' OR arribada<>0", {}};
}

/// By time, and behind them who has none. Places from heats stay, and the others are numbered around them.
void numberArrivals(const std::vector<Starter*>& riders)
{
    std::vector<Starter*> numbered;
    std::vector<Starter*> timeless;
    std::vector<int> heatPlaces;
    for (Starter* rider : riders) {
        if (!hasArrivedWithoutTime(*rider)) {
            rider->arribada = rider->clasificacio;
            if (rider->arribada > 0)
                numbered.push_back(rider);
        } else if (rider->temps.isEmpty()) {
            heatPlaces.push_back(rider->arribada);
        } else {
            timeless.push_back(rider);
        }
    }
    std::ranges::stable_sort(timeless, {}, &Starter::arribada);
    for (Starter* rider : timeless) {
        numbered.push_back(rider);
        rider->arribada = int(numbered.size());
    }
    std::ranges::sort(heatPlaces);
    for (Starter* rider : numbered)
        for (const int place : heatPlaces)
            rider->arribada += place <= rider->arribada;
}

/// A draw must not part those whom a keirin has left level.
void handOverOrder(Starter& starter, bool isPursuit)
{
    if (isPursuit || starter.retirat != racedata::Status::arrived)
        starter.arribada = starter.orden;
    if (isPursuit && !starter.time({})) // a new draw has taken it away; a look at the start order must not
        starter.temps = racedata::noTrackTime;
}

/// The track's windows read a time with its thousandths from one text. Who has a place there keeps it, and so a dead
/// heat stays one; behind the `last` of them the others are listed as they started.
void handOverTime(Starter& starter, int last)
{
    const auto time = starter.time({});
    if (!time) {
        starter.arribada = 0;
        return;
    }
    if (starter.arribada == 0 && starter.arrival({}))
        starter.arribada = last + starter.orden;
    starter.temps = time->textWithThousandths();
}

void handOverToTrack(Starters& starters, const TimedEvent& event)
{
    int last = 0;
    for (const Starter& starter : starters)
        last = std::max(last, starter.arribada);
    for (Starter& starter : starters)
        event.hasOnlyStartOrder() ? handOverOrder(starter, event.isPursuit()) : handOverTime(starter, last);
}

/// An order that was typed in another window stays when somebody has only looked in here. But the program may have
/// ended before it could hand over, and then a rider who has arrived, or a start order, has no place there yet.
bool hasNews(const Trial& trial)
{
    if (trial.wasChanged())
        return true;
    const auto isPlaced = [](const Starter& starter) { return starter.arribada > 0; };
    if (trial.track() && trial.track()->hasOnlyStartOrder())
        return std::ranges::none_of(trial.starters(), isPlaced);
    return std::ranges::any_of(
        racedata::readStarters(trial.race().database(), trial.track() ? trial.table() : tables::riders),
        [&](const Starter& starter) { return starter.retirat == racedata::Status::arrived && !isPlaced(starter); });
}

/// A time that was typed in the finish has none yet, and would look like no time at all.
void giveTotals(Trial& trial)
{
    const racedata::TotalRule rule = trial.totalRule();
    trial.change([&](Starters& starters, platform::Transaction&) {
        for (Starter& starter : starters)
            if (starter.time({trial.serieActual()}) && !starter.total())
                racedata::posaTempsTotal(starter, trial.serieActual(), rule);
    });
}

void storeArrivals(Trial& trial, common::Job next)
{
    giveTotals(trial);
    // The order of arrival follows the places, which the first change brings up to date.
    trial.reset([&](platform::Transaction& transaction) {
        racedata::marcaArribatsAmbTemps(transaction, trial.table());
        if (next == common::Job::classifications)
            racedata::marcaNoArribatsSenseTemps(transaction, trial.table(), !arrivedWithoutTime());
    });
    trial.change([&](Starters& starters, platform::Transaction& transaction) {
        if (trial.track())
            return handOverToTrack(starters, *trial.track());
        for (const auto race : trial.races()) {
            std::vector<Starter*> riders;
            for (Starter& starter : starters)
                if (!race || starter.numCursa == *race)
                    riders.push_back(&starter);
            numberArrivals(riders);
        }
        if (trial.isOfTeams() && !trial.startList().empty())
            numeraArribadesPerTemps(transaction, trial.race().record());
    });
}

}

void handOverResults(Trial& trial, common::Job next)
{
    if (hasNews(trial))
        storeArrivals(trial, next);
    if (!trial.track())
        racedata::countRiders(trial.race());
}

void leaveInterruptedTrial(const std::shared_ptr<common::Race>& race)
{
    common::UnfinishedWork::makeUpFor(race->folder(), common::Job::timeTrialTiming, [&] {
        Trial trial(race);
        handOverResults(trial, common::Job::none);
    });
}

}
