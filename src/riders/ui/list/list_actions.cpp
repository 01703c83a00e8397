#include "riders/ui/list/list_actions.h"

#include "platform/programs.h"
#include "racedata/backups.h"
#include "racedata/texts.h"
#include "riders/texts.h"
#include "riders/ui/list/rider_commands.h"
#include "riders/ui/list/table_commands.h"
#include "setup/texts.h"
#include "setup/ui/categories/pick_categories.h"
#include "setup/ui/categories/pick_provinces.h"
#include "setup/ui/office/form_cabezal.h"

namespace riders {

namespace {

void askForSearch(const ListDesk& desk, const ListSearch& by)
{
    const QString question = text::busquedaPelCamp.trimmed() + " \"" + by.caption.caption() + '"'
        + text::collocaPrimerRegistreTrobiPortiCadena.trimmed();
    search(desk, by, desk.askFor({text::busquedaPelCamp, {}, text::quadreDeBusqueda, question}));
}

void runOnRider(const ListDesk& desk, const ListedRider& rider, ListAction action)
{
    switch (action) {
    case ListAction::editRider:
        return editaCorredor(desk, rider.id);
    case ListAction::changeBib:
        return askForBib(desk, rider.id);
    case ListAction::changeTransponder:
        return cambiaXip(desk, rider.id);
    case ListAction::changeCategory:
        return canviaCategoria(desk, rider.id, Whom::rider);
    case ListAction::changeWholeCategory:
        return canviaCategoria(desk, rider.id, Whom::wholeCategory);
    case ListAction::changeClub:
        return askForClub(desk, ClubChange::nom, rider.club);
    case ListAction::changeSponsor:
        return askForClub(desk, ClubChange::publicitat, rider.publicitat);
    case ListAction::sanction:
        return askForSanction(desk, rider.id);
    default:
        throw std::logic_error("a command of the rider list leads nowhere");
    }
}

}

void runOnList(const ListDesk& desk, const MenuEntry& entry)
{
    switch (entry.action) {
    case ListAction::search:
        return askForSearch(desk, *std::get<const ListSearch*>(entry.subject));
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
        return restore(desk, racedata::manualBackup, text::compteOpcioBorraraTotaAnteriorment1733);
    case ListAction::restoreAutomatic:
        return restore(desk, racedata::automaticBackup, text::compteOpcioBorraraTotaBorrarBase);
    case ListAction::empty:
        return empty(desk);
    case ListAction::loadMaster:
        return loadMaster(desk);
    default:
        if (const ListRow rider = desk.grid.current())
            runOnRider(desk, *rider, entry.action);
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
        return setup::pickProvinces(window, database, desk.table().name(),
            {window, [start](const QStringList& picked) { start({.provinces = picked}); }});
    default:
        start({.rider = filter.needsRider() ? *desk.grid.current() : ListedRider()});
    }
}

void search(const ListDesk& desk, const ListSearch& by, const QString& text)
{
    if (const auto row = desk.list.search(by, text))
        desk.display(desk.list.rows()[size_t(*row)]->id);
    else if (!text.isEmpty())
        desk.window->say(text::corredorNoTrobat);
    desk.grid.setFocus();
}

}
