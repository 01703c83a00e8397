#include "printing/race/sections.h"

#include "printing/race/web_page.h"

namespace printing {

void write(LotInformes& lot, const std::vector<RiderRow>& riders, const std::vector<Section>& sections)
{
    for (const Section& section : sections) {
        QStringList lines = section.heading;
        if (section.row)
            for (const RiderRow& rider : riders) {
                if (rider.number > section.most)
                    break;
                if (!section.lists || section.lists(rider))
                    lines.append(section.row(rider));
            }
        lines += section.closing;
        for (const Report report : section.reports)
            lot.add(report, lines);
    }
}

void writeTable(LotInformes& lot, const ClassifiedRace& race, const std::vector<RiderRow>& riders, const QString& title,
    std::optional<racedata::Special> kind)
{
    const PageTable table = kind ? PageTable::points : PageTable::times;
    QStringList lines = capcaleraTaulaHTML(race, title, table);
    for (const RiderRow& row : riders)
        lines += filaTaulaHTML(row, table, kind ? racedata::pointsOf(row.rider, *kind) : 0);
    lot.add(Report::pagina, lines << "</table>");
}

RiderText inColumns(RiderColumns columns)
{
    return [columns = std::move(columns)](const RiderRow& row) { return rowOf(columns, row); };
}

QString liniaTitolsColumnes(const ClassifiedRace& race, const RiderColumns& columns)
{
    return titlesOf(columns, [&](int title) { return race.titles[title]; });
}

QString spanishTitles(const ClassifiedRace& race, const RiderColumns& columns)
{
    static const std::map<int, int> inSpanish
        = {{47, 297}, {208, 318}, {31, 319}, {204, 300}, {213, 300}, {222, 300}, {197, 301}, {63, 302}};
    return titlesOf(columns, [&](int title) {
        const auto spanish = inSpanish.find(title);
        return race.titles[spanish == inSpanish.end() ? title : spanish->second];
    });
}

QString boxed(const QString& line)
{
    return fittedLeft(line, 66) + u'¦';
}

QString titled(const ClassifiedRace& race, int title, const QString& name)
{
    return u' ' + printed(race, title) + " : " + name;
}

QString winnerLabel(const ClassifiedRace& race, int number, const QString& what)
{
    return u' ' + fittedLeft(race.titles[204 + number] + u' ' + what, 33) + " : ";
}

QString field(const ClassifiedRace& race, int title, int stop, const QString& value)
{
    return posaColumnes(1, {{printed(race, title), stop}, {":", stop + 2}, {value}});
}

}
