#pragma once
#include "challenge/lists/rider_lists.h"
#include "racedata/ranking/special.h"

/// The regularity of a series and its five classifications that are won at passes.
namespace challenge {

using racedata::Special;

inline constexpr std::array allSpecials = {Special::regularitat, Special::muntanya, Special::metesVolants,
    Special::esprintsEspecials, Special::interVolta, Special::especial};

/// Where a rider's prizes of it stand.
double racedata::Rider::*prizeOf(Special kind);

/// How equal points are told apart.
struct SpecialTies {
    int countedPlaces = 0; ///< how many counters of places are compared first
    bool byLastPass = false; ///< what decides then; otherwise the place in the general

    static SpecialTies of(const common::RegistreChallenge& settings, Special kind);
};

/// What a rider has in one of them.
struct SpecialScore {
    double points;
    const QString& places; ///< counters of two digits
    QString lastPass; ///< empty in the regularity

    static SpecialScore of(const RiderStanding& rider, Special kind);
};

/// Those with points in it, whether or not it is switched on. A provisional list also has those who have only not
/// finished the last race, unless it is that of the race's own special classification.
RiderList classificaEspecial(const Standings& standings, Special kind, bool provisional = false);

/// While the finish is missing: what a rider of the regularity who has not arrived yet can still reach.
class RegularityOutlook {
public:
    /// `scale` is that of the last race's finish.
    RegularityOutlook(const RiderList& regularity, const QString& scale);

    /// 0 for those who have arrived.
    double maxreg(const RiderStanding& rider) const;
    bool posibleGuanya(const RiderStanding& rider) const { return maxreg(rider) > 0 && maxreg(rider) >= leader_; }

private:
    double leader_ = 0;
    int nextPlace_ = 0; ///< its points
};

}
