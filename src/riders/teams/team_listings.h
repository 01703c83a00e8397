#pragma once
#include "common/office/print_titles.h"
#include "common/race/race.h"
#include "printing/classification/classified_race.h"
#include "racedata/team.h"

/// Lists of the entered teams for commissaires and team cars.
namespace riders {

/// The same teams in three reports: riders of each, its sports director, his telephone.
struct TeamListings {
    QStringList equips;
    QStringList directors;
    QStringList mobils;
};
TeamListings teamListings(const std::vector<racedata::Team>& teams, const common::RegistreCursa& record,
    const common::PrintTitles& titles, platform::Language language);

inline const QString teamCountsFile = "Inscripcio-Numero-Equips.txt";
inline const QString directorsFile = "Inscripcio-Directors.txt";
inline const QString phonesFile = "Inscripcio-Directors-Mobil.txt";

/// How many riders each club has entered: a dated list beside the race's folder, for the table of a season's teams.
printing::ReportText inscritsEquips(
    const QString& folderAround, const common::RegistreCursa& record, const std::vector<racedata::Team>& teams);

/// Writes all four lists, the first three into the folder of the race's reports.
void llistatsInscripcioEquips(const common::Race& race, const std::vector<racedata::Team>& teams);

/// The teams of the cup with their sponsors, "club,sponsor" a line.
void desaEquipsCopa(const common::Installation& installation, const std::vector<racedata::Team>& teams);

}
