#include "common/race/race_archive.h"

#include "common/race/race.h"
#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "support/office.h"
#include "support/series/season.h"

#ifdef Q_OS_LINUX
#include <fcntl.h>
#include <unistd.h>
#endif

namespace common {

using platform::joined;

class RaceArchiveTest : public test::Office {
protected:
    /// A stage race of two stages.
    test::Season tour() const
    {
        test::Season tour(installation(), test::Season::Kind::stages);
        for (int stage = 1; stage <= 2; ++stage)
            tour.addRace({test::timed(1, 1, "01:00:00")});
        return tour;
    }

    const QString former_ = "C:\\La d'abans.zip";
};

/// All files below a folder with their contents, but for their journeys; of a race's database, which SQLite copies, how
/// many riders it holds.
QMap<QString, QByteArray> contentsOf(const QString& folder)
{
    QMap<QString, QByteArray> contents;
    for (const QString& name : platform::fileNames(folder))
        contents[name] = name == files::raceDatabase
            ? QByteArray::number(platform::Database(joined(folder, name)).number("SELECT count(*) FROM master"))
            : *platform::readBytes(joined(folder, name));
    contents.remove(journeysName);
    for (const QString& name : platform::folderNames(folder)) {
        const auto below = contentsOf(joined(folder, name));
        for (auto file = below.begin(); file != below.end(); ++file)
            contents[joined(name, file.key())] = *file;
    }
    return contents;
}

TEST_F(RaceArchiveTest, ARaceReplacesTheOneOfItsNameWhole)
{
    const auto race = this->race(5);
    platform::writeBytes(race->file(files::raceRecord) + ".BackUp", "x");
    const auto packed = contentsOf(race->folder());
    platform::makeFolder(race->file(".0123.new"));
    platform::writeBytes(race->file(".0123.new\\x.dat"), "x");
    const QString archive = "C:\\" + platform::nameOf(race->folder()) + ".zip";
    ASSERT_TRUE(packRaces(race->folder(), archive));
    race->store(Change::riders, [](platform::Transaction& t) { t.run("DELETE FROM master"); });
    platform::writeLines(race->file("Nota posterior.txt"), {"x"});
    const auto worked = contentsOf(race->folder());

    const RaceArchive made(archive);
    EXPECT_FALSE(made.isSeries());
    EXPECT_EQ(made.folderName(), platform::nameOf(race->folder()));
    const auto unpack = [&](const RaceArchive& packed) {
        race->letGoWhile([&] {
            EXPECT_TRUE(packed.unpack(race->folder(), former_));
            return race->folder();
        });
    };
    unpack(made);
    EXPECT_EQ(contentsOf(race->folder()), packed);
    unpack(RaceArchive(former_));
    EXPECT_EQ(contentsOf(race->folder()), worked);
}

TEST_F(RaceArchiveTest, ADamagedRaceIsReplacedTooAndKeptAsItLies)
{
    const QString folder = race(5)->folder();
    ASSERT_TRUE(packRaces(folder, "C:\\Cursa.zip"));
    platform::writeBytes(joined(folder, files::raceDatabase), "malmesa");
    EXPECT_FALSE(RaceArchive("C:\\Cursa.zip").lacksWorkOn(folder).isEmpty());
    EXPECT_TRUE(RaceArchive("C:\\Cursa.zip").unpack(folder, former_));
    EXPECT_EQ(contentsOf(folder)[files::raceDatabase], "5");
    const QString kept = joined(platform::nameOf(folder), files::raceDatabase).replace(u'\\', u'/');
    EXPECT_EQ(platform::Archive(former_).read(kept), "malmesa");
}

/// Races that are worked on here and on a second computer, and go to and fro.
class TravellingRaces : public RaceArchiveTest {
protected:
    static void work(const QString& race, const char* change)
    {
        platform::Database database(joined(race, files::raceDatabase));
        platform::Transaction transaction(database);
        transaction.run(change);
        transaction.commit();
    }
    QStringList lacked(const QString& archive) const { return RaceArchive(archive).lacksWorkOn(here_); }

