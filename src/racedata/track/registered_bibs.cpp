#include "racedata/track/registered_bibs.h"

#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "racedata/ranking/sprint_file.h"
#include "racedata/rider.h"
#include "racedata/texts.h"
#include "racedata/track/event_entries.h"
#include "racedata/track/round_files.h"
#include "racedata/track/track_events.h"

#include <QSet>

#include <set>
#include <utility>

namespace racedata {

namespace {

/// What the registration list says to the events, which know its riders by their identity numbers.
class Registered {
public:
    Registered(const BibMoves& moves, const Starters& list)
    {
        for (const BibMoves::Move& rider : moves.riders())
            if (rider.isListed) {
                listed_.insert(keyOf(rider.before));
                bibs_.emplace(std::pair(keyOf(rider.before), rider.before.dorsal), *rider.bibNow);
            }
        for (const Starter& rider : list)
            if (!listed_.contains(keyOf(rider))) { // he comes back, and may have lost his bib there
                listed_.insert(keyOf(rider));
                bibs_.emplace(std::pair(keyOf(rider), 0), rider.dorsal);
            }
    }

    bool has(const Starter& entrant) const { return listed_.contains(keyOf(entrant)); }
    int bibNow(const Starter& entrant) const
    {
        const auto bib = bibs_.find({keyOf(entrant), entrant.dorsal});
        return bib == bibs_.end() ? entrant.dorsal : bib->second;
    }

private:
    static QString keyOf(const Starter& rider) { return rider.DNI.toUpper(); }

    QSet<QString> listed_;
    std::map<std::pair<QString, int>, int> bibs_;
};

/// The registered bibs of those who found them taken in an event, by identity number and the bib that they ride with
/// instead. So an event that takes over the riders of another one knows them too.
using Waiting = std::map<std::pair<QString, int>, int>;

Waiting readWaiting(const platform::Database& race)
{
    Waiting waiting;
    if (race.hasTable(tables::waitingForBibs))
        race.each("SELECT DNI,dorsal,inscrit FROM " + tables::waitingForBibs, {}, [&](const platform::Row& row) {
            waiting[{row.text(0), row.number(1)}] = row.number(2);
        });
    return waiting;
}

void storeWaiting(platform::Transaction& race, const Waiting& waiting)
{
    race.run("CREATE TABLE IF NOT EXISTS " + tables::waitingForBibs
        + " (id INTEGER PRIMARY KEY, DNI TEXT, dorsal INTEGER, inscrit INTEGER)");
    race.run("DELETE FROM " + tables::waitingForBibs);
    for (const auto& [rider, registered] : waiting)
        race.run("INSERT INTO " + tables::waitingForBibs + " (DNI,dorsal,inscrit) VALUES (?,?,?)",
            {rider.first, rider.second, registered});
}

/// With the bibs that the registration list has given them. One that was given in the event stays.
Starters asRegistered(const Starters& entrants, const Waiting& waiting)
{
    Starters registered = entrants;
    for (Starter& entrant : registered)
        if (const auto found = waiting.find({entrant.DNI, entrant.dorsal}); found != waiting.end())
            entrant.dorsal = found->second;
    return registered;
}

/// As when riders are entered, two never get one bib: the one who comes second gets the next that is free, until his
/// is. Whoever has left the list takes none from anybody.
Starters withBibsOf(const Registered& list, const Starters& entrants, const Starters& registered)
{
    Starters now = entrants;
    std::set<int> taken;
    for (size_t i = 0; i < now.size(); ++i) {
        if (list.bibNow(registered[i]) != registered[i].dorsal)
            now[i].dorsal = 0;
        if (list.has(now[i]))
            taken.insert(now[i].dorsal);
    }
    for (bool isSettled = false; !isSettled;) {
        isSettled = true;
        for (size_t i = 0; i < now.size(); ++i)
            if (const int bib = list.bibNow(registered[i]);
                bib != now[i].dorsal && list.has(now[i]) && taken.insert(bib).second) {
                taken.erase(std::exchange(now[i].dorsal, bib));
                isSettled = false; // somebody else may wait for the one that he leaves
            }
    }
    for (size_t i = 0; i < now.size(); ++i)
        if (int& bib = now[i].dorsal; bib == 0)
            for (bib = list.bibNow(registered[i]); bib > 0 && !taken.insert(bib).second;)
                if (++bib > highestBib)
                    throw platform::Failure(text::noFreeEventBib.with(highestBib));
    for (Starter& entrant : now)
        if (!list.has(entrant) && taken.contains(entrant.dorsal))
            entrant.dorsal = 0;
    return now;
}

}

void moveFilesOfEvent(platform::Transaction& riders, const QString& event, const BibMoves& moves, MovedPlaces& places)
{
    moveSprints(riders, sprintFileOf(event), moves, places);
    moveRounds(riders, event, moves);
}

QStringList moveEntrants(
    platform::Transaction& riders, const BibMoves& registered, const Starters& list, MovedPlaces& places)
{
    static const auto columns = columnsNamed<Starter>({"DNI", "dorsal"});
    const Registered inList(registered, list);
    const Waiting before = readWaiting(riders);
    Waiting waiting;
    QStringList remarks;
    for (const TrackEvent& event : TrackEvents::read(platform::folderOf(riders.database().path())).proves) {
        if (disciplineOf(event.clau) == Discipline::Name::madison || !riders.database().hasTable(event.clau))
            continue;
        const Starters entrants = readRows<Starter>(riders, event.clau, columns, "ORDER BY id");
        const Starters asListed = asRegistered(entrants, before);
        Starters now = withBibsOf(inList, entrants, asListed);
        for (size_t i = 0; i < now.size(); ++i) {
            const int wanted = inList.bibNow(asListed[i]);
            const bool hasChanged = wanted != asListed[i].dorsal;
            if (!inList.has(now[i]))
                continue;
            if (now[i].dorsal != wanted) {
                waiting[{now[i].DNI, now[i].dorsal}] = wanted;
                if (hasChanged)
                    remarks.append(text::otherBibInEvent.with(event.titol, wanted, now[i].dorsal));
            } else if (now[i].dorsal != entrants[i].dorsal && !hasChanged) {
                remarks.append(text::registeredBibInEvent.with(event.titol, entrants[i].dorsal, wanted));
            }
        }
        if (changeRows(riders, event.clau, entrants, now, columns) == 0)
            continue;
        std::erase_if(now, [&](const Starter& entrant) { return entrant.dorsal == 0 && !inList.has(entrant); });
        moveFilesOfEvent(riders, event.clau, BibMoves(entrants, now, BibMoves::Missing::deleted), places);
    }
    if (waiting != before)
        storeWaiting(riders, waiting);
    return remarks;
}

void awaitRegisteredBib(platform::Transaction& riders, const QString& DNI, int dorsal, int registered)
{
    Waiting waiting = readWaiting(riders);
    waiting[{DNI, dorsal}] = registered;
    storeWaiting(riders, waiting);
}

}
