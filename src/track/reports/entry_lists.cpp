#include "track/reports/entry_lists.h"

#include "common/values/names.h"
#include "printing/report_lines.h"
#include "track/entries/entry_book.h"
#include "track/texts.h"

namespace track {

using printing::fittedLeft;
using printing::fittedRight;

namespace {

QString fileOf(const QString& event, Layout layout)
{
    return "inscripcion_" + event + (layout == Layout::uci ? "_UCI.txt" : ".txt");
}

QString lineOf(const Entrant& rider, Layout layout)
{
    const QString name = fittedLeft(common::fullName(rider), 33);
    const QString who = layout == Layout::uci ? "  " + fittedLeft(rider.codiUCI, 12) + u' ' + name
                                              : "   " + name + u' ' + fittedLeft(rider.DNI, 10);
    return fittedRight(QString::number(rider.dorsal), 4) + who + u' ' + fittedLeft(rider.categoria, 5) + "  "
        + rider.publicitat;
}

/// Adds the event in both layouts beside the report, and in the wanted one to its lines.
void escriuInscripcioProva(Report& report, const TrackEvent& event, const Entrants& entered, Layout wanted)
{
    if (entered.empty())
        return;
    for (const Layout layout : {Layout::normal, Layout::uci}) {
        QStringList lines = {{}, report.listing.subject.titles[common::Title::trackEvent] + u' ' + event.titol, {}};
        for (const Entrant& rider : entered)
            lines.append(lineOf(rider, layout));
        report.beside[fileOf(event.clau, layout)] = lines;
    }
    report.listing.lines += report.beside[fileOf(event.clau, wanted)];
}

}

Report entryList(const Meeting& meeting, const Entrants& entered, Layout layout)
{
    const TrackEvent& event = meeting.event();
    const platform::Text& name = layout == Layout::uci ? text::eventEntryListUci : text::eventEntryList;
    Report report = Report::of(meeting.race(), fileOf(event.clau, layout));
    report.listing.name = name.in(report.language()) + " - " + event.titol;
    escriuInscripcioProva(report, event, entered, layout);
    return report;
}

Report allEntryLists(const Meeting& meeting, Layout layout)
{
    const platform::Text& name = layout == Layout::uci ? text::allEntryListsUci : text::allEntryLists;
    Report report = Report::of(meeting.race(), fileOf("Pista", layout));
    report.listing.name = name.in(report.language());
    for (const TrackEvent& event : meeting.events()) {
        Entrants entered = racedata::readEntrants(meeting.race().database(), event.clau);
        sortEntries(entered, EntryBook::Order::dorsal);
        escriuInscripcioProva(report, event, entered, layout);
    }
    if (!report.listing.lines.isEmpty())
        report.listing.lines.prepend(" HOJA DE INSCRIPCION");
    return report;
}

}
