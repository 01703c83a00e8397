#include "setup/race/new_race.h"

#include "common/office/general_settings.h"
#include "common/race/race_folder.h"
#include "common/series/series_record.h"
#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "printing/print_language.h"
#include "racedata/copies.h"
#include "setup/categories/category_selection.h"
#include "setup/race/chosen_kind.h"
#include "setup/race/store_race.h"
#include "setup/scales/special_scales.h"
#include "setup/ties/race_rules.h"
#include "setup/ties/tie_break_preset.h"
#include "setup/ties/tie_breaks.h"

#include <algorithm>

namespace setup {

namespace {

using common::Competition;
using common::RegistreChallenge;
using common::RegistreCursa;
using platform::joined;

constexpr auto markOfNewRace = "Cursa Nova.txt";

/// Those of its series, which has none until its own settings are seen; else all that there are.
/// A meeting of a track challenge has no series around it.
void copiaCategories(common::Race& race)
{
    if (!race.database().isEmpty(tables::categories))
        return;
    const auto in = [](const QString& path) { return platform::Database(path, platform::Database::Mode::readOnly); };
    const QString series = joined(race.folderAround(), files::seriesDatabase);
    const bool hasSeries = platform::exists(series) && !in(series).isEmpty(tables::categories);
    const auto source = in(hasSeries ? series : joined(race.installation().folders().masters, files::mastersDatabase));
    race.store(common::Change::settings,
        [&](platform::Transaction& transaction) { racedata::copiaCategories(source, transaction); });
}

/// What all races on this computer begin with. A later stage is printed as the one before it.
void takeGeneralSettings(RegistreCursa& record, const common::Folders& folders)
{
    const auto general = common::GeneralSettings::read(folders);
    record.federacio = general.abrAutonomica;
    if (!record.idiomaImpresio.isEmpty())
        return;
    for (const printing::PrintLanguage& language : printing::printLanguages)
        if (general.idiomaImpresio == language.word) {
            record.idiomaImpresio = language.word;
            record.carpetaIdiomaImpresio = printing::carpetaIdioma(language, folders);
        }
    record.modeImpresioEquip = general.modeImpresioEquip;
}

/// What the series does not say leaves the race as it is.
void takeOver(const QString& handedDown, QString& value)
{
    if (!handedDown.isEmpty())
        value = handedDown;
}

void takeSeriesSettings(RegistreCursa& record, const RegistreChallenge& series)
{
    record.nomClas1 = series.nomPrimer1;
    record.nomClas2 = series.nomPrimer2;
    record.clasMuntanya = series.marcaMuntanya;
    record.clasMetesVolants = series.marcaMetesVolants;
    record.clasSprintsEspecials = series.marcaEsprints;
    record.clasInterVolta = series.marcaInterVolta;
    record.clasEspecial = series.marcaEspecial;
    record.nomClasEspecial = series.nomEspecial;
    record.senseBonificacions = record.puntsSectorRegularitat = 0; // said of one stage, not of those after it
    // Without settings the series doesn't say whether teams are ranked, which hangs on the sport.
    if (series.isSetUp() || series.senseClasEquips)
        record.senseClasEquips = series.senseClasEquips;
    record.puntuenMarcats = series.nomesMarcats;
    record.maximCorredorsEquip = series.maxCorredorsEquip;
    takeOver(series.categoriaChallenge, record.categoriaCursa);
}

/// What the first stage hands to those after it, and where its tour keeps that.
constexpr struct {
    QString RegistreCursa::*ofStage;
    QString RegistreChallenge::*ofTour;
} sharedByStages[] = {
    {&RegistreCursa::tipusEscenari, &RegistreChallenge::copiaCursa1},
    {&RegistreCursa::llicenciaClub, &RegistreChallenge::copiaCursa2},
    {&RegistreCursa::entitatOrganitzadora, &RegistreChallenge::copiaCursa3},
    {&RegistreCursa::codiClase, &RegistreChallenge::copiaCursa4},
    {&RegistreCursa::reservat142, &RegistreChallenge::copiaCursa6},
    {&RegistreCursa::llocCelebracio, &RegistreChallenge::copiaCursa7},
    {&RegistreCursa::federacio, &RegistreChallenge::copiaCursa8},
    {&RegistreCursa::claseProva, &RegistreChallenge::copiaCursa9},
};

void takeTourSettings(RegistreCursa& record, const RegistreChallenge& series)
{
    for (const auto& [ofStage, ofTour] : sharedByStages)
        takeOver(series.*ofTour, record.*ofStage);
}

/// The race before it in its series, or behind the first one; empty for the only one.
QString neighbourOf(const common::Race& race)
{
    const QStringList races = common::raceFolderNames(race.folderAround());
    const qsizetype place = races.indexOf(platform::nameOf(race.folder()));
    return place < 0 || races.size() == 1 ? QString() : joined(race.folderAround(), races[place > 0 ? place - 1 : 1]);
}

bool offersTheTeamRulesOf(const RegistreCursa& neighbour, const common::Race& race)
{
    const Occasion own = Occasion::of(race);
    Occasion other = own;
    other.kind = settled(race.installation().kindOf(neighbour), own.sport);
    return offerTheSameTeamRules(own, other);
}

/// Which categories are classified: those of the race beside it in its series, else the usual ones, which it gets with
/// its settings. The series itself may rank fewer, for a jersey.
void takeCategorySelection(const common::Race& race)
{
    const QString own = race.file(files::categorySelection);
    platform::removeFile(own); // of a category that was put right since
    const QString folder = race.record().isInSeries() && !race.isTrackMeeting() ? neighbourOf(race) : QString();
    const QString selection = joined(folder, files::categorySelection);
    if (folder.isEmpty() || !platform::exists(selection))
        return;
    if (const auto neighbour = common::recordIn(folder);
        neighbour && neighbour->categoriaCursa == race.record().categoriaCursa)
        platform::copyFile(selection, own);
}

/// How the other stages rank their teams, as far as they have any and can choose among the same ways: the one that was
/// stored last, whose record lies in the tour's folder too, else the nearest before it.
std::optional<common::TeamRule> teamRuleOfTour(const common::Race& race)
{
    for (const QString& folder : QStringList(race.folderAround()) + common::earlierRaces(race.folder())) {
        const auto stage = common::recordIn(folder);
        if (!stage || stage->modeEquips == 0 || stage->senseClasEquips)
            continue;
        const auto rule = common::TeamRule(stage->modeEquips);
        const bool lacksGroups = common::isByGroups(rule) && !platform::exists(teamGroupsFile(race));
        if (!lacksGroups && offersTheTeamRulesOf(*stage, race))
            return rule;
    }
    return {};
}

/// The rules that a stage has from its tour, for a type that may be another one than `before`. A type brings only the
/// order of the riders, where it has one of its own, and the usual way to rank teams where the tour's can't be had.
void keepRulesOfTour(common::Race& race, TieBreaks rules, const Occasion& before)
{
    const common::Folders& folders = race.installation().folders();
    const Occasion now = Occasion::of(race);
    const QString preset = presetForChangedType(now, folders);
    if (const auto usual = TieBreaks::read(preset)) {
        if (presetForChangedType(before, folders) != preset)
            rules.opcioGeneral = usual->opcioGeneral;
        if (!offerTheSameTeamRules(before, now))
            rules.tipusEquips = int(teamRuleOfTour(race).value_or(usual->teamRule())) - 1;
    }
    RaceRules::put(race, rules);
}

/// A later stage was made with the rules of the stage before.
void takeTieBreaks(common::Race& race, const Occasion& stageBefore)
{
    const auto handedDown = TieBreaks::read(tieBreakFile(race.folder()));
    if (stageBefore.competition == Competition::stageRace && handedDown && handedDown->isWhole())
        return keepRulesOfTour(race, *handedDown, stageBefore);
    const QString preset = presetForNewRace(Occasion::of(race), race.installation().folders());
    const auto usual = TieBreaks::read(preset);
    // The races of a challenge ask their series who scores.
    if (usual && usual->puntuenMarcats == 1 && stageBefore.competition != Competition::challenge)
        race.changeRecord([](RegistreCursa& record) { record.puntuenMarcats = 1; });
    desempats(race, preset);
}

}

void marcaCursaNova(const QString& folder)
{
    platform::writeLines(joined(folder, markOfNewRace), {"Cursa Nova"});
}

void treuMarcaCursaNova(const QString& folder)
{
    platform::removeFile(joined(folder, markOfNewRace));
}

bool esCursaNova(const common::Race& race)
{
    // A race without a category has never had any settings, marked or not.
    return platform::exists(race.file(markOfNewRace)) || race.record().categoriaCursa.isEmpty();
}

void handOnCategories(const common::Race& race)
{
    const QString path = joined(race.folderAround(), files::seriesDatabase);
    if (!race.record().isInSeries() || !platform::exists(path))
        return;
    platform::Database series(path);
    platform::Transaction transaction(series);
    racedata::copiaCategories(race.database(), transaction);
    transaction.commit();
}

void takeRulesOfType(common::Race& race, const Occasion& before)
{
    const auto former = TieBreaks::read(tieBreakFile(race.folder()));
    desempats(race, presetForChangedType(Occasion::of(race), race.installation().folders()));
    if (race.record().isStageRace() && former && former->isWhole())
        keepRulesOfTour(race, *former, before);
}

void takeTeamRule(common::Race& race)
{
    const QString folder = race.record().isChallenge() && !race.isTrackMeeting() ? neighbourOf(race) : QString();
    if (folder.isEmpty())
        return;
    const auto neighbour = common::recordIn(folder);
    auto rules = TieBreaks::read(tieBreakFile(race.folder()));
    if (!neighbour || neighbour->modeEquips == 0 || !rules)
        return;
    const auto rule = common::TeamRule(neighbour->modeEquips);
    const bool lacksGroups = common::isByGroups(rules->teamRule()) && !platform::exists(teamGroupsFile(race));
    const bool isStillOpen = esCursaNova(race) && offersTheTeamRulesOf(*neighbour, race);
    if (!common::isByGroups(rule) && !lacksGroups && !isStillOpen)
        return;
    race.changeRecord([&](RegistreCursa& own) { own.penalitzacioEquips = neighbour->penalitzacioEquips; });
    if (rule == rules->teamRule())
        return;
    rules->tipusEquips = int(rule) - 1;
    RaceRules::put(race, *rules);
}

void handDownToSeries(const RegistreCursa& record, RegistreChallenge& settings)
{
    if (!record.prolog) // which has no teams, whatever the other stages have
        settings.nomesMarcats = record.puntuenMarcats;
    if (!record.isStageRace())
        return;
    for (const auto& [ofStage, ofTour] : sharedByStages)
        settings.*ofTour = record.*ofStage;
    settings.copiaCursa5 = record.dataCursa; // each stage has its own
}

void valorsCursaNova(common::Race& race, const std::function<void(const QString&)>& say)
{
    const common::Installation& installation = race.installation();
    const auto attempt = [&](const std::function<void()>& step) {
        try {
            step();
        } catch (const platform::Failure& failure) {
            say(failure.message());
        }
    };
    RegistreChallenge settings;
    if (race.record().isInSeries())
        attempt([&] {
            if (race.record().prolog) // only the stage before this one was
                desaProleg(race, false);
            settings = common::readSeriesRecord(race.folderAround());
        });

    const Occasion stageBefore = Occasion::of(race);
    const bool areCategoriesChosen = !SelectionFiles::ofRace(race).areUsual();
    marcaCursaNova(race.folder());
    forgetChosen(race);
    attempt([&] { copiaCategories(race); });
    race.changeRecord([&](RegistreCursa& record) {
        record.tipusEscenari = "Carretera";
        record.modalitat = installation.word(common::RaceType::linea);
        record.categoriaCursa = installation.word(defaultCategory(installation.sport()));
        takeGeneralSettings(record, installation.folders());
        if (record.isInSeries())
            takeSeriesSettings(record, settings);
        if (record.isStageRace())
            takeTourSettings(record, settings);
        if (race.isTrackMeeting())
            record.categoriaCursa = installation.word(common::RaceCategory::pista);
        record.categoriesProva.clear(); // those of the tour may be of a category that was put right since
        if (record.grup(1).voltes == 0)
            record.grup(1).voltes = 1;
    });
    attempt([&] { carregaPuntsNova(race); });
    attempt([&] { takeTieBreaks(race, stageBefore); });
    if (!areCategoriesChosen)
        attempt([&] { takeCategorySelection(race); });
    attempt([&] { takeTeamRule(race); });
}

}
