#include "common/values/scales.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"
#include "racedata/backups.h"
#include "racedata/bibs/noted_bibs.h"
#include "racedata/entries/identities.h"
#include "racedata/laps/lap_field.h"
#include "racedata/laps/lap_files.h"
#include "racedata/ranking/passes.h"
#include "racedata/ranking/sprint_file.h"
#include "racedata/texts.h"
#include "racedata/timing/arrival_file.h"
#include "riders/changes/bulk_changes.h"
#include "riders/changes/leaving.h"
#include "riders/changes/list_changes.h"
#include "riders/changes/recovery.h"
#include "riders/changes/rewrites.h"
#include "riders/changes/start_control.h"
#include "riders/entry/rider_entry.h"
#include "riders/exchange/export_files.h"
#include "riders/exchange/keyed_files.h"
#include "riders/exchange/rider_files.h"
#include "riders/list/quick_entry.h"
#include "riders/other_stages.h"
#include "riders/texts.h"
#include "setup/laps/group_setup.h"
#include "setup/race/schools_event.h"
#include "setup/race/store_race.h"
#include "support/killed.h"
#include "support/office.h"
#include "support/older_race.h"
#include "support/series/season.h"
#include "track/meeting_fixture.h"

#include <thread>

namespace riders {

using platform::joined;
using racedata::Rider;

class ListChangesTest : public test::Office {
protected:
    static Rider rider(const QString& cognom1, const QString& llicencia, const QString& DNI)
    {
        Rider rider;
        rider.retirat = racedata::Status::notArrived;
        rider.cognom1 = cognom1;
        rider.llicencia = llicencia;
        rider.DNI = DNI;
        rider.categoria = "ELITE";
        rider.competicion = "C";
        return rider;
    }

    static void add(platform::Database& database, const std::vector<Rider>& riders)
    {
        platform::Transaction transaction(database);
        for (Rider one : riders)
            racedata::addRow(transaction, "master", one, racedata::entryColumns());
        transaction.commit();
    }

    /// In place of those who are there.
    static void readIn(const RiderTable& list, const std::vector<Rider>& riders)
    {
        list.store([&](platform::Transaction& transaction) {
            racedata::buidaInscrits(transaction, "master");
            for (Rider one : riders)
                racedata::addRow(transaction, "master", one, racedata::entryColumns());
        });
    }

    static QString shown(
        const platform::Database& database, const QString& column = "cognom1", const QString& table = "master")
    {
        QStringList values;
        for (const QString& value : database.read("SELECT " + column + " FROM " + table + " ORDER BY id", {},
                 [](const platform::Row& row) { return row.text(0); }))
            values.append(value);
        return values.join(u' ');
    }

    /// A stage race with so many stages; this is the first one.
    std::shared_ptr<common::Race> tour(int stages)
    {
        const QString folder = joined(installation().folders().volta, "001 Volta");
        platform::makeFolder(folder);
        platform::copyFile(
            joined(installation().folders().plantilles, "challenges.mdb"), joined(folder, "challenges.mdb"));
        std::shared_ptr<common::Race> first;
        for (int stage = stages; stage >= 1; --stage) {
            first = race(0, "Etapa");
            first->changeRecord([&](common::RegistreCursa& record) {
                record.tipusCompeticio = "VOLTES";
                record.numEtapa = stage;
            });
            first->letGoWhile([&] {
                const QString to = joined(folder, QString("0%1 Etapa").arg(stage));
                platform::move(first->folder(), to);
                return to;
            });
        }
        return first;
    }

    /// Bibs 3, 1, 4 and 99 were the first there.
    static void enterClimb(common::Race& race)
    {
        race.changeRecord([](common::RegistreCursa& record) {
            record.clasMuntanya = "S";
            record.passosMuntanya = common::PassList{{{"Coll", "3ª"}}}.text(common::PassList::Kind::mountain);
        });
        racedata::PassOrder{"Coll", {{"3", 9}, {"1", 8}, {"4", 7}, {"99", 6}}}.write(race.file("MU1 -  Coll.pas"));
    }
    /// The same riders came first there.
    static void enterSprint(const common::Race& race)
    {
        racedata::gravaEsprints(race.file(racedata::sprintFileOf(1)), {{racedata::Sprint{3, 1, 4, 99}}, 1});
    }
    static QString placesAtSprint(const common::Race& race)
    {
        QStringList bibs;
        const auto stored = racedata::llegeixEsprints(race.file(racedata::sprintFileOf(1)));
        for (const int bib : stored.esprints.at(0).value())
            bibs.append(platform::numberOrNothing(bib));
        return bibs.join(u' ');
    }

