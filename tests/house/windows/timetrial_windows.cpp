#include "house/every_window.h"
#include "timetrial/start/new_order.h"
#include "timetrial/start/start_data.h"
#include "timetrial/ui/board/form_ravod_pantalla.h"
#include "timetrial/ui/form_ravod.h"
#include "timetrial/ui/teams/form_corredors_equip.h"

#include <QAbstractButton>
#include <QAction>
#include <QCoreApplication>
#include <QLineEdit>
#include <QTest>

namespace house {

namespace {

using common::RaceCategory;
using common::RaceType;

/// The example race as a time trial that has its start order, but for one rider.
Window& openTrial(const Desk& desk, RaceType type, RaceCategory category = RaceCategory::elitesSub23)
{
    desk.race->changeRecord([&](common::RegistreCursa& record) {
        record.modalitat = desk.installation.word(type);
        record.categoriaCursa = desk.installation.word(category);
    });
    timetrial::Trial trial(desk.race);
    const common::RaceTime minute = common::RaceTime::ofSeconds(60);
    timetrial::desaDadesCRI(trial, {minute, minute, {}, 0, false, {}});
    timetrial::ordreInversDelDorsal(trial);
    trial.change([](racedata::Starters& starters, platform::Transaction&) { starters.back().orden = 0; });

    auto* window = new timetrial::FormRavod(desk.race, {}, desk.opener);
    Window::open(window);
    QCoreApplication::processEvents();
    return *window;
}

/// What this entry of its menus, or this button, opens while the first rider is selected.
std::function<void(const Desk&)> behind(const QString& command, RaceCategory category = RaceCategory::elitesSub23)
{
    return [=](const Desk& desk) {
        Window& window = openTrial(desk, RaceType::contrarrellotgeGrups, category);
        QTest::keyClicks(window.findChild<QLineEdit*>("Text3"), "1");
        if (auto* action = window.findChild<QAction*>(command))
            action->trigger();
        else
            window.findChild<QAbstractButton*>(command)->click();
    };
}

void openTrack(const Desk& desk)
{
    Window::open(new timetrial::FormRavod(desk.race, {}, desk.opener, timetrial::TimedEvent{"Pista", "Kilometre_1"}));
}

void openBoard(const Desk& desk)
{
    openTrial(desk, RaceType::contrarrellotgeIndividual).close();
    timetrial::Trial trial(desk.race);
    auto* board = new timetrial::FormRavodPantalla(desk.opener);
    board->show(timetrial::Board::of(trial, timetrial::Timekeeper(trial)));
    screens::PublicScreen::present(board);
}

void openTeam(const Desk& desk)
{
    racedata::Starter team = racedata::readStarters(desk.race->database(), "master").front();
    Window::open(new timetrial::FormCorredorsEquip(desk.race, team, desk.opener, [](int) { return QString(); }));
}

const Listed windows = {
    {"FormRavod", [](const Desk& desk) { openTrial(desk, RaceType::contrarrellotgeIndividual); }, staysOpen},
    {"FormRavod", [](const Desk& desk) { openTrial(desk, RaceType::linea, RaceCategory::descens); }, staysOpen},
    {"FormRavod", openTrack, staysOpen},
    {"FormRavodPantalla", openBoard, staysOpen},
    {"Frame1", behind("Command1")},
    {"Frame2", behind("Command3")},
    {"Frame6", behind("submodif(1)")},
    {"Frame7", behind("submodif2(2)")},
    {"Frame8", behind("submodif3(1)")},
    {"Frame9", behind("submodif4(1)")},
    {"Frame10", behind("Command21")},
    {"Frame12", behind("menu34")},
    {"Frame13", behind("Command26")},
    {"Frame14", [](const Desk& desk) { openTrial(desk, RaceType::contrarrellotgeEquips); }},
    {"Frame16", behind("Command33")},
    {"Frame19", behind("Command15(2)")},
    {"Frame23", behind("menu(1)", RaceCategory::descens)},
    {"Frame26", behind("Option12")},
    {"FormCorredorsEquip", openTeam},
};

}

}
