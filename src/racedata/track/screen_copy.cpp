#include "racedata/track/screen_copy.h"

#include "common/stored_names.h"
#include "racedata/rider.h"
#include "racedata/track/entrant.h"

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

}

void copiaResultatsPista(const platform::Database& meeting, const QString& event, platform::Transaction& screens,
    const QHash<int, int>& voltes)
{
    QHash<int, Entrant> named;
    for (const Entrant& entrant : readEntrants(meeting, event))
        named.insert(entrant.id, entrant);

    std::vector<Rider> riders = readRows<Rider>(meeting, event, columnsNamed<Rider>(results), "ORDER BY id");
    for (Rider& rider : riders) {
        const Entrant entrant = named.value(rider.id);
        std::tie(rider.nom, rider.cognom1, rider.cognom2, rider.categoria, rider.publicitat)
            = std::tie(entrant.nom, entrant.cognom1, entrant.cognom2, entrant.categoria, entrant.publicitat);
        rider.voltes = voltes.value(rider.id, rider.voltes);
        rider.temps.truncate(8);
        rider.centesimes = entrant.time().value_or(common::RaceTime()).fraction();
    }
    refill(screens, tables::riders, readRows<Rider>(meeting, tables::riders, columnsNamed<Rider>(results + names)));
    refill(screens, shownEvent, riders);
}

}
