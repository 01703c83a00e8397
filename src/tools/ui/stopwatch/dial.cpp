#include "tools/ui/stopwatch/dial.h"

#include "platform/ui/windows/window.h"
#include "tools/texts.h"

#include <QGridLayout>
#include <QProgressBar>

namespace tools {

using namespace platform;
using common::RaceTime;

Dial::Dial()
    : time_(as("dial", named(new QLabel, "Label1")))
    , fraction_(as("watched", named(new QLabel, "Label6")))
    , seconds_(named(new QProgressBar, "ProgressBar1"))
{
    auto* grid = new QGridLayout(this);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->addWidget(time_, 0, 0, Qt::AlignRight);
    grid->addWidget(fraction_, 0, 1, Qt::AlignLeft | Qt::AlignVCenter);
    grid->addWidget(seconds_, 1, 0, 1, 2);
    seconds_->setRange(0, 60);
    seconds_->setTextVisible(false);
    seconds_->setFixedHeight(8);
    for (QLabel* figures : {time_, fraction_}) {
        QFont type = figures->font();
        type.setKerning(false);
        figures->setFont(type);
    }
}

void Dial::display(const Stopwatch& watch, const QDateTime& now)
{
    const RaceTime time = watch.tempsRavod(now);
    time_->setText(time.text());
    fraction_->setText(timeText(time, watch.state().formatTemps).section(u':', 3));
    seconds_->setValue(watch.isRunning() ? int(time.seconds() % 60) : 0);
    setState(time_, "running", watch.isRunning());
}

Splits::Splits()
{
    auto* grid = new QGridLayout(this);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setVerticalSpacing(2);
    const auto add = [grid](const QString& name, const QString& caption, int row, int column) {
        QLabel* figure = as("figure", named(new QLabel, name));
        grid->addWidget(as("caption", new Label(caption)), 2 * row, column);
        grid->addWidget(figure, 2 * row + 1, column);
        return figure;
    };
    first_ = add("Label4", text::timeOfFirst, 0, 0);
    runningGap_ = add("Label7", text::gapToTheFirst, 0, 1);
    last_ = add("Label5", text::lastToArrive, 1, 0);
    lastGap_ = add("Label8", text::gapToTheFirst, 1, 1);
    count_ = add("Label2", text::timesTaken, 2, 0);
}

void Splits::display(const Stopwatch& watch, const QDateTime& now)
{
    const StopwatchState& state = watch.state();
    const QString zero = gapText({}, state.formatTemps);
    first_->setText(timeText(state.tempsPrimer.value_or(RaceTime()), state.formatTemps));
    runningGap_->setText(gapText(watch.gapToFirst(now), state.formatTemps));
    last_->setText(state.recorded.empty() ? zero : state.recorded.back().time);
    lastGap_->setText(state.recorded.empty() ? zero : state.recorded.back().gap);
    count_->setNum(int(state.recorded.size()));
}

}
