#include "platform/failure.h"
#include "platform/files/files.h"
#include "racedata/track/event_ranking.h"
#include "racedata/track/screen_copy.h"
#include "track/meeting/meeting.h"
#include "track/meeting_fixture.h"

namespace track {

using EventTables = test::OnTheTrack;

TEST_F(EventTables, EachKindHasItsOwnOrder)
{
    using Laps = racedata::PointsRules::Laps;
    const struct {
        const char* event;
        const char* results; ///< of bibs 1 to 3, who arrived in that order
        const char* places;
        racedata::PointsRules rules = {};
    } cases[] = {
        {"Puntuacion_1", "voltes=dorsal>1,puntos=dorsal*5", "3:1 2:2 1:3"},
        {"Puntuacion_2", "voltes=dorsal>1,puntos=dorsal*5", "1:1 3:2 2:3", {Laps::comeFirst}},
        {"Puntuacion_3", "arribada=1,Sllocs=dorsal=3", "3:1 1:2 2:2",
            {Laps::areWorthPoints, racedata::PointsRules::TieBreak::firstAndSecondPlaces}},
        {"Puntuacion_4", "voltes=dorsal=1,puntos=10", "1:1 2:2 3:3"},
        {"Madison_1", "voltes=dorsal=1,puntos=10,arribada=1", "1:1 2:1 3:1"},
        {"Eliminacion_1", "voltes=0", "3:1 2:2 1:3"},
        {"Scratch_1", "voltes=dorsal=1", "2:1 3:2 1:3"},
        {"Scratch_2", "temps=iif(dorsal=2,'00:10:00','')", "1:1 2:2 3:3"},
        {"Scratch_3", "voltes=dorsal=2,temps=iif(dorsal=3,'',iif(dorsal=1,'00:10:00','00:09:50'))", "1:1 3:2 2:3"},
        {"Scratch_4", "arribada=2-(dorsal=3),temps=iif(dorsal=2,'00:10:00','')", "3:1 1:2 2:2"},
        {"Kilometre_1", "temps=iif(dorsal=1,'',iif(dorsal=2,'00:01:05:11','00:01:05:109'))", "3:1 2:2 1:3"},
        {"Velocidad_Olimpica_1", "VictoriesVelo=iif(dorsal=2,'0900','0009'),temps='00:00:1'||(5-dorsal)",
            "2:1 3:2 1:3"},
        {"Persecucion_Individual_1", "arribada=0,temps='xx:xx:xx:xxx',VictoriesVelo='0'||dorsal", "3:1 2:2 1:3"},
        {"Keirin_1", "VictoriesVelo=iif(dorsal=3,'09','00'),temps='00:00:1'||(5-dorsal)", "3:1 1:2 2:3"},
        {"scratch_9", "temps='00:00:1'||(5-dorsal),voltes=dorsal", "3:1 2:2 1:3"},
    };
    QStringList events;
    for (const auto& c : cases)
        events << c.event;
    hold(events);
    for (const auto& c : cases) {
        finish(c.event, {1, 2, 3});
        run(QString("UPDATE %1 SET %2").arg(c.event, c.results));
        Entrants entrants = racedata::readEntrants(race_->database(), c.event);
        auto placed = racedata::finishersOf(entrants);
        racedata::ordenaProva(placed, racedata::disciplineOf(c.event), c.rules);
        QStringList places;
        for (const Entrant* each : placed)
            places << QString("%1:%2").arg(each->dorsal).arg(each->clasificacio);
        EXPECT_EQ(places.join(' '), c.places) << c.event;
    }
}

TEST_F(EventTables, TheListYieldsOnlySafeKeysAndKeepsEveryOtherLine)
{
    hold({"Scratch_1"});
    const QString path = race_->file("Titols Pista.dat");
    QStringList lines = {"..\\*", "x", "S", "N", "N", "N", "", "Scratch_1", "old", "S", "N", "N", "N", "kept"};
    platform::writeLines(path, lines);
    Meeting meeting(race_);
    EXPECT_EQ(meeting.keys(), QStringList{"Scratch_1"});
    meeting.rename("new");
    lines[8] = "new";
    EXPECT_EQ(platform::readLines(path), lines);

    platform::writeLines(path, lines.mid(0, 10));
    EXPECT_THROW(meeting.rename("newer"), platform::Failure);
    EXPECT_EQ(platform::readLines(path), lines.mid(0, 10));
}

TEST_F(EventTables, TheScreensGetNamesAndThousandthsAndTheMeetingKeepsItsPlaces)
{
    hold({"Kilometre_1"});
    finish("Kilometre_1", {2, 1});
    run("UPDATE Kilometre_1 SET clasificacio=id,temps=iif(id=1,'00:01:05:042','xx:xx:xx:xxx')");
    const std::shared_ptr<common::Race> meeting = std::exchange(race_, race(3, "Pantalles"));
    race_->store(common::Change::places, [&](platform::Transaction& screens) {
        racedata::copiaResultatsPista(meeting->database(), "Kilometre_1", screens);
    });
    EXPECT_EQ(stored("clasificacio,cognom1,temps,centesimes", "masterCRI"), "1 Roca 00:01:05 42, 2 Vidal xx:xx:xx 0");
    EXPECT_EQ(stored("count(*)", "master"), "9");
    race_ = meeting;
    EXPECT_EQ(stored("clasificacio", "Kilometre_1"), "1, 2");
}

TEST_F(EventTables, TheScreensHaveNoTimesOfThoseWhomTheRoundsHavePlaced)
{
    hold({"Persecucion_Individual_1"});
    finish("Persecucion_Individual_1", {1, 2});
    run("UPDATE Persecucion_Individual_1 SET temps='00:04:22:105',tempsTotal='00:04:22',"
        "VictoriesVelo=iif(dorsal=1,'08','00')");
    const std::shared_ptr<common::Race> meeting = std::exchange(race_, race(3, "Pantalles"));
    race_->store(common::Change::places, [&](platform::Transaction& screens) {
        racedata::copiaResultatsPista(meeting->database(), "Persecucion_Individual_1", screens);
    });
    EXPECT_EQ(stored("temps||'/'||centesimes||'/'||tempsTotal", "masterCRI"), "/0/, 00:04:22/105/00:04:22");
}

/// The places that are stored are those of the sprints, or of the last who arrived.
TEST_F(EventTables, TheScreensRankEverybodyWhoIsStillRidingForPoints)
{
    hold({"Madison_1"});
    finish("Madison_1", {3, 1});
    enter("Madison_1", {4, 2, 5});
    run("UPDATE Madison_1 SET clasificacio=1,noms=iif(dorsal=3,'Vidal-Roca','')");
    run("UPDATE Madison_1 SET puntos=5 WHERE dorsal=4");
    run("UPDATE Madison_1 SET retirat='R' WHERE dorsal=5");
    const std::shared_ptr<common::Race> meeting = std::exchange(race_, race(3, "Pantalles"));
    race_->store(common::Change::places, [&](platform::Transaction& screens) {
        racedata::copiaResultatsPista(meeting->database(), "Madison_1", screens);
    });
    EXPECT_EQ(stored("dorsal||':'||clasificacio||exequo", "masterCRI"), "3:2, 1:3, 4:1, 2:4, 5:0");
    EXPECT_EQ(stored("cognom1||nom", "masterCRI WHERE dorsal=3"), "Vidal-Roca");
}

/// Somebody may not have started: the classification goes without him.
TEST_F(EventTables, WhoIsOutOfAnEliminationHasThePlaceOnTheScreensThatHeWillKeep)
{
    using enum racedata::TrackScreen;
    const struct {
        racedata::TrackScreen screen;
        const char* riders;
    } cases[] = {{duringRace, "5:5, 4:4, 1:1*, 2:2*, 3:3*"}, {classification, "5:2, 4:1, 1:0, 2:0, 3:0"}};
    hold({"Eliminacion_1"});
    finish("Eliminacion_1", {5, 4});
    enter("Eliminacion_1", {1, 2, 3});
    run("UPDATE Eliminacion_1 SET clasificacio=3-arribada WHERE retirat=''");
    const std::shared_ptr<common::Race> meeting = std::exchange(race_, race(3, "Pantalles"));
    for (const auto& each : cases) {
        race_->store(common::Change::places, [&](platform::Transaction& screens) {
            racedata::copiaResultatsPista(meeting->database(), "Eliminacion_1", screens, {}, each.screen);
        });
        EXPECT_EQ(stored("dorsal||':'||clasificacio||exequo", "masterCRI"), each.riders);
    }
}

}
