#include "track/ui/tournament/form_velocidad.h"

#include "capture/texts.h"
#include "common/ui/leave_unstored.h"
#include "common/ui/small_programs.h"
#include "common/values/names.h"
#include "platform/failure.h"
#include "platform/text/numbers.h"
#include "platform/ui/boxes/choice_box.h"
#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/controls/figure.h"
#include "printing/ui/send_listing.h"
#include "riders/texts.h"
#include "road/texts.h"
#include "setup/texts.h"
#include "timetrial/texts.h"
#include "track/texts.h"
#include "track/tournament/round_remarks.h"
#include "track/ui/tournament/heat_panel.h"
#include "track/ui/tournament/keirin_panel.h"
#include "track/ui/tournament/match_panel.h"
#include "track/ui/tournament/special_series_dialog.h"

#include <QApplication>
#include <QGridLayout>
#include <QKeyEvent>
#include <QScopeGuard>
#include <QScrollArea>
#include <QStandardItemModel>

namespace track {

using platform::as;
using platform::Command;
using platform::Emphasis;
using platform::Figure;
using platform::named;
using platform::on;
using racedata::Entrant;
using Stage = Tournament::Stage;

FormVelocidad::FormVelocidad(std::shared_ptr<common::Race> race, const QString& event, const QString& caption,
    platform::Reply<> done, QWidget* opener)
    : SideWindow("FormVelocidad", std::move(race), std::move(done), opener)
    , tournament_(sharedRace(), event)
    , event_(event)
    , heading_(tournament_.isKeirin() || tournament_.isPursuit() ? caption : text::sprintSeriesOf.with(caption))
    , rows_(columns())
    , area_(named(new QScrollArea, "Picture1"))
    , title_(new Figure("Label10", {}, Figure::Size::watched))
    , entered_(new Figure("Label27", text::tournamentEntered))
{
    setTitle(this->race().record().titolCursa, heading_);
    addToBand(title_);
    layOut();
    addButtons();
    showRound();
    on(&this->race(), &common::Race::changed, this, [this](common::Changes what) {
        if (what & common::Change::riders)
            followChanges();
    });
    every(std::chrono::seconds(1), [this] { followChanges(); });
    resize(1366, 720);
}

FormVelocidad::~FormVelocidad()
{
    qApp->disconnect(this);
    dropPanel();
}

std::vector<platform::Column<Entrant>> FormVelocidad::columns() const
{
    const auto number
        = [](int Entrant::*value) { return [value](const Entrant& rider) { return QString::number(rider.*value); }; };
    const auto place = [](const Entrant& rider) { return platform::numberOrNothing(rider.clasificacio); };
    std::vector<platform::Column<Entrant>> columns = {
        {text::tournamentTie, 1, Qt::AlignLeft, &Entrant::exequo},
        {text::clas, 3, Qt::AlignRight, place, Emphasis::bold},
        {text::dorsal, 4, Qt::AlignRight, number(&Entrant::dorsal)},
        {text::cognomsNom, 0, Qt::AlignLeft, common::fullName<Entrant>},
        {text::categoria, 6, Qt::AlignLeft, &Entrant::categoria, Emphasis::small},
        {text::tournamentMarks, tournament_.isPursuit() ? 6 : 12, Qt::AlignLeft, &Entrant::VictoriesVelo,
            Emphasis::small},
    };
    if (!tournament_.isKeirin())
        columns.push_back({text::temps, 11, Qt::AlignRight, &Entrant::temps, Emphasis::bold});
    if (tournament_.isPursuit())
        columns.push_back({text::tournamentLapped, 2, Qt::AlignRight, number(&Entrant::voltes), Emphasis::small});
    return columns;
}

void FormVelocidad::layOut()
{
    auto* sides = new QHBoxLayout;
    sides->setSpacing(16);
    body()->addLayout(sides, 1);
    auto* left = new QVBoxLayout;
    auto* right = new QVBoxLayout;
    sides->addLayout(left, 10);
    sides->addLayout(right, 11); // for the names of the formats

    area_->setWidgetResizable(true);
    area_->setFocusPolicy(Qt::NoFocus);
    left->addWidget(area_, 1);
    left->addWidget(takeMessageLine());
    on(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* focus) {
        if (focus && area_->isAncestorOf(focus) && focus != area_->widget())
            area_->ensureWidgetVisible(focus);
    });

