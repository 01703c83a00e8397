#include "setup/ui/race/proves_pista.h"

#include "common/texts.h"
#include "common/ui/loss_question.h"
#include "platform/text/captions.h"
#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/boxes/entry_box.h"
#include "platform/ui/boxes/number_box.h"
#include "platform/ui/controls/controls.h"
#include "racedata/texts.h"
#include "racedata/track/event_entries.h"
#include "setup/scales/scale_task.h"
#include "setup/texts.h"
#include "setup/ui/panels/panel.h"
#include "setup/ui/scales/datos_puntos.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QLabel>
#include <QPushButton>

#include <numeric>

namespace setup {

using platform::named;
using platform::on;

namespace {

constexpr int firstGroupColumn = 2;

std::vector<platform::Column<racedata::TrackEvent>> columns()
{
    std::vector<platform::Column<racedata::TrackEvent>> result = {
        {platform::caption(text::prova), 24, Qt::AlignLeft,
            [](const racedata::TrackEvent& event) { return event.clau; }},
        {text::classTitle, 0, Qt::AlignLeft, [](const racedata::TrackEvent& event) { return event.titol; }},
    };
    for (size_t group = 0; group < racedata::trackGroups.size(); ++group)
        result.push_back({racedata::trackGroups[group], 5, Qt::AlignHCenter,
            [group](const racedata::TrackEvent& event) { return QString(event.puntua[group] ? "✓" : ""); }});
    return result;
}

}

ProvesPista::ProvesPista(std::shared_ptr<common::Race> shared, platform::Reply<> done, QWidget* opener)
    : SettingsWindow("ProvesPista", std::move(shared), std::move(done), opener)
    , known_(racedata::TrackEvents::read(race().folder()))
    , events_(columns())
    , grid_(new platform::Grid("Frame10"))
    , title_(new platform::EntryBox("Text5", platform::EntryKind::text, 40))
    , whoScores_(new platform::Options("Option7", 0, {text::allScore, text::onlyMarkedScore}, 2))
{
    setTitle(text::pruovesACellebrar, race().record().titolCursa);
    auto* parts = new QHBoxLayout;
    parts->setSpacing(16);
    body()->addLayout(parts, 1);
    addKinds(parts);
    auto* right = new QVBoxLayout;
    right->setSpacing(8);
    parts->addLayout(right, 1);
    addEvents(right);
    addScoring(right);
    addButton("Command17", text::continuar, Role::main, [this] { store(); });

    const TrackMeeting meeting = stored();
    for (size_t kind = 0; kind < kinds_.size(); ++kind)
        changeCount(kind, meeting.counts[kind]);
    whoScores_->choose(meeting.onlyMarkedScore);
    takeCounts();
    begin(meeting);
    edit(0);
}

void ProvesPista::addKinds(QBoxLayout* into)
{
    auto* grid = sheet(into, text::pruovesACellebrar);
    grid->setVerticalSpacing(4);
    grid->setRowStretch(int(racedata::trackEventKinds().size()), 1);
    for (int i = 0; i < int(racedata::trackEventKinds().size()); ++i) {
        Kind kind{named(new QCheckBox(racedata::trackEventKinds()[size_t(i)].nom), "Check1", i),
            new platform::NumberBox(
                QString("Text4(%1)").arg(i), platform::NumberBox::Kind::whole, racedata::TrackEvents::most),
            named(new QPushButton("−"), "Command11", i), named(new QPushButton("+"), "Command12", i)};
        int column = 0;
        for (QWidget* const cell : std::initializer_list<QWidget*>{kind.held, kind.less, kind.count, kind.more})
            grid->addWidget(cell, i, column++);
        for (QPushButton* const button : {kind.less, kind.more})
            button->setFixedWidth(40);
        if (!racedata::trackEventKinds()[size_t(i)].offered)
            kind.held->setToolTip(text::teamEventsAsPursuit.with(text::persecucioIndividual));
        const size_t place = size_t(i);
        on(kind.held, &QCheckBox::clicked, this, [this, place](bool held) {
            if (!held)
                kinds_[place].whenHeld = std::max(1, kinds_[place].count->whole());
            changeCount(place, held ? kinds_[place].whenHeld : 0);
            takeCounts();
        });
        on(kind.less, &QPushButton::clicked, this, [this, place] {
            changeCount(place, std::max(1, kinds_[place].count->whole() - 1));
            takeCounts();
        });
        on(kind.more, &QPushButton::clicked, this, [this, place] {
            changeCount(place, kinds_[place].count->whole() + 1);
            takeCounts();
        });
        on(kind.count, &QLineEdit::editingFinished, this, [this] { takeCounts(); });
        kinds_.push_back(kind);
    }
}

void ProvesPista::addScoring(QBoxLayout* into)
{
    auto* grid = sheet(into, text::scoringControl);
    auto* scale = named(new platform::Button(text::pointsToShare), "Command15");
    grid->addWidget(whoScores_, 0, 0);
    grid->addWidget(scale, 0, 1);
    grid->setColumnStretch(0, 1);
    on(scale, &QPushButton::clicked, this,
        [this] { open(new Datos_Puntos(meetingScaleTask(sharedRace()), {}, this)); });
}

void ProvesPista::addEvents(QBoxLayout* into)
{
    auto* sheetGrid = sheet(into, text::eventsThatScore, 1);
    grid_->setRows(&events_);
    grid_->setSelectionMode(QAbstractItemView::SingleSelection);
    grid_->setMinimumWidth(700);
    sheetGrid->addWidget(grid_, 0, 0);
    auto* line = new QHBoxLayout;
    line->addWidget(title_, 1);
    for (size_t group = 0; group < groups_.size(); ++group) {
        groups_[group] = named(new QCheckBox(racedata::trackGroups[group]), racedata::trackGroups[group]);
        line->addWidget(groups_[group]);
        on(groups_[group], &QCheckBox::clicked, this,
            [this, group](bool scores) { change([&](racedata::TrackEvent& event) { event.puntua[group] = scores; }); });
    }
    sheetGrid->addLayout(line, 1, 0);
    on(grid_, &platform::Grid::currentRowChanged, this, [this](int row) { edit(row); });
    on(grid_, &platform::Grid::clicked, this, [this](const QModelIndex& cell) {
        if (const int group = cell.column() - firstGroupColumn; group >= 0)
            groups_[size_t(group)]->click();
    });
    on(grid_, &platform::Grid::chosen, this, [this] { title_->setFocus(Qt::TabFocusReason); });
    on(title_, &QLineEdit::textEdited, this,
        [this](const QString& title) { change([&](racedata::TrackEvent& event) { event.titol = title; }); });
    title_->setStandIns([this](const QString& title) {
        const racedata::TrackEvent* event = events_.at(currentEvent());
        return event && title == event->clau;
    });
}

int ProvesPista::currentEvent() const
{
    return std::max(0, grid_->currentRow());
}

/// Enter leads from title to title, and behind the last one on.
void ProvesPista::keyPressEvent(QKeyEvent* event)
{
    const int next = currentEvent() + 1;
    if (!platform::isEnter(*event) || !title_->hasFocus() || next >= events_.rowCount())
        return SettingsWindow::keyPressEvent(event);
    grid_->goTo(next);
    title_->selectAll();
}

void ProvesPista::changeCount(size_t kind, int count)
{
    const Kind& row = kinds_[kind];
    row.held->setChecked(count > 0);
    row.held->setEnabled(racedata::trackEventKinds()[kind].offered || count > 0);
    row.count->setNumber(count);
    for (QWidget* const control : std::initializer_list<QWidget*>{row.count, row.less, row.more})
        control->setEnabled(count > 0);
}

racedata::TrackEventCounts ProvesPista::counts() const
{
    racedata::TrackEventCounts counts{};
    for (size_t kind = 0; kind < counts.size(); ++kind)
        counts[kind] = kinds_[kind].count->whole();
    return counts;
}

bool ProvesPista::takeCounts()
{
    for (const Kind& kind : kinds_)
        if (const QString problem = kind.count->problem(); !problem.isEmpty()) {
            say(problem, kind.count);
            return false;
        }
    const racedata::TrackEventCounts wanted = counts();
    if (std::accumulate(wanted.begin(), wanted.end(), 0) > racedata::TrackEvents::most) {
        say(text::mostTrackEvents.with(racedata::TrackEvents::most), focusWidget());
        return false;
    }
    say({});
    const racedata::TrackEvents now = known_.with(wanted);
    if (now.proves != events_.entries()) {
        events_.show(now.proves);
        edit(currentEvent());
    }
    return true;
}

void ProvesPista::edit(int row)
{
    const racedata::TrackEvent* event = events_.at(row);
    title_->setEnabled(event);
    title_->setText(event ? event->titol : QString());
    for (size_t group = 0; group < groups_.size(); ++group) {
        groups_[group]->setEnabled(event);
        groups_[group]->setChecked(event && event->puntua[group]);
    }
}

void ProvesPista::change(const std::function<void(racedata::TrackEvent&)>& change)
{
    const int row = currentEvent();
    std::vector<racedata::TrackEvent> events = events_.entries();
    if (row >= int(events.size()))
        return;
    change(events[size_t(row)]);
    const racedata::TrackEvent& changed = events[size_t(row)];
    std::erase_if(known_.proves, [&](const racedata::TrackEvent& each) { return each.clau == changed.clau; });
    known_.proves.push_back(changed);
    events_.show(std::move(events));
}

TrackMeeting ProvesPista::stored()
{
    race().lookForForeignChanges();
    return TrackMeeting::read(race());
}

TrackMeeting ProvesPista::entered()
{
    return {{events_.entries()}, counts(), whoScores_->chosen() == 1};
}

common::Loss ProvesPista::lossWith(const racedata::TrackEvents& held)
{
    QStringList leaving;
    for (const racedata::TrackEvent& event : racedata::TrackEvents::read(race().folder()).proves)
        if (std::ranges::find(held.proves, event.clau, &racedata::TrackEvent::clau) == held.proves.end()
            && racedata::hasResults(race().database(), event.clau))
            leaving.append(event.titol);
    return leaving.isEmpty() ? common::Loss()
                             : common::Loss{text::eventsWithResultsLeave.with(leaving.join(", ")), leaving};
}

void ProvesPista::store()
{
    const auto settled = takeCounts() ? toStore() : std::nullopt;
    if (settled
        && common::takesAway(this, race().database(),
            {text::eventsWithResultsLeave, text::pruovesACellebrar, [&] { return lossWith(settled->events); }},
            [&] { gravaProvesPista(race(), *settled); }))
        closeStored();
}

}
