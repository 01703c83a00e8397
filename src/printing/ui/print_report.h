#pragma once
#include "printing/print_settings.h"

#include <QStringList>

class QWidget;

namespace common {
class PrintTitles;
}

namespace printing {

/// Asks for the options of a print, shows its first page, and prints the lines of a report:
/// on the printer, or into a PDF where none is installed. The titles tell which lines are headings.
void printReport(QWidget* opener, const QStringList& lines, const common::PrintTitles& titles, const Preset& preset);

/// The same without page numbers and from the edge of the sheet, for reports that fill it.
void printPlain(QWidget* opener, const QStringList& lines, const common::PrintTitles& titles, const Preset& preset);

}
