#include "common/race/linked_race.h"
#include "common/values/names.h"
#include "mtb/link/links.h"
#include "mtb/passes/corrections.h"
#include "mtb/texts.h"
#include "mtb/ui/console_fixture.h"
#include "racedata/texts.h"
#include "support/desk/busy_official.h"
#include "support/other_computer.h"
#include "timetrial/texts.h"

#include <QDir>
#include <QListWidget>
#include <QTabBar>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace mtb {

using platform::Answer;

/// The console with a second computer on drive R:.
class RemoteConsole : public LapConsole {
protected:
    void SetUp() override
    {
        LapConsole::SetUp();
        start(6, oneGroup(3));
    }

    void linkCopy() { test::copyRace(*event_, there_); }
    void choose(const QString& name)
    {
        auto& folders = test::control<QListWidget>(test::opened("Frame5"), "Dir1");
        test::waitUntil([&] { return !folders.findItems(name, Qt::MatchStartsWith).isEmpty(); });
        folders.setCurrentItem(folders.findItems(name, Qt::MatchStartsWith).front());
    }
    void link()
    {
        linkCopy();
        menu("Command15(0)");
        test::waitUntil([] { return test::control<QListWidget>(test::opened("Frame5"), "Dir1").count() > 0; });
        test::click(test::opened("Frame5"), "Command22(0)");
        choose("cursa");
        test::press(Qt::Key_Return);
        choose("Open");
        test::press(Qt::Key_Return);
        test::opened("FormRavodBTT");
    }

    /// "BIB TIME" for each pass, as the other computer holds them.
    void rideThere(const QStringList& lines) const
    {
        LapPasses passes;
        for (const QString& line : lines) {
            DadesPas pass;
            pass.Posicio = int(passes.size()) + 1;
            pass.Dorsal = line.section(u' ', 0, 0).toInt();
            pass.Nom = pass.Dorsal > 0 ? "X,Y" : "";
            pass.Temps = "00:" + line.section(u' ', 1);
            passes.push_back(pass);
        }
        racedata::LapFiles(there_, 1, 1).lap(1).rewrite(passes);
    }
    /// The other computer times a point on the course.
    void linkPoint()
    {
        event_->changeRecord([](common::RegistreCursa& record) { record.passosIntermedis = 1; });
        linkCopy();
        common::storeLinkedFolder(*event_, "zuzazivInt1.dat", there_);
    }
    void beginTransfer()
    {
        window_.reset();
        open();
        menu("Command44(0)");
    }
    void waitForRows(const QString& name, int rows) const
    {
        test::waitUntil([&] { return grid(name).model()->rowCount() == rows; });
    }

    /// The end of a pipe to write to. There is none before somebody reads it.
    static int whenRead(const QString& pipe)
    {
        int writing = -1;
        test::waitUntil([&] { return (writing = ::open(qPrintable(pipe), O_WRONLY | O_NONBLOCK)) >= 0; });
        return writing;
    }

    const QString there_ = "R:\\Brunvel\\cursa\\Open";
};

TEST_F(RemoteConsole, LinksComparesAndCompletesItsList)
{
    ride("1@10:00 2@10:10 3@10:20");
    EXPECT_FALSE(window_->commands().isOn("Command16"));
    link();
    EXPECT_EQ(common::linkedFolder(*event_, "zuzaziv.dat"), there_);

    rideThere({"1 10:00", "4 10:05", "2 10:10"});
    menu("Command16");
    waitForRows("MSFlexGrid3", 3);
    EXPECT_EQ(shown("Text11").trimmed(), "2 Errors");
    test::click(*window_, "Command41");
    test::waitUntil([&] { return grid("List3").model()->rowCount() == 0; });
    EXPECT_EQ(passesOnDisk(1), (QStringList{"1 10:00", "4 10:05", "2 10:10", "3 10:20"}));
    test::waitUntil([&] { return shown("Text11") == text::passesMissingThere.with(1); });
    rideThere({"1 10:00", "4 10:00", "2 10:10", "3 10:20"});
    menu("Command16");
    test::waitUntil([&] { return shown("Text11") == "BE"; });
    const auto lap = racedata::LapFiles(event_->folder(), 1, 1).lap(1);
    LapPasses passes = lap.read();
    std::swap(passes[0].Dorsal, passes[1].Dorsal);
    lap.rewrite(passes);
    test::waitUntil([&] { return shown("Text11").trimmed() == "2 Errors"; });
    test::press(Qt::Key_Escape);
    EXPECT_FALSE(window_->findChild<QLabel*>("Text11")->isVisible()) << "it holds no longer";

    platform::removeFolder("R:\\Brunvel");
    menu("Command16");
    test::waitUntil([&] { return shown("Text11") == QString(text::comparisonFailed); });
}

