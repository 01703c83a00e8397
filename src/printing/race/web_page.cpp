#include "printing/race/web_page.h"

#include "printing/kind_rules.h"
#include "racedata/event_race.h"

#include <QFile>

void useInstalledData();

namespace printing {

/// Letters outside ASCII are written as their numbers.
QString escapedForWeb(const QString& text)
{
    const auto isPlain
        = [](QChar letter) { return letter.unicode() < 0x80 && !QStringView(u"<>&\"'").contains(letter); };
    if (std::all_of(text.begin(), text.end(), isPlain))
        return text;
    QString result;
    for (const char32_t letter : text.toUcs4()) {
        if (letter < 0x80 && isPlain(QChar(char16_t(letter))))
            result += QChar(char16_t(letter));
        else
            result += "&#" + QString::number(uint(letter)) + u';';
    }
    return result;
}

namespace {

/// It tells the cells by their width, alignment, colour and order: whoever changes those looks at the page
/// again, 390 and 1100 pixels wide.
QStringList styleSheet(const QString& name)
{
    useInstalledData();
    QFile file(":/" + name);
    if (!file.open(QIODevice::ReadOnly))
        return {};
    const common::Edition& edition = platform::language() == common::tascor.language ? common::tascor : common::brunvel;
    return QString::fromUtf8(file.readAll()).replace("@tint", edition.tint).split(u'\n', Qt::SkipEmptyParts);
}

/// Of a team all names: "(VIDAL,O) (ROCA,M)", with blanks where the line may end.
QString nameAndMark(const RiderRow& row)
{
    const QString name
        = rules::oneRowForATeam.holdsFor(row.race.kind) ? QString(row.names).replace(")(", ") (") : show::name(row);
    const QString mark = show::limitMark(row);
    return mark.isEmpty() ? name : name + " (" + mark + u')';
}

QString category(const RiderRow& row)
{
    return rules::oneRowForATeam.holdsFor(row.race.kind) ? QString() : row.rider.categoria;
}

QString hardBlanks(int count)
{
    return QString("&nbsp;").repeated(count);
}

QString cell(const char* before, const QString& text, const char* after = "")
{
    QString line;
    constexpr int usualLength = 160;
    line.reserve(usualLength);
    return line.append(QLatin1String(before)).append(escapedForWeb(text)).append(QLatin1String(after)).append(u"</td>");
}

}

QString titleCell(const char* before, const QString& title)
{
    return "<td " + QString(before) + "<font color='#FFFFFF'><font face='Verdana' size='1'><strong>" + title + "</td>";
}

QString pageTitle(const ClassifiedRace& race)
{
    const QString& event = race.record.titolCursa;
    return race.race > 0 ? event + " - " + racedata::nameOfRace(race.record, race.kind, race.race, race.language)
                         : event;
}

QStringList pageHeading(const QString& title, const QString& styles)
{
    return QStringList{"", "<Head>", "<Title>" + escapedForWeb(title) + "</Title>",
               R"(<meta name="viewport" content="width=device-width, initial-scale=1">)", "<style>"}
    + styleSheet(styles) + QStringList{"</style>", "</Head>"};
}

QStringList pageBody(const QString& address)
{
    QStringList lines = {"<body>"};
    if (!address.isEmpty())
        lines.append("<p align='center'><img src='" + escapedForWeb(address) + "' width='100%' height ='60'></p>");
    return lines;
}

QStringList pageEnd()
{
    return {"</tr>", "</body>"};
}

QStringList capcaleraTaulaHTML(const ClassifiedRace& race, const QString& title, PageTable table, Title result)
{
    const auto word = [&](Title which) { return escapedForWeb(race.titles[which]); };
    QStringList lines = {"<p width='100' font face= 'verdana'><b>" + word(Title::generalClassification) + " - "
            + escapedForWeb(title) + "</b></h0>",
        "</Head>", "<table border='0' width='100%' cellspacing='0' cellpadding='0'>", "<tr>",
        titleCell("width='2' bgcolor='#C0C0C0'>", hardBlanks(2) + word(Title::placeColumn))};
    if (table == PageTable::teams)
        return lines << titleCell("width='15' bgcolor='#C0C0C0'>", hardBlanks(3) + word(Title::teamColumn))
                     << titleCell("width='5' bgcolor='#C0C0C0'>", hardBlanks(1) + word(result)) << "</tr>";
    lines << titleCell("width='4' bgcolor='#C0C0C0'>", hardBlanks(1) + word(Title::wideBibColumn))
          << titleCell("width='37' bgcolor='#C0C0C0'>", hardBlanks(3) + word(Title::nameColumn))
          << titleCell("width='5'align ='center' bgcolor='#C0C0C0'>", hardBlanks(1) + word(Title::categoryColumn))
          << titleCell("width='39' bgcolor='#C0C0C0'>", hardBlanks(3) + word(Title::teamColumn));
    if (table == PageTable::points)
        return lines << titleCell("width='5' bgcolor='#C0C0C0' align ='left'>", hardBlanks(1) + word(Title::points));
    return lines << titleCell("width='5' bgcolor='#C0C0C0'>", hardBlanks(1) + word(Title::time))
                 << titleCell("width='1' bgcolor='#C0C0C0'>", "")
                 << titleCell("width='3' bgcolor='#C0C0C0'>", hardBlanks(1) + word(Title::gapOfRuns))
                 << titleCell("width='1' bgcolor='#C0C0C0'>", "");
}

QStringList filaTaulaHTML(const RiderRow& row, PageTable table, const QString& points)
{
    const racedata::Rider& rider = row.rider;
    QStringList lines
        = {"</tr>", cell("<td width='2%'align ='right'><font face='Arial'size='4'>&nbsp;&nbsp;", show::place(row)),
            cell("<td width='4%'align ='right'><font face='Arial'size='6'>&nbsp;<b>", show::bib(row), "</b>"),
            cell("<td width='37%'><font face='Arial'size='4'>&nbsp;&nbsp;&nbsp;", nameAndMark(row)),
            cell("<td width='5%'align ='center'><font face='Arial'size='3'>&nbsp;<b>", category(row), "</b>"),
            cell(" <td width='39%'><font face='Arial'size='3'>&nbsp;&nbsp;&nbsp;", rider.publicitat)};
    if (table == PageTable::points)
        return lines << cell("<td width='5%'align ='left'><font face='Arial'size='4'>&nbsp;<font color='#FF0000'><b>",
                   points.rightJustified(3), "</b>")
                     << "</tr>";
    lines << cell("<td width='5%'><font face='Arial'size='5'>&nbsp;<font color='#FF0000'><b>",
        show::timeWithFraction(row), "</b>");
    if (show::hasGap(row))
        lines << "<td width='1%'align ='right'><font face='Arial'size='4'>&nbsp;a </td>"
              << cell("<td width='3%'align ='right'><font face='Arial'size='4'>&nbsp;<em>", rider.diferencia, "</em>")
              << cell("<td width='1%'align ='right'><font face='Arial'size='4'>&nbsp;<em>", rider.Unitats, "</em>");
    return lines << "</tr>";
}

QStringList filaTaulaHTML(const racedata::Team& team, const QString& result)
{
    return {"</tr>",
        cell(
            "<td width='2%'align ='right'><font face='Arial'size='4'>&nbsp;&nbsp;", QString::number(team.clasificacio)),
        cell(" <td width='15%'><font face='Arial'size='4'>&nbsp;&nbsp;&nbsp;", team.publicitat),
        cell("<td width='5%'><font face='Arial'size='4'>&nbsp;<font color='#FF0000'><b>", result, "</b>"), "</tr>"};
}

}
