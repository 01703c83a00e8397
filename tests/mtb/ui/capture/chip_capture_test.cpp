#include "capture/reads/capture_files.h"
#include "capture/texts.h"
#include "capture/ui/form_impinj.h"
#include "mtb/texts.h"
#include "mtb/ui/console_fixture.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/texts.h"
#include "support/killed.h"
#include "timetrial/texts.h"

#include <QAbstractButton>
#include <QFile>
#include <QSemaphore>
#include <QTimer>

#include <atomic>

namespace mtb {

using namespace std::chrono_literals;
using platform::Answer;
using test::click;
using test::opened;
using test::type;

/// The console beside a timing system that writes a text file.
class ConsoleWithChips : public LapConsole {
protected:
    static void write(const QString& lines)
    {
        QFile file(platform::realPath(exported));
        ASSERT_TRUE(file.open(QIODevice::Append));
        file.write(lines.toLatin1());
    }
    /// "3@10:00": fields as bullTiming writes them.
    static void pass(const QString& story)
    {
        for (const QString& word : story.split(u' '))
            write(QString("1,x,y,%1,00:%2\r\n").arg(word.section(u'@', 0, 0), word.section(u'@', 1)));
    }
    void connectSystem(const char* line = "Command3", const QString& reads = exported)
    {
        menu("Command32(0)");
        connectInPanel(line, reads);
    }
    /// Nobody has been read yet.
    void startConnected(int riders, const racedata::LapSetup& setup)
    {
        start(riders, setup);
        write("");
        menu("opp0(6)");
        connectSystem();
    }
    /// A system that looks up the chips, and tells the time of day.
    void connectWithChips()
    {
        write("");
        menu("opp0(4)");
        menu("Command32(0)");
        click(opened("FormCronotec"), "Option1(2)");
        click(opened("FormCronotec"), "Option2(0)");
        connectInPanel();
    }
    static void passWithChip(const QString& code, const QString& hour)
    {
        write(QString(10, u' ') + code.leftJustified(20) + hour + ":000\r\n");
    }
    void connectInPanel(const char* line = "Command3", const QString& reads = exported)
    {
        QWidget& panel = opened("FormCronotec");
        type(panel, "Text2", reads);
        click(panel, line);
        click(panel, "Command1");
        test::waitUntil([this] { return shown("Label62") != text::captureNotConnected; });
        opened("FormRavodBTT");
    }
    int taken(capture::CourseLine line, int race = 1) const
    {
        return capture::CaptureState::read(capture::CaptureState::path(event_->folder(), line, race)).taken;
    }

    static inline const QString exported = "C:\\SALIDAS.txt";

    /// Types on under a question before he agrees.
    struct Official : platform::Operator {
        explicit Official(std::function<void()> typing)
            : types(std::move(typing))
        {
        }
        Answer answer(QWidget*, const platform::Question&) override
        {
            types();
            return Answer::ok;
        }
        const std::function<void()> types;
    };
};

TEST_F(ConsoleWithChips, ReadsBecomePassesBesideTheTypedOnes)
{
    start(4, oneGroup(2));
    write("");
    menu("opp0(6)");
    EXPECT_EQ(shown("Label62"), text::captureNotConnected);
    connectSystem();
    EXPECT_EQ(focus(), "Text1");
    test::typeOn("4");
    pass("1@10:00 2@10:05");
    test::waitUntil([this] { return passesOnDisk(1).size() == 2; });
    EXPECT_EQ(shown("Text1"), "4");
    EXPECT_FALSE(window_->commands().isOn("opp0(0)")) << "another source would misread the lines";

    click(*window_, "Command45");
    EXPECT_EQ(shown("Label62"), text::capturePaused);
    pass("3@10:10");
    click(*window_, "Command45");
    test::waitUntil([this] { return passesOnDisk(1).size() == 3; });
    menu("Command32(1)");
    EXPECT_EQ(taken(capture::CourseLine::finish), 3);
    pass("4@10:20");
    connectSystem();
    test::waitUntil([this] { return passesOnDisk(1).size() == 4; });
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "2 10:05", "3 10:10", "4 10:20"}));
}

