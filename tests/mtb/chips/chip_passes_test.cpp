#include "mtb/chips/chip_passes.h"

#include "capture/reads/misread_chips.h"
#include "mtb/classification/ridden_laps.h"
#include "mtb/lap_fixture.h"
#include "mtb/passes/corrections.h"
#include "mtb/passes/pass_list.h"
#include "mtb/passes/typed_start.h"
#include "platform/failure.h"
#include "support/killed.h"

namespace mtb {

using capture::ChipRead;
using capture::CourseLine;

/// Riders carry the transponders T1, T2 ... The clock starts at 10:00.
class PassesOfChips : public TimedLapEvent {
protected:
    void startWithChips(int riders)
    {
        prepare(riders, oneGroup(3));
        run("UPDATE master SET nTransponder='T' || dorsal");
        open();
        race_->startClock();
        clock_.pass(std::chrono::hours(1));
        open();
    }

    static std::vector<ChipRead> reads(const QString& story)
    {
        std::vector<ChipRead> reads;
        for (const QString& word : story.split(u' ')) {
            const QString code = word.section(u'@', 0, 0);
            reads.push_back({code, code, 0, common::RaceTime::parse(word.section(u'@', 1))});
        }
        return reads;
    }
    /// As a text export has them.
    static std::vector<ChipRead> lines(const QString& story)
    {
        std::vector<ChipRead> lines = reads(story);
        for (ChipRead& read : lines)
            read.xip = QString(10, u' ') + read.xip.leftJustified(20) + read.time->text();
        return lines;
    }
    ChipPasses::Taken take(const QString& story, CourseLine line = CourseLine::finish)
    {
        ChipPasses passes(*race_, *registration_);
        return passes.take(reads(story), line, no, [](int, Place) {});
    }
    /// How many have become passes, and how many are from before the start.
    std::pair<int, int> transferAll()
    {
        const auto [made, beforeStart]
            = ChipPasses(*race_, *registration_)
                  .transfer(capture::readsIn(event_->database(), "xips1"), yes, [](int, Place) {});
        return {made, beforeStart};
    }
    QStringList rows(const QString& table)
    {
        QStringList rows;
        for (const auto& read : capture::readsIn(event_->database(), table))
            rows << QString("%1 %2 %3").arg(read.dorsal).arg(read.xip, read.temps);
        return rows;
    }
};

TEST_F(PassesOfChips, AreThoseOfTheFinishAfterTheStart)
{
    startWithChips(3);
    const auto taken = take("T1@09:59:00 T2@10:10:00:250 T2@10:10:00:250 X9@10:10:01 T3@10:10:02");
    EXPECT_EQ(taken.count, 5);
    EXPECT_EQ(taken.beforeStart, 1);
    EXPECT_EQ(passesOnDisk(1), QStringList({"2 10:00", "0 10:01 X9", "3 10:02"}));
    EXPECT_EQ(rows("xips1"),
        QStringList({"1 T1 -00:01:00:000", "2 T2 00:10:00:250", "2 T2 00:10:00:250", "0 X9 00:10:01:000",
            "3 T3 00:10:02:000"}));

    take("T1@10:20:00", CourseLine::start);
    EXPECT_EQ(passesOnDisk(1).size(), 3);
    EXPECT_EQ(rows("Sortida1"), QStringList({"1 T1 00:20:00:000"}));
}

TEST_F(PassesOfChips, AreThereOnceWhateverTheDriveHadTakenWhenItWentAway)
{
    startWithChips(3);
    set(&LapOptions::canviVoltaAutomatic, true);
    take("T1@10:10:00 T2@10:10:05");
    const QString story = "T3@10:10:10 T1@10:20:00", folder = event_->folder(), away = folder + " away";
    platform::move(folder, away);
    EXPECT_THROW(take(story), platform::Failure);
    EXPECT_EQ(std::pair(race_->voltaActual(), race_->book().lap(1).size()), std::pair(1, size_t(2)));
    DadesPas taken{.Dorsal = 3, .Reserva = markOf(at("10:10"))};
    taken.setTime(at("10:10"), false);
    racedata::LapFiles(away, 1, 1).lap(1).append(taken);
    platform::move(away, folder);
    take(story);
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "2 10:05", "3 10:10"}));
    EXPECT_EQ(passesOnDisk(2), QStringList({"1 20:00"}));
}

TEST_F(PassesOfChips, AreStoredAtOnceAlsoBehindALapThatCouldNotBeRead)
{
    startWithChips(3);
    ChipPasses passes(*race_, *registration_);
    const auto offer = [&](const QString& story) {
        return passes.take(reads(story), CourseLine::finish, no, [](int, Place) {}).count;
    };
    const QString unreadable = platform::realPath(race_->timed().files.calculaFitxerVolta(2));
    QDir().mkdir(unreadable);
    EXPECT_THROW(offer("T1@10:10:00"), platform::Failure);
    EXPECT_FALSE(event_->database().inTransaction());
    QDir().rmdir(unreadable);
    EXPECT_EQ(offer("T1@10:10:00"), 1);
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00"}));
}

TEST_F(PassesOfChips, AreMadeOfTheLastLegOfAChildWhoComesHomeAlone)
{
    prepare(1, oneGroup(3));
    event_->changeRecord([&](common::RegistreCursa& record) {
        record.categoriaCursa = installation().word(common::RaceCategory::triatlo);
    });
    run("UPDATE master SET nTransponder='T' || dorsal");
    open();
    race_->startClock();
    clock_.pass(std::chrono::hours(1));
    set(&LapOptions::singleEntry, true);
    take("T1@10:02:00 T1@10:07:00 T1@10:07:25 T1@10:08:10");
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 02:00", "1 07:00", "1 07:25 ENTRADO", "1 08:10"}));
}

TEST_F(PassesOfChips, BeginWithTheFirstLapThoughTheMatLiesAtTheStart)
{
    startWithChips(3);
    run("UPDATE master SET difTemps='0:03:00' WHERE dorsal=2");
    EXPECT_EQ(take("T1@10:00:03 T3@10:00:04 T2@10:03:05 T1@10:05:00 T3@10:05:10 T2@10:08:00").beforeStart, 3);
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 05:00", "3 05:10", "2 08:00"}));
}

TEST_F(PassesOfChips, BeginWithTheFirstLapAlsoForWhoeverIsRegisteredOnlyAfterwards)
{
    startWithChips(3);
    run("UPDATE master SET difTemps='0:03:00' WHERE dorsal=2");
    std::vector<capture::ChipRead> offered;
    for (const auto& [dorsal, time] :
        {std::pair(98, "00:03"), {2, "03:05"}, {99, "03:06"}, {98, "03:08"}, {2, "08:00"}, {99, "08:10"}})
        offered.push_back({{}, {}, dorsal, at(time), false});
    const auto taken = ChipPasses(*race_, *registration_).take(offered, CourseLine::finish, no, [](int, Place) {});
    EXPECT_EQ(taken.beforeStart, 3);
    EXPECT_EQ(passesOnDisk(1), QStringList({"98 03:08 NO INSCRITO", "2 08:00", "99 08:10 NO INSCRITO"}));
}

