#include "platform/failure.h"
#include "timetrial/texts.h"
#include "track/results/results_fixture.h"
#include "track/texts.h"

namespace track {

class MissingResults : public ResultsFixture { };

TEST_F(MissingResults, AFinisherWithoutATimeIsNamedWhereTimesDecideUntilHeHasOne)
{
    open({"Kilometre_1"});
    strike("1 2 000105000");
    entry_->correct(1, ResultPart::laps);
    strike("0");
    EXPECT_EQ(entry_->refusals(), QStringList(text::bibGotNoTime.with(1)));
    entry_->cancel();
    EXPECT_EQ(missing(), text::finishersWithoutTime.with("Kilometre_1", "1"));
    strike("1 000106000");
    EXPECT_EQ(missing(), QString());
}

TEST_F(MissingResults, WhoHasTheSameTimeIsNamedUntilTheDeadHeatIsMarked)
{
    open({"Kilometre_1", "Scratch_1", "Velocidad_1"});
    strike("4 000104500 1 000105000 2 000104500 3 000105001 -");
    EXPECT_EQ(finishers("dorsal,clasificacio"), "4 1, 1 3, 2 2, 3 4");
    EXPECT_EQ(missing(), text::sameTimeWithoutTie.with("Kilometre_1", "4, 2"));
    switchTies({4, 2});
    EXPECT_EQ(missing(), QString());

    enter("Velocidad_1", {1, 2, 3});
    book_->chooseEvent(2);
    entry_->begin();
    entry_->ask(ResultPart::time, true);
    strike("1 000010698 3 000010500 2 000010698");
    EXPECT_EQ(missing(), text::sameTimeWithoutTie.with("Velocidad_1", "1, 2"));
    switchTies({1, 2});
    EXPECT_EQ(missing(), QString());
    EXPECT_EQ(finishers("dorsal,clasificacio"), "1 2, 2 2, 3 1");

    book_->chooseEvent(1); // a bunch has one time, and an order
    entry_->begin();
    strike("1 001000 - 2 001000 -");
    EXPECT_EQ(missing(), QString());
}

TEST_F(MissingResults, BibsThatWereTakenForLapsAreNoticedThoughNoSprintIsStored)
{
    open({"Puntuacion_1"});
    type("1,2,3,4,5");
    EXPECT_EQ(missing(), text::everybodyHasLostLaps.with("Puntuacion_1"));
}

TEST_F(MissingResults, TheBibsOfAMadisonAreNamedUntilEachIsThatOfAPair)
{
    open({"Madison_1"});
    run("UPDATE Madison_1 SET dorsal=1 WHERE id=2");
    EXPECT_EQ(missing(), QString("Madison_1: %1 3, 4, 5").arg(text::dorsalsSenseParella));
    run("UPDATE Madison_1 SET dorsal=iif(id=5,0,(id+1)/2)"); // 0 for who has none yet
    EXPECT_EQ(missing(), QString());
}

TEST_F(MissingResults, ASprintKeepsItsEntriesUnlessTheFlyingTimesArrive)
{
    open({"Velocidad_1", "Mts_200_1"});
    for (const char* source : {"Mts_200_1", "Mts_200_2"})
        EXPECT_THROW(book_->copiaResultats(source), platform::Failure);
    EXPECT_EQ(stored("count(*)", "Velocidad_1"), "5");

    finish("Mts_200_1", {7, 8});
    run("UPDATE Mts_200_1 SET temps='00:00:1'||(9-dorsal)||':000'");
    book_->copiaResultats("Mts_200_1");
    EXPECT_EQ(stored("dorsal,clasificacio", "Velocidad_1"), "7 2, 8 1");

    EXPECT_EQ(missing(), QString());
    run("UPDATE Mts_200_1 SET temps='00:00:10:800' WHERE dorsal=7");
    const QString putRight = text::flyingTimesPutRight.with("Velocidad_1", "Mts_200_1", "7 (00:00:10:800)");
    EXPECT_EQ(missing(), putRight);
    run("UPDATE Mts_200_1 SET temps='00:00:09:000'");
    EXPECT_EQ(missing(), QString()) << "another series";
}

}
