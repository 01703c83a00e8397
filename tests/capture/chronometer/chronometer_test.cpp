#include "capture/chronometer/chronometers.h"

#include "platform/failure.h"
#include "support/desk/hands.h"
#include "support/devices/cable.h"
#include "support/office.h"

using namespace capture;
using Impulse = AlgeLine::Impulse;

namespace {

TEST(AlgeLine, MeansWhatItsStatusAndChannelSay)
{
    const struct {
        const char* line;
        Impulse byChannel;
        Impulse allFinishes;
    } cases[] = {
        {" 0057 C0  10:12:33.4570 00", Impulse::start, Impulse::finish},
        {"i0057 C0M 10:12:33.4570 00", Impulse::start, Impulse::finish},
        {"?0057 C0  10:12:33.4570 00", Impulse::none, Impulse::finish},
        {"m0057 C3  10:12:33.4570 00", Impulse::finish, Impulse::finish},
        {" 0057 C4  10:12:33.4570 00", Impulse::none, Impulse::finish},
        {"c0057 C6  10:12:33.4570 00", Impulse::cancelledFinish, Impulse::cancelledFinish},
        {"d0057 C1  10:12:33.4570 00", Impulse::none, Impulse::none},
        {" 0057 C1  10:72:33.4570 00", Impulse::none, Impulse::none},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.line);
        EXPECT_EQ(AlgeLine{c.line}.impulse(), c.byChannel);
        EXPECT_EQ(AlgeLine{c.line}.impulse(true), c.allFinishes);
    }
}

TEST(AlgeLine, InHundredthsEndsInZero)
{
    const AlgeLine line{"?  57 C1M 10:12:33.45   00"};
    EXPECT_EQ(line.time()->textWithThousandths(), "10:12:33:450");
    EXPECT_EQ(line.dorsal(), 57);
    EXPECT_EQ(line.givenTo(9).text, " 0009 C1M 10:12:33.45   00");
}

TEST(AlgeLineCutter, GivesEveryCompleteLineOnceWhereverTheBytesAreCut)
{
    const QByteArray bytes = " 0001 C1  10:00:01.1000 00\r"
                             "\xff\x01 12:noise 0002 C1  10:00:02.2000 00\r\n"
                             "10:00:02.5\r" // the running time for a display board
                             " 0099 C1  10:00:02.9" // torn off
                             " 0003 C1  10:00:03.3000 00" // its end of line is lost
                             " 0004 C0  10:00:04.4000 00\r"
                             " 0005 C1  10:00:05.5000 00";
    for (qsizetype cut = 0; cut <= bytes.size(); ++cut) {
        AlgeLineCutter cutter;
        QStringList seen;
        for (const QByteArray& part : {bytes.left(cut), bytes.mid(cut)})
            for (const AlgeLine& line : cutter.take(part))
                seen.append(QString::number(line.dorsal()) + u'=' + line.time()->textWithThousandths().right(6));
        ASSERT_EQ(seen.join(u' '), "1=01:100 2=02:200 3=03:300 4=04:400") << cut;
    }
}

class TwoChronometers : public test::Office {
protected:
    ChronometerSetup setup{ChronometerSetup::Devices::both, false, 3, 12, false};
    Chronometers chronometers;
};

TEST_F(TwoChronometers, AreKeptInTheirFile)
{
    const QString path = "C:\\Brunvel\\configTimny.dat";
    EXPECT_EQ(ChronometerSetup::read(path), ChronometerSetup());
    setup.timyPort = 0;
    setup.write(path);
    EXPECT_EQ(platform::readBytes(path), " 2 \r\n 0 \r\n-1 \r\n 11 \r\n 0 \r\n");
    EXPECT_EQ(ChronometerSetup::read(path), setup);
}

TEST_F(TwoChronometers, OpenBothOrNone)
{
    test::Cable timy(3);
    EXPECT_THROW(chronometers.open(setup), platform::Failure);
    EXPECT_FALSE(chronometers.isOpen());

    test::Cable tdc(12);
    chronometers.open(setup);
    EXPECT_TRUE(chronometers.isOpen());
}

TEST_F(TwoChronometers, OneGoesOnWhenTheOtherIsPulled)
{
    test::Cable timy(3);
    test::Cable tdc(12);
    int losses = 0;
    std::vector<int> bibs;
    QObject::connect(&chronometers, &Chronometers::lost, [&] { ++losses; });
    QObject::connect(
        &chronometers, &Chronometers::received, [&](const AlgeLine& line) { bibs.push_back(line.dorsal()); });
    chronometers.open(setup);

    timy.pull();
    test::waitUntil([&] { return losses > 0; });
    tdc.send(" 0001 C1  10:00:01.1000 00\r 0002 C1  10:00:01.2000 00\r");
    test::waitUntil([&] { return bibs.size() == 2; });
    EXPECT_EQ(bibs, (std::vector{1, 2}));
    EXPECT_EQ(losses, 1);
}

}
