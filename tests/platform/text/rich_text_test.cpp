#include "platform/text/rich_text.h"

#include <QFile>
#include <QTextBlock>
#include <QTextCursor>
#include <QTextDocument>

#include <gtest/gtest.h>

namespace platform {

namespace {

QTextCharFormat typeAt(const QTextDocument& document, const QString& word)
{
    return document.find(word).charFormat();
}

}

TEST(RichText, KeepsTypeAndLettersThroughAFile)
{
    QTextDocument document;
    QTextCursor cursor(&document);
    QTextCharFormat title;
    title.setFontWeight(QFont::Bold);
    title.setFontPointSize(16);
    title.setFontFamilies({"Liberation Mono"});
    title.setForeground(QColor("#C00010"));
    cursor.insertText("Sortida {a les 9}", title);
    QTextBlockFormat middle;
    middle.setAlignment(Qt::AlignHCenter);
    cursor.insertBlock(middle, QTextCharFormat());
    QTextCharFormat line;
    line.setFontItalic(true);
    line.setFontUnderline(true);
    cursor.insertText("• l'Àlex\t5 € \\ Łódź 🚴", line);
    cursor.insertBlock();

    const QByteArray stored = richText(document);
    EXPECT_TRUE(isRichText(stored));
    QTextDocument again;
    readText(stored, again);

    EXPECT_EQ(again.toPlainText(), document.toPlainText());
    const QTextCharFormat read = typeAt(again, "Sortida");
    EXPECT_EQ(read.fontWeight(), QFont::Bold);
    EXPECT_EQ(read.fontPointSize(), 16);
    EXPECT_EQ(read.fontFamilies().toStringList(), QStringList("Liberation Mono"));
    EXPECT_EQ(read.foreground().color(), QColor("#C00010"));
    EXPECT_TRUE(typeAt(again, "Łódź").fontItalic() && typeAt(again, "Łódź").fontUnderline());
    EXPECT_EQ(again.findBlockByNumber(1).blockFormat().alignment(), Qt::AlignHCenter);
    EXPECT_EQ(richText(again).toStdString(), stored.toStdString());
}

TEST(RichText, ReadsWhatOtherProgramsWrite)
{
    const struct {
        const char* rtf;
        const char* text;
    } cases[] = {
        {R"({\rtf1\ansi{\fonttbl{\f0\fnil Arial;}{\f1 Symbol;}}{\*\generator X;}\pard{\pntext\f1\'B7\tab}{\*\pn\pnlvlblt}uno\par})",
            "• uno\n"},
        {R"({\rtf1{\stylesheet{\s0 Normal;}}{\info{\title T}}caf\'e9 \u8364\'80 \uc2\u937??!{\pict\bin4 }}}}}x})",
            "café € Ω!x"},
        {"{\\rtf1 a\r\nb\\\r\nc\\line d\\~e\\-f}", "ab\nc\nd e\u00ADf"},
        {"sense format\r\nÀ", "sense format\nÃ€"},
    };
    for (const auto& c : cases) {
        QTextDocument document;
        readText(c.rtf, document);
        EXPECT_EQ(document.toPlainText().remove(QChar(0xAD)), QString(c.text).remove(QChar(0xAD)));
    }
}

TEST(RichText, AFileCutAnywhereIsReadAsFarAsItGoes)
{
    QFile help(":/installed/Brunvel/ayuda/UCI.rtf");
    ASSERT_TRUE(help.open(QIODevice::ReadOnly));
    const QByteArray whole = help.readAll().left(700);
    for (qsizetype length = 6; length < whole.size(); ++length) {
        QTextDocument document;
        readText(whole.left(length), document);
        EXPECT_FALSE(document.toPlainText().contains("Arial"));
    }
}

}
