#pragma once
#include "timetrial/trial.h"

namespace timetrial {

/// What was typed or captured and is not in order yet. Officials type without looking up, and riders come minutes
/// apart: each is told until it has been put right, or wiped away.
class LeftOut {
public:
    /// In the order in which they are told.
    enum class Why {
        remark, ///< on a time that was given all the same
        timeWithoutBib,
        bibWithoutTime,
        unknownBib, ///< with the time that was typed for it
        listedForUnknownBib, ///< the time is among the captured ones
    };

    explicit LeftOut(const Trial& trial)
        : trial_(trial)
    {
    }

    void add(Why why, int dorsal, std::optional<RaceTime> typed = {});
    /// A typed time that stands alone. Right behind an unknown bib it is the time of that bib.
    void add(RaceTime typed);
    void addRemark(int dorsal, const QString& remark);

    /// Somebody has the time.
    void settle(RaceTime typed);
    /// It was another bib, or the operator has taken it back.
    void settle(int dorsal);
    void clear() { all_.clear(); }

    /// Those of the point and run in work, but for the bib that is still in the boxes. Of a rider who has another time
    /// by now none comes back, whatever becomes of it.
    QStringList lines(int dorsalInWork);

private:
    struct Entry {
        Why why;
        int dorsal = 0;
        std::optional<RaceTime> typed = {};
        QString remark = {};
        racedata::TimingPoint at = {};
        std::optional<RaceTime> time = {}; ///< that his rider had then: with another one it is put right
    };
    void add(Entry entry);
    /// His bib is no slip: he is registered, and only the second run of a downhill was drawn up without him.
    bool lacksSecondRun(const Entry& entry) const;
    std::optional<RaceTime> timeOf(int dorsal) const;
    QString shown(const Entry& entry) const;

    const Trial& trial_;
    std::vector<Entry> all_;
};

}
