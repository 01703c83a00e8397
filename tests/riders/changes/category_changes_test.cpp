#include "racedata/backups.h"
#include "racedata/bibs/noted_bibs.h"
#include "racedata/laps/lap_field.h"
#include "racedata/laps/lap_files.h"
#include "racedata/texts.h"
#include "riders/changes/bulk_changes.h"
#include "riders/changes/category_by_age.h"
#include "riders/changes/list_changes_fixture.h"
#include "riders/changes/race_split.h"
#include "riders/changes/recovery.h"
#include "riders/exchange/keyed_files.h"
#include "riders/exchange/rider_files.h"
#include "riders/texts.h"
#include "setup/laps/group_setup.h"
#include "setup/race/store_race.h"

namespace riders {

TEST_F(ListChanges, AFinisherOfARaceNumberedApartComesInBehindThoseWithHisTimeWhereHisNewCategoryRides)
{
    std::shared_ptr<common::Race> race = this->race(0);
    race->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    std::vector<Rider> riders;
    const auto arrives = [&](const char* name, const char* category, const char* temps, const char* tied = "") {
        Rider one = rider(name, name, name);
        one.dorsal = int(riders.size()) + 1;
        one.categoria = category;
        one.temps = temps;
        one.exequoArr = tied;
        one.retirat = racedata::Status::arrived;
        riders.push_back(one);
    };
    arrives("A", "ELITE", "01:00:00");
    arrives("B", "ELITE", "01:00:00", "*");
    arrives("C", "ELITE", "01:02:00");
    arrives("D", "SUB23", "01:00:00", "*");
    arrives("E", "SUB23", "01:00:00");
    arrives("F", "SUB23", "01:02:30");
    race->store(common::Change::riders, [&](platform::Transaction& transaction) {
        for (Rider& one : riders)
            racedata::addRow(transaction, "master", one);
    });
    const auto number = [&](const std::vector<int>& arrivals) {
        if (!arrivals.empty())
            race->store(common::Change::finishes,
                [](platform::Transaction& t) { t.run("DROP TABLE IF EXISTS arribadesGuardades"); });
        for (size_t i = 0; i < arrivals.size(); ++i)
            posa(RiderTable(race), ridersOf(*race)[i], "arribada", arrivals[i]);
    };
    enum class Place { unseen, byTime, guessed, asBefore };
    const struct {
        std::vector<int> numbers; ///< of A to F, where they are entered again
        int rider;
        const char* category;
        const char* places;
        Place place;
    } changes[] = {
        {{1, 2, 5, 2, 4, 6}, 0, "SUB23", "1 2 5 2 4 6", Place::byTime}, // one order for both
        {{}, 0, "ELITE", "1 2 5 2 4 6", Place::asBefore},
        {{1, 2, 3, 1, 2, 3}, 0, "SUB23", "3 2 3 1 2 4", Place::guessed},
        {{}, 0, "ELITE", "1 2 3 1 2 4", Place::asBefore},
        {{}, 2, "SUB23", "1 2 3 1 2 4", Place::byTime},
        {{}, 1, "SUB23", "1 3 4 1 2 5", Place::guessed},
        {{}, 3, "JUNIO", "1 3 4 1 2 5", Place::unseen}, // no race has it
        {{}, 3, "SUB23", "1 3 4 1 2 5", Place::asBefore},
    };
    const RiderTable table(race);
    for (const auto& [numbers, who, category, places, place] : changes) {
        SCOPED_TRACE(places);
        number(numbers);
        const QString remark = posa(table, ridersOf(*race)[size_t(who)], "categoria", category);
        EXPECT_EQ(shown(race->database(), "arribada"), places);
        const Rider& moved = riders[size_t(who)];
        QStringList told;
        if (place != Place::unseen)
            told.append((place == Place::asBefore ? text::arrivalAsBefore : text::timeOfOtherRace)
                            .with(QString("%1 %2 (%3)").arg(who + 1).arg(common::shownName(moved), moved.temps)));
        if (place == Place::guessed)
            told.append(text::orderOfArrivalGuessed.with(who + 1));
        EXPECT_EQ(remark, told.join(u'\n'));
    }
}

TEST_F(ListChanges, ATimeOfAGymkhanaPlacesNobodyInTheRoadRaceOfHisRightCategory)
{
    std::shared_ptr<common::Race> race = this->race(4);
    race->changeRecord([&](common::RegistreCursa& record) {
        record.categoriaCursa = installation().word(common::RaceCategory::escoles);
        record.particioProves = 3;
        const std::pair<const char*, common::RaceType> races[] = {{"'PRINC')", common::RaceType::gynkama},
            {"'ALEVI')", common::RaceType::linea}, {"'INFAN')", common::RaceType::linea}};
        for (int number = 1; const auto& [categories, type] : races) {
            record.grup(number).categories = categories;
            record.grup(number++).titol = installation().word(type);
        }
    });
    const auto finish = [&] {
        race->store(common::Change::finishes, [](platform::Transaction& transaction) {
            transaction.run("UPDATE master SET retirat='',arribada=1,centesimes=0,"
                            "temps=CASE id WHEN 1 THEN '00:00:45' WHEN 4 THEN '00:11:00' ELSE '00:10:00' END,"
                            "categoria=CASE id WHEN 1 THEN 'PRINC' WHEN 4 THEN 'INFAN' ELSE 'ALEVI' END");
            transaction.run("UPDATE master SET centesimes=300 WHERE id=1");
            transaction.run("UPDATE master SET arribada=2,temps='00:10:05' WHERE id=3");
        });
    };
    const QString lost = text::notArrivedInOtherRace.with("1 Vidal, Oriol (00:00:45:300)");
    const struct {
        int rider;
        std::vector<const char*> categories; ///< one after the other
        QString remark; ///< of the last change
        const char* times;
        const char* places;
    } cases[] = {
        {1, {"ALEVI"}, lost, " 00:10:00 00:10:05 00:11:00", "0 1 2 1"},
        {1, {"ALEVI", "INFAN", "PRINC"}, text::arrivalAsBefore.with("1 Vidal, Oriol (00:00:45:300)"),
            "00:00:45 00:10:00 00:10:05 00:11:00", "1 1 2 1"},
        // By way of no race: a slip that is put right, or another race.
        {2, {"SUB23", "ALEVI"}, text::arrivalAsBefore.with("2 Roca, Marc (00:10:00)"),
            "00:00:45 00:10:00 00:10:05 00:11:00", "1 1 2 1"},
        {1, {"SUB23", "ALEVI"}, text::timeOfOtherRace.with("1 Vidal, Oriol (00:00:45:300)"),
            "00:00:45 00:10:00 00:10:05 00:11:00", "1 2 3 1"},
        {4, {"ALEVI"}, text::timeOfOtherRace.with("4 Muñoz, Iván (00:11:00)"), "00:00:45 00:10:00 00:10:05 00:11:00",
            "1 1 2 3"}, // both on the road
    };
    const RiderTable table(race);
    for (const auto& [id, categories, remark, times, places] : cases) {
        SCOPED_TRACE(places);
        finish();
        QString said;
        for (const char* category : categories)
            said = posa(table, ridersOf(*race)[size_t(id - 1)], "categoria", category);
        EXPECT_EQ(said, remark);
        EXPECT_EQ(shown(race->database(), "temps"), times);
        EXPECT_EQ(shown(race->database(), "arribada"), places);
    }

    finish();
    posa(table, ridersOf(*race)[0], "categoria", "ALEVI");
    race->store(common::Change::finishes, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET retirat='',arribada=3,temps='00:10:30' WHERE id=1");
    });
    for (const char* category : {"PRINC", "ALEVI"})
        posa(table, ridersOf(*race)[0], "categoria", category);
    EXPECT_EQ(ridersOf(*race)[0].temps, "00:10:30") << "a slip after he was put right";
    EXPECT_EQ(shown(race->database(), "arribada"), "3 1 2 1");
}

