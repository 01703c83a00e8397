#include "platform/failure.h"
#include "racedata/timing/start_offsets.h"
#include "support/office.h"

#include <gtest/gtest.h>

namespace racedata {

namespace {

std::vector<Rider> listOf(int count)
{
    auto riders = test::someRiders(count);
    for (int i = 0; i < count; ++i)
        riders[size_t(i)].id = i + 1;
    return riders;
}

StartOffsets with(StartOffsets::Kind kind, int interval, int fromId = 0, int skip = 0)
{
    StartOffsets offsets;
    offsets.kind = kind;
    offsets.interval = interval;
    offsets.fromId = fromId;
    offsets.skip = skip;
    return offsets;
}

QString offsets(const std::vector<Rider>& riders)
{
    QStringList texts;
    for (const Rider& rider : riders)
        texts << rider.difTemps;
    return texts.join(u' ');
}

}

TEST(StartOffsets, AreGivenToAllOrFromARiderOn)
{
    using Kind = StartOffsets::Kind;
    const struct {
        const char* what;
        StartOffsets offsets;
        QString result;
    } cases[] = {
        {"the same for all", with(Kind::sameForAll, 45), "0:00:45 0:00:45 0:00:45 0:00:45 0:00:45"},
        {"one by one", with(Kind::oneByOne, 30), "0:00:00 0:00:30 0:01:00 0:01:30 0:02:00"},
        {"the same from the third on", with(Kind::sameForAll, 45, 3, 3), "0:00:00 0:00:30 0:03:45 0:03:45 0:03:45"},
        {"two minutes' pause before the third", with(Kind::oneByOne, 30, 3, 2),
            "0:00:00 0:00:30 0:03:00 0:03:30 0:04:00"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        auto riders = listOf(5);
        posarTempsSortida(riders, with(Kind::oneByOne, 30));
        posarTempsSortida(riders, c.offsets);
        EXPECT_EQ(offsets(riders), c.result);
    }
    auto many = listOf(1300);
    EXPECT_THROW(posarTempsSortida(many, with(Kind::oneByOne, 30)), platform::Failure);
}

TEST(StartOffsets, NumberTheStartUpwardsOrDownwards)
{
    using Numbers = StartOffsets::Numbers;
    const struct {
        Numbers numbers;
        int number;
        std::vector<int> orders;
    } cases[]
        = {{Numbers::none, 5, {0, 0, 0}}, {Numbers::upwards, 10, {11, 12, 13}}, {Numbers::downwards, 0, {3, 2, 1}}};
    for (const auto& c : cases) {
        auto riders = listOf(3);
        StartOffsets offsets;
        offsets.kind = StartOffsets::Kind::oneByOne;
        offsets.numbers = c.numbers;
        offsets.number = c.number;
        posarTempsSortida(riders, offsets);
        for (size_t i = 0; i < riders.size(); ++i)
            EXPECT_EQ(riders[i].orden, c.orders[i]);
    }
}

TEST(StartOffsets, AreTakenOffTheTimesThatThereAre)
{
    const struct {
        QString temps, total, offset, after, totalAfter;
    } cases[] = {
        {"01:10:20", "01:10:40", "0:00:30", "01:09:50", "01:10:10"},
        {"01:10:20", "99:99:99", "0:00:30", "01:09:50", "99:99:99"},
        {"01:10:20", "01:10:20", "0", "01:10:20", "01:10:20"},
        {"99:99:99", "99:99:99", "0:00:30", "99:99:99", "99:99:99"},
        {"", "", "0:00:30", "", ""},
        {"00:00:20", "00:01:00", "0:00:30", "00:00:20", "00:01:00"},
    };
    for (const auto& c : cases) {
        std::vector<Rider> riders(1);
        riders[0].temps = c.temps;
        riders[0].tempsTotal = c.total;
        riders[0].difTemps = c.offset;
        restaDifTemps(riders);
        EXPECT_EQ(riders[0].temps, c.after);
        EXPECT_EQ(riders[0].tempsTotal, c.totalAfter);
        restaDifTemps(riders);
        EXPECT_EQ(riders[0].temps, c.after) << "once is enough";
    }
}

TEST(StartOffsets, ThatDifferFromThoseOfTheCategoryAreNamed)
{
    std::vector<Rider> riders(9);
    for (size_t i = 0; i < riders.size(); ++i) {
        riders[i].dorsal = int(i) + 1;
        riders[i].categoria = i < 4 ? "CADET" : i < 7 ? "JUNIO" : "ELITE";
        riders[i].difTemps = i < 3 ? "0:05:00" : "";
    }
    riders[6].difTemps = "0:05:00"; // he was a cadet when they were given
    riders[8].difTemps = "0:01:00"; // one by one
    EXPECT_EQ(withOtherOffset(riders, CategoryStarts(riders)), (std::vector{4, 7}));
}

TEST(StartOffsets, OfSomebodyAloneInHisCategoryAreComparedWithThoseOfTheRace)
{
    const struct {
        const char* what;
        std::vector<const char*> cadets, juniors;
        const char* alone;
        bool isNamed;
    } cases[] = {
        {"entered after all others had theirs", {"0:05:00", "0:05:00"}, {"0:05:00", "0:05:00"}, "", true},
        {"which were several", {"0:05:00", "0:05:00"}, {"0:10:00", "0:10:00"}, "", true},
        {"with one of them", {"0:05:00", "0:05:00"}, {"0:10:00", "0:10:00"}, "0:10:00", false},
        {"with the gun, as others", {"", ""}, {"0:10:00", "0:10:00"}, "", false},
        {"the first of a start one by one", {"0:01:00", "0:02:00"}, {"0:03:00", "0:04:00"}, "", false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        std::vector<Rider> riders(1);
        riders[0].dorsal = 9;
        riders[0].categoria = "F-ELI";
        riders[0].difTemps = c.alone;
        for (const auto& [category, offsets] : {std::pair("CADET", &c.cadets), std::pair("JUNIO", &c.juniors)})
            for (const char* offset : *offsets) {
                riders.emplace_back().categoria = category;
                riders.back().difTemps = offset;
            }
        EXPECT_EQ(withOtherOffset(riders, CategoryStarts(riders)), std::vector<int>(c.isNamed, 9));
    }
}

TEST(StartOffsets, AreSaidByCategory)
{
    std::vector<Rider> riders(8);
    for (size_t i = 0; i < riders.size(); ++i) {
        riders[i].categoria = i < 3 ? "CADET" : i < 6 ? "JUNIO" : "ELITE";
        riders[i].difTemps = i < 3 ? "" : i < 6 ? "0:05:00" : i < 7 ? "0:00:30" : "0:01:00";
    }
    riders[5].difTemps = ""; // he left with the cadets
    EXPECT_EQ(offsetsByCategory(riders), "CADET 0:00:00; ELITE 0:00:30 – 0:01:00; JUNIO 0:05:00");
}

TEST(StartOffsets, ThatArePutRightAfterwardsCountFromTheSameClock)
{
    std::vector<Rider> riders(2);
    for (Rider& rider : riders) {
        rider.temps = "01:05:00";
        rider.tempsTotal = "01:05:10"; // with a penalty
        rider.difTemps = "0:05:00";
    }
    riders[1].tempsSortida = "00:05:00:000"; // timed by the clock of a time trial
    riders[1].tempsArribada = "01:10:00:000";
    for (const auto& [offset, time, total] : {std::tuple("0:05:00", "01:00:00", "01:00:10"),
             std::tuple("0:04:00", "01:01:00", "01:01:10"), std::tuple("", "01:05:00", "01:05:10")}) {
        riders[0].difTemps = offset;
        restaDifTemps(riders);
        EXPECT_EQ(riders[0].temps, time);
        EXPECT_EQ(riders[0].tempsTotal, total);
        EXPECT_EQ(riders[1].temps, "01:05:00");
    }
}

}
