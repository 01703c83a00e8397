#include "mtb/link/point_transfer.h"
#include "mtb/link/two_computers.h"
#include "mtb/passes/corrections.h"
#include "platform/failure.h"
#include "support/killed.h"

#include <random>

namespace mtb {

class PointOnTheCourse : public TwoComputers {
protected:
    /// Three lists, and what that here becomes of them.
    struct Example {
        const char* name;
        const char* seen; ///< at the point, when its clock counted from 10:00:00
        const char* there; ///< at the point now
        const char* here;
        const char* result;
        std::vector<int> told = {}; ///< bibs that the operator should look at
        const char* startThere = "10:00:00"; ///< from which the clock of the point counts now
    };
    enum class Transfer { goesOn, beginsAnew };

    /// "3 5@4 0@20:00": bib 3 has passed at 10:03, 5 at 10:04, and somebody at 20:00. Without a time each bib has its
    /// own second.
    static LapPasses list(const QString& story)
    {
        QStringList words;
        for (const QString& word : story.split(u' ', Qt::SkipEmptyParts)) {
            const QString time = word.section(u'@', -1);
            words << word.section(u'@', 0, 0) + u'@'
                    + (time.contains(u':') ? time : "10:" + time.rightJustified(2, u'0'));
        }
        return passes(words.join(u' '));
    }
    static QStringList shown(const LapPasses& list)
    {
        QStringList words;
        for (const DadesPas& pass : list)
            words << bibs({pass}) + u'@' + pass.Temps.mid(3);
        return words;
    }

    static std::vector<int> bibsOf(const LapPasses& list)
    {
        std::vector<int> bibs;
        std::ranges::transform(list, std::back_inserter(bibs), &DadesPas::Dorsal);
        return bibs;
    }

    static common::ClockStart clockFrom(const char* hour) { return {*common::RaceTime::parse(QString(hour)), {}, {}}; }

    /// With a transfer that begins anew.
    QStringList lookAtPoint()
    {
        PointTransfer(1).take(*race_, *registration_, other().lap(1), other().clockStart());
        return passesOnDisk(1);
    }

