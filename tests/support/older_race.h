#pragma once
#include "common/race/race.h"

namespace test {

/// The registration list is as it was made once, when the next rider got the id of a deleted one, until the race is
/// opened again.
inline void giveIdsAgain(common::Race& race)
{
    race.store(common::Change::riders, [](platform::Transaction& transaction) {
        transaction.run("PRAGMA writable_schema=ON");
        transaction.run("DELETE FROM sqlite_master WHERE name='sqlite_sequence'");
        transaction.run("UPDATE sqlite_master SET sql=replace(sql,' AUTOINCREMENT','')");
    });
}

}
