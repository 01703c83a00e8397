#include "tools/ui/spreadsheet/frm_excel.h"

#include "common/office/workbook_order.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "support/desk/clerk.h"
#include "support/desk/desktop.h"
#include "support/office.h"
#include "support/reading/readers.h"
#include "tools/texts.h"

namespace tools {

using Cells = std::vector<std::pair<const char*, const char*>>;

namespace {

const QString source = "C:\\Brunvel\\impresion\\source.txt";
const QString target = "C:\\Brunvel\\copias\\Valls, Alcover.XLSX";
const QString copy = "C:\\Brunvel\\copias\\copy.csv";

/// "1,2,3" and so on: each field tells where it came from.
QString numbered(int fields)
{
    QStringList line;
    for (int field = 1; field <= fields; ++field)
        line.append(QString::number(field));
    return line.join(u',');
}

}

class Workbooks : public test::Office {
protected:
    bool order(const QString& mode, const QStringList& lines, int laps = 0)
    {
        platform::removeFile(target);
        common::WorkbookOrder order{source, copy, target, "1", laps, mode, "12,5"};
        order.writeSource(lines);
        handOff().write(order);
        return frmExcel(installation().folders());
    }
    void expectCells(const QString& path, const Cells& expected) const
    {
        const auto cells = test::cellsOfWorkbook(path);
        for (const auto& [cell, content] : expected)
            EXPECT_EQ(cells.value(cell), content) << cell;
        EXPECT_EQ(desktop_.opened.value(desktop_.opened.size() - 1), platform::realPath(path));
    }
    common::WorkbookHandOff handOff() const { return common::WorkbookHandOff(installation().folders().programa); }

