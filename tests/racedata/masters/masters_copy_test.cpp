#include "racedata/masters/masters_copy.h"

#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/database.h"
#include "racedata/clubs/saved_teams.h"
#include "racedata/conditions.h"
#include "support/office.h"

namespace racedata {

class MastersCopyTest : public test::Office {
protected:
    QString masters() const { return platform::joined(installation().folders().masters, "masters.mdb"); }
    int holders() const { return platform::Database(masters()).number("SELECT count(*) FROM master"); }
    void add(int holders) const
    {
        platform::Database database(masters());
        platform::Transaction transaction(database);
        for (Rider& rider : test::someRiders(holders))
            addRow(transaction, "master", rider, entryColumns());
        transaction.commit();
    }
    const QString archive_ = "C:\\" + nameOfMastersCopy({2026, 12, 6});
};

TEST_F(MastersCopyTest, BringsTheHoldersBackAndNothingElse)
{
    EXPECT_EQ(archive_, "C:\\Copia_Masters_06-12-2026.zip");
    add(3);
    ASSERT_TRUE(guardaCopiaMasters(installation().folders(), archive_));
    add(4);
    carregaCopiaMasters(installation().folders(), platform::Archive(archive_));
    EXPECT_EQ(holders(), 3);
    EXPECT_EQ(platform::Database(masters()).readOne(
                  "SELECT fechaCarga FROM comprobacion", {}, [](const platform::Row& row) { return row.text(0); }),
        QDate::currentDate().toString("dd/MM/yyyy"));
}

TEST_F(MastersCopyTest, WhoeverWasEnteredSinceIsKeptInACopyToo)
{
    ASSERT_TRUE(guardaCopiaMasters(installation().folders(), archive_));
    EXPECT_FALSE(holdRiders(installation().folders()));
    EXPECT_EQ(carregaCopiaMasters(installation().folders(), platform::Archive(archive_)), "");
    add(2);
    EXPECT_TRUE(holdRiders(installation().folders()));
    const QString former = carregaCopiaMasters(installation().folders(), platform::Archive(archive_));
    EXPECT_EQ(holders(), 0);
    carregaCopiaMasters(installation().folders(), platform::Archive(former));
    EXPECT_EQ(holders(), 2);

    platform::writeBytes(masters(), "malmesos");
    const QString damaged = carregaCopiaMasters(installation().folders(), platform::Archive(former));
    EXPECT_EQ(holders(), 2);
    EXPECT_EQ(platform::Archive(damaged).read("Copia_Masters.mdb"), "malmesos");
}

TEST_F(MastersCopyTest, HasTheRealClubsWhateverIsSwappedForThem)
{
    add(3);
    const auto clubs = [this] {
        return platform::Database(masters()).readOne("SELECT group_concat(club) FROM master ORDER BY id", {},
            [](const platform::Row& row) { return row.text(0); });
    };
    const auto before = clubs();
    {
        platform::Database database(masters());
        platform::Transaction transaction(database);
        const auto save = [&](const QString& name) {
            desaPerDorsal(
                transaction, "master", TeamText::club, platform::joined(installation().folders().masters, name));
        };
        save("master clubs.txt");
        posaCamp(transaction, "master", "club", "CATALUNYA");
        save("master clubs canviats.txt");
        transaction.commit();
    }
    ASSERT_TRUE(guardaCopiaMasters(installation().folders(), archive_));
    carregaCopiaMasters(installation().folders(), platform::Archive(archive_));
    EXPECT_EQ(clubs(), before);
    EXPECT_EQ(platform::fileNames(installation().folders().masters, "master clubs*"), QStringList());
}

TEST_F(MastersCopyTest, WhatIsNoCopyLeavesTheMastersAsTheyAre)
{
    add(3);
    const QString folder = "C:\\Copia_Masters";
    platform::makeFolder(folder);
    const auto loads = [&] {
        platform::pack(folder, archive_);
        carregaCopiaMasters(installation().folders(), platform::Archive(archive_));
    };
    platform::writeBytes(platform::joined(folder, "masters.mdb"), "x");
    EXPECT_THROW(loads(), platform::Failure);
    platform::writeBytes(platform::joined(folder, "Copia_Masters.mdb"), "no és cap base de dades");
    EXPECT_THROW(loads(), platform::Failure);
    platform::copyFile(
        installation().folders().plantilles + "\\cursa.mdb", platform::joined(folder, "Copia_Masters.mdb"));
    EXPECT_THROW(loads(), platform::Failure);
    EXPECT_EQ(holders(), 3);
    EXPECT_EQ(platform::fileNames(installation().folders().masters, "Copia*"), QStringList());
}

}