TEST_F(ListChanges, WhoeverComesIntoAnotherRaceOfTheSameClockStandsThereAsHeCrossedWhateverHisStart)
{
    std::shared_ptr<common::Race> race = this->race(5);
    race->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    race->store(common::Change::finishes, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET retirat='',arribada=id,categoria='SUB23',difTemps='0:05:00',"
                        "temps='00:55:'||id||'0',tempsArribada='01:00:'||id||'0:000'");
        transaction.run("UPDATE master SET difTemps='',temps='01:00:20',tempsArribada='' WHERE id=2");
        transaction.run("UPDATE master SET arribada=1,categoria='ELITE',difTemps='',temps='01:00:25',tempsArribada='' "
                        "WHERE id=5");
    });
    const RiderTable table(race);
    posa(table, ridersOf(*race)[1], "categoria", "ELITE");
    EXPECT_EQ(shown(race->database(), "arribada"), "1 1 3 4 2");
    posa(table, ridersOf(*race)[1], "categoria", "SUB23");
    EXPECT_EQ(shown(race->database(), "arribada"), "1 2 3 4 2") << "as before";
    posa(table, ridersOf(*race)[4], "categoria", "SUB23");
    EXPECT_EQ(shown(race->database(), "arribada"), "1 2 4 5 3");
}

TEST_F(ListChanges, WhoeverComesIntoACategoryStartsWithIt)
{
    std::shared_ptr<common::Race> race = this->race(9);
    const RiderTable table(race);
    const auto run = [&](const QString& statement) {
        race->store(common::Change::riders, [&](platform::Transaction& transaction) { transaction.run(statement); });
    };
    const struct {
        const char* what;
        int rider; ///< 1, 4 and 7 are ELITE, 2, 5 and 8 SUB23, who start five minutes later
        const char* category;
        const char* start; ///< stored for him until now
        bool takenOff; ///< from the times of SUB23
        const char* result;
        const char* told;
    } cases[] = {
        {"he rode with the later ones", 1, "SUB23", "", true, "0:05:00 01:30:00", "1 Vidal, Oriol: 0:05:00 (01:30:00)"},
        {"and with the first ones", 2, "ELITE", "0:05:00", true, "0:00:00 01:35:00",
            "2 Roca, Marc: 0:00:00 (01:35:00)"},
        {"the clock's times are still there", 1, "SUB23", "0:00:00", false, "0:05:00 01:35:00",
            "1 Vidal, Oriol: 0:05:00 (01:35:00)"},
        {"he has a start of his own", 1, "SUB23", "0:02:00", true, "0:02:00 01:35:00", ""},
        {"both start together", 1, "SUB21", "", true, " 01:35:00", nullptr},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        run("UPDATE master SET retirat='',arribada=id,temps='01:35:00',tempsArribada='',difTemps='',"
            "categoria=CASE id%3 WHEN 1 THEN 'ELITE' WHEN 2 THEN 'SUB23' ELSE 'SUB21' END");
        run("UPDATE master SET difTemps='0:05:00' WHERE categoria='SUB23'");
        if (c.takenOff)
            run("UPDATE master SET temps='01:30:00',tempsArribada='01:35:00:000' WHERE categoria='SUB23'");
        run(QString("UPDATE master SET difTemps='%1' WHERE id=%2").arg(c.start).arg(c.rider));
        const QString told = posa(table, ridersOf(*race)[size_t(c.rider - 1)], "categoria", c.category);
        const Rider rider = ridersOf(*race)[size_t(c.rider - 1)];
        EXPECT_EQ(rider.difTemps + u' ' + rider.temps, c.result);
        EXPECT_EQ(told,
            !c.told       ? QString()
                : *c.told ? text::offsetOfNewCategory.with(c.told)
                          : text::otherOffsetThanCategory.with(c.rider));
    }
    run("UPDATE master SET categoria='SUB23',difTemps='0:05:00'");
    EXPECT_EQ(table.store([&](platform::Transaction& transaction) {
        Rider late = rider("Late", "L", "L");
        late.categoria = "SUB23";
        table.enter(transaction, late);
    }),
        "");
    EXPECT_EQ(ridersOf(*race).back().difTemps, "0:05:00");
}

