#include <QtCore/QtGlobal>

int qInitResources_data();

/// A static library's resources are only there once somebody has asked for them.
void useInstalledData()
{
    qInitResources_data();
}
