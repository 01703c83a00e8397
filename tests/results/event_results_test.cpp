#include "results/event_results.h"

#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/ranking/passes.h"
#include "results/exports/result_workbooks.h"
#include "results/run_fixture.h"
#include "results/texts.h"

namespace results {

class EventResultsTest : public RunTest {
protected:
    static bool goesOn(int) { return true; }

    /// Whoever is keyed in again after the classification.
    void correct(common::Race& race, int dorsal, const char* time)
    {
        changeRiders(race, [&](racedata::Rider& rider) {
            if (rider.dorsal == dorsal)
                rider.temps = time;
        });
    }
    QByteArray bytes(const QString& path) const { return platform::readBytes(path).value_or(QByteArray()); }
};

TEST_F(EventResultsTest, AreReadAsTheyWereStored)
{
    const auto race = finishedRace(4);
    race->changeRecord([](common::RegistreCursa& record) {
        record.modeEquips = 1;
        record.codiEquips = "11";
        record.ordreEquips = "[numeroClas] DESC ,[temps],[centesimes],[puntometro],[PrimerClas];";
    });
    EventResults(*race).classify(goesOn);
    correct(*race, 4, "00:30:00");
    const QByteArray before = bytes(race->file("cursa.mdb"));

    EventResults results(*race);
    results.read();
    results.finish(*race);
    ASSERT_EQ(results.races().size(), 1u);
    EXPECT_EQ(
        shown(results.race(1)->riders), QStringList({"1 b1", "2 b2 +1:00 min.", "3 b3 +2:00 min.", "4 b4 +3:00 min."}));
    QStringList teams;
    for (const racedata::Team& team : results.race(1)->teams)
        teams.append(QString::number(team.clasificacio) + u' ' + team.club.left(9));
    EXPECT_EQ(teams.value(0), "1 C.C. Vall");
    EXPECT_EQ(bytes(race->file("cursa.mdb")), before);
}

TEST_F(EventResultsTest, AreOldOnceSomethingHasChangedThatTheRaceShows)
{
    using common::TeamRule;
    using racedata::Rider;
    constexpr int firstRace = 1, secondRace = 2, event = 4;
    const auto payTeams = [](common::Race& race) {
        setup::Scale prizes;
        prizes.places = {60, 30};
        prizes.write(race.file("Equipos.prm"), setup::Scale::Layout::prizes);
    };
    const auto firstAtPass = [](const char* bib) {
        return [bib](common::Race& race) {
            racedata::PassOrder{"Coll", {{bib, 10}}}.write(
                race.file(racedata::passesOf(race.record(), racedata::Special::muntanya)[0].fileName()));
        };
    };
    const auto changed = [this](int dorsal, auto column, auto value) {
        return [=, this](common::Race& race) {
            changeRiders(race, [&](Rider& rider) {
                if (rider.dorsal == dorsal)
                    rider.*column = value;
            });
        };
    };
    const auto insertArrival = [this](common::Race& race) {
        changeRiders(race, [](Rider& rider) { rider.arribada += rider.arribada > 1; });
    };
    const struct {
        const char* what;
        std::function<void(common::Race&)> change;
        int old;
        TeamRule teams = TeamRule::timesOfThree;
        common::Competition competition = common::Competition::oneDay;
    } cases[] = {
        {"nothing", [](common::Race&) {}, 0},
        {"a time in the second race", changed(2, &Rider::temps, "03:30:00"), secondRace | event},
        {"an arrival between those of the first race", insertArrival, event},
        {"a time in the first race", changed(4, &Rider::temps, "03:30:00"), firstRace | event},
        {"somebody rides in the other one", changed(2, &Rider::categoria, "ELITE"), firstRace | secondRace | event},
        {"teams of the event add up both", changed(2, &Rider::temps, "03:30:00"), firstRace | secondRace | event,
            TeamRule::groupsByTime},
        {"a pass that is won in the second race", firstAtPass("2"), secondRace | event},
        {"a stage lists the passes of both", firstAtPass("5"), firstRace | secondRace | event, TeamRule::timesOfThree,
            common::Competition::stageRace},
        {"each race pays its teams", payTeams, firstRace | secondRace | event},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        const auto race = finishedRace(10);
        race->changeRecord([&](common::RegistreCursa& record) {
            test::splitInTwo(record, "'ELITE')", "'SUB23','SUB21')");
            record.modeEquips = int(c.teams);
            record.codiEquips = "11";
            record.setCompetition(c.competition);
            record.clasMuntanya = "S";
            record.passosMuntanya = common::PassList{{{"Coll", "1ª"}}}.text(common::PassList::Kind::mountain);
        });
        setup::TeamGroups groups;
        groups.primera.grups = {{setup::TeamGroups::Points::none, 1, 1, common::CategorySet({"ELITE"})},
            {setup::TeamGroups::Points::none, 1, 1, common::CategorySet({"SUB23", "SUB21"})}};
        groups.primera.minimInscrits = groups.primera.puntuen = 2;
        groups.write(setup::teamGroupsFile(*race));
        EventResults classified(*race);
        classified.classify(goesOn);
        classified.finish(*race);
        EventResults stored(*race);
        stored.read();
        c.change(*race);
        for (const EventResults* results : {&classified, &stored})
            EXPECT_EQ(results->areOld(*race, 1) * firstRace + results->areOld(*race, 2) * secondRace
                    + results->areOld(*race) * event,
                c.old);
    }
}

TEST_F(EventResultsTest, OfRepeatedCategoriesTheFederationGetsTheFirstRaceAndTheOperatorIsToldSo)
{
    const auto event = finishedRace(4);
    event->changeRecord([](common::RegistreCursa& record) {
        record.categoriesRepetides = "S";
        record.numGrups = 2;
        record.grup(1).categories = record.grup(2).categories = "'ELITE',)";
    });
    changeRiders(*event, [](racedata::Rider& rider) {
        rider.categoria = "ELITE";
        rider.numCursa = rider.dorsal % 2 + 1;
    });
    const auto results = std::make_shared<EventResults>(*event);
    results->classify(goesOn);
    const ResultWorkbook& ofFederation = resultWorkbooks()[2];
    const auto order = [&](int race) {
        const ShownResults shown(*event, results, race, resultLists().front());
        EXPECT_EQ(shown.riders().size(), 2u);
        return prepareWorkbook(ofFederation, shown, installation().folders());
    };
    EXPECT_EQ(platform::readLines(order(1).source)->size(), 2);
    try {
        order(2);
        ADD_FAILURE() << "an empty workbook";
    } catch (const platform::Failure& failure) {
        EXPECT_EQ(failure.message(), text::federationTakesFirstRace);
    }
}

TEST_F(EventResultsTest, EachRaceHasItsOwnFileOfTimes)
{
    const auto event = finishedRace(5); // ELITE 1 4, SUB23 2 5
    event->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    const auto results = std::make_shared<EventResults>(*event);
    results->classify(goesOn);
    const auto write = [&](int race) {
        return writeTimesFile(ShownResults(*event, results, race, resultLists().front()), installation().folders());
    };
    const QString first = write(1), second = write(2);
    EXPECT_EQ(platform::readLines(first), QStringList({"1,03:01:00,0", "4,03:04:00,0"}));
    EXPECT_EQ(platform::readLines(second), QStringList({"2,03:02:00,0", "5,03:05:00,0"}));
}

TEST_F(EventResultsTest, WorkbooksHoldWhatRanksTheListOnShow)
{
    const auto race = finishedRace(2);
    race->changeRecord([](common::RegistreCursa& record) {
        record.clasMuntanya = "S";
        record.passosMuntanya = common::PassList{{{"Coll", "1ª"}}}.text(common::PassList::Kind::mountain);
    });
    racedata::PassOrder{"Coll", {{"1", 12}, {"2", 8}}}.write(
        race->file(racedata::passesOf(race->record(), racedata::Special::muntanya)[0].fileName()));
    const ResultList &general = resultLists()[0], &mountain = resultLists()[1];
    using common::RaceType;
    const struct {
        const char* what;
        RaceType type;
        const char* time;
        int lapsOfSecond;
        const ResultList& list;
        const char* title;
        const char* result; ///< of the second rider
    } cases[] = {
        {"times", RaceType::linea, "01:00:00", 0, general, "Tiempo", "01:00:00"},
        {"points, with times at the finish", RaceType::sprintsPerPunts, "01:00:00", 0, general, "Puntos", "7"},
        {"points alone", RaceType::sprintsPerPunts, "", 0, general, "Puntos", "7"},
        {"the mountain, with a lapped rider", RaceType::linea, "01:00:00", 1, mountain, "Puntos", "8"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        race->changeRecord([&](common::RegistreCursa& record) { record.modalitat = installation().word(c.type); });
        changeRiders(*race, [&](racedata::Rider& rider) {
            rider.temps = c.time;
            rider.puntos = 7;
            rider.voltes = rider.dorsal == 2 ? c.lapsOfSecond : 0;
        });
        const auto results = std::make_shared<EventResults>(*race);
        results->classify(goesOn);
        const ShownResults shown(*race, results, 0, c.list);
        const auto linesOf = [&](int workbook) {
            return *platform::readLines(
                prepareWorkbook(resultWorkbooks()[size_t(workbook)], shown, installation().folders()).source);
        };
        for (const auto& [workbook, column] : {std::pair{0, 17}, {1, 10}}) {
            const QStringList lines = linesOf(workbook);
            EXPECT_EQ(lines[0].split(u',')[column], c.title);
            EXPECT_EQ(lines[2].split(u',')[column], c.result);
        }
        for (const auto& [workbook, column] : {std::pair{3, 8}, {4, 10}, {5, 6}})
            EXPECT_EQ(linesOf(workbook)[1].split(u',')[column], c.result) << workbook;
    }
}

TEST_F(EventResultsTest, TheInternationalFederationGetsEachRiderOfARelay)
{
    const auto race = finishedRelay();
    changeRiders(*race, [](racedata::Rider& rider) {
        rider.retirat = rider.copa == u'b' ? racedata::Status::arrived : racedata::Status::notArrived;
    });
    const auto results = std::make_shared<EventResults>(*race);
    results->classify(goesOn);
    for (const int uci : {3, 4}) {
        const ShownResults shown(*race, results, 0, resultLists().front());
        const auto order = prepareWorkbook(resultWorkbooks()[size_t(uci)], shown, installation().folders());
        QStringList rows = *platform::readLines(order.source);
        for (QString& row : rows)
            row = row.section(u',', 0, 1) + u' ' + row.section(u',', 4, 4);
        EXPECT_EQ(rows, QStringList({"1,1 Oriol", "1,1 Marc", "2,2 Pau", "2,2 Iván"}));
    }
}

TEST_F(EventResultsTest, WhoeverGivesUpWaitingKeepsTheFormerOnes)
{
    const auto race = finishedRace(3);
    EventResults(*race).classify(goesOn);
    correct(*race, 3, "00:30:00");
    EventResults given(*race);
    given.classify([](int percent) { return percent < 50; });
    given.finish(*race);
    EXPECT_EQ(rider(*race, 3).clasificacio, 3);
    EXPECT_EQ(race->record().tempsPrimer.trimmed(), "");
}

TEST_F(EventResultsTest, APowerCutLeavesNoFormerReportsOnOffer)
{
    const auto race = finishedRace(3);
    const common::PrintFolder reports(installation());
    EventResults first(*race);
    first.classify(goesOn);
    first.finish(*race);
    EXPECT_TRUE(reports.isOf(race->folder()));
    EventResults cutOff(*race);
    cutOff.classify(goesOn);
    EXPECT_FALSE(reports.isOf(race->folder()));
}

}
