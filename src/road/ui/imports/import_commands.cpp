#include "road/ui/imports/import_commands.h"

#include "platform/failure.h"
#include "riders/texts.h"
#include "riders/ui/exchange/import_report.h"
#include "road/imports/finish_import.h"
#include "road/kind_rules.h"
#include "road/texts.h"
#include "road/ui/imports/dorsals80_window.h"

namespace road {

using platform::Command;
using riders::ImportReport;

namespace {

using Desk = const FinishDesk&;

struct FinishFormat {
    TakenFinishes (*read)(const riders::ImportLines& lines, const FinishedRace& race);
    platform::Text title;
    platform::Text explained;
    bool asksForTimes = true; ///< afterwards; else the next riders take the time of the last one
};

const FinishFormat mylaps{finishesOfMylaps, text::finishesOfMylaps, text::estaOpcioPotCarregarOrbitsMylaps};
const FinishFormat raceResult{finishesOfRaceResult, text::finishesOfRaceResult, text::estaOpcioPotCarregarRaceResult};
const FinishFormat byDorsal{finishesByDorsal, text::entradaDeDorsals, text::finishesByBibExplained, false};

FinishedRace finishedRace(Desk desk, bool inBunches)
{
    const ArrivalBook& book = desk.entry().book();
    const auto laps = [&](int dorsal) { return int(desk.race->record().grup(book.numberOf(dorsal)).voltes); };
    const auto numberOf = [&](int dorsal) { return book.isInRace(dorsal) ? book.numberOf(dorsal) : 0; };
    return {book.kind().type, laps, inBunches, book.withThousandths(), numberOf, book.kind().circuit};
}

using EntersAgain = std::function<bool(int riders, const QString& consequence)>;

/// Runs an entry of many finishes, and names those that were not taken.
void enter(Desk desk, const QString& purpose,
    const std::function<ImportReport(ArrivalBook&, const EntersAgain& entersAgain)>& work)
{
    const auto entersAgain = [&desk, &purpose](int riders, const QString& consequence) {
        using platform::Answer;
        const Answer answer = platform::ask(desk.window,
            {text::enterArrivedAgain, (text::enterArrivedAgain.with(riders) + u' ' + consequence).trimmed(), purpose,
                {Answer::yes, Answer::no, Answer::cancel}});
        if (answer == Answer::cancel)
            throw platform::Failure(text::nobodyEntered);
        return answer == Answer::yes;
    };
    const bool askedForTimes = desk.entry().entersTimes();
    std::optional<ImportReport> report;
    desk.act([&] { report = work(desk.entry().book(), entersAgain); });
    if (!report)
        return;
    const bool asksNoLonger = askedForTimes && !desk.entry().entersTimes();
    QStringList remarks{report->toCheck, asksNoLonger ? QString(text::nextHaveTheTimeOfTheLast) : QString()};
    remarks.removeAll({});
    if (report->leftOut.empty() && report->taken > 0)
        desk.window->report(report->outcome(), remarks);
    else
        desk.window->say((QStringList(report->outcome()) + remarks).join(u'\n'));
    if (!report->details().isEmpty())
        riders::showImportReport(desk.window, desk.race->installation().folders(), purpose, *report, {});
}

void importFile(Desk desk, const FinishFormat& format, bool inBunches)
{
    const QString purpose = format.title.trimmed();
    QString explained = format.explained;
    if (rules::startsApart.holdsFor(desk.race->kind()))
        explained += u' ' + text::startsAreTakenOff;
    if (format.read == finishesByDorsal && rules::arrivesInBunches.holdsFor(desk.race->kind().type))
        explained += u' ' + text::bunchesHaveOneTime;
    if (!platform::confirms(desk.window, format.explained, purpose, explained))
        return;
    const auto path = platform::askForFile(
        desk.window, {text::fileToImport, desk.race->installation().folders().copies, "Excel, Texto (*.csv *.txt)"});
    if (!path)
        return;
    enter(desk, purpose, [&](ArrivalBook& book, const auto& entersAgain) {
        const auto lines = riders::readEitherWay(*path);
        const auto report = enterFinishFile(book, format.read(lines, finishedRace(desk, inBunches)), entersAgain);
        if (report.taken > 0)
            desk.entry().setEntersTimes(format.asksForTimes);
        return report;
    });
}

}

std::vector<Command> importCommands(Desk desk)
{
    const auto inBunches = std::make_shared<bool>(false);
    return {
        Command("Command10(0)", text::finishesOfMylaps, [&desk] { importFile(desk, mylaps, false); })
            .withTip(text::estaOpcioPotCarregarOrbitsMylaps),
        Command("Command10(1)", text::finishesOfRaceResult,
            [&desk, inBunches] { importFile(desk, raceResult, *inBunches); })
            .withTip(text::estaOpcioPotCarregarRaceResult),
        Command("Check2", text::raceResultInBunches, [inBunches] { *inBunches = !*inBunches; }).ticked([inBunches] {
            return *inBunches;
        }),
        Command("finishesByBib", text::finishesByBib, [&desk] { importByDorsal(desk); })
            .withTip(text::finishesByBibExplained),
    };
}

void importByDorsal(Desk desk)
{
    importFile(desk, byDorsal, false);
}

void openDorsals80(Desk desk)
{
    const platform::Reply<std::vector<PulledOut>> done(desk.window, [&desk](const std::vector<PulledOut>& riders) {
        if (!riders.empty())
            enter(desk, text::ridersOfRule80, [&](ArrivalBook& book, const auto& entersAgain) {
                return enterDorsals80(book, riders, [&](int arrived) { return entersAgain(arrived, {}); });
            });
    });
    platform::Window::open(new Dorsals80Window(desk.entry().book(), done, desk.window));
}

}
