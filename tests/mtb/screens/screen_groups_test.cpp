#include "mtb/lap_fixture.h"
#include "mtb/screens/screen_groups.h"

namespace mtb {

/// "JUNIORS 4" for each place that is filled, "-" for the others.
static QString groupsOf(int races, int number)
{
    racedata::LapSetup setup;
    setup.races = races;
    setup.groups = {{9, 0, 0, {{"JUNIO"}, {"MA-30"}}}, {4, 0, 0, {{"JUNIO"}, {"F-S23"}}}, {3, 0, 0, {{"CADET"}}},
        {2, 0, 0, {{"F-CAD"}}}, {1, 0, 0, {{"MA-30"}}}};
    QStringList words;
    for (const auto& group : carregaGrupsPantalla({setup, {"C:\\cursa", races, number}, {}}))
        words << (group ? group->title + u' ' + (group->laps ? QString::number(*group->laps) : "?") : "-");
    return words.join(", ");
}

TEST(ScreenGroups, StandInTheirPlacesWithTheLapsOfGroupsTwoToFour)
{
    const struct {
        int races;
        int number;
        const char* groups;
    } cases[] = {
        {2, 1, "-, -, -, -, -, -, -"},
        {2, 2, "FEMINAS E-S23 4, JUNIORS 4, MASTERS-30 ?, CADETES 3, -, -, -"},
        {3, 2, "FEMINAS E-S23 4, JUNIORS 4, MASTERS-30 ?, -, MASTERS-40 ?, -, -"},
        {3, 3, "-, -, -, CADETES 3, -, MASTERS-50-60 ?, FEMINAS C-J 2"},
        {4, 2, "-, -, -, -, -, -, -"},
    };
    for (const auto& [races, number, groups] : cases) {
        SCOPED_TRACE(QString("%1 of %2").arg(number).arg(races).toStdString());
        EXPECT_EQ(groupsOf(races, number), groups);
    }
}

TEST_F(TimedLapEvent, TheLapInWorkIsStillToRideUntilSomebodyHasPassed)
{
    start(3, oneGroup(2));
    const ScreenGroup women{"", {"SUB23"}, 2};
    EXPECT_EQ(voltesPerFer(*race_), 2);
    ride("1@10:00 2@10:05");
    EXPECT_EQ(voltesPerFer(*race_), 1);
    EXPECT_EQ(comptaVoltes(women, race_->book()), 1);
    ride("|");
    EXPECT_EQ(voltesPerFer(*race_), 1);
    ride("1@20:00");
    EXPECT_EQ(voltesPerFer(*race_), 0);
    EXPECT_EQ(comptaVoltes(women, race_->book()), 1);
}

}
