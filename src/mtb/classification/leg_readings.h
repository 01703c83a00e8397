#pragma once
#include <array>
#include <cstddef>
#include <limits>
#include <optional>
#include <utility>
#include <vector>

/// Which legs a triathlete may have ended with which of his passes. Each way to read them is more or less strange: that
/// is the natural logarithm of how rare it is, so that what comes together is added up. Times are minutes.
namespace mtb::legs {

constexpr size_t mostLegs = 9;
constexpr size_t mostPasses = 14; ///< of one rider that are looked at: by then he is home

/// One in twenty: a pass is missing, or somebody gives up. What is less strange than that is not clearly so.
constexpr double rare = 3;
constexpr double spreadOfPaces = 0.2; ///< share by which riders are faster or slower than others on all legs

/// How strange a pass is that has ended no leg. A chip is hardly ever read while its rider is on his way.
struct FurtherPass {
    double atHome;
    double afterGivingUp;
    double onTheWay;
    double ofAllWhoLeave; ///< the transition area
};
constexpr FurtherPass ofChip{0.7, 2, 5, 3}, ofTypedBib{3, 4, 4, 8};

struct Triathlete {
    int dorsal;
    FurtherPass further;
    double start = 0; ///< by the clock of the race
    bool hasWithdrawn = false;
    std::vector<double> passed = {}; ///< since his start; empty when the times don't tell
    std::optional<double> now = {}; ///< as long as the race is under way

    double at(size_t pass) const { return pass > 0 ? passed[pass - 1] : 0; }
};

/// How long a leg, several or a stay in the transition area usually take.
struct Usual {
    double log = 0;
    double spread = 1;
    double logOfSpread = 0;

    static Usual of(double time);
    /// A puncture may cost any time, but nobody is much faster than his pace.
    double strangeness(double logTaken, double pace) const;
};

/// When each leg usually ends. Those that nobody has ended yet are missing.
struct Plan {
    size_t legsOfRace;
    std::vector<double> ends;
    double stay = 0; ///< in the transition area, where the mat also reads who leaves it
    double strange = 0; ///< with the passes of all
    std::array<std::array<Usual, mostLegs + 1>, mostLegs + 1> usual = {}; ///< from one leg's end to another's
    Usual usualStay = {};

    Plan(size_t legs, std::vector<double> endsOfLegs, double timeOfStay);
    double taken(size_t leg) const { return ends[leg] - (leg > 0 ? ends[leg - 1] : 0); }
};

struct Reading {
    double strange = std::numeric_limits<double>::infinity();
    size_t pass = 0, leg = 0; ///< the last leg that he has ended, and with which pass
    double pace = 0; ///< logarithm
    size_t finish = 0; ///< the pass with which he has come home; 0 if he has not
    bool isOnTheWay = false; ///< perhaps; else he is home or has given up
};

/// The least strange one for each pass with which a rider may have come home; the first one if he has not.
using Readings = std::array<Reading, mostPasses + 1>;
const Reading& likeliest(const Readings& readings);

/// Reads the passes of one rider by one plan.
class Reader {
public:
    Reader(const Triathlete& rider, const Plan& plan);

    Readings readings() const;
    /// The passes that have ended a leg, each with its leg; both count from 1.
    std::vector<std::pair<size_t, size_t>> takings(const Reading& reading) const;

private:
    /// A leg was ended with a pass: how strange all is until then, and what was before.
    struct Step {
        double strange = std::numeric_limits<double>::infinity();
        size_t passBefore = 0, legBefore = 0;
    };
    using Table = std::array<std::array<Step, mostLegs + 1>, mostPasses + 1>; ///< by pass and leg

    Table tableFor(double pace) const;
    double strangenessOfFurther(const Reading& last, size_t count, double each) const;
    void takeEnd(const Reading& last, Readings& readings) const;

    const Triathlete& rider_;
    const Plan& plan_;
    const size_t passes_;
    std::array<std::array<double, mostPasses + 1>, mostPasses + 1> logs_ = {}; ///< of the times between passes
};

}