TEST_F(PassesOfChips, BeginWithTheFirstLapThoughTheChipIsNobodysAtTheStart)
{
    prepare(6, twoGroups()); // 3 and 6 start two minutes later
    run("UPDATE master SET nTransponder='T' || dorsal WHERE dorsal<>6");
    open();
    race_->startClock();
    clock_.pass(std::chrono::hours(1));
    EXPECT_EQ(take("T1@10:00:02 T6@10:02:02 T3@10:02:03 T6@10:02:04").beforeStart, 4);
    run("UPDATE master SET nTransponder='T6' WHERE dorsal=6");
    race_->catchUp();
    take("T1@10:10:00 T3@10:13:00 T6@10:13:10");
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "3 13:00", "6 13:10"}));
}

TEST_F(PassesOfChips, OfASecondChipAreNoFurtherLaps)
{
    startWithChips(3);
    set(&LapOptions::canviVoltaAutomatic, true);
    take("X1@10:09:59 T1@10:10:00 T2@10:10:10 T3@10:10:20 X1@10:19:59 T1@10:20:00 T2@10:20:10 T3@10:20:20");
    run("UPDATE master SET nTransponder='X1' WHERE dorsal=1");
    EXPECT_EQ(listed(), "1:1 2:2 3:3");
    EXPECT_EQ(stored(1).voltesG, 2);
}

TEST_F(PassesOfChips, OfWhoeverStandsBesideTheMatAreNoFurtherLaps)
{
    const struct {
        common::RaceCategory category;
        int shortestLap;
        const char* reads;
        const char* listed;
    } cases[] = {
        // 3 waits for the last leg.
        {common::RaceCategory::triatlo, 120,
            "T1@10:02:00 T2@10:02:10 T3@10:02:20 T1@10:07:00 T3@10:07:10 T3@10:07:28 T3@10:07:46 T2@10:07:50 "
            "T3@10:07:58 T1@10:08:10 T2@10:09:00 T3@10:09:05",
            "1:1 2:2 3:3"},
        // 3 has given up, and the others ride laps of 25 seconds.
        {common::RaceCategory::kidsCup, 0,
            "T1@10:00:30 T2@10:00:31 T3@10:00:32 T2@10:00:33 T3@10:00:45 T1@10:00:55 T2@10:00:56 T3@10:01:00 "
            "T3@10:01:15 T1@10:01:20 T2@10:01:21 T3@10:01:25",
            "1:1 2:2"},
    };
    for (const auto& c : cases)
        for (const bool singleEntry : {false, true})
            for (const bool atOnce : {false, true}) {
                SCOPED_TRACE(QString("%1 %2 %3").arg(c.reads).arg(singleEntry).arg(atOnce).toStdString());
                clock_.setHour(QTime(10, 0));
                startWithChips(3);
                event_->changeRecord(
                    [&](common::RegistreCursa& record) { record.categoriaCursa = installation().word(c.category); });
                open();
                set(&LapOptions::canviVoltaAutomatic, true);
                set(&LapOptions::singleEntry, singleEntry);
                set(&LapOptions::tempsMinimVolta, common::RaceTime::ofSeconds(c.shortestLap));
                for (const QString& reads : atOnce ? QStringList(c.reads) : QString(c.reads).split(u' '))
                    take(reads);
                EXPECT_EQ(listed(), c.listed);
                take(c.reads);
                EXPECT_EQ(transferAll().first, 0);
                EXPECT_EQ(listed(), c.listed);
            }
}

TEST_F(PassesOfChips, StayDeletedThoughAllReadsOfTheCrossingAreTakenAgain)
{
    startWithChips(2);
    const QString story = "T1@10:05:00 T1@10:05:02 T2@10:05:03 T1@10:05:14";
    take(story);
    esborraEntrada(*race_, {1, 1});
    take(story);
    EXPECT_EQ(passesOnDisk(1), QStringList("2 05:03"));
}

TEST_F(PassesOfChips, CountAfterAFalseStartThoughItsReadsCameAtTheSameTimes)
{
    for (const bool isTimeOfDay : {true, false}) {
        SCOPED_TRACE(isTimeOfDay);
        clock_.setHour(QTime(10, 0));
        startWithChips(2);
        const auto takeAt = [&](const QString& hour, const QString& time) {
            std::vector<ChipRead> both = reads(QString("T1@%1 T2@%1").arg(isTimeOfDay ? hour : time));
            for (ChipRead& read : both)
                read.isTimeOfDay = isTimeOfDay;
            ChipPasses(*race_, *registration_).take(both, CourseLine::finish, no, [](int, Place) {});
        };
        takeAt("10:05:00", "00:05:00");
        for (int passes = 2; passes > 0; --passes)
            esborraEntrada(*race_, {1, 1});
        race_->desactivarRavod();
        startAnew(*race_, {}, {}); // at 11:00
        clock_.pass(std::chrono::hours(1));
        takeAt("11:05:08", "00:05:08");
        EXPECT_EQ(passesOnDisk(1), QStringList({"1 05:08", "2 05:08"}));
    }
}

TEST_F(PassesOfChips, OfALapCountThoughAnotherGroupStartsElsewhereAtThatMoment)
{
    startWithChips(3);
    run("UPDATE master SET difTemps='0:04:00' WHERE dorsal=2");
    std::vector<capture::ChipRead> offered;
    for (const auto& [dorsal, time] : {std::pair(1, "04:02"), {98, "04:05"}, {2, "08:20"}})
        offered.push_back({{}, {}, dorsal, at(time), false});
    EXPECT_EQ(
        ChipPasses(*race_, *registration_).take(offered, CourseLine::finish, no, [](int, Place) {}).beforeStart, 0);
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 04:02", "98 04:05 NO INSCRITO", "2 08:20"}));
}

TEST_F(PassesOfChips, BeginWithTheFirstLapWhereALongFieldStartsAndWhereLapsAreShort)
{
    using common::RaceCategory;
    const std::tuple<RaceCategory, int, const char*, QStringList> cases[] = {
        {RaceCategory::mountainBike, 0,
            "T1@10:00:02 T2@10:00:11 T3@10:00:20 T4@10:00:29 T5@10:00:38 T5@10:00:41 T1@10:01:10 T5@10:01:50",
            {"1 01:10", "5 01:50"}},
        {RaceCategory::mountainBike, 0, "T1@10:00:02 T2@10:00:03 T2@10:00:06 T3@10:00:22 T1@10:00:34 T2@10:00:35",
            {"1 00:34", "2 00:35"}},
        {RaceCategory::kidsCup, 0, "T1@10:00:02 T2@10:00:03 T1@10:00:26 T2@10:00:28", {"1 00:26", "2 00:28"}},
        // 1 has fallen.
        {RaceCategory::mountainBike, 0, "T1@10:00:02 T2@10:00:03 T3@10:00:04 T1@10:00:26 T2@10:04:10", {"2 04:10"}},
        // They have swum.
        {RaceCategory::triatlo, 120, "T1@10:00:52 T2@10:00:55 T3@10:00:58 T4@10:01:02",
            {"1 00:52", "2 00:55", "3 00:58", "4 01:02"}},
        // 3 sets off late, and alone.
        {RaceCategory::mountainBike, 120, "T1@10:00:02 T2@10:00:03 T3@10:01:05 T1@10:07:00 T2@10:07:10 T3@10:08:10",
            {"1 07:00", "2 07:10", "3 08:10"}},
    };
    for (const auto& [category, shortestLap, story, passes] : cases) {
        SCOPED_TRACE(story);
        clock_.setHour(QTime(10, 0));
        startWithChips(5);
        event_->changeRecord(
            [&](common::RegistreCursa& record) { record.categoriaCursa = installation().word(category); });
        set(&LapOptions::tempsMinimVolta, common::RaceTime::ofSeconds(shortestLap));
        take(QString(story).section(u' ', 0, 2));
        take(QString(story).section(u' ', 3));
        EXPECT_EQ(passesOnDisk(1), passes);
    }
}

