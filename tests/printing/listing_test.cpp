#include "printing/listing.h"
#include "printing/print_language.h"
#include "support/office.h"

namespace printing {

using Listings = test::Office;

TEST_F(Listings, HaveAPdfForEachLanguageThatTheirRaceIsPrintedIn)
{
    const common::Folders& folders = installation().folders();
    const auto race = this->race(0);
    QStringList pdfs;
    for (const PrintLanguage& language : printLanguages) {
        race->changeRecord([&](common::RegistreCursa& record) {
            record.idiomaImpresio = language.word;
            record.carpetaIdiomaImpresio = carpetaIdioma(language, folders);
        });
        pdfs << pdfOf({ReportSubject::of(*race), "Podiums", {}, {}}, folders);
    }
    EXPECT_EQ(pdfs.filter("Cursa de prova - Podiums.pdf").size(), 1) << "the usual one goes without saying";
    EXPECT_EQ(pdfs.removeDuplicates(), 0) << pdfs.join('\n').toStdString();
}

}
