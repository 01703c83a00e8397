#include "house/every_window.h"
#include "setup/ties/team_groups.h"
#include "setup/ties/tie_breaks.h"
#include "setup/ui/categories/form_categories.h"
#include "setup/ui/categories/form_fer_clas.h"
#include "setup/ui/categories/pick_categories.h"
#include "setup/ui/laps/form_btt.h"
#include "setup/ui/office/datos_mantenimiento.h"
#include "setup/ui/office/form_cabezal.h"
#include "setup/ui/office/form_clase.h"
#include "setup/ui/race/datos_muntanya.h"
#include "setup/ui/race/form_dades_inicials.h"
#include "setup/ui/race/formescuelas.h"
#include "setup/ui/race/proves_pista.h"
#include "setup/ui/scales/datos_premios.h"
#include "setup/ui/scales/datos_puntos.h"
#include "setup/ui/scales/premis_cursa.h"
#include "setup/ui/ties/datos_desempates.h"
#include "setup/ui/ties/team_groups_window.h"

namespace house {

namespace {

void openScale(const Desk& desk, const setup::ScaleTask& task)
{
    Window::open(new setup::Datos_Puntos(task, {}, desk.opener));
}

const Listed windows = {
    {"FormDadesInicials", open<setup::FormDadesInicials>},
    {"DatosDesempates", open<setup::DatosDesempates>},
    {"GrupsEquips",
        [](const Desk& desk) {
            Window::open(new setup::TeamGroupsWindow(desk.race, {}, common::TeamRule::groupsByPoints, {}, desk.opener));
        }},
    {"Datos_Muntanya",
        [](const Desk& desk) { Window::open(new setup::Datos_Muntanya(desk.race, 0, {}, desk.opener)); }},
    {"Datos_Puntos",
        [](const Desk& desk) { openScale(desk, setup::raceScaleTask(desk.race, setup::specialScales()[0])); }},
    {"Datos_Puntos",
        [](const Desk& desk) {
            openScale(desk,
                setup::prizeTask(
                    desk.race->folder(), {setup::generalIndividual, {}}, "Cursa", desk.race->database().path()));
        }},
    {"Datos_Puntos",
        [](const Desk& desk) { openScale(desk, setup::challengeScaleTask(desk.race, "Puntos A", false)); }},
    {"PremisCursa", open<setup::PremisCursa>},
    {"Datos_Premios", open<setup::Datos_Premios>},
    {"Datos_Premios", openForAll<setup::Datos_Premios>},
    {"FormCategories",
        [](const Desk& desk) {
            Window::open(new setup::FormCategories(desk.race->database().path(), {}, desk.opener));
        }},
    {"FormFerClas", open<setup::FormFerClas>},
    {"FormBTT", open<setup::FormBTT>},
    {"formescuelas", open<setup::Formescuelas>},
    {"ProvesPista", open<setup::ProvesPista>},
    {"Datos_Mantenimiento", openForAll<setup::Datos_Mantenimiento>},
    {"FormClase", openForAll<setup::FormClase>},
    {"FormCabezal", [](const Desk& desk) { Window::open(new setup::FormCabezal(desk.installation, desk.opener)); }},
    {"FormTriaCategories", [](const Desk& desk) { setup::pickCategories(desk.opener, desk.race->database(), {}, {}); }},
    {"FormTriaCategories",
        [](const Desk& desk) {
            setup::pickCategory(desk.opener, desk.race->database(), {"Categoria", "( 12 - Vidal Roca, Oriol )"}, {});
        }},
};

}

}