TEST_F(PassesOfChips, GoWhereTheirTimesSayWhenTheyAreHandedOverLater)
{
    startWithChips(3);
    set(&LapOptions::canviVoltaAutomatic, true);
    run("UPDATE master SET difTemps='0:10:00' WHERE dorsal=2"); // but he starts with the others
    take("T2@10:08:00 T1@10:10:00 T1@10:10:01 T3@10:10:10 T2@10:16:00 T1@10:20:00 T3@10:20:10 T2@10:24:00 T1@10:30:00");
    EXPECT_EQ(transferAll(), std::pair(0, 1));
    race_->catchUp(); // his start is put right
    esborraEntrada(*race_, {2, 2});
    EXPECT_EQ(transferAll(), std::pair(2, 0));
    EXPECT_EQ(transferAll(), std::pair(0, 0));
    EXPECT_EQ(passesOnDisk(1), QStringList({"2 08:00", "1 10:00", "3 10:10", "2 16:00 ENTRADO lugar 1"}));
    EXPECT_EQ(passesOnDisk(2), QStringList({"1 20:00", "3 20:10", "2 24:00"}));
    EXPECT_EQ(listed(), "1:2 2:1");
}

TEST_F(PassesOfChips, CountForTheirLapHoweverLateTheyAreTold)
{
    const char* const stories[] = {
        "T1@10:16:00 T3@10:16:40 T1@10:24:00 T2@10:16:20 T3@10:25:00 T2@10:24:30",
        "T1@10:16:00 T3@10:16:40 T1@10:24:00 T2@10:24:30 T2@10:16:20 T3@10:25:00",
        "T2@10:16:20 T3@10:16:40 T1@10:24:00 T2@10:24:30 T1@10:16:00 T3@10:25:00", // the leader's
        "T1@10:16:00 T2@10:16:20 T3@10:16:40 T1@10:24:00 T3@10:25:00 T2@10:27:00 T2@10:24:30", // his finish
        // Of two reads of one crossing the second, or the first, is told late.
        "T1@10:16:00 T2@10:16:20 T3@10:16:40 T1@10:24:00 T2@10:08:14 T2@10:24:30 T3@10:25:00",
        "T1@10:16:00 T2@10:16:20 T1@10:16:24 T3@10:16:40 T2@10:24:02 T1@10:24:04 T1@10:24:00 T3@10:25:00",
    };
    for (const char* const story : stories)
        for (const bool singleEntry : {false, true}) {
            SCOPED_TRACE(story);
            clock_.setHour(QTime(10, 0));
            startWithChips(3);
            set(&LapOptions::canviVoltaAutomatic, true);
            set(&LapOptions::singleEntry, singleEntry);
            take("T1@10:08:00 T2@10:08:10 T3@10:08:20");
            take(story);
            EXPECT_EQ(listed(), "1:1 2:2 3:3");
            EXPECT_EQ(stored(2).voltesG, 3);
        }
}

TEST_F(PassesOfChips, AreFinishesByTheirTimesThoughBibsAreTypedInBetween)
{
    const struct {
        int dorsal;
        const char* typed;
        const char* readsTold; ///< then
        int lapsOfLapped;
    } cases[] = {
        {3, "24:10", "T1@10:24:00 T2@10:24:20", 2}, // the winner's read comes late
        {1, "24:00", "T3@10:23:50 T2@10:24:20 T3@10:36:00", 3}, // that of whoever is lapped
        {3, "24:02", "T3@10:23:59 T1@10:24:00 T2@10:24:20", 2}, // he was typed and read
        {2, "24:10", "T1@10:24:00 T3@10:24:20 T1@10:25:10", 2}, // the winner rolls back over the mat
        {1, "24:06", "T2@10:24:02 T1@10:24:00 T3@10:24:20", 2}, // or was typed before his read came
    };
    for (const auto& c : cases)
        for (const bool singleEntry : {false, true}) {
            SCOPED_TRACE(std::string(c.readsTold) + (singleEntry ? ", one list" : ""));
            clock_.setHour(QTime(10, 0));
            startWithChips(3);
            set(&LapOptions::canviVoltaAutomatic, true);
            set(&LapOptions::singleEntry, singleEntry);
            take("T1@10:08:00 T2@10:08:10 T3@10:12:00 T1@10:16:00 T2@10:16:10");
            registration_->enter({c.dorsal, at(c.typed)}, no);
            take(c.readsTold);
            EXPECT_EQ(listed(), "1:1 2:2 3:3");
            EXPECT_EQ(stored(3).voltesG, c.lapsOfLapped);
            EXPECT_EQ(stored(1).tempsTotal, "00:24:00");
        }
}

TEST_F(PassesOfChips, AreOneCrossingThoughTheNextLapIsOpenedAMomentAfterTheLeader)
{
    startWithChips(3);
    take("T1@10:08:00 T2@10:08:10 T3@10:08:20");
    race_->openNextLap();
    take("T1@10:16:00 T2@10:16:10 T3@10:16:20 T1@10:24:00");
    race_->openNextLap();
    take("T2@10:24:02 T1@10:24:04 T3@10:24:10");
    EXPECT_EQ(listed(), "1:1 2:2 3:3");
    EXPECT_EQ(stored(1).tempsTotal, "00:24:00");
}

TEST_F(PassesOfChips, StandByTheirTimesWhenToldLateThoughTheDecodersClockIsAhead)
{
    startWithChips(3);
    take("T1@11:00:01:000 T2@11:00:01:500 T3@11:00:01:200"); // it is eleven
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 00:01", "3 00:01", "2 00:01"}));
}

TEST_F(PassesOfChips, AreNotLateWhereTheTimeOfAnEarlierOneWasTypedTooHigh)
{
    startWithChips(2);
    set(&LapOptions::canviVoltaAutomatic, true);
    take("T1@10:20:00 T2@10:20:10 T1@10:40:00 T2@10:40:10");
    setTime(*race_, {2, 1}, common::RaceTime::ofSeconds(70 * 60));
    take("T1@11:00:00 T2@11:00:10"); // it is eleven
    setTime(*race_, {2, 1}, at("40:00"));
    EXPECT_EQ(listed(), "1:1 2:2");
    EXPECT_EQ(stored(1).voltesG, 3);
}