TEST_F(RemoteConsole, NamesInsertedBibsWhoseTimeIsAGuessUntilSomebodyGoesOn)
{
    ride("1@10:00");
    link();
    rideThere({"3 10:05", "4 10:20"});
    common::ClockStart::writeStopped(racedata::LapFiles(there_, 1, 1).clock());
    menu("Command16");
    waitForRows("List3", 2);
    test::click(*window_, "Command41");
    waitForRows("List3", 0);
    EXPECT_EQ(passesOnDisk(1), (QStringList{"1 10:00", "3 10:00", "4 10:00"}));
    EXPECT_EQ(window_->said(), text::insertedByGuess.with("3, 4"));
}

TEST_F(RemoteConsole, TheKeysGoOnWithThePassesWhenTheTabOfTheOtherComputerComesAndGoes)
{
    ride("1@10:00");
    link();
    test::control<QTabBar>(*window_, "llistes").setCurrentIndex(3);
    test::find(*window_, "Text13")->setFocus(); // riders who withdraw are typed here
    menu("Command14(0)");
    ride("3@10:05");
    menu("Command15(0)");
    test::click(test::opened("Frame5"), "Command19");
    test::opened("FormRavodBTT");
    ride("2@10:10");
    EXPECT_EQ(passesOnDisk(1), (QStringList{"1 10:00", "3 10:05", "2 10:10"}));
}

TEST_F(RemoteConsole, ABibThatIsSoughtIsSelectedInThePassListsOfBothComputers)
{
    ride("1@10:00 2@10:10 3@10:20");
    link();
    rideThere({"3 10:00", "1 10:05"});
    menu("Command14(0)");
    waitForRows("MSFlexGrid2", 2);
    test::type(*window_, "Text2", "1\n");
    EXPECT_EQ(std::pair(grid("MSFlexGrid1").currentRow(), grid("MSFlexGrid2").currentRow()), std::pair(0, 1));
    Q_EMIT grid("MSFlexGrid2").chosen(0);
    EXPECT_EQ(grid("MSFlexGrid1").currentRow(), 2);
}

TEST_F(RemoteConsole, BibsAreTypedWhileTheOtherDriveHangs)
{
    ride("1@10:00");
    link();
    // Whoever reads a pipe waits for its other end.
    const QString lap = platform::realPath(platform::joined(there_, "001volta.vts"));
    QFile::remove(lap);
    ASSERT_EQ(::mkfifo(qPrintable(lap), 0600), 0);
    clerk_.answers(text::compteContinuaImportaraTotesDadesVolta, Answer::ok);
    menu("Command14(2)");
    int writing = whenRead(lap);
    test::press(Qt::Key_Space);
    ride("2@10:10 3@10:20");
    EXPECT_EQ(passesOnDisk(1).size(), 3);

    EXPECT_EQ(::write(writing, "half a pass", 11), 11);
    ::close(writing);
    test::waitUntil([&] { return window_->said().contains(there_); });
    EXPECT_EQ(passesOnDisk(1).size(), 3) << "nothing is taken over that is not whole";

    menu("Command14(0)");
    writing = whenRead(lap);
    window_.reset(); // closes, whatever the drive does
    ::close(writing);
}

