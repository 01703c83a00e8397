#include "capture/texts.h"
#include "common/race/race_archive.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/ui/grids/grid.h"
#include "racedata/conditions.h"
#include "racedata/entries/registration.h"
#include "racedata/masters/masters.h"
#include "racedata/masters/masters_copy.h"
#include "shell/race_creation.h"
#include "shell/race_folders.h"
#include "shell/texts.h"
#include "shell/ui/main/inici.h"
#include "support/desk/clerk.h"
#include "support/desk/desktop.h"
#include "support/desk/hands.h"
#include "support/office.h"

#include <QAction>
#include <QTabBar>

namespace shell {

using platform::joined;

/// The main window with one chosen race.
class ArchiveCommandsTest : public test::Office {
protected:
    void SetUp() override
    {
        Office::SetUp();
        createRace(installation(), Place::of(installation(), List::curses), "Clàssica, la gran", {2026, 5, 1});
        window_ = std::make_unique<Inici>(installation());
        test::show(*window_);
        EXPECT_TRUE(isOn("subArch8"));
        test::press(Qt::Key_Return);
    }
    bool isOn(const char* name) const { return window_->findChild<QAction*>(name)->isEnabled(); }
    void run(const char* name) const { test::command(*window_, name); }
    void waitForWord() const
    {
        test::waitUntil([this] { return !window_->said().isEmpty(); });
    }
    QString inCopies(const QString& name) const { return joined(installation().folders().copies, name); }