TEST_F(ConsoleWithChips, WhoeverIsReadAgainAtHomeHidesNoDoubt)
{
    startConnected(3, oneGroup(3));
    click(*window_, "Check1");
    pass("1@10:00 2@10:10 3@10:20 1@20:00 2@20:10 3@20:20 1@27:30 2@30:10 3@30:20");
    const QString doubt = text::doubtfulPasses.with(text::bibInLap.with(1, 3));
    test::waitUntil([&] { return window_->said() == doubt; });
    pass("2@31:00");
    test::waitUntil([&] { return window_->said().startsWith("2 ENTRADO"); });
    test::waitUntil([&] { return window_->said().endsWith(doubt); });
}

TEST_F(ConsoleWithChips, RidersTypedWhileTheSystemIsConnectedKeepTheirTimes)
{
    start(4, oneGroup(2));
    menu("opp0(6)");
    menu("Command32(0)");
    QWidget& panel = opened("FormCronotec");
    ride("1@10:00 2@10:05");
    type(panel, "Text3", "3");
    EXPECT_EQ(test::find(panel, "Text3")->property("text"), "3");
    test::press(Qt::Key_Escape);
    test::waitUntil([this] { return passesOnDisk(1).size() == 2; });
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "2 10:05"}));
}

TEST_F(ConsoleWithChips, WhoIsTypedUnderTheQuestionOfATypedLeaderPassesThoughABibWasSoughtBefore)
{
    Official official([this] {
        opened("FormRavodBTT");
        ride("2@20:04");
    });
    start(4, oneGroup(2));
    ride("1@10:00 2@10:05");
    menu("opp0(6)");
    test::control<QLineEdit>(*window_, "Text2").setFocus();
    menu("Command32(0)");
    opened("FormCronotec");
    ride("1@20:00");
    platform::seat(&official);
    test::press(Qt::Key_Escape);
    test::waitUntil([this] { return !passesOnDisk(2).isEmpty(); });
    platform::seat(&clerk_);
    EXPECT_EQ(passesOnDisk(2), QStringList({"1 20:00", "2 20:04"}));
    EXPECT_EQ(window_->said(), "");
}

TEST_F(ConsoleWithChips, TheCheckShowsWhoHasNotStartedAndLeavesTheCaptureAlone)
{
    start(3, oneGroup(2));
    pass("1@00:01 2@00:02 9@00:03");
    clerk_.answers(text::readsAreThere, Answer::first);
    menu("opp0(6)");
    connectSystem("Command2");
    test::waitUntil([this] { return taken(capture::CourseLine::start) == 3; });
    EXPECT_FALSE(test::find(*window_, "Text1")->isEnabled());

    menu("Command38(1)");
    QWidget& check = opened("FormImpinj");
    test::waitUntil([&] { return test::find(check, "Label4")->property("text") == "3"; });
    click(check, "Command3");
    EXPECT_EQ(test::find(check, "Label8")->property("text"), "1");
    EXPECT_EQ(test::find(check, "Label11")->property("text"), "1");

    pass("3@00:04");
    test::waitUntil([this] { return taken(capture::CourseLine::start) == 4; });
    menu("Command38(1)"); // no second one
    test::waitUntil([&] { return test::find(check, "Label4")->property("text") == "4"; });
    check.close();
    EXPECT_EQ(passesOnDisk(1), QStringList());
    menu("Command32(1)");
    EXPECT_TRUE(test::find(*window_, "Text1")->isEnabled());
}

TEST_F(ConsoleWithChips, ReadsOfTheListCanBeHandedOverAsPasses)
{
    start(3, oneGroup(2));
    pass("1@10:00 2@10:05 1@10:07");
    clerk_.answers(text::readsAreThere, Answer::first);
    menu("opp0(6)");
    connectSystem();
    test::waitUntil([this] { return taken(capture::CourseLine::finish) == 3; });
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "2 10:05"}));
    clerk_.answers(text::cuidadoContinuesBorrarasSeleccionat, Answer::ok);
    selectPass(2);
    test::press(Qt::Key_Delete);
    menu("Command32(1)");
    menu("Command32(0)");
    QWidget& panel = opened("FormCronotec");
    type(panel, "Text3", "0"); // all are taken again
    click(panel, "Command1");
    test::waitUntil([this] {
        return window_->said() == text::readsOfCorrectedPasses.with(1, text::llistatsCursa, text::transferir);
    });
    EXPECT_EQ(passesOnDisk(1), QStringList("1 10:00"));

    menu("Command38(0)");
    QWidget& check = opened("FormImpinj");
    test::waitUntil([&] { return test::find(check, "Label4")->property("text") == "3"; });
    for (const char* const bib : {"2\n", "1\n"}) { // the passes of bib 1 are there
        type(check, "Text2", bib);
        test::waitUntil([&] { return test::find(check, "Text2")->hasFocus(); }); // for the next one
        click(check, "Command3");
    }
    EXPECT_EQ(dynamic_cast<platform::Window&>(check).said(), text::readsTransferred.with(0, 2));
    EXPECT_EQ(test::find(check, "Label2")->property("text"), "Dorsal (1) - 2 Capturas");
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "2 10:05"}));
    clerk_.answers(text::compteEstaOpcioBorraraTaulaAdquisicio, Answer::ok);
    click(check, "Command2");
    test::waitUntil([&] { return test::find(check, "Label4")->property("text") == "0"; });
    check.close();
}

