#include "platform/numbers.h"
#include "printing/race/classification_blocks.h"
#include "printing/race/informes.h"
#include "printing/texts.h"
#include "printing/ui/send_listing.h"
#include "results/texts.h"
#include "results/ui/form_classificacions.h"

#include <QLabel>

/// How the classification window prints, edits and hands on its reports.
namespace results {

using printing::ClassifiedRace;
using printing::Report;

std::optional<QStringList> FormClassificacions::screenReport(bool withLicences)
{
    const ClassifiedRace& race = shownRace();
    QStringList lines;
    if (list_->kind == ResultKind::general) {
        const auto km = platform::askForText(this,
            {text::entraDistanciaCursaKms, platform::decimalText(race.record.grup(std::max(race.race, 1)).km, u','),
                text::entradaKimlometros});
        if (!km || km->trimmed().isEmpty())
            return {};
        printing::Classification shown;
        shown.title = selectionName();
        shown.riders = riders_.entries();
        shown.categories = categories_;
        lines = printing::informeCategoria(race, shown, {platform::parseDecimal(*km).value_or(0), withLicences});
    } else {
        lines = reportOf(*list_, race);
    }
    return lines;
}

std::optional<QStringList> FormClassificacions::linesOf(const ReportEntry& entry)
{
    const common::Folders& folders = race().installation().folders();
    const ClassifiedRace& shown = shownRace();
    switch (entry.source) {
    case ReportSource::file:
    case ReportSource::teamBreakdown: {
        const auto lines
            = printing::WrittenReports::read(folders).lines(shown.folder, shown.race, pathOf(entry, shown, folders));
        if (!lines.isEmpty() || shown.riders.empty())
            return lines;
        say(text::raceHasNoSuchReport.with(entry.caption.trimmed()));
        return {};
    }
    case ReportSource::onScreen:
    case ReportSource::onScreenUci:
        return screenReport(entry.source == ReportSource::onScreenUci);
    case ReportSource::prizesByTeam:
        return prizesByTeam(shown, race().database());
    default:
        return joinedReport(entry.source, results_->races(), folders);
    }
}

void FormClassificacions::send(const ReportEntry& entry, Output output)
{
    const auto lines = linesOf(entry);
    if (!lines)
        return;
    const ClassifiedRace& shown = shownRace();
    printing::sendListing(this, output,
        {printing::ReportSubject::of(race()), nameOf(entry, shown, title_),
            pathOf(entry, shown, race().installation().folders()), *lines, entry.look(shown)});
}

}
