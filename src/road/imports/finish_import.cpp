#include "road/imports/finish_import.h"

#include "platform/failure.h"
#include "riders/texts.h"
#include "road/bib_check.h"
#include "road/kind_rules.h"
#include "road/line_order.h"
#include "road/texts.h"

#include <algorithm>
#include <map>
#include <set>

namespace road {

using racedata::Arrivals;
using racedata::Finish;
using riders::ImportReport;

namespace {

bool hasArrived(const ArrivalBook& book, int dorsal)
{
    return std::ranges::any_of(
        book.arrivals().withDorsal(dorsal), [](const auto& rider) { return rider->hasArrived(); });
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
    std::vector<std::pair<int, Finish>> finishes;
    std::map<int, int> lineOf; // of a bib
    std::map<int, Finish> last; // of each number of laps behind
    const bool inOrder = !rules::startsApart.holdsFor(book.kind());
    for (const auto& [line, dorsal, finish] : taken.finishes) {
        const platform::Text* fault = faultOfReplacement(book.arrivals(), dorsal);
        const auto [first, isNew] = lineOf.try_emplace(dorsal, line.number);
        if (!fault && !book.isOfOneRace(dorsal))
            fault = &text::isOfNoSingleRace;
        if (!fault && !again && hasArrived(book, dorsal))
            fault = &text::jaHaArribat;
        if (fault || !isNew) {
            const QString why = !fault   ? text::lineRepeats.with(first->second)
                : !book.isInRace(dorsal) ? whyAbsent(book, dorsal)
                                         : aboutBib(dorsal, *fault);
            report.leftOut.push_back({line.number, line.text, why});
            continue;
        }
        if (const auto before = last.find(finish.laps);
            inOrder && before != last.end() && finish.time && finish.time < before->second.time)
            report.remarks.push_back({line.number, line.text, text::aquestTempsEsInferiorAAnterior});
        last[finish.laps] = finish;
        finishes.emplace_back(dorsal, finish);
    }
    std::ranges::sort(report.leftOut, {}, &riders::ImportNote::line);
    if (finishes.empty())
        return report;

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
    report.taken = int(finishes.size());
    return report;
}

}
