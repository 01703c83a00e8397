#include "tools/ui/start_clock/start_board.h"

#include "platform/ui/controls/fitted_label.h"
#include "platform/ui/windows/window.h"
#include "tools/texts.h"

#include <QGridLayout>

namespace tools {

using platform::as;
using platform::FittedLabel;
using platform::named;

namespace {

QLabel* caption(const QString& name, const QString& words, double fill, Qt::Alignment side = Qt::AlignLeft)
{
    auto* label = as("caption", new FittedLabel(name, fill, side));
    label->setText(words);
    return label;
}

QLabel* figure(const QString& name, double fill, Qt::Alignment side = Qt::AlignHCenter)
{
    return (new FittedLabel(name, fill, side))->bold();
}

/// Rows and columns take their shares of the frame, so that margins grow with it too.
QGridLayout* sharedGrid(QWidget* frame, const std::vector<int>& rows, const std::vector<int>& columns)
{
    auto* grid = new QGridLayout(frame);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setSpacing(0);
    for (int row = 0; const int share : rows)
        grid->setRowStretch(row++, share);
    for (int column = 0; const int share : columns)
        grid->setColumnStretch(column++, share);
    return grid;
}

}

StartBoard::StartBoard()
    : countdown_(figure("Label3", 0.8))
{
    setObjectName("startBoard");
    setMinimumSize(640, 360);
    QGridLayout* grid = sharedGrid(this, {70, 30}, {58, 42});
    grid->addWidget(countdown_, 0, 0);
    grid->addWidget(clocks(), 0, 1);
    grid->addWidget(nextRider(), 1, 0, 1, 2);
}

QWidget* StartBoard::clocks()
{
    auto* frame = named(new QFrame, "clocks");
    QGridLayout* grid = sharedGrid(frame, {6, 9, 25, 2, 15, 6, 9, 22, 6}, {7, 27, 2, 27, 2, 27, 7});
    grid->addWidget(caption("raceTimeCaption", text::tempsDeCursa, 0.36), 1, 1, 1, 5);
    grid->addWidget(raceTime_ = figure("Label1", 0.75, Qt::AlignLeft), 2, 1, 1, 5);
    grid->addWidget(caption("Label5", text::hourNow, 0.22), 4, 1);
    grid->addWidget(hour_ = figure("Text1", 0.45, Qt::AlignRight), 4, 3, 1, 3);
    grid->addWidget(caption("Label7", text::ridersGetReady, 0.36), 6, 1, 1, 5);
    ready_ = {figure("Text7", 0.45), figure("Text8", 0.45), figure("Text11", 0.45)};
    for (size_t place = 0; place < ready_.size(); ++place)
        grid->addWidget(as("tile", ready_[place]), 7, 1 + 2 * int(place));
    return frame;
}

QWidget* StartBoard::nextRider()
{
    auto* frame = named(new QFrame, "Frame2");
    QGridLayout* grid = sharedGrid(frame, {11, 17, 38, 23, 11}, {3, 18, 3, 49, 2, 22, 3});
    grid->addWidget(bib_ = figure("Text4", 0.55), 1, 1, 3, 1);
    grid->addWidget(caption("nextRiderCaption", text::nextRiderToStart, 0.45), 1, 3);
    grid->addWidget(name_ = (new FittedLabel("Text6", 0.6, Qt::AlignLeft))->bold(u','), 2, 3);
    grid->addWidget(team_ = new FittedLabel("Text5", 0.5, Qt::AlignLeft), 3, 3);
    grid->addWidget(caption("startTimeCaption", text::tempsDeSortida, 0.45, Qt::AlignRight), 1, 5);
    grid->addWidget(startTime_ = figure("Text9", 0.6, Qt::AlignRight), 2, 5);
    grid->addWidget(category_ = caption("Text12", {}, 0.5, Qt::AlignRight), 3, 5);
    return frame;
}

void StartBoard::visaulitzar(const StartClock& clock, const QDateTime& now, QTime hour)
{
    const StartClock::Countdown countdown = clock.countdown(now);
    countdown_->setText(countdown.text);
    platform::setState(countdown_, "start", countdown.isStart);
    raceTime_->setText(clock.raceTime(now).text());
    hour_->setText(hour.toString("HH:mm:ss"));

    const auto bibOf
        = [&](int ahead) { return clock.rider(ahead) ? QString::number(clock.rider(ahead)->dorsal) : QString(); };
    for (size_t place = 0; place < ready_.size(); ++place)
        ready_[place]->setText(bibOf(int(place) + 1));
    const common::RegistreSortidaCRI next = clock.rider(0) ? *clock.rider(0) : common::RegistreSortidaCRI();
    bib_->setText(bibOf(0));
    name_->setText(next.nom.isEmpty() ? next.cognom1 : next.cognom1 + " , " + next.nom);
    team_->setText(next.publicitat);
    category_->setText(next.categoria);
    startTime_->setText(next.tempsSortida);
}

}
