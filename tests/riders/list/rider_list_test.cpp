#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/conditions.h"
#include "racedata/laps/lap_setup.h"
#include "riders/list/rider_list.h"
#include "riders/texts.h"
#include "support/office.h"

namespace riders {

class RiderListTest : public test::Office {
protected:
    std::shared_ptr<common::Race> aRace(const std::function<void(common::RegistreCursa&)>& set = {})
    {
        std::shared_ptr<common::Race> made = race(0);
        if (set)
            made->changeRecord(set);
        return made;
    }

    void add(common::Race& race, const std::vector<racedata::Rider>& riders)
    {
        race.store(common::Change::riders, [&](platform::Transaction& transaction) {
            for (racedata::Rider rider : riders)
                racedata::addRow(transaction, "master", rider);
        });
    }

    static racedata::Rider rider(int dorsal, const QString& cognom1, const QString& categoria = "ELITE")
    {
        racedata::Rider rider;
        rider.dorsal = dorsal;
        rider.cognom1 = cognom1;
        rider.categoria = categoria;
        return rider;
    }

    static const ListFilter& listFilter(int number)
    {
        return *std::ranges::find(listFilters(), number, &ListFilter::number);
    }

    static RiderList listOf(const std::shared_ptr<common::Race>& race)
    {
        return RiderList(race, racedata::masterOf(*race));
    }

    static QString shown(const RiderList& list)
    {
        QStringList names;
        for (const ListRow& row : list.rows())
            names.append(row->cognom1.isEmpty() ? QString::number(row->dorsal) : row->cognom1);
        return names.join(u' ');
    }
};

TEST_F(RiderListTest, TitlesSortByNamesNumbersAndDates)
{
    auto race = aRace();
    auto vidal = rider(12, "Vidal"), nunez = rider(3, "Núñez"), muntaner = rider(100, "Ñíguez"),
         nadal = rider(0, "nadal");
    vidal.codiUCI = "FRA19900101";
    nunez.codiUCI = "ESP19950131";
    muntaner.codiUCI = "AND19940131";
    vidal.orden = 2;
    nunez.orden = 9999;
    vidal.puntsTORV = 70000;
    nunez.puntsTORV = 8;
    nadal.puntsUCI = 1;
    nunez.nCurtTransponder = 5;
    vidal.caducitat = "2026/05/01";
    nunez.caducitat = "2026-04-30";
    add(*race, {vidal, nunez, muntaner, nadal});
    RiderList list = listOf(race);

    EXPECT_EQ(shown(list), "nadal Núñez Vidal Ñíguez"); // by bib
    const struct {
        Col column;
        const char* order;
    } cases[] = {
        {Col::nomCognom, "nadal Núñez Ñíguez Vidal"}, {Col::codiUCI, "nadal Vidal Ñíguez Núñez"},
        {Col::caducitat, "nadal Ñíguez Núñez Vidal"}, {Col::orden, "nadal Ñíguez Vidal Núñez"},
        {Col::orden, "Núñez Vidal nadal Ñíguez"}, // turned round
        {Col::puntsUCI, "nadal Vidal Núñez Ñíguez"}, // most points first, ranking by ranking
        {Col::nCurtTransponder, "Núñez nadal Ñíguez Vidal"}, {Col::numCursa, "Vidal Núñez Ñíguez nadal"}, // as entered
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.order);
        EXPECT_TRUE(list.sortBy(c.column));
        EXPECT_EQ(shown(list), c.order);
    }
    EXPECT_FALSE(list.sortBy(Col::eMail));
}

TEST_F(RiderListTest, ThousandsOfTextsSortAsAFewDo)
{
    // More than are remembered, alike in their first sixteen letters, and each of them twice.
    constexpr int codes = 9000;
    ListRows riders;
    for (int i = 0; i < 2 * codes; ++i) {
        ListedRider one;
        one.id = i;
        one.nTransponder
            = QString(i % 3 ? "E200341201230000" : "e200341201230000") + QString::number(10000 + i * 7 % codes);
        riders.push_back(std::make_shared<ListedRider>(one));
    }
    EXPECT_TRUE(std::ranges::is_sorted(ordena(riders, *orderOf(Col::nTransponder)), {},
        [](const ListRow& one) { return std::pair(one->nTransponder.toLower(), one->id); }));
}

