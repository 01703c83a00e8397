#include "riders/ui/exchange/import_commands.h"

#include "platform/files/paths.h"
#include "platform/ui/operator/background.h"
#include "racedata/backups.h"
#include "racedata/texts.h"
#include "riders/exchange/import_outcome.h"
#include "riders/exchange/rider_files.h"
#include "riders/list/list_remarks.h"
#include "riders/texts.h"
#include "riders/ui/exchange/export_commands.h"
#include "riders/ui/exchange/import_report.h"
#include "riders/ui/list/rider_commands.h"

#include <QClipboard>
#include <QGuiApplication>

namespace riders {

using platform::Answer;
using Then = std::function<void()>;

namespace {

ImportTarget targetOf(const ListDesk& desk)
{
    ImportTarget target{desk.table().name(), desk.list.rules()};
    target.numCursa = desk.list.race().numCursa.value_or(0);
    target.day = desk.list.setting().day();
    target.offer = EntryOffer::of(desk.table(), desk.installation);
    if (const auto& race = desk.table().race()) {
        target.resets = racedata::ResetRules::of(*race);
        target.elsewhere = SameRiders::of(desk.table());
        target.races = desk.table().racesByArrival();
        target.masters
            = {racedata::masterNamed(*race, desk.list.setting().master), racedata::masterNamed(desk.installation, {})};
    }
    return target;
}

bool agreesTo(const ListDesk& desk, const ImportFormat& format, const QString& warning = {})
{
    if (!format.question)
        return true;
    const auto& [title, question, afterFolder, more] = *format.question;
    return platform::confirms(desk.window, question, title,
        afterFolder
            ? QString(question.trimmed() + u' ' + desk.installation.folders().*format.folder + afterFolder->trimmed())
            : question.trimmed() + more + warning);
}

std::optional<QString> chooseFile(const ListDesk& desk, const ImportFormat& format)
{
    const QString folder = desk.installation.folders().*format.folder, within = platform::joined(folder, format.within);
    const QString name = &format == &imports::textCopy ? textCopyName(desk) : format.fileName;
    return platform::askForFile(
        desk.window, {text::fileToImport, platform::isFolder(within) ? within : folder, format.filter, name});
}

void showOutcome(const ListDesk& desk, const ImportFormat& format, const QString& purpose, const ImportReport& report,
    const RidersElsewhere& before, const Then& afterwards)
{
    const auto& race = desk.table().race();
    if (format.shows && report.taken > 0)
        desk.list.showColumns(*format.shows);
    if (race && report.taken > 0)
        race->notify(common::Change::riders);
    desk.changed();

    const QStringList outcome = outcomeOf(report, desk.list, before);
    if (report.taken > 0 && report.leftOut.empty() && outcome.size() == 1)
        desk.window->report(outcome.front());
    else
        desk.window->say(outcome.join(u' '));

    const Then goOn = [afterwards, taken = report.taken] {
        if (afterwards && taken > 0)
            afterwards();
    };
    if (report.leftOut.empty() && report.remarks.empty())
        goOn();
    else
        showImportReport(desk.window, desk.installation.folders(), purpose, report, {desk.window, goOn});
}

void store(const ListDesk& desk, const ImportFormat& format, const QString& purpose, const ImportLines& lines,
    const Then& afterwards)
{
    const ImportTarget target = targetOf(desk);
    const RidersElsewhere before = format.replaces ? RidersElsewhere() : RidersElsewhere::of(desk.list);
    platform::inBackground(
        desk.window, purpose,
        [path = desk.table().database().path(), &format, lines, target](
            platform::Progress& progress) { return runImport(path, format, lines, target, watchedBy(progress)); },
        [=, &format](const ImportReport& report) { showOutcome(desk, format, purpose, report, before, afterwards); });
}

bool losesSomething(const ListDesk& desk, const ImportFormat& format)
{
    return format.replaces ? !desk.table().isEmpty() : format.resetsResults && notOnTheRoad(desk.table()) > 0;
}

/// `agreesToLoss` is asked once it is known that the file holds something.
void readAndStore(const ListDesk& desk, const ImportFormat& format, const QString& purpose, const QString& path,
    const std::function<bool()>& agreesToLoss = {}, const Then& afterwards = {})
{
    platform::inBackground(
        desk.window, purpose, [&format, path](platform::Progress&) { return format.read(path); },
        [=, &format](const ImportLines& lines) {
            if (lines.empty() || !losesSomething(desk, format) || agreesToLoss())
                store(desk, format, purpose, lines, afterwards);
        });
}

}

void importFile(const ListDesk& desk, const ImportFormat& format, const QString& purpose, const Then& afterwards)
{
    const auto path = agreesTo(desk, format) ? chooseFile(desk, format) : std::nullopt;
    const auto agreesToLoss = [desk, &format, purpose, path] {
        if (!format.replaces)
            return platform::confirmsLoss(desk.window, text::copyResetsResults, purpose,
                text::copyResetsResults.with(notOnTheRoad(desk.table())));
        const auto question
            = racedata::emptyingQuestion(desk.table().title(), text::replacedByFile.with(platform::nameOf(*path)));
        return platform::confirmsLoss(desk.window, text::opcioCrearaCopiaSeguretatBorraraTotes, question.title,
            question.text + resultsLost(desk.table()));
    };
    if (path)
        readAndStore(desk, format, purpose, *path, agreesToLoss, afterwards);
}

void importOtherRace(const ListDesk& desk, const QString& purpose)
{
    const auto path = chooseFile(desk, imports::otherRaceMerged);
    if (!path)
        return;
    const QString explained = text::inscripcioNova.caption() + ": " + text::recuperarTotaInformacioAltraCursa.trimmed()
        + resultsLost(desk.table()) + "\n\n" + text::barrejarIncripcio.caption() + ": "
        + text::recuperarTotaInformacioMateixaCursa.trimmed() + placesThatStay(desk.table());
    const Answer answer = platform::ask(desk.window,
        {text::importarDadesInscripcio, explained, text::importarDadesInscripcio.trimmed(),
            {Answer::first, Answer::second, Answer::cancel}, {},
            {text::inscripcioNova.caption(), text::barrejarIncripcio.caption()}, true});
    if (answer != Answer::cancel)
        readAndStore(
            desk, answer == Answer::first ? imports::otherRaceAsNew : imports::otherRaceMerged, purpose, *path);
}

void importSeriesMaster(const ListDesk& desk)
{
    const QString purpose = text::importacioMaster.trimmed();
    readAndStore(desk, imports::seriesMaster, purpose,
        racedata::masterOfSeries(desk.table().race()->folderAround()).path, [desk, purpose] {
            const platform::Text& question = text::opcioBorraraTotaInscripcioActual;
            return platform::confirmsLoss(
                desk.window, question, purpose, question.trimmed() + resultsLost(desk.table()));
        });
}

void pasteRiders(const ListDesk& desk)
{
    const ImportFormat& format = imports::pastedRows;
    const ImportLines lines = linesOf(QGuiApplication::clipboard()->text(), format.separator);
    QStringList warnings = imports::lostByPasting(lines);
    if (const int again = imports::pastedAgain(desk.table().database(), desk.table().name(), lines); again > 0)
        warnings.append(text::pastedAgain.with(again));
    if (agreesTo(desk, format, warnings.isEmpty() ? QString() : "\n\n" + warnings.join("\n\n")))
        store(desk, format, text::ampegarDadesExcel.trimmed(), lines, {});
}

}
