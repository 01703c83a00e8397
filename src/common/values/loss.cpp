#include "common/values/loss.h"

#include "common/texts.h"

#include <QSet>

namespace common {

QStringList Loss::beyond(const Loss& agreed) const
{
    const QSet<QString> known(agreed.going.begin(), agreed.going.end());
    QStringList more = going;
    more.removeIf([&](const QString& each) { return known.contains(each); });
    return more;
}

void Loss::demandNoMoreThan(const Loss& agreed) const
{
    if (const QStringList more = beyond(agreed); !more.isEmpty())
        throw MoreWouldGo(more);
}

MoreWouldGo::MoreWouldGo(const QStringList& more)
    : Failure(text::moreWouldGo + u'\n' + firstOf(more).join(u'\n'))
{
}

QStringList firstOf(const QStringList& many)
{
    constexpr qsizetype mostNamed = 8;
    QStringList lines = many.first(std::min(many.size(), mostNamed));
    if (many.size() > mostNamed)
        lines.append(text::andMore.with(int(many.size() - mostNamed)));
    return lines;
}

}
