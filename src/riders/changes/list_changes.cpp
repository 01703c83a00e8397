#include "riders/changes/list_changes.h"

#include "common/race/race_database.h"
#include "common/stored_names.h"
#include "common/values/typed_over.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/text/in_lines.h"
#include "platform/text/numbers.h"
#include "racedata/backups.h"
#include "racedata/bibs/bib_rules.h"
#include "racedata/categories/category_of_rider.h"
#include "racedata/entries/find_rider.h"
#include "racedata/entries/marks.h"
#include "racedata/entries/registration.h"
#include "racedata/entries/sanctions.h"
#include "racedata/entries/transponders.h"
#include "racedata/masters/ranking_points.h"
#include "racedata/track/track_events.h"
#include "riders/changes/bulk_changes.h"
#include "riders/entry/entry_fields.h"
#include "riders/kind_rules.h"
#include "riders/other_stages.h"
#include "riders/texts.h"

namespace riders {

using racedata::Condition;
using racedata::Rider;

namespace {

constexpr auto finalOrder = "orden";

constexpr auto hasResult = "retirat<>?";
constexpr auto hasResultOrStart
    = "retirat<>? OR tempsSortida<>'' OR difTemps GLOB '*[1-9]*' OR bonifManual GLOB '*[1-9]*'";

/// Of the riders here, by their ids: for whom that holds in another stage.
QSet<int> knownElsewhere(const QStringList& databases, const KnownHere& known, const QString& condition)
{
    QSet<int> riders;
    for (const QString& path : databases) {
        if (!common::isRaceDatabase(path))
            continue;
        const platform::Database database(path);
        const auto found = known.foundIn(database, tables::riders);
        database.each("SELECT id FROM " + tables::riders + " WHERE " + condition,
            {racedata::letterOf(racedata::Status::notArrived)},
            [&](const platform::Row& row) { riders.insert(found.value(row.number(0))); });
    }
    return riders;
}

/// Where another list has those riders of this one.
Condition rowsOfThem(const platform::Database& database, const QString& list, const KnownHere& known,
    const std::function<bool(int id)>& areThey)
{
    auto found = known.foundIn(database, list);
    found.removeIf([&](const auto& row) { return !areThey(row.value()); });
    return Condition::riders(found.keys());
}

/// Says what could not be reached there, and which places at passes are nobody's now.
QStringList esborraElsewhere(
    const QStringList& databases, const KnownHere& known, const std::function<bool(int id)>& isLeaving)
{
    QStringList remarks;
    for (const QString& path : databases) {
        try {
            platform::Database database(path);
            platform::Transaction transaction(database);
            const QString remark = racedata::esborraInscrits(
                transaction, tables::riders, rowsOfThem(transaction, tables::riders, known, isLeaving));
            transaction.commit();
            if (!remark.isEmpty())
                remarks.append(platform::nameOf(platform::folderOf(path)) + ": " + remark);
        } catch (const platform::Failure& failure) {
            remarks.append(path + ": " + failure.message());
        }
    }
    return remarks;
}

enum class Chosen { oneByOne, byRule };

/// `whom` gives the ids.
QStringList esborra(const RiderTable& table, const std::function<QList<int>()>& whom, Chosen chosen)
{
    const OtherLists elsewhere = OtherLists::of(table);
    const KnownHere known = elsewhere.isEmpty() ? KnownHere() : KnownHere(table.database(), table.name());
    const QSet<int> staying
        = chosen == Chosen::byRule ? knownElsewhere(elsewhere.databases, known, hasResult) : QSet<int>();
    QList<int> leaving;
    QStringList remarks;
    table.store([&](platform::Transaction& transaction) {
        leaving = whom();
        const bool isCopied = chosen == Chosen::byRule && !leaving.isEmpty();
        // Of several deletions in a row the first one's copy stays, so that all can be taken back.
        if (isCopied && !racedata::isFromBeforeDeletion(transaction, table.name(), racedata::automaticBackup))
            table.backUp(transaction);
        for (const QString& event : elsewhere.events)
            remarks.append(racedata::esborraInscrits(transaction, event,
                rowsOfThem(transaction, event, known, [&](int id) { return leaving.contains(id); })));
        remarks.append(racedata::esborraInscrits(transaction, table.name(), Condition::riders(leaving)));
        if (isCopied)
            racedata::noteDeletion(transaction, table.name(), racedata::automaticBackup);
    });
    remarks.removeAll({});
    return remarks + esborraElsewhere(elsewhere.databases, known, [&](int id) {
        return leaving.contains(id) && !staying.contains(id);
    });
}

/// The other stages, and the master of the tour. Everybody is registered in the first stage: a list that is emptied
/// elsewhere is nobody's deletion there.
QStringList emptiedWith(const RiderTable& table)
{
    const bool isOfLaterStage = table.isRace() && table.race()->record().numEtapa > 1;
    return isOfLaterStage ? QStringList() : OtherLists::of(table).databases;
}

/// A Failure says that somebody has deleted him while the operator was asked.
Condition rowsNow(const RiderTable& table, const Rider& rider)
{
    table.stored(rider.id);
    return racedata::rowsOf(rider);
}

QString legIn(const std::vector<Rider>& team, const Rider& rider, Leg leg)
{
    const bool isFree = std::ranges::find(team, rider.copa, &Rider::copa) == team.end();
    return leg == Leg::asBefore && isLeg(rider.copa) && isFree ? rider.copa : racedata::freeLeg(team);
}

}

QStringList esborraCorredors(const RiderTable& table, const std::vector<Rider>& riders)
{
    QList<int> ids;
    for (const Rider& rider : riders)
        ids.append(rider.id);
    return esborra(
        table, [&] { return ids; }, Chosen::oneByOne);
}

QStringList deleteMany(const RiderTable& table, const std::function<QList<int>()>& whom)
{
    return esborra(table, whom, Chosen::byRule);
}

QStringList emptyList(const RiderTable& table)
{
    const QStringList elsewhere = emptiedWith(table);
    const KnownHere known = elsewhere.isEmpty() ? KnownHere() : KnownHere(table.database(), table.name());
    const QSet<int> staying = knownElsewhere(elsewhere, known, hasResultOrStart);
    table.store([&](platform::Transaction& transaction) {
        racedata::buidaInscrits(transaction, table.name()); // what a meeting's events have waits for the next list
        if (table.isRace())
            racedata::buidarTaula(transaction, tables::teams);
    });
    return esborraElsewhere(elsewhere, known, [&](int id) { return !staying.contains(id); });
}

const std::vector<ListMark>& listMarks()
{
    static const std::vector<ListMark> marks = {
        {text::marcarCopes, When::cups, "copa"},
        {text::marcarClasEquips, When::teamMarksOrMaster, "fecha"},
        {text::marcarFederads, When::dayLicences, "federado"},
        {text::marcarCompeticio, When::dayLicences, "competicion"},
        {text::corredorsPreInscrits, When::race, "preinscrito"},
        {text::triaLaCursaQueCorrera, When::repeatedCategories, "numCursa"},
        {text::markFor, When::clas1, "clas1"},
        {text::markFor, When::clas2, "clas2"},
        {text::markFor, When::clas3, "clas3"},
        {text::markFor, When::clas4, "clas4"},
        {text::treureOrdrePunts, When::race, finalOrder, ColumnSet::punts},
    };
    return marks;
}

QString captionOf(const ListMark& mark, const ListSetting& setting)
{
    const QString clas = setting.clasOf(mark.when);
    return clas.isEmpty() ? mark.caption.trimmed() : mark.caption.with(clas);
}

QString commuta(const RiderTable& table, const ListMark& mark, int id, int races)
{
    const QString column = mark.column;
    return table.store([&](platform::Transaction& transaction) {
        const Rider rider = table.stored(id);
        if (column == finalOrder) {
            racedata::posaOrdreFinal(transaction, table.name(), id);
            return;
        }
        platform::Value value = rider.numCursa >= 1 && rider.numCursa < races ? rider.numCursa + 1 : 1;
        if (column != "numCursa")
            value = racedata::commutada(
                column, std::get<QString>(racedata::valueOf(rider, *racedata::findColumn<Rider>(column))));
        // In another race of the day he has a row of its own.
        const bool isOfRace = column == "numCursa";
        racedata::posaCamp(
            transaction, table.name(), column, value, isOfRace ? Condition::rider(id) : racedata::rowsOf(rider));
    });
}

BibAnswer cambiaDorsal(const RiderList& list, const Rider& rider, const QString& typed, Leg leg)
{
    const auto bib = platform::parseWhole(typed);
    if (!bib || *bib > racedata::highestBib)
        return {text::canviarDorsalValors09999.trimmed()};
    if (*bib == rider.dorsal)
        return {};
    const bool isForTeam = rules::isRelay.holdsFor(list.rules().kind) && *bib > 0;
    const racedata::EntryRules rules = list.rules();
    const RiderTable& table = list.table();
    // Who rides two races of the day under two bibs keeps the other one.
    const Condition underThisBib = racedata::rowsOf(rider) && Condition{"id=? OR dorsal=?", {rider.id, rider.dorsal}};
    Rider changed = rider;
    changed.dorsal = *bib;
    const auto whoHasIt = [&] { return comprovaDorsalEntrat(table.database(), table.name(), changed, rules); };
    auto taken = whoHasIt();
    int worn = rider.dorsal;
    bool ridesAsExpected = true;
    QString remark;
    if (!refuses(taken))
        remark = table.store([&](platform::Transaction& transaction) {
            // Another computer may just have given it away, or given him another one.
            taken = whoHasIt();
            worn = table.stored(rider.id).dorsal;
            if (refuses(taken) || worn != rider.dorsal)
                return;
            if (isForTeam) {
                const std::vector<Rider> team = racedata::ridersWithBib(transaction, table.name(), *bib);
                changed.copa = legIn(team, rider, leg);
                ridesAsExpected = changed.copa == rider.copa && changed.copa == racedata::freeLeg(team);
                racedata::posaCamp(transaction, table.name(), "copa", changed.copa, underThisBib);
            }
            racedata::posaCamp(transaction, table.name(), "dorsal", *bib, underThisBib);
        });
    if (refuses(taken))
        return {taken->message, taken->dorsalLliure <= racedata::highestBib ? taken->dorsalLliure : 0};
    if (worn != rider.dorsal && worn != *bib) {
        common::TypedOver refused;
        refused.add(typed, QString::number(worn));
        return {refused.words(), worn};
    }
    if (taken)
        remark = (taken->message + u'\n' + remark).trimmed();
    if (leg == Leg::asBefore && !ridesAsExpected)
        remark = (text::ridesOtherLeg.with(common::shownName(rider), changed.copa) + u'\n' + remark).trimmed();
    return {.remark = remark};
}

void sanciona(const RiderTable& table, const Rider& rider, std::optional<QDate> end)
{
    table.store([&](platform::Transaction& transaction) {
        racedata::posaSancio(transaction, table.name(), rowsNow(table, rider), end);
    });
}

QString chipOf(const Rider& rider)
{
    const QString chip = rider.nTransponder.trimmed();
    return chip == u'0' ? QString() : chip;
}

void cambiaXip(const RiderTable& table, const Rider& rider, const QString& nTransponder)
{
    table.store([&](platform::Transaction& transaction) {
        racedata::posaTransponder(transaction, table.name(), nTransponder, rowsNow(table, rider));
    });
}

QString canviaCategoria(const RiderList& list, const Rider& rider, const QString& categoria)
{
    Rider changed = rider;
    changed.categoria = categoria;
    const RiderTable& table = list.table();
    const racedata::EntryRules rules = list.rules();
    const QString remark = table.store([&](platform::Transaction& transaction) {
        if (const auto taken = comprovaDorsalCanviCursa(transaction, table.name(), rider, changed, rules))
            throw platform::Failure(taken->message);
        racedata::posaCamp(transaction, table.name(), "categoria", categoria, rowsNow(table, rider));
    });
    return QString(remark + u'\n' + whatCountsInOtherRace(table, rules, rider, changed)).trimmed();
}

QString changeWholeCategory(const RiderTable& table, const QString& from, const QString& to)
{
    return platform::inLines(storeMany(table, [&](platform::Transaction& transaction) {
        return racedata::replaceCategory(transaction, table.name(), from, to);
    }).remarks);
}

QString posa(const RiderTable& table, const Rider& rider, const QString& column, const platform::Value& value)
{
    return table.store([&](platform::Transaction& transaction) {
        racedata::posaCamp(transaction, table.name(), column, value, rowsNow(table, rider));
    });
}

}
