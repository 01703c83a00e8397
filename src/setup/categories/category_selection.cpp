#include "setup/categories/category_selection.h"

#include "common/stored_names.h"
#include "platform/files.h"
#include "platform/paths.h"

namespace setup {

using platform::joined;

namespace {
}

std::optional<CategorySelection> readSelection(const QString& path)
{
    const auto lines = platform::readLines(path);
    if (!lines)
        return {};
    CategorySelection selection;
    for (qsizetype line = 0; line < lines->size(); line += 2)
        selection.push_back({lines->at(line).trimmed(), common::CategorySet::parse(lines->value(line + 1))});
    return selection;
}

void writeSelection(const QString& path, const CategorySelection& selection)
{
    QStringList lines;
    for (const CategoryEntry& entry : selection)
        lines << entry.title << entry.categories.fileText();
    platform::writeLines(path, lines);
}

SelectionFiles SelectionFiles::ofRace(const common::Race& race)
{
    const common::Folders& folders = race.installation().folders();
    return {race.file(files::categorySelection), joined(folders.seleccions, race.record().categoriaCursa + ".txt")};
}

SelectionFiles SelectionFiles::ofChallenge(
    const common::Folders& folders, const QString& challengeFolder, const QString& category, Which which)
{
    const bool groups = which == Which::groups;
    return {joined(challengeFolder, groups ? files::groupSelection : files::categorySelection),
        joined(folders.seleccionsChallenge, category + (groups ? "2.txt" : ".txt"))};
}

CategorySelection SelectionFiles::read() const
{
    if (const auto selection = readSelection(own))
        return *selection;
    return readSelection(preset).value_or(CategorySelection());
}

CategorySelection categorySelection(const QString& raceFolder)
{
    return readSelection(joined(raceFolder, files::categorySelection)).value_or(CategorySelection());
}

}