TEST_F(ConsoleWithChips, WhoeverHasExchangedChipsGetsHisPassesWhenAllAreTakenAgain)
{
    start(60, oneGroup(2));
    run("UPDATE master SET nTransponder='C' || dorsal");
    clock_.pass(20min);
    connectWithChips();
    for (int dorsal = 1; dorsal <= 60; ++dorsal)
        passWithChip(QString("C%1").arg(dorsal), QString("10:10:%1").arg(dorsal - 1, 2, 10, QChar(u'0')));
    test::waitUntil([this] { return passesOnDisk(1).size() == 60; });
    menu("Command32(1)");
    run("UPDATE master SET nTransponder='C' || (61 - dorsal) WHERE dorsal IN (1, 60)");
    menu("Command32(0)");
    type(opened("FormCronotec"), "Text3", "0");
    click(opened("FormCronotec"), "Command1");
    test::waitUntil([this] { return window_->said() == text::passesFollowChips.with("1, 60"); });
    EXPECT_EQ(passesOnDisk(1).first(), "60 10:00");
    test::waitUntil([this] { return passesOnDisk(1).last() == "1 10:59"; });
}

TEST_F(ConsoleWithChips, ReadsThatAreMisunderstoodAsTheWindowProposesCountOnlyOnceTheOfficialHasDecided)
{
    for (const Answer answer : {Answer::first, Answer::ok}) {
        clock_.setHour(QTime(10, 0));
        start(4, oneGroup(2));
        clock_.pass(20min);
        write("");
        menu("opp0(4)");
        connectSystem();
        common::Race elsewhere(installation(), event_->folder()); // in the last moment
        elsewhere.store(common::Change::riders, [](platform::Transaction& transaction) {
            transaction.run("UPDATE master SET nTransponder='3005FB63AC1F000' || (5 - dorsal)");
        });
        clerk_.answers(text::readsAreMeantOtherwise, Answer::cancel);
        passWithChip("3005FB63AC1F0004", "10:10:00");
        passWithChip("3005FB63AC1F0003", "10:10:05");
        test::waitUntil([this] { return window_->said() == text::refusedReadsWait; });
        EXPECT_EQ(shown("Label62"), text::captureNotConnected);
        EXPECT_EQ(passesOnDisk(1), QStringList());
        window_->say({});
        EXPECT_EQ(window_->said(), text::refusedReadsWait) << "until the chips are connected";
        clerk_.answers(text::readsAreThere, Answer::first);
        clerk_.answers(text::readsAreMeantOtherwise, answer); // to the same settings
        connectSystem();
        const bool isAgreed = answer == Answer::ok;
        test::waitUntil([this] { return passesOnDisk(1).size() == 2; });
        EXPECT_EQ(
            passesOnDisk(1), isAgreed ? QStringList({"1 10:00", "2 10:05"}) : QStringList({"4 10:00", "3 10:05"}));
        menu("Command32(1)");
        menu("Command32(0)");
        QWidget& panel = opened("FormCronotec");
        EXPECT_EQ(test::control<QAbstractButton>(panel, "Option1(2)").isChecked(), isAgreed);
        EXPECT_EQ(test::control<QAbstractButton>(panel, "Option2(0)").isChecked(), isAgreed);
        panel.close();
        window_->close();
        platform::removeFile(exported);
    }
}

