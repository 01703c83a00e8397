#include "road/texts.h"
#include "road/ui/finish_window.h"
#include "support/desk/clerk.h"

#include <QTimer>

namespace road {

/// An official who types on without reading the question.
struct TypesUnderQuestions : platform::Operator {
    platform::Answer answer(QWidget* window, const platform::Question& question) override
    {
        QTimer::singleShot(0, window, [this] { test::typeOn(underQuestion); });
        return Operator::answer(window, question);
    }
    QString underQuestion;
};

class QuestionsAtTheFinish : public FinishWindow { };

TEST_F(QuestionsAtTheFinish, WhatIsTypedUnderAQuestionIsTheNextEntry)
{
    /// The real question, and somebody who types on under it.
    struct Hasty : platform::Operator {
        Answer answer(QWidget* window, const platform::Question& question) override
        {
            QTimer::singleShot(0, window, typesOn);
            return Operator::answer(window, question);
        }
        std::function<void()> typesOn;
    } official;
    open(20);
    keys("5\n030000\n");
    platform::seat(&official);
    official.typesOn = [&] { keys("12\n"); };
    keys("5\n");
    waitForFocus();
    EXPECT_EQ(typed("Text1(0)"), "12");
    keys("030005\n");
    EXPECT_EQ(stored(), "5 00:00, 12 00:05");
    EXPECT_TRUE(window_->said().contains(" 5 ")) << "refused, and named";

    // An earlier time: what is typed under that question neither answers it with yes nor is lost.
    official.typesOn = [&] { keys("7\n"); };
    keys("9\n025900\n");
    waitForFocus();
    keys("030010\n");
    EXPECT_EQ(stored(), "5 00:00, 12 00:05, 7 00:10");
    EXPECT_TRUE(window_->said().contains(" 9 "));

    // Who has arrived too gets no question of his own, which would open over further keys.
    int questions = 0;
    official.typesOn = [&] { ++questions, keys("12\n"); };
    keys("5\n");
    waitForFocus();
    EXPECT_EQ(questions, 1);
    EXPECT_TRUE(window_->said().contains(" 5 ") && window_->said().contains(" 12 "));
    EXPECT_EQ(stored(), "5 00:00, 12 00:05, 7 00:10");

    // Bibs alone, and still somebody types times.
    test::press(Qt::Key_Escape);
    test::click(*window_, "Option3(1)");
    official.typesOn = [&] { keys("030020\n"); };
    keys("8\n030015\n7\n");
    waitForFocus();
    EXPECT_TRUE(window_->said().contains(text::timeBehindFinish.with("030015", 8, "03:00:10")))
        << window_->said().toStdString();
    EXPECT_TRUE(window_->said().contains("El dorsal 7 NO s'ha entrat (Dorsal ja entrat) (030020)"))
        << window_->said().toStdString();
    platform::seat(nullptr);
}

TEST_F(QuestionsAtTheFinish, TimesThatAreTypedOnUnderAQuestionChangeNobodysAndHeIsNamedFromWhomTheyAreToBeRepeated)
{
    TypesUnderQuestions official;
    official.underQuestion = "030035\n";
    open(20);
    keys("4\n030010\n7\n030020\n9\n030030\n5\n030040\n");
    clickArrival(0);
    test::click(*window_, "Toolbar1(7)");
    platform::seat(&official);
    keys("030015\n030005\n");
    waitForFocus();
    keys("030045\n");
    platform::seat(nullptr);
    EXPECT_EQ(stored(), "4 00:15, 7 00:20, 9 00:30, 5 00:40");
    EXPECT_TRUE(window_->said().contains(text::timeNotChanged.with(7))) << window_->said().toStdString();
    keys("7\n030021\n");
    EXPECT_EQ(stored(), "4 00:15, 7 00:21, 9 00:30, 5 00:40");
    EXPECT_FALSE(window_->said().contains(text::timeNotChanged.with(7)));
}

TEST_F(QuestionsAtTheFinish, PenaltiesThatAreTypedUnderAQuestionWaitForItsAnswer)
{
    /// Types on, and looks up at last.
    struct Absorbed : platform::Operator {
        Answer answer(QWidget* window, const platform::Question& question) override
        {
            asked << question.shown;
            QTimer::singleShot(0, window, [this] {
                test::waitUntil([] { return QApplication::activeWindow() == QApplication::activeModalWidget(); });
                test::typeOn(std::exchange(underQuestion, {}));
                test::press(Qt::Key_Escape);
            });
            return Operator::answer(window, question);
        }
        QString underQuestion;
        QStringList asked;
    };
    const struct {
        const char* underQuestion;
        const char* next;
        const char* stored;
        int questions;
    } cases[] = {
        {"000010\n5\n130\n", "4\n20\n", "4 00:20, 7 00:10, 9 , 5 02:10", 1},
        {"10\n5\n3", "0\n4\n20\n", "4 00:20, 7 00:10, 9 , 5 00:30", 1},
        {"10\n5", "\n30\n4\n20\n", "4 00:20, 7 00:10, 9 , 5 00:30", 1},
        {"35\n77\n5\n9\n4\n", "5\n30\n", "4 , 7 00:35, 9 00:04, 5 00:30", 2},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.underQuestion);
        open(20);
        keys("4\n030010\n7\n030020\n9\n030030\n5\n030040\n");
        clickArrival(0);
        test::click(*window_, "Toolbar1(12)");
        Absorbed official;
        official.underQuestion = c.underQuestion;
        platform::seat(&official);
        keys("7\n"); // seconds, or a bib
        waitForFocus();
        keys(c.next);
        platform::seat(nullptr);
        EXPECT_EQ(stored("penalTemps"), c.stored);
        EXPECT_EQ(official.asked.size(), c.questions) << official.asked.join(u'|').toStdString();
    }
}

