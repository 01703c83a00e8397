#pragma once
#include <QStringList>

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
    void add(int dorsal, const QString& reason, int part = 0);
    /// The same for a rider who may not be entered at all, until his registration or his status is another one.
    void addBarred(int dorsal, const QString& reason);
    /// A rider was entered, though his result and that of `other` do not go together.
    struct Contradiction {
        int dorsal;
        int other;
        bool isLater; ///< his time; else that of `other`
    };
    void addContradiction(const Contradiction& contradiction, const QString& reason);
    /// It was taken, and the official may have meant something else, such as the `sum` of all that he has keyed.
    void addTaken(const QString& reason, int sum);
    /// Nothing when it is not said.
    std::optional<int> sumOf(const QString& reason) const;
    /// What holds of the same rider now.
    void restate(const Contradiction& now, const QString& reason);
    void takeBack(const Contradiction& contradiction) { settle(contradiction.dorsal, ofBoth); }
    /// It is one of this rider now.
    void handOn(const Contradiction& contradiction, int dorsal);
    std::vector<Contradiction> contradictions() const;
    /// What was keyed with the last refusal, and is nobody's either. Gives what is said of both.
    QString addKeyed(const QString& text);
    /// What was keyed for a rider who was not entered.
    QStringList keyedFor(int dorsal) const;
    /// What else follows from the last refusal. Gives all that is said of it.
    QString addConsequence(const QString& sentence);
    /// The rider has been entered after all. Whether his result goes together with that of others is not said by that.
    void settle(int dorsal);
    /// Only this part of his result has been put right.
    void settle(int dorsal, int part);
    /// It has become untrue.
    void takeBack(const QString& reason);
    /// He may be entered now, but has not been yet.
    void restate(const QString& reason, const QString& now);
    bool has(int dorsal, int part = 0) const;
    void clear() { all_.clear(); }
    /// Nobody has been entered since: a time that comes next is his.
    bool lastAwaitsTime() const { return lastAwaitsTime_ && !all_.empty(); }

    /// The oldest first: the later ones mostly follow from it.
    QStringList reasons() const;
    /// As many of them as a window has room for; of those between the first ones and the last only the bibs, and what
    /// was keyed for them. Advice on what to do stands behind the bib that it is about, and once for all that follow
    /// one another with the same.
    QStringList told(const std::function<QString(int dorsal)>& adviceOn = {}) const;
    std::vector<int> dorsals() const;
    /// Why each bib was barred.
    std::map<int, QString> barred() const;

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
        QString text() const;
    };
    QString bibsFrom(size_t first) const;

    std::vector<Refusal> all_;
    bool lastAwaitsTime_ = false;
};

}
