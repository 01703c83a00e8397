#include "platform/programs.h"

#include "platform/failure.h"
#include "platform/texts.h"

#include <QCoreApplication>
#include <QProcess>
#include <QStandardPaths>

namespace platform {

QString ownProgram(const QString& name)
{
    return QStandardPaths::findExecutable(name, {QCoreApplication::applicationDirPath()});
}

QString calculator()
{
    for (const char* const name : {"calc.exe", "gnome-calculator", "kcalc", "galculator", "mate-calc", "xcalc"})
        if (const QString found = QStandardPaths::findExecutable(name); !found.isEmpty())
            return found;
    return {};
}

void startProgram(const QString& program)
{
    if (!QProcess::startDetached(program, {}))
        throw Failure(text::programNotStarted.with(program));
}

}
