#include "house/every_window.h"
#include "platform/files/paths.h"
#include "printing/ui/form_impresio_general.h"
#include "printing/ui/form_rich_text.h"

namespace house {

namespace {

const Listed windows = {
    {"FormImpresioGeneral",
        [](const Desk& desk) {
            printing::Listing page;
            page.lines = QStringList(100, "1");
            Window::open(new printing::FormImpresioGeneral(desk.installation.folders(), page, desk.opener));
        }},
    {"formRichText",
        [](const Desk& desk) {
            const common::Folders& folders = desk.installation.folders();
            Window::open(new printing::FormRichText(
                folders, {platform::joined(folders.copies, "Notes.rtf"), "Notes"}, desk.opener));
        }},
};

}

}
