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
    /// In the order in which they were typed. After a Failure the one that was refused and those behind it wait on.
    void store(const PassRegistration::NewLapQuestion& ask, const Stored& stored);
    /// Brings the file up to date, if the disk lets it.
    void note();

    bool isEmpty() const { return waiting_.empty(); }
    int first() const { return waiting_.front().dorsal; }
    /// "2, 13"
    QString bibs() const;
    /// "2,00:10:05:000" for each.
    QStringList lines() const;

private:
    QString path() const;
    void readNotes();

    LapRace& race_;
    PassRegistration& registration_;
    std::deque<Sighting> waiting_;
    bool noted_ = false; ///< there is a file
};

}
