#pragma once
#include "platform/ui/controls/double_click.h"
#include "platform/ui/controls/entry_box.h"
#include "platform/ui/windows/window.h"
#include "sprints/points_race.h"

namespace sprints {

/// What the panels of the points-race window share. It lives as long as the window.
struct SprintDesk {
    platform::Window& window;
    PointsRace& race;
    /// Makes the rider's row the current one of the classification.
    std::function<void(int dorsal)> select;

    /// The number of sprints is set; until then nothing else can be entered.
    bool isOpen() const { return race.sprints().numEsprints() > 0; }

    /// Says the fault at the box, which is emptied and keeps the focus.
    void refuse(const QString& fault, QLineEdit* box) const
    {
        box->clear();
        box->setFocus();
        window.say(fault, box);
    }
};

inline platform::EntryBox* bibBox(const QString& name)
{
    auto* box = new platform::EntryBox(name, platform::EntryKind::digits, 4);
    box->setAlignment(Qt::AlignRight);
    platform::enterAtDoubleClick(box);
    return box;
}

}
