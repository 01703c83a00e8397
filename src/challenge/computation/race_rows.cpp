#include "challenge/computation/race_rows.h"

#include "challenge/texts.h"
#include "common/office/chosen_file.h"
#include "common/race/race.h"
#include "common/race/race_folder.h"
#include "common/series/races_that_count.h"
#include "common/series/series_record.h"
#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/categories/admitted_categories.h"
#include "racedata/clubs/same_club.h"
#include "racedata/entries/identities.h"
#include "racedata/event_race.h"
#include "results/run/classified_finish.h"
#include "riders/exchange/import_lines.h"

namespace challenge {

using common::RaceTime;
using racedata::Rider;

namespace {

const QStringList resultColumns = {"DNI", "categoria", "voltes", "llicencia", "codiUCI", "nom", "cognom1", "cognom2",
    "dorsal", "copa", "club", "retirat", "numCursa", "clasificacio", "puntometro", "tempsTotal", "centesimesTotals",
    "bonifTemps", "penalTemps", "puntsChallenge", "puntsChallengeCat", "puntsChallengeVolta", "clasChallenge",
    "clasChallengeCat", "clasChallengeVolta", "puntsRegularitat", "totalPremis", "puntsMunt", "llocsCatPort",
    "ultimpasMunt", "puntsMV", "llocsMV", "ultimpasMV", "puntsES", "llocsES", "ultimpasES", "puntsIV", "llocsIV",
    "ultimpasIV", "puntsCS", "llocsCS", "ultimpasCS"};

const QStringList entryColumns
    = {"DNI", "dorsal", "copa", "club", "numCursa", "nom", "cognom1", "cognom2", "categoria", "nacio", "llicencia",
        "copiaDNI", "codiUCI", "abrClub", "publicitat", "clas1", "clas2", "clas3", "clas4", "fecha", "nTransponder",
        "nCurtTransponder", "caducitat", "federado", "competicion", "federacio", "eMail", "mobil", "sexe", "puntsUCI"};

const QStringList teamColumns = {"club", "publicitat", "nomDirector", "cognomDirector", "llicencia", "mobilDirector",
    "numeroCorredors", "puntsAdicionals", "clasificacio", "temps", "centesimes", "puntometro", "numeroClas",
    "puntsChallenge", "clasificacio2", "temps2", "centesimes2", "puntometro2", "numeroClas2", "puntsChallenge2"};

RaceTime secondsOf(const QString& text)
{
    return RaceTime::storedOrZero(text).cutTo(1000);
}

PassScore passScoreOf(const Rider& rider, const racedata::PassColumns& columns)
{
    PassScore score{.points = std::max(rider.*columns.punts, 0)};
    const QString& places = rider.*columns.llocs;
    for (int place = 0; place < std::min(int(places.size()), placeCountersOf(columns.kind)); ++place)
        score.places[size_t(place)] = std::max(places[place].digitValue(), 0);
    score.lastPass = (rider.*columns.ultimPas).toInt();
    return score;
}

/// Where only some riders score, or groups of categories, the place among those goes with the points.
int placeInGeneral(const Rider& rider, const common::RegistreChallenge& series)
{
    const bool someScore = series.repartiment == u"no sacar" || series.totsCorredors != u"S";
    const bool isAmongThose = series.isByPoints() && (series.scoresByGroups() || someScore) && rider.clasChallenge > 0;
    return isAmongThose ? rider.clasChallenge : rider.clasificacio;
}

RiderResult resultOf(const Rider& rider, const common::RegistreChallenge& series)
{
    const auto points = [](double given) { return std::clamp(given, -999.0, 9999.0); }; // some are taken away by hand
    RiderResult result;
    result.outcome = rider.retirat == racedata::Status::arrived ? Outcome::classified : Outcome(rider.retirat);
    result.numCursa = rider.numCursa;
    result.in(Strand::general) = {points(rider.puntsChallenge), placeInGeneral(rider, series)};
    result.in(Strand::category) = {points(rider.puntsChallengeCat), rider.clasChallengeCat};
    result.in(Strand::lapGroup) = {points(rider.puntsChallengeVolta), rider.clasChallengeVolta};
    result.time = secondsOf(rider.tempsTotal);
    result.thousandths = rider.centesimesTotals;
    result.bonus = secondsOf(rider.bonifTemps);
    result.penalty = secondsOf(rider.penalTemps);
    result.placeValue = rider.puntometro;
    result.regularity = std::clamp(rider.puntsRegularitat, 0.0, 999.0);
    result.prizeTenths = rider.totalPremis;
    for (const racedata::PassColumns& columns : racedata::passColumns)
        result.at(columns.kind) = passScoreOf(rider, columns);
    return result;
}

using Change = std::function<void(Rider&)>;

/// Only riders who are not among the series' entries yet are added to them.
void importaCorredorsCursa(
    const platform::Database& database, size_t place, RaceRows& race, SeriesRows& series, const Change& change)
{
    static const auto ofResult = racedata::columnsNamed<Rider>(resultColumns);
    static const auto ofEntry = racedata::columnsNamed<Rider>(entryColumns);
    const QString entryById = racedata::selectStatement(tables::riders, ofEntry) + "WHERE id=?";
    Rider rider;
    database.each(
        racedata::selectStatement(tables::riders, ofResult) + "ORDER BY id", {}, [&](const platform::Row& row) {
            racedata::takeRow(row, ofResult, rider);
            const int lapsLost = rider.retirat == racedata::Status::arrived ? rider.voltes : 0;
            if (change)
                change(rider);
            const QString identity = rider.DNI.trimmed().isEmpty() ? QString() : series.people.add(rider, int(place));
            RiderResult result = resultOf(rider, series.settings);
            if (!race.record.repeatsCategories()) // his number came with the list of another event
                result.numCursa = 0;
            race.riders.push_back({identity, rider.dorsal, rider.categoria, rider.club, rider.copa == u"*",
                {race.distances.groupOf(rider), lapsLost, result.time}, result});
            if (identity.isEmpty())
                return;
            if (const auto last = series.entries.find(identity); last != series.entries.end())
                keepNumbers(*last, rider);
            else
                database.each(entryById, {rider.id}, [&](const platform::Row& entry) {
                    racedata::takeRow<Rider>(entry, ofEntry, series.entries[identity]);
                });
        });
}

void timeWholeDistance(RaceRows& race)
{
    std::vector<RaceRider*> classified;
    std::vector<racedata::RiddenTime> ridden;
    for (RaceRider& rider : race.riders)
        if (rider.result.outcome == Outcome::classified) {
            classified.push_back(&rider);
            ridden.push_back(rider.ridden);
        }
    const auto times = race.distances.overWholeDistance(ridden, racedata::Distances::Times::totals);
    for (size_t i = 0; i < classified.size(); ++i)
        classified[i]->result.time = times[i];
}

/// Where all ride together, those that the race admits.
common::CategorySet categoriesWithRace(const common::Race& race)
{
    const common::CategorySet divided = racedata::racedCategories(race);
    return divided.isEmpty() ? racedata::categoriesProva(race) : divided;
}

QStringList racesWithoutFinish(const common::Race& event)
{
    QStringList names;
    for (const racedata::EventRace& race : racedata::racesToClassify(event)) {
        const auto has = [&](racedata::Status status) {
            const racedata::Condition riders = {"retirat=?", {racedata::letterOf(status)}};
            return racedata::countRows(event.database(), tables::riders, race.condition() && riders) > 0;
        };
        if (race.number > 0 && has(racedata::Status::notArrived) && !has(racedata::Status::arrived))
            names.append(racedata::nameOfRace(event.record(), event.kind(), race.number));
    }
    return names;
}

/// Without teams, and with each rider as `change` leaves him. `place` is that of the race in the `series`.
RaceRows rowsOfRiders(const common::Race& race, size_t place, SeriesRows& series, const Change& change = {})
{
    RaceRows rows{platform::nameOf(race.folder()), race.record(), race.kind(), {race.record(), race.kind()}};
    importaCorredorsCursa(race.database(), place, rows, series, change);
    timeWholeDistance(rows);
    rows.categories = categoriesWithRace(race);
    return rows;
}

RaceRows importaCursa(const common::Race& race, size_t place, SeriesRows& series)
{
    static const auto ofTeam = racedata::columnsNamed<racedata::Team>(teamColumns);
    RaceRows rows = rowsOfRiders(race, place, series);
    rows.teams = racedata::readRows<racedata::Team>(race.database(), tables::teams, ofTeam, "ORDER BY id");
    rows.wasClassified = common::wasClassified(race.folder());
    rows.hasChangedSinceClassified = results::hasChangedSinceClassified(race);
    rows.withoutFinish = racesWithoutFinish(race);
    return rows;
}

/// Gives the riders of a race the places and times of `today`.
Change asItStands(const std::vector<Rider>& today)
{
    QHash<QString, Rider> byIdentity;
    for (const Rider& rider : today)
        byIdentity.insert(rider.DNI.toUpper(), rider);
    return [byIdentity](Rider& rider) {
        const Rider now = byIdentity.value(rider.DNI.toUpper());
        std::tie(rider.clasificacio, rider.puntometro, rider.tempsTotal, rider.centesimesTotals, rider.bonifTemps)
            = std::tie(now.clasificacio, now.puntometro, now.tempsTotal, now.centesimesTotals, now.bonifTemps);
        // At a timing point riders have places long before they arrive, and a time trial stores only with its
        // classification who was too late.
        if (now.retirat == racedata::Status::outsideLimit)
            rider.retirat = racedata::Status::outsideLimit;
        else if (now.clasificacio > 0 && rider.retirat != racedata::Status::withdrawn)
            rider.retirat = racedata::Status::arrived;
    };
}

/// The first field of each line is a club.
void readCupClubs(SeriesRows& rows, const common::Folders& folders)
{
    if (rows.settings.llistaEquips.isEmpty())
        return;
    rows.cupClubs.emplace();
    const QString path = common::chosenFile(rows.settings.llistaEquips, folders);
    if (!platform::exists(path))
        return rows.remarks.append(text::cupListMissing.with(rows.settings.llistaEquips));
    for (const riders::ImportLine& line : riders::readEitherWay(path))
        rows.cupClubs->append(racedata::clubKey(line.field(1)));
}

}

std::optional<SeriesRows> importaCurses(
    const common::Series& series, const std::vector<int>& numbers, const std::function<bool(int)>& goOn)
{
    SeriesRows rows;
    rows.settings = common::readSeriesRecord(series.folder());
    rows.isOnTrack = series.isOnTrack();
    readCupClubs(rows, series.installation().folders());
    rows.races.resize(numbers.size());
    // From the last race back, so that who a rider is needs to be read only once.
    for (size_t place = numbers.size(); place-- > 0;) {
        const QString folder = series.raceFolder(numbers[place]);
        try {
            rows.races[place] = importaCursa(common::Race(series.installation(), folder), place, rows);
        } catch (const platform::Failure& failure) {
            throw platform::Failure(
                text::raceNotReadable.with(numbers[place], platform::nameOf(folder), failure.message()));
        }
        if (!goOn(int(numbers.size() - place)))
            return {};
    }
    if (!rows.races.empty())
        common::takeRacesThatCount(rows.races.back().record, series.raceFolder(numbers.back()));
    return rows;
}

void afegeixCursaEnMarxa(
    SeriesRows& rows, const common::Series& series, const QString& folder, const std::vector<Rider>& today)
{
    // Its entries go over those of the earlier races: who somebody is, the latest race says.
    auto entries = std::exchange(rows.entries, {});
    rows.races.push_back(
        rowsOfRiders(common::Race(series.installation(), folder), rows.races.size(), rows, asItStands(today)));
    entries.insert(rows.entries);
    rows.entries = std::move(entries);
}

}
