#include "tools/ui/start_clock/form1.h"

#include "capture/texts.h"
#include "common/texts.h"
#include "platform/machine/sound.h"
#include "platform/text/numbers.h"
#include "platform/ui/boxes/entry_box.h"
#include "platform/ui/operator/documents.h"
#include "tools/texts.h"
#include "tools/ui/start_clock/start_board.h"

#include <QBoxLayout>
#include <QTimer>

namespace tools::ravod {

using namespace platform;
using namespace std::chrono_literals;
using common::RaceTime;
using Mode = Form1::Mode;

namespace {

/// What the strip shows in each mode, in the order of the modes.
struct StripOfMode {
    Text heading;
    Text instruction;
    const Text* action;
    const char* entry; ///< what its box holds at first; none without a box to type in
};
const StripOfMode strips[] = {
    {text::startOptionsHeading, text::chooseStartInMenu, nullptr, nullptr},
    {text::settingHourHeading, text::enterHourToSet, &text::activar, "00:00"},
    {text::startAtHourHeading, text::enterStartHour, &text::activar, "00:00"},
    {text::startAfterMinutesHeading, text::enterMinutesToWait, &text::activar, ""},
    {text::startByHandHeading, text::pressStartToRun, &text::startByHand, nullptr},
    {text::startAtHourHeading, text::clockWillStartAt, &text::desactivar, nullptr},
    {text::clockRunsHeading, text::clockStartedAt, nullptr, nullptr},
};

QWidget* stacked(QWidget* above, QWidget* below)
{
    auto* both = new QWidget;
    auto* column = new QVBoxLayout(both);
    column->setContentsMargins(0, 0, 8, 0);
    column->setSpacing(0);
    column->addWidget(above);
    column->addWidget(below);
    return both;
}

QWidget* captioned(const QString& name, const QString& caption, QLabel* figure)
{
    return stacked(as("quiet", named(new Label(caption), name)), as("figure", figure));
}

}

Form1::Form1(QString programFolder, const StartFiles& files, const Clock& clock, HourSetter setHour)
    : Window("Form1")
    , programFolder_(std::move(programFolder))
    , clock_(clock)
    , setHour_(std::move(setHour))
    , ordered_(files.start)
    , starts_(files)
    , board_(new StartBoard)
    , heading_(as("heading", named(new QLabel, "Frame1")))
    , instruction_(named(new QLabel, "Label4"))
    , entry_(new EntryBox("Text3", EntryKind::digits, 8))
    , interval_(named(new QLabel, "Label11"))
    , started_(named(new QLabel, "Text2"))
    , left_(named(new QLabel, "Text10"))
    , sound_(as("quiet", named(new QLabel, "Label12")))
{
    setTitle(text::startClockTitle);
    // The board has the whole window: no band, no margins.
    findChild<QWidget*>("band")->hide();
    body()->parentWidget()->layout()->setContentsMargins(0, 0, 0, 0);
    body()->parentWidget()->layout()->setSpacing(0);
    body()->setSpacing(0);
    body()->addWidget(board_, 1);
    body()->addWidget(strip());
    buildMenu();
    resize(1280, 720);

    on(entry_, &EntryBox::entered, this, [this] { action_->setFocus(); });
    QTimer* timer = named(every(10ms, [this] { tick(); }), "Timer3");
    timer->setTimerType(Qt::PreciseTimer);
    enter(Mode::waiting);
    say(files.problems.join(u'\n'));
}

void Form1::armAsOrdered()
{
    chosenStart_ = ordered_ ? Mode::hourEntry : Mode::waiting;
    if (takesUpLastStart())
        enter(Mode::armed);
    else if (ordered_)
        armForHour(ordered_->hour);
}

void Form1::buildMenu()
{
    const auto start = [this](int index, const QString& caption, Mode mode) {
        return Command(indexed("opmar", index), caption, [this, mode] {
            starts_.disarm();
            enter(chosenStart_ = mode);
        }).ticked([this, mode] { return chosenStart_ == mode; });
    };
    commands().setMenus({Command::menu("options", text::opcions,
        {
            Command("op11", text::synchroniseTwoComputers, [this] { enter(Mode::settingHour); }).when([this] {
                return estat_ != Mode::running;
            }),
            Command::menu("op3", text::waysToStart,
                {start(1, text::startAtHour, Mode::hourEntry), start(2, text::startManually, Mode::manual),
                    start(3, text::startAfterMinutes, Mode::minutesEntry)})
                .when([this] { return starts_.state() == StartClock::State::idle; }),
            Command::separator(),
            Command("op6", text::sortida, [this] { close(); }),
        })});
}

QWidget* Form1::strip()
{
    auto* whole = new QWidget;
    whole->setFixedHeight(60);
    auto* row = new QHBoxLayout(whole);
    row->setContentsMargins(16, 8, 16, 8);
    row->setSpacing(8);
    entry_->setFixedWidth(96);
    entry_->setAlignment(Qt::AlignCenter);
    row->addWidget(stacked(heading_, instruction_));
    row->addWidget(entry_);
    const auto actionOfMode = [this] { return strips[size_t(estat_)].action; };
    action_ = as("main", commands().button(Command("Command4", {}, [this] {
        act();
    }).shownWhen([=] {
          return actionOfMode() != nullptr;
      }).captioned([=] { return actionOfMode() ? QString(*actionOfMode()) : QString(); })));
    row->addWidget(action_);
    row->addWidget(commands().button(Command("Command2", text::sortida,
        [this] { leaveSettingHour(); }).shownWhen([this] { return estat_ == Mode::settingHour; })));
    row->addSpacing(16);
    row->addWidget(captioned("Label6", text::startInterval, interval_));
    counts_ = {captioned("Label13", text::ridersStarted, started_), captioned("Label14", text::ridersLeft, left_)};
    for (QWidget* count : counts_)
        row->addWidget(count);
    row->addStretch(1);
    addControls(row);
    return whole;
}

void Form1::addControls(QHBoxLayout* strip)
{
    const auto step = [this](int index, const QString& caption, int riders) {
        return Command(indexed("Command5", index), caption, [this, riders] {
            starts_.step(riders);
            tick();
        }).when([this] { return estat_ == Mode::manual; });
    };
    const auto sound = [this](int index, const QString& caption, bool isOff) {
        return Command(indexed("Command1", index), caption, [this, isOff] { senseSo_ = isOff; }).ticked([this, isOff] {
            return senseSo_ == isOff;
        });
    };
    strip->addWidget(commands().button(step(0, "<<<", -1)));
    strip->addWidget(commands().button(step(1, ">>>", 1)));
    strip->addSpacing(8);
    strip->addWidget(sound_);
    strip->addWidget(commands().button(sound(0, text::soundOn, false)));
    strip->addWidget(commands().button(sound(1, text::soundOff, true)));
    strip->addSpacing(8);
    // Out of the keyboard's way: unless riders still have to start it ends the program without a question.
    QPushButton* exit = commands().button(Command("Command6", text::sortir, [this] { close(); }));
    exit->setFocusPolicy(Qt::NoFocus);
    strip->addWidget(exit);
}

void Form1::enter(Mode mode)
{
    estat_ = mode;
    const StripOfMode& shown = strips[size_t(mode)];
    const bool showsStart = mode == Mode::armed || mode == Mode::running;
    heading_->setText(shown.heading);
    instruction_->setText(shown.instruction);
    entry_->setVisible(shown.entry || showsStart);
    entry_->setReadOnly(showsStart);
    entry_->setFocusPolicy(showsStart ? Qt::NoFocus : Qt::StrongFocus);
    entry_->setText(showsStart ? starts_.tempsInicial().toString("HH:mm:ss") : QString(shown.entry));
    setState(entry_, "changed", mode == Mode::armed);
    for (QWidget* count : counts_)
        count->setVisible(mode == Mode::running);
    commands().refresh();
    if (shown.entry) {
        entry_->setFocus();
        entry_->selectAll();
    } else {
        (mode == Mode::manual ? static_cast<QWidget*>(action_) : board_)->setFocus();
    }
    display(now());
}

void Form1::act()
{
    switch (estat_) {
    case Mode::manual:
        starts_.startNow(clock_.now());
        return tick();
    case Mode::hourEntry:
        if (const auto hour = checkedHour())
            armForHour(*hour);
        return;
    case Mode::minutesEntry:
        return armForMinutes();
    case Mode::settingHour:
        return setComputersHour();
    case Mode::armed:
        starts_.disarm();
        return enter(chosenStart_ = Mode::minutesEntry);
    case Mode::waiting:
    case Mode::running:
        return;
    }
}

std::optional<RaceTime> Form1::checkedHour()
{
    const auto hour = typedHour(entry_->text());
    if (!hour) {
        say(text::isNoHour.with(entry_->text()), entry_);
        entry_->setFocus();
        entry_->selectAll();
    }
    return hour;
}

bool Form1::countsFrom(RaceTime hour)
{
    return agrees(this, {text::countFromPastHour, text::countFromPastHour.with(hour.text())});
}

/// After a breakdown in the middle of the starts. The hour of the files is asked about by itself.
bool Form1::takesUpLastStart()
{
    const auto zero = notedZero(programFolder_);
    if (!zero || !starts_.isUnderWay(*zero, clock_.now()))
        return false;
    const RaceTime hour = RaceTime(zero->time()).cutTo(1000);
    if ((ordered_ && ordered_->hour == hour) || !countsFrom(hour))
        return false;
    starts_.arm(*zero);
    return true;
}

/// An hour that has just passed is a clock opened anew in the middle of the starts, or a race that
/// is late. Only the operator knows, and a clock that runs cannot be stopped.
void Form1::armForHour(RaceTime hour)
{
    if (const auto since = starts_.underWaySince(hour, clock_.now())) {
        if (!countsFrom(hour))
            return enter(Mode::waiting);
        starts_.arm(*since);
    } else {
        starts_.armFor(hour, clock_.now());
    }
    enter(Mode::armed);
}

void Form1::armForMinutes()
{
    const QDateTime now = clock_.now();
    constexpr int mostDigits = 3; // the hour of the start has four, and is no wait
    const auto minutes = parseWhole(entry_->text());
    if (!minutes || entry_->text().size() > mostDigits) {
        say(text::isNoMinutes.with(text::startAtHour), entry_);
        entry_->setFocus();
        return entry_->selectAll();
    }
    starts_.arm(now.addMSecs(-now.time().msec()).addSecs(60LL * *minutes));
    enter(Mode::armed);
}

void Form1::setComputersHour()
{
    if (const auto hour = checkedHour()) {
        setHour_(QTime::fromMSecsSinceStartOfDay(int(hour->thousandths())));
        leaveSettingHour();
    }
}

bool Form1::mayClose()
{
    const bool isAtWork = starts_.state() != StartClock::State::idle && starts_.left() > 0;
    return !isAtWork
        || confirms(this, text::leaveBeforeAllStarted, {}, text::leaveBeforeAllStarted.with(starts_.left()));
}

void Form1::leaveSettingHour()
{
    enter(starts_.state() == StartClock::State::armed ? Mode::armed : Mode::waiting);
}

void Form1::tick()
{
    const QDateTime moment = now();
    if (const auto sound = starts_.tempsRavod(moment))
        tocaSo(*sound);
    display(moment);
    if (starts_.state() == StartClock::State::running && estat_ != Mode::running) {
        sinceStart_.emplace(clock_);
        enter(Mode::running);
        attempt([this] { noteStart(programFolder_, starts_.tempsInicial(), starts_.zero()); });
    }
}

void Form1::tocaSo(StartClock::Sound sound) const
{
    static const QByteArray beep = tone(880, 250), start = tone(1760, 700);
    if (!senseSo_)
        theDesktop().play(sound == StartClock::Sound::beep ? beep : start);
}

void Form1::display(const QDateTime& moment)
{
    board_->visaulitzar(starts_, moment, clock_.now().time());
    interval_->setText(starts_.titolInter());
    started_->setNum(starts_.started());
    left_->setNum(starts_.left());
    sound_->setText(senseSo_ ? text::soundIsOff : text::soundIsOn);
}

}
