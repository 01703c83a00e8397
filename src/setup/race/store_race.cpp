#include "setup/race/store_race.h"

#include "common/office/list_format.h"
#include "common/office/print_folder.h"
#include "common/race/race_folder.h"
#include "common/series/series_record.h"
#include "common/stored_names.h"
#include "common/values/dates.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "platform/text/in_lines.h"
#include "platform/text/numbers.h"
#include "platform/texts.h"
#include "printing/print_language.h"
#include "printing/race/race_header.h"
#include "racedata/arrivals/arrivals_by_race.h"
#include "racedata/categories/admitted_categories.h"
#include "racedata/conditions.h"
#include "racedata/entries/withdrawals.h"
#include "racedata/laps/lap_setup.h"
#include "racedata/ranking/marked_classification.h"
#include "racedata/timing/start_offsets.h"
#include "setup/categories/category_selection.h"
#include "setup/kind_rules.h"
#include "setup/laps/group_setup.h"
#include "setup/race/active_master.h"
#include "setup/race/chosen_kind.h"
#include "setup/race/new_race.h"
#include "setup/race/pass_orders.h"
#include "setup/race/time_limit.h"
#include "setup/scales/prize_list.h"
#include "setup/scales/special_scales.h"
#include "setup/texts.h"
#include "setup/ties/race_rules.h"
#include "setup/ties/team_groups.h"
#include "setup/ties/tie_break_preset.h"

