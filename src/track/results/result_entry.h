#pragma once
#include "track/results/asked_boxes.h"
#include "track/results/entry_remarks.h"

#include <set>

namespace track {

/// The boxes in which results are typed: a bib makes the next finisher, then his time, laps and points are asked as the
/// event's kind wants them. Each Enter is stored at once.
///
/// Officials type without looking up, and skip a box or pass one too many. So what they type says itself what it is: up
/// to four figures are a number, a bib or laps or points, whatever is longer is a time. What each means in each box:
///
///            nothing                 number                      time
///     bib    nothing                 the next finisher           nobody's: refused, what follows it is passed; his
///                                                                whose bib was typed last, if none was asked for
///     time   no time                 the next finisher's bib     his time
///     others 0                       his laps or points          nobody's: refused
///
/// The boxes that follow a refused bib are passed, too, and store nothing: his laps or points must not be taken for the
/// next bib. Whoever does not see that a time, laps or points were refused has gone on to the box behind, and so does
/// what he types.
///
/// A 0 is no bib. Where no times tell the riders apart, there is a number too many or too few before it, and the next
/// bib is still to come.
///
/// Many type the bibs in a row. Where no time is asked for behind the bib, a number of laps that hardly anybody loses
/// is the next one.
class ResultEntry {
public:
    explicit ResultEntry(ResultBook& book)
        : book_(book)
        , asked_(book)
    {
    }

    /// With the event in work, asking for all that its kind has. What was refused there before still is.
    void begin();

    /// The box that is waited for, with what it offers.
    ResultPart box() const { return next_.box; }
    QString proposal() const;
    /// What a number there means, where its caption does not tell.
    QString hint() const;
    /// Whom the boxes are about; nobody at the bib box.
    const Entrant* rider() const;
    bool isInserting() const { return !behindNext_.empty(); }
    /// Where the next finisher is put among the others, from 1; nothing unless he is inserted.
    std::optional<int> placeOfNext() const;
    /// The finisher in front of whom he goes, or whose result is corrected; 0 when neither is awaited.
    int chosen() const;
    /// What was typed and not taken, or is in doubt, until it is put right or wiped away.
    QStringList refusals() const { return remarks_.told(book_.entrants(), book_.meeting().discipline()); }

    /// Where the last Enter was refused. Behind a bib the next box may be waited for already.
    std::optional<ResultPart> refusedBox() const { return refusedBox_; }

    bool asks(ResultPart part) const { return asked_.have(part); }
    void ask(ResultPart part, bool on);

    /// Enter in the box that is waited for. Times have so many figures behind the seconds, or none.
    void enter(const QString& typed, qsizetype fraction = 3);
    /// The same for a text that was typed while the boxes had no keys. Laps and points can't be told from a bib, and
    /// whoever does not see the box that awaits them types on with the next rider.
    void enterUnseen(const QString& typed);
    /// A whole time that the next figure has ended, in place of Enter. It begins what is asked for then, or is one too
    /// many.
    void endTime(const QString& time, qsizetype fraction);
    /// The rider with this id in the event is the next finisher, withdrawn or not, with the time of the one before.
    /// Where times decide his own is asked for.
    void enterAtOnce(int id);
    /// He has no result any more. What became of his laps is among the refusals.
    void remove(int id);
    /// The results that were taken away here, each until its rider has one again or they are wiped away.
    QStringList removed() const;
    /// The next finisher goes in front of this one.
    void insertBefore(int id);
    /// The next Enter changes this part of that rider's result.
    void correct(int id, ResultPart part);
    /// Whichever of the two is awaited is about this finisher now. What was typed to correct the other one, and lacks
    /// its Enter, may have been meant for either: nobody gets it, and it is told.
    void choose(int id, const QString& typed);

    /// Back to the bib box.
    void rest();
    /// The same, and the refusals are wiped away.
    void cancel();

private:
    /// What the next Enter is for.
    struct Next {
        ResultPart box = ResultPart::bib;
        int riderId = 0; ///< whose result is typed; nobody's behind a refused bib
        bool corrects = false; ///< this part of his result alone
        bool timeWasRefused = false; ///< and another one is awaited
    };

    /// Keys that can mean two things: a number of laps may be the bib of somebody who is awaited, and a time that was
    /// ended by a figure may have that figure too many. They are taken as typed, and told once what follows is out of
    /// step: an Enter finds the bib box empty, or a bib comes where a time or laps are due.
    struct Doubt {
        int dorsal;
        ResultPart part;
        QString reason;
        QString endOfTime = {}; ///< its last figure, until the text is typed that the next one begins
    };

    bool hasLostLapOfMost(const Entrant& rider) const;
    bool isAwaited(int dorsal) const;
    bool isBibInPlaceOfNumber(int number) const;
    bool isBibInPlaceOfLaps(int number) const;
    bool isBibInPlaceOfPoints(int number) const;
    bool looksLikeTime(const QString& typed) const;
    bool isTypedForHisTime(const Entrant& rider) const;
    bool isSurplus(const QString& typed, const QString& endOfTime) const;
    void goToBoxOf(QString& text, bool isTime);
    void settleDoubt(QString& typed);
    void beginNext(const QString& bib);
    void entraDorsal(const QString& typed);
    void takeArrival(int id);
    void changeNewcomer(int id, const std::function<void(Entrants&, Entrant&)>& work);
    void entraValor(const QString& typed, qsizetype fraction);
    void entraTemps(const QString& typed, qsizetype fraction);
    void entraNombre(const QString& typed);
    void refuse(int dorsal, ResultPart part, const QString& reason);
    void refuseBib(int dorsal, const QString& reason);
    void refuseTime(const QString& typed);
    void tellDoubt();
    void tellBibsAmongLaps();
    void goOn();
    void awaitBib();
    /// None but where he is inserted.
    std::optional<int> positionOfNext(Entrants& entrants) const;

    ResultBook& book_;
    AskedBoxes asked_;
    Next next_;
    int notAskedForTime_ = 0; ///< id of the one who was just entered by bib alone, though the event has times
    std::optional<ResultPart> refusedBox_;
    bool areBibsInRow_ = false; ///< the last one came where laps or points were due
    std::set<int> behindNext_; ///< ids of those whom the next finisher is put in front of
    int darrerDorsal_ = 0; ///< that was typed, taken or not
    std::optional<Doubt> doubt_;
    std::map<int, QString> removed_; ///< by the rider's id
    EntryRemarks remarks_;
};

}
