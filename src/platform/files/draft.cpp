#include "platform/files/draft.h"

#include "platform/files/files.h"
#include "platform/files/locks.h"
#include "platform/files/paths.h"

#include <QDataStream>
#include <QFile>
#include <QSysInfo>

namespace platform {

namespace {

/// As a database's journal it is left out where a race is copied.
QString besideFile(const QString& path, const QString& what)
{
    return QString("%1-%2-%3-journal").arg(path, what, QSysInfo::machineHostName());
}

}

Draft::Draft(const QString& path)
    : path_(besideFile(path, "esborrany"))
    , owner_(realPath(besideFile(path, "obert")))
    , before_(readBytes(path).value_or(QByteArray()))
{
    const auto draft = take(owner_) ? readBytes(path_) : std::nullopt;
    if (!draft)
        return;
    QDataStream stream(*draft);
    QByteArray before, typed;
    stream >> before >> typed;
    if (stream.status() != QDataStream::Ok)
        return;
    before_ = before;
    kept_ = leftBehind_ = typed;
}

Draft::~Draft()
{
    if (owner_.isLocked())
        QFile::remove(realPath(path_));
}

void Draft::keep(const std::optional<QByteArray>& typed)
{
    if (typed == kept_ || !owner_.isLocked())
        return;
    if (typed) {
        QByteArray draft;
        QDataStream stream(&draft, QIODevice::WriteOnly);
        stream << before_ << *typed;
        writeBytes(path_, draft);
    } else {
        removeFile(path_);
    }
    kept_ = typed;
}

}
