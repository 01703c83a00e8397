#include "riders/changes/race_split.h"

#include "common/stored_names.h"
#include "platform/failure.h"
#include "racedata/categories/admitted_categories.h"
#include "riders/kind_rules.h"
#include "riders/texts.h"

namespace riders {

RaceSplit RaceSplit::proposed(const common::Race& race, const common::CategorySet& first)
{
    constexpr int room = 300;
    QStringList others = racedata::categoriesProva(race).codes();
    others.removeIf([&](const QString& code) { return first.contains(code); });
    if (common::CategorySet(others).text().size() > room) {
        const auto ridden = race.database().read("SELECT DISTINCT categoria FROM " + tables::riders, {},
            [](const platform::Row& row) { return row.text(0); });
        others.removeIf([&](const QString& code) { return std::ranges::find(ridden, code) == ridden.end(); });
    }
    const common::CategorySet second(others);
    if (first.isEmpty() || second.isEmpty())
        throw platform::Failure(text::splitNeedsTwo);
    if (first.text().size() > room || second.text().size() > room)
        throw platform::Failure(text::splitTooManyCategories);

    const bool sharesCourse = rules::lapsAreLegs.holdsFor(race.kind());
    const common::Grup &one = race.record().grup(1), &two = race.record().grup(sharesCourse ? 1 : 2);
    return {{{{first, one.km, one.voltes},
                {second, two.km > 0 ? two.km : one.km, two.voltes > 0 ? two.voltes : one.voltes}}},
        race.record().halvesPrizes(), sharesCourse};
}

void RaceSplit::storeIn(common::RegistreCursa& record) const
{
    record.numGrups = int(parts.size());
    record.premisPerDos = halvesPrizes ? "S" : "";
    for (size_t i = 0; i < parts.size(); ++i) {
        record.grups[i].categories = parts[i].categories.text();
        if (sharesCourse)
            continue;
        record.grups[i].km = parts[i].km;
        record.grups[i].voltes = parts[i].laps;
        record.grups[i].kmVolta = parts[i].laps > 0 ? parts[i].km / parts[i].laps : 0;
    }
}

}
