#include "setup/ties/race_rules.h"

#include "common/series/series_record.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/team.h"
#include "setup/race/new_race.h"
#include "support/office.h"

namespace setup {

using common::Competition;
using common::RaceCategory;
using common::RaceType;

class RaceRulesTest : public test::Office {
protected:
    std::unique_ptr<common::Race> newRace()
    {
        auto made = race(0);
        valorsCursaNova(*made, test::unexpected);
        return made;
    }

    RaceRules rulesOf(const common::Race& race)
    {
        return RaceRules::read(race, [](const QString& word) { ADD_FAILURE() << word.toStdString(); });
    }

    /// The race as one of a challenge or a stage race, whose settings lie above it.
    void putIntoSeries(common::Race& race, const QString& competition)
    {
        race.changeRecord([&](common::RegistreCursa& record) { record.tipusCompeticio = competition; });
    }

    common::RegistreChallenge series(const common::Race& race)
    {
        return common::readSeriesRecord(platform::folderOf(race.folder()));
    }
};

TEST_F(RaceRulesTest, EachPresetIsWrittenAsItWasRead)
{
    for (const QString& name : platform::fileNames(installation().folders().desempats, "desempates *.dat")) {
        SCOPED_TRACE(name.toStdString());
        const QString path = platform::joined(installation().folders().desempats, name);
        const auto before = platform::readBytes(path);
        TieBreaks::read(path)->write(path);
        EXPECT_EQ(platform::readBytes(path), before);
    }
}

TEST_F(RaceRulesTest, TheGeneralIsOrderedByTheKindOfRace)
{
    const QString laps = "voltes,tempstotal,centesimesTotals,arribada,IRM,dorsal;";
    const QString arrival = "arribada,tempstotal,centesimesTotals,dorsal;";
    const struct {
        const char* what;
        Competition competition;
        RaceType type;
        RaceCategory category;
        bool lapsRule;
        int option;
        QString ordre;
    } cases[] = {
        {"road", Competition::oneDay, RaceType::linea, RaceCategory::elitesSub23, false, 0, laps},
        {"stage", Competition::stageRace, RaceType::sprintsPerPunts, RaceCategory::elitesSub23, false, 0, arrival},
        {"laps rule", Competition::challenge, RaceType::linea, RaceCategory::elitesSub23, true, 0, arrival},
        {"mountain run", Competition::oneDay, RaceType::linea, RaceCategory::atletisme, false, 0,
            "tempstotal,centesimesTotals,arribada,IRM,dorsal;"},
        {"mountain relay", Competition::oneDay, RaceType::skySpeed, RaceCategory::atletisme, false, 0, laps},
        {"elimination", Competition::oneDay, RaceType::eliminacio, RaceCategory::elitesSub23, false, 0,
            "[arribada] DESC,dorsal;"},
        {"points", Competition::oneDay, RaceType::sprintsPerPunts, RaceCategory::elitesSub23, false, 2,
            "voltes,[puntos] DESC,[Pllocs] DESC,arribada,IRM,dorsal;"},
        {"time", Competition::oneDay, RaceType::sprintsPerTemps, RaceCategory::elitesSub23, false, 3,
            "voltes,tempstotal,[Pllocs] DESC,[Sllocs] DESC ,arribada,IRM,dorsal;"},
        {"no such option", Competition::oneDay, RaceType::linea, RaceCategory::elitesSub23, false, 3, laps},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        const Occasion occasion{common::Sport::cycling, c.competition, false, {c.type, c.category}};
        EXPECT_EQ(generalOptions(occasion, c.lapsRule).at(size_t(c.option)).ordre, c.ordre);
    }
}

TEST_F(RaceRulesTest, AnOrderThatNamesNoColumnsGivesWayToThatOfTheKind)
{
    common::RegistreCursa record;
    const Occasion points{common::Sport::cycling, Competition::oneDay, false, {RaceType::sprintsPerPunts}};
    record.ordreGeneral = "voltes,tempstotal,dorsal;";
    EXPECT_EQ(generalOrdering(record, points, false), common::Ordering::parse(record.ordreGeneral));
    for (const char* const unusable : {"", "voltes,(SELECT 1);", "sin desempate"}) {
        record.ordreGeneral = unusable;
        EXPECT_EQ(generalOrdering(record, points, false).keys.at(1).column, "puntos") << unusable;
    }
}

TEST_F(RaceRulesTest, WhatIsStoredIsReadAgainAndStandsInTheRecord)
{
    const auto made = newRace();
    RaceRules rules = rulesOf(*made);
    rules.passos = {true, 2};
    rules.modeExequo = 1;
    rules.teamRule = common::TeamRule::groupsByTime;
    rules.grups.primera = {{{TeamGroups::Points::none, 1, 2, common::CategorySet({"ELITE", "SUB23"})},
                               {TeamGroups::Points::none, 1, 1, {}}},
        4, 3};
    rules.grups.segona
        = TeamGroups::Classification{{{TeamGroups::Points::none, 1, 1, common::CategorySet({"SUB21"})}}, 2, 1};
    rules.grups.nom = "Copa, gener";
    rules.grups.mode = "temps";
    rules.penalitzacio = true;
    rules.maximCorredors = 8;
    rules.store(*made);

    EXPECT_EQ(rulesOf(*made), rules);
    const common::RegistreCursa& record = made->record();
    EXPECT_EQ(record.codiPassos, "12");
    EXPECT_EQ(record.ordreMetesVolants, "puntsMV DESC ,llocsMV DESC , UltimpasMv DESC ;");
    EXPECT_EQ(record.codiEquips, "31");
    EXPECT_EQ(record.modeEquips, 8);
    EXPECT_EQ(record.modeClasEquips, 2);
    EXPECT_EQ(record.comptenEquip1, 4);
    EXPECT_EQ(record.minimEquip2, 1);
}

TEST_F(RaceRulesTest, ASeriesKnowsTheTeamRulesOfItsRaces)
{
    const auto made = newRace();
    const auto offersPoints = [&] { return kindOf(common::TeamRule::groupsByPoints, teamKindsOf(*made)).offered; };
    EXPECT_TRUE(offersPoints());
    putIntoSeries(*made, "VOLTES");
    EXPECT_FALSE(offersPoints()) << "the riders of a stage get no points";
    common::changeSeriesRecord(platform::folderOf(made->folder()), [](auto& record) { record.desempatPassos = "5"; });
    RaceRules rules = rulesOf(*made);
    EXPECT_EQ(rules.passos.code(), "12");

    racedata::Team team;
    team.club = "C.C. Vallverd";
    made->store(common::Change::riders, [&](platform::Transaction& t) { racedata::addRow(t, "equips", team); });
    rules.maximCorredors = 6;
    rules.store(*made);
    EXPECT_EQ(made->database().number("SELECT count(*) FROM equips"), 1);
    rules.clasEquips = false;
    rules.nomesMarcats = true;
    rules.store(*made);
    EXPECT_EQ(made->database().number("SELECT count(*) FROM equips"), 0);
    EXPECT_EQ(series(*made).senseClasEquips, 1);
    EXPECT_EQ(series(*made).nomesMarcats, 0);
    EXPECT_EQ(series(*made).maxCorredorsEquip, 6);
}

TEST_F(RaceRulesTest, TeamsThatAreNoLongerRankedKeepTheirTimesInATeamTimeTrialAlone)
{
    for (const auto& [type, teams] : {std::pair(RaceType::linea, 0), std::pair(RaceType::contrarrellotgeEquips, 1)}) {
        const auto made = newRace();
        made->changeRecord([&](common::RegistreCursa& record) { record.modalitat = installation().word(type); });
        racedata::Team team;
        team.temps = "00:25:10";
        made->store(common::Change::riders, [&](platform::Transaction& t) { racedata::addRow(t, "equips", team); });
        RaceRules rules = rulesOf(*made);
        rules.clasEquips = false;
        rules.store(*made);
        EXPECT_EQ(made->database().number("SELECT count(*) FROM equips WHERE temps='00:25:10'"), teams);
    }
}

TEST_F(RaceRulesTest, WhatIsSavedInARaceOfASeriesIsWhereItsNextOneAndNewStagesBegin)
{
    const auto made = newRace();
    putIntoSeries(*made, "CHALLENGE");
    RaceRules rules = rulesOf(*made);
    rules.teamRule = common::TeamRule::timesOfTwo;
    rules.storeAsPreset(*made);
    for (const char* const competition : {"CHALLENGE", "VOLTES", "DIA"}) {
        const auto next = race(0, competition);
        putIntoSeries(*next, competition);
        valorsCursaNova(*next, test::unexpected);
        EXPECT_EQ(rulesOf(*next).teamRule == rules.teamRule, next->record().isInSeries()) << competition;
    }
}

TEST_F(RaceRulesTest, MoreGroupsThanThereCanBeAreToldAndLeftOut)
{
    const auto made = newRace();
    platform::writeLines(teamGroupsFile(*made), {" 1 ", " 13 ", " 0 "});
    QStringList said;
    const RaceRules rules = RaceRules::read(*made, [&](const QString& word) { said.append(word); });
    EXPECT_EQ(said.size(), 1);
    EXPECT_EQ(rules.grups, TeamGroups());
}

TEST_F(RaceRulesTest, ACutFileIsToldAndGivesWayToTheUsualRules)
{
    const auto made = newRace();
    const RaceRules usual = rulesOf(*made);
    const QStringList lines = *platform::readLines(tieBreakFile(made->folder()));
    platform::writeLines(tieBreakFile(made->folder()), lines.first(7));
    QStringList said;
    EXPECT_EQ(RaceRules::read(*made, [&](const QString& word) { said.append(word); }), usual);
    EXPECT_EQ(said.size(), 1);
}

}
