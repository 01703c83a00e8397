#include "results/reports/result_lists.h"

#include "common/race/team_rule.h"

#include <gtest/gtest.h>

namespace results {

TEST(ResultLists, OnlyThoseThatAChoiceOfRidersNarrowsBearItsName)
{
    printing::ClassifiedRace race;
    race.record.tipusLlicencies = "P";
    race.record.competicio = "C";
    QStringList ofCompetition;
    for (const ResultList& list : resultLists())
        if (titleOf(list, race).endsWith(" - Competició"))
            ofCompetition << list.button;
    EXPECT_EQ(ofCompetition, QStringList({"Command4", "Command2(1)", "Command2(14)", "Command2(2)"}));
}

TEST(ResultLists, OfSeveralRacesEachListTellsWhoseItIs)
{
    printing::ClassifiedRace race;
    race.race = 2;
    for (const auto& [rule, without] : {std::pair{common::TeamRule::timesOfThree, QStringList()},
             {common::TeamRule::groupsByTime, {"Command2(1)", "Command2(14)"}}}) {
        race.record.modeEquips = int(rule);
        QStringList ofEvent;
        for (const ResultList& list : resultLists())
            if (!titleOf(list, race).contains(u'2'))
                ofEvent << list.button;
        EXPECT_EQ(ofEvent, without);
    }
}

TEST(ResultLists, AGeneralClassificationIsThatOfARaceOrOfAGroupOfIt)
{
    printing::ClassifiedRace race;
    race.kind.category = common::RaceCategory::mountainBike;
    race.record.particioProves = 2;
    race.race = 2;
    for (const auto& [groups, title] :
        {std::pair{2, "Classificació general (2 cursa)"}, {3, "Classificació general (Grup 2)"}}) {
        race.record.numGrups = groups;
        EXPECT_EQ(titleOf(resultLists().front(), race), title);
    }
}

}
