#include "common/values/names.h"

#include <QRegularExpression>

#include <algorithm>

namespace common {

QString nameKey(const QString& name)
{
    // Most texts have no accents, and need none of Unicode's tables.
    const auto isPlain = [](QChar character) { return character.unicode() < 0x80 && character != u'\''; };
    if (std::all_of(name.begin(), name.end(), isPlain)) {
        QString key = name;
        for (QChar& letter : key)
            if (letter >= u'A' && letter <= u'Z')
                letter.unicode() += u'a' - u'A';
        return key;
    }
    // For Unicode these are no letters with an accent.
    constexpr QStringView barred = u"łđħŧı", plain = u"ldhti";
    QString key;
    key.reserve(name.size() + 2);
    for (const QChar letter : name) {
        const QChar small = letter.toLower();
        if (small.unicode() < 0x80)
            key += small == u'\'' ? QChar(u'´') : small;
        else if (small == u'ñ')
            key += u"n~"; // behind every other "n..."
        else if (small == u'´' || small == u'’' || small == u'‘')
            key += u'´';
        else if (small == u'ª' && key.endsWith(u'm') && (key.size() == 1 || key[key.size() - 2].isSpace()))
            key += u"aria";
        else if (const qsizetype place = barred.indexOf(small); place >= 0)
            key += plain[place];
        else if (small != u'·') {
            const QString apart = small.decomposition();
            key += apart.isEmpty() ? small : apart[0];
        }
    }
    return key;
}

QString searchKey(const QString& name)
{
    return nameKey(name).remove(u'~').replace("l.", "l").replace("l-", "l");
}

QString titleKey(const QString& title)
{
    static const QRegularExpression signs("[^a-z0-9]");
    return nameKey(title).remove(signs);
}

Beginning beginningOf(const QString& key)
{
    constexpr int inNumber = 8;
    constexpr char16_t beyond = 0xFF;
    quint64 numbers[2] = {};
    for (int place = 0; place < std::min<qsizetype>(key.size(), 2 * inNumber); ++place) {
        const char16_t letter = std::min(key[place].unicode(), beyond);
        numbers[place / inNumber] |= quint64(letter) << 8 * (inNumber - 1 - place % inNumber);
        // Letters of other alphabets look alike here, so what follows them says nothing.
        if (letter == beyond)
            break;
    }
    return {numbers[0], numbers[1]};
}

}