    void expectResult(const Example& example, Transfer second)
    {
        SCOPED_TRACE(QString("%1, the transfer %2")
                         .arg(example.name, second == Transfer::goesOn ? "goes on" : "begins anew")
                         .toStdString());
        const auto putHere = [&](const char* story) {
            race_->changePasses([&](LapBook& book) { book.rewrite({{1, list(story)}}); });
        };
        putHere("");
        PointTransfer transfer(1);
        transfer.take(*race_, *registration_, list(example.seen), clockFrom("10:00:00"));
        if (shown(list(example.here)) != shown(list(example.seen)))
            putHere(example.here);
        if (second == Transfer::beginsAnew)
            transfer = PointTransfer(1);
        const auto look = [&] {
            const auto taken
                = transfer.take(*race_, *registration_, list(example.there), clockFrom(example.startThere));
            std::vector<int> told = bibsOf(taken.onlyHere);
            told.insert(told.end(), taken.disputed.begin(), taken.disputed.end());
            return told;
        };
        EXPECT_EQ(look(), example.told);
        EXPECT_EQ(shown(race_->book().lap(1)), shown(list(example.result)));
        EXPECT_EQ(look(), std::vector<int>()) << "it is told once";
        EXPECT_EQ(shown(race_->book().lap(1)), shown(list(example.result)));
    }
};

TEST_F(PointOnTheCourse, WhatHasChangedThereChangesHereAndWhatWasChangedHereStays)
{
    // clang-format off
    const Example examples[] = {
        // what has happened                        seen           there              here           result                   told
        {"somebody passes",                         "1 2",         "1 2 3",           "1 2",         "1 2 3"},
        {"somebody is put in",                      "1 3",         "1 2 3",           "1 3",         "1 2 3"},
        {"a bib is typed",                          "1 0@2 3",     "1 2 3",           "1 0@2 3",     "1 2 3"},
        {"all bibs are typed",                      "0@1 0@2",     "1 2",             "0@1 0@2",     "1 2"},
        {"a bib is put right",                      "1 8@2 3",     "1 2 3",           "1 8@2 3",     "1 2 3"},
        {"within the same second",                  "1 8@3 3",     "1 2@3 3",         "1 8@3 3",     "1 2@3 3"},
        {"and somebody is put in ahead",            "1 8@3",       "1 2@1 3",         "1 8@3",       "1 2@1 3"},
        {"two bibs are exchanged",                  "1 2 3",       "2@1 1@2 3 4",     "1 2 3",       "2@1 1@2 3 4"},
        {"a time is put right",                     "1 2 3",       "1 2@6 3",         "1 2 3",       "1 2@6 3"},

        {"one is deleted",                          "1 2 3",       "1 3",             "1 2 3",       "1 3"},
        {"one of two is deleted",                   "1 2",         "2",               "1 2",         "2"},
        {"several are deleted",                     "1 2 3 4",     "1 4",             "1 2 3 4",     "1 2 3 4",               {2, 3}},
        {"one whose bib was typed here",            "1 0@2 3",     "1 3",            "1 2 3",       "1 2 3",                 {2}},
        {"several without a bib",                   "1 0@2 0@3 4", "1 4",            "1 0@2 0@3 4", "1 4"},
        {"they were the last ones",                 "1 0@2 0@3",   "1",              "1 0@2 0@3",   "1 0@2 0@3",             {0, 0}},
        {"the lap is deleted",                      "1 2",         "",                "1 2",         "1 2",                   {1, 2}},
        {"with a single pass",                      "1",           "",                "1",           "1",                     {1}},
        {"another lap begins",                      "1",           "4@20:00",         "1",           "1 4@20:00",             {1}},
        {"with the same rider",                     "1 2",         "1@20:00",         "1 2",         "1 2 1!@20:00",          {1, 2}},
        {"another race is timed",                   "1 2 3",       "4@20:00 5@20:01", "1 2 3",       "1 2 3 4@20:00 5@20:01", {1, 2, 3}},

        {"one is deleted here",                     "1 2 3",       "1 2 3 4",         "1 3",         "1 3 4"},
        {"the last is deleted here",                "1 2",         "1 2 3",           "1",           "1 3"},
        {"a bib is put right here",                 "1 2 3",       "1 2 3 4",         "1 5@2 3",     "1 5@2 3 4"},
        {"a time is put right here",                "1 2 3",       "1 2 3 4",         "1 2@8 3",     "1 2@8 3 4"},
        {"a bib is put right in both",              "1 2",         "1 5@2",           "1 5@2",       "1 5@2"},
        {"each in its own way",                     "1 2",         "1 4@2",           "1 5@2",       "1 5@2 4@2",             {5, 4}},
        {"somebody was told by radio",              "",            "1 2",             "2",           "1 2"},

        {"of two alike both bibs are typed",        "1 0@5 0@5 6", "1 4@5 5 6",       "1 0@5 0@5 6", "1 4@5 5 6"},
        {"of two alike the second is typed",        "0@5 0@5 6",   "0@5 5 6",         "0@5 0@5 6",   "0@5 5 6"},
        {"of two alike the first is typed in both", "0@5 0@5 6",   "5 0@5 6",         "5 0@5 6",     "5 0@5 6"},
        {"of two alike the second is new",          "1 0@5",       "1 0@5 0@5",       "1 0@5",       "1 0@5 0@5"},
        {"with a bib between them",                 "0@5 5",       "0@5 5 0@5",       "0@5 5",       "0@5 5 0@5"},
    };
    // clang-format on
    start(9, oneGroup(3));
    for (const Example& example : examples) {
        expectResult(example, Transfer::goesOn);
        if (*example.seen && *example.there) // else it may be another race
            expectResult(example, Transfer::beginsAnew);
    }
}

TEST_F(PointOnTheCourse, WhenAnotherComputerTakesOverNobodyIsLostOrDoubled)
{
    const struct {
        const char* name;
        const char* seen;
        const char* there;
        const char* result;
        const char* startThere = "10:00:00";
        std::vector<int> told = {};
    } cases[] = {
        {"the last has no bib", "5@0 0@10", "5@1 0@12 7@11:00", "5@1 0@12 7@11:00"},
        {"nobody has one", "0@0 0@7", "0@2 0@8 7@11:00", "0@2 0@8 7@11:00"},
        {"it knows the bib", "5@0 0@10 3@20", "5@1 9@12 3@21", "5@1 9@12 3@21"},
        {"it has seen one more", "5@0 3@20", "5@1 9@10 3@22", "5@1 9@10 3@22"},
        {"its bibs are not all typed yet", "1@0 2 3@4 4@6 5@8", "0@1 2@3 0@4 4@6 0@9 0@12", "1 2@3 3@4 4@6 5@9 0@12"},
        {"its clock is a minute ahead", "5@0 0@10 3@20", "5@11:01 0@11:10 3@11:21", "5@11:01 0@11:10 3@11:21",
            "09:59:00"},
        {"and it has missed somebody", "5@0 0@10 3@20", "5@11:01 3@11:21", "5@11:01 0@11:10 3@11:21", "09:59:00", {0}},
        {"the computer's hour is another", "5@10 0@20 3@40 4@50", "5@2 0@11 3@32 4@43", "5@2 0@11 3@32 4@43"},
        {"each has missed one of two", "5@0 7@10 3@20", "5@1 8@10 3@22", "5@1 7@10 8@10 3@22", "10:00:00", {7}},
    };
    start(9, oneGroup(3));
    for (const auto& c : cases)
        expectResult({c.name, c.seen, c.there, c.seen, c.result, c.told, c.startThere}, Transfer::beginsAnew);
}

TEST_F(PointOnTheCourse, WhenTheClockOfThePointIsPutRightItsPassesGetTheirNewTimes)
{
    const char* seen = "5@0 0@10 3@20";
    const struct {
        const char* name;
        const char* startThere;
        const char* there;
    } cases[] = {
        {"somebody passes", "09:59:30", "5@30 0@40 3@50 7@11:00"},
        {"a bib is typed there", "09:59:30", "5@30 9@40 3@50"},
        {"somebody is put in", "09:59:30", "5@30 9@30 0@40 3@50"},
        {"the span has a fraction", "09:58:59:600", "5@11:00 0@11:11 3@11:20"},
        {"they are about to follow", "09:59:30", seen},
    };
    start(9, oneGroup(3));
    for (const auto& c : cases)
        for (const Transfer second : {Transfer::goesOn, Transfer::beginsAnew})
            expectResult({c.name, seen, c.there, seen, c.there, {}, c.startThere}, second);
    const char* withoutLast = "5@11:01 0@11:10";
    expectResult({"somebody is deleted", seen, withoutLast, seen, withoutLast, {}, "09:58:59:600"}, Transfer::goesOn);
}

TEST_F(PointOnTheCourse, PassesComeInOnceAndInOrder)
{
    start(9, oneGroup(3));
    race_->changePasses([](LapBook& book) { book.rewrite({{1, list("1 2")}}); });
    PointTransfer transfer(1);
    const auto look = [&](const QString& there) {
        const int taken = transfer.take(*race_, *registration_, list(there)).passes;
        return QString("%1: %2").arg(taken).arg(bibs(race_->book().lap(1)));
    };
    EXPECT_EQ(look("1 2 3 4 5 6 7"), "4: 1 2 3 4 5 6");
    EXPECT_TRUE(transfer.hasMore());
    EXPECT_EQ(look("1 2 3 4 5 6 7"), "1: 1 2 3 4 5 6 7");
    EXPECT_EQ(look("1 2 3 4 5 6 7 7@10"), "1: 1 2 3 4 5 6 7 7!") << "the newest bib there is the one before";
    EXPECT_EQ(look("1 2 3 4 5 6 7 7@10 8@11"), "1: 1 2 3 4 5 6 7 7! 8");
    EXPECT_EQ(look("1 9@1 2 3 4 5 6 7 7@10 8@11"), "1: 1 9 2 3 4 5 6 7 7! 8") << "somebody was put in there";
    esborraEntrada(*race_, {1, 2});

    transfer = PointTransfer(1); // the program was started again
    registration_->enterInto(1, {.dorsal = 9, .given = at("10:12")}); // typed here, and not seen there
    EXPECT_EQ(look("1 2 3 4 5 6 7 7@10 8@11"), "0: 1 2 3 4 5 6 7 7! 8 9");

    race_->openNextLap();
    EXPECT_EQ(look("1 2 3 4 5 6 7 7@10 8@11 5@11:00 4@11:01"), "2: 1 2 3 4 5 6 7 7! 8 9 5 4");
}

TEST_F(PointOnTheCourse, PassesFollowAStartThatIsTypedAtThePointWhileNobodyLooks)
{
    start(9, oneGroup(3));
    linkCopy();
    ConsoleThere point(*this);
    clock_.pass(std::chrono::milliseconds(1700));
    point.race.startClock();
    for (int pass = 1; pass <= 4; ++pass) {
        clock_.pass(std::chrono::milliseconds(2400));
        point.registration.enterInto(1, {});
    }
    EXPECT_EQ(lookAtPoint(), QStringList({"0 00:02", "0 00:04", "0 00:07", "0 00:09"}));

    setBib(*race_, {1, 3}, 7);
    setBibs(point.race, 1, {{1, 5}, {2, 9}, {4, 3}});
    const common::RaceTime zero = point.race.clock().started()->zeroHour();
    putStartRight(point.race, zero.cutTo(1000) - common::RaceTime::ofSeconds(182));
    const QStringList now = {"5 03:05", "9 03:07", "7 03:09", "3 03:12"};
    EXPECT_EQ(lookAtPoint(), now);

    race_->startClock();
    const common::RaceTime zeroHere = race_->clock().started()->zeroHour();
    putStartRight(*race_, zeroHere - common::RaceTime::ofSeconds(10));
    EXPECT_EQ(passesOnDisk(1), now) << "the clock here has not timed them";
}

TEST_F(PointOnTheCourse, PassesAreKnownByTheirKeysWhateverIsPutRightThereWhileNobodyLooks)
{
    start(9, oneGroup(3));
    linkCopy();
    ConsoleThere point(*this);
    clock_.pass(std::chrono::milliseconds(1737));
    point.race.startClock();
    for (const int dorsal : {1, 2, 3, 0, 4, 0, 5}) {
        clock_.pass(std::chrono::milliseconds(2418));
        point.registration.enterInto(1, {.dorsal = dorsal});
    }
    EXPECT_EQ(
        lookAtPoint(), QStringList({"1 00:02", "2 00:04", "3 00:07", "0 00:09", "4 00:12", "0 00:14", "5 00:16"}));

    esborraEntrada(point.race, {1, 2});
    putStartRight(point.race, common::RaceTime::ofSeconds(10 * 3600 - 60));
    EXPECT_EQ(lookAtPoint(), QStringList({"1 01:04", "3 01:08", "0 01:11", "4 01:13", "0 01:16", "5 01:18"}));

    setBib(point.race, {1, 2}, 6);
    esborraEntrada(point.race, {1, 3}); // a moment behind him
    EXPECT_EQ(lookAtPoint(), QStringList({"1 01:04", "6 01:08", "4 01:13", "0 01:16", "5 01:18"}));

    setTime(point.race, {1, 4}, at("02:16"));
    esborraEntrada(point.race, {1, 1});
    EXPECT_EQ(lookAtPoint(), QStringList({"6 01:08", "4 01:13", "0 02:16", "5 01:18"}));
}

TEST_F(PointOnTheCourse, PassesWithoutTimesAreKnownByTheirKeysToo)
{
    start(9, oneGroup(3));
    set(&LapOptions::withoutTimes, true);
    linkCopy();
    ConsoleThere point(*this);
    for (const int dorsal : {1, 0, 0, 0, 2}) {
        clock_.pass(std::chrono::milliseconds(2418));
        point.registration.enterInto(1, {.dorsal = dorsal});
    }
    EXPECT_EQ(lookAtPoint(), QStringList({"1", "0", "0", "0", "2"}));
    setBibs(point.race, 1, {{3, 5}, {4, 6}});
    EXPECT_EQ(lookAtPoint(), QStringList({"1", "0", "5", "6", "2"}));
}

TEST_F(PointOnTheCourse, WhoHasNoTimeThereHasNoneHereUntilItIsTyped)
{
    start(9, oneGroup(3));
    PointTransfer transfer(1);
    const auto look = [&](const char* there) {
        clock_.pass(std::chrono::seconds(700));
        transfer.take(*race_, *registration_, passes(there));
        return passesOnDisk(1);
    };
    look("1@10:00");
    EXPECT_EQ(look("1@10:00 2"), QStringList({"1 10:00", "2"}));
    EXPECT_EQ(look("1@10:00 2@10:50"), QStringList({"1 10:00", "2 10:50"}));
}

/// Any order of passes and corrections.
TEST_F(PointOnTheCourse, AfterALookBothListsAreTheSameOrTheOperatorIsTold)
{
    start(60, oneGroup(3));
    linkCopy();
    ConsoleThere point(*this);
    point.race.startClock();
    std::mt19937 random;
    const auto upTo = [&](int highest) { return std::uniform_int_distribution(1, highest)(random); };
    int dorsal = 0;
    const auto step = [&] {
        const int size = int(point.race.book().lap(1).size());
        const Place place{1, upTo(std::max(size, 1))};
        switch (size > 3 ? upTo(12) : 12) {
        case 1:
        case 2:
            return setBib(point.race, place, ++dorsal);
        case 3:
            return esborraEntrada(point.race, place);
        case 4:
            return void(insertPack(point.race, place, {++dorsal}));
        case 5:
            if (const auto time = point.race.book().at(place)->time())
                setTime(point.race, place, *time + common::RaceTime::ofSeconds(upTo(60)));
            return;
        case 6:
            return void(putStartRight(point.race, common::RaceTime::ofSeconds(10 * 3600 - upTo(120))));
        default:
            clock_.pass(std::chrono::milliseconds(upTo(9000)));
            point.registration.enterInto(1, {.dorsal = upTo(4) == 1 ? 0 : ++dorsal});
        }
    };
    for (int story = 1; story <= 10; ++story) {
        SCOPED_TRACE(story);
        for (LapRace* race : {&*race_, &point.race})
            race->changePasses([](LapBook& book) { book.rewrite({{1, {}}}); });
        dorsal = 0;
        PointTransfer transfer(1);
        for (bool isTold = false; !isTold && dorsal < 40;) {
            for (int steps = upTo(6); steps > 0; --steps)
                step();
            if (upTo(3) == 1)
                transfer = PointTransfer(1);
            do {
                const auto taken = transfer.take(*race_, *registration_, other().lap(1), other().clockStart());
                isTold = isTold || !taken.onlyHere.empty() || !taken.disputed.empty();
            } while (transfer.hasMore());
            if (!isTold)
                ASSERT_EQ(shown(race_->book().lap(1)), shown(other().lap(1)));
        }
    }
}

TEST_F(PointOnTheCourse, ThousandthsAreThoseOfThePointToo)
{
    start(9, oneGroup(3));
    set(&LapOptions::thousandths, true);
    linkCopy();
    ConsoleThere point(*this);
    const auto look = [&] {
        lookAtPoint();
        std::vector<qint64> times;
        for (const DadesPas& pass : race_->book().lap(1))
            times.push_back(pass.time()->thousandths());
        return times;
    };
    clock_.pass(std::chrono::milliseconds(1737));
    point.race.startClock();
    for (const int dorsal : {1, 2}) {
        clock_.pass(std::chrono::milliseconds(2418));
        point.registration.enterInto(1, {.dorsal = dorsal});
    }
    EXPECT_EQ(look(), (std::vector<qint64>{2418, 4836}));
    putStartRight(point.race, common::RaceTime::ofSeconds(10 * 3600 + 2));
    EXPECT_EQ(look(), (std::vector<qint64>{2155, 4573}));
    putStartRight(point.race, common::RaceTime::ofSeconds(10 * 3600 - 60));
    EXPECT_EQ(look(), (std::vector<qint64>{64155, 66573}));

    set(&LapOptions::thousandths, false);
    EXPECT_EQ(look(), (std::vector<qint64>{64000, 66000}));
    race_->changePasses([](LapBook& book) { book.rewrite({{1, {}}}); });
    EXPECT_EQ(look(), (std::vector<qint64>{64000, 66000})) << "into an empty list";
}

TEST_F(PointOnTheCourse, AReserveComputerBringsNobodyBackAndTakesNobodyAway)
{
    start(9, oneGroup(3));
    PointTransfer(1).take(*race_, *registration_, passes("1@10:00 2@10:05 3@10:10 4@10:15"));
    esborraEntrada(*race_, {1, 2});
    PointTransfer reserve(1);
    std::vector<int> told;
    const auto look = [&](const QString& there) {
        told = bibsOf(reserve.take(*race_, *registration_, passes(there)).onlyHere);
        return passesOnDisk(1);
    };
    {
        const test::FullDisk full(0);
        EXPECT_THROW(look("1@10:01 0@10:06 4@10:14"), platform::Failure);
    }
    EXPECT_EQ(look("1@10:01 0@10:06 4@10:14"), QStringList({"1 10:01", "3 10:10", "4 10:14"}));
    EXPECT_EQ(told, std::vector{3}) << "it has missed him";
    EXPECT_EQ(look("1@10:01 2@10:06 4@10:14"), QStringList({"1 10:01", "3 10:10", "4 10:14"})) << "2 was deleted here";
    EXPECT_EQ(told, std::vector<int>());

    reserve = PointTransfer(1); // one that begins only now
    look("");
    look("0@10:17");
    EXPECT_EQ(look("5@10:17"), QStringList({"1 10:01", "3 10:10", "4 10:14", "5 10:17"}));
}

TEST_F(PointOnTheCourse, WhenTheFirstComputerComesBackAfterItsReserveNothingIsAsItWasBeforeItWasPutRightHere)
{
    const struct {
        const char* name;
        const char* reserve;
        const char* meanwhile;
        const char* result;
    } cases[] = {
        {"the reserve has its own hour", "1@29 2@30 4@33 5@35 6@37", "1@29 8@30 3@32 4@33 5@35 6@37",
            "1@20 8@21 3@23 4@24 6@28 7@55"},
        {"and has seen only those to come", "9@50", "1@20 8@21 3@23 4@24 5@26 6@28 9@50",
            "1@20 8@21 3@23 4@24 6@28 9@50 7@55"},
    };
    start(9, oneGroup(3));
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        race_->changePasses([](LapBook& book) { book.rewrite({{1, {}}}); });
        const auto look = [&](const char* there) {
            PointTransfer(1).take(*race_, *registration_, list(there));
            return shown(race_->book().lap(1));
        };
        look("1@20 2@21 3@23 4@24 5@26 6@28");
        setBib(*race_, {1, 2}, 8);
        EXPECT_EQ(look(c.reserve), shown(list(c.meanwhile)));
        esborraEntrada(*race_, {1, 5});
        for (int times = 1; times <= 2; ++times)
            EXPECT_EQ(look("1@20 2@21 3@23 4@24 5@26 6@28 7@55"), shown(list(c.result)));
    }
}

