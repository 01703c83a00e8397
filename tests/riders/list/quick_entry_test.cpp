#include "common/series/series_record.h"
#include "common/stored_names.h"
#include "common/values/dates.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/texts.h"
#include "riders/changes/list_changes.h"
#include "riders/entry/entry_offer.h"
#include "riders/list/quick_entry.h"
#include "riders/texts.h"
#include "setup/texts.h"
#include "support/office.h"

#include <deque>
#include <thread>

namespace riders {

using racedata::Masters;
using racedata::Rider;
using Next = EntryStep::Next;

class QuickEntryTest : public test::Office {
protected:
    void SetUp() override
    {
        Office::SetUp();
        masters_ = std::make_shared<Masters>(installation());
        race_ = race(0);
    }

    /// A holder with licence, identity number and UCI code of his own.
    Rider& holder(const QString& cognom1, const QString& llicencia, int dorsal = 0)
    {
        Rider rider;
        rider.cognom1 = cognom1;
        rider.nom = "Pau";
        rider.llicencia = llicencia;
        rider.DNI = "D" + llicencia;
        rider.codiUCI = "ESP" + llicencia;
        rider.nTransponder = "X" + llicencia;
        rider.categoria = "ELITE";
        rider.club = "C.C. Mas";
        rider.dorsal = dorsal;
        return holders_.emplace_back(rider);
    }

    QuickEntry entry(const QString& table = racedata::principalMaster)
    {
        masters_->store([&](platform::Transaction& transaction) {
            for (Rider& rider : holders_)
                afegeixCorredor(transaction, table, rider);
        });
        QuickEntry made(race_, RiderTable(masters_, table, "Master"), RiderTable(masters_));
        made.setPart(common::CategorySet({"ELITE", "SUB23"}), {});
        return made;
    }

    /// Its folder.
    QString newSeries() const
    {
        const QString folder = platform::joined(installation().folders().challenge, "Copa");
        platform::makeFolder(folder);
        platform::copyFile(platform::joined(installation().folders().plantilles, files::seriesDatabase),
            platform::joined(folder, files::seriesDatabase));
        return folder;
    }

    /// "12 Vidal, 13 Roca"
    QString entered()
    {
        QStringList riders;
        for (const Rider& rider : ridersOf(*race_))
            riders.append(QString::number(rider.dorsal) + rider.copa + u' ' + rider.cognom1);
        return riders.join(", ");
    }

