#include "common/stored_names.h"
#include "mtb/lap_fixture.h"
#include "mtb/screens/results_show.h"
#include "mtb/screens/shown_columns.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "support/reading/expected_files.h"

namespace mtb {

/// A race that one computer times, and a screen that reads its folder.
class ShownLapRaceTest : public TimedLapEvent {
protected:
    /// Bibs 1 and 2 ride three laps, 3 and 6 two of them, from two minutes later on. Of those in their last lap only
    /// who has passed again has a place.
    void SetUp() override
    {
        TimedLapEvent::SetUp();
        start(6, twoGroups());
        ride("1@10:00 2@10:05 3@13:00 6@13:10 | 1@20:00 3@24:00");
        classification_->faClasificacio();
        reader_.emplace(installation(), event_->folder());
    }

    static QString bibs(const ResultsShow::List& list)
    {
        QStringList words;
        for (const Rider& rider : list.riders)
            words << QString("%1:%2").arg(rider.clasificacio).arg(rider.dorsal);
        return words.join(u' ');
    }

    std::optional<RaceReader> reader_;
    ResultsShow show_;
};

TEST_F(ShownLapRaceTest, ListsHavePlacesOfTheirOwnAndLappedRidersWaitUntilTheyAreAskedFor)
{
    show_.take(reader_->news().value());
    EXPECT_EQ(bibs(show_.cursa()), "1:1 2:3");
    show_.showLapped(true);
    EXPECT_EQ(bibs(show_.cursa()), "1:1 2:3 3:2");

    const struct {
        int button;
        const char* title;
        const char* riders;
    } cases[] = {
        {1, "Cursa de 3 voltes", "1:1 2:2"},
        {2, "Cursa de 2 voltes", "1:3"},
        {0, "Classificació general de la CURSA", "1:1 2:3 3:2"},
    };
    for (const auto& [button, title, riders] : cases) {
        SCOPED_TRACE(button);
        show_.chooseButton(button);
        EXPECT_EQ(show_.cursa().title, title);
        EXPECT_EQ(bibs(show_.cursa()), riders);
    }
    EXPECT_EQ(titolCursa(*show_.race(), 2, {}), "Cursa de 2 voltes") << "before the first of them has passed";
    EXPECT_EQ(columnes(*show_.race(), Layout::cursa, show_.cursa().riders).rows[2].cells,
        QStringList({"3", "2", "Roca, Marc", "SUB23", "1", "1", "00:10:05", "+1 Vt."}));
}

TEST_F(ShownLapRaceTest, InAnEntryOfCategoriesWithDifferentLapsTheLongerRaceLeads)
{
    ride("| 1@30:00");
    classification_->faClasificacio();
    ShownLapRace race = reader_->news().value();
    race.categories = {{"Tots", common::CategorySet({"ELITE", "SUB21"})}};
    show_.take(race);
    EXPECT_EQ(mostraLiders(race).at(0).rider.dorsal, 1) << "3 has ridden two laps, in less time";
    posaLlocsCategories(race);
    const auto placeOf = [&](int dorsal) { return std::ranges::find(race.riders, dorsal, &Rider::dorsal)->ClasCat; };
    EXPECT_EQ(std::pair(placeOf(1), placeOf(3)), std::pair(1, 2));
}

TEST_F(ShownLapRaceTest, PlacesStayFreeAsOnTheConsoleUntilItIsLeft)
{
    const auto shown = [this] {
        show_.take(reader_->news().value());
        show_.showLapped(true);
        show_.chooseCategory(1);
        return bibs(show_.cursa()) + ", SUB23 " + bibs(show_.categoria());
    };
    for (const int races : {1, 2}) {
        SCOPED_TRACE(races);
        start(5, twoGroups(races));
        reader_.emplace(installation(), event_->folder());
        clock_.pass(std::chrono::minutes(31));
        ride("1@10:00 2@11:00 4@11:10 5@16:00 | 1@20:00 2@22:00 4@22:20 | 1@30:00 5@31:00");
        classification_->faClasificacio();
        EXPECT_EQ(shown(), "1:1 4:5, SUB23 2:5");
        EXPECT_EQ(mostraLiders(*show_.race()).size(), 1U) << "of SUB23 the first is still riding";
        leaveConsole();
        EXPECT_EQ(shown(), "1:1 2:5, SUB23 1:5");
    }
}

TEST_F(ShownLapRaceTest, WithoutAButtonForAGroupAllAreShown)
{
    show_.take(reader_->news().value());
    show_.chooseButton(2);
    ShownLapRace race = *show_.race();
    race.record.numGrups = 1;
    show_.take(race);
    EXPECT_EQ(show_.button(), 0) << "its group is no more";
    EXPECT_EQ(bibs(show_.cursa()), "1:1 2:3");

    race.record.numGrups = 4;
    EXPECT_EQ(firstRaceButton(race), 1);
    race.kind.type = common::RaceType::teamRelay;
    EXPECT_EQ(firstRaceButton(race), 0);
}

TEST_F(ShownLapRaceTest, CategoriesFollowOneAnotherAndTheEmptyOnesAreLeftOut)
{
    setup::writeSelection(event_->file(files::categorySelection),
        {{"Elit", common::CategorySet({"ELITE"})}, {"Dones", common::CategorySet({"F-ELI"})},
            {"Sub 21", common::CategorySet({"SUB21"})}, {"Sub 23", common::CategorySet({"SUB23"})}});
    show_.take(reader_->news().value());
    QStringList shown;
    for (int page = 0; page < 3; ++page, show_.seguentCategoria())
        shown << show_.categoria().title + " = " + bibs(show_.categoria());
    EXPECT_EQ(shown,
        QStringList({"Classificació : Elit = 1:1", "Classificació : Sub 21 = 1:3", "Classificació : Elit = 1:1"}));
    ASSERT_EQ(show_.liders().size(), 2U) << "the first of Sub 23 is a lap down";
    EXPECT_EQ(show_.liders()[1].rider.dorsal, 3);
}

TEST_F(ShownLapRaceTest, ARaceThatNobodyHasRiddenYetHasNoResults)
{
    start(6, twoGroups(2));
    run("UPDATE master SET arribada=dorsal,temps='03:27:26',tempsTotal='03:27:26'"); // an earlier entry
    RaceReader reader(installation(), event_->folder());
    ride("2@10:00 1@10:05");
    classification_->faClasificacio();
    show_.take(reader.news().value());
    EXPECT_EQ(bibs(show_.cursa()), "1:2 2:1");

    race_->carregaCursa(2);
    race_->startClock();
    ride("6@08:00");
    classification_->faClasificacio();
    show_.take(reader.news().value());
    show_.chooseButton(11);
    EXPECT_EQ(bibs(show_.cursa()), "1:6");
}

TEST_F(ShownLapRaceTest, EachRaceOfAnEventHasPlacesPagesAndLeadersOfItsOwnAsOnTheConsole)
{
    start(6, twoGroups(2));
    setup::writeSelection(event_->file(files::categorySelection),
        {{"Tots", common::CategorySet({"SUB21", "SUB23", "ELITE"})}, {"Sub 21", common::CategorySet({"SUB21"})}});
    const View all{.kind = View::Kind::categories, .categories = common::CategorySet({"SUB21", "SUB23", "ELITE"})};
    ride("2@10:00 1@10:05 | 2@20:00 1@20:10 | 2@30:00 1@30:10");
    EXPECT_EQ(listed(all), "1:2 2:1");
    race_->carregaCursa(2);
    race_->startClock();
    ride("6@08:00 3@08:10 | 6@16:00 3@16:10");
    EXPECT_EQ(listed(all), "1:6 2:3");

    show_.take(RaceReader(installation(), event_->folder()).news().value());
    EXPECT_EQ(bibs(show_.cursa()), "1:2 2:1 1:6 2:3");
    QStringList pages, leaders, places;
    for (int page = 0; page < 3; ++page, show_.seguentCategoria())
        pages << show_.categoria().category + " = " + bibs(show_.categoria());
    EXPECT_EQ(pages, QStringList({"Tots · 1-Cursa = 1:2 2:1", "Tots · 2-Cursa = 1:6 2:3", "Sub 21 = 1:6 2:3"}));
    for (const Lider& leader : show_.liders())
        leaders << QString("%1 %2").arg(leader.categoria).arg(leader.rider.dorsal);
    EXPECT_EQ(leaders, QStringList({"Tots · 1-Cursa 2", "Tots · 2-Cursa 6", "Sub 21 6"}));
    for (const Rider& rider : show_.race()->riders)
        places << QString("%1:%2").arg(rider.ClasCat).arg(rider.dorsal);
    places.sort();
    EXPECT_EQ(places, QStringList({"1:2", "1:6", "2:1", "2:3"}));
}

TEST_F(ShownLapRaceTest, ARelayTeamStaysInTheRaceOfItsFirstLegWhoeverRides)
{
    start(6, twoGroups(2), common::RaceType::skySpeed);
    run("UPDATE master SET dorsal=(id+2)/3, copa=substr('abcabc',id,1), "
        "categoria=CASE WHEN id IN (2,4) THEN 'SUB21' ELSE 'ELITE' END");
    race_->catchUp();
    for (const char* const leg : {"1@10:00", "| 1@20:00", "| 1@30:00"}) {
        ride(leg);
        listed();
        show_.take(RaceReader(installation(), event_->folder()).news().value());
        EXPECT_EQ(bibs(show_.cursa()), "1:1") << leg;
    }
}

TEST_F(ShownLapRaceTest, WhereCategoriesAreRepeatedEachGroupHasPlacesOfItsOwn)
{
    racedata::LapSetup setup = oneGroup(1);
    setup.groups.push_back(setup.groups.front());
    prepare(6, setup);
    storeSetup(*event_, setup, true);
    run("UPDATE master SET numCursa=1+dorsal/4"); // the first three ride in group 1
    open();
    race_->startClock();
    ride("4@10:00 1@10:05 5@10:10 2@10:15");
    classification_->faClasificacio();
    show_.take(RaceReader(installation(), event_->folder()).news().value());
    const struct {
        int button;
        const char* riders;
        const char* elite;
    } cases[] = {{0, "1:1 2:2 1:4 2:5", "1:1 1:4"}, {1, "1:1 2:2", "1:1"}, {2, "1:4 2:5", "1:4"}};
    for (const auto& [button, riders, elite] : cases) {
        SCOPED_TRACE(button);
        show_.chooseButton(button);
        show_.chooseCategory(0);
        EXPECT_EQ(bibs(show_.cursa()), riders);
        EXPECT_EQ(bibs(show_.categoria()), elite);
    }
    EXPECT_EQ(std::ranges::count(show_.race()->riders, 1, &Rider::ClasCat), 4);
}

TEST_F(ShownLapRaceTest, InAStageGroupsThatStartApartAreRankedByTimeAsOnTheConsole)
{
    racedata::LapSetup setup = twoGroups();
    setup.groups[1].voltes = 3;
    start(6, setup);
    event_->changeRecord([](common::RegistreCursa& record) { record.ordreGeneral = "arribada,tempstotal,dorsal;"; });
    ride("1@10:00 3@11:00 4@11:30");
    EXPECT_EQ(listed(), "1:3 2:1 3:4");
    show_.take(RaceReader(installation(), event_->folder()).news().value());
    EXPECT_EQ(bibs(show_.cursa()), "1:3 2:1 3:4");
    show_.chooseButton(1);
    EXPECT_EQ(bibs(show_.cursa()), "1:1 2:4");
}

TEST_F(ShownLapRaceTest, WhoIsALapAheadOfTheListsStillLeads)
{
    racedata::LapSetup setup = race_->timed().setup;
    setup.groups[0].voltes = 4;
    race_->gravasortida(setup, race_->timed().setup);
    ride("1@30:00");
    classification_->faClasificacio();
    ASSERT_EQ(stored(1).voltes, -1);
    show_.take(reader_->news().value());
    show_.chooseButton(1);
    EXPECT_EQ(bibs(show_.cursa()), "1:1");
}

TEST_F(ShownLapRaceTest, TheScreenOnlyTakesTheFlagBack)
{
    const auto flag = [this] { return platform::readLines(event_->file("actual.dat")).value(); };
    const QByteArray database = platform::readBytes(event_->file(files::raceDatabase)).value();
    EXPECT_EQ(flag(), QStringList({" 1 ", " 0 ", " 2 "}));
    ASSERT_TRUE(reader_->news());
    EXPECT_EQ(flag(), QStringList({" 0 ", " 0 ", " 2 "}));
    EXPECT_FALSE(reader_->news());
    EXPECT_EQ(platform::readBytes(event_->file(files::raceDatabase)), database);

    ride("2@20:30");
    classification_->faClasificacio();
    EXPECT_TRUE(reader_->news());
}

TEST_F(ShownLapRaceTest, ADriveMayAnswerWhenTheProgramHasEnded)
{
    std::optional program(common::Installation::open(common::tascor));
    RaceReader reader(*program, event_->folder());
    program.reset();
    EXPECT_TRUE(reader.news());
}

TEST_F(ShownLapRaceTest, AHalfWrittenRecordIsReadAgainOnceItIsWhole)
{
    const QString record = event_->file(files::raceRecord);
    const QByteArray whole = platform::readBytes(record).value();
    platform::writeBytes(record, whole.first(5000));
    EXPECT_THROW(reader_->news(), platform::Failure);
    platform::writeBytes(record, whole);
    EXPECT_TRUE(reader_->news());
}

}
