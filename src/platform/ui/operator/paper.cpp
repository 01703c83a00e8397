#include "platform/ui/operator/paper.h"

#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/texts.h"
#include "platform/ui/operator/documents.h"
#include "platform/ui/windows/window.h"

#include <QApplication>
#include <QBuffer>
#include <QPageLayout>
#include <QPdfWriter>
#include <QPrintDialog>
#include <QPrinter>
#include <QPrinterInfo>

namespace platform {

namespace {

QPageLayout sheet(bool landscape)
{
    QPageLayout layout(QPageSize(QPageSize::A4), landscape ? QPageLayout::Landscape : QPageLayout::Portrait, {});
    layout.setMode(QPageLayout::FullPageMode);
    return layout;
}

}

Paper::Paper(const QString& pdf)
    : pdf_(pdf)
{
    const QString printer = theDesktop().printer();
    if (!printer.isEmpty())
        printer_ = std::make_unique<QPrinter>(QPrinterInfo::printerInfo(printer), QPrinter::HighResolution);
}

Paper::~Paper() = default;

QString Paper::name() const
{
    return printer_ ? printer_->printerName() : QString("PDF");
}

std::optional<int> Paper::choose(QWidget* window)
{
    if (!printer_)
        return 1;
    QPrintDialog dialog(printer_.get(), window);
    dialog.setOptions({});
    if (dialog.exec() != QDialog::Accepted)
        return {};
    const int copies = printer_->copyCount();
    printer_->setCopyCount(1);
    return copies;
}

void Paper::print(bool landscape, int copies, const std::function<void(QPagedPaintDevice&)>& paint)
{
    if (!printer_) {
        printToPdf(landscape, paint);
        return;
    }
    printer_->setPageLayout(sheet(landscape));
    printer_->setDocName(nameOf(pdf_).section(u'.', 0, -2));
    for (int copy = 0; copy < copies; ++copy) {
        paint(*printer_);
        if (printer_->printerState() == QPrinter::Error)
            throw Failure(text::notPrinted.with(name()));
    }
}

void Paper::printToPdf(bool landscape, const std::function<void(QPagedPaintDevice&)>& paint) const
{
    QByteArray bytes;
    QBuffer buffer(&bytes);
    buffer.open(QIODevice::WriteOnly);
    {
        QPdfWriter writer(&buffer);
        writer.setPageLayout(sheet(landscape));
        paint(writer);
    }
    writeBytes(pdf_, bytes);
    // The window that prints may close at once; then its opener still says it.
    QWidget* front = QApplication::activeWindow();
    for (QWidget* each : {front, front ? front->parentWidget() : nullptr})
        if (auto* window = dynamic_cast<Window*>(each))
            window->report(text::pdfIsWritten.with(realPath(pdf_)));
    openDocument(pdf_);
}

}
