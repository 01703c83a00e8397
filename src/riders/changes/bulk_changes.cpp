#include "riders/changes/bulk_changes.h"

#include "capture/reads/stored_reads.h"
#include "capture/texts.h"
#include "platform/text/listed.h"
#include "racedata/bibs/bib_rules.h"
#include "racedata/categories/category_of_rider.h"
#include "racedata/entries/letters.h"
#include "racedata/entries/marks.h"
#include "racedata/entries/sanctions.h"
#include "racedata/laps/lap_files.h"
#include "racedata/laps/lap_setup.h"
#include "racedata/masters/ranking_points.h"
#include "racedata/ranking/classification.h"
#include "racedata/texts.h"
#include "racedata/timing/chip_reads.h"
#include "riders/changes/list_changes.h"
#include "riders/changes/repeated_bibs.h"
#include "riders/list/list_remarks.h"
#include "riders/other_stages.h"
#include "riders/texts.h"
#include "setup/texts.h"

namespace riders {

using platform::Transaction;
using racedata::Condition;
using racedata::Letters;

namespace {

template <Letters form>
void letters(Transaction& transaction, const QString& table)
{
    racedata::formataLletres(transaction, table, form);
}

QString askAboutHisCategory(const QString& question, const ListedRider& current)
{
    return QString("%1 ( %2 ) %3")
        .arg(question, current.categoria, text::borraranDefinitivamentBaseDadesGeneralNo.trimmed());
}

Condition hisCategory(const ListedRider& current)
{
    return {"categoria=?", {current.categoria}};
}

/// The regional cup keeps elite and junior riders only.
Condition otherCategories(const ListedRider&)
{
    return Condition::categories(common::CategorySet(
        {"CADET", "MA-30", "MA-40", "MA-50", "MA-60", "F-CAD", "F-M30", "F-M40", "F-M50", "F-M60"}));
}

void clearRankings(Transaction& transaction, const QString& table)
{
    using enum racedata::Ranking;
    for (const auto ranking : {UCI, UCIM, TORV, copa})
        esborraPunts(transaction, table, ranking);
}

/// The regional federation does not part the children's categories by years.
void joinChildrensYears(Transaction& transaction, const QString& table)
{
    struct Join {
        const char* first;
        const char* second;
        const char* both;
    };
    static constexpr Join joins[] = {{"PROM1", "PROM2", "PRBEN"}, {"BENJ1", "BENJ2", "BENJA"},
        {"PRIN1", "PRIN2", "PRINC"}, {"ALE-1", "ALE-2", "ALEVI"}, {"INF-1", "INF-2", "INFAN"},
        {"FPRO1", "FPRO2", "FPRBE"}, {"FBEN1", "FBEN2", "FBENJ"}, {"FPRI1", "FPRI2", "FPRIN"},
        {"FAL-1", "FAL-2", "FALEV"}, {"FIN-1", "FIN-2", "FINFA"}};
    for (const Join& join : joins)
        for (const char* code : {join.first, join.second})
            racedata::replaceCategory(transaction, table, code, join.both);
}

std::vector<racedata::Rider> ridersIn(const RiderTable& list, const Condition& condition)
{
    return racedata::readRows<racedata::Rider>(list.database(), list.name(),
        racedata::columnsNamed<racedata::Rider>({"dorsal", "nom", "cognom1", "cognom2", "DNI", "retirat"}),
        condition.where() + " ORDER BY dorsal", condition.values);
}

/// How many rows its connection has written so far.
int changesOf(const platform::Database& database)
{
    return database.number("SELECT total_changes()");
}

/// What `store` says, and the bibs that it has brought together in one race.
QStringList remarksOf(const RiderTable& list, const std::function<QString()>& store)
{
    const auto repeatedBibs = [&] { return list.isRace() ? comprovaDorsalsRepetits(*list.race()) : QString(); };
    const QString before = repeatedBibs();
    QStringList remarks = {store()};
    if (const QString now = repeatedBibs(); now != before)
        remarks.append(now);
    return remarks;
}

}

void BulkChange::run(Transaction& transaction, const QString& table) const
{
    if (work)
        work(transaction, table);
    else
        racedata::posaCamp(transaction, table, column, value);
}

QString BulkChange::questionAbout(const ListedRider& current) const
{
    return asked ? asked(question->trimmed(), current) : question->trimmed();
}

common::Loss BulkChange::lossIn(const RiderTable& list, const ListedRider& current) const
{
    return lossOf(list, questionAbout(current), ridersIn(list, deleted(current)));
}

ManyChanged storeMany(const RiderTable& list, const std::function<int(Transaction&)>& work)
{
    ManyChanged changed;
    changed.remarks = remarksOf(
        list, [&] { return list.store([&](Transaction& transaction) { changed.riders = work(transaction); }); });
    return changed;
}

ManyChanged changeMany(const RiderTable& list, const BulkChange& change, const ListedRider& current)
{
    int riders = 0;
    if (change.deleted) {
        const QStringList remarks = deleteMany(list, [&] {
            QList<int> ids;
            for (const racedata::Rider& rider : ridersIn(list, change.deleted(current)))
                ids.append(rider.id);
            riders = int(ids.size());
            return ids;
        });
        return {riders, remarks};
    }
    const auto work = [&](Transaction& transaction) {
        const int all = racedata::countRows(transaction, list.name());
        const int before = changesOf(transaction);
        change.run(transaction, list.name());
        riders = std::min(all, changesOf(transaction) - before); // some change a rider twice
    };
    const QStringList remarks = remarksOf(list, [&] { return storeWithIdentities(list, work); });
    return {riders, remarks};
}

namespace bulk {

// clang-format off
const BulkChange deleteCategory{text::borrarCorredors, text::totsCorredorsCategoria, nullptr, {}, {}, askAboutHisCategory, hisCategory};
const BulkChange deleteNotPreRegistered{text::borratNoPreInscrits, text::compteEstaOpcioBorraraTotsCoredores, nullptr, {}, {}, {}, [](const ListedRider&) { return racedata::noPreinscrits(); }};
const BulkChange keepCupCategories{text::borrarCorredors, text::segonsReglamentCopaBorraran, nullptr, {}, {}, {}, otherCategories};
const BulkChange markForTeams{text::marcarTotsCorredorsPuntuarEquips, text::compteContinuesPosarasMarcaPuntuarEquips, "fecha", "*"};
const BulkChange unmarkForTeams{text::desmarcarTotsMarcatsPuntuarEquips, text::compteContinuaBorrarasMarcaPuntuarEquips, "fecha", ""};
const BulkChange allFederated{text::marcatDeCorredors, text::estaOpcioMarcaraTotsFederats, "federado", "F"};
const BulkChange noneFederated{text::marcatDeCorredors, text::estaOpcioMarcaraTotsHaNo, "federado", "N"};
const BulkChange federatedCompete{text::marcatDeCorredors, text::estaOpcioMarcaraTotsCorredorsFederats, nullptr, {}, [](Transaction& t, const QString& table) { racedata::marcaCompeticioFederats(t, table); }};
const BulkChange allCompete{text::marcatDeCorredors, text::estaOpcioMarcaraTotsCompeticio, "competicion", "C"};
const BulkChange allPopular{text::marcatDeCorredors, text::estaOpcioMarcaraTotsPopulars, "competicion", "P"};
const BulkChange unmarkPreRegistered{text::marcatDeCorredors, text::estaOpcioDesmarcaraTotsCorredores, "preinscrito", ""};
const BulkChange clearRaceNumbers{text::cambiarLlocDeCursa, text::cuidadoEstaOpcioPosaraNumeroCursa, "numCursa", 0};
const BulkChange clearOrder{{}, {}, "orden", 0};
const BulkChange clearStartOrder{text::posarElCampOrdenA0, text::startOrderWillBeLost, "orden", 0};
const BulkChange joinChildren{text::cambiDeCategoriesInfantils, text::estaOpcioCambiaraTotesCategories, nullptr, {}, joinChildrensYears};
const BulkChange uciIdAsIdentity{text::cambiarDniPerUciId, text::cuidadoContinuesCambiarasTotsDniS, nullptr, {}, [](Transaction& t, const QString& table) { racedata::posaDNIIgualLlicencia(t, table); }};
const BulkChange liftSanctions{text::borrarSancionats, text::opcioBorraraTotsCorredorsMarcatsCom, nullptr, {}, [](Transaction& t, const QString& table) { racedata::posaSancio(t, table, {"hora<>'00:00:0000'", {}}, {}); }};
const BulkChange clearAllPoints{{}, {}, nullptr, {}, clearRankings};
const BulkChange clearCupPoints{{}, {}, "puntsVK", 0};
const BulkChange clearUciPlaces{{}, {}, nullptr, {}, [](Transaction& t, const QString& table) { racedata::esborraLlocsUCI(t, table); }};
const BulkChange nationFromUciCode{{}, {}, nullptr, {}, [](Transaction& t, const QString& table) { racedata::posaNacioUCI(t, table); }};

const BulkChange allCapitals{{}, {}, nullptr, {}, letters<Letters::majuscules>};
const BulkChange allSmallLetters{{}, {}, nullptr, {}, letters<Letters::minuscules>};
const BulkChange capitalsButFirstNames{{}, {}, nullptr, {}, letters<Letters::nomsEnMinuscules>};
const BulkChange abbreviateSponsors{{}, {}, nullptr, {}, letters<Letters::abreviaturaPublicitat>};
const BulkChange abbreviateClubs{{}, {}, nullptr, {}, letters<Letters::abreviaturaClub>};
// clang-format on

BulkChange deleteRace(int number)
{
    return {.title = text::borratCorredorsUnaCursa,
        .question = text::cuidadoOpcioBorraraTotsCorredorsCursa,
        .asked
        = [number](const QString& question, const ListedRider&) { return question + QString(" - %1").arg(number); },
        .deleted =
            [number](const ListedRider&) {
                return Condition{"numCursa=?", {number}};
            }};
}

}

QString whatStaysWithBibs(const RiderTable& list)
{
    const bool hasLaps = list.isRace() && !racedata::bibsWithLaps(list.race()->folder()).empty();
    return hasLaps ? QString(text::lapsStayWithBibs) : QString();
}

QString whatFollowsNewBib(const RiderTable& list, const racedata::Rider& before, const racedata::Rider& after)
{
    if (!list.isRace() || before.dorsal <= 0 || after.dorsal == before.dorsal)
        return {};
    const std::set<int> withLaps = racedata::bibsWithLaps(list.race()->folder());
    if (withLaps.contains(before.dorsal) || withLaps.contains(after.dorsal))
        return text::lapsStayWithBibs;
    return racedata::isRanked(before) ? QString(text::arrivalGoesWithRider) : QString();
}

QString whatFollowsNewChip(const RiderTable& list, const racedata::Rider& before, const racedata::Rider& after)
{
    const QString former = chipOf(before), chip = chipOf(after);
    if (!list.isRace() || chip.isEmpty() || chip == former)
        return {};
    QStringList told;
    const racedata::ReadsSinceStart reads = racedata::readsSinceStartOf(after, *list.race());
    if (reads.canBeTakenAgain)
        told.append(text::chipsWereReadSinceStart.with(after.dorsal, text::captureChips, text::conectar));
    if (reads.areKept && !former.isEmpty()) // else he gets one for the second run
        told.append(text::firstRunKeepsItsReads);
    std::set<int> others = capture::bibsOfChip(list.database(), chip);
    others.erase(after.dorsal);
    if (!others.empty())
        told.append(text::chipWasReadForOthers.with(platform::listed(others), after.dorsal, text::conectar));
    return told.join(u' ');
}

QString whatCountsInOtherRace(const RiderTable& list, const racedata::EntryRules& rules, const racedata::Rider& before,
    const racedata::Rider& after)
{
    const bool changesRace = list.isRace() && rules.raceOf(after) && rules.raceOf(after) != rules.raceOf(before);
    return changesRace && racedata::bibsWithLaps(list.race()->folder()).contains(after.dorsal)
        ? text::lapsOfOtherRace.with(after.dorsal, text::lapTiming)
        : QString();
}

QString whatCountsOfOwnStarts(const RiderTable& list)
{
    return !list.isRace() || racedata::haveOwnStarts(*list.race())
        ? QString()
        : text::groupsHaveStarts.with(text::tipusDeSortida.trimmed(), text::perGrups, text::startOneByOne);
}

QString BibNumbering::question(int position, int first) const
{
    QStringList words;
    if (fromCurrent)
        words << text::aPartirDeLaPosicio.trimmed() << QString::number(position);
    if (asksForFirst)
        words << text::posaraAPartir.trimmed() << QString::number(first);
    return (words << effect.trimmed()).join(u' ');
}

ManyChanged numberBibs(const RiderTable& list, const std::vector<int>& ids, const BibNumbering& how, int first,
    const racedata::EntryRules& rules)
{
    int riders = 0, losers = 0;
    const QString remark = list.store([&](Transaction& transaction) {
        const int before = changesOf(transaction);
        racedata::numeraDorsals(transaction, list.name(), ids, how.numbering, first, rules);
        riders = changesOf(transaction) - before;
        if (how.numbering == racedata::Numbering::consecutive)
            losers = alliberaDorsals(transaction, list.name(), rules);
    });
    return {riders,
        {losers > 0 ? text::bibsLost.with(losers) : QString(),
            list.isRace() ? comprovaDorsalsRepetits(*list.race()) : QString(), remark}};
}

namespace numberings {

using N = racedata::Numbering;
const BibNumbering all{N::consecutive, false, text::opcioPosaraCorrelatiusDesde1Tots};
const BibNumbering fromHere{
    N::consecutive, true, text::totsElsDorsalsCorrelatius, text::opcioPosaraPartirPosicioNoPodra};
const BibNumbering clearFromHere{N::none, true, text::posaraElsDorsalsA0};
const BibNumbering fillFromHere{
    N::onlyWithout, true, text::totsDorsalsEstiguin0Correlatius, text::opcioPosaraPartirPosicioNomesCanviara};
const BibNumbering clearAll{N::none, false, text::opcioPosara0TotsDorsalsNo};

}

}
