#include "timetrial/exchange/other_race.h"
#include "timetrial/trial_fixture.h"

#include "common/stored_names.h"
#include "support/series/season.h"

namespace timetrial {

class OtherRaceTest : public TrialFixture { };

TEST_F(OtherRaceTest, EntriesThatComeIntoALaterStageHoldInAllOfThem)
{
    test::Season tour(installation(), test::Season::Kind::stages);
    for (int stage = 1; stage <= 2; ++stage)
        tour.addRace({test::unplaced(1, racedata::Status::notArrived)}, {}, [&](common::RegistreCursa& record) {
            record.modalitat = installation().word(Type::contrarrellotgeIndividual);
        });
    race_ = tour.race(2);
    open();
    const QString there = race_->file("allà.mdb");
    platform::copyFile(race_->file(files::raceDatabase), there);
    platform::Database database(there);
    platform::Transaction transaction(database);
    transaction.run("UPDATE master SET dorsal=7,nTransponder='CHIP7'");
    transaction.commit();

    EXPECT_EQ(importRegistrations(*trial_, there).remarks.join(QString()), QString());
    const racedata::Rider first = ridersOf(*tour.race(1)).front();
    EXPECT_EQ(std::pair(first.dorsal, first.nTransponder), std::pair(7, QString("CHIP7")));
}

}
