#pragma once
#include "common/office/print_folder.h"
#include "common/race/journeys.h"
#include "results/run/classification_run.h"

/// One command classifies an event: all its races are ranked, their places stored and all
/// reports written, together or not at all. Or it is only looked at as it was classified before.
namespace results {

/// Gives riders who have been read what they are classified by, where that comes from elsewhere.
using BringIn = std::function<void(std::vector<racedata::Rider>&)>;

class EventResults {
public:
    /// Reads what lies beside the database, in the windows' thread.
    explicit EventResults(const common::Race& event, RunOptions options = {});
    EventResults(const EventResults&) = delete;
    EventResults& operator=(const EventResults&) = delete;

    /// In any thread, with a connection of its own. `goesOn` hears how far it is, in percent, and
    /// whether somebody waits for it still; nothing is stored when nobody does.
    void classify(const std::function<bool(int percent)>& goesOn);
    /// As stored: nothing is ranked or written.
    void read();
    /// After either, in any thread: the special classifications count riders who are still on the
    /// road. Of all that is stored and written only their own report changes.
    void makeProvisional(int shownRace);
    /// Back in the windows' thread: counts and speeds go into the race's record, and the
    /// print folder is marked as its own.
    void finish(common::Race& event);

    /// In the order of the races; one without a number when the event is one race.
    const std::vector<printing::ClassifiedRace>& races() const { return races_; }
    const printing::ClassifiedRace* race(int number) const;
    const QStringList& remarks() const { return remarks_; }
    const QStringList& missingPrizes() const { return run_.missingPrizes(); }
    /// Somebody would get another result today: opening and leaving a window stores something too, but changes none.
    /// With the number of a race only what its lists show counts: the others may still be coming in.
    bool areOld(const common::Race& event, int race = 0, const BringIn& bringIn = {}) const;

private:
    QString database_;
    common::Folders folders_;
    common::PrintFolder printFolder_;
    std::function<bool(int percent)> goesOn_;
    ClassificationRun run_;
    std::optional<common::NobodysWork> classified_; ///< once its places and points are stored
    std::vector<printing::ClassifiedRace> races_;
    Outcome outcome_; ///< as these results were stored
    QStringList remarks_;
};

/// Ends a choice of competition or popular riders: everybody is ranked again, so that what a
/// series reads of the race is whole. Nothing happens where no such choice holds.
void classifyEverybodyAgain(common::Race& event);

}
