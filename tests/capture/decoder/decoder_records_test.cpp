#include "capture/decoder/decoder_records.h"

#include "support/devices/decoder.h"
#include "support/printed.h"

#include <gtest/gtest.h>

#include <random>

namespace capture {

using Passings = std::vector<DecodedPassing>;
using namespace test;

TEST(DecoderRecords, EveryWholePassingComesOnceWhereverTheBytesAreCut)
{
    constexpr quint64 markersInData = 0x0006'178E'8FAF'8D8F;
    const QByteArray torn = passingRecord("TORN", 1).left(16);
    const QByteArray bytes = passingRecord("TAIL", 1).mid(12) + passingRecord("AB-1", markersInData)
        + decoderRecord(decoderField(10, "STATUS"), 2) + "\x8F\x8E\x8E noise" + decoderRecord(clockField(7)) + torn
        + passingRecord("O'B \x8E", 9) + decoderRecord(decoderField(10, "NO CLOCK"));
    const Passings expected = {{"AB-1", markersInData}, {"", 7}, {QString("O'B ") + QChar(0x8E), 9}, {"NO CLOCK", {}}};

    for (qsizetype cut = 0; cut <= bytes.size(); ++cut) {
        DecoderRecords records;
        Passings found = records.take(bytes.left(cut));
        std::ranges::copy(records.take(bytes.mid(cut)), std::back_inserter(found));
        EXPECT_EQ(found, expected) << "cut at " << cut;
    }
}

TEST(DecoderRecords, AMillionRandomBytesHideNoPassing)
{
    std::mt19937_64 random(1);
    DecoderRecords records;
    Passings sent, found;
    for (int number = 0; number < 5000; ++number) {
        QByteArray noise(200, '\0');
        std::ranges::generate(noise, [&] { return char(random()); });
        sent.push_back({QString::number(number), random()});
        for (const DecodedPassing& each :
            records.take(noise + passingRecord(sent.back().code.toLatin1(), *sent.back().clock)))
            if (!each.code.isEmpty())
                found.push_back(each);
    }
    EXPECT_EQ(found, sent);
}

TEST(DecoderRecords, TheClockBecomesATimeOfDay)
{
    const quint64 ten = decoderClock({10, 0});
    const struct {
        quint64 clock;
        double correction;
        const char* time;
    } cases[] = {
        {1'714'557'600'500'000, 0, "10:00:00:500"},
        {ten + 500'000, 1'657'000, "09:59:58:843"},
        {ten + 59'999'600, 0, "10:01:00:000"},
        {decoderClock({0, 0}), 1'000'000, "23:59:59:000"},
        {decoderClock({23, 59, 59}), -2'000'000, "00:00:01:000"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(timeOfDay(c.clock, c.correction).textWithThousandths(), c.time);
}

}
