#include "sprints/bibs_behind.h"

#include <utility>

namespace sprints {

BibsBehind::BibsBehind(QStringList waiting, QStringList places, std::optional<size_t> leftOut)
    : typed_(std::move(waiting))
    , placesBefore_(std::move(places))
    , leftOut_(leftOut)
{
}

void BibsBehind::type(const QString& figures, const QStringList& places, std::optional<size_t> leftOut)
{
    if (typed_.isEmpty()) {
        typed_ = givenWay(places);
        placesBefore_ = places;
        leftOut_ = leftOut;
    }
    if (!std::exchange(isBegun_, true))
        typed_.append(QString());
    typed_.last() += figures;
}

bool BibsBehind::end()
{
    return std::exchange(isBegun_, false);
}

void BibsBehind::endSprint()
{
    if (!typed_.isEmpty() && typed_.last() != storingEnter)
        typed_.append(storingEnter);
}

void BibsBehind::dropBegun()
{
    if (end())
        typed_.removeLast();
}

QStringList BibsBehind::forNext(const QStringList& places) const
{
    QStringList next = givenWay(places) + typed_.mid(repeated(places).size());
    if (!next.isEmpty() && next.front() == storingEnter)
        next.removeFirst();
    return next;
}

QStringList BibsBehind::repeated(const QStringList& places) const
{
    const bool standsAlone = typed_.size() == 1 || typed_.value(1) == storingEnter;
    if (standsAlone && places.contains(typed_.front()) && !placesBefore_.contains(typed_.front()))
        return typed_.first(1);
    const qsizetype moved = placesBefore_.isEmpty() ? 0 : places.size() - 1 - places.lastIndexOf(placesBefore_.last());
    const bool haveMoved
        = moved > 0 && moved < places.size() && moved <= typed_.size() && places.last(moved) == typed_.first(moved);
    return haveMoved ? typed_.first(moved) : QStringList();
}

QStringList BibsBehind::givenWay(const QStringList& places) const
{
    const auto hasStayed
        = [&](const QString& bib) { return bib.isEmpty() || places.count(bib) >= placesBefore_.count(bib); };
    if (!leftOut_ || hasStayed(placesBefore_.value(qsizetype(*leftOut_))))
        return {};
    QStringList bibs = placesBefore_.mid(qsizetype(*leftOut_));
    bibs.removeIf(hasStayed);
    return bibs;
}

}