    std::unique_ptr<Inici> window_;
    const QString name_ = "26-05-01 Clàssica, la gran";
};

TEST_F(ArchiveCommandsTest, ARaceGoesAwayAndComesBack)
{
    run("modif(5)");
    waitForWord();
    ASSERT_TRUE(platform::exists(inCopies(name_ + ".zip")));

    const QString race = joined(installation().folders().cursa, name_);
    platform::writeLines(joined(race, "Nota.txt"), {"posterior"});
    test::Clerk clerk;
    const auto restore = [&](platform::Answer answer, const platform::Text& question = text::raceIsThereAlready) {
        clerk.chooses(text::triaLaCursaADescomprimir, platform::realPath(inCopies(name_ + ".zip")));
        clerk.answers(question, answer);
        test::click(*window_, "Command5");
    };
    restore(platform::Answer::cancel);
    {
        const auto there = chooseRace(installation(), Place::of(installation(), List::curses), name_);
        restore(platform::Answer::cancel, text::replacesWhatIsOpenElsewhere);
    }
    EXPECT_TRUE(platform::exists(joined(race, "Nota.txt")));
    window_->say({});
    restore(platform::Answer::ok);
    waitForWord();
    EXPECT_FALSE(platform::exists(joined(race, "Nota.txt")));
    EXPECT_TRUE(platform::exists(joined(race, "volta.dat")));
    EXPECT_EQ(platform::fileNames(installation().folders().copies, name_ + "_*.zip").size(), 1) << "the one before";

    platform::writeLines(joined(race, "Observacions.txt"), {"posterior"});
    restore(platform::Answer::cancel, text::archiveLacksWork);

    // A file that is no archive is told, and changes nothing.
    platform::writeBytes(inCopies("dolent.zip"), "res");
    clerk.chooses(text::triaLaCursaADescomprimir, platform::realPath(inCopies("dolent.zip")));
    clerk.reads("dolent.zip");
    test::click(*window_, "Command5");
    EXPECT_EQ(platform::folderNames(installation().folders().cursa), QStringList(name_));
}

TEST_F(ArchiveCommandsTest, AStageRaceComesBackAmongTheStageRaces)
{
    const Place tours = Place::of(installation(), List::voltes);
    createSeries(installation(), tours, "Volta");
    createRace(installation(), tours.inside("001 Volta"), "Primera etapa", {2026, 6, 1});
    test::control<QTabBar>(*window_, "TabStrip1").setCurrentIndex(int(List::voltes));
    test::press(Qt::Key_Return);
    run("Command6(10)");
    waitForWord();
    ASSERT_TRUE(platform::exists(inCopies("Volta.zip"))) << "among the copies it has no number";

    test::control<QTabBar>(*window_, "TabStrip1").setCurrentIndex(int(List::curses));
    platform::removeFolder(joined(tours.folder, "001 Volta"));
    test::Clerk clerk;
    clerk.chooses(text::triaLaCursaADescomprimir, platform::realPath(inCopies("Volta.zip")));
    test::click(*window_, "Command5");
    waitForWord();
    EXPECT_TRUE(platform::exists(joined(tours.folder, "001 Volta\\26-06-01 Primera etapa\\volta.dat")));
    EXPECT_EQ(test::control<QTabBar>(*window_, "TabStrip1").currentIndex(), int(List::voltes));
}

/// At home somebody corrects the first stage while the second one is ridden elsewhere.
TEST_F(ArchiveCommandsTest, WorkOnAStageGoesOnlyAfterAYes)
{
    const Place tours = Place::of(installation(), List::voltes), tour = tours.inside("001 Volta");
    createSeries(installation(), tours, "Volta");
    const QString first = createRace(installation(), tour, "Primera", {2026, 6, 1});
    const QString second = createRace(installation(), tour, "Segona", {2026, 6, 2});
    test::control<QTabBar>(*window_, "TabStrip1").setCurrentIndex(int(List::voltes));
    test::press(Qt::Key_Return);
    const auto work = [](const QString& stage) {
        const QString notes = joined(stage, "Observacions.txt");
        platform::writeLines(notes, platform::linesIn(notes) + QStringList{"una més"});
    };
    const auto pack = [&] {
        window_->say({});
        run("Command6(10)");
        waitForWord();
    };
    pack();
    const QString atHome = joined(installation().folders().volta, "001 Volta"), away = "C:\\Fora";
    common::RaceArchive(inCopies("Volta.zip")).unpack(away, {});
    work(joined(away, platform::nameOf(second)));
    common::packRaces(away, inCopies("Volta.zip"));
    work(first);

    test::Clerk clerk;
    clerk.answers(text::archiveHoldsOtherWork, platform::Answer::cancel);
    run("Command6(10)");
    clerk.chooses(text::triaLaCursaADescomprimir, platform::realPath(inCopies("Volta.zip")));
    clerk.answers(text::archiveLacksWork, platform::Answer::cancel);
    test::click(*window_, "Command5");
    const common::RaceArchive archive(inCopies("Volta.zip"));
    EXPECT_EQ(archive.lacksWorkOn(atHome), QStringList(platform::nameOf(first)));
    EXPECT_EQ(archive.holdsOtherWorkThan(atHome), QStringList(platform::nameOf(second)));
}

TEST_F(ArchiveCommandsTest, ARaceThatComesBackFromWhereItStoodAloneKeepsItsScoringInTheSeries)
{
    const Place cups = Place::of(installation(), List::challenges);
    createSeries(installation(), cups, "Copa");
    const Place cup = cups.inside("001 Copa");
    const QString folder = createRace(installation(), cup, "Final", {2026, 6, 1}), name = platform::nameOf(folder);
    const auto score = [](common::Race& race, const char* scale, int racesThatCount, int pointsByHand) {
        race.changeRecord([&](common::RegistreCursa& record) {
            record.fitxerPuntsChallenge = scale;
            record.provesPuntuables = racesThatCount;
        });
        race.store(common::Change::places, [&](platform::Transaction& transaction) {
            racedata::posaCamp(transaction, tables::riders, "puntsAdicionals", pointsByHand,
                racedata::Condition::equal("dorsal", "2"));
        });
    };
    {
        const Place races = Place::of(installation(), List::curses);
        platform::move(folder, joined(races.folder, name));
        const auto alone = chooseRace(installation(), races, name);
        alone->store(common::Change::riders, [](platform::Transaction& transaction) {
            for (racedata::Rider& rider : test::someRiders(3))
                racedata::afegeixCorredor(transaction, tables::riders, rider);
        });
        score(*alone, "Punts", 2, 0);
        common::packRaces(alone->folder(), inCopies(name + ".zip"));
    }
    platform::move(joined(installation().folders().cursa, name), folder);
    score(*chooseRace(installation(), cup, name), "Punts final de copa", 1, 5);

    test::control<QTabBar>(*window_, "TabStrip1").setCurrentIndex(int(List::challenges));
    test::press(Qt::Key_Return);
    test::Clerk clerk;
    for (const platform::Text& question : {text::archiveLacksWork, text::raceIsThereAlready}) {
        window_->say({});
        clerk.chooses(text::triaLaCursaADescomprimir, platform::realPath(inCopies(name + ".zip")));
        clerk.answers(question, platform::Answer::ok);
        test::click(*window_, "Command5");
        waitForWord();
    }
    const auto race = chooseRace(installation(), cup, name);
    EXPECT_TRUE(race->record().isChallenge());
    EXPECT_EQ(race->record().camiCursa, folder) << "else a look at its settings would count as work";
    EXPECT_EQ(race->record().fitxerPuntsChallenge, "Punts final de copa");
    EXPECT_EQ(race->record().provesPuntuables, 1);
    EXPECT_EQ(race->database().number("SELECT puntsAdicionals FROM master WHERE dorsal=2"), 5);
}

TEST_F(ArchiveCommandsTest, ADiskThatWasTakenOutIsAskedFor)
{
    EXPECT_FALSE(isOn("modif(7)"));
    platform::makeFolder("F:\\");
    run("modif(9)");
    EXPECT_TRUE(isOn("modif(7)"));
    platform::removeFolder("F:\\");
    test::Clerk clerk;
    clerk.answers(text::disquettePotSerNoEstiguiPosat, platform::Answer::ok);
    clerk.answers(text::disquettePotSerNoEstiguiPosat, platform::Answer::cancel);
    run("modif(7)");
    EXPECT_FALSE(platform::exists("F:\\"));

    const QString drive = platform::realPath("F:\\");
    ASSERT_TRUE(QFile::link("/proc", drive)); // a disk of its own on every computer
    run("modif(9)");
    QFile::remove(drive);
    platform::makeFolder("F:\\");
    clerk.answers(text::disquettePotSerNoEstiguiPosat, platform::Answer::cancel);
    run("modif(7)");
    EXPECT_TRUE(platform::fileNames("F:\\").isEmpty()) << "only the folder of the disk is left";
}

TEST_F(ArchiveCommandsTest, MailProgramsGetANameWithoutCommas)
{
    test::Desktop desktop;
    run("modif(4)");
    test::waitUntil([&] { return !desktop.mails.isEmpty(); });
    EXPECT_TRUE(desktop.mails[0].attachment.endsWith("26-05-01 Clàssica  la gran.zip"));
    EXPECT_EQ(desktop.mails[0].subject, text::cursa + " : Clàssica, la gran");
}

TEST_F(ArchiveCommandsTest, MastersWithRidersAreReplacedOnlyAfterAYes)
{
    window_ = std::make_unique<Inici>(installation());
    test::show(*window_);
    const QString copy = inCopies("Copia_Masters.zip");
    ASSERT_TRUE(racedata::guardaCopiaMasters(installation().folders(), copy));
    racedata::Masters(installation()).store([](platform::Transaction& transaction) {
        for (racedata::Rider& rider : test::someRiders(2))
            racedata::afegeixCorredor(transaction, racedata::principalMaster, rider);
    });
    test::Clerk clerk;
    for (const auto& [answer, stay] : {std::pair(platform::Answer::cancel, true), {platform::Answer::ok, false}}) {
        clerk.chooses(text::descomprimirCarregarBaseDadesMaster, platform::realPath(copy));
        clerk.answers(text::mastersHoldRiders, answer);
        run("subArch9");
        if (!stay)
            waitForWord();
        EXPECT_EQ(racedata::holdRiders(installation().folders()), stay);
    }
    EXPECT_EQ(platform::fileNames(installation().folders().copies, "Copia_Masters_*.zip").size(), 1);
}

TEST_F(ArchiveCommandsTest, MastersInUseAreNotExchanged)
{
    EXPECT_FALSE(isOn("subArch8"));
    EXPECT_FALSE(isOn("subArch9"));
}

}