    using RaceType = common::RaceType;
    struct SchoolRace {
        RaceType type;
        QStringList categories;
    };
    static void divide(common::Race& schools, const std::vector<SchoolRace>& races)
    {
        setup::SchoolsEvent event;
        for (const auto& [type, categories] : races)
            event.curses.push_back({type, common::CategorySet(categories)});
        event.store(schools);
    }
    /// Two riders in each category, with bibs 1 and 2. Those of race 2 have had a sprint, which the second has won.
    std::shared_ptr<common::Race> schoolsEvent()
    {
        std::shared_ptr<common::Race> event = race(6);
        event->changeRecord([word = installation().word(common::RaceCategory::escoles)](
                                common::RegistreCursa& record) { record.categoriaCursa = word; });
        event->store(common::Change::riders, [](platform::Transaction& transaction) {
            transaction.run("UPDATE master SET dorsal=2-id%2,"
                            "categoria=CASE (id-1)/2 WHEN 0 THEN 'ALEVI' WHEN 1 THEN 'INFAN' ELSE 'BENJA' END");
        });
        divide(*event, {{RaceType::linea, {"ALEVI"}}, {RaceType::sprintsPerPunts, {"INFAN"}}});
        racedata::gravaEsprints(event->file(racedata::sprintFileOf(2)), {{racedata::Sprint{2, 1}}, 1});
        return event;
    }
    static void capture(const common::Race& race, const std::vector<racedata::RegistreArribada>& times)
    {
        racedata::arrivalFile(race, {}).rewrite(times);
    }
    static QString capturedBibs(const common::Race& race)
    {
        QStringList bibs;
        for (const racedata::RegistreArribada& time : racedata::arrivalFile(race, {}).read())
            bibs.append(QString::number(time.dorsalEntrada));
        return bibs.join(u' ');
    }
    static QString placesAtClimb(const common::Race& race)
    {
        QStringList bibs;
        const auto order = racedata::PassOrder::read(race.file("MU1 -  Coll.pas"));
        for (const auto& place : order->places)
            bibs.append(place.dorsal);
        return bibs.join(u' ');
    }

    QString stage(int number) const
    {
        return joined(
            joined(joined(installation().folders().volta, "001 Volta"), QString("0%1 Etapa").arg(number)), "cursa.mdb");
    }
};

TEST_F(ListChangesTest, AFinisherOfARaceNumberedApartComesInBehindThoseWithHisTimeWhereHisNewCategoryRides)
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

TEST_F(ListChangesTest, ATimeOfAGymkhanaPlacesNobodyInTheRoadRaceOfHisRightCategory)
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

TEST_F(ListChangesTest, WhoComesBackIntoHisRaceStandsAmongThoseWithHisTimeAsBefore)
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

TEST_F(ListChangesTest, ADeletedArrivalComesBackWithNoCategory)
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

TEST_F(ListChangesTest, WhoLeavesATimeTrialBeforeItsArrivalsAreNumberedComesBackByHisTime)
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

TEST_F(ListChangesTest, InAnOlderRaceNobodyGetsWhatADeletedRiderHad)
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

TEST_F(ListChangesTest, InAnOlderRaceACopyGivesNobodyTheTimeOfWhoGotHisIdSince)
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

TEST_F(ListChangesTest, WhoeverComesIntoAnotherRaceOfTheSameClockStandsThereAsHeCrossedWhateverHisStart)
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

TEST_F(ListChangesTest, WhoeverComesIntoACategoryStartsWithIt)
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

TEST_F(ListChangesTest, WhoeverComesIntoAGroupThatIsSetUpStartsWithIt)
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

TEST_F(ListChangesTest, RidersOfAnotherRaceStartAsTheGroupsOfThisOneAreSetUp)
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
        for (const char* time : {"01:33:00", "01:35:00"}) {
            const Rider rider = ridersOf(*race, "WHERE categoria='ELITE' ORDER BY id").front();
            posa(RiderTable(race), rider, "categoria", "SUB23");
            EXPECT_EQ(ridersOf(*race)[size_t(rider.id - 1)].temps, time);
        }
    }
}

TEST_F(ListChangesTest, WhoeverComesBackIntoHisCategoryHasTheStartThatHeHadThere)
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

TEST_F(ListChangesTest, WhoWasPutRightStartsWithHisCategoryAlsoAfterAllOfItWasChangedByASlip)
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

TEST_F(ListChangesTest, ACategoryThatGetsAnotherCodeStartsAsBefore)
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