TEST_F(PassesOfChips, ComeBackWhenAllAreOfferedAgainUnlessTheyWereCorrected)
{
    startWithChips(4);
    set(&LapOptions::canviVoltaAutomatic, true);
    run("UPDATE master SET difTemps='0:10:00' WHERE dorsal=2"); // but he starts with the others
    const QString story = "T2@10:08:00 T1@10:10:00 T3@10:10:10 X9@10:10:20 T2@10:16:00 T1@10:20:00 T3@10:20:10";
    take(story);
    setBib(*race_, {1, 1}, 4);
    esborraEntrada(*race_, {1, 3});
    race_->catchUp(); // his start is put right
    open();
    EXPECT_EQ(take(story).corrected, 2);
    EXPECT_EQ(passesOnDisk(1), QStringList({"2 08:00", "4 10:00", "3 10:10", "2 16:00 ENTRADO lugar 1"}));
    EXPECT_EQ(passesOnDisk(2), QStringList({"1 20:00", "3 20:10"}));

    race_->deleteLapInWork();
    race_->deleteLapInWork();
    EXPECT_EQ(take(story).corrected, 0);
    EXPECT_EQ(passesOnDisk(1), QStringList({"2 08:00", "1 10:00", "3 10:10", "0 10:20 X9"}));
}

TEST_F(PassesOfChips, GoAlongWithAChipThatAnotherRiderHadWhenAllAreOfferedAgain)
{
    const QString bursts[] = {"T1@10:10:00 T3@10:10:30 T3@10:10:33", "T2@10:10:40 T1@10:20:00 T3@10:21:00 T2@10:21:10",
        "T1@10:30:00 T3@10:32:00 T2@10:32:10"};
    for (const bool singleEntry : {false, true})
        for (const bool atOnce : {false, true}) {
            SCOPED_TRACE(QString("%1 %2").arg(singleEntry).arg(atOnce).toStdString());
            const auto takeAll = [&] {
                std::set<int> others;
                if (atOnce)
                    return take(QStringList(std::begin(bursts), std::end(bursts)).join(u' ')).exchanged;
                for (const QString& burst : bursts)
                    others.merge(take(burst).exchanged);
                return others;
            };
            clock_.setHour(QTime(10, 0));
            startWithChips(4);
            set(&LapOptions::canviVoltaAutomatic, true);
            set(&LapOptions::singleEntry, singleEntry);
            EXPECT_EQ(takeAll(), std::set<int>());
            EXPECT_EQ(listed(), "1:1 2:3 3:2");

            run("UPDATE master SET nTransponder='T' || (4 - dorsal) WHERE dorsal IN (1, 3)");
            race_->catchUp();
            for (const std::set<int>& others : {std::set({1, 3}), std::set<int>()}) {
                EXPECT_EQ(takeAll(), others);
                EXPECT_EQ(listed(), "1:3 2:1 3:2");
                EXPECT_EQ(stored(1).voltesG, 3);
                EXPECT_EQ(stored(1).tempsTotal, "00:32:00");
                EXPECT_EQ(rows("xips1").size(), 10);
            }
        }
}

TEST_F(PassesOfChips, GoAlongWithAChipThatWasGivenToAWrongRiderFirst)
{
    const QString story = "X2@10:10:02 T1@10:10:05 T3@10:10:20 X2@10:20:02 T1@10:20:05 T3@10:20:20 "
                          "T1@10:30:05 X2@10:30:12 T3@10:30:20";
    startWithChips(3);
    set(&LapOptions::canviVoltaAutomatic, true);
    run("UPDATE master SET nTransponder='' WHERE dorsal=2");
    take(story);
    for (const char* const given : {"X2' WHERE dorsal=1", "T1' WHERE dorsal=1", "X2' WHERE dorsal=2"}) {
        run(QString("UPDATE master SET nTransponder='") + given);
        race_->catchUp();
    }
    EXPECT_EQ(take(story).exchanged, std::set({1, 2}));
    EXPECT_EQ(listed(), "1:1 2:2 3:3");
    EXPECT_EQ(
        std::pair(stored(1).tempsTotal, stored(2).tempsTotal), std::pair(QString("00:30:05"), QString("00:30:12")));
}

TEST_F(PassesOfChips, OfWhoeverGetsHisChipInTheListLaterAreNotHandedOverTwice)
{
    startWithChips(3);
    ChipPasses(*race_, *registration_).take(lines("X9@10:10:00"), CourseLine::finish, no, [](int, Place) {});
    run("UPDATE master SET nTransponder='X9' WHERE dorsal=3");
    race_->catchUp();
    EXPECT_EQ(transferAll(), std::pair(0, 0));
    EXPECT_EQ(passesOnDisk(1), QStringList("3 10:00"));
}

TEST_F(PassesOfChips, GoAlongWithAnExchangedChipThoughTheyAreOfAFileThatIsNotOfferedAgain)
{
    const QString live = "T1@10:10:00 T3@10:10:30 T3@10:32:00", ofReader = "T1@10:20:00 T3@10:20:00 T1@10:30:00";
    for (const bool areLines : {false, true}) {
        clock_.setHour(QTime(10, 0));
        startWithChips(4);
        set(&LapOptions::canviVoltaAutomatic, true);
        const auto offer = [&](const QString& story) {
            return ChipPasses(*race_, *registration_)
                .take(areLines ? lines(story) : reads(story), CourseLine::finish, no, [](int, Place) {})
                .exchanged;
        };
        offer(live);
        offer(ofReader);
        run("UPDATE master SET nTransponder='T' || (4 - dorsal) WHERE dorsal IN (1, 3)");
        race_->catchUp();
        EXPECT_EQ(offer(live.section(u' ', 0, 0)), std::set({1, 3}));
        EXPECT_EQ(offer(live), std::set<int>());
        EXPECT_EQ(listed(), "1:3 2:1");
        EXPECT_EQ(stored(3).tempsTotal, "00:30:00");
        EXPECT_EQ(stored(1).voltesG + stored(3).voltesG, 6);
    }
}

TEST_F(PassesOfChips, StayWithTheBibThatAnOfficialGaveThemWhoeverHasTheChipNow)
{
    startWithChips(5);
    const QString story = "T1@10:10:00 T2@10:10:10 T3@10:10:30";
    take(story);
    registration_->enter({3, at("50:00")}, no);
    setBib(*race_, {1, 1}, 4);
    run("UPDATE master SET nTransponder='T' || (4 - dorsal) WHERE dorsal IN (1, 3)");
    run("UPDATE master SET nTransponder='' WHERE dorsal=2"); // nobody has it now
    race_->catchUp();
    for (int times = 0; times < 2; ++times) {
        EXPECT_EQ(take(story).corrected, 1);
        EXPECT_EQ(passesOnDisk(1), QStringList({"4 10:00", "2 10:10", "1 10:30", "3 50:00"}));
    }
}

