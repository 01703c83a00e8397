#include "riders/list/list_races.h"

#include "platform/files.h"
#include "racedata/event_race.h"
#include "racedata/timing/lap_races.h"
#include "racedata/timing/lap_setup.h"
#include "riders/kind_rules.h"

#include <QRegularExpression>

#include <algorithm>

namespace riders {

using common::CategorySet;
using common::RegistreCursa;

namespace {

/// How the list is divided.
struct Division {
    int races = 0;
    QString prefix = {}; ///< of their captions
    bool byNumber = false; ///< every rider says in which race he rides
    bool bySplit = false; ///< a race holds several groups
};

Division divisionOf(const ListSetting& setting)
{
    const RegistreCursa& record = setting.record;
    if (record.categoriesRepetides == "S") {
        const auto groups = std::count_if(record.grups.begin(), record.grups.begin() + 4,
            [](const common::Grup& group) { return !CategorySet::parse(group.categories).isEmpty(); });
        return {std::max(int(groups), 2), "T", true};
    }
    if (rules::withSeveralRaces.holdsFor(setting.kind.category))
        return {racedata::racesOf(record, setting.kind)};
    const bool isSplit = record.particioProves >= 2 && record.particioProves <= 5;
    if (rules::racesStartApart.holdsFor(setting.kind.category))
        return isSplit ? Division{record.particioProves, "C", false, true} : Division{};
    if (record.numGrups < 2 || record.numGrups > 4)
        return {};
    return isSplit ? Division{record.particioProves, {}, false, true} : Division{record.numGrups};
}

}

std::vector<ListRace> listRaces(const ListSetting& setting, const CategorySet& whole, const QString& combination)
{
    std::vector<ListRace> races = {{0, "T", whole, {}}};
    const Division division = setting.isRace() ? divisionOf(setting) : Division();
    for (int number = 1; number <= division.races; ++number) {
        const common::Grup& group = setting.record.grup(number);
        ListRace race{
            number, division.prefix + QString::number(number), CategorySet::parse(group.categories), {}, group.km};
        if (division.byNumber) {
            race.categories = whole;
            race.numCursa = number;
        } else if (division.bySplit && !combination.isEmpty()) {
            race.categories = racedata::categoriesCursa(setting.record, combination, number).categories;
        }
        races.push_back(race);
    }
    return races;
}

QString codiCombinacio(const common::Race& race)
{
    static const QRegularExpression form("^[0-5]{9}$");
    const QStringList items = platform::readItems(racedata::ownLapSetup(race)).value_or(QStringList());
    const QString last = items.isEmpty() ? QString() : items.last().trimmed();
    return form.match(last).hasMatch() ? last : QString();
}

}
