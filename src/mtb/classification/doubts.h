#pragma once
#include "mtb/classification/doubtful_passes.h"

#include <set>

namespace mtb {

/// The doubtful passes of the race in work, and what the official has said of them, race by race: he is asked about
/// each once.
class Doubts {
public:
    explicit Doubts(const LapRace& race)
        : race_(race)
    {
    }

    /// As the laps are now.
    void find() { passes_ = doubtfulPasses(race_); }
    const std::vector<DoubtfulPass>& passes() const { return passes_; }

    /// "21 (volta 5)" for each that he has not agreed to.
    QStringList open() const;
    void agreeTo(const QStringList& names);
    /// Of those that he has refused the one to look at, another one each time.
    QString nextToLookAt(const QStringList& names);
    /// Where its pass stands, or the one that is missing would; nothing when it is doubtful no more.
    std::optional<Place> placeOf(const QString& name) const;

    std::set<int> racesLeft; ///< for another one of the event before he had agreed

private:
    /// In which race of the event, and as they were named.
    using NamedDoubts = std::set<std::pair<int, QString>>;
    NamedDoubts::value_type inThisRace(const QString& name) const { return {race_.timed().number(), name}; }

    const LapRace& race_;
    std::vector<DoubtfulPass> passes_;
    NamedDoubts agreed_;
    NamedDoubts lookedAt_;
};

}
