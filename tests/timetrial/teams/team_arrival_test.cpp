#include "timetrial/teams/team_arrival.h"
#include "timetrial/teams/team_times.h"

#include "support/office.h"

namespace timetrial {

namespace {

using common::RaceTime;

class ATeamsRiders : public test::Office { };

TEST_F(ATeamsRiders, GetTheTimeThatTheRaceAllows)
{
    const struct {
        int mode;
        const char* dropped;
        const char* other;
    } cases[] = {{0, "00:28:10", "00:25:10"}, {1, "00:30:00", "00:25:10"}, {2, "00:30:00", ""}};
    for (const auto& c : cases) {
        const std::shared_ptr<common::Race> race = this->race(6, QString("Mode %1").arg(c.mode));
        race->changeRecord([&](common::RegistreCursa& record) {
            record.modeTempsEquipCRE = c.mode;
            record.retardMaximCRE = 3;
        });
        TeamArrival team(race, "C.C. Vallverd", *RaceTime::parse(u"00:25:10:457"));
        team.setTime(team.members().at(0).rider.id, *RaceTime::parse(u"00:30:00"));
        team.save({6, 0});

        const auto riders = ridersOf(*race);
        EXPECT_EQ(riders[0].tempsTotal, c.dropped) << "his time stays his, whatever the order";
        EXPECT_EQ(riders[0].orden, 2);
        EXPECT_EQ(riders[5].tempsTotal, c.other);
        EXPECT_EQ(riders[5].retirat, racedata::Status::arrived);
        EXPECT_EQ(riders[1].retirat, racedata::Status::notArrived);
        EXPECT_EQ(team.storedOrder(), (std::vector{6, 1}));
    }
}

TEST_F(ATeamsRiders, KeepTheirOwnTimesWhileLessIsCountedForThem)
{
    const std::shared_ptr<common::Race> race = this->race(6);
    racedata::Starter team;
    team.club = "C.C. Vallverd";
    team.setTime({}, RaceTime::parse(u"00:25:10:457"));
    TeamArrival arrival(race, team.club, *team.time({}));
    arrival.setTime(arrival.members().at(0).rider.id, *RaceTime::parse(u"00:30:00"));
    arrival.save({});
    EXPECT_EQ(ridersOf(*race)[0].tempsTotal, "00:25:10") << "nobody has set a longest delay";

    const struct {
        int mode;
        int longestDelay;
        const char* dropped;
    } cases[] = {{0, 3, "00:28:10"}, {0, 0, "00:25:10"}, {1, 0, "00:30:00"}, {0, 4, "00:29:10"}, {0, 9, "00:30:00"}};
    for (const auto& c : cases) {
        const common::RegistreCursa former = race->record();
        race->changeRecord([&](common::RegistreCursa& record) {
            record.modeTempsEquipCRE = c.mode;
            record.retardMaximCRE = c.longestDelay;
        });
        race->store(common::Change::finishes, [&](platform::Transaction& transaction) {
            countOwnTimesAgain(transaction, former, race->record(), {team});
        });
        EXPECT_EQ(ridersOf(*race)[0].tempsTotal, c.dropped) << c.mode << ' ' << c.longestDelay;
        EXPECT_EQ(ridersOf(*race)[5].tempsTotal, "00:25:10");
        TeamArrival(race, team.club, *team.time({})).save({});
    }
}

}

}
