#include "platform/ui/boxes/entry_box.h"

#include "platform/texts.h"
#include "platform/ui/boxes/number_box.h"
#include "platform/ui/windows/window.h"
#include "support/desk/hands.h"

#include <QApplication>
#include <QClipboard>
#include <QInputMethodEvent>

namespace platform {

TEST(EntryBoxTest, EveryWayInPassesTheSameFilter)
{
    const std::pair<const char*, std::function<void(EntryBox&, const QString&)>> ways[] = {
        {"keys", [](EntryBox& box, const QString& text) { test::typeOn(text, &box); }},
        {"accent keys",
            [](EntryBox& box, const QString& text) {
                for (const QChar character : text) {
                    QInputMethodEvent composed;
                    composed.setCommitString(character);
                    QApplication::sendEvent(&box, &composed);
                }
            }},
        {"the box's menu",
            [](EntryBox& box, const QString& text) {
                QApplication::clipboard()->setText(text);
                box.paste();
            }},
    };
    const struct {
        EntryKind kind;
        const char* held; ///< and selected
        const char* input;
        const char* result;
    } cases[] = {
        {EntryKind::capitals, "", "Unió garcía", "UNIÓ GARCÍA"},
        {EntryKind::capitals, "unió", "unió", "UNIÓ"},
        {EntryKind::name, "", "àLEX ángel", "Àlex Ángel"},
        {EntryKind::capitals, "", "Łukasz Świątek?", "ŁUKASZ ŚWIĄTEK?"},
        {EntryKind::decimal, "7,5", "1a,2.5", "1,25"},
        {EntryKind::digits, "12", "é", "12"},
    };
    for (const auto& [way, put] : ways)
        for (const auto& c : cases) {
            EntryBox box("Text1", c.kind);
            box.setText(c.held);
            box.selectAll();
            put(box, c.input);
            EXPECT_EQ(box.text(), c.result) << way << ": " << c.input;
        }
}

TEST(EntryBoxTest, LettersThatFilesCannotHoldAreNotDroppedInSilence)
{
    Window window("Form", nullptr);
    auto* box = new EntryBox("Text1", EntryKind::name);
    window.body()->addWidget(box);
    test::show(window);
    QApplication::clipboard()->setText("Đorđe Жуков 🚴");
    box->paste();
    EXPECT_EQ(box->text(), "Đorđe  ");
    test::waitUntil([&] { return !window.said().isEmpty(); });
    EXPECT_TRUE(window.said().contains("Жуков🚴")) << window.said().toStdString();
    test::press(Qt::Key_Escape);
    EXPECT_EQ(box->text(), "Đorđe  ") << "only the words go";
}

TEST(EntryBoxTest, APastedListNeverRunsTogether)
{
    const struct {
        EntryKind kind;
        const char* copied;
        const char* result;
    } cases[] = {
        {EntryKind::digits, "5\n6\n", "31"},
        {EntryKind::digits, "1205\r\n1206", "31"},
        {EntryKind::whole, "5 6", "31"},
        {EntryKind::any, "5\n6", "31"},
        {EntryKind::digits, " 56\r\n", "56"},
        {EntryKind::any, "Roca Vidal\n", "Roca"},
        {EntryKind::any, "7\n", "7"},
        {EntryKind::name, "A\nB\n", "A B"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.copied);
        Window window("Form1");
        auto* box = new EntryBox("Text1", c.kind, 4);
        window.body()->addWidget(box);
        test::show(window);
        box->setText("31");
        box->selectAll();
        QApplication::clipboard()->setText(c.copied);
        box->paste();
        QCoreApplication::processEvents();
        EXPECT_EQ(box->text(), c.result);
        EXPECT_EQ(window.said().isEmpty(), box->text() != "31");
    }
}

TEST(EntryBoxTest, TheFirstClickSelectsANumberAndTheSecondPutsTheCursor)
{
    const struct {
        EntryKind kind;
        int clicks;
        const char* result;
        bool isTabbedInto = false;
    } cases[] = {
        {EntryKind::digits, 1, "10"},
        {EntryKind::digits, 2, "1210"},
        {EntryKind::digits, 1, "10", true},
        {EntryKind::digits, 2, "1210", true},
        {EntryKind::name, 1, "1210"},
    };
    for (const auto& c : cases) {
        Window window("Form", nullptr);
        auto* box = new EntryBox("Text1", c.kind);
        window.body()->addWidget(new EntryBox("Text0"));
        window.body()->addWidget(box);
        box->setText("12");
        test::show(window);
        if (c.isTabbedInto)
            test::press(Qt::Key_Tab);
        for (int click = 0; click < c.clicks; ++click)
            test::click(window, "Text1");
        test::typeOn("10");
        EXPECT_EQ(box->text(), c.result) << int(c.kind) << ' ' << c.clicks;
    }
}

TEST(EntryBoxTest, AWindowOpensWithTheNumberOfItsFirstBoxSelected)
{
    Window window("Form", nullptr);
    auto* count = new NumberBox("Text1", NumberBox::Kind::whole, 99);
    window.body()->addWidget(count);
    count->setNumber(11);
    count->setFocus();
    test::show(window);
    test::typeOn("20");
    EXPECT_EQ(count->text(), "20");
}

TEST(EntryBoxTest, AnAmountOfMoneyMayHaveAMarkForItsThousands)
{
    const std::pair<const char*, double> cases[]
        = {{"1.200", 1200}, {"12.50", 12.5}, {"12,500", 12.5}, {"0.125", 0.125}, {"150.000", 150'000}};
    for (const auto& [typed, amount] : cases) {
        NumberBox box("Text1", NumberBox::Kind::money, 999'999);
        test::typeOn(typed, &box);
        EXPECT_EQ(box.number(), amount) << typed;
    }
}

TEST(EntryBoxTest, MinutesHaveTheirSecondsBehindAColon)
{
    for (const auto& [typed, minutes] : {std::pair("9", 9.0), {"9:15", 9.25}, {"0:30", 0.5}, {"", 0.0}}) {
        NumberBox box("Text1", NumberBox::Kind::minutes, 9999);
        test::typeOn(typed, &box);
        EXPECT_EQ(box.problem(), "") << typed;
        EXPECT_EQ(box.number(), minutes) << typed;
        box.setNumber(minutes);
        EXPECT_EQ(box.text(), typed);
    }
    for (const char* typed : {"9,15", "9.15", "9'15", "9 15", "9:5", "9:60", "1:09:15"}) {
        NumberBox box("Text1", NumberBox::Kind::minutes, 9999);
        test::typeOn(typed, &box);
        EXPECT_EQ(box.problem(), text::noMinutes.with(typed));
    }
}

TEST(EntryBoxTest, WhatTheProgramSetsStaysAsItIs)
{
    EntryBox box("Text1", EntryKind::name);
    test::typeOn("x", &box);
    box.setText("McEwen");
    box.setCursorPosition(2);
    test::typeOn("AB", &box);
    EXPECT_EQ(box.text(), "McabEwen");
}

}
