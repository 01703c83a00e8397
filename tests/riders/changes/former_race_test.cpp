#include "riders/changes/former_race.h"

#include "common/race/race_archive.h"
#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/backups.h"
#include "racedata/rows.h"
#include "racedata/status.h"
#include "riders/changes/recovery.h"
#include "support/office.h"
#include "support/series/season.h"

namespace riders {

class FormerRace : public test::Office {
protected:
    static int ridersIn(const common::Race& race) { return racedata::countRows(race.database(), tables::riders); }

    /// What last year has left beside the list.
    static void enterDay(const common::Race& race)
    {
        for (const char* name :
            {"MU1 -  Coll.pas", "Sprints_Madison_1.txt", "1volta1.vts", "RAVOD1.dat", "puntsAdEquips.pts"})
            platform::writeLines(race.file(name), {"1"});
    }
};

TEST_F(FormerRace, IsPackedAndLeavesTheSettingsToTheNextOne)
{
    const std::shared_ptr<common::Race> race = this->race(4);
    const RiderTable list(race);
    EXPECT_FALSE(hasFormerRace(list)) << "there is a list alone";
    platform::writeLines(race->file(files::notes), {"Sortida a la plaça"});
    enterDay(*race);
    race->store({}, [](platform::Transaction& transaction) {
        transaction.run("INSERT INTO xips1 DEFAULT VALUES");
        racedata::copiaSeguretatTaula(transaction, tables::riders, racedata::manualBackup);
    });
    EXPECT_TRUE(hasFormerRace(list));
    const int categories = racedata::countRows(race->database(), tables::categories);
    const QStringList before = platform::fileNames(race->folder());

    const QString archive = clearFormerRace(list);
    EXPECT_EQ(ridersIn(*race), 0);
    EXPECT_THROW(recuperaCopiaSeguretat(list, racedata::manualBackup), platform::Failure) << "it is packed, too";
    EXPECT_TRUE(race->database().isEmpty("xips1")) << "chips that are read again would be laps";
    EXPECT_EQ(racedata::countRows(race->database(), tables::categories), categories);
    EXPECT_FALSE(hasFormerRace(list));
    EXPECT_TRUE(platform::exists(race->file(files::notes)));
    EXPECT_TRUE(platform::exists(race->file(files::raceRecord)));

    const QString back = platform::joined(race->folderAround(), "Recuperada");
    EXPECT_TRUE(common::RaceArchive(archive).unpack(back, {}));
    const common::Race former(installation(), back);
    EXPECT_EQ(ridersIn(former), 4);
    for (const QString& name : before)
        EXPECT_TRUE(platform::exists(former.file(name))) << name.toStdString();
}

TEST_F(FormerRace, OfAStageRaceGoesFromAllStages)
{
    test::Season tour(installation(), test::Season::Kind::stages);
    for (int stage = 1; stage <= 3; ++stage)
        tour.addRace({test::unplaced(1, racedata::Status::arrived), test::unplaced(2, racedata::Status::withdrawn)});
    enterDay(*tour.race(3));
    EXPECT_FALSE(hasFormerRace(RiderTable(tour.race(2)))) << "riders are registered in the first one";
    const RiderTable first(tour.race(1));
    ASSERT_TRUE(hasFormerRace(first));

    const QString archive = clearFormerRace(first);
    for (int stage = 1; stage <= 3; ++stage)
        EXPECT_EQ(ridersIn(*tour.race(stage)), 0) << stage;
    EXPECT_FALSE(hasFormerRace(first));
    EXPECT_TRUE(common::RaceArchive(archive).isSeries());
}

}
