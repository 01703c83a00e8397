#pragma once
#include "platform/failure.h"

namespace SQLite {
class Exception;
}

namespace platform {

/// What the operator needs to know of a fault: who holds the file at `path`, or that the disk is full.
Failure explained(const SQLite::Exception& fault, const QString& path);
/// There is no file at `path`, or its whole drive is away.
Failure notFound(const QString& path);

}
