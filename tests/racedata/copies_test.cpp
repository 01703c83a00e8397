#include "racedata/entries/merged_entries.h"

#include "racedata/backups.h"
#include "racedata/laps/finish_and_laps.h"
#include "racedata/timing/kept_starts.h"
#include "support/office.h"

namespace racedata {

namespace {

class Copies : public test::Office {
protected:
    static void set(common::Race& race, const QString& values)
    {
        race.store(common::Change::riders,
            [&](platform::Transaction& transaction) { transaction.run("UPDATE master SET " + values); });
    }
};

TEST_F(Copies, AListThatKeepsNoStartsOrTranspondersTakesNobodysAway)
{
    const auto here = race(2, "Aquest ordinador");
    const auto there = race(2, "L'altre ordinador");
    const auto merged = [&] {
        here->store(common::Change::riders,
            [&](platform::Transaction& transaction) { importaInscripcio(there->database(), transaction); });
        QStringList riders;
        for (const Rider& rider : ridersOf(*here))
            riders << rider.nom + u' ' + letterOf(rider.retirat) + u' ' + rider.tempsSortida + u' '
                    + rider.nTransponder;
        return riders;
    };
    set(*here, "tempsSortida='00:0'||dorsal||':00:000',orden=dorsal,nTransponder='X'||dorsal,retirat='R'");
    set(*there, "nom='Nou'");
    EXPECT_EQ(merged(), (QStringList{"Nou R 00:01:00:000 X1", "Nou R 00:02:00:000 X2"}));
    set(*there, "nTransponder=CASE dorsal WHEN 1 THEN 'Y1' ELSE '' END");
    EXPECT_EQ(merged(), (QStringList{"Nou R 00:01:00:000 Y1", "Nou R 00:02:00:000 "})) << "here one was taken back";
}

TEST_F(Copies, WhoHasEndedOneRaceOfTheDayKeepsItWhenTheOtherComputerHasHimInTheNext)
{
    const auto here = race(1, "Aquest ordinador");
    const auto there = race(1, "L'altre ordinador");
    set(*here, "numCursa=1,retirat='',tempsSortida='00:01:00:000'");
    set(*there, "numCursa=2,dorsal=101,tempsSortida='03:01:00:000'");
    for (const char* name : {"Pau", "Pau", "Paul"}) {
        set(*there, QString("nom='%1'").arg(name));
        here->store(common::Change::riders,
            [&](platform::Transaction& transaction) { importaInscripcio(there->database(), transaction); });
        QStringList riders;
        for (const Rider& rider : ridersOf(*here))
            riders << QString("%1 %2 ").arg(rider.numCursa).arg(rider.dorsal) + rider.tempsSortida;
        EXPECT_EQ(riders, (QStringList{"1 1 00:01:00:000", "2 101 03:01:00:000"}));
    }
}

TEST_F(Copies, RidersWithoutLicenceAreToldByNameAndGetANumberOfTheirOwn)
{
    const auto here = race(2, "Segona cursa");
    const auto there = race(2, "Primera cursa");
    // Bib 2 is somebody else here, and she of bib 1 rode with 2 there.
    set(*here, "DNI='00000000'||dorsal,llicencia=DNI,cognom2='',cognom1=CASE dorsal WHEN 1 THEN 'Roca' ELSE 'Mas' END");
    set(*here, "llicencia=DNI,nom='Anna',codiUCI='ESP20010101'");
    set(*there, "DNI='00000000'||dorsal,cognom2='',cognom1=CASE dorsal WHEN 2 THEN 'Roca' ELSE 'Puig' END");
    set(*there, "llicencia=DNI,nom='Anna',codiUCI='ESP20010101'");
    for (int time = 1; time <= 2; ++time) {
        here->store(common::Change::riders,
            [&](platform::Transaction& transaction) { importaInscripcio(there->database(), transaction); });
        QStringList riders;
        for (const Rider& rider : ridersOf(*here))
            riders << rider.cognom1 + u' ' + rider.DNI;
        riders.sort();
        EXPECT_EQ(riders, (QStringList{"Mas 000000002", "Puig 000010000", "Roca 000000001"}));
    }
}

TEST_F(Copies, NamesakesAndCorrectionsReachTheOtherStages)
{
    const auto first = race(4, "Primera etapa");
    const auto second = race(0, "Segona etapa");
    const auto handedOn = [&] {
        second->store(common::Change::riders,
            [&](platform::Transaction& transaction) { sincronitzaInscripcio(first->database(), transaction); });
        QStringList riders;
        for (const Rider& rider : ridersOf(*second, "ORDER BY dorsal"))
            riders << rider.nom + u' ' + rider.cognom1 + u' ' + rider.DNI;
        return riders;
    };
    set(*first,
        "nom='Pau',cognom1='Mas',cognom2='',llicencia='DIA',DNI=CASE WHEN dorsal<3 THEN DNI ELSE 'DNI-'||dorsal END");
    set(*first, "nom=CASE dorsal WHEN 4 THEN 'Desconocido' ELSE nom END,codiUCI=''");
    const QStringList entered = {"Pau Mas 40000001", "Pau Mas 40000002", "Pau Mas DNI-3", "Desconocido Mas DNI-4"};
    EXPECT_EQ(handedOn(), entered);
    EXPECT_EQ(handedOn(), entered);
    set(*first, "DNI=CASE dorsal WHEN 1 THEN DNI||'X' WHEN 2 THEN '41000002' ELSE DNI END");
    set(*first, "nom=CASE dorsal WHEN 4 THEN 'Jan' ELSE nom END,cognom1=CASE dorsal WHEN 3 THEN 'Maas' ELSE 'Mas' END");
    EXPECT_EQ(handedOn(), (QStringList{"Pau Mas 40000001X", "Pau Mas 41000002", "Pau Maas DNI-3", "Jan Mas DNI-4"}));
    set(*first, "eMail='pau@example.org',mobil='600000001'");
    handedOn();
    EXPECT_EQ(ridersOf(*second)[0].eMail + ridersOf(*second)[0].mobil, "pau@example.org600000001");
    set(*first, "mobil=CASE dorsal WHEN 1 THEN '' ELSE '600000002' END");
    handedOn();
    EXPECT_EQ(ridersOf(*second)[0].mobil + ridersOf(*second)[1].mobil, "600000001600000002");
}

/// The race has been updated since: its list has a column more than the copies that it keeps of it.
TEST_F(Copies, OfAnOlderRaceAreReadAsTheyAre)
{
    const auto race = this->race(2);
    race->changeRecord([&](common::RegistreCursa& record) {
        record.modalitat = installation().word(common::RaceType::contrarrellotgeIndividual);
    });
    set(*race, "orden=dorsal,tempsSortida='00:0'||dorsal||':00:000'");
    race->store(common::Change::riders, [&](platform::Transaction& transaction) {
        keepResultsOfFinish(transaction);
        joinLapsWithFinish(transaction, *race, ridersOf(*race));
        copiaSeguretatTaula(transaction, "master", manualBackup);
        keepStarts(transaction, Condition::rider(2));
        transaction.run("DELETE FROM master WHERE id=2");
        for (const char* const copy : {"masterVoltes", "masterAbansVoltes", "sortidesGuardades"})
            transaction.run(QString("ALTER TABLE %1 DROP COLUMN publicitat").arg(copy));
    });
    EXPECT_FALSE(hasArrivalsOfFinish(race->database()));
    EXPECT_TRUE(correctedAtFinish(*race, [](const Rider&) { return true; }).empty());
    race->store(common::Change::riders, [&](platform::Transaction& transaction) {
        StartsBesideCopy starts(transaction, *race, manualBackup);
        replaceByBackup(transaction, "master", manualBackup);
        transaction.run("UPDATE master SET orden=0,tempsSortida=''");
        EXPECT_EQ(starts.follow(), "");
    });
    EXPECT_EQ(ridersOf(*race).back().tempsSortida, "00:02:00:000");
}

}

}
