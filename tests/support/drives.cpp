#include "support/drives.h"

#include <QDir>

namespace test {

void Drives::clear()
{
    const QString folder = qEnvironmentVariable("TASCOR_DRIVES");
    QDir(folder).removeRecursively();
    QDir().mkpath(folder);
}

}
