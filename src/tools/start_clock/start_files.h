#pragma once
#include "common/race/start_file.h"

#include <QDateTime>
#include <QStringList>

namespace tools {

/// What the start clock finds on the root of a drive. Reading creates nothing.
struct StartFiles {
    std::optional<common::StartHour> start;
    std::vector<common::RegistreSortidaCRI> taulaSortida;
    QStringList problems = {}; ///< where the files come from, and each that is missing or unreadable
};

/// From "A:" when only that drive has the start hour.
StartFiles carregar(const QString& unitat);

/// Leaves in the program folder the seconds since midnight at which the clock was started, and when it read zero.
void noteStart(const QString& programFolder, const QDateTime& tempsInicial, const QDateTime& zero);
/// When the clock read zero that ran here last.
std::optional<QDateTime> notedZero(const QString& programFolder);

}
