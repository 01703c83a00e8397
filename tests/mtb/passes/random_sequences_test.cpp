#include "mtb/classification/lap_pace.h"
#include "mtb/classification/typed_again.h"
#include "mtb/lap_fixture.h"
#include "mtb/passes/corrections.h"

#include <map>
#include <random>
#include <ranges>
#include <set>

namespace mtb {

/// Any order of passes and corrections, held against a plain list of the passes that there should be.
class RandomSequences : public TimedLapEvent {
protected:
    static constexpr int riders = 6;
    static constexpr int laps = 3;
    static constexpr int shortestLap = 120; ///< in seconds
    using Entry = std::pair<int, QString>; ///< bib and time

    static int seconds(const DadesPas& pass) { return int(pass.time()->thousandths() / 1000); }
    int upTo(int highest) { return std::uniform_int_distribution(1, std::max(highest, 1))(random_); }

    void clearLaps()
    {
        race_->changePasses([](LapBook& book) {
            book.rewrite({{1, {}}, {2, {}}, {3, {}}});
            book.setLapInWork(1);
        });
        expected_.clear();
        seconds_ = 0;
    }

    void step()
    {
        const int lap = upTo(race_->voltaActual());
        const Place place{lap, upTo(int(race_->book().lap(lap).size()))};
        const DadesPas* pass = race_->book().at(place);
        switch (pass ? upTo(14) : 14) {
        case 1:
            return insert(place, {upTo(riders)});
        case 2:
            return insert(place, {upTo(riders), upTo(riders), upTo(riders + 1)});
        case 3:
            if (pass->Dorsal > 0)
                expected_.erase(expected_.find({pass->Dorsal, pass->Temps}));
            return esborraEntrada(*race_, place);
        case 4:
            return upTo(2) == 1 ? pujaLloc(*race_, place) : baixaLloc(*race_, place);
        case 5:
            return moveToPreviousLap(*race_, place);
        case 6:
            return moveEarlierToPreviousLap(*race_, place);
        case 7:
            return moveToNextLap(*race_, place);
        default:
            const Sighting sighting{upTo(riders + 1), common::RaceTime::ofSeconds(seconds_ += upTo(200))};
            registration_->enter(sighting, upTo(4) == 1 ? no : yes);
            expected_.insert({sighting.dorsal, sighting.read->text()});
        }
    }

    void insert(Place place, const std::vector<int>& dorsals)
    {
        Place next = insertPack(*race_, place, dorsals).value();
        for (const int dorsal : dorsals) {
            if (!race_->book().at(next)->time())
                setTime(*race_, next, common::RaceTime::ofSeconds(seconds_));
            expected_.insert({dorsal, race_->book().at(next)->Temps});
            ++next.number;
        }
    }

    void expectEveryPassOnce()
    {
        std::multiset<Entry> found;
        for (int lap = 1; lap <= laps; ++lap) {
            int place = 0;
            QHash<int, int> counted;
            for (const DadesPas& pass : race_->timed().files.read(lap)) {
                ASSERT_EQ(pass.Posicio, ++place);
                const int earlier = counted.value(pass.Dorsal);
                if (pass.kind() == DadesPas::Kind::rider)
                    ASSERT_EQ(earlier, 0) << "lap " << lap << ", place " << place;
                if (pass.kind() == DadesPas::Kind::repeated && earlier > 0)
                    ASSERT_EQ(pass.Nom, QString("ENTRADO lugar %1").arg(earlier));
                if (pass.counts())
                    counted[pass.Dorsal] = place;
                if (pass.Dorsal > 0)
                    found.insert({pass.Dorsal, pass.Temps});
            }
        }
        ASSERT_EQ(found, expected_);
    }

    /// In seconds, how long each rider of the list was on his way to it since he was last seen. Lists that hold nobody
    /// are left out. Or how long to his further passes there, unless he came again sooner than the shortest lap.
    std::map<int, std::vector<int>> waysToLists(bool areFurther = false) const
    {
        std::map<int, int> last;
        std::map<int, std::vector<int>> ways;
        for (int lap = 1; lap <= race_->voltaActual(); ++lap)
            for (const DadesPas& pass : race_->book().lap(lap))
                if (pass.Dorsal > 0 && pass.Dorsal <= riders) {
                    const int taken = seconds(pass) - std::exchange(last[pass.Dorsal], seconds(pass));
                    if (pass.Nom.startsWith("ENTRADO") == areFurther && (!areFurther || taken >= shortestLap))
                        ways[lap].push_back(taken);
                }
        return ways;
    }

    static int fastOf(std::vector<int> taken)
    {
        std::ranges::sort(taken);
        return taken.empty() ? 0 : taken[taken.size() / 4];
    }

