#include "challenge/computation/season_fixture.h"
#include "challenge/paper/standings_paper.h"
#include "challenge/texts.h"
#include "results/texts.h"
#include "setup/texts.h"

namespace challenge {

/// Lap groups, and courses that the same categories ride.
class SeparateGenerals : public SeasonFixture {
protected:
    static void apart(common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); }
    static Rider inLapGroup(int bib, int place, double points)
    {
        return with(scored(bib, place, 0),
            [&](Rider& rider) { rider.clasChallengeVolta = place, rider.puntsChallengeVolta = points; });
    }
    static auto withCourses(int courses)
    {
        return [courses](auto& record) { record.categoriesRepetides = "S", record.numGrups = courses; };
    }
    static Rider on(int course, Rider rider)
    {
        rider.numCursa = course;
        return rider;
    }
    /// A race with a rider of each category; "ELITE SUB23" is one group. Juniors never finish, and the category of
    /// cadets is stored in small letters.
    void rideInGroups(Season& cup, const QStringList& groups) const
    {
        std::vector<Rider> riders;
        for (int bib = 1; const char* category : {"ELITE", "SUB23", "SUB21", "JUNIO", "cadet"}) {
            const double points = category == QString("JUNIO") ? 0 : 20;
            if (groups.join(u' ').contains(category, Qt::CaseInsensitive))
                riders.push_back(with(inLapGroup(bib, 1, points), [&](Rider& rider) { rider.categoria = category; }));
            ++bib;
        }
        cup.addRace(riders, {}, [&](common::RegistreCursa& record) {
            record.categoriaCursa = installation().word(common::RaceCategory::cicloCross);
            record.numGrups = int(groups.size());
            for (int group = 1; group <= record.numGrups; ++group)
                record.grup(group).categories = common::CategorySet(groups[group - 1].split(u' ')).text();
        });
    }
    static QStringList groupsWithGeneral(const Season& cup, const Standings& standings)
    {
        QStringList groups;
        for (const ListEntry& general : StandingsPaper::read(cup.series(), standings).listsOf({})) {
            QStringList codes = general.selection.categories.codes();
            codes.sort();
            groups << codes.join(u' ');
        }
        return groups;
    }
    /// "1: 2 50" for bib 1 with the second place and its prize.
    static QString placesAndPrizes(const Standings& standings)
    {
        QStringList riders;
        for (const RiderStanding& rider : standings.riders)
            riders << QString("%1: %2 %3").arg(rider.dorsal).arg(rider.clasificacio).arg(rider.premiGeneral);
        riders.sort();
        return riders.join(", ");
    }
};

TEST_F(SeparateGenerals, TheFirstLapGroupHasTheGeneralPrizesAndTheOthersThoseOfTheirCategories)
{
    Season cup(installation(), Season::Kind::points);
    rankBy(cup, &Settings::perVoltes);
    writePrizes(cup, "General Individual", {300, 200, 100});
    // 1 and 4 are ELITE, 2 and 5 SUB23.
    cup.addRace({inLapGroup(1, 1, 55), inLapGroup(4, 2, 40), inLapGroup(2, 1, 60), inLapGroup(5, 2, 55)}, {}, apart);

    const Computed withoutOthers = computed(cup);
    EXPECT_EQ(withoutOthers.remarks.size(), 1);
    writePrizes(cup, "Joves", {50});
    setup::PrizeList{{{"Joves", common::CategorySet({"SUB23"})}}}.write(cup.folder());
    const Computed withAll = computed(cup);
    EXPECT_EQ(withAll.remarks, QStringList());

    QStringList paid;
    for (const RiderStanding& rider : withAll.standings.riders)
        paid << QString("%1: %2 %3").arg(rider.dorsal).arg(rider.clasificacio).arg(rider.totalPremis / 10);
    EXPECT_EQ(paid.join(", "), "1: 1 300, 4: 2 200, 2: 1 50, 5: 2 0");
}

