#include "house/every_window.h"

#include "platform/paths.h"
#include "platform/ui/grid.h"
#include "printing/ui/form_impresio_general.h"
#include "printing/ui/form_rich_text.h"
#include "racedata/team_table.h"
#include "riders/ui/form_entrada_dades.h"
#include "riders/ui/form_entrada_directors.h"
#include "riders/ui/form_llistat_master.h"
#include "riders/ui/pick_club.h"
#include "riders/ui/pick_rider.h"
#include "riders/ui/sanction.h"
#include "riders/ui/taula_presentacio.h"
#include "road/ui/form_classificacions.h"
#include "road/ui/form_entrada.h"
#include "road/ui/form_entrada_class.h"
#include "setup/team_groups.h"
#include "setup/tie_breaks.h"
#include "setup/ui/datos_desempates.h"
#include "setup/ui/datos_mantenimiento.h"
#include "setup/ui/datos_muntanya.h"
#include "setup/ui/datos_premios.h"
#include "setup/ui/datos_puntos.h"
#include "setup/ui/form_cabezal.h"
#include "setup/ui/form_categories.h"
#include "setup/ui/form_clase.h"
#include "setup/ui/form_dades_inicials.h"
#include "setup/ui/form_fer_clas.h"
#include "setup/ui/form_traspas.h"
#include "setup/ui/formescuelas.h"
#include "setup/ui/pick_categories.h"
#include "setup/ui/pick_provinces.h"
#include "setup/ui/premis_cursa.h"
#include "setup/ui/proves_pista.h"
#include "setup/ui/team_groups_window.h"
#include "shell/texts.h"
#include "shell/ui/aa_form3.h"
#include "shell/ui/inici.h"
#include "support/hands.h"

