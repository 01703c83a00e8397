#include "racedata/conditions.h"

namespace racedata {

Condition Condition::categories(const common::CategorySet& categories)
{
    if (categories.isEmpty())
        return {};
    Condition condition{"categoria IN (" + QStringList(categories.codes().size(), "?").join(u',') + u')', {}};
    for (const QString& code : categories.codes())
        condition.values.push_back(code);
    return condition;
}

Condition Condition::equal(const QString& column, const platform::Value& value)
{
    return {column + "=?", {value}};
}

Condition Condition::and_(const QString& more, const platform::Values& moreValues) const
{
    Condition both{text.isEmpty() ? more : text + " AND (" + more + u')', values};
    both.values.insert(both.values.end(), moreValues.begin(), moreValues.end());
    return both;
}

QString Condition::where() const
{
    return text.isEmpty() ? QString() : " WHERE " + text;
}

}