TEST_F(PointOnTheCourse, WhoeverCameFromTheFirstComputerIsKnownAgainThoughAllOthersMoveToItsClock)
{
    start(9, oneGroup(3));
    const char* first = "1@10 2@12 3@14 4@16";
    PointTransfer(1).take(*race_, *registration_, list(first));
    setBib(*race_, {1, 2}, 8);
    PointTransfer reserve(1);
    for (const char* there : {"", "5@40", "5@40 6@45"})
        reserve.take(*race_, *registration_, list(there));
    PointTransfer(1).take(*race_, *registration_, list(first + QString(" 5@28 6@33 7@50")));
    EXPECT_EQ(shown(race_->book().lap(1)), shown(list("1@10 8@12 3@14 4@16 5@28 6@33 7@50")));
}

TEST_F(PointOnTheCourse, AWrongBibThatIsDeletedWhileTheReserveIsReadDoesNotComeBackWithTheFirstComputer)
{
    start(9, oneGroup(3));
    const char* first = "1@10 2@12 8@14 4@16 5@18";
    PointTransfer(1).take(*race_, *registration_, list(first));
    const LapPasses missed = PointTransfer(1).take(*race_, *registration_, list("1@19 2@21 3@23 4@25 5@27")).onlyHere;
    EXPECT_EQ(bibsOf(missed), std::vector{8});
    esborraEntrada(*race_, {1, 3});
    PointTransfer(1).take(*race_, *registration_, list(first + QString(" 7@30")));
    EXPECT_EQ(shown(race_->book().lap(1)), shown(list("1@10 2@12 3@14 4@16 5@18 7@30")));
}

