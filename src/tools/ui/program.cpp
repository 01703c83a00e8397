#include "tools/ui/program.h"

#include "common/office/first_start.h"
#include "platform/files/paths.h"
#include "platform/ui/commands/handlers.h"
#include "platform/ui/windows/application.h"

#include <QTimer>

namespace tools {

namespace {

/// Those of the main program; on a computer where it was never started, those that it would have.
common::Folders foldersOf(const common::Edition& edition)
{
    if (common::isInstalled())
        return common::Folders::read(edition.language);
    common::Folders usual;
    usual.unitat = "C:";
    usual.programa = usual.lectures = "C:\\Brunvel";
    usual.copies = platform::joined(usual.programa, "copias");
    usual.impresio = platform::joined(usual.programa, "impresion");
    usual.imatges = platform::joined(usual.programa, "datos\\imagenes");
    return usual;
}

}

int run(int argc, char** argv, const std::function<void(const common::Folders&)>& open)
{
    platform::Application application(argc, argv);
    const common::Edition& edition = common::startingEdition();
    platform::setLanguage(platform::Language::spanish);
    application.dress(edition.tint);
    return platform::guarded(nullptr, [&] { open(foldersOf(edition)); }) ? application.run() : 1;
}

int runAlone(
    int argc, char** argv, common::SmallProgram program, const std::function<void(const common::Folders&)>& open)
{
    return run(argc, argv, [&](const common::Folders& folders) {
        if (common::runsAlone(program, folders))
            open(folders);
        else
            QTimer::singleShot(0, qApp, &QApplication::quit);
    });
}

}
