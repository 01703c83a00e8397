#include "screens/hand_off.h"

#include "challenge/lists/rider_lists.h"
#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "results/run/classification_run.h"
#include "screens/display/ranked_lists.h"
#include "setup/ties/race_rules.h"
#include "support/desk/hands.h"
#include "support/office.h"
#include "support/series/season.h"

namespace screens {

namespace {

using Kind = test::Season::Kind;

class HandingOff : public test::Office {
protected:
    QString folder() const { return installation().folders().transferencia; }
    QString shown(const QString& values, const QString& table = shownRace) const
    {
        const auto rows = platform::Database(platform::joined(folder(), files::raceDatabase))
                              .read("SELECT " + values + " FROM " + table + " ORDER BY dorsal", {},
                                  [](const platform::Row& row) { return row.text(0); });
        return QStringList(rows.begin(), rows.end()).join(u' ');
    }
};

/// Arrived, but nobody has pressed "classification" yet.
racedata::Rider finished(int bib, int arrival, const QString& time)
{
    racedata::Rider rider = test::timed(bib, 0, time);
    rider.arribada = arrival;
    rider.tempsTotal.clear();
    return rider;
}

TEST_F(HandingOff, ShowsTheStageAndTheGeneralWithItAndChangesNothing)
{
    test::Season tour(installation(), Kind::stages);
    tour.addRace({test::timed(1, 1, "03:00:00"), test::timed(2, 2, "03:00:10"), test::timed(3, 3, "03:00:30")});
    tour.addRace(
        {finished(1, 2, "02:00:20"), finished(2, 1, "02:00:00"), test::unplaced(3, racedata::Status::notArrived)});
    const auto race = tour.race(2);
    const auto before = ridersOf(*race);
    const QByteArray record = *platform::readBytes(race->file(files::raceRecord));

    HandOff::of(*race, asOnPaper(*race)).write(Extent::opening);
    EXPECT_EQ(shown("arribada||'|'||tempsTotal"), "2|02:00:20 1|02:00:00 0|");
    EXPECT_EQ(shown("tempsGen", shownGeneral), "05:00:20 05:00:10");
    EXPECT_EQ(ScreenState::read(folder()), (ScreenState{true, 0, true}));
    EXPECT_EQ(
        common::RegistreCursa::read(*platform::readBytes(platform::joined(folder(), files::raceRecord))).camiCursa,
        race->folder());

    HandOff::of(*race, asOnPaper(*race)).write(Extent::results);
    EXPECT_EQ(shown("tempsGen", shownGeneral), "05:00:20 05:00:10") << "the stage counts once";
    EXPECT_EQ(ScreenState::read(folder()), (ScreenState{true, 0, false}));
    EXPECT_TRUE(ridersOf(*race) == before);
    EXPECT_EQ(platform::readBytes(race->file(files::raceRecord)), record);
}

/// After it the paper is computed in earnest, and must say the same.
TEST_F(HandingOff, TheGeneralOnTheScreenIsThatOfThePaper)
{
    const struct {
        const char* whoCounts;
        const char* general;
    } cases[] = {
        {"terminar", "2|04:59:55 1|05:00:10"},
        {"no terminar", "2|04:59:55 1|05:00:10 3|05:00:30"}, // 3 gets the time of the last one
    };
    int number = 1;
    for (const auto& each : cases) {
        SCOPED_TRACE(each.whoCounts);
        test::Season tour(installation(), Kind::stages, QString("00%1 Volta").arg(number++));
        tour.set([&](common::RegistreChallenge& series) {
            series.acabar = each.whoCounts;
            series.bonifArribada = "15";
        });
        tour.addRace({test::timed(1, 1, "03:00:00"), test::timed(2, 2, "03:00:10"), test::timed(3, 3, "03:00:30")});
        auto winner = finished(2, 1, "02:00:00"), penalised = finished(1, 2, "02:00:00");
        penalised.penalTemps = "00:00:10";
        tour.addRace({penalised, winner, test::unplaced(3, racedata::Status::withdrawn)});
        const auto race = tour.race(2);

        HandOff::of(*race, asOnPaper(*race)).write(Extent::opening);
        QStringList shownThere = shown("dorsal||'|'||tempsGen", shownGeneral).split(u' ');
        std::ranges::sort(shownThere, {}, [](const QString& rider) { return rider.section(u'|', 1); });
        EXPECT_EQ(shownThere.join(u' '), each.general);

        results::ferClassificacioCursa(*race);
        const auto paper = challenge::calculaChallenge(tour.series(), {.lastRace = 2});
        QStringList printed;
        for (const auto& placed : challenge::classificacioGeneral(paper->standings, challenge::Course::any))
            printed.append(QString("%1|%2").arg(placed->dorsal).arg(placed->tempsTotal));
        EXPECT_EQ(printed.join(u' '), each.general);
    }
}

TEST_F(HandingOff, OfTwoCoursesTheScreenHasTheGeneralThatHangsOnTheWallForTheChosenOne)
{
    int number = 1;
    for (const bool rideTogether : {false, true}) { // in the second stage
        test::Season tour(installation(), Kind::stages, QString("00%1 Volta").arg(number++));
        const auto divide = [](common::RegistreCursa& record) {
            record.categoriesRepetides = "S";
            record.numGrups = 2;
        };
        const auto onTheirCourses = [](std::vector<racedata::Rider> riders) {
            for (racedata::Rider& rider : riders)
                rider.numCursa = rider.dorsal % 2 + 1;
            return riders;
        };
        tour.addRace(onTheirCourses({test::timed(1, 2, "03:00:10"), test::timed(2, 1, "04:00:00"),
                         test::timed(3, 1, "03:00:00"), test::timed(4, 2, "04:00:05")}),
            {}, divide);
        tour.addRace(onTheirCourses({finished(1, 1, "02:00:00"), finished(2, 2, "02:00:20"), finished(3, 3, "02:00:30"),
                         finished(4, 4, "02:00:40")}),
            {}, rideTogether ? nullptr : std::function(divide));
        const auto race = tour.race(2);
        HandOff::of(*race, asOnPaper(*race)).write(Extent::opening);
        QStringList shown, printed;
        for (const int course : {1, 2}) {
            chooseRace(installation().folders(), course);
            const auto there = ShownFolder(installation(), folder(), ShownFolder::Kind::display).look();
            EXPECT_EQ(there->race, rideTogether ? 0 : course);
            const RankedLists lists = RankedLists::of(*there);
            for (const racedata::Rider& rider : lists.races.front().general)
                shown.append(QString("%1: %2-%3").arg(course).arg(rider.clasificacio).arg(rider.dorsal));
        }
        results::ferClassificacioCursa(*race);
        const auto paper = challenge::calculaChallenge(tour.series(), {.lastRace = 2});
        for (const auto course : {challenge::Course::longer, challenge::Course::shorter})
            for (const auto& placed : challenge::classificacioGeneral(paper->standings, course))
                printed.append(QString("%1: %2-%3").arg(int(course)).arg(placed.place).arg(placed->dorsal));
        EXPECT_EQ(shown, printed);
        EXPECT_EQ(shown, QStringList({"1: 1-2", "1: 2-4", "2: 1-1", "2: 2-3"}));
    }
}

TEST_F(HandingOff, TellsOnceWhichEarlierStageWasCorrectedAndNotClassifiedAgain)
{
    test::Season tour(installation(), Kind::stages);
    tour.addRace({test::timed(1, 1, "03:00:00"), test::timed(2, 2, "03:00:10")});
    tour.addRace({finished(1, 1, "02:00:00")});
    results::ferClassificacioCursa(*tour.race(1));
    const auto race = tour.race(2);
    const auto remarks = [&](Extent extent) {
        HandOff::Earlier earlier;
        HandOff::of(*race, asOnPaper(*race)).write(Extent::opening, earlier);
        return HandOff::of(*race, asOnPaper(*race)).write(extent, earlier);
    };
    EXPECT_EQ(remarks(Extent::opening), QStringList());

    tour.race(1)->store(common::Change::finishes, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET temps='03:00:40' WHERE dorsal=1");
    });
    EXPECT_EQ(remarks(Extent::opening).size(), 1);
    EXPECT_EQ(remarks(Extent::results), QStringList()) << "not after each finish";
}

TEST_F(HandingOff, OfAnEventOfTwoRacesTheScreensShowTheOneInWorkOrEachForItself)
{
    const auto race = this->race(4);
    race->store(common::Change::riders, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET retirat='',arribada=dorsal,temps='01:00:0'||dorsal,"
                        "categoria=iif(dorsal%2,'ELITE','SUB23')");
    });
    race->changeRecord([&](common::RegistreCursa& record) {
        record.titolCursa = "Clàssica";
        record.categoriaCursa = installation().word(common::RaceCategory::elitesSub23);
        test::splitInTwo(record, "'ELITE')", "'SUB23')");
    });
    const struct {
        int chosen;
        const char* title;
        QStringList lists; ///< places and bibs
    } cases[] = {
        {2, "Clàssica · Cursa 2", {": 1-2 2-4"}},
        {0, "Clàssica", {"Cursa 1: 1-1 2-3", "Cursa 2: 1-2 2-4"}},
    };
    for (const auto& [chosen, title, lists] : cases) {
        HandOff::of(*race, asOnPaper(*race), chosen).write(Extent::withGeneral);
        const auto there = ShownFolder(installation(), folder(), ShownFolder::Kind::display).look();
        EXPECT_EQ(there->record.titolCursa, title);
        QStringList shown;
        for (const ShownGroup& each : RankedLists::of(*there).races) {
            shown.append(each.title + ':');
            for (const racedata::Rider& rider : each.race)
                shown.back() += QString(" %1-%2").arg(rider.clasificacio).arg(rider.dorsal);
        }
        EXPECT_EQ(shown, lists);
    }
}

