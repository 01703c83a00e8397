#include "platform/failure.h"
#include "racedata/categories/category_of_rider.h"
#include "racedata/entries/letters.h"
#include "riders/changes/bulk_changes.h"
#include "riders/changes/leaving.h"
#include "riders/changes/list_changes_fixture.h"
#include "riders/changes/repeated_bibs.h"
#include "riders/entry/rider_entry.h"
#include "riders/other_stages.h"
#include "riders/texts.h"
#include "support/killed.h"
#include "support/series/season.h"

namespace riders {

TEST_F(ListChanges, AClassifiedTrackMeetingStaysSoWhenItsListIsLeft)
{
    test::Season season(installation(), test::Season::Kind::track);
    season.addRace({test::scored(1, 1, 10), test::scored(2, 2, 8)});
    const auto meeting = season.race(1);
    for (const int classified : {2, 0}) {
        leaveList(RiderTable(meeting), QDate::currentDate());
        EXPECT_EQ(meeting->record().classificats, classified);
        meeting->store({}, [](platform::Transaction& transaction) {
            transaction.run("UPDATE master SET clasificacio=0"); // as a new meeting has it
        });
    }
}

TEST_F(ListChanges, ACorrectedIdentityNumberDoublesNobodyInAStageRace)
{
    const auto race = tour(2);
    add(race->database(), {rider("Vidal", "1", "11"), rider("Roca", "2", "22")});
    leaveList(RiderTable(race), QDate::currentDate());
    const platform::Database second(stage(2)), master(joined(platform::folderOf(race->folder()), "challenges.mdb"));
    const auto expectEverywhere = [&](const char* numbers) {
        leaveList(RiderTable(race), QDate::currentDate());
        EXPECT_EQ(shown(second, "DNI"), numbers);
        EXPECT_EQ(shown(master, "DNI"), numbers);
    };

    RiderEntry entry(RiderTable(race), installation());
    entry.begin({ridersOf(*race)[0].id});
    entry.typed.DNI = "12";
    entry.store();
    expectEverywhere("12 22");

    storeWithIdentities(
        RiderTable(race), [](auto& transaction) { racedata::posaDNIIgualLlicencia(transaction, "master"); });
    expectEverywhere("1 2");
}

TEST_F(ListChanges, AMadeUpNumberThatStandsForSomebodyElseInAnotherStageStaysHis)
{
    const auto race = tour(2);
    platform::Database second(stage(2));
    add(race->database(), {rider("Vidal", "", "DNI-5")});
    add(second, {rider("Mas", "", "DNI-5")});
    RiderEntry entry(RiderTable(race), installation());
    entry.begin({ridersOf(*race)[0].id});
    entry.typed.DNI = "12";
    entry.store();
    EXPECT_EQ(shown(race->database(), "DNI") + ' ' + shown(second, "DNI"), "12 DNI-5");
}

TEST_F(ListChanges, AStageThatRefusesTheNumberAtTheLastMomentGetsItWithTheNextTry)
{
    const auto race = tour(2);
    add(race->database(), {rider("Vidal", "1", "11")});
    leaveList(RiderTable(race), QDate::currentDate());
    platform::Database second(stage(2));
    const auto run = [](platform::Database& database, const QStringList& statements) {
        platform::Transaction transaction(database);
        for (const QString& statement : statements)
            transaction.run(statement);
        transaction.commit();
    };
    // Only the commit looks whether somebody still refers to the number.
    run(second,
        {"CREATE UNIQUE INDEX one ON master(DNI)",
            "CREATE TABLE refers (DNI REFERENCES master(DNI) DEFERRABLE INITIALLY DEFERRED)",
            "INSERT INTO refers VALUES ('11')"});
    const auto correct = [&] {
        storeWithIdentities(RiderTable(race), [](auto& transaction) { transaction.run("UPDATE master SET DNI='12'"); });
    };
    EXPECT_THROW(correct(), platform::Failure);
    EXPECT_EQ(shown(race->database(), "DNI"), "11");

    run(second, {"DROP TABLE refers"});
    correct();
    EXPECT_EQ(shown(race->database(), "DNI") + shown(second, "DNI"), "1212");
}

TEST_F(ListChanges, ASharedIdentityNumberIsPutRightInEveryStage)
{
    const auto race = tour(2);
    const RiderTable table(race);
    add(race->database(), {rider("Vidal", "1", "11"), rider("Roca", "2", "11"), rider("Puig", "3", "33")});
    // A row that the entry list has twice, with the same bib.
    add(race->database(), {rider("Puig", "3", "33")});
    leaveList(table, QDate::currentDate());
    const platform::Database second(stage(2)), master(joined(platform::folderOf(race->folder()), "challenges.mdb"));
    const auto expectEverywhere = [&](const QString& riders) {
        leaveList(table, QDate::currentDate());
        for (const platform::Database* database : {&std::as_const(*race).database(), &second, &master})
            EXPECT_EQ(shown(*database, "cognom1||DNI"), riders);
    };
    expectEverywhere("Vidal11 Roca11 Puig33 Puig33");

    posa(table, ridersOf(*race)[1], "dorsal", 7);
    RiderEntry entry(table, installation());
    entry.begin({ridersOf(*race)[1].id});
    entry.typed.DNI = "22";
    entry.store();
    expectEverywhere("Vidal11 Roca22 Puig33 Puig33");

    esborraCorredors(table, {ridersOf(*race)[3]});
    expectEverywhere("Vidal11 Roca22 Puig33");
}

TEST_F(ListChanges, EntriesGoOnToTheOtherStagesAndStartsStay)
{
    const auto race = tour(2);
    auto vidal = rider("Vidal", "1", "11");
    vidal.club = "C.C. Nou";
    add(race->database(), {vidal, rider("Roca", "", "22")});
    platform::Database second(stage(2));
    vidal.club = "C.C. Vell";
    vidal.retirat = racedata::Status::withdrawn;
    vidal.difTemps = "0:01:00";
    add(second, {vidal});

    EXPECT_TRUE(leaveList(RiderTable(race), QDate::currentDate()).isEmpty());
    EXPECT_EQ(shown(second, "cognom1||'/'||club||'/'||retirat||'/'||difTemps"), "Vidal/C.C. Nou/R/0:01:00 Roca//A/");
    EXPECT_EQ(shown(platform::Database(joined(platform::folderOf(race->folder()), "challenges.mdb"))), "Vidal Roca");
    // Missing numbers take the identity number.
    EXPECT_EQ(shown(race->database(), "llicencia||codiUCI"), "111 2222");
}

TEST_F(ListChanges, AnEmptiedListIsEmptyInTheOtherStagesTooButForWhoHasAResultOrAStartThere)
{
    const auto race = tour(2);
    add(race->database(), {rider("Vidal", "1", "11"), rider("Roca", "2", "22"), rider("Gil", "3", "44")});
    leaveList(RiderTable(race), QDate::currentDate());
    platform::Database second(stage(2));
    platform::Transaction withdrawal(second);
    withdrawal.run("UPDATE master SET retirat='R' WHERE cognom1='Roca'");
    withdrawal.run("UPDATE master SET tempsSortida='00:01:00:000' WHERE cognom1='Gil'");
    withdrawal.run("UPDATE master SET difTemps='0:00:00'"); // as groups of laps write it
    withdrawal.commit();
    emptyList(RiderTable(race));
    EXPECT_EQ(shown(race->database()), "");
    EXPECT_EQ(shown(second), "Roca Gil");
    add(race->database(), {rider("Puig", "1", "33")});
    leaveList(RiderTable(race), QDate::currentDate());
    EXPECT_EQ(shown(second), "Roca Gil Puig");
}

TEST_F(ListChanges, AfterAPowerCutTheOtherStagesGetTheEntriesOnce)
{
    const auto race = tour(2);
    add(race->database(), {rider("Vidal", "1", "11")});
    test::killedWithOpen(*race, common::Job::registrations);
    const common::Race second(installation(), platform::folderOf(stage(2)));
    const auto isMadeUpFor = [&] {
        leaveInterruptedList(second);
        return shown(second.database());
    };
    EXPECT_EQ(isMadeUpFor(), "Vidal");
    add(race->database(), {rider("Roca", "2", "22")});
    EXPECT_EQ(isMadeUpFor(), "Vidal");
}

TEST_F(ListChanges, LeavingKeepsCopiesAndTellsRepeatedBibs)
{
    std::shared_ptr<common::Race> race = this->race(3);
    race->changeRecord([](common::RegistreCursa& record) { record.tipusLlicencies = "F"; });
    posa(RiderTable(race), ridersOf(*race)[1], "dorsal", 1);
    race->store({}, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET club='Un, dos', competicion='P' WHERE id=1");
    });
    EXPECT_EQ(leaveList(RiderTable(race), QDate::currentDate()).size(), 1);
    EXPECT_EQ(race->record().inscrits, 3);
    EXPECT_EQ(shown(race->database(), "competicion"), "C C C");
    EXPECT_EQ(race->database().number("SELECT count(*) FROM copiaSegAutomaticaMaster"), 3);
    EXPECT_EQ(race->database().number("SELECT count(*) FROM equips"), 3);
    const QStringList copy = platform::readLines(race->file("copia seguridad Inscripció.txt")).value();
    EXPECT_EQ(copy.front(),
        ",A, 0, 1,Oriol,Vidal,Vidal,ELITE,ESP,10000001,40000001,ESP19850101,,\"Un, dos\",Taller "
        "Vallverd,,,,,0,0,F,C,,,,,,M,,, 0, 0, 0, 0, 0, 0,");
}

