#include "setup/race/store_race.h"

#include "common/race/race_folder.h"
#include "common/series/series_record.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/files/record.h"
#include "printing/print_language.h"
#include "racedata/categories/admitted_categories.h"
#include "racedata/conditions.h"
#include "racedata/event_race.h"
#include "racedata/ranking/passes.h"
#include "setup/categories/category_selection.h"
#include "setup/laps/group_setup.h"
#include "setup/race/damaged_files.h"
#include "setup/race/new_race.h"
#include "setup/race/schools_event.h"
#include "setup/race/time_limit.h"
#include "setup/scales/prize_list.h"
#include "setup/scales/scale.h"
#include "setup/series/store_series.h"
#include "setup/texts.h"
#include "setup/ties/race_rules.h"
#include "setup/ties/tie_break_preset.h"
#include "setup/ties/tie_breaks.h"
#include "support/killed.h"
#include "support/office.h"

namespace setup {

using common::RaceCategory;
using common::RaceType;
using common::RegistreCursa;
using platform::joined;

class StoreRaceTest : public test::Office {
protected:
    /// A race whose settings nobody has seen yet, in a list of races or in a series.
    /// A new race gets the name of an earlier day; gives its folder.
    static QString asRidden(const common::Race& race)
    {
        const QString ridden = joined(race.folderAround(), "26-04-18 Primera");
        platform::move(race.folder(), ridden);
        return ridden;
    }
    std::unique_ptr<common::Race> newRace(const QString& list, const QString& competition, int number = 1)
    {
        const QString made = race(2)->folder();
        const QString folder = joined(list, platform::nameOf(made));
        platform::makeFolder(list);
        if (folder != made)
            platform::move(made, folder);
        platform::removeFile(joined(folder, "volta.BAK"));
        RegistreCursa record;
        record.titolCursa = "Cursa de prova";
        record.dataCursa = "19/04/26";
        record.tipusCompeticio = competition;
        record.numEtapa = number;
        platform::writeBytes(joined(folder, "volta.dat"), record.writtenInto(RegistreCursa::empty()));
        return std::make_unique<common::Race>(installation(), folder);
    }
    static void storeAll(common::Race& race, const RaceEntries& entries) { desaDadesCursa(race, entries); }
    QString tour()
    {
        const QString folder = joined(installation().folders().volta, "001 Volta");
        platform::makeFolder(folder);
        platform::copyFile(
            joined(installation().folders().plantilles, "challenges.mdb"), joined(folder, "challenges.mdb"));
        return folder;
    }
};

TEST_F(StoreRaceTest, EachValueLiesAtItsPlaceAndUnknownBytesStay)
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

TEST_F(StoreRaceTest, AnotherDateMovesTheFolderFirst)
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

TEST_F(StoreRaceTest, OnTheRoadASplitRaceStaysSplitAndGroupsOfLapsGo)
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

TEST_F(StoreRaceTest, ASchoolsEventFindsItsRacesAgainAfterAWrongCategory)
{
    const auto race = this->race(0);
    const auto store = [&](RaceCategory category, const char* course) {
        RaceEntries entries = RaceEntries::of(*race);
        entries.record.categoriaCursa = installation().word(category);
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

TEST_F(StoreRaceTest, ASchoolsEventThatBecomesATriathlonHasItsLegs)
{
    const auto race = this->race(0);
    race->changeRecord(
        [&](RegistreCursa& record) { record.categoriaCursa = installation().word(RaceCategory::escoles); });
    SchoolsEvent{{{RaceType::linea, common::CategorySet({"ALEVI"}), 3, 5, 15},
                     {RaceType::linea, common::CategorySet({"INFAN"}), 4, 5, 20}}}
        .store(*race);
    RaceEntries entries = RaceEntries::of(*race);
    entries.record.categoriaCursa = installation().word(RaceCategory::triatlo);
    entries.settle(*race);
    entries.distancies = {"1", "40", "10"};
    desaDadesCursa(*race, entries, true);
    EXPECT_EQ(RaceEntries::of(*race).distancies, entries.distancies);
}

TEST_F(StoreRaceTest, ASplitRaceOutlivesAWrongCategory)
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
                RaceEntries entries = RaceEntries::of(*race);
                entries.record.categoriaCursa = installation().word(category);
                entries.record.tipusEscenari = category == wrong ? "Circuito" : course;
                entries.settle(*race);
                EXPECT_EQ(desaDadesCursa(*race, entries, true), "");
            }
            EXPECT_EQ(race->record().numGrups, 2);
            EXPECT_TRUE(race->record().grups == split.grups);
        }
}

TEST_F(StoreRaceTest, AWrongCategoryOrTypeThatIsPutRightLeavesTheRaceAsItWas)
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
                RaceEntries wrong = RaceEntries::of(*race);
                wrong.record.categoriaCursa = installation().word(category);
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

