#include "common/series/series_record.h"
#include "setup/race/new_race.h"
#include "setup/race/store_race_fixture.h"
#include "setup/ties/race_rules.h"

namespace setup {

TEST_F(StoreRace, AChallengeGoesOnRankingItsTeamsByGroups)
{
    const QString series = joined(installation().folders().challenge, "001 Copa");
    const auto first = newRace(series, "CHALLENGE");
    valorsCursaNova(*first, test::unexpected);
    RaceRules rules = RaceRules::read(*first, test::unexpected);
    rules.teamRule = common::TeamRule::groupsByPoints;
    rules.grups.segona = TeamGroups::Classification();
    rules.penalitzacio = true;
    rules.store(*first);
    asRidden(*first);

    const auto second = newRace(series, "CHALLENGE", 2);
    valorsCursaNova(*second, test::unexpected);
    RaceRules::read(*second, test::unexpected).store(*second);
    EXPECT_EQ(common::TeamRule(second->record().modeEquips), rules.teamRule);
    EXPECT_EQ(second->record().penalitzacioEquips, 1);
    EXPECT_EQ(common::readSeriesRecord(series).nombreClasEquips, 2);
}

TEST_F(StoreRace, ANewRaceOfAChallengeRanksItsTeamsLikeTheRaceBefore)
{
    using enum common::TeamRule;
    const struct {
        RaceType typeBefore;
        common::TeamRule before, next;
    } cases[] = {
        {RaceType::linea, timesOfTwo, timesOfTwo},
        {RaceType::contrarrellotgeIndividual, placesOfThreeOrTwo, placesOfThreeOrTwo},
        {RaceType::sprintsPerPunts, placesOfThree, timesOfThree}, // which has no times to offer
    };
    for (int number = 0; const auto& c : cases) {
        SCOPED_TRACE(number);
        const QString series = joined(installation().folders().challenge, QString("00%1 Copa").arg(++number));
        const auto first = newRace(series, "CHALLENGE");
        valorsCursaNova(*first, test::unexpected);
        first->changeRecord([&](RegistreCursa& record) { record.modalitat = installation().word(c.typeBefore); });
        RaceRules rules = RaceRules::read(*first, test::unexpected);
        rules.teamRule = c.before;
        rules.store(*first);
        asRidden(*first);

        const auto second = newRace(series, "CHALLENGE", 2);
        valorsCursaNova(*second, test::unexpected);
        EXPECT_EQ(RaceRules::read(*second, test::unexpected).teamRule, c.next);
        EXPECT_EQ(common::TeamRule(second->record().modeEquips), c.next);
    }
}

TEST_F(StoreRace, SchoolsRankTheirTeamsInTheirOwnWayAndOthersDoNot)
{
    const auto race = newRace(installation().folders().cursa, "DIA");
    valorsCursaNova(*race, test::unexpected);
    const auto store = [&](auto how, RaceCategory category) {
        how(*race, entriesAs(category, *race));
        return race->record().modeEquips;
    };
    EXPECT_EQ(store(storeAll, RaceCategory::escoles), 10);
    EXPECT_EQ(store(storeAll, RaceCategory::juniors), 1);

    // Who only looks into other settings meanwhile keeps the rule that was chosen.
    RaceRules rules = RaceRules::read(*race, test::unexpected);
    rules.teamRule = common::TeamRule::placesOfThreeOrTwo;
    rules.store(*race);
    store(desaTipus, RaceCategory::escoles);
    EXPECT_EQ(store(storeAll, RaceCategory::juniors), 5);

    // So does who stores them, or the race, as one of schools by mistake.
    store(desaTipus, RaceCategory::escoles);
    RaceRules::read(*race, test::unexpected).store(*race);
    EXPECT_EQ(store(storeAll, RaceCategory::juniors), 5);
    EXPECT_EQ(store(storeAll, RaceCategory::escoles), 10);
    EXPECT_EQ(store(storeAll, RaceCategory::juniors), 5);
}

TEST_F(StoreRace, ATeamRuleOutlivesACategoryThatDoesNotHaveIt)
{
    const auto race = newRace(installation().folders().cursa, "DIA");
    valorsCursaNova(*race, test::unexpected);
    const auto store = [&](RaceCategory category) {
        desaDadesCursa(*race, entriesAs(category, *race));
        return common::TeamRule(race->record().modeEquips);
    };
    const auto chosen = [&] { return RaceRules::read(*race, test::unexpected); };
    store(RaceCategory::cicloCross);
    RaceRules rules = chosen();
    rules.teamRule = common::TeamRule::schoolsCup;
    rules.store(*race);
    EXPECT_EQ(store(RaceCategory::juniors), common::TeamRule::timesOfThree);

    // What is stored there beside it holds.
    rules = chosen();
    rules.passos.llocs = 2;
    rules.store(*race);
    EXPECT_EQ(store(RaceCategory::descens), common::TeamRule::timesOfThree);
    EXPECT_EQ(store(RaceCategory::cicloCross), common::TeamRule::schoolsCup);
    EXPECT_EQ(chosen().passos.llocs, 2);

    // Another team rule is no slip.
    store(RaceCategory::juniors);
    rules = chosen();
    rules.teamRule = common::TeamRule::placesOfTwo;
    rules.store(*race);
    EXPECT_EQ(store(RaceCategory::cicloCross), common::TeamRule::placesOfTwo);
}

TEST_F(StoreRace, TeamsAreRankedAsIsUsualForTheTypeThatTheCategoryBrings)
{
    using enum common::TeamRule;
    const auto race = newRace(installation().folders().cursa, "DIA");
    valorsCursaNova(*race, test::unexpected);
    const auto store = [&](RaceCategory category) {
        desaDadesCursa(*race, entriesAs(category, *race));
        EXPECT_EQ(RaceRules::read(*race, test::unexpected).teamRule, common::TeamRule(race->record().modeEquips));
        return common::TeamRule(race->record().modeEquips);
    };
    const auto chooseType = [&](RaceType type) { // as the window does
        RaceEntries entries = RaceEntries::of(*race);
        entries.record.modalitat = installation().word(type);
        const Occasion before = Occasion::of(*race);
        desaTipus(*race, entries);
        takeRulesOfType(*race, before);
    };
    for (const auto& [type, usual] :
        {std::pair(RaceType::sprintsPerPunts, placesOfThree), {RaceType::eliminacio, placesOfThreeOrTwo}}) {
        chooseType(type);
        for (const RaceCategory other : {RaceCategory::duatlo, RaceCategory::descens, RaceCategory::kidsCup}) {
            EXPECT_EQ(store(other), timesOfThree);
            EXPECT_EQ(store(RaceCategory::elitesSub23), usual);
        }
        EXPECT_EQ(store(RaceCategory::escoles), schoolsCup);
        EXPECT_EQ(store(RaceCategory::elitesSub23), usual);
    }

    chooseType(RaceType::sprintsPerPunts);
    RaceRules rules = RaceRules::read(*race, test::unexpected);
    rules.teamRule = placesOfTwo;
    rules.store(*race);
    EXPECT_EQ(store(RaceCategory::duatlo), placesOfTwo);
}

TEST_F(StoreRace, ARaceThatWasCreatedUnderAnotherSportRanksTeamsOnceItIsOneOfCyclists)
{
    const auto ranksTeams = [&](auto store, common::Race& race) {
        valorsCursaNova(race, test::unexpected);
        race.changeRecord([&](RegistreCursa& record) {
            record.categoriaCursa = installation().word(RaceCategory::duatlo);
            record.senseClasEquips = 1;
        });
        store(race, entriesAs(RaceCategory::social, race));
        return RaceRules::read(race, test::unexpected).clasEquips;
    };
    const auto race = newRace(installation().folders().cursa, "DIA");
    EXPECT_TRUE(ranksTeams(storeAll, *race));
    EXPECT_TRUE(ranksTeams(desaTipus, *race));

    const QString cup = joined(installation().folders().challenge, "001 Copa");
    const auto ofCup = newRace(cup, "CHALLENGE");
    common::changeSeriesRecord(cup, [](common::RegistreChallenge& series) { series.senseClasEquips = 1; });
    EXPECT_FALSE(ranksTeams(storeAll, *ofCup));
}

TEST_F(StoreRace, OnlyThePrologueHasNoTeams)
{
    const QString tour = this->tour();
    const auto first = newRace(tour, "VOLTES");
    valorsCursaNova(*first, test::unexpected);
    desaProleg(*first, true);
    const QString folder = joined(tour, "26-04-18 Proleg");
    platform::move(first->folder(), folder);

    const auto second = newRace(tour, "VOLTES", 2);
    second->changeRecord([](RegistreCursa& record) { record.prolog = record.senseClasEquips = 1; }); // of the first
    valorsCursaNova(*second, test::unexpected);
    EXPECT_EQ(second->record().senseClasEquips, 0);
    common::Race prologue(installation(), folder);
    RaceRules::read(prologue, test::unexpected).store(prologue);
    EXPECT_EQ(prologue.record().senseClasEquips, 1);
    EXPECT_EQ(common::readSeriesRecord(tour).senseClasEquips, 0);

    // Nor does it bring teams to a stage race without them.
    RaceRules rules = RaceRules::read(*second, test::unexpected);
    rules.clasEquips = false;
    rules.store(*second);
    desaProleg(*second, true);
    valorsCursaNova(*second, test::unexpected);
    EXPECT_EQ(second->record().prolog, 0);
    EXPECT_EQ(second->record().senseClasEquips, 1);
}

TEST_F(StoreRace, AStageWithoutTeamsLeavesThemToTheNextOnes)
{
    const QString tour = this->tour();
    const auto first = newRace(tour, "VOLTES");
    valorsCursaNova(*first, test::unexpected);
    RaceRules rules = RaceRules::read(*first, test::unexpected);
    rules.nomesMarcats = true;
    rules.store(*first);
    platform::move(first->folder(), joined(tour, "26-04-17 Primera"));

    const auto second = newRace(tour, "VOLTES", 2);
    valorsCursaNova(*second, test::unexpected);
    rules.clasEquips = false;
    rules.store(*second);
    EXPECT_EQ(second->record().senseClasEquips, 1);
    platform::move(second->folder(), joined(tour, "26-04-18 Segona"));

    const auto third = newRace(tour, "VOLTES", 3);
    valorsCursaNova(*third, test::unexpected);
    EXPECT_EQ(third->record().senseClasEquips, 0);
    EXPECT_EQ(third->record().puntuenMarcats, 1);
}

}
