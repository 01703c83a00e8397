#include "results/run/classification_run.h"
#include "road/texts.h"
#include "road/ui/finish_window.h"
#include "support/desk/clerk.h"

namespace road {

class FinishCommands : public FinishWindow { };

TEST_F(FinishCommands, StartOffsetsAreAskedAboutOnlyWhileSomeAreLeft)
{
    open(3);
    sql("UPDATE master SET difTemps='0:05:00'");
    keys("2\n010500\n");
    test::Clerk clerk;
    clerk.answers(text::estaOpcioRestaraIndividualmentTempsShagi, Answer::ok);
    menu("Command2(6)");
    EXPECT_EQ(stored(), "2 00:00");
    menu("Command2(6)");
    EXPECT_EQ(stored(), "2 00:00");
    EXPECT_TRUE(window_->said().startsWith(text::noOffsetIsLeft));
}

TEST_F(FinishCommands, WhereNoStartOffsetIsLeftTheRacesAreNamedThatStillHaveSome)
{
    openEvent(4);
    race_->store(common::Change::finishes, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET retirat='',temps='01:05:00',arribada=1");
        transaction.run("UPDATE master SET difTemps='0:05:00' WHERE categoria='SUB23'");
    });
    test::click(*window_, "Command5(1)");
    menu("Command2(6)");
    EXPECT_EQ(window_->said(),
        text::noOffsetIsLeft + u'\n' + text::offsetsByCategory.with("ELITE 0:00:00") + u'\n'
            + text::offsetsLeftInOtherRaces.with(2));
}

TEST_F(FinishCommands, OnceOffsetsAreTakenOffAWholeTimeIsTheClocksAndACorrectedOneIsListed)
{
    open(4);
    sql("UPDATE master SET difTemps='0:05:00'");
    keys("1\n013500\n2\n014000\n");
    test::Clerk clerk;
    clerk.answers(text::estaOpcioRestaraIndividualmentTempsShagi, Answer::ok);
    menu("Command2(6)");
    keys("3\n");
    EXPECT_EQ(typed("Text2"), "01:35:00");
    for (int figure = 0; figure < 2; ++figure)
        test::press(Qt::Key_Backspace);
    keys("07\n");
    EXPECT_EQ(stored(), "1 30:00, 2 35:00, 3 35:07");
    clerk.answers(text::aquestTempsEsInferiorAAnterior, Answer::ok);
    keys("4\n013509\n");
    EXPECT_EQ(stored(), "1 30:00, 2 35:00, 3 35:07, 4 30:09");

    clickArrival(0);
    test::click(*window_, "Toolbar1(7)");
    EXPECT_EQ(typed("Text2"), "01:30:00");
    for (int figure = 0; figure < 5; ++figure)
        test::press(Qt::Key_Backspace);
    keys("3400\n");
    EXPECT_EQ(stored(), "1 34:00, 2 35:00, 3 35:07, 4 30:09");
}

TEST_F(FinishCommands, WhoIsChosenWhileDiplomasAreOnGetsOne)
{
    open(5);
    keys("4\n032726\n");
    menu("Check1");
    clickArrivalTwice(0);
    EXPECT_EQ(test::control<QLabel>(test::opened("Diploma"), "bandDetail").text(), "Iván Muñoz Vidal");
    test::press(Qt::Key_Escape);
    EXPECT_EQ(stored(), "4 27:26");
}

TEST_F(FinishCommands, TheDiplomaOfARelayTeamNamesItsRiders)
{
    open(3, Type::teamRelay);
    sql("UPDATE master SET dorsal=7,copa=substr('cab',id,1)");
    keys("7\n032726\n");
    menu("Check1");
    clickArrivalTwice(0);
    EXPECT_EQ(test::control<QLabel>(test::opened("Diploma"), "bandDetail").text(), "Roca, Güell, Vidal");
}

TEST_F(FinishCommands, WhoComesBackWithACopyIsJudgedByTheTimeLimitOfNow)
{
    for (const bool isClassified : {false, true}) {
        SCOPED_TRACE(isClassified);
        open(3);
        test::type(*window_, "Text3(1)", "10\n");
        keys("1\n010000\n2\n010500\n");
        if (isClassified)
            results::ferClassificacioCursa(*race_);
        test::click(*window_, "Command2(4)");
        openWindow();
        test::type(*window_, "Text3(1)", "5\n");
        ASSERT_EQ(stored(), "1 00:00");
        test::Clerk clerk;
        clerk.answers(text::compteOpcioBorraraTotaSortirPrograma, Answer::ok);
        menu("suFitxer1(4)");
        EXPECT_EQ(stored(), "1 00:00") << "the second one needed more than five percent more";
    }
}

}
