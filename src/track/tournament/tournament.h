#pragma once
#include "track/tournament/draw.h"

namespace track {

/// The sprint, keirin or pursuit of one event, round by round, without a window.
///
/// Every result is in its round's file before it is shown. Closing a round stores the riders' marks, and then the state
/// that names the next round. A round is always built from the marks before it, so a tournament that breaks off at any
/// moment goes on with the round that was open.
class Tournament {
public:
    /// Takes it up where it was left. A pursuit that is new begins with its qualifying.
    Tournament(std::shared_ptr<common::Race> race, QString event);

    bool isKeirin() const { return draw_.isKeirin(); }
    bool isPursuit() const { return draw_.isPursuit(); }
    bool isQualifying() const { return draw_.isQualifying(state_); }
    bool isSpecial() const { return draw_.specialSeries(state_).has_value(); }

    enum class Stage {
        choosingFormat,
        composingHeats, ///< of a keirin's next round
        riding,
        choosingPhases, ///< of a pursuit whose round is closed
        over,
    };
    Stage stage() const;
    const EstatTorneig& state() const { return state_; }
    const Round& round() const { return round_; }
    /// In the order of the classification. Of a sprint only those who have a 200 m result.
    const Entrants& riders() const { return riders_; }
    /// Takes it up anew when its riders have other bibs since, or another computer has gone on with it; else false.
    /// Until then every command that would put back what is stored there is refused with a Failure.
    bool follow();
    bool hasRounds() const { return files_.hasRounds(); }

    // ---- How a sprint or pursuit goes on: by one of the formats, which count from 1

    bool offers(int format) const;
    /// Only the first choice after opening does, and only those of the same format.
    bool keepsRounds(int format) const;
    /// Begins anew.
    void chooseFormat(int format);
    /// In a sprint.
    void startSpecialSeries(int first, int riders);

    // ---- How a pursuit goes on from its qualifying

    /// It is closed, and no finals behind it have been ridden: every format goes on from its times.
    bool goesOnFromQualifying() const;
    /// The four fastest ride the finals, or those who have won the matches behind the qualifying. False when these have
    /// been ridden already, and go to others now.
    bool goToFinals();
    /// In finals whose first round is the qualifying.
    bool isBehindQualifying() const;

    // ---- How a keirin goes on: the official composes each round

    /// The next round; also anew, as long as nobody has finished in it. The first one can be composed anew always.
    bool canCompose() const;
    void muntaRondaKeirin(KeirinPhase phase, const Heats& heats);

    // ---- Back to the first round, with its results

    bool canRestart() const;
    /// A keirin loses its later rounds.
    void restart();

    /// The start sheet is handed out: a round for everybody stands from now on, and late entries take its free places.
    void keepStartSheet();

    // ---- Results of the round

    void changeMatch(size_t row, const std::function<void(Match&)>& change);
    /// 0 empties the place. A Failure for a bib that is not of this heat, or has a place in it.
    void enterFinisher(size_t line, int dorsal);

    /// A match, or the first line of a heat, that keeps the round from being closed.
    struct Undecided {
        size_t row;
        QString problem;
    };
    std::optional<Undecided> undecided() const;
    /// The first match of a pursuit's qualifying with riders who have no time, and the bibs of all of them. Closing it
    /// withdraws them. They may not have started, or somebody has passed over their boxes.
    std::optional<Undecided> withoutTime() const;
    /// The number that the match has on the panel.
    int numberOfMatch(size_t row) const { return isPursuit() ? int(row + 1) : int(round_.matches.size() - row); }
    /// Also a keirin's final that was closed already: it may have to be put right.
    bool canClose() const { return stage() == Stage::riding || keirinIsOver_; }
    /// Marks and ranks the riders, and opens what follows. After a keirin's final they appear in the results. A
    /// Failure while anything is undecided. False when the next round has been ridden already, and goes to others now:
    /// this one stays open until its results are put right or the later rounds are dropped.
    bool closeRound();
    void dropLaterRounds();
    /// It has been closed, and has other results since. They count when it is closed again.
    bool isCorrected() const;

private:
    bool hasLaterRounds() const;
    bool endsKeirin() const { return isKeirin() && state_.faseKeirin == KeirinPhase::final; }
    std::map<int, int> marksOfRound(const Entrants& riders) const;
    struct Opened {
        EstatTorneig state;
        Round round;
    };
    EstatTorneig storedState() const;
    Opened takenUp(EstatTorneig state) const;
    void show(Opened opened);
    void open(const EstatTorneig& state);
    bool isChangedElsewhere() const { return files_.contents(round_.plan.code) != stored_; }
    void refuseWhenChangedElsewhere() const;
    void noteStored() { stored_ = files_.contents(round_.plan.code); }
    void begin(const EstatTorneig& state);
    void storeResults(Round round);
    void storeMarks();
    void storeQualifyingTimes();

    std::shared_ptr<common::Race> race_;
    QString event_;
    TournamentFiles files_;
    Draw draw_;
    EstatTorneig state_;
    Round round_;
    QByteArray stored_; ///< the files as this tournament last read or stored them
    Entrants riders_;
    bool conservaSeries_ = true; ///< until the official has chosen here how it goes on
    bool keirinIsOver_ = false; ///< its files only say that the final is reached
};

}