    addTournamentSheet(right);
    auto* head = new QHBoxLayout;
    right->addLayout(head);
    head->addWidget(named(as("heading", new platform::Label(text::tournamentStandings)), "Label12"), 1);
    head->addWidget(entered_);
    head->addWidget(commands().button(
        Command("Command5", text::rozuzozizev, common::starter(common::SmallProgram::timeCalculator))));
    auto* grid = as("large", new platform::Grid("DataGrid1"));
    grid->setRows(&rows_);
    right->addWidget(grid, 1);
}

void FormVelocidad::addTournamentSheet(QBoxLayout* into)
{
    auto* column = new QVBoxLayout;
    sheet(into, text::tournamentSheet)->addLayout(column, 0, 0);
    auto* row = new QHBoxLayout;
    if (tournament_.isKeirin()) {
        keirin_ = new KeirinPanel(*this, tournament_, [this] { showRound(); });
        column->addWidget(keirin_);
        column->addLayout(row);
        row->addStretch();
    } else {
        column->addLayout(row);
        formats_ = new platform::ChoiceBox("Option1");
        formats_->setPlaceholderText(text::chooseFormat);
        formats_->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
        for (int format = 1; format <= int(formats().size()); ++format)
            formats_->addItem(captionOfFormat(format));
        on(formats_, &QComboBox::activated, this, [this](int index) {
            formats_->setCurrentIndex(tournament_.state().formatTorneig - 1);
            chooseFormat(index + 1);
        });
        row->addWidget(formats_, 1);
        const platform::Reply<int, int> special(this, [this](int first, int riders) {
            attempt([&] { beginAnew(text::dropsRounds, [&] { tournament_.startSpecialSeries(first, riders); }); });
        });
        row->addWidget(commands().button(Command("Command6", text::specialSeries, [this, special] {
            open(new SpecialSeriesDialog(special, this));
        }).shownWhen([this] { return !tournament_.isPursuit(); })));
        addPhases(column);
    }
    row->addWidget(as("danger",
        commands().button(Command("Command2(1)", text::restartTournament, [this] { restart(); })
                              .withTip(text::restartTournamentTip)
                              .when([this] { return tournament_.canRestart(); }))));
}

void FormVelocidad::addPhases(QBoxLayout* into)
{
    const auto goToFinals = [this] {
        if (panel_->storeTyped() && tournament_.stage() == Stage::choosingPhases)
            goToNext([this] { return tournament_.goToFinals(); }, text::dropsFinals);
    };
    into->addWidget(commands().button(Command("Option4(0)", text::pursuitTwoPhases, goToFinals).shownWhen([this] {
        return tournament_.stage() == Stage::choosingPhases;
    })));
}

void FormVelocidad::addButtons()
{
    const auto hasRound = [this] { return panel_ != nullptr; };
    addButton(Command("Command1", text::leaveTournament, [this] { close(); }));
    addButton(Command("Command2(2)", text::printRoundStart, [this] { print(RoundSheet::start); }).when(hasRound));
    addButton(Command("Command2(3)", text::printRoundResult, [this] { print(RoundSheet::results); }).when(hasRound));
    addButton(
        Command("Command2(0)", text::closeRound, [this] { closeRound(); }).withTip(text::closeRoundTip).when([this] {
            return tournament_.canClose();
        }),
        Role::main);
}

QString FormVelocidad::captionOfFormat(int format) const
{
    if (tournament_.isPursuit() && format == qualifyingFormat)
        return qualifyingPlan(int(tournament_.riders().size())).title;
    return formats()[size_t(format - 1)].caption;
}

