#include "common/race/race_folder.h"
#include "common/series/series_record.h"
#include "racedata/categories/admitted_categories.h"
#include "racedata/conditions.h"
#include "setup/categories/category_selection.h"
#include "setup/race/new_race.h"
#include "setup/race/store_race_fixture.h"
#include "setup/series/store_series.h"
#include "setup/texts.h"
#include "setup/ties/tie_breaks.h"

namespace setup {

TEST_F(StoreRace, TheTeamsOfARaceFollowItsSeriesToTheSchools)
{
    const auto race = newRace(joined(installation().folders().challenge, "001 Copa"), "CHALLENGE");
    valorsCursaNova(*race, test::unexpected);
    desaDadesCursa(*race, RaceEntries::of(*race));
    ASSERT_EQ(race->record().modeEquips, 1);

    SeriesEntries entries = SeriesEntries::of({}, *race);
    entries.category = installation().word(RaceCategory::escoles);
    gravar(*race, entries);
    EXPECT_EQ(race->record().modeEquips, 10);
}

TEST_F(StoreRace, AWrongCategoryOfItsSeriesLeavesTheTypeOfARace)
{
    const auto race = newRace(joined(installation().folders().challenge, "001 Copa"), "CHALLENGE");
    valorsCursaNova(*race, test::unexpected);
    desaDadesCursa(*race, RaceEntries::of(*race));
    const RegistreCursa before = race->record();
    for (const RaceCategory category : {RaceCategory::descens, RaceCategory::elitesSub23}) {
        SeriesEntries entries = SeriesEntries::of({}, *race);
        entries.category = installation().word(category);
        gravar(*race, entries);
        const bool isRight = category == RaceCategory::elitesSub23;
        EXPECT_EQ(race->record().modalitat == before.modalitat, isRight);
    }
    EXPECT_EQ(race->record().tipusEscenari, before.tipusEscenari);
}

TEST_F(StoreRace, ASplitRaceKeepsItsWaysThroughAWrongCategoryOfItsSeries)
{
    const auto race = newRace(joined(installation().folders().challenge, "001 Copa"), "CHALLENGE");
    valorsCursaNova(*race, test::unexpected);
    desaDadesCursa(*race, RaceEntries::of(*race));
    race->changeRecord([&](RegistreCursa& record) {
        test::splitInTwo(record, "'ELITE')", "'SUB23')");
        record.grup(1).km = 120;
        record.grup(2).km = 60;
    });
    const RegistreCursa before = race->record();
    for (const RaceCategory category : {RaceCategory::triatlo, RaceCategory::elitesSub23}) {
        SeriesEntries entries = SeriesEntries::of({}, *race);
        entries.category = installation().word(category);
        gravar(*race, entries);
        desaDadesCursa(*race, RaceEntries::of(*race), true);
    }
    EXPECT_TRUE(race->record().grups == before.grups);
}

TEST_F(StoreRace, ARaceThatIsNewInASeriesOfSchoolsHasATypeOnceThatWasAMistake)
{
    const auto race = newRace(joined(installation().folders().challenge, "001 Copa"), "CHALLENGE");
    for (const RaceCategory category : {RaceCategory::escoles, RaceCategory::elitesSub23}) {
        SeriesEntries entries = SeriesEntries::of({}, *race);
        entries.category = installation().word(category);
        gravar(*race, entries);
        if (category == RaceCategory::escoles)
            valorsCursaNova(*race, test::unexpected);
        desaDadesCursa(*race, RaceEntries::of(*race));
    }
    EXPECT_EQ(race->record().modalitat, installation().word(RaceType::linea));
}

TEST_F(StoreRace, AllRacesOfASeriesFollowItsRuleOfTheLastKilometres)
{
    const QString series = joined(installation().folders().challenge, "001 Copa");
    const QString ridden = asRidden(*newRace(series, "CHALLENGE"));
    const auto race = newRace(series, "CHALLENGE", 2);
    common::Race other(installation(), ridden);
    const auto store = [&](bool byTime, bool rule, RaceCategory category) {
        SeriesEntries entries = SeriesEntries::of(common::readSeriesRecord(series), *race);
        entries.chooseKind(byTime);
        entries.lastKilometresRule = rule;
        entries.category = installation().word(category);
        return gravar(*race, entries);
    };
    store(true, false, RaceCategory::elitesSub23);
    for (common::Race* const one : {race.get(), &other})
        valorsCursaNova(*one, test::unexpected);
    const struct {
        bool byTime, rule;
        RaceCategory category;
        const char *order, *ofOther;
    } cases[] = {{true, true, RaceCategory::elitesSub23, "arribada,", "arribada,"},
        {true, false, RaceCategory::elitesSub23, "voltes,", "voltes,"},
        {true, true, RaceCategory::atletisme, "arribada,", "arribada,"},
        {false, true, RaceCategory::atletisme, "tempstotal,", "voltes,"},
        {true, true, RaceCategory::elitesSub23, "arribada,", "arribada,"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(QString("%1 %2 %3").arg(c.byTime).arg(c.rule).arg(int(c.category)).toStdString());
        EXPECT_EQ(store(c.byTime, c.rule, c.category), QString());
        for (const auto& [folder, order] : {std::pair(race->folder(), c.order), {ridden, c.ofOther}}) {
            const QString stored = common::recordIn(folder)->ordreGeneral;
            EXPECT_TRUE(stored.startsWith(order)) << stored.toStdString();
            EXPECT_EQ(TieBreaks::read(tieBreakFile(folder))->ordreGeneral, stored);
        }
    }

    platform::writeBytes(joined(ridden, "volta.dat"), "damaged");
    const QString said = store(true, false, RaceCategory::elitesSub23);
    EXPECT_TRUE(said.contains(platform::nameOf(ridden))) << said.toStdString();
    EXPECT_TRUE(race->record().ordreGeneral.startsWith("voltes,")) << "the others follow";
}

TEST_F(StoreRace, TheOtherRacesOfASeriesFollowItsCategoryUnlessTheyAreForOtherRiders)
{
    const QString series = joined(installation().folders().challenge, "001 Copa");
    const QString ridden = asRidden(*newRace(series, "CHALLENGE"));
    const auto race = newRace(series, "CHALLENGE", 2);
    common::Race other(installation(), ridden);
    for (common::Race* const one : {race.get(), &other}) {
        valorsCursaNova(*one, test::unexpected);
        desaDadesCursa(*one, RaceEntries::of(*one));
    }
    const auto ofOther = [&](const QString& riders, RaceCategory chosen) {
        other.store(common::Change::riders, [&](platform::Transaction& transaction) {
            racedata::posaCamp(transaction, "master", "categoria", riders);
        });
        SeriesEntries entries = SeriesEntries::of(common::readSeriesRecord(series), *race);
        entries.category = installation().word(chosen);
        EXPECT_EQ(gravar(*race, entries), QString());
        EXPECT_EQ(race->record().categoriaCursa, entries.category);
        const RegistreCursa record = *common::recordIn(ridden);
        EXPECT_EQ(common::CategorySet::parse(record.categoriesProva),
            racedata::zuzazivCategories(other.database(), record.categoriaCursa));
        return installation().raceCategory(record.categoriaCursa);
    };
    EXPECT_EQ(ofOther("JUNIO", RaceCategory::juniors), RaceCategory::juniors);
    EXPECT_EQ(ofOther("JUNIO", RaceCategory::cadets), RaceCategory::juniors);
    EXPECT_EQ(ofOther("JUNIO", RaceCategory::juniors), RaceCategory::juniors);
    EXPECT_EQ(ofOther("ELITE", RaceCategory::elitesSub23), RaceCategory::elitesSub23);
}

TEST_F(StoreRace, AStageThatDidNotFollowAWrongCategoryOfItsTourGetsTheRightOne)
{
    const QString tour = this->tour(), ridden = asRidden(*newRace(tour, "VOLTES"));
    const auto stage = newRace(tour, "VOLTES", 2);
    common::Race other(installation(), ridden);
    for (common::Race* const one : {stage.get(), &other}) {
        valorsCursaNova(*one, test::unexpected);
        desaDadesCursa(*one, RaceEntries::of(*one));
    }
    other.store(common::Change::riders,
        [](platform::Transaction& transaction) { racedata::posaCamp(transaction, "master", "categoria", "ELITE"); });
    const auto categoryAfter = [&](RaceCategory chosen) {
        SeriesEntries entries = SeriesEntries::of(common::readSeriesRecord(tour), *stage);
        entries.category = installation().word(chosen);
        gravar(*stage, entries);
        return installation().raceCategory(common::recordIn(ridden)->categoriaCursa);
    };
    EXPECT_EQ(categoryAfter(RaceCategory::juniors), RaceCategory::elitesSub23);
    EXPECT_EQ(categoryAfter(RaceCategory::opens), RaceCategory::opens);
}

TEST_F(StoreRace, ASeriesThatTurnsOutToBeOfSchoolsListsTheirCategories)
{
    for (const bool isLaterOneChosen : {false, true}) {
        const QString series = joined(installation().folders().challenge, isLaterOneChosen ? "002 Copa" : "001 Copa");
        const QString folder = joined(series, "26-04-18 Primera");
        platform::move(newRace(series, "CHALLENGE")->folder(), folder);
        common::Race first(installation(), folder);
        const auto later = newRace(series, "CHALLENGE", 2);
        marcaCursaNova(later->folder());
        const auto storeSeries = [&](common::Race& race, RaceCategory category) {
            SeriesEntries entries = SeriesEntries::of(common::readSeriesRecord(series), race);
            entries.category = installation().word(category);
            gravar(race, entries);
        };
        storeSeries(first, RaceCategory::elitesSub23);
        valorsCursaNova(first, test::unexpected);
        desaDadesCursa(first, RaceEntries::of(first));
        storeSeries(isLaterOneChosen ? *later : first, RaceCategory::escoles);
        const auto listed = readSelection(joined(series, "seleccion categorias.txt"));
        ASSERT_TRUE(listed && !listed->empty());
        EXPECT_EQ(
            listed, readSelection(SelectionFiles::ofRace(first, installation().word(RaceCategory::escoles)).preset));
    }
}

}
