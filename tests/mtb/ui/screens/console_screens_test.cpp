#include "common/stored_names.h"
#include "common/ui/small_programs.h"
#include "common/values/dates.h"
#include "mtb/texts.h"
#include "mtb/ui/console_fixture.h"
#include "mtb/ui/screens/form_btt_pantalla.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "screens/files/remote_files.h"
#include "screens/texts.h"
#include "screens/ui/frame/screen_list.h"
#include "screens/ui/live_publisher.h"
#include "support/desk/busy_official.h"
#include "support/desk/desktop.h"
#include "support/series/season.h"

namespace mtb {

using platform::Answer;

class LapScreens : public LapConsole {
protected:
    /// Never made active: a screen does not take the keys.
    QWidget* screen(const char* name) const { return window_->findChild<QWidget*>(name); }
    /// What a list of the results screen shows now.
    QStringList rows(const char* list) const
    {
        return test::control<screens::ScreenList>(*screen("FormBTTPantalla"), list).shown();
    }
    /// Of a stage race; bib 1 leads by ten seconds.
    void startSecondStage()
    {
        using racedata::Status;
        test::Season tour(installation(), test::Season::Kind::stages);
        tour.addRace({test::timed(1, 1, "01:00:00"), test::timed(2, 2, "01:00:10")});
        tour.addRace({test::unplaced(1, Status::notArrived), test::unplaced(2, Status::notArrived)});
        event_ = tour.race(2);
        storeSetup(*event_, oneGroup(1), false);
        open();
        test::press(Qt::Key_Return);
        started_ = clock_.steady();
    }
    QString shownBy(const char* label) const { return test::control<QLabel>(*screen("FormPantalla"), label).text(); }
};

TEST_F(LapScreens, APassIsReadOnTheResultsScreen)
{
    start(6, oneGroup(2));
    clerk_.answers(text::volsActivarLaPantallaAquestOrdinador, Answer::ok);
    menu("Command25(1)");
    ride("2@10:00 1@10:07");
    test::waitUntil([this] { return rows("DataGrid1").size() == 2 && rows("List1").size() == 2; });
    EXPECT_EQ(
        rows("DataGrid1"), QStringList({"1 2 Roca, Marc SUB23 1 00:10:00", "2 1 Vidal, Oriol ELITE 1 00:10:07 +7"}));
    EXPECT_EQ(rows("DataGrid2"), QStringList("1 1 Vidal, Oriol ELITE 00:10:07"));
    EXPECT_EQ(rows("List1"), QStringList({"ELITE 1 Vidal, Oriol 00:10:07", "SUB23 2 Roca, Marc 00:10:00"}));
}

TEST_F(LapScreens, BibsTypedUnderTheLapQuestionPassThoughTheOneAboutTheScreenIsStillOpen)
{
    start(9, oneGroup(3));
    ride("1@10:00 2@10:05");
    const test::BusyOfficial official({
        [&] {
            ride("1@20:00");
            test::waitUntil([] { return QApplication::activeModalWidget()->isActiveWindow(); });
            test::typeOn("\n");
        },
        [&] {
            ride("3@20:05 2@20:10");
            test::typeOn("4");
        },
    });
    menu("Command25(1)");
    EXPECT_EQ(passesOnDisk(2), QStringList({"1 20:00", "3 20:05", "2 20:10", "4 20:10"}));
    test::waitUntil([this] { return !rows("DataGrid1").isEmpty(); });
}

TEST_F(LapScreens, AClassificationReachesTheScreensOfOtherComputers)
{
    const test::Desktop desktop;
    start(6, oneGroup(2));
    clerk_.answers(text::volsActivarLaPantallaAquestOrdinador, Answer::cancel);
    menu("Command25(1)");
    menu("Command5(7)");
    EXPECT_EQ(desktop.started, QStringList("Zuzaziv"));
    ride("2@10:00 1@10:07");
    test::press(Qt::Key_Escape);

    const common::Folders& folders = installation().folders();
    const platform::Database screens(platform::joined(folders.transferencia, "cursa.mdb"));
    const QString page = platform::joined(folders.programa, "impresion\\ClasificacioWEB.htm");
    test::waitUntil([&] {
        return screens.number("SELECT dorsal FROM masterCRI WHERE clasificacio=1") == 2 && platform::exists(page)
            && screens::remoteRows(folders.dades).read().size() == 2;
    });
    EXPECT_EQ(event_->database().number("SELECT count(*) FROM masterCRI WHERE arribada>0"), 2);
    EXPECT_EQ(screen("FormBTTPantalla"), nullptr);
    menu("Command5(7)"); // the program remembers it
}

TEST_F(LapScreens, AnotherComputersScreenSaysThatTheRaceDoesNotAnswerAndGoesOn)
{
    start(6, oneGroup(2));
    ride("2@10:00 1@10:07");
    const QString shared = platform::realPath(platform::joined(installation().folders().programa, "xarxa"));
    const auto connect = [&] { ASSERT_TRUE(QFile::link(platform::realPath(event_->folder()), shared)); };
    connect();
    auto* shown = new FormBTTPantalla(installation(), shared, window_.get());
    platform::Window::open(shown);
    test::waitUntil([&] { return rows("List1").size() == 2; });
    QFile::remove(shared);
    test::waitUntil([&] { return shown->said() == text::raceDoesNotAnswer.with(shared); });
    EXPECT_EQ(rows("List1").size(), 2);
    connect();
    test::waitUntil([&] { return shown->said().isEmpty(); });
}

TEST_F(LapScreens, AListIsPrintedFromTheResultsScreenInTheLanguageOfTheRace)
{
    start(6, oneGroup(2));
    event_->changeRecord([this](common::RegistreCursa& record) {
        record.carpetaIdiomaImpresio = installation().folders().castella + u'\\';
    });
    ride("2@10:00 1@10:07");
    auto* shown = new FormBTTPantalla(installation(), event_->folder(), window_.get());
    platform::Window::open(shown);
    test::waitUntil([&] { return rows("List1").size() == 2; });
    test::command(*shown, "Command7(0)");
    const auto heading = test::opened("FormImpresioGeneral").findChildren<QLabel*>();
    EXPECT_TRUE(std::ranges::any_of(
        heading, [](const QLabel* label) { return label->text().startsWith("Clasificación General "); }));
}

TEST_F(LapScreens, NoScreenShowsAnEarlierEntryOfTheRaceThatStartsNext)
{
    start(6, twoGroups(2));
    run("UPDATE master SET arribada=dorsal,temps='03:27:26'");
    clerk_.answers(text::volsActivarLaPantallaAquestOrdinador, Answer::cancel);
    menu("Command25(1)");
    ride("2@10:00 1@10:07");
    test::press(Qt::Key_Escape);
    const platform::Database screens(platform::joined(installation().folders().transferencia, "cursa.mdb"));
    test::waitUntil([&] { return screens.number("SELECT dorsal FROM masterCRI WHERE clasificacio=1") == 2; });
    EXPECT_EQ(screens.number("SELECT count(*) FROM masterCRI WHERE arribada>0"), 2);
}

TEST_F(LapScreens, ARelayTeamHasTheCategoryOfItsFirstLegOnAllScreens)
{
    prepare(6, twoGroups(2), common::RaceType::skySpeed);
    run("UPDATE master SET dorsal=(id+2)/3,copa=substr('abcabc',id,1),categoria=iif(id IN (2,4,6),'SUB21','ELITE')");
    open();
    test::press(Qt::Key_Return);
    started_ = clock_.steady();
    clerk_.answers(text::volsActivarLaPantallaAquestOrdinador, Answer::cancel);
    menu("Command25(1)");
    ride("1@10:00");
    clerk_.answers(text::compteSiContinuaCanviaraDeVolta, Answer::ok);
    test::click(*window_, "Command5(0)");
    ride("1@20:00");
    test::press(Qt::Key_Escape);

    const common::Folders& folders = installation().folders();
    const platform::Database screens(platform::joined(folders.transferencia, "cursa.mdb"));
    const QString ofTheLap = " FROM masterCRI WHERE clasificacio=1 AND copa='b' AND categoria='ELITE'";
    test::waitUntil([&] { return screens.number("SELECT count(*)" + ofTheLap) == 1; });
    const auto ofTheRemoteScreen = [&] { return screens::remoteRows(folders.dades).read().at(0); };
    test::waitUntil([&] { return ofTheRemoteScreen().cognomNom == "Roca,Marc"; }); // who rides the second leg
    EXPECT_EQ(ofTheRemoteScreen().categoria, "ELITE");
}

TEST_F(LapScreens, TheLivePageTellsTheLapOfTheLeaderWhereAllPassesShareOneList)
{
    const test::Desktop desktop;
    start(2, oneGroup(3));
    menu("mod1(1)");
    menu("Command5(7)");
    ride("1@10:00 2@10:07 1@20:00");
    test::press(Qt::Key_Escape);

    const QString page = platform::joined(installation().folders().programa, "impresion\\ClasificacioWEB.htm");
    const auto isWritten = [&] { return platform::readBytes(page).value_or(QByteArray()).contains(";2 - VOLTA<"); };
    test::waitUntil(isWritten);
    window_->close();
    platform::removeFile(page); // another race was looked at days later
    open();
    test::waitUntil(isWritten);

    ASSERT_TRUE(common::runsAlone(common::SmallProgram::upload, installation().folders()));
    menu("Command5(7)");
    menu("Command5(7)");
    EXPECT_EQ(desktop.started, QStringList("Zuzaziv")) << "one is enough";
    menu("Command5(7)");
}

TEST_F(LapScreens, TheLivePageGoesOnAfterTheProgramWasKilledUnlessItWasTurnedOff)
{
    const test::Desktop desktop;
    start(2, oneGroup(3));
    const common::Folders& folders = installation().folders();
    const QString state = platform::joined(folders.programa, "cursaWEB.txt");
    const QString page = platform::joined(folders.impresio, files::livePage);
    menu("Command5(7)");
    const auto killed = platform::readBytes(state);
    ASSERT_TRUE(killed);
    menu("Command5(7)");
    ride("1@10:00");
    test::press(Qt::Key_Escape);
    window_->close();
    const auto reopened = [&] {
        platform::removeFile(page); // the next program empties the folder
        open();
        return window_->findChild<QAction*>("Command5(7)")->isChecked();
    };
    EXPECT_FALSE(reopened());
    window_->close();

    platform::writeBytes(state, *killed);
    EXPECT_TRUE(reopened());
    test::waitUntil([&] { return platform::readBytes(page).value_or(QByteArray()).contains("Vidal"); });
    test::waitUntil([&] { return window_->said().contains(text::livePageNotUploaded); });
    window_->close();

    QFile turnedOn(platform::realPath(state));
    ASSERT_TRUE(turnedOn.open(QIODevice::ReadWrite)
        && turnedOn.setFileTime(QDateTime::currentDateTime().addDays(-2), QFile::FileModificationTime));
    EXPECT_FALSE(reopened()) << "a race of last Sunday";
    window_->close();
    const auto isOn = [&](QDate day) {
        event_->changeRecord([&](common::RegistreCursa& record) { record.dataCursa = common::storedDate(day); });
        return reopened();
    };
    EXPECT_TRUE(isOn(QDate::currentDate())) << "turned on to try it, days before the race";
    window_->close();
    EXPECT_TRUE(isOn(QDate::currentDate().addDays(-1))) << "the second day of the event";
}

TEST_F(LapScreens, ThatThePageIsNotUploadedIsSaidOnceNothingElseIsWrong)
{
    const test::Desktop desktop;
    start(2, oneGroup(3));
    menu("Command5(7)");
    screens::LivePublisher later(*window_, *event_, [] { return [] { return printing::LivePage(); }; });
    const QString page = platform::joined(installation().folders().impresio, files::livePage);
    test::waitUntil([&] { return platform::exists(page); }); // that of the console itself
    const auto renewBehind = [&](const QString& problem) {
        window_->say(problem);
        platform::removeFile(page);
        later.renew();
        test::waitUntil([&] { return platform::exists(page); });
        QTest::qWait(100);
    };
    renewBehind("Captura desconectada");
    EXPECT_EQ(window_->said(), "Captura desconectada");
    renewBehind({});
    test::waitUntil([&] { return window_->said() == text::livePageNotUploaded; });
}

TEST_F(LapScreens, TheLivePageIsOfTheGroupThatIsChosen)
{
    const test::Desktop desktop;
    start(6, twoGroups());
    menu("Command5(7)");
    ride("1@10:00 3@12:07");
    test::control<QPushButton>(*window_, "Command8(1)").click();
    const QString page = platform::joined(installation().folders().programa, "impresion\\ClasificacioWEB.htm");
    test::waitUntil([&] {
        const QByteArray html = platform::readBytes(page).value_or(QByteArray());
        return html.contains("2&#170; cursa") && html.contains("SUB21") && !html.contains("ELITE");
    });
    menu("Command5(7)"); // the program remembers it
}

TEST_F(LapScreens, TheLivePageRanksGroupsWithLapsOfTheirOwnOneAfterTheOther)
{
    const test::Desktop desktop;
    start(6, twoGroups());
    menu("Command5(7)");
    ride("3@10:00 1@10:30 6@11:00 2@11:30");
    test::press(Qt::Key_Escape);
    const QString page = platform::joined(installation().folders().programa, "impresion\\ClasificacioWEB.htm");
    test::waitUntil([&] {
        const QByteArray html = platform::readBytes(page).value_or(QByteArray());
        const auto bib = [&](int dorsal) { return html.indexOf("<b>" + QByteArray::number(dorsal) + "</b>"); };
        return bib(1) > 0 && bib(1) < bib(2) && bib(2) < bib(3) && bib(3) < bib(6);
    });
    menu("Command5(7)"); // the program remembers it
}

TEST_F(LapScreens, EscAddsTheRaceToItsSeriesOnTheScreens)
{
    startSecondStage();
    clerk_.answers(text::activarPantalla, Answer::second);
    menu("Command25(1)");
    ride("2@10:00 1@10:15");
    test::press(Qt::Key_Escape);

    const platform::Database screens(platform::joined(installation().folders().transferencia, "cursa.mdb"));
    const auto general = [&](int dorsal) {
        return screens.read("SELECT tempsGen FROM Master_Challenge WHERE dorsal=?", {dorsal},
            [](const platform::Row& row) { return row.text(0); });
    };
    test::waitUntil([&] { return general(1) == std::vector<QString>{"01:10:15"}; });
    EXPECT_EQ(general(2), std::vector<QString>{"01:10:10"});
}

TEST_F(LapScreens, TheMenuOpensTheScreenOfTheSeriesOnceAndFindsItAgain)
{
    startSecondStage();
    clerk_.answers(text::activarPantalla, Answer::first);
    menu("Command25(1)");
    test::waitUntil([this] { return screen("FormBTTPantallaChallenge"); });
    QWidget* shown = screen("FormBTTPantallaChallenge");
    shown->showMinimized();
    menu("Command25(1)");
    EXPECT_EQ(screen("FormBTTPantallaChallenge"), shown);
    EXPECT_FALSE(shown->isMinimized());
    shown->close();
    test::waitUntil([this] { return !window_->findChild<QAction*>("Command25(1)")->isChecked(); });
}

TEST_F(LapScreens, TheBigClockComesBackWithItsConsoleUntilItIsClosed)
{
    start(6, oneGroup(2));
    menu("Command25(2)");
    ride("2@10:00 1@10:07");
    test::waitUntil([this] { return shownBy("Label4") == "00:07"; });
    EXPECT_EQ(shownBy("Label2"), "0:10:07");
    EXPECT_EQ(shownBy("Label1"), "1");
    menu("Command6");
    run("UPDATE master SET categoria='OTHER'");
    open();
    test::waitUntil([this] { return screen("FormPantalla"); });
    EXPECT_EQ(window_->said(), QString(text::lapRaceHasNoRiders)) << "what the console says outlasts the screens";
    screen("FormPantalla")->close();
    test::waitUntil([this] { return !screen("FormPantalla"); });
    EXPECT_FALSE(LapOptions::read(*event_).bigClockOpen);
}

}
