#include "screens/ui/big_clock/form_pantalla.h"

#include "common/texts.h"
#include "platform/ui/controls/fitted_label.h"
#include "results/texts.h"
#include "screens/texts.h"
#include "tools/texts.h"

#include <QEvent>
#include <QGridLayout>

#include <algorithm>

namespace screens {

using common::RaceTime;
using platform::as;
using platform::Command;
using platform::FittedLabel;
using platform::indexed;
using platform::named;

namespace {

FittedLabel* words(const QString& name, const QString& caption, double fill, Qt::Alignment side = Qt::AlignHCenter)
{
    auto* label = as("caption", new FittedLabel(name, fill, side));
    label->setText(caption.trimmed());
    return label;
}

QGridLayout* gridIn(QWidget* panel)
{
    auto* grid = new QGridLayout(panel);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setSpacing(0);
    return grid;
}

/// "2:05:09": the hours have one digit.
QString withOneDigitOfHours(RaceTime time)
{
    return time.text().right(7);
}

}

FormPantalla::FormPantalla(const QString& race, Mode mode, QWidget* opener, const platform::Clock& clock)
    : PublicScreen("FormPantalla", opener, clock)
    , mode_(mode)
    , lapsPanel_(lapsPanel())
    , groupsPanel_(groupsPanel())
    , timePanel_(timePanel("time", text::tempsCursa, raceTime_))
    , gapPanel_(timePanel("gap", text::diferenciaPrimer, gap_))
{
    raceTime_->setObjectName("Label2");
    gap_->setObjectName("Label4");
    auto* board = named(new QFrame, "bigClock");
    grid_ = gridIn(board);
    grid_->setSpacing(6);
    for (QWidget* panel : {lapsPanel_, groupsPanel_, timePanel_, gapPanel_})
        panel->setParent(board);
    contents()->addWidget(board, 1);
    setHeadline(race);
    setWindowTitle(text::zadidarozaContaVoltes);

    strip()->addWidget(commands().button(Command::menu("op", text::opcions,
        {modeCommand(0, text::cronometreSol, Mode::clock), modeCommand(1, text::cronometreIVoltes, Mode::laps),
            modeCommand(2, text::cronometreVoltesICategories, Mode::groups), Command::separator(),
            Command("op3", text::sortida, [this] { close(); })})));
    strip()->addStretch(1);
    setForSpectators(true);
    showTimes({}, {});
    showLaps(0, {});
}

Command FormPantalla::modeCommand(int index, const QString& caption, Mode mode)
{
    const auto choose = [this, mode] {
        mode_ = mode;
        arrange();
    };
    return Command(indexed("op1", index), caption, choose).ticked([this, mode] { return mode_ == mode; });
}

QWidget* FormPantalla::lapsPanel()
{
    auto* panel = named(new QFrame, "laps");
    QGridLayout* grid = gridIn(panel);
    grid->addWidget(words("Label8", text::falten, 0.13), 0, 0);
    grid->addWidget(lapCount_ = (new FittedLabel("Label1", 0.86))->bold(), 0, 1);
    grid->addWidget(words("Label9", text::vts, 0.13), 0, 2);
    grid->setColumnStretch(0, 1);
    grid->setColumnStretch(1, 3);
    grid->setColumnStretch(2, 1);
    return panel;
}

QWidget* FormPantalla::groupsPanel()
{
    auto* panel = named(new QFrame, "Frame1");
    auto* column = new QVBoxLayout(panel);
    column->setSpacing(6);
    for (int place = 0; place < mostGroups; ++place) {
        auto* row = new QWidget;
        QGridLayout* grid = gridIn(row);
        grid->setHorizontalSpacing(16);
        grid->addWidget(
            counts_[size_t(place)] = as("tile", (new FittedLabel(indexed("Label11", place), 0.7))->bold()), 0, 0);
        grid->addWidget(
            titles_[size_t(place)] = (new FittedLabel(indexed("Label5", place), 0.5, Qt::AlignLeft))->bold(), 0, 1);
        grid->setColumnStretch(0, 1);
        grid->setColumnStretch(1, 4);
        column->addWidget(rows_[size_t(place)] = row, 1);
    }
    return panel;
}

QWidget* FormPantalla::timePanel(const QString& name, const QString& caption, FittedLabel*& figures)
{
    auto* panel = named(new QFrame, name);
    QGridLayout* grid = gridIn(panel);
    auto* heading = words(name == "time" ? "Label6" : "Label7", caption, 0.6);
    grid->addWidget(heading, 0, 0);
    grid->addWidget(figures = (new FittedLabel({}, 0.8))->bold(), 1, 0);
    grid->setRowStretch(0, 1);
    grid->setRowStretch(1, 4);
    heading->installEventFilter(this);
    figures->installEventFilter(this);
    return panel;
}

void FormPantalla::arrange()
{
    const bool hasGroups = std::ranges::any_of(rows_, [](const QWidget* row) { return !row->isHidden(); });
    const bool showsGroups = mode_ == Mode::groups && hasGroups;
    const bool showsLaps = mode_ != Mode::clock;
    for (QWidget* panel : {lapsPanel_, groupsPanel_, timePanel_, gapPanel_})
        grid_->removeWidget(panel);
    if (showsLaps) {
        grid_->addWidget(lapsPanel_, 0, 0, 1, showsGroups ? 1 : 2);
        if (showsGroups)
            grid_->addWidget(groupsPanel_, 0, 1);
        grid_->addWidget(timePanel_, 1, 0);
        grid_->addWidget(gapPanel_, 1, 1);
    } else {
        grid_->addWidget(timePanel_, 0, 0, 1, 2);
        grid_->addWidget(gapPanel_, 1, 0, 1, 2);
    }
    grid_->setRowStretch(0, showsLaps ? 7 : 5);
    grid_->setRowStretch(1, showsLaps ? 3 : 4);
    grid_->setColumnStretch(0, 1);
    grid_->setColumnStretch(1, 1);
    lapsPanel_->setVisible(showsLaps);
    groupsPanel_->setVisible(showsGroups);
    for (const char* name : {"Label8", "Label9"})
        lapsPanel_->findChild<QWidget*>(name)->setVisible(!showsGroups && laps_ > 0);
}

void FormPantalla::showTimes(std::optional<RaceTime> race, RaceTime sinceLeader)
{
    const QString gap = withOneDigitOfHours(race ? std::max(sinceLeader, RaceTime()) : RaceTime());
    raceTime_->setText(withOneDigitOfHours(std::max(race.value_or(RaceTime()), RaceTime())));
    gap_->setText(mode_ == Mode::clock ? gap : gap.right(5));
}

void FormPantalla::showLaps(int laps, const std::array<std::optional<GroupLaps>, mostGroups>& groups)
{
    laps_ = laps;
    lapCount_->setText(QString::number(laps));
    platform::setState(lapsPanel_, "finished", laps == 0);
    for (size_t place = 0; place < groups.size(); ++place) {
        const GroupLaps group = groups[place].value_or(GroupLaps());
        rows_[place]->setVisible(groups[place].has_value());
        titles_[place]->setText(group.title);
        counts_[place]->setText(group.laps ? QString::number(*group.laps) : QString());
        platform::setState(counts_[place], "finished", group.laps == 0);
    }
    for (const auto& column : {titles_, counts_}) {
        QStringList words;
        for (const FittedLabel* label : column)
            words.append(label->text());
        for (FittedLabel* label : column)
            label->setSizedFor(words);
    }
    arrange();
}

bool FormPantalla::eventFilter(QObject* watched, QEvent* event)
{
    if (event->type() == QEvent::MouseButtonDblClick && dynamic_cast<FittedLabel*>(watched))
        close();
    return PublicScreen::eventFilter(watched, event);
}

}
