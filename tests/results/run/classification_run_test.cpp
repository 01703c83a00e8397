#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "printing/race/rider_columns.h"
#include "racedata/ranking/sprint_file.h"
#include "racedata/texts.h"
#include "racedata/timing/start_offsets.h"
#include "results/run_fixture.h"
#include "results/texts.h"
#include "setup/race/time_limit.h"

namespace results {

using racedata::Rider;

class ClassificationRunTest : public RunTest { };

TEST_F(ClassificationRunTest, ATrackMeetingIsRankedByThePointsOfItsEvents)
{
    const auto race = finishedRace(4);
    changeRiders(*race, [](Rider& rider) {
        rider.temps = rider.dorsal == 1 ? "00:05:00" : "00:01:00"; // left over from a road finish
        rider.puntsChallenge = rider.dorsal == 3 ? 27 : rider.dorsal == 1 ? 7.5 : 0;
    });
    race->letGoWhile([&] {
        const QString meeting = platform::joined(installation().folders().pista, platform::nameOf(race->folder()));
        platform::move(race->folder(), meeting);
        return meeting;
    });
    const auto results = ferClassificacioCursa(*race);
    ASSERT_EQ(results.size(), 1u);
    EXPECT_EQ(shown(results[0].riders), QStringList({"1 b3", "2 b1 +mt.", "3* b2 +mt.", "3* b4 +mt."}));
    EXPECT_EQ(results[0].record.grup(1).tempsGuanyador, QString());
    QStringList points;
    for (const printing::RiderRow& row : printing::rowsOf(results[0], results[0].riders))
        points.append(printing::show::points(row));
    EXPECT_EQ(points, QStringList({"27", "7,5", "0", "0"}));

    // Another group than that of the first two, whose points are none of theirs.
    changeRiders(*race, [](Rider& rider) { rider.clasChallenge = rider.dorsal == 3 ? 3 : rider.dorsal == 1 ? 1 : 2; });
    EXPECT_EQ(
        shown(ferClassificacioCursa(*race)[0].riders), QStringList({"1 b1", "2* b2 +mt.", "2* b4 +mt.", "4 b3 +mt."}));
}

TEST_F(ClassificationRunTest, ARoadRaceAsItReallyHappens)
{
    const auto race = raceWith(10,
        {
            {4, "03:00:00", 1},
            {7, "03:00:00", 2},
            {1, "03:00:00", 2}, // side by side with 7
            {2, "03:01:05", 4},
            {3, "03:18:00", 5}, // just inside the limit of 10 %
            {5, "03:18:01", 6}, // a second outside
            {6, "99:99:99", 7}, // nobody took his time
            {8, "02:40:00", 8, 0, "R"},
        });
    const auto results = ferClassificacioCursa(*race);
    ASSERT_EQ(results.size(), 1u);
    EXPECT_EQ(shown(results[0].riders),
        QStringList(
            {"1 b4", "2* b1 +mt.", "2* b7 +mt.", "4 b2 +1:05 min.", "5 b3 +18:00 min.", "6 b6", "7 b5 +18:01 min. F"}));
    QStringList out;
    for (const Rider& rider : results[0].notClassified)
        out.append(QString::number(rider.dorsal) + letterOf(rider.retirat));
    EXPECT_EQ(out, QStringList({"5F", "8R", "9A", "10A"}));

    const common::RegistreCursa& record = race->record();
    EXPECT_EQ(record.inscrits, 10);
    EXPECT_EQ(record.classificats, 6);
    EXPECT_EQ(record.retirats, 3);
    EXPECT_EQ(record.foraControl, 1);
    EXPECT_EQ(record.grup(1).tempsGuanyador, "03:00:00");
    EXPECT_EQ(record.grup(1).mitjana, 47.5);
    EXPECT_EQ(rider(*race, 8).tempsTotal, "");

    changeRiders(*race, [](Rider& rider) { rider.bonifManual = rider.dorsal == 4 ? "00:10:00" : ""; });
    ferClassificacioCursa(*race);
    EXPECT_EQ(record.grup(1).tempsGuanyador, "02:50:00");
    EXPECT_EQ(record.grup(1).mitjana, 47.5) << "nobody rides faster for a bonus";

    changeRiders(*race, [](Rider& rider) { rider.temps.clear(); });
    ferClassificacioCursa(*race);
    EXPECT_EQ(record.grup(1).mitjana, 0) << "nobody has a time any more";
}

TEST_F(ClassificationRunTest, WhoeverArrivedWithoutATimeDoesNotWinAndIsNamed)
{
    const struct {
        const char* times[4];
        QStringList places;
        const char* named;
    } cases[] = {
        {{"02:31:07", "00:00:00", "02:31:20", ""}, {"1 b1", "2 b3 +13 seg.", "3 b2", "4 b4"}, "2, 4"},
        {{"00:00:00", "02:31:07", "02:31:20", "99:99:99"}, {"1 b2", "2 b3 +13 seg.", "3 b1", "4 b4"}, "1"},
        {{"00:00:00", "00:00:00", "00:00:00", "00:00:00"}, {"1 b1", "2 b2 +mt.", "3 b3 +mt.", "4 b4 +mt."}, ""},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.named);
        const auto& [first, second, third, fourth] = c.times;
        const auto race = raceWith(4, {{1, first, 1}, {2, second, 2}, {3, third, 3}, {4, fourth, 4}});
        ClassificationRun run(*race);
        std::vector<printing::ClassifiedRace> results;
        race->store(common::Change::places, [&](platform::Transaction& t) { results = run.classify(t); });
        EXPECT_EQ(shown(results[0].riders), c.places);
        const QString remark = text::arrivedWithoutTime.with(c.named, text::canviarTemps);
        EXPECT_EQ(run.remarks().contains(remark), *c.named != 0) << run.remarks().join('\n').toStdString();
    }
}

