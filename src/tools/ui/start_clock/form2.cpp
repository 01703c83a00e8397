#include "tools/ui/start_clock/form2.h"

#include "capture/texts.h"
#include "common/texts.h"
#include "platform/files/paths.h"
#include "platform/ui/boxes/drive_box.h"
#include "tools/texts.h"
#include "tools/ui/start_clock/form1.h"

#include <QVBoxLayout>

namespace tools::ravod {

using namespace platform;

Form2::Form2(const common::Folders& folders)
    : Window("Form2")
{
    setTitle(text::startClockName);
    auto* drive
        = new DriveBox("Drive1", [](const QString& each) { return exists(joined(each, common::startOrderName)); });
    body()->addWidget(as("question", new Label(text::chooseStartDrive)));
    body()->addWidget(drive);

    addButton("Command2", text::sortir, Role::quiet, [this] { close(); });
    addButton("Command1", text::continuar, Role::main, [this, drive, folders] {
        auto* clock = new Form1(folders.programa, carregar(drive->drive()));
        clock->setWindowState(Qt::WindowMaximized);
        open(clock);
        close();
        clock->armAsOrdered();
    })->setFocus();
}

}
