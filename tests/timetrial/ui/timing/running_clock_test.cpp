#include "support/desk/busy_official.h"
#include "timetrial/start/list_edits.h"
#include "timetrial/texts.h"
#include "timetrial/ui/trial_window.h"

namespace timetrial {

class ClockOfATrial : public TrialWindow { };

TEST_F(ClockOfATrial, AClockThatIsStartedAtZeroAsksWhetherTheFirstOneOfALaterStartIsLeaving)
{
    for (const Answer answer : {Answer::no, Answer::yes}) {
        makeRace(2);
        begin();
        changeStartsFrom(*trial_, trial_->startList().front()->id, {at("00:10:00"), {}});
        show();
        clerk_.answers(text::firstLeavesNow, answer);
        click(*window_, "Command8");
        const bool leaves = answer == Answer::yes;
        timekeeper_->catchUp();
        EXPECT_EQ(timekeeper_->clock().reading(), at(leaves ? "00:10:00" : "00:00:00"));
        EXPECT_EQ(window_->said(), leaves ? QString() : text::firstStartsAtReading.with("00:10:00"));
        window_.reset();
        timekeeper_->cancelRide();
    }
}

TEST_F(ClockOfATrial, AClockThatWasStoppedByMistakeGoesOnAsIfItNeverHad)
{
    const struct {
        const char* what;
        std::chrono::seconds stoppedAfter; ///< they start a minute apart
        std::optional<Answer> goesOn; ///< nobody is asked without it
        const char* reading; ///< none while it stands
    } cases[] = {
        {"by mistake", 10min, Answer::yes, "00:10:20"},
        {"behind a rehearsal", 10min, Answer::no, "00:00:00"},
        {"left stopped", 10min, Answer::cancel, nullptr},
        {"set going too soon", 5s, {}, "00:00:00"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        showRunning(3);
        hour_.pass(c.stoppedAfter);
        clerk_.answers(text::compteContinuesPararasCronometrePonsaras, Answer::ok);
        command("menu1");
        hour_.pass(20s);
        if (c.goesOn)
            clerk_.answers(text::clockGoesOn, *c.goesOn);
        click(*window_, "Command8");
        timekeeper_->catchUp();
        EXPECT_EQ(timekeeper_->clock().reading(), c.reading ? std::optional(at(c.reading)) : std::nullopt);
        window_.reset();
    }
}

TEST_F(ClockOfATrial, AStoppedClockMayGoOnUntilAnotherHasTimedSomebody)
{
    showRunning(3);
    hour_.pass(10min);
    typeOn("3\n");
    const auto stopAndStart = [this](Answer goesOn) {
        clerk_.answers(text::compteContinuesPararasCronometrePonsaras, Answer::ok);
        command("menu1");
        hour_.pass(20s);
        clerk_.answers(text::clockGoesOn, goesOn);
        click(*window_, "Command8");
        timekeeper_->catchUp();
    };
    stopAndStart(Answer::no); // by mistake
    EXPECT_EQ(timekeeper_->clock().reading(), at("00:00:00"));
    stopAndStart(Answer::yes);
    EXPECT_EQ(timekeeper_->clock().reading(), at("00:10:40"));
}

TEST_F(ClockOfATrial, NobodyIsTimedWhileItIsAskedWhichClockGoesOn)
{
    showRunning(3);
    hour_.pass(10min);
    const test::BusyOfficial official({[] {},
        [this] {
            hour_.pass(3s);
            typeOn("2\n");
        }});
    command("menu1");
    click(*window_, "Command8");
    EXPECT_EQ(storedOf(2, "tempsArribada"), "");
    timekeeper_->catchUp();
    EXPECT_EQ(timekeeper_->clock().reading(), at("00:10:03"));
}

TEST_F(ClockOfATrial, WhoeverComesInUnderWhatTheRiderListHadToTellGetsHisTime)
{
    showRunning(3);
    hour_.pass(10min);
    const test::BusyOfficial official({[] { typeOn("2\n"); }});
    window_->tellFirst("11");
    EXPECT_EQ(storedOf(2, "tempsArribada"), "00:10:00:000");
}

}