TEST_F(PassesOfChips, StayWithWhoHasHandedHisChipOnToTheNextGroupOrRace)
{
    racedata::LapSetup later = twoGroups();
    later.groups[1] = {2, 10, 40, {{"SUB21", 40.0}}, 1};
    for (const racedata::LapSetup& setup : {later, twoGroups(2)}) {
        clock_.setHour(QTime(10, 0));
        prepare(4, setup);
        run("UPDATE master SET nTransponder='T' || dorsal WHERE dorsal<>3"); // who rides in the second
        open();
        race_->startClock();
        clock_.pass(std::chrono::hours(1));
        const QString story = "T1@10:10:00 T2@10:10:10";
        take(story);
        const QStringList passes = passesOnDisk(1);
        run("UPDATE master SET nTransponder=''");
        run("UPDATE master SET nTransponder='T1' WHERE dorsal=3");
        race_->catchUp();
        EXPECT_EQ(take(story).exchanged, std::set<int>());
        EXPECT_EQ(passesOnDisk(1), passes);
        EXPECT_EQ(passes.size(), 2);
    }
}

TEST_F(PassesOfChips, AreOneLapInTheListOfAllLapsThoughOthersAreReadInBetween)
{
    startWithChips(3);
    set(&LapOptions::singleEntry, true);
    set(&LapOptions::tempsMinimVolta, common::RaceTime()); // children's laps take a minute
    take("T1@10:01:00");
    registration_->enter({2, at("01:01")}, no);
    take("T1@10:01:02 T2@10:01:14 T1@10:02:00");
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 01:00", "2 01:01", "2 01:14 ENTRADO", "1 02:00"}));
    setBib(*race_, {1, 2}, 3); // it was his, and typed wrongly
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 01:00", "3 01:01", "2 01:14", "1 02:00"}));

    set(&LapOptions::singleEntry, false);
    set(&LapOptions::canviVoltaAutomatic, true);
    take("T3@10:02:10 T1@10:02:12 T3@10:02:18");
    EXPECT_EQ(race_->voltaActual(), 2);
}

TEST_F(PassesOfChips, WaitWhileTwoRidersCarryTheChip)
{
    startWithChips(3);
    run("UPDATE master SET nTransponder='T1' WHERE dorsal=3");
    take("T1@10:10:00");
    take("T1@10:10:02"); // still on the mat
    EXPECT_EQ(passesOnDisk(1), QStringList("0 10:00 T1"));
    run("UPDATE master SET retirat='R' WHERE dorsal=1"); // he has not started
    race_->catchUp();
    take("T2@10:10:05");
    EXPECT_EQ(passesOnDisk(1), QStringList({"3 10:00", "2 10:05"}));
}

TEST_F(PassesOfChips, OfWhoRidesInAnotherRaceHaveHisNameInTheListAndAreHisAsSoonAsThatIsPutRight)
{
    prepare(6, twoGroups(2)); // 3 and 6 ride in the second
    run("UPDATE master SET nTransponder='T' || dorsal");
    open();
    race_->startClock();
    clock_.pass(std::chrono::hours(1));
    take("T1@10:10:00 T3@10:10:05 X9@10:10:10");
    registration_->enter({6, at("10:15")}, no);
    registration_->enter({99, at("10:20")}, no);
    const auto listed = [this] {
        QStringList names;
        for (const PassRow& row : omplirPassosVolta(*race_, 1))
            names << QString("%1 %2%3").arg(row.pass.Nom).arg(row.otherRace).arg(row.isMarked() ? " !" : "");
        return names;
    };
    const auto name = [this](int dorsal) { return stored(dorsal).cognom1 + u',' + stored(dorsal).nom; };
    EXPECT_EQ(listed(), QStringList({name(1) + " 0", name(3) + " 2", "X9 0 !", name(6) + " 2", "NO INSCRITO 0 !"}));
    run("UPDATE master SET categoria='ELITE' WHERE dorsal IN (3, 6)");
    race_->catchUp();
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "3 10:05", "0 10:10 X9", "6 10:15", "99 10:20 NO INSCRITO"}));
}

TEST_F(PassesOfChips, AreDoubtedWhereTheReadsCannotBeWhatWasChosen)
{
    using capture::ChipCoding;
    using capture::System;
    const struct {
        const char* transponders; ///< of the riders
        System system;
        const char* time;
        const char* meant;
    } cases[] = {
        {"'AB' || (3 - dorsal)", System::cronotec, "00:40:00", "none"},
        {"'AB' || (3 - dorsal)", System::cronotec, "10:40:00", "none, hours"},
        {"'AB' || (3 - dorsal)", System::rfid, "10:40:00", "none"},
        {"'AB' || dorsal", System::cronotec, "10:40:00", "hours"},
        {"CASE WHEN dorsal=2 THEN 'AB1' ELSE '' END", System::cronotec, "00:40:00", ""}, // a spare chip
        {"''", System::cronotec, "01:10:00", ""}, // the clock was started late
        {"''", System::raceResult, "10:40:00", "another export"},
        {"''", System::raceResult, "00:40:00", ""},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(std::string(c.transponders) + c.time);
        clock_.setHour(QTime(10, 0));
        startWithChips(3);
        run(QString("UPDATE master SET nTransponder=%1").arg(c.transponders));
        race_->catchUp();
        const ChipRead read{"AB1", {}, 1, common::RaceTime::parse(QString(c.time)), false};
        const auto misread = capture::misreadChips(std::array{read},
            {.system = c.system, .rules = {ChipCoding::bibAtEnd, true}}, race_->field().riders(), race_->clock());
        QStringList meant;
        if (misread && !misread->meant)
            meant << "another export";
        else if (misread && misread->meant->coding == ChipCoding::none)
            meant << "none";
        if (misread && misread->meant && !misread->meant->isRaceTime)
            meant << "hours";
        EXPECT_EQ(meant.join(", "), c.meant);
    }
}

TEST_F(PassesOfChips, KeepATimeWhoseBibIsUnknownAndLeaveOutTheHeadingOfAnExport)
{
    startWithChips(3);
    const std::vector<ChipRead> lines
        = {{}, {{}, {}, 0, at("09:59"), false}, {{}, {}, 54321, at("10:00"), false}, {{}, {}, 2, {}, false}};
    const auto taken = ChipPasses(*race_, *registration_).take(lines, CourseLine::finish, no, [](int, Place) {});
    EXPECT_EQ(taken.count, 4);
    EXPECT_EQ(taken.unreadable, QStringList("2"));
    EXPECT_EQ(passesOnDisk(1), QStringList({"0 09:59", "0 10:00 54321"}));
    EXPECT_EQ(rows("xips1").size(), 3);
}

TEST_F(PassesOfChips, HaveTheRaceClocksTimeWithItsAddedMinutesAndOverMidnight)
{
    prepare(2, oneGroup(3));
    run("UPDATE master SET nTransponder='T' || dorsal");
    clock_.setHour(QTime(23, 50));
    open();
    race_->startClock({}, common::RaceTime::ofSeconds(120));
    clock_.pass(std::chrono::minutes(20));
    take("T1@23:55:00 T2@00:05:00");
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 07:00", "2 17:00"}));
}

TEST_F(PassesOfChips, AreMadeOnceHoweverOftenTheyAreOffered)
{
    startWithChips(4);
    set(&LapOptions::packs, true);
    take("T1@10:10:00 T2@10:10:01");
    open(); // the program ended before the count was stored
    take("T1@10:10:00 T2@10:10:01 T3@10:10:01:500 T4@10:12:00");
    EXPECT_EQ(passesOnDisk(1).size(), 4);
    EXPECT_EQ(rows("xips1").size(), 4);

    moveToNextLap(*race_, {1, 4});
    take("T4@10:12:00");
    EXPECT_EQ(passesOnDisk(1).last(), "0"); // the place that he has left
}

