#include "tools/ui/stopwatch/form_zadidaroza.h"

#include "capture/texts.h"
#include "common/race/start_file.h"
#include "platform/texts.h"
#include "tools/stopwatch/result_files.h"
#include "tools/texts.h"
#include "tools/ui/line_list.h"
#include "tools/ui/stopwatch/bib_box.h"
#include "tools/ui/stopwatch/dial.h"

#include <QApplication>
#include <QComboBox>
#include <QGridLayout>
#include <QKeyEvent>
#include <QScopeGuard>
#include <QShortcut>
#include <QTimer>

namespace tools {

using namespace platform;
using namespace std::chrono_literals;

FormZadidaroza::FormZadidaroza(const common::Folders& folders, const Clock& clock)
    : Window("FormZadidaroza")
    , folders_(folders)
    , computer_(clock)
    , clock_(clock)
    , watch_(folders.programa, clock_.now())
    , dial_(new Dial)
    , splits_(new Splits)
    , bib_(as("big", new BibBox("Text1")))
    , times_(as("lines", named(new QComboBox, "Combo1")))
    , records_(lineList("List1", 38))
    , correctedBib_(new BibBox("Text2"))
    , startOrder_(lineList("List2", 20))
    , countdown_(as("clock", named(new QLabel, "Label18")))
    , hour_(as("detail", named(new QLabel, "hhora")))
    , notice_(new QTimer(this))
{
    setTitle(text::stopwatchName);
    correctedBib_->setLimits(0, greatestBib);
    addToBand(hour_);
    layout()->setSizeConstraint(QLayout::SetFixedSize);
    auto* columns = new QHBoxLayout;
    columns->setSpacing(16);
    auto* left = new QVBoxLayout;
    columns->addLayout(left);
    body()->addLayout(columns, 1);
    layOutClock(left);
    layOutCapture(left);
    layOutRecords(columns);
    layOutStartOrder(columns);
    addButtons();
    buildMenus();
    // A click into a list must leave the keys where the next rider is taken.
    for (QWidget* list : std::initializer_list<QWidget*>{times_, records_, startOrder_})
        list->setFocusPolicy(Qt::TabFocus);

    qApp->installEventFilter(this);
    for (const Qt::Key key : {Qt::Key_F1, Qt::Key_F3}) {
        auto* shortcut = new QShortcut(key, this);
        on(shortcut, &QShortcut::activated, this, [this] {
            if (watch_.takesRecords())
                attempt([this] {
                    record();
                    gravaSortides(watch_.state(), folders_.copies);
                });
        });
    }
    notice_->setSingleShot(true);
    on(notice_, &QTimer::timeout, this, [this] { takeBack(saved_); });
    named(every(20ms, [this] { tick(); }), "Timer1");
    every(200ms, [this] { followComputersHour(); });
    showLists();
    arrange();
    if (!watch_.setAside().isEmpty())
        say(text::stopwatchBeginsAnew.with(watch_.setAside()));
}

Command FormZadidaroza::changing(const QString& name, const QString& caption, std::function<void()> work)
{
    return {name, caption, [this, work = std::move(work)] { change(work); }};
}

void FormZadidaroza::buildMenus()
{
    const auto stands = [this] { return !watch_.isRunning(); };
    const auto takesTimes = [this] { return mode() != CaptureMode::bibs; };
    const auto format = [&](TimeFormat each, const QString& caption) {
        return changing(indexed("op2", int(each)), caption, [this, each] { chooseFormat(each); })
            .when(stands)
            .when(takesTimes)
            .ticked([this, each] { return watch_.state().formatTemps == each; });
    };
    const auto capture = [&](const QString& name, const QString& caption, CaptureMode each) {
        return Command(name, caption, [this, each] { toggleMode(each); })
            .when(stands)
            .when([this] { return !isMinimised_; })
            .ticked([this, each] { return mode() == each; });
    };
    const auto toggleSize = [this] {
        isMinimised_ = !isMinimised_;
        arrange();
    };
    commands().setMenus({Command::menu("op1", text::opcions,
        {
            format(TimeFormat::seconds, text::segons),
            format(TimeFormat::hundredths, text::inHundredths),
            format(TimeFormat::thousandths, text::inThousandths),
            Command::separator(),
            capture("opp2", text::takeBibsAndTimes, CaptureMode::bibsAndTimes).when(takesTimes),
            capture("opp22", text::takeBibsOnly, CaptureMode::bibs),
            Command::separator(),
            Command("opp4", {}, toggleSize).when(takesTimes).captioned([this]() -> QString {
                return isMinimised_ ? text::maximiseStopwatch : text::minimiseStopwatch;
            }),
        })});
}

void FormZadidaroza::layOutClock(QBoxLayout* into)
{
    QGridLayout* grid = sheet(into, text::stopwatchClock);
    clockSheet_ = grid->parentWidget();
    grid->addWidget(dial_, 0, 0, 1, 4);
    const auto runs = [this] { return watch_.isRunning(); };
    const auto stands = [this] { return !watch_.isRunning(); };
    // Each keeps its place, so that a double click on "Start" does not hit "Stop".
    const auto place = [this, grid](int column, const Command& command) {
        QPushButton* button = commands().button(command);
        QSizePolicy policy = button->sizePolicy();
        policy.setRetainSizeWhenHidden(true);
        button->setSizePolicy(policy);
        grid->addWidget(button, 1, column);
        return button;
    };
    const Command start = changing("Command1(0)", text::stopwatchStart, [this] { startClock(); });
    const Command stop = changing("Command1(1)", text::stopwatchStop, [this] { watch_.stop(momentOfKey()); });
    start_ = as("main", place(0, start.shownWhen(stands)));
    place(1, changing("Command2(1)", "-", [this] { watch_.addMinutes(-1); }).shownWhen(stands));
    place(2, changing("Command2(0)", "+", [this] { watch_.addMinutes(1); }).shownWhen(stands));
    as("danger", place(3, stop.shownWhen(runs)));
}

void FormZadidaroza::layOutCapture(QBoxLayout* into)
{
    QGridLayout* grid = sheet(into, text::splitTimes, 1);
    lap_ = as("main", commands().button(Command("Command3", text::stopwatchLap, [this] {
        record();
    }).when([this] {
          return watch_.isRunning();
      }).shownWhen([this] { return mode() == CaptureMode::times; })));
    lap_->setFixedHeight(48);
    grid->setColumnMinimumWidth(0, 330); // in all modes, or the window would still grow once it stands on the screen
    on(bib_, &BibBox::entered, this, [this] { attempt([this] { record(); }); });
    int row = 0;
    for (QWidget* each : std::initializer_list<QWidget*>{lap_, bib_, splits_, times_})
        grid->addWidget(each, row++, 0);
    grid->setRowStretch(row, 1);
}

void FormZadidaroza::layOutRecords(QBoxLayout* into)
{
    QGridLayout* grid = sheet(into, text::timesTaken, 1);
    recordsSheet_ = grid->parentWidget();
    grid->addWidget(as("lines", named(new QLabel(text::recordedColumns), "Label16")), 0, 0, 1, 2);
    grid->addWidget(records_, 1, 0, 1, 2);
    grid->addWidget(as("quiet", named(new Label(text::doubleClickChangesBib), "Label15")), 2, 0);
    grid->addWidget(correctedBib_, 2, 1);
    records_->setMinimumHeight(400);
    correctedBib_->setFixedWidth(72);
    correctedBib_->setEnabled(false);
    on(records_, &QListWidget::pressed, this, [this] { focusCapture(); });
    on(records_, &QListWidget::activated, this, [this] {
        correctedRow_ = records_->currentRow();
        correctedBib_->setEnabled(true);
        correctedBib_->setFocus();
    });
    on(correctedBib_, &BibBox::entered, this, [this] { attempt([this] { correctBib(); }); });
    on(qApp, &QApplication::focusChanged, this, [this] {
        if (focusWidget() != correctedBib_) {
            correctedBib_->clear();
            correctedBib_->setEnabled(false);
        }
    });
}

void FormZadidaroza::layOutStartOrder(QBoxLayout* into)
{
    QGridLayout* grid = sheet(into, text::ordreDeSortida);
    startOrderSheet_ = grid->parentWidget();
    countdown_->setAlignment(Qt::AlignCenter);
    grid->addWidget(startOrder_, 0, 0, 1, 2);
    grid->addWidget(countdown_, 1, 0, 1, 2);
    grid->addWidget(commands().button(changing("Command7", text::loadStartOrder, [this] { loadStartOrder(); })), 2, 0);
    grid->addWidget(commands().toolButton(changing("Command8", {}, [this] { watch_.forgetStartOrder(); })
                                              .withPicture("delete")
                                              .withTip(text::forgetStartOrder)),
        2, 1);
    on(startOrder_, &QListWidget::currentRowChanged, this, [this](int row) {
        if (row >= 0)
            takeFromStartOrder(row);
    });
    on(startOrder_, &QListWidget::clicked, this, [this](const QModelIndex& line) {
        focusCapture();
        takeFromStartOrder(line.row());
    });
}

void FormZadidaroza::addButtons()
{
    const auto clear = [this] {
        if (confirmsClearing())
            watch_.clear();
    };
    addButton(changing("Command4", text::clearTimes, clear).shownWhen([this] {
        return !watch_.isRunning() && mode() != CaptureMode::bibs;
    }),
        Role::danger);
    export_ = addButton(
        Command("Command6", text::exportTimes, [this] { exportFiles(); }).shownWhen([this] { return !isMinimised_; }));
    addButton(Command("Command5", text::sortir, [this] { close(); }));
}

void FormZadidaroza::change(const std::function<void()>& work)
{
    const auto showAll = qScopeGuard([this] {
        showLists();
        commands().refresh();
        focusCapture();
        tick();
    });
    work();
}

void FormZadidaroza::startClock()
{
    const QDateTime now = momentOfKey();
    if (!watch_.isInterrupted())
        return watch_.start(now);
    const Answer countsPause = ask(this,
        {.text = text::doesPauseCount,
            .shown = text::doesPauseCount.with(timeText(watch_.tempsRavod(now), TimeFormat::seconds)),
            .answers = {Answer::yes, Answer::no, Answer::cancel},
            .preset = Answer::yes});
    if (countsPause == Answer::yes)
        watch_.takeBackStop();
    else if (countsPause == Answer::no)
        watch_.start(now);
}

void FormZadidaroza::record()
{
    const QDateTime now = momentOfKey();
    const int bib = bib_->bib();
    bib_->clear();
    // The moment does not come again, a bib can be put right.
    change([&] { watch_.record(now, bib > greatestBib ? 0 : bib); });
    if (bib > greatestBib)
        say(text::valorNoPotSerSuperior + u' ' + QString::number(greatestBib) + ". "
            + text::recordedWithoutBib.with(int(watch_.state().recorded.size())));
}

void FormZadidaroza::correctBib()
{
    if (correctedBib_->text().isEmpty())
        return;
    change([this] { watch_.changeBib(correctedRow_, correctedBib_->bib()); });
    records_->setCurrentRow(correctedRow_);
}

void FormZadidaroza::chooseFormat(TimeFormat format)
{
    if (format != watch_.state().formatTemps
        && (!watch_.hasSomethingToLose() || confirmsLoss(this, text::formatClearsTimes, text::timeFormatTitle)))
        watch_.setFormat(format);
}

void FormZadidaroza::toggleMode(CaptureMode toggled)
{
    if (watch_.hasBibsWithoutTime() && !confirmsLoss(this, text::bibsWithoutTimeGo, text::clearingTitle))
        return;
    const auto layOutAnew = qScopeGuard([this] { arrange(); });
    change([&] { watch_.setMode(mode() == toggled ? CaptureMode::times : toggled); });
}

bool FormZadidaroza::confirmsClearing()
{
    return !watch_.hasSomethingToLose() || confirmsLoss(this, text::clearingLosesAll, text::clearingTitle);
}

/// Enter takes it; the first figure of another bib takes its place.
void FormZadidaroza::takeFromStartOrder(int row)
{
    bib_->setText(QString::number(watch_.bibOfStarter(row)));
    bib_->selectAll();
}

void FormZadidaroza::exportFiles()
{
    const ResultFiles files = exportRecords(watch_.state(), folders_.copies);
    saved_ = text::recordsSaved + "  " + folders_.copies + ": " + files.written.join(", ");
    report(saved_, {files.ofBefore.isEmpty() ? QString() : text::filesOfBefore.with(files.ofBefore.join(", "))});
    notice_->start(5s);
}

void FormZadidaroza::loadStartOrder()
{
    const QString filter = text::startFilesFilter + " (*.ent *.ENT);;* (*)";
    if (const auto path
        = askForFile(this, {text::chooseStartFile, folders_.unitat + u'\\', filter, common::startOrderName}))
        watch_.carregar(*path);
}

bool FormZadidaroza::mayClose()
{
    return watch_.isStored() || attempt([this] { watch_.desaEstat(); }) || confirmsLoss(this, text::timesWouldBeLost);
}

bool FormZadidaroza::eventFilter(QObject* receiver, QEvent* event)
{
    // A key that is a shortcut shows only as the question whether a control wants it for itself.
    if (event->type() == QEvent::KeyPress || event->type() == QEvent::ShortcutOverride) {
        const std::chrono::milliseconds stamp(static_cast<QKeyEvent*>(event)->timestamp());
        keyDelay_ = keys_.of(stamp, clock_.ofKeys());
    } else if (event->type() == QEvent::MouseButtonPress) {
        keyDelay_ = 0ms;
    }
    return Window::eventFilter(receiver, event);
}

void FormZadidaroza::keyPressEvent(QKeyEvent* event)
{
    // The list passes on the Enter that began a correction; it must not lead out of the box again.
    if (!correctedBib_->hasFocus() || event->key() == Qt::Key_Escape)
        Window::keyPressEvent(event);
}

/// Shows what the mode needs; the window takes that size by itself.
void FormZadidaroza::arrange()
{
    const CaptureMode now = mode();
    clockSheet_->setVisible(now != CaptureMode::bibs);
    bib_->setVisible(now != CaptureMode::times);
    splits_->setVisible(now != CaptureMode::bibs && !isMinimised_);
    times_->setVisible(now == CaptureMode::times && !isMinimised_);
    recordsSheet_->setVisible(now != CaptureMode::times && !isMinimised_);
    startOrderSheet_->setVisible(now == CaptureMode::bibsAndTimes && !isMinimised_);
    const std::array tips = {text::exportsTimes, text::exportsBibsAndTimes, text::exportsBibs};
    export_->setToolTip(tips[size_t(now)]);
    commands().refresh();
    focusCapture();
    tick();
}

void FormZadidaroza::showLists()
{
    const StopwatchState& state = watch_.state();
    const int count = int(state.recorded.size());
    if (count < records_->count()) {
        records_->clear();
        times_->clear();
    }
    if (correctedRow_ >= 0 && correctedRow_ < records_->count())
        records_->item(correctedRow_)->setText(state.recorded[size_t(correctedRow_)].line(correctedRow_ + 1));
    if (count > records_->count()) {
        for (int row = records_->count(); row < count; ++row) {
            records_->addItem(state.recorded[size_t(row)].line(row + 1));
            times_->addItem(state.recorded[size_t(row)].lineWithoutBib(row + 1));
        }
        records_->setCurrentRow(count - 1);
        times_->setCurrentIndex(count - 1);
    }
    if (state.startOrder.isEmpty())
        startOrder_->clear();
    startOrder_->addItems(state.startOrder.mid(startOrder_->count()));
}

void FormZadidaroza::tick()
{
    const QDateTime now = clock_.now();
    dial_->display(watch_, now);
    splits_->display(watch_, now);
    hour_->setText(text::hourInMenu.with(computer_.now().toString("HH:mm")));
    const int seconds = bib_->bib() > 0 ? watch_.secondsToStart(startOrder_->currentRow(), now) : 0;
    countdown_->setNum(seconds);
    setState(countdown_, "alarm", seconds > 0);
}

void FormZadidaroza::followComputersHour()
{
    watch_.setComputerAhead(std::chrono::milliseconds(clock_.now().msecsTo(computer_.now())));
}

void FormZadidaroza::focusCapture()
{
    bib_->setEnabled(watch_.takesRecords());
    if (!watch_.takesRecords())
        start_->setFocus();
    else if (mode() == CaptureMode::times)
        lap_->setFocus();
    else
        bib_->setFocus();
}

}
