#include "platform/files.h"
#include "platform/paths.h"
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

std::vector<size_t> linesOn(const std::vector<Page>& pages)
{
    std::vector<size_t> counts;
    for (const Page& page : pages)
        counts.push_back(page.size());
    return counts;
}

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
        // The page number is a line too.
        {numbered(51), 50, PrintForm::numbered, {52}},
        {numbered(52), 50, PrintForm::numbered, {52, 2}},
        {numbered(103), 50, PrintForm::numbered, {52, 53}},
        {numbered(104), 50, PrintForm::numbered, {52, 53, 2}},
        {broken, 50, PrintForm::numbered, {11, 52, 10}},
        {{}, 50, PrintForm::numbered, {1}},
    };
    for (const auto& c : cases)
        EXPECT_EQ(linesOn(pagesOf(c.lines, {}, smallType(c.perPage), 0, c.form)), c.counts) << c.lines.size();
}

TEST(Pages, AreCountedAsTheyAreBroken)
{
    const auto pages = pagesOf({"Acta", "/", "Classificació"}, {}, smallType(50), 0, PrintForm::numbered);
    ASSERT_EQ(pages.size(), 2);
    EXPECT_EQ(pages[0].back().text, "Pagina 1 de 2");
    EXPECT_EQ(pages[1].back().text, "Pagina 2 de 2");
}

TEST(Pages, HeadingsAreToldByThePrintedTitles)
{
    const auto words = titles({"0Dor", "ACursa social", "2Cursa", "2Categoria de la cursa", "3Llista : "});
    const struct {
        const char* line;
        const char* printed;
        int larger;
        int largerInPlain;
    } cases[] = {
        {"Categoria : Elite", "Categoria : Elite", 2, 2},
        {"  Categoria : Elite", "Categoria : Elite", 2, 0},
        {"Curs", "Curs", 0, 0}, // the first title that fits is no heading
        {"Cursa", "Cursa", 0, 2},
        {".Resultats", "Resultats", 1, 0},
        {"Llista : dia", "Llista : dia", 3, 3},
        {"/ 12", "/ 12", 0, 0},
        {"  1  12 Vidal Roca, Oriol", "  1  12 Vidal Roca, Oriol", 0, 0},
    };
    const PrintSettings settings = smallType(50);
    for (const auto& c : cases) {
        const auto full = pagesOf({c.line}, words, settings, 0, PrintForm::numbered);
        EXPECT_EQ(full[0][0].text, c.printed);
        EXPECT_EQ(full[0][0].size, settings.fontSize + c.larger) << c.line;
        EXPECT_NEAR(full[0][0].corner.x(), 6 + 7 * 0.6 * 25.4 / 72 * QString(c.line).indexOf(c.printed), 0.01);
        const auto plain = pagesOf({c.line}, words, settings, 0, PrintForm::plain);
        EXPECT_EQ(plain[0][0].text, c.line);
        EXPECT_EQ(plain[0][0].size, settings.fontSize + c.largerInPlain) << c.line;
    }
}

TEST(Pages, NothingLeavesTheSheet)
{
    QStringList lines;
    for (int line = 0; line < 300; ++line)
        lines.append(QString::number(line).leftJustified(line % 50 == 49 ? 400 : 130, u'x'));
    for (const bool landscape : {false, true}) {
        PrintSettings settings{.fontSize = 12, .linesPerPage = 70, .landscape = landscape, .footer = 1};
        const QRectF room(
            QPointF(5, 25), QPointF(sheetSize(landscape).width() - 4.9, sheetSize(landscape).height() - 15.9));
        QString printed;
        for (const Page& page : pagesOf(lines, {}, settings, 12, PrintForm::numbered))
            for (const PrintedLine& line : page) {
                if (line.heading)
                    continue;
                const double point = 25.4 / 72;
                const QSizeF size(double(line.text.size()) * 0.6 * line.size * point, line.size * 1.13 * point);
                EXPECT_TRUE(room.contains(QRectF(line.corner, size))) << line.text.toStdString();
                printed += line.text;
            }
        EXPECT_EQ(printed, lines.join(QString()));
    }
}

TEST(Pages, PicturesKeepTheirSizeUnlessItIsTooLarge)
{
    const QSizeF usual(170, 10);
    EXPECT_EQ(pictureArea(PagePlace::footer, usual, false), QRectF(QPointF(26, 281), usual));
    EXPECT_EQ(pictureArea(PagePlace::footer, usual, true), QRectF(QPointF(26, 194), usual));
    EXPECT_EQ(pictureArea(PagePlace::header, {530, 43}, false).width(), 179);
}

}
