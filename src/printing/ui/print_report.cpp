#include "printing/ui/print_report.h"

#include "printing/ui/form_impresio_general.h"

namespace printing {

namespace {

void openDialog(QWidget* opener, Printout printout)
{
    const auto folders = common::Folders::read(platform::language());
    platform::Window::open(new FormImpresioGeneral(folders, std::move(printout), opener));
}

}

void printReport(QWidget* opener, const QStringList& lines, const common::PrintTitles& titles, const Preset& preset)
{
    openDialog(opener, {lines, titles, preset, PrintForm::numbered});
}

void printPlain(QWidget* opener, const QStringList& lines, const common::PrintTitles& titles, const Preset& preset)
{
    openDialog(opener, {lines, titles, preset, PrintForm::plain});
}

}