TEST_F(ListChanges, RelayTeamsMustComeOutEven)
{
    std::shared_ptr<common::Race> race = this->race(8);
    race->store({}, [](platform::Transaction& transaction) { transaction.run("UPDATE master SET dorsal=(id+2)/3"); });
    const auto warningIn = [&](const char* modality) {
        race->changeRecord([&](common::RegistreCursa& record) { record.modalitat = modality; });
        return comprovaDorsalsRepetits(*race);
    };
    EXPECT_TRUE(warningIn("TEAM RELAY").endsWith(": 1, 2, 3")) << "though there are riders for two teams";
    EXPECT_TRUE(warningIn("SKY SPEED").contains("3 grups de tres")) << "the last team has two";
    race->store({}, [](platform::Transaction& transaction) { transaction.run("UPDATE master SET dorsal=(id+3)/4"); });
    EXPECT_EQ(warningIn("TEAM RELAY"), "");
    race->store({}, [](platform::Transaction& transaction) { transaction.run("UPDATE master SET dorsal=1"); });
    EXPECT_EQ(warningIn("Resistencia"), "");
}

TEST_F(ListChanges, RelayTeamsOfTwoRacesMayHaveTheSameBibs)
{
    std::shared_ptr<common::Race> race = this->race(12);
    race->changeRecord([&](common::RegistreCursa& record) {
        record.categoriaCursa = installation().word(common::RaceCategory::mountainBike);
        record.modalitat = installation().word(common::RaceType::skySpeed);
        record.particioProves = 2;
        test::splitInTwo(record, "'ELITE')", "'SUB23')");
    });
    race->store({}, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET dorsal=1+(id-1)/3%2,copa=substr('abcabcabcabc',id,1),"
                        "categoria=iif(id<7,'ELITE','SUB23')");
    });
    EXPECT_EQ(comprovaDorsalsRepetits(*race), "");
    race->store({}, [](platform::Transaction& transaction) { transaction.run("DELETE FROM master WHERE id=12"); });
    EXPECT_TRUE(comprovaDorsalsRepetits(*race).endsWith(": 2"));
}