    std::deque<Rider> holders_;
    std::shared_ptr<Masters> masters_;
    std::shared_ptr<common::Race> race_;
};

TEST_F(QuickEntryTest, SomebodyIsFoundByBothSurnamesToo)
{
    holder("Agirre", "1").cognom2 = "Solé";
    holder("Agirre", "2").cognom2 = "Mas";
    holder("De la Torre", "3").cognom2 = "Mas";
    holder("Ibáñez", "4").cognom2 = "Peña";
    QuickEntry quick = entry();
    for (const auto& [typed, found] : {std::pair("Agirre", 2), {"agirre sol", 1}, {"de la torre m", 1},
             {"ibanez pena", 1}, {"De la Torre Mas, Pau", 1}, {"Agirre, Pau", 2}}) {
        const EntryStep step = quick.submit(EntryBy::corredor, typed);
        ASSERT_EQ(step.next, Next::pickRider) << typed;
        EXPECT_EQ(cercaCorredors(quick.master(), step.riders).size(), size_t(found)) << typed;
    }
    EXPECT_EQ(quick.submit(EntryBy::corredor, "agirre roca").next, Next::newRider);
}

TEST_F(QuickEntryTest, SurnamesAreFoundWithNForNyeAndThoseSpeltAsTypedFirst)
{
    holder("Munoz", "1");
    holder("Muñoz", "2");
    holder("Penalva", "3");
    QuickEntry quick = entry();
    for (const auto& [typed, found] :
        {std::pair("muñoz", "Muñoz Munoz"), {"munoz", "Munoz Muñoz"}, {"peñalva", "Penalva"}}) {
        QStringList surnames;
        for (const FoundRider& each : cercaCorredors(quick.master(), quick.submit(EntryBy::corredor, typed).riders))
            surnames.append(each.cognom1);
        EXPECT_EQ(surnames.join(u' '), found) << typed;
    }
}

TEST_F(QuickEntryTest, EveryNumberOfAHolderEntersHim)
{
    holder("Vidal", "101", 12);
    QuickEntry entry = this->entry();
    for (const char* typed : {"12", "101", "D101", "d101", "ESP101", "X101", "%101?"}) {
        SCOPED_TRACE(typed);
        const EntryStep step = entry.submit(EntryBy::corredor, typed);
        EXPECT_EQ(step.next, Next::nothing);
        EXPECT_FALSE(step.asksForBib);
        EXPECT_EQ(entered(), "12 Vidal");
        race_->store({}, [](platform::Transaction& transaction) { transaction.run("DELETE FROM master"); });
    }
}

TEST_F(QuickEntryTest, ALateEntryWhoseStartNobodyKnowsIsNamed)
{
    holder("Vidal", "101").categoria = "SUB23";
    race_ = race(4);
    race_->store(common::Change::riders, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET categoria=CASE WHEN id<3 THEN 'ELITE' ELSE 'SUB21' END,"
                        "difTemps=CASE WHEN id<3 THEN '0:05:00' ELSE '0:10:00' END");
    });
    QuickEntry entry = this->entry();
    const EntryStep step = entry.submit(EntryBy::corredor, "101");
    EXPECT_TRUE(step.asksForBib);
    ASSERT_EQ(step.findings.size(), 1u);
    EXPECT_EQ(step.findings.front().message, text::startOfCategoryUnknown.with("Vidal, Pau"));
}

TEST_F(QuickEntryTest, WhoIsTooOldForHisCategoryInTheSeasonOfTheRaceIsNamed)
{
    holder("Vidal", "101", 12).codiUCI = "ESP20080505"; // 18 on the day, 19 in the season
    holder("Roca", "102", 13).codiUCI = "ESP20090505";
    holder("Font", "103", 14).codiUCI = "10019801234"; // which is no birth year
    for (Rider& rider : holders_)
        rider.categoria = "JUNIO";
    race_->changeRecord([](common::RegistreCursa& record) {
        record.categoriaCursa = "CICLOCROSS";
        record.dataCursa = "18/10/26";
    });
    race_->store({}, [](platform::Transaction& transaction) {
        transaction.run("INSERT INTO categorias(categoria,Edad_Inicial,Edad_Final) VALUES('JUNIO',17,18)");
    });
    QuickEntry entry = this->entry();
    entry.setPart({}, {});
    const auto findings = entry.submit(EntryBy::corredor, "12").findings;
    ASSERT_EQ(findings.size(), 1u);
    EXPECT_EQ(findings.front().message, "Vidal, Pau: " + text::categoryOutgrown.with("JUNIO"));
    for (const char* bib : {"13", "14"})
        EXPECT_TRUE(entry.submit(EntryBy::corredor, bib).findings.empty()) << bib;
}

TEST_F(QuickEntryTest, TheMasterOfASeriesHasTheSeasonOfItsRaces)
{
    race_->changeRecord([](common::RegistreCursa& record) {
        record.categoriaCursa = "CICLOCROSS";
        record.dataCursa = common::storedDate(QDate::currentDate());
    });
    const QString folder = newSeries();
    common::changeSeriesRecord(
        folder, [](common::RegistreChallenge& settings) { settings.categoriaChallenge = "CICLOCROSS"; });
    const RiderTable master(racedata::masterOfSeries(folder), masters_);
    EXPECT_EQ(EntryOffer::of(master, installation()).season, race_->record().season());
}

