#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "printing/race/informes.h"
#include "results/run_fixture.h"

namespace results {

class RunWithReports : public RunTest {
protected:
    void classify(common::Race& race)
    {
        ClassificationRun run(race);
        race.store(common::Change::places, [&](platform::Transaction& transaction) {
            printing::escriureInformes(run.classify(transaction), installation().folders());
        });
    }
    QString report(const QString& name) const { return platform::joined(installation().folders().impresio, name); }
};

TEST_F(RunWithReports, AReportInTheWayLeavesFormerPlacesAndReports)
{
    const auto race = finishedRace(3);
    classify(*race);
    const auto before = platform::readLines(report("Clasificacion-General.txt"));
    ASSERT_TRUE(before);

    changeRiders(*race, [](racedata::Rider& rider) { rider.temps = rider.dorsal == 3 ? "00:30:00" : rider.temps; });
    platform::makeFolder(report(".Podiums.txt.old\\in use"));
    EXPECT_THROW(classify(*race), platform::Failure);
    EXPECT_EQ(rider(*race, 3).clasificacio, 3);
    EXPECT_EQ(platform::readLines(report("Clasificacion-General.txt")), before);
}

TEST_F(RunWithReports, ADownhillRunWithoutAClockHasTheTimeThatWasTyped)
{
    const auto race = finishedRace(1);
    race->changeRecord([&](common::RegistreCursa& record) {
        record.modalitat = installation().word(common::RaceType::contrarrellotgeIndividual);
        record.categoriaCursa = installation().word(common::RaceCategory::descens);
    });
    changeRiders(*race, [](racedata::Rider& rider) {
        rider.temps = rider.tempsTotal = "00:02:04";
        rider.centesimes = rider.centesimesTotals = 123;
    });
    classify(*race);
    const QStringList rows = platform::readLines(report("Descensos.txt"))->filter("Vidal");
    ASSERT_EQ(rows.size(), 1);
    EXPECT_TRUE(rows[0].trimmed().endsWith("02:04:123  --:--:--- - 02:04:123")) << rows[0].toStdString();
}

TEST_F(RunWithReports, TheLegsOfATriathlonArePrintedWhateverSportTheProgramWasStartedFor)
{
    const auto race = finishedRace(1);
    for (const QString legs : {"00:20:11-02:10:05-00:30:44-", "00:20:11-00:01:15-02:10:05-00:00:48-00:28:41-"}) {
        race->changeRecord([&](common::RegistreCursa& record) {
            record.categoriaCursa = installation().word(common::RaceCategory::triatlo);
            record.grup(1).voltes = double(legs.count(u'-')); // with the transitions, too
        });
        changeRiders(*race, [&](racedata::Rider& rider) { rider.tempsTotals = legs; });
        classify(*race);
        const QStringList rows = platform::readLines(report("Clasificacion-General.txt"))->filter("Vidal");
        ASSERT_EQ(rows.size(), 1);
        EXPECT_TRUE(rows[0].contains(u' ' + legs + u' ')) << rows[0].toStdString();
    }
}

TEST_F(RunWithReports, ARelayHasOneRowForEachTeam)
{
    const auto race = finishedRelay();
    changeRiders(*race, [](racedata::Rider& rider) { rider.temps = rider.dorsal == 1 ? "01:10:00" : "01:05:00"; });
    classify(*race);
    const QStringList rows = platform::readLines(report("Clasificacion-General.txt"))->filter("(");
    ASSERT_EQ(rows.size(), 2) << rows.join('\n').toStdString();
    EXPECT_TRUE(rows[0].startsWith("   1    2 ")) << rows[0].toStdString();
    EXPECT_TRUE(rows[0].contains("(Muñoz,I)") && rows[1].contains("(Vidal,O)(Roca,M)"))
        << rows.join('\n').toStdString();
}

}
