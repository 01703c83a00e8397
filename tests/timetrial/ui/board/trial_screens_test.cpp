#include "screens/texts.h"
#include "support/desk/desktop.h"
#include "support/desk/public_screen.h"
#include "timetrial/texts.h"
#include "timetrial/ui/trial_window.h"

#include <QTimer>

namespace timetrial {

class ScreensOfATrial : public TrialWindow {
protected:
    int timesOnScreens() const
    {
        return platform::Database(platform::joined(installation().folders().transferencia, "cursa.mdb"))
            .number("SELECT count(*) FROM masterCRI WHERE clasificacio>0");
    }
};

TEST_F(ScreensOfATrial, EscHandsTheResultsOnAndTheTickDoesItAfterEveryTime)
{
    showRunning(2);
    hour_.pass(20min);
    typeOn("2\n");
    press(Qt::Key_Escape);
    test::waitUntil([&] { return window_->said() == QString(text::resultsTransferred); });
    EXPECT_EQ(timesOnScreens(), 1);
    typeOn("96\n");
    click(*window_, "Command24");
    test::waitUntil([&] { return window_->said().contains(text::resultsTransferred); });
    EXPECT_TRUE(window_->said().contains("96"));

    click(*window_, "Command35");
    type(*window_, "Text3", "1\n");
    test::waitUntil([&] { return timesOnScreens() == 2; });
}

TEST_F(ScreensOfATrial, ATimeIsReadOnTheScreenWhichReturnsWithTheWindow)
{
    showRunning(2);
    hour_.pass(20min);
    typeOn("2\n");
    clerk_.answers(text::volsActivarLaPantallaAquestOrdinador, Answer::ok);
    command("Command25(1)");
    test::waitForScreen("FormBTTPantallaChallenge", {"1 2 Roca, Marc SUB23 00:20:00 00"});
    hour_.pass(30s);
    type(*window_, "Text3", "1\n");
    test::waitForScreen(
        "FormBTTPantallaChallenge", {"1 1 Vidal, Oriol ELITE 00:19:30 00", "2 2 Roca, Marc SUB23 00:20:00 00 +30"});

    command("Command11");
    EXPECT_FALSE(test::publicScreen("FormBTTPantallaChallenge"));
    show();
    test::waitUntil([] { return test::publicScreen("FormBTTPantallaChallenge"); });
}

TEST_F(ScreensOfATrial, AScreenElsewhereGoesOnOnceTheConsoleIsOpenedAgain)
{
    showRunning(2);
    hour_.pass(20min);
    typeOn("2\n");
    clerk_.answers(text::volsActivarLaPantallaAquestOrdinador, Answer::cancel);
    command("Command25(1)");
    test::waitUntil([&] { return timesOnScreens() == 1; });
    window_.reset();

    show();
    typeOn("1\n");
    test::waitUntil([&] { return timesOnScreens() == 2; });
    EXPECT_EQ(timesOnScreens(), 2);
}

TEST_F(ScreensOfATrial, BibsTypedUnderTheQuestionsOfAScreenGetTheirTimes)
{
    showRunning(12);
    hour_.pass(20min);
    platform::seat(nullptr);
    const auto typeUnderQuestion = [](const QString& keys) {
        QTimer::singleShot(0, [keys] {
            QWidget& question = test::opened("question");
            typeOn(keys);
            EXPECT_TRUE(question.isVisible());
            for (QPushButton* answer : question.findChildren<QPushButton*>())
                if (answer->property("role") == "main")
                    return answer->click();
        });
    };
    typeUnderQuestion("2\n1");
    command("Command25(1)");
    test::opened("FormRavod");
    typeOn("2\n");
    EXPECT_EQ(column("MSFlexGrid2", 1), "2 12");

    test::waitUntil([] { return test::publicScreen("FormBTTPantallaChallenge"); });
    typeUnderQuestion("3\n");
    test::control<QPushButton>(*test::publicScreen("FormBTTPantallaChallenge"), "Command1").click();
    EXPECT_EQ(column("MSFlexGrid2", 1), "2 12 3");
    EXPECT_FALSE(test::publicScreen("FormBTTPantallaChallenge"));

    QTimer::singleShot(0, [] {
        test::opened("question");
        typeOn("4\n");
        press(Qt::Key_Escape);
    });
    command("submodif2(1)");
    EXPECT_EQ(column("MSFlexGrid2", 1), "2 12 3 4") << "under the question before a deletion";
    EXPECT_NE(storedOf(3, "temps"), "");
}

TEST_F(ScreensOfATrial, TheLivePageIsUploadedAndFollowsEveryTime)
{
    test::Desktop desktop;
    showRunning(2);
    hour_.pass(20min);
    command("Command25(2)");
    EXPECT_EQ(desktop.started, QStringList("Zuzaziv"));
    typeOn("2\n");
    const QString page = platform::joined(installation().folders().impresio, "GeneralWEB.htm");
    const auto isWritten = [&] { return platform::linesIn(page).join(u' ').contains("Roca,Marc"); };
    test::waitUntil(isWritten);
    window_.reset();
    platform::removeFile(page); // another race was looked at days later
    show();
    test::waitUntil(isWritten);
    test::waitUntil([&] { return window_->said() == text::livePageNotUploaded; });

    command("Command25(2)");
    window_.reset();
    show();
    EXPECT_FALSE(window_->findChild<QAction*>("Command25(2)")->isChecked()) << "it stays off";
}

TEST_F(ScreensOfATrial, TheBoardOfATrialInGroupsIsOpenedByItsCommandAloneAndReturnsWithTheWindow)
{
    showDrawn(3, Type::gynkama);
    click(*window_, "Command8");
    hour_.pass(20min);
    typeOn("3\n96\n");
    press(Qt::Key_Escape);
    EXPECT_EQ(window_->said(), "");
    press(Qt::Key_Escape);
    test::waitUntil([&] { return window_->said() == QString(text::resultsTransferred); });
    EXPECT_FALSE(test::publicScreen("FormRavodPantalla")) << "it would cover the start list";

    command("board");
    test::waitForScreen("FormRavodPantalla", {"1 3 Güell, Pau SUB21 Taller Martí 00:20:00 00"});
    EXPECT_EQ(focus(), "Text3");
    window_.reset();
    show();
    test::waitForScreen("FormRavodPantalla", {"1 3 Güell, Pau SUB21 Taller Martí 00:20:00 00"});
    test::publicScreen("FormRavodPantalla")->close();
    window_.reset();
    show();
    press(Qt::Key_Escape);
    EXPECT_FALSE(test::publicScreen("FormRavodPantalla")) << "it was closed";
}

TEST_F(ScreensOfATrial, ABoardOpenedBeforeTheStartFollowsTheClockTheTimesAndTheirCorrection)
{
    showDrawn(3, Type::gynkama);
    command("board");
    const auto& clock = test::control<QWidget>(*test::publicScreen("FormRavodPantalla"), "raceTime");
    EXPECT_FALSE(clock.isVisible());
    click(*window_, "Command8");
    test::waitUntil([&] { return clock.isVisible(); });
    hour_.pass(20min);
    typeOn("3\n");
    test::waitForScreen("FormRavodPantalla", {"1 3 Güell, Pau SUB21 Taller Martí 00:20:00 00"});

    clerk_.answers(text::deleteArrivalOf, Answer::ok);
    command("submodif2(1)");
    test::waitForScreen("FormRavodPantalla", {});
}

}
