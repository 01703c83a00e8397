#include "racedata/bibs/bibs.h"
#include "racedata/entries/registration.h"
#include "racedata/entries/tidied.h"

#include "platform/failure.h"
#include "support/office.h"

namespace racedata {

namespace {

using common::Change;
using platform::Transaction;

class Registration : public test::Office {
protected:
    Rider registered(common::Race& race, Rider rider)
    {
        race.store(Change::riders, [&](Transaction& transaction) { afegeixCorredor(transaction, "master", rider); });
        return rider;
    }

    std::vector<Field> fieldsOf(const std::vector<Finding>& found, Weight weight)
    {
        std::vector<Field> fields;
        for (const Finding& finding : found)
            if (finding.weight == weight)
                fields.push_back(finding.field);
        return fields;
    }
};

std::vector<Finding> findings(const common::Race& race, const Rider& rider)
{
    const platform::Database& database = race.database();
    const EntryRules rules = EntryRules::of(race);
    std::vector<Finding> all;
    for (const auto& finding : {comprovaDorsalRepetit(database, "master", rider, rules),
             comprovaLlicenciaRepetida(database, "master", rider), comprovaDNIRepetit(database, "master", rider),
             comprovaUCIRepetit(database, "master", rider), comprovaMaximEquip(database, "master", rider, rules)})
        if (finding)
            all.push_back(*finding);
    return all;
}

Rider riderWithBib(int dorsal)
{
    Rider rider;
    rider.dorsal = dorsal;
    return rider;
}

}

TEST_F(Registration, WhateverWasTypedFindsTheRider)
{
    const auto race = this->race(20);
    Rider chip = riderWithBib(21);
    chip.cognom1 = "O'Brien";
    chip.llicencia = "7";
    chip.nTransponder = "AB'12";
    registered(*race, chip);
    Rider withoutLicence = riderWithBib(22);
    withoutLicence.DNI = "999";
    registered(*race, withoutLicence);

    const struct {
        const char* typed;
        int dorsal;
    } cases[] = {
        {"12", 12}, {" 12 ", 12}, {"10000005", 5}, // licence
        {"40000006", 6}, // identity number
        {"ESP19850101", 1}, {"esp19850101", 1}, {"ab'12", 21}, {"12B4567", 0}, {"1%", 0}, {"_", 0}, {"", 0}, {"0", 0},
        {"';--", 0}, {"999", 0}, // he has no licence
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.typed);
        EXPECT_EQ(buscaCorredorInscripcio(race->database(), "master", c.typed).value_or(Rider()).dorsal, c.dorsal);
    }
    EXPECT_EQ(findRider(race->database(), "master", Field::llicencia, "7")->cognom1, "O´Brien");
}

TEST_F(Registration, RepeatedNumbersAreToldEachWithItsField)
{
    const auto race = this->race(3);
    Rider twin = ridersOf(*race)[1];
    EXPECT_TRUE(findings(*race, twin).empty()) << "he is not his own double";

    twin.id = 0;
    const auto found = findings(*race, twin);
    EXPECT_EQ(fieldsOf(found, Weight::refused), (std::vector{Field::dorsal, Field::llicencia, Field::DNI}));
    EXPECT_EQ(fieldsOf(found, Weight::warning), std::vector{Field::codiUCI});
    EXPECT_EQ(found.front().dorsalLliure, 4);
    EXPECT_TRUE(found.front().message.contains("2 - Roca,Marc")) << found.front().message.toStdString();
}

