#include "mtb/reports/lap_paper.h"

#include "common/values/names.h"
#include "printing/race/rider_columns.h"

namespace mtb {

QString LapPaper::distanceAndSpeed(const QString& km, double speed) const
{
    return QString(" : %1   %2  -  %3   %4  %5")
        .arg(km, titles[Title::km], titles[Title::averageOnPodium], printing::figure(speed), titles[Title::kmPerHour]);
}

double kmOfRace(const racedata::LapSetup& setup, int race)
{
    for (const racedata::LapGroup& group : setup.groups)
        if (setup.races == 1 || group.race == race)
            return group.km;
    return 0;
}

double kmOfRace(const TimedRace& timed)
{
    return kmOfRace(timed.setup, timed.number());
}

double kmOf(const TimedRace& timed, const Rider& rider)
{
    const int group = timed.groupOf(rider);
    return group > 0 ? timed.setup.group(group).km : kmOfRace(timed);
}

QString rightIn(int width, int number)
{
    return QString::number(number).rightJustified(width);
}

QString nameCell(const Rider& rider)
{
    return printing::fittedLeft(common::printedName(rider), 20);
}

QChar markOf(const DadesPas& pass)
{
    switch (pass.kind()) {
    case DadesPas::Kind::unregistered:
        return u'N';
    case DadesPas::Kind::repeated:
        return u'E';
    default:
        return u' ';
    }
}

}