TEST_F(ClassificationRunTest, ARelayTeamIsClassifiedWithWhoeverBringsItHome)
{
    const auto race = finishedRelay(6);
    changeRiders(*race, [](Rider& rider) {
        rider.retirat
            = rider.copa == u'b' && rider.dorsal < 3 ? racedata::Status::arrived : racedata::Status::notArrived;
    });
    ClassificationRun run(*race);
    race->store(common::Change::places, [&](platform::Transaction& transaction) { run.classify(transaction); });
    run.finish(*race);
    const common::RegistreCursa& record = race->record();
    EXPECT_EQ(std::tuple(record.inscrits, record.classificats, record.retirats), std::tuple(6, 4, 2));
    EXPECT_EQ(run.remarks(), QStringList(QString(text::stillOnTheRoad.with(1, "3"))));
}

TEST_F(ClassificationRunTest, NoRelayTeamIsNamedBecauseItsLastLegStartsWithAnotherCategory)
{
    const auto race = finishedRelay(8);
    changeRiders(*race, [](Rider& rider) {
        const bool startsLater = rider.dorsal == 4;
        rider.categoria = rider.copa == u'a' && !startsLater ? "ELITE" : "SUB23";
        rider.difTemps = startsLater ? "0:02:00" : "0:00:00";
        rider.temps = "01:00:00";
        rider.tempsArribada = startsLater ? "01:02:00:000" : "01:00:00:000";
    });
    ClassificationRun run(*race);
    race->store(common::Change::places, [&](platform::Transaction& transaction) { run.classify(transaction); });
    EXPECT_EQ(run.remarks(), QStringList());
}

TEST_F(ClassificationRunTest, WhoeverStillHasHisStartOffsetIsNamed)
{
    const auto race = raceWith(4, {{1, "01:05:00", 1}, {2, "01:06:00", 2}, {3, "01:07:00", 3}, {4, "01:12:00", 4}});
    const auto remarksWith = [&](auto change) {
        changeRiders(*race, change);
        ClassificationRun run(*race);
        race->store(common::Change::places, [&](platform::Transaction& transaction) { run.classify(transaction); });
        return run.remarks().join('\n');
    };
    const QString left = text::startOffsetsLeft.with("4", text::calcularRetrasTempsSortida),
                  other = text::otherOffsetThanCategory.with("4");

    const QString typedLater = remarksWith([](Rider& rider) {
        rider.categoria = "ELITE";
        rider.difTemps = "0:05:00";
        if (rider.dorsal == 4) // typed after the others' were taken off
            return;
        std::vector<Rider> typed{rider};
        racedata::restaDifTemps(typed);
        rider = typed.front();
    });
    EXPECT_TRUE(typedLater.contains(left) && !typedLater.contains(other)) << typedLater.toStdString();
    const QString movedHere = remarksWith([](Rider& rider) {
        if (rider.dorsal == 4)
            rider.difTemps.clear();
    });
    EXPECT_TRUE(movedHere.contains(other) && !movedHere.contains(left)) << movedHere.toStdString();
    const QString firstOfHisCategory = remarksWith([](Rider& rider) {
        if (rider.dorsal < 3)
            return;
        rider.categoria = "SUB23";
        rider.difTemps.clear();
        if (rider.dorsal == 3)
            rider.retirat = racedata::Status::notArrived;
    });
    EXPECT_FALSE(firstOfHisCategory.contains(other)) << firstOfHisCategory.toStdString();
}

