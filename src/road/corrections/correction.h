#pragma once
#include "road/arrivals/entered_riders.h"
#include "road/keys/typed_time.h"

namespace road {

/// One arrival in the list, of which something is being corrected.
class Correction {
public:
    enum class Of { time, laps, bonus, penalty };
    using Row = racedata::Arrivals::Row;

    Correction(ArrivalBook& book, Of what, Row rider);

    Of what() const { return what_; }
    bool isOfBonus() const { return what_ == Of::bonus || what_ == Of::penalty; }
    /// As he was shown.
    const Row& rider() const { return rider_; }
    /// What stands in the box for times until another one is typed.
    const QString& proposedTime() const { return proposedTime_; }

    /// What was typed: a time, or a bonus or penalty.
    TypedTime understood(std::optional<common::RaceTime> typed, ShownTime shown) const;
    /// Why it is not likely; nothing when it is.
    const platform::Text* doubtAbout(const TypedTime& time) const;
    void store(const TypedTime& time);
    void storeLaps(int laps);

    /// The time of the arrival behind; nothing after the last.
    std::optional<Correction> next(const EnteredRiders& entered) const;

    /// What was said of times that nobody can read, since the first of those that are typed one after the other: once
    /// the last arrival has got his, none was left out.
    QStringList refused;

private:
    NeighbourTimes neighbourTimes() const;
    void store(const ArrivalBook::Edit& edit);

    ArrivalBook* book_;
    Of what_;
    Row rider_;
    QString proposedTime_;
    bool inChain_ = false; ///< the time before was corrected just now
};

}
