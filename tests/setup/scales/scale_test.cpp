#include "setup/scales/scale.h"

#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "support/drives.h"

#include <gtest/gtest.h>

namespace setup {

using Layout = Scale::Layout;

class ScaleTest : public testing::Test {
protected:
    void SetUp() override
    {
        test::Drives::clear();
        platform::makeFolder("C:\\Punts");
    }
    const QString path = "C:\\Punts\\Cursa.pts";
};

TEST_F(ScaleTest, EachLayoutIsReadAsItWasWritten)
{
    Scale scale;
    scale.places = {300, 200.5, 100};
    const struct {
        Layout layout;
        qsizetype lines;
    } cases[] = {{Layout::plain, 4}, {Layout::prizes, 16}, {Layout::challenge, 26}};
    for (const auto& [layout, lines] : cases) {
        if (layout != Layout::plain)
            scale.ranges[0] = {4, 10, 50};
        if (layout == Layout::challenge) {
            scale.bySize[0] = {5, 3};
            scale.perInscrit = 1;
        }
        scale.write(path, layout);
        EXPECT_EQ(platform::readLines(path)->size(), lines);
        EXPECT_EQ(platform::readLines(path)->at(2), " 200.5 ");
        EXPECT_EQ(Scale::read(path), scale);
    }
    EXPECT_EQ(scale.total(), 300 + 200.5 + 100 + 7 * 50);
}

TEST_F(ScaleTest, ARangeGoesOnBehindTheSinglePlaces)
{
    Scale scale;
    scale.places = {10, 8};
    scale.ranges = {{{3, 5, 4}, {6, 0, 1}}};
    const double expected[] = {10, 8, 4, 4, 4, 1, 1};
    for (int place = 1; place <= 7; ++place)
        EXPECT_EQ(scale.of(place), expected[place - 1]) << place;
    EXPECT_EQ(scale.of(2000), 1);
    scale.bySize = {{{5, 2}, {10, 3}}};
    EXPECT_EQ(scale.ofSize(4), 0);
    EXPECT_EQ(scale.ofSize(12), 3);
}

TEST_F(ScaleTest, AFactorRaisesAllPlacesAndGoesOnDownToOne)
{
    Scale scale;
    scale.places = {10, 8, 6};
    scale.factor = 3;
    scale.write(path, Layout::challenge);
    EXPECT_EQ(platform::readLines(path)->join(u'|'),
        "S|3| 3 | 10 | 8 | 6 | 11 | 13 | 11 | 9 | 8 | 7 | 6 | 5 | 4 | 3 | 2 | 1 ");
    const Scale read = *Scale::read(path);
    EXPECT_EQ(read, scale);
    EXPECT_EQ(read.of(3), 9);
    EXPECT_EQ(read.of(4), 8);
    EXPECT_EQ(read.of(40), 1);

    const QByteArray before = *platform::readBytes(path);
    for (const std::vector<double>& unsuitable : {std::vector<double>{}, {2.5}, {-5}}) {
        scale.places = unsuitable;
        EXPECT_THROW(scale.write(path, Layout::challenge), platform::Failure);
    }
    EXPECT_EQ(platform::readBytes(path), before);
}

TEST_F(ScaleTest, ACutFileGivesThePlacesThatItHolds)
{
    platform::writeLines(path, {" 900000000 ", " 5 ", " x ", " 3 "});
    EXPECT_EQ(Scale::read(path)->places, std::vector<double>({5, 0, 3}));
    EXPECT_FALSE(Scale::read("C:\\none.pts"));
}

}
