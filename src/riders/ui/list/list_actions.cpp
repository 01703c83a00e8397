#include "riders/ui/list/list_actions.h"

#include "common/values/names.h"
#include "platform/machine/programs.h"
#include "platform/ui/operator/documents.h"
#include "racedata/backups.h"
#include "riders/exchange/rider_files.h"
#include "riders/list/list_remarks.h"
#include "riders/texts.h"
#include "riders/ui/changes/change_commands.h"
#include "riders/ui/changes/start_control_panel.h"
#include "riders/ui/exchange/export_commands.h"
#include "riders/ui/exchange/import_commands.h"
#include "riders/ui/exchange/master_commands.h"
#include "riders/ui/list/pick_provinces.h"
#include "riders/ui/list/rider_commands.h"
#include "riders/ui/list/table_commands.h"
#include "setup/ui/categories/pick_categories.h"
#include "setup/ui/office/form_cabezal.h"

namespace riders {

void runOnList(const ListDesk& desk, const MenuEntry& entry)
{
    const auto onRider = [&](const auto& work) {
        if (const ListRow rider = desk.grid.current())
            work(*rider);
    };
    switch (entry.action) { // without a default: the compiler names an action that is forgotten
    case ListAction::pageHeader:
        return platform::Window::open(new setup::FormCabezal(desk.installation, desk.window));
    case ListAction::calculator:
        return platform::startProgram(platform::calculator());
    case ListAction::deleteRiders:
        return deleteRiders(desk);
    case ListAction::bulkChange:
        return changeMany(desk, std::get<BulkChange>(entry.subject));
    case ListAction::mark:
        return markMany(desk, entry.about, std::get<racedata::BulkMark>(entry.subject));
    case ListAction::numberBibs:
        return numberBibs(desk, std::get<BibNumbering>(entry.subject));
    case ListAction::directors:
        return editDirectors(desk);
    case ListAction::printTeams:
    case ListAction::editTeams:
    case ListAction::wordTeams:
        return showTeams(desk, entry);
    case ListAction::cupEntries:
        return enterCupTeams(desk);
    case ListAction::backup:
        return backUp(desk);
    case ListAction::restore:
        return restore(desk, racedata::manualBackup, text::compteOpcioBorraraTotaAnteriorment);
    case ListAction::restoreAutomatic:
        return restore(desk, racedata::automaticBackup, text::compteOpcioBorraraTotaBorrarBase);
    case ListAction::empty:
        return empty(desk);
    case ListAction::loadMaster:
        return loadMaster(desk);
    case ListAction::categoryByBirth:
        return canviaCategoriaCodiUCI(desk);
    case ListAction::clearCupPointsOfYear:
        return clearCupPointsOfYear(desk);
    case ListAction::markFederated:
        return markFederated(desk);
    case ListAction::sponsorAsClub:
        return sponsorAsClub(desk);
    case ListAction::swapTeams:
        return swapTeams(desk, entry.index);
    case ListAction::startOffsets:
        return setStartOffsets(desk);
    case ListAction::startControl:
        return showStartControl(desk.window, desk.list);
    case ListAction::splitRace:
        return splitRace(desk);
    case ListAction::mergeMaster:
        return mergeMaster(desk, entry.about);
    case ListAction::passToMaster:
        return passToMaster(desk, entry.about);
    case ListAction::keepNewRiders:
        return keepNewRiders(desk);
    case ListAction::compareData:
        return compareWithMaster(desk, MasterComparison::Of::data, entry.about);
    case ListAction::compareBibs:
        return compareWithMaster(desk, MasterComparison::Of::bibs);
    case ListAction::compareLicence:
        return compareLicence(desk);
    case ListAction::importFile:
        return importFile(desk, *std::get<const ImportFormat*>(entry.subject), entry.said());
    case ListAction::importRegistration:
        return importFile(
            desk, imports::registration, entry.said(), [desk] { compareWithMaster(desk, MasterComparison::Of::data); });
    case ListAction::importOtherRace:
        return importOtherRace(desk, entry.said());
    case ListAction::importSeriesMaster:
        return importSeriesMaster(desk);
    case ListAction::paste:
        return pasteRiders(desk);
    case ListAction::exportTextCopy:
    case ListAction::exportDatabase:
    case ListAction::exportTransponders:
    case ListAction::exportBibs:
    case ListAction::exportTeamMarks:
    case ListAction::exportSponsors:
        return exportFile(desk, entry);
    case ListAction::workbook:
    case ListAction::workbookToEdit:
        return makeWorkbook(desk, entry);
    case ListAction::printRiders:
    case ListAction::editRiders:
    case ListAction::wordRiders:
        return showListing(desk, entry);
    case ListAction::printout:
        return showPrintout(desk, entry);
    case ListAction::editRider:
        return onRider([&](const ListedRider& rider) { editaCorredor(desk, rider.id); });
    case ListAction::changeBib:
        return onRider([&](const ListedRider& rider) { askForBib(desk, rider.id); });
    case ListAction::changeTransponder:
        return onRider([&](const ListedRider& rider) { cambiaXip(desk, rider.id); });
    case ListAction::changeCategory:
        return onRider([&](const ListedRider& rider) { canviaCategoria(desk, rider.id, Whom::rider); });
    case ListAction::changeWholeCategory:
        return onRider([&](const ListedRider& rider) { canviaCategoria(desk, rider.id, Whom::wholeCategory); });
    case ListAction::changeClub:
        return onRider([&](const ListedRider& rider) { askForClub(desk, ClubChange::nom, rider.club); });
    case ListAction::changeSponsor:
        return onRider([&](const ListedRider& rider) { askForClub(desk, ClubChange::publicitat, rider.publicitat); });
    case ListAction::sanction:
        return onRider([&](const ListedRider& rider) { askForSanction(desk, rider.id); });
    // The window's own
    case ListAction::none:
    case ListAction::search:
    case ListAction::showCategories:
    case ListAction::chooseMaster:
    case ListAction::filter:
    case ListAction::trackEvents:
    case ListAction::openMenu:
    case ListAction::focusEntry:
    case ListAction::leave:
    case ListAction::newRider:
    case ListAction::toggleMark:
    case ListAction::enterClub:
        return;
    }
}

void askForFilter(const ListDesk& desk, const ListFilter& filter, const std::function<void(const FilterChoice&)>& start)
{
    QWidget* window = desk.window;
    const platform::Database& database = desk.table().database();
    switch (filter.need) {
    case FilterNeed::categoriesAndPreRegistered: {
        const auto take = [start](const setup::CategoryFilter& picked) {
            start({.categories = picked.categories, .nomesPreinscrits = picked.nomesPreinscrits});
        };
        return setup::pickCategoryFilter(window, database, {window, take});
    }
    case FilterNeed::categories:
        return setup::pickCategories(window, database, desk.list.categories(),
            {window, [start](const common::CategorySet& picked) { start({.categories = picked}); }});
    case FilterNeed::provinces:
        return pickProvinces(window, database, desk.table().name(),
            {window, [start](const QStringList& picked) { start({.provinces = picked}); }});
    default:
        start({.rider = filter.needsRider() ? *desk.grid.current() : ListedRider()});
    }
}

bool search(const ListDesk& desk, const ListSearch& by, const QString& text)
{
    if (const auto row = desk.list.search(by, text)) {
        desk.display(desk.list.rows()[size_t(*row)]->id);
    } else if (!text.isEmpty()) {
        const ListRow other = desk.list.foundElsewhere(by, text);
        QString refusal = other ? whyMissing(desk.list, other->id) : QString(text::corredorNoTrobat);
        if (const ListRow chosen = desk.grid.current())
            refusal += QString("\n%1 : %2").arg(text::corredorSeleccionat.caption(), common::bibAndFullName(*chosen));
        desk.window->say(refusal);
        return false;
    }
    desk.grid.setFocus();
    return true;
}

bool askForSearch(const ListDesk& desk, const ListSearch& by)
{
    const QString question = text::busquedaPelCamp.trimmed() + " \"" + by.caption.caption() + '"'
        + text::collocaPrimerRegistreTrobiPortiCadena.trimmed();
    return search(desk, by, desk.askFor({text::busquedaPelCamp, {}, text::quadreDeBusqueda, question}));
}

}
