#include "racedata/arrivals/arrivals.h"
#include "support/office.h"

#include <gtest/gtest.h>

#include <random>
#include <set>

namespace racedata {

using common::RaceTime;

namespace {

constexpr auto withPrevious = Finish::Tie::withPrevious;

Finish at(const char* time, Finish::Tie tie = Finish::Tie::none)
{
    return {RaceTime::parse(QString(time)), 0, tie};
}

/// "3 5* 7*": the bibs in their order, "*" for those who share a number, "F" for those too late.
QString order(const Arrivals& arrivals)
{
    QStringList texts;
    const auto rows = arrivals.arrived();
    for (size_t i = 0; i < rows.size(); ++i) {
        const auto shares
            = [&](size_t other) { return other < rows.size() && rows[other]->arribada == rows[i]->arribada; };
        texts << QString::number(rows[i]->dorsal) + (shares(i - 1) || shares(i + 1) ? "*" : "")
                + letterOf(rows[i]->retirat);
    }
    return texts.join(u' ');
}

}

class ArrivalsTest : public test::Office {
protected:
    Arrivals read(common::Race& race) const
    {
        return Arrivals::read(race.database(), EventRace::of(race, 0), race.kind(), TiedPoints::meanPlace);
    }

    /// Changes a copy, stores it, and finds the same in the database.
    template <class Change>
    void command(common::Race& race, Arrivals& arrivals, Change change)
    {
        Arrivals after = arrivals;
        change(after);
        race.store(common::Change::finishes,
            [&](platform::Transaction& transaction) { Arrivals::store(transaction, arrivals, after); });
        arrivals = after;
        const Arrivals stored = read(race);
        ASSERT_EQ(order(stored), order(after));
        for (size_t i = 0; i < stored.riders().size(); ++i)
            ASSERT_EQ(*stored.riders()[i], *after.riders()[i]);
    }

    static int id(const Arrivals& arrivals, int dorsal) { return arrivals.withDorsal(dorsal).at(0)->id; }
};

TEST_F(ArrivalsTest, ATeamUnderOneBibHasOneNumber)
{
    const auto race = this->race(6);
    race->changeRecord(
        [&](common::RegistreCursa& record) { record.modalitat = installation().word(common::RaceType::resistencia); });
    race->store(common::Change::riders,
        [](platform::Transaction& transaction) { transaction.run("UPDATE master SET dorsal=(dorsal+1)/2"); });
    Arrivals list = read(*race);
    const int first = 0, second = 1;
    const auto member = [&](int bib, int which) { return list.withDorsal(bib).at(size_t(which))->id; };
    const auto expect = [&](const char* what, auto change, const char* expected) {
        SCOPED_TRACE(what);
        command(*race, list, change);
        EXPECT_EQ(order(list), expected);
    };
    expect(
        "two arrive",
        [](Arrivals& a) {
            a.posaArribades({{2, at("01:00:00")}, {1, at("01:00:05")}});
        },
        "2* 2* 1* 1*");
    EXPECT_EQ(list.last()->arribada, 3);
    expect(
        "one forgotten", [&](Arrivals& a) { a.posaArribada(3, at("01:00:02"), member(1, second)); },
        "2* 2* 3* 3* 1* 1*");
    expect(
        "one moved by a member", [&](Arrivals& a) { a.move(member(1, first), member(2, second)); },
        "1* 1* 2* 2* 3* 3*");
    expect(
        "the last two tied, from behind",
        [&](Arrivals& a) {
            a.posaExequoArribada(member(3, second), true);
            a.posaExequoArribada(member(2, first), true);
        },
        "1* 1* 2* 2* 3* 3*");
    EXPECT_EQ(list.last()->arribada, 3);
    expect(
        "one deleted", [&](Arrivals& a) { a.esborraCorredor(member(2, first)); }, "1* 1* 3* 3*");
    race->store(common::Change::riders,
        [](platform::Transaction& transaction) { transaction.run("UPDATE master SET retirat='R' WHERE id IN (3,5)"); });
    list = read(*race);
    expect(
        "arrives without who did not start", [](Arrivals& a) { a.posaArribada(2, at("01:00:09")); }, "1* 1* 3 2");
    expect(
        "corrected", [](Arrivals& a) { a.posaTemps(4, at("01:00:10").time); }, "1* 1* 3 2");
    EXPECT_EQ(list.find(3)->temps, "") << "who did not start has no time";
    expect(
        "who did not start no longer withdrawn", [](Arrivals& a) { a.esborraCorredor(5); }, "1* 1* 3 2");
}

TEST_F(ArrivalsTest, WhoStartedApartAndIsTiedStandsByBibInMemoryAsOnTheDisk)
{
    const auto race = this->race(5);
    race->changeRecord([&](common::RegistreCursa& record) {
        record.modalitat = installation().word(common::RaceType::contrarrellotgeIndividual);
    });
    Arrivals list = read(*race);
    command(*race, list, [](Arrivals& a) {
        for (const int bib : {5, 1, 3})
            a.posaArribada(bib, at("01:00:00", withPrevious));
    });
    EXPECT_EQ(order(list), "1* 3* 5*");
    command(*race, list, [&](Arrivals& a) { a.posaExequoArribada(id(a, 5), false); });
    EXPECT_EQ(order(list), "1* 3* 5");
    command(*race, list, [&](Arrivals& a) {
        a.posaExequoArribada(id(a, 5), true);
        a.posaExequoArribada(id(a, 3), false);
    });
    EXPECT_EQ(order(list), "1* 5* 3");
}

TEST_F(ArrivalsTest, StartsOfASecondRunStayWhileTheRacePassesForOneOfAnotherKind)
{
    const auto race = this->race(4);
    race->store(common::Change::finishes, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET retirat='',arribada=min(dorsal,3),orden2=5-dorsal");
    });
    Arrivals list = read(*race);
    command(*race, list, [](Arrivals& a) { a.renumber(); });
    EXPECT_EQ(list.last()->arribada, 4);
    EXPECT_EQ(race->database().number("SELECT count(*) FROM master WHERE orden2=5-dorsal"), 4);
}

