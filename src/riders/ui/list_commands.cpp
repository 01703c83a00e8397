#include "common/race_folder.h"
#include "platform/numbers.h"
#include "printing/texts.h"
#include "racedata/categories.h"
#include "racedata/event_race.h"
#include "racedata/identities.h"
#include "racedata/texts.h"
#include "riders/texts.h"
#include "riders/ui/form_entrada_dades.h"
#include "riders/ui/form_llistat_master.h"
#include "riders/ui/list_grid.h"
#include "riders/ui/pick_club.h"
#include "riders/ui/pick_rider.h"
#include "riders/ui/quick_entry_panel.h"
#include "riders/ui/sanction.h"
#include "setup/texts.h"
#include "setup/ui/pick_categories.h"
#include "setup/ui/pick_provinces.h"

#include <QInputDialog>

/// What the rider list does with riders one by one.
namespace riders {

using platform::Reply;
using racedata::Rider;

namespace {

constexpr int highestBib = 9999;

/// "12 - VIDAL ROCA, Oriol"
QString named(const Rider& rider)
{
    return QString("%1 - %2, %3")
        .arg(rider.dorsal)
        .arg(QString(rider.cognom1 + u' ' + rider.cognom2).trimmed(), rider.nom);
}

}

void FormLlistatMaster::useMaster(const racedata::MasterChoice& master)
{
    master_ = master;
    const RiderTable general(masters_);
    entry_ = std::make_unique<QuickEntry>(sharedRace(), RiderTable(master, masters_), general);
    entry_->setPart(list_->categories(), list_->race().numCursa);
    // Where riders share bibs, and in stage races, the organiser gives them.
    const bool shared = common::rules::bibsAreShared.holdsFor(list_->setting().kind);
    const bool organiser = shared || list_->setting().record.tipusCompeticio == "VOLTES";
    const BibSource source = organiser ? BibSource::organiser : BibSource::master;
    entry_->setBibSource(source);
    keys_->setBibSource(source, !shared);
    display();
    keys_->takeKeys();
}

void FormLlistatMaster::follow(const EntryStep& step)
{
    tellFindings(step);
    if (step.rider)
        display(step.rider);
    if (step.asksForBib)
        changeBib(step.rider, stored(step.rider).dorsal);

    using Next = EntryStep::Next;
    switch (step.next) {
    case Next::nothing:
        keys_->setText({});
        keys_->takeKeys();
        return;
    case Next::pickRider:
        pickRider(this, step.inGeneral ? entry_->general() : entry_->master(), step.riders,
            Reply<std::optional<PickedRider>>(this,
                [this](const std::optional<PickedRider>& picked) {
                    act([&] { follow(entry_->picked(picked ? std::optional(picked->rider) : std::nullopt)); });
                }),
            entry_->general());
        return;
    case Next::pickClub:
        pickClub(this, {entry_->master(), {}, entry_->general()}, step.clubs,
            Reply<std::optional<FoundClub>>(this,
                [this](const std::optional<FoundClub>& club) { act([&] { follow(entry_->pickedClub(club)); }); }));
        return;
    case Next::newRider:
        EntryRequest request;
        request.dorsal = step.dorsal;
        request.sought = step.sought;
        openForm(request);
    }
}

void FormLlistatMaster::tellFindings(const EntryStep& step)
{
    QStringList said;
    for (const racedata::Finding& finding : step.findings) {
        if (step.isThere && &finding == &step.findings.front()) {
            using platform::Answer;
            if (platform::agrees(this,
                    {text::jaEstaInscritVolsMarcarCom, finding.message, finding.title, {Answer::yes, Answer::no}}))
                posa(list_->table(), stored(step.rider), "preinscrito", QString("X"));
        } else if (finding.field == racedata::Field::sancio) {
            platform::tell(this, finding.message);
        } else {
            said.append(finding.message);
        }
    }
    say(said.join('\n'));
}

void FormLlistatMaster::openForm(const EntryRequest& request)
{
    EntryRequest whole = request;
    whole.categories = list_->categories();
    whole.numCursa = list_->race().numCursa.value_or(0);
    if (whole.id == 0 && whole.dorsal == 0)
        whole.dorsal = nextPlace(list_->table().database(), list_->table().name(), rules()).dorsal;
    std::vector<int> others;
    if (whole.id)
        for (const ListRow& rider : list_->rows())
            others.push_back(rider->id);
    open(new FormEntradaDades(list_->table(), installation_, whole,
        Reply<int>(this,
            [this](int rider) {
                changed(rider);
                if (keys_) {
                    keys_->setText({});
                    keys_->takeKeys();
                }
            }),
        this, std::move(others)));
}

void FormLlistatMaster::choose(const ListRow& rider)
{
    if (!rider)
        return;
    act([&] {
        if (marksSanctions_)
            setSanction();
        else if (keys_ && keys_->isEnabled() && keys_->by() != EntryBy::corredor)
            follow(entry_->enterClub(keys_->by(), {rider->club, rider->publicitat}));
        else if (pressed_)
            doWith(*pressed_);
        else if (mark_) {
            commuta(list_->table(), *mark_, rider->id, int(list_->races().size()) - 1);
            riderChanged(rider->id);
        } else
            doWith(Command::editRider);
    });
}

void FormLlistatMaster::press(Command command, bool pressed)
{
    mark_ = nullptr;
    pressed_ = pressed ? std::optional(command) : std::nullopt;
    if (command == Command::changeTransponder && pressed)
        list_->setView({ColumnSet::transponders, list_->view().identity, list_->view().team});
    display();
    if (pressed || command == Command::newRider)
        act([&] { doWith(command); });
}

void FormLlistatMaster::doWith(Command command)
{
    const ListRow rider = grid_->current();
    if (command == Command::newRider)
        return newRider();
    if (!rider)
        return;
    switch (command) {
    case Command::editRider: {
        EntryRequest request;
        request.id = rider->id;
        return openForm(request);
    }
    case Command::deleteRiders:
        return deleteRiders();
    case Command::changeBib: {
        const int next = nextPlace(list_->table().database(), list_->table().name(), rules()).dorsal;
        return changeBib(rider->id, rider->dorsal ? rider->dorsal : next);
    }
    case Command::changeCategory:
        return changeCategory(false);
    case Command::changeTransponder:
        return changeTransponder();
    default:
        return;
    }
}

void FormLlistatMaster::newRider()
{
    openForm({});
}

void FormLlistatMaster::deleteRiders()
{
    std::vector<Rider> riders;
    for (const ListRow& rider : grid_->selected())
        riders.push_back(stored(rider->id));
    if (riders.empty())
        return;
    const QString about = QString("%1 ( %2 ) %3")
                              .arg(text::elCorredorDorsal.trimmed(), named(riders.front()),
                                  text::seraBorratDefinitivamentBaseDadesGeneral.trimmed());
    const bool one = riders.size() == 1;
    if (!agrees(one ? text::seraBorratDefinitivamentBaseDadesGeneral : text::compteContinuesBorrarasTotsCorredors,
            text::borrarCorredors, one ? about : QString()))
        return;
    // The rider behind takes their place.
    const int row = grid_->currentRow();
    act([&] {
        const QStringList unreached = esborraCorredors(list_->table(), riders);
        changed();
        grid_->goTo(std::min(row, int(list_->rows().size()) - 1));
        say(unreached.join('\n'));
    });
}

void FormLlistatMaster::changeBib(int id, int proposed)
{
    const Rider rider = stored(id);
    const bool checked = list_->setting().record.dorsalsRepetits == 0;
    const QString about = text::canviarElDorsalAlCorredor.trimmed() + u' ' + named(rider) + "  " + rider.categoria;
    QString fault;
    for (;;) {
        const auto typed = platform::askForText(this,
            {text::canviarElDorsalAlCorredor, QString::number(proposed), text::canviarDorsalValors09999.trimmed(),
                fault.isEmpty() ? about : fault + "\n\n" + about});
        if (!typed || typed->trimmed().isEmpty())
            return;
        const auto bib = platform::parseWhole(*typed);
        if (!bib || *bib > highestBib) {
            fault = text::canviarDorsalValors09999.trimmed();
            continue;
        }
        if (*bib == rider.dorsal)
            return;
        Rider changed_ = rider;
        changed_.dorsal = *bib;
        const auto taken = checked
            ? comprovaDorsalRepetit(list_->table().database(), list_->table().name(), changed_, rules())
            : std::nullopt;
        if (!taken) {
            posa(list_->table(), rider, "dorsal", *bib);
            return riderChanged(id);
        }
        fault = taken->message;
        proposed = taken->dorsalLliure;
    }
}

void FormLlistatMaster::changeTransponder()
{
    const Rider rider = stored(current_);
    const auto typed = platform::askForText(this,
        {text::cambiarNumeroDeTransponderAlCorredor, rider.nTransponder, text::cambiarNumeroDeTransponder.trimmed(),
            text::cambiarNumeroDeTransponderAlCorredor.trimmed() + u' ' + named(rider) + "  " + rider.categoria});
    if (!typed || typed->trimmed().isEmpty() || *typed == rider.nTransponder)
        return;
    posa(list_->table(), rider, "nTransponder", racedata::tidied(typed->trimmed()));
    riderChanged(rider.id);
}

void FormLlistatMaster::changeCategory(bool ofAll)
{
    const Rider rider = stored(current_);
    const auto& asked = ofAll ? text::canviarPerCategories : text::canviarLaCategoriaDelCorredorSeleccionat;
    setup::pickCategory(this, list_->table().database(),
        {asked.trimmed(), QString("( %1 )").arg(named(rider)), rider.categoria},
        Reply<racedata::Category>(this, [this, rider, ofAll](const racedata::Category& category) {
            act([&] {
                if (ofAll)
                    list_->table().store([&](platform::Transaction& transaction) {
                        racedata::canviaCategoria(
                            transaction, list_->table().name(), rider.categoria, category.categoria);
                    });
                else
                    posa(list_->table(), rider, "categoria", category.categoria);
                changed(rider.id);
            });
        }));
}

void FormLlistatMaster::changeClubs(ClubChange change, const QString& text)
{
    const bool asksForName = change == ClubChange::nom || change == ClubChange::publicitat;
    std::optional<RiderTable> ofSeries;
    if (!asksForName && list_->setting().isInSeries())
        ofSeries = RiderTable(racedata::masterNamed(race(), "Master_Challenge"), masters_);
    ClubSearch search{ClubSearch::By::club, text, list_->categories()};
    if (change == ClubChange::publicitat)
        search.by = ClubSearch::By::publicitat;
    if (change == ClubChange::fusio)
        search.by = ClubSearch::By::onlyClub;
    changeClub(this, change, {list_->table(), ofSeries, {}}, search, Reply<>(this, [this] { changed(); }));
}

void FormLlistatMaster::setSanction()
{
    editSanction(this, stored(current_),
        Reply<std::optional<QDate>>(this, [this, id = current_](const std::optional<QDate>& end) {
            act([&] {
                list_->table().store([&](platform::Transaction& transaction) {
                    const Rider rider = stored(id);
                    racedata::posaSancio(transaction, list_->table().name(),
                        rider.DNI.trimmed().isEmpty() ? racedata::Condition::rider(id)
                                                      : racedata::Condition::equal("DNI", rider.DNI),
                        end);
                });
                changed(id);
            });
        }));
}

void FormLlistatMaster::chooseRace(int number)
{
    list_->showRace(number);
    entryIsOpen_ = entryIsOpen_ || number > 0;
    // Finish entry and classification follow the type of the race in work.
    if (number > 0 && common::rules::withSeveralRaces.holdsFor(list_->setting().kind.category))
        race().changeRecord(
            [&](common::RegistreCursa& record) { racedata::posaTipusCursa(record, installation_, number); });
    entry_->setPart(list_->categories(), list_->race().numCursa);
    display();
    if (entryIsOpen_)
        keys_->takeKeys();
}

void FormLlistatMaster::search(const ListSearch& search)
{
    const QString question = text::busquedaPelCamp.trimmed() + " \"" + search.caption.caption() + '"'
        + text::collocaPrimerRegistreTrobiPortiCadena.trimmed();
    const auto typed
        = platform::askForText(this, {text::busquedaPelCamp, {}, text::quadreDeBusqueda.trimmed(), question});
    if (!typed || typed->trimmed().isEmpty())
        return;
    const auto row = list_->search(search, *typed);
    if (row)
        display(list_->rows()[size_t(*row)]->id);
    else
        say(text::corredorNoTrobat.trimmed());
    grid_->setFocus();
}

void FormLlistatMaster::startFilter(const ListFilter& filter)
{
    FilterChoice choice;
    if (const ListRow rider = grid_->current())
        choice.rider = *rider;
    const auto start = [this, &filter](const FilterChoice& chosen) {
        list_->filter(filter, chosen);
        display();
    };
    const auto& database = list_->table().database();
    if (filter.need == FilterNeed::categoriesAndPreRegistered) {
        setup::pickCategoryFilter(
            this, database, Reply<setup::CategoryFilter>(this, [start](const setup::CategoryFilter& picked) {
                FilterChoice chosen;
                chosen.categories = picked.categories;
                chosen.nomesPreinscrits = picked.nomesPreinscrits;
                start(chosen);
            }));
    } else if (filter.need == FilterNeed::categories) {
        setup::pickCategories(this, database, list_->categories(),
            Reply<common::CategorySet>(this, [start](const common::CategorySet& categories) {
                FilterChoice chosen;
                chosen.categories = categories;
                start(chosen);
            }));
    } else if (filter.need == FilterNeed::provinces) {
        setup::pickProvinces(
            this, database, list_->table().name(), Reply<QStringList>(this, [start](const QStringList& provinces) {
                FilterChoice chosen;
                chosen.provinces = provinces;
                start(chosen);
            }));
    } else {
        start(choice);
    }
}

void FormLlistatMaster::endFilter()
{
    list_->endFilter();
    display();
    if (keys_)
        keys_->takeKeys();
}

}
