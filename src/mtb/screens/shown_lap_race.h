#pragma once
#include "common/office/installation.h"
#include "common/office/print_titles.h"
#include "common/race/registre_cursa.h"
#include "racedata/laps/lap_setup.h"
#include "racedata/rider.h"
#include "setup/categories/category_selection.h"

#include <QDateTime>

#include <set>

namespace mtb {

using racedata::Rider;

/// A lap race as its folder held it at one moment, for a screen that only shows it.
struct ShownLapRace {
    QString folder;
    common::RegistreCursa record;
    common::RaceKind kind;
    common::PrintTitles titles;
    racedata::LapSetup setup;
    setup::CategorySelection categories; ///< each entry in one race of the event
    int voltaVista = 0; ///< the lap that its console is in
    std::vector<Rider> riders;
    std::vector<Rider> expected = {}; ///< still riding; the console leaves their places free
};

/// Reads a race for a screen, on this computer or on another one, whose drive may be slow or gone: for a worker's
/// thread. Nothing is written there but "actual.dat", in which the screen takes back the console's flag.
class RaceReader {
public:
    RaceReader(const common::Installation& installation, QString folder);

    const QString& folder() const { return folder_; }
    /// The race, when it has changed since it was read last.
    std::optional<ShownLapRace> news();

private:
    bool takeFlag();
    ShownLapRace read() const;

    const common::Installation installation_; ///< its own, as the screen may close while a drive is read
    QString folder_;
    QDateTime stored_; ///< when the race's database was changed last
    int voltaVista_ = 0;
    std::set<int> expected_; ///< ids
};

/// The folder of the race that the screen of this computer showed last; empty when it has shown none.
QString llegeixCursaPantalla(const common::Folders& folders);
void desaCursaPantalla(const common::Folders& folders, const QString& raceFolder);

}