TEST_F(ListChangesTest, ACategoryThatIsMergedIntoAnotherOneStartsWithItDownToItsLastRider)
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

TEST_F(ListChangesTest, ALateEntryAloneInHisCategoryStartsWithHisRaceWhereThatIsCertain)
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

TEST_F(ListChangesTest, FinishersFollowTheirCategoriesIntoOtherRaces)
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

TEST_F(ListChangesTest, RacesThatBecomeOneKeepTheirOrdersAndTies)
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

TEST_F(ListChangesTest, TheSprintsOfARaceFollowItToAnotherNumber)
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

TEST_F(ListChangesTest, WhereRacesHaveTheSameBibsWhatWasEnteredInOneFollowsItsOwnRiders)
{
    const std::shared_ptr<common::Race> event = schoolsEvent();
    RiderList list(event, racedata::masterOf(*event));
    list.showRace(2);
    const QString starts = event->file(racedata::startControlFile("2"));
    platform::writeLines(starts, {"1", "2"});
    const auto entered = [&] {
        const auto sprint = racedata::llegeixEsprints(event->file(racedata::sprintFileOf(2))).esprints[0].value();
        return QString("%1 %2, %3").arg(sprint[0]).arg(sprint[1]).arg(platform::linesIn(starts).join(u' '));
    };
    EXPECT_EQ(cambiaDorsal(list, list.stored(4), "3").remark,
        text::enteredFollowedBibs.with("1 - Sprint: " + text::bibAndFormerOne.with(3, 2)));
    EXPECT_EQ(entered(), "3 1, 1 3");
    cambiaDorsal(list, list.stored(1), "9");
    EXPECT_EQ(entered(), "3 1, 1 3") << "he rides in the other race";
    cambiaDorsal(list, list.stored(4), "2");
    EXPECT_EQ(entered(), "2 1, 1 2");

    list.table().store(
        [](platform::Transaction& t) { racedata::copiaSeguretatTaula(t, "master", racedata::manualBackup); });
    esborraCorredors(list.table(), {list.stored(4)});
    EXPECT_EQ(entered(), "0 1, 1 2") << "nor are they of whoever has his bib there";
    recuperaCopiaSeguretat(list.table(), racedata::manualBackup);
    EXPECT_EQ(entered(), "2 1, 1 2");

    // The list is read in again, and the copy brings its first riders back.
    readIn(list.table(), ridersOf(*event));
    cambiaDorsal(list, ridersOf(*event)[3], "7");
    EXPECT_EQ(entered(), "7 1, 1 7");
    recuperaCopiaSeguretat(list.table(), racedata::manualBackup);
    EXPECT_EQ(entered(), "2 1, 1 2");
}

TEST_F(ListChangesTest, TheSprintsOfAPointsRaceFollowItAmongRacesWithTheSameBibs)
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

TEST_F(ListChangesTest, OnlyWhoWasPickedChangesWhoeverHasTheSameNumbers)
{
    std::shared_ptr<common::Race> race = this->race(0);
    add(race->database(), {rider("A", "", ""), rider("B", "", ""), rider("C", "7", "9"), rider("D", "7", "9")});
    const RiderTable table(race);
    const auto riders = ridersOf(*race);

    posa(table, riders[0], "dorsal", 5);
    posa(table, riders[2], "dorsal", 6);
    EXPECT_EQ(shown(race->database(), "dorsal"), "5 0 6 0");
    commuta(table, listMarks()[1], riders[3].id, 0);
    EXPECT_EQ(shown(race->database(), "fecha"), "   *");
    cambiaXip(table, riders[2], "X");
    EXPECT_EQ(shown(race->database(), "nTransponder"), "  X ");
    sanciona(table, riders[3], QDate(2026, 5, 1));
    EXPECT_EQ(shown(race->database(), "hora"), "   01/05/2026");

    RiderEntry entry(table, installation());
    entry.begin({riders[3].id});
    entry.typed.DNI = "10";
    entry.store();
    EXPECT_EQ(shown(race->database(), "DNI"), "  9 10");

    EXPECT_TRUE(esborraCorredors(table, {riders[0], riders[2]}).isEmpty());
    EXPECT_EQ(shown(race->database()), "B D");
}

