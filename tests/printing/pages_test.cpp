#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "printing/pages.h"

#include <gtest/gtest.h>

namespace printing {

namespace {

common::PrintTitles titles(const QStringList& entries)
{
    QStringList lines;
    for (const QString& entry : entries)
        lines.append(QString("%1,\"%2\"").arg(lines.size() + 1).arg(entry));
    platform::makeFolder("C:\\titols");
    platform::writeLines("C:\\titols\\impresion General cursa.txt", lines);
    return common::PrintTitles::read("C:\\titols\\");
}

QStringList numbered(int count)
{
    QStringList lines;
    for (int line = 1; line <= count; ++line)
        lines.append(QString::number(line));
    return lines;
}

PrintSettings smallType(int linesPerPage)
{
    return {.fontSize = 7, .linesPerPage = linesPerPage, .header = noPicture};
}

Listing listing(const QStringList& lines, const common::PrintTitles& words = {}, const Preset& preset = {})
{
    return {{"Clàssica", "19/04/26", {}, words}, "General", {}, lines, {preset}};
}

std::vector<size_t> linesOn(const std::vector<Page>& pages)
{
    std::vector<size_t> counts;
    for (const Page& page : pages)
        counts.push_back(page.lines.size());
    return counts;
}

}

TEST(Pages, ANoteUnderAListIsNoWiderThanTheList)
{
    Listing list = listing({"1 Roca,Marc", "2 Vidal,Oriol"});
    addNote(list, "Sense lloc a la categoria: SENIO");
    EXPECT_EQ(list.lines.mid(2), QStringList({"", "Sense lloc a", "la categoria:", "SENIO"}));
}

TEST(Pages, EndWhereTheirLinesOrTheReportSaySo)
{
    QStringList broken = numbered(10) + QStringList("/") + numbered(60) + QStringList("/");
    const struct {
        QStringList lines;
        int perPage;
        PrintForm form;
        std::vector<size_t> counts;
    } cases[] = {
        {numbered(51), 50, PrintForm::plain, {49, 2}},
        {numbered(100), 50, PrintForm::plain, {49, 50, 1}},
        {broken, 56, PrintForm::plain, {10, 55, 5}},
        {numbered(49) + QStringList{"", " ", "/", "1"}, 50, PrintForm::plain, {49, 1}},
        {numbered(51), 50, PrintForm::numbered, {51}},
        {numbered(52), 50, PrintForm::numbered, {51, 1}},
        {numbered(103), 50, PrintForm::numbered, {51, 52}},
        {numbered(104), 50, PrintForm::numbered, {51, 52, 1}},
        {broken, 50, PrintForm::numbered, {10, 51, 9}},
        {{}, 50, PrintForm::numbered, {0}},
    };
    for (const auto& c : cases)
        EXPECT_EQ(linesOn(pagesOf(listing(c.lines, {}, {.form = c.form}), smallType(c.perPage))), c.counts)
            << c.lines.size();
}

TEST(Pages, AreCountedAsTheyAreBroken)
{
    const auto pages = pagesOf(listing({"Acta", "/", "Classificació"}), smallType(50));
    ASSERT_EQ(pages.size(), 2);
    EXPECT_EQ(pages[0].head.number, "Pagina 1 de 2");
    EXPECT_EQ(pages[1].head.number, "Pagina 2 de 2");
    EXPECT_EQ(pages[1].head.details, QStringList({"19/04/26", "General"}));
}

TEST(Pages, AListTooWideToBeReadUprightBelongsAcross)
{
    EXPECT_FALSE(belongsAcross(listing({QString(120, u'x')}), {.fontSize = 9}));
    EXPECT_TRUE(belongsAcross(listing({QString(150, u'x')}), {.fontSize = 9}));
    EXPECT_FALSE(belongsAcross(listing({QString(40, u'x')}), {.fontSize = 5})) << "small because somebody wants it so";
}

TEST(Pages, HeadingsAreToldByThePrintedTitlesAndColumnTitlesByTheirRule)
{
    using Style = PrintedLine::Style;
    const auto words = titles({"0Dor", "ACursa social", "2Cursa", "2Categoria de la cursa", "3Llista : "});
    const struct {
        const char* line;
        const char* printed;
        Style style;
        double size;
    } cases[] = {
        {"  Categoria     : Elite", "Categoria : Elite", Style::heading, 18},
        {" Curs", " Curs", Style::row, 7}, // the first title that fits is no heading
        {".Resultats", "Resultats", Style::heading, 13}, {"Llista : dia", "Llista : dia", Style::heading, 13},
        {" Categoria - Elite", "Categoria - Elite", Style::heading, 13}, {" ---------", " ---------", Style::rule, 7},
        {" Categoria  Dorsals grocs", "Categoria Dorsals grocs", Style::heading, 13},
        {" Cls Dor", " Cls Dor", Style::columnTitles, 7}, {" ---- ¦ ----", " ---- ¦ ----", Style::rule, 7},
        {" / 12", " / 12", Style::row, 7}, {"  1  12 Vidal Roca, Oriol", "  1  12 Vidal Roca, Oriol", Style::row, 7},
        {"  2  14 Pons, Marc", "  2  14 Pons, Marc", Style::row, 7}, // the last one of its team
        {" ---------", " ---------", Style::rule, 7},
        {"                    -----", "                    -----", Style::rule, 7}, // under a sum
    };
    QStringList lines;
    for (const auto& c : cases)
        lines.append(c.line);
    const Page page = pagesOf(listing(lines, words), smallType(50)).front();
    ASSERT_EQ(page.lines.size(), std::size(cases));
    for (size_t i = 0; i < std::size(cases); ++i) {
        SCOPED_TRACE(cases[i].line);
        EXPECT_EQ(page.lines[i].text, cases[i].printed);
        EXPECT_EQ(page.lines[i].style, cases[i].style);
        EXPECT_EQ(page.lines[i].size, cases[i].size);
    }
    EXPECT_EQ(page.lines[5].area.left(), page.head.area.left());
    EXPECT_LT(page.lines[1].area.left(), page.margin) << "its first blank hangs outside";
    EXPECT_LT(page.lines.back().area.width(), 10);
}

TEST(Pages, OfTwoReportsBesideEachOtherNoRuleIsDrawnThroughBoth)
{
    const QStringList lines = {" Elite      ¦ Equips", " ---------- ¦", " Cls Dor    ¦ Cls Equip",
        " ---------- ¦ ----------", "   1  12    ¦ Femines", " Cadet      ¦ ----------"};
    const Page page = pagesOf(listing(lines), smallType(50)).front();
    for (const PrintedLine& line : page.lines)
        EXPECT_EQ(line.style, PrintedLine::Style::row) << line.text.toStdString();
}

TEST(Pages, AGroupStandsWithItsFirstRidersAndGoesOnUnderItsNameAndTitles)
{
    const QStringList group = {"Categoria : Elite", " ------", "", " Cls Dor", " -------"};
    const struct {
        int before; // lines above the group
        int riders;
        std::vector<QString> firstLines; // of the pages
    } cases[] = {
        {10, 8, {"1"}},
        {10, 16, {"1", "Categoria : Elite"}},
        {20, 9, {"1", "Categoria : Elite"}},
        {24, 3, {"1", "Categoria : Elite"}},
        {27, 40, {"1", "Categoria : Elite", "Categoria : Elite"}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.before);
        const auto pages = pagesOf(
            listing(numbered(c.before) + QStringList(QString()) + group + numbered(c.riders), titles({"2Categoria"})),
            smallType(30));
        std::vector<QString> firstLines;
        for (const Page& page : pages)
            firstLines.push_back(page.lines.front().text);
        EXPECT_EQ(firstLines, c.firstLines);
        EXPECT_EQ(pages.back().lines.back().text, QString::number(c.riders));
        EXPECT_EQ(pages.back().lines.end()[-2].text, QString::number(c.riders - 1)) << "the last one is not alone";
    }
    const auto podium = pagesOf(
        listing(numbered(23) + QStringList(QString()) + group + numbered(3), titles({"2Categoria"})), smallType(30));
    EXPECT_EQ(podium.back().lines.size(), 8) << "a page that ends behind the first of three";
    // The count of the riders stands below the last ones.
    const auto counted = pagesOf(
        listing(group + numbered(25) + QStringList{"", " Classificats : 25", "/", " Prova 2"}, titles({"2Categoria"})),
        smallType(30));
    EXPECT_EQ(linesOn(counted), std::vector<size_t>({28, 7, 1}));
    // A line that is no heading, but stands alone above the titles, stays with them too.
    const QStringList event = {"", " Prova 2", "", " Cls Dor", " -------", " 1 12", " 2 14"};
    EXPECT_EQ(pagesOf(listing(numbered(26) + event), smallType(30)).back().lines.front().text, " Prova 2");
    // Where there are no column titles, the name of the group is repeated.
    for (const char* rule : {" -----", " ====="}) {
        const auto pages = pagesOf(listing(QStringList{" Riudecols", rule} + numbered(40)), smallType(30));
        EXPECT_EQ(pages.back().lines.front().text, " Riudecols");
        EXPECT_EQ(pages.back().lines.size(), 13);
    }
}

TEST(Pages, AnEventOfATrackMeetingGoesOnUnderItsName)
{
    QStringList words;
    words.resize(int(common::Title::trackEvent));
    words[int(common::Title::event) - 1] = words.back() = "2Prova";
    const struct {
        const char* what;
        QStringList above;
        const char* secondPage;
    } cases[] = {
        {"results", {" Prova : Reunió", "", " Prova Òmnium", "", " Cls Dor", " -------"}, " Prova Òmnium"},
        {"entries", {" Inscripció", "", " Prova Òmnium", ""}, " Prova Òmnium"},
        {"what else stands above a table", {" Clàssica - JUNIORS", "", " Cls Dor", " -------"}, " Cls Dor"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(pagesOf(listing(c.above + numbered(40), titles(words)), smallType(30)).back().lines.front().text,
            c.secondPage)
            << c.what;
}

TEST(Pages, NeitherAHeadingNorATotalStandsApartFromItsTable)
{
    const QStringList riders = {" Cls Dor", " -------"}, teams = {" Equips", " -------"};
    const struct {
        const char* what;
        QStringList lines;
        const char* secondPage;
    } cases[] = {
        {"no blank line parts two tables", riders + numbered(28) + teams + numbered(3), "Equips"},
        {"no team is listed", numbered(29) + QStringList("") + teams + QStringList{"", " Locals", " -------", "1"},
            "Equips"},
        {"the total stands two lines below", riders + numbered(27) + QStringList{"", "", " Total : 12 €"}, " Cls Dor"},
    };
    for (const auto& c : cases) {
        const auto pages = pagesOf(listing(c.lines, titles({"2Equips", "2Locals"})), smallType(30));
        ASSERT_EQ(pages.size(), 2) << c.what;
        EXPECT_EQ(pages.back().lines.front().text, c.secondPage) << c.what;
    }
}

TEST(Pages, RowsBetweenTwoRulesStayTogetherUnlessTheyFillMoreThanAPage)
{
    const QString rule = " -------------";
    const struct {
        int size; // of each group
        std::vector<size_t> counts;
    } cases[] = {{4, {27, 32, 9}}, {5, {26, 32, 8}}, {40, {31, 32, 25}}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.size);
        QStringList lines = {" Ord Dor", rule};
        for (int rider = 1; rider <= std::max(50, 2 * c.size); ++rider) {
            lines.append(QString::number(rider));
            if (rider % c.size == 0)
                lines.append(rule);
        }
        EXPECT_EQ(linesOn(pagesOf(listing(lines), smallType(30))), c.counts);
    }
}

TEST(Pages, WhoSignsTheOfficialReportDoesSoBelowTheCommissaires)
{
    QStringList words;
    words.resize(int(common::Title::incidents));
    words[int(common::Title::commissaires) - 1] = "2Comissaris";
    words[int(common::Title::incidents) - 1] = "2Incidències";
    const QStringList commissaires = {" Comissaris", "", " Sr. Roca", "", "", " El president"};
    const struct {
        int riders;
        int incidents;
        std::vector<size_t> counts;
    } cases[] = {{10, 3, {22}}, {25, 3, {26, 11}}, {10, 26, {31, 14}}};
    for (const auto& c : cases)
        EXPECT_EQ(linesOn(pagesOf(listing(numbered(c.riders) + QStringList{"", " Incidències", ""}
                                          + QStringList(c.incidents, " Caiguda") + commissaires,
                                      titles(words)),
                      smallType(30))),
            c.counts)
            << c.riders << ' ' << c.incidents;
}

TEST(Pages, TheFirstRowsOfASquaredSheetAreNoTitles)
{
    const QString rule = " -----------";
    QStringList lines;
    for (int row = 1; row <= 30; ++row)
        lines << rule << QString(" | %1 | %2 |").arg(2 * row - 1).arg(2 * row);
    const auto pages = pagesOf(listing(lines + QStringList(rule)), smallType(30));
    for (size_t page = 1; page < pages.size(); ++page)
        for (const auto& line : pages[page].lines)
            EXPECT_NE(line.text, " | 1 | 2 |");
}

TEST(Pages, NothingLeavesTheSheet)
{
    QStringList lines;
    for (int line = 0; line < 300; ++line)
        lines.append(QString::number(line).leftJustified(line % 50 == 49 ? 400 : 130, u'x'));
    for (const bool landscape : {false, true}) {
        PrintSettings settings{.fontSize = 12, .linesPerPage = 70, .landscape = landscape, .footer = 1};
        const QRectF room(
            QPointF(11.9, 33), QPointF(sheetSize(landscape).width() - 11.9, sheetSize(landscape).height() - 17));
        QString printed;
        for (const Page& page : pagesOf(listing(lines, {}, {.leftMargin = 12}), settings))
            for (const PrintedLine& line : page.lines) {
                const double type = line.size * 25.4 / 72;
                const QSizeF size(double(line.text.size()) * 0.6 * type, line.area.height());
                EXPECT_TRUE(room.contains(QRectF(line.area.topLeft(), size))) << line.text.toStdString();
                EXPECT_GE(line.area.height(), type) << "rows do not run into each other";
                printed += line.text.trimmed();
            }
        EXPECT_EQ(printed, lines.join(QString()));
    }
}

TEST(Pages, AcrossTheSheetEverythingIsAsWideAsTheRowsButNeverLessThanUpright)
{
    const struct {
        int letters;
        double margin;
    } cases[] = {{10, 55.5}, {110, (297 - 110 * characterWidth * 10 * millimetresInPoint) / 2}, {200, 12}};
    for (const auto& c : cases) {
        const PrintSettings settings{.fontSize = 10, .landscape = true};
        const Page page = pagesOf(listing({QString(c.letters, u'x')}), settings).front();
        EXPECT_NEAR(page.margin, c.margin, 0.01) << c.letters;
        EXPECT_NEAR(page.head.area.width(), 297 - 2 * c.margin, 0.01) << c.letters;
    }
}

TEST(Pages, NothingIsPrintedOfTablesAtTheEndThatListNobody)
{
    const common::PrintTitles words = titles({"2Equips", "2Fora de control"});
    const QStringList riders = numbered(10) + QStringList("");
    const QStringList late = {" Fora de control", " -------", ""}, teams = {" Equips       Punts", " -------", ""};
    const struct {
        QStringList lines;
        std::vector<size_t> counts;
    } cases[] = {
        {riders + late + teams, {10}},
        {riders + QStringList{"/", ""} + teams, {10}},
        {riders + QStringList{"/", " Equips", ""}, {10}},
        {riders + QStringList{"/", " Equips : 12", " Vallverd"}, {10, 2}},
        {riders + teams + QStringList("1 Vallverd 12"), {15}},
        {riders + QStringList{" Total : 12 €", " -------"}, {13}},
        {teams, {2}},
    };
    for (const auto& c : cases)
        EXPECT_EQ(linesOn(pagesOf(listing(c.lines, words), smallType(50))), c.counts)
            << c.lines.join("|").toStdString();
}

TEST(Pages, PicturesReachFromMarginToMarginUnlessTheyGetTooHigh)
{
    const QRectF banner = pictureArea(PagePlace::header, {2008, 165}, false, 12);
    EXPECT_EQ(banner.left(), 12);
    EXPECT_EQ(banner.right(), 198);
    EXPECT_DOUBLE_EQ(pictureArea(PagePlace::header, {2008, 165}, true, 12).right(), 285);
    EXPECT_EQ(pictureArea(PagePlace::footer, {100, 100}, true, 12), QRectF(12, 193, 11, 11));
}

}