TEST_F(QuickEntryTest, OfTwoWithOneBibTheOneComesWhoCanRideHereAndIfBothCanTheOperatorPicks)
{
    holder("Junior", "102", 12).categoria = "JUNIO";
    holder("Vidal", "101", 12);
    holder("Roca", "103", 13);
    holder("Font", "104", 13).categoria = "SUB23";
    race_->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    QuickEntry entry = this->entry();
    entry.setPart({}, {});
    entry.submit(EntryBy::corredor, "12");
    EXPECT_EQ(entered(), "12 Vidal");

    const EntryStep both = entry.submit(EntryBy::corredor, "13");
    ASSERT_EQ(both.next, Next::pickRider);
    const auto offered = cercaCorredors(entry.master(), both.riders);
    ASSERT_EQ(offered.size(), 2u);
    entry.picked(racedata::findRider(entry.master().database(), entry.master().name(), offered.front().id));
    EXPECT_EQ(entered(), "12 Vidal, 13 Font");
    EXPECT_EQ(entry.submit(EntryBy::corredor, "13").next, Next::pickRider) << "the one of the other race may have come";
}

TEST_F(QuickEntryTest, WhoeverIsEnteredWithABibIsFoundByItThoughTheMasterHasItTwice)
{
    holder("Antic", "101", 12); // of last year
    holder("Vidal", "102", 12);
    QuickEntry entry = this->entry();
    ASSERT_EQ(entry.submit(EntryBy::corredor, "12").next, Next::pickRider);
    entry.picked(
        racedata::findRider(entry.master().database(), entry.master().name(), racedata::Field::llicencia, "102"));
    const EntryStep again = entry.submit(EntryBy::corredor, "12");
    EXPECT_EQ(again.next, Next::nothing);
    EXPECT_TRUE(again.isThere);
    EXPECT_EQ(entered(), "12 Vidal");
}

TEST_F(QuickEntryTest, WhoeverIsFoundNowhereIsANewRider)
{
    holder("Vidal", "101", 12);
    holder("Junior", "102", 13).categoria = "JUNIO";
    QuickEntry entry = this->entry();
    const struct {
        const char* typed;
        int dorsal;
    } cases[] = {{"57", 57}, {"12B4567", 0}, {"1E3", 0}, {"10000", 0}, {"", 0}, {"Ningú", 0}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.typed);
        const EntryStep step = entry.submit(EntryBy::corredor, c.typed);
        EXPECT_EQ(step.next, Next::newRider);
        EXPECT_EQ(step.dorsal, c.dorsal);
        EXPECT_EQ(step.sought, c.typed);
        EXPECT_TRUE(step.findings.empty());
    }
    EXPECT_EQ(entered(), "");
}

TEST_F(QuickEntryTest, WhoIsInTheMasterWithACategoryThatDoesNotRideIsNamedAndSoIsWhereThatIsChosen)
{
    holder("Junior", "102", 13).categoria = "JUNIO";
    race_->changeRecord([](common::RegistreCursa& record) { record.categoriaCursa = "ELITES_SUB23"; });
    race_->store({}, [](platform::Transaction& transaction) {
        transaction.run("INSERT INTO categorias(categoria,ELITES_SUB23) VALUES('ELITE','*'),('JUNIO','')");
    });
    QuickEntry entry = this->entry();
    const QString notRiding = text::holderOfAnotherCategory.with("Junior, Pau", "JUNIO");
    const QString chosenThere = text::admittedAreChosenThere.with(text::raceSettings, text::categoriesQueParticiparan);
    const auto expectSaid = [&](const QString& said) {
        for (const auto& [typed, dorsal] : {std::pair{"13", 13}, {"D102", 0}, {"junior", 0}}) {
            SCOPED_TRACE(typed);
            const EntryStep step = entry.submit(EntryBy::corredor, typed);
            EXPECT_EQ(step.next, Next::newRider);
            EXPECT_EQ(step.dorsal, dorsal);
            ASSERT_EQ(step.findings.size(), 1u);
            EXPECT_EQ(step.findings.front().message, said);
        }
    };
    expectSaid(notRiding + u' ' + chosenThere);
    race_->store(
        {}, [](platform::Transaction& transaction) { transaction.run("UPDATE categorias SET ELITES_SUB23='*'"); });
    entry.setPart(common::CategorySet({"ELITE"}), {});
    expectSaid(notRiding); // it rides in another part of the event
    EXPECT_EQ(entered(), "");
}