    /// A quarter of all laps are faster, not counting the first one once half as many others are known. Behind an empty
    /// list nobody knows how many laps it were. Where most riders pass again in a list, these are laps too, unless they
    /// are much shorter than the first.
    int fastLap() const
    {
        std::vector<int> first, all, further;
        int before = 0;
        for (const auto& [lap, taken] : waysToLists())
            if (std::exchange(before, lap) == lap - 1)
                (first.empty() ? first : all)
                    .insert(first.empty() ? first.end() : all.end(), taken.begin(), taken.end());
        for (const auto& [lap, taken] : waysToLists(true))
            std::ranges::copy_if(
                taken, std::back_inserter(further), [&](int way) { return 3 * way >= 2 * fastOf(first); });
        if (2 * all.size() < first.size() && 2 * further.size() > first.size())
            all.insert(all.end(), further.begin(), further.end());
        if (2 * all.size() < first.size())
            all.insert(all.end(), first.begin(), first.end());
        return fastOf(all);
    }

    /// Up to that list: empty ones are laps as well if the fastest rider can have ridden them.
    int unrecordedLaps(int until) const
    {
        int unrecorded = 0;
        int before = 0;
        for (const auto& [lap, taken] : waysToLists())
            if (const int lists = lap - std::exchange(before, lap);
                lap <= until && std::ranges::min(taken) >= lists * fastLap() / 1.5)
                unrecorded += lists - 1;
        return unrecorded;
    }

    /// The first counted pass of the bib behind that lap.
    const DadesPas* nextPass(int lap, int dorsal) const
    {
        while (++lap <= race_->voltaActual())
            for (const DadesPas& pass : race_->book().lap(lap))
                if (pass.Dorsal == dorsal && !pass.Nom.startsWith("ENTRADO"))
                    return &pass;
        return nullptr;
    }

    /// His own or that of all; the first one may differ, and says nothing where it is the only one.
    int fastLapOf(const std::vector<int>& taken) const
    {
        return taken.size() > 1 ? std::min(fastLap(), *std::min_element(taken.begin() + 1, taken.end())) : 0;
    }

    /// In a list behind which another one is still to be opened a second pass is none of a lap, unless most riders have
    /// one.
    bool isRefused(int lap) const
    {
        std::map<int, int> first;
        std::set<int> again;
        for (const DadesPas& pass : race_->book().lap(lap))
            if (pass.Dorsal > 0 && pass.Dorsal <= riders) {
                if (!pass.Nom.startsWith("ENTRADO"))
                    first.emplace(pass.Dorsal, seconds(pass));
            }
        for (const DadesPas& pass : race_->book().lap(lap))
            if (first.contains(pass.Dorsal) && seconds(pass) - first[pass.Dorsal] >= shortestLap)
                again.insert(pass.Dorsal);
        return lap == race_->voltaActual() && lap < laps && 2 * again.size() <= first.size();
    }

    /// When each came, with its list; whoever stands in a later list was there before. If his times fall on the way, he
    /// came when his passes were entered, or with the next pass of the list where nobody knows.
    std::vector<std::tuple<int, int, const DadesPas*>> passesInOrder() const
    {
        std::map<int, std::vector<int>> times;
        for (int lap = 1; lap <= race_->voltaActual(); ++lap)
            for (const DadesPas& pass : race_->book().lap(lap))
                times[pass.Dorsal].push_back(pass.Dorsal > 0 ? seconds(pass) : 0);
        std::vector<std::tuple<int, int, const DadesPas*>> passes;
        std::map<int, int> next;
        int behind = std::numeric_limits<int>::max();
        for (int lap = race_->voltaActual(); lap >= 1; --lap)
            for (const DadesPas& pass : race_->book().lap(lap) | std::views::reverse)
                if (pass.Dorsal > 0) {
                    const auto entered = ownTimeOf(pass);
                    const int came = std::ranges::is_sorted(times[pass.Dorsal]) ? seconds(pass)
                        : entered                                               ? int(entered->thousandths() / 1000)
                                                                                : behind;
                    int& time = next.try_emplace(pass.Dorsal, came).first->second;
                    behind = time = std::min(time, came);
                    if (pass.Dorsal <= riders)
                        passes.emplace_back(time, lap, &pass);
                }
        std::ranges::reverse(passes);
        std::ranges::stable_sort(passes, {}, [](const auto& each) { return std::get<0>(each); });
        return passes;
    }