TEST_F(RemoteConsole, EscHandsTheLapToTheOtherComputer)
{
    link();
    menu("Check12");
    ride("1@10:00 2@10:10");
    test::press(Qt::Key_Escape);
    const auto passesThere = [this](int lap) { return racedata::LapFiles(there_, 1, 1).read(lap).size(); };
    test::waitUntil([&] { return passesThere(1) == 2; });

    ride("3@10:20");
    clerk_.answers(text::compteSiContinuaCanviaraDeVolta, Answer::ok);
    test::click(*window_, "Command5(0)");
    ride("1@20:00");
    test::press(Qt::Key_Escape);
    test::waitUntil([&] { return passesThere(2) == 1 && passesThere(1) == 3; });
}

TEST_F(RemoteConsole, NamesTheRidersWhoWereCorrectedHereBeforeItImportsTheirEntries)
{
    link();
    test::runThere(there_, "UPDATE master SET club='Nou'");
    const auto import = [&](int changed) {
        const test::BusyOfficial official({});
        menu("Command14(1)");
        test::waitUntil([&] { return window_->said() == text::registrationsImported.with(changed); });
        return official.asked().mid(1);
    };
    EXPECT_EQ(import(6), QStringList()) << "nobody has corrected anything";
    run("UPDATE master SET categoria='SUB23' WHERE dorsal=1");
    run("UPDATE master SET dorsal=0 WHERE dorsal=3");
    const QString there = common::bibAndFullName(stored(1)) + ", ";
    EXPECT_EQ(import(2),
        QStringList(text::entriesHereGo + "\n\n" + text::entryIsOtherThere.with(there + "SUB23", there + "ELITE")));

    const QString insert
        = "INSERT INTO master (dorsal,nom,cognom1,categoria,DNI,retirat) VALUES (30,'%1','%2','ELITE','%3','A')";
    run(insert.arg("Pere", "Aqui", "11111111H"));
    test::runThere(there_, insert.arg("Joan", "Alla", "22222222J"));
    run("UPDATE master SET nTransponder='NOU',difTemps='0:02:00' WHERE dorsal=2");
    test::runThere(there_, "UPDATE master SET nTransponder='VELL',difTemps='0:01:00' WHERE dorsal=2");
    const QString second = common::bibAndFullName(stored(2)) + ", " + stored(2).categoria + ", ";
    EXPECT_EQ(import(2),
        QStringList(text::entriesHereGo + "\n\n" + text::bibOfBoth.with(30, "Aqui, Pere", "Alla, Joan") + u'\n'
            + text::entryIsOtherThere.with(
                second + text::chipInEntry.with("NOU") + ", " + text::offsetInEntry.with("00:02:00"),
                second + text::chipInEntry.with("VELL") + ", " + text::offsetInEntry.with("00:01:00"))));
}

TEST_F(RemoteConsole, AWholeRaceOpensTheConsoleAgain)
{
    ride("1@10:00");
    link();
    rideThere({"2 10:00", "3 10:05"});
    clerk_.answers(text::compteContinuesCopiarasTotesDadesCursa, Answer::ok);
    clerk_.answers(text::passesOnlyHereGo, Answer::ok);
    menu("op1");
    test::waitUntil([&] { return !window_->isVisible(); });
    window_.reset();
    test::waitUntil([&] { return next_ == common::Job::lapTiming; });
    EXPECT_EQ(passesOnDisk(1), (QStringList{"2 10:00", "3 10:05"}));
}

TEST_F(RemoteConsole, WhoPassesAPointIsClassifiedWithoutAKey)
{
    linkPoint();
    rideThere({"2 10:00", "3 10:05"});
    beginTransfer();
    test::waitUntil([this] { return listed() == "2 3"; });
}

