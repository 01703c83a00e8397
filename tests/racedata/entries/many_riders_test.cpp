#include "racedata/bibs/bib_rules.h"
#include "racedata/bibs/bibs.h"
#include "racedata/categories/category_of_rider.h"
#include "racedata/conditions.h"
#include "racedata/entries/find_rider.h"
#include "racedata/entries/letters.h"
#include "racedata/entries/marks.h"
#include "racedata/entries/sanctions.h"
#include "racedata/entries/tidied.h"
#include "racedata/entries/transponders.h"
#include "racedata/masters/ranking_points.h"

#include "platform/files/files.h"
#include "support/office.h"

namespace racedata {

namespace {

using common::Change;
using platform::Transaction;

/// Six riders, two of each category, and what a command makes of them.
class ManyRiders : public test::Office {
protected:
    void SetUp() override
    {
        Office::SetUp();
        race_ = race(6);
    }

    void change(int dorsal, const std::function<void(Rider&)>& what)
    {
        store([&](Transaction& transaction) {
            Rider rider = ridersWithBib(transaction, "master", dorsal).at(0);
            const Rider before = rider;
            what(rider);
            changeRow(transaction, "master", before, rider, entryColumns());
        });
    }

    template <class Work>
    void store(Work work)
    {
        race_->store(Change::riders, work);
    }

    /// What the column holds, rider by rider.
    template <class Value>
    std::vector<Value> values(Value Rider::*column) const
    {
        std::vector<Value> all;
        for (const Rider& rider : ridersOf(*race_))
            all.push_back(rider.*column);
        return all;
    }
    QString joined(QString Rider::*column) const
    {
        QStringList all;
        for (const QString& value : values(column))
            all.append(value);
        return all.join(u'|');
    }

    std::unique_ptr<common::Race> race_;
};

using Ints = std::vector<int>;

}

TEST_F(ManyRiders, MarksReachThoseOfTheMenuEntry)
{
    change(1, [](Rider& rider) {
        rider.llicencia = "XBIX";
        rider.federacio = "Girona";
    });
    change(2, [](Rider& rider) {
        rider.llicencia = "BI100";
        rider.club = "";
    });
    change(6, [](Rider& rider) { rider.dorsal = 800; });
    const auto marks = bulkMarks("copa");
    MarkChoice choice;
    choice.text = "bi";
    choice.primerDorsal = 3;
    choice.ultimDorsal = 4;
    choice.clubs = {"", "C.C. Montclar", "Nobody, S.L."};
    choice.selected = ridersOf(*race_)[1];

    const struct {
        int index;
        const char* marked;
    } cases[] = {{1, "******"}, {3, "**    "}, {7, "*     "}, {9, " *    "}, {13, " *  * "}, {16, "   *  "},
        {18, " * *  "}, {20, "  **  "}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.index);
        const BulkMark& mark
            = *std::find_if(marks.begin(), marks.end(), [&](const auto& one) { return one.index == c.index; });
        MarkChoice asked = choice;
        if (mark.question != MarkQuestion::equips)
            asked.clubs.clear();
        store([&](Transaction& transaction) {
            posaCamp(transaction, "master", "copa", " ");
            marcarCorredors(transaction, "master", "copa", mark, asked);
        });
        EXPECT_EQ(joined(&Rider::copa).remove(u'|'), c.marked);
    }
    EXPECT_EQ(clubsOfNobody(race_->database(), "master", choice.clubs), QStringList("Nobody, S.L."));
    store([&](Transaction& transaction) {
        posaCamp(transaction, "master", "copa", "*");
        EXPECT_EQ(marcarCorredors(transaction, "master", "copa", marks.back(), {}), 1) << "800 is unmarked too";
    });
    EXPECT_EQ(joined(&Rider::copa), "*|*|*|*|*|");
    EXPECT_EQ(bulkMarks("clas2").size(), 11);
    EXPECT_EQ(commutada("federado", "F"), "N");
    EXPECT_EQ(commutada("clas1", ""), "*");
    EXPECT_EQ(commutada("clas1", "*"), " ");
}

TEST_F(ManyRiders, CategoriesFollowTheBirthYearOfThoseInTheList)
{
    const QStringList born = {"ESP20060101", "ESP20070101", "ESP20050101", "", "ESP20060101", "ESP"};
    store([&](Transaction& transaction) {
        for (int i = 0; i < 6; ++i)
            posaCamp(transaction, "master", "codiUCI", born[i], Condition::rider(i + 1));
        posaCamp(transaction, "master", "categoria", "SUB23");
        EXPECT_EQ(canviaCategoriaPerAnys(transaction, "master", {1, 2, 3, 4, 6}, {"SUB21", 2006, 2007}), 2);
    });
    EXPECT_EQ(joined(&Rider::categoria), "SUB21|SUB21|SUB23|SUB23|SUB23|SUB23");
    store([&](Transaction& transaction) {
        EXPECT_EQ(replaceCategory(transaction, "master", "", "ELITE"), 0);
        EXPECT_EQ(replaceCategory(transaction, "master", "SUB21", "ELITE"), 2);
        EXPECT_EQ(canviaCategoriaPerAnys(transaction, "master", {1, 2, 3}, {"MA-30", 2005, 2006}), 2);
        EXPECT_EQ(canviaCategoriaPerAnys(transaction, "master", {1, 2, 3}, {"MA-30", 2005, 2007}), 1);
    });
    EXPECT_EQ(joined(&Rider::categoria), "MA-30|MA-30|MA-30|SUB23|SUB23|SUB23");
    store([&](Transaction& transaction) {
        posaCamp(transaction, "master", "categoria", "");
        EXPECT_EQ(replaceCategory(transaction, "master", "", "F-ELI"), 6);
    });
}

