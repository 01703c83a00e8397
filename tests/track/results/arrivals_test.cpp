#include "track/results/results_fixture.h"

namespace track {

class ArrivalsOfAnEvent : public ResultsFixture { };

TEST_F(ArrivalsOfAnEvent, InsertingAndTakingBackKeepDeadHeats)
{
    open({"Scratch_1"});
    run("UPDATE Scratch_1 SET retirat='R' WHERE dorsal=5");
    entry_->enterAtOnce(1);
    type("2,00:10:00,0,3,00:10:00,0");
    switchTies({2, 3});
    insertAt(1);
    entry_->ask(ResultPart::laps, true); // noticed only now
    type("9,,,4,,0");
    entry_->enterAtOnce(5);
    EXPECT_EQ(finishers("dorsal,arribada,clasificacio,puntsTotals"), "4 1 1 10, 1 2 2 6, 2 3 3 3, 3 3 3 3, 5 5 5 0");

    entry_->remove(4);
    EXPECT_EQ(finishers("dorsal,arribada,temps"), "1 1, 2 2 00:10:00, 3 2 00:10:00, 5 4 00:10:00");
}

TEST_F(ArrivalsOfAnEvent, TwoDeadHeatsStayTwoWhenNobodyStandsBetweenThemAnyMore)
{
    open({"Keirin_1"});
    const auto expect = [&](const char* what, auto change, const char* expected) {
        SCOPED_TRACE(what);
        change();
        EXPECT_EQ(finishers("dorsal,arribada"), expected);
    };
    const auto insert = [&](int dorsal, int position) {
        insertAt(position);
        type(QString::number(dorsal));
    };
    type("1,2,3,4,5");
    switchTies({1, 2, 4, 5});
    expect(
        "he who stood between them is gone", [&] { entry_->remove(3); }, "1 1, 2 1, 4 3, 5 3");
    expect(
        "nobody can be tied who is gone", [&] { switchTies({3}); }, "1 1, 2 1, 4 3, 5 3");
    expect(
        "one of them crossed alone", [&] { switchTies({1}); }, "1 1, 2 2, 4 3, 5 3");
    expect(
        "the next finisher changes nothing of that", [&] { type("3"); }, "1 1, 2 2, 4 3, 5 3, 3 5");
    expect(
        "he was a mistake, and so was that", [&] { entry_->remove(3), switchTies({1}); }, "1 1, 2 1, 4 3, 5 3");
    expect(
        "he stood there after all", [&] { insert(3, 3); }, "1 1, 2 1, 3 3, 4 4, 5 4");
    expect(
        "and they crossed all together", [&] { switchTies({3}); }, "1 1, 2 1, 3 1, 4 1, 5 1");
    expect(
        "but for the first", [&] { entry_->remove(1); }, "2 1, 3 1, 4 1, 5 1");
    expect(
        "who was put among them by mistake", [&] { insert(1, 2); }, "2 1, 1 2, 3 3, 4 3, 5 3");
    expect(
        "and is taken away", [&] { entry_->remove(1); }, "2 1, 3 1, 4 1, 5 1");
}

TEST_F(ArrivalsOfAnEvent, RidersWithOneTimeShareAPlaceWhoeverRodeBetweenThem)
{
    open({"Kilometre_1"});
    strike("4 000011000 5 000012000 3 000011000");
    switchTies({4, 3});
    EXPECT_EQ(finishers("dorsal,clasificacio,puntsTotals"), "3 1 10, 4 1 10, 5 3 3");
    switchTies({4});
    EXPECT_EQ(finishers("dorsal,clasificacio"), "4 1, 3 2, 5 3");
}

TEST_F(ArrivalsOfAnEvent, ADeadHeatThatIsTakenBackLeavesTheOrderInWhichTheyWereEntered)
{
    open({"Scratch_1"});
    type("4,00:10:00,0,1,00:10:00,0,3,00:10:00,0");
    switchTies({4, 1});
    EXPECT_EQ(finishers("dorsal,clasificacio"), "1 1, 4 1, 3 3");
    switchTies({1});
    EXPECT_EQ(finishers("dorsal,clasificacio"), "4 1, 1 2, 3 3");
}

TEST_F(ArrivalsOfAnEvent, ALappedRiderPartsTheDeadHeatsThatHeRodeBetween)
{
    open({"Scratch_1"});
    strike("1 001000 - 2 - - 3 - 1 4 - - 5 - -");
    switchTies({1, 2, 4, 5});
    EXPECT_EQ(finishers("dorsal,clasificacio"), "1 1, 2 1, 3 5, 4 3, 5 3");
}

TEST_F(ArrivalsOfAnEvent, WhoWasTiedInTheRoundsStaysSoWhenAnotherIsDisqualified)
{
    open({"Keirin_1"});
    run("UPDATE Keirin_1 SET retirat='',arribada=0,VictoriesVelo=iif(dorsal=1,'09',iif(dorsal=2,'08','05'))");
    book_->read();
    entry_->remove(2);
    EXPECT_EQ(finishers("dorsal,clasificacio"), "1 1, 3 2, 4 2, 5 2");
    entry_->remove(4);
    type("4");
    EXPECT_EQ(finishers("dorsal,clasificacio"), "1 1, 3 2, 4 2, 5 2") << "his result was deleted by mistake";
    book_->change(5, [](Entrants& all, Entrant& rider) { posaArribada(all, rider, 2); });
    EXPECT_EQ(finishers("dorsal,clasificacio"), "1 1, 5 2, 3 3, 4 3") << "put in front of them";
}

}
