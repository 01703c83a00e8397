#include "results/prizes.h"

#include "platform/files/files.h"
#include "results/run_fixture.h"

namespace results {

using racedata::Rider;

namespace {

setup::Scale scaleOf(const std::vector<double>& prizes)
{
    setup::Scale scale;
    scale.places = prizes;
    return scale;
}

std::vector<Rider> ridersOnPlaces(const std::vector<int>& places)
{
    std::vector<Rider> riders;
    for (const int place : places) {
        riders.emplace_back();
        riders.back().clasificacio = place;
    }
    return riders;
}

std::vector<double> column(const std::vector<Rider>& riders, double Rider::*prize)
{
    std::vector<double> result;
    for (const Rider& rider : riders)
        result.push_back(rider.*prize);
    return result;
}

}

TEST(Prizes, TiedRidersShareThePrizesOfThePlacesThatTheyTakeUp)
{
    setup::Scale ranges = scaleOf({50, 30});
    ranges.ranges[0] = {3, 4, 12.25};
    ranges.ranges[1] = {5, 0, 5};
    struct Case {
        setup::Scale scale;
        std::vector<int> places;
        std::vector<double> prizes;
    };
    const std::vector<Case> cases = {
        {scaleOf({100, 80, 60, 40}), {1, 2, 2, 4}, {100, 70, 70, 40}},
        {scaleOf({100, 80, 60}), {1, 1, 3}, {90, 90, 60}},
        {scaleOf({100, 80, 60, 40, 20, 10}), {1, 2, 2, 4, 4, 6}, {100, 70, 70, 30, 30, 10}},
        {scaleOf({100}), {1, 1, 1}, {33.3, 33.3, 33.3}},
        {scaleOf({1000, 12.5}), {1, 2, 3}, {1000, 12.5, 0}},
        {ranges, {1, 2, 3, 4, 5, 6, 6}, {50, 30, 12.2, 12.2, 5, 5, 5}},
    };
    for (const auto& c : cases) {
        auto riders = ridersOnPlaces(c.places);
        payPlaces(riders, c.scale, &Rider::premiGeneral);
        EXPECT_EQ(column(riders, &Rider::premiGeneral), c.prizes);
    }
}

TEST(Prizes, PaymentEndsAtTheFirstRiderOutsideTheLimit)
{
    auto riders = ridersOnPlaces({1, 2, 2, 4});
    riders[2].retirat = racedata::Status::outsideLimit;
    riders[3].premiGeneral = 7;
    payPlaces(riders, scaleOf({100, 80, 60, 40}), &Rider::premiGeneral);
    EXPECT_EQ(column(riders, &Rider::premiGeneral), std::vector<double>({100, 80, 0, 7}));
    payPlaces(riders, scaleOf({}), &Rider::premiGeneral);
    EXPECT_EQ(riders[0].premiGeneral, 100) << "a scale without places changes nothing";
}

TEST(Prizes, TheTeamFundIsSharedByThoseThatCameOftenEnough)
{
    const TeamAllowances fund = {1000, {{60, 50}, {40, 25}}};
    const auto shares = fund.of({5, 4, 3, 1}, 8);
    EXPECT_NEAR(shares[0], 433.33, 0.01);
    EXPECT_NEAR(shares[1], 433.33, 0.01);
    EXPECT_NEAR(shares[2], 133.33, 0.01);
    EXPECT_EQ(shares[3], 0);
    EXPECT_EQ(fund.of({3, 2}, 8), std::vector<double>({200, 200})) << "nobody reaches the first share";
    const TeamAllowances otherWayRound = {1000, {{40, 25}, {60, 50}}};
    EXPECT_EQ(otherWayRound.of({5, 4, 3, 1}, 8), shares);
}

class PrizesOfARace : public RunTest {
protected:
    static void writeScale(const common::Race& race, const QString& name, const std::vector<double>& prizes)
    {
        scaleOf(prizes).write(race.file(name + ".prm"), setup::Scale::Layout::prizes);
    }
};

TEST_F(PrizesOfARace, EachRiderCollectsWhatHeWon)
{
    const auto race = finishedRace(6); // ELITE 1 4, SUB23 2 5, SUB21 3 6
    changeRiders(*race, [](Rider& rider) { rider.clas2 = rider.dorsal >= 5 ? "*" : ""; });
    race->changeRecord([](common::RegistreCursa& record) { record.nomClas2 = "*Millor debutant"; });
    writeScale(*race, "General Individual", {1000, 500});
    writeScale(*race, "Joves", {60, 30});
    writeScale(*race, "Sub21", {20});
    writeScale(*race, "Millor debutant", {15});
    platform::writeLines(race->file("Reparto Premios.dat"),
        {"General Individual", "no", "Joves", "('SUB23','SUB21',)", "Sub21", "('SUB21',)", "Buit", ""});
    platform::writeLines(race->file("dietas.prm"), {" 2 ", " 5 ", " 6 ", " 1.5 "});
    const auto results = ferClassificacioCursa(*race);
    const auto riders = ridersOf(*race);
    EXPECT_EQ(amounts(riders, &Rider::premiGeneral), QStringList({"b1=1000", "b2=500"}));
    EXPECT_EQ(amounts(riders, &Rider::premiCategoria), QStringList({"b2=60", "b3=50"}));
    EXPECT_EQ(amounts(riders, &Rider::premiCategoria2), QStringList());
    EXPECT_EQ(amounts(riders, &Rider::premiClas2), QStringList({"b5=15"}));
    EXPECT_EQ(amounts(riders, &Rider::premiDieta), QStringList({"b1=5", "b2=5"}));
    EXPECT_EQ(riders[1].totalPremis, 5665) << "tenths: 500 + 60 + 5 + 1.5";
    EXPECT_EQ(results[0].riders[1].premiGeneral, 500);
    EXPECT_EQ(results[0].marked[0].riders[0].premiClas2, 15);
}

TEST_F(PrizesOfARace, AllowancesForPlacesNeedAPlace)
{
    const auto race = finishedRace(3);
    changeRiders(*race, [](Rider& rider) { rider.competicion = rider.dorsal == 2 ? "C" : "P"; });
    race->changeRecord([](common::RegistreCursa& record) { record.competicio = "C"; });
    platform::writeLines(race->file("dietas.prm"), {" 1 ", " 10 ", " 0 ", " 0 "});
    ferClassificacioCursa(*race);
    EXPECT_EQ(amounts(ridersOf(*race), &Rider::premiDieta), QStringList("b2=10"));
}

TEST_F(PrizesOfARace, AMissingScaleIsNamedWhereOthersAreThere)
{
    const auto race = finishedRace(3);
    ClassificationRun without(*race);
    race->store(common::Change::places, [&](platform::Transaction& t) { without.classify(t); });
    EXPECT_EQ(without.missingPrizes(), QStringList());

    writeScale(*race, "Sub21", {20});
    ClassificationRun run(*race);
    race->store(common::Change::places, [&](platform::Transaction& t) { run.classify(t); });
    EXPECT_EQ(run.missingPrizes(), QStringList({"General Individual", "Equipos"}));
    EXPECT_EQ(run.remarks(), QStringList()) << "no fault: he may pay only some";
}

}
