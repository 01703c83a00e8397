#include "common/texts.h"
#include "support/devices/cable.h"
#include "timetrial/texts.h"
#include "timetrial/ui/trial_window.h"

namespace timetrial {

class TimedTrackEvents : public TrialWindow { };

TEST_F(TimedTrackEvents, OnTheTrackTheClockTimesOneRiderAfterTheOther)
{
    const TimedEvent event = makeTrackEvent(3, "Kilometre_1");
    open(event);
    ordreInversDelDorsal(*trial_);
    show(event);

    typeOn("1 2  "); // rider 1 does not come
    hour_.pass(65007ms);
    typeOn(" ");
    EXPECT_EQ(textOf("Label2(0)"), "00:00:00");

    typeOn("1  ");
    hour_.pass(3s);
    click(*window_, "Command41");
    typeOn("  ");
    hour_.pass(66s);
    command("menu1");
    hour_.pass(9s);
    click(*window_, "Command10");
    EXPECT_EQ(column("DataGrid1", 5), "00:01:05:007 00:01:06:000");

    typeOn("3");
    press(Qt::Key_Backspace);
    click(*window_, "Command39"); // he leaves before anybody has typed his bib
    hour_.pass(67s);
    typeOn(" ");
    const QString said = text::rideNeedsBib.with("00:01:07:000");
    EXPECT_EQ(window_->said(), said);
    click(*window_, "Command39"); // the next one is off before anybody has looked
    EXPECT_EQ(window_->said(), text::leftWithoutBib + u'\n' + said);
    hour_.pass(68s);
    press(Qt::Key_F1);
    EXPECT_EQ(textOf("Label2(0)"), "00:00:00");
    typeOn("3\n000107000\n");
    EXPECT_EQ(column("DataGrid1", 5), "00:01:05:007 00:01:06:000 00:01:07:000");
    EXPECT_EQ(window_->said(), text::rideNeedsBib.with("00:01:08:000"));

    typeOn("4");
    press(Qt::Key_Escape);
    EXPECT_EQ(window_->said(), text::rideNeedsBib.with("00:01:08:000")) << "only the wrong bib goes";
    press(Qt::Key_Escape);
    press(Qt::Key_Backspace);
    click(*window_, "Command39");
    EXPECT_EQ(window_->said(), QString(text::leftWithoutBib));
    hour_.pass(12s);
    typeOn("3\n");
    hour_.pass(54s);
    press(Qt::Key_F1);
    EXPECT_EQ(column("DataGrid1", 5), "00:01:05:007 00:01:06:000 00:01:06:000");
    EXPECT_EQ(window_->findChild<QAction*>("submenuimprimir(2)"), nullptr);
}

TEST_F(TimedTrackEvents, WhoWouldLeaveWithoutATimeThatItsRiderStillLacksIsAskedFirst)
{
    const TimedEvent event = makeTrackEvent(2, "Kilometre_1");
    open(event);
    ordreInversDelDorsal(*trial_);
    show(event);
    sql("CREATE TRIGGER refuse BEFORE UPDATE ON Kilometre_1 BEGIN SELECT raise(ABORT,'refused'); END");
    typeOn("1  ");
    hour_.pass(65s);
    typeOn(" ");
    clerk_.answers(text::leaveWithBibsNotStored, Answer::cancel);
    window_->close();
    sql("DROP TRIGGER refuse");
    window_->close();
    EXPECT_EQ(stored("temps", "Kilometre_1 ORDER BY dorsal"), "00:01:05:000 ");
}

TEST_F(TimedTrackEvents, WhoWouldLeaveBeforeTheEventHasItsThousandthsIsAskedFirst)
{
    const TimedEvent event = makeTrackEvent(1, "Kilometre_1");
    open(event);
    ordreInversDelDorsal(*trial_);
    show(event);
    const test::Cable tdc;
    click(*window_, "Option12");
    QWidget& dialog = test::opened("Frame26");
    click(dialog, "Option11(1)");
    test::control<QComboBox>(dialog, "Combo3").setCurrentIndex(2);
    finishWith(dialog, "Command45");
    typeOn("1  ");
    hour_.pass(65007ms);
    typeOn(" ");
    sql("CREATE TRIGGER refuse BEFORE UPDATE ON Kilometre_1 BEGIN SELECT raise(ABORT,'refused'); END");
    clerk_.reads("refused");
    clerk_.answers(text::leaveUnstored, Answer::cancel);
    window_->close();
    sql("DROP TRIGGER refuse");
    const int taken = rowsOf("MSFlexGrid2");
    tdc.send(" 0000 C1  00:01:30.0000 00\r");
    test::waitUntil([&] { return rowsOf("MSFlexGrid2") > taken; }); // whoever stays goes on timing
    window_->close();
    EXPECT_EQ(stored("temps", "Kilometre_1"), "00:01:05:007");
}

TEST_F(TimedTrackEvents, AKeirinOnlyGetsItsStartOrder)
{
    show(makeTrackEvent(3, "Keirin_1"));
    EXPECT_FALSE(test::find(*window_, "Text3")->isVisible());
    command("Command1");
    QWidget& order = test::opened("Frame1");
    click(order, "Option1(2)");
    typeOn("3\n1\n");
    finishWith(order, "Command4(0)");

    command("Command1");
    clerk_.answers(text::continuarFentOrdreSortidaNouCompte, Answer::cancel);
    click(test::opened("Frame1"), "Command4(0)");
    press(Qt::Key_Escape);
    test::opened("FormRavod");
    press(Qt::Key_Escape);
    EXPECT_FALSE(window_->isVisible());
    EXPECT_EQ(stored("arribada", "Keirin_1 ORDER BY dorsal"), "2 3 1");
}

TEST_F(TimedTrackEvents, ANewOrderTakesTheRoundsThatWereRiddenByTheFormerOneOnlyAfterAQuestion)
{
    show(makeTrackEvent(2, "Keirin_1"));
    const QStringList state = {"4", "1Z", "1021", "0", "1", "0"};
    platform::writeLines(race_->file("Keirin_1_cami.txt"), state);
    platform::writeLines(race_->file("Keirin_1serie1Z.txt"), state + QStringList{"1", "", "2", "2", "", "1"});
    command("Command1");
    for (const Answer answer : {Answer::cancel, Answer::ok}) {
        clerk_.answers(text::dropsRounds, answer);
        click(test::opened("Frame1"), "Command4(0)");
        EXPECT_EQ(platform::fileNames(race_->folder(), "Keirin_1*").size(), answer == Answer::ok ? 0 : 2);
    }
}

}