TEST_F(QuestionsAtTheFinish, WhoeverHasArrivedAndIsNotWithdrawnAfterAllIsNamedOnlyWhereNobodyHasReadTheQuestion)
{
    open(20);
    keys("4\n030010\n");
    test::click(*window_, "Toolbar1(10)");
    {
        test::Clerk clerk;
        clerk.answers(text::jaHaArribat, Answer::cancel);
        keys("4\n");
    }
    EXPECT_FALSE(window_->said().contains("El dorsal 4")) << window_->said().toStdString();

    TypesUnderQuestions official;
    official.underQuestion = "9\n";
    platform::seat(&official);
    keys("4\n");
    waitForFocus();
    platform::seat(nullptr);
    EXPECT_TRUE(window_->said().contains("El dorsal 4")) << window_->said().toStdString();
    EXPECT_EQ(stored(), "4 00:10");
    EXPECT_EQ(race_->database().number("SELECT dorsal FROM master WHERE retirat='R'"), 9);
}

TEST_F(QuestionsAtTheFinish, WhoComesInWhileATimeOrLapsAreCorrectedHasHisOwn)
{
    TypesUnderQuestions official;
    const struct {
        const char* what;
        const char* tool;
        const char* typed;
        const char* underQuestion;
        const char* next;
    } cases[] = {
        {"instead of the time", "Toolbar1(7)", "16\n", "", "0\n030020\n"},
        {"under the question about it", "Toolbar1(7)", "025900\n", "16\n", "0\n030020\n"},
        {"instead of laps", "Toolbar1(8)", "16\n", "0\n", "030020\n"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        open(20, [](common::RegistreCursa& record) {
            record.tipusEscenari = "Circuito";
            record.grup(1).voltes = 20;
        });
        keys("5\n0\n030000\n7\n0\n030010\n");
        test::click(*window_, c.tool);
        official.underQuestion = c.underQuestion;
        platform::seat(&official);
        keys(c.typed);
        waitForFocus();
        keys(c.next);
        platform::seat(nullptr);
        EXPECT_EQ(stored(), "5 00:00, 7 00:10, 16 00:20");
    }
}

TEST_F(QuestionsAtTheFinish, WhoeverIsAskedAboutWhenTheComputerIsShutDownIsNamedBeforeTheWindowIsLeft)
{
    class : public platform::Operator {
        Answer answer(QWidget* window, const platform::Question&) override
        {
            EXPECT_FALSE(window->close());
            return Answer::cancel;
        }
    } official;
    for (const char* typed : {"4\n", "7\n030005\n"}) {
        SCOPED_TRACE(typed);
        open(9);
        keys("4\n030000\n5\n030010\n");
        platform::seat(&official);
        keys(typed);
        platform::seat(nullptr);
        EXPECT_TRUE(window_->said().contains(QString("El dorsal %1 NO s'ha entrat").arg(typed[0])));
        keys("8\n030020\n");
        EXPECT_EQ(stored(), "4 00:00, 5 00:10, 8 00:20");
    }
}

TEST_F(QuestionsAtTheFinish, UnderTheQuestionOfAScreenTheEntryGoesOn)
{
    open(20);
    QTimer::singleShot(0, [this] {
        QWidget& question = test::opened("question");
        keys("5\n030000\n1");
        EXPECT_TRUE(question.isVisible());
        question.close();
    });
    menu("Command4");
    waitForFocus();
    keys("2\n030005\n");
    EXPECT_EQ(stored(), "5 00:00, 12 00:05");
}

}
