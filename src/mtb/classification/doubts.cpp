#include "mtb/classification/doubts.h"

#include "mtb/texts.h"

namespace mtb {

namespace {

/// "21 (volta 5)"
QString nameOf(const DoubtfulPass& pass)
{
    using enum DoubtfulPass::Doubt;
    const auto& name = pass.doubt == missedAtPoint ? text::bibMissedAtPoint
        : pass.doubt == missedInLap                ? text::bibMissedInLap
                                                   : text::bibInLap;
    return name.with(pass.dorsal, pass.at);
}

}

QStringList Doubts::open() const
{
    QStringList names;
    for (const DoubtfulPass& pass : passes_)
        if (const QString name = nameOf(pass); !agreed_.contains(inThisRace(name)))
            names.append(name);
    names.removeDuplicates();
    return names;
}

void Doubts::agreeTo(const QStringList& names)
{
    for (const QString& name : names)
        agreed_.insert(inThisRace(name));
}

QString Doubts::nextToLookAt(const QStringList& names)
{
    const auto wasLookedAt = [this](const QString& name) { return lookedAt_.contains(inThisRace(name)); };
    if (std::ranges::all_of(names, wasLookedAt))
        lookedAt_.clear();
    const QString next = *std::ranges::find_if_not(names, wasLookedAt);
    lookedAt_.insert(inThisRace(next));
    return next;
}

std::optional<Place> Doubts::placeOf(const QString& name) const
{
    const auto pass = std::ranges::find(passes_, name, nameOf);
    if (pass == passes_.end())
        return {};
    return pass->doubt == DoubtfulPass::Doubt::tooMany ? pass->place : pass->missing;
}

}
