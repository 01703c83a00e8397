#include "road/finish_fixture.h"
#include "road/texts.h"

#include <gtest/gtest.h>

namespace road {

class TieSwitches : public FinishFixture { };

TEST_F(TieSwitches, WhoIsTiedByMistakePartsOthersOnlyWhereHeCrossedBetweenThemAndTheOfficialHearsIt)
{
    const struct {
        int untied;
        QString list;
        QString remark;
    } cases[] = {
        {8, "8 2* 5* 7*", ""},
        {7, "2* 5* 8* 7", ""},
        {2, "8 2 5* 7*", text::partsTheTied.with(2, "8", "5, 7")},
    };
    open(9);
    keys("8 01:00:10 2 01:00:10 5 01:00:10 7 01:00:10");
    entry_->press(EntryMode::tie);
    for (const int bib : {5, 2, 8})
        choose(bib);
    const QString tied = "2* 5* 7* 8*";
    EXPECT_EQ(list(), tied);
    for (const auto& c : cases) {
        SCOPED_TRACE(c.untied);
        choose(c.untied);
        EXPECT_EQ(list(), c.list);
        EXPECT_EQ(entry_->remark(), c.remark);
        sql("UPDATE master SET club='Roure' WHERE dorsal=9");
        entry_->refresh();
        choose(c.untied);
        EXPECT_EQ(list(), tied) << "a second press takes it back";
        EXPECT_EQ(entry_->remark(), "");
    }
}

TEST_F(TieSwitches, WhoIsTiedAndUntiedAgainLeavesTheNextTiedGroupAlone)
{
    open(9);
    keys("1 01:00:10 9 01:00:11 3 01:00:12");
    entry_->press(EntryMode::tie);
    for (const int bib : {3, 9, 9})
        choose(bib);
    EXPECT_EQ(list(), "1 9 3");
}

TEST_F(TieSwitches, TheNextTimeIsComparedWithTheLastWhoCrossedThoughHeIsTiedWithAHigherBib)
{
    open(9);
    keys("8 01:00:10 2 01:00:15");
    entry_->press(EntryMode::tie);
    press(8, EntryMode::tie);
    EXPECT_EQ(list(), "2* 8*");
    entry_->goToDorsal();
    keys("5 01:00:12");
    EXPECT_EQ(asked_, QStringList(text::aquestTempsEsInferiorAAnterior));
}

}
