#pragma once
#include "platform/ui/windows/window.h"
#include "riders/changes/bulk_changes.h"
#include "riders/texts.h"
#include "riders/ui/changes/start_offsets_panel.h"
#include "riders/ui/list/list_grid.h"

namespace riders {

/// What the commands of the rider list work with. It is as long-lived as its window, so replies keep a copy.
struct ListDesk {
    platform::Window* window;
    const common::Installation& installation;
    RiderList& list;
    ListGrid& grid;
    /// Shows the list as it is now, with this rider as the current one; 0 keeps who it was.
    std::function<void(int rider)> display;
    std::shared_ptr<PanelValues> startOffsets = std::make_shared<PanelValues>(); ///< as they were typed last

    const RiderTable& table() const { return list.table(); }

    /// After something was stored.
    void changed(int rider = 0) const
    {
        list.catchUp();
        display(rider);
    }
    /// The same when it was about nobody else.
    void riderChanged(int rider) const
    {
        list.refreshRider(rider);
        display(rider);
    }

    /// The window shows that it is at work, and then the list as it is now. Gives what `work` gives.
    template <class Work>
    auto atWork(Work work) const
    {
        const platform::Busy busy(window);
        const auto outcome = work();
        changed();
        return outcome;
    }
    /// The same for a command on many riders, whose number is told.
    void changeMany(const std::function<ManyChanged()>& work) const
    {
        const ManyChanged many = atWork(work);
        window->report(text::ridersChanged.with(many.riders), many.remarks);
    }

    /// Without blanks around it; empty when the operator cancels.
    QString askFor(const platform::TextQuestion& question) const
    {
        return platform::askForText(window, question).value_or(QString()).trimmed();
    }
};

}
