#pragma once
#include "timetrial/trial.h"

#include <map>

namespace timetrial {

/// Start times from a file of pairs, "12,00:01:00:000", to which another system appends during the race. The first pair
/// of a bib counts, and none for whoever has been seen to start. Bibs and times that are put right in the file later
/// are followed until the rider arrives, unless somebody has changed the start here. Whoever has arrived gets no start
/// by which he would have ridden too fast: it is a finish, or his bib a slip. Once nobody is left with a start that was
/// only planned, the start list is numbered as it leaves.
class StartTimesFile {
public:
    /// For the run or event in work. A bib that both races of a trial have is that of the race in work now, whichever
    /// is later.
    StartTimesFile(QString path, const Trial& trial)
        : path_(std::move(path))
        , table_(trial.table())
        , serie_(trial.serieActual())
        , cursaCRI_(trial.cursaCRI())
    {
    }

    struct Applied {
        int count = 0;
        QStringList leftOut = {}; ///< what is no pair, has no time, or a bib whose start it is not
        QString remark = {}; ///< what the operator must know of them, and of the riders' times
        /// As when the stopwatch that has timed the starts times the finish by now. Nothing has changed, and the file
        /// is to be followed no longer.
        bool isOfAnotherRun = false;
    };
    /// Nothing while the file stays as it is, and nobody gets a start from it who could not have it before.
    std::optional<Applied> apply(Trial& trial);
    /// And riders still have them.
    bool hasGivenStarts(const Trial& trial) const;

    struct Pair {
        int dorsal;
        QString time;
        bool operator==(const Pair&) const = default;
    };

private:
    struct Given {
        RaceTime start;
        std::optional<RaceTime> former; ///< that of the start list
    };
    struct Reading;
    Reading read(const Trial& trial, Starters& starters, const std::vector<Pair>& pairs) const;

    bool isFor(const Trial& trial) const { return trial.table() == table_ && trial.serieActual() == serie_; }

    QString path_;
    QString table_;
    int serie_;
    int cursaCRI_;
    std::optional<std::vector<Pair>> pairs_; ///< when it was read last
    std::map<int, Given> given_; ///< by bib
};

/// For who comes back after the program was closed, or another race opened: it is followed no longer then.
void noteFollowed(const Trial& trial, const QString& name);
/// The name of the file that was followed earlier today, as long as somebody is still to leave; else empty.
QString followedBefore(const Trial& trial);

}