namespace setup {

namespace {

using common::RegistreChallenge;
using common::RegistreCursa;
using platform::joined;

void moveTo(common::Race& race, const QString& folder)
{
    if (folder != race.folder())
        race.letGoWhile([&] {
            platform::move(race.folder(), folder);
            return folder;
        });
}

constexpr int widthOfCategories = 300;

QString categoriesFor(common::Race& race, const QString& raceCategory)
{
    return racedata::zuzazivCategories(race.database(), raceCategory).textWithin(widthOfCategories);
}

/// The record of a schools event from before it became a race of another category.
constexpr auto recordOfSchools = "volta escoles.BAK";

void takeBackSchoolRaces(const common::Race& race, RegistreCursa& record)
{
    const auto bytes = platform::readBytes(race.file(recordOfSchools));
    if (!bytes)
        return;
    const RegistreCursa before = RegistreCursa::read(*bytes);
    record.grups = before.grups;
    record.numGrups = before.numGrups;
    record.particioProves = before.particioProves;
}

/// Race lists show the choice of teams that the last race was stored with.
void desaFormatMasters(const common::Race& race)
{
    const common::Installation& installation = race.installation();
    common::ListFormat format = common::readListFormat(installation.folders());
    format.team = race.record().modeImpresioEquip + 1;
    common::writeListFormat(installation.folders(), installation.edition().language, format);
}

/// The settings ask for the way of the first race alone: says so where it has changed, and the second of a split race
/// keeps another one.
QString keptWayOfSecondRace(const common::Race& race, const common::Grup& firstBefore, Distances asked)
{
    const common::Grup &first = race.record().grup(1), &second = race.record().grup(2);
    const auto isSameWay = [&](const common::Grup& one, const common::Grup& other) {
        return one.km == other.km && (one.voltes == other.voltes || asked != Distances::laps);
    };
    const QString way = wayOfSecondRace(race.record(), asked);
    if (way.isEmpty() || isSameWay(first, firstBefore) || isSameWay(first, second))
        return {};
    return text::secondRaceKeepsItsWay.with(way);
}

/// The settings ask for the time limit of the whole event: says which of its races keep another one.
QString keptTimeLimits(const common::Race& race)
{
    const TimeLimits limits = TimeLimits::of(race);
    QStringList kept;
    for (const racedata::EventRace& one : racedata::racesToClassify(race))
        if (const auto percent = limits.ofRace(one.number); percent && percent != limits.ofRace(0))
            kept << racedata::nameOfRace(race.record(), race.kind(), one.number) + " ("
                    + platform::decimalText(*percent, u',') + " %)";
    return kept.isEmpty() ? QString() : text::racesKeepTheirTimeLimit.with(kept.join("; "));
}

/// The groups of laps from before the race got a category or a course that has none.
constexpr auto waitingLapSetup = "seleccion Categorias BTT.BAK";

/// The starts of its groups go with it.
void putLapSetupAside(common::Race& race)
{
    const QString path = racedata::ownLapSetup(race);
    if (!platform::exists(path))
        return;
    race.store(common::Change::riders, [&](platform::Transaction& transaction) {
        if (racedata::readLapSetup(path).value_or(racedata::LapSetup()).start != racedata::StartType::individual)
            racedata::posaCamp(transaction, tables::riders, "difTemps", QString("0:00:00"));
        platform::changeTogether(transaction, {waitingLapSetup});
        platform::copyFile(path, race.file(waitingLapSetup));
        platform::removeTogether(transaction, {platform::nameOf(path)});
    });
}

/// It is ridden by groups of laps, of which it has none, and was not divided otherwise.
bool awaitsLapSetup(const common::Race& race)
{
    const bool isByGroups = Offer::to(Occasion::of(race)).distancies == Distances::lapGroups;
    return isByGroups && race.record().numGrups == 0 && !platform::exists(racedata::ownLapSetup(race));
}

/// For a race that is ridden by groups of laps again. Starts that riders were given since hold over those of the
/// groups. Returns what the operator should look at.
QString takeBackLapSetup(common::Race& race)
{
    if (!awaitsLapSetup(race))
        return {};
    const auto setup = racedata::readLapSetup(race.file(waitingLapSetup));
    if (!setup || (setup->start != racedata::StartType::individual && racedata::haveOffsets(race.database())))
        return {};
    return storeOwnSetup(race, *setup, !repeatedCategories(*setup).isEmpty());
}

QString removeDivision(common::Race& race)
{
    putLapSetupAside(race);
    return racedata::changeRaces(race, [&](RegistreCursa& record) { joinRaces(record, race.kind()); });
}

/// A race without a choice of categories to classify gets the one kept for its kind, if any is.
void provideSelection(const SelectionFiles& files)
{
    if (const auto usual = readSelection(files.preset); usual && !platform::exists(files.own))
        writeSelection(files.own, *usual);
}

/// Whoever has not chosen others classifies the usual categories, those of the new category too.
void followSelection(const common::Race& race, const QString& before, const QString& category)
{
    const SelectionFiles files = SelectionFiles::ofRace(race, before);
    if (!files.areUsual())
        return;
    platform::removeFile(files.own);
    provideSelection(SelectionFiles::ofRace(race, category));
}

/// The races of a schools event wait beside the record until it is one again: another category may have been a mistake.
void exchangeCategory(const common::Race& race, RegistreCursa& record, const QString& category)
{
    const auto isOfSchools = [&](const QString& word) {
        return rules::racesHaveOwnTypes.holdsFor(race.installation().raceCategory(word));
    };
    const bool was = isOfSchools(record.categoriaCursa), becomes = isOfSchools(category);
    if (was && !becomes && record.particioProves > 0)
        platform::copyFile(race.file(files::raceRecord), race.file(recordOfSchools));
    if (!was && becomes)
        takeBackSchoolRaces(race, record);
    if (record.categoriaCursa != category)
        followSelection(race, record.categoriaCursa, category);
    record.categoriaCursa = category;
}

/// A prologue ranks none, and the races of a series none if it has none.
bool beginsWithoutTeams(const common::Race& race, bool proleg)
{
    return proleg || (race.record().isInSeries() && common::readSeriesRecord(race.folderAround()).senseClasEquips);
}

/// Once `record` is of another kind than before. Of a race with legs it has their sum alone.
void followKind(const common::Race& race, RegistreCursa& record, const RegistreCursa& chosen, const Occasion& before)
{
    const Occasion now = occasionOf(record, race);
    if (rules::lapsAreLegs.holdsFor(before.kind) && !rules::lapsAreLegs.holdsFor(now.kind))
        storeWay(record, chosen.grup(1), Offer::to(now));
    if (rules::isOfAnotherSport.holdsFor(before.kind) && !rules::isOfAnotherSport.holdsFor(now.kind))
        record.senseClasEquips = beginsWithoutTeams(race, record.prolog);
    followOrder(race, record, generalOptionsOf(race, before));
    followTeamRule(race, before, now);
}

/// With another category other riders may start.
void takeKind(common::Race& race, RegistreCursa& record, const RaceEntries& entries)
{
    const Occasion before = occasionOf(record, race);
    const QString category = entries.record.categoriaCursa;
    if (record.categoriaCursa != category || common::CategorySet::parse(record.categoriesProva).isEmpty()
        || common::CategorySet::mayBeCut(record.categoriesProva, widthOfCategories))
        record.categoriesProva = categoriesFor(race, category);
    exchangeCategory(race, record, category);
    record.modalitat = entries.record.modalitat;
    record.tipusEscenari = entries.record.tipusEscenari;
    record.dorsalsRepetits = entries.record.dorsalsRepetits;
    followKind(race, record, entries.chosen, before);
}

void storeForSeries(const common::Race& race, bool isNew)
{
    const RegistreCursa& record = race.record();
    const QString folder = race.folderAround();
    platform::writeLines(race.file(files::seriesOfRace), {folder});
    if (!record.isInSeries())
        return;
    if (record.isStageRace())
        for (const QString& file : {files::tieBreaks, teamGroupsName, files::directors, files::raceRecord})
            if (platform::exists(race.file(file)))
                platform::copyFile(race.file(file), joined(folder, file));
    const bool first = record.numEtapa == 1;
    const QString& selection = files::categorySelection;
    // Those that were chosen for the series stay.
    if (first && isNew && platform::exists(race.file(selection)) && !platform::exists(joined(folder, selection)))
        platform::copyFile(race.file(selection), joined(folder, selection));
    if (first)
        common::changeSeriesRecord(folder, [&](RegistreChallenge& settings) { handDownToSeries(record, settings); });
    if (first || record.isChallenge())
        handDownScales(record, folder);
}

}

QString folderOn(const common::Race& race, QDate date)
{
    return common::storedDate(date) == race.record().dataCursa
        ? race.folder()
        : joined(race.folderAround(), common::raceFolderName(date, race.record().titolCursa));
}

QString faultOfDate(const common::Race& race, QDate date)
{
    const QString folder = folderOn(race, date);
    const bool taken = folder.compare(race.folder(), Qt::CaseInsensitive) != 0 && platform::exists(folder);
    return taken ? platform::nameOf(folder) + ": " + text::existsAlready : QString();
}

namespace {

/// The table of each classification of marked riders is called like it, and is there as long as that is held.
void renamePrizes(const common::Race& race, const RegistreCursa& before)
{
    QStringList former, names;
    for (const racedata::MarkedClassification& marked : racedata::markedClassifications) {
        former << marked.name(before);
        names << marked.name(race.record());
    }
    renameTables(race.folder(), former, names);
    for (qsizetype i = 0; i < former.size(); ++i)
        if (names[i].isEmpty() && !names.contains(former[i]))
            removeTable(race.folder(), former[i]);
}

/// Returns the record as it was before, and what the operator should look at.
std::pair<RegistreCursa, QString> storeUnderItsDate(common::Race& race, const RaceEntries& entries, const Offer& offer)
{
    const QString folder = race.folder();
    RegistreCursa before;
    QString remark;
    moveTo(race, folderOn(race, common::parseDate(entries.data).value()));
    try {
        if (race.record().prolog != entries.record.prolog)
            desaProleg(race, entries.record.prolog);
        remark = changePasses(race, [&](RegistreCursa& record) {
            takeKind(race, record, entries);
            before = record;
            gravaRegistre(record, entries, offer);
            llegirdades(race, record);
            record.camiCursa = race.folder();
        });
    } catch (const platform::Failure&) {
        moveTo(race, folder); // its record still has the former date
        throw;
    }
    if (race.folder() != folder)
        common::PrintFolder(race.installation()).follow(folder, race.folder());
    if (race.record().isInSeries())
        racedata::takePlaceInSeries(race);
    return {before, remark};
}

/// Returns what the operator should look at.
QString followDivision(
    common::Race& race, const Occasion& occasion, const Offer& offer, const common::Grup& firstBefore, bool wasDivided)
{
    const bool fromStartToFinish = offer.escenari == Choice::open && !occasion.kind.circuit;
    const bool isOneNow = wasDivided && !isDivided(occasion.kind);
    // A stage takes over the races of the one before it, which need no file of laps.
    const bool hasGroups = racedata::isDividedBySetup(race) || (isOneNow && race.record().isStageRace());
    if (!hasGroups)
        return keptWayOfSecondRace(race, firstBefore, offer.distancies);
    return fromStartToFinish || isOneNow ? removeDivision(race) : QString();
}

}

QString desaDadesCursa(common::Race& race, RaceEntries entries, bool wasDivided)
{
    entries.settle(race);
    const bool isNew = esCursaNova(race);
    const Occasion occasion = entries.occasion(race);
    const Offer offer = Offer::to(occasion);
    const auto limitBefore = llegeixForaControl(race);
    keepChosen(race, entries.chosen);
    const auto [before, orderOfArrival] = storeUnderItsDate(race, entries, offer);
    renamePrizes(race, before);
    QStringList remarks
        = {orderOfArrival, followDivision(race, occasion, offer, before.grup(1), wasDivided), takeBackLapSetup(race)};
    followCategory(race);
    const auto percent = platform::parseDecimal(entries.foraControl);
    const bool isTyped = entries.percentTyped.has_value();
    // The usual one may have changed with the kind of race.
    const bool isStored = percent == llegeixForaControl(race) && (!limitBefore || limitBefore == percent)
        && isTyped == waitingForaControl(race).has_value() && damagedTimeLimit(race).isEmpty();
    if (offer.foraControl && percent && !isStored) {
        desaForaControl(race, isTyped ? percent : std::nullopt);
        remarks << keptTimeLimits(race);
    }
    if (offer.master)
        desaMaster(race, entries.master);
    provideSelection(SelectionFiles::ofRace(race));
    desaFormatMasters(race);
    storeForSeries(race, isNew);
    // The tables of the special classifications follow the race.
    if (PrizeList::read(race.folder()))
        refreshPrizeList(race);
    platform::copyFile(race.file(files::raceRecord), race.file("volta.BAK"));
    treuMarcaCursaNova(race.folder());
    return platform::inLines(remarks);
}

QString desaTipus(common::Race& race, RaceEntries entries)
{
    entries.settle(race);
    entries.chosen.grup(1) = chosenFor(race).grup(1); // typed laps and kilometres are stored with the rest
    keepChosen(race, entries.chosen);
    RegistreCursa before;
    QStringList remarks;
    remarks += changePasses(race, [&](RegistreCursa& record) {
        before = record;
        takeKind(race, record, entries);
        takeClassifications(record, entries);
    });
    renamePrizes(race, before);
    remarks += takeBackLapSetup(race);
    return platform::inLines(remarks);
}

bool lacksLaps(const common::Race& race)
{
    const bool needsNone = rules::startsApart.holdsFor(race.kind()) || rules::withoutDistance.holdsFor(race.kind());
    const RegistreCursa& record = race.record();
    return awaitsLapSetup(race) && !needsNone && record.grup(1).voltes <= 1 && record.classificats == 0;
}

void putCategory(const common::Race& race, RegistreCursa& record, const QString& category)
{
    if (record.categoriaCursa == category)
        return;
    RegistreCursa chosen = chosenFor(race);
    const Occasion before = occasionOf(record, race);
    exchangeCategory(race, record, category);
    settle(record, chosen, race);
    keepChosen(race, chosen);
    followKind(race, record, chosen, before);
}

QString actualitzaCategories(common::Race& race)
{
    return racedata::changeRaces(
        race, [&](RegistreCursa& record) { record.categoriesProva = categoriesFor(race, record.categoriaCursa); });
}

void followCategory(common::Race& race)
{
    const auto stored = TieBreaks::read(tieBreakFile(race.folder()));
    const common::TeamRule rule = RaceRules::read(race, [](const QString&) {}).teamRule;
    if (stored && (stored->teamRule() != rule || race.record().modeEquips != int(rule)))
        RaceRules::settle(race);
    endForaControl(race);
}

void joinRaces(RegistreCursa& record, common::RaceKind kind)
{
    record.numGrups = record.particioProves = 0;
    record.premisPerDos.clear();
    record.categoriesRepetides.clear();
    // The way of the first is that of the race, and in a triathlon the others are its legs.
    const bool keepsWays = rules::lapsAreLegs.holdsFor(kind);
    for (common::Grup& group : record.grups) {
        group.titol.clear();
        group.categories.clear();
        if (&group != &record.grups.front() && !keepsWays)
            group.voltes = group.kmVolta = group.km = 0;
    }
}

void escriureCapcalera(const common::Race& race, const RegistreCursa& record, int number)
{
    platform::writeLines(race.file("dadesCursa.txt"),
        printing::escriureDadesCursa(
            record, number, calculaTotalPremis(race.folder()), printing::carregaIdiomaImpresio(race)));
}

void desaProleg(common::Race& race, bool proleg)
{
    const bool withoutTeams = beginsWithoutTeams(race, proleg);
    race.changeRecord([&](RegistreCursa& record) {
        record.prolog = proleg;
        record.senseClasEquips = withoutTeams;
    });
}

}
