#include "house/every_window.h"
#include "racedata/arrivals/arrivals.h"
#include "road/ui/sky_speed_window.h"
#include "sprints/ui/form_sprints.h"

namespace house {

namespace {

void openSprints(const Desk& desk)
{
    const auto field = racedata::EventRace::of(*desk.race, 0);
    sprints::PointsRace(desk.race, field).setNumEsprints(6);
    Window::open(new sprints::FormSprints(desk.race, field, {}, desk.opener));
}

void openHeats(const Desk& desk)
{
    const auto arrivals = racedata::Arrivals::read(desk.race->database(), {}, desk.race->kind(), {});
    Window::open(new road::SkySpeedWindow(
        desk.race, [arrivals] { return arrivals.riders(); }, desk.opener));
}

const Listed windows = {{"FormSprints", openSprints}, {"Frame7", openHeats}};

}

}
