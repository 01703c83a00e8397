#include "printing/race/live_page.h"

#include "common/stored_names.h"
#include "common/values/names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "printing/report_set.h"
#include "racedata/ranking/ranking.h"

namespace printing {

using racedata::Rider;

namespace {

const QString black = "<font color='&H00000000&'>";
const QString tableBegins = "<table border='0' width='100%' cellspacing='0' cellpadding='0'>";

/// Who leads those that stand from him on: of each group that is ranked by itself.
const Rider& leaderOf(const LivePage& page, const Rider& rider)
{
    const Rider* leader = &rider;
    while (leader != &page.riders.front() && leader->clasificacio != 1)
        --leader;
    return *leader;
}

/// As on paper, but minutes and seconds have two figures: "05" "seg.", "01:05" "min.", "1:01:05" "hor.".
racedata::Gap behind(const QString& leader, const QString& time)
{
    if (leader.isEmpty() || time.isEmpty())
        return {};
    racedata::Gap gap = racedata::Gap::between(leader, time);
    if (gap.text.size() == 1 || gap.text.size() == 4)
        gap.text.prepend(u'0');
    return gap;
}

QStringList capcaleraWebClassificacio(const LivePage& page)
{
    const auto banner = [](int size, const QString& words) {
        return QStringList{QString("<td width='8%'align ='right'><font face='Arial'size='%1'>").arg(size) + black
                + "&nbsp;&nbsp;" + escapedForWeb(words) + "</td>",
            "</Head>"};
    };
    QStringList lines = banner(5, page.title) + QStringList{tableBegins, "<tr>"};
    if (page.volta && page.voltes && page.voltes != 1)
        lines += banner(6, page.volta == page.voltes ? "FINAL CURSA" : QString::number(*page.volta) + " - VOLTA");
    lines << tableBegins << "<tr>" << titleCell("width='7%'bgcolor='#C0C0C0'>", "&nbsp;&nbsp;Clas")
          << titleCell("width='4%'bgcolor='#C0C0C0'>", "&nbsp;Dorsal")
          << titleCell("width='27%' bgcolor='#C0C0C0'>", "&nbsp;&nbsp;&nbsp;Nombre")
          << titleCell("width='12%' align ='right' bgcolor='#C0C0C0'>", "&nbsp;&nbsp;&nbsp;ClasCat")
          << titleCell("width='5%'align ='center' bgcolor='#C0C0C0'>", "&nbsp;Categ")
          << titleCell("width='39' bgcolor='#C0C0C0'>", "&nbsp;&nbsp;&nbsp;Club");
    const QString empty = titleCell("width='1' bgcolor='#C0C0C0'>", "");
    if (page.table == PageTable::points)
        return lines << titleCell("width='5' bgcolor='#C0C0C0' align ='left'>", "&nbsp;Puntos");
    if (page.isOfSeries)
        return lines << titleCell("width='5' bgcolor='#C0C0C0'>", "&nbsp;tempsGen") << empty;
    return lines << titleCell("width='5' bgcolor='#C0C0C0'>", "&nbsp;Tiempo") << empty
                 << titleCell("width='3' bgcolor='#C0C0C0'>", "&nbsp;Dif.") << empty;
}

QStringList filaWebClassificacio(const LivePage& page, const Rider& rider)
{
    const auto cell = [](const QString& before, const QString& text, const QString& after = {}) {
        return before + escapedForWeb(text) + after + "</td>";
    };
    const QString place = page.isOfSeries ? "*" : QString::number(rider.ClasCat);
    QStringList lines = {
        "</tr>",
        cell("<td width='8%'align ='right'><font face='Arial'size='4'>" + black + "&nbsp;&nbsp;",
            QString::number(rider.clasificacio), " - "),
        cell("<td width='8%'align ='right'><font face='Arial'size='6'>" + black + "&nbsp;<b>",
            QString::number(rider.dorsal), "</b>"),
        cell("<td width='15%'><font face='Arial'size='4'>" + black + "&nbsp;&nbsp;&nbsp;", common::printedName(rider)),
        cell("<td width='10%'align ='right'><font face='Arial'size='4'>" + black + "&nbsp;&nbsp;", place, " - "),
        cell("<td width='10%'align ='center'><font face='Arial'size='4'>&nbsp;" + black + "<b>", rider.categoria,
            "</b>"),
        cell(" <td width='35%'><font face='Arial'size='2'>" + black + "&nbsp;&nbsp;&nbsp;", rider.publicitat),
    };
    if (page.table == PageTable::points)
        return lines << cell("<td width='5%'align ='left'><font face='Arial'size='3'>&nbsp;<font color='#FF0000'><b>",
                   QString::number(rider.puntos).rightJustified(3), "</b>")
                     << "</tr>";

    const auto time = page.isOfSeries ? &Rider::tempsGen : &Rider::temps;
    const QString timeCell = "<td width='5%'><font face='Arial'size='5'>&nbsp;<font color='#FF0000'><b>";
    lines << cell(timeCell, rider.*time, "</b>");
    if (page.withThousandths)
        lines << cell(timeCell, u':' + QString::number(rider.centesimes).rightJustified(3, u'0'), "</b>");
    const Rider& leader = leaderOf(page, rider);
    const bool isFractionBehind
        = page.withThousandths && rider.*time == leader.*time && rider.centesimes != leader.centesimes;
    const int lapsBehind = page.isOfSeries ? 0 : racedata::lapsBehind(leader, rider);
    const auto gap = &rider == &leader || isFractionBehind ? racedata::Gap()
        : lapsBehind > 0                                   ? racedata::Gap{QString::number(lapsBehind), "Vt."}
                                                           : behind(leader.*time, rider.*time);
    if (!gap.unit.isEmpty())
        lines << "<td width='2%'align ='right'><font face='Arial'size='1'>" + black + "&nbsp;a </td>"
              << "<td width='3%'align ='right'><font face='Arial'size='2'>" + black + "&nbsp;<em>" + gap.text
                + "</em></td>"
              << "<td width='1%'align ='right'><font face='Arial'size='1'>" + black + "&nbsp;<em>" + gap.unit
                + "</em></td>";
    return lines << "</tr>";
}

}

QStringList paginaWebClassificacio(const LivePage& page)
{
    QStringList lines = pageHeading(page.title, "live.css");
    lines.insert(lines.size() - 1, "<META http-equiv= 'refresh' content = '15'>");
    lines += capcaleraWebClassificacio(page);
    for (const Rider& rider : page.riders)
        lines += filaWebClassificacio(page, rider);
    return lines << "</table>"
                 << "</body>";
}

void writeLivePage(const common::Folders& folders, const LivePage& page, bool published)
{
    const QString& name = page.file == LivePage::File::general ? files::liveGeneralPage : files::livePage;
    const QString folder = published ? folders.impresio : mailFolder(folders);
    platform::writeRenewable(platform::joined(folder, name), platform::bytesOf(paginaWebClassificacio(page)));
}

}
