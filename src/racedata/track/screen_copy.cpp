#include "racedata/track/screen_copy.h"

#include "common/stored_names.h"
#include "racedata/rider.h"
#include "racedata/track/entrant.h"
#include "racedata/track/event_kinds.h"
#include "racedata/track/event_ranking.h"

#include <QHash>

#include <limits>

namespace racedata {

namespace {

const QString shownEvent = "masterCRI";
const QStringList names = {"nom", "cognom1", "cognom2", "categoria", "publicitat"};
const QStringList results
    = {"orden", "exequo", "retirat", "clasificacio", "ClasCat", "arribada", "dorsal", "DNI", "voltes", "temps",
        "tempsTotal", "centesimes", "centesimesTotals", "puntos", "Pllocs", "Sllocs", "Tllocs", "VictoriesVelo"};

void refill(platform::Transaction& screens, const QString& table, std::vector<Rider> riders)
{
    screens.run("DELETE FROM " + table);
    const auto columns = columnsNamed<Rider>(results + names);
    for (Rider& rider : riders)
        addRow(screens, table, rider, columns);
}

/// Who is still riding stands behind those with the same points who have arrived, and ahead of those who are out of an
/// elimination. There nobody has a place of his own until he is out too. Answers all who have not withdrawn.
std::vector<Entrant*> rankWhileRidden(
    std::vector<Entrant>& entrants, const Discipline& discipline, const PointsRules& rules)
{
    std::vector<Entrant*> riding;
    bool hasBegun = false;
    for (Entrant& entrant : entrants) {
        entrant.clasificacio = 0;
        entrant.exequo.clear();
        if (entrant.retirat == Status::withdrawn)
            continue;
        hasBegun = hasBegun || entrant.hasResult() || entrant.puntos != 0 || entrant.voltes != 0;
        if (!entrant.hasResult())
            entrant.arribada = std::numeric_limits<int>::max();
        riding.push_back(&entrant);
    }
    if (!hasBegun)
        return riding;
    ordenaProva(riding, discipline, rules);
    for (Entrant* entrant : riding)
        if (discipline == Discipline::Name::elimination && !entrant->hasResult())
            entrant->exequo = "*";
    return riding;
}

}

void copiaResultatsPista(const platform::Database& meeting, const QString& event, platform::Transaction& screens,
    const PointsRules& rules, TrackScreen when)
{
    const Discipline& discipline = disciplineOf(event);
    std::vector<Entrant> entrants = readEntrants(meeting, event);
    const bool ranksWhoRides = discipline.isRiddenForPoints()
        || (discipline == Discipline::Name::elimination && when == TrackScreen::duringRace);
    countFromLeader(ranksWhoRides ? rankWhileRidden(entrants, discipline, rules) : finishersOf(entrants), rules);
    QHash<int, Entrant> named;
    for (const Entrant& entrant : entrants)
        named.insert(entrant.id, entrant);

    std::vector<Rider> riders = readRows<Rider>(meeting, event, columnsNamed<Rider>(results), "ORDER BY id");
    for (Rider& rider : riders) {
        const Entrant entrant = named.value(rider.id);
        rider.voltes = entrant.voltes;
        std::tie(rider.nom, rider.cognom1, rider.cognom2, rider.categoria, rider.publicitat)
            = std::tie(entrant.nom, entrant.cognom1, entrant.cognom2, entrant.categoria, entrant.publicitat);
        if (ranksWhoRides)
            std::tie(rider.clasificacio, rider.exequo) = std::tie(entrant.clasificacio, entrant.exequo);
        if (discipline == Discipline::Name::madison && !entrant.noms.isEmpty()) {
            rider.cognom1 = entrant.noms;
            rider.cognom2 = rider.nom = QString();
        }
        rider.temps.truncate(8);
        rider.centesimes = entrant.time().value_or(common::RaceTime()).fraction();
        if (entrant.isPlacedByRounds()) {
            rider.temps = rider.tempsTotal = QString();
            rider.centesimes = rider.centesimesTotals = 0;
        }
    }
    refill(screens, tables::riders, readRows<Rider>(meeting, tables::riders, columnsNamed<Rider>(results + names)));
    refill(screens, shownEvent, riders);
}

}