TEST_F(ListChangesTest, ARaceNumberGoesRoundAndAMarkTurnsOver)
{
    std::shared_ptr<common::Race> race = this->race(0);
    add(race->database(), {rider("A", "1", "1")});
    const RiderTable table(race);
    const int id = ridersOf(*race).front().id;
    const auto turned = [&](const char* column, int times) {
        QStringList values;
        for (const ListMark& mark : listMarks())
            if (mark.column == QLatin1String(column))
                for (int i = 0; i < times; ++i) {
                    commuta(table, mark, id, 3);
                    values.append(u'\'' + shown(race->database(), column) + u'\'');
                }
        return values.join(u' ');
    };
    EXPECT_EQ(turned("numCursa", 4), "'1' '2' '3' '1'");
    EXPECT_EQ(turned("copa", 2), "'*' ' '");
    EXPECT_EQ(turned("federado", 2), "'F' 'N'");
    EXPECT_EQ(turned("preinscrito", 2), "'X' ''");
}

TEST_F(ListChangesTest, WhoeverIsDeletedLeavesEveryStage)
{
    const auto race = tour(3);
    platform::Database second(stage(2)), master(joined(platform::folderOf(race->folder()), "challenges.mdb"));
    for (platform::Database* database : {&race->database(), &second, &master})
        add(*database, {rider("Vidal", "1", "11"), rider("Roca", "2", ""), rider("Puig", "3", "33")});
    platform::writeBytes(stage(3), "no database");

    const auto riders = ridersOf(*race);
    const QStringList unreached = esborraCorredors(RiderTable(race), {riders[0], riders[1]});
    EXPECT_EQ(unreached.size(), 1);
    for (const platform::Database* database :
        {&std::as_const(*race).database(), &std::as_const(second), &std::as_const(master)})
        EXPECT_EQ(shown(*database), "Puig");
}

TEST_F(ListChangesTest, AllWhoDidNotStartLeaveTheStagesThatTheyHaveNotRidden)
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
    StartControl control(list);
    control.add({"3"});
    EXPECT_EQ(control.deleteNotStarted(control.idsOfAbsent()), "");
    EXPECT_EQ(shown(race->database()), "Puig");
    for (const platform::Database* database : {&second, &third, &master})
        EXPECT_EQ(shown(*database), "Roca Puig");
    EXPECT_EQ(changeMany(RiderTable(race), bulk::deleteNotPreRegistered, {}).riders, 1);
    for (const platform::Database* database : {&second, &third, &master})
        EXPECT_EQ(shown(*database), "Roca");
}

TEST_F(ListChangesTest, WhoWasDeletedWithHisCategoryIsInTheAutomaticCopy)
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

TEST_F(ListChangesTest, WhatIsTypedForSomebodyWhoWasDeletedMeanwhileIsRefused)
{
    const std::shared_ptr<common::Race> race = this->race(2);
    const RiderList list(race, racedata::masterOf(*race));
    const RiderTable& table = list.table();
    const Rider rider = ridersOf(*race)[0];
    esborraCorredors(table, {rider});
    const std::pair<const char*, std::function<void()>> entries[] = {
        {"bib", [&] { cambiaDorsal(list, rider, "9", Leg::asBefore); }},
        {"category", [&] { canviaCategoria(list, rider, "JUNIO"); }},
        {"chip", [&] { cambiaXip(table, rider, "77"); }},
        {"sanction", [&] { sanciona(table, rider, QDate(2026, 10, 4)); }},
        {"column", [&] { posa(table, rider, "preinscrito", "X"); }},
    };
    for (const auto& [entry, store] : entries)
        EXPECT_THROW(store(), platform::Failure) << entry;
}

TEST_F(ListChangesTest, WhoeverIsDeletedIsNoLongerCountedAsClassified)
{
    std::shared_ptr<common::Race> race = this->race(3);
    race->store(common::Change::finishes,
        [](platform::Transaction& transaction) { transaction.run("UPDATE master SET retirat='' WHERE dorsal<3"); });
    const auto counted = [&] {
        leaveList(RiderTable(race), QDate::currentDate());
        return std::pair(race->record().inscrits, race->record().classificats);
    };
    EXPECT_EQ(counted(), std::pair(3, 2));
    const auto riders = ridersOf(*race);
    EXPECT_TRUE(bulk::deleteNotPreRegistered.lossIn(RiderTable(race), {})
                    .question.endsWith(text::deletionTakesResults + u'\n' + common::bibAndFullName(riders[0]) + u'\n'
                        + common::bibAndFullName(riders[1])));
    esborraCorredors(RiderTable(race), {riders[0]});
    EXPECT_EQ(counted(), std::pair(2, 1));
}

