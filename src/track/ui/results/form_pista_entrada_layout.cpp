// What stands where in the window, its menus and its buttons.
#include "challenge/texts.h"
#include "common/texts.h"
#include "common/ui/form_reglaments.h"
#include "mtb/texts.h"
#include "platform/ui/controls/figure.h"
#include "results/texts.h"
#include "riders/texts.h"
#include "road/texts.h"
#include "screens/texts.h"
#include "setup/texts.h"
#include "tools/texts.h"
#include "track/reports/result_lists.h"
#include "track/texts.h"
#include "track/ui/event_sheet.h"
#include "track/ui/report_menus.h"
#include "track/ui/results/entry_panel.h"
#include "track/ui/results/form_pista_entrada.h"
#include "track/ui/results/general_panel.h"
#include "track/ui/results/result_dialogs.h"

#include <QHeaderView>
#include <QMenuBar>
#include <QVBoxLayout>

namespace track {

using platform::as;
using platform::Command;
using platform::named;
using platform::on;
using printing::Output;

namespace {

/// "Imprimir prova", "Editar prova", "Editar prova en Word"
std::function<QString(Output)> captionsOf(const platform::Text& list)
{
    return [list](Output output) {
        const platform::Text& form = output == Output::print ? text::printTrackList
            : output == Output::edit                         ? text::editTrackList
                                                             : text::trackListInWord;
        return form.with(QString(list));
    };
}

}

void FormPistaEntrada::layOut()
{
    addToBand(count_ = new platform::Figure("Label3", text::corredorsClassificats.caption()));
    addToBand(mode_ = named(as("heading", new QLabel), "Label8"));

    auto* work = new QVBoxLayout;
    work->setSpacing(4);
    work->addWidget(boxes_ = new EntryPanel(*this, meeting_, entry_, [this] { displayEntry(); }));
    work->addWidget(takeMessageLine());
    work->addWidget(as("large", grid_), 1);
    work->addWidget(general_ = new GeneralPanel(*this, book_, [this] { displayCount(); }), 1);
    grid_->setRows(&rows_);

    side_ = new QWidget;
    side_->setLayout(sideColumn());
    side_->setFixedWidth(event_->width());
    auto* both = new QHBoxLayout;
    both->setSpacing(16);
    both->addLayout(work, 1);
    both->addWidget(side_);
    body()->addLayout(both, 1);
}

QLayout* FormPistaEntrada::sideColumn()
{
    event_ = new EventSheet(*this, meeting_, [this](int index) {
        showEventAfter(modeVista_, [&] { book_.chooseEvent(index); });
        screens_.goOnTo(meeting_.event().titol);
    });

    QStringList words;
    for (const Group& group : groups())
        words.append(group.word());
    auto* scoring = new QHBoxLayout;
    scoring->addWidget(groups_ = new platform::ChoiceBox("Combo2", words), 1);
    scoring->addWidget(scores_ = named(as("caption", new QLabel), "scores"), 1);
    on(groups_, &QComboBox::activated, this, [this](int index) {
        attempt([&] { showEventAfter(modeVista_, [&] { book_.chooseGroup(groups()[size_t(index)]); }); });
    });
    event_->rows()->addLayout(scoring);

    const auto byCategory = [this] { return book_.scorers().byCategory; };
    event_->rows()->addWidget(commands().checkBox(Command("Check4", text::pointsByCategory, [=, this] {
        book_.scoreByCategory(!byCategory());
    }).ticked(byCategory)));
    auto* ways = new QHBoxLayout;
    for (Command way : handOver_.commands()) {
        way.run = [this, open = way.run] {
            boxes_->enterWhatStands();
            open();
        };
        ways->addWidget(commands().button(way.when(in(View::entry))));
    }
    event_->rows()->addLayout(ways);

    auto* waiting = new QGroupBox(text::notArrivedYet);
    (new QVBoxLayout(waiting))->addWidget(list_);
    list_->setRows(&waiting_);
    list_->horizontalHeader()->hide();
    waiting_.setLook([](const Entrant& rider) {
        return rider.retirat == racedata::Status::withdrawn ? platform::looks::out : platform::CellLook();
    });

    auto* column = new QVBoxLayout;
    column->setContentsMargins({});
    column->addWidget(event_);
    column->addWidget(waiting, 1);
    return column;
}

void FormPistaEntrada::addMenus()
{
    const auto ofEvents = [this] { return showsEvent(); };
    const auto shown = [this](Layout layout) {
        return [=, this] { return showsEvent() ? eventResults(meeting_, layout) : general_->report(layout); };
    };
    const auto all = [this](Layout layout) { return [=, this] { return allEventResults(meeting_, layout); }; };
    std::vector<ReportEntry> lists = {{captionsOf(text::listOfEvent), shown(Layout::normal)},
        {captionsOf(text::listOfEventUci), shown(Layout::uci)},
        {captionsOf(text::listOfAllEvents), all(Layout::normal), ofEvents},
        {captionsOf(text::listOfAllEventsUci), all(Layout::uci), ofEvents},
        {captionsOf(text::listOfMeeting), [this] { return meetingReport(meeting_); }, ofEvents}};
    for (ReportEntry& list : lists) {
        list.make = [this, make = std::move(list.make)] {
            boxes_->finishRider();
            return make();
        };
        list.mayGoOut = [this] { return mayGoOut(); };
    }
    std::vector<Command> menus = reportMenus(*this, race().installation().folders(), lists);

    std::vector<Command> options = {
        Command("Command5(0)", text::scaleOfEvent, [this] { editScale(); }).when([this] {
            return showsEvent() && book_.group().scoresIn(meeting_.event());
        }),
        Command("Command6", text::pointsTieBreaks,
            [this] {
                askForPointsRules(
                    this, book_.rules(), {this, [this](const racedata::PointsRules& rules) { decideBy(rules); }});
            })
            .when([this] { return modeVista_ == View::entry && meeting_.discipline().isRiddenForPoints(); }),
        Command("Command15", text::scoringEvents, [this] { showScoringEvents(this, meeting_, book_.group()); }),
        Command::separator(),
        Command("Command18", text::activarPantalla,
            [this] { screens_.open(screens::ScreenLink::Where::here, meeting_.event().titol); })
            .when(ofEvents),
        Command(
            "Command4", text::reglaments, [this] { open(new common::FormReglaments(race().installation(), this)); }),
    };
    for (const Command& tool : officeTools(*this, race().installation(), 6))
        options.push_back(tool);
    menus.push_back(Command::menu("menuOpcions", text::opcions, options));
    commands().setMenus(menus);
}

void FormPistaEntrada::addToolBar()
{
    // Works on the rider who was current, once the one at the boxes has all that was typed for him.
    const auto onRider = [this](View view, int index, const QString& caption, const std::function<void(int id)>& work) {
        return Command(platform::indexed("Command2", index), caption, [=, this] {
            const int id = current()->id;
            boxes_->finishRider();
            work(id);
        }).when([=, this] { return modeVista_ == view && current(); });
    };
    const auto corrects
        = [this](ResultPart part) { return [=, this] { return isAmong(part, meeting_.discipline().corrected); }; };
    const auto correction = [&](ResultPart part, const QString& caption) {
        return onRider(View::entry, int(part), caption, [=, this](int id) {
            entry_.correct(id, part);
            displayEntry();
        }).when(corrects(part));
    };
    const auto insert = [this](int id) {
        entry_.insertBefore(id);
        displayEntry();
    };

    commands().addToolBar("Toolbar1",
        {
            onRider(View::entry, 0, text::insertar, insert),
            correction(ResultPart::time, text::canviarTemps),
            correction(ResultPart::laps, text::canviarVoltes),
            correction(ResultPart::points, text::changeEventPoints),
            onRider(View::entry, 4, text::exaequo, [this](int id) { markTie(id); })
                .when(corrects(ResultPart::arrival))
                .withTip(text::deadHeatTip),
            onRider(View::entry, 5, text::borrar, [this](int id) { removeResult(id); }),
            Command::separator(),
            onRider(View::classification, 11, text::furtherPoints, [this](int) { giveAdditionalPoints(); }),
            onRider(View::classification, 12, text::clearingAdditionalPoints, [this](int) { clearAdditionalPoints(); }),
            Command("Command5(4)", text::clearingPoints, [this] { clearPoints(); }).when([this] {
                return modeVista_ == View::classification || modeVista_ == View::group;
            }),
        });
}

void FormPistaEntrada::addButtons()
{
    addButton(Command("Command14", text::borratUnaProba, [this] { clearEvent(); }).when(in(View::entry)), Role::danger);
    addButton(Command("Command1", text::sortida.caption(), [this] { close(); }));
    addButton(Command("Command5(2)", text::entryOfResults, [this] { classifyAndShow(View::entry); }));
    addButton(Command("Command5(3)", text::generalOfMeeting, [this] {
        askForGroup(this, book_.group(), {this, [this](const Group* group) { attempt([&] { showGeneral(group); }); }});
    }));
    addButton(
        Command("Command5(1)", text::classificacio, [this] { classifyAndShow(View::classification); }), Role::main);
}

void FormPistaEntrada::connectLists()
{
    const auto choose = [this] {
        if (const Entrant* rider = current())
            boxes_->choose(rider->id);
        commands().refresh();
    };
    on(grid_, &platform::Grid::currentRowChanged, this, choose);
    on(grid_, &platform::Grid::clicked, this, choose);
    for (QWidget* control : std::initializer_list<QWidget*>{grid_, list_, menuBar()})
        control->installEventFilter(this);
    on(list_, &platform::Grid::clicked, this, [this](const QModelIndex& cell) {
        if (boxes_->isTypingBib())
            return;
        boxes_->finishRider();
        if (entry_.box() != ResultPart::bib)
            entry_.rest();
        if (const Entrant* rider = waiting_.at(cell.row()))
            boxes_->offerBib(rider->dorsal);
    });
    on(list_, &platform::Grid::chosen, this, [this](int row) {
        if (attempt([&] { entry_.enterAtOnce(waiting_.at(row)->id); }))
            displayEntry();
    });
}

}
