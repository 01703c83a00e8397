#include "mtb/leaving.h"

#include "common/race/unfinished_work.h"
#include "common/stored_names.h"
#include "mtb/classification/lap_results.h"
#include "mtb/kind_rules.h"
#include "mtb/passes/naming.h"
#include "mtb/passes/pass_copies.h"
#include "mtb/texts.h"
#include "platform/attempted.h"
#include "platform/failure.h"
#include "platform/text/numbers.h"
#include "racedata/entries/rider_counts.h"
#include "racedata/laps/finish_and_laps.h"
#include "racedata/laps/lap_field.h"
#include "racedata/ranking/resets.h"
#include "riders/texts.h"

namespace mtb {

using platform::attempted;

namespace {

/// Of all races of an event that ends after a time, or of a triathlon, which begins with a single taking.
racedata::LapsRiddenOn lapsRiddenOnInAllRaces(const LapRace& race)
{
    const common::Race& event = race.race();
    racedata::LapsRiddenOn riddenOn;
    if (!rules::endsAfterATime.holdsFor(event.kind()) && !rules::lapsAreLegs.holdsFor(event.kind()))
        return riddenOn;
    for (int number = 1; number <= race.timed().setup.races; ++number) {
        const TimedRace timed = TimedRace::of(event, race.timed().setup, number);
        const LapBook book(timed.files);
        const Field field(event.database(), timed);
        for (const auto& [set, ridden] :
            lapsRiddenOn({field.riders(), book, timed, LapOptions::of(event, timed, book)}))
            riddenOn[set] = std::max(riddenOn[set], ridden);
    }
    return riddenOn;
}

/// The riders' rows are made anew, without places: the classifications of the event give those.
void storeEveryRace(platform::Transaction& transaction, const LapRace& race)
{
    const common::Race& event = race.race();
    for (int number = 1; number <= race.timed().setup.races; ++number) {
        const TimedRace timed = TimedRace::of(event, race.timed().setup, number);
        const Field field(transaction, timed);
        LapBook book(timed.files);
        actualitzaVoltesInscrits(book, field);
        giveReadsOfNobody(transaction, timed, field);
        const LapOptions options = LapOptions::of(event, timed, book);
        const RaceSoFar soFar{field.riders(), book, timed, options};
        field.storeResults(transaction, withResults(event.installation().sport(), soFar, riddenLaps(soFar)));
    }
}

/// The sprints rank by these.
void storeLapsLost(platform::Transaction& transaction)
{
    transaction.run("UPDATE " + tables::riders + " SET voltesP=voltes");
}

void endResults(platform::Transaction& transaction, const common::Race& event)
{
    transaction.run("UPDATE " + tables::riders + " SET centesimes=0");
    if (LapOptions::read(event).noClasVoltaPerduda)
        racedata::esborraCorredorsDoblats(transaction, tables::riders);
}

/// Nothing where the laps say the same as the finish.
QString told(const racedata::Corrections& corrections)
{
    QStringList lines;
    if (!corrections.kept.empty())
        lines.append(text::correctionsStay.with(platform::textsOf(corrections.kept).join(", ")));
    if (!corrections.overruled.empty())
        lines.append(text::correctionsGiveWay.with(platform::textsOf(corrections.overruled).join(", ")));
    return lines.join(u'\n');
}

/// False when what was corrected by hand would go.
bool takeLaterChanges(const LapRace& race)
{
    common::Race& event = race.race();
    platform::Transaction transaction(event.database());
    if (racedata::areResultsOfOpenConsole(transaction))
        return false;
    const std::vector<Rider> stored = racedata::readRows<Rider>(transaction, tables::riders);
    storeEveryRace(transaction, race);
    storeLapsLost(transaction);
    endResults(transaction, event);
    if (!racedata::joinLapsWithFinish(transaction, event, stored).overruled.empty())
        return false;
    transaction.commit();
    event.notify(common::Change::finishes);
    return true;
}

}

ConsoleLeft desaTancament(LapRace& race, Classification& classification)
{
    common::Race& event = race.race();
    ConsoleLeft left;
    attempted(left.complaints, [&] { race.storeOptions(); });
    attempted(
        left.complaints, [&] { event.changeRecord([](common::RegistreCursa& record) { record.competicio.clear(); }); });
    Filters everybody = classification.filters();
    everybody.competicio.clear();
    classification.setView({});
    classification.setFilters(everybody);
    classification.actualitzaMasterPas();
    event.store(common::Change::finishes, [&](platform::Transaction& transaction) {
        if (race.timed().isSplit())
            storeEveryRace(transaction, race);
        storeLapsLost(transaction);
    });
    left.complaints += classification.endRace();
    attempted(left.complaints, [&] { copiaSeguretatVolta(race, "Sortida"); });

    racedata::Corrections corrections;
    event.store(common::Change::finishes, [&](platform::Transaction& transaction) {
        endResults(transaction, event);
        corrections = racedata::leaveResultsToFinish(transaction, event);
    });
    attempted(left.complaints, [&] { racedata::countRiders(event); });
    if (racedata::bibsWithLaps(event.folder()).empty())
        return left; // nobody has passed: the race is that of the finish alone
    attempted(left.complaints, [&] { racedata::noteFieldOfLaps(event, lapsRiddenOnInAllRaces(race)); });
    left.corrections = told(corrections);
    return left;
}

void followLaterChanges(common::Race& event)
{
    if (!racedata::hasFieldOfLapsChanged(event) || racedata::areResultsOfOpenConsole(event.database()))
        return;
    try {
        const LapRace race(event, event.cursaTriada);
        if (race.complaint().isEmpty() && takeLaterChanges(race))
            racedata::noteFieldOfLaps(event, lapsRiddenOnInAllRaces(race));
    } catch (const platform::Failure&) {
        // The classification says that the results are old, and the console what is wrong.
    }
}

void leaveInterruptedConsole(common::Race& event)
{
    common::UnfinishedWork::makeUpFor(event.folder(), common::Job::lapTiming, [&] {
        QStringList complaints;
        try {
            LapRace race(event, event.cursaTriada);
            if (!race.complaint().isEmpty())
                throw platform::Failure(race.complaint());
            Classification classification(race);
            complaints = desaTancament(race, classification).complaints;
        } catch (const platform::Failure& failure) {
            throw platform::Failure(text::lapResultsUnfinished.with(failure.message(), text::lapTiming));
        }
        if (!complaints.isEmpty())
            throw platform::Failure(complaints.join("\n\n"));
    });
}

}