TEST_F(ListChangesTest, AClassifiedTrackMeetingStaysSoWhenItsListIsLeft)
{
    test::Season season(installation(), test::Season::Kind::track);
    season.addRace({test::scored(1, 1, 10), test::scored(2, 2, 8)});
    const auto meeting = season.race(1);
    for (const int classified : {2, 0}) {
        leaveList(RiderTable(meeting), QDate::currentDate());
        EXPECT_EQ(meeting->record().classificats, classified);
        meeting->store({}, [](platform::Transaction& transaction) {
            transaction.run("UPDATE master SET clasificacio=0"); // as a new meeting has it
        });
    }
}

TEST_F(ListChangesTest, ACorrectedIdentityNumberDoublesNobodyInAStageRace)
{
    const auto race = tour(2);
    add(race->database(), {rider("Vidal", "1", "11"), rider("Roca", "2", "22")});
    leaveList(RiderTable(race), QDate::currentDate());
    const platform::Database second(stage(2)), master(joined(platform::folderOf(race->folder()), "challenges.mdb"));
    const auto expectEverywhere = [&](const char* numbers) {
        leaveList(RiderTable(race), QDate::currentDate());
        EXPECT_EQ(shown(second, "DNI"), numbers);
        EXPECT_EQ(shown(master, "DNI"), numbers);
    };

    RiderEntry entry(RiderTable(race), installation());
    entry.begin({ridersOf(*race)[0].id});
    entry.typed.DNI = "12";
    entry.store();
    expectEverywhere("12 22");

    storeWithIdentities(
        RiderTable(race), [](auto& transaction) { racedata::posaDNIIgualLlicencia(transaction, "master"); });
    expectEverywhere("1 2");
}

TEST_F(ListChangesTest, AMadeUpNumberThatStandsForSomebodyElseInAnotherStageStaysHis)
{
    const auto race = tour(2);
    platform::Database second(stage(2));
    add(race->database(), {rider("Vidal", "", "DNI-5")});
    add(second, {rider("Mas", "", "DNI-5")});
    RiderEntry entry(RiderTable(race), installation());
    entry.begin({ridersOf(*race)[0].id});
    entry.typed.DNI = "12";
    entry.store();
    EXPECT_EQ(shown(race->database(), "DNI") + ' ' + shown(second, "DNI"), "12 DNI-5");
}

TEST_F(ListChangesTest, AStageThatRefusesTheNumberAtTheLastMomentGetsItWithTheNextTry)
{
    const auto race = tour(2);
    add(race->database(), {rider("Vidal", "1", "11")});
    leaveList(RiderTable(race), QDate::currentDate());
    platform::Database second(stage(2));
    const auto run = [](platform::Database& database, const QStringList& statements) {
        platform::Transaction transaction(database);
        for (const QString& statement : statements)
            transaction.run(statement);
        transaction.commit();
    };
    // Only the commit looks whether somebody still refers to the number.
    run(second,
        {"CREATE UNIQUE INDEX one ON master(DNI)",
            "CREATE TABLE refers (DNI REFERENCES master(DNI) DEFERRABLE INITIALLY DEFERRED)",
            "INSERT INTO refers VALUES ('11')"});
    const auto correct = [&] {
        storeWithIdentities(RiderTable(race), [](auto& transaction) { transaction.run("UPDATE master SET DNI='12'"); });
    };
    EXPECT_THROW(correct(), platform::Failure);
    EXPECT_EQ(shown(race->database(), "DNI"), "11");

    run(second, {"DROP TABLE refers"});
    correct();
    EXPECT_EQ(shown(race->database(), "DNI") + shown(second, "DNI"), "1212");
}

TEST_F(ListChangesTest, ASharedIdentityNumberIsPutRightInEveryStage)
{
    const auto race = tour(2);
    const RiderTable table(race);
    add(race->database(), {rider("Vidal", "1", "11"), rider("Roca", "2", "11"), rider("Puig", "3", "33")});
    // A row that the entry list has twice, with the same bib.
    add(race->database(), {rider("Puig", "3", "33")});
    leaveList(table, QDate::currentDate());
    const platform::Database second(stage(2)), master(joined(platform::folderOf(race->folder()), "challenges.mdb"));
    const auto expectEverywhere = [&](const QString& riders) {
        leaveList(table, QDate::currentDate());
        for (const platform::Database* database : {&std::as_const(*race).database(), &second, &master})
            EXPECT_EQ(shown(*database, "cognom1||DNI"), riders);
    };
    expectEverywhere("Vidal11 Roca11 Puig33 Puig33");

    posa(table, ridersOf(*race)[1], "dorsal", 7);
    RiderEntry entry(table, installation());
    entry.begin({ridersOf(*race)[1].id});
    entry.typed.DNI = "22";
    entry.store();
    expectEverywhere("Vidal11 Roca22 Puig33 Puig33");

    esborraCorredors(table, {ridersOf(*race)[3]});
    expectEverywhere("Vidal11 Roca22 Puig33");
}

