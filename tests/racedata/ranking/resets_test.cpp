#include "racedata/backups.h"
#include "racedata/copies.h"
#include "racedata/ranking/resets.h"

#include "platform/failure.h"
#include "platform/files/paths.h"
#include "support/office.h"

namespace racedata {

namespace {

using common::Change;
using platform::Transaction;

class Resets : public test::Office {
protected:
    /// One rider of each status, all with results.
    void SetUp() override
    {
        Office::SetUp();
        race_ = race(4);
        store([&](Transaction& transaction) {
            const QStringList statuses = {"", "A", "R", "F"};
            for (int i = 0; i < 4; ++i) {
                const Condition rider = Condition::rider(i + 1);
                posaCamp(transaction, "master", "retirat", statuses[i], rider);
                posaCamp(transaction, "master", "clasificacio", i + 1, rider);
                posaCamp(transaction, "master", "tempsTotal", i % 2 ? "99:99:99" : "01:02:03", rider);
                posaCamp(transaction, "master", "premiGeneral", 20, rider);
                posaCamp(transaction, "master", "llocsCatPort", "12000", rider);
                posaCamp(transaction, "master", "voltes", i, rider);
                posaCamp(transaction, "master", "totalInter2", "00:10:20:345", rider);
                posaCamp(transaction, "master", "noms", "Vidal / Roca", rider);
            }
        });
    }

    template <class Work>
    void store(Work work)
    {
        race_->store(Change::finishes, work);
    }

    QString statuses() const
    {
        QString all;
        for (const Rider& rider : ridersOf(*race_))
            all += rider.retirat == racedata::Status::arrived ? QString("-") : letterOf(rider.retirat);
        return all;
    }

