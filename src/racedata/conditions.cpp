#include "racedata/conditions.h"

#include "common/values/names.h"
#include "common/values/times.h"
#include "platform/text/codepage.h"
#include "platform/text/numbers.h"
#include "racedata/clubs/same_club.h"

#include <QHash>

namespace racedata {

namespace {

/// The letters that a name can have in place of this one: "è", "E" and "È" for "e".
QString sameLetters(QChar letter)
{
    static const QHash<QString, QString> latin = [] {
        constexpr char16_t behindLatin = 0x250;
        QHash<QString, QString> letters;
        for (char16_t code = 'A'; code < behindLatin; ++code)
            if (const QChar each = code; each.isLetter())
                letters[common::nameKey(each)] += each;
        return letters;
    }();
    return latin.value(common::nameKey(letter)) + letter.toLower() + letter.toUpper();
}

/// The text as GLOB finds it: as it stands, with or without capitals and accents.
QString literal(const QString& text)
{
    QString pattern;
    for (const QChar character : platform::withoutApostrophes(text)) {
        if (character.isLetter())
            pattern += u'[' + sameLetters(character) + u']';
        else if (character == u'´')
            pattern += "[´’‘]";
        else if (QStringView(u"*?[").contains(character))
            pattern += QString("[%1]").arg(character);
        else
            pattern += character;
    }
    return pattern;
}

Condition sameName(const QString& column, const QString& name)
{
    // "l·l" is also written "ll".
    const QString stored = QString("substr(ltrim(%1),1,%2)").arg(column).arg(clubWidth);
    return {"replace(replace(replace(" + stored + ",'·',''),'.',''),' ','') GLOB ? AND " + column + "<>''",
        {literal(clubName(name).remove(u'·').remove(u'.').remove(u' '))}};
}

}

Condition Condition::categories(const common::CategorySet& categories)
{
    if (categories.isEmpty())
        return {};
    Condition condition{"categoria IN (" + platform::placeholders(categories.codes().size()) + u')', {}};
    for (const QString& code : categories.codes())
        condition.values.push_back(code);
    return condition;
}

Condition Condition::equal(const QString& column, const QString& text)
{
    const QString sought = platform::withoutApostrophes(text).trimmed();
    return {column + "=? AND " + column + "<>''", {sought}};
}

Condition Condition::club(const QString& name)
{
    return sameName("club", name);
}

Condition Condition::sponsor(const QString& name)
{
    return sameName("publicitat", name);
}

Condition Condition::contains(const QString& column, const QString& text)
{
    return {column + " GLOB ?", {u'*' + literal(text) + u'*'}};
}

Condition Condition::beginsWith(const QString& column, const QStringList& texts)
{
    Condition condition;
    QStringList either;
    for (const QString& text : texts) {
        either.append(column + " GLOB ?");
        condition.values.push_back(literal(text) + u'*');
    }
    condition.text = either.join(" OR ");
    return condition;
}

Condition Condition::riders(const QList<int>& ids)
{
    return {"id IN (" + platform::textsOf(ids).join(u',') + u')', {}};
}

Condition Condition::hasTime(const QString& column)
{
    return {column + " NOT IN ('',?)", {QString::fromUtf16(common::noTime)}};
}

Condition Condition::operator&&(const Condition& other) const
{
    if (text.isEmpty() || other.text.isEmpty())
        return text.isEmpty() ? other : *this;
    return {u'(' + text + ") AND (" + other.text + u')', other.valuesBehind(values)};
}

Condition Condition::operator||(const Condition& other) const
{
    if (text.isEmpty() || other.text.isEmpty())
        return {};
    return {u'(' + text + ") OR (" + other.text + u')', other.valuesBehind(values)};
}

Condition Condition::operator!() const
{
    return text.isEmpty() ? nobody() : Condition{"NOT (" + text + u')', values};
}

QString Condition::where() const
{
    return text.isEmpty() ? QString() : " WHERE " + text;
}

platform::Values Condition::valuesBehind(platform::Values own) const
{
    own.insert(own.end(), values.begin(), values.end());
    return own;
}

int countRows(const platform::Database& database, const QString& table, const Condition& rows)
{
    return database.number("SELECT count(*) FROM " + platform::quotedName(table) + rows.where(), rows.values);
}

int posaCamp(platform::Transaction& transaction, const QString& table, const QString& column,
    const platform::Value& value, const Condition& riders)
{
    return transaction.run(
        "UPDATE " + platform::quotedName(table) + " SET " + platform::quotedName(column) + "=?" + riders.where(),
        riders.valuesBehind({value}));
}

int esborra(platform::Transaction& transaction, const QString& table, const Condition& riders)
{
    return transaction.run("DELETE FROM " + platform::quotedName(table) + riders.where(), riders.values);
}

}