TEST_F(ListChangesTest, EntriesGoOnToTheOtherStagesAndStartsStay)
{
    const auto race = tour(2);
    auto vidal = rider("Vidal", "1", "11");
    vidal.club = "C.C. Nou";
    add(race->database(), {vidal, rider("Roca", "", "22")});
    platform::Database second(stage(2));
    vidal.club = "C.C. Vell";
    vidal.retirat = racedata::Status::withdrawn;
    vidal.difTemps = "0:01:00";
    add(second, {vidal});

    EXPECT_TRUE(leaveList(RiderTable(race), QDate::currentDate()).isEmpty());
    EXPECT_EQ(shown(second, "cognom1||'/'||club||'/'||retirat||'/'||difTemps"), "Vidal/C.C. Nou/R/0:01:00 Roca//A/");
    EXPECT_EQ(shown(platform::Database(joined(platform::folderOf(race->folder()), "challenges.mdb"))), "Vidal Roca");
    // Missing numbers take the identity number.
    EXPECT_EQ(shown(race->database(), "llicencia||codiUCI"), "111 2222");
}

TEST_F(ListChangesTest, AfterAPowerCutTheOtherStagesGetTheEntriesOnce)
{
    const auto race = tour(2);
    add(race->database(), {rider("Vidal", "1", "11")});
    test::killedWithOpen(*race, common::Job::registrations);
    const common::Race second(installation(), platform::folderOf(stage(2)));
    const auto isMadeUpFor = [&] {
        leaveInterruptedList(second);
        return shown(second.database());
    };
    EXPECT_EQ(isMadeUpFor(), "Vidal");
    add(race->database(), {rider("Roca", "2", "22")});
    EXPECT_EQ(isMadeUpFor(), "Vidal");
}

TEST_F(ListChangesTest, LeavingKeepsCopiesAndTellsRepeatedBibs)
{
    std::shared_ptr<common::Race> race = this->race(3);
    race->changeRecord([](common::RegistreCursa& record) { record.tipusLlicencies = "F"; });
    posa(RiderTable(race), ridersOf(*race)[1], "dorsal", 1);
    race->store({}, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET club='Un, dos', competicion='P' WHERE id=1");
    });
    EXPECT_EQ(leaveList(RiderTable(race), QDate::currentDate()).size(), 1);
    EXPECT_EQ(race->record().inscrits, 3);
    EXPECT_EQ(shown(race->database(), "competicion"), "C C C");
    EXPECT_EQ(race->database().number("SELECT count(*) FROM copiaSegAutomaticaMaster"), 3);
    EXPECT_EQ(race->database().number("SELECT count(*) FROM equips"), 3);
    const QStringList copy = platform::readLines(race->file("copia seguridad Inscripció.txt")).value();
    EXPECT_EQ(copy.front(),
        ",A, 0, 1,Oriol,Vidal,Vidal,ELITE,ESP,10000001,40000001,ESP19850101,,\"Un, dos\",Taller "
        "Vallverd,,,,,0,0,F,C,,,,,,M,,, 0, 0, 0, 0, 0, 0,");
}

TEST_F(ListChangesTest, RelayTeamsMustComeOutEven)
{
    std::shared_ptr<common::Race> race = this->race(8);
    race->store({}, [](platform::Transaction& transaction) { transaction.run("UPDATE master SET dorsal=(id+2)/3"); });
    const auto warningIn = [&](const char* modality) {
        race->changeRecord([&](common::RegistreCursa& record) { record.modalitat = modality; });
        return comprovaDorsalsRepetits(*race);
    };
    EXPECT_TRUE(warningIn("TEAM RELAY").endsWith(": 1, 2, 3")) << "though there are riders for two teams";
    EXPECT_TRUE(warningIn("SKY SPEED").contains("3 grups de tres")) << "the last team has two";
    race->store({}, [](platform::Transaction& transaction) { transaction.run("UPDATE master SET dorsal=(id+3)/4"); });
    EXPECT_EQ(warningIn("TEAM RELAY"), "");
    race->store({}, [](platform::Transaction& transaction) { transaction.run("UPDATE master SET dorsal=1"); });
    EXPECT_EQ(warningIn("Resistencia"), "");
}

TEST_F(ListChangesTest, WhoeverGetsTheBibOfARelayTeamRidesALegThatItLacks)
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

