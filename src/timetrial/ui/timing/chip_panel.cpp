#include "timetrial/ui/timing/chip_panel.h"

#include "capture/texts.h"
#include "capture/ui/misread_question.h"
#include "capture/ui/reads_panel.h"
#include "common/stored_names.h"
#include "platform/files/files.h"
#include "racedata/rows.h"
#include "screens/ui/console_keys.h"
#include "timetrial/texts.h"
#include "tools/texts.h"

#include <QApplication>
#include <QGridLayout>
#include <QListWidget>
#include <QScopedValueRollback>

namespace timetrial {

using platform::as;
using platform::Command;
using platform::named;

ChipPanel::ChipPanel(platform::Window& window, screens::ConsoleKeys& keys, Trial& trial, Timekeeper& timekeeper)
    : QGroupBox(text::chipEntry)
    , window_(window)
    , keys_(keys)
    , trial_(trial)
    , timekeeper_(timekeeper)
    , watch_(
          window, [this] { look(); }, [this] { takeReads(); })
    , lamp_(as("lamp", named(new QLabel, "Shape1", 6)))
    , reads_(as("lines", named(new QListWidget, "List5")))
{
    setObjectName("Frame31");
    reads_->setFocusPolicy(Qt::NoFocus);
    reads_->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    reads_->ensurePolished();
    constexpr int edges = 30; // with the scroll bar
    reads_->setFixedWidth(reads_->fontMetrics().horizontalAdvance("9999-00:00:00:000") + edges);
    reads_->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Ignored);

    const auto mode = [&](int index, const QString& letter, const platform::Text& tip, bool onlyBibs) {
        return window.commands().radioButton(
            Command(platform::indexed("Command50", index), letter, [this, onlyBibs] { chooseMode(onlyBibs); })
                .withTip(tip)
                .ticked([this, onlyBibs] { return onlyBibs_ == onlyBibs; }));
    };
    auto* layout = new QGridLayout(this);
    layout->setContentsMargins(8, 8, 8, 8);
    layout->addWidget(lamp_, 0, 0);
    layout->addWidget(mode(0, "D", text::captureBibs, true), 0, 1);
    layout->addWidget(mode(1, "T", text::captureTimes, false), 0, 2);
    layout->addWidget(reads_, 1, 0, 1, 3);
    layout->addWidget(window.commands().button(Command("Command51(0)", text::manual,
                          [this] { stop(); }).withTip(text::entradaDeTempsManual)),
        2, 0, 1, 3);
    layout->setRowStretch(1, 1);
    window.keepSaying([this] { return problem(); });
    hide();
}

QString ChipPanel::listFile() const
{
    return trial_.race().file(listedReadsFile);
}

void ChipPanel::openPanel()
{
    const capture::ReadsWanted wanted{
        capture::System::cronotec, trial_.sharedRace(), trial_.race().cursaTriada, true, {}, trial_.computerClock()};
    const auto connect = [this](const capture::Connection& connection) { start(connection); };
    platform::Window::open(new capture::ReadsPanel(wanted, {&window_, connect}, &window_));
}

void ChipPanel::start(const capture::Connection& connection)
{
    reads_->clear();
    reads_->addItems(platform::linesIn(listFile()));
    readsWait_ = false;
    poll_ = std::make_shared<capture::ReadsPoll>(connection);
    connect(poll_.get(), &capture::ReadsPoll::readsCame, this, [this] { watch_.takeSoon(); });
    connect(poll_.get(), &capture::ReadsPoll::changed, this, &ChipPanel::display);
    chooseMode(connection.takesBibs);
    watch_.start();
    look();
    display();
    Q_EMIT changed();
    reads_->scrollToBottom(); // which does nothing before it is shown
}

void ChipPanel::stop()
{
    watch_.stop();
    poll_.reset();
    times_.reset();
    display();
    Q_EMIT changed();
}

void ChipPanel::chooseMode(bool onlyBibs)
{
    onlyBibs_ = onlyBibs;
    times_.emplace(trial_, timekeeper_, onlyBibs);
}

void ChipPanel::look()
{
    watch_.look(*poll_, trial_.computerClock().steady());
}

void ChipPanel::takeReads()
{
    if (isAsking_ || !poll_ || poll_->waiting().empty())
        return;
    if (const auto found = misread())
        return askHowToRead(*found);
    const ChipTimes::Result result = times_->take(poll_->waiting());
    for (const CapturedTime& time : result.times)
        reads_->addItem(QString("%1-%2").arg(time.dorsal, 4).arg(time.time.textWithThousandths()));
    if (!result.times.empty()) {
        QStringList lines;
        for (int row = 0; row < reads_->count(); ++row)
            lines.append(reads_->item(row)->text());
        platform::writeRenewable(listFile(), platform::bytesOf(lines));
        reads_->scrollToBottom();
        QApplication::beep();
    }
    const bool waits = !poll_->waiting().empty() && result.count == 0;
    poll_->took(result.count);

    QStringList remarks;
    if (waits)
        remarks.append(text::readsWaitForClock);
    if (!result.unreadable.isEmpty())
        remarks.append(text::readsWithoutTime.with(result.unreadable.join(", ")) + u'.');
    if (result.beforeStart > 0)
        remarks.append(text::readsBeforeStart.with(result.beforeStart) + u'.');
    if (!result.remark.isEmpty())
        remarks.append(result.remark);
    if (!remarks.isEmpty())
        window_.say(remarks.join(u' '));
    if (!result.times.empty() || !result.starters.empty())
        Q_EMIT timed(result.starters);
}

std::optional<capture::MisreadChips> ChipPanel::misread() const
{
    const auto riders = racedata::readRows<racedata::Rider>(
        trial_.race().database(), tables::riders, racedata::columnsNamed<racedata::Rider>({"dorsal", "nTransponder"}));
    return capture::misreadChips(poll_->waiting(), poll_->connection(), riders, timekeeper_.clock().raceClock());
}

void ChipPanel::askHowToRead(const capture::MisreadChips& misread)
{
    const QScopedValueRollback asking(isAsking_, true);
    const auto poll = poll_;
    auto connection = capture::howToRead(misread, poll->connection(), trial_.race().folder(),
        [this](const platform::Question& question) { return keys_.ask(question); });
    if (poll_ == poll && connection) {
        connection->takesBibs = onlyBibs_;
        start(*connection);
    } else if (poll_ == poll) {
        stop();
        readsWait_ = true;
        display();
    }
}

QString ChipPanel::problem() const
{
    if (poll_)
        return poll_->problem();
    return readsWait_ ? QString(text::refusedReadsWait) : QString();
}

void ChipPanel::display()
{
    window_.renewMessage();
    platform::setState(lamp_, "on", poll_ && problem().isEmpty());
    platform::setState(lamp_, "wrong", !problem().isEmpty());
}

}
