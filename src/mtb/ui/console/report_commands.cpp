#include "mtb/ui/console/report_commands.h"

#include "common/ui/small_programs.h"
#include "mtb/kind_rules.h"
#include "mtb/reports/lap_listings.h"
#include "mtb/reports/lap_workbook.h"
#include "mtb/reports/pass_order.h"
#include "mtb/reports/statistics.h"
#include "mtb/texts.h"
#include "mtb/ui/console/doubt_questions.h"
#include "mtb/ui/reports/form_voltes.h"
#include "mtb/ui/reports/lines_window.h"
#include "platform/failure.h"
#include "platform/text/numbers.h"
#include "printing/print_language.h"
#include "printing/texts.h"
#include "printing/ui/send_listing.h"
#include "racedata/laps/finish_and_laps.h"
#include "results/texts.h"

#include <QCoreApplication>
#include <QKeyEvent>

namespace mtb {

using platform::Command;
using platform::indexed;
using printing::Listing;
using printing::Output;
using Selection = LapListings::Selection;

namespace {

/// Nothing when the operator gives up.
using Report = std::function<std::optional<Listing>()>;

/// What is listed, and what the console shows, is the race at this moment.
void bringUpToDate(Desk& desk)
{
    desk.show(View(desk.classification.view()));
}

LapListings listings(Desk& desk)
{
    bringUpToDate(desk);
    return {desk.race, desk.classification};
}

std::optional<Listing> passesOfALap(Desk& desk)
{
    constexpr int highestLap = 999;
    const QString typed = platform::askForText(&desk.window,
        {text::entraLaVoltaQueVulguisLlistar, QString::number(desk.race.voltaActual()), text::llistatDeVoltes})
                              .value_or(QString());
    if (typed.trimmed().isEmpty())
        return {};
    const int lap = platform::parseWhole(typed).value_or(0);
    if (lap < 1 || lap > highestLap)
        throw platform::Failure(text::lapIsNoNumber.with(typed));
    return listings(desk).passesOf(lap);
}

std::optional<ClassificationRequest> askForDistance(Desk& desk)
{
    const Standings& shown = desk.classification.standings();
    const double km = shown.kmClassificacio > 0 ? shown.kmClassificacio : kmOf(desk.race.timed(), shown.riders.front());
    const QString proposed = platform::decimalText(km, u',');
    const QString typed
        = platform::askForText(&desk.window, {text::entraDistanciaCursaKms, proposed, text::entradaKimlometros})
              .value_or(QString())
              .trimmed();
    if (typed.isEmpty())
        return {};
    if (platform::parseDecimal(typed).value_or(-1) < 0)
        throw platform::Failure(text::distanceIsNoNumber.with(typed));
    return ClassificationRequest{.typedKm = typed};
}

std::optional<ClassificationRequest> askForFirstPlace(Desk& desk)
{
    if (rules::byPoints.holdsFor(desk.race.timed().kind))
        return ClassificationRequest{.categoryPlaces = true};
    const auto typed = platform::askForText(
        &desk.window, {text::entraOrdreClassificacioPrimerCorredor, {}, text::opcioTreureDesPosicioFinal});
    if (!typed)
        return {};
    const auto place = typed->trimmed().isEmpty() ? 1 : platform::parseWhole(*typed);
    if (!place)
        throw platform::Failure(text::placeIsNoNumber.with(*typed));
    return ClassificationRequest{.categoryPlaces = true, .firstPlace = std::max(*place, 1)};
}

std::optional<Listing> classificationShown(Desk& desk)
{
    bringUpToDate(desk);
    if (desk.classification.standings().riders.empty())
        return Listing{};
    const bool areCategories = desk.classification.view().kind == View::Kind::categories;
    const auto request = areCategories ? askForDistance(desk) : askForFirstPlace(desk);
    if (!request)
        return {};
    return LapListings(desk.race, desk.classification).classificationShown(*request);
}

/// The paper may hang on the wall before all is known. Who lacks a taking, or the finish, may be home. And the laps
/// know nothing of what was entered at the finish, which counts again when the console is left.
void nameWhoeverIsMissing(Listing& listing, Desk& desk, const View& view)
{
    desk.classification.actualitzaMasterPas(); // the race may have the results of the finish since
    const TimedRace& timed = desk.race.timed();
    const auto isListed = [&](const Rider& rider) {
        return timed.has(rider) && view.isFor(rider, timed) && desk.classification.filters().admit(rider);
    };
    std::set<int> lacking = desk.classification.mayLackTaking();
    std::erase_if(lacking, [&](int dorsal) {
        return std::ranges::none_of(
            desk.race.field().riders(), [&](const Rider& rider) { return rider.dorsal == dorsal && isListed(rider); });
    });
    const auto name = [&](const platform::Text& text, const std::set<int>& dorsals) {
        if (!dorsals.empty() && !listing.lines.isEmpty())
            printing::addNote(
                listing, text.in(printing::languageOfSheets(*desk.event)).arg(platform::textsOf(dorsals).join(", ")));
    };
    name(text::mayLackTaking, lacking);
    name(text::withoutCorrections, racedata::correctedAtFinish(*desk.event, isListed));
}

struct OutputMenu {
    Output output;
    const char* name;
    platform::Text caption;
    const char* entries;
    const char* podiums;
};

/// Once a podium has been edited, the second selection of categories stays in force for all three menus.
Command reportMenu(Desk& desk, const OutputMenu& menu, const std::shared_ptr<Selection>& selection)
{
    const Output output = menu.output;
    const auto command = [&desk, output](const QString& name, const QString& caption, const Report& report) {
        return Command(name, caption, [&desk, output, report] {
            if (const auto listing = report())
                printing::sendListing(&desk.window, output, *listing);
        });
    };
    const auto entry = [&](int index, const QString& caption, const Report& report) {
        return command(indexed(menu.entries, index), caption, report);
    };
    const auto withMissing = [&desk](const Report& report, const std::function<View()>& view) {
        return [&desk, report, view]() -> std::optional<Listing> {
            if (!agreesToDoubts(desk))
                return {};
            auto listing = report();
            if (listing)
                nameWhoeverIsMissing(*listing, desk, view());
            return listing;
        };
    };
    const auto ofListShown
        = [&](const Report& report) { return withMissing(report, [&desk] { return desk.classification.view(); }); };
    const auto byCategories = [&](const std::function<Listing(const LapListings&)>& report) {
        const auto listed = [&desk, selection, report] {
            const LapListings lists = listings(desk);
            Listing listing = report(lists);
            desk.unlisted = lists.remarkOnUnlisted(*selection, platform::language());
            if (desk.unlisted.isEmpty())
                return listing;
            if (listing.lines.isEmpty())
                throw platform::Failure(desk.unlisted);
            printing::addNote(listing, lists.remarkOnUnlisted(*selection, printing::languageOfSheets(*desk.event)));
            return listing;
        };
        return withMissing(
            listed, [&desk, selection] { return LapListings(desk.race, desk.classification).listed(*selection); });
    };
    const auto podium = [&](int places) {
        return command(indexed(menu.podiums, places - 3), nameOfPodium(places),
            byCategories([output, selection, places](const auto& lists) {
                if (output == Output::edit)
                    *selection = Selection::second;
                return lists.podiums(*selection, places);
            }));
    };
    const auto hasLaps = [&desk] {
        const auto& groups = desk.race.timed().setup.groups;
        return groups.size() > 1 || groups.front().voltes != 1;
    };
    return Command::menu(menu.name, menu.caption,
        {
            entry(0, text::passosVolta, [&desk] { return passesOfALap(desk); }),
            entry(1, text::classificacioPantallaPerVoltes, ofListShown([&desk] {
                return listings(desk).lapTimesShown();
            })).when(hasLaps),
            entry(2, text::classificacioPantalla, ofListShown([&desk] { return classificationShown(desk); })),
            Command::menu(indexed(menu.entries, 3), text::podiums, {podium(3), podium(4), podium(5)}),
            entry(4, text::classificacioTotesLesCategories,
                byCategories([selection](const auto& lists) { return lists.classifications(*selection); })),
            entry(5, text::classificacioTotesCategoriesTempsVolta, byCategories([selection](const auto& lists) {
                return lists.lapTimes(*selection, LapTimes::ofEachLap);
            })).when(hasLaps),
            entry(6, text::classificacioTotesCategoriesTemps, byCategories([selection](const auto& lists) {
                return lists.lapTimes(*selection, LapTimes::atEachPass);
            })),
        });
}

void showLines(Desk& desk, const QString& name, const QString& title, const QStringList& lines)
{
    const auto goOnTyping = [&desk](const QString& digit) {
        Q_EMIT desk.bibsWanted();
        if (QWidget* box = desk.window.focusWidget(); box && !digit.isEmpty()) {
            QKeyEvent key(QEvent::KeyPress, digit.front().unicode(), Qt::NoModifier, digit);
            QCoreApplication::sendEvent(box, &key);
        }
    };
    platform::Window::open(new LinesWindow(name, title, lines, {&desk.window, goOnTyping}, &desk.window));
}

void orderLapWorkbook(Desk& desk)
{
    bringUpToDate(desk);
    const Standings& shown = desk.classification.standings();
    if (shown.riders.empty())
        return desk.window.say(text::nothingToList);
    if (!agreesToDoubts(desk))
        return;
    common::orderWorkbook(&desk.window, desk.event->installation().folders(), writeLapWorkbook(desk.race, shown));
}

}

std::vector<Command> reportMenus(Desk& desk)
{
    const auto selection = std::make_shared<Selection>(Selection::usual);
    return {
        reportMenu(desk, {Output::print, "menuImprimir", text::imprimir, "subimp", "podisI"}, selection),
        reportMenu(desk, {Output::edit, "menuedicio", text::edicio, "subedicio", "podis"}, selection),
        reportMenu(desk, {Output::document, "menuWord", text::word, "subword", "podiW"}, selection),
    };
}

std::vector<Command> statisticsCommands(Desk& desk)
{
    const auto changesLaps = [&race = desk.race] { return !race.options().hasOneList(race.timed()); };
    const auto ofRace = [&desk] { showLines(desk, "List1", text::lapRaceStatistics, raceStatistics(desk.race)); };
    const auto passOrder
        = [&desk] { showLines(desk, "List2", text::llistatDePasDorsalsPorVolta, mostraOrdrePassos(desk.race)); };
    const auto chart = [&desk] {
        const platform::Reply<> done(&desk.window, [alive = QPointer(&desk)] {
            if (alive)
                Q_EMIT alive->bibsWanted();
        });
        platform::Window::open(new FormVoltes(LapChart(desk.race), done, &desk.window));
    };
    return {
        Command("Command9", text::lapRaceStatistics, ofRace)
            .withTip(text::faEstadisticaCursaCalculaAproxHora)
            .when(changesLaps),
        Command("Command5(4)", text::llistatDePasDorsalsPorVolta, passOrder).when(changesLaps),
        Command("Command5(6)", text::lapChartCommand, chart),
        Command("ut2", text::tempsPerVoltaAmbExcel, [&desk] { orderLapWorkbook(desk); }),
    };
}

void showRiderStatistics(Desk& desk, int dorsal)
{
    if (const Rider* rider = desk.race.field().buscaCorredor(dorsal, desk.race.voltaActual()))
        showLines(desk, "List1", text::lapRiderStatistics,
            mostraEstadistiquesCorredor(desk.race, desk.classification.inGeneral(*rider)));
}

}
