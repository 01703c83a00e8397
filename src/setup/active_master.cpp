#include "setup/active_master.h"

#include "platform/files.h"
#include "racedata/texts.h"
#include "setup/race_offer.h"

namespace setup {

namespace {
constexpr auto fileName = "seleccionMaster.txt";
constexpr auto principal = "Master_Principal";
constexpr auto ofSeries = "Master_Challenge";
}

QString carregaMaster(const common::Race& race)
{
    const QString stored = platform::Items(platform::readItems(race.file(fileName)).value_or(QStringList())).text(0);
    if (!stored.isEmpty())
        return stored;
    const bool laterInSeries = seriesOf(race.record()) != Series::day && race.record().numEtapa != 1;
    return laterInSeries ? ofSeries : principal;
}

void desaMaster(const common::Race& race, const QString& master)
{
    platform::writeLines(race.file(fileName), {master});
}

QStringList mastersOffered(const common::Race& race)
{
    QStringList names = {principal};
    if (seriesOf(race.record()) != Series::day)
        names.append(ofSeries);
    for (const platform::Text& name : {text::masterBtt, text::masterElites, text::masterJuniors, text::masterCadetes,
             text::masterFeminas, text::masterM30Seniors, text::masterVeteranos, text::masterInfantiles,
             text::masterCiclocros, text::masterDescenso})
        names.append(name);
    return names;
}

}