TEST_F(QuickEntryTest, ThePrincipalMasterHasWhomTheRacesOwnMasterLacks)
{
    holder("Vidal", "101", 12);
    entry();
    holders_.clear();
    holder("Roca", "201", 20);
    QuickEntry entry = this->entry("MasterVasco");

    EXPECT_EQ(entry.submit(EntryBy::corredor, "101").next, Next::nothing);
    const EntryStep step = entry.submit(EntryBy::corredor, "vid");
    EXPECT_EQ(step.next, Next::pickRider);
    EXPECT_TRUE(step.inGeneral);
    EXPECT_FALSE(entry.submit(EntryBy::corredor, "roc").inGeneral);
    // Left without a choice.
    EXPECT_EQ(entry.picked({}).next, Next::newRider);

    // A race that works with the principal master alone is told where the other one stands.
    holders_.clear();
    EXPECT_TRUE(this->entry().submit(EntryBy::corredor, "D201").findings.at(0).message.contains("Vasca"));
}

TEST_F(QuickEntryTest, ARepeatedLicenceLeadsToItsRiderAndAnIdentityNumberIsRefused)
{
    holder("Vidal", "101");
    holder("Bessó", "102").DNI = "D101";
    QuickEntry entry = this->entry();
    entry.submit(EntryBy::corredor, "101");
    const int vidal = ridersOf(*race_).front().id;

    const EntryStep again = entry.submit(EntryBy::corredor, "101");
    EXPECT_EQ(again.rider, vidal);
    EXPECT_TRUE(again.isThere);
    const EntryStep twin = entry.submit(EntryBy::corredor, "102");
    EXPECT_EQ(twin.rider, vidal);
    EXPECT_FALSE(twin.isThere);
    EXPECT_EQ(twin.findings.size(), 1u);
    EXPECT_EQ(entered(), "0 Vidal");
}

TEST_F(QuickEntryTest, WhoeverWasEnteredByHandIsNotEnteredAgain)
{
    Rider byHand = holder("Vidal", "10012345678", 12);
    holders_.clear();
    race_->store({}, [&](platform::Transaction& transaction) { afegeixCorredor(transaction, "master", byHand); });
    // Later the federation's file brings him, with his numbers the other way round.
    holder("Vidal", "D10012345678").DNI = "39123456";
    QuickEntry entry = this->entry();
    for (const char* typed : {"10012345678", "ESP100123456", "X10012345678", "100 123 456 78", "12", "39123456"}) {
        SCOPED_TRACE(typed);
        const EntryStep step = entry.submit(EntryBy::corredor, typed);
        EXPECT_EQ(step.next, Next::nothing);
        EXPECT_EQ(step.rider, byHand.id);
        EXPECT_EQ(step.findings.size(), 1u);
    }
    EXPECT_EQ(entered(), "12 Vidal");
}

TEST_F(QuickEntryTest, AnIdentityNumberFindsItsRiderHoweverItIsWritten)
{
    const struct {
        const char* entered; ///< in the race already; none: nobody
        const char* holder; ///< in the master; none: nobody
        const char* typed;
        Next next;
    } cases[] = {
        {"30000137", "", "30000137H", Next::nothing},
        {"30000137H", "", "30000137", Next::nothing},
        {"30000137", "30000137H", "30000137H", Next::nothing},
        {"", "30000137H", "30000137", Next::nothing},
        {"", "30000137", "30000137H", Next::nothing},
        {"30000137H", "", "30000137P", Next::newRider},
        {"30000137H", "30000137H", "3000013", Next::newRider},
        {"", "300001375", "30000137", Next::newRider},
        {"", "12345A", "12345", Next::newRider}, // as teams number their riders
        {"46.111.333-K", "", "46111333K", Next::nothing},
        {"46.111.333", "", "46111333K", Next::nothing},
        {"X-7111223", "", "X7111223B", Next::nothing},
        {"", "5 111 333 K", "5111333", Next::nothing},
        {"46.111.333-K", "", "46111333P", Next::newRider},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(QString("%1 %2 %3").arg(c.entered, c.holder, c.typed).toStdString());
        race_->store({}, [&](platform::Transaction& transaction) { transaction.run("DELETE FROM master"); });
        masters_->store([](platform::Transaction& transaction) { transaction.run("DELETE FROM master"); });
        holders_.clear();
        if (*c.entered) {
            Rider there = holder("Vidal", c.entered);
            there.DNI = c.entered;
            race_->store(
                {}, [&](platform::Transaction& transaction) { afegeixCorredor(transaction, "master", there); });
            holders_.clear();
        }
        if (*c.holder)
            holder("Vidal", "10012345678").DNI = c.holder;
        EXPECT_EQ(entry().submit(EntryBy::corredor, c.typed).next, c.next);
        EXPECT_EQ(ridersOf(*race_).size(), *c.entered || c.next == Next::nothing ? 1u : 0u);
    }
}

