#include "challenge/standings_desk.h"
#include "challenge/update/series_update.h"

#include "challenge/computation/computation.h"
#include "challenge/paper/standings_paper.h"
#include "challenge/standings/stored_standings.h"
#include "challenge/start_orders/start_orders.h"
#include "challenge/texts.h"
#include "challenge/update/later_stages.h"
#include "common/office/print_folder.h"
#include "common/race/journeys.h"
#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/ranking/sprint_file.h"
#include "results/run/classified_finish.h"
#include "results/scoring/race_scoring.h"
#include "setup/categories/category_selection.h"
#include "setup/scales/scale.h"
#include "setup/texts.h"
#include "support/killed.h"
#include "support/office.h"
#include "support/series/season.h"

#include <QDir>
#include <QRegularExpression>

#include <random>

namespace challenge {

namespace {

using platform::joined;
using racedata::Rider;
using racedata::Status;
using test::scored;
using test::Season;
using test::timed;
using test::unplaced;

bool always(int, int)
{
    return true;
}

class Updating : public test::Office {
protected:
    QStringList add(const Season& season, int race) const
    {
        return calculaUltimaCursa(installation(), season.series().raceFolder(race), always).value().remarks;
    }

    QString failureOfAdding(const Season& season, int race) const
    {
        try {
            add(season, race);
        } catch (const platform::Failure& failure) {
            return failure.message();
        }
        return {};
    }

    /// By name; what is being written begins with a dot.
    QMap<QString, QByteArray> reports() const
    {
        QMap<QString, QByteArray> files;
        for (const QString& name : platform::fileNames(installation().folders().impresio))
            files[name] = platform::readBytes(joined(installation().folders().impresio, name)).value();
        return files;
    }

    static void change(const Season& season, int race, const QString& statement)
    {
        season.race(race)->store(common::Change::finishes, [&](platform::Transaction& t) { t.run(statement); });
    }