TEST_F(ListChangesTest, ABibIsOneRidersInEachRaceOfASchoolsEvent)
{
    std::shared_ptr<common::Race> race = this->race(3);
    race->changeRecord([&](common::RegistreCursa& record) {
        test::splitInTwo(record, "'BENJA')", "'INFAN')");
        record.particioProves = 2;
        record.categoriaCursa = installation().word(common::RaceCategory::escoles);
    });
    race->store({}, [](platform::Transaction& transaction) {
        transaction.run(
            "UPDATE master SET dorsal=max(dorsal,2),categoria=CASE id WHEN 1 THEN 'BENJA' ELSE 'INFAN' END");
    });
    EXPECT_EQ(comprovaDorsalsRepetits(*race), "") << "bib 2 rides in both races";
    const RiderList list(race, racedata::masterOf(*race));
    EXPECT_THROW(canviaCategoria(list, list.stored(1), "INFAN"), platform::Failure);
    EXPECT_EQ(shown(race->database(), "categoria"), "BENJA INFAN INFAN");
    posa(list.table(), list.stored(3), "dorsal", 2);
    EXPECT_TRUE(comprovaDorsalsRepetits(*race).contains("(Cursa 2: 2)"));

    posa(list.table(), list.stored(3), "dorsal", 3);
    EXPECT_TRUE(changeWholeCategory(list.table(), "BENJA", "INFAN").contains("(Cursa 2: 2)"));
    EXPECT_EQ(changeWholeCategory(list.table(), "BENJA", "INFAN"), "") << "known by now";
}

TEST_F(ListChangesTest, ABibOfTwoRacesIsToldOnLeavingUnlessEachHasItsOwn)
{
    std::shared_ptr<common::Race> race = this->race(6); // ELITE 1 4, SUB23 2 5
    race->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    posa(RiderTable(race), ridersOf(*race)[4], "dorsal", 1);
    EXPECT_EQ(comprovaDorsalsRepetits(*race), text::repeatedBibs.with(1, "1"));
    posa(RiderTable(race), ridersOf(*race)[1], "dorsal", 4);
    EXPECT_EQ(comprovaDorsalsRepetits(*race), "");
}

TEST_F(ListChangesTest, LeavingAnEmptiedListKeepsTheCopiesOfTheFullOne)
{
    const RiderTable list(std::shared_ptr(race(3)));
    leaveList(list, QDate::currentDate());
    list.store([](platform::Transaction& transaction) { transaction.run("DELETE FROM master"); });
    leaveList(list, QDate::currentDate());
    EXPECT_EQ(list.database().number("SELECT count(*) FROM copiaSegAutomaticaMaster"), 3);
    EXPECT_EQ(platform::readLines(list.race()->file("copia seguridad Inscripció.txt")).value().size(), 3);
}

TEST_F(ListChangesTest, LeavingAListWithoutItsFinishKeepsTheCopyThatHasIt)
{
    const RiderTable list(std::shared_ptr(race(3)));
    const auto leaveWith = [&](const char* change) {
        list.store([&](platform::Transaction& transaction) { transaction.run(change); });
        leaveList(list, QDate::currentDate());
        return shown(list.database(), "cognom1||retirat", "copiaSegAutomaticaMaster");
    };
    const QString finish = leaveWith("UPDATE master SET cognom1='Mas',retirat=CASE id WHEN 1 THEN '' ELSE 'A' END");
    EXPECT_EQ(finish, "Mas MasA MasA");
    EXPECT_EQ(leaveWith("UPDATE master SET cognom1='Font',retirat='A'"), finish);
    EXPECT_EQ(leaveWith("UPDATE master SET retirat='' WHERE id=2"), "FontA Font FontA");
}

TEST_F(ListChangesTest, ABibIsGivenUnlessItIsNoneOrTaken)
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

TEST_F(ListChangesTest, ABibFromAnotherComputerIsReplacedOnlyByWhoeverKnowsOfIt)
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

TEST_F(ListChangesTest, BibsThatMayBeRepeatedAreRefusedAndReportedNowhere)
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

TEST_F(ListChangesTest, OfTheTwoBibsOfARiderOnlyThatOneChanges)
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

TEST_F(ListChangesTest, WhoeverWasSeenAtTheStartOnAnyComputerStays)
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

TEST_F(ListChangesTest, WhoeverHasRiddenInATrackEventHasStarted)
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

TEST_F(ListChangesTest, WhoWasNotedForAllRacesOrForHisHasStartedInBoth)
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

TEST_F(ListChangesTest, WhoWasNotedAtTheStartHasStartedUnderAnotherBibToo)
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

TEST_F(ListChangesTest, WhoHasAResultHasStartedThoughNobodyNotedHim)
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

