#include "results/event_results.h"

#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "printing/classification/classification_blocks.h"
#include "printing/race/informes.h"
#include "results/texts.h"

#include <algorithm>

namespace results {

namespace {

/// While it goes on it can be cancelled.
constexpr int percentOfRanking = 60;

RunOptions telling(RunOptions options, const std::function<bool(int)>& goesOn)
{
    options.progress = [&goesOn](int percent) { goesOn(percent * percentOfRanking / 100); };
    return options;
}

/// Every run writes it.
QString generalOf(const common::Folders& folders)
{
    return fileOf(printing::Report::general, {}, folders).path;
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
    classified_ = true;
    std::sort(races_.begin(), races_.end(), [](const auto& a, const auto& b) { return a.race < b.race; });
}

void EventResults::read()
{
    const platform::Database database(database_);
    races_ = run_.stored(database);
    outcome_ = Outcome::of(racedata::readRows<racedata::Rider>(database, tables::riders),
        racedata::readRows<racedata::Team>(database, tables::teams));
}

bool EventResults::hasReportsInPlace(const printing::ClassifiedRace& race) const
{
    // Where nobody is classified there is none, but lists of the whole event.
    const auto number = race.riders.empty() ? std::nullopt : std::optional(race.race);
    return printing::WrittenReports::read(folders_).has(race.folder, number, generalOf(folders_));
}

bool EventResults::putReportsInPlace(const common::Race& event, const printing::ClassifiedRace& race) const
{
    if (hasReportsInPlace(race))
        return true;
    ClassificationRun again(event, {.race = race.race});
    const auto races = again.rehearse(event.database());
    if (again.outcome() != outcome_)
        return false;
    printing::ReportSet set = printing::reportsOf(races, folders_);
    if (provisional_)
        set.add(fileOf(printing::Report::especials, race, folders_), informeEspecials(race), race.race);
    printFolder_.markAsOf(event.folder());
    printing::putBack(set, event);
    return true;
}

bool EventResults::areOld(const common::Race& event) const
{
    ClassificationRun run(event);
    run.rehearse(event.database());
    return run.outcome() != outcome_;
}

void EventResults::makeProvisional(int shownRace)
{
    const auto specials = run_.provisionalSpecials(platform::Database(database_));
    for (printing::ClassifiedRace& each : races_)
        each.byPoints = specials;
    provisional_ = true;
    const printing::ClassifiedRace& shown = *race(shownRace);
    if (!hasReportsInPlace(shown))
        return;
    printing::ReportSet set(folders_, "provisional", shown.folder);
    set.add(fileOf(printing::Report::especials, shown, folders_), informeEspecials(shown), shown.race);
    set.putInPlace();
}

void EventResults::finish(common::Race& event)
{
    if (!classified_)
        return;
    run_.finish(event);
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

bool putReportsInPlace(const common::Race& event)
{
    const common::Folders& folders = event.installation().folders();
    if (printing::WrittenReports::read(folders).has(event.folder(), {}, generalOf(folders)))
        return true;
    EventResults results(event);
    results.read();
    const auto& races = results.races();
    const auto isClassified = [](const printing::ClassifiedRace& race) { return !race.riders.empty(); };
    return std::ranges::any_of(races, isClassified) && results.putReportsInPlace(event, races.front());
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
