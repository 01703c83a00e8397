#pragma once
#include "common/values/refusals.h"
#include "racedata/arrivals/arrivals.h"
#include "road/keys/key.h"

namespace road {

class ArrivalBook;
class EnteredRiders;

/// What the official is told of his entries.
class EntryNotices {
public:
    common::Refusals refusals;
    QString problem; ///< why the last entry was refused, or is in doubt; empty when it is not
    QString remark; ///< what to look at, though it was stored
    QString timeOfRefused; ///< whoever came in with him has it too
    bool isLastBibRefused = false; ///< among the withdrawn
    QString secondsJustGiven; ///< by a number: a bib, if a time comes next

    /// Forgets problem and remark; the refusals stay.
    void quiet();
    /// With what was keyed for him.
    void refuse(const Objection& objection, const QStringList& keyed = {});
    /// With the time that was typed, which is wanted again once the rider has been found.
    void refuseTyped(int dorsal, const QString& time, const QString& reason);
    void addRemark(const QString& more);
    /// It is about a time that may be wrong, and stays until that does not contradict another one any more.
    void keepRemarkInSight(const common::Refusals::Contradiction& contradiction, const ArrivalBook& book);
    /// Others may have come in with the rider of the last refusal, and what is wrong with his time is so with theirs.
    void askForThoseWithHim(const ArrivalBook& book);
    /// Says of those who were barred what holds for them now: mostly that they are still to be entered.
    void restateBarred(const ArrivalBook& book);
    /// The result of this arrival has been put right. If his time did not go together with that of others, neither does
    /// that of `next`, who has the same one: he is named instead, unless the official has typed it again.
    void settleContradiction(
        const ArrivalBook& book, const racedata::Arrivals::Row& before, const racedata::Arrivals::Row& next);
    /// Somebody has another time now: says of those whose own did not go together with that of others what holds.
    void restateContradictions(const ArrivalBook& book, const EnteredRiders& entered);
    void clearRefusals();

    /// All refusals so far stand, whatever the keys that follow leave out.
    void confirmRefusals() { confirmed_ = refusals; }
    /// The keys since then are read once more, and may mean something else.
    void returnToConfirmed() { refusals = confirmed_; }

private:
    void restate(const common::Refusals::Contradiction& said, const ArrivalBook& book, const EnteredRiders& entered);

    common::Refusals confirmed_;
};

}
