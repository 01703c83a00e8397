#pragma once
#include "road/keys/finish_boxes.h"
#include "road/keys/keys_in_work.h"
#include "road/newcomers/accepted_riders.h"
#include "road/newcomers/newcomer.h"
#include "road/notices/left_out_notices.h"

namespace road {

/// Riders who come in, as they are keyed into the boxes. Where the withdrawn are listed, bibs are theirs.
class KeyedNewcomers {
public:
    using Row = racedata::Arrivals::Row;
    using Rows = racedata::Arrivals::Rows;
    /// A bib that was keyed while a pressed mode corrects riders of the list.
    using CorrectsBib = std::function<void(const QString& bib)>;

    KeyedNewcomers(ArrivalBook& book, EnteredRiders& entered, ListInWork& list, const Official& official,
        EntryNotices& notices, CorrectsBib correctsBib);

    const FinishBoxes& boxes() const { return boxes_; }
    /// Whose laps or time the boxes hold.
    Row atTheBoxes() const { return accepted_.riders().empty() ? nullptr : accepted_.riders().back(); }
    /// No keys are waiting for others behind them.
    bool isIdle() const { return keys_.empty(); }
    /// Somebody's bib is shown, who still lacks his laps or his time. So it is behind Esc, with the focus in the box
    /// for bibs: if a time comes next, a mistyped one was wiped away.
    bool isHalfEntered() const;

    void enter(FinishBox box, const QString& text, ShownTime shown = ShownTime::kept);
    void enterDorsal(const QString& text);
    /// The rest of it may come next.
    void refuseKey(const QString& text, const Objection& objection);
    /// Whoever has his time and only waits for hundredths is stored without them.
    void completeWithoutHundredths();
    void stepBack();
    /// Whoever is half entered is named, unless Esc has left him: nothing that is typed from now on is his.
    void leave();
    /// What comes next is read without them.
    void forgetKeys() { keys_.forget(); }

    /// Chosen among those on the road; his bib is still to be entered.
    void pick(int dorsal);
    /// He takes the time of the last arrival.
    void pickAgain();

    // How riders are entered
    bool entersTies() const { return entersTies_ && !insertsWithOwnTime(); }
    void setEntersTies(bool ties);
    bool entersTimes() const { return insertsWithOwnTime() ? book_.hasTimes() : entersTimes_; }
    void setEntersTimes(bool times);
    /// Whatever is chosen for those who come in, until another choice is made.
    void insertWithOwnTime() { insertsWithOwnTime_ = true; }

    /// False when the official has taken it back.
    bool entraArribada(int dorsal, const racedata::Finish& finish, ShownTime shown = ShownTime::kept);

private:
    using Arrivals = racedata::Arrivals;

    const Arrivals& arrivals() const { return book_.arrivals(); }
    bool insertsWithOwnTime() const { return list_.inserts() && insertsWithOwnTime_; }

    Key keyOf(FinishBox box, const QString& text) const;

    /// Whoever is used to typing laps behind each bib may go on with them, and they pass for the next finisher.
    void enterBibAlone(int dorsal);
    /// Without an `objection` it is the time of whoever was refused last.
    void refuseBibAlone(const QString& text, const std::optional<Objection>& objection);
    /// Whoever goes on with times has typed laps in front of them, and these have passed for a bib.
    void nameLapsThatCameIn();
    bool mayBeLapsLost(int dorsal) const;
    /// Of a finish that has a time of its own.
    void enterKey(const Key& key, ShownTime shown = ShownTime::kept);
    /// Together with those before it.
    void readOn(const Key& key);
    /// A time behind the last finish may belong to the bib that has passed for its laps.
    void nameBibAmongLaps(const QString& time);
    void follow(const Reading& reading);
    /// The boxes are his, with what is proposed for him.
    void standAt(int dorsal);
    void awaitRestOf(const KeyedFinish& finish);
    void enterKeyed(const KeyedFinish& finish);
    QString proposedLaps() const;
    void enterCentesimes(const QString& text);
    /// `refused` was keyed for his hundredths.
    void enterBehindRefused(const QString& refused, const QString& text);
    void complete(std::optional<common::RaceTime> time, ShownTime shown = ShownTime::kept);

    /// His time was refused, and Enter tries again.
    void awaitTimeAgain();

    Newcomer newcomerWith(int dorsal) const;
    bool isBelieved(const Newcomer& newcomer, const TypedTime& time) const;
    /// His time may be typed again.
    void refuseTime(int dorsal, const QString& time);
    void storeFinish(int dorsal, const racedata::Finish& finish, const TypedTime& time);
    /// A Failure is also kept among the refusals.
    void storeFor(
        int dorsal, const Rows& concerned, const ArrivalBook::Edit& edit, const ArrivalBook::Beside& beside = {});
    /// He is the current one, and whoever is keyed next comes in behind everybody.
    void endFinish(int dorsal, bool tied);
    void withdraw(int dorsal);

    ArrivalBook& book_;
    EnteredRiders& entered_;
    ListInWork& list_;
    const Official& official_;
    EntryNotices& notices_;
    const CorrectsBib correctsBib_;

    bool entersTies_ = false;
    bool entersTimes_;
    bool insertsWithOwnTime_ = false;

    FinishBoxes boxes_;
    AcceptedRiders accepted_; ///< with the bib in its box
    KeysInWork keys_;
    LeftOutNotices leftOut_;
    int picked_ = 0; ///< bib
};

}
