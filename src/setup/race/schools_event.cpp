#include "setup/race/schools_event.h"

#include "racedata/arrivals/arrivals_by_race.h"
#include "setup/texts.h"

#include <algorithm>

namespace setup {

using common::RaceType;

namespace {

constexpr int categoriesWidth = 300;

RaceType typeOf(const common::Installation& installation, const QString& word)
{
    const RaceType type = word.isEmpty() ? RaceType::none : installation.raceType(word);
    // Against the clock by groups: here they all start one by one.
    if (type == RaceType::contrarrellotgeGrups)
        return RaceType::contrarrellotgeIndividual;
    const bool offered = std::find(schoolRaceTypes.begin(), schoolRaceTypes.end(), type) != schoolRaceTypes.end();
    return offered ? type : RaceType::none;
}

}

SchoolsEvent SchoolsEvent::read(const common::Race& race)
{
    const common::RegistreCursa& record = race.record();
    SchoolsEvent event;
    for (int number = 1; number <= std::clamp(record.particioProves, 1, most); ++number) {
        const common::Grup& group = record.grup(number);
        event.curses.push_back({typeOf(race.installation(), group.titol), common::CategorySet::parse(group.categories),
            group.voltes, group.kmVolta, group.km});
    }
    return event;
}

QString SchoolsEvent::fault() const
{
    common::CategorySet taken;
    for (size_t i = 0; i < curses.size(); ++i) {
        const common::CategorySet& categories = curses[i].categories;
        if (curses.size() > 1 && categories.isEmpty())
            return text::schoolRaceWithoutCategories.with(int(i) + 1);
        for (const QString& code : categories.codes())
            if (taken.contains(code))
                return text::categoryInTwoRaces.with(code);
        taken = taken.with(categories);
    }
    return {};
}

QString SchoolsEvent::store(common::Race& race) const
{
    return racedata::changeRaces(race, [&](common::RegistreCursa& record) {
        record.particioProves = int(curses.size());
        record.numGrups = int(curses.size());
        for (size_t i = 0; i < record.grups.size(); ++i) {
            const SchoolRace each = i < curses.size() ? curses[i] : SchoolRace();
            common::Grup& group = record.grups[i];
            group.titol = each.tipus == RaceType::none ? QString() : race.installation().word(each.tipus);
            group.categories = each.categories.textWithin(categoriesWidth);
            group.voltes = each.voltes;
            group.kmVolta = each.kmVolta;
            group.km = each.km;
        }
    });
}

}
