#include "racedata/track/points_rules.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "platform/text/numbers.h"

namespace racedata {

namespace {

QString fileOf(const QString& event)
{
    return disciplineOf(event) == Discipline::Name::madison ? "desempates_madison.dat" : "desempates_Puntuacion.dat";
}

/// For the next meeting.
QString usualFileOf(const common::Race& meeting, const QString& event)
{
    return platform::joined(meeting.installation().folders().desempats, fileOf(event));
}

QStringList linesOf(const PointsRules& rules)
{
    return {platform::numberLine(int(rules.codiVoltes)), platform::numberLine(int(rules.codiDesempat))};
}

}

std::vector<Criterion> PointsRules::order() const
{
    std::vector<Criterion> order;
    if (codiVoltes != Laps::areWorthPoints) // a lap that has cost its points parts nobody a second time
        order.push_back(Criterion::fewerLaps);
    order.push_back(Criterion::morePoints);
    if (codiDesempat >= TieBreak::firstPlaces)
        order.push_back(Criterion::moreFirsts);
    if (codiDesempat >= TieBreak::firstAndSecondPlaces)
        order.push_back(Criterion::moreSeconds);
    order.push_back(Criterion::earlierArrival);
    return order;
}

PointsRules PointsRules::llegirDesempats(const common::Race& meeting, const QString& event)
{
    if (!disciplineOf(event).isRiddenForPoints())
        return {Laps::comeFirst};
    PointsRules rules;
    auto stored = platform::readItems(meeting.file(fileOf(event)));
    if (!stored)
        stored = platform::readItems(usualFileOf(meeting, event));
    const platform::Items codes(stored.value_or(QStringList()));
    rules.codiVoltes = Laps(codes.number(0, int(rules.codiVoltes)));
    rules.codiDesempat = TieBreak(codes.number(1, int(rules.codiDesempat)));
    return rules;
}

void PointsRules::write(platform::Transaction& transaction, const common::Race& meeting, const QString& event) const
{
    if (!disciplineOf(event).isRiddenForPoints())
        return;
    platform::changeTogether(transaction, {fileOf(event)});
    platform::writeLines(usualFileOf(meeting, event), linesOf(*this));
    platform::writeLines(meeting.file(fileOf(event)), linesOf(*this));
}

void PointsRules::keepIn(const common::Race& meeting, const QString& event) const
{
    if (const QString path = meeting.file(fileOf(event));
        disciplineOf(event).isRiddenForPoints() && !platform::exists(path))
        platform::writeLines(path, linesOf(*this));
}

}
