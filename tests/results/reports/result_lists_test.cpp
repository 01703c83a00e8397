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

}
