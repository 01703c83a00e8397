#include "common/names.h"

namespace common {

QString nameKey(const QString& name)
{
    QString key;
    key.reserve(name.size() + 2);
    for (const QChar letter : name) {
        const QChar small = letter.toLower();
        if (small.unicode() < 0x80)
            key += small == u'\'' ? QChar(u'´') : small;
        else if (small == u'ñ')
            key += u"n~"; // behind every other "n..."
        else if (small == u'´')
            key += small;
        else if (small != u'·') {
            const QString apart = small.decomposition();
            key += apart.isEmpty() ? small : apart[0];
        }
    }
    return key;
}

}
