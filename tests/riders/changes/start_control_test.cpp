#include "common/values/dates.h"
#include "riders/changes/bulk_changes.h"
#include "riders/changes/list_changes_fixture.h"
#include "riders/changes/start_control.h"
#include "riders/texts.h"
#include "support/series/season.h"
#include "track/meeting_fixture.h"

namespace riders {

TEST_F(ListChanges, AllWhoDidNotStartLeaveTheStagesThatTheyHaveNotRidden)
{
    const auto race = tour(3);
    platform::Database second(stage(2)), third(stage(3));
    platform::Database master(joined(platform::folderOf(race->folder()), "challenges.mdb"));
    for (platform::Database* database : {&race->database(), &second, &third, &master})
        add(*database, {rider("Vidal", "1", "11"), rider("Roca", "2", "22"), rider("Puig", "3", "33")});
    platform::Transaction ridden(second);
    ridden.run("UPDATE master SET retirat='' WHERE cognom1='Roca'");
    ridden.commit();
    race->store(common::Change::riders, [](platform::Transaction& t) { t.run("UPDATE master SET dorsal=id"); });

    const RiderList list(race, racedata::masterOf(*race));
    StartControl control(list, race->record().day());
    control.add({"3"});
    EXPECT_EQ(control.deleteNotStarted(control.idsOfAbsent()), "");
    EXPECT_EQ(shown(race->database()), "Puig");
    for (const platform::Database* database : {&second, &third, &master})
        EXPECT_EQ(shown(*database), "Roca Puig");
    EXPECT_EQ(changeMany(RiderTable(race), bulk::deleteNotPreRegistered, {}).riders, 1);
    for (const platform::Database* database : {&second, &third, &master})
        EXPECT_EQ(shown(*database), "Roca");
}

TEST_F(ListChanges, WhoeverWasSeenAtTheStartOnAnyComputerStays)
{
    const std::shared_ptr<common::Race> race = this->race(4);
    const RiderList list(race, racedata::masterOf(*race));
    StartControl here(list), there(list);
    here.add({"1"});
    there.add({"2"});
    here.deleteNotStarted(here.idsOfAbsent());
    EXPECT_EQ(shown(race->database(), "dorsal"), "1 2");
    there.clear(there.entries());
    here.deleteNotStarted(here.idsOfAbsent());
    EXPECT_EQ(shown(race->database(), "dorsal"), "1 2") << "nobody has confirmed that they go";
    here.add({"2"});
    there.clear(there.entries());
    EXPECT_EQ(StartControl(list).entries(), QStringList("2")) << "it was not seen there";
}

TEST_F(ListChanges, WhoeverHasRiddenInATrackEventHasStarted)
{
    const std::shared_ptr<common::Race> race = this->race(5);
    race->letGoWhile([&] {
        const QString meeting = platform::joined(installation().folders().pista, platform::nameOf(race->folder()));
        platform::move(race->folder(), meeting);
        return meeting;
    });
    platform::writeLines(race->file("Keirin_1serie1.txt"), {"", "", "", "", "", "", "1", "", "2", "2", "", ""});
    const struct {
        const char* what;
        const char* event;
        const char* entries; ///< of the first four riders
        const char* absent;
    } cases[] = {
        {"one of a pair carries the result", "Madison_1",
            "dorsal=(dorsal+1)/2,retirat=CASE dorsal WHEN 1 THEN 'A' WHEN 3 THEN '' ELSE 'R' END", "1 2 5"},
        {"a pair gave up", "Madison_2", "dorsal=(dorsal+1)/2,retirat=iif(dorsal=1,'A','R')", "1 2 5"},
        {"two gave up without points", "Puntuacion_1", "retirat=iif(dorsal<3,'R','A')", "3 4 5"},
        {"one gained a lap", "Puntuacion_2", "voltesP=dorsal>1", "2 3 4 5"},
        {"one has a time", "Velocidad_1", "retirat=iif(dorsal=1,'','R')", "2 3 4 5"},
        {"one has finished in a heat", "Keirin_1", "retirat='A'", "1 3 4 5"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        test::holdEvents(*race, {c.event});
        test::enterInto(*race, c.event, {1, 2, 3, 4});
        race->store({}, [&](platform::Transaction& t) {
            t.run(QString("UPDATE %1 SET %2").arg(c.event, c.entries));
            t.run("UPDATE master SET retirat=''"); // a general classification does that
        });
        const RiderList list(race, racedata::masterOf(*race));
        EXPECT_EQ(StartControl(list).notStarted().join(u' '), c.absent);
    }
}

TEST_F(ListChanges, WhoWasNotedForAllRacesOrForHisHasStartedInBoth)
{
    const std::shared_ptr<common::Race> race = this->race(6);
    race->store(
        {}, [](platform::Transaction& t) { t.run("UPDATE master SET categoria=iif(dorsal<4,'ELITE','SUB23')"); });
    race->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    RiderList list(race, racedata::masterOf(*race));
    const auto absentIn = [&list](int number) {
        list.showRace(number);
        return StartControl(list).notStarted().join(u' ');
    };
    list.showRace(0);
    StartControl(list).add({"1", "4"});
    list.showRace(1);
    StartControl first(list);
    first.add({"2", "5"}); // 5 rides in the other race
    EXPECT_EQ(absentIn(0), "3 5 6");
    EXPECT_EQ(absentIn(1), "3");
    EXPECT_EQ(absentIn(2), "5 6");

    list.showRace(0);
    StartControl all(list);
    list.showRace(2);
    StartControl(list).add({"6"});
    list.showRace(0);
    EXPECT_TRUE(all.refresh());
    EXPECT_EQ(all.notStarted(), QStringList({"3", "5"}));
}

TEST_F(ListChanges, WhoWasNotedAtTheStartHasStartedUnderAnotherBibToo)
{
    const struct {
        const char* change; ///< of riders 1 to 4; noted are 1, 2 and 9, who is not registered
        const char* absent;
        const char* notEntered;
    } cases[] = {
        {"UPDATE master SET dorsal=12 WHERE id=2", "3 4", "9"},
        {"UPDATE master SET dorsal=5-dorsal", "1 2", "9"},
        {"UPDATE master SET dorsal=dorsal+5", "8 9", ""}, // it was another 9
        {"UPDATE master SET dorsal=0 WHERE id=2", "3 4", "2 9"},
        {"DELETE FROM master WHERE id=2", "3 4", "2 9"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.change);
        const std::shared_ptr<common::Race> race = this->race(4, QString("Cursa %1").arg(&c - cases));
        RiderList list(race, racedata::masterOf(*race));
        StartControl(list).add({"1", "2", "9"});
        list.table().store([&](platform::Transaction& transaction) { transaction.run(c.change); });
        list.refresh();
        const StartControl control(list);
        EXPECT_EQ(control.notStarted().join(u' '), c.absent);
        EXPECT_EQ(control.notEntered().join(u' '), c.notEntered);
    }
}

TEST_F(ListChanges, TheStartOfAStageIsControlledAllDay)
{
    test::Season season(installation(), test::Season::Kind::stages);
    using racedata::Status;
    const auto notYet = [](int bib) { return test::unplaced(bib, Status::notArrived); };
    season.addRace({notYet(1), notYet(2), notYet(3), notYet(4)});
    racedata::Rider left = test::unplaced(2, Status::withdrawn);
    left.etapaRet = 1;
    season.addRace({notYet(1), left, notYet(3), notYet(4)});
    const QDate day = season.race(1)->record().day();
    const auto arrives = [&](int stage, const char* who) {
        season.race(stage)->store(common::Change::finishes, [&](platform::Transaction& transaction) {
            transaction.run(QString("UPDATE master SET retirat='' WHERE ") + who);
        });
    };
    const auto classify = [&](int stage) {
        platform::writeLines(season.race(stage)->file(files::classifiedFinish), {QString::number(stage)});
    };
    const RiderList list(season.race(1), racedata::masterNamed(installation(), {}));
    StartControl(list, day).add({"1", "2", "3"});
    arrives(1, "dorsal=1");
    classify(1);
    EXPECT_EQ(StartControl(list, day).notStarted(), QStringList("4")) << "somebody has only looked at the places";
    EXPECT_EQ(StartControl(list, day.addDays(-1)).notStarted(), QStringList({"1", "3", "4"})) << "a trial run";
    season.race(2)->changeRecord([&](common::RegistreCursa& record) { record.dataCursa = common::storedDate(day); });
    EXPECT_EQ(StartControl(list, day).notStarted(), QStringList({"1", "3", "4"})) << "half a stage";
    season.race(2)->changeRecord(
        [&](common::RegistreCursa& record) { record.dataCursa = common::storedDate(day.addDays(1)); });
    arrives(1, "dorsal>2");

    StartControl second(list, day.addDays(1));
    EXPECT_EQ(second.notStarted(), QStringList({"1", "3", "4"})) << "2 has left";
    second.add({"1", "2", "9"});
    EXPECT_EQ(second.notStarted(), QStringList({"3", "4"}));
    EXPECT_EQ(second.notEntered(), QStringList({text::startsThoughWithdrawn.with("2"), "9"}));
    season.race(2)->store(common::Change::finishes, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET retirat='R',etapaRet=2 WHERE dorsal=1");
    });
    EXPECT_EQ(second.notEntered(), QStringList({text::startsThoughWithdrawn.with("2"), "9"}));
    arrives(2, "dorsal=3");
    classify(2);
    const StartControl last(list, day.addDays(2));
    EXPECT_EQ(last.entries(), QStringList({"1", "2", "9"})) << "there is none behind it";
    EXPECT_EQ(last.notStarted(), QStringList("4"));
    EXPECT_EQ(last.notEntered(), QStringList({text::startsThoughWithdrawn.with("2"), "9"})) << "1 has left on the road";
}

TEST_F(ListChanges, WhoHasAResultHasStartedThoughNobodyNotedHim)
{
    const std::shared_ptr<common::Race> race = this->race(4);
    const RiderList list(race, racedata::masterOf(*race));
    StartControl control(list);
    control.add({"1"});
    EXPECT_EQ(control.notStarted(), QStringList({"2", "3", "4"}));
    race->store(common::Change::riders, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET retirat='' WHERE dorsal=2");
        transaction.run("UPDATE master SET retirat='R' WHERE dorsal=3");
    });
    control.deleteNotStarted(control.idsOfAbsent());
    EXPECT_EQ(shown(race->database(), "dorsal"), "1 2 3");
}

}
