#pragma once
#include "racedata/categories/category_of_rider.h"
#include "setup/scales/prize_list.h"

#include <ranges>
#include <utility>

/// Prize money for the places of a classification.
namespace results {

/// Popular riders of a race that also admits them win nothing, nor do their teams.
inline bool paysPrizes(const common::RegistreCursa& record)
{
    return !(record.takesDayLicences() && record.competicio == "P");
}

/// Rounded to tenths, as divided prizes and those of a range are paid.
double tenths(double money);

/// What each row of a ranked list gets: tied rows (`places` equal) share the prizes of the
/// places that they take up.
std::vector<double> prizesOf(const setup::Scale& scale, const std::vector<int>& places);

/// Pays the riders of a list; those who get nothing keep what stood in the column. A scale
/// without places changes nothing.
void payPlaces(std::vector<racedata::Rider>& ranked, const setup::Scale& scale, double racedata::Rider::*prize);

/// In which it counts how old riders become: those of a stage race keep the category with which they began.
int seasonOfCategories(const common::RegistreCursa& race, const QString& folderAround);

/// Adds what a group has just paid, in `premiCategoria2`, to what the riders win in their categories. Gives the bibs
/// of the winners whose age nobody knows.
template <std::ranges::range Riders>
QStringList addPrizesOfGroup(Riders& riders)
{
    QStringList withoutAge;
    for (racedata::Rider& rider : riders) {
        if (rider.premiCategoria2 > 0 && !racedata::anyNaixement(rider.codiUCI))
            withoutAge.append(QString::number(rider.dorsal));
        rider.premiCategoria += std::exchange(rider.premiCategoria2, 0);
    }
    return withoutAge;
}

/// Allowances by place: one for whoever `isClassified`, the other for everybody who is entered, with or without a
/// place.
void posaPremiDieta(racedata::Rider& rider, const setup::Allowances& allowances, bool isClassified);

/// `totalPremis` holds tenths of the money: ten times the sum of the prizes and allowances.
void enterTotalsWon(std::vector<racedata::Rider>& riders);

/// How the allowance fund of a series is shared: two shares, each for the teams that came with
/// enough riders to so many of the races.
struct TeamAllowances {
    struct Share {
        double ofFund = 0; ///< percent
        double ofRaces = 0; ///< percent
    };
    double fund = 0;
    Share shares[2];

    static TeamAllowances from(const setup::Allowances& stored);

    /// For each team, by the number of races to which it came with enough riders. A share that
    /// no team reaches is not paid.
    std::vector<double> of(const std::vector<int>& racesOfTeams, int races) const;
};

}