TEST_F(RemoteConsole, AWinnerWhomThePointHasMissedIsNamedAndBroughtToTheFinish)
{
    linkPoint();
    rideThere({"2 10:00", "3 10:05"});
    beginTransfer();
    test::waitUntil([this] { return listed() == "2 3"; });
    test::click(*window_, "Check1");
    ride("4@20:00");
    EXPECT_EQ(window_->said(), text::bibStandsAtPoint.with(4, 1, text::pasarEsteCorredorComPrimerVolta));
    selectPass(3);
    clerk_.answers(text::cuidadoContinuesPosarasCorredor, Answer::ok);
    menu("va3");
    EXPECT_EQ(window_->said(), text::placesLeftAtPoint.with(1));
    ride("2@20:10 3@20:20");
    EXPECT_EQ(passesOnDisk(2), (QStringList{"4 20:00", "2 20:10", "3 20:20"}));
    test::press(Qt::Key_Escape);
    EXPECT_EQ(window_->said(), text::doubtfulPasses.with(text::bibMissedAtPoint.with(4, 1)));
}

TEST_F(RemoteConsole, PassesOfAPointMeetTheListAsAnotherConsoleHasLeftIt)
{
    linkPoint();
    rideThere({"2 10:00", "3 10:05", "5 10:10"});
    beginTransfer();
    test::waitUntil([this] { return listed() == "2 3 5"; });
    common::Race event(installation(), event_->folder());
    LapRace sameRace(event, 0, clock_);
    ASSERT_TRUE(grid("MSFlexGrid1").editCell(2, 1)); // meanwhile the console does not look by itself

    insertPack(sameRace, {1, 2}, {1});
    rideThere({"2 10:00", "3 10:05", "4 10:10"});
    test::waitUntil([this] { return passesOnDisk(1).contains("4 10:10"); });
    EXPECT_EQ(passesOnDisk(1), (QStringList{"2 10:00", "1 10:00", "3 10:05", "4 10:10"}));

    sameRace.openNextLap();
    rideThere({"2 10:00", "3 10:05", "6 10:10"});
    test::waitUntil([this] { return shown("bandNote") == text::pointComesNoMore.with(1); });
}

TEST_F(RemoteConsole, WhoeverLooksAtTheOtherRaceIsToldThatThePointOfTheFirstComesNoMore)
{
    window_.reset();
    prepare(6, twoGroups(2));
    linkPoint();
    beginTransfer();
    const QString note = text::pointComesNoMore.with(1) + u' ' + text::lapRaceInBrackets.with(1);
    for (const char* race : {"Command10(2)", "Command10(1)"}) {
        test::click(*window_, race);
        EXPECT_EQ(shown("bandNote"), note);
    }
    menu("Command44(0)");
    EXPECT_EQ(shown("bandNote"), "");
}

TEST_F(RemoteConsole, WhomAReserveComputerHasMissedStaysThoughItsDriveHasTheSameLetter)
{
    linkPoint();
    rideThere({"2 10:00", "3 10:05", "0 10:10", "5 10:20"});
    beginTransfer();
    test::waitUntil([this] { return passesOnDisk(1).size() == 4; });
    const QString drive = platform::realPath(there_), away = drive + " away";
    ASSERT_TRUE(QDir().rename(drive, away));
    test::waitUntil([this] { return !window_->said().isEmpty(); });
    ASSERT_TRUE(QDir().rename(away, drive));
    rideThere({"2 10:01", "5 10:21"});
    const QString missed = text::passesGoneAtPoint.with("3, " + text::withoutBib + " 00:10:10");
    test::waitUntil([&] { return window_->said() == missed; });
    EXPECT_EQ(passesOnDisk(1), (QStringList{"2 10:01", "3 10:05", "0 10:10", "5 10:21"}));
}

