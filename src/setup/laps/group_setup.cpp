#include "setup/laps/group_setup.h"

#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"

namespace setup {

using racedata::LapGroup;
using racedata::LapSetup;

LapSetup emptyGroups(int count)
{
    LapSetup setup;
    setup.groups.resize(size_t(count));
    return setup;
}

void giveCategories(LapGroup& group, const common::CategorySet& categories)
{
    std::vector<racedata::GroupCategory> given;
    for (const QString& code : categories.codes()) {
        const auto had = std::ranges::find(group.categories, code, &racedata::GroupCategory::code);
        given.push_back(had != group.categories.end() ? *had : racedata::GroupCategory{code, group.interval});
    }
    group.categories = std::move(given);
}

int groupWithoutLaps(const LapSetup& setup)
{
    const auto found = std::ranges::find(setup.groups, 0.0, &LapGroup::voltes);
    return found == setup.groups.end() ? 0 : int(found - setup.groups.begin()) + 1;
}

int groupWithoutRiders(const LapSetup& setup)
{
    const auto found = std::ranges::find_if(
        setup.groups, [](const LapGroup& group) { return group.voltes > 0 && group.categories.empty(); });
    return found == setup.groups.end() ? 0 : int(found - setup.groups.begin()) + 1;
}

int groupWithMoreLaps(const LapSetup& setup)
{
    for (size_t group = 1; group < setup.groups.size(); ++group)
        for (size_t before = 0; before < group; ++before)
            if (setup.groups[before].race == setup.groups[group].race && setup.groups[before].voltes > 0
                && setup.groups[before].voltes < setup.groups[group].voltes)
                return int(group) + 1;
    return 0;
}

QStringList repeatedCategories(const LapSetup& setup)
{
    QStringList all;
    for (const LapGroup& group : setup.groups)
        all += group.categorySet().codes();
    QStringList repeated;
    for (const QString& code : all)
        repeated += QStringList(all.count(code) - 1, code);
    return repeated;
}

/// All of it, or nothing: what `along` stores too.
static QString store(
    common::Race& race, const LapSetup& setup, bool repeatedCategories, const std::function<void()>& along)
{
    QString remark;
    race.store(common::Change::riders | common::Change::finishes, [&](platform::Transaction& transaction) {
        remark = racedata::gravasortida(transaction, race, setup, repeatedCategories);
        racedata::applyLapSetup(transaction, race, setup);
        along();
    });
    return remark;
}

QString storeOwnSetup(common::Race& race, const LapSetup& setup, bool repeatedCategories)
{
    return store(race, setup, repeatedCategories, [] {});
}

QString storeNamedSetup(common::Race& race, const LapSetup& setup, bool repeatedCategories, const QString& name)
{
    if (const QString fault = platform::faultOfFileName(name); !fault.isEmpty())
        throw platform::Failure(fault);
    return store(race, setup, repeatedCategories, [&] {
        platform::writeLines(platform::joined(race.installation().folders().btt, name + ".TXT"), setup.lines());
    });
}

Discipline disciplineOf(const common::Race& race)
{
    return race.record().disciplinaBTT == u"XM" ? Discipline::marathon : Discipline::crossCountry;
}

void storeDiscipline(common::Race& race, Discipline discipline)
{
    const QString word = discipline == Discipline::marathon ? "XM" : "XC";
    if (race.record().disciplinaBTT != word)
        race.changeRecord([&](common::RegistreCursa& record) { record.disciplinaBTT = word; });
}

}
