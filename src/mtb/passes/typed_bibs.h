#pragma once
#include "mtb/passes/pass_registration.h"

#include <deque>

namespace mtb {

/// Bibs on their way from the keyboard to the lap files. They wait here, with the times at which they were typed, while
/// a question is open or the disk refuses. Whatever has to wait is also noted in a file of its race, and is here again
/// when that race is next opened.
class TypedBibs : public QObject {
public:
    using Stored = std::function<void(int typed, Place place)>;

    TypedBibs(LapRace& race, PassRegistration& registration);

    /// The key came `ago` before now.
    void add(int dorsal, std::chrono::milliseconds ago = {});
    /// The same for one that is typed while an earlier lap is shown. The official may mean a pass that is missing
    /// there, so it waits by itself until `settleRefused`.
    void refuse(int dorsal, std::chrono::milliseconds ago);
    /// In the order in which they were typed. After a Failure the one that was refused and those behind it wait on.
    void store(const PassRegistration::NewLapQuestion& ask, const Stored& stored);
    /// Brings the file up to date, if the disk lets it. Whatever another computer has struck off waits no more.
    void note();
    /// Those that waited on another computer when it broke down wait here from now on, if none do yet.
    void takeOver();
    /// Those that were refused have passed when they were typed, and now wait to be stored; or they are forgotten.
    void settleRefused(bool havePassed);

    bool isEmpty() const { return waiting_.empty(); }
    int first() const { return waiting_.front().dorsal; }
    /// "2, 13"
    QString bibs() const;
    /// "2,00:10:05:000" for each.
    QStringList lines() const;
    /// "2 (00:10:05)" for each that was refused.
    QStringList refused() const;

private:
    Sighting typedNow(int dorsal, std::chrono::milliseconds ago) const;
    QString path() const;
    void readNotes();
    void forget(const QString& line);

    LapRace& race_;
    PassRegistration& registration_;
    std::deque<Sighting> waiting_;
    std::vector<Sighting> refused_;
    bool wasFailure_ = false; ///< when the first of `waiting_` was last to be stored
    QStringList noted_; ///< our lines in the file, in which another computer may have some, too
};

}
