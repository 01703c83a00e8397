#include "common/texts.h"
#include "timetrial/reports/start_sheets.h"
#include "timetrial/start/given_starts.h"
#include "timetrial/start/list_edits.h"
#include "timetrial/texts.h"
#include "timetrial/timing/corrections.h"
#include "timetrial/ui/trial_window.h"
#include "timetrial/under_way.h"
#include "tools/texts.h"

namespace timetrial {

class StartDataOfATrial : public TrialWindow { };

TEST_F(StartDataOfATrial, TheStartsOfARunUnderWayAreNotReplacedUnasked)
{
    makeRace(2);
    begin();
    line(" 0002 C0  00:00:00.7000 00");
    show();
    const struct {
        const char* clock;
        const char* interval;
        Answer answer;
        const char* starts;
    } cases[] = {
        {"Option13(0)", "000200", Answer::cancel, "00:01:00:000 00:00:00:700"},
        {"Option13(0)", "000200", Answer::first, "00:02:00:000 00:00:00:700"},
        {"Option13(1)", "000300", Answer::first,
            "10:03:00:000 10:00:00:700"}, // what was seen is read by the new clock too
        {"Option13(1)", "000400", Answer::second, "10:04:00:000 10:00:00:000"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.starts);
        QWidget& dialog = openStartData();
        click(dialog, c.clock);
        type(dialog, "Text22(2)", c.interval);
        clerk_.answers(text::startsWereSeen, c.answer);
        click(dialog, "Command9(0)");
        if (c.answer == Answer::cancel) {
            clerk_.answers(text::leaveUnstored, Answer::ok);
            dialog.close();
        }
        test::opened("FormRavod");
        EXPECT_EQ(stored("tempsSortida"), c.starts);
    }
}

TEST_F(StartDataOfATrial, BeforeTheStartOnlyDelaysAreAskedAboutWhenIntervalsAreWorkedOut)
{
    makeRace(4);
    begin();
    desaDadesCRI(*trial_, {at("10:00:00"), at("00:00:30"), {}, 0, false, RaceTime()}); // not worked out yet
    show();
    finishWith(openStartData(), "Command9(0)");
    EXPECT_EQ(stored("tempsSortida"), "00:01:30:000 00:01:00:000 00:00:30:000 00:00:00:000");

    finishWith(openDelayOf(2, "000200"), "Command16");
    clerk_.answers(text::startsByHandWillGo, Answer::cancel);
    click(openStartData(), "Command9(0)");
    EXPECT_EQ(stored("tempsSortida"), "00:03:00:000 00:02:30:000 00:00:30:000 00:00:00:000");
}

TEST_F(StartDataOfATrial, RidersWhoStillLeaveAtOnceAreTold)
{
    makeRace(3);
    begin();
    desaDadesCRI(*trial_, {at("10:00:00"), {}, {}, 0, false, {}});
    recalculaTempsSortida(*trial_);
    show();
    const struct {
        const char* interval;
        const char* button;
        bool leaveAtOnce;
    } cases[] = {
        {"", "Command9(0)", true},
        {"000000", "Command9(0)", true},
        {"000100", "Command9(1)", true},
        {"000100", "Command9(0)", false},
    };
    for (const auto& [interval, button, leaveAtOnce] : cases) {
        window_->say({});
        QWidget& dialog = openStartData();
        type(dialog, "Text22(2)", interval);
        finishWith(dialog, button);
        EXPECT_EQ(window_->said(), leaveAtOnce ? text::intervalIsMissing : QString()) << interval << button;
    }
}

TEST_F(StartDataOfATrial, AnotherKindOfClockKeepsTheStartsThatWereChangedByHand)
{
    makeRace(4);
    begin();
    changeStartsFrom(*trial_, trial_->starting(2)->id, {at("00:05:00"), {}});
    corregeixTemps(*trial_, *trial_->starting(3), at("10:30:00"), {}); // by the clock that reads the hour
    finish(4, "10:20:00");
    finish(1, "00:30:00"); // by the race clock, which counts from 0
    timekeeper_->choosePoint(1);
    finish(2, "00:16:00"); // and is still on his way
    show();
    const auto choose = [this](const QString& clock, const char* first) {
        QWidget& dialog = openStartData();
        click(dialog, clock);
        clerk_.answers(text::startsWillMove, Answer::ok);
        finishWith(dialog, "Command9(0)");
        EXPECT_EQ(storedOf(4, "tempsSortida"), first);
    };
    choose("Option13(1)", "10:00:00:000");
    const QString starts = "00:08:00:000 10:06:00:000 10:30:00:000 10:00:00:000", times = "00:22:00   00:20:00";
    EXPECT_EQ(stored("tempsSortida"), starts) << "whoever has come in stays with the clock that has timed him";
    EXPECT_EQ(stored("temps"), times);
    EXPECT_EQ(storedOf(2, "totalInter1"), "00:10:00:000");
    choose("Option13(0)", "10:00:00:000");
    EXPECT_EQ(stored("tempsSortida"), "00:08:00:000 00:06:00:000 00:30:00:000 10:00:00:000");
    EXPECT_EQ(stored("temps"), times);
    EXPECT_EQ(storedOf(2, "totalInter1"), "00:10:00:000");
}

TEST_F(StartDataOfATrial, AnotherClockWithOtherIntervalsTakesNoResultAway)
{
    makeRace(3);
    begin();
    finish(3, "00:20:00");
    finish(2, "00:22:00");
    show();
    for (const char* interval : {"000200", "000200"}) { // with the clock, and once more
        QWidget& dialog = openStartData();
        click(dialog, "Option13(1)");
        type(dialog, "Text22(2)", interval);
        clerk_.answers(text::startsWillBeReplaced, Answer::ok);
        finishWith(dialog, "Command9(0)");
        EXPECT_EQ(stored("tempsSortida"), "10:04:00:000 00:01:00:000 00:00:00:000");
        EXPECT_EQ(stored("temps"), " 00:21:00 00:20:00");
        EXPECT_TRUE(window_->said().contains(text::startsWouldTakeTimes.with("3, 2")));
    }
}

TEST_F(StartDataOfATrial, AClockThatReadsTheHourIsNotTakenForOneFromZero)
{
    makeRace(2);
    begin();
    desaDadesCRI(*trial_, {at("19:00:00"), at("00:01:00"), {}, 0, true, at("19:00:00")});
    recalculaTempsSortida(*trial_);
    hour_.setHour(QTime(9, 0));
    show();
    click(*window_, "Command8");
    EXPECT_EQ(clockReading(*trial_), at("09:00:00"));
    EXPECT_FALSE(window_->said().contains(text::clockCountsFromZero));
}

TEST_F(StartDataOfATrial, StartsThatGoOverToTheHourWhileTheClockRunsFromZeroTellToStartItAnew)
{
    hour_.setHour(QTime(10, 0));
    showRunning(2);
    hour_.pass(20min);
    typeOn("2\n");
    QWidget& dialog = openStartData();
    click(dialog, "Option13(1)");
    clerk_.answers(text::startsWillMove, Answer::ok);
    finishWith(dialog, "Command9(0)");
    EXPECT_EQ(window_->said(), QString(text::clockCountsFromZero));

    clerk_.answers(text::compteContinuesPararasCronometrePonsaras, Answer::ok);
    command("menu1");
    click(*window_, "Command8");
    EXPECT_FALSE(window_->said().contains(text::clockCountsFromZero));
    typeOn("1\n");
    EXPECT_EQ(stored("temps"), "00:19:00 00:20:00");
}

TEST_F(StartDataOfATrial, AnotherClockThatIsOnlyStoredTakesTheStartsAlong)
{
    showDrawn(2);
    QWidget& dialog = openStartData();
    click(dialog, "Option13(1)");
    type(dialog, "Text6(0)", "1030");
    clerk_.answers(text::startsWillMove, Answer::cancel);
    click(dialog, "Command9(1)");
    EXPECT_EQ(stored("tempsSortida"), "00:01:00:000 00:00:00:000");
    clerk_.answers(text::startsWillMove, Answer::ok);
    finishWith(dialog, "Command9(1)");
    EXPECT_EQ(stored("tempsSortida"), "10:31:00:000 10:30:00:000");
}

TEST_F(StartDataOfATrial, AnHourThatIsTypedUnderWayMovesWhoHasLeftOnlyWhenTheOfficialSaysSo)
{
    makeRace(3);
    begin();
    desaDadesCRI(*trial_, {at("10:00:00"), at("00:30:00"), {}, 0, true, at("10:00:00")});
    recalculaTempsSortida(*trial_);
    hour_.setHour(QTime(10, 0));
    show();
    click(*window_, "Command8");
    hour_.pass(40min);
    finish(3, "10:35:00"); // bib 2 is under way, bib 1 waits
    const struct {
        const char* hour;
        Answer answer;
        const char* starts;
        const char* time;
    } cases[] = {
        {"1005", Answer::cancel, "11:00:00:000 10:30:00:000 10:00:00:000", "00:35:00"},
        {"1005", Answer::first, "11:05:00:000 10:30:00:000 10:00:00:000", "00:35:00"},
        {"1000", Answer::first, "11:00:00:000 10:30:00:000 10:00:00:000", "00:35:00"},
        {"1005", Answer::second, "11:05:00:000 10:35:00:000 10:05:00:000", "00:30:00"},
        {"1000", Answer::second, "11:00:00:000 10:30:00:000 10:00:00:000", "00:35:00"},
    };
    const struct {
        const char* command;
        const char* dialog;
        const char* box;
        const char* button;
    } ways[] = {
        {"Command3", "Frame2", "Text6(0)", "Command9(1)"},
        {"submodif4(1)", "Frame9", "Text6(1)", "Command17"},
    };
    for (const bool isRunning : {true, false}) {
        if (!isRunning)
            timekeeper_->stopClock();
        for (const auto& way : ways)
            for (const auto& c : cases) {
                SCOPED_TRACE(testing::Message() << way.dialog << ' ' << c.hour << ' ' << isRunning);
                command(way.command);
                QWidget& dialog = test::opened(way.dialog);
                type(dialog, way.box, c.hour);
                clerk_.answers(text::startsWillMove, c.answer);
                click(dialog, way.button);
                if (c.answer == Answer::cancel) {
                    clerk_.answers(text::leaveUnstored, Answer::ok);
                    dialog.close();
                }
                test::opened("FormRavod");
                EXPECT_EQ(stored("tempsSortida"), c.starts);
                EXPECT_EQ(storedOf(3, "temps"), c.time);
            }
    }
}

TEST_F(StartDataOfATrial, AnHourThatMovesNobodyWhileTheClockRunsTellsHowToPutOffTheNextOnes)
{
    showRunning(2);
    const struct {
        const char* command;
        const char* dialog;
        const char* box;
        const char* hour;
        const char* button;
        bool recalculates = false;
    } cases[] = {
        {"Command3", "Frame2", "Text6(0)", "1005", "Command9(1)"},
        {"Command3", "Frame2", "Text6(0)", "1010", "Command9(0)", true},
        {"submodif4(1)", "Frame9", "Text6(1)", "1015", "Command17"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.dialog << ' ' << c.button);
        window_->say({});
        command(c.command);
        QWidget& dialog = test::opened(c.dialog);
        type(dialog, c.box, c.hour);
        if (c.recalculates)
            clerk_.answers(text::startsWillBeReplaced, Answer::ok);
        finishWith(dialog, c.button);
        EXPECT_EQ(window_->said(), text::startsStayWhileClockRuns.with(text::posarRetardAUnaSortida));
    }
}

TEST_F(StartDataOfATrial, AnHourThatTheStartClockDoesNotHaveIsTold)
{
    makeRace(3);
    begin();
    writeStartClockFiles(*trial_, "C:");
    show();
    const auto putOffTo = [&](const char* command, const char* box, const char* hour, const char* button) {
        window_->say({});
        this->command(command);
        QWidget& dialog = test::opened(box == QString("Text6(1)") ? "Frame9" : "Frame2");
        type(dialog, box, hour);
        finishWith(dialog, button);
        return window_->said();
    };
    const QString told = text::startClockHasOtherHour.with(
        "10:00", QString(text::desarLlistaSortidaProgramaSortidesRavod).simplified());
    EXPECT_EQ(putOffTo("submodif4(1)", "Text6(1)", "1030", "Command17"), told);
    EXPECT_EQ(putOffTo("Command3", "Text6(0)", "1045", "Command9(1)"), told);
    EXPECT_EQ(putOffTo("submodif4(1)", "Text6(1)", "1000", "Command17"), "");

    desaDadesCRI(*trial_, {at("10:00:00"), at("00:01:00"), {}, 0, true, at("10:00:00")});
    recalculaTempsSortida(*trial_);
    clerk_.answers(text::startsWillMove, Answer::ok);
    EXPECT_EQ(putOffTo("submodif4(1)", "Text6(1)", "1030", "Command17"), told) << "the starts move with it";
}

TEST_F(StartDataOfATrial, StartsByAClockThatReadsTheHourArePutOffWithIt)
{
    makeRace(3);
    begin();
    desaDadesCRI(*trial_, {at("10:00:00"), at("00:01:00"), {}, 0, true, at("10:00:00")});
    recalculaTempsSortida(*trial_);
    changeStartsFrom(*trial_, trial_->starting(2)->id, {at("00:05:00"), {}});
    show();
    command("submodif4(1)");
    QWidget& hour = test::opened("Frame9");
    typeOn("1030");
    clerk_.answers(text::startsWillMove, Answer::ok);
    finishWith(hour, "Command17");
    EXPECT_EQ(stored("tempsSortida"), "10:37:00:000 10:35:00:000 10:30:00:000") << "with the delay";

    QWidget& dialog = openStartData();
    type(dialog, "Text6(0)", "1040");
    type(dialog, "Text6(2)", "1030"); // a chronometer that is ten minutes behind
    finishWith(dialog, "Command9(1)");
    EXPECT_EQ(window_->said(), text::chronometerGivesHour.with("10:30:00", "10:40"));
}

TEST_F(StartDataOfATrial, WhatAnotherComputerHasSetForTheStartsStays)
{
    showDrawn(2);
    DadesCRI there = DadesCRI::read(*trial_);
    const auto openWhilePutOffTo = [&](const char* hour) -> QWidget& {
        QWidget& dialog = openStartData();
        there.horaPrimeraSortida = at(hour);
        desaDadesCRI(*trial_, there);
        return dialog;
    };
    QWidget& looking = openWhilePutOffTo("10:07:00");
    test::waitUntil([&] { return window_->windowTitle().contains("10:07"); });
    finishWith(looking, "Command9(1)");
    EXPECT_EQ(DadesCRI::read(*trial_), there);

    QWidget& dialog = openWhilePutOffTo("10:15:00");
    type(dialog, "Text22(2)", "000030");
    click(dialog, "Command9(1)");
    EXPECT_EQ(saidIn(dialog), QString(text::startDataChangedElsewhere));
    type(dialog, "Text22(2)", "000030"); // beside the hour that it shows now
    finishWith(dialog, "Command9(1)");
    there.intervalSortida = at("00:00:30");
    EXPECT_EQ(DadesCRI::read(*trial_), there);
}

TEST_F(StartDataOfATrial, TheLastRidersNeedTheirNumberAndTheirInterval)
{
    showDrawn(3);
    QWidget& dialog = openStartData();
    click(dialog, "Option2(0)");
    type(dialog, "Text2", "2");
    click(dialog, "Command9(0)");
    EXPECT_EQ(saidIn(dialog), text::lastRidersNeedBoth.with(text::igualDiferenciaATots));
    type(dialog, "Text22(3)", "000200");
    finishWith(dialog, "Command9(0)");
    EXPECT_EQ(DadesCRI::read(*trial_).intervalUltims, at("00:02:00"));
}

TEST_F(StartDataOfATrial, StartDataThatAChoiceSwitchesOffAreBackWhenItIsChosenBack)
{
    makeRace(2);
    begin();
    DadesCRI start = DadesCRI::read(*trial_);
    start.intervalUltims = at("00:02:00");
    start.nombreUltims = 10;
    start.sortidaHoraRavod = true;
    start.horaRavod = at("10:30:00");
    desaDadesCRI(*trial_, start);
    show();
    const auto store = [this](std::initializer_list<const char*> choices) {
        QWidget& dialog = openStartData();
        for (const char* choice : choices)
            click(dialog, choice);
        finishWith(dialog, "Command9(1)");
        return DadesCRI::read(*trial_);
    };
    EXPECT_EQ(store({"Option2(1)", "Option2(0)", "Option13(0)", "Option13(1)"}), start);
    EXPECT_EQ(store({"Option2(1)"}).nombreUltims, 0);
}

}
