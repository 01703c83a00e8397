#include "challenge/update/new_standings.h"

#include "challenge/reports/report_run.h"
#include "challenge/standings/classified_races.h"
#include "challenge/standings/stored_standings.h"
#include "challenge/start_orders/start_orders.h"
#include "challenge/texts.h"
#include "common/office/print_folder.h"
#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/tables/former_files.h"
#include "setup/series/store_series.h"

namespace challenge {

namespace {

void store(common::Series& series, const Standings& standings)
{
    platform::Transaction transaction(series.database());
    platform::changeTogether(transaction, {files::seriesRecord});
    storeStandings(transaction, standings, ridersToCome(series, standings));
    series.changeRecord([&](common::RegistreChallenge& record) { noteRaces(record, standings.races); });
    noteLists(transaction, series, standings.settings);
    transaction.commit();
}

QStringList storeWithReports(common::Series& series, const Standings& standings)
{
    const printing::ReportSet reports
        = classificaGeneral(series, standings, {.provisional = standings.lackTheLastFinish()});
    const platform::FileSet startOrders = ordresSortida(series, standings);
    const common::PrintFolder printFolder(series.installation());
    const bool wereWhole = !printFolder.areReportsUnderWay();
    printFolder.markReportsUnderWay();
    try {
        const QStringList remarks
            = reports.putInPlace([&] { startOrders.putInPlace([&] { store(series, standings); }); });
        printFolder.markReportsMade();
        return remarks;
    } catch (const platform::Failure&) {
        if (wereWhole)
            printFolder.markReportsMade();
        throw;
    }
}

}

std::optional<Computed> updateStandings(common::Series& series, const Computation& computation)
{
    auto computed = calculaChallenge(series, computation);
    if (!computed || computed->standings.races.empty())
        return computed;
    if (!computation.goesOn(computation.lastRace + 1))
        return {};
    try {
        setup::comprovaCategories(series);
        computed->remarks += storeWithReports(series, computed->standings);
        const QString& last = computed->standings.races.back().name;
        if (series.record().marcaGuanyador == u"S" && movedSinceClassified(series).contains(last))
            computed->remarks.append(text::racesMovedInSeries.with(last)); // nobody wears its winner's jersey
    } catch (const platform::Failure& failure) {
        throw platform::Failure(text::standingsNotStored.with(failure.message()));
    }
    return computed;
}

}