namespace house {

namespace {

using platform::Window;

/// A window of the race alone.
template <class Kind>
void open(const Desk& desk)
{
    Window::open(new Kind(desk.race, {}, desk.opener));
}

/// One that all races of this computer share.
template <class Kind>
void openForAll(const Desk& desk)
{
    Window::open(new Kind(desk.installation, {}, desk.opener));
}

racedata::Rider aRiderOf(const common::Race& race)
{
    return racedata::readRows<racedata::Rider>(
        race.database(), "master", racedata::allColumns<racedata::Rider>(), "ORDER BY id LIMIT 1")
        .front();
}

riders::RiderTable ridersOf(const Desk& desk)
{
    return riders::RiderTable(desk.race);
}

void openEntry(const Desk& desk, int rider)
{
    riders::EntryRequest request;
    request.id = rider;
    Window::open(new riders::FormEntradaDades(ridersOf(desk), desk.installation, request, {}, desk.opener));
}

void openScale(const Desk& desk, const setup::ScaleTask& task)
{
    Window::open(new setup::Datos_Puntos(task, {}, desk.opener));
}

void openMainWindow(const Desk& desk)
{
    Window::open(new shell::Inici(desk.installation));
}

platform::Grid& openClassification(const Desk& desk)
{
    open<road::FormClassificacions>(desk);
    auto& riders = test::control<platform::Grid>(test::opened("FormClassificacions"), "DataGrid1");
    test::waitUntil([&] { return riders.model()->rowCount() > 0; });
    return riders;
}

}

const std::vector<WindowOfTheHouse>& everyWindow()
{
    constexpr bool staysOpen = false;
    static const std::vector<WindowOfTheHouse> windows = {
        {"AAForm3",
            [](const Desk& desk) {
                desk.clerk.reads(text::tanquemElPrograma);
                Window::open(new shell::AAForm3(desk.installation, [] {}));
            }},
        {"Inici", openMainWindow, staysOpen},
        {"Inici",
            [](const Desk& desk) {
                openMainWindow(desk);
                test::opened("Inici");
                test::press(Qt::Key_Return); // the example race
            },
            staysOpen},
        {"Inici",
            [](const Desk& desk) {
                openMainWindow(desk);
                test::click(test::opened("Inici"), "Command2");
            },
            staysOpen},

        {"FormDadesInicials", open<setup::FormDadesInicials>},
        {"DatosDesempates", open<setup::DatosDesempates>},
        {"GrupsEquips",
            [](const Desk& desk) {
                Window::open(new setup::TeamGroupsWindow(desk.race, {}, setup::equipsPerPunts, {}, desk.opener));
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
        {"formescuelas", open<setup::Formescuelas>},
        {"ProvesPista", open<setup::ProvesPista>},
        {"Datos_Mantenimiento", openForAll<setup::Datos_Mantenimiento>},
        {"FormClase", openForAll<setup::FormClase>},
        {"FormCabezal", [](const Desk& desk) { Window::open(new setup::FormCabezal(desk.installation, desk.opener)); }},
        {"FormTraspas", [](const Desk& desk) { Window::open(new setup::FormTraspas({}, desk.opener)); }},
        {"FormTriaCategories",
            [](const Desk& desk) { setup::pickCategories(desk.opener, desk.race->database(), {}, {}); }},
        {"FormTriaCategories",
            [](const Desk& desk) {
                setup::pickCategory(
                    desk.opener, desk.race->database(), {"Categoria", "( 12 - Vidal Roca, Oriol )"}, {});
            }},
        {"FormTriaProvincia",
            [](const Desk& desk) { setup::pickProvinces(desk.opener, desk.race->database(), "master", {}); }},

        {"formLlistatMaster", open<riders::FormLlistatMaster>},
        {"formLlistatMaster",
            [](const Desk& desk) {
                const auto master = racedata::masterNamed(desk.installation, "Master_Principal");
                Window::open(new riders::FormLlistatMaster(desk.installation, master, {}, desk.opener));
            }},
        {"FormEntradaDades", [](const Desk& desk) { openEntry(desk, 0); }},
        {"FormEntradaDades", [](const Desk& desk) { openEntry(desk, aRiderOf(*desk.race).id); }},
        {"FormEntradaDirectors",
            [](const Desk& desk) {
                desk.race->store(common::Change::riders,
                    [&](platform::Transaction& transaction) { racedata::gravaEquips(transaction, *desk.race); });
                open<riders::FormEntradaDirectors>(desk);
            }},
        {"FormSelCognoms", [](const Desk& desk) { riders::pickRider(desk.opener, ridersOf(desk), {}, {}); }},
        {"FormSelEquips", [](const Desk& desk) { riders::pickClub(desk.opener, {ridersOf(desk)}, {}, {}); }},
        {"Frame1", [](const Desk& desk) { riders::editSanction(desk.opener, aRiderOf(*desk.race), {}); }},
        {"taulaPresentacio",
            [](const Desk& desk) {
                const racedata::Rider rider = aRiderOf(*desk.race);
                racedata::Rider holder = rider;
                holder.cognom1 = "Vilaplana i Casademont";
                riders::compareRider(
                    desk.opener, {ridersOf(desk), holder, rider}, riders::ComparedRiders::many, {}, {});
            }},

        {"FormEntrada", open<road::FormEntrada>, staysOpen},
        {"FormEntradaClass",
            [](const Desk& desk) { road::entraPassos(desk.race, racedata::Special::muntanya, desk.opener); }},
        {"FormClassificacions", [](const Desk& desk) { openClassification(desk); }},
        {"torv",
            [](const Desk& desk) {
                platform::Grid& riders = openClassification(desk);
                test::opened("FormClassificacions"); // on a slow computer its progress was in front
                riders.setFocus();
                riders.goTo(0);
                test::press(Qt::Key_Return);
            }},

        {"FormImpresioGeneral",
            [](const Desk& desk) {
                printing::Printout page;
                page.lines = QStringList(100, "1");
                Window::open(new printing::FormImpresioGeneral(desk.installation.folders(), page, desk.opener));
            }},
        {"formRichText",
            [](const Desk& desk) {
                const common::Folders& folders = desk.installation.folders();
                Window::open(new printing::FormRichText(
                    folders, {platform::joined(folders.ajuda, "Entrada.rtf"), "Entrada"}, desk.opener));
            }},
    };
    return windows;
}

}
