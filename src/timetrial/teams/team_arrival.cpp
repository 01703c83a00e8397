#include "timetrial/teams/team_arrival.h"

#include "common/stored_names.h"
#include "timetrial/teams/team_times.h"
#include "timetrial/texts.h"

#include <algorithm>

namespace timetrial {

using common::RaceTime;
using racedata::Starter;

TeamArrival::TeamArrival(std::shared_ptr<common::Race> race, QString club, RaceTime teamTime)
    : race_(std::move(race))
    , club_(std::move(club))
    , teamTime_(teamTime.cutTo(hundredths))
{
    carregaCorredors();
}

void TeamArrival::carregaCorredors()
{
    members_.clear();
    for (const Starter& rider : racedata::readStarters(race_->database(), tables::riders)) {
        if (!ridesFor(rider, club_))
            continue;
        Member& member = members_.emplace_back(Member{rider, {}, riddenHimself(rider)});
        if (const auto stored = rider.time({}))
            member.time = stored->cutTo(hundredths);
        else if (mode() != Mode::onlyForTheTeam)
            member.time = teamTime_;
    }
    std::stable_sort(members_.begin(), members_.end(), [](const Member& a, const Member& b) {
        return std::tie(a.rider.orden, a.rider.dorsal) < std::tie(b.rider.orden, b.rider.dorsal);
    });
}

std::vector<int> TeamArrival::storedOrder() const
{
    std::vector<int> order;
    for (const Member& member : members_)
        order.push_back(member.rider.orden > 0 ? member.rider.dorsal : 0);
    return order;
}

void TeamArrival::giveTeamTimeToAll()
{
    for (Member& member : members_) {
        member.time = teamTime_;
        member.own.reset();
    }
}

RaceTime TeamArrival::setTime(int id, RaceTime own)
{
    const auto longestDelay = delayCounted(race_->record());
    const RaceTime time = longestDelay ? std::min(own, teamTime_ + *longestDelay) : own;
    for (Member& member : members_)
        if (member.rider.id == id) {
            member.time = time;
            member.own = own;
        }
    return time;
}

bool TeamArrival::has(int dorsal) const
{
    return std::any_of(members_.begin(), members_.end(), [&](const Member& m) { return m.rider.dorsal == dorsal; });
}

QString TeamArrival::comprova(const std::vector<int>& order, size_t place) const
{
    const int dorsal = order[place];
    const auto carriers
        = std::count_if(members_.begin(), members_.end(), [&](const Member& m) { return m.rider.dorsal == dorsal; });
    if (dorsal == 0 || carriers == 0)
        return text::bibIsNotOfThisTeam;
    return std::count(order.begin(), order.end(), dorsal) > carriers ? QString(text::bibIsInTheOrderAlready)
                                                                     : QString();
}

std::vector<int> TeamArrival::movedUp(std::vector<int> order, size_t place) const
{
    const auto behind = std::find(order.begin() + std::ptrdiff_t(place) + 1, order.end(), order[place]);
    if (behind != order.end() && !comprova(order, place).isEmpty())
        *behind = 0;
    return order;
}

void TeamArrival::save(const std::vector<int>& order)
{
    std::vector<const Member*> waiting;
    for (const Member& member : members_)
        waiting.push_back(&member);
    std::vector<const Member*> arrived(members_.size());
    for (size_t place = 0; place < std::min(order.size(), arrived.size()); ++place) {
        const auto named = std::find_if(waiting.begin(), waiting.end(),
            [&](const Member* member) { return order[place] > 0 && member->rider.dorsal == order[place]; });
        if (named != waiting.end()) {
            arrived[place] = *named;
            waiting.erase(named);
        }
    }
    for (auto next = waiting.begin(); const Member*& member : arrived)
        if (!member)
            member = *next++;

    racedata::Starters before;
    racedata::Starters after;
    for (const Member* member : arrived) {
        before.push_back(member->rider);
        Starter& rider = after.emplace_back(member->rider);
        rider.orden = int(after.size());
        rider.retirat = racedata::Status::arrived;
        if (member->time)
            giveTime(rider, *member->time, member->own);
    }
    race_->store(common::Change::finishes, [&](platform::Transaction& transaction) {
        racedata::storeStarters(transaction, tables::riders, before, after);
    });
    carregaCorredors();
}

void TeamArrival::retiraCorredor(int dorsal)
{
    const auto withdraws = [&](const Member& member) { return member.rider.dorsal == dorsal; };
    race_->store(common::Change::finishes, [&](platform::Transaction& transaction) {
        for (const Member& member : members_)
            if (withdraws(member))
                transaction.run("UPDATE " + tables::riders
                        + " SET retirat=?,etapaRet=?,temps='',centesimes=0,tempsTotal='',centesimesTotals=0 WHERE id=?",
                    {racedata::letterOf(racedata::Status::withdrawn), race_->record().numEtapa, member.rider.id});
    });
    std::erase_if(members_, withdraws);
}

}