TEST_F(RemoteConsole, TellsThatTheClockOfAPointWasStartedAtAnotherTime)
{
    linkPoint();
    const QString clockThere = racedata::LapFiles(there_, 1, 1).clock();
    auto start = common::ClockStart::read(clockThere).value();
    start.reading += common::RaceTime::ofSeconds(44);
    start.write(clockThere);
    beginTransfer();
    test::waitUntil([this] { return window_->said().contains("00:00:44"); });
    test::typeOn("1\n");
    EXPECT_EQ(window_->said(), "");
    EXPECT_EQ(shown("bandNote"), text::timesThereDiffer.with("00:00:44")) << "it stays to be read";
    clerk_.answers(text::compteSiContinuaCanviaraDeVolta, Answer::ok);
    test::click(*window_, "Command5(0)");
    EXPECT_EQ(shown("bandNote"), text::pointComesNoMore.with(1));
}

TEST_F(RemoteConsole, NothingIsAddedWhenTheLastBibIsMissingThere)
{
    ride("1@10:00 2@10:10");
    link();
    rideThere({"1 10:00", "3 10:20"});
    clerk_.answers(text::compteContinuesActualitzarasCorredors, Answer::ok);
    menu("Command14(3)");
    test::waitUntil(
        [this] { return window_->said() == text::lastBibIsNotThere.with(2, text::comparePasses, text::insertBibs); });
    EXPECT_EQ(passesOnDisk(1).size(), 2);
}

TEST_F(RemoteConsole, ALapFromElsewhereTakesNoPassAwayUnasked)
{
    ride("1@10:00 2@10:10");
    link();
    ride("4@10:15");
    clerk_.answers(text::compteContinuaImportaraTotesDadesVolta, Answer::ok);
    clerk_.answers(text::passesOnlyHereGo, Answer::cancel);
    menu("Command14(2)");
    test::waitUntil([this] { return window_->said().isEmpty(); });
    EXPECT_EQ(passesOnDisk(1).size(), 3);
    clerk_.answers(text::compteContinuaImportaraTotesDadesVolta, Answer::ok);
    clerk_.answers(text::passesOnlyHereGo, Answer::ok);
    menu("Command14(2)");
    test::waitUntil([this] { return passesOnDisk(1).size() == 2; });

    platform::makeFolder("F:\\");
    platform::copyFile(event_->file("001volta.vts"), "F:\\001volta.vts");
    ride("3@10:20");
    menu("Command5(5)");
    clerk_.answers(text::compteContinuaReemplacaraSeleccionatDalt, Answer::ok);
    clerk_.answers(text::passesOnlyHereGo, Answer::cancel);
    test::click(test::opened("Frame16"), "Command210(4)");
    test::waitUntil([] { return test::find(test::opened("Frame16"), "Command210(4)")->isEnabled(); });
    EXPECT_EQ(passesOnDisk(1).size(), 3);
}

TEST_F(RemoteConsole, WhomALapFromTheOtherComputerWithdrawsStaysToBeReadBesideItsPasses)
{
    ride("1@10:00 2@10:10 3@10:20");
    link();
    test::runThere(there_, "UPDATE master SET retirat='R' WHERE dorsal=2");
    clerk_.answers(text::compteSiContinuaCanviaraDeVolta, Answer::ok);
    test::click(*window_, "Command5(0)");
    ride("1@20:00");
    racedata::LapFiles(there_, 1, 1).lap(2).rewrite(LapPasses(1));
    run("UPDATE master SET retirat='R' WHERE dorsal=3");
    for (const auto& [view, list] : {std::pair("Command14(0)", "MSFlexGrid2"), std::pair("Command16", "MSFlexGrid3")}) {
        SCOPED_TRACE(view);
        run("UPDATE master SET retirat='A' WHERE dorsal=2");
        test::choose(*window_, "Combo2", "1");
        menu(view);
        waitForRows(list, 3);
        clerk_.answers(text::compteContinuaImportaraTotesDadesVolta, Answer::ok);
        menu("Command14(2)");
        waitForRows(list, 1); // of the lap in work again
        EXPECT_EQ(window_->said(),
            text::lapWasTaken.with(1, 3) + u'\n' + text::withdrawnAsThere.with("2") + u'\n'
                + text::withdrawnOnlyHere.with("3"));
        EXPECT_EQ(listed(), "1");
    }
}

