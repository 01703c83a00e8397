#include "challenge/shared_prizes/shared_prizes.h"

#include "challenge/standings/stored_standings.h"
#include "challenge/texts.h"
#include "challenge/update/series_update.h"
#include "common/stored_names.h"
#include "common/values/dates.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "printing/race/informes.h"
#include "printing/report_lines.h"
#include "results/event_results.h"
#include "results/reports/riders_by_team.h"
#include "results/texts.h"

namespace challenge {

namespace {

constexpr int titleWidth = 66;

const QString totalsFile = "premios.mdb";
/// The club, the cents that it has won, and its lists.
const QString clubFile = "llistat_premis_club.txt";

bool hasPaid(const printing::RidersByTeam& event)
{
    return std::ranges::any_of(event.riders, [](const racedata::Rider& rider) { return rider.totalPremis > 0; })
        || std::ranges::any_of(event.teams, [](const racedata::Team& team) { return team.premiClub > 0; });
}

QString listedTitle(const common::Race& race)
{
    return race.record().titolCursa.leftJustified(titleWidth);
}

}

Period Period::parse(const QString& first, const QString& last)
{
    const auto day = [](const QString& typed, QDate otherwise) {
        if (typed.trimmed().isEmpty())
            return otherwise;
        const auto date = common::parseDate(typed);
        if (!date)
            throw platform::Failure(text::noDateOfPeriod.with(typed));
        return *date;
    };
    const QDate today = QDate::currentDate();
    const Period period = {day(first, QDate(today.year(), 1, 1)), day(last, today)};
    if (period.last < period.first)
        throw platform::Failure(text::periodEndsBeforeItBegins);
    return period;
}

/// All that one command adds, stored together.
struct SharedPrizes::Addition {
    PrizeTotals totals = {};
    QStringList races = {};
    QStringList list = {};
    QStringList club = {}; ///< the lines of `clubFile`
    QStringList withoutAmounts = {}; ///< remarks on prize tables
    QStringList unpaid = {}; ///< races

