#include "shell/ui/tools/choose_drive.h"

#include "common/office/work_drive.h"
#include "common/texts.h"
#include "platform/texts.h"
#include "platform/ui/boxes/drive_box.h"
#include "shell/texts.h"

#include <QVBoxLayout>

namespace shell {

using platform::Window;

void chooseDrive(MainDesk& desk)
{
    const auto isInWork = [&desk](const QString& drive) {
        return desk.installation().folders().unitat.startsWith(drive, Qt::CaseInsensitive);
    };
    auto* window = new Window("driveToWorkOn", &desk.frame());
    window->setTitle(text::indicaAlDiscEnQueEsTraballara);
    auto* drives = new platform::DriveBox("Drive3", isInWork);
    window->body()->addWidget(drives);

    const auto goOn = [=, &desk] {
        const QString drive = drives->drive();
        if (!common::hasProgramFolder(drive)) {
            const QStringList refusal = {text::elProgramaNoEstaInstalatAlDisc, drive, text::instalalITornaAProbarHo};
            drives->setFocus();
            return window->say(refusal.join(u' '), drives);
        }
        window->close();
        if (!isInWork(drive))
            desk.frame().attempt([&] { desk.changeDrive(drive); });
    };
    window->addButton({"cancelDrive", text::cancelar, [window] { window->close(); }});
    window->addButton({"workOnDrive", text::continuar, goOn}, Window::Role::main);
    drives->setFocus();
    Window::open(window);
}

}
