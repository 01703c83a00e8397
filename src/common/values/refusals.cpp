#include "common/values/refusals.h"

#include <algorithm>
#include <utility>

namespace common {

QString Refusals::Refusal::text() const
{
    const QString sentence = reason.endsWith(u'.') ? reason.chopped(1) : reason;
    const QString refusal = keyed.isEmpty() ? reason : sentence + " (" + keyed.join(" · ") + ")";
    if (consequence.isEmpty())
        return refusal;
    return (keyed.isEmpty() ? sentence : refusal) + ". " + consequence;
}

void Refusals::add(int dorsal, const QString& reason, int part)
{
    const auto before = std::ranges::find(all_, reason, &Refusal::reason);
    const QStringList keyed = before == all_.end() ? QStringList() : before->keyed; // his time is still wanted
    takeBack(reason);
    settle(dorsal, part);
    all_.push_back({dorsal, part, reason, keyed});
    lastAwaitsTime_ = true;
}

void Refusals::addBarred(int dorsal, const QString& reason)
{
    add(dorsal, reason);
    all_.back().isBarred = true;
}

void Refusals::addContradiction(const Contradiction& contradiction, const QString& reason)
{
    add(contradiction.dorsal, reason, ofBoth);
    all_.back().contradiction = contradiction;
    lastAwaitsTime_ = false;
}

void Refusals::addTaken(const QString& reason, int sum)
{
    add(0, reason);
    all_.back().sum = sum;
    lastAwaitsTime_ = false;
}

std::optional<int> Refusals::sumOf(const QString& reason) const
{
    const auto said = std::ranges::find(all_, reason, &Refusal::reason);
    return said == all_.end() ? std::nullopt : std::optional(said->sum);
}

void Refusals::restate(const Contradiction& now, const QString& reason)
{
    for (Refusal& each : all_)
        if (each.contradiction && each.dorsal == now.dorsal) {
            each.contradiction = now;
            each.reason = reason;
        }
}

void Refusals::handOn(const Contradiction& contradiction, int dorsal)
{
    settle(dorsal, ofBoth);
    for (Refusal& each : all_)
        if (each.contradiction && each.dorsal == contradiction.dorsal)
            each.dorsal = each.contradiction->dorsal = dorsal;
}

std::vector<Refusals::Contradiction> Refusals::contradictions() const
{
    std::vector<Contradiction> found;
    for (const Refusal& each : all_)
        if (each.contradiction)
            found.push_back(*each.contradiction);
    return found;
}

QString Refusals::addKeyed(const QString& text)
{
    if (all_.empty())
        return text;
    if (!all_.back().keyed.contains(text))
        all_.back().keyed.append(text);
    return all_.back().text();
}

QStringList Refusals::keyedFor(int dorsal) const
{
    const auto his = std::ranges::find(all_, dorsal, &Refusal::dorsal);
    return dorsal == 0 || his == all_.end() ? QStringList() : his->keyed;
}

QString Refusals::addConsequence(const QString& sentence)
{
    all_.back().consequence = sentence;
    return all_.back().text();
}

void Refusals::settle(int dorsal)
{
    lastAwaitsTime_ = false;
    std::erase_if(
        all_, [&](const Refusal& each) { return dorsal > 0 && each.dorsal == dorsal && !each.contradiction; });
}

void Refusals::settle(int dorsal, int part)
{
    std::erase_if(all_, [&](const Refusal& each) { return dorsal > 0 && each.dorsal == dorsal && each.part == part; });
}

void Refusals::takeBack(const QString& reason)
{
    std::erase_if(all_, [&](const Refusal& each) { return each.reason == reason; });
}

void Refusals::restate(const QString& reason, const QString& now)
{
    for (Refusal& each : all_)
        if (each.reason == reason)
            each.reason = now;
}

bool Refusals::has(int dorsal, int part) const
{
    return std::ranges::any_of(all_, [&](const Refusal& each) { return each.dorsal == dorsal && each.part == part; });
}

QStringList Refusals::reasons() const
{
    QStringList reasons;
    for (const Refusal& each : all_)
        reasons.append(each.text());
    return reasons;
}

std::vector<int> Refusals::dorsals() const
{
    std::vector<int> dorsals;
    for (const Refusal& each : all_)
        dorsals.push_back(each.dorsal);
    return dorsals;
}

std::map<int, QString> Refusals::barred() const
{
    std::map<int, QString> reasons;
    for (const Refusal& each : all_)
        if (each.isBarred)
            reasons[each.dorsal] = each.reason;
    return reasons;
}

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