TEST_F(ManyRiders, ATransponderIsValidUntilItsEnd)
{
    store([&](Transaction& transaction) {
        posaTransponder(transaction, "master", "ABC123", Condition::rider(1));
        posaTransponder(transaction, "master", "DNI2", Condition::rider(2));
        posaCaducitatTransponder(transaction, "master", "ABC123", *endOfTransponder("True"));
        posaCaducitatTransponder(transaction, "master", "DNI2", *endOfTransponder("2026-04-18"));
        posaCamp(transaction, "master", "caducitat", "2026/04/20", Condition::rider(3));
        actualitzaValidesaTransponders(transaction, "master", QDate(2026, 4, 19));
    });
    EXPECT_EQ(joined(&Rider::nTransponder), "ABC123|DNI2||||");
    EXPECT_EQ(joined(&Rider::caducitat), "2117-01-01|2026-04-18|2026/04/20|||");
    EXPECT_EQ(joined(&Rider::pasat), "S|N|S|N|N|N");

    store([&](Transaction& transaction) {
        posaCaducitatTransponder(transaction, "master", "ABC123", *endOfTransponder("FALSE"));
        posaCaducitatTransponder(transaction, "master", "DNI2", *endOfTransponder("2026-04-20"));
        actualitzaValidesaTransponders(transaction, "master", QDate(2026, 4, 20));
    });
    EXPECT_EQ(joined(&Rider::caducitat), "2017-01-01|2026-04-20|2026/04/20|||");
    EXPECT_EQ(joined(&Rider::pasat), "N|N|S|N|N|N") << "what ends on the day of the race keeps its mark";

    store([&](Transaction& transaction) {
        posaTransponder(transaction, "master", "NEW", Condition::rider(2));
        posaTransponder(transaction, "master", "FIRST", Condition::rider(3));
    });
    EXPECT_EQ(joined(&Rider::caducitat), "2017-01-01|2017-01-01|2026/04/20|||") << "the end was that of the old chip";
}

TEST_F(ManyRiders, BibsAreNumberedInTheOrderOfTheList)
{
    const EntryRules rules = EntryRules::of(*race_);
    const struct {
        Numbering numbering;
        int first;
        Ints ids;
        int next;
        Ints bibs;
    } cases[] = {
        {Numbering::consecutive, 1, {6, 5, 4, 3, 2, 1}, 7, {6, 5, 4, 3, 2, 1}},
        {Numbering::consecutive, 101, {3, 4}, 103, {6, 5, 101, 102, 2, 1}},
        {Numbering::none, 0, {1, 3, 5}, 0, {0, 5, 0, 102, 0, 1}},
        {Numbering::onlyWithout, 0, {1, 2, 3, 4, 5, 6}, 5, {2, 5, 3, 102, 4, 1}},
    };
    for (const auto& c : cases)
        store([&](Transaction& transaction) {
            EXPECT_EQ(numeraDorsals(transaction, "master", c.ids, c.numbering, c.first, rules), c.next);
            EXPECT_EQ(values(&Rider::dorsal), c.bibs);
        });
    EntryRules inView = rules;
    inView.categories = common::CategorySet({"ELITE"});
    store([&](Transaction& transaction) {
        posaCamp(transaction, "master", "dorsal", 0, Condition::rider(1));
        numeraDorsals(transaction, "master", {1}, Numbering::onlyWithout, 1, inView);
    });
    EXPECT_EQ(values(&Rider::dorsal), (Ints{2, 5, 3, 102, 4, 1})) << "1 is worn in another race of the event";
}

TEST_F(ManyRiders, RankingsReachRidersByLicenceOrIdentityNumber)
{
    store([&](Transaction& transaction) {
        esborraPunts(transaction, "master", Ranking::UCI);
        const std::pair<RankedRider, int> standings[] = {{{"10000001", 120, 3, "VIDAL O'Riol"}, 1},
            {{"40000002", 80, 9, ""}, 1}, {{"", 5, 1, ""}, 0}, {{"77", 5, 1, ""}, 0}};
        for (const auto& [standing, riders] : standings)
            EXPECT_EQ(posaPunts(transaction, "master", Ranking::UCI, standing), riders);
        esborraPuntsCopaAnyCategoria(transaction, "master", 1985, "ELITE");
        posaOrdreFinal(transaction, "master", 2);
    });
    EXPECT_EQ(ridersOf(*race_)[0].nomUCI, "VIDAL O´Riol");
    EXPECT_EQ(values(&Rider::puntsUCI), (Ints{120, 80, 0, 0, 0, 0}));
    EXPECT_EQ(values(&Rider::llocsUCI), (Ints{3, 9, 999, 999, 999, 999}));
    EXPECT_EQ(values(&Rider::orden), (Ints{0, 9999, 0, 0, 0, 0}));
}