TEST_F(RiderListTest, EachFilterLetsItsRidersThrough)
{
    auto race = aRace();
    auto a = rider(1, "A"), b = rider(2, "B"), twin = rider(0, "b"), other = rider(4, "B", "JUNIO");
    a.copa = a.clas1 = a.fecha = b.clas2 = twin.clas3 = a.clas4 = "*";
    a.llicencia = "AB123";
    b.llicencia = "ab9";
    a.federado = "F";
    b.federado = "N";
    twin.federado = twin.preinscrito = " ";
    a.competicion = "C";
    b.competicion = "P";
    a.preinscrito = other.preinscrito = "X";
    a.sexe = "M";
    b.sexe = "F";
    a.nTransponder = "0";
    b.nTransponder = "KT1";
    a.tarvenca = 2;
    b.tarvenca = 3;
    a.federacio = other.federacio = "Girona";
    other.nom = "Altre";
    add(*race, {a, b, twin, other});
    RiderList list = listOf(race);
    const FilterChoice ofA{.rider = *list.rows()[1]};
    const FilterChoice young{.categories = common::CategorySet({"JUNIO", "ELITE"}), .nomesPreinscrits = true};
    const struct {
        int filter;
        const char* riders;
        FilterChoice choice = {};
    } cases[] = {{0, "1 2"}, {1, "1 4", young}, {2, "1"}, {15, "0 2"}, {5, "0 1 2", ofA}, {6, "1 2", ofA}, {7, "2 0 4"},
        {8, "2 0"}, {9, "1"}, {10, "2"}, {11, "0"}, {12, "1"}, {16, "1"}, {18, "2"},
        {19, "1 4", {.provinces = {"GIRONA"}}}, {33, "1"}, {20, "0 2"}, {21, "1"}, {22, "2"}, {23, "1"}, {24, "0 2"},
        {26, "1"}, {27, "2"}, {28, "1"}, {29, "2"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.filter);
        list.filter(listFilter(c.filter), c.choice);
        QStringList bibs;
        for (const ListRow& row : list.rows())
            bibs.append(QString::number(row->dorsal));
        EXPECT_EQ(bibs.join(u' '), c.riders);
    }
}

TEST_F(RiderListTest, WhoeverWasMovedToAWomensCategoryIsListedWithTheWomen)
{
    auto race = aRace([&](common::RegistreCursa& record) {
        record.categoriaCursa = installation().word(common::RaceCategory::social);
    });
    auto man = rider(1, "Home"), woman = rider(2, "Dona", "F-ELI");
    man.sexe = woman.sexe = "M"; // as both were entered
    add(*race, {man, woman});
    RiderList list = listOf(race);
    list.filter(listFilter(26), {});
    EXPECT_EQ(shown(list), "Home");
    list.filter(listFilter(27), {});
    EXPECT_EQ(shown(list), "Dona");
}

TEST_F(RiderListTest, TheNextBibFollowsTheRidersInViewAndIsFree)
{
    auto race = aRace([](common::RegistreCursa& record) { record.categoriesRepetides = "S"; });
    auto first = rider(7, "U"), second = rider(8, "Dos"), last = rider(9999, "Tres");
    first.numCursa = 1;
    second.numCursa = last.numCursa = 2;
    add(*race, {first, second, last});
    RiderList list = listOf(race);
    EXPECT_EQ(list.nextBib(), 9);
    list.showRace(2);
    EXPECT_EQ(list.nextBib(), 0);
}

