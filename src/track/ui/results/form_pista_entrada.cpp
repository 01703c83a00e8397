#include "track/ui/results/form_pista_entrada.h"

#include "common/ui/form_reglaments.h"
#include "common/ui/typed_ahead.h"
#include "mtb/texts.h"
#include "platform/failure.h"
#include "platform/text/numbers.h"
#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/controls/figure.h"
#include "racedata/texts.h"
#include "results/texts.h"
#include "road/texts.h"
#include "screens/texts.h"
#include "setup/texts.h"
#include "setup/ui/scales/datos_puntos.h"
#include "sprints/texts.h"
#include "track/meeting/general_classification.h"
#include "track/reports/result_lists.h"
#include "track/results/arrivals.h"
#include "track/texts.h"
#include "track/ui/event_sheet.h"
#include "track/ui/report_menus.h"
#include "track/ui/results/entry_panel.h"
#include "track/ui/results/general_panel.h"
#include "track/ui/results/result_columns.h"
#include "track/ui/results/result_dialogs.h"
#include "track/ui/rider_columns.h"

#include <QApplication>
#include <QHeaderView>
#include <QKeyEvent>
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

FormPistaEntrada::FormPistaEntrada(
    std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed, QWidget* opener)
    : JobWindow("FormPistaEntrada", race, std::move(closed), opener)
    , meeting_(race)
    , handOver_(*this, book_,
          [this](HandOver::Back where) {
              attempt([&] { classifyAndShow(where == HandOver::Back::toEntry ? View::entry : View::classification); });
          })
    , screens_(*this,
          [this] {
              return screens::HandOff::of(
                  this->race(), screens::ofTrackEvent(meeting_.event().clau, book_.rules().points));
          })
    , waiting_(columns::waiting<Entrant>())
{
    addMenus();
    addToolBar();
    layOut();
    addButtons();
    connectLists();
    resize(1340, 720);
    attempt([this] { showEventAfter(View::entry, [this] { book_.chooseEvent(meeting_.provaActual()); }); });
}

