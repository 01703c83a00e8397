#include "platform/files/files.h"
#include "platform/texts.h"
#include "road/texts.h"
#include "support/killed.h"
#include "track/results/results_fixture.h"
#include "track/texts.h"

namespace track {

class ResultEntryTest : public ResultsFixture { };

TEST_F(ResultEntryTest, BibFollowsBibWhereTheOrderDecidesUntilTimesAreAskedFor)
{
    open({"Keirin_1"});
    type("5,4,2");
    entry_->ask(ResultPart::time, true);
    type("1,00:00:11:000");
    EXPECT_EQ(finishers("dorsal,temps"), "5, 4, 2, 1 00:00:11:000");
}

TEST_F(ResultEntryTest, ATimeThatWasNotAskedForIsTheOneOfTheBibAheadOfIt)
{
    open({"Velocidad_1"});
    strike("5 000010698 4 2 000099000 000011200 77 000011500 1");
    EXPECT_EQ(finishers("dorsal,temps"), "5 00:00:10:698, 4, 2 00:00:11:200, 1");
    EXPECT_EQ(entry_->refusals().size(), 2) << entry_->refusals().join(u'\n').toStdString();
}

TEST_F(ResultEntryTest, WhoIsPutAmongOthersIsOfferedTheTimeOfTheOneAhead)
{
    open({"Scratch_1"});
    entry_->ask(ResultPart::laps, false);
    type("1,00:10:00,2,00:10:00,3,00:10:09");
    insertAt(2);
    type("4");
    EXPECT_EQ(entry_->proposal(), "00:10:00");
    type("00:10:00,5");
    EXPECT_EQ(entry_->proposal(), "00:10:09") << "he comes in behind the last one";
    type("00:10:09");
    EXPECT_EQ(finishers("dorsal,clasificacio"), "1 1, 4 2, 2 3, 3 4, 5 5");
}

TEST_F(ResultEntryTest, ATimeThatWasPutRightIsTheOneThatIsOffered)
{
    open({"Scratch_1"});
    strike("1 000100 - 2 001200 -");
    entry_->correct(1, ResultPart::time);
    strike("001000");
    entry_->remove(2);
    strike("3 - -");
    entry_->enterAtOnce(4);
    EXPECT_EQ(finishers("dorsal,temps"), "1 00:10:00, 3 00:10:00, 4 00:10:00");
}

TEST_F(ResultEntryTest, NobodyGetsTheTimeOfAnotherByAMouseWhereTimesDecide)
{
    open({"Persecucion_Individual_1"});
    run("UPDATE Persecucion_Individual_1 SET retirat='R',temps='xx:xx:xx:xxx' WHERE dorsal=4");
    strike("1 000405000");
    type("4");
    EXPECT_TRUE(entry_->refusals().join("").contains(text::notArrivedYet)) << "says where he can be taken back";
    entry_->enterAtOnce(4);
    EXPECT_EQ(entry_->refusals(), QStringList());
    EXPECT_EQ(missing(), text::finishersWithoutTime.with("Persecucion_Individual_1", "4"));
    strike("000406000 2 000407000");
    EXPECT_EQ(finishers("dorsal,temps"), "1 00:04:05:000, 4 00:04:06:000, 2 00:04:07:000");
}

TEST_F(ResultEntryTest, AScratchWithoutTimesAsksForNoneWhenItIsOpenedAgain)
{
    const struct {
        const char* event;
        const char* keys;
        bool asksForTime;
    } cases[]
        = {{"Scratch_1", "1 - 2 -", false}, {"Scratch_2", "1 001000 - 2 - -", true}, {"Kilometre_1", "1 -", true}};
    open({"Scratch_1", "Scratch_2", "Kilometre_1"});
    for (const char* other : {"Scratch_2", "Kilometre_1"})
        enter(other, {1, 2});
    for (const auto& each : cases) {
        SCOPED_TRACE(each.event);
        book_->chooseEvent(int(&each - cases));
        entry_->begin();
        entry_->ask(ResultPart::time, each.asksForTime);
        strike(each.keys);
        entry_.emplace(*book_).begin();
        EXPECT_EQ(entry_->asks(ResultPart::time), each.asksForTime);
    }
}

TEST_F(ResultEntryTest, WhoWasRefusedAsEnteredIsStillToBeEnteredOnceHisResultIsDeleted)
{
    open({"Keirin_1"});
    strike("1 2 1");
    entry_->remove(1);
    EXPECT_EQ(entry_->refusals(), QStringList(text::stillToBeEntered.with(1)));
    strike("1");
    EXPECT_EQ(entry_->refusals(), QStringList());
}

TEST_F(ResultEntryTest, WhatWasRefusedIsKeptForEachEvent)
{
    open({"Kilometre_1", "Scratch_1"});
    strike("7");
    const QStringList refused = entry_->refusals();
    for (const int event : {1, 0}) {
        book_->chooseEvent(event);
        entry_->begin();
        EXPECT_EQ(entry_->refusals(), event == 0 ? refused : QStringList());
    }
}

TEST_F(ResultEntryTest, WhatAnotherComputerHasJustEnteredStandsAndMovesNoInsertion)
{
    open({"Keirin_1"});
    strike("1 2 3");
    insertAt(3);
    Meeting there(std::make_shared<common::Race>(installation(), race_->folder()));
    ResultBook book(there);
    book.chooseEvent(0);
    book.change(
        1, [&](Entrants& all, Entrant& rider) { esborraResultat(all, rider, book.rules().points, book.sprints()); });
    strike("5");
    EXPECT_EQ(finishers("dorsal"), "2, 5, 3");

    for (const int row : {4, 1})
        book.change(row, [](Entrants& all, Entrant& rider) { posaArribada(all, rider); });
    strike("4");
    EXPECT_EQ(finishers("dorsal"), "2, 5, 3, 4, 1");
    EXPECT_EQ(entry_->refusals(), QStringList(text::aboutBib.with(4, text::riderHasHisResult)));
}

TEST_F(ResultEntryTest, WhileTheDriveIsAwayEachBibThatIsTypedIsRefusedByName)
{
    open({"Keirin_1"});
    test::unplugDriveOf(race_->database().path());
    strike("1 77");
    const QString silent = text::driveSilent.with("C:");
    EXPECT_EQ(entry_->refusals(), QStringList({text::aboutBib.with(1, silent), text::aboutBib.with(77, silent)}));
}

TEST_F(ResultEntryTest, ClearingAnEventTouchesNoOther)
{
    open({"Keirin_1", "Keirin_10"});
    for (const ResultPart part : {ResultPart::time, ResultPart::laps, ResultPart::points})
        entry_->ask(part, true);
    type("2,00:00:11:000,1,2");
    book_->giveAdditionalPoints(2, 4);
    for (const char* name : {"Keirin_1seri1Z.txt", "Keirin_1_cami.txt", "Keirin_10_cami.txt"})
        platform::writeLines(race_->file(name), {"1"});
    book_->clearEvent();
    EXPECT_EQ(stored("retirat,arribada,clasificacio,puntsTotals,puntsTotalsAd,temps", "Keirin_1 WHERE dorsal=2"),
        "A 0 0 0 0");
    EXPECT_EQ(platform::fileNames(race_->folder(), "Keirin*.txt"), QStringList{"Keirin_10_cami.txt"});
}

}
