#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/texts.h"
#include "racedata/backups.h"
#include "racedata/texts.h"
#include "results/texts.h"
#include "road/finish_fixture.h"
#include "road/leaving.h"
#include "road/texts.h"
#include "support/killed.h"
#include "support/series/season.h"

#include <QTemporaryFile>

#include <gtest/gtest.h>

#include <unistd.h>

namespace road {

class FinishEntryTest : public FinishFixture { };

TEST_F(FinishEntryTest, ABibAndATimeAreAFinish)
{
    open(9);
    keys("4 01:00:10");
    EXPECT_EQ(entry_->boxes().focus, FinishBox::dorsal);
    keys("2");
    EXPECT_EQ(entry_->boxes().temps, "01:00:10") << "the last time is proposed";
    keys("01:00:12 6 01:06:13");
    EXPECT_EQ(list(), "4 2 6F") << "ten percent of an hour are six minutes";
    EXPECT_TRUE(entry_->problem().isEmpty());
    EXPECT_TRUE(entry_->remark().startsWith("6: "));
    EXPECT_EQ(entry_->book().limit()->text(), "01:06:11");
    EXPECT_EQ(asked_, QStringList());
    EXPECT_EQ(entry_->book().counts().missing, 6);

    // It is all there at the next start.
    start();
    EXPECT_EQ(list(), "4 2 6F");
}

TEST_F(FinishEntryTest, DoubtfulBibsAndTimesAreRefusedOrAsked)
{
    open(9);
    keys("4 01:00:10");
    const struct {
        const char* what;
        QString typed;
        FinishBox focus;
        int questions;
        QString list;
    } cases[] = {
        {"nobody has this bib", "77", FinishBox::dorsal, 0, "4"},
        {"sixty seconds", "2 01:00:60", FinishBox::temps, 0, "4"},
        {"half a time", "1:00", FinishBox::temps, 0, "4"},
        {"a time of a faster rider", "01:00:09", FinishBox::dorsal, 1, "4"},
        {"the right one", "2 01:00:11", FinishBox::dorsal, 0, "4 2"},
        {"arrived already", "4", FinishBox::dorsal, 1, "4 2"},
        {"without a time", "5 99:99:99", FinishBox::dorsal, 0, "4 2 5"},
    };
    agrees_ = false;
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        asked_.clear();
        keys(c.typed);
        EXPECT_EQ(entry_->boxes().focus, c.focus);
        EXPECT_EQ(asked_.size(), c.questions);
        EXPECT_EQ(list(), c.list);
    }
    agrees_ = true;
    keys("4 01:05:00");
    EXPECT_EQ(list(), "2 5 4") << "entered again, he arrives last";
}

TEST_F(FinishEntryTest, TiesAndFinishesWithoutTimesNeedOnlyTheBib)
{
    open(9);
    entry_->setEntersTies(true);
    EXPECT_FALSE(entry_->entersTies()) << "nobody to tie with";
    keys("4 01:00:10");
    entry_->setEntersTies(true);
    keys("7 3");
    EXPECT_EQ(list(), "4 3* 7*");
    EXPECT_EQ(rider(7)->arribada, 2);
    EXPECT_EQ(rider(7)->temps, "01:00:10");
    entry_->setEntersTies(false);
    entry_->setEntersTimes(false);
    keys("1 2");
    EXPECT_EQ(list(), "4 3* 7* 1 2");
    EXPECT_EQ(rider(2)->arribada, 5);
}

TEST_F(FinishEntryTest, WhoeverComesInWhileTheDriveIsUnpluggedIsNamedUntilHeIsStored)
{
    open(9);
    keys("4 01:00:10");
    entry_->setEntersTimes(false);
    const QString database = race().database().path();
    test::unplugDriveOf(database);
    for (const char* const bib : {"7", "3", "77"})
        try {
            keys(bib);
        } catch (const platform::Failure& failure) {
            EXPECT_EQ(failure.message(), text::driveSilent.with("C:"));
        }
    EXPECT_EQ(entry_->refusals().dorsals(), (std::vector{7, 3, 77}));
    race().lookForForeignChanges();
    entry_->refresh();
    keys("7 3");
    EXPECT_EQ(entry_->refusals().dorsals(), std::vector{77});
    EXPECT_EQ(list(), "4 7 3");
}

