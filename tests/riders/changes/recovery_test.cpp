#include "racedata/backups.h"
#include "racedata/laps/lap_files.h"
#include "racedata/texts.h"
#include "riders/changes/bulk_changes.h"
#include "riders/changes/list_changes_fixture.h"
#include "riders/changes/recovery.h"
#include "riders/other_stages.h"
#include "riders/texts.h"
#include "support/killed.h"
#include "support/older_race.h"
#include "support/series/season.h"

namespace riders {

TEST_F(ListChanges, WhoComesBackIntoHisRaceStandsAmongThoseWithHisTimeAsBefore)
{
    std::shared_ptr<common::Race> race = this->race(5);
    race->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    const RiderTable table(race);
    const auto run = [&](const QString& statement) {
        race->store(common::Change::finishes, [&](platform::Transaction& transaction) { transaction.run(statement); });
    };
    const auto move = [&](const char* category) { return posa(table, ridersOf(*race)[1], "categoria", category); };
    const struct {
        const char* what;
        const char* meanwhile;
        const char* places;
    } cases[] = {
        {"at once", "UPDATE master SET arribada=arribada", "1 2 3 4 1"},
        {"his gap was closed", "UPDATE master SET arribada=arribada-1 WHERE id IN (3,4)", "1 2 3 4 1"},
        {"his time was corrected", "UPDATE master SET temps='01:00:05' WHERE id=2", "1 4 2 3 1"},
        {"who stood ahead was last",
            "UPDATE master SET arribada=CASE id WHEN 1 THEN 3 ELSE id-2 END WHERE id IN (1,3,4)", "4 1 2 3 1"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        run("UPDATE master SET retirat='',arribada=id,temps='01:00:00',categoria='ELITE'");
        run("UPDATE master SET arribada=1,categoria='SUB23' WHERE id=5");
        move("SUB23");
        racedata::changeRaces(*race, [](common::RegistreCursa&) {}); // somebody has looked at them
        run(c.meanwhile);
        const QString time = ridersOf(*race)[1].temps;
        const bool isAsBefore = time == "01:00:00";
        EXPECT_EQ(move("ELITE"),
            (isAsBefore ? text::arrivalAsBefore : text::timeOfOtherRace).with("2 Roca, Marc (" + time + ')'));
        EXPECT_EQ(shown(race->database(), "arribada"), c.places);
    }
}

TEST_F(ListChanges, ADeletedArrivalComesBackWithNoCategory)
{
    std::shared_ptr<common::Race> race = this->race(3);
    race->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    const auto run = [&](const QString& statement) {
        race->store(common::Change::finishes, [&](platform::Transaction& transaction) { transaction.run(statement); });
    };
    const auto move
        = [&](const char* category) { return posa(RiderTable(race), ridersOf(*race)[1], "categoria", category); };
    run("UPDATE master SET retirat='',arribada=id,temps='01:00:00',categoria='ELITE'");
    move("SUB23");
    move("ELITE");
    run("UPDATE master SET retirat='A',arribada=0,temps='' WHERE id=2");
    for (const char* category : {"SUB23", "ELITE"}) {
        EXPECT_EQ(move(category), "");
        EXPECT_TRUE(ridersOf(*race)[1].retirat == racedata::Status::notArrived) << category;
    }
}

TEST_F(ListChanges, WhoLeavesATimeTrialBeforeItsArrivalsAreNumberedComesBackByHisTime)
{
    std::shared_ptr<common::Race> race = this->race(4);
    race->changeRecord([&](common::RegistreCursa& record) {
        record.modalitat = installation().word(RaceType::contrarrellotgeIndividual);
    });
    const auto run = [&](const QString& statement) {
        race->store(common::Change::finishes, [&](platform::Transaction& transaction) { transaction.run(statement); });
    };
    const QString category = ridersOf(*race)[2].categoria;
    run("UPDATE master SET retirat='',temps='00:10:0'||id");
    posa(RiderTable(race), ridersOf(*race)[2], "categoria", "JUNIO");
    run("UPDATE master SET arribada=id-(id>3) WHERE id<>3");
    posa(RiderTable(race), ridersOf(*race)[2], "categoria", category);
    EXPECT_EQ(shown(race->database(), "arribada"), "1 2 3 4");
}

TEST_F(ListChanges, InAnOlderRaceNobodyGetsWhatADeletedRiderHad)
{
    std::shared_ptr<common::Race> race = this->race(5);
    race->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    race->store(common::Change::finishes, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET retirat='',arribada=id,temps='01:00:0'||id,categoria='ELITE'");
        transaction.run("UPDATE master SET difTemps='0:07:00' WHERE id=5");
    });
    test::giveIdsAgain(*race);
    {
        const test::FullDisk full(0);
        race = std::make_shared<common::Race>(installation(), QString(race->folder()));
    }
    const RiderTable table(race);
    posa(table, ridersOf(*race)[4], "categoria", "SUB23");
    esborraCorredors(table, {ridersOf(*race)[4]});
    table.store([](platform::Transaction& transaction) {
        Rider next = rider("PUIG", "123456", "123456");
        next.categoria = "SUB23";
        racedata::addRow(transaction, "master", next);
    });
    posa(table, ridersOf(*race)[4], "categoria", "ELITE");
    const Rider next = ridersOf(*race)[4];
    EXPECT_EQ(next.temps + next.difTemps, "");
}

TEST_F(ListChanges, InAnOlderRaceACopyGivesNobodyTheTimeOfWhoGotHisIdSince)
{
    std::shared_ptr<common::Race> race = this->race(3);
    race->changeRecord([&](common::RegistreCursa& record) {
        record.modalitat = installation().word(RaceType::contrarrellotgeIndividual);
    });
    test::giveIdsAgain(*race);
    platform::Database older(race->database().path());
    platform::Transaction transaction(older);
    racedata::copiaSeguretatTaula(transaction, "master", racedata::manualBackup);
    transaction.run("DELETE FROM master WHERE id=3");
    Rider next = rider("PUIG", "123456", "123456");
    next.retirat = racedata::Status::arrived;
    next.temps = "00:20:00";
    racedata::addRow(transaction, "master", next);
    transaction.commit();
    ASSERT_EQ(next.id, 3);

    const RiderTable table(std::make_shared<common::Race>(installation(), QString(race->folder())));
    EXPECT_EQ(changesWith(table, racedata::manualBackup).leaving.size(), 1u);
    recuperaCopiaSeguretat(table, racedata::manualBackup);
    EXPECT_EQ(shown(table.database(), "retirat||temps"), "A A A");
}

TEST_F(ListChanges, WhoWasDeletedWithHisCategoryIsInTheAutomaticCopy)
{
    const RiderTable list(std::shared_ptr(race(3)));
    list.store([](platform::Transaction& t) { t.run("UPDATE master SET categoria='CAT'||dorsal"); });
    const auto deleteCategory = [&](const QString& category) {
        ListedRider selected;
        selected.categoria = category;
        EXPECT_EQ(changeMany(list, bulk::deleteCategory, selected).riders, 1);
    };
    const QString all = shown(list.database());
    deleteCategory("CAT1");
    deleteCategory("CAT2");
    EXPECT_NE(shown(list.database()), all);
    recuperaCopiaSeguretat(list, racedata::automaticBackup);
    EXPECT_EQ(shown(list.database()), all) << "also those of the deletion before";
    deleteCategory("CAT2");
    list.store([](platform::Transaction& t) { racedata::buidaInscrits(t, tables::riders); });
    recuperaCopiaSeguretat(list, racedata::automaticBackup);
    EXPECT_EQ(shown(list.database()), all) << "also where the whole list was deleted behind it";

    deleteCategory("CAT1");
    list.store([](platform::Transaction& t) { t.run("UPDATE master SET nom=upper(nom)"); });
    const QString changed = shown(list.database(), "nom");
    deleteCategory("CAT2");
    recuperaCopiaSeguretat(list, racedata::automaticBackup);
    EXPECT_EQ(shown(list.database(), "nom"), changed) << "what was typed between them is not lost";

    esborraCorredors(list, {ridersOf(*list.race())[0]});
    const QString meant = shown(list.database());
    deleteCategory("CAT3");
    recuperaCopiaSeguretat(list, racedata::automaticBackup);
    EXPECT_EQ(shown(list.database()), meant) << "who was deleted alone stays out";
}

TEST_F(ListChanges, WhatADeletedRiderHadIsNotThatOfTheNextWithHisBib)
{
    const auto first = tour(2);
    common::Race second(installation(), platform::folderOf(stage(2)));
    for (common::Race* race : {first.get(), &second}) {
        for (int bib = 1; bib <= 4; ++bib) {
            Rider one = rider(QString("Vidal %1").arg(bib), {}, QString::number(bib));
            one.dorsal = bib;
            add(race->database(), {one});
        }
        enterClimb(*race);
        enterSprint(*race);
        capture(*race, {{1, 3, "00:20:00:000"}, {2, 1, "00:21:00:000"}});
    }
    const RiderTable list(first);
    const auto riders = ridersOf(*first);
    const QStringList remarks = esborraCorredors(list, {riders[0]});
    EXPECT_EQ(remarks.filter("Coll: 1").size(), 2) << remarks.join(u'\n').toStdString();
    posa(list, riders[1], "dorsal", 1);
    for (common::Race* race : {first.get(), &second}) {
        EXPECT_EQ(placesAtClimb(*race), "3  4 99");
        EXPECT_EQ(placesAtSprint(*race), "3  4 99");
        EXPECT_EQ(capturedBibs(*race), "3 0");
    }

    EXPECT_TRUE(esborraCorredors(list, {riders[1], riders[2], riders[3]}).isEmpty());
    EXPECT_EQ(placesAtClimb(*first), "3  4 99") << "an emptied list is read in again";
    EXPECT_EQ(capturedBibs(*first), "3 0");
}

TEST_F(ListChanges, ACopyOfTheListBringsItsRidersBackWithWhatTheyHadWon)
{
    platform::writeLines(joined(installation().folders().punts, "Sprints per punts.pts"), {"4", "5", "3", "2", "1"});
    const auto drop = [](const RiderTable& list, int bib) {
        esborraCorredors(
            list, {findRider(list.database(), "master", racedata::Field::dorsal, QString::number(bib)).value()});
    };
    const auto replace = [&](const RiderTable& list, int bib) {
        drop(list, bib);
        Rider newcomer = rider("Nou", {}, "77");
        newcomer.dorsal = bib;
        list.store([&](platform::Transaction& transaction) { list.enter(transaction, newcomer); });
    };
    const auto enter = [](const RiderTable& list, const racedata::Sprint& sprint) {
        racedata::gravaEsprints(list.race()->file(racedata::sprintFileOf(1)), {{sprint}, 1});
    };
    const struct {
        const char* what;
        std::function<void(const RiderTable&)> sinceTheCopy;
        const char* places; ///< at the sprint
        const char* points; ///< of riders 1 to 4
        const char* taken = "";
    } cases[] = {
        {"nothing has happened", [](const RiderTable&) {}, "3 1 4 99", "3 0 5 2"},
        {"two were deleted",
            [&](const RiderTable& list) {
                drop(list, 1);
                drop(list, 3);
            },
            "3 1 4 99", "3 0 5 2"},
        {"the sprint was corrected",
            [&](const RiderTable& list) {
                enter(list, {2, 3});
            },
            "2 3  ", "0 5 3 0"},
        {"another one moved up",
            [&](const RiderTable& list) {
                drop(list, 1);
                enter(list, {3, 4, 2});
            },
            "3 4 2 ", "0 2 5 3", "1 - Sprint: 1"},
        {"a newcomer had his bib, and came second there",
            [&](const RiderTable& list) {
                replace(list, 3);
                enter(list, {0, 3, 4});
            },
            "3  4 ", "0 0 5 2"},
        {"he was entered anew, without his number",
            [&](const RiderTable& list) {
                Rider again = ridersOf(*list.race())[2];
                drop(list, 3);
                again.DNI.clear();
                list.store([&](platform::Transaction& transaction) { list.enter(transaction, again); });
                enter(list, {0, 3, 4});
            },
            " 3 4 ", "0 0 3 2"},
        {"it was the newcomer who had won",
            [&](const RiderTable& list) {
                replace(list, 3);
                enter(list, {3, 4});
            },
            " 4  ", "0 0 0 3", "1 - Sprint: 3"},
        {"two had won, one after the other",
            [&](const RiderTable& list) {
                drop(list, 3);
                enter(list, {2, 1, 4});
                drop(list, 2);
            },
            "2 1 4 ", "3 5 0 2", "1 - Sprint: 3"},
        {"laps were timed, and the sprint stays with the bib",
            [&](const RiderTable& list) {
                racedata::DadesPas pass;
                pass.Dorsal = 1;
                racedata::LapFiles(list.race()->folder(), 1, 1).lap(1).append(pass);
                drop(list, 1);
            },
            "3 1 4 99", "3 0 5 2"},
        {"the list was read in again, twice, and two were deleted then",
            [&](const RiderTable& list) {
                const auto riders = ridersOf(*list.race());
                readIn(list, riders);
                readIn(list, riders);
                drop(list, 1);
                drop(list, 3);
            },
            "3 1 4 99", "3 0 5 2"},
        {"he was deleted under another bib",
            [&](const RiderTable& list) {
                posa(list, ridersOf(*list.race())[2], "dorsal", 30);
                drop(list, 30);
            },
            "3 1 4 99", "3 0 5 2"},
    };
    for (const auto& [what, sinceTheCopy, places, points, taken] : cases) {
        SCOPED_TRACE(what);
        const RiderTable list(std::shared_ptr(race(4, QString("Cursa %1").arg(what))));
        list.race()->changeRecord([this](common::RegistreCursa& record) {
            record.modalitat = installation().word(common::RaceType::sprintsPerPunts);
        });
        enterClimb(*list.race());
        list.store([](platform::Transaction& transaction) {
            transaction.run("UPDATE master SET puntos=9");
            racedata::copiaSeguretatTaula(transaction, "master", racedata::manualBackup);
        });
        enterSprint(*list.race());
        sinceTheCopy(list);
        for (const bool isFirst : {true, false}) {
            const QString told = recuperaCopiaSeguretat(list, racedata::manualBackup);
            EXPECT_EQ(placesAtSprint(*list.race()), places);
            EXPECT_EQ(placesAtClimb(*list.race()), "3 1 4 99");
            EXPECT_EQ(shown(list.database(), "puntos"), points);
            EXPECT_EQ(told.contains(text::placesAreTaken.with(taken)), isFirst && *taken) << told.toStdString();
        }
    }
}

TEST_F(ListChanges, WhoGoesWithACopyOfTheListLeavesHisPlacesUntilAnotherOneHasHim)
{
    const RiderTable list(std::shared_ptr(race(4)));
    enterClimb(*list.race());
    enterSprint(*list.race());
    capture(*list.race(), {{1, 3, "00:20:00:000"}, {2, 0, "00:21:00:000"}});
    posa(list, ridersOf(*list.race())[2], "tempsArribada", "00:20:00:000");
    const auto copyTo = [&](const QString& backup) {
        list.store([&](platform::Transaction& t) { racedata::copiaSeguretatTaula(t, "master", backup); });
    };
    copyTo(racedata::manualBackup);
    esborraCorredors(list, {ridersOf(*list.race())[2]});
    copyTo(racedata::automaticBackup);
    for (const bool hasHim : {true, false, true}) {
        recuperaCopiaSeguretat(list, hasHim ? racedata::manualBackup : racedata::automaticBackup);
        EXPECT_EQ(placesAtSprint(*list.race()), hasHim ? "3 1 4 99" : " 1 4 99");
        EXPECT_EQ(placesAtClimb(*list.race()), hasHim ? "3 1 4 99" : " 1 4 99");
        EXPECT_EQ(capturedBibs(*list.race()), hasHim ? "3 0" : "0 0");
    }
}

TEST_F(ListChanges, ACopyThatComesIntoAnEmptiedListGivesEachRiderWhatHeHadUnderHisLastBib)
{
    const struct {
        const char* emptied;
        std::function<void(const RiderTable&)> empty;
    } cases[] = {
        {"by choosing all riders", [&](const RiderTable& list) { esborraCorredors(list, ridersOf(*list.race())); }},
        {"one by one",
            [&](const RiderTable& list) {
                for (const Rider& rider : ridersOf(*list.race()))
                    esborraCorredors(list, {rider});
            }},
        {"as a whole",
            [](const RiderTable& list) {
                list.store([](platform::Transaction& t) { racedata::buidaInscrits(t, "master"); });
            }},
    };
    for (const auto& [emptied, empty] : cases) {
        SCOPED_TRACE(emptied);
        const RiderTable list(std::shared_ptr(race(4, QString("Cursa %1").arg(emptied))));
        list.store([](platform::Transaction& transaction) {
            racedata::copiaSeguretatTaula(transaction, "master", racedata::manualBackup);
            transaction.run("UPDATE master SET dorsal=CASE dorsal WHEN 3 THEN 4 ELSE 3 END WHERE dorsal IN (3,4)");
        });
        enterClimb(*list.race());
        enterSprint(*list.race());
        empty(list);
        EXPECT_EQ(recuperaCopiaSeguretat(list, racedata::manualBackup), QString());
        EXPECT_EQ(placesAtClimb(*list.race()), "4 1 3 99");
        EXPECT_EQ(placesAtSprint(*list.race()), "4 1 3 99");
    }
}

TEST_F(ListChanges, ACopyGivesEachRiderWhatIsHisAlsoWhenOthersWereEnteredIntoTheEmptiedList)
{
    const struct {
        const char* entered;
        QString nom, cognom1;
        int dorsal;
        const char* withoutBib;
        const char* places = "4 1 3 99";
    } cases[] = {
        {"somebody with another one's bib", "Nou", "Vingut", 3, "3 Nou Vingut"},
        {"somebody whose name nobody knows", "Desconocido", "Corredor", 4, "4 Desconocido Corredor"},
        {"somebody who had won under a bib of his own", "Nou", "Vingut", 99, "", "4 1 3 "},
    };
    for (const auto& [entered, nom, cognom1, dorsal, withoutBib, places] : cases) {
        SCOPED_TRACE(entered);
        const RiderTable list(std::shared_ptr(race(4, QString("Cursa %1").arg(dorsal))));
        list.store([](platform::Transaction& transaction) {
            racedata::copiaSeguretatTaula(transaction, "master", racedata::manualBackup);
            transaction.run("UPDATE master SET dorsal=CASE dorsal WHEN 3 THEN 4 ELSE 3 END WHERE dorsal IN (3,4)");
        });
        enterClimb(*list.race());
        enterSprint(*list.race());
        list.store([](platform::Transaction& t) { racedata::buidaInscrits(t, "master"); });
        list.store([&](platform::Transaction& transaction) {
            Rider newcomer = rider(cognom1, {}, {});
            newcomer.nom = nom;
            newcomer.dorsal = dorsal;
            list.enter(transaction, newcomer);
        });
        const QString told = recuperaCopiaSeguretat(list, racedata::manualBackup);
        EXPECT_EQ(told.contains(text::bibsWereOthers.with(withoutBib)), *withoutBib != 0) << told.toStdString();
        EXPECT_EQ(placesAtClimb(*list.race()), places);
        EXPECT_EQ(placesAtSprint(*list.race()), places);
        EXPECT_EQ(shown(list.database(), "dorsal"), "1 2 3 4");
    }
}

TEST_F(ListChanges, ACopyTakesBackWhatFollowedRidersToOtherBibsAndLeavesTheRestWhereItIs)
{
    const auto change = [](const RiderTable& list, const QString& bibs) {
        list.store([&](platform::Transaction& t) { t.run("UPDATE master SET dorsal=" + bibs); });
    };
    const auto empty = [](const RiderTable& list) {
        list.store([](platform::Transaction& t) { racedata::buidaInscrits(t, "master"); });
    };
    const QString swapped = "CASE dorsal WHEN 3 THEN 4 WHEN 4 THEN 3 ELSE dorsal END";
    std::vector<Rider> riders;
    const struct {
        const char* sinceTheCopy;
        std::function<void(const RiderTable&)> happen;
        const char* withOthersBibs = nullptr;
    } cases[] = {
        {"a list with other bibs was read in",
            [&](const RiderTable& list) {
                empty(list);
                std::vector<Rider> others = riders;
                for (Rider& rider : others)
                    rider.dorsal = 5 - rider.dorsal;
                readIn(list, others);
            },
            "1 Iván Muñoz, 3 Marc Roca, 4 Oriol Vidal"},
        {"bibs were swapped, and the first list was read in again",
            [&](const RiderTable& list) {
                change(list, swapped);
                empty(list);
                readIn(list, riders);
            },
            "3 Pau Güell, 4 Iván Muñoz"},
        {"a bib was changed, and the first list was read in again",
            [&](const RiderTable& list) {
                change(list, "iif(dorsal=3,20,dorsal)");
                empty(list);
                readIn(list, riders);
            }},
        {"bibs were swapped in a list that had been read in anew",
            [&](const RiderTable& list) {
                readIn(list, riders);
                change(list, swapped);
                empty(list);
            }},
    };
    for (const auto& [sinceTheCopy, happen, withOthersBibs] : cases) {
        SCOPED_TRACE(sinceTheCopy);
        const std::shared_ptr<common::Race> event = race(4, QString("Cursa %1").arg(sinceTheCopy));
        const RiderTable list(event);
        riders = ridersOf(*event);
        change(list, "iif(dorsal=4,99,dorsal)"); // the list of last year
        empty(list);
        readIn(list, riders);
        list.store(
            [](platform::Transaction& t) { racedata::copiaSeguretatTaula(t, "master", racedata::manualBackup); });
        enterClimb(*event);
        enterSprint(*event);
        capture(*event, {{1, 3, "00:20:00:000"}, {2, 99, "00:21:00:000"}});
        happen(list);
        const QString told = recuperaCopiaSeguretat(list, racedata::manualBackup);
        EXPECT_EQ(told, withOthersBibs ? text::bibsWereOthers.with(withOthersBibs) : QString());
        EXPECT_EQ(placesAtClimb(*event), "3 1 4 99");
        EXPECT_EQ(placesAtSprint(*event), "3 1 4 99");
        EXPECT_EQ(capturedBibs(*event), "3 99");
    }
}

TEST_F(ListChanges, WhoComesBackToOneStageIsNamedWithTheOthersThatLackHim)
{
    const auto first = tour(2);
    const auto second = std::make_shared<common::Race>(installation(), platform::folderOf(stage(2)));
    constexpr auto apart = RiderTable::OtherStages::getTheWholeList;
    const RiderTable lists[] = {RiderTable(first, apart), RiderTable(second, apart)};
    for (const RiderTable& list : lists) {
        list.store([&](platform::Transaction& transaction) {
            for (Rider one : {rider("Mas", {}, "11"), rider("Puig", {}, "12"), rider("Vidal", {}, "13")}) {
                one.dorsal = one.DNI.toInt();
                list.enter(transaction, one);
            }
            transaction.run("UPDATE master SET retirat='',arribada=id");
            racedata::copiaSeguretatTaula(transaction, "master", racedata::automaticBackup);
        });
    }
    for (const int here : {0, 1}) {
        const RiderTable &list = lists[here], &other = lists[1 - here];
        esborraCorredors(list, {ridersOf(*list.race())[1]});
        EXPECT_EQ(recuperaCopiaSeguretat(list, racedata::automaticBackup),
            text::missingInOtherStages.with(QString("0%1 Etapa: 12").arg(2 - here)));
        EXPECT_EQ(recuperaCopiaSeguretat(other, racedata::automaticBackup), QString());
        EXPECT_EQ(shown(other.database(), "arribada"), "1 2 3");
    }
}

TEST_F(ListChanges, WhoComesBackToAMeetingIsNamedAsItsEventsNoLongerHaveHim)
{
    const RiderTable list(std::shared_ptr(race(3)));
    list.store([](platform::Transaction& t) { racedata::copiaSeguretatTaula(t, "master", racedata::manualBackup); });
    racedata::gravaEsprints(list.race()->file(racedata::sprintFileOf("Puntuacion_1")), {{racedata::Sprint{2}}, 1});
    esborraCorredors(list, {ridersOf(*list.race())[1]});
    EXPECT_EQ(recuperaCopiaSeguretat(list, racedata::manualBackup), text::bibsAreBack.with(2));
}

TEST_F(ListChanges, ACopyOfTheListGivesEachRaceOfAnEventThePointsOfItsSprints)
{
    platform::writeLines(joined(installation().folders().punts, "Sprints per punts.pts"), {"4", "5", "3", "2", "1"});
    const QString sprintRace = installation().word(common::RaceType::sprintsPerPunts);
    const struct {
        const char* what;
        common::RaceCategory category;
        racedata::Sprint first, second; ///< of the two races: bibs 1 and 2, 1 and 3
        const char* points;
    } cases[] = {
        {"the whole event", common::RaceCategory::elitesSub23, {3, 2}, {}, "0 3 0 5"},
        {"only the first race", common::RaceCategory::elitesSub23, {2, 0}, {}, "0 5 0 0"},
        {"both", common::RaceCategory::elitesSub23, {2, 0}, {3, 0}, "0 5 0 5"},
        {"bibs return in other races", common::RaceCategory::escoles, {2, 1}, {3, 1}, "3 5 3 5"},
        {"and one has none yet", common::RaceCategory::escoles, {2, 1}, {}, "3 5 0 0"},
        {"they were taken away", common::RaceCategory::elitesSub23, {}, {}, "0 0 0 0"},
    };
    for (const auto& [what, category, first, second, points] : cases) {
        SCOPED_TRACE(what);
        const RiderTable list(std::shared_ptr(race(4, QString("Cursa %1").arg(what))));
        list.race()->changeRecord([&, word = installation().word(category)](common::RegistreCursa& record) {
            test::splitInTwo(record, "'ELITE')", "'SUB23')");
            record.particioProves = 2;
            record.categoriaCursa = word;
            record.modalitat = record.grup(1).titol = record.grup(2).titol = sprintRace;
        });
        list.store([](platform::Transaction& transaction) {
            transaction.run("UPDATE master SET puntos=9,categoria=CASE WHEN id<3 THEN 'ELITE' ELSE 'SUB23' END,"
                            "dorsal=CASE id WHEN 3 THEN 1 WHEN 4 THEN 3 ELSE id END");
            racedata::copiaSeguretatTaula(transaction, "master", racedata::manualBackup);
        });
        racedata::gravaEsprints(list.race()->file(racedata::sprintFileOf(1)), {{first}, 1});
        racedata::gravaEsprints(list.race()->file(racedata::sprintFileOf(2)), {{second}, 1});
        EXPECT_EQ(recuperaCopiaSeguretat(list, racedata::manualBackup), QString(text::pointsAreOfSprints));
        EXPECT_EQ(shown(list.database(), "puntos"), points);
    }
}

}