TEST_F(ListChanges, WhoeverComesIntoAGroupThatIsSetUpStartsWithIt)
{
    const struct {
        const char* what;
        racedata::StartType start;
        bool areCategoriesRepeated;
        bool isTimedByLaps;
        const char* offsets; ///< of a rider of the first group, one of the second, and one to whom 0:03:00 is given
    } cases[] = {
        {"with his category", racedata::StartType::byCategories, false, false, " 2:00 3:00"},
        {"with the group of his race", racedata::StartType::byGroups, true, false, " 2:00 3:00"},
        {"behind others who have laps", racedata::StartType::byCategories, false, true, " 2:00 3:00"},
        {"alone", racedata::StartType::individual, false, false, "  3:00"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        std::shared_ptr<common::Race> race = this->race(0);
        const QString second = c.areCategoriesRepeated ? "ELITE" : "SUB23";
        racedata::LapSetup setup;
        setup.start = c.start;
        setup.groups = {{6, 25.5, 0, {{"ELITE", 0}}}, {5, 21, 2, {{second, 2}}}};
        setup::storeOwnSetup(*race, setup, c.areCategoriesRepeated);
        if (c.isTimedByLaps)
            racedata::noteFieldOfLaps(*race, {});

        const RiderTable table(race);
        const auto enter = [&](const QString& name, const QString& category, int group, const QString& offset) {
            Rider late = rider(name, name, name);
            late.categoria = category;
            late.numCursa = group;
            late.difTemps = offset;
            EXPECT_EQ(table.store([&](platform::Transaction& transaction) { table.enter(transaction, late); }), "");
        };
        enter("First", "ELITE", 1, "");
        enter("Second", second, 2, "");
        enter("Third", second, 2, "0:03:00");
        EXPECT_EQ(shown(race->database(), "ltrim(difTemps,'0:')"), c.offsets);
    }
}

TEST_F(ListChanges, ARelayTeamStartsWithTheCategoryOfItsFirstLeg)
{
    std::shared_ptr<common::Race> race = this->race(0);
    race->changeRecord([&](common::RegistreCursa& record) {
        record.categoriaCursa = installation().word(common::RaceCategory::mountainBike);
        record.modalitat = installation().word(common::RaceType::teamRelay);
    });
    racedata::LapSetup setup;
    setup.start = racedata::StartType::byCategories;
    setup.groups = {{4, 20, 0, {{"ELITE", 0}, {"SUB23", 2}}}};
    setup::storeOwnSetup(*race, setup, false);

    const RiderTable table(race);
    for (const char* leg : {"a", "b"}) {
        Rider member = rider(leg, leg, leg);
        member.dorsal = 1;
        member.copa = leg;
        member.categoria = *leg == 'a' ? "ELITE" : "SUB23";
        table.store([&](platform::Transaction& transaction) { table.enter(transaction, member); });
    }
    const auto offsets = [&] { return shown(race->database(), "ltrim(difTemps,'0:')"); };
    EXPECT_EQ(offsets(), " ");
    posa(table, ridersOf(*race)[0], "categoria", "SUB23");
    EXPECT_EQ(offsets(), "2:00 2:00");
    posa(table, ridersOf(*race)[1], "categoria", "ELITE");
    EXPECT_EQ(offsets(), "2:00 2:00");
}

TEST_F(ListChanges, RidersOfAnotherRaceStartAsTheGroupsOfThisOneAreSetUp)
{
    const auto other = race(6, "Last year");
    other->store(common::Change::riders, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET categoria=CASE WHEN id<3 THEN 'ELITE' ELSE 'SUB23' END");
        transaction.run("UPDATE master SET difTemps=CASE WHEN id<3 THEN '' ELSE '0:05:00' END");
    });
    for (const ImportFormat* format : {&imports::otherRaceAsNew, &imports::otherRaceMerged}) {
        std::shared_ptr<common::Race> race = this->race(0);
        racedata::LapSetup setup;
        setup.start = racedata::StartType::byCategories;
        setup.groups = {{6, 25.5, 0, {{"ELITE", 0}, {"SUB23", 2}}}};
        setup::storeOwnSetup(*race, setup, false);
        ImportTarget target{"master"};
        target.event = RiderTable(race).eventPlan();
        runImport(race->database().path(), *format, format->read(other->database().path()), target);
        EXPECT_EQ(shown(race->database(), "ltrim(difTemps,'0:')"), "  2:00 2:00 2:00 2:00");

        // His time follows his new category, but for who has laps: these will tell it.
        race->store(common::Change::riders, [](platform::Transaction& transaction) {
            transaction.run("UPDATE master SET retirat='',arribada=id,voltesG=(id-1)*6,temps='01:35:00',"
                            "tempsArribada='01:35:00:000' WHERE id<3");
        });
        for (const auto& [time, isTold] : {std::pair("01:33:00", true), {"01:35:00", false}}) {
            const Rider rider = ridersOf(*race, "WHERE categoria='ELITE' ORDER BY id").front();
            const QString start = QString("%1: 0:02:00 (%2)").arg(common::bibAndName(rider), time);
            EXPECT_EQ(posa(RiderTable(race), rider, "categoria", "SUB23"),
                isTold ? QString(text::offsetOfNewGroup.with(start)) : QString());
            EXPECT_EQ(ridersOf(*race)[size_t(rider.id - 1)].temps, time);
        }
    }
}

