#pragma once
#include "results/run/classification_run.h"
#include "support/office.h"

namespace results {

/// One finish: who, and how he did.
struct Finish {
    int dorsal;
    const char* temps;
    int arribada;
    int voltes = 0;
    const char* retirat = "";
};

/// A race whose finishes and settings a test writes down in a few lines.
class RunTest : public test::Office {
protected:
    /// Riders who are not told of have not arrived.
    std::unique_ptr<common::Race> raceWith(int riders, const std::vector<Finish>& finishes);

    /// All arrive in the order of their bibs, a minute apart.
    std::unique_ptr<common::Race> finishedRace(int riders);

    /// A relay of teams with two riders each under one bib.
    std::unique_ptr<common::Race> finishedRelay(int riders = 4);

    template <class Change>
    void changeRiders(common::Race& race, Change change)
    {
        const auto before = ridersOf(race);
        auto after = before;
        for (racedata::Rider& rider : after)
            change(rider);
        race.store(common::Change::riders,
            [&](platform::Transaction& t) { racedata::changeRows(t, "master", before, after); });
    }

    racedata::Rider rider(common::Race& race, int dorsal) const
    {
        return ridersOf(race, "WHERE dorsal=" + QString::number(dorsal)).front();
    }
    std::vector<racedata::Team> teamsOf(common::Race& race) const;
};

/// "1 b7", "2* b3 +12 seg.", "3 b4 +1:05 min. F": place, tie mark, bib, gap, status.
QStringList shown(const std::vector<racedata::Rider>& riders);

/// "b7=3": who has how much in a column, without those who have nothing.
template <class Number>
QStringList amounts(const std::vector<racedata::Rider>& riders, Number racedata::Rider::*column)
{
    QStringList result;
    for (const racedata::Rider& rider : riders)
        if (rider.*column != 0)
            result.append(QString("b%1=%2").arg(rider.dorsal).arg(rider.*column));
    return result;
}

}
