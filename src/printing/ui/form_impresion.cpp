#include "printing/ui/form_impresion.h"

#include "platform/texts.h"
#include "platform/ui/controls/controls.h"
#include "printing/texts.h"
#include "printing/ui/copies_box.h"
#include "printing/ui/page_painter.h"

#include <QGridLayout>

namespace printing {

using platform::Label;
using platform::named;

FormImpresion::FormImpresion(
    const common::Folders& folders, Listing listing, QHash<QString, QString> barCodes, QWidget* opener)
    : Window("FormImpresion", opener)
    , folders_(folders)
    , listing_(std::move(listing))
    , barCodes_(std::move(barCodes))
    , paper_(pdfOf(listing_, folders))
    , copies_(new CopiesBox)
{
    setTitle(text::printFormTitle, listing_.name);

    auto* grid = sheet(body(), text::printFormCheck);
    grid->addWidget(named(new Label(paper_.name()), "Text1"), 0, 0, 1, 3);
    grid->addWidget(new Label(text::printFormCopies.caption()), 1, 0);
    grid->addWidget(copies_, 1, 1);
    grid->setColumnStretch(2, 1);

    addButton("BotoConfigImpresora", text::printFormSetUp, Role::aside, [this] {
        if (const auto copies = paper_.choose(this))
            print(*copies);
        close();
    });
    addButton("botoVisualitzar", text::printFormPreview, Role::aside, [this] {
        paper_.printToPdf(false, [this](QPagedPaintDevice& device) { paint(device); });
        close();
    });
    addButton("BotoCancelar", text::cancelar, Role::quiet, [this] { close(); });
    auto* accept = addButton("botoImprimir", text::printFormAccept, Role::main, [this] {
        const auto copies = copies_->copies();
        if (!copies)
            return say(text::printFormCopies + QString("1 - %1").arg(CopiesBox::most), copies_);
        print(*copies);
        close();
    });
    setTabOrder(copies_, accept);
    accept->setFocus();
}

void FormImpresion::print(int copies)
{
    paper_.print(false, copies, [this](QPagedPaintDevice& device) { paint(device); });
}

void FormImpresion::paint(QPagedPaintDevice& device)
{
    constexpr double codeWidth = 30;
    PrintSettings settings = PrintOptions(folders_, listing_.look.print).settings;
    settings.landscape = false;
    std::vector<Page> pages = pagesOf(listing_, settings);
    for (Page& page : pages)
        for (const PrintedLine& line : page.lines)
            if (const QString code = barCodes_.value(line.text.trimmed()); !code.isEmpty()) {
                const double right = sheetSize(false).width() - page.margin, height = line.area.height();
                page.codes.push_back(
                    {code, {right - codeWidth, line.area.top() - height / 2, codeWidth, height * 1.5}});
            }
    PagePainter(folders_, settings).paint(device, pages, this);
}

}
