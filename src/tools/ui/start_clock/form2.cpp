#include "tools/ui/start_clock/form2.h"

#include "platform/files/drives.h"
#include "platform/files/paths.h"
#include "printing/texts.h"
#include "setup/texts.h"
#include "tools/texts.h"
#include "tools/ui/start_clock/form1.h"

#include <QComboBox>
#include <QVBoxLayout>

namespace tools::ravod {

using namespace platform;

Form2::Form2(const common::Folders& folders)
    : Window("Form2")
{
    setTitle(text::startClockName);
    auto* drive = named(new QComboBox, "Drive1");
    for (const QString& each : drivesOfComputer().isEmpty() ? QStringList{folders.unitat} : drivesOfComputer()) {
        const QString real = realPath(each);
        drive->addItem(real == each ? each : QString("%1  (%2)").arg(each, real));
        if (exists(joined(each, common::startOrderName)))
            drive->setCurrentIndex(drive->count() - 1);
    }
    body()->addWidget(as("question", new Label(text::chooseStartDrive)));
    body()->addWidget(drive);

    addButton("Command2", text::sortir, Role::quiet, [this] { close(); });
    addButton("Command1", text::continuar, Role::main, [this, drive, folders] {
        auto* clock = new Form1(folders.programa, carregar(drive->currentText().left(2)));
        clock->setWindowState(Qt::WindowMaximized);
        open(clock);
        close();
        clock->armAsOrdered();
    })->setFocus();
}

}