TEST_F(Registration, OneTransponderIsDoubtfulOnlyWithinARaceOfTheEvent)
{
    const struct {
        const char* event;
        std::function<void(common::RegistreCursa&)> divide;
        bool doubtful;
    } cases[] = {
        {"one race", [](common::RegistreCursa&) {}, true},
        {"a race for each category", [](auto& record) { test::splitInTwo(record, "'ELITE')", "'SUB23','SUB21')"); },
            false},
        {"both in the first race", [](auto& record) { test::splitInTwo(record, "'ELITE','SUB23')", "'SUB21')"); },
            true},
        {"races open to all", [](auto& record) { record.categoriesRepetides = "S"; }, false},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.event);
        const auto race = this->race(0, each.event);
        race->changeRecord(each.divide);
        Rider rider = riderWithBib(1);
        rider.nTransponder = "AB12";
        rider.categoria = "ELITE";
        rider.numCursa = 1;
        registered(*race, rider);
        rider.dorsal = 2;
        rider.categoria = "SUB23";
        rider.numCursa = 2;
        EXPECT_EQ(comprovaTransponderRepetit(*race, rider).has_value(), each.doubtful);
    }
}

TEST_F(Registration, RidersWithoutNumbersAreNeverConfused)
{
    const auto race = this->race(0);
    const Rider first = registered(*race, Rider());
    Rider second = registered(*race, Rider());
    EXPECT_TRUE(findings(*race, second).empty());
    EXPECT_FALSE(findRider(race->database(), "master", Field::DNI, ""));

    const Rider before = second;
    second.nom = "Pau ";
    race->store(
        Change::riders, [&](Transaction& transaction) { canviaCorredor(transaction, "master", before, second); });
    EXPECT_EQ(findRider(race->database(), "master", first.id)->nom, "");
    EXPECT_EQ(findRider(race->database(), "master", second.id)->nom, "Pau");
}

TEST_F(Registration, ANumberInGroupsLosesNoFigure)
{
    const auto race = this->race(0);
    Rider rider;
    rider.llicencia = "100 777 888 12";
    rider.nom = "Pau";
    EXPECT_EQ(registered(*race, rider).llicencia, "10077788812");
    EXPECT_EQ(withoutGroups("C.C. 19 07"), "C.C. 19 07");
}

TEST_F(Registration, TheNextFreeBibIsCarriedByNobody)
{
    const auto race = this->race(0);
    for (const int bib : {5, 6, 7, 7, 9})
        registered(*race, riderWithBib(bib));
    const struct {
        int above;
        int free;
    } cases[] = {{5, 8}, {7, 8}, {8, 10}, {1, 2}, {40, 41}};
    for (const auto& c : cases)
        EXPECT_EQ(buscaDorsalLliure(race->database(), "master", c.above, EntryRules::of(*race)), c.free)
            << "above " << c.above;
    EXPECT_EQ(buscaUltimDorsal(race->database(), "master"), 9);
    EXPECT_EQ(dorsalsRepetits(race->database(), "master", EntryRules::of(*race)), std::vector{7});
}

TEST_F(Registration, ABibMayReturnInOtherRacesAndATypedOneNamesWhoeverWearsItThere)
{
    const auto race = this->race(3); // bib 2 is SUB23
    EntryRules rules = EntryRules::of(*race);
    rules.categories = common::CategorySet({"ELITE", "SUB21"});
    const auto typed = comprovaDorsalEntrat(race->database(), "master", riderWithBib(2), rules);
    ASSERT_TRUE(typed);
    EXPECT_FALSE(refuses(typed));
    EXPECT_TRUE(typed->message.contains("2 - Roca,Marc"));
    EXPECT_FALSE(comprovaDorsalRepetit(race->database(), "master", riderWithBib(2), rules));
    EXPECT_EQ(buscaDorsalLliure(race->database(), "master", 1, rules), 4) << "he need not share it";
    rules.categories = common::CategorySet({"SUB23"});
    EXPECT_TRUE(refuses(comprovaDorsalEntrat(race->database(), "master", riderWithBib(2), rules)));

    // Nobody sees him in any race, but he wears his bib.
    rules.admitted = common::CategorySet({"ELITE", "SUB23", "SUB21"});
    Rider misspelt = riderWithBib(3);
    misspelt.categoria = "ZZZZZ";
    registered(*race, misspelt);
    EXPECT_TRUE(comprovaDorsalRepetit(race->database(), "master", riderWithBib(3), rules));
    EXPECT_EQ(nextPlace(race->database(), "master", rules).dorsal, 4);

    Rider inNoRace = riderWithBib(4);
    inNoRace.categoria = "SUB21";
    registered(*race, inNoRace);
    rules.races = {{.categories = common::CategorySet({"ELITE"})}, {.categories = rules.categories}};
    EXPECT_EQ(nextPlace(race->database(), "master", rules).dorsal, 5);
    rules.kind.category = common::RaceCategory::escoles;
    Rider alsoFirst = riderWithBib(1);
    alsoFirst.categoria = "SUB23";
    registered(*race, alsoFirst);
    EXPECT_EQ(nextPlace(race->database(), "master", rules).dorsal, 4) << "which may return in each race";

    // Whoever races and has got his bib keeps it.
    rules.kind.category = {};
    Rider racing = riderWithBib(4);
    racing.categoria = "ELITE";
    registered(*race, racing);
    race->store({}, [&](platform::Transaction& t) { EXPECT_EQ(alliberaDorsals(t, "master", rules), 1); });
    EXPECT_EQ(race->database().number("SELECT count(*) FROM master WHERE dorsal=4 AND categoria='ELITE'"), 1);
}

