#pragma once
#include "common/office/print_titles.h"
#include "common/race/race_kind.h"
#include "common/race/registre_cursa.h"
#include "common/series/registre_challenge.h"
#include "platform/text/text.h"
#include "racedata/rider.h"
#include "racedata/team.h"

#include <map>

/// Riders team by team: what each has won, or who is entered. Teams stand in the order of their
/// first rider.
namespace printing {

struct RidersByTeam {
    common::RegistreCursa record;
    common::RegistreChallenge challenge; ///< of the series or stage race to which the race belongs
    common::RaceKind kind;
    common::PrintTitles titles;
    QString folder; ///< of the race, or of the series: its allowances and directors lie there
    std::vector<racedata::Rider> riders;
    std::vector<racedata::Team> teams; ///< with prizes and allowances
    std::map<int, double> stagePrizes; ///< in a series, by the rider's id
    platform::Language language = platform::language(); ///< of the sheets, for words that are no titles
};

/// All prizes of a race, or of a series.
enum class PrizesOf { race, series };
QStringList escriureLlistatPremis(const RidersByTeam& race, PrizesOf what);

/// What one club has won in one of the races whose prizes are shared out together.
struct ClubPrizes {
    QStringList lines;
    double euros = 0;
};
ClubPrizes premisDelClub(const RidersByTeam& race, const QString& club);

QStringList inscripcioEquips(const RidersByTeam& race);
QStringList inscripcioEquipsAmbDirector(const RidersByTeam& race);

}
