#pragma once
#include "road/corrections/keyed_correction.h"
#include "road/corrections/tie_switch.h"
#include "road/newcomers/keyed_newcomers.h"

namespace road {

/// The entry of a finish without its window: keys and values come in, what the boxes and the
/// list show comes out. A command that cannot be stored throws a Failure and leaves everything
/// as it was typed.
class FinishEntry {
public:
    using Row = racedata::Arrivals::Row;
    using Rows = racedata::Arrivals::Rows;

    FinishEntry(std::shared_ptr<common::Race> race, int number, Official official,
        const platform::Clock& clock = platform::computerClock());
    Q_DISABLE_COPY_MOVE(FinishEntry) // its pieces know each other

    ArrivalBook& book() { return book_; }
    const ArrivalBook& book() const { return book_; }
    void refresh();

    // What is seen
    const FinishBoxes& boxes() const
    {
        return correction_ ? correction_->boxes() : chosen_ ? *chosen_ : newcomers_.boxes();
    }
    bool accepts(FinishBox box) const;
    /// The arrivals, or the withdrawn riders while they are entered.
    Rows rows() const { return list_.rows(); }
    bool showsWithdrawn() const { return list_.showsWithdrawn; }
    int currentRow() const { return list_.currentRow(); }
    Row current() const { return list_.currentRider(); }
    /// Whose laps or time the boxes hold.
    Row atTheBoxes() const;
    /// The arrival in front of whom the next rider is inserted: the one that was chosen last.
    Row behindTheGap() const { return list_.inserts() ? arrivals().find(list_.current) : nullptr; }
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
    void quiet() { notices_.quiet(); }
    /// Esc in the box for bibs wipes the refusals away. A mode it ends first, unless that of the withdrawn has refused
    /// the last bib: the next one withdraws, too.
    bool escapeClearsRefusals() const;

    /// Keys in a box, done with Enter. `shown` is about the box for times.
    void enter(FinishBox box, const QString& text, ShownTime shown = ShownTime::kept);
    /// The same with a time that was typed, even if its box had shown it already. One that was typed `before` it
    /// without Enter is put right, but where one rider after the other gets his time, it may be that of the next one.
    void enterTyped(const QString& time, const QString& before = {});
    /// Typed under a question: the next bib, or the rest of the one that was begun with the answer. Where riders get
    /// seconds it has waited for the answer, and is what it would be now.
    void enterUnseen(const QString& text);
    /// Before the entry is left: a finish that has its time and only waits for hundredths is stored without them.
    /// Whoever waits for more is named.
    void end();
    /// The same for a bib that was typed without its Enter, unless its rider has been picked instead.
    void leaveBegun(const QString& bib);
    /// One step back, see `escapeClearsRefusals`.
    void cancel();
    /// The operator has gone to the box for bibs by himself: a mode that corrects ends.
    void goToDorsal();
    /// A bib is being keyed over the list: a mode that corrects goes on with that rider.
    void awaitDorsal();

    // Modes
    EntryMode mode() const { return list_.mode; }
    bool isPressed(EntryMode mode) const;
    bool givesSeconds() const { return list_.givesSeconds(); }
    bool canPress(EntryMode mode) const;
    /// The pressed mode asks for something to be typed, and does nothing before.
    bool asksForValues() const;
    void press(EntryMode mode);
    /// From the menu: works on the current row once.
    void doOnce(EntryMode mode);

    // The list
    void select(int row);
    /// By Enter: the pressed mode works on this row.
    void choose(int row);
    /// The same by a click. Whoever looks at the list does not type a bib for seconds.
    void click(int row);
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
    void pickAgain() { newcomers_.pickAgain(); }

    // How riders are entered
    bool entersTies() const { return newcomers_.entersTies(); }
    void setEntersTies(bool ties);
    bool entersTimes() const { return newcomers_.entersTimes(); }
    void setEntersTimes(bool times);

    /// Of the time limit, see `ArrivalBook`.
    void setPercent(double percent);

    /// A finish from the boxes or from elsewhere; false when the official has taken it back.
    bool entraArribada(int dorsal, const racedata::Finish& finish) { return newcomers_.entraArribada(dorsal, finish); }

private:
    using Arrivals = racedata::Arrivals;

    const Arrivals& arrivals() const { return book_.arrivals(); }

    /// A pressed mode that corrects goes on with that rider; otherwise he comes in.
    void enterDorsal(const QString& text);
    /// The same where riders get seconds. Nobody comes in there.
    void callForSeconds(const QString& text);
    /// He may have been entered in another race of the event.
    QString whyNotListed(int dorsal) const;
    void correct(Correction::Of what, const Row& rider);
    const Row& corrected() const { return correction_->correction().rider(); }
    void enterCorrection(FinishBox box, const QString& text, ShownTime shown);
    void chooseByBib(int row);
    /// A bib keyed where a time is awaited. Nobody else may get the time that follows.
    void correctInstead(int dorsal);
    void apply(EntryMode mode);
    void remove(const Row& rider);
    void endCorrection();
    void backToFinishes();
    void backToList();
    /// Whoever still lacks his laps or his time is named.
    void leaveBoxes();

    ArrivalBook book_;
    Official official_;
    EnteredRiders entered_;
    ListInWork list_;
    EntryNotices notices_;
    TieSwitch ties_;
    Row copied_;

    // What the boxes are about
    KeyedNewcomers newcomers_;
    std::optional<KeyedCorrection> correction_;
    std::optional<FinishBoxes> chosen_; ///< the current row, while the list has the keys
};

}
