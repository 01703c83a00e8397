#pragma once
#include <QStringList>

#include <algorithm>
#include <functional>
#include <map>
#include <optional>
#include <vector>

namespace common {

/// What was keyed and not taken. Officials key without looking up, so it stays until it has been put
/// right or they have wiped it away.
class Refusals {
public:
    /// `dorsal` is 0 where no rider is meant. A second refusal of one rider replaces the first, unless it is about
    /// another `part` of his result.
    void add(int dorsal, const QString& reason, int part = 0)
    {
        const auto before = std::ranges::find(all_, reason, &Refusal::reason);
        const QStringList keyed = before == all_.end() ? QStringList() : before->keyed; // his time is still wanted
        takeBack(reason);
        settle(dorsal, part);
        all_.push_back({dorsal, part, reason, keyed});
        lastAwaitsTime_ = true;
    }
    /// The same for a rider who may not be entered at all, until his registration or his status is another one.
    void addBarred(int dorsal, const QString& reason)
    {
        add(dorsal, reason);
        all_.back().isBarred = true;
    }
    /// A rider was entered, though his result and that of `other` do not go together.
    struct Contradiction {
        int dorsal;
        int other;
        bool isLater; ///< his time; else that of `other`
    };
    void addContradiction(const Contradiction& contradiction, const QString& reason)
    {
        add(contradiction.dorsal, reason, ofBoth);
        all_.back().contradiction = contradiction;
        lastAwaitsTime_ = false;
    }
    /// It was taken, and the official may have meant something else, such as the `sum` of all that he has keyed.
    void addTaken(const QString& reason, int sum)
    {
        add(0, reason);
        all_.back().sum = sum;
        lastAwaitsTime_ = false;
    }
    /// Nothing when it is not said.
    std::optional<int> sumOf(const QString& reason) const
    {
        const auto said = std::ranges::find(all_, reason, &Refusal::reason);
        return said == all_.end() ? std::nullopt : std::optional(said->sum);
    }
    /// What holds of the same rider now.
    void restate(const Contradiction& now, const QString& reason)
    {
        for (Refusal& each : all_)
            if (each.contradiction && each.dorsal == now.dorsal) {
                each.contradiction = now;
                each.reason = reason;
            }
    }
    void takeBack(const Contradiction& contradiction) { settle(contradiction.dorsal, ofBoth); }
    /// It is one of this rider now.
    void handOn(const Contradiction& contradiction, int dorsal)
    {
        settle(dorsal, ofBoth);
        for (Refusal& each : all_)
            if (each.contradiction && each.dorsal == contradiction.dorsal)
                each.dorsal = each.contradiction->dorsal = dorsal;
    }
    std::vector<Contradiction> contradictions() const
    {
        std::vector<Contradiction> found;
        for (const Refusal& each : all_)
            if (each.contradiction)
                found.push_back(*each.contradiction);
        return found;
    }
    /// What was keyed with the last refusal, and is nobody's either. Gives what is said of both.
    QString addKeyed(const QString& text)
    {
        if (all_.empty())
            return text;
        if (!all_.back().keyed.contains(text))
            all_.back().keyed.append(text);
        return all_.back().text();
    }
    /// What was keyed for a rider who was not entered.
    QStringList keyedFor(int dorsal) const
    {
        const auto his = std::ranges::find(all_, dorsal, &Refusal::dorsal);
        return dorsal == 0 || his == all_.end() ? QStringList() : his->keyed;
    }
    /// What else follows from the last refusal. Gives all that is said of it.
    QString addConsequence(const QString& sentence)
    {
        all_.back().consequence = sentence;
        return all_.back().text();
    }
    /// The rider has been entered after all. Whether his result goes together with that of others is not said by that.
    void settle(int dorsal)
    {
        lastAwaitsTime_ = false;
        std::erase_if(
            all_, [&](const Refusal& each) { return dorsal > 0 && each.dorsal == dorsal && !each.contradiction; });
    }
    /// Only this part of his result has been put right.
    void settle(int dorsal, int part)
    {
        std::erase_if(
            all_, [&](const Refusal& each) { return dorsal > 0 && each.dorsal == dorsal && each.part == part; });
    }
    /// It has become untrue.
    void takeBack(const QString& reason)
    {
        std::erase_if(all_, [&](const Refusal& each) { return each.reason == reason; });
    }
    /// He may be entered now, but has not been yet.
    void restate(const QString& reason, const QString& now)
    {
        for (Refusal& each : all_)
            if (each.reason == reason)
                each.reason = now;
    }
    bool has(int dorsal, int part = 0) const
    {
        return std::ranges::any_of(
            all_, [&](const Refusal& each) { return each.dorsal == dorsal && each.part == part; });
    }
    void clear() { all_.clear(); }
    /// Nobody has been entered since: a time that comes next is his.
    bool lastAwaitsTime() const { return lastAwaitsTime_ && !all_.empty(); }

    /// The oldest first: the later ones mostly follow from it.
    QStringList reasons() const
    {
        QStringList reasons;
        for (const Refusal& each : all_)
            reasons.append(each.text());
        return reasons;
    }
    /// As many of them as a window has room for; of those between the first ones and the last only the bibs, and what
    /// was keyed for them. Advice on what to do stands behind the bib that it is about, and once for all that follow
    /// one another with the same.
    QStringList told(const std::function<QString(int dorsal)>& adviceOn = {}) const;
    std::vector<int> dorsals() const
    {
        std::vector<int> dorsals;
        for (const Refusal& each : all_)
            dorsals.push_back(each.dorsal);
        return dorsals;
    }
    /// Why each bib was barred.
    std::map<int, QString> barred() const
    {
        std::map<int, QString> reasons;
        for (const Refusal& each : all_)
            if (each.isBarred)
                reasons[each.dorsal] = each.reason;
        return reasons;
    }

private:
    static constexpr int ofBoth = -1; ///< the part of a result that belongs to a contradiction

    struct Refusal {
        int dorsal;
        int part;
        QString reason;
        QStringList keyed;
        QString consequence = {};
        bool isBarred = false;
        int sum = 0;
        std::optional<Contradiction> contradiction = {};

        /// "El dorsal 77 no està inscrit (2 · 031017). Si n'han vingut més amb ell, mireu-ne el temps."
        QString text() const
        {
            const QString sentence = reason.endsWith(u'.') ? reason.chopped(1) : reason;
            const QString refusal = keyed.isEmpty() ? reason : sentence + " (" + keyed.join(" · ") + ")";
            if (consequence.isEmpty())
                return refusal;
            return (keyed.isEmpty() ? sentence : refusal) + ". " + consequence;
        }
    };
    QString bibsFrom(size_t first) const;

    std::vector<Refusal> all_;
    bool lastAwaitsTime_ = false;
};

}
