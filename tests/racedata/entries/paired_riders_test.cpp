#include "racedata/entries/paired_riders.h"

#include <gtest/gtest.h>

namespace racedata {

namespace {

/// "5 Pau Mas_Roca DNI-5 L1 1990 CADET": bib, name and surnames, identity number, licence, birth date or only its year,
/// and category; "-" for none.
std::vector<KnownRider> people(const QStringList& lines)
{
    std::vector<KnownRider> people;
    for (const QString& line : lines) {
        const QStringList words = line.split(u' ');
        const auto word = [&](int place) {
            return words.value(place, "-") == "-" ? QString() : QString(words[place]).replace(u'_', u' ');
        };
        Rider rider;
        rider.id = int(people.size()) + 1;
        rider.dorsal = word(0).toInt();
        rider.nom = word(1);
        rider.cognom1 = word(2);
        rider.DNI = word(3);
        rider.llicencia = word(4);
        rider.codiUCI = word(5).isEmpty() ? QString() : "ESP" + word(5).leftJustified(8, u'0');
        rider.categoria = word(6);
        people.emplace_back(rider);
    }
    return people;
}

}

TEST(PairedRiders, AreTheSamePeople)
{
    // The row of each rider, 0 for none.
    const struct {
        const char* what;
        QStringList riders;
        QStringList rows;
        std::vector<int> inOneRace;
        std::vector<int> inAnyRaces;
    } cases[] = {
        {"a namesake without a number leaves the row to whose it is", {"9 Pau Mas DNI-9", "12 Pau Mas 41 L1 1970"},
            {"12 Pau Mas 41 L1 1970"}, {0, 1}, {0, 1}},
        {"father and son, of whom little is known", {"9 Pau Mas", "5 Pau Mas"}, {"5 Pau Mas", "9 Pau Mas"}, {2, 1},
            {2, 1}},
        {"made-up numbers", {"9 Pau Mas DNI-9", "5 Pau Mas DNI-5"}, {"7 Pau Mas DNI-5", "8 Pau Mas DNI-9"}, {2, 1},
            {2, 1}},
        {"other years of birth", {"1 Pau Mas - - 2005"}, {"1 Pau Mas - - 1970"}, {1}, {0}},
        {"sisters with one licence", {"1 Noa Mas - L1"}, {"2 Ona Mas - L1"}, {0}, {0}},
        {"two licences are two people", {"1 Pau Mas - L2"}, {"2 Pau Mas 41 L1"}, {0}, {0}},
        {"the letter was added", {"1 Pau Mas 41X", "2 Ona Roca 42X"}, {"2 Ona Roc 42", "3 Pau Mas 41"}, {2, 1}, {2, 1}},
        {"a spreadsheet has taken the first zero", {"0 Pau Mas 41"}, {"3 Pau Mas 041X L1"}, {1}, {1}},
        {"two letters are two people", {"1 Pau Mas 41X"}, {"2 Ona Mas 41Y"}, {0}, {0}},
        {"the identity number was put right", {"1 Pau Mas 14 L1 1990"}, {"1 Pau Mas 41 L1 1990"}, {1}, {1}},
        {"an unknown rider is known now", {"5 Jan Roca DNI-5", "6 Ona Puig 42 L2 1990"},
            {"5 Desconocido Corredor DNI-5", "6 Desconocido Corredor DNI-6"}, {1, 2}, {0, 0}},
        {"a misspelt name was put right", {"5 Pau Mas DNI-5", "6 Jan Mas"}, {"5 Pau Mass DNI-5", "6 Jan Mass"}, {1, 2},
            {0, 0}},
        {"a number of many is nobody's", {"1 Pau Mas PENDENT DIA", "2 Ona Roca PENDENT DIA"},
            {"3 Ona Roca PENDENT DIA"}, {0, 1}, {0, 1}},
        {"so is one that two people carry", {"1 Pau Mas 1111", "2 Ona Roca 1111"}, {"3 Ona Roca 1111"}, {0, 1}, {0, 1}},
        {"one letter of the number is wrong, and nothing else agrees", {"1 Pau Mas 41 L1"}, {"2 Ona Roca 41 L2"}, {0},
            {0}},
        {"children with their mother's number", {"1 Ona Mas 41", "2 Pau Mas 41"}, {"3 Pau Mas 41"}, {0, 1}, {0, 1}},
        {"each in one list, with their mother's number", {"5 Ona Mas 41 L2 2014"}, {"4 Pau Mas 41 L1 2012"}, {0}, {0}},
        {"two computers gave one bib", {"4 Ona Vidal DNI-4", "5 Pau Vidal"}, {"4 Pau Mas DNI-4", "5 Pau Mas 41"},
            {0, 0}, {0, 0}},
        {"two computers gave a brother and a sister one bib", {"4 Ona Garcia_Roca DNI-4"}, {"4 Pau Garcia_Roca DNI-4"},
            {0}, {0}},
        {"brother and sister with a licence for the day", {"5 Ona Garcia_Roca - DIA_2026"},
            {"4 Pau Garcia_Roca - DIA_2026"}, {0}, {0}},
        {"father and son, whom the category tells apart", {"5 Pau Mas - - - CADET"}, {"9 Pau Mas 41 - - MA-40"}, {0},
            {0}},
        {"one rider in two races of a day", {"7 Pau Mas - L1"}, {"5 Pau Mas - L1", "7 Pau Mas - L1"}, {2}, {2}},
        {"the licence was put right, and there is no identity number", {"5 Pau Mas DNI-5 L2 1990"},
            {"5 Pau Mas DNI-5 L1 1990"}, {1}, {1}},
        {"the first name was put right", {"1 Joan Mas - L1"}, {"2 Jan Mas 41 L1"}, {1}, {1}},
    };
    for (const auto& c : cases)
        for (const auto lists : {PairedRiders::Lists::ofOneRace, PairedRiders::Lists::ofAnyRaces}) {
            const PairedRiders pairs(people(c.riders), people(c.rows), lists);
            std::vector<int> rows;
            for (int rider = 1; rider <= c.riders.size(); ++rider)
                rows.push_back(pairs.rowOf(rider).value_or(0));
            EXPECT_EQ(rows, lists == PairedRiders::Lists::ofOneRace ? c.inOneRace : c.inAnyRaces) << c.what;
        }
}

TEST(PairedRiders, OnlyNewcomersAreKnownByNameAndBirthDateThoughANumberDiffers)
{
    const struct {
        const char* rider;
        const char* row;
        bool isOne;
    } cases[] = {
        {"0 Pau Mas 14 14X 19900405", "1 Pau Mas 41 L1 19900405", true},
        {"0 Pau Mas 14 L2 19900405", "1 Pau Mas 41 L1 19900405", false},
        {"0 Pau Mas 14 - 19900405", "1 Pau Mas 41 - 19900406", false},
        {"0 Pau Mas 14 - 1990", "1 Pau Mas 41 - 1990", false},
        {"0 Ona Mas 14 - 19900405", "1 Pau Mas 41 - 19900405", false},
        {"0 Jan Font - - 20150405", "1 Jan Fonts - - 20150405", true},
        {"0 Jan Font - - 20150101", "1 Jan Pont - - 20150101", false}, // of children whose birthday nobody knows
    };
    for (const auto& [rider, row, isOne] : cases) {
        const auto areOneIn = [rider = rider, row = row](PairedRiders::Lists lists) {
            return PairedRiders(people({rider}), people({row}), lists).rowOf(1).has_value();
        };
        EXPECT_EQ(areOneIn(PairedRiders::Lists::ofNewcomers), isOne) << rider;
        EXPECT_FALSE(areOneIn(PairedRiders::Lists::ofOneRace)) << "two computers may have registered two people";
    }
}

TEST(PairedRiders, UnknownRidersOfTwoRacesAreTwoUnlessOneListIsInTheOther)
{
    const QStringList unknown = {"5 Desconocido Corredor DNI-5"};
    const QStringList three = {"6 Pau Mas 41", "7 Jan Roca", "8 Ona Puig"};
    const struct {
        const char* what;
        QStringList riders;
        QStringList rows;
        bool isOneList;
    } cases[] = {
        {"two races", three, {"16 Pau Mas 41", "7 Ona Vidal"}, false},
        {"more were registered here", {"6 Pau Mas 41"}, three, true},
        {"more were registered there", three, {"6 Pau Mas 41"}, true},
        {"nobody is known yet", {}, {}, true},
    };
    for (const auto& c : cases) {
        const PairedRiders pairs(people(unknown + c.riders), people(unknown + c.rows), PairedRiders::Lists::ofTwoRaces);
        EXPECT_EQ(pairs.rowOf(1).has_value(), c.isOneList) << c.what;
    }
}

TEST(PairedRiders, WhoStandsTwiceInAListIsKnownAsOne)
{
    const PairedRiders pairs(people({"5 Pau Mas 41", "105 Pau Mas 41", "6 Ona Roca 42"}),
        people({"105 Pau Mas 41", "6 Ona Roca 42", "106 Ona Roca 42"}), PairedRiders::Lists::ofAnyRaces);
    EXPECT_EQ(pairs.rowOf(2), 1) << "in the race of this bib";
    EXPECT_EQ(pairs.sameRider(1), 2);
    EXPECT_EQ(pairs.allRowsOf(3), (QList<int>{2, 3}));
}

}
