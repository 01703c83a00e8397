#include "racedata/timing/timed_results.h"

#include <algorithm>
#include <tuple>

namespace racedata {

namespace {

void store(platform::Transaction& transaction, int dorsal, TimedFinish finish, bool withStart)
{
    if (finish.tempsArribada.isEmpty())
        finish = {finish.tempsSortida, {}, {}, 0, {}, 0, Status::notArrived};
    transaction.run("UPDATE master SET tempsArribada=?,temps=?,centesimes=?,tempsTotal=?,centesimesTotals=?,retirat=?,"
                    "clasificacio=0 WHERE dorsal=?",
        {finish.tempsArribada, finish.temps, finish.centesimes, finish.tempsTotal, finish.centesimesTotals,
            letterOf(finish.retirat), dorsal});
    if (withStart)
        transaction.run("UPDATE master SET tempsSortida=? WHERE dorsal=?", {finish.tempsSortida, dorsal});
    transaction.run("UPDATE master SET arribada=0 WHERE arribada<>0");
}

/// "12:34,007"
QString serie(const QString& time, int thousandths)
{
    return time.right(5) + u',' + QString::number(thousandths).rightJustified(3, u'0').right(3);
}

}

void desaTempsCorredor(platform::Transaction& transaction, int dorsal, const TimedFinish& finish)
{
    store(transaction, dorsal, finish, true);
}

void desaTempsImportat(platform::Transaction& transaction, int dorsal, const TimedFinish& finish)
{
    store(transaction, dorsal, finish, false);
}

void desaTempsDeEquip(platform::Transaction& transaction, int dorsal, const TimedFinish& finish)
{
    transaction.run("UPDATE master SET temps=?,centesimes=?,tempsArribada=?,tempsSortida=? WHERE dorsal=?",
        {finish.temps, finish.centesimes, finish.tempsArribada, finish.tempsSortida, dorsal});
}

void desaTempsSegonaManga(platform::Transaction& transaction, int dorsal, const TimedFinish& finish)
{
    transaction.run("UPDATE master SET temps2=?,centesimes2=?,tempsArribada2=?,tempsSortida2=?,tempsTotal=?,"
                    "centesimesTotals=?,retirat=? WHERE dorsal=?",
        {finish.temps, finish.centesimes, finish.tempsArribada, finish.tempsSortida, finish.tempsTotal,
            finish.centesimesTotals, letterOf(finish.retirat), dorsal});
}

void desaTempsIntermedi(
    platform::Transaction& transaction, int dorsal, int point, const QString& tempsInter, const QString& totalInter)
{
    transaction.run(QString("UPDATE master SET tempsInter%1=?,totalInter%1=? WHERE dorsal=?").arg(point),
        {tempsInter, tempsInter.isEmpty() ? QString() : totalInter, dorsal});
}

std::array<int, 4> comptaPasosIntermedis(const std::vector<Rider>& riders)
{
    constexpr QString Rider::*totals[]
        = {&Rider::totalInter1, &Rider::totalInter2, &Rider::totalInter3, &Rider::totalInter4};
    std::array<int, 4> counts = {};
    for (size_t point = 0; point < counts.size(); ++point)
        counts[point] = int(std::count_if(
            riders.begin(), riders.end(), [&](const Rider& rider) { return !(rider.*totals[point]).isEmpty(); }));
    return counts;
}

void posaSeries(std::vector<Rider>& riders)
{
    for (Rider& rider : riders) {
        rider.serie1 = serie(rider.temps, rider.centesimes);
        rider.serie2 = serie(rider.temps2, rider.centesimes2);
        rider.millorserie = serie(rider.tempsTotal, rider.centesimesTotals);
    }
}

void renumeraArribades(std::vector<Team>& teams, const common::RegistreCursa& record)
{
    constexpr int timeStaysWithTheTeam = 2;
    std::vector<Team*> timed;
    for (Team& team : teams)
        if (!team.temps.isEmpty())
            timed.push_back(&team);
    std::stable_sort(timed.begin(), timed.end(), [](const Team* a, const Team* b) {
        return std::tie(a->temps, a->centesimesTotals, a->orden) < std::tie(b->temps, b->centesimesTotals, b->orden);
    });
    int arrival = 0;
    for (Team* team : timed) {
        team->arribada = ++arrival;
        if (record.modeTempsEquipCRE == timeStaysWithTheTeam)
            team->temps = team->tempsTotal = "00:00:00";
        if (record.modeTempsEquipCRE == timeStaysWithTheTeam || record.senseCentesimesGeneral)
            team->centesimes = team->centesimesTotals = 0;
    }
}

}