TEST_F(PointOnTheCourse, AWrongBibOfAReserveComputerIsNamedOnceItIsPutRightThere)
{
    const struct {
        const char* seen;
        const char* there;
        const char* putRight;
        std::vector<int> missed;
        const char* result;
    } cases[] = {
        {"1@0 2@32 3@32 4@35", "1@1 8@31 2@33 4@36", "1@1 3@31 2@33 4@36", {3}, "1 8 2 3 4"},
        {"1@0 2@55 3@56 4@56", "1@1 4@54 0@54 8@55 3@55", "1@1 4@54 0@54 2@55 3@55", {}, "1 4 2 8 3"},
    };
    start(9, oneGroup(3));
    for (const auto& c : cases) {
        SCOPED_TRACE(c.result);
        race_->changePasses([](LapBook& book) { book.rewrite({{1, {}}}); });
        PointTransfer(1).take(*race_, *registration_, list(c.seen));
        PointTransfer reserve(1);
        EXPECT_EQ(bibsOf(reserve.take(*race_, *registration_, list(c.there)).onlyHere), c.missed);
        EXPECT_EQ(bibsOf(reserve.take(*race_, *registration_, list(c.putRight)).onlyHere), std::vector{8});
        EXPECT_EQ(bibs(race_->book().lap(1)), c.result);
    }
}

