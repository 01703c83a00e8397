#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/laps/lap_files.h"
#include "racedata/laps/lap_setup.h"
#include "support/office.h"

namespace racedata {

class LapSetups : public test::Office {
protected:
    static LapSetup threeGroups()
    {
        LapSetup setup;
        setup.races = 2;
        setup.start = StartType::byGroups;
        setup.groups
            = {{6, 25.5, 0, {{"ELITE", 0}}, 1}, {5, 21, 2, {{"SUB23", 2}}, 2}, {3, 12, 100, {{"SUB21", 100}}, 1}};
        return setup;
    }
    static void store(common::Race& race, const LapSetup& setup)
    {
        race.store(common::Change::riders | common::Change::finishes, [&](platform::Transaction& transaction) {
            gravasortida(transaction, race, setup, false);
            applyLapSetup(transaction, race, setup);
        });
    }
};

TEST_F(LapSetups, GroupsReachFileRecordAndRiders)
{
    const auto race = this->race(3);
    store(*race, threeGroups());

    const common::RegistreCursa& record = race->record();
    EXPECT_EQ(record.particioProves, 2);
    EXPECT_EQ(record.grup(2).categories, "'SUB23',)");
    EXPECT_EQ(record.categoriesGrups12, "'ELITE','SUB21',)");
    EXPECT_EQ(record.categoriesSegonaCursa, "'SUB23',)");
    EXPECT_EQ(platform::readLines(ownLapSetup(*race))->last(), "121000000");

    const LapSetupRead read = lleguirFitxer(*race, ownLapSetup(*race));
    EXPECT_EQ(read.setup, threeGroups());
    const auto given = [&] {
        QStringList lines;
        race->database().each("SELECT ncursa||' '||nVoltes||' '||difTemps FROM master ORDER BY id", {},
            [&](const platform::Row& row) { lines << row.text(0); });
        return lines;
    };
    EXPECT_EQ(given(), QStringList({"1 6 0:00:00", "2 5 0:02:00", "3 3 1:40:00"}));

    LapSetup withoutThird = threeGroups();
    withoutThird.groups.pop_back();
    store(*race, withoutThird);
    EXPECT_EQ(given(), QStringList({"1 6 0:00:00", "2 5 0:02:00", "0 0 0:00:00"}));
}

TEST_F(LapSetups, ARelayTeamStartsWithItsFirstLegAndNeverWithATeamOfAnotherRace)
{
    const auto race = this->race(6);
    race->changeRecord([&](common::RegistreCursa& record) {
        record.categoriaCursa = installation().word(common::RaceCategory::mountainBike);
        record.modalitat = installation().word(common::RaceType::teamRelay);
    });
    const std::vector<std::tuple<int, const char*, const char*>> members = {{1, "a", "SUB23"}, {1, "b", "ELITE"},
        {2, "b", "SUB23"}, {2, "a", "ELITE"}, {2, "b", "JUNIO"}, {2, "a", "SUB21"}};
    race->store(common::Change::riders, [&](platform::Transaction& transaction) {
        for (int id = 1; const auto& [dorsal, leg, category] : members)
            transaction.run("UPDATE master SET dorsal=?, copa=?, categoria=? WHERE id=?",
                {dorsal, QString(leg), QString(category), id++});
    });
    LapSetup setup;
    setup.races = 2;
    setup.start = StartType::byCategories;
    setup.groups = {{4, 20, 0, {{"ELITE", 0}, {"SUB23", 2}}, 1}, {4, 20, 0, {{"SUB21", 4}, {"JUNIO", 6}}, 2}};
    store(*race, setup);
    QStringList starts;
    race->database().each("SELECT dorsal||copa||' '||difTemps FROM master ORDER BY id", {},
        [&](const platform::Row& row) { starts << row.text(0); });
    EXPECT_EQ(
        starts, QStringList({"1a 0:02:00", "1b 0:02:00", "2b 0:00:00", "2a 0:00:00", "2b 0:04:00", "2a 0:04:00"}));
}

TEST_F(LapSetups, OnlyAWholeFileCountsWhateverItsDecimalMark)
{
    QStringList lines = threeGroups().lines();
    lines[6] = " 25,5 ";
    EXPECT_EQ(LapSetup::parse(lines), threeGroups());
    for (qsizetype kept = 0; kept < lines.size(); ++kept)
        EXPECT_FALSE(LapSetup::parse(lines.first(kept))) << kept;

    const auto race = this->race(3);
    EXPECT_TRUE(lleguirFitxer(*race, ownLapSetup(*race)).complaint.isEmpty());
    platform::writeLines(ownLapSetup(*race), lines.first(14));
    const LapSetupRead read = lleguirFitxer(*race, ownLapSetup(*race));
    EXPECT_EQ(read.setup, readLapSetup(standardLapSetup(installation().folders())));
    EXPECT_FALSE(read.complaint.isEmpty());
}

TEST_F(LapSetups, CategoriesThatDoNotFitAreRefused)
{
    const auto race = this->race(0);
    LapSetup setup;
    setup.groups = {{4}, {3}};
    for (int i = 0; i < 37; ++i)
        setup.groups[0].categories.push_back({QString("CAT%1").arg(i + 10)});
    store(*race, setup);

    LapSetup tooMany = setup;
    tooMany.groups[1].categories.push_back({"ELITE"});
    EXPECT_THROW(store(*race, tooMany), platform::Failure);
    EXPECT_EQ(readLapSetup(ownLapSetup(*race)), setup);
    EXPECT_EQ(race->record().grup(2).categories, ")");
}

TEST_F(LapSetups, LapFilesKeepTheirNamesAndRecords)
{
    const struct {
        int races;
        int race;
        const char* name;
    } cases[] = {{1, 0, "007volta.vts"}, {1, 2, "007volta.vts"}, {2, 5, "007volta2.vts"}, {4, 3, "007volta3.vts"},
        {4, 5, "007volta.vts"}};
    for (const auto& c : cases)
        EXPECT_EQ(platform::nameOf(LapFiles("C:\\x", c.races, c.race).calculaFitxerVolta(7)), c.name);

    const LapFiles files(race(0)->folder(), 1, 1);
    files.lap(1).append({1, 258, "MUÑOZ,Iván", "ELITE", "00:12:03", 45, "00:07", {}, 1, 2, 3});
    EXPECT_EQ(platform::readBytes(files.calculaFitxerVolta(1)),
        QByteArray("\1\0\2\1MU\xD1OZ,Iv\xE1n               ELITE00:12:03\x2D\0"
                   "00:07     \1\0\2\0\3\0",
            60));
}

TEST_F(LapSetups, ARaceTakesTheCategoriesOfItsGroups)
{
    common::RegistreCursa record;
    record.grup(1) = {{}, "'ELITE','SUB23',)", 0, 4, 0, {}, 0};
    record.grup(2) = {{}, "'JUNIO',)", 0, 3, 0, {}, 0};
    record.grup(3) = {{}, "'CADET',)", 0, 2, 0, {}, 0};
    const struct {
        int race;
        QStringList codes;
    } cases[] = {{1, {"ELITE", "SUB23", "CADET"}}, {2, {"JUNIO"}}, {3, {}}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.race);
        EXPECT_EQ(categoriesCursa(record, "121000000", c.race).codes(), c.codes);
    }
}

TEST_F(LapSetups, RidersGetLapsAndStartOfTheirCategory)
{
    const auto race = this->race(6);
    const struct {
        std::optional<double> minutes;
        QString offset;
    } cases[] = {{5, "0:05:00"}, {12.5, "0:12:30"}, {100, "1:40:00"}, {{}, "1:40:00"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.offset.toStdString());
        GroupStart start{.voltes = 5};
        if (c.minutes)
            start.offset = GroupCategory{"SUB23", *c.minutes}.offset();
        race->store(common::Change::riders,
            [&](platform::Transaction& t) { posaVoltesCategoria(t, "master", "SUB23", start); });
        for (const Rider& rider : ridersOf(*race)) {
            const bool meant = rider.categoria == "SUB23";
            EXPECT_EQ(rider.nVoltes, meant ? 5 : 0);
            EXPECT_EQ(rider.difTemps, meant ? c.offset : QString());
        }
    }
}

}