TEST_F(QuickEntryTest, WhoeverHasNoFreeBibIsAskedAndKeepsNoneFromOtherTables)
{
    holder("Vidal", "101", 12);
    holder("Roca", "102", 12);
    holder("Puig", "103", 0);
    holder("Mas", "104", 3);
    QuickEntry entry = this->entry();
    EXPECT_FALSE(entry.submit(EntryBy::corredor, "101").asksForBib);
    EXPECT_TRUE(entry.submit(EntryBy::corredor, "102").asksForBib);
    EXPECT_TRUE(entry.submit(EntryBy::corredor, "103").asksForBib);
    entry.setBibSource(BibSource::organiser);
    EXPECT_TRUE(entry.submit(EntryBy::corredor, "104").asksForBib);
    EXPECT_EQ(entered(), "12 Vidal, 0 Roca, 0 Puig, 0 Mas");
    race_->store({}, [](platform::Transaction& t) { t.run("UPDATE master SET dorsal=15 WHERE llicencia='104'"); });
    // The bib is taken, and no master has it.
    const EntryStep step = entry.submit(EntryBy::corredor, "15");
    EXPECT_EQ(step.next, Next::nothing);
    EXPECT_EQ(step.findings.size(), 1u);
}

TEST_F(QuickEntryTest, NobodyIsOfferedWhatRidersOfASeriesBringAlongUnlessTheOrganiserGivesTheBibs)
{
    const RiderTable master(racedata::masterOfSeries(newSeries()), masters_);
    platform::Database series(master.database().path());
    platform::Transaction transaction(series);
    for (const int bib : {1, 2, 4})
        afegeixCorredor(transaction, master.name(), holder("Vidal", QString::number(100 + bib), bib));
    holder("Font", "201", 3).categoria = "CADET"; // who does not ride here
    afegeixCorredor(transaction, master.name(), holders_.back());
    transaction.commit();
    race_ = race(1);
    race_->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    QuickEntry entry(race_, master, RiderTable(masters_));
    RiderList list(race_, racedata::masterOf(*race_));
    for (const auto& [source, free] : {std::pair(BibSource::master, 3), {BibSource::organiser, 2}}) {
        entry.setBibSource(source);
        list.expectBibsOf(entry.bringBibs());
        EXPECT_EQ(list.nextBib(), free);
        EXPECT_EQ(cambiaDorsal(list, Rider(), "1").instead, free);
    }
}

TEST_F(QuickEntryTest, RidersOfASeriesKeepTheirBibsWhereEachRaceHasItsOwnThoughTheWholeEventIsInView)
{
    const RiderTable master(racedata::masterOfSeries(newSeries()), masters_);
    platform::Database series(master.database().path());
    const auto enter = [&](int licence, int bib, const char* categoria) {
        platform::Transaction transaction(series);
        holder("Vidal", QString::number(licence), bib).categoria = categoria;
        afegeixCorredor(transaction, master.name(), holders_.back());
        transaction.commit();
    };
    for (const int bib : {1, 2}) {
        enter(100 + bib, bib, "ELITE");
        enter(200 + bib, bib, "SUB23");
    }
    race_->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    QuickEntry entry(race_, master, RiderTable(masters_));
    entry.setPart(common::CategorySet({"ELITE", "SUB23"}), {});
    for (const char* licence : {"101", "201", "202"})
        EXPECT_FALSE(entry.submit(EntryBy::corredor, licence).asksForBib) << licence;
    EXPECT_EQ(entered(), "1 Vidal, 1 Vidal, 2 Vidal");

    enter(203, 2, "SUB23"); // as somebody else in his race
    EXPECT_EQ(entry.submit(EntryBy::corredor, "203").takenBib, 2);
}