TEST_F(PassesOfChips, HaveTheTimeOfTheirPackAlsoWhenTheyAreToldLateOrTransferred)
{
    const struct {
        const char* name;
        const char* reads; ///< 3 is told late, or 2 where he was ahead of him
        QStringList passes;
    } cases[] = {
        {"as a pack begins",
            "T1@10:10:00:100 T6@10:10:00:900 T3@10:10:10:000 T2@10:10:09:000 T4@10:10:10:500 T5@10:10:11:800",
            {"1 10:00", "6 10:00", "2 10:09", "3 10:10", "4 10:10", "5 10:10"}},
        {"when others have come since",
            "T1@10:10:00:100 T2@10:10:00:700 T4@10:10:01:900 T5@10:10:09:000 T6@10:10:20:000 T3@10:10:01:300",
            {"1 10:00", "2 10:00", "3 10:00", "4 10:00", "5 10:09", "6 10:20"}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        clock_.setHour(QTime(10, 0));
        startWithChips(6);
        set(&LapOptions::packs, true);
        take(c.reads);
        EXPECT_EQ(passesOnDisk(1), c.passes);
        esborraEntrada(*race_, {1, 4});
        EXPECT_EQ(transferAll().first, 1);
        EXPECT_EQ(passesOnDisk(1), c.passes);
    }
}

TEST_F(PassesOfChips, AreThoseOfAnUndisturbedRunWhenTheProgramIsKilled)
{
    constexpr int riders = 60;
    startWithChips(riders);
    QStringList story, expected;
    for (int dorsal = 1; dorsal <= riders; ++dorsal) {
        const QString second = QString::number(dorsal % 60).rightJustified(2, u'0');
        story << QString("T%1@10:%2:%3").arg(dorsal).arg(dorsal < 60 ? "10" : "11", second);
        expected << QString("%1 %2:%3").arg(dorsal).arg(dorsal < 60 ? "10" : "11", second);
    }
    const std::vector<ChipRead> all = reads(story.join(u' '));
    const auto takeAll = [&] {
        ChipPasses passes(*race_, *registration_);
        for (size_t first = 0; first < all.size(); first += 15)
            passes.take(std::span(all).subspan(first, 15), CourseLine::finish, no, [](int, Place) {});
    };
    for (int moment = 0; passesOnDisk(1).size() < riders; moment += 3 + moment / 2)
        test::killedDuring(takeAll, moment, [this] { openAnew(); });
    openAnew();
    takeAll();
    EXPECT_EQ(passesOnDisk(1), expected);
    EXPECT_EQ(rows("xips1").size(), riders);
}

TEST_F(PassesOfChips, AreOnTheDiskBeforeAnybodyIsAskedOrShown)
{
    startWithChips(3);
    QStringList shown;
    QObject::connect(&*race_, &LapRace::passesChanged, [&] { shown << passesOnDisk(1).join(", "); });
    const auto asks = [&](int) {
        shown << "?";
        return true;
    };
    ChipPasses(*race_, *registration_)
        .take(reads("T1@10:10:00 T2@10:10:01 T1@10:20:00 T2@10:20:01"), CourseLine::finish, asks, [](int, Place) {});
    EXPECT_EQ(shown.first(2), QStringList({"1 10:00, 2 10:01", "?"}));
    EXPECT_EQ(passesOnDisk(2), QStringList({"1 20:00", "2 20:01"}));
}

TEST_F(PassesOfChips, ThatFindNoRoomTogetherAreMadeWhenTheyAreOfferedAgain)
{
    startWithChips(3);
    ChipPasses passes(*race_, *registration_);
    for (const char* story : {"T1@10:10:00", "T2@10:10:01 T2@10:10:03 T3@10:10:04"}) {
        SCOPED_TRACE(story);
        const QStringList before = passesOnDisk(1);
        const auto take = [&] { passes.take(reads(story), CourseLine::finish, no, [](int, Place) {}); };
        {
            const test::FullDisk full(0);
            EXPECT_THROW(take(), platform::Failure);
        }
        EXPECT_EQ(passesOnDisk(1), before);
        EXPECT_EQ(race_->book().lap(1).size(), size_t(before.size()));
        take();
    }
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "2 10:01", "3 10:04"}));
}

TEST_F(PassesOfChips, TellHowFarTheirClockIsAhead)
{
    startWithChips(3);
    EXPECT_EQ(take("T1@10:59:59 T2@11:00:55 T3@11:00:50").ahead, common::RaceTime::ofSeconds(55));
    EXPECT_EQ(take("T1@11:00:00").ahead, common::RaceTime());
}

TEST_F(PassesOfChips, FollowAStartThatIsPutRight)
{
    startWithChips(5);
    set(&LapOptions::canviVoltaAutomatic, true);
    clock_.setHour(QTime(10, 3, 7).addMSecs(417)); // the start was pressed late
    race_->desactivarRavod();
    race_->startClock();
    clock_.pass(std::chrono::minutes(40));
    const QString story = "T1@10:10:00:250 T2@10:10:05 T3@10:10:05:900 X9@10:10:07 T1@10:20:00:100";
    take(story);
    registration_->enter({4, at("17:00")}, no); // his chip is lost
    esborraEntrada(*race_, {1, 2});
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 06:52", "3 06:58", "0 06:59 X9"}));

    for (const auto& [hour, first, second] :
        {std::tuple("10:00:00", QStringList({"1 10:00", "3 10:05", "0 10:07 X9"}), QStringList({"1 20:00", "4 20:07"})),
            {"09:55:00", {"1 15:00", "3 15:05", "0 15:07 X9"}, {"1 25:00", "4 25:07"}}}) {
        SCOPED_TRACE(hour);
        race_->desactivarRavod();
        EXPECT_EQ(startAt(*race_, *common::RaceTime::parse(QString(hour))), std::vector<int>());
        EXPECT_EQ(ChipPasses(*race_, *registration_).followStart(), 0);
        EXPECT_EQ(passesOnDisk(1), first);
        EXPECT_EQ(passesOnDisk(2), second);
        EXPECT_EQ(take(story).corrected, 1);
        EXPECT_EQ(rows("xips1").size(), 5);
        EXPECT_EQ(passesOnDisk(1), first);
        EXPECT_EQ(passesOnDisk(2), second);
    }
}

TEST_F(PassesOfChips, FollowAStartWholeOrNotAtAllWhenTheProgramIsKilled)
{
    startWithChips(3);
    set(&LapOptions::canviVoltaAutomatic, true);
    take("T1@10:10:00 T2@10:10:05 T1@10:20:00 T2@10:20:05");
    race_->desactivarRavod();
    const auto stored = [&] {
        common::Race event(installation(), event_->folder());
        LapRace race(event, 0, clock_);
        const auto read = capture::readsIn(event.database(), "xips1").at(0).temps;
        return QStringList({race.clock().isRunning() ? "runs" : "stands", read}) + passesOnDisk(1) + passesOnDisk(2);
    };
    const QStringList before = stored();
    const auto correct = [this] { startAt(*race_, *common::RaceTime::parse(u"09:55:00")); };
    for (int moment = 0; stored() == before; moment += 3 + moment / 2)
        test::killedDuring(correct, moment, [this] { openAnew(); });
    EXPECT_EQ(stored(), QStringList({"runs", "00:15:00:000", "1 15:00", "2 15:05", "1 25:00", "2 25:05"}));
}

