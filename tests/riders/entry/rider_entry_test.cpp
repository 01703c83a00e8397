#include "riders/entry/rider_entry.h"

#include "common/values/dates.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/entries/find_rider.h"
#include "racedata/entries/identities.h"
#include "racedata/entries/registration.h"
#include "racedata/entries/transponders.h"
#include "racedata/laps/lap_setup.h"
#include "racedata/ranking/sprint_file.h"
#include "racedata/texts.h"
#include "riders/entry/category_choice.h"
#include "riders/texts.h"
#include "support/office.h"

namespace riders {

using racedata::Masters;

/// A race of three riders, and a master in which more are known.
class RiderEntryTest : public test::Office {
protected:
    void SetUp() override
    {
        Office::SetUp();
        race_ = race(3);
        masters_ = std::make_shared<Masters>(installation());
    }

    Rider holder(const QString& licence, const QString& DNI, const QString& table = "master", int dorsal = 0)
    {
        Rider rider = test::someRiders(1).front();
        rider.dorsal = dorsal;
        rider.nom = "Pau";
        rider.cognom1 = "Güell";
        rider.llicencia = licence;
        rider.DNI = DNI;
        rider.codiUCI = "ESP" + DNI;
        masters_->store([&](platform::Transaction& transaction) { afegeixCorredor(transaction, table, rider); });
        return rider;
    }

    RiderEntry entry(const EntryRequest& request)
    {
        RiderEntry entry(RiderTable(race_), installation());
        entry.begin(request);
        return entry;
    }

    /// A new rider with all that is required.
    RiderEntry newRider(int dorsal, const QString& number)
    {
        RiderEntry made = entry({0, dorsal});
        made.typed.nom = "Jan";
        made.typed.llicencia = made.typed.DNI = made.typed.codiUCI = number;
        made.typed.categoria = "ELITE";
        made.typed.club = "C.C. O'Brien";
        return made;
    }

    /// The columns that the operator is told about when the rider is stored.
    static QString warnedOf(const RiderEntry& entry)
    {
        QStringList columns;
        for (const EntryProblem& warning : entry.warnings())
            columns.append(warning.column);
        return columns.join(',');
    }

    int id(int row) const { return ridersOf(*race_)[size_t(row)].id; }
    Rider stored(int id) const { return *racedata::findRider(race_->database(), "master", id); }

