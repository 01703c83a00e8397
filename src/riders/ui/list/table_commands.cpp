#include "riders/ui/list/table_commands.h"

#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/listed.h"
#include "platform/text/numbers.h"
#include "platform/ui/operator/background.h"
#include "printing/ui/send_listing.h"
#include "racedata/backups.h"
#include "racedata/clubs/team_table.h"
#include "racedata/entries/marks.h"
#include "racedata/masters/licence_files.h"
#include "racedata/texts.h"
#include "riders/changes/bulk_changes.h"
#include "riders/changes/former_race.h"
#include "riders/changes/recovery.h"
#include "riders/exchange/keyed_files.h"
#include "riders/list/list_remarks.h"
#include "riders/teams/cup_entries.h"
#include "riders/teams/team_reports.h"
#include "riders/texts.h"
#include "riders/ui/entry/pick_club.h"
#include "riders/ui/exchange/import_commands.h"
#include "riders/ui/exchange/import_report.h"
#include "riders/ui/list/backup_question.h"
#include "riders/ui/list/rider_commands.h"
#include "riders/ui/teams/form_entrada_directors.h"

#include <ranges>

namespace riders {

using platform::Transaction;
using racedata::LicenceFile;

namespace {

/// In one transaction.
template <class Work>
void store(const ListDesk& desk, Work work)
{
    desk.atWork(
        [&] { return desk.table().store([&](Transaction& transaction) { work(transaction, desk.table().name()); }); });
}

/// Fills in what the mark has to know; false when the operator does not say it.
bool ask(const ListDesk& desk, racedata::MarkQuestion question, racedata::MarkChoice& choice)
{
    const auto askForBib = [&](const platform::Text& which) {
        return platform::parseWhole(desk.askFor({which, {}, text::marcarCopesEntreDosDorsalsDos})).value_or(0);
    };
    switch (question) {
    case racedata::MarkQuestion::none:
        break;
    case racedata::MarkQuestion::lletres:
        do
            choice.text = desk.askFor({text::indica2PrimeresLletresLlicenciaVols, choice.selected.llicencia.left(2),
                text::marcarCorredorsCopesSegonsLlicencia});
        while (choice.text.size() > 2);
        return !choice.text.isEmpty();
    case racedata::MarkQuestion::club:
        choice.text
            = desk.askFor({text::entraEquipModificarBeCadenaText, choice.selected.club, text::modificacioEquips});
        return !choice.text.isEmpty();
    case racedata::MarkQuestion::dorsals:
        choice.primerDorsal = askForBib(text::posarElPrimerDorsal);
        choice.ultimDorsal = choice.primerDorsal ? askForBib(text::posarElSegonDorsal) : 0;
        return choice.ultimDorsal > 0;
    case racedata::MarkQuestion::equips:
        if (const auto path = platform::askForFile(desk.window,
                {text::marcarCorredorsPerUnLlistatEquips, desk.installation.folders().masters, "Publicidades (*.csv)"}))
            choice.clubs = foreignText(*path).remove(u'\r').split(u'\n');
    }
    return true;
}

bool agreesToEmpty(const ListDesk& desk, const QString& table, const QString& toCome = {})
{
    const auto question = racedata::emptyingQuestion(table, toCome);
    return platform::confirmsLoss(
        desk.window, text::opcioCrearaCopiaSeguretatBorraraTotes, question.title, question.text);
}

/// With the lines that it left out, when there are any.
void tellAbout(const ListDesk& desk, const LicenceFile& file, const std::function<void()>& afterwards)
{
    if (file.leftOut().empty())
        return afterwards();
    ImportReport report{file.riders()};
    for (const auto& [number, line, isShort] : file.leftOut())
        report.leftOut.push_back({number, line,
            line.contains(QChar::ReplacementCharacter) ? text::lettersAreDamaged
                : isShort                              ? text::lineHasOtherForm
                                                       : text::lineNamesNoHolder});
    showImportReport(desk.window, desk.installation.folders(), text::updateMaster.with(desk.table().title()), report,
        {desk.window, afterwards});
}

/// Nothing when the operator types none that could be a bib.
std::optional<int> askForFirstBib(const ListDesk& desk, const platform::Text& question)
{
    const QString title = text::canviarDorsalValors09999.trimmed();
    const QString typed = desk.askFor({question, {}, title});
    const auto bib = platform::parseWhole(typed);
    if (bib && *bib <= racedata::highestBib)
        return bib;
    desk.window->say(typed.isEmpty() ? QString() : title);
    return {};
}

void offerSanctions(const ListDesk& desk)
{
    if (desk.table().name() == "MasterTORV"
        && platform::confirms(desk.window, text::volsCarregarFitxerSancionatsTorv, text::carregaCorredorsSancionats))
        importFile(desk, imports::sanctions, text::carregaCorredorsSancionats.trimmed());
}

/// Federations give out the licences of a season before it has begun, and categories go by the year.
QStringList remarkOnSeason(const LicenceFile& file, QDate today)
{
    const bool willChange = file.hasCategoriesByYear() && today.month() == 12;
    return willChange ? QStringList(text::categoriesOfYear.with(today.year(), today.year() + 1)) : QStringList();
}

void replaceMaster(const ListDesk& desk, const std::shared_ptr<LicenceFile>& file)
{
    // In the file of another federation a few lines may look right.
    const int sound = file->riders() - file->doubtful(), others = file->notUnderstood() + file->doubtful();
    if (sound == 0 || sound < others)
        return desk.window->say(file->isWorkbook()
                ? text::licencesInWorkbook.with(text::ampegarDadesCopiadesAnteriormentFull)
                : text::noLicencesInFile.with(others));
    const RiderTable& master = desk.table();
    if (!master.isEmpty() && !agreesToEmpty(desk, master.title(), file->source().contingut.trimmed()))
        return;
    const auto load = [file, masters = master.database().path()](platform::Progress& progress) {
        const auto loaded = racedata::carregaFitxerLlicencies(masters, *file, watchedBy(progress));
        return std::pair(
            loaded, progress.cancelled() ? ListRows() : readByNames(platform::Database(masters), file->source().table));
    };
    const auto show = [desk, file](std::pair<racedata::LoadedMaster, ListRows> result) {
        auto& [loaded, riders] = result;
        desk.list.refresh(std::move(riders));
        desk.display(0);
        const QString outcome = text::licencesLoaded.with(loaded.riders, file->notUnderstood());
        const QStringList remarks = loaded.avisos + remarkOnSeason(*file, QDate::currentDate());
        if (remarks.isEmpty() && file->notUnderstood() == 0)
            desk.window->report(outcome);
        else
            desk.window->say((QStringList{outcome} + remarks).join(u'\n'));
        tellAbout(desk, *file, [desk] { offerSanctions(desk); });
    };
    platform::inBackground(desk.window, text::updateMaster.with(master.title()), load, show);
}

}

void changeMany(const ListDesk& desk, const BulkChange& change)
{
    const ListRow current = desk.grid.current(); // none where a filter finds nobody
    const ListedRider rider = current ? *current : ListedRider();
    const auto work = [&] { desk.changeMany([&] { return changeMany(desk.table(), change, rider); }); };
    if (change.deleted)
        common::takesAway(desk.window, desk.table().database(),
            {*change.question, *change.title, [&] { return change.lossIn(desk.table(), rider); }}, work);
    else if (!change.question
        || platform::confirms(desk.window, *change.question, *change.title, change.questionAbout(rider)))
        work();
}

void markMany(const ListDesk& desk, const QString& column, const racedata::BulkMark& mark)
{
    racedata::MarkChoice choice;
    choice.categories = desk.list.categories();
    choice.selected = desk.list.stored(desk.grid.current()->id);
    if (!ask(desk, mark.question, choice))
        return;
    const bool isByClub = mark.question == racedata::MarkQuestion::club;
    const auto reached = [choice](ClubSearch::By by) {
        return ClubSearch{.by = by, .text = choice.text, .categories = choice.categories, .inAnySpelling = true};
    };
    const auto give = [=] {
        desk.changeMany([&] {
            const RiderTable& table = desk.table();
            ManyChanged many = storeMany(table, [&](Transaction& transaction) {
                racedata::MarkChoice complete = choice;
                if (isByClub)
                    for (const FoundClub& club : cercaClubs(table, reached(ClubSearch::By::onlyClub)))
                        complete.named.append(club.club);
                return racedata::marcarCorredors(transaction, table.name(), column, mark, complete);
            });
            const QStringList ofNobody = racedata::clubsOfNobody(table.database(), table.name(), choice.clubs);
            if (!ofNobody.isEmpty())
                many.remarks.append(text::clubsOfNobody.with(platform::listed(ofNobody)));
            return many;
        });
    };
    if (!isByClub)
        return give();
    // The list only shows which clubs the text reaches; it does not matter how it is left.
    pickClub(desk.window, {desk.table()}, reached(ClubSearch::By::club),
        {desk.window, [give](const std::optional<FoundClub>&) { give(); }});
}

void numberBibs(const ListDesk& desk, const BibNumbering& chosen)
{
    // As they stand now, whatever another computer stores while the operator is asked.
    const int row = chosen.fromCurrent ? desk.grid.currentRow() : 0;
    std::vector<int> ids;
    for (const ListRow& rider : desk.list.rows() | std::views::drop(row))
        ids.push_back(rider->id);

    const std::optional<int> first = chosen.asksForFirst ? askForFirstBib(desk, *chosen.asksForFirst) : 1;
    if (!first)
        return;
    QStringList question = {chosen.question(row + 1, *first), whatStaysWithBibs(desk.table())};
    question.removeAll({});
    if (!platform::confirms(desk.window, chosen.effect, text::modificarDorsals, question.join("\n\n")))
        return;
    desk.changeMany([&] { return numberBibs(desk.table(), ids, chosen, *first, desk.list.rules()); });
}

void backUp(const ListDesk& desk)
{
    if (!platform::confirms(desk.window, text::compteCopiaseguridadmasterSubstituira, text::creacioUnaCopiaDeSeguretat))
        return;
    store(desk, [](Transaction& transaction, const QString& table) {
        racedata::copiaSeguretatTaula(transaction, table, racedata::manualBackup);
    });
    desk.window->report(text::backupMade);
}

void restore(const ListDesk& desk, const QString& backup, const platform::Text& warning)
{
    const RiderTable& table = desk.table();
    QString remark;
    const auto recover = [&] { remark = desk.atWork([&] { return recuperaCopiaSeguretat(table, backup); }); };
    if (!common::takesAway(desk.window, table.database(), questionToRestore(table, backup, warning), recover))
        return;
    const int riders = racedata::countRows(table.database(), table.name());
    desk.window->report(text::backupRestored.with(riders), {remark});
}

void clearForAnotherRace(const ListDesk& desk)
{
    const QString archive = desk.atWork([&] { return clearFormerRace(desk.table()); });
    desk.changed();
    desk.window->report(text::formerRaceIsPacked.with(archive));
}

void empty(const ListDesk& desk)
{
    if (hasFormerRace(desk.table())) {
        const QString all = text::allOfFormerRace.caption(), onlyList = text::onlyTheList.caption();
        using enum platform::Answer;
        const platform::Answer answer = platform::ask(desk.window,
            {.text = text::formerRaceMayGo,
                .shown = text::formerRaceMayGo.with(all, onlyList),
                .title = text::borrarTotaLaInscripcio.caption(),
                .answers = {first, second, cancel},
                .captions = {all, onlyList},
                .destroys = true,
                .needsChoice = true});
        if (answer == first)
            return clearForAnotherRace(desk);
        if (answer == cancel)
            return;
    }
    const auto question = racedata::emptyingQuestion(desk.table().title(), placesThatStay(desk.table()));
    const auto loss = [&] { return lossOf(desk.table(), question.text); };
    QStringList remarks;
    const auto emptyIt = [&] {
        const bool areResultsLost = !loss().going.isEmpty(); // the next finish replaces the copy that has them
        const QString archive = desk.atWork([&] {
            const QString packed = areResultsLost ? packRace(desk.table()) : QString();
            remarks = emptyList(desk.table());
            return packed;
        });
        if (!archive.isEmpty())
            remarks.append(text::formerRaceIsPacked.with(archive));
    };
    common::takesAway(desk.window, desk.table().database(),
        {text::opcioCrearaCopiaSeguretatBorraraTotes, question.title, loss}, emptyIt);
    desk.window->say(remarks.join(u'\n'));
}

void loadMaster(const ListDesk& desk)
{
    const racedata::LicenceSource& source = *racedata::licenceSource(desk.table().name());
    const auto path = platform::askForFile(
        desk.window, {text::licenceFile, desk.installation.folders().masters, "Texto (*.txt *.TXT)", source.fitxer});
    if (!path)
        return;
    const racedata::LicenceContext context{QDate::currentDate().year(), desk.installation.tipusDNI()};
    platform::inBackground(
        desk.window, text::updateMaster.with(desk.table().title()),
        [path = *path, &source, context](
            platform::Progress&) { return std::make_shared<LicenceFile>(LicenceFile::read(path, source, context)); },
        [desk](const std::shared_ptr<LicenceFile>& file) { replaceMaster(desk, file); });
}

void editDirectors(const ListDesk& desk)
{
    refreshTeams(*desk.table().race());
    platform::Window::open(new FormEntradaDirectors(desk.table().race(), {}, desk.window));
}

void showTeams(const ListDesk& desk, const MenuEntry& entry)
{
    common::Race& race = *desk.table().race();
    refreshTeams(race);
    const QString path = platform::joined(desk.installation.folders().impresio, entry.about);
    const QStringList lines = racedata::equipsInscrits(race).empty() ? QStringList() : platform::linesIn(path);
    using printing::Output;
    const Output output = entry.action == ListAction::printTeams ? Output::print
        : entry.action == ListAction::editTeams                  ? Output::edit
                                                                 : Output::document;
    const auto subject = printing::ReportSubject::of(race);
    printing::sendListing(
        desk.window, output, {subject, entry.said(subject.language), path, lines, {{.linesPerPage = 61}}});
}

void enterCupTeams(const ListDesk& desk)
{
    const QString usual = usualCupEntries(desk.installation);
    const auto path = platform::askForFile(desk.window,
        {text::cupTeamEntries, platform::folderOf(usual), text::databaseFiles.trimmed() + " (*.mdb)",
            platform::nameOf(usual)});
    if (!path)
        return;
    const OldEntries old = agreesToEmpty(desk, cupTable) ? OldEntries::intoBackup : OldEntries::kept;
    const CupEntries entries = carregaInscripcioEquips(*desk.table().race(), *path, old);
    QStringList remarks;
    if (!entries.withMore.isEmpty())
        remarks.append(text::cupTeamsWithMore.with(cupRidersOfTeam, entries.withMore.join(", ")));
    desk.window->report(text::cupTeamsEntered.with(entries.teams, platform::nameOf(entries.workbook)), remarks);
}

}
