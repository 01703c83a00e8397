#pragma once
#include "road/arrivals/arrival_book.h"
#include "road/keys/keyed_finish.h"

namespace road {

/// What was keyed since the last finish that was certain, read by what is known of the riders in the book. Each further
/// key may change what those before it mean.
class KeysInWork {
public:
    explicit KeysInWork(const ArrivalBook& book);

    bool empty() const { return keys_.empty(); }
    size_t size() const { return keys_.size(); }
    const Key& operator[](size_t place) const { return keys_[place]; }
    const Key& last() const { return keys_.back(); }

    /// Once `key` has followed. Each bib on which it depends is checked once.
    Reading readOn(const Key& key, const std::function<std::optional<Objection>(const Key& bib)>& objectionTo);
    /// The official turns to something else.
    Reading readToTheEnd() const;
    /// As if Enter had not been forgotten.
    Keys apart(const Key& key) const { return road::apart(key, form()); }

    /// It has a meaning of its own already.
    void add(const Key& key) { keys_.push_back(key); }
    void takeBackLast() { keys_.pop_back(); }
    /// Whatever was keyed before.
    void startWith(const Key& key) { keys_ = {key}; }
    /// Those in front of this one are done with.
    void startAt(size_t place);
    /// What comes next is read without them.
    void forget();

private:
    /// What hardly anybody loses is the next bib if somebody carries it, unless it is keyed once more.
    FinishForm::Laps likelihoodOf(int laps, int dorsal) const;
    FinishForm form() const;

    const ArrivalBook& book_;
    Keys keys_;
    Keys before_; ///< all others: whoever keys the same laps for a rider once more means them
};

}
