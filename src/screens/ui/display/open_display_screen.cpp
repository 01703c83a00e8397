#include "screens/ui/display/open_display_screen.h"

#include "common/texts.h"
#include "platform/files/drives.h"
#include "platform/files/paths.h"
#include "platform/ui/boxes/drive_box.h"
#include "screens/texts.h"
#include "screens/ui/display/form_btt_pantalla_challenge.h"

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

/// Offers the computer's drives, with the first one chosen on which other races are shown.
class DriveChooser : public Window {
public:
    DriveChooser(const common::Installation& installation, QWidget* opener)
        : Window("Frame33", opener)
    {
        setTitle(text::seleccioDeDisc);
        const auto showsOtherRaces = [&folders = installation.folders()](const QString& drive) {
            return !folders.unitat.startsWith(drive) && isFolder(onDrive(drive, folders.transferencia));
        };
        auto* drive = new DriveBox("Drive5", showsOtherRaces);
        body()->addWidget(drive);
        addButton("Command33", text::continuar, Role::main, [this, drive, &installation] {
            const QString folder = onDrive(drive->drive(), installation.folders().transferencia);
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
