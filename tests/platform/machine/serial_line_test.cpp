#include "platform/machine/serial_line.h"

#include "platform/failure.h"
#include "support/desk/hands.h"
#include "support/devices/cable.h"
#include "support/drives.h"

#include <QSocketNotifier>

#include <fcntl.h>
#include <unistd.h>

namespace platform {

TEST(SerialLine, NumbersOfPortsKeepTheirMeaning)
{
    test::Drives::clear();
    const std::pair<const char*, const char*> cases[] = {{"COM1", "/dev/ttyS0"}, {"COM4", "/dev/ttyS3"},
        {"COM5", "/dev/ttyUSB0"}, {"COM14", "/dev/ttyUSB9"}, {"COM25", "/dev/ttyACM10"}, {"rfcomm0", "rfcomm0"}};
    for (const auto& [port, device] : cases)
        EXPECT_EQ(deviceOfPort(port), device);
    EXPECT_EQ(describedPort("COM5"), "COM5 (ttyUSB0)");
    EXPECT_THROW(SerialLine("COM25", 9600), Failure);
}

TEST(SerialLine, CarriesEveryByteAndTellsOnceThatTheCableIsPulled)
{
    test::Drives::clear();
    test::Cable cable(7);
    EXPECT_TRUE(serialPorts().contains("COM7"));
    SerialLine line("COM7", 9600);
    EXPECT_THROW(SerialLine("COM7", 9600), Failure);
    QByteArray all, came;
    int losses = 0;
    QObject::connect(&line, &SerialLine::received, [&](const QByteArray& bytes) { came += bytes; });
    QObject::connect(&line, &SerialLine::lost, [&] { ++losses; });
    for (int value = 0; value < 256; ++value)
        all += char(value);

    cable.send(all);
    test::waitUntil([&] { return came == all; });

    cable.pull();
    test::waitUntil([&] { return losses > 0; });
    QCoreApplication::processEvents();
    EXPECT_EQ(losses, 1);
    EXPECT_FALSE(line.isOpen());
}

TEST(SerialLine, StaysOpenWhenWhatHadComeWasReadAlready)
{
    test::Drives::clear();
    test::Cable cable(7);
    const int other = open(qPrintable(deviceOfPort("COM7")), O_RDONLY | O_NONBLOCK | O_NOCTTY);
    int signal[2] = {};
    ASSERT_EQ(pipe(signal), 0);
    QSocketNotifier before(signal[0], QSocketNotifier::Read); // is served first when both have something
    int read = 0;
    QObject::connect(&before, &QSocketNotifier::activated, [&] {
        char byte;
        read += int(::read(signal[0], &byte, 1) + ::read(other, &byte, 1));
    });
    SerialLine line("COM7", 9600);
    QByteArray came;
    QObject::connect(&line, &SerialLine::received, [&](const QByteArray& bytes) { came += bytes; });

    cable.send("1");
    ASSERT_EQ(write(signal[1], "1", 1), 1);
    test::waitUntil([&] { return read == 2; });
    QCoreApplication::processEvents();
    EXPECT_TRUE(line.isOpen());
    cable.send("2");
    test::waitUntil([&] { return came == "2"; });
    for (const int file : {other, signal[0], signal[1]})
        close(file);
}

}
