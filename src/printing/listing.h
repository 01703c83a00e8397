#pragma once
#include "common/office/print_titles.h"
#include "platform/text/text.h"
#include "printing/print_settings.h"
#include "printing/report_document.h"

namespace common {
class Race;
}

/// A report on its way to the printer, the editor or the word processor: see `ui/send_listing.h`.
namespace printing {

enum class Output { print, edit, document };

/// Whose report it is: a race, a series or a master list.
struct ReportSubject {
    QString title = {}; ///< at the top of every sheet, with the date
    QString date = {};
    QString fileName = {}; ///< tells its PDFs from those of all others; the title when empty
    common::PrintTitles titles = {}; ///< of its language: they tell which lines are headings
    platform::Language language = platform::language(); ///< of its sheets, also for the name of a list

    /// Throws a Failure when the race's printed titles are missing.
    static ReportSubject of(const common::Race& race);
};

/// How it looks in each of the three.
struct ReportLook {
    Preset print = {};
    double editorSize = 9.75; ///< points
    DocumentFormat document = formats::Formateix1;
};

struct Listing {
    ReportSubject subject;
    /// "Classificació general reduïda": on the sheets, over the window and in the PDF's name. No
    /// two lists of a subject have the same.
    QString name;
    QString file; ///< a name in the print folder, or a whole path
    QStringList lines; ///< none when there is nothing to list
    ReportLook look = {};
};

/// Under the list, in lines no longer than its own: for a longer one the sheet would get smaller type.
void addNote(Listing& listing, const QString& note);

QString pathOf(const Listing& listing, const common::Folders& folders);
/// Where a print goes when there is no printer.
QString pdfOf(const Listing& listing, const common::Folders& folders);

}
