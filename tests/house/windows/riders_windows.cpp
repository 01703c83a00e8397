#include "common/texts.h"
#include "house/every_window.h"
#include "printing/ui/form_impresion.h"
#include "racedata/clubs/team_table.h"
#include "riders/ui/changes/form_particio_cursa.h"
#include "riders/ui/changes/sanction.h"
#include "riders/ui/changes/start_control_panel.h"
#include "riders/ui/changes/start_offsets_panel.h"
#include "riders/ui/entry/form_entrada_dades.h"
#include "riders/ui/entry/pick_club.h"
#include "riders/ui/entry/pick_rider.h"
#include "riders/ui/entry/taula_presentacio.h"
#include "riders/ui/exchange/form_traspas.h"
#include "riders/ui/exchange/import_report.h"
#include "riders/ui/exchange/licence_panel.h"
#include "riders/ui/list/form_llistat_master.h"
#include "riders/ui/list/pick_provinces.h"
#include "riders/ui/teams/form_entrada_directors.h"
#include "support/desk/hands.h"

#include <QComboBox>

namespace house {

namespace {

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

void openEntry(const Desk& desk, int rider, const riders::RiderTable& table)
{
    riders::EntryRequest request;
    request.id = rider;
    Window::open(new riders::FormEntradaDades(table, desk.installation, request, {}, desk.opener));
}

void openEntryOfMaster(const Desk& desk)
{
    openEntry(desk, 0, riders::RiderTable(std::make_shared<racedata::Masters>(desk.installation)));
    auto& categories = test::control<QComboBox>(test::opened("FormEntradaDades"), "ComboCategoria");
    categories.setCurrentIndex(categories.findText("ELITE", Qt::MatchStartsWith));
}

const Listed windows = {
    {"formLlistatMaster", open<riders::FormLlistatMaster>},
    {"formLlistatMaster",
        [](const Desk& desk) {
            const auto master = racedata::masterNamed(desk.installation, "Master_Principal");
            Window::open(new riders::FormLlistatMaster(desk.installation, master, {}, desk.opener));
        }},
    {"FormEntradaDades", [](const Desk& desk) { openEntry(desk, 0, ridersOf(desk)); }},
    {"FormEntradaDades", [](const Desk& desk) { openEntry(desk, aRiderOf(*desk.race).id, ridersOf(desk)); }},
    {"FormEntradaDades", openEntryOfMaster},
    {"FormEntradaDirectors",
        [](const Desk& desk) {
            desk.race->store(common::Change::riders,
                [&](platform::Transaction& transaction) { racedata::gravaEquips(transaction, *desk.race); });
            open<riders::FormEntradaDirectors>(desk);
        }},
    {"FormSelCognoms", [](const Desk& desk) { riders::pickRider(desk.opener, ridersOf(desk), {}, {}); }},
    {"FormSelEquips", [](const Desk& desk) { riders::pickClub(desk.opener, {ridersOf(desk)}, {}, {}); }},
    {"Frame1", [](const Desk& desk) { riders::editSanction(desk.opener, aRiderOf(*desk.race), {}); }},
    {"Frame3",
        [](const Desk& desk) {
            riders::showImportReport(desk.opener, desk.installation.folders(), "DNI.txt", {1, {{2, "123", "?"}}}, {});
        }},
    {"Frame6",
        [](const Desk& desk) {
            riders::askForStartOffsets(desk.opener, 0, 0, std::make_shared<riders::PanelValues>(), {});
        }},
    {"Frame9",
        [](const Desk& desk) {
            const auto list = std::make_shared<riders::RiderList>(desk.race, racedata::masterOf(*desk.race));
            riders::showStartControl(desk.opener, *list);
            QObject::connect(desk.opener->findChild<QWidget*>("Frame9"), &QObject::destroyed, [list] {});
        }},
    {"Frame12",
        [](const Desk& desk) { riders::showLicencePanel(desk.opener, ridersOf(desk), aRiderOf(*desk.race), {}); }},
    {"FormParticioCursa",
        [](const Desk& desk) {
            desk.clerk.answers(text::leaveUnstored, platform::Answer::yes); // the race is not divided yet
            Window::open(new riders::FormParticioCursa(desk.race, {}, {}, desk.opener));
        }},
    {"FormImpresion",
        [](const Desk& desk) {
            Window::open(new printing::FormImpresion(desk.installation.folders(), {}, {}, desk.opener));
        }},
    {"FormTraspas", [](const Desk& desk) { Window::open(new riders::FormTraspas({}, desk.opener)); }},
    {"FormTriaProvincia",
        [](const Desk& desk) { riders::pickProvinces(desk.opener, desk.race->database(), "master", {}); }},
    {"taulaPresentacio",
        [](const Desk& desk) {
            const racedata::Rider rider = aRiderOf(*desk.race);
            racedata::Rider holder = rider;
            holder.cognom1 = "Vilaplana i Casademont";
            riders::compareRider(desk.opener, {ridersOf(desk), holder, rider}, riders::ComparedRiders::many, {}, {});
        }},
};

}

}
