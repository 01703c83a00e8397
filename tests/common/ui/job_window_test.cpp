#include "common/ui/job_window.h"
#include "platform/failure.h"
#include "support/desk/hands.h"
#include "support/office.h"

namespace common {

namespace {

/// Stores something while it is being built, as a finish entry does that numbers its arrivals.
class Storing : public JobWindow {
public:
    explicit Storing(std::shared_ptr<Race> race, platform::Reply<NextJob> closed = {})
        : JobWindow("FormProva", std::move(race), std::move(closed), nullptr)
    {
        this->race().store(Change::places, [](platform::Transaction&) {});
        part_ = std::make_unique<int>(0);
    }

    int refreshed() const { return *part_; }

protected:
    void refresh(Changes what) override
    {
        ++*part_;
        if (what & Change::settings)
            throw platform::Failure("no es pot llegir");
    }

private:
    std::unique_ptr<int> part_;
};

}

class JobWindows : public test::Office { };

TEST_F(JobWindows, ListenWhenTheyAreWholeAndSayWhatTheyCannotShow)
{
    const std::shared_ptr<Race> race = this->race(1);
    Storing window(race);
    test::show(window);
    EXPECT_EQ(window.refreshed(), 0);
    race->notify(Change::riders);
    EXPECT_EQ(window.refreshed(), 1);
    race->notify(Change::settings);
    EXPECT_EQ(window.said(), "no es pot llegir");
}

TEST_F(JobWindows, AreGoneBeforeAnybodyHearsThatTheyHaveClosed)
{
    QWidget opener;
    QPointer<QWidget> window;
    bool isHeard = false;
    const auto hear = [&](const NextJob&) {
        EXPECT_FALSE(window) << "under a box that the opener shows, the timers of half a window would run";
        isHeard = true;
    };
    window = new Storing(race(1), {&opener, hear});
    delete window;
    test::waitUntil([&] { return isHeard; });
}

}
