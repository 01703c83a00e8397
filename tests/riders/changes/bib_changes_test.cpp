#include "common/race/race_clock.h"
#include "platform/failure.h"
#include "racedata/backups.h"
#include "racedata/laps/lap_files.h"
#include "racedata/texts.h"
#include "riders/changes/list_changes_fixture.h"
#include "riders/changes/recovery.h"
#include "riders/changes/repeated_bibs.h"
#include "riders/entry/rider_entry.h"
#include "riders/exchange/export_files.h"
#include "riders/exchange/keyed_files.h"
#include "riders/exchange/rider_files.h"
#include "riders/list/quick_entry.h"
#include "riders/texts.h"

#include <thread>

namespace riders {

TEST_F(ListChanges, WhoeverGetsTheBibOfARelayTeamRidesALegThatItLacks)
{
    std::shared_ptr<common::Race> race = this->race(5);
    race->changeRecord(
        [&](common::RegistreCursa& record) { record.modalitat = installation().word(common::RaceType::teamRelay); });
    race->store({}, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET dorsal=min(id,4)/4+1,copa=substr('abcab',id,1)");
    });
    const RiderList list(race, racedata::masterOf(*race));
    EXPECT_EQ(cambiaDorsal(list, list.stored(4), "1").remark,
        text::ridesOtherLeg.with(common::shownName(list.stored(4)), "d"));
    EXPECT_EQ(shown(race->database(), "dorsal||copa"), "1a 1b 1c 1d 2b");
    EXPECT_EQ(cambiaDorsal(list, list.stored(3), "2").remark,
        text::ridesOtherLeg.with(common::shownName(list.stored(3)), "c"));
    EXPECT_EQ(shown(race->database(), "dorsal||copa"), "1a 1b 2c 1d 2b") << "nobody has taken his leg there";
    cambiaDorsal(list, list.stored(4), "3", Leg::firstFree);
    EXPECT_EQ(shown(race->database(), "dorsal||copa"), "1a 1b 2c 3a 2b");
    cambiaDorsal(list, list.stored(1), "0");
    EXPECT_EQ(cambiaDorsal(list, list.stored(4), "0").remark, "") << "those without a bib are no team";
    EXPECT_EQ(shown(race->database(), "dorsal||copa"), "0a 1b 2c 0a 2b");
}

TEST_F(ListChanges, ABibOfTwoRacesIsToldOnLeavingUnlessEachHasItsOwn)
{
    std::shared_ptr<common::Race> race = this->race(6); // ELITE 1 4, SUB23 2 5
    race->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    posa(RiderTable(race), ridersOf(*race)[4], "dorsal", 1);
    EXPECT_EQ(comprovaDorsalsRepetits(*race), text::repeatedBibs.with(1, "1"));
    posa(RiderTable(race), ridersOf(*race)[1], "dorsal", 4);
    EXPECT_EQ(comprovaDorsalsRepetits(*race), "");
}

TEST_F(ListChanges, ABibIsGivenUnlessItIsNoneOrTaken)
{
    const struct {
        common::RaceType type;
        int dorsalsRepetits;
        const char* typed;
        const char* bibs;
        std::optional<int> instead;
    } cases[] = {
        {common::RaceType::linea, 0, "7", "7 2 3", {}},
        {common::RaceType::linea, 0, "0", "0 2 3", {}},
        {common::RaceType::linea, 0, "2", "1 2 3", 4},
        {common::RaceType::linea, 1, "2", "1 2 3", 4}, // left over from another type of race
        {common::RaceType::linea, 0, "10000", "1 2 3", {}},
        {common::RaceType::linea, 0, "12a", "1 2 3", {}},
        {common::RaceType::contrarrellotgeEquips, 1, "2", "2 2 3", {}},
        {common::RaceType::teamRelay, 0, "2", "2 2 3", {}},
    };
    std::shared_ptr<common::Race> race = this->race(3);
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        race->changeRecord([&](common::RegistreCursa& record) {
            record.modalitat = installation().word(c.type);
            record.dorsalsRepetits = c.dorsalsRepetits;
        });
        const RiderList list(race, racedata::masterOf(*race));
        posa(list.table(), list.stored(1), "dorsal", 1);
        const BibAnswer answer = cambiaDorsal(list, list.stored(1), c.typed);
        EXPECT_EQ(shown(race->database(), "dorsal"), c.bibs);
        EXPECT_EQ(answer.refusal.isEmpty(), c.bibs[0] != '1');
        EXPECT_EQ(answer.instead, c.instead);
    }
}