TEST_F(RiderListTest, TheNextBibIsThatOfTheLastRelayTeamUntilItIsComplete)
{
    auto race = aRace(
        [&](common::RegistreCursa& record) { record.modalitat = installation().word(common::RaceType::skySpeed); });
    for (const int next : {1, 1, 1, 2}) {
        EXPECT_EQ(listOf(race).nextBib(), next);
        add(*race, {rider(1, "U")});
    }
}

TEST_F(RiderListTest, ASchoolsEventTakesTheTypeOfTheChosenRaceAndOpensOnItAgain)
{
    const QString sprints = installation().word(common::RaceType::sprintsPerPunts);
    auto race = aRace([&](common::RegistreCursa& record) {
        record.categoriaCursa = installation().word(common::RaceCategory::escoles);
        record.numGrups = record.particioProves = 2;
        record.grup(1).categories = "'BENJA')";
        record.grup(2).categories = "'PRINC')";
        record.grup(2).titol = sprints;
    });
    add(*race, {rider(1, "Vidal", "PRINC"), rider(2, "Roca", "PRINC"), rider(3, "Serra", "BENJA")});
    RiderList list = listOf(race);
    list.showRace(2);
    EXPECT_EQ(race->record().modalitat, sprints);
    EXPECT_EQ(list.count(), text::countOf.with(2, 3));
    list.showRace(0);
    EXPECT_EQ(list.count(), "3");
    EXPECT_EQ(listOf(race).race().number, 2) << "the whole event is no race to go on with";
}

TEST_F(RiderListTest, AChangedHolderIsReadAloneAndTheOthersWithTheNextChange)
{
    const auto master = racedata::masterNamed(installation(), "Master_Principal");
    const RiderTable holders(std::make_shared<racedata::Masters>(master.path));
    holders.store([](platform::Transaction& transaction) {
        transaction.run(
            "INSERT INTO master (cognom1,llicencia,dorsal) VALUES ('A','1',1), ('B','1',1), ('C','',2), ('D','',3)");
    });
    RiderList list(holders, master);
    holders.store([](platform::Transaction& transaction) { transaction.run("UPDATE master SET dorsal=9 WHERE id=1"); });
    list.refreshRider(1);
    EXPECT_EQ(shown(list), "B C D A");
    holders.store([](platform::Transaction& transaction) { transaction.run("DELETE FROM master WHERE dorsal=2"); });
    list.catchUp();
    EXPECT_EQ(shown(list), "B D A");
}

TEST_F(RiderListTest, AFilterStaysThroughSortingAndChangesAndGivesTheListBack)
{
    auto race = aRace();
    auto marked = rider(1, "Amb"), unmarked = rider(2, "Sense"), blank = rider(3, "Blanc"), other = rider(0, "Zero");
    marked.copa = "*";
    blank.copa = " ";
    marked.club = "C.C. L%";
    other.club = "C.C. Ll";
    add(*race, {marked, unmarked, blank, other});
    RiderList list = listOf(race);

    list.filter(listFilter(3), {});
    EXPECT_EQ(shown(list), "Zero Sense Blanc");
    list.filter(listFilter(17), {.categories = common::CategorySet({"ELITE"})});
    list.sortBy(Col::nomCognom);
    EXPECT_EQ(shown(list), "Amb Blanc Sense");

    race->store(common::Change::riders, [](platform::Transaction& transaction) {
        racedata::posaCamp(transaction, "master", "dorsal", 0, racedata::Condition::equal("cognom1", "Sense"));
    });
    list.refresh();
    EXPECT_EQ(shown(list), "Amb Blanc");

    FilterChoice ofHisClub;
    ofHisClub.rider = *list.rows()[size_t(list.rowOf(1))];
    list.filter(listFilter(4), ofHisClub);
    EXPECT_EQ(shown(list), "Amb");
    EXPECT_EQ(list.filterText(), "Equip: C.C. L%");
    list.endFilter();
    EXPECT_EQ(shown(list), "Sense Zero Amb Blanc");
}

