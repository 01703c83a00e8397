#include "common/office/print_titles.h"

#include "common/office/first_start.h"
#include "common/stored_names.h"
#include "common/texts.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/codepage.h"

#include <algorithm>

namespace common {

namespace {

QString fileIn(const QString& folder)
{
    return platform::joined(folder, files::printTitles);
}

QStringList installedItems(const QString& folder)
{
    const QString language = platform::nameOf(platform::folderOf(fileIn(folder)));
    return platform::itemsOf(platform::fromWindows1252(installedTitles(language)));
}

}

QString PrintTitles::damagedFile(const QString& folder)
{
    const QString path = fileIn(folder);
    const auto items = platform::readItems(path);
    return items && (platform::isCutShort(path) || items->size() < installedItems(folder).size()) ? path : QString();
}

PrintTitles PrintTitles::read(const QString& folder)
{
    auto items = platform::readItems(fileIn(folder));
    if (!items)
        throw platform::Failure(
            text::noEsTrobaElFitxer + u' ' + folder + u' ' + text::impressioGeneralCursaTxtConteTitols);
    if (platform::isCutShort(fileIn(folder)) && !items->isEmpty())
        items->removeLast();
    *items += installedItems(folder).mid(items->size());
    // Pairs of a number and a text. Their order counts, not the number; the text begins with
    // a character for its size: a digit, or anything else for 0.
    PrintTitles titles;
    for (int title = 1; title <= most && title * 2 - 1 < items->size(); ++title) {
        const QString item = items->at(title * 2 - 1);
        titles.titles_[size_t(title)] = item.mid(1);
        titles.sizes_[size_t(title)] = item.isEmpty() ? 0 : std::max(item[0].digitValue(), 0);
    }
    return titles;
}

QString PrintTitles::operator[](Title title) const
{
    return titles_.at(size_t(title));
}

int PrintTitles::headingSize(Title title) const
{
    return sizes_.at(size_t(title));
}

}