TEST_F(SeparateGenerals, LapGroupsKeepTheirGeneralsAfterARaceWithoutThem)
{
    const QString first = "26-04-01 Cursa 1", last = "26-04-02 Cursa 2";
    const QString without = text::raceWithoutLapGroups.with(last);
    const struct {
        const char* series;
        common::RaceType type;
        QString together; ///< the categories of the only group
        QString remark;
    } cases[] = {
        {"001 Sense grups", common::RaceType::cicloCross, "", without + u' ' + text::lapGroupsAreChosen},
        {"002 Crono", common::RaceType::contrarrellotgeIndividual, "", without},
        {"003 Tots junts", common::RaceType::cicloCross, "'ELITE','SUB23')",
            text::lapGroupsRodeTogether.with(last, first)},
    };
    for (const auto& each : cases) { // 1 and 4 are ELITE, 2 is SUB23
        SCOPED_TRACE(each.series);
        Season cup(installation(), Season::Kind::points, each.series);
        rankBy(cup, &Settings::perVoltes);
        writePrizes(cup, "General Individual", {100, 50});
        const auto addRace = [&](const std::vector<Rider>& riders, common::RaceType type, const auto& divide) {
            cup.addRace(riders, {}, [&](auto& record) {
                record.categoriaCursa = installation().word(common::RaceCategory::cicloCross);
                record.modalitat = installation().word(type);
                record.puntsRepartits = 20;
                divide(record);
            });
        };
        addRace(
            {inLapGroup(1, 1, 20), inLapGroup(4, 2, 15), inLapGroup(2, 1, 20)}, common::RaceType::cicloCross, apart);
        const bool scores = !each.together.isEmpty();
        addRace({inLapGroup(2, 1, scores * 20), inLapGroup(1, 2, scores * 15), inLapGroup(4, 3, scores * 10)},
            each.type, [&](auto& record) { record.numGrups = scores, record.grup(1).categories = each.together; });

        const Computed after = computed(cup);

        EXPECT_EQ(after.remarks.filter("grups de voltes"), QStringList(each.remark));
        EXPECT_EQ(placesAndPrizes(after.standings), "1: 1 100, 2: 1 0, 4: 2 50");
        QStringList titles;
        const StandingsPaper paper = StandingsPaper::read(cup.series(), after.standings);
        for (const ListEntry& general : paper.listsOf({}))
            titles << general.caption();
        EXPECT_EQ(titles, (QStringList{"LA GENERAL - Grup 1", "LA GENERAL - Grup 2"}));
        EXPECT_EQ(paper.listedRaces.back().pointsToWinner, scores * 20);

        addRace(
            {inLapGroup(1, 1, 20), inLapGroup(4, 2, 15), inLapGroup(2, 1, 20)}, common::RaceType::cicloCross, apart);
        EXPECT_EQ(
            !computed(cup).remarks.filter("grups de voltes").isEmpty(), each.remark.contains(text::lapGroupsAreChosen))
            << "only what can still be mended is told again";
    }
}

TEST_F(SeparateGenerals, CategoriesWithoutARaceStandWithThoseOfTheirLastGroupFromWhomTheyNeverRodeApart)
{
    const QStringList groups = {"ELITE SUB23", "SUB21", "JUNIO", "CADET"};
    const struct {
        const char* series;
        std::vector<QStringList> races; ///< the groups of each
        QStringList generals; ///< after the last one
        bool areMixed = false; ///< riders who were apart, which is told
    } cases[] = {
        {"001 Primers", {groups, {groups[0], groups[1]}}, groups},
        {"002 Darrers", {groups, {groups[2], groups[3]}}, groups},
        {"003 Sense una categoria", {groups, {"SUB23", groups[1], groups[3]}}, groups},
        {"004 Un d'ells amb altres", {{"ELITE", "SUB21 SUB23", "JUNIO"}, {"ELITE SUB21", "JUNIO"}},
            {"ELITE SUB21", "SUB23", "JUNIO"}, true},
        {"005 Un de sol", {groups, {groups[0]}}, groups},
        {"006 Un grup sense ningú", {{"MAS30", "ELITE", "JUNIO"}}, {"ELITE", "JUNIO"}},
        {"007 Separats", {{"ELITE", "CADET SUB21 SUB23"}, {"ELITE", "CADET", "SUB23"}},
            {"ELITE", "CADET", "SUB23", "SUB21"}},
        {"008 Junts un dia", {{"ELITE", "SUB21", "CADET"}, {"ELITE SUB21", "CADET"}, {"ELITE", "CADET"}},
            {"ELITE", "SUB21", "CADET"}},
        {"009 Dos que falten", {{"ELITE", "CADET JUNIO SUB21 SUB23"}, {"ELITE", "SUB21", "SUB23"}},
            {"ELITE", "SUB21", "SUB23", "CADET JUNIO"}},
        {"010 Per torns", {groups, {groups[1], groups[2], groups[3]}, {groups[0], groups[2], groups[3]}}, groups},
        {"011 Grups nous", {{"SUB23", "SUB21"}, {"ELITE", "SUB23"}, {"JUNIO", "CADET"}},
            {"ELITE", "SUB23", "SUB21", "JUNIO", "CADET"}},
        {"012 Junts abans de faltar",
            {{"ELITE", "SUB23", "SUB21", "CADET"}, {"ELITE", "SUB23", "CADET SUB21"}, {"ELITE", "SUB23"}},
            {"ELITE", "SUB23", "SUB21", "CADET"}},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.series);
        Season cup(installation(), Season::Kind::points, each.series);
        rankBy(cup, &Settings::perVoltes);
        for (const QStringList& race : each.races)
            rideInGroups(cup, race);
        const Computed after = computed(cup);
        EXPECT_EQ(groupsWithGeneral(cup, after.standings), each.generals);
        EXPECT_EQ(after.remarks.isEmpty(), !each.areMixed) << after.remarks.join('\n').toStdString();
    }
}

