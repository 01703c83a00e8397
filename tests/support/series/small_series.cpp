#include "support/series/small_series.h"

#include "challenge/update/new_standings.h"
#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"

namespace test {

using racedata::Rider;
using racedata::Team;

namespace {

Team teamOf(int bib, int place, const QString& time, double points)
{
    const Rider rider = timed(bib, 0, {});
    Team team;
    team.club = rider.club;
    team.publicitat = rider.publicitat;
    team.clasificacio = place;
    team.temps = time;
    team.puntometro = 6 * place;
    team.puntsChallenge = points;
    team.numeroCorredors = team.numeroClas = 3;
    return team;
}

void selectCategories(const Season& season)
{
    platform::writeLines(platform::joined(season.folder(), files::categorySelection),
        {"ELITES", "('ELITE',)", "SUB-23", "('SUB23','SUB21',)"});
}

}

void compute(const Season& season)
{
    common::Series series = season.series();
    challenge::updateStandings(series, {.lastRace = int(series.raceNames().size())});
}

Season smallStageRace(const common::Installation& installation)
{
    Season season(installation, Season::Kind::stages, "001 Volta de prova");
    season.set([](common::RegistreChallenge& settings) {
        settings.marcaRegularitat = settings.marcaMuntanya = "S";
        settings.maillotGeneral = "1Maillot groc";
        settings.maillotRegularitat = "3Maillot verd";
        settings.maillotMuntanya = "2Maillot de punts";
        settings.maillotEquips = "Dorsal groc";
        settings.maxMaillots = 3;
        settings.desempatEquips = "1";
    });
    selectCategories(season);
    const auto ridden = [](const char* winner) {
        return [=](common::RegistreCursa& record) {
            record.tempsPrimer = record.grup(1).tempsGuanyador = winner;
            record.modeEquips = 1;
            record.inscrits = 6;
        };
    };
    std::vector first = {timed(1, 1, "03:00:00"), timed(2, 2, "03:00:05"), timed(3, 3, "03:01:05"),
        timed(4, 3, "03:01:05"), timed(5, 5, "04:10:00"), timed(6, 6, "04:10:00")};
    first[0].puntsRegularitat = 25;
    first[1].puntsRegularitat = 20;
    first[2].puntsRegularitat = 16;
    first[4].centesimesTotals = 456;
    season.addRace(first, {teamOf(1, 1, "09:01:10", 0), teamOf(2, 2, "09:04:00", 0)}, ridden("03:00:00"));

    std::vector second = {timed(2, 1, "04:00:00"), timed(1, 2, "04:00:02"), timed(3, 3, "04:00:02"),
        timed(4, 3, "04:00:02"), timed(5, 5, "04:00:02"), unplaced(6, racedata::Status::withdrawn)};
    second[0].bonifTemps = "00:00:10";
    second[0].puntsRegularitat = 25;
    second[0].puntsMunt = 10;
    second[0].llocsCatPort = "01000";
    second[1].puntsMunt = 6;
    season.addRace(second, {teamOf(2, 1, "12:00:04", 0), teamOf(1, 2, "12:00:06", 0)}, ridden("04:00:00"));
    compute(season);
    return season;
}

Season smallCup(const common::Installation& installation)
{
    Season season(installation, Season::Kind::points);
    selectCategories(season);
    const auto scoring = [](common::RegistreCursa& record) {
        record.provesPuntuables = 2;
        record.puntsRepartits = 25;
        record.modeEquips = 4;
    };
    season.addRace({scored(1, 1, 25), scored(2, 2, 20), scored(3, 3, 16), scored(4, 4, 14)},
        {teamOf(1, 1, {}, 12.5), teamOf(2, 2, {}, 10)}, scoring);
    season.addRace({scored(5, 1, 25), scored(2, 2, 20), scored(1, 3, 16), unplaced(3, racedata::Status::withdrawn)},
        {teamOf(2, 1, {}, 12.5), teamOf(1, 2, {}, 10)}, scoring);
    season.addRace({scored(1, 1, 25), scored(5, 2, 20), scored(3, 3, 16), scored(4, 4, 14)},
        {teamOf(1, 1, {}, 12.5), teamOf(2, 2, {}, 10)}, scoring);
    compute(season);
    return season;
}

}
