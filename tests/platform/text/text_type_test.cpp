#include "platform/text/text_type.h"

#include <QTextDocument>

#include <gtest/gtest.h>

namespace platform {

TEST(TextType, AMixedSelectionBecomesBoldButLosesTheRest)
{
    QTextDocument document("mixt");
    QTextCursor half(&document);
    half.movePosition(QTextCursor::NextCharacter, QTextCursor::KeepAnchor, 2);
    QTextCursor all(&document);
    all.select(QTextCursor::Document);
    const struct {
        QTextCharFormat (*toggled)(const QTextCursor&);
        bool (*isOn)(const QTextCharFormat&);
        bool whenMixed;
    } cases[] = {
        {&boldToggled, [](const QTextCharFormat& type) { return type.fontWeight() == QFont::Bold; }, true},
        {&italicToggled, [](const QTextCharFormat& type) { return type.fontItalic(); }, false},
        {&underlineToggled, [](const QTextCharFormat& type) { return type.fontUnderline(); }, false},
    };
    for (const auto& c : cases) {
        EXPECT_TRUE(c.isOn(c.toggled(all)));
        half.mergeCharFormat(c.toggled(half));
        EXPECT_FALSE(c.isOn(c.toggled(half)));
        EXPECT_EQ(c.isOn(c.toggled(all)), c.whenMixed);
    }
}

TEST(TextType, EachLetterGrowsFromItsOwnSize)
{
    QTextDocument document;
    QTextCursor cursor(&document);
    for (const double size : {8.0, 20.0}) {
        QTextCharFormat type;
        type.setFontPointSize(size);
        cursor.insertText("ab", type);
    }
    cursor.setPosition(1);
    cursor.setPosition(4, QTextCursor::KeepAnchor);
    enlarge(cursor, 1);
    QList<double> sizes;
    for (int letter = 1; letter <= 4; ++letter) {
        cursor.setPosition(letter);
        sizes.append(cursor.charFormat().fontPointSize());
    }
    EXPECT_EQ(sizes, QList<double>({8, 9, 21, 21}));
}

}