TEST_F(SeparateGenerals, TheGeneralPrizesGoToTheFirstLapGroupInWhichSomebodyIsListed)
{
    Season cup(installation(), Season::Kind::points);
    rankBy(cup, &Settings::perVoltes);
    writePrizes(cup, "General Individual", {100, 50});
    rideInGroups(cup, {"MAS30", "ELITE", "SUB23", "SUB21"});
    EXPECT_EQ(placesAndPrizes(computed(cup).standings), "1: 1 100, 2: 1 0, 3: 1 0") << "nobody came in MAS30";
    rideInGroups(cup, {"SUB23", "SUB21"});
    rideInGroups(cup, {"SUB23", "SUB21"});
    constexpr int percentOfRaces = 70;
    cup.race(3)->changeRecord([](auto& record) { record.xifraRepte1 = percentOfRaces; });
    EXPECT_EQ(placesAndPrizes(computed(cup).standings), "1: 0 0, 2: 1 100, 3: 1 0") << "1 has too few races";
}

TEST_F(SeparateGenerals, LapGroupsThatRideTogetherOnceAreNamedAsTheirPointsCannotBeCompared)
{
    Season cup(installation(), Season::Kind::points);
    rankBy(cup, &Settings::perVoltes);
    const auto together = [](auto& record) { test::splitInTwo(record, "'ELITE','SUB23')", "'SUB21')"); };
    cup.addRace({scored(1, 1, 20), scored(2, 1, 20)}, {}, apart);
    EXPECT_EQ(computed(cup).remarks, QStringList());
    cup.addRace({scored(1, 1, 20), scored(2, 2, 15)}, {}, together);
    EXPECT_EQ(computed(cup).remarks.filter("ELITE, SUB23").size(), 1);
}

TEST_F(SeparateGenerals, LapGroupsInOneGeneralAreToldOnceAndThoseInOnePrizeTableAfterEachRace)
{
    const QString inOneTable = text::scoredApart.with("Tots", "ELITE, SUB23");
    const struct {
        const char* series;
        QString Settings::*scope;
        QStringList remarks; ///< after the first race, and after the second
    } cases[] = {{"001 Voltes", &Settings::perVoltes, {inOneTable, inOneTable}},
        {"002 General", &Settings::perGeneral,
            {text::scoredApart.with("LA GENERAL", "ELITE, SUB23") + u' ' + text::generalsOfTheirOwn, ""}}};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.series);
        Season cup(installation(), Season::Kind::points, each.series);
        rankBy(cup, each.scope);
        writePrizes(cup, "Tots", {60});
        setup::PrizeList{{{"Tots", common::CategorySet({"ELITE", "SUB23"})}}}.write(cup.folder());
        for (const QString& told : each.remarks) {
            cup.addRace({scored(1, 1, 20), scored(2, 1, 20)}, {}, [&](auto& record) {
                record.categoriaCursa = installation().word(common::RaceCategory::cicloCross);
                apart(record);
            });
            EXPECT_EQ(computed(cup).remarks.join(u' '), told);
        }
    }
}

