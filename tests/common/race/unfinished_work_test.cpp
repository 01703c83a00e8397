#include "common/race/unfinished_work.h"

#include "platform/failure.h"
#include "platform/files/files.h"
#include "support/killed.h"
#include "support/office.h"

namespace common {

class UnfinishedWorkTest : public test::Office { };

TEST_F(UnfinishedWorkTest, OfAWindowThatCameAndWentOnAFullDiskIsDoneOnceThereIsRoom)
{
    const auto race = this->race(0);
    int done = 0;
    const auto makeUp = [&] {
        UnfinishedWork::makeUpFor(race->folder(), Job::finishEntry, [&] {
            platform::writeBytes(race->file("resultats.txt"), "1");
            ++done;
        });
    };
    {
        const test::FullDisk full(0);
        UnfinishedWork(*race, Job::finishEntry).keep();
        EXPECT_THROW(makeUp(), platform::Failure) << "whoever goes on must know that results are missing";
    }
    makeUp();
    makeUp();
    EXPECT_EQ(done, 1);
}

}
