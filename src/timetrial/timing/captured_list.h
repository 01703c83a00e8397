#pragma once
#include "timetrial/timing/arrival_file.h"

#include <span>

namespace timetrial {

struct CapturedTime {
    int dorsal = 0;
    common::RaceTime time;
};

/// The times that were captured at one point and run, and which of them their riders are still to get.
///
/// What the disk refuses waits here. What the riders are still to get is told by the file itself, so a program that
/// ends in the middle can go on from there: a record with the negative of a time's number gives that time to the bib
/// in it. It stands in place of the time's own record, or behind the list when the time had another bib before.
class CapturedList {
public:
    explicit CapturedList(platform::RecordFile<RegistreArribada> file);

    const std::vector<RegistreArribada>& times() const { return times_; }

    /// They are listed whatever the disk says; `store` puts them there.
    void add(std::span<const CapturedTime> times, bool forRiders);
    void store();
    /// After a Failure the time has the bib that it had.
    void giveDorsal(int numEntrada, int dorsal);

    struct Due {
        int numEntrada = 0;
        int formerDorsal = 0; ///< who must no longer have it
    };
    const std::vector<Due>& due() const { return due_; }
    const RegistreArribada& timeOf(const Due& due) const { return times_[indexOf(due.numEntrada)]; }
    /// The riders have their times.
    void settle();
    /// Takes the marks of those times out of the file, if that has failed before: the next opening would give the times
    /// again, over what was corrected since.
    void removeMarks();
    void forgetDue() { due_.clear(); }

    bool isStored() const { return stored_ == times_.size(); }
    /// "29, 43, 00:20:00:000": the bibs of what waits for the disk, or else for the riders; the time where one has
    /// none.
    QString waiting() const;
    /// "29   00:20:00:000" for each that the disk has not taken.
    QStringList unstored() const;

private:
    size_t indexOf(int numEntrada) const;
    bool isDue(int numEntrada) const;

    platform::RecordFile<RegistreArribada> file_;
    std::vector<RegistreArribada> times_;
    std::vector<Due> due_;
    size_t stored_ = 0; ///< of the times, those that the disk has
    std::optional<size_t> firstMark_; ///< the first negative number in the file
    bool hasMarksBehind_ = false;
};

}
