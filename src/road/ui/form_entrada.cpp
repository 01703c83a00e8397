#include "road/ui/form_entrada.h"

#include "common/stored_names.h"
#include "common/ui/leave_unstored.h"
#include "common/ui/race_buttons.h"
#include "common/ui/typed_ahead.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/text/dotted.h"
#include "platform/texts.h"
#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/boxes/entry_box.h"
#include "platform/ui/operator/documents.h"
#include "printing/texts.h"
#include "racedata/event_race.h"
#include "racedata/texts.h"
#include "results/ui/diploma/diploma_window.h"
#include "riders/texts.h"
#include "riders/ui/entry/form_entrada_dades.h"
#include "road/entry_prompts.h"
#include "road/kind_rules.h"
#include "road/texts.h"
#include "road/ui/arrival_grid.h"
#include "road/ui/entry_panel.h"
#include "road/ui/imports/import_commands.h"
#include "road/ui/refusal_sound.h"
#include "road/ui/side_panels.h"
#include "screens/texts.h"
#include "setup/race/damaged_files.h"

#include <QApplication>
#include <QClipboard>
#include <QGridLayout>
#include <QKeyEvent>
#include <QMenuBar>
#include <QPushButton>
#include <QScopedValueRollback>
#include <QScreen>
#include <QStatusBar>
#include <QToolBar>

#include <ranges>

