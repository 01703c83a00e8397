#include "racedata/backups.h"
#include "racedata/ranking/sprint_file.h"
#include "racedata/texts.h"
#include "riders/changes/recovery.h"
#include "riders/exchange/exchange_fixture.h"
#include "riders/exchange/export_files.h"
#include "riders/exchange/master_comparison.h"
#include "riders/texts.h"
namespace riders {

TEST_F(Exchange, TheComparisonStopsAtDifferencesUntilItGoesOnByItself)
{
    addHolders("master", test::someRiders(3));
    run("UPDATE master SET club='Other'");
    run("UPDATE master SET DNI='' WHERE id=1");
    const auto compared = [&] {
        return MasterComparison(RiderTable(race_), rows(),
            RiderTable(std::make_shared<racedata::Masters>(installation())), MasterComparison::Of::data);
    };
    MasterComparison comparison = compared();
    ASSERT_TRUE(comparison.next());
    MasterComparison(comparison).changeTheRest([](qint64 done, qint64 whole) { return done < whole; });
    EXPECT_EQ(shown("club='Other'"), "1; 1; 1") << "cancelled";
    comparison.changeTheRest();
    EXPECT_EQ(comparison.differences(), 2);
    EXPECT_FALSE(comparison.next());
    EXPECT_EQ(shown("club='Other'"), "1; 0; 0");

    run("UPDATE master SET DNI='40.000.003-X',club='Other' WHERE id=3");
    EXPECT_TRUE(compared().next()) << "the same number in another writing";

    // A word in place of the number is nobody's.
    run("UPDATE master SET DNI='PENDENT'");
    racedata::Masters(installation()).store([](Transaction& t) { t.run("UPDATE master SET DNI='PENDENT'"); });
    MasterComparison withoutNumbers = compared();
    ASSERT_TRUE(withoutNumbers.next());
    withoutNumbers.changeTheRest();
    EXPECT_EQ(shown("nom"), "Oriol; Marc; Pau");
}

TEST_F(Exchange, AFatherIsNotComparedWithTheSonWhoHasHisNumber)
{
    run("UPDATE master SET DNI='46111222',nom='Pau',cognom1='Roca',cognom2='Serra',codiUCI='ESP20050303' WHERE id=1");
    Rider father = ridersOf(*race_).front();
    father.nom = "Joan";
    father.cognom2 = "Vila";
    father.codiUCI = "ESP19800303";
    const RiderTable list(race_), masters(std::make_shared<racedata::Masters>(installation()));
    for (const char* number : {"46111222", "46111222X"}) {
        father.DNI = number;
        racedata::Masters(installation()).store([](Transaction& t) { t.run("DELETE FROM master"); });
        addHolders("master", {father});
        EXPECT_FALSE(MasterComparison(list, rows(), masters, MasterComparison::Of::data).next()) << number;
    }
}

TEST_F(Exchange, ANumberThatHasLostItsFirstZerosInASpreadsheetIsComparedAndStaysWholeInTheMaster)
{
    std::vector<Rider> holders = {ridersOf(*race_).front()};
    holders[0].DNI = "06111222X";
    addHolders("master", holders);
    const RiderTable list(race_), masters(std::make_shared<racedata::Masters>(installation()));
    for (const char* number : {"6111222", "06111222", "6111222X"}) {
        run("UPDATE master SET DNI='" + QString(number) + "' WHERE id=1");
        const auto pair = MasterComparison(list, rows(), masters, MasterComparison::Of::data).next();
        ASSERT_TRUE(pair) << number;
        apply(TransferAnswer::canviarMaster, {}, list, {masters, pair->delMaster, pair->inscrit});
        EXPECT_EQ(masters.stored(pair->delMaster.id).DNI, "06111222X");
        apply(TransferAnswer::canviarInscripcio, {}, list, {masters, pair->delMaster, pair->inscrit});
        EXPECT_EQ(shown("DNI").split("; ").first(), "06111222X");
    }
}

TEST_F(Exchange, WhatAnImportOrAComparisonEmptiesAtSprintsIsTold)
{
    const QString file = race_->file(racedata::sprintFileOf(1));
    racedata::gravaEsprints(file, {{racedata::Sprint{5, 1}}, 1}); // nobody carries 5 yet
    EXPECT_TRUE(takeText(imports::bibs, "5,40000002\n6,40000003\n").toCheck.contains(": 5"));

    racedata::gravaEsprints(file, {{racedata::Sprint{8, 1}}, 1});
    std::vector<Rider> holders = test::someRiders(3);
    for (Rider& holder : holders)
        holder.dorsal += 6;
    addHolders("master", holders);
    MasterComparison comparison(RiderTable(race_), rows(),
        RiderTable(std::make_shared<racedata::Masters>(installation())), MasterComparison::Of::bibs);
    ASSERT_TRUE(comparison.next());
    EXPECT_TRUE(comparison.changeTheRest().contains(": 8"));
}

TEST_F(Exchange, OfBibsOnlyThoseThatTheMasterHasAreComparedAndOneThatIsTakenIsNamed)
{
    std::vector<Rider> holders = test::someRiders(3);
    holders[0].dorsal = 0;
    holders[1].dorsal = 3;
    addHolders("master", holders);
    const RiderTable list(race_), masters(std::make_shared<racedata::Masters>(installation()));
    MasterComparison comparison(list, rows(), masters, MasterComparison::Of::bibs);
    const MasterComparison::Pair pair = comparison.next().value();
    EXPECT_EQ(pair.inscrit.dorsal, 2);
    const auto remark
        = apply(TransferAnswer::canviarInscripcio, comparison.options, list, {masters, pair.delMaster, pair.inscrit});
    EXPECT_TRUE(remark->contains(holders[2].cognom1)) << qPrintable(*remark);
    EXPECT_FALSE(comparison.next());

    racedata::Masters(installation()).store([](Transaction& t) { t.run("UPDATE master SET dorsal=1+(id=1)"); });
    MasterComparison byItself(list, rows(), masters, MasterComparison::Of::bibs);
    ASSERT_TRUE(byItself.next());
    EXPECT_EQ(byItself.changeTheRest(), text::repeatedBibs.with(1, "1"));
    EXPECT_EQ(shown("dorsal"), "2; 1; 1");
}

TEST_F(Exchange, OfWhomTheMasterKnowsLessTheComparisonDoesNotAsk)
{
    std::vector<Rider> holders = ridersOf(*race_);
    holders[0].llicencia = holders[0].categoria = holders[0].club = holders[0].publicitat = "";
    holders[1].codiUCI = holders[1].DNI;
    run("UPDATE master SET club='',nTransponder='AB1' WHERE id=3");
    addHolders("master", holders);
    MasterComparison comparison(RiderTable(race_), rows(),
        RiderTable(std::make_shared<racedata::Masters>(installation())), MasterComparison::Of::data);
    EXPECT_EQ(comparison.next().value().inscrit.id, 3);
    EXPECT_FALSE(comparison.next());
}

TEST_F(Exchange, AWrongLicenceIsPutRightWhereTheIdentityNumberIsTheLicence)
{
    run("UPDATE master SET llicencia=DNI");
    const QByteArray copy = platform::bytesOf(exportarCorredorsCSV(rows()));
    addHolders("master", ridersOf(*race_));
    const RiderTable list(race_), masters(std::make_shared<racedata::Masters>(installation()));
    const auto enter
        = [this](const QString& licence) { run("UPDATE master SET llicencia='" + licence + "' WHERE dorsal=2"); };
    const auto licence
        = [this] { return findRider(race_->database(), "master", racedata::Field::dorsal, "2")->llicencia; };
    const QString right = licence();

    enter("3003");
    MasterComparison comparison(list, rows(), masters, MasterComparison::Of::data);
    const MasterComparison::Pair pair = comparison.next().value();
    apply(TransferAnswer::canviarInscripcio, {}, list, {masters, pair.delMaster, pair.inscrit});
    EXPECT_EQ(licence(), right);

    enter("3003");
    MasterComparison byItself(list, rows(), masters, MasterComparison::Of::data);
    ASSERT_TRUE(byItself.next());
    byItself.changeTheRest();
    EXPECT_EQ(licence(), "3003") << "the other one may have been filled in, and nobody has looked";

    takeText(imports::textCopy, copy);
    EXPECT_EQ(licence(), right);
    enter("10099988877");
    takeText(imports::textCopy, copy);
    EXPECT_EQ(licence(), "10099988877");

    run("UPDATE master SET llicencia=DNI,DNI=DNI||'X'"); // the letter was added later
    const QByteArray lettered = platform::bytesOf(exportarCorredorsCSV(rows()));
    enter("10099988877");
    takeText(imports::textCopy, lettered);
    EXPECT_EQ(licence(), "10099988877");
}

TEST_F(Exchange, ACategoryOfTheMasterThatTheRaceDoesNotAdmitStaysThere)
{
    race_->changeRecord([](common::RegistreCursa& record) { record.categoriaCursa = "ELITES_SUB23"; });
    run("INSERT INTO categorias(categoria,ELITES_SUB23) VALUES('ELITE','*'),('JUNIO','')");
    run("UPDATE master SET categoria='ELITE'");
    std::vector<Rider> holders = ridersOf(*race_);
    for (Rider& holder : holders)
        holder.categoria = "JUNIO", holder.club = "C.C. Nou";
    addHolders("master", holders);
    const RiderTable list(race_), masters(std::make_shared<racedata::Masters>(installation()));
    MasterComparison comparison(list, rows(), masters, MasterComparison::Of::data);
    const MasterComparison::Pair pair = comparison.next().value();
    const auto remark
        = apply(TransferAnswer::canviarInscripcio, {}, list, {masters, pair.delMaster, pair.inscrit}).value();
    EXPECT_TRUE(remark.contains(pair.inscrit.cognom1 + " (JUNIO)")) << qPrintable(remark);
    ASSERT_TRUE(comparison.next());
    EXPECT_TRUE(comparison.changeTheRest().contains("(JUNIO), "));
    EXPECT_EQ(shown("categoria,club"), "ELITE|C.C. Nou; ELITE|C.C. Nou; ELITE|C.C. Nou");
}

TEST_F(Exchange, AFinisherWhomOthersGiveACategoryOfAnotherRaceComesInThereAndABackupStaysAsItWas)
{
    race_->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    run("UPDATE master SET temps='01:00:00',retirat='',arribada=max(1,id-1),"
        "categoria=CASE id WHEN 1 THEN 'ELITE' ELSE 'SUB23' END");
    const RiderTable list(race_), masters(std::make_shared<racedata::Masters>(installation()));
    list.store([](Transaction& t) { racedata::copiaSeguretatTaula(t, "master", racedata::manualBackup); });

    const auto other = race(3, "Altra");
    std::vector<Rider> holders = ridersOf(*other);
    for (Rider& holder : holders)
        holder.categoria = "SUB23";
    addHolders("master", holders);
    other->store({}, [](Transaction& t) { t.run("UPDATE master SET categoria='SUB23'"); });

    const auto compared = [&](const auto& answer) {
        MasterComparison comparison(list, rows(), masters, MasterComparison::Of::data);
        return answer(comparison, comparison.next().value());
    };
    const std::function<QString()> ways[] = {
        [&] { return compared([](MasterComparison& walk, const auto&) { return walk.changeTheRest(); }); },
        [&] {
            return compared([&](const MasterComparison&, const MasterComparison::Pair& pair) {
                return apply(TransferAnswer::canviarInscripcio, {}, list, {masters, pair.delMaster, pair.inscrit})
                    .value();
            });
        },
        [&] {
            ImportTarget target{"master"};
            target.event = list.eventPlan();
            const ImportFormat& format = imports::otherRaceMerged;
            return runImport(race_->database().path(), format, format.read(other->database().path()), target).toCheck;
        },
    };
    const QString told
        = text::timeOfOtherRace.with("1 Vidal, Oriol (01:00:00)") + u'\n' + text::orderOfArrivalGuessed.with(1);
    for (const auto& change : ways) {
        EXPECT_EQ(change(), told);
        EXPECT_EQ(shown("categoria,arribada"), "SUB23|3; SUB23|1; SUB23|2");
        EXPECT_EQ(recuperaCopiaSeguretat(list, racedata::manualBackup), QString());
        EXPECT_EQ(shown("categoria,arribada"), "ELITE|1; SUB23|1; SUB23|2");
    }
}

}