TEST_F(ListChanges, WhoeverComesBackIntoHisCategoryHasTheStartThatHeHadThere)
{
    std::shared_ptr<common::Race> race = this->race(9);
    const RiderTable table(race);
    const auto run = [&](const QString& statement) {
        race->store(common::Change::riders, [&](platform::Transaction& transaction) { transaction.run(statement); });
    };
    const auto move = [&](int id, const QString& category) {
        return posa(table, ridersOf(*race)[size_t(id - 1)], "categoria", category);
    };
    const struct {
        const char* what;
        const char* before; ///< 1 to 4 are CADET, four minutes behind 5 to 8, JUNIO; 9 is FEMEN alone, ten behind
        std::vector<int> riders;
        const char* meanwhile;
        const char* result; ///< of the last one
        bool isToldOfOther;
    } cases[] = {
        {"he had started with the other ones", "difTemps='0:00:00',temps='02:01:41',tempsArribada='' WHERE id=1", {1},
            "", "0:00:00 02:01:41", true},
        {"or between them", "difTemps='0:01:00',temps='02:00:41' WHERE id=1", {1}, "", "0:01:00 02:00:41", true},
        {"and got another start since", "difTemps='0:00:00',temps='02:01:41',tempsArribada='' WHERE id=1", {1},
            "difTemps='0:02:00' WHERE id=1", "0:02:00 02:01:41", true},
        {"that of the category", "difTemps='0:00:00',temps='02:01:41',tempsArribada='' WHERE id=1", {1},
            "difTemps='0:04:00' WHERE id=1", "0:04:00 02:01:41", false},
        {"the category starts later now", "id=id", {1}, "difTemps='0:05:00' WHERE id IN (2,3,4)", "0:05:00 01:56:41",
            false},
        {"nobody else rides in it, and all others start together",
            "difTemps='0:00:00',temps='02:01:41',tempsArribada='' WHERE id<5", {9}, "", "0:10:00 01:51:41", false},
        {"all of them had left", "categoria='FEMEN',difTemps='0:10:00',temps='01:51:41' WHERE id=4", {9, 4}, "",
            "0:10:00 01:51:41", false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        run("UPDATE master SET retirat='',arribada=id,categoria=CASE WHEN id<5 THEN 'CADET' WHEN id<9 THEN 'JUNIO' "
            "ELSE 'FEMEN' END");
        run("DROP TABLE IF EXISTS retardsGuardats");
        run("UPDATE master SET difTemps='0:00:00',temps='02:01:41',tempsArribada=''");
        run("UPDATE master SET difTemps='0:04:00',temps='01:57:41',tempsArribada='02:01:41:000' WHERE id<5");
        run("UPDATE master SET difTemps='0:10:00',temps='01:51:41',tempsArribada='02:01:41:000' WHERE id=9");
        run(QString("UPDATE master SET ") + c.before);
        const QString category = ridersOf(*race)[size_t(c.riders.front() - 1)].categoria;
        for (const int id : c.riders)
            move(id, "JUNIO");
        if (*c.meanwhile)
            run(QString("UPDATE master SET ") + c.meanwhile);
        QString told;
        for (const int id : c.riders)
            told = move(id, category);
        const Rider rider = ridersOf(*race)[size_t(c.riders.back() - 1)];
        EXPECT_EQ(rider.difTemps + u' ' + rider.temps, c.result);
        EXPECT_EQ(told == text::otherOffsetThanCategory.with(rider.dorsal), c.isToldOfOther) << told.toStdString();
    }
}

TEST_F(ListChanges, WhoWasPutRightStartsWithHisCategoryAlsoAfterAllOfItWasChangedByASlip)
{
    std::shared_ptr<common::Race> race = this->race(6);
    const RiderTable table(race);
    const auto run = [&](const char* statement) { table.store([&](platform::Transaction& t) { t.run(statement); }); };
    run("UPDATE master SET categoria='ELITE'");
    run("UPDATE master SET categoria='SUB23',difTemps='0:01:00' WHERE id<3");
    run("UPDATE master SET categoria='SUB23' WHERE id=3");
    run("UPDATE master SET categoria='ELITE' WHERE id<4");
    EXPECT_EQ(shown(race->database(), "difTemps"), "0:00:00 0:00:00 0:00:00   ");
    run("UPDATE master SET categoria='SUB23' WHERE id<4");
    EXPECT_EQ(shown(race->database(), "difTemps"), "0:01:00 0:01:00 0:01:00   ");
}

TEST_F(ListChanges, ACategoryThatGetsAnotherCodeStartsAsBefore)
{
    const std::shared_ptr<common::Race> race = this->race(6);
    race->store(common::Change::riders, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET categoria=iif(id<3,'ELITE',iif(id<5,'SUB23','FEMEN')),retirat='',"
                        "arribada=id,temps='01:35:00',difTemps='0:00:00',tempsArribada=''");
        transaction.run("UPDATE master SET temps='01:33:00',difTemps='0:02:00',tempsArribada='01:35:00:000' "
                        "WHERE categoria='FEMEN'");
    });
    RiderTable(race).store([](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET categoria='F-ELI' WHERE categoria='FEMEN'");
    });
    for (const Rider& rider : ridersOf(*race))
        EXPECT_EQ(rider.difTemps + u' ' + rider.temps, rider.id < 5 ? "0:00:00 01:35:00" : "0:02:00 01:33:00");
}

