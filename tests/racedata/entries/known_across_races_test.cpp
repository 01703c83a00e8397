#include "racedata/entries/known_across_races.h"

#include <gtest/gtest.h>

namespace racedata {

TEST(AcrossRaces, OnePersonAreThoseWhoCanBeNobodyElse)
{
    struct Entered {
        int race;
        const char *DNI, *llicencia, *codiUCI, *cognom1 = "Mas", *nom = "Pau", *cognom2 = "", *categoria = "";
        int dorsal = 0;
        const char* club = "";
    };
    const char *const bib7 = "000000007", *const born1991 = "ESP19910303", *const born2005 = "ESP20050303";
    const struct {
        const char* what;
        std::vector<Entered> riders;
        size_t people;
    } cases[] = {
        {"a licence that is known later", {{1, bib7, bib7, ""}, {2, bib7, "55", ""}}, 1},
        {"a licence that is missing later", {{1, bib7, "55", ""}, {2, bib7, "", born1991}, {3, bib7, "55", ""}}, 1},
        {"a number and a year that are known later", {{1, bib7, bib7, ""}, {2, "46111222", "", born1991}}, 1},
        {"what a quick entry fills in", {{1, "DNI-61", "llicen-61", "ESP-61"}, {2, "46111222", "55", born1991}}, 1},
        {"the same behind a high bib", {{1, "DNI-12345", "llicen-12345", "ESP-12345"}, {2, "46111222", "55", ""}}, 1},
        {"the letter of the number", {{1, "46111222", "", ""}, {2, "46111222X", "", ""}}, 1},
        {"the first zero of the number", {{1, "06111222X", "", born1991}, {2, "6111222", "", born1991}}, 1},
        {"a new licence, and the number in groups",
            {{1, "46111222", "55", born1991}, {2, "46.111.222", "66", born1991}}, 1},
        {"a new licence and a surname that was put right, and the letter of the number",
            {{1, "46111222", "55", "", "Maas"}, {2, "46111222-X", "66", ""}}, 1},
        {"a new licence and another first name, and the letter of the number",
            {{1, "46111222", "55", born1991, "Mas", "Francesc", "Riu"},
                {2, "46111222X", "66", born1991, "Mas", "Paco", "Riu"}},
            1},
        {"one number, another first name and no birth date",
            {{1, "46111222", "", born1991, "Mas", "Francesc"}, {2, "46111222", "", "", "Mas", "Paco"}}, 1},
        {"one number that begins with two zeros, another first name and no birth date",
            {{1, "00511222X", "", born1991, "Mas", "Francesc"}, {2, "00511222X", "", "", "Mas", "Paco"}}, 1},
        {"a new licence, and no number", {{1, bib7, "55", born1991}, {2, bib7, "66", born1991}}, 1},
        {"twins whose birth date stands for the number",
            {{1, "20150412", "", "ESP20150412", "García", "Marc"}, {2, "20150412", "", "ESP20150412", "García", "Pau"}},
            2},
        {"father and son with one number",
            {{1, "46111222X", "", "", "Roca", "Pau", "Serra", "MA-40"},
                {2, "46111222X", "", "", "Roca", "Joan", "Vila", "CADET"}},
            2},
        {"sisters with one number, which later lists have without letter and birth date",
            {{1, "46111222X", "", "ESP20140303", "Roca", "Ona"}, {2, "46111222X", "", "ESP20160303", "Roca", "Mar"},
                {3, "46111222", "", "", "Roca", "Ona"}, {4, "46111222", "", "", "Roca", "Mar"}},
            2},
        {"twins who take turns with a parent's number",
            {{1, "46111222X", "", "ESP20140303", "Roca", "Pau"}, {1, bib7, "", "ESP20140303", "Roca", "Ona"},
                {2, "46111222X", "", "ESP20140303", "Roca", "Ona"}, {2, bib7, "", "ESP20140303", "Roca", "Pau"}},
            2},
        {"brothers in one race, whose number has got another letter there",
            {{1, "46111222X", "", "ESP20140303", "Roca", "Jan"}, {1, "46111222Y", "", "ESP20160303", "Roca", "Joan"}},
            2},
        {"a surname that was put right", {{1, bib7, "55", "", "Maas"}, {2, "46111222", "55", ""}}, 1},
        {"a number that was put right", {{1, "46111222", "55", born1991}, {2, "46111223", "55", born1991}}, 1},
        {"a number in place of the licence", {{1, "46111222", "46111222", ""}, {2, bib7, "55", ""}}, 1},
        {"a licence in place of the number", {{1, "55", "55", ""}, {2, "46111222", "55", ""}}, 1},
        {"father and son with one licence", {{1, "46111222", "55", born1991}, {2, "46111223", "55", born2005}}, 2},
        {"all of it bit by bit", {{1, bib7, "", ""}, {2, bib7, "55", ""}, {3, "46111222", "", born1991}}, 1},
        {"a second surname that is missing once",
            {{1, bib7, "", "", "Mas", "Pau", "Roca"}, {2, bib7, "", ""}, {3, "46111222", "", "", "Mas", "Pau", "Roca"}},
            1},
        {"second surnames of two",
            {{1, bib7, "", "", "Mas", "Pau", "Roca"}, {2, bib7, "", ""}, {3, bib7, "", "", "Mas", "Pau", "Vila"}}, 3},
        {"second surnames of two, and their clubs",
            {{1, "46111222", "", "", "Mas", "Pau", "Roca", "JUNIO", 1, "Vic"},
                {1, "46111223", "", "", "Mas", "Pau", "Vila", "JUNIO", 2, "Olot"},
                {2, bib7, "", "", "Mas", "Pau", "", "JUNIO", 7, "Olot"}},
            2},
        {"father and son",
            {{1, bib7, "", "", "Mas", "Pau", "Roca", "MA40"}, {2, bib7, "", "", "Mas", "Pau", "", "CADET"}}, 2},
        {"father with a number and son without",
            {{1, "46111222", "", "", "Mas", "Pau", "", "MA-40"}, {2, bib7, "", "", "Mas", "Pau", "", "CADET"}}, 2},
        {"a word in place of the licence",
            {{1, bib7, "pendent", "", "Mas", "Joan"}, {2, "000000008", "pendent", "", "Mas", "Pere"}}, 2},
        {"other years", {{1, bib7, "", born1991}, {2, bib7, "55", born2005}}, 2},
        {"other licences", {{1, bib7, "55", ""}, {2, "46111222", "66", ""}}, 2},
        {"a licence that another one had before",
            {{1, "46111222", "66", ""}, {2, "46111222", "", ""}, {3, bib7, "55", ""}}, 2},
        {"the licence of many", {{1, bib7, "0", ""}, {2, "46111222", "0", "", "Roca", "Anna"}}, 2},
        {"a licence for the day", {{1, bib7, "DIA 2026", ""}, {1, "000000008", "DIA 2026", "", "Roca", "Anna"}}, 2},
        {"brother and sister with a licence for the day",
            {{1, bib7, "DIA 2026", ""}, {2, "000000008", "DIA 2026", "", "Mas", "Ona"}}, 2},
        {"two in one race", {{1, bib7, "", ""}, {2, bib7, "", ""}, {2, "000000008", "55", ""}}, 2},
        {"one of two namesakes", {{1, bib7, "", ""}, {2, bib7, "", born1991}, {3, bib7, "", born2005}}, 3},
        {"another category next time",
            {{1, bib7, "", "", "Mas", "Pau", "", "CADET"}, {2, bib7, "", "", "Mas", "Pau", "", "JUNIO"}}, 1},
        {"father and son in every race, and the father alone",
            {{1, bib7, "", "", "Mas", "Pau", "", "MA-40", 1}, {1, bib7, "", "", "Mas", "Pau", "", "CADET", 2},
                {2, bib7, "", "", "Mas", "Pau", "", "CADET", 1}, {2, bib7, "", "", "Mas", "Pau", "", "MA-40", 2},
                {3, bib7, "", "", "Mas", "Pau", "", "MA-40", 3}},
            2},
        {"two of one category, by their clubs",
            {{1, bib7, "", "", "Mas", "Pau", "", "CADET", 1, "Vic"}, {1, bib7, "", "", "Mas", "Pau", "", "CADET", 2},
                {2, bib7, "", "", "Mas", "Pau", "", "CADET", 1},
                {2, bib7, "", "", "Mas", "Pau", "", "CADET", 2, "VIC"}},
            2},
        {"two of one club, by their bibs",
            {{1, bib7, "", "", "Mas", "Pau", "", "", 1}, {1, bib7, "", "", "Mas", "Pau", "", "", 2},
                {2, bib7, "", "", "Mas", "Pau", "", "", 2}, {2, bib7, "", "", "Mas", "Pau", "", "", 1}},
            2},
        {"two whose numbers a later list lacks, by their categories",
            {{1, "46111222", "", born2005, "Mas", "Pau", "", "JUNIO"},
                {1, "46111223", "", "ESP20070303", "Mas", "Pau", "", "CADET"},
                {2, bib7, "", "", "Mas", "Pau", "", "CADET", 7},
                {2, "000000008", "", "", "Mas", "Pau", "", "JUNIO", 8}},
            2},
        {"two of one category, whose numbers are known at last",
            {{1, bib7, "", "", "Mas", "Pau", "", "CADET", 1, "Vic"},
                {1, bib7, "", "", "Mas", "Pau", "", "CADET", 2, "Olot"},
                {2, "46111222", "", "", "Mas", "Pau", "", "CADET", 2, "Vic"},
                {2, "46111223", "", "", "Mas", "Pau", "", "CADET", 1, "Olot"}},
            2},
        {"two bibs with one number",
            {{1, "46111222", "", "", "Mas", "Pau", "", "MA-40", 1},
                {1, "46111222", "", "", "Mas", "Pau", "", "CADET", 2}},
            1},
        {"nobody's name",
            {{1, bib7, "", "", "Corredor", "Desconocido"}, {2, "46111222", "", "", "Corredor", "Desconocido"}}, 2},
    };
    for (const auto& c : cases) {
        KnownAcrossRaces known;
        QSet<QString> keys;
        for (const Entered& entered : c.riders) {
            Rider rider;
            rider.DNI = entered.DNI;
            rider.llicencia = entered.llicencia;
            rider.codiUCI = entered.codiUCI;
            rider.cognom1 = entered.cognom1;
            rider.nom = entered.nom;
            rider.cognom2 = entered.cognom2;
            rider.categoria = entered.categoria;
            rider.dorsal = entered.dorsal;
            rider.club = entered.club;
            keys.insert(known.add(rider, entered.race));
        }
        const auto personOf = known.personOf();
        QSet<QString> people;
        for (const QString& key : keys)
            people.insert(personOf(key));
        EXPECT_EQ(size_t(people.size()), c.people) << c.what;
    }
}

TEST(AcrossRaces, WhoseNumbersAreKnownNowKeepsHisRacesThoughANamesakeJoinsWithoutAny)
{
    const auto entered = [](const char* number, const char* category, int dorsal) {
        Rider rider;
        rider.cognom1 = "Mas", rider.nom = "Pau";
        rider.DNI = number, rider.categoria = category, rider.dorsal = dorsal;
        return rider;
    };
    KnownAcrossRaces known;
    const QString before = known.add(entered("", "SUB21", 6), 1);
    const QString now = known.add(entered("46111222", "SUB21", 6), 2);
    const QString namesake = known.add(entered("", "SUB23", 50), 2);
    const auto personOf = known.personOf();
    EXPECT_EQ(personOf(before), personOf(now));
    EXPECT_NE(personOf(before), personOf(namesake));
}

}
