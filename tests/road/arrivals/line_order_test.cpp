#include "common/stored_names.h"
#include "racedata/backups.h"
#include "racedata/texts.h"
#include "riders/changes/list_changes.h"
#include "riders/texts.h"
#include "road/arrivals/start_offsets.h"
#include "road/finish_fixture.h"
#include "road/leaving.h"
#include "road/notices/bib_check.h"
#include "road/texts.h"

#include <gtest/gtest.h>

namespace road {

class LineOrder : public FinishFixture { };

TEST_F(LineOrder, InTheWholeEventEachRaceKeepsItsNumbersAndItsLimit)
{
    const auto twoRaces = [](common::RegistreCursa& record) {
        test::splitInTwo(record, "'ELITE')", "'SUB23')");
        record.numGrups = 3; // nobody has chosen the categories of the third
    };
    open(9, twoRaces, 2);
    keys("2 02:00:00");
    entry_->setEntersTies(true);
    keys("5 8");

    start(0);
    keys("1 01:00:00 4 01:00:05 7 01:30:00");
    EXPECT_EQ(asked_, QStringList());
    EXPECT_EQ(list(), "2 5* 8* 1 4 7F") << "who was there before, and then who came in";
    EXPECT_EQ(rider(1)->arribada, 1);
    EXPECT_EQ(rider(8)->arribada, 2);
    keys("3");
    EXPECT_EQ(entry_->problem(), text::riderIsNotAdmitted.with("El dorsal 3", "SUB21")) << "he rides in neither race";
    handOverFinish(entry_->book());
    EXPECT_EQ(race().record().grup(1).tempsGuanyador, "01:00:00");
    EXPECT_EQ(race().record().grup(2).tempsGuanyador, "02:00:00");
}

TEST_F(LineOrder, TheListOfAWholeEventStandsInTheOrderAtTheLineWhereverItIsCorrected)
{
    openEvent(15);
    keys("2 01:00:00 1 01:00:00 5 01:00:10 4 01:00:20 8 01:00:30");
    EXPECT_EQ(list(), "2 1 5 4 8");
    EXPECT_EQ(entry_->currentRow(), 4);

    const auto insert = [this](int dorsal, int before) {
        press(before, EntryMode::insert);
        keys(QString::number(dorsal));
        const QString proposed = entry_->boxes().temps;
        keys(proposed);
        return proposed;
    };
    EXPECT_EQ(insert(11, 4), "01:00:10") << "4 rides in the other race";
    EXPECT_EQ(insert(7, 8), "01:00:20") << "the last of his race, but not of all";
    insert(4, 4);
    EXPECT_EQ(list(), "2 1 5 11 4 7 8") << "in front of himself he keeps his place";
    doOnce(5, EntryMode::remove);
    EXPECT_EQ(insert(10, 11), "01:00:10") << "who was misread";
    EXPECT_EQ(list(), "2 1 10 11 4 7 8");

    move(8, 10);
    EXPECT_EQ(list(), "2 1 8 10 11 4 7");
    EXPECT_TRUE(asked_.last().contains(" 2")) << "his place in his own race";
    keys("13 01:00:40 5 01:00:40");
    EXPECT_EQ(list(), "2 1 8 10 11 4 7 13 5");
    press(13, EntryMode::time);
    keys("01:00:41");
    EXPECT_EQ(entry_->boxes().dorsal + u' ' + entry_->boxes().temps, "5 01:00:41") << "he came in with 13";
    keys("01:00:41");
    EXPECT_EQ(rider(5)->arribada, 4);
    EXPECT_EQ(rider(13)->arribada, 5);

    start(0);
    EXPECT_EQ(list(), "2 1 8 10 11 4 7 13 5");
}

TEST_F(LineOrder, AWholeEventThatIsOpenedAgainStandsInTheOrderAtTheLine)
{
    openEvent(18);
    const auto insert = [this](int dorsal, int before) {
        press(before, EntryMode::insert);
        keys(QString::number(dorsal) + " 01:47:10");
    };
    keys("1 01:47:10 2 01:47:10 4 01:47:10 7 01:47:10 5 01:47:10"); // a bunch of both races
    start(0); // 8 had to be registered first
    EXPECT_EQ(list(), "1 2 4 7 5");
    insert(8, 7);
    EXPECT_EQ(rider(8)->arribada, 2);
    EXPECT_EQ(rider(5)->arribada, 3);
    start(0);
    EXPECT_EQ(list(), "1 2 4 8 7 5");

    start(2); // nobody sees there who of the other race is around
    insert(11, 2);
    keys("14 01:47:12");
    start(0);
    EXPECT_EQ(list(), "1 11 2 4 8 7 5 14") << "by their times, and where their race has them";
    keys("10 01:47:13 8 01:47:13");
    start(0);
    EXPECT_EQ(list(), "1 11 2 4 7 5 14 10 8") << "whoever crosses again leaves his old place";

    doOnce(10, EntryMode::remove); // a misread bib
    start(1);
    keys("10 01:47:11");
    start(0);
    EXPECT_EQ(list(), "1 11 2 4 7 5 10 14 8") << "and so does whoever comes in unseen";
}

TEST_F(LineOrder, WhoeverChangesRacesStandsAmongThoseWithHisTimeAsHeHasCrossedTheLine)
{
    openEvent(18);
    const std::vector<int> arrived = {1, 2, 4, 5, 7, 8, 10, 11};
    sql("UPDATE master SET difTemps='0:10:00' WHERE categoria='SUB23'");
    start(0);
    for (const int dorsal : arrived)
        keys(QString("%1 01:47:10").arg(dorsal));
    restaDifTemps(entry_->book());
    press(8, EntryMode::tie);
    choose(10);
    choose(11);
    const struct {
        int dorsal;
        const char* category;
        const char* places;
        bool isGuessed;
    } changes[] = {
        {7, "SUB23", "1 1 2 2 3 4 3 4", false}, {5, "ELITE", "1 1 2 3 2 3 4 3", false},
        {7, "ELITE", "1 1 2 3 4 2 5 2", false}, // comes back, behind 5 too
        {10, "SUB23", "1 1 2 3 4 2 4 2", true}, // was tied with both 8 and 11, and parts them not
    };
    const auto numbers = [&] {
        start(0);
        QStringList shown;
        for (const int dorsal : arrived)
            shown << QString::number(rider(dorsal)->arribada);
        return shown.join(u' ');
    };
    for (const auto& [dorsal, category, places, isGuessed] : changes) {
        SCOPED_TRACE(dorsal);
        const QString remark
            = posa(riders::RiderTable(race_), ridersOf(race())[size_t(dorsal - 1)], "categoria", category);
        EXPECT_EQ(remark.contains(text::orderOfArrivalGuessed.with(dorsal)), isGuessed);
        EXPECT_EQ(numbers(), places);
        EXPECT_EQ(rider(dorsal)->temps, category == QString("SUB23") ? "01:37:10" : "01:47:10");
    }
    racedata::changeRaces(race(), [](common::RegistreCursa& record) { record.numGrups = 0; });
    EXPECT_EQ(numbers(), "1 2 3 4 5 6 8 6") << "one race";
}

TEST_F(LineOrder, WhoeverChangesRacesStandsAsHeCrossedThoughSomebodyBehindWasGivenABetterTime)
{
    openEvent(12);
    keys("1 01:47:10 5 01:47:10 2 01:47:20 4 01:47:20 7 01:50:00");
    press(7, EntryMode::time); // a puncture in the last kilometres
    keys("01:47:10");
    for (const int dorsal : {2, 5})
        posa(riders::RiderTable(race_), ridersOf(race())[size_t(dorsal - 1)], "categoria", "ELITE");
    start(1);
    EXPECT_EQ(list(), "1 5 2 4 7");
}

TEST_F(LineOrder, WhoeverWasOutOfTheRaceForAMomentHasHisPlaceAsBefore)
{
    open(9);
    keys("4 01:00:00 2 01:00:00 9 01:00:00 1 01:00:00 7 01:00:00 6 01:00:00");
    press(9, EntryMode::tie);
    choose(1);
    const auto numbers = [&] {
        QStringList shown;
        for (const int dorsal : {4, 2, 9, 1, 7, 6, 3})
            shown << QString::number(rider(dorsal)->arribada);
        return shown.join(u' ');
    };
    const auto move = [&](int dorsal, const char* category) {
        posa(riders::RiderTable(race_), ridersOf(race())[size_t(dorsal - 1)], "categoria", category);
        start(0);
    };
    for (const int dorsal : {2, 1, 7})
        move(dorsal, "JUNIO");
    keys("3 01:00:00");
    for (const int dorsal : {7, 1, 2})
        move(dorsal, dorsal == 2 ? "SUB23" : "ELITE");
    EXPECT_EQ(numbers(), "1 2 3 3 5 6 7") << "wrong categories of riders";

    const QString categories = race().record().categoriesProva;
    for (const QString& admitted : {QString("'SUB21')"), categories}) {
        racedata::changeRaces(race(), [&](common::RegistreCursa& record) { record.categoriesProva = admitted; });
        start(0);
    }
    EXPECT_EQ(numbers(), "1 2 3 3 5 6 7") << "wrong categories of the race";
}

TEST_F(LineOrder, TheOrderAtTheLineIsThatOfAllComputersAndOutlastsADeletedList)
{
    openEvent(9);
    FinishEntry there(std::make_shared<common::Race>(installation(), race().folder()), 0, {}, clock_);
    for (const auto& [here, other] : {std::pair(5, 4), std::pair(2, 1)}) {
        keys(QString("%1 01:00:00").arg(here));
        there.entraArribada(other, {common::RaceTime::parse(u"01:00:00")});
    }
    race().store(common::Change::riders, [](platform::Transaction& t) {
        racedata::copiaSeguretatTaula(t, tables::riders, racedata::automaticBackup);
        racedata::buidarTaula(t, tables::riders);
    });
    start(0);
    EXPECT_EQ(list(), "");
    race().store(common::Change::riders,
        [](platform::Transaction& t) { racedata::replaceByBackup(t, tables::riders, racedata::automaticBackup); });
    start(0);
    EXPECT_EQ(list(), "5 4 2 1");
}

TEST_F(LineOrder, WhereNobodyIsEnteredAmongOthersTheTimesTellWhoCrossedFirst)
{
    openEvent(15, 1);
    keys("1 01:00:00 4 01:00:20 7 01:00:30");
    start(2);
    keys("2 01:00:00 5 01:00:10 8 01:00:30");
    start(0);
    EXPECT_EQ(list(), "1 2 5 4 7 8");
    press(4, EntryMode::insert);
    keys("11 01:00:15");
    EXPECT_EQ(list(), "1 2 5 11 4 7 8");
    start(0);
    EXPECT_EQ(list(), "1 2 5 11 4 7 8");
}

TEST_F(LineOrder, WhoeverWasTypedLastStandsLastInAWholeEventThoughOthersAreEnteredElsewhere)
{
    openEvent(15);
    keys("2 01:00:00 1 01:00:00");
    FinishEntry there(std::make_shared<common::Race>(installation(), race().folder()), 1, {}, clock_);
    there.entraArribada(4, {common::RaceTime::parse(u"01:00:10")});
    keys("5 01:00:10");
    EXPECT_EQ(list(), "2 1 4 5");
}

TEST_F(LineOrder, WhoeverIsEnteredInOneRaceAloneStandsInTheWholeEventByTheClock)
{
    openEvent(15);
    QObject::connect(race_.get(), &common::Race::changed, race_.get(), [this] { entry_->refresh(); }); // as the window
    const auto change = [this](int number) {
        const auto earlier = std::move(entry_);
        start(number);
        entry_->goOnBehind(*earlier);
    };
    keys("1 01:00:00 2 01:00:05 5 01:00:20");
    change(1);
    keys("4 01:00:10 7 01:00:20");
    change(0);
    EXPECT_EQ(list(), "1 2 4 5 7");
    keys("8 01:00:20");
    EXPECT_EQ(list(), "1 2 4 5 7 8");
    move(8, 5);
    entry_->refresh();
    EXPECT_EQ(list(), "1 2 4 8 5 7") << "in the same second he stays where he was";
}

TEST_F(LineOrder, RidersOfTwoRacesMayHaveOneBib)
{
    open(9, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23','SUB21')"); });
    sql("UPDATE master SET dorsal=(SELECT count(*) FROM master other WHERE other.id<=master.id"
        " AND (other.categoria='ELITE')=(master.categoria='ELITE'))");
    start(2);
    keys("1 021000 2 021000");
    start();
    entry_->setEntersTimes(false);
    keys("99");
    EXPECT_EQ(entry_->problem(), aboutBib(99, text::noEstaInscrit));
    start(1);
    keys("1 020000 2 020000");
    start();
    EXPECT_EQ(list(), "1 2 1 2");
    entry_->select(3);
    entry_->copy();
    entry_->select(2);
    entry_->paste(FinishEntry::Copied::kept);
    EXPECT_EQ(list(), "1 2 2 1");
}

TEST_F(LineOrder, RidersOfOtherRacesTellTwoGroupsThatCrossedTogetherApart)
{
    openEvent(15);
    keys("2 01:00:00");
    entry_->setEntersTies(true);
    keys("1 5 4");
    entry_->setEntersTies(false);
    keys("8 01:00:00");
    entry_->setEntersTies(true);
    keys("11 7 7 10");
    EXPECT_EQ(list(), "2 1* 5* 4* 8 11* 7* 10*");
    EXPECT_EQ(rider(4)->arribada, 1);
    EXPECT_EQ(rider(7)->arribada, 3);
    EXPECT_EQ(rider(10)->arribada, 3);
}

TEST_F(LineOrder, ASlipThatIsDeletedCutsNobodyOffFromThoseWithWhomHeCrossed)
{
    openEvent(9);
    keys("2 01:00:00");
    entry_->setEntersTies(true);
    keys("1 5 8");
    doOnce(5, EntryMode::remove);
    entry_->goToDorsal();
    keys("4");
    EXPECT_EQ(rider(1)->arribada, 1);
    EXPECT_EQ(rider(4)->arribada, 1);
}

}
