#include "road/imports/finish_import.h"

#include "platform/failure.h"
#include "platform/text/listed.h"
#include "racedata/timing/start_times.h"
#include "racedata/timing/time_text.h"
#include "riders/texts.h"
#include "road/arrivals/line_order.h"
#include "road/imports/former_finishes.h"
#include "road/keys/laps_lost.h"
#include "road/kind_rules.h"
#include "road/notices/bib_check.h"
#include "road/texts.h"

#include <algorithm>
#include <map>
#include <set>

namespace road {

using common::RaceTime;
using racedata::Arrivals;
using racedata::Finish;
using riders::ImportReport;

namespace {

using Finishes = std::vector<std::pair<int, Finish>>; // with their bibs

bool hasArrived(const ArrivalBook& book, int dorsal)
{
    return std::ranges::any_of(
        book.arrivals().withDorsal(dorsal), [](const auto& rider) { return rider->hasArrived(); });
}

/// Why its finish is not entered; empty when it is.
QString whyLeftOut(const ArrivalBook& book, int dorsal, bool entersAgain)
{
    const platform::Text* fault = faultOfReplacement(book.arrivals(), dorsal);
    if (!fault && !book.isOfOneRace(dorsal))
        fault = &text::isOfNoSingleRace;
    if (!fault && !entersAgain && hasArrived(book, dorsal))
        fault = &text::jaHaArribat;
    if (!fault)
        return {};
    return book.isInRace(dorsal) ? aboutBib(dorsal, *fault) : whyAbsent(book, dorsal);
}

/// No ride is as long as the day is old at the first start.
void demandRiddenTimes(const ArrivalBook& book, const TakenFinishes& taken)
{
    if (!rules::startsApart.holdsFor(book.kind()) || taken.finishes.empty())
        return;
    const auto first = racedata::hourOfFirstStart(book.race());
    const auto isRidden = [&](const TakenFinish& each) { return each.finish.time < first; };
    if (first > RaceTime() && std::ranges::none_of(taken.finishes, isRidden))
        throw platform::Failure(text::fileHasHours.with(first->text().chopped(3)) + u' ' + text::startsAreTakenOff);
}

/// Those that can be entered. The report names all others, and times that lie before the one ahead.
Finishes chosenFrom(
    const std::vector<TakenFinish>& taken, const ArrivalBook& book, bool entersAgain, ImportReport& report)
{
    Finishes finishes;
    std::map<int, int> lineOf; // of a bib
    std::map<std::pair<int, int>, Finish> last; // of each race and number of laps behind
    for (const auto& rider : book.arrived())
        if (!entersAgain || std::ranges::find(taken, rider->dorsal, &TakenFinish::dorsal) == taken.end())
            last[{book.numberOf(rider->dorsal), rider->voltes}]
                = {racedata::timeOfText(rider->temps, rider->centesimes), rider->voltes};
    const bool inOrder = !rules::startsApart.holdsFor(book.kind());
    for (const auto& [line, dorsal, finish] : taken) {
        const auto [first, isNew] = lineOf.try_emplace(dorsal, line.number);
        QString why = whyLeftOut(book, dorsal, entersAgain);
        if (why.isEmpty() && !isNew)
            why = text::lineRepeats.with(first->second);
        if (why.isEmpty() && !mayHaveLost(book, finish.laps, dorsal))
            why = text::everyLapLost.with(finish.laps);
        if (!why.isEmpty()) {
            report.leftOut.push_back({line.number, line.text, why});
            continue;
        }
        const std::pair place(book.numberOf(dorsal), finish.laps);
        if (const auto before = last.find(place);
            inOrder && before != last.end() && finish.time && finish.time < before->second.time)
            report.remarks.push_back({line.number, line.text, text::aquestTempsEsInferiorAAnterior});
        last[place] = finish;
        finishes.emplace_back(dorsal, finish);
    }
    std::ranges::sort(report.leftOut, {}, &riders::ImportNote::line);
    return finishes;
}

std::vector<int> dorsalsOf(const std::vector<riders::ImportNote>& notes, const std::vector<TakenFinish>& taken)
{
    std::vector<int> dorsals;
    for (const auto& note : notes)
        dorsals.push_back(
            std::ranges::find(taken, note.line, [](const TakenFinish& each) { return each.line.number; })->dorsal);
    return dorsals;
}

/// Laps are lost to the leader. Where he has lost some too, their column holds something else, such as the places, or
/// the race was shortened.
bool hasNoLeader(const ArrivalBook& book, int race)
{
    const Arrivals::Rows arrived = book.arrived();
    const auto isOfRace = [&](const auto& rider) { return book.numberOf(rider->dorsal) == race; };
    return std::ranges::any_of(arrived, isOfRace)
        && std::ranges::none_of(arrived, [&](const auto& rider) { return isOfRace(rider) && rider->voltes <= 0; });
}

void store(ArrivalBook& book, const Finishes& finishes)
{
    const auto enter = [&](Arrivals& arrivals) {
        for (const auto& [dorsal, finish] : finishes)
            if (!book.isInRace(dorsal)
                || (!arrivals.withDorsal(dorsal).empty() && faultOfReplacement(arrivals, dorsal)))
                throw platform::Failure(text::riderChangedElsewhere.with(dorsal));
        arrivals.posaArribades(finishes);
    };
    QList<int> riders;
    for (const auto& [dorsal, finish] : finishes)
        for (const auto& rider : book.arrivals().withDorsal(dorsal))
            riders.append(rider->id);
    book.store({}, enter, [&](auto& event) { forgetPlacesAtLine(event, riders); });
}

}

ImportReport enterFinishes(ArrivalBook& book, const TakenFinishes& taken, const std::function<bool(int)>& entersAgain)
{
    std::set<int> arrived;
    for (const TakenFinish& each : taken.finishes)
        if (!faultOfReplacement(book.arrivals(), each.dorsal) && hasArrived(book, each.dorsal))
            arrived.insert(each.dorsal);
    const bool again = !arrived.empty() && entersAgain(int(arrived.size()));

    ImportReport report{0, taken.leftOut};
    const Finishes finishes = chosenFrom(taken.finishes, book, again, report);
    if (!finishes.empty())
        store(book, finishes);
    report.taken = int(finishes.size());
    return report;
}

ImportReport enterFinishFile(
    ArrivalBook& book, const TakenFinishes& taken, const std::function<bool(int, const QString&)>& entersAgain)
{
    demandRiddenTimes(book, taken);
    bool again = false;
    const Arrivals::Rows before = book.arrived();
    const BesidesTheFile others(book, taken.finishes);
    ImportReport report = enterFinishes(book, taken, [&](int riders) {
        QStringList consequences;
        if (others.last > 0)
            consequences.append(text::wouldStandBehind.with(others.last));
        if (others.last > 0 && others.areMost)
            consequences << text::moveThemInstead << text::howToMoveArrivals;
        return again = entersAgain(riders, consequences.join(u' '));
    });
    QStringList toCheck;
    if (again && report.taken > 0) {
        nameOtherFinishes(book, before, taken.finishes, report);
        if (others.last > 0)
            toCheck << text::standBehindNow.with(others.last) << text::howToMoveArrivals;
        if (!others.dorsals.empty() && !others.areMost)
            toCheck.append(text::arrivedBesidesTheFile.with(platform::listed(others.dorsals)));
        if (!report.undone.empty())
            toCheck.append(text::fileHasUndone.with(platform::listed(dorsalsOf(report.undone, taken.finishes))));
    }
    if (report.taken > 0 && taken.ignoresLaps)
        toCheck.append(text::lapsAreIgnored);
    if (report.taken > 0 && std::ranges::any_of(others.races, [&](int race) { return hasNoLeader(book, race); }))
        toCheck.append(text::leaderHasLostLaps);
    report.toCheck = toCheck.join(u' ');
    return report;
}

}