    QString statusesOf(const Season& season, int race) const
    {
        QString letters;
        for (const Rider& rider : ridersOf(*season.race(race), "ORDER BY dorsal"))
            letters += racedata::letterOf(rider.retirat).leftJustified(1, u'-');
        return letters;
    }
};

/// What each rider's races add up to, counted while they are made up: seconds, or points.
QMap<int, int> addRandomRaces(Season& season, bool byPoints, int races, std::mt19937& random)
{
    const auto upTo = [&](int most) { return int(random() % unsigned(most + 1)); };
    QMap<int, int> sums;
    for (int race = 0; race < races; ++race) {
        std::vector<int> bibs(30);
        std::iota(bibs.begin(), bibs.end(), 1);
        std::ranges::shuffle(bibs, random);
        bibs.resize(bibs.size() - size_t(byPoints ? upTo(15) : 0));
        std::vector<Rider> riders;
        for (int place = 1, seconds = 3600; const int bib : bibs) {
            if (upTo(25) == 0) {
                riders.push_back(unplaced(bib, upTo(1) ? Status::withdrawn : Status::notArrived));
                continue;
            }
            seconds += upTo(1) * upTo(90);
            const int points = std::max(20 - place, 0), bonus = upTo(1) * upTo(10);
            Rider rider
                = byPoints ? scored(bib, place, points) : timed(bib, place, common::RaceTime(seconds * 1000).text());
            rider.bonifTemps = common::RaceTime(bonus * 1000).text();
            rider.centesimesTotals = upTo(999);
            rider.puntsRegularitat = upTo(25);
            rider.puntsMunt = upTo(3);
            rider.llocsCatPort = rider.puntsMunt == 3 ? "00100" : "00000";
            rider.ultimpasMunt = rider.puntsMunt > 0 ? "210" + QString::number(rider.puntsMunt) : "000";
            riders.push_back(rider);
            sums[bib] += byPoints ? points : seconds - bonus;
            ++place;
        }
        racedata::Team team;
        team.club = riders.front().club;
        team.clasificacio = 1;
        team.temps = "03:00:07";
        team.puntsChallenge = 2.5;
        season.addRace(riders, {team}, [&](auto& record) {
            record.prioritatPuntuacio = upTo(3) == 0;
            record.tempsPrimer = "01:00:00";
            record.inscrits = int(riders.size());
        });
    }
    return sums;
}

TEST_F(Updating, OneByOneTwiceOrAllAtOnceMakesNoDifference)
{
    for (unsigned seed = 1; seed <= 4; ++seed) {
        SCOPED_TRACE(seed);
        std::mt19937 random(seed);
        const bool byPoints = seed % 2 == 0;
        const int races = 3 + int(seed);
        Season season(
            installation(), byPoints ? Season::Kind::points : Season::Kind::stages, QString("00%1 Copa").arg(seed));
        season.set([](auto& settings) { settings.marcaMuntanya = settings.marcaRegularitat = "S"; });
        const QMap<int, int> sums = addRandomRaces(season, byPoints, races, random);

        add(season, races);
        const Standings atOnce = readStandings(season.series());
        const auto reportsAtOnce = reports();
        EXPECT_TRUE(atOnce == calculaChallenge(season.series(), {races})->standings) << "stored as computed";
        for (const RiderStanding& rider : atOnce.riders)
            if (byPoints)
                EXPECT_EQ(rider.punts, sums.value(rider.dorsal));
            else if (rider.retirat != Status::withdrawn)
                EXPECT_EQ(rider.tempsTotal, common::RaceTime(sums.value(rider.dorsal) * 1000).text());

        for (int race = 1; race <= races; ++race)
            add(season, race);
        add(season, races);
        EXPECT_TRUE(readStandings(season.series()) == atOnce);
        EXPECT_FALSE(reportsAtOnce.isEmpty());
        EXPECT_TRUE(reports() == reportsAtOnce);
    }
}

TEST_F(Updating, ARaceOfTheSameDayStaysInTheGeneralWhereverItsTitleStands)
{
    Season cup(installation(), Season::Kind::points);
    cup.addRace({scored(1, 1, 10)});
    cup.addRace({scored(1, 1, 10), scored(2, 2, 5)});
    results::noteClassifiedFinish(*cup.race(2));
    EXPECT_TRUE(add(cup, 2).isEmpty());
    const QString afternoon = joined(cup.folder(), "26-04-02 Contrarellotge");
    platform::move(cup.addRace({scored(2, 1, 20)}), afternoon);
    ASSERT_EQ(cup.series().numberOf(afternoon), 2);

    EXPECT_TRUE(add(cup, 2).join(u' ').contains("26-04-02 Cursa 2"));
    const Standings standings = readStandings(cup.series());
    EXPECT_EQ(standings.races.size(), 3u);
    for (const RiderStanding& rider : standings.riders)
        EXPECT_EQ(rider.punts, rider.dorsal == 1 ? 20 : 25);
}

TEST_F(Updating, AfterACorrectionInAnEarlierRaceTheLaterOnesAreNamedAndCountedOnRequest)
{
    Season cup(installation(), Season::Kind::points);
    for (int race = 1; race <= 3; ++race) {
        cup.addRace({scored(1, 1, 10)});
        results::noteClassifiedFinish(*cup.race(race));
    }
    cup.addRace({unplaced(1, Status::notArrived)});
    results::noteClassifiedFinish(*cup.race(4)); // somebody has looked at its classification before it was ridden

    const auto update = [&](Counted counted) {
        return calculaUltimaCursa(installation(), cup.series().raceFolder(1), always, counted).value();
    };
    const Updated afterOne = update(Counted::upToTheRace);
    EXPECT_TRUE(afterOne.leavesOutLater);
    EXPECT_TRUE(afterOne.remarks.value(0).contains("Cursa 2") && afterOne.remarks.value(0).contains("Cursa 3"));
    EXPECT_EQ(readStandings(cup.series()).races.size(), 1u);

    const Updated all = update(Counted::allClassified);
    EXPECT_FALSE(all.leavesOutLater);
    EXPECT_EQ(all.remarks, QStringList());
    EXPECT_EQ(readStandings(cup.series()).riders.front().punts, 30);

    EXPECT_FALSE(platform::fileNames(cup.series().raceFolder(3), "*.cri").isEmpty()) << "race 4 looks there";
}

TEST_F(Updating, ALaterRaceThatWasCalledOffIsNamedAndCountedOnRequestToo)
{
    Season cup(installation(), Season::Kind::points);
    const auto forHavingCome = [](int bib) {
        Rider rider = unplaced(bib, Status::notArrived);
        rider.puntsChallenge = 1;
        return rider;
    };
    cup.addRace({scored(1, 1, 10)});
    platform::move(cup.addRace({forHavingCome(1)}), joined(cup.folder(), "26-04-01 Tarda"));
    const auto update = [&](Counted counted) {
        return calculaUltimaCursa(installation(), cup.series().raceFolder(1), always, counted).value();
    };
    for (const QString& last : {QString("26-04-01 Tarda"), platform::nameOf(cup.addRace({forHavingCome(1)}))}) {
        const Updated afterOne = update(Counted::upToTheRace);
        EXPECT_TRUE(afterOne.leavesOutLater && afterOne.remarks.value(0).contains(last));
        EXPECT_EQ(readStandings(cup.series()).riders.front().punts, 10);
    }
    const Updated all = update(Counted::allClassified);
    EXPECT_FALSE(all.leavesOutLater);
    EXPECT_EQ(platform::nameOf(all.lastRace), "26-04-03 Cursa 3");
    EXPECT_EQ(readStandings(cup.series()).riders.front().punts, 12);
}

TEST_F(Updating, ASchoolsRaceThatWasCalledOffDoesNotKeepTheOthersFromBeingClassifiedAgain)
{
    Season cup(installation(), Season::Kind::points);
    cup.set([](auto& settings) { settings.perGeneral = "no", settings.perCategories = "si"; });
    setup::writeSelection(
        joined(cup.folder(), files::categorySelection), {{"Tots", common::CategorySet({"ELITE", "SUB23", "SUB21"})}});
    setup::Scale scale;
    scale.places = {10};
    scale.perInscrit = 1;
    scale.write(joined(cup.folder(), "Punts per a Tascor.pts"), setup::Scale::Layout::challenge);
    const auto ofSchools
        = [&](auto& record) { record.categoriaCursa = installation().word(common::RaceCategory::escoles); };
    cup.addRace({timed(1, 1, "01:00:00")}, {}, ofSchools);
    cup.addRace({unplaced(1, Status::notArrived)}, {}, ofSchools);
    cup.addRace({timed(1, 1, "01:00:00")}, {}, ofSchools);
    classifyAgain(*cup.race(2));
    recalculaChallenge(installation(), cup.folder(), always);
    EXPECT_EQ(readStandings(cup.series()).riders.front().puntsCat, 21);
}

TEST_F(Updating, WhoOpensTheStandingsAgainPrintsTheWholeEventThatHeSees)
{
    Season cup(installation(), Season::Kind::points);
    cup.addRace({scored(1, 1, 10), scored(2, 2, 5)}, {},
        [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23','SUB21')"); });
    add(cup, 1);
    const auto race = cup.race(1);
    const auto whole = reports();
    StandingsDesk(*race).chooseRace(2);
    EXPECT_FALSE(reports() == whole);
    const StandingsDesk again(*race);
    EXPECT_TRUE(reports() == whole);
}

TEST_F(Updating, TheSummaryForThePressHasItsStageWhicheverRaceWasLookedAtLast)
{
    Season tour(installation(), Season::Kind::stages);
    for (int stage = 1; stage <= 2; ++stage)
        tour.addRace({timed(1, 1, "01:00:00"), timed(2, 2, "01:00:30")}, {},
            [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23','SUB21')"); });
    change(tour, 2, "UPDATE master SET categoria=CASE dorsal WHEN 1 THEN 'ELITE' ELSE 'SUB23' END");
    recalculaChallenge(installation(), tour.folder(), always);
    const auto summary = [&] {
        const auto& entries = reportEntries();
        const auto press = std::ranges::find(entries, ReportEntry::Source::pressSummary, &ReportEntry::source);
        return StandingsDesk(*tour.race(2)).report(*press).lines;
    };
    const QStringList whole = summary();
    for (const char* time : {"01:00:00", "01:00:30"})
        EXPECT_TRUE(whole.join(u'\n').contains(time)) << "of both races";
    for (const int stage : {1, 2})
        common::PrintFolder(installation()).clearUnlessOf(tour.race(stage)->folder());
    EXPECT_EQ(summary(), whole);
}

TEST_F(Updating, AnEventThatIsClassifiedAgainCountsTheRidersOfAllItsRaces)
{
    Season cup(installation(), Season::Kind::points);
    cup.addRace({scored(1, 1, 10), scored(2, 2, 5), scored(3, 3, 4), unplaced(4, Status::withdrawn)}, {},
        [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23','SUB21')"); });
    classifyAgain(*cup.race(1));
    const common::RegistreCursa record = cup.race(1)->record();
    EXPECT_EQ(std::pair(record.classificats, record.inscrits), std::pair(3, 4));
}

TEST_F(Updating, OpenedFromAnEarlierStageTheGeneralBearsTheDateOfTheLastOneCounted)
{
    Season tour(installation(), Season::Kind::stages);
    for (const char* const date : {"01/04/26", "02/04/26"})
        tour.addRace({timed(1, 1, "01:00:00")}, {}, [&](common::RegistreCursa& record) { record.dataCursa = date; });
    add(tour, 2);
    common::PrintFolder(installation()).clearUnlessOf(tour.race(1)->folder());
    const StandingsDesk desk(*tour.race(1));
    const printing::Listing general = desk.report(reportEntries().front());
    EXPECT_EQ(general.subject.date, "02/04/26");
    EXPECT_FALSE(general.lines.isEmpty());
}

TEST_F(Updating, TheNextRaceCanStartInTheOrderOfTheStandingsAsSoonAsTheyAreMade)
{
    Season cup(installation(), Season::Kind::points);
    cup.addRace({scored(1, 1, 10), scored(2, 2, 5)});
    const QString file = joined(cup.race(1)->folder(), "Orden CRI general.cri");
    const auto bibsInOrder = [&] {
        QStringList bibs;
        for (const QString& line : platform::linesIn(file))
            bibs.append(line.section(u',', 3, 3));
        return bibs.join(u' ');
    };
    add(cup, 1);
    EXPECT_EQ(bibsInOrder(), "2 1");
    change(cup, 1, "UPDATE master SET puntsChallenge=puntsChallenge+20 WHERE dorsal=2");
    add(cup, 1);
    EXPECT_EQ(bibsInOrder(), "1 2");

    // A power cut has come while they were being replaced.
    platform::removeFile(file);
    common::PrintFolder(installation()).markReportsUnderWay();
    const StandingsDesk opened(*cup.race(1));
    EXPECT_EQ(bibsInOrder(), "1 2");

    common::noteAsUntouched(cup.folder());
    common::PrintFolder(installation()).markReportsUnderWay();
    const StandingsDesk lookedAt(*cup.race(1));
    EXPECT_FALSE(common::wasWorkedOn(cup.folder()));
}

TEST_F(Updating, AnOrderKnowsWhichStageWasClassifiedAfterIt)
{
    Season tour(installation(), Season::Kind::stages);
    for (int stage = 1; stage <= 4; ++stage)
        tour.addRace({timed(1, 1, "01:00:00"), timed(2, 2, "01:00:05"),
            stage == 2 ? unplaced(3, Status::outsideLimit) : timed(3, 3, "01:00:10")});
    const auto missing = [&] {
        return missingInOrder(*tour.race(4),
            platform::realPath(joined(tour.race(2)->folder(), "Orden CRI general.cri")), racedata::OrderFile::riders);
    };
    add(tour, 2);
    EXPECT_EQ(missing(), "");
    change(tour, 2, "UPDATE master SET club='Penya Olot'");
    EXPECT_EQ(missing(), "") << "the order is the same";

    // The jury readmits him.
    change(tour, 2, "UPDATE master SET retirat='', clasificacio=3, tempsTotal='01:10:00' WHERE dorsal=3");
    EXPECT_EQ(missing(), platform::nameOf(tour.race(2)->folder()));
    add(tour, 2);
    EXPECT_EQ(missing(), "");

    results::noteClassifiedFinish(*tour.race(3));
    EXPECT_EQ(missing(), platform::nameOf(tour.race(3)->folder())) << "nobody has added it yet";
}

TEST_F(Updating, ATimeTrialThatWasDrawnUpByAnOlderGeneralIsNamed)
{
    Season tour(installation(), Season::Kind::stages);
    tour.addRace({timed(1, 1, "01:00:00"), timed(2, 2, "01:00:05")});
    tour.addRace(test::someRiders(2), {},
        [this](auto& record) { record.modalitat = installation().word(common::RaceType::contrarrellotgeIndividual); });
    add(tour, 1);
    const auto putRight = [&](const QString& time) {
        change(tour, 1, "UPDATE master SET tempsTotal='" + time + "' WHERE dorsal=1");
        return add(tour, 1);
    };
    const QString remark = text::startOrderIsOlder.with(platform::nameOf(tour.race(2)->folder()));
    EXPECT_FALSE(putRight("01:00:09").contains(remark)) << "it has no start order yet";
    change(tour, 2, "UPDATE master SET orden=dorsal");
    EXPECT_FALSE(add(tour, 1).contains(remark)) << "the general is the same";
    EXPECT_TRUE(putRight("01:00:00").contains(remark));
}

TEST_F(Updating, ARaceThatComesBeforeTheOthersCountsUnlessOnlyTheBestDo)
{
    Season cup(installation(), Season::Kind::points);
    cup.addRace({scored(1, 1, 20)});
    // Scored and classified while it was the only one.
    cup.addRace({scored(1, 1, 25)}, {}, [](common::RegistreCursa& record) { record.numEtapa = 1; });
    results::noteClassifiedFinish(*cup.race(2));
    add(cup, 2);
    EXPECT_EQ(readStandings(cup.series()).riders.front().punts, 45);

    cup.race(2)->changeRecord([](common::RegistreCursa& record) { record.numEtapa = record.provesPuntuables = 1; });
    results::noteClassifiedFinish(*cup.race(2));
    add(cup, 2);
    EXPECT_EQ(readStandings(cup.series()).riders.front().punts, 25);

    EXPECT_THROW(StandingsDesk(*cup.race(2)).clubSheet("Girona"), platform::Failure)
        << "its scorers are in race 1's file";
    results::noteClassifiedFinish(*cup.race(2));
    EXPECT_NO_THROW(StandingsDesk(*cup.race(2)).clubSheet("Girona"));
}

TEST_F(Updating, WhatGoesWrongIsNamedAndLeavesTheFormerStandings)
{
    Season cup(installation(), Season::Kind::points);
    std::vector<Rider> field;
    for (int bib = 1; bib <= 200; ++bib)
        field.push_back(scored(bib, bib, 201 - bib));
    const QString first = cup.addRace({scored(1, 1, 9)});
    const QString second = cup.addRace(field);
    cup.addRace({unplaced(1, Status::notArrived)});
    add(cup, 1);
    const Standings former = readStandings(cup.series());
    const auto formerReports = reports();
    const common::PrintFolder printFolder(installation());
    printFolder.markStandingsOutdated(cup.folder());
    const auto expectAsBefore = [&](const QString& failure, const QString& named) {
        EXPECT_TRUE(!failure.isEmpty() && failure.contains(named)) << failure.toStdString();
        EXPECT_TRUE(readStandings(cup.series()) == former) << failure.toStdString();
        EXPECT_TRUE(reports() == formerReports) << failure.toStdString();
        EXPECT_TRUE(platform::fileNames(second, "*.cri").isEmpty()) << failure.toStdString();
        EXPECT_EQ(printFolder.lastInStandings(cup.folder()), 0);
    };

    expectAsBefore(failureOfAdding(cup, 3), "Cursa 3");
    // The reports do not fit; they do, and the database does not.
    for (const unsigned long room : {5'000ul, 120'000ul}) {
        const QString failure = (test::FullDisk(room), failureOfAdding(cup, 2));
        expectAsBefore(failure, {});
    }
    // One report cannot be replaced, as when another program has it open.
    const QString inTheWay = joined(installation().folders().impresio, ".informes.dat.old");
    platform::makeFolder(joined(inTheWay, "in use"));
    expectAsBefore(failureOfAdding(cup, 2), "informes.dat");
    QDir(platform::realPath(inTheWay)).removeRecursively();
    EXPECT_FALSE(
        calculaUltimaCursa(installation(), cup.series().raceFolder(2), [](int done, int) { return done < 3; }));
    expectAsBefore("given up", {});
    {
        const auto race = cup.race(1);
        platform::Transaction writing(race->database());
        writing.run("PRAGMA cache_size=0"); // what is written then locks the file at once
        writing.run("CREATE TABLE large AS SELECT zeroblob(1000000)");
        expectAsBefore(failureOfAdding(cup, 2), "Cursa 1");
    }
    platform::writeBytes(joined(first, files::raceDatabase), QByteArray(5000, 'x'));
    expectAsBefore(failureOfAdding(cup, 2), "Cursa 1");
}

TEST_F(Updating, AfterAKillWhoeverOpensTheStandingsFindsThemWhole)
{
    Season cup(installation(), Season::Kind::points);
    std::mt19937 random(1);
    addRandomRaces(cup, true, 2, random);
    add(cup, 2);
    const auto afterTwo = readStandings(cup.series()).riders;
    const auto reportsOfTwo = reports();
    add(cup, 1);
    const auto afterOne = readStandings(cup.series()).riders;
    const auto reportsOfOne = reports();

    for (int round = 0; round < 5; ++round) {
        test::killedDuring([&] { add(cup, 2), add(cup, 1); }, 200);
        const auto found = readStandings(cup.series()).riders;
        EXPECT_TRUE(found == afterOne || found == afterTwo);
        const auto isWhole = [&](const auto& files) {
            const auto now = reports();
            return std::ranges::all_of(files.keys(), [&](const QString& name) { return now[name] == files[name]; });
        };
        EXPECT_TRUE(common::PrintFolder(installation()).lastInStandings(cup.folder()) > 0);
        const StandingsDesk opened(*cup.race(1));
        EXPECT_TRUE(isWhole(found == afterOne ? reportsOfOne : reportsOfTwo));
    }
}

TEST_F(Updating, WhoHasLeftAStageRaceDoesNotStartAgainUnlessTheJuryTakesHimBack)
{
    Season tour(installation(), Season::Kind::stages);
    const auto waiting = [](int bib) { return unplaced(bib, Status::notArrived); };
    tour.addRace({timed(1, 1, "01:00:00"), waiting(2), unplaced(3, Status::outsideLimit), timed(4, 2, "01:00:00")});
    tour.addRace({waiting(1), waiting(2), waiting(3), unplaced(4, Status::withdrawn)});
    tour.addRace({waiting(1), waiting(2)});

    add(tour, 1);
    EXPECT_EQ(statusesOf(tour, 2), "ARRR");
    EXPECT_EQ(statusesOf(tour, 3), "ARRA");

    change(tour, 1, "UPDATE master SET retirat='', clasificacio=3, tempsTotal='01:30:00' WHERE dorsal=3");
    change(tour, 2, "UPDATE master SET retirat='' WHERE dorsal=1");
    add(tour, 1);
    EXPECT_EQ(statusesOf(tour, 2), "-RAR");
    EXPECT_EQ(statusesOf(tour, 3), "ARAA");

    traspassaInscritsEtapes(tour.series(), calculaChallenge(tour.series(), {2, true})->standings);
    EXPECT_EQ(statusesOf(tour, 3), "ARAA") << "who is still on the road has not left";
}

TEST_F(Updating, WhoIsTakenBackIsFreeInTheNextStageOfTheSameDayToo)
{
    Season tour(installation(), Season::Kind::stages);
    const auto waiting = [](int bib) { return unplaced(bib, Status::notArrived); };
    tour.addRace({timed(1, 1, "01:00:00"), waiting(2), waiting(3), timed(4, 2, "01:00:00")});
    const QString second
        = tour.addRace({timed(1, 1, "00:10:00"), waiting(2), waiting(3), unplaced(4, Status::withdrawn)});
    platform::move(second, joined(tour.folder(), "26-04-01 Tarda"));
    tour.addRace({waiting(1), waiting(2), waiting(3), waiting(4)});
    add(tour, 1);
    ASSERT_EQ(statusesOf(tour, 2), "-RRR");
    change(tour, 2, "UPDATE master SET arribada=1 WHERE dorsal=1");
    change(tour, 2, "UPDATE master SET IRM='DNS' WHERE dorsal=3");
    results::noteClassifiedFinish(*tour.race(2));

    change(tour, 1, "UPDATE master SET retirat='', clasificacio=3, tempsTotal='01:30:00' WHERE dorsal IN (2,3)");
    add(tour, 1);
    EXPECT_EQ(statusesOf(tour, 2), "-ARR") << "what was said of 3 and 4 in the afternoon stays";
    EXPECT_EQ(statusesOf(tour, 3), "ARRR") << "until he has arrived in the afternoon";

    change(tour, 2, "UPDATE master SET retirat='', clasificacio=2, tempsTotal='00:11:00' WHERE dorsal=2");
    add(tour, 1);
    EXPECT_EQ(statusesOf(tour, 3), "AARR");
}

TEST_F(Updating, WhoIsTakenBackIsFreeInAStageThatHasBegunOnceAllAreClassifiedAgain)
{
    Season tour(installation(), Season::Kind::stages);
    const auto waiting = [](int bib) { return unplaced(bib, Status::notArrived); };
    tour.addRace({timed(1, 1, "01:00:00"), waiting(2), waiting(3)});
    tour.addRace({waiting(1), waiting(2), waiting(3)});
    add(tour, 1);
    change(tour, 2, "UPDATE master SET retirat='', arribada=1, temps='01:00:00' WHERE dorsal=1");
    ASSERT_EQ(statusesOf(tour, 2), "-RR");

    change(tour, 1, "UPDATE master SET retirat='', arribada=2, temps='01:01:00' WHERE dorsal=2");
    recalculaChallenge(installation(), tour.folder(), always);
    ASSERT_EQ(statusesOf(tour, 1), "--A");
    EXPECT_EQ(statusesOf(tour, 2), "-AR");
}

TEST_F(Updating, StagesMayComeAndGoBeforeOneThatRidersHaveLeft)
{
    Season tour(installation(), Season::Kind::stages);
    const auto waiting = [](int bib) { return unplaced(bib, Status::notArrived); };
    tour.addRace({timed(1, 1, "01:00:00"), timed(2, 2, "01:00:00"), timed(3, 3, "01:00:00")});
    const QString cancelled = tour.addRace({timed(1, 1, "01:00:00"), unplaced(2, Status::withdrawn), waiting(3)});
    tour.addRace({waiting(1), waiting(2), waiting(3)});
    change(tour, 3, "UPDATE master SET retirat='R', etapaRet=3 WHERE dorsal=3");
    add(tour, 2);
    ASSERT_EQ(statusesOf(tour, 3), "ARR");

    platform::removeFolder(cancelled);
    add(tour, 1);
    EXPECT_EQ(statusesOf(tour, 2), "AAR") << "nobody has left the stage that is gone; 3 was put out by hand";

    platform::move(tour.addRace({timed(1, 1, "01:00:00"), unplaced(2, Status::withdrawn), timed(3, 3, "01:00:00")}),
        joined(tour.folder(), "26-04-02 Nova"));
    add(tour, 2);
    EXPECT_EQ(statusesOf(tour, 3), "ARR");
    change(tour, 2, "UPDATE master SET retirat='', clasificacio=2, tempsTotal='01:10:00' WHERE dorsal=2");
    add(tour, 2);
    EXPECT_EQ(statusesOf(tour, 3), "AAR");
}

TEST_F(Updating, TheWinnersJerseyGoesToNobodyElseAfterAStageHasGone)
{
    Season tour(installation(), Season::Kind::stages);
    tour.set([](auto& settings) { settings.marcaGuanyador = "S"; });
    for (const int winner : {1, 2, 3})
        tour.addRace({timed(winner, 1, "01:00:00"), timed(winner % 3 + 1, 2, "01:00:10"),
            timed((winner + 1) % 3 + 1, 3, "01:00:20")});
    for (const int stage : {1, 2, 3})
        classifyAgain(*tour.race(stage));
    const auto winner = [&] {
        const Standings standings = readStandings(tour.series());
        const auto first = StandingsPaper::read(tour.series(), standings).firstOfLastRace;
        return first.empty() ? 0 : first.front().dorsal;
    };
    add(tour, 3);
    EXPECT_EQ(winner(), 3);

    platform::removeFolder(tour.series().raceFolder(2));
    const QString moved = text::racesMovedInSeries.with(platform::nameOf(tour.series().raceFolder(2)));
    EXPECT_TRUE(add(tour, 2).contains(moved));
    EXPECT_EQ(winner(), 0);
    classifyAgain(*tour.race(2));
    EXPECT_FALSE(add(tour, 2).contains(moved));
    EXPECT_EQ(winner(), 3);
}

TEST_F(Updating, RidersWithoutIdentityRideTheLaterStagesOnceUntilTheyLeave)
{
    Season tour(installation(), Season::Kind::stages);
    const auto nameless = [](Rider rider) {
        rider.DNI.clear();
        return rider;
    };
    tour.addRace({timed(1, 1, "01:00:00"), nameless(timed(2, 2, "01:00:00")), nameless(unplaced(3, Status::notArrived)),
        nameless(timed(4, 3, "01:00:00"))});
    tour.addRace({});

    add(tour, 1);
    EXPECT_EQ(statusesOf(tour, 2), "AARA");

    change(tour, 1, "UPDATE master SET DNI='77X' WHERE dorsal=2");
    add(tour, 1);
    EXPECT_EQ(statusesOf(tour, 2), "AARA");
    EXPECT_EQ(ridersOf(*tour.race(2), "ORDER BY dorsal")[1].DNI, "77X");
}

TEST_F(Updating, SprintsOfALaterStageFollowTheBibsThatItIsGiven)
{
    Season tour(installation(), Season::Kind::stages);
    tour.addRace({timed(1, 1, "01:00:00"), timed(2, 2, "01:00:00")});
    tour.addRace({unplaced(1, Status::notArrived), unplaced(2, Status::notArrived)});
    const QString sprints = tour.race(2)->file(racedata::sprintFileOf(1));
    racedata::gravaEsprints(sprints, {{racedata::Sprint{2, 1}}, 1});

    change(tour, 1, "UPDATE master SET dorsal=3-dorsal");
    add(tour, 1);
    EXPECT_EQ(racedata::llegeixEsprints(sprints).esprints[0], (racedata::Sprint{1, 2}));
}

TEST_F(Updating, ACorrectionThatNobodyClassifiedIsNamed)
{
    Season cup(installation(), Season::Kind::points);
    setup::Scale scale;
    scale.places = {10, 5};
    scale.write(joined(cup.folder(), "Punts per a Tascor.pts"), setup::Scale::Layout::challenge);
    for (int race = 1; race <= 2; ++race)
        cup.addRace({timed(1, 1, "01:00:00"), timed(2, 2, "01:00:00"), unplaced(3, Status::withdrawn)});

    for (const char* correction : {"arribada=3-arribada WHERE retirat=''", "retirat='R' WHERE dorsal=2"}) {
        EXPECT_EQ(recalculaChallenge(installation(), cup.folder(), always)->remarks, QStringList());
        change(cup, 1, "UPDATE master SET nom='Pau', categoria='SUB21' WHERE dorsal=1");
        EXPECT_EQ(add(cup, 2), QStringList()) << "moves nobody's place";

        change(cup, 1, QString("UPDATE master SET ") + correction);
        EXPECT_EQ(add(cup, 2).filter("Cursa 1").size(), 1) << correction;
    }

    const auto expectNamedUntilScoredAgain = [&](const char* changed) {
        EXPECT_EQ(add(cup, 2).filter(QRegularExpression("Cursa [12]")).size(), 2) << changed;
        EXPECT_EQ(recalculaChallenge(installation(), cup.folder(), always)->remarks, QStringList()) << changed;
    };
    recalculaChallenge(installation(), cup.folder(), always);
    scale.places = {50, 5};
    scale.write(joined(cup.folder(), "Punts per a Tascor.pts"), setup::Scale::Layout::challenge);
    expectNamedUntilScoredAgain("scale");
    cup.set([](auto& settings) { settings.puntuenInscrits = 1; });
    expectNamedUntilScoredAgain("who scores");
}

/// Another computer has the race among those of one day, classifies it there, and gives it back.
void classifyAlone(const Season& season, int race, const QString& correction)
{
    const common::Installation& installation = season.race(race)->installation();
    const QString here = season.series().raceFolder(race);
    const QString there = joined(installation.folders().cursa, platform::nameOf(here));
    platform::move(here, there);
    {
        common::Race alone(installation, there);
        alone.changeRecord([](auto& record) { record.tipusCompeticio = "DIA"; });
        alone.store(common::Change::finishes, [&](platform::Transaction& t) { t.run(correction); });
        classifyAgain(alone);
    }
    platform::move(there, here);
}

TEST_F(Updating, ARaceThatWasClassifiedWhereItStoodAloneIsOneOfTheSeriesAgain)
{
    Season cup(installation(), Season::Kind::points);
    setup::Scale scale;
    scale.places = {10, 5, 3};
    scale.write(joined(cup.folder(), "Punts per a Tascor.pts"), setup::Scale::Layout::challenge);
    const std::vector<Rider> finish = {timed(1, 1, "01:00:00"), timed(2, 2, "01:00:10"), timed(3, 3, "01:00:20")};
    for (int race = 1; race <= 2; ++race)
        cup.addRace(finish);
    recalculaChallenge(installation(), cup.folder(), always);
    cup.addRace(finish, {}, [](auto& made) { made.tipusCompeticio = "DIA"; }); // it comes for the first time

    classifyAlone(cup, 1, "UPDATE master SET retirat='R',arribada=0 WHERE dorsal=1");
    classifyAlone(cup, 3, "UPDATE master SET arribada=arribada");
    const QStringList remarks = add(cup, 3);
    for (const char* race : {"Cursa 1", "Cursa 3"})
        EXPECT_EQ(remarks.filter(race).size(), 1) << race << remarks.join('\n').toStdString();

    EXPECT_EQ(recalculaChallenge(installation(), cup.folder(), always)->remarks, QStringList());
    QMap<int, double> points;
    for (const RiderStanding& rider : readStandings(cup.series()).riders)
        points[rider.dorsal] = rider.punts;
    EXPECT_EQ(points, (QMap<int, double>{{1, 10 + 10}, {2, 10 + 5 + 5}, {3, 5 + 3 + 3}}));
}

TEST_F(Updating, AStageThatWasClassifiedWhereItStoodAloneCountsBonusesOnceAgain)
{
    Season tour(installation(), Season::Kind::stages);
    tour.addRace({timed(1, 1, "01:00:00"), timed(2, 2, "01:00:00")});
    classifyAlone(tour, 1, "UPDATE master SET bonifManual='00:00:10' WHERE dorsal=2");
    EXPECT_EQ(add(tour, 1).filter("Cursa 1").size(), 1);
    recalculaChallenge(installation(), tour.folder(), always);
    EXPECT_EQ(readStandings(tour.series()).riders.at(1).tempsTotal, "00:59:50");
    EXPECT_EQ(add(tour, 1), QStringList());
}

/// Its riders have places from their first times on, but nobody has said yet who was too late.
TEST_F(Updating, ATimeTrialThatNobodyClassifiedIsNamed)
{
    Season tour(installation(), Season::Kind::stages);
    tour.addRace({timed(1, 1, "00:12:00"), timed(2, 2, "00:38:00")}, {},
        [this](auto& record) { record.modalitat = installation().word(common::RaceType::contrarrellotgeIndividual); });
    tour.addRace({timed(1, 1, "03:00:00"), timed(2, 2, "03:00:00")});
    const QStringList remarks = add(tour, 2);
    ASSERT_EQ(remarks.size(), 1);
    EXPECT_TRUE(remarks[0].contains("Cursa 1"));

    classifyAgain(*tour.race(1));
    const QString first = platform::nameOf(tour.race(1)->folder());
    EXPECT_EQ(add(tour, 2), QStringList(text::lateRidersRodeOn.with(first, "2", text::foraDeControl)));
}

TEST_F(Updating, ClassifyingAllAgainTakesCorrectionsAndEachRacesOwnScales)
{
    Season cup(installation(), Season::Kind::points);
    cup.set([](auto& settings) { settings.puntsPerCategoria = 1; });
    for (const auto& [title, first] : {std::pair("Punts per a Tascor", 10.0), {"Doble", 20.0}}) {
        setup::Scale scale;
        scale.places = {first, first / 2};
        scale.write(joined(cup.folder(), title + QString(".pts")), setup::Scale::Layout::challenge);
    }
    const std::vector<Rider> finish = {timed(1, 1, "01:00:00"), timed(2, 2, "01:00:30")};
    cup.addRace(finish);
    const QString second = cup.addRace(finish);
    cup.addRace({unplaced(1, Status::notArrived)});
    platform::makeFolder(joined(cup.folder(), "00 Fotos"));
    results::RaceScoring scoring = results::RaceScoring::of(*cup.race(2));
    scoring.groupScales = {{"Doble", common::CategorySet({"ELITE", "SUB23", "SUB21"})}};
    scoring.store(*cup.race(2));
    change(cup, 2, "UPDATE master SET temps='01:01:00' WHERE dorsal=1");

    const Updated updated = recalculaChallenge(installation(), cup.folder(), always).value();

    const Standings standings = readStandings(cup.series());
    EXPECT_EQ(standings.riders.at(0).punts, 10 + 10);
    EXPECT_EQ(standings.riders.at(1).punts, 5 + 20);
    EXPECT_EQ(updated.lastRace, second);
    EXPECT_EQ(scoring.racesHeld, 2) << "a folder without a race is not counted";
    EXPECT_TRUE(updated.remarks.value(0).contains("00 Fotos"));
    EXPECT_TRUE(common::PrintFolder(installation()).isOf(second)
        && common::PrintFolder(installation()).lastInStandings(cup.folder()) > 0);
    const QStringList summary = platform::readLines(joined(cup.folder(), "Datos_Challenge.txt")).value();
    EXPECT_EQ(summary.size(), 2 * 11);
    EXPECT_EQ(
        summary.value(5), "Kilometros carrera   :  142.5 Kms - Numero de vueltas :  1 Vts - Kilometros vuelta : 0 Kms");

    const auto reports = common::PrintFolder(installation()).content();
    EXPECT_GT(reports.size(), 2);
    const auto untilTheSecond = [&](int done, int) {
        EXPECT_TRUE(wasRecalculationInterrupted(cup.folder())) << "if the program ended now";
        return done < 1;
    };
    EXPECT_FALSE(recalculaChallenge(installation(), cup.folder(), untilTheSecond));
    EXPECT_FALSE(wasRecalculationInterrupted(cup.folder()));
    EXPECT_EQ(common::PrintFolder(installation()).content(), reports) << "whoever gives up keeps what he had";
}

}

}