/// Fills the panel while no format is chosen.
QWidget* FormVelocidad::formatList()
{
    auto* list = new QWidget;
    auto* column = new QVBoxLayout(list);
    column->addWidget(as("heading", new platform::Label(text::chooseFormat)));
    for (int format = 1; format <= int(formats().size()); ++format) {
        auto* button = named(as("job", new platform::Button(captionOfFormat(format))), "Option1", format - 1);
        button->setEnabled(tournament_.offers(format));
        on(button, &QPushButton::clicked, this, [this, format] { chooseFormat(format); });
        column->addWidget(button);
    }
    column->addStretch();
    return list;
}

void FormVelocidad::goOn(const std::function<void()>& step)
{
    const auto show = qScopeGuard([this] { showRound(); });
    step();
}

void FormVelocidad::beginAnew(const platform::Text& question, const std::function<void()>& step)
{
    if (!tournament_.hasRounds() || platform::confirmsLoss(this, question, text::restartTournament))
        goOn(step);
}

void FormVelocidad::goToNext(const std::function<bool()>& step, const platform::Text& question, const QString& words)
{
    goOn([&] {
        if (!step() && platform::confirmsLoss(this, question, {}, words)) {
            tournament_.dropLaterRounds();
            step();
        }
    });
}

void FormVelocidad::restart()
{
    const platform::Text& question = keirin_ ? text::keepsFirstRound
        : tournament_.isBehindQualifying()   ? text::keepsFinals
                                             : text::keepsRounds;
    beginAnew(question, [this] { tournament_.restart(); });
}

void FormVelocidad::chooseFormat(int format)
{
    const auto choose = [&] { tournament_.chooseFormat(format); };
    const platform::Text& question = tournament_.keepsRounds(format) ? text::keepsRounds : text::dropsRounds;
    attempt([&] { tournament_.goesOnFromQualifying() ? goOn(choose) : beginAnew(question, choose); });
}

/// Its boxes must not reach another round. It is deleted later, as the click that has led here may be one on it.
void FormVelocidad::dropPanel()
{
    panel_ = nullptr;
    QWidget* old = area_->widget();
    if (!old)
        return;
    for (QObject* control : old->findChildren<QObject*>())
        control->blockSignals(true);
    area_->takeWidget();
    connect(this, &QObject::destroyed, old, [old] { delete old; });
    old->deleteLater();
}

void FormVelocidad::showRound()
{
    const Stage stage = tournament_.stage();
    const Round& round = tournament_.round();
    dropPanel();
    if (!round.matches.empty())
        panel_ = new MatchPanel(*this, tournament_, [this] { rows_.show(tournament_.riders()); });
    else if (!round.lines.empty())
        panel_ = new HeatPanel(*this, tournament_);
    area_->setWidget(panel_ ? panel_ : stage == Stage::choosingFormat ? formatList() : new QWidget);

    const int number = std::max(1, round.plan.code.number);
    title_->setCaption(keirin_ || stage == Stage::choosingFormat ? QString() : text::roundNumber.with(number));
    title_->setValue(stage == Stage::composingHeats ? text::keirinRound.with(number) : round.plan.title);
    rows_.show(tournament_.riders());
    entered_->setValue(int(tournament_.riders().size()));
    if (formats_)
        offerFormats();
    if (keirin_)
        keirin_->setVisible(tournament_.canCompose());

    if (panel_)
        panel_->display();
    if (stage == Stage::composingHeats)
        keirin_->begin();
    commands().refresh();
    if (panel_)
        panel_->takeFocus();
    tellStage(stage);
    // Keys that are typed on must reach neither a time that is stored nor the chooser of formats.
    if (stage == Stage::choosingPhases || stage == Stage::over)
        findChild<QWidget*>(stage == Stage::over ? "Command1" : "Option4(0)")->setFocus();
}

