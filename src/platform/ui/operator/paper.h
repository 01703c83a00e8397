#pragma once
#include <QString>

#include <functional>
#include <memory>
#include <optional>

class QPagedPaintDevice;
class QPrinter;
class QWidget;

namespace platform {

/// Where printed pages go: to a printer, or into a PDF, which is then shown, where there is none.
class Paper {
public:
    /// The path is that of the PDF.
    explicit Paper(const QString& pdf);
    ~Paper();

    bool hasPrinter() const { return printer_ != nullptr; }
    /// "PDF" without a printer.
    QString name() const;

    /// Lets the operator choose and set up the printer. Gives the number of copies asked for
    /// there, nothing when the dialog was left; one without a printer.
    std::optional<int> choose(QWidget* window);

    /// Each copy is a document of its own; a PDF is made once. The device begins at the corner
    /// of the paper, which is A4.
    void print(bool landscape, int copies, const std::function<void(QPagedPaintDevice&)>& paint);
    /// Shows it, also where there is a printer.
    void printToPdf(bool landscape, const std::function<void(QPagedPaintDevice&)>& paint) const;

private:
    QString pdf_;
    std::unique_ptr<QPrinter> printer_;
};

}
