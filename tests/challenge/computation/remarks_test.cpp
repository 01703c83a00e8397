#include "challenge/computation/season_fixture.h"
#include "challenge/texts.h"
#include "racedata/event_race.h"
#include "results/texts.h"
#include "riders/texts.h"
#include "setup/series/scale_titles.h"
#include "setup/texts.h"

namespace challenge {

class RemarksOnASeries : public SeasonFixture { };

TEST_F(RemarksOnASeries, InACupWhoeverGaveUpOneRaceMayRideTheNext)
{
    Season cup(installation(), Season::Kind::points);
    cup.set([](auto& settings) { settings.acabar = "terminar"; });
    cup.addRace({scored(1, 1, 9), unplaced(2, Status::withdrawn)});
    cup.addRace({scored(1, 1, 9), scored(2, 2, 5)});
    EXPECT_EQ(computed(cup).remarks, QStringList());
}

TEST_F(RemarksOnASeries, ThatNoResultIsDroppedAnyMoreIsToldWhenARaceHasBeenCalledOff)
{
    Season cup(installation(), Season::Kind::points);
    cup.addRace({scored(1, 1, 9)});
    const QString calledOff = cup.addRace({scored(1, 1, 9)});
    cup.addRace({scored(1, 1, 9)}, {}, [](auto& record) { record.provesPuntuables = 2; });
    EXPECT_EQ(computed(cup).remarks, QStringList());
    platform::removeFolder(calledOff);
    EXPECT_EQ(computed(cup).remarks,
        QStringList(text::noResultIsDropped.with(2, platform::nameOf(cup.series().raceFolder(2)))));
}

TEST_F(RemarksOnASeries, ThatTeamsNeedAScaleIsToldOnceWhereTheyAreRanked)
{
    Season cup(installation(), Season::Kind::points);
    const auto race = [&](int place, double points) {
        cup.addRace({scored(1, 1, 9)}, {team("Vic", place, "", points)});
        return computed(cup).remarks;
    };
    EXPECT_EQ(race(0, 0), QStringList()) << "no teams are ranked";
    EXPECT_EQ(race(1, 5), QStringList());
    EXPECT_EQ(race(1, 0), QStringList(text::teamsNeedScale));
    EXPECT_EQ(race(1, 0), QStringList()) << "it was told";
    setup::addScaleTitle(cup.folder(), setup::ScalesOf::teams, "Equips");
    EXPECT_EQ(calculaChallenge(cup.series(), {.lastRace = 4, .tellsAgain = true})->remarks, QStringList());
}

TEST_F(RemarksOnASeries, ATeamThatLacksARaceOfAnotherClubIsNamed)
{
    const struct {
        const char* what;
        const char* clubs[2]; ///< of the riders, in the first race and in the second
        int remaining; ///< of them, under the first name
        bool ranksTeams;
        QStringList named;
        int riders = 3;
    } cases[] = {
        {"a new name", {"Vic", "Sant Bru"}, 0, true, {"Sant Bru (Vic)"}},
        {"a new name for two", {"Vic", "Sant Bru"}, 0, true, {"Sant Bru (Vic)"}, 2},
        {"one name in capitals", {"Vic", "VIC"}, 0, true, {}},
        {"two riders have changed their club", {"Vic", "Sant Bru"}, 1, true, {}},
        {"three went to a team that was there", {"Vic", "Olot"}, 0, true, {}},
        {"they had no club", {"NO CLUB", "Sant Bru"}, 0, true, {}},
        {"the race ranked no teams", {"Vic", "Sant Bru"}, 0, false, {}},
    };
    for (const auto kind : {Season::Kind::stages, Season::Kind::points})
        for (int number = 1; const auto& c : cases) {
            Season season(installation(), kind, QString("%1 Copa %2").arg(number++, 3, 10, QChar('0')).arg(int(kind)));
            setup::addScaleTitle(season.folder(), setup::ScalesOf::teams, "Equips");
            for (const int race : {0, 1}) {
                std::vector<Rider> riders;
                for (int bib = 1; bib <= c.riders; ++bib)
                    riders.push_back(with(scored(bib, bib, 9),
                        [&](Rider& rider) { rider.club = c.clubs[bib <= c.remaining ? 0 : race]; }));
                const int places = race == 1 || c.ranksTeams ? 1 : 0;
                season.addRace(riders,
                    {team(c.clubs[race], places, places ? "09:00:00" : ""),
                        team("Olot", places * 2, places ? "09:01:00" : "")});
            }
            QStringList remarks;
            if (!c.named.isEmpty())
                remarks.append(text::teamsLackRaceOfOtherClub.with(
                    c.named.join(", "), text::canviarElNomUnClub, text::recomputeStandings));
            EXPECT_EQ(computed(season).remarks, remarks) << c.what;
        }
}

TEST_F(RemarksOnASeries, WhoeverTakesPointsIntoAnotherCategoryIsNamedWhereHeChanges)
{
    const struct {
        const char* series;
        QString Settings::*scope;
        double Rider::*points;
    } cases[] = {{"001 Categories", &Settings::perCategories, &Rider::puntsChallengeCat},
        {"002 Voltes", &Settings::perVoltes, &Rider::puntsChallengeVolta}};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.series);
        Season cup(installation(), Season::Kind::points, each.series);
        rankBy(cup, each.scope);
        selectCategories(
            cup, {{"ELITE", common::CategorySet({"ELITE"})}, {"SUB-23", common::CategorySet({"SUB21", "SUB23"})}});
        const auto in = [&](const char* category, int bib, double points) {
            return with(scored(bib, bib, 0), [&](Rider& r) { r.categoria = category, r.*each.points = points; });
        };
        const auto race = [&](const std::vector<Rider>& riders) {
            cup.addRace(riders, {}, [](auto& record) { test::splitInTwo(record, "'ELITE')", "'SUB21','SUB23')"); });
        };
        race({in("SUB23", 1, 10), in("SUB21", 2, 8), in("SUB23", 3, 0), in("ELITE", 4, 10)});
        EXPECT_EQ(computed(cup).remarks, QStringList());
        const Rider withOtherBib = with(in("ELITE", 1, 10), [](Rider& r) { r.dorsal = 21; });
        race({withOtherBib, in("SUB23", 2, 10), in("ELITE", 3, 8), in("ELITE", 4, 6)});
        EXPECT_EQ(computed(cup).remarks, QStringList(text::pointsOfOtherCategory.with("21 (SUB23 - ELITE)")));
        race({in("ELITE", 1, 10), in("SUB23", 2, 10)});
        EXPECT_EQ(computed(cup).remarks, QStringList()) << "it was told";
        EXPECT_EQ(calculaChallenge(cup.series(), {.lastRace = 3, .tellsAgain = true})->remarks,
            QStringList(text::pointsOfOtherCategory.with("1 (SUB23 - ELITE)")))
            << "race 1 may have been put right since; he stands in the list with the bib of race 3";
    }
}

