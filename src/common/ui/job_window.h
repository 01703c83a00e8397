#pragma once
#include "common/race/job.h"
#include "common/race/race.h"
#include "platform/ui/windows/window.h"

#include <functional>
#include <memory>

namespace common {

/// A window in which one job of one race is done. It keeps its race, reads again what it
/// shows whenever something was stored, and hands back the job to go on with when it closes.
/// Where licence holders are maintained there is no race.
class JobWindow : public platform::Window {
public:
    JobWindow(const QString& name, std::shared_ptr<Race> race, platform::Reply<NextJob> closed, QWidget* opener);
    ~JobWindow() override;

    /// Before the work here begins. Riders may be coming in: whoever is typed under it is not lost.
    virtual void tellFirst(const QString& message) { platform::tell(this, message); }

    /// Before the window closes for another job, `mayBegin` says whether that one opens. Where it does not, the
    /// official has been told why.
    void goOnOnlyIf(std::function<bool(Job)> mayBegin) { mayBegin_ = std::move(mayBegin); }

protected:
    Race& race() const { return *race_; }
    const std::shared_ptr<Race>& sharedRace() const { return race_; }

    /// Reads again what the window shows of these, from the moment it is on screen. A failure is said in the window's
    /// line: what was stored is stored.
    virtual void refresh(Changes what) = 0;

    /// Closes the window and goes on with another job of the race. Where that one does not open, the window stays.
    void goOnWith(NextJob next);
    /// The command that does so.
    platform::Command leadingTo(Job job, const QString& name, const QString& caption);
    /// Where it goes on as soon as it has closed. For `mayClose`.
    Job nextJob() const { return next_.job; }
    /// What the next window gets, wherever this one leads. For `mayClose`.
    void handOver(Handover handed) { next_.handed = std::move(handed); }

    void showEvent(QShowEvent* event) override;

private:
    std::shared_ptr<Race> race_;
    platform::Reply<NextJob> closed_;
    std::function<bool(Job)> mayBegin_;
    NextJob next_;
    bool listens_ = false;
};

}