namespace road {

using common::Job;
using platform::Command;
using platform::on;

namespace {

/// "Entrada dades arribada (2 cursa)"; the table has captions for six races.
QString captionOfRace(int number)
{
    return text::entradaDadesArribada6Cursa.trimmed().replace(u'6', QString::number(number));
}

const struct {
    int index;
    Job job;
    platform::Text caption;
    platform::Text tip;
} jobButtons[] = {
    {4, Job::none, text::sortida, text::sortirMenuPrincipalCreaCopiaSeguretat},
    {1, Job::raceData, text::raceSettings, text::entrarModulDadesCursa},
    {2, Job::registrations, text::inscripcio, text::entrarAlModulInscripcio},
    {3, Job::classifications, text::classificacions, text::entrarAlModulClassificacions},
};

}

FormEntrada::FormEntrada(std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed, QWidget* opener)
    : JobWindow("FormEntrada", std::move(race), std::move(closed), opener)
    , screens_(*this,
          [this] {
              // All riders together are nobody's race: then it is the first.
              return screens::HandOff::of(
                  this->race(), screens::asOnPaper(this->race()), std::max(entry_->book().number(), 1));
          })
    , desk_{this, sharedRace(), [this]() -> FinishEntry& { return *entry_; }, [this](const auto& work) { act(work); },
          [this](bool narrow) { setNarrow(narrow); }, &screens_, Command("Check1", text::diploma, [this] {
              printsDiplomas_ = !printsDiplomas_;
          }).ticked([this] { return printsDiplomas_; }).withTip(text::permetImprimirDiplomaClassificatsFent)}
{
    start(raceToEnter(this->race()));
    layOut();
    connectPanels();
    display();
    say(setup::damagedFiles(this->race()).join(u' '));
    resize(1280, 720);
}

void FormEntrada::start(int number)
{
    Official official;
    official.agrees = [this](const EntryDoubt& doubt) {
        if (isUnseen_)
            return false;
        soundRefusal();
        // Whoever types on has not read the question: his Enter says no, and what he typed is the next entry.
        const common::TypedAhead keys(begunUnseen_, [this](const QString& digits) {
            typedUnderQuestion_.append(digits);
            if (QWidget* question = QApplication::activeModalWidget())
                question->close();
        });
        return typedUnderQuestion_.isEmpty() && platform::confirms(this, doubt.text, doubt.title, doubt.shown);
    };
    official.edits = [this](const racedata::Finisher& rider) {
        riders::EntryRequest request;
        request.id = rider.id;
        request.numCursa = entry_->book().number();
        request.categories = entry_->book().arrivals().race().categories;
        // Its row stays the current one, whatever was corrected.
        const platform::Reply<int> closed(this, [this](int) { display(); });
        open(new riders::FormEntradaDades(
            riders::RiderTable(sharedRace()), race().installation(), request, closed, this));
    };
    entry_ = std::make_unique<FinishEntry>(sharedRace(), number, std::move(official));
}

void FormEntrada::layOut()
{
    commands().setMenus(finishMenus(desk_));
    QToolBar* tools = commands().addToolBar("Toolbar1", finishTools(desk_));
    keys_ = new EntryPanel(takeMessageLine());
    grid_ = new ArrivalGrid;
    limit_ = new LimitPanel;
    waiting_ = new WaitingList;

    auto* columns = new QHBoxLayout;
    columns->setSpacing(16);
    auto* arrivals = new QVBoxLayout;
    arrivals->setSpacing(8);
    arrivals->addWidget(keys_);
    lists_ = new QHBoxLayout;
    lists_->addWidget(grid_, 1);
    arrivals->addLayout(lists_, 1);
    columns->addLayout(arrivals, 1);

    side_ = new QVBoxLayout;
    side_->setSpacing(8);
    side_->addWidget(limit_);
    onTheRoad_ = new QGroupBox(text::notArrivedYet.trimmed());
    auto* waitingSheet = new QVBoxLayout(onTheRoad_);
    waitingSheet->setContentsMargins(12, 8, 12, 12);
    waitingSheet->addWidget(waiting_);
    side_->addWidget(onTheRoad_, 1);
    columns->addLayout(side_);
    body()->addLayout(columns, 1);

    onlyWide_ = {menuBar(), tools, statusBar(), limit_, findChild<QWidget*>("band")};
    addStrip();
    addToBand(commands().button(sprintsOrHeats(desk_))); // the toolbar has no room left for it
    addRaceButtons();
    addJobButtons();
}

void FormEntrada::addRaceButtons()
{
    races_ = new common::RaceButtons("Command5");
    addToBand(races_);
    offerRaces();
    on(races_, &common::RaceButtons::chosen, this, [this](int number) { act([&] { chooseRace(number); }); });
}

void FormEntrada::offerRaces()
{
    // The ninth race has no words of its own.
    const QStringList tips = {text::totsElsCorredors, text::nomesCorredorsPrimeraCursa, text::nomesCorredorsSegonaCursa,
        text::nomesCorredorsTerceraCursa, text::nomesCorredorsQuartaCursa, text::nomesCorredorsCinquenaCursa,
        text::nomesCorredorsSisenaCursa, text::solsCorredoresSeptimaCursa, text::solsCorredoresOctavaCursa};
    // Races with types of their own are never entered together.
    const int first = rules::racesHaveOwnTypes.holdsFor(race().kind().category) ? 1 : 0;
    races_->offer(first, racedata::racesOf(race().record(), race().kind()), tips.mid(first));
    races_->setCurrent(entry_->book().number());
}

/// Below the side panels, so that the arrivals have the whole height.
void FormEntrada::addJobButtons()
{
    auto* grid = new QGridLayout;
    side_->addLayout(grid);
    for (int place = 0; const auto& each : jobButtons) {
        const Command leave(platform::indexed("Command2", each.index), each.caption.caption(),
            [this, job = each.job] { leaveTo(job); });
        QPushButton* button = commands().button(leave.withTip(each.tip));
        if (each.job == Job::classifications)
            platform::as("main", button);
        grid->addWidget(button, place / 2, place % 2);
        ++place;
        onlyWide_.push_back(button);
    }
}

void FormEntrada::addStrip()
{
    strip_ = new QWidget;
    auto* column = new QVBoxLayout(strip_);
    column->setContentsMargins({});
    for (const Command& command : {removeFromStrip(desk_),
             Command("Command13(0)", text::classificacions, [this] { leaveTo(Job::classifications); }),
             Command("Command13(2)", text::wideWindow, [this] { act([this] { setNarrow(false); }); })})
        column->addWidget(commands().button(command));
    strip_->hide();
    body()->addWidget(strip_);
}

void FormEntrada::connectPanels()
{
    on(keys_, &EntryPanel::entered, this,
        [this](FinishBox box, const QString& typed) { act([&] { entry_->enter(box, typed); }); });
    on(keys_, &EntryPanel::dorsalTaken, this, [this] { act([&] { entry_->goToDorsal(); }); });
    platform::EntryBox* bibBox = keys_->boxOf(FinishBox::dorsal);
    bibBox->setContextMenuPolicy(Qt::CustomContextMenu);
    on(bibBox, &QWidget::customContextMenuRequested, this, [this] { importByDorsal(desk_); });
    on(keys_, &EntryPanel::tiesChosen, this, [this](bool ties) { act([&] { entry_->setEntersTies(ties); }); });
    on(keys_, &EntryPanel::timesChosen, this, [this](bool times) { act([&] { entry_->setEntersTimes(times); }); });
    on(grid_, &ArrivalGrid::selected, this, [this](int row) {
        begunUnseen_ = begunBib();
        act([&] { entry_->select(row); });
        // For whoever works out times in another program meanwhile.
        QApplication::clipboard()->setText(entry_->boxes().temps);
    });
    on(grid_, &QTableView::clicked, this, [this](const QModelIndex& cell) {
        if (entry_->asksForValues() || isDoneWithClick())
            act([&] { entry_->choose(cell.row()); });
    });
    on(grid_, &ArrivalGrid::enterPressed, this,
        [this](int row) { act([&] { entry_->isPressed(entry_->mode()) ? entry_->choose(row) : entry_->cancel(); }); });
    on(grid_, &ArrivalGrid::chosen, this, [this](int row) { chooseRow(row); });
    on(grid_, &ArrivalGrid::deletePressed, this, [this] { act([&] { entry_->doOnce(EntryMode::remove); }); });
    on(waiting_, &WaitingList::picked, this, [this](int dorsal) { act([&] { entry_->pick(dorsal); }); });
    on(waiting_, &WaitingList::pickedTwice, this, [this] { act([&] { entry_->pickAgain(); }); });
    on(limit_, &LimitPanel::percentEntered, this, [this](std::optional<double> percent) {
        act([&] {
            if (percent)
                entry_->book().setPercent(*percent);
            entry_->goToDorsal();
        });
        limit_->display(*entry_); // once the box has lost the focus
    });
    on(keys_, &EntryPanel::searched, this, [this](const QString& dorsal) { act([&] { entry_->search(dorsal); }); });
    commands().setContextMenu(grid_, editMenu);
    grid_->installEventFilter(this);
    waiting_->installEventFilter(this);
}

bool FormEntrada::eventFilter(QObject* list, QEvent* event)
{
    const bool isKey = (list == grid_ || list == waiting_) && event->type() == QEvent::KeyPress;
    const auto* key = isKey ? static_cast<QKeyEvent*>(event) : nullptr;
    if (!key || !common::isFigure(*key))
        return JobWindow::eventFilter(list, event);
    begunUnseen_ = begunBib() + key->text();
    act([&] { entry_->awaitDorsal(); });
    return true;
}

void FormEntrada::changeEvent(QEvent* event)
{
    JobWindow::changeEvent(event);
    // Whatever was in front of it: the next bib replaces the last one.
    if (event->type() == QEvent::ActivationChange && isActiveWindow() && entry_ && begunBib().isEmpty())
        keys_->boxOf(FinishBox::dorsal)->selectAll();
}

QString FormEntrada::begunBib() const
{
    const QString shown = keys_->boxOf(FinishBox::dorsal)->text();
    return shown == entry_->boxes().dorsal ? QString() : shown;
}

void FormEntrada::act(const std::function<void()>& work)
{
    entry_->quiet();
    acting_ = true;
    const bool failed = !attempt(work);
    acting_ = false;
    // A failure that the entry has not noted as a refusal is in the line now.
    const QString failure = failed && entry_->problem().isEmpty() ? said() : QString();
    const bool isRefused = failed || !entry_->problem().isEmpty();
    display();
    // Without a message, what the work has reported stays in the line.
    if (const QString message = QString(messageOf(*entry_) + "  " + failure).trimmed(); !message.isEmpty())
        say(message, isRefused ? keys_->boxOf(entry_->boxes().focus) : nullptr);
    if (isRefused)
        soundRefusal();
    const QString begun = std::exchange(begunUnseen_, {});
    for (const QString& typed : std::exchange(typedUnderQuestion_, {})) {
        // Another question would open over the keys that are still coming: what is doubtful is refused, and named.
        const QScopedValueRollback unseen(isUnseen_, true);
        act([&] { entry_->enterUnseen(typed); });
    }
    if (!begun.isEmpty())
        keys_->boxOf(FinishBox::dorsal)->setText(begun);
}

void FormEntrada::refresh(common::Changes what)
{
    // Opening the list may put its numbers in order.
    if (!entry_)
        return;
    entry_->refresh();
    if (what & common::Change::settings)
        offerRaces();
    if (what & (common::Change::finishes | common::Change::riders) && screens_.isOpen())
        screens_.resultEntered();
    // What is being typed meanwhile stays, and so does the focus.
    if (!acting_) {
        displayLists();
        displayTitle();
    }
}

void FormEntrada::display()
{
    displayTitle();
    displayLists();
    races_->setCurrent(entry_->book().number());
    displayBoxes();
}

void FormEntrada::displayTitle()
{
    const common::RegistreCursa& record = race().record();
    const int number = entry_->book().number();
    QStringList detail = {entry_->showsWithdrawn() ? text::corredorsRetirats.caption()
            : number                               ? captionOfRace(number)
                                                   : text::entradaDadesArribada1474.caption()};
    detail << (number ? record.grup(number).titol : record.categoriaCursa);
    if (const double kilometres = racedata::kmOfRace(record, race().kind(), number); kilometres > 0)
        detail << QLocale().toString(kilometres) + u' ' + text::kms.trimmed();
    setTitle(record.titolCursa, platform::dotted(detail));
    const auto limit = entry_->book().limit();
    setBandNote(limit ? text::limitAt.with(limit->text()) : QString());
}

void FormEntrada::displayLists()
{
    grid_->display(*entry_);
    waiting_->display(*entry_);
    limit_->display(*entry_);
    const auto counts = entry_->book().counts();
    keys_->showCount(counts.arrived, counts.registered);
    const auto count
        = [](const platform::Text& what, int number) { return what.caption() + QString(" %1").arg(number); };
    setStatus({prompt(*entry_), count(text::arribats, counts.arrived), count(text::retirats, counts.withdrawn),
                  count(text::falten, counts.missing), count(text::inscrits1513, counts.registered)},
        0);
}

void FormEntrada::displayBoxes()
{
    keys_->display(*entry_);
    const FinishBox focus = entry_->boxes().focus;
    if (focus == FinishBox::list) {
        grid_->setFocus();
        return;
    }
    platform::EntryBox* box = keys_->boxOf(focus);
    box->setFocus();
    // A digit begins a new time by itself, and Backspace corrects the one that is proposed.
    if (focus == FinishBox::temps)
        box->end(false);
    else
        box->selectAll();
}

bool FormEntrada::isDoneWithClick() const
{
    const bool needsNoValue = entry_->mode() == EntryMode::tie || entry_->mode() == EntryMode::remove;
    return needsNoValue && !printsDiplomas_;
}

void FormEntrada::chooseRow(int row)
{
    if (isDoneWithClick())
        return; // the first of the two clicks has done it
    if (!printsDiplomas_)
        return act([&] { entry_->choose(row); });
    const racedata::Finisher& rider = *entry_->rows().at(size_t(row));
    const auto field = entry_->book().raceOf(rider.dorsal).riders()
        | std::views::transform([](const auto& row) -> const racedata::Finisher& { return *row; });
    open(new results::Diploma(race(), results::diplomaOf(entry_->book().kind(), field, rider), this));
}

void FormEntrada::chooseRace(int number)
{
    entry_->endWithoutHundredths();
    if (rules::racesHaveOwnTypes.holdsFor(race().kind().category))
        race().changeRecord(
            [&](common::RegistreCursa& record) { racedata::posaTipusCursa(record, race().installation(), number); });
    const bool asksForTimes = entry_->entersTimes() || entry_->entersTies();
    start(number);
    entry_->setEntersTimes(asksForTimes); // as the official has left it in the race before
    race().cursaTriada = number;
    if (screens_.isOpen())
        screens_.goOnToNextRace();
}

void FormEntrada::keyPressEvent(QKeyEvent* event)
{
    // A choice or the menu bar has no use for figures; whoever types on without looking means the box.
    platform::EntryBox* box = keys_->boxOf(entry_->boxes().focus);
    if (box && !box->hasFocus() && common::isFigure(*event)) {
        box->setFocus();
        QCoreApplication::sendEvent(box, event);
        return;
    }
    // The entry itself says where Enter leads.
    if (!platform::isEnter(*event) || qobject_cast<QPushButton*>(focusWidget()))
        JobWindow::keyPressEvent(event);
}

void FormEntrada::leave()
{
    act([&] { entry_->cancel(); });
}

void FormEntrada::leaveTo(Job job)
{
    goesOn_ = job != Job::none;
    goOnWith({job, {.dorsal = entry_->notRegistered()}});
    goesOn_ = false;
}

bool FormEntrada::mayClose()
{
    const platform::Text* question = &text::leaveUnstored;
    try {
        entry_->endWithoutHundredths();
        question = &text::leaveUncounted;
        entry_->book().close(!goesOn_);
        return true;
    } catch (const platform::Failure& failure) {
        // Another computer may have deleted or replaced the race, and the arrivals with it. Where the folder around it
        // is away too, only the drive is.
        const bool isDeleted
            = !platform::exists(race().file(files::raceRecord)) && platform::exists(race().folderAround());
        if (isDeleted || failure.message() == text::databaseMoved.with(race().file(files::raceDatabase)))
            question = &text::leaveUnstored;
        return common::leavesUnstored(this, failure.message(), *question);
    }
}

void FormEntrada::setNarrow(bool narrow)
{
    if (narrow)
        wideGeometry_ = geometry();
    for (QWidget* widget : onlyWide_)
        widget->setVisible(!narrow);
    strip_->setVisible(narrow);
    keys_->setNarrow(narrow);
    grid_->setNarrow(narrow);
    // The two lists stand side by side below the boxes.
    (narrow ? lists_ : side_)->insertWidget(1, onTheRoad_, 1);
    waiting_->setColumnHidden(1, narrow);
    display();
    if (!narrow) {
        setGeometry(wideGeometry_);
        return;
    }
    // How narrow it can be is known once all panels have been laid out anew.
    for (QWidget* panel : {static_cast<QWidget*>(keys_), onTheRoad_})
        for (QWidget* around = panel; around != this; around = around->parentWidget()) {
            around->layout()->activate();
            around->updateGeometry();
        }
    layout()->activate();
    const QRect screen = this->screen()->availableGeometry();
    const int width = minimumSizeHint().width();
    setGeometry(screen.right() - width + 1, screen.top(), width, screen.height());
}

}
