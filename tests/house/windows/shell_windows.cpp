#include "house/every_window.h"
#include "shell/texts.h"
#include "shell/ui/aa_form3.h"
#include "shell/ui/inici.h"
#include "support/hands.h"

namespace house {

namespace {

void openMainWindow(const Desk& desk)
{
    Window::open(new shell::Inici(desk.installation));
}

const Listed windows = {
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
};

}

}