TEST_F(Registration, WhereOneWindowTimesAllRacesABibIsOneRidersInTheEvent)
{
    using C = common::RaceCategory;
    using T = common::RaceType;
    const struct {
        const char* event;
        C category;
        T type; ///< at a kids' event of its second race
        bool refuses;
    } cases[] = {
        {"time trial", C::elitesSub23, T::contrarrellotgeIndividual, true},
        {"groups of a mountain run", C::atletisme, T::linea, true},
        {"kids' event with a time trial", C::kidsCup, T::contrarrellotgeIndividual, true},
        {"kids' event without", C::kidsCup, T::sprintsPerPunts, false},
        {"road races on a circuit", C::elitesSub23, T::linea, false},
    };
    const auto race = this->race(3); // bib 2 is SUB23
    const common::CategorySet ofOthers({"ELITE", "SUB21"});
    for (const auto& each : cases) {
        SCOPED_TRACE(each.event);
        race->changeRecord([&](auto& record) {
            test::splitInTwo(record, "'ELITE','SUB21')", "'SUB23')");
            const bool haveOwnTypes = each.category == C::kidsCup;
            record.particioProves = haveOwnTypes ? 2 : 0;
            record.categoriaCursa = installation().word(each.category);
            record.grup(2).titol = installation().word(each.type);
            record.modalitat = installation().word(haveOwnTypes ? T::linea : each.type);
            record.tipusEscenari = "Circuito";
        });
        EntryRules rules = EntryRules::of(*race);
        rules.categories = ofOthers;
        EXPECT_EQ(refuses(comprovaDorsalRepetit(race->database(), "master", riderWithBib(2), rules)), each.refuses);
        EXPECT_EQ(refuses(comprovaDorsalEntrat(race->database(), "master", riderWithBib(2), rules)), each.refuses);
    }
}

TEST_F(Registration, ANewBibIsFreeInTheWholeEventUnlessEachRaceHasItsOwn)
{
    const common::CategorySet inView({"ELITE"}), second({"SUB23"}), third({"SUB21"});
    const EntryRules rules{.categories = inView,
        .admitted = common::CategorySet({"ELITE", "SUB23", "SUB21"}),
        .races = {{.categories = inView}, {.categories = second}, {.categories = third}}};
    const struct {
        const char* numbered;
        std::vector<int> inView, second, third;
        int next;
    } cases[] = {
        {"throughout, one mistyped here", {5, 6, 7, 2}, {1, 2, 3, 4}, {8, 9}, 10},
        {"throughout, one mistyped here that is too high", {1, 2, 3, 7}, {5, 6, 7, 8}, {}, 9},
        {"throughout, one mistyped there", {1, 2, 3}, {4, 5, 6, 2}, {}, 7},
        {"throughout, the first of a race mistyped", {2}, {1, 2, 3}, {4, 5}, 6},
        {"throughout, and this race has none yet", {}, {1, 2}, {3, 4}, 5},
        {"each from 1", {1, 2, 3}, {1, 2, 3, 4, 5}, {}, 4},
        {"each from 1, one missing", {1, 3, 4}, {1, 2, 4, 5, 6}, {}, 5},
        {"each from 1, and this race has none yet", {}, {1, 2, 3, 4}, {1, 2}, 1},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.numbered);
        const auto race = this->race(0, each.numbered);
        for (const auto& [bibs, categoria] :
            {std::pair(each.inView, "ELITE"), {each.second, "SUB23"}, {each.third, "SUB21"}})
            for (const int bib : bibs) {
                Rider rider = riderWithBib(bib);
                rider.categoria = categoria;
                registered(*race, rider);
            }
        const NextPlace next = nextPlace(race->database(), "master", rules);
        EXPECT_EQ(next.dorsal, each.next);
        EXPECT_FALSE(comprovaDorsalEntrat(race->database(), "master", riderWithBib(next.dorsal), rules));
    }
}

