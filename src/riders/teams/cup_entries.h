#pragma once
#include "common/race/race.h"

/// The teams' entries for the regional cup, in a database of their own and a workbook beside it:
/// a row for each team with riders marked in the first special classification, with their licences.
namespace riders {

/// Also what the operator knows the table by, when he is asked about emptying it.
inline const QString cupTable = "inscripcióEquips";
inline const QString cupBackup = "copiaSeguritat";
inline constexpr int cupRidersOfTeam = 30;

/// The entries database that is offered.
QString usualCupEntries(const common::Installation& installation);

enum class OldEntries { intoBackup, kept };

struct CupEntries {
    int teams = 0; ///< added now
    QStringList withMore; ///< clubs with more marked riders than there is room for
    QString workbook; ///< holds all rows of the table, the kept ones too
};

/// Rebuilds the race's teams, writes the file of cup teams, and enters them into the database at
/// `path`, which is made when it is missing. If the workbook cannot be written, the database
/// stays as it was.
CupEntries carregaInscripcioEquips(common::Race& race, const QString& path, OldEntries old);

}
