#include "house/every_window.h"
#include "riders/ui/list/form_llistat_master.h"
#include "track/meeting_fixture.h"
#include "track/ui/entries/form_pista.h"
#include "track/ui/results/form_pista_entrada.h"

#include <QAbstractButton>
#include <QAction>
#include <QCoreApplication>

namespace house {

namespace {

/// On the example race with this event, which all its riders have finished; then what these commands lead to.
template <class Kind>
std::function<void(const Desk&)> behind(const QString& event, const QStringList& commands = {})
{
    return [=](const Desk& desk) {
        test::holdEvents(*desk.race, {event, "Mts_200_1"});
        desk.race->store(common::Change::riders, [&](platform::Transaction& transaction) {
            transaction.run("DELETE FROM " + event);
            transaction.run("INSERT INTO " + event + " (DNI,dorsal,arribada) SELECT DNI,dorsal,id FROM master");
        });
        auto* window = new Kind(desk.race, {}, desk.opener);
        Window::open(window);
        QCoreApplication::processEvents();
        for (const QString& command : commands) {
            if (auto* action = window->template findChild<QAction*>(command))
                action->trigger();
            else
                window->template findChild<QAbstractButton*>(command)->click();
        }
    };
}

void openEventsOfRider(const Desk& desk)
{
    test::holdEvents(*desk.race, {"Scratch_1", "Persecucion_Individual_1"});
    auto* list = new riders::FormLlistatMaster(desk.race, {}, desk.opener);
    Window::open(list);
    QCoreApplication::processEvents();
    list->findChild<QAbstractButton*>("Check2")->click();
    Q_EMIT list->findChild<riders::ListGrid*>()->doubleClicked({});
}

constexpr auto results = behind<track::FormPistaEntrada>;

const Listed windows = {
    {"FormPista", behind<track::FormPista>("Scratch_1")},
    {"FormPistaEntrada", results("Keirin_1", {}), staysOpen},
    {"FormPistaEntrada", results("Puntuacion_1", {"Command5(1)"}), staysOpen},
    {"Frame2", results("Puntuacion_1", {"Command6"})},
    {"Frame6", results("Scratch_1", {"Command5(3)"})},
    {"Frame9", results("Velocidad_1", {"Command3"})},
    {"Frame10", results("Scratch_1", {"Command15"})},
    {"Frame10", openEventsOfRider},
};

}

}