TEST_F(RemarksOnASeries, AListOfRidersWhoHaveScoredApartIsNamedOnce)
{
    const common::CategorySet both({"ELITE", "SUB23"}), second({"SUB23"});
    const QString advice = u' ' + text::listsOfTheirOwn.with(text::dadesDeLaChallenge, text::triarCategories);
    const QString remark = text::scoredApart.with("Tots", "ELITE, SUB23") + advice;
    const struct {
        const char* series;
        QString Settings::*scope;
        setup::CategorySelection lists;
        double km; ///< of the second group, where the first rides 20
        const char* time;
        QString remark;
    } cases[] = {
        {"001 Categories", &Settings::perCategories, {{"Tots", both}}, 15, "01:00:00", remark},
        {"002 Grups", &Settings::perGrups, {{"Tots", both}}, 15, "01:00:00", remark},
        {"003 Una distancia", &Settings::perCategories, {{"Tots", both}}, 20, "01:00:00", ""},
        {"004 Sense temps", &Settings::perCategories, {{"Tots", both}}, 20, "", remark},
        {"005 Llista propia", &Settings::perCategories, {{"Tots", both}, {"Joves", second}}, 15, "01:00:00", ""},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.series);
        Season cup(installation(), Season::Kind::points, each.series);
        rankBy(cup, each.scope);
        setup::writeSelection(platform::joined(cup.folder(),
                                  each.scope == &Settings::perGrups ? files::groupSelection : files::categorySelection),
            each.lists);
        for (const QString& told : {each.remark, QString()}) {
            const auto first = [&](int bib) { // two who share the first place
                return with(scored(bib, 1, 20), [&](Rider& r) { r.clasChallengeCat = 1, r.tempsTotal = each.time; });
            };
            cup.addRace({first(1), first(2)}, {}, [&](auto& record) {
                test::splitInTwo(record, "'ELITE')", "'SUB23')");
                record.grup(1).km = 20, record.grup(2).km = each.km;
                record.grup(1).voltes = record.grup(2).voltes = 0;
            });
            EXPECT_EQ(computed(cup).remarks.join(u' '), told);
        }
    }
}

