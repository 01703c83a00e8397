#include "mtb/classification/classification_fixture.h"
#include "mtb/classification/lap_results.h"
#include "mtb/passes/corrections.h"
#include "mtb/texts.h"

namespace mtb {

TEST_F(LapClassification, LegsAreTheTimesBetweenPasses)
{
    rideTwoGroups();
    std::vector<Rider> riders = race_->field().riders();
    tempsParcials(riders, riddenLaps(*race_), race_->timed(), race_->options());
    EXPECT_EQ(riders[0].tempsTotals, "00:10:00-00:10:05-00:09:55-");
    EXPECT_EQ(riders[2].tempsTotals, "00:11:30-00:11:30-        -");
    EXPECT_EQ(riders[3].tempsTotals, "00:15:00-        -        -");
    EXPECT_EQ(riders[6].tempsTotals, "");
}

TEST_F(LapClassification, InATriathlonLeavingStoresTheLegs)
{
    prepare(3, twoGroups());
    common::Installation::storeSport(installation().folders(), common::Sport::triathlon);
    triathlon_ = common::Installation::open(common::tascor);
    event_ = std::make_shared<common::Race>(*triathlon_, event_->folder());
    open();
    set(&LapOptions::singleEntry, true);
    ride("1@10:00 3@13:00 1@25:00 3@29:30 1@31:00");
    leaveConsole();
    EXPECT_EQ(stored(1).tempsTotals, "00:10:00-00:15:00-00:06:00-");
    EXPECT_EQ(stored(3).tempsTotals, "00:11:00-00:16:30-        -");

    setTime(*race_, {1, 1}, at("11:00"));
    leaveConsole();
    EXPECT_EQ(stored(1).tempsTotals, "00:11:00-00:14:00-00:06:00-") << "though his result is the same";
}

TEST_F(LapClassification, InATriathlonEverybodyCompletesAllLegs)
{
    startTriathlon(3);
    ride("3@10:00 1@11:00 2@14:00 | 3@40:00 1@41:00 | 3@50:00 2@52:00 1@54:00 2@59:30");
    EXPECT_EQ(listed(), "1:3 2:1 3:2");
    EXPECT_EQ(std::pair(stored(2).voltes, stored(2).tempsTotal), std::pair(0, QString("00:59:30")))
        << "he was still on the bicycle when the winner came in";
    leaveConsole();
    EXPECT_EQ(stored(1).tempsTotals, "00:11:00-00:30:00-00:13:00-");

    // 3 is typed by mistake while he is on the bicycle, and once more when he has ended that leg.
    startTriathlon(3);
    ride("1@10:00 2@11:00 3@12:00 | 3@22:00 2@37:00 1@38:00 3@38:30 | 2@56:00 1@58:00");
    EXPECT_EQ(listed(), "1:2 2:1") << "3 has not ended the last leg";
    ride("3@59:00");
    EXPECT_EQ(listed(), "1:2 2:1 3:3");

    // The last leg is a short one: the winner ends it while 3 is on the bicycle.
    startTriathlon(3);
    ride("1@08:00 2@08:30 3@09:36 | 1@24:00 2@25:20 | 1@28:30 3@28:50 2@30:00 3@34:00");
    EXPECT_EQ(listed(), "1:1 2:2 3:3");
    EXPECT_EQ(std::pair(stored(3).voltes, stored(3).tempsTotal), std::pair(0, QString("00:34:00")));
}

TEST_F(LapClassification, ALegWhoseListWasOpenedTooLateOrTooEarlyIsNotMissingInATriathlon)
{
    const std::pair<const char*, const char*> cases[] = {
        {"1@10:00 2@11:00 | 1@40:00 2@41:00 1@55:00 2@56:00", "00:11:00-00:30:00-00:15:00-"},
        {"1@10:00 2@11:00 1@20:00 2@21:00 | 1@55:00 2@56:00", "00:11:00-00:10:00-00:35:00-"},
        {"1@10:00 2@11:00 | | 1@40:00 2@41:00 1@55:00 2@56:00", "00:11:00-00:30:00-00:15:00-"},
    };
    for (const auto& [story, legs] : cases) {
        SCOPED_TRACE(story);
        startTriathlon(2);
        ride(story);
        EXPECT_EQ(leaveConsole().complaints, QStringList());
        EXPECT_EQ(stored(2).tempsTotals, legs);
    }
}

TEST_F(LapClassification, InATriathlonAQuickChangeOfShoesIsALegToo)
{
    startTriathlon(4, 5);
    set(&LapOptions::tempsMinimVolta, common::RaceTime());
    ride("1@06:00 2@06:10 3@06:20 4@06:30 | 1@08:00 2@08:05 3@08:20 4@08:30 | 1@28:00 3@28:10 4@28:20 2@28:30 2@29:00 "
         "| 1@29:30 3@29:40 4@29:50 | 2@37:00 1@39:30 3@40:00 4@41:00");
    EXPECT_EQ(listed(), "1:2 2:1 3:3 4:4");
}

TEST_F(LapClassification, ATriathleteMayChangeFasterThanALapIsRidden)
{
    startTriathlon(3, 5);
    set(&LapOptions::singleEntry, true);
    ride("1@12:00 2@12:50 1@13:10 3@13:30 2@14:30 3@16:00 1@50:00 1@51:05 2@52:00 2@53:30 3@53:00 3@54:30 "
         "1@58:00 2@58:50 3@59:40");
    EXPECT_EQ(listed(), "1:1 2:2 3:3");
}

TEST_F(LapClassification, ATriathleteWinsNothingByABibThatIsTypedTwiceOrForAnotherInASingleList)
{
    const QString swim = "1@15:00 2@15:20 3@15:40 4@16:00 5@16:20 ";
    const QString change = "1@16:20 2@16:50 3@17:00 4@17:20 5@17:45 ";
    const QString bicycle = "1@40:00 2@41:00 3@42:00 4@43:00 5@44:00 ";
    const struct {
        const char* name;
        int takings;
        QString untilBicycle;
    } cases[] = {
        {"twice after the first leg", 3, swim + "5@18:30 " + bicycle},
        {"for another on the bicycle", 3, swim + "5@25:00 " + bicycle},
        {"twice after the swim", 4, swim + "5@16:55 " + change + bicycle},
        {"twice after the change", 4, swim + change + "5@18:30 " + bicycle},
        {"twice after the bicycle", 4, swim + change + bicycle + "5@44:40 "},
        {"for another on the bicycle, with a timed change", 4, swim + change + "5@27:00 " + bicycle},
        {"twice for another on the bicycle", 4, swim + change + "5@27:00 5@27:10 " + bicycle},
    };
    for (const auto category : {common::RaceCategory::triatlo, common::RaceCategory::duatlo})
        for (const auto& [name, takings, untilBicycle] : cases) {
            SCOPED_TRACE(name);
            startTriathlon(5, takings, category);
            set(&LapOptions::singleEntry, true);
            ride(untilBicycle + "1@55:00 2@56:10 3@57:20 4@58:30 5@59:40 1@59:50");
            EXPECT_EQ(listed(), "1:1 2:2 3:3 4:4 5:5");
            EXPECT_EQ(stored(1).tempsTotal, "00:55:00");
            EXPECT_EQ(stored(5).tempsTotal, "00:59:40");
        }
}

TEST_F(LapClassification, ATriathleteInASingleListLosesNoLegHoweverFarHisTimesAreFromTheOthers)
{
    const struct {
        const char* name;
        QString passes;
        QString again; ///< typed when he is home
    } cases[] = {
        {"far ahead of all", "1@07:00 2@12:00 3@12:20 1@30:00 2@40:00 1@41:00 3@41:30 2@57:00 3@58:00 ", "1@59:00"},
        {"all others have punctures", "1@08:00 2@08:20 3@08:40 1@24:00 1@34:00 2@42:00 3@48:00 2@54:00 3@59:00 ",
            "3@59:30"},
        {"a short course", "1@06:00 2@12:00 3@12:20 1@18:00 1@25:00 2@38:00 3@39:00 2@55:00 3@56:00 ", "1@57:00"},
    };
    for (const auto& [name, passes, again] : cases) {
        SCOPED_TRACE(name);
        startTriathlon(3);
        set(&LapOptions::singleEntry, true);
        ride(passes);
        EXPECT_EQ(listed(), "1:1 2:2 3:3");
        ride(again);
        EXPECT_EQ(listed(), "1:1 2:2 3:3");
    }
}

TEST_F(LapClassification, ATriathleteWhoIsTypedAgainAtHomeKeepsHisTimeThoughOthersWhoWereTypedTwiceAreOnTheRun)
{
    startTriathlon(3, 4);
    set(&LapOptions::singleEntry, true);
    ride("1@15:00 2@15:20 3@15:40 1@16:20 2@16:50 3@17:00 1@35:00 2@36:00 2@36:50 3@37:00 3@37:45 1@50:00 1@50:45");
    listed();
    EXPECT_EQ(stored(1).tempsTotal, "00:50:00");
}

TEST_F(LapClassification, ATriathleteWhoseChipIsReadOnceTooOftenArrivesWhenHeComesHome)
{
    const QString swim = "1@12:00 2@12:20 3@12:40 4@13:00 ", run = "1@44:00 2@52:00 3@53:30 4@55:00 ";
    const struct {
        const char* name;
        QString passes;
    } cases[] = {
        {"at home, where the winner was far ahead on the bicycle",
            swim + "1@34:00 2@42:00 3@43:00 4@44:00 " + run + "1@55:30"},
        {"on his way to the run", swim + "1@34:00 1@37:30 2@42:00 3@43:00 4@44:00 " + run},
    };
    for (const auto& [name, passes] : cases)
        for (const int source : {1, 0}) { // the keyboard again, once the reader is gone
            SCOPED_TRACE(QString("%1, source %2").arg(name).arg(source).toStdString());
            startTriathlon(4);
            this->run("UPDATE master SET nTransponder='T' || dorsal");
            set(&LapOptions::singleEntry, true);
            set(&LapOptions::source, source);
            ride(passes);
            EXPECT_EQ(listed(), "1:1 2:2 3:3 4:4");
            EXPECT_EQ(stored(1).tempsTotal, "00:44:00");
        }
}

TEST_F(LapClassification, ATriathleteWhoWasMissedOnceArrivesThoughTheWinnerWasHomeBeforeHisRun)
{
    startTriathlon(4);
    ride("1@06:00 2@06:20 3@07:00 | 1@30:00 2@31:00 3@33:00 | 1@40:00 4@40:40 2@41:30 3@44:00 4@52:00");
    EXPECT_EQ(listed(), "1:1 2:2 3:3 4:4");

    // 4 was missed when he set off on his bicycle, and sets off on the run when the winner is home.
    startTriathlon(4, 5);
    ride("1@06:00 2@06:10 3@06:20 4@07:30 | 1@08:00 2@08:10 3@08:30 | 1@28:00 2@28:20 3@28:40 "
         "| 1@30:00 2@30:30 3@30:50 4@36:00 | 1@37:30 4@38:10 2@39:00 3@40:00 4@48:00");
    EXPECT_EQ(listed(), "1:1 2:2 3:3 4:4");
}

TEST_F(LapClassification, ATriathleteWhoMayBeOnTheRunHasNotArrivedThoughHeMayHaveBeenMissedAndBeHome)
{
    using namespace std::chrono_literals;
    for (const bool singleEntry : {false, true}) {
        SCOPED_TRACE(singleEntry);
        const auto rideUntil = [&](std::chrono::minutes time, QString story) {
            startTriathlon(4);
            set(&LapOptions::singleEntry, singleEntry);
            clock_.pass(time);
            ride(singleEntry ? story.remove(u'|') : story);
        };
        // 4 swims well, and is slow on the bicycle.
        rideUntil(38min, "4@05:00 1@06:00 2@06:30 3@07:00 | 1@26:00 2@27:30 3@29:00 4@30:00 | 1@37:00");
        EXPECT_EQ(listed(), "1:1");
        clock_.pass(6min);
        ride("2@39:00 3@41:00 4@43:30");
        EXPECT_EQ(listed(), "1:1 2:2 3:3 4:4");

        // 4 was missed when he set off on the run, which is a short one.
        const QString story
            = "1@06:00 4@06:20 2@06:30 3@07:00 | 1@26:00 2@27:00 3@28:00 | 1@31:00 2@32:10 4@33:00 3@34:00";
        for (const bool stopsClock : {false, true}) {
            rideUntil(34min, story);
            EXPECT_EQ(listed(), "1:1 2:2 3:3");
            EXPECT_EQ(classification_->mayLackTaking(), std::set<int>({4}));
            EXPECT_FALSE(classification_->isOutdated());
            if (stopsClock)
                race_->desactivarRavod();
            else
                clock_.pass(7min);
            EXPECT_TRUE(classification_->isOutdated()) << "no further pass brings him into the list";
            EXPECT_EQ(listed(), "1:1 2:2 3:3 4:4");
            EXPECT_FALSE(classification_->isOutdated());
        }
        rideUntil(34min, story);
        leaveConsole();
        EXPECT_EQ(stored(4).retirat, Status::arrived) << "who leaves the console expects nobody";
    }
}

TEST_F(LapClassification, WhoLacksATakingIsNamedWhenHeShouldBeHomeThoughHisTimesSayThatHeGaveUp)
{
    using namespace std::chrono_literals;
    startTriathlon(4);
    set(&LapOptions::singleEntry, true);
    clock_.pass(16min);
    ride("1@03:00 2@03:05 3@03:10 4@03:30 1@12:30 2@13:00 3@13:30 1@14:20 4@14:30 2@15:00 3@15:30");
    EXPECT_EQ(listed(), "1:1 2:2 3:3");
    EXPECT_EQ(classification_->lackingTaking(), std::set<int>()) << "he may be on the run";
    EXPECT_EQ(classification_->mayLackTaking(), std::set<int>({4}));
    clock_.pass(4min);
    EXPECT_TRUE(classification_->isOutdated()) << "no further pass names him";
    listed();
    EXPECT_EQ(classification_->lackingTaking(), std::set<int>({4}));
    EXPECT_FALSE(classification_->isOutdated());
}

TEST_F(LapClassification, NobodyLacksATakingOnThePaperBeforeTheFirstTriathleteIsHome)
{
    startTriathlon(4);
    set(&LapOptions::singleEntry, true);
    clock_.pass(std::chrono::minutes(37));
    ride("1@06:00 2@06:20 3@06:30 4@06:40 1@26:00 2@27:00 3@28:00");
    EXPECT_EQ(classification_->mayLackTaking(), std::set<int>());
    ride("1@37:00");
    EXPECT_EQ(classification_->mayLackTaking(), std::set<int>({2, 3, 4}));
}

TEST_F(LapClassification, ChildrenWhoRunTheLastLegOfATriathlonInAMinuteArrive)
{
    const struct {
        int takings;
        const char* story; ///< a chip is read once more on the way out of the transition area
        const char* time;
    } cases[] = {
        {3, "1@02:00 2@02:10 1@02:40 3@02:20 2@02:55 1@07:00 1@07:25 2@07:30 3@07:40 1@08:10 2@08:45 3@09:05",
            "00:08:10"},
        {2, "1@02:00 2@02:10 1@02:40 3@02:20 2@02:55 1@03:20 2@03:40 3@03:50", "00:03:20"},
    };
    for (const auto& [takings, story, time] : cases)
        for (const bool singleEntry : {false, true}) {
            SCOPED_TRACE(QString("%1 takings, single %2").arg(takings).arg(singleEntry).toStdString());
            startTriathlon(3, takings);
            set(&LapOptions::canviVoltaAutomatic, true);
            set(&LapOptions::singleEntry, singleEntry);
            ride(story);
            EXPECT_EQ(listed(), "1:1 2:2 3:3");
            EXPECT_EQ(stored(1).tempsTotal, time);
            leaveConsole();
            EXPECT_EQ(stored(1).tempsTotal, time);
        }
}

TEST_F(LapClassification, ChildrenArriveWithTheirOwnTimesThoughAPassIsMissingOrWrong)
{
    const struct {
        const char* what;
        const char* story;
        bool isWrongPassDeleted; ///< that of 1 at 5:00
        const char* rest;
        QStringList times; ///< of 1, 2 and 3
    } cases[] = {
        {"1 was missed out of the water", "2@02:10 3@02:20 4@02:30 1@07:00 2@07:30 3@07:40", false,
            "1@08:10 2@08:45 4@08:50 3@09:05 4@10:05", {"00:08:10", "00:08:45", "00:09:05"}},
        {"the mat reads who leaves the transition area, where 4 needs long",
            "1@02:20 2@02:30 3@02:40 4@02:50 4@04:55 1@12:00 2@12:05 3@12:06 1@12:40 2@12:44 3@12:50 4@13:00", false,
            "1@16:00 3@16:20 2@16:40 4@17:00", {"00:16:00", "00:16:40", "00:16:20"}},
        {"and where 4 needs so long that he opens the second list",
            "4@03:00 2@04:10 3@04:20 1@04:35 2@04:45 3@04:58 4@05:10 1@05:15 4@12:40 2@12:50 4@13:05 2@13:15 3@13:20 "
            "1@13:30 3@13:45 1@13:55",
            false, "4@14:55 2@15:05 3@15:40 1@15:50", {"00:15:50", "00:15:05", "00:15:40"}},
        {"the pass that had opened the second list was wrong", "1@02:00 2@02:10 3@02:20 4@02:30 1@05:00 1@07:00", true,
            "2@07:30 3@07:40 1@08:10 2@08:45 4@08:50 3@09:05 4@10:05", {"00:08:10", "00:08:45", "00:09:05"}},
    };
    for (const auto& [what, story, isWrongPassDeleted, rest, times] : cases)
        for (const bool singleEntry : {false, true}) {
            SCOPED_TRACE(QString("%1, single %2").arg(what).arg(singleEntry).toStdString());
            startTriathlon(4);
            set(&LapOptions::canviVoltaAutomatic, true);
            set(&LapOptions::singleEntry, singleEntry);
            ride(story);
            if (isWrongPassDeleted)
                esborraEntrada(*race_, singleEntry ? Place{1, 5} : Place{2, 1});
            ride(rest);
            leaveConsole();
            EXPECT_EQ(QStringList({stored(1).tempsTotal, stored(2).tempsTotal, stored(3).tempsTotal}), times);
        }
}

TEST_F(LapClassification, WhoIsReadWhenHeLeavesTheTransitionAreaHasEndedNoLegHoweverLongHeWasThere)
{
    const struct {
        const char* what;
        int takings;
        QStringList passes; ///< of each rider
        const char* listed;
        const char* legs; ///< of 4
    } cases[] = {
        {"both times", 3,
            {"03:00 05:30 15:30 17:40 21:40", "03:10 05:20 16:00 18:20 22:10", "03:20 06:20 16:50 19:10 23:30",
                "03:30 06:00 16:20 18:30 22:40"},
            "1:1 2:2 3:4 4:3", "00:03:30-00:12:50-00:06:20-"},
        {"but for 4 on his way to the run, and 3 is still there", 3,
            {"03:00 05:30 15:30 17:40 21:40", "03:10 05:20 16:00 18:20 22:10", "03:20 06:20 16:50",
                "03:30 06:00 16:20 22:40"},
            "1:1 2:2 3:4", "00:03:30-00:12:50-00:06:20-"},
        {"once, where 4 needs half as long as in the water", 2,
            {"03:00 05:30 20:00", "03:10 05:40 21:00", "03:20 06:20 22:00", "04:00 06:00 21:30"}, "1:1 2:2 3:4 4:3",
            "00:04:00-00:17:30-"},
        {"both times, and 1 once more in between", 3,
            {"03:00 03:30 05:30 15:30 17:40 21:40", "03:10 05:20 16:00 18:20 22:10", "03:20 06:20 16:50 19:10 23:30",
                "03:30 06:00 16:20 18:30 22:40"},
            "1:1 2:2 3:4 4:3", "00:03:30-00:12:50-00:06:20-"},
        {"never, but most fetch their bicycles, and 3 was missed in the water", 3,
            {"03:00 15:30 21:40 24:00 26:10", "03:10 16:00 22:10 31:00 33:30", "16:50 23:30 36:00",
                "03:30 16:20 22:40 25:10 34:00"},
            "1:1 2:2 3:4 4:3", "00:03:30-00:12:50-00:06:20-"},
        {"never, but most walk over the mat when they are home", 3,
            {"03:00 15:30 21:40 24:00 26:10", "03:10 16:00 22:10 31:00 33:30", "03:20 16:50 23:30 36:00",
                "03:30 16:20 22:40 25:10 34:00"},
            "1:1 2:2 3:4 4:3", "00:03:30-00:12:50-00:06:20-"},
    };
    for (const auto& [what, takings, passes, list, legs] : cases)
        for (const bool singleEntry : {false, true}) {
            SCOPED_TRACE(QString("%1, single %2").arg(what).arg(singleEntry).toStdString());
            startTriathlon(4, takings);
            set(&LapOptions::canviVoltaAutomatic, true);
            set(&LapOptions::singleEntry, singleEntry);
            std::map<QString, int> byTime;
            for (int bib = 1; bib <= int(passes.size()); ++bib)
                for (const QString& time : passes[bib - 1].split(u' '))
                    byTime[time] = bib;
            QStringList story;
            for (const auto& [time, bib] : byTime)
                story << QString("%1@%2").arg(bib).arg(time);
            ride(story.join(u' '));
            EXPECT_EQ(listed(), list);
            leaveConsole();
            EXPECT_EQ(stored(4).tempsTotals, legs);
        }
}

TEST_F(LapClassification, NobodyHasArrivedFromATriathlonBeforeTheFirstIsHomeHoweverOftenChipsAreRead)
{
    using namespace std::chrono_literals;
    startTriathlon(4);
    set(&LapOptions::singleEntry, true);
    clock_.pass(19min);
    ride("1@03:00 2@03:10 3@03:20 4@03:30 2@05:20 1@05:30 4@06:00 3@06:20 1@15:30 2@16:00 4@16:20 3@16:50 1@17:40 "
         "2@18:20 4@18:30");
    listed();
    EXPECT_EQ(stored(1).retirat, Status::notArrived) << "he has left the transition area, and is on the run";

    startTriathlon(4, 5);
    set(&LapOptions::singleEntry, true);
    clock_.pass(58min);
    ride("1@09:30 2@10:50 1@10:40 1@11:10 3@11:20 2@12:00 4@12:10 3@12:40 4@13:30 1@38:30 1@39:40 2@41:00 2@42:10 "
         "3@42:40 3@43:50 4@44:00 4@45:10 1@57:50");
    EXPECT_EQ(listed(), "1:1") << "he was read twice when he set off on his bicycle";
    EXPECT_EQ(stored(1).tempsTotal, "00:57:50");
}

TEST_F(LapClassification, WhoStartsLaterInATriathlonIsNotOnTheLastLegWithTheOthers)
{
    startTriathlon(3);
    racedata::LapSetup setup = oneGroup(3);
    setup.start = racedata::StartType::byGroups;
    setup.groups = {{3, 15, 0, {{"ELITE"}, {"SUB23"}}}, {3, 15, 10, {{"SUB21", 10}}}}; // 3 alone
    storeSetup(*event_, setup, false);
    open();
    race_->startClock();
    set(&LapOptions::canviVoltaAutomatic, true);
    ride("1@02:30 2@02:40 1@12:05 2@12:10 3@12:30 3@14:05 1@15:30 2@15:40 3@22:10 3@25:30");
    leaveConsole();
    EXPECT_EQ(stored(3).tempsTotal, "00:15:30") << "he was read on his way out of the transition area";
}

TEST_F(LapClassification, TheLegsOfATriathleteAreToldByThoseWhoHaveTheSameDistance)
{
    using namespace std::chrono_literals;
    startTriathlon(9);
    racedata::LapSetup setup = twoGroups(); // SUB21, who are 3, 6 and 9, have half the distance
    setup.groups[1].voltes = 3;
    storeSetup(*event_, setup, false);
    open();
    race_->startClock();
    set(&LapOptions::singleEntry, true);
    clock_.pass(27min);
    ride("3@05:00 6@05:10 9@05:20 1@06:00 2@06:10 4@06:20 5@06:30 3@15:00 9@15:40 3@20:30 6@20:50 9@21:20 "
         "1@26:00 2@26:20 4@26:40");
    EXPECT_EQ(listed(), "1:3 2:9 6:6") << "6 was missed when he set off on the run, where the others are";
    clock_.pass(12min);
    ride("5@27:10 1@37:00 2@37:30 4@38:00 5@38:50");
    EXPECT_EQ(listed(), "1:3 2:9 3:1 4:2 5:4 6:5 7:6");
}

TEST_F(LapClassification, ASlowTriathleteIsOnTheRunThoughMostWhoHaveLeftTheBicycleHaveAShorterDistance)
{
    using namespace std::chrono_literals;
    startTriathlon(12);
    racedata::LapSetup setup = twoGroups(); // SUB21, who are 3, 6, 9 and 12, have half the distance
    setup.groups[1].voltes = 3;
    storeSetup(*event_, setup, false);
    open();
    race_->startClock();
    set(&LapOptions::singleEntry, true);
    clock_.pass(39min);
    ride("3@05:00 6@05:10 9@05:20 12@05:30 7@05:30 1@06:00 2@06:10 4@06:20 5@06:30 3@15:00 6@15:20 9@15:40 12@16:00 "
         "3@20:30 9@21:20 1@26:00 2@26:20 7@31:30 1@37:00 2@37:30");
    EXPECT_EQ(listed(), "1:3 2:9 3:1 4:2");
}

TEST_F(LapClassification, AChildWhoLeavesTheBicycleWhenTheFirstOfTheOthersIsHomeArrivesFromAShorterRun)
{
    startTriathlon(9);
    racedata::LapSetup setup = twoGroups(); // SUB21, who are 3, 6 and 9
    setup.groups[1].voltes = 3;
    storeSetup(*event_, setup, false);
    open();
    race_->startClock();
    ride("3@04:00 6@04:10 9@04:30 1@06:00 2@06:10 4@06:20 5@06:30 | 3@09:00 6@09:20 1@26:00 2@26:20 4@26:40 5@27:10 "
         "| 3@11:10 6@11:40 9@12:00 9@14:30 1@37:00 2@37:30 4@38:00 5@38:50");
    EXPECT_EQ(listed(), "1:3 2:6 3:9 4:1 5:2 6:4 7:5");
    EXPECT_EQ(stored(9).tempsTotal, "00:12:30");
}

}