TEST_F(FinishEntryTest, ModesWorkOnEveryRowThatIsChosen)
{
    open(9);
    keys("4 01:00:10 2 01:00:20 6 01:00:30 8 01:00:40");
    EXPECT_FALSE(entry_->canPress(EntryMode::laps)) << "no laps on the road";

    press(2, EntryMode::tie);
    choose(6);
    EXPECT_EQ(list(), "4 2* 6* 8");
    EXPECT_EQ(rider(6)->arribada, 2);

    entry_->press(EntryMode::bonus);
    EXPECT_FALSE(entry_->canPress(EntryMode::remove));
    EXPECT_FALSE(entry_->accepts(FinishBox::dorsal));
    keys("00:00:10");
    choose(4);
    keys("00:00:06");
    EXPECT_EQ(rider(6)->bonifManual, "00:00:10") << "another rider's bonus takes none away";
    EXPECT_EQ(rider(4)->bonifTemps, "00:00:06");
    choose(6);
    keys("-");
    EXPECT_EQ(rider(6)->bonifTemps, "");
    entry_->press(EntryMode::bonus);

    entry_->press(EntryMode::penalty);
    keys("00:00:20");
    EXPECT_EQ(rider(6)->penalTemps, "00:00:20") << "the rider of the bonus, not the last one";
    entry_->press(EntryMode::penalty);

    press(8, EntryMode::edit);
    EXPECT_EQ(edited_, 8);

    entry_->press(EntryMode::remove);
    EXPECT_EQ(list(), "4 2* 6*");
    choose(4);
    EXPECT_EQ(list(), "2* 6*");
    EXPECT_EQ(entry_->book().arrivals().onTheRoad().size(), 7u);
    agrees_ = false;
    choose(6);
    EXPECT_EQ(list(), "2* 6*");
    EXPECT_TRUE(asked_.last().endsWith(text::deletedWithArrival.with("Penalització 00:00:20")));
    entry_->goToDorsal();
    EXPECT_EQ(entry_->mode(), EntryMode::finishes);
}

TEST_F(FinishEntryTest, WithdrawnRidersHaveAListOfTheirOwn)
{
    open(9, [](common::RegistreCursa& record) { record.numEtapa = 3; });
    keys("4 01:00:10");
    entry_->press(EntryMode::withdrawn);
    EXPECT_FALSE(entry_->canPress(EntryMode::tie));
    keys("7 2");
    EXPECT_EQ(list(), "2R 7R");
    EXPECT_EQ(rider(7)->etapaRet, 3);
    keys("010020");
    EXPECT_EQ(entry_->problem(), QString(text::timeBehindWithdrawal.with("010020", 2)));
    entry_->press(EntryMode::remove);
    EXPECT_EQ(list(), "7R") << "the rider entered last was the current one";

    entry_->cancel();
    EXPECT_NE(entry_->refusals().reasons(), QStringList()) << "only the next Esc wipes them away";
    keys("9 01:00:30");
    EXPECT_EQ(list(), "4 9");
}

TEST_F(FinishEntryTest, ACopiedRiderIsPutInFrontOfAnother)
{
    open(9);
    keys("4 01:00:10 2 01:00:20 6 01:00:30 8 01:20:00 1 01:21:00");
    move(8, 2);
    EXPECT_EQ(list(), "4 8F 2 6 1F") << "his own time decides whether he was too late";
    const QString movesBack = text::hisTimeMovesHimBack.with(text::canviarTemps);
    EXPECT_TRUE(entry_->remark().endsWith(movesBack)) << "his time does not fit there, and ranks him";
    EXPECT_EQ(entry_->copiedDorsal(), 0);
    move(4, 6, FinishEntry::Copied::kept);
    EXPECT_EQ(list(), "8F 2 4 6 1F") << "the first in the list does not win by his time";
    EXPECT_EQ(entry_->copiedDorsal(), 4);

    open(9);
    keys("4 01:00:10 2 01:00:20 6 01:00:20 8 01:01:00");
    agrees_ = false;
    move(2, 8);
    EXPECT_EQ(list(), "4 2 6 8");
    EXPECT_EQ(entry_->refusals().reasons(), QStringList(text::riderNotMoved.with(2)))
        << "whoever types on reads it later";
    agrees_ = true;
    move(2, 8);
    EXPECT_EQ(list(), "4 6 2 8");
    EXPECT_EQ(entry_->refusals().reasons(), QStringList());
    EXPECT_EQ(entry_->remark(), "") << "the last of his group keeps its time";
    race().changeRecord([](common::RegistreCursa& record) { record.ordreGeneral = "arribada;"; });
    move(8, 4);
    EXPECT_EQ(entry_->remark(), QString(text::miraTempsCorredorNoSemblaCorrecte)) << "the order of arrival ranks";
    keys("1 01:06:30");
    move(4, 8);
    EXPECT_TRUE(entry_->remark().endsWith(text::limitPutsOut.with("1"))) << "he was inside with the winner before";
}

