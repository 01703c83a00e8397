#include "common/series/series_record.h"
#include "platform/failure.h"
#include "platform/files/record.h"
#include "printing/print_language.h"
#include "racedata/categories/admitted_categories.h"
#include "racedata/event_race.h"
#include "racedata/ranking/passes.h"
#include "setup/categories/category_selection.h"
#include "setup/laps/group_setup.h"
#include "setup/race/active_master.h"
#include "setup/race/damaged_files.h"
#include "setup/race/new_race.h"
#include "setup/race/schools_event.h"
#include "setup/race/store_race_fixture.h"
#include "setup/race/time_limit.h"
#include "setup/scales/prize_list.h"
#include "setup/scales/scale.h"
#include "setup/series/series_prizes.h"
#include "setup/series/store_series.h"
#include "setup/texts.h"
#include "setup/ties/tie_breaks.h"
#include "support/killed.h"

namespace setup {

TEST_F(StoreRace, EachValueLiesAtItsPlaceAndUnknownBytesStay)
{
    const auto race = this->race(0);
    QByteArray before = *platform::readBytes(race->file("volta.dat"));
    before.replace(1870, 5, "other");
    platform::writeBytes(race->file("volta.dat"), before);

    RaceEntries entries = RaceEntries::of(*race);
    entries.record.entitatOrganitzadora = "C.C. VALLVERD";
    entries.record.tipusEscenari = "Circuito";
    entries.record.llocCelebracio = "MAÑÀ";
    entries.record.modeImpresioEquip = 2;
    entries.distancies = {"12", "2,5", "30"};
    desaDadesCursa(*race, entries);

    const QByteArray bytes = *platform::readBytes(race->file("volta.dat"));
    EXPECT_EQ(bytes.size(), 10615);
    EXPECT_EQ(bytes.mid(0, 10), "Circuito  ");
    EXPECT_EQ(bytes.mid(22, 25), "C.C. VALLVERD            ");
    EXPECT_EQ(bytes.mid(134, 8), "19/04/26");
    EXPECT_EQ(bytes.mid(150, 6), "MA\xD1\xC0  ");
    EXPECT_EQ(platform::record::decimal(QByteArrayView(bytes).sliced(2511, 4)), 30);
    EXPECT_EQ(platform::record::decimal(QByteArrayView(bytes).sliced(2535, 4)), 12);
    EXPECT_EQ(platform::record::decimal(QByteArrayView(bytes).sliced(2559, 4)), 2.5);
    EXPECT_EQ(platform::record::whole(QByteArrayView(bytes).sliced(8931, 2)), 2);
    EXPECT_EQ(bytes.mid(10613, 2), "XC");
    EXPECT_EQ(bytes.mid(1870, 5), "other");
    EXPECT_EQ(platform::readBytes(race->file("volta.BAK")), bytes);
}

TEST_F(StoreRace, AnotherDateMovesTheFolderFirst)
{
    const auto race = this->race(3);
    const QString list = platform::folderOf(race->folder());
    RaceEntries entries = RaceEntries::of(*race);
    entries.data = "1/5/2026";
    entries.record.llocCelebracio = "VALLVERD";
    const QString live = joined(installation().folders().programa, "cursaWEB.txt");
    platform::writeLines(live, {race->folder()});
    desaDadesCursa(*race, entries);
    EXPECT_EQ(race->folder(), joined(list, "26-05-01 Cursa de prova"));
    EXPECT_EQ(platform::linesIn(live), QStringList(race->folder()));
    EXPECT_EQ(platform::folderNames(list), QStringList{"26-05-01 Cursa de prova"});
    EXPECT_EQ(race->record().dataCursa, "01/05/26");
    EXPECT_EQ(ridersOf(*race).size(), 3u);

    platform::makeFolder(joined(list, "26-05-02 Cursa de prova"));
    entries.data = "02/05/26";
    entries.record.llocCelebracio = "MONTCLAR";
    EXPECT_FALSE(faultOfDate(*race, QDate(2026, 5, 2)).isEmpty());
    EXPECT_THROW(desaDadesCursa(*race, entries), platform::Failure);
    EXPECT_EQ(race->folder(), joined(list, "26-05-01 Cursa de prova"));
    EXPECT_EQ(race->record().dataCursa, "01/05/26");
    EXPECT_EQ(race->record().llocCelebracio, "VALLVERD");
    EXPECT_EQ(ridersOf(*race).size(), 3u);

    entries.data = "03/05/26";
    {
        const test::FullDisk full(0);
        EXPECT_THROW(desaDadesCursa(*race, entries), platform::Failure);
    }
    EXPECT_EQ(race->folder(), joined(list, "26-05-01 Cursa de prova")) << "the date in its record";
}

TEST_F(StoreRace, OnTheRoadASplitRaceStaysSplitAndGroupsOfLapsGo)
{
    const auto race = this->race(0);
    const QString laps = joined(race->folder(), "seleccion Categorias BTT.txt");
    const struct {
        const char* name;
        int races;
        bool withLaps;
        int groupsLeft;
    } cases[]
        = {{"split in two", 0, false, 2}, {"groups of laps", 0, true, 0}, {"races of a schools meeting", 2, false, 0}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        race->changeRecord([&](RegistreCursa& record) {
            record.numGrups = 2;
            record.particioProves = c.races;
            record.premisPerDos = "S";
        });
        if (c.withLaps)
            platform::writeLines(laps, {"laps"});
        desaDadesCursa(*race, RaceEntries::of(*race));
        EXPECT_EQ(race->record().numGrups, c.groupsLeft);
        EXPECT_EQ(race->record().halvesPrizes(), c.groupsLeft == 2);
        EXPECT_EQ(race->record().particioProves, 0);
        EXPECT_FALSE(platform::exists(laps));
    }
}

TEST_F(StoreRace, ASchoolsEventFindsItsRacesAgainAfterAWrongCategory)
{
    const auto race = this->race(0);
    const auto store = [&](RaceCategory category, const char* course) {
        RaceEntries entries = entriesAs(category, *race);
        entries.record.tipusEscenari = course;
        entries.settle(*race);
        desaDadesCursa(*race, entries, true);
    };
    store(RaceCategory::escoles, "Circuito");
    const SchoolsEvent event{{{RaceType::gynkama, common::CategorySet({"PRINC"}), 2, 0.5, 1},
        {RaceType::linea, common::CategorySet({"ALEVI"}), 5, 1, 5}, {RaceType::none, common::CategorySet({"INFAN"})}}};
    event.store(*race);
    for (const char* course : {"Carretera", "Circuito"}) {
        store(RaceCategory::juniors, course);
        EXPECT_EQ(racedata::racesToClassify(*race).size(), 1u);
        EXPECT_EQ(race->record().grup(1).categories, "") << "a later division would propose them";
        EXPECT_EQ(race->record().grup(2), common::Grup());
        store(RaceCategory::escoles, course);
        EXPECT_EQ(SchoolsEvent::read(*race), event) << course;
        EXPECT_EQ(racedata::racesToClassify(*race).size(), 3u);
    }
}

TEST_F(StoreRace, ASchoolsEventThatBecomesATriathlonHasItsLegs)
{
    const auto race = this->race(0);
    race->changeRecord(
        [&](RegistreCursa& record) { record.categoriaCursa = installation().word(RaceCategory::escoles); });
    SchoolsEvent{{{RaceType::linea, common::CategorySet({"ALEVI"}), 3, 5, 15},
                     {RaceType::linea, common::CategorySet({"INFAN"}), 4, 5, 20}}}
        .store(*race);
    RaceEntries entries = entriesAs(RaceCategory::triatlo, *race);
    entries.settle(*race);
    entries.distancies = {"1", "40", "10"};
    desaDadesCursa(*race, entries, true);
    EXPECT_EQ(RaceEntries::of(*race).distancies, entries.distancies);
}

TEST_F(StoreRace, ASplitRaceOutlivesAWrongCategory)
{
    for (const char* course : {"Carretera", "Circuito"})
        for (const RaceCategory wrong : {RaceCategory::mountainBike, RaceCategory::escoles}) {
            SCOPED_TRACE(QString("%1 %2").arg(course).arg(int(wrong)).toStdString());
            const auto race = this->race(0);
            race->changeRecord([&](RegistreCursa& record) {
                test::splitInTwo(record, "'ELITE')", "'SUB23')");
                record.tipusEscenari = course;
                record.grup(1).km = 142.5;
                record.grup(2).km = 120;
                record.grup(1).voltes = record.grup(2).voltes = 1;
            });
            const RegistreCursa split = race->record();
            for (const RaceCategory category : {wrong, RaceCategory::elitesSub23}) {
                RaceEntries entries = entriesAs(category, *race);
                entries.record.tipusEscenari = category == wrong ? "Circuito" : course;
                entries.settle(*race);
                EXPECT_EQ(desaDadesCursa(*race, entries, true), "");
            }
            EXPECT_EQ(race->record().numGrups, 2);
            EXPECT_TRUE(race->record().grups == split.grups);
        }
}

TEST_F(StoreRace, AWrongCategoryOrTypeThatIsPutRightLeavesTheRaceAsItWas)
{
    const auto race = this->race(0);
    const struct {
        RaceType type;
        const char* course;
        int passes, sharedBibs;
        common::Grup way;
    } races[] = {{RaceType::linea, "Carretera", 2, 0, {.km = 142.5, .voltes = 3}},
        {RaceType::contrarrellotgeEquips, "Circuito", 0, 1, {.km = 25, .voltes = 10, .kmVolta = 2.5}}};
    const std::pair<RaceCategory, RaceType> mistakes[]
        = {{RaceCategory::descens, RaceType::linea}, {RaceCategory::escoles, RaceType::linea},
            {RaceCategory::duatlo, RaceType::linea}, {RaceCategory::elitesSub23, RaceType::eliminacio}};
    for (const auto& r : races) {
        race->changeRecord([&](RegistreCursa& record) {
            record.modalitat = installation().word(r.type);
            record.tipusEscenari = r.course;
            record.passosIntermedis = r.passes;
            record.dorsalsRepetits = r.sharedBibs;
            record.grup(1) = r.way;
        });
        desaDadesCursa(*race, RaceEntries::of(*race));
        const RegistreCursa before = race->record();
        for (const auto& [category, type] : mistakes)
            for (const bool isConfirmed : {true, false}) {
                SCOPED_TRACE(QString("%1 %2 %3").arg(r.course).arg(int(category)).arg(int(type)).toStdString());
                RaceEntries wrong = entriesAs(category, *race);
                if (type != RaceType::linea)
                    wrong.record.modalitat = installation().word(type);
                if (isConfirmed)
                    desaDadesCursa(*race, wrong);
                else // a window beside was opened
                    desaTipus(*race, wrong);
                if (category == RaceCategory::escoles) // as the finish entry does
                    race->changeRecord(
                        [&](RegistreCursa& record) { racedata::posaTipusCursa(record, installation(), 1); });

                RaceEntries right = RaceEntries::of(*race);
                right.record.categoriaCursa = before.categoriaCursa;
                if (type != RaceType::linea)
                    right.record.modalitat = before.modalitat;
                storeAll(*race, right);
                const RegistreCursa& now = race->record();
                EXPECT_EQ(now.modalitat, before.modalitat);
                EXPECT_EQ(now.tipusEscenari, before.tipusEscenari);
                EXPECT_EQ(now.passosIntermedis, before.passosIntermedis);
                EXPECT_EQ(now.dorsalsRepetits, before.dorsalsRepetits);
                EXPECT_TRUE(now.grups == before.grups);
            }
    }
}

TEST_F(StoreRace, ATypeThatWasChosenBeforeSaysNothingOfASchoolsEvent)
{
    const auto race = this->race(0);
    const QString byGroups = installation().word(RaceType::contrarrellotgeGrups);
    const auto store = [&](RaceCategory category) {
        desaDadesCursa(*race, entriesAs(category, *race));
        return race->record().modalitat;
    };
    race->changeRecord([&](RegistreCursa& record) { record.modalitat = byGroups; });
    for (const RaceCategory category : {RaceCategory::escoles, RaceCategory::kidsCup}) {
        EXPECT_EQ(store(category), installation().word(RaceType::linea));
        EXPECT_EQ(store(RaceCategory::elitesSub23), byGroups);
    }

    // Older versions have stored it there, too.
    store(RaceCategory::escoles);
    race->changeRecord([&](RegistreCursa& record) {
        test::splitInTwo(record, "'ALEVI')", "'PRINC')");
        record.modalitat = byGroups;
    });
    EXPECT_EQ(racedata::EventRace::of(*race, 1).categories, common::CategorySet({"ALEVI"}));
}

TEST_F(StoreRace, AStageOnTheRoadLeavesTheLapGroupsOfTheOneBeforeIt)
{
    const auto stage = newRace(tour(), "VOLTES", 2);
    stage->changeRecord([&](RegistreCursa& record) {
        test::splitInTwo(record, "'ELITE')", "'SUB23')");
        record.categoriaCursa = installation().word(RaceCategory::mountainBike);
        record.grup(1).km = record.grup(2).km = 20;
    });
    RaceEntries entries = RaceEntries::of(*stage);
    entries.record.tipusEscenari = "Carretera";
    entries.distancies = {"", "", "60"};
    EXPECT_EQ(desaDadesCursa(*stage, entries, true), "");
    EXPECT_EQ(stage->record().numGrups, 0);
    EXPECT_EQ(stage->record().grup(1).km, 60);
}

TEST_F(StoreRace, WhoeverChangesTheWayOfASplitRaceIsToldOfTheSecondThatKeepsItsOwn)
{
    const auto race = this->race(0);
    const struct {
        const char* course;
        std::array<QString, 3> typed; ///< laps, kilometres of a lap, total
        const char* told;
        RaceType type = RaceType::linea;
    } cases[] = {
        {"Carretera", {"", "", "80"}, ""}, {"Carretera", {"", "", "82,5"}, "80 Kms"}, {"Carretera", {"", "", "80"}, ""},
        {"Circuito", {"10", "8", "80"}, "80 Kms, 1 voltes"}, {"Circuito", {"10", "8", "80"}, ""},
        {"Circuito", {"8", "10", "80"}, "80 Kms, 1 voltes"},
        {"Circuito", {"", "", ""}, "", RaceType::eliminacio}, // has none
    };
    race->changeRecord([](RegistreCursa& record) {
        test::splitInTwo(record, "'ELITE')", "'SUB23')");
        for (const int number : {1, 2}) {
            record.grup(number).km = 80;
            record.grup(number).voltes = 1;
        }
    });
    for (int number = 0; const auto& c : cases) {
        SCOPED_TRACE(++number);
        RaceEntries entries = RaceEntries::of(*race);
        entries.record.tipusEscenari = c.course;
        entries.record.modalitat = installation().word(c.type);
        entries.distancies = c.typed;
        EXPECT_EQ(desaDadesCursa(*race, entries), *c.told ? text::secondRaceKeepsItsWay.with(c.told) : QString());
        EXPECT_EQ(race->record().grup(2).km, 80);
    }
}

TEST_F(StoreRace, AnotherCategoryBringsItsOwnListsUnlessSomebodyHasChosenOthers)
{
    const auto race = newRace(installation().folders().cursa, "DIA");
    valorsCursaNova(*race, test::unexpected);
    const auto storeAs = [&](auto how, RaceCategory category) {
        how(*race, entriesAs(category, *race));
        return categorySelection(*race);
    };
    const auto usual = [&](const char* category) {
        return *readSelection(joined(installation().folders().seleccions, QString(category) + ".txt"));
    };
    EXPECT_EQ(storeAs(storeAll, RaceCategory::juniors), usual("JUNIORS"));
    EXPECT_EQ(storeAs(desaTipus, RaceCategory::cadets), usual("CADETES")) << "the window of the choice shows it next";
    valorsCursaNova(*race, test::unexpected); // its settings were left, and are opened again
    EXPECT_EQ(storeAs(storeAll, RaceCategory::elitesSub23), usual("ELITES_SUB23"));
    EXPECT_EQ(storeAs(storeAll, RaceCategory::tandems), CategorySelection()) << "for which none are kept";
    EXPECT_EQ(storeAs(storeAll, RaceCategory::juniors), usual("JUNIORS"));

    for (const CategorySelection& chosen :
        {CategorySelection{{"FEMINES", common::CategorySet({"F-JUN"})}}, CategorySelection()}) {
        writeSelection(race->file("seleccion categorias.txt"), chosen);
        for (const auto category : {RaceCategory::cadets, RaceCategory::tandems, RaceCategory::juniors})
            EXPECT_EQ(storeAs(storeAll, category), chosen);
    }
}

TEST_F(StoreRace, FinishersFollowTheirCategoriesWhenTheGroupsOfACircuitChange)
{
    const auto race = this->race(3);
    const auto ridesIn = [&](std::vector<std::vector<racedata::GroupCategory>> groups) {
        racedata::LapSetup setup;
        for (const auto& categories : groups)
            setup.groups.push_back({5, 20, 0, categories});
        storeOwnSetup(*race, setup, false);
    };
    const auto arrivals = [&] {
        return race->database().read(
            "SELECT arribada FROM master ORDER BY id", {}, [](const platform::Row& row) { return row.number(0); });
    };
    ridesIn({{{"ELITE"}}, {{"SUB23"}}, {{"SUB21"}}});
    race->store(common::Change::riders, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET arribada=1,retirat='',temps='01:0'||(5-id)||':00'");
    });
    ridesIn({{{"ELITE"}, {"SUB21"}}, {{"SUB23", 2}}});
    EXPECT_EQ(arrivals(), (std::vector{2, 1, 1}));
    EXPECT_EQ(ridersOf(*race)[1].difTemps, "0:02:00");

