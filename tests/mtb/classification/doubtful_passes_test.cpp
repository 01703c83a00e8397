#include "mtb/classification/doubtful_passes.h"

#include "mtb/lap_fixture.h"
#include "mtb/passes/corrections.h"
#include "mtb/race/rider_changes.h"

#include <map>

namespace mtb {

class DoubtfulPasses : public TimedLapEvent {
protected:
    /// "BIB LIST" for each, and behind it "-POINT" or "?LAP" for one that has or may have missed him, else "/LAP" where
    /// one list holds all.
    QStringList found() const
    {
        using enum DoubtfulPass::Doubt;
        QStringList words;
        for (const auto& [place, dorsal, doubt, at, missing] : doubtfulPasses(*race_)) {
            const QString sign = doubt == missedAtPoint ? "-" : doubt == missedInLap ? "?" : "/";
            words << QString("%1 %2").arg(dorsal).arg(place.lap)
                    + (sign == "/" && at == place.lap ? QString() : sign + QString::number(at));
        }
        return words;
    }

    void startTriathlon(int riders, std::chrono::minutes now)
    {
        prepareTriathlon(riders, 3);
        open();
        race_->startClock();
        clock_.pass(now);
        set(&LapOptions::singleEntry, true);
    }
    /// By the seconds of their passes.
    void passAll(const std::multimap<int, int>& bibs)
    {
        for (const auto& [seconds, bib] : bibs)
            registration_->enter({bib, common::RaceTime::ofSeconds(seconds)}, no);
    }
};

TEST_F(DoubtfulPasses, AreThoseThatOnlyAnOfficialCanTellFromLaps)
{
    const QString twoLaps = "1@10:00 2@10:10 3@10:20 4@12:30 | 1@20:00 2@20:10 3@20:20 4@25:00 | ";
    const QString missedOnce
        = "1@10:00 2@10:10 3@10:20 | 1@20:00 2@20:10 | 1@30:00 2@30:10 3@30:20 | 1@40:00 2@40:10 3@40:20";
    racedata::LapSetup lateGroup = twoGroups();
    lateGroup.groups[1].categories[0].minutes = 12;
    constexpr bool typed = false, chips = true;
    const struct {
        const char* what;
        bool source;
        QString story;
        QStringList found;
        racedata::LapSetup setup = oneGroup(3);
        bool hasOneList = false;
    } cases[] = {
        {"rolls back over the mat", chips, twoLaps + "1@27:30 2@30:10 3@30:20", {"1 3"}},
        {"sets off late over it", chips, "4@03:00 1@10:00 2@10:10 3@10:20 | 4@13:00 1@20:00 2@20:10 3@20:20", {"4 1"}},
        {"missed once", chips, missedOnce, {"3 3?2"}, oneGroup(4)},
        {"missed once in the one list of all laps", chips, QString(missedOnce).remove('|'), {"3 1?2"}, oneGroup(4),
            true},
        {"the same, typed", typed, QString(missedOnce).remove('|'), {"3 1?2"}, oneGroup(4), true},
        {"missed twice there", chips,
            "1@10:00 2@10:10 1@20:00 2@20:10 3@20:20 1@30:00 2@30:10 1@40:00 2@40:10 3@40:20 1@50:00 2@50:10 3@50:20",
            {"3 1?1", "3 1?3"}, oneGroup(5), true},
        {"missed once there, or had a puncture", chips,
            "1@10:00 2@10:10 1@20:00 2@20:10 3@20:20 1@30:00 2@30:10 3@30:20 1@40:00 2@40:10 3@50:20",
            {"3 1?1", "3 1?3"}, oneGroup(4), true},
        {"one too many in the one list of all laps", chips, QString(twoLaps + "1@27:30 2@30:10 3@30:20").remove('|'),
            {"1 1/3"}, oneGroup(3), true},
        {"nobody's bib in the one list of all laps", typed, QString(twoLaps + "1@30:00 2@30:10 99@30:20").remove('|'),
            {"99 1/3"}, oneGroup(3), true},
        {"missed at the end of his first lap, when the first ones had two", chips,
            "1@10:00 2@10:10 | 1@20:00 2@20:10 6@22:00 | 1@30:00 2@30:10 6@32:00 3@32:10", {"3 3?2"}, lateGroup},
        {"missed once, though he leads", chips,
            "1@10:00 2@10:10 3@10:20 | 2@20:10 3@20:20 1@30:00 | 2@30:10 3@30:20 1@40:00 | 2@40:10 3@40:20", {"1 2?2"},
            oneGroup(4)},
        {"the same, and hardly anybody is as fast", chips,
            "2@06:52 3@09:00 4@09:01 5@09:02 | 1@13:37 2@13:40 3@17:40 4@17:42 5@17:44 | "
            "1@20:48 2@20:57 3@26:20 4@26:23 5@26:26 | 1@27:59 2@28:15 3@35:00 4@35:04 5@35:08",
            {"1 2?1"}, oneGroup(4)},
        {"missed in one of two laps", chips, "1@10:00 2@10:10 | 1@20:00 2@20:10 3@20:20", {"3 2?1"}, oneGroup(2)},
        {"missed at the end of a long first lap", chips,
            "1@20:00 2@20:10 | 1@30:00 2@30:10 3@30:20 | 1@40:00 2@40:10 3@40:20 | 1@50:00 2@50:10 3@50:20", {"3 2?1"},
            oneGroup(4)},
        {"puncture, and all laps", chips, "1@10:00 2@10:10 3@10:20 | 1@20:00 2@20:10 3@28:50 | 1@30:00 2@30:10 3@38:50",
            {}},
        {"lapped", chips, "1@10:00 2@10:10 3@14:00 | 1@20:00 2@20:10 | 3@28:10 1@30:00 2@30:10", {}},
        {"lapped, and a puncture when the winner is home", chips,
            "1@05:00 2@05:10 3@06:30 | 1@10:00 2@10:10 3@13:00 | 1@15:00 2@15:10 3@19:30 | 1@20:00 2@20:10 | "
            "1@25:00 2@25:10 3@26:00 | 1@30:00 2@30:10 3@38:00",
            {}, oneGroup(6)},
        {"home over the mat", chips, twoLaps + "2@30:10 3@30:20 2@31:00", {}},
        {"typed for another in the last lap", typed, twoLaps + "1@30:00 2@30:10 1@30:20", {"1 3"}},
        {"typed for another on the way", typed,
            "1@10:00 2@10:10 3@10:20 | 1@20:00 2@20:10 2@20:20 | 1@30:00 2@30:10 3@30:20", {"2 2", "3 3?2"}},
        {"nobody's bib", typed, twoLaps + "1@30:00 2@30:10 99@30:20", {"99 3"}},
        {"typed twice while nobody is missing", typed, twoLaps + "1@30:00 2@30:10 3@30:20 4@37:30 2@37:40", {}},
        {"typed for another who ends his race in two laps", typed,
            "1@10:00 2@10:10 3@12:00 6@12:10 | 1@20:00 2@20:10 3@22:00 1@22:10 | 1@30:00 2@30:10", {"1 2"},
            twoGroups()},
        {"typed for another who was lapped", typed,
            "1@10:00 2@10:10 4@13:30 | 1@20:00 2@20:10 4@27:00 | 1@30:00 2@30:10 | 1@40:00 2@40:10 1@40:30", {"1 4"},
            oneGroup(4)},
        {"last lap fast, a puncture before", typed,
            "1@10:00 2@10:10 3@10:20 | 1@20:00 2@20:10 3@25:20 | 1@28:50 2@30:10 3@34:40", {}},
    };
    for (const auto& [what, source, story, expected, setup, hasOneList] : cases) {
        SCOPED_TRACE(what);
        start(6, setup);
        set(&LapOptions::singleEntry, hasOneList);
        set(&LapOptions::source, int(source));
        ride(story);
        EXPECT_EQ(found(), expected);
    }
}

TEST_F(DoubtfulPasses, OfSomebodyWhoWasMissedAreOverWhenHeIsInsertedWhereHeWouldStand)
{
    const QString missed
        = "1@10:00 2@10:10 3@10:20 | 1@20:00 2@21:10 | 1@30:00 3@30:20 2@32:10 | 1@40:00 3@40:20 2@43:10";
    const struct {
        QString story;
        QStringList found; ///< one after the other
        QString listed;
        bool hasOneList = false;
    } cases[] = {
        {missed, {"3 3?2"}, "1:1 2:3 3:2"},
        {QString(missed).remove('|'), {"3 1?2"}, "1:1 2:3 3:2", true},
        {"1@10:00 2@10:10 3@10:20 | 1@20:00 2@21:10 | 1@30:00 2@32:10 | 1@40:00 3@40:20 2@43:10", {"3 4?2", "3 4?3"},
            "1:1 2:3 3:2"},
        {"1@10:00 2@10:10 3@10:20 4@15:00 | 1@20:00 2@20:10 4@29:00 | 1@30:00 2@30:10 3@30:20 | "
         "1@40:00 2@40:10 3@40:20",
            {"3 3?2"}, "1:1 2:2 3:3"},
        {"1@10:00 2@10:10 3@15:00 | 1@20:00 2@20:10 | 1@30:00 2@30:10 | 1@40:00 2@40:10 3@46:00", {"3 4?3"},
            "1:1 2:2 3:3"},
        // Whoever stood with the winner would be home.
        {"1@10:00 2@10:10 3@13:00 4@13:10 | 1@20:00 2@20:10 3@26:00 4@26:20 | 1@30:00 2@30:10 4@37:00 | "
         "1@40:00 2@40:10 3@52:00 4@53:00",
            {"3 4?3"}, "1:1 2:2 3:3 4:4"},
    };
    for (const auto& [story, named, ranking, hasOneList] : cases) {
        SCOPED_TRACE(story.toStdString());
        start(6, oneGroup(4));
        set(&LapOptions::singleEntry, hasOneList);
        ride(story);
        for (const QString& name : named) {
            ASSERT_EQ(found(), QStringList(name));
            insertPack(*race_, doubtfulPasses(*race_).front().missing, {3});
        }
        EXPECT_EQ(found(), QStringList());
        EXPECT_EQ(listed(), ranking);
    }
}

TEST_F(DoubtfulPasses, NameARelayTeamThatWasMissedBetweenTwoLegsButNotForAFastMember)
{
    start(12, oneGroup(3), common::RaceType::skySpeed);
    run("UPDATE master SET dorsal=(id+2)/3, copa=substr('abc',(id-1)%3+1,1)");
    race_->catchUp();
    ride("1@10:00 2@10:30 4@12:00 3@13:00 | 1@20:00 4@22:00 3@23:00 | 1@27:30 2@30:30 4@32:00 3@33:00");
    ASSERT_EQ(found(), QStringList("2 3?2"));
    insertPack(*race_, doubtfulPasses(*race_).front().missing, {2});
    EXPECT_EQ(found(), QStringList());
    EXPECT_EQ(listed(), "1:1 2:2 3:4 4:3");
}

TEST_F(DoubtfulPasses, NameNobodyElseWhenABibIsTypedForAnotherBeforeMostHaveRiddenOn)
{
    start(18, oneGroup(3));
    set(&LapOptions::singleEntry, true);
    ride("1@10:00 2@10:10 3@10:20 4@10:30 5@10:40 6@10:50 7@11:00 8@11:10 1@12:10 10@12:20 11@12:30");
    EXPECT_EQ(found(), QStringList());
    ride("1@20:00 2@20:10 3@20:20 4@20:30 5@20:40 6@20:50 7@21:00 8@21:10 10@22:20 11@22:30");
    EXPECT_EQ(found(), QStringList("1 1/2"));
}

TEST_F(DoubtfulPasses, OfATriathlonAreFinishesOfRidersWhoWereTypedOrReadOnceTooOften)
{
    const QString untilRun = "1@15:00 2@15:20 3@15:40 4@16:00 5@16:20 1@40:00 2@41:00 3@42:00 4@43:00 5@44:00 ";
    const QString finish = "1@55:00 2@56:10 3@57:20 4@58:30 5@59:40";
    const QString twiceOnTheRun = untilRun + "1@55:00 2@56:10 5@57:00 3@57:20 4@58:30 5@59:40";
    const QString bothStays = "1@03:00 2@03:10 3@03:20 4@03:30 5@03:40 2@05:20 1@05:30 4@06:00 5@06:10 3@06:20 "
                              "1@15:30 5@15:50 2@16:00 4@16:20 3@16:50 1@17:40 2@18:20 4@18:30 3@19:10 ";
    constexpr int typed = 0, chips = 1;
    const struct {
        const char* what;
        int source;
        QString story;
        QStringList found;
        int takings = 3;
    } cases[] = {
        {"nobody", typed, untilRun + finish, {}},
        {"seen through", typed, untilRun + "5@50:00 " + finish, {}},
        {"perhaps on his way", typed, twiceOnTheRun, {"5 1"}},
        {"home over the mat", chips, twiceOnTheRun, {}},
        {"home long since", typed, untilRun + finish + " 1@59:55", {}},
        {"given up ahead of the run, and over the mat", chips, untilRun + "5@47:00 " + finish.chopped(8), {"5 1"}},
        {"read when they leave the transition area", chips,
            bothStays + "5@19:20 1@21:40 2@22:10 4@22:40 3@23:30 5@23:40", {}},
        {"the same, and given up on the run, or missed ahead of it", chips,
            bothStays + "5@20:40 1@21:40 2@22:10 4@22:40 3@23:30", {"5 1"}},
        {"at other takings than the single one that counts", chips, "1@18:00 2@18:10 3@18:30 1@22:00 2@22:20 3@22:50",
            {"1 1", "2 1", "3 1"}, 1},
    };
    for (const auto& [what, source, story, expected, takings] : cases) {
        SCOPED_TRACE(what);
        prepareTriathlon(5, takings);
        open();
        race_->startClock();
        set(&LapOptions::singleEntry, true);
        set(&LapOptions::source, source);
        ride(story);
        EXPECT_EQ(found(), expected);
    }
}

TEST_F(DoubtfulPasses, OrATakingThatIsMissingNameEveryTriathleteWhoMayHaveComeHomeOtherwise)
{
    using std::chrono::minutes;
    const struct {
        const char* what;
        int takings;
        minutes now; ///< the race is over at 0
        QString story;
        QStringList times; ///< of those who are home
        std::set<int> named;
    } cases[] = {
        {"4 was read twice on his bicycle, and all are on the run", 3, minutes(50),
            "4@14:20 4@15:40 1@16:00 2@16:10 3@16:20 5@16:30 1@44:00 2@45:00 3@46:00 4@47:10 5@49:00", {}, {}},
        {"4 was missed on the way, and 5 when he came home", 3, minutes(0),
            "1@06:00 2@06:20 3@06:30 4@06:40 5@06:50 1@26:00 2@27:00 3@28:00 5@29:00 1@37:00 2@38:10 3@39:20 4@40:00 "
            "4@44:00 5@50:00",
            {"1 37:00", "2 38:10", "3 39:20", "4 40:00", "5 50:00"}, {4, 5}},
        {"1 is twice as fast as 2", 3, minutes(0), "1@06:00 2@11:30 1@21:00 1@29:00 2@43:00 2@58:00",
            {"1 29:00", "2 58:00"}, {}},
        {"1 was missed on the way, and came home ahead of all others", 2, minutes(0),
            "2@41:00 3@44:00 4@46:00 5@47:00 1@48:30 2@49:30 3@53:10 4@55:30 5@56:30",
            {"2 49:30", "3 53:10", "4 55:30", "5 56:30"}, {1}},
        {"the swim takes a twelfth of a long race, and the others are on the run", 3, minutes(56),
            "1@04:30 2@04:40 3@04:50 4@05:00 5@05:10 1@33:00 2@34:00 3@34:30 4@35:00 5@36:00 1@54:00", {"1 54:00"}, {}},
        {"the same, and the mat also reads who leaves the transition area", 3, minutes(60),
            "4@10:40 1@11:30 1@12:20 4@12:30 5@12:50 2@13:50 5@14:30 3@14:50 2@15:10 3@16:20 1@40:10 1@41:20 4@47:30 "
            "4@49:10 2@53:30 2@55:00 5@57:00 5@58:30 1@59:20",
            {"1 59:20"}, {}},
    };
    for (const auto& [what, takings, now, story, times, named] : cases) {
        SCOPED_TRACE(what);
        prepareTriathlon(5, takings);
        open();
        race_->startClock();
        clock_.pass(now);
        set(&LapOptions::singleEntry, true);
        set(&LapOptions::source, 1);
        ride(story);
        listed();
        QStringList home;
        for (const Rider& rider : race_->field().riders())
            if (rider.retirat == racedata::Status::arrived)
                home << QString("%1 %2").arg(rider.dorsal).arg(rider.tempsTotal.mid(3));
        EXPECT_EQ(home, times);
        std::set<int> bibs = classification_->lackingTaking();
        for (const DoubtfulPass& pass : doubtfulPasses(*race_))
            bibs.insert(pass.dorsal);
        EXPECT_EQ(bibs, named);
    }
}

TEST_F(DoubtfulPasses, AreThoseOfRidersWhomAPointOnTheCourseHasMissed)
{
    startWithPoints(6, 2);
    ride("1@10:00 2@10:10 3@10:20 5@10:30 | 1@20:00 4@20:05 2@20:10 5@20:30 | 1@30:00 4@30:05 3@30:10 2@30:20");
    EXPECT_EQ(listed(), "1:1 2:2 3:4 4:3");
    EXPECT_EQ(found(), QStringList({"4 3-1", "3 3-2"}));
    for (const DoubtfulPass& pass : doubtfulPasses(*race_))
        insertPack(*race_, pass.missing, {pass.dorsal});
    EXPECT_EQ(listed(), "1:1 2:4 3:3 4:2");
    EXPECT_EQ(found(), QStringList());

    startWithPoints(6, 2);
    ride("| 1@20:00 2@20:10 | 1@30:00 2@30:10");
    EXPECT_EQ(found(), QStringList()) << "a point without a list has missed nobody";
}

TEST_F(DoubtfulPasses, OfOthersDoNotHideTheFirstTriathleteWhoComesHome)
{
    startTriathlon(50, std::chrono::minutes(56));
    const auto legOf50 = [&](int seconds) {
        std::multimap<int, int> bibs;
        for (int bib = 1; bib <= 50; ++bib)
            bibs.emplace(seconds + 5 * bib, bib);
        passAll(bibs);
    };
    legOf50(600);
    ride("1@30:00 2@32:00"); // typed for others
    legOf50(2200);
    ride("5@55:00");
    EXPECT_EQ(listed(), "1:5");
}

TEST_F(DoubtfulPasses, OfThreeTriathletesOnTheRunBringNobodyHome)
{
    startTriathlon(40, std::chrono::minutes(50));
    std::multimap<int, int> bibs;
    for (int bib = 1; bib <= 40; ++bib) {
        const int swim = 600 + 5 * (bib * 7 % 40), ride = 1500 + 15 * (bib * 17 % 40);
        bibs.emplace(swim, bib);
        bibs.emplace(swim + ride, bib);
        if (bib <= 3)
            bibs.emplace(swim + ride + 300, bib); // typed for others
    }
    passAll(bibs);
    listed();
    EXPECT_EQ(std::ranges::count(race_->field().riders(), racedata::Status::arrived, &Rider::retirat), 0);
}

TEST_F(DoubtfulPasses, OfATriathlonAreThoseOfABibThatHasTheFinishOfAnotherOne)
{
    startTriathlon(30, std::chrono::minutes(65));
    std::multimap<int, int> bibs;
    for (int bib = 1; bib <= 30; ++bib) {
        const int swim = 360 + 10 * (bib * 13 % 30), ride = 1260 + 22 * (bib * 29 % 30), run = 660 + 17 * bib;
        bibs.emplace(swim, bib);
        bibs.emplace(swim + ride, bib);
        bibs.emplace(swim + ride + run, bib == 21 ? 20 : bib);
    }
    passAll(bibs);
    listed();
    EXPECT_EQ(found(), QStringList("20 1"));
    EXPECT_EQ(classification_->lackingTaking(), std::set<int>({21}));

    set(&LapOptions::source, 1);
    listed();
    EXPECT_EQ(found(), QStringList()) << "chips are read again at home, and some riders give up on the run";
    EXPECT_EQ(classification_->lackingTaking(), std::set<int>({21}));
}

TEST_F(DoubtfulPasses, OfATriathlonAreFinishesAheadOfMostWhoBeganTheRunEarlier)
{
    startTriathlon(12, std::chrono::minutes(30));
    // 11 is typed for another just before the first one comes home.
    ride("7@04:59 5@05:01 4@05:09 9@05:14 11@05:16 10@05:26 3@05:32 8@05:37 1@05:37 12@05:42 6@05:48 2@06:29 "
         "5@20:48 4@22:29 7@23:49 9@23:59 11@24:48 3@24:50 6@25:45 10@27:39 2@28:04 8@28:06 1@29:35 12@29:46 "
         "11@29:49 5@30:05");
    EXPECT_EQ(found(), QStringList("11 1"));
}

TEST_F(DoubtfulPasses, AreNoneWhenTheLastTriathleteOfABunchOutrunsTheOthers)
{
    startTriathlon(10, std::chrono::minutes(37));
    ride("1@06:00 2@06:03 3@06:05 4@06:09 5@06:12 6@06:15 7@06:20 8@06:31 9@06:50 10@07:10 "
         "2@26:00 4@26:02 1@26:04 3@26:05 5@26:09 7@26:11 6@26:14 8@26:16 10@28:10 9@28:30 8@36:50");
    EXPECT_EQ(listed(), "1:8");
    EXPECT_EQ(found(), QStringList());
}

TEST_F(DoubtfulPasses, AreNoneWhenTheFirstTriathleteComesHome)
{
    startTriathlon(8, std::chrono::minutes(36));
    set(&LapOptions::source, 1);
    ride("3@05:33 8@05:36 2@06:34 4@06:34 7@06:52 6@07:05 5@07:56 1@07:58 3@17:19 4@25:25 8@26:54 2@28:41 "
         "7@29:06 6@29:23 5@34:09 4@36:28");
    EXPECT_EQ(listed(), "1:4");
    EXPECT_EQ(found(), QStringList());
}

TEST_F(DoubtfulPasses, AreNotNeededToNameATriathleteWhoWasMissedOnTheWayAndHasComeHome)
{
    startTriathlon(14, std::chrono::minutes(34));
    set(&LapOptions::source, 1);
    // 2 was missed when he left his bicycle, as 8 does now.
    ride("10@04:23 1@04:54 2@05:34 9@05:38 7@05:40 6@05:44 5@06:28 14@06:41 12@07:08 13@07:08 4@07:41 11@07:56 "
         "8@09:06 10@23:31 7@24:15 1@24:21 6@24:35 9@25:19 3@25:39 4@29:02 14@30:17 12@31:36 13@31:43 5@32:30 "
         "1@33:05 6@33:31 8@34:10 2@34:20");
    listed();
    EXPECT_EQ(classification_->lackingTaking(), std::set<int>({2, 3})) << "3 was missed when he left the water";
}

TEST_F(DoubtfulPasses, AreNotNeededToNameTheFirstTriathleteAtHomeWhoWasMissedOnTheWay)
{
    startTriathlon(10, std::chrono::minutes(37));
    ride("2@06:10 3@06:20 4@06:30 5@06:40 6@06:50 7@07:00 8@07:10 9@07:20 10@07:30 "
         "1@25:50 2@26:10 3@26:30 4@26:50 5@27:10 6@27:30 7@27:50 8@28:10 9@28:30 1@36:50");
    listed();
    EXPECT_EQ(classification_->lackingTaking(), std::set<int>({1}));
}

TEST_F(DoubtfulPasses, AreNotNeededToNameATriathleteWhoWasHomeAndLeavesTheListAsNobodyFollows)
{
    using namespace std::chrono_literals;
    for (const bool isFinishDeleted : {false, true}) {
        SCOPED_TRACE(isFinishDeleted);
        startTriathlon(12, 38min);
        std::multimap<int, int> bibs;
        for (int bib = 1; bib <= 12; ++bib) {
            const int swim = 360 + 16 * (bib * 13 % 12), ride = 1260 + 25 * (bib * 29 % 12);
            bibs.emplace(swim, bib);
            bibs.emplace(swim + ride, bib);
        }
        passAll(bibs);
        ride("12@38:00");
        EXPECT_EQ(listed(), "1:12");
        EXPECT_EQ(classification_->lackingTaking(), std::set<int>());

        clock_.pass(6min);
        EXPECT_TRUE(classification_->isOutdated());
        for (int time = 0; time < 2; ++time) {
            EXPECT_NE(listed(), "1:12");
            EXPECT_EQ(classification_->lackingTaking(), std::set<int>({12}));
            EXPECT_TRUE(classification_->mayLackTaking().contains(12));
            EXPECT_FALSE(classification_->isOutdated());
        }
        if (isFinishDeleted) {
            esborraEntrada(*race_, {1, int(race_->book().lap(1).size())});
        } else {
            ride("5@43:50 3@43:55");
            EXPECT_EQ(listed(), "1:12 2:5 3:3");
        }
        listed();
        EXPECT_EQ(classification_->lackingTaking(), std::set<int>());
    }
}

}
