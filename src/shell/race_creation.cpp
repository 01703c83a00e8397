#include "shell/race_creation.h"

#include "common/office/print_folder.h"
#include "common/race/race_folder.h"
#include "common/race/registre_cursa.h"
#include "common/stored_names.h"
#include "common/values/dates.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/files/record.h"
#include "platform/tables/database_fault.h"
#include "platform/text/codepage.h"
#include "platform/texts.h"
#include "racedata/copies.h"
#include "racedata/entries/merged_entries.h"
#include "racedata/laps/lap_setup.h"
#include "racedata/ranking/resets.h"
#include "setup/laps/group_setup.h"
#include "setup/race/new_race.h"
#include "setup/race/store_race.h"
#include "setup/scales/scale_task.h"
#include "setup/ties/team_groups.h"
#include "shell/series.h"

namespace shell {

using common::Installation;
using common::RegistreCursa;
using platform::joined;
using racedata::Condition;

namespace {

/// The empty database that every new race or series gets.
QString emptyDatabase(const Installation& installation, const QString& name)
{
    const QString path = joined(installation.folders().plantilles, name);
    if (!platform::exists(path))
        throw platform::notFound(path);
    return path;
}

/// What the stage race keeps for its next stage.
QByteArray recordToBeginWith(const Place& place)
{
    const QString path = joined(place.folder, files::raceRecord);
    const auto bytes = place.list == List::voltes ? platform::readBytes(path) : std::nullopt;
    if (!bytes)
        return RegistreCursa::empty();
    platform::record::demandLength(path, *bytes, RegistreCursa::length);
    return *bytes;
}

RegistreCursa newRecord(
    const Installation& installation, const Place& place, const QString& title, QDate date, RegistreCursa record)
{
    record.titolCursa = title;
    record.dataCursa = common::storedDate(date);
    record.setCompetition(place.competition(installation));
    record.nomCarpetaLlista = place.nomCarpetaLlista();
    record.numEtapa = positionOf(common::raceFolderName(date, title), place);
    record.camiCursa = joined(place.folder, common::raceFolderName(date, title));
    for (QString* const passes : {&record.passosMuntanya, &record.metesVolants, &record.sprintsEspecials,
             &record.passosInterVolta, &record.passosClasEspecial})
        passes->clear();
    // Those of the stage before it.
    record.inscrits = record.classificats = record.foraControl = record.retirats = 0;
    if (record.tipusEscenari == "Carretera") // it may have been split in two races
        setup::joinRaces(record, installation.kindOf(record));
    for (common::Grup& group : record.grups) {
        group.tempsGuanyador.clear();
        group.mitjana = 0;
    }
    record.tipusLlicencies = "F";
    if (place.list == List::pista || installation.sport() != common::Sport::cycling)
        record.senseClasEquips = 1;
    if (place.list == List::voltes)
        record.grup(1).km = 0;
    return record;
}

/// The scale that every event of the challenge's meetings begins with.
void provideTrackScale(const Installation& installation, const QString& folder)
{
    const QString scale = setup::trackScaleFile(folder);
    if (!platform::exists(scale))
        platform::copyFile(joined(installation.folders().punts, platform::nameOf(scale)), scale);
}

/// The race's history begins with that of the licence holders it takes its riders from.
void storeHistory(const Installation& installation, const QString& folder)
{
    QStringList lines = platform::linesIn(joined(installation.folders().masters, files::loadHistory));
    lines.append("Ultima compilacio del programa = 01-01-2011");
    lines.append("Data creacio de la cursa : " + QDate::currentDate().toString("dd/MM/yyyy"));
    platform::writeLines(joined(folder, files::loadHistory), lines);
}

/// Riders of the stage race start the new stage, those who have withdrawn stay so. Bibs, transponders
/// and marks are those of the last stage: the master keeps the ones with which a rider came.
void takeOverRiders(const QString& series, const QString& stage, int number)
{
    const platform::Database from(joined(series, files::seriesDatabase), platform::Database::Mode::readOnly);
    platform::Database to(joined(stage, files::raceDatabase));
    platform::Transaction transaction(to);
    racedata::copiaCorredorsBase(from, tables::riders, transaction, tables::riders, racedata::Starts::left);
    const QStringList stages = common::raceFolderNames(series);
    const QString lastList = joined(joined(series, stages.last()), files::raceDatabase);
    if (platform::exists(lastList))
        racedata::sincronitzaInscripcio(platform::Database(lastList, platform::Database::Mode::readOnly), transaction);
    racedata::tornaNoArribats(transaction, tables::riders, {.isStageRace = true});
    const Condition withdrew = Condition::hasWithdrawn();
    // Until there is a general, nobody has noted in which stage they withdrew.
    racedata::posaCamp(transaction, tables::riders, "etapaRet", number - 1, withdrew && Condition{"etapaRet=0", {}});
    const Condition withdrewLater = withdrew && Condition{"etapaRet=0 OR etapaRet>=?", {number}};
    if (number <= stages.size()) // they ride this one
        racedata::reinicia(transaction, tables::riders, {"retirat", "etapaRet"}, withdrewLater);
    else // a stage has gone since
        racedata::posaCamp(transaction, tables::riders, "etapaRet", number - 1, withdrewLater);
    transaction.commit();
}

/// The groups of a lap race, with their laps and starts. Each stage has a course of its own.
void takeOverGroups(const Installation& installation, const QString& stageBefore, const QString& stage)
{
    auto groups = racedata::readLapSetup(racedata::ownLapSetup(stageBefore));
    if (!groups)
        return;
    for (racedata::LapGroup& group : groups->groups)
        group.km = 0;
    common::Race race(installation, stage);
    setup::storeOwnSetup(race, *groups, race.record().repeatsCategories());
}

void copyIfThere(const QString& from, const QString& to, const QString& name)
{
    if (platform::exists(joined(from, name)))
        platform::copyFile(joined(from, name), joined(to, name));
}

/// With the rules of its stage race, and the riders and groups of the stage before it.
void beginAsStage(const Installation& installation, const QString& series, const QString& stage, int number)
{
    for (const QString& rules : {files::tieBreaks, setup::teamGroupsName, files::directors})
        copyIfThere(series, stage, rules);
    const QStringList stages = common::raceFolderNames(series);
    if (stages.isEmpty())
        return;
    const QString before = joined(series, stages.last());
    takeOverRiders(series, stage, number);
    takeOverGroups(installation, before, stage);
}

}

void demandTitle(const QString& title, const QString& folderName)
{
    const QString fault = title.trimmed().isEmpty() ? text::nameEmpty : platform::faultOfFileName(folderName);
    if (!fault.isEmpty())
        throw platform::Failure(fault);
}

QString createRace(const Installation& installation, const Place& place, const QString& title, QDate date,
    const std::function<void(const QString& aside)>& furnish)
{
    const QString name = common::raceFolderName(date, title);
    demandTitle(title, name);
    const QString database = emptyDatabase(installation, files::raceDatabase);
    const QByteArray before = recordToBeginWith(place);
    const RegistreCursa record = newRecord(installation, place, title.trimmed(), date, RegistreCursa::read(before));

    if (place.ofTrackChallenge)
        provideTrackScale(installation, place.folder);

    const QString folder = joined(place.folder, name);
    platform::buildFolder(folder, [&](const QString& aside) {
        platform::copyFile(database, joined(aside, files::raceDatabase));
        platform::writeBytes(joined(aside, files::raceRecord), record.writtenInto(before));
        storeHistory(installation, aside);
        setup::marcaCursaNova(aside);
        if (place.list == List::voltes)
            beginAsStage(installation, place.folder, aside, record.numEtapa);
        if (furnish)
            furnish(aside);
    });
    // Standings know their races by number.
    if (common::raceFolderNames(place.folder).last() != name)
        common::PrintFolder(installation).markStandingsOutdated(place.folder);
    return folder;
}

QString createSeries(const Installation& installation, const Place& place, const QString& name)
{
    const QString stored = platform::withoutApostrophes(name.trimmed());
    const auto number = int(platform::folderNames(place.folder).size()) + 1;
    const QString folderName = seriesFolderName(number, stored);
    demandTitle(stored, folderName);
    const QString database = emptyDatabase(installation, files::seriesDatabase);
    const QString folder = joined(place.folder, folderName);
    platform::buildFolder(folder, [&](const QString& aside) {
        platform::copyFile(database, joined(aside, files::seriesDatabase));
        nameSeries(aside, stored);
    });
    return folder;
}

}
