#include "mtb/reports/statistics.h"

#include "capture/texts.h"
#include "mtb/reports/lap_times.h"
#include "mtb/texts.h"
#include "printing/race/rider_columns.h"
#include "results/texts.h"
#include "riders/texts.h"
#include "road/texts.h"
#include "timetrial/texts.h"
#include "tools/texts.h"

namespace mtb {

using common::RaceTime;
using printing::figure;
using printing::posaGuions;

namespace {

QString startHour(const LapRace& race)
{
    const auto& start = race.clock().started();
    return start ? start->zeroHour().text() : noLapTime;
}

/// The time of day at which the race clock reads so much.
QString hourAt(const LapRace& race, RaceTime time)
{
    const auto& start = race.clock().started();
    if (!start)
        return noLapTime;
    return RaceTime((start->zeroHour() + time).thousandths() % common::wholeDay.thousandths()).text();
}

QStringList lapLines(const LapRace& race, const Rider& rider)
{
    const bool single = race.options().singleEntry;
    auto passes = passesByLap(race).value(rider.dorsal);
    passes.resize(std::max(passes.size(), size_t(single ? 1 : race.timed().laps)));

    QStringList lines;
    const ShortestLap shortest = race.shortestLap();
    const RaceTime start = offsetOf(rider);
    RaceTime previous;
    for (const DadesPas* pass : passes) {
        const QString number = rightIn(3, int(lines.size()) + 1);
        const QString place = pass ? rightIn(3, pass->Posicio) : "---";
        const auto ridden = riddenAt(pass, rider);
        const QString time = ridden ? ridden->text() : noLapTime;
        const QString lap = "  Tiempo de la  vuelta :  " + (ridden ? (*ridden - previous).text() : noLapTime);
        const bool tooShort = ridden && !shortest.isLapBetween(previous + start, *ridden + start, rider.dorsal);
        if (single && pass)
            lines << number + "  Paso en lugar  " + place + " con un tiempo de  " + time + "  ****" + lap
                    + (tooShort ? " --ERROR" : "");
        else
            lines << "  Paso " + number + "  vuelta : " + place + " tiempo  " + time + lap
                    + (ridden ? "  Pasa a las : " + hourAt(race, *pass->time()) : QString());
        previous = ridden.value_or(previous);
    }
    return lines;
}

/// Zero until there is one. The places of passes that were moved to another lap have no time.
RaceTime firstPass(const LapPasses& passes)
{
    for (const DadesPas& pass : passes)
        if (const RaceTime time = RaceTime::storedOrZero(pass.Temps); time > RaceTime())
            return time;
    return {};
}

QStringList distanceLines(const TimedRace& timed)
{
    const auto line
        = [&](int race) { return QString("  %1   %2").arg(text::kmsDeLaCursa, figure(kmOfRace(timed.setup, race))); };
    if (timed.number() == 1 && timed.setup.races != 2)
        return {line(1)};
    return {line(1), line(timed.number())};
}

}

QStringList mostraEstadistiquesCorredor(const LapRace& race, const Rider& rider)
{
    const QStringList who = {
        {},
        QString("  Dorsal del Corredor  :  %1").arg(rider.dorsal),
        {},
        QString("  %1 %2").arg(text::numeroDeVoltesDelCorredor).arg(rider.nVoltes),
        {},
        QString("  %1 : %2,%3").arg(text::nom, rider.cognom1.trimmed(), rider.nom),
        QString("  %1 %2").arg(text::equip, rider.publicitat),
        QString("  %1 : %2").arg(text::categoria, rider.categoria),
        printing::fittedRight(text::horaIniciDeLaCursa, 87) + " : " + startHour(race),
        QString("%1 %2 %3")
            .arg(printing::fittedRight(text::aquestCorredorTeComptats, 70), rider.difTemps, text::minutsDeDescompte),
        posaGuions(2, 96),
    };
    const QStringList places = {
        posaGuions(2, 96),
        {},
        QString("  %1  %2 %3 %4  %5")
            .arg(text::classificatAlLloc, QString::number(rider.clasificacio), text::deLaGeneral,
                QString::number(rider.voltes), text::voltes1343),
        QString("  %1  %2 %3").arg(text::classificatAlLloc, QString::number(rider.ClasCat), text::deLaSevaCategoria),
    };
    return who + lapLines(race, rider) + places;
}

QStringList raceStatistics(const LapRace& race)
{
    const auto labelled
        = [](const QString& label, const QString& value) { return QString("  %1  %2").arg(label, value); };
    QStringList lines = {{}, labelled(text::tempsDeCursa, race.clock().reading().value_or(RaceTime()).text()),
        labelled(text::horaSortida, startHour(race)), {}};
    lines << distanceLines(race.timed()) << QString() << "  " + QString(text::tempsPrevistPerVolta)
          << posaGuions(2, 28);

    RaceTime end; // of the lap, on the race clock
    RaceTime lastPass;
    RaceTime pace;
    bool isRidden = false;
    for (int lap = 1; lap <= race.timed().laps; ++lap) {
        const RaceTime passed = firstPass(race.book().lap(lap));
        isRidden = passed > RaceTime();
        if (isRidden)
            pace = passed - std::exchange(lastPass, passed);
        end = isRidden ? passed : end + pace;
        const QString kind = isRidden ? QString(text::tempsReal) + "      " : QString(text::tempsEstimat) + "   ";
        lines << QString("  %1%2%3   %4     %5   %6")
                     .arg(kind, QString::number(lap), text::volta1390, end.text(), text::perVolta, pace.text());
    }

    const QString speed = end > RaceTime() ? figure(end.speedOver(kmOfRace(race.timed()))) : QString();
    const QString duration = isRidden ? QString(text::duracioRealDeLaCursa) + "         :"
                                      : QString(text::duracioEstimadaDeLaCursa) + "     :";
    return lines
        + QStringList{{}, {},
            labelled(isRidden ? text::promigActualDeLaProva : text::promigEstimatDeLaProva,
                speed + u' ' + QString(text::kmsH)),
            {}, labelled(duration, end.text()), {},
            labelled(isRidden ? text::horaRealFinalitzaCursa : text::horaEstimadaFinalitzaraCursa, hourAt(race, end)),
            posaGuions(2, 76)};
}

}
