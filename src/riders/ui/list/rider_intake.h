#pragma once
#include "common/ui/typed_ahead.h"
#include "riders/list/quick_entry.h"
#include "riders/ui/list/list_desk.h"

#include <map>

namespace riders {

class QuickEntryPanel;

/// Leads the operator from what he types into the entry box to a registered rider: it asks what
/// `QuickEntry` has to know, and opens the pickers and the form on the way.
class RiderIntake {
public:
    /// `masters` are those of this computer; riders are looked up in `master`.
    RiderIntake(const ListDesk& desk, QuickEntryPanel& panel, std::shared_ptr<racedata::Masters> masters,
        const racedata::MasterChoice& master, const platform::Clock& clock);

    void useMaster(const racedata::MasterChoice& master);
    QString masterTitle() const { return entry_->master().title(); }
    /// Riders are entered into the race that the list shows now.
    void followList();
    /// More riders of this one's club or sponsor.
    void enterClubOf(const ListedRider& rider);
    /// The operator has read what was refused.
    void forgetRefused()
    {
        refused_.forget({});
        refusedBibs_.clear();
        newBibs_.clear();
    }

private:
    void enter(EntryBy by, const QString& typed);
    /// `typed` is what he was found by, and his bib may wait behind it; empty where somebody has chosen him from a
    /// list.
    void follow(const EntryStep& step, const QString& typed = {});
    platform::Window& openRiders(const EntryStep& step);
    platform::Window& openClubs(const EntryStep& step);
    /// It covers this window, and says what was to be said.
    void openForm(const EntryStep& step, int dorsal, const QString& said);
    /// Asks what they ask; gives back what only has to be said.
    QString tellFindings(const EntryStep& step);
    /// The box is ready for the next one, or he is entered already.
    void nextRider();
    /// The bib that waits behind the rider who is being entered; empty when somebody else waits there.
    QString takeBibBehind();
    /// First says who has his own, if somebody has.
    void askForBib(const EntryStep& step, bool wasTyped);
    /// `behind` was typed behind him, before anybody was asked. What is longer than a bib can be is the next rider,
    /// typed on without looking. He and "Cancel" leave this one the bib that is proposed, or none if one was refused.
    /// Nobody is asked where the next rider waits already: this one `takesProposed`.
    void giveBib(int id, QString behind = {}, bool takesProposed = false);
    /// False when somebody is typed under the message: it closes, and he is the next rider.
    bool isRead(const QString& message);
    std::vector<int> wearersOf(int dorsal) const;
    void remarkOnBib(int dorsal, const QString& remark);
    /// Those of `refusedBibs_` who still have none.
    QString withoutBib() const;
    /// As long as the result lives, whoever is typed waits for the entry box.
    std::unique_ptr<common::TypedAhead> ridersTypedUnder(platform::Window& front, const QString& said = {});
    /// Until something is chosen from the list that covers the window; it says what was to be said.
    void awaitUnder(platform::Window& picker, const QString& said);
    void leavePicker();
    /// He was typed while something else was in front.
    void await(platform::Window& front, const QString& typed, const QString& said = {});
    /// Goes with the next entry.
    void say(const QString& warning);
    /// Stays to be read while riders are entered one right after the other.
    void sayRefused(const QString& refusal);

    const ListDesk& desk_;
    QuickEntryPanel& panel_;
    std::shared_ptr<racedata::Masters> masters_;
    const platform::Clock& clock_;
    std::unique_ptr<QuickEntry> entry_;
    QStringList waiting_;
    QString begun_; ///< still lacks its Enter
    std::unique_ptr<common::TypedAhead> underPicker_; ///< while a list of surnames or clubs waits for its choice
    common::RefusedJustNow refused_;
    QString unread_; ///< stood in the line when Enter in the empty box asked for a new rider, who may not be wanted
    std::map<int, QString> refusedBibs_; ///< by rider
    /// Who has another one than was typed or proposed first, and what there is to say about a new one: until somebody
    /// has read it, or it has another wearer.
    struct NewBib {
        int dorsal;
        std::vector<int> wearers;
        QString remark;
    };
    std::vector<NewBib> newBibs_;
};

}
