#include "printing/race/result_files.h"

#include "support/office.h"

namespace printing {

using racedata::Rider;
using racedata::Status;

/// A winner, who is with him, who is behind, who was lapped, who came too late and who left.
std::vector<Rider> finished()
{
    std::vector<Rider> riders = test::someRiders(6);
    const struct {
        const char* time;
        int laps;
        Status status;
        const char* code;
    } results[] = {{"01:00:00", 0, Status::arrived, ""}, {"01:00:00", 0, Status::arrived, ""},
        {"01:01:05", 0, Status::arrived, ""}, {"00:58:00", 2, Status::arrived, ""},
        {"02:00:00", 0, Status::outsideLimit, "HD"}, {"", 0, Status::withdrawn, ""}};
    for (size_t each = 0; each < riders.size(); ++each) {
        Rider& rider = riders[each];
        rider.dorsal = int(each) + 1;
        rider.llicencia = QString("100%1").arg(each);
        rider.nom = "Pau";
        rider.cognom1 = "Güell ";
        rider.cognom2 = each == 1 ? "" : "Vila";
        rider.categoria = "ELITE";
        rider.nacio = "ESP";
        rider.DNI = "1Z";
        rider.codiUCI = "ESP19950131";
        rider.club = "CC Vila, Ter";
        rider.abrClub = "CCV";
        rider.publicitat = "Pa \"Sec\"";
        rider.federacio = "GI";
        rider.sexe = each == 2 ? "F" : "";
        rider.tempsTotal = results[each].time;
        rider.centesimesTotals = 7;
        rider.voltes = results[each].laps;
        rider.retirat = results[each].status;
        rider.IRM = results[each].code;
        rider.clasificacio = each < 4 ? int(each) + 1 : 999;
        rider.arribada = each < 5 ? int(each) + 1 : 0;
        rider.diferencia = "0";
        rider.puntometro = 1.5;
    }
    return riders;
}

const QString who = "Pau,Güell ,Vila,ELITE,ESP,100%1,1Z,ESP19950131,\"CC Vila, Ter\",CCV,\"Pa \"\"Sec\"\"\",GI,";

TEST(ResultFiles, OthersReadThemByPosition)
{
    const std::vector<Rider> riders = preparaExportacioUCI(finished());
    EXPECT_EQ(exportaClassificacioExcel(riders),
        QStringList({"Copa,Exequo,Clas,Dorsal,Nombre,1er apellido,2º Apellido,Categoria,Nación,Licencia,DNI,codigo "
                     "UCI,Club,AbrClub,Publicidad,Federación,Vueltas,Tiempo,Centesimas,Diferencia,Puntometro,Llegada",
            ",,1,1," + who.arg(0) + "0,01:00:00,7,0,\"1,5\",1",
            ",,2,2," + QString(who.arg(1)).replace(",Vila,", ",,") + "0,01:00:00,7,,\"1,5\",2",
            ",,3,3," + who.arg(2) + "0,01:01:05,7,1:05,\"1,5\",3", ",,4,4," + who.arg(3) + "2,00:58:00,7,,\"1,5\",4",
            ",,999,5," + who.arg(4) + ",HD,,,,", ",,999,6," + who.arg(5) + ",DNF,,,,"}));

    const QStringList formatted = exportaClassificacioExcelFormat(riders);
    EXPECT_EQ(formatted.first(),
        "Clas,Dorsal,Nombre,1er apellido,Categoria,Nación,Licencia,DNI,Publicidad,Vueltas,Tiempo,Centesimas,"
        "Diferencia,Federación");
    EXPECT_EQ(formatted[1], "1,1,Pau,Güell ,ELITE,ESP,1000,1Z,\"Pa \"\"Sec\"\"\",0,01:00:00,7,,GI");
    EXPECT_EQ(formatted[6], "999,6,Pau,Güell ,ELITE,ESP,1005,1Z,\"Pa \"\"Sec\"\"\",,DNF,,,GI");

    const QString team = ",\"Pa \"\"Sec\"\"\",";
    EXPECT_EQ(exportaOrdreUCI(riders),
        QStringList({"1,1,1000,Güell Vila,Pau,ESP,ELITE" + team + "01:00:00",
            "2,2,1001,Güell,Pau,ESP,ELITE" + team + "01:00:00", "3,3,1002,Güell Vila,Pau,ESP,ELITE" + team + "01:01:05",
            "4,4,1003,Güell Vila,Pau,ESP,ELITE" + team + "2-Vts", "--,5,1004,Güell  Vila,Pau,ESP,ELITE" + team + "HD,",
            "--,6,1005,Güell  Vila,Pau,ESP,ELITE" + team + "DNF,"}));
    EXPECT_EQ(exportaClassificacioUCI(riders),
        QStringList({"1,1,1000,Güell Vila,Pau,ESP" + team + "M,Final,,01:00:00,, 1 ",
            "2,2,1001,Güell,Pau,ESP" + team + "M,Final,,01:00:00,, 2 ",
            "3,3,1002,Güell Vila,Pau,ESP" + team + "W,Final,,01:01:05,, 3 ",
            "4,4,1003,Güell Vila,Pau,ESP" + team + "M,Final,,2,LAP, 4 ",
            "--,5,1004,Güell  Vila,Pau,ESP" + team + "M,Final,,,HD,",
            "--,6,1005,Güell  Vila,Pau,ESP" + team + "M,Final,,,DNF,"}));
}

TEST(ResultFiles, WhoWasMovedToAWomensCategoryIsAWomanUntilSheLeavesIt)
{
    std::vector<Rider> riders = finished();
    for (const char* enteredAs : {"", "M"})
        for (const auto& [category, gender] : {std::pair("F-ELI", ",W,"), std::pair("ELITE", ",M,")}) {
            riders[0].sexe = enteredAs;
            riders[0].categoria = category;
            EXPECT_TRUE(exportaClassificacioUCI(preparaExportacioUCI(riders)).first().contains(gender))
                << category << enteredAs;
        }
}

TEST(ResultFiles, RidersWhoShareABibByMistakeHaveTheirOwnPlaces)
{
    std::vector<Rider> riders = finished();
    riders[1].dorsal = riders[0].dorsal;
    riders = preparaExportacioUCI(riders);
    for (const QStringList& lines : {exportaOrdreUCI(riders), exportaClassificacioUCI(riders)}) {
        QString places;
        for (const QString& line : lines)
            places += line.section(u',', 0, 0) + u' ';
        EXPECT_EQ(places, "1 2 3 4 -- -- ");
    }
}

TEST(ResultFiles, WhoHasNoPlaceStandsBehindTheLapped)
{
    std::vector<Rider> riders = finished();
    riders[0].IRM = "DNS";
    riders[0].retirat = Status::notArrived;
    riders[0].tempsTotal = "";
    riders[2].IRM = "DNS"; // and came after all, too late
    riders[2].retirat = Status::outsideLimit;
    std::swap(riders[3], riders[4]);
    std::swap(riders[2], riders[4]); // the limit was over for 5, who is on the leader's lap, before 3
    riders = preparaExportacioUCI(riders);
    putUnplacedLast(riders);
    QStringList order;
    for (const Rider& rider : riders)
        order << QString::number(rider.dorsal) + rider.IRM;
    EXPECT_EQ(order.join(u' '), "2 4 5HD 3 6DNF 1DNS");
}

TEST(ResultFiles, PlainListsKeepToWhoTheyAreFor)
{
    EXPECT_EQ(exportaClassificacioCSV(finished()),
        QStringList({"1,01:00:00,0", "2,01:00:00,0", "3,01:01:05,0", "4,00:58:00,2"}));
    const QStringList starters = exportaOrdreSortida(finished());
    EXPECT_EQ(starters.size(), 5) << "all but who has withdrawn";
    EXPECT_EQ(starters.first(), "1,1Z,1000,Pau,Güell ,ELITE,01:00:00");
}

TEST(ResultFiles, InACategoryThatWasLappedTheLapsAreThoseBehindItsWinner)
{
    std::vector<Rider> riders = finished();
    for (Rider& rider : riders)
        ++rider.voltes;
    riders = preparaExportacioUCI(riders);
    EXPECT_EQ(
        exportaClassificacioExcelFormat(riders), exportaClassificacioExcelFormat(preparaExportacioUCI(finished())));
    EXPECT_EQ(exportaClassificacioUCI(riders), exportaClassificacioUCI(preparaExportacioUCI(finished())));
    EXPECT_EQ(exportaClassificacioCSV(riders).back(), "4,00:58:00,2");
}

TEST(ResultFiles, WithoutALeaderGapsAreWholeTimes)
{
    std::vector<Rider> riders = finished();
    std::swap(riders[0], riders[5]);
    EXPECT_EQ(exportaClassificacioExcelFormat(riders)[3].split(u',').at(12), "1:01:05");
}

}
