#include "platform/failure.h"
#include "platform/text/numbers.h"
#include "platform/texts.h"
#include "setup/texts.h"
#include "setup/ui/series/series_desk.h"
#include "tools/texts.h"

#include <QGridLayout>

/// The sheets that say how ties are broken.
namespace setup {

using platform::Command;
using platform::indexed;

namespace {

QString generalTieCaption(const SeriesDesk& desk)
{
    const QString places = QString::number(desk.entries.bestPlaces);
    if (desk.entries.byTime)
        return text::tempsCentessimesPuntometreUltimaEtapa;
    if (desk.race->isTrackMeeting())
        return places + " - " + text::primersLlocsHaCadaReunioPista;
    return text::punts622.trimmed() + u' ' + places + u' ' + text::primersLlocsUltimaEtapa.trimmed();
}

void askForBestPlaces(SeriesDesk& desk)
{
    constexpr int most = 125;
    const auto answer = platform::askForText(
        &desk.window, {text::enterTieBreakPlaces, QString::number(desk.entries.bestPlaces), text::dataEntry});
    if (!answer)
        return;
    const auto places = answer->trimmed().isEmpty() ? 0 : platform::parseWhole(*answer);
    if (!places)
        throw platform::Failure(text::noWholeNumber.with(*answer));
    desk.entries.bestPlaces = std::min(*places, most);
    desk.entries.byBestPlaces = true;
}

void addGeneralTies(SeriesDesk& desk, QBoxLayout* column)
{
    SeriesEntries& entries = desk.entries;
    const auto byPoints = [&entries] { return !entries.byTime; };
    const Command byPlaces = desk.toggle("Option5(0)", {}, entries.byBestPlaces)
                                 .ticked([&entries] { return entries.byTime || entries.byBestPlaces; })
                                 .captioned([&desk] { return generalTieCaption(desk); })
                                 .when(byPoints);
    QGridLayout* grid = desk.sheet(column, text::desempatALaGeneral, 6, text::determinaDesempatsGeneralCasSiguiPunts);
    grid->addWidget(desk.tick(byPlaces), 0, 0);
    grid->addWidget(
        desk.button(desk.change("Command3", text::numberOfPlaces, [&desk] { askForBestPlaces(desk); }).when(byPoints)),
        0, 1);
    if (!desk.race->isTrackMeeting())
        grid->addWidget(platform::as("quiet", new platform::Label(text::regularitatPuntsPrimersLlocsGeneral)), 1, 0);
}

void addTeamTies(SeriesDesk& desk, QBoxLayout* column)
{
    SeriesEntries& entries = desk.entries;
    const Command byBestPlaces = desk.option("Option6(0)", {}, entries.teamsBySumOfPlaces, false)
                                     .ticked([&entries] { return !entries.byTime || !entries.teamsBySumOfPlaces; })
                                     .captioned([&entries]() -> QString {
                                         return entries.byTime ? text::tempsMillorsLlocs1CorredorGeneral
                                                               : text::puntsMillorsLlocs1CorredorGeneral633;
                                     });
    const Command bySum
        = desk.option("Option6(1)", text::tempsPuntometre1CorredorGeneral, entries.teamsBySumOfPlaces, true)
              .shownWhen([&entries] { return entries.byTime; });
    QGridLayout* grid = desk.sheet(column, text::desempatGeneralPerEquips);
    grid->addWidget(desk.radio(byBestPlaces), 0, 0);
    grid->addWidget(desk.radio(bySum), 1, 0);
}

/// Sprints and mountains have one rule, so the options of both sheets are the same two.
void addLastCriterion(
    SeriesDesk& desk, QGridLayout* grid, const char* name, const std::array<platform::Text, 2>& afterPlaces)
{
    constexpr std::array alone = {text::puntsGeneralIndividual, text::puntsUltimPasPuntuable};
    PassTieBreak& passes = desk.entries.passes;
    for (const bool byLastPass : {false, true}) {
        const auto caption = [&passes, byLastPass, afterPlaces, alone]() -> QString {
            return (passes.llocs > 0 ? afterPlaces : alone)[byLastPass];
        };
        grid->addWidget(
            desk.radio(desk.option(indexed(name, byLastPass), {}, passes.perUltimPas, byLastPass).captioned(caption)),
            1 + byLastPass, 0);
    }
}

void addPassTies(SeriesDesk& desk, QBoxLayout* column)
{
    SeriesEntries& entries = desk.entries;
    int& compared = entries.passes.llocs;
    auto* places = new QHBoxLayout;
    for (int place = 1; const platform::Text& caption : {text::primers, text::segons, text::tercersLlocs}) {
        const auto toggle = [&compared, place] { compared = compared >= place ? place - 1 : place; };
        places->addWidget(desk.tick(desk.change(indexed("Check4", place - 1), caption, toggle)
                                        .ticked([&compared, place] { return compared >= place; })
                                        .when([&compared, place] { return place == 1 || compared > 0; })));
        ++place;
    }
    places->addStretch(1);

    QGridLayout* sprints = desk.sheet(column, text::desempatsPassosMetesVolantsEtc);
    sprints->addLayout(places, 0, 0);
    addLastCriterion(desk, sprints, "Option7", {text::puntsLlocsGeneralIndividual, text::puntsLlocsUltimPasPuntuable});
    sprints->addWidget(
        desk.tick(desk.toggle("Check10", text::sumarElsPuntsALaRegularitat, entries.sprintsInRegularity)), 3, 0);

    QGridLayout* mountains = desk.sheet(column, text::desempatsPassosMuntanya);
    addLastCriterion(
        desk, mountains, "Option8", {text::punts1LlocsPortsGeneralIndividual, text::punts1LlocsPortsUltimPas});
    mountains->addWidget(
        desk.tick(desk.toggle("Check9", text::sumarElsPuntsALaRegularitat, entries.mountainsInRegularity)), 3, 0);
}

}

void addTieSheets(SeriesDesk& desk, QBoxLayout* ofGenerals, QBoxLayout* ofPasses)
{
    addGeneralTies(desk, ofGenerals);
    addTeamTies(desk, ofGenerals);
    if (!desk.race->isTrackMeeting())
        addPassTies(desk, ofPasses);
}

}
