#include "shell/sport.h"

#include "platform/files/paths.h"
#include "shell/texts.h"

#include <QLocale>

namespace shell {

using common::Sport;
using platform::joined;

const std::vector<SportRules>& sports()
{
    static const std::vector<SportRules> all = {
        {Sport::cycling, text::cycling, text::tascorCiclistes, text::tascorCiclistes, "escudo-Ciclismo.jpg"},
        {Sport::triathlon, text::triathlon, text::triathlonRaces, text::triathlon, "escudo-Triatlon2.jpg"},
        {Sport::duathlon, text::duathlon, text::duathlonRaces, text::duathlon, "escudo-Triatlon.jpg"},
        {Sport::mountain, text::mountainRuns, text::mountainRaces, text::mountainRaces, "escudo-Muntanya.jpg"},
    };
    return all;
}

QString shieldInUse(const common::Folders& folders)
{
    return joined(folders.dades, "escudos\\escudo-elegido.jpg");
}

void chooseSport(const common::Folders& folders, Sport sport)
{
    common::Installation::storeSport(folders, sport);
    platform::copyFile(joined(joined(folders.dades, "escudos"), rulesOf(sport).shield), shieldInUse(folders));
}

}
