#include "setup/categories/category_selection.h"

#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"

namespace setup {

using platform::joined;

namespace {
/// One blank line, which tells an empty choice from a file that has lost its content.
const QStringList noEntries = {""};
}

std::optional<CategorySelection> readSelection(const QString& path)
{
    const auto lines = platform::readLines(path);
    if (lines == noEntries)
        return CategorySelection();
    if (!lines || lines->size() % 2 != 0 || platform::isCutShort(path))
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
    platform::writeLines(path, lines.isEmpty() ? noEntries : lines);
}

CategorySelection eachCategoryAlone(const common::CategorySet& categories)
{
    CategorySelection selection;
    for (const QString& code : categories.codes())
        selection.push_back({code, common::CategorySet({code})});
    return selection;
}

CategorySelection dividedByRaces(const CategorySelection& entries, const CategorySelection& races)
{
    CategorySelection divided;
    for (const CategoryEntry& entry : entries) {
        CategorySelection parts;
        for (const CategoryEntry& race : races) {
            QStringList codes = entry.categories.codes();
            codes.removeIf([&](const QString& code) { return !race.categories.contains(code); });
            if (!codes.isEmpty())
                parts.push_back({entry.title + " · " + race.title, common::CategorySet(codes)});
        }
        if (parts.size() < 2)
            parts = {entry};
        std::ranges::move(parts, std::back_inserter(divided));
    }
    return divided;
}

SelectionFiles SelectionFiles::ofRace(const common::Race& race)
{
    return ofRace(race, race.record().categoriaCursa);
}

SelectionFiles SelectionFiles::ofRace(const common::Race& race, const QString& category)
{
    const common::Folders& folders = race.installation().folders();
    return {race.file(files::categorySelection), joined(folders.seleccions, category + ".txt")};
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

bool SelectionFiles::areUsual() const
{
    return !platform::exists(own) || readSelection(own) == readSelection(preset);
}

bool SelectionFiles::isDamaged() const
{
    // Without a preset an empty file loses nothing.
    const bool isEmptyAnyway = platform::readBytes(own) == QByteArray() && read().empty();
    return platform::exists(own) && !readSelection(own) && !isEmptyAnyway;
}

common::CategorySet countedCategories(const common::CategorySet& categories, const common::RegistreCursa& race)
{
    if (race.senseSub21 != 1)
        return categories;
    const common::CategorySet under21({"SUB21"});
    if (categories == under21)
        return {};
    return categories.codes().value(0) == u"SUB23" ? categories.with(under21) : categories;
}

CategorySelection categorySelection(const common::Race& race)
{
    const SelectionFiles files = SelectionFiles::ofRace(race);
    return platform::exists(files.own) ? files.read() : CategorySelection();
}

}
