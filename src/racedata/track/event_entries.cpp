#include "racedata/track/event_entries.h"

#include "common/stored_names.h"
#include "common/values/names.h"
#include "platform/failure.h"
#include "platform/text/numbers.h"
#include "racedata/bibs/files_by_bib.h"
#include "racedata/entries/lost_laps.h"
#include "racedata/entries/paired_riders.h"
#include "racedata/rider.h"
#include "racedata/texts.h"
#include "racedata/track/points_rules.h"
#include "racedata/track/registered_bibs.h"
#include "racedata/track/round_files.h"

#include <map>

namespace racedata {

using platform::quotedName;

namespace {

/// When somebody gains a lap all others lose one, whether they ride or not.
Condition withResult(const platform::Database& database, const QString& event)
{
    return {"(retirat=? OR puntos<>0 OR voltesG<>0 OR voltesP<>?)",
        {letterOf(Status::arrived), lapsLostByMost(database, event)}};
}

}

QString faultOfIdentity(const platform::Database& database, const QString& DNI)
{
    if (DNI.trimmed().isEmpty())
        return text::eventNeedsIdentity;
    QMap<QString, QString> riders; // who is registered twice is still one
    for (const Rider& rider : readRows<Rider>(database, tables::riders,
             columnsNamed<Rider>({"dorsal", "nom", "cognom1", "cognom2"}), "WHERE DNI=?", {DNI}))
        riders.insert(fullNameKey(rider), common::bibAndName(rider));
    return riders.size() > 1 ? text::eventNeedsOwnIdentity.with(riders.values().join("; "), DNI) : QString();
}

bool buscaCorredorProva(const platform::Database& database, const QString& event, const QString& DNI)
{
    return !DNI.isEmpty() && countRows(database, event, {"DNI=?", {DNI}}) > 0;
}

bool hasEventResult(const platform::Database& database, const QString& event, const QString& DNI)
{
    return countRows(database, event, Condition{"DNI=?", {DNI}} && withResult(database, event)) > 0;
}

bool hasResults(const platform::Database& database, const QString& event)
{
    return database.hasTable(event) && countRows(database, event, withResult(database, event)) > 0;
}

QSet<int> ridersWithPartners(const platform::Database& database, const QString& event, const Condition& entrants)
{
    QSet<int> riders;
    const QString bib = "iif(dorsal>0,dorsal,-id)"; // riders without one are no pair
    if (database.hasTable(event))
        database.each(QString("SELECT id FROM %1 WHERE DNI IN (SELECT DNI FROM %2 WHERE %3 IN (SELECT %3 FROM %2%4))")
                          .arg(tables::riders, quotedName(event), bib, entrants.where()),
            entrants.values, [&](const platform::Row& row) { riders.insert(row.number(0)); });
    return riders;
}

QSet<int> ridersWhoStarted(const common::Race& meeting, const QString& event)
{
    Condition started = withResult(meeting.database(), event);
    const QStringList bibs = platform::textsOf(bibsInRiddenRounds(meeting.folder(), event));
    started = started || Condition{"dorsal IN (" + bibs.join(u',') + ')', {}};
    // Who is withdrawn in a race for points gave up; elsewhere he may just have no time. Of a Madison pair one always
    // is.
    if (disciplineOf(event).isRiddenForPoints())
        started = started
            || Condition{
                "dorsal NOT IN (SELECT dorsal FROM " + quotedName(event) + (!Condition::hasWithdrawn()).where() + ')',
                {}};
    return ridersWithPartners(meeting.database(), event, started);
}

int insereixCorredorProva(platform::Transaction& transaction, const common::Race& meeting, const QString& event,
    const QString& DNI, int dorsal)
{
    if (const QString fault = faultOfIdentity(transaction, DNI); !fault.isEmpty())
        throw platform::Failure(fault);
    const bool mayShare = dorsal == 0 || disciplineOf(event) == Discipline::Name::madison;
    const auto given = mayShare ? dorsal : freeEventBib(transaction, event, dorsal);
    if (!given)
        throw platform::Failure(text::noFreeEventBib.with(dorsal));
    transaction.run("INSERT INTO " + quotedName(event) + " (DNI,dorsal,retirat) VALUES (?,?,?)",
        {DNI, *given, letterOf(Status::notArrived)});
    const int entered = int(transaction.lastId());
    if (*given != dorsal && countRows(transaction, tables::riders, {"DNI=? AND dorsal=?", {DNI, dorsal}}) > 0)
        awaitRegisteredBib(transaction, DNI, *given, dorsal);
    if (disciplineOf(event).isRiddenForPoints()
        && PointsRules::llegirDesempats(meeting, event).codiVoltes == PointsRules::Laps::comeFirst)
        loseLapsOfMost(transaction, event, entered, {"voltes", "voltesP", "voltesG"});
    return *given;
}

QString esborraCorredorProva(platform::Transaction& transaction, const QString& event, const QString& DNI)
{
    return esborraInscrits(transaction, event, {"DNI=?", {DNI}});
}

QString canviaDorsalProva(platform::Transaction& transaction, const QString& event, const QString& DNI, int dorsal)
{
    FilesByBib files(transaction, event);
    leaveResultToPartner(transaction, event, {"DNI=? AND dorsal<>?", {DNI, dorsal}});
    transaction.run("UPDATE " + quotedName(event) + " SET dorsal=? WHERE DNI=?", {dorsal, DNI});
    return files.follow();
}

std::optional<int> freeEventBib(const platform::Database& database, const QString& event, int from)
{
    int free = from;
    database.each("SELECT dorsal FROM " + quotedName(event) + " WHERE dorsal>=? ORDER BY dorsal", {from},
        [&](const platform::Row& row) { free += row.number(0) == free; });
    return free <= highestBib ? std::optional(free) : std::nullopt;
}

void leaveResultToPartner(platform::Transaction& transaction, const QString& event, const Condition& leaving)
{
    if (disciplineOf(event) != Discipline::Name::madison)
        return;
    const QString table = quotedName(event);
    const QString they = "(SELECT id FROM " + table + leaving.where() + ")";
    const auto pairs = transaction.database().read("SELECT holder.id,min(partner.id) FROM " + table + " holder JOIN "
            + table + " partner USING (dorsal) WHERE dorsal>0 AND holder.noms<>'' AND holder.id IN " + they
            + " AND partner.id NOT IN " + they + " GROUP BY holder.id",
        leaving.valuesBehind(leaving.values),
        [](const platform::Row& row) { return std::pair(row.number(0), row.number(1)); });

    QStringList result = transaction.database().columns(event);
    result.removeIf([](const QString& column) { return column == u"id" || column == u"DNI"; });
    for (const auto& [holder, partner] : pairs) {
        transaction.run(QString("REPLACE INTO %1 (id,DNI,%2) SELECT partner.id,partner.DNI,holder.%3 FROM %1 holder,%1 "
                                "partner WHERE holder.id=? AND partner.id=?")
                            .arg(table, result.join(u','), result.join(",holder.")),
            {holder, partner});
        transaction.run(
            "REPLACE INTO " + table + " (id,DNI,dorsal,retirat) SELECT id,DNI,dorsal,? FROM " + table + " WHERE id=?",
            {letterOf(Status::notArrived), holder});
    }
}

std::vector<int> unpairedBibs(const std::vector<Entrant>& entrants)
{
    std::map<int, int> riders;
    for (const Entrant& entrant : entrants)
        ++riders[entrant.dorsal];
    std::vector<int> unpaired;
    for (const auto& [dorsal, count] : riders)
        if (dorsal > 0 && count != 2)
            unpaired.push_back(dorsal);
    return unpaired;
}

void formaParelles(std::vector<Entrant>& entrants)
{
    std::map<int, std::vector<Entrant*>> byBib;
    for (Entrant& entrant : entrants)
        byBib[entrant.dorsal].push_back(&entrant);

    const auto claim = [](const Entrant* each) { return std::pair(each->hasResult(), !each->noms.isEmpty()); };
    for (auto& [dorsal, riders] : byBib) {
        if (dorsal == 0 || riders.size() != 2)
            continue;
        if (claim(riders[0]) > claim(riders[1]))
            std::swap(riders[0], riders[1]);
        Entrant& partner = *riders[0];
        Entrant& carrier = *riders[1];

        if (carrier.noms.isEmpty() && carrier.retirat == Status::withdrawn)
            carrier.retirat = Status::notArrived;
        carrier.noms = partner.cognom1 + u'-' + carrier.cognom1;
        carrier.DNIcorredors = partner.DNI + u',' + carrier.DNI;
        partner.retirat = Status::withdrawn;
        partner.noms.clear();
        partner.DNIcorredors.clear();
    }
}

}