    void examinePrizes(const common::Race& race, const printing::RidersByTeam& event);
    QStringList remarks() const;
};

void SharedPrizes::Addition::examinePrizes(const common::Race& race, const printing::RidersByTeam& event)
{
    const QString name = platform::nameOf(race.folder());
    const QStringList missing = results::ClassificationRun(race).missingPrizes(race.database());
    if (!missing.isEmpty())
        withoutAmounts.append(u'"' + name + "\": " + text::prizesWithoutAmounts.with(missing.join(", ")));
    else if (!hasPaid(event))
        unpaid.append(name);
}

QStringList SharedPrizes::Addition::remarks() const
{
    return unpaid.isEmpty() ? withoutAmounts
                            : withoutAmounts + QStringList(text::racesWithoutPrizes.with(unpaid.join(", ")));
}

SharedPrizes::SharedPrizes(const common::Installation& installation)
    : installation_(installation)
{
    // Older computers have not added up these prizes.
    const QString column = "premiRegularitatCH";
    platform::Database database(file(totalsFile));
    if (database.columns(tables::riders).contains(column))
        return;
    platform::Transaction transaction(database);
    transaction.run("ALTER TABLE master ADD COLUMN " + column + " REAL NOT NULL DEFAULT 0");
    transaction.commit();
}

QString SharedPrizes::file(const QString& name) const
{
    return platform::joined(installation_.folders().premis, name);
}

void SharedPrizes::calcula(const QString& club) const
{
    store({.club = club.isEmpty() ? QStringList() : QStringList{club, "0"}});
}

std::optional<QStringList> SharedPrizes::addRace(const QString& folder, const platform::Reached& goOn) const
{
    common::Race race(installation_, folder);
    const QStringList remarks = classifyAgain(race);
    if (!goOn(1, 2))
        return {};
    Addition addition = soFar();
    add(race, addition);
    if (!goOn(2, 2))
        return {};
    store(addition);
    return remarks + addition.remarks();
}

std::optional<QStringList> SharedPrizes::addSeries(
    const QString& folder, const Period& period, const platform::Reached& goOn) const
{
    const auto updated = recalculaChallenge(
        installation_, folder, [&](int done, int steps) { return goOn(std::min(done, steps), steps + 1); });
    if (!updated)
        return {};
    const common::Series series(installation_, folder);
    const Standings standings = readStandings(series);
    Addition addition = soFar();
    for (const CountedRace& counted : standings.races) {
        common::Race race(installation_, series.file(counted.name));
        const auto day = common::parseDate(race.record().dataCursa);
        if (day && *day >= period.first && *day <= period.last)
            add(race, addition);
    }
    // Its own prizes alone would come a second time with the right dates.
    if (addition.races == races())
        throw platform::Failure(
            text::noRaceInPeriod.with(period.first.toString("dd/MM/yyyy"), period.last.toString("dd/MM/yyyy")));
    addition.totals.acumulaPremisChallenge(standings.riders);
    addition.totals.acumulaPremisEquipsChallenge(standings.teams);
    addition.totals.acumulaPremisEquipsChallenge(standings.teams2);
    if (!goOn(1, 1))
        return {};
    store(addition);
    return updated->remarks + addition.remarks();
}

SharedPrizes::Addition SharedPrizes::soFar() const
{
    const QStringList races = this->races();
    // Until the first race is added, the list is that of whatever was classified last.
    return {totals(), races, races.isEmpty() ? QStringList() : platform::linesIn(prizeList()),
        platform::linesIn(file(clubFile))};
}

/// As it was classified last.
void SharedPrizes::add(common::Race& race, Addition& addition) const
{
    results::EventResults results(race);
    results.read();
    for (const printing::ClassifiedRace& each : results.races())
        addition.list += printing::informesDe(each).lines(printing::Report::llistatPremis);

    const printing::RidersByTeam event = results::ridersByTeam(results.races(), race.database());
    addition.totals.acumulaPremisCorredors(event.riders);
    addition.totals.acumulaPremisEquips(event.teams);
    addition.races.append(listedTitle(race));
    addition.examinePrizes(race, event);
    if (addition.club.isEmpty())
        return;
    const printing::ClubPrizes won = printing::premisDelClub(event, addition.club[0]);
    addition.club[1] = QString::number(addition.club[1].toLongLong() + std::llround(won.euros * 100));
    addition.club += won.lines;
}

void SharedPrizes::store(const Addition& addition) const
{
    platform::Database database(file(totalsFile));
    platform::Transaction transaction(database);
    addition.totals.store(transaction);
    const QString races = printing::racesSharingPrizes(installation_.folders());
    platform::changeTogether(transaction, {platform::nameOf(races), platform::nameOf(prizeList()), clubFile});
    platform::writeLines(races, addition.races);
    platform::writeLines(prizeList(), addition.list);
    platform::writeLines(file(clubFile), addition.club);
    transaction.commit();
}

QStringList SharedPrizes::races() const
{
    return platform::linesIn(printing::racesSharingPrizes(installation_.folders()));
}

bool SharedPrizes::hasRace(const QString& folder) const
{
    return races().contains(listedTitle(common::Race(installation_, folder)));
}

QStringList SharedPrizes::sharedRacesOf(const QString& seriesFolder) const
{
    const common::Series series(installation_, seriesFolder);
    QStringList names = series.raceNames();
    names.removeIf([&](const QString& name) { return !hasRace(series.file(name)); });
    return names;
}

QString SharedPrizes::club() const
{
    return platform::linesIn(file(clubFile)).value(0);
}

PrizeTotals SharedPrizes::totals() const
{
    return PrizeTotals::read(platform::Database(file(totalsFile), platform::Database::Mode::readOnly));
}

QString SharedPrizes::prizeList() const
{
    return printing::fileOf(printing::Report::llistatPremis, {}, installation_.folders()).path;
}

QStringList SharedPrizes::clubList() const
{
    const QStringList stored = platform::linesIn(file(clubFile));
    if (stored.size() < 2)
        return {};
    const QString total = printing::twoDecimals(stored[1].toDouble() / 100);
    return QStringList{text::llistatDePremisPerEquip + " :", "", stored[0], ""} + stored.mid(2)
        + QStringList{"", u' ' + QString(text::premisTotalsRepartitsAlEquip) + " : " + total + " €"};
}

}
