#pragma once
#include "platform/ui/operator/paper.h"
#include "platform/ui/windows/window.h"
#include "printing/listing.h"

#include <QHash>

namespace printing {

class CopiesBox;

/// Asks whether a printout goes to the printer or is looked at first, and does so.
class FormImpresion : public platform::Window {
public:
    /// `barCodes` says what stands as a code at the right of a line, by that line without the blanks around it.
    FormImpresion(const common::Folders& folders, Listing listing, QHash<QString, QString> barCodes, QWidget* opener);

private:
    void print(int copies);
    void paint(QPagedPaintDevice& device);

    common::Folders folders_;
    Listing listing_;
    QHash<QString, QString> barCodes_;
    platform::Paper paper_;
    CopiesBox* copies_;
};

}