TEST_F(ListChanges, ACategoryThatIsMergedIntoAnotherOneStartsWithItDownToItsLastRider)
{
    std::shared_ptr<common::Race> race = this->race(9);
    const RiderTable table(race);
    race->store(common::Change::riders, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET retirat='',arribada=id,temps='01:35:00',"
                        "categoria=CASE WHEN id<7 THEN 'MAS40' ELSE 'MAS50' END");
        transaction.run("UPDATE master SET difTemps='0:01:00',temps='01:34:00',tempsArribada='01:35:00:000' "
                        "WHERE categoria='MAS50'");
    });
    for (const int id : {7, 8, 9}) {
        const Rider rider = ridersOf(*race)[size_t(id - 1)];
        EXPECT_EQ(posa(table, rider, "categoria", "MAS40"),
            text::offsetOfNewCategory.with(QString("%1 %2: 0:00:00 (01:35:00)").arg(id).arg(common::shownName(rider))));
    }
}

TEST_F(ListChanges, ALateEntryAloneInHisCategoryStartsWithHisRaceWhereThatIsCertain)
{
    const struct {
        const char* what;
        bool areTwoRaces;
        const char* start;
        QString told;
    } cases[] = {
        {"the others of his race start together", true, "0:05:00", ""},
        {"in one race with those of both starts", false, "", text::startOfCategoryUnknown.with(10)},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        std::shared_ptr<common::Race> race = this->race(9);
        race->changeRecord([&](common::RegistreCursa& record) {
            if (c.areTwoRaces)
                test::splitInTwo(record, "'ELITE')", "'SUB23','FEMEN')");
        });
        race->store(common::Change::riders, [](platform::Transaction& transaction) {
            transaction.run("UPDATE master SET categoria=CASE WHEN id<5 THEN 'ELITE' ELSE 'SUB23' END");
            transaction.run("UPDATE master SET difTemps='0:05:00' WHERE categoria='SUB23'");
        });
        const RiderTable table(race);
        EXPECT_EQ(table.store([&](platform::Transaction& transaction) {
            Rider late = rider("Late", "L", "L");
            late.dorsal = 10;
            late.categoria = "FEMEN";
            table.enter(transaction, late);
        }),
            c.told);
        EXPECT_EQ(ridersOf(*race).back().difTemps, c.start);
    }
}

TEST_F(ListChanges, FinishersFollowTheirCategoriesIntoOtherRaces)
{
    std::shared_ptr<common::Race> race = this->race(0);
    const auto split = [&](const QStringList& first, const QStringList& second) {
        const RaceSplit races{{{{common::CategorySet(first), 100, 0}, {common::CategorySet(second), 80, 0}}}};
        return racedata::changeRaces(*race, [&](common::RegistreCursa& record) { races.storeIn(record); });
    };
    split({"ELITE"}, {"SUB23", "SUB21"});
    std::vector<Rider> riders;
    const struct {
        const char* category;
        int place;
        const char* temps;
    } finishers[] = {{"ELITE", 1, "01:00:00"}, {"ELITE", 2, "01:02:00"}, {"SUB23", 1, "01:01:00"},
        {"SUB21", 2, "01:01:30"}, {"SUB21", 3, "01:02:00"}};
    for (const auto& [category, place, temps] : finishers) {
        Rider one = rider("A", "", "");
        one.dorsal = int(riders.size()) + 1;
        one.categoria = category;
        one.arribada = place;
        one.temps = temps;
        one.retirat = racedata::Status::arrived;
        riders.push_back(one);
    }
    race->store(common::Change::riders, [&](platform::Transaction& transaction) {
        for (Rider& one : riders)
            racedata::addRow(transaction, "master", one);
    });

    const QString fifth = text::orderOfArrivalGuessed.with(5);
    EXPECT_EQ(split({"SUB23", "SUB21"}, {"ELITE"}), "");
    EXPECT_EQ(shown(race->database(), "arribada"), "1 2 1 2 3") << "the same races under other numbers";
    EXPECT_EQ(split({"SUB23"}, {"ELITE", "SUB21"}), fifth);
    EXPECT_EQ(shown(race->database(), "arribada"), "1 3 1 2 4");
    EXPECT_EQ(racedata::changeRaces(*race, [](common::RegistreCursa& record) { setup::joinRaces(record, {}); }), "");
    EXPECT_EQ(shown(race->database(), "arribada"), "1 4 2 3 5") << "one race";
}

