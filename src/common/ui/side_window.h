#pragma once
#include "common/race/race.h"
#include "platform/ui/windows/window.h"

#include <memory>

namespace common {

/// A window beside the settings of a race. It keeps its race, and says when it is gone.
class SideWindow : public platform::Window {
public:
    SideWindow(const QString& name, std::shared_ptr<Race> race, platform::Reply<> done, QWidget* opener)
        : Window(name, opener)
        , race_(std::move(race))
        , done_(std::move(done))
    {
    }
    ~SideWindow() override
    {
        // The opener may store something when it is told; what would hear of it here is gone by then.
        if (race_)
            race_->disconnect(this);
        done_();
    }

protected:
    Race& race() const { return *race_; }
    const std::shared_ptr<Race>& sharedRace() const { return race_; }

private:
    std::shared_ptr<Race> race_;
    platform::Reply<> done_;
};

}
