#include "track/tournament/ranked_riders.h"

#include "racedata/track/event_ranking.h"

#include <algorithm>

namespace track {

using racedata::Criterion;
using racedata::Discipline;
using racedata::Entrant;

namespace {

/// A keirin has results once its final is closed. From then on nobody else has a place.
void leavePlacesToResults(std::vector<Entrant*>& riders, const Discipline& ranking)
{
    const auto others = std::ranges::stable_partition(riders, &Entrant::hasResult);
    if (others.size() == riders.size())
        return;
    racedata::ordenaProva({riders.begin(), others.begin()}, ranking, {});
    for (Entrant* rider : others) {
        rider->clasificacio = 0;
        rider->exequo.clear();
    }
}

}

Entrants rankRiders(common::Race& race, const QString& event, const std::function<void(Entrant&)>& change)
{
    Discipline ranking = racedata::disciplineOf(event);
    ranking.ties = {Criterion::higherMarks};
    if (ranking != Discipline::Name::keirin)
        ranking.ties.push_back(Criterion::lessTime);

    Entrants ranked;
    race.store(common::Change::finishes | common::Change::places, [&](platform::Transaction& transaction) {
        racedata::changeEvent(transaction, event, [&](Entrants& entrants) {
            std::vector<Entrant*> riders;
            for (Entrant& entrant : entrants) {
                if (change)
                    change(entrant);
                if (ranking != Discipline::Name::sprint || entrant.hasResult())
                    riders.push_back(&entrant);
            }
            racedata::ordenaProva(riders, ranking, {});
            if (ranking == Discipline::Name::keirin)
                leavePlacesToResults(riders, ranking);
            for (const Entrant* rider : riders)
                ranked.push_back(*rider);
        });
    });
    return ranked;
}

}
