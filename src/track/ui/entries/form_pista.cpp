#include "track/ui/entries/form_pista.h"

#include "common/texts.h"
#include "common/values/names.h"
#include "platform/failure.h"
#include "platform/text/numbers.h"
#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/controls/figure.h"
#include "racedata/texts.h"
#include "racedata/track/event_entries.h"
#include "riders/texts.h"
#include "riders/ui/entry/pick_rider.h"
#include "tools/texts.h"
#include "track/reports/entry_lists.h"
#include "track/texts.h"
#include "track/ui/event_sheet.h"
#include "track/ui/report_menus.h"
#include "track/ui/rider_columns.h"

#include <QHeaderView>
#include <QKeyEvent>
#include <QVBoxLayout>

namespace track {

using platform::as;
using platform::Command;
using platform::on;

namespace {

/// What a click on each column's title sorts by; the cup mark, in front of them, sorts nothing.
constexpr EntryBook::Order orders[]
    = {EntryBook::Order::dorsal, EntryBook::Order::name, EntryBook::Order::category, EntryBook::Order::sponsor};

QString wordsFor(const EntryBook::Unpaired& unpaired)
{
    return QString("%1 (%2): %3. %4")
        .arg(text::dorsalsSenseParella, unpaired.event, platform::textsOf(unpaired.bibs).join(", "),
            text::nombreCorredorsTeSerParellExisteixen.trimmed());
}

}

FormPista::FormPista(std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed, QWidget* opener)
    : JobWindow("FormPista", race, std::move(closed), opener)
    , meeting_(race)
    , entered_({columns::cup<Entrant>(), columns::bib<Entrant>(), columns::name<Entrant>(),
          columns::category<Entrant>(), columns::sponsor<Entrant>()})
    , others_(columns::waiting<Standing>())
{
    setTitle(race->record().titolCursa, text::inscripcioDeLaProvaPista);
    layOut();
    addCommands();
    connectLists();
    resize(1280, 720);
    attempt([this] { chooseEvent(meeting_.provaActual()); });
    keepSaying([this] { return refusals().told().join("  ·  "); });
}

void FormPista::layOut()
{
    auto* work = new QVBoxLayout;
    work->setSpacing(8);
    work->addWidget(entrySheet());
    work->addWidget(as("large", grid_), 1);
    grid_->setRows(&entered_);

    auto* waiting = new QGroupBox(text::notInTheEvent);
    (new QVBoxLayout(waiting))->addWidget(platform::withTip(text::doubleClickEnters, list_));
    list_->setRows(&others_);
    list_->horizontalHeader()->hide();
    auto* side = new QVBoxLayout;
    side->addWidget(event_ = new EventSheet(*this, meeting_, [this](int index) { chooseEvent(index); }));
    side->addWidget(waiting, 1);
    waiting->setFixedWidth(event_->width());

    auto* both = new QHBoxLayout;
    both->setSpacing(16);
    both->addLayout(work, 1);
    both->addLayout(side);
    body()->addLayout(both, 1);
}

QWidget* FormPista::entrySheet()
{
    sheet_ = new QGroupBox;
    box_ = as("big", new platform::EntryBox("Text1", platform::EntryKind::text, 25));
    box_->setFixedWidth(300);
    on(box_, &platform::EntryBox::entered, this, [this] { enterTyped(); });

    auto* bibs = new QVBoxLayout;
    bibs->setSpacing(2);
    for (const bool own : {false, true})
        bibs->addWidget(commands().radioButton(Command(platform::indexed("Option1", own),
            own ? text::dorsalsDeLaProva : text::dorsalsInscripcio,
            [this, own] { ownBibs_ = own; }).ticked([this, own] { return ownBibs_ == own; })));

    auto* row = new QHBoxLayout;
    row->setSpacing(16);
    row->addWidget(box_);
    row->addLayout(bibs);
    row->addStretch();
    row->addWidget(count_ = new platform::Figure("Label3", text::corredorsInscritsHaLaProva));
    auto* rows = new QVBoxLayout(sheet_);
    rows->addLayout(row);
    rows->addWidget(takeMessageLine());
    return sheet_;
}

void FormPista::addCommands()
{
    const auto list = [this](const platform::Text& caption, Layout layout, bool ofAll) {
        return ReportEntry{[caption](printing::Output) -> QString { return caption; },
            [=, this] {
                return ofAll ? allEntryLists(meeting_, layout) : entryList(meeting_, book_.entered(), layout);
            }};
    };
    std::vector<Command> menus = reportMenus(*this, race().installation().folders(),
        {list(text::eventEntryList, Layout::normal, false), list(text::eventEntryListUci, Layout::uci, false),
            list(text::allEntryLists, Layout::normal, true), list(text::allEntryListsUci, Layout::uci, true)});

    const auto hasRider = [this] { return current() != nullptr; };
    const auto remove
        = [&](const QString& name) { return Command(name, text::borrar, [this] { removeCurrent(); }).when(hasRider); };
    const auto renumber = [&](const QString& name) {
        return Command(name, text::changeEventBib, [this] {
            cambiaDorsalPista(Entrant(*current()), current()->dorsal);
        }).when(hasRider);
    };
    menus.push_back(Command::menu("modif", text::modificar, {remove("modif1(0)"), renumber("modif1(1)")}));
    menus.push_back(Command::menu("menuOpcions", text::opcions, officeTools(*this, race().installation(), 5)));
    commands().setMenus(menus);
    commands().setContextMenu(grid_, "modif");

    addButton(remove("Command2(0)"), Role::danger);
    addButton(renumber("Command2(1)"), Role::aside);
    addButton(Command("Command1", text::sortida.caption(), [this] { close(); }));
    addButton(Command("Command3", text::trackResults,
                  [this] {
                      goesToResults_ = true;
                      goOnWith({common::Job::trackResults});
                      goesToResults_ = false;
                  }),
        Role::main);
}

void FormPista::connectLists()
{
    on(list_, &platform::Grid::chosen, this, [this](int row) {
        const Standing rider = *others_.at(row);
        attemptEntry(rider.dorsal, [&] { enter(rider.DNI, rider.dorsal); });
    });
    on(grid_, &platform::Grid::currentRowChanged, this, [this] { commands().refresh(); });
    grid_->horizontalHeader()->setSectionsClickable(true);
    on(grid_->horizontalHeader(), &QHeaderView::sectionClicked, this, [this](int column) {
        if (column > 0)
            book_.sortBy(orders[column - 1]);
        display();
    });
}

void FormPista::chooseEvent(int index)
{
    meeting_.choose(index);
    book_.sortBy(EntryBook::Order::dorsal);
    const bool isMadison = meeting_.discipline() == Discipline::Name::madison;
    sheet_->setTitle(text::entraDorsalCognoms + (isMadison ? "  ·  " + text::pairSharesBib : QString()));
    entered_.show({});
    others_.show({});
    box_->setFocus();
    refresh(common::Change::riders);
}

void FormPista::refresh(common::Changes)
{
    book_.read();
    display();
}

void FormPista::display(const QString& DNI)
{
    const QString wanted = DNI.isEmpty() && current() ? current()->DNI : DNI;
    const int before = std::max(grid_->currentRow(), 0);
    const Entrants& riders = book_.entered();
    entered_.show(riders);
    others_.show(book_.others());
    count_->setValue(int(riders.size()));

    const auto found = std::find_if(riders.begin(), riders.end(), [&](const Entrant& e) { return e.DNI == wanted; });
    if (!riders.empty())
        grid_->goTo(found != riders.end() ? int(found - riders.begin()) : std::min(before, int(riders.size()) - 1));
}

void FormPista::attemptEntry(int dorsal, const std::function<void()>& work)
{
    attempt([&] {
        refusals().settle(dorsal);
        try {
            work();
        } catch (const platform::Failure& failure) {
            refusals().add(dorsal, text::aboutBib.with(dorsal, failure.message().trimmed()));
        }
    });
}

void FormPista::enterTyped()
{
    const QString typed = box_->text().trimmed();
    box_->clear();
    if (const int dorsal = int(platform::leadingNumber(typed.left(9))); dorsal > 0)
        return enterBib(dorsal);
    if (typed.isEmpty())
        return;
    platform::Window& picker = riders::pickRider(this, riders::RiderTable(sharedRace()), {.text = typed},
        {this, [this](const std::optional<riders::PickedRider>& picked) {
             underPicker_.reset();
             if (picked)
                 attemptEntry(picked->rider.dorsal, [&] { enter(picked->rider.DNI, picked->rider.dorsal); });
             enterWaiting();
         }});
    underPicker_ = std::make_unique<common::TypedAhead>(
        begun_,
        [this, &picker](const QString& next) {
            waiting_.append(next);
            picker.say(text::ridersWait.with(int(waiting_.size()), waiting_.join(", ")));
        },
        common::TypedAhead::Riders::byLicence);
}

void FormPista::enterBib(int dorsal)
{
    attemptEntry(dorsal, [&] {
        const QString DNI = book_.registeredAs(dorsal);
        const QStringList others = book_.alsoRegisteredAs(dorsal, DNI);
        enter(DNI, dorsal);
        if (!others.isEmpty())
            refusals().add(dorsal, text::aboutBib.with(dorsal, text::alsoWornBy.with(others.join("; "))));
    });
}

void FormPista::enterWaiting()
{
    while (!underPicker_ && !waiting_.isEmpty()) {
        box_->setText(waiting_.takeFirst());
        enterTyped();
    }
    if (!underPicker_)
        box_->insert(std::exchange(begun_, {}));
}

void FormPista::enter(const QString& DNI, int dorsal)
{
    box_->setFocus();
    const std::optional<int> proposed = book_.enter(DNI, dorsal, ownBibs_);
    display(DNI);
    if (proposed)
        cambiaDorsalPista(Entrant(*current()), *proposed);
}

void FormPista::cambiaDorsalPista(const Entrant& rider, int proposed)
{
    const QString question
        = QString("%1  %2  %3").arg(text::canviarElDorsalAlCorredor, common::fullName(rider), rider.categoria);
    QString objection;
    while (const auto answer = platform::askForText(this,
               {text::canviarElDorsalAlCorredor, QString::number(proposed), text::canviarDorsalValors09999,
                   objection + question})) {
        const std::optional<int> dorsal = platform::parseWhole(*answer);
        if (!dorsal || *dorsal > racedata::highestBib) {
            objection = text::canviarDorsalValors09999 + "\n\n";
        } else if (const Entrant* holder = book_.holderOf(*dorsal, rider.DNI)) {
            objection = QString("%1 %2 (%3) %4\n\n")
                            .arg(text::elCorredorAmbDorsal.trimmed(), QString::number(*dorsal),
                                common::fullName(*holder), text::teMateixDorsalCanviaDosNo.trimmed());
            proposed = book_.freeBibFrom(*dorsal).value_or(rider.dorsal);
        } else {
            say(book_.changeBib(rider.DNI, *dorsal));
            break;
        }
    }
    display(rider.DNI);
    box_->setFocus();
}

void FormPista::removeCurrent()
{
    const Entrant rider = *current();
    const racedata::TrackEvent& event = meeting_.event();
    const bool losesResult = racedata::hasEventResult(race().database(), event.clau, rider.DNI);
    const platform::Text& question = losesResult ? text::eventResultsGo : text::seraBorratEstasSegur;
    QString shown = QString("%1  (  %2  -  %3  ) %4")
                        .arg(text::elCorredorDorsal, QString::number(rider.dorsal), common::fullName(rider),
                            text::seraBorratEstasSegur);
    if (losesResult)
        shown += "\n\n" + text::eventResultsGo.with(event.titol);
    const bool agrees = platform::confirmsLoss(this, question, text::borrarCorredors, shown);
    box_->setFocus();
    if (!agrees)
        return;
    const QString remark = book_.remove(rider.DNI);
    display();
    say(remark);
}

void FormPista::keyPressEvent(QKeyEvent* event)
{
    if (event->key() == Qt::Key_Delete && grid_->hasFocus() && current())
        attempt([this] { removeCurrent(); });
    else if (!platform::isEnter(*event) || focusWidget() != box_) // the next rider is typed in the same box
        JobWindow::keyPressEvent(event);
}

void FormPista::leave()
{
    if (box_->text().isEmpty() && refusals().reasons().isEmpty() && !complains()) {
        close();
        return;
    }
    refusals().clear();
    say({});
    box_->clear();
}

/// Only the Madison on show keeps the operator here: the partner in another one may not be known yet.
bool FormPista::mayClose()
{
    QStringList remarks;
    try {
        event_->storeCaption();
        for (const EntryBook::Unpaired& unpaired : book_.close()) {
            if (unpaired.event == meeting_.event().clau && !goesToResults_) {
                say(wordsFor(unpaired));
                return false;
            }
            remarks.append(wordsFor(unpaired));
        }
    } catch (const platform::Failure& failure) {
        remarks.append(failure.message());
    }
    if (!remarks.isEmpty())
        platform::tell(this, remarks.join(u'\n'));
    return true;
}

}
