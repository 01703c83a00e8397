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

}
