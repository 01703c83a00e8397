#pragma once
#include <QString>

/// Where other programs lie; `startProgram` of `platform/ui` starts them.
namespace platform {

/// The system's own programs lie beside the one that runs; empty when this one does not.
QString ownProgram(const QString& name);
/// The computer's pocket calculator; empty when it has none.
QString calculator();
/// The program that describes the computer; empty when it has none.
QString systemInformation();

}