TEST_F(RiderListTest, WhoWasChangedIsReadAloneAndStandsWhereHeBelongs)
{
    auto race = aRace();
    add(*race, {rider(3, "Tres"), rider(1, "U"), rider(4, "Quatre"), rider(2, "Dos")});
    RiderList list = listOf(race);
    const int id = list.rows()[1]->id;
    const auto give = [&](int dorsal) {
        race->store(common::Change::riders, [&](platform::Transaction& transaction) {
            racedata::posaCamp(transaction, "master", "dorsal", dorsal, racedata::Condition::rider(id));
        });
        list.refreshRider(id);
        return shown(list);
    };

    EXPECT_EQ(give(9), "U Tres Quatre Dos");
    EXPECT_EQ(give(0), "Dos U Tres Quatre");
    list.filter(listFilter(17), {});
    EXPECT_EQ(shown(list), "U Tres Quatre");
    EXPECT_EQ(give(3), "U Dos Tres Quatre");
    EXPECT_EQ(give(0), "U Tres Quatre");
}

TEST_F(RiderListTest, EveryFilterAndOrderCanBeRead)
{
    auto race = aRace();
    add(*race, test::someRiders(20));
    RiderList list = listOf(race);
    const FilterChoice choice{*list.rows().front(), common::CategorySet({"ELITE"}), true, {"GIRONA"}};
    for (const ListFilter& filter : listFilters()) {
        SCOPED_TRACE(filter.number);
        list.filter(filter, choice);
        EXPECT_FALSE(list.filterText().isEmpty());
    }
    list.endFilter();
    for (const ListColumn& column : listColumns())
        list.sortBy(column.column);
    EXPECT_EQ(list.rows().size(), 20u);
}

TEST_F(RiderListTest, ASanctionAndATransponderEndOnTheirDays)
{
    auto race = aRace([](common::RegistreCursa& record) { record.dataCursa = "07/05/24"; });
    auto before = rider(1, "Abans"), that = rider(2, "Aquell"), never = rider(3, "Mai");
    before.caducitat = "2024/05/06";
    that.caducitat = "2024-05-07";
    const QString dayMonth = "dd/MM/yyyy";
    before.hora = QDate::currentDate().addDays(-1).toString(dayMonth);
    that.hora = QDate::currentDate().toString(dayMonth);
    never.hora = "00:00:0000";
    add(*race, {before, that, never});
    RiderList list = listOf(race);
    list.filter(listFilter(25), {});
    EXPECT_EQ(shown(list), "Abans");
    list.filter(listFilter(13), {});
    EXPECT_EQ(shown(list), "Aquell");
    EXPECT_EQ(list.view().set, ColumnSet::sancions);
    const auto column = std::ranges::find(listColumns(), Col::hora, &ListColumn::column);
    ListedRider listed;
    listed.hora = that.hora;
    EXPECT_EQ(cellText(listed, *column), that.hora);
    listed.hora = never.hora;
    EXPECT_EQ(cellText(listed, *column), "") << "lifted";
    list.endFilter();
    EXPECT_EQ(list.view().set, ColumnSet::format);
}

