#include "riders/stage_entries.h"

#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/entries/merged_entries.h"
#include "racedata/ranking/passes.h"
#include "riders/changes/leaving.h"
#include "riders/changes/list_changes.h"
#include "riders/entry/rider_entry.h"
#include "riders/exchange/export_files.h"
#include "riders/exchange/rider_files.h"
#include "riders/list/rider_list.h"
#include "support/office.h"
#include "support/series/season.h"

namespace riders {

using racedata::Status;

/// Three stages with the bibs 1 to 3, of which two have been ridden.
class StageEntriesTest : public test::Office {
protected:
    void SetUp() override
    {
        Office::SetUp();
        tour_.emplace(installation(), test::Season::Kind::stages);
        for (int stage = 1; stage <= 2; ++stage)
            tour_->addRace(
                {test::timed(1, 1, "01:00:00"), test::timed(2, 2, "01:00:05"), test::timed(3, 3, "01:00:09")});
        tour_->addRace({test::unplaced(1, Status::notArrived), test::unplaced(2, Status::notArrived),
            test::unplaced(3, Status::notArrived)});
    }

    /// As with "Editar corredor"; id 0 enters a new one.
    QString enter(int stage, int id, const std::function<void(racedata::Rider&)>& type)
    {
        RiderEntry entry(RiderTable(tour_->race(stage)), installation());
        entry.begin({id});
        type(entry.typed);
        return entry.store();
    }
    void run(int stage, const QString& statement)
    {
        tour_->race(stage)->store(common::Change::riders, [&](platform::Transaction& t) { t.run(statement); });
    }
    void openTheFirstList() { RiderList(tour_->race(1), racedata::masterOf(*tour_->race(1))).anotaEntradaFull(); }
    void leaveTheFirstList() { leaveList(firstList(), QDate(2026, 4, 1)); }
    /// It is opened, changed and left.
    void workOnTheFirstList(const QStringList& statements)
    {
        openTheFirstList();
        firstList().store([&](platform::Transaction& transaction) {
            for (const QString& statement : statements)
                transaction.run(statement);
        });
        leaveTheFirstList();
    }
    RiderTable firstList() { return RiderTable(tour_->race(1), RiderTable::OtherStages::getTheWholeList); }
    /// In the first list, while it is open.
    void rename(const QString& cognom1) { run(1, "UPDATE master SET cognom1='" + cognom1 + "' WHERE id=1"); }
    void renameAtTheFinish(int stage, const QString& cognom1, int id = 1)
    {
        enter(stage, id, [&](racedata::Rider& rider) { rider.cognom1 = cognom1; });
    }
    void readTheCopyBack()
    {
        const auto first = tour_->race(1);
        const QString copy = first->file("copia.txt");
        platform::writeLines(copy, exportarCorredorsCSV(readByNames(first->database(), tables::riders)));
        ImportTarget target{tables::riders};
        target.rules = racedata::EntryRules::of(*first);
        target.offer = EntryOffer::of(firstList(), installation());
        runImport(first->database().path(), imports::textCopy, imports::textCopy.read(copy), target);
    }
    /// While `work` is done the third stage takes no change.
    void whileTheThirdIsBusy(const std::function<void()>& work)
    {
        run(3, "CREATE TRIGGER busy BEFORE UPDATE ON master BEGIN SELECT RAISE(ABORT,'busy'); END");
        work();
        run(3, "DROP TRIGGER busy");
    }
    void takeAwayTheNumbers()
    {
        for (const int stage : {1, 2, 3})
            run(stage, "UPDATE master SET DNI='00000000'||dorsal,llicencia='00000000'||dorsal,codiUCI=''");
    }

    /// Of each stage.
    QStringList stored(const QString& columns, int id)
    {
        QStringList stages;
        for (int stage = 1; stage <= 3; ++stage)
            stages << tour_->race(stage)
                          ->database()
                          .readOne("SELECT " + columns + " FROM master WHERE id=?", {id},
                              [](const platform::Row& row) { return row.text(0); })
                          .value_or("-");
        return stages;
    }

    /// Of a stage, or of the master of the tour (0): bibs and surnames, with the times.
    QString listOf(int stage)
    {
        const platform::Database list(stage > 0 ? tour_->race(stage)->database().path()
                                                : platform::joined(tour_->folder(), files::seriesDatabase));
        QStringList riders;
        list.each("SELECT dorsal||cognom1||temps FROM master ORDER BY id", {},
            [&](const platform::Row& row) { riders << row.text(0); });
        return riders.join(u' ');
    }

