#include "mtb/lap_fixture.h"
#include "mtb/link/checkpoint_list.h"

namespace mtb {

class Checkpoint : public TimedLapEvent { };

TEST_F(Checkpoint, KeepsEveryEntryAndHoldsItAgainstRidersAndPasses)
{
    start(5, oneGroup(2));
    ride("1@10:00 2@10:01 5@10:02");
    CheckpointList list(*race_, 2);
    EXPECT_EQ(list.entries(), QStringList());
    platform::writeBytes(event_->file("list.txt"), "\xEF\xBB\xBF  1\r\n3,10:00:00\r\nabc\r\n77\r\n");
    list.add(bibsInFile(event_->file("list.txt")));
    list.add({"4", "2"});
    list.annul(4);
    EXPECT_EQ(CheckpointList(*race_, 2).entries(), (QStringList{"1", "3", "0", "77", "0", "2"}));
    EXPECT_TRUE(platform::readLines(event_->file("control de pas 002.txt")));

    const CheckpointReport report = CheckpointReport::of(*race_, list.entries(), 0);
    EXPECT_EQ(report.notNoted, (std::vector{4, 5}));
    EXPECT_EQ(report.notRegistered, std::vector{77});
    EXPECT_EQ(report.notArrived, (std::vector{3, 77}));
    EXPECT_EQ(report.arrivedNotNoted, std::vector{5});
    EXPECT_EQ(report.missed, std::vector{4}) << "5 has crossed the line";
    list.clear(list.entries());
    EXPECT_EQ(CheckpointList(*race_, 2).entries(), QStringList());
}

}
