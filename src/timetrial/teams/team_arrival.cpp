#include "timetrial/teams/team_arrival.h"

#include "common/stored_names.h"
#include "racedata/conditions.h"
#include "racedata/entries/same_club.h"
#include "racedata/ranking/resets.h"
#include "timetrial/texts.h"

#include <algorithm>

namespace timetrial {

using common::RaceTime;
using racedata::Starter;
using racedata::TeamTime;
using racedata::teamTimeOf;

namespace {
constexpr int hundredths = 10;

bool ridesFor(const Starter& rider, const QString& club)
{
    return racedata::sameClub(rider.club, club) && rider.retirat != racedata::Status::withdrawn;
}

RaceTime longestDelayOf(const common::RegistreCursa& record)
{
    return RaceTime::ofSeconds(60LL * record.retardMaximCRE);
}

RaceTime startOf(const Starter& starter)
{
    return starter.start(0).value_or(RaceTime());
}

/// The riders may have been left without the fraction of a time.
bool isStoredAs(RaceTime stored, RaceTime time)
{
    return stored == time.cutTo(hundredths) || stored == time.cutTo(1000);
}

/// What counts for a rider who was dropped: no less than his team has, and no more than the longest delay.
RaceTime counted(RaceTime own, RaceTime team, std::optional<RaceTime> longestDelay)
{
    const RaceTime time = std::max(own, team);
    return longestDelay ? std::min(time, team + *longestDelay) : time;
}

/// In the mode that has one.
std::optional<RaceTime> delayCounted(const common::RegistreCursa& record)
{
    return teamTimeOf(record) == TeamTime::withLongestDelay ? std::optional(longestDelayOf(record)) : std::nullopt;
}

/// What a rider who was dropped has ridden himself. He keeps it as his arrival while another time counts for him.
/// While his team has no time he keeps when he came in: its start may be put right before it has one again. Nothing for
/// those who came in with their team.
std::optional<RaceTime> ownTimeOf(
    const Starter& rider, std::optional<RaceTime> team, std::optional<RaceTime> longestDelay)
{
    const auto stored = rider.time({});
    if (const auto arrival = rider.arrival({})) {
        const RaceTime own = *arrival - startOf(rider);
        if (!stored || (team && isStoredAs(*stored, counted(own, team->cutTo(hundredths), longestDelay))))
            return own;
    }
    return stored && team && isStoredAs(*stored, *team) ? std::nullopt : stored;
}

/// His own is kept where another one counts for him.
void give(Starter& rider, RaceTime time, std::optional<RaceTime> own)
{
    rider.setTime({}, time);
    rider.setTotal(time);
    rider.setArrival({}, own && own != time ? std::optional(startOf(rider) + *own) : std::nullopt);
}

/// From when that counts: the team's start, or midnight for who has no time.
RaceTime beginOfOwnTime(const Starter& rider, const Starter& team)
{
    return rider.time({}) ? startOf(team) : RaceTime();
}
}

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
        Member& member = members_.emplace_back(Member{rider, {}, {}});
        if (const auto arrival = rider.arrival({}))
            member.own = *arrival - startOf(rider);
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
    const RaceTime time
        = mode() == Mode::withLongestDelay ? std::min(own, teamTime_ + longestDelayOf(race_->record())) : own;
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
            give(rider, *member->time, member->own);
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

QStringList giveTeamTime(
    platform::Transaction& transaction, const common::RegistreCursa& record, const Starter& former, const Starter& team)
{
    const auto formerTime = former.time({});
    const RaceTime teamTime = team.time({})->cutTo(hundredths);
    const auto longestDelay = delayCounted(record);
    QStringList changed;
    const racedata::Starters before = racedata::readStarters(transaction, tables::riders);
    racedata::Starters riders = before;
    for (Starter& rider : riders) {
        const auto stored = rider.time({});
        const auto ownTime = ownTimeOf(rider, formerTime, longestDelay);
        if (!ridesFor(rider, team.club) || (stored && !formerTime))
            continue;
        rider.retirat = racedata::Status::arrived;
        if (teamTimeOf(record) == TeamTime::onlyForTheTeam)
            continue;
        RaceTime time = teamTime;
        std::optional<RaceTime> own;
        if (ownTime) {
            own = *ownTime + beginOfOwnTime(rider, former) - startOf(team);
            // An official may have put him beyond the longest delay. While his team has no time, or one past his,
            // nothing tells.
            const bool isToldByHisTime = stored && *ownTime >= *formerTime;
            const bool isCapped = longestDelay
                && (isToldByHisTime ? *stored <= *formerTime + *longestDelay : *longestDelay > RaceTime());
            time = counted(*own, teamTime, isCapped ? longestDelay : std::nullopt);
            if (time != stored)
                changed.append(QString::number(rider.dorsal));
        }
        give(rider, time, own);
    }
    racedata::storeStarters(transaction, tables::riders, before, riders);
    return changed;
}

void countOwnTimesAgain(platform::Transaction& transaction, const common::RegistreCursa& former,
    const common::RegistreCursa& record, const racedata::Starters& teams)
{
    if (teamTimeOf(record) == TeamTime::onlyForTheTeam)
        return;
    const racedata::Starters before = racedata::readStarters(transaction, tables::riders);
    racedata::Starters riders = before;
    for (Starter& rider : riders)
        for (const Starter& team : teams) {
            const auto teamTime = team.time({});
            if (!teamTime || !ridesFor(rider, team.club))
                continue;
            const auto own = ownTimeOf(rider, teamTime, delayCounted(former));
            if (own && *own > *teamTime)
                give(rider, counted(*own, teamTime->cutTo(hundredths), delayCounted(record)), own);
        }
    racedata::storeStarters(transaction, tables::riders, before, riders);
}

void takeTeamTime(
    platform::Transaction& transaction, const common::RegistreCursa& record, const Starter& former, const Starter& team)
{
    const racedata::Starters before = racedata::readStarters(transaction, tables::riders);
    racedata::Starters riders = before;
    for (Starter& rider : riders)
        if (ridesFor(rider, former.club)) {
            const auto own = ownTimeOf(rider, former.time({}), delayCounted(record));
            rider.setArrival(
                {}, own ? std::optional(startOf(rider) + beginOfOwnTime(rider, former) + *own) : std::nullopt);
        }
    racedata::storeStarters(transaction, tables::riders, before, riders);
    racedata::esborraTemps(transaction, tables::riders, former.club);
    if (!team.arrival({}) || team.arrival({}) != former.arrival({}))
        return;
    const racedata::Starters cleared = racedata::readStarters(transaction, tables::riders);
    racedata::Starters inOrder = cleared;
    for (size_t i = 0; i < inOrder.size(); ++i)
        inOrder[i].orden = before[i].orden;
    racedata::storeStarters(transaction, tables::riders, cleared, inOrder);
}

}
