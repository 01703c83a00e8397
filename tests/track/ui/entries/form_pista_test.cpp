#include "common/texts.h"
#include "racedata/ranking/sprint_file.h"
#include "racedata/texts.h"
#include "riders/texts.h"
#include "riders/ui/list/form_llistat_master.h"
#include "track/texts.h"
#include "track/ui/entries/form_pista.h"
#include "track/ui/meeting_windows.h"

#include <QLineEdit>

namespace track {

using EntriesOfAMeeting = MeetingWindows;

TEST_F(EntriesOfAMeeting, ASingleMadisonBibIsNamedAndKeepsTheEntriesOpen)
{
    hold({"Scratch_1", "Madison_1"});
    FormPista window(race_, {});
    test::show(window);
    typeOn("3\n44\n1\n");
    EXPECT_TRUE(window.said().contains("44")) << "still, for whoever looks up now";
    EXPECT_EQ(stored("dorsal", "Scratch_1"), "3, 1");

    test::choose(window, "Combo1", "Madison_1");
    clerk_.enters(text::canviarElDorsalAlCorredor, "71");
    test::type(window, "Text1", "1\n");
    click(window, "Command1");
    EXPECT_TRUE(window.isVisible() && window.said().contains("71"));
    for (const bool isSaidAgain : {false, true}) {
        test::press(Qt::Key_Escape);
        EXPECT_TRUE(window.isVisible());
        EXPECT_EQ(window.said().contains("71"), isSaidAgain);
    }

    clerk_.enters(text::canviarElDorsalAlCorredor, "71");
    test::type(window, "Text1", "2\n");
    click(window, "Command1");
    EXPECT_FALSE(window.isVisible());
    EXPECT_EQ(stored("dorsal,retirat,noms", "Madison_1"), "71 R, 71 A Vidal-Roca");
}

TEST_F(EntriesOfAMeeting, WhoGetsAnotherBibInAnEventTakesHisSprintsAlongAndItIsSaid)
{
    hold({"Puntuacion_1"});
    enter("Puntuacion_1", {1, 2, 3});
    racedata::gravaEsprints(race_->file(racedata::sprintFileOf("Puntuacion_1")), {{racedata::Sprint{2, 1}}, 1});
    FormPista window(race_, {});
    test::show(window);
    const struct {
        int row;
        const char* bib;
        QString said;
    } cases[] = {{1, "20", text::bibAndFormerOne.with(20, 2)}, {1, "30", {}}};
    for (const auto& [row, bib, said] : cases) {
        control<platform::Grid>(window, "DataGrid1").goTo(row);
        clerk_.enters(text::canviarElDorsalAlCorredor, bib);
        click(window, "Command2(1)");
        EXPECT_TRUE(said.isEmpty() ? window.said().isEmpty() : window.said().contains(said))
            << window.said().toStdString();
    }
}

TEST_F(EntriesOfAMeeting, WhoeverDeletesARiderFromAnEventIsToldThatHeLosesWhatHeHasWonThere)
{
    hold({"Puntuacion_1"});
    enter("Puntuacion_1", {1, 2, 3, 4});
    run("UPDATE Puntuacion_1 SET retirat=iif(dorsal=1,'','A'),puntos=5*(dorsal=2),voltesG=(dorsal=3)");
    FormPista window(race_, {});
    test::show(window);
    for (const int row : {0, 1, 2, 3}) {
        control<platform::Grid>(window, "DataGrid1").goTo(row);
        clerk_.answers(row < 3 ? text::eventResultsGo : text::seraBorratEstasSegur, platform::Answer::cancel);
        click(window, "Command2(0)");
    }
    EXPECT_EQ(stored("dorsal", "Puntuacion_1"), "1, 2, 3, 4");

    control<platform::Grid>(window, "DataGrid1").setFocus();
    clerk_.answers(text::seraBorratEstasSegur, platform::Answer::ok);
    click(window, "Command2(0)");
    typeOn("5\n");
    EXPECT_EQ(stored("dorsal", "Puntuacion_1"), "1, 2, 3, 5") << "who replaces him is typed at once";
}

TEST_F(EntriesOfAMeeting, EveryRefusedEntryStaysNamedAndTheWindowOnTheScreen)
{
    hold({"Scratch_1"});
    run("UPDATE master SET DNI='' WHERE dorsal=2");
    FormPista window(race_, {});
    test::show(window);
    const int height = window.height();
    for (int dorsal = 51; dorsal < 80; ++dorsal)
        typeOn(QString("%1\n").arg(dorsal));
    EXPECT_LT(window.height(), height + 50);
    typeOn("2\n3\n");
    EXPECT_EQ(stored("dorsal", "Scratch_1"), "3");
    for (const QString& named : QStringList{"51", "65", "79", text::aboutBib.with(2, text::eventNeedsIdentity)})
        EXPECT_TRUE(window.said().contains(named)) << window.said().toStdString();

    run("UPDATE master SET DNI='4000' WHERE dorsal=2");
    typeOn("2\n");
    EXPECT_FALSE(window.said().contains(text::eventNeedsIdentity));
    test::press(Qt::Key_Escape);
    EXPECT_EQ(window.said(), "");
    EXPECT_TRUE(window.isVisible());
}

TEST_F(EntriesOfAMeeting, WhoIsTypedOverTheListOfSurnamesIsTheNextEntryAndNoChoice)
{
    hold({"Scratch_1"});
    FormPista window(race_, {});
    test::show(window);
    typeOn("roc\n");
    test::opened("FormSelCognoms");
    typeOn("3\n44\n1\n5");
    EXPECT_EQ(stored("dorsal", "Scratch_1"), "");
    test::press(Qt::Key_Escape);
    test::waitUntil([&] { return stored("dorsal", "Scratch_1") == "3, 1"; });
    EXPECT_TRUE(window.said().contains("44"));
    EXPECT_EQ(control<QLineEdit>(window, "Text1").text(), "5");
}

TEST_F(EntriesOfAMeeting, TheRiderListStoresTheTicksAtEveryStep)
{
    hold({"Scratch_1", "Keirin_1"}, 2);
    enter("Keirin_1", {2});
    riders::FormLlistatMaster list(race_, {});
    test::show(list);
    click(list, "Check2");
    test::press(Qt::Key_Return);
    QWidget& events = test::opened("Frame10");
    click(events, "Check3(0)");
    click(events, "Command18(1)");
    click(events, "Check3(1)");
    click(events, "Command18(0)");
    EXPECT_EQ(stored("dorsal", "Keirin_1"), "");

    run("UPDATE Scratch_1 SET retirat=''");
    clerk_.answers(text::eventResultsGo, platform::Answer::cancel);
    click(events, "Check3(0)");
    click(events, "Command16(1)");
    EXPECT_EQ(stored("dorsal", "Scratch_1"), "1");

    test::opened("formLlistatMaster");
    test::press(Qt::Key_Return);
    QWidget& again = test::opened("Frame10");
    click(again, "Check3(1)");
    clerk_.answers(text::leaveUnstored, platform::Answer::no);
    test::press(Qt::Key_Escape);
    ASSERT_TRUE(again.isVisible());
    click(again, "Check3(1)"); // as it was
    test::press(Qt::Key_Escape);
    test::opened("formLlistatMaster");
}

TEST_F(EntriesOfAMeeting, TheRiderListLeadsToTheEntriesOfTheEvents)
{
    hold({"Scratch_1"});
    common::NextJob next;
    QWidget office;
    {
        riders::FormLlistatMaster list(race_, {&office, [&](const common::NextJob& job) { next = job; }});
        test::show(list);
        click(list, "Command2(1)");
    }
    test::waitUntil([&] { return next.job == common::Job::trackEntries; });
}

}