TEST_F(ListChanges, ABibFromAnotherComputerIsReplacedOnlyByWhoeverKnowsOfIt)
{
    std::shared_ptr<common::Race> race = this->race(3);
    const RiderList list(race, racedata::masterOf(*race));
    const Rider asked = list.stored(1);
    posa(list.table(), asked, "dorsal", 7);
    EXPECT_TRUE(cambiaDorsal(list, asked, "8").refusal.contains("7"));
    EXPECT_EQ(shown(race->database(), "dorsal"), "7 2 3");
    EXPECT_EQ(cambiaDorsal(list, list.stored(1), "8").refusal, "");
    EXPECT_EQ(shown(race->database(), "dorsal"), "8 2 3");
}

TEST_F(ListChanges, BibsThatMayBeRepeatedAreRefusedAndReportedNowhere)
{
    std::shared_ptr<common::Race> race = this->race(3);
    const auto masters = std::make_shared<racedata::Masters>(installation());
    for (const bool areAllowed : {false, true}) {
        race->changeRecord([&](common::RegistreCursa& record) {
            record.modalitat = installation().word(common::RaceType::contrarrellotgeEquips);
            record.dorsalsRepetits = areAllowed;
        });
        QuickEntry box(race, RiderTable(masters), RiderTable(masters));
        EXPECT_EQ(box.submit(EntryBy::corredor, "2").dorsal, areAllowed ? 2 : 0);
        RiderEntry form(RiderTable(race), installation());
        form.begin({.dorsal = 2});
        EXPECT_EQ(form.checkBib().has_value(), !areAllowed);
        EXPECT_EQ(form.typed.dorsal, areAllowed ? 2 : 4);
        posa(RiderTable(race), ridersOf(*race)[0], "dorsal", 2);
        EXPECT_EQ(comprovaDorsalsRepetits(*race).isEmpty(), areAllowed);
    }
}

TEST_F(ListChanges, OfTheTwoBibsOfARiderOnlyThatOneChanges)
{
    std::shared_ptr<common::Race> race = this->race(0);
    std::vector<Rider> rows(4, rider("Vidal", "1", "1"));
    for (size_t each = 0; each < rows.size(); ++each)
        rows[each].dorsal = each < 2 ? 1 : 201;
    add(race->database(), rows);
    const RiderList list(race, racedata::masterOf(*race));
    cambiaDorsal(list, list.stored(3), "205");
    EXPECT_EQ(shown(race->database(), "dorsal"), "1 1 205 205");
}

TEST_F(ListChanges, WhatWasWonAtAPassOrSprintFollowsTheBibs)
{
    const struct {
        const char* changes; ///< of riders 1 to 4
        const char* places; ///< of 3, 1, 4 at the pass, and of 99, who is not registered
        bool isHeld = true; ///< else the race goes without its mountains for now
    } cases[] = {
        {"UPDATE master SET dorsal=dorsal+1", "4 2 5 99"}, {"UPDATE master SET dorsal=5-dorsal", "2 4 1 99"},
        {"UPDATE master SET dorsal=99 WHERE id=2", "3 1 4 99"}, // it was he
        {"DELETE FROM master WHERE id=1;UPDATE master SET dorsal=dorsal-1", "2  3 99"},
        {"UPDATE master SET id=id-1", "3 1 4 99"}, // read anew in another order
        {"UPDATE master SET dorsal=0", "3 1 4 99"}, // refused: they would lose them
        {"UPDATE master SET dorsal=0 WHERE id=1;UPDATE master SET dorsal=1 WHERE id=2", "3  4 99", false},
        {"INSERT INTO master (dorsal) VALUES (0),(0);UPDATE master SET dorsal=94+id WHERE dorsal=0",
            "3 1 4 99"}, // their first ones
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.changes);
        const RiderTable list(std::shared_ptr(race(4, QString("Cursa %1").arg(&c - cases))));
        enterClimb(*list.race());
        if (c.isHeld)
            enterSprint(*list.race());
        else
            list.race()->changeRecord([](common::RegistreCursa& record) { record.clasMuntanya.clear(); });
        QString told;
        try {
            for (const QString& sql : QString(c.changes).split(u';'))
                told += list.store([&](platform::Transaction& transaction) { transaction.run(sql); });
        } catch (const platform::Failure& failure) {
            EXPECT_TRUE(failure.message().contains("1 - Sprint: 3, 1, 4; Coll: 3, 1, 4"))
                << failure.message().toStdString();
        }
        EXPECT_EQ(placesAtClimb(*list.race()), c.places);
        if (c.isHeld)
            EXPECT_EQ(placesAtSprint(*list.race()), c.places);
        EXPECT_EQ(told.contains("Coll: 1"), c.isHeld && QString(c.places).contains("  ")) << told.toStdString();
    }
}