TEST_F(Registration, ANewRaceOfASchoolsEventIsNumberedAsTheOthersAre)
{
    const common::CategorySet first({"PROME"}), second({"PRINC"}), inView({"BENJA"});
    const EntryRules rules{.kind = {.category = common::RaceCategory::escoles},
        .categories = inView,
        .admitted = common::CategorySet({"PROME", "PRINC", "BENJA"}),
        .races = {{.categories = first}, {.categories = second}, {.categories = inView}}};
    const struct {
        const char* numbered;
        std::vector<std::pair<int, QString>> riders;
        int next;
    } cases[] = {
        {"throughout", {{1, "PROME"}, {2, "PROME"}, {3, "PRINC"}}, 4},
        {"each race from 1", {{1, "PROME"}, {2, "PROME"}, {1, "PRINC"}}, 1},
        {"not known yet", {{1, "PROME"}, {2, "PROME"}}, 1},
    };
    for (const auto& each : cases) {
        const auto race = this->race(0, each.numbered);
        for (const auto& [dorsal, categoria] : each.riders) {
            Rider rider = riderWithBib(dorsal);
            rider.categoria = categoria;
            registered(*race, rider);
        }
        EXPECT_EQ(nextPlace(race->database(), "master", rules).dorsal, each.next) << each.numbered;
    }
}

TEST_F(Registration, WhoTakesHisBibIntoAnotherRaceIsProposedOneThatHeMayHave)
{
    const auto race = this->race(0);
    for (const auto& [dorsal, categoria] : {std::pair(3, "BENJA"), {5, "BENJA"}, {3, "INFAN"}, {4, "INFAN"}}) {
        Rider rider = riderWithBib(dorsal);
        rider.categoria = categoria;
        registered(*race, rider);
    }
    const common::CategorySet first({"BENJA"}), second({"INFAN"});
    const Rider before = ridersOf(*race).front();
    Rider after = before;
    after.categoria = "INFAN";
    EntryRules rules{.races = {{.categories = first}, {.categories = second}}};
    for (const common::CategorySet& inView : {first, common::CategorySet()}) {
        rules.categories = inView;
        const auto taken = comprovaDorsalCanviCursa(race->database(), "master", before, after, rules);
        ASSERT_TRUE(taken);
        EXPECT_EQ(taken->dorsalLliure, 6);
    }
}

