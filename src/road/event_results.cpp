#include "road/event_results.h"

#include "printing/informes.h"

#include <algorithm>

namespace road {

namespace {

RunOptions reporting(RunOptions options, std::atomic<int>& percent)
{
    options.progress = [&percent](int reached) { percent = reached; };
    return options;
}

}

EventResults::EventResults(const common::Race& event, Keeps keeps, RunOptions options)
    : database_(event.file("cursa.mdb"))
    , folders_(event.installation().folders())
    , keeps_(keeps)
    , run_(event, reporting(std::move(options), percent_))
{
}

void EventResults::work()
{
    platform::Database database(database_);
    platform::Transaction transaction(database);
    races_ = run_.classify(transaction);
    remarks_ = run_.remarks();
    if (keeps_ == Keeps::placesAndReports) {
        // Before the places are committed: they and the reports change together, or neither.
        remarks_ += printing::escriureInformes(races_, folders_);
        transaction.commit();
    }
    std::sort(races_.begin(), races_.end(), [](const auto& a, const auto& b) { return a.race < b.race; });
}

void EventResults::finish(common::Race& event)
{
    if (keeps_ == Keeps::placesAndReports)
        event.changeRecord([this](common::RegistreCursa& record) { run_.enterResults(record); });
}

const printing::ClassifiedRace* EventResults::race(int number) const
{
    const auto found
        = std::find_if(races_.begin(), races_.end(), [&](const auto& race) { return race.race == number; });
    if (found != races_.end())
        return &*found;
    return races_.empty() ? nullptr : &races_.front();
}

}
