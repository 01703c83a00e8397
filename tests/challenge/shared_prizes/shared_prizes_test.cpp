#include "challenge/shared_prizes/shared_prizes.h"

#include "challenge/shared_prizes/prize_lists.h"
#include "challenge/texts.h"
#include "challenge/update/series_update.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "results/texts.h"
#include "setup/scales/prize_list.h"
#include "setup/scales/scale.h"
#include "support/office.h"
#include "support/series/season.h"

namespace challenge {

namespace {

using racedata::Rider;

bool always(int, int)
{
    return true;
}

/// "Bib 2: 30 + 12.5", of races and of series.
QStringList shown(const PrizeTotals& totals)
{
    QStringList lines;
    for (const PrizeWinner& winner : totals.winners())
        if (totalOf(winner) > 0)
            lines.append(QString("Bib %1: %2 + %3")
                             .arg(winner.dorsal)
                             .arg(winner.totalPremis)
                             .arg(totalOf(winner) - winner.totalPremis));
    return lines;
}

class SharedPrizesTest : public test::Office {
protected:
    static void writePrizes(const QString& folder, const std::vector<double>& places)
    {
        setup::Scale scale;
        scale.places = places;
        scale.write(platform::joined(folder, "General Individual.prm"), setup::Scale::Layout::prizes);
    }

