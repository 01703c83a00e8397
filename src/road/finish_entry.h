#pragma once
#include "road/keyed_correction.h"
#include "road/keys_in_work.h"
#include "road/newcomer.h"
#include "road/tie_switch.h"

#include <vector>

namespace road {

/// The toolbar's modes. Each works on the rider of the current row, and again on every row that
/// is chosen while it lasts.
enum class EntryMode { finishes, edit, remove, insert, time, laps, tie, withdrawn, bonus, penalty };

/// The entry of a finish without its window: keys and values come in, what the boxes and the
/// list show comes out. A command that cannot be stored throws a Failure and leaves everything
/// as it was typed. What works on the list (its modes, corrections, copies) stands in finish_corrections.cpp.
class FinishEntry {
public:
    using Row = racedata::Arrivals::Row;
    using Rows = racedata::Arrivals::Rows;

    FinishEntry(std::shared_ptr<common::Race> race, int number, Official official,
        const platform::Clock& clock = platform::computerClock());

    ArrivalBook& book() { return book_; }
    const ArrivalBook& book() const { return book_; }
    void refresh();

    // What is seen
    const FinishBoxes& boxes() const { return correction_ ? correction_->boxes() : boxes_; }
    bool accepts(FinishBox box) const;
    /// The arrivals, or the withdrawn riders while they are entered.
    Rows rows() const;
    bool showsWithdrawn() const { return showsWithdrawn_; }
    int currentRow() const;
    Row current() const;
    /// Whose laps or time the boxes hold.
    Row atTheBoxes() const;
    /// The arrival in front of whom the next rider is inserted: the one that was chosen last.
    Row behindTheGap() const { return inserts() ? arrivals().find(current_) : nullptr; }
    const common::Refusals& refusals() const { return notices_.refusals; }
    /// They may be about any race of the event, and riders have been registered or corrected since.
    void goOnWith(const common::Refusals& refusals);
    /// Another race of the event was entered before. Withdrawn riders are so still.
    void goOnBehind(const FinishEntry& earlier);
    /// The first bib that was keyed and belongs to nobody: a latecomer still to be registered.
    std::optional<int> notRegistered() const;
    /// Why the last entry was refused, or is in doubt; empty when it is not.
    const QString& problem() const { return notices_.problem; }
    /// What to look at, though it was stored.
    const QString& remark() const { return notices_.remark; }
    /// Forgets problem and remark; the refusals stay.
    void quiet();
    bool withThousandths() const;

    /// Keys in a box, done with Enter. `shown` is about the box for times.
    void enter(FinishBox box, const QString& text, ShownTime shown = ShownTime::kept);
    /// The same with a time that was typed, even if its box had shown it already. One that was typed `before` it
    /// without Enter is put right, but where one rider after the other gets his time, it may be that of the next one.
    void enterTyped(const QString& time, const QString& before = {});
    /// Typed under a question: the next bib, or the rest of the one that was begun with the answer.
    void enterUnseen(const QString& text);
    /// Before the entry is left: a finish that has its time and only waits for hundredths is stored without them.
    /// Whoever waits for more is named.
    void end();
    /// The same for a bib that was typed without its Enter, unless its rider has been picked instead.
    void leaveBegun(const QString& bib);
    /// One step back; the last one wipes the refusals away.
    void cancel();
    /// The operator has gone to the box for bibs by himself: a mode that corrects ends.
    void goToDorsal();
    /// A bib is being keyed over the list: a mode that corrects goes on with that rider.
    void awaitDorsal();

    // Modes
    EntryMode mode() const { return mode_; }
    bool isPressed(EntryMode mode) const;
    bool canPress(EntryMode mode) const;
    /// The pressed mode asks for something to be typed, and does nothing before.
    bool asksForValues() const;
    void press(EntryMode mode);
    /// From the menu: works on the current row once.
    void doOnce(EntryMode mode);

    // The list
    void select(int row);
    /// By double click or Enter: the pressed mode works on this row.
    void choose(int row);
    /// Goes to an entered bib.
    void search(const QString& dorsal);

    void copy();
    int copiedDorsal() const { return copied_ ? copied_->dorsal : 0; }
    /// Puts the copied rider in front of the current one.
    enum class Copied { kept, forgotten };
    void paste(Copied afterwards);

    // Riders still on the road; a pick ends a correction
    void pick(int dorsal);
    /// The rider picked last takes the time of the last arrival.
    void pickAgain();

    // How riders are entered
    bool entersTies() const { return entersTies_ && !insertsWithOwnTime(); }
    void setEntersTies(bool ties);
    bool entersTimes() const { return insertsWithOwnTime() ? book_.hasTimes() : entersTimes_; }
    void setEntersTimes(bool times);