    RaceEntries entries = RaceEntries::of(*race);
    entries.record.tipusEscenari = "Carretera";
    entries.settle(*race);
    desaDadesCursa(*race, entries);
    EXPECT_EQ(arrivals(), (std::vector{3, 2, 1})) << "one race from start to finish";
    EXPECT_EQ(ridersOf(*race)[1].difTemps, "0:00:00") << "nor do groups start apart";
}

TEST_F(StoreRace, LapGroupsComeBackWithTheirCategoryOrCourse)
{
    const auto race = this->race(3);
    const auto store = [&](auto how, RaceCategory category, const char* course) {
        RaceEntries entries = entriesAs(category, *race);
        entries.settle(*race);
        entries.record.tipusEscenari = course;
        entries.settle(*race);
        how(*race, entries);
    };
    const auto storeDivided
        = [](common::Race& event, const RaceEntries& entries) { desaDadesCursa(event, entries, true); };
    store(storeDivided, RaceCategory::mountainBike, "Circuito");
    racedata::LapSetup setup;
    setup.races = 2;
    setup.start = racedata::StartType::byGroups;
    setup.groups = {{4, 20, 0, {{"ELITE"}, {"SUB23"}}, 1}, {3, 15, 2, {{"SUB21", 2}}, 2}};
    storeOwnSetup(*race, setup, false);
    race->store(common::Change::riders, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET arribada=CASE categoria WHEN 'SUB21' THEN 1 ELSE id END,retirat='',"
                        "temps='01:0'||id||':00'");
    });
    const auto riders = [&] {
        return race->database().read(
            "SELECT nom||temps||nVoltes||ncursa||difTemps FROM master ORDER BY ncursa,arribada", {},
            [](const platform::Row& row) { return row.text(0); });
    };
    const auto ridersBefore = riders();
    const RegistreCursa before = race->record();

    for (const RaceCategory category :
        {RaceCategory::mastersCs, RaceCategory::escoles, RaceCategory::triatlo, RaceCategory::mountainBike})
        for (const char* course : {"Circuito", "Carretera"}) {
            SCOPED_TRACE(QString("%1 %2").arg(course).arg(int(category)).toStdString());
            store(storeDivided, category, course);
            store(desaTipus, RaceCategory::mountainBike, "Circuito"); // as the window of its groups opens
            EXPECT_EQ(racedata::readLapSetup(racedata::ownLapSetup(*race)), setup);
            store(storeDivided, RaceCategory::mountainBike, "Circuito");
            EXPECT_EQ(race->record().numGrups, 2);
            EXPECT_EQ(race->record().particioProves, 2);
            EXPECT_TRUE(race->record().grups == before.grups);
            EXPECT_EQ(riders(), ridersBefore);
        }

    store(storeDivided, RaceCategory::mastersCs, "Carretera");
    race->store(common::Change::riders, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET difTemps='0:05:00' WHERE categoria='SUB21'");
    });
    const auto ridersOnRoad = riders();
    store(desaTipus, RaceCategory::mountainBike, "Circuito"); // by mistake
    EXPECT_EQ(riders(), ridersOnRoad) << "the groups wait on, as their starts are not those that riders have now";
    store(storeDivided, RaceCategory::mastersCs, "Carretera");
    EXPECT_EQ(riders(), ridersOnRoad);
}

