#include "common/series/series_record.h"
#include "common/stored_names.h"
#include "common/values/scales.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/clubs/team_table.h"
#include "racedata/ranking/passes.h"
#include "results/event_results.h"
#include "results/run/classified_finish.h"
#include "results/run_fixture.h"
#include "results/scoring/manual_points.h"
#include "results/texts.h"
#include "setup/race/time_limit.h"
#include "setup/texts.h"
#include "stored/texts.h"

namespace results {

using racedata::Rider;

/// A race whose series lies in the folder above it.
class ChallengePointsTest : public RunTest {
protected:
    std::unique_ptr<common::Race> raceOfSeries(
        int riders, const std::function<void(common::RegistreChallenge&)>& series)
    {
        auto race = finishedRace(riders);
        race->changeRecord([](common::RegistreCursa& record) {
            record.tipusCompeticio = "CHALLENGE";
            record.fitxerPuntsChallenge = "Lliga";
            record.fitxerPuntsCursa = "Lliga";
        });
        common::changeSeriesRecord(seriesOf(*race), [&](common::RegistreChallenge& record) {
            record.tipus = "puntos";
            record.repartiment = "todos";
            record.totsCorredors = "S";
            series(record);
        });
        return race;
    }

    static QString seriesOf(const common::Race& race) { return platform::folderOf(race.folder()); }

