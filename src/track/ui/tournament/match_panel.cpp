#include "track/ui/tournament/match_panel.h"

#include "capture/texts.h"
#include "common/ui/time_box.h"
#include "common/ui/typed_ahead.h"
#include "platform/text/numbers.h"
#include "platform/ui/boxes/enter_key.h"
#include "track/texts.h"
#include "track/typed_time.h"

#include <QCoreApplication>
#include <QGridLayout>
#include <QKeyEvent>

namespace track {

using platform::as;
using platform::indexed;
using platform::named;
using platform::on;
using platform::setState;

namespace {

constexpr int numberWidth = 30;
constexpr int bibWidth = 46;
constexpr int tickWidth = 74;
constexpr int timeWidth = 140;
constexpr int winnerWidth = 76;
constexpr int nameIndent = 8;
constexpr int spacing = 4;

/// A race box. A double click counts once, or its second click would give the race to the other rider.
class Tick : public QPushButton {
protected:
    void mouseDoubleClickEvent(QMouseEvent*) override { }
};

}

MatchPanel::MatchPanel(platform::Window& window, Tournament& tournament, std::function<void()> showStandings)
    : RoundPanel(window, tournament)
    , rows_(tournament.round().matches.size())
    , showStandings_(std::move(showStandings))
{
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addWidget(head());
    for (size_t row = 0; row < rows_.size(); ++row)
        column->addWidget(addRow(row), 1);
    column->addStretch();
}

QWidget* MatchPanel::head() const
{
    auto* head = as("matchHead", new QFrame);
    auto* row = new QHBoxLayout(head);
    row->setContentsMargins(2 + numberWidth + spacing, 4, 2, 4);
    row->setSpacing(spacing);
    row->addWidget(cell("heading", text::dorsal, bibWidth, Qt::AlignRight));
    row->addSpacing(nameIndent);
    row->addWidget(cell("heading", text::matchRider, 0, Qt::AlignLeft), 1);
    if (!tournament_.isPursuit())
        for (const QString& race : QStringList{"1ª", "2ª", text::matchDecider})
            row->addWidget(cell("heading", race, tickWidth));
    else
        row->addWidget(cell("heading", text::temps, timeWidth));
    if (tournament_.isPursuit() && !tournament_.isQualifying())
        row->addWidget(cell("heading", {}, tickWidth));
    row->addWidget(cell("heading", text::matchWinner, winnerWidth));
    return head;
}

QWidget* MatchPanel::addRow(size_t row)
{
    const int index = int(row);
    Row& shown = rows_[row];
    shown.frame = named(block(index), "match", index);
    shown.frame->setMaximumHeight(72);
    auto* grid = new QGridLayout(shown.frame);
    grid->setContentsMargins(0, 1, 0, 1);
    grid->setHorizontalSpacing(spacing);
    grid->setVerticalSpacing(1);
    grid->setColumnStretch(1, 1);
    const QString number = QString::number(tournament_.numberOfMatch(row));
    grid->addWidget(named(cell("matchNumber", number, numberWidth), "Label11", index), 0, 0, 2, 1);

    for (const Side side : {0u, 1u}) {
        const Seed& rider = tournament_.round().matches[row].riders[side];
        Line& line = shown.lines[side];
        auto* boxes = new QHBoxLayout;
        boxes->setSpacing(spacing);
        grid->addLayout(boxes, int(side), 1);
        line.bib = cell("rider", platform::numberOrNothing(rider.dorsal), bibWidth, Qt::AlignRight);
        line.name = cell("rider", rider.name, 0, Qt::AlignLeft);
        boxes->addWidget(named(line.bib, side ? "Label4" : "Label2", index));
        boxes->addSpacing(nameIndent);
        boxes->addWidget(named(line.name, side ? "Label3" : "Label1", index), 1);
        if (rider.dorsal == 0)
            continue;
        if (!tournament_.isPursuit()) {
            for (size_t race = 0; race <= Match::decider; ++race)
                addTick(boxes, row, side, QString("Check%1").arg(2 * race + side + 1),
                    [race, side](Match& match) { match.tick(race, side); });
            continue;
        }
        addTime(boxes, row, side);
        if (!tournament_.isQualifying())
            addTick(boxes, row, side, side ? "Check9" : "Check8", [side](Match& match) { match.faster = side; });
    }
    shown.winner = named(cell("watched", {}, winnerWidth), "Label5", index);
    grid->addWidget(shown.winner, 0, 2, 2, 1);
    return shown.frame;
}

void MatchPanel::addTick(
    QBoxLayout* into, size_t row, Side side, const QString& name, std::function<void(Match&)> change)
{
    auto* tick = named(as("tick", new Tick), name, int(row));
    tick->setCheckable(true);
    tick->setFixedWidth(tickWidth);
    tick->setMaximumHeight(28);
    tick->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Expanding);
    into->addWidget(tick);
    rows_[row].lines[side].ticks.push_back(tick);
    on(tick, &QPushButton::clicked, this, [this, row, change] {
        window_.attempt([&] { tournament_.changeMatch(row, change); });
        display();
    });
}

