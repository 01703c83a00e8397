#include "shell/homecoming.h"

#include "platform/files/paths.h"
#include "shell/race_creation.h"
#include "support/office.h"

namespace shell {

class HomecomingTest : public test::Office {
protected:
    Place list(List list) const { return Place::of(installation(), list); }
    /// Where what is packed as `name` belongs, when the operator looks at `shown`.
    QString homeOfPacked(const QString& folder, const QString& name, const Place& shown) const
    {
        const QString archive = platform::joined("C:", name + ".zip");
        common::packRaces(folder, archive);
        return homeOf(installation(), common::RaceArchive(archive), shown).folder;
    }
};

TEST_F(HomecomingTest, EverythingGoesWhereItsKindIsListed)
{
    const auto& folders = installation().folders();
    const QString day = createRace(installation(), list(List::curses), "Trofeu", {2024, 5, 12});
    const QString meeting = createRace(installation(), list(List::pista), "Nocturna", {2024, 5, 12});
    const QString tour = createSeries(installation(), list(List::voltes), "Volta");
    createRace(installation(), list(List::voltes).inside("001 Volta"), "Etapa", {2024, 5, 12});
    const QString cup = createSeries(installation(), list(List::challenges), "Copa");
    const Place inCup = list(List::challenges).inside("001 Copa");

    const struct {
        QString folder, archive;
        Place shown;
        QString home;
    } cases[] = {
        {day, "24-05-12 Trofeu", list(List::voltes), folders.cursa + "\\24-05-12 Trofeu"},
        {day, "24-05-12 Segon Trofeu", list(List::curses), folders.cursa + "\\24-05-12 Segon Trofeu"},
        {day, "24-05-12 Trofeu (1)", list(List::curses), folders.cursa + "\\24-05-12 Trofeu"},
        {day, "24-05-12 Trofeu_30-12-2026 18-03-22", list(List::curses), folders.cursa + "\\24-05-12 Trofeu"},
        {day, "copia", list(List::curses), folders.cursa + "\\24-05-12 Trofeu"},
        {day, "24-05-12 Trofeu", inCup, inCup.folder + "\\24-05-12 Trofeu"},
        {meeting, "24-05-12 Nocturna", list(List::curses), folders.pista + "\\24-05-12 Nocturna"},
        {tour, "Volta", list(List::curses), folders.volta + "\\001 Volta"},
        {tour, "Una altra", list(List::curses), folders.volta + "\\002 Una altra"},
        {cup, "001 Copa", list(List::curses), folders.challenge + "\\001 Copa"},
        {cup, "001_Copa", list(List::curses), folders.challenge + "\\001 Copa"},
    };
    for (const auto& each : cases)
        EXPECT_EQ(homeOfPacked(each.folder, each.archive, each.shown), each.home) << each.archive.toStdString();
}

TEST_F(HomecomingTest, ASeriesOfTheSameTitleUnderAnotherNumberIsNamed)
{
    const QString cup = createSeries(installation(), list(List::challenges), "Copa");
    const struct {
        QString archive, namesake;
    } cases[] = {{"000 Copa", "001 Copa"}, {"001 Copa", ""}, {"002 Lliga", ""}};
    for (const auto& each : cases) {
        const QString archive = platform::joined("C:", each.archive + ".zip");
        common::packRaces(cup, archive);
        const Homecoming home = homeOf(installation(), common::RaceArchive(archive), list(List::challenges));
        EXPECT_EQ(platform::nameOf(home.folder), each.archive);
        EXPECT_EQ(home.namesake, each.namesake);
    }
}

}
