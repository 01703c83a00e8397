#include "platform/failure.h"
#include "racedata/track/event_ranking.h"
#include "track/tournament/ridden_tournament.h"

namespace track {

class KeirinTest : public RiddenTournament {
protected:
    void rideTwoHeatsAndFinal()
    {
        opened().muntaRondaKeirin(KeirinPhase::normal, {2, 3});
        Tournament heats = opened();
        rideAsSeeded(heats);
        opened().muntaRondaKeirin(KeirinPhase::final, {1, 2});
        Tournament final = opened();
        rideAsSeeded(final);
    }
};

TEST_F(KeirinTest, AKeirinGoesThroughARepechageToItsFinal)
{
    enter("Keirin_1", 15);
    EXPECT_THROW(opened().restart(), platform::Failure);
    opened().muntaRondaKeirin(KeirinPhase::normal, {2, 8});
    Tournament first = opened();
    const Bibs heats = {1, 4, 5, 8, 9, 12, 13, 15, 2, 3, 6, 7, 10, 11, 14};
    EXPECT_EQ(first.round().bibs(), heats);
    rideAsSeeded(first);
    EXPECT_EQ(opened().stage(), Stage::composingHeats);

    opened().muntaRondaKeirin(KeirinPhase::repechage, {1, 5, 11});
    Tournament repechage = opened();
    EXPECT_EQ(repechage.round().plan.title, "2 - Serie (REPESCAS)");
    EXPECT_EQ(repechage.round().bibs(), (Bibs{11, 12, 13, 14, 15}));
    repechage.enterFinisher(0, 15);
    repechage.closeRound();

    opened().muntaRondaKeirin(KeirinPhase::final, {2, 6});
    Tournament final = opened();
    EXPECT_EQ(final.round().bibs(), (Bibs{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 15, 11}));
    const Bibs winners = rideAtRandom(final);
    final.closeRound();
    EXPECT_EQ((Bibs{ranking(final)[0], ranking(final)[6]}), winners);
    EXPECT_TRUE(final.riders().back().hasResult());

    final.restart();
    EXPECT_EQ(opened().round().bibs(), heats);
    EXPECT_FALSE(opened().undecided());
    EXPECT_FALSE(opened().riders().front().hasResult());
}

TEST_F(KeirinTest, AKeirinHasResultsFromItsFinalOnAndTheirCorrectionsStay)
{
    enter("Keirin_1", 9);
    const auto placed = [this] {
        Bibs bibs;
        const Tournament tournament = opened();
        for (const auto& rider : tournament.riders())
            if (rider.hasResult())
                bibs.push_back(rider.dorsal);
        return bibs;
    };
    opened().muntaRondaKeirin(KeirinPhase::normal, {3, 3});
    Tournament first = opened();
    rideAsSeeded(first);
    opened().muntaRondaKeirin(KeirinPhase::final, {3, 3});
    EXPECT_EQ(placed(), Bibs());

    setStatus(9, "R");
    Tournament final = opened();
    const Bibs bestFirst = final.round().bibs();
    EXPECT_EQ(bestFirst, ranking(first));
    rideAsSeeded(final);
    EXPECT_EQ(placed(), (Bibs{1, 2, 3, 4, 5, 6, 7, 8}));

    setStatus(1, "A");
    Tournament again = opened();
    again.enterFinisher(1, 0);
    again.enterFinisher(2, 0);
    again.enterFinisher(1, 3);
    again.enterFinisher(2, 2);
    again.closeRound();
    EXPECT_EQ(placed(), (Bibs{3, 2, 4, 5, 6, 7, 8}));
}

TEST_F(KeirinTest, LateEntriesTakeTheFreePlacesOfItsHeats)
{
    enter("Keirin_1", 7);
    opened().muntaRondaKeirin(KeirinPhase::normal, {2, 4});
    ASSERT_EQ(opened().round().bibs(), (Bibs{1, 4, 5, 7, 2, 3, 6}));
    enterLate({8, 9});
    EXPECT_EQ(opened().round().bibs(), (Bibs{1, 4, 5, 7, 2, 3, 6, 8}));
    EXPECT_EQ(remarkOnRiders(opened()), text::ridersWithoutHeat.with("9", text::keirinCompose));
}

TEST_F(KeirinTest, WhoHasFinishedInNoHeatOfAKeirinHasNoPlace)
{
    enter("Keirin_1", 9);
    opened().muntaRondaKeirin(KeirinPhase::normal, {2, 4});
    Tournament heats = opened();
    ASSERT_EQ(heats.round().bibs(), (Bibs{1, 4, 5, 8, 2, 3, 6, 7}));
    EXPECT_EQ(remarkOnRiders(heats), text::ridersWithoutHeat.with("9", text::keirinCompose));
    const auto arrive = [](Tournament& round, size_t line, const Bibs& bibs) {
        for (const int dorsal : bibs)
            round.enterFinisher(line++, dorsal);
    };
    arrive(heats, 0, {1, 4, 5});
    arrive(heats, 4, {2, 3, 6, 7});
    heats.closeRound();

    opened().muntaRondaKeirin(KeirinPhase::final, {2, 4});
    Tournament final = opened();
    ASSERT_EQ(final.round().bibs(), (Bibs{1, 2, 3, 4, 5, 6, 7, 8}));
    arrive(final, 0, {2, 1, 4});
    arrive(final, 4, {5, 6, 7});
    final.closeRound();
    const auto places = [this] {
        QStringList shown;
        const Tournament tournament = opened();
        for (const Entrant& rider : tournament.riders())
            shown << QString("%1:%2%3")
                         .arg(rider.dorsal)
                         .arg(rider.clasificacio)
                         .arg(rider.hasResult() ? "" : letterOf(rider.retirat));
        return shown.join(u' ');
    };
    EXPECT_EQ(places(), "2:1 1:2 4:3 3:4 5:5 6:6 7:7 8:0A 9:0A") << "3 has fallen, and is ahead of the next heat";
    EXPECT_EQ(withoutPlace(final), (Bibs{8, 9}));

    setStatus(6, "A");
    final = opened();
    final.enterFinisher(7, 8);
    EXPECT_TRUE(final.isCorrected());
    final.closeRound();
    EXPECT_EQ(places(), "2:1 1:2 4:3 3:4 5:5 7:6 8:7 6:0A 9:0A") << "he had ridden after all";
    final.enterFinisher(7, 0);
    final.closeRound();
    EXPECT_EQ(withoutPlace(final), (Bibs{8, 9}));
}

TEST_F(KeirinTest, RidersWhoLeaveAKeirinInTheSamePlaceAreLevelWhateverWasDrawn)
{
    enter("Keirin_1", 6);
    race_->store({}, [](auto& transaction) { transaction.run("UPDATE Keirin_1 SET arribada=orden"); });
    rideTwoHeatsAndFinal();

    Entrants riders = opened().riders();
    auto placed = racedata::finishersOf(riders);
    racedata::ordenaProva(placed, racedata::disciplineOf(event_), {});
    Bibs places;
    for (const Entrant* rider : placed)
        places.push_back(rider->clasificacio);
    EXPECT_EQ(places, (Bibs{1, 2, 3, 3, 5, 5}));
}

}
