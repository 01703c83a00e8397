#include "mtb/classification/classification_fixture.h"
#include "mtb/classification/doubtful_passes.h"
#include "mtb/classification/lap_results.h"
#include "mtb/passes/corrections.h"
#include "mtb/passes/naming.h"
#include "mtb/passes/pass_list.h"
#include "mtb/race/rider_changes.h"
#include "mtb/texts.h"
#include "results/texts.h"

namespace mtb {

TEST_F(LapClassification, WithASingleEntryTheRaceEndsWithTheLeadersLastLap)
{
    start(5, oneGroup(3));
    set(&LapOptions::singleEntry, true);
    ride("1@10:00 1@10:03 2@11:00 4@16:00 1@20:00");
    EXPECT_EQ(listed(), "1:1 2:2 3:4") << "as the race stands";
    EXPECT_EQ(std::pair(stored(1).voltes, stored(2).voltes), std::pair(0, 1));
    ride("2@22:00 5@29:00 1@30:00 4@32:00 2@33:00");
    EXPECT_EQ(passesOnDisk(1)[1], "1 10:03 ENTRADO");
    EXPECT_EQ(race_->leader().lastLap, at("10:00"));
    EXPECT_EQ(listed(), "1:1 2:2 3:4");
    EXPECT_EQ(classification_->standings().title, text::classificacioGeneral);
    EXPECT_EQ(stored(4).voltes, 1);
}

TEST_F(LapClassification, WithASingleEntryAWrongBibEndsNobodyElsesRaceAndIsSeen)
{
    start(4, oneGroup(3));
    set(&LapOptions::singleEntry, true);
    ride("1@10:00 2@10:01 3@10:02 4@10:03 1@15:00"); // the last one was nobody's
    ride("1@20:00 2@20:01 3@20:02 4@20:03 1@30:00 2@30:01 3@30:02");
    EXPECT_EQ(race_->leader().laps, 3);
    EXPECT_EQ(listed(), "1:1 2:2 3:3 4:4");
    EXPECT_EQ(std::pair(stored(2).tempsTotal, stored(2).voltes), std::pair(QString("00:30:01"), 0));
    EXPECT_EQ(platform::readLines(event_->file("voltes negatives.dat")), QStringList(" 1  3 -1 "));
    EXPECT_TRUE(isPassTooMany(*race_, {1, 10}));

    esborraEntrada(*race_, {1, 5});
    EXPECT_FALSE(isPassTooMany(*race_, {1, 9}));
    EXPECT_EQ(listed(), "1:1 2:2 3:3") << "4 is on his last lap again";
    EXPECT_EQ(stored(1).tempsTotal, "00:30:00");
}

TEST_F(LapClassification, WithASingleEntryADisqualifiedWinnerHasEndedTheRaceButNotWhoHangsAboutTheMat)
{
    const struct {
        const char* name;
        const char* story;
        const char* listed;
    } cases[] = {
        {"disqualified", "1@10:00 2@10:10 3@14:10 1@20:00 2@20:20 1@30:00 3@30:30 2@31:00", "1:2 2:3"},
        {"given up", "1@10:00 2@10:10 1@12:30 3@14:10 1@15:00 2@20:20 3@29:30 2@31:00", "1:2"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        start(3, oneGroup(3));
        set(&LapOptions::singleEntry, true);
        ride(c.story);
        retiraCorredor(*race_, 1);
        EXPECT_EQ(listed(), c.listed);
    }
}

TEST_F(LapClassification, WhomTheWinnerOfAnotherGroupHasLappedRidesOnToHisOwnFinish)
{
    racedata::LapSetup setup = twoGroups();
    setup.groups = {{2, 10, 0, {{"ELITE"}}}, {2, 10, 2, {{"SUB23", 2}, {"SUB21", 2}}}};
    for (const bool singleEntry : {false, true}) {
        SCOPED_TRACE(singleEntry);
        start(3, setup);
        set(&LapOptions::singleEntry, singleEntry);
        ride(singleEntry ? "1@05:00 1@10:00" : "1@05:00 | 1@10:00");
        ride("2@11:00 3@11:30 3@11:40");
        EXPECT_EQ(listed({Kind::notPassed}), "2 3");
        ride("3@19:00 2@20:00");
        EXPECT_EQ(listed({Kind::notPassed}), "");
        EXPECT_EQ(listed({Kind::group, 2}), "1:3 2:2");
        EXPECT_EQ(std::pair(stored(3).voltes, stored(3).tempsTotal), std::pair(0, QString("00:17:00")));
        std::vector<Rider> riders = race_->field().riders();
        tempsParcials(riders, riddenLaps(*race_), race_->timed(), race_->options());
        EXPECT_EQ(riders[2].tempsTotals, "00:09:30-00:07:30-");
    }

    start(3, setup);
    ride("1@05:00 | 1@10:00 2@11:00 2@19:00 3@19:30 3@28:00");
    EXPECT_EQ(listed({Kind::group, 2}), "1:2 2:3");
    EXPECT_EQ(std::pair(stored(3).voltes, stored(3).tempsTotal), std::pair(1, QString("00:17:30")))
        << "his race has ended behind his own winner";
    EXPECT_TRUE(countsAsLap(*race_, {2, 3}));
    EXPECT_FALSE(countsAsLap(*race_, {2, 5}));

    setup.groups = {{2, 10, 0, {{"ELITE"}, {"SUB23"}}}, {2, 10, 0, {{"SUB21"}}}};
    start(3, setup);
    ride("3@09:00 2@12:00 | 3@18:00 1@19:00 1@27:30 2@28:00");
    EXPECT_EQ(listed({Kind::group, 1}), "1:1 2:2") << "a puncture in his first lap makes the second no shorter";
}

TEST_F(LapClassification, WhoHasEndedALapInTheListBeforeHasPassedAndHisRowSaysSo)
{
    for (const int laps : {3, 4}) {
        SCOPED_TRACE(laps);
        start(4, oneGroup(laps));
        ride("1@10:00 2@10:05 3@10:10 4@10:15 | 1@20:00 2@20:05 3@20:10 3@20:12 4@20:15 1@30:00 | 2@30:05");
        EXPECT_EQ(listed(), laps == 3 ? "1:1 2:2" : "1:1 2:2 3:3 4:4");
        EXPECT_EQ(listed({Kind::notPassed}), "3 4");
        QStringList repeated;
        for (const PassRow& row : omplirPassosVolta(*race_, 2))
            if (row.isMarked())
                repeated << QString("%1 %2 %3").arg(row.pass.Dorsal).arg(row.furtherLap).arg(row.pass.Nom);
        EXPECT_EQ(repeated, QStringList({"3 0 ENTRADO lugar 3", "1 3 Vidal,Oriol"}));
    }
}

TEST_F(LapClassification, WhoWasTypedForAnotherAndOpensNoLapHasNotRiddenIt)
{
    const struct {
        const char* name;
        const char* story; ///< 1 is typed once too often at its end
        const char* finish;
        const char* time;
    } cases[] = {
        {"laps of ten minutes", "2@10:00 1@10:01 3@10:02 4@10:03 | 2@20:00 1@20:01 3@20:02 4@20:03 1@28:00",
            "| 2@30:00 3@30:01 1@30:03 4@30:04", "00:30:03"},
        {"behind a short first lap", "2@01:00 1@01:01 3@01:02 4@01:03 | 2@05:00 1@05:01 3@05:02 4@05:03 1@09:23",
            "| 2@09:55 3@09:56 1@09:58 4@09:59", "00:09:58"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        start(4, oneGroup(3));
        ride(c.story);
        EXPECT_EQ(listed(), "1:2 2:1 3:3 4:4");
        EXPECT_EQ(omplirPassosVolta(*race_, 2).back().pass.Nom, "ENTRADO lugar 2");
        ride(c.finish);
        EXPECT_EQ(listed(), "1:2 2:3 3:1 4:4");
        EXPECT_EQ(stored(1).tempsTotal, c.time);
    }
}

TEST_F(LapClassification, WhoWasTypedForALappedRiderBeforeTheLastLapHasNotWonTheRace)
{
    for (const bool hasShortFirstLap : {false, true}) {
        SCOPED_TRACE(hasShortFirstLap);
        start(4, oneGroup(3));
        ride(hasShortFirstLap ? "1@02:00 2@02:05 3@02:10 4@03:00 |" : "1@10:00 2@10:05 3@10:10 4@13:00 |");
        ride("1@20:00 2@20:05 3@20:10 2@27:30"); // it was 4
        ride("| 1@30:00 3@30:10");
        EXPECT_EQ(listed(), "1:1 2:3");
        ride("4@38:00 2@38:01");
        EXPECT_EQ(listed(), "1:1 2:3 3:2 4:4") << "he has changed a tyre";
        EXPECT_EQ(stored(2).tempsTotal, "00:38:01");

        setBib(*race_, {2, 4}, 4);
        EXPECT_EQ(listed(), "1:1 2:3 3:4 4:2");
    }
}

TEST_F(LapClassification, WhoWasTypedForAnotherShortlyBeforeHisOwnPassHasNoFurtherLapThoughAListWasOpenedBetween)
{
    start(5, oneGroup(3));
    ride("1@10:00 2@10:05 3@10:10 5@13:30 4@15:30 | 1@20:00 2@20:05 3@20:10 4@27:30"); // it was 5
    ride("| 1@30:00 2@30:05 4@31:00 3@31:10");
    EXPECT_EQ(listed(), "1:1 2:2 3:3");
    setBib(*race_, {2, 4}, 5);
    EXPECT_EQ(listed(), "1:1 2:2 3:3 4:4");
    EXPECT_EQ(std::pair(stored(4).voltesG, stored(4).tempsTotal), std::pair(2, QString("00:31:00")));
}

TEST_F(LapClassification, WhoRidesOnBeforeTheNextListIsOpenedLosesNoLap)
{
    const struct {
        const char* name;
        int laps;
        const char* story;
        const char* listed;
    } cases[] = {
        {"behind a long first lap", 2, "1@10:00 2@10:10 3@10:20 4@10:30 5@10:40 1@17:55 | 2@18:15", "1:1 2:2"},
        {"and the list holds two laps", 3,
            "1@10:00 2@10:10 3@10:20 4@10:30 1@20:00 2@20:10 3@20:20 4@20:30 | 1@30:00 | 2@30:10 3@30:20 4@30:30",
            "1:1 2:2 3:3 4:4"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        start(5, oneGroup(c.laps));
        ride(c.story);
        EXPECT_EQ(listed(), c.listed);
    }
}

TEST_F(LapClassification, WhereTheFieldPassesAgainALapHasBegunThoughNobodyOpensIt)
{
    start(4, oneGroup(2));
    ride("1@10:00 2@10:05 3@10:10 4@10:15 2@20:00 1@20:05");
    EXPECT_EQ(listed(), "1:1 2:2 3:3 4:4");
    ride("3@20:10 4@20:15");
    EXPECT_EQ(listed(), "1:2 2:1 3:3 4:4");
}

TEST_F(LapClassification, ACategoryThatStartsALapLaterThanOthersOfItsGroupRidesAllItsLaps)
{
    racedata::LapSetup setup = oneGroup(2);
    setup.start = racedata::StartType::byCategories;
    setup.groups[0].categories = {{"ELITE"}, {"SUB23", 12}, {"SUB21", 12}};
    for (const bool singleEntry : {false, true}) {
        SCOPED_TRACE(singleEntry);
        start(3, setup);
        set(&LapOptions::singleEntry, singleEntry);
        ride(singleEntry ? "1@10:00 1@20:00" : "1@10:00 | 1@20:00");
        ride("2@22:00 3@22:10 2@32:00 3@32:10");
        EXPECT_EQ(listed(), "1:1 2:2 3:3");
        EXPECT_EQ(std::pair(stored(3).voltes, stored(3).tempsTotal), std::pair(0, QString("00:20:10")));
    }
}

TEST_F(LapClassification, WhoCrossesBehindAnEarlierStartersFinishRidesOnToHisOwn)
{
    racedata::LapSetup setup = oneGroup(2);
    setup.start = racedata::StartType::byCategories;
    setup.groups[0].categories = {{"ELITE"}, {"SUB23", 1}, {"SUB21", 1}};
    start(3, setup);
    ride("1@10:00 2@19:55 | 1@20:00 3@20:05 3@38:00 2@39:00");
    EXPECT_EQ(listed(), "1:1 2:3 3:2");
    EXPECT_EQ(stored(3).voltes, 0);
}

TEST_F(LapClassification, WhoPassesTwiceInAListHasRiddenAnotherLapIfItIsAsLongAsOne)
{
    racedata::LapSetup setup = twoGroups();
    setup.groups = {{4, 20, 0, {{"ELITE"}}}, {3, 15, 12, {{"SUB23", 12}, {"SUB21", 12}}}};
    const struct {
        const char* name;
        const char* story;
        const char* times; ///< of bibs 2 and 3
    } cases[] = {
        {"faster than the leader of the other group",
            "1@10:00 | 1@20:00 2@20:30 3@20:42 2@28:30 | 1@30:00 3@30:30 2@36:30 | 1@40:00 3@40:30",
            "0 00:24:30, 0 00:28:30"},
        {"entered again once the lap was opened",
            "1@10:00 2@20:30 3@20:42 2@28:50 | 2@29:00 1@30:00 3@30:30 | 2@36:50 3@40:30 | 1@41:00",
            "0 00:24:50, 0 00:28:30"},
        {"typed for another rider", "1@10:00 2@20:30 3@20:42 2@25:00 | 2@28:30 3@30:30 | 2@36:50 3@40:30 | 1@41:00",
            "0 00:24:50, 0 00:28:30"},
    };
    for (const bool withoutTimes : {false, true})
        for (const auto& c : cases) {
            SCOPED_TRACE(c.name);
            start(3, setup);
            set(&LapOptions::withoutTimes, withoutTimes);
            ride(c.story);
            EXPECT_EQ(listed({Kind::group, 2}), "1:2 2:3");
            if (!withoutTimes)
                EXPECT_EQ(QString("%1 %2, %3 %4")
                              .arg(stored(2).voltes)
                              .arg(stored(2).tempsTotal)
                              .arg(stored(3).voltes)
                              .arg(stored(3).tempsTotal),
                    c.times);
        }
}

TEST_F(LapClassification, OfRidersWhoStartOneByOneTheFirstToArriveEndsNobodyElsesRace)
{
    racedata::LapSetup setup = oneGroup(2);
    setup.start = racedata::StartType::individual;
    start(2, setup);
    run("UPDATE master SET difTemps='0:11:00' WHERE dorsal=2");
    race_->catchUp();
    ride("1@10:00 | 1@20:00 2@21:00 2@30:00");
    EXPECT_EQ(listed(), "1:2 2:1");
    EXPECT_EQ(std::pair(stored(2).voltes, stored(2).tempsTotal), std::pair(0, QString("00:19:00")));
}

TEST_F(LapClassification, ABibThatIsRegisteredAfterItWasReadTwiceHasRiddenOneLap)
{
    start(2, oneGroup(2));
    ride("50@10:00 50@10:04 1@10:10 | 1@20:00 50@20:10");
    run("INSERT INTO master (dorsal,nom,cognom1,categoria,retirat) VALUES (50,'Anna','Prat','ELITE','A')");
    EXPECT_EQ(listed(), "1:1 2:50");
    EXPECT_EQ(stored(50).tempsTotal, "00:20:10");
}

TEST_F(LapClassification, ABibThatIsTypedTwiceHasRiddenOneLapThoughTheClockWasStartedAsTheFirstLapEnded)
{
    start(3, oneGroup(2));
    set(&LapOptions::tempsMinimVolta, common::RaceTime());
    ride("1@00:02 2@00:04 2@00:08 3@00:09 | 1@05:00 2@05:05 3@05:10");
    EXPECT_EQ(listed(), "1:1 2:2 3:3");
}

TEST_F(LapClassification, OneCrossingIsOneLapThoughItIsReadOnBothSidesOfAChangeOfLap)
{
    for (const bool withoutTimes : {false, true}) {
        SCOPED_TRACE(withoutTimes);
        start(3, oneGroup(2));
        set(&LapOptions::withoutTimes, withoutTimes);
        ride("1@10:00 3@10:30 2@20:00 | 1@20:01 2@20:04 3@21:00");
        EXPECT_EQ(listed(), "1:1 2:3 3:2");
        EXPECT_EQ(stored(2).voltes, 1);
        EXPECT_EQ(listed({Kind::notPassed}), "2");
        ride("2@30:00");
        EXPECT_EQ(listed(), "1:1 2:3 3:2");
        EXPECT_EQ(stored(2).voltes, 0);
    }
}

TEST_F(LapClassification, WhoIsLappedInTheMomentOfTheWinnersFinishHasTheLapsThatHeRides)
{
    const struct {
        const char* lastPasses;
        const char* list;
        int laps;
    } cases[] = {
        {"3@29:57 | 1@30:00 2@30:10", "1:1 2:2 3:3", 2}, // ahead of him
        {"3@29:57 | 1@30:00 2@30:10 3@45:00", "1:1 2:2 3:3", 3},
        {"| 1@30:00 3@30:03 2@30:10", "1:1 2:2 3:3", 2}, // or behind
        {"| 1@30:00 3@30:03 2@30:10 3@45:00", "1:1 2:2 3:3", 3},
        {"| 1@30:00 3@30:03 2@30:10 1@40:00 2@40:10 3@45:00", "1:1 2:2 3:3", 3}, // others ride a lap too many
        {"3@29:50 | 1@30:00 2@30:10", "1:1 2:2", 2}, // he has to ride on
        {"| 1@30:00 2@30:10 3@30:12 3@45:00", "1:1 2:2 3:3", 2}, // he need not
    };
    for (const auto& c : cases)
        for (const bool singleEntry : {false, true}) {
            SCOPED_TRACE(std::string(c.lastPasses) + (singleEntry ? ", one list" : ""));
            start(3, oneGroup(3));
            set(&LapOptions::singleEntry, singleEntry);
            QString story = "1@10:00 2@10:10 3@15:00 | 1@20:00 2@20:10 " + QString(c.lastPasses);
            ride(singleEntry ? story.remove(u'|') : story);
            EXPECT_EQ(listed(), c.list);
            EXPECT_EQ(stored(3).voltesG, c.laps);
        }
}

TEST_F(LapClassification, TheRaceEndsForWhoeverCameBehindTheWinnerWhereverHisPassStands)
{
    // The winner was missed, and the official looks for him in the last list.
    start(5, oneGroup(3));
    ride("1@10:00 2@10:10 3@10:20 5@15:00 4@15:05 | 1@20:00 2@20:20 3@20:40 4@29:50 5@30:20 | 2@30:40 3@31:00");
    insertPack(*race_, {3, 1}, {1});
    setTime(*race_, {3, 1}, at("30:00"));
    EXPECT_EQ(listed(), "1:1 2:2 3:3 4:5");

    // A lapped rider was typed late, and gets his time.
    start(4, oneGroup(3));
    ride("1@10:00 2@10:10 4@14:40 3@14:50 | 1@20:00 2@20:10 4@29:20 | 1@30:00 2@30:10 3@30:15");
    setTime(*race_, {3, 3}, at("29:40"));
    EXPECT_EQ(listed(), "1:1 2:2");
    ride("3@44:30 4@44:40");
    EXPECT_EQ(listed(), "1:1 2:2 3:3 4:4");

    // Another one is only put into the lap that he had ended.
    start(4, oneGroup(3));
    ride("1@10:00 2@10:10 3@10:20 4@14:00 | 1@20:00 2@20:10 3@20:20 | 1@30:00 2@30:10 4@30:20 3@30:30");
    moveToPreviousLap(*race_, {3, 3});
    ride("4@42:00");
    EXPECT_EQ(listed(), "1:1 2:2 3:3 4:4");
    EXPECT_EQ(stored(4).voltesG, 3);
}

TEST_F(LapClassification, ATimeTypedWrongOnTheWayTakesNoLap)
{
    start(3, oneGroup(3));
    ride("1@10:00 2@10:10 3@10:20 | 1@20:00 2@20:10 3@20:20 | 1@30:00 2@30:10 3@30:20");
    setTime(*race_, {2, 3}, common::RaceTime::parse(u"01:20:20"));
    EXPECT_EQ(listed(), "1:1 2:2 3:3");
    EXPECT_EQ(stored(3).voltesG, 3);
}

TEST_F(LapClassification, WhoIsTypedBehindHisNextPassHasTheLapOnceHisTimeIsPutRight)
{
    const struct {
        const char* name;
        const char* story;
        const char* time;
        const char* list;
        const char* result; ///< of bib 3
    } cases[] = {
        {"in the last lap",
            "1@10:00 2@10:10 3@10:20 4@10:30 | 1@20:00 2@20:10 4@20:30 | 1@30:00 2@30:10 3@30:20 4@30:30 3@35:05",
            "20:20", "1:1 2:2 3:3 4:4", "3 00:30:20"},
        {"two thirds of a lap behind it",
            "1@10:00 2@10:10 3@10:20 4@10:30 | 1@20:00 2@20:10 4@20:30 | 1@30:00 2@30:10 3@30:20 4@30:30 3@38:05",
            "20:20", "1:1 2:2 3:3 4:4", "3 00:30:20"},
        {"the first one of a lapped rider",
            "1@10:00 2@10:10 4@10:30 | 1@20:00 2@20:10 4@20:30 3@28:40 | 1@30:00 2@30:10 4@30:30 3@43:00 3@45:00",
            "14:20", "1:1 2:2 3:4 4:3", "3 00:43:00"},
        {"the second one of a lapped rider",
            "1@10:00 2@10:10 3@14:00 4@15:00 | 1@20:00 2@20:10 4@30:00 | 1@30:05 2@30:10 4@45:00 3@45:10 3@46:00",
            "28:00", "1:1 2:2 3:4 4:3", "3 00:45:10"},
        {"the leader, who is missing in the last list then",
            "3@10:00 1@10:10 2@10:20 4@10:30 | 1@20:20 2@20:30 4@20:40 3@30:00 | 1@30:10 2@30:20 4@30:30 3@35:05",
            "20:10", "1:3 2:1 3:2 4:4", "3 00:30:00"},
        {"where his other laps were longer",
            "1@15:00 2@15:10 4@15:30 3@15:40 | 1@25:00 2@25:10 4@25:30 | 1@36:00 2@36:10 3@36:20 4@36:30 3@40:05",
            "25:20", "1:1 2:2 3:3 4:4", "3 00:36:20"},
    };
    enum class Moved { no, theLateOne, theOther, beforeItsTimeIsPutRight };
    for (const auto& c : cases)
        for (const Moved moved : {Moved::no, Moved::theLateOne, Moved::theOther, Moved::beforeItsTimeIsPutRight}) {
            SCOPED_TRACE(c.name);
            SCOPED_TRACE(int(moved));
            start(4, oneGroup(3));
            ride(c.story);
            const LapPasses& passes = race_->book().lap(3);
            const int late = int(passes.size()), other = placeOfBib(passes, 3);
            if (moved == Moved::beforeItsTimeIsPutRight) {
                moveToPreviousLap(*race_, {3, late});
                setTime(*race_, {2, int(race_->book().lap(2).size())}, at(c.time));
            } else {
                setTime(*race_, {3, late}, at(c.time));
                if (moved != Moved::no)
                    moveToPreviousLap(*race_, {3, moved == Moved::theLateOne ? late : other});
            }
            EXPECT_EQ(listed(), c.list);
            EXPECT_EQ(QString("%1 %2").arg(stored(3).voltesG).arg(stored(3).tempsTotal), c.result);
            EXPECT_TRUE(doubtfulPasses(*race_).empty());
        }
}

TEST_F(LapClassification, AListOpenedOnceTooOftenCostsNobodyALapThoughTheFirstLapIsShort)
{
    start(3, oneGroup(3));
    ride("1@07:00 2@07:10 3@07:20 | | 1@17:00 2@17:10 3@17:20 1@27:00 2@27:10 3@27:20");
    EXPECT_EQ(listed(), "1:1 2:2 3:3");
    EXPECT_EQ(std::pair(stored(1).voltesG, stored(1).tempsTotal), std::pair(3, QString("00:27:00")));
}

TEST_F(LapClassification, WhoIsFasterThanMostHasTheLapOfHisMissedPassToo)
{
    start(12, oneGroup(2));
    ride("1@12:00 2@12:08 4@15:30 5@15:42 6@15:54 7@16:06 8@16:18 9@16:30 10@16:42 11@16:54 12@17:06 | 1@24:00 2@24:16"
         " 3@24:30 3@24:55 4@31:00 5@31:24 6@31:48 7@32:12 8@32:36 9@33:00 10@33:24 11@33:48 12@34:12");
    setTime(*race_, {2, 4}, at("12:15"));
    EXPECT_EQ(listed(), "1:1 2:2 3:3 4:4 5:5 6:6 7:7 8:8 9:9 10:10 11:11 12:12");
}

TEST_F(LapClassification, AMissedPassBehindAShortLoopFromTheStartIsALapToo)
{
    start(4, oneGroup(4));
    ride("2@01:16 3@01:17 4@01:18 | 1@06:17 2@06:20 3@06:25 4@06:30 | 1@11:20 2@11:25 3@11:30 4@11:35 1@11:50"
         " | 1@16:20 2@16:30 3@16:40 4@16:50");
    setTime(*race_, {3, 5}, at("01:17"));
    EXPECT_EQ(listed(), "1:1 2:2 3:3 4:4");
}

TEST_F(LapClassification, WhoseLastPassIsTypedLateHasNotArrivedWhereHeHadGivenUp)
{
    const struct {
        const char* story;
        const char* time;
    } cases[] = {
        {"1@05:00 2@05:10 3@05:20 4@05:30 | 1@15:00 2@15:10 4@15:30 | 1@25:00 2@25:10 4@25:30 3@30:05", "15:20"},
        {"1@10:00 2@10:10 4@10:30 | 1@20:00 2@20:10 4@20:30 | 1@30:00 2@30:10 4@30:30 3@35:05", "10:20"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.time);
        start(4, oneGroup(3));
        ride(c.story);
        setTime(*race_, {3, 4}, at(c.time));
        EXPECT_EQ(listed(), "1:1 2:2 3:4");
    }
}

TEST_F(LapClassification, AMissingPassCountsByItsTimeThoughItIsPutIntoTheListWithTheNumberOfTheRidersOwnLap)
{
    racedata::LapSetup setup = oneGroup(5);
    setup.start = racedata::StartType::byGroups;
    setup.groups = {{5, 25, 0, {{"ELITE"}, {"SUB23"}}}, {4, 20, 18, {{"SUB21", 18}}}};
    start(6, setup);
    ride("1@10:00 | 1@20:00 3@28:00 6@28:30 | 1@30:00 3@39:00 6@39:40 | 1@40:00 | 1@50:00 3@50:10 6@50:50");
    registration_->enter({6, common::RaceTime::parse(u"01:02:30")}, no);
    const auto missing = va6Insertar(*race_, {4, 1});
    setBib(*race_, *missing, 3);
    setTime(*race_, *missing, common::RaceTime::parse(u"01:01:00"));
    EXPECT_EQ(listed({Kind::group, 2}), "1:3 2:6");
    EXPECT_EQ(std::pair(stored(3).voltesG, stored(3).tempsTotal), std::pair(4, QString("00:43:00")));
}

TEST_F(LapClassification, OfABibThatWasTypedTwiceEitherPassMayGetTheTimeOfTheMissedLap)
{
    for (const int number : {3, 4}) {
        SCOPED_TRACE(number);
        start(3, oneGroup(4));
        ride("1@10:00 2@10:10 3@10:20 | 1@20:00 2@20:10 | 1@30:00 2@30:10 3@30:18 3@30:20");
        setTime(*race_, {3, number}, at("20:20"));
        ride("| 1@40:00 2@40:10 3@40:20");
        EXPECT_EQ(listed(), "1:1 2:2 3:3");
        EXPECT_EQ(std::pair(stored(3).voltesG, stored(3).tempsTotal), std::pair(4, QString("00:40:20")));
    }
}

TEST_F(LapClassification, ALastTimeFarTooEarlyLetsNobodyArriveWhoHasGivenUp)
{
    const Sighting typed{.dorsal = 3, .read = at("30:20")}, stated{.dorsal = 3, .given = at("30:20")};
    for (const Sighting& last : {typed, stated}) {
        start(4, oneGroup(3));
        ride("1@10:00 2@10:10 3@10:20 4@10:30 | 1@20:00 2@20:10 3@20:20 4@20:30 | 1@30:00 2@30:10");
        const auto place = registration_->enter(last, no);
        setTime(*race_, *place, at("03:20"));
        EXPECT_EQ(listed(), "1:3 2:1 3:2");
        EXPECT_FALSE(doubtfulPasses(*race_).empty());
    }
}

TEST_F(LapClassification, WhoRollsBackOverTheMatBehindHisFinishHasRiddenNoFurtherLap)
{
    for (const auto& [shortestLap, readAgain] : {std::pair(120, "1@33:00"), std::pair(0, "1@30:01")}) {
        SCOPED_TRACE(readAgain);
        start(2, oneGroup(3));
        set(&LapOptions::tempsMinimVolta, common::RaceTime::ofSeconds(shortestLap));
        ride("1@10:00 2@10:05 | 2@20:00 | 1@30:00 2@30:05");
        ride(readAgain);
        EXPECT_EQ(listed({Kind::general}), "1:2 2:1");
        EXPECT_EQ(std::pair(stored(1).voltes, stored(1).tempsTotal), std::pair(1, QString("00:30:00")));
    }

    start(2, oneGroup(3));
    set(&LapOptions::singleEntry, true);
    ride("1@10:00 2@18:00 1@20:00 1@30:00 2@36:00 2@40:00 2@54:00");
    EXPECT_EQ(listed({Kind::general}), "1:1 2:2");
    EXPECT_EQ(std::pair(stored(2).voltes, stored(2).tempsTotal), std::pair(1, QString("00:36:00")));

    racedata::LapSetup setup = oneGroup(3);
    setup.start = racedata::StartType::byCategories;
    setup.groups[0].categories = {{"ELITE"}, {"SUB23", 1}, {"SUB21", 1}};
    start(3, setup);
    set(&LapOptions::singleEntry, true);
    ride("1@10:00 2@11:00 3@15:30 1@20:00 2@21:30 1@30:00 3@31:30 2@32:00 3@34:00");
    EXPECT_EQ(listed({Kind::general}), "1:1 2:2 3:3");
    EXPECT_EQ(std::pair(stored(3).voltes, stored(3).tempsTotal), std::pair(1, QString("00:30:30")))
        << "he was stopped behind the first winner";
}

TEST_F(LapClassification, WhoRollsOverTheMatWhileALongerGroupRidesOnHasRiddenNoFurtherLap)
{
    racedata::LapSetup setup;
    setup.groups = {{5, 25, 0, {{"ELITE"}}}, {3, 15, 0, {{"SUB23"}, {"SUB21"}}}};
    start(3, setup);
    ride("1@10:00 2@10:10 3@15:00 | 1@20:00 2@20:10 | 1@30:00 2@30:10 3@30:20 | 1@40:00 3@45:00 | 1@50:00");
    EXPECT_EQ(listed({Kind::group, 2}), "1:2 2:3");
    EXPECT_EQ(std::pair(stored(3).voltes, stored(3).tempsTotal), std::pair(1, QString("00:30:20")));
}

TEST_F(LapClassification, AWrongPassThatHasOpenedALapCostsNobodyAnotherOnceItIsDeleted)
{
    start(3, oneGroup(3));
    ride("1@10:00 2@10:10 3@10:20 | 1@13:00 | 1@20:00 2@20:10 3@20:20 1@24:00 1@30:00 2@30:10 3@30:20");
    EXPECT_EQ(std::pair(isPassTooMany(*race_, {3, 4}), isPassTooMany(*race_, {3, 5})), std::pair(false, true));
    esborraEntrada(*race_, {2, 1});
    EXPECT_EQ(listed(), "1:1 2:2 3:3");
    EXPECT_EQ(std::pair(stored(3).voltes, stored(3).tempsTotal), std::pair(0, QString("00:30:20")));

    start(3, oneGroup(3)); // here nobody was recorded in the second lap
    ride("1@10:00 2@10:10 3@10:20 | | 1@30:00 2@30:10 3@30:20 1@43:00");
    EXPECT_EQ(listed(), "1:1 2:2 3:3");
    EXPECT_EQ(stored(1).tempsTotal, "00:30:00");

    start(2, oneGroup(3)); // and here the clock was started in the second lap
    race_->desactivarRavod();
    for (const int dorsal : {1, 2})
        registration_->enter({dorsal}, no);
    race_->startClock();
    ride("| 1@10:00 2@10:10 1@20:00 2@20:10");
    EXPECT_EQ(listed(), "1:1 2:2");
    EXPECT_EQ(stored(1).tempsTotal, "00:20:00");
}

TEST_F(LapClassification, RidersOfDifferentLapsStandAsTheyHaveCrossedTheLine)
{
    for (const bool withoutTimes : {false, true}) {
        SCOPED_TRACE(withoutTimes);
        start(4, twoGroups());
        run("UPDATE master SET categoria='SUB21' WHERE dorsal=2");
        race_->catchUp();
        set(&LapOptions::withoutTimes, withoutTimes);
        ride("1@10:00 4@10:06 2@14:00 3@14:06 | 1@20:00 4@20:12 2@30:00 | 1@30:00 3@30:00 4@30:12");
        EXPECT_EQ(listed({Kind::group, 2}), "1:2 2:3");
    }

    start(3, oneGroup(2));
    ride("3@04:00 1@05:00 2@05:10 | 2@10:00 1@10:10");
    EXPECT_EQ(listed({Kind::general}), "1:2 2:1");
    EXPECT_EQ(std::pair(stored(2).arribada, stored(1).arribada), std::pair(1, 2))
        << "whoever has stopped before does not count ahead";
}

TEST_F(LapClassification, TheRaceLastsAsLongAsTheGroupWithMostLapsWhicheverItsNumber)
{
    racedata::LapSetup shortFirst = oneGroup(1);
    shortFirst.groups = {{1, 5, 0, {{"SUB21"}}}, {2, 10, 0, {{"ELITE"}, {"SUB23"}}}};
    start(3, shortFirst);
    ride("3@10:00 1@10:05 2@10:10 | 1@20:00 2@20:10");
    EXPECT_EQ(listed(), "1:3 2:1 3:2");
    EXPECT_EQ(std::pair(race_->timed().laps, ridersOf(*event_, "WHERE retirat=''").size()), std::pair(2, size_t(3)));
}

TEST_F(LapClassification, AShortenedRaceIsDecidedInItsNewLastLap)
{
    const struct {
        bool singleEntry;
        const char* story;
    } cases[] = {
        // 3 is lapped, 4 comes last in lap 2 and ends it when the leaders have ridden on.
        {false, "1@10:00 2@10:01 4@10:30 | 2@20:00 1@20:01 3@25:00 | 1@30:00 2@30:01 4@30:10 3@38:00"},
        {true, "1@10:00 2@10:01 4@10:30 2@20:00 1@20:01 3@25:00 1@30:00 2@30:01 4@30:10 3@38:00"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.singleEntry);
        start(4, oneGroup(4));
        set(&LapOptions::singleEntry, c.singleEntry);
        ride(c.story);
        EXPECT_EQ(listed().section(u' ', 0, 1), "1:1 2:2");
        race_->gravasortida(oneGroup(2), race_->timed().setup);
        EXPECT_EQ(listed(), "1:2 2:1 3:4 4:3");
        EXPECT_EQ(std::tuple(stored(1).voltes, stored(1).voltesG, stored(1).tempsTotal),
            std::tuple(0, 2, QString("00:20:01")));
    }
}

TEST_F(LapClassification, AListThatIsOpenedTooLateIsNoLapThatEverybodyLacks)
{
    start(3, oneGroup(4));
    ride("1@10:00 2@10:10 3@10:20 1@20:00 2@20:10 3@20:20 | | 1@30:00 2@30:10 3@30:20 1@40:00 | 2@40:10 3@40:20");
    EXPECT_EQ(listed(), "1:1 2:2 3:3");
}

TEST_F(LapClassification, ABibThatIsTypedAgainWithinSecondsHasRiddenNoLapThoughItOpensOne)
{
    start(4, oneGroup(3));
    set(&LapOptions::canviVoltaAutomatic, true);
    set(&LapOptions::tempsMinimVolta, common::RaceTime()); // children's laps take a minute
    ride("1@00:55 2@01:04 3@01:09 2@01:12 4@01:18 1@01:52 2@02:09 3@02:12 4@02:20 1@02:51 2@03:15 3@03:20 4@03:25");
    EXPECT_EQ(listed(), "1:1 2:2 3:3 4:4");
    EXPECT_EQ(std::pair(stored(1).voltes, stored(2).tempsTotal), std::pair(0, QString("00:03:15")));

    // The list of the last lap is open before anybody else has ridden his first.
    start(4, oneGroup(2));
    set(&LapOptions::canviVoltaAutomatic, true);
    set(&LapOptions::tempsMinimVolta, common::RaceTime());
    ride("1@10:00 1@10:12 2@10:13 3@10:14 4@10:16");
    listed();
    EXPECT_EQ(stored(1).voltesG, 1);
    ride("2@20:00 1@20:10 3@20:20 4@20:30");
    EXPECT_EQ(listed(), "1:2 2:1 3:3 4:4");
    EXPECT_EQ(std::pair(stored(4).voltes, stored(1).tempsTotal), std::pair(0, QString("00:20:10")));

    // Behind a long first lap the leader's second one is none of those.
    start(4, oneGroup(3));
    set(&LapOptions::canviVoltaAutomatic, true);
    set(&LapOptions::tempsMinimVolta, common::RaceTime());
    ride("1@10:00 2@10:05 3@10:10 4@10:15 4@14:00");
    EXPECT_EQ(listed(), "1:4 2:1 3:2 4:3");
}

TEST_F(LapClassification, ALapWhoseListNobodyOpenedMakesTheLastOneOfTheFastestNoRepeatedBib)
{
    start(5, oneGroup(3));
    ride("1@10:00 2@10:20 3@10:40 4@11:00 5@11:30 1@19:50 2@20:20 3@20:50 4@21:20 5@22:30");
    set(&LapOptions::canviVoltaAutomatic, true);
    ride("1@29:40 2@30:20 3@31:00 4@31:40 5@33:30");
    EXPECT_EQ(listed(), "1:1 2:2 3:3 4:4 5:5");
}

TEST_F(LapClassification, WhereAllGroupsAreShortenedTheirLappedRidersKeepTheSameLaps)
{
    const auto groups = [](double longer, double shorter) {
        racedata::LapSetup setup;
        setup.groups = {{longer, 5 * longer, 0, {{"ELITE"}, {"SUB23"}}}, {shorter, 5 * shorter, 0, {{"SUB21"}}}};
        return setup;
    };
    start(9, groups(5, 4));
    ride("1@10:00 3@11:00 6@16:00 9@16:10 | 1@20:00 3@22:00 | 1@30:00 3@33:00 6@34:00 9@34:10");
    ride("| 1@40:00 3@44:00 9@49:30 | 1@50:00 6@51:00");
    race_->gravasortida(groups(4, 3), race_->timed().setup);
    EXPECT_EQ(listed({Kind::group, 2}), "1:3 2:9 3:6");
    EXPECT_EQ(std::pair(stored(9).voltesG, stored(6).voltesG), std::pair(3, 3));
}

TEST_F(LapClassification, OnceARaceByTimeHasTheLapsOfItsWinnerNobodyLosesHisLastOne)
{
    start(3, oneGroup(10));
    set(&LapOptions::canviVoltaAutomatic, true);
    // 2 is lapped early, then faster than the others, and opens lists ahead of the winner.
    ride("1@11:00 3@12:00 1@15:00 2@16:00 3@17:00 1@19:00 2@20:00 3@22:00 2@24:00 1@26:00 3@28:00 2@29:00");
    ride("1@31:00 3@32:00 2@33:00");
    race_->gravasortida(oneGroup(5), race_->timed().setup);
    EXPECT_EQ(listed(), "1:1 2:3 3:2");
    EXPECT_EQ(std::pair(stored(2).voltes, stored(2).tempsTotal), std::pair(0, QString("00:33:00")));
}

TEST_F(LapClassification, ARaceThatGetsMoreLapsThanItHasListsIsDecidedAllTheSame)
{
    start(4, oneGroup(2));
    set(&LapOptions::canviVoltaAutomatic, true);
    ride("1@10:00 2@10:10 3@13:00 4@13:10 1@20:00 2@20:10 3@26:00 4@26:10 1@30:00 2@30:10 4@39:10 1@40:00");
    ride("2@40:10 3@41:00");
    race_->gravasortida(oneGroup(4), race_->timed().setup);
    EXPECT_EQ(listed(), "1:1 2:2 3:3") << "4 is on his way to the finish";
    EXPECT_EQ(std::tuple(stored(1).retirat, stored(1).voltes, stored(3).retirat, stored(3).voltes),
        std::tuple(Status::arrived, 0, Status::arrived, 1));
    set(&LapOptions::classifiesAll, true);
    EXPECT_EQ(listed(), "1:1 2:2 3:4 4:3");
}

}
