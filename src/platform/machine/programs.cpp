#include "platform/machine/programs.h"

#include <QCoreApplication>
#include <QStandardPaths>

namespace platform {

namespace {

/// The first of these programs that the computer has.
QString firstOf(const QStringList& names)
{
    for (const QString& name : names)
        if (const QString found = QStandardPaths::findExecutable(name); !found.isEmpty())
            return found;
    return {};
}

}

QString ownProgram(const QString& name)
{
    return QStandardPaths::findExecutable(name, {QCoreApplication::applicationDirPath()});
}

QString calculator()
{
    return firstOf({"calc.exe", "gnome-calculator", "kcalc", "galculator", "mate-calc", "xcalc"});
}

QString systemInformation()
{
    return firstOf({"msinfo32.exe", "hardinfo", "hardinfo2", "kinfocenter", "mate-system-monitor"});
}

}
