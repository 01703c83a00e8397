#pragma once
#include "capture/reads/reads_poll.h"
#include "common/race/race.h"
#include "platform/machine/clock.h"
#include "platform/ui/windows/window.h"

class QGridLayout;
class QSlider;

namespace platform {
class EntryBox;
class Options;
}

namespace capture {

/// Whose reads are to be taken, and for what.
struct ReadsWanted {
    System system;
    std::shared_ptr<common::Race> race;
    int raceInWork = 1; ///< of an event with several
    bool isTimeTrial = false; ///< only the finish counts, and reads may only list their bibs
    std::optional<std::chrono::seconds> settling = {}; ///< as it was set last
    const platform::Clock& clock = platform::computerClock();
};

/// Connects a timing window with an outside system: where its reads lie, what they mean, at which line they are taken
/// and from which on.
class ReadsPanel : public platform::Window {
public:
    ReadsPanel(ReadsWanted wanted, platform::Reply<Connection> connected, QWidget* opener);

    /// "FormAMB", "FormRed" or "FormCronotec"
    static QString nameFor(System system);

private:
    void layOutLine();
    void layOutCounts();
    void layOutSource();
    void layOutMeaning();
    void addButtons();

    void chooseLine(CourseLine line);
    void proposeTaken();
    QString statePath() const;
    bool isCounted() const;
    CaptureState counted() const;
    QString reads() const;
    ReadingRules rules() const;
    SystemSettings settings() const;
    void countReads(const std::function<void()>& then = {});
    bool checkTaken();
    std::optional<int> takenBefore();
    bool mayBeOfOthers(int taken) const;
    QString explained(const QString& failure) const;
    void startSystem();
    void clear();
    void openReads();
    void connectReads();
    void begin();
    void store(const SystemSettings& source) const;

    ReadsWanted wanted_;
    const TimingSystem& system_;
    platform::Reply<Connection> connected_;
    ExportSettings stored_;
    CourseLine line_ = CourseLine::finish;
    std::optional<ReadsThere> there_; ///< once they are counted
    bool isAsking_ = false;
    QLabel* count_;
    platform::EntryBox* taken_;
    platform::EntryBox* path_ = nullptr;
    platform::EntryBox* address_ = nullptr;
    platform::EntryBox* repeatWait_ = nullptr;
    platform::Options* coding_ = nullptr;
    platform::Options* timeKind_ = nullptr;
    platform::Options* mode_ = nullptr;
    QSlider* settling_ = nullptr;
    platform::Errands counter_;
};

}
