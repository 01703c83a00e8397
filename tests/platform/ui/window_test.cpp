#include "platform/failure.h"
#include "platform/texts.h"
#include "platform/ui/entry_box.h"
#include "platform/ui/window.h"
#include "support/clerk.h"
#include "support/hands.h"

#include <QGridLayout>
#include <QPushButton>

#include <gtest/gtest.h>

namespace platform {

TEST(WindowTest, EnterLeadsOnWhenTheEntryIsInOrder)
{
    Window window("FormProva");
    auto* laps = new EntryBox("Text1", EntryKind::whole);
    laps->setLimits(1, 99);
    auto* next = new EntryBox("Text2");
    auto* sheet = Window::sheet(window.body(), "Voltes");
    sheet->addWidget(laps, 0, 0);
    sheet->addWidget(next, 1, 0);
    test::show(window);

    test::type(window, "Text1", "1a00\n");
    EXPECT_EQ(laps->text(), "100");
    EXPECT_TRUE(laps->hasFocus());
    EXPECT_FALSE(window.said().isEmpty());

    test::type(window, "Text1", "12\n");
    EXPECT_TRUE(next->hasFocus());
    EXPECT_TRUE(window.said().isEmpty());
}

TEST(WindowTest, AWindowThatGoesTakesNoRepliesOfThoseItOpened)
{
    struct Child : Window {
        Child(Reply<> closed, QWidget* opener)
            : Window("FormFilla", opener)
            , closed_(std::move(closed))
        {
        }
        ~Child() override { closed_(); }
        Reply<> closed_;
    };
    int replies = 0;
    auto* opener = new Window("FormProva");
    delete new Child({opener, [&] { ++replies; }}, opener);
    EXPECT_EQ(replies, 1);
    new Child({opener, [&] { ++replies; }}, opener);
    delete opener;
    EXPECT_EQ(replies, 1);
}

TEST(WindowTest, AFailureInAHandlerReachesTheOperator)
{
    test::Clerk clerk;
    clerk.reads("El disc és ple");
    Window window("FormProva");
    window.setAttribute(Qt::WA_DeleteOnClose, false);
    auto* button = window.addButton("Command1", "Desar", Window::Role::main, [] { throw Failure(text::databaseFull); });
    button->click();
}

}
