#include "common/print_titles.h"

#include "common/stored_names.h"
#include "common/texts.h"
#include "platform/failure.h"
#include "platform/files.h"
#include "platform/paths.h"

#include <algorithm>

namespace common {

PrintTitles PrintTitles::read(const QString& folder)
{
    const QString path = platform::joined(folder, files::printTitles);
    const auto items = platform::readItems(path);
    if (!items)
        throw platform::Failure(
            text::noEsTrobaElFitxer + u' ' + folder + u' ' + text::impressioGeneralCursaTxtConteTitols);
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
