#include "common/race/linked_race.h"
#include "common/texts.h"
#include "platform/machine/errands.h"
#include "support/desk/busy_official.h"
#include "support/other_computer.h"
#include "timetrial/texts.h"
#include "timetrial/ui/trial_window.h"

#include <QDir>

namespace timetrial {

/// The time-trial window, linked to a copy of its race on drive R:.
class RemoteTrial : public TrialWindow {
protected:
    void SetUp() override
    {
        TrialWindow::SetUp();
        open(4, Type::contrarrellotgeIndividual);
    }
    void open(int riders, Type type)
    {
        window_.reset();
        makeRace(riders, type);
        begin();
        test::copyRace(*race_, there_);
        platform::makeFolder("F:\\");
        common::storeLinkedFolder(*race_, "zuzazivCRI.dat", there_);
        show();
        if (type == Type::contrarrellotgeEquips)
            test::opened("Frame14").close(); // how teams are timed
    }
    void waitFor(const platform::Text& words) const
    {
        const QString begins = QString(words).section(u'%', 0, 0);
        test::waitUntil([&] { return window_->said().startsWith(begins); });
    }
    void sqlThere(const QString& sql) const { test::runThere(there_, sql); }

    const QString there_ = "R:\\Brunvel\\cursa\\Crono";
};

TEST_F(RemoteTrial, FollowsTheClockThereUnlessItIsStopped)
{
    clerk_.answers(text::clockFollowsOther, Answer::ok);
    command("Command36");
    test::waitUntil(
        [&] { return window_->said().contains("CRI.dat") || window_->said() == QString(text::clockThereIsStopped); });

    click(*window_, "Command8");
    common::ClockStart start = common::ClockStart::read(race_->file("CRI.dat")).value();
    start.reading = at("00:30:00");
    start.write(platform::joined(there_, "CRI.dat"));
    clerk_.answers(text::clockFollowsOther, Answer::ok);
    command("Command36");
    waitFor(text::clockIsSynchronised);
    EXPECT_EQ(common::ClockStart::read(race_->file("CRI.dat")), start);
}

TEST_F(RemoteTrial, TakesRegistrationsAndThenTheWholeRace)
{
    sql("UPDATE master SET retirat='R' WHERE dorsal=1");
    finish(2, "00:20:00:120");
    sqlThere("UPDATE master SET tempsSortida='00:05:00:000' WHERE dorsal=2");
    sqlThere("UPDATE master SET nom='Nou' WHERE dorsal=1");
    const auto import = [&](Answer answer) {
        clerk_.answers(text::compteContinuaPassaraTotesDades, Answer::ok);
        clerk_.answers(text::entriesHereGo, answer);
        command("Command40(1)");
    };
    import(Answer::cancel);
    test::waitUntil([&] { return window_->said().isEmpty(); });
    EXPECT_NE(storedOf(1, "nom,retirat"), "Nou|R");
    import(Answer::ok);
    waitFor(text::registrationsImported);
    EXPECT_EQ(storedOf(1, "nom,retirat"), "Nou|R");
    EXPECT_EQ(storedOf(2, "tempsTotal"), "00:15:00") << "he had arrived before his late start was known here";

    sqlThere("UPDATE master SET tempsTotal='00:20:00', temps='00:20:00', retirat='' WHERE dorsal=2");
    finish(3, "00:21:00:000");
    const auto take = [&](Answer answer) {
        clerk_.answers(text::otherRaceReplacesThis, Answer::ok);
        clerk_.answers(text::timesOnlyHereGo, answer);
        command("Command40(0)");
    };
    take(Answer::cancel);
    test::waitUntil([&] { return window_->said().isEmpty(); });
    EXPECT_EQ(storedOf(3, "tempsArribada"), "00:21:00:000");

    platform::writeBytes(race_->file("entradaCRIint1.dat"), "captured here");
    take(Answer::ok);
    waitFor(text::raceWasTaken);
    EXPECT_EQ(storedOf(2, "tempsTotal"), "00:20:00");
    EXPECT_FALSE(platform::exists(race_->file("entradaCRIint1.dat"))) << "the folders hold the same arrivals";

    platform::removeFolder("R:\\Brunvel");
    clerk_.answers(text::otherRaceReplacesThis, Answer::ok);
    command("Command40(0)");
    test::waitUntil([&] { return window_->said().contains(there_); });
    EXPECT_EQ(storedOf(2, "tempsTotal"), "00:20:00");
}

TEST_F(RemoteTrial, BothComputersGoOnTimingWhileTheQuestionsOfATakeoverStand)
{
    click(*window_, "Command8");
    hour_.pass(20min);
    const auto arrives = [](const char* bib) { return [bib] { typeOn(QString(bib) + u'\n'); }; };
    const QString drive = platform::realPath("R:\\Brunvel");
    {
        const test::BusyOfficial official({arrives("2"), [&] { QDir().rename(drive, drive + "x"); }});
        command("Command40(0)");
        test::waitUntil([&] { return window_->said() == text::linkUnreachable.with(there_); });
        EXPECT_EQ(official.asked().value(1), text::timesOnlyHereGo.with("2"));
    }
    EXPECT_EQ(storedOf(2, "temps"), "00:18:00") << "nothing went, as nothing came";

    QDir().rename(drive + "x", drive);
    const auto arrivesThere
        = [this] { sqlThere("UPDATE master SET temps='00:19:00',tempsArribada='00:20:00:000' WHERE dorsal=4"); };
    const test::BusyOfficial official({[] {}, arrives("3"), arrivesThere});
    command("Command40(0)");
    waitFor(text::raceWasTaken);
    EXPECT_EQ(
        official.asked().mid(1), (QStringList{text::timesOnlyHereGo.with("2"), text::timesOnlyHereGo.with("2, 3")}));
    EXPECT_EQ(stored("dorsal,temps"), "1| 2| 3| 4|00:19:00");
}

TEST_F(RemoteTrial, ATakeoverWaitsForTheDialogThatWasOpenedMeanwhile)
{
    finish(3, "00:21:00:000");
    const test::BusyOfficial official({});
    command("Command40(0)");
    command("Command15(2)");
    QWidget& dialog = test::opened("Frame19");
    platform::Errands::finishWithin(10s);
    QCoreApplication::processEvents();
    EXPECT_EQ(official.asked().size(), 1);
    dialog.close();
    waitFor(text::raceWasTaken);
    EXPECT_EQ(official.asked().size(), 2);
}

TEST_F(RemoteTrial, RegistrationsLeaveTheOrderInWhichATeamCameIn)
{
    open(10, Type::contrarrellotgeEquips);
    sql("UPDATE master SET orden=11-dorsal WHERE dorsal<4");
    sqlThere("UPDATE master SET nom='Nou' WHERE dorsal=1");
    sqlThere("UPDATE master SET orden=dorsal WHERE dorsal>3");
    clerk_.answers(text::compteContinuaPassaraTotesDades, Answer::ok);
    clerk_.answers(text::entriesHereGo, Answer::ok);
    command("Command40(1)");
    waitFor(text::registrationsImported);
    EXPECT_EQ(storedOf(1, "nom,orden"), "Nou|10");
    EXPECT_EQ(storedOf(4, "orden"), "0");
}

TEST_F(RemoteTrial, ATeamsTimeGoesAlongWhereItsClubWasPutRightThere)
{
    open(6, Type::contrarrellotgeEquips);
    sql("UPDATE master SET club=CASE WHEN dorsal<=3 THEN 'Montclar' ELSE 'Vallverd' END");
    begin();
    finish(1, "00:25:10");
    sqlThere("UPDATE master SET club=CASE WHEN dorsal<=3 THEN 'U.C. Montclar' ELSE 'Vallverd' END");
    clerk_.answers(text::compteContinuaPassaraTotesDades, Answer::ok);
    command("Command40(1)");
    waitFor(text::registrationsImported);
    EXPECT_EQ(stored("club,dorsal,orden,temps", "equips ORDER BY club"), "U.C. Montclar|1|2|00:24:10 Vallverd|2|1|");
}

TEST_F(RemoteTrial, SendsTimesToADriveAndRecoversThem)
{
    finish(4, "00:20:00:120");
    command("Command33");
    click(test::opened("Frame16"), "Command20(4)");
    test::waitUntil([] { return platform::exists("F:\\entradaCRI.dat"); });
    test::opened("FormRavod");

    finish(4, "00:30:00:000");
    finish(3, "00:31:00:000");
    command("Command33");
    const auto recover = [&](Answer answer) {
        clerk_.answers(text::pointFromF, Answer::ok);
        clerk_.answers(text::timesOnlyHereGo, answer);
        click(test::opened("Frame16"), "Command210(4)");
    };
    recover(Answer::cancel);
    test::waitUntil([] { return test::find(test::opened("Frame16"), "Command210(4)")->isEnabled(); });
    EXPECT_EQ(storedOf(3, "tempsTotal"), "00:30:00");
    recover(Answer::ok);
    waitFor(text::timesWereTaken);
    EXPECT_EQ(storedOf(4, "tempsTotal"), "00:20:00");
    EXPECT_EQ(test::control<platform::Grid>(*window_, "MSFlexGrid2").model()->rowCount(), 1);
}

}
