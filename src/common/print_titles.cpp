#include "common/print_titles.h"

#include "common/texts.h"
#include "platform/failure.h"
#include "platform/files.h"
#include "platform/paths.h"

namespace common {

PrintTitles PrintTitles::read(const QString& folder)
{
    const QString path = platform::joined(folder, "impresion General cursa.txt");
    const auto items = platform::readItems(path);
    if (!items)
        throw platform::Failure(text::listIncomplete.with(path));
    // Pairs of a number and a text. Their order counts, not the number; the text begins with
    // a sign for its print style.
    PrintTitles titles;
    for (int title = 1; title <= most && title * 2 - 1 < items->size(); ++title)
        titles.titles_[size_t(title)] = items->at(title * 2 - 1).mid(1);
    return titles;
}

QString PrintTitles::operator[](int number) const
{
    return number >= 1 && number <= most ? titles_[size_t(number)] : QString();
}

}
