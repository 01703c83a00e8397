#include "common/values/ordering.h"

#include <QStringList>

namespace common {

Ordering Ordering::parse(const QString& text)
{
    Ordering result;
    for (QString part : text.section(u';', 0, 0).split(u',')) {
        part = part.remove(u'[').replace(u']', u' ').simplified();
        const bool descending = part.endsWith(" DESC", Qt::CaseInsensitive);
        const QString column = part.section(u' ', 0, 0);
        if (!column.isEmpty())
            result.keys.push_back({column, descending});
    }
    return result;
}

}