TEST_F(PointOnTheCourse, ABibThatStandsTwiceHereHidesNoPassOfThePoint)
{
    start(9, oneGroup(3));
    race_->changePasses([](LapBook& book) { book.rewrite({{1, passes("1@10:00 2@10:01 1@10:30")}}); });
    PointTransfer(1).take(*race_, *registration_, passes("1@10:00 2@10:01 3@10:02"));
    EXPECT_EQ(bibs(race_->book().lap(1)), "1 2 3 1");
}

TEST_F(PointOnTheCourse, AnOlderListHereAndALinkToAnotherRaceLoseNobody)
{
    start(9, oneGroup(3));
    PointTransfer(1).take(*race_, *registration_, list("5 6 8"));
    race_->changePasses([](LapBook& book) { book.rewrite({{1, list("5")}}); });
    PointTransfer(1).take(*race_, *registration_, list("5 8"));
    EXPECT_EQ(bibs(race_->book().lap(1)), "5 8") << "an older copy of the list was brought back here";
    PointTransfer(1).take(*race_, *registration_, {}); // the point was linked to another race by mistake
    PointTransfer(1).take(*race_, *registration_, list("5 7 4@8"));
    EXPECT_EQ(bibs(race_->book().lap(1)), "5 7 4");
}

TEST_F(PointOnTheCourse, LapsWithoutTimesFollowEachOtherInOneList)
{
    start(9, oneGroup(3));
    race_->openNextLap();
    PointTransfer(1).take(*race_, *registration_, passes("1 2 3"));
    PointTransfer(1).take(*race_, *registration_, passes("1 2 3 1 2"));
    EXPECT_EQ(bibs(race_->book().lap(1)), "1 2 3 1 2");
}

