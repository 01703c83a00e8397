#include "printing/official/report_blocks.h"

#include "platform/text/numbers.h"
#include "printing/race/rider_columns.h"
#include "printing/texts.h"

namespace printing {

using racedata::Rider;
using racedata::Team;
using Type = ReportSheets::Type;

namespace {

constexpr Type title{12, false, true};
constexpr Type heading{12, true, true};
constexpr Type row{8};
constexpr Type boldRow{8, true};

/// "Sagarra,Martí": what is too long loses its end.
QString joined(const QString& first, const QString& second, int most)
{
    return QString(first.trimmed() + u',' + second.trimmed()).left(most);
}

void writePrize(ReportSheets& sheets, double x, WithPrizes prizes, double euros)
{
    constexpr int width = 7;
    if (prizes == WithPrizes::yes)
        sheets.write(x, money(euros).rightJustified(width));
}

void writeRider(ReportSheets& sheets, const Rider& rider, const PointsBlock& block)
{
    constexpr double place = 18, tie = 23, bib = 30, name = 38, nation = 86, category = 94, sponsor = 110, points = 149,
                     prize = 165;
    sheets.setType(block.points ? boldRow : row);
    sheets.writeFigures(place, QString::number(rider.clasificacio));
    if (!block.points)
        sheets.write(tie, rider.exequo);
    sheets.writeFigures(bib, QString::number(rider.dorsal));
    sheets.setType(row);
    sheets.writeWithin(name, nation - 1, joined(rider.cognom1, rider.nom, 36));
    sheets.setType(boldRow);
    sheets.write(nation, rider.nacio);
    sheets.write(category, rider.categoria);
    sheets.setType(row);
    sheets.writeWithin(sponsor, points - 5, rider.publicitat.trimmed().left(24));
    if (block.points) {
        sheets.writeFigures(points, platform::decimalText(racedata::pointsOf(rider, *block.points), u','));
        sheets.goOn(" pts");
        if (const racedata::PassColumns* columns = racedata::passColumnsOf(*block.points))
            writePrize(sheets, prize, block.prizes, rider.*columns->premi);
    }
    sheets.endLine();
    sheets.moveDown(1);
}

}

void imprimirActaEquips(ReportSheets& sheets, const std::vector<Team>& teams, WithPrizes prizes)
{
    constexpr double place = 18, tie = 23, name = 33, time = 95, prize = 120;
    sheets.setType(title);
    sheets.writeLine(15, "Clasificación por Equipos");
    sheets.setType(row);
    sheets.moveDown(2);
    for (const Team& team : teams) {
        sheets.setType(boldRow);
        sheets.writeFigures(place, QString::number(team.clasificacio));
        sheets.write(tie, team.exequo);
        sheets.setType(row);
        sheets.writeWithin(name, time - 1, joined(team.club, team.publicitat, 46));
        sheets.write(time, show::timeOf(team.temps));
        writePrize(sheets, prize, prizes, team.premiClub);
        sheets.endLine();
        sheets.moveDown(1);
    }
    sheets.endLine();
}

void imprimirActaCapcalera(ReportSheets& sheets, double bodySize)
{
    sheets.beginSheet();
    sheets.setType({bodySize + 3, false, true});
    sheets.writeCentred(text::altresClassificacionsIObservacions.trimmed());
    sheets.setType({bodySize});
    sheets.endLine();
}

void imprimirClassificacioPunts(ReportSheets& sheets, const std::vector<Rider>& riders, const PointsBlock& block)
{
    if (riders.empty())
        return;
    sheets.setType(title);
    sheets.writeLine(15, "Clasificación de " + block.name);
    sheets.setType(row);
    sheets.moveDown(1);
    const bool isCut = block.most > 0 && size_t(block.most) <= riders.size();
    for (size_t each = 0; each < (isCut ? size_t(block.most) : riders.size()); ++each)
        writeRider(sheets, riders[each], block);
    sheets.endLine();
    if (!isCut)
        sheets.endLine();
}

void imprimirActaSignatures(ReportSheets& sheets, const Acta& acta)
{
    constexpr double left = 10, right = 125, identity = 95;
    sheets.endLine();
    sheets.setType(heading);
    sheets.writeLine(left, "Observaciones : ");
    sheets.setType(row);
    sheets.moveDown(2);
    sheets.writeParagraphs(left - 1, acta.incidents);
    sheets.endLine();
    sheets.endLine();

    sheets.setType(heading);
    sheets.writeLine(left, QString(text::colegiComissarisHaEstatFormat) + "  : ");
    sheets.setType({9});
    sheets.moveDown(6);
    for (const Official& official : acta.officials) {
        if (official.isEmpty())
            continue;
        if (!official.name.isEmpty())
            sheets.write(left, "D.  " + official.name);
        sheets.write(identity, official.identityNumber);
        sheets.endLine();
        sheets.moveDown(1);
    }

    sheets.setType({10, true, true});
    sheets.moveDown(5);
    sheets.write(left, QString(text::elPresidentDelCollegiDeComissaris) + " : ");
    sheets.writeLine(right, QString(text::elCronometrador) + " : ");
    sheets.setType(boldRow);
    constexpr double roomToSign = 23;
    sheets.moveDown(roomToSign);
    sheets.write(left, text::signatura);
    sheets.writeLine(right, text::signatura);
    sheets.setType(row);
    sheets.moveDown(8);
    sheets.writeLine(5, text::estaActaDeuraRemitirlaPresidentCollegi);
    sheets.writeLine(5, u' ' + QString(text::alPlacMaximDeCuatreDies));
}

}
