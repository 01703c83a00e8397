#include "house/every_window.h"
#include "road/ui/form_entrada.h"
#include "road/ui/form_entrada_class.h"

namespace house {

namespace {

const Listed windows = {
    {"FormEntrada", open<road::FormEntrada>, staysOpen},
    {"FormEntradaClass",
        [](const Desk& desk) { road::entraPassos(desk.race, racedata::Special::muntanya, desk.opener); }},
};

}

}