TEST_F(ListChanges, ABibIsOneRidersInEachRaceOfASchoolsEvent)
{
    std::shared_ptr<common::Race> race = this->race(3);
    race->changeRecord([&](common::RegistreCursa& record) {
        test::splitInTwo(record, "'BENJA')", "'INFAN')");
        record.particioProves = 2;
        record.categoriaCursa = installation().word(common::RaceCategory::escoles);
    });
    race->store({}, [](platform::Transaction& transaction) {
        transaction.run(
            "UPDATE master SET dorsal=max(dorsal,2),categoria=CASE id WHEN 1 THEN 'BENJA' ELSE 'INFAN' END");
    });
    EXPECT_EQ(comprovaDorsalsRepetits(*race), "") << "bib 2 rides in both races";
    const RiderList list(race, racedata::masterOf(*race));
    EXPECT_THROW(canviaCategoria(list, list.stored(1), "INFAN"), platform::Failure);
    EXPECT_EQ(shown(race->database(), "categoria"), "BENJA INFAN INFAN");
    posa(list.table(), list.stored(3), "dorsal", 2);
    EXPECT_TRUE(comprovaDorsalsRepetits(*race).contains("(Cursa 2: 2)"));

    posa(list.table(), list.stored(3), "dorsal", 3);
    EXPECT_TRUE(changeWholeCategory(list.table(), "BENJA", "INFAN").contains("(Cursa 2: 2)"));
    EXPECT_EQ(changeWholeCategory(list.table(), "BENJA", "INFAN"), "") << "known by now";

    posa(list.table(), list.stored(1), "categoria", "INF-1");
    posa(list.table(), list.stored(1), "codiUCI", "ESP20130131");
    EXPECT_EQ(comprovaDorsalsRepetits(*race), "");
    const auto byBirth = [](platform::Transaction& transaction) {
        return racedata::canviaCategoriaPerAnys(transaction, "master", {1}, {"INFAN", 2013, 2013});
    };
    EXPECT_TRUE(storeMany(list.table(), byBirth).remarks.join(u' ').contains("(Cursa 2: 2)"));
    posa(list.table(), list.stored(1), "categoria", "INF-1");
    EXPECT_TRUE(changeMany(list.table(), bulk::joinChildren, {}).remarks.join(u' ').contains("(Cursa 2: 2)"));
}

