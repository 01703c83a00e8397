#include "track/results/arrivals.h"

#include "platform/failure.h"
#include "platform/text/numbers.h"
#include "racedata/ranking/ranking.h"
#include "racedata/track/event_entries.h"
#include "racedata/track/event_ranking.h"
#include "results/texts.h"
#include "track/texts.h"
#include "track/tournament/tournament_files.h"

#include <algorithm>
#include <functional>
#include <span>
#include <utility>

namespace track {

using racedata::Entrant;
using racedata::Status;

namespace {

bool isTied(const Entrant& finisher)
{
    return finisher.exequoArr == u'*';
}

/// "22, 6"
QString bibsOf(std::span<Entrant* const> riders, const std::function<bool(const Entrant&)>& holds = {})
{
    QStringList bibs;
    for (const Entrant* rider : riders)
        if (!holds || holds(*rider))
            bibs.append(QString::number(rider->dorsal));
    return bibs.join(", ");
}

/// The bibs of those whom nothing but the order of their entry puts before one another: "22, 6; 3, 14".
QString levelWithoutTie(std::vector<Entrant*> finishers, const racedata::Discipline& discipline)
{
    racedata::sortEntrants(finishers, discipline.order);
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
    return groups.join("; ");
}

/// Nobody shares his number.
bool isAlone(const Entrant& finisher, const std::vector<Entrant*>& finishers)
{
    return std::ranges::count(finishers, finisher.arribada, &Entrant::arribada) == 1;
}

void join(const std::vector<Entrant*>& finishers, const Entrant& one, const Entrant& other)
{
    const int number = other.arribada;
    for (Entrant* finisher : finishers)
        if (finisher->arribada == number)
            finisher->arribada = one.arribada;
}

/// Where `rider` stood the neighbours meet: two dead heats stay two, but whoever is marked and left alone by him, who
/// may have been put between them by mistake, joins them.
void closeGapOf(const std::vector<Entrant*>& finishers, const Entrant& rider)
{
    const auto own = std::ranges::find(finishers, &rider);
    if (own == finishers.end() || own == finishers.begin() || own + 1 == finishers.end())
        return;
    const Entrant& before = **(own - 1);
    const Entrant& after = **(own + 1);
    if (isTied(before) && isTied(after) && (isAlone(before, finishers) || isAlone(after, finishers)))
        join(finishers, before, after);
}

/// Marked neighbours with one number have crossed together. Who has his place from the rounds of a tournament has no
/// number, and gets none: it would part him from those he is tied with. Behind somebody who is put in front of them
/// they share one.
void numeraArribades(std::vector<Entrant*> finishers, const Entrant* newcomer = nullptr)
{
    const auto isOfRounds = [&](const Entrant* each) { return each->arribada == 0 && each != newcomer; };
    finishers.erase(finishers.begin(), std::ranges::find_if_not(finishers, isOfRounds));
    if (std::ranges::count_if(finishers, isOfRounds) > 1)
        for (Entrant* each : finishers)
            if (isOfRounds(each) && !each->VictoriesVelo.isEmpty()) // where times decide they are not tied
                each->exequoArr = "*";
    const auto together = [&](size_t before, size_t after) {
        const Entrant& a = *finishers[before];
        const Entrant& b = *finishers[after];
        return isTied(a) && isTied(b) && a.arribada == b.arribada;
    };
    racedata::eachGroup(finishers.size(), together, [&](size_t first, size_t last) {
        for (size_t i = first; i <= last; ++i) {
            finishers[i]->arribada = int(first + 1);
            finishers[i]->orden2 = int(i + 1); // a dead heat that is taken back leaves them as they were
        }
    });
}

/// Those that the race should have and that nobody has entered: "2, 9".
QString openSprints(const racedata::Sprints& sprints)
{
    QStringList open;
    for (int number = 1; number <= sprints.numEsprints(); ++number)
        if (!sprints.esprints[size_t(number - 1)])
            open.append(QString::number(number));
    return open.join(", ");
}

/// Who has another time now in the flying 200 m that has seeded this sprint: it was put right there since. The others
/// show which one it was.
QString timesPutRight(const common::Race& race, const racedata::TrackEvent& sprint, std::span<Entrant* const> riders)
{
    for (const racedata::TrackEvent& flying : racedata::TrackEvents::read(race.folder()).proves) {
        if (!racedata::seedsSprints(flying.clau) || !race.database().hasTable(flying.clau))
            continue;
        const Entrants there = racedata::readEntrants(race.database(), flying.clau);
        QStringList changed;
        bool hasSeeded = false;
        for (const Entrant* rider : riders) {
            const auto ridden = std::ranges::find(there, rider->DNI, &Entrant::DNI);
            const auto time = ridden == there.end() ? std::nullopt : ridden->time();
            if (time && time != rider->time())
                changed.append(QString("%1 (%2)").arg(rider->dorsal).arg(time->textWithThousandths()));
            hasSeeded = hasSeeded || (time && time == rider->time());
        }
        if (hasSeeded && !changed.isEmpty())
            return text::flyingTimesPutRight.with(sprint.titol, flying.titol, changed.join(", "));
    }
    return {};
}

/// Those with an empty place ahead of a rider, as when somebody has left the event: "2, 9".
QString sprintsWithGap(const racedata::Sprints& sprints)
{
    QStringList gaps;
    for (int number = 1; number <= sprints.numEsprints(); ++number) {
        const racedata::Sprint places = sprints.esprints[size_t(number - 1)].value_or(racedata::Sprint{});
        if (std::any_of(std::ranges::find(places, 0), places.end(), [](int dorsal) { return dorsal > 0; }))
            gaps.append(QString::number(number));
    }
    return gaps.join(", ");
}

}

void posaArribada(Entrants& entrants, Entrant& rider, std::optional<int> position)
{
    std::vector<Entrant*> finishers = racedata::finishersOf(entrants);
    closeGapOf(finishers, rider);
    std::erase(finishers, &rider);
    const int last = int(finishers.size()) + 1;
    finishers.insert(finishers.begin() + (std::clamp(position.value_or(last), 1, last) - 1), &rider);
    rider.retirat = Status::arrived;
    rider.exequoArr.clear();
    numeraArribades(finishers, &rider);
}

void commutaExequoArribada(Entrants& entrants, Entrant& rider)
{
    std::vector<Entrant*> finishers = racedata::finishersOf(entrants);
    if (std::ranges::find(finishers, &rider) == finishers.end()) // another computer has just taken his finish away
        return;
    rider.exequoArr = isTied(rider) ? "" : "*";
    // Who has another time does not stand between two with the same, though he was entered between them.
    std::vector<Entrant*> withHisTime = finishers;
    std::erase_if(withHisTime,
        [&](const Entrant* each) { return each != &rider && (!each->time() || each->time() != rider.time()); });
    for (const std::vector<Entrant*>& row : {finishers, withHisTime}) {
        const auto own = std::ranges::find(row, &rider);
        if (isTied(rider) && own != row.begin() && isTied(**(own - 1)))
            join(finishers, **(own - 1), rider);
        if (isTied(rider) && own + 1 != row.end() && isTied(**(own + 1)))
            join(finishers, rider, **(own + 1));
    }
    std::ranges::stable_sort(finishers, {}, &Entrant::arribada);
    numeraArribades(finishers);
}

QString tiedWithNobody(Entrants entrants)
{
    const std::vector<Entrant*> finishers = racedata::finishersOf(entrants);
    return bibsOf(finishers, [&](const Entrant& finisher) { return isTied(finisher) && isAlone(finisher, finishers); });
}

void esborraResultat(
    Entrants& entrants, Entrant& rider, const racedata::PointsRules& rules, const racedata::Sprints& sprints)
{
    closeGapOf(racedata::finishersOf(entrants), rider);
    if (rider.retirat != Status::withdrawn)
        rider.retirat = Status::notArrived;
    rider.clasificacio = rider.arribada = rider.centesimes = 0;
    rider.exequo = rider.exequoArr = rider.temps = QString();
    rider.puntos -= int(std::exchange(rider.puntsAdicionals, 0));
    if (sprints.esprintsEntrats == 0)
        posaVoltes(rider, 0, rules);
    numeraArribades(racedata::finishersOf(entrants));
}

int wonPoints(const Entrant& rider, const racedata::PointsRules& rules)
{
    return rider.puntos - rules.pointsOfLapsOf(rider);
}

void posaPunts(Entrant& rider, int points, const racedata::PointsRules& rules)
{
    if (points < 0 && rules.pointsOfLapsOf(rider) < 0)
        throw platform::Failure(text::lapsAreTakenOff.with(points));
    const int more = points - wonPoints(rider, rules);
    rider.puntos += more;
    rider.puntsAdicionals += more;
}

void posaVoltes(Entrant& rider, int behind, const racedata::PointsRules& rules)
{
    const int before = std::exchange(rider.voltes, behind);
    rider.puntos += rules.pointsOfLaps(behind - before);
    rider.voltesP += std::max(0, behind) - std::max(0, before);
    rider.voltesG += std::max(0, -behind) - std::max(0, -before);
}

Entrants carregaPendents(const Entrants& entrants, const racedata::Discipline& discipline)
{
    Entrants waiting;
    std::copy_if(entrants.begin(), entrants.end(), std::back_inserter(waiting), [&](const Entrant& each) {
        return each.retirat == Status::withdrawn ? !discipline.isRiddenForPoints() : !each.hasResult();
    });
    std::ranges::stable_sort(waiting, {}, &Entrant::dorsal);
    return waiting;
}

bool isDecidedByTimes(const racedata::Discipline& discipline)
{
    using enum racedata::Discipline::Name;
    return discipline == timed || discipline == pursuit;
}

bool lacksTime(const Entrant& finisher, const racedata::Discipline& discipline)
{
    return isDecidedByTimes(discipline) && !finisher.time();
}

QString whatIsMissing(const common::Race& race, const racedata::TrackEvent& event)
{
    using Name = racedata::Discipline::Name;
    Entrants entrants = racedata::readEntrants(race.database(), event.clau);
    const std::vector<Entrant*> finishers = racedata::finishersOf(entrants);
    std::vector<Entrant*> left;
    for (Entrant& each : entrants)
        if (!each.hasResult() && each.retirat != Status::withdrawn)
            left.push_back(&each);
    const bool hasFinishers = !finishers.empty();
    const racedata::Sprints sprints = racedata::llegeixEsprints(race.file(racedata::sprintFileOf(event.clau)));
    const bool hasSprints = sprints.esprintsEntrats > 0;
    const auto hasLostLaps = [](const Entrant* finisher) { return finisher->voltes > 0; };
    const racedata::Discipline& discipline = racedata::disciplineOf(event.clau);
    const QString level = isDecidedByTimes(discipline) ? levelWithoutTie(finishers, discipline) : QString();
    const QString alone = tiedWithNobody(entrants);
    const QString withoutTime
        = bibsOf(finishers, [&](const Entrant& finisher) { return lacksTime(finisher, discipline); });
    const QString scorersLeft = bibsOf(left, [&](const Entrant& rider) { return hasSprints && rider.puntos != 0; });
    const QString open = openSprints(sprints);
    const QString withGap = sprintsWithGap(sprints);
    const QString unpaired
        = discipline == Name::madison ? platform::textsOf(racedata::unpairedBibs(entrants)).join(", ") : QString();
    const QString putRight = discipline == Name::sprint ? timesPutRight(race, event, finishers) : QString();

    const struct {
        bool isSo;
        QString words;
    } faults[] = {
        {hasSprints && !hasFinishers, text::sprintsWithoutArrival.with(event.titol)},
        {!scorersLeft.isEmpty(), text::scorersWithoutArrival.with(event.titol, scorersLeft)},
        {hasSprints && !open.isEmpty(), text::sprintsAreMissing.with(event.titol, open)},
        {!hasSprints && hasFinishers && std::ranges::all_of(finishers, hasLostLaps),
            text::everybodyHasLostLaps.with(event.titol)},
        {!withoutTime.isEmpty(), text::finishersWithoutTime.with(event.titol, withoutTime)},
        {!alone.isEmpty(), event.titol + ": " + text::tiedWithNobody.with(alone)},
        {hasFinishers && TournamentFiles(race.folder(), event.clau).isGoingOn(),
            text::tournamentIsGoingOn.with(event.titol, text::rideTheRounds)},
        {!level.isEmpty(), text::sameTimeWithoutTie.with(event.titol, level)},
        {discipline == Name::elimination && hasFinishers && !left.empty(),
            text::leftInElimination.with(event.titol, bibsOf(left))},
        {!putRight.isEmpty(), putRight},
        {!withGap.isEmpty(), text::sprintsHaveGaps.with(event.titol, withGap)},
        {!unpaired.isEmpty(), QString("%1: %2 %3").arg(event.titol, text::dorsalsSenseParella, unpaired)},
    };
    for (const auto& fault : faults)
        if (fault.isSo)
            return fault.words;
    return {};
}

}