TEST_F(ListChanges, WhereTwoHadSwappedTheirBibsThePlacesThatFollowThemAreNamed)
{
    const std::shared_ptr<common::Race> race = this->race(4);
    enterClimb(*race);
    enterSprint(*race);
    const RiderList list(race, racedata::masterOf(*race));
    const auto followed = [](int now, int former) {
        const QString bibs = text::bibAndFormerOne.with(now, former);
        return text::enteredFollowedBibs.with("1 - Sprint: " + bibs + "; Coll: " + bibs);
    };
    EXPECT_EQ(cambiaDorsal(list, list.stored(3), "52").remark, followed(52, 3));
    EXPECT_EQ(cambiaDorsal(list, list.stored(2), "3").remark, "") << "he has none";
    RiderEntry entry(list.table(), installation());
    entry.begin({3});
    entry.typed.dorsal = 2;
    EXPECT_EQ(entry.store(), followed(2, 52));
    EXPECT_EQ(placesAtSprint(*race), "2 1 4 99");
}

TEST_F(ListChanges, AListThatIsReadInOverAnotherTellsWhatHasFollowedItsRidersToOtherBibs)
{
    const std::shared_ptr<common::Race> other = race(3, "Una altra"); // it lacks a late entry
    const QString copy = other->file("copia.txt");
    const std::pair<const ImportFormat&, QString> files[] = {{imports::textCopy, copy},
        {imports::otherRaceAsNew, other->database().path()}, {imports::otherRaceMerged, other->database().path()}};
    for (const auto& [format, file] : files) {
        SCOPED_TRACE(format.filter);
        const std::shared_ptr<common::Race> race = this->race(4);
        enterClimb(*race);
        for (const int bib : {3, 30}) {
            other->store(common::Change::riders,
                [&](platform::Transaction& t) { t.run("UPDATE master SET dorsal=? WHERE id=3", {bib}); });
            platform::writeLines(copy, exportarCorredorsCSV(readByNames(other->database(), "master")));
            const ImportReport report = runImport(
                race->database().path(), format, format.read(file), {.table = "master", .day = race->record().day()});
            EXPECT_EQ(report.toCheck,
                bib == 3 ? "" : text::enteredFollowedBibs.with("Coll: " + text::bibAndFormerOne.with(30, 3)));
        }
        EXPECT_EQ(placesAtClimb(*race), "30 1 4 99");
    }
}

TEST_F(ListChanges, WhoIsPutRightInAListThatIsReadInKeepsWhatHeHadUnderAnotherBib)
{
    const struct {
        const char* correction; ///< of rider 3
        const char* bibs = "iif(dorsal=3,30,dorsal)";
        const char* places = "30 1 4 99";
    } cases[] = {
        {"nom=nom||'a'"},
        {"DNI='87654321'"},
        {"nom=nom||'a'", "CASE dorsal WHEN 3 THEN 4 WHEN 4 THEN 3 ELSE dorsal END", "4 1 3 99"},
        {"nom='Altre',cognom1='Vingut',DNI='87654321',llicencia='7'", "iif(dorsal=3,30,dorsal)", "3 1 4 99"},
    };
    for (const auto& [correction, bibs, places] : cases) {
        SCOPED_TRACE(correction);
        const RiderTable list(std::shared_ptr(race(4, QString("Cursa %1").arg(places))));
        enterClimb(*list.race());
        list.store([&](platform::Transaction& transaction) {
            transaction.run("UPDATE master SET " + QString(correction) + " WHERE dorsal=3");
            transaction.run("UPDATE master SET id=id+10,dorsal=" + QString(bibs));
        });
        EXPECT_EQ(placesAtClimb(*list.race()), places);
    }
}

