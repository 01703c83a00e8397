#include "common/texts.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "support/desk/busy_official.h"
#include "support/other_computer.h"
#include "timetrial/start/list_edits.h"
#include "timetrial/texts.h"
#include "timetrial/ui/trial_window.h"

#include <QTimer>

namespace timetrial {

class StartsOfATrial : public TrialWindow {
protected:
    /// At once instead of after a while.
    void readFollowedFile()
    {
        for (QTimer* timer : window_->findChildren<QTimer*>())
            if (timer->intervalAsDuration() == 100s)
                timer->start(0);
    }
};

TEST_F(StartsOfATrial, ADelayTellsTheNewStartsBeforeItGivesThem)
{
    showDrawn(4);
    QWidget& dialog = openDelayOf(3, "000125");
    click(dialog, "Check3");
    EXPECT_EQ(test::control<QLabel>(dialog, "outcome").text(),
        text::startWillBe.with(3, "00:01:25:00", "00:01:00:00") + u'\n'
            + text::startWillBe.with(2, "00:03:25:00", "00:02:00:00"));
    finishWith(dialog, "Command16");
    EXPECT_EQ(stored("tempsSortida"), "00:04:25:000 00:03:25:000 00:01:25:000 00:00:00:000");
    EXPECT_EQ(textOf("Text3"), "") << "the next time is not his";

    sql("UPDATE master SET tempsSortida='' WHERE dorsal=3");
    command("submodif3(1)");
    EXPECT_EQ(test::control<QLabel>(test::opened("Frame8"), "outcome").text(),
        text::startWillBe.with(3, "00:01:00:00", text::withoutStart) + u'\n'
            + text::startWillBe.with(2, "00:02:00:00", "00:03:25:00"));
}

TEST_F(StartsOfATrial, IntervalsThatAreKeptNoLongerAreTypedAtOnce)
{
    showDrawn(4);
    QWidget& dialog = openDelayOf(3, "000125");
    click(dialog, "Check3");
    click(dialog, "Check3");
    typeOn("000200");
    finishWith(dialog, "Command16");
    EXPECT_EQ(stored("tempsSortida"), "00:05:25:000 00:03:25:000 00:01:25:000 00:00:00:000");
}

TEST_F(StartsOfATrial, ADelayToldLateChangesTheTimesOfThoseBehindOnlyAfterAQuestion)
{
    makeRace(4);
    begin();
    for (const int dorsal : {4, 3, 2})
        finish(dorsal, "00:20:00");
    show();
    QWidget& dialog = openDelayOf(3, "000130");
    clerk_.answers(text::timesBehindWillChange, Answer::cancel);
    click(dialog, "Command16");
    EXPECT_EQ(stored("temps"), " 00:18:00 00:19:00 00:20:00");
    clerk_.answers(text::timesBehindWillChange, Answer::ok);
    finishWith(dialog, "Command16");
    EXPECT_EQ(stored("temps"), " 00:17:30 00:18:30 00:20:00");
}

TEST_F(StartsOfATrial, IntervalsTakeADelayFromThoseBehindOnlyAfterAQuestion)
{
    makeRace(4);
    begin();
    changeStartsFrom(*trial_, trial_->starting(2)->id, {at("00:05:00"), {}});
    const QString starts = stored("tempsSortida");
    show();
    typeOn("3");
    command("submodif3(2)");
    QWidget& dialog = test::opened("Frame8");
    clerk_.answers(text::startsByHandWillGo, Answer::cancel);
    click(dialog, "Command16");
    EXPECT_EQ(stored("tempsSortida"), starts);
    click(dialog, "Check3"); // they keep their intervals
    finishWith(dialog, "Command16");
    EXPECT_EQ(stored("tempsSortida"), starts);
}

TEST_F(StartsOfATrial, WhoHasLeftByTheClockGetsAnotherStartOnlyAfterAQuestion)
{
    showRunning(4);
    hour_.pass(90s);
    finishWith(openDelayOf(3, "000130"), "Command16"); // those behind still wait
    const QString starts = "00:03:30:000 00:02:30:000 00:01:30:000 00:00:00:000";
    EXPECT_EQ(stored("tempsSortida"), starts);

    hour_.pass(70s); // the next one has left, and nobody has arrived
    clerk_.answers(text::timesBehindWillChange, Answer::cancel);
    click(openDelayOf(3, "000200"), "Command16");
    press(Qt::Key_Escape);
    test::opened("FormRavod");
    clerk_.answers(text::startsWillBeReplaced, Answer::cancel);
    click(openStartData(), "Command9(0)");
    EXPECT_EQ(stored("tempsSortida"), starts);
}

TEST_F(StartsOfATrial, InsertsNobodyUntilARiderIsChosen)
{
    makeRace(3);
    begin();
    sql("UPDATE master SET orden=0 WHERE dorsal=1");
    show();
    EXPECT_TRUE(test::find(*window_, "Label16(0)")->property("alarm").toBool());
    typeOn("2");
    command("submodif2(2)");
    QWidget& dialog = test::opened("Frame7");
    click(dialog, "Command15(0)");
    EXPECT_EQ(stored("orden"), "0 2 1");

    test::control<platform::Grid>(dialog, "List3").goTo(0);
    finishWith(dialog, "Command15(0)");
    test::waitUntil([&] { return column("MSFlexGrid1", 1) == "3 1 2"; });
    EXPECT_EQ(window_->said(), text::startsAreToBeRecalculated.with(1));
    EXPECT_EQ(textOf("Text3"), "") << "the next time is not that of the rider behind him";
    EXPECT_TRUE(test::find(*window_, "Label16(0)")->property("alarm").toBool());
}

TEST_F(StartsOfATrial, NamesWhoHasNoStartTimeUntilHeGetsOne)
{
    makeRace(3);
    begin();
    sql("UPDATE master SET tempsSortida='' WHERE dorsal=1");
    show();
    const QString lacksOne = text::startsAreToBeRecalculated.with(1);
    EXPECT_EQ(window_->said(), lacksOne);
    command("submodif4(2)");
    EXPECT_EQ(window_->said(), text::timesRecalculated + u'\n' + lacksOne);
    clerk_.answers(text::printWithoutAllStarts, Answer::cancel);
    command("submenueditar(1)");

    finishWith(openStartData(), "Command9(0)");
    test::waitUntil([&] { return !window_->said().contains(lacksOne); });
    EXPECT_FALSE(test::find(*window_, "Label16(0)")->property("alarm").toBool());
    command("submenueditar(1)");
    test::opened("formRichText");
}

TEST_F(StartsOfATrial, WhereAStartWasPutOffALateRiderGetsHisByHand)
{
    makeRace(4);
    begin();
    const auto adviceAfter = [&](const QString& statement) {
        sql(statement);
        show();
        return window_->said();
    };
    EXPECT_EQ(adviceAfter("UPDATE master SET tempsSortida='' WHERE dorsal=1"), text::startsAreToBeRecalculated.with(1));
    EXPECT_EQ(
        adviceAfter("UPDATE master SET tempsSortida='00:09:00:000' WHERE dorsal=3"), text::startsAreToBeTyped.with(1));
}

TEST_F(StartsOfATrial, WhoeverIsTimedElsewhereUnderTheQuestionOfANewOrderIsNamedBeforeHisTimeGoes)
{
    showDrawn(3);
    const auto time = [&] { return storedOf(2, "tempsTotal"); };
    const test::BusyOfficial official(
        {[&] { test::runThere(race_->folder(), "UPDATE master SET retirat='',tempsTotal='00:20:00' WHERE dorsal=2"); },
            [&] { EXPECT_EQ(time(), "00:20:00"); }});
    command("Command1");
    click(test::opened("Frame1"), "Command4(0)");
    ASSERT_EQ(official.asked().size(), 2);
    EXPECT_TRUE(official.asked()[1].startsWith(text::moreWouldGo + "\n2 - "));
    EXPECT_EQ(time(), "");
}

TEST_F(StartsOfATrial, ADrawWithoutAnIntervalSaysThatRidersLeaveAtOnce)
{
    using common::RaceCategory;
    const struct {
        const char* what;
        Type type;
        RaceCategory category;
        int riders;
        std::optional<RaceTime> interval;
        bool isSaid;
    } cases[] = {
        {"left empty", Type::contrarrellotgeIndividual, RaceCategory::elitesSub23, 3, {}, true},
        {"none", Type::contrarrellotgeIndividual, RaceCategory::elitesSub23, 3, RaceTime(), true},
        {"a minute", Type::contrarrellotgeIndividual, RaceCategory::elitesSub23, 3, at("00:01:00"), false},
        {"two groups", Type::contrarrellotgeGrups, RaceCategory::elitesSub23, 3, {}, true},
        {"one group", Type::contrarrellotgeGrups, RaceCategory::elitesSub23, 2, {}, false},
        {"a gymkhana", Type::gynkama, RaceCategory::elitesSub23, 3, {}, false},
        {"a downhill, left empty", Type::contrarrellotgeIndividual, RaceCategory::descens, 3, {}, true},
        {"a downhill that a cell times", Type::contrarrellotgeIndividual, RaceCategory::descens, 3, RaceTime(), false},
    };
    for (const auto& [what, type, category, riders, interval, isSaid] : cases) {
        makeRace(riders, type, [&, category = category](common::RegistreCursa& record) {
            record.categoriaCursa = installation().word(category);
            record.corredorsPerSortida = 2;
        });
        open();
        desaDadesCRI(*trial_, {at("10:00:00"), interval, {}, 0, false, {}});
        show();
        command("Command1");
        finishWith(test::opened("Frame1"), "Command4(0)");
        EXPECT_EQ(window_->said(), isSaid ? text::intervalIsMissing : QString()) << what;
    }
}

TEST_F(StartsOfATrial, StartsThatWereTypedAreDroppedOnlyWhenTheOfficialAgrees)
{
    showDrawn(2);
    const auto typed
        = [](const char* box, const char* time) { return [=](QWidget& dialog) { type(dialog, box, time); }; };
    const struct {
        const char* command;
        const char* dialog;
        std::function<void(QWidget&)> change;
    } cases[] = {
        {"Command3", "Frame2", typed("Text22(2)", "000030")},
        {"Command3", "Frame2", typed("Text22(2)", "0000")},
        {"submodif4(1)", "Frame9", typed("Text6(1)", "1130")},
        {"Command26", "Frame13", [](QWidget& dialog) { click(dialog, "Command48(1)"); }},
        {"Command1", "Frame1",
            [](QWidget& dialog) {
                click(dialog, "Option1(2)");
                typeOn("2\n");
            }},
    };
    for (const auto& [name, dialog, change] : cases) {
        SCOPED_TRACE(dialog);
        for (const bool changes : {false, true}) {
            command(name);
            QWidget& opened = test::opened(dialog);
            if (changes) {
                change(opened);
                clerk_.answers(text::leaveUnstored, Answer::no);
                opened.close();
                ASSERT_TRUE(opened.isVisible());
                clerk_.answers(text::leaveUnstored, Answer::yes);
            }
            opened.close();
            test::waitUntil([&] { return !window_->findChild<QWidget*>(dialog); });
        }
    }

    command("submodif4(1)");
    type(test::opened("Frame9"), "Text6(1)", "1130");
    finishWith(test::opened("Frame9"), "Command17");
    EXPECT_EQ(DadesCRI::read(*trial_).horaPrimeraSortida, at("11:30:00"));
}

TEST_F(StartsOfATrial, AFileOfStartTimesIsAskedForOnceThereIsAStartOrder)
{
    makeRace(2);
    open();
    desaDadesCRI(*trial_, {at("10:00:00"), at("00:01:00"), {}, 0, false, {}});
    show();
    command("Command47");
    EXPECT_EQ(window_->said(), text::startListIsEmpty);
}

TEST_F(StartsOfATrial, BehindAWrongFileOfStartTimesTheRightOneCanBeChosen)
{
    showDrawn(2);
    const auto choose = [&](const QString& name, const QString& line) {
        platform::writeLines(race_->file(name), {line});
        clerk_.chooses(text::startTimesQuestion, platform::realPath(race_->file(name)));
        command("Command47");
        return window_->said();
    };
    EXPECT_TRUE(choose("other.txt", "Dorsal,Temps").contains(text::startTimesLeftOut.with("Dorsal")));
    EXPECT_EQ(choose("yesterday.txt", "2,00:00:31:000"), text::startTimesFollowed.with(1));
    EXPECT_ANY_THROW(command("Command47")) << "this one is followed";

    const QString today = "2,00:00:01:000";
    const auto replaceStarts = [this] {
        QWidget& dialog = openStartData();
        clerk_.answers(text::startsWereSeen, Answer::second);
        finishWith(dialog, "Command9(0)");
    };
    replaceStarts();
    EXPECT_EQ(choose("today.txt", today), text::startTimesFollowed.with(1));

    replaceStarts();
    choose("yesterday.txt", "2,00:00:31:000");
    show();
    EXPECT_TRUE(choose("today.txt", today).contains(text::startsBehindSeen.with("2 00:00:01:000")));
    replaceStarts();
    choose("today.txt", today);
    EXPECT_EQ(storedOf(2, "tempsSortida"), "00:00:01:000");
}

TEST_F(StartsOfATrial, AFileOfStartTimesIsFollowedOnByWhoComesBackToTheRace)
{
    showDrawn(2);
    platform::writeLines(race_->file("starts.txt"), {"2,00:00:31:000"});
    clerk_.chooses(text::startTimesQuestion, platform::realPath(race_->file("starts.txt")));
    command("Command47");
    command("Command11"); // to register a late rider
    show();
    platform::writeLines(race_->file("starts.txt"), {"2,00:00:31:000", "1,00:01:31:000"});
    readFollowedFile();
    test::waitUntil([this] { return storedOf(1, "tempsSortida") == "00:01:31:000"; });
}

TEST_F(StartsOfATrial, AFileOfStartTimesThatIsOfAnotherRunIsLeftAndCanBeChosenAgain)
{
    showRunning(3);
    const auto choose = [this] {
        clerk_.chooses(text::startTimesQuestion, platform::realPath(race_->file("starts.txt")));
        command("Command47");
    };
    platform::writeLines(race_->file("starts.txt"), {"3,00:00:01:000", "2,00:01:01:000"});
    choose();
    platform::writeLines(race_->file("starts.txt"), {"2,00:21:01:000"});
    readFollowedFile();
    const QString told = text::startTimesOfAnotherRun.with(text::startTimesFromFile);
    test::waitUntil([&] { return window_->said().contains(told); });
    EXPECT_EQ(storedOf(3, "tempsSortida"), "00:00:01:000");

    const QString reminder = text::startTimesNotFollowed.with("starts.txt", text::startTimesFromFile);
    hour_.pass(21min);
    typeOn("3\n");
    EXPECT_TRUE(window_->said().contains(reminder)) << "1 is still to leave";
    choose();
    EXPECT_TRUE(window_->said().contains(text::startsBehindSeen.with("2 00:21:01:000")));
    EXPECT_FALSE(window_->said().contains(reminder));
}

TEST_F(StartsOfATrial, AFileOfStartTimesThatIsFollowedNoLongerIsNamedUntilItIsChosenAgain)
{
    showDrawn(2);
    const auto choose = [this] {
        clerk_.chooses(text::startTimesQuestion, platform::realPath(race_->file("starts.txt")));
        command("Command47");
    };
    platform::writeLines(race_->file("starts.txt"), {"2,00:00:31:000"});
    choose();
    window_.reset();
    race_ = std::make_shared<common::Race>(installation(), race_->folder()); // another one was opened in between
    show();
    const QString told = text::startTimesNotFollowed.with("starts.txt", text::startTimesFromFile);
    EXPECT_TRUE(window_->said().contains(told));
    choose();
    EXPECT_FALSE(window_->said().contains(told));
}

}