    std::optional<test::Season> tour_;
};

TEST_F(StageEntriesTest, WhatIsCorrectedAtTheFinishOfALaterStageHoldsInAllOfThem)
{
    const auto first = tour_->race(1);
    first->changeRecord([](common::RegistreCursa& record) {
        record.clasMuntanya = "S";
        record.passosMuntanya = common::PassList{{{"Coll", "3ª"}}}.text(common::PassList::Kind::mountain);
    });
    racedata::PassOrder{"Coll", {{"3", 9}, {"1", 8}}}.write(first->file("MU1 -  Coll.pas"));
    run(1, "UPDATE master SET mobil='600'"); // only there

    const QString remark = enter(2, 3, [](racedata::Rider& rider) {
        rider.dorsal = 30;
        rider.nTransponder = "CHIP33";
        rider.cognom1 = "Nou";
        rider.publicitat = "Taller Nou";
        rider.DNI = "12345678Z";
    });
    EXPECT_TRUE(remark.contains("Cursa 1") && remark.contains("Coll: 30")) << remark.toStdString();
    const QString columns = "dorsal||nTransponder||cognom1||publicitat||DNI";
    const QStringList everywhere(3, "30CHIP33NouTaller Nou12345678Z");
    EXPECT_EQ(stored(columns, 3), everywhere);
    leaveTheFirstList();
    EXPECT_EQ(stored(columns, 3), everywhere);

    EXPECT_EQ(stored("retirat||clasificacio||mobil", 3).front(), "3600") << "his result and the rest stay";
    EXPECT_EQ(racedata::PassOrder::read(first->file("MU1 -  Coll.pas"))->places.front().dorsal, "30");
}

TEST_F(StageEntriesTest, ADeletedPhoneNumberGoesInAllOfThemAndOneThatAStageAloneKnowsStays)
{
    workOnTheFirstList({"UPDATE master SET mobil='600'||id"});
    EXPECT_EQ(stored("mobil", 1), QStringList(3, "6001"));
    run(2, "UPDATE master SET mobil='700' WHERE id=1");
    workOnTheFirstList({"UPDATE master SET mobil=''"});
    EXPECT_EQ(stored("mobil", 1), (QStringList{"", "700", ""}));
    EXPECT_EQ(stored("mobil", 2), QStringList(3, ""));
}

TEST_F(StageEntriesTest, WhoIsEnteredInALaterStageIsInAllOfThem)
{
    enter(2, 0, [](racedata::Rider& rider) {
        rider = test::unplaced(9, Status::notArrived);
        rider.id = 0;
    });
    EXPECT_EQ(stored("dorsal||retirat", 4), QStringList(3, "9A"));
}

TEST_F(StageEntriesTest, AStageThatCannotTakeTheChangeIsNamedAndTheOthersHaveIt)
{
    run(1,
        "INSERT INTO master (dorsal,cognom1,categoria,DNI) VALUES (30,'Mas','ELITE','77')"); // left after the first day
    const QString remark = enter(2, 3, [](racedata::Rider& rider) { rider.dorsal = 30; });
    EXPECT_TRUE(remark.contains("Cursa 1") && remark.contains("Mas")) << remark.toStdString();
    EXPECT_EQ(stored("dorsal", 3), (QStringList{"3", "30", "30"}));
}

TEST_F(StageEntriesTest, ABibThatARiderOfAnotherRaceWearsReachesAllStages)
{
    for (const int stage : {1, 2, 3}) {
        tour_->race(stage)->changeRecord(
            [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
        run(stage, "UPDATE master SET categoria=CASE id WHEN 3 THEN 'SUB23' ELSE 'ELITE' END");
    }
    enter(2, 3, [](racedata::Rider& rider) { rider.dorsal = 1; });
    EXPECT_EQ(stored("dorsal", 3), QStringList(3, "1"));
}

TEST_F(StageEntriesTest, RidersWithoutNumbersStayThemselvesInEveryStageWhateverIsPutRight)
{
    const struct {
        const char* what;
        QStringList changes;
        const char* list; ///< of the second stage
    } cases[] = {
        {"a surname", {"UPDATE master SET cognom1='Schmidt' WHERE id=1"},
            "1Schmidt01:00:00 2Mas01:00:05 3Puig01:00:09"},
        {"a surname and a bib", {"UPDATE master SET cognom1='Schmidt',dorsal=25 WHERE id=1"},
            "25Schmidt01:00:00 2Mas01:00:05 3Puig01:00:09"},
        {"two had each other's name", {"UPDATE master SET cognom1=iif(id=1,'Mas','Roca') WHERE id<3"},
            "1Mas01:00:00 2Roca01:00:05 3Puig01:00:09"},
        {"two had each other's bib", {"UPDATE master SET dorsal=3-id WHERE id<3"},
            "2Roca01:00:00 1Mas01:00:05 3Puig01:00:09"},
        {"somebody new has the bib of one who left after that stage",
            {"UPDATE master SET cognom1='Schmidt' WHERE id=2", "DELETE FROM master WHERE id=1",
                "INSERT INTO master (dorsal,nom,cognom1,categoria,DNI) VALUES (1,'Jan','Vidal','ELITE','000000001')"},
            "1Roca01:00:00 2Schmidt01:00:05 3Puig01:00:09 1Vidal"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        SetUp();
        takeAwayTheNumbers();
        for (const int stage : {1, 2, 3})
            run(stage, "UPDATE master SET nom='Pau',cognom2='',cognom1=iif(id=1,'Roca',iif(id=2,'Mas','Puig'))");
        workOnTheFirstList(c.changes);
        EXPECT_EQ(listOf(2), c.list);
    }
}

TEST_F(StageEntriesTest, WhoeverIsRenamedMeanwhileIsFoundInEveryStageWhenTheFirstListIsLeft)
{
    const struct {
        const char* what;
        std::function<void()> work;
    } cases[] = {
        {"on a second computer, after the first one has left the list",
            [&] {
                openTheFirstList();
                leaveTheFirstList();
                rename("Nou");
            }},
        {"twice, as a stage was busy the first time",
            [&] {
                rename("Schmidt");
                whileTheThirdIsBusy([&] { leaveTheFirstList(); });
                rename("Nou");
            }},
        {"at the finish of a later stage, and then in the list",
            [&] {
                renameAtTheFinish(2, "Schmidt");
                rename("Nou");
            }},
        {"in the list, and then at the finish of a later stage",
            [&] {
                rename("Schmidt");
                renameAtTheFinish(2, "Nou");
            }},
        {"at the finish of the first stage, and then in the list",
            [&] {
                renameAtTheFinish(1, "Schmidt");
                rename("Nou");
            }},
        {"at the finish, when another stage was busy",
            [&] { whileTheThirdIsBusy([&] { renameAtTheFinish(2, "Nou"); }); }},
        {"at the finish of the last stage, twice, when the second one was the first until then",
            [&] {
                run(2, "CREATE TABLE inscripcioRepartida AS SELECT * FROM master");
                renameAtTheFinish(3, "Schmidt");
                renameAtTheFinish(3, "Nou");
            }},
        {"in the list, which is then read back from its copy",
            [&] {
                rename("Nou");
                readTheCopyBack();
            }},
        {"at the finish, where two had each other's name",
            [&] {
                const QString other = racedata::findRider(tour_->race(2)->database(), "master", 2)->cognom1;
                renameAtTheFinish(2, "Nou", 2);
                renameAtTheFinish(2, other, 1);
                renameAtTheFinish(2, "Altre", 2);
                rename("Nou");
            }},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        SetUp();
        takeAwayTheNumbers();
        openTheFirstList();
        c.work();
        leaveTheFirstList();
        for (const int stage : {0, 2, 3}) {
            const QString riders = listOf(stage);
            EXPECT_TRUE(riders.contains("1Nou") && riders.count(' ') == 2) << stage << ": " << riders.toStdString();
        }
    }
}

TEST_F(StageEntriesTest, WhoGetsABibInTheOpenListAndIsTypedOverAtTheFinishOfItsStageIsReplacedInAllOfThem)
{
    openTheFirstList();
    run(1, "UPDATE master SET dorsal=25,llicencia='100000401' WHERE id=1");
    enter(1, 1, [](racedata::Rider& rider) {
        rider.nom = "Otto";
        rider.cognom1 = "Nou";
        rider.cognom2 = "";
        rider.DNI = rider.llicencia = "40000970";
        rider.codiUCI = "ESP20050312";
    });
    leaveTheFirstList();
    EXPECT_EQ(stored("dorsal||cognom1", 1), QStringList(3, "25Nou"));
    EXPECT_EQ(stored("dorsal", 4), QStringList(3, "-"));
}

TEST_F(StageEntriesTest, AStageThatIsTheFirstAgainHandsItsCorrectionsOn)
{
    takeAwayTheNumbers();
    openTheFirstList();
    leaveTheFirstList();
    const QString third = tour_->race(3)->folder();
    const QString earlier = platform::joined(platform::folderOf(third), "20-01-01 Proleg");
    platform::move(third, earlier);
    renameAtTheFinish(2, "Schmidt");
    platform::move(earlier, third);
    enter(1, 1, [](racedata::Rider& rider) {
        rider.cognom1 = "Muller";
        rider.dorsal = 33;
    });
    EXPECT_EQ(stored("dorsal||cognom1", 1), QStringList(3, "33Muller"));
}

TEST_F(StageEntriesTest, TwoWhoWereTypedOverEachOtherKeepTheirRowsHoweverOftenTheListIsTakenOver)
{
    openTheFirstList();
    const racedata::Rider one = racedata::findRider(tour_->race(1)->database(), "master", 1).value();
    const racedata::Rider two = racedata::findRider(tour_->race(1)->database(), "master", 2).value();
    for (const auto& [id, now] : {std::pair(1, two), std::pair(2, one)})
        run(1,
            QString(
                "UPDATE master SET nom='%1',cognom1='%2',cognom2='%3',DNI='%4',llicencia='%5',codiUCI='%6' WHERE id=%7")
                .arg(now.nom, now.cognom1, now.cognom2, now.DNI, now.llicencia, now.codiUCI)
                .arg(id));
    for (int time = 1; time <= 2; ++time) {
        tour_->race(2)->store({}, [&](platform::Transaction& transaction) {
            racedata::sincronitzaInscripcio(tour_->race(1)->database(), transaction);
        });
        EXPECT_EQ(stored("cognom1||temps", 1)[1], two.cognom1 + "01:00:00") << time;
    }
}

TEST_F(StageEntriesTest, WhoIsRenamedAndThenDeletedLeavesEveryStage)
{
    takeAwayTheNumbers();
    openTheFirstList();
    rename("Schmidt");
    esborraCorredors(firstList(), {racedata::findRider(tour_->race(1)->database(), "master", 1).value()});
    EXPECT_EQ(stored("dorsal", 1), QStringList(3, "-"));
    EXPECT_EQ(stored("dorsal", 2), QStringList(3, "2"));
}

TEST_F(StageEntriesTest, ASurnamePutRightAtTheFinishDoublesNobodyInTheMasterOfTheTour)
{
    takeAwayTheNumbers();
    leaveTheFirstList();
    enter(2, 1, [](racedata::Rider& rider) { rider.cognom1 = "Schmidt"; });
    const QString riders = listOf(0);
    EXPECT_TRUE(riders.startsWith("1Schmidt 2")) << riders.toStdString();
    leaveTheFirstList();
    EXPECT_EQ(listOf(0), riders);
}

TEST_F(StageEntriesTest, WhoIsMissingInOneStageAndIsEnteredThereKeepsWhatTheOthersKnow)
{
    for (const int stage : {1, 2, 3})
        run(stage, "UPDATE master SET nTransponder='CHIP3',caducitat='2030/12/31',mobil='600' WHERE id=3");
    const racedata::Rider known = racedata::findRider(tour_->race(1)->database(), "master", 3).value();
    run(2, "DELETE FROM master WHERE id=3");
    enter(2, 0, [&](racedata::Rider& rider) {
        rider.dorsal = known.dorsal;
        rider.nom = known.nom;
        rider.cognom1 = known.cognom1;
        rider.DNI = known.DNI;
        rider.llicencia = known.llicencia;
        rider.codiUCI = known.codiUCI;
        rider.categoria = known.categoria;
        rider.club = "C.C. Nou";
        rider.clas1 = "*";
    });
    const QStringList stages = stored("club||' '||nTransponder||' '||caducitat||' '||mobil||clas1", 3);
    EXPECT_EQ(stages[0], "C.C. Nou CHIP3 2030/12/31 600*");
    EXPECT_EQ(stages[2], stages[0]);
}

}
