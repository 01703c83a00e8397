#include "printing/official/report_blocks.h"

#include "printing/ui/page_painter.h"
#include "support/office.h"

#include <QBuffer>
#include <QPdfWriter>

namespace printing {

class ReportBlocks : public test::Office { };

TEST_F(ReportBlocks, FollowEachOtherOnPaper)
{
    std::vector<racedata::Rider> riders = test::someRiders(12);
    std::vector<racedata::Team> teams(12);
    for (size_t place = 0; place < riders.size(); ++place) {
        racedata::Rider& rider = riders[place];
        rider.clasificacio = teams[place].clasificacio = int(place) + 1;
        rider.puntsMunt = 120 - int(place) * 10;
        rider.premiMuntaya = teams[place].premiClub = 1200;
        teams[place].club = rider.club = "Penya Ciclista Sant Llorenç de Morunys";
        teams[place].publicitat = rider.publicitat = "Transports Vallverd";
        teams[place].temps = "10:25:28";
    }
    riders.front().cognom1 = "Puigdellívol i Castellarnau";
    Acta acta;
    acta.incidents = "Pluja al coll; el 7 cau a la volta 3.\nSense cap més incidència.";
    acta.officials[0] = {"Núria,Serra  Pla", "12345678Z"};
    acta.officials[1] = {"Pau,Vidal", ""};

    const PrintSettings settings;
    ReportSheets sheets({{"Clàssica dels Ports", "19/04/26"}, "ACTA DE BRUNVEL", {}, {}}, settings);
    imprimirActaEquips(sheets, teams, WithPrizes::yes);
    imprimirActaCapcalera(sheets, 10);
    imprimirClassificacioPunts(sheets, riders, {" La Muntanya", racedata::Special::muntanya, 0, WithPrizes::yes});
    imprimirClassificacioPunts(sheets, riders, {"Joves", {}, 3});
    imprimirActaSignatures(sheets, acta);

    QByteArray pdf;
    QBuffer buffer(&pdf);
    buffer.open(QIODevice::WriteOnly);
    {
        QPdfWriter writer(&buffer);
        QPageLayout sheet(QPageSize(QPageSize::A4), QPageLayout::Portrait, {});
        sheet.setMode(QPageLayout::FullPageMode);
        writer.setPageLayout(sheet);
        PagePainter(installation().folders(), settings).paint(writer, sheets.take());
    }
    EXPECT_TRUE(pdf.contains("/Count 2"));
}

}
