#include "setup/series/series_entries.h"

#include "common/values/typed_over.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/ranking/bonuses.h"
#include "setup/ties/tie_break_preset.h"

#include <set>

namespace setup {

namespace {

using R = common::RegistreChallenge;
using Entries = SeriesEntries;
using common::takeChange;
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
        seconds = racedata::bonusSeconds(field, ++place);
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
    const auto takeEach
        = [&](const auto... entries) { (takeChange(this->*entries, shown.*entries, stored.*entries), ...); };
    using E = SeriesEntries;
    takeEach(&E::byTime, &E::category, &E::finishesAll, &E::otherKindFinishesAll, &E::withPopularRiders,
        &E::lastKilometresRule, &E::scoring, &E::teamList, &E::onlyListedTeams, &E::scopes, &E::scaleByCategory,
        &E::byBestPlaces, &E::bestPlaces, &E::teamsBySumOfPlaces, &E::passes, &E::sprintsInRegularity,
        &E::mountainsInRegularity, &E::mostJerseys, &E::mostRiders, &E::penaltyAboveMost, &E::fewestRiders,
        &E::penaltyBelowFewest);
    for (size_t kind = 0; kind < bonuses.size(); ++kind)
        takeChange(bonuses[kind], shown.bonuses[kind], stored.bonuses[kind]);
    for (size_t row = 0; row < jerseys.size(); ++row)
        takeChange(jerseys[row], shown.jerseys[row], stored.jerseys[row]);
    return stored;
}

bool SeriesEntries::isOfSchools(const common::Installation& installation) const
{
    return installation.raceCategory(category) == common::RaceCategory::escoles;
}

QString SeriesEntries::kindWord() const
{
    return byTime ? timeWord : pointsWord;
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

void SeriesEntries::keepBothKinds(const QString& folder, R record) const
{
    for (const bool time : {false, true}) {
        SeriesEntries entries = *this;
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

}
