#include "racedata/timing/start_order.h"

#include "platform/failure.h"
#include "racedata/timing/start_order_file.h"
#include "racedata/timing/start_times.h"
#include "support/office.h"

namespace racedata {

namespace {

using common::RaceTime;

struct Field {
    explicit Field(int count)
        : starters(size_t(count))
    {
        for (Starter& starter : starters) {
            list.push_back(&starter);
            starter.dorsal = starter.orden = int(list.size());
        }
    }
    /// In minutes.
    QString starts() const
    {
        QStringList texts;
        for (const Starter& starter : starters)
            texts.append(QString::number(double(starter.start(0).value().seconds()) / 60));
        return texts.join(u' ');
    }

    Starters starters;
    StartList list;
};

constexpr RaceTime minutes(int count)
{
    return RaceTime::ofSeconds(count * 60);
}

std::vector<int> bibsOf(const StartList& list)
{
    std::vector<int> bibs;
    for (const Starter* starter : list)
        bibs.push_back(starter->dorsal);
    return bibs;
}

TEST(StartTimes, FollowIntervalsAndGroups)
{
    const struct {
        int riders;
        int lastRiders;
        StartGroups groups;
        const char* starts;
    } cases[] = {
        {6, 0, {}, "0 1 2 3 4 5"},
        {6, 3, {}, "0 1 2 3 5 7"},
        {7, 0, {3, false}, "0 0 0 1 1 1 2"},
        {7, 0, {3, true}, "0 1 1 1 2 2 2"},
        {6, 0, {3, true}, "0 0 0 1 1 1"},
        {6, 2, {2, false}, "0 0 1 1 3 3"},
    };
    for (const auto& c : cases) {
        Field field(c.riders);
        tempsSortidaCRI(field.list, 0, 0, {}, {minutes(1), minutes(2), c.lastRiders, c.groups});
        EXPECT_EQ(field.starts(), c.starts);
    }
}

TEST(StartTimes, ChangeFromOneRiderOn)
{
    Field field(7);
    const StartGroups threes{3, true};
    tempsSortidaCRI(field.list, 0, 0, {}, {minutes(1), {}, 0, threes});
    tempsSortidaCRI(field.list, 0, 1, minutes(5), {minutes(2), {}, 0, threes});
    EXPECT_EQ(field.starts(), "0 5 5 5 7 7 7") << "those left over are a group only at the head of the list";

    tempsSortidaCRI(field.list, 0, 0, {}, {minutes(1)});
    retardaSortides(field.list, 0, 4, minutes(8), minutes(5), {});
    EXPECT_EQ(field.starts(), "0 1 2 3 8 10 11");

    field.list[5]->setStart(0, {});
    retardaSortides(field.list, 0, 4, minutes(9), minutes(1), {});
    EXPECT_FALSE(field.list[5]->start(0)) << "nobody knows when he starts";
    EXPECT_EQ(field.list[6]->start(0), minutes(12));
}

TEST(Draw, KeepsTheSetBibsAndPartsTheClubs)
{
    Field field(30);
    for (Starter& starter : field.starters)
        starter.club = QString::number(starter.dorsal % 4);
    std::mt19937 lot(7);
    const StartList drawn = sorteig(field.list, {12, 8, 99}, lot);

    EXPECT_EQ(drawn[0]->dorsal, 12);
    EXPECT_EQ(drawn[1]->dorsal, 8);
    EXPECT_TRUE(std::is_permutation(drawn.begin(), drawn.end(), field.list.begin(), field.list.end()));
    for (size_t i = 2; i < drawn.size(); ++i)
        EXPECT_TRUE(drawn[i]->club != drawn[i - 1]->club || drawn[i]->club == drawn.back()->club) << i;
    EXPECT_NE(bibsOf(sorteig(field.list, {12, 8}, lot)), bibsOf(drawn));
    EXPECT_TRUE(sorteig({}, {1}, lot).empty());
}

TEST(SecondRun, BeginsWithThoseWithoutATime)
{
    Field field(5);
    field.starters[0].setTime({1}, minutes(4));
    field.starters[2].setTime({1}, minutes(3));
    field.starters[4].setTime({1}, minutes(4));
    EXPECT_EQ(bibsOf(ordreSegonaManga(field.list, SecondRunOrder::winnerLast)), (std::vector{4, 2, 5, 1, 3}));
    EXPECT_EQ(bibsOf(ordreSegonaManga(field.list, SecondRunOrder::asInFirstRun)), (std::vector{4, 2, 1, 3, 5}));

    for (Starter& starter : field.starters)
        starter.categoria = starter.dorsal == 5 ? "JUNIO" : "ELITE";
    ordreSortidaCRI(field.list, {common::CategorySet({"JUNIO"}), {}, common::CategorySet({"ELITE"})}, 2);
    EXPECT_EQ(bibsOf(startListOf(field.starters, 2)), (std::vector{5, 4, 2, 1, 3}));
    numera(field.list, 1);
    field.starters[1].setOrder(1, 0);
    ordreSortidaCRI(field.list, {common::CategorySet({"JUNIO"})}, 1);
    EXPECT_EQ(bibsOf(startListOf(field.starters, 1)), (std::vector{5, 1, 3, 4})) << "nobody shares a number";

    for (Starter& starter : field.starters)
        starter.setOrder(1, 0);
    ordreSortidaCRI(field.list, {common::CategorySet({"JUNIO"})}, 1);
    EXPECT_EQ(bibsOf(startListOf(field.starters, 1)), (std::vector{5, 4, 3, 2, 1})) << "without a draw before";
}

TEST(OrderFile, IsReadLineByLine)
{
    const auto riders = OrderLines::of(
        {"Ordre,Lloc", "3,1,,7,ELITE, 40000001 ,Vidal, Jr.", "1,2", "", "2,3,*,9,ELITE,40000002,Roca\r"},
        OrderFile::riders);
    ASSERT_EQ(riders.lines.size(), 2u);
    EXPECT_EQ(riders.lines[0].key, "40000001");
    EXPECT_EQ(riders.lines[1].order, 2);
    EXPECT_EQ(riders.leftOut, (std::vector{1, 3}));

    for (const char* line : {"1,4,,Vallverd, C.C.", "1;4;;Vallverd, C.C.", "1\t4\t\tVallverd, C.C."})
        EXPECT_EQ(OrderLines::of({line}, OrderFile::teams).lines.at(0).key, "Vallverd, C.C.") << line;
    EXPECT_EQ(OrderLines::of({"1;4;40000001"}, OrderFile::classification).lines.at(0).key, "40000001");
}

}

}