TEST_F(StoreRace, NobodyIsTooLateOnceTheRaceHasNoTimeLimit)
{
    const auto race = this->race(3);
    race->store(common::Change::finishes,
        [](platform::Transaction& transaction) { transaction.run("UPDATE master SET retirat=substr('FR',dorsal,1)"); });
    const auto statusesAs = [&](RaceType type) {
        RaceEntries entries = RaceEntries::of(*race);
        entries.record.modalitat = installation().word(type);
        desaDadesCursa(*race, entries);
        return race->database().read(
            "SELECT retirat FROM master ORDER BY dorsal", {}, [](const platform::Row& row) { return row.text(0); });
    };
    using Statuses = std::vector<QString>;
    EXPECT_EQ(statusesAs(RaceType::linea), (Statuses{"F", "R", ""}));
    EXPECT_EQ(statusesAs(RaceType::sprintsPerPunts), (Statuses{"", "R", ""}));
}

TEST_F(StoreRace, TypedTimeLimitsOutliveACategoryWithoutAny)
{
    const auto race = this->race(0);
    for (const double percent : {3, 0}) {
        TimeLimits typed = TimeLimits::of(*race);
        typed.set(0, percent);
        typed.set(2, 5);
        typed.store(*race);
        for (const auto category : {RaceCategory::cicloCross, RaceCategory::escoles, RaceCategory::elitesSub23}) {
            RaceEntries entries = entriesAs(category, *race);
            entries.settle(*race);
            desaDadesCursa(*race, entries);
        }
        EXPECT_EQ(TimeLimits::of(*race).ofRace(1), percent);
        EXPECT_EQ(TimeLimits::of(*race).ofRace(2), 5);
    }
}

