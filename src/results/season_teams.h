#pragma once
#include <QStringList>

/// The team classifications of several races as one table, from the files that the races leave for it:
/// "Equips_04-19-26_Title.txt" with the points of the teams, and "Inscrits_Equips_04-19-26_Title.txt" with how many
/// riders each has entered.
namespace results {

struct SeasonRules {
    int minimInscrits = 3; ///< a team that scores nothing and enters fewer riders pays for it
    int descompte = 20; ///< with so many points
};

struct SeasonTeams {
    int races = 0; ///< without any nothing is written
    int teams = 0;
    QString file; ///< the table: a line for each team, a column for each race, the total
    QStringList withoutPoints; ///< titles of races whose teams have none, as those of no series by points
};

SeasonTeams classificacioEquipsVaries(const QString& folder, const SeasonRules& rules);

}
