#include "house/every_window.h"
#include "mtb/reports/statistics.h"
#include "mtb/texts.h"
#include "mtb/ui/console/form_ravod_btt.h"
#include "mtb/ui/console/laps_dialog.h"
#include "mtb/ui/console/pack_dialog.h"
#include "mtb/ui/reports/form_voltes.h"
#include "mtb/ui/reports/lines_window.h"
#include "mtb/ui/screens/form_btt_pantalla.h"
#include "screens/ui/big_clock/form_pantalla.h"
#include "support/desk/hands.h"

namespace house {

namespace {

mtb::TimedRace withStandardGroups(const Desk& desk)
{
    const auto setup = racedata::readLapSetup(racedata::standardLapSetup(desk.installation.folders()));
    return mtb::TimedRace::of(*desk.race, setup.value(), 1);
}

/// One that a menu of the console opens.
void fromMenu(const Desk& desk, const char* entry)
{
    open<mtb::FormRavodBTT>(desk);
    test::command(test::opened("FormRavodBTT"), entry);
}

const Listed windows = {
    {"FormRavodBTT", open<mtb::FormRavodBTT>, staysOpen},
    {"Frame10",
        [](const Desk& desk) { Window::open(new mtb::LapsDialog(withStandardGroups(desk), {}, {}, desk.opener)); }},
    {"Frame5", [](const Desk& desk) { fromMenu(desk, "Command15(0)"); }},
    {"Frame16", [](const Desk& desk) { fromMenu(desk, "Command5(5)"); }},
    {"Frame11", [](const Desk& desk) { fromMenu(desk, "op11(0)"); }},
    {"FormVoltes",
        [](const Desk& desk) {
            Window::open(new mtb::FormVoltes(mtb::LapChart(mtb::LapRace(*desk.race, 0)), {}, desk.opener));
        }},
    {"List1",
        [](const Desk& desk) {
            const QStringList lines = mtb::raceStatistics(mtb::LapRace(*desk.race, 0));
            Window::open(new mtb::LinesWindow("List1", text::lapRaceStatistics, lines, {}, desk.opener));
        }},
    {"Frame7",
        [](const Desk& desk) {
            Window::open(new mtb::PackDialog({2, 14}, {3, 17, 120}, {}, desk.opener));
        }},
    {"FormBTTPantalla",
        [](const Desk& desk) {
            Window::open(new mtb::FormBTTPantalla(desk.installation, desk.race->folder(), desk.opener));
        },
        staysOpen},
    {"FormPantalla",
        [](const Desk& desk) {
            Window::open(new screens::FormPantalla(
                desk.race->record().titolCursa, screens::FormPantalla::Mode::groups, desk.opener));
        },
        staysOpen},
};

}

}
