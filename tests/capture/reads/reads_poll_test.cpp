#include "capture/reads/reads_poll.h"

#include "capture/reads/clearing.h"
#include "capture/texts.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/database.h"
#include "platform/tables/presence.h"
#include "support/devices/tag_reads.h"
#include "support/drives.h"

#include <QCoreApplication>
#include <QFile>

#include <gtest/gtest.h>

namespace capture {

using namespace std::chrono_literals;

/// An outside system that writes while a race is timed.
class CapturedReads : public testing::Test {
protected:
    void SetUp() override
    {
        test::Drives::clear();
        platform::makeFolder(race);
    }

    void connectTo(System system, const QString& reads, std::chrono::seconds settling = 0s)
    {
        poll_.reset();
        poll_.emplace(Connection{
            system, CourseLine::finish, 1, reads, CaptureState::path(race, CourseLine::finish, 1), {}, settling});
    }
    static void write(const QByteArray& bytes, QIODevice::OpenMode mode = QIODevice::Append)
    {
        QFile file(platform::realPath(exported));
        ASSERT_TRUE(file.open(mode));
        file.write(bytes);
    }
    static void pass(const char* code, const char* hour)
    {
        platform::Database database(transponders);
        platform::Transaction transaction(database);
        transaction.run("INSERT INTO lecturas (trans, tiempo) VALUES (?, ?)", {QString(code), QString(hour)});
        transaction.commit();
    }
    /// What a second brings, taken at once: the bibs, or the codes.
    QString look()
    {
        poll_->look(now_ += 1s);
        while (poll_->isLooking())
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        QStringList reads;
        for (const ChipRead& read : poll_->waiting())
            reads << (read.dorsal > 0 ? QString::number(read.dorsal) : read.transponder);
        if (!reads.isEmpty())
            poll_->took(int(reads.size()));
        return reads.join(u' ');
    }

