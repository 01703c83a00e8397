#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "printing/ui/form_impresio_general.h"
#include "printing/ui/page_painter.h"
#include "support/desk/desktop.h"
#include "support/desk/hands.h"
#include "support/office.h"

#include <QComboBox>
#include <QPainter>

namespace printing {

class PrintReport : public test::Office {
protected:
    std::unique_ptr<FormImpresioGeneral> dialog(const Preset& preset)
    {
        QStringList lines;
        for (int line = 1; line <= 100; ++line)
            lines.append(QString::number(line));
        auto made = std::make_unique<FormImpresioGeneral>(
            installation().folders(), Listing{{"Etapa 1/2"}, "General", "General.txt", lines, {preset}}, nullptr);
        test::show(*made);
        return made;
    }
    QByteArray stored() const
    {
        return platform::readBytes(platform::joined(installation().folders().dades, "nLineas.dat"))
            .value_or(QByteArray());
    }

    test::Desktop desktop_;
};

TEST_F(PrintReport, PrintsWhatWasChosenForEachPlace)
{
    const auto window = dialog({.fontSize = 7.8, .linesPerPage = 61});
    test::click(*window, "Option5");
    test::click(*window, "Option2(1)");
    EXPECT_EQ(test::control<QComboBox>(*window, "Combo3").currentText(), "59");
    test::click(*window, "Option4");
    test::click(*window, "Option2(3)");
    test::click(*window, "Option3(1)");
    test::click(*window, "botoImprimir");

    EXPECT_EQ(stored(), "59\r\n 1 \r\n 4 \r\n 4 \r\n 2 \r\n 2 \r\n");
    const QString pdf = platform::joined(installation().folders().impresio, "Etapa 1-2 - General.pdf");
    EXPECT_EQ(desktop_.opened, QStringList(platform::realPath(pdf)));
    EXPECT_TRUE(platform::readBytes(pdf).value_or(QByteArray()).contains("/Count 2"));
    EXPECT_FALSE(window->isVisible());
}

TEST_F(PrintReport, ALongNameStandsWholeAboveThePage)
{
    const auto painted = [&](const char* name) {
        QImage sheet(900, 200, QImage::Format_RGB32);
        sheet.fill(Qt::white);
        QPainter painter(&sheet);
        const Listing listing{{"Copa de Muntanya de les Terres Altes", "19/04/26"}, name, "General.txt", {"1"}, {}};
        PagePainter(installation().folders(), {}).paint(painter, pagesOf(listing, {}).front());
        painter.end();
        return sheet;
    };
    // Its middle would be cut.
    EXPECT_NE(painted("Classificació totes les categories temps acumulat per pas"),
        painted("Classificació totse les categories temps acumulat per pas"));
}

TEST_F(PrintReport, TheOpenerSaysWhereThePdfIs)
{
    platform::Window opener("FormProva");
    test::show(opener);
    platform::Window::open(new FormImpresioGeneral(
        installation().folders(), Listing{{"Etapa 1"}, "General", "General.txt", {"1"}, {}}, &opener));
    test::click(test::opened("FormImpresioGeneral"), "botoImprimir");
    ASSERT_EQ(desktop_.opened.size(), 1);
    EXPECT_TRUE(opener.said().contains(desktop_.opened.front()));
}

TEST_F(PrintReport, NothingIsPrintedUntilTheEntriesAreInOrder)
{
    const QByteArray before = stored();
    const auto window = dialog({});
    test::control<QComboBox>(*window, "ComboNumeroCopies").setEditText("2x");
    test::click(*window, "botoImprimir");
    EXPECT_FALSE(window->said().isEmpty());
    test::press(Qt::Key_Escape); // takes back what was refused
    EXPECT_TRUE(window->isVisible() && window->said().isEmpty());
    test::press(Qt::Key_Escape);
    EXPECT_FALSE(window->isVisible());
    EXPECT_TRUE(desktop_.opened.isEmpty());
    EXPECT_EQ(stored(), before);
}

}
