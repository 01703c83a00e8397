#include "tools/start_clock/start_clock.h"

#include "support/printed.h"
#include "tools/texts.h"

#include <gtest/gtest.h>

namespace tools {

using common::RaceTime;

namespace {

const QDateTime halfPastTen(QDate(2026, 4, 19), QTime(10, 30));

StartClock clockOf(const QStringList& startTimes, int lastRiders = 0)
{
    StartFiles files{common::StartHour{{}, {}, lastRiders, RaceTime::ofSeconds(120)}, {}};
    for (const QString& start : startTimes)
        files.taulaSortida.push_back({.dorsal = int(files.taulaSortida.size()) + 1, .tempsSortida = start});
    return StartClock(files);
}

}

TEST(StartClock, BeepsInTheLastFiveSecondsAndCallsEachRider)
{
    StartClock clock = clockOf({"00:00:00", "00:01:30"});
    clock.arm(halfPastTen);
    QStringList heard;
    std::map<int, QString> seen;
    for (int tenths = -6000; tenths < 1000; ++tenths) {
        const QDateTime now = halfPastTen.addMSecs(100 * tenths);
        if (const auto sound = clock.tempsRavod(now))
            heard.append(QString::number(tenths / 10.0) + (sound == StartClock::Sound::start ? "!" : ""));
        seen[tenths] = clock.countdown(now).text + (clock.countdown(now).isStart ? " red" : "");
    }
    EXPECT_EQ(heard.join(u' '), "-5 -4 -3 -2 -1 0! 85 86 87 88 89 90!");
    const std::pair<int, const char*> countdowns[] = {{-3000, "05:00"}, {-1, "1"}, {0, "0 red"}, {29, "0 red"},
        {30, "01:27"}, {299, "01:01"}, {300, "60"}, {929, "0 red"}, {930, ""}};
    for (const auto& [tenths, shown] : countdowns)
        EXPECT_EQ(seen[tenths], shown) << tenths;
}

TEST(StartClock, CountsDownToAFirstRiderWhoStartsLate)
{
    StartClock clock = clockOf({"00:01:00", "00:02:00"});
    clock.arm(halfPastTen);
    const std::pair<int, const char*> countdowns[] = {{-3, "01:03"}, {0, "60"}, {57, "3"}};
    for (const auto& [seconds, shown] : countdowns) {
        const QDateTime now = halfPastTen.addSecs(seconds);
        EXPECT_EQ(clock.tempsRavod(now).has_value(), seconds == 57) << seconds;
        EXPECT_EQ(clock.countdown(now).text, shown);
    }
}

TEST(StartClock, AfterAStallOverMidnightItShowsTheTrueTimeAndNobodyIsLeftWaiting)
{
    StartClock clock = clockOf({"00:00:00", "00:00:30", "", "00:01:00", "00:03:00", "00:05:00"}, 3);
    const QDateTime evening(halfPastTen.date(), QTime(23, 50));
    clock.armFor(*typedHour("23:59"), evening);
    clock.tempsRavod(evening);
    EXPECT_EQ(clock.titolInter(), text::intervalInSeconds.with(30));
    clock.tempsRavod(evening.addSecs(9 * 60 + 30));
    EXPECT_EQ(clock.titolInter(), text::intervalInSeconds.with(30)) << "the first of the last riders";

    const QDateTime later = evening.addSecs(9 * 60 + 130);
    EXPECT_EQ(clock.tempsRavod(later), StartClock::Sound::start);
    EXPECT_EQ(clock.raceTime(later).text(), "00:02:10");
    EXPECT_EQ(clock.rider(0)->dorsal, 5);
    EXPECT_EQ(clock.countdown(later).text, "50");
    EXPECT_EQ(clock.titolInter(), text::intervalInMinutes.with("02"));
    EXPECT_EQ(clock.underWaySince(*typedHour("23:59"), later), clock.tempsInicial());
}

TEST(StartClock, AnHourWhoseStartsAreAllOverIsTomorrows)
{
    StartClock clock = clockOf({"00:00:00", "00:10:00"});
    EXPECT_FALSE(clock.underWaySince(*typedHour("9:30"), halfPastTen));
    clock.armFor(*typedHour("9:30"), halfPastTen);
    EXPECT_EQ(clock.countdown(halfPastTen).text, "23:00:00");
    EXPECT_EQ(typedHour("1430"), typedHour("14:30"));
    for (const char* const typed : {"", "930", "24:00", "2400", "9:60", "9:"})
        EXPECT_FALSE(typedHour(typed)) << typed;
}

}