TEST_F(ClassificationRunTest, ASecondRunChangesNothingAndACorrectionIsFollowed)
{
    const auto race = raceWith(6, {{1, "01:00:00", 1}, {2, "01:02:00", 2}, {3, "01:30:00", 3}});
    ferClassificacioCursa(*race);
    const auto database = platform::readBytes(race->file("cursa.mdb"));
    const auto record = platform::readBytes(race->file("volta.dat"));
    ferClassificacioCursa(*race);
    EXPECT_EQ(platform::readBytes(race->file("volta.dat")), record);
    EXPECT_TRUE(platform::readBytes(race->file("cursa.mdb")) == database);

    EXPECT_EQ(rider(*race, 3).retirat, racedata::Status::outsideLimit);
    changeRiders(*race, [](Rider& rider) {
        if (rider.dorsal == 3)
            rider.temps = "01:03:00";
        if (rider.dorsal == 1)
            rider.retirat = racedata::Status::withdrawn;
    });
    EXPECT_EQ(shown(ferClassificacioCursa(*race)[0].riders), QStringList({"1 b2", "2 b3 +1:00 min."}));
    EXPECT_EQ(rider(*race, 1).clasificacio, 0) << "no place is left to a rider taken out";
}

TEST_F(ClassificationRunTest, ARunThatFailsHalfWayLeavesTheFormerPlaces)
{
    const auto race = finishedRace(3);
    ferClassificacioCursa(*race);
    changeRiders(*race, [](Rider& rider) { rider.temps = rider.dorsal == 3 ? "00:30:00" : rider.temps; });
    const auto before = ridersOf(*race);
    RunOptions options;
    options.progress = [](int percent) {
        if (percent > 50)
            throw platform::Failure("the disk is full");
    };
    EXPECT_THROW(ferClassificacioCursa(*race, options), platform::Failure);
    EXPECT_EQ(ridersOf(*race), before);
}

TEST_F(ClassificationRunTest, LappedRidersAndThoseWithoutAPlaceOnACircuit)
{
    const auto race
        = raceWith(4, {{1, "02:00:00", 1}, {2, "02:01:00", 2, 1}, {3, "02:00:30", 3}, {4, "02:02:00", 4, 1}});
    race->changeRecord([](common::RegistreCursa& record) {
        record.tipusEscenari = "Circuito";
        record.grup(1).voltes = 21;
    });
    const auto results = ferClassificacioCursa(*race);
    QStringList order;
    for (const Rider& rider : results[0].riders)
        order.append(QString::number(rider.dorsal) + u' ' + rider.tempsTotal + rider.diferencia.left(3));
    // A lap behind means that the time is stretched to the whole distance.
    EXPECT_EQ(order, QStringList({"1 02:00:00", "3 02:00:3030", "2 02:07:03 1 ", "4 02:08:06 1 "}));
}

TEST_F(ClassificationRunTest, EachRaceOfADayHasItsPlacesLimitAndSpeed)
{
    const auto race = raceWith(6,
        {
            {1, "02:00:00", 1}, // ELITE
            {4, "02:10:00", 2},
            {2, "02:30:00", 3}, // SUB23
            {5, "02:50:00", 4},
            {3, "01:00:00", 1}, // SUB21
            {6, "01:30:00", 2},
        });
    race->changeRecord([](common::RegistreCursa& record) {
        record.numGrups = 4; // nobody has chosen the categories of the last
        record.grup(1).categories = "'ELITE',)";
        record.grup(2).categories = "'SUB23',)";
        record.grup(3).categories = "'SUB21',)";
        record.grup(1).km = 80;
        record.grup(2).km = 75;
        record.grup(3).km = 40;
    });
    const auto results = ferClassificacioCursa(*race);
    ASSERT_EQ(results.size(), 3u);
    EXPECT_EQ(results[2].race, 1) << "the race that is looked at comes last";
    EXPECT_EQ(shown(results[2].riders), QStringList({"1 b1", "2 b4 +10:00 min."}));
    EXPECT_EQ(shown(results[0].riders), QStringList({"1 b2", "2 b5 +20:00 min. F"}));
    EXPECT_EQ(shown(results[1].riders), QStringList({"1 b3", "2 b6 +30:00 min. F"}));
    EXPECT_EQ(rider(*race, 5).clasificacio, 2);
    EXPECT_EQ(race->record().grup(2).mitjana, 30);
    EXPECT_EQ(race->record().grup(3).tempsGuanyador, "01:00:00");
    EXPECT_EQ(race->record().foraControl, 0);
    RunOptions second;
    second.race = 2;
    EXPECT_EQ(ferClassificacioCursa(*race, second).back().race, 2);
    EXPECT_EQ(race->record().foraControl, 1);
    race->changeRecord([this](common::RegistreCursa& record) {
        record.categoriaCursa = installation().word(common::RaceCategory::triatlo);
    });
    ferClassificacioCursa(*race);
    EXPECT_EQ(race->record().grup(2).mitjana, 32) << "over the whole course, not its first leg";
    EXPECT_EQ(race->record().grup(2).km, 75);
}

