#include "mtb/lap_fixture.h"
#include "mtb/screens/screen_groups.h"

namespace mtb {

/// "JUNIORS 4" for each place that is filled, "-" for the others.
static QString groupsOf(int races, const std::vector<int>& riding, int number)
{
    racedata::LapSetup setup;
    setup.races = races;
    setup.groups = {{9, 0, 0, {{"CADET"}}}, {4, 0, 0, {{"JUNIO"}, {"F-S23"}}}, {3, 0, 0, {{"MA-60"}}},
        {2, 0, 0, {{"F-CAD"}}}, {1, 0, 0, {{"MA-30"}}}};
    TimedRace timed{setup, {"C:\\cursa", races, number}, {}};
    timed.groups = riding;
    QStringList words;
    for (const auto& group : carregaGrupsPantalla(timed))
        words << (group ? group->title + u' ' + QString::number(group->laps) : "-");
    return words.join(", ");
}

TEST(ScreenGroups, AreThoseOfTheRaceInWorkInTheirPlaces)
{
    const struct {
        int races;
        std::vector<int> riding;
        int number;
        const char* groups;
    } cases[] = {
        {2, {1}, 1, "-, -, -, -, -, -, -"},
        {2, {2, 3, 4, 5}, 2, "FEMINAS E-S23 4, JUNIORS 4, MASTERS-30 1, -, -, MASTERS-50-60 3, FEMINAS C-J 2"},
        {3, {1, 4}, 3, "-, -, -, CADETES 9, -, -, FEMINAS C-J 2"},
        {4, {2}, 2, "-, -, -, -, -, -, -"},
    };
    for (const auto& [races, riding, number, groups] : cases) {
        SCOPED_TRACE(QString("%1 of %2").arg(number).arg(races).toStdString());
        EXPECT_EQ(groupsOf(races, riding, number), groups);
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
