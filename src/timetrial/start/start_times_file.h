#pragma once
#include "timetrial/trial.h"

#include <map>
#include <set>

namespace timetrial {

/// Start times of the first run from a file of pairs, "12,00:01:00:000", to which another system appends during the
/// race. The first pair of a bib counts, and none for whoever has been seen to start. Bibs and times that are put right
/// in the file later are followed, unless somebody has changed the start here. Once nobody is left with a start that
/// was only planned, the start list is numbered as it leaves.
class StartTimesFile {
public:
    explicit StartTimesFile(QString path)
        : path_(std::move(path))
    {
    }

    struct Applied {
        int count = 0;
        QStringList leftOut
            = {}; ///< what is no pair, has no time, or a bib that is not in the start list, or has another time already
        QString remark = {}; ///< what the operator must know of the riders' times
    };
    /// Nothing when the file has the same pairs as the last time.
    std::optional<Applied> apply(Trial& trial);
    bool hasGivenStarts() const { return !given_.empty(); }

    struct Pair {
        int dorsal;
        QString time;
        bool operator==(const Pair&) const = default;
    };

private:
    struct Starts;
    /// False where he has this start, or an official has seen to it.
    bool give(Starts& starts, int dorsal, RaceTime start);
    /// To those who had theirs from a pair that the file has no longer.
    void giveFormer(Starts& starts, const std::set<int>& inFile);

    struct Given {
        RaceTime start;
        std::optional<RaceTime> former; ///< that of the start list
    };

    QString path_;
    std::optional<std::vector<Pair>> pairs_; ///< when it was read last
    std::map<int, Given> given_; ///< by bib
};

}