TEST_F(ClassificationRunTest, WhoChangesToAnotherPointsRaceHasThePointsOfItsSprints)
{
    const auto race = finishedRace(5); // ELITE 1 4, SUB23 2 5
    race->changeRecord([&](common::RegistreCursa& record) {
        test::splitInTwo(record, "'ELITE')", "'SUB23')");
        record.modalitat = installation().word(common::RaceType::sprintsPerPunts);
        record.ordreGeneral = "voltes,[puntos] DESC,[Pllocs] DESC,[Sllocs] DESC,arribada,dorsal";
    });
    racedata::gravaEsprints(race->file(racedata::sprintFileOf(1)), {{{{1, 4}}}, 1});
    racedata::gravaEsprints(race->file(racedata::sprintFileOf(2)), {{{{5, 2}}}, 1});
    changeRiders(*race, [](Rider& rider) {
        rider.puntos = rider.dorsal == 1 ? 9 : rider.dorsal == 4 ? 0 : 3; // by another scale
        rider.retirat = rider.dorsal == 4 ? racedata::Status::withdrawn : racedata::Status::arrived;
    });
    const auto placesAs = [&](const char* category) {
        changeRiders(*race, [&](Rider& rider) { rider.categoria = rider.dorsal == 1 ? category : rider.categoria; });
        QStringList places;
        for (const auto& result : ferClassificacioCursa(*race))
            for (const Rider& rider : result.riders)
                places << QString("%1:%2").arg(rider.dorsal).arg(rider.puntos);
        return places.join(u' ');
    };
    EXPECT_EQ(placesAs("ELITE"), "2:3 5:3 1:9") << "nobody has changed";
    EXPECT_EQ(placesAs("SUB23"), "2:3 5:3 1:0");
    EXPECT_EQ(placesAs("ELITE"), "2:3 5:3 1:5");
    EXPECT_EQ(rider(*race, 4).puntos, 0) << "who has withdrawn has lost his";
    race->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'SUB23')", "'ELITE')"); });
    EXPECT_EQ(placesAs("ELITE"), "1:5 2:3 5:3") << "the races have changed their numbers";
    race->changeRecord([](common::RegistreCursa& record) {
        test::splitInTwo(record, "'ELITE')", "'SUB23')");
        record.numGrups = 3;
        record.grup(3).categories = "'SUB21')";
    });
    EXPECT_EQ(placesAs("SUB21").section(u' ', -2), "3:3 1:0") << "whose race has no sprints yet";
}

TEST_F(ClassificationRunTest, MenAndWomenWhoStartInGroupsAreTwoRaces)
{
    const auto race = finishedRace(4);
    changeRiders(*race, [](Rider& rider) { rider.categoria = rider.dorsal % 2 ? "O-MAS" : "O-FEM"; });
    race->changeRecord([&](common::RegistreCursa& record) {
        record.modalitat = installation().word(common::RaceType::contrarrellotgeGrups);
        record.categoriesProva = "'O-MAS','O-FEM')";
        record.grup(1).km = 40;
    });
    const auto results = ferClassificacioCursa(*race);
    ASSERT_EQ(results.size(), 2u);
    EXPECT_GT(race->record().grup(2).mitjana, 0) << "over the same course";
    EXPECT_EQ(results[0].record.grup(2).km, 40);
    EXPECT_EQ(shown(results[1].riders), QStringList({"1 b1", "2 b3 +2:00 min."}));
    EXPECT_EQ(shown(results[0].riders), QStringList({"1 b2", "2 b4 +2:00 min."}));

    const auto withOneOfAnotherCategory = [&](racedata::Status status) {
        changeRiders(*race, [&](Rider& rider) {
            if (rider.dorsal == 4)
                std::tie(rider.categoria, rider.retirat) = std::tuple("ELITE", status);
        });
        return ferClassificacioCursa(*race).size();
    };
    EXPECT_EQ(withOneOfAnotherCategory(racedata::Status::arrived), 1u) << "he would be in neither";
    EXPECT_EQ(withOneOfAnotherCategory(racedata::Status::notArrived), 2u);
}