TEST_F(RemarksOnASeries, AListThatIsPutTogetherLaterIsNamedOnceToo)
{
    const common::CategorySet elite({"ELITE"}), young({"SUB23"});
    Season cup(installation(), Season::Kind::points);
    rankBy(cup, &Settings::perCategories);
    selectCategories(cup, {{"Elit", elite}, {"Joves", young}});
    const auto afterARace = [&] {
        cup.addRace({scored(1, 1, 20), scored(2, 1, 20)}, {}, [](auto& record) {
            test::splitInTwo(record, "'ELITE')", "'SUB23')");
            record.grup(1).km = 20, record.grup(2).km = 15;
        });
        return computed(cup).remarks.filter("Tots").size();
    };
    EXPECT_EQ(afterARace(), 0);
    selectCategories(cup, {{"Tots", elite.with(young)}});
    EXPECT_EQ(afterARace(), 1);
    EXPECT_EQ(afterARace(), 0);
}

TEST_F(RemarksOnASeries, WhatIsToldOnceIsToldWhenTheStandingsAreFirstMadeWithThatRace)
{
    const struct {
        const char* series;
        QString Settings::*scope;
        double pointsOfTrial; ///< which has no lap groups
        QString remark;
    } cases[] = {
        {"001 General", &Settings::perGeneral, 20,
            text::scoredApart.with("LA GENERAL", "ELITE, SUB23") + u' ' + text::generalsOfTheirOwn},
        {"002 Voltes", &Settings::perVoltes, 0, text::raceWithoutLapGroups.with("26-04-02 Cursa 2")},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.series);
        Season cup(installation(), Season::Kind::points, each.series);
        rankBy(cup, each.scope);
        const auto addRace = [&] {
            cup.addRace({scored(1, 1, 20), scored(2, 1, 20)}, {},
                [](auto& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
        };
        const auto isTold = [&](bool tellsAgain = false) {
            common::Series series = cup.series();
            const int races = int(series.raceNames().size());
            return updateStandings(series, {.lastRace = races, .tellsAgain = tellsAgain})
                ->remarks.contains(each.remark);
        };
        addRace();
        cup.addRace({scored(1, 1, each.pointsOfTrial), scored(2, 2, each.pointsOfTrial)}, {},
            [&](auto& record) { record.modalitat = installation().word(common::RaceType::contrarrellotgeIndividual); });
        addRace();
        EXPECT_TRUE(isTold());
        EXPECT_FALSE(isTold());
        addRace();
        EXPECT_FALSE(isTold());
        EXPECT_TRUE(isTold(true));
    }
}

TEST_F(RemarksOnASeries, ARaceOfAnEventThatIsStillBeingRiddenIsNamed)
{
    Season cup(installation(), Season::Kind::points);
    const auto in = [](const char* category, Rider rider) {
        rider.categoria = category;
        return rider;
    };
    const auto split = [](auto& record) { test::splitInTwo(record, "'ELITE')", "'SUB21','SUB23')"); };
    const QString event = cup.addRace({in("ELITE", scored(1, 1, 10)), in("SUB23", unplaced(2, Status::withdrawn)),
                                          in("SUB21", unplaced(3, Status::notArrived))},
        {}, split);
    EXPECT_EQ(computed(cup).remarks,
        QStringList(text::raceWithoutFinish.with(platform::nameOf(event) + ": " + racedata::nameOfRace(2, false))));
    cup.race(1)->store(common::Change::finishes,
        [](platform::Transaction& t) { t.run("UPDATE master SET retirat='R' WHERE dorsal=3"); });
    EXPECT_EQ(computed(cup).remarks, QStringList()) << "all have withdrawn";
}

TEST_F(RemarksOnASeries, CategoriesThatAreInNoListOfTheSeriesAreTold)
{
    Season cup(installation(), Season::Kind::points);
    const auto in = [&](const char* category, int bib) {
        return with(scored(bib, bib, 10), [&](Rider& r) { r.categoria = category; });
    };
    cup.addRace({in("ELITE", 1), in("JUNIO", 2), in("JUNIO", 3)});
    EXPECT_EQ(computed(cup).remarks, QStringList()) << "in the general everybody is listed";
    rankBy(cup, &Settings::perCategories);
    selectCategories(cup, {{"ELITE", common::CategorySet({"ELITE"})}});
    EXPECT_EQ(computed(cup).remarks,
        QStringList(text::categoriesInNoList.with("JUNIO (2)", text::dadesDeLaChallenge, text::triarCategories)));
}

}