    static void writeScale(const common::Race& race, const setup::Scale& scale)
    {
        scale.write(platform::joined(seriesOf(race), "Lliga.pts"), setup::Scale::Layout::challenge);
    }
};

TEST_F(ChallengePointsTest, TheGeneralGivesPointsByPlaceAndFurtherOnesToAll)
{
    const auto race = raceOfSeries(5, [](common::RegistreChallenge& series) { series.perGeneral = "si"; });
    changeRiders(*race, [](Rider& rider) {
        if (rider.dorsal == 2)
            rider.retirat = racedata::Status::withdrawn;
        if (rider.dorsal == 3)
            rider.puntsAdicionals = 4;
    });
    setup::Scale scale;
    scale.places = {10, 8};
    scale.perClassificat = 2;
    scale.perInscrit = 1;
    writeScale(*race, scale);
    for (int run = 0; run < 2; ++run) {
        ferClassificacioCursa(*race);
        EXPECT_EQ(
            amounts(ridersOf(*race), &Rider::puntsChallenge), QStringList({"b1=13", "b2=1", "b3=15", "b4=3", "b5=3"}));
    }
    race->changeRecord([](common::RegistreCursa& record) { record.modePuntsIndividuals = 3; });
    ferClassificacioCursa(*race);
    EXPECT_EQ(amounts(ridersOf(*race), &Rider::puntsChallenge), QStringList({"b3=4"})) << "all by hand";
}

TEST_F(ChallengePointsTest, WhomTheOfficialHasTiedGetTheSamePoints)
{
    const auto race = raceOfSeries(3, [](common::RegistreChallenge& series) { series.perGeneral = "si"; });
    writeScale(*race, {.places = {25, 20, 16}, .ranges = {}, .bySize = {}, .factor = {}});
    changeRiders(*race, [first = rider(*race, 1)](Rider& rider) {
        if (rider.dorsal == 2)
            std::tie(rider.arribada, rider.temps) = std::tie(first.arribada, first.temps);
    });
    ferClassificacioCursa(*race);
    EXPECT_EQ(amounts(ridersOf(*race), &Rider::puntsChallenge), QStringList({"b1=25", "b2=25", "b3=16"}));
    EXPECT_EQ(amounts(ridersOf(*race), &Rider::clasChallenge), QStringList({"b1=1", "b2=1", "b3=3"}));
}

TEST_F(ChallengePointsTest, AMissingScaleIsNamedAndThePointsStay)
{
    const auto race = raceOfSeries(2, [](common::RegistreChallenge& series) { series.perGeneral = "si"; });
    changeRiders(*race, [](Rider& rider) {
        rider.puntsChallenge = 6;
        rider.puntsAdicionals = 1;
    });
    ClassificationRun run(*race);
    race->store(common::Change::places, [&](platform::Transaction& t) { run.classify(t); });
    EXPECT_EQ(amounts(ridersOf(*race), &Rider::puntsChallenge), QStringList({"b1=6", "b2=6"}));
    EXPECT_EQ(run.remarks(),
        QStringList({text::noPointsScale.with(QString("Lliga")), text::noTeamPointsScale.with(QString("Lliga"))}));

    writeScale(*race, {});
    const std::pair<QString, QStringList> remarks[]
        = {{"Equips", {text::noTeamPointsScale.with(QString("Equips"))}}, {"", {}}}; // none was ever chosen
    for (const auto& [stored, told] : remarks) {
        race->changeRecord([&](common::RegistreCursa& record) { record.fitxerPuntsCursa = stored; });
        ClassificationRun withoutTeams(*race);
        race->store(common::Change::places, [&](platform::Transaction& t) { withoutTeams.classify(t); });
        EXPECT_EQ(withoutTeams.remarks(), told);
    }
}

TEST_F(ChallengePointsTest, CategoriesAndMarkedRidersScoreAmongThemselves)
{
    const auto race = raceOfSeries(7, [](common::RegistreChallenge& series) {
        series.perCategories = "si";
        series.repartiment = "no sacar";
    });
    changeRiders(*race, [](Rider& rider) {
        rider.copa = rider.dorsal == 1 ? "" : "*";
        rider.puntsChallenge = 9;
    });
    setup::writeSelection(platform::joined(seriesOf(*race), "seleccion categorias.txt"),
        {{"ELITES", common::CategorySet({"ELITE"})}, {"", {}}, {"JOVES", common::CategorySet({"SUB23", "SUB21"})}});
    setup::Scale scale;
    scale.places = {5, 3, 1};
    writeScale(*race, scale);
    ferClassificacioCursa(*race);
    const auto riders = ridersOf(*race);
    EXPECT_EQ(amounts(riders, &Rider::puntsChallengeCat), QStringList({"b2=5", "b3=3", "b4=5", "b5=1", "b7=3"}));
    EXPECT_EQ(amounts(riders, &Rider::clasChallengeCat), QStringList({"b2=1", "b3=2", "b4=1", "b5=3", "b6=4", "b7=2"}));
    EXPECT_EQ(amounts(riders, &Rider::puntsChallenge), QStringList()) << "this way of scoring is off";
    EXPECT_EQ(riders[0].clasificacio, 1);
}

TEST_F(ChallengePointsTest, AfterAPenaltyTheRaceHasToBeClassifiedAgainUnlessTheSeriesAddsIt)
{
    const auto race = raceOfSeries(3, [](common::RegistreChallenge&) {});
    for (const char* kind : {"puntos", "tiempo"}) {
        common::changeSeriesRecord(seriesOf(*race), [&](common::RegistreChallenge& series) { series.tipus = kind; });
        changeRiders(*race, [](Rider& rider) { rider.penalTemps.clear(); });
        ferClassificacioCursa(*race);
        EXPECT_FALSE(hasChangedSinceClassified(*race));
        changeRiders(*race, [](Rider& rider) { rider.penalTemps = "00:00:10"; });
        EXPECT_EQ(hasChangedSinceClassified(*race), kind == QLatin1String("puntos"));
    }
}

TEST_F(ChallengePointsTest, AStageHasToBeClassifiedAgainWhenItsSettingsGiveSomethingElse)
{
    const auto race = raceOfSeries(3, [](common::RegistreChallenge& series) {
        series.tipus = "tiempo";
        series.marcaRegularitat = "S";
        series.bonifArribada = "1006";
        series.desempatPassos = "0";
    });
    race->changeRecord([](common::RegistreCursa& record) {
        record.tipusCompeticio = "VOLTES";
        record.clasMetesVolants = "S";
        record.metesVolants = common::PassList{{{"Vallverd", ""}}}.text(common::PassList::Kind::plain);
        record.fitxersMetesVolants = "S";
        record.puntsRegularitatEtapa = "0022520";
        record.puntsRegularitatSector = "0021510";
    });
    racedata::PassOrder{"Vallverd", {{"3", 3}, {"2", 2}}}.write(
        race->file(racedata::passesOf(race->record(), racedata::Special::metesVolants)[0].fileName()));

    using Series = common::RegistreChallenge;
    using Record = common::RegistreCursa;
    const struct {
        const char* what;
        std::function<void(Series&, Record&)> change;
        bool matters = true;
    } cases[] = {
        {"finish", [](Series& series, Record&) { series.bonifArribada = "2006"; }},
        {"sprint", [](Series& series, Record&) { series.bonifMetesVolants = "03"; }},
        {"a climb, of which it has none", [](Series& series, Record&) { series.bonifMuntanya = "03"; }, false},
        {"no bonuses", [](Series&, Record& record) { record.senseBonificacions = 1; }},
        {"half a stage", [](Series&, Record& record) { record.puntsSectorRegularitat = 1; }},
        {"sprints count", [](Series& series, Record&) { series.metesARegularitat = 1; }},
        {"first places decide", [](Series& series, Record&) { series.desempatPassos = "1"; }},
    };
    for (const auto& c : cases) {
        ferClassificacioCursa(*race);
        EXPECT_FALSE(hasChangedSinceClassified(*race)) << "before: " << c.what;
        common::changeSeriesRecord(seriesOf(*race),
            [&](Series& series) { race->changeRecord([&](Record& record) { c.change(series, record); }); });
        EXPECT_EQ(hasChangedSinceClassified(*race), c.matters) << c.what;
    }
    EXPECT_EQ(rider(*race, 3).llocsMV, "000");
    ferClassificacioCursa(*race);
    EXPECT_EQ(rider(*race, 3).llocsMV, "100") << "as the series compares them now";
}

TEST_F(ChallengePointsTest, AStageHasToBeClassifiedAgainOnlyAfterAChangeThatMovesSomebody)
{
    const auto race = raceOfSeries(5, [](common::RegistreChallenge& series) { series.tipus = "tiempo"; });
    race->changeRecord([](common::RegistreCursa& record) {
        record.clasMetesVolants = "S";
        record.metesVolants
            = common::PassList{{{"Vallverd", ""}, {"Riudecols", ""}}}.text(common::PassList::Kind::plain);
        test::splitInTwo(record, "'ELITE')", "'SUB23','SUB21')");
        record.modeEquips = 1;
        record.codiEquips = "11";
    });
    const auto passes = racedata::passesOf(race->record(), racedata::Special::metesVolants);
    const auto enter
        = [&](size_t pass, const racedata::PassOrder& order) { order.write(race->file(passes[pass].fileName())); };
    enter(0, {"Vallverd", {{"3", 3}, {"2", 2}}});

    const struct {
        const char* what;
        std::function<void()> change;
        bool matters;
    } cases[] = {
        {"a pass that nobody entered",
            [&] {
                enter(1, {"Riudecols", {{"", 3}, {"", 2}}});
            },
            false},
        {"another bib",
            [&] {
                changeRiders(*race, [](Rider& rider) { rider.dorsal += rider.dorsal == 3 ? 100 : 0; });
                enter(0, {"Vallverd", {{"103", 3}, {"2", 2}}});
            },
            false},
        {"arrivals numbered by race",
            [&] { changeRiders(*race, [](Rider& rider) { rider.arribada = (rider.arribada + 1) / 2; }); }, false},
        {"another club: its team has other results",
            [&] { changeRiders(*race, [](Rider& rider) { rider.club += rider.dorsal == 1 ? " B" : ""; }); }, true},
        {"another club of somebody who brings it nothing",
            [&] { changeRiders(*race, [](Rider& rider) { rider.club += rider.dorsal == 5 ? " B" : ""; }); }, false},
        {"two riders count in each team",
            [&] { race->changeRecord([](common::RegistreCursa& record) { record.codiEquips = "22"; }); }, true},
        {"another rider at the pass",
            [&] {
                enter(0, {"Vallverd", {{"1", 3}, {"2", 2}}});
            },
            true},
        {"time limit", [&] { setup::desaForaControl(*race, 0.1); }, true},
        {"one race again", [&] { race->changeRecord([](common::RegistreCursa& record) { record.numGrups = 1; }); },
            true},
        {"a choice of popular riders, left over from a power cut",
            [&] {
                race->changeRecord([](common::RegistreCursa& record) { record.competicio = "P"; });
                ferClassificacioCursa(*race);
            },
            true},
    };
    for (const auto& c : cases) {
        ferClassificacioCursa(*race);
        c.change();
        EXPECT_EQ(hasChangedSinceClassified(*race), c.matters) << c.what;
    }
}

TEST_F(ChallengePointsTest, ARaceHasToBeClassifiedAgainOnlyWhenSomebodyWouldGetOtherPoints)
{
    using Series = common::RegistreChallenge;
    const auto race = raceOfSeries(4, [](Series& series) { series.perGeneral = "si"; });
    changeRiders(*race, [](Rider& rider) {
        if (rider.dorsal > 2)
            rider.retirat = racedata::Status::withdrawn;
    });
    const auto enter = [&](const char* category) {
        race->store(common::Change::riders, [&](platform::Transaction& transaction) {
            Rider rider;
            rider.id = rider.dorsal = int(ridersOf(*race).size()) + 1;
            rider.categoria = category;
            rider.retirat = racedata::Status::withdrawn;
            racedata::addRow(transaction, tables::riders, rider);
        });
    };
    const auto score = [&](std::vector<double> places, double perInscrit = 0) {
        writeScale(
            *race, {.places = std::move(places), .ranges = {}, .bySize = {}, .perInscrit = perInscrit, .factor = {}});
    };
    const struct {
        const char* what;
        std::function<void()> change;
        bool matters;
    } cases[] = {
        {"somebody on the list without a finish", [&] { enter("ELITE"); }, false},
        {"the third place, which nobody has",
            [&] {
                score({10, 8, 7});
            },
            false},
        {"the second place",
            [&] {
                score({10, 9, 7});
            },
            true},
        {"points for taking part",
            [&] {
                score({10, 9, 7}, 2);
            },
            true},
        {"somebody who gets them", [&] { enter("ELITE"); }, true},
        {"somebody of a category that does not ride", [&] { enter("CADET"); }, false},
        {"a finisher of a category that does not ride",
            [&] {
                changeRiders(*race, [](Rider& rider) {
                    if (rider.dorsal == 1)
                        rider.categoria = "CADET";
                });
            },
            true},
        {"all on the list score",
            [&] { common::changeSeriesRecord(seriesOf(*race), [](Series& series) { series.puntuenInscrits = 1; }); },
            true},
    };
    score({10, 8, 6});
    for (const auto& c : cases) {
        ferClassificacioCursa(*race);
        EXPECT_FALSE(hasChangedSinceClassified(*race)) << "before: " << c.what;
        c.change();
        EXPECT_EQ(hasChangedSinceClassified(*race), c.matters) << c.what;
    }
}

TEST_F(ChallengePointsTest, ARaceThatAnEarlierVersionHasClassifiedCountsAsClassified)
{
    const auto race = raceOfSeries(2, [](common::RegistreChallenge& series) { series.perGeneral = "si"; });
    writeScale(*race, {.places = {10, 8}, .ranges = {}, .bySize = {}, .factor = {}});
    ferClassificacioCursa(*race);
    platform::writeLines(race->file("arribadaClassificada.dat"), {"5d41402abc4b2a76b9719d911017c592ae3f1b02", "3"});
    EXPECT_FALSE(hasChangedSinceClassified(*race));
    EXPECT_EQ(numberWhenClassified(race->folder()), 3);
}

TEST_F(ChallengePointsTest, ByTimeNobodyGetsPoints)
{
    const auto race = raceOfSeries(2, [](common::RegistreChallenge& series) {
        series.tipus = "tiempo";
        series.perGeneral = "si";
    });
    changeRiders(*race, [](Rider& rider) {
        rider.bonifManual = "00:02:00";
        rider.puntsChallenge = 6;
    });
    ferClassificacioCursa(*race);
    EXPECT_EQ(rider(*race, 1).puntsChallenge, 6);
    EXPECT_EQ(rider(*race, 1).tempsTotal, "03:01:00") << "bonuses count in the series";
}

TEST_F(ChallengePointsTest, TeamsScoreByPlaceAndSizeAndLoseForTooMany)
{
    const auto race = raceOfSeries(8, [](common::RegistreChallenge& series) {
        series.maxCorredorsEquip = 4;
        series.penalMaxim = 2;
    });
    changeRiders(*race, [](Rider& rider) { rider.club = rider.dorsal <= 3 ? "A" : "B"; });
    race->changeRecord([](common::RegistreCursa& record) {
        record.modeEquips = 1;
        record.codiEquips = "33";
    });
    setup::Scale scale;
    scale.places = {20, 10};
    scale.bySize = {{{3, 1}, {5, 4}, {}, {}}};
    writeScale(*race, scale);
    const auto teams = ferClassificacioCursa(*race).front().teams;
    ASSERT_EQ(teams.size(), 2u);
    EXPECT_EQ(teams[0].puntsChallenge, 21);
    EXPECT_EQ(teams[1].puntsChallenge, 10 + 4 - 2);
    EXPECT_EQ(teamsOf(*race)[1].puntsChallenge, 12);
}

TEST_F(ChallengePointsTest, TheRegularityIsGivenOnceAndTakesSprintsIn)
{
    const auto race = raceOfSeries(4, [](common::RegistreChallenge& series) {
        series.tipus = "tiempo";
        series.marcaRegularitat = "S";
        series.metesARegularitat = 1;
    });
    race->changeRecord([](common::RegistreCursa& record) {
        record.tipusCompeticio = "VOLTES";
        record.puntsRegularitatEtapa = common::PointsScale{{25, 20, 16}}.text();
        record.ordreRegularitat = "puntsRegularitat DESC , arribada;";
        record.clasMetesVolants = "S";
        record.metesVolants = common::PassList{{{"Riudecols", ""}}}.text(common::PassList::Kind::plain);
    });
    racedata::PassOrder{"Riudecols", {{"2", 5}, {"3", 3}}}.write(
        race->file(racedata::passesOf(race->record(), racedata::Special::metesVolants)[0].fileName()));
    changeRiders(*race, [](Rider& rider) {
        rider.retirat = rider.dorsal == 2 ? racedata::Status::withdrawn : racedata::Status::arrived;
    });
    for (int run = 0; run < 2; ++run) {
        const auto result = ferClassificacioCursa(*race).front();
        EXPECT_EQ(amounts(ridersOf(*race), &Rider::puntsRegularitat), QStringList({"b1=25", "b3=23", "b4=16"}))
            << "who has withdrawn keeps no sprint";
        EXPECT_EQ(result.byPoints.front().riders.size(), 3u);
    }
    race->changeRecord([&](common::RegistreCursa& record) {
        record.modalitat = installation().word(common::RaceType::contrarrellotgeEquips);
    });
    ferClassificacioCursa(*race);
    EXPECT_EQ(amounts(ridersOf(*race), &Rider::puntsRegularitat), QStringList()) << "the team has the place, not he";
}

TEST_F(ChallengePointsTest, EachRaceOfAnEventHasItsOwnGeneral)
{
    const auto race = raceOfSeries(5, [](common::RegistreChallenge& series) { series.perGeneral = "si"; });
    race->changeRecord([](common::RegistreCursa& record) {
        test::splitInTwo(record, "'ELITE')", "'SUB23','SUB21')");
        for (const int number : {1, 2})
            record.grup(number).km = 80, record.grup(number).voltes = 1;
    });
    writeScale(*race, {.places = {10, 8}, .ranges = {}, .bySize = {}, .perInscrit = 1, .factor = {}});
    ferClassificacioCursa(*race);
    const QStringList ofEachRace = {"b1=11", "b2=11", "b3=9", "b4=9", "b5=1"};
    EXPECT_EQ(amounts(ridersOf(*race), &Rider::puntsChallenge), ofEachRace);

    common::changeSeriesRecord(
        seriesOf(*race), [](common::RegistreChallenge& series) { series.perGeneral = "no", series.perGrups = "si"; });
    setup::writeSelection(platform::joined(seriesOf(*race), "seleccion categorias2.txt"),
        {{"TOTS", common::CategorySet({"ELITE", "SUB23", "SUB21"})}});
    ferClassificacioCursa(*race);
    EXPECT_EQ(amounts(ridersOf(*race), &Rider::puntsChallenge), QStringList({"b1=10", "b2=8"}))
        << "by their times in a group of both";
    race->changeRecord([](common::RegistreCursa& record) { record.grup(2).km = 60; });
    EXPECT_TRUE(hasChangedSinceClassified(*race));
    ferClassificacioCursa(*race);
    EXPECT_EQ(amounts(ridersOf(*race), &Rider::puntsChallenge), QStringList({"b1=10", "b2=10", "b3=8", "b4=8"}))
        << "these say nothing over different distances";

    common::changeSeriesRecord(seriesOf(*race), [](common::RegistreChallenge& series) { series.puntuenInscrits = 1; });
    writeScale(*race, {.places = {10, 8, 6, 4}, .ranges = {}, .bySize = {}, .factor = {}});
    changeRiders(*race, [](Rider& rider) {
        if (rider.categoria != u"ELITE")
            rider.retirat = racedata::Status::withdrawn;
    });
    ferClassificacioCursa(*race);
    EXPECT_EQ(amounts(ridersOf(*race), &Rider::puntsChallenge), QStringList({"b1=10", "b2=6", "b3=4", "b4=8"}))
        << "who has withdrawn scores behind all who have arrived";
}

TEST_F(ChallengePointsTest, WhereNobodyHasArrivedAllGetThePointsForHavingCome)
{
    const auto race = raceOfSeries(
        3, [](common::RegistreChallenge& series) { series.perGeneral = "si", series.puntuenInscrits = 1; });
    writeScale(*race, {.places = {25, 20, 16}, .ranges = {}, .bySize = {}, .perInscrit = 2, .factor = {}});
    changeRiders(*race, [](Rider& rider) { rider.retirat = racedata::Status::notArrived; });
    ferClassificacioCursa(*race);
    EXPECT_EQ(amounts(ridersOf(*race), &Rider::puntsChallenge), QStringList({"b1=2", "b2=2", "b3=2"}));
}

TEST_F(ChallengePointsTest, BibsGiveNoPlacesInARaceThatWasCalledOffAlone)
{
    const auto race = raceOfSeries(5, [](common::RegistreChallenge& series) { series.puntuenInscrits = 1; });
    race->changeRecord([](common::RegistreCursa& record) {
        test::splitInTwo(record, "'ELITE')", "'SUB23','SUB21')");
        record.grup(1).km = 80, record.grup(2).km = 60;
    });
    writeScale(*race, {.places = {25, 20, 16, 13}, .ranges = {}, .bySize = {}, .perInscrit = 2, .factor = {}});
    setup::writeSelection(platform::joined(seriesOf(*race), "seleccion categorias.txt"),
        {{"ELITE", common::CategorySet({"ELITE"})}, {"JOVES", common::CategorySet({"SUB23", "SUB21"})}});
    setup::writeSelection(platform::joined(seriesOf(*race), "seleccion categorias2.txt"),
        {{"TOTS", common::CategorySet({"ELITE", "SUB23", "SUB21"})}});
    changeRiders(*race, [](Rider& rider) {
        if (rider.categoria != u"ELITE")
            rider.retirat = racedata::Status::notArrived;
    });
    using Series = common::RegistreChallenge;
    const struct {
        QString Series::*way;
        double Rider::*points;
        QStringList given;
    } cases[] = {
        {&Series::perGeneral, &Rider::puntsChallenge, {"b1=27", "b2=2", "b3=2", "b4=22", "b5=2"}},
        {&Series::perCategories, &Rider::puntsChallengeCat, {"b1=25", "b4=20"}},
        {&Series::perGrups, &Rider::puntsChallenge, {"b1=25", "b4=20"}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        common::changeSeriesRecord(seriesOf(*race), [&](Series& series) {
            series.perGeneral = series.perCategories = series.perGrups = "no";
            series.*c.way = "si";
        });
        ferClassificacioCursa(*race);
        EXPECT_EQ(amounts(ridersOf(*race), c.points), c.given);
    }
}

TEST_F(ChallengePointsTest, InARaceThatWasFinishedACategoryScoresThoughNobodyOfItHasArrived)
{
    const auto race = raceOfSeries(
        5, [](common::RegistreChallenge& series) { series.perCategories = "si", series.puntuenInscrits = 1; });
    writeScale(*race, {.places = {25, 20, 16}, .ranges = {}, .bySize = {}, .factor = {}});
    setup::writeSelection(platform::joined(seriesOf(*race), "seleccion categorias.txt"),
        {{"ELITE", common::CategorySet({"ELITE"})}, {"SUB-23", common::CategorySet({"SUB23"})},
            {"SUB-21", common::CategorySet({"SUB21"})}});
    changeRiders(*race, [](Rider& rider) {
        rider.categoria = rider.dorsal == 1 ? "ELITE" : rider.dorsal <= 3 ? "SUB23" : "SUB21";
        if (rider.dorsal > 1)
            rider.retirat = rider.dorsal == 2 ? racedata::Status::notArrived : racedata::Status::withdrawn;
        rider.IRM = rider.dorsal > 3 ? "DNS" : "";
    });
    ferClassificacioCursa(*race);
    EXPECT_EQ(amounts(ridersOf(*race), &Rider::puntsChallengeCat), QStringList({"b1=25", "b2=25", "b3=20"}));
}

TEST_F(ChallengePointsTest, EveryLapGroupScoresAndCategoriesInSeveralListsAreNamed)
{
    const auto race
        = raceOfSeries(4, [](common::RegistreChallenge& series) { series.perVoltes = series.perCategories = "si"; });
    const QStringList codes = {"ELITE", "SUB23", "SUB21", "CADET"};
    race->changeRecord([&](common::RegistreCursa& record) {
        record.numGrups = 4;
        for (int group = 1; group <= 4; ++group)
            record.grup(group).categories = common::CategorySet({codes[group - 1]}).text();
    });
    changeRiders(*race, [&](Rider& rider) { rider.categoria = codes[rider.dorsal - 1]; });
    writeScale(*race, {.places = {10, 8}, .ranges = {}, .bySize = {}, .factor = {}});
    setup::writeSelection(platform::joined(seriesOf(*race), "seleccion categorias.txt"),
        {{"ELIT I SUB-23", common::CategorySet({"ELITE", "SUB23"})}, {"SUB-23", common::CategorySet({"SUB23"})}});
    ClassificationRun run(*race);
    race->store(common::Change::places, [&](platform::Transaction& t) { run.classify(t); });
    EXPECT_EQ(amounts(ridersOf(*race), &Rider::puntsChallengeVolta), QStringList({"b1=10", "b2=10", "b3=10", "b4=10"}));
    EXPECT_TRUE(run.remarks().contains(text::categoriesInSeveralLists.with(QString("SUB23"))));
}

TEST_F(ChallengePointsTest, ATeamScoresWithItsBestRidersWhateverDistanceTheyRide)
{
    const auto race = raceOfSeries(6, [](common::RegistreChallenge& series) { series.perCategories = "si"; });
    const struct {
        const char* category;
        const char* club;
        const char* time;
    } finishes[] = {{"ELITE", "A", "01:30:00"}, {"ELITE", "B", "01:31:00"}, {"SUB23", "A", "01:20:00"},
        {"SUB23", "B", "01:21:00"}, {"SUB21", "B", "00:50:00"}, {"SUB21", "A", "00:51:00"}};
    changeRiders(*race, [&](Rider& rider) {
        const auto& finish = finishes[rider.dorsal - 1];
        rider.categoria = finish.category, rider.club = finish.club;
        rider.temps = rider.tempsTotal = finish.time;
    });
    const QStringList categories = {"ELITE", "SUB23", "SUB21"};
    race->changeRecord([&](common::RegistreCursa& record) {
        record.categoriaCursa = installation().word(common::RaceCategory::mountainBike);
        record.modeEquips = 7;
        record.numGrups = 3;
        for (int group = 1; group <= 3; ++group) {
            record.grup(group).categories = common::CategorySet({categories[group - 1]}).text();
            record.grup(group).voltes = 7 - group;
        }
    });
    setup::writeSelection(platform::joined(seriesOf(*race), "seleccion categorias.txt"),
        {{"ELITE", common::CategorySet({"ELITE"})}, {"SUB23", common::CategorySet({"SUB23"})},
            {"SUB21", common::CategorySet({"SUB21"})}});
    writeScale(*race, {.places = {10, 8}, .ranges = {}, .bySize = {}, .factor = {}});
    setup::TeamGroups groups;
    const auto group = [](const QStringList& codes) {
        return setup::TeamGroups::Group{setup::TeamGroups::Points::category, 1, 1, common::CategorySet(codes)};
    };
    groups.primera = {{group({"ELITE"}), group({"SUB23", "SUB21"})}, 1, 1};
    groups.write(setup::teamGroupsFile(*race));
    ferClassificacioCursa(*race);
    const auto teams = teamsOf(*race);
    EXPECT_EQ(std::pair(teams[0].puntsChallenge, teams[1].puntsChallenge), std::pair(20., 18.));
}

TEST_F(ChallengePointsTest, PointsByHandCountForTeamsWhoseRidersBringThemTheirs)
{
    const common::CategorySet all({"ELITE", "SUB23", "SUB21"});
    const auto race = raceOfSeries(2, [](common::RegistreChallenge& series) { series.perGeneral = "si"; });
    changeRiders(*race, [](Rider& rider) { rider.club = rider.dorsal == 1 ? "A" : "B"; });
    setup::writeSelection(race->file("seleccion categorias.txt"), {{"1", all}});
    writeScale(*race, {.places = {10, 8}, .ranges = {}, .bySize = {}, .factor = {}});
    setup::TeamGroups groups;
    groups.primera = {{{setup::TeamGroups::Points::scratch, 1, 1, all}}, 1, 1};
    groups.write(setup::teamGroupsFile(*race));
    const struct {
        common::TeamRule rule;
        ByHand mode;
        QStringList teams;
    } cases[] = {
        {common::TeamRule::groupsByPoints, ByHand::additional, {"1 B 13", "2 A 10"}},
        {common::TeamRule::groupsByPoints, ByHand::everything, {"1 B 5", "2 A 0"}},
        {common::TeamRule::schoolsCup, ByHand::additional, {"1 B 13", "2 A 10"}},
        {common::TeamRule::schoolsCup, ByHand::everything, {"1 B 5", "2 A 0"}},
    };
    ferClassificacioCursa(*race);
    race->store(common::Change::places,
        [](platform::Transaction& t) { t.run("UPDATE equips SET puntsAdicionals=5 WHERE club='B'"); });
    for (const auto& c : cases) {
        SCOPED_TRACE(QString("%1 %2").arg(int(c.rule)).arg(int(c.mode)).toStdString());
        race->changeRecord([&](common::RegistreCursa& record) {
            record.modeEquips = int(c.rule);
            record.modePuntsEquips = int(c.mode);
        });
        const auto result = ferClassificacioCursa(*race).front();
        QStringList teams;
        for (const racedata::Team& team : result.teams)
            teams.append(QString("%1 %2 %3").arg(team.clasificacio).arg(team.club).arg(team.puntsChallenge));
        EXPECT_EQ(teams, c.teams);
        if (c.rule == common::TeamRule::groupsByPoints && c.mode == ByHand::additional) {
            QStringList scorers;
            for (const printing::ReportText& text : result.texts)
                scorers += text.lines.filter("Punts addicionals").filter("5,0");
            EXPECT_EQ(scorers.size(), 2) << "the breakdown and the series' sheet of the team add up";
        }
    }
}

TEST_F(ChallengePointsTest, PointsByHandCountForATeamWithTooFewRiders)
{
    const common::CategorySet all({"ELITE", "SUB23", "SUB21"});
    const auto race = raceOfSeries(3, [](common::RegistreChallenge& series) { series.perGeneral = "si"; });
    changeRiders(*race, [](Rider& rider) { rider.club = rider.dorsal == 1 ? "B" : "A"; });
    setup::writeSelection(race->file("seleccion categorias.txt"), {{"1", all}});
    writeScale(*race, {.places = {10, 8, 7}, .ranges = {}, .bySize = {}, .factor = {}});
    race->changeRecord(
        [](common::RegistreCursa& record) { record.modeEquips = int(common::TeamRule::groupsByPoints); });
    setup::TeamGroups groups;
    groups.primera = {{{setup::TeamGroups::Points::scratch, 1, 2, all}}, 2, 2};
    groups.write(setup::teamGroupsFile(*race));
    ferClassificacioCursa(*race);
    race->store(common::Change::places,
        [](platform::Transaction& t) { t.run("UPDATE equips SET puntsAdicionals=5 WHERE club='B'"); });
    const struct {
        int entered, arrived; ///< riders that a team needs
        ByHand mode;
        QStringList points;
        int linesOfSeries; ///< that add up to the points of B, or are too few to count
    } cases[] = {
        {1, 2, ByHand::additional, {"A 15", "B 5"}, 2},
        {1, 2, ByHand::everything, {"A 0", "B 5"}, 2},
        {2, 1, ByHand::additional, {"A 15", "B 5"}, 1},
    };
    for (const auto& c : cases) {
        groups.primera.minimInscrits = c.entered;
        groups.primera.puntuen = c.arrived;
        groups.write(setup::teamGroupsFile(*race));
        race->changeRecord([&](common::RegistreCursa& record) { record.modePuntsEquips = int(c.mode); });

        const auto result = ferClassificacioCursa(*race).front();

        QStringList points;
        for (const racedata::Team& team : teamsOf(*race))
            points.append(QString("%1 %2").arg(team.club).arg(team.puntsChallenge));
        points.sort();
        EXPECT_EQ(points, c.points);
        ASSERT_EQ(result.teams.size(), 1u) << "they give no place";
        EXPECT_EQ(result.teams[0].club, "A");
        QStringList byHand, ofSeries;
        for (const printing::ReportText& text : result.texts) {
            byHand += text.lines.filter("Punts addicionals").filter(QRegularExpression("[ \"]5,0"));
            ofSeries += text.lines.filter(",B,");
        }
        EXPECT_EQ(byHand.size(), 2) << "in the breakdown and on the series' sheet of the team";
        EXPECT_EQ(ofSeries.size(), c.linesOfSeries);
        EXPECT_EQ(ManualPoints::of(*race).teams.size(), 2u) << "else nobody could take them back";
    }
}

TEST_F(ChallengePointsTest, WhoWithdrawsAfterARunKeepsNothingThatTheSeriesReads)
{
    const auto race
        = raceOfSeries(3, [](common::RegistreChallenge& series) { series.perGeneral = series.perCategories = "si"; });
    race->changeRecord([](common::RegistreCursa& record) { record.modeEquips = 1, record.codiEquips = "33"; });
    changeRiders(*race, [](Rider& rider) { rider.club = "A"; });
    setup::writeSelection(
        platform::joined(seriesOf(*race), "seleccion categorias.txt"), {{"ELITES", common::CategorySet({"ELITE"})}});
    writeScale(*race, {.places = {10, 8}, .ranges = {}, .bySize = {}, .factor = {}});
    ferClassificacioCursa(*race);
    ASSERT_EQ(rider(*race, 1).clasChallengeCat, 1);

    changeRiders(*race, [](Rider& rider) {
        if (rider.dorsal == 1)
            rider.retirat = racedata::Status::withdrawn;
    });
    ferClassificacioCursa(*race);
    const Rider gone = rider(*race, 1);
    EXPECT_EQ(std::tuple(gone.puntometro, gone.clasChallenge, gone.clasChallengeCat), std::tuple(0.0, 0, 0));
    const racedata::Team team = teamsOf(*race).front();
    EXPECT_EQ(team.temps, "00:00:00");
    EXPECT_EQ(team.numeroClas, 0);
}

TEST_F(ChallengePointsTest, InTheCategoriesTheScaleHoldsAndOnlySchoolsGetPointsBeyondIt)
{
    const auto race = raceOfSeries(4, [](common::RegistreChallenge& series) { series.perCategories = "si"; });
    setup::writeSelection(
        platform::joined(seriesOf(*race), "seleccion categorias.txt"), {{"ELITES", common::CategorySet({"ELITE"})}});
    writeScale(*race, {.places = {10}, .ranges = {}, .bySize = {}, .perClassificat = 2, .factor = {}});
    const std::pair<common::RaceCategory, QStringList> cases[]
        = {{common::RaceCategory::escoles, {"b1=10", "b4=2"}}, {common::RaceCategory::kidsCup, {"b1=10"}}};
    for (const auto& c : cases) {
        race->changeRecord([&](common::RegistreCursa& record) {
            record.categoriaCursa = installation().word(c.first);
            record.grup(1).categories = "'ELITE')";
            record.modePuntsIndividuals = 3; // by hand
        });
        ClassificationRun run(*race);
        race->store(common::Change::places, [&](platform::Transaction& t) { run.classify(t); });
        EXPECT_EQ(amounts(ridersOf(*race), &Rider::puntsChallengeCat), c.second);
        const QString unused = text::furtherPointsUnused.with(text::generalIndividualTotesCategoriesJuntes);
        EXPECT_EQ(run.remarks().contains(unused), c.first != common::RaceCategory::escoles);
    }
}

TEST_F(ChallengePointsTest, WhoArrivesThoughNoRaceHasHisCategoryTakesNoPlaceFromTheOthers)
{
    const auto race = raceOfSeries(4, [](common::RegistreChallenge& series) { series.perCategories = "si"; });
    race->changeRecord([&](common::RegistreCursa& record) {
        record.categoriaCursa = installation().word(common::RaceCategory::escoles);
        test::splitInTwo(record, "'SUB23')", "'ELITE')");
    });
    changeRiders(*race, [](Rider& rider) { rider.categoria = rider.dorsal == 1 ? "CADET" : "ELITE"; });
    setup::writeSelection(platform::joined(seriesOf(*race), "seleccion categorias.txt"),
        {{"ELITES", common::CategorySet({"ELITE", "CADET"})}});
    writeScale(*race, {.places = {10, 8, 6}, .ranges = {}, .bySize = {}, .perClassificat = 2, .factor = {}});
    ferClassificacioCursa(*race);
    EXPECT_EQ(amounts(ridersOf(*race), &Rider::puntsChallengeCat), QStringList({"b2=10", "b3=8", "b4=6"}));
}

TEST_F(ChallengePointsTest, ChildrenOfEachAgeRideAnotherDistanceThoughNobodyHasTypedIt)
{
    const auto race = raceOfSeries(4, [](common::RegistreChallenge& series) { series.perCategories = "si"; });
    race->changeRecord([&](common::RegistreCursa& record) {
        record.categoriaCursa = installation().word(common::RaceCategory::escoles);
        test::splitInTwo(record, "'ELITE')", "'SUB23','SUB21')");
        record.grup(1).km = record.grup(2).km = record.grup(1).voltes = record.grup(2).voltes = 0;
    });
    setup::writeSelection(platform::joined(seriesOf(*race), "seleccion categorias.txt"),
        {{"TOTS", common::CategorySet({"ELITE", "SUB23", "SUB21"})}});
    writeScale(*race, {.places = {10, 8}, .ranges = {}, .bySize = {}, .factor = {}});
    ferClassificacioCursa(*race);
    EXPECT_EQ(amounts(ridersOf(*race), &Rider::puntsChallengeCat), QStringList({"b1=10", "b2=10", "b3=8", "b4=8"}));
}

TEST_F(ChallengePointsTest, ACutOffChoiceOfCategoriesIsNamedAsTheirPointsAreMissing)
{
    const auto race = raceOfSeries(2, [](common::RegistreChallenge& series) { series.perCategories = "si"; });
    const QString choice = platform::joined(seriesOf(*race), "seleccion categorias.txt");
    setup::writeSelection(choice, {{"ELITES", common::CategorySet({"ELITE"})}});
    writeScale(*race, {.places = {10}, .ranges = {}, .bySize = {}, .factor = {}});
    const QString named = text::damagedSeriesSelection.with("seleccion categorias.txt");
    for (const bool isWhole : {true, false}) {
        if (!isWhole)
            platform::writeBytes(choice, platform::readBytes(choice)->chopped(4));
        ClassificationRun run(*race);
        race->store(common::Change::places, [&](platform::Transaction& t) { run.classify(t); });
        EXPECT_EQ(run.remarks().contains(named), !isWhole);
    }
}

TEST_F(ChallengePointsTest, AChoiceOfPopularRidersTakesNothingFromTheSeriesAndEndsWithEverybodyRanked)
{
    const auto race = raceOfSeries(3, [](common::RegistreChallenge& series) { series.perGeneral = "si"; });
    race->changeRecord([](common::RegistreCursa& record) {
        record.competicio = "P";
        record.codiEquips = "11";
    });
    changeRiders(*race, [](Rider& rider) { rider.competicion = rider.club = rider.dorsal == 2 ? "P" : "C"; });
    writeScale(*race, {.places = {10, 8, 6}, .ranges = {}, .bySize = {}, .factor = {}});
    EXPECT_EQ(shown(ferClassificacioCursa(*race).front().riders), QStringList("1 b2"));
    EXPECT_EQ(amounts(ridersOf(*race), &Rider::puntsChallenge), QStringList({"b1=10", "b2=8", "b3=6"}));
    EXPECT_EQ(teamsOf(*race).size(), 2u);

    const QString reports = installation().folders().impresio;
    platform::move(reports, reports + "-");
    platform::writeLines(reports, {}); // where a file stands no report can be written
    EXPECT_THROW(classifyEverybodyAgain(*race), platform::Failure);
    platform::removeFile(reports);
    platform::move(reports + "-", reports);
    EXPECT_TRUE(hasChangedSinceClassified(*race));
    classifyEverybodyAgain(*race);
    EXPECT_FALSE(hasChangedSinceClassified(*race));
    EXPECT_EQ(amounts(ridersOf(*race), &Rider::clasificacio), QStringList({"b1=1", "b2=2", "b3=3"}));
    EXPECT_EQ(race->record().classificats, 3);

    common::changeSeriesRecord(seriesOf(*race), [](common::RegistreChallenge& series) { series.totsCorredors = "N"; });
    ferClassificacioCursa(*race);
    changeRiders(*race, [](Rider& rider) { rider.competicion = "C"; });
    EXPECT_TRUE(hasChangedSinceClassified(*race)) << "now he scores";
}

TEST_F(ChallengePointsTest, ALookAtTheRiderListTakesNothingFromTheTeams)
{
    const auto race = raceOfSeries(6, [](common::RegistreChallenge&) {});
    writeScale(*race, {.places = {10, 8, 6}, .ranges = {}, .bySize = {}, .factor = {}});
    changeRiders(*race, [](Rider& rider) {
        rider.club = rider.publicitat = rider.dorsal % 2 ? "Federated" : "Popular";
        rider.competicion = rider.dorsal % 2 ? "C" : "P";
        rider.fecha = rider.dorsal > 2 ? "*" : "";
    });
    for (const int onlyMarked : {0, 1}) {
        race->changeRecord([&](common::RegistreCursa& record) {
            record.codiEquips = "22";
            record.puntuenMarcats = onlyMarked;
        });
        ferClassificacioCursa(*race);
        const auto classified = teamsOf(*race);
        ASSERT_EQ(classified.size(), 2u);
        EXPECT_EQ(classified[1].puntsChallenge, 8);
        EXPECT_EQ(classified[1].numeroCorredors, onlyMarked ? 2 : 3);
        race->store(common::Change::riders, [&](platform::Transaction& t) { racedata::gravaEquips(t, *race); });
        EXPECT_TRUE(teamsOf(*race) == classified) << onlyMarked;
        EXPECT_FALSE(hasChangedSinceClassified(*race));
    }
}

TEST_F(ChallengePointsTest, ASeriesByTimeNeedsNoScaleAndHasItsTeamsFromThePrologue)
{
    const auto race = raceOfSeries(3, [](common::RegistreChallenge& series) { series.tipus = "tiempo"; });
    race->changeRecord([](common::RegistreCursa& record) { record.modeEquips = 1, record.codiEquips = "33"; });
    changeRiders(*race, [](Rider& rider) { rider.club = "A"; });
    ClassificationRun run(*race);
    race->store(common::Change::places, [&](platform::Transaction& t) { run.classify(t); });
    EXPECT_EQ(run.remarks().filter("Lliga"), QStringList());

    race->changeRecord([](common::RegistreCursa& record) { record.prolog = 1; });
    changeRiders(*race, [](Rider& rider) { rider.club = rider.dorsal == 3 ? "B" : "A"; });
    ferClassificacioCursa(*race);
    const auto teams = teamsOf(*race);
    ASSERT_EQ(teams.size(), 2u);
    EXPECT_EQ(teams[0].temps, "00:00:00");
    EXPECT_EQ(teams[0].clasificacio, 0);
}

}
