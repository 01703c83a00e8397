#include "platform/failure.h"
#include "platform/files/paths.h"
#include "racedata/backups.h"
#include "racedata/ranking/passes.h"
#include "racedata/texts.h"
#include "riders/exchange/exchange_fixture.h"
#include "riders/texts.h"
namespace riders {

TEST_F(Exchange, AnotherRaceMergedKeepsTheResults)
{
    const auto other = race(4, "Altra");
    run("UPDATE master SET temps='01:00:00',nom='old',preinscrito='X',nTransponder='AB1',caducitat='2030-01-01'");
    take(imports::otherRaceMerged, other->database().path());
    EXPECT_EQ(shown("nom,(temps='01:00:00')"), "Oriol|1; Marc|1; Pau|1; Iván|0");
    EXPECT_EQ(shown("preinscrito,nTransponder,caducitat").split("; ").first(), "X|AB1|2030-01-01");
    run("UPDATE master SET dorsal=332,club='C.C. MAS' WHERE id=2"); // corrected here since
    const auto remarks = take(imports::otherRaceMerged, other->database().path()).remarks;
    ASSERT_EQ(remarks.size(), 1u);
    EXPECT_EQ(remarks[0].why, "Dorsal: 332 -> 2; Club: C.C. MAS -> U.C. Riudecols");
    run("UPDATE master SET bonifManual='00:00:10',penalTemps='00:00:20',arribada=id,temps2='00:30:00'");
    take(imports::otherRaceAsNew, other->database().path());
    EXPECT_EQ(shown("temps,bonifManual,penalTemps,arribada,temps2"), "|||0|; |||0|; |||0|; |||0|");

    // An older race stood in for numbers that are known now.
    run("UPDATE master SET llicencia='1000000004'||id");
    other->store(common::Change::riders, [](Transaction& transaction) {
        transaction.run("UPDATE master SET llicencia=CASE id WHEN 1 THEN '000000007' ELSE '' END");
    });
    take(imports::otherRaceMerged, other->database().path());
    EXPECT_EQ(shown("llicencia"), "10000000041; 10000000042; 10000000043; 10000000044");

    // Who was entered before his number was known gets it.
    run("UPDATE master SET DNI='',llicencia='' WHERE id=2");
    take(imports::otherRaceMerged, other->database().path());
    EXPECT_EQ(shown("DNI"), "40000001; 40000002; 40000003; 40000004");

    // Nobody takes the row of another one whose number is missing too.
    run("UPDATE master SET DNI='PENDENT',temps=nom");
    other->store(common::Change::riders,
        [](Transaction& transaction) { transaction.run("UPDATE master SET DNI='PENDENT',id=-id"); });
    take(imports::otherRaceMerged, other->database().path());
    EXPECT_EQ(shown("nom,(temps=nom)"), "Oriol|1; Marc|1; Pau|1; Iván|1");
}

TEST_F(Exchange, WhoHasOutgrownHisCategorySinceAnotherRaceIsNamed)
{
    const auto other = race(3, "Altra");
    const int year = race_->record().day().year();
    other->store(common::Change::riders, [&](Transaction& transaction) {
        transaction.run("UPDATE master SET categoria='SUB23',codiUCI='ESP'||(?-21-id)||'1231'", {year});
        transaction.run("UPDATE master SET codiUCI='' WHERE id=3");
    });
    for (const ImportFormat* format : {&imports::otherRaceAsNew, &imports::otherRaceMerged}) {
        run("DELETE FROM master");
        const auto remarks = take(*format, other->database().path()).remarks;
        ASSERT_EQ(remarks.size(), 1u);
        EXPECT_EQ(remarks[0].line, 2);
        EXPECT_EQ(shown("categoria"), "SUB23; SUB23; SUB23") << "which an official decides";
    }
}

TEST_F(Exchange, TheNewListOfAnotherDayHasItsOwnStartsAndPayments)
{
    const auto other = race(3, "Altra");
    other->store(common::Change::riders, [](Transaction& transaction) {
        transaction.run("UPDATE master SET difTemps='0:10:00',preinscrito='X',pagat='S',codiPagament='A7',clas1='*'");
    });
    const QDate day = QDate::currentDate();
    for (const bool isSameDay : {false, true}) {
        SCOPED_TRACE(isSameDay);
        other->changeRecord([&](common::RegistreCursa& record) {
            record.dataCursa = day.addYears(isSameDay ? 0 : -1).toString("dd/MM/yy");
        });
        run("DELETE FROM master WHERE id>1");
        run("UPDATE master SET pagat='S',difTemps=''"); // he has entered already
        const QString pass = race_->file("MU1 -  Coll.pas");
        racedata::PassOrder{"Coll", {{"3", 9}, {"1", 8}}}.write(pass);
        const QString clock = race_->file("CRI.dat"),
                      seenAtStart = race_->file("control de salida 0.txtFormato_Masters.dat");
        for (const common::Race* each : {race_.get(), other.get()})
            for (const char* name : {"CRI.dat", "dadesCursa Total.txt"})
                platform::writeLines(each->file(name), {"52627067000"});
        platform::writeLines(seenAtStart, {"1"});
        const ImportReport report = take(imports::otherRaceAsNew, other->database().path());
        const QString all = "0:10:00|X|S|A7|*";
        EXPECT_EQ(shown("difTemps,preinscrito,pagat,codiPagament,clas1"),
            isSameDay ? all + "; " + all + "; " + all : "||S||*; ||||*; ||||*");
        EXPECT_EQ(report.toCheck,
            isSameDay ? QString()
                      : text::entryOfOtherDay.with(day.addYears(-1).toString("dd/MM/yyyy")) + u'\n'
                    + text::placesAreNobodys.with(QString("Coll: 3, 1")) + u'\n' + text::formerDayIsGone);
        EXPECT_EQ(racedata::PassOrder::read(pass)->places.front().dorsal, isSameDay ? "3" : "")
            << "another race begins in a copied folder";
        EXPECT_EQ(platform::exists(clock), isSameDay);
        EXPECT_TRUE(platform::exists(seenAtStart)) << "noted here, as the other race lacks it";
    }

    other->changeRecord(
        [&](common::RegistreCursa& record) { record.dataCursa = day.addDays(-7).toString("dd/MM/yy"); });
    const QString lap = race_->file("nVoltes.vts");
    platform::writeLines(race_->file("dadesCursa Total.txt"), {"Altra"});
    for (const common::Race* each : {race_.get(), other.get()})
        platform::writeLines(each->file("nVoltes.vts"), {" 1 "});
    EXPECT_FALSE(take(imports::otherRaceAsNew, other->database().path()).toCheck.contains(text::formerDayIsGone));
    EXPECT_TRUE(platform::exists(lap)) << "the folder is no copy";
}

TEST_F(Exchange, ANewListLeavesTheStartOrderOfTeamsUntilOneHasBeenTimed)
{
    const auto other = race(4, "Altra");
    const QString starts = race_->file("ravodEquips.dat");
    for (const char* time : {"", "00:38:00"}) {
        run("DELETE FROM equips");
        run("INSERT INTO equips (club,orden,temps) VALUES ('C.C. Mas',1,'" + QString(time) + "')");
        platform::writeLines(starts, {"1"});
        take(imports::otherRaceAsNew, other->database().path());
        const bool isTimed = *time != 0;
        EXPECT_EQ(race_->database().number("SELECT count(*) FROM equips"), isTimed ? 0 : 1);
        EXPECT_EQ(platform::exists(starts), !isTimed);
    }
}

TEST_F(Exchange, WhoRidesTwoRacesOfTheDayInAnotherListGetsBothEntries)
{
    const auto other = race(1, "Altra");
    run("UPDATE master SET numCursa=2,dorsal=dorsal+50,temps='01:00:00'");
    other->store(common::Change::riders, [](Transaction& transaction) {
        transaction.run("UPDATE master SET numCursa=1");
        for (Rider rider : racedata::readRows<Rider>(transaction, "master")) {
            rider.numCursa = 2;
            rider.dorsal = 101;
            addRow(transaction, "master", rider);
        }
    });
    for (int merged = 0; merged < 2; ++merged) {
        EXPECT_TRUE(take(imports::otherRaceMerged, other->database().path()).leftOut.empty());
        EXPECT_EQ(shown("numCursa,dorsal,(temps='01:00:00')"), "2|101|1; 2|52|1; 2|53|1; 1|1|0");
    }
}

TEST_F(Exchange, WhoHasEndedOneRaceOfTheDayKeepsItWhenAnotherListHasHimInTheNext)
{
    const auto other = race(3, "Altra");
    run("UPDATE master SET numCursa=1,temps='01:00:00',retirat=CASE id WHEN 3 THEN 'A' ELSE '' END");
    other->store(common::Change::riders, [](Transaction& transaction) {
        transaction.run("UPDATE master SET numCursa=2,dorsal=CASE id WHEN 2 THEN 2 ELSE dorsal+100 END");
    });
    for (const size_t remarks : {2, 0}) {
        const ImportReport report = take(imports::otherRaceMerged, other->database().path());
        EXPECT_EQ(shown("numCursa,dorsal,(temps='01:00:00')"), "1|1|1; 2|2|1; 2|103|1; 2|101|0")
            << "under the same bib his race was put right";
        EXPECT_EQ(report.remarks.size(), remarks) << "which is said, and that the third has another bib";
    }
}

TEST_F(Exchange, WhoHasLeftAStageRaceComesInAsWithdrawn)
{
    const auto series = race(3, "Volta");
    series->store({}, [](Transaction& transaction) {
        transaction.run("UPDATE master SET retirat=CASE id WHEN 1 THEN 'R' WHEN 2 THEN '' ELSE 'A' END");
        transaction.run("UPDATE master SET DNI='000000024' WHERE id>1"); // the bib of both, in different stages
    });
    ImportTarget target{"master"};
    target.resets.isStageRace = true;
    const ImportFormat& format = imports::seriesMaster;
    runImport(race_->database().path(), format, format.read(series->database().path()), target);
    EXPECT_EQ(shown("retirat"), "R; A; A");
    EXPECT_EQ(shown("DNI"), "40000001; 000000024; 000010000");
}

TEST_F(Exchange, MastersMergeByWhatTellsRidersApartAndKeepTheirOwnBackups)
{
    auto holders = test::someRiders(4);
    holders[1].DNI = holders[2].DNI = holders[3].DNI = holders[2].llicencia = holders[3].llicencia = "";
    holders[0].eMail = "kept";
    addHolders("master", {holders[0], holders[1], holders[2]});
    for (Rider& holder : holders) {
        holder.club = "New";
        holder.eMail = "";
    }
    addHolders("MasterTORV", holders);
    racedata::Masters masters(installation());

    racedata::fusionaMasters(masters.path(), {"MasterTORV", "master"}, [](qint64 done, qint64) { return done < 2; });
    EXPECT_EQ(shown("club='New'", &masters.database()), "0; 0; 0");
    EXPECT_EQ(shown("fechaActualizacionTORV", &masters.database(), "comprobacion"), "");
    racedata::fusionaMasters(masters.path(), {"MasterTORV", "master"});
    EXPECT_EQ(shown("club,eMail", &masters.database()), "New|kept; New|; New|; New|");
    EXPECT_NE(shown("fechaActualizacionTORV", &masters.database(), "comprobacion"), "");
    for (Rider& holder : holders) {
        holder.club = "Newer";
        holder.dorsal = 0;
    }
    holders[3].club = holders[3].publicitat = "NO CLUB";
    holders[2].DNI = "40000003";
    addHolders("MasterBalear", holders);
    racedata::fusionaMasters(masters.path(), {"MasterBalear", "master"});
    EXPECT_EQ(shown("club,eMail,dorsal", &masters.database()), "Newer|kept|1; Newer||2; Newer||3; NO CLUB||4");
    EXPECT_EQ(shown("DNI", &masters.database()), "40000001; ; 40000003; ");
    Rider son = holders[0];
    son.DNI = "";
    son.llicencia = "20000001";
    son.codiUCI = "ESP20150101";
    addHolders("MasterMadrileña", {son});
    racedata::fusionaMasters(masters.path(), {"MasterMadrileña", "master"});
    EXPECT_EQ(shown("llicencia", &masters.database()), "10000001; 10000002; ; ; 20000001");
    racedata::fusionaMasters(masters.path(), {"master", "Master_Elites", false, QSet<int>{1, 4}});
    EXPECT_EQ(shown("dorsal", &masters.database(), "Master_Elites"), "1; 4");

    masters.store([](Transaction& t) { racedata::buidarTaula(t, "MasterTORV", racedata::automaticBackup); });
    EXPECT_THROW(
        masters.store([](Transaction& t) { racedata::replaceByBackup(t, "master", racedata::automaticBackup); }),
        platform::Failure);
}

}
