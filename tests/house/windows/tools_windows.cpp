#include "house/every_window.h"
#include "support/desk/hands.h"
#include "tools/ui/calculator/rozuzozizev.h"
#include "tools/ui/decoder/form_amb.h"
#include "tools/ui/decoder/form_ms2.h"
#include "tools/ui/qr_code/form1.h"
#include "tools/ui/start_clock/form1.h"
#include "tools/ui/start_clock/form2.h"
#include "tools/ui/stopwatch/form_zadidaroza.h"
#include "tools/ui/upload/form_ftp.h"

namespace house {

namespace {

template <class Kind>
void openAlone(const Desk& desk)
{
    Window::open(new Kind(desk.installation.folders()));
}

/// With an entry of its menu chosen.
void openWith(Window* window, const QString& entry)
{
    Window::open(window);
    test::command(*window, entry);
}

const Listed windows = {
    {"FormMS2", [](const Desk& desk) { Window::open(new tools::FormMS2(desk.installation.folders(), {"COM1"})); }},
    {"FormAMB",
        [](const Desk& desk) {
            Window::open(new tools::FormAMB(desk.installation.folders(), {.serialPort = "COM25"}));
        },
        staysOpen},
    {"FormFTP", openAlone<tools::FormFTP>, staysOpen},
    {"Form1", openAlone<tools::qubrix::Form1>},
    {"Form2", openAlone<tools::ravod::Form2>},
    {"Form1",
        [](const Desk& desk) { openWith(new tools::ravod::Form1(desk.installation.folders().programa, {}), "op11"); },
        staysOpen},
    {"FormZadidaroza", openAlone<tools::FormZadidaroza>, staysOpen},
    {"FormZadidaroza",
        [](const Desk& desk) { openWith(new tools::FormZadidaroza(desk.installation.folders()), "opp2"); }, staysOpen},
    {"Rozuzozizev", openAlone<tools::Rozuzozizev>},
};

}

}
