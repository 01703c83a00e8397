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

}

}
