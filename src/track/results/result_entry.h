#pragma once
#include "road/refusals.h"
#include "track/results/result_book.h"

#include <map>
#include <set>

namespace track {

using racedata::ResultPart;

/// The boxes in which results are typed: a bib makes the next finisher, then his time, laps and points are asked as the
/// event's kind wants them. Each Enter is stored at once.
///
/// Officials type without looking up, and skip a box or pass one too many. So what they type says itself what it is: up
/// to four figures that don't begin with 0 are a bib, or laps or points where only these are awaited; others are a
/// time. A bib in place of a time begins the next rider, a time in place of anything else is nobody's. And the boxes
/// that follow a refused bib are still passed, and store nothing: his laps or points must not be taken for the next
/// bib.
class ResultEntry {
public:
    explicit ResultEntry(ResultBook& book)
        : book_(book)
    {
    }

    /// With the event in work, asking for all that its kind has. What was refused there before still is.
    void begin();

    /// The box that is waited for, with what it offers.
    ResultPart box() const { return box_; }
    QString proposal() const;
    /// Whom the boxes are about; nobody at the bib box.
    const Entrant* rider() const;
    bool isInserting() const { return position_.has_value(); }
    /// What was typed and not taken, until it is put right or wiped away.
    QStringList refusals() const { return unsettled_->refusals.reasons(); }

    /// How many figures times are typed with behind the seconds.
    void setFraction(qsizetype figures) { fraction_ = figures; }
    bool asks(ResultPart part) const;
    void ask(ResultPart part, bool on);

    /// Enter in the box that is waited for.
    void enter(const QString& typed);
    /// The rider in this row of the event is the next finisher, withdrawn or not, with the time of the one before.
    void enterAtOnce(int row);
    /// The next finisher takes this position, from 1.
    void insertAt(int position);
    /// The next Enter changes this part of that rider's result.
    void correct(int row, ResultPart part);

    /// Back to the bib box.
    void rest();
    /// The same, and the refusals are wiped away.
    void cancel();

private:
    /// What the official still has to put right in an event.
    struct Unsettled {
        road::Refusals refusals;
        std::set<int> withoutTime; ///< rows that lack the time they were asked for
    };

    void entraDorsal(const QString& typed);
    void entraTemps(const QString& typed);
    void entraNombre(const QString& typed);
    void beginNext(const QString& bib);
    /// He stands among the finishers, and his bib is typed again.
    bool isTypedForHisTime(const Entrant& finisher) const;
    void refuseBib(int dorsal, const QString& reason);
    void refuseTime(const QString& typed);
    void refuseValue(const QString& reason);
    bool asksForNumbers() const { return asks(ResultPart::laps) || asks(ResultPart::points); }
    void goOn();
    void awaitBib();

    ResultBook& book_;
    ResultPart box_ = ResultPart::bib;
    int row_ = 0; ///< 0 behind a refused bib
    bool corrects_ = false;
    bool valueWasRefused_ = false;
    std::optional<int> position_;
    std::set<ResultPart> skipped_;
    qsizetype fraction_ = 3;
    int darrerDorsal_ = 0; ///< that was typed, taken or not
    QString darrerTemps_;
    std::optional<QString> tempsDelVei_; ///< of somebody who is put among the others
    std::map<QString, Unsettled> ofEvents_;
    Unsettled* unsettled_ = nullptr; ///< in the event in work
};

}
