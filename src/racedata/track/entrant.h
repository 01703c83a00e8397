#pragma once
#include "common/values/times.h"
#include "racedata/rows.h"

namespace racedata {

/// A rider in one event of a track meeting. Members are named as the columns of the event's table; see Rider.
struct Entrant {
    int id = 0; ///< of the row in the event's table
    QString DNI;
    int dorsal = 0; ///< in this event; the two riders of a Madison pair share one

    // From the registration list, and never stored
    QString nom;
    QString cognom1;
    QString cognom2;
    QString categoria;
    QString publicitat;
    QString codiUCI;
    QString copa;

    Status retirat = Status::notArrived;
    int orden = 0;
    int arribada = 0; ///< in an elimination 1 is the first rider to go out
    QString exequoArr;
    int orden2 = 0; ///< in which he was entered among those who share his `arribada`
    QString temps; ///< "hh:mm:ss", with ":cc" or ":mmm" as it was taken; empty or `noTrackTime` for none
    int centesimes = 0;
    int voltes = 0; ///< laps behind, less than 0 for those that he has gained
    int voltesG = 0; ///< laps gained, in whichever window they were entered
    int voltesP = 0; ///< laps lost
    int puntos = 0; ///< won in the race; where laps are worth points, with those
    double puntsAdicionals = 0; ///< of `puntos`, those that were typed at the results
    int Pllocs = 0;
    int Sllocs = 0;
    int Tllocs = 0;
    QString VictoriesVelo; ///< two digits for each round of a tournament, the newest first; more is better
    QString noms; ///< of a Madison pair, in the row that holds its result
    QString DNIcorredors;

    int clasificacio = 0;
    QString exequo;
    double puntsTotals = 0; ///< towards the meeting, by group
    double puntsFondo = 0;
    double puntsVelocidad = 0;
    double puntsCategoria = 0;
    double puntsTotalsAd = 0; ///< given by hand, and part of the four above
    double puntsFondoAd = 0;
    double puntsVelocidadAd = 0;
    double puntsCategoriaAd = 0;

    bool operator==(const Entrant&) const = default;

    bool hasResult() const { return retirat == Status::arrived; }
    std::optional<common::RaceTime> time() const;
    /// The rounds of a tournament have placed him, and his time tells nothing of his place.
    bool isPlacedByRounds() const;
};

inline const QString noTrackTime = QStringLiteral("xx:xx:xx:xxx");

template <>
const std::vector<ColumnOf<Entrant>>& columnsOf<Entrant>();

/// In the order in which they were entered. Who is no longer in the registration list is left out.
std::vector<Entrant> readEntrants(const platform::Database& database, const QString& event);
/// Stores what differs; both hold the same rows in the same order.
void storeEntrants(platform::Transaction& transaction, const QString& event, const std::vector<Entrant>& before,
    const std::vector<Entrant>& after);

/// Reads the event, lets `change(entrants)` work on it, and stores what has changed. `change` keeps the order of the
/// rows: it sorts pointers to them.
template <class Change>
void changeEvent(platform::Transaction& transaction, const QString& event, Change change)
{
    const std::vector<Entrant> before = readEntrants(transaction, event);
    std::vector<Entrant> after = before;
    change(after);
    storeEntrants(transaction, event, before, after);
}

/// Who rides under this bib, if anybody does; of a Madison pair the one who holds its result.
Entrant* carrierOf(std::vector<Entrant>& entrants, int dorsal);

}
