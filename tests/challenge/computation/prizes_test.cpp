#include "challenge/computation/season_fixture.h"
#include "challenge/standings/stored_standings.h"
#include "platform/files/files.h"
#include "results/texts.h"

namespace challenge {

class PrizesOfASeries : public SeasonFixture { };

TEST_F(PrizesOfASeries, PrizesFollowThePlacesThatArePrinted)
{
    Season tour(installation(), Season::Kind::stages);
    tour.set([](auto& settings) {
        settings.marcaMuntanya = settings.marcaPrimer1 = settings.marcaPrimer2 = "S";
        settings.nomPrimer1 = "*Locals";
        settings.nomPrimer2 = "*Debutants";
    });
    writePrizes(tour, "General Individual", {1500, 100, 50});
    writePrizes(tour, "Joves", {30, 20});
    writePrizes(tour, "Sub-21", {7});
    writePrizes(tour, "Montaña", {40, 10}); // entered in the other edition
    writePrizes(tour, "Debutants", {25}); // the other marked riders ride for honour
    writePrizes(tour, "Equipos", {60});
    setup::PrizeList{{{"Joves", common::CategorySet({"SUB23", "SUB21"})}, {"Sub-21", common::CategorySet({"SUB21"})}}}
        .write(tour.folder());
    // 1 is ELITE, 2 is SUB23, 3 is SUB21.
    tour.addRace({timed(3, 1, "01:00:00"), with(timed(1, 2, "01:00:01"), [](Rider& r) { r.puntsMunt = 5; }),
                     with(timed(2, 3, "01:00:02"), [](Rider& r) { r.puntsMunt = 5, r.clas1 = r.clas2 = "*"; })},
        {team("Vic", 1, "03:00:00")});

    const Standings standings = standingsOf(tour);

    EXPECT_EQ(riderOf(standings, 3).totalPremis, 10 * (1500 + 30 + 7));
    EXPECT_EQ(riderOf(standings, 1).totalPremis, 10 * (100 + 40));
    EXPECT_EQ(riderOf(standings, 2).totalPremis, 10 * (50 + 20 + 10 + 25));
    EXPECT_EQ(standings.teams[0].premiClub, 60);
}

TEST_F(PrizesOfASeries, AllowancesAreForTheFirstOfTheGeneralAndForThoseWhoAreEntered)
{
    const auto paid = [](const Season& season) {
        platform::writeLines(platform::joined(season.folder(), files::allowances), {" 2 ", " 30 ", " 3 ", " 12.5 "});
        standingsOf(season);
        QStringList riders;
        for (const RiderStanding& rider : readStandings(season.series()).riders)
            riders << QString("%1: %2 + %3 = %4")
                          .arg(rider.dorsal)
                          .arg(rider.premiDieta)
                          .arg(rider.premiDieta2)
                          .arg(rider.totalPremis / 10);
        return riders.join(", ");
    };
    Season tour(installation(), Season::Kind::stages);
    tour.addRace({timed(1, 1, "01:00:00"), timed(2, 2, "01:00:01"), timed(3, 3, "01:00:02"), timed(4, 4, "01:00:03"),
        unplaced(5, Status::withdrawn)});
    EXPECT_EQ(
        paid(tour), "1: 30 + 12.5 = 42.5, 2: 30 + 12.5 = 42.5, 3: 0 + 12.5 = 12.5, 4: 0 + 0 = 0, 5: 0 + 12.5 = 12.5");

    Season cup(installation(), Season::Kind::points);
    cup.set([](auto& settings) { settings.totsCorredors = "N"; });
    const auto competing = [](Rider rider) { return with(rider, [](Rider& r) { r.competicion = "C"; }); };
    cup.addRace({competing(scored(1, 1, 9)), competing(scored(2, 2, 0)),
        with(scored(3, 3, 0), [](Rider& rider) { rider.competicion = "P"; })});
    EXPECT_EQ(paid(cup), "1: 30 + 12.5 = 42.5, 2: 0 + 12.5 = 12.5, 3: 0 + 0 = 0")
        << "a place without a point wins nothing, and who rides for fun is not entered";

    const auto registered = [&](int bib) {
        return with(competing(unplaced(bib, Status::notArrived)), [](Rider& rider) { rider.puntsChallenge = 2; });
    };
    cup.addRace({registered(1), registered(2)});
    EXPECT_EQ(paid(cup), "1: 30 + 12.5 = 42.5, 2: 30 + 12.5 = 42.5, 3: 0 + 0 = 0")
        << "the last race was called off, and gives points for having come";
}

TEST_F(PrizesOfASeries, PrizesForFirstYearsAreNotPaidToOlderRidersOfTheCategory)
{
    Season tour(installation(), Season::Kind::stages);
    writePrizes(tour, "Juniors 1 año", {40, 30});
    setup::PrizeList{{{"Juniors 1 año", common::CategorySet({"JUNIO"})}}}.write(tour.folder());
    const auto junior = [](int bib, const char* time, const char* code) {
        return with(timed(bib, bib, time), [&](Rider& rider) { rider.categoria = "JUNIO", rider.codiUCI = code; });
    };
    for (const char* day : {"30/12/26", "02/01/27"}) { // nobody changes his category on the way
        SCOPED_TRACE(day);
        tour.addRace({junior(1, "01:00:00", "ESP20080131"), junior(2, "01:00:01", "ESP20091231"),
                         junior(3, "01:00:02", "ESP20080101"), junior(4, "01:00:03", "")},
            {}, [&](auto& record) { record.dataCursa = day; });

        const Computed general = computed(tour);
        QList<double> prizes;
        for (const RiderStanding& rider : general.standings.riders)
            prizes.append(rider.premiCategoria);
        EXPECT_EQ(prizes, (QList<double>{0, 40, 0, 30}));
        EXPECT_EQ(general.remarks, QStringList(text::firstYearsWithoutAge.with("Juniors 1 año", 4)));
    }
}

TEST_F(PrizesOfASeries, APrizeGroupIsPaidByThePointsOfItsOwnList)
{
    Season cup(installation(), Season::Kind::points);
    cup.set([](auto& settings) {
        settings.perGeneral = "no", settings.perGrups = settings.perCategories = "si";
        settings.ordreGeneral = "[puntsCat] DESC,[llocs] DESC,Ultimaclas,dorsal;";
    });
    selectCategories(cup, {{"SUB-23", common::CategorySet({"SUB23", "SUB21"})}});
    writePrizes(cup, "Tots", {100});
    writePrizes(cup, "Joves", {30});
    setup::PrizeList{{{"Tots", common::CategorySet({"ELITE", "SUB23", "SUB21"})},
                         {"Joves", common::CategorySet({"SUB23", "SUB21"})}}}
        .write(cup.folder());
    // 1 is ELITE, 2 is SUB23, 3 is SUB21.
    const auto given = [](int bib, int place, double points, double inCategory) {
        return with(scored(bib, place, points), [&](Rider& rider) { rider.puntsChallengeCat = inCategory; });
    };
    cup.addRace({given(1, 1, 20, 15), given(2, 2, 15, 10), given(3, 3, 12, 20)});

    const Standings standings = standingsOf(cup);

    EXPECT_EQ(general(standings), (QList{1, 2, 3}));
    EXPECT_EQ(riderOf(standings, 1).premiCategoria, 100);
    EXPECT_EQ(riderOf(standings, 3).premiCategoria, 30);
}

TEST_F(PrizesOfASeries, GeneralPrizesSharedByWinnersOfDifferentCategoriesAreTold)
{
    Season cup(installation(), Season::Kind::points);
    rankBy(cup, &Settings::perCategories);
    selectCategories(
        cup, {{"ELITE", common::CategorySet({"ELITE"})}, {"SUB-23", common::CategorySet({"SUB23", "SUB21"})}});
    // 1 and 4 are ELITE, 2 is SUB23.
    const auto given = [](int bib, int place, double points) {
        return with(scored(bib, place, 0), [&](Rider& rider) { rider.puntsChallengeCat = points; });
    };
    cup.addRace({given(1, 1, 20), given(4, 2, 15), given(2, 3, 10)});
    EXPECT_EQ(computed(cup).remarks, QStringList());
    writePrizes(cup, "General Individual", {300, 200});
    EXPECT_EQ(computed(cup).remarks, QStringList()) << "both are ELITE";
    writePrizes(cup, "General Individual", {300, 200, 100});
    EXPECT_EQ(computed(cup).remarks.size(), 1);
}

TEST_F(PrizesOfASeries, InASeriesOnPointsWhoHasNoneWinsNothing)
{
    Season cup(installation(), Season::Kind::points);
    writePrizes(cup, "General Individual", {100, 50, 20});
    cup.addRace({scored(1, 1, 9), scored(2, 2, 0), scored(3, 3, -4)});

    const Standings standings = standingsOf(cup);

    EXPECT_EQ(riderOf(standings, 1).premiGeneral, 100);
    EXPECT_EQ(riderOf(standings, 2).premiGeneral, 0);
}

}
