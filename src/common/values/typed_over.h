#pragma once
#include "common/texts.h"

#include <QStringList>

namespace common {

/// What was typed where another computer has stored something else meanwhile. That stays, until somebody who knows of
/// it types his own once more.
class TypedOver {
public:
    void add(const QString& typed, const QString& stored)
    {
        typed_.append(u'«' + typed + u'»');
        stored_.append(u'«' + stored + u'»');
    }
    bool isEmpty() const { return typed_.isEmpty(); }
    QString words() const { return text::typedOverElsewhere.with(stored_.join(", "), typed_.join(", ")); }

private:
    QStringList typed_;
    QStringList stored_;
};

/// What was changed here takes the place of what is stored. All else stays as another computer may have stored it.
template <class Value>
void takeChange(const Value& entered, const Value& before, Value& stored)
{
    if (entered != before)
        stored = entered;
}

/// For a text of many lines: those that somebody else has added to what both began with, and that are not here yet.
inline QStringList linesAdded(const QString& there, const QString& here, const QString& before)
{
    const QStringList known = here.split(u'\n') + before.split(u'\n');
    QStringList added = there.split(u'\n');
    added.removeIf([&](const QString& line) { return known.contains(line); });
    return added;
}

}
