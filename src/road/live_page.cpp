#include "road/live_page.h"

#include "results/run/classification_run.h"

#include <algorithm>

namespace road {

using racedata::Rider;

std::function<printing::LivePage()> livePage(const common::Race& race)
{
    return [&installation = race.installation(), folder = race.folder()] {
        const common::Race own(installation, folder);
        std::vector<Rider> riders = results::ClassificationRun(own).asItStands(own.database());
        std::erase_if(riders, [](const Rider& rider) { return rider.clasificacio == 0; });
        std::ranges::stable_sort(riders, {}, &Rider::clasificacio);
        printing::LivePage page{.title = own.record().titolCursa};
        for (const racedata::EventRace& each : racedata::racesToClassify(own))
            std::ranges::copy_if(
                riders, std::back_inserter(page.riders), [&](const Rider& rider) { return each.has(rider); });
        for (Rider& rider : page.riders)
            rider.temps = rider.tempsTotal;
        return page;
    };
}

}
