#include "timetrial/start/given_starts.h"
#include "timetrial/timing/chip_times.h"

#include "capture/texts.h"
#include "platform/files/files.h"
#include "racedata/backups.h"
#include "racedata/texts.h"
#include "racedata/timing/arrival_file.h"
#include "racedata/timing/chip_reads.h"
#include "riders/changes/bulk_changes.h"
#include "riders/changes/list_changes.h"
#include "riders/changes/recovery.h"
#include "riders/entry/club_search.h"
#include "riders/texts.h"
#include "timetrial/start/list_edits.h"
#include "timetrial/start/second_series.h"
#include "timetrial/start/start_times_file.h"
#include "timetrial/texts.h"
#include "timetrial/timing/corrections.h"
#include "timetrial/timing/recalculated_times.h"
#include "timetrial/trial_fixture.h"
#include "timetrial/under_way.h"

namespace timetrial {

/// Bib 3 starts at 0:00, 2 at 1:00 and 1 at 2:00 of a clock that was started at 10:00:30.
class TrialWithChips : public TrialFixture {
protected:
    void beginWithClock(double km = 16.4)
    {
        makeRace(3);
        race_->changeRecord([&](common::RegistreCursa& record) { record.grup(1).km = km; });
        begin();
        hour_.pass(std::chrono::seconds(30));
        timekeeper_->clock().start();
        hour_.pass(std::chrono::minutes(40));
    }
    static capture::ChipRead read(int dorsal, const char* time, bool isTimeOfDay = true)
    {
        return {{}, {}, dorsal, at(time), isTimeOfDay};
    }
    QString captured() const
    {
        QStringList times;
        for (const RegistreArribada& arrival : arrivalFile(*race_, trial_->at()).read())
            times << QString("%1@%2").arg(arrival.dorsalEntrada).arg(arrival.tempsEntrada);
        return times.join(u' ');
    }
};

TEST_F(TrialWithChips, TimesEachChipOnceByTheClocksStart)
{
    beginWithClock();
    timekeeper_->awaitDorsal(1);
    ChipTimes chips(*trial_, *timekeeper_, false);
    EXPECT_EQ(chips.take({read(3, "10:20:30"), read(3, "10:20:32")}).times.size(), 1U);
    EXPECT_EQ(chips.take({read(3, "10:20:35"), read(2, "10:21:30"), read(0, "10:22:00")}).times.size(), 2U);
    EXPECT_EQ(captured(), "3@00:20:00:000 2@00:21:00:000 0@00:21:30:000");
    EXPECT_EQ(storedOf(3, "temps"), "00:20:00");
    EXPECT_EQ(timekeeper_->dorsal(), 1); // the operator's bib still waits

    open(); // the program ended before the count was stored
    ChipTimes again(*trial_, *timekeeper_, false);
    EXPECT_EQ(again.take({read(2, "10:21:30"), read(0, "10:22:00"), read(1, "10:23:30")}).times.size(), 1U);
    EXPECT_EQ(storedOf(1, "temps"), "00:21:00");
}

TEST_F(TrialWithChips, AChipThatTwoRidersCarryGivesATimeWithoutABib)
{
    beginWithClock();
    sql("UPDATE master SET nTransponder=CASE dorsal WHEN 2 THEN 'B' ELSE 'A' END");
    ChipTimes chips(*trial_, *timekeeper_, false);
    chips.take({{"A", "A", 0, at("10:20:30"), true}, {"B", "B", 0, at("10:21:30"), true}});
    EXPECT_EQ(captured(), "0@00:20:00:000 2@00:21:00:000");
    EXPECT_EQ(stored("temps"), " 00:20:00 ");
}

TEST_F(TrialWithChips, ReadsThatAreTakenAgainGoToWhoeverCarriesTheChipByNow)
{
    beginWithClock();
    // Bibs 2 and 3 finish within ten seconds, and bib 3 crosses the mat again later.
    const std::vector<capture::ChipRead> reads
        = {{"T3", "T3", 0, at("00:20:15:170"), false}, {"T2", "T2", 0, at("00:20:20:950"), false},
            {"T1", "T1", 0, at("00:22:00"), false}, {"T3", "T3", 0, at("00:25:00"), false}};
    const auto takeAll = [&](const char* chipOf2, const char* chipOf3) {
        sql(QString("UPDATE master SET nTransponder=CASE dorsal WHEN 2 THEN '%1' WHEN 3 THEN '%2' ELSE 'T1' END")
                .arg(chipOf2, chipOf3));
        return ChipTimes(*trial_, *timekeeper_, false).take(reads).remark;
    };
    takeAll("T2", "T3");
    const QString arrivals = stored("tempsArribada"), list = captured();
    EXPECT_EQ(arrivals, "00:22:00:000 00:20:20:950 00:20:15:170");

    EXPECT_TRUE(takeAll("T3", "T2").contains(text::otherArrivalWithStart.with("3, 2")));
    EXPECT_EQ(stored("tempsArribada"), "00:22:00:000 00:20:15:170 00:20:20:950");
    EXPECT_EQ(captured(), "2@00:20:15:170 3@00:20:20:950 1@00:22:00:000 2@00:25:00:000");
    open(); // the list was wrong, and is put right later
    takeAll("T2", "T3");
    EXPECT_EQ(stored("tempsArribada"), arrivals);
    EXPECT_EQ(captured(), list);

    corregeixTemps(*trial_, *trial_->starting(2), at("00:01:00"), at("00:20:21"));
    takeAll("T3", "T2");
    EXPECT_EQ(stored("tempsArribada"), "00:22:00:000 00:20:21:000 00:20:20:950") << "what was typed stays";
}

TEST_F(TrialWithChips, AReadIsTakenFromNobodyWhoseItWas)
{
    beginWithClock(1.64);
    sql("UPDATE master SET nTransponder='T'||dorsal");
    corregeixTemps(*trial_, *trial_->starting(1), at("00:30:00"), {});
    const auto read = [](const char* chip, const char* time) {
        return capture::ChipRead{chip, chip, 0, at(time), false};
    };
    ChipTimes chips(*trial_, *timekeeper_, false);
    chips.take({read("T3", "00:05:00")});
    chips.take({read("T2", "00:05:00")});
    EXPECT_EQ(stored("temps"), " 00:04:00 00:05:00") << "abreast";

    sql("UPDATE master SET nTransponder=CASE dorsal WHEN 1 THEN 'T3' WHEN 2 THEN 'T2' ELSE '0' END");
    ChipTimes(*trial_, *timekeeper_, false).take({read("T3", "00:05:00"), read("T2", "00:05:00")});
    EXPECT_EQ(stored("temps"), " 00:04:00 00:05:00") << "handed on to somebody who leaves later";
}

TEST_F(TrialWithChips, GivesARiderTheTimeThatWasOnlyListedWhenTheProgramEnded)
{
    beginWithClock();
    const CapturedTime listed{3, at("00:20:00")};
    timekeeper_->listTimes({&listed, 1}, CapturedList::For::theListAlone);
    timekeeper_->give();
    ChipTimes chips(*trial_, *timekeeper_, false);
    chips.take({read(3, "10:20:30"), read(2, "10:21:30")});
    EXPECT_EQ(captured(), "3@00:20:00:000 2@00:21:00:000");
    EXPECT_EQ(storedOf(3, "temps"), "00:20:00");
}

TEST_F(TrialWithChips, TellsOfEachReadThatTheOperatorMustLookAt)
{
    beginWithClock();
    ChipTimes chips(*trial_, *timekeeper_, false);
    const auto result
        = chips.take({read(3, "10:20:30"), read(77, "10:20:40"), read(3, "10:21:40"), read(2, "10:21:50")});
    EXPECT_TRUE(result.remark.contains(text::timeOfUnknownBibStays.with(77)));
    EXPECT_TRUE(result.remark.contains(text::crossedAgain.with(3, "00:21:10:00")));

    timekeeper_->choosePoint(1); // the last one at the finish may be the first one here
    EXPECT_EQ(chips.take({read(2, "10:25:00")}).times.size(), 1U);

    beginWithClock(0);
    ChipTimes withoutKilometres(*trial_, *timekeeper_, false);
    EXPECT_EQ(withoutKilometres.take({read(3, "00:00:01", false)}).remark, text::chipsNeedKilometres);
    EXPECT_EQ(withoutKilometres.take({read(2, "00:01:01", false)}).remark, "") << "once is enough";
}

TEST_F(TrialWithChips, KeepTheFirstTimeOfWhoeverCrossesTheMatAgain)
{
    beginWithClock();
    ChipTimes chips(*trial_, *timekeeper_, false);
    // Bib 1 rolls over the mat to his start, and nobody crosses it before he is back.
    chips.take({read(1, "10:01:30"), read(1, "10:20:10"), read(3, "10:20:30"), read(2, "10:21:30"), read(3, "10:25:00"),
        read(1, "10:26:00")});
    chips.take({read(2, "10:27:00")});
    const QString arrivals = "1|00:19:40:000 2|00:21:00:000 3|00:20:00:000";
    EXPECT_EQ(stored("dorsal,tempsArribada"), arrivals);
    EXPECT_TRUE(captured().endsWith("3@00:24:30:000 1@00:25:30:000 2@00:26:30:000")) << captured().toStdString();

    open(); // the same reads come again
    ChipTimes again(*trial_, *timekeeper_, false);
    again.take({read(3, "10:25:00"), read(1, "10:26:00"), read(2, "10:27:00")});
    EXPECT_EQ(stored("dorsal,tempsArribada"), arrivals);

    timekeeper_->giveDorsal(timekeeper_->arrivals().back().numEntrada, 2);
    EXPECT_EQ(storedOf(2, "tempsArribada"), "00:26:30:000") << "the official decides";
    esborraArribada(*trial_, *trial_->starting(3));
    again.take({read(3, "10:20:30"), read(3, "10:25:00")}); // once more
    EXPECT_EQ(storedOf(3, "tempsArribada"), "");
}

TEST_F(TrialWithChips, ADepartureOverTheMatGivesNoTime)
{
    beginWithClock();
    ChipTimes chips(*trial_, *timekeeper_, false);
    const auto isUnderWayWithoutClock = [this] {
        const common::ClockStart start = *timekeeper_->clock().started();
        timekeeper_->clock().stop();
        const bool wasUnderWay = isUnderWay(*trial_);
        timekeeper_->clock().follow(start);
        return wasUnderWay;
    };
    EXPECT_FALSE(isUnderWayWithoutClock());
    // Bib 1 is late, and rolls over the mat on his way to the start.
    chips.take({read(3, "10:00:31"), read(3, "10:00:33"), read(2, "10:01:31"), read(1, "10:03:00")});
    EXPECT_EQ(captured(), "3@00:00:01:000 2@00:01:01:000 1@00:02:30:000");
    const RaceTime gate = at("00:01:01:500"); // it stands behind the mat
    EXPECT_EQ(corregeixTemps(*trial_, *trial_->starting(2), gate, {}), "");
    EXPECT_EQ(stored("tempsArribada,temps"), "| | |");
    EXPECT_TRUE(isUnderWayWithoutClock());

    open(); // the same reads come again
    ChipTimes again(*trial_, *timekeeper_, false);
    const auto result
        = again.take({read(2, "10:01:31"), read(1, "10:03:00"), read(3, "10:10:30"), read(1, "10:16:00")});
    EXPECT_EQ(result.remark, "");
    EXPECT_EQ(stored("temps"), "00:13:30  00:10:00") << "bib 2 never comes back";
}

TEST_F(TrialWithChips, TheFirstDepartureIsNoArrivalOfARiderWhoIsInsertedRightAfterIt)
{
    beginWithClock();
    sql("UPDATE master SET orden=0 WHERE dorsal=3");
    ChipTimes chips(*trial_, *timekeeper_, false);
    chips.take({read(3, "10:00:32")});
    moveInStartList(*trial_, ridersOf(*race_).back().id, trial_->startList().front()->id);
    corregeixTemps(*trial_, *trial_->starting(3), at("00:00:00"), {});
    EXPECT_EQ(storedOf(3, "tempsArribada,temps"), "|");
    chips.take({read(3, "10:20:30")});
    EXPECT_EQ(storedOf(3, "temps"), "00:20:00");
}

TEST_F(TrialWithChips, WhoHasWithdrawnAndRollsHomeOverTheMatGetsATimeOnlyByHand)
{
    beginWithClock();
    sql("UPDATE master SET retirat='R' WHERE dorsal=2");
    ChipTimes chips(*trial_, *timekeeper_, false);
    EXPECT_EQ(chips.take({read(3, "10:10:30"), read(2, "10:25:30")}).remark,
        text::withdrawnHasCrossed.with(2, "00:25:00:00"));
    EXPECT_EQ(storedOf(2, "retirat,tempsArribada,temps"), "R||");
    timekeeper_->giveDorsal(2, 2);
    EXPECT_EQ(storedOf(2, "retirat,temps"), "|00:24:00");
}

TEST_F(TrialWithChips, AFinishThatLookedLikeADepartureCountsOnceTheStartIsPutRight)
{
    for (const char* slip : {"00:10:30", "00:08:00"}) {
        makeRace(3);
        begin();
        ChipTimes chips(*trial_, *timekeeper_, false);
        chips.take({read(3, "00:00:01", false), read(2, "00:01:01", false)});
        corregeixTemps(*trial_, *trial_->starting(2), at(slip), {});
        chips.take({read(3, "00:10:00", false), read(2, "00:11:00", false)});
        EXPECT_EQ(storedOf(2, "temps"), "") << slip;
        corregeixTemps(*trial_, *trial_->starting(2), at("00:01:00"), {});
        EXPECT_EQ(storedOf(2, "temps"), "00:10:00") << slip;
    }
}

TEST_F(TrialWithChips, WhoLeavesMinutesLateOverTheMatGetsTheTimeOfHisFinish)
{
    beginWithClock();
    ChipTimes chips(*trial_, *timekeeper_, false);
    EXPECT_EQ(chips.take({read(2, "10:03:40"), read(1, "10:05:00")}).remark,
        text::crossedTooEarly.with(2, "00:03:10:00") + u' ' + text::crossedTooEarly.with(1, "00:04:30:00"));
    EXPECT_EQ(stored("tempsArribada,temps"), "| | |");
    chips.take({read(3, "10:15:30"), read(2, "10:18:50")});
    recalculaTemps(*trial_);
    EXPECT_EQ(stored("temps"), " 00:17:20 00:15:00") << "bib 1 never comes back";

    timekeeper_->choosePoint(1); // passed on the way out, and again on the way back
    chips.take({read(2, "10:03:40"), read(3, "10:15:30"), read(2, "10:18:50")});
    EXPECT_EQ(storedOf(2, "tempsInter1"), "00:03:10:000");
}

TEST_F(TrialWithChips, AFinishThatIsTooEarlyForMistypedKilometresCountsOnceTheyArePutRight)
{
    beginWithClock();
    ChipTimes chips(*trial_, *timekeeper_, false);
    chips.take({read(3, "10:04:30"), read(2, "10:05:20"), read(1, "10:06:40")});
    chips.take({read(3, "10:14:30")}); // on his way to the car
    finish(1, "00:06:11"); // by hand meanwhile
    finish(2, "00:04:50");
    esborraArribada(*trial_, *trial_->starting(2));
    chips.take({read(1, "10:15:30")});
    EXPECT_EQ(followChips(*trial_), "");
    EXPECT_EQ(stored("temps"), "00:04:11  00:14:00");

    race_->changeRecord([](common::RegistreCursa& record) { record.grup(1).km = 1.64; });
    open();
    EXPECT_EQ(followChips(*trial_), text::otherArrivalWithStart.with("3"));
    EXPECT_EQ(stored("temps"), "00:04:11  00:04:00") << "what was typed or deleted stays so";
}

TEST_F(TrialWithChips, WhoHasNoArrivalLeftIsToldApartFromWhoHasAnother)
{
    beginWithClock(1.64);
    ChipTimes(*trial_, *timekeeper_, false)
        .take({read(3, "10:04:30"), read(2, "10:05:20"), read(3, "10:14:30")}); // 3 also on his way to the car
    race_->changeRecord([](common::RegistreCursa& record) { record.grup(1).km = 16.4; });
    open();
    EXPECT_EQ(followChips(*trial_), text::otherArrivalWithStart.with(3) + u' ' + text::noArrivalWithStart.with(2));
}

TEST_F(TrialWithChips, EachRaceOfATrialIsTimedByItsOwnLength)
{
    for (const bool isSplit : {false, true}) {
        makeRace(3, Type::contrarrellotgeIndividual, [&](common::RegistreCursa& record) {
            record.categoriesRepetides = isSplit ? "" : "S";
            record.numGrups = isSplit ? 3 : 0;
            record.grup(1).categories = "'ELITE')";
            record.grup(2) = {.categories = "'CADET')", .km = 2};
            record.grup(3).categories = "'SUB23')"; // nobody has typed how far they ride
        });
        begin();
        sql("UPDATE master SET numCursa=CASE dorsal WHEN 3 THEN 2 ELSE 1 END,"
            "categoria=CASE dorsal WHEN 3 THEN 'CADET' ELSE 'ELITE' END");
        ChipTimes chips(*trial_, *timekeeper_, false);
        chips.take({read(3, "00:04:00", false), read(2, "00:05:00", false), read(1, "00:20:00", false)});
        chips.take({read(2, "00:20:10", false), read(3, "00:25:00", false)});
        EXPECT_EQ(stored("temps"), "00:18:00 00:19:10 00:04:00") << isSplit << " bib 2 left late over the mat";
    }
}

TEST_F(TrialWithChips, ADepartureIsNoEarlierTimeWhenAMistypedBibIsPutRight)
{
    beginWithClock();
    ChipTimes(*trial_, *timekeeper_, false).take({read(1, "10:02:33")});
    finish(1, "00:13:00");
    open(); // the window is left and opened again
    timekeeper_->giveDorsal(timekeeper_->arrivals().back().numEntrada, 3);
    EXPECT_EQ(storedOf(1, "tempsArribada,temps"), "|");
}

TEST_F(TrialWithChips, ADepartureThatPassedForTheFinishGivesWayOnceTheStartIsKnown)
{
    beginWithClock(8);
    ChipTimes chips(*trial_, *timekeeper_, false);
    chips.take({read(1, "10:08:00"), read(1, "10:08:10"), read(1, "10:20:00")}); // nobody else comes in between
    EXPECT_EQ(storedOf(1, "tempsArribada"), "00:07:30:000") << "two minutes are planned";
    const RaceTime departure = at("00:07:30");
    EXPECT_EQ(corregeixTemps(*trial_, *trial_->starting(1), departure, departure), // as the window shows them
        text::arrivalWasReplaced.with(1, "00:07:30:00"));
    EXPECT_EQ(storedOf(1, "tempsArribada,temps"), "00:19:30:000|00:12:00");
}

TEST_F(TrialWithChips, AStartThatWasASlipChangesNobodysFinishForGood)
{
    beginWithClock(8);
    ChipTimes chips(*trial_, *timekeeper_, false);
    chips.take({read(3, "10:10:30"), read(2, "10:11:30"), read(1, "10:12:30")});
    chips.take({read(3, "10:30:30"), read(2, "10:31:30"), read(1, "10:32:30")}); // on their way to the cars
    const struct {
        const char* interval;
        QString remark;
    } slips[] = {
        {"00:06:00", text::otherArrivalWithStart.with(1)},
        {"00:20:00", oneRemark({text::startsWouldTakeTimes.with(1), text::otherArrivalWithStart.with(2)})},
        {"00:01:00", text::otherArrivalWithStart.with("2, 1")},
    };
    for (const auto& [interval, remark] : slips) {
        desaDadesCRI(*trial_, {at("10:00:00"), at(interval), {}, 0, false, RaceTime()});
        EXPECT_EQ(recalculaTempsSortida(*trial_), remark) << interval;
        open(); // the window is left in between
    }
    EXPECT_EQ(stored("temps"), "00:10:00 00:10:00 00:10:00");
}

TEST_F(TrialWithChips, TheSameReadsGiveTheSameTimesWhateverWasWrongMeanwhile)
{
    // Bib 2 rolls to his start, and leaves minutes late; bib 1 never comes back.
    const std::vector<capture::ChipRead> reads = {read(3, "00:00:01", false), read(2, "00:00:40", false),
        read(1, "00:02:01", false), read(2, "00:04:00", false), read(3, "00:20:00", false), read(2, "00:24:00", false),
        read(3, "00:31:00", false)};
    const auto setInterval = [&](const char* interval) {
        desaDadesCRI(*trial_, {at("10:00:00"), at(interval), {}, 0, false, RaceTime()});
        recalculaTempsSortida(*trial_);
    };
    const auto setKilometres = [&](double km) {
        race_->changeRecord([&](common::RegistreCursa& record) { record.grup(1).km = km; });
        open();
        followChips(*trial_);
    };
    const std::pair<const char*, std::function<void(bool)>> slips[] = {
        {"starts", [&](bool isWrong) { setInterval(isWrong ? "00:20:00" : "00:01:00"); }},
        {"few kilometres", [&](bool isWrong) { setKilometres(isWrong ? 1.64 : 16.4); }},
        {"many kilometres", [&](bool isWrong) { setKilometres(isWrong ? 164 : 16.4); }},
    };
    for (const auto& [what, set] : slips)
        for (size_t first = 0; first < reads.size(); ++first)
            for (const size_t last : {first, reads.size() - 1}) {
                makeRace(3);
                begin();
                for (size_t i = 0; i < reads.size(); ++i) {
                    if (i == first)
                        set(true);
                    ChipTimes(*trial_, *timekeeper_, false).take({reads[i]});
                    if (i == last)
                        set(false);
                }
                EXPECT_EQ(stored("temps"), " 00:23:00 00:20:00") << what << " wrong from " << first << " to " << last;
            }
}

TEST_F(TrialWithChips, WhatOneComputerHasReadCountsOnTheOther)
{
    makeRace(3);
    begin();
    Trial there(std::make_shared<common::Race>(installation(), race_->folder()));
    ChipTimes(*trial_, *timekeeper_, false).take({read(2, "00:05:00", false)});
    race_->changeRecord([](common::RegistreCursa& record) { record.grup(1).km = 2; });
    there.race().lookForForeignChanges();
    recalculaTemps(there);
    EXPECT_EQ(storedOf(2, "temps"), "00:04:00");

    sql("UPDATE master SET tempsArribada='',temps='',retirat='A' WHERE dorsal=2"); // taken out in the finish entry
    recalculaTemps(*trial_);
    EXPECT_EQ(storedOf(2, "temps"), "");
}

TEST_F(TrialWithChips, WhatIsReadWhileTheStartsAreWrongCountsOnceTheyArePutRight)
{
    makeRace(5);
    begin();
    const auto startEvery = [&](const char* interval) {
        desaDadesCRI(*trial_, {at("10:00:00"), at(interval), {}, 0, false, RaceTime()});
        recalculaTempsSortida(*trial_);
    };
    startEvery("00:20:00");
    ChipTimes chips(*trial_, *timekeeper_, false);
    chips.take({read(4, "00:01:02", false), read(2, "00:03:01", false), read(3, "00:04:50", false)});
    chips.take({read(1, "00:06:00", false), read(4, "00:16:00", false), read(3, "00:18:00", false)});
    chips.take({read(4, "00:31:00", false)}); // on his way to the car
    startEvery("00:01:00");
    EXPECT_EQ(stored("tempsArribada,temps"), "| | 00:18:00:000|00:16:00 00:16:00:000|00:15:00 |")
        << "bibs 1 and 2 are on the course";
}

TEST_F(TrialWithChips, AStartThatWasPutRightLeavesTheArrivalThatTheOfficialHasGiven)
{
    beginWithClock(8);
    ChipTimes chips(*trial_, *timekeeper_, false);
    chips.take({read(3, "10:10:30"), read(2, "10:11:30"), read(1, "10:12:30")});
    chips.take({read(3, "10:25:30"), read(2, "10:27:00"), read(1, "10:28:00"), read(3, "10:31:00")});
    timekeeper_->giveDorsal(5, 2); // before the slip
    // The starts come in with the registrations of another computer.
    const auto startAll = [&](const char* start) {
        sql(QString("UPDATE master SET tempsSortida='%1'").arg(start));
        recalculaTemps(*trial_);
    };
    startAll("00:20:00:000");
    EXPECT_EQ(stored("tempsArribada"), "00:27:30:000 00:26:30:000 00:25:00:000");
    corregeixTemps(*trial_, *trial_->starting(3), at("00:20:00"), at("00:25:10")); // meanwhile
    startAll("00:40:00:000");
    chips.take({read(2, "11:05:30")}); // on his way to the car
    startAll("00:01:00:000");
    EXPECT_EQ(stored("tempsArribada"), "00:12:00:000 00:26:30:000 00:25:10:000");
}

TEST_F(TrialWithChips, TheLengthOfTheCourseTellsAFinishWithinAMinuteFromALateDeparture)
{
    const struct {
        bool isDownhill;
        double km;
        const char* temps;
    } cases[] = {{false, 0.4, "00:00:40"}, {false, 1, "00:02:00"}, {true, 1, "00:00:40"}, {false, 0, "00:02:00"}};
    for (const auto& [isDownhill, km, temps] : cases) {
        isDownhill ? makeDownhill(3) : makeRace(3);
        race_->changeRecord([&](common::RegistreCursa& record) { record.grup(1).km = km; });
        begin();
        ChipTimes chips(*trial_, *timekeeper_, false);
        chips.take({read(3, "00:00:02", false)});
        EXPECT_EQ(storedOf(3, "temps"), "") << km << isDownhill;
        chips.take({read(3, "00:00:40", false), read(2, "00:01:45", false), read(3, "00:02:00", false)});
        EXPECT_EQ(storedOf(3, "temps"), QString(temps)) << km << isDownhill;
    }
}

TEST_F(TrialWithChips, TakesTimesAtThePointInWorkOrOnlyListsBibs)
{
    beginWithClock();
    timekeeper_->choosePoint(2);
    ChipTimes(*trial_, *timekeeper_, false).take({read(3, "00:05:00", false)});
    EXPECT_EQ(captured(), "3@00:05:00:000");
    timekeeper_->choosePoint(0);
    EXPECT_EQ(captured(), "");
    ChipTimes(*trial_, *timekeeper_, true).take({read(3, "00:20:00", false)});
    EXPECT_EQ(captured(), "3@00:20:00:000");
    EXPECT_EQ(storedOf(3, "tempsArribada"), "");
}

TEST_F(TrialWithChips, ARidersChipTimesHisTeam)
{
    makeRace(4, Type::contrarrellotgeEquips);
    sql("UPDATE master SET nTransponder='AB-'||dorsal,club=CASE WHEN dorsal=2 THEN 'Alzina' ELSE 'Roure' END");
    begin();
    ChipTimes chips(*trial_, *timekeeper_, false);
    const auto ride = [&](const char* first, const char* next) {
        return chips.take({{{}, "AB-1", 0, at(first), false}, {{}, "AB-3", 0, at(next), false}}).remark;
    };
    const int team = trial_->startList().front()->dorsal;
    EXPECT_EQ(ride("00:04:00", "00:04:02"), text::crossedTooEarly.with(team, "00:04:00:00"));
    EXPECT_EQ(ride("00:20:00", "00:20:04"), "");
    EXPECT_EQ(stored("club,temps", "equips ORDER BY club"), "Alzina| Roure|00:20:00");
    timekeeper_->giveDorsal(4, timekeeper_->arrivals().back().dorsalEntrada); // the time of the next rider counts
    EXPECT_EQ(stored("club,temps", "equips ORDER BY club"), "Alzina| Roure|00:20:04");

    sql("UPDATE master SET club='Alba' WHERE dorsal=4");
    const QString file = race_->file(racedata::chipReadsFile);
    for (const char* spelling : {"roure", "r. oure"}) { // older files have dots and blanks
        platform::writeLines(file, platform::linesIn(file).replaceInStrings("roure", spelling));
        open(); // the table of teams is made anew, with the late club in front
        for (const Starter& each : trial_->starters())
            EXPECT_EQ(each.chipReads.empty(), each.club != u"Roure") << each.club.toStdString();
    }
}

TEST_F(TrialWithChips, TheReadsOfATeamFollowItsClubToAnotherName)
{
    makeRace(4, Type::contrarrellotgeEquips);
    sql("UPDATE master SET nTransponder='AB-'||dorsal,club=CASE WHEN dorsal=2 THEN 'Alzina' ELSE 'Roure' END");
    begin();
    const auto read = [](const char* chip, const char* time) {
        return capture::ChipRead{{}, chip, 0, at(time), false};
    };
    ChipTimes(*trial_, *timekeeper_, false).take({read("AB-2", "00:20:00"), read("AB-1", "00:21:00")});
    ChipTimes(*trial_, *timekeeper_, false).take({read("AB-2", "00:40:00"), read("AB-1", "00:41:00")});
    const auto arrivals = [this](const char* start) {
        sql(QString("UPDATE equips SET tempsSortida='%1'").arg(start));
        recalculaTemps(*trial_);
        return stored("club,tempsArribada", "equips ORDER BY club");
    };
    const struct {
        const char* from;
        const char* to;
        const char* late;
        const char* early;
    } renamings[] = {
        {"Roure", "Faig, C.C.", "Alzina|00:40:00:000 Faig, C.C.|00:41:00:000",
            "Alzina|00:20:00:000 Faig, C.C.|00:21:00:000"},
        {"Faig, C.C.", "Roure", "Alzina|00:40:00:000 Roure|00:41:00:000", "Alzina|00:20:00:000 Roure|00:21:00:000"},
        {"Roure", "Alzina", "Alzina|00:40:00:000", "Alzina|00:20:00:000"},
        {"Alzina", "Roure", "Roure|00:40:00:000", "Roure|00:20:00:000"},
    };
    for (const auto& [from, to, late, early] : renamings) {
        const riders::RiderTable list(race_);
        list.store([&](platform::Transaction& transaction) { riders::canviaClub(transaction, list, from, to); });
        open();
        EXPECT_EQ(arrivals("00:30:00:000"), late) << to;
        EXPECT_EQ(arrivals("00:01:00:000"), early) << to;
    }
}

TEST_F(TrialWithChips, TheReadsOfADeletedRiderWaitForHimAndAreNobodyElses)
{
    makeRace(3);
    begin();
    ChipTimes(*trial_, *timekeeper_, false).take({read(3, "00:10:00", false), read(3, "00:20:00", false)});
    const auto reads = [this] { return trial_->starters().back().chipReads; };
    const auto ofRider = reads();
    const riders::RiderTable list(race_);
    list.store([](platform::Transaction& transaction) {
        racedata::copiaSeguretatTaula(transaction, tables::riders, racedata::manualBackup);
    });
    const auto registerAnother = [&] {
        racedata::Rider late;
        late.dorsal = 3;
        list.store([&](platform::Transaction& transaction) { list.enter(transaction, late); });
        open();
        EXPECT_TRUE(reads().empty());
    };
    riders::esborraCorredors(list, {ridersOf(*race_).back()});
    registerAnother();
    list.store([](platform::Transaction& transaction) {
        racedata::buidarTaula(transaction, tables::riders, racedata::automaticBackup);
    });
    for (int rider = 0; rider < 3; ++rider)
        registerAnother();
    riders::recuperaCopiaSeguretat(list, racedata::manualBackup);
    ChipTimes(*trial_, *timekeeper_, false).take({read(2, "00:30:00", false)});
    open();
    EXPECT_EQ(reads(), ofRider);
}

TEST_F(TrialWithChips, GiveHisTimeAgainToWhoComesBackWithACopyOfTheListAndTheOthersKeepTheirResults)
{
    makeRace(5);
    sql("CREATE TABLE copia AS SELECT * FROM master");
    begin();
    ChipTimes(*trial_, *timekeeper_, false)
        .take({read(4, "00:00:02", false), read(4, "00:20:00", false), read(3, "00:21:00", false)});
    finish(2, "00:22:00");
    sql("UPDATE master SET retirat='R',IRM='DSQ' WHERE dorsal=4");
    const riders::RiderTable list(race_);
    riders::esborraCorredors(list, {ridersOf(*race_)[2]});
    EXPECT_TRUE(riders::changesWith(list, "copia").losingArrival.empty());
    sql("UPDATE copia SET retirat='R' WHERE dorsal=2");
    EXPECT_EQ(riders::recuperaCopiaSeguretat(list, "copia"), text::resultsStayAsTheyAre.with(2));
    open();
    EXPECT_EQ(stored("retirat,temps,IRM"), "A|| |00:19:00| A|| R|00:19:00|DSQ A||");
    followChips(*trial_);
    EXPECT_EQ(storedOf(3, "retirat,temps"), "|00:19:00");
}

TEST_F(TrialWithChips, AFirstRunThatIsOverKeepsItsTimesWhenTheChipsAreOthers)
{
    makeDownhill(4);
    sql("UPDATE master SET nTransponder=CASE dorsal WHEN 4 THEN 'A' WHEN 3 THEN 'B' ELSE '0' END");
    open();
    trial_->chooseSerie(1);
    desaDadesCRI(*trial_, {at("10:00:00"), at("00:01:00"), {}, 0, false, RaceTime()});
    ordreInversDelDorsal(*trial_);
    for (const int late : {2, 1})
        corregeixTemps(*trial_, *trial_->starting(late), RaceTime::ofSeconds(60 * (12 - late)), {});
    const auto read = [](const char* chip, const char* time) {
        return capture::ChipRead{chip, chip, 0, at(time), false};
    };
    std::vector<capture::ChipRead> reads = {read("A", "00:04:00"), read("A", "00:04:02"), read("B", "00:05:10")};
    ChipTimes(*trial_, *timekeeper_, false).take(reads);
    sql("UPDATE master SET nTransponder=CASE dorsal WHEN 2 THEN 'A' WHEN 1 THEN 'B' ELSE '0' END");
    const auto toldOf3 = [&](const char* former, const char* now) {
        racedata::Rider before = ridersOf(*race_)[2], after = before;
        before.nTransponder = former;
        after.nTransponder = now;
        return riders::whatFollowsNewChip(riders::RiderTable(race_), before, after);
    };
    EXPECT_EQ(toldOf3("B", "A"), text::chipsWereReadSinceStart.with(3, text::captureChips, text::conectar));
    for (const auto& each : {read("A", "00:14:00"), read("B", "00:15:20")})
        reads.push_back(each);
    ChipTimes(*trial_, *timekeeper_, false).take(reads);
    const QString times = stored("temps");
    EXPECT_EQ(times, "00:04:20 00:04:00 00:04:10 00:04:00");

    sql("UPDATE master SET nTransponder=CASE dorsal WHEN 4 THEN 'B' WHEN 3 THEN 'A' ELSE '0' END");
    EXPECT_EQ(toldOf3("B", "A"), text::firstRunKeepsItsReads);
    EXPECT_EQ(toldOf3("0", "A"), "") << "for the second run";
    const QString list = captured();
    EXPECT_EQ(ChipTimes(*trial_, *timekeeper_, false).take(reads).remark, text::firstRunKeepsItsReads);
    EXPECT_EQ(std::pair(stored("temps"), captured()), std::pair(times, list));
}

TEST_F(TrialWithChips, WhoGetsAnotherChipAfterHisTeamHasLeftIsToldToTakeTheReadsAgain)
{
    makeRace(4, Type::contrarrellotgeEquips);
    sql("UPDATE master SET nTransponder='T'||dorsal,club=CASE WHEN dorsal<3 THEN 'Alzina' ELSE 'Roure' END");
    begin();
    ChipTimes(*trial_, *timekeeper_, false).take({{{}, "T3", 0, at("00:00:40"), false}});
    QStringList told;
    for (const racedata::Rider& rider : ridersOf(*race_))
        if (racedata::readsSinceStartOf(rider, *race_).canBeTakenAgain)
            told << rider.club;
    EXPECT_EQ(told, QStringList({"Roure", "Roure"}));
}

TEST_F(TrialWithChips, ABibThatWasKeyedByMistakeLeavesTheFinishToItsChip)
{
    makeRace(3);
    begin();
    ChipTimes chips(*trial_, *timekeeper_, false);
    chips.take({read(2, "00:01:01", false)});
    corregeixTemps(*trial_, *trial_->starting(2), at("00:21:10"), {}); // a slip
    chips.take({read(2, "00:21:30", false)});
    finish(2, "00:22:30");
    timekeeper_->giveDorsal(timekeeper_->arrivals().back().numEntrada, 1);
    corregeixTemps(*trial_, *trial_->starting(2), at("00:01:00"), {});
    EXPECT_EQ(storedOf(2, "temps"), "00:20:30");

    finish(3, "00:25:00"); // a moment before he is there, and the chips are connected just then
    ChipTimes late(*trial_, *timekeeper_, false);
    for (const auto& each : {read(3, "00:25:05", false), read(2, "00:25:07", false), read(3, "00:25:10", false)})
        late.take({each});
    timekeeper_->giveDorsal(timekeeper_->arrivals().at(timekeeper_->arrivals().size() - 4).numEntrada, 1);
    EXPECT_EQ(storedOf(3, "temps"), "00:25:05");
}

TEST_F(TrialWithChips, AKeyedFinishOutlivesABibThatWasKeyedByMistakeHoweverLateThatIsPutRight)
{
    makeRace(3);
    begin();
    ChipTimes(*trial_, *timekeeper_, false).take({read(2, "00:20:02", false)});
    finish(2, "00:20:01");
    ChipTimes(*trial_, *timekeeper_, false).take({read(2, "00:30:00", false)}); // on his way to the car
    finish(2, "00:31:00");
    open();
    timekeeper_->giveDorsal(timekeeper_->arrivals().back().numEntrada, 1);
    EXPECT_EQ(storedOf(2, "tempsArribada"), "00:20:01:000");
}

TEST_F(TrialWithChips, AStartThatWasASlipChangesNoTimeOnTheWayForGood)
{
    makeRace(3);
    begin();
    timekeeper_->choosePoint(1);
    ChipTimes chips(*trial_, *timekeeper_, false);
    chips.take({read(2, "00:10:00", false)});
    corregeixTemps(*trial_, *trial_->starting(2), at("00:12:00"), {});
    chips.take({read(2, "00:20:00", false)}); // on the way back
    timekeeper_->choosePoint(0);
    corregeixTemps(*trial_, *trial_->starting(2), at("00:01:00"), {});
    EXPECT_EQ(storedOf(2, "tempsInter1,totalInter1"), "00:10:00:000|00:09:00:000");
}

TEST_F(TrialWithChips, AReadIsForgottenWithTheRunThatIsMadeAnew)
{
    makeDownhill(3);
    begin();
    ChipTimes(*trial_, *timekeeper_, false).take({read(3, "00:02:45", false)});
    const auto areKnown = [this] { return !trial_->starting(3)->chipReads.empty(); };
    enterSecondSeries(*trial_, {}, SecondRun::anew);
    EXPECT_TRUE(areKnown());
    race_->store({}, [this](platform::Transaction& transaction) {
        racedata::removeArrivals(transaction, *race_, racedata::pointsWithArrivals());
    });
    open();
    EXPECT_FALSE(areKnown());
}

TEST_F(TrialWithChips, TakesStartTimesFromAFileThatGrows)
{
    beginWithClock();
    finish(3, "00:20:00");
    StartTimesFile file(fileWith({"3,00:00:30:000", "3,00:01:00:000", "77,00:09:00:000"}), *trial_);
    const auto first = file.apply(*trial_);
    ASSERT_TRUE(first);
    EXPECT_EQ(first->count, 1);
    EXPECT_EQ(first->leftOut, (QStringList{"3 00:01:00:000", "77 00:09:00:000"}));
    EXPECT_EQ(storedOf(3, "tempsSortida,sortit1,temps"), "00:00:30:000|S|00:19:30");

    EXPECT_FALSE(file.apply(*trial_));
    platform::writeBytes(race_->file("order.txt"),
        "\xEF\xBB\xBF" // an editor's mark
        "3,00:00:30:000\r\n3,00:01:00:000\r\n77,00:09:00:000\r\n2,00:02:00");
    EXPECT_FALSE(file.apply(*trial_)); // the last one is still being written
    fileWith({"3,00:00:30:000", "3,00:01:00:000", "77,00:09:00:000", "2,00:02:00:50"});
    EXPECT_EQ(file.apply(*trial_)->count, 1);
    EXPECT_EQ(stored("dorsal,tempsSortida", "master WHERE dorsal>1 ORDER BY dorsal"), "2|00:02:00:500 3|00:00:30:000");

    const auto odd
        = StartTimesFile(fileWith({"5;00:01:00", "", "3", "2,00:09:00:000", "1,00:03:30:000"}), *trial_).apply(*trial_);
    EXPECT_EQ(odd->count, 1) << "a line that is wrong does not hide the next ones";
    EXPECT_EQ(odd->leftOut, (QStringList{"5;00:01:00", "3"}));
    EXPECT_EQ(odd->remark, text::startsBehindSeen.with("2 00:09:00:000"));
    EXPECT_EQ(stored("dorsal,tempsSortida"), "1|00:03:30:000 2|00:02:00:500 3|00:00:30:000")
        << "who has started keeps his time when a file is chosen again";
}

TEST_F(TrialWithChips, TheStartListFollowsAFileThatHasTheStartsOfAll)
{
    beginWithClock();
    StartTimesFile file(fileWith({"1,00:01:00", "3,00:05:00"}), *trial_);
    file.apply(*trial_);
    EXPECT_EQ(stored("dorsal,orden"), "1|3 2|2 3|1") << "the start of 2 was only planned";
    fileWith({"1,00:01:00", "3,00:05:00", "2,00:03:00"});
    file.apply(*trial_);
    EXPECT_EQ(stored("dorsal,orden"), "1|1 2|2 3|3");
}

TEST_F(TrialWithChips, WhoHasWithdrawnKeepsNoStartListFromFollowingTheFile)
{
    beginWithClock();
    StartTimesFile file(fileWith({"1,00:01:00", "3,00:05:00"}), *trial_);
    file.apply(*trial_);
    sql("UPDATE master SET retirat='R' WHERE dorsal=2");
    file.apply(*trial_);
    EXPECT_EQ(stored("dorsal,orden"), "1|2 2|1 3|3");
}

TEST_F(TrialWithChips, AStartBehindTheArrivalOfItsBibTakesNoResultAway)
{
    beginWithClock();
    finish(3, "00:20:00"); // a slip
    StartTimesFile file(fileWith({"3,00:25:00:000", "2,00:01:02:000"}), *trial_);
    const auto applied = file.apply(*trial_);
    EXPECT_EQ(applied->count, 1);
    EXPECT_EQ(applied->remark, text::startsWouldTakeTimes.with("3 00:25:00:000"));
    EXPECT_EQ(storedOf(3, "tempsSortida,sortit1,temps"), "00:00:00:000||00:20:00");
    EXPECT_FALSE(file.apply(*trial_));
    fileWith({"3,00:25:00:000", "2,00:01:02:000", "1,00:02:02:000"});
    EXPECT_EQ(file.apply(*trial_)->remark, "") << "told once";

    finish(3, "00:45:00");
    EXPECT_EQ(file.apply(*trial_)->count, 1);
    EXPECT_EQ(storedOf(3, "tempsSortida,sortit1,temps"), "00:25:00:000|S|00:20:00");
}

TEST_F(TrialWithChips, StartsThatCouldNotBeStoredAreGivenAtTheNextReading)
{
    beginWithClock();
    StartTimesFile file(fileWith({"2,00:01:01:000", "1,00:02:01:000"}), *trial_);
    file.apply(*trial_);
    fileWith({"2,00:01:31:000", "3,00:02:01:000"});
    sql("CREATE TRIGGER refuse BEFORE UPDATE ON master BEGIN SELECT raise(ABORT,'refused'); END");
    EXPECT_THROW(file.apply(*trial_), platform::Failure);
    sql("DROP TRIGGER refuse");
    EXPECT_EQ(file.apply(*trial_)->count, 2);
    EXPECT_EQ(stored("dorsal,tempsSortida,sortit1"), "1|00:02:00:000| 2|00:01:31:000|S 3|00:02:01:000|S");
}

TEST_F(TrialWithChips, WhoHasArrivedKeepsTheStartThatAFileGaveHimButNotAPlannedOne)
{
    makeRace(4);
    begin();
    StartTimesFile file(fileWith({"4,00:00:01", "3,00:01:01"}), *trial_);
    file.apply(*trial_);
    finish(4, "00:20:00");
    finish(2, "00:21:00");
    const auto starts = [this] { return stored("dorsal,tempsSortida", "master ORDER BY dorsal"); };
    fileWith({"4,00:00:31", "3,00:01:01", "2,00:02:05", "1,00:03:05"});
    const auto followed = file.apply(*trial_);
    EXPECT_EQ(followed->count, 2);
    EXPECT_EQ(followed->remark, text::startsOfArrived.with("4 00:00:31"));
    EXPECT_EQ(starts(), "1|00:03:05:000 2|00:02:05:000 3|00:01:01:000 4|00:00:01:000");
    EXPECT_FALSE(file.apply(*trial_)) << "told once";

    fileWith({"4,00:00:31", "3,00:01:01", "1,00:02:05", "5,00:03:05"}); // 1 had been taken for 2
    EXPECT_EQ(file.apply(*trial_)->remark, text::startsOfArrived.with(2));
    EXPECT_EQ(starts(), "1|00:02:05:000 2|00:02:05:000 3|00:01:01:000 4|00:00:01:000");
}

TEST_F(TrialWithChips, AStartCountsThoughItsRiderIsBackBeforeTheFileIsReadAgain)
{
    for (const double km : {0.3, 0.0, 0.8}) { // nobody has typed them, or too many
        SCOPED_TRACE(km);
        beginWithClock(km);
        sql("UPDATE master SET tempsSortida='' WHERE dorsal=1"); // registered late
        StartTimesFile file(fileWith({"3,00:00:01"}), *trial_);
        file.apply(*trial_);
        finish(2, "00:01:42");
        finish(1, "00:05:11");
        fileWith({"3,00:00:01", "2,00:01:11", "1,00:04:04"});
        EXPECT_EQ(file.apply(*trial_)->remark, "");
        EXPECT_EQ(stored("dorsal,temps", "master WHERE dorsal<3 ORDER BY dorsal"), "1|00:01:07 2|00:00:31");
    }
}

TEST_F(TrialWithChips, AFinishThatStandsAmongTheStartsOfAFileMakesNobodyWinUnnoticed)
{
    for (const char* stopwatch : {"00:20:10", "00:20:08", "00:20:12"}) {
        SCOPED_TRACE(stopwatch);
        beginWithClock();
        StartTimesFile file(fileWith({"3,00:00:01"}), *trial_);
        file.apply(*trial_);
        finish(2, "00:20:10"); // nobody had timed his start
        const QString line = QString("2,%1").arg(stopwatch);
        fileWith({"3,00:00:01", line});
        const QString kept = text::startsWouldTakeTimes.with(QString(line).replace(u',', u' '));
        EXPECT_EQ(file.apply(*trial_)->remark, kept);
        EXPECT_EQ(StartTimesFile(race_->file("order.txt"), *trial_).apply(*trial_)->remark, kept);
        EXPECT_EQ(storedOf(2, "tempsSortida,temps"), "00:01:00:000|00:19:10");
    }

    beginWithClock();
    StartTimesFile(fileWith({"3,00:00:01", "2,00:20:10"}), *trial_).apply(*trial_);
    EXPECT_EQ(finish(2, "00:20:11").remark, text::arrivalBehindStart.with(2, "00:20:10:00"));
    EXPECT_EQ(finish(3, "00:20:31").remark, "");
}

TEST_F(TrialWithChips, AChipThatWasReadAtTheDepartureGivesWayToTheStartOfAFile)
{
    beginWithClock(0);
    ChipTimes(*trial_, *timekeeper_, false).take({read(2, "00:04:01", false)});
    EXPECT_EQ(storedOf(2, "temps"), "00:03:01") << "he was to leave at 00:01:00";
    StartTimesFile(fileWith({"2,00:04:00"}), *trial_).apply(*trial_);
    EXPECT_EQ(storedOf(2, "tempsSortida,temps"), "00:04:00:000|");
}

TEST_F(TrialWithChips, AFileOfStartsIsFollowedOnWhenSomeOfThemArePutRight)
{
    const struct {
        const char* name;
        QStringList before, after;
        const char* starts;
    } cases[] = {
        {"4 did not start", {"5,00:00:01", "4,00:01:04"}, {"5,00:00:01", "3,00:02:07"},
            "3|00:02:07:000 4|00:01:00:000 5|00:00:01:000"},
        {"it was 3, and a little later", {"5,00:00:01", "4,00:01:04"}, {"5,00:00:01", "3,00:01:06"},
            "3|00:01:06:000 4|00:01:00:000 5|00:00:01:000"},
        {"the only one", {"5,00:00:01"}, {"5,00:00:02"}, "3|00:02:00:000 4|00:01:00:000 5|00:00:02:000"},
    };
    for (const auto& [name, before, after, starts] : cases) {
        SCOPED_TRACE(name);
        makeRace(5);
        begin();
        StartTimesFile file(fileWith(before), *trial_);
        file.apply(*trial_);
        fileWith(after);
        EXPECT_FALSE(file.apply(*trial_)->isOfAnotherRun);
        EXPECT_EQ(stored("dorsal,tempsSortida", "master WHERE dorsal>2 ORDER BY dorsal"), starts);
    }
}

TEST_F(TrialWithChips, AFileOfStartsThatHasTheTimesOfTheFinishByNowChangesNothing)
{
    const struct {
        const char* name;
        QStringList lines;
    } cases[] = {
        {"the first who comes in", {"3,00:20:01"}},
        {"in another order", {"3,00:20:01", "4,00:20:31"}},
        {"all", {"4,00:20:31", "3,00:20:01", "2,00:22:00", "1,00:24:00"}},
    };
    makeRace(4);
    begin();
    const QStringList ofStart = {"4,00:00:01", "3,00:01:01", "2,00:02:01"};
    StartTimesFile file(fileWith(ofStart), *trial_);
    file.apply(*trial_);
    finish(3, "00:20:00");
    finish(4, "00:20:30");
    const QString starts = stored("dorsal,tempsSortida,sortit1,temps");
    for (const auto& [name, lines] : cases) {
        SCOPED_TRACE(name);
        fileWith(lines);
        EXPECT_TRUE(file.apply(*trial_)->isOfAnotherRun);
        EXPECT_FALSE(StartTimesFile(race_->file("order.txt"), *trial_).apply(*trial_)->isOfAnotherRun);
        EXPECT_EQ(stored("dorsal,tempsSortida,sortit1,temps", "master WHERE dorsal>1 ORDER BY dorsal"),
            starts.section(' ', 1));
    }
}

TEST_F(TrialWithChips, AFileOfStartsStaysWithTheRaceThatItWasChosenFor)
{
    makeRace(4, Type::contrarrellotgeIndividual, [](auto& record) { record.categoriesRepetides = "S"; });
    sql("UPDATE master SET numCursa=CASE WHEN dorsal>2 THEN 2 ELSE 1 END");
    begin();
    sql("UPDATE master SET dorsal=dorsal-2 WHERE dorsal>2");
    trial_->chooseRace(2);
    StartTimesFile file(fileWith({"2,00:00:01:000"}), *trial_);
    file.apply(*trial_);
    trial_->chooseRace(1);
    fileWith({"2,00:00:01:000", "1,00:01:01:000"});
    EXPECT_EQ(file.apply(*trial_)->count, 1);
    EXPECT_EQ(stored("numCursa,dorsal,tempsSortida", "master WHERE sortit1='S' ORDER BY dorsal"),
        "2|1|00:01:01:000 2|2|00:00:01:000");
}

TEST_F(TrialWithChips, AStartThatAnOfficialHasTakenBackIsNotGivenAgain)
{
    beginWithClock();
    for (const bool isChosenAgain : {false, true}) {
        SCOPED_TRACE(isChosenAgain);
        fileWith({"2,00:01:01:000"});
        StartTimesFile file(race_->file("order.txt"), *trial_);
        file.apply(*trial_);
        if (isChosenAgain) {
            file = StartTimesFile(race_->file("order.txt"), *trial_);
            file.apply(*trial_);
        }
        moveInStartList(*trial_, trial_->starting(2)->id, 0); // he starts again
        fileWith({"2,00:01:01:000", "1,00:02:01:000"});
        file.apply(*trial_);
        EXPECT_EQ(storedOf(2, "tempsSortida,sortit1"), "|");
    }
}

TEST_F(TrialWithChips, AFileWithTheHoursOfTheStartsIsToldOnceWhereStartsCountFromZero)
{
    beginWithClock();
    StartTimesFile file(fileWith({}), *trial_);
    EXPECT_EQ(file.apply(*trial_)->remark, "") << "nobody has started";
    fileWith({"3,10:00:00"});
    EXPECT_EQ(file.apply(*trial_)->remark, text::startsReadHour);
    fileWith({"3,10:00:00", "2,10:01:00"});
    EXPECT_EQ(file.apply(*trial_)->remark, "");
}

TEST_F(TrialWithChips, AFileOfStartsFromZeroIsToldOnceWhereTheClockReadsTheHour)
{
    makeRace(3);
    begin();
    desaDadesCRI(*trial_, {at("10:00:00"), at("00:01:00"), {}, 0, true, at("10:00:00")});
    recalculaTempsSortida(*trial_);
    StartTimesFile file(fileWith({"3,09:59:58"}), *trial_);
    EXPECT_EQ(file.apply(*trial_)->remark, "") << "he left a moment early";
    fileWith({"3,09:59:58", "2,00:01:00"});
    EXPECT_EQ(file.apply(*trial_)->remark, text::startsCountFromZero.with("10:00:00"));
    fileWith({"3,09:59:58", "2,00:01:00", "1,00:02:00"});
    EXPECT_EQ(file.apply(*trial_)->remark, "");

    corregeixTemps(*trial_, *trial_->starting(2), at("10:01:00"), {});
    corregeixTemps(*trial_, *trial_->starting(1), at("10:02:00"), {});
    fileWith({"3,00:00:02", "2,00:01:00", "1,00:02:00"});
    EXPECT_EQ(file.apply(*trial_)->remark, text::startsCountFromZero.with("10:00:00"))
        << "the others have been put right";
}

TEST_F(TrialWithChips, TakesTheFirstStartTimeOfAFileThatAnEditorHasMarkedToo)
{
    beginWithClock();
    platform::writeBytes(race_->file("order.txt"),
        "\xEF\xBB\xBF"
        "1,00:03:30:000\r\n");
    EXPECT_EQ(StartTimesFile(race_->file("order.txt"), *trial_).apply(*trial_)->count, 1);
}

TEST_F(TrialWithChips, FollowsBibsAndTimesThatArePutRightInTheFileOfStartTimes)
{
    beginWithClock();
    const auto starts = [this] { return stored("dorsal,tempsSortida,sortit1"); };
    const QString drawn = stored("dorsal,tempsSortida", "master WHERE dorsal=1").mid(2);
    StartTimesFile file(fileWith({"1,00:00:31:000", "2,00:01:01:000", "2,00:01:31:000"}), *trial_);
    EXPECT_EQ(file.apply(*trial_)->count, 2);

    // It was 3 who left first, and 2 who left last.
    fileWith({"3,00:00:31:000", "1,00:01:01:000", "2,00:01:31:000"});
    EXPECT_EQ(file.apply(*trial_)->leftOut, QStringList());
    EXPECT_EQ(starts(), "1|00:01:01:000|S 2|00:01:31:000|S 3|00:00:31:000|S");

    fileWith({"3,00:00:31:000", "4,00:01:01:000", "2,00:01:31:000"});
    file.apply(*trial_);
    EXPECT_EQ(starts(), "1|" + drawn + "| 2|00:01:31:000|S 3|00:00:31:000|S") << "1 is still to start";

    fileWith({"3,00:00:31:000"});
    file.apply(*trial_);
    EXPECT_EQ(starts(), "1|" + drawn + "| 2|00:01:31:000|S 3|00:00:31:000|S") << "the file is being written again";
}

}
