#include "setup/ui/office/form_traspas.h"

#include "platform/ui/controls/controls.h"
#include "printing/texts.h"
#include "setup/texts.h"
#include "setup/ui/panels/panel.h"

#include <QGridLayout>
#include <QLabel>
#include <QPushButton>

namespace setup {

FormTraspas::FormTraspas(platform::Reply<DorsalsDelMaster> done, QWidget* opener)
    : Window("FormTraspas", opener)
{
    setTitle(text::traspasDeDades);
    auto* about = platform::named(new platform::Label(text::passaranDadesInscripcioMasterPrincipal), "Label1");
    about->setWordWrap(true);
    body()->addWidget(about);
    auto* bibs = new platform::Options("Option1", 0,
        {text::passarTotsCorredorsDorsal0, text::passarCorredorsMarcatsAsteriscDorsal,
            text::passarTotsCorredorsDorsalInscripcio},
        1);
    bibs->choose(0);
    sheet(body(), text::mantenimentDeDorsals)->addWidget(bibs);
    body()->addStretch(1);

    addButton("Command1(1)", text::sortir, Role::quiet, [this] { close(); });
    addButton("Command1(0)", text::continuar, Role::main, [this, bibs, done] {
        close();
        done(DorsalsDelMaster(bibs->chosen()));
    })->setFocus();
}

}
