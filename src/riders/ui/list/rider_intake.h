#pragma once
#include "riders/list/quick_entry.h"
#include "riders/ui/list/list_desk.h"

namespace riders {

class QuickEntryPanel;

/// Leads the operator from what he types into the entry box to a registered rider: it asks what
/// `QuickEntry` has to know, and opens the pickers and the form on the way.
class RiderIntake {
public:
    /// `masters` are those of this computer; riders are looked up in `master`.
    RiderIntake(const ListDesk& desk, QuickEntryPanel& panel, std::shared_ptr<racedata::Masters> masters,
        const racedata::MasterChoice& master);

    void useMaster(const racedata::MasterChoice& master);
    QString masterTitle() const { return entry_->master().title(); }
    /// Riders are entered into the race that the list shows now.
    void followList();
    /// More riders of this one's club or sponsor.
    void enterClubOf(const ListedRider& rider);

private:
    void follow(const EntryStep& step);
    void tellFindings(const EntryStep& step);

    const ListDesk& desk_;
    QuickEntryPanel& panel_;
    std::shared_ptr<racedata::Masters> masters_;
    std::unique_ptr<QuickEntry> entry_;
};

}
