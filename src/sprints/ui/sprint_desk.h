#pragma once
#include "common/values/names.h"
#include "platform/failure.h"
#include "platform/machine/clock.h"
#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/boxes/entry_box.h"
#include "platform/ui/windows/window.h"
#include "sprints/points_race.h"
#include "sprints/texts.h"

namespace sprints {

/// What the panels of the points-race window share. It lives as long as the window.
struct SprintDesk {
    platform::Window& window;
    PointsRace& race;
    /// Makes the rider's row the current one of the classification.
    std::function<void(int dorsal)> select;
    /// A sprint has been begun and is not stored.
    std::function<bool()> isInSprint;
    /// Stores the sprint if only its last Enter is missing.
    std::function<void()> storeTypedSprint;
    /// The keys go back to the sprint.
    std::function<void()> goOnWithSprint;
    /// This sprint has just been stored.
    std::function<void(const Sprint&)> haveScored;
    const platform::Clock& clock;

    /// The number of sprints is set; until then nothing else can be entered.
    bool isOpen() const { return race.sprints().numEsprints() > 0; }

    /// Of a Madison pair both.
    QString nameOf(const racedata::Rider& rider) const
    {
        return race.isMadison() && !rider.noms.isEmpty() ? rider.noms : common::shownName(rider);
    }

    /// Before a sprint is entered. A Failure when the operator keeps the points that were typed by hand.
    void confirmScoring() const
    {
        const QString typed = race.typedPoints().join("   ");
        if (!typed.isEmpty()
            && !platform::confirmsLoss(&window, text::typedPointsGo, {}, text::typedPointsGo.with(typed)))
            throw platform::Failure(text::typedPointsStay);
    }

    /// After a sprint has changed what some riders had been given at the results.
    void nameReplaced(const QStringList& points) const
    {
        if (!points.isEmpty())
            window.say(text::pointsWorkedOutAnew.with(points.join("   ")));
    }

    /// Says the fault at the box, which is emptied and keeps the focus.
    void refuse(const QString& fault, QLineEdit* box) const
    {
        box->clear();
        box->setFocus();
        window.say(fault, box);
    }
};

inline platform::EntryBox* bibBox(const QString& name, platform::EntryKind kind = platform::EntryKind::digits)
{
    auto* box = new platform::EntryBox(name, kind, 4);
    box->setAlignment(Qt::AlignRight);
    platform::enterAtDoubleClick(box);
    return box;
}

}
