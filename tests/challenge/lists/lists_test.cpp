#include "challenge/computation/places.h"
#include "challenge/lists/list_entries.h"
#include "challenge/lists/special_lists.h"
#include "challenge/lists/team_lists.h"
#include "support/printed.h"

#include <gtest/gtest.h>

namespace challenge {

using common::CategorySet;
using racedata::Status;

namespace {

Standings seriesOf(const char* kind, int riders)
{
    Standings standings;
    standings.settings.tipus = kind;
    standings.races.resize(2);
    standings.riders.resize(size_t(riders));
    for (int bib = 0; RiderStanding & rider : standings.riders) {
        rider.dorsal = ++bib;
        rider.categoria = "ELITE";
        rider.competicion = "C";
    }
    return standings;
}

/// "1:3 2*:1 2*:2": place, tie mark and bib.
QString shown(const RiderList& list)
{
    QStringList rows;
    for (const auto& rider : list)
        rows << QString::number(rider.place) + rider.tieMark() + u':' + QString::number(rider->dorsal);
    return rows.join(u' ');
}

}

TEST(Lists, ByTimeGoByHoursThenThousandthsThenPlaces)
{
    const struct {
        const char* time;
        int thousandths;
        double places;
        int last;
    } riders[] = {{"100:00:01", 0, 1, 1}, {"99:59:59", 1200, 5, 2}, {"99:59:59", 300, 9, 3}, {"99:59:59", 300, 8, 7},
        {"99:59:59", 300, 8, 4}, {"99:59:59", 300, 8, 4}};
    Standings standings = seriesOf("tiempo", int(std::size(riders)));
    for (size_t i = 0; RiderStanding & rider : standings.riders) {
        const auto& own = riders[i++];
        std::tie(rider.tempsTotal, rider.centesimesTotals, rider.puntometre, rider.ultimaClas)
            = std::tuple(own.time, own.thousandths, own.places, own.last);
    }
    EXPECT_EQ(shown(classificacioGeneral(standings, Course::any)), "1*:5 1*:6 3:4 4:3 5:2 6:1");
}

TEST(Lists, HoldWhomTheSeriesAndTheSelectionAskFor)
{
    Standings standings = seriesOf("puntos", 6);
    for (RiderStanding& rider : standings.riders) {
        rider.punts = 10 - rider.dorsal;
        rider.puntsCat = rider.dorsal;
        rider.copa = rider.dorsal == 1 ? "" : "*";
        rider.numCursa = rider.dorsal == 6 ? 2 : rider.dorsal == 1 ? 0 : 1; // 1 missed the event of two courses
    }
    standings.riders[1].competicion = "P";
    standings.riders[2].retirat = standings.riders[3].retirat = Status::withdrawn;
    standings.riders[2].etapaRet = 1;
    standings.riders[3].etapaRet = 2;
    standings.riders[4].categoria = "SUB23";

    const struct {
        const char* distribution;
        const char* scope;
        Selection selection;
        const char* list;
    } cases[] = {
        {"", "S", {}, "1:1 2:2 3:5 4:6"},
        {"sacar", "S", {}, "1:2 2:5 3:6"},
        {"todos", "N", {}, "1:1 2:5 3:6"},
        {"todos", "S", {CategorySet({"ELITE"}), Strand::category}, "1:6 2:2 3:1"},
        {"todos", "S", {.course = Course::shorter}, "1:6"},
        {"todos", "N", {.course = Course::longer, .provisional = true}, "1:1 2:4 3:5"},
    };
    for (const auto& c : cases) {
        standings.settings.repartiment = c.distribution;
        standings.settings.totsCorredors = c.scope;
        EXPECT_EQ(shown(seleccionaClassificats(standings, c.selection)), c.list);
    }

    standings.settings.totsCorredors = "N";
    standings.settings.marcaPrimer1 = "S";
    for (RiderStanding& rider : standings.riders) {
        rider.clas1 = "*";
        rider.puntsMunt = 5;
    }
    EXPECT_EQ(shown(classificaMarcats(standings, markedClassifications[0])), "1:1 2:5 3:6");
    EXPECT_EQ(shown(classificaEspecial(standings, Special::muntanya)), "1*:1 1*:5 1*:6");
}

TEST(Lists, ByPointsBreakTiesByThePlacesOfTheirOwnStrand)
{
    Standings standings = seriesOf("puntos", 3);
    const struct {
        double RiderStanding::*points;
        QString RiderStanding::*places;
        int RiderStanding::*last;
    } strands[] = {{&RiderStanding::punts, &RiderStanding::llocs, &RiderStanding::ultimaClas},
        {&RiderStanding::puntsCat, &RiderStanding::llocsCat, &RiderStanding::UltimaclasCat},
        {&RiderStanding::puntsVolta, &RiderStanding::llocsVolta, &RiderStanding::UltimaclasVol}};
    for (int first = 0; const auto& [points, places, last] : strands) {
        for (int i = 0; i < 3; ++i) {
            RiderStanding& rider = standings.riders[size_t((first + i) % 3)];
            rider.*points = 30;
            rider.*places = i == 0 ? "0100" : "0002";
            rider.*last = 4 - i;
        }
        ++first;
    }
    EXPECT_EQ(shown(seleccionaClassificats(standings, {.strand = Strand::general})), "1:1 2:3 3:2");
    EXPECT_EQ(shown(seleccionaClassificats(standings, {.strand = Strand::category})), "1:2 2:1 3:3");
    EXPECT_EQ(shown(seleccionaClassificats(standings, {.strand = Strand::lapGroup})), "1:3 2:2 3:1");
}

TEST(Lists, OfSprintsBreakTiesAsTheOptionSays)
{
    Standings standings = seriesOf("tiempo", 4);
    const std::tuple<const char*, const char*, int> riders[]
        = {{"010000", "0215", 0}, {"010100", "0113", 3}, {"010101", "0113", 2}, {"000303", "0221", 1}};
    for (size_t i = 0; RiderStanding & rider : standings.riders) {
        rider.puntsMV = 9;
        std::tie(rider.llocsMV, rider.ultimpasMV, rider.clasChallenge) = riders[i++];
    }
    const char* const byOption[] = {"1:4 2:3 3:2 4:1", "1:3 2:2 3:1 4:4", "1:3 2:2 3:1 4:4", "1:3 2:2 3:1 4:4",
        "1:1 2*:2 2*:3 4:4", "1*:2 1*:3 3:1 4:4", "1:3 2:2 3:1 4:4", "1:4 2:1 3*:2 3*:3"};
    for (int option = 0; option < 8; ++option) {
        standings.settings.desempatPassos = QString::number(option);
        EXPECT_EQ(shown(classificaEspecial(standings, Special::metesVolants)), byOption[option]) << option;
    }
}

TEST(Lists, KeepWhoIsStillRidingTheLastRaceOnlyWhileProvisional)
{
    Standings standings = seriesOf("tiempo", 3);
    standings.riders[0].puntsReg = 20;
    standings.riders[1].puntsReg = 12;
    standings.riders[2].puntsReg = 30;
    standings.riders[1].retirat = standings.riders[2].retirat = Status::withdrawn;
    standings.riders[1].etapaRet = 2;
    standings.riders[2].etapaRet = 1;
    EXPECT_EQ(shown(classificaEspecial(standings, Special::regularitat)), "1:1");
    const RiderList provisional = classificaEspecial(standings, Special::regularitat, true);
    EXPECT_EQ(shown(provisional), "1:1 2:2");
    EXPECT_TRUE(RegularityOutlook(provisional, "003100806").posibleGuanya(standings.riders[1]));
    EXPECT_FALSE(RegularityOutlook(provisional, "003100706").posibleGuanya(standings.riders[1]));
}

TEST(Lists, OfTeamsAreDecidedLastByTheirBestRider)
{
    Standings standings = seriesOf("puntos", 2);
    standings.riders[0].club = "CC VIC";
    standings.riders[1].club = "UC Olot";
    standings.riders[1].punts = 5;
    for (const auto& [club, points] : {std::pair("CC Vic", 7), {"UC Olot", 7}, {"Late", -2}, {"Idle", 0}}) {
        standings.teams.emplace_back().club = club;
        standings.teams.back().punts = points;
    }
    rankStandings(standings, {});
    std::vector<int> places;
    for (const TeamStanding& team : standings.teams)
        places.push_back(team.clasificacio);
    EXPECT_EQ(places, (std::vector{2, 1, 3, 0}));
}

TEST(ListEntries, FollowTheSelectionsAndTheCourses)
{
    const SeriesSelections stored = {{{"Homes", CategorySet({"SUB23", "ELITE"})}, {"Empty", {}},
                                         {"Dones", CategorySet({"F-ELI"})}, {"Joves", CategorySet({"CADET"})}},
        {{"Sub21", CategorySet({"SUB21"})}, {"Elit", CategorySet({"ELITE"})}}};
    common::RegistreChallenge settings;
    common::RegistreCursa race;
    const auto entries = [&](const SeriesSelections& selections) {
        QStringList lines;
        for (const ListEntry& entry : listEntries(settings, race, selections))
            lines << QString("%1 %2 %3%4")
                         .arg(entry.caption(), entry.selection.categories.codes().join(u'+'))
                         .arg(int(entry.selection.course))
                         .arg(entry.selection.strand == Strand::category ? " cat" : "");
        return lines;
    };
    settings.perGeneral = "si";
    EXPECT_EQ(entries({{}, stored.categories}), (QStringList{"LA GENERAL  0", "Sub21 SUB21 0", "Elit ELITE 0"}));
    settings.tipus = "puntos";
    EXPECT_EQ(entries(stored), entries({{}, stored.categories})) << "groups were looked at, and not taken";

    settings.perGeneral = "no";
    settings.perGrups = settings.perCategories = "si";
    race.senseSub21 = 1;
    race.categoriesRepetides = "S";
    EXPECT_EQ(entries(stored),
        (QStringList{"Homes SUB23+ELITE+SUB21 1", "Dones F-ELI 1", "Joves CADET 2", "Elit - (Llarga) ELITE 1 cat",
            "Elit - (Curta) ELITE 2 cat"}));
}

}