void MatchPanel::addTime(QBoxLayout* into, size_t row, Side side)
{
    auto* box
        = new common::TimeBox(indexed(side ? "Text5" : "Text4", int(row)), common::TimeBox::Precision::thousandths);
    box->setFixedWidth(timeWidth);
    platform::enterAtDoubleClick(box);
    box->setTime(tournament_.round().matches[row].times[side]);
    into->addWidget(box);
    rows_[row].lines[side].time = box;
    addBox(box, [this, row, side] { return storeTime(row, side); });
    box->installEventFilter(this);
    on(box, &QLineEdit::editingFinished, this, [this, box, row, side] {
        if (box->isVisible() && faultOfTime(box->text()).isEmpty())
            storeTime(row, side);
    });
}

bool MatchPanel::storeTime(size_t row, Side side)
{
    common::TimeBox* box = rows_[row].lines[side].time;
    if (const QString fault = faultOfTime(box->text()); !fault.isEmpty() && !box->text().isEmpty()) {
        window_.say(fault);
        return false;
    }
    const auto time = box->time();
    box->setModified(false);
    if (time == tournament_.round().matches[row].times[side])
        return true;
    const bool isStored
        = window_.attempt([&] { tournament_.changeMatch(row, [&](Match& match) { match.setTime(side, time); }); });
    display();
    showStandings_();
    return isStored;
}

bool MatchPanel::eventFilter(QObject* box, QEvent* event)
{
    auto* time = static_cast<common::TimeBox*>(box);
    if (event->type() != QEvent::KeyPress || !common::isFigure(static_cast<QKeyEvent&>(*event)) || !time->isModified()
        || time->hasSelectedText() || time->text().size() != time->form().size())
        return false;
    Q_EMIT time->entered();
    QCoreApplication::sendEvent(window_.focusWidget(), event);
    return true;
}

void MatchPanel::display()
{
    for (size_t row = 0; row < rows_.size(); ++row) {
        const Match& match = tournament_.round().matches[row];
        rows_[row].winner->setText(match.winnerText());
        setState(rows_[row].frame, "wrong", false);
        for (const Side side : {0u, 1u}) {
            const Line& line = rows_[row].lines[side];
            for (QLabel* label : {line.bib, line.name})
                setState(label, "on", match.winner() == side);
            for (size_t race = 0; race < line.ticks.size(); ++race) {
                const bool won = (line.time ? match.faster : match.races[race]) == side;
                line.ticks[race]->setChecked(won);
                line.ticks[race]->setText(won ? "✓" : "");
                line.ticks[race]->setEnabled(match.canRide(race) && tournament_.stage() != Tournament::Stage::over);
            }
            if (line.time)
                line.time->setEnabled(tournament_.stage() != Tournament::Stage::over);
        }
    }
}

void MatchPanel::refuse(size_t row, const QString& problem)
{
    window_.say(problem, rows_[row].frame);
    const auto& [first, second] = rows_[row].lines;
    const auto lacksTime = [](const Line& line) { return line.time && line.time->text().isEmpty(); };
    if (first.time)
        (lacksTime(second) && !lacksTime(first) ? second : first).time->setFocus();
    else
        first.ticks[tournament_.round().matches[row].isLevel() ? Match::decider : 0]->setFocus();
}

}
