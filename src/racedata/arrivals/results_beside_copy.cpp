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

bool getsTimesBack(const common::Race& event, const Rider& now, const Rider& then)
{
    return common::rules::startsApart.holdsFor(event.kind()) && now.retirat != Status::withdrawn && countTimes(then) > 0
        && countTimes(then) >= countTimes(now);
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
    if (!riders_.database().hasTable(copy))
        return;
    QHash<int, Rider> rows;
    for (const Rider& row : readRows<Rider>(riders_, copy, columnsNamed<Rider>({"retirat", "temps2"})))
        rows.insert(row.id, row);
    const PairedRiders pairs = PairedRiders::withCopy(riders_, copy);
    const bool isFinishLost = hasLostFinish(riders_, copy);
    for (Rider& rider : readRows<Rider>(riders_, tables::riders, columnsOfResult(event_))) {
        const auto row = pairs.rowOf(rider.id);
        const bool wasEnteredAgain = row != rider.id;
        if (!row || (rider.retirat == Status::notArrived && (isFinishLost || wasEnteredAgain)))
            continue;
        if (getsTimesBack(event_, rider, rows[*row]))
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
    QStringList remarks;
    if (dropFormerResultsOfLaps(riders_, event_, withResultOfCopy) > 0)
        remarks.append(text::lapsGiveArrivalsAgain);
    if (!otherwiseThen.isEmpty())
        remarks.append(text::resultsStayAsTheyAre.with(platform::listed(otherwiseThen)));
    return remarks.join(u'\n');
}

}
