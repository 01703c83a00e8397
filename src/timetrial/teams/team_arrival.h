#pragma once
#include "common/race/race.h"
#include "racedata/timing/starter.h"
#include "racedata/timing/timed_results.h"

namespace timetrial {

/// The riders of one team at the finish of a team time trial: the order in which they came, and the times of those who
/// were dropped. Nothing but a withdrawal is stored here before `save`.
class TeamArrival {
public:
    struct Member {
        racedata::Starter rider;
        std::optional<common::RaceTime> time; ///< to the hundredth
        std::optional<common::RaceTime> own; ///< what he has ridden himself, as far as it is known
    };
    using Mode = racedata::TeamTime;

    TeamArrival(std::shared_ptr<common::Race> race, QString club, common::RaceTime teamTime);

    Mode mode() const { return racedata::teamTimeOf(race_->record()); }
    int longestDelay() const { return race_->record().retardMaximCRE; } ///< minutes
    /// Who has not withdrawn, by the stored order and by bib.
    const std::vector<Member>& members() const { return members_; }
    /// A bib for each place as far as it is stored, else 0.
    std::vector<int> storedOrder() const;

    void giveTeamTimeToAll();
    /// Gives the time that he gets, which is less than his own when that is beyond the longest delay.
    common::RaceTime setTime(int id, common::RaceTime own);

    /// What is wrong with the bib at this place of the order; empty when nothing is.
    QString comprova(const std::vector<int>& order, size_t place) const;
    /// The order once the bib at this place has left the one behind it where it stood.
    std::vector<int> movedUp(std::vector<int> order, size_t place) const;
    /// Places with a 0 go to the others as they are listed. Every bib must have passed `comprova`.
    void save(const std::vector<int>& order);

    bool has(int dorsal) const;
    void retiraCorredor(int dorsal);

private:
    void carregaCorredors();

    std::shared_ptr<common::Race> race_;
    QString club_;
    common::RaceTime teamTime_;
    std::vector<Member> members_;
};

}
