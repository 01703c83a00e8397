#include "common/values/refusals.h"

#include <utility>

namespace common {

QStringList Refusals::told(const std::function<QString(int dorsal)>& adviceOn) const
{
    constexpr size_t mostTold = 4;
    const size_t namedFrom = all_.size() > mostTold ? mostTold - 1 : all_.size();
    QStringList told;
    QString advice;
    const auto addAdvice = [&](const QString& next) {
        if (!advice.isEmpty() && !told.isEmpty() && !told.back().endsWith(u'.'))
            told.back() += u'.';
        told << std::exchange(advice, next);
    };
    for (size_t i = 0; i < all_.size(); ++i) {
        if (i == namedFrom) {
            addAdvice({});
            told << bibsFrom(i);
            i = all_.size() - 1;
        }
        const QString own = adviceOn ? adviceOn(all_[i].dorsal) : QString();
        if (own != advice)
            addAdvice(own);
        told << all_[i].text();
    }
    addAdvice({});
    told.removeAll({});
    return told;
}

/// But for the last one, which is told in full. Their times may stand nowhere else.
QString Refusals::bibsFrom(size_t first) const
{
    constexpr qsizetype mostNamed = 30;
    QStringList bibs;
    for (size_t i = first; i + 1 < all_.size(); ++i) {
        const Refusal& each = all_[i];
        const QString bib = QString::number(each.dorsal);
        if (each.dorsal != 0)
            bibs << (each.keyed.isEmpty() ? bib : bib + " (" + each.keyed.join(" · ") + ")");
    }
    return ("… " + bibs.last(std::min(bibs.size(), mostNamed)).join(", ")).trimmed();
}

}
