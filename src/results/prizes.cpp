#include "results/prizes.h"

#include "common/race/race_folder.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"
#include "racedata/ranking/points.h"
#include "racedata/ranking/ranking.h"

#include <cmath>
#include <numeric>

namespace results {

using racedata::Rider;

double tenths(double money)
{
    return std::nearbyint(money * 10) / 10;
}

std::vector<double> prizesOf(const setup::Scale& scale, const std::vector<int>& places)
{
    const int single = int(scale.places.size());
    std::vector<double> prizes;
    for (int place = 1; place <= int(places.size()); ++place)
        prizes.push_back(place <= single ? scale.of(place) : tenths(scale.of(place)));
    racedata::eachGroup(
        places.size(), [&](size_t a, size_t b) { return places[a] == places[b]; },
        [&](size_t first, size_t last) {
            if (first == last)
                return;
            const double sum = std::accumulate(prizes.begin() + long(first), prizes.begin() + long(last) + 1, 0.0);
            std::fill(
                prizes.begin() + long(first), prizes.begin() + long(last) + 1, tenths(sum / double(last - first + 1)));
        });
    return prizes;
}

namespace {

/// Payment ends at the first rider who withdrew or came too late.
size_t paidRows(const std::vector<Rider>& ranked)
{
    const auto end = std::find_if(ranked.begin(), ranked.end(), [](const Rider& rider) {
        return rider.retirat == racedata::Status::outsideLimit || rider.retirat == racedata::Status::withdrawn;
    });
    return size_t(end - ranked.begin());
}

}

void payPlaces(std::vector<Rider>& ranked, const setup::Scale& scale, double Rider::*prize)
{
    if (scale.places.empty())
        return;
    std::vector<int> places;
    for (size_t i = 0; i < paidRows(ranked); ++i)
        places.push_back(ranked[i].clasificacio);
    const std::vector<double> prizes = prizesOf(scale, places);
    for (size_t i = 0; i < prizes.size(); ++i)
        ranked[i].*prize = prizes[i];
}

int seasonOfCategories(const common::RegistreCursa& race, const QString& folderAround)
{
    const QStringList stages = race.isStageRace() ? common::raceFolderNames(folderAround) : QStringList();
    const auto first
        = stages.isEmpty() ? std::nullopt : common::recordIn(platform::joined(folderAround, stages.front()));
    return first.value_or(race).season();
}

void posaPremiDieta(Rider& rider, const setup::Allowances& allowances, bool isClassified)
{
    const auto& [classified, entered] = allowances.corredors;
    if (isClassified && rider.clasificacio <= classified.places)
        rider.premiDieta = classified.amount;
    if (rider.clasificacio <= entered.places)
        rider.premiDieta2 = entered.amount;
}

void enterTotalsWon(std::vector<Rider>& riders)
{
    // Tenths of a cent are the leavings of binary fractions.
    for (Rider& rider : riders)
        rider.totalPremis = std::nearbyint(racedata::totalWon(rider) * 1000) / 100;
}

TeamAllowances TeamAllowances::from(const setup::Allowances& stored)
{
    const auto number = [&](size_t item) { return platform::leadingNumber(stored.equips[item]); };
    return {number(0), {{number(1), number(2)}, {number(3), number(4)}}};
}

std::vector<double> TeamAllowances::of(const std::vector<int>& racesOfTeams, int races) const
{
    const auto needed = [&](const Share& share) { return int(share.ofRaces * races / 100); };
    std::vector<double> allowances(racesOfTeams.size());
    for (const Share& share : shares) {
        const auto reaches = [least = needed(share)](int came) { return came >= least; };
        const auto teams = std::ranges::count_if(racesOfTeams, reaches);
        for (size_t i = 0; i < racesOfTeams.size(); ++i)
            if (reaches(racesOfTeams[i]))
                allowances[i] += fund * share.ofFund / 100 / double(teams);
    }
    return allowances;
}

}
