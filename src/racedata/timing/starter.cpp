#include "racedata/timing/starter.h"

#include "common/stored_names.h"
#include "common/values/names.h"
#include "racedata/timing/time_text.h"

#include <QHash>

#include <algorithm>
#include <map>

namespace racedata {

using common::RaceTime;

namespace {

using S = Starter;

constexpr QString S::*passes[] = {&S::tempsInter1, &S::tempsInter2, &S::tempsInter3, &S::tempsInter4};
constexpr QString S::*splits[] = {&S::totalInter1, &S::totalInter2, &S::totalInter3, &S::totalInter4};

const QStringList teamNames = {"nom", "cognom1", "cognom2", "categoria", "club", "publicitat", "numCursa"};
const QStringList riderNames
    = teamNames + QStringList{"abrClub", "nacio", "codiUCI", "DNI", "llicencia", "bonifTemps", "penalTemps"};
const QStringList timing = {"dorsal", "retirat", "orden", "tempsSortida", "sortit1", "tempsArribada", "temps",
    "centesimes", "orden2", "tempsSortida2", "sortit2", "tempsArribada2", "temps2", "centesimes2", "tempsTotal",
    "centesimesTotals", "tempsInter1", "tempsInter2", "tempsInter3", "tempsInter4", "totalInter1", "totalInter2",
    "totalInter3", "totalInter4", "arribada"};
const QStringList places = {"clasificacio", "ClasCat", "exequo", "puntometro"};

QString S::*arrivalColumn(TimingPoint at)
{
    return at.point > 0 ? passes[at.point - 1] : at.serie == 2 ? &S::tempsArribada2 : &S::tempsArribada;
}

void put(std::optional<RaceTime> time, QString& text, int& thousandths)
{
    text = time ? time->text() : QString();
    thousandths = time ? time->fraction() : 0;
}

Starters ofTrackEvent(const platform::Database& database, const QString& table)
{
    QHash<QString, Starter> named;
    for (const Starter& rider : readRows<Starter>(database, tables::riders, columnsNamed<Starter>(riderNames)))
        named.insert(rider.DNI.toUpper(), rider);

    const auto columns = columnsNamed<Starter>(QStringList{"DNI"} + timing + places);
    Starters starters;
    database.each(selectStatement(table, columns) + "ORDER BY id", {}, [&](const platform::Row& row) {
        if (const auto rider = named.constFind(row.text(1).toUpper()); rider != named.constEnd())
            takeRow(row, columns, starters.emplace_back(*rider));
    });
    return starters;
}

/// A best time moves everybody down by one place. All who move alike take one statement, which costs SQLite a third
/// of what one for each would.
void storePlaces(
    platform::Transaction& transaction, const QString& table, const Starters& before, const Starters& after)
{
    std::map<std::tuple<int, int, double, QString>, QStringList> idsByMove;
    for (size_t i = 0; i < after.size(); ++i) {
        const Starter &was = before[i], &is = after[i];
        const std::tuple move(
            is.clasificacio - was.clasificacio, is.ClasCat - was.ClasCat, is.puntometro - was.puntometro, is.exequo);
        if (move != std::tuple(0, 0, 0.0, was.exequo))
            idsByMove[move].append(QString::number(is.id));
    }
    const QString moving = "UPDATE " + platform::quotedName(table)
        + " SET clasificacio=clasificacio+?,ClasCat=ClasCat+?,puntometro=puntometro+?,exequo=?"
          " WHERE id IN (SELECT value FROM json_each(?))";
    for (const auto& [move, ids] : idsByMove) {
        const auto& [overall, inCategory, points, tie] = move;
        transaction.run(moving, {overall, inCategory, points, tie, QString(u'[' + ids.join(u',') + u']')});
    }
}

template <class Rows>
auto inStartOrder(Rows& starters, int serie)
{
    std::vector<decltype(starters.data())> list;
    for (auto& starter : starters)
        if (starter.order(serie) > 0)
            list.push_back(&starter);
    std::stable_sort(list.begin(), list.end(),
        [&](const Starter* a, const Starter* b) { return a->order(serie) < b->order(serie); });
    return list;
}

}

QString Starter::name() const
{
    if (cognom1.isEmpty() && nom.isEmpty())
        return publicitat.isEmpty() ? club : publicitat;
    return common::shownName(*this);
}

std::optional<RaceTime> Starter::start(int serie) const
{
    return timeOfText(serie == 2 ? tempsSortida2 : tempsSortida);
}

void Starter::setStart(int serie, std::optional<RaceTime> start)
{
    (serie == 2 ? tempsSortida2 : tempsSortida) = textOfTime(start);
}

std::optional<RaceTime> Starter::arrival(TimingPoint at) const
{
    return timeOfText(this->*arrivalColumn(at));
}

void Starter::setArrival(TimingPoint at, std::optional<RaceTime> arrival)
{
    this->*arrivalColumn(at) = textOfTime(arrival);
    if (const auto reads = chipReads.find(at); reads != chipReads.end())
        reads->second.decided = reads->second.times.size();
}

bool Starter::hasRead(TimingPoint at, RaceTime time) const
{
    const auto reads = chipReads.find(at);
    return reads != chipReads.end() && std::ranges::count(reads->second.times, time) > 0;
}

std::optional<RaceTime> Starter::time(TimingPoint at) const
{
    if (at.point > 0)
        return timeOfText(this->*splits[at.point - 1]);
    return at.serie == 2 ? timeOfText(temps2, centesimes2) : timeOfText(temps, centesimes);
}

void Starter::setTime(TimingPoint at, std::optional<RaceTime> time)
{
    if (at.point > 0)
        this->*splits[at.point - 1] = textOfTime(time);
    else if (at.serie == 2)
        put(time, temps2, centesimes2);
    else
        put(time, temps, centesimes);
}

std::optional<RaceTime> Starter::total() const
{
    return timeOfText(tempsTotal, centesimesTotals);
}

void Starter::setTotal(std::optional<RaceTime> total)
{
    put(total, tempsTotal, centesimesTotals);
}

template <>
const std::vector<ColumnOf<Starter>>& columnsOf<Starter>()
{
    // clang-format off
    static const std::vector<ColumnOf<S>> columns = {
        {"dorsal", &S::dorsal}, {"nom", &S::nom}, {"cognom1", &S::cognom1}, {"cognom2", &S::cognom2},
        {"categoria", &S::categoria}, {"club", &S::club}, {"abrClub", &S::abrClub}, {"publicitat", &S::publicitat},
        {"nacio", &S::nacio}, {"codiUCI", &S::codiUCI}, {"DNI", &S::DNI}, {"llicencia", &S::llicencia}, {"numCursa", &S::numCursa},
        {"retirat", &S::retirat}, {"arribada", &S::arribada},
        {"orden", &S::orden}, {"tempsSortida", &S::tempsSortida}, {"sortit1", &S::sortit1},
        {"tempsArribada", &S::tempsArribada}, {"temps", &S::temps}, {"centesimes", &S::centesimes},
        {"orden2", &S::orden2}, {"tempsSortida2", &S::tempsSortida2}, {"sortit2", &S::sortit2},
        {"tempsArribada2", &S::tempsArribada2}, {"temps2", &S::temps2}, {"centesimes2", &S::centesimes2},
        {"tempsTotal", &S::tempsTotal}, {"centesimesTotals", &S::centesimesTotals},
        {"bonifTemps", &S::bonifTemps}, {"penalTemps", &S::penalTemps},
        {"tempsInter1", &S::tempsInter1}, {"tempsInter2", &S::tempsInter2},
        {"tempsInter3", &S::tempsInter3}, {"tempsInter4", &S::tempsInter4},
        {"totalInter1", &S::totalInter1}, {"totalInter2", &S::totalInter2},
        {"totalInter3", &S::totalInter3}, {"totalInter4", &S::totalInter4},
        {"clasificacio", &S::clasificacio}, {"ClasCat", &S::ClasCat}, {"exequo", &S::exequo},
        {"puntometro", &S::puntometro},
    };
    // clang-format on
    return columns;
}

Starters readStarters(const platform::Database& database, const QString& table)
{
    if (table != tables::riders && table != tables::teams)
        return ofTrackEvent(database, table);
    const QStringList& names = table == tables::teams ? teamNames : riderNames;
    return readRows<Starter>(database, table, columnsNamed<Starter>(names + timing + places), "ORDER BY id");
}

void storeStarters(
    platform::Transaction& transaction, const QString& table, const Starters& before, const Starters& after)
{
    static const auto columns = columnsNamed<Starter>(timing);
    changeRows(transaction, table, before, after, columns);
    storePlaces(transaction, table, before, after);
}

std::vector<Starter*> startListOf(Starters& starters, int serie)
{
    return inStartOrder(starters, serie);
}

std::vector<const Starter*> startListOf(const Starters& starters, int serie)
{
    return inStartOrder(starters, serie);
}

}
