#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/backups.h"
#include "racedata/laps/lap_field.h"
#include "racedata/texts.h"
#include "results/run/classification_run.h"
#include "riders/changes/list_changes.h"
#include "riders/texts.h"
#include "road/entry_prompts.h"
#include "road/finish_entry.h"
#include "road/official/bib_check.h"
#include "road/texts.h"
#include "sprints/points_race.h"
#include "support/killed.h"
#include "support/office.h"
#include "support/series/season.h"
#include "support/set_clock.h"

#include <QRegularExpression>
#include <QTemporaryFile>

#include <gtest/gtest.h>

#include <unistd.h>

namespace road {

using racedata::Finisher;

class FinishEntryTest : public test::Office {
protected:
    void open(int riders, const std::function<void(common::RegistreCursa&)>& settings = {}, int number = 0)
    {
        race_ = this->race(riders);
        if (settings)
            race_->changeRecord(settings);
        start(number);
    }
    void openCircuit(int riders, int laps)
    {
        open(riders, [laps](common::RegistreCursa& record) {
            record.tipusEscenari = "Circuito";
            record.grup(1).voltes = laps;
        });
    }
    void start(int number = 0)
    {
        Official official;
        official.agrees = [this](const EntryDoubt& doubt) {
            asked_ << (doubt.shown.isEmpty() ? QString(doubt.text) : doubt.shown);
            return agrees_;
        };
        official.edits = [this](const Finisher& rider) { edited_ = rider.dorsal; };
        entry_ = std::make_unique<FinishEntry>(race_, number, official, clock_);
    }
    common::Race& race() { return *race_; }
    using test::Office::race;

    /// Each word is typed where the focus is, and Enter. The box for times puts the colons in.
    void keys(const QString& words)
    {
        static const QRegularExpression time(R"(^(\d\d)(\d\d)(\d\d)$)");
        for (QString word : words.split(u' ')) {
            if (entry_->boxes().focus == FinishBox::list && word != "-")
                entry_->awaitDorsal();
            const FinishBox focus = entry_->boxes().focus;
            if (focus == FinishBox::temps)
                word.replace(time, R"(\1:\2:\3)");
            entry_->enter(focus, word == "-" ? "" : word);
        }
    }
    /// "4 2* 7*F": bibs in the order of the list, ties, and who was too late.
    QString list() const
    {
        QStringList texts;
        for (const auto& rider : entry_->rows())
            texts << QString::number(rider->dorsal) + rider->exequoArr + letterOf(rider->retirat);
        return texts.join(u' ');
    }
    FinishEntry::Row rider(int dorsal) const { return entry_->book().arrivals().withDorsal(dorsal).at(0); }
    void choose(int dorsal)
    {
        const auto rows = entry_->rows();
        for (size_t i = 0; i < rows.size(); ++i)
            if (rows[i]->dorsal == dorsal)
                return entry_->choose(int(i));
        FAIL() << dorsal;
    }

    test::SetClock clock_;
    std::shared_ptr<common::Race> race_;
    std::unique_ptr<FinishEntry> entry_;
    QStringList asked_;
    bool agrees_ = true;
    int edited_ = 0;
};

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

TEST_F(FinishEntryTest, AgainstTheClockTheFastestCountsNotTheFirst)
{
    open(9, [&](common::RegistreCursa& record) {
        record.modalitat = installation().word(common::RaceType::contrarrellotgeIndividual);
    });
    entry_->book().setPercent(10);
    keys("1 01:00:00 - 2 00:50:00 - 3 00:54:00 -");
    EXPECT_EQ(asked_, QStringList());
    EXPECT_EQ(list(), "1F 2 3");
    EXPECT_EQ(entry_->book().winner()->text(), "00:50:00");

    choose(2);
    entry_->doOnce(EntryMode::time);
    keys("01:02:00 -");
    EXPECT_EQ(asked_, QStringList());
    EXPECT_EQ(list(), "1F 2F 3");
}

TEST_F(FinishEntryTest, AgainstTheClockNobodyIsGivenTheTimeOfAnotherRider)
{
    open(9, [&](common::RegistreCursa& record) {
        record.modalitat = installation().word(common::RaceType::contrarrellotgeIndividual);
    });
    keys("1 01:00:00 -");
    entry_->pick(2); // who has not started stands there too
    entry_->pickAgain();
    keys("- -");
    EXPECT_EQ(list(), "1");
    keys("3 - - 01:00:20 -");
    EXPECT_EQ(list(), "1 3");
}

TEST_F(FinishEntryTest, ADownhillRunThatIsTypedCountsForItsTotal)
{
    open(3, [&](common::RegistreCursa& record) {
        record.modalitat = installation().word(common::RaceType::contrarrellotgeIndividual);
        record.categoriaCursa = installation().word(common::RaceCategory::descens);
    });
    const auto places = [this] {
        const auto results = results::ferClassificacioCursa(race());
        QStringList shown;
        for (const racedata::Rider& rider : results.front().riders)
            shown << QString("%1 %2-%3").arg(rider.dorsal).arg(rider.tempsTotal).arg(rider.centesimesTotals);
        return shown.join(u' ');
    };
    start();
    keys("1 00:02:04 12,3 2 00:02:03 50");
    EXPECT_EQ(places(), "2 00:02:03-500 1 00:02:04-123");

    choose(2);
    entry_->doOnce(EntryMode::penalty);
    keys("00:00:10");
    EXPECT_EQ(places(), "1 00:02:04-123 2 00:02:13-500");

    // Once the second run has times, one from here would go over that of the first.
    race().store(common::Change::finishes, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET temps2='00:02:01',centesimes2=20 WHERE dorsal=2");
    });
    start();
    keys("3");
    EXPECT_EQ(entry_->problem(), aboutBib(3, text::isTimedInRuns));
    for (const EntryMode mode : {EntryMode::time, EntryMode::remove}) {
        choose(1);
        entry_->doOnce(mode);
        EXPECT_EQ(entry_->problem(), aboutBib(1, text::isTimedInRuns));
        EXPECT_EQ(entry_->boxes().focus, FinishBox::list);
    }
    choose(2);
    entry_->doOnce(EntryMode::penalty);
    keys("00:00:01");
    EXPECT_EQ(places(), "2 00:02:02-20 1 00:02:04-123");
}

TEST_F(FinishEntryTest, WhoeverIsTakenOutOfTheWithdrawnOfADownhillHasBothRunsAgainAndStartsInTheSecond)
{
    open(5, [&](common::RegistreCursa& record) {
        record.modalitat = installation().word(common::RaceType::contrarrellotgeIndividual);
        record.categoriaCursa = installation().word(common::RaceCategory::descens);
    });
    race().store(common::Change::finishes, [](platform::Transaction& transaction) {
        transaction.run(
            "UPDATE master SET retirat='',arribada=dorsal,puntometro=dorsal,orden2=6-dorsal,temps='00:03:1'||dorsal,"
            "centesimes=777,tempsArribada='00:10:00:000',temps2='00:03:33',centesimes2=105,"
            "tempsTotal='00:03:1'||dorsal,centesimesTotals=777 WHERE dorsal<4");
        transaction.run("UPDATE master SET retirat='R',orden2=0 WHERE dorsal=4");
    });
    const auto results = [this] {
        const auto classified = results::ferClassificacioCursa(race());
        QStringList shown;
        for (const racedata::Rider& rider : classified.front().riders)
            shown << QString::number(rider.dorsal) + ": " + rider.temps + ' ' + rider.temps2 + ' ' + rider.tempsTotal;
        return shown;
    };
    const QStringList before = results();
    start();
    entry_->press(EntryMode::withdrawn);
    keys("2");
    EXPECT_EQ(results().size(), 2);
    start();
    entry_->press(EntryMode::withdrawn);
    EXPECT_EQ(list(), "2R 4R");
    choose(2);
    entry_->doOnce(EntryMode::remove);
    EXPECT_EQ(results(), before);
    EXPECT_EQ(entry_->remark(), QString(text::hasHisTimesAgain.with(2)));

    entry_->doOnce(EntryMode::remove);
    EXPECT_EQ(rider(4)->retirat, racedata::Status::notArrived);
    EXPECT_EQ(rider(4)->orden2, 6) << "behind the last one";
    EXPECT_EQ(entry_->remark(), QString(text::startsLastInSecondRun.with(4)));
    EXPECT_EQ(rider(5)->orden2, 0) << "nobody took him out of the withdrawn";
}

TEST_F(FinishEntryTest, WhoeverGetsHisFirstRunOfADownhillAfterTheDrawStartsInTheSecond)
{
    open(3, [&](common::RegistreCursa& record) {
        record.modalitat = installation().word(common::RaceType::contrarrellotgeIndividual);
        record.categoriaCursa = installation().word(common::RaceCategory::descens);
    });
    keys("1 00:02:04 12");
    EXPECT_EQ(rider(1)->orden2, 0) << "no second run yet";
    race().store(common::Change::finishes,
        [](platform::Transaction& transaction) { transaction.run("UPDATE master SET orden2=dorsal WHERE dorsal<3"); });
    start();
    keys("3 00:02:05 13");
    EXPECT_EQ(entry_->remark(), QString(text::startsLastInSecondRun.with(3)));
    keys("2 00:02:06 14");
    EXPECT_EQ(entry_->remark(), QString());
    EXPECT_EQ(std::tuple(rider(1)->orden2, rider(2)->orden2, rider(3)->orden2), std::tuple(1, 2, 3));
}

TEST_F(FinishEntryTest, WhoeverIsTakenOutOfTheWithdrawnOfATimeTrialStandsWhereHisTimePutsHim)
{
    open(4, [&](common::RegistreCursa& record) {
        record.modalitat = installation().word(common::RaceType::contrarrellotgeIndividual);
    });
    keys("1 00:50:00 - 2 00:51:00 - 3 00:52:00 -");
    entry_->press(EntryMode::withdrawn);
    keys("2 4");
    for ([[maybe_unused]] const int comesBack : {4, 2})
        entry_->doOnce(EntryMode::remove);
    entry_->press(EntryMode::withdrawn);
    EXPECT_EQ(list(), "1 2 3");
    EXPECT_EQ(rider(4)->retirat, racedata::Status::notArrived);
}

