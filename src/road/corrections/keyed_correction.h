#pragma once
#include "road/corrections/correction.h"
#include "road/keys/finish_boxes.h"
#include "road/notices/entry_notices.h"
#include "road/notices/official.h"

namespace road {

/// A correction as it is keyed into the boxes; where times follow one another, that of each arrival behind.
class KeyedCorrection {
public:
    KeyedCorrection(const Correction& correction, bool goesOn, const ArrivalBook& book, const EnteredRiders& entered,
        const Official& official, EntryNotices& notices);

    const Correction& correction() const { return correction_; }
    const FinishBoxes& boxes() const { return boxes_; }

    /// What was done just now to come to him. Behind a bib a number is no other one; behind a click neither, and that
    /// cannot have been the seconds of somebody else.
    enum class CalledBy { nothing, bib, click };
    void call(CalledBy by) { calledBy_ = by; }
    /// He has none yet, and nothing has been typed behind his bib.
    bool awaitsSeconds() const
    {
        return correction_.isOfBonus() && calledBy_ == CalledBy::bib && boxes_.temps.isEmpty();
    }

    /// Where the keys have led.
    struct Outcome {
        enum class Next {
            keys, ///< for him, or the next in the chain
            list, ///< he is done with
            finishes, ///< so is the last of the chain
            otherBib, ///< `key` is one, and not of this rider
            newcomer, ///< `key` is his time, and his bib has passed for laps
        };
        Next next = Next::keys;
        QString key = {};
    };
    Outcome enter(FinishBox box, const QString& text, ShownTime shown);

private:
    void begin(const Correction& correction);
    Outcome enterTime(const QString& text, ShownTime shown);
    /// Of a bonus or penalty; otherwise it is a bib. Asked unless his row was clicked or he `awaitsSeconds`.
    bool areSeconds(int number) const;
    const platform::Text& nameOfSeconds() const;
    Outcome correctBySeconds(int seconds);
    /// Whoever has won a sprint and the stage gets two bonuses, which nobody adds up here. He stays named until the
    /// total comes, or none.
    void nameIfReplaced(common::RaceTime before, common::RaceTime now);
    void refuseSeconds();
    void refuseTime(const QString& text);
    /// Whoever types a list of times without looking up goes on with that of the next rider.
    void refuseInChain(const QString& reason);
    Outcome enterLaps(const QString& text);
    /// And not the bib of somebody who comes in meanwhile.
    bool areLaps(int number) const;
    Outcome correct(std::optional<common::RaceTime> time, ShownTime shown = ShownTime::kept);

    const ArrivalBook& book_;
    const EnteredRiders& entered_;
    const Official& official_;
    EntryNotices& notices_;
    const bool goesOn_;
    CalledBy calledBy_ = CalledBy::nothing;
    Correction correction_;
    FinishBoxes boxes_;
};

}