    QString here_;
    const QString there_ = "C:\\26-05-01 A l'altre ordinador";
    const QString archive_ = "C:\\Cursa.zip", first_ = "C:\\Primera.zip";
};

TEST_F(TravellingRaces, AnArchiveKnowsWhatItLacksAndWhatItHoldsAlone)
{
    here_ = race(5)->folder();
    const QStringList something = {platform::nameOf(here_)}, nothing;
    ASSERT_TRUE(packRaces(here_, first_));
    ASSERT_TRUE(RaceArchive(first_).unpack(there_, former_));
    ASSERT_TRUE(packRaces(there_, archive_));
    EXPECT_EQ(lacked(archive_), nothing) << "nobody has worked";

    work(there_, "UPDATE master SET nom='Joan' WHERE id=2");
    EXPECT_EQ(RaceArchive(archive_).holdsOtherWorkThan(there_), nothing);
    ASSERT_TRUE(packRaces(there_, archive_));
    EXPECT_FALSE(RaceArchive(archive_).holdsOtherWorkThan(here_).isEmpty());
    EXPECT_EQ(lacked(archive_), nothing) << "only there";

    platform::writeLines(joined(here_, "01Primers.txt"), {"els resultats, només mirats"});
    EXPECT_EQ(lacked(archive_), nothing);
    work(here_, "UPDATE master SET club='Penya' WHERE id=1");
    EXPECT_EQ(lacked(archive_), something) << "both, whoever was later";

    platform::writeLines(joined(there_, files::officialRemarks), {"Una caiguda"});
    ASSERT_TRUE(packRaces(there_, archive_));
    ASSERT_TRUE(RaceArchive(archive_).unpack(here_, former_));
    EXPECT_EQ(lacked(archive_), nothing);
    EXPECT_EQ(lacked(first_), something) << "it is from before that";
    EXPECT_EQ(lacked(former_), something);
}

TEST_F(TravellingRaces, WhatWasChangedBackAfterTheRaceHadLeftIsWork)
{
    here_ = race(5)->folder();
    for (const char* name : {"Pere", "Pau", "Pere"}) {
        work(here_, ("UPDATE master SET nom='" + std::string(name) + "' WHERE id=1").c_str());
        ASSERT_TRUE(packRaces(here_, archive_));
        if (std::string(name) == "Pau")
            ASSERT_TRUE(RaceArchive(archive_).unpack(there_, former_));
    }
    work(there_, "UPDATE master SET nom='Anna' WHERE id=2");
    ASSERT_TRUE(packRaces(there_, archive_));
    EXPECT_FALSE(lacked(archive_).isEmpty());
}

TEST_F(TravellingRaces, WhatPeopleTypeIsWorkAlsoInATextFile)
{
    here_ = race(5)->folder();
    for (const char* typed : {"Impracta.txt", "control de pas 001.txt", "Sprints.txt", "Keirin_1serie1A.txt"}) {
        noteAsUntouched(here_);
        platform::writeLines(joined(here_, typed), {"31"});
        EXPECT_TRUE(wasWorkedOn(here_)) << typed;
    }
}

TEST_F(TravellingRaces, RacesOfASeriesAreKnownByWhateverName)
{
    const test::Season tour = this->tour();
    here_ = tour.folder();
    ASSERT_TRUE(packRaces(here_, archive_));
    platform::move(tour.race(1)->folder(), joined(here_, "26-04-01 Amb un altre nom"));
    platform::removeFolder(tour.race(2)->folder());
    EXPECT_TRUE(RaceArchive(archive_).holdsOtherWorkThan(here_).isEmpty());
    EXPECT_TRUE(lacked(archive_).isEmpty());
}

#ifdef Q_OS_LINUX
/// As another computer would find the file. Closing it ends this program's locks, so it can be asked only once.
bool isLocked(const QString& path)
{
    const int file = open(QFile::encodeName(platform::realPath(path)).constData(), O_RDWR);
    struct flock lock = {.l_type = F_WRLCK, .l_whence = SEEK_SET, .l_start = 0, .l_len = 0, .l_pid = 0};
    fcntl(file, F_OFD_GETLK, &lock);
    close(file);
    return lock.l_type != F_UNLCK;
}

TEST_F(RaceArchiveTest, WhoeverReadsTheRaceMeanwhileKeepsItsLock)
{
    const auto race = this->race(5);
    bool isPacked = false;
    race->database().each("SELECT id FROM master", {}, [&](const platform::Row&) {
        if (std::exchange(isPacked, true))
            return;
        packRaces(race->folder(), "C:\\Cursa.zip");
        EXPECT_TRUE(isLocked(race->file(files::raceDatabase)));
    });
    EXPECT_TRUE(isPacked);
}
#endif

TEST_F(RaceArchiveTest, ASeriesKeepsTheFoldersOfItsRaces)
{
    const test::Season tour = this->tour();
    const auto packed = contentsOf(tour.folder());
    ASSERT_TRUE(packRaces(tour.folder(), "C:\\Volta.zip"));
    const RaceArchive made("C:\\Volta.zip");
    EXPECT_TRUE(made.isSeries());
    EXPECT_TRUE(made.race()->isStageRace());
    EXPECT_TRUE(made.unpack(joined(installation().folders().volta, "007 Volta"), former_));
    EXPECT_EQ(contentsOf(joined(installation().folders().volta, "007 Volta")).keys(), packed.keys());
}

TEST_F(RaceArchiveTest, WhatIsTornOrNoRaceLeavesTheRaceThatWasThere)
{
    const auto race = this->race(5);
    const auto before = contentsOf(race->folder());
    const QString archive = "C:\\" + platform::nameOf(race->folder()) + ".zip";
    packRaces(race->folder(), archive);
    EXPECT_THROW(RaceArchive(archive).unpack(race->folder(), "C:\\Cap carpeta\\La d'abans.zip"), platform::Failure);
    EXPECT_EQ(contentsOf(race->folder()), before) << "what cannot be kept is not replaced";
    QByteArray bytes = *platform::readBytes(archive);
    const qsizetype inDatabase = bytes.indexOf(files::raceDatabase.toLatin1()) + 200;
    bytes[inDatabase] = char(~bytes[inDatabase]);
    platform::writeBytes(archive, bytes);
    EXPECT_THROW(RaceArchive(archive).unpack(race->folder(), former_), platform::Failure);
    EXPECT_EQ(contentsOf(race->folder()), before);
    EXPECT_FALSE(platform::exists(former_));

    platform::pack(installation().folders().punts, "C:\\punts.zip");
    EXPECT_THROW(RaceArchive("C:\\punts.zip"), platform::Failure);
}

}
