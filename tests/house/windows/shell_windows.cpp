#include "common/ui/form_reglaments.h"
#include "house/every_window.h"
#include "platform/files/files.h"
#include "shell/texts.h"
#include "shell/ui/aa_form3.h"
#include "shell/ui/main/inici.h"
#include "support/desk/hands.h"

namespace house {

namespace {

void openMainWindow(const Desk& desk)
{
    Window::open(new shell::Inici(desk.installation));
}

/// A tool of the main window, by its entry in the menu.
void openTool(const Desk& desk, const char* entry)
{
    openMainWindow(desk);
    QWidget& window = test::opened("Inici");
    test::press(Qt::Key_Return); // the example race
    test::command(window, entry);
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
    {"driveToWorkOn", [](const Desk& desk) { openTool(desk, "chooseDrive"); }},
    {"frmAbout", [](const Desk& desk) { openTool(desk, "ajut5"); }},
    {"FormInforme", [](const Desk& desk) { openTool(desk, "cursa2(1)"); }},
    {"FormReglaments",
        [](const Desk& desk) {
            platform::writeLines(desk.installation.folders().reglaments + "\\Normativa tècnica.txt", {"Article 1"});
            Window::open(new common::FormReglaments(desk.installation, desk.opener));
        }},
    {"Frame3", [](const Desk& desk) { openTool(desk, "Command4(5)"); }},
    {"Frame6", [](const Desk& desk) { openTool(desk, "subopes2(6)"); }},
    {"Frame7",
        [](const Desk& desk) {
            platform::writeLines(desk.installation.folders().masters + "\\Equips.csv", {"C.C. Vallverd,Taller"});
            openTool(desk, "subArchiu2");
        }},
    {"Frame12", [](const Desk& desk) { openTool(desk, "premis"); }},
};

}

}
