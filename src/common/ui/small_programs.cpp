#include "common/ui/small_programs.h"

#include "common/texts.h"
#include "platform/failure.h"
#include "platform/files/locks.h"
#include "platform/files/paths.h"
#include "platform/machine/programs.h"
#include "platform/ui/commands/handlers.h"
#include "platform/ui/operator/documents.h"

#include <QCoreApplication>
#include <QLockFile>
#include <QTimer>

namespace common {

namespace {

constexpr std::array programNames = {"amb", "Excel", "Zuzaziv", "Qubrix", "ravod", "Zadidaroza", "calculadora"};
/// Started programs inherit it.
constexpr auto editionVariable = "TASCOR_EDITION";

/// False while another program holds it.
bool take(QLockFile& lock)
{
    return platform::take(lock) || lock.error() != QLockFile::LockFailedError;
}

/// It lies where the program writes: chip reads come to the usual drive, whatever drive is in work.
QString lockOf(SmallProgram program, const Folders& folders)
{
    const QString& folder = program == SmallProgram::decoderLink ? folders.lectures : folders.programa;
    return platform::realPath(platform::joined(folder, programNames[size_t(program)] + QString(".lock")));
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
    QLockFile lock(lockOf(program, folders));
    return !take(lock);
}

void demandToRunAlone(SmallProgram program, const Folders& folders)
{
    static QLockFile lock(lockOf(program, folders));
    if (!take(lock))
        throw platform::Failure(text::programIsOpenAlready.with(programNames[size_t(program)]));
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