TEST_F(Registration, TeamsFillTheirBibBeforeTheNextOneIsGiven)
{
    const struct {
        common::RaceType type;
        std::vector<std::pair<int, QString>> places;
    } cases[] = {
        {common::RaceType::teamRelay, {{1, "a"}, {1, "b"}, {1, "c"}, {1, "d"}, {2, "a"}}},
        {common::RaceType::skySpeed, {{1, "a"}, {1, "b"}, {1, "c"}, {2, "a"}}},
        {common::RaceType::linea, {{1, ""}, {2, ""}}},
    };
    int number = 0;
    for (const auto& c : cases) {
        const auto race = this->race(0, QString("Cursa %1").arg(++number));
        const EntryRules rules{{c.type, common::RaceCategory::mountainBike, false}, 0, {}};
        for (const auto& [dorsal, leg] : c.places) {
            const NextPlace place = nextPlace(race->database(), "master", rules);
            EXPECT_EQ(place.dorsal, dorsal);
            EXPECT_EQ(place.copa, leg);
            Rider rider = riderWithBib(place.dorsal);
            EXPECT_FALSE(comprovaDorsalRepetit(race->database(), "master", rider, rules));
            rider.copa = place.copa;
            registered(*race, rider);
        }
        const auto refused = comprovaDorsalRepetit(race->database(), "master", riderWithBib(1), rules);
        ASSERT_TRUE(refused);
        if (rules.ridersPerBib() > 1) {
            EXPECT_TRUE(refused->message.contains(QString::number(rules.ridersPerBib())));
        }
    }
}

TEST_F(Registration, AFullTeamAndASanctionOnlyWarn)
{
    const auto race = this->race(10); // two riders for each club
    Rider rider;
    rider.club = "C.C. Vallverd";
    EntryRules rules = EntryRules::of(*race);
    rules.maximCorredorsEquip = 3;
    EXPECT_FALSE(comprovaMaximEquip(race->database(), "master", rider, rules));
    rules.maximCorredorsEquip = 2;
    EXPECT_EQ(comprovaMaximEquip(race->database(), "master", rider, rules)->weight, Weight::warning);
    rider.club = "";
    EXPECT_FALSE(comprovaMaximEquip(race->database(), "master", rider, rules));

    const QDate today(2026, 4, 19);
    const struct {
        const char* hora;
        bool sanctioned;
    } cases[] = {{"20/04/2026", true}, {"19/04/2026", true}, {"18/04/2026", false}, {"05/05/2025", false},
        {"00:00:0000", false}, {"", false}};
    for (const auto& c : cases) {
        rider.hora = c.hora;
        EXPECT_EQ(comprovaSancio(rider, today).has_value(), c.sanctioned) << c.hora;
    }
}

TEST_F(Registration, TrackMeetingsAcceptAnyBib)
{
    const auto race = this->race(3);
    EntryRules rules = EntryRules::of(*race);
    rules.kind.category = common::RaceCategory::pista;
    EXPECT_FALSE(comprovaDorsalRepetit(race->database(), "master", riderWithBib(2), rules));
}

TEST_F(Registration, ARefusedRiderIsTriedWithoutTransponderAndThenNamed)
{
    const auto race = this->race(0);
    race->store(Change::riders, [](Transaction& transaction) {
        transaction.run("CREATE TRIGGER refusal BEFORE INSERT ON master WHEN new.nTransponder<>'' OR new.dorsal=13 "
                        "BEGIN SELECT raise(ABORT,'refused'); END");
    });
    Rider rider = riderWithBib(12);
    rider.cognom1 = "Puig";
    rider.nTransponder = "AB12";
    rider.federacio = "GIRONA";
    EXPECT_EQ(registered(*race, rider).nTransponder, "");
    EXPECT_EQ(ridersOf(*race).at(0).federacio, "");

    rider.dorsal = 13;
    try {
        registered(*race, rider);
        ADD_FAILURE() << "he cannot be stored";
    } catch (const platform::Failure& failure) {
        EXPECT_TRUE(failure.message().contains("13 - Puig")) << failure.what();
    }
    EXPECT_EQ(ridersOf(*race).size(), 1);
}

TEST_F(Registration, TextsAreStoredWithoutBlanksAtTheirEnd)
{
    const auto race = this->race(0);
    Rider rider;
    rider.federacio = "GIRONA   ";
    rider.preinscrito = " ";
    rider.club = "CLUB CICLISTA DE LA VALL D'ARAN";
    registered(*race, rider);
    const Rider stored = ridersOf(*race).at(0);
    EXPECT_EQ(QStringList({stored.federacio, stored.preinscrito, stored.club}),
        QStringList({"GIRONA", "", "CLUB CICLISTA DE LA VALL"}));
}

}
