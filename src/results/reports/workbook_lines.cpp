#include "results/reports/workbook_lines.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/csv.h"
#include "printing/race/listing_columns.h"
#include "printing/report_lines.h"

namespace results {

using common::RaceTime;
using racedata::Rider;

namespace {

QString words(const QString& text, int width)
{
    return printing::fittedLeft(text.trimmed(), width);
}

QString figures(int number, int width)
{
    return QString::number(number).rightJustified(width);
}

QString thousandths(int number)
{
    return QString::number(number).rightJustified(3, u'0');
}

/// The whole seconds, and the thousandths.
QStringList runFields(const std::optional<RaceTime>& run)
{
    return run ? QStringList{run->text(), thousandths(run->fraction())} : QStringList{"--:--:--", "---"};
}

}

QStringList carregaLiniesVoltes(const std::vector<Rider>& riders)
{
    QStringList lines;
    for (const Rider& rider : riders)
        lines << platform::csvLine({figures(rider.dorsal, 4),
            words(rider.cognom1.trimmed() + u' ' + rider.cognom2.trimmed() + u'-' + rider.nom.trimmed(), 35),
            words(rider.llicencia, 12), words(rider.publicitat, 25), rider.categoria, figures(rider.nVoltes, 2),
            figures(rider.clasificacio, 4), figures(rider.ClasCat, 4)});
    return lines;
}

QStringList carregaLiniesTempsMangues(const std::vector<Rider>& riders)
{
    QStringList lines;
    for (const Rider& rider : riders) {
        const QStringList who = {figures(rider.clasificacio, 4), figures(rider.dorsal, 4),
            words(rider.cognom1.trimmed() + u'.' + rider.nom.trimmed(), 25), figures(rider.ClasCat, 4), rider.categoria,
            words(rider.codiUCI, 12), words(rider.publicitat, 25)};
        lines << platform::csvLine(who + runFields(printing::firstRun(rider)) + runFields(printing::secondRun(rider))
            + QStringList{rider.tempsTotal, thousandths(rider.centesimesTotals)});
    }
    return lines;
}

bool hasTwoRuns(const std::vector<Rider>& riders)
{
    return std::ranges::any_of(
        riders, [](const Rider& rider) { return RaceTime::storedOrZero(rider.tempsArribada2) > RaceTime(); });
}

common::WorkbookOrder writeTwoRunWorkbook(const common::Race& race, const std::vector<Rider>& riders)
{
    const common::Folders& folders = race.installation().folders();
    common::WorkbookOrder order{.source = race.file(workbookSource),
        .second = platform::joined(folders.masters, "Plantilla_Clasificacion_CRI.xls"),
        .target = platform::joined(folders.copies, "cri.xls"),
        .rows = QString::number(riders.size()),
        .mode = "CRI"};
    order.writeSource(carregaLiniesTempsMangues(riders));
    return order;
}

}
