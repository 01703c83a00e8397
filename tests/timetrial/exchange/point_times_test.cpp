#include "timetrial/exchange/point_times.h"
#include "timetrial/trial_fixture.h"

#include "platform/failure.h"
#include "road/arrivals/arrival_book.h"
#include "support/other_computer.h"
#include "timetrial/texts.h"

namespace timetrial {

class PointTimesTest : public TrialFixture {
protected:
    QStringList take(const QStringList& lines)
    {
        return takeTimes(*trial_, readTimes(lines, trial_->puntControl() == 0).times, [] {});
    }
};

TEST_F(PointTimesTest, AFinishGoesToAnotherComputerAndBack)
{
    makeRace(4);
    begin();
    finish(4, "00:20:00:120");
    finish(3, "00:22:00:340");
    sql("UPDATE master SET retirat='R' WHERE dorsal=1");
    const QStringList lines = timeLines(*trial_);
    EXPECT_EQ(lines,
        (QStringList{
            "0004,00:20:00:120,00:20:00,120,", "0003,00:22:00:340,00:21:00,340,", "0002,,,000,A", "0001,,,000,R"}));

    const QString starts = stored("tempsSortida");
    finish(4, "00:30:00:000");
    finish(2, "00:31:00:000");
    sql("UPDATE master SET retirat='A' WHERE dorsal=1");
    EXPECT_EQ(bibsLosingTime(*trial_, readTimes(lines, true).times), QStringList{"2"});
    EXPECT_EQ(take(lines + QStringList{"0099,00:20:00:000,00:10:00,000,", "0098,,,000,R"}), QStringList{"99"});
    EXPECT_EQ(stored("dorsal,tempsTotal,retirat,clasificacio"), "1||R|0 2||A|0 3|00:21:00||2 4|00:20:00||1");
    EXPECT_EQ(stored("tempsSortida"), starts);

    sql("UPDATE master SET tempsSortida='00:05:00:000' WHERE dorsal=4");
    take(lines);
    EXPECT_EQ(storedOf(4, "tempsTotal"), "00:15:00") << "only this computer knows that he has started late";

    sql("UPDATE master SET retirat='',temps='00:10:10',centesimes=450 WHERE dorsal=2"); // typed in the finish
    const QStringList typed = timeLines(*trial_);
    EXPECT_EQ(bibsLosingTime(*trial_, readTimes(typed, true).times), QStringList());
    finish(2, "00:31:00:000");
    take(typed);
    EXPECT_EQ(storedOf(2, "retirat,tempsArribada,temps,centesimes,tempsTotal"), "||00:10:10|450|00:10:10");
}

TEST_F(PointTimesTest, WhoArrivedWithoutATimeStaysInUnlessTheOtherComputerHasNotSeenHim)
{
    makeRace(3);
    begin();
    finish(3, "00:20:00");
    finish(2, "00:22:00");
    const QStringList before = timeLines(*trial_);
    road::ArrivalBook(race_, 1).store({}, [](racedata::Arrivals& arrivals) { arrivals.posaArribada(1, {}); });
    trial_->refresh();
    const QStringList lines = timeLines(*trial_);
    EXPECT_EQ(bibsLosingTime(*trial_, readTimes(lines, true).times), QStringList());
    take(lines);
    EXPECT_EQ(storedOf(1, "retirat,arribada"), "|3");

    EXPECT_EQ(bibsLosingTime(*trial_, readTimes(before, true).times), QStringList{"1"});
    take(before);
    EXPECT_EQ(storedOf(1, "retirat,arribada"), "A|0");
}

TEST_F(PointTimesTest, APointOnTheWayHasItsOwnColumns)
{
    makeRace(3);
    begin();
    timekeeper_->choosePoint(2);
    finish(3, "00:08:00:500");
    const QStringList lines = timeLines(*trial_);
    EXPECT_EQ(lines.front(), "0003,00:08:00:500,00:08:00:500");
    finish(2, "00:09:00:000");
    EXPECT_EQ(take(lines), QStringList());
    EXPECT_EQ(stored("dorsal,tempsInter2,totalInter2,tempsTotal"), "1||| 2||| 3|00:08:00:500|00:08:00:500|");
}

TEST_F(PointTimesTest, AWholeRaceFromElsewhereNamesWhatOnlyThisOneHas)
{
    makeRace(4);
    begin();
    finish(4, "00:20:00:120");
    const QString there = "R:\\there";
    test::copyRace(*race_, there);
    finish(3, "00:22:00:340");
    finish(0, "00:23:00:000");
    finish(99, "00:24:00:000");
    timekeeper_->choosePoint(2);
    finish(1, "00:08:00:500");
    finish(4, "00:08:10:500");
    const auto copy = common::RaceCopy::read(there, race_->folder(), {"entradaCRI.dat", "entradaCRIint2.dat"});
    EXPECT_EQ(timesOnlyHere(*trial_, *copy),
        (QStringList{"3", "1", "4", QString(text::withoutBib) + " – 00:23:00:00", "99 – 00:24:00:00"}));
}

TEST_F(PointTimesTest, LinesThatAreNoneAreLeftOut)
{
    const QStringList bad = {"x", "0004,00:2", "0000,,,000,A", "0004,25 past,00:19:00,120,", "00040,00:20:00:120"};
    const PointTimes read = readTimes(bad + QStringList{"", "0004,00:20:00:120,00:19:00,120,"}, true);
    EXPECT_EQ(read.leftOut, bad);
    EXPECT_EQ(read.times.size(), 1U);
}

TEST_F(PointTimesTest, TeamsKeepTheirStarts)
{
    makeRace(10, Type::contrarrellotgeEquips);
    begin();
    const QString columns = "dorsal,tempsSortida";
    const QString starts = stored(columns, "equips ORDER BY orden");
    const int first = trial_->startList().front()->dorsal;
    take({QString("%1,00:20:00:000,00:19:00,000,").arg(first, 4, 10, QChar(u'0'))});
    EXPECT_EQ(stored(columns, "equips ORDER BY orden"), starts);
    EXPECT_TRUE(trial_->starting(first)->total());
}

TEST_F(PointTimesTest, AFailureBesideTheTimesTakesThemBack)
{
    makeRace(2);
    begin();
    const auto fails = [] { throw platform::Failure("disk"); };
    EXPECT_THROW(
        takeTimes(*trial_, readTimes({"0002,00:20:00:120,00:19:00,120,"}, true).times, fails), platform::Failure);
    EXPECT_EQ(storedOf(2, "tempsTotal"), "");
}

}
