#include "challenge/update/series_update.h"

#include "challenge/standings/classified_races.h"
#include "challenge/start_orders/start_orders.h"
#include "challenge/texts.h"
#include "challenge/update/later_stages.h"
#include "challenge/update/new_standings.h"
#include "common/office/print_folder.h"
#include "common/race/race_folder.h"
#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"
#include "racedata/conditions.h"
#include "racedata/entries/rider_counts.h"
#include "results/event_results.h"
#include "results/scoring/race_of_series.h"
#include "results/scoring/race_scoring.h"

namespace challenge {

namespace {

/// In the series' folder while all is computed again.
QString markOfRecalculation(const QString& seriesFolder)
{
    return platform::joined(seriesFolder, "recalculo.dat");
}

QStringList summaryOf(const common::RegistreCursa& record)
{
    const auto number = [](double value) { return u' ' + platform::decimalText(value) + u' '; };
    const QString ofClass = "Clase de carrera     : " + record.codiClase.leftJustified(6);
    const common::Grup& course = record.grup(1);
    QStringList lines = {
        "Titulo de la Carrera : " + record.titolCursa.leftJustified(66),
        "Categoria            : " + record.categoriaCursa.leftJustified(25),
        "Fecha                : " + record.dataCursa.leftJustified(8),
        "Tipus de carrera     : " + record.tipusEscenari.leftJustified(10) + ofClass,
        ofClass,
        "Kilometros carrera   : " + number(course.km) + "Kms - Numero de vueltas : " + number(course.voltes)
            + "Vts - Kilometros vuelta :" + number(course.kmVolta) + "Kms",
        "Punts repartits      : " + number(record.puntsRepartits),
    };
    if (record.senseClasEquips != 0)
        lines << "NO - Hacer Clasificación por Equipos";
    else
        lines << "Hacer Clasificación por Equipos"
              << (record.puntuenMarcats == 1 ? "   Equipos MARCADOS" : "   Equipos NO - MARCADOS")
              << (record.penalitzacioEquips == 1 ? "   Aplicar Penalización Equipos"
                                                 : "   NO - Aplicar Penalización Equipos");
    return lines << QString(92, u'-');
}

/// What fails in `work(race)` names the race.
void withRace(const common::Series& series, const QString& name, const std::function<void(common::Race&)>& work)
{
    try {
        common::Race race(series.installation(), series.file(name));
        work(race);
    } catch (const platform::Failure& failure) {
        throw platform::Failure(text::raceNotClassifiable.with(name, failure.message()));
    }
}

/// Without those behind the last one with a finish or points. Opens them all, so that one that is damaged is found
/// before anything has changed.
QStringList riddenRaces(const common::Series& series)
{
    const QStringList names = series.raceNames();
    QStringList ridden;
    for (const QString& name : names)
        withRace(series, name, [&](common::Race& race) {
            if (racedata::anybodyHasArrived(race) || hasGivenPoints(race.database()))
                ridden.append(name);
        });
    for (int i = 0; i < ridden.size(); ++i)
        if (ridden[i] != names[i])
            throw platform::Failure(text::raceNotClassified.with(i + 1, names[i]));
    return ridden;
}

/// All races of these names and the standings; `classified` counts those that have been begun.
std::optional<Updated> classifyAll(
    const common::Series& series, const QStringList& names, const platform::Reached& goOn, int& classified)
{
    QStringList remarks, summary;
    for (const QStringList races = series.raceNames(); const QString& name : platform::folderNames(series.folder()))
        if (!races.contains(name))
            remarks.append(text::folderIsNoRace.with(name));
    const int steps = int(names.size()) + 1;
    const auto goesOn = [&](qint64, qint64) { return goOn(classified, steps); };
    common::PrintFolder(series.installation()).markStandingsOutdated(series.folder());
    for (const QString& name : names) {
        if (!goOn(classified, steps))
            return {};
        ++classified;
        withRace(series, name, [&](common::Race& race) {
            remarks += classifyAgain(race);
            summary += summaryOf(race.record());
        });
        if (!series.isStageRace() || classified == names.size())
            continue;
        // Whoever is out in the next stage only because he was out in this one may be back by now.
        const auto soFar = calculaChallenge(series, {.lastRace = classified, .goOn = goesOn});
        if (!soFar)
            return {};
        remarks += traspassaInscritsEtapes(series, soFar->standings, 1);
    }
    platform::writeLines(series.file(files::seriesSummary), summary);

    auto updated
        = calculaUltimaCursa(series.installation(), series.file(names.last()), goesOn, Counted::allClassified, true);
    if (updated)
        updated->remarks = remarks + updated->remarks;
    return updated;
}

/// The last race to count for the `chosen` one. While a race is being ridden it has to be that itself.
int lastToCount(int chosen, const LaterRaces& later, Counted counted)
{
    if (counted == Counted::allClassified && !later.onRequest.empty())
        return later.onRequest.back();
    return counted != Counted::senseArribada && !later.ofSameDay.empty() ? later.ofSameDay.back() : chosen;
}

/// Which classified races stand behind the chosen one, and whether they count.
QStringList remarksOnLaterRaces(const common::Series& series, const LaterRaces& later, int last, Counted counted)
{
    const auto nameOf = [&](int number) { return platform::nameOf(series.raceFolder(number)); };
    QStringList remarks, leftOut;
    if (counted == Counted::upToTheRace)
        for (const int number : later.onRequest)
            leftOut.append(u'"' + nameOf(number) + u'"');
    if (!leftOut.isEmpty())
        remarks.append(text::laterRacesLeftOut.with(nameOf(last), leftOut.join(", ")));
    const platform::Text& ofSameDay
        = counted == Counted::senseArribada ? text::raceOfSameDayLeftOut : text::raceOfSameDayCounts;
    for (const int number : later.ofSameDay)
        remarks.append(ofSameDay.with(nameOf(number)));
    return remarks;
}

QStringList generalOrder(const common::Series& series, int race)
{
    return platform::linesIn(platform::joined(series.raceFolder(race), generalOrderFile));
}

/// The next race may have its start order from the general that `former` was written for.
QStringList remarkOnNextStart(const common::Series& series, int last, const QStringList& former)
{
    const QStringList names = series.raceNames();
    if (former.isEmpty() || last >= names.size() || generalOrder(series, last) == former)
        return {};
    const common::Race next(series.installation(), series.file(names[last]));
    const bool isDrawnUp = common::rules::startsApart.holdsFor(next.kind()) && !racedata::anybodyHasArrived(next)
        && racedata::countRows(next.database(), tables::riders, {"orden>0", {}}) > 0;
    return isDrawnUp ? QStringList(text::startOrderIsOlder.with(names[last])) : QStringList();
}

}

/// The points of a track meeting come from its events, and stay.
QStringList classifyAgain(common::Race& race)
{
    results::joinSeries(race); // files of the series carry its number
    const common::PrintFolder printFolder(race.installation());
    printFolder.clearUnlessOf(race.folder());
    QStringList remarks;
    if (!race.isTrackMeeting()) {
        results::storeUsualScoring(race);
        results::EventResults results(race, {.everybody = true});
        results.classify([](int) { return true; });
        results.finish(race);
        racedata::countRiders(race); // of one of its races until now
        for (const QString& remark : results.remarks())
            remarks.append(u'"' + platform::nameOf(race.folder()) + "\": " + remark);
    }
    printFolder.markAsOf(race.folder());
    return remarks;
}

QString lastClassified(const common::Installation& installation, const QString& raceFolder)
{
    const common::Series series(installation, platform::folderOf(raceFolder));
    const std::vector<int> later = laterClassified(series, series.numberOf(raceFolder)).onRequest;
    return later.empty() ? raceFolder : series.raceFolder(later.back());
}

std::optional<Updated> calculaUltimaCursa(const common::Installation& installation, const QString& raceFolder,
    const platform::Reached& goOn, Counted counted, bool tellsAgain)
{
    common::Series series(installation, platform::folderOf(raceFolder));
    const int chosen = series.numberOf(raceFolder);
    const LaterRaces later = laterClassified(series, chosen);
    const int last = lastToCount(chosen, later, counted);
    // Where all races count the last one's number says how many they are.
    for (const QString& name : series.raceNames().first(last))
        withRace(series, name, results::joinSeries);
    QStringList remarks;
    if (series.isStageRace() && last > chosen) {
        // Those behind it count too. Whoever is out there only because he was out in this one may be back by now.
        const auto upToChosen = calculaChallenge(series, {.lastRace = chosen, .goOn = goOn});
        if (!upToChosen)
            return {};
        remarks = traspassaInscritsEtapes(series, upToChosen->standings, last - chosen);
    }
    const QStringList formerOrder = generalOrder(series, last);
    const auto computed = updateStandings(series,
        {.lastRace = last, .senseArribada = counted == Counted::senseArribada, .goOn = goOn, .tellsAgain = tellsAgain});
    if (!computed)
        return {};
    common::PrintFolder(installation).markStandings(series.folder(), last);
    platform::removeFile(markOfRecalculation(series.folder()));
    remarks += remarksOnLaterRaces(series, later, last, counted) + computed->remarks
        + remarkOnNextStart(series, last, formerOrder);
    const bool leavesOut = counted == Counted::upToTheRace && !later.onRequest.empty();
    const auto wasRidden = [&](int number) { return common::wasClassified(series.raceFolder(number)); };
    return Updated{series.raceFolder(last), remarks + traspassaInscritsEtapes(series, computed->standings), leavesOut,
        leavesOut && !std::ranges::all_of(later.onRequest, wasRidden)};
}

bool wasRecalculationInterrupted(const QString& seriesFolder)
{
    return platform::exists(markOfRecalculation(seriesFolder));
}

std::optional<Updated> recalculaChallenge(
    const common::Installation& installation, const QString& seriesFolder, const platform::Reached& goOn)
{
    const common::Series series(installation, seriesFolder);
    if (!series.record().isSetUp())
        throw platform::Failure(text::seriesNotSetUp);
    const QStringList names = riddenRaces(series);
    if (names.isEmpty())
        throw platform::Failure(text::seriesWithoutResults.with(platform::nameOf(seriesFolder)));

    const common::PrintFolder printFolder(installation);
    const auto former = printFolder.content();
    platform::writeLines(markOfRecalculation(series.folder()), {});
    int classified = 0;
    const auto leaveReports = [&] {
        platform::removeFile(markOfRecalculation(series.folder()));
        printFolder.putBack(former);
        // Those of a race that has been classified since may no longer be true.
        for (const QString& name : names.first(classified))
            if (printFolder.isOf(series.file(name)))
                printFolder.markOutdated();
    };
    try {
        auto updated = classifyAll(series, names, goOn, classified);
        if (!updated)
            leaveReports();
        return updated;
    } catch (const platform::Failure&) {
        leaveReports();
        throw;
    }
}

}