TEST_F(RiderListTest, EachRaceOfTheEventHasItsRiders)
{
    const QStringList groups = {"'ELITE')", "'SUB23')", "'SUB21')"};
    const auto withGroups = [&](common::RegistreCursa& record) {
        for (int group = 0; group < 3; ++group) {
            record.grup(group + 1).categories = groups[group];
            record.grup(group + 1).km = 10 * (group + 1);
        }
    };
    struct Case {
        const char* name;
        common::RaceCategory category;
        int groups;
        int split;
        const char* repeated;
        QStringList captions;
        QStringList riders; ///< of each part
        std::vector<double> km;
        int notAdmitted = 0;
    };
    const std::vector<Case> cases = {
        {"one race", common::RaceCategory::elitesSub23, 0, 0, "", {"T"}, {"E S J"}, {0}},
        {"groups", common::RaceCategory::elitesSub23, 3, 0, "", {"T", "1", "2", "3"}, {"E S J", "E", "S", "J"},
            {0, 10, 20, 30}},
        {"a category without a race", common::RaceCategory::elitesSub23, 2, 0, "", {"T", "1", "2"}, {"E S J", "E", "S"},
            {0, 10, 20}, 1},
        {"split", common::RaceCategory::mountainBike, 3, 2, "", {"T", "C1", "C2"}, {"E S J", "E J", "S"}, {0, 30, 20}},
        {"repeated", common::RaceCategory::elitesSub23, 0, 0, "S", {"T", "T1", "T2", "T3"}, {"E S J", "E", "S", ""},
            {0, 10, 20, 30}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        auto race = aRace([&](common::RegistreCursa& record) {
            withGroups(record);
            record.categoriaCursa = installation().word(c.category);
            record.numGrups = c.groups;
            record.particioProves = c.split;
            record.categoriesRepetides = c.repeated;
        });
        const racedata::LapSetup setup{.races = 2, .groups = {{.race = 1}, {.race = 2}, {.race = 1}}};
        platform::writeLines(race->file("seleccion Categorias BTT.TXT"), setup.lines());
        auto elite = rider(1, "E"), sub23 = rider(2, "S", "SUB23"), sub21 = rider(3, "J", "SUB21");
        elite.numCursa = 1;
        sub23.numCursa = 2;
        add(*race, {elite, sub23, sub21});
        RiderList list = listOf(race);
        QStringList captions, riders;
        std::vector<double> km;
        for (const ListRace& part : list.races()) {
            captions.append(part.caption);
            km.push_back(part.km);
            list.showRace(part.number);
            riders.append(shown(list));
        }
        EXPECT_EQ(captions, c.captions);
        EXPECT_EQ(riders, c.riders);
        EXPECT_EQ(km, c.km);
        EXPECT_EQ(list.notAdmitted(), c.notAdmitted);
        race.reset();
        platform::removeFolder(platform::joined(installation().folders().cursa, "26-04-19 Cursa de prova"));
    }
}

TEST_F(RiderListTest, SearchingFindsWhatWasTypedOrLeavesTheList)
{
    auto race = aRace();
    auto brien = rider(12, "O´Brien"), percent = rider(120, "Cent%"), vila = rider(7, "Vilà");
    brien.llicencia = "123";
    percent.llicencia = "91234";
    vila.DNI = "46.111.333-K";
    auto munoz = rider(9, "Muñoz");
    munoz.cognom2 = "Vilà";
    add(*race, {brien, percent, vila, rider(8, "Munoz"), munoz});
    RiderList list = listOf(race);
    const auto found = [&](int key, const char* text) {
        const auto row = list.search(listSearches()[size_t(key)], text);
        return row ? list.rows()[size_t(*row)]->cognom1 : QString("-");
    };
    EXPECT_EQ(found(0, "12"), "O´Brien");
    EXPECT_EQ(found(1, "o'br"), "O´Brien");
    EXPECT_EQ(found(1, "%"), "Cent%");
    EXPECT_EQ(found(1, "vila"), "Vilà") << "not who has it as his second one";
    EXPECT_EQ(found(1, "muñoz"), "Muñoz");
    EXPECT_EQ(found(1, "munoz"), "Munoz");
    EXPECT_EQ(found(1, "munoz vi"), "Muñoz");
    EXPECT_EQ(found(3, "46111333"), "Vilà");
    const QString before = shown(list);
    EXPECT_EQ(found(2, "_"), "-");
    EXPECT_EQ(found(0, "12B"), "-");
    EXPECT_EQ(shown(list), before);

    EXPECT_EQ(list.rows()[size_t(list.goToLetter(u'v'))]->cognom1, "Vilà");
    EXPECT_EQ(list.rows()[size_t(list.goToLetter(u'c'))]->cognom1, "Cent%");
}

}
