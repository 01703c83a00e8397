#include "riders/ui/changes/rider_events_window.h"

#include "common/ui/leave_unstored.h"
#include "common/ui/loss_question.h"
#include "common/values/names.h"
#include "platform/text/dotted.h"
#include "racedata/track/event_entries.h"
#include "riders/texts.h"

#include <QGridLayout>

namespace riders {

using platform::Command;

RiderEventsWindow::RiderEventsWindow(const ListDesk& desk)
    : Window("Frame10", desk.window)
    , desk_(desk)
    , rider_(desk.grid.current())
    , events_(carregaProvesCorredor(race(), rider_->DNI))
{
    constexpr int rowsOfColumn = 17;
    QGridLayout* grid = sheet(body(), text::eventsOfRider);
    grid->setVerticalSpacing(4);
    for (const RiderEvent& each : events_) {
        const int index = int(ticks_.size());
        ticks_.push_back(platform::named(new platform::CheckBox(each.event.titol), "Check3", index));
        grid->addWidget(ticks_.back(), index % rowsOfColumn, index / rowsOfColumn);
    }

    addButton(step(0, "<<", -1), Role::aside);
    addButton(step(1, ">>", 1), Role::aside);
    addButton(Command("Command16(0)", text::validar, [this] {
        const QStringList remarks = store();
        display();
        remarks.isEmpty() ? report(text::eventsOfRiderStored) : say(remarks.join(u' '));
    }));
    const auto storeAndLeave = [this] {
        const QStringList remarks = store();
        desk_.window->say(remarks.join(u' '));
        display();
        close();
    };
    addButton(Command("Command16(1)", text::validarSortir, storeAndLeave), Role::main);
    setMinimumWidth(620);
    display();
}

Command RiderEventsWindow::step(int index, const QString& caption, int rows)
{
    const auto neighbour = [this, rows]() -> ListRow {
        const auto row = size_t(desk_.grid.currentRow() + rows);
        return row < desk_.list.rows().size() ? desk_.list.rows()[row] : nullptr;
    };
    const auto goOn = [=, this] {
        const ListRow next = neighbour();
        const QStringList remarks = store();
        rider_ = next;
        desk_.display(rider_->id);
        display();
        if (!remarks.isEmpty())
            say(remarks.join(u' '));
    };
    return Command(platform::indexed("Command18", index), caption, goOn).when([=] { return neighbour() != nullptr; });
}

void RiderEventsWindow::display()
{
    setTitle(QString("%1  %2").arg(rider_->dorsal).arg(common::fullName(*rider_)),
        platform::dotted({rider_->categoria, rider_->publicitat}));
    const QString fault = racedata::faultOfIdentity(race().database(), rider_->DNI);
    if (!fault.isEmpty())
        say(fault);
    const std::vector<RiderEvent> now = carregaProvesCorredor(race(), rider_->DNI);
    for (size_t i = 0; i < events_.size(); ++i) {
        const bool isSame = i < now.size() && now[i].event.clau == events_[i].event.clau;
        events_[i].isEntered = isSame && fault.isEmpty() ? now[i].isEntered : std::nullopt;
        ticks_[i]->setChecked(events_[i].isEntered.value_or(false));
        ticks_[i]->setEnabled(events_[i].isEntered.has_value());
        if (fault.isEmpty() && !events_[i].isEntered)
            say(text::eventCannotBeRead.with(events_[i].event.clau));
    }
}

std::vector<size_t> RiderEventsWindow::eventsLost() const
{
    std::vector<size_t> lost;
    for (size_t i = 0; i < events_.size(); ++i)
        if (events_[i].isEntered.value_or(false) && !ticks_[i]->isChecked()
            && racedata::hasEventResult(race().database(), events_[i].event.clau, rider_->DNI))
            lost.push_back(i);
    return lost;
}

std::vector<RiderEvent> RiderEventsWindow::changed() const
{
    std::vector<RiderEvent> changed;
    for (size_t i = 0; i < events_.size(); ++i)
        if (events_[i].isEntered && *events_[i].isEntered != ticks_[i]->isChecked())
            changed.push_back({events_[i].event, ticks_[i]->isChecked()});
    return changed;
}

QStringList RiderEventsWindow::store()
{
    const auto loss = [this] {
        QStringList titles;
        for (const size_t event : eventsLost())
            titles.append(events_[event].event.titol);
        return titles.isEmpty() ? common::Loss() : common::Loss{text::eventResultsGo.with(titles.join(", ")), titles};
    };
    QStringList remarks;
    const auto storeThem = [&] { remarks = gravaProvesCorredor(race(), rider_->DNI, rider_->dorsal, changed()); };
    if (common::takesAway(this, race().database(), {text::eventResultsGo, {}, loss}, storeThem))
        return remarks;
    for (const size_t event : eventsLost())
        ticks_[event]->setChecked(true); // he stays there, and the rest is stored
    return store();
}

bool RiderEventsWindow::mayClose()
{
    return changed().empty() || common::leavesUnstored(this);
}

}
