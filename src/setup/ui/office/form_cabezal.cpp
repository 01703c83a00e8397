#include "setup/ui/office/form_cabezal.h"

#include "common/texts.h"
#include "platform/files/paths.h"
#include "platform/ui/controls/picture_view.h"
#include "printing/texts.h"
#include "setup/texts.h"
#include "setup/ui/office/page_picture_picker.h"

#include <QGridLayout>

namespace setup {

using platform::named;

QString shieldOf(const common::Installation& installation)
{
    switch (installation.sport()) {
    case common::Sport::triathlon:
    case common::Sport::duathlon:
        return "EscutPrimerTri.gif";
    case common::Sport::mountain:
        return "EscutPrimerMunt.gif";
    case common::Sport::cycling:
        break;
    }
    return platform::language() == platform::Language::catalan ? "EscutPrimerCat2.gif" : "EscutPrimer.gif";
}

FormCabezal::FormCabezal(const common::Installation& installation, QWidget* opener)
    : Window("FormCabezal", opener)
{
    const common::Folders& folders = installation.folders();
    setTitle(text::capsalPeuPaginaImpresioWord);
    auto* grid = sheet(body(), text::headerAndFooter, 1);
    grid->addWidget(new PagePicturePicker(folders, 1, {"Label1", "Label4"}), 0, 0);

    auto* shield = new platform::PictureView("Image3", {44, 44});
    shield->showFile(platform::joined(folders.imatges, shieldOf(installation)));
    addToBand(shield);
    auto* note = platform::as("quiet", named(new QLabel(text::picturesInDocuments), "Label8"));
    note->setWordWrap(true);
    grid->addWidget(note, 1, 0);

    addButton("Command1", text::continuar, Role::main, [this] { close(); });
    resize(720, 660);
}

}
