#include "track/meeting/general_classification.h"

#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/tables/former_files.h"
#include "racedata/ranking/countback.h"

#include <QHash>

#include <algorithm>
#include <cmath>
#include <map>

namespace track {

namespace {

const QString clearedFile = "Borrados_Pista.dat"; ///< the groups whose points were cleared by hand, a line each
constexpr int countedPlaces = 50;

/// The registration list of a meeting and the events that were asked for. What is worked out from them stands here
/// until it is stored.
class MeetingRows {
public:
    explicit MeetingRows(const platform::Database& database)
        : riders(racedata::readRows<Standing>(database, tables::riders))
        , database_(database)
        , ridersBefore_(riders)
    {
    }

    Standings riders; ///< they keep their order

    Entrants& event(const QString& key)
    {
        const auto [event, isNew] = events_.try_emplace(key);
        if (isNew)
            event->second.now = event->second.before = racedata::readEntrants(database_, key);
        return event->second.now;
    }
    void store(platform::Transaction& transaction) const
    {
        racedata::changeRows(transaction, tables::riders, ridersBefore_, riders);
        for (const auto& [key, event] : events_)
            racedata::storeEntrants(transaction, key, event.before, event.now);
    }

private:
    struct Event {
        Entrants before;
        Entrants now;
    };

    const platform::Database& database_;
    const Standings ridersBefore_;
    std::map<QString, Event> events_;
};

/// `change(rows, transaction)`
template <class Change>
void changeStandings(common::Race& race, Change change)
{
    race.store(common::Change::places, [&](platform::Transaction& transaction) {
        MeetingRows rows(transaction);
        change(rows, transaction);
        rows.store(transaction);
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
QStringList sumaProves(const Meeting& meeting, MeetingRows& rows, Standings& riders, const Tally& tally,
    const Scorers& scorers, const Group& group)
{
    QHash<QString, Standing*> byIdentity;
    for (Standing& rider : riders) {
        rider.*tally.points = 0;
        rider.*tally.places = racedata::noPlaces(countedPlaces);
        byIdentity.insert(rider.DNI.toUpper(), &rider);
    }
    QStringList counted;
    for (const TrackEvent& event : meeting.events())
        if (group.scoresIn(event)
            && acumulaPuntsProva(
                byIdentity, tally, rows.event(event.clau), EventRules::of(meeting.race(), event), group, scorers))
            counted.append(event.clau);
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

Standings countGroup(const Meeting& meeting, MeetingRows& rows, const Group& group, const Scorers& scorers)
{
    sumaProves(meeting, rows, rows.riders, group, scorers, group);
    for (Standing& rider : rows.riders)
        rider.retirat = racedata::Status::arrived;
    return rank(rows.riders, group, scorers);
}

GeneralTotal countTotal(const Meeting& meeting, MeetingRows& rows, const Scorers& scorers)
{
    GeneralTotal total;
    const QStringList cleared = clearedGroups(meeting.race());
    QStringList counted;
    for (const Group& group : groups()) {
        const QStringList ofGroup = sumaProves(meeting, rows, rows.riders, group, scorers, group);
        if (cleared.contains(group.word()) && hasPoints(rows.riders, group)) {
            clearPoints(rows.riders, group);
            total.cleared.push_back(&group);
        } else {
            counted += ofGroup;
        }
    }
    for (Standing& rider : rows.riders) {
        rider.puntsChallenge = 0;
        rider.llocsChallenge = racedata::noPlaces(countedPlaces);
        for (const Group& group : groups()) {
            rider.puntsChallenge += rider.*group.points;
            for (int place = 1; place <= countedPlaces; ++place)
                racedata::countPlace(rider.llocsChallenge, place, racedata::timesPlaced(rider.*group.places, place));
        }
    }
    total.ranked = rank(rows.riders, generalTotal(), scorers);
    for (const TrackEvent& event : meeting.events())
        if (counted.count(event.clau) > 1)
            total.repeated.append(event.titol.trimmed());
    return total;
}

void countAsRace(const Meeting& meeting, MeetingRows& rows)
{
    const Scorers scorers = Scorers::of(meeting.race());
    Standings& riders = rows.riders;
    for (Standing& rider : riders) {
        rider.retirat = racedata::Status::notArrived;
        rider.clasificacio = rider.clasChallenge = rider.puntos = 0;
        rider.puntsChallenge = 0;
        rider.exequo.clear();
        rider.llocsChallenge.clear();
    }
    if (std::ranges::none_of(riders, [&](const Standing& rider) { return scorers.admits(rider.copa); }))
        return; // without points the countback alone would rank them
    int ahead = 0;
    for (const Group& group : groups()) {
        // Whoever has ridden in events of an earlier group too has his place.
        const auto isOfThis = [&](const TrackEvent& event) { return firstGroupOf(event) == &group; };
        if (std::ranges::none_of(meeting.events(), isOfThis))
            continue;
        Standings inGroup = riders;
        sumaProves(meeting, rows, inGroup, generalTotal(), scorers, group);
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
}

}

Standings classificaGrup(const Meeting& meeting, const Group& group, const Scorers& scorers)
{
    Standings shown;
    changeStandings(meeting.race(), [&](MeetingRows& rows, platform::Transaction& transaction) {
        shown = countGroup(meeting, rows, group, scorers);
        noteCleared(transaction, meeting.race(), group, false);
    });
    return shown;
}

GeneralTotal sumaPuntsPista(const Meeting& meeting, const Scorers& scorers)
{
    GeneralTotal total;
    changeStandings(
        meeting.race(), [&](MeetingRows& rows, platform::Transaction&) { total = countTotal(meeting, rows, scorers); });
    return total;
}

Standings generalAsItStands(const Meeting& meeting, const Group* group, const Scorers& scorers)
{
    MeetingRows rows(meeting.race().database());
    return group ? countGroup(meeting, rows, *group, scorers) : countTotal(meeting, rows, scorers).ranked;
}

void classifyAsRace(const Meeting& meeting)
{
    changeStandings(meeting.race(), [&](MeetingRows& rows, platform::Transaction&) { countAsRace(meeting, rows); });
}

void countAsRace(const Meeting& meeting, std::vector<racedata::Rider>& riders)
{
    MeetingRows rows(meeting.race().database());
    countAsRace(meeting, rows);
    const auto result = [](auto& rider) {
        return std::tie(rider.retirat, rider.clasificacio, rider.exequo, rider.clasChallenge, rider.puntsChallenge,
            rider.llocsChallenge, rider.puntos);
    };
    QHash<int, const Standing*> counted;
    for (const Standing& rider : rows.riders)
        counted.insert(rider.id, &rider);
    for (racedata::Rider& rider : riders)
        if (const Standing* now = counted.value(rider.id))
            result(rider) = result(*now);
}

void esborraPuntsGrup(common::Race& race, const Group& group)
{
    changeStandings(race, [&](MeetingRows& rows, platform::Transaction& transaction) {
        clearPoints(rows.riders, group);
        noteCleared(transaction, race, group, true);
    });
}

Standings classificaReunio(
    common::Race& race, const Tally& tally, const Scorers& scorers, const common::CategorySet& categories)
{
    Standings shown;
    changeStandings(race,
        [&](MeetingRows& rows, platform::Transaction&) { shown = rank(rows.riders, tally, scorers, categories); });
    return shown;
}

}
