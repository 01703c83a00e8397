#include "racedata/track/registered_bibs.h"

#include "platform/failure.h"
#include "platform/files/paths.h"
#include "racedata/ranking/sprint_file.h"
#include "racedata/texts.h"
#include "racedata/track/event_entries.h"
#include "racedata/track/round_files.h"
#include "racedata/track/track_events.h"
#include "riders/texts.h"

#include <QSet>

#include <set>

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

/// As when riders are entered, two never get one bib: the one who comes second gets the next that is free. Whoever has
/// left the list takes none from anybody.
Starters withBibsOf(const Registered& list, const Starters& entrants)
{
    Starters now = entrants;
    std::set<int> taken;
    for (const Starter& entrant : entrants)
        if (list.has(entrant) && list.bibNow(entrant) == entrant.dorsal)
            taken.insert(entrant.dorsal);
    std::vector<Starter*> late;
    for (Starter& entrant : now)
        if (const int bib = list.bibNow(entrant); bib != entrant.dorsal) {
            entrant.dorsal = bib;
            if (bib > 0 && !taken.insert(bib).second)
                late.push_back(&entrant);
        }
    for (Starter* entrant : late)
        while (!taken.insert(entrant->dorsal).second)
            if (++entrant->dorsal > highestEventBib)
                throw platform::Failure(text::noFreeEventBib.with(highestEventBib));
    for (Starter& entrant : now)
        if (!list.has(entrant) && taken.contains(entrant.dorsal))
            entrant.dorsal = 0;
    return now;
}

}

void moveFilesOfEvent(
    platform::Transaction& riders, const QString& event, const BibMoves& moves, EmptiedPlaces& emptied)
{
    moveSprints(riders, sprintFileOf(event), moves, emptied);
    moveRounds(riders, event, moves);
}

QStringList moveEntrants(
    platform::Transaction& riders, const BibMoves& registered, const Starters& list, EmptiedPlaces& emptied)
{
    static const auto columns = columnsNamed<Starter>({"DNI", "dorsal"});
    const Registered inList(registered, list);
    QStringList remarks;
    for (const TrackEvent& event : TrackEvents::read(platform::folderOf(riders.database().path())).proves) {
        if (disciplineOf(event.clau) == Discipline::Name::madison || !riders.database().hasTable(event.clau))
            continue;
        const Starters entrants = readRows<Starter>(riders, event.clau, columns, "ORDER BY id");
        Starters now = withBibsOf(inList, entrants);
        for (size_t i = 0; i < now.size(); ++i)
            if (const int wanted = inList.bibNow(entrants[i]); wanted != now[i].dorsal && inList.has(now[i]))
                remarks.append(text::otherBibInEvent.with(event.titol, wanted, now[i].dorsal));
        if (changeRows(riders, event.clau, entrants, now, columns) == 0)
            continue;
        std::erase_if(now, [&](const Starter& entrant) { return entrant.dorsal == 0 && !inList.has(entrant); });
        moveFilesOfEvent(riders, event.clau, BibMoves(entrants, now, BibMoves::Missing::deleted), emptied);
    }
    return remarks;
}

}
