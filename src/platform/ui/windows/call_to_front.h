#pragma once
#include <QString>

/// Many desktops let only a program itself bring its windows to the front. One that is open once on a computer does so
/// when it is started again.
namespace platform {

/// `name` is that of the program and of its installation.
void comeToFrontWhenCalled(const QString& name);

/// False when none on this computer has answered.
bool callToFront(const QString& name);

}