TEST_F(FinishEntryTest, LapsAndHundredthsAreAskedWhereTheyCount)
{
    openCircuit(9, 5, Type::gynkama);
    keys("4 2 01:00:10 12,5");
    EXPECT_EQ(rider(4)->voltes, 2);
    EXPECT_EQ(rider(4)->centesimes, 125);
    choose(4);
    EXPECT_EQ(entry_->boxes().centesimes, "12,5");
    entry_->press(EntryMode::laps);
    keys("1");
    EXPECT_EQ(rider(4)->voltesP, 1);
    entry_->press(EntryMode::time);
    keys("01:00:11 100");
    EXPECT_EQ(rider(4)->temps, "01:00:10") << "a hundred hundredths are a second";
    keys("99.9");
    EXPECT_EQ(rider(4)->centesimesTotals, 999);

    keys("7 0 01:00:20 10");
    press(4, EntryMode::time);
    keys("01:00:11 30");
    EXPECT_EQ(entry_->boxes().temps, "01:00:20") << "of the next rider, who rode alone";
}

TEST_F(FinishEntryTest, EscAmongTheWithdrawnClearsTheBibThatWasJustRefusedAndElseLeavesThem)
{
    open(9);
    const struct {
        const char* typed;
        bool leaves;
    } cases[] = {{"", true}, {"77", false}, {"88", false}, {"88 8", true}, {"88 8 8", true}, {"8 88", false}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.typed);
        keys("77"); // a finish
        entry_->press(EntryMode::withdrawn);
        keys(c.typed);
        entry_->cancel();
        EXPECT_EQ(entry_->showsWithdrawn(), !c.leaves);
        EXPECT_EQ(entry_->refusals().reasons().isEmpty(), !c.leaves);
        entry_->cancel();
        EXPECT_FALSE(entry_->showsWithdrawn());
    }
    entry_->press(EntryMode::withdrawn);
    EXPECT_EQ(list(), "8R");
}

TEST_F(FinishEntryTest, WhoIsPutInBetweenOthersKeepsHisTimeWhereItFits)
{
    for (const auto& [rider, time] : {std::pair("3", "01:00:50"), {"4", "01:00:00"}}) {
        open(9);
        keys("1 01:00:00 2 01:00:50 3 01:00:50 4 01:02:00");
        press(2, EntryMode::insert);
        keys(rider);
        EXPECT_EQ(entry_->boxes().temps, time) << rider;
    }
}

TEST_F(FinishEntryTest, WhoeverArrivesOnceMoreIsToldTheWholeTimeThatHeLeaves)
{
    open(9, Type::gynkama);
    keys("4 00:01:03 07 7 00:01:04 12,5 8 00:01:05 0");
    agrees_ = false;
    keys("4 7 8");
    ASSERT_EQ(asked_.size(), 3);
    EXPECT_TRUE(asked_[0].contains("(1º, 00:01:03,07)")) << asked_[0].toStdString();
    EXPECT_TRUE(asked_[1].contains("(2º, 00:01:04,125)")) << asked_[1].toStdString();
    EXPECT_TRUE(asked_[2].contains("(3º, 00:01:05)")) << asked_[2].toStdString();
}

TEST_F(FinishEntryTest, EscapeLeadsBack)
{
    open(9);
    keys("4 01:00:10 2");
    entry_->cancel();
    EXPECT_EQ(entry_->boxes().focus, FinishBox::dorsal);
    EXPECT_EQ(entry_->boxes().dorsal, "2");
    entry_->cancel();
    EXPECT_EQ(entry_->boxes(), FinishBoxes());
    press(4, EntryMode::time);
    entry_->cancel();
    EXPECT_TRUE(entry_->isPressed(EntryMode::time));
    entry_->cancel();
    EXPECT_FALSE(entry_->isPressed(EntryMode::time));
    EXPECT_EQ(rider(4)->temps, "01:00:10");
}

