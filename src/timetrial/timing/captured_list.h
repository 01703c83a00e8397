#pragma once
#include "racedata/timing/arrival_file.h"

#include <span>

namespace timetrial {

using racedata::arrivalFile;
using racedata::RegistreArribada;

struct CapturedTime {
    int dorsal = 0;
    common::RaceTime time;

    auto operator<=>(const CapturedTime&) const = default;
};

/// The times that were captured at one point and run, and which of them their riders are still to get. Another program
/// may write into the same file: what it has written is taken up before each change here.
///
/// What the disk refuses waits here. What the riders are still to get is told by the file itself, so a program that
/// ends in the middle can go on from there: a record with the negative of a time's number gives that time to the bib
/// in it. It stands in place of the time's own record, or behind the list when the time had another bib before.
class CapturedList {
public:
    explicit CapturedList(platform::RecordFile<RegistreArribada> file);

    /// True when another program has written anything.
    bool catchUp();

    /// Each has the number of its place, from 1.
    const std::vector<RegistreArribada>& times() const { return times_; }
    bool has(common::RaceTime time) const;
    /// Nothing when it was not captured for that bib, or has another one now.
    const RegistreArribada* capturedFor(int dorsal, common::RaceTime time) const;

    enum class For { riders, theListAlone };
    /// They are listed whatever the disk says; `store` puts them there.
    void add(std::span<const CapturedTime> times, For whom);
    void store();
    /// After a Failure the time has the bib that it had.
    void giveDorsal(int numEntrada, int dorsal);
    /// What was captured for `dorsal` has another bib now, and nobody is still to get it.
    void rename(int dorsal, const CapturedTime& now);

    struct Due {
        int numEntrada = 0;
        int formerDorsal = 0; ///< who must no longer have it
    };
    const std::vector<Due>& due() const { return due_; }
    const RegistreArribada& timeOf(const Due& due) const { return times_[size_t(due.numEntrada - 1)]; }
    /// The riders have their times.
    void settle();
    /// Takes the marks of those times out of the file, if that has failed before: the next opening would give the times
    /// again, over what was corrected since.
    void removeMarks();
    void forgetDue(const std::function<bool(const Due&)>& isSettled) { std::erase_if(due_, isSettled); }

    bool isStored() const { return stored_ == times_.size(); }
    /// "29, 43, 00:20:00:000": the bibs of what waits for the disk, or else for the riders; the time where one has
    /// none.
    QString waiting() const;
    /// "29   00:20:00:000" for each that the disk has not taken. Of a list that is shared by the events of the track
    /// also what only its rider still lacks: later nobody could tell in which event he rode.
    QStringList lostOnLeaving(bool isShared) const;

private:
    void append(std::span<const RegistreArribada> records);
    void storeMark(const RegistreArribada& time, int dorsal);
    std::vector<RegistreArribada> records() const;

    platform::RecordFile<RegistreArribada> file_;
    QByteArray bytes_; ///< of the file, as this list knows it
    std::vector<RegistreArribada> times_;
    std::vector<Due> due_;
    std::vector<Due> dueElsewhere_; ///< what another program is about to give
    size_t stored_ = 0; ///< of the times, those that the disk has
    bool isOutdated_ = false; ///< the file: it has marks of times that the riders have, or bibs of before
    bool isToSettle_ = false; ///< until then they may come back after a power cut
};

}