TEST_F(HandingOff, ARelayTeamIsShownInTheRaceOfItsFirstLegWhoeverCameIn)
{
    const auto race = this->race(6);
    race->changeRecord([&](common::RegistreCursa& record) {
        record.categoriaCursa = installation().word(common::RaceCategory::mountainBike);
        record.modalitat = installation().word(common::RaceType::skySpeed);
        record.particioProves = 2;
        test::splitInTwo(record, "'ELITE')", "'SUB23')");
    });
    race->store(common::Change::finishes, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET dorsal=(id+2)/3,copa=substr('abcabc',id,1),"
                        "categoria=iif(id IN (1,5,6),'ELITE','SUB23')");
        transaction.run("UPDATE master SET retirat='',arribada=1,clasificacio=1,temps='01:00:00' WHERE copa='c'");
    });
    for (const Results& results : {asOnPaper(*race), asStored()}) {
        HandOff::of(*race, results).write(Extent::opening);
        const auto there = ShownFolder(installation(), folder(), ShownFolder::Kind::display).look();
        QStringList shown;
        for (const ShownGroup& each : RankedLists::of(*there).races)
            for (const racedata::Rider& rider : each.race)
                shown.append(QString("%1: %2").arg(each.title).arg(rider.dorsal));
        EXPECT_EQ(shown, QStringList({"Cursa 1: 1", "Cursa 2: 2"}));
    }
}

