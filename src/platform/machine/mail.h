#pragma once
#include <QStringList>

namespace platform {

/// A message for the mail program: see `platform/ui/operator/documents.h`.
struct Mail {
    QStringList recipients = {};
    QStringList copies = {};
    QStringList hiddenCopies = {};
    QString subject = {};
    QString text = {};
    QString attachment = {}; ///< a path
};

}
