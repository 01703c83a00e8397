#include "timetrial/start/category_order.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "timetrial/start/given_starts.h"
#include "timetrial/start/new_order.h"

#include <algorithm>

namespace timetrial {

namespace {

QString fileOf(const common::Race& race)
{
    return race.file("ordenCategoriasCRI.dat");
}

/// A group a line, up to the first empty one.
CategoryOrder readGroups(const QString& path)
{
    CategoryOrder groups;
    for (const QString& line : platform::linesIn(path)) {
        if (line.trimmed().isEmpty() || groups.size() == mostCategoryGroups)
            break;
        appendGroup(groups, common::CategorySet::parse(line));
    }
    return groups;
}

}

CategoryOrder categoryOrderOf(const common::Race& race)
{
    return readGroups(fileOf(race));
}

void esborraOrdreCategories(const common::Race& race)
{
    platform::removeFile(fileOf(race));
}

CategoryOrder categoryOrderOf(const common::Folders& folders, Cup cup)
{
    const QString name = cup == Cup::tarvenca ? "Tarvenca" : "España";
    return readGroups(platform::joined(folders.dades, "orden Categorias CRI Copa " + name + ".dat"));
}

void appendGroup(CategoryOrder& groups, const common::CategorySet& group)
{
    QStringList codes = group.codes();
    codes.removeIf([&](const QString& code) {
        return std::ranges::any_of(groups, [&](const auto& earlier) { return earlier.contains(code); });
    });
    if (!codes.isEmpty() || group.isEmpty())
        groups.emplace_back(codes);
}

QString ordenaPerCategories(Trial& trial, const CategoryOrder& groups, SeenStarts which)
{
    QStringList lines;
    for (const common::CategorySet& group : groups)
        lines.append(group.isEmpty() ? "()" : u'(' + group.text());
    lines.resize(qsizetype(mostCategoryGroups));
    platform::writeLines(fileOf(trial.race()), lines);

    return trial.change([&](Starters& starters) {
        racedata::StartList entrants = entrantsOf(trial, starters);
        std::erase_if(entrants, [&, isAdmitted = admittedTo(trial)](const Starter* starter) {
            return starter->order(trial.serieActual()) == 0 && !isAdmitted(*starter);
        });
        racedata::ordreSortidaCRI(entrants, groups, trial.serieActual());
        return posaTempsSortida(trial, starters, which);
    });
}

}