TEST_F(PointOnTheCourse, WhatBothPutRightInTheirOwnWayIsOnePassOnceTheyAgree)
{
    start(9, oneGroup(3));
    PointTransfer transfer(1);
    transfer.take(*race_, *registration_, list("1 2"));
    setBib(*race_, {1, 2}, 3);
    EXPECT_EQ(transfer.take(*race_, *registration_, list("1 4@2")).disputed, (std::vector{3, 4}));
    EXPECT_EQ(transfer.take(*race_, *registration_, list("1 3@2")).disputed, std::vector<int>());
    EXPECT_EQ(bibs(race_->book().lap(1)), "1 3");
}

TEST_F(PointOnTheCourse, WhoIsDeletedAtThePointAndPassesLaterHasTheLaterTimeHere)
{
    start(9, oneGroup(3));
    PointTransfer transfer(1);
    const auto look = [&](const QString& there) {
        transfer.take(*race_, *registration_, passes(there));
        return passesOnDisk(1);
    };
    look("1@10:00 3@10:01 2@10:02");
    {
        const test::FullDisk full(0);
        EXPECT_THROW(look("1@10:00 2@10:02"), platform::Failure);
    }
    EXPECT_EQ(look("1@10:00 2@10:02"), QStringList({"1 10:00", "2 10:02"})) << "once there is room again";
    EXPECT_EQ(look("1@10:00 2@10:02 3@15:00"), QStringList({"1 10:00", "2 10:02", "3 15:00"}));
}

