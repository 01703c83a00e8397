#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "riders/texts.h"
#include "road/notices/bib_check.h"
#include "road/texts.h"
#include "road/ui/finish_window.h"
#include "support/desk/clerk.h"

#include <QGroupBox>
#include <QListWidget>

namespace road {

class FinishImports : public FinishWindow { };

TEST_F(FinishImports, AFinishComesFromAFileAndTheRuleOf80PercentFromItsList)
{
    open(9);
    const QString file = race_->file("finish.csv");
    platform::writeLines(file, {"4;01:00:00;000;0", "77;01:00:01;000;0", "2;00:59:58;000;0"});
    test::Clerk clerk;
    clerk.answers(text::finishesByBibExplained, Answer::ok);
    clerk.chooses(text::fileToImport, platform::realPath(file));
    menu("finishesByBib");
    EXPECT_EQ(stored(), "4 00:00, 2 59:58");
    EXPECT_TRUE(window_->said().contains(text::nextHaveTheTimeOfTheLast)) << window_->said().toStdString();
    QWidget& report = test::opened("Frame3");
    const auto& lines = test::control<QListWidget>(report, "List6");
    EXPECT_EQ(
        lines.item(0)->text(), text::importLineLeftOut.with(2, aboutBib(77, text::noEstaInscrit), "77;01:00:01;000;0"));
    EXPECT_EQ(lines.item(1)->text(),
        text::importLineTaken.with(3, text::aquestTempsEsInferiorAAnterior.trimmed(), "2;00:59:58;000;0"));
    report.close();

    menu("Command2(0)");
    QWidget& list = test::opened("Frame10");
    test::typeOn("4\n3\n12\n6\n\n");
    EXPECT_EQ(test::control<platform::Grid>(list, "List2").model()->rowCount(), 2);
    // Too long for a bib, and then for laps.
    test::typeOn("99999999999\n1\n99999\n");
    EXPECT_EQ(test::control<platform::Grid>(list, "List2").model()->rowCount(), 2);
    test::click(list, "Command18(1)");
    EXPECT_EQ(stored(), "4 00:00, 2 59:58, 3 99:99, 6 99:99");
}

TEST_F(FinishImports, ACorrectedFileThatWasTakenWholeDoesNotReportMissingRiders)
{
    open(9);
    keys("4\n010000\n2\n010005\n");
    const QString file = race_->file("finish.csv");
    platform::writeLines(file, {"2;01:00:00", "4;01:00:00"});
    test::Clerk clerk;
    clerk.answers(text::finishesByBibExplained, Answer::ok);
    clerk.chooses(text::fileToImport, platform::realPath(file));
    clerk.answers(text::enterArrivedAgain, Answer::yes);
    menu("finishesByBib");
    QWidget& report = test::opened("Frame3");
    EXPECT_EQ(report.findChild<QGroupBox*>()->title(), text::importToCheck.caption());
    EXPECT_EQ(test::control<QListWidget>(report, "List6").item(0)->text(),
        text::importLineTaken.with(1, text::hadArrival.with(2) + u' ' + text::hadTime.with("01:00:05"), "2;01:00:00"));
}

TEST_F(FinishImports, TheListOf80PercentNamesTheCategoryThatTheRaceDoesNotAdmit)
{
    open(3, [](common::RegistreCursa& record) {
        record.categoriesProva = "'ELITE')";
        record.grup(1).voltes = 9;
    });
    menu("Command2(0)");
    auto& list = dynamic_cast<platform::Window&>(test::opened("Frame10"));
    test::typeOn("\n");
    EXPECT_EQ(list.said(), "") << "an Enter too many";
    test::typeOn("2\n");
    EXPECT_EQ(list.said(), text::riderIsNotAdmitted.with("El dorsal 2", "SUB23"));
    test::typeOn("1\n"); // the laps that he lost
    EXPECT_EQ(list.said(), text::lapsBehindRefusedBib.with(2, 1));
    EXPECT_TRUE(test::find(list, "Text5(0)")->hasFocus());
}

}