TEST_F(ArrivalsTest, RidersKeepTheirOrderThroughEveryCorrection)
{
    const auto race = this->race(9);
    Arrivals list = read(*race);
    const auto expect = [&](const char* what, auto change, const char* expected) {
        SCOPED_TRACE(what);
        command(*race, list, change);
        EXPECT_EQ(order(list), expected);
    };
    expect(
        "three arrive",
        [](Arrivals& a) {
            for (int bib : {4, 2, 6})
                a.posaArribada(bib, at("01:00:10"));
        },
        "4 2 6");
    expect(
        "two together",
        [](Arrivals& a) {
            for (int bib : {9, 1})
                a.posaArribada(bib, at("01:00:20", withPrevious));
        },
        "4 2 6 1* 9*");
    expect(
        "one too late",
        [](Arrivals& a) {
            a.posaArribada(8, at("02:00:00"));
            a.foraDeControlTemps(RaceTime(3700'000), {});
        },
        "4 2 6 1* 9* 8F");
    expect(
        "one forgotten", [&](Arrivals& a) { a.posaArribada(3, at("01:00:05"), id(a, 2)); }, "4 3 2 6 1* 9* 8F");
    expect(
        "between two who were together", [&](Arrivals& a) { a.posaArribada(5, at("01:00:20"), id(a, 9)); },
        "4 3 2 6 1 5 9 8F");
    expect(
        "moved up, then down",
        [&](Arrivals& a) {
            a.move(id(a, 8), id(a, 4));
            a.move(id(a, 4), id(a, 9));
        },
        "8F 3 2 6 1 5 4 9");
    expect(
        "onto himself", [&](Arrivals& a) { a.move(id(a, 3), id(a, 3)); }, "8F 3 2 6 1 5 4 9");
    expect(
        "tied",
        [&](Arrivals& a) {
            a.posaExequoArribada(id(a, 3), true);
            a.posaExequoArribada(id(a, 2), true);
        },
        "8F 2* 3* 6 1 5 4 9");
    expect(
        "entered again", [](Arrivals& a) { a.posaArribada(6, at("01:10:00")); }, "8F 2* 3* 1 5 4 9 6");
    expect(
        "withdrawn", [](Arrivals& a) { a.retiraCorredor(3, 2); }, "8F 2 1 5 4 9 6");
    expect(
        "deleted", [&](Arrivals& a) { a.esborraCorredor(id(a, 8)); }, "2 1 5 4 9 6");
    EXPECT_EQ(list.withDorsal(3)[0]->etapaRet, 2);
    EXPECT_EQ(list.onTheRoad().size(), 2u);
    expect(
        "two together, one behind them, one of a later group",
        [](Arrivals& a) {
            a.posaArribades(
                {{7, at("01:20:00", withPrevious)}, {8, at("01:20:00", withPrevious)}, {9, at("01:25:00")}});
            a.posaArribada(3, at("01:25:00", withPrevious));
        },
        "2 1 5 4 6 7* 8* 9 3");
    expect(
        "the groups touch", [&](Arrivals& a) { a.retiraCorredor(9, 1); }, "2 1 5 4 6 7* 8* 3");
    expect(
        "two more together, just in front of a group",
        [&](Arrivals& a) {
            a.posaExequoArribada(id(a, 4), true);
            a.posaExequoArribada(id(a, 6), true);
        },
        "2 1 5 4* 6* 7* 8* 3");
    EXPECT_EQ(list.withDorsal(7)[0]->arribada, 6) << "which stays a group of its own";
}

TEST_F(ArrivalsTest, WhoIsTiedNoLongerStandsWhereHeCrossed)
{
    const auto race = this->race(9);
    const Arrivals empty = read(*race);
    const auto tie = [](Arrivals& a, std::initializer_list<int> bibs) {
        for (const int bib : bibs)
            a.posaExequoArribada(id(a, bib), true);
    };
    const auto untie = [](int bib) { return [bib](Arrivals& a) { a.posaExequoArribada(id(a, bib), false); }; };
    const auto tieAll = [&](Arrivals& a) { tie(a, {8, 2, 5}); };
    const struct {
        const char* what;
        std::function<void(Arrivals&)> tied;
        std::function<void(Arrivals&)> corrected;
        const char* expected;
    } cases[] = {
        {"one of two",
            [&](Arrivals& a) {
                tie(a, {2, 8});
            },
            untie(2), "9 8 2 5 1"},
        {"the last of three", tieAll, untie(5), "9 2* 8* 5 1"},
        {"the first of three", tieAll, untie(8), "9 8 2* 5* 1"},
        {"the one between", tieAll, untie(2), "9 8 2 5 1"},
        {"one after another", tieAll, [&](Arrivals& a) { untie(5)(a), untie(2)(a); }, "9 8 2 5 1"},
        {"entered as tied",
            [](Arrivals& a) {
                a.posaArribades({{7, at("01:00:30", withPrevious)}, {4, at("01:00:30", withPrevious)}});
            },
            untie(4), "9 8 2 5 1 7 4"},
        {"with another time", [&](Arrivals& a) { a.posaTemps(id(a, 8), RaceTime(3700'000)), tieAll(a); }, untie(5),
            "9 2* 8* 5 1"},
        {"after one of them was deleted", tieAll,
            [&](Arrivals& a) { a.esborraCorredor(id(a, 8)), a.posaArribada(6, at("01:00:20"), id(a, 9)), untie(5)(a); },
            "6 9 2 5 1"},
        {"somebody comes between them as they are shown", tieAll,
            [&](Arrivals& a) { a.posaArribada(6, at("01:00:20"), id(a, 8)), untie(5)(a); }, "9 2 5 6 8 1"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        Arrivals list = read(*race);
        command(*race, list, [&](Arrivals& a) {
            a = empty;
            for (const int bib : {9, 8, 2, 5, 1})
                a.posaArribada(bib, at("01:00:20"));
        });
        command(*race, list, c.tied);
        list = read(*race); // on another computer
        command(*race, list, c.corrected);
        EXPECT_EQ(order(list), c.expected);
    }
}

TEST_F(ArrivalsTest, TenThousandRandomSequencesLoseNobody)
{
    constexpr int riders = 8, sequences = 10000, steps = 12;
    const auto race = this->race(riders);
    const Arrivals empty = read(*race);
    std::mt19937 random(20260419);
    const auto pick = [&](int count) { return int(random() % unsigned(count)); };
    for (int sequence = 0; sequence < sequences; ++sequence) {
        Arrivals list = empty;
        // Some of them also in the database, which has to end up with the same.
        const bool stored = sequence % 200 == 0;
        if (stored)
            command(*race, list = read(*race), [&](Arrivals& a) { a = empty; });
        for (int step = 0; step < steps; ++step) {
            const int dorsal = pick(riders) + 1;
            const int rider = id(list, dorsal);
            const auto arrived = list.arrived();
            const int other = arrived.empty() ? 0 : arrived[size_t(pick(int(arrived.size())))]->id;
            const int kind = pick(10);
            const Arrivals before = list;
            const auto change = [&](Arrivals& a) {
                const RaceTime time(3600'000 + 1000 * pick(100));
                switch (kind) {
                case 0:
                case 1:
                case 2:
                    return a.posaArribada(dorsal, {time, pick(2), pick(3) == 0 ? withPrevious : Finish::Tie::none});
                case 3:
                    return a.posaArribada(dorsal, {time}, other);
                case 4:
                    return a.move(rider, other);
                case 5:
                    return a.posaExequoArribada(rider, pick(2));
                case 6:
                    return a.posaTemps(rider, time);
                case 7:
                    return a.esborraCorredor(rider);
                case 8:
                    return a.retiraCorredor(dorsal, 1);
                default:
                    return a.foraDeControlTemps(time, {});
                }
            };
            if (stored)
                command(*race, list, change);
            else
                change(list);

            const auto rows = list.arrived();
            std::set<int> seen;
            for (size_t i = 0; i < rows.size(); ++i) {
                const bool mayShare = i > 0 && rows[i]->exequoArr == "*" && rows[i - 1]->exequoArr == "*";
                const bool shares = mayShare && rows[i]->arribada == rows[i - 1]->arribada;
                ASSERT_TRUE(shares || rows[i]->arribada == int(i) + 1) << order(list).toStdString();
                ASSERT_TRUE(seen.insert(rows[i]->id).second);
            }
            ASSERT_EQ(rows.size() + list.onTheRoad().size() + list.withdrawn().size(), size_t(riders));
            for (size_t i = 0; i < size_t(riders) && kind < 9; ++i)
                ASSERT_TRUE(list.riders()[i]->id == rider || list.riders()[i]->retirat == before.riders()[i]->retirat);
        }
    }
}

TEST_F(ArrivalsTest, ManyRidersMoveUpAndDownInOneStatement)
{
    const auto race = this->race(200);
    Arrivals list = read(*race);
    command(*race, list, [](Arrivals& a) {
        for (int dorsal = 1; dorsal < 200; ++dorsal)
            a.posaArribada(dorsal, at("01:00:00", dorsal > 150 && dorsal < 154 ? withPrevious : Finish::Tie::none));
    });
    command(*race, list, [&](Arrivals& a) { a.posaArribada(200, at("01:00:00"), id(a, 3)); });
    command(*race, list, [&](Arrivals& a) { a.posaArribada(1, at("01:00:00"), id(a, 152)); });
    command(*race, list, [&](Arrivals& a) { a.esborraCorredor(id(a, 2)); });
    EXPECT_EQ(list.withDorsal(199)[0]->arribada, 199);
}

TEST_F(ArrivalsTest, ARelayTeamArrivesWithItsLastMember)
{
    const auto race = this->race(6);
    race->changeRecord(
        [&](common::RegistreCursa& r) { r.modalitat = installation().word(common::RaceType::skySpeed); });
    race->store(common::Change::riders, [](platform::Transaction& t) {
        t.run("UPDATE master SET copa=CASE (id-1)%3 WHEN 0 THEN 'a' WHEN 1 THEN 'b' ELSE 'c' END,dorsal=(id+2)/3");
    });
    Arrivals list = read(*race);
    ASSERT_EQ(list.onTheRoad().size(), 2u);
    EXPECT_EQ(list.onTheRoad()[0]->copa, "c");
    command(*race, list, [](Arrivals& a) { a.posaArribada(2, at("00:30:00")); });
    EXPECT_EQ(order(list), "2");
    EXPECT_EQ(list.riders()[3]->temps, "00:30:00");

    command(*race, list, [](Arrivals& a) { a.retiraCorredor(2, 1); });
    command(*race, list, [](Arrivals& a) { a.posaArribada(2, at("00:31:00")); });
    EXPECT_EQ(list.withdrawn().size(), 0u) << "it comes back as a whole";
    EXPECT_EQ(order(list), "2");
}

TEST_F(ArrivalsTest, RacesOfAnEventDoNotDisturbEachOther)
{
    const auto race = this->race(6);
    race->changeRecord([](common::RegistreCursa& r) {
        r.grup(1).categories = "'ELITE','SUB23')";
        r.grup(2).categories = "'SUB21')";
        r.numGrups = 2;
    });
    const auto raceNumber = [&](int number) {
        return Arrivals::read(race->database(), EventRace::of(*race, number), race->kind(), TiedPoints::firstPlace);
    };
    for (const int number : {1, 2}) {
        Arrivals before = raceNumber(number), after = before;
        for (const auto& rider : before.riders())
            after.posaArribada(rider->dorsal, at("01:00:00"));
        race->store(common::Change::finishes, [&](platform::Transaction& t) { Arrivals::store(t, before, after); });
    }
    EXPECT_EQ(order(raceNumber(1)), "1 2 4 5");
    EXPECT_EQ(order(raceNumber(2)), "3 6");
    EXPECT_EQ(raceNumber(2).arrived()[1]->arribada, 2);
}

}