TEST_F(ClassificationRunTest, WhereACategoryRidesInSeveralRacesItsNumberTellsThemApart)
{
    const auto race = finishedRace(4);
    changeRiders(*race, [](Rider& rider) {
        rider.categoria = "ELITE";
        rider.numCursa = rider.dorsal % 2 + 1;
    });
    race->changeRecord([](common::RegistreCursa& record) {
        record.numGrups = 2;
        record.categoriesRepetides = "S";
        record.grup(1).categories = record.grup(2).categories = "'ELITE',)";
    });
    const auto results = ferClassificacioCursa(*race);
    EXPECT_EQ(shown(results[1].riders), QStringList({"1 b2", "2 b4 +2:00 min."}));
    EXPECT_EQ(shown(results[0].riders), QStringList({"1 b1", "2 b3 +2:00 min."}));
}

TEST_F(ClassificationRunTest, ChoosesPopularOrCompetitionRiders)
{
    const auto race = finishedRace(4);
    changeRiders(*race, [](Rider& rider) { rider.competicion = rider.dorsal < 3 ? "P" : "C"; });
    race->changeRecord([](common::RegistreCursa& record) { record.competicio = "C"; });
    EXPECT_EQ(shown(ferClassificacioCursa(*race)[0].riders), QStringList({"1 b3", "2 b4 +1:00 min."}));
    EXPECT_EQ(rider(*race, 1).clasificacio, 0);
    race->changeRecord([](common::RegistreCursa& record) { record.competicio = "P"; });
    EXPECT_EQ(shown(ferClassificacioCursa(*race)[0].riders), QStringList({"1 b1", "2 b2 +1:00 min."}));

    // Who came too late among the others is known at once, and not only when the race has been classified.
    setup::desaForaControl(*race, 20);
    changeRiders(*race, [](Rider& rider) { rider.temps = rider.dorsal == 4 ? "05:00:00" : rider.temps; });
    const auto now = ClassificationRun(*race).asItStands(race->database());
    ferClassificacioCursa(*race);
    EXPECT_EQ(now[3].retirat, racedata::Status::outsideLimit);
    EXPECT_EQ(rider(*race, 4).retirat, racedata::Status::outsideLimit);
}

TEST_F(ClassificationRunTest, APointsRaceTiesByPointsAndAnEliminationNever)
{
    const auto race = finishedRace(3);
    changeRiders(*race, [](Rider& rider) {
        rider.puntos = rider.dorsal == 3 ? 12 : 7;
        rider.arribada = 1;
    });
    race->changeRecord([&](common::RegistreCursa& record) {
        record.modalitat = installation().word(common::RaceType::sprintsPerPunts);
        record.ordreGeneral = "voltes,[puntos] DESC,[Pllocs] DESC,arribada,IRM,dorsal;";
    });
    const auto places = [&] {
        QStringList result;
        const auto races = ferClassificacioCursa(*race);
        for (const Rider& rider : races[0].riders)
            result.append(QString::number(rider.clasificacio) + rider.exequo);
        return result;
    };
    EXPECT_EQ(places(), QStringList({"1", "2*", "2*"}));

    // Where the sprints take seconds off, a penalty parts those who were level.
    changeRiders(*race, [](Rider& rider) {
        rider.puntos = 7;
        rider.temps = "01:00:00";
        rider.penalTemps = rider.dorsal == 2 ? "00:00:20" : "";
    });
    race->changeRecord([&](common::RegistreCursa& record) {
        record.modalitat = installation().word(common::RaceType::sprintsPerTemps);
        record.ordreGeneral = "voltes,tempstotal,[Pllocs] DESC,arribada,IRM,dorsal;";
    });
    EXPECT_EQ(places(), QStringList({"1*", "1*", "3"}));

    race->changeRecord([&](common::RegistreCursa& record) {
        record.modalitat = installation().word(common::RaceType::eliminacio);
        record.ordreGeneral = "[arribada] DESC,dorsal;";
    });
    EXPECT_EQ(places(), QStringList({"1", "2", "3"}));
}

}
