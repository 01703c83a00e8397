#include "mtb/classification/leg_plans.h"

#include "mtb/race/lap_shares.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>

namespace mtb::legs {

namespace {

constexpr double longStay = 2; ///< minutes in the transition area

double middleOf(std::vector<double> values)
{
    std::ranges::sort(values);
    return (values[values.size() / 2] + values[(values.size() - 1) / 2]) / 2;
}

class Planning {
public:
    Planning(const std::vector<Triathlete>& riders, size_t legsOfRace, bool timesChanges)
        : legsOfRace_(legsOfRace)
        , timesChanges_(timesChanges)
    {
        for (const Triathlete& rider : riders)
            if (!rider.passed.empty())
                riders_.push_back(&rider);
        std::ranges::stable_sort(riders_, std::greater(),
            [](const Triathlete* rider) { return std::pair(rider->passed.size(), rider->passed.back()); });
    }

    std::vector<Plan> plans(const std::vector<Plan>& ofOtherGroups) const
    {
        std::map<std::pair<size_t, bool>, Plan> best; // with so many legs, and with stays or without
        for (Plan& plan : plansOfRiders()) {
            plan.strange = ownStrangeness(plan) + strangenessOfAll(plan);
            const auto other = best.try_emplace({plan.ends.size(), plan.stay > 0}, plan).first;
            if (plan.strange < other->second.strange)
                other->second = std::move(plan);
        }
        std::vector<Plan> plans;
        for (const auto& [kind, plan] : best)
            plans.push_back(fittedToAll(fittedToAll(plan))); // the first time the paces are still those by one rider
        for (Plan plan : ofOtherGroups) {
            plan.strange = strangenessOfAll(plan);
            plans.push_back(std::move(plan));
        }
        std::ranges::stable_sort(plans, {}, &Plan::strange);
        if (!plans.empty())
            std::erase_if(plans, [best = plans.front()](const Plan& plan) {
                return strangenessBeside(best, plan) >= rare || isBeginOf(plan, best);
            });
        return plans;
    }

private:
    /// Without the legs that somebody was the first to end. That fits the others as well, and tells nothing of him.
    static bool isBeginOf(const Plan& plan, const Plan& best)
    {
        return plan.ends.size() < best.ends.size() && (plan.stay > 0) == (best.stay > 0);
    }

    /// All would take too long. A third of them are those who have come farthest: the first one home is among them.
    std::vector<const Triathlete*> some() const
    {
        std::vector<const Triathlete*> some;
        const size_t count = std::min<size_t>(15, riders_.size());
        for (size_t i = 0; i < count; ++i)
            some.push_back(riders_[3 * i < count ? i : i * riders_.size() / count]);
        return some;
    }

    /// Their first passes, for all legs also without one of them, or each second one.
    std::vector<Plan> plansOfRiders() const
    {
        std::vector<Plan> plans;
        const auto add = [&](std::vector<double> ends, double stay) {
            if (Plan plan(legsOfRace_, std::move(ends), stay); isPossible(plan))
                plans.push_back(std::move(plan));
        };
        for (const Triathlete* rider : some()) {
            const std::vector<double>& passed = rider->passed;
            for (size_t legs = 1; legs <= std::min(legsOfRace_, passed.size()); ++legs) {
                const std::vector<double> first(passed.begin(), passed.begin() + std::ptrdiff_t(legs));
                add(first, 0);
                for (size_t without = 0; without < legs && legs == legsOfRace_ && legs < passed.size(); ++without) {
                    std::vector<double> others = first;
                    others.erase(others.begin() + std::ptrdiff_t(without));
                    others.push_back(passed[legs]);
                    add(std::move(others), 0);
                }
                std::vector<double> second;
                for (size_t pass = 0; pass < passed.size() && second.size() < legs; pass += 2)
                    second.push_back(passed[pass]);
                if (!timesChanges_ && passed.size() > 1 && second.size() == legs)
                    add(std::move(second), passed[1] - passed[0]);
            }
        }
        return plans;
    }

    /// Only changes of shoes are so short, and the swim of a long triathlon. Nobody stays in the transition area longer
    /// than on a leg.
    bool isPossible(const Plan& plan) const
    {
        const double shortest = double(shares::change) * plan.ends.back();
        for (size_t leg = 0; leg < plan.ends.size(); ++leg) {
            const bool mayBeShort = leg == 0 || (timesChanges_ && leg + 1 < legsOfRace_);
            if (plan.taken(leg) <= plan.stay || (!mayBeShort && plan.taken(leg) < shortest))
                return false;
        }
        return true;
    }

    /// Whatever the passes are: the fewer legs explain them the better, and what is short is a stay rather than a leg.
    double ownStrangeness(const Plan& plan) const
    {
        const auto beyond
            = [](double time, double limit) { return std::max(0., std::log(time / limit)) / spreadOfPaces; };
        double strange = plan.stay > 0 ? riders_.front()->further.ofAllWhoLeave + beyond(plan.stay, longStay) : 0;
        for (size_t leg = 0; leg < plan.ends.size(); ++leg)
            strange += rare + (timesChanges_ ? 0 : beyond(longStay, plan.taken(leg)));
        return strange;
    }

    double strangenessOfAll(const Plan& plan) const
    {
        double strange = 0;
        for (const Triathlete* rider : some())
            strange += likeliest(Reader(*rider, plan).readings()).strange;
        return strange;
    }

    /// The plan of one rider with the usual times of all.
    Plan fittedToAll(const Plan& plan) const
    {
        std::vector<std::vector<double>> taken(plan.ends.size()); // for each leg, at the pace of the plan
        std::vector<double> paces, stays;
        for (const Triathlete* rider : riders_) {
            const Reader reader(*rider, plan);
            const Reading reading = likeliest(reader.readings());
            paces.push_back(reading.pace);
            std::pair<size_t, size_t> before;
            const auto atPaceOfPlan
                = [&](size_t from, size_t to) { return (rider->at(to) - rider->at(from)) / std::exp(reading.pace); };
            for (const auto& [pass, leg] : reader.takings(reading)) {
                if (leg == before.second + 1)
                    taken[leg - 1].push_back(atPaceOfPlan(before.first, pass));
                if (before.second > 0 && pass > before.first + 1)
                    stays.push_back(atPaceOfPlan(before.first, before.first + 1));
                before = {pass, leg};
            }
        }
        const double pace = std::exp(middleOf(paces));
        std::vector<double> ends;
        for (size_t leg = 0; leg < taken.size(); ++leg) {
            const double usual = taken[leg].empty() ? plan.taken(leg) : middleOf(taken[leg]);
            ends.push_back((ends.empty() ? 0 : ends.back()) + usual * pace);
        }
        const double stay = plan.stay > 0 && !stays.empty() ? middleOf(stays) * pace : plan.stay;
        Plan fitted(legsOfRace_, std::move(ends), stay);
        if (!isPossible(fitted))
            return plan;
        fitted.strange = ownStrangeness(fitted) + strangenessOfAll(fitted);
        return fitted;
    }

    const size_t legsOfRace_;
    const bool timesChanges_;
    std::vector<const Triathlete*> riders_; ///< those with the most passes first, and of these who passed last
};

}

std::vector<Plan> likelyPlans(
    const std::vector<Triathlete>& riders, size_t legsOfRace, bool timesChanges, const std::vector<Plan>& ofOtherGroups)
{
    return Planning(riders, legsOfRace, timesChanges).plans(ofOtherGroups);
}

double strangenessBeside(const Plan& best, const Plan& plan)
{
    return (plan.strange - best.strange) / 2;
}

}
