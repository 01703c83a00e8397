#include "challenge/standings/stored_standings.h"

#include "challenge/standings/histories.h"
#include "common/series/series_record.h"
#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/tables/former_files.h"
#include "racedata/entries/paired_riders.h"

#include <cmath>

namespace challenge {

using common::RegistreChallenge;

namespace {

const QString secondTeams = QStringLiteral("equips2");

/// The members that are stored as they are: all but those whose column is written from the results.
template <class Row>
racedata::Columns<Row> plainColumns(const std::vector<WorkedColumn<Row>>& worked)
{
    auto columns = racedata::allColumns<Row>();
    std::erase_if(columns, [&](const auto* column) {
        return std::ranges::any_of(worked, [&](const auto& other) { return qstricmp(other.name, column->name) == 0; });
    });
    return columns;
}

template <class Row>
QStringList columnNames(const racedata::Columns<Row>& plain, const std::vector<WorkedColumn<Row>>& worked)
{
    QStringList names = {"id"};
    for (const auto* column : plain)
        names.append(column->name);
    for (const auto& column : worked)
        names.append(column.name);
    return names;
}

template <class Row>
void storeRows(platform::Transaction& transaction, const QString& table, const std::vector<Row>& rows,
    const std::vector<WorkedColumn<Row>>& worked)
{
    const auto plain = plainColumns(worked);
    const QString insert = platform::insertStatement(table, columnNames(plain, worked));

    transaction.run("DELETE FROM " + table + " WHERE id>0");
    platform::Values values;
    for (const Row& row : rows) {
        values = {row.id};
        for (const auto* column : plain)
            values.push_back(racedata::valueOf(row, *column));
        for (const auto& column : worked)
            values.push_back(column.write(row));
        transaction.run(insert, values);
    }
}

template <class Row>
std::vector<Row> readRows(const platform::Database& database, const QString& table, size_t races,
    const std::vector<WorkedColumn<Row>>& worked)
{
    auto plain = racedata::allColumns<Row>();
    // A series from before lacks some while it lies where nobody can write.
    const QStringList present = database.columns(table);
    std::erase_if(plain, [&](const auto* column) { return !present.contains(column->name, Qt::CaseInsensitive); });
    const QStringList names = columnNames(plain, worked);
    // Riders who were entered after the last computation have no results yet.
    const QString select = "SELECT " + names.join(u',') + " FROM " + table + " WHERE llocsEtapa<>'' ORDER BY id";
    return database.read(select, {}, [&](const platform::Row& stored) {
        Row row;
        racedata::takeRow(stored, plain, row);
        row.results.resize(races);
        for (int place = int(plain.size()) + 1; const auto& column : worked) {
            if (column.read)
                column.read(stored.text(place), row);
            ++place;
        }
        return row;
    });
}

struct CountedField {
    QString RegistreChallenge::*field;
    int CountedRace::*count;
};
constexpr CountedField countedFields[] = {
    {&RegistreChallenge::historial3, &CountedRace::started},
    {&RegistreChallenge::historial4, &CountedRace::classified},
    {&RegistreChallenge::historial5, &CountedRace::withdrawn},
    {&RegistreChallenge::historial6, &CountedRace::outsideLimit},
};
constexpr int countWidth = 4;

/// For which lists the stored standings were made.
const QString listsFile = "llistesClassificades.dat";

/// Whose points are compared with each other.
QStringList listsOf(const common::Series& series, const RegistreChallenge& settings)
{
    return QStringList{settings.perGeneral, settings.perGrups, settings.perCategories, settings.perVoltes}
    + platform::linesIn(series.file(files::groupSelection)) + platform::linesIn(series.file(files::categorySelection));
}

}

std::vector<CountedRace> countedRaces(const common::Series& series, const RegistreChallenge& record)
{
    const QString letters = series.database()
                                .readOne("SELECT TipoCursa FROM master WHERE TipoCursa<>'' LIMIT 1", {},
                                    [](const platform::Row& row) { return row.text(0); })
                                .value_or(QString());
    const QStringList names = series.raceNames();
    std::vector<CountedRace> races;
    for (qsizetype i = 0; i < letters.size(); ++i) {
        CountedRace& race = races.emplace_back(CountedRace{names.value(i)});
        takeLetter(letters[i], race);
        race.km = numberIn(slotOf(record.historial1, i, countWidth)) / 10;
        if (const auto time = timeIn(slotOf(record.historial2, i, timeWidth)); time != common::RaceTime())
            race.winnerTime = time;
        for (const auto& [field, count] : countedFields)
            race.*count = int(numberIn(slotOf(record.*field, i, countWidth)));
    }
    return races;
}

Standings readStandings(const common::Series& series)
{
    Standings standings;
    standings.settings = common::readSeriesRecord(series.folder());
    standings.races = countedRaces(series, standings.settings);
    const size_t races = standings.races.size();
    const auto ofTeams = workedTeamColumns(standings);
    standings.riders = readRows(series.database(), tables::riders, races, workedRiderColumns(standings));
    for (RiderStanding& rider : standings.riders)
        rider.llocsCatPort = rider.llocsMunt;
    standings.teams = readRows(series.database(), tables::teams, races, ofTeams);
    standings.teams2 = readRows(series.database(), secondTeams, races, ofTeams);
    return standings;
}

void storeStandings(platform::Transaction& transaction, const Standings& standings, const QList<int>& kept)
{
    const auto ofTeams = workedTeamColumns(standings);
    // Out of the way of the others, whose ids begin with 1; then behind them.
    for (const int id : kept)
        transaction.run("UPDATE master SET id=-id WHERE id=?", {id});
    storeRows(transaction, tables::riders, standings.riders, workedRiderColumns(standings));
    for (const int id : kept)
        transaction.run("UPDATE master SET id=(SELECT max(0,max(id))+1 FROM master) WHERE id=?", {-id});
    storeRows(transaction, tables::teams, standings.teams, ofTeams);
    storeRows(transaction, secondTeams, standings.teams2, ofTeams);
}

QList<int> ridersToCome(const common::Series& series, const Standings& standings)
{
    QList<int> ids;
    if (series.isStageRace())
        return ids;
    std::vector<racedata::KnownRider> waiting;
    for (const racedata::Rider& rider : racedata::readRows<racedata::Rider>(
             series.database(), tables::riders, racedata::KnownRider::columns(), "WHERE llocsEtapa=''"))
        waiting.emplace_back(rider);
    const racedata::PairedRiders pairs(
        waiting, {standings.riders.begin(), standings.riders.end()}, racedata::PairedRiders::Lists::ofAnyRaces);
    for (const racedata::KnownRider& rider : waiting)
        if (!pairs.rowOf(rider.id))
            ids.append(rider.id);
    return ids;
}

bool areStoredForListsOfToday(const common::Series& series, const RegistreChallenge& settings)
{
    return platform::linesIn(series.file(listsFile)) == listsOf(series, settings);
}

void noteLists(platform::Transaction& transaction, const common::Series& series, const RegistreChallenge& settings)
{
    platform::changeTogether(transaction, {listsFile});
    platform::writeLines(series.file(listsFile), listsOf(series, settings));
}

void noteRaces(RegistreChallenge& record, const std::vector<CountedRace>& races)
{
    const auto note = [&](QString& field, auto append) {
        constexpr int room = 240;
        field.clear();
        for (const CountedRace& race : races)
            append(field, race);
        append(field, CountedRace());
        field.truncate(room);
    };
    note(record.historial1,
        [](QString& text, const CountedRace& race) { appendNumber(text, std::round(race.km * 10), countWidth); });
    note(record.historial2,
        [](QString& text, const CountedRace& race) { appendTime(text, race.winnerTime.value_or(common::RaceTime())); });
    for (const CountedField& counted : countedFields)
        note(record.*counted.field,
            [&](QString& text, const CountedRace& race) { appendNumber(text, race.*counted.count, countWidth); });
}

}
