#include "mtb/passes/pass_copies.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"

namespace mtb {

namespace {

QStringList linesOf(const LapPasses& passes, QChar separator)
{
    QStringList lines;
    for (const DadesPas& pass : passes)
        lines.append(u' ' + QString::number(pass.Dorsal) + separator + pass.Temps.leftJustified(8));
    return lines;
}

}

void copiaSeguretatVolta(const LapRace& race, const QString& tag)
{
    const racedata::LapFiles& files = race.timed().files;
    const int lap = race.voltaVista();
    platform::writeBytes(files.safetyCopy(lap, tag), files.lap(lap).encoded(race.book().lap(lap)));
}

void escriuVoltaText(const LapRace& race)
{
    const int lap = race.voltaActual();
    platform::writeRenewable(race.timed().files.textList(lap), platform::bytesOf(linesOf(race.book().lap(lap), u' ')));
}

QString copyPassedBibs(const LapRace& race)
{
    const QString path = platform::joined(race.race().installation().folders().copies, "pasIntermitg.txt");
    platform::writeLines(path, linesOf(race.book().lap(race.voltaVista()), u','));
    return path;
}

}
