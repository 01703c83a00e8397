#pragma once
#include "challenge/computation/places.h"
#include "challenge/reports/report_run.h"
#include "challenge/standings/stored_standings.h"
#include "support/office.h"
#include "support/series/small_series.h"

namespace challenge {

/// What the tests of a series' reports share.
class ReportsFixture : public test::Office {
protected:
    /// Of standings that `change` has altered.
    LotInformesChallenge reportsAfter(const test::Season& season, const std::function<void(Standings&)>& change)
    {
        Standings standings = readStandings(season.series());
        change(standings);
        const StandingsPaper paper = StandingsPaper::read(season.series(), standings);
        rankStandings(standings, {.record = paper.record, .kind = paper.kind});
        return classificaGeneral(paper);
    }

    static QString lineWith(const QStringList& lines, const QString& part)
    {
        return lines.filter(part).value(0).simplified();
    }
};

}