TEST_F(QuickEntryTest, ABibOfAnotherRaceIsProposedToANewRiderAndLeadsToWhoeverWearsItThere)
{
    const struct {
        const char* event;
        const char* before;
    } cases[] = {
        {"numbered throughout", ""},
        {"bibs of its own", "UPDATE master SET dorsal=1 WHERE id=2"},
        {"none yet in this race", "UPDATE master SET dorsal=0 WHERE id=2"},
    };
    for (const auto& [event, before] : cases) {
        SCOPED_TRACE(event);
        race_ = race(4, event);
        race_->changeRecord([&](common::RegistreCursa& record) {
            test::splitInTwo(record, "'ELITE','SUB21')", "'SUB23')");
            record.categoriaCursa = installation().word(common::RaceCategory::escoles);
        });
        race_->store({}, [&](platform::Transaction& transaction) {
            if (*before)
                transaction.run(before);
        });
        QuickEntry entry = this->entry();
        entry.setPart(common::CategorySet({"SUB23"}), {});
        const EntryStep step = entry.submit(EntryBy::corredor, "3");
        EXPECT_EQ(step.next, Next::newRider);
        EXPECT_EQ(step.rider, 3);
        EXPECT_EQ(step.dorsal, 3);
    }
}

TEST_F(QuickEntryTest, TwoComputersAtTheDeskEnterNobodyTwice)
{
    holder("Vidal", "101");
    QuickEntry entry = this->entry();
    // He is not there yet when he is looked for, and is once nobody else can store anything.
    const platform::CheckedChanges secondDesk(race_->database(), [&] {
        race_->database().each(
            "INSERT INTO master (id,dorsal,cognom1,llicencia) VALUES (7,12,'Vidal','101')", {}, [](const auto&) {});
    });
    const EntryStep step = entry.submit(EntryBy::corredor, "101");
    EXPECT_EQ(entered(), "12 Vidal");
    EXPECT_TRUE(step.isThere);
    EXPECT_EQ(step.rider, 7);
}

TEST_F(QuickEntryTest, TwoComputersAtTheDeskGiveNoBibTwice)
{
    constexpr int ofEach = 10;
    for (int i = 0; i < ofEach; ++i)
        holder("Vidal", QString::number(101 + i));
    QuickEntry entry = this->entry();
    std::thread secondDesk([path = race_->database().path()] {
        platform::Database database(path);
        for (int i = 0; i < ofEach; ++i) {
            platform::Transaction transaction(database);
            Rider rider;
            rider.categoria = "ELITE";
            rider.dorsal = racedata::nextPlace(transaction, "master", {}).dorsal;
            afegeixCorredor(transaction, "master", rider);
            transaction.commit();
        }
    });
    const RiderList list(race_, racedata::masterOf(*race_));
    for (int i = 0; i < ofEach; ++i) {
        const int rider = entry.submit(EntryBy::corredor, QString::number(101 + i)).rider;
        for (std::optional<int> bib = 1; bib;)
            bib = cambiaDorsal(list, list.stored(rider), QString::number(*bib)).instead;
    }
    secondDesk.join();
    EXPECT_EQ(race_->database().number("SELECT count(DISTINCT dorsal) FROM master"), 2 * ofEach);
}

TEST_F(QuickEntryTest, RelayTeamsFillUpLegByLeg)
{
    race_->changeRecord(
        [&](common::RegistreCursa& record) { record.modalitat = installation().word(common::RaceType::skySpeed); });
    for (const char* licence : {"1001", "1002", "1003", "1004"})
        holder("R", licence, 50);
    QuickEntry entry = this->entry();
    for (const char* licence : {"D1001", "D1002", "D1003", "D1004"})
        EXPECT_TRUE(entry.submit(EntryBy::corredor, licence).asksForBib);
    EXPECT_EQ(entered(), "1a R, 1b R, 1c R, 2a R");
}

