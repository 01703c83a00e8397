#include "capture/reads/timing_systems.h"

#include <gtest/gtest.h>

namespace capture {

TEST(TimingSystems, EachSaysChipBibAndTimeInItsOwnWay)
{
    const auto line = [](const QString& code, const QString& time) { return QString(9, u'x') + code + "   " + time; };
    using C = ChipCoding;
    const struct {
        System system;
        QStringList row;
        C coding;
        const char* transponder;
        int dorsal;
        const char* time;
        bool isTimeOfDay;
    } cases[] = {
        {System::rfid, {"0033ABCD", "19/04/2026 9:05:03"}, C::bibAtStart, "", 33, "09:05:03:000", true},
        {System::rfid, {"ABCD0033", "19/04/2026 10:05:03"}, C::bibAtEnd, "", 33, "10:05:03:000", true},
        {System::rfid, {"ABCD0033", "2026-04-19 10:05:03"}, C::none, "ABCD0033", 0, "10:05:03:000", true},
        {System::decoderLink, {"AB-12345 ", "10:00:00:500"}, C::none, "AB-12345", 0, "10:00:00:500", true},
        {System::dataCollector, {"AB-12345", "1.776593405123e15"}, C::none, "AB-12345", 0, "10:10:05:123", true},
        {System::cronotec, {line("000000000000000123", "09:05:03")}, C::bibAtEnd, "", 123, "09:05:03:000", false},
        {System::cronotec, {line("12 XXXXXXXXXXXXXXX", "10:12:34:560")}, C::bibAtStart, "", 12, "10:12:34:560", false},
        {System::cronotec, {line("12 XXXXXXXXXXXXXXX", "00:25:10:50")}, C::bibAtStart, "", 12, "00:25:10:500", false},
        {System::cronotec, {line("12 XXXXXXXXXXXXXXX", "00:25:10:50;7")}, C::bibAtStart, "", 12, "00:25:10:500", false},
        {System::cronotec, {line("   CHIP-00123     ", " 9:05:03")}, C::none, "CHIP-00123", 0, "09:05:03:000", false},
        {System::raceResult, {"1;14;x;00:20:01.250"}, C::none, "", 14, "00:20:01:250", false},
        {System::raceResult, {"1;14;x;0:20:01.5"}, C::none, "", 14, "00:20:01:500", false},
        {System::raceResult, {"1;14;x;00:20:01:25"}, C::none, "", 14, "00:20:01:250", false},
        {System::raceResult, {"1;14;x;5:10.25"}, C::none, "", 14, "00:05:10:250", false},
        {System::raceResult, {"1;14;x; 5:13,75"}, C::none, "", 14, "00:05:13:750", false},
        {System::bullTiming, {"1,x,y,14,5:15"}, C::none, "", 14, "00:05:15:000", false},
        {System::bullTiming, {"1,x,y,14,00:20:01"}, C::none, "", 14, "00:20:01:000", false},
        {System::dSports, {QString("1,") + QString(120, u'x') + ",14,00:20:01"}, C::none, "", 14, "00:20:01:000",
            false},
        {System::bibtag, {"14\t10:20:01:007\tmore"}, C::none, "", 14, "10:20:01:007", true},
        {System::bibtag, {"14\t20:01.25\tmore"}, C::none, "", 14, "", true},
        {System::bibtag, {"Dorsal\tHora"}, C::none, "", 0, "", true},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.row.join(u'|').toStdString());
        const ChipRead read = timingSystem(c.system).readOf(c.row, {c.coding, true});
        EXPECT_EQ(read.transponder, c.transponder);
        EXPECT_EQ(read.dorsal, c.dorsal);
        EXPECT_EQ(read.time ? read.time->textWithThousandths() : QString(), c.time);
        EXPECT_EQ(read.isTimeOfDay, c.isTimeOfDay);
    }
}

}
