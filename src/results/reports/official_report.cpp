#include "results/reports/official_report.h"

#include "common/office/print_folder.h"
#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "printing/print_language.h"
#include "printing/race/lot_informes.h"

namespace results {

namespace {

struct ReportFiles {
    QString folder;
    QString block;
    QString report; ///< a path
    bool isCurrent; ///< the report in the print folder is that of this race or series
};

void store(const common::Race& race, const printing::Acta& acta, const ReportFiles& files)
{
    const QString blockPath = platform::joined(files.folder, files.block);
    const QStringList before = platform::linesIn(blockPath);
    const QStringList now = printing::closingBlock(acta, printing::carregaIdiomaImpresio(race));

    acta.write(files.folder);
    platform::writeLines(blockPath, now);
    if (const auto report = files.isCurrent ? platform::readLines(files.report) : std::nullopt)
        platform::writeLines(files.report, printing::withClosingBlock(*report, before, now));
}

}

void storeReportOfRace(const common::Race& race, const printing::Acta& acta)
{
    const common::PrintFolder reports(race.installation());
    const QString report = printing::fileOf(printing::Report::acta, {}, race.installation().folders()).path;
    store(race, acta, {race.folder(), files::officialRemarks, report, reports.isOf(race.folder())});
}

void storeReportOfSeries(const common::Race& race, const printing::Acta& acta)
{
    const common::PrintFolder reports(race.installation());
    store(race, acta,
        {race.folderAround(), files::officialRemarksOfSeries,
            platform::joined(race.installation().folders().impresio, printing::seriesOfficialReport),
            reports.lastInStandings(race.folderAround()) > 0});
}

}
