#include "racedata/bibs/shared_bibs.h"

#include "support/office.h"

namespace racedata {

class SharedBibs : public test::Office { };

TEST_F(SharedBibs, RidersAreNamedTogether)
{
    std::vector<Rider> team = test::someRiders(2);
    EXPECT_EQ(ajuntaNomsDorsal(team), "(Vidal,O)(Roca,M)");
    EXPECT_EQ(ajuntaNomsDorsal({}), "");

    team[1].copa = "b";
    team[1].categoria = "JUN";
    const QString segments = ajuntaNomsDorsal(team, SharedNames::asSegments);
    ASSERT_EQ(segments.size(), 96);
    EXPECT_EQ(segments.mid(48), "   2b  ESP19860202  Roca,Marc             JUN  ,");
}

TEST_F(SharedBibs, TheirNamesAreStoredAndEmptied)
{
    const auto race = this->race(3);
    race->store(common::Change::riders, [](platform::Transaction& transaction) {
        posaNomsDorsal(transaction, "master", {{1, "(O'BRIEN,S)"}, {2, QString(60, u'x')}, {99, "nobody"}});
    });
    const auto riders = ridersOf(*race);
    EXPECT_EQ(riders[0].noms, "(O'BRIEN,S)");
    EXPECT_EQ(riders[1].noms.size(), 49);
    race->store(common::Change::riders, [](platform::Transaction& transaction) { esborraNoms(transaction, "master"); });
    EXPECT_EQ(ridersOf(*race)[0].noms, "");
}

}
