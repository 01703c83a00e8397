#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/rich_text.h"
#include "printing/ui/open_report.h"
#include "support/desk/desktop.h"
#include "support/office.h"

#include <QTextDocument>

namespace printing {

class OpenReport : public test::Office {
protected:
    QString inFolder(const QString& name) const { return platform::joined(installation().folders().impresio, name); }
    void open(const QString& name, const std::optional<DocumentFormat>& format = {})
    {
        obrirDocument(installation().folders(), inFolder(name), format);
    }
    QString last() const { return desktop_.opened.isEmpty() ? QString() : desktop_.opened.last(); }

    test::Desktop desktop_;
};

TEST_F(OpenReport, AReportBecomesADocumentThatNobodyLoses)
{
    platform::writeLines(inFolder("Acta.Txt"), {" Güell {1}", "/", " 12,50 €"});
    open("Acta.Txt", formats::FormateixActa);
    const QString document = inFolder("Acta.rtf");
    EXPECT_EQ(last(), platform::realPath(document));
    QTextDocument read;
    platform::readText(*platform::readBytes(document), read);
    EXPECT_EQ(read.toPlainText(), " Güell {1}\n\n 12,50 €\n");

    open("Acta.Txt", formats::FormateixActa);
    EXPECT_EQ(last(), platform::realPath(document));
    platform::writeBytes(document, "{\\rtf1 corregida}");
    open("Acta.Txt", formats::FormateixActa);
    EXPECT_EQ(last(), platform::realPath(inFolder("Acta (2).rtf")));
    EXPECT_EQ(platform::readBytes(document), "{\\rtf1 corregida}");
}

TEST_F(OpenReport, OtherFilesOpenAsTheyAre)
{
    for (const char* name : {"Taula.XLSX", "Podis.txt", "Reglament.Pdf"}) {
        platform::writeBytes(inFolder(name), "x");
        open(name);
        EXPECT_EQ(last(), platform::realPath(inFolder(name)));
    }
    QStringList settings(20);
    settings[18] = "/usr/bin/lector";
    platform::writeItems(platform::joined(installation().folders().dades, "datos_Generales.dat"), settings);
    desktop_.programs = {"/usr/bin/lector"};
    open("Reglament.Pdf");
    EXPECT_TRUE(last().startsWith("/usr/bin/lector "));
}

TEST_F(OpenReport, TheTypeShrinksUntilNoRowWraps)
{
    const std::pair<int, const char*> cases[] = {{80, "\\fs18"}, {104, "\\fs17"}, {119, "\\fs14"}};
    for (const auto& [length, size] : cases) {
        platform::writeLines(inFolder("UCI.txt"), {QString(length, u'x') + QString(40, u' ')});
        open("UCI.txt", formats::Formateix1);
        EXPECT_TRUE(platform::readBytes(inFolder("UCI.rtf"))->contains(size)) << length;
    }
}

}
