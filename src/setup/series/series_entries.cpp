#include "setup/series/series_entries.h"

#include "common/race/race_folder.h"
#include "common/series/series_record.h"
#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "platform/text/numbers.h"
#include "racedata/arrivals/arrivals_by_race.h"
#include "racedata/categories/admitted_categories.h"
#include "racedata/conditions.h"
#include "racedata/copies.h"
#include "setup/categories/category_selection.h"
#include "setup/race/new_race.h"
#include "setup/race/store_race.h"
#include "setup/scales/prize_list.h"
#include "setup/texts.h"
#include "setup/ties/tie_break_preset.h"

#include <set>

namespace setup {

namespace {

using R = common::RegistreChallenge;
using Entries = SeriesEntries;
using platform::joined;

const QString timeWord = "tiempo", pointsWord = "puntos", sumOfPlacesWord = "puntometro";
const QStringList finishingWords = {"no terminar", "terminar"};
const QStringList scoringWords = {"todos", "sacar", "no sacar"};
constexpr std::array bonusFields = {&R::bonifArribada, &R::bonifMuntanya, &R::bonifMetesVolants, &R::bonifEsprints};

struct ScopeField {
    QString R::*isOn;
    const char* points; ///< the column by which the general is ordered
};
constexpr ScopeField scopeFields[] = {
    {&R::perGeneral, "punts"}, {&R::perGrups, "punts"}, {&R::perCategories, "puntsCat"}, {&R::perVoltes, "puntsVolta"}};

struct JerseyFields {
    QString R::*mark;
    QString R::*jersey;
};
/// But for the teams, whose jersey has no priority.
constexpr JerseyFields jerseyFields[] = {
    {nullptr, &R::maillotGeneral},
    {&R::marcaRegularitat, &R::maillotRegularitat},
    {&R::marcaMuntanya, &R::maillotMuntanya},
    {&R::marcaMetesVolants, &R::maillotMetesVolants},
    {&R::marcaEsprints, &R::maillotEsprints},
    {&R::marcaInterVolta, &R::maillotInterVolta},
    {&R::marcaEspecial, &R::maillotEspecial},
    {&R::marcaPrimer1, &R::maillotPrimer1},
    {&R::marcaPrimer2, &R::maillotPrimer2},
    {&R::marcaCategoria, &R::maillotCategoria},
    {&R::marcaGuanyador, &R::maillotGuanyador},
};

Entries::Bonus bonusOf(const QString& field)
{
    Entries::Bonus bonus;
    for (int place = 0; int& seconds : bonus.seconds) {
        seconds = int(platform::leadingNumber(field.mid(2 * place++, 2)));
        bonus.isOn = bonus.isOn || seconds > 0;
    }
    return bonus;
}

QString fieldOf(const Entries::Bonus& bonus)
{
    QString field;
    for (const int seconds : bonus.seconds)
        field += QString::number(std::clamp(seconds, 0, Entries::mostBonusSeconds)).rightJustified(2, u'0');
    return bonus.isOn && bonusOf(field).isOn ? field : QString();
}

void readJerseys(Entries& entries, const R& record)
{
    for (size_t row = 0; const auto& [mark, jersey] : jerseyFields) {
        if (!mark || record.*mark == u"S")
            entries.jerseys[row] = {true, (record.*jersey).left(1).trimmed(), (record.*jersey).mid(1)};
        ++row;
    }
    entries.jerseys[Entries::ofTeams] = {record.senseClasEquips == 0, {}, record.maillotEquips};
    if (entries.jerseys[Entries::ofEspecial].isOn)
        entries.jerseys[Entries::ofEspecial].name = record.nomEspecial;
    entries.jerseys[Entries::ofMarked1].name = record.nomPrimer1.mid(1);
    entries.jerseys[Entries::ofMarked2].name = record.nomPrimer2.mid(1);
}

void storeJerseys(const Entries& entries, R& record)
{
    for (size_t row = 0; const auto& [mark, field] : jerseyFields) {
        const Entries::Jersey& jersey = entries.jerseys[row++];
        if (mark)
            record.*mark = jersey.isOn ? "S" : "";
        record.*field = jersey.isOn ? jersey.priority.leftJustified(1, u' ', true) + jersey.text : QString();
    }
    const auto markedName
        = [&](size_t row) { return entries.jerseys[row].isOn ? u'*' + entries.jerseys[row].name : QString(); };
    record.nomPrimer1 = markedName(Entries::ofMarked1);
    record.nomPrimer2 = markedName(Entries::ofMarked2);
    if (entries.jerseys[Entries::ofEspecial].isOn)
        record.nomEspecial = entries.jerseys[Entries::ofEspecial].name;
    const Entries::Jersey& teams = entries.jerseys[Entries::ofTeams];
    record.senseClasEquips = !teams.isOn;
    record.maillotEquips = teams.isOn ? teams.text : QString();
    record.maxMaillots = entries.mostJerseys;
}

void storeByTime(const Entries& entries, R& record)
{
    record.tipus = timeWord;
    record.ordreGeneral = "tempstotal,centesimestotals,puntometre,Ultimaclas,dorsal;";
    record.desempatGeneral = sumOfPlacesWord;
    for (const ScopeField& scope : scopeFields)
        record.*scope.isOn = scope.isOn == &R::perGeneral ? "si" : "";
    record.repartiment = scoringWords[entries.scoring != Entries::Scoring::everybody];
    for (size_t kind = 0; kind < bonusFields.size(); ++kind)
        record.*bonusFields[kind] = fieldOf(entries.bonuses[kind]);
    record.desempatEquips = entries.teamsBySumOfPlaces ? "2" : "1";
    record.ordreEquips = entries.teamsBySumOfPlaces ? "tempstotal,centesimestotals,puntometre,primerClas;"
                                                    : "tempstotal,centesimestotals,[llocs] DESC,primerClas;";
}

void storeByPoints(const Entries& entries, R& record, bool isOfSchools)
{
    record.tipus = pointsWord;
    const char* points = "punts";
    for (int scope = 0; const ScopeField& field : scopeFields) {
        const bool isOn = entries.scoresBy(Entries::Scope(scope), isOfSchools);
        record.*field.isOn = isOn ? "si" : "no";
        if (isOn && !isOfSchools)
            points = field.points;
        ++scope;
    }
    record.ordreGeneral = QString("[%1] DESC,[llocs] DESC,Ultimaclas,dorsal;").arg(points);
    record.desempatGeneral = entries.byBestPlaces ? QString::number(entries.bestPlaces) : sumOfPlacesWord;
    record.repartiment = scoringWords[int(entries.scoring)];
    // The finish entry awards whatever stands here.
    for (const auto field : bonusFields)
        (record.*field).clear();
    record.desempatEquips = "1";
    record.ordreEquips = "[punts] DESC,[llocs] DESC,primerClas;";
}

QString digitOf(const PassTieBreak& passes)
{
    constexpr int lastPassAlone = 7, beforeLastPass = 3;
    return QString::number(!passes.perUltimPas ? passes.llocs
            : passes.llocs == 0                ? lastPassAlone
                                               : beforeLastPass + passes.llocs);
}

QString fileOfKind(const QString& folder, const QString& kind)
{
    return joined(folder, "Datos de la Challenge " + kind + ".BAK");
}

/// The record of a series has room for the settings of its kind alone, and for those that are on. The other ones wait
/// beside it, each in the record of the kind that has no use for its field.
void keepBothKinds(const QString& folder, Entries entries, R record)
{
    for (const bool time : {false, true}) {
        entries.chooseKind(time);
        entries.storeIn(record, false);
        record.llistaEquips = entries.teamList;
        if (time)
            record.desempatGeneral = QString::number(entries.bestPlaces);
        for (size_t kind = 0; !time && kind < bonusFields.size(); ++kind)
            record.*bonusFields[kind] = fieldOf({true, entries.bonuses[kind].seconds});
        platform::writeBytes(fileOfKind(folder, record.tipus), record.writtenInto(R::empty()));
    }
}

/// A series that older versions have stored is as `record`, but for the finishing rule that the kind usually has.
R keptAs(const QString& kind, const QString& folder, R record)
{
    const auto bytes = platform::readBytes(fileOfKind(folder, kind));
    if (bytes && bytes->size() == R::length)
        return R::read(*bytes);
    record.acabar = finishingWords[kind == timeWord];
    return record;
}

Entries::Scoring scoringOf(const R& record)
{
    return Entries::Scoring(std::max<qsizetype>(scoringWords.indexOf(record.repartiment), 0));
}

/// Where a selection is while nothing is ranked by it. A series of another kind or category has others.
QString waitingSelection(const QString& folder, const QString& name, const Entries& entries)
{
    const QString& kind = entries.byTime ? timeWord : pointsWord;
    return joined(folder, name.chopped(4) + ' ' + kind + ' ' + entries.category + ".BAK");
}

void setSelectionAside(const QString& folder, const QString& name, const Entries& entries)
{
    if (platform::exists(joined(folder, name)))
        platform::replaceFile(joined(folder, name), waitingSelection(folder, name, entries));
}

/// Missing, or looked at or taken from the race and never changed: another category has others.
bool isUsual(const SelectionFiles& files, const common::Race& race, const QString& category)
{
    return files.areUsual() || readSelection(files.own) == SelectionFiles::ofRace(race, category).read();
}

/// Gives all races of the series a change, those that are ridden too. Returns what the operator should look at:
/// `failed` says which of them could not be changed, and why.
QStringList changeEachRace(
    common::Race& race, const std::function<QStringList(common::Race&)>& change, const platform::Text& failed)
{
    QStringList remarks;
    for (const QString& name : common::raceFolderNames(race.folderAround()))
        try {
            if (name == platform::nameOf(race.folder())) {
                remarks += change(race);
                continue;
            }
            common::Race other(race.installation(), joined(race.folderAround(), name));
            for (const QString& remark : change(other))
                remarks << name + ": " + remark;
        } catch (const platform::Failure& failure) {
            remarks << failed.with(name, failure.message());
        }
    return remarks;
}

/// Once the series has another rule of the last kilometres than `before`, all its races are ranked by it.
QStringList followLastKilometresRule(common::Race& race, const R& before)
{
    if (before.normativaVoltes == common::readSeriesRecord(race.folderAround()).normativaVoltes)
        return {};
    const auto follow = [&](common::Race& one) {
        one.store(common::Change::settings, [&](platform::Transaction& transaction) {
            platform::changeTogether(transaction, {files::raceRecord, files::tieBreaks});
            one.changeRecord([&](common::RegistreCursa& record) {
                followOrder(one, record, generalOptions(Occasion::of(one), before.normativaVoltes));
            });
        });
        return QStringList();
    };
    return changeEachRace(race, follow, text::lastKilometresRuleNotChanged);
}

/// Returns what the operator should look at.
QStringList takeCategory(common::Race& race, const QString& category)
{
    const bool hasOther = race.record().categoriaCursa != category;
    QStringList remarks
        = {racedata::changeRaces(race, [&](common::RegistreCursa& record) { putCategory(race, record, category); })};
    // A new race gets its categories with its own settings.
    if (hasOther && !race.database().isEmpty(tables::categories))
        remarks += actualitzaCategories(race);
    followCategory(race);
    remarks.removeAll({});
    return remarks;
}

/// Whether most of those who ride in the race could not if it were of this category: it is meant to have its own.
bool isForOtherRiders(const common::Race& race, const QString& category)
{
    const auto ridersIn = [&](const QString& raceCategory) {
        return racedata::countRows(race.database(), tables::riders,
            racedata::Condition::categories(racedata::zuzazivCategories(race.database(), raceCategory)));
    };
    return 2 * ridersIn(category) < ridersIn(race.record().categoriaCursa);
}

/// The other races that have their category from the series get the new one with it. All stages have theirs from it,
/// though one may have kept the former through a mistake.
QStringList followCategoryOfSeries(common::Race& race, const QString& former, const QString& category)
{
    if (former == category)
        return {};
    const auto follow = [&](common::Race& one) {
        const bool isFromSeries = one.record().isStageRace() || one.record().categoriaCursa == former;
        const bool follows = &one != &race && isFromSeries && !isForOtherRiders(one, category);
        return follows ? takeCategory(one, category) : QStringList();
    };
    return changeEachRace(race, follow, text::categoryNotChanged);
}

}

SeriesEntries SeriesEntries::of(const R& record, const common::Race& race)
{
    using common::RaceCategory;
    SeriesEntries entries;
    entries.category = !record.categoriaChallenge.isEmpty() ? record.categoriaChallenge
        : race.isTrackMeeting()                             ? race.installation().word(RaceCategory::pista)
                                                            : race.record().categoriaCursa;
    if (entries.category.isEmpty())
        entries.category = race.installation().word(defaultCategory(race.installation().sport()));
    entries.scoring = scoringOf(record);
    entries.teamList = record.llistaEquips;
    entries.onlyListedTeams = !record.llistaEquips.isEmpty();
    entries.mostRiders = record.maxCorredorsEquip;
    if (!record.isSetUp()) {
        entries.chooseKind(race.record().isStageRace());
        entries.mostRiders = race.record().maximCorredorsEquip;
        entries.jerseys[ofGeneral].isOn = true;
        entries.jerseys[ofTeams] = {record.senseClasEquips == 0, {}};
        return entries;
    }

    const R keptTimes = keptAs(timeWord, race.folderAround(), record);
    const R keptPoints = keptAs(pointsWord, race.folderAround(), record);
    const R& times = record.isByTime() ? record : keptTimes;
    const R& points = record.isByTime() ? keptPoints : record;
    const R& scopes = entries.isOfSchools(race.installation()) ? keptPoints : points;
    const auto finishesAll = [](const R& kind) { return kind.acabar == finishingWords[true]; };

    entries.byTime = record.isByTime();
    entries.finishesAll = finishesAll(record);
    entries.otherKindFinishesAll = finishesAll(entries.byTime ? keptPoints : keptTimes);
    entries.withPopularRiders = record.totsCorredors != u"N";
    entries.scaleByCategory = record.puntsPerCategoria == 1;
    entries.lastKilometresRule = times.normativaVoltes == 1;
    std::ranges::transform(bonusFields, entries.bonuses.begin(), [&](const auto field) {
        const Bonus bonus = bonusOf(times.*field);
        return bonus.isOn ? bonus : Bonus{false, bonusOf(keptPoints.*field).seconds};
    });
    entries.teamsBySumOfPlaces = times.desempatEquips == u"2";
    // Among times it only says whether everybody is listed.
    if (record.listsEverybody() == points.listsEverybody())
        entries.scoring = scoringOf(points);
    if (entries.scoring == Scoring::everybody && !entries.onlyListedTeams)
        entries.teamList = keptPoints.llistaEquips;
    std::ranges::transform(scopeFields, entries.scopes.begin(), [&](const auto& f) { return scopes.*f.isOn == u"si"; });
    if (points.isByPoints())
        entries.byBestPlaces = points.desempatGeneral != sumOfPlacesWord;
    if (const int places = (points.bestPlaces() > 0 ? points : keptTimes).bestPlaces(); places > 0)
        entries.bestPlaces = places;
    entries.passes = PassTieBreak::ofSeries(record.desempatPassos).value_or(PassTieBreak());
    entries.sprintsInRegularity = record.metesARegularitat == 1;
    entries.mountainsInRegularity = record.muntanyaARegularitat == 1;
    readJerseys(entries, record);
    entries.mostJerseys = record.maxMaillots;
    entries.penaltyAboveMost = record.penalMaxim;
    entries.fewestRiders = record.minCorredorsEquip;
    entries.penaltyBelowFewest = record.penalMinim;
    return entries;
}

SeriesEntries SeriesEntries::changesSince(const SeriesEntries& shown, SeriesEntries stored) const
{
    const auto take = [](const auto& entered, const auto& before, auto& value) {
        if (entered != before)
            value = entered;
    };
    const auto takeEach = [&](const auto... entries) { (take(this->*entries, shown.*entries, stored.*entries), ...); };
    using E = SeriesEntries;
    takeEach(&E::byTime, &E::category, &E::finishesAll, &E::otherKindFinishesAll, &E::withPopularRiders,
        &E::lastKilometresRule, &E::scoring, &E::teamList, &E::onlyListedTeams, &E::scopes, &E::scaleByCategory,
        &E::byBestPlaces, &E::bestPlaces, &E::teamsBySumOfPlaces, &E::passes, &E::sprintsInRegularity,
        &E::mountainsInRegularity, &E::mostJerseys, &E::mostRiders, &E::penaltyAboveMost, &E::fewestRiders,
        &E::penaltyBelowFewest);
    for (size_t kind = 0; kind < bonuses.size(); ++kind)
        take(bonuses[kind], shown.bonuses[kind], stored.bonuses[kind]);
    for (size_t row = 0; row < jerseys.size(); ++row)
        take(jerseys[row], shown.jerseys[row], stored.jerseys[row]);
    return stored;
}

bool SeriesEntries::isOfSchools(const common::Installation& installation) const
{
    return installation.raceCategory(category) == common::RaceCategory::escoles;
}

void SeriesEntries::storeIn(R& record, bool isOfSchools) const
{
    if (byTime)
        storeByTime(*this, record);
    else
        storeByPoints(*this, record, isOfSchools);
    record.categoriaChallenge = category;
    record.acabar = finishingWords[finishesAll];
    record.totsCorredors = withPopularRiders ? "S" : "N";
    record.normativaVoltes = byTime && lastKilometresRule;
    record.llistaEquips = onlyListedTeams ? teamList : QString();
    record.puntsPerCategoria = scaleByCategory;
    record.ordreRegularitat = "[puntsReg] DESC,[llocs] DESC,clasChallenge,dorsal;";
    record.desempatPassos = digitOf(passes);
    record.desempatMuntanya = passes.perUltimPas ? "2" : "1";
    record.metesARegularitat = sprintsInRegularity;
    record.muntanyaARegularitat = mountainsInRegularity;
    storeJerseys(*this, record);
    record.maxCorredorsEquip = mostRiders;
    record.penalMaxim = penaltyAboveMost;
    record.minCorredorsEquip = fewestRiders;
    record.penalMinim = penaltyBelowFewest;
}

void SeriesEntries::chooseKind(bool time)
{
    if (time != byTime)
        std::swap(finishesAll, otherKindFinishesAll);
    byTime = time;
}

void SeriesEntries::chooseScoring(Scoring chosen)
{
    if ((scoring == Scoring::everybody) != (chosen == Scoring::everybody))
        onlyListedTeams = chosen != Scoring::everybody && !teamList.isEmpty();
    scoring = chosen;
}

void SeriesEntries::toggle(Scope scope, const SeriesEntries& stored)
{
    const bool isOn = !scopes[scope];
    if (isOn && (scope == general || scope == laps))
        scopes = {};
    else if (isOn)
        scopes[general] = scopes[laps] = false;
    scopes[scope] = isOn;
    if (std::ranges::count(scopes, true) == 0)
        scopes = stored.scopes;
}

int SeriesEntries::jerseyRanks() const
{
    std::set<int> ranks = {1}; // of the general
    int withoutRank = 0;
    for (int row = ofGeneral + 1; row < ofTeams; ++row) {
        const Jersey& jersey = jerseys[size_t(row)];
        const int rank = jersey.priority.toInt();
        if (jersey.isOn && rank > 0)
            ranks.insert(rank);
        else if (jersey.isOn)
            ++withoutRank;
    }
    return int(ranks.size()) + withoutRank;
}

int SeriesEntries::roomForName(int row)
{
    return row == ofEspecial ? 25 : row == ofMarked1 || row == ofMarked2 ? 15 : 0;
}

SelectionFiles selectionFor(
    const SeriesEntries& entries, const SeriesEntries& stored, const common::Race& race, SelectionFiles::Which which)
{
    const QString folder = race.folderAround();
    const auto filesOf = [&](const QString& category) {
        return SelectionFiles::ofChallenge(race.installation().folders(), folder, category, which);
    };
    SelectionFiles files = filesOf(entries.category);
    if (entries.category != stored.category && isUsual(filesOf(stored.category), race, stored.category))
        files.own = waitingSelection(folder, platform::nameOf(files.own), entries);
    return files;
}

void takeSelectionBack(const QString& folder, const QString& name, const SeriesEntries& entries)
{
    const QString waiting = waitingSelection(folder, name, entries);
    if (!platform::exists(joined(folder, name)) && platform::exists(waiting))
        platform::replaceFile(waiting, joined(folder, name));
}

QString gravar(common::Race& race, const SeriesEntries& entries)
{
    const QString folder = race.folderAround();
    const R before = common::readSeriesRecord(folder);
    const SeriesEntries former = SeriesEntries::of(before, race);
    keepBothKinds(folder, entries, before);
    common::changeSeriesRecord(
        folder, [&](R& record) { entries.storeIn(record, entries.isOfSchools(race.installation())); });
    const R after = common::readSeriesRecord(folder);
    renameTables(folder, {before.nomPrimer1.mid(1), before.nomPrimer2.mid(1)},
        {after.nomPrimer1.mid(1), after.nomPrimer2.mid(1)});

    const bool scoresAsSchools = !entries.byTime && entries.isOfSchools(race.installation());
    const auto ranks
        = [&](SeriesEntries::Scope scope) { return entries.byTime || scoresAsSchools || entries.scopes[scope]; };
    const auto follow = [&](SelectionFiles::Which which, const QString& name, bool isRanked) {
        const bool isOfFormerCategory = selectionFor(entries, former, race, which).own != joined(folder, name);
        if (isOfFormerCategory || !isRanked)
            setSelectionAside(folder, name, former);
        if (isRanked)
            takeSelectionBack(folder, name, entries);
    };
    const bool areListed = ranks(SeriesEntries::general) || ranks(SeriesEntries::categories);
    follow(SelectionFiles::Which::groups, files::groupSelection, ranks(SeriesEntries::groups));
    follow(SelectionFiles::Which::categories, files::categorySelection, areListed);

    QStringList remarks = followLastKilometresRule(race, before);
    remarks += followCategoryOfSeries(race, former.category, entries.category);
    race.changeRecord([&](common::RegistreCursa& record) { record.maximCorredorsEquip = entries.mostRiders; });
    remarks += takeCategory(race, entries.category);

    const QString categories = joined(folder, files::categorySelection);
    // Without categories none would be ranked. Those of a new first race follow with its data.
    const bool bringsThem = esCursaNova(race) && race.record().numEtapa == 1;
    if (areListed && !platform::exists(categories) && !bringsThem)
        writeSelection(categories, SelectionFiles::ofRace(race).read());
    return remarks.join(u'\n');
}

CategorySelection rankedCategories(const SeriesEntries& entries, const SeriesEntries& stored, const common::Race& race)
{
    const auto own = readSelection(selectionFor(entries, stored, race, SelectionFiles::Which::categories).own);
    return own ? *own : SelectionFiles::ofRace(race, entries.category).read();
}

bool lacksGroups(const SeriesEntries& entries, const SeriesEntries& stored, const common::Race& race)
{
    if (entries.byTime || !entries.scopes[SeriesEntries::groups] || race.isTrackMeeting()
        || entries.isOfSchools(race.installation()))
        return false;
    const QString own = selectionFor(entries, stored, race, SelectionFiles::Which::groups).own;
    const auto groups = readSelection(
        platform::exists(own) ? own : waitingSelection(race.folderAround(), files::groupSelection, entries));
    return !groups
        || std::ranges::all_of(*groups, [](const CategoryEntry& group) { return group.categories.isEmpty(); });
}

void comprovaCategories(common::Series& series)
{
    if (!series.database().isEmpty(tables::categories))
        return;
    const platform::Database masters(
        joined(series.installation().folders().masters, files::mastersDatabase), platform::Database::Mode::readOnly);
    platform::Transaction transaction(series.database());
    racedata::copiaCategories(masters, transaction);
    transaction.commit();
}

}
