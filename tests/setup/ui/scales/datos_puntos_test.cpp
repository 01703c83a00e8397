#include "setup/ui/scales/datos_puntos.h"

#include "common/texts.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "setup/race/race_offer.h"
#include "support/desk/clerk.h"
#include "support/desk/hands.h"
#include "support/office.h"

#include <QCheckBox>
#include <QLineEdit>
#include <QPlainTextEdit>

namespace setup {

class DatosPuntosTest : public test::Office {
protected:
    void SetUp() override
    {
        Office::SetUp();
        race_ = race(0);
        refreshPrizeList(*race_);
        test::show(opener_);
    }

    QWidget& open(const ScaleTask& task)
    {
        handedBack_.reset();
        platform::Window::open(new Datos_Puntos(
            task, {&opener_, [this](const std::optional<ScaleSheet>& sheet) { handedBack_ = sheet; }}, &opener_));
        return test::opened("Datos_Puntos");
    }
    void closed()
    {
        test::waitUntil([this] { return handedBack_.has_value(); });
    }
    static QString shown(QWidget& window, const char* box) { return test::control<QLineEdit>(window, box).text(); }

    std::shared_ptr<common::Race> race_;
    platform::Window opener_{"FormProva"};
    std::optional<std::optional<ScaleSheet>> handedBack_;
};

TEST_F(DatosPuntosTest, TheScaleOfARaceIsTypedStoredAndFoundAgain)
{
    const ScaleTask task = raceScaleTask(race_, specialScales()[5]);
    test::type(open(task), "Text1", "3\n10\n6\n4\n\n");
    closed();
    EXPECT_EQ(race_->record().puntsMetesVolants, "003100604");

    QWidget& again = open(task);
    EXPECT_EQ(shown(again, "Text1"), "3");
    EXPECT_EQ(shown(again, "Text2(1)"), "6");
    test::type(again, "Text1", "2\n");
    test::Clerk clerk;
    clerk.answers(text::leaveUnstored, platform::Answer::yes);
    test::press(Qt::Key_Escape);
    closed();
    EXPECT_FALSE(handedBack_->has_value());
    EXPECT_EQ(race_->record().puntsMetesVolants, "003100604");
}

TEST_F(DatosPuntosTest, AScaleThatAnotherComputerHasJustStoredIsSeenBeforeItIsReplaced)
{
    const ScaleTask task = raceScaleTask(race_, specialScales()[5]);
    QWidget& window = open(task);
    common::Race elsewhere(installation(), race_->folder());
    elsewhere.changeRecord([](auto& record) { record.puntsMetesVolants = "003100604"; });
    test::type(window, "Text1", "1\n5\n\n");
    EXPECT_FALSE(dynamic_cast<platform::Window&>(window).said().isEmpty());
    EXPECT_EQ(race_->record().puntsMetesVolants, "003100604");

    test::click(window, "Command2");
    EXPECT_EQ(shown(window, "Text1"), "3");
    test::type(window, "Text1", "1\n5\n\n");
    closed();
    EXPECT_EQ(race_->record().puntsMetesVolants, "00105");
}

TEST_F(DatosPuntosTest, WhatDoesNotFitIsRefusedAtItsBoxAndTheRestStays)
{
    const struct {
        const char* box;
        const char* typed;
    } cases[] = {{"Text1", "26"}, {"Text2(0)", "100"}, {"Text2(1)", "9"}, {"Text2(2)", "1:5"}};
    for (const auto& [box, typed] : cases) {
        SCOPED_TRACE(box);
        QWidget& window = open(raceScaleTask(race_, specialScales()[0]));
        test::type(window, "Text1", "3\n8\n6\n4");
        test::type(window, box, typed);
        test::click(window, "Command1");
        EXPECT_TRUE(test::find(window, box)->hasFocus());
        EXPECT_FALSE(dynamic_cast<platform::Window&>(window).said().isEmpty());
        EXPECT_EQ(shown(window, box), typed);
        EXPECT_EQ(race_->record().puntsMuntanyaFC, "");
        test::Clerk clerk;
        clerk.answers(text::leaveUnstored, platform::Answer::yes);
        window.close();
        closed();
    }
}

TEST_F(DatosPuntosTest, TheTabKeyLeadsThroughThePlacesBeforeTheRanges)
{
    QWidget& window = open(prizeTask(race_->folder(), {generalIndividual, {}}, "Cursa", race_->database().path()));
    test::type(window, "Text1", "2\n");
    QStringList boxes;
    for (int key = 0; key < 3; ++key) {
        boxes << QApplication::focusWidget()->objectName();
        test::press(Qt::Key_Tab);
    }
    EXPECT_EQ(boxes, (QStringList{"Text2(0)", "Text2(1)", "Check1(0)"}));
}

TEST_F(DatosPuntosTest, ARangeBeginsBehindThePlacesAndOnlyWhenTheyArePaid)
{
    const ScaleTask task = prizeTask(race_->folder(), {generalIndividual, {}}, "Cursa", race_->database().path());
    QWidget& window = open(task);
    auto& first = test::control<QCheckBox>(window, "Check1(0)");
    first.click();
    EXPECT_FALSE(first.isChecked());
    test::type(window, "Text1", "2\n100,50\n80");
    first.click();
    EXPECT_EQ(shown(window, "Text3(0)"), "3");
    for (const char* const last : {"", "2"}) {
        test::type(window, "Text4(0)", last);
        test::click(window, "Command1");
        ASSERT_TRUE(window.isVisible()) << "a range without an end would pay everybody";
    }
    test::type(window, "Text4(0)", "10\n20");
    test::type(window, "Text12(0)", "5\n");
    test::type(window, "Text11(0)", "12\n");
    test::click(window, "Command1");
    closed();
    EXPECT_EQ(platform::readLines(race_->file("General Individual.prm"))->first(6),
        QStringList({" 2 ", " 100.5 ", " 80 ", " 3 ", " 10 ", " 20 "}));
    EXPECT_EQ(open(task).findChild<QLineEdit*>("Text11(0)")->text(), "12");
}

TEST_F(DatosPuntosTest, ARangeOfPointsBringsNoMoreThanThePlaceAheadOfIt)
{
    race_->changeRecord([](common::RegistreCursa& record) { record.tipusCompeticio = "CHALLENGE"; });
    QWidget& window = open(challengeScaleTask(race_, "Puntos A", false));
    test::type(window, "Text1", "2\n25\n20");
    test::click(window, "Check1(0)");
    test::typeOn("3\n30\n"); // the box ahead of it has the 3 already
    test::click(window, "Command1");
    ASSERT_TRUE(window.isVisible());
    EXPECT_TRUE(test::find(window, "Text5(0)")->hasFocus());
    test::type(window, "Text2(1)", "24");
    test::type(window, "Text5(0)", "22\n");
    EXPECT_EQ(dynamic_cast<platform::Window&>(window).said(), "");
    test::type(window, "Text4(0)", "30\n1\n");
    test::click(window, "Command1");
    closed();
}

TEST_F(DatosPuntosTest, RangesAreThereAgainWhenTheyAreTickedOrTheirNumberOfPlacesIsTypedAgain)
{
    QWidget& window = open(prizeTask(race_->folder(), {generalIndividual, {}}, "Cursa", race_->database().path()));
    test::type(window, "Text1", "2\n100\n80");
    test::click(window, "Check1(0)");
    test::type(window, "Text4(0)", "10\n20");
    const auto range = [&] {
        return shown(window, "Text3(0)") + u' ' + shown(window, "Text4(0)") + u' ' + shown(window, "Text5(0)");
    };
    test::type(window, "Text1", "1"); // seen before he can click on
    EXPECT_EQ(range(), "  ");
    test::type(window, "Text1", "2");
    EXPECT_EQ(range(), "3 10 20");
    test::click(window, "Check1(0)");
    EXPECT_EQ(range(), "  ");
    test::click(window, "Check1(0)");
    EXPECT_EQ(range(), "3 10 20");
    test::Clerk clerk;
    clerk.answers(text::leaveUnstored, platform::Answer::yes);
    window.close();
    closed();
}

TEST_F(DatosPuntosTest, RangesOutliveAFactorUnderWhichTheNumberOfPlacesGoesThereAndBack)
{
    race_->changeRecord([](common::RegistreCursa& record) { record.tipusCompeticio = "CHALLENGE"; });
    QWidget& window = open(challengeScaleTask(race_, "Puntos A", false));
    test::type(window, "Text1", "2\n100\n80");
    test::click(window, "Check1(0)");
    test::type(window, "Text4(0)", "10\n20");
    test::click(window, "Check2");
    test::type(window, "Text1", "3\n");
    test::type(window, "Text1", "2\n");
    test::click(window, "Check2");
    EXPECT_EQ(
        shown(window, "Text3(0)") + u' ' + shown(window, "Text4(0)") + u' ' + shown(window, "Text5(0)"), "3 10 20");
    test::Clerk clerk;
    clerk.answers(text::leaveUnstored, platform::Answer::yes);
    window.close();
    closed();
}

TEST_F(DatosPuntosTest, AFactorTakesThePlaceOfTheRanges)
{
    race_->changeRecord([](common::RegistreCursa& record) { record.tipusCompeticio = "CHALLENGE"; });
    const ScaleTask task = challengeScaleTask(race_, "Puntos A", false);
    QWidget& window = open(task);
    test::type(window, "Text1", "3\n10\n8\n6");
    test::control<QCheckBox>(window, "Check2").click();
    test::type(window, "Text9", "3\n");
    const auto points = [&] { return test::control<QPlainTextEdit>(window, "Text10").toPlainText().left(12); };
    EXPECT_EQ(points(), "13 - 11 - 9 ");
    test::type(window, "Text2(0)", "20");
    EXPECT_EQ(points(), "23 - 11 - 9 ");
    test::type(window, "Text1", "1");
    EXPECT_EQ(points(), "23 - 22 - 21");
    test::type(window, "Text1", "3");
    test::click(window, "Option1(1)");
    test::click(window, "Command1");
    closed();
    EXPECT_EQ(race_->record().factorCursa, 3);
    EXPECT_EQ(race_->record().puntuenNomesClassificats, 1);

    QWidget& again = open(task);
    EXPECT_EQ(shown(again, "Text2(2)"), "6");
    test::control<QCheckBox>(again, "Check2").click();
    test::click(again, "Command1");
    closed();
    EXPECT_EQ(race_->record().factorCursa, 0);
}

}
