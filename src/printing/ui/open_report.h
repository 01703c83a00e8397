#pragma once
#include "printing/report_document.h"

namespace printing {

/// Shows a file that the system has made in the program for its kind. A report in text goes to
/// the word processor in the given format; without one it is opened as it is.
void obrirDocument(
    const common::Folders& folders, const QString& path, const std::optional<DocumentFormat>& format = {});

}