TEST_F(ConsoleWithChips, HoursOfTheDayWaitUntilTheExportHoldsRaceTimes)
{
    startConnected(4, oneGroup(2));
    clock_.pass(20min);
    clerk_.answers(text::exportNeedsRaceTimes, Answer::cancel);
    write("1,x,y,1,10:10:00\r\n1,x,y,2,10:10:05\r\n");
    test::waitUntil([this] { return window_->said() == text::refusedReadsWait; });
    EXPECT_EQ(passesOnDisk(1), QStringList());
    platform::removeFile(exported);
    pass("1@10:00 2@10:05");
    clerk_.answers(text::readsAreThere, Answer::first);
    connectSystem();
    test::waitUntil([this] { return passesOnDisk(1).size() == 2; });
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "2 10:05"}));
}

TEST_F(ConsoleWithChips, AStartThatIsPutRightTakesAllThatWasReadAlong)
{
    start(4, oneGroup(2));
    run("UPDATE master SET nTransponder='C' || dorsal");
    clock_.pass(20min);
    connectWithChips();
    passWithChip("C4", "09:59:00"); // nobody had started the clock
    passWithChip("C1", "10:10:00");
    passWithChip("C2", "10:10:05");
    test::waitUntil([this] { return passesOnDisk(1).size() == 2; });
    test::typeOn("3\n");
    menu("Command38(0)");
    QWidget& check = opened("FormImpinj");
    clerk_.answers(text::compteContinuesPararasCronometrePonsaras, Answer::ok);
    menu("op(0)");
    opened("FormRavodBTT");
    type(*window_, "Text14", "095000\n\n");
    EXPECT_EQ(window_->said(), text::passesFollowTheStart.with("09:50:00"));
    EXPECT_EQ(passesOnDisk(1), QStringList({"4 09:00", "1 20:00", "2 20:05", "3 30:00"}));
    const QAbstractItemModel& reads = *test::control<platform::Grid>(check, "List1").model();
    test::waitUntil([&] { return reads.index(1, 4).data() == "00:20:00:000"; });
    check.close();

    clerk_.answers(text::compteContinuesPararasCronometrePonsaras, Answer::ok);
    menu("op(0)");
    clerk_.answers(text::readBeforeStart, Answer::cancel);
    type(*window_, "Text14", "101500\n\n"); // by then they had ridden a lap
    EXPECT_FALSE(test::find(*window_, "Text1")->isEnabled());
    EXPECT_EQ(passesOnDisk(1), QStringList({"4 09:00", "1 20:00", "2 20:05", "3 30:00"}));
}

TEST_F(ConsoleWithChips, WhoseChipGivesNobodyALapIsSaidAndWhoRidesInAnotherRaceWhereNothingWrongStands)
{
    start(9, twoGroups(2));
    run("UPDATE master SET nTransponder=CASE WHEN dorsal<3 THEN 'C1' WHEN dorsal=4 THEN 'C5'"
        " WHEN dorsal%3=0 THEN 'C' || dorsal ELSE '' END");
    connectWithChips();
    const QString ofSeveral = text::chipOfSeveralRiders.with("C1", "1, 2");
    int count = 0;
    const auto saidOf = [&](const QString& code) {
        passWithChip(code, "10:10:00");
        ++count;
        test::waitUntil([&] { return taken(capture::CourseLine::finish) == count; });
        return window_->said();
    };
    EXPECT_EQ(saidOf("C5"), text::readsAreAhead.with("00:10:00"));
    EXPECT_EQ(saidOf("C1"), ofSeveral);
    EXPECT_EQ(saidOf("C3"), ofSeveral) << "it must be put right";
    window_->say({});
    EXPECT_EQ(saidOf("C6"), text::bibRidesInOtherRace.with(6, 2));
    window_->say({});
    EXPECT_EQ(saidOf("C9"), "") << "it has just been said of another";
    EXPECT_EQ(saidOf("C4"), text::chipWithoutRider.with("C4"));
    EXPECT_EQ(passesOnDisk(1),
        QStringList({"4 10:00", "0 10:00 C1", "0 10:00 C3", "0 10:00 C6", "0 10:00 C9", "0 10:00 C4"}));
}

TEST_F(ConsoleWithChips, ALongCodeIsCutInFront)
{
    start(3, oneGroup(2));
    clock_.pass(20min);
    connectWithChips();
    passWithChip("3005FB63AC1F200E", "10:10:00");
    test::waitUntil([this] { return passesOnDisk(1).size() == 1; });
    const QString shown = grid("MSFlexGrid1").model()->index(0, 2).data().toString();
    EXPECT_TRUE(shown.startsWith(u'…') && shown.endsWith("1F200E")) << shown.toStdString();
}

