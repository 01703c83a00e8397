#pragma once
#include "capture/reads/misread_chips.h"
#include "capture/ui/reads_watch.h"
#include "mtb/chips/chip_passes.h"

#include <QPointer>

#include <map>

namespace capture {
class FormImpinj;
}

namespace mtb {

class Desk;

/// Where the console's bibs come from. While a timing system is connected its reads are taken once a second, a few at a
/// time, so that the keys are served in between.
class ChipCapture : public QObject {
    Q_OBJECT

public:
    explicit ChipCapture(Desk& desk, const platform::Clock& clock);

    enum class State { manual, notConnected, finish, start, paused };
    State state() const;
    bool isConnected() const { return poll_ != nullptr; }
    /// The race goes on, but nobody has connected the system: the reads that come wait.
    bool wasLeft() const;
    /// Nobody types bibs then.
    bool isAtStart() const;
    /// New transponders are waiting for those that belong with them.
    bool isSettling() const { return poll_ && poll_->isSettling(); }
    bool hasProblem() const { return !problem().isEmpty(); }

    capture::System system() const;
    /// Not while one is connected.
    void chooseSystem(capture::System system);

    /// Opens the panel in which the operator connects it.
    void openPanel();
    void start(const capture::Connection& connection);
    void stop();
    /// What has come until now is still taken.
    void setPaused(bool paused);
    /// One that is open comes to the front, with the reads as they are now.
    void openCheck(capture::CourseLine line);

Q_SIGNALS:
    void changed();

private:
    void look();
    void takeReads();
    void askHowToRead(const capture::MisreadChips& misread);
    void passMade(int dorsal, Place place);
    void sayWhatBecame(const ChipPasses::Taken& taken);
    void sayAhead(common::RaceTime ahead);
    void setNotStored(const QString& failure);
    QString problem() const;
    void sayProblem();
    void leaveRace();
    QString transfer(const std::vector<capture::StoredRead>& reads);
    void emptyTable(const QString& table);

    Desk& desk_;
    const platform::Clock& clock_;
    ChipPasses passes_;
    std::shared_ptr<capture::ReadsPoll> poll_;
    bool isPaused_ = false;
    bool isTaking_ = false;
    std::optional<int> raceWithWaiting_; ///< whose reads the official has refused, until he connects again
    std::set<int> exchanged_; ///< as in ChipPasses::Taken, of the reads that came together
    QString notStored_; ///< why the waiting reads are not in the race yet
    std::optional<std::chrono::milliseconds> saidAhead_; ///< when, in steady time
    std::optional<std::chrono::milliseconds> saidOfOtherRace_;
    std::optional<std::chrono::seconds> settling_; ///< as it was set last
    capture::ReadsWatch watch_;
    std::map<capture::CourseLine, QPointer<capture::FormImpinj>> checks_;
};

}
