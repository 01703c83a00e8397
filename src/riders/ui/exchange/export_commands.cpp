#include "riders/ui/exchange/export_commands.h"

#include "common/ui/small_programs.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/compaction.h"
#include "platform/ui/operator/background.h"
#include "printing/print_language.h"
#include "printing/texts.h"
#include "printing/ui/form_impresion.h"
#include "printing/ui/send_listing.h"
#include "racedata/bibs/bibs.h"
#include "racedata/clubs/clubs.h"
#include "riders/exchange/export_files.h"
#include "riders/listings/registration_list.h"
#include "riders/listings/rider_listings.h"
#include "riders/texts.h"

#include <QFileInfo>

namespace riders {

using printing::Output;

namespace {

std::vector<racedata::Rider> ridersByBibs(const ListDesk& desk)
{
    ListRows rows = desk.list.rows();
    std::ranges::stable_sort(
        rows, {}, [](const ListRow& rider) { return std::tie(rider->dorsal, rider->club, rider->key); });
    std::vector<racedata::Rider> riders;
    for (const ListRow& row : rows)
        if (row->dorsal > 0 || row->fecha == u'*')
            riders.push_back(desk.list.stored(row->id));
    return riders;
}

void copyDatabase(const RiderTable& table, const QString& path)
{
    const QString source = table.database().path();
    if (QFileInfo(platform::realPath(source)) == QFileInfo(platform::realPath(path)))
        throw platform::Failure(text::databaseOntoItself);
    platform::compactaBaseDades(source, path);
}

QString titleOf(const ListDesk& desk)
{
    const RiderTable& table = desk.table();
    return platform::asFileName((table.isRace() ? desk.list.setting().record.titolCursa : table.title()).trimmed());
}

/// Makes something of the riders shown, and hands it to `done`. A master has a hundred thousand, so there the operator
/// sees how far it is and can cancel.
template <class Make, class Done>
void compose(const ListDesk& desk, const QString& purpose, Make make, Done done)
{
    ListingSource list = ListingSource::of(desk.list, desk.installation);
    if (list.table.isRace()) {
        auto made = [&] {
            const platform::Busy busy(desk.window);
            return make(list);
        }();
        return done(std::move(made));
    }
    platform::inBackground(
        desk.window, purpose,
        [list = std::move(list), path = desk.table().database().path(), make](platform::Progress& progress) mutable {
            const RiderTable& shown = list.table;
            list.table = RiderTable(std::make_shared<racedata::Masters>(path), shown.name(), shown.title());
            list.reached = watchedBy(progress);
            return make(list);
        },
        std::move(done));
}

/// In the language of the sheets. Each race of an event has sheets of its own.
QString nameOfSheet(const ListDesk& desk, const MenuEntry& entry)
{
    const RiderTable& table = desk.table();
    const auto language = table.isRace() ? printing::languageOfSheets(*table.race()) : platform::language();
    const ListRace& race = desk.list.race();
    return listingName(entry.said(language)) + (race.number > 0 ? " - " + race.name(language) : QString());
}

}

QString textCopyName(const ListDesk& desk)
{
    return (desk.table().isRace() ? "Inscripció ASCII " : "Master ASCII ") + titleOf(desk) + ".txt";
}

void exportFile(const ListDesk& desk, const MenuEntry& entry)
{
    const RiderTable& table = desk.table();
    const common::Folders& folders = desk.installation.folders();
    const QString title = titleOf(desk);
    const auto save = [&](const QString& folder, const QString& name, const char* filter,
                          const std::function<void(const QString&)>& write) {
        if (const auto path = platform::askForFile(desk.window, {text::fileToExport, folder, filter, name, true})) {
            write(*path);
            desk.window->report(text::fileWritten.with(platform::nameOf(*path)));
        }
    };
    const auto saveLines = [&](const QString& name, const char* filter, auto linesOf) {
        const auto path = platform::askForFile(desk.window, {text::fileToExport, folders.copies, filter, name, true});
        if (path)
            compose(desk, entry.said(), linesOf, [desk, path = *path](const QStringList& lines) {
                platform::writeLines(path, lines);
                desk.window->report(text::fileWritten.with(platform::nameOf(path)));
            });
    };

    switch (entry.action) {
    case ListAction::exportTextCopy:
        return saveLines(textCopyName(desk), "Texto (*.txt)", [selection = entry.index](const ListingSource& list) {
            return exportarCorredorsCSV(list.riders, selection, list.reached);
        });
    case ListAction::exportTransponders:
        return saveLines("Inscripció_Tranponders_MYLAPS.csv", "Excel (*.csv);;Texto (*.txt)",
            [](const ListingSource& list) { return transponderFile(list.riders, list.reached); });
    case ListAction::exportDatabase:
        return save(
            folders.copies, title + ".mdb", "ACCESS (*.mdb)", [&](const QString& path) { copyDatabase(table, path); });
    case ListAction::exportBibs:
        return save(folders.masters, title + ".dor", "Dorsales (*.dor)",
            [&](const QString& path) { racedata::desaDorsalsDNI(ridersByBibs(desk), path); });
    case ListAction::exportTeamMarks:
        return save(folders.masters, "Equips " + title + ".dor", "Publicidades (*.dor)",
            [&](const QString& path) { racedata::desaMarquesEquips(ridersByBibs(desk), path); });
    case ListAction::exportSponsors:
        return save(folders.masters, title + ".pbl", "Publicidades (*.pbl)", [&](const QString& path) {
            racedata::desaClubsCategories(table.database(), table.name(), desk.list.categories(), path);
        });
    default:
        throw std::logic_error("no file to export");
    }
}

void makeWorkbook(const ListDesk& desk, const MenuEntry& entry)
{
    const common::Folders& folders = desk.installation.folders();
    const auto workbook
        = entry.action == ListAction::workbookToEdit ? ListWorkbook::roundTrip : ListWorkbook(entry.index);
    compose(
        desk, entry.said(),
        [workbook, folders](const ListingSource& list) { return prepareWorkbook(workbook, list, folders); },
        [desk](const common::WorkbookOrder& order) {
            common::orderWorkbook(desk.window, desk.installation.folders(), order);
        });
}

void showListing(const ListDesk& desk, const MenuEntry& entry)
{
    const Output output = entry.action == ListAction::printRiders ? Output::print
        : entry.action == ListAction::editRiders                  ? Output::edit
                                                                  : Output::document;
    const auto which = RiderListing(entry.index);
    MenuEntry named = entry;
    if (which == RiderListing::compact && desk.table().isRace())
        named.caption = text::edicioInscripcioComprimida; // the print menu misspells it
    const QString name = nameOfSheet(desk, named);
    const auto make = [which, output, name, folders = desk.installation.folders()](const ListingSource& list) {
        const printing::Listing listing = listingOf(which, list, output, name, folders);
        const QStringList narrow = isRegistrationList(which) ? narrowList(list) : QStringList();
        if (isRegistrationList(which) && !list.isStopped())
            platform::writeRenewable(platform::joined(folders.impresio, narrowListFile), platform::bytesOf(narrow));
        return listing;
    };
    compose(desk, name, make,
        [desk, output](const printing::Listing& listing) { printing::sendListing(desk.window, output, listing); });
}

void showPrintout(const ListDesk& desk, const MenuEntry& entry)
{
    const auto make = [which = Printout(entry.index), name = nameOfSheet(desk, entry)](
                          const ListingSource& list) { return sheetOf(which, list.atNextStart(), name); };
    compose(desk, nameOfSheet(desk, entry), make, [desk](const SheetListing& sheet) {
        if (sheet.listing.lines.isEmpty())
            return desk.window->say(text::nothingToList);
        platform::Window::open(
            new printing::FormImpresion(desk.installation.folders(), sheet.listing, sheet.barCodes, desk.window));
    });
}

}