TEST_F(ListChanges, LeavingAnEmptiedListKeepsTheCopiesOfTheFullOne)
{
    const RiderTable list(std::shared_ptr(race(3)));
    leaveList(list, QDate::currentDate());
    list.store([](platform::Transaction& transaction) { transaction.run("DELETE FROM master"); });
    leaveList(list, QDate::currentDate());
    EXPECT_EQ(list.database().number("SELECT count(*) FROM copiaSegAutomaticaMaster"), 3);
    EXPECT_EQ(platform::readLines(list.race()->file("copia seguridad Inscripció.txt")).value().size(), 3);
}

TEST_F(ListChanges, LeavingAListWithoutItsFinishKeepsTheCopyThatHasIt)
{
    const RiderTable list(std::shared_ptr(race(3)));
    const auto leaveWith = [&](const char* change) {
        list.store([&](platform::Transaction& transaction) { transaction.run(change); });
        leaveList(list, QDate::currentDate());
        return shown(list.database(), "cognom1||retirat", "copiaSegAutomaticaMaster");
    };
    const QString finish = leaveWith("UPDATE master SET cognom1='Mas',retirat=CASE id WHEN 1 THEN '' ELSE 'A' END");
    EXPECT_EQ(finish, "Mas MasA MasA");
    EXPECT_EQ(leaveWith("UPDATE master SET cognom1='Font',retirat='A'"), finish);
    EXPECT_EQ(leaveWith("UPDATE master SET retirat='' WHERE id=2"), "FontA Font FontA");
}

TEST_F(ListChanges, RidersWithOneNumberStayThemselvesInEveryStage)
{
    const auto race = tour(2);
    add(race->database(), {rider("Vidal", "1", "PENDENT"), rider("Roca", "2", "PENDENT")});
    leaveList(RiderTable(race), QDate::currentDate());
    platform::Database second(stage(2));
    EXPECT_EQ(shown(second), "Vidal Roca");

    platform::Transaction transaction(second);
    transaction.run("UPDATE master SET temps=cognom1");
    transaction.commit();
    posa(RiderTable(race), ridersOf(*race)[0], "dorsal", 7);
    leaveList(RiderTable(race), QDate::currentDate());
    EXPECT_EQ(shown(second, "temps||cognom1||dorsal"), "VidalVidal7 RocaRoca0");
}

}
