#include "platform/text/codepage.h"
#include "platform/text/key_filter.h"
#include "platform/text/numbers.h"

#include <gtest/gtest.h>

namespace platform {

TEST(Numbers, AreReadWithBothDecimalMarks)
{
    const struct {
        const char* text;
        std::optional<double> decimal;
        std::optional<int> whole;
    } cases[] = {
        {"12", 12, 12},
        {" 12 ", 12, 12},
        {"2,5", 2.5, {}},
        {"2.5", 2.5, {}},
        {"2,,5", {}, {}},
        {"1.234,5", {}, {}},
        {"12B4567", {}, {}},
        {"1E3", {}, {}},
        {"-3", -3, {}},
        {"", {}, {}},
        {",", {}, {}},
        {"99999999999", 99999999999., {}},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(parseDecimal(QString(c.text)), c.decimal) << c.text;
        EXPECT_EQ(parseWhole(QString(c.text)), c.whole) << c.text;
    }
}

TEST(Numbers, StoredTextsGiveTheNumberTheyBeginWith)
{
    EXPECT_EQ(leadingNumber(u" 1 2:30"), 12);
    EXPECT_EQ(leadingNumber(u"+4.5x"), 4.5);
    EXPECT_EQ(leadingNumber(u"infinit"), 0);
    EXPECT_EQ(leadingNumber(u"-"), 0);
    EXPECT_EQ(leadingNumber(u""), 0);
}

TEST(KeyFilter, LetsThroughWhatTheBoxIsFor)
{
    const struct {
        EntryKind kind;
        const char* typed;
        const char* taken;
    } cases[] = {
        {EntryKind::letters, "A1-b", "Ab"},
        {EntryKind::text, "MUÑOZ Col·legi À", "MUÑOZ Col·legi À"},
        {EntryKind::capitals, "muñoz É", "MUÑOZ É"},
        {EntryKind::whole, "1a2:/3", "12:3"},
        {EntryKind::decimal, "1,5,2.3", "1,523"},
        {EntryKind::signedDecimal, "-1-.5.", "-1.5"},
        {EntryKind::signedDigits, ".--1-0,", "-10"},
        {EntryKind::name, "ab cd", "Ab Cd"},
        {EntryKind::name, "ab  cd", "Ab  cd"},
        {EntryKind::name, "Coll D'ÀGER", "Coll D'Àger"},
    };
    for (const auto& c : cases) {
        QString text;
        for (const QChar sign : QString(c.typed))
            if (const auto taken = comprovaTecla(sign, c.kind, text))
                text += *taken;
        EXPECT_EQ(text, c.taken) << c.typed;
    }
}

TEST(Codepage, KeepsEveryCodeAndKnowsWhatItLacks)
{
    QByteArray all;
    for (int code = 0; code < 256; ++code)
        all.append(char(code));
    EXPECT_EQ(toWindows1252(fromWindows1252(all)), all);
    EXPECT_TRUE(fitsWindows1252(u"Œuvre – 5 €"));
    EXPECT_FALSE(fitsWindows1252(u"Łódź"));
    EXPECT_EQ(toWindows1252(u"n\u0303"), "\xF1");
    EXPECT_EQ(toWindows1252(u"Łukasz Świątek, Đorđe Ő"), "Lukasz Swiatek, Dorde O");
    EXPECT_EQ(toWindows1252(u"Mas\u2011Puig"), "Mas-Puig") << "as pages on the web and PDFs have it";
}

TEST(Codepage, OfAnOldFileIsThatInWhichItsLettersAreLikelier)
{
    const struct {
        const char* bytes;
        const char* text;
    } cases[] = {
        {"MU\xA5OZ;GARC\xD6\x41;L\xE0PEZ;RA\xE9L;VILAR\xE0;BARCEL\xE0;COL\xFALEGI",
            "MUÑOZ;GARCÍA;LÓPEZ;RAÚL;VILARÓ;BARCELÓ;COL·LEGI"},
        {"L\xE0PEZ", "LÓPEZ"},
        {"GARC\xA1\x41", "GARCíA"},
        {"Sol\xE0;Jos\xE9;Ra\xFAl", "Solà;José;Raúl"},
        {"GARC\xCD\x41;COL\xB7LEGI", "GARCÍA;COL·LEGI"},
        {"COL\xB7LEGI", "COL·LEGI"},
        {"Mu\xA4oz;Sol\x85", "Muñoz;Solà"},
        {"\xC3\x91", "Ñ"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(fromForeignOrMsDos(c.bytes), c.text);
}

TEST(Codepage, OfJoinedFilesIsThatOfEachLine)
{
    const QByteArray windows = "GARC\xCD\x41;SOL\xC9\nPE\xD1\x41\n", utf8 = "ADRI\xC3\x80\n";
    EXPECT_EQ(fromForeignCode(windows + utf8), "GARCÍA;SOLÉ\nPEÑA\nADRIÀ\n");
    EXPECT_EQ(fromForeignOrMsDos(utf8 + windows), "ADRIÀ\nGARCÍA;SOLÉ\nPEÑA\n");
    EXPECT_EQ(fromForeignOrMsDos(utf8 + "MU\xA5OZ;GARC\xD6\x41"), "ADRIÀ\nMUÑOZ;GARCÍA");
}

}
