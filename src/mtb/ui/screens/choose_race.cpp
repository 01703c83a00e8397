#include "mtb/ui/screens/choose_race.h"

#include "mtb/texts.h"
#include "platform/ui/operator.h"

namespace mtb {

void chooseRace(QWidget* screen, const common::Installation& installation, platform::Reply<QString> chosen)
{
    if (const auto folder = platform::askForFile(screen,
            {.text = text::seleccioniAmbQuinaCursaVolConectarse,
                .folder = installation.folders().programa,
                .isFolder = true}))
        chosen(*folder);
}

}
