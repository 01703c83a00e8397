#include "platform/programs.h"
#include "racedata/backups.h"
#include "racedata/texts.h"
#include "riders/texts.h"
#include "riders/ui/entry/pick_rider.h"
#include "riders/ui/list/form_llistat_master.h"
#include "riders/ui/list/quick_entry_panel.h"
#include "riders/ui/list/rider_commands.h"
#include "riders/ui/list/table_commands.h"
#include "setup/race/active_master.h"
#include "setup/texts.h"
#include "setup/ui/categories/pick_categories.h"
#include "setup/ui/categories/pick_provinces.h"
#include "setup/ui/office/form_cabezal.h"

/// Where the commands of the rider list lead, and those that are about the window itself.
namespace riders {

void FormLlistatMaster::run(const MenuEntry& entry)
{
    switch (entry.command) {
    case Command::showCategories:
        list_.showCategories(entry.about);
        return displayFromTheTop();
    case Command::chooseMaster:
        useMaster(racedata::masterNamed(race(), entry.about));
        setup::desaMaster(race(), entry.about);
        list_.refreshSetting(master_);
        takeSetting();
        display();
        return takeKeys();
    case Command::search: {
        const ListSearch& chosen = listSearches().at(size_t(entry.index));
        const QString question = text::busquedaPelCamp.trimmed() + " \"" + chosen.caption.caption() + '"'
            + text::collocaPrimerRegistreTrobiPortiCadena.trimmed();
        return search(chosen, desk_.askFor({text::busquedaPelCamp, {}, text::quadreDeBusqueda.trimmed(), question}));
    }
    case Command::filter:
        return startFilter(listFilter(entry.about.toInt()));
    case Command::takeEntry:
        return takeKeys();
    case Command::pageHeader:
        return open(new setup::FormCabezal(installation_, this));
    case Command::calculator:
        return platform::startProgram(platform::calculator());
    case Command::leave:
        close();
        return;
    case Command::newRider:
        corredorNou(desk_, {}, [this] { takeKeys(); });
        return;
    case Command::deleteRiders:
        return deleteRiders(desk_);
    case Command::bulkChange:
        return changeMany(desk_, entry);
    case Command::mark:
        return markMany(desk_, entry);
    case Command::numberBibs:
        return numberBibs(desk_, entry.index);
    case Command::directors:
        return editDirectors(desk_);
    case Command::printTeams:
    case Command::editTeams:
    case Command::wordTeams:
        return showTeams(desk_, entry);
    case Command::cupEntries:
        return enterCupTeams(desk_);
    case Command::backup:
        return backUp(desk_);
    case Command::restore:
        return restore(desk_, racedata::manualBackup, text::compteOpcioBorraraTotaAnteriorment1733);
    case Command::restoreAutomatic:
        return restore(desk_, racedata::automaticBackup, text::compteOpcioBorraraTotaBorrarBase);
    case Command::empty:
        return empty(desk_);
    case Command::loadMaster:
        return loadMaster(desk_);
    default:
        if (const ListRow rider = grid_->current())
            runOn(*rider, entry.command);
    }
}

void FormLlistatMaster::runOn(const ListedRider& rider, Command command)
{
    switch (command) {
    case Command::editRider:
        return editaCorredor(desk_, rider.id);
    case Command::changeBib:
        return askForBib(desk_, rider.id);
    case Command::changeTransponder:
        return cambiaXip(desk_, rider.id);
    case Command::changeCategory:
        return canviaCategoria(desk_, rider.id, Whom::rider);
    case Command::changeWholeCategory:
        return canviaCategoria(desk_, rider.id, Whom::wholeCategory);
    case Command::changeClub:
        return askForClub(desk_, ClubChange::nom, rider.club);
    case Command::changeSponsor:
        return askForClub(desk_, ClubChange::publicitat, rider.publicitat);
    case Command::toggleMark:
        commuta(list_.table(), *mode_.mark, rider.id, int(list_.races().size()) - 1);
        return desk_.riderChanged(rider.id);
    case Command::sanction:
        return askForSanction(desk_, rider.id);
    case Command::enterClub:
        return follow(entry_->enterClub(keys_->by(), {rider.club, rider.publicitat}));
    default:
        throw std::logic_error("a command of the rider list leads nowhere");
    }
}

void FormLlistatMaster::setMode(const ListMode& mode)
{
    if (mode == mode_)
        return;
    mode_ = mode;
    if (const auto columns = mode.columns())
        list_.showColumns(*columns);
    display();
    if (mode.command != Command::none)
        grid_->setFocus();
}

void FormLlistatMaster::useMaster(const racedata::MasterChoice& master)
{
    entry_ = std::make_unique<QuickEntry>(sharedRace(), RiderTable(master, masters_), RiderTable(masters_));
    master_ = master;
}

void FormLlistatMaster::follow(const EntryStep& step)
{
    display(step.rider);
    tellFindings(step);
    if (step.asksForBib)
        askForBib(desk_, step.rider);

    const auto nextRider = [this] {
        keys_->setText({});
        takeKeys();
    };
    switch (step.next) {
    case EntryStep::Next::nothing:
        return nextRider();
    case EntryStep::Next::pickRider:
        // The picker covers this window, and says what was to be said.
        return pickRider(this, step.inGeneral ? entry_->general() : entry_->master(), step.riders,
            {this,
                [this](const std::optional<PickedRider>& picked) {
                    act([&] {
                        follow(picked ? entry_->picked(picked->rider, picked->deMasterGeneral) : entry_->picked({}));
                    });
                }},
            step.offersGeneral ? std::optional(entry_->general()) : std::nullopt)
            .say(said());
    case EntryStep::Next::pickClub:
        return pickClub(this, {entry_->master(), {}, entry_->general()}, step.clubs,
            {this, [this](const std::optional<FoundClub>& club) { act([&] { follow(entry_->pickedClub(club)); }); }});
    case EntryStep::Next::newRider:
        // The form covers this window, and says what was to be said.
        corredorNou(desk_, {.dorsal = step.dorsal, .sought = step.sought}, nextRider).say(said());
        return say({});
    }
}

void FormLlistatMaster::tellFindings(const EntryStep& step)
{
    QStringList said;
    for (const racedata::Finding& finding : step.findings) {
        if (step.isThere) {
            if (platform::agrees(this, {text::jaEstaInscritVolsMarcarCom, finding.message, finding.title}))
                posa(list_.table(), list_.stored(step.rider), "preinscrito", QString("X"));
        } else if (finding.field == racedata::Field::sancio) {
            platform::tell(this, finding.message);
        } else {
            said.append(finding.message);
        }
    }
    say(said.join('\n'));
}

void FormLlistatMaster::chooseRace(int number)
{
    list_.showRace(number);
    awaitsRace_ = awaitsRace_ && number == 0;
    entry_->setPart(list_.categories(), list_.race().numCursa);
    displayFromTheTop();
    takeKeys();
}

void FormLlistatMaster::search(const ListSearch& search, const QString& text)
{
    if (const auto row = list_.search(search, text))
        display(list_.rows()[size_t(*row)]->id);
    else if (!text.isEmpty())
        say(text::corredorNoTrobat.trimmed());
    grid_->takeKeys();
}

void FormLlistatMaster::startFilter(const ListFilter& filter)
{
    const auto start = [this, &filter](const FilterChoice& choice) {
        list_.filter(filter, choice);
        // Its button is off now.
        if (mode_.command != Command::toggleMark)
            mode_ = {};
        displayFromTheTop();
        grid_->takeKeys();
    };
    const platform::Database& database = list_.table().database();
    switch (filter.need) {
    case FilterNeed::categoriesAndPreRegistered:
        return setup::pickCategoryFilter(
            this, database, {this, [start](const setup::CategoryFilter& picked) {
                                 start({.categories = picked.categories, .nomesPreinscrits = picked.nomesPreinscrits});
                             }});
    case FilterNeed::categories:
        return setup::pickCategories(this, database, list_.categories(),
            {this, [start](const common::CategorySet& picked) { start({.categories = picked}); }});
    case FilterNeed::provinces:
        return setup::pickProvinces(this, database, list_.table().name(),
            {this, [start](const QStringList& picked) { start({.provinces = picked}); }});
    default:
        start({.rider = filter.needsRider() ? *grid_->current() : ListedRider()});
    }
}

void FormLlistatMaster::endFilter()
{
    list_.endFilter();
    display();
    takeKeys();
}

}
