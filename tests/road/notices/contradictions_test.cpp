#include "road/entry_prompts.h"
#include "road/finish_fixture.h"
#include "road/texts.h"

#include <gtest/gtest.h>

namespace road {

class Contradictions : public FinishFixture {
protected:
    /// As it stays in sight.
    static QString kept(const QString& remark) { return remark.chopped(1) + ". " + text::lookAtThoseWithHim; }
};

TEST_F(Contradictions, WhoeverIsGivenAnEarlierTimeThanTheBunchStaysNamedUntilEitherTimeIsPutRight)
{
    const struct {
        const char* what;
        const char* typed;
        std::vector<int> corrected;
    } cases[] = {
        {"8 and 9 were forgotten", "1 031000 2 031700 3 031700 8 031645 9 031650", {4, 5}},
        {"the time of 2 was typed too late", "1 031000 2 032700 8 031745 9 031750", {2}},
    };
    for (const auto& c : cases)
        for (const bool withTimes : {true, false}) {
            SCOPED_TRACE(c.what);
            open(12);
            keys(c.typed);
            EXPECT_TRUE(entry_->refusals().reasons().isEmpty());
            entry_->setEntersTimes(withTimes);
            const auto comesIn = [&](int dorsal) {
                keys(QString::number(dorsal));
                if (withTimes)
                    keys(entry_->boxes().temps);
            };
            comesIn(4);
            const QString named = kept(text::timeOfOneNeighbour.with(4, 9, rider(9)->temps, 2, rider(2)->temps));
            EXPECT_EQ(entry_->problem(), named) << "it is heard";
            comesIn(5);
            EXPECT_EQ(entry_->problem(), "") << "once for each group";
            EXPECT_EQ(messageOf(*entry_).count(named), 1) << "and stays in sight";
            for (const int dorsal : c.corrected) {
                EXPECT_FALSE(entry_->refusals().reasons().isEmpty());
                correctTime(dorsal, "03:17:00");
            }
            EXPECT_TRUE(entry_->refusals().reasons().isEmpty());
        }
}

TEST_F(Contradictions, WhoeverStandsBehindALaterTimeStaysNamedAsLongAsSomebodyHasOne)
{
    open(12);
    keys("1 031000 2 032700 3 032700 8 031745 9 031750 4 031750");
    const auto named
        = [](int ahead) { return kept(text::timeOfOneNeighbour.with(4, 9, "03:17:50", ahead, "03:27:00")); };
    EXPECT_EQ(entry_->refusals().reasons(), QStringList(named(2)));
    correctTime(2, "031700");
    EXPECT_EQ(entry_->refusals().reasons(), QStringList(named(3)));
    doOnce(4, EntryMode::remove);
    EXPECT_EQ(entry_->refusals().reasons(), QStringList()) << "he was misread";
}

TEST_F(Contradictions, WhoeverIsGivenATimeThatMayHaveBeenTypedTooLateStaysNamed)
{
    const struct {
        const char* what;
        const char* typed;
        bool isNamed;
    } cases[] = {
        {"the first of all has 1:05:00 for 1:00:00", "2 010500 6 010005", true},
        {"so has a group behind another one", "1 010000 3 010000 2 010500 4 010500 6 010005 5 010005", true},
        {"6 was forgotten in the group before", "1 010000 2 010500 6 010000", false},
        {"6 was forgotten between two groups ahead", "1 010000 3 010200 2 010500 6 010100", false},
        {"the next group has come in too", "2 010500 6 010005 4 010600", false},
    };
    for (const auto& c : cases)
        for (const bool withTimes : {true, false}) {
            SCOPED_TRACE(c.what);
            open(12);
            keys(c.typed);
            entry_->setEntersTimes(withTimes);
            for (const int dorsal : {7, 8, 9})
                pickTwice(dorsal);
            EXPECT_EQ(entry_->refusals().dorsals(), c.isNamed ? std::vector{7} : std::vector<int>());
        }
}

TEST_F(Contradictions, WhoeverHasATimeThatWasTypedTooLateStaysNamedUntilHisOwnIsPutRight)
{
    const auto named = [this] {
        const QStringList reasons = entry_->refusals().reasons();
        return reasons.join(' ').remove(". " + text::lookAtThoseWithHim);
    };
    const auto comeIn = [&] {
        open(12);
        keys("2 010500 4 010500 6 010005");
        entry_->setEntersTimes(false);
        keys("7 8");
        EXPECT_EQ(named(), text::timeOfOneNeighbour.with(7, 2, "01:05:00", 6, "01:00:05").chopped(1));
    };
    comeIn();
    correctTime(2, "010000");
    correctTime(4, "010000");
    EXPECT_EQ(named(), text::stillHasTime.with(7, "01:05:00", 6, "01:00:05").chopped(1));
    correctTime(7, "010005");
    EXPECT_EQ(named(), text::stillHasTime.with(8, "01:05:00", 7, "01:00:05").chopped(1)) << "he came in with 7";
    correctTime(8, "010005");
    EXPECT_EQ(named(), "");

    comeIn(); // 6 was forgotten, and his row is put in front
    move(6, 2);
    EXPECT_EQ(named(), "");
}

TEST_F(Contradictions, OnceTheNamedRiderIsPutRightTheNextOneWithHisTimeIsNamed)
{
    const struct {
        const char* what;
        std::function<void()> putsRight;
        std::vector<int> named;
    } cases[] = {
        {"he gets another time", [&] { correctTime(7, "010005"); }, {8}},
        {"so did the next one before him",
            [&] {
                correctTime(8, "010005");
                correctTime(7, "010005");
            },
            {9}},
        {"all of them one after the other",
            [&] {
                press(7, EntryMode::time);
                keys("010005 010005 010005");
            },
            {}},
        {"he was misread", [&] { doOnce(7, EntryMode::remove); }, {8}},
        {"he was misread, and the right one is put in his place",
            [&] {
                doOnce(7, EntryMode::remove);
                doOnce(8, EntryMode::insert);
                keys("10 -");
                keys(entry_->boxes().temps);
                EXPECT_EQ(list(), "2 4 6 10 8 9") << rider(10)->temps.toStdString();
            },
            {8}},
        {"the last one was misread, and so was the named one",
            [&] {
                for (const int dorsal : {9, 8, 7})
                    doOnce(dorsal, EntryMode::remove);
                pickTwice(10);
            },
            {10}},
        {"he comes in once more", [&] { keys("7 - 010600"); }, {8}},
        {"he has withdrawn",
            [&] {
                entry_->press(EntryMode::withdrawn);
                keys("7");
            },
            {8}},
        {"his time was right", [&] { correctTime(7, "010500"); }, {}},
        {"he lost a lap, and his time is as it was",
            [&] {
                doOnce(7, EntryMode::laps);
                keys("1");
            },
            {7}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        openCircuit(12, 0);
        keys("2 - 010500 4 - 010500 6 - 010005");
        for (const int dorsal : {7, 8, 9})
            pickTwice(dorsal);
        EXPECT_EQ(entry_->refusals().dorsals(), std::vector{7});
        c.putsRight();
        EXPECT_EQ(entry_->refusals().dorsals(), c.named) << entry_->refusals().reasons().join('\n').toStdString();
    }
}

TEST_F(Contradictions, OnceATimeIsPutRightTheNextOneWhoStillHasItIsMentioned)
{
    open(12);
    keys("3 015525");
    entry_->setEntersTimes(false);
    keys("5 7");
    const auto remarkOnCorrecting = [this](int dorsal, const char* time) {
        correctTime(dorsal, time);
        return entry_->remark();
    };
    EXPECT_EQ(remarkOnCorrecting(3, "015525"), "") << "it was right";
    EXPECT_EQ(remarkOnCorrecting(3, "015505"), QString(text::stillHasTime.with(5, "01:55:25", 3, "01:55:05")));
    EXPECT_EQ(remarkOnCorrecting(5, "015505"), QString(text::stillHasTime.with(7, "01:55:25", 5, "01:55:05")));
    EXPECT_EQ(remarkOnCorrecting(7, "015505"), "");
}

TEST_F(Contradictions, InAWholeEventWhoeverStandsBehindALaterTimeStaysNamedWhicheverRaceItIsOf)
{
    const struct {
        const char* what;
        const char* typed;
        int late;
    } cases[] = {
        {"two of the other race", "1 005000 2 005010 4 005020 5 005030 7 010500 8 010005 10 010010", 7},
        {"one of each", "1 005000 2 005010 4 005020 5 005030 19 005040 8 010500 7 010005 10 010010", 8},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        openEvent(23);
        keys(c.typed);
        entry_->setEntersTimes(false);
        const QStringList named = {kept(text::timeOfOneNeighbour.with(11, 10, "01:00:10", c.late, "01:05:00"))};
        keys("11");
        EXPECT_EQ(entry_->refusals().reasons(), named);
        keys("14 13");
        EXPECT_EQ(entry_->refusals().reasons(), named);
        const common::Refusals refusals = entry_->refusals();
        start();
        entry_->goOnWith(refusals);
        entry_->setEntersTimes(false);
        keys("20 16");
        EXPECT_EQ(rider(16)->temps, "01:00:10");
        EXPECT_EQ(entry_->refusals().reasons(), named);
        for (const int number : {1, 2, 0}) {
            const auto earlier = std::move(entry_);
            start(number);
            entry_->goOnBehind(*earlier);
            keys(number == 1 ? "22 010600" : number == 2 ? "23 010600" : "17 010600");
            EXPECT_EQ(entry_->refusals().dorsals(), std::vector{11}) << number;
        }
        correctTime(c.late, "010000");
        EXPECT_EQ(entry_->refusals().reasons(), QStringList());
    }
}

TEST_F(Contradictions, WhoeverStandsBehindALaterTimeStaysNamedWhileTheOtherRaceComesIn)
{
    openEvent(15, 1);
    keys("1 031000 4 032700 7 031745 10 031750 13 031750");
    const QStringList named = entry_->refusals().reasons();
    EXPECT_EQ(named.size(), 1);
    const auto earlier = std::move(entry_);
    start(2);
    entry_->goOnBehind(*earlier);
    keys("2 031900");
    EXPECT_EQ(list(), "2");
    EXPECT_EQ(entry_->refusals().reasons(), named);
}

}