TEST_F(ConsoleWithChips, ALapThatBeginsUnderTheQuestionIsNotDeletedInPlaceOfTheOneThatWasMeant)
{
    startConnected(3, oneGroup(3));
    click(*window_, "Check1");
    pass("1@10:00 2@10:05");
    test::waitUntil([this] { return passesOnDisk(1).size() == 2; });
    platform::seat(nullptr);
    QTimer::singleShot(0, [&] {
        QWidget& question = opened("question");
        pass("1@20:00");
        test::waitUntil([this] { return passesOnDisk(2).size() == 1; });
        platform::seat(&clerk_);
        clerk_.answers(text::cuidadoEstaOpcioPasaraVoltaAnterior, Answer::cancel); // asked again, of the new lap
        question.findChildren<QAbstractButton*>().last()->click();
    });
    menu("Command26");
    EXPECT_EQ(passesOnDisk(2), QStringList("1 20:00"));
}

TEST_F(ConsoleWithChips, WhatIsTypedIntoACellWhenALeaderAsksForTheNextLapIsNoPass)
{
    Official official([] { test::typeOn("3\n"); });
    startConnected(5, oneGroup(3));
    pass("1@10:00 2@10:05");
    test::waitUntil([this] { return passesOnDisk(1).size() == 2; });
    selectPass(2);
    grid("MSFlexGrid1").editCell(1, 1);
    test::typeOn("4");
    platform::seat(&official);
    pass("1@20:00");
    test::waitUntil([this] { return passesOnDisk(2).size() == 1; });
    platform::seat(&clerk_);
    EXPECT_EQ(window_->said(), QString(text::typingWasInterrupted));
    EXPECT_EQ(passesOnDisk(2), QStringList("1 20:00"));
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "2 10:05"}));
    test::typeOn("3\n");
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "3 10:05"}));
}

TEST_F(ConsoleWithChips, APassIsCorrectedInItsLapThoughAChipBeginsTheNextOne)
{
    startConnected(5, oneGroup(3));
    click(*window_, "Check1");
    pass("1@10:00 2@10:05");
    test::waitUntil([this] { return passesOnDisk(1).size() == 2; });
    selectPass(2);
    grid("MSFlexGrid1").editCell(1, 1);
    pass("1@20:00");
    test::waitUntil([this] { return passesOnDisk(2).size() == 1; });
    test::typeOn("3\n4\n");
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "3 10:05"}));
    EXPECT_EQ(passesOnDisk(2).size(), 2);
    test::waitUntil([this] { return grid("MSFlexGrid1").model()->index(0, 6).data() == "00:20:00"; });
}

TEST_F(ConsoleWithChips, APassIsCorrectedWhereItStandsThoughReadsGoInAheadOfIt)
{
    startConnected(5, oneGroup(2));
    pass("3@10:06 4@10:07");
    test::waitUntil([this] { return passesOnDisk(1).size() == 2; });
    for (const char* bib : {"1", "2"}) // reads that have made no pass
        run(QString("INSERT INTO xips1 (xip, temps, dorsal, volta) SELECT replace(xip, '3', '%1'),"
                    " replace(temps, '10:06', '10:0%1'), %1, 1 FROM xips1 WHERE dorsal=3")
                .arg(bib));
    selectPass(1);
    grid("MSFlexGrid1").editCell(0, 1);
    pass("2@10:02");
    test::waitUntil([this] { return passesOnDisk(1).size() == 3; });
    test::typeOn("5\n");
    EXPECT_EQ(passesOnDisk(1), QStringList({"2 10:02", "5 10:06", "4 10:07"}));

    selectPass(2);
    platform::seat(nullptr);
    QTimer::singleShot(0, [&] {
        QWidget& question = opened("question");
        pass("1@10:01");
        test::waitUntil([this] { return passesOnDisk(1).size() == 4; });
        platform::seat(&clerk_);
        question.findChildren<QAbstractButton*>().last()->click();
    });
    test::press(Qt::Key_Delete);
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:01", "2 10:02", "4 10:07"}));
}

