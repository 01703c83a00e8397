#include "platform/ui/windows/held_keys.h"

#include "platform/ui/boxes/entry_box.h"
#include "platform/ui/windows/window.h"
#include "support/desk/hands.h"

#include <QKeyEvent>
#include <QPushButton>
#include <QTextEdit>

#include <gtest/gtest.h>

#include <optional>
#include <vector>

namespace platform {

TEST(HeldKeysTest, FiguresCountOnceWhileLettersAndCorrectionsGoOn)
{
    const struct {
        Qt::Key key;
        const char* writes;
        const char* result;
    } cases[] = {
        {Qt::Key_1, "1", "123456781"},
        {Qt::Key_A, "a", "12345678aaaa"},
        {Qt::Key_Backspace, "", "1234"},
    };
    for (const auto& c : cases) {
        Window window("Form1");
        auto* box = new EntryBox("Text1");
        window.body()->addWidget(box);
        test::show(window);
        box->setFocus();
        box->setText("12345678");
        test::hold(c.key, c.writes);
        EXPECT_EQ(box->text(), c.result);
    }
}

TEST(HeldKeysTest, AnEnterThatLeadsToAButtonDoesNotPressItAndOneOnTheButtonPressesItOnce)
{
    Window window("Form1");
    auto* box = new EntryBox("Text1");
    window.body()->addWidget(box);
    int pressed = 0;
    window.addButton("Command1", "Lap", Window::Role::main, [&] { ++pressed; });
    test::show(window);
    box->setFocus();
    test::hold(Qt::Key_Return);
    EXPECT_EQ(pressed, 0);
    test::hold(Qt::Key_Return);
    EXPECT_EQ(pressed, 1);
}

TEST(HeldKeysTest, ATextIsWrittenWithHeldKeysButNotWithTheOneThatOpenedIt)
{
    Window window("Form1");
    auto* text = new QTextEdit;
    window.body()->addWidget(text);
    QPushButton* opener = window.addButton("Command1", "Lap", Window::Role::main, [&] { text->setFocus(); });
    test::show(window);
    opener->setFocus();
    test::hold(Qt::Key_Return);
    EXPECT_EQ(text->toPlainText(), "");
    test::hold(Qt::Key_Return, "\r");
    test::hold(Qt::Key_Space, " ");
    EXPECT_EQ(text->toPlainText(), "\n\n\n\n    ");
}

TEST(HeldKeysTest, TellsAHeldKeyFromAScannerAndFromAFingerThatPressesAgain)
{
    struct Press {
        quint64 at; ///< milliseconds
        bool seemsRepeated; ///< to Qt
        std::optional<quint64> releasedBefore;
        bool hasWaited = false; ///< for its window, while later ones were typed
    };
    const struct {
        const char* what;
        bool isUnderX;
        std::vector<Press> presses;
        int count;
    } cases[] = {
        {"held under X", true, {{10, false, {}}, {510, false, 510}, {550, true, 550}}, 1},
        {"pressed again", true, {{10, false, {}}, {510, true, 510}, {900, true, 530}}, 2},
        {"pressed twice while X was busy", true, {{10, false, {}}, {250, false, 250}}, 2},
        {"scanner", true, {{10, false, {}}, {10, true, 10}, {12, true, 12}}, 3},
        {"scanner while windows open and close", true,
            {{10, false, {}}, {900, false, {}}, {10, false, 10, true}, {905, false, 905}}, 4},
        {"held elsewhere", false, {{10, false, {}}, {510, true, 509}, {550, true, {}}}, 1},
        {"pressed again while the program was busy", false, {{10, false, {}}, {310, false, 310}}, 2},
    };
    for (const auto& c : cases) {
        HeldKeys keys(c.isUnderX);
        int count = 0;
        const auto tell = [&](QEvent::Type type, quint64 at, const Press& press) {
            QKeyEvent event(type, Qt::Key_Return, {}, {}, press.seemsRepeated);
            event.setTimestamp(at);
            if (!press.hasWaited)
                QSpontaneKeyEvent::setSpontaneous(&event);
            return keys.isOneTooMany(event);
        };
        for (const auto& press : c.presses) {
            if (press.releasedBefore)
                tell(QEvent::KeyRelease, *press.releasedBefore, press);
            count += !tell(QEvent::KeyPress, press.at, press);
        }
        EXPECT_EQ(count, c.count) << c.what;
    }
}

}