    /// A finish from the boxes or from elsewhere; false when the official has taken it back.
    bool entraArribada(int dorsal, const racedata::Finish& finish, ShownTime shown = ShownTime::kept);

private:
    using Arrivals = racedata::Arrivals;

    const Arrivals& arrivals() const { return book_.arrivals(); }
    bool inserts() const { return mode_ == EntryMode::insert; }
    /// The id of the arrival in front of whom the next rider is inserted; 0 where he comes in now.
    int before() const { return inserts() ? current_ : 0; }
    bool insertsWithOwnTime() const { return inserts() && insertsWithOwnTime_; }

    Key keyOf(FinishBox box, const QString& text) const;

    void enterDorsal(const QString& text);
    /// Whoever is used to typing laps behind each bib may go on with them, and they pass for the next finisher.
    void enterBibAlone(int dorsal);
    void refuseBibAlone(const QString& text, const Objection& objection);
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

    // Whoever still lacks his laps or his time
    /// His bib is shown. So it is behind Esc, with the focus in the box for bibs: if a time comes next, a mistyped one
    /// was wiped away.
    bool isHalfEntered() const;
    /// His time was refused, and Enter tries again.
    void awaitTimeAgain();
    /// He is named, unless Esc has left him: nothing that is typed from now on is his.
    void leaveBoxes();

    /// Why the bib may not be entered; asks when its rider has arrived already.
    Objection comprobacions(const Key& key);
    /// For the question whether he is meant once more.
    QString whatBecomesOfArrival(const racedata::Finisher& rider) const;
    bool isAsChecked(int dorsal) const;
    /// That of the chosen row, else the latest one.
    Row finishBefore() const;
    Objection objectionToText(const QString& text) const;
    /// The rest of it may come next.
    void refuseKey(const QString& text, const Objection& objection);
    /// With the time that was typed, which is wanted again once the rider has been found.
    void refuseTyped(int dorsal, const QString& reason);
    /// Says of those who were barred what holds for them now: mostly that they are still to be entered.
    void restateBarred();
    void nameMissing(const Reading& reading);
    /// `isLaps`: the finish that goes on has taken his bib for laps, and may be right.
    void name(const LeftOut& rider, bool isLaps);
    /// Where Enter was struck twice behind a time, its hundredths pass for the next bib.
    void nameWhoseHundredths(const LeftOut& bib);
    /// Others may have come in with whoever was refused just now, and his time has not reached them.
    void askForThoseWithHim();
    /// A Failure is also kept among the refusals.
    void storeFor(
        int dorsal, const Rows& concerned, const ArrivalBook::Edit& edit, const ArrivalBook::Beside& beside = {});

    Newcomer newcomerWith(int dorsal) const;
    bool isBelieved(const Newcomer& newcomer, const TypedTime& time) const;
    /// His time may be typed again.
    void refuseTime(int dorsal, const QString& time);
    /// The remark on his time, until it is put right, or that of the other one.
    void keepInSight(int dorsal, int other);
    void storeFinish(int dorsal, const racedata::Finish& finish, const TypedTime& time);
    /// He is the current one, and whoever is keyed next comes in behind everybody.
    void endFinish(int dorsal, bool tied);
    void withdraw(int dorsal);

    /// Where the bib stands in the list; -1 when it does not.
    int rowOf(int dorsal) const;
    /// A pressed mode that works on riders in the list.
    bool corrects() const;
    void correct(Correction::Of what, const Row& rider);
    const Row& corrected() const { return correction_->correction().rider(); }
    void enterCorrection(FinishBox box, const QString& text, ShownTime shown);
    void correctInstead(int dorsal);
    void apply(EntryMode mode);
    void remove(const Row& rider);
    void endCorrection();
    void backToFinishes();
    void backToList();

    ArrivalBook book_;
    Official official_;
    EntryMode mode_ = EntryMode::finishes;
    bool showsWithdrawn_ = false;
    bool entersTies_ = false;
    bool entersTimes_ = true;
    bool insertsWithOwnTime_ = false; ///< whatever is chosen for those who come in, until another choice is made

    FinishBoxes boxes_;
    EntryNotices notices_;
    Rows checked_; ///< who carries the bib in the box, as they were when it was accepted
    KeysInWork keys_;
    QString timeOfRefused_; ///< whoever came in with him has it too
    int current_ = 0; ///< id of the current row's rider
    int picked_ = 0; ///< bib
    EnteredRiders entered_;
    Row copied_;
    TieSwitch ties_;

    std::optional<KeyedCorrection> correction_; ///< otherwise the boxes for laps and times take a new finish
};

}
