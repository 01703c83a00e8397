#pragma once
#include "capture/reads/stored_reads.h"
#include "mtb/passes/pass_registration.h"

#include <map>
#include <set>

namespace mtb {

/// Of a row of the reads table, with the rider who carries the chip now.
Sighting storedSighting(const capture::StoredRead& read, const Field& field);
/// The pass was made of that read, and has not been given to another bib.
bool isPassOf(const Sighting& sighting, const DadesPas& pass);

/// For whom the reads were taken that come again, by chip and time.
using ReadOwners = std::map<std::pair<QString, common::RaceTime>, int>;

/// Reads of chips on their way into the race: those of the finish become passes as if their bibs had been typed, and
/// all of them rows of its reads table. A read that comes again, after a power cut or because the operator went back in
/// the source, is known by its chip and time; where riders had exchanged their chips, its pass goes to the right one.
class ChipPasses {
public:
    /// A pass that was made of a read.
    using Made = std::function<void(int dorsal, Place place)>;

    ChipPasses(LapRace& race, PassRegistration& registration);

    struct Taken {
        int count = 0; ///< of the first reads; the others have to be offered again
        int beforeStart = 0; ///< of them, those that make no pass because the rider had not, or only just, begun
        int corrected = 0; ///< and those whose pass an official has deleted or given to another bib
        std::set<int> exchanged = {}; ///< bibs that have lost passes to others, or got theirs, as their chips say now
        bool waitsForClock = false; ///< times of day mean nothing at the finish until it runs
        QStringList unreadable = {}; ///< those without a time
        common::RaceTime ahead = {}; ///< of this computer's clock: how far the latest one lies in the future
    };
    Taken take(std::span<const capture::ChipRead> reads, capture::CourseLine line,
        const PassRegistration::NewLapQuestion& ask, const Made& made);

    struct Transferred {
        int count = 0; ///< of the reads that have become passes now
        int beforeStart = 0; ///< of those that make none, as in `Taken`
    };
    /// Rows of the reads table whose passes were lost or never made, as when a start was put right only afterwards.
    /// Each goes into the lap and to the place that its time gives it.
    Transferred transfer(
        const std::vector<capture::StoredRead>& reads, const PassRegistration::NewLapQuestion& ask, const Made& made);
    /// The same for those that belong to the race only since its start was put right. What an official has corrected
    /// stays so. Returns how many have become passes.
    int followStart();

private:
    using Enter = std::function<bool(const Sighting&)>;
    Transferred transfer(const std::vector<capture::StoredRead>& reads, const Enter& enters);
    /// What was stored in their time, and in the moment before: somebody may have been on the mat since.
    std::vector<capture::StoredRead> storedAround(std::span<const capture::ChipRead> reads, const QString& table) const;
    /// Those that were taken for somebody else than the rider whose they are now.
    std::vector<capture::ChipRead> readsOfOthers(
        std::span<const capture::ChipRead> reads, const ReadOwners& owners) const;
    std::set<int> giveExchanged(std::span<const capture::ChipRead> reads, ReadOwners owners, const QString& table);
    std::optional<common::RaceTime> raceTimeOf(const capture::ChipRead& read) const;
    Sighting sightingOf(const capture::ChipRead& read, const ReadOwners& owners) const;
    /// What a new read is compared with.
    struct Known {
        QString table; ///< of the reads
        common::RaceTime lastPass;
        LapPasses corrected; ///< which an official has deleted or given to another bib
    };
    /// From here on passes wait for the disk together, and those of other computers for them.
    void beginTogether();
    /// Before anybody sees them.
    void storeTogether();
    enum class Outcome { made, corrected, waiting }; ///< a pass, none, or none while a question is open
    Outcome makePass(const Sighting& sighting, const capture::StoredRead& row, const Known& known,
        const PassRegistration::NewLapQuestion& ask, const Made& made);
    common::RaceTime latestPass() const;
    bool isToldLate(const Sighting& sighting, common::RaceTime lastPass) const;
    /// False while a question is open.
    bool enter(const Sighting& sighting, const PassRegistration::NewLapQuestion& ask, const Made& made);
    /// One more read of a crossing that a pass of the rider tells already, typed or read: whenever it comes, it stands
    /// in the list of that pass, and the first of them counts. False where none does.
    bool enterBesideKnown(const Sighting& sighting, const Made& made);
    /// Where its time puts it, whatever lap is in work by now.
    bool enterByTime(const Sighting& sighting, const PassRegistration::NewLapQuestion& ask, const Made& made);
    std::optional<int> lapLeftSince(const Sighting& sighting) const;
    bool hasBegunNextLap(int lap, const Sighting& sighting) const;
    bool isKnown(const Sighting& sighting) const;

    LapRace& race_;
    PassRegistration& registration_;
    std::unique_ptr<platform::Transaction> turn_; ///< between the two
};

}
