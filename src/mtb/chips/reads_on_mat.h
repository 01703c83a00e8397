#pragma once
#include "capture/reads/stored_reads.h"
#include "mtb/passes/pass_registration.h"

#include <map>

namespace mtb {

/// Whoever stands beside the mat is read on and on, but has crossed it once. Stored reads tell so only if that pass is
/// there: those of a false start may have stayed though its passes were deleted.
class ReadsOnMat {
public:
    ReadsOnMat(const LapRace& race, const std::vector<capture::StoredRead>& stored);

    /// It has come now.
    void add(const capture::StoredRead& read);
    /// The read, of that sighting, is one more of somebody who has crossed the mat already.
    bool isStillThere(const capture::StoredRead& read, const Sighting& sighting);

private:
    void addStored(const std::vector<capture::StoredRead>& stored);
    /// Of the reads that lead to this time without a gap. None for whoever has only just come.
    std::optional<common::RaceTime> firstBefore(const QString& chip, common::RaceTime time) const;
    bool hasPassed(const Sighting& sighting, common::RaceTime since, common::RaceTime until) const;

    const LapRace& race_;
    /// By chip, or by bib where the system names only those; true for what has come now.
    std::map<std::pair<QString, common::RaceTime>, bool> reads_;
    bool isWhole_ = false; ///< else only those of the last moments
};

}