TEST_F(HandingOff, ARaceThatTheFirstToArriveNeedNotWinStandsAsOnPaper)
{
    using C = common::RaceCategory;
    using T = common::RaceType;
    const struct {
        C category;
        T event, firstRace; ///< at a schools event that one has its own
    } cases[] = {
        {C::elitesSub23, T::eliminacio, T::none},
        {C::escoles, T::linea, T::sprintsPerPunts},
    };
    for (const auto& [category, event, firstRace] : cases) {
        SCOPED_TRACE(int(category));
        const auto race = this->race(4, QString("Cursa %1").arg(int(category)));
        race->changeRecord([&](common::RegistreCursa& record) {
            record.categoriaCursa = installation().word(category);
            record.modalitat = installation().word(event);
            record.grup(1).titol = installation().word(firstRace);
        });
        setup::RaceRules::settle(*race);
        race->store(common::Change::finishes, [](platform::Transaction& transaction) {
            transaction.run("UPDATE master SET retirat='',arribada=dorsal,temps='01:00:0'||dorsal,puntos=dorsal");
        });
        HandOff::of(*race, asOnPaper(*race), 1).write(Extent::opening);
        const auto there = ShownFolder(installation(), folder(), ShownFolder::Kind::display).look();
        const auto bibs = [](const std::vector<racedata::Rider>& riders) {
            QStringList named;
            for (const racedata::Rider& rider : riders)
                named.append(QString::number(rider.dorsal));
            return named.join(u' ');
        };
        EXPECT_EQ(bibs(RankedLists::of(*there).races.front().race), "4 3 2 1");
        EXPECT_EQ(bibs(results::ferClassificacioCursa(*race).front().riders), "4 3 2 1");
    }
}

TEST_F(HandingOff, SetsTheLayoutThatTheKindOfRaceBeginsWith)
{
    const struct {
        common::RaceCategory category;
        int layout;
    } cases[] = {
        {common::RaceCategory::elitesUci, 1},
        {common::RaceCategory::cicloCross, 0},
        {common::RaceCategory::cadets, 2},
    };
    const auto race = this->race(2);
    for (const auto& each : cases) {
        SCOPED_TRACE(int(each.category));
        ScreenSettings{2, 1, 2, 1}.write(folder(), 0);
        race->changeRecord([&](auto& record) { record.categoriaCursa = installation().word(each.category); });
        HandOff::of(*race, asOnPaper(*race)).write(Extent::opening);
        EXPECT_EQ(ScreenSettings::read(folder(), 0), (ScreenSettings{each.layout, 1, 2, 0}));
    }
}

TEST_F(HandingOff, TellsThatTheFolderIsGoneAndGoesOnOnceItIsBack)
{
    const auto race = this->race(3);
    Feed feed;
    QStringList outcomes;
    QObject::connect(&feed, &Feed::written, &feed, [&](Extent, const QString& failure) { outcomes.append(failure); });
    const QString aside = folder() + " 2";
    platform::move(folder(), aside);
    feed.send(HandOff::of(*race, asOnPaper(*race)), Extent::opening);
    feed.finish();
    ASSERT_EQ(outcomes.size(), 1);
    EXPECT_TRUE(outcomes[0].contains(folder()));

    platform::move(aside, folder());
    feed.send(HandOff::of(*race, asOnPaper(*race)));
    feed.finish();
    EXPECT_EQ(outcomes.last(), "");
    EXPECT_EQ(shown("dorsal"), "1 2 3");
}

TEST_F(HandingOff, AFileThatIsMissingOrNotWholeGivesNothingAndIsLeftAlone)
{
    const QString state = platform::joined(folder(), "actual.dat");
    EXPECT_EQ(ScreenState::read(folder()), std::nullopt);
    EXPECT_FALSE(platform::exists(state));
    platform::writeLines(state, {" 1 ", " 0 "});
    EXPECT_EQ(ScreenState::read(folder()), std::nullopt);
}

}

}
