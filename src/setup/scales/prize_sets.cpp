#include "setup/scales/prize_sets.h"

#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "setup/scales/prize_list.h"
#include "setup/texts.h"

#include <algorithm>

namespace setup {

namespace {

using platform::joined;

constexpr auto scales = "*.prm";

/// Nothing is lost when it breaks off: what the other folder lacks goes last.
void replacePrizes(const QString& from, const QString& to)
{
    const QStringList files = platform::fileNames(from, scales);
    for (const QString& file : files)
        platform::copyFile(joined(from, file), joined(to, file));
    platform::copyFile(joined(from, files::prizeList), joined(to, files::prizeList));
    for (const QString& file : platform::fileNames(to, scales))
        if (!files.contains(file, Qt::CaseInsensitive))
            platform::removeFile(joined(to, file));
}

}

QStringList prizeSets(const common::Installation& installation)
{
    return platform::folderNames(installation.folders().premis);
}

QString prizeSetFolder(const common::Installation& installation, const QString& name)
{
    if (const QString fault = platform::faultOfFileName(name.trimmed()); !fault.isEmpty())
        throw platform::Failure(fault);
    return joined(installation.folders().premis, name.trimmed());
}

bool hasPrizeSet(const common::Installation& installation, const QString& name)
{
    return platform::isFolder(prizeSetFolder(installation, name));
}

void createPrizeSet(const common::Installation& installation, const QString& name, common::RaceCategory category)
{
    const QString folder = prizeSetFolder(installation, name);
    platform::makeFolder(folder);
    for (const QString& file : platform::fileNames(folder, scales))
        platform::removeFile(joined(folder, file));
    platform::writeLines(joined(folder, "categoria.txt"), {installation.word(category)});
    PrizeList::usual(category).write(folder);
}

void storePrizeSet(const common::Race& race, const QString& name)
{
    const QString folder = prizeSetFolder(race.installation(), name);
    refreshPrizeList(race);
    platform::makeFolder(folder);
    replacePrizes(race.folder(), folder);
}

void restorePrizeSet(const common::Race& race, const QString& name)
{
    const QString folder = prizeSetFolder(race.installation(), name);
    if (!PrizeList::read(folder))
        throw platform::Failure(text::prizeSetEmpty.with(name));
    replacePrizes(folder, race.folder());
    PrizeList list = *PrizeList::read(race.folder());
    list.adaptTo(race.record());
    list.write(race.folder());
}

void renamePrizeSet(const common::Installation& installation, const QString& from, const QString& to)
{
    platform::move(prizeSetFolder(installation, from), prizeSetFolder(installation, to));
}

void removePrizeSet(const common::Installation& installation, const QString& name)
{
    platform::removeFolder(prizeSetFolder(installation, name));
}

}
