#include "riders/ui/exchange/import_commands.h"

#include "common/ui/loss_question.h"
#include "platform/files/paths.h"
#include "platform/ui/operator/background.h"
#include "racedata/backups.h"
#include "racedata/texts.h"
#include "riders/exchange/import_outcome.h"
#include "riders/exchange/pasting/pasted_rows.h"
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

namespace {

ImportTarget targetOf(const ListDesk& desk)
{
    ImportTarget target{desk.table().name(), desk.list.rules()};
    target.numCursa = desk.list.race().numCursa.value_or(0);
    target.day = desk.list.setting().day();
    target.offer = EntryOffer::of(desk.table(), desk.installation);
    if (const auto& race = desk.table().race()) {
        target.resets = racedata::ResetRules::of(*race);
        target.elsewhere = OtherLists::of(desk.table());
        target.event = desk.table().eventPlan();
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

/// What an import takes away from the riders of a list. A check in the background asks it of a list of its own.
using LossIn = std::function<common::Loss(const RiderTable&)>;

common::Loss nothing(const RiderTable&)
{
    return {};
}

/// What is asked before anything goes, once it is known that the file holds something.
struct ImportWarning {
    platform::Text question = {};
    QString title = {};
    LossIn loss = nothing;
    std::optional<common::Loss> agreed = {}; ///< when it was asked before
};

/// An import that the operator has begun.
struct BegunImport {
    ListDesk desk;
    const ImportFormat& format;
    QString purpose;
    ImportWarning warning = {};
    std::function<void()> afterwards = {};
};

void showOutcome(const BegunImport& begun, const ImportReport& report, const RidersElsewhere& before)
{
    const ListDesk& desk = begun.desk;
    const auto& race = desk.table().race();
    if (begun.format.shows && report.taken > 0)
        desk.list.showColumns(*begun.format.shows);
    if (race && report.taken > 0)
        race->notify(common::Change::riders);
    desk.changed();

    const QStringList outcome = outcomeOf(report, desk.list, before);
    if (report.taken > 0 && report.leftOut.empty() && outcome.size() == 1)
        desk.window->report(outcome.front());
    else
        desk.window->say(outcome.join(u' '));

    const auto goOn = [afterwards = begun.afterwards, taken = report.taken] {
        if (afterwards && taken > 0)
            afterwards();
    };
    if (report.leftOut.empty() && report.remarks.empty())
        goOn();
    else
        showImportReport(desk.window, desk.installation.folders(), begun.purpose, report, {desk.window, goOn});
}

/// Nothing is stored, and nothing given, when more would go than was agreed to.
std::optional<ImportReport> importUnlessMoreGoes(const QString& path, const ImportFormat& format,
    const ImportLines& lines, const ImportTarget& target, platform::Progress& progress)
{
    try {
        return runImport(path, format, lines, target, watchedBy(progress));
    } catch (const common::MoreWouldGo&) {
        return {};
    }
}

void store(BegunImport begun, const ImportLines& lines)
{
    const ListDesk& desk = begun.desk;
    ImportWarning& warning = begun.warning;
    if (lines.empty())
        warning = {};
    common::LossQuestion question(
        warning.question, warning.title, [&] { return warning.loss(desk.table()); }, warning.agreed);
    if (!question.isAgreedTo(desk.window))
        return;
    warning.agreed = question.agreed();
    ImportTarget target = targetOf(desk);
    if (desk.table().isRace())
        target.check = [&installation = desk.installation, folder = desk.table().race()->folder(), warning] {
            const RiderTable now(std::make_shared<common::Race>(installation, folder));
            warning.loss(now).demandNoMoreThan(*warning.agreed);
        };
    const RidersElsewhere before = begun.format.replaces ? RidersElsewhere() : RidersElsewhere::of(desk.list);
    platform::inBackground(
        desk.window, begun.purpose,
        [path = desk.table().database().path(), &format = begun.format, lines, target](
            platform::Progress& progress) { return importUnlessMoreGoes(path, format, lines, target, progress); },
        [begun, lines, before](const std::optional<ImportReport>& report) {
            if (report)
                showOutcome(begun, *report, before);
            else
                store(begun, lines);
        });
}

void readAndStore(const BegunImport& begun, const QString& path)
{
    platform::inBackground(
        begun.desk.window, begun.purpose,
        [&format = begun.format, path](platform::Progress&) { return format.read(path); },
        [begun](const ImportLines& lines) { store(begun, lines); });
}

/// When it replaces the whole list.
LossIn lossOfList(const QString& question)
{
    return [question](const RiderTable& list) { return list.isEmpty() ? common::Loss() : lossOf(list, question); };
}

/// `again`: so many of them are in the list already.
void askAndPaste(const ListDesk& desk, const ImportLines& lines, const ImportTarget& target, int again)
{
    const ImportFormat& format = imports::pastedRows;
    QStringList warnings = imports::lostByPasting(lines, target.offer, target.numCursa);
    if (again > 0)
        warnings.append(text::pastedAgain.with(again));
    const QString title = text::ampegarDadesExcel.trimmed(), warning = "\n\n" + warnings.join("\n\n");
    if (again == 0) {
        if (agreesTo(desk, format, warnings.isEmpty() ? QString() : warning))
            store({desk, imports::pastedNewcomers, title}, lines);
        return;
    }
    const Answer whom = platform::ask(desk.window,
        {.text = format.question->text,
            .shown = format.question->text.trimmed() + format.question->more + warning,
            .title = title,
            .answers = {Answer::first, Answer::second, Answer::cancel},
            .captions = {text::onlyNewRiders.caption(), text::allPastedRiders.caption()}});
    if (whom != Answer::cancel)
        store({desk, whom == Answer::first ? imports::pastedNewcomers : format, title}, lines);
}

}

void importFile(
    const ListDesk& desk, const ImportFormat& format, const QString& purpose, const std::function<void()>& afterwards)
{
    const auto path = agreesTo(desk, format) ? chooseFile(desk, format) : std::nullopt;
    if (!path)
        return;
    BegunImport begun{desk, format, purpose, {}, afterwards};
    if (format.replaces) {
        const auto emptying
            = racedata::emptyingQuestion(desk.table().title(), text::replacedByFile.with(platform::nameOf(*path)));
        begun.warning = {text::opcioCrearaCopiaSeguretatBorraraTotes, emptying.title, lossOfList(emptying.text)};
    } else if (format.resetsResults) {
        begun.warning = {text::copyResetsResults, purpose, lossOfResults};
    }
    readAndStore(begun, *path);
}

void importOtherRace(const ListDesk& desk, const QString& purpose)
{
    const auto path = chooseFile(desk, imports::otherRaceMerged);
    if (!path)
        return;
    const QString asNew = text::inscripcioNova.caption() + ": " + text::recuperarTotaInformacioAltraCursa.trimmed();
    const common::Loss loss = lossOf(desk.table(), asNew);
    QString explained = loss.question + "\n\n" + text::barrejarIncripcio.caption() + ": "
        + text::recuperarTotaInformacioMateixaCursa.trimmed();
    if (const QString places = placesThatStay(desk.table()); !places.isEmpty())
        explained += places + u'\n' + text::placesOfOtherDayGo.with(text::inscripcioNova);
    const QString title = text::importarDadesInscripcio.trimmed();
    const Answer answer = platform::ask(desk.window,
        {text::importarDadesInscripcio, explained, title, {Answer::first, Answer::second, Answer::cancel}, {},
            {text::inscripcioNova.caption(), text::barrejarIncripcio.caption()}, true});
    if (answer == Answer::first)
        readAndStore(
            {desk, imports::otherRaceAsNew, purpose, {text::importarDadesInscripcio, title, lossOfList(asNew), loss}},
            *path);
    else if (answer == Answer::second)
        readAndStore({desk, imports::otherRaceMerged, purpose}, *path);
}

void importSeriesMaster(const ListDesk& desk)
{
    const QString purpose = text::importacioMaster.trimmed();
    const platform::Text& question = text::opcioBorraraTotaInscripcioActual;
    readAndStore({desk, imports::seriesMaster, purpose, {question, purpose, lossOfList(question.trimmed())}},
        racedata::masterOfSeries(desk.table().race()->folderAround()).path);
}

void pasteRiders(const ListDesk& desk)
{
    const ImportLines lines = imports::rowsToPaste(QGuiApplication::clipboard()->text());
    const ImportTarget target = targetOf(desk);
    platform::inBackground(
        desk.window, text::ampegarDadesExcel.trimmed(),
        [path = desk.table().database().path(), lines, target](
            platform::Progress&) { return imports::pastedAgain(path, lines, target); },
        [=](int again) { askAndPaste(desk, lines, target, again); });
}

}
