#include "platform/files.h"
#include "platform/numbers.h"
#include "printing/race/classification_blocks.h"
#include "printing/race/informes.h"
#include "printing/texts.h"
#include "printing/ui/form_rich_text.h"
#include "printing/ui/open_report.h"
#include "printing/ui/print_report.h"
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
    if (lines.isEmpty())
        say(text::nothingToList);
    return lines.isEmpty() ? std::nullopt : std::optional(lines);
}

std::optional<QString> FormClassificacions::prepared(const ReportEntry& entry)
{
    const common::Folders& folders = race().installation().folders();
    const QString path = pathOf(entry, shownRace(), folders);
    std::optional<QStringList> lines;
    switch (entry.source) {
    case ReportSource::file:
    case ReportSource::teamBreakdown:
        if (printing::InformesEscrits::read(folders).has(shownRace(), path))
            return path;
        say(text::raceHasNoSuchReport.with(entry.caption.trimmed()));
        return {};
    case ReportSource::onScreen:
    case ReportSource::onScreenUci:
        lines = screenReport(entry.source == ReportSource::onScreenUci);
        break;
    case ReportSource::prizesByTeam:
        lines = prizesByTeam(shownRace(), race().database());
        break;
    default:
        lines = joinedReport(entry.source, results_->races(), folders);
    }
    if (!lines)
        return {};
    platform::writeLines(path, *lines);
    return path;
}

void FormClassificacions::send(const ReportEntry& entry, Output output)
{
    say({});
    const auto path = prepared(entry);
    if (!path)
        return;
    ReportLook look = lookOf(entry, shownRace());
    if (entry.source == ReportSource::onScreen || entry.source == ReportSource::onScreenUci)
        look.print.title = title_;
    const common::Folders& folders = race().installation().folders();
    switch (output) {
    case Output::print: {
        const QStringList lines = platform::readLines(*path).value_or(QStringList());
        const auto print = look.plain ? printing::printPlain : printing::printReport;
        print(this, lines, shownRace().titles, look.print);
        break;
    }
    case Output::edit:
        open(new printing::FormRichText(folders,
            {.path = *path, .title = look.print.title, .size = look.editorSize, .format = look.document}, this));
        break;
    case Output::document:
        printing::obrirDocument(folders, *path, look.document);
        break;
    }
}

}
