#include "track/meeting/general_classification.h"

#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/tables/former_files.h"
#include "racedata/ranking/countback.h"

#include <QHash>

#include <algorithm>
#include <cmath>

namespace track {

namespace {

const QString clearedFile = "Borrados_Pista.dat"; ///< the groups whose points were cleared by hand, a line each
constexpr int countedPlaces = 50;

/// `change(riders, transaction)` keeps the order of the riders.
template <class Change>
void changeStandings(common::Race& race, Change change)
{
    race.store(common::Change::places, [&](platform::Transaction& transaction) {
        const Standings before = racedata::readRows<Standing>(transaction, tables::riders);
        Standings after = before;
        change(after, transaction);
        racedata::changeRows(transaction, tables::riders, before, after);
    });
}

/// Sorts them and gives them places, behind so many others.
void posaLlocs(std::vector<Standing*>& ranked, const Tally& tally, int ahead = 0)
{
    const auto merit = [&](const Standing* rider) { return std::tie(rider->*tally.points, rider->*tally.places); };
    std::stable_sort(
        ranked.begin(), ranked.end(), [&](const Standing* a, const Standing* b) { return merit(a) > merit(b); });
    for (size_t i = 0; i < ranked.size(); ++i) {
        const bool above = i > 0 && merit(ranked[i - 1]) == merit(ranked[i]);
        const bool below = i + 1 < ranked.size() && merit(ranked[i + 1]) == merit(ranked[i]);
        ranked[i]->clasificacio = above ? ranked[i - 1]->clasificacio : ahead + int(i + 1);
        ranked[i]->exequo = above || below ? "*" : "";
    }
}

Standings rank(
    Standings& riders, const Tally& tally, const Scorers& scorers, const common::CategorySet& categories = {})
{
    std::vector<Standing*> ranked;
    for (Standing& rider : riders)
        if (scorers.admits(rider.copa) && (categories.isEmpty() || categories.contains(rider.categoria)))
            ranked.push_back(&rider);
    posaLlocs(ranked, tally);
    Standings shown;
    for (const Standing* rider : ranked)
        shown.push_back(*rider);
    return shown;
}

/// False when nobody has a place in it.
bool acumulaPuntsProva(const QHash<QString, Standing*>& riders, const Tally& tally, Entrants& entrants,
    const EventRules& rules, const Group& group, const Scorers& scorers)
{
    const std::vector<Entrant*> placed = puntuaProva(entrants, rules, group, scorers);
    if (placed.empty())
        return false;
    // Of a Madison pair one may score alone.
    for (const Entrant& entrant : entrants)
        if (Standing* rider = riders.value(entrant.DNI.toUpper()))
            rider->*tally.points += scorers.admits(entrant.copa) ? entrant.*group.won : entrant.*group.additional;
    for (const Entrant* entrant : placed)
        if (Standing* rider = riders.value(entrant->DNI.toUpper())) {
            rider->retirat = racedata::Status::arrived;
            racedata::countPlace(rider->*tally.places, entrant->clasificacio);
        }
    return true;
}

/// Classifies and scores the events of the group anew, and adds them up in the tally. Gives the keys of those that have
/// results.
QStringList sumaProves(const Meeting& meeting, Standings& riders, const Tally& tally, const Scorers& scorers,
    const Group& group, platform::Transaction& transaction)
{
    QHash<QString, Standing*> byIdentity;
    for (Standing& rider : riders) {
        rider.*tally.points = 0;
        rider.*tally.places = racedata::noPlaces(countedPlaces);
        byIdentity.insert(rider.DNI.toUpper(), &rider);
    }
    QStringList counted;
    for (const TrackEvent& event : meeting.events())
        if (group.scoresIn(event))
            racedata::changeEvent(transaction, event.clau, [&](Entrants& entrants) {
                if (acumulaPuntsProva(
                        byIdentity, tally, entrants, EventRules::of(meeting.race(), event), group, scorers))
                    counted.append(event.clau);
            });
    return counted;
}

/// He has a place in one of the events that were added up.
bool hasRidden(const Standing& rider)
{
    return rider.retirat == racedata::Status::arrived;
}

bool hasPoints(const Standings& riders, const Group& group)
{
    return std::ranges::any_of(riders, [&](const Standing& rider) { return rider.*group.points != 0; });
}

void clearPoints(Standings& riders, const Group& group)
{
    for (Standing& rider : riders)
        rider.*group.points = 0;
}

QStringList clearedGroups(const common::Race& race)
{
    return platform::linesIn(race.file(clearedFile));
}

void noteCleared(platform::Transaction& transaction, const common::Race& race, const Group& group, bool isCleared)
{
    QStringList words = clearedGroups(race);
    if (words.contains(group.word()) == isCleared)
        return;
    if (isCleared)
        words.append(group.word());
    else
        words.removeAll(group.word());
    platform::changeTogether(transaction, {clearedFile});
    platform::writeLines(race.file(clearedFile), words);
}

}

Standings classificaGrup(const Meeting& meeting, const Group& group, const Scorers& scorers)
{
    Standings shown;
    changeStandings(meeting.race(), [&](Standings& riders, platform::Transaction& transaction) {
        sumaProves(meeting, riders, group, scorers, group, transaction);
        for (Standing& rider : riders)
            rider.retirat = racedata::Status::arrived;
        noteCleared(transaction, meeting.race(), group, false);
        shown = rank(riders, group, scorers);
    });
    return shown;
}

GeneralTotal sumaPuntsPista(const Meeting& meeting, const Scorers& scorers)
{
    GeneralTotal total;
    const QStringList cleared = clearedGroups(meeting.race());
    QStringList counted;
    changeStandings(meeting.race(), [&](Standings& riders, platform::Transaction& transaction) {
        for (const Group& group : groups()) {
            const QStringList ofGroup = sumaProves(meeting, riders, group, scorers, group, transaction);
            if (cleared.contains(group.word()) && hasPoints(riders, group)) {
                clearPoints(riders, group);
                total.cleared.push_back(&group);
            } else {
                counted += ofGroup;
            }
        }
        for (Standing& rider : riders) {
            rider.puntsChallenge = 0;
            rider.llocsChallenge = racedata::noPlaces(countedPlaces);
            for (const Group& group : groups()) {
                rider.puntsChallenge += rider.*group.points;
                for (int place = 1; place <= countedPlaces; ++place)
                    racedata::countPlace(
                        rider.llocsChallenge, place, racedata::timesPlaced(rider.*group.places, place));
            }
        }
        total.ranked = rank(riders, generalTotal(), scorers);
    });
    for (const TrackEvent& event : meeting.events())
        if (counted.count(event.clau) > 1)
            total.repeated.append(event.titol.trimmed());
    return total;
}

void classifyMeeting(const Meeting& meeting)
{
    const Scorers scorers = Scorers::of(meeting.race());
    changeStandings(meeting.race(), [&](Standings& riders, platform::Transaction& transaction) {
        for (Standing& rider : riders) {
            rider.retirat = racedata::Status::notArrived;
            rider.clasificacio = rider.clasChallenge = rider.puntos = 0;
            rider.puntsChallenge = 0;
        }
        int ahead = 0;
        for (const Group& group : groups()) {
            // Whoever has ridden in events of an earlier group too has his place.
            const auto isOfThis = [&](const TrackEvent& event) { return firstGroupOf(event) == &group; };
            if (std::ranges::none_of(meeting.events(), isOfThis))
                continue;
            Standings inGroup = riders;
            sumaProves(meeting, inGroup, generalTotal(), scorers, group, transaction);
            std::vector<Standing*> classified;
            for (size_t i = 0; i < riders.size(); ++i)
                if (!hasRidden(riders[i]) && hasRidden(inGroup[i])) {
                    riders[i] = inGroup[i];
                    classified.push_back(&riders[i]);
                }
            posaLlocs(classified, generalTotal(), ahead);
            ahead += int(classified.size());
        }
        for (Standing& rider : riders) {
            rider.clasChallenge = rider.clasificacio;
            rider.puntos = int(std::lround(rider.puntsChallenge));
        }
    });
}

void esborraPuntsGrup(common::Race& race, const Group& group)
{
    changeStandings(race, [&](Standings& riders, platform::Transaction& transaction) {
        clearPoints(riders, group);
        noteCleared(transaction, race, group, true);
    });
}

Standings classificaReunio(
    common::Race& race, const Tally& tally, const Scorers& scorers, const common::CategorySet& categories)
{
    Standings shown;
    changeStandings(
        race, [&](Standings& riders, platform::Transaction&) { shown = rank(riders, tally, scorers, categories); });
    return shown;
}

}