TEST_F(ListChanges, WhatIsToldOnManyBibsLeavesRoomForTheList)
{
    const RiderTable list(std::shared_ptr(race(60)));
    const std::vector<Rider> riders = ridersOf(*list.race());
    std::vector<racedata::RegistreArribada> times;
    for (const Rider& rider : riders)
        times.push_back({int(times.size()) + 1, rider.dorsal, "00:20:00:000"});
    capture(*list.race(), times);
    list.store([](platform::Transaction& t) { racedata::copiaSeguretatTaula(t, "master", racedata::manualBackup); });
    QString bibs;
    for (const Rider& rider : riders)
        bibs += QString("%1,%2\n").arg(61 - rider.dorsal).arg(rider.DNI);
    const QString path = list.database().path();
    const QString readIn = runImport(path, imports::bibs, linesOf(bibs, u','), {.table = "master"}).toCheck;
    recuperaCopiaSeguretat(list, racedata::manualBackup);
    list.store([](platform::Transaction& t) { racedata::buidaInscrits(t, "master"); });
    list.store([&](platform::Transaction& transaction) {
        for (Rider one : riders) {
            one.dorsal = 61 - one.dorsal;
            racedata::addRow(transaction, "master", one, racedata::entryColumns());
        }
    });
    for (const QString& told : {readIn, recuperaCopiaSeguretat(list, racedata::manualBackup)}) {
        EXPECT_TRUE(told.contains("…")) << told.toStdString();
        EXPECT_LT(told.size(), 600) << told.toStdString();
    }
}

TEST_F(ListChanges, LapsStayWithTheirBibAndTheOperatorIsTold)
{
    const std::shared_ptr<common::Race> event = race(3);
    racedata::DadesPas pass;
    pass.Dorsal = 1;
    racedata::LapFiles(event->folder(), 1, 1).lap(1).append(pass);
    enterSprint(*event);
    event->store(common::Change::finishes,
        [](platform::Transaction& transaction) { transaction.run("UPDATE master SET retirat='' WHERE id=3"); });
    const auto toldOf = [&](int id, int newBib) {
        RiderEntry entry(RiderTable(event), installation());
        entry.begin({id});
        entry.typed.dorsal = newBib;
        QString told;
        for (const EntryProblem& warning : entry.warnings())
            told += warning.message;
        entry.store();
        return told;
    };
    EXPECT_EQ(toldOf(2, 12), "");
    EXPECT_EQ(toldOf(3, 13), text::arrivalGoesWithRider);
    EXPECT_EQ(toldOf(1, 11), text::lapsStayWithBibs);
    EXPECT_EQ(toldOf(3, 1), text::lapsStayWithBibs) << "he gets them";
    EXPECT_EQ(toldOf(3, 13), text::lapsStayWithBibs);
    EXPECT_EQ(racedata::bibsWithLaps(event->folder()), std::set{1});
    EXPECT_EQ(placesAtSprint(*event), "3 1 4 99") << "they were read from the same bibs";

    const RiderTable list(event);
    posa(list, ridersOf(*event)[0], "dorsal", 1);
    EXPECT_EQ(esborraCorredors(list, {ridersOf(*event)[1]}), QStringList());
    EXPECT_EQ(esborraCorredors(list, {ridersOf(*event)[0]}).size(), 1);
}

