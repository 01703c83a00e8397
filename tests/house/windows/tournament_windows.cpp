#include "house/every_window.h"
#include "track/tournament/tournament_fixture.h"
#include "track/ui/tournament/form_velocidad.h"
#include "track/ui/tournament/special_series_dialog.h"

namespace house {

namespace {

std::function<void(const Desk&)> tournament(const QString& event, int format = 0)
{
    return [=](const Desk& desk) {
        track::addEvent(*desk.race, event, 24);
        if (format)
            track::Tournament(desk.race, event).chooseFormat(format);
        Window::open(new track::FormVelocidad(desk.race, event, "Elit", {}, desk.opener));
    };
}

const Listed windows = {
    {"FormVelocidad", tournament("Velocidad_1")},
    {"FormVelocidad", tournament("Velocidad_2", 1)},
    {"FormVelocidad", tournament("Velocidad_3", track::federationFormat)},
    {"FormVelocidad", tournament("Keirin_1")},
    {"FormVelocidad", tournament("Persecucion_Individual_1")},
    {"Frame5", [](const Desk& desk) { Window::open(new track::SpecialSeriesDialog({}, desk.opener)); }},
};

}

}
