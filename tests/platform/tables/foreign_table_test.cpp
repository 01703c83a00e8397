#include "platform/tables/foreign_table.h"

#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/database.h"
#include "support/drives.h"

#include <gtest/gtest.h>

namespace platform {

class AForeignTable : public testing::Test {
protected:
    void SetUp() override
    {
        test::Drives::clear();
        makeFolder("C:\\");
    }

    static void add(const char* code)
    {
        Database database(path);
        Transaction transaction(database);
        transaction.run("INSERT INTO lecturas (trans, tiempo) VALUES (?, '10:00:00:000')", {QString(code)});
        transaction.commit();
    }

    static inline const QString path = "C:\\lecturasTRANS.mdb";
};

TEST_F(AForeignTable, GivesWhatHasComeSinceTheLastLook)
{
    Database::create(path, "lecturasTRANS");
    ForeignTable reads(path, "lecturas", {"trans", "tiempo"});
    EXPECT_EQ(reads.count(), 0);
    add("B-2");
    EXPECT_EQ(reads.count(), 1);
    add("A-1");
    EXPECT_EQ(reads.count(), 2);
    EXPECT_EQ(reads.rowsBehind(1), std::vector<QStringList>({{"A-1", "10:00:00:000"}}));
}

TEST_F(AForeignTable, MayBeKeptWithAWriteAheadLog)
{
    Database::create(path, "lecturasTRANS");
    const Database owner(path);
    owner.each("PRAGMA journal_mode=WAL", {}, [](const Row&) {});
    ForeignTable reads(path, "lecturas", {"trans"});
    for (int count = 1; count <= 3; ++count) {
        add("A-1");
        EXPECT_EQ(reads.count(), count);
    }
}

TEST_F(AForeignTable, SaysWhatIsWrongWithIt)
{
    ForeignTable missing(path, "lecturas", {"trans"});
    EXPECT_THROW(missing.count(), Failure);
    // No SQLite, so it is read as a file of Access.
    writeBytes(path, QByteArray("\0\1\0\0Standard Jet DB\0", 20) + QByteArray(9000, '\x55'));
    EXPECT_THROW(missing.count(), Failure);
    EXPECT_THROW(missing.rowsBehind(0), Failure);
    Database::create("C:\\other.mdb", "lecturasTRANS");
    EXPECT_THROW(ForeignTable("C:\\other.mdb", "Passings", {"trans"}).count(), Failure);
}

}
