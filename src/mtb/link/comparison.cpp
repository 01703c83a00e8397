#include "mtb/link/comparison.h"

#include "platform/text/numbers.h"

#include <QSet>

#include <algorithm>

namespace mtb {

namespace {

QSet<int> bibsOf(const LapPasses& passes)
{
    QSet<int> bibs;
    for (const DadesPas& pass : passes)
        bibs.insert(pass.Dorsal);
    return bibs;
}

QString markOf(const DadesPas& pass)
{
    const auto kind = pass.kind();
    return kind == DadesPas::Kind::unregistered ? QString("No Ins.")
        : kind == DadesPas::Kind::repeated      ? QString("Entrado")
                                                : QString();
}

std::vector<OneSidedPass> missingFrom(const QSet<int>& others, const LapPasses& passes, int lowestBib)
{
    std::vector<OneSidedPass> missing;
    int number = 0;
    for (const DadesPas& pass : passes) {
        ++number;
        if (pass.Dorsal >= lowestBib && !others.contains(pass.Dorsal))
            missing.push_back({number, pass.Dorsal, markOf(pass)});
    }
    return missing;
}

}

std::vector<int> bibsWithout(const std::vector<int>& bibs, const std::vector<int>& others)
{
    const QSet<int> known(others.begin(), others.end());
    std::vector<int> left;
    std::ranges::copy_if(bibs, std::back_inserter(left), [&](int bib) { return bib > 0 && !known.contains(bib); });
    return left;
}

PassComparison comparaPassos(const LapPasses& here, const LapPasses& there)
{
    PassComparison comparison;
    for (size_t i = 0; i < there.size(); ++i) {
        const bool differs = i >= here.size() || here[i].Dorsal != there[i].Dorsal;
        comparison.passes.push_back({int(i) + 1, there[i].Dorsal, differs});
        comparison.errors += differs;
    }
    comparison.missingThere = std::max(int(here.size()) - int(there.size()), 0);
    comparison.onlyThere = missingFrom(bibsOf(here), there, 1);
    comparison.onlyHere = missingFrom(bibsOf(there), here, 0);
    return comparison;
}

ArrivalsCompared comparaDorsalsBTT(const std::vector<int>& here, const std::vector<int>& there)
{
    return {here == there, bibsWithout(there, here), bibsWithout(here, there)};
}

std::vector<int> bibsOnlyHere(const LapPasses& here, const LapPasses& there)
{
    std::vector<int> bibs;
    for (const OneSidedPass& pass : comparaPassos(here, there).onlyHere)
        if (pass.dorsal > 0)
            bibs.push_back(pass.dorsal);
    return bibs;
}

std::optional<common::RaceTime> clockDifference(
    const std::optional<common::ClockStart>& here, const std::optional<common::ClockStart>& there)
{
    if (!here || !there)
        return {};
    const common::RaceTime difference = common::shortestWay(here->zeroHour(), there->zeroHour()).magnitude();
    return difference.seconds() == 0 ? std::nullopt : std::optional(difference);
}

QString joinedBibs(const std::vector<int>& dorsals)
{
    return platform::textsOf(dorsals).join(" - ");
}

int lastRealPass(const LapPasses& passes)
{
    const auto last = std::find_if(passes.rbegin(), passes.rend(), [](const DadesPas& pass) { return pass.counts(); });
    return int(passes.rend() - last);
}

std::optional<size_t> placesUpToLast(const LapPasses& here, const LapPasses& there)
{
    const int last = lastRealPass(here);
    if (last == 0)
        return 0;
    const int dorsal = here[size_t(last - 1)].Dorsal;
    const auto isHis = [dorsal](const DadesPas& pass) { return pass.Dorsal == dorsal && pass.counts(); };
    auto wanted = std::count_if(here.begin(), here.begin() + last, isHis);
    const auto found
        = std::find_if(there.begin(), there.end(), [&](const DadesPas& pass) { return isHis(pass) && --wanted == 0; });
    return found == there.end() ? std::nullopt : std::optional(size_t(found - there.begin()) + 1);
}

}