TEST_F(QuickEntryTest, AClubEntersItsRidersOneAfterTheOther)
{
    race_->changeRecord([](common::RegistreCursa& record) { record.maximCorredorsEquip = 1; });
    const Rider vidal = holder("Vidal", "101", 12);
    const Rider roca = holder("Roca", "102", 13);
    QuickEntry entry = this->entry();
    const EntryStep clubs = entry.submit(EntryBy::club, "mas");
    EXPECT_EQ(clubs.next, Next::pickClub);
    EXPECT_EQ(entry.pickedClub(FoundClub{"C.C. Mas", {}, 2}).riders.text, "C.C. Mas");
    EXPECT_EQ(entry.picked(vidal).next, Next::pickRider);
    EXPECT_EQ(entry.picked(vidal).next, Next::pickRider); // is there already
    EXPECT_EQ(entry.picked(vidal).riders.last, vidal.id);
    const EntryStep second = entry.picked(roca, true);
    EXPECT_TRUE(second.inGeneral); // where he came from
    EXPECT_EQ(second.findings.size(), 1u); // too many of one club
    const EntryStep end = entry.picked({});
    EXPECT_EQ(end.next, Next::nothing);
    EXPECT_EQ(end.rider, second.rider);
    EXPECT_EQ(end.findings.size(), 1u) << "the warning outlasts the picker";
    EXPECT_TRUE(entry.pickedClub(FoundClub{"C.C. Mas", {}, 2, true}).inGeneral);
    EXPECT_EQ(entered(), "12 Vidal, 13 Roca");
    EXPECT_EQ(entry.enterClub(EntryBy::club, {}).next, Next::nothing); // not everybody without a club
}

TEST_F(QuickEntryTest, ANumberEntersItsRiderThoughClubsAreSought)
{
    holder("Vidal", "101", 12);
    holder("Roca", "40000102", 13);
    QuickEntry entry = this->entry();
    for (const auto& [by, typed] : {std::pair(EntryBy::club, "12"), {EntryBy::publicitat, "40000102"}})
        EXPECT_EQ(entry.submit(by, typed).next, Next::nothing) << "no list of clubs";
    EXPECT_EQ(entered(), "12 Vidal, 13 Roca");
}

TEST_F(QuickEntryTest, OfSeveralWithOneUciCodeTheOperatorPicksAlsoWhenOneIsEntered)
{
    for (const char* licence : {"101", "102"})
        holder("Vidal", licence, QString(licence).toInt()).codiUCI = "ESP19790128";
    holder("Junior", "103").codiUCI = "ESP19790128";
    holders_.back().categoria = "JUNIO";
    QuickEntry entry = this->entry();
    for (const char* licence : {"101", "102"}) {
        const EntryStep step = entry.submit(EntryBy::corredor, "esp19790128");
        ASSERT_EQ(step.next, Next::pickRider);
        EXPECT_EQ(cercaCorredors(entry.master(), step.riders).size(), 2u);
        entry.picked(
            racedata::findRider(entry.master().database(), entry.master().name(), racedata::Field::llicencia, licence));
    }
    EXPECT_EQ(entered(), "101 Vidal, 102 Vidal");
}

TEST_F(QuickEntryTest, ASanctionIsToldAndTheRiderStays)
{
    holder("Vidal", "101", 12).hora = QDate::currentDate().addDays(1).toString("dd/MM/yyyy");
    holder("Roca", "102", 13).hora = QDate::currentDate().addDays(-1).toString("dd/MM/yyyy");
    QuickEntry entry = this->entry();
    EXPECT_EQ(entry.submit(EntryBy::corredor, "101").findings.size(), 1u);
    EXPECT_TRUE(entry.submit(EntryBy::corredor, "102").findings.empty());
    EXPECT_EQ(entered(), "12 Vidal, 13 Roca");
}

}
