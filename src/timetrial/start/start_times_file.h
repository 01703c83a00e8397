#pragma once
#include "timetrial/trial.h"

namespace timetrial {

/// Start times of the first run from a file of pairs, "12,00:01:00:000", to which another system appends during the
/// race. The first pair of a bib counts, and none for whoever has been seen to start.
class StartTimesFile {
public:
    explicit StartTimesFile(QString path)
        : path_(std::move(path))
    {
    }

    struct Applied {
        int count = 0;
        QStringList leftOut = {}; ///< what is no pair, has no time, or a bib outside the start list
        QString remark = {}; ///< what the operator must know of the riders' times
    };
    /// Nothing when the file has as many pairs as the last time.
    std::optional<Applied> apply(Trial& trial);

private:
    QString path_;
    qsizetype pairs_ = 0;
};

}
