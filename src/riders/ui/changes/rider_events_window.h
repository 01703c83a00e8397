#pragma once
#include "riders/changes/rider_events.h"
#include "riders/ui/list/list_desk.h"

namespace riders {

/// Ticks the events of a track meeting in which the list's current rider rides, and steps from rider to rider.
class RiderEventsWindow : public platform::Window {
public:
    /// The list has a current rider.
    explicit RiderEventsWindow(const ListDesk& desk);

protected:
    bool mayClose() override;

private:
    common::Race& race() const { return *desk_.table().race(); }
    void display();
    /// Those that were ticked or unticked since.
    std::vector<RiderEvent> changed() const;
    /// Where he has a result that goes with his entry.
    std::vector<size_t> eventsLost() const;
    QStringList store();
    platform::Command step(int index, const QString& caption, int rows);

    ListDesk desk_;
    ListRow rider_;
    std::vector<RiderEvent> events_;
    std::vector<QCheckBox*> ticks_; ///< one for each event
};

}