    std::unique_ptr<common::Race> race_;
};

}

TEST_F(Resets, WhoeverWithdrewFromAStageRaceStaysSo)
{
    ResetRules oneDay, stageRace;
    stageRace.isStageRace = true;
    const struct {
        const char* what;
        std::function<void(Transaction&)> reset;
        const char* statuses;
    } cases[] = {
        {"results, one day", [&](Transaction& t) { esborraResultats(t, "master", oneDay); }, "AAAA"},
        {"results, stage race", [&](Transaction& t) { esborraResultats(t, "master", stageRace); }, "AARA"},
        {"back on the road", [&](Transaction& t) { tornaNoArribats(t, "master", stageRace); }, "AARF"},
        {"riders come in", [&](Transaction& t) { inicialitzaResultats(t, "master"); }, "AAAA"},
        {"all with a time",
            [&](Transaction& t) {
                posaCamp(t, "master", "tempsTotal", "01:02:03");
                marcaArribatsAmbTemps(t, "master");
            },
            "--R-"},
        {"none with a time",
            [&](Transaction& t) {
                posaCamp(t, "master", "tempsTotal", "");
                marcaNoArribatsSenseTemps(t, "master");
            },
            "AARA"},
        {"times", [&](Transaction& t) { esborraTemps(t, "master"); }, "AARA"},
        {"times of a club", [&](Transaction& t) { esborraTemps(t, "master", "C.C. Montclar"); }, "-ARA"},
        {"one rider", [&](Transaction& t) { esborraCorredor(t, "master", Condition::rider(3)); }, "-AAF"},
        {"with a time", [&](Transaction& t) { marcaArribatsAmbTemps(t, "master"); }, "-ARF"},
        {"without a time", [&](Transaction& t) { marcaNoArribatsSenseTemps(t, "master"); }, "-ARA"},
        {"lapped", [&](Transaction& t) { esborraCorredorsDoblats(t, "master"); }, "-ARA"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        Transaction transaction(race_->database()); // taken back for the next case
        c.reset(transaction);
        EXPECT_EQ(statuses(), c.statuses);
    }
}

TEST_F(Resets, AClassificationBeginsWithoutPrizesAndPassPoints)
{
    ResetRules stageRace;
    stageRace.isStageRace = true;
    for (const ResetRules& rules : {ResetRules(), stageRace}) {
        Transaction transaction(race_->database());
        esborraClassificacio(transaction, "master", rules);
        const Rider rider = ridersOf(*race_)[1];
        EXPECT_EQ(rider.premiGeneral, 0);
        EXPECT_EQ(rider.llocsCatPort, "00000");
        EXPECT_EQ(rider.clasificacio, rules.isStageRace ? 0 : 2);
        EXPECT_EQ(rider.tempsTotal, "99:99:99");
    }
}

TEST_F(Resets, TrackMeetingsAndTeamsKeepTheirPrizes)
{
    ResetRules track, teams;
    track.isTrackMeeting = true;
    teams.kind.type = common::RaceType::contrarrellotgeEquips;
    store([&](Transaction& transaction) {
        esborraClassificacio(transaction, "master", track);
        transaction.run("INSERT INTO equips (club,clasificacio,premiClub) VALUES ('C.C. Vallverd',1,30)");
        esborraClassificacio(transaction, "equips", teams);
    });
    EXPECT_EQ(statuses(), "AAAA");
    EXPECT_EQ(ridersOf(*race_)[0].premiGeneral, 20);
    EXPECT_EQ(ridersOf(*race_)[0].llocsCatPort, "12000");
    EXPECT_EQ(race_->database().number("SELECT premiClub FROM equips WHERE clasificacio=0"), 30);
}

TEST_F(Resets, WithoutItsBackupNothingIsEmptied)
{
    store([&](Transaction& transaction) { copiaSeguretatTaula(transaction, "master", automaticBackup); });
    store([&](Transaction& transaction) { transaction.run("CREATE VIEW ocupat AS SELECT 1"); });
    const auto before = ridersOf(*race_);
    EXPECT_THROW(store([](Transaction& t) { buidarTaula(t, "master", "ocupat"); }), platform::Failure);
    EXPECT_THROW(store([](Transaction& t) { buidarTaula(t, "missing", automaticBackup); }), platform::Failure);
    EXPECT_EQ(ridersOf(*race_), before);
    EXPECT_EQ(race_->database().number("SELECT count(*) FROM " + automaticBackup), 4) << "the old backup stays";
}

TEST_F(Resets, RidersGoToAChallengeAndBack)
{
    platform::Database challenge(platform::joined(installation().folders().plantilles, "challenges.mdb"));
    Transaction series(challenge);
    EXPECT_EQ(copiaCorredorsBase(race_->database(), "master", series, "master", Starts::copied), 4);
    posaCamp(series, "master", "orden", 7);
    store([&](Transaction& transaction) {
        copiaCorredorsBase(series, "master", transaction, "MasterIns", Starts::left);
    });
    EXPECT_EQ(race_->database().number("SELECT count(*) FROM MasterIns WHERE orden=0"), 4);
}

TEST_F(Resets, ABackupBringsEveryRowBackAsItWas)
{
    const auto before = ridersOf(*race_);
    store([&](Transaction& transaction) {
        EXPECT_THROW(replaceByBackup(transaction, "master", manualBackup), platform::Failure);
    });
    EXPECT_EQ(ridersOf(*race_), before) << "without a backup nothing is emptied";

    store([&](Transaction& transaction) { copiaSeguretatTaula(transaction, "master", manualBackup); });
    store([&](Transaction& transaction) { buidarTaula(transaction, "master", automaticBackup); });
    EXPECT_TRUE(ridersOf(*race_).empty());
    EXPECT_EQ(
        race_->database().number("SELECT count(*) FROM sqlite_master WHERE type='index' AND tbl_name='master'"), 2);
    for (const QString& backup : {automaticBackup, manualBackup}) {
        store([&](Transaction& transaction) { replaceByBackup(transaction, "master", backup); });
        EXPECT_EQ(ridersOf(*race_), before);
    }
    store([&](Transaction& transaction) { buidarTaula(transaction, "MASTER", automaticBackup); });
    store([&](Transaction& transaction) { buidarTaula(transaction, "master", automaticBackup); });
    store([&](Transaction& transaction) { replaceByBackup(transaction, "master", automaticBackup); });
    EXPECT_TRUE(ridersOf(*race_).empty()) << "the last backup is of an empty table";
}

TEST_F(Resets, CopiesLeaveTheirSourceAsItWas)
{
    const auto before = ridersOf(*race_);
    platform::Database screen(platform::joined(installation().folders().transferencia, "cursa.mdb"));
    const auto copies = [&](const QString& table) {
        return readRows<Rider>(
            screen, table, columnsNamed<Rider>({"nom", "arribada", "tempsTotal", "centesimes", "noms"}), "ORDER BY id");
    };
    Transaction transaction(screen);
    EXPECT_EQ(copiaInscripcioBase(race_->database(), "master", transaction, "masterCRI", 0), 4);
    EXPECT_EQ(copies("masterCRI")[3].arribada, 4);
    EXPECT_EQ(copies("masterCRI")[0].noms, "Vidal / Roca");
    buidarTaula(transaction, "masterCRI");
    copiaInscripcioBase(race_->database(), "master", transaction, "masterCRI", 2);
    EXPECT_EQ(copies("masterCRI")[3].tempsTotal, "00:10:20");
    EXPECT_EQ(copies("masterCRI")[3].centesimes, 345);

    copiaCorredorsBase(race_->database(), "master", transaction, "MasterIns", Starts::copied);
    EXPECT_EQ(transaction.database().number("SELECT count(*) FROM MasterIns"), 4);
    copiaCategories(platform::Database(platform::joined(installation().folders().masters, "masters.mdb")), transaction);
    EXPECT_GT(transaction.database().number("SELECT Edad_Final FROM categorias WHERE categoria='JUNIO'"), 0);
    EXPECT_EQ(ridersOf(*race_), before);
}

}
