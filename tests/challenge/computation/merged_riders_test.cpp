#include "challenge/computation/season_fixture.h"
#include "challenge/sheets/season_reports.h"
#include "challenge/standings/stored_standings.h"
#include "challenge/texts.h"
#include "common/stored_names.h"

namespace challenge {

class MergedRiders : public SeasonFixture { };

TEST_F(MergedRiders, RidersWithoutLicenceAreTheSameByNameWhateverTheirBib)
{
    const auto unlicensed = [](Rider rider, const QString& surname, const QString& codiUCI = {}) {
        rider.DNI = rider.llicencia = QString::number(rider.dorsal).rightJustified(9, u'0');
        rider.codiUCI = codiUCI.isEmpty() ? rider.DNI : codiUCI;
        rider.nom = "Anna";
        rider.cognom1 = surname;
        rider.cognom2.clear();
        return rider;
    };
    Season cup(installation(), Season::Kind::points);
    cup.addRace({unlicensed(scored(24, 1, 25), "Zamora"), unlicensed(scored(7, 2, 20), "Roca"),
        unlicensed(scored(8, 3, 16), "Mas", "ESP20050301")});
    cup.addRace({unlicensed(scored(24, 1, 25), "Roca"), unlicensed(scored(124, 2, 20), "Zamora"),
        unlicensed(scored(9, 3, 16), "Mas", "ESP19750301")});
    // By now some of their numbers are known, and at the end they are forgotten again.
    Rider roca = unlicensed(scored(40, 1, 25), "Roca"), zamora = unlicensed(scored(24, 2, 20), "Zamora");
    roca.DNI = "46111222";
    zamora.llicencia = "55667788";
    cup.addRace({roca, zamora});
    cup.addRace({unlicensed(scored(41, 1, 25), "Roca")});
    QStringList riders;
    for (const RiderStanding& rider : standingsOf(cup).riders)
        riders << QString("%1 %2 %3").arg(rider.cognom1, rider.DNI).arg(rider.punts);
    riders.sort();
    EXPECT_EQ(riders, (QStringList{"Mas 000000008 16", "Mas 000000009 16", "Roca 46111222 95", "Zamora 000000024 65"}));
    EXPECT_EQ(historialCorredor(cup.series()).filter("NO PARTICIPA").size(), 7);
}

TEST_F(MergedRiders, ABirthDateThatOneListKnowsStays)
{
    const char* const born = "ESP20080719";
    for (const auto& codes : {std::array{born, "000000001"}, {born, "46111222X"}, {"46111222X", born}}) {
        Season cup(installation(), Season::Kind::points, QString("00%1 Copa").arg(codes[0]) + codes[1]);
        for (const char* const code : codes)
            cup.addRace({with(scored(1, 1, 9), [&](Rider& rider) { rider.codiUCI = code; })});
        EXPECT_EQ(riderOf(standingsOf(cup), 1).codiUCI, born) << codes[0] << ", then " << codes[1];
    }
}

TEST_F(MergedRiders, NamesakesOfARaceAreTwoPeopleUnlessANumberSaysOtherwise)
{
    const auto sotomayor = [](Rider rider, const QString& category, const QString& DNI = {}) {
        rider.DNI = DNI.isEmpty() ? QString::number(rider.dorsal).rightJustified(9, u'0') : DNI;
        rider.llicencia = rider.codiUCI = "";
        rider.nom = "Manuel", rider.cognom1 = "Sotomayor", rider.cognom2 = "";
        rider.categoria = category;
        return rider;
    };
    Season cup(installation(), Season::Kind::points);
    cup.addRace({sotomayor(scored(10, 1, 30), "MA-50"), sotomayor(scored(11, 2, 15), "CADET"),
        sotomayor(scored(12, 3, 9), "ELITE", "46111222"), sotomayor(scored(13, 4, 5), "ELITE", "46111222")});
    const QString race = platform::nameOf(
        cup.addRace({sotomayor(scored(10, 1, 30), "CADET"), sotomayor(scored(20, 2, 15), "MA-50"), scored(3, 3, 9)}));

    const Computed after = computed(cup);

    QStringList riders;
    for (const RiderStanding& rider : after.standings.riders)
        riders << QString("%1 %2 %3").arg(rider.cognom1, rider.categoria).arg(rider.punts);
    for (const char* const rider : {"Sotomayor MA-50 45", "Sotomayor CADET 45", "Sotomayor ELITE 9"})
        EXPECT_TRUE(riders.contains(rider)) << riders.join("; ").toStdString();
    const QString first = cup.series().raceNames().first();
    EXPECT_EQ(after.remarks.filter("dorsals 1"),
        (QStringList{
            text::ridersWithSameName.with(race, "10, 20"), text::ridersWithSameIdentity.with(first, "12, 13")}));

    Season tour(installation(), Season::Kind::stages, "001 Volta");
    for (int stage = 0; stage < 2; ++stage)
        tour.addRace({sotomayor(timed(10, 1, "01:00:00"), "ELITE"), sotomayor(timed(11, 2, "01:00:10"), "ELITE")});
    EXPECT_EQ(computed(tour).remarks, QStringList()) << "all stages know them by their bibs";
}

TEST_F(MergedRiders, RidersWithoutIdentityStayOutAndAreNamed)
{
    Season cup(installation(), Season::Kind::points);
    const auto nameless = [](Rider& r) { r.DNI = " "; };
    const auto as = [](const char* identity) { return [=](Rider& r) { r.DNI = identity; }; };
    cup.addRace(
        {with(scored(7, 1, 9), nameless), with(scored(8, 2, 5), nameless), with(scored(1, 3, 12345), as("x12b"))});
    cup.addRace({with(scored(1, 1, 1), as("X12B"))});

    const Computed result = computed(cup);

    ASSERT_EQ(result.standings.riders.size(), 1u);
    EXPECT_EQ(result.standings.riders[0].punts, 9999 + 1);
    ASSERT_EQ(result.remarks.size(), 1);
    EXPECT_TRUE(result.remarks[0].contains("Cursa 1") && result.remarks[0].contains("7, 8"));
}

TEST_F(MergedRiders, WhoWasEnteredIntoTheMasterOfAChallengeWaitsThereForHisFirstRace)
{
    const auto enter = [](const Season& season, int bib) {
        common::Series series = season.series();
        platform::Transaction transaction(series.database());
        Rider rider = unplaced(bib, Status::notArrived);
        racedata::addRow(transaction, tables::riders, rider);
        transaction.commit();
    };
    const auto listed = [](const Season& season) {
        return storedText(season, "SELECT group_concat(dorsal) FROM (SELECT dorsal FROM master ORDER BY id)");
    };
    Season cup(installation(), Season::Kind::points);
    cup.addRace({scored(1, 1, 9), scored(2, 2, 5)});
    computed(cup);
    enter(cup, 80);
    enter(cup, 81);
    computed(cup);
    EXPECT_EQ(listed(cup), "1,2,80,81");
    EXPECT_EQ(readStandings(cup.series()).riders.size(), 2u);

    cup.addRace({scored(81, 1, 9), scored(1, 2, 5)});
    computed(cup);
    EXPECT_EQ(listed(cup).split(u',').count("81"), 1);
    EXPECT_TRUE(listed(cup).endsWith(",80"));

    Season tour(installation(), Season::Kind::stages);
    tour.addRace({timed(1, 1, "01:00:00")});
    enter(tour, 80); // from the list of a stage that he has left since
    computed(tour);
    EXPECT_EQ(listed(tour), "1");
}

}
