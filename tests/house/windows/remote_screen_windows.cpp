#include "house/every_window.h"
#include "screens/ui/remote/form_control_pantalla.h"
#include "screens/ui/remote/form_medidas.h"

namespace house {

namespace {

const Listed windows = {
    {"FormMedidas", openForAll<screens::FormMedidas>},
    {"FormControlPantalla",
        [](const Desk& desk) {
            Window::open(new screens::FormControlPantalla(
                desk.race, [] { return std::vector<racedata::Rider>(); }, desk.opener));
        }},
};

}

}