TEST_F(ConsoleWithChips, WhatIsTypedIntoTheCheckIsNoPassWhenAReadAsksMeanwhile)
{
    start(3, oneGroup(2));
    pass("1@10:00");
    clerk_.answers(text::readsAreThere, Answer::first);
    menu("opp0(6)");
    connectSystem();
    test::waitUntil([this] { return passesOnDisk(1).size() == 1; });
    menu("Command38(0)");
    const QWidget& check = *test::find(*window_, "FormImpinj");
    test::waitUntil([&] { return check.isActiveWindow(); });

    platform::seat(nullptr);
    QTimer typing;
    QObject::connect(&typing, &QTimer::timeout, [&] {
        if (!QApplication::activeModalWidget())
            return;
        typing.stop();
        test::opened("question");
        test::typeOn("2\n");
        test::press(Qt::Key_Escape);
        typing.start();
    });
    typing.start();
    pass("1@20:00 3@20:10 1@30:00"); // one question follows the other at once
    test::waitUntil([this] { return passesOnDisk(1).size() == 4; });
    test::waitUntil([&] { return check.isActiveWindow(); });
    EXPECT_EQ(
        passesOnDisk(1), (QStringList{"1 10:00", "1 20:00 ENTRADO lugar 1", "3 20:10", "1 30:00 ENTRADO lugar 1"}));
    EXPECT_EQ(shown("Text1"), "");
}

TEST_F(ConsoleWithChips, TheCheckDoesNotWaitForADriveThatHangs)
{
    const auto drive = std::make_shared<QSemaphore>();
    const auto hasAnswered = std::make_shared<std::atomic<bool>>(false);
    const auto read = [drive, hasAnswered] {
        drive->tryAcquire(1, 3000);
        *hasAnswered = true;
        return std::vector<capture::ListedRead>();
    };
    {
        capture::FormImpinj check({.title = "Tag's", .read = read}, nullptr);
        test::show(check);
        check.close();
    }
    EXPECT_FALSE(*hasAnswered);
    drive->release();
}

TEST_F(ConsoleWithChips, AnotherRaceEndsTheCaptureWithAWord)
{
    startConnected(6, twoGroups(2));
    test::press(Qt::Key_Escape); // reads everything again
    EXPECT_EQ(shown("Label62"), text::capturaArribades);
    menu("Command38(0)");
    const QPointer<QWidget> check = &opened("FormImpinj");
    click(*window_, "Command10(2)");
    EXPECT_FALSE(check && check->isVisible()) << "its reads would become passes of the other race";
    test::waitUntil([this] { return window_->said() == text::captureEnded.with(1); });
    EXPECT_EQ(shown("Label62"), text::captureNotConnected);
}

TEST_F(ConsoleWithChips, IsToldThatItsCaptureHasEndedWhenItIsOpenedAgain)
{
    startConnected(4, oneGroup(2));
    pass("1@10:00 2@10:05 1@10:07");
    test::waitUntil([this] { return taken(capture::CourseLine::finish) == 3; });
    EXPECT_EQ(window_->said(), "") << "a chip that stays on the mat is no reason for a new lap";
    window_->close();
    open();
    EXPECT_EQ(window_->said(), text::captureEnded.with(1));
}

TEST_F(ConsoleWithChips, ReadsFromBeforeTheFirstConnectionCountOnlyIfWanted)
{
    start(4, oneGroup(2));
    pass("1@10:00 2@10:05"); // of the race before
    clerk_.answers(text::readsAreThere, Answer::second);
    menu("opp0(6)");
    connectSystem();
    pass("4@10:10");
    test::waitUntil([this] { return taken(capture::CourseLine::finish) == 3; });
    EXPECT_EQ(passesOnDisk(1), QStringList("4 10:10"));
}

TEST_F(ConsoleWithChips, ReadsThatAnotherRaceHasTakenSinceCountOnlyIfWanted)
{
    startConnected(6, twoGroups(2));
    pass("1@10:00 2@10:05");
    test::waitUntil([this] { return taken(capture::CourseLine::finish) == 2; });
    click(*window_, "Command10(2)");
    clerk_.answers(text::readsAreThere, Answer::second);
    connectSystem();
    pass("1@20:00 2@20:05"); // the same chips
    test::waitUntil([this] { return taken(capture::CourseLine::finish, 2) == 4; });

    click(*window_, "Command10(1)");
    clerk_.answers(text::readsAreThere, Answer::second);
    connectSystem();
    pass("4@10:20");
    test::waitUntil([this] { return taken(capture::CourseLine::finish) == 5; });
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "2 10:05", "4 10:20"}));
}