TEST_F(ListChanges, RacesThatBecomeOneKeepTheirOrdersAndTies)
{
    struct Finisher {
        int race;
        int place;
        const char* tied;
        const char* temps = "01:00:00";
        int ahead = 0; ///< of those with his number
    };
    const struct {
        const char* what;
        std::vector<Finisher> finishers;
        const char* places;
        const char* guessed;
    } events[] = {
        {"three races", {{1, 1, ""}, {1, 2, "*"}, {1, 2, "*"}, {2, 1, "*"}, {2, 1, "*"}, {2, 3, ""}, {3, 1, ""}},
            "1 2 2 4 4 6 7", "4, 5, 6, 7"},
        {"only tied riders have arrived",
            {{1, 1, "*", "01:00:02"}, {1, 1, "*", "01:00:02"}, {2, 1, "*"}, {2, 1, "*"}, {2, 1, "*"}}, "4 4 1 1 1", ""},
        {"only tied riders have the same number", {{1, 1, "*"}, {1, 1, "*"}, {1, 3, ""}, {2, 1, "*"}, {2, 1, "*"}},
            "1 1 3 4 4", "4, 5"},
        {"only tied riders have arrived, without times",
            {{1, 1, "*", "", 1}, {1, 1, "*", "", 0}, {2, 1, "*", "", 0}, {2, 1, "*", "", 1}}, "1 1 3 3", "3, 4"},
        {"one order for riders without times",
            {{1, 1, "*", "", 1}, {1, 1, "*", "", 3}, {2, 1, "*", "", 0}, {2, 1, "*", "", 2}}, "1 1 1 1", ""},
        {"one order for all", {{1, 1, "*"}, {2, 1, "*"}, {1, 3, ""}, {2, 4, "*"}, {2, 4, "*", "01:00:01"}}, "1 1 3 4 4",
            ""},
        {"one order, though two who crossed together have other times",
            {{1, 1, "*", "01:00:04"}, {2, 1, "*", "01:00:02"}, {1, 3, ""}}, "1 1 3", ""},
    };
    const char* const categories[] = {"ELITE", "SUB23", "SUB21"};
    for (const auto& [what, finishers, places, guessed] : events) {
        SCOPED_TRACE(what);
        std::shared_ptr<common::Race> race = this->race(int(finishers.size()));
        race->changeRecord([&](common::RegistreCursa& record) {
            record.numGrups = 3;
            for (int number = 1; number <= 3; ++number)
                record.grup(number).categories = common::CategorySet({categories[number - 1]}).text();
        });
        race->store(common::Change::finishes, [&](platform::Transaction& transaction) {
            for (int dorsal = 1; const auto& [number, place, tied, temps, ahead] : finishers)
                transaction.run(
                    "UPDATE master SET categoria=?,arribada=?,exequoArr=?,temps=?,orden2=?,retirat='' WHERE dorsal=?",
                    {categories[number - 1], place, tied, temps, ahead, dorsal++});
        });
        const QString remark = racedata::changeRaces(*race, [](common::RegistreCursa& record) { record.numGrups = 0; });
        EXPECT_EQ(remark, *guessed ? text::orderOfArrivalGuessed.with(guessed) : QString());
        EXPECT_EQ(shown(race->database(), "arribada"), places);
    }
}

TEST_F(ListChanges, TheSprintsOfARaceFollowItToAnotherNumber)
{
    std::shared_ptr<common::Race> race = this->race(9); // ELITE 1 4 7, SUB23 2 5 8, SUB21 3 6 9
    const auto divide = [&](const QStringList& categories) {
        racedata::changeRaces(*race, [&](common::RegistreCursa& record) {
            record.numGrups = int(categories.size());
            for (size_t i = 0; i < record.grups.size(); ++i)
                record.grups[i].categories = common::CategorySet::parse(categories.value(qsizetype(i))).text();
        });
    };
    const auto winners = [&](int races) {
        QStringList bibs;
        for (int number = 1; number <= races; ++number) {
            const auto sprints = racedata::llegeixEsprints(race->file(racedata::sprintFileOf(number))).esprints;
            bibs.append(sprints.empty() ? "-" : QString::number(sprints[0].value()[0]));
        }
        return bibs.join(u' ');
    };
    const auto enter = [&](int number, const racedata::Sprint& sprint) {
        racedata::gravaEsprints(race->file(racedata::sprintFileOf(number)), {{sprint}, 1});
    };
    divide({"'ELITE')", "'SUB23')"});
    for (const racedata::Sprint& sprint : {racedata::Sprint{2, 5}, racedata::Sprint{1, 2}}) {
        enter(1, sprint);
        divide({"'ELITE')", "'SUB23')"});
        EXPECT_EQ(winners(2), QString("%1 -").arg(sprint[0])) << "they are those of the whole event";
    }
    divide({"'SUB23')", "'ELITE')"});
    EXPECT_EQ(winners(2), "1 -");

    divide({"'ELITE')", "'SUB23')", "'SUB21')"});
    enter(1, {1, 4});
    enter(3, {3, 6});
    const RiderTable list(race);
    list.store([](platform::Transaction& t) { racedata::copiaSeguretatTaula(t, "master", racedata::manualBackup); });
    esborraCorredors(list, {ridersOf(*race)[5]});
    divide({"'SUB23')", "'SUB21')"});
    EXPECT_EQ(winners(2), "- 3");
    divide({"'SUB21')", "'SUB23')", "'ELITE')"});
    EXPECT_EQ(winners(3), "3 - 1") << "a race that was gone has its sprints again";
    recuperaCopiaSeguretat(list, racedata::manualBackup);
    EXPECT_EQ(racedata::llegeixEsprints(race->file(racedata::sprintFileOf(1))).esprints[0], (racedata::Sprint{3, 6}));
    divide({"'SUB21','ELITE')", "'SUB23')"});
    EXPECT_EQ(winners(2), "3 -");
}

