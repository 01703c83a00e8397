#include "results/reports/result_lists.h"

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
    EXPECT_EQ(ofCompetition, QStringList({"Command4", "Command2(2)"}));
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
