#include "common/race/race_folder.h"
#include "common/values/category_set.h"
#include "common/values/dates.h"
#include "common/values/names.h"
#include "common/values/ordering.h"
#include "common/values/refusals.h"
#include "common/values/scales.h"
#include "common/values/times.h"

#include <gtest/gtest.h>

namespace common {

TEST(Times, AreParsedOnlyWhenTheyAreTimes)
{
    const struct {
        const char* text;
        std::optional<qint64> seconds;
    } cases[] = {
        {"03:27:41", 12461},
        {"3:27:41", 12461},
        {"100:00:00", 360000},
        {"00:60:00", {}},
        {"00:00:61", {}},
        {"99:99:99", {}},
        {"12:30", {}},
        {"", {}},
        {"a:b:c", {}},
    };
    for (const auto& c : cases) {
        const auto time = RaceTime::parse(QString(c.text));
        EXPECT_EQ(time ? std::optional(time->seconds()) : std::nullopt, c.seconds) << c.text;
    }
    EXPECT_EQ(RaceTime::stored(u"99:99:99"), std::nullopt);
    EXPECT_EQ(RaceTime::stored(u"")->thousandths(), 0);
    EXPECT_EQ(RaceTime::stored(u"100:00:01", 250)->textWithThousandths(), "100:00:01:250");
}

TEST(Times, KeepTheirThousandthsAndTheirSign)
{
    for (const char* text : {"01:02:03:456", "-00:01:01:500", "-00:00:00:007", "250:00:59:999"})
        EXPECT_EQ(RaceTime::stored(QString(text))->textWithThousandths(), text);
    EXPECT_EQ(RaceTime::parse(u"1:02:03:456"), RaceTime(3'723'456));
    EXPECT_EQ(RaceTime::parse(u"1:02:03:45"), std::nullopt);
    EXPECT_EQ((RaceTime::ofSeconds(45 * 60) - RaceTime::ofSeconds(90 * 60)).text(), "-00:45:00");
    EXPECT_EQ(RaceTime(1'999).cutTo(10), RaceTime(1'990));
}

TEST(Times, ComeBackFromTheirColumnAsTheyWere)
{
    for (const char* text : {"00:00:00", "00:00:13", "01:02:03", "23:59:59", "100:00:00"})
        EXPECT_EQ(storedText(RaceTime::stored(QString(text))), text);
    for (const char* text : {"00:00:13:000", "00:00:02:500", "01:59:59:999", "99:59:59:001"})
        EXPECT_EQ(RaceTime::stored(QString(text))->textWithThousandths(), text);
}

TEST(Times, HalfSecondsGoToTheEvenOne)
{
    const struct {
        const char* from;
        const char* to;
    } cases[] = {
        {"00:00:01:500", "00:00:02"},
        {"00:00:02:500", "00:00:02"},
        {"00:00:03:500", "00:00:04"},
        {"00:59:59:500", "01:00:00"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(RaceTime::stored(QString(c.from))->scaled(1, 1).text(), c.to) << c.from;
    EXPECT_EQ(RaceTime::ofSeconds(3605).scaled(110, 100).text(), "01:06:06");
}

TEST(CategorySets, AreReadFromAllTheirForms)
{
    const CategorySet both({"ELITE", "SUB23"});
    for (const char* text : {"'ELITE','SUB23')", "('ELITE','SUB23',)", "'ELITE','SUB23'"})
        EXPECT_EQ(CategorySet::parse(text), both) << text;
    for (const char* text : {"", "()", "TOTES LES CATEGORIES", "no"})
        EXPECT_TRUE(CategorySet::parse(text).isEmpty()) << text;
    EXPECT_EQ(both.text(), "'ELITE','SUB23')");
    EXPECT_EQ(both.textWithin(15), "'ELITE')");
}

TEST(Orderings, NameTheirColumns)
{
    const Ordering ordering = Ordering::parse("voltes,[puntos]DESC,[Sllocs] DESC ,arribada, IRM;");
    EXPECT_EQ(ordering, (Ordering{{{"voltes"}, {"puntos", true}, {"Sllocs", true}, {"arribada"}, {"IRM"}}}));
}

TEST(Names, AreSortedAndSoughtWithoutCaseAndAccents)
{
    EXPECT_EQ(nameKey("GÜELL I MAÑÀ"), nameKey("Güell i Mañà"));
    EXPECT_EQ(nameKey("Gal·la"), nameKey("GALLA"));
    EXPECT_EQ(nameKey("Łukasz Świątek"), nameKey("lukasz swiatek"));
    EXPECT_EQ(nameKey("Đorđe"), nameKey("DORDE"));
    EXPECT_EQ(nameKey("MAS Mª Carme"), nameKey("Mas Maria Carme"));
    EXPECT_EQ(nameKey("O'Brien"), nameKey("O´Brien"));
    const QStringList sorted = {"Àlvarez", "Nuñez", "Nzé", "Ñíguez", "Oliver"};
    for (qsizetype i = 1; i < sorted.size(); ++i)
        EXPECT_LT(nameKey(sorted[i - 1]), nameKey(sorted[i])) << sorted[i].toStdString();
}

TEST(Scales, AreReadFromTheirRecordText)
{
    const PointsScale scale = PointsScale::parse("003100806  99");
    EXPECT_EQ(scale.points, (std::vector<int>{10, 8, 6}));
    EXPECT_EQ(scale.of(4), 0);
    EXPECT_EQ(scale.text(), "003100806");

    const PassList passes{{{"Coll d'Ares", "1ª"}, {"Rocacorba", "FC"}}};
    EXPECT_EQ(PassList::parse(passes.text(PassList::Kind::mountain), PassList::Kind::mountain), passes);
    EXPECT_EQ(passes.text(PassList::Kind::mountain).size(), 2 + 2 * 35);
}

TEST(Dates, OfARaceLieInThisCenturyAndOthersInAny)
{
    EXPECT_EQ(parseDate("1/5/2024"), QDate(2024, 5, 1));
    EXPECT_EQ(parseDate("01-05-24"), QDate(2024, 5, 1));
    EXPECT_EQ(parseDate("30/02/2024"), std::nullopt);
    EXPECT_EQ(parseDate("01/05/202"), std::nullopt);
    EXPECT_EQ(parseForeignDate("1990.05.01"), QDate(1990, 5, 1));
    EXPECT_EQ(parseForeignDate("1/5/27", 2027), QDate(2027, 5, 1));
    EXPECT_EQ(parseForeignDate("1/5/28", 2027), QDate(1928, 5, 1));
}

TEST(RaceFolders, AreNamedByDateAndTitle)
{
    const QString name = raceFolderName(QDate(2024, 5, 1), "Clàssica dels Ports ");
    EXPECT_EQ(name, "24-05-01 Clàssica dels Ports");
    EXPECT_EQ(titleOfRaceFolder(name), "Clàssica dels Ports");
}

TEST(Refusals, TellTheTimesOfAllAlsoWhereTheyAreMany)
{
    Refusals refusals;
    for (int dorsal = 1; dorsal <= 7; ++dorsal) {
        refusals.add(dorsal, QString("%1: disk full").arg(dorsal));
        refusals.addKeyed(QString("02:00:0%1").arg(dorsal));
    }
    EXPECT_EQ(refusals.told().value(3), "… 4 (02:00:04), 5 (02:00:05), 6 (02:00:06)");
}

TEST(Refusals, AreSentencesWhereAdviceFollows)
{
    Refusals refusals;
    refusals.add(7, "7 has left");
    refusals.add(8, "8 is unknown");
    const auto advice = [](int dorsal) { return dorsal == 7 ? QString("Ask him.") : QString(); };
    EXPECT_EQ(refusals.told(advice), (QStringList{"7 has left.", "Ask him.", "8 is unknown"}));
}

}
