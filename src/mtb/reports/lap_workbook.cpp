#include "mtb/reports/lap_workbook.h"

#include "mtb/classification/lap_results.h"
#include "mtb/reports/lap_paper.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"
#include "results/reports/workbook_lines.h"

namespace mtb {

using common::RaceTime;

namespace {

/// The total, a field for the gap, and each lap. Who starts behind the gun has whole seconds only.
QString timesOf(const Rider& rider, const std::vector<RiddenLap>& ridden, const TimedRace& timed)
{
    const RaceTime offset = offsetOf(rider);
    std::optional<RaceTime> last;
    QString laps;
    for (const RiddenLap& lap : ridden) {
        const auto time = lap.pass->time();
        if (!time || *time < offset) {
            laps += noLapTime + u',';
            continue;
        }
        const RaceTime passed = offset > RaceTime() ? time->cutTo(1000) - offset : *time;
        laps += (passed - last.value_or(RaceTime())).text() + u',';
        last = passed;
    }
    return u',' + (last ? totalTime(*last, rider, timed).textWithThousandths() : QString()) + ",-," + laps;
}

QString distanceOfGroupWith(int laps, const TimedRace& timed)
{
    for (const int number : timed.groups)
        if (const racedata::LapGroup& group = timed.setup.group(number); group.voltes == laps)
            return platform::numberLine(group.km);
    return {};
}

}

common::WorkbookOrder writeLapWorkbook(const LapRace& race, const Standings& standings)
{
    QStringList bibs;
    for (int lap = 1; lap <= race.voltaActual(); ++lap)
        for (const DadesPas& pass : race.book().lap(lap))
            bibs << platform::numberLine(pass.Dorsal);
    const auto ridden = riddenLaps(race);

    // The column of the laps tells those that were ridden.
    std::vector<Rider> riders = standings.riders;
    int mostLaps = 0;
    for (Rider& rider : riders) {
        rider.nVoltes = int(ridden.value(rider.dorsal).size());
        mostLaps = std::max(mostLaps, rider.nVoltes);
    }
    QStringList lines = results::carregaLiniesVoltes(riders);
    for (size_t i = 0; i < riders.size(); ++i)
        lines[qsizetype(i)] += timesOf(riders[i], ridden.value(riders[i].dorsal), race.timed());

    const common::Race& event = race.race();
    const common::Folders& folders = event.installation().folders();
    const QString ofRace = race.timed().isSplit() ? u' ' + QString::number(race.timed().number()) : QString();
    platform::writeLines(event.file("Dorsals.txt"), bibs);
    common::WorkbookOrder order{.source = event.file(results::workbookSource),
        .second = platform::joined(folders.masters, "Plantilla_Clasificacion_vueltas.xls"),
        .target = platform::joined(folders.copies, platform::asFileName(standings.title + ofRace) + ".xls"),
        .rows = platform::numberLine(double(riders.size())),
        .laps = mostLaps,
        .mode = "Voltes",
        .distance = distanceOfGroupWith(mostLaps, race.timed())};
    order.writeSource(QStringList{standings.title} + lines);
    return order;
}

}