TEST_F(ListChanges, WhereRacesHaveTheSameBibsWhatWasEnteredInOneFollowsItsOwnRiders)
{
    const std::shared_ptr<common::Race> event = schoolsEvent();
    RiderList list(event, racedata::masterOf(*event));
    list.showRace(2);
    const QString starts = event->file(racedata::startControlFile("2"));
    platform::writeLines(starts, {"1", "2"});
    racedata::PassOrder{"Coll", {{"2", 9}}, 2}.write(event->file("MU1 -  Coll.pas"));
    const auto entered = [&] {
        const auto sprint = racedata::llegeixEsprints(event->file(racedata::sprintFileOf(2))).esprints[0].value();
        return QString("%1 %2, %3, %4")
            .arg(QString::number(sprint[0]), QString::number(sprint[1]), platform::linesIn(starts).join(u' '),
                placesAtClimb(*event));
    };
    EXPECT_EQ(cambiaDorsal(list, list.stored(4), "3").remark,
        text::enteredFollowedBibs.with("1 - Sprint: " + text::bibAndFormerOne.with(3, 2)));
    EXPECT_EQ(entered(), "3 1, 1 3, 3");
    cambiaDorsal(list, list.stored(1), "9");
    EXPECT_EQ(entered(), "3 1, 1 3, 3") << "he rides in the other race";
    cambiaDorsal(list, list.stored(4), "2");
    EXPECT_EQ(entered(), "2 1, 1 2, 2");

    list.table().store(
        [](platform::Transaction& t) { racedata::copiaSeguretatTaula(t, "master", racedata::manualBackup); });
    esborraCorredors(list.table(), {list.stored(4)});
    EXPECT_EQ(entered(), "0 1, 1 2, ") << "nor are they of whoever has his bib there";
    recuperaCopiaSeguretat(list.table(), racedata::manualBackup);
    EXPECT_EQ(entered(), "2 1, 1 2, 2");

    // The list is read in again, and the copy brings its first riders back.
    readIn(list.table(), ridersOf(*event));
    cambiaDorsal(list, ridersOf(*event)[3], "7");
    EXPECT_EQ(entered(), "7 1, 1 7, 7");
    recuperaCopiaSeguretat(list.table(), racedata::manualBackup);
    EXPECT_EQ(entered(), "2 1, 1 2, 2");
}

TEST_F(ListChanges, TheSprintsOfAPointsRaceFollowItAmongRacesWithTheSameBibs)
{
    const std::shared_ptr<common::Race> event = schoolsEvent();
    const SchoolRace alevins{RaceType::linea, {"ALEVI"}}, infants{RaceType::sprintsPerPunts, {"INFAN"}},
        benjamins{RaceType::sprintsPerPunts, {"BENJA"}};
    const struct {
        std::vector<SchoolRace> races;
        const char* file;
    } divisions[] = {
        {{infants, alevins}, "Sprints.txt"},
        {{alevins, benjamins, infants}, "Sprints3.txt"},
        {{alevins, benjamins}, "Sprints9.txt"}, // it was forgotten
        {{benjamins, alevins, infants}, "Sprints3.txt"},
        {{{RaceType::sprintsPerPunts, {"INFAN", "BENJA"}}, alevins}, "Sprints.txt"},
        {{{RaceType::linea, {"BENJA"}}, infants}, "Sprints2.txt"},
    };
    for (const auto& [races, file] : divisions) {
        divide(*event, races);
        EXPECT_EQ(platform::fileNames(event->folder(), "Sprints*.txt"), QStringList(file));
    }
}

TEST_F(ListChanges, WhoRidesTwoRacesOfTheDayWinsNothingInOneByLeavingTheOther)
{
    const std::shared_ptr<common::Race> event = race(0);
    for (const int bib : {1, 3, 4}) {
        Rider one = rider(bib == 4 ? "Roca" : "Vidal", {}, bib == 4 ? "4" : "1");
        one.dorsal = bib;
        one.numCursa = bib == 3 ? 2 : 1;
        add(event->database(), {one});
    }
    enterClimb(*event);
    EXPECT_FALSE(esborraCorredors(RiderTable(event), {ridersOf(*event)[1]}).isEmpty());
    EXPECT_EQ(placesAtClimb(*event), " 1 4 99");
}