TEST_F(PassesOfChips, KeepTheirTimesWhereNoOtherStartConcernsThem)
{
    startWithChips(3);
    std::vector<ChipRead> ofTheRace = {{{}, {}, 1, at("10:00"), false}, {{}, {}, 2, at("10:05"), false}};
    ChipPasses(*race_, *registration_).take(ofTheRace, CourseLine::finish, no, [](int, Place) {});
    race_->desactivarRavod();
    EXPECT_EQ(startAt(*race_, *common::RaceTime::parse(u"09:55:00")), std::vector({1, 2}));
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "2 10:05"}));
    EXPECT_EQ(transferAll(), std::pair(0, 0));

    EXPECT_EQ(rows("xips1"), QStringList({"1  00:10:00:000", "2  00:10:05:000"}));
}

TEST_F(PassesOfChips, FromBeforeTheStartGoUnlessTheHourMayBeWrong)
{
    startWithChips(3);
    take("T1@10:01:00 T2@10:01:05 T1@10:10:00 T2@10:10:05");
    const QStringList before = passesOnDisk(1);
    race_->desactivarRavod();
    const auto wrong = *common::RaceTime::parse(u"10:05:00");
    EXPECT_THROW(startAt(*race_, wrong), LapsBeforeStart);
    EXPECT_FALSE(race_->clock().isRunning());
    EXPECT_EQ(rows("xips1").first(), "1 T1 00:01:00:000");
    EXPECT_EQ(passesOnDisk(1), before);

    startAt(*race_, *common::RaceTime::parse(u"10:01:00")); // they have started then
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 09:00", "2 09:05"}));
    setBib(*race_, {1, 2}, 3);
    race_->desactivarRavod();
    EXPECT_THROW(startAt(*race_, *common::RaceTime::parse(u"10:11:00"), LapsAhead::leaveOut), platform::Failure)
        << "what was corrected does not go by itself";

    esborraEntrada(*race_, {1, 2});
    esborraEntrada(*race_, {1, 1});
    startAt(*race_, wrong);
    EXPECT_EQ(ChipPasses(*race_, *registration_).followStart(), 0) << "they stay deleted";
}

TEST_F(PassesOfChips, WaitForAClockThatIsStartedLate)
{
    prepare(2, oneGroup(3));
    run("UPDATE master SET nTransponder='T' || dorsal");
    open();
    EXPECT_EQ(take("T1@10:10:00").count, 0);
    EXPECT_EQ(take("T1@10:10:00", CourseLine::start).count, 1);
    clock_.pass(std::chrono::minutes(15));
    race_->startClock(common::RaceTime::parse(u"10:00:00"));
    EXPECT_EQ(take("T1@10:10:00").count, 1);
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00"}));
}

/// The hour of the start is typed, as often as somebody thinks that it was wrong.
class TypedStart : public PassesOfChips {
protected:
    void putStart(const char* hour)
    {
        race_->desactivarRavod();
        startAt(*race_, *common::RaceTime::parse(QString(hour)));
        ChipPasses(*race_, *registration_).followStart();
    }
    void type(const char* hour, int dorsal)
    {
        const auto now = common::RaceTime(clock_.now().time());
        clock_.pass(std::chrono::milliseconds((*common::RaceTime::parse(QString(hour)) - now).thousandths()));
        registration_->enter({dorsal}, yes);
    }
    QList<QStringList> allPasses() const
    {
        return {passesOnDisk(1), passesOnDisk(2), passesOnDisk(3), {QString::number(race_->voltaActual())}};
    }
};

TEST_F(TypedStart, InTheSecondOfTheFormerOneIsThatStartAgain)
{
    clock_.setHour(QTime(10, 0, 0, 700));
    start(3, oneGroup(3));
    type("10:10:00:600", 1);
    EXPECT_EQ(passesOnDisk(1), QStringList("1 09:59"));
    putStart("10:00:00");
    EXPECT_EQ(passesOnDisk(1), QStringList("1 09:59"));
}

TEST_F(TypedStart, ThatIsWrongForAMomentLeavesAllAsItWas)
{
    // Some warm up over the mat, and all start on it.
    const QString start = "T3@10:13:00 T1@10:20:02 T2@10:20:03 T3@10:20:04";
    const QString laps[] = {"", " T1@10:30:00", " T1@10:30:00 T2@10:30:10 T3@10:30:20 T1@10:40:00"};
    for (const QString& lap : laps)
        for (const bool automatic : {true, false}) {
            SCOPED_TRACE((lap + (automatic ? " automatic" : "")).toStdString());
            clock_.setHour(QTime(10, 0));
            startWithChips(5);
            set(&LapOptions::canviVoltaAutomatic, automatic);
            set(&LapOptions::warnsOfLapChange, false);
            putStart("10:20:00");
            take(start + lap);
            type("11:00:00", 4);
            if (!lap.isEmpty()) {
                setBib(*race_, {1, int(passesOnDisk(1).size())}, 5);
                setTime(*race_, {1, 1}, at("09:00"));
            }
            const auto before = allPasses();
            putStart("10:10:00");
            EXPECT_NE(allPasses(), before);
            putStart("10:20:00");
            EXPECT_EQ(allPasses(), before);
        }
}

TEST_F(TypedStart, ThatWasTooLateOpensTheListsAsIfItHadBeenRight)
{
    for (const char* const wrong : {"10:08:00", "10:10:07"}) // a part of the first lap was ridden then, or all of it
        for (const bool automatic : {true, false}) {
            SCOPED_TRACE(std::string(wrong) + (automatic ? "" : ", asked"));
            clock_.setHour(QTime(10, 0));
            prepare(3, oneGroup(3));
            run("UPDATE master SET nTransponder='T' || dorsal");
            open();
            set(&LapOptions::canviVoltaAutomatic, automatic);
            startAt(*race_, *common::RaceTime::parse(QString(wrong)));
            clock_.pass(std::chrono::hours(1));
            auto passes = reads("T1@10:07:00 T2@10:07:10 T3@10:10:00 T1@10:14:00 T2@10:14:10 T3@10:19:00");
            for (const char* const hour : {"10:15:00", "10:21:00"}) // of another race
                passes.push_back({{}, {}, 99, common::RaceTime::parse(QString(hour))});
            ChipPasses(*race_, *registration_).take(passes, CourseLine::finish, yes, [](int, Place) {});
            putStart("10:00:00");
            EXPECT_EQ(passesOnDisk(1), QStringList({"1 07:00", "2 07:10", "3 10:00"}));
            EXPECT_EQ(passesOnDisk(2),
                QStringList({"1 14:00", "2 14:10", "99 15:00 NO INSCRITO", "3 19:00", "99 21:00 NO INSCRITO"}));
            EXPECT_EQ(race_->voltaActual(), 2);
        }
}

