#include "riders/ui/exchange/form_traspas.h"

#include "capture/texts.h"
#include "common/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/controls/options.h"
#include "riders/texts.h"

#include <QGridLayout>
#include <QLabel>
#include <QPushButton>

namespace riders {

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