TEST_F(RemoteConsole, BothComputersGoOnTimingWhileTheQuestionsOfATakeoverStand)
{
    ride("1@10:00");
    link();
    ride("2@10:10");
    QStringList passes = {"1 10:00", "2 10:10", "3 10:20", "4 10:30"};
    {
        const test::BusyOfficial official({[&] { ride("3@10:20"); }, [&] { rideThere(passes); }});
        menu("Command14(2)");
        test::waitUntil([&] { return window_->said() == text::lapWasTaken.with(1, 4); });
        EXPECT_EQ(official.asked().mid(1), QStringList(text::passesOnlyHereGo.with("2, 3")));
        EXPECT_EQ(passesOnDisk(1), passes);
    }
    const test::BusyOfficial official({[&] { ride("5@10:40"); }, [&] { rideThere(passes += {"5 10:40", "6 10:50"}); }});
    menu("op1");
    test::waitUntil([&] { return !window_->isVisible(); });
    EXPECT_EQ(official.asked().mid(1), QStringList(text::passesOnlyHereGo.with("5")));
    EXPECT_EQ(passesOnDisk(1), passes);
}

TEST_F(RemoteConsole, CheckpointBibsWaitWhileTheirFileCannotBeWritten)
{
    menu("op11(2)");
    QWidget& dialog = test::opened("Frame11");
    const QString file = event_->file("control de pas 003.txt");
    platform::makeFolder(file); // in its place
    test::typeOn("1\n");
    EXPECT_NE(test::control<QLabel>(dialog, "message").text(), "");
    EXPECT_EQ(test::control<QListWidget>(dialog, "List10").count(), 1);
    QDir().rmdir(platform::realPath(file));
    test::typeOn("2\n");
    EXPECT_EQ(platform::readLines(file), (QStringList{"1", "2"}));
}

TEST_F(RemoteConsole, CheckpointBibsAreStoredAsTheyAreTyped)
{
    ride("1@10:00 2@10:10 3@10:20");
    menu("op11(2)");
    QWidget& dialog = test::opened("Frame11");
    test::typeOn("1\n2\n4\n");
    const QString file = event_->file("control de pas 003.txt");
    EXPECT_EQ(platform::readLines(file), (QStringList{"1", "2", "4"}));
    EXPECT_EQ(test::control<QLabel>(dialog, "Label60(0)").text(), "3");
    test::click(dialog, "Check11");
    platform::writeLines(file, {"1", "2", "4", "6"}); // on another computer
    clerk_.answers(text::missedRidersWillBeOut, Answer::ok);
    test::click(dialog, "Command30");
    EXPECT_EQ(stored(3).retirat, racedata::Status::notArrived) << "he has crossed the line";
    EXPECT_EQ(stored(5).retirat, racedata::Status::withdrawn);
    EXPECT_EQ(stored(4).retirat, racedata::Status::notArrived);
    EXPECT_EQ(stored(6).retirat, racedata::Status::notArrived);
}

TEST_F(RemoteConsole, AnOpenCheckpointNoticesWhoCrossesTheLineAtAnotherComputer)
{
    ride("3@10:00");
    menu("op11(2)");
    QWidget& dialog = test::opened("Frame11");
    test::typeOn("1\n2\n");
    const auto& notArrived = test::control<QLabel>(dialog, "Label60(2)");
    EXPECT_EQ(notArrived.text(), "2");
    common::Race event(installation(), event_->folder());
    LapRace sameRace(event, 0, clock_);
    insertPack(sameRace, {1, 1}, {1});
    test::waitUntil([&] { return notArrived.text() == "1"; });
}

}
