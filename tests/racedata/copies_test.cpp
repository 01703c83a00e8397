#include "racedata/copies.h"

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

}

}
