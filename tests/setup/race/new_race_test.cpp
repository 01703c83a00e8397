#include "common/series/series_record.h"
#include "platform/failure.h"
#include "racedata/categories/admitted_categories.h"
#include "setup/categories/category_selection.h"
#include "setup/race/new_race.h"
#include "setup/race/store_race_fixture.h"
#include "setup/texts.h"
#include "setup/ties/race_rules.h"
#include "setup/ties/tie_break_preset.h"
#include "setup/ties/tie_breaks.h"

namespace setup {

TEST_F(StoreRace, ANewRaceBeginsWithWhatSuchARaceHas)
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

TEST_F(StoreRace, AStageRaceHandsItsSettingsOn)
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

TEST_F(StoreRace, CategoriesChosenForASeriesOutliveItsFirstRace)
{
    const QString series = joined(installation().folders().challenge, "001 Copa");
    const auto first = newRace(series, "CHALLENGE");
    valorsCursaNova(*first, test::unexpected);
    const QString chosen = joined(series, "seleccion categorias.txt");
    writeSelection(chosen, {{"FEMINES", common::CategorySet({"F-ELI"})}});
    desaDadesCursa(*first, RaceEntries::of(*first));
    EXPECT_EQ(readSelection(chosen)->front().title, "FEMINES");
}

TEST_F(StoreRace, ALaterStageKeepsTheRulesThatItWasMadeWith)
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

TEST_F(StoreRace, AStageThatIsMadeOnceTheTourHasItsRightCategoryAdmitsItsRiders)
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

TEST_F(StoreRace, AStageOfAnotherTypeKeepsTheRulesOfItsTour)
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

TEST_F(StoreRace, ANewRaceOfASeriesHasTheRulesInForceThatItShows)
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

TEST_F(StoreRace, AStageMadeBeforeItsDayIsKnownGetsTheNumberOfItsDay)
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

TEST_F(StoreRace, AnIncompletePresetLeavesTheRulesInForce)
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
