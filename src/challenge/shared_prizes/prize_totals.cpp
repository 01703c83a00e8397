#include "challenge/shared_prizes/prize_totals.h"

#include "challenge/standings/inherited_columns.h"
#include "challenge/texts.h"
#include "common/stored_names.h"
#include "racedata/clubs/same_club.h"
#include "racedata/entries/identities.h"
#include "racedata/entries/known_across_races.h"

namespace challenge {

namespace {

using W = PrizeWinner;

/// Who somebody is and for whom he rides.
constexpr QString W::*person[] = {&W::copa, &W::nom, &W::cognom1, &W::cognom2, &W::categoria, &W::llicencia, &W::DNI,
    &W::codiUCI, &W::abrClub, &W::club, &W::publicitat};

constexpr double W::*racePrizes[] = {&W::premiGeneral, &W::premiCategoria, &W::premiCategoria2, &W::premiMuntaya,
    &W::premiMetesVolants, &W::premiInterVolta, &W::premiEsprintEspecial, &W::premiClasEspecial, &W::premiClas1,
    &W::premiClas2, &W::premiClas3, &W::premiClas4, &W::premiDieta, &W::premiDieta2};

constexpr struct {
    double racedata::Rider::*won;
    double W::*total;
} seriesPrizes[] = {
    {&W::premiGeneral, &W::premiGeneralCH},
    {&W::premiCategoria, &W::premiCategoriaCH},
    {&W::premiCategoria2, &W::premiCategoria2CH},
    {&W::premiMuntaya, &W::premiMuntayaCH},
    {&W::premiMetesVolants, &W::premiMetesVolantsCH},
    {&W::premiInterVolta, &W::premiInterVoltaCH},
    {&W::premiEsprintEspecial, &W::premiEsprintEspecialCH},
    {&W::premiClasEspecial, &W::premiClasEspecialCH},
    {&W::premiClas1, &W::premiClas1CH},
    {&W::premiClas2, &W::premiClas2CH},
    {&W::premiRegularitat, &W::premiRegularitatCH},
    {&W::premiDieta, &W::premiDieta},
    {&W::premiDieta2, &W::premiDieta2},
};

void takeEntry(PrizeWinner& winner, const racedata::Rider& rider)
{
    const racedata::Rider before = winner;
    for (const auto each : person)
        winner.*each = rider.*static_cast<QString racedata::Rider::*>(each);
    keepNumbers(winner, before);
    if (winner.cognom2.isEmpty())
        winner.cognom2 = before.cognom2;
}

}

const std::vector<PrizeColumn<PrizeWinner>>& prizeColumns()
{
    static const std::vector<PrizeColumn<PrizeWinner>> all = {
        {&W::premiGeneral, text::prizeGeneral},
        {&W::premiCategoria, text::prizeCategory},
        {&W::premiMuntaya, text::prizeMountain},
        {&W::premiMetesVolants, text::prizeSprints},
        {&W::premiInterVolta, text::prizeInterLap},
        {&W::premiEsprintEspecial, text::prizeSpecialSprints},
        {&W::premiClasEspecial, text::prizeSpecial},
        {&W::premiClas1, text::prizeFirst1},
        {&W::premiClas2, text::prizeFirst2},
        {&W::premiClas3, text::prizeFirst3},
        {&W::premiClas4, text::prizeFirst4},
        {&W::premiDieta, text::prizeAllowance},
        {&W::premiDieta2, text::prizeAllowance2},
        {&W::premiGeneralCH, text::prizeGeneralCH},
        {&W::premiCategoriaCH, text::prizeCategoryCH},
        {&W::premiMuntayaCH, text::prizeMountainCH},
        {&W::premiMetesVolantsCH, text::prizeSprintsCH},
        {&W::premiInterVoltaCH, text::prizeInterLapCH},
        {&W::premiEsprintEspecialCH, text::prizeSpecialSprintsCH},
        {&W::premiClasEspecialCH, text::prizeSpecialCH},
        {&W::premiClas1CH, text::prizeFirst1CH},
        {&W::premiClas2CH, text::prizeFirst2CH},
        {&W::premiRegularitatCH, text::prizeRegularityCH},
    };
    return all;
}

const std::vector<PrizeColumn<PrizeTeam>>& teamPrizeColumns()
{
    static const std::vector<PrizeColumn<PrizeTeam>> all = {
        {&PrizeTeam::premiClub, text::prizeOfRaces},
        {&PrizeTeam::premiClubCH, text::prizeOfSeries},
        {&PrizeTeam::dietas, text::prizeAllowance},
    };
    return all;
}

/// The prizes by category once more, in `premiCategoria2`, are part of `premiCategoria`.
double totalOf(const PrizeWinner& winner)
{
    double total = 0;
    for (const auto& column : prizeColumns())
        total += winner.*column.prize;
    return total;
}

double totalOf(const PrizeTeam& team)
{
    return team.premiClub + team.premiClubCH + team.dietas;
}

PrizeTotals PrizeTotals::read(const platform::Database& database)
{
    PrizeTotals totals;
    totals.winners_ = racedata::readRows<PrizeWinner>(database, tables::riders);
    totals.teams_ = racedata::readRows<PrizeTeam>(database, tables::teams);
    for (size_t i = 0; i < totals.teams_.size(); ++i)
        totals.teamsByKey_.emplace(racedata::clubKey(totals.teams_[i].club), i);
    return totals;
}

template <class Riders>
std::vector<size_t> PrizeTotals::entriesOf(const Riders& riders)
{
    enum { soFar, added };
    racedata::KnownAcrossRaces people;
    QStringList before, now;
    for (const PrizeWinner& winner : winners_)
        before << people.add(winner, soFar);
    for (const racedata::Rider& rider : riders)
        now << people.add(rider, added);
    const auto personOf = people.personOf();
    QHash<QString, size_t> entryOf;
    for (size_t entry = 0; const QString& key : before)
        entryOf.insert(personOf(key), entry++);
    std::vector<size_t> entries;
    for (size_t place = 0; const QString& key : now) {
        const racedata::Rider& rider = riders[place++];
        const QString who = personOf(key);
        if (!entryOf.contains(who)) {
            entryOf.insert(who, winners_.size());
            winners_.emplace_back().dorsal = rider.dorsal;
        }
        entries.push_back(entryOf[who]);
        takeEntry(winners_[entries.back()], rider);
    }
    return entries;
}

PrizeTeam& PrizeTotals::entryOf(const racedata::Team& team)
{
    const auto [place, isNew] = teamsByKey_.emplace(racedata::clubKey(team.club), teams_.size());
    if (isNew)
        teams_.emplace_back();
    PrizeTeam& entry = teams_[place->second];
    entry.club = team.club;
    entry.publicitat = team.publicitat;
    return entry;
}

void PrizeTotals::acumulaPremisCorredors(const std::vector<racedata::Rider>& riders)
{
    for (size_t place = 0; const size_t entry : entriesOf(riders)) {
        const racedata::Rider& rider = riders[place++];
        PrizeWinner& winner = winners_[entry];
        for (const auto prize : racePrizes)
            winner.*prize += rider.*static_cast<double racedata::Rider::*>(prize);
        winner.totalPremis += rider.totalPremis / 10; // a race holds tenths
    }
}

void PrizeTotals::acumulaPremisEquips(const std::vector<racedata::Team>& teams)
{
    for (const racedata::Team& team : teams)
        entryOf(team).premiClub += team.premiClub;
}

void PrizeTotals::acumulaPremisChallenge(const std::vector<RiderStanding>& riders)
{
    for (size_t place = 0; const size_t entry : entriesOf(riders)) {
        const RiderStanding& rider = riders[place++];
        for (const auto& each : seriesPrizes)
            winners_[entry].*each.total += rider.*each.won;
    }
}

void PrizeTotals::acumulaPremisEquipsChallenge(const std::vector<TeamStanding>& teams)
{
    for (const TeamStanding& team : teams) {
        PrizeTeam& entry = entryOf(team);
        entry.premiClubCH += team.premiClub;
        entry.dietas += team.dietas;
    }
}

void PrizeTotals::store(platform::Transaction& transaction) const
{
    for (const QString& table : {tables::riders, tables::teams})
        transaction.run("DELETE FROM " + platform::quotedName(table));
    for (PrizeWinner winner : winners_)
        racedata::addRow(transaction, tables::riders, winner);
    for (PrizeTeam team : teams_)
        racedata::addRow(transaction, tables::teams, team);
}

}

