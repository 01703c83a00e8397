#include "setup/race/damaged_files.h"

#include "common/office/print_titles.h"
#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "printing/print_language.h"
#include "racedata/ranking/passes.h"
#include "setup/categories/category_selection.h"
#include "setup/race/time_limit.h"
#include "setup/texts.h"
#include "setup/ties/tie_breaks.h"

namespace setup {

namespace {

QStringList damagedPasses(const common::Race& race)
{
    QStringList lines;
    for (const racedata::PassColumns& columns : racedata::passColumns)
        for (const racedata::RacePass& pass : racedata::passesOf(race.record(), columns.kind))
            if (const QString path = race.file(pass.fileName());
                platform::exists(path) && !racedata::PassOrder::read(path))
                lines.append(text::passFileDamaged.with(pass.fileName()));
    return lines;
}

}

QStringList damagedFiles(const common::Race& race)
{
    const SelectionFiles selection = SelectionFiles::ofRace(race);
    QStringList lines;
    for (const QString& path : {damagedTimeLimit(race), selection.isDamaged() ? selection.own : QString(),
             common::PrintTitles::damagedFile(printing::directoriIdioma(race))})
        if (!path.isEmpty())
            lines.append(text::defaultsForDamagedFile.with(platform::nameOf(path)));
    return lines + damagedPasses(race);
}

QStringList damagedSelections(const QString& seriesFolder)
{
    QStringList lines;
    for (const QString& name : {files::categorySelection, files::groupSelection})
        if (const QString path = platform::joined(seriesFolder, name);
            !platform::readBytes(path).value_or(QByteArray()).isEmpty() && !readSelection(path))
            lines.append(text::damagedSeriesSelection.with(name));
    return lines;
}

QStringList damagedTieBreaks(const common::Race& race)
{
    const QString path = tieBreakFile(race.folder());
    if (const auto rules = TieBreaks::read(path); rules && rules->isWhole())
        return {};
    return {text::defaultsForDamagedFile.with(platform::nameOf(path))};
}

}
