#pragma once
#include "platform/tables/foreign_table.h"

#include <memory>

namespace capture {

struct CaptureState;
struct TimingSystem;

/// The rows that a timing system leaves, a table or a text file that only grows. Any thread may use it, one at a time.
class ReadSource {
public:
    static std::unique_ptr<ReadSource> of(const TimingSystem& system, const QString& path);
    virtual ~ReadSource() = default;

    struct News {
        int count = 0; ///< of all rows
        std::vector<QStringList> rows = {}; ///< those behind the ones that were taken
        bool isOther = false; ///< the rows that were taken are not the ones that stand there now
        bool canGrow = true; ///< as far as it is known
        QString openLine = {}; ///< of a text file, behind the last row: it has no end yet
    };
    /// Rows that are still being written do not count. Without news it costs the same after few reads and after many.
    virtual News behind(int taken) = 0;
};

/// What lies in a source before a capture begins.
struct ReadsThere {
    int count = 0;
    bool haveDays = false; ///< else nobody can tell whether they are of today
    int ofEarlierDays = 0; ///< up to the last of them
    bool areOthers = false; ///< than those that were taken: the source was begun anew
    int ofOtherRaces = 0; ///< up to the last one that another race of the event has taken
};
/// What this race and the others have counted there. A Failure when there is no such source.
ReadsThere readsThere(const TimingSystem& system, const QString& path, QDate today, const CaptureState& counted,
    const std::vector<CaptureState>& countedByOthers);

}
