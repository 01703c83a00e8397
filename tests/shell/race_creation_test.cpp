#include "shell/race_creation.h"

#include "common/series/series_record.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/laps/lap_setup.h"
#include "setup/categories/category_selection.h"
#include "setup/laps/group_setup.h"
#include "setup/race/new_race.h"
#include "setup/race/store_race.h"
#include "setup/series/store_series.h"
#include "shell/race_folders.h"
#include "support/killed.h"
#include "support/office.h"

namespace shell {

using platform::joined;

class CreationTest : public test::Office {
protected:
    Place place(List list) const { return Place::of(installation(), list); }
    common::RegistreCursa recordIn(const QString& folder) const
    {
        return common::Race(installation(), folder).record();
    }

    const QDate day{2026, 1, 5};
};

TEST_F(CreationTest, ARaceIsNamedByItsDayAndTitleOrRefusedWithAReason)
{
    const Place races = place(List::curses);
    const struct {
        QString title;
        const char* folder; ///< nothing when it is refused
    } cases[] = {
        {"Trofeu", "26-01-05 Trofeu"},
        {"  Copa d'Hivern à l'Empordà ", "26-01-05 Copa d'Hivern à l'Empordà"},
        {"CON", "26-01-05 CON"},
        {"trofeu", nullptr}, // is there already
        {"../x", nullptr},
        {"..", nullptr},
        {"a/b", nullptr},
        {"a\\b", nullptr},
        {"C:x", nullptr},
        {"Тур", nullptr},
        {"   ", nullptr},
        {QString(200, u'x'), nullptr},
    };
    QStringList made;
    for (const auto& c : cases) {
        SCOPED_TRACE(c.title.toStdString());
        if (c.folder) {
            EXPECT_EQ(createRace(installation(), races, c.title, day), joined(races.folder, c.folder));
            made.append(c.folder);
        } else {
            try {
                createRace(installation(), races, c.title, day);
                ADD_FAILURE() << "accepted";
            } catch (const platform::Failure& failure) {
                EXPECT_FALSE(failure.message().isEmpty());
            }
        }
        made.sort(Qt::CaseInsensitive);
        EXPECT_EQ(platform::folderNames(races.folder), made);
    }
}

TEST_F(CreationTest, TheRecordSaysWhatRaceItIs)
{
    const struct {
        Place place;
        const char* word;
        const char* list;
        int withoutTeams;
    } cases[] = {
        {place(List::curses), "DIA", "Pruebas", 0},
        {place(List::pista), "DIA", "Pista", 1},
        {{List::pista, installation().folders().pista, false, true}, "CHALLENGE", "Pista", 1},
        {place(List::challenges).inside("001 Copa"), "CHALLENGE", "Challenges", 0},
        {place(List::voltes).inside("001 Volta"), "VOLTES", "Vueltas", 0},
    };
    int dayOfMonth = 0;
    for (const auto& c : cases) {
        SCOPED_TRACE(c.list);
        const auto record
            = recordIn(createRace(installation(), c.place, "Gran Premi, d'estiu", QDate(2026, 7, ++dayOfMonth)));
        EXPECT_EQ(record.titolCursa, "Gran Premi, d'estiu");
        EXPECT_EQ(record.dataCursa, QString("0%1/07/26").arg(dayOfMonth));
        EXPECT_EQ(record.tipusCompeticio, c.word);
        EXPECT_EQ(record.nomCarpetaLlista, c.list);
        EXPECT_EQ(record.senseClasEquips, c.withoutTeams);
        EXPECT_EQ(record.tipusLlicencies, "F");
    }
    EXPECT_TRUE(platform::exists(joined(installation().folders().pista, "Prova de pista.pts")));
}

TEST_F(CreationTest, ALaterStageTakesOverRulesAndRiders)
{
    const QString volta = createSeries(installation(), place(List::voltes), "Volta d'Osona");
    const Place stages = place(List::voltes).inside(platform::nameOf(volta));
    const QString first = createRace(installation(), stages, "Pròleg", day);
    EXPECT_FALSE(platform::exists(joined(first, "desempates.dat")));

    platform::writeLines(joined(volta, "desempates.dat"), {"regles"});
    common::RegistreCursa kept;
    kept.categoriaCursa = "JUNIORS";
    kept.grup(1).km = 80;
    kept.grup(1).tempsGuanyador = "03:00:03";
    kept.classificats = kept.inscrits = 22;
    kept.passosMuntanya = "01Coll";
    kept.tipusEscenari = "Carretera"; // split in two races
    kept.numGrups = 2;
    kept.premisPerDos = "S";
    kept.grup(2).categories = "JUNIORS";
    platform::writeBytes(joined(volta, "volta.dat"), kept.writtenInto(common::RegistreCursa::empty()));
    {
        platform::Database riders(joined(volta, "challenges.mdb"));
        platform::Transaction transaction(riders);
        transaction.run(
            "INSERT INTO master (dorsal, cognom1, retirat, tempsTotal, DNI) VALUES (1,'Vidal','','10:00:00','11'), "
            "(2,'Roca','R','','22')");
        transaction.commit();
    }

    common::Race(installation(), first).store({}, [](platform::Transaction& transaction) {
        transaction.run("INSERT INTO master (dorsal, cognom1, DNI, nTransponder) VALUES (7,'Vidal','11','X7')");
    });

    common::Race second(installation(), createRace(installation(), stages, "Reina", day.addDays(1)));
    EXPECT_EQ(second.record().categoriaCursa, "JUNIORS");
    EXPECT_EQ(second.record().grup(1).km, 0);
    EXPECT_EQ(second.record().grup(1).tempsGuanyador, "") << "nobody has ridden it";
    EXPECT_EQ(second.record().inscrits, 0);
    EXPECT_EQ(second.record().passosMuntanya, "");
    EXPECT_EQ(second.record().numGrups, 0);
    EXPECT_EQ(second.record().premisPerDos, "");
    EXPECT_EQ(second.record().grup(2).categories, "");
    EXPECT_EQ(second.record().numEtapa, 2);
    EXPECT_EQ(platform::readLines(second.file("desempates.dat")), QStringList("regles"));
    const auto riders = ridersOf(second);
    ASSERT_EQ(riders.size(), 2u);
    EXPECT_EQ(riders[0].retirat, racedata::Status::notArrived);
    EXPECT_EQ(riders[0].tempsTotal, "");
    EXPECT_EQ(riders[0].dorsal, 7);
    EXPECT_EQ(riders[0].nTransponder, "X7");
    EXPECT_EQ(riders[1].retirat, racedata::Status::withdrawn);
}

TEST_F(CreationTest, ANewStageListsTheCategoriesOfTheOneBeforeItAsTheyAreByThen)
{
    using common::RaceCategory;
    const Place stages
        = place(List::voltes).inside(platform::nameOf(createSeries(installation(), place(List::voltes), "Volta")));
    const auto create = [&](int number) {
        return std::make_unique<common::Race>(
            installation(), createRace(installation(), stages, "Etapa", day.addDays(number)));
    };
    const auto storedWith = [](common::Race& stage) {
        setup::valorsCursaNova(stage, test::unexpected);
        setup::desaDadesCursa(stage, setup::RaceEntries::of(stage));
        return setup::categorySelection(stage);
    };
    const auto first = create(1);
    const auto storeTour = [&](RaceCategory category) {
        auto entries = setup::SeriesEntries::of(common::readSeriesRecord(stages.folder), *first);
        entries.category = installation().word(category);
        setup::gravar(*first, entries);
    };
    storeTour(RaceCategory::elitesSub23);
    const setup::CategorySelection usual = storedWith(*first);
    storeTour(RaceCategory::juniors); // by mistake
    const auto second = create(2);
    storeTour(RaceCategory::elitesSub23);
    EXPECT_EQ(storedWith(*second), usual);

    const auto selection = [](const char* category) {
        return setup::CategorySelection{{category, common::CategorySet({category})}};
    };
    const QString file = "seleccion categorias.txt";
    setup::writeSelection(joined(stages.folder, file), selection("SUB23")); // for its jersey
    setup::writeSelection(second->file(file), selection("ELITE"));
    const auto third = create(3);
    EXPECT_EQ(storedWith(*third), selection("ELITE"));

    const auto fourth = create(4);
    setup::valorsCursaNova(*fourth, test::unexpected);
    setup::writeSelection(fourth->file(file), selection("SUB21")); // and its settings were left
    EXPECT_EQ(storedWith(*fourth), selection("SUB21"));
}

TEST_F(CreationTest, AStageIsRiddenByWhoeverHasNotLeftBeforeIt)
{
    const Place stages
        = place(List::voltes).inside(platform::nameOf(createSeries(installation(), place(List::voltes), "Volta")));
    for (const int number : {0, 2})
        createRace(installation(), stages, "Etapa", day.addDays(number));
    {
        platform::Database series(joined(stages.folder, "challenges.mdb"));
        platform::Transaction riders(series);
        riders.run("INSERT INTO master (dorsal, cognom1, retirat, etapaRet, DNI) VALUES (1,'Vidal','R',1,'11'),"
                   " (2,'Roca','R',2,'22'), (3,'Font','R',3,'33')");
        riders.commit();
    }
    const auto withdrawn = [&](int dayOfStage) {
        const common::Race stage(installation(), createRace(installation(), stages, "Nova", day.addDays(dayOfStage)));
        QStringList riders;
        stage.database().each("SELECT dorsal, etapaRet FROM master WHERE retirat='R' ORDER BY dorsal", {},
            [&](const platform::Row& row) { riders.append(row.text(0) + " in " + row.text(1)); });
        return riders.join(", ");
    };
    EXPECT_EQ(withdrawn(3), "1 in 1, 2 in 2, 3 in 2") << "a stage has gone since the general was made";
    EXPECT_EQ(withdrawn(1), "1 in 1");
}

TEST_F(CreationTest, AStageOnLapsHasTheGroupsOfTheOneBeforeUntilItIsRiddenFromStartToFinish)
{
    const Place stages
        = place(List::voltes).inside(platform::nameOf(createSeries(installation(), place(List::voltes), "Volta")));
    racedata::LapSetup groups;
    groups.groups = {{4, 20, 0, {{"ELITE"}}}, {3, 15, 0, {{"CADET"}}}};
    const auto settle = [](common::Race& stage, const QString& scenery) {
        setup::valorsCursaNova(stage, test::unexpected);
        setup::RaceEntries entries = setup::RaceEntries::of(stage);
        entries.record.tipusEscenari = scenery;
        setup::desaDadesCursa(stage, entries);
    };
    const auto laps = [](const common::Race& stage) {
        QStringList shown;
        stage.database().each("SELECT categoria, ncursa, nVoltes FROM master ORDER BY dorsal", {},
            [&](const platform::Row& row) { shown.append(row.text(0) + ' ' + row.text(1) + ' ' + row.text(2)); });
        return shown.join(", ");
    };
    {
        common::Race first(installation(), createRace(installation(), stages, "Primera", day));
        settle(first, "Circuito");
        first.store({}, [](platform::Transaction& transaction) {
            transaction.run("INSERT INTO master (dorsal, cognom1, DNI, categoria) VALUES (1,'Vidal','11','ELITE'), "
                            "(2,'Roca','22','CADET')");
        });
        setup::storeOwnSetup(first, groups, false);
        platform::Database series(joined(stages.folder, "challenges.mdb"));
        platform::Transaction riders(series);
        riders.run("INSERT INTO master (dorsal, cognom1, DNI, categoria) VALUES (1,'Vidal','11','ELITE'), "
                   "(2,'Roca','22','CADET')");
        riders.commit();
    }
    common::Race second(installation(), createRace(installation(), stages, "Segona", day.addDays(1)));
    settle(second, "Circuito");
    EXPECT_EQ(laps(second), "ELITE 1 4, CADET 2 3");
    for (racedata::LapGroup& group : groups.groups)
        group.km = 0;
    EXPECT_EQ(racedata::readLapSetup(racedata::ownLapSetup(second)), groups);

    common::Race third(installation(), createRace(installation(), stages, "Tercera", day.addDays(2)));
    settle(third, "Carretera");
    EXPECT_FALSE(racedata::readLapSetup(racedata::ownLapSetup(third)));
}

TEST_F(CreationTest, AStageIsPrintedInTheLanguageOfTheOneBefore)
{
    const Place stages
        = place(List::voltes).inside(platform::nameOf(createSeries(installation(), place(List::voltes), "Volta")));
    QStringList languages;
    for (const int number : {0, 1}) {
        common::Race stage(installation(), createRace(installation(), stages, "Etapa", day.addDays(number)));
        setup::valorsCursaNova(stage, test::unexpected);
        languages.append(stage.record().idiomaImpresio);
        setup::RaceEntries entries = setup::RaceEntries::of(stage);
        entries.record.idiomaImpresio = "frances";
        setup::desaDadesCursa(stage, entries);
    }
    EXPECT_EQ(languages, QStringList({"catala", "frances"}));
}

TEST_F(CreationTest, ASeriesGetsTheNextNumberAndEmptySettings)
{
    const Place challenges = place(List::challenges);
    createSeries(installation(), challenges, "Social");
    const QString folder = createSeries(installation(), challenges, "Copa d'Hivern");
    EXPECT_EQ(platform::nameOf(folder), "002 Copa d´Hivern");
    const auto bytes = platform::readBytes(joined(folder, "Datos de la Challenge.txt"));
    common::RegistreChallenge expected;
    expected.nomChallenge = "Copa d´Hivern";
    EXPECT_EQ(common::RegistreChallenge::read(*bytes), expected);
    EXPECT_THROW(createSeries(installation(), challenges, "a:b"), platform::Failure);
    EXPECT_EQ(platform::folderNames(challenges.folder).size(), 2);
}

TEST_F(CreationTest, WithoutWhatItBeginsWithNothingIsMade)
{
    const Place stages = place(List::voltes).inside("001 Volta");
    platform::makeFolder(stages.folder);
    platform::writeBytes(joined(stages.folder, "volta.dat"), "cut short");
    EXPECT_THROW(createRace(installation(), stages, "Etapa", day), platform::Failure);

    platform::removeFolder(installation().folders().plantilles);
    EXPECT_THROW(createRace(installation(), place(List::curses), "Trofeu", day), platform::Failure);
    EXPECT_THROW(createSeries(installation(), place(List::challenges), "Copa"), platform::Failure);
    for (const QString& list : {stages.folder, installation().folders().cursa, installation().folders().challenge})
        EXPECT_EQ(platform::folderNames(list), QStringList());
}

TEST_F(CreationTest, WhateverMomentTheProcessIsKilledRacesAreWhole)
{
    const Place races = place(List::curses);
    int number = 0;
    // On a busy computer the first race is only whole at a later moment.
    const auto goesOn
        = [&](int moment) { return moment <= (platform::folderNames(races.folder).isEmpty() ? 30'000 : 40); };
    for (int moment = 1; goesOn(moment); moment += moment < 40 ? 3 : moment / 4)
        test::killedDuring(
            [&] { createRace(installation(), races, QString("Cursa %1-%2").arg(moment).arg(++number), day); }, moment);
    const QStringList made = platform::folderNames(races.folder);
    EXPECT_FALSE(made.isEmpty());
    for (const QString& name : made) {
        SCOPED_TRACE(name.toStdString());
        const common::Race race(installation(), joined(races.folder, name));
        EXPECT_TRUE(name.endsWith(race.record().titolCursa));
        EXPECT_TRUE(platform::exists(race.file("versio.txt")));
    }
}

}
