#include "road/ui/form_entrada.h"

#include "platform/failure.h"
#include "platform/ui/entry_box.h"
#include "racedata/texts.h"
#include "riders/texts.h"
#include "riders/ui/entry/form_entrada_dades.h"
#include "road/kind_rules.h"
#include "road/texts.h"
#include "road/ui/arrival_grid.h"
#include "road/ui/entry_panel.h"
#include "road/ui/side_panels.h"
#include "screens/texts.h"
#include "setup/texts.h"

#include <QApplication>
#include <QButtonGroup>
#include <QClipboard>
#include <QGridLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QMenu>
#include <QMenuBar>
#include <QPushButton>
#include <QScreen>
#include <QStatusBar>
#include <QToolBar>

namespace road {

using common::Change;
using common::Job;
using platform::Answer;
using platform::as;
using platform::named;
using platform::on;

namespace {

/// "Entrada dades arribada (2 cursa)"; the table has captions for six races.
QString captionOfRace(int number)
{
    return text::entradaDadesArribada6Cursa.trimmed().replace(u'6', QString::number(number));
}

}

FormEntrada::FormEntrada(std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed, QWidget* opener)
    : JobWindow("FormEntrada", std::move(race), std::move(closed), opener)
{
    start(0);
    layOut();
    display();
    resize(1280, 720);
}

void FormEntrada::start(int number)
{
    Official official;
    official.agrees = [this](const EntryDoubt& doubt) {
        return platform::agrees(this, {doubt.text, doubt.shown, doubt.title.trimmed(), {Answer::ok, Answer::cancel}});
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
    buildMenus();
    buildToolbar();
    keys_ = new EntryPanel;
    grid_ = new ArrivalGrid;
    limit_ = new LimitPanel;
    waiting_ = new WaitingList;

    auto* columns = new QHBoxLayout;
    columns->setSpacing(16);
    auto* arrivals = new QVBoxLayout;
    arrivals->setSpacing(8);
    buildRaceButtons(arrivals);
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
    buildStrip(body());

    onlyWide_ = {menuBar(), tools_, statusBar(), limit_, findChild<QWidget*>("band")};
    const auto leaving
        = [this](int index, const platform::Text& caption, const platform::Text& tip, Role role, Job job) {
              auto* button = addButton(
                  QString("Command2(%1)").arg(index), caption.caption(), role, [this, job] { leaveTo(job); });
              button->setToolTip(tip.trimmed());
              button->setFocusPolicy(Qt::TabFocus);
              leadsTo(job, button);
              onlyWide_.push_back(button);
          };
    leaving(4, text::sortida, text::sortirMenuPrincipalCreaCopiaSeguretat, Role::quiet, Job::none);
    leaving(1, text::raceSettings, text::entrarModulDadesCursa, Role::quiet, Job::raceData);
    leaving(2, text::inscripcio, text::entrarAlModulInscripcio, Role::quiet, Job::registrations);
    leaving(3, text::classificacions, text::entrarAlModulClassificacions, Role::main, Job::classifications);

    for (int panel = 1; panel <= 5; ++panel) {
        status_.push_back(named(new QLabel, "StatusBar1", panel));
        status_.back()->setContentsMargins(10, 2, 10, 2);
        statusBar()->addWidget(status_.back(), panel == 1 ? 1 : 0);
    }

    on(keys_, &EntryPanel::entered, this,
        [this](FinishBox box, const QString& typed) { act([&] { entry_->enter(box, typed); }); });
    on(keys_, &EntryPanel::dorsalTaken, this, [this] { act([&] { entry_->goToDorsal(); }); });
    on(keys_, &EntryPanel::tiesChosen, this, [this](bool ties) { act([&] { entry_->setEntersTies(ties); }); });
    on(keys_, &EntryPanel::timesChosen, this, [this](bool times) { act([&] { entry_->setEntersTimes(times); }); });
    on(grid_, &ArrivalGrid::selected, this, [this](int row) {
        act([&] { entry_->select(row); });
        // For whoever works out times in another program meanwhile.
        QApplication::clipboard()->setText(entry_->boxes().temps);
    });
    on(grid_, &ArrivalGrid::enterPressed, this,
        [this](int row) { act([&] { entry_->isPressed(entry_->mode()) ? entry_->choose(row) : entry_->cancel(); }); });
    on(grid_, &ArrivalGrid::chosen, this, [this](int row) { act([&] { entry_->choose(row); }); });
    on(grid_, &ArrivalGrid::deletePressed, this, [this] { act([&] { entry_->doOnce(EntryMode::remove); }); });
    on(waiting_, &WaitingList::picked, this, [this](int dorsal) { act([&] { entry_->pick(dorsal); }); });
    on(waiting_, &WaitingList::pickedTwice, this, [this] { act([&] { entry_->pickAgain(); }); });
    on(limit_, &LimitPanel::percentEntered, this, [this](double percent) {
        act([&] {
            entry_->book().setPercent(percent);
            entry_->goToDorsal();
        });
    });
    on(keys_, &EntryPanel::searched, this, [this](const QString& dorsal) { act([&] { entry_->search(dorsal); }); });
    grid_->setContextMenuPolicy(Qt::CustomContextMenu);
    on(grid_, &QWidget::customContextMenuRequested, this,
        [this](const QPoint& point) { editMenu_->popup(grid_->viewport()->mapToGlobal(point)); });
}

void FormEntrada::act(const std::function<void()>& work)
{
    QString problem;
    acting_ = true;
    try {
        work();
        problem = entry_->problem();
    } catch (const platform::Failure& failure) {
        problem = failure.message();
    }
    acting_ = false;
    display();
    if (problem.isEmpty())
        say(entry_->remark());
    else
        say(problem, keys_->boxOf(entry_->boxes().focus));
}

void FormEntrada::refresh(common::Changes what)
{
    // Opening the list may put its numbers in order.
    if (!entry_)
        return;
    entry_->refresh(what);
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
    displayCommands();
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
    if (const double kilometres = record.grup(std::max(number, 1)).km; kilometres > 0)
        detail << QLocale().toString(kilometres) + u' ' + text::kms.trimmed();
    detail.removeAll({});
    setTitle(record.titolCursa, detail.join("  ·  "));
    const auto limit = entry_->book().limit();
    setBandNote(limit ? text::limitAt.with(limit->text()) : QString());
}

void FormEntrada::displayLists()
{
    grid_->display(*entry_);
    waiting_->display(*entry_);
    limit_->display(*entry_);
    displayStatus();
}

void FormEntrada::displayStatus()
{
    const auto counts = entry_->book().counts();
    const auto count
        = [](const platform::Text& what, int number) { return what.caption() + QString(" %1").arg(number); };
    const QString texts[]
        = {entry_->prompt().trimmed(), count(text::arribats, counts.arrived), count(text::retirats, counts.withdrawn),
            count(text::falten, counts.missing), count(text::inscrits1513, counts.registered)};
    for (size_t panel = 0; panel < status_.size(); ++panel)
        status_[panel]->setText(texts[panel]);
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

void FormEntrada::chooseRace(int number)
{
    act([&] {
        if (rules::withSeveralRaces.holdsFor(race().kind().category))
            race().changeRecord([&](common::RegistreCursa& record) {
                racedata::posaTipusCursa(record, race().installation(), number);
            });
        start(number);
    });
}

void FormEntrada::keyPressEvent(QKeyEvent* event)
{
    // The entry itself says where Enter leads.
    const bool enter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    if (!enter || qobject_cast<QPushButton*>(focusWidget()))
        JobWindow::keyPressEvent(event);
}

void FormEntrada::leave()
{
    act([&] { entry_->cancel(); });
}

void FormEntrada::leaveTo(Job job)
{
    goesOn_ = job != Job::none;
    goOnWith({job});
    goesOn_ = false;
}

bool FormEntrada::mayClose()
{
    try {
        entry_->book().close(!goesOn_);
        return true;
    } catch (const platform::Failure& failure) {
        return platform::agrees(this, {text::leaveUnstored, failure.message() + "\n\n" + text::leaveUnstored});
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
    (narrow ? static_cast<QBoxLayout*>(lists_) : side_)->addWidget(onTheRoad_, 1);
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