// ---- Layout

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
    for (const Command& way : handOver_.commands())
        ways->addWidget(commands().button(way.when(in(View::entry))));
    event_->rows()->addLayout(ways);

    auto* waiting = new QGroupBox(text::notArrivedYet);
    (new QVBoxLayout(waiting))->addWidget(platform::withTip(text::clicEntrarTempsDobleClicAgafar, list_));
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
    std::vector<Command> menus = reportMenus(*this, race().installation().folders(),
        {{captionsOf(text::listOfEvent), shown(Layout::normal)}, {captionsOf(text::listOfEventUci), shown(Layout::uci)},
            {captionsOf(text::listOfAllEvents), all(Layout::normal), ofEvents},
            {captionsOf(text::listOfAllEventsUci), all(Layout::uci), ofEvents},
            {captionsOf(text::listOfMeeting), [this] { return meetingReport(meeting_); }, ofEvents}});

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
    const auto onRow = [this](View view, int index, const QString& caption, Command::Work work) {
        return Command(platform::indexed("Command2", index), caption, std::move(work)).when([=, this] {
            return modeVista_ == view && current();
        });
    };
    const auto corrects = [this](ResultPart part) {
        return [=, this] {
            const auto& parts = meeting_.discipline().corrected;
            return std::find(parts.begin(), parts.end(), part) != parts.end();
        };
    };
    const auto correction = [&](ResultPart part, const QString& caption) {
        return onRow(View::entry, int(part), caption, [=, this] {
            entry_.correct(current()->id, part);
            displayEntry();
        }).when(corrects(part));
    };
    const auto insert = [this] {
        entry_.insertAt(grid_->currentRow() + 1);
        displayEntry();
    };
    const auto takeAway = [this](Entrants& all, Entrant& rider) { esborraResultat(all, rider, meeting_.discipline()); };

    commands().addToolBar("Toolbar1",
        {
            onRow(View::entry, 0, text::insertar, insert),
            correction(ResultPart::time, text::canviarTemps),
            correction(ResultPart::laps, text::canviarVoltes),
            correction(ResultPart::points, text::changeEventPoints),
            onRow(View::entry, 4, text::exaequo, [this] { changeCurrent(commutaExequoArribada); })
                .when(corrects(ResultPart::arrival))
                .withTip(text::deadHeatTip),
            onRow(View::entry, 5, text::borrar, [=, this] { changeCurrent(takeAway); }),
            Command::separator(),
            onRow(View::classification, 11, text::furtherPoints, [this] { giveAdditionalPoints(); }),
            onRow(View::classification, 12, text::clearingAdditionalPoints, [this] { clearAdditionalPoints(); }),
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
    on(grid_, &platform::Grid::currentRowChanged, this, [this] { commands().refresh(); });
    for (QWidget* control : std::initializer_list<QWidget*>{grid_, list_, menuBar()})
        control->installEventFilter(this);
    on(list_, &platform::Grid::clicked, this, [this](const QModelIndex& cell) {
        if (boxes_->isTypingBib())
            return;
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

// ---- What is seen

Command::Condition FormPistaEntrada::in(View view) const
{
    return [this, view] { return modeVista_ == view; };
}

const Entrant* FormPistaEntrada::current() const
{
    return rows_.at(grid_->currentRow());
}

void FormPistaEntrada::showEventAfter(View view, const std::function<void()>& work)
{
    const auto display = [&] {
        modeVista_ = view;
        const Discipline& discipline = meeting_.discipline();
        rows_.show({});
        rows_.setColumns(view == View::entry ? arrivalColumns(discipline, book_.group())
                                             : classificationColumns(discipline, book_.group()));
        entry_.begin();
        boxes_->takeEvent();
        displayRows();
        takeView();
    };
    try {
        work();
    } catch (const platform::Failure&) {
        display();
        refresh(common::Change::finishes);
        throw;
    }
    display();
    if (const QString missing = whatIsMissing(race(), meeting_.event()); !missing.isEmpty())
        say(missing);
}

void FormPistaEntrada::classifyAndShow(View view)
{
    showEventAfter(view, [this] { book_.classify(); });
}

void FormPistaEntrada::decideBy(const racedata::PointsRules& rules)
{
    QStringList replaced;
    showEventAfter(modeVista_, [&] { replaced = book_.decideBy(rules); });
    if (!replaced.isEmpty())
        say(text::pointsWorkedOutAnew.with(replaced.join("; ")));
}

void FormPistaEntrada::showGeneral(const Group* group)
{
    QStringList cleared, remarks;
    if (group) {
        book_.chooseGroup(*group);
        general_->display(*group, classificaGrup(meeting_, *group, book_.scorers()));
    } else {
        const GeneralTotal total = sumaPuntsPista(meeting_, book_.scorers());
        general_->display(generalTotal(), total.ranked);
        for (const Group* each : total.cleared)
            cleared.append(each->word());
    }
    modeVista_ = group ? View::group : View::total;
    takeView();
    if (!cleared.isEmpty())
        remarks.append(text::clearedGroupsAddNothing.with(cleared.join(", ")));
    for (const TrackEvent& event : meeting_.events())
        if (const QString missing = whatIsMissing(race(), event);
            !missing.isEmpty() && (!group || group->scoresIn(event)))
            remarks.append(missing);
    say(remarks.join(u'\n'));
}

void FormPistaEntrada::takeView()
{
    const bool enters = modeVista_ == View::entry;
    const platform::Text& job = enters ? text::ordreEntradaCorredorsHaProva
        : showsEvent()                 ? text::classificacioDelsCorredorsHaLaProva
                                       : text::clasificacioGeneralDeLaReunio;
    setTitle(race().record().titolCursa, job);
    mode_->setText(enters ? text::viewOfEntry : showsEvent() ? text::viewOfClassification : text::viewOfGeneral);
    groups_->setCurrentIndex(int(book_.group().index));
    scores_->setText(book_.group().scoresIn(meeting_.event()) ? text::eventScores : text::eventDoesNotScore);

    boxes_->setVisible(enters);
    list_->setEnabled(enters);
    grid_->setVisible(showsEvent());
    side_->setVisible(showsEvent());
    general_->setVisible(!showsEvent());
    displayCount();
    if (enters)
        boxes_->display();
    else if (showsEvent())
        grid_->setFocus();
    else
        general_->takeFocus();
    commands().refresh();
}

void FormPistaEntrada::refresh(common::Changes)
{
    book_.read();
    displayRows();
    screens_.resultEntered();
}

/// A new finisher becomes the current row; otherwise the rider stays it, or his row where he has gone.
void FormPistaEntrada::displayRows()
{
    const Entrants before = rows_.entries();
    const int wasCurrent = current() ? current()->id : 0;
    const int oldRow = grid_->currentRow();
    rows_.show(modeVista_ == View::entry ? book_.inOrderOfArrival() : book_.classified());
    waiting_.show(carregaPendents(book_.entrants(), meeting_.discipline()));
    displayCount();

    const Entrants& now = rows_.entries();
    const auto isNew = [&](const Entrant& rider) {
        return std::none_of(before.begin(), before.end(), [&](const Entrant& old) { return old.id == rider.id; });
    };
    const auto wanted = now.size() == before.size() + 1
        ? std::find_if(now.begin(), now.end(), isNew)
        : std::find_if(now.begin(), now.end(), [&](const Entrant& rider) { return rider.id == wasCurrent; });
    if (!now.empty())
        grid_->goTo(wanted != now.end() ? int(wanted - now.begin()) : std::clamp(oldRow, 0, int(now.size()) - 1));
}

void FormPistaEntrada::displayCount()
{
    count_->setValue(showsEvent() ? rows_.rowCount() : general_->count());
}

void FormPistaEntrada::displayEntry()
{
    // The oldest explains those that follow from it; the newest is what has just happened.
    QStringList refusals = entry_.refusals();
    if (refusals.size() > 2)
        refusals = {refusals.first(), "…", refusals.last()};
    boxes_->display();
    say(refusals.join("  ·  "), boxes_->awaitedBox());
    commands().refresh();
}

// ---- Commands

void FormPistaEntrada::changeCurrent(const std::function<void(Entrants&, Entrant&)>& work)
{
    entry_.rest();
    boxes_->display();
    book_.change(current()->id, work);
}

void FormPistaEntrada::giveAdditionalPoints()
{
    const Entrant rider = *current();
    const QString answer = platform::askForText(this,
        {text::askAdditionalPoints, {}, text::askAdditionalPointsTitle, text::askAdditionalPoints.with(rider.dorsal)})
                               .value_or(QString())
                               .trimmed();
    if (answer.isEmpty())
        return;
    const std::optional<double> points = platform::parseDecimal(answer);
    if (!points)
        throw platform::Failure(text::notLapsOrPoints.with(answer));
    book_.giveAdditionalPoints(rider.id, *points);
}

void FormPistaEntrada::clearAdditionalPoints()
{
    if (platform::confirmsLoss(this, text::clearAdditionalQuestion, text::clearingAdditionalPoints))
        book_.clearAdditionalPoints();
}

void FormPistaEntrada::clearPoints()
{
    const platform::Text& question = showsEvent() ? text::clearEventPointsQuestion : text::clearGroupPointsQuestion;
    if (!platform::confirmsLoss(this, question, text::clearingPoints))
        return;
    if (showsEvent())
        return book_.clearPoints();
    esborraPuntsGrup(race(), book_.group());
    general_->rank();
}

void FormPistaEntrada::clearEvent()
{
    const QString question = meeting_.event().clau + "\n\n" + text::estaOpcioBorraraTotesDadesProba;
    bool isAgreed = false;
    QString begun;
    QString typed;
    {
        // Whoever types on has not read the question: his Enter says no, and what he typed is the next entry.
        const common::TypedAhead keys(begun, [&](const QString& digits) {
            typed = digits;
            if (QWidget* box = QApplication::activeModalWidget())
                box->close();
        });
        isAgreed = platform::confirmsLoss(this, text::estaOpcioBorraraTotesDadesProba, text::borratUnaProba, question);
    }
    if (!typed.isEmpty()) {
        entry_.enter(typed);
        displayEntry();
    } else if (isAgreed) {
        showEventAfter(View::entry, [this] { book_.clearEvent(); });
    }
}

void FormPistaEntrada::editScale()
{
    const auto done = [this](const std::optional<setup::ScaleSheet>& stored) {
        if (stored)
            classifyAndShow(modeVista_);
    };
    const TrackEvent& event = meeting_.event();
    open(new setup::Datos_Puntos(setup::eventScaleTask(race(), event.clau, event.titol), {this, done}, this));
}

// ---- Keys

bool FormPistaEntrada::eventFilter(QObject*, QEvent* event)
{
    return event->type() == QEvent::KeyPress && typeOn(static_cast<QKeyEvent*>(event));
}

bool FormPistaEntrada::typeOn(QKeyEvent* key)
{
    const bool isFigure = common::isFigure(*key);
    const bool goesOn = modeVista_ == View::entry && !qobject_cast<QLineEdit*>(focusWidget())
        && (isFigure || (platform::isEnter(*key) && boxes_->isTypingBib()));
    if (goesOn)
        boxes_->typeOn(key);
    return goesOn;
}

void FormPistaEntrada::keyPressEvent(QKeyEvent* event)
{
    if (typeOn(event))
        return;
    // Among the boxes it is the entry that leads on.
    if (!platform::isEnter(*event) || !boxes_->isBox(focusWidget()))
        JobWindow::keyPressEvent(event);
}

/// Back to the bib box, and no further: Esc is pressed in haste.
void FormPistaEntrada::leave()
{
    if (modeVista_ != View::entry) {
        attempt([this] { classifyAndShow(View::entry); });
        return;
    }
    entry_.cancel();
    displayEntry();
}

bool FormPistaEntrada::mayClose()
{
    event_->storeCaption();
    return true;
}

}
