#include "house/every_window.h"
#include "mtb/ui/console/form_ravod_btt.h"
#include "mtb/ui/console/laps_dialog.h"
#include "mtb/ui/console/pack_dialog.h"

namespace house {

namespace {

mtb::TimedRace withStandardGroups(const Desk& desk)
{
    const auto setup = racedata::readLapSetup(racedata::standardLapSetup(desk.installation.folders()));
    return mtb::TimedRace::of(*desk.race, setup.value(), 1);
}

const Listed windows = {
    {"FormRavodBTT", open<mtb::FormRavodBTT>, staysOpen},
    {"Frame10",
        [](const Desk& desk) { Window::open(new mtb::LapsDialog(withStandardGroups(desk), {}, {}, desk.opener)); }},
    {"Frame7",
        [](const Desk& desk) {
            Window::open(new mtb::PackDialog({2, 14}, {3, 17, 120}, {}, desk.opener));
        }},
};

}

}
