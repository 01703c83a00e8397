#include "mtb/ui/screens/choose_race.h"

#include "common/stored_names.h"
#include "common/texts.h"
#include "mtb/texts.h"
#include "platform/failure.h"
#include "platform/paths.h"
#include "platform/ui/operator.h"

namespace mtb {

void chooseRace(QWidget* screen, const common::Installation& installation, platform::Reply<QString> chosen)
{
    const auto folder = platform::askForFile(screen,
        {.text = text::seleccioniAmbQuinaCursaVolConectarse,
            .folder = installation.folders().programa,
            .isFolder = true});
    if (!folder)
        return;
    if (!platform::exists(platform::joined(*folder, files::raceRecord)))
        throw platform::Failure(text::noRaceInFolder.with(platform::nameOf(*folder)));
    chosen(*folder);
}

}
