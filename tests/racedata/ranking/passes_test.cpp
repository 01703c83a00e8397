#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/ranking/passes.h"
#include "support/office.h"

#include <gtest/gtest.h>

namespace racedata {

namespace {

std::vector<Rider> threeRiders()
{
    std::vector<Rider> riders = test::someRiders(3);
    for (const PassColumns& columns : passColumns)
        esborraPuntsPasos(riders, columns);
    return riders;
}

PassOrder order(const std::vector<std::pair<QString, int>>& places)
{
    PassOrder result;
    for (const auto& [dorsal, points] : places)
        result.places.push_back({dorsal, points});
    return result;
}

}

TEST(Passes, ClimbsCountByTheirCategory)
{
    auto riders = threeRiders();
    const auto climb = [](int number, const char16_t* category) {
        return RacePass{Special::muntanya, number, "Coll", QString::fromUtf16(category), {}, false, {}};
    };
    calculaPuntsPasos(riders, climb(1, u"FC"), order({{"1", 12}, {"2", 8}}), 1);
    calculaPuntsPasos(riders, climb(2, u"2ª"), order({{"2", 5}, {"", 3}, {"007", 2}, {"1", 1}}), 1);
    EXPECT_EQ(riders[0].puntsMunt, 13);
    EXPECT_EQ(riders[0].llocsCatPort, "10000");
    EXPECT_EQ(riders[0].ultimpasMunt, "2201");
    EXPECT_EQ(riders[1].puntsMunt, 13);
    EXPECT_EQ(riders[1].llocsCatPort, "00100");
    EXPECT_EQ(riders[1].ultimpasMunt, "2205");
    EXPECT_EQ(riders[2].puntsMunt, 0);
}

TEST(Passes, SprintsCountAsManyPlacesAsTheRaceAsksFor)
{
    const struct {
        int counted;
        const char* first;
        const char* third;
    } cases[] = {{0, "000", "000"}, {1, "200", "000"}, {2, "200", "000"}, {3, "200", "002"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.counted);
        auto riders = threeRiders();
        for (const int number : {1, 2})
            calculaPuntsPasos(riders, {Special::metesVolants, number, "Vila", {}, {}, false, {}},
                order({{"1", 10}, {"2", 5}, {"3", 1}}), c.counted);
        EXPECT_EQ(riders[0].llocsMV, c.first);
        EXPECT_EQ(riders[2].llocsMV, c.third);
        // Text order decides between last passes: ten points beat five.
        EXPECT_GT(riders[0].ultimpasMV, riders[1].ultimpasMV);
    }
}

TEST(Passes, EachPassHasTheScaleThatItsKindAndClimbAskFor)
{
    common::RegistreCursa record;
    record.puntsMuntanya1 = "00110";
    record.puntsMuntanya2 = "00105";
    record.puntsMetesVolants = "00103";
    const auto named = [](std::initializer_list<std::pair<QString, QString>> passes, common::PassList::Kind kind) {
        common::PassList list;
        for (const auto& [name, climb] : passes)
            list.passes.push_back({name, climb});
        return list.text(kind);
    };
    using Kind = common::PassList::Kind;
    record.passosMuntanya = named({{"A", ""}, {"B", u"2ª"_qs}, {"C", ""}}, Kind::mountain);
    record.fitxersMuntanya = "NS";
    record.passosInterVolta = named({{"Km 40/80", ""}}, Kind::plain);

    const auto climbs = passesOf(record, Special::muntanya);
    ASSERT_EQ(climbs.size(), 3u);
    EXPECT_EQ(climbs[0].scale.of(1), 10);
    EXPECT_EQ(climbs[1].scale.of(1), 5);
    EXPECT_EQ(climbs[2].scale.of(1), 5);
    EXPECT_FALSE(climbs[0].givesBonus);
    EXPECT_TRUE(climbs[1].givesBonus);
    const auto laps = passesOf(record, Special::interVolta);
    ASSERT_EQ(laps.size(), 1u);
    EXPECT_EQ(laps[0].scale.of(1), 3);
    EXPECT_EQ(laps[0].fileName(), "IV1 -  Km 40-80.pas");
}

class PassFiles : public test::Office { };

TEST_F(PassFiles, KeepTitlesWithCommasAndPlacesThatNobodyTook)
{
    const QString path = platform::joined(installation().folders().cursa, "MV1 -  Vila.pas");
    EXPECT_FALSE(PassOrder::read(path));
    PassOrder written = order({{"12", 3}, {"", 2}, {"007", 1}});
    written.title = "Meta volant de :  Vila, centre";
    written.write(path);
    EXPECT_EQ(PassOrder::read(path), written);
    EXPECT_EQ(platform::readLines(path)->at(1), " 3 ");
}

}