TEST_F(ListChanges, WhoGoesOverToAnotherRaceWithLapsIsNamed)
{
    const std::shared_ptr<common::Race> event = race(3);
    event->changeRecord(
        [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23','SUB21')"); });
    racedata::DadesPas pass;
    pass.Dorsal = 1;
    racedata::LapFiles(event->folder(), 2, 1).lap(1).append(pass);
    const RiderList list(event, racedata::masterOf(*event));
    const QString told = text::lapsOfOtherRace.with(1, text::lapTiming);
    EXPECT_EQ(canviaCategoria(list, ridersOf(*event)[0], "SUB23"), told);
    EXPECT_EQ(canviaCategoria(list, ridersOf(*event)[0], "SUB21"), "") << "the same race";
    EXPECT_EQ(canviaCategoria(list, ridersOf(*event)[1], "ELITE"), "") << "without laps";
}

TEST_F(ListChanges, ARaceOpenToMoreCategoriesThanOneRaceHoldsIsSplitByThoseOfItsRiders)
{
    const std::shared_ptr<common::Race> event = race(3);
    event->store(common::Change::settings, [](platform::Transaction& transaction) {
        for (int number = 10; number < 90; ++number) {
            racedata::Category category;
            category.categoria = "CA-" + QString::number(number);
            category.ELITES_SUB23 = "*";
            racedata::addRow(transaction, "categorias", category);
        }
    });
    const RaceSplit split = RaceSplit::proposed(*event, common::CategorySet({"ELITE"}));
    EXPECT_EQ(split.parts[1].categories.codes(), (QStringList{"SUB23", "SUB21"}));
}

TEST_F(ListChanges, ACategoryThatComesLateRidesOnceTheRaceIsSplitAgain)
{
    const std::shared_ptr<common::Race> event = race(3);
    event->changeRecord([](common::RegistreCursa& record) { record.categoriaCursa = "GENERALES"; });
    RiderList list(event, racedata::masterOf(*event));
    setup::actualitzaCategories(*event);
    const auto split = [&] {
        const RaceSplit races = RaceSplit::proposed(*event, common::CategorySet({"ELITE"}));
        const QString remark
            = racedata::changeRaces(*event, [&](common::RegistreCursa& record) { races.storeIn(record); });
        list.refreshSetting(racedata::masterOf(*event));
        return remark;
    };
    EXPECT_EQ(split(), "");
    event->store(common::Change::finishes, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET retirat='',arribada=1,temps='01:00:00' WHERE id<3");
    });
    list.table().store([&](platform::Transaction& transaction) {
        Rider late = rider("Late", "L", "L");
        late.dorsal = 10;
        late.categoria = "MA-40";
        list.table().enter(transaction, late);
    });
    list.refresh();
    EXPECT_EQ(list.notAdmitted(), 1);
    EXPECT_EQ(split(), "");
    EXPECT_EQ(list.notAdmitted(), 0);
    EXPECT_TRUE(racedata::EventRace::of(*event, 2).has(list.stored(4)));
    EXPECT_EQ(shown(event->database(), "arribada"), "1 1 0 0");
}

TEST_F(ListChanges, WomenGetTheWomensCategoryOfTheirAgeWhereTheRaceHasOne)
{
    const struct {
        const char* open; ///< to the race, beside the men's
        const char* picked;
        const char* given; ///< to a man, a woman among the men, one in a women's category, and a woman of unknown age
    } cases[] = {
        {"", "ELITE", "ELITE ELITE ELITE SUB23"},
        {"F-ELI", "ELITE", "ELITE F-ELI F-ELI SUB23"},
        {"F-ELI", "SENIO", "SENIO SENIO SENIO SUB23"}, // everybody's
        {"MA-30 F-ELI", "MA-30", "MA-30 F-ELI F-ELI SUB23"},
        {"MA-30 F-ELI F-M30", "MA-30", "MA-30 F-M30 F-M30 SUB23"},
        {"MA-30 F-ELI F-MAS", "MA-30", "MA-30 F-MAS F-MAS SUB23"},
        {"", "MA-30", "MA-30 F-M30 F-M30 SUB23"}, // picked among those of other races
        {"F-ELI", "F-M30", "F-M30 F-M30 F-M30 SUB23"},
    };
    const std::shared_ptr<common::Race> event = race(4);
    const auto masters = racedata::masterOf(*event);
    RiderList list(event, masters);
    const QString born = "ESP" + QString::number(event->record().day().year() - 35) + "0131";
    for (const auto& c : cases) {
        SCOPED_TRACE(QString("%1, %2").arg(c.open, c.picked).toStdString());
        list.table().store([&](platform::Transaction& transaction) {
            transaction.run(
                "UPDATE categorias SET ELITES_SUB23='' WHERE categoria LIKE 'F-%' OR categoria LIKE 'MA-%'");
            for (const QString& code : QString(c.open).split(u' '))
                transaction.run("UPDATE categorias SET ELITES_SUB23='*' WHERE categoria=?", {code});
            transaction.run("UPDATE master SET categoria='SUB23',sexe='M',codiUCI=?", {born});
            transaction.run("UPDATE master SET sexe='F' WHERE dorsal=2");
            transaction.run("UPDATE master SET categoria='F-S23' WHERE dorsal=3");
            transaction.run("UPDATE master SET codiUCI='ESP',sexe='F' WHERE dorsal=4");
        });
        list.refreshSetting(masters);
        const auto categories = racedata::categoriesOpenTo(event->database(), {});
        const auto picked = std::ranges::find(categories, c.picked, &racedata::Category::categoria);
        list.table().store([&](platform::Transaction& transaction) {
            racedata::canviaCategoriaPerAnys(transaction, "master", {1, 2, 3, 4}, bornFor(list, *picked));
        });
        QStringList given;
        for (const Rider& rider : ridersOf(*event))
            given.append(rider.categoria);
        EXPECT_EQ(given.join(u' '), c.given);
    }
}

}
