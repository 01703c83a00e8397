#include "shell/example_race.h"

#include "platform/files/paths.h"
#include "racedata/ranking/passes.h"
#include "setup/race/new_race.h"
#include "shell/race_lists.h"
#include "support/office.h"

#include <algorithm>

namespace shell {

class ExampleTest : public test::Office { };

TEST_F(ExampleTest, IsAFinishedRaceWithItsPassesAndSettings)
{
    addExampleRace(installation());
    const Place races = Place::of(installation(), List::curses);
    const auto entries = entriesOf(races);
    ASSERT_EQ(entries.size(), 1u);
    common::Race race(installation(), platform::joined(races.folder, entries[0].name));
    EXPECT_FALSE(setup::esCursaNova(race));
    EXPECT_EQ(race.record().titolCursa, entries[0].title);
    EXPECT_EQ(race.record().camiCursa, race.folder());
    EXPECT_EQ(race.record().grup(1).km, 142.5);
    EXPECT_TRUE(race.record().categoriesProva.contains("'SUB23'"));

    const auto riders = ridersOf(race);
    EXPECT_EQ(riders.size(), 60u);
    EXPECT_GT(
        std::count_if(riders.begin(), riders.end(), [](const auto& rider) { return rider.clasificacio > 0; }), 40);
    for (const auto kind : {racedata::Special::muntanya, racedata::Special::metesVolants}) {
        const auto passes = racedata::passesOf(race.record(), kind);
        ASSERT_EQ(passes.size(), 2u);
        for (const racedata::RacePass& pass : passes) {
            const auto order = racedata::PassOrder::read(race.file(pass.fileName()));
            ASSERT_TRUE(order);
            for (size_t place = 0; place < order->places.size(); ++place)
                EXPECT_EQ(order->places[place].points, pass.scale.of(int(place) + 1)) << order->title.toStdString();
        }
    }
}

}
