#include "house/every_window.h"
#include "road/ui/form_entrada.h"
#include "road/ui/form_entrada_class.h"
#include "road/ui/imports/dorsals80_window.h"

namespace house {

namespace {

const Listed windows = {
    {"FormEntrada", open<road::FormEntrada>, staysOpen},
    {"FormEntradaClass",
        [](const Desk& desk) { road::entraPassos(desk.race, 0, racedata::Special::muntanya, desk.opener); }},
    {"Frame10",
        [](const Desk& desk) {
            Window::open(new road::Dorsals80Window(road::ArrivalBook(desk.race, 0), {}, desk.opener));
        }},
};

}

}