TEST_F(TypedStart, ThatIsPutRightWhileReadsComeTakesNoLapForTheStart)
{
    clock_.setHour(QTime(9, 50)); // too early
    startWithChips(3);
    ChipPasses chips(*race_, *registration_);
    const auto read = [&](const char* story) { chips.take(reads(story), CourseLine::finish, no, [](int, Place) {}); };
    read("T1@10:00:02 T2@10:00:04");
    putStart("10:00:00");
    read("T2@10:10:00 T1@10:10:05");
    EXPECT_EQ(passesOnDisk(1), QStringList({"2 10:00", "1 10:05"}));
}

TEST_F(TypedStart, ThatWasTooEarlyCostsNobodyALapThoughAnotherRacesRiderCameBy)
{
    clock_.setHour(QTime(10, 0));
    startWithChips(3);
    set(&LapOptions::canviVoltaAutomatic, true);
    take("T1@10:02:02 T2@10:02:03 T3@10:02:04 C99@10:03:20 T1@10:12:00 T2@10:12:10 T3@10:12:20");
    putStart("10:02:00");
    EXPECT_EQ(passesOnDisk(1), QStringList({"0 01:20 C99", "1 10:00", "2 10:10", "3 10:20"}));
    EXPECT_EQ(race_->voltaActual(), 1);
}

TEST_F(TypedStart, ThatLeavesOnlyAnUnknownChipKeepsItInTheLapInWork)
{
    clock_.setHour(QTime(10, 0));
    startWithChips(3);
    take("T1@10:10:41 X9@10:12:00");
    putStart("10:10:30");
    EXPECT_EQ(passesOnDisk(1), QStringList("0 01:30 X9"));
}

TEST_F(TypedStart, ThatIsPutRightChangesNoResultThoughPassesWereDeletedThatHadOpenedLists)
{
    clock_.setHour(QTime(9, 50)); // too early
    startWithChips(3);
    set(&LapOptions::canviVoltaAutomatic, true);
    take("T1@10:10:00 T2@10:10:10 T1@10:20:00 T2@10:20:10 T1@10:30:00 T2@10:30:10");
    esborraEntrada(*race_, {2, 2});
    esborraEntrada(*race_, {3, 1});
    putStart("10:00:00");
    QStringList laps;
    for (const RiddenLap& lap : riddenLaps(race_->soFar()).value(2))
        laps << QString("%1 %2").arg(lap.lap).arg(lap.pass->Temps);
    EXPECT_EQ(laps, QStringList({"1 00:10:10", "3 00:30:10"}));
}

TEST_F(TypedStart, TakesTypedPassesAlong)
{
    clock_.setHour(QTime(10, 0, 40)); // too late
    start(3, oneGroup(3));
    type("10:20:22", 1);
    type("10:20:30", 2);
    registration_->enter({3, {}, at("21:00")}, no); // of a file
    setTime(*race_, {1, 2}, at("25:00"));
    putStart("10:00:00");
    const QStringList right = {"1 20:22", "2 25:00", "3 21:00"};
    EXPECT_EQ(passesOnDisk(1), right);
    putStart("10:00:00");
    EXPECT_EQ(passesOnDisk(1), right);
    putStart("09:50:00");
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 30:22", "2 25:00", "3 21:00"}));
    open();
    putStart("10:00:00");
    EXPECT_EQ(passesOnDisk(1), right);
}

TEST_F(TypedStart, TakesAlongWhatWasTimedWhileTheClockHadBeenStartedAnewByMistake)
{
    for (const bool automatic : {true, false}) {
        SCOPED_TRACE(automatic);
        clock_.setHour(QTime(10, 0));
        start(3, oneGroup(3));
        set(&LapOptions::canviVoltaAutomatic, automatic);
        type("10:10:00", 1);
        type("10:10:05", 2);
        race_->desactivarRavod();
        startAnew(*race_);
        type("10:10:10", 3);
        type("10:20:00", 1);
        type("10:20:05", 2);
        type("10:20:10", 3);
        putStart("10:00:00");
        type("10:30:00", 2);
        type("10:30:05", 1);
        type("10:30:10", 3);
        EXPECT_EQ(listed(), "1:2 2:1 3:3");
        EXPECT_EQ(passesOnDisk(1).first(3), QStringList({"1 10:00", "2 10:05", "3 10:10"}));
        for (const int dorsal : {1, 2, 3})
            EXPECT_EQ(stored(dorsal).voltesG, 3);
    }
}

TEST_F(TypedStart, TakesAlongReadsWithTheTimesOfPassesFromBeforeTheClockWasStartedAnew)
{
    startWithChips(3);
    set(&LapOptions::canviVoltaAutomatic, true);
    take("T1@10:10:00 T2@10:10:30 T3@10:11:00 T1@10:20:00 T2@10:20:30 T3@10:21:00");
    race_->desactivarRavod();
    startAnew(*race_, common::RaceTime::parse(u"10:21:10"));
    take("T1@10:31:05 T2@10:31:55 T3@10:32:00"); // 9:55, 10:45 and 10:50 on the new clock
    putStart("10:00:00");
    EXPECT_EQ(listed(), "1:1 2:2 3:3");
    EXPECT_EQ(passesOnDisk(3), QStringList({"1 31:05", "2 31:55", "3 32:00"}));
}

TEST_F(TypedStart, ThatIsStillToBeTypedLetsNobodyArriveWhoHasGivenUp)
{
    clock_.setHour(QTime(10, 0));
    start(3, oneGroup(3));
    type("10:10:00", 1);
    type("10:10:10", 2);
    type("10:10:20", 3);
    type("10:20:00", 1);
    type("10:20:10", 2);
    race_->desactivarRavod();
    startAnew(*race_, common::RaceTime::parse(u"10:29:50"));
    race_->openNextLap();
    type("10:30:00", 1);
    type("10:30:10", 2);
    EXPECT_EQ(listed(), "1:1 2:2");
}

TEST_F(TypedStart, ThatWasDoubtedAndTypedAllTheSameLosesNoLap)
{
    for (const bool automatic : {true, false}) {
        SCOPED_TRACE(automatic);
        clock_.setHour(QTime(10, 0));
        startWithChips(3);
        set(&LapOptions::canviVoltaAutomatic, automatic);
        for (const char* const lap : {"T1@10:10:00 T2@10:10:10 T3@10:10:20", "T1@10:20:00 T2@10:20:10 T3@10:20:20",
                 "T1@10:30:00 T2@10:30:10 T3@10:30:20"}) {
            if (!automatic && !race_->book().isEmpty())
                race_->openNextLap();
            take(lap);
        }
        const auto before = allPasses();
        race_->desactivarRavod();
        startAt(*race_, *common::RaceTime::parse(u"10:15:00"), LapsAhead::leaveOut);
        EXPECT_EQ(listed(), "1:1 2:2 3:3");
        EXPECT_EQ(stored(3).voltesG, 2);
        putStart("10:00:00");
        EXPECT_EQ(allPasses(), before);
    }
}

}
