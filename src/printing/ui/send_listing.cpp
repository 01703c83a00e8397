#include "printing/ui/send_listing.h"

#include "platform/files/files.h"
#include "printing/texts.h"
#include "printing/ui/form_impresio_general.h"
#include "printing/ui/form_rich_text.h"
#include "printing/ui/open_report.h"

namespace printing {

void sendListing(platform::Window* window, Output output, const Listing& listing,
    const std::vector<platform::Command>& commands, const std::function<bool(QWidget*)>& mayGoOut)
{
    if (listing.lines.isEmpty())
        return window->say(text::nothingToList);
    if (output != Output::print && mayGoOut && !mayGoOut(window))
        return;
    window->say({});
    const auto folders = common::Folders::read(platform::language());
    const QString path = pathOf(listing, folders);
    platform::writeRenewable(path, platform::bytesOf(listing.lines));
    switch (output) {
    case Output::print:
        return platform::Window::open(new FormImpresioGeneral(folders, listing, window, mayGoOut));
    case Output::edit:
        return platform::Window::open(new FormRichText(folders,
            {.path = path,
                .title = listing.name,
                .size = listing.look.editorSize,
                .format = listing.look.document,
                .pdf = pdfOf(listing, folders),
                .commands = commands},
            window));
    case Output::document:
        return obrirDocument(folders, path, listing.look.document);
    }
}

QString captionOf(Output output)
{
    return (output == Output::print  ? text::impressio
            : output == Output::edit ? text::edicio
                                     : text::passarAWord)
        .trimmed();
}

}