    test::Clerk clerk_;
    test::Desktop desktop_;
};

TEST_F(Workbooks, EachModeLaysOutItsSource)
{
    const struct {
        const char* mode;
        bool asks;
        QStringList lines;
        Cells cells;
    } cases[] = {
        {"EXCEL_UCI", true, {"1,12,10012345678,=1+1,Núria,007,ESP,\"EL PEDAL\" CC,W,3,2.5,,, 7, 0, 00:05:00"},
            {{"B1", "'Dorsal' bold 12 center"}, {"B2", "12 bold 12 center"}, {"C2", "'10012345678'"}, {"D2", "'=1+1'"},
                {"E2", "'Núria'"}, {"F2", "'007' center"}, {"H2", "'\"EL PEDAL\" CC'"}, {"K2", "2.5 center"},
                {"N2", "7 center"}, {"P1", "'Dif-Sortida' center"}, {"P2", "'00:05:00' center"}, {"H", "17"}}},
        {"EXCEL_UCI-2", true, {numbered(9)}, {{"sheet", "StartList"}, {"C2", "'3'"}, {"H2", "8"}, {"I2", ""}}},
        {"EXCELClas_Orden_UCI", true, {"--,4,5,\"Puig, Roca\",,,,,01:02:03"},
            {{"I1", "'Tiempo'"}, {"A2", "'--'"}, {"D2", "'Puig, Roca'"}, {"I2", "'01:02:03'"}}},
        {"EXCELClas_Format_UCI", true, {"1,2,3,,Świątek", numbered(13)},
            {{"sheet", "Results"}, {"E2", "'Świątek'"}, {"K3", "'11' center"}, {"M3", "13 center"}}},
        {"Clasificacion", true, {"Copa,Exequo", numbered(22)},
            {{"A1", "'Copa' center D9D9D9"}, {"V1", "center D9D9D9"}, {"D2", "4 center"}, {"K2", "'11' left"},
                {"R2", "'18' center"}}},
        {"Clasificacion", true, {" Copa", " Curses : 3", " Data", "Retirat,Copa", numbered(19), "Retirat,Copa"},
            {{"A1", "'Copa' bold 12 left"}, {"B4", "'Copa' center D9D9D9"}, {"M5", "'13'"},
                {"B6", "'Copa' center D9D9D9"}}},
        {"Clasificacion1", true, {"Clas\tDorsal", numbered(14)},
            {{"B1", "'Dorsal' center D9D9D9"}, {"H2", "'8'"}, {"K2", "'11' center"}, {"M2", "13 left"}}},
        {"Clasificacion1", true, {"Clas,Dorsal", "\"112,5\",\"1,2,3\",\",5\""},
            {{"A2", "112.5 center"}, {"B2", "'1,2,3' center"}, {"C2", "',5'"}}},
        {"Inscripcion_2", true, {numbered(38), numbered(38)},
            {{"AG1", "'33' BFBFBF"}, {"AH1", "'34'"}, {"D2", "'4'"}, {"AA2", "'27'"}, {"AF2", "32"}}},
        {"Inscripcion_3", true, {numbered(39), numbered(39)},
            {{"A1", "'4' bold center D9D9D9"}, {"G2", "'10' center"}, {"H2", "'12' center"}, {"I2", "15"},
                {"J2", "22 center"}, {"K2", "29 center"}, {"N2", "36 center"}, {"Q2", "39"}}},
        {"Inscripcion1", true, {"a,b", "1,01/02/2003"}, {{"B1", "'b' C0C0C0"}, {"A2", "'1'"}}},
        {"Inscripcion", false, {"1\t2"}, {{"B1", "'2'"}}},
        {"CRI", false, {"   1,  12,Puig.Anna   ,00:41:07,045"},
            {{"A1", "'1'"}, {"C1", "'Puig.Anna'"}, {"E1", "'045'"}}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.mode);
        if (c.asks)
            clerk_.chooses(text::saveAsWorkbook, platform::realPath(target));
        EXPECT_TRUE(order(c.mode, c.lines));
        expectCells(target, c.cells);
    }
    order("EXCEL_Colombia", {"Bib,Title", numbered(73)});
    expectCells("C:\\Brunvel\\copias\\Inscripciones_Colombiana.xlsx",
        {{"A1", "'Bib'"}, {"A2", "1"}, {"P2", "'16'"}, {"T2", "'20'"}, {"BH2", "'60'"}, {"BU2", "'73'"}});

    clerk_.chooses(text::saveAsWorkbook, platform::realPath(target));
    order("EXCEL_Colombia", {"Dorsal"});
    expectCells(target, {{"A1", "'Dorsal'"}});
    EXPECT_EQ(test::cellsOfWorkbook("C:\\Brunvel\\copias\\Inscripciones_Colombiana.xlsx").value("A1"), "'Bib'");
}

TEST_F(Workbooks, TheRankingIsSavedTwiceAndTheStartOrderOnlyAsText)
{
    clerk_.chooses(text::saveAsWorkbook, platform::realPath(target).chopped(5));
    clerk_.chooses(text::saveAsSeparatedText, platform::realPath(copy));
    order("EXCELClas_TORV", {"7,1,3,25:03:10,Júnior,Júnior,0,I,0", "8,2,3,01:00:00", "9,3,0,99:99:99"});
    expectCells(target, {{"D2", "1 day, 1:03:10 center [h]:mm:ss;@"}, {"G2", "0"}, {"I1", "'GENERAL' D9D9D9"}});
    EXPECT_EQ(platform::readLines(copy)->mid(1),
        (QStringList{"7,1,3,25:03:10,Júnior,Júnior,0,I,0", "8,2,3,1:00:00,,,,,", "9,3,0,99:99:99,,,,,"}));

    clerk_.chooses(text::saveAsWorkbook, platform::realPath(target));
    clerk_.chooses(text::saveAsSeparatedText, platform::realPath(copy));
    order("EXCEL_TORV", {"7,12345678,Anna"});
    expectCells(target, {{"N1", "'SELECCION' center D9D9D9"}, {"B2", "'12345678'"}});

    clerk_.chooses(text::saveAsSeparatedText, platform::realPath(copy));
    order("EXCELOrdre", {"1\t0012,34,Anna,Puig,SUB,01:02:03"});
    EXPECT_EQ(platform::readLines(copy), QStringList{"1,0012,34,Anna,Puig,SUB,01:02:03"});
    EXPECT_FALSE(platform::exists(target));
}

TEST_F(Workbooks, TheLapTableHasEveryRiderAndEveryLap)
{
    const QString rider = "  12,Puig Roca-Anna  ,0012   ,CC Ter ,SUB  , 3,   1,   1,01:04:03:000,-,00:21:10,";
    const QString second = "   7,Soler-Marta  ,0013   ,CC Vila ,SUB  , 3,   2,   2,01:04:33:250,-,00:21:20,";
    order("Voltes", {"Elit, dones", rider, rider + QString("00:21:45,").repeated(159), second}, 60);
    expectCells(target,
        {{"A1", "'Elit, dones' bold 12 left"}, {"I1", "'12,5 Kms' bold 12 left"}, {"C3", "'0012'"},
            {"FN2", "'Vuelta 160' bold center D9D9D9"}, {"FN4", "'00:21:45' center"}, {"FO2", ""}, {"J3", "'-' center"},
            {"J5", "'00:00:30:250' center"}});

    clerk_.answers(text::listRiderCodes, platform::Answer::cancel);
    order("Voltes", {"Elit", rider}, 1);
    expectCells(
        target, {{"C3", "'CC Ter'"}, {"E2", "'Clas' bold center D9D9D9"}, {"G3", "'01:04:03:000' center"}, {"I3", ""}});
}

TEST_F(Workbooks, WhatFailsOrIsCancelledMakesNothingAndHoldsUpNoOtherOrder)
{
    EXPECT_THROW(frmExcel(installation().folders()), platform::Failure);
    EXPECT_THROW(order("voltes", {"1"}), platform::Failure);
    EXPECT_FALSE(handOff().isUnread());

    struct Canceller : test::Clerk {
        std::optional<QString> choose(QWidget*, const platform::FileQuestion& question) override
        {
            EXPECT_EQ(platform::joined(question.folder, question.name), target);
            return {};
        }
    } canceller;
    EXPECT_FALSE(order("EXCEL_TORV", {"1"}));
    EXPECT_EQ(platform::fileNames(installation().folders().copies), QStringList());
    EXPECT_EQ(desktop_.opened, QStringList());
}

}
