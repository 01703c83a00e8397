#include "road/arrivals/start_offsets.h"
#include "road/finish_fixture.h"
#include "road/texts.h"

#include <gtest/gtest.h>

namespace road {

class TypedTimes : public FinishFixture {
protected:
    /// All have started `offset` after the clock. That is taken off once these are home.
    void comeIn(const QString& finishes, const char* offset)
    {
        sql("UPDATE master SET difTemps=?", {offset});
        start();
        keys(finishes);
        restaDifTemps(entry_->book());
        asked_.clear();
    }
    /// Minutes and seconds, in the order of the list.
    QString times() const
    {
        QStringList texts;
        for (const auto& rider : entry_->rows())
            texts << rider->temps.mid(3);
        return texts.join(u' ');
    }
};

TEST_F(TypedTimes, OnceStartOffsetsAreTakenOffATypedTimeIsTheClocksOrTheRiddenOneWhicheverFits)
{
    // The clock showed 1:33:00, 1:33:20 and 1:40:00.
    const QString before = "1 01:28:00, 2 01:28:20, 3 01:35:00";
    const struct {
        const char* what;
        EntryMode mode;
        int chosen;
        const char* typed;
        const char* times;
        int doubts = 0;
    } cases[] = {
        {"forgotten, by the clock", EntryMode::insert, 2, "4 01:33:10",
            "1 01:28:00, 4 01:28:10, 2 01:28:20, 3 01:35:00"},
        {"forgotten, as the list shows it", EntryMode::insert, 2, "4 01:28:10",
            "1 01:28:00, 4 01:28:10, 2 01:28:20, 3 01:35:00"},
        {"the winner forgotten", EntryMode::insert, 1, "4 01:32:50", "4 01:27:50, 1 01:28:00, 2 01:28:20, 3 01:35:00"},
        {"and as he would be listed", EntryMode::insert, 1, "4 01:27:50",
            "4 01:27:50, 1 01:28:00, 2 01:28:20, 3 01:35:00"},
        {"where both would fit", EntryMode::insert, 3, "4 01:34:00", "1 01:28:00, 2 01:28:20, 4 01:29:00, 3 01:35:00"},
        {"corrected by the clock", EntryMode::time, 2, "01:33:25", "1 01:28:00, 2 01:28:25, 3 01:35:00"},
        {"corrected as listed", EntryMode::time, 2, "01:28:25", "1 01:28:00, 2 01:28:25, 3 01:35:00"},
        {"the last one by the clock", EntryMode::time, 3, "01:40:01", "1 01:28:00, 2 01:28:20, 3 01:35:01"},
        {"the last one as listed", EntryMode::time, 3, "01:35:01", "1 01:28:00, 2 01:28:20, 3 01:35:01"},
        {"a whole bunch by the clock", EntryMode::time, 1, "01:33:30 01:33:35", "1 01:28:30, 2 01:28:35, 3 01:35:00",
            1},
        {"he comes in now", EntryMode::finishes, 0, "4 01:44:00", "1 01:28:00, 2 01:28:20, 3 01:35:00, 4 01:39:00"},
        {"behind somebody who was typed two minutes late", EntryMode::finishes, 0, "4 01:45:00 5 01:43:10",
            "1 01:28:00, 2 01:28:20, 3 01:35:00, 4 01:40:00, 5 01:38:10", 1},
        {"forgotten, and entered as the last one", EntryMode::finishes, 0, "4 01:33:10",
            "1 01:28:00, 2 01:28:20, 3 01:35:00, 4 01:28:10", 1},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        open(5);
        comeIn("1 01:33:00 2 01:33:20 3 01:40:00", "0:05:00");
        const auto arrivals = [&] {
            QStringList texts;
            for (const auto& rider : entry_->rows())
                texts << QString::number(rider->dorsal) + u' ' + rider->temps;
            return texts.join(", ");
        };
        ASSERT_EQ(arrivals(), before);
        if (c.chosen)
            press(c.chosen, c.mode);
        keys(c.typed);
        EXPECT_EQ(arrivals(), c.times);
        EXPECT_EQ(asked_.size(), c.doubts) << asked_.join('\n').toStdString();
        EXPECT_FALSE(entry_->remark().isEmpty()) << "what became of the typed time";
        EXPECT_EQ(dorsalsWithOffset(entry_->book()), QStringList());
    }
}

TEST_F(TypedTimes, ATimeThatMayBeTheClocksOrTheRiddenOneIsNeverTakenUnasked)
{
    // Three have crossed, 20 seconds and some minutes apart, when the offsets are taken off.
    const struct {
        const char* what;
        const char* offset;
        const char* clock; ///< of the last one
        EntryMode mode;
        int chosen;
        const char* typed;
        const char* times; ///< as the official agrees
        const char* otherwise;
    } cases[] = {
        {"the next one comes in when the last one was typed too late, by just the offset", "0:01:00", "01:35:00",
            EntryMode::finishes, 0, "4 01:34:00", "32:00 32:20 34:00 33:00", "32:00 32:20 34:00"},
        {"and somebody behind him", "0:01:00", "01:35:00", EntryMode::finishes, 0, "4 01:34:17",
            "32:00 32:20 34:00 33:17", "32:00 32:20 34:00"},
        {"and somebody only some seconds behind him", "0:01:00", "01:35:00", EntryMode::finishes, 0, "4 01:34:05",
            "32:00 32:20 34:00 33:05", "32:00 32:20 34:00"},
        {"the last one corrected by the clock, by just the offset", "0:01:00", "01:35:00", EntryMode::time, 3,
            "01:34:00", "32:00 32:20 33:00", "32:00 32:20 34:00"},
        {"by more than the offset", "0:00:30", "01:35:00", EntryMode::time, 3, "01:34:00", "32:30 32:50 34:00",
            "32:30 32:50 34:30"},
        {"forgotten, and inserted one row too low", "0:05:00", "01:40:00", EntryMode::insert, 3, "4 01:33:10",
            "28:00 28:20 33:10 35:00", "28:00 28:20 35:00"},
        {"the first of a bunch, a little later than listed", "0:00:15", "01:33:20", EntryMode::time, 2, "01:33:07",
            "32:45 33:07 33:05", "32:45 33:05 33:05"},
        {"or almost as much earlier", "0:00:15", "01:33:20", EntryMode::time, 2, "01:33:11", "32:45 32:56 33:05",
            "32:45 33:05 33:05"},
        {"the last of a bunch, some seconds less by the clock", "0:01:00", "01:33:20", EntryMode::time, 3, "01:33:15",
            "32:00 32:20 32:15", "32:00 32:20 32:20"},
        {"the second of a bunch put back, who was made wrong by just the offset", "0:10:00", "01:23:20",
            EntryMode::time, 3, "01:23:20", "23:00 23:20 23:20", "23:00 23:20 13:20"},
    };
    for (const auto& c : cases)
        for (const bool agrees : {true, false}) {
            SCOPED_TRACE(c.what);
            open(4);
            agrees_ = true;
            comeIn(QString("1 01:33:00 2 01:33:20 3 ") + c.clock, c.offset);
            agrees_ = agrees;
            if (c.chosen)
                press(c.chosen, c.mode);
            const QStringList typed = QString(c.typed).split(u' ');
            if (typed.size() > 1)
                keys(typed.first());
            entry_->enterTyped(typed.last());
            EXPECT_EQ(times(), agrees ? c.times : c.otherwise);
            EXPECT_EQ(asked_.size(), 1);
        }
}

TEST_F(TypedTimes, WhoKeepsTheBeginningOfAListedTimeMeansAnotherListedOne)
{
    const struct {
        const char* offset;
        const char* clock; ///< of the one behind him
        int doubts; ///< whether he stands in the right place
    } cases[] = {{"0:02:00", "02:20:00", 0}, {"0:01:00", "02:20:00", 0}, {"0:02:00", "02:12:05", 1}};
    for (const auto& c : cases) {
        SCOPED_TRACE(QString("%1 %2").arg(c.offset, c.clock).toStdString());
        open(4);
        comeIn(QString("1 02:05:00 2 02:12:05 3 ") + c.clock, c.offset);
        const QString listed = rider(2)->temps;
        press(2, EntryMode::time);
        entry_->enter(FinishBox::temps, "02:13:00", ShownTime::changedAtItsEnd);
        EXPECT_EQ(rider(2)->temps, "02:13:00") << "and not " << listed.toStdString();
        EXPECT_EQ(asked_.size(), c.doubts) << asked_.join('\n').toStdString();
    }
}

TEST_F(TypedTimes, ATimeOfTheClockThatIsHisAlreadySaysWhereAWrongStartIsPutRight)
{
    open(5);
    comeIn("1 02:01:41 2 02:03:00", "0:04:00");
    press(1, EntryMode::time);
    keys("02:01:41");
    EXPECT_EQ(rider(1)->temps, "01:57:41");
    EXPECT_EQ(entry_->remark(), text::hisTimeByClock.with(1, "01:57:41", "02:01:41", "00:04:00", "02:05:41"));
    sql("UPDATE master SET difTemps='0:00:00' WHERE id=1");
    restaDifTemps(entry_->book());
    EXPECT_EQ(rider(1)->temps, "02:01:41");
}

TEST_F(TypedTimes, WhoIsGivenHisNeighboursTimeCrossedWithHimWheneverEachHasStarted)
{
    open(9);
    sql("UPDATE master SET difTemps='0:05:00' WHERE dorsal<6");
    start();
    keys("1 01:07:00");
    restaDifTemps(entry_->book());
    for (const char* dorsal : {"2", "6"}) {
        keys(dorsal);
        keys(entry_->boxes().temps);
    }
    press(1, EntryMode::insert);
    keys("3");
    keys(entry_->boxes().temps);
    entry_->setEntersTies(true);
    keys("4 7");
    EXPECT_EQ(list(), "3 1 2 6 4* 7*");
    EXPECT_EQ(rider(2)->temps, "01:02:00") << "at once";
    EXPECT_EQ(rider(4)->arribada, rider(7)->arribada);
    restaDifTemps(entry_->book());
    for (const int dorsal : {1, 2, 3, 4})
        EXPECT_EQ(rider(dorsal)->temps, "01:02:00") << dorsal;
    for (const int dorsal : {6, 7})
        EXPECT_EQ(rider(dorsal)->temps, "01:07:00") << dorsal;
    entry_->setEntersTies(true);
    keys("5");
    EXPECT_EQ(rider(5)->arribada, rider(7)->arribada);
}

TEST_F(TypedTimes, ACorrectedTimeIsProposedToThoseWhoCrossedWithHimWhateverStartTheyHad)
{
    open(6);
    sql("UPDATE master SET difTemps='0:01:00' WHERE dorsal IN (2, 4)");
    sql("UPDATE master SET difTemps='0:05:00' WHERE dorsal=3");
    start();
    keys("1 01:32:00 2 01:33:00 3 01:33:00 6 01:33:00 4 01:34:00 5 01:34:30");
    restaDifTemps(entry_->book());
    asked_.clear();
    choose(1); // the next one has ridden as long, but came in a minute later
    entry_->press(EntryMode::time);
    keys("01:32:05");
    EXPECT_EQ(entry_->boxes().temps, "01:32:00");
    keys("01:32:04");
    while (entry_->boxes().focus == FinishBox::temps)
        entry_->enter(FinishBox::temps, entry_->boxes().temps);
    EXPECT_EQ(times(), "32:05 32:04 28:04 33:04 33:00 34:30");
    EXPECT_EQ(asked_, QStringList());

    move(6, 3);
    EXPECT_EQ(entry_->remark(), "") << "they came in together, though each has ridden another time";
}

TEST_F(TypedTimes, RidersOfTwoStartsWhoCrossTogetherAreEachProposedTheirOwnTime)
{
    openEvent(9);
    sql("UPDATE master SET difTemps='0:05:00' WHERE dorsal%3=2");
    start();
    keys("1 01:30:00 2 01:31:00");
    restaDifTemps(entry_->book());
    keys("4 01:32:00 5"); // of the first race, and of the second
    EXPECT_EQ(entry_->boxes().temps, "01:27:00");
    keys("01:27:00 8 01:32:05 7");
    EXPECT_EQ(entry_->boxes().temps, "01:32:05");
    keys("01:32:05");
    QStringList times;
    for (const int dorsal : {1, 4, 7, 2, 5, 8})
        times << rider(dorsal)->temps;
    EXPECT_EQ(times.join(u' '), "01:30:00 01:32:00 01:32:05 01:26:00 01:27:00 01:27:05");
    EXPECT_EQ(dorsalsWithOffset(entry_->book()), QStringList());
    EXPECT_EQ(asked_, QStringList());
}

}