TEST_F(ListChanges, CapturedTimesFollowTheBibs)
{
    // The second and fourth time are of the same rider, who was corrected since. 99 is not registered.
    const std::vector<racedata::RegistreArribada> captured = {{1, 3, "00:20:00:000"}, {2, 1, "00:21:00:000"},
        {3, 4, "00:22:00:000"}, {4, 1, "00:23:00:000"}, {5, 99, "00:24:00:000"}, {6, 0, "00:25:00:000"}};
    const struct {
        const char* changes; ///< of riders 1 to 4
        const char* bibs;
    } cases[] = {
        {"UPDATE master SET dorsal=4-dorsal WHERE dorsal IN (1,3)", "1 3 4 3 99 0"},
        {"UPDATE master SET dorsal=dorsal+1", "4 2 5 2 99 0"},
        {"UPDATE master SET dorsal=0;UPDATE master SET dorsal=5-id", "2 4 1 0 99 0"}, // but for the one that nobody has
        {"DELETE FROM master WHERE id=1;UPDATE master SET dorsal=dorsal-1", "2 0 3 0 99 0"},
        {"UPDATE master SET id=id-1", "3 1 4 1 99 0"}, // read anew in another order
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.changes);
        const RiderTable list(std::shared_ptr(race(4, QString("Cursa %1").arg(&c - cases))));
        const auto change = [&](const QString& sql) {
            list.store([&](platform::Transaction& transaction) { transaction.run(sql); });
        };
        change("UPDATE master SET tempsArribada=CASE dorsal WHEN 3 THEN '00:20:00:000' WHEN 1 THEN '00:21:00:000' "
               "WHEN 4 THEN '00:22:00:000' ELSE '' END");
        capture(*list.race(), captured);
        for (const QString& sql : QString(c.changes).split(u';'))
            change(sql);
        EXPECT_EQ(capturedBibs(*list.race()), c.bibs);
    }
}

TEST_F(ListChanges, WhoGetsAnotherBibOnceRidersHaveLeftIsToldToKeepHisStart)
{
    const struct {
        const char* timed; ///< of riders 1 to 3, who have a start
        std::optional<common::RaceTime> reading; ///< of the race clock
        bool isTold;
    } cases[] = {
        {"orden=id", {}, false},
        {"orden=id", common::RaceTime::ofSeconds(30), false},
        {"orden=id", common::RaceTime::ofSeconds(600), true},
        {"sortit1=iif(id=3,'S','')", {}, true},
        {"tempsArribada=iif(id=3,'00:20:00:000','')", {}, true},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        const std::shared_ptr<common::Race> race = this->race(4, QString("Cursa %1").arg(&c - cases));
        race->store({}, [&](platform::Transaction& transaction) {
            transaction.run("UPDATE master SET tempsSortida='00:0'||id||':00:000'," + QString(c.timed) + " WHERE id<4");
        });
        if (c.reading)
            common::ClockStart{common::RaceTime(QTime::currentTime()), *c.reading, "10:00"}.write(
                race->file("CRI.dat"));
        const RiderList list(race, racedata::masterOf(*race));
        const auto toldOf = [&](int id, const char* bib) { return cambiaDorsal(list, list.stored(id), bib).remark; };
        const auto told = [&](int bib) { return c.isTold ? text::startsKeptWithNewBibs.with(bib) : QString(); };
        EXPECT_EQ(toldOf(1, "0"), "");
        EXPECT_EQ(toldOf(2, "1"), told(1));
        EXPECT_EQ(toldOf(1, "2"), told(2));
        EXPECT_EQ(toldOf(4, "40"), "") << "he has no start";
    }
}

TEST_F(ListChanges, TimesThatAnotherComputerCapturesMeanwhileStay)
{
    const RiderTable list(std::shared_ptr(race(4)));
    const auto file = racedata::arrivalFile(*list.race(), {});
    const auto swapBibs = [](platform::Transaction& t) { t.run("UPDATE master SET dorsal=5-dorsal"); };
    capture(*list.race(), {{1, 3, "00:20:00:000"}});
    const auto captureAndFail = [&] {
        file.append({2, 0, "00:21:00:000"});
        throw platform::Failure("refused");
    };
    EXPECT_THROW(list.store(swapBibs, captureAndFail), platform::Failure);
    EXPECT_EQ(capturedBibs(*list.race()), "3 0");

    constexpr int times = 200;
    std::thread chronometer([&] {
        for (int i = 0; i < times; ++i)
            file.append({3 + i, 0, "00:22:00:000"});
    });
    for (int i = 0; i < 20; ++i)
        list.store(swapBibs);
    chronometer.join();
    EXPECT_EQ(file.read().size(), size_t(2 + times));
}

}
