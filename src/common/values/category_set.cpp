#include "common/values/category_set.h"

namespace common {

namespace {
constexpr int longestCode = 5;
}

CategorySet::CategorySet(QStringList codes)
    : codes_(std::move(codes))
{
    codes_.removeDuplicates();
}

CategorySet CategorySet::parse(const QString& text)
{
    const QStringList parts = text.split(u'\'');
    QStringList codes;
    for (qsizetype i = 1; i + 1 < parts.size(); i += 2)
        if (!parts[i].trimmed().isEmpty())
            codes.append(parts[i].trimmed());
    return CategorySet(codes);
}

CategorySet CategorySet::with(const CategorySet& others) const
{
    return CategorySet(codes_ + others.codes_);
}

QString CategorySet::text() const
{
    return isEmpty() ? QString() : u'\'' + codes_.join("','") + "')";
}

QString CategorySet::fileText() const
{
    return isEmpty() ? QString("()") : "('" + codes_.join("','") + "',)";
}

QString CategorySet::textWithin(int width) const
{
    CategorySet fitting = *this;
    while (fitting.text().size() > width)
        fitting.codes_.removeLast();
    return fitting.text();
}

bool CategorySet::mayBeCut(const QString& stored, int width)
{
    return stored.size() + longestCode + 3 > width;
}

}
