#include "screens/ui/display/open_display_screen.h"

#include "platform/files/drives.h"
#include "platform/files/paths.h"
#include "printing/texts.h"
#include "screens/ui/display/form_btt_pantalla_challenge.h"
#include "shell/texts.h"

#include <QComboBox>
#include <QVBoxLayout>

namespace screens {

using namespace platform;

namespace {

QPointer<FormBTTPantallaChallenge>& theScreen()
{
    static QPointer<FormBTTPantallaChallenge> screen;
    return screen;
}

void present(FormBTTPantallaChallenge* screen, PublicScreen::Size size)
{
    if (theScreen())
        theScreen()->close();
    theScreen() = screen;
    PublicScreen::present(screen, size);
}

/// The folder as it lies on another drive.
QString onDrive(const QString& drive, const QString& folder)
{
    return drive.left(2) + folder.mid(2);
}

/// Offers the computer's drives, with the first one chosen on which other races are shown.
class DriveChooser : public Window {
public:
    DriveChooser(const common::Installation& installation, QWidget* opener)
        : Window("Frame33", opener)
    {
        setTitle(text::seleccioDeDisc);
        const common::Folders& folders = installation.folders();
        auto* drive = named(new QComboBox, "Drive5");
        const QStringList drives = drivesOfComputer();
        for (const QString& each : drives.isEmpty() ? QStringList{folders.unitat} : drives) {
            const QString real = realPath(each);
            drive->addItem(real == each ? each : QString("%1  (%2)").arg(each, real));
            if (isFolder(onDrive(each, folders.transferencia)) && !each.startsWith(folders.unitat.left(2)))
                drive->setCurrentIndex(drive->count() - 1);
        }
        body()->addWidget(drive);
        addButton("Command33", text::continuar, Role::main, [this, drive, &installation] {
            const QString folder = onDrive(drive->currentText(), installation.folders().transferencia);
            present(new FormBTTPantallaChallenge(installation, folder, {}, parentWidget()), PublicScreen::Size::whole);
            close();
        })->setFocus();
    }
};

}

PublicScreen* openDisplayScreen(const common::Installation& installation, QWidget* opener, const QString& event,
    const std::function<bool()>& isPublished)
{
    FormBTTPantallaChallenge* open = theScreen();
    if (open && open->isVisible() && open->parentWidget() == opener) {
        open->showEventTitle(event);
        open->bringToFront();
        return open;
    }
    auto* screen = new FormBTTPantallaChallenge(installation, installation.folders().transferencia, event, opener);
    screen->publishGeneralWhile(isPublished);
    present(screen, PublicScreen::Size::beside);
    return screen;
}

void nameShownEvent(const QString& event)
{
    if (theScreen())
        theScreen()->showEventTitle(event);
}

void openSharedDisplayScreen(const common::Installation& installation, QWidget* opener)
{
    Window::open(new DriveChooser(installation, opener));
}

}
