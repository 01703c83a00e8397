#include "printing/classification/team_lists.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "printing/classification/sprint_list.h"
#include "printing/race/finished_race.h"
#include "support/reading/expected_files.h"

namespace printing {

class TeamLists : public test::Office {
protected:
    /// Twelve riders of five clubs who have won something in every classification.
    RidersByTeam riders() const
    {
        const ClassifiedRace finished = test::finishedRace(installation(), {.riders = 12});
        platform::makeFolder(finished.folder);
        RidersByTeam race;
        race.record = finished.record;
        race.record.clasMuntanya = "S";
        race.record.nomClas2 = "*Comarcals";
        race.kind = finished.kind;
        race.titles = finished.titles;
        race.folder = finished.folder;
        race.riders = finished.riders;
        race.riders[0].premiCategoria = 1234.5;
        race.riders[1].premiMuntaya = 1000;
        race.riders[1].premiMetesVolants = 33.35;
        race.riders[2].premiClas2 = 12;
        race.riders[3].premiDieta = 6.25;
        racedata::Team team;
        team.club = race.riders[0].club;
        team.premiClub = 1500;
        team.dietas = 20;
        race.teams = {team};
        platform::writeLines(platform::joined(race.folder, "dietas.prm"), {" 10 ", " 6.25 ", " 0 ", " 0 "});
        platform::writeLines(platform::joined(race.folder, "Directors.txt"),
            {race.riders[0].club, "123", "Núria", "Pou, de Dalt", "600", race.riders[1].club, "Null", "Nulo", "Null",
                ""});
        return race;
    }
};

TEST_F(TeamLists, OfOneRace)
{
    const RidersByTeam race = riders();
    RidersByTeam series = race;
    series.challenge.tipus = "tiempo";
    series.challenge.nomChallenge = "001 Volta als Ports";
    series.challenge.marcaRegularitat = "S";
    series.stagePrizes[series.riders[0].id] = 200;
    RidersByTeam stage = series;
    stage.record.tipusCompeticio = "VOLTES";
    stage.riders[4].retirat = racedata::Status::withdrawn;
    test::expectFiles("printing/expected/teams",
        {{"prizes.txt", escriureLlistatPremis(race, PrizesOf::race)},
            {"prizes of a series.txt", escriureLlistatPremis(series, PrizesOf::series)},
            {"prizes of a club.txt", premisDelClub(race, race.riders[1].club).lines},
            {"entries.txt", inscripcioEquips(stage)},
            {"entries with director.txt", inscripcioEquipsAmbDirector(stage)}});
}

TEST_F(TeamLists, WhatAClubHasWonKeepsItsCents)
{
    const RidersByTeam race = riders();
    EXPECT_DOUBLE_EQ(premisDelClub(race, race.riders[1].club).euros, 130 + 1000 + 33.35);
    const ClubPrizes absent = premisDelClub(race, "C.C. Enlloc");
    EXPECT_EQ(absent.euros, 0);
    EXPECT_TRUE(absent.lines.contains("L'equip no participa a la cursa"));
}

TEST_F(TeamLists, WhereNobodyWinsAnythingThereIsNoTotal)
{
    RidersByTeam race = riders();
    const QString total = race.titles[common::Title::totalPrizes] + " : ";
    EXPECT_EQ(escriureLlistatPremis(race, PrizesOf::race).filter(total).size(), 1);
    racedata::Rider rider;
    rider.club = "C.C. Ter";
    race.riders = {rider};
    race.teams.clear();
    const QStringList lines = escriureLlistatPremis(race, PrizesOf::race);
    EXPECT_EQ(lines.filter("C.C. Ter").size(), 1);
    EXPECT_EQ(lines.filter(total).size(), 0);
}

TEST_F(TeamLists, Sprints)
{
    ClassifiedRace race = test::finishedRace(installation(), {.riders = 6});
    race.riders[0].puntos = 1000;
    race.riders[1].club.clear();
    race.record.modeImpresioEquip = 1;
    const QStringList sprints = {"   1-   2-   3-   4", ""};
    test::expectFiles(
        "printing/expected/sprints", {{"both.txt", escriureClassificacioEsprints(race, {.sprints = sprints})}});
    race.riders.clear();
    EXPECT_EQ(escriureClassificacioEsprints(race, {.sprints = sprints}), QStringList());
}

}