TEST_F(SeparateGenerals, APrizeGroupPaysTheWinnerOfEachCourse)
{
    Season cup(installation(), Season::Kind::points);
    writePrizes(cup, "Tots", {100, 50});
    setup::PrizeList{{{"Tots", common::CategorySet({"ELITE", "SUB23", "SUB21"})}}}.write(cup.folder());
    cup.addRace({on(1, scored(1, 1, 20)), on(2, scored(2, 1, 20)), on(2, scored(3, 2, 15)), on(3, scored(4, 1, 20))},
        {}, withCourses(3));

    const Standings standings = standingsOf(cup);

    EXPECT_EQ(riderOf(standings, 1).premiCategoria, 100);
    EXPECT_EQ(riderOf(standings, 2).premiCategoria, 100);
    EXPECT_EQ(riderOf(standings, 3).premiCategoria, 50);
    EXPECT_EQ(riderOf(standings, 4).premiCategoria, 100);
    EXPECT_EQ(riderOf(standings, 4).clasificacio, 1);
}

TEST_F(SeparateGenerals, GeneralPrizesThatOnlyTheFirstCourseHasAreTold)
{
    Season cup(installation(), Season::Kind::points);
    cup.addRace({on(1, scored(1, 1, 20)), on(2, scored(2, 1, 20))}, {}, withCourses(2));
    EXPECT_EQ(computed(cup).remarks, QStringList());
    writePrizes(cup, "General Individual", {100, 50});
    const Computed general = computed(cup);
    EXPECT_EQ(riderOf(general.standings, 1).premiGeneral, 100);
    // The same categories ride both, so that a table of the other course would be paid on the first one too.
    EXPECT_EQ(general.remarks,
        QStringList(text::generalPrizesOfFirstCourse.with(
            "General Individual", "LA GENERAL - Cursa 1", text::dadesDeLaChallenge, text::jerseysAndPrizes)));
}

TEST_F(SeparateGenerals, CoursesKeepTheirGeneralsAfterARaceWithOneAndWhoChangesBetweenThemIsNamed)
{
    Season cup(installation(), Season::Kind::points);
    writePrizes(cup, "General Individual", {100, 50});
    cup.addRace({on(1, scored(1, 1, 20)), on(1, scored(4, 2, 15)), on(2, scored(2, 1, 20)), on(2, scored(3, 2, 15))},
        {}, withCourses(2));
    // 4 and 5 still have the numbers of another event, from which their list was copied.
    cup.addRace({scored(2, 1, 20), scored(1, 2, 15), on(2, scored(4, 3, 10)), on(3, scored(5, 4, 5))});

    const Computed together = computed(cup);

    EXPECT_EQ(placesAndPrizes(together.standings), "1: 1 100, 2: 1 0, 3: 2 0, 4: 2 50, 5: 3 0");
    EXPECT_TRUE(together.remarks.contains(text::coursesRodeTogether.with("26-04-02 Cursa 2", "26-04-01 Cursa 1")));

    cup.addRace({on(1, scored(1, 1, 20)), on(1, scored(2, 2, 15)), on(2, scored(3, 1, 20))}, {}, withCourses(2));
    EXPECT_EQ(computed(cup).remarks.filter("recorregut,"),
        QStringList(text::pointsOfOtherCourse.with("2 (Cursa 2 - Cursa 1)")));
}

TEST_F(SeparateGenerals, ACourseThatALaterRaceLacksKeepsItsGeneral)
{
    Season cup(installation(), Season::Kind::points);
    std::vector riders = {on(1, scored(1, 1, 20)), on(2, scored(2, 1, 20)), on(3, scored(3, 1, 20))};
    cup.addRace(riders, {}, withCourses(3));
    riders.pop_back();
    cup.addRace(riders, {}, withCourses(2));

    const Computed both = computed(cup);

    EXPECT_EQ(riderOf(both.standings, 3).clasificacio, 1);
    EXPECT_EQ(both.remarks, QStringList());
}

}
