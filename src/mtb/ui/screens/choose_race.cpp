#include "mtb/ui/screens/choose_race.h"

#include "common/ui/link_dialog.h"
#include "timetrial/texts.h"

namespace mtb {

void chooseRace(
    QWidget* screen, const common::Installation& installation, const QString& shown, platform::Reply<QString> chosen)
{
    const auto choose = [chosen](QWidget*, const QString& folder) {
        chosen(folder);
        return true;
    };
    const common::Folders& folders = installation.folders();
    platform::Window::open(new common::LinkDialog(folders,
        {.window = "Frame5", .drives = "Drive1", .choose = "Command17(0)", .leave = "Command17(1)"},
        {.title = text::seleccioniAmbQuinaCursaVolConectarse,
            .linked = shown,
            .start = folders.cursa,
            .choose = choose},
        screen));
}

}
