#include "challenge/sheets/season_reports.h"
#include "challenge/sheets/team_sheets.h"
#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "support/office.h"
#include "support/series/small_series.h"

namespace challenge {

using platform::joined;

using SheetsOfTheSeason = test::Office;

TEST(TeamSheet, AddsTheScorersOfRacesWithEnoughOfThemInBothFormsOfTheFile)
{
    const TeamScorers scorers{
        {{"Cursa 1", "Vidal,Oriol,ELITE,1,\"Vic, CC\",Taller,\"12,5\"", "Roca,Marc,SUB23,2,Olot,Taller,9,0",
             "Mas,Pau,ELITE,3,\"Vic, CC\",Taller,7,5"},
            {},
            {"Cursa 3", "Mas,Pau,ELITE,3,\"Vic, CC\",Taller,30,0", "Punts addicionals,,,,\"Vic, CC\",Taller,\"4,0\""}},
        2};
    const Standings standings;
    StandingsPaper paper{standings};
    paper.language = platform::Language::spanish;
    const QStringList points = estadisticaEquip(scorers, "Vic, CC", "Vic, CC", paper);
    EXPECT_EQ(points.first(), "Puntuaciones por corredor en la clasificación por equipos");
    EXPECT_EQ(points.filter("Mas Pau").size(), 2);
    EXPECT_TRUE(points.last().endsWith(" 24,0")) << points.last().toStdString();

    const TeamScorers timed{
        {{"Cursa 1", "Vidal,Oriol,ELITE,1,Vic,Taller,02:10:05", "Mas,Pau,ELITE,3,Vic,Taller,02:11:00"}}};
    EXPECT_TRUE(estadisticaEquip(timed, "Vic", "Vic", paper).last().endsWith(" 04:21:05"));
}

TEST_F(SheetsOfTheSeason, NameARaceThatCannotBeReadAndGoOn)
{
    const test::Season cup = test::smallCup(installation());
    platform::writeLines(joined(cup.series().raceFolder(1), files::raceDatabase), {"damaged"});

    const QStringList found = buscarCorredorCognom(cup.series(), "guel");
    EXPECT_EQ(found.filter("Güell Vidal, Pau").size(), 2);
    EXPECT_EQ(found.filter("26-04-01 Cursa 1").size(), 1);
    EXPECT_EQ(buscarCorredorCognom(cup.series(), "%_").filter(" , "), QStringList());

    const QStringList third = historialCorredor(cup.series()).mid(2 * 6, 6);
    EXPECT_EQ(third[0].simplified(), "3 - Güell Vidal, Pau , 10000003 , 40000003 , 32 , 0");
    EXPECT_TRUE(third[2].contains("26-04-01 Cursa 1"));
    EXPECT_EQ(third[3], "        2   ES RETIRA");
    EXPECT_EQ(third[4].simplified(), "3 3 - , SUB21 , P.C. Sant Martí , Taller Martí , 16 , 0 , 3");

    cup.race(2)->changeRecord([this](common::RegistreCursa& record) {
        record.carpetaIdiomaImpresio = installation().folders().castella + u'\\';
    });
    EXPECT_EQ(historialCorredor(cup.series())[2 * 6 + 3], "        2   SE RETIRA");
}

}