TEST_F(StoreRaceTest, ATypeThatWasChosenBeforeSaysNothingOfASchoolsEvent)
{
    const auto race = this->race(0);
    const QString byGroups = installation().word(RaceType::contrarrellotgeGrups);
    const auto store = [&](RaceCategory category) {
        RaceEntries entries = RaceEntries::of(*race);
        entries.record.categoriaCursa = installation().word(category);
        desaDadesCursa(*race, entries);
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

TEST_F(StoreRaceTest, AStageOnTheRoadLeavesTheLapGroupsOfTheOneBeforeIt)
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

TEST_F(StoreRaceTest, WhoeverChangesTheWayOfASplitRaceIsToldOfTheSecondThatKeepsItsOwn)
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

TEST_F(StoreRaceTest, AnotherCategoryBringsItsOwnListsUnlessSomebodyHasChosenOthers)
{
    const auto race = newRace(installation().folders().cursa, "DIA");
    valorsCursaNova(*race, test::unexpected);
    const auto storeAs = [&](auto how, RaceCategory category) {
        RaceEntries entries = RaceEntries::of(*race);
        entries.record.categoriaCursa = installation().word(category);
        how(*race, entries);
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

TEST_F(StoreRaceTest, FinishersFollowTheirCategoriesWhenTheGroupsOfACircuitChange)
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

TEST_F(StoreRaceTest, LapGroupsComeBackWithTheirCategoryOrCourse)
{
    const auto race = this->race(3);
    const auto store = [&](auto how, RaceCategory category, const char* course) {
        RaceEntries entries = RaceEntries::of(*race);
        entries.record.categoriaCursa = installation().word(category);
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

TEST_F(StoreRaceTest, ANewRaceBeginsWithWhatSuchARaceHas)
{
    const auto race = newRace(installation().folders().cursa, "DIA");
    EXPECT_TRUE(esCursaNova(*race));
    valorsCursaNova(*race, test::unexpected);
    const RegistreCursa& record = race->record();
    EXPECT_EQ(record.categoriaCursa, installation().word(RaceCategory::elitesSub23));
    EXPECT_EQ(record.federacio, "TARVENCA");
    EXPECT_EQ(record.ordreGeneral, "voltes,tempstotal,centesimesTotals,arribada,IRM,dorsal;");
    EXPECT_EQ(record.grup(1).voltes, 1);

    desaDadesCursa(*race, RaceEntries::of(*race));
    EXPECT_FALSE(esCursaNova(*race));
    EXPECT_TRUE(racedata::categoriesProva(*race).contains("SUB23"));
    EXPECT_FALSE(racedata::categoriesProva(*race).contains("JUNIO"));
    EXPECT_EQ(platform::readBytes(race->file("seleccion categorias.txt")),
        platform::readBytes(joined(installation().folders().seleccions, "ELITES_SUB23.txt")));
}

TEST_F(StoreRaceTest, AStageRaceHandsItsSettingsOn)
{
    const QString tour = this->tour();
    common::changeSeriesRecord(tour, [](common::RegistreChallenge& settings) {
        settings.marcaMuntanya = "S";
        settings.nomPrimer1 = "*Local";
    });
    const auto first = newRace(tour, "VOLTES");
    valorsCursaNova(*first, test::unexpected);
    EXPECT_TRUE(racedata::zuzazivCategories(first->database(), "JUNIORS").contains("JUNIO"));
    EXPECT_EQ(first->record().clasMuntanya, "S");
    EXPECT_EQ(first->record().nomClas1, "*Local");
    EXPECT_EQ(first->record().ordreGeneral, "arribada,tempstotal,centesimesTotals,dorsal;");

    RaceEntries entries = RaceEntries::of(*first);
    entries.record.entitatOrganitzadora = "C.C. VALLVERD";
    entries.record.federacio = "VASCA";
    desaDadesCursa(*first, entries);
    EXPECT_EQ(platform::readBytes(joined(tour, "volta.dat")), platform::readBytes(first->file("volta.dat")));
    EXPECT_TRUE(platform::exists(joined(tour, "seleccion categorias.txt")));
    EXPECT_EQ(platform::readLines(joined(tour, "puntuacions especials.dat"))->size(), 10);

    asRidden(*first);
    const auto second = newRace(tour, "VOLTES", 2);
    valorsCursaNova(*second, test::unexpected);
    EXPECT_EQ(second->record().entitatOrganitzadora, "C.C. VALLVERD");
    EXPECT_EQ(second->record().federacio, "VASCA");
}

TEST_F(StoreRaceTest, CategoriesChosenForASeriesOutliveItsFirstRace)
{
    const QString series = joined(installation().folders().challenge, "001 Copa");
    const auto first = newRace(series, "CHALLENGE");
    valorsCursaNova(*first, test::unexpected);
    const QString chosen = joined(series, "seleccion categorias.txt");
    writeSelection(chosen, {{"FEMINES", common::CategorySet({"F-ELI"})}});
    desaDadesCursa(*first, RaceEntries::of(*first));
    EXPECT_EQ(readSelection(chosen)->front().title, "FEMINES");
}

TEST_F(StoreRaceTest, ALaterStageKeepsTheRulesThatItWasMadeWith)
{
    const QString tour = this->tour();
    const auto first = newRace(tour, "VOLTES");
    first->changeRecord([](RegistreCursa& record) { record.modeEquips = 5; });
    asRidden(*first);

    const auto stage = newRace(tour, "VOLTES", 3);
    TieBreaks rules = *TieBreaks::read(joined(installation().folders().desempats, "desempates puntos.dat"));
    rules.modeExequo = 1;
    rules.write(tieBreakFile(stage->folder()));
    stage->changeRecord([&](RegistreCursa& record) {
        record.modalitat = installation().word(RaceType::sprintsPerPunts);
        record.senseBonificacions = record.puntsSectorRegularitat = 1;
    });
    valorsCursaNova(*stage, test::unexpected);
    EXPECT_EQ(stage->record().senseBonificacions, 0) << "that was said of the stage before alone";
    EXPECT_EQ(stage->record().puntsSectorRegularitat, 0);
    desaDadesCursa(*stage, RaceEntries::of(*stage));
    EXPECT_EQ(stage->record().modeEquips, 5) << "a points race has no times to rank teams by";
    EXPECT_EQ(stage->record().modeExequo, 1);
    EXPECT_EQ(stage->record().ordreGeneral, "arribada,tempstotal,centesimesTotals,dorsal;") << "it is no points race";
}

TEST_F(StoreRaceTest, AStageThatIsMadeOnceTheTourHasItsRightCategoryAdmitsItsRiders)
{
    const QString tour = this->tour();
    common::changeSeriesRecord(tour, [&](common::RegistreChallenge& settings) {
        settings.tipus = "tiempo";
        settings.categoriaChallenge = installation().word(RaceCategory::juniors);
    });
    for (const auto category : {RaceCategory::elitesSub23, RaceCategory::juniors}) {
        const auto stage = newRace(tour, "VOLTES", 2);
        stage->changeRecord([&](RegistreCursa& record) { // by the settings of the first stage, or those of the tour
            record.categoriaCursa = installation().word(category);
            record.categoriesProva = "'ELITE','SUB23')";
        });
        valorsCursaNova(*stage, test::unexpected);
        desaDadesCursa(*stage, RaceEntries::of(*stage));
        EXPECT_EQ(stage->record().categoriaCursa, installation().word(RaceCategory::juniors));
        EXPECT_TRUE(stage->record().categoriesProva.contains("JUNIO")) << stage->record().categoriesProva.toStdString();
        platform::removeFolder(stage->folder());
    }
}

TEST_F(StoreRaceTest, AStageOfAnotherTypeKeepsTheRulesOfItsTour)
{
    using common::TeamRule;
    const auto rulesOf = [](const common::Race& race) { return RaceRules::read(race, test::unexpected); };
    const auto becomes = [&](common::Race& stage, RaceType type) {
        const Occasion before = Occasion::of(stage);
        stage.changeRecord([&](RegistreCursa& record) { record.modalitat = installation().word(type); });
        takeRulesOfType(stage, before);
        return rulesOf(stage).teamRule;
    };
    const QString tour = this->tour();
    const auto first = newRace(tour, "VOLTES");
    valorsCursaNova(*first, test::unexpected);
    RaceRules rules = rulesOf(*first);
    rules.teamRule = TeamRule::timesOfTwo;
    rules.passos = {true, 2};
    rules.modeExequo = 1;
    rules.store(*first);
    EXPECT_EQ(becomes(*first, RaceType::contrarrellotgeIndividual), TeamRule::timesOfTwo);
    EXPECT_EQ(becomes(*first, RaceType::sprintsPerPunts), TeamRule::placesOfThree) << "it has no times";
    EXPECT_EQ(becomes(*first, RaceType::linea), TeamRule::timesOfThree) << "nobody has chosen the places";
    EXPECT_EQ(rulesOf(*first).passos, rules.passos);
    rules.store(*first);
    desaDadesCursa(*first, RaceEntries::of(*first));
    asRidden(*first);

    const auto second = newRace(tour, "VOLTES", 2);
    platform::copyFile(tieBreakFile(tour), tieBreakFile(second->folder()));
    valorsCursaNova(*second, test::unexpected);
    EXPECT_EQ(becomes(*second, RaceType::sprintsPerPunts), TeamRule::placesOfThree);
    EXPECT_EQ(rulesOf(*second).opcioGeneral, 3);
    EXPECT_EQ(becomes(*second, RaceType::contrarrellotgeEquips), TeamRule::timesOfTwo);
    EXPECT_EQ(rulesOf(*second), rules);
    becomes(*second, RaceType::sprintsPerPunts);
    desaDadesCursa(*second, RaceEntries::of(*second));
    EXPECT_EQ(becomes(*second, RaceType::linea), TeamRule::timesOfTwo) << "as the stage before";
}

TEST_F(StoreRaceTest, ANewRaceOfASeriesHasTheRulesInForceThatItShows)
{
    const struct {
        const char* competition;
        const char* kind;
        RaceCategory category;
        const char* ordreGeneral;
        int modeEquips;
    } cases[] = {
        {"CHALLENGE", "tiempo", RaceCategory::elitesSub23, "arribada,tempstotal,centesimesTotals,dorsal;", 1},
        {"CHALLENGE", "puntos", RaceCategory::escoles, "voltes,tempstotal,centesimesTotals,arribada,IRM,dorsal;", 10},
        {"VOLTES", "tiempo", RaceCategory::juniors, "arribada,tempstotal,centesimesTotals,dorsal;", 1},
    };
    for (int number = 0; const auto& c : cases) {
        SCOPED_TRACE(number);
        const QString series = joined(installation().folders().challenge, QString("00%1 Copa").arg(++number));
        const auto race = newRace(series, c.competition);
        common::changeSeriesRecord(series, [&](common::RegistreChallenge& settings) {
            settings.tipus = c.kind;
            settings.categoriaChallenge = installation().word(c.category);
            settings.desempatPassos = "5";
            settings.normativaVoltes = settings.tipus == u"tiempo";
            settings.maxCorredorsEquip = 8;
        });
        race->changeRecord([](RegistreCursa& record) { record.senseClasEquips = 1; }); // as in other sports
        valorsCursaNova(*race, test::unexpected);
        const RegistreCursa before = race->record();
        EXPECT_EQ(before.ordreGeneral, c.ordreGeneral);
        EXPECT_EQ(before.modeEquips, c.modeEquips);
        EXPECT_EQ(before.codiPassos, "12");
        EXPECT_TRUE(before.ordreMuntanya.contains("ultimpasmunt"));
        EXPECT_EQ(before.senseClasEquips, 0);

        RaceRules::read(*race, test::unexpected).store(*race);
        EXPECT_TRUE(race->record() == before);
        EXPECT_EQ(common::readSeriesRecord(series).maxCorredorsEquip, 8);
    }
}

TEST_F(StoreRaceTest, AChallengeGoesOnRankingItsTeamsByGroups)
{
    const QString series = joined(installation().folders().challenge, "001 Copa");
    const auto first = newRace(series, "CHALLENGE");
    valorsCursaNova(*first, test::unexpected);
    RaceRules rules = RaceRules::read(*first, test::unexpected);
    rules.teamRule = common::TeamRule::groupsByPoints;
    rules.grups.segona = TeamGroups::Classification();
    rules.penalitzacio = true;
    rules.store(*first);
    asRidden(*first);

    const auto second = newRace(series, "CHALLENGE", 2);
    valorsCursaNova(*second, test::unexpected);
    RaceRules::read(*second, test::unexpected).store(*second);
    EXPECT_EQ(common::TeamRule(second->record().modeEquips), rules.teamRule);
    EXPECT_EQ(second->record().penalitzacioEquips, 1);
    EXPECT_EQ(common::readSeriesRecord(series).nombreClasEquips, 2);
}

TEST_F(StoreRaceTest, ANewRaceOfAChallengeRanksItsTeamsLikeTheRaceBefore)
{
    using enum common::TeamRule;
    const struct {
        RaceType typeBefore;
        common::TeamRule before, next;
    } cases[] = {
        {RaceType::linea, timesOfTwo, timesOfTwo},
        {RaceType::contrarrellotgeIndividual, placesOfThreeOrTwo, placesOfThreeOrTwo},
        {RaceType::sprintsPerPunts, placesOfThree, timesOfThree}, // which has no times to offer
    };
    for (int number = 0; const auto& c : cases) {
        SCOPED_TRACE(number);
        const QString series = joined(installation().folders().challenge, QString("00%1 Copa").arg(++number));
        const auto first = newRace(series, "CHALLENGE");
        valorsCursaNova(*first, test::unexpected);
        first->changeRecord([&](RegistreCursa& record) { record.modalitat = installation().word(c.typeBefore); });
        RaceRules rules = RaceRules::read(*first, test::unexpected);
        rules.teamRule = c.before;
        rules.store(*first);
        asRidden(*first);

        const auto second = newRace(series, "CHALLENGE", 2);
        valorsCursaNova(*second, test::unexpected);
        EXPECT_EQ(RaceRules::read(*second, test::unexpected).teamRule, c.next);
        EXPECT_EQ(common::TeamRule(second->record().modeEquips), c.next);
    }
}

TEST_F(StoreRaceTest, SchoolsRankTheirTeamsInTheirOwnWayAndOthersDoNot)
{
    const auto race = newRace(installation().folders().cursa, "DIA");
    valorsCursaNova(*race, test::unexpected);
    const auto store = [&](auto how, RaceCategory category) {
        RaceEntries entries = RaceEntries::of(*race);
        entries.record.categoriaCursa = installation().word(category);
        how(*race, entries);
        return race->record().modeEquips;
    };
    EXPECT_EQ(store(storeAll, RaceCategory::escoles), 10);
    EXPECT_EQ(store(storeAll, RaceCategory::juniors), 1);

    // Who only looks into other settings meanwhile keeps the rule that was chosen.
    RaceRules rules = RaceRules::read(*race, test::unexpected);
    rules.teamRule = common::TeamRule::placesOfThreeOrTwo;
    rules.store(*race);
    store(desaTipus, RaceCategory::escoles);
    EXPECT_EQ(store(storeAll, RaceCategory::juniors), 5);

    // So does who stores them, or the race, as one of schools by mistake.
    store(desaTipus, RaceCategory::escoles);
    RaceRules::read(*race, test::unexpected).store(*race);
    EXPECT_EQ(store(storeAll, RaceCategory::juniors), 5);
    EXPECT_EQ(store(storeAll, RaceCategory::escoles), 10);
    EXPECT_EQ(store(storeAll, RaceCategory::juniors), 5);
}

TEST_F(StoreRaceTest, ATeamRuleOutlivesACategoryThatDoesNotHaveIt)
{
    const auto race = newRace(installation().folders().cursa, "DIA");
    valorsCursaNova(*race, test::unexpected);
    const auto store = [&](RaceCategory category) {
        RaceEntries entries = RaceEntries::of(*race);
        entries.record.categoriaCursa = installation().word(category);
        desaDadesCursa(*race, entries);
        return common::TeamRule(race->record().modeEquips);
    };
    const auto chosen = [&] { return RaceRules::read(*race, test::unexpected); };
    store(RaceCategory::cicloCross);
    RaceRules rules = chosen();
    rules.teamRule = common::TeamRule::schoolsCup;
    rules.store(*race);
    EXPECT_EQ(store(RaceCategory::juniors), common::TeamRule::timesOfThree);

    // What is stored there beside it holds.
    rules = chosen();
    rules.passos.llocs = 2;
    rules.store(*race);
    EXPECT_EQ(store(RaceCategory::descens), common::TeamRule::timesOfThree);
    EXPECT_EQ(store(RaceCategory::cicloCross), common::TeamRule::schoolsCup);
    EXPECT_EQ(chosen().passos.llocs, 2);

    // Another team rule is no slip.
    store(RaceCategory::juniors);
    rules = chosen();
    rules.teamRule = common::TeamRule::placesOfTwo;
    rules.store(*race);
    EXPECT_EQ(store(RaceCategory::cicloCross), common::TeamRule::placesOfTwo);
}

TEST_F(StoreRaceTest, TeamsAreRankedAsIsUsualForTheTypeThatTheCategoryBrings)
{
    using enum common::TeamRule;
    const auto race = newRace(installation().folders().cursa, "DIA");
    valorsCursaNova(*race, test::unexpected);
    const auto store = [&](RaceCategory category) {
        RaceEntries entries = RaceEntries::of(*race);
        entries.record.categoriaCursa = installation().word(category);
        desaDadesCursa(*race, entries);
        EXPECT_EQ(RaceRules::read(*race, test::unexpected).teamRule, common::TeamRule(race->record().modeEquips));
        return common::TeamRule(race->record().modeEquips);
    };
    const auto chooseType = [&](RaceType type) { // as the window does
        RaceEntries entries = RaceEntries::of(*race);
        entries.record.modalitat = installation().word(type);
        const Occasion before = Occasion::of(*race);
        desaTipus(*race, entries);
        takeRulesOfType(*race, before);
    };
    for (const auto& [type, usual] :
        {std::pair(RaceType::sprintsPerPunts, placesOfThree), {RaceType::eliminacio, placesOfThreeOrTwo}}) {
        chooseType(type);
        for (const RaceCategory other : {RaceCategory::duatlo, RaceCategory::descens, RaceCategory::kidsCup}) {
            EXPECT_EQ(store(other), timesOfThree);
            EXPECT_EQ(store(RaceCategory::elitesSub23), usual);
        }
        EXPECT_EQ(store(RaceCategory::escoles), schoolsCup);
        EXPECT_EQ(store(RaceCategory::elitesSub23), usual);
    }

    chooseType(RaceType::sprintsPerPunts);
    RaceRules rules = RaceRules::read(*race, test::unexpected);
    rules.teamRule = placesOfTwo;
    rules.store(*race);
    EXPECT_EQ(store(RaceCategory::duatlo), placesOfTwo);
}

TEST_F(StoreRaceTest, NobodyIsTooLateOnceTheRaceHasNoTimeLimit)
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

TEST_F(StoreRaceTest, TypedTimeLimitsOutliveACategoryWithoutAny)
{
    const auto race = this->race(0);
    for (const double percent : {3, 0}) {
        TimeLimits typed = TimeLimits::of(*race);
        typed.set(0, percent);
        typed.set(2, 5);
        typed.store(*race);
        for (const auto category : {RaceCategory::cicloCross, RaceCategory::escoles, RaceCategory::elitesSub23}) {
            RaceEntries entries = RaceEntries::of(*race);
            entries.record.categoriaCursa = installation().word(category);
            entries.settle(*race);
            desaDadesCursa(*race, entries);
        }
        EXPECT_EQ(TimeLimits::of(*race).ofRace(1), percent);
        EXPECT_EQ(TimeLimits::of(*race).ofRace(2), 5);
    }
}

TEST_F(StoreRaceTest, ATypedTimeLimitOutlivesATypeThatUsuallyHasTheSame)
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

TEST_F(StoreRaceTest, ARaceOfAnEventKeepsItsOwnTimeLimitAndIsNamedWhenThatOfTheEventChanges)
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

TEST_F(StoreRaceTest, DistancesOutliveATypeWithoutAnyAndAreNotShownMeanwhile)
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

TEST_F(StoreRaceTest, ATypedDistanceIsStoredWithTheRestOnly)
{
    const auto race = this->race(0);
    race->changeRecord([](RegistreCursa& record) { record.grup(1).km = 0; });
    desaDadesCursa(*race, RaceEntries::of(*race));
    RaceEntries entries = RaceEntries::of(*race);
    entries.distancies[2] = "77";
    desaTipus(*race, entries);
    EXPECT_EQ(RaceEntries::of(*race).distancies[2], "");
}

TEST_F(StoreRaceTest, OnlyATeamTimeTrialKeepsItsRepeatedBibs)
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

TEST_F(StoreRaceTest, TheTeamsOfARaceFollowItsSeriesToTheSchools)
{
    const auto race = newRace(joined(installation().folders().challenge, "001 Copa"), "CHALLENGE");
    valorsCursaNova(*race, test::unexpected);
    desaDadesCursa(*race, RaceEntries::of(*race));
    ASSERT_EQ(race->record().modeEquips, 1);

    SeriesEntries entries = SeriesEntries::of({}, *race);
    entries.category = installation().word(RaceCategory::escoles);
    gravar(*race, entries);
    EXPECT_EQ(race->record().modeEquips, 10);
}

TEST_F(StoreRaceTest, AWrongCategoryOfItsSeriesLeavesTheTypeOfARace)
{
    const auto race = newRace(joined(installation().folders().challenge, "001 Copa"), "CHALLENGE");
    valorsCursaNova(*race, test::unexpected);
    desaDadesCursa(*race, RaceEntries::of(*race));
    const RegistreCursa before = race->record();
    for (const RaceCategory category : {RaceCategory::descens, RaceCategory::elitesSub23}) {
        SeriesEntries entries = SeriesEntries::of({}, *race);
        entries.category = installation().word(category);
        gravar(*race, entries);
        const bool isRight = category == RaceCategory::elitesSub23;
        EXPECT_EQ(race->record().modalitat == before.modalitat, isRight);
    }
    EXPECT_EQ(race->record().tipusEscenari, before.tipusEscenari);
}

TEST_F(StoreRaceTest, ASplitRaceKeepsItsWaysThroughAWrongCategoryOfItsSeries)
{
    const auto race = newRace(joined(installation().folders().challenge, "001 Copa"), "CHALLENGE");
    valorsCursaNova(*race, test::unexpected);
    desaDadesCursa(*race, RaceEntries::of(*race));
    race->changeRecord([&](RegistreCursa& record) {
        test::splitInTwo(record, "'ELITE')", "'SUB23')");
        record.grup(1).km = 120;
        record.grup(2).km = 60;
    });
    const RegistreCursa before = race->record();
    for (const RaceCategory category : {RaceCategory::triatlo, RaceCategory::elitesSub23}) {
        SeriesEntries entries = SeriesEntries::of({}, *race);
        entries.category = installation().word(category);
        gravar(*race, entries);
        desaDadesCursa(*race, RaceEntries::of(*race), true);
    }
    EXPECT_TRUE(race->record().grups == before.grups);
}

TEST_F(StoreRaceTest, ARaceThatIsNewInASeriesOfSchoolsHasATypeOnceThatWasAMistake)
{
    const auto race = newRace(joined(installation().folders().challenge, "001 Copa"), "CHALLENGE");
    for (const RaceCategory category : {RaceCategory::escoles, RaceCategory::elitesSub23}) {
        SeriesEntries entries = SeriesEntries::of({}, *race);
        entries.category = installation().word(category);
        gravar(*race, entries);
        if (category == RaceCategory::escoles)
            valorsCursaNova(*race, test::unexpected);
        desaDadesCursa(*race, RaceEntries::of(*race));
    }
    EXPECT_EQ(race->record().modalitat, installation().word(RaceType::linea));
}

TEST_F(StoreRaceTest, RidersAreRankedAsTheCategoryAsks)
{
    const auto race = this->race(0);
    const auto store = [&](auto how, RaceCategory category, std::optional<RaceType> type = {}) {
        RaceEntries entries = RaceEntries::of(*race);
        entries.record.categoriaCursa = installation().word(category);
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

TEST_F(StoreRaceTest, AllRacesOfASeriesFollowItsRuleOfTheLastKilometres)
{
    const QString series = joined(installation().folders().challenge, "001 Copa");
    const QString ridden = asRidden(*newRace(series, "CHALLENGE"));
    const auto race = newRace(series, "CHALLENGE", 2);
    common::Race other(installation(), ridden);
    const auto store = [&](bool byTime, bool rule, RaceCategory category) {
        SeriesEntries entries = SeriesEntries::of(common::readSeriesRecord(series), *race);
        entries.chooseKind(byTime);
        entries.lastKilometresRule = rule;
        entries.category = installation().word(category);
        return gravar(*race, entries);
    };
    store(true, false, RaceCategory::elitesSub23);
    for (common::Race* const one : {race.get(), &other})
        valorsCursaNova(*one, test::unexpected);
    const struct {
        bool byTime, rule;
        RaceCategory category;
        const char *order, *ofOther;
    } cases[] = {{true, true, RaceCategory::elitesSub23, "arribada,", "arribada,"},
        {true, false, RaceCategory::elitesSub23, "voltes,", "voltes,"},
        {true, true, RaceCategory::atletisme, "arribada,", "arribada,"},
        {false, true, RaceCategory::atletisme, "tempstotal,", "voltes,"},
        {true, true, RaceCategory::elitesSub23, "arribada,", "arribada,"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(QString("%1 %2 %3").arg(c.byTime).arg(c.rule).arg(int(c.category)).toStdString());
        EXPECT_EQ(store(c.byTime, c.rule, c.category), QString());
        for (const auto& [folder, order] : {std::pair(race->folder(), c.order), {ridden, c.ofOther}}) {
            const QString stored = common::recordIn(folder)->ordreGeneral;
            EXPECT_TRUE(stored.startsWith(order)) << stored.toStdString();
            EXPECT_EQ(TieBreaks::read(tieBreakFile(folder))->ordreGeneral, stored);
        }
    }

    platform::writeBytes(joined(ridden, "volta.dat"), "damaged");
    const QString said = store(true, false, RaceCategory::elitesSub23);
    EXPECT_TRUE(said.contains(platform::nameOf(ridden))) << said.toStdString();
    EXPECT_TRUE(race->record().ordreGeneral.startsWith("voltes,")) << "the others follow";
}

TEST_F(StoreRaceTest, TheOtherRacesOfASeriesFollowItsCategoryUnlessTheyAreForOtherRiders)
{
    const QString series = joined(installation().folders().challenge, "001 Copa");
    const QString ridden = asRidden(*newRace(series, "CHALLENGE"));
    const auto race = newRace(series, "CHALLENGE", 2);
    common::Race other(installation(), ridden);
    for (common::Race* const one : {race.get(), &other}) {
        valorsCursaNova(*one, test::unexpected);
        desaDadesCursa(*one, RaceEntries::of(*one));
    }
    const auto ofOther = [&](const QString& riders, RaceCategory chosen) {
        other.store(common::Change::riders, [&](platform::Transaction& transaction) {
            racedata::posaCamp(transaction, "master", "categoria", riders);
        });
        SeriesEntries entries = SeriesEntries::of(common::readSeriesRecord(series), *race);
        entries.category = installation().word(chosen);
        EXPECT_EQ(gravar(*race, entries), QString());
        EXPECT_EQ(race->record().categoriaCursa, entries.category);
        const RegistreCursa record = *common::recordIn(ridden);
        EXPECT_EQ(common::CategorySet::parse(record.categoriesProva),
            racedata::zuzazivCategories(other.database(), record.categoriaCursa));
        return installation().raceCategory(record.categoriaCursa);
    };
    EXPECT_EQ(ofOther("JUNIO", RaceCategory::juniors), RaceCategory::juniors);
    EXPECT_EQ(ofOther("JUNIO", RaceCategory::cadets), RaceCategory::juniors);
    EXPECT_EQ(ofOther("JUNIO", RaceCategory::juniors), RaceCategory::juniors);
    EXPECT_EQ(ofOther("ELITE", RaceCategory::elitesSub23), RaceCategory::elitesSub23);
}

TEST_F(StoreRaceTest, AStageThatDidNotFollowAWrongCategoryOfItsTourGetsTheRightOne)
{
    const QString tour = this->tour(), ridden = asRidden(*newRace(tour, "VOLTES"));
    const auto stage = newRace(tour, "VOLTES", 2);
    common::Race other(installation(), ridden);
    for (common::Race* const one : {stage.get(), &other}) {
        valorsCursaNova(*one, test::unexpected);
        desaDadesCursa(*one, RaceEntries::of(*one));
    }
    other.store(common::Change::riders,
        [](platform::Transaction& transaction) { racedata::posaCamp(transaction, "master", "categoria", "ELITE"); });
    const auto categoryAfter = [&](RaceCategory chosen) {
        SeriesEntries entries = SeriesEntries::of(common::readSeriesRecord(tour), *stage);
        entries.category = installation().word(chosen);
        gravar(*stage, entries);
        return installation().raceCategory(common::recordIn(ridden)->categoriaCursa);
    };
    EXPECT_EQ(categoryAfter(RaceCategory::juniors), RaceCategory::elitesSub23);
    EXPECT_EQ(categoryAfter(RaceCategory::opens), RaceCategory::opens);
}

TEST_F(StoreRaceTest, ASeriesThatTurnsOutToBeOfSchoolsListsTheirCategories)
{
    for (const bool isLaterOneChosen : {false, true}) {
        const QString series = joined(installation().folders().challenge, isLaterOneChosen ? "002 Copa" : "001 Copa");
        const QString folder = joined(series, "26-04-18 Primera");
        platform::move(newRace(series, "CHALLENGE")->folder(), folder);
        common::Race first(installation(), folder);
        const auto later = newRace(series, "CHALLENGE", 2);
        marcaCursaNova(later->folder());
        const auto storeSeries = [&](common::Race& race, RaceCategory category) {
            SeriesEntries entries = SeriesEntries::of(common::readSeriesRecord(series), race);
            entries.category = installation().word(category);
            gravar(race, entries);
        };
        storeSeries(first, RaceCategory::elitesSub23);
        valorsCursaNova(first, test::unexpected);
        desaDadesCursa(first, RaceEntries::of(first));
        storeSeries(isLaterOneChosen ? *later : first, RaceCategory::escoles);
        const auto listed = readSelection(joined(series, "seleccion categorias.txt"));
        ASSERT_TRUE(listed && !listed->empty());
        EXPECT_EQ(
            listed, readSelection(SelectionFiles::ofRace(first, installation().word(RaceCategory::escoles)).preset));
    }
}

TEST_F(StoreRaceTest, MarkedRidersKeepTheirPrizesWhateverTheirClassificationIsCalled)
{
    const QString series = joined(installation().folders().challenge, "001 Copa");
    const auto race = newRace(series, "CHALLENGE");
    valorsCursaNova(*race, test::unexpected);
    const QString former = "local";
    race->changeRecord([&](RegistreCursa& record) { record.nomClas1 = u'*' + former; });
    common::changeSeriesRecord(
        series, [&](common::RegistreChallenge& settings) { settings.nomPrimer2 = u'*' + former; });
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
    entries.jerseys[SeriesEntries::ofMarked2].isOn = true;
    entries.jerseys[SeriesEntries::ofMarked2].name = "Locals";
    gravar(*race, entries);
    expectPrizes(series, "Locals");
}

TEST_F(StoreRaceTest, PrizesOfMarkedRidersCountAsLongAsTheirClassificationIsHeld)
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

TEST_F(StoreRaceTest, OnlyThePrologueHasNoTeams)
{
    const QString tour = this->tour();
    const auto first = newRace(tour, "VOLTES");
    valorsCursaNova(*first, test::unexpected);
    desaProleg(*first, true);
    const QString folder = joined(tour, "26-04-18 Proleg");
    platform::move(first->folder(), folder);

    const auto second = newRace(tour, "VOLTES", 2);
    second->changeRecord([](RegistreCursa& record) { record.prolog = record.senseClasEquips = 1; }); // of the first
    valorsCursaNova(*second, test::unexpected);
    EXPECT_EQ(second->record().senseClasEquips, 0);
    common::Race prologue(installation(), folder);
    RaceRules::read(prologue, test::unexpected).store(prologue);
    EXPECT_EQ(prologue.record().senseClasEquips, 1);
    EXPECT_EQ(common::readSeriesRecord(tour).senseClasEquips, 0);

    // Nor does it bring teams to a stage race without them.
    RaceRules rules = RaceRules::read(*second, test::unexpected);
    rules.clasEquips = false;
    rules.store(*second);
    desaProleg(*second, true);
    valorsCursaNova(*second, test::unexpected);
    EXPECT_EQ(second->record().prolog, 0);
    EXPECT_EQ(second->record().senseClasEquips, 1);
}

TEST_F(StoreRaceTest, AStageWithoutTeamsLeavesThemToTheNextOnes)
{
    const QString tour = this->tour();
    const auto first = newRace(tour, "VOLTES");
    valorsCursaNova(*first, test::unexpected);
    RaceRules rules = RaceRules::read(*first, test::unexpected);
    rules.nomesMarcats = true;
    rules.store(*first);
    platform::move(first->folder(), joined(tour, "26-04-17 Primera"));

    const auto second = newRace(tour, "VOLTES", 2);
    valorsCursaNova(*second, test::unexpected);
    rules.clasEquips = false;
    rules.store(*second);
    EXPECT_EQ(second->record().senseClasEquips, 1);
    platform::move(second->folder(), joined(tour, "26-04-18 Segona"));

    const auto third = newRace(tour, "VOLTES", 3);
    valorsCursaNova(*third, test::unexpected);
    EXPECT_EQ(third->record().senseClasEquips, 0);
    EXPECT_EQ(third->record().puntuenMarcats, 1);
}

TEST_F(StoreRaceTest, ADamagedFileIsNamedAndGivesWayToTheDefaults)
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

TEST_F(StoreRaceTest, AStageMadeBeforeItsDayIsKnownGetsTheNumberOfItsDay)
{
    const QString tour = this->tour();
    const auto first = newRace(tour, "VOLTES");
    valorsCursaNova(*first, test::unexpected);
    first->changeRecord([](RegistreCursa& record) { record.puntsMuntanyaFC = "0020907"; });
    RaceEntries entries = RaceEntries::of(*first);
    entries.data = "01/06/27";
    desaDadesCursa(*first, entries);

    const auto second = newRace(tour, "VOLTES");
    valorsCursaNova(*second, test::unexpected);
    EXPECT_EQ(second->record().puntsMuntanyaFC, "0020907");
    entries = RaceEntries::of(*second);
    entries.data = "02/06/27";
    desaDadesCursa(*second, entries);
    EXPECT_EQ(first->record().numEtapa, 1);
    EXPECT_EQ(second->record().numEtapa, 2);
}

TEST_F(StoreRaceTest, ATrackMeetingIsForMoreCategoriesThanItsRecordHolds)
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

TEST_F(StoreRaceTest, AnIncompletePresetLeavesTheRulesInForce)
{
    const auto race = this->race(0);
    const QString rules = race->record().ordreGeneral;
    const QString preset = joined(installation().folders().desempats, "desempates tiempo.dat");
    platform::writeLines(preset, {" 0 ", "voltes;"});
    EXPECT_THROW(desempats(*race, preset), platform::Failure);
    platform::removeFile(preset);
    EXPECT_THROW(desempats(*race, preset), platform::Failure);
    EXPECT_EQ(race->record().ordreGeneral, rules);
    EXPECT_FALSE(platform::exists(race->file("desempates.dat")));
}

}
