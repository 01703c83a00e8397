#include "racedata/arrivals/results_beside_copy.h"

#include "common/stored_names.h"
#include "platform/text/listed.h"
#include "racedata/backups.h"
#include "racedata/entries/paired_riders.h"
#include "racedata/laps/finish_and_laps.h"
#include "racedata/laps/lap_files.h"
#include "racedata/result_columns.h"
#include "racedata/texts.h"

namespace racedata {

namespace {

Columns<Rider> columnsOfResult(const common::Race& event)
{
    QStringList columns = resultColumns();
    if (common::rules::startsApart.holdsFor(event.kind()))
        columns.removeOne("orden2"); // there it is the start order of the second run
    return columnsNamed<Rider>(columns);
}

/// A downhill has two runs.
int countTimes(const Rider& rider)
{
    return int(hasCrossedTheLine(rider.retirat)) + int(!rider.temps2.isEmpty());
}

/// Of each one who was timed in a time trial.
QHash<int, int> timesInCopy(const common::Race& event, const platform::Database& race, const QString& copy)
{
    QHash<int, int> times;
    if (common::rules::startsApart.holdsFor(event.kind()) && race.hasTable(copy))
        for (const Rider& rider : readRows<Rider>(race, copy, columnsNamed<Rider>({"retirat", "temps2"})))
            if (const int count = countTimes(rider); count > 0)
                times.insert(rider.id, count);
    return times;
}

bool areAlike(Status one, Status other)
{
    return one == other || (hasCrossedTheLine(one) && hasCrossedTheLine(other));
}

}

bool haveResultsInCopies(const common::Race& event, CopiedResults wanted)
{
    const bool isRoadRace = !common::rules::startsApart.holdsFor(event.kind()) && bibsWithLaps(event.folder()).empty();
    return !event.isTrackMeeting() && (isRoadRace || wanted == CopiedResults::ofAll);
}

ResultsBesideCopy::ResultsBesideCopy(
    platform::Transaction& riders, const common::Race& event, const QString& copy, CopiedResults wanted)
    : riders_(riders)
    , event_(event)
    , isRoadRace_(haveResultsInCopies(event, CopiedResults::ofRoadRaces))
{
    if (!haveResultsInCopies(event, wanted))
        keepResultsOfNow(copy);
}

void ResultsBesideCopy::keepResultsOfNow(const QString& copy)
{
    const PairedRiders pairs = PairedRiders::withCopy(riders_, copy);
    const bool isFinishLost = hasLostFinish(riders_, copy);
    const QHash<int, int> timedThen = timesInCopy(event_, riders_, copy);
    for (Rider& rider : readRows<Rider>(riders_, tables::riders, columnsOfResult(event_))) {
        const auto row = pairs.rowOf(rider.id);
        const bool wasEnteredAgain = row != rider.id;
        if (!row || (rider.retirat == Status::notArrived && (isFinishLost || wasEnteredAgain)))
            continue;
        const bool wasTimedAsOften = timedThen.contains(*row) && timedThen[*row] >= countTimes(rider);
        if (wasTimedAsOften && rider.retirat != Status::withdrawn)
            continue;
        rider.id = *row;
        known_.insert(*row, rider);
    }
}

QString ResultsBesideCopy::follow()
{
    if (isRoadRace_)
        return {}; // the copy has all of them
    const Columns<Rider> columns = columnsOfResult(event_);
    std::set<int> withResultOfCopy;
    QStringList otherwiseThen;
    for (const Rider& restored : readRows<Rider>(riders_, tables::riders)) {
        const auto known = known_.constFind(restored.id);
        if (known == known_.constEnd()) {
            withResultOfCopy.insert(restored.id);
            continue;
        }
        changeRow(riders_, tables::riders, restored, *known, columns);
        if (restored.retirat != Status::notArrived && !areAlike(restored.retirat, known->retirat))
            otherwiseThen.append(QString::number(restored.dorsal));
    }
    dropFormerResultsOfLaps(riders_, event_, withResultOfCopy);
    return otherwiseThen.isEmpty() ? QString() : text::resultsStayAsTheyAre.with(platform::listed(otherwiseThen));
}

}
