#pragma once
#include "platform/ui/commands/command.h"
#include "printing/listing.h"

namespace platform {
class Window;
}

namespace printing {

/// The one way of every report to the print dialog, the editor and the word processor.
///
///     sendListing(this, Output::print,
///         {ReportSubject::of(race()), text::startOrder, "Ordre-Sortida.txt", startList(riders), {{.fontSize = 9}}});
///
/// The lines are written to the listing's file first, so what is shown is never older than they
/// are. Without lines nothing opens, and the window says that there is nothing to list: a
/// function that makes a report gives none, rather than a heading alone. The lines of a report
/// that a `ReportSet` has written come from `WrittenReports::lines`.
///
/// The editor offers `commands` too. `mayGoOut` is asked at the last moment, with the window in front: before the
/// paper is printed, else before anything opens.
void sendListing(platform::Window* window, Output output, const Listing& listing,
    const std::vector<platform::Command>& commands = {}, const std::function<bool(QWidget*)>& mayGoOut = {});

/// "Impressió", "Edició", "Passar a Word": for the three menus.
QString captionOf(Output output);

}
