#include "platform/ui/boxes/drive_box.h"

#include "platform/files/drives.h"
#include "platform/files/paths.h"

namespace platform {

DriveBox::DriveBox(const QString& name, const std::function<bool(const QString& drive)>& isWanted)
{
    setObjectName(name);
    const QStringList drives = drivesOfComputer();
    for (const QString& drive : drives.isEmpty() ? QStringList{"C:"} : drives) {
        const QString real = realPath(drive);
        addItem(real == drive ? drive : QString("%1  (%2)").arg(drive, real), drive);
        if (isWanted(drive))
            setCurrentIndex(count() - 1);
    }
}

}