TEST_F(ConsoleWithChips, GoesOnWithoutAQuestionWhereTheProgramWasEndedAmongTheFirstReads)
{
    start(4, oneGroup(2));
    pass("1@10:00 2@10:05");
    clerk_.answers(text::readsAreThere, Answer::first);
    menu("opp0(6)");
    connectSystem();
    test::waitUntil([this] { return taken(capture::CourseLine::finish) == 2; });
    menu("Command32(1)");
    capture::CaptureState().write(capture::CaptureState::path(event_->folder(), capture::CourseLine::finish, 1));
    pass("3@10:10");
    connectSystem();
    test::waitUntil([this] { return taken(capture::CourseLine::finish) == 3; });
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "2 10:05", "3 10:10"}));
}

TEST_F(ConsoleWithChips, ReadsOfAnExportThatWasBegunAnewAreNotPassedOverForTheOldOnes)
{
    startConnected(5, oneGroup(2));
    pass("1@10:00 2@10:05");
    test::waitUntil([this] { return taken(capture::CourseLine::finish) == 2; });
    menu("Command32(1)");
    connectSystem(); // and nobody passes meanwhile
    menu("Command32(1)");

    platform::removeFile(exported);
    pass("3@10:10 4@10:11 5@10:12");
    menu("Command32(0)");
    auto& panel = static_cast<platform::Window&>(opened("FormCronotec"));
    test::waitUntil([&] { return panel.said() == text::readsBegunAnew; });
    EXPECT_EQ(test::find(panel, "Text3")->property("text"), "0");
    clerk_.answers(text::readsAreThere, Answer::first);
    connectInPanel();
    test::waitUntil([this] { return taken(capture::CourseLine::finish) == 3; });
    EXPECT_EQ(passesOnDisk(1).size(), 5);
}

TEST_F(ConsoleWithChips, AnotherSourceIsCountedFromItsBeginning)
{
    startConnected(4, oneGroup(2));
    pass("1@10:00 2@10:05");
    test::waitUntil([this] { return taken(capture::CourseLine::finish) == 2; });
    menu("Command32(1)");

    platform::writeLines("C:\\RaceResult.txt", {"1;1;x;00:10:00", "2;3;x;00:10:10", "3;4;x;00:10:11"});
    menu("opp0(5)");
    clerk_.answers(text::readsAreThere, Answer::first);
    connectSystem("Command3", "C:\\RaceResult.txt");
    test::waitUntil([this] { return passesOnDisk(1).size() == 4; });
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "2 10:05", "3 10:10", "4 10:11"}));
}

TEST_F(ConsoleWithChips, TheCodingOfTheChipsHoldsForEachRaceWhateverWasConnectedBetween)
{
    start(6, twoGroups(2));
    write("");
    menu("opp0(4)");
    menu("Command32(0)");
    click(opened("FormCronotec"), "Option1(2)");
    connectInPanel();
    menu("Command32(1)");
    menu("opp0(5)");
    connectSystem();
    click(*window_, "Command10(2)");
    menu("opp0(4)");
    menu("Command32(0)");
    EXPECT_TRUE(test::control<QAbstractButton>(opened("FormCronotec"), "Option1(2)").isChecked());
}

TEST_F(ConsoleWithChips, ReadsThatFindNoRoomOnTheDiskStayAnnouncedUntilTheyAreIn)
{
    startConnected(3, oneGroup(2));
    const QWidget& lamp = *test::find(*window_, "Shape1");
    pass("1@10:00 2@10:05");
    {
        const test::FullDisk full(0);
        for (int typed = 0; typed < 2; ++typed) {
            test::waitUntil([this] { return !window_->said().isEmpty(); });
            EXPECT_TRUE(lamp.property("wrong").toBool());
            window_->say({}); // as the next key does
        }
    }
    // The second may have been written after the first was read.
    test::waitUntil([&] { return !lamp.property("wrong").toBool() && passesOnDisk(1).size() == 2; });
    EXPECT_EQ(window_->said(), "");
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "2 10:05"}));
}

TEST_F(ConsoleWithChips, AMissingExportIsNamedAndStartsNothing)
{
    start(3, oneGroup(2));
    menu("opp0(6)");
    menu("Command32(0)");
    auto& panel = static_cast<platform::Window&>(opened("FormCronotec"));
    type(panel, "Text2", "C:\\nothing.txt");
    click(panel, "Command1");
    test::waitUntil([&] { return panel.said().contains("C:\\nothing.txt"); });
    EXPECT_TRUE(panel.isVisible());
    panel.close();
    EXPECT_EQ(shown("Label62"), text::captureNotConnected);
}

}
