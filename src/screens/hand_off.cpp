#include "screens/hand_off.h"

#include "challenge/standings/computation.h"
#include "common/series_record.h"
#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files.h"
#include "platform/paths.h"
#include "racedata/backups.h"
#include "racedata/copies.h"
#include "racedata/ranking/ranking.h"
#include "racedata/track/screen_copy.h"
#include "results/run/classification_run.h"
#include "screens/kind_rules.h"
#include "screens/texts.h"

#include <QHash>

namespace screens {

using platform::joined;
using platform::Transaction;
using racedata::columnsNamed;
using racedata::Rider;

namespace {

/// Always from the standings before this race, so that it is never added twice.
void actualitzaGeneralEtapa(Transaction& target)
{
    QHash<QString, Rider> stage;
    const auto results = columnsNamed<Rider>({"DNI", "tempsTotal", "centesimesTotals", "puntometro", "clasificacio"});
    for (const Rider& rider : racedata::readRows<Rider>(target, shownRace, results, "WHERE DNI<>''"))
        stage.insert(rider.DNI.toUpper(), rider);

    const auto columns = columnsNamed<Rider>({"DNI", "retirat", "tempsTotal", "centesimesTotals", "puntometro", "temps",
        "centesimes", "puntometroEta", "ultimaClas", "tempsGen", "centesimesGen", "puntometroGen"});
    const auto before = racedata::readRows<Rider>(target, shownGeneral, columns);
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
    racedata::changeRows(target, shownGeneral, before, after, columns);
}

/// The standings before this race, then this race added.
void renewGeneral(const HandOff& race, platform::Database& target)
{
    // What an earlier race has left there must not pass for this one's general, whatever fails below.
    Transaction emptying(target);
    racedata::buidarTaula(emptying, shownGeneral);
    emptying.commit();
    if (!race.hasGeneral)
        return;

    const common::Series series(*race.installation, platform::folderOf(race.raceFolder));
    const auto computed = challenge::calculaChallenge(series, {.lastRace = race.record.numEtapa - 1});
    Transaction transaction(target);
    for (Rider rider : computed.value().standings.riders)
        racedata::addRow(transaction, shownGeneral, rider, racedata::standingsColumns());
    actualitzaGeneralEtapa(transaction);
    transaction.commit();
}

/// The screens find the race itself by `camiCursa`.
void copyRecords(const HandOff& race, const QString& folder)
{
    common::RegistreCursa record = race.record;
    record.camiCursa = race.raceFolder;
    const auto stored = platform::readBytes(joined(race.raceFolder, files::raceRecord));
    platform::writeBytes(
        joined(folder, files::raceRecord), record.writtenInto(stored.value_or(common::RegistreCursa::empty())));
    if (const QString series = joined(platform::folderOf(race.raceFolder), files::seriesRecord);
        record.isInSeries() && platform::exists(series))
        platform::copyFile(series, joined(folder, files::seriesRecord));
}

void setScreenUp(const HandOff& race, const QString& folder)
{
    ScreenSettings settings = ScreenSettings::read(folder, race.at.point).value_or(ScreenSettings());
    if (race.at.point == 0 && rules::beginInFirstLayout.holdsFor(race.kind))
        settings.layout = 0;
    if (race.at.point == 0 && rules::beginInSecondLayout.holdsFor(race.kind))
        settings.layout = 1;
    settings.showsArrivals = race.showsArrivals;
    settings.write(folder, race.at.point);
}

}

Results asOnPaper(const common::Race& race)
{
    return
        [&installation = race.installation(), folder = race.folder()](const platform::Database&, Transaction& screens) {
            const common::Race own(installation, folder);
            placedAs(results::ClassificationRun(own).asItStands(own.database()))(own.database(), screens);
        };
}

Results placedBy(std::function<bool(Rider&)> place, int point)
{
    return [place = std::move(place), point](const platform::Database& race, Transaction& screens) {
        racedata::buidarTaula(screens, shownRace);
        racedata::copiaInscripcioBase(race, tables::riders, screens, shownRace, point, place);
    };
}

Results placedAs(std::vector<Rider> ranked)
{
    QHash<int, Rider> byId;
    for (Rider& rider : ranked)
        byId.insert(rider.id, std::move(rider));
    return placedBy([byId = std::move(byId)](Rider& rider) {
        if (const auto placed = byId.find(rider.id); placed != byId.end())
            rider = *placed;
        else
            rider.clasificacio = rider.ClasCat = 0;
        return true;
    });
}

Results asStored()
{
    return placedBy([](Rider&) { return true; });
}

Results ofTrackEvent(const QString& table)
{
    return [table](const platform::Database& race, Transaction& screens) {
        racedata::copiaResultatsPista(race, table, screens);
    };
}

bool isOfSeriesByTime(const common::Race& race)
{
    const common::RegistreCursa& record = race.record();
    return record.isStageRace()
        || (record.isChallenge() && common::readSeriesRecord(platform::folderOf(race.folder())).isByTime());
}

HandOff HandOff::of(const common::Race& race, Results results)
{
    HandOff handOff;
    handOff.installation = &race.installation();
    handOff.raceFolder = race.folder();
    handOff.record = race.record();
    handOff.kind = race.kind();
    handOff.results = std::move(results);
    handOff.hasGeneral = handOff.record.numEtapa > 1 && isOfSeriesByTime(race);
    return handOff;
}

void HandOff::write(Extent extent) const
{
    const QString folder = installation->folders().transferencia;
    if (!platform::isFolder(folder))
        throw platform::Failure(text::displayFolderMissing.with(folder));
    platform::Database screens(joined(folder, files::raceDatabase));
    {
        const platform::Database race(joined(raceFolder, files::raceDatabase), platform::Database::Mode::readOnly);
        Transaction transaction(screens);
        results(race, transaction);
        if (hasGeneral && extent == Extent::results)
            actualitzaGeneralEtapa(transaction);
        transaction.commit();
    }
    if (oneByOne) {
        oneByOne->riders.write(folder, at);
        const QString clock = joined(folder, clockFile(at.serie));
        if (oneByOne->clock)
            oneByOne->clock->write(clock);
        else
            common::ClockStart::writeStopped(clock, 5);
    }
    if (extent == Extent::opening) {
        copyRecords(*this, folder);
        setScreenUp(*this, folder);
    }

    // Last of all the screens are told that there is something new, also when the general cannot be had.
    const ScreenState news{true, at.serie > 0 ? at.serie : at.point, extent != Extent::results};
    try {
        if (extent != Extent::results && record.isInSeries())
            renewGeneral(*this, screens);
    } catch (...) {
        news.write(folder);
        throw;
    }
    news.write(folder);
}

void Feed::send(HandOff handOff, Extent extent)
{
    if (extent == Extent::results && handOff.hasGeneral && !hasGeneral_)
        extent = Extent::withGeneral;
    hasGeneral_ = true;
    const auto write = [this, extent, number = ++newest_, handOff = std::move(handOff)] {
        if (number == newest_ || extent != Extent::results)
            handOff.write(extent);
    };
    worker_.run(write, [this, extent](const QString& failure) {
        if (!failure.isEmpty() && extent != Extent::results)
            hasGeneral_ = false;
        Q_EMIT written(extent, failure);
    });
}

}
