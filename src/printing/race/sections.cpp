#include "printing/race/sections.h"

#include "printing/kind_rules.h"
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
    const PageTable table = kind || rules::byPoints.holdsFor(race.kind) ? PageTable::points : PageTable::times;
    QStringList lines = capcaleraTaulaHTML(race, title, table);
    for (const RiderRow& row : riders)
        lines += filaTaulaHTML(
            row, table, kind ? figure(racedata::pointsOf(row.rider, *kind)) : show::pointsAndLaps(row));
    lot.add(Report::pagina, lines << "</table>");
}

RiderText inColumns(RiderColumns columns)
{
    return [columns = std::move(columns)](const RiderRow& row) { return rowOf(columns, row); };
}

QString liniaTitolsColumnes(const ClassifiedRace& race, const RiderColumns& columns)
{
    return titlesOf(columns, race.titles);
}

QString spanishTitles(const ClassifiedRace& race, const RiderColumns& columns)
{
    static const std::map<Title, Title> inSpanish = {{Title::placeColumn, Title::spanishPlaceColumn},
        {Title::nameColumn, Title::spanishNameColumn}, {Title::categoryColumn, Title::spanishCategoryColumn},
        {Title::sponsorColumn, Title::spanishTeamColumn}, {Title::clubAndSponsorColumn, Title::spanishTeamColumn},
        {Title::abbreviationAndSponsorColumn, Title::spanishTeamColumn}, {Title::time, Title::spanishTimeColumn},
        {Title::gapColumn, Title::spanishGapColumn}};
    return titlesOf(columns, [&](Title title) {
        const auto spanish = inSpanish.find(title);
        return race.titles[spanish == inSpanish.end() ? title : spanish->second];
    });
}

QString boxed(const QString& line)
{
    return fittedLeft(line, 66) + u'¦';
}

QString titled(const ClassifiedRace& race, Title title, const QString& name)
{
    return u' ' + printed(race, title) + " : " + name;
}

QString winnerLabel(const ClassifiedRace& race, int number, const QString& what)
{
    constexpr Title ordinals[] = {Title::first, Title::second, Title::third};
    return u' ' + fittedLeft(race.titles[ordinals[number - 1]] + u' ' + what, 33) + " : ";
}

QString field(const ClassifiedRace& race, Title title, int stop, const QString& value)
{
    return posaColumnes(1, {{printed(race, title), stop}, {":", stop + 2}, {value}});
}

}
