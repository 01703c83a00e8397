#include "common/values/dates.h"
#include "shell/jobs.h"

#include "shell/race_picture.h"
#include "shell/sport.h"
#include "shell/texts.h"
#include "timetrial/texts.h"

#include <gtest/gtest.h>

#include <set>

namespace shell {

using common::Job;
using T = common::RaceType;
using C = common::RaceCategory;

TEST(Jobs, AreOpenForTheRacesThatHaveThem)
{
    const Place oneDay{List::curses, "C:\\Brunvel\\Pruebas"};
    const Place track{List::pista, "C:\\Brunvel\\Pista"};
    const Place challenge{List::challenges, "C:\\Brunvel\\Challenges\\001 Copa"};
    const struct {
        const char* race;
        RaceState state;
        std::set<int> open; ///< the numbers of their buttons
    } cases[] = {
        {"new", {{T::linea, C::none}, oneDay}, {0, 1, 2, 3, 5, 7}},
        {"classified", {{T::linea, C::elitesSub23}, oneDay, 1, true}, {0, 1, 2, 3, 4, 5, 7, 16}},
        {"time trial", {{T::contrarrellotgeIndividual, C::juniors}, oneDay}, {0, 1, 2, 3, 5, 6, 7}},
        {"downhill", {{T::linea, C::descens}, oneDay}, {0, 1, 2, 3, 5, 6, 7}},
        {"schools", {{T::gynkama, C::escoles}, oneDay}, {0, 1, 2, 3, 7}},
        {"track", {{T::linea, C::pista}, track}, {0, 1, 3, 5, 7, 13, 14}},
        {"in a challenge", {{T::linea, C::juniors}, challenge}, {0, 1, 2, 3, 5, 7, 8}},
        {"classified there", {{T::linea, C::juniors}, challenge, 2, true}, {0, 1, 2, 3, 4, 5, 7, 8, 10, 11, 12, 16}},
        {"in the standings", {{T::linea, C::juniors}, challenge, 2, true, true},
            {0, 1, 2, 3, 4, 5, 7, 8, 9, 10, 11, 12, 16}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.race);
        std::set<int> open;
        for (const JobRules& rules : jobs())
            if (isOpen(rules, c.state))
                open.insert(rules.index);
        EXPECT_EQ(open, c.open);
    }
}

TEST(Jobs, WaitingForAnotherOneSaySo)
{
    const Place challenge{List::challenges, "C:\\Brunvel\\Challenges\\001 Copa"};
    const JobRules &add = rulesOf(Job::addToStandings), &view = rulesOf(Job::viewStandings);
    EXPECT_EQ(tipOf(add, {{T::linea, C::juniors}, challenge}), QString(text::classifyRaceFirst));
    EXPECT_EQ(tipOf(add, {{T::linea, C::juniors}, challenge, 1, true}), QString(add.tip));
    EXPECT_EQ(tipOf(view, {{T::linea, C::juniors}, challenge, 1, true}), text::addRaceFirst.with(text::addToStandings));
    EXPECT_EQ(tipOf(view, {{T::linea, C::juniors}, challenge, 1, true, true}), QString(view.tip));
}

TEST(Jobs, RidersOfAStageRaceAreRegisteredInTheFirstStage)
{
    const Place stages{List::voltes, "C:\\Brunvel\\Vueltas\\001 Volta"};
    const Place challenge{List::challenges, "C:\\Brunvel\\Challenges\\001 Copa"};
    EXPECT_TRUE(refusal(Job::registrations, {{}, stages, 1}).isEmpty());
    EXPECT_FALSE(refusal(Job::registrations, {{}, stages, 2}).isEmpty());
    EXPECT_TRUE(refusal(Job::finishEntry, {{}, stages, 2}).isEmpty());
    EXPECT_TRUE(refusal(Job::registrations, {{}, challenge, 2}).isEmpty());
}

TEST(RacePicture, FollowsTheKindOfRace)
{
    const struct {
        common::RaceKind kind;
        const char* picture;
    } cases[] = {
        {{T::contrarrellotgeIndividual, C::mountainBike, true}, "btt cri.jpg"},
        {{T::linea, C::mountainBike, true}, "BTT.jpg"},
        {{T::skySpeed, C::atletisme}, "atletisme cri.jpg"},
        {{T::resistencia, C::atletisme}, "atletisme.jpg"},
        {{T::contrarrellotgeIndividual, C::descens, true}, "descenso.jpg"},
        {{T::linea, C::descens, true}, "circuito.jpg"},
        {{T::linea, C::descens}, "descenso.jpg"},
        {{T::teamRelay, C::juniors}, "team relay.jpg"},
        {{T::linea, C::escoles}, "carretera.jpg"},
        {{T::linea, C::escoles, true}, "escuelas.jpg"},
        {{}, "carretera.jpg"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(racePicture(c.kind), c.picture);
}

TEST(DayText, IsInTheLanguageOfTheEdition)
{
    EXPECT_EQ(common::dayText({2025, 5, 5}), "Dilluns - 05 - maig - 2025");
    platform::setLanguage(platform::Language::spanish);
    EXPECT_EQ(common::dayText({2025, 5, 5}), "Lunes - 05 - mayo - 2025");
    platform::setLanguage(platform::Language::catalan);
}

}