    static inline const QString race = "C:\\race";
    static inline const QString exported = "C:\\SALIDAS.txt";
    static inline const QString transponders = "C:\\lecturasTRANS.mdb";
    std::optional<ReadsPoll> poll_;
    std::chrono::milliseconds now_{0};
};

TEST_F(CapturedReads, OfAGrowingExportEachCountsOnceAndOnlyWhenItsLineIsWhole)
{
    write("1,x,y,7,00:10:00\r\n1,x,y,8,00:1");
    connectTo(System::bullTiming, exported);
    EXPECT_EQ(look(), "7");
    EXPECT_EQ(look(), "");
    write("0:05\r\n1,x,y,9,00:10:06\r\n");
    EXPECT_EQ(look(), "8 9");
    connectTo(System::bullTiming, exported); // as after a new start of the program
    EXPECT_EQ(look(), "");
    write("1,x,y,10,00:10:09\r\n");
    EXPECT_EQ(look(), "10");
}

TEST_F(CapturedReads, OfAnExportWithoutItsLastLineEndTheLastIsNamed)
{
    write("1,x,y,7,00:10:00\r\n1,x,y,8,00:10:05");
    connectTo(System::bullTiming, exported);
    EXPECT_EQ(look(), "7");
    EXPECT_EQ(poll_->problem(), "") << "it may be being written";
    for (int second = 0; second < 5; ++second)
        EXPECT_EQ(look(), "");
    EXPECT_EQ(poll_->problem(), text::lastReadHasNoEnd.with("1,x,y,8,00:10:05"));
    write("\r\n1,x,y,9");
    EXPECT_EQ(look(), "8");
    EXPECT_EQ(poll_->problem(), "");
}

TEST_F(CapturedReads, OfAnotherFileInTheSamePlaceWaitForTheOperator)
{
    write("1,x,y,7,00:10:00\r\n1,x,y,8,00:10:05\r\n");
    connectTo(System::bullTiming, exported);
    EXPECT_EQ(look(), "7 8");
    for (const char* const others :
        {"", "1,x,y,21,00:00:09\r\n", "1,x,y,2,00:0:09\r\n1,x,y,22,00:00:10\r\n1,x,y,23,00:00:11\r\n"}) {
        write(others, QIODevice::WriteOnly);
        EXPECT_EQ(look(), "") << others;
        EXPECT_FALSE(poll_->problem().isEmpty()) << others;
    }
    write("1,x,y,7,00:10:00\r\n1,x,y,8,00:10:05\r\n1,x,y,9,00:10:06\r\n", QIODevice::WriteOnly);
    EXPECT_EQ(look(), "9");
    EXPECT_EQ(poll_->problem(), "");

    platform::removeFile(exported);
    EXPECT_EQ(look(), "");
    EXPECT_FALSE(poll_->problem().isEmpty());
}

TEST_F(CapturedReads, OfTranspondersSettleAndAreSortedOnlyAmongThemselves)
{
    platform::Database::create(transponders, "lecturasTRANS");
    CaptureState{0, true}.write(CaptureState::path(race, CourseLine::finish, 1));
    connectTo(System::decoderLink, transponders, 2s);
    pass("B", "23:59:58:000");
    EXPECT_EQ(look(), "");
    EXPECT_TRUE(poll_->isSettling());
    pass("C", "00:00:01:000");
    pass("A", "23:59:57:000");
    EXPECT_EQ(look(), "");
    EXPECT_EQ(look(), "A B C");
    pass("LATE", "23:59:50:000");
    EXPECT_EQ(look() + look() + look(), "LATE");
}

TEST_F(CapturedReads, OfATableThatWasEmptiedAndFilledAgainAreNotTakenForTheOldOnes)
{
    platform::Database::create(transponders, "lecturasTRANS");
    pass("A", "10:00:00:000");
    pass("B", "10:00:01:000");
    CaptureState{2}.write(CaptureState::path(race, CourseLine::finish, 1));
    connectTo(System::decoderLink, transponders);
    EXPECT_EQ(look(), "");
    {
        platform::Database database(transponders);
        platform::Transaction transaction(database);
        transaction.run("DELETE FROM lecturas");
        transaction.commit();
    }
    for (const char* const code : {"C", "D", "E"})
        pass(code, "11:00:00:000");
    const platform::Presence decoder("C:");
    EXPECT_EQ(look(), "");
    EXPECT_FALSE(poll_->problem().isEmpty());
}

TEST_F(CapturedReads, OfOurOwnProgramCanComeOnlyWhileItHasItsDecoder)
{
    platform::Database::create(transponders, "lecturasTRANS");
    connectTo(System::decoderLink, transponders);
    for (const char* const code : {"A", "B"}) {
        pass(code, "10:00:00:000");
        EXPECT_EQ(look(), code) << "what has come is taken all the same";
        EXPECT_FALSE(poll_->problem().isEmpty());
        const platform::Presence decoder("C:");
        look();
        EXPECT_EQ(poll_->problem(), "");
    }
}

TEST_F(CapturedReads, OfEarlierDaysAreKnownWhereTheSystemTellsTheDay)
{
    test::makeTagReads("C:\\lecturasRFID.mdb");
    platform::Database::create("C:\\lecturasAMB.mdb", "lecturasAMB");
    const auto store = [](const char* path, const char* sql) {
        platform::Database database(path);
        platform::Transaction transaction(database);
        transaction.run(sql);
        transaction.commit();
    };
    store("C:\\lecturasRFID.mdb",
        "INSERT INTO lecturas (epc, horalectura) VALUES ('1', '2026-04-18 23:59:59'), ('2', '2026-04-19 00:00:01')");
    store("C:\\lecturasAMB.mdb",
        "INSERT INTO Passings (transponder, TimeOfDay) VALUES ('A', 1776556799000000), ('B', 1776556801000000)");
    for (const auto& [system, path] :
        {std::pair{System::rfid, "C:\\lecturasRFID.mdb"}, {System::dataCollector, "C:\\lecturasAMB.mdb"}}) {
        const ReadsThere there = readsThere(timingSystem(system), path, QDate(2026, 4, 19), {}, {});
        EXPECT_EQ(there.count, 2);
        EXPECT_TRUE(there.haveDays);
        EXPECT_EQ(there.ofEarlierDays, 1);
    }

    store("C:\\lecturasRFID.mdb", "INSERT INTO lecturas (epc, horalectura) VALUES ('3', '19/04/2026 9:05:03')");
    EXPECT_FALSE(readsThere(timingSystem(System::rfid), "C:\\lecturasRFID.mdb", QDate(2026, 4, 19), {}, {}).haveDays);
}

TEST_F(CapturedReads, AreCountedAnewOnlyOnceTheirSourceIsCopiedAndEmpty)
{
    const auto taken = [] { return CaptureState::read(CaptureState::path(race, CourseLine::start, 5)).taken; };
    reiniciaCaptures(race, {7}, exported);
    EXPECT_THROW(clearReads(timingSystem(System::bullTiming), exported, race), platform::Failure);
    EXPECT_THROW(clearReads(timingSystem(System::decoderLink), transponders, race), platform::Failure);
    EXPECT_EQ(taken(), 7);

    write("1,x,y,7,00:10:00\r\n");
    for (int press = 1; press <= 2; ++press)
        clearReads(timingSystem(System::bullTiming), exported, race);
    EXPECT_EQ(taken(), 0);
    EXPECT_EQ(platform::readBytes(exported), "");
    EXPECT_EQ(platform::readBytes("C:\\SALIDAS_Copia.txt"), "1,x,y,7,00:10:00\r\n");

    platform::Database::create(transponders, "lecturasTRANS");
    pass("A", "10:00:00:000");
    for (int press = 1; press <= 2; ++press)
        clearReads(timingSystem(System::decoderLink), transponders, race);
    const platform::Database database(transponders);
    EXPECT_TRUE(database.isEmpty("lecturas"));
    EXPECT_FALSE(database.isEmpty("copiaSeguridadlecturas"));

    // Its own program keeps this one, so it is never written.
    test::makeTagReads("C:\\lecturasRFID.mdb");
    {
        platform::Database rfid("C:\\lecturasRFID.mdb");
        platform::Transaction transaction(rfid);
        transaction.run("INSERT INTO lecturas (epc) VALUES ('1'), ('2')");
        transaction.commit();
    }
    EXPECT_EQ(clearReads(timingSystem(System::rfid), "C:\\lecturasRFID.mdb", race), 2);
    EXPECT_EQ(taken(), 2);
}

}