TEST_F(ListChangesTest, WhatWasWonAtAPassOrSprintFollowsTheBibs)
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

TEST_F(ListChangesTest, WhereTwoHadSwappedTheirBibsThePlacesThatFollowThemAreNamed)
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

TEST_F(ListChangesTest, AListThatIsReadInOverAnotherTellsWhatHasFollowedItsRidersToOtherBibs)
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
            const ImportReport report
                = runImport(race->database().path(), format, format.read(file), {.table = "master"});
            EXPECT_EQ(report.toCheck,
                bib == 3 ? "" : text::enteredFollowedBibs.with("Coll: " + text::bibAndFormerOne.with(30, 3)));
        }
        EXPECT_EQ(placesAtClimb(*race), "30 1 4 99");
    }
}

TEST_F(ListChangesTest, WhoIsPutRightInAListThatIsReadInKeepsWhatHeHadUnderAnotherBib)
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

TEST_F(ListChangesTest, WhatIsToldOnManyBibsLeavesRoomForTheList)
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

TEST_F(ListChangesTest, WhatADeletedRiderHadIsNotThatOfTheNextWithHisBib)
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

TEST_F(ListChangesTest, ACopyOfTheListBringsItsRidersBackWithWhatTheyHadWon)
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

TEST_F(ListChangesTest, WhoGoesWithACopyOfTheListLeavesHisPlacesUntilAnotherOneHasHim)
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

TEST_F(ListChangesTest, ACopyThatComesIntoAnEmptiedListGivesEachRiderWhatHeHadUnderHisLastBib)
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

TEST_F(ListChangesTest, ACopyGivesEachRiderWhatIsHisAlsoWhenOthersWereEnteredIntoTheEmptiedList)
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

TEST_F(ListChangesTest, ACopyTakesBackWhatFollowedRidersToOtherBibsAndLeavesTheRestWhereItIs)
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

TEST_F(ListChangesTest, WhoComesBackToOneStageIsNamedWithTheOthersThatLackHim)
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

TEST_F(ListChangesTest, WhoComesBackToAMeetingIsNamedAsItsEventsNoLongerHaveHim)
{
    const RiderTable list(std::shared_ptr(race(3)));
    list.store([](platform::Transaction& t) { racedata::copiaSeguretatTaula(t, "master", racedata::manualBackup); });
    racedata::gravaEsprints(list.race()->file(racedata::sprintFileOf("Puntuacion_1")), {{racedata::Sprint{2}}, 1});
    esborraCorredors(list, {ridersOf(*list.race())[1]});
    EXPECT_EQ(recuperaCopiaSeguretat(list, racedata::manualBackup), text::bibsAreBack.with(2));
}

TEST_F(ListChangesTest, ACopyOfTheListGivesEachRaceOfAnEventThePointsOfItsSprints)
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

TEST_F(ListChangesTest, WhoRidesTwoRacesOfTheDayWinsNothingInOneByLeavingTheOther)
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

TEST_F(ListChangesTest, LapsStayWithTheirBibAndTheOperatorIsTold)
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

TEST_F(ListChangesTest, WhoGoesOverToAnotherRaceWithLapsIsNamed)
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

TEST_F(ListChangesTest, ARaceOpenToMoreCategoriesThanOneRaceHoldsIsSplitByThoseOfItsRiders)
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

TEST_F(ListChangesTest, ACategoryThatComesLateRidesOnceTheRaceIsSplitAgain)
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

TEST_F(ListChangesTest, WomenGetTheWomensCategoryOfTheirAgeWhereTheRaceHasOne)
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

TEST_F(ListChangesTest, CapturedTimesFollowTheBibs)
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

TEST_F(ListChangesTest, TimesThatAnotherComputerCapturesMeanwhileStay)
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

TEST_F(ListChangesTest, RidersWithOneNumberStayThemselvesInEveryStage)
{
    const auto race = tour(2);
    add(race->database(), {rider("Vidal", "1", "PENDENT"), rider("Roca", "2", "PENDENT")});
    leaveList(RiderTable(race), QDate::currentDate());
    platform::Database second(stage(2));
    EXPECT_EQ(shown(second), "Vidal Roca");

    platform::Transaction transaction(second);
    transaction.run("UPDATE master SET temps=cognom1");
    transaction.commit();
    posa(RiderTable(race), ridersOf(*race)[0], "dorsal", 7);
    leaveList(RiderTable(race), QDate::currentDate());
    EXPECT_EQ(shown(second, "temps||cognom1||dorsal"), "VidalVidal7 RocaRoca0");
}

}
