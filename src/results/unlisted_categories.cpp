#include "results/unlisted_categories.h"

#include "common/series/series_record.h"
#include "common/stored_names.h"
#include "platform/files/paths.h"
#include "results/texts.h"
#include "setup/texts.h"

#include <map>

namespace results {

namespace {

/// Later stages take over the lists of their tour. The first of them is its jersey by category, so that whoever is in
/// none was left out on purpose.
bool areOfJersey(const setup::CategorySelection& lists, const common::RegistreCursa& race, const QString& seriesFolder)
{
    return race.isStageRace() && race.numEtapa > 1 && common::readSeriesRecord(seriesFolder).marcaCategoria == u"S"
        && lists == setup::readSelection(platform::joined(seriesFolder, files::categorySelection));
}

}

QString remarkOnUnlisted(const QStringList& categories, const setup::CategorySelection& lists,
    const common::RegistreCursa& race, const QString& seriesFolder, platform::Language language)
{
    // A race without lists wants none.
    if (categories.isEmpty() || lists.empty() || areOfJersey(lists, race, seriesFolder))
        return {};
    std::map<QString, int> riders;
    for (const QString& category : categories)
        ++riders[category];
    QStringList words;
    for (const auto& [category, count] : riders)
        words.append(QString("%1 (%2)").arg(category).arg(count));
    return text::finishersWithoutCategoryPlace.in(language).arg(
        words.join(", "), text::categoriesAClassificar.in(language));
}

}
