#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/files/record_file.h"
#include "support/drives.h"
#include "support/killed.h"

#include <gtest/gtest.h>

namespace platform {

namespace {

struct Entry {
    int number = 0;
    QString name;
    bool operator==(const Entry&) const = default;
};

const std::vector<Field<Entry>> entryFields{
    {"number", 0, 4, &Entry::number},
    {"name", 4, 6, &Entry::name},
};

using Entries = std::vector<Entry>;

}

class RecordFiles : public testing::Test {
protected:
    void SetUp() override
    {
        test::Drives::clear();
        makeFolder("C:\\Cursa");
    }
    const RecordFile<Entry> file_{"C:\\Cursa\\passos.dat", 10, entryFields};
};

TEST_F(RecordFiles, ReadingCreatesNothingAndATornRecordGivesItsPlaceToTheNext)
{
    EXPECT_EQ(file_.read(), Entries());
    EXPECT_FALSE(exists(file_.path()));

    file_.append({1, "Muñoz"});
    writeBytes(file_.path(), *readBytes(file_.path()) + "torn off");
    EXPECT_EQ(file_.read(), Entries({{1, "Muñoz"}}));

    file_.append({2, "Casadevall"});
    EXPECT_EQ(file_.read(), Entries({{1, "Muñoz"}, {2, "Casade"}}));
}

TEST_F(RecordFiles, OnAFullDiskNoneOfTheNewRecordsStays)
{
    const Entries before{{1, "a"}, {2, "b"}};
    file_.rewrite(before);
    {
        const test::FullDisk full(35);
        EXPECT_THROW(file_.append(before), Failure);
    }
    EXPECT_EQ(file_.read(), before);
}

}