TEST_F(ManyRiders, NumbersFillInForEachOtherWhereOneIsMissing)
{
    change(1, [](Rider& rider) { rider.DNI = "1234X"; });
    change(2, [](Rider& rider) { rider.DNI = "99123456"; });
    change(3, [](Rider& rider) {
        rider.DNI = "";
        rider.llicencia = "";
        rider.codiUCI = "";
    });
    store([&](Transaction& transaction) {
        posaCamp(transaction, "master", "preinscrito", "X", Condition::riders({1, 4}));
        posaCamp(transaction, "master", "preinscrito", " ", Condition::rider(5));
        EXPECT_EQ(esborra(transaction, "master", noPreinscrits() && Condition{"dorsal>3", {}}), 2);
        completaCodisAmbDNI(transaction, "master");
        posaSancio(transaction, "master", Condition::rider(1), QDate(2026, 5, 3));
        posaSancio(transaction, "master", Condition::rider(2), {});
    });
    EXPECT_EQ(joined(&Rider::preinscrito), "X|||X");
    EXPECT_EQ(joined(&Rider::hora), "03/05/2026|00:00:0000||");
    EXPECT_EQ(ridersOf(*race_)[2].llicencia, "");

    change(2, [](Rider& rider) { rider.llicencia = rider.codiUCI = ""; });
    store([&](Transaction& transaction) { completaCodisAmbDNI(transaction, "master"); });
    EXPECT_EQ(joined(&Rider::llicencia), "10000001|99123456||10000004");
    EXPECT_EQ(ridersOf(*race_)[1].codiUCI, "99123456");
}

TEST_F(ManyRiders, LettersTakeTheChosenForm)
{
    change(1, [](Rider& rider) {
        rider.nom = "JOAN MARIA";
        rider.cognom1 = "DE LA FUENTE";
        rider.club = "uc àger";
    });
    change(2, [](Rider& rider) {
        rider.nom = "JOAN-PAU ";
        rider.cognom1 = "";
        rider.codiUCI = "12345678";
        rider.nacio = "AND";
    });
    const struct {
        Letters form;
        const char* nom;
        const char* cognom1;
        const char* club;
        const char* abrClub;
    } cases[] = {
        {Letters::minuscules, "Joan Maria", "De la fuente", "uc àger", ""},
        {Letters::majuscules, "JOAN MARIA", "DE LA FUENTE", "UC ÀGER", ""},
        {Letters::nomsEnMinuscules, "Joan Maria", "DE LA FUENTE", "UC ÀGER", ""},
        {Letters::abreviaturaClub, "Joan Maria", "DE LA FUENTE", "UC ÀGER", "UC"},
    };
    for (const auto& c : cases) {
        store([&](Transaction& transaction) { formataLletres(transaction, "master", c.form); });
        const Rider rider = ridersOf(*race_)[0];
        EXPECT_EQ(rider.nom, c.nom);
        EXPECT_EQ(rider.cognom1, c.cognom1);
        EXPECT_EQ(rider.club, c.club);
        EXPECT_EQ(rider.abrClub, c.abrClub);
    }
    store([&](Transaction& transaction) { EXPECT_EQ(posaNacioUCI(transaction, "master"), 5); });
    EXPECT_EQ(ridersOf(*race_)[1].nacio, "AND");
}

TEST_F(ManyRiders, APartOfANameIsSoughtAsItWasTyped)
{
    const QStringList clubs = {"C.C. VALLÈS", "100% Bici", "A_B", "L'Aire [*]", "", "Què?"};
    const struct {
        const char* typed;
        Ints found;
    } cases[]
        = {{"vallès", {1}}, {"%", {2}}, {"_", {3}}, {"l'a", {4}}, {"[*]", {4}}, {"*", {4}}, {"?", {6}}, {"';--", {}}};
    for (int i = 0; i < 6; ++i)
        change(i + 1, [&](Rider& rider) { rider.club = tidied(clubs[i]); });
    for (const auto& c : cases) {
        const Condition club = Condition::contains("club", c.typed);
        EXPECT_EQ(race_->database().read("SELECT id FROM master" + club.where(), club.values,
                      [](const platform::Row& row) { return row.number(0); }),
            c.found)
            << c.typed;
    }
}

TEST(Categories, AreSpeltOutInReports)
{
    const struct {
        const char* code;
        const char* name;
    } cases[] = {{"JUNIO", "JUNIOR"}, {"JUNIOR", "JUNIOR"}, {"PROM1", "PROMESA"}, {"FPRB-", "PREBENJAMIN FEM."},
        {"F-S23", "ELITE FEM."}, {"FINFA", "INFANTIL FEM."}, {"ELITE", "ELITE"}, {"junio", "junio"}, {"", ""}};
    for (const auto& c : cases)
        EXPECT_EQ(nomCategoria(c.code), c.name);
}

}
