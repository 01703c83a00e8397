#include "house/every_window.h"
#include "screens/ui/remote/form_control_pantalla.h"
#include "screens/ui/remote/form_medidas.h"
#include "screens/ui/remote/form_pantalla_remota_peque.h"

namespace house {

namespace {

const Listed windows = {
    {"FormMedidas", openForAll<screens::FormMedidas>},
    {"FormControlPantalla",
        [](const Desk& desk) {
            Window::open(new screens::FormControlPantalla(
                desk.race, [] { return std::vector<racedata::Rider>(); }, desk.opener));
        }},
    {"FormPantallaRemotaPeque",
        [](const Desk& desk) {
            // With the keys, as a click into its strip gives them.
            Window::open(new screens::FormPantallaRemotaPeque(desk.installation, desk.opener));
        },
        staysOpen},
};

}

}
