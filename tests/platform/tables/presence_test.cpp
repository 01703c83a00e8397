#include "platform/tables/presence.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "support/drives.h"
#include "support/killed.h"

#include <gtest/gtest.h>

namespace platform {

TEST(Presence, IsSeenByTheOthersUntilItsOwnerEnds)
{
    test::Drives::clear();
    const QString folder = "C:\\Cursa";
    makeFolder(folder);
    for (int moment = 100; fileNames(folder).isEmpty() && moment < 10'000; moment *= 2)
        test::killedDuring([&] { static Presence lost(folder); }, moment);
    {
        Presence here(folder);
        EXPECT_FALSE(here.isShared());
        {
            Presence there(folder);
            EXPECT_TRUE(here.isShared() && there.isShared());
        }
        EXPECT_FALSE(here.isShared());
    }
    EXPECT_EQ(fileNames(folder), QStringList());
}

}
