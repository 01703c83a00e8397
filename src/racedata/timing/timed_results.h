#pragma once
#include "common/registre_cursa.h"
#include "platform/database.h"
#include "racedata/rider.h"
#include "racedata/status.h"
#include "racedata/team.h"

#include <array>

/// Results of riders who start one by one. A bib stands for every rider who carries it.
namespace racedata {

/// What the clock gave a rider. Times of the day have thousandths, "hh:mm:ss:mmm"; an empty
/// `tempsArribada` says that he is still under way.
struct TimedFinish {
    QString tempsSortida;
    QString tempsArribada;
    QString temps;
    int centesimes = 0;
    QString tempsTotal;
    int centesimesTotals = 0;
    Status retirat = Status::arrived; ///< his status once he has arrived
};

/// His place is open again, and so is everybody's arrival order, which follows from the times.
void desaTempsCorredor(platform::Transaction& transaction, int dorsal, const TimedFinish& finish);
/// The same from another computer, which does not know when he started.
void desaTempsImportat(platform::Transaction& transaction, int dorsal, const TimedFinish& finish);
/// In a team time trial the rider has only his own times; the rest is the team's.
void desaTempsDeEquip(platform::Transaction& transaction, int dorsal, const TimedFinish& finish);
/// The second run; `finish` has the total of both.
void desaTempsSegonaManga(platform::Transaction& transaction, int dorsal, const TimedFinish& finish);

/// At one of the four points on the way; without a time of the day he has not passed it.
void desaTempsIntermedi(
    platform::Transaction& transaction, int dorsal, int point, const QString& tempsInter, const QString& totalInter);

/// How many riders have passed each point.
std::array<int, 4> comptaPasosIntermedis(const std::vector<Rider>& riders);

/// "12:34,007" for both runs and the total: `serie1`, `serie2`, `millorserie`.
void posaSeries(std::vector<Rider>& riders);

/// Numbers the teams in the order of their times. The settings of the race say what of a
/// team's time its riders take into the general classification.
void renumeraArribades(std::vector<Team>& teams, const common::RegistreCursa& record);

}
