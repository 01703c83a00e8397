#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/compaction.h"
#include "platform/tables/database.h"
#include "platform/tables/former_files.h"
#include "platform/texts.h"
#include "support/drives.h"
#include "support/killed.h"

#include <gtest/gtest.h>

#include <thread>

namespace platform {

class Databases : public testing::Test {
protected:
    void SetUp() override
    {
        test::Drives::clear();
        makeFolder("C:\\Brunvel");
        Database::create(path_, "cursa");
    }

    static int count(const Database& database) { return database.number("SELECT count(*) FROM master"); }

    static void addRider(Database& database, int bib)
    {
        Transaction transaction(database);
        transaction.run(
            "INSERT INTO master (dorsal, cognom1) VALUES (?,?)", {bib, QString("O'Brien; DROP TABLE master")});
        transaction.run("INSERT INTO equips (dorsal) VALUES (?)", {bib});
        transaction.commit();
    }

    const QString path_ = "C:\\Brunvel\\cursa.mdb";
};

TEST_F(Databases, WhatIsNotCommittedNeverHappened)
{
    Database database(path_);
    addRider(database, 7);
    {
        Transaction transaction(database);
        transaction.run("DELETE FROM master");
        EXPECT_THROW(transaction.run("UPDATE master SET noSuchColumn=1"), Failure);
    }
    const auto names = database.read("SELECT cognom1, dorsal FROM master", {},
        [](const Row& row) { return row.text("cognom1") + row.text("dorsal"); });
    EXPECT_EQ(names, std::vector<QString>{"O'Brien; DROP TABLE master7"});
}

TEST_F(Databases, ASecondComputerIsWaitedForAndThenNamed)
{
    Database first(path_);
    Database second(path_);
    {
        Transaction holds(first);
        QString said;
        try {
            addRider(second, 1);
        } catch (const Failure& failure) {
            said = failure.message();
        }
        EXPECT_EQ(said, QString(text::databaseBusy));
    }
    const int before = second.foreignVersion();
    addRider(first, 2);
    EXPECT_NE(second.foreignVersion(), before);
    EXPECT_EQ(count(second), 1);
}

TEST_F(Databases, ADriveThatDoesNotAnswerIsToldFromADamagedFileAndGoneOnWithWhenItIsBack)
{
    const auto failureOf = [](const auto& work) {
        try {
            work();
        } catch (const Failure& failure) {
            return failure.message();
        }
        return QString();
    };
    Database database(path_);
    addRider(database, 1);
    const QByteArray older = *readBytes(path_);
    addRider(database, 2);
    const QByteArray latest = *readBytes(path_);
    const int version = database.foreignVersion();
    test::unplugDriveOf(path_);
    EXPECT_EQ(failureOf([&] { count(database); }), text::driveSilent.with("C:"));
    EXPECT_EQ(failureOf([&] { addRider(database, 3); }), text::driveSilent.with("C:"));
    EXPECT_TRUE(database.isCutOff());

    writeBytes(path_, older);
    EXPECT_EQ(failureOf([&] { database.reconnect(); }), text::databaseOlder.with(path_)) << "a copy on another drive";
    EXPECT_TRUE(database.isCutOff());
    writeBytes(path_, latest);
    database.reconnect();
    EXPECT_FALSE(database.isCutOff());
    EXPECT_NE(database.foreignVersion(), version) << "who knows what was stored there";
    addRider(database, 3);
    EXPECT_EQ(count(database), 3);

    EXPECT_EQ(failureOf([&] { const Database other("E:\\Brunvel\\cursa.mdb"); }), text::driveSilent.with("E:"));
    const qsizetype header = 100;
    writeBytes(path_, latest.first(header) + QByteArray(latest.size() - header, 'x'));
    EXPECT_EQ(failureOf([&] { Database damaged(path_); }),
        text::databaseDamaged.with(path_, "database disk image is malformed"));
}

TEST_F(Databases, WhateverMomentTheProcessIsKilledCommandsAreWholeAndStoredOnesStay)
{
    int stored = 0;
    // A busy computer gets later moments, until something is stored.
    for (int moment = 5; moment <= (stored > 0 ? 60 : 30'000); moment += std::max(5, moment / 10)) {
        test::killedDuring(
            [&] {
                static Database database(path_);
                addRider(database, 1);
            },
            moment);
        const Database database(path_);
        EXPECT_EQ(count(database), database.number("SELECT count(*) FROM equips"));
        EXPECT_GE(count(database), stored);
        stored = count(database);
    }
    EXPECT_GT(stored, 0);
}

TEST_F(Databases, AfterAPowerCutFilesThatChangeWithATransactionAreAsOldOrAsNewAsItsRows)
{
    const QString kept = path_ + "-files-journal";
    const auto fileIn = [](const QString& folder) {
        return linesIn(folder + "\\Sprints.txt").join(u' ') + (exists(folder + "\\Acta.txt") ? "+" : "");
    };
    writeLines("C:\\Brunvel\\Sprints.txt", {"old"});
    Database database(path_);
    {
        Transaction givenUp(database);
        changeTogether(givenUp, {"Sprints.txt"});
        changeTogether(givenUp, {"Sprints.txt", "Acta.txt"});
        writeLines("C:\\Brunvel\\Sprints.txt", {"new"});
        writeLines("C:\\Brunvel\\Acta.txt", {"new"});
        makeFolder("C:\\cut");
        for (const QString& name : fileNames("C:\\Brunvel"))
            copyFile("C:\\Brunvel\\" + name, "C:\\cut\\" + name);
    }
    EXPECT_EQ(fileIn("C:\\Brunvel"), "old");
    EXPECT_EQ(fileIn("C:\\cut"), "new+");
    Database("C:\\cut\\cursa.mdb");
    EXPECT_EQ(fileIn("C:\\cut"), "old");

    QByteArray left;
    {
        Transaction transaction(database);
        changeTogether(transaction, {"Sprints.txt"});
        writeLines("C:\\Brunvel\\Sprints.txt", {"new"});
        left = readBytes(kept).value();
        transaction.commit();
    }
    EXPECT_FALSE(exists(kept));
    writeBytes(kept, left); // cut off between the commit and its removal
    addRider(database, 7);
    EXPECT_EQ(fileIn("C:\\Brunvel"), "new");
    EXPECT_FALSE(exists(kept));
}

TEST_F(Databases, AFullDiskIsToldWithTheNamesThatTheOperatorKnows)
{
    Database database(path_);
    const auto write = [](const QString& folder) { writeBytes(folder + "\\cursa.mdb", "x"); };
    const std::pair<std::function<void()>, QString> cases[] = {
        {[&] {
             Transaction transaction(database);
             changeTogether(transaction, {"Sprints.txt"});
         },
            path_},
        {[&] { buildFolder("C:\\Clàssica", write); }, "C:\\Clàssica\\cursa.mdb"},
    };
    for (const auto& [work, name] : cases) {
        const test::FullDisk full(0);
        try {
            work();
            ADD_FAILURE() << name.toStdString();
        } catch (const Failure& failure) {
            EXPECT_TRUE(failure.message().contains(u' ' + name + ": ")) << failure.what();
            EXPECT_EQ(failure.message().contains(text::formerFileStays), exists(name)) << failure.what();
        }
    }
}

TEST_F(Databases, AFullDiskIsSaidAndNothingIsLost)
{
    Database database(path_);
    addRider(database, 1);
    {
        const test::FullDisk full(1000);
        EXPECT_THROW(addRider(database, 2), Failure);
    }
    addRider(database, 3);
    EXPECT_EQ(count(database), 2);
}

TEST_F(Databases, TheDiskThatIsFullIsNamed)
{
    Database database(path_);
    database.number("PRAGMA max_page_count=1"); // no more room than it takes now
    try {
        for (int bib = 1; bib < 1000; ++bib)
            addRider(database, bib);
        ADD_FAILURE();
    } catch (const Failure& failure) {
        EXPECT_TRUE(failure.message().contains(" C: ")) << failure.what();
    }
}

TEST_F(Databases, AMissingOrDamagedFileIsAFailureAndIsLeftAlone)
{
    EXPECT_THROW(Database("C:\\Brunvel\\no.mdb"), Failure);
    EXPECT_FALSE(exists("C:\\Brunvel\\no.mdb"));
    const QByteArray other(5000, 'x');
    writeBytes(path_, other);
    EXPECT_THROW(Database{path_}, Failure);
    EXPECT_EQ(readBytes(path_), other);
}

TEST_F(Databases, ACompactedCopyIsWholeAndAFailedOneLeavesTheFormer)
{
    const QString copy = "C:\\Brunvel\\Copia.mdb";
    {
        Database database(path_);
        addRider(database, 7);
    }
    compactaBaseDades(path_, copy);
    EXPECT_EQ(count(Database(copy)), 1);
    try {
        const test::FullDisk full(1000);
        compactaBaseDades(path_, copy);
        ADD_FAILURE();
    } catch (const Failure& failure) {
        EXPECT_TRUE(failure.message().contains(copy)) << failure.what();
    }
    writeBytes(path_, QByteArray(5000, 'x'));
    EXPECT_THROW(compactaBaseDades(path_, copy), Failure);
    EXPECT_EQ(count(Database(copy)), 1);
}

}
