#pragma once
#include "common/race/race_clock.h"
#include "mtb/race/leader.h"
#include "mtb/race/options_in_force.h"
#include "mtb/race/shortest_lap.h"

namespace mtb {

/// The race that is being timed, without a window: its passes, riders, clock and options. Passes come in through a
/// PassRegistration, are put right by `corrections.h`, and are ranked by a Classification; whoever shows any of it
/// listens to the signals.
class LapRace : public QObject {
    Q_OBJECT

public:
    /// Opens that race of the event, or with 0 the one that is under way, and gives its riders their laps and starts.
    LapRace(common::Race& race, int number, const platform::Clock& clock = platform::computerClock());

    common::Race& race() const { return race_; }
    const TimedRace& timed() const { return loaded_->timed; }
    const Field& field() const { return loaded_->field; }
    const LapBook& book() const { return loaded_->book; }
    const Leader& leader() const { return leader_; }
    /// For the operator, when the set-up is damaged and a preset stands in for it.
    const QString& complaint() const { return complaint_; }

    /// Another race of the event; the one that is left keeps its laps and its running clock.
    void carregaCursa(int number);
    /// After all files of the event have been replaced.
    void reopen();
    /// Stores what laps and distances `typed` has otherwise than `shown`; what another computer has stored meanwhile
    /// stays. A Failure says what was typed over it.
    void gravasortida(const racedata::LapSetup& typed, const racedata::LapSetup& shown);
    /// Reads again what another window or computer has changed in the riders, the settings, the lap files or the
    /// options by which riders are ranked.
    void catchUp();
    /// Before a bib or a chip is called unknown: whoever was registered elsewhere a moment ago is not. What else
    /// follows from it waits for `catchUp`.
    void meetNewRiders();
    /// Of these only the lap files. True when another computer has put them right.
    bool readPassesAgain();
    /// The race has told of a change that is not this object's.
    bool isOutdated() const { return ridersOutdated_; }

    const LapOptions& options() const { return options_.now(); }
    RaceSoFar soFar() const { return {field().riders(), book(), timed(), options()}; }
    /// As the passes are now.
    ShortestLap shortestLap() const { return ShortestLap(soFar()); }
    /// They are in force even when a Failure says that they could not be stored.
    void setOptions(const LapOptions& chosen);
    /// What `setOptions` could not.
    void storeOptions();

    // The clock
    const common::RaceClock& clock() const { return loaded_->clock; }
    /// It reads `added` at `hour`, or now.
    void startClock(std::optional<common::RaceTime> hour = {}, common::RaceTime added = {});
    void desactivarRavod();
    /// The hours at which the clock read zero before it was stopped or started anew, the latest one first: by that one
    /// the passes are marked, and each has its time by one of them. Empty when nobody has noted them.
    std::vector<common::RaceTime> formerStarts() const;
    /// How long the leader has been on his lap at that time of the race.
    common::RaceTime lapTimeAt(common::RaceTime raceTime) const;

    // The laps
    int voltaActual() const { return book().voltaActual(); }
    /// The same; with a single entry, in which that lap never changes, those that the leader has ridden.
    int lapOfRace() const { return options().singleEntry ? std::max(leader_.laps, 1) : voltaActual(); }
    /// The lap in work, unless the operator looks at an earlier one.
    int voltaVista() const { return earlierLap_ ? std::min(*earlierLap_, voltaActual()) : voltaActual(); }
    bool showsEarlierLap() const { return voltaVista() < voltaActual(); }
    void viewLap(int lap);
    bool hasNextLap() const { return !options().singleEntry && voltaActual() < timed().laps; }
    void openNextLap();
    void deleteLapInWork();

    /// The one way to change passes: `change` gets the book, and the views are told.
    void changePasses(const std::function<void(LapBook&)>& change);
    /// Between the two the views wait: passes that come together are shown once, behind the last.
    void beginBurst() { isBurst_ = true; }
    void endBurst();
    /// The one way to change what riders are: all that `change` stores, or nothing. The passes take their new names,
    /// and the other stages of a stage race get it too. Gives what the operator should look at there.
    QStringList changeRiders(const std::function<void(platform::Transaction&)>& change);
    /// Rows of `field()` with other results, all in one transaction. With the same ones too, the first time: the finish
    /// entry learns from it that a console is open.
    void storeResults(std::vector<Rider> riders);

Q_SIGNALS:
    /// Another race of the event is in work.
    void raceChosen();
    /// Set-up, options or clock.
    void settingsChanged();
    /// Also the lap in work, or the lap that is viewed.
    void passesChanged();
    void ridersChanged();

private:
    struct Loaded {
        TimedRace timed;
        Field field;
        LapBook book;
        common::RaceClock clock;
    };
    TimedRace prepare(int number);
    /// The race that was chosen last lends the event its type, and the order of the riders. Only then: the other races
    /// may be timed meanwhile, each on a console of its own.
    void lendType(const TimedRace& chosen);
    void readRidersAgain();
    bool hasNewRiders() const;
    void namePassesAgain();
    void store(common::Changes what, const std::function<void(platform::Transaction&)>& work);
    void tellPasses();

    common::Race& race_;
    const platform::Clock& computerClock_;
    std::optional<Loaded> loaded_;
    OptionsInForce options_;
    Leader leader_;
    std::optional<int> earlierLap_;
    QString complaint_;
    bool isBurst_ = false;
    bool storing_ = false;
    bool ridersOutdated_ = false;
    int foreignVersion_ = 0;
};

}
