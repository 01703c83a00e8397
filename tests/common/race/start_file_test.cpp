#include "common/race/start_file.h"

#include "platform/failure.h"
#include "platform/files/files.h"
#include "support/office.h"

namespace common {

using StartFile = test::Office;

TEST_F(StartFile, HoldsRecordsOf99BytesAndNothingOfALongerOrder)
{
    const QString path = "C:\\cri.ENT";
    writeStartOrder(path, std::vector<RegistreSortidaCRI>(5));
    writeStartOrder(path, {{7}, {300, "Maria Mercè Alba", "Puig", "Roca", "SUB", "CC Ter", "Fustes", "00:01:30"}});

    const QByteArray bytes = *platform::readBytes(path);
    EXPECT_EQ(bytes.mid(99),
        QByteArray("\x2c\x01Maria Merc\xe8 Puig       Roca       SUB  ") + QByteArray("CC Ter").leftJustified(25)
            + QByteArray("Fustes").leftJustified(25) + "00:01:30");
    platform::writeBytes(path, bytes + "torn");
    const auto riders = *readStartOrder("C:\\CRI.ENT");
    ASSERT_EQ(riders.size(), 2u);
    EXPECT_EQ(
        riders[1], (RegistreSortidaCRI{300, "Maria Mercè", "Puig", "Roca", "SUB", "CC Ter", "Fustes", "00:01:30"}));
}

TEST_F(StartFile, TheHourHasFourLines)
{
    const QString path = "C:\\HORASORT.DAT";
    EXPECT_FALSE(readStartHour(path));
    const StartHour start{*RaceTime::parse(u"09:30:00"), RaceTime(60'000), 10, RaceTime(120'000)};
    writeStartHour(path, start);
    EXPECT_EQ(platform::readBytes(path), "09:30:00\r\n00:01:00\r\n 10 \r\n00:02:00\r\n");
    EXPECT_EQ(readStartHour(path), start);
    platform::writeLines(path, {"  :  :00"});
    EXPECT_THROW(readStartHour(path), platform::Failure);
}

}
