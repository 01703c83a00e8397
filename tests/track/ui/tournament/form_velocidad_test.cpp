#include "track/ui/tournament/form_velocidad.h"

#include "racedata/track/event_entries.h"
#include "support/desk/clerk.h"
#include "support/desk/hands.h"
#include "timetrial/texts.h"
#include "track/texts.h"
#include "track/tournament/tournament_fixture.h"

#include <QLineEdit>

namespace track {
namespace {

using namespace test;
using FormVelocidadTest = TournamentFixture;

TEST_F(FormVelocidadTest, AMatchAtOneRaceEachIsNamedAndItsDeciderSettlesIt)
{
    enter("Velocidad_1", 4);
    FormVelocidad window(race_, event_, "Elit", {}, nullptr);
    show(window);
    EXPECT_FALSE(find(window, "Option1(4)")->isEnabled());
    click(window, "Option1(5)");
    QWidget* box = find(window, "Check1(0)");
    click(window, "Check1(0)");
    QTest::mouseDClick(box, Qt::LeftButton);
    QTest::mouseRelease(box, Qt::LeftButton);
    EXPECT_EQ(control<QLabel>(window, "Label5(0)").text(), "1") << "a double click counts once";
    for (const char* name : {"Check1(1)", "Check4(1)", "Command2(0)"})
        click(window, name);
    EXPECT_EQ(window.said(), text::matchUndecided.with(1, 2, 3));
    typeOn("\n");
    EXPECT_EQ(control<QLabel>(window, "Label5(1)").text(), "X");
    click(window, "Check6(1)");
    click(window, "Command2(0)");
    EXPECT_EQ(control<QLabel>(window, "Label4(0)").text(), "3");
    click(window, "Check1(0)");

    Clerk clerk;
    clerk.answers(text::dropsRounds, platform::Answer::cancel);
    choose(window, "Option1", text::formatFinalOfTwo);
    EXPECT_EQ(control<QLabel>(window, "Label10").text(), QString(text::roundOfFinals));
    clerk.answers(text::keepsRounds, platform::Answer::ok);
    click(window, "Command2(1)");
    EXPECT_EQ(control<QLabel>(window, "Label5(1)").text(), "3") << "the first round is back with its results";

    click(window, "Check6(1)"); // now 2 has won
    for (const auto& [answer, winner] : {std::pair{platform::Answer::cancel, "1"}, {platform::Answer::ok, ""}}) {
        clerk.answers(text::dropsLaterRounds, answer);
        click(window, "Command2(0)");
        EXPECT_EQ(control<QLabel>(window, "Label5(0)").text(), winner) << "the final stays until its loss is accepted";
    }
    EXPECT_EQ(control<QLabel>(window, "Label4(0)").text(), "2");
}

TEST_F(FormVelocidadTest, AKeirinIsComposedAndItsPlacesAreKeyed)
{
    enter("Keirin_1", 4);
    FormVelocidad window(race_, event_, "Keirin", {}, nullptr);
    show(window);
    typeOn("1\n\n\n");
    type(window, "Text2(0)", "2\n");
    typeOn("\n\n");
    EXPECT_EQ(Tournament(race_, event_).round().plan.heats.count, 2) << "composed anew while nobody has finished";
    typeOn("2\n1\n3\n2\n");
    EXPECT_EQ(window.said(), text::notInHeat.with(2)) << "said until it is put right; the others keep their places";
    typeOn("4\n");
    Clerk clerk;
    clerk.answers(text::dropsRounds, platform::Answer::cancel);
    type(window, "Text2(0)", "1\n\n\n");
    EXPECT_EQ(Tournament(race_, event_).round().lines[0].finisher, 4) << "asks before the places go";
    click(window, "Command2(0)");
    EXPECT_EQ(Tournament(race_, event_).riders()[3].VictoriesVelo, "01");
    EXPECT_EQ(Tournament(race_, event_).riders()[0].dorsal, 3);
    EXPECT_TRUE(find(window, "Text2(0)")->hasFocus());
}

TEST_F(FormVelocidadTest, AClosedRoundThatIsPutRightCountsWithoutBeingClosedAgain)
{
    Clerk clerk;
    for (const auto& [event, firstBox, results, correction] : {std::tuple{"Keirin_1", "Text1(0)", "1\n2\n", "2\n1\n"},
             {"Persecucion_Individual_1", "Text4(0)", "000430000\n000431000\n", "000432000\n"}}) {
        SCOPED_TRACE(event);
        enter(event, 2);
        if (Tournament tournament(race_, event_); tournament.isKeirin())
            tournament.muntaRondaKeirin(KeirinPhase::final, {1, 2});
        const auto ride = [&](const char* keys, bool closes) {
            FormVelocidad window(race_, event_, event_, {}, nullptr);
            show(window);
            if (*keys)
                type(window, firstBox, keys);
            if (closes)
                click(window, "Command2(0)");
            EXPECT_TRUE(window.close());
            return race_->database().number("SELECT dorsal FROM " + event_ + " WHERE retirat='' AND clasificacio=1");
        };
        EXPECT_EQ(ride(results, false), 0);
        EXPECT_EQ(ride("", true), 1);
        EXPECT_EQ(ride(correction, false), 2);
    }
}

TEST_F(FormVelocidadTest, AKeirinGoesOnWhereItWasLeftAndItsFinalCanBePutRightWhenItIsOver)
{
    Clerk clerk; // is asked nothing
    enter("Keirin_1", 3);
    Tournament(race_, event_).muntaRondaKeirin(KeirinPhase::final, {1, 3});
    for (const char* bibs : {"3\n", "2\n1\n9"}) { // the last one reaches nobody's place
        FormVelocidad window(race_, event_, "Keirin", {}, nullptr);
        show(window);
        typeOn(bibs);
        EXPECT_TRUE(window.close());
    }
    FormVelocidad window(race_, event_, "Keirin", {}, nullptr);
    show(window);
    click(window, "Command2(0)");
    EXPECT_EQ(Tournament(race_, event_).riders()[0].dorsal, 3);
    typeOn("9"); // reaches nobody's place
    type(window, "Text1(0)", "2\n3\n");
    click(window, "Command2(0)");
    EXPECT_EQ(Tournament(race_, event_).riders()[0].dorsal, 2);
    EXPECT_EQ(Tournament(race_, event_).riders()[1].dorsal, 3);
}

TEST_F(FormVelocidadTest, HeatsThatAnotherComputerHasEnteredStayAndAreShown)
{
    enter("Keirin_1", 4);
    Tournament(race_, event_).muntaRondaKeirin(KeirinPhase::normal, {2, 2});
    platform::Window opener("FormPistaEntrada");
    show(opener);
    platform::Window::open(new FormVelocidad(race_, event_, "Keirin", {}, &opener));
    auto& window = dynamic_cast<platform::Window&>(opened("FormVelocidad"));
    Tournament elsewhere(std::make_shared<common::Race>(installation(), race_->folder()), event_);
    const int first = elsewhere.round().lines[2].rider.dorsal;
    elsewhere.enterFinisher(2, first);
    typeOn(QString::number(elsewhere.round().lines[0].rider.dorsal) + u'\n');
    EXPECT_EQ(window.said(), text::roundChangedElsewhere);
    waitUntil([&] { return control<QLineEdit>(window, "Text1(2)").text() == QString::number(first); });
    EXPECT_TRUE(find(window, "Text1(1)")->hasFocus());
    EXPECT_EQ(Tournament(race_, event_).round().lines[2].finisher, first);
}

TEST_F(FormVelocidadTest, WhoGetsAnotherBibMeanwhileKeepsHisPlaceInTheOpenRound)
{
    enter("Keirin_1", 3);
    Tournament(race_, event_).muntaRondaKeirin(KeirinPhase::final, {1, 3});
    FormVelocidad window(race_, event_, "Keirin", {}, nullptr);
    show(window);
    typeOn("3\n");
    const QString third = Tournament(race_, event_).riders()[2].DNI;
    race_->store(common::Change::riders,
        [&](platform::Transaction& transaction) { racedata::canviaDorsalProva(transaction, event_, third, 41); });
    typeOn("2\n1\n");
    click(window, "Command2(0)");
    EXPECT_EQ(Tournament(race_, event_).riders()[0].dorsal, 41);
}

TEST_F(FormVelocidadTest, InicioLeadsFromAPursuitsFinalsToTheQualifyingTimes)
{
    enter("Persecucion_Individual_1", 4);
    FormVelocidad window(race_, event_, "Persecució", {}, nullptr);
    show(window);
    typeOn("000430000\n000431000\n000432000\n000433000\n");
    click(window, "Command2(0)");
    click(window, "Option4(0)");
    type(window, "Text4(0)", "000420000\n");

    Clerk clerk;
    clerk.answers(text::keepsFinals, platform::Answer::ok);
    click(window, "Command2(1)");
    EXPECT_EQ(control<QLineEdit>(window, "Text4(0)").text(), "00:04:30:000");
    type(window, "Text4(0)", "000440000\n");
    EXPECT_EQ(Tournament(race_, event_).riders().back().temps, "00:04:40:000");
    clerk.answers(text::dropsRounds, platform::Answer::cancel);
    choose(window, "Option1", text::formatSemifinals);
    clerk.answers(text::dropsFinals, platform::Answer::cancel);
    click(window, "Option4(0)");
    EXPECT_TRUE(Tournament(race_, event_).isQualifying()) << "the finals stay until their loss is accepted";
    clerk.answers(text::dropsFinals, platform::Answer::ok);
    click(window, "Option4(0)");
    EXPECT_EQ(control<QLineEdit>(window, "Text4(0)").text(), "");

    clerk.answers(text::keepsFinals, platform::Answer::ok);
    click(window, "Command2(1)");
    choose(window, "Option1", text::formatSemifinals);
    EXPECT_EQ(control<QLabel>(window, "Label10").text(), QString(text::openingOf4)) << "no result is lost by it";
}

TEST_F(FormVelocidadTest, ThePairsOfAPursuitStandOnceTheirStartSheetIsPrinted)
{
    enter("Persecucion_Individual_1", 3);
    FormVelocidad window(race_, event_, "Persecució", {}, nullptr);
    show(window);
    click(window, "Command2(2)");
    opened("formRichText").close();
    enterLate({4});
    EXPECT_EQ(Tournament(race_, event_).round().bibs(), (std::vector{1, 3, 2, 4}));
}

TEST_F(FormVelocidadTest, WhoHasNoTimeIsNamedBeforeAPursuitsQualifyingWithdrawsHim)
{
    enter("Persecucion_Individual_1", 4);
    {
        FormVelocidad window(race_, event_, "Persecució", {}, nullptr);
        show(window);
        typeOn("\n000431000\n"); // the first box is passed over
        EXPECT_TRUE(window.close());
    }
    FormVelocidad window(race_, event_, "Persecució", {}, nullptr);
    show(window);
    typeOn("000432000\n"); // goes on behind the last time
    Clerk clerk;
    clerk.answers(text::withdrawsWithoutTime, platform::Answer::cancel);
    click(window, "Command2(0)");
    EXPECT_EQ(window.said(), text::withdrawsWithoutTime.with("1, 3"));
    typeOn("000430000\n");
    clerk.answers(text::withdrawsWithoutTime, platform::Answer::ok);
    click(window, "Command2(0)");
    const Entrants riders = Tournament(race_, event_).riders();
    EXPECT_EQ(riders.front().dorsal, 1);
    EXPECT_EQ(riders.back().dorsal, 3);
    EXPECT_EQ(riders.back().retirat, racedata::Status::withdrawn);
}

TEST_F(FormVelocidadTest, APursuitRefusesImpossibleTimes)
{
    enter("Persecucion_Individual_1", 2);
    FormVelocidad window(race_, event_, "Persecució", {}, nullptr);
    show(window);
    typeOn("325100\n000430500\n");
    EXPECT_EQ(window.said(), text::trackTimeLacksFigures.with("32:51:00", "00:00:10:698"));
    EXPECT_EQ(Tournament(race_, event_).round().matches[0].times[0], std::nullopt);
    type(window, "Text4(0)", "000475\n");
    EXPECT_EQ(window.said(), text::notATrackTime.with("00:04:75"));
    type(window, "Text4(0)", "000431000"); // needs no Enter
    typeOn("000430500\n\n");
    typeOn("\n");
    EXPECT_EQ(control<QLabel>(window, "Label2(0)").text(), "2");
}

}
}
