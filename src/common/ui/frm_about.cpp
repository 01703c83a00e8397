#include "common/ui/frm_about.h"

#include "common/texts.h"
#include "platform/machine/programs.h"
#include "platform/texts.h"
#include "platform/ui/operator/documents.h"

#include <QVBoxLayout>

namespace common {

using platform::named;

FrmAbout::FrmAbout(QWidget* opener)
    : Window("frmAbout", opener)
{
    setTitle(text::versElProgramaDeTascorCiclistes, text::versio10);
    const auto add = [this](const QString& name, const QString& words, int index = -1) {
        auto* label = named(new platform::Label(words), name, index);
        label->setWordWrap(true);
        body()->addWidget(label);
        return label;
    };
    platform::as("big", add("lblTitle", text::programaConfeccioClassificacionsTascor));
    for (int index = 0; const platform::Text& line : {text::inscripcionsClassificacionsTascor,
                            text::entradaArribadesTempsIVoltes, text::voltesEtapesChallengesBttCriPista,
                            text::pantallesDeResultatsPerAlPublic, text::llistatsActesPremisIDiplomes})
        add("lblDescription", line, index++);
    body()->addSpacing(8);
    platform::as("caption", add("Label1", text::resultatsSonOficialsQuanSignaCollegi));
    body()->addStretch(1);

    addButton("cmdSysInfo", text::infoDelSistema, Role::aside, [this] { startSysInfo(); });
    addButton("Label3", text::updateProgram, Role::aside, [] { platform::openPage(text::refereesPage); });
    addButton("cmdOK", text::acceptar, Role::main, [this] { close(); })->setFocus();
}

void FrmAbout::startSysInfo()
{
    const QString program = platform::systemInformation();
    if (program.isEmpty())
        say(text::informacioSistemaNoEstaDisponibleMoment);
    else
        platform::startProgram(program);
}

}