TEST_F(PointOnTheCourse, WhatIsDeletedHereDoesNotComeBackFromThePoint)
{
    start(9, oneGroup(3));
    PointTransfer transfer(1);
    transfer.take(*race_, *registration_, passes("1@10:00"));
    esborraEntrada(*race_, {1, 1});
    transfer.take(*race_, *registration_, passes("1@10:00 2@10:01"));
    EXPECT_EQ(bibs(race_->book().lap(1)), "2");

    transfer.take(*race_, *registration_, passes("1@10:00 2@10:01 0@10:05"));
    esborraEntrada(*race_, {1, 2});
    PointTransfer(1).take(*race_, *registration_, passes("1@10:00 2@10:01 0@10:05"));
    EXPECT_EQ(bibs(race_->book().lap(1)), "2") << "one without a bib, and the transfer was started again";

    PointTransfer(1).take(*race_, *registration_, passes("2@10:01 3@10:05"));
    esborraEntrada(*race_, {1, 2});
    PointTransfer(1).take(*race_, *registration_, passes("2@10:01 3@35:00"));
    EXPECT_EQ(bibs(race_->book().lap(1)), "2 3") << "a false pass was deleted there too, and now he has come";
}

TEST_F(PointOnTheCourse, WhoseWrongBibWasPutRightHereMayComeAMinuteLater)
{
    start(9, oneGroup(3));
    linkCopy();
    ConsoleThere point(*this);
    point.race.startClock();
    const auto passThere = [&](int dorsal, int seconds) {
        clock_.pass(std::chrono::seconds(seconds));
        point.registration.enterInto(1, {.dorsal = dorsal});
    };
    const auto putRight = [&](const std::function<void()>& correctHere) {
        passThere(8, 10);
        lookAtPoint();
        correctHere();
        esborraEntrada(point.race, {1, int(point.race.book().lap(1).size())});
        passThere(8, 60);
        return lookAtPoint();
    };
    passThere(1, 10);
    passThere(2, 10);
    EXPECT_EQ(putRight([&] { esborraEntrada(*race_, {1, 3}); }), QStringList({"1 00:10", "2 00:20", "8 01:30"}));
    esborraEntrada(point.race, {1, 3});
    lookAtPoint();
    EXPECT_EQ(putRight([&] { setBib(*race_, {1, 3}, 3); }), QStringList({"1 00:10", "2 00:20", "3 01:40", "8 02:40"}));
}

}
