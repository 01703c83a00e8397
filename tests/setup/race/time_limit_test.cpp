#include "platform/files/files.h"
#include "setup/race/time_limit.h"
#include "support/office.h"

namespace setup {

using common::RaceCategory;
using common::RaceType;

class TimeLimitTest : public test::Office { };

TEST_F(TimeLimitTest, HasADefaultByTheKindOfRace)
{
    const auto race = this->race(0);
    const struct {
        RaceType type;
        RaceCategory category;
        std::optional<double> percent;
    } cases[] = {
        {RaceType::linea, RaceCategory::juniors, 10},
        {RaceType::eliminacio, RaceCategory::juniors, 10},
        {RaceType::contrarrellotgeIndividual, RaceCategory::juniors, 33},
        {RaceType::gynkama, RaceCategory::juniors, 33},
        {RaceType::contrarrellotgeGrups, RaceCategory::juniors, 33},
        {RaceType::sprintsPerPunts, RaceCategory::juniors, {}},
        {RaceType::linea, RaceCategory::mountainBike, {}},
        {RaceType::contrarrellotgeIndividual, RaceCategory::atletisme, {}},
        {RaceType::linea, RaceCategory::triatlo, {}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(int(c.type) * 100 + int(c.category));
        race->changeRecord([&](common::RegistreCursa& record) {
            record.modalitat = installation().word(c.type);
            record.categoriaCursa = installation().word(c.category);
        });
        EXPECT_EQ(llegeixForaControl(*race), c.percent);
    }
}

TEST_F(TimeLimitTest, KeepsDecimalsWithEitherMark)
{
    const auto race = this->race(0);
    desaForaControl(*race, 10.5);
    EXPECT_EQ(llegeixForaControl(*race), 10.5);
    EXPECT_EQ(platform::readBytes(race->file("ForaControl.dat")), QByteArray("10.5\r\n"));
    platform::writeBytes(race->file("ForaControl.dat"), "12,5\r\n");
    EXPECT_EQ(llegeixForaControl(*race), 12.5);
    platform::writeBytes(race->file("ForaControl.dat"), "");
    EXPECT_EQ(llegeixForaControl(*race), 10);
}

TEST_F(TimeLimitTest, ZeroIsNoneWhereRidersStartOneAfterAnother)
{
    const auto race = this->race(0);
    desaForaControl(*race, 0);
    EXPECT_EQ(llegeixForaControl(*race), 0);
    race->changeRecord([&](common::RegistreCursa& record) {
        record.modalitat = installation().word(RaceType::contrarrellotgeIndividual);
    });
    EXPECT_EQ(llegeixForaControl(*race), 199);
}

}
