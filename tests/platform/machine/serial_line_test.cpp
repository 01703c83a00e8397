#include "platform/machine/serial_line.h"

#include "platform/failure.h"
#include "support/desk/hands.h"
#include "support/devices/cable.h"
#include "support/drives.h"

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

}