    std::shared_ptr<common::Race> race_;
    std::shared_ptr<Masters> masters_;
};

TEST_F(RiderEntryTest, EverythingThatTheFormEditsIsStoredWithANewRider)
{
    RiderEntry entry = newRider(9, "100");
    entry.typed.difTemps = "0:01:30";
    entry.typed.idOCI = 70000;
    entry.typed.nCurtTransponder = 40000;
    entry.typed.codiPagament = "P-7";
    entry.typed.preinscrito = "X";
    setDNS(entry.typed, true, entry.stored());
    ASSERT_FALSE(entry.refusal());
    entry.store();

    const Rider rider = stored(entry.stored().id);
    EXPECT_EQ(rider.difTemps, "0:01:30");
    EXPECT_EQ(rider.idOCI, 70000);
    EXPECT_EQ(rider.nCurtTransponder, 40000);
    EXPECT_EQ(rider.codiPagament, "P-7");
    EXPECT_EQ(rider.preinscrito, "X");
    EXPECT_EQ(rider.IRM + letterOf(rider.retirat), "DNSR");
    EXPECT_EQ(rider.club, "C.C. O´Brien");
    EXPECT_EQ(rider.publicitat, rider.club);
    EXPECT_EQ(rider.abrClub, "C.C");
    EXPECT_EQ(rider.sexe, "M");

    setDNS(entry.typed, false, entry.stored());
    entry.typed.llicencia = entry.typed.DNI = "101";
    entry.store();
    EXPECT_EQ(ridersOf(*race_).size(), 4u) << "a second save changes the row of the first";
    EXPECT_EQ(stored(rider.id).IRM + letterOf(stored(rider.id).retirat), "A");
}

TEST_F(RiderEntryTest, WhoIsForgottenUntilOthersHaveGainedALapHasNotGainedItInAPointsRace)
{
    const struct {
        common::RaceCategory category;
        common::RaceType type;
        int lapsLost;
    } cases[] = {
        {common::RaceCategory::elitesSub23, common::RaceType::sprintsPerPunts, 1},
        {common::RaceCategory::elitesSub23, common::RaceType::linea, 0},
        {common::RaceCategory::escoles, common::RaceType::sprintsPerPunts, 0}, // its races are still to be set up
    };
    for (int dorsal = 20; const auto& [category, type, lapsLost] : cases) {
        race_->changeRecord([&](common::RegistreCursa& record) {
            record.categoriaCursa = installation().word(category);
            record.modalitat = installation().word(type);
        });
        race_->store({}, [](platform::Transaction& transaction) {
            transaction.run("UPDATE master SET voltes=1,voltesP=1 WHERE dorsal<>1");
        });
        RiderEntry entry = newRider(dorsal, QString::number(dorsal));
        ++dorsal;
        entry.store();
        const Rider rider = ridersOf(*race_).back();
        EXPECT_EQ(std::pair(rider.voltes, rider.voltesP), std::pair(lapsLost, lapsLost));
    }
}

TEST_F(RiderEntryTest, WhoIsTakenForAbsentByMistakeHasThePointsOfHisSprintsAgain)
{
    race_->changeRecord([this](common::RegistreCursa& record) {
        record.modalitat = installation().word(common::RaceType::sprintsPerPunts);
    });
    platform::writeLines(platform::joined(installation().folders().punts, "Sprints per punts.pts"), {"1", "5"});
    racedata::gravaEsprints(race_->file(racedata::sprintFileOf(0)), {{racedata::Sprint{2}}, 1});
    for (const auto& [isAbsent, points] : {std::pair{true, 0}, {false, 5}}) {
        RiderEntry entry = this->entry({id(1)});
        setDNS(entry.typed, isAbsent, entry.stored());
        entry.store();
        EXPECT_EQ(ridersOf(*race_)[1].puntos, points);
    }
}

TEST_F(RiderEntryTest, WhoWasAbsentAndHasComeAfterAllStaysAtTheFinish)
{
    race_->store(common::Change::finishes, [&](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET retirat='',IRM='DNS',arribada=1,temps='00:31:00' WHERE id=3");
    });
    RiderEntry entry = this->entry({id(2)});
    EXPECT_FALSE(entry.typed.didNotStart());
    setDNS(entry.typed, false, entry.stored());
    EXPECT_EQ(entry.typed.retirat, racedata::Status::arrived);
    setDNS(entry.typed, true, entry.stored());
    setDNS(entry.typed, false, entry.stored());
    EXPECT_EQ(entry.typed.retirat, racedata::Status::arrived);
}

TEST_F(RiderEntryTest, WhoIsTakenForAbsentAfterHisFinishHasItAgainWithHisPlaceAmongThoseWithHisTime)
{
    race_ = race(5);
    const auto run = [&](const QString& statement) {
        race_->store(common::Change::finishes, [&](platform::Transaction& transaction) { transaction.run(statement); });
    };
    // Bib 3 crossed together with 2, ahead of 4.
    const QString asBefore = "1 00:30:00, 2* 00:31:00, 2* 00:31:00, 4 00:31:00, 5 00:32:00";
    const QString deleted = "1 00:30:00, 2 00:31:00, A0 , 3 00:31:00, 4 00:32:00";
    const struct {
        const char* what;
        common::RaceType type;
        QStringList meanwhile;
        QString expected;
    } cases[] = {
        {"at once", common::RaceType::linea, {}, asBefore},
        {"others have moved up, and were classified", common::RaceType::linea,
            {"UPDATE master SET arribada=arribada-1 WHERE id>3", "UPDATE master SET exequoArr='' WHERE id=2",
                "UPDATE master SET tempsTotal='',puntometro=0 WHERE id=3"},
            asBefore},
        {"his finish was deleted", common::RaceType::linea,
            {"UPDATE master SET arribada=arribada-1 WHERE id>3", "UPDATE master SET exequoArr='' WHERE id=2",
                "UPDATE master SET arribada=0,exequoArr='',temps='',tempsTotal='' WHERE id=3"},
            deleted},
        {"a time trial was classified", common::RaceType::contrarrellotgeIndividual,
            {"UPDATE master SET tempsTotal='' WHERE id=3"}, asBefore},
        {"a start of a time trial was put right", common::RaceType::contrarrellotgeIndividual,
            {"UPDATE master SET temps='00:30:30',tempsTotal='' WHERE id=3"},
            "1 00:30:00, 2* 00:31:00, 2* 00:30:30, 4 00:31:00, 5 00:32:00"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        race_->changeRecord([&](common::RegistreCursa& record) { record.modalitat = installation().word(c.type); });
        run("UPDATE master SET retirat='',IRM='',arribada=id,exequoArr='',orden2=0,temps='00:31:00'");
        run("UPDATE master SET arribada=2,exequoArr='*',orden2=id-2 WHERE id IN (2,3)");
        run("UPDATE master SET temps='00:30:00' WHERE id=1");
        run("UPDATE master SET temps='00:32:00' WHERE id=5");
        run("UPDATE master SET tempsTotal=temps");
        for (const bool isAbsent : {true, false}) {
            RiderEntry entry = this->entry({id(2)});
            setDNS(entry.typed, isAbsent, entry.stored());
            entry.store();
            for (const QString& statement : isAbsent ? c.meanwhile : QStringList())
                run(statement);
        }
        QStringList finishes;
        for (const Rider& rider : ridersOf(*race_)) {
            finishes << letterOf(rider.retirat) + QString::number(rider.arribada) + rider.exequoArr + ' ' + rider.temps;
            EXPECT_EQ(rider.tempsTotal, rider.temps);
        }
        EXPECT_EQ(finishes.join(", "), c.expected);
    }
}

TEST_F(RiderEntryTest, WhoIsTakenForAbsentHasHisFinishAlsoWhereTheRaceWasDividedMeanwhile)
{
    const QString together = "'ELITE','SUB23','SUB21')";
    const struct {
        const char* what;
        QStringList whileAbsent, afterwards;
        QString expected;
    } cases[] = {
        {"it still is", {"'ELITE')", "'SUB23','SUB21')"}, {}, "1, 4, 2, 3, 5"},
        {"it is one race again", {"'ELITE')", "'SUB23','SUB21')"}, {together}, "1, 2, 3, 4, 5"},
        {"it was another one's", {"'CADET')"}, {together}, "1, 2, 3, 4, 5"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        race_ = race(5);
        const auto divide = [&](const QStringList& races) {
            if (!races.isEmpty())
                racedata::changeRaces(*race_, [&](common::RegistreCursa& record) {
                    record.categoriesProva = races.size() == 1 ? races[0] : together;
                    record.numGrups = int(races.size());
                    for (size_t i = 0; i < record.grups.size(); ++i)
                        record.grups[i].categories = races.size() > 1 ? races.value(qsizetype(i)) : QString();
                });
        };
        race_->store(common::Change::finishes, [](platform::Transaction& transaction) {
            transaction.run("UPDATE master SET retirat='',arribada=id,temps='00:30:0'||id,tempsTotal='00:30:0'||id");
        });
        const auto mark = [&](bool isAbsent) {
            RiderEntry entry = this->entry({id(1)});
            setDNS(entry.typed, isAbsent, entry.stored());
            return entry.store();
        };
        mark(true);
        divide(c.whileAbsent);
        EXPECT_TRUE(mark(false).contains("2 Roca, Marc (00:30:02)"));
        divide(c.afterwards);
        QStringList order;
        const QString byRace = c.afterwards.isEmpty() ? "categoria<>'ELITE'," : "";
        for (const Rider& rider : ridersOf(*race_, "WHERE retirat='' ORDER BY " + byRace + "arribada"))
            order << QString::number(rider.dorsal);
        EXPECT_EQ(order.join(", "), c.expected);
    }
}

TEST_F(RiderEntryTest, WhoHadWithdrawnBeforeHeWasTakenForAbsentHasWithdrawnAgain)
{
    race_->store(common::Change::finishes, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET retirat='R',IRM='DSQ',temps='00:30:00' WHERE dorsal=2");
    });
    QString told;
    for (const bool isAbsent : {true, false}) {
        RiderEntry entry = this->entry({id(1)});
        setDNS(entry.typed, isAbsent, entry.stored());
        told = entry.store();
    }
    EXPECT_EQ(stored(id(1)).IRM + letterOf(stored(id(1)).retirat), "DSQR");
    EXPECT_EQ(told, text::hadWithdrawnBefore.with(2));
}

TEST_F(RiderEntryTest, WhoIsTakenForAbsentAfterTheFirstRunOfADownhillHasItAgainAndStartsInTheSecond)
{
    race_->changeRecord([this](common::RegistreCursa& record) {
        record.categoriaCursa = installation().word(common::RaceCategory::descens);
    });
    race_->store({}, [](platform::Transaction& t) { t.run("UPDATE master SET retirat='',tempsTotal='00:03:10'"); });
    for (const bool isAbsent : {true, false}) {
        RiderEntry entry = this->entry({id(1)});
        setDNS(entry.typed, isAbsent, entry.stored());
        entry.store();
        if (isAbsent)
            race_->store({}, [](platform::Transaction& t) { t.run("UPDATE master SET orden2=7 WHERE retirat=''"); });
    }
    const Rider rider = ridersOf(*race_)[1];
    EXPECT_EQ(rider.retirat, racedata::Status::arrived);
    EXPECT_EQ(rider.orden2, 8);
}

TEST_F(RiderEntryTest, WhatIsChangedAndChangedBackIsNoChange)
{
    race_->store({}, [](platform::Transaction& t) { t.run("UPDATE master SET retirat='',abrClub='CCV'"); });
    RiderEntry entry = this->entry({id(0)});
    setDNS(entry.typed, true, entry.stored());
    setDNS(entry.typed, false, entry.stored());
    for (const QString& sponsor : {QString("Forn"), entry.stored().publicitat}) {
        entry.typed.publicitat = sponsor;
        entry.followSponsor();
    }
    EXPECT_FALSE(entry.isChanged());
}

TEST_F(RiderEntryTest, ANumberFromTheMasterWaitsInItsBox)
{
    RiderEntry edited = entry({.id = id(0), .DNI = "99008166X"});
    EXPECT_TRUE(edited.isTouched());
    EXPECT_NE(stored(id(0)).DNI, "99008166X");
    edited.store();
    EXPECT_EQ(stored(id(0)).DNI, "99008166X");
}

TEST_F(RiderEntryTest, ASponsorThatWasOnlyTheClubsNameFollowsAnotherClub)
{
    const struct {
        const char* sponsor;
        QStringList clubs; ///< as the box was left, one after the other
        const char* expected;
    } cases[] = {
        {"VALLVERD", {"SOLANA"}, "SOLANA SOL"},
        {"VALLVERD", {"", "SOLANA"}, "SOLANA SOL"},
        {"VALLVERD", {"SOLANA", "VALLVERD"}, "VALLVERD VVD"},
        {"Forn", {"SOLANA"}, "Forn VVD"},
        {"", {"SOLANA"}, " VVD"},
    };
    for (const auto& [sponsor, clubs, expected] : cases) {
        race_->store({}, [&](platform::Transaction& t) {
            t.run("UPDATE master SET club='VALLVERD',publicitat=?,abrClub='VVD'", {QString(sponsor)});
        });
        RiderEntry entry = this->entry({id(0)});
        for (const QString& club : clubs) {
            entry.typed.club = club;
            entry.followClub();
        }
        EXPECT_EQ(entry.typed.publicitat + u' ' + entry.typed.abrClub, expected);
    }
}

TEST_F(RiderEntryTest, AClubAndASponsorThatOthersHaveAreSpeltAsTheirs)
{
    race_->store({}, [](platform::Transaction& t) {
        t.run("UPDATE master SET club='C.C. Bonavista',publicitat='Bonavista-Gas',abrClub='Bon' WHERE dorsal>1");
        t.run("UPDATE master SET abrClub='' WHERE dorsal=2");
    });
    RiderEntry entry = this->entry({id(0)});
    entry.typed.club = "C.C. BONAVISTA";
    entry.typed.publicitat = "BONAVISTA-GAS";
    entry.typed.abrClub = "BON";
    entry.store();
    const Rider rider = stored(id(0));
    EXPECT_EQ(rider.club + u'/' + rider.publicitat + u'/' + rider.abrClub, "C.C. Bonavista/Bonavista-Gas/Bon");
    entry.typed.publicitat = "FORN";
    entry.store();
    EXPECT_EQ(stored(id(0)).publicitat, "FORN");
}

TEST_F(RiderEntryTest, TheSecondRiderWithoutNumbersBornOnOneDayIsAskedForOne)
{
    RiderEntry first = newRider(8, "");
    RiderEntry second = newRider(9, "");
    first.typed.codiUCI = second.typed.codiUCI = "ESP20100131";
    EXPECT_FALSE(first.completeIdentifiers());
    first.store();
    ASSERT_TRUE(second.completeIdentifiers());
    second.typed.llicencia = "9";
    EXPECT_FALSE(second.completeIdentifiers());
    EXPECT_FALSE(second.refusal());
}

TEST_F(RiderEntryTest, WhoeverLosesHisBibToAnotherComputerLosesTheNumbersMadeFromItToo)
{
    RiderEntry first = entry({0, 62}), second = entry({0, 62});
    for (RiderEntry* each : {&first, &second})
        each->fillForNow("ELITE");
    first.store();
    EXPECT_EQ(second.refusal()->column, "dorsal");
    EXPECT_FALSE(second.refusal());
    second.store();
    EXPECT_EQ(second.stored().codiUCI, "ESP-63");

    // Riders who are given other bibs in the list keep their numbers.
    race_->store({}, [](platform::Transaction& t) { t.run("UPDATE master SET dorsal=dorsal+100 WHERE dorsal>60"); });
    RiderEntry third = entry({0, 62});
    third.fillForNow("ELITE");
    EXPECT_FALSE(third.refusal());
    third.store();
    EXPECT_EQ(third.stored().dorsal, 62);
}

TEST_F(RiderEntryTest, ABirthDateIsADayOrAYear)
{
    RiderEntry entry = newRider(8, "8");
    for (const auto& [code, exists] : {std::pair("ESP20080131", true), {"ESP20080230", false}, {"ESP21/5/98", false},
             {"ESP20080000", true}, {"ESP20081301", false}, {"46000008", true}}) {
        entry.typed.codiUCI = code;
        EXPECT_EQ(!entry.refusal(), exists) << code;
    }
}

TEST_F(RiderEntryTest, AMasterOffersTheCategoriesInView)
{
    RiderEntry entry(RiderTable(masters_), installation());
    entry.begin({.categories = common::CategorySet({"F-ELI", "F-JUN"})});
    EXPECT_EQ(categoryByBirthYear(entry.offer().categories, "ESP20000101", 2026), "F-ELI");
}

TEST_F(RiderEntryTest, ANewRiderBeginsEmptyAfterAnyOther)
{
    RiderEntry entry = this->entry({id(0)});
    setDNS(entry.typed, true, entry.stored());
    entry.typed.preinscrito = "X";
    entry.typed.numCursa = 3;
    entry.begin({.dorsal = 7, .numCursa = 2});
    EXPECT_EQ(entry.typed.numCursa, 2) << "else he is missing from the race in view";
    EXPECT_EQ(entry.typed.dorsal, 7);
    EXPECT_EQ(entry.typed.retirat, racedata::Status::notArrived);
    EXPECT_EQ(entry.typed.IRM + entry.typed.preinscrito + entry.typed.nom, "");
}

TEST_F(RiderEntryTest, ATrackMeetingProposesNoBibAndTakesTheOneThatWasTyped)
{
    race_->changeRecord([this](common::RegistreCursa& record) {
        record.categoriaCursa = installation().word(common::RaceCategory::pista);
    });
    EXPECT_EQ(entry({.dorsal = 14, .isNextBib = true}).typed.dorsal, 0);
    EXPECT_EQ(entry({.dorsal = 14}).typed.dorsal, 14);
}

TEST_F(RiderEntryTest, WhatWasSoughtInVainComesAsNumberOrName)
{
    const struct {
        const char* sought;
        const char* placed; ///< licence, identity number, nation, UCI code, surname
    } cases[] = {{"38123456z", "/38123456Z///"}, {"12345678", "/12345678///"}, {"10012345678", "10012345678////"},
        {"fra19950131", "//FRA/FRA19950131/"}, {"57", "////"}, {"o'brien", "////O´BRIEN"}, {"", "////"}};
    for (const auto& c : cases) {
        const Rider rider = entry({0, 9, c.sought}).typed;
        EXPECT_EQ(
            QStringList({rider.llicencia, rider.DNI, rider.nacio, rider.codiUCI, rider.cognom1}).join(u'/'), c.placed);
    }
    race_->store(common::Change::riders, [](platform::Transaction& t) { t.run("UPDATE master SET DNI=''"); });
    EXPECT_EQ(entry({id(1), 0, "38123456Z"}).typed.DNI, stored(id(1)).DNI) << "only a new rider's";
}

TEST_F(RiderEntryTest, ARepeatedNumberIsRefusedAndMakesRoom)
{
    const Rider other = stored(id(1));
    RiderEntry entry = newRider(other.dorsal, "100");
    auto problem = entry.refusal();
    ASSERT_TRUE(problem);
    EXPECT_EQ(problem->column, "dorsal");
    EXPECT_EQ(entry.typed.dorsal, 4);

    entry.typed.llicencia = other.llicencia;
    problem = entry.refusal();
    ASSERT_TRUE(problem);
    EXPECT_EQ(problem->inscrit, other.id);
    EXPECT_EQ(entry.typed.llicencia, "");
    entry.markPreRegistered(other.id);
    EXPECT_EQ(stored(other.id).preinscrito, "X");

    entry.typed.llicencia = "100";
    entry.typed.DNI = other.DNI;
    EXPECT_EQ(entry.refusal()->column, "DNI");
    entry.typed.DNI = "100";
    entry.typed.nom = "  ";
    EXPECT_EQ(entry.refusal()->column, "nom");
    entry.typed.nom = "Jan";
    entry.typed.codiUCI = other.codiUCI;
    EXPECT_FALSE(entry.refusal());
    EXPECT_FALSE(entry.checkUCI()->refused);
}

TEST_F(RiderEntryTest, NobodyIsEnteredTwiceWhicheverBoxTakesHisNumber)
{
    race_->store(common::Change::riders, [](platform::Transaction& t) {
        t.run("UPDATE master SET llicencia='10012345678', DNI='38123456Z' WHERE dorsal=1");
        t.run("UPDATE master SET llicencia='10087654321', DNI='10087654321', copiaDNI='46000111K' WHERE dorsal=2");
        t.run("UPDATE master SET llicencia='12', DNI='13' WHERE dorsal=3");
    });
    const struct {
        const char* licence;
        const char* DNI;
        const char* refused;
    } cases[] = {{"DIA-0001", "10012345678", "DNI"}, {"38123456Z", "DIA-0001", "llicencia"},
        {"DIA-0001", "46000111k", "DNI"}, {"13", "12", ""}, {"DIA-0001", "DIA-0001", ""}};
    for (const auto& c : cases) {
        RiderEntry entry = newRider(9, c.licence);
        entry.typed.DNI = c.DNI;
        EXPECT_EQ(entry.refusal().value_or(EntryProblem()).column, c.refused) << c.licence << ' ' << c.DNI;
    }

    holder("10000000009", "10000000009");
    masters_->store([](platform::Transaction& t) { t.run("UPDATE master SET copiaDNI='38123456Z'"); });
    RiderEntry fromMaster = newRider(9, "10000000009");
    ASSERT_TRUE(fromMaster.takeByLicence());
    EXPECT_TRUE(fromMaster.refusal()) << "he was entered by hand, with the number on his identity card";
}

TEST_F(RiderEntryTest, WhomASecondComputerHasEnteredMeanwhileIsNotStoredAgain)
{
    RiderEntry here = newRider(9, "100"), there = newRider(10, "100");
    ASSERT_FALSE(here.refusal());
    there.store();
    EXPECT_THROW(here.store(), platform::Failure);
    EXPECT_EQ(here.typed.llicencia, "100");
    EXPECT_EQ(ridersOf(*race_).size(), 4u);
}

TEST_F(RiderEntryTest, WhatASecondComputerHasTypedMeanwhileIsWrittenOverOnlyByWhoeverKnowsOfIt)
{
    RiderEntry here = entry({id(0)}), there = entry({id(0)});
    there.typed.nom = "Martin";
    there.typed.dorsal = 22;
    there.typed.club = "C.C. VIC";
    ASSERT_FALSE(there.refusal());
    there.store();

    here.typed.nom = "Lluisa";
    here.typed.dorsal = 33;
    here.typed.mobil = "600";
    EXPECT_THROW(here.store(), platform::Failure) << "in the last moment too";
    const auto told = here.refusal();
    ASSERT_TRUE(told);
    for (const char* entry : {"Martin", "Lluisa", "22", "33"})
        EXPECT_TRUE(told->message.contains(entry)) << entry;
    EXPECT_EQ(here.typed.nom, "Martin");

    here.typed.nom = "Lluisa";
    ASSERT_FALSE(here.refusal());
    here.store();
    const Rider rider = stored(id(0));
    EXPECT_EQ(QStringList({rider.nom, QString::number(rider.dorsal), rider.mobil, rider.club}).join(u' '),
        "Lluisa 22 600 C.C. VIC");
}

TEST_F(RiderEntryTest, WhatAMasterBringsIsCheckedLikeWhatIsTyped)
{
    holder("500", "500", "master", 2);
    RiderEntry entry = newRider(9, "500");
    ASSERT_TRUE(entry.takeByLicence());
    EXPECT_EQ(entry.refusal()->column, "dorsal");

    holder(stored(id(0)).llicencia, "600", "master", 40);
    RiderEntry again = this->entry({0, 40});
    ASSERT_TRUE(again.takeByBib(RiderEntry::BibMaster::principal));
    EXPECT_EQ(again.refusal()->inscrit, id(0));
}

TEST_F(RiderEntryTest, AMasterGivesItsDataOnceAndLeavesTheLegAlone)
{
    holder("500", "600");
    RiderEntry entry = newRider(9, "500");
    entry.typed.copa = "c";
    ASSERT_TRUE(entry.takeByLicence());
    EXPECT_EQ(entry.typed.copa, "c");
    EXPECT_FALSE(entry.takeByLicence() || entry.takeByDNI()) << "that would undo what was corrected since";
}

TEST_F(RiderEntryTest, AnIdentityNumberFindsHimOutsideTheCategoriesOfTheList)
{
    holder("500", "600");
    RiderEntry entry = this->entry({.dorsal = 9, .sought = "", .categories = common::CategorySet({"JUNIO"})});
    entry.typed.DNI = "600";
    ASSERT_TRUE(entry.takeByDNI());
    EXPECT_EQ(entry.typed.llicencia + '/' + entry.typed.DNI, "500/600");
}

TEST_F(RiderEntryTest, TheRealIdentityNumberIsFetchedByTheLicence)
{
    holder("1", "10012345678");
    holder("10087654321", "2");
    masters_->store([](platform::Transaction& t) { t.run("UPDATE master SET copiaDNI='38123456Z'"); });
    EXPECT_FALSE(newRider(9, "10087654321").takeDNI());
    RiderEntry entry = newRider(9, "10012345678");
    ASSERT_TRUE(entry.takeDNI());
    EXPECT_EQ(entry.typed.DNI, "38123456Z");
}

TEST_F(RiderEntryTest, NoBibAbove9999IsTakenOrProposed)
{
    EXPECT_EQ(newRider(10000, "100").refusal()->column, "dorsal");
    newRider(9999, "100").store();
    RiderEntry entry = newRider(9999, "101");
    EXPECT_TRUE(entry.checkBib());
    EXPECT_EQ(entry.typed.dorsal, 0);
}

TEST_F(RiderEntryTest, AStartDelayIsAWholeTimeOrNone)
{
    const std::tuple<const char*, const char*, const char*> cases[] = {{"", "", ""}, {"0:02:30", "", "0:02:30"},
        {"000230", "", "0:02:30"}, {"00:02:30", "", "0:02:30"}, {"2:30", "difTemps", "2:30"},
        {"0:90:00", "difTemps", "0:90:00"}, {"00230", "difTemps", "00230"}, {"009000", "difTemps", "009000"}};
    for (const auto& [delay, refused, understood] : cases) {
        RiderEntry entry = newRider(9, "100");
        entry.typed.difTemps = delay;
        EXPECT_EQ(entry.refusal().value_or(EntryProblem()).column, refused) << delay;
        EXPECT_EQ(entry.typed.difTemps, understood);
    }
}

TEST_F(RiderEntryTest, WhereGroupsHaveStartsHisOwnCountsOnlyIfTheSetUpSaysSo)
{
    const auto told = [this] {
        RiderEntry entry = this->entry({.id = id(0)});
        entry.typed.difTemps = "0:00:45";
        return warnedOf(entry);
    };
    EXPECT_EQ(told(), "");
    race_->changeRecord([&](common::RegistreCursa& record) {
        record.categoriaCursa = installation().word(common::RaceCategory::cicloCross);
    });
    EXPECT_EQ(told(), "difTemps");
    racedata::LapSetup setup = racedata::LapSetup::ofWholeRace(*race_);
    setup.start = racedata::StartType::individual;
    platform::writeLines(racedata::ownLapSetup(*race_), setup.lines());
    EXPECT_EQ(told(), "");
}

TEST_F(RiderEntryTest, HisOwnNumbersAreNeverRepeated)
{
    race_->store(
        common::Change::riders, [](platform::Transaction& t) { t.run("UPDATE master SET dorsal=5, DNI='7'"); });
    RiderEntry entry = this->entry({id(0)});
    entry.typed.nom = "Jan";
    EXPECT_FALSE(entry.refusal());
}

TEST_F(RiderEntryTest, ALicenceFillsHimFromTheMasterAndNeverThroughABib)
{
    holder("77", "400", "master", 12);
    holder("5000", "500", "master", 77);
    RiderEntry entry = newRider(9, "77");
    entry.typed.pagat = "S";
    ASSERT_FALSE(entry.checkLicence());
    ASSERT_TRUE(entry.takeByLicence());
    EXPECT_EQ(entry.typed.DNI, "400");
    EXPECT_EQ(entry.typed.dorsal, 12) << "the master's";
    EXPECT_EQ(entry.typed.pagat, "S");
    ASSERT_FALSE(entry.refusal());
    entry.store();
    EXPECT_EQ(stored(entry.stored().id).cognom1, "Güell");

    RiderEntry again = newRider(9, "x");
    again.typed.DNI = "400";
    EXPECT_TRUE(again.checkDNI()) << "he is in the race by now";
    again.typed.DNI = "500";
    EXPECT_FALSE(again.checkDNI());
    ASSERT_TRUE(again.takeByDNI());
    EXPECT_EQ(again.typed.dorsal, 9) << "an identity number leaves the bib as typed";
}

TEST_F(RiderEntryTest, AFullTeamAndASanctionAreToldOfANewRider)
{
    race_->changeRecord([](common::RegistreCursa& record) { record.maximCorredorsEquip = 1; });
    holder("500", "500");
    masters_->store([](platform::Transaction& t) { t.run("UPDATE master SET hora='31/12/2999'"); });
    RiderEntry entry = newRider(9, "500");
    EXPECT_EQ(warnedOf(entry), "hora");
    entry.typed.club = stored(id(0)).club;
    entry.typed.codiUCI = stored(id(0)).codiUCI;
    EXPECT_EQ(warnedOf(entry), "codiUCI,club,hora");
    EXPECT_FALSE(entry.refusal());
    entry.store();
    EXPECT_EQ(warnedOf(entry), "");
}

TEST_F(RiderEntryTest, ACategoryThatNoLongerFitsAndALegThatIsTakenAreTold)
{
    race_->changeRecord([](common::RegistreCursa& record) { record.categoriaCursa = "ELITES_SUB23"; });
    race_->store({}, [](platform::Transaction& t) {
        t.run(
            "INSERT INTO categorias(orden,categoria,Edad_Inicial,Edad_Final,ELITES_SUB23) VALUES(1,'ELITE',23,99,'*')");
    });
    RiderEntry entry = this->entry({id(0)});
    const Rider before = entry.typed;
    EXPECT_EQ(warnedOf(entry), "");
    entry.typed.sexe = "F";
    EXPECT_EQ(warnedOf(entry), "categoria");
    entry.typed = before;
    entry.typed.codiUCI = "ESP20190101";
    EXPECT_EQ(warnedOf(entry), "categoria");
    entry.typed.categoria = "SUB23";
    EXPECT_EQ(warnedOf(entry), "") << "somebody has chosen it";
    RiderEntry made = newRider(9, "500");
    for (const auto& [code, warned] : {std::pair("ESP20190101", "categoria"), {"ESP1990", ""}, {"30020190H", ""}}) {
        made.typed.codiUCI = code;
        EXPECT_EQ(warnedOf(made), warned) << code;
        EXPECT_FALSE(made.refusal()) << code;
    }
    const int year = QDate::currentDate().year();
    const struct {
        common::RaceCategory category;
        QDate day;
        int age; ///< in this year; the youngest must be 23
        const char* warned;
    } seasons[] = {
        {common::RaceCategory::elitesSub23, {year, 10, 1}, 22, "categoria"},
        {common::RaceCategory::elitesSub23, {year + 1, 1, 6}, 22, ""},
        {common::RaceCategory::elitesSub23, {year + 1, 1, 6}, 21, "categoria"},
        {common::RaceCategory::cicloCross, {year, 8, 31}, 22, "categoria"},
        {common::RaceCategory::cicloCross, {year, 10, 1}, 22, ""},
    };
    race_->store({}, [](platform::Transaction& t) { t.run("UPDATE categorias SET CICLOCROSS='*'"); });
    for (const auto& [category, day, age, warned] : seasons) {
        SCOPED_TRACE(day.toString().toStdString());
        race_->changeRecord([&](common::RegistreCursa& record) {
            record.categoriaCursa = installation().word(category);
            record.dataCursa = common::storedDate(day);
        });
        made = newRider(9, "500");
        made.typed.codiUCI = QString("ESP%1").arg(year - age);
        EXPECT_EQ(warnedOf(made), warned);
    }
    race_->changeRecord([](common::RegistreCursa& record) { record.categoriaCursa = "ELITES_SUB23"; });
    race_->store({}, [](platform::Transaction& t) {
        t.run(
            "INSERT INTO categorias(orden,categoria,Edad_Inicial,Edad_Final,ELITES_SUB23) VALUES(2,'F-JUN',17,18,'*')");
    });
    made = newRider(9, "500");
    made.typed.codiUCI = QString("ESP%1").arg(year - 17);
    for (const auto& [sex, warned] : {std::pair("F", ""), {"M", "categoria"}}) {
        made.typed.sexe = sex;
        EXPECT_EQ(warnedOf(made), warned) << sex;
    }

    race_->changeRecord([](common::RegistreCursa& record) { record.modalitat = "TEAM RELAY"; });
    race_->store({}, [](platform::Transaction& t) { t.run("UPDATE master SET copa='a'"); });
    RiderEntry mate = newRider(1, "500");
    mate.typed.copa = "a";
    EXPECT_EQ(warnedOf(mate), "dorsal");
    mate.typed.copa = "b";
    EXPECT_EQ(warnedOf(mate), "");
}

TEST_F(RiderEntryTest, OnlyTheLetterOfAnIdentityNumberMakesNobodyElse)
{
    race_->store({}, [](platform::Transaction& t) { t.run("UPDATE master SET DNI='30000137' WHERE dorsal<3"); });
    RiderEntry twice = newRider(9, "500");
    twice.typed.DNI = "30000137H";
    EXPECT_EQ(twice.refusal().value_or(EntryProblem()).column, "DNI");
    race_->store({}, [](platform::Transaction& t) { t.run("UPDATE master SET DNI='20150312' WHERE dorsal=3"); });
    twice.typed.DNI = "20150312B";
    EXPECT_FALSE(twice.refusal()) << "a letter tells apart who has only his birth date";

    // He rides in two races, and his number is put right.
    RiderEntry corrected = entry({id(0)});
    holder("600", "30000137");
    corrected.typed.nom = "Jan";
    corrected.typed.DNI = "30000137H";
    EXPECT_FALSE(corrected.checkDNI() || corrected.takeByDNI());
    EXPECT_FALSE(corrected.refusal());

    holder("700", "40000137H");
    twice.typed.DNI = "40000137";
    EXPECT_FALSE(twice.checkDNI());
    ASSERT_TRUE(twice.takeByDNI());
    EXPECT_EQ(twice.typed.llicencia, "700");
}

TEST_F(RiderEntryTest, ABibIsLookedUpInTheCategoriesOfTheList)
{
    holder("1", "1", "master", 40);
    RiderEntry entry = this->entry({0, 40});
    EXPECT_TRUE(entry.takeByBib(RiderEntry::BibMaster::principal));
    EXPECT_EQ(entry.typed.nom, "Pau");
    EXPECT_FALSE(entry.takeByBib(RiderEntry::BibMaster::challenge)) << "there is none";
    RiderEntry juniors = this->entry({0, 40, {}, {}, 0, common::CategorySet({"JUNIO"})});
    EXPECT_FALSE(juniors.takeByBib(RiderEntry::BibMaster::principal));
}

TEST_F(RiderEntryTest, ABibIsOneRidersInTheRaceInViewAndInHisOwnAndWhoHasItElsewhereIsNamed)
{
    race_->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    const common::CategorySet inView({"ELITE"});
    RiderEntry entry = newRider(2, "100");
    const Rider typed = entry.typed;
    entry.begin({.dorsal = 2, .categories = inView});
    entry.typed = typed;
    entry.typed.categoria = "SUB23";
    EXPECT_EQ(entry.refusal().value_or(EntryProblem()).column, "dorsal");
    EXPECT_EQ(entry.typed.dorsal, 4) << "3 rides in neither, but wears it";
    entry.typed.dorsal = 1; // ELITE
    EXPECT_TRUE(entry.refusal()->message.endsWith(text::chooseHisRaceBefore.with("Cursa 2")));

    // Bib 2 rides in both races, until one of them changes his category.
    race_->store({}, [](platform::Transaction& t) { t.run("UPDATE master SET dorsal=2 WHERE id=1"); });
    const struct {
        const char* modality;
        const char* categoria;
        bool isTaken;
    } cases[] = {{"", "SUB23", true}, {"", "SUB21", false}, {"TEAM RELAY", "SUB23", false}};
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        race_->changeRecord([&](common::RegistreCursa& record) { record.modalitat = c.modality; });
        RiderEntry moved = this->entry({.id = id(0)});
        moved.typed.categoria = c.categoria;
        EXPECT_EQ(moved.refusal().value_or(EntryProblem()).message.endsWith(text::bibIsFree.with(4)), c.isTaken);
        EXPECT_EQ(moved.typed.dorsal, 2) << "which he wears, and keeps if the category was a slip";
        moved.typed.dorsal = 4;
        EXPECT_FALSE(moved.refusal());
    }

    race_->store({}, [](platform::Transaction& t) { t.run("UPDATE master SET dorsal=1 WHERE id=1"); });
    entry.typed = typed;
    EXPECT_FALSE(entry.refusal());
    EXPECT_TRUE(entry.store().contains("2 - Roca,Marc (Cursa 2)"));
    EXPECT_EQ(entry.stored().dorsal, 2);
}

TEST_F(RiderEntryTest, ANewIdentityNumberReachesHimInTheOtherRacesOfTheDay)
{
    race_->store(common::Change::riders, [&](platform::Transaction& t) {
        t.run("UPDATE master SET DNI='', llicencia=''");
        Rider twin = stored(id(0));
        twin.DNI = "46";
        for (const int race : {1, 2, 0, 2}) {
            twin.numCursa = race;
            racedata::addRow(t, "master", twin, racedata::entryColumns());
            twin.cognom1 = race == 0 ? "Another" : twin.cognom1;
        }
    });
    const auto change = [this](int row, const QString& number) {
        RiderEntry entry = this->entry({id(row)});
        entry.typed.DNI = entry.typed.llicencia = number;
        entry.store();
    };
    change(0, "1");
    change(3, "2");
    QStringList numbers;
    for (const Rider& rider : ridersOf(*race_))
        numbers.append(rider.DNI);
    EXPECT_EQ(numbers.join(u','), "1,,,2,2,46,46");
}

TEST_F(RiderEntryTest, ATrackMeetingsEventsFollowTheIdentityNumber)
{
    race_->letGoWhile([&] {
        const QString folder = platform::joined(installation().folders().pista, platform::nameOf(race_->folder()));
        platform::move(race_->folder(), folder);
        return folder;
    });
    const Rider before = stored(id(0));
    race_->store(common::Change::riders, [&](platform::Transaction& t) {
        t.run("CREATE TABLE Scratch_1 (id INTEGER PRIMARY KEY, DNI TEXT, dorsal INTEGER)");
        t.run("INSERT INTO Scratch_1 (DNI) VALUES (?)", {before.DNI});
    });
    platform::writeLines(race_->file("Titols Pista.dat"), {"Scratch_1", "", "", "", "", "", "", "Keirin_1"});
    RiderEntry entry = this->entry({before.id});
    entry.typed.DNI = "99";
    entry.store();
    EXPECT_EQ(race_->database().number("SELECT count(*) FROM Scratch_1 WHERE DNI='99'"), 1);

    // Somebody else was entered with his number; here he rides with his partner's bib.
    race_->store(common::Change::riders, [&](platform::Transaction& t) {
        t.run("UPDATE master SET DNI='99' WHERE id=?", {id(1)});
        t.run("UPDATE Scratch_1 SET dorsal=500");
    });
    entry.begin({before.id});
    entry.typed.DNI = "98";
    entry.store();
    EXPECT_EQ(race_->database().number("SELECT count(*) FROM Scratch_1 WHERE DNI='98'"), 1);

    holder(before.llicencia, "77");
    apply(TransferAnswer::canviarInscripcio, {}, entry.table(), entry.differenceWithMaster().value());
    EXPECT_EQ(race_->database().number("SELECT count(*) FROM Scratch_1 WHERE DNI='77'"), 1);
}

TEST_F(RiderEntryTest, EmptiedSurnameAndExpiryKeepWhatWasThere)
{
    RiderEntry entry = this->entry({id(0)});
    const QString surname = entry.stored().cognom1;
    entry.typed.caducitat = "31/12/2026";
    entry.store();
    entry.typed.cognom1 = entry.typed.caducitat = "";
    entry.store();
    EXPECT_EQ(entry.stored().cognom1, surname);
    EXPECT_EQ(entry.stored().caducitat, "2026-12-31");
    EXPECT_EQ(entry.stored().pasat, "S");
    entry.typed.caducitat = "30/2/2027";
    EXPECT_EQ(entry.store(), text::chipEndIsNoDate.with("30/2/2027"));
    EXPECT_EQ(entry.stored().caducitat + entry.stored().pasat, "2017-01-01N");
}

TEST_F(RiderEntryTest, ADeletedRiderIsNotStoredAsIfHeWereThere)
{
    RiderEntry entry = this->entry({id(0)});
    race_->store(common::Change::riders, [](platform::Transaction& t) { t.run("DELETE FROM master WHERE dorsal=1"); });
    entry.typed.nom = "Jan";
    EXPECT_THROW(entry.store(), platform::Failure);
    EXPECT_EQ(ridersOf(*race_).size(), 2u);
}

TEST_F(RiderEntryTest, AMakeshiftLicenceLeadsToNoStrangerInTheMaster)
{
    const QString licence = racedata::makeshiftIdentity(10001);
    race_->store(common::Change::riders, [&](platform::Transaction& t) {
        t.run("UPDATE master SET llicencia=? WHERE id=?", {licence, id(0)});
    });
    holder(licence, "999");
    EXPECT_FALSE(entry({id(0)}).differenceWithMaster());
}

TEST_F(RiderEntryTest, OnlyTheTwoRowsComparedChange)
{
    const Rider rider = stored(id(0));
    holder(rider.llicencia, "999", "master", 300);
    holder("other", "999");
    RiderEntry entry = this->entry({rider.id});
    const auto difference = entry.differenceWithMaster();
    ASSERT_TRUE(difference);
    EXPECT_FALSE(apply(TransferAnswer::none, {}, entry.table(), *difference));
    EXPECT_FALSE(apply(TransferAnswer::sortir, {}, entry.table(), *difference));

    EXPECT_TRUE(apply(TransferAnswer::canviarMaster, {}, entry.table(), *difference));
    EXPECT_EQ(masters_->find(racedata::Field::llicencia, rider.llicencia)->DNI, rider.DNI);
    EXPECT_EQ(masters_->find(racedata::Field::llicencia, rider.llicencia)->dorsal, 300);
    EXPECT_EQ(masters_->find(racedata::Field::llicencia, "other")->DNI, "999");
    EXPECT_FALSE(entry.differenceWithMaster());

    EXPECT_TRUE(apply(TransferAnswer::canviarInscripcio, {}, entry.table(), *difference));
    EXPECT_EQ(stored(rider.id).DNI, "999");
    EXPECT_EQ(stored(rider.id).dorsal, rider.dorsal);
}

TEST_F(RiderEntryTest, AMasterDoesNotGiveHimAnotherRidersIdentityNumber)
{
    const Rider rider = stored(id(0));
    holder(rider.llicencia, stored(id(1)).DNI);
    RiderEntry entry = this->entry({rider.id});
    EXPECT_THROW(apply(TransferAnswer::canviarInscripcio, {}, entry.table(), entry.differenceWithMaster().value()),
        platform::Failure);
    EXPECT_EQ(stored(rider.id), rider);
}

TEST_F(RiderEntryTest, TeamsShareABibAndAMasterIsStillAskedForIt)
{
    holder("500", "500", "master", 40);
    const std::pair<common::RaceType, int> teams[]
        = {{common::RaceType::teamRelay, 4}, {common::RaceType::skySpeed, 3}};
    for (const auto& [type, riders] : teams) {
        race_->store(common::Change::riders, [](platform::Transaction& t) { t.run("DELETE FROM master"); });
        race_->changeRecord(
            [&, type = type](common::RegistreCursa& record) { record.modalitat = installation().word(type); });
        EXPECT_TRUE(entry({0, 40}).takeByBib(RiderEntry::BibMaster::principal));
        for (int leg = 0; leg < riders; ++leg)
            newRider(7, QString::number(100 + leg)).store();
        EXPECT_EQ(race_->database().number("SELECT count(DISTINCT copa) FROM master WHERE copa>='a'"), riders);
        const auto problem = newRider(7, "200").refusal();
        ASSERT_TRUE(problem);
        EXPECT_TRUE(problem->message.contains(QString::number(riders)));
    }
}

TEST_F(RiderEntryTest, RidersOfAMasterAreEnteredWithoutARace)
{
    RiderEntry entry(RiderTable(masters_), installation());
    entry.begin({0, 0, "38123456Z"});
    entry.typed.nom = "Jan";
    entry.typed.categoria = "ELITE";
    entry.typed.club = "NO CLUB";
    completeIdentifiers(entry.typed);
    ASSERT_FALSE(entry.refusal());
    entry.store();
    EXPECT_EQ(masters_->find(racedata::Field::DNI, "38123456Z")->nom, "Jan");
    EXPECT_FALSE(entry.differenceWithMaster());
}

}
