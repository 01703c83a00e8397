#include "common/office/replaced.h"

#include "platform/files/paths.h"

#include <QDateTime>

namespace common {

QString archiveOfReplaced(const Folders& folders, const QString& name)
{
    const QString now = QDateTime::currentDateTime().toString("dd-MM-yyyy HH-mm-ss");
    return platform::joined(folders.copies, name + u'_' + now + ".zip");
}

}
