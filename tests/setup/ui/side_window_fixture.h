#pragma once
#include "platform/ui/windows/window.h"
#include "setup/race/new_race.h"
#include "support/desk/hands.h"
#include "support/office.h"

namespace setup {

/// A new race, and a window over which those of its settings open.
class SideWindowTest : public test::Office {
protected:
    void SetUp() override
    {
        Office::SetUp();
        race_ = race(0);
        valorsCursaNova(*race_, test::unexpected);
        test::show(opener_);
    }

    template <class SideWindow>
    QWidget& openOver(const QString& name)
    {
        gone_ = false;
        platform::Window::open(new SideWindow(race_, {&opener_, [this] { gone_ = true; }}, &opener_));
        return test::opened(name);
    }

    void untilGone()
    {
        test::waitUntil([this] { return gone_; });
    }

    std::shared_ptr<common::Race> race_;
    platform::Window opener_{"FormProva"};

private:
    bool gone_ = false;
};

}