    /// Most laps first, then the earliest last pass. In the last lap, and once somebody has all laps, only those stand
    /// who have passed behind the winner, or within a few seconds of him. Who heads the last list without all laps has
    /// won if one of his seems a third longer than another. Who passes twice in a list before anybody has ridden all
    /// laps that were seen has ridden another one, if it and the next take two thirds of a fast lap at least, and it
    /// four fifths of his fastest. Who is there again within half a lap was typed for another.
    std::vector<int> plainCount() const
    {
        const double shortLap = fastLap() / 1.5;
        struct Ridden {
            int count = 0;
            int lastList = 0;
            DadesPas last;
            std::vector<int> taken = {};
            RiddenLaps passes = {};
            bool isOver = false;
            bool isHome = false; ///< behind somebody who has surely won, and not put into an earlier list
        };
        const LapPace pace(race_->soFar());
        const TypedAgain typedAgain(race_->soFar(), race_->shortestLap());
        std::map<int, Ridden> byBib;
        std::optional<int> won; // when the winner came
        std::optional<int> decided; // in which list somebody has surely won
        const auto isLevelWithWinner
            = [&](const Ridden& ridden) { return won && std::abs(seconds(ridden.last) - *won) < 5; };
        int head = 0; // of the last list
        for (const auto& [time, lap, passed] : passesInOrder()) {
            const DadesPas& pass = *passed;
            Ridden& ridden = byBib[pass.Dorsal];
            const int taken = seconds(pass) - (ridden.count > 0 ? seconds(ridden.last) : 0);
            const DadesPas* next = nextPass(lap, pass.Dorsal);
            const bool ridesOn = !isRefused(lap) && ridden.count > 0 && !ridden.isOver && taken >= shortestLap
                && taken >= shortLap && 5 * taken >= 4 * fastLapOf(ridden.taken)
                && (!next || seconds(*next) - seconds(pass) >= shortLap);
            const bool isRepeated = pass.Nom.startsWith("ENTRADO") || ridden.lastList == lap;
            if (ridden.count >= laps || ridden.isHome || (isRepeated && !ridesOn)
                || typedAgain.has(pass.Dorsal, seenAt(pass), ridden.passes))
                continue;
            ridden.passes.push_back({&pass, seenAt(pass), lap, lap, 0, false});
            ridden.last = pass;
            ridden.lastList = lap;
            ridden.taken.push_back(taken);
            ++ridden.count;
            if (head == 0 && lap == laps)
                head = pass.Dorsal;
            const bool hasAll = ridden.count + unrecordedLaps(lap) >= laps;
            if (hasAll && !won)
                won = seconds(pass);
            ridden.isOver = won && (hasAll || !isLevelWithWinner(ridden));
            if (hasAll && !decided && pace.hasSurelyFinished(pass, laps))
                decided = lap;
            ridden.isHome = ridden.isOver && decided && lap >= *decided;
        }
        const bool isLastList = race_->voltaActual() == laps;
        const auto [shortest, longest] = std::ranges::minmax(head > 0 ? byBib[head].taken : std::vector(1, 0));
        const bool hasHeadWon = head > 0 && (byBib[head].count == 1 || 3 * longest >= 4 * shortest);
        const auto stands = [&](const Ridden& ridden) {
            return ridden.isOver || isLevelWithWinner(ridden)
                || (isLastList ? hasHeadWon && ridden.lastList == laps : !won);
        };
        std::vector<std::tuple<int, QString, int, int, int>> rows;
        for (int dorsal = 1; dorsal <= riders; ++dorsal)
            if (const Ridden& ridden = byBib[dorsal]; ridden.count > 0 && stands(ridden))
                rows.emplace_back(-ridden.count, ridden.last.Temps, ridden.lastList, ridden.last.Posicio, dorsal);
        std::ranges::sort(rows);
        std::vector<int> order;
        for (const auto& row : rows)
            order.push_back(std::get<4>(row));
        return order;
    }

    std::mt19937 random_;
    std::multiset<Entry> expected_;
    int seconds_ = 0;
};

/// LAP_SEQUENCES asks for more of them than every run has time for.
TEST_F(RandomSequences, NoPassVanishesOrDoublesAndTheClassificationIsThePlainCount)
{
    start(riders, oneGroup(laps));
    clock_.pass(std::chrono::hours(20)); // nobody is awaited any more
    const int sequences = std::max(300, qEnvironmentVariableIntValue("LAP_SEQUENCES"));
    for (int seed = 1; seed <= sequences; ++seed) {
        SCOPED_TRACE(seed);
        random_.seed(unsigned(seed));
        clearLaps();
        for (int steps = upTo(40); steps > 0; --steps)
            step();
        ASSERT_EQ(classification_->faClasificacio(), QStringList());
        ASSERT_NO_FATAL_FAILURE(expectEveryPassOnce());
        const auto places
            = event_->database().read("SELECT dorsal FROM master WHERE clasificacio>0 ORDER BY clasificacio,dorsal", {},
                [](const platform::Row& row) { return row.number(0); });
        ASSERT_EQ(places, plainCount());
    }
}

}