    /// The bibs in the order in which they finish; 30.25 € for the first, 10 for the second.
    QString finishedRace(const QString& title, const std::vector<int>& bibs)
    {
        const auto race = this->race(4, title);
        race->store(common::Change::finishes, [&](platform::Transaction& transaction) {
            for (int place = 1; const int bib : bibs) {
                transaction.run("UPDATE master SET retirat='', temps=?, tempsTotal=?, arribada=? WHERE dorsal=?",
                    {QString("03:0%1:00").arg(place), QString("03:0%1:00").arg(place), place, bib});
                ++place;
            }
        });
        writePrizes(race->folder(), {30.2, 10});
        return race->folder();
    }
};

}

TEST_F(SharedPrizesTest, EveryRaceCountsInMoneyAlsoTheFirst)
{
    const SharedPrizes prizes(installation());
    const QString first = finishedRace("Primera", {1, 2}), second = finishedRace("Segona", {2, 3});
    const QString club = test::someRiders(2).back().club;
    prizes.calcula(club);
    prizes.addRace(first, always);
    EXPECT_TRUE(prizes.hasRace(first) && !prizes.hasRace(second));
    EXPECT_EQ(shown(prizes.totals()), QStringList({"Bib 1: 30.2 + 0", "Bib 2: 10 + 0"}));
    prizes.addRace(second, always);
    EXPECT_EQ(shown(prizes.totals()), QStringList({"Bib 1: 30.2 + 0", "Bib 2: 40.2 + 0", "Bib 3: 10 + 0"}));
    EXPECT_EQ(prizes.races().size(), 2);
    EXPECT_TRUE(prizes.clubList().join('\n').contains("Segona"));
    EXPECT_TRUE(prizes.clubList().last().endsWith(" : 40,20 €"));
    EXPECT_EQ(winnersList(prizes.totals()).last(), " Total : 80,40 €");
    // Whoever classifies a race in between leaves the list as it is.
    common::Race other(installation(), first);
    classifyAgain(other);
    const QString list = platform::readLines(prizes.prizeList())->join('\n');
    EXPECT_EQ(list.count("Primera"), list.count("Segona"));
    EXPECT_GT(list.count("Primera"), 0);

    // Nothing is half added.
    platform::writeBytes(platform::joined(second, "volta.dat"), "curt");
    EXPECT_THROW(prizes.addRace(second, always), platform::Failure);
    EXPECT_FALSE(prizes.addRace(first, [](int, int) { return false; }));
    EXPECT_EQ(prizes.races().size(), 2);

    prizes.calcula({});
    EXPECT_EQ(shown(prizes.totals()), QStringList());
    EXPECT_EQ(prizes.races(), QStringList());
}

TEST_F(SharedPrizesTest, PrizesWithoutAmountsAreNamedAsTheTotalsAreTooLow)
{
    const SharedPrizes prizes(installation());
    prizes.calcula({});
    const QString first = finishedRace("Primera", {1, 2}), second = finishedRace("Segona", {2, 3});
    setup::refreshPrizeList(common::Race(installation(), first));
    EXPECT_EQ(prizes.addRace(first, always)->last(),
        "\"26-04-19 Primera\": " + text::prizesWithoutAmounts.with("SUB-23 - SUB-21, SUB-21, Equipos"));
    platform::removeFile(platform::joined(second, "General Individual.prm"));
    EXPECT_EQ(prizes.addRace(second, always)->last(), text::racesWithoutPrizes.with("26-04-19 Segona"));
}

TEST_F(SharedPrizesTest, WhoHasNoIdentityNumberKeepsHisOwnMoney)
{
    std::vector<Rider> riders = test::someRiders(2);
    for (Rider& rider : riders) {
        rider.DNI.clear();
        rider.premiGeneral = 5;
        rider.totalPremis = 50;
    }
    PrizeTotals totals;
    totals.acumulaPremisCorredors(riders);
    riders[0].DNI = riders[1].DNI = {};
    totals.acumulaPremisCorredors(riders);
    EXPECT_EQ(shown(totals), QStringList({"Bib 1: 10 + 0", "Bib 2: 10 + 0"}));
}

TEST_F(SharedPrizesTest, FatherAndSonOfOneNameKeepTheirOwnMoney)
{
    Rider father = test::someRiders(1).front();
    father.DNI = father.llicencia = father.codiUCI = "";
    father.categoria = "MA-50";
    father.premiGeneral = 5, father.totalPremis = 50;
    Rider son = father;
    son.dorsal = 2, son.categoria = "CADET", son.premiGeneral = 1, son.totalPremis = 10;
    PrizeTotals totals;
    totals.acumulaPremisCorredors({father, son});
    std::swap(father.dorsal, son.dorsal);
    totals.acumulaPremisCorredors({father, son});
    EXPECT_EQ(shown(totals), QStringList({"Bib 1: 10 + 0", "Bib 2: 2 + 0"}));
}

TEST_F(SharedPrizesTest, AWinnerStaysOneWhenARaceKnowsLessOfHim)
{
    Rider known = test::someRiders(1).front();
    known.cognom2 = "Roca";
    known.totalPremis = known.premiGeneral = 50;
    Rider inHaste = known;
    inHaste.cognom2 = inHaste.llicencia = inHaste.codiUCI = "";
    inHaste.DNI = "000000007";
    PrizeTotals totals;
    for (const Rider& entered : {known, inHaste, known})
        totals.acumulaPremisCorredors({entered});
    ASSERT_EQ(totals.winners().size(), 1U);
    EXPECT_EQ(totals.winners()[0].totalPremis, 15);
    EXPECT_EQ(totals.winners()[0].DNI, known.DNI);
}

TEST_F(SharedPrizesTest, OfASeriesEveryPrizeCounts)
{
    RiderStanding rider;
    static_cast<Rider&>(rider) = test::someRiders(1).front();
    for (const auto prize :
        {&Rider::premiGeneral, &Rider::premiCategoria, &Rider::premiMuntaya, &Rider::premiMetesVolants,
            &Rider::premiInterVolta, &Rider::premiEsprintEspecial, &Rider::premiClasEspecial, &Rider::premiClas1,
            &Rider::premiClas2, &Rider::premiRegularitat, &Rider::premiDieta, &Rider::premiDieta2})
        rider.*prize = 10;
    PrizeTotals totals;
    totals.acumulaPremisChallenge({rider});
    EXPECT_EQ(shown(totals), QStringList("Bib 1: 0 + 120"));
    constexpr qsizetype fitsUprightPaper = 95;
    for (const QString& line : winnersList(totals))
        EXPECT_LE(line.size(), fitsUprightPaper) << qPrintable(line);
}

TEST_F(SharedPrizesTest, AClubGetsThePrizesAndAllowancesOfEverySeries)
{
    TeamStanding team;
    team.club = "Penya Rodamón";
    team.premiClub = 100;
    team.dietas = 12.5;
    PrizeTotals totals;
    totals.acumulaPremisEquipsChallenge({team});
    team.club = "PENYA RODAMÓN";
    totals.acumulaPremisEquipsChallenge({team});
    ASSERT_EQ(totals.teams().size(), 1U);
    EXPECT_EQ(totalOf(totals.teams()[0]), 225);
}

TEST_F(SharedPrizesTest, OfASeriesTheRacesOfThePeriodAndItsOwnPrizesCount)
{
    test::Season cup(installation(), test::Season::Kind::points);
    for (int race = 0; race < 3; ++race)
        writePrizes(cup.addRace({test::timed(1, 1, "01:00:00"), test::timed(2, 2, "01:00:30")}), {10});
    writePrizes(cup.folder(), {100, 50});
    setup::Scale points;
    points.places = {20, 15};
    points.write(platform::joined(cup.folder(), "Punts per a Tascor.pts"), setup::Scale::Layout::challenge);

    const SharedPrizes prizes(installation());
    prizes.calcula({});
    EXPECT_EQ(prizes.sharedRacesOf(cup.folder()), QStringList());
    EXPECT_THROW(prizes.addSeries(cup.folder(), Period::parse("5/4/26", "6/4/26"), always), platform::Failure);
    prizes.addSeries(cup.folder(), Period::parse("02/04/2026", "3-4-26"), always);
    EXPECT_EQ(prizes.races().size(), 2);
    EXPECT_EQ(prizes.sharedRacesOf(cup.folder()), cup.series().raceNames().mid(1));
    EXPECT_EQ(shown(prizes.totals()), QStringList({"Bib 1: 20 + 100", "Bib 2: 0 + 50"}));
}

TEST(Period, RunsFromJanuaryUntilTodayUnlessSaidOtherwise)
{
    const QDate today = QDate::currentDate();
    EXPECT_EQ(Period::parse("", " ").first, QDate(today.year(), 1, 1));
    EXPECT_EQ(Period::parse("1/2/25", "").last, today);
    EXPECT_THROW(Period::parse("1/2/25", "demà"), platform::Failure);
    EXPECT_THROW(Period::parse("31/2/25", ""), platform::Failure);
    EXPECT_THROW(Period::parse("31/12/25", "1/1/25"), platform::Failure);
}

}
