#include "results/run/classification_run.h"
#include "road/finish_fixture.h"
#include "road/notices/bib_check.h"
#include "road/texts.h"

#include <gtest/gtest.h>

namespace road {

class TimeTrialFinishes : public FinishFixture { };

TEST_F(TimeTrialFinishes, AgainstTheClockTheFastestCountsNotTheFirst)
{
    open(9, Type::contrarrellotgeIndividual);
    entry_->book().setPercent(10);
    keys("1 01:00:00 - 2 00:50:00 - 3 00:54:00 -");
    EXPECT_EQ(asked_, QStringList());
    EXPECT_EQ(list(), "1F 2 3");
    EXPECT_EQ(entry_->book().winner()->text(), "00:50:00");

    doOnce(2, EntryMode::time);
    keys("01:02:00 -");
    EXPECT_EQ(asked_, QStringList());
    EXPECT_EQ(list(), "1F 2F 3");
}

TEST_F(TimeTrialFinishes, AgainstTheClockNobodyIsGivenTheTimeOfAnotherRider)
{
    open(9, Type::contrarrellotgeIndividual);
    keys("1 01:00:00 -");
    entry_->pick(2); // who has not started stands there too
    entry_->pickAgain();
    keys("- -");
    EXPECT_EQ(list(), "1");
    keys("3 - - 01:00:20 -");
    EXPECT_EQ(list(), "1 3");
}

TEST_F(TimeTrialFinishes, AgainstTheClockATeamHasTheTimeOfItsOwnRiders)
{
    open(9, Type::contrarrellotgeEquips);
    keys("1 00:50:00 4 00:48:00 5");
    EXPECT_EQ(entry_->boxes().temps, "00:48:00");
}

TEST_F(TimeTrialFinishes, WhoRidesAgainstTheClockHasTheTimeThatWasKeyedForHimOrNone)
{
    const struct {
        const char* what;
        const char* typed;
        const char* finish;
    } cases[] = {
        {"Enter struck twice behind the bib", "7 - 021554 60", "02:15:54 600"},
        {"the same, and no hundredths", "7 - 021554 -", "02:15:54 0"},
        {"the time keyed twice", "7 02:15:54 021554 60", "02:15:54 600"},
        {"two times, and either may be his", "7 02:15:50 021554 60", " 0"},
        {"in the same second as the one before", "7 02:15:36 60", "02:15:36 600"},
        {"hundredths put right", "7 02:15:54 600 60", "02:15:54 600"},
        {"Enter left out in front of them", "7 02:15:5403", " 0"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        open(20, Type::contrarrellotgeIndividual);
        keys("19 02:15:36 67");
        keys(c.typed);
        keys("8 02:16:00 12");
        EXPECT_EQ(rider(7)->temps + u' ' + QString::number(rider(7)->centesimes), c.finish);
        EXPECT_EQ(rider(8)->temps + u' ' + QString::number(rider(8)->centesimes), "02:16:00 120");
        EXPECT_EQ(entry_->refusals().has(7), !rider(7)->hasArrived());
    }
}

TEST_F(TimeTrialFinishes, ATypedTimeFitsTheClockUnlessOnlyItsRiderLacksAStart)
{
    const struct {
        const char* what;
        const char* start; ///< of the rider whose time is typed
        const char* startOfOthers;
        const char* arrival; ///< by the clock; none: a start that he is given later leaves the typed time
    } cases[] = {
        {"only he was timed without a start", "", "00:01:00:000", ""},
        {"he has his start", "00:02:00:000", "00:01:00:000", "00:12:50:500"},
        {"all are still to get theirs", "", "", "00:10:50:500"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        open(3, Type::contrarrellotgeIndividual);
        sql("UPDATE master SET retirat='',arribada=dorsal,temps='00:28:13',tempsArribada='00:28:13:000',tempsSortida=?",
            {c.startOfOthers});
        sql("UPDATE master SET tempsSortida=? WHERE dorsal=2", {c.start});
        start();
        correctTime(2, "00:10:50 50");
        EXPECT_EQ(rider(2)->temps, "00:10:50");
        EXPECT_EQ(rider(2)->tempsArribada, c.arrival);
    }
}

TEST_F(TimeTrialFinishes, WhoeverIsTakenOutOfTheWithdrawnOfATimeTrialStandsWhereHisTimePutsHim)
{
    open(4, Type::contrarrellotgeIndividual);
    keys("1 00:50:00 - 2 00:51:00 - 3 00:52:00 -");
    entry_->press(EntryMode::withdrawn);
    keys("2 4");
    for ([[maybe_unused]] const int comesBack : {4, 2})
        entry_->doOnce(EntryMode::remove);
    entry_->press(EntryMode::withdrawn);
    EXPECT_EQ(list(), "1 2 3");
    EXPECT_EQ(rider(4)->retirat, racedata::Status::notArrived);
}

TEST_F(TimeTrialFinishes, ADownhillRunThatIsTypedCountsForItsTotal)
{
    openDownhill(3);
    const auto places = [this] {
        const auto results = results::ferClassificacioCursa(race());
        QStringList shown;
        for (const racedata::Rider& rider : results.front().riders)
            shown << QString("%1 %2-%3").arg(rider.dorsal).arg(rider.tempsTotal).arg(rider.centesimesTotals);
        return shown.join(u' ');
    };
    start();
    keys("1 00:02:04 12,3 2 00:02:03 50");
    EXPECT_EQ(places(), "2 00:02:03-500 1 00:02:04-123");

    doOnce(2, EntryMode::penalty);
    keys("00:00:10");
    EXPECT_EQ(places(), "1 00:02:04-123 2 00:02:13-500");

    // Once the second run has times, one from here would go over that of the first.
    sql("UPDATE master SET temps2='00:02:01',centesimes2=20 WHERE dorsal=2");
    start();
    keys("3");
    EXPECT_EQ(entry_->problem(), aboutBib(3, text::isTimedInRuns));
    for (const EntryMode mode : {EntryMode::time, EntryMode::remove}) {
        doOnce(1, mode);
        EXPECT_EQ(entry_->problem(), aboutBib(1, text::isTimedInRuns));
        EXPECT_EQ(entry_->boxes().focus, FinishBox::list);
    }
    doOnce(2, EntryMode::penalty);
    keys("00:00:01");
    EXPECT_EQ(places(), "2 00:02:02-20 1 00:02:04-123");
}

TEST_F(TimeTrialFinishes, WhoeverIsTakenOutOfTheWithdrawnOfADownhillHasBothRunsAgainAndStartsInTheSecond)
{
    openDownhill(5);
    sql("UPDATE master SET retirat='',arribada=dorsal,puntometro=dorsal,orden2=6-dorsal,temps='00:03:1'||dorsal,"
        "centesimes=777,tempsArribada='00:10:00:000',temps2='00:03:33',centesimes2=105,"
        "tempsTotal='00:03:1'||dorsal,centesimesTotals=777 WHERE dorsal<4");
    sql("UPDATE master SET retirat='R',orden2=0 WHERE dorsal=4");
    const auto results = [this] {
        const auto classified = results::ferClassificacioCursa(race());
        QStringList shown;
        for (const racedata::Rider& rider : classified.front().riders)
            shown << QString::number(rider.dorsal) + ": " + rider.temps + ' ' + rider.temps2 + ' ' + rider.tempsTotal;
        return shown;
    };
    const QStringList before = results();
    start();
    entry_->press(EntryMode::withdrawn);
    keys("2");
    EXPECT_EQ(results().size(), 2);
    start();
    entry_->press(EntryMode::withdrawn);
    EXPECT_EQ(list(), "2R 4R");
    doOnce(2, EntryMode::remove);
    EXPECT_EQ(results(), before);
    EXPECT_EQ(entry_->remark(), QString(text::hasHisTimesAgain.with(2)));

    entry_->doOnce(EntryMode::remove);
    EXPECT_EQ(rider(4)->retirat, racedata::Status::notArrived);
    EXPECT_EQ(rider(4)->orden2, 6) << "behind the last one";
    EXPECT_EQ(entry_->remark(), QString(text::startsLastInSecondRun.with(4)));
    EXPECT_EQ(rider(5)->orden2, 0) << "nobody took him out of the withdrawn";
}

TEST_F(TimeTrialFinishes, WhoeverGetsHisFirstRunOfADownhillAfterTheDrawStartsInTheSecond)
{
    openDownhill(3);
    keys("1 00:02:04 12");
    EXPECT_EQ(rider(1)->orden2, 0) << "no second run yet";
    sql("UPDATE master SET orden2=dorsal WHERE dorsal<3");
    start();
    keys("3 00:02:05 13");
    EXPECT_EQ(entry_->remark(), QString(text::startsLastInSecondRun.with(3)));
    keys("2 00:02:06 14");
    EXPECT_EQ(entry_->remark(), QString());
    EXPECT_EQ(std::tuple(rider(1)->orden2, rider(2)->orden2, rider(3)->orden2), std::tuple(1, 2, 3));
}

}