TEST_F(FinishEntryTest, AnInsertionAsksForNoTimeWhereNobodyHasOne)
{
    open(9,
        [&](common::RegistreCursa& record) { record.modalitat = installation().word(common::RaceType::eliminacio); });
    keys("4 2 7");
    choose(2);
    entry_->doOnce(EntryMode::insert);
    keys("5 8");
    EXPECT_EQ(list(), "4 5 2 7 8");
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

TEST_F(FinishEntryTest, WhoeverHasTheTimeOfALappedRiderHasLapsOfHisOwnAndHisAreNamed)
{
    const std::pair<const char*, std::function<void(int)>> ways[] = {
        {"without times",
            [this](int dorsal) {
                entry_->setEntersTimes(false);
                keys(QString::number(dorsal));
            }},
        {"tied",
            [this](int dorsal) {
                entry_->setEntersTies(true);
                keys(QString::number(dorsal));
            }},
        {"picked",
            [this](int dorsal) {
                entry_->pick(dorsal);
                entry_->pickAgain();
            }},
        {"with an Enter that accepts the time",
            [this](int dorsal) {
                keys(QString::number(dorsal));
                keys(entry_->boxes().voltes);
                keys(entry_->boxes().temps);
            }},
    };
    for (const auto& [way, comesIn] : ways) {
        SCOPED_TRACE(way);
        open(9, [](common::RegistreCursa& record) { record.tipusEscenari = "Circuito"; });
        keys("4 0 01:02:15 8 1 01:02:23");
        for (const int dorsal : {7, 5}) {
            comesIn(dorsal);
            EXPECT_EQ(rider(dorsal)->voltes, 0);
            EXPECT_EQ(entry_->remark(), text::lapsLostAtSameTime.with(8, 1));
        }
        entry_->setEntersTimes(true);
        keys("6 0 01:02:40");
        comesIn(9);
        EXPECT_EQ(entry_->remark(), "");
    }
}

TEST_F(FinishEntryTest, WhoeverIsTooLateByAMisreadBibIsToldHowHeComesIn)
{
    openCircuit(9, 8);
    entry_->book().setPercent(5);
    keys("5 0 02:00:00 8 1 02:01:31 8 02:02:28");
    EXPECT_TRUE(messageOf(*entry_).contains(text::howLateRidersComeIn)) << messageOf(*entry_).toStdString();
    choose(8);
    entry_->doOnce(EntryMode::remove);
    entry_->goToDorsal();
    keys("8 0 02:02:28");
    EXPECT_EQ(list(), "5 8");
    EXPECT_FALSE(messageOf(*entry_).contains(text::howLateRidersComeIn)) << messageOf(*entry_).toStdString();
}

TEST_F(FinishEntryTest, WhoeverArrivesOnceMoreIsNotComparedWithHisFormerArrival)
{
    open(9, [](common::RegistreCursa& record) { record.tipusEscenari = "Circuito"; });
    keys("4 0 02:01:20 8 1 02:01:31");
    entry_->setEntersTimes(false);
    keys("8");
    EXPECT_EQ(rider(8)->voltes, 0);
    EXPECT_EQ(entry_->remark(), "");
}

TEST_F(FinishEntryTest, WhoeverArrivesOnceMoreIsProposedTheTimeOfTheLastThoughHisRowIsTheCurrentOne)
{
    open(9);
    keys("4 010010 2 010020");
    entry_->select(0);
    entry_->enter(FinishBox::dorsal, "4"); // begun before the row was clicked
    EXPECT_EQ(entry_->boxes().temps, "01:00:20");
}

TEST_F(FinishEntryTest, WhoeverComesInAfterAMisreadBibHadHisArrivalLosesNoneOfItsLapsAndTheQuestionNamesThem)
{
    for (const bool isInserted : {false, true}) {
        open(9, [](common::RegistreCursa& record) { record.tipusEscenari = "Circuito"; });
        keys("4 0 01:02:15 8 1 01:02:31 5 0 01:03:10");
        if (isInserted) {
            choose(5);
            entry_->doOnce(EntryMode::insert);
        }
        asked_.clear();
        keys("8");
        EXPECT_TRUE(asked_.join(u' ').contains(text::losesItsLaps.with(1)));
        keys(entry_->boxes().voltes);
        keys("01:03:10");
        EXPECT_EQ(rider(8)->voltes, 0);
    }
}

TEST_F(FinishEntryTest, LapsThatAreTypedWhereNobodyAsksForThemStayNamedAsTheFinisherWhomTheyHaveMade)
{
    const QString named = text::lapsOrNextFinisher.with(1, 9);
    const struct {
        const char* what;
        bool isCircuit;
        const char* typed;
        bool isNamed;
    } cases[] = {
        {"laps lost", true, "16 9 1 12", true},
        {"as many as hardly anybody loses", true, "16 9 3 12", false},
        {"no laps are asked for here", false, "16 9 1 12", false},
        {"nobody is in front of him", true, "1 9 12", false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        open(20, [&](common::RegistreCursa& record) { record.tipusEscenari = c.isCircuit ? "Circuito" : "Carretera"; });
        entry_->setEntersTimes(false);
        keys(c.typed);
        EXPECT_EQ(list(), c.typed);
        EXPECT_EQ(entry_->refusals().reasons(), c.isNamed ? QStringList(named) : QStringList());
    }

    open(20, [](common::RegistreCursa& record) { record.tipusEscenari = "Circuito"; });
    entry_->setEntersTimes(false);
    keys("9");
    entry_->pick(1);
    EXPECT_EQ(entry_->refusals().reasons(), QStringList()) << "he was chosen by his name";
    keys("2");
    choose(2);
    entry_->doOnce(EntryMode::remove);
    choose(1);
    entry_->doOnce(EntryMode::laps);
    EXPECT_EQ(entry_->refusals().reasons(), QStringList(text::lapsOrNextFinisher.with(2, 1)));
    keys("2");
    EXPECT_EQ(rider(1)->voltes, 2);
    EXPECT_EQ(entry_->refusals().reasons(), QStringList()) << "he has them now";

    open(20, [](common::RegistreCursa& record) { record.tipusEscenari = "Circuito"; });
    entry_->setEntersTimes(false);
    agrees_ = false;
    keys("1 12 1");
    EXPECT_TRUE(entry_->problem().endsWith(text::lapsOfTheOneBefore.with(12))) << "1 has come in already";
    keys("010020");
    EXPECT_EQ(entry_->remark(), text::timesAreOff);

    keys("9 4 010030");
    EXPECT_TRUE(entry_->refusals().reasons().contains(text::lapsOrNextFinisher.with(4, 9))) << "4 is still on the road";
    keys("8 010040 11 010050");
    const QStringList reasons = entry_->refusals().reasons();
    EXPECT_FALSE(reasons.contains(text::lapsOrNextFinisher.with(11, 8))) << "nobody loses as many";
    EXPECT_FALSE(reasons.filter("«010040»").isEmpty()) << "the time of 8 is still wrong";
}

TEST_F(FinishEntryTest, WhatTheSprintsOfAPointsRaceHaveGivenAndTakenOutlastsAnArrival)
{
    open(9, [this](common::RegistreCursa& record) {
        record.tipusEscenari = "Circuito";
        record.modalitat = installation().word(common::RaceType::sprintsPerPunts);
    });
    race().store(common::Change::finishes, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET puntos=10,Pllocs=2,voltes=1,voltesP=1 WHERE dorsal=4");
    });
    start();
    keys("1 0 01:00:00");
    entry_->setEntersTimes(false);
    for (const char* moment : {"typed without laps and time", "and once more, after a mistake"}) {
        SCOPED_TRACE(moment);
        keys("4");
        EXPECT_EQ(rider(4)->arribada, 2);
        EXPECT_EQ((std::vector{rider(4)->puntos, rider(4)->Pllocs, rider(4)->voltes, rider(4)->voltesP}),
            (std::vector{10, 2, 1, 1}));
        choose(4);
        entry_->doOnce(EntryMode::remove);
        EXPECT_EQ(list(), "1");
        entry_->goToDorsal();
    }
}

TEST_F(FinishEntryTest, ALapThatTheSprintsHaveCountedOutlastsAnEnterThatOffersIt)
{
    open(9, [this](common::RegistreCursa& record) {
        record.tipusEscenari = "Circuito";
        record.modalitat = installation().word(common::RaceType::sprintsPerPunts);
    });
    sprints::PointsRace there(std::make_shared<common::Race>(installation(), race().folder()), racedata::EventRace{});
    const auto behind = [&](int dorsal) { return std::pair(rider(dorsal)->voltes, rider(dorsal)->voltesP); };
    const auto keyWithOfferedLaps = [&](const QString& dorsal) {
        keys(dorsal);
        entry_->enter(FinishBox::voltes, entry_->boxes().voltes);
    };
    there.gainLap({5, 6});
    there.changeLaps(4, &racedata::Rider::voltesP, 2);
    entry_->refresh();
    for (const char* dorsal : {"5", "4"}) {
        keyWithOfferedLaps(dorsal);
        keys("01:00:00");
    }
    EXPECT_EQ(behind(5), std::pair(0, 0));
    EXPECT_EQ(behind(4), std::pair(3, 3));
    keyWithOfferedLaps("7");
    there.loseLap({7});
    keys("01:00:20");
    EXPECT_EQ(behind(7), std::pair(2, 2)) << "it was given while he was typed";

    there.withdraw(5);
    there.withdraw(6);
    entry_->refresh();
    keyWithOfferedLaps("8");
    keys("01:00:30");
    there.loseLap({9});
    entry_->refresh();
    EXPECT_EQ(behind(8), std::pair(0, 1)) << "who had gained the lap has left";
    EXPECT_EQ(behind(3), std::pair(0, 1));
    EXPECT_EQ(behind(9), std::pair(1, 2));
}

TEST_F(FinishEntryTest, AnInsertionEndsAfterOneRider)
{
    for (const bool withTimes : {true, false}) {
        SCOPED_TRACE(withTimes);
        open(9);
        keys("4 01:00:10 2 01:00:20 6 01:20:00");
        choose(2);
        entry_->press(EntryMode::insert);
        EXPECT_TRUE(prompt(*entry_).endsWith("2"));
        entry_->setEntersTimes(withTimes);
        keys(withTimes ? "8 01:00:15" : "8");
        EXPECT_EQ(list(), "4 8 2 6F");
        EXPECT_FALSE(entry_->isPressed(EntryMode::insert));
        EXPECT_EQ(entry_->currentRow(), 1);
        entry_->setEntersTimes(true);
        keys("9 01:21:00");
        EXPECT_EQ(list(), "4 8 2 6F 9F");
    }
}

TEST_F(FinishEntryTest, TheQuestionAboutALateRiderSaysThatHeWillStandBehindHisGroup)
{
    open(9);
    keys("4 01:00:10 2 01:00:10 6 01:00:20");
    agrees_ = false;
    keys("8 01:00:15");
    keys("9 01:00:10");
    ASSERT_EQ(asked_.size(), 2);
    EXPECT_EQ(asked_[0], text::aquestTempsEsInferiorAAnterior);
    EXPECT_TRUE(asked_[1].endsWith(text::standsBehindHisGroup.with(9))) << asked_[1].toStdString();
    EXPECT_TRUE(asked_[1].startsWith(text::aquestTempsEsInferiorAAnterior.trimmed()));

    race().changeRecord(
        [](common::RegistreCursa& record) { record.ordreGeneral = "arribada,tempstotal,centesimesTotals,dorsal;"; });
    keys("9 01:00:10");
    EXPECT_TRUE(asked_[2].endsWith(text::standsBehindEverybody.with(9))) << "as in a stage race";
}

TEST_F(FinishEntryTest, WhoeverIsPutInAtATimeThatDoesNotFitHisPlaceIsAskedAbout)
{
    open(9);
    keys("4 01:00:10 2 01:00:20 6 01:00:20");
    choose(2);
    entry_->press(EntryMode::insert);
    agrees_ = false;
    keys("8 010009 010021");
    EXPECT_EQ(asked_, QStringList({text::aquestTempsEsInferiorAAnterior, text::aquestTempsEsSuperiorAlPosterior}));
    EXPECT_EQ(list(), "4 2 6");
    keys("010015");
    EXPECT_EQ(list(), "4 8 2 6");
    EXPECT_EQ(entry_->remark(), "");
}

TEST_F(FinishEntryTest, WhoeverIsPutInBetweenTwoGroupsHasTheTimeOfOneAndTheOtherIsNamed)
{
    open(9);
    keys("4 01:00:10 2 01:00:20 6 01:00:20");
    const auto remarkOn = [this](int dorsal, int behind) {
        choose(behind);
        entry_->press(EntryMode::insert);
        keys(QString::number(dorsal));
        keys(entry_->boxes().temps);
        return entry_->remark();
    };
    EXPECT_EQ(remarkOn(8, 2), QString(text::timeOfOneNeighbour.with(8, 4, "01:00:10", 2, "01:00:20")));
    EXPECT_EQ(remarkOn(9, 6), "") << "in the middle of a group";
    EXPECT_EQ(remarkOn(7, 4), "") << "the first of all";
}

TEST_F(FinishEntryTest, WhoeverTakesThePlaceOfADeletedRiderIsProposedHisTime)
{
    open(9);
    keys("4 01:00:10 2 01:00:20 6 01:00:30");
    choose(2);
    entry_->doOnce(EntryMode::remove);
    entry_->press(EntryMode::insert);
    keys("8");
    keys(entry_->boxes().temps);
    EXPECT_EQ(list(), "4 8 6");
    EXPECT_EQ(rider(8)->temps, "01:00:20");
    choose(6);
    entry_->press(EntryMode::insert);
    keys("2");
    EXPECT_EQ(entry_->boxes().temps, "01:00:20") << "as everywhere, that of the rider in front";
    keys("01:00:25");

    choose(6);
    entry_->doOnce(EntryMode::remove);
    entry_->goToDorsal();
    keys("7");
    EXPECT_EQ(entry_->boxes().temps, "01:00:30") << "who came in last was misread, or came in with him";
    keys("01:00:31");
    choose(4);
    entry_->doOnce(EntryMode::remove);
    choose(7);
    entry_->press(EntryMode::insert);
    keys("3");
    EXPECT_EQ(entry_->boxes().temps, "01:00:25") << "he is put in elsewhere";
    keys("01:00:26");

    choose(7);
    entry_->doOnce(EntryMode::remove);
    entry_->setEntersTies(true);
    keys("9");
    EXPECT_EQ(rider(9)->temps, "01:00:26") << "he is tied with the last one";
}

TEST_F(FinishEntryTest, WhoeverComesInBehindADeletionIsProposedTheTimeOfTheLastOfAllRaces)
{
    open(9, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    keys("2 01:20:00 5 01:20:10 1 01:20:20");
    choose(5);
    entry_->doOnce(EntryMode::remove);
    entry_->goToDorsal();
    entry_->pick(8);
    entry_->pickAgain();
    EXPECT_EQ(rider(8)->temps, "01:20:20");
}

TEST_F(FinishEntryTest, WhoeverIsPickedTwiceForAGapHasTheTimeOfOneRiderWhoseLapsAreNamed)
{
    open(9, [](common::RegistreCursa& record) { record.tipusEscenari = "Circuito"; });
    keys("4 0 01:00:10 2 1 01:00:20 6 2 01:00:30");
    const auto insertInFrontOf6 = [this](int dorsal) {
        choose(6);
        entry_->press(EntryMode::insert);
        entry_->pick(dorsal);
        entry_->pickAgain();
        EXPECT_TRUE(entry_->remark().endsWith(text::lapsLostAtSameTime.with(2, 1)));
        return QString("%1 -%2").arg(rider(dorsal)->temps).arg(rider(dorsal)->voltes);
    };
    EXPECT_EQ(insertInFrontOf6(8), "01:00:20 -0") << "that of the one in front";
    choose(8);
    entry_->doOnce(EntryMode::remove);
    choose(2);
    entry_->doOnce(EntryMode::remove);
    EXPECT_EQ(insertInFrontOf6(5), "01:00:20 -0") << "that of the deleted one";
}

TEST_F(FinishEntryTest, BehindAnInsertionRidersAreEnteredAsTheyWereBefore)
{
    for (const bool ties : {false, true}) {
        SCOPED_TRACE(ties);
        open(9);
        keys("4 01:00:10");
        ties ? entry_->setEntersTies(true) : entry_->setEntersTimes(false);
        keys("2");
        choose(4);
        entry_->press(EntryMode::insert);
        keys("8");
        EXPECT_EQ(entry_->remark(), QString(text::insertedNeedsTime.with(8)));
        keys("01:00:09 6 9");
        EXPECT_EQ(list(), ties ? "8 4 2* 6* 9*" : "8 4 2 6 9");
    }
}

TEST_F(FinishEntryTest, TimesAreCorrectedInAChainUntilTheLastRider)
{
    open(9);
    keys("4 01:00:10 2 01:00:10 6 01:00:30");
    choose(4);
    entry_->press(EntryMode::time);
    keys("01:00:05");
    EXPECT_TRUE(asked_.isEmpty()) << "the first row is compared with the next only";
    EXPECT_EQ(entry_->boxes().dorsal, "2");
    EXPECT_EQ(entry_->boxes().temps, "01:00:05") << "they came in together";
    agrees_ = false;
    keys("01:00:04");
    EXPECT_EQ(asked_.size(), 1) << "the second row is compared with the first";
    keys("01:00:40");
    EXPECT_EQ(entry_->boxes().temps, "01:00:30") << "he came in by himself";
    keys("01:00:41");
    EXPECT_EQ(asked_.size(), 1) << "the next one is corrected as well";
    EXPECT_EQ(rider(6)->temps, "01:00:41");
    EXPECT_FALSE(entry_->isPressed(EntryMode::time));
    EXPECT_EQ(entry_->boxes(), FinishBoxes());

    choose(2);
    entry_->doOnce(EntryMode::time);
    keys("01:00:30");
    EXPECT_EQ(entry_->boxes().focus, FinishBox::list) << "from the menu it is one rider only";
    EXPECT_EQ(rider(2)->temps, "01:00:30");
}

TEST_F(FinishEntryTest, TimesAreTypedBehindTheBibsAndOneThatIsRefusedTellsFromWhereTheyMayBeWrong)
{
    open(9);
    entry_->setEntersTimes(false);
    keys("4 2 6 8");
    choose(4);
    entry_->press(EntryMode::time);
    keys("01:00:10 01:00:2 01:00:30 01:00:40");
    EXPECT_TRUE(asked_.isEmpty()) << "nobody behind has a time yet";
    EXPECT_EQ(rider(2)->temps, "01:00:30");
    EXPECT_EQ(entry_->refusals().reasons(), QStringList(text::timeRefusedInChain.with("01:00:2", 2)));
    EXPECT_EQ(entry_->boxes().dorsal, "8");

    // Riders without a time hide nobody who has one.
    choose(6);
    agrees_ = false;
    keys("01:00:29");
    EXPECT_EQ(asked_.size(), 1);
    entry_->press(EntryMode::time);
    entry_->setEntersTimes(true);
    keys("9 01:00:35");
    EXPECT_EQ(asked_.size(), 2) << "8 has no time, but 6 was later";
}

TEST_F(FinishEntryTest, WhereThereWasATimeForEverybodyNoneOfThemIsToBeRepeated)
{
    open(9);
    keys("4 01:00:10 2 01:00:20 6 01:00:30 77");
    choose(4);
    entry_->press(EntryMode::time);
    keys("01:00:1 01:00:11 01:00:21 01:00:3");
    EXPECT_EQ(entry_->refusals().reasons().size(), 3);
    keys("01:00:31");
    EXPECT_EQ(entry_->refusals().dorsals(), std::vector({77}));
}

TEST_F(FinishEntryTest, ModesWorkOnEveryRowThatIsChosen)
{
    open(9);
    keys("4 01:00:10 2 01:00:20 6 01:00:30 8 01:00:40");
    EXPECT_FALSE(entry_->canPress(EntryMode::laps)) << "no laps on the road";

    choose(2);
    entry_->press(EntryMode::tie);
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

    choose(8);
    entry_->press(EntryMode::edit);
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

TEST_F(FinishEntryTest, ABibKeyedDuringACorrectionReachesItsOwnRider)
{
    open(9);
    keys("4 01:00:10 2 01:00:20 6 01:00:30");
    entry_->press(EntryMode::penalty);
    agrees_ = false;
    keys("2 00:00:10");
    EXPECT_EQ(rider(2)->penalTemps + '/' + rider(6)->penalTemps, "00:00:10/") << "typed over the proposed rider's time";
    entry_->awaitDorsal();
    keys("4 00:00:20");
    EXPECT_EQ(rider(4)->penalTemps, "00:00:20") << "typed over the list";
    entry_->search("6");
    keys("00:00:30");
    EXPECT_EQ(rider(6)->penalTemps, "00:00:30") << "sought by his bib";

    choose(6);
    keys("9");
    EXPECT_EQ(entry_->boxes().focus, FinishBox::list) << "nobody gets the time that was meant for 9";
    EXPECT_FALSE(entry_->problem().isEmpty());
    entry_->awaitDorsal();
    asked_.clear();
    keys("9 01:00:40");
    EXPECT_EQ(list(), "4 2 6 9");
    EXPECT_TRUE(asked_.isEmpty());
}

TEST_F(FinishEntryTest, ANumberThatIsTypedForABonusOrPenaltyIsSecondsUnlessTheOfficialSaysThatItIsABib)
{
    open(9);
    keys("4 01:00:10 2 01:00:20 6 01:00:30");
    choose(6);
    for (const EntryMode mode : {EntryMode::bonus, EntryMode::penalty}) {
        entry_->press(mode);
        keys("2");
        EXPECT_EQ(asked_.last(), text::secondsOrBib.with(2, 6));
        entry_->press(mode);
    }
    EXPECT_EQ(rider(6)->bonifManual + '/' + rider(6)->penalTemps, "00:00:02/00:00:02");
    EXPECT_EQ(rider(2)->bonifManual + '/' + rider(2)->penalTemps, "/");

    asked_.clear();
    for (const int seconds : {15, 75}) { // nobody has such a bib
        SCOPED_TRACE(seconds);
        entry_->press(EntryMode::penalty);
        keys(QString::number(seconds));
        EXPECT_EQ(rider(6)->penalTemps, common::RaceTime::ofSeconds(seconds).text());
        EXPECT_EQ(entry_->remark(), seconds == 75 ? text::secondsGiven.with(6, 75) : QString());
        entry_->press(EntryMode::penalty);
    }
    EXPECT_EQ(asked_, QStringList());

    entry_->press(EntryMode::bonus);
    agrees_ = false;
    keys("4 6");
    EXPECT_EQ(asked_, QStringList(text::secondsOrBib.with(4, 6))) << "4 is the bib, so 6 is none";
    EXPECT_EQ(entry_->remark(), text::secondsGiven.with(4, 6));
    entry_->awaitDorsal();
    keys("2 4");
    EXPECT_EQ(rider(4)->bonifManual + '/' + rider(2)->bonifManual, "00:00:06/00:00:04");
    entry_->awaitDorsal();
    keys("4 0");
    EXPECT_EQ(rider(4)->bonifManual + '/' + entry_->problem(), "/") << "taken away";
    EXPECT_EQ(asked_.size(), 1);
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

TEST_F(FinishEntryTest, WhoeverIsTypedForAMisreadBibHasItsTimeThoughItsOwnRiderWasRefusedMeanwhile)
{
    open(9);
    keys("5 01:00:00 7 01:00:10");
    agrees_ = false;
    keys("7 010050");
    agrees_ = true;
    choose(7);
    entry_->doOnce(EntryMode::remove);
    entry_->goToDorsal();
    keys("3");
    EXPECT_EQ(entry_->boxes().temps, "01:00:10");
}

TEST_F(FinishEntryTest, WhoDidNotStartStaysSoWhateverHisTeamDoes)
{
    open(4,
        [&](common::RegistreCursa& record) { record.modalitat = installation().word(common::RaceType::resistencia); });
    race().store(common::Change::riders, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET dorsal=(dorsal+1)/2");
        transaction.run("UPDATE master SET retirat='R',IRM='DNS' WHERE id=2");
    });
    start();
    const auto team = [this] {
        QStringList members;
        for (const auto& rider : entry_->book().arrivals().withDorsal(1))
            members << letterOf(rider->retirat) + rider->IRM + rider->temps;
        return members.join(u' ');
    };
    entry_->press(EntryMode::withdrawn);
    keys("1");
    EXPECT_EQ(team(), "R RDNS");
    keys("1");
    EXPECT_EQ(entry_->problem(), aboutBib(1, text::estaRetirat));
    for (const char* expected : {"A RDNS", "A A"}) {
        entry_->select(0);
        entry_->doOnce(EntryMode::remove);
        EXPECT_EQ(team(), expected);
        EXPECT_EQ(entry_->refusals().reasons(), QStringList()) << "his bib may be entered again";
    }
}

TEST_F(FinishEntryTest, TheWayBackOfAWithdrawnRiderIsToldBehindHisOwnRefusal)
{
    open(9);
    entry_->press(EntryMode::withdrawn);
    keys("6 7");
    entry_->press(EntryMode::withdrawn);
    keys("6 7 88");
    const QString said = messageOf(*entry_);
    const auto at = [&](const QString& words) { return said.indexOf(words); };
    EXPECT_LT(at(aboutBib(7, text::estaRetirat)), at(text::howWithdrawnComeBack)) << said.toStdString();
    EXPECT_LT(at(text::howWithdrawnComeBack), at(aboutBib(88, text::noEstaInscrit)));
    EXPECT_EQ(said.count(text::howWithdrawnComeBack), 1);
}

TEST_F(FinishEntryTest, WhoLeftAStageRaceEarlierIsNotSentBackFromTheWithdrawnOfThisStage)
{
    open(9, [](common::RegistreCursa& record) {
        record.setCompetition(common::Competition::stageRace);
        record.numEtapa = 2;
    });
    entry_->press(EntryMode::withdrawn);
    keys("6 7");
    entry_->press(EntryMode::withdrawn);
    race_->store({}, [](platform::Transaction& t) { t.run("UPDATE master SET etapaRet=1 WHERE dorsal=7"); });
    entry_->refresh();
    keys("7");
    EXPECT_TRUE(messageOf(*entry_).contains(text::leftInStage.with(1))) << messageOf(*entry_).toStdString();
    keys("6");
    EXPECT_TRUE(messageOf(*entry_).contains(text::howWithdrawnComeBack));
}

TEST_F(FinishEntryTest, WhoseFinishWasRefusedForHisStatusStaysNamedUntilItIsTypedAgain)
{
    open(9);
    keys("4 01:00:00 6 01:20:00 6 01:20:10");
    entry_->press(EntryMode::withdrawn);
    keys("7");
    entry_->press(EntryMode::withdrawn);
    keys("7 01:00:20");
    EXPECT_TRUE(messageOf(*entry_).contains(text::howWithdrawnComeBack));
    entry_->press(EntryMode::withdrawn);
    keys("7"); // looked up by his bib
    entry_->press(EntryMode::remove);
    EXPECT_FALSE(messageOf(*entry_).contains(text::howWithdrawnComeBack));
    entry_->press(EntryMode::withdrawn);
    choose(6);
    entry_->doOnce(EntryMode::remove);
    entry_->goToDorsal();
    const QStringList named = {text::stillToBeEntered.with(6), text::tooLongForBib.with("01:20:10"),
        text::stillToBeEntered.with(7), text::tooLongForBib.with("01:00:20")};
    EXPECT_EQ(entry_->refusals().reasons(), named);
    keys("7 01:00:20 6 01:00:30");
    EXPECT_EQ(list(), "4 7 6");
    EXPECT_EQ(entry_->refusals().dorsals(), std::vector({0, 0}));
}

TEST_F(FinishEntryTest, WhoWasRefusedOutsideTheLimitIsNotToBeEnteredAgainOnceHeIsWithinIt)
{
    open(5);
    entry_->book().setPercent(1);
    keys("1 01:00:00 2 01:02:00 2");
    EXPECT_EQ(entry_->refusals().reasons(), QStringList(aboutBib(2, text::jaEstaForaDeControl)));
    entry_->book().setPercent(10);
    entry_->goOnWith(entry_->refusals());
    EXPECT_EQ(entry_->refusals().reasons(), QStringList(aboutBib(2, text::jaHaArribat)));
}

TEST_F(FinishEntryTest, AMisreadBibThatTheOfficialHasTakenBackIsNoPartOfTheNextOne)
{
    open(40);
    keys("3 01:00:00 5 01:00:05");
    agrees_ = false;
    keys("3 7 01:00:10");
    EXPECT_EQ(list(), "3 5 7");
    EXPECT_EQ(entry_->refusals().dorsals(), std::vector({3})) << "and not 37, whom nobody has typed";

    agrees_ = true;
    openCircuit(9, 5);
    keys("3 - 010000 5 - 010005");
    agrees_ = false;
    keys("3 1 010012");
    EXPECT_EQ(list(), "3 5 1") << "which are no laps of 3";
}

TEST_F(FinishEntryTest, WhoWasRefusedWithATimeIsPutInWithItWhereItFits)
{
    open(20);
    keys("9 01:03:45");
    agrees_ = false;
    keys("16 01:03:10"); // earlier than the one before
    agrees_ = true;
    keys("- 17 01:03:50");
    choose(9);
    entry_->doOnce(EntryMode::time);
    keys("01:02:45");
    choose(17);
    entry_->doOnce(EntryMode::insert);
    keys("16");
    EXPECT_EQ(entry_->boxes().temps, "01:03:10");
    entry_->cancel();

    keys("77 010320"); // registered only now
    platform::Transaction registration(race().database());
    registration.run("UPDATE master SET dorsal=77 WHERE dorsal=15");
    registration.commit();
    entry_->refresh();
    choose(17);
    entry_->doOnce(EntryMode::insert);
    keys("77");
    EXPECT_EQ(entry_->boxes().temps, "01:03:20");
}

TEST_F(FinishEntryTest, ACopiedRiderIsPutInFrontOfAnother)
{
    open(9);
    keys("4 01:00:10 2 01:00:20 6 01:00:30 8 01:20:00 1 01:21:00");
    const auto copyTo = [&](int from, int to, FinishEntry::Copied afterwards) {
        choose(from);
        entry_->copy();
        choose(to);
        entry_->paste(afterwards);
    };
    copyTo(8, 2, FinishEntry::Copied::forgotten);
    EXPECT_EQ(list(), "4 8F 2 6 1F") << "his own time decides whether he was too late";
    EXPECT_FALSE(entry_->remark().isEmpty()) << "his time does not fit there";
    EXPECT_EQ(entry_->copiedDorsal(), 0);
    copyTo(4, 6, FinishEntry::Copied::kept);
    EXPECT_EQ(list(), "8F 2 4 6 1F") << "the first in the list does not win by his time";
    EXPECT_EQ(entry_->copiedDorsal(), 4);

    open(9);
    keys("4 01:00:10 2 01:00:20 6 01:00:20 8 01:01:00");
    copyTo(2, 8, FinishEntry::Copied::forgotten);
    EXPECT_EQ(list(), "4 6 2 8");
    EXPECT_EQ(entry_->remark(), "") << "the last of his group keeps its time";
}

TEST_F(FinishEntryTest, LapsAndHundredthsAreAskedWhereTheyCount)
{
    open(9, [this](common::RegistreCursa& record) {
        record.tipusEscenari = "Circuito";
        record.modalitat = installation().word(common::RaceType::gynkama);
        record.grup(1).voltes = 5;
    });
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
    choose(4);
    entry_->press(EntryMode::time);
    keys("01:00:11 30");
    EXPECT_EQ(entry_->boxes().temps, "01:00:20") << "of the next rider, who rode alone";
}

TEST_F(FinishEntryTest, ANewTimeKeepsNoHundredthsOfTheOldOne)
{
    const struct {
        const char* what;
        std::function<void(FinishEntry&)> enterTime;
        int centesimes;
    } cases[] = {
        {"another time", [](FinishEntry& entry) { entry.enter(FinishBox::temps, "00:02:10"); }, 0},
        {"the same one typed again", [](FinishEntry& entry) { entry.enterTyped("00:02:00"); }, 0},
        {"the one that stood there", [](FinishEntry& entry) { entry.enter(FinishBox::temps, "00:02:00"); }, 50},
    };
    for (const auto& [what, enterTime, centesimes] : cases) {
        SCOPED_TRACE(what);
        open(9, [this](common::RegistreCursa& record) {
            record.modalitat = installation().word(common::RaceType::gynkama);
        });
        keys("4 000200 5");
        choose(4);
        entry_->press(EntryMode::time);
        enterTime(*entry_);
        entry_->enter(FinishBox::centesimes, entry_->boxes().centesimes); // Enter alone
        EXPECT_EQ(rider(4)->centesimes, centesimes);
    }
}

TEST_F(FinishEntryTest, TheHundredthsBehindARefusedBibAreNobodysBib)
{
    open(9, [this](common::RegistreCursa& record) {
        record.tipusEscenari = "Circuito";
        record.modalitat = installation().word(common::RaceType::gynkama);
    });
    keys("1 000045 30 20 000044 4 2 000046 15 3 000047 08");
    EXPECT_EQ(list(), "1 2 3");
    EXPECT_EQ(rider(2)->temps, "00:00:46");
    EXPECT_EQ(entry_->refusals().reasons().last(), "El dorsal 20 no està inscrit (000044 · 4)");
    keys("20 000048 5 000049 - 6 000050 -"); // who keys no hundredths
    EXPECT_EQ(list(), "1 2 3 5 6");
    keys("20 000051 - 7 000052 -");
    EXPECT_EQ(rider(7)->temps, "00:00:52");
    keys("8 000076 4 9 000053 12"); // a time that nobody can read
    EXPECT_EQ(list(), "1 2 3 5 6 7 9");
}

TEST_F(FinishEntryTest, WhoIsOutsideTheLimitWithdrawsOnceHisFinishIsDeleted)
{
    open(9);
    keys("4 01:00:00 6 01:20:00");
    entry_->press(EntryMode::withdrawn);
    keys("6");
    EXPECT_TRUE(messageOf(*entry_).contains(text::howLateRidersWithdraw));
    entry_->press(EntryMode::withdrawn);
    choose(6);
    entry_->doOnce(EntryMode::remove);
    entry_->press(EntryMode::withdrawn);
    EXPECT_FALSE(messageOf(*entry_).contains(text::howLateRidersWithdraw));
    keys("6");
    EXPECT_EQ(rider(6)->retirat, racedata::Status::withdrawn);
}

TEST_F(FinishEntryTest, WhoRidesAgainstTheClockHasTheTimeThatWasKeyedForHimOrNone)
{
    const struct {
        const char* what;
        const char* typed;
        const char* finish;
    } cases[] = {
        {"Enter struck twice behind the bib", "7 - 021554 60", "02:15:54 600"},
        {"the same, and no hundredths", "7 - 021554 -", "02:15:54 0"},
        {"the time keyed twice", "7 02:15:54 021554 60", "02:15:54 600"},
        {"two times, and either may be his", "7 02:15:50 021554 60", " 0"},
        {"in the same second as the one before", "7 02:15:36 60", "02:15:36 600"},
        {"hundredths put right", "7 02:15:54 600 60", "02:15:54 600"},
        {"Enter left out in front of them", "7 02:15:5403", " 0"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        open(20, [&](common::RegistreCursa& record) {
            record.modalitat = installation().word(common::RaceType::contrarrellotgeIndividual);
        });
        keys("19 02:15:36 67");
        keys(c.typed);
        keys("8 02:16:00 12");
        EXPECT_EQ(rider(7)->temps + u' ' + QString::number(rider(7)->centesimes), c.finish);
        EXPECT_EQ(rider(8)->temps + u' ' + QString::number(rider(8)->centesimes), "02:16:00 120");
        EXPECT_EQ(entry_->refusals().has(7), !rider(7)->hasArrived());
    }
}

TEST_F(FinishEntryTest, WhoeverCameInWithARefusedRiderIsProposedHisTime)
{
    open(9);
    keys("1 01:30:00 99 013400 98 2");
    EXPECT_EQ(entry_->boxes().temps, "01:34:00");
    keys("01:34:00 3 01:34:60 4");
    EXPECT_TRUE(entry_->refusals().reasons().last().endsWith(text::lookAtThoseWithHim)) << "nobody can read that of 3";
    keys("01:35:00 5");
    EXPECT_EQ(entry_->boxes().temps, "01:35:00");
}

TEST_F(FinishEntryTest, ATimeWithAFigureStruckTwiceIsNobodyElsesAndItsLastFigureIsNobodysBib)
{
    const struct {
        const char* typed;
        const char* proposed;
    } cases[] = {
        {"7 02:44:053 9", "02:40:50"}, // 02:40:53, or 02:44:05 and bib 3
        {"7 02:40:533 9", "02:40:53"},
        {"7 02:44:053 02:44:09 9", "02:44:09"}, // of 3, who lacked only the Enter in front of his bib
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.typed);
        open(9);
        keys("4 02:40:50");
        keys(c.typed);
        EXPECT_EQ(entry_->boxes().temps, QString(c.proposed));
        EXPECT_EQ(entry_->refusals().dorsals(), std::vector({7}));
        EXPECT_TRUE(entry_->refusals().reasons().last().endsWith(text::lookAtThoseWithHim));
    }
}

TEST_F(FinishEntryTest, WhoseHundredthsMayHavePassedForABibIsNamedUntilHisTimeIsPutRight)
{
    const struct {
        const char* what;
        const char* typed;
        std::vector<int> named;
    } cases[] = {
        {"Enter struck twice behind the time", "7 002420 - 50 3 002520 59", {7, 50}},
        {"the same, and 50 comes in", "7 002420 - 50 3 002520 59 50 002600 10", {7}},
        {"the same, and nobody has that bib", "7 002420 - 85 3 002520 59", {7, 85}},
        {"no hundredths", "7 002420 - 50 002520 59", {}},
        {"nor has a wrong bib any", "7 002420 - 85 002520 59 3 002620 10", {85}},
        {"he has his", "7 002420 10 50 3 002520 59", {50}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        open(60, [&](common::RegistreCursa& record) {
            record.modalitat = installation().word(common::RaceType::contrarrellotgeIndividual);
        });
        keys(c.typed);
        EXPECT_EQ(entry_->refusals().dorsals(), c.named) << entry_->refusals().reasons().join('\n').toStdString();
        choose(7);
        entry_->doOnce(EntryMode::time);
        keys("00:24:20 50");
        EXPECT_FALSE(entry_->refusals().has(7));
    }
}

TEST_F(FinishEntryTest, WhoeverComesInHasTheLatestTimeThoughTheLastRowHasAnEarlierOne)
{
    const struct {
        const char* what;
        std::function<void()> enters;
        int latest;
        int last;
    } cases[] = {
        {"5 was forgotten, and is entered late", [this] { keys("4 1 03:10:00 6 2 03:10:20 5 1 03:10:00"); }, 6, 5},
        {"and the entry is opened again",
            [this] {
                keys("4 1 03:10:00 6 2 03:10:20 5 1 03:10:00");
                start();
            },
            6, 5},
        {"two bibs were confused, and have their times",
            [this] {
                keys("4 1 03:10:00 5 2 03:10:00 6 1 03:10:20");
                choose(5);
                entry_->press(EntryMode::time);
                keys("03:10:20 03:10:00");
            },
            5, 6},
    };
    for (const auto& c : cases)
        for (const bool withTimes : {true, false}) {
            SCOPED_TRACE(c.what);
            open(9, [](common::RegistreCursa& record) { record.tipusEscenari = "Circuito"; });
            c.enters();
            entry_->setEntersTimes(withTimes);
            const auto comesIn = [&](int dorsal) {
                entry_->pick(dorsal);
                entry_->pickAgain();
                return QString("%1 -%2 ").arg(rider(dorsal)->temps).arg(rider(dorsal)->voltes) + entry_->remark();
            };
            const QString laps = text::lapsLostAtSameTime.with(c.latest, 2);
            EXPECT_EQ(comesIn(7),
                "03:10:20 -0 " + text::timeOfOneNeighbour.with(7, c.latest, "03:10:20", c.last, "03:10:00") + u' '
                    + laps);
            EXPECT_EQ(comesIn(8), "03:10:20 -0 " + laps);
        }
}

TEST_F(FinishEntryTest, WhereTheArrivalRanksWhoeverComesInHasTheTimeOfTheOneBeforeHimThoughItIsEarlier)
{
    for (const bool withTimes : {true, false}) {
        SCOPED_TRACE(withTimes);
        open(9, [](common::RegistreCursa& record) {
            record.ordreGeneral = "arribada,tempstotal,centesimesTotals,dorsal;";
        });
        keys("1 020000 2 020000 3 020100 4 020000"); // 4 fell in the last kilometres
        entry_->setEntersTimes(withTimes);
        const auto comesIn = [&](int dorsal) {
            entry_->pick(dorsal);
            entry_->pickAgain();
            return rider(dorsal)->temps + u' ' + entry_->remark();
        };
        EXPECT_EQ(comesIn(5), "02:00:00 ");
        EXPECT_TRUE(
            entry_->problem().startsWith(text::timeOfOneNeighbour.with(5, 4, "02:00:00", 3, "02:01:00").chopped(1)));
        EXPECT_EQ(comesIn(6), "02:00:00 ") << "once for each group";
        EXPECT_EQ(list(), "1 2 3 4 5 6");
    }
}

TEST_F(FinishEntryTest, ATimeThatWasTypedTooLateIsProposedToNobodyOnceOthersHaveComeInOneAfterTheOther)
{
    const struct {
        const char* what;
        const char* typed;
        const char* proposed;
    } cases[] = {
        {"32 typed for 22", "6 023231 9 022317 8 022739", "02:27:39"},
        {"and one of them was forgotten", "6 023231 9 022317 8 022739 5 022501", "02:27:39"},
        {"two who were forgotten, from one group", "6 023231 9 022317 8 022317", "02:32:31"},
        {"from two groups, the later one first", "6 023231 9 022739 8 022317", "02:32:31"},
        {"from two groups, who crossed before others", "1 022200 2 022210 3 022300 4 022205 5 022215", "02:23:00"},
        {"others had it from him by Enter alone", "6 023231 9 022317 7 02:32:31 8 022739", "02:27:39"},
        {"two who were forgotten, and his time typed again", "6 023231 9 022317 8 022739 7 023231", "02:32:31"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        open(12);
        keys(c.typed);
        keys("10");
        EXPECT_EQ(entry_->boxes().temps, c.proposed);
    }
}

TEST_F(FinishEntryTest, WhoeverIsGivenAnEarlierTimeThanTheBunchStaysNamedUntilEitherTimeIsPutRight)
{
    const struct {
        const char* what;
        const char* typed;
        std::vector<int> corrected;
    } cases[] = {
        {"8 and 9 were forgotten", "1 031000 2 031700 3 031700 8 031645 9 031650", {4, 5}},
        {"the time of 2 was typed too late", "1 031000 2 032700 8 031745 9 031750", {2}},
    };
    for (const auto& c : cases)
        for (const bool withTimes : {true, false}) {
            SCOPED_TRACE(c.what);
            open(12);
            keys(c.typed);
            EXPECT_TRUE(entry_->refusals().reasons().isEmpty());
            entry_->setEntersTimes(withTimes);
            const auto comesIn = [&](int dorsal) {
                keys(QString::number(dorsal));
                if (withTimes)
                    keys(entry_->boxes().temps);
            };
            comesIn(4);
            const QString named = text::timeOfOneNeighbour.with(4, 9, rider(9)->temps, 2, rider(2)->temps).chopped(1)
                + ". " + text::lookAtThoseWithHim;
            EXPECT_EQ(entry_->problem(), named) << "it is heard";
            comesIn(5);
            EXPECT_EQ(entry_->problem(), "") << "once for each group";
            EXPECT_EQ(messageOf(*entry_).count(named), 1) << "and stays in sight";
            for (const int dorsal : c.corrected) {
                EXPECT_FALSE(entry_->refusals().reasons().isEmpty());
                choose(dorsal);
                entry_->doOnce(EntryMode::time);
                keys("03:17:00");
            }
            EXPECT_TRUE(entry_->refusals().reasons().isEmpty());
        }
}

TEST_F(FinishEntryTest, WhoeverStandsBehindALaterTimeStaysNamedAsLongAsSomebodyHasOne)
{
    open(12);
    keys("1 031000 2 032700 3 032700 8 031745 9 031750 4 031750");
    const auto named = [](int ahead) {
        return text::timeOfOneNeighbour.with(4, 9, "03:17:50", ahead, "03:27:00").chopped(1) + ". "
            + text::lookAtThoseWithHim;
    };
    EXPECT_EQ(entry_->refusals().reasons(), QStringList(named(2)));
    choose(2);
    entry_->doOnce(EntryMode::time);
    keys("031700");
    EXPECT_EQ(entry_->refusals().reasons(), QStringList(named(3)));
    choose(4);
    entry_->doOnce(EntryMode::remove);
    EXPECT_EQ(entry_->refusals().reasons(), QStringList()) << "he was misread";
}

TEST_F(FinishEntryTest, WhoeverIsGivenATimeThatMayHaveBeenTypedTooLateStaysNamed)
{
    const struct {
        const char* what;
        const char* typed;
        bool isNamed;
    } cases[] = {
        {"the first of all has 1:05:00 for 1:00:00", "2 010500 6 010005", true},
        {"so has a group behind another one", "1 010000 3 010000 2 010500 4 010500 6 010005 5 010005", true},
        {"6 was forgotten in the group before", "1 010000 2 010500 6 010000", false},
        {"6 was forgotten between two groups ahead", "1 010000 3 010200 2 010500 6 010100", false},
        {"the next group has come in too", "2 010500 6 010005 4 010600", false},
    };
    for (const auto& c : cases)
        for (const bool withTimes : {true, false}) {
            SCOPED_TRACE(c.what);
            open(12);
            keys(c.typed);
            entry_->setEntersTimes(withTimes);
            for (const int dorsal : {7, 8, 9}) {
                entry_->pick(dorsal);
                entry_->pickAgain();
            }
            EXPECT_EQ(entry_->refusals().dorsals(), c.isNamed ? std::vector{7} : std::vector<int>());
        }
}

TEST_F(FinishEntryTest, WhoeverHasATimeThatWasTypedTooLateStaysNamedUntilHisOwnIsPutRight)
{
    const auto named = [this] {
        const QStringList reasons = entry_->refusals().reasons();
        return reasons.join(' ').remove(". " + text::lookAtThoseWithHim);
    };
    const auto comeIn = [&] {
        open(12);
        keys("2 010500 4 010500 6 010005");
        entry_->setEntersTimes(false);
        keys("7 8");
        EXPECT_EQ(named(), text::timeOfOneNeighbour.with(7, 2, "01:05:00", 6, "01:00:05").chopped(1));
    };
    const auto correct = [this](int dorsal, const char* time) {
        choose(dorsal);
        entry_->doOnce(EntryMode::time);
        keys(time);
    };
    comeIn();
    correct(2, "010000");
    correct(4, "010000");
    EXPECT_EQ(named(), text::stillHasTime.with(7, "01:05:00", 6, "01:00:05").chopped(1));
    correct(7, "010005");
    EXPECT_EQ(named(), text::stillHasTime.with(8, "01:05:00", 7, "01:00:05").chopped(1)) << "he came in with 7";
    correct(8, "010005");
    EXPECT_EQ(named(), "");

    comeIn(); // 6 was forgotten, and his row is put in front
    choose(6);
    entry_->copy();
    choose(2);
    entry_->paste(FinishEntry::Copied::forgotten);
    EXPECT_EQ(named(), "");
}

TEST_F(FinishEntryTest, OnceTheNamedRiderIsPutRightTheNextOneWithHisTimeIsNamed)
{
    const auto correct = [this](int dorsal, EntryMode mode, const char* typed) {
        choose(dorsal);
        entry_->doOnce(mode);
        keys(typed);
    };
    const struct {
        const char* what;
        std::function<void()> putsRight;
        std::vector<int> named;
    } cases[] = {
        {"he gets another time", [&] { correct(7, EntryMode::time, "010005"); }, {8}},
        {"so did the next one before him",
            [&] {
                correct(8, EntryMode::time, "010005");
                correct(7, EntryMode::time, "010005");
            },
            {9}},
        {"all of them one after the other",
            [&] {
                choose(7);
                entry_->press(EntryMode::time);
                keys("010005 010005 010005");
            },
            {}},
        {"he was misread",
            [&] {
                choose(7);
                entry_->doOnce(EntryMode::remove);
            },
            {8}},
        {"he was misread, and the right one is put in his place",
            [&] {
                choose(7);
                entry_->doOnce(EntryMode::remove);
                choose(8);
                entry_->doOnce(EntryMode::insert);
                keys("10 -");
                keys(entry_->boxes().temps);
                EXPECT_EQ(list(), "2 4 6 10 8 9") << rider(10)->temps.toStdString();
            },
            {8}},
        {"the last one was misread, and so was the named one",
            [&] {
                for (const int dorsal : {9, 8, 7}) {
                    choose(dorsal);
                    entry_->doOnce(EntryMode::remove);
                }
                entry_->pick(10);
                entry_->pickAgain();
            },
            {10}},
        {"he comes in once more", [&] { keys("7 - 010600"); }, {8}},
        {"he has withdrawn",
            [&] {
                entry_->press(EntryMode::withdrawn);
                keys("7");
            },
            {8}},
        {"his time was right", [&] { correct(7, EntryMode::time, "010500"); }, {}},
        {"he lost a lap, and his time is as it was", [&] { correct(7, EntryMode::laps, "1"); }, {7}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        openCircuit(12, 0);
        keys("2 - 010500 4 - 010500 6 - 010005");
        for (const int dorsal : {7, 8, 9}) {
            entry_->pick(dorsal);
            entry_->pickAgain();
        }
        EXPECT_EQ(entry_->refusals().dorsals(), std::vector{7});
        c.putsRight();
        EXPECT_EQ(entry_->refusals().dorsals(), c.named) << entry_->refusals().reasons().join('\n').toStdString();
    }
}

TEST_F(FinishEntryTest, OnceATimeIsPutRightTheNextOneWhoStillHasItIsMentioned)
{
    open(12);
    keys("3 015525");
    entry_->setEntersTimes(false);
    keys("5 7");
    const auto remarkOnCorrecting = [this](int dorsal, const char* time) {
        choose(dorsal);
        entry_->doOnce(EntryMode::time);
        keys(time);
        return entry_->remark();
    };
    EXPECT_EQ(remarkOnCorrecting(3, "015525"), "") << "it was right";
    EXPECT_EQ(remarkOnCorrecting(3, "015505"), QString(text::stillHasTime.with(5, "01:55:25", 3, "01:55:05")));
    EXPECT_EQ(remarkOnCorrecting(5, "015505"), QString(text::stillHasTime.with(7, "01:55:25", 5, "01:55:05")));
    EXPECT_EQ(remarkOnCorrecting(7, "015505"), "");
}

TEST_F(FinishEntryTest, InAWholeEventWhoeverStandsBehindALaterTimeStaysNamedWhicheverRaceItIsOf)
{
    const struct {
        const char* what;
        const char* typed;
        int late;
    } cases[] = {
        {"two of the other race", "1 005000 2 005010 4 005020 5 005030 7 010500 8 010005 10 010010", 7},
        {"one of each", "1 005000 2 005010 4 005020 5 005030 19 005040 8 010500 7 010005 10 010010", 8},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        open(23, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
        keys(c.typed);
        entry_->setEntersTimes(false);
        const QStringList named = {text::timeOfOneNeighbour.with(11, 10, "01:00:10", c.late, "01:05:00").chopped(1)
            + ". " + text::lookAtThoseWithHim};
        keys("11");
        EXPECT_EQ(entry_->refusals().reasons(), named);
        keys("14 13");
        EXPECT_EQ(entry_->refusals().reasons(), named);
        const common::Refusals refusals = entry_->refusals();
        start();
        entry_->goOnWith(refusals);
        entry_->setEntersTimes(false);
        keys("20 16");
        EXPECT_EQ(rider(16)->temps, "01:00:10");
        EXPECT_EQ(entry_->refusals().reasons(), named);
        for (const int number : {1, 2, 0}) {
            const auto earlier = std::move(entry_);
            start(number);
            entry_->goOnBehind(*earlier);
            keys(number == 1 ? "22 010600" : number == 2 ? "23 010600" : "17 010600");
            EXPECT_EQ(entry_->refusals().dorsals(), std::vector{11}) << number;
        }
        choose(c.late);
        entry_->doOnce(EntryMode::time);
        keys("010000");
        EXPECT_EQ(entry_->refusals().reasons(), QStringList());
    }
}

TEST_F(FinishEntryTest, WhoeverStandsBehindALaterTimeStaysNamedWhileTheOtherRaceComesIn)
{
    open(
        15, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); }, 1);
    keys("1 031000 4 032700 7 031745 10 031750 13 031750");
    const QStringList named = entry_->refusals().reasons();
    EXPECT_EQ(named.size(), 1);
    const auto earlier = std::move(entry_);
    start(2);
    entry_->goOnBehind(*earlier);
    keys("2 031900");
    EXPECT_EQ(list(), "2");
    EXPECT_EQ(entry_->refusals().reasons(), named);
}

TEST_F(FinishEntryTest, RidersOfTwoRacesMayHaveOneBib)
{
    open(9, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23','SUB21')"); });
    race().store(common::Change::riders, [](platform::Transaction& t) {
        t.run("UPDATE master SET dorsal=(SELECT count(*) FROM master other WHERE other.id<=master.id"
              " AND (other.categoria='ELITE')=(master.categoria='ELITE'))");
    });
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

TEST_F(FinishEntryTest, AgainstTheClockATeamHasTheTimeOfItsOwnRiders)
{
    open(9, [&](common::RegistreCursa& record) {
        record.modalitat = installation().word(common::RaceType::contrarrellotgeEquips);
    });
    keys("1 00:50:00 4 00:48:00 5");
    EXPECT_EQ(entry_->boxes().temps, "00:48:00");
}

TEST_F(FinishEntryTest, WhereTheFirstOfABunchHasNoTimeThoseWithHimAreToBeLookedAt)
{
    const struct {
        const char* typed;
        bool isAsked;
    } cases[] = {
        {"2 024318 10 9 - 1 - 7 024546", true},
        {"2 024318 10 9 024505 1 -", false},
        {"2 024318 99 9 - 1 -", false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.typed);
        open(20);
        for (const QString& word : QString(c.typed).split(u' '))
            keys(word == "-" ? entry_->boxes().temps : word);
        ASSERT_EQ(entry_->refusals().reasons().size(), 1);
        EXPECT_EQ(entry_->refusals().reasons().first().endsWith(text::lookAtThoseWithHim), c.isAsked);
    }
}

TEST_F(FinishEntryTest, WhoeverIsRefusedOnceMoreKeepsTheTimeThatWasKeyedForHim)
{
    open(3);
    keys("99 010000");
    const QStringList told = entry_->refusals().reasons();
    keys("99");
    EXPECT_EQ(entry_->refusals().reasons(), told);
    EXPECT_TRUE(told.last().contains("010000"));
}

TEST_F(FinishEntryTest, TheLapsBehindARefusedBibAreNobodysBib)
{
    openCircuit(9, 5);
    keys("99 2 010000 3 1 01:00:10 98 2");
    EXPECT_EQ(list(), "3");
    EXPECT_TRUE(entry_->refusals().reasons().last().startsWith(text::finishNotEntered.with(2).chopped(1)));
    keys("2 010020 97 7 010030");
    EXPECT_EQ(list(), "3F 2 7") << "typed once more it is a bib, and nobody is seven laps behind";

    choose(3);
    entry_->press(EntryMode::time);
    keys("01:00:11 99");
    entry_->enter(FinishBox::dorsal, "2");
    EXPECT_EQ(entry_->refusals().reasons().last(), "El dorsal 99 no està entrat (2)");
}

TEST_F(FinishEntryTest, WhoeverComesInBehindACorrectionIsAFinisher)
{
    for (const char* lapsAndTime : {"0 030014", "- 030014", "030014"}) {
        SCOPED_TRACE(lapsAndTime);
        openCircuit(9, 10);
        keys("1 0 03:00:01 2 0 03:00:02 3 0 03:00:09 4 0 03:00:12");
        choose(3);
        entry_->press(EntryMode::time);
        keys("03:00:08 7");
        keys(lapsAndTime);
        EXPECT_EQ(list(), "1 2 3 4 7");
        EXPECT_EQ(rider(3)->temps + u' ' + rider(4)->temps, "03:00:08 03:00:12");
        EXPECT_EQ(rider(7)->temps, "03:00:14");
    }
}

TEST_F(FinishEntryTest, LapsThatAreCorrectedAreNobodysBibUnlessNobodyCanLoseSoMany)
{
    openCircuit(20, 10);
    keys("1 0 03:00:01 2 0 03:00:02");
    choose(2);
    entry_->press(EntryMode::laps);
    keys("7");
    EXPECT_EQ(rider(2)->voltes, 7);
    entry_->goToDorsal();
    choose(2);
    entry_->press(EntryMode::laps);
    keys("17 0 03:00:15"); // he comes in meanwhile
    EXPECT_EQ(list(), "1 2F 17");
    EXPECT_EQ(rider(2)->voltes, 7);
}

TEST_F(FinishEntryTest, LapsThatAreCorrectedAreAskedAboutWhereTheyMayBeTheBibOfWhoeverComesIn)
{
    const struct {
        const char* typed;
        const char* finish;
    } cases[] = {
        {"7 0 030015", "7 -0"},
        {"7 2 030015", "7 -2"},
        {"7 - 030015", "7 -0"},
        {"7 030015", "7 -0"},
        {"3 1 030002", "3 -1"},
        {"10 0 030015", "10 -0"},
        {"99 0 030014 7 0 030015", "7 -0"},
    };
    for (const bool isPressed : {true, false})
        for (const auto& c : cases) {
            SCOPED_TRACE(std::string(isPressed ? "" : "once, from the menu: ") + c.typed);
            openCircuit(20, 10);
            agrees_ = false;
            keys("1 0 03:00:01 2 1 03:00:02");
            choose(2);
            isPressed ? entry_->press(EntryMode::laps) : entry_->doOnce(EntryMode::laps);
            keys(c.typed);
            ASSERT_EQ(entry_->rows().size(), 3);
            const auto last = entry_->rows().back();
            EXPECT_EQ(QString("%1 -%2").arg(last->dorsal).arg(last->voltes), c.finish);
            EXPECT_EQ(rider(2)->voltes, 1);
            EXPECT_EQ(entry_->refusals().has(99), QString(c.typed).startsWith("99"));

            agrees_ = true;
            choose(2);
            entry_->press(EntryMode::laps);
            keys("5");
            EXPECT_EQ(rider(2)->voltes, 5);
            EXPECT_EQ(asked_.last(), text::lapsOrBib.with(5, 2));
            asked_.clear();
            choose(2);
            keys("0");
            EXPECT_EQ(asked_, QStringList());
        }
}

TEST_F(FinishEntryTest, WhoeverComesInWhileLapsAreCorrectedIsNamedWithTheRiderWhoHasHisBibForLaps)
{
    for (const char* typed : {"1 030015", "1 - 030015"}) {
        SCOPED_TRACE(typed);
        openCircuit(9, 10);
        keys("3 0 03:00:01 4 0 03:00:02");
        choose(3);
        entry_->press(EntryMode::laps);
        keys(typed);
        EXPECT_EQ(entry_->refusals().dorsals(), std::vector({1, 3}));
        EXPECT_EQ(rider(3)->temps, "03:00:01");
        keys("1 0 030015");
        EXPECT_EQ(list(), "3F 4 1");
        EXPECT_EQ(entry_->refusals().dorsals(), std::vector({3}));
    }
}

TEST_F(FinishEntryTest, TheTimeOfWhoeverIsTypedUnderAQuestionReachesNobodyElse)
{
    open(9);
    keys("4 01:00:10 4"); // he may arrive once more
    entry_->enterUnseen("7");
    keys("010020");
    EXPECT_EQ(list(), "4 7");
    EXPECT_EQ(rider(4)->temps, "01:00:10");
    EXPECT_EQ(entry_->refusals().dorsals(), std::vector({4}));
}

TEST_F(FinishEntryTest, AnEnterTooManyTakesNobodyBack)
{
    openCircuit(20, 12);
    keys("14 0 03:10:00 7 0 03:10:05 5 1 03:10:05 -");
    EXPECT_EQ(list(), "14 7 5");
    choose(14);
    entry_->press(EntryMode::insert);
    keys("6 1 03:10:00 -");
    EXPECT_EQ(list(), "6 14 7 5");
    EXPECT_EQ(rider(5)->voltes + rider(6)->voltes, 2);
    EXPECT_EQ(entry_->refusals().reasons(), QStringList());
}

TEST_F(FinishEntryTest, BehindWhateverWasRefusedAsABibNobodyArrivesWhoHasNotCrossed)
{
    const struct {
        const char* what;
        const char* typed;
        const char* list;
    } cases[] = {
        {"a time forgotten", "15 0 16 2 030010", "16"},
        {"a low bib struck twice, and then once", "77 7 2 030010", "7"},
        {"no bib", "0 2 030010", ""},
        {"too many figures", "150000 2 030010", ""},
        {"laps and the next bib instead of them", "15 100 2 030010", ""},
        {"no lap lost: what stood in front was a bib", "77 7 0 03:00:10", "7"},
        {"the next rider behind a time forgotten", "15 0 16 0 03:00:10", "16"},
        {"the next rider behind the laps of a refused one", "77 0 2 1 03:00:10", "2"},
        {"the next rider behind a finish without Enter", "150030010 2 1 03:00:20", "2"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        openCircuit(20, 20);
        keys(c.typed);
        EXPECT_EQ(list(), c.list);
        EXPECT_FALSE(entry_->refusals().reasons().isEmpty());
    }
}

TEST_F(FinishEntryTest, WhoeverIsKeyedInPlaceOfSomebodysRestIsEnteredOrNamedUntilHeIs)
{
    const struct {
        const char* what;
        int laps; ///< of a circuit
        const char* typed;
        const char* list;
        std::set<int> named;
    } cases[] = {
        {"a wrong bib, and the right one", 10, "16 14 0 03:10:17", "14", {16}},
        {"he needs only a time", 10, "16 14 031017", "14", {16}},
        {"he has lost two laps", 10, "16 14 2 031017", "14", {16}},
        {"his bib may be a lap, mistyped and put right", 10, "16 14 1 031017", "", {1, 14, 16}},
        {"his bib may be laps", 10, "16 7 0 031017", "7", {16}},
        {"it may be laps, keyed once more", 10, "16 0 2 031017", "", {2, 16}},
        {"a time forgotten, and the next one lapped", 10, "14 0 10 2 031041 2 0 03:10:42 14 0 03:10:43", "10F 2 14",
            {}},
        {"two times forgotten, or laps put right", 10, "14 0 10 2 0 03:10:42 14 0 03:10:43", "14", {2, 10}},
        {"a low bib keyed twice", 10, "7 7 0 031017", "7", {}},
        {"a low bib keyed twice, laps accepted", 12, "7 7 - 031017", "7", {}},
        {"the same of so many laps that he may have lost seven", 40, "7 7 - 031017", "", {7}},
        {"he has lost as many laps as his bib says, unless it was keyed twice", 40, "6 6 031017", "6", {6}},
        {"the same of fewer laps", 12, "3 3 031017", "3", {3}},
        {"laps accepted, though his bib is a number of laps", 40, "17 14 - 031017", "14", {17}},
        {"laps left out, and only the official knows", 40, "17 14 031017", "", {14, 17}},
        {"laps that nobody else loses, typed once more", 40, "17 14 031017 17 14 03:10:17", "17", {14}},
        {"somebody lapped, whose bib is a number of laps", 12, "16 7 1 031017", "7", {16}},
        {"two rests forgotten, and laps that may be a bib", 12, "14 3 8 0 03:10:17", "8", {3, 14}},
        {"more laps than there are, and nobody's bib", 12, "4 99 0 031017", "", {4, 99}},
        {"Enter left out behind a time", 0, "14 01:34:1119 013419", "19", {14}},
        {"the same, and a bib of one figure", 0, "7 01:34:119 01:34:20", "9", {7}},
        {"the same, or a figure too many", 0, "7 01:34:119 01:34:11", "", {7, 9}},
        {"the next one is not his laps", 12, "7 0 01:34:129 3 0 01:34:19", "3", {7, 9}},
        {"a figure too many, and nobody's bib", 0, "7 01:34:110 01:34:11", "7", {}},
        {"on a circuit his laps tell", 12, "14 0 01:34:1119 0 013419", "19", {14}},
        {"a bib that nobody has, and that of all laps", 5, "377 5 0 01:34:19", "5", {377}},
        {"a figure left out of the time, laps left out", 12, "7 03105 7 031005", "7", {}},
        {"who was named is typed next", 12, "7 - 20 7 - 03:10:16 20 - 03:10:17", "7 20", {}},
        {"the same without laps", 12, "7 20 7 031016 20 031017", "7 20", {}},
        {"a wrong bib, and the right one by Enter alone", 40, "9 0 031017 17 7 03:10:17 -", "9 17F", {}},
        {"the same, and he has a time of his own", 40, "9 0 031017 17 7 03:10:17 031020", "9 17F", {7, 17}},
        {"the time of a lapped one forgotten, the next by Enter", 12, "9 0 031017 5 1 3 0 03:10:17", "9 3", {1, 5}},
        {"the same, and laps left out", 12, "9 0 031017 5 1 3 031020", "9", {1, 3, 5}},
        {"a nought mistyped", 10, "3 20 031017 7 0 03:10:18", "7", {3, 20}},
        {"Enter in the middle of 17, on a circuit", 10, "1 7 0 031017", "", {1, 7, 17}},
        {"on the road", 0, "17 7 031030", "7", {17}},
        {"two times forgotten", 0, "17 7 16 03:10:31 17 03:10:32", "16 17", {7}},
        {"Enter in the middle of 17", 0, "1 7 031030", "", {1, 7, 17}},
        {"the same, and 1 and 7 come in", 0, "1 7 031030 1 03:10:31 7 03:10:32", "1 7", {17}},
        {"a bib keyed twice", 0, "17 17 031030", "17", {}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        open(20, [&](common::RegistreCursa& record) {
            if (c.laps)
                record.tipusEscenari = "Circuito";
            record.grup(1).voltes = c.laps;
        });
        keys(c.typed);
        EXPECT_EQ(list(), c.list);
        const auto dorsals = entry_->refusals().dorsals();
        std::set<int> named(dorsals.begin(), dorsals.end());
        named.erase(0);
        for (const auto& rider : entry_->rows())
            EXPECT_TRUE(rider->voltes <= 2 || rider->dorsal == 17 || c.named.contains(rider->dorsal))
                << "a bib has passed for the laps of " << rider->dorsal;
        EXPECT_EQ(named, c.named) << entry_->refusals().reasons().join('\n').toStdString();
    }
}

TEST_F(FinishEntryTest, UnlikelyLapsAreMeantTheNextTimeWhateverWasKeyedMeanwhile)
{
    for (const char* meanwhile : {"", "9 0 03:10:10"}) {
        SCOPED_TRACE(meanwhile);
        openCircuit(20, 10);
        keys("15 3");
        EXPECT_EQ(entry_->boxes().dorsal, "3");
        while (!entry_->refusals().reasons().isEmpty())
            entry_->cancel();
        keys(meanwhile);
        keys("15 3 03:10:10");
        EXPECT_GT(rider(15)->arribada, 0);
        EXPECT_EQ(rider(15)->voltes, 3);
    }
}

TEST_F(FinishEntryTest, ATimeBehindOneThatWasAcceptedNamesWhoeverHasIt)
{
    open(9);
    keys("4 01:00:10 2 01:00:10 010015"); // Enter twice behind the bib
    EXPECT_EQ(entry_->refusals().reasons(), QStringList(text::timeBehindFinish.with("010015", 2, "01:00:10")));
    choose(2);
    entry_->press(EntryMode::time);
    keys("01:00:15");
    EXPECT_EQ(entry_->refusals().reasons(), QStringList());

    keys("6 01:00:20");
    entry_->select(0);
    keys("010012");
    EXPECT_EQ(entry_->refusals().reasons(), QStringList(text::timeBehindFinish.with("010012", 4, "01:00:10")))
        << "his row was chosen";

    open(9, [](common::RegistreCursa& record) { record.tipusEscenari = "Circuito"; });
    keys("4 1 01:00:10 010010");
    EXPECT_EQ(entry_->refusals().dorsals(), std::vector({0})) << "it is his, and 1 has nothing to do with it";
}

TEST_F(FinishEntryTest, AStrayTimeStaysNamedWhateverIsKeyedBehindIt)
{
    const QString ofTwo = text::timeBehindFinish.with("010015", 2, "01:00:10");
    const struct {
        const char* what;
        bool entersTimes;
        const char* keys;
        QStringList reasons;
    } cases[] = {
        {"whoever has come in already has the next one", false, "010015 4 010020",
            {ofTwo, "El dorsal 4 NO s'ha entrat (Dorsal ja entrat) (010020)"}},
        {"so has a bib that nobody carries", false, "010015 77 010020",
            {ofTwo, "El dorsal 77 no està inscrit (010020)"}},
        {"a refused bib alone", false, "77 010020", {"El dorsal 77 no està inscrit (010020)"}},
        {"behind the next finish it is that one's", false, "77 6 010020",
            {"El dorsal 77 no està inscrit.", text::timeBehindFinish.with("010020", 6, "01:00:10")}},
        {"two times, bibs alone", false, "010015 010020", {ofTwo.chopped(1) + " (010020)"}},
        {"two times", true, "010015 010020", {ofTwo, "«010020» no és un dorsal."}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        open(9);
        keys("4 01:00:10 2 01:00:10");
        entry_->setEntersTimes(c.entersTimes);
        agrees_ = false;
        keys(c.keys);
        EXPECT_EQ(entry_->refusals().reasons(), c.reasons) << entry_->refusals().reasons().join('\n').toStdString();
    }
}

TEST_F(FinishEntryTest, ATimeWithAFigureTooManyBehindAFinishIsNamedAndTheNextRiderComesIn)
{
    open(9);
    keys("2 01:00:10 3");
    keys(entry_->boxes().temps);
    agrees_ = false;
    keys("0100102 5 010020");
    EXPECT_EQ(list(), "2 3 5");
    EXPECT_FALSE(entry_->refusals().reasons().isEmpty());
}

TEST_F(FinishEntryTest, FromWhomOnTimesAreToBeRepeatedStaysNamedHoweverManyFollow)
{
    open(9);
    keys("4 01:00:10 2 01:00:20 6 01:00:30");
    choose(4);
    entry_->press(EntryMode::time);
    entry_->enterUnseen("01:00:25");
    keys("010035 010045 010055");
    EXPECT_TRUE(entry_->refusals().reasons().contains(text::timeNotChanged.with(4)));
}

TEST_F(FinishEntryTest, BehindATimeThatWasTypedUnderTheQuestionOfASingleCorrectionWhoeverComesInHasHisOwn)
{
    open(9);
    keys("4 01:00:10 2 01:00:20");
    choose(4);
    entry_->doOnce(EntryMode::time);
    entry_->enterUnseen("01:00:15");
    keys("7 010030");
    EXPECT_EQ(list(), "4 2 7");
    EXPECT_EQ(rider(4)->temps, "01:00:10");
}

TEST_F(FinishEntryTest, WhoseTimeIsToBeRepeatedIsChosenByHisBibWhereBibsAreTypedAloneToo)
{
    for (const bool entersTimes : {true, false}) {
        open(9);
        keys("4 01:00:10 2 01:00:20 6 01:00:30");
        entry_->setEntersTimes(entersTimes);
        choose(4);
        entry_->press(EntryMode::time);
        entry_->enterUnseen("01:00:25");
        keys("4 010012");
        EXPECT_EQ(list(), "4 2 6");
        EXPECT_EQ(rider(4)->temps, "01:00:12");
    }
}

TEST_F(FinishEntryTest, WhoIsGivenHisNeighboursTimeCrossedWithHimWheneverEachHasStarted)
{
    open(9);
    race().store({}, [](platform::Transaction& t) { t.run("UPDATE master SET difTemps='0:05:00' WHERE dorsal<6"); });
    start();
    keys("1 01:07:00");
    entry_->book().restaDifTemps();
    for (const char* dorsal : {"2", "6"}) {
        keys(dorsal);
        keys(entry_->boxes().temps);
    }
    choose(1);
    entry_->press(EntryMode::insert);
    keys("3");
    keys(entry_->boxes().temps);
    entry_->setEntersTies(true);
    keys("4 7");
    EXPECT_EQ(list(), "3 1 2 6 4* 7*");
    EXPECT_EQ(rider(2)->temps, "01:02:00") << "at once";
    EXPECT_EQ(rider(4)->arribada, rider(7)->arribada);
    entry_->book().restaDifTemps();
    for (const int dorsal : {1, 2, 3, 4})
        EXPECT_EQ(rider(dorsal)->temps, "01:02:00") << dorsal;
    for (const int dorsal : {6, 7})
        EXPECT_EQ(rider(dorsal)->temps, "01:07:00") << dorsal;
    entry_->setEntersTies(true);
    keys("5");
    EXPECT_EQ(rider(5)->arribada, rider(7)->arribada);
}

TEST_F(FinishEntryTest, OnceStartOffsetsAreTakenOffATypedTimeIsTheClocksOrTheRiddenOneWhicheverFits)
{
    // The clock showed 1:33:00, 1:33:20 and 1:40:00.
    const QString before = "1 01:28:00, 2 01:28:20, 3 01:35:00";
    const struct {
        const char* what;
        EntryMode mode;
        int chosen;
        const char* typed;
        const char* times;
        int doubts = 0;
    } cases[] = {
        {"forgotten, by the clock", EntryMode::insert, 2, "4 01:33:10",
            "1 01:28:00, 4 01:28:10, 2 01:28:20, 3 01:35:00"},
        {"forgotten, as the list shows it", EntryMode::insert, 2, "4 01:28:10",
            "1 01:28:00, 4 01:28:10, 2 01:28:20, 3 01:35:00"},
        {"the winner forgotten", EntryMode::insert, 1, "4 01:32:50", "4 01:27:50, 1 01:28:00, 2 01:28:20, 3 01:35:00"},
        {"and as he would be listed", EntryMode::insert, 1, "4 01:27:50",
            "4 01:27:50, 1 01:28:00, 2 01:28:20, 3 01:35:00"},
        {"where both would fit", EntryMode::insert, 3, "4 01:34:00", "1 01:28:00, 2 01:28:20, 4 01:29:00, 3 01:35:00"},
        {"corrected by the clock", EntryMode::time, 2, "01:33:25", "1 01:28:00, 2 01:28:25, 3 01:35:00"},
        {"corrected as listed", EntryMode::time, 2, "01:28:25", "1 01:28:00, 2 01:28:25, 3 01:35:00"},
        {"the last one by the clock", EntryMode::time, 3, "01:40:01", "1 01:28:00, 2 01:28:20, 3 01:35:01"},
        {"the last one as listed", EntryMode::time, 3, "01:35:01", "1 01:28:00, 2 01:28:20, 3 01:35:01"},
        {"a whole bunch by the clock", EntryMode::time, 1, "01:33:30 01:33:35", "1 01:28:30, 2 01:28:35, 3 01:35:00",
            1},
        {"he comes in now", EntryMode::finishes, 0, "4 01:44:00", "1 01:28:00, 2 01:28:20, 3 01:35:00, 4 01:39:00"},
        {"behind somebody who was typed two minutes late", EntryMode::finishes, 0, "4 01:45:00 5 01:43:10",
            "1 01:28:00, 2 01:28:20, 3 01:35:00, 4 01:40:00, 5 01:38:10", 1},
        {"forgotten, and entered as the last one", EntryMode::finishes, 0, "4 01:33:10",
            "1 01:28:00, 2 01:28:20, 3 01:35:00, 4 01:28:10", 1},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        open(5);
        race().store({}, [](platform::Transaction& t) { t.run("UPDATE master SET difTemps='0:05:00'"); });
        start();
        keys("1 01:33:00 2 01:33:20 3 01:40:00");
        entry_->book().restaDifTemps();
        const auto times = [&] {
            QStringList texts;
            for (const auto& rider : entry_->rows())
                texts << QString::number(rider->dorsal) + u' ' + rider->temps;
            return texts.join(", ");
        };
        ASSERT_EQ(times(), before);
        asked_.clear();
        if (c.chosen) {
            choose(c.chosen);
            entry_->press(c.mode);
        }
        keys(c.typed);
        EXPECT_EQ(times(), c.times);
        EXPECT_EQ(asked_.size(), c.doubts) << asked_.join('\n').toStdString();
        EXPECT_FALSE(entry_->remark().isEmpty()) << "what became of the typed time";
        EXPECT_EQ(entry_->book().dorsalsWithOffset(), QStringList());
    }
}

TEST_F(FinishEntryTest, ATimeThatMayBeTheClocksOrTheRiddenOneIsNeverTakenUnasked)
{
    // Three have crossed, 20 seconds and some minutes apart, when the offsets are taken off.
    const struct {
        const char* what;
        const char* offset;
        const char* clock; ///< of the last one
        EntryMode mode;
        int chosen;
        const char* typed;
        const char* times; ///< as the official agrees
        const char* otherwise;
    } cases[] = {
        {"the next one comes in when the last one was typed too late, by just the offset", "0:01:00", "01:35:00",
            EntryMode::finishes, 0, "4 01:34:00", "32:00 32:20 34:00 33:00", "32:00 32:20 34:00"},
        {"and somebody behind him", "0:01:00", "01:35:00", EntryMode::finishes, 0, "4 01:34:17",
            "32:00 32:20 34:00 33:17", "32:00 32:20 34:00"},
        {"and somebody only some seconds behind him", "0:01:00", "01:35:00", EntryMode::finishes, 0, "4 01:34:05",
            "32:00 32:20 34:00 33:05", "32:00 32:20 34:00"},
        {"the last one corrected by the clock, by just the offset", "0:01:00", "01:35:00", EntryMode::time, 3,
            "01:34:00", "32:00 32:20 33:00", "32:00 32:20 34:00"},
        {"by more than the offset", "0:00:30", "01:35:00", EntryMode::time, 3, "01:34:00", "32:30 32:50 34:00",
            "32:30 32:50 34:30"},
        {"forgotten, and inserted one row too low", "0:05:00", "01:40:00", EntryMode::insert, 3, "4 01:33:10",
            "28:00 28:20 33:10 35:00", "28:00 28:20 35:00"},
        {"the first of a bunch, a little later than listed", "0:00:15", "01:33:20", EntryMode::time, 2, "01:33:07",
            "32:45 33:07 33:05", "32:45 33:05 33:05"},
        {"or almost as much earlier", "0:00:15", "01:33:20", EntryMode::time, 2, "01:33:11", "32:45 32:56 33:05",
            "32:45 33:05 33:05"},
        {"the last of a bunch, some seconds less by the clock", "0:01:00", "01:33:20", EntryMode::time, 3, "01:33:15",
            "32:00 32:20 32:15", "32:00 32:20 32:20"},
        {"the second of a bunch put back, who was made wrong by just the offset", "0:10:00", "01:23:20",
            EntryMode::time, 3, "01:23:20", "23:00 23:20 23:20", "23:00 23:20 13:20"},
    };
    for (const auto& c : cases)
        for (const bool agrees : {true, false}) {
            SCOPED_TRACE(c.what);
            open(4);
            race().store({}, [&](platform::Transaction& t) { t.run("UPDATE master SET difTemps=?", {c.offset}); });
            start();
            agrees_ = true;
            keys(QString("1 01:33:00 2 01:33:20 3 ") + c.clock);
            entry_->book().restaDifTemps();
            asked_.clear();
            agrees_ = agrees;
            if (c.chosen) {
                choose(c.chosen);
                entry_->press(c.mode);
            }
            const QStringList typed = QString(c.typed).split(u' ');
            if (typed.size() > 1)
                keys(typed.first());
            entry_->enterTyped(typed.last());
            QStringList times;
            for (const auto& rider : entry_->rows())
                times << rider->temps.mid(3);
            EXPECT_EQ(times.join(u' '), agrees ? c.times : c.otherwise);
            EXPECT_EQ(asked_.size(), 1);
        }
}

TEST_F(FinishEntryTest, WhoKeepsTheBeginningOfAListedTimeMeansAnotherListedOne)
{
    const struct {
        const char* offset;
        const char* clock; ///< of the one behind him
        int doubts; ///< whether he stands in the right place
    } cases[] = {{"0:02:00", "02:20:00", 0}, {"0:01:00", "02:20:00", 0}, {"0:02:00", "02:12:05", 1}};
    for (const auto& c : cases) {
        SCOPED_TRACE(QString("%1 %2").arg(c.offset, c.clock).toStdString());
        open(4);
        race().store({}, [&](platform::Transaction& t) { t.run("UPDATE master SET difTemps=?", {c.offset}); });
        start();
        keys(QString("1 02:05:00 2 02:12:05 3 ") + c.clock);
        entry_->book().restaDifTemps();
        const QString listed = rider(2)->temps;
        asked_.clear();
        choose(2);
        entry_->press(EntryMode::time);
        entry_->enter(FinishBox::temps, "02:13:00", ShownTime::changedAtItsEnd);
        EXPECT_EQ(rider(2)->temps, "02:13:00") << "and not " << listed.toStdString();
        EXPECT_EQ(asked_.size(), c.doubts) << asked_.join('\n').toStdString();
    }
}

TEST_F(FinishEntryTest, ACorrectedTimeIsProposedToThoseWhoCrossedWithHimWhateverStartTheyHad)
{
    open(6);
    race().store({}, [](platform::Transaction& t) {
        t.run("UPDATE master SET difTemps='0:01:00' WHERE dorsal IN (2, 4)");
        t.run("UPDATE master SET difTemps='0:05:00' WHERE dorsal=3");
    });
    start();
    keys("1 01:32:00 2 01:33:00 3 01:33:00 6 01:33:00 4 01:34:00 5 01:34:30");
    entry_->book().restaDifTemps();
    asked_.clear();
    choose(1); // the next one has ridden as long, but came in a minute later
    entry_->press(EntryMode::time);
    keys("01:32:05");
    EXPECT_EQ(entry_->boxes().temps, "01:32:00");
    keys("01:32:04");
    while (entry_->boxes().focus == FinishBox::temps)
        entry_->enter(FinishBox::temps, entry_->boxes().temps);
    QStringList times;
    for (const auto& rider : entry_->rows())
        times << rider->temps.mid(3);
    EXPECT_EQ(times.join(u' '), "32:05 32:04 28:04 33:04 33:00 34:30");
    EXPECT_EQ(asked_, QStringList());

    choose(6);
    entry_->copy();
    choose(3);
    entry_->paste(FinishEntry::Copied::forgotten);
    EXPECT_EQ(entry_->remark(), "") << "they came in together, though each has ridden another time";
}

TEST_F(FinishEntryTest, ATimeOfTheClockThatIsHisAlreadySaysWhereAWrongStartIsPutRight)
{
    open(5);
    const auto startsAfter = [&](const char* offset) {
        race().store({}, [&](platform::Transaction& t) { t.run("UPDATE master SET difTemps=? WHERE id=1", {offset}); });
    };
    race().store({}, [](platform::Transaction& t) { t.run("UPDATE master SET difTemps='0:04:00'"); });
    start();
    keys("1 02:01:41 2 02:03:00");
    entry_->book().restaDifTemps();
    choose(1);
    entry_->press(EntryMode::time);
    keys("02:01:41");
    EXPECT_EQ(rider(1)->temps, "01:57:41");
    EXPECT_EQ(entry_->remark(), text::hisTimeByClock.with(1, "01:57:41", "02:01:41", "00:04:00", "02:05:41"));
    startsAfter("0:00:00");
    entry_->book().restaDifTemps();
    EXPECT_EQ(rider(1)->temps, "02:01:41");
}

TEST_F(FinishEntryTest, RidersOfTwoStartsWhoCrossTogetherAreEachProposedTheirOwnTime)
{
    open(9, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    race().store({}, [](platform::Transaction& t) { t.run("UPDATE master SET difTemps='0:05:00' WHERE dorsal%3=2"); });
    start();
    keys("1 01:30:00 2 01:31:00");
    entry_->book().restaDifTemps();
    keys("4 01:32:00 5"); // of the first race, and of the second
    EXPECT_EQ(entry_->boxes().temps, "01:27:00");
    keys("01:27:00 8 01:32:05 7");
    EXPECT_EQ(entry_->boxes().temps, "01:32:05");
    keys("01:32:05");
    QStringList times;
    for (const int dorsal : {1, 4, 7, 2, 5, 8})
        times << rider(dorsal)->temps;
    EXPECT_EQ(times.join(u' '), "01:30:00 01:32:00 01:32:05 01:26:00 01:27:00 01:27:05");
    EXPECT_EQ(entry_->book().dorsalsWithOffset(), QStringList());
    EXPECT_EQ(asked_, QStringList());
}

TEST_F(FinishEntryTest, WhoKeepsHisTimeKeepsItsHundredthsWhereTheyAreNotAskedFor)
{
    open(9);
    keys("4 01:00:10");
    race_->store({}, [](platform::Transaction& t) { t.run("UPDATE master SET centesimes=300 WHERE dorsal=4"); });
    entry_->refresh();
    choose(4);
    entry_->press(EntryMode::time);
    keys("01:00:10");
    EXPECT_EQ(rider(4)->centesimes, 300);
    entry_->press(EntryMode::time);
    keys("01:00:11");
    EXPECT_EQ(rider(4)->centesimes, 0);
}

TEST_F(FinishEntryTest, LapsRiddenAreNotTakenForLapsLost)
{
    openCircuit(9, 3);
    keys("4 3");
    EXPECT_FALSE(entry_->problem().isEmpty());
    EXPECT_EQ(entry_->boxes().focus, FinishBox::voltes);
    keys("0 01:00:10 2 3 010012"); // the second refusal goes unseen
    EXPECT_EQ(list(), "4");
    keys("5 010011");
    EXPECT_EQ(rider(5)->temps, "01:00:11") << "who has lost no lap needs only a time";
    keys("2 2 01:00:12");
    EXPECT_EQ(rider(2)->voltes, 2);
    choose(2);
    entry_->press(EntryMode::laps);
    keys("3");
    EXPECT_EQ(rider(2)->voltes, 2);
    keys("1");
    EXPECT_EQ(rider(2)->voltes, 1);
}

TEST_F(FinishEntryTest, RiddenLapsThatWerePutRightAreNoMissingRiderButMayBeOne)
{
    openCircuit(30, 25);
    keys("1 0 030001 7 25 1 030010");
    EXPECT_EQ(rider(7)->voltes, 1);
    EXPECT_EQ(entry_->refusals().reasons(), QStringList(text::lapsMayBeBib.with(25)));
    keys("25 0 030020");
    EXPECT_EQ(entry_->refusals().reasons(), QStringList());
}

TEST_F(FinishEntryTest, NobodyLosesALapOfTheOneThatHeRidesAlone)
{
    open(9, [this](common::RegistreCursa& record) {
        record.tipusEscenari = "Circuito";
        record.modalitat = installation().word(common::RaceType::gynkama);
    });
    keys("5 48"); // the seconds
    EXPECT_EQ(entry_->problem(), text::everyLapLost.with(48));
    keys(entry_->boxes().voltes);
    EXPECT_EQ(entry_->boxes().focus, FinishBox::voltes) << "an Enter more does not take the time of another rider";
    keys("0 00:00:48 -");
    EXPECT_EQ(rider(5)->temps, "00:00:48");
    choose(5);
    entry_->press(EntryMode::laps);
    keys("1");
    EXPECT_EQ(rider(5)->voltes, 0);
}

TEST_F(FinishEntryTest, WhoIsTooLateOnlyWithTheLapsThatHeLostIsToldSoEvenWhenTheyAreEnteredLater)
{
    openCircuit(9, 6);
    entry_->book().setPercent(10);
    keys("4 0 01:00:00 2 1 01:01:00");
    const QString remark = text::lateWithLapsLost.with("01:13:12");
    EXPECT_TRUE(entry_->remark().endsWith(remark)) << entry_->remark().toStdString();
    keys("6 0 01:01:00");
    EXPECT_EQ(entry_->remark(), text::lapsLostAtSameTime.with(2, 1));
    choose(6);
    entry_->doOnce(EntryMode::laps);
    keys("1");
    EXPECT_EQ(list(), "4 2F 6F");
    EXPECT_TRUE(entry_->remark().endsWith(remark));
}

TEST_F(FinishEntryTest, ALapThatWasNotReadIsNoLapLost)
{
    openCircuit(5, 3);
    const struct {
        const char* what;
        int dorsal;
        int laps; ///< that were read
        const char* status;
        const char* proposed;
    } cases[] = {
        {"his last pass is missing", 1, 2, "A", "0"},
        {"so is that of somebody who was lapped", 2, 1, "A", "1"},
        {"his chip is dead", 3, 0, "A", "0"},
        {"he has come in lapped", 4, 2, "", "1"},
    };
    for (const auto& c : cases)
        race().store(common::Change::finishes, [&](platform::Transaction& transaction) {
            transaction.run("UPDATE master SET retirat=?,voltesG=?,voltes=3-? WHERE dorsal=?",
                {c.status, c.laps, c.laps, c.dorsal});
        });
    start();
    entry_->pick(1);
    EXPECT_EQ(entry_->boxes().voltes, "1") << "laps that nobody has counted were entered";
    racedata::noteFieldOfLaps(race());
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        entry_->pick(c.dorsal);
        EXPECT_EQ(entry_->boxes().voltes, c.proposed);
    }
    entry_->pick(3);
    keys("003010");
    EXPECT_EQ(rider(3)->voltes, 0);
}

TEST_F(FinishEntryTest, LapsThatWereCountedAreNobodysBibHoweverMany)
{
    openCircuit(9, 12);
    race().store(common::Change::finishes,
        [](platform::Transaction& transaction) { transaction.run("UPDATE master SET voltesG=5,voltes=7"); });
    start();
    racedata::noteFieldOfLaps(race());
    keys("1");
    EXPECT_EQ(entry_->boxes().voltes, "6");
    keys("6 4 6 01:00:10");
    EXPECT_EQ(list(), "4");
    EXPECT_EQ(rider(4)->voltes, 6);
    EXPECT_EQ(entry_->refusals().dorsals(), std::vector({1}));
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
    choose(4);
    entry_->press(EntryMode::time);
    entry_->cancel();
    EXPECT_TRUE(entry_->isPressed(EntryMode::time));
    entry_->cancel();
    EXPECT_FALSE(entry_->isPressed(EntryMode::time));
    EXPECT_EQ(rider(4)->temps, "01:00:10");
}

TEST_F(FinishEntryTest, BehindEscATimeIsStillHisWhoAwaitsItAndABibIsTheRightOne)
{
    const struct {
        const char* what;
        const char* before;
        const char* behind;
        const char* stored;
    } cases[] = {
        {"the right time", "7 0", "010013", "7 01:00:13 -0"},
        {"behind laps lost", "7 1", "010013", "7 01:00:13 -1"},
        {"instead of laps", "7", "010013", "7 01:00:13 -0"},
        {"one that was refused before", "7 1 01:00:7", "010013", "7 01:00:13 -1"},
        {"no time either, then the right one", "7 1", "010073 010013", "7 01:00:13 -1"},
        {"the right bib", "7 1", "8 0 010013", "8 01:00:13 -0"},
        {"the same bib", "7 1", "7 0 010013", "7 01:00:13 -0"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        open(9, [](common::RegistreCursa& record) { record.tipusEscenari = "Circuito"; });
        keys("4 0 01:00:10");
        keys(c.before);
        entry_->cancel();
        keys(c.behind);
        const auto last = entry_->rows().back();
        EXPECT_EQ(QString("%1 %2 -%3").arg(last->dorsal).arg(last->temps).arg(last->voltes), c.stored);
        EXPECT_EQ(entry_->refusals().reasons(), QStringList());
    }

    open(9);
    keys("4 01:00:10 7");
    entry_->cancel();
    keys("010073 8 01:00:13");
    EXPECT_TRUE(entry_->refusals().reasons().join(u' ').startsWith("El dorsal 7 NO s'ha entrat (010073 "));

    open(9,
        [this](common::RegistreCursa& record) { record.modalitat = installation().word(common::RaceType::gynkama); });
    keys("2");
    entry_->cancel();
    keys("000131");
    entry_->cancel(); // where his hundredths are awaited
    keys("000130 20");
    EXPECT_EQ(rider(2)->temps, "00:01:30");
    EXPECT_EQ(rider(2)->centesimes, 200);
    EXPECT_EQ(entry_->refusals().reasons(), QStringList());
}

TEST_F(FinishEntryTest, FinishersKeyedWhilePenaltiesAreTypedStayNamed)
{
    open(9);
    keys("4 01:00:10");
    choose(4);
    entry_->press(EntryMode::penalty);
    agrees_ = false;
    for (const char* dorsal : {"2", "5"}) {
        keys(dorsal);
        entry_->enter(FinishBox::list, {});
    }
    EXPECT_EQ(entry_->refusals().dorsals(), std::vector({2, 5}));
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
                race().store(common::Change::finishes, [](platform::Transaction& transaction) {
                    transaction.run("UPDATE master SET retirat='',arribada=3,temps='01:00:30' WHERE dorsal=7");
                });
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
    choose(4);
    entry_->press(EntryMode::time);
    entry_->select(1);
    EXPECT_TRUE(entry_->refusals().reasons().isEmpty()) << "whose time was to be corrected has one";
}

TEST_F(FinishEntryTest, APickedRiderIsEnteredOnce)
{
    open(9);
    keys("4 01:00:10");
    entry_->pick(7);
    entry_->pickAgain();
    EXPECT_EQ(list(), "4 7");
    entry_->setEntersTimes(false);
    entry_->pick(2);
    entry_->pickAgain();
    EXPECT_EQ(list(), "4 7 2");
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

TEST_F(FinishEntryTest, TwoComputersEnterFinishesSideBySide)
{
    open(9);
    keys("4 01:00:10");
    common::Race other(installation(), race().folder());
    const auto elsewhere = [&](const char* sql) {
        platform::Transaction transaction(other.database());
        transaction.run(sql);
        transaction.commit();
    };
    elsewhere("UPDATE master SET retirat='',arribada=2,temps='01:00:11' WHERE dorsal=6");
    keys("2 01:00:12");
    EXPECT_EQ(list(), "4 6 2");

    elsewhere("UPDATE master SET retirat='R' WHERE dorsal=8");
    keys("8");
    EXPECT_THROW(keys("01:00:13"), platform::Failure);
    EXPECT_EQ(entry_->boxes().dorsal, "8") << "what was typed stays";
    EXPECT_EQ(list(), "4 6 2");

    entry_->cancel();
    choose(6);
    entry_->press(EntryMode::insert);
    elsewhere("UPDATE master SET retirat='A',arribada=0 WHERE dorsal=6");
    entry_->refresh();
    keys("7");
    EXPECT_THROW(keys("01:00:13"), platform::Failure) << "the rider he was to go in front of is gone";
}

TEST_F(FinishEntryTest, WhoeverHasJustGotAnotherBibIsNotEnteredInVain)
{
    open(9);
    common::Race other(installation(), race().folder());
    const auto renumber = [&](int from, int to) {
        platform::Transaction transaction(other.database());
        transaction.run("UPDATE master SET dorsal=? WHERE dorsal=?", {to, from});
        transaction.commit();
    };
    keys("5");
    renumber(5, 55);
    renumber(6, 5);
    EXPECT_THROW(keys("01:00:10"), platform::Failure);
    EXPECT_EQ(list(), "") << "nor does anybody else arrive";
    EXPECT_TRUE(entry_->refusals().reasons().join(u' ').contains("01:00:10"));

    renumber(9, 99);
    keys("99");
    EXPECT_EQ(entry_->boxes().dorsal, "99") << "who has just been registered is there";
    entry_->cancel();

    keys("7");
    renumber(7, 77);
    entry_->refresh();
    keys("01:00:20");
    EXPECT_EQ(entry_->boxes(), FinishBoxes());
    EXPECT_TRUE(entry_->refusals().reasons().join(u' ').contains("01:00:20"));

    entry_->press(EntryMode::withdrawn);
    renumber(8, 88);
    EXPECT_THROW(keys("8"), platform::Failure);
    EXPECT_EQ(entry_->refusals().dorsals(), std::vector({5, 7, 8}));
}

TEST_F(FinishEntryTest, WhatAnotherComputerStoredMeanwhileIsNotWrittenOverUnasked)
{
    open(9);
    common::Race other(installation(), race().folder());
    const auto elsewhere = [&](const char* sql) {
        other.store({}, [&](platform::Transaction& transaction) { transaction.run(sql); });
        entry_->refresh();
    };
    keys("6");
    elsewhere("UPDATE master SET retirat='',arribada=1,temps='01:00:11' WHERE dorsal=6");
    agrees_ = false;
    keys("01:00:13");
    EXPECT_EQ(asked_.size(), 1);
    EXPECT_EQ(rider(6)->temps, "01:00:11");

    entry_->doOnce(EntryMode::time);
    elsewhere("UPDATE master SET temps='01:00:12' WHERE dorsal=6");
    EXPECT_THROW(keys("01:00:14"), platform::Failure);
    keys("01:00:14");
    EXPECT_EQ(rider(6)->temps, "01:00:14") << "once he has been told";
}

TEST_F(FinishEntryTest, WhoIsTiedByMistakePartsOthersOnlyWhereHeCrossedBetweenThemAndTheOfficialHearsIt)
{
    const struct {
        int untied;
        QString list;
        QString remark;
    } cases[] = {
        {8, "8 2* 5* 7*", ""},
        {7, "2* 5* 8* 7", ""},
        {2, "8 2 5* 7*", text::partsTheTied.with(2, "8", "5, 7")},
    };
    open(9);
    keys("8 01:00:10 2 01:00:10 5 01:00:10 7 01:00:10");
    entry_->press(EntryMode::tie);
    for (const int bib : {5, 2, 8})
        choose(bib);
    const QString tied = "2* 5* 7* 8*";
    EXPECT_EQ(list(), tied);
    for (const auto& c : cases) {
        SCOPED_TRACE(c.untied);
        choose(c.untied);
        EXPECT_EQ(list(), c.list);
        EXPECT_EQ(entry_->remark(), c.remark);
        race_->store({}, [](platform::Transaction& t) { t.run("UPDATE master SET club='Roure' WHERE dorsal=9"); });
        entry_->refresh();
        choose(c.untied);
        EXPECT_EQ(list(), tied) << "a second press takes it back";
        EXPECT_EQ(entry_->remark(), "");
    }
}

TEST_F(FinishEntryTest, WhoIsTiedAndUntiedAgainLeavesTheNextTiedGroupAlone)
{
    open(9);
    keys("1 01:00:10 9 01:00:11 3 01:00:12");
    entry_->press(EntryMode::tie);
    for (const int bib : {3, 9, 9})
        choose(bib);
    EXPECT_EQ(list(), "1 9 3");
}

TEST_F(FinishEntryTest, TheNextTimeIsComparedWithTheLastWhoCrossedThoughHeIsTiedWithAHigherBib)
{
    open(9);
    keys("8 01:00:10 2 01:00:15");
    entry_->press(EntryMode::tie);
    choose(8);
    entry_->press(EntryMode::tie);
    EXPECT_EQ(list(), "2* 8*");
    entry_->goToDorsal();
    keys("5 01:00:12");
    EXPECT_EQ(asked_, QStringList(text::aquestTempsEsInferiorAAnterior));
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

TEST_F(FinishEntryTest, InTheWholeEventEachRaceKeepsItsNumbersAndItsLimit)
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
    entry_->book().close();
    EXPECT_EQ(race().record().grup(1).tempsGuanyador, "01:00:00");
    EXPECT_EQ(race().record().grup(2).tempsGuanyador, "02:00:00");
}

TEST_F(FinishEntryTest, TheListOfAWholeEventStandsInTheOrderAtTheLineWhereverItIsCorrected)
{
    open(15, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    keys("2 01:00:00 1 01:00:00 5 01:00:10 4 01:00:20 8 01:00:30");
    EXPECT_EQ(list(), "2 1 5 4 8");
    EXPECT_EQ(entry_->currentRow(), 4);

    const auto insert = [this](int dorsal, int before) {
        choose(before);
        entry_->press(EntryMode::insert);
        keys(QString::number(dorsal));
        const QString proposed = entry_->boxes().temps;
        keys(proposed);
        return proposed;
    };
    EXPECT_EQ(insert(11, 4), "01:00:10") << "4 rides in the other race";
    EXPECT_EQ(insert(7, 8), "01:00:20") << "the last of his race, but not of all";
    insert(4, 4);
    EXPECT_EQ(list(), "2 1 5 11 4 7 8") << "in front of himself he keeps his place";
    choose(5);
    entry_->doOnce(EntryMode::remove);
    EXPECT_EQ(insert(10, 11), "01:00:10") << "who was misread";
    EXPECT_EQ(list(), "2 1 10 11 4 7 8");

    choose(8);
    entry_->copy();
    choose(10);
    entry_->paste(FinishEntry::Copied::forgotten);
    EXPECT_EQ(list(), "2 1 8 10 11 4 7");
    EXPECT_TRUE(asked_.last().contains(" 2")) << "his place in his own race";
    keys("13 01:00:40 5 01:00:40");
    EXPECT_EQ(list(), "2 1 8 10 11 4 7 13 5");
    choose(13);
    entry_->press(EntryMode::time);
    keys("01:00:41");
    EXPECT_EQ(entry_->boxes().dorsal + u' ' + entry_->boxes().temps, "5 01:00:41") << "he came in with 13";
    keys("01:00:41");
    EXPECT_EQ(rider(5)->arribada, 4);
    EXPECT_EQ(rider(13)->arribada, 5);

    start(0);
    EXPECT_EQ(list(), "2 1 8 10 11 4 7 13 5");
}

TEST_F(FinishEntryTest, AWholeEventThatIsOpenedAgainStandsInTheOrderAtTheLine)
{
    open(18, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    const auto insert = [this](int dorsal, int before) {
        choose(before);
        entry_->press(EntryMode::insert);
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

    choose(10);
    entry_->doOnce(EntryMode::remove); // a misread bib
    start(1);
    keys("10 01:47:11");
    start(0);
    EXPECT_EQ(list(), "1 11 2 4 7 5 10 14 8") << "and so does whoever comes in unseen";
}

TEST_F(FinishEntryTest, WhoeverChangesRacesStandsAmongThoseWithHisTimeAsHeHasCrossedTheLine)
{
    open(18, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    const std::vector<int> arrived = {1, 2, 4, 5, 7, 8, 10, 11};
    race().store(
        {}, [](platform::Transaction& t) { t.run("UPDATE master SET difTemps='0:10:00' WHERE categoria='SUB23'"); });
    start(0);
    for (const int dorsal : arrived)
        keys(QString("%1 01:47:10").arg(dorsal));
    entry_->book().restaDifTemps();
    choose(8);
    entry_->press(EntryMode::tie);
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

TEST_F(FinishEntryTest, WhoeverWasOutOfTheRaceForAMomentHasHisPlaceAsBefore)
{
    open(9);
    keys("4 01:00:00 2 01:00:00 9 01:00:00 1 01:00:00 7 01:00:00 6 01:00:00");
    choose(9);
    entry_->press(EntryMode::tie);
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

TEST_F(FinishEntryTest, TheOrderAtTheLineIsThatOfAllComputersAndOutlastsADeletedList)
{
    open(9, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    FinishEntry there(std::make_shared<common::Race>(installation(), race().folder()), 0, {}, clock_);
    for (const auto& [here, other] : {std::pair(5, 4), std::pair(2, 1)}) {
        keys(QString("%1 01:00:00").arg(here));
        there.entraArribada(other, {common::RaceTime::parse(u"01:00:00"), 0, false});
    }
    race().store(common::Change::riders, [](platform::Transaction& t) {
        racedata::copiaSeguretatTaula(t, tables::riders, racedata::automaticBackup);
        racedata::buidarTaula(t, tables::riders);
    });
    start(0);
    EXPECT_EQ(list(), "");
    race().store(common::Change::riders, [](platform::Transaction& t) {
        racedata::recuperaCopiaSeguretat(t, tables::riders, racedata::automaticBackup);
    });
    start(0);
    EXPECT_EQ(list(), "5 4 2 1");
}

TEST_F(FinishEntryTest, WhereNobodyIsEnteredAmongOthersTheTimesTellWhoCrossedFirst)
{
    open(
        15, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); }, 1);
    keys("1 01:00:00 4 01:00:20 7 01:00:30");
    start(2);
    keys("2 01:00:00 5 01:00:10 8 01:00:30");
    start(0);
    EXPECT_EQ(list(), "1 2 5 4 7 8");
    choose(4);
    entry_->press(EntryMode::insert);
    keys("11 01:00:15");
    EXPECT_EQ(list(), "1 2 5 11 4 7 8");
    start(0);
    EXPECT_EQ(list(), "1 2 5 11 4 7 8");
}

TEST_F(FinishEntryTest, WhoeverIsInsertedBehindARiderWithAnotherClockIsGivenNobodysTime)
{
    open(15, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    keys("1 02:51:56 2 01:52:10 4 02:52:29 5 01:52:35"); // they started an hour apart
    choose(4);
    entry_->press(EntryMode::insert);
    entry_->pick(7);
    entry_->pickAgain();
    EXPECT_EQ(entry_->boxes().temps, "");
    EXPECT_FALSE(rider(7)->hasArrived());
    keys("02:52:10");
    EXPECT_EQ(list(), "1 2 7 4 5");
    choose(5);
    entry_->press(EntryMode::insert);
    keys("10");
    EXPECT_EQ(entry_->boxes().temps, "02:52:29") << "4 rides in his race";

    start(0);
    EXPECT_EQ(list(), "1 2 7 4 5");

    open(
        15, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); }, 1);
    keys("1 02:51:56 4 02:52:29");
    start(2);
    keys("2 01:52:10 5 01:52:35");
    start(0);
    EXPECT_EQ(list(), "1 4 2 5") << "nothing tells who of two races crossed first";
    choose(2);
    entry_->press(EntryMode::insert);
    EXPECT_THROW(keys("13 02:52:15"), platform::Failure);
    EXPECT_EQ(entry_->refusals().dorsals(), std::vector{13});
}

TEST_F(FinishEntryTest, WhoeverWasTypedLastStandsLastInAWholeEventThoughOthersAreEnteredElsewhere)
{
    open(15, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    keys("2 01:00:00 1 01:00:00");
    FinishEntry there(std::make_shared<common::Race>(installation(), race().folder()), 1, {}, clock_);
    there.entraArribada(4, {common::RaceTime::parse(u"01:00:10"), 0, false});
    keys("5 01:00:10");
    EXPECT_EQ(list(), "2 1 4 5");
}

TEST_F(FinishEntryTest, InAWholeEventTheTimeOfTheLastToComeInIsProposedWhicheverRaceHeRidesIn)
{
    open(9, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    keys("2 00:59:00 1");
    EXPECT_EQ(entry_->boxes().temps, "00:59:00") << "he wins the other race, in one group with 2";
    entry_->cancel();
    clock_.pass(std::chrono::seconds(30));
    keys("1");
    EXPECT_EQ(entry_->boxes().temps, "") << "he came in alone";
    keys("01:00:00 8");
    EXPECT_EQ(entry_->boxes().temps, "01:00:00") << "he may have come in the same group";
    start(0); // the window is opened again
    keys("8");
    EXPECT_EQ(entry_->boxes().temps, "") << "the race of 1 may have started hours earlier";
}

TEST_F(FinishEntryTest, InAWholeEventWhoeverWasForgottenGivesHisTimeToNobodyWhereAllHaveOneClock)
{
    const struct {
        const char* what;
        const char* typed;
        const char* proposed;
    } cases[] = {
        {"one clock", "2 02:51:56 1 02:51:56 5 02:52:10 4 02:52:10 8 02:52:29 7 02:51:56", "02:52:29"},
        {"started an hour apart", "1 02:51:56 2 01:52:10 4 02:52:29 5 01:52:35", "01:52:35"},
        {"one race after the other", "1 01:00:00 4 01:04:00 2 00:59:00 5 01:01:00", "01:01:00"},
        {"the same, and one of the first race was forgotten",
            "1 01:00:00 4 01:04:00 2 00:59:00 5 01:01:00 7 01:02:00 8 01:02:30", "01:02:30"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        open(15, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
        keys(c.typed);
        keys("11");
        EXPECT_EQ(entry_->boxes().temps, c.proposed);
    }
}

TEST_F(FinishEntryTest, WhenTheEntryOfAWholeEventIsOpenedAgainTheLastOfAllRacesTellsAndIsNamed)
{
    open(9, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    keys("1 02:51:30 2 02:51:40 4 02:56:12"); // in a whole event they come in among each other
    const QString whose = text::timeOfOneNeighbour.with(5, 4, "02:56:12", 2, "02:51:40");
    start(0);
    EXPECT_EQ(list(), "1 2 4") << "one clock tells who crossed first";
    keys("5");
    EXPECT_EQ(entry_->boxes().temps, "02:56:12");
    keys(entry_->boxes().temps);
    EXPECT_EQ(entry_->remark(), whose);
    keys("8");
    keys(entry_->boxes().temps);
    EXPECT_EQ(rider(8)->temps, "02:56:12");
    EXPECT_EQ(entry_->remark(), "") << "once is enough";

    for (const int dorsal : {5, 8}) {
        choose(dorsal);
        entry_->doOnce(EntryMode::remove);
    }
    start(0);
    entry_->setEntersTimes(false);
    keys("5");
    EXPECT_EQ(rider(5)->temps, "02:56:12");
    EXPECT_EQ(entry_->remark(), whose);
}

TEST_F(FinishEntryTest, WhereTheLastArrivalMayHaveAnotherClockNobodyIsGivenItsTime)
{
    open(15, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    keys("1 03:00:00 4 03:20:00 2 01:30:00"); // in the morning, and in the afternoon
    start(0);
    keys("5");
    EXPECT_EQ(entry_->boxes().temps, "");
    entry_->cancel();
    entry_->pick(5);
    entry_->pickAgain();
    EXPECT_FALSE(rider(5)->hasArrived());
    entry_->cancel();
    entry_->setEntersTimes(false);
    keys("5");
    EXPECT_EQ(entry_->boxes().focus, FinishBox::temps) << "the others need only their bibs";
    EXPECT_FALSE(entry_->remark().isEmpty());
    keys("01:31:00 8 11");
    EXPECT_EQ(rider(11)->temps, "01:31:00");
    EXPECT_EQ(entry_->problem(), "");
}

TEST_F(FinishEntryTest, RacesThatHaveStartedApartOnOneClockHaveTheirLastArrivalByThatClock)
{
    open(9, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    race().store(
        {}, [](platform::Transaction& t) { t.run("UPDATE master SET difTemps='0:10:00' WHERE categoria='SUB23'"); });
    start(0);
    keys("2 01:30:00 1 01:30:30 5 01:35:00");
    entry_->book().restaDifTemps();
    start(0);
    keys("4");
    EXPECT_EQ(entry_->boxes().temps, "01:35:00") << "the list shows 01:25:00 for 5";
    keys("01:36:00 8");
    EXPECT_EQ(entry_->boxes().temps, "01:26:00");
}

TEST_F(FinishEntryTest, BehindTheWinnerOfTheOtherRaceWhoHasNoTimeTheNextRiderIsEntered)
{
    open(9, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    keys("1 01:30:00");
    clock_.pass(std::chrono::seconds(30));
    keys("2 - 4 01:30:00 5 - 7 01:30:00");
    EXPECT_EQ(list(), "1 4 7");
    EXPECT_EQ(entry_->refusals().dorsals(), (std::vector{2, 5}));
}

TEST_F(FinishEntryTest, WithoutTimesEverybodyHasThatOfTheLastToComeInWhicheverRaceHeRidesIn)
{
    open(15, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    keys("2 00:59:00 1 01:00:00 5 01:00:00");
    choose(5);
    entry_->doOnce(EntryMode::remove); // a wrong bib
    entry_->setEntersTimes(false);
    keys("8 4 7");
    entry_->setEntersTimes(true);
    keys("10 01:01:00");
    entry_->setEntersTies(true);
    keys("5 11 13");
    start(0);
    entry_->pick(14);
    entry_->pickAgain();
    EXPECT_EQ(list(), "2 1 8 4 7 10 5* 11* 13* 14");
    QStringList results;
    for (const int dorsal : {8, 4, 7, 5, 11, 13, 14})
        results << QString("%1 %2").arg(rider(dorsal)->arribada).arg(rider(dorsal)->temps);
    EXPECT_EQ(results,
        (QStringList{
            "2 01:00:00", "2 01:00:00", "3 01:00:00", "3 01:01:00", "3 01:01:00", "5 01:01:00", "5 01:01:00"}));
}

TEST_F(FinishEntryTest, RidersOfOtherRacesTellTwoGroupsThatCrossedTogetherApart)
{
    open(15, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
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

TEST_F(FinishEntryTest, ASlipThatIsDeletedCutsNobodyOffFromThoseWithWhomHeCrossed)
{
    open(9, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    keys("2 01:00:00");
    entry_->setEntersTies(true);
    keys("1 5 8");
    choose(5);
    entry_->doOnce(EntryMode::remove);
    entry_->goToDorsal();
    keys("4");
    EXPECT_EQ(rider(1)->arribada, 1);
    EXPECT_EQ(rider(4)->arribada, 1);
}

TEST_F(FinishEntryTest, ARegisteredRiderWhomTheRaceDoesNotAdmitIsToldSo)
{
    open(3, [](common::RegistreCursa& record) { record.categoriesProva = "'ELITE')"; });
    keys("2");
    EXPECT_EQ(entry_->problem(), text::riderIsNotAdmitted.with("El dorsal 2", "SUB23"));
    keys("77");
    EXPECT_EQ(entry_->problem(), "El dorsal 77 no està inscrit.");
}

TEST_F(FinishEntryTest, AGroupOfALapRaceIsNotCalledByTheNumberOfAnotherRace)
{
    open(3, [this](common::RegistreCursa& record) {
        record.categoriaCursa = installation().word(common::RaceCategory::mountainBike);
        record.numGrups = 3;
        record.particioProves = 2; // the first two ride together
        for (const auto& [group, category] : {std::pair{1, "'ELITE')"}, {2, "'SUB23')"}, {3, "'SUB21')"}})
            record.grup(group).categories = category;
    });
    start(1);
    keys("2");
    EXPECT_EQ(entry_->problem(), text::bibRidesInOtherGroup.with(2, 2));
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
    entry_->book().close();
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
    choose(2);
    entry_->doOnce(EntryMode::insert);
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
    choose(2);
    entry_->press(EntryMode::bonus);
    keys("00:00:10");
    entry_->book().close();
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
        race().store({}, [&](platform::Transaction& transaction) { transaction.run(loss); });
        entry_->book().close();
        EXPECT_EQ(inBackup(), 9) << "all that is left after " << loss;
    }
}

}
