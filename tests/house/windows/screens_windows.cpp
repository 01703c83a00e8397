#include "house/every_window.h"
#include "screens/hand_off.h"
#include "screens/ui/display/form_btt_pantalla_challenge.h"
#include "screens/ui/display/open_display_screen.h"

namespace house {

namespace {

const Listed windows = {
    {"FormBTTPantallaChallenge",
        [](const Desk& desk) {
            screens::HandOff::of(*desk.race, screens::asOnPaper(*desk.race)).write(screens::Extent::opening);
            // With the keys, as a click into its strip gives them.
            Window::open(new screens::FormBTTPantallaChallenge(
                desk.installation, desk.installation.folders().transferencia, {}, desk.opener));
        },
        staysOpen},
    {"Frame33", [](const Desk& desk) { screens::openSharedDisplayScreen(desk.installation, desk.opener); }},
};

}

}
