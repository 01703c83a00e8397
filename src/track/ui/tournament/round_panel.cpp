#include "track/ui/tournament/round_panel.h"

#include <algorithm>

namespace track {

void RoundPanel::addBox(platform::EntryBox* box, std::function<bool()> store)
{
    boxes_.push_back({box, std::move(store)});
    platform::on(box, &platform::EntryBox::entered, this, [this, next = boxes_.size()] {
        QWidget* refused = this->store();
        goTo(next < boxes_.size() ? boxes_[next].box : refused ? refused : closingButton());
    });
}

QWidget* RoundPanel::closingButton() const
{
    return window_.findChild<QWidget*>("Command2(0)");
}

platform::EntryBox* RoundPanel::store()
{
    platform::EntryBox* refused = nullptr;
    QString problem;
    for (const Box& each : boxes_)
        if (!each.store() && !refused) {
            refused = each.box;
            problem = window_.said();
        }
    window_.say(problem, refused);
    return refused;
}

bool RoundPanel::storeTyped()
{
    platform::EntryBox* refused = store();
    if (refused)
        goTo(refused);
    return !refused;
}

void RoundPanel::takeFocus()
{
    const auto next = std::find_if(boxes_.rbegin(), boxes_.rend(), [](const Box& each) {
        return !each.box->text().isEmpty();
    }).base();
    if (boxes_.empty())
        setFocus();
    else
        goTo(next == boxes_.end() ? closingButton() : next->box);
}

void RoundPanel::goTo(QWidget* control)
{
    control->setFocus();
    if (auto* box = qobject_cast<QLineEdit*>(control))
        box->selectAll();
}

}
