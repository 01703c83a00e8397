#pragma once
#include "common/race/race.h"
#include "platform/machine/clock.h"
#include "racedata/timing/second_series.h"
#include "timetrial/places.h"
#include "timetrial/timed_event.h"

#include <unordered_map>

namespace timetrial {

using common::RaceTime;
using racedata::Starter;
using racedata::Starters;

/// One starter as he was when he was handed out; later changes of the trial do not touch him.
using Row = std::shared_ptr<const Starter>;

/// A time trial in work: its riders or teams in memory, and the run, point and race that are being timed. Every change
/// is stored before it is seen here. The stored places are always those of the result, whatever is being looked at.
class Trial {
public:
    /// All times of the trial are taken by this one clock.
    explicit Trial(std::shared_ptr<common::Race> race, std::optional<TimedEvent> track = {},
        const platform::Clock& clock = platform::computerClock());

    common::Race& race() const { return *race_; }
    const std::shared_ptr<common::Race>& sharedRace() const { return race_; }
    const platform::Clock& computerClock() const { return computerClock_; }

    // ---- What kind of trial it is

    const std::optional<TimedEvent>& track() const { return track_; }
    bool isOfTeams() const;
    /// Behind a team's time its riders are entered, who may have been dropped, unless they all carry its bib in a race
    /// of one day.
    bool entersTeamRiders() const;
    bool isDownhill() const;
    bool hasTwoRaces() const;
    bool hasIntermediatePoints() const { return !isOfTeams() && !isDownhill() && !track_; }
    /// Riders who start together; 0 where everybody starts alone.
    int groupSize() const;
    /// Of the race in work.
    double km() const;
    QString table() const;

    /// Downhill and track are timed to the thousandth, all others to the hundredth.
    bool keepsThousandths() const { return isDownhill() || track_; }
    RaceTime cut(RaceTime time) const { return keepsThousandths() ? time : time.cutTo(10); }
    /// "hh:mm:ss:cc" or "hh:mm:ss:mmm"; empty without a time.
    QString shown(std::optional<RaceTime> time) const;
    /// Hours that are not there would take the names their room.
    QString shownRun(const Starter& rider, int run) const;

    // ---- What is being timed

    racedata::TimingPoint at() const { return at_; }
    int serieActual() const { return at_.serie; }
    int puntControl() const { return at_.point; }
    /// 1 the long race and 2 the short one; 0 in a trial of one race.
    int cursaCRI() const { return cursaCRI_; }
    /// Whose arrivals are numbered apart: 1 and 2 where categories ride in both, else the event, which has no number.
    std::vector<std::optional<int>> races() const;
    void chooseSerie(int serie);
    void choosePoint(int point) { at_.point = point; }
    /// It holds for every race on this computer.
    void chooseRace(int number);
    bool ridesRaceInWork(const Starter& starter) const { return rides(starter, cursaCRI_); }

    /// "entradaALGE.dat" for "entradaALGE" in the race's folder, and "entradaALGE2.dat" in the second run.
    QString fileOfSerie(const QString& stem) const;
    /// Of the race clock.
    QString clockFile() const;

    // ---- The starters

    const Starters& starters() const { return *starters_; }
    Row row(size_t index) const { return {starters_, &starters()[index]}; }
    /// Those whom a question is about, with their bibs.
    QStringList named(const std::function<bool(const Starter&)>& isMeant) const;
    std::vector<Row> startList() const;
    /// The same as they leave.
    std::vector<Row> startsInTurn() const;
    /// Nobody when the bib is not in the start list.
    Row starting(int dorsal) const;
    /// All in the start list who carry it; where both races of a trial have the bib, those of the race in work.
    std::vector<Starter*> carrying(Starters& starters, int dorsal) const;
    /// A rider picked from the start list, and those who share his bib in his race; nobody when he has left the list.
    std::vector<Starter*> ridingWith(Starters& starters, const Starter& picked) const;
    /// The same as `carrying` for every bib, with another race in the place of that in work.
    std::unordered_map<int, std::vector<Starter*>> byDorsal(Starters& starters, int cursaCRI) const;
    std::unordered_map<int, std::vector<Starter*>> byDorsal(Starters& starters) const
    {
        return byDorsal(starters, cursaCRI_);
    }

    /// Each is of one race: where its categories ride in several, there is one for each.
    const setup::CategorySelection& categorySets() const { return sets_; }
    /// Those that are classified apart, each with its own winner; where categories ride in several, only `numCursa` or
    /// the one in work. One without categories is everybody, as in a team time trial: a club has one team there,
    /// whatever races its riders are in.
    std::vector<racedata::EventRace> racesToRank(std::optional<int> numCursa = {}) const;
    /// One of these races behind the other. `by` is completed with what holds for every ranking of this trial.
    std::vector<Place> ranking(RankedBy by, std::optional<int> numCursa = {}) const;
    racedata::TotalRule totalRule() const { return totalRule(starters()); }

    /// One command: `work` changes a copy of the starters, which is ranked and stored in the same transaction. Where
    /// `reset` is given, the starters are read again after it. Gives what the operator must know, mostly nothing.
    using Work = std::function<void(Starters&, platform::Transaction&)>;
    QString change(const Work& work, const std::function<void(platform::Transaction&)>& reset = {});
    /// The same where the work has something to tell too.
    QString change(const std::function<QString(Starters&)>& work);

    /// Since it was opened.
    bool wasChanged() const { return wasChanged_; }

    /// A command that is only statements.
    void reset(const std::function<void(platform::Transaction&)>& statements);
    /// When the race says that something has changed. What this trial stored itself is not read again.
    void refresh();

private:
    void read();
    std::shared_ptr<const Starters> readStarters(const platform::Database& database) const;
    racedata::TotalRule totalRule(const Starters& starters) const;
    /// Ranks by the times of a run, into which bonuses and penalties do not go; the totals of a downhill have them.
    bool addsBonuses() const;
    void place(Starters& starters) const;
    static bool rides(const Starter& starter, int cursaCRI) { return cursaCRI == 0 || starter.numCursa == cursaCRI; }
    template <class Carrier>
    static void addCarrier(std::vector<Carrier*>& carriers, Carrier& starter, int cursaCRI);

    std::shared_ptr<common::Race> race_;
    std::optional<TimedEvent> track_;
    const platform::Clock& computerClock_;
    racedata::TimingPoint at_;
    int cursaCRI_ = 0;
    racedata::SecondSeries secondSeries_;
    bool countsBonuses_ = false;
    setup::CategorySelection sets_;
    std::shared_ptr<const Starters> starters_;
    int foreignVersion_ = 0;
    bool isTelling_ = false;
    bool wasChanged_ = false;
};

/// What several steps of a command have to tell the operator; any of them may be empty.
QString oneRemark(QStringList remarks);

/// "12 - Joan Mas Puig", as questions name riders.
QString namedWithBib(const Starter& starter);

}
