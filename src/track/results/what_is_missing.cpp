#include "track/results/what_is_missing.h"

#include "platform/text/numbers.h"
#include "racedata/ranking/ranking.h"
#include "racedata/track/event_entries.h"
#include "racedata/track/event_ranking.h"
#include "results/texts.h"
#include "track/results/arrivals.h"
#include "track/texts.h"
#include "track/tournament/tournament_files.h"

#include <algorithm>
#include <functional>
#include <span>

namespace track {

using Name = racedata::Discipline::Name;

namespace {

/// An event, read once for all questions.
struct Examined {
    const common::Race& race;
    const racedata::TrackEvent& event;
    const racedata::Discipline& discipline = racedata::disciplineOf(event.clau);
    Entrants entrants = racedata::readEntrants(race.database(), event.clau);
    std::vector<Entrant*> finishers = racedata::finishersOf(entrants);
    racedata::Sprints sprints = racedata::llegeixEsprints(race.file(racedata::sprintFileOf(event.clau)));

    bool hasSprints() const { return sprints.esprintsEntrats > 0; }
    /// Neither in nor out.
    std::vector<const Entrant*> awaited() const
    {
        std::vector<const Entrant*> awaited;
        for (const Entrant& each : entrants)
            if (!each.hasResult() && each.retirat != racedata::Status::withdrawn)
                awaited.push_back(&each);
        return awaited;
    }
    /// The words about those whom they concern, if there are any.
    QString told(const platform::Text& words, const QString& concerned) const
    {
        return concerned.isEmpty() ? QString() : words.with(event.titol, concerned);
    }
};

/// "22, 6"
QString bibsOf(std::span<const Entrant* const> riders, const std::function<bool(const Entrant&)>& holds = {})
{
    QStringList bibs;
    for (const Entrant* rider : riders)
        if (!holds || holds(*rider))
            bibs.append(QString::number(rider->dorsal));
    return bibs.join(", ");
}

QString arrivalsOfScorers(const Examined& examined)
{
    if (!examined.hasSprints())
        return {};
    if (examined.finishers.empty())
        return text::sprintsWithoutArrival.with(examined.event.titol);
    const auto hasScored = [](const Entrant& rider) { return rider.puntos != 0; };
    return examined.told(text::scorersWithoutArrival, bibsOf(examined.awaited(), hasScored));
}

QString sprintsToEnter(const Examined& examined)
{
    QStringList open;
    for (int number = 1; number <= examined.sprints.numEsprints(); ++number)
        if (!examined.sprints.esprints[size_t(number - 1)])
            open.append(QString::number(number));
    return examined.hasSprints() ? examined.told(text::sprintsAreMissing, open.join(", ")) : QString();
}

/// If everybody has lost some, they are the laps that were ridden, or bibs.
QString lapsOfWinner(const Examined& examined)
{
    const auto hasLostLaps = [](const Entrant* finisher) { return finisher->voltes > 0; };
    const bool isSo
        = !examined.hasSprints() && !examined.finishers.empty() && std::ranges::all_of(examined.finishers, hasLostLaps);
    return isSo ? text::everybodyHasLostLaps.with(examined.event.titol) : QString();
}

QString timesThatDecide(const Examined& examined)
{
    const auto lacksHis = [&](const Entrant& finisher) { return lacksTime(finisher, examined.discipline); };
    return examined.told(text::finishersWithoutTime, bibsOf(examined.finishers, lacksHis));
}

QString partnersOfTied(const Examined& examined)
{
    const QString alone = platform::textsOf(tiedWithNobody(examined.entrants)).join(", ");
    return alone.isEmpty() ? QString() : examined.event.titol + ": " + text::tiedWithNobody.with(alone);
}

QString roundsToRide(const Examined& examined)
{
    const bool isGoingOn
        = !examined.finishers.empty() && TournamentFiles(examined.race.folder(), examined.event.clau).isGoingOn();
    return isGoingOn ? text::tournamentIsGoingOn.with(examined.event.titol, text::rideTheRounds, text::entryOfResults)
                     : QString();
}

/// Of those whom nothing but the order of their entry puts before one another: "22, 6; 3, 14". A sprint is seeded by
/// times that are ridden alone, too.
QString tiesOfSameTimes(const Examined& examined)
{
    if (!examined.discipline.isDecidedByTimes() && examined.discipline != Name::sprint)
        return {};
    std::vector<Entrant*> finishers = examined.finishers;
    racedata::sortEntrants(finishers, examined.discipline.order);
    const auto areLevel = [&](size_t before, size_t after) {
        const Entrant& a = *finishers[before];
        const Entrant& b = *finishers[after];
        return a.time() && a.time() == b.time() && a.VictoriesVelo == b.VictoriesVelo;
    };
    QStringList groups;
    racedata::eachGroup(finishers.size(), areLevel, [&](size_t first, size_t last) {
        if (finishers[first]->arribada != finishers[last]->arribada)
            groups.append(bibsOf(std::span(finishers).subspan(first, last - first + 1)));
    });
    return examined.told(text::sameTimeWithoutTie, groups.join("; "));
}

/// He is entered last.
QString winnerOfElimination(const Examined& examined)
{
    const bool isBegun = examined.discipline == Name::elimination && !examined.finishers.empty();
    return isBegun ? examined.told(text::leftInElimination, bibsOf(examined.awaited())) : QString();
}

/// Somebody has another time now in the flying 200 m that has seeded this sprint: it was put right there since. The
/// others show which one it was.
QString timesPutRight(const Examined& examined)
{
    if (examined.discipline != Name::sprint)
        return {};
    const common::Race& race = examined.race;
    for (const racedata::TrackEvent& flying : racedata::TrackEvents::read(race.folder()).proves) {
        if (!racedata::seedsSprints(flying.clau) || !race.database().hasTable(flying.clau))
            continue;
        const Entrants there = racedata::readEntrants(race.database(), flying.clau);
        QStringList changed;
        bool hasSeeded = false;
        for (const Entrant* rider : examined.finishers) {
            const auto ridden = std::ranges::find(there, rider->DNI, &Entrant::DNI);
            const auto time = ridden == there.end() ? std::nullopt : ridden->time();
            if (time && time != rider->time())
                changed.append(QString("%1 (%2)").arg(rider->dorsal).arg(time->textWithThousandths()));
            hasSeeded = hasSeeded || (time && time == rider->time());
        }
        if (hasSeeded && !changed.isEmpty())
            return text::flyingTimesPutRight.with(examined.event.titol, flying.titol, changed.join(", "));
    }
    return {};
}

/// With an empty place ahead of a rider, as when somebody has left the event.
QString placesInSprints(const Examined& examined)
{
    QStringList gaps;
    for (int number = 1; number <= examined.sprints.numEsprints(); ++number) {
        const auto places = examined.sprints.esprints[size_t(number - 1)].value_or(racedata::Sprint{});
        if (std::any_of(std::ranges::find(places, 0), places.end(), [](int dorsal) { return dorsal > 0; }))
            gaps.append(QString::number(number));
    }
    return examined.told(text::sprintsHaveGaps, gaps.join(", "));
}

QString partnersOfMadison(const Examined& examined)
{
    const std::vector<int> unpaired
        = examined.discipline == Name::madison ? racedata::unpairedBibs(examined.entrants) : std::vector<int>();
    return unpaired.empty()
        ? QString()
        : QString("%1: %2 %3")
              .arg(examined.event.titol, text::dorsalsSenseParella, platform::textsOf(unpaired).join(", "));
}

}

QString whatIsMissing(const common::Race& race, const racedata::TrackEvent& event)
{
    const Examined examined{race, event};
    for (const auto missing : {arrivalsOfScorers, sprintsToEnter, lapsOfWinner, timesThatDecide, partnersOfTied,
             roundsToRide, tiesOfSameTimes, winnerOfElimination, timesPutRight, placesInSprints, partnersOfMadison})
        if (const QString words = missing(examined); !words.isEmpty())
            return words;
    return {};
}

QStringList whatIsMissing(const Meeting& meeting, const Group* group)
{
    QStringList missing;
    for (const TrackEvent& event : meeting.events())
        if (!group || group->scoresIn(event))
            missing.append(whatIsMissing(meeting.race(), event));
    missing.removeAll("");
    return missing;
}

}
