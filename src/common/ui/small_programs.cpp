#include "common/ui/small_programs.h"

#include "common/texts.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/machine/programs.h"
#include "platform/tables/sole_lock.h"
#include "platform/ui/commands/handlers.h"
#include "platform/ui/operator/documents.h"
#include "platform/ui/windows/call_to_front.h"

#include <QCoreApplication>
#include <QDir>
#include <QTimer>

namespace common {

namespace {

constexpr std::array programNames = {"amb", "Excel", "Zuzaziv", "Qubrix", "ravod", "Zadidaroza", "calculadora"};
/// Started programs inherit it.
constexpr auto editionVariable = "TASCOR_EDITION";

/// It lies where the program writes: chip reads come to the usual drive, whatever drive is in work.
QString lockOf(SmallProgram program, const Folders& folders)
{
    const QString& folder = program == SmallProgram::decoderLink ? folders.lectures : folders.programa;
    // As a database's journal it is left out where a folder is copied.
    return platform::joined(folder, QString("obert-%1-journal").arg(programNames[size_t(program)]));
}

}

void start(SmallProgram program)
{
    if (!qEnvironmentVariableIsSet(editionVariable))
        qputenv(editionVariable, (platform::language() == tascor.language ? tascor : brunvel).name.toUtf8());
    platform::startProgram(programNames[size_t(program)]);
}

platform::Command pocketCalculator(const QString& name, const QString& caption)
{
    const QString program = platform::calculator();
    return platform::Command(name, caption, [program] { platform::startProgram(program); }).when([program] {
        return !program.isEmpty();
    });
}

bool isOpen(SmallProgram program, const Folders& folders)
{
    return !platform::SoleLock(lockOf(program, folders)).take();
}

bool runsAlone(SmallProgram program, const Folders& folders)
{
    const QString path = lockOf(program, folders);
    static platform::SoleLock lock(path);
    const QString name = platform::realPath(path);
    // Without its folder the lock keeps nobody out, and the main program may never have run here.
    QDir().mkpath(platform::realPath(platform::folderOf(path)));
    constexpr std::chrono::milliseconds othersLook(300); // whether it is open, and hold the lock for that moment
    if (lock.take(othersLook)) {
        platform::comeToFrontWhenCalled(name);
        return true;
    }
    if (!platform::callToFront(name))
        throw platform::Failure(text::programIsOpenAlready.with(programNames[size_t(program)]));
    return false;
}

const Edition& startingEdition()
{
    return qEnvironmentVariable(editionVariable) == tascor.name ? tascor : brunvel;
}

void orderWorkbook(QWidget* window, const Folders& folders, const WorkbookOrder& order)
{
    const WorkbookHandOff handOff(folders.programa);
    if (handOff.isUnread()) {
        constexpr int lookAgain = 50;
        QTimer::singleShot(lookAgain, qApp, [opener = QPointer(window), folders, order] {
            platform::guarded(opener, [&] { orderWorkbook(opener, folders, order); });
        });
        return;
    }
    handOff.write(order);
    try {
        start(SmallProgram::spreadsheet);
    } catch (const platform::Failure&) {
        handOff.markRead();
        throw;
    }
}

}
