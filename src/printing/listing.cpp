#include "printing/listing.h"

#include "common/office/general_settings.h"
#include "platform/files/paths.h"
#include "printing/print_language.h"

#include <algorithm>

namespace printing {

ReportSubject ReportSubject::of(const common::Race& race)
{
    const common::RegistreCursa& record = race.record();
    // Two races may have one title, but never one folder.
    QString fileName = platform::nameOf(race.folder());
    if (record.isInSeries())
        fileName.prepend(platform::nameOf(race.folderAround()) + " - ");
    // Nor have two languages a name of their own for each list. The usual one goes without saying.
    const QString titles = directoriIdioma(race);
    const QString usual = common::GeneralSettings::read(race.installation().folders()).carpetaIdioma;
    if (titles.compare(usual, Qt::CaseInsensitive) != 0)
        fileName += " - " + platform::nameOf(platform::folderOf(titles));
    return {record.titolCursa, record.dataCursa, fileName, carregaIdiomaImpresio(race), languageOfSheets(race)};
}

void addNote(Listing& listing, const QString& note)
{
    const auto longest = std::ranges::max_element(listing.lines, {}, &QString::size);
    const qsizetype width = longest == listing.lines.end() ? 0 : longest->size();
    QStringList lines = {QString()};
    for (const QString& word : note.split(u' ')) {
        if (lines.size() == 1 || lines.last().size() + 1 + word.size() > width)
            lines.append(word);
        else
            lines.last() += u' ' + word;
    }
    listing.lines += lines;
}

QString pathOf(const Listing& listing, const common::Folders& folders)
{
    const bool bareName = platform::nameOf(listing.file) == listing.file;
    return bareName ? platform::joined(folders.impresio, listing.file) : listing.file;
}

QString pdfOf(const Listing& listing, const common::Folders& folders)
{
    const ReportSubject& subject = listing.subject;
    QStringList parts = {subject.fileName.isEmpty() ? subject.title : subject.fileName, listing.name};
    parts.removeAll(QString());
    return pdfNamed(folders, parts.join(" - "));
}

}
