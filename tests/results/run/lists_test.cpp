#include "common/series/series_record.h"
#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "printing/classification/classification_blocks.h"
#include "printing/race/informes.h"
#include "racedata/ranking/passes.h"
#include "results/run_fixture.h"
#include "results/texts.h"
#include "riders/texts.h"
#include "setup/categories/category_selection.h"
#include "setup/race/time_limit.h"
#include "setup/scales/prize_list.h"
#include "setup/texts.h"
#include "stored/texts.h"

namespace results {

using racedata::Rider;
using racedata::Special;

class ListsTest : public RunTest { };

TEST_F(ListsTest, CategoriesAreRankedAmongThemselves)
{
    const auto race = finishedRace(7); // ELITE 1 4 7, SUB23 2 5, SUB21 3 6
    setup::writeSelection(race->file("seleccion categorias.txt"),
        {
            {"ELITES", common::CategorySet({"ELITE"})},
            {"JUNIORS", common::CategorySet({"JUNIO"})},
            {"SENSE CATEGORIES", {}},
            {"JOVES", common::CategorySet({"SUB23", "SUB21"})},
        });
    const auto result = ferClassificacioCursa(*race).front();
    ASSERT_EQ(result.byCategory.size(), 2u);
    EXPECT_EQ(result.byCategory[0].title, "ELITES");
    EXPECT_EQ(shown(result.byCategory[0].riders), QStringList({"1 b1", "2 b4 +3:00 min.", "3 b7 +6:00 min."}));
    EXPECT_EQ(shown(result.byCategory[1].riders),
        QStringList({"1 b2", "2 b3 +1:00 min.", "3 b5 +3:00 min.", "4 b6 +4:00 min."}));
    EXPECT_EQ(shown(result.riders).mid(4, 1), QStringList({"5 b5 +4:00 min."})) << "the general stays";
    EXPECT_EQ(amounts(ridersOf(*race), &Rider::ClasCat),
        QStringList({"b1=1", "b2=1", "b3=2", "b4=2", "b5=3", "b6=4", "b7=3"}));
}

TEST_F(ListsTest, ACategoryMayBeLedByARiderOutsideTheTimeLimit)
{
    const auto race = raceWith(6, {{1, "03:00:00", 1}, {3, "03:30:00", 2}, {6, "03:31:00", 3}});
    setup::writeSelection(race->file("seleccion categorias.txt"), {{"SUB21", common::CategorySet({"SUB21"})}});
    setup::Scale prizes;
    prizes.places = {50, 40};
    prizes.write(race->file("Sub21.prm"), setup::Scale::Layout::prizes);
    setup::writeSelection(race->file("Reparto Premios.dat"), {{"Sub21", common::CategorySet({"SUB21"})}});
    const auto result = ferClassificacioCursa(*race).front();
    EXPECT_EQ(shown(result.byCategory[0].riders), QStringList({"1 b3 F", "2 b6 +1:00 min. F"}));
    EXPECT_EQ(amounts(ridersOf(*race), &Rider::premiCategoria), QStringList()) << "outside the limit nobody is paid";
}

TEST_F(ListsTest, TheFirstOfTwoRacesHasTheGeneralPrizesOrEachItsHalf)
{
    const auto race = finishedRace(4);
    setup::Scale prizes;
    prizes.places = {100, 50};
    prizes.write(race->file("General Individual.prm"), setup::Scale::Layout::prizes);
    for (const bool areHalved : {false, true}) {
        race->changeRecord([&](common::RegistreCursa& record) {
            test::splitInTwo(record, "'ELITE')", "'SUB23','SUB21')");
            record.premisPerDos = areHalved ? "S" : "";
        });
        ClassificationRun run(*race);
        race->store(common::Change::places, [&](platform::Transaction& t) { run.classify(t); });
        EXPECT_EQ(amounts(ridersOf(*race), &Rider::premiGeneral),
            areHalved ? QStringList({"b1=50", "b2=50", "b3=25", "b4=25"}) : QStringList({"b1=100", "b4=50"}));
        EXPECT_EQ(run.remarks().contains(text::generalPrizesOfFirstRace.with("Cursa 1")), !areHalved);
    }

    race->changeRecord([](common::RegistreCursa& record) { record.premisPerDos = ""; });
    prizes.write(race->file("Sub23.prm"), setup::Scale::Layout::prizes);
    for (const QStringList& paid : {QStringList{"SUB23", "SUB21"}, QStringList{"SUB21"}}) {
        setup::writeSelection(race->file("Reparto Premios.dat"), {{"Sub23", common::CategorySet(paid)}});
        ClassificationRun run(*race);
        race->store(common::Change::places, [&](platform::Transaction& t) { run.classify(t); });
        EXPECT_EQ(run.remarks().contains(text::generalPrizesOfFirstRace.with("Cursa 1")), paid.size() == 1)
            << "unless the winner of the other race has one of his own";
        EXPECT_TRUE(run.remarks().filter("Sub23").isEmpty());
    }
}

TEST_F(ListsTest, WhereTheWinnerOfARaceMissesTheFirstPrizeOfAGroupThatRaceIsNamed)
{
    const auto race = finishedRace(4);
    race->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23','SUB21')"); });
    setup::writeSelection(
        race->file("Reparto Premios.dat"), {{"Tots", common::CategorySet({"ELITE", "SUB23", "SUB21"})}});
    for (const std::vector<int>& places :
        {std::vector{100}, std::vector{100, 50, 25, 10}, std::vector{50, 50, 50, 50}}) {
        setup::Scale prizes;
        prizes.places = {places.begin(), places.end()};
        prizes.write(race->file("Tots.prm"), setup::Scale::Layout::prizes);
        ClassificationRun run(*race);
        race->store(common::Change::places, [&](platform::Transaction& t) { run.classify(t); });
        EXPECT_EQ(run.remarks().contains(text::firstPrizeWonInOtherRace.with("Tots", "Cursa 2")), places[0] == 100);
    }
}

TEST_F(ListsTest, APrizeForRidersUnder21WhoAreEnteredAsSub23IsToldToBeNobodys)
{
    const auto race = finishedRace(4);
    setup::writeSelection(race->file("Reparto Premios.dat"), {{"Joves", common::CategorySet({"SUB21"})}});
    setup::Scale prizes;
    prizes.places = {100};
    prizes.write(race->file("Joves.prm"), setup::Scale::Layout::prizes);
    const int season = race->record().season();
    const struct {
        const char* categoria;
        int age;
        bool isTold;
    } cases[] = {{"SUB23", 20, true}, {"SUB23", 21, false}, {"SUB21", 20, false}};
    for (const auto& c : cases) {
        race->store(common::Change::riders, [&](platform::Transaction& t) {
            t.run("UPDATE master SET categoria='ELITE'");
            t.run("UPDATE master SET categoria=?,codiUCI=? WHERE id=2",
                {QString(c.categoria), QString("ESP%10101").arg(season - c.age)});
        });
        ClassificationRun run(*race);
        race->store(common::Change::places, [&](platform::Transaction& t) { run.classify(t); });
        EXPECT_EQ(run.remarks().contains(text::nobodyIsUnder21.with("Joves", text::cambiarCategoriaSegonsElCodiUci)),
            c.isTold)
            << c.categoria << c.age;
    }
}

TEST_F(ListsTest, RidersOfTwoRacesInOneBunchArePaidAsTheyHaveCrossedTheLine)
{
    // At the line: 2 5 1 8 3 4 6 9 7
    const auto race = raceWith(9,
        {{2, "03:00:00", 1}, {5, "03:00:00", 2}, {1, "03:00:00", 3}, {8, "03:00:00", 4}, {4, "03:00:00", 5},
            {7, "03:00:00", 6}, {3, "03:00:00", 1}, {6, "03:00:00", 2}, {9, "03:00:00", 3}});
    race->changeRecord([](common::RegistreCursa& record) {
        test::splitInTwo(record, "'ELITE','SUB23')", "'SUB21')");
        record.grup(2).km = record.grup(1).km;
        record.grup(2).voltes = record.grup(1).voltes;
    });
    setup::writeSelection(race->file("Reparto Premios.dat"), {{"Sub23", common::CategorySet({"SUB23", "SUB21"})}});
    setup::Scale prizes;
    prizes.places = {50, 30, 20, 10, 6};
    prizes.write(race->file("Sub23.prm"), setup::Scale::Layout::prizes);
    race->store(common::Change::finishes, [](platform::Transaction& t) {
        t.run("CREATE TABLE ordreALinia (id INTEGER PRIMARY KEY, lloc INTEGER)");
        for (int place = 0; const int dorsal : {2, 5, 1, 8, 3, 4, 6, 9, 7})
            t.run("INSERT INTO ordreALinia SELECT id,? FROM master WHERE dorsal=?", {++place, dorsal});
    });
    const struct {
        const char* what;
        const char* change;
        QStringList paid;
    } cases[] = {
        {"in order", "", {"b2=50", "b3=10", "b5=30", "b6=6", "b8=20"}},
        {"one was entered again in his race alone", "DELETE FROM ordreALinia WHERE lloc=4",
            {"b2=50", "b3=10", "b5=30", "b6=6", "b8=20"}},
        {"two are level", "UPDATE master SET arribada=1 WHERE dorsal=6", {"b2=50", "b3=8", "b5=30", "b6=8", "b8=20"}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        if (*c.change)
            race->store(common::Change::finishes, [&](platform::Transaction& t) { t.run(c.change); });
        const auto results = ferClassificacioCursa(*race);
        EXPECT_EQ(amounts(ridersOf(*race), &Rider::premiCategoria), c.paid);
        EXPECT_EQ(rider(*race, 3).arribada, 1) << "in his race";
    }
}

TEST_F(ListsTest, PrizesForFirstYearsAreNotPaidToOlderRidersOfTheCategory)
{
    const struct {
        common::RaceCategory category;
        const char* riders;
        const char* table;
        int firstYear;
    } cases[] = {
        {common::RaceCategory::cadets, "CADET", "Cadetes 1 año", 2011},
        {common::RaceCategory::juniors, "JUNIO", "Juniors 1 año", 2009},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.table);
        const auto race = finishedRace(5);
        race->changeRecord([&](common::RegistreCursa& record) {
            record.categoriaCursa = installation().word(c.category);
            record.categoriesProva = QString("'%1')").arg(c.riders);
        });
        changeRiders(*race, [&](Rider& rider) {
            rider.categoria = c.riders;
            const int year = c.firstYear - rider.dorsal % 2;
            rider.codiUCI = rider.dorsal == 3 ? "47101666" : QString("ESP%1%2").arg(year).arg("0131");
        });
        setup::PrizeList::usual(c.category).write(race->folder());
        setup::Scale prizes;
        prizes.places = {15, 10, 5};
        prizes.write(race->file(c.table + QString(".prm")), setup::Scale::Layout::prizes);
        ClassificationRun run(*race);
        race->store(common::Change::places, [&](platform::Transaction& t) { run.classify(t); });
        EXPECT_EQ(amounts(ridersOf(*race), &Rider::premiCategoria), QStringList({"b2=15", "b3=10", "b4=5"}));
        EXPECT_TRUE(run.remarks().contains(text::firstYearsWithoutAge.with(c.table, "3")));
    }
}

TEST_F(ListsTest, PrizesOfAKindOfRaceThatPaysNoPlacesAreTold)
{
    const auto race = finishedRace(3);
    race->changeRecord([&](common::RegistreCursa& record) {
        record.categoriaCursa = installation().word(common::RaceCategory::escoles);
    });
    setup::PrizeList prizes = setup::PrizeList::usual(common::RaceCategory::escoles);
    prizes.taules.push_back({"Joves", common::CategorySet({"SUB21"})});
    prizes.write(race->folder());
    setup::Scale scale;
    scale.places = {50, 40};
    for (const char* name : {"Joves.prm", "Equipos.prm"})
        scale.write(race->file(name), setup::Scale::Layout::prizes);
    ClassificationRun run(*race);
    race->store(common::Change::places, [&](platform::Transaction& t) { run.classify(t); });
    EXPECT_TRUE(run.remarks().contains(text::prizesNotPaid.with("Joves"))) << run.remarks().join('\n').toStdString();
}

TEST_F(ListsTest, ASetPickedForTheScreenIsRankedWithoutStoringIt)
{
    const auto race = finishedRace(7);
    ferClassificacioCursa(*race);
    const auto before = ridersOf(*race);
    const RaceOfTheDay day = racesOfTheDay(*race).front();
    const auto pick = [&](const QStringList& categories, int marked = 0) {
        return shown(classificaConjunt(race->database(), day, {}, common::CategorySet(categories), marked));
    };
    EXPECT_EQ(pick({"SUB23", "ELITE"}).mid(0, 3), QStringList({"1 b1", "2 b2 +1:00 min.", "3 b4 +3:00 min."}));
    EXPECT_EQ(pick({"ELITE"}, 2), QStringList());
    EXPECT_THROW(pick({}), platform::Failure);
    EXPECT_EQ(ridersOf(*race), before);
}

TEST_F(ListsTest, UnderOneTitleRidersUnder21AreWithThoseUnder23)
{
    const auto race = finishedRace(6);
    setup::writeSelection(race->file("seleccion categorias.txt"),
        {{"General Individual", common::CategorySet({"SUB23", "ELITE"})},
            {"General Individual", common::CategorySet({"SUB21"})}});
    for (const int together : {1, 0}) {
        race->changeRecord([&](common::RegistreCursa& record) { record.senseSub21 = together; });
        const auto lists = ferClassificacioCursa(*race).front().byCategory;
        EXPECT_EQ(lists.size(), together ? 1u : 2u);
        EXPECT_EQ(lists[0].riders.size(), together ? 6u : 4u);
    }
}

TEST_F(ListsTest, InATimeTrialALoneMarkedRiderIsNotTied)
{
    const auto race = finishedRace(3);
    changeRiders(*race, [](Rider& rider) {
        rider.temps = "00:20:00";
        rider.clas1 = rider.dorsal == 2 ? "*" : "";
    });
    race->changeRecord([&](common::RegistreCursa& record) {
        record.modalitat = installation().word(common::RaceType::contrarrellotgeIndividual);
        record.nomClas1 = "*Veterans";
        record.nomClas2 = "Clas2";
    });
    const auto result = ferClassificacioCursa(*race).front();
    EXPECT_EQ(result.riders.front().exequo, "*");
    ASSERT_EQ(result.marked.size(), 1u);
    EXPECT_EQ(result.marked[0].title, "Veterans");
    EXPECT_EQ(shown(result.marked[0].riders), QStringList({"1 b2"}));
}

TEST_F(ListsTest, TheCupRanksItsCategoriesInMountainBikeRacesOnly)
{
    const auto race = finishedRace(7);
    EXPECT_TRUE(ferClassificacioCursa(*race).front().cup.empty());
    race->changeRecord([&](common::RegistreCursa& record) {
        record.categoriaCursa = installation().word(common::RaceCategory::mountainBike);
    });
    const auto cup = ferClassificacioCursa(*race).front().cup;
    ASSERT_EQ(cup.size(), 6u);
    EXPECT_EQ(cup[0].riders.size(), 7u);
    EXPECT_EQ(shown(cup[1].riders), QStringList({"1 b1", "2 b4 +3:00 min.", "3 b7 +6:00 min."}));
    EXPECT_EQ(cup[2].title, "SUB23");
    EXPECT_EQ(cup[2].riders.front().dorsal, 2);
    EXPECT_TRUE(cup[3].riders.empty());
}

TEST_F(ListsTest, WhereCategoriesRideInSeveralRacesEachHasItsOwnPlacesAndCup)
{
    const auto race = finishedRace(7); // ELITE 1 4 7
    race->changeRecord([&](common::RegistreCursa& record) {
        record.categoriaCursa = installation().word(common::RaceCategory::mountainBike);
        record.categoriesRepetides = "S";
        record.numGrups = 2;
        record.grup(1).categories = record.grup(2).categories = "'ELITE',)";
        record.grup(1).km = 24;
        record.grup(2).km = 12;
    });
    changeRiders(*race, [](Rider& rider) { rider.numCursa = rider.dorsal == 1 ? 1 : 2; });
    const auto results = ferClassificacioCursa(*race);
    ASSERT_EQ(results.size(), 2u);
    for (const auto& result : results)
        EXPECT_EQ(shown(result.cup.at(1).riders),
            result.race == 1 ? QStringList({"1 b1"}) : QStringList({"1 b4", "2 b7 +3:00 min."}));
    EXPECT_EQ(
        amounts(ridersOf(*race, "WHERE categoria='ELITE'"), &Rider::ClasCat), QStringList({"b1=1", "b4=1", "b7=2"}));
}

TEST_F(ListsTest, AGroupFromTwoRacesBeginsWithTheLongerOneAndOfEqualOnesWithTheFaster)
{
    const auto race = finishedRace(5); // ELITE 1 4, SUB23 2 5, SUB21 3
    race->changeRecord([&](common::RegistreCursa& record) {
        record.categoriaCursa = installation().word(common::RaceCategory::mountainBike);
        record.numGrups = 2;
        record.grup(1).categories = "'SUB23','SUB21',)";
        record.grup(1).km = 12;
        record.grup(2).categories = "'ELITE',)";
        record.grup(2).km = 24;
    });
    setup::writeSelection(
        race->file("Reparto Premios.dat"), {{"Tots", common::CategorySet({"ELITE", "SUB23", "SUB21", "CADET"})}});
    setup::Scale prizes;
    prizes.places = {50, 40, 30};
    prizes.write(race->file("Tots.prm"), setup::Scale::Layout::prizes);
    const auto results = ferClassificacioCursa(*race);
    const auto withCup = std::ranges::find_if(results, [](const auto& result) { return !result.cup.empty(); });
    ASSERT_NE(withCup, results.end());
    EXPECT_EQ(shown(withCup->cup[0].riders),
        QStringList({"1 b1", "2 b4 +3:00 min.", "3 b2", "4 b3 +1:00 min.", "5 b5 +3:00 min."}));
    EXPECT_EQ(amounts(ridersOf(*race), &Rider::premiCategoria), QStringList({"b1=50", "b2=30", "b4=40"}));

    race->changeRecord([&](common::RegistreCursa& record) {
        record.categoriaCursa = installation().word(common::RaceCategory::opens); // with a time limit
    });
    changeRiders(*race, [](Rider& rider) {
        if (rider.dorsal == 4)
            rider.temps = "09:00:00";
    });
    ferClassificacioCursa(*race);
    const QStringList paid = {"b1=50", "b2=40", "b3=30"};
    EXPECT_EQ(amounts(ridersOf(*race), &Rider::premiCategoria), paid);

    race->changeRecord([](common::RegistreCursa& record) { record.grup(1).km = 24; });
    changeRiders(*race, [](Rider& rider) {
        if (rider.dorsal == 1)
            rider.temps = "03:30:00";
    });
    ferClassificacioCursa(*race);
    EXPECT_EQ(amounts(ridersOf(*race), &Rider::premiCategoria), QStringList({"b2=50", "b3=40", "b5=30"}));

    changeRiders(*race, [](Rider& rider) { rider.categoria = rider.dorsal == 2 ? "CADET" : rider.categoria; });
    ferClassificacioCursa(*race);
    const QStringList paidWithoutHim = {"b1=30", "b3=50", "b5=40"};
    EXPECT_EQ(amounts(ridersOf(*race), &Rider::premiCategoria), paidWithoutHim) << "no race has his category";
}

TEST_F(ListsTest, SpecialClassificationsGoByPointsThenPlacesThenTheRule)
{
    const auto race = finishedRace(5);
    race->changeRecord([](common::RegistreCursa& record) {
        record.clasMetesVolants = "S";
        record.metesVolants
            = common::PassList{{{"Vallverd", ""}, {"Montclar", ""}}}.text(common::PassList::Kind::plain);
        record.ordreMetesVolants = "puntsMV DESC ,llocsMV DESC , arribada;";
        record.codiPassos = "01";
    });
    const auto passes = racedata::passesOf(race->record(), Special::metesVolants);
    changeRiders(*race, [](Rider& rider) {
        if (rider.dorsal == 2)
            rider.arribada = 99;
    });
    racedata::PassOrder{"Meta volante de :  Vallverd", {{"5", 3}, {"2", 2}, {"4", 1}, {"", 1}}}.write(
        race->file(passes[0].fileName()));
    racedata::PassOrder{"Meta volant de :  Montclar", {{"2", 3}, {"5", 2}, {"3", 1}}}.write(
        race->file(passes[1].fileName()));
    const auto result = ferClassificacioCursa(*race).front();
    ASSERT_EQ(result.byPoints.size(), 1u);
    QStringList list;
    for (const Rider& rider : result.byPoints[0].riders)
        list.append(
            QString("%1%2 b%3 %4").arg(rider.clasificacio).arg(rider.exequo).arg(rider.dorsal).arg(rider.puntsMV));
    // 2 and 5 have the same points and one first place each: the finish decides, though 2 was typed last.
    EXPECT_EQ(list, QStringList({"1 b2 5", "2 b5 5", "3 b3 1", "4 b4 1"}));
    ASSERT_EQ(result.passes.size(), 2u);
    EXPECT_EQ(result.passes[0].title.trimmed(), "Meta volant de :  Vallverd") << "whoever entered it";
    EXPECT_EQ(result.riders.front().clasificacio, 1);
}

static QStringList placesOf(const std::vector<printing::PointsClassification>& lists)
{
    QStringList places;
    for (const printing::PointsClassification& list : lists)
        for (const Rider& rider : list.riders)
            places.append(QString("%1%2 b%3").arg(rider.clasificacio).arg(rider.exequo).arg(rider.dorsal));
    return places;
}

TEST_F(ListsTest, EachRaceOfAnEventHasItsOwnSpecialClassificationsAndTheirPrizes)
{
    const auto race = finishedRace(7); // ELITE 1 4 7, SUB23 2 5, SUB21 3 6
    race->changeRecord([](common::RegistreCursa& record) {
        test::splitInTwo(record, "'ELITE')", "'SUB23')");
        record.clasMuntanya = "S";
        record.passosMuntanya
            = common::PassList{{{"Coll", "1ª"}, {"Alt", "1ª"}}}.text(common::PassList::Kind::mountain);
    });
    const auto passes = racedata::passesOf(race->record(), Special::muntanya);
    racedata::PassOrder{"", {{"4", 10}, {"1", 8}}}.write(race->file(passes[0].fileName()));
    racedata::PassOrder{"", {{"5", 10}, {"3", 9}, {"2", 8}}}.write(race->file(passes[1].fileName()));
    const std::map<int, const char*> ownPass = {{1, "Coll"}, {2, "Alt"}};
    setup::Scale scale;
    scale.places = {50, 30};
    scale.write(race->file(text::muntanya + ".prm"), setup::Scale::Layout::prizes);
    const std::map<int, QStringList> expected = {{1, {"1 b4", "2 b1"}}, {2, {"1 b5", "2 b2"}}};

    for (const char* chosen : {"", "C"}) { // of which 5 is none
        race->changeRecord([&](common::RegistreCursa& record) { record.competicio = chosen; });
        changeRiders(*race, [](Rider& rider) { rider.competicion = rider.dorsal == 5 ? "P" : "C"; });
        for (const printing::ClassifiedRace& result : ferClassificacioCursa(*race)) {
            EXPECT_EQ(placesOf(result.byPoints), expected.at(result.race)) << chosen;
            const printing::LotInformes reports = printing::informesDe(result);
            EXPECT_EQ(reports.totalPremis, 50 + 30);
            const QStringList climbs = reports.lines(printing::Report::passos).filter("1ª");
            EXPECT_TRUE(climbs.size() == 1 && climbs[0].contains(ownPass.at(result.race)))
                << qPrintable(climbs.join('\n'));
        }
        EXPECT_EQ(amounts(ridersOf(*race), &Rider::premiMuntaya), QStringList({"b1=30", "b2=30", "b4=50", "b5=50"}));
    }
    const ClassificationRun run(*race);
    for (const printing::ClassifiedRace& result : run.stored(race->database()))
        EXPECT_EQ(placesOf(result.byPoints), expected.at(result.race)) << "as read again";
    for (const auto& [number, lists] : run.provisionalSpecials(race->database()))
        EXPECT_EQ(placesOf(lists), expected.at(number)) << "before the finish";
}

TEST_F(ListsTest, ArrivalsAreCountedInEachRaceWhateverNumbersItsRidersHave)
{
    const auto race = finishedRace(8); // ELITE 1 4 7, SUB23 2 5 8
    race->changeRecord([](common::RegistreCursa& record) {
        test::splitInTwo(record, "'ELITE')", "'SUB23')");
        record.clasMuntanya = "S";
        record.passosMuntanya = common::PassList{{{"Coll", "1ª"}}}.text(common::PassList::Kind::mountain);
        record.competicio = "C";
    });
    racedata::PassOrder{"", {{"8", 10}, {"5", 9}, {"2", 8}}}.write(
        race->file(racedata::passesOf(race->record(), Special::muntanya)[0].fileName()));
    const struct {
        const char* what;
        std::map<int, int> numbers;
        QStringList printed; ///< behind the points
    } cases[] = {
        {"one order for all", {{2, 2}, {5, 5}, {8, 8}}, {"3", "2", "1"}},
        {"one has left the race", {{2, 1}, {5, 3}, {8, 4}}, {"3", "2", "1"}},
        {"two have crossed together", {{2, 1}, {5, 3}, {8, 3}}, {"2", "2", "1"}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        changeRiders(*race, [&](Rider& rider) {
            rider.competicion = rider.dorsal == 2 ? "P" : "C";
            if (const auto number = c.numbers.find(rider.dorsal); number != c.numbers.end())
                rider.arribada = number->second;
        });
        for (const auto& races : {ferClassificacioCursa(*race), ClassificationRun(*race).stored(race->database())})
            for (const printing::ClassifiedRace& result : races)
                if (result.race == 2) {
                    QStringList printed;
                    for (const QString& line : printing::informeEspecials(result).filter("Taller"))
                        printed.append(line.simplified().section(u' ', -1));
                    EXPECT_EQ(printed, c.printed);
                }
    }
}

TEST_F(ListsTest, TheFinishBreaksTiesOfSpecialClassificationsInEachRace)
{
    const auto race = finishedRace(5); // ELITE 1 4, SUB23 2 5, SUB21 3
    const QStringList sprints = {"1 4", "4 1", "2 5", "5 2"}; // everybody is first once and second once
    race->changeRecord([&](common::RegistreCursa& record) {
        test::splitInTwo(record, "'ELITE')", "'SUB23','SUB21')");
        record.clasMetesVolants = "S";
        common::PassList passes;
        for (const QString& sprint : sprints)
            passes.passes.push_back({sprint, ""});
        record.metesVolants = passes.text(common::PassList::Kind::plain);
        record.codiPassos = "01";
    });
    for (const auto& pass : racedata::passesOf(race->record(), Special::metesVolants)) {
        const QStringList bibs = sprints[qsizetype(pass.number) - 1].split(u' ');
        racedata::PassOrder{"", {{bibs[0], 3}, {bibs[1], 2}}}.write(race->file(pass.fileName()));
    }
    changeRiders(*race, [](Rider& rider) {
        rider.arribada = std::map<int, int>{{1, 1}, {4, 2}, {2, 1}, {3, 2}, {5, 3}}[rider.dorsal];
        if (rider.dorsal == 1)
            rider.penalTemps = "00:10:00"; // which costs him places in the general alone
    });
    for (const printing::ClassifiedRace& result : ferClassificacioCursa(*race))
        EXPECT_EQ(placesOf(result.byPoints),
            result.race == 1 ? QStringList({"1 b1", "2 b4"}) : QStringList({"1 b2", "2 b5"}));
}

TEST_F(ListsTest, OfAnEventEachPrizeStandsInTheListOfOneRace)
{
    const auto race = finishedRace(6); // ELITE 1 4, SUB23 2 5, SUB21 3 6
    race->changeRecord([&](common::RegistreCursa& record) {
        record.modalitat = installation().word(common::RaceType::contrarrellotgeEquips);
        test::splitInTwo(record, "'ELITE')", "'SUB23','SUB21')");
        record.modeEquips = int(common::TeamRule::timesOfThree);
        record.codiEquips = "33";
        record.clasMuntanya = "S";
        record.passosMuntanya = common::PassList{{{"Coll", "1ª"}}}.text(common::PassList::Kind::mountain);
    });
    racedata::PassOrder{"Coll", {{"2", 10}, {"1", 8}}}.write(
        race->file(racedata::passesOf(race->record(), Special::muntanya)[0].fileName()));
    setup::Scale scale;
    scale.places = {50, 30};
    scale.write(race->file(text::muntanya + ".prm"), setup::Scale::Layout::prizes);
    scale.write(race->file("Equipos.prm"), setup::Scale::Layout::prizes);
    race->store(common::Change::riders, [](platform::Transaction& transaction) {
        racedata::Team team;
        team.club = "C.C. Vallverd";
        team.temps = "00:40:00";
        team.numeroClas = 3;
        racedata::addRow(transaction, "equips", team);
    });

    std::map<int, double> totals;
    for (const printing::ClassifiedRace& result : ferClassificacioCursa(*race)) {
        const printing::LotInformes reports = printing::informesDe(result);
        totals[result.race] = reports.totalPremis;
        if (result.race == 1)
            EXPECT_TRUE(reports.lines(printing::Report::premis).filter("Roca").filter("€").isEmpty())
                << "he rides in the other race";
    }
    EXPECT_EQ(totals[1], 50 + 50) << "the best of the race at the climb, and the team";
    EXPECT_EQ(totals[2], 50) << "the team is paid once";
}

TEST_F(ListsTest, BeforeTheFinishSpecialClassificationsAreProvisional)
{
    const auto race = this->race(3);
    race->changeRecord([](common::RegistreCursa& record) {
        record.clasMuntanya = "S";
        record.passosMuntanya = common::PassList{{{"Coll", "1ª"}}}.text(common::PassList::Kind::mountain);
    });
    racedata::PassOrder{"Coll", {{"3", 10}, {"1", 8}, {"2", 8}}}.write(
        race->file(racedata::passesOf(race->record(), Special::muntanya)[0].fileName()));
    EXPECT_TRUE(ferClassificacioCursa(*race).front().byPoints[0].riders.empty());
    changeRiders(*race, [](Rider& rider) {
        if (rider.dorsal == 2) {
            rider.retirat = racedata::Status::arrived;
            rider.arribada = 1;
        }
    });
    std::vector<int> bibs;
    const auto specials = ClassificationRun(*race).provisionalSpecials(race->database());
    for (const Rider& rider : specials.at(0)[0].riders)
        bibs.push_back(rider.dorsal);
    EXPECT_EQ(bibs, (std::vector{3, 2, 1})) << "of two with equal points the one who has arrived is ahead";
}

TEST_F(ListsTest, TwoFinishersUnderOneBibAreToldWhereTheyRaceAgainstEachOther)
{
    const auto race = finishedRace(5); // ELITE 1 4, SUB23 2 5
    race->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    const auto told = [&](int worn) {
        changeRiders(*race, [&](Rider& rider) {
            if (rider.id == 5)
                rider.dorsal = worn;
        });
        ClassificationRun run(*race);
        race->store(common::Change::places, [&](platform::Transaction& t) { run.classify(t); });
        return run.remarks().contains(text::repeatedBibs.with(1, worn));
    };
    EXPECT_FALSE(told(1));
    EXPECT_TRUE(told(2));
}

TEST_F(ListsTest, ADeadHeatThatIsMarkedAtOneRiderOnlyIsTold)
{
    const auto race = finishedRace(5);
    const auto told = [&](int first) {
        changeRiders(*race, [&](Rider& rider) {
            const bool isTied = rider.dorsal == 3 || rider.dorsal == first;
            rider.exequoArr = isTied ? "*" : "";
            rider.arribada = isTied ? first : rider.dorsal;
        });
        ClassificationRun run(*race);
        race->store(common::Change::places, [&](platform::Transaction& t) { run.classify(t); });
        return run.remarks().contains(text::tiedWithNobody.with("3"));
    };
    EXPECT_TRUE(told(3));
    EXPECT_FALSE(told(2));
}

TEST_F(ListsTest, WhereTheTimeLimitPutsManyFinishersOutTheWayToHaveNoneIsTold)
{
    const auto race = finishedRace(7);
    for (const int late : {1, 2}) {
        changeRiders(*race, [&](Rider& rider) {
            rider.retirat = rider.dorsal <= late ? racedata::Status::outsideLimit : racedata::Status::arrived;
            rider.temps = rider.tempsTotal = rider.dorsal <= late ? "02:00:00" : "01:00:00";
        });
        ClassificationRun run(*race);
        race->store(common::Change::places, [&](platform::Transaction& t) { run.classify(t); });
        EXPECT_EQ(run.remarks().contains(text::manyOutsideLimit.with(2, 7, text::foraDeControl)), late == 2);
    }
}

TEST_F(ListsTest, WhoeverIsLeftOutIsNamedAndOtherRacesKeepTheirNamesAtAPass)
{
    const auto race = finishedRace(6); // ELITE 1 4, SUB23 2 5, SUB21 3 6
    race->changeRecord([](common::RegistreCursa& record) {
        test::splitInTwo(record, "'ELITE')", "'SUB23')");
        record.clasMuntanya = "S";
        record.passosMuntanya = common::PassList{{{"Coll", "1ª"}}}.text(common::PassList::Kind::mountain);
    });
    changeRiders(*race, [](Rider& rider) {
        if (rider.dorsal == 4)
            rider.retirat = racedata::Status::notArrived;
        if (rider.dorsal == 5) {
            rider.temps = "09:00:00"; // outside the time limit
            rider.dorsal = 1;
        }
    });
    const racedata::RacePass pass = racedata::passesOf(race->record(), Special::muntanya)[0];
    racedata::PassOrder{"Coll", {{"2", 10}, {"99", 8}, {"2", 5}, {"1", 3}}}.write(race->file(pass.fileName()));
    setup::writeSelection(race->file("seleccion categorias.txt"), {{"ELITES", common::CategorySet({"ELITE"})}});
    ClassificationRun run(*race, {.race = 1});
    std::vector<printing::ClassifiedRace> races;
    race->store(common::Change::places, [&](platform::Transaction& t) { races = run.classify(t); });

    for (const QString& remark : {racedata::nameOfRace(1, false) + ": " + text::stillOnTheRoad.with(1, "4"),
             text::finishersInNoList.with("3, 6"), QString(text::splitAgainToAdmit),
             text::finishersWithoutCategoryPlace.with("SUB23 (1)", text::categoriesAClassificar),
             text::unknownBibsAtPass.with(pass.title.simplified(), "99"),
             text::repeatedBibsAtPass.with(pass.title.simplified(), "2"),
             text::sharedBibsAtPass.with(pass.title.simplified(), "1")})
        EXPECT_TRUE(run.remarks().contains(remark)) << remark.toStdString();
    EXPECT_EQ(
        printing::informesDe(races.back()).lines(printing::Report::passos).filter(rider(*race, 2).cognom1).size(), 1);
    EXPECT_EQ(rider(*race, 2).puntsMunt, 10) << "at his better place only";
}

TEST_F(ListsTest, WhereTwoRacesWearTheSameBibsAPassCountsForTheRaceItBelongsTo)
{
    const auto race = finishedRace(4); // ELITE 1 4, SUB23 2, SUB21 3
    race->changeRecord([](common::RegistreCursa& record) {
        test::splitInTwo(record, "'ELITE')", "'SUB23','SUB21')");
        record.clasMuntanya = "S";
        record.passosMuntanya
            = common::PassList{{{"Coll", "1ª"}, {"Alt", "1ª"}}}.text(common::PassList::Kind::mountain);
    });
    const auto passes = racedata::passesOf(race->record(), Special::muntanya);
    const QString second = rider(*race, 2).cognom1;
    changeRiders(*race, [](Rider& rider) {
        if (rider.dorsal == 2)
            rider.dorsal = 1;
    });
    for (const int ofRace : {1, 2}) {
        SCOPED_TRACE(ofRace);
        racedata::PassOrder{"Coll", {{"1", 10}}, 1}.write(race->file(passes[0].fileName()));
        racedata::PassOrder{"Alt", {{"1", 8}}, ofRace}.write(race->file(passes[1].fileName()));
        ClassificationRun run(*race);
        std::vector<printing::ClassifiedRace> races;
        race->store(common::Change::places, [&](platform::Transaction& t) { races = run.classify(t); });
        std::map<int, int> points; // by id
        for (const Rider& rider : ridersOf(*race))
            points[rider.id] = rider.puntsMunt;
        EXPECT_EQ(points, (std::map<int, int>{{1, ofRace == 1 ? 18 : 10}, {2, ofRace == 1 ? 0 : 8}, {3, 0}, {4, 0}}));
        for (const printing::ClassifiedRace& result : races)
            EXPECT_EQ(printing::informesDe(result).lines(printing::Report::passos).filter(second).size(),
                result.race == 2 && ofRace == 2);
        EXPECT_EQ(run.remarks(),
            ofRace == 1 ? QStringList(text::nobodyOfRaceHasPoints.with(text::muntanya, "Cursa 2")) : QStringList());
    }
}

TEST_F(ListsTest, WhoeverIsMissingInAnotherRaceIsNamedOnceItsWinnerIsHome)
{
    const auto race = finishedRace(5); // ELITE 1 4, SUB23 2 5, SUB21 3
    race->changeRecord([](common::RegistreCursa& record) {
        test::splitInTwo(record, "'ELITE')", "'SUB23')");
        record.numGrups = 3;
        record.grup(3).categories = "'SUB21')";
    });
    changeRiders(*race, [](Rider& rider) {
        if (rider.dorsal > 2)
            rider.retirat = racedata::Status::notArrived;
    });
    const auto isMissing = [](int number, const char* bib) {
        return racedata::nameOfRace(number, false) + ": " + text::stillOnTheRoad.with(1, bib);
    };
    QStringList expected{isMissing(1, "4"), isMissing(2, "5")};
    for (const int shown : {1, 3}) {
        ClassificationRun run(*race, {.race = shown});
        race->store(common::Change::places, [&](platform::Transaction& t) { run.classify(t); });
        EXPECT_EQ(run.remarks(), expected);
        expected.append(isMissing(3, "3"));
    }
}

TEST_F(ListsTest, ACategoryThatTheJerseyOfAStageRaceLeavesOutIsToldOnlyAtTheFirstStage)
{
    const auto race = finishedRace(6);
    const setup::CategorySelection jersey = {{"SUB-23", common::CategorySet({"SUB23", "SUB21"})}};
    for (const QString& folder : {race->folder(), race->folderAround()})
        setup::writeSelection(platform::joined(folder, files::categorySelection), jersey);
    common::changeSeriesRecord(
        race->folderAround(), [](common::RegistreChallenge& series) { series.marcaCategoria = "S"; });
    for (const int stage : {1, 2}) {
        race->changeRecord([&](common::RegistreCursa& record) {
            record.tipusCompeticio = "VOLTES";
            record.numEtapa = stage;
        });
        ClassificationRun run(*race);
        race->store(common::Change::places, [&](platform::Transaction& t) { run.classify(t); });
        EXPECT_EQ(
            run.remarks().contains(text::finishersWithoutCategoryPlace.with("ELITE (2)", text::categoriesAClassificar)),
            stage == 1);
    }
}

TEST_F(ListsTest, WhoeverWasTimedWithoutAStartOfHisOwnIsTold)
{
    const auto race = finishedRace(3);
    race->changeRecord([&](common::RegistreCursa& record) {
        record.modalitat = installation().word(common::RaceType::contrarrellotgeIndividual);
    });
    changeRiders(*race, [](Rider& rider) {
        rider.tempsArribada = "00:14:00:000";
        rider.tempsSortida = rider.dorsal == 2 ? "" : "00:08:00:000";
    });
    ClassificationRun run(*race);
    race->store(common::Change::places, [&](platform::Transaction& t) { run.classify(t); });
    EXPECT_TRUE(run.remarks().join('\n').contains("Sense temps de sortida: 2. Es posa a \"Cronometratge C.R.I.\""))
        << run.remarks().join('\n').toStdString();
}

TEST_F(ListsTest, InATimeTrialThatIsAStageTheFasterRiderWins)
{
    const auto race = raceWith(2, {{1, "00:23:00", 1}, {2, "00:21:18", 2}});
    race->changeRecord([&](common::RegistreCursa& record) {
        record.tipusCompeticio = "VOLTES";
        record.ordreGeneral = "arribada,tempstotal,centesimesTotals,dorsal;";
    });
    EXPECT_EQ(ferClassificacioCursa(*race).front().riders.front().dorsal, 1) << "on the road the arrival decides";
    race->changeRecord([&](common::RegistreCursa& record) {
        record.modalitat = installation().word(common::RaceType::contrarrellotgeIndividual);
    });
    EXPECT_EQ(shown(ferClassificacioCursa(*race).front().riders), QStringList({"1 b2", "2 b1 +1:42 min."}));
}

TEST_F(ListsTest, InAStageWithStartOffsetsTheFastestRiderWinsAndSetsTheTimeLimit)
{
    const auto race = raceWith(
        5, {{1, "03:00:00", 1}, {5, "03:00:10", 2}, {2, "03:01:00", 3}, {4, "03:05:00", 4}, {3, "02:55:00", 5}});
    race->changeRecord([&](common::RegistreCursa& record) {
        record.tipusCompeticio = "VOLTES";
        record.ordreGeneral = "arribada,tempstotal,centesimesTotals,dorsal;";
    });
    setup::desaForaControl(*race, 5);
    changeRiders(*race, [](Rider& rider) {
        rider.difTemps = rider.dorsal == 3 ? "0:10:00" : "0:00:00";
        rider.voltes = rider.dorsal == 5 ? 1 : 0;
    });
    EXPECT_EQ(shown(ferClassificacioCursa(*race).front().riders),
        QStringList({"1 b3", "2 b1 +5:00 min.", "3 b2 +6:00 min.", "4 b5 +1 Vt.", "5 b4 +10:00 min. F"}));
}

TEST_F(ListsTest, WhereTheFirstToArriveWinsABetterTimeThanSomebodyAheadIsTold)
{
    const struct {
        const char* what;
        std::function<void(Rider&)> change; // of riders who arrive a minute apart
        QString told; // on the road, where the arrival decides
    } cases[] = {
        {"typed too early",
            [](Rider& rider) {
                if (rider.dorsal == 4 || rider.dorsal == 5)
                    rider.temps = "03:01:07";
            },
            text::betterTimesBehind.with(
                "4 (03:01:07) < 3 (03:03:00), 5 (03:01:07) < 3 (03:03:00)", text::canviarTemps)},
        {"typed too late, and outside the limit with it",
            [](Rider& rider) {
                if (rider.dorsal == 4)
                    rider.temps = "03:44:00";
            },
            text::betterTimesBehind.with(
                "5 (03:05:00) < 4 (03:44:00), 6 (03:06:00) < 4 (03:44:00)", text::canviarTemps)},
        {"a dead heat, a lapped rider, and one without a time",
            [](Rider& rider) {
                if (rider.dorsal == 3) {
                    rider.arribada = 2;
                    rider.temps = "03:02:00";
                }
                rider.voltes = rider.dorsal == 5 ? 1 : 0;
                if (rider.dorsal >= 5)
                    rider.temps = rider.dorsal == 5 ? "02:59:00" : "00:00:00";
            },
            {}},
        {"a later start that was taken off",
            [](Rider& rider) {
                rider.difTemps = rider.dorsal == 5 ? "0:10:00" : "0:00:00";
                if (rider.dorsal == 5) {
                    rider.temps = "02:55:00";
                    rider.tempsArribada = "03:05:00:000";
                }
            },
            {}},
    };
    for (const auto& c : cases)
        for (const bool isStage : {true, false}) {
            SCOPED_TRACE(c.what);
            const auto race = finishedRace(6);
            if (isStage)
                race->changeRecord([](common::RegistreCursa& record) {
                    record.tipusCompeticio = "VOLTES";
                    record.ordreGeneral = "arribada,tempstotal,centesimesTotals,dorsal;";
                });
            setup::desaForaControl(*race, 10);
            changeRiders(*race, c.change);
            ClassificationRun run(*race);
            race->store(common::Change::places, [&](platform::Transaction& t) { run.classify(t); });
            const QStringList told = run.remarks().filter("millor temps");
            EXPECT_EQ(told.join('\n'), isStage ? c.told : QString());
        }
}

}