namespace racedata {

template <>
const std::vector<ColumnOf<challenge::PrizeWinner>>& columnsOf<challenge::PrizeWinner>()
{
    using W = challenge::PrizeWinner;
    static const auto all = challenge::inheritedColumns<Rider, W>(
        {"copa", "dorsal", "nom", "cognom1", "cognom2", "categoria", "llicencia", "DNI", "codiUCI", "abrClub",
            "premiGeneral", "premiCategoria", "premiCategoria2", "premiMuntaya", "premiMetesVolants", "premiInterVolta",
            "premiEsprintEspecial", "premiClasEspecial", "premiClas1", "premiClas2", "premiClas3", "premiClas4",
            "premiDieta", "premiDieta2", "totalPremis"},
        {
            {"club", &W::club, clubWidth},
            {"publicitat", &W::publicitat, clubWidth},
            {"premiGeneralCH", &W::premiGeneralCH},
            {"premiCategoriaCH", &W::premiCategoriaCH},
            {"premiCategoria2CH", &W::premiCategoria2CH},
            {"premiMuntayaCH", &W::premiMuntayaCH},
            {"premiMetesVolantsCH", &W::premiMetesVolantsCH},
            {"premiInterVoltaCH", &W::premiInterVoltaCH},
            {"premiEsprintEspecialCH", &W::premiEsprintEspecialCH},
            {"premiClasEspecialCH", &W::premiClasEspecialCH},
            {"premiClas1CH", &W::premiClas1CH},
            {"premiClas2CH", &W::premiClas2CH},
            {"premiRegularitatCH", &W::premiRegularitatCH},
        });
    return all;
}

template <>
const std::vector<ColumnOf<challenge::PrizeTeam>>& columnsOf<challenge::PrizeTeam>()
{
    using T = challenge::PrizeTeam;
    static const std::vector<ColumnOf<T>> all = {
        {"club", &T::club, clubWidth},
        {"publicitat", &T::publicitat, clubWidth},
        {"premiClub", &T::premiClub},
        {"premiClubCH", &T::premiClubCH},
        {"dietas", &T::dietas},
    };
    return all;
}

}
