#include "riders/stage_entries.h"

#include "common/stored_names.h"
#include "platform/files/paths.h"
#include "racedata/ranking/passes.h"
#include "riders/changes/leaving.h"
#include "riders/entry/rider_entry.h"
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
    void leaveTheFirstList() { leaveList(RiderTable(tour_->race(1)), QDate(2026, 4, 1)); }
    /// It is opened, changed and left.
    void workOnTheFirstList(const QStringList& statements)
    {
        RiderList(tour_->race(1), racedata::masterOf(*tour_->race(1))).anotaEntradaFull();
        const RiderTable list(tour_->race(1), RiderTable::OtherStages::getTheWholeList);
        list.store([&](platform::Transaction& transaction) {
            for (const QString& statement : statements)
                transaction.run(statement);
        });
        leaveList(list, QDate(2026, 4, 1));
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