TEST_F(StoreRace, ATypedTimeLimitOutlivesATypeThatUsuallyHasTheSame)
{
    const auto race = this->race(0);
    const auto limitAs = [&](RaceType type, const char* typed = nullptr) {
        RaceEntries entries = RaceEntries::of(*race);
        if (typed)
            entries.foraControl = typed;
        entries.settle(*race);
        entries.record.modalitat = installation().word(type);
        desaDadesCursa(*race, entries);
        return llegeixForaControl(*race);
    };
    const RaceType line = RaceType::linea, timeTrial = RaceType::contrarrellotgeIndividual;
    EXPECT_EQ(limitAs(line, "33"), 33);
    EXPECT_EQ(limitAs(timeTrial), 33);
    EXPECT_EQ(limitAs(line), 33);
    EXPECT_EQ(limitAs(line, "10"), 10);
    EXPECT_EQ(limitAs(timeTrial), 33) << "the usual one";
    EXPECT_EQ(limitAs(line, "10"), 10) << "typed in a time trial";
    EXPECT_EQ(limitAs(timeTrial), 10);
}

TEST_F(StoreRace, ARaceOfAnEventKeepsItsOwnTimeLimitAndIsNamedWhenThatOfTheEventChanges)
{
    const auto race = this->race(0);
    race->changeRecord([](RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    TimeLimits limits = TimeLimits::of(*race);
    limits.set(2, 4);
    limits.store(*race);
    for (const auto& [typed, told] : {std::pair("10", ""), {"12", "Cursa 2 (4 %)"}, {"10", "Cursa 2 (4 %)"}}) {
        RaceEntries entries = RaceEntries::of(*race);
        entries.foraControl = typed;
        EXPECT_EQ(desaDadesCursa(*race, entries), *told ? text::racesKeepTheirTimeLimit.with(told) : QString());
        EXPECT_EQ(TimeLimits::of(*race).ofRace(1), QString(typed).toDouble());
        EXPECT_EQ(TimeLimits::of(*race).ofRace(2), 4);
    }

    // Nobody has typed that of the event, which its type brings.
    for (const auto& [type, usual] : {std::pair(RaceType::contrarrellotgeIndividual, 33), {RaceType::linea, 10}}) {
        RaceEntries entries = RaceEntries::of(*race);
        entries.record.modalitat = installation().word(type);
        entries.settle(*race);
        EXPECT_EQ(desaDadesCursa(*race, entries), text::racesKeepTheirTimeLimit.with("Cursa 2 (4 %)"));
        EXPECT_EQ(TimeLimits::of(*race).ofRace(1), usual);
        EXPECT_EQ(TimeLimits::of(*race).ofRace(2), 4);
    }
}

TEST_F(StoreRace, DistancesOutliveATypeWithoutAnyAndAreNotShownMeanwhile)
{
    const auto race = this->race(0);
    const auto storeAs = [&](RaceType type, std::optional<std::array<QString, 3>> typed = {}) {
        RaceEntries entries = RaceEntries::of(*race);
        entries.distancies = typed.value_or(entries.distancies);
        entries.record.modalitat = installation().word(type);
        desaTipus(*race, entries); // as the window does at once
        desaDadesCursa(*race, entries);
        const common::Grup& way = race->record().grup(1);
        return std::array{way.voltes, way.kmVolta, way.km};
    };
    race->changeRecord([](RegistreCursa& record) { record.tipusEscenari = "Circuito"; });
    for (const auto& [typed, way] : {std::pair(std::array<QString, 3>{"10", "2,5", "25"}, std::array{10.0, 2.5, 25.0}),
             {{"1", "", ""}, {1.0, 0.0, 0.0}}}) {
        EXPECT_EQ(storeAs(RaceType::linea, typed), way);
        EXPECT_EQ(storeAs(RaceType::eliminacio), (std::array{1.0, 0.0, 0.0}));
        EXPECT_EQ(storeAs(RaceType::eliminacio), (std::array{1.0, 0.0, 0.0}));
        EXPECT_EQ(storeAs(RaceType::linea), way);
    }
}

TEST_F(StoreRace, ATypedDistanceIsStoredWithTheRestOnly)
{
    const auto race = this->race(0);
    race->changeRecord([](RegistreCursa& record) { record.grup(1).km = 0; });
    desaDadesCursa(*race, RaceEntries::of(*race));
    RaceEntries entries = RaceEntries::of(*race);
    entries.distancies[2] = "77";
    desaTipus(*race, entries);
    EXPECT_EQ(RaceEntries::of(*race).distancies[2], "");
}

TEST_F(StoreRace, OnlyATeamTimeTrialKeepsItsRepeatedBibs)
{
    const auto race = this->race(0);
    for (const RaceType type : {RaceType::contrarrellotgeEquips, RaceType::linea}) {
        race->changeRecord([](RegistreCursa& record) { record.dorsalsRepetits = 1; });
        RaceEntries entries = RaceEntries::of(*race);
        entries.record.modalitat = installation().word(type);
        desaDadesCursa(*race, entries);
        EXPECT_EQ(race->record().dorsalsRepetits, type == RaceType::contrarrellotgeEquips);
    }
}

TEST_F(StoreRace, RidersAreRankedAsTheCategoryAsks)
{
    const auto race = this->race(0);
    const auto store = [&](auto how, RaceCategory category, std::optional<RaceType> type = {}) {
        RaceEntries entries = entriesAs(category, *race);
        if (type)
            entries.record.modalitat = installation().word(*type);
        const Occasion before = Occasion::of(*race);
        how(*race, entries);
        if (type) // as the window does
            takeRulesOfType(*race, before);
        EXPECT_EQ(TieBreaks::read(tieBreakFile(race->folder()))->ordreGeneral, race->record().ordreGeneral);
        return race->record().ordreGeneral;
    };
    const QString byLaps = store(storeAll, RaceCategory::elitesSub23, RaceType::linea);
    EXPECT_TRUE(byLaps.startsWith("voltes,tempstotal,")) << byLaps.toStdString();

    // The type was chosen while the category was a wrong one.
    EXPECT_TRUE(store(desaTipus, RaceCategory::atletisme, RaceType::linea).startsWith("tempstotal,"));
    EXPECT_EQ(store(desaTipus, RaceCategory::elitesSub23), byLaps);

    // Nobody sees the type of a duathlon.
    const QString lastWins = store(storeAll, RaceCategory::elitesSub23, RaceType::eliminacio);
    EXPECT_EQ(store(storeAll, RaceCategory::duatlo), byLaps);
    EXPECT_EQ(race->record().modalitat, installation().word(RaceType::linea));
    EXPECT_EQ(store(storeAll, RaceCategory::elitesSub23), lastWins);
    EXPECT_EQ(race->record().modalitat, installation().word(RaceType::eliminacio));
}

TEST_F(StoreRace, MarkedRidersKeepTheirPrizesWhateverTheirClassificationIsCalled)
{
    const QString series = joined(installation().folders().challenge, "001 Copa");
    const auto race = newRace(series, "CHALLENGE");
    valorsCursaNova(*race, test::unexpected);
    const QString former = "local";
    race->changeRecord([&](RegistreCursa& record) { record.nomClas1 = u'*' + former; });
    common::changeSeriesRecord(series, [&](common::RegistreChallenge& settings) {
        settings.tipus = "puntos";
        settings.marcaPrimer2 = "S";
        settings.nomPrimer2 = u'*' + former;
    });
    Scale scale;
    scale.places = {30, 20};
    for (const QString& folder : {race->folder(), series}) {
        PrizeList{{{former, {}}}}.write(folder);
        scale.write(PrizeTable{former, {}}.scaleFile(folder), Scale::Layout::prizes);
    }
    const auto expectPrizes = [&](const QString& folder, const QString& name) {
        EXPECT_EQ(totalOf(folder, {name, {}}), 50) << name.toStdString();
        EXPECT_EQ(calculaTotalPremis(folder), 50) << "no other table has them too";
    };

    const auto rename = [&](const QString& name, const auto& store) {
        RaceEntries entries = RaceEntries::of(*race);
        entries.record.nomClas1 = u'*' + name;
        store(*race, entries);
        expectPrizes(race->folder(), name);
    };
    rename("Local", storeAll); // the same file
    rename("Locals", storeAll);
    rename("Comarcals", desaTipus);

    RaceEntries ahead = RaceEntries::of(*race);
    ahead.record.nomClas1 = "*Feminas";
    ahead.record.nomClas2 = "*Comarcals";
    storeAll(*race, ahead);
    expectPrizes(race->folder(), "Comarcals");

    SeriesEntries entries = SeriesEntries::of(common::readSeriesRecord(series), *race);
    SeriesEntries::Jersey& marked = entries.jerseys[SeriesEntries::ofMarked2];
    marked.name = "Locals";
    gravar(*race, entries);
    expectPrizes(series, "Locals");
    marked.isOn = false;
    gravar(*race, entries);
    expectPrizes(series, text::primerClassificat2);
    marked = {.isOn = true, .name = "Joves"};
    platform::setLanguage(platform::Language::spanish); // the other edition finds them, too
    gravar(*race, entries);
    platform::setLanguage(platform::Language::catalan);
    expectPrizes(series, "Joves");
    const auto tables = [&](const QString& name) {
        auto all = PrizeList::read(series)->taules;
        std::erase_if(all, [&](const PrizeTable& table) { return table.nom != name; });
        return all;
    };
    EXPECT_TRUE(tables(text::primerClassificat2).empty());

    entries.category = installation().word(RaceCategory::juniors);
    gravar(*race, entries);
    EXPECT_FALSE(tables("Feminas").front().categories.isEmpty());
    marked.name = "Feminas";
    gravar(*race, entries);
    expectPrizes(series, "Feminas");
    EXPECT_EQ(tables("Feminas"), std::vector({PrizeTable{"Feminas", {}}})) << "its categories would be paid too";
}

TEST_F(StoreRace, PrizesOfMarkedRidersCountAsLongAsTheirClassificationIsHeld)
{
    const auto race = this->race(0);
    Scale scale;
    scale.places = {60, 40};
    for (const QString& name : {QString("General Individual"), QString("Locals")})
        scale.write(PrizeTable{name, {}}.scaleFile(race->folder()), Scale::Layout::prizes);
    for (const auto& [stored, total] : {std::pair("*Locals", 200), {"", 100}, {"*Locals", 200}}) {
        RaceEntries entries = RaceEntries::of(*race);
        entries.record.nomClas1 = stored;
        desaDadesCursa(*race, entries);
        refreshPrizeList(*race);
        EXPECT_EQ(calculaTotalPremis(race->folder()), total);
    }
}

TEST_F(StoreRace, ARaceOfASeriesFindsItsMasterAgainWhenItsSettingsWereStoredElsewhere)
{
    const auto race = this->race(0);
    desaMaster(*race, "Master_Challenge");
    storeAll(*race, RaceEntries::of(*race));
    race->changeRecord([](RegistreCursa& record) { record.setCompetition(common::Competition::challenge); });
    EXPECT_EQ(RaceEntries::of(*race).master, "Master_Challenge");

    RaceEntries entries = RaceEntries::of(*race);
    entries.master = "Master_Principal";
    storeAll(*race, entries);
    EXPECT_EQ(RaceEntries::of(*race).master, "Master_Principal");
}

TEST_F(StoreRace, ADamagedFileIsNamedAndGivesWayToTheDefaults)
{
    const auto race = newRace(installation().folders().cursa, "DIA");
    valorsCursaNova(*race, test::unexpected);
    race->changeRecord([](RegistreCursa& record) {
        record.clasMetesVolants = "S";
        record.metesVolants = "01Pont";
    });
    desaDadesCursa(*race, RaceEntries::of(*race));
    desaForaControl(*race, 25);
    const QString pass = race->file("MV1 -  Pont.pas");
    racedata::PassOrder{"Pont", {{"12", 3}, {"7", 2}}}.write(pass);
    const RegistreCursa whole = race->record();
    const CategorySelection selection = categorySelection(*race);
    const auto lastTitles = [&] { return printing::carregaIdiomaImpresio(*race); };
    const common::PrintTitles titles = lastTitles();
    ASSERT_EQ(damagedFiles(*race) + damagedTieBreaks(*race), QStringList());

    const std::pair<QString, std::function<bool()>> cases[] = {
        {race->file("ForaControl.dat"), [&] { return llegeixForaControl(*race) == 10; }},
        {race->file("seleccion categorias.txt"), [&] { return categorySelection(*race) == selection; }},
        {pass, [&] { return !racedata::PassOrder::read(pass); }},
        {joined(printing::directoriIdioma(*race), "impresion General cursa.txt"),
            [&] { return lastTitles() == titles; }},
        {race->file("desempates.dat"),
            [&] {
                desaDadesCursa(*race, RaceEntries::of(*race));
                return race->record() == whole;
            }},
    };
    for (const auto& [path, hasDefaults] : cases) {
        const QByteArray bytes = *platform::readBytes(path);
        for (const qsizetype kept : {qsizetype(0), bytes.size() * 2 / 5}) {
            SCOPED_TRACE(path.toStdString() + ' ' + std::to_string(kept));
            platform::writeBytes(path, bytes.left(kept));
            const QStringList said = damagedFiles(*race) + damagedTieBreaks(*race);
            ASSERT_EQ(said.size(), 1);
            EXPECT_TRUE(said[0].contains(platform::nameOf(path)));
            EXPECT_TRUE(hasDefaults());
        }
        platform::writeBytes(path, bytes);
    }
    writeSelection(race->file("seleccion categorias.txt"), {});
    EXPECT_TRUE(categorySelection(*race).empty() && damagedFiles(*race).isEmpty()) << "choosing none is no damage";
}

TEST_F(StoreRace, ATrackMeetingIsForMoreCategoriesThanItsRecordHolds)
{
    // As after a click on the tab of track challenges: of a challenge, with no series around it.
    const auto race = newRace(installation().folders().pista, "CHALLENGE");
    valorsCursaNova(*race, test::unexpected);
    EXPECT_TRUE(race->isTrackMeeting());
    race->store(common::Change::settings, [](platform::Transaction& t) { t.run("UPDATE categorias SET PISTA='*'"); });
    desaDadesCursa(*race, RaceEntries::of(*race));

    const common::CategorySet all = racedata::zuzazivCategories(race->database(), "PISTA");
    ASSERT_GT(all.codes().size(), 40);
    EXPECT_TRUE(race->record().categoriesProva.endsWith("')"));
    EXPECT_EQ(racedata::EventRace::of(*race, 0).categories, all);
}

}
