#include "timetrial/transfer/transfer.h"

#include "challenge/standings/computation.h"
#include "common/print_folder.h"
#include "common/series_record.h"
#include "common/stored_names.h"
#include "platform/files.h"
#include "platform/numbers.h"
#include "platform/paths.h"
#include "racedata/backups.h"
#include "racedata/copies.h"
#include "timetrial/kind_rules.h"

#include <QHash>

#include <algorithm>

namespace timetrial {

using platform::joined;
using platform::numberLine;
using racedata::columnsNamed;
using racedata::Rider;

namespace {

const QString resultsTable = "masterCRI";
const QString generalTable = "Master_Challenge";

QString named(const Starter& starter)
{
    return QString("%1-%2 , %3").arg(starter.dorsal).arg(starter.cognom1, starter.nom);
}

/// Three lines for each of the last two riders, two for each of the next two; empty ones where there is nobody.
QStringList arrivalLines(const Trial& trial, const LastArrivals& last)
{
    QStringList lines;
    for (const int dorsal : {last.ultimArribat, last.penultimArribat}) {
        const Row starter = trial.starting(dorsal);
        if (!starter || !starter->time(trial.at()))
            lines += QStringList(3);
        else if (trial.puntControl() > 0)
            lines += {named(*starter), trial.shown(starter->time(trial.at())), numberLine(dorsal)};
        else
            lines += {named(*starter), starter->tempsTotal + u':' + QString::number(starter->centesimesTotals),
                numberLine(dorsal)};
    }
    for (const int dorsal : buscaPropersArribar(trial)) {
        if (const Row starter = trial.starting(dorsal))
            lines += {named(*starter), trial.serieActual() == 2 ? starter->tempsSortida2 : starter->tempsSortida};
        else
            lines += QStringList(2);
    }
    return lines;
}

/// The copy of the results that the race keeps for its own results window.
void actualitzaTempsMangues(platform::Transaction& transaction)
{
    const QString times
        = "temps,centesimes,temps2,centesimes2,tempsTotal,centesimesTotals,tempsArribada,tempsArribada2";
    transaction.run(QString("UPDATE %1 SET (%3)=(SELECT %3 FROM %2 WHERE DNI=%1.DNI) "
                            "WHERE DNI<>'' AND DNI IN (SELECT DNI FROM %2)")
                        .arg(resultsTable, tables::riders, times));
}

/// Always from the standings before this race, so that it is never added twice.
void actualitzaGeneralEtapa(platform::Transaction& target)
{
    QHash<QString, Rider> stage;
    const auto results = columnsNamed<Rider>({"DNI", "tempsTotal", "centesimesTotals", "puntometro", "clasificacio"});
    for (const Rider& rider : racedata::readRows<Rider>(target, resultsTable, results, "WHERE DNI<>''"))
        stage.insert(rider.DNI.toUpper(), rider);

    const auto columns = columnsNamed<Rider>({"DNI", "retirat", "tempsTotal", "centesimesTotals", "puntometro", "temps",
        "centesimes", "puntometroEta", "ultimaClas", "tempsGen", "centesimesGen", "puntometroGen"});
    const auto before = racedata::readRows<Rider>(target, generalTable, columns);
    std::vector<Rider> after = before;
    for (Rider& rider : after) {
        const Rider today = stage.value(rider.DNI.toUpper());
        rider.temps = today.tempsTotal;
        rider.centesimes = today.centesimesTotals;
        rider.puntometroEta = today.puntometro;
        rider.ultimaClas = today.clasificacio;
    }
    racedata::acumulaGeneral(after);
    for (Rider& rider : after)
        if (rider.temps.isEmpty() || rider.retirat != racedata::Status::arrived) {
            rider.tempsGen.clear();
            rider.puntometroGen = rider.centesimesGen = 0;
        }
    racedata::changeRows(target, generalTable, before, after, columns);
}

}

bool isOfSeriesByTime(const common::Race& race)
{
    const common::RegistreCursa& record = race.record();
    return record.isStageRace()
        || (record.isChallenge() && common::readSeriesRecord(platform::folderOf(race.folder())).isByTime());
}

Transfer Transfer::prepare(Trial& trial, const Timekeeper& timekeeper, Extent extent)
{
    common::Race& race = trial.race();
    Transfer transfer(race.installation());
    transfer.extent_ = extent;
    transfer.raceFolder_ = race.folder();
    transfer.record_ = race.record();
    transfer.kind_ = race.kind();
    transfer.at_ = trial.at();
    transfer.cursaCRI_ = trial.cursaCRI();
    transfer.places_ = calculaClasificacio(trial, {.general = true}).rows;
    transfer.clock_ = timekeeper.clock().started();

    const bool followsRiders = rules::screensFollowRiders.holdsFor(race.kind());
    transfer.hasGeneral_
        = race.record().numEtapa > 1 && (isOfSeriesByTime(race) || (followsRiders && race.record().isInSeries()));
    if (followsRiders)
        transfer.arrivals_ = arrivalLines(trial, timekeeper.lastArrivals());

    timekeeper.lastArrivals().write(trial);
    if (trial.serieActual() == 2 || !race.database().isEmpty(resultsTable)) {
        platform::Transaction transaction(race.database());
        if (trial.serieActual() == 2)
            racedata::posaSeries(transaction);
        actualitzaTempsMangues(transaction);
        transaction.commit();
    }
    return transfer;
}

QString Transfer::file(const QString& name) const
{
    return joined(installation_->folders().transferencia, name);
}

void Transfer::write() const
{
    platform::Database target(file(files::raceDatabase));
    platform::Transaction results(target);
    writeResults(results);
    if (hasGeneral_ && extent_ == Extent::results)
        actualitzaGeneralEtapa(results);
    results.commit();

    if (!arrivals_.isEmpty()) {
        platform::writeRenewable(file(LastArrivals::fileName(at_)), platform::bytesOf(arrivals_));
        const QString clockFile = file(at_.serie == 2 ? "CRI2.dat" : "CRI.dat");
        if (clock_)
            clock_->write(clockFile);
        else
            common::ClockStart::writeStopped(clockFile, 5);
    }
    if (extent_ == Extent::handOver)
        writeSettings();

    // Last of all the screens are told that there is something new, also when the general cannot be had.
    const auto tellScreens = [&] {
        const QStringList lines = {
            numberLine(1), numberLine(at_.serie > 0 ? at_.serie : at_.point), numberLine(extent_ != Extent::results)};
        platform::writeRenewable(file("actual.dat"), platform::bytesOf(lines));
    };
    try {
        if (extent_ != Extent::results && record_.isInSeries())
            renewGeneral(target);
    } catch (...) {
        tellScreens();
        throw;
    }
    tellScreens();
}

void Transfer::writeResults(platform::Transaction& target) const
{
    QHash<int, const Classified*> byId;
    for (const Classified& place : places_)
        byId.insert(place.starter->id, &place);

    racedata::buidarTaula(target, resultsTable);
    const platform::Database race(joined(raceFolder_, files::raceDatabase), platform::Database::Mode::readOnly);
    racedata::copiaInscripcioBase(race, tables::riders, target, resultsTable, at_.point, [&](Rider& rider) {
        const Place place = byId.contains(rider.id) ? Place(*byId[rider.id]) : Place();
        rider.clasificacio = place.place;
        rider.ClasCat = place.inCategory;
        rider.puntometro = place.points;
        rider.exequo = place.tied ? "*" : "";
        return cursaCRI_ == 0 || rider.numCursa == cursaCRI_;
    });
}

void Transfer::renewGeneral(platform::Database& target) const
{
    // What an earlier race has left there must not pass for this one's general, whatever fails below.
    platform::Transaction emptying(target);
    racedata::buidarTaula(emptying, generalTable);
    emptying.commit();
    if (!hasGeneral_)
        return;

    common::Series series(*installation_, platform::folderOf(raceFolder_));
    const challenge::Computation before{.lastRace = record_.numEtapa - 1};
    const bool stores = extent_ == Extent::handOver && (record_.isStageRace() || series.record().isByTime());
    const auto computed
        = stores ? challenge::updateStandings(series, before) : challenge::calculaChallenge(series, before);
    if (stores)
        common::PrintFolder(*installation_).markStandings(true);

    platform::Transaction transaction(target);
    for (Rider rider : computed.value().standings.riders)
        racedata::addRow(transaction, generalTable, rider, racedata::standingsColumns());
    actualitzaGeneralEtapa(transaction);
    transaction.commit();
}

void Transfer::writeSettings() const
{
    common::RegistreCursa record = record_;
    record.camiCursa = raceFolder_;
    const auto stored = platform::readBytes(joined(raceFolder_, files::raceRecord));
    platform::writeBytes(file(files::raceRecord), record.writtenInto(stored.value_or(common::RegistreCursa::empty())));
    if (const QString series = joined(platform::folderOf(raceFolder_), files::seriesRecord);
        record_.isInSeries() && platform::exists(series))
        platform::copyFile(series, file(files::seriesRecord));

    // Layout, an option, colours, and whether the screen runs the race clock.
    const QString path = file(at_.point == 0 ? "configuracio Normal.dat" : "configuracio Intermitg.dat");
    const platform::Items screen(platform::readLines(path).value_or(QStringList()));
    const int layout = at_.point == 0 && rules::screensBeginInSecondLayout.holdsFor(kind_) ? 1 : screen.number(0);
    platform::writeLines(
        path, {numberLine(layout), numberLine(screen.number(1)), numberLine(screen.number(2)), numberLine(1)});
}

}