TEST_F(FinishEntryTest, WhoeverWaitsForHisTimeIsNamedWhenTheOfficialTurnsToSomethingElse)
{
    const struct {
        const char* what;
        std::function<void()> turns;
        bool isNamed = true;
    } cases[] = {
        {"a row", [this] { entry_->select(0); }},
        {"a row that is corrected", [this] { entry_->choose(0); }},
        {"the box that seeks a bib", [this] { entry_->search("4"); }},
        {"a button", [this] { entry_->press(EntryMode::insert); }},
        {"the list of the withdrawn", [this] { entry_->press(EntryMode::withdrawn); }},
        {"the menu", [this] { entry_->doOnce(EntryMode::time); }},
        {"who is still on the road", [this] { entry_->pick(5); }},
        {"how riders are entered", [this] { entry_->setEntersTimes(false); }},
        {"ties", [this] { entry_->setEntersTies(true); }},
        {"the box for bibs", [this] { entry_->goToDorsal(); }},
        {"a digit in the list", [this] { entry_->awaitDorsal(); }},
        {"himself", [this] { entry_->pick(7); }, false},
        {"a bib that is not in the list", [this] { entry_->search("8"); }, false},
        {"another computer, which has entered him",
            [this] {
                sql("UPDATE master SET retirat='',arribada=3,temps='01:00:30' WHERE dorsal=7");
                entry_->refresh();
                entry_->select(0);
            },
            false},
        {"Esc",
            [this] {
                entry_->cancel();
                entry_->select(0);
            },
            false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        open(9);
        keys("4 01:00:10 2 01:00:20 7");
        c.turns();
        const QStringList named = c.isNamed ? QStringList(text::finishNotEntered.with(7)) : QStringList();
        EXPECT_EQ(entry_->refusals().reasons(), named);
    }
    open(9);
    keys("4 01:00:10 2");
    entry_->select(0);
    entry_->goToDorsal();
    keys("2 01:00:20");
    EXPECT_TRUE(entry_->refusals().reasons().isEmpty());
    press(4, EntryMode::time);
    entry_->select(1);
    EXPECT_TRUE(entry_->refusals().reasons().isEmpty()) << "whose time was to be corrected has one";
}

TEST_F(FinishEntryTest, APickedRiderIsEnteredOnce)
{
    open(9);
    keys("4 01:00:10");
    pickTwice(7);
    EXPECT_EQ(list(), "4 7");
    entry_->setEntersTimes(false);
    pickTwice(2);
    EXPECT_EQ(list(), "4 7 2");
}

TEST_F(FinishEntryTest, APickEndsACorrection)
{
    open(9);
    keys("4 01:00:10");
    entry_->press(EntryMode::time);
    entry_->pick(7);
    keys("01:00:20");
    EXPECT_EQ(rider(4)->temps, "01:00:10");
    EXPECT_EQ(rider(7)->temps, "01:00:20");
}

TEST_F(FinishEntryTest, EachRaceOfAMeetingHasItsTypeItsRidersAndItsLimit)
{
    open(9, [this](common::RegistreCursa& record) {
        record.categoriaCursa = installation().word(common::RaceCategory::escoles);
        record.particioProves = 2;
        record.grup(1).categories = "'ELITE')";
        record.grup(1).titol = installation().word(common::RaceType::linea);
        record.grup(2).categories = "'SUB23')";
        record.grup(2).titol = installation().word(common::RaceType::gynkama);
    });
    EXPECT_EQ(entry_->book().number(), 1);
    EXPECT_FALSE(entry_->book().withThousandths());
    EXPECT_EQ(entry_->book().counts().registered, 3);
    keys("2");
    EXPECT_EQ(entry_->problem(), text::bibRidesInOtherRace.with(2, 2));
    EXPECT_FALSE(entry_->notRegistered()) << "nobody enters him twice";
    start(2);
    EXPECT_TRUE(entry_->book().withThousandths());
    keys("2 00:01:10 5");
    handOverFinish(entry_->book());
    EXPECT_EQ(race().record().modalitat, installation().word(common::RaceType::gynkama));
    EXPECT_TRUE(race().record().ordreGeneral.startsWith("voltes,tempstotal"));
    EXPECT_EQ(race().record().inscrits, 9) << "the main window shows the whole event";
}

TEST_F(FinishEntryTest, TheBonusesOfAStageFollowThePlaces)
{
    test::Season tour(installation(), test::Season::Kind::stages);
    tour.set([](common::RegistreChallenge& series) { series.bonifArribada = "1006"; });
    const auto notYet = [](int bib) { return test::unplaced(bib, racedata::Status::notArrived); };
    tour.addRace({notYet(1), notYet(2), notYet(3), notYet(4)});
    race_ = tour.race(1);
    start();
    const auto bonuses
        = [this] { return rider(1)->bonifTemps + '/' + rider(2)->bonifTemps + '/' + rider(3)->bonifTemps; };
    keys("2 01:00:10 3 01:00:12");
    EXPECT_EQ(bonuses(), "/00:00:10/00:00:06");
    doOnce(2, EntryMode::insert);
    keys("1 01:00:08");
    EXPECT_EQ(bonuses(), "00:00:10/00:00:06/");
    EXPECT_EQ(ridersOf(race())[1].bonifTemps, "00:00:06");

    platform::writeBytes(platform::joined(tour.folder(), files::seriesRecord), "damaged");
    keys("4 01:00:20");
    EXPECT_EQ(list(), "1 2 3 4");
    EXPECT_EQ(bonuses(), "00:00:10/00:00:06/");
}

TEST_F(FinishEntryTest, LeavingStoresWhatOthersNeed)
{
    open(9);
    keys("4 04:00:00 2 04:00:20 6 05:00:00");
    press(2, EntryMode::bonus);
    keys("00:00:10");
    handOverFinish(entry_->book());
    const common::RegistreCursa& record = race().record();
    EXPECT_EQ(record.classificats, 2);
    EXPECT_EQ(record.foraControl, 1);
    EXPECT_EQ(record.retirats, 6);
    EXPECT_EQ(record.grup(1).tempsGuanyador, "04:00:00");
    EXPECT_DOUBLE_EQ(record.grup(1).mitjana, 35.62);
    EXPECT_EQ(ridersOf(race())[1].bonifTemps, "00:00:10") << "a race of one day has only bonuses by hand";
    const auto inBackup = [&] {
        return race().database().number("SELECT count(*) FROM " + racedata::automaticBackup + " WHERE dorsal<100");
    };
    EXPECT_EQ(inBackup(), 9);

    for (const char* loss : {"UPDATE master SET retirat='A',dorsal=dorsal+100", "DELETE FROM master"}) {
        sql(loss);
        handOverFinish(entry_->book());
        EXPECT_EQ(inBackup(), 9) << "all that is left after " << loss;
    }
}

TEST_F(FinishEntryTest, WhateverMomentTheProgramIsKilledWhatWasOnScreenIsThere)
{
    open(400);
    QTemporaryFile screen;
    ASSERT_TRUE(screen.open());
    // A busy computer gets later moments, until somebody has arrived.
    for (int moment = 30; moment <= (entry_->book().counts().arrived > 0 ? 150 : 30'000); moment *= 2) {
        const int before = entry_->book().counts().arrived;
        test::killedDuring(
            [&, bib = before]() mutable {
                // The child opens the race anew: no connection survives a fork.
                if (bib == before) {
                    race_ = std::make_shared<common::Race>(installation(), race_->folder());
                    start();
                }
                bib = std::min(bib + 1, 400); // the last one crosses again and again
                keys(QString("%1 01:00:00").arg(bib));
                const QByteArray shown = QByteArray::number(bib) + '\n';
                [[maybe_unused]] const auto written = ::write(screen.handle(), shown.constData(), size_t(shown.size()));
            },
            moment);
        start();
        screen.seek(0);
        for (const QByteArray& bib : screen.readAll().split('\n'))
            EXPECT_TRUE(bib.isEmpty() || rider(bib.toInt())->hasArrived()) << bib.toStdString();
        const int arrived = entry_->book().counts().arrived;
        EXPECT_TRUE(arrived == 0 || entry_->rows().back()->arribada == arrived);
    }
    EXPECT_GT(entry_->book().counts().arrived, 0);
}

}
