#include "results/shown_results.h"

#include "platform/failure.h"
#include "results/texts.h"
#include "setup/texts.h"
#include "setup/ties/team_groups.h"
#include "support/office.h"

namespace results {

class ShownResultsTest : public test::Office { };

TEST_F(ShownResultsTest, CategoriesOfAnotherRaceAreNamed)
{
    const auto race = this->race(6);
    race->store(common::Change::finishes,
        [](platform::Transaction& t) { t.run("UPDATE master SET retirat='',arribada=dorsal,temps='03:00:00'"); });
    const struct {
        common::RaceCategory category;
        const char* title;
        const char* elsewhere;
    } cases[] = {{common::RaceCategory::elitesSub23, "Triats · Cursa 1", "SUB23, SUB21 (Cursa 2)"},
        {common::RaceCategory::mountainBike, "Triats · Grup 1", "SUB23, SUB21 (Grup 2)"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.title);
        race->changeRecord([&](common::RegistreCursa& record) {
            record.categoriaCursa = installation().word(c.category);
            test::splitInTwo(record, "'ELITE')", "'SUB23','SUB21')");
        });
        const auto results = std::make_shared<EventResults>(*race);
        results->classify([](int) { return true; });
        ShownResults shown(*race, results, 1, resultLists().front());
        EXPECT_EQ(shown.show({"Triats", common::CategorySet({"ELITE", "SUB23", "SUB21"})}), QStringList(c.elsewhere));
        EXPECT_TRUE(shown.title().endsWith(c.title)) << "also on paper";
        EXPECT_EQ(shown.riders().size(), 2U);
        EXPECT_EQ(shown.show({"Elits", common::CategorySet({"ELITE"})}), QStringList());
    }
}

TEST_F(ShownResultsTest, WhenAnotherComputerHasClassifiedAnotherRaceOfTheEventItIsSaidWhyNothingCanBePrinted)
{
    const auto race = this->race(6);
    race->store(common::Change::finishes,
        [](platform::Transaction& t) { t.run("UPDATE master SET retirat='',arribada=dorsal,temps='03:00:00'"); });
    race->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23','SUB21')"); });
    const auto classify = [&](int number) {
        const auto results = std::make_shared<EventResults>(*race, RunOptions{.race = number});
        results->classify([](int) { return true; });
        return results;
    };
    const ShownResults shown(*race, classify(1), 1, resultLists().front());
    const auto said = [&](printing::Report report) {
        try {
            shown.listing(*std::ranges::find(reportEntries(), report, &ReportEntry::report), 0);
            return QString();
        } catch (const platform::Failure& failure) {
            return failure.message();
        }
    };
    EXPECT_EQ(said(printing::Report::general), QString());
    classify(2);
    for (const auto report : {printing::Report::general, printing::Report::podiums})
        EXPECT_EQ(said(report), text::reportsAreOfOtherRace.with(text::classifyAgain));
}

TEST_F(ShownResultsTest, WithoutATeamThatIsCompleteTheSheetOfTeamsSaysWhyThereIsNone)
{
    const auto race = this->race(6); // two riders for each club
    race->store(common::Change::finishes,
        [](platform::Transaction& t) { t.run("UPDATE master SET retirat='',arribada=dorsal,temps='03:00:00'"); });
    const auto ofTeams = std::ranges::find(reportEntries(), printing::Report::equips, &ReportEntry::report);
    for (const auto& [counting, reason] : {std::pair{"33", QString(text::noTeamToList)}, {"22", QString()}}) {
        race->changeRecord([&](common::RegistreCursa& record) {
            record.modeEquips = int(common::TeamRule::timesOfThree);
            record.codiEquips = counting;
        });
        const auto results = std::make_shared<EventResults>(*race);
        results->classify([](int) { return true; });
        const ShownResults shown(*race, results, 0, resultLists().front());
        QString said;
        try {
            EXPECT_TRUE(shown.listing(*ofTeams, 0).lines.join(u' ').contains("Vallverd"));
        } catch (const platform::Failure& failure) {
            said = failure.message();
        }
        EXPECT_EQ(said, reason);
    }
}

TEST_F(ShownResultsTest, WithoutATeamThatIsCompleteTheBreakdownSaysWhoHasTooFewRiders)
{
    const auto race = this->race(6);
    race->store(common::Change::finishes,
        [](platform::Transaction& t) { t.run("UPDATE master SET retirat='',arribada=dorsal,temps='03:00:00'"); });
    race->changeRecord([](common::RegistreCursa& record) {
        record.modeEquips = int(common::TeamRule::groupsByTime);
        record.modeClasEquips = 2;
    });
    using setup::TeamGroups;
    TeamGroups groups;
    groups.primera = {{{TeamGroups::Points::none, 1, 3, common::CategorySet({"ELITE", "SUB23", "SUB21"})}}, 1, 3};
    groups.segona = groups.primera;
    groups.write(setup::teamGroupsFile(*race));
    const auto results = std::make_shared<EventResults>(*race);
    results->classify([](int) { return true; });
    const ShownResults shown(*race, results, 0, resultLists().front());
    const auto ofSecond = [&](ReportSource source) {
        const auto entry = std::ranges::find_if(reportEntries(),
            [&](const ReportEntry& one) { return one.report == printing::Report::equips2 && one.source == source; });
        return shown.listing(*entry, 0).lines.join(u'\n');
    };
    EXPECT_TRUE(ofSecond(ReportSource::teamBreakdown).contains("C.C. Vallverd"));
    try {
        ofSecond(ReportSource::file);
        ADD_FAILURE();
    } catch (const platform::Failure& failure) {
        EXPECT_EQ(failure.message(), text::noTeamToList);
    }
}

TEST_F(ShownResultsTest, WhatIsWonOnTheWayHasNoSheetUntilSomebodyHasWonIt)
{
    for (const bool hasPasses : {true, false}) {
        const auto race = this->race(6, hasPasses ? "Amb passos" : "Sense passos");
        race->store(common::Change::finishes,
            [](platform::Transaction& t) { t.run("UPDATE master SET retirat='',arribada=dorsal,temps='03:00:00'"); });
        if (hasPasses)
            race->changeRecord([](common::RegistreCursa& record) {
                record.clasMetesVolants = "S";
                record.metesVolants = common::PassList{{{"Vallverd", ""}}}.text(common::PassList::Kind::plain);
            });
        const auto results = std::make_shared<EventResults>(*race);
        results->classify([](int) { return true; });
        const ShownResults shown(*race, results, 0, resultLists().front());
        for (const printing::Report report : {printing::Report::passos, printing::Report::especials}) {
            const auto entry = std::ranges::find(reportEntries(), report, &ReportEntry::report);
            try {
                ADD_FAILURE() << shown.listing(*entry, 0).lines.join(u'\n').toStdString();
            } catch (const platform::Failure& failure) {
                EXPECT_EQ(failure.message(),
                    hasPasses ? text::nobodyAtPasses.with(text::classificacionsEspecials)
                              : text::raceHasNoSuchReport.with(entry->caption.caption()));
            }
        }
    }
}

}
