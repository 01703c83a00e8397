#include "results/event_results.h"

#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "printing/classification/classification_blocks.h"
#include "printing/race/informes.h"
#include "results/texts.h"

#include <algorithm>
#include <map>

namespace results {

namespace {

/// While it goes on it can be cancelled.
constexpr int percentOfRanking = 60;

RunOptions telling(RunOptions options, const std::function<bool(int)>& goesOn)
{
    options.progress = [&goesOn](int percent) { goesOn(percent * percentOfRanking / 100); };
    return options;
}

bool hasPointsAtPasses(const racedata::Rider& rider)
{
    return std::ranges::any_of(racedata::passColumns, [&](const auto& columns) { return rider.*columns.punts > 0; });
}

/// They may be numbered over the whole event, where somebody of another race can come in between later.
void numberArrivals(std::vector<racedata::Rider>& riders)
{
    std::map<int, int> places;
    for (const racedata::Rider& rider : riders)
        places[rider.arribada];
    for (int place = 0; auto& [number, own] : places)
        own = number > 0 ? ++place : 0;
    for (racedata::Rider& rider : riders)
        rider.arribada = places[rider.arribada];
}

/// The teams that a race has ranked by itself. There is no second classification then, and its columns say nothing.
std::vector<Outcome::TeamResult> ownTeams(const std::vector<printing::ClassifiedRace>& races, int number)
{
    const auto race = std::ranges::find(races, number, &printing::ClassifiedRace::race);
    std::vector<racedata::Team> teams = race == races.end() ? std::vector<racedata::Team>() : race->teams;
    for (racedata::Team& team : teams) {
        team.temps2.clear();
        team.centesimes2 = 0;
    }
    return Outcome::of({}, teams).teams;
}

}

EventResults::EventResults(const common::Race& event, RunOptions options)
    : database_(event.file(files::raceDatabase))
    , folders_(event.installation().folders())
    , printFolder_(event.installation())
    , run_(event, telling(std::move(options), goesOn_))
{
}

void EventResults::classify(const std::function<bool(int percent)>& goesOn)
{
    goesOn_ = goesOn;
    const common::NobodysWork classifying(platform::folderOf(database_));
    platform::Database database(database_);
    platform::Transaction transaction(database);
    races_ = run_.classify(transaction);
    outcome_ = run_.outcome();
    remarks_ = run_.remarks();
    if (!goesOn(100)) // behind this nobody can cancel
        return;
    // A power cut must not leave reports on offer that are older than the places, or half replaced.
    const QString folder = platform::folderOf(database_);
    const bool hadReports = printFolder_.isOf(folder);
    if (hadReports)
        printFolder_.markOutdated();
    try {
        // Before the places are committed: they and the reports change together, or neither.
        remarks_ += printing::escriureInformes(races_, folders_);
    } catch (const platform::Failure& failure) {
        if (hadReports)
            printFolder_.markAsOf(folder);
        throw platform::Failure(text::reportsNotWritten.with(failure.message()));
    }
    transaction.commit();
    classified_ = classifying;
    std::sort(races_.begin(), races_.end(), [](const auto& a, const auto& b) { return a.race < b.race; });
}

void EventResults::read()
{
    const platform::Database database(database_);
    races_ = run_.stored(database);
    outcome_ = Outcome::of(racedata::readRows<racedata::Rider>(database, tables::riders),
        racedata::readRows<racedata::Team>(database, tables::teams));
}

bool EventResults::areOld(const common::Race& event, int race, const BringIn& bringIn) const
{
    const ClassificationRun run(event);
    auto riders = racedata::readRows<racedata::Rider>(event.database(), tables::riders);
    if (bringIn)
        bringIn(riders);
    Outcome before = outcome_;
    Outcome now = run.outcomeOf(riders, racedata::readRows<racedata::Team>(event.database(), tables::teams));
    const auto races = racedata::racesToClassify(event);
    const auto shown = std::ranges::find(races, race, &racedata::EventRace::number);
    if (races.size() == 1 || shown == races.end())
        return now != before;

    const bool listsAllPasses = event.record().isStageRace();
    for (Outcome* outcome : {&before, &now}) {
        std::erase_if(outcome->riders, [&](const racedata::Rider& rider) {
            return !shown->has(rider) && !(listsAllPasses && hasPointsAtPasses(rider));
        });
        numberArrivals(outcome->riders);
    }
    if (now.riders != before.riders)
        return true;
    return ranksOwnTeams(*this->race(race)) ? ownTeams(run.stored(event.database()), race) != ownTeams(races_, race)
                                            : now.teams != before.teams;
}

void EventResults::makeProvisional(int shownRace)
{
    auto specials = run_.provisionalSpecials(platform::Database(database_));
    for (printing::ClassifiedRace& each : races_)
        each.byPoints = std::move(specials[each.race]);
    const printing::ClassifiedRace& shown = *race(shownRace);
    printing::ReportSet set(folders_, "provisional", shown.folder);
    set.add(fileOf(printing::Report::especials, shown, folders_), informeEspecials(shown), shown.race);
    set.putInPlace();
}

void EventResults::finish(common::Race& event)
{
    if (!classified_)
        return;
    run_.finish(event);
    classified_->end();
    printFolder_.markAsOf(event.folder());
}

const printing::ClassifiedRace* EventResults::race(int number) const
{
    const auto found
        = std::find_if(races_.begin(), races_.end(), [&](const auto& race) { return race.race == number; });
    if (found != races_.end())
        return &*found;
    return races_.empty() ? nullptr : &races_.front();
}

void classifyEverybodyAgain(common::Race& event)
{
    if (event.record().competicio.isEmpty())
        return;
    EventResults results(event, {.everybody = true});
    results.classify([](int) { return true; });
    results.finish(event);
}

}
