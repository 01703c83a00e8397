#pragma once
#include <QString>

/// Other programs that are started and left to themselves.
namespace platform {

/// The system's own programs lie beside the one that runs; empty when this one does not.
QString ownProgram(const QString& name);
/// The computer's pocket calculator; empty when it has none.
QString calculator();
/// The program that describes the computer; empty when it has none.
QString systemInformation();

/// A Failure when it does not start.
void startProgram(const QString& program);

}