void FormVelocidad::offerFormats()
{
    auto* model = qobject_cast<QStandardItemModel*>(formats_->model());
    for (int format = 1; format <= formats_->count(); ++format)
        model->item(format - 1)->setEnabled(tournament_.offers(format));
    formats_->setCurrentIndex(tournament_.isSpecial() ? -1 : tournament_.state().formatTorneig - 1);
}

void FormVelocidad::tellStage(Stage stage)
{
    const QString untimed = platform::textsOf(lostWithoutTime(tournament_)).join(", ");
    if (stage == Stage::over) {
        const std::vector<int> bibs = withoutPlace(tournament_);
        report(text::tournamentOver,
            {bibs.empty() ? QString() : text::ridersWithoutPlace.with(platform::textsOf(bibs).join(", ")),
                untimed.isEmpty() ? QString() : text::finalistsWithoutTime.with(untimed, text::restartTournament)});
    } else if (!untimed.isEmpty()) {
        say(text::losersWithoutTime.with(untimed, text::closeRound));
    } else if (const QString remark = remarkOnRiders(tournament_); !remark.isEmpty()) {
        say(remark);
    } else if (stage == Stage::riding && !tournament_.round().hasRiders()) {
        report(text::roundWithoutRiders);
    }
}

void FormVelocidad::followChanges()
{
    // Whoever is typing or answers a question has what he does refused where it no longer fits.
    const QWidget* front = QApplication::activeModalWidget();
    const auto* typed = qobject_cast<QLineEdit*>(focusWidget());
    if ((front && front != this) || (typed && typed->isModified()))
        return;
    const QString focus = focusWidget() ? focusWidget()->objectName() : QString();
    const QString round = tournament_.round().plan.code.text();
    if (!tournament_.follow())
        return;
    showRound();
    // What is typed next is meant for the same box, and for no other round.
    auto* same = tournament_.round().plan.code.text() == round ? findChild<QWidget*>(focus) : this;
    if (same && !focus.isEmpty())
        same->setFocus();
}

void FormVelocidad::closeRound()
{
    if (panel_ && !panel_->storeTyped())
        return;
    if (const auto undecided = tournament_.undecided())
        return panel_->refuse(undecided->row, undecided->problem);
    if (const auto left = tournament_.withoutTime();
        left && !platform::confirmsLoss(this, text::withdrawsWithoutTime, {}, left->problem))
        return panel_->refuse(left->row, left->problem);
    const int next = tournament_.round().plan.code.number + 1;
    goToNext([this] { return tournament_.closeRound(); }, text::dropsLaterRounds, text::dropsLaterRounds.with(next));
}

void FormVelocidad::print(RoundSheet sheet)
{
    if (!panel_->storeTyped())
        return;
    if (sheet == RoundSheet::start)
        tournament_.keepStartSheet();
    const Round& round = tournament_.round();
    const QStringList lines = tournament_.isKeirin()
        ? escriuFullKeirin(heading_, round, tournament_.state().faseKeirin, sheet)
        : escriuFullDuels(heading_, round, sheet);
    printing::sendListing(this, printing::Output::edit,
        {printing::ReportSubject::of(race()), heading_ + " - " + round.plan.title,
            event_ + round.plan.code.text() + ".txt", lines});
}

void FormVelocidad::keyPressEvent(QKeyEvent* event)
{
    // The panels say where Enter leads; after a refusal it leads nowhere. A tick wants Space or a click: the refusal of
    // an undecided match puts the focus on one, and an Enter too many would give the race away.
    const auto* button = qobject_cast<QPushButton*>(focusWidget());
    if (!platform::isEnter(*event) || (button && !button->isCheckable()))
        SideWindow::keyPressEvent(event);
}

bool FormVelocidad::mayClose()
{
    const bool isStored = (!panel_ || panel_->storeTyped())
        && (!tournament_.isCorrected() || attempt([this] { tournament_.closeRound(); }));
    return isStored || common::leavesUnstored(this, said());
}

}
