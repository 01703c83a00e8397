#include "racedata/masters/passed_riders.h"

#include "racedata/masters/masters.h"
#include "support/office.h"

namespace racedata {

using PassedRiders = test::Office;

TEST_F(PassedRiders, OnlyThoseWhomTheMasterDoesNotKnowAreAdded)
{
    const auto entered = race(6);
    Masters masters(installation());
    masters.store([](platform::Transaction& transaction) {
        transaction.run("DELETE FROM master");
        for (Rider& rider : test::someRiders(3))
            addRow(transaction, principalMaster, rider, entryColumns());
    });
    // 1 is known by identity, 2 by licence, 3 by name; 4 and 5 have no numbers and are two new riders.
    entered->store(common::Change::riders, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET dorsal=dorsal+100, copa=CASE dorsal WHEN 5 THEN '*' ELSE '' END");
        transaction.run("UPDATE master SET nom='Altre' WHERE dorsal<=102");
        transaction.run("UPDATE master SET DNI='' WHERE dorsal BETWEEN 102 AND 105");
        transaction.run("UPDATE master SET llicencia='', cognom1=upper(cognom1) WHERE dorsal BETWEEN 103 AND 105");
    });

    const auto pass = [&](const platform::Reached& reached) {
        return passaInscripcioAMaster(
            entered->database(), masters.path(), principalMaster, DorsalsDelMaster::marcats, reached)
            .added;
    };
    EXPECT_EQ(pass([](qint64 done, qint64 whole) { return done < whole; }), 0) << "cancelled at the very end";
    EXPECT_EQ(pass({}), 3);

    const auto bibs = [&] {
        return masters.database().read(
            "SELECT dorsal FROM master ORDER BY id", {}, [](const auto& row) { return row.number(0); });
    };
    EXPECT_EQ(bibs(), (std::vector{1, 2, 3, 0, 105, 0}));

    // The number of 4 has become known meanwhile.
    entered->store(common::Change::riders,
        [](platform::Transaction& transaction) { transaction.run("UPDATE master SET DNI='777' WHERE dorsal=104"); });
    EXPECT_EQ(pass({}), 0);
    EXPECT_EQ(masters.database().number("SELECT count(*) FROM master WHERE DNI='777' AND id=4"), 1);
    EXPECT_EQ(bibs().size(), 6u);
}

}
