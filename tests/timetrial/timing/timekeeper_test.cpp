#include "platform/failure.h"
#include "printing/race/informes.h"
#include "racedata/texts.h"
#include "results/run/classification_run.h"
#include "results/texts.h"
#include "riders/changes/recovery.h"
#include "riders/rider_table.h"
#include "riders/teams/team_reports.h"
#include "road/arrivals/arrival_book.h"
#include "road/arrivals/start_offsets.h"
#include "road/sky_speed.h"
#include "support/killed.h"
#include "timetrial/classification.h"
#include "timetrial/exchange/point_times.h"
#include "timetrial/leaving.h"
#include "timetrial/start/list_edits.h"
#include "timetrial/start/second_series.h"
#include "timetrial/start/starts_by_clock.h"
#include "timetrial/teams/team_arrival.h"
#include "timetrial/texts.h"
#include "timetrial/timing/corrections.h"
#include "timetrial/timing/interrupted_times.h"
#include "timetrial/timing/recalculated_times.h"
#include "timetrial/trial_fixture.h"

namespace timetrial {

namespace {

using namespace std::chrono_literals;

class Timing : public TrialFixture {
protected:
    /// "place:bib", with a star for those who are tied.
    QString ranking(View view = {}) const
    {
        QStringList rows;
        for (const Classified& row : calculaClasificacio(*trial_, view).rows)
            rows << QString("%1%2:%3").arg(row.place).arg(row.tied ? "*" : "").arg(row.starter->dorsal);
        return rows.join(u' ');
    }
    /// The bibs as the classification of the race has them.
    QString classified() const
    {
        QStringList bibs;
        const auto races = results::ferClassificacioCursa(*race_, {});
        for (const racedata::Rider& rider : races.front().riders)
            bibs << QString::number(rider.dorsal);
        return bibs.join(u' ');
    }
    /// No database may be open when the program that is to be killed parts from this one.
    void letGo()
    {
        timekeeper_.reset();
        trial_.reset();
        race_.reset();
    }
    void openUnlessOpen(const QString& folder)
    {
        if (race_)
            return;
        race_ = std::make_shared<common::Race>(installation(), folder);
        open();
    }
};

TEST_F(Timing, ATimeIsCutStoredAndRanked)
{
    makeRace(4);
    setup::writeSelection(race_->file("seleccion categorias.txt"), {{"ELITES", common::CategorySet({"ELITE"})}});
    begin();
    finish(4, "00:21:00:459");
    finish(3, "00:22:00:451");
    finish(2, "00:22:30:000");
    finish(1, "00:24:00:460");

    EXPECT_EQ(platform::readBytes(race_->file("entradaCRI.dat"))->left(16),
        QByteArray("\1\0\4\0"
                   "00:21:00:450",
            16));
    EXPECT_EQ(storedOf(3, "tempsArribada,temps,centesimes,tempsTotal,centesimesTotals,retirat"),
        "00:22:00:450|00:21:00|450|00:21:00|450|");
    EXPECT_EQ(ranking(), "1:2 2*:3 2*:4 4:1");
    EXPECT_EQ(ranking({.set = 0}), "1:4 2:1");
    EXPECT_EQ(stored("clasificacio,exequo,ClasCat"), "4||2 1||0 2|*|0 2|*|1");

    esborraArribada(*trial_, *trial_->starting(3));
    EXPECT_EQ(stored("clasificacio,exequo,retirat"), "3|| 1|| 0||A 2||");
    EXPECT_EQ(timekeeper_->arrivals().size(), 4u);
}

TEST_F(Timing, TheLastToArriveAreTwoRidersWithATime)
{
    makeRace(3);
    begin();
    finish(3, "00:20:00");
    finish(1, "00:01:00"); // a minute before his start
    finish(3, "00:20:05");
    EXPECT_EQ(timekeeper_->lastArrivals().ultimArribat, 3);
    EXPECT_EQ(timekeeper_->lastArrivals().penultimArribat, 0);
}

TEST_F(Timing, ATimeWithoutARiderWaitsInTheList)
{
    makeRace(3);
    begin();
    EXPECT_EQ(finish(0, "00:20:00").remark, "");
    EXPECT_EQ(finish(147, "00:21:00").unknown, QStringList{"147"});
    EXPECT_EQ(timekeeper_->dorsal(), 0) << "the next time is not his as well";
    EXPECT_EQ(ranking(), "");

    EXPECT_THROW(timekeeper_->giveDorsal(1, 99), platform::Failure);
    timekeeper_->giveDorsal(1, 3);
    timekeeper_->giveDorsal(1, 2);
    EXPECT_EQ(stored("temps"), " 00:19:00 ") << "it was never that of the former rider";

    open();
    EXPECT_EQ(
        timekeeper_->arrivals(), (std::vector<RegistreArribada>{{1, 2, "00:20:00:000"}, {2, 147, "00:21:00:000"}}));
}

TEST_F(Timing, WhoIsKeyedInBehindTheChronometerMayStillGetItsTime)
{
    makeRace(3);
    begin();
    line(" 0002 C1  00:20:00.1200 00");
    EXPECT_EQ(finish(3, "00:20:30").remark, text::chronometerMayHaveHim.with(3));
    timekeeper_->giveDorsal(1, 3);
    EXPECT_EQ(storedOf(3, "tempsArribada"), "00:20:00:120");
    EXPECT_EQ(finish(2, "00:22:00").remark, "");
}

TEST_F(Timing, ACorrectedBibTakesFromTheFormerRiderOnlyTheTimeOfThatRow)
{
    makeRace(4);
    begin();
    finish(4, "00:20:00");
    finish(4, "00:21:00"); // it was rider 3
    EXPECT_EQ(timekeeper_->giveDorsal(2, 3).remark, text::earlierTimeCountsAgain.with(4, "00:20:00:00"));
    EXPECT_EQ(stored("tempsArribada"), "  00:21:00:000 00:20:00:000");

    timekeeper_->giveDorsal(2, 4);
    EXPECT_EQ(stored("tempsArribada"), "   00:21:00:000");
    timekeeper_->giveDorsal(2, 3);
    corregeixTemps(*trial_, *trial_->starting(4), at("00:00:00"), at("00:19:30"));
    timekeeper_->giveDorsal(2, 4);
    timekeeper_->giveDorsal(2, 3);
    EXPECT_EQ(stored("tempsArribada"), "  00:21:00:000 00:19:30:000") << "changed and changed back";
    timekeeper_->giveDorsal(1, 2);
    EXPECT_EQ(stored("tempsArribada"), " 00:20:00:000 00:21:00:000 00:19:30:000") << "the corrected time stays";

    esborraArribada(*trial_, *trial_->starting(3));
    finish(3, "00:22:00");
    timekeeper_->giveDorsal(3, 1);
    EXPECT_EQ(stored("tempsArribada"), "00:22:00:000 00:20:00:000  00:19:30:000") << "what was deleted stays away";
}

TEST_F(Timing, ACorrectedTimeComesBackHoweverManyMistakenOnesFollowedIt)
{
    makeRace(3);
    begin();
    finish(3, "00:10:00");
    corregeixTemps(*trial_, *trial_->starting(3), at("00:00:00"), at("00:10:20"));
    finish(3, "00:12:30"); // it was rider 2
    finish(3, "00:13:00"); // and rider 1
    timekeeper_->choosePoint(1);
    timekeeper_->choosePoint(0);
    timekeeper_->giveDorsal(2, 2);
    timekeeper_->giveDorsal(3, 1);
    EXPECT_EQ(stored("tempsArribada"), "00:13:00:000 00:12:30:000 00:10:20:000");

    finish(1, "00:14:00"); // riders abreast, all with one bib
    finish(1, "00:14:00");
    finish(1, "00:15:00");
    timekeeper_->giveDorsal(4, 2);
    timekeeper_->giveDorsal(6, 3);
    EXPECT_EQ(stored("tempsArribada"), "00:14:00:000 00:14:00:000 00:15:00:000");
}

TEST_F(Timing, WhatWasBeforeAMistakenBibIsKnownAfterThePowerHasGoneToo)
{
    makeRace(4);
    begin();
    timekeeper_->awaitDorsal(4);
    timekeeper_->takeTyped(at("00:12:00"));
    sql("UPDATE master SET retirat='R' WHERE dorsal=3");
    finish(3, "00:14:00");
    finish(4, "00:14:45");
    open();
    takeTimes(*trial_, readTimes(timeLines(*trial_), true).times, [] {}); // back from the second computer
    open();
    timekeeper_->giveDorsal(1, 1);
    timekeeper_->giveDorsal(2, 2);
    EXPECT_EQ(stored("tempsArribada,retirat"), "00:14:00:000| 00:14:45:000| |R 00:12:00:000|");
}

TEST_F(Timing, WhoHasTheSameBibInTheOtherRaceKeepsHisTimeForHimself)
{
    makeRace(3, Type::contrarrellotgeIndividual, [](auto& record) { record.categoriesRepetides = "S"; });
    sql("UPDATE master SET numCursa=CASE dorsal WHEN 1 THEN 2 ELSE 1 END");
    begin();
    sql("UPDATE master SET dorsal=2 WHERE dorsal=1");
    trial_->chooseRace(1);
    finish(2, "00:20:00"); // it was rider 3
    trial_->chooseRace(2);
    finish(2, "00:21:00");
    trial_->chooseRace(1);
    timekeeper_->giveDorsal(1, 3);
    EXPECT_EQ(stored("tempsArribada", "master ORDER BY numCursa,dorsal"), " 00:20:00:000 00:21:00:000");
}

TEST_F(Timing, OfTwoRidersAbreastOnlyTheOneWithTheWrongBibLosesTheirTime)
{
    makeRace(3);
    begin();
    finish(3, "00:14:45"); // by mistake
    finish(3, "00:15:20");
    finish(3, "00:15:20");
    timekeeper_->giveDorsal(3, 2);
    EXPECT_EQ(stored("tempsArribada"), " 00:15:20:000 00:15:20:000");
}

TEST_F(Timing, AFinishThatIsCancelledOnTheChronometerTakesNoOtherAway)
{
    makeRace(3);
    begin();
    finish(2, "00:41:04:700"); // by mistake
    finish(2, "00:50:00");
    EXPECT_EQ(line("c0002 C1  00:41:04.7000 00").remark, "");
    EXPECT_EQ(storedOf(2, "tempsArribada"), "00:50:00:000");
    EXPECT_EQ(line("c0002 C1  00:50:00.0000 00").remark, text::timeWentFromBib.with(2));
    EXPECT_EQ(storedOf(2, "tempsArribada,temps,retirat"), "||A");

    finish(2, "00:51:00");
    finish(2, "00:52:00"); // by mistake
    EXPECT_EQ(line("c0002 C1  00:52:00.0000 00").remark, text::earlierTimeCountsAgain.with(2, "00:51:00:00"));
    EXPECT_EQ(storedOf(2, "tempsArribada"), "00:51:00:000");
}

TEST_F(Timing, OnTheTrackAMistakenBibThatIsPutRightBringsNobodyTheTimeOfAnotherEvent)
{
    const TimedEvent event = makeTrackEvent(3, "Kilometre_1");
    open(event);
    ordreInversDelDorsal(*trial_);
    arrivalFile(*race_, {}).append(RegistreArribada{1, 2, "00:01:11:000"}); // of the event before
    open(event);
    finish(3, "00:01:12");
    finish(3, "00:01:13"); // it was rider 1
    finish(2, "00:01:14"); // and nobody
    trial_->refresh(); // a second computer has changed something
    timekeeper_->giveDorsal(3, 1);
    timekeeper_->giveDorsal(4, 0);
    EXPECT_EQ(stored("tempsArribada", "Kilometre_1 ORDER BY dorsal"), "00:01:13:000  00:01:12:000");
}

TEST_F(Timing, AnArrivalBeforeTheStartIsKeptAndSaid)
{
    makeRace(3);
    begin();
    EXPECT_EQ(finish(1, "00:01:30").remark, text::arrivalBeforeStart.with(1));
    EXPECT_EQ(storedOf(1, "tempsArribada,temps,retirat"), "00:01:30:000||A");

    EXPECT_EQ(corregeixTemps(*trial_, *trial_->starting(1), at("00:00:10"), at("00:01:30")), "");
    EXPECT_EQ(storedOf(1, "temps,retirat"), "00:01:20|");
}

TEST_F(Timing, ATypedTimeThatTheRunningClockHasNotReadYetIsSaid)
{
    makeRace(3);
    begin();
    const auto typed = [this](int dorsal, const char* time) {
        timekeeper_->awaitDorsal(dorsal);
        return timekeeper_->takeTyped(at(time)).remark;
    };
    EXPECT_EQ(typed(3, "00:21:00"), "") << "the clock stands";
    timekeeper_->pressStart(false);
    hour_.pass(20min);
    EXPECT_EQ(typed(2, "00:20:00"), "");
    EXPECT_EQ(typed(1, "00:21:00"), text::timeAheadOfClock.with(1, "00:21:00:00"));
    EXPECT_EQ(storedOf(1, "tempsArribada"), "00:21:00:000");
}

TEST_F(Timing, AnArrivalThatTakesTheEnteredResultOfItsBibTellsWhichOneThatWas)
{
    makeRace(3);
    begin();
    sql("UPDATE master SET temps='00:25:33',centesimes='840',arribada=1 WHERE dorsal=2");
    open();
    EXPECT_EQ(finish(2, "00:30:00").remark, text::enteredTimeWasReplaced.with(2, "00:25:33:84"));

    // The bib was wrong.
    open();
    EXPECT_EQ(timekeeper_->giveDorsal(1, 3).remark, text::earlierTimeCountsAgain.with(2, "00:25:33:84"));
    EXPECT_EQ(storedOf(2, "tempsArribada,temps,centesimes,tempsTotal,retirat"), "|00:25:33|840|00:25:33|");
    EXPECT_EQ(storedOf(3, "tempsArribada"), "00:30:00:000");
}

TEST_F(Timing, AChronometerThatReadsTheHourIsToldWhereStartsCountFromZero)
{
    makeRace(3);
    begin();
    EXPECT_EQ(finish(3, "00:24:10").remark, "");
    EXPECT_EQ(finish(2, "10:24:10").remark, text::timeReadsHour);
    line(" 0001 C0  10:02:00.0000 00"); // the chronometer has seen him leave
    EXPECT_EQ(finish(1, "10:24:10").remark, "");
}

TEST_F(Timing, WhoArrivesAfterAllHasAPlaceOnceHisStartIsPutRight)
{
    makeRace(3);
    begin();
    sql("UPDATE master SET retirat='R' WHERE dorsal=2");
    open();
    corregeixTemps(*trial_, *trial_->starting(2), at("01:00:00"), {}); // a slip
    finish(2, "00:25:00");
    corregeixTemps(*trial_, *trial_->starting(2), at("00:01:00"), {});
    EXPECT_EQ(storedOf(2, "temps,clasificacio"), "00:24:00|1");
}

TEST_F(Timing, EachPointHasItsOwnTimesAndTheStoredPlacesStayThoseOfTheFinish)
{
    makeRace(3);
    begin();
    finish(3, "00:20:00");
    timekeeper_->choosePoint(2);
    EXPECT_TRUE(timekeeper_->arrivals().empty());
    finish(3, "00:10:00");
    finish(2, "00:10:30");
    line(" 0001 C0  00:02:01.2570 00");

    EXPECT_EQ(ranking(), "1:2 2:3");
    EXPECT_EQ(stored("clasificacio,totalInter2"), "0| 0|00:09:30:000 1|00:10:00:000");
    EXPECT_EQ(storedOf(1, "tempsSortida,sortit1,tempsInter2"), "00:02:01:250|S|");

    timekeeper_->choosePoint(0);
    EXPECT_EQ(platform::readLines(race_->file("intermitg2.dat")), (QStringList{" 3 ", " 2 ", "   1", " 0 "}));
}

TEST_F(Timing, LinesAreLoggedAndAFinishGoesToTheBibInTheBox)
{
    makeRace(3);
    begin();
    timekeeper_->awaitDorsal(2);
    line(" 0003 C0  00:00:00.5000 00");
    line(" 0099 C0  00:00:01.0000 00");
    line(" 0001 C4  00:19:00.0000 00");
    EXPECT_EQ(timekeeper_->dorsal(), 2);
    line(" 0001 C1  00:20:00.1290 00");
    EXPECT_EQ(stored("tempsArribada"), " 00:20:00:120 ");

    timekeeper_->awaitDorsal(1);
    reuse(*timekeeper_, {"?0000 C1  00:21:00.0000 00"}, 3, false);
    EXPECT_EQ(timekeeper_->dorsal(), 1);
    line("c0002 C1  00:20:00.1290 00");
    EXPECT_EQ(stored("temps,retirat"), "|A |A 00:20:59|");
    EXPECT_EQ(platform::readBytes(race_->file("entradaALGE.dat"))->size(), 6 * 33);
}

TEST_F(Timing, AStartThatIsGivenToItsRiderAfterwardsCorrectsAllHisTimes)
{
    makeRace(2);
    begin();
    timekeeper_->choosePoint(1);
    finish(1, "00:10:00");
    timekeeper_->choosePoint(0);
    finish(1, "00:20:00");
    line(" 0000 C0  00:01:20.4570 00");
    reuse(*timekeeper_, {" 0000 C0  00:01:20.4570 00"}, 1, false);
    EXPECT_EQ(storedOf(1, "temps,centesimes,totalInter1"), "00:18:39|550|00:08:39:550");

    EXPECT_EQ(line(" 0001 C0  00:21:00.0000 00").remark, text::startAfterArrival.with(1));
    EXPECT_EQ(storedOf(1, "tempsSortida,temps"), "00:01:20:450|00:18:39") << "it was somebody else's";
}

TEST_F(Timing, WhoStartsAgainIsTimedFromTheStartThatIsSeenThen)
{
    makeRace(3);
    begin();
    line(" 0002 C0  00:01:00.2000 00");
    finish(2, "00:20:00");
    moveInStartList(*trial_, trial_->starting(2)->id, 0);
    finish(2, "00:25:00");
    EXPECT_EQ(timekeeper_->giveDorsal(2, 3).remark,
        text::earlierTimeCountsAgain.with(2, "00:20:00:00") + u' ' + text::timeWithoutStart.with(2));
    EXPECT_EQ(line(" 0002 C0  00:30:00.0000 00").remark, text::arrivalWasLost.with(2, "00:20:00:00"));
    finish(2, "00:35:00");
    EXPECT_EQ(timekeeper_->giveDorsal(3, 1).remark, text::timeWentFromBib.with(2)) << "he is under way again";
    finish(2, "00:50:00");
    EXPECT_EQ(storedOf(2, "temps,retirat"), "00:20:00|");
}

TEST_F(Timing, AnArrivalThatWasGivenByMistakeDoesNotHideTheStart)
{
    for (const Type type : {Type::contrarrellotgeIndividual, Type::contrarrellotgeGrups}) {
        makeRace(2, type, [](auto& record) { record.corredorsPerSortida = 2; });
        begin();
        finish(1, "00:01:10"); // he still waits at the start
        EXPECT_EQ(line(" 0001 C0  00:01:20.0000 00").remark, text::arrivalWasLost.with(1, "00:01:10:00"));
        EXPECT_EQ(storedOf(1, "temps,retirat"), "|A");
        finish(1, "00:11:20");
        EXPECT_EQ(storedOf(1, "temps,retirat"), "00:10:00|");
    }
}

TEST_F(Timing, AnArmedClockStartsFromTheChronometerAndBothGoOverMidnight)
{
    makeRace(2);
    begin();
    timekeeper_->pressStart(true);
    line(" 0099 C0  23:57:00.0000 00");
    EXPECT_EQ(timekeeper_->clock().state(), TrialClock::State::armed);
    line(" 0002 C0  23:58:00.0000 00");
    hour_.pass(20min);
    EXPECT_EQ(timekeeper_->clock().reading(), at("24:18:00"));

    timekeeper_->awaitDorsal(2);
    line(" 0000 C1  00:18:00.0000 00");
    EXPECT_EQ(storedOf(2, "temps"), "00:20:00");
}

TEST_F(Timing, WithoutAChronometerTheClockFitsTheStartTimes)
{
    makeRace(2);
    begin();
    const struct {
        const char* firstStart; ///< by the race clock
        int minutesAdded;
        const char* reading;
    } cases[] = {
        {"10:00:00", 0, "09:58:00"},
        {"09:45:00", 0, "09:43:00"}, // put off by a quarter of an hour
        {"10:00:00", 3, "00:03:00"},
        {"00:10:00", 0, "00:00:00"},
    };
    hour_.setHour(QTime(9, 58));
    for (const auto& c : cases) {
        desaDadesCRI(*trial_, {at("10:00:00"), at("00:01:00"), {}, 0, true, at(c.firstStart)});
        timekeeper_->clock().addMinutes(c.minutesAdded);
        timekeeper_->pressStart(false);
        EXPECT_EQ(timekeeper_->clock().reading(), at(c.reading)) << c.firstStart;
        timekeeper_->stopClock();
    }
}

TEST_F(Timing, AClockFromZeroFitsAFieldThatWasPutOff)
{
    makeRace(2);
    begin();
    changeStartsFrom(*trial_, trial_->startList().front()->id, {at("00:10:00"), {}});
    const struct {
        const char* hour;
        bool isFirstLeaving;
    } cases[] = {
        {"09:58:00", false},
        {"10:00:40", false}, // at the hour of the race, and the first one leaves later
        {"10:09:50", true},
        {"10:25:00", true},
    };
    for (const auto& c : cases)
        EXPECT_EQ(isFirstLikelyLeaving(*trial_, at(c.hour)), c.isFirstLeaving) << c.hour;
    timekeeper_->pressStart(false);
    EXPECT_EQ(timekeeper_->clock().reading(), at("00:00:00"));
    hour_.pass(5s);
    timekeeper_->beginWithFirstRider(); // the official was asked meanwhile
    EXPECT_EQ(timekeeper_->clock().reading(), at("00:10:05"));
}

TEST_F(Timing, OfTwoRacesRanksEachApartAndOfOneIgnoresTheNumber)
{
    makeRace(3);
    sql("UPDATE master SET numCursa=CASE dorsal WHEN 2 THEN 2 ELSE 1 END");
    begin();
    for (const int dorsal : {1, 2, 3})
        finish(dorsal, "00:20:00");
    EXPECT_EQ(ranking(), "1:1 2:2 3:3");

    race_->changeRecord([](auto& record) { record.categoriesRepetides = "S"; });
    open();
    EXPECT_EQ(ranking(), "1:1 2:3");
    trial_->chooseRace(2);
    open();
    EXPECT_EQ(ranking(), "1:2");
    handOverResults(*trial_, common::Job::none);
    EXPECT_EQ(stored("arribada"), "1 1 2");
}

TEST_F(Timing, WhoHasWithdrawnAfterHisTimeStaysSoAndTakesNobodysPlace)
{
    makeRace(4);
    begin();
    finish(4, "00:20:00");
    finish(3, "00:20:00");
    sql("UPDATE master SET retirat=CASE WHEN dorsal IN (2,3) THEN 'R' WHEN dorsal=1 THEN '' ELSE 'A' END");
    handOverResults(*trial_, common::Job::classifications);
    EXPECT_EQ(stored("retirat,arribada"), "A|0 R|0 R|0 |1");
    EXPECT_EQ(ranking(), "1:4");
    EXPECT_EQ(std::pair(race_->record().inscrits, race_->record().classificats), std::pair(4, 1));
}

TEST_F(Timing, WhoWasDisqualifiedStaysSoWhateverIsPutRight)
{
    makeRace(3);
    begin();
    finish(3, "00:10:00");
    finish(2, "00:11:00");
    finish(2, "00:12:00"); // it was rider 1
    sql("UPDATE master SET retirat='R' WHERE dorsal=2");
    timekeeper_->giveDorsal(3, 1);
    EXPECT_EQ(stored("temps,retirat"), "00:10:00| 00:10:00|R 00:10:00|");
    corregeixTemps(*trial_, *trial_->starting(2), at("00:01:05"), at("00:11:00")); // as the window shows the arrival
    EXPECT_EQ(storedOf(2, "temps,retirat"), "00:09:55|R");

    sql("UPDATE master SET temps='',tempsArribada='',retirat='R' WHERE dorsal=1");
    finish(1, "00:14:00"); // it was rider 3
    timekeeper_->giveDorsal(4, 3);
    EXPECT_EQ(storedOf(1, "temps,retirat"), "|R");
}

TEST_F(Timing, ATimeThatWasTypedInTheFinishStaysWhenAnotherRiderIsCorrected)
{
    makeRace(3);
    begin();
    finish(3, "00:10:00");
    finish(1, "00:13:00");
    sql("UPDATE master SET temps='00:10:30',retirat='',arribada=3 WHERE dorsal=2");
    open();
    corregeixTemps(*trial_, *trial_->starting(1), at("00:02:00"), at("00:13:30"));
    handOverResults(*trial_, common::Job::classifications);
    EXPECT_EQ(stored("retirat,arribada,tempsTotal"), "|3|00:11:30 |2|00:10:30 |1|00:10:00");
}

TEST_F(Timing, WhoFinishedWithoutATimeStaysLastWhenAnotherRiderIsCorrected)
{
    makeRace(4);
    begin();
    for (const int dorsal : {4, 3, 2})
        finish(dorsal, "00:20:00");
    handOverResults(*trial_, common::Job::none);
    road::ArrivalBook(race_, 1).store({}, [](racedata::Arrivals& arrivals) { arrivals.posaArribada(1, {}); });
    open();
    for (const common::Job next : {common::Job::none, common::Job::classifications}) {
        corregeixTemps(*trial_, *trial_->starting(4), at("00:00:00"), at("00:19:30"));
        handOverResults(*trial_, next);
        EXPECT_EQ(stored("retirat,arribada"), "|4 |1 |2 |3");
    }
    EXPECT_EQ(classified(), "2 3 4 1");
}

TEST_F(Timing, HeatsThatWereRiddenStayWhateverIsTimedAgainAfterwards)
{
    makeRace(10, Type::contrarrellotgeGrups, [](auto& record) { record.numGrups = 1; });
    sql("UPDATE master SET categoria='HOMES'");
    begin();
    for (int dorsal = 1; dorsal <= 10; ++dorsal) {
        finish(dorsal, "00:20:00");
        corregeixTemps(*trial_, *trial_->starting(dorsal), RaceTime(), RaceTime::ofSeconds(1200 + dorsal));
    }
    handOverResults(*trial_, common::Job::none);
    const auto ride = [&](int heat, const std::array<int, 4>& places) {
        road::storeHeat(*race_, road::ridersForHeats(road::ArrivalBook(race_, 1)), heat, places);
        classified();
        open();
        corregeixTemps(*trial_, *trial_->starting(9), RaceTime(), at("00:20:30"));
        recalculaTemps(*trial_);
        takeTimes(*trial_, readTimes(timeLines(*trial_), true).times, [] {}); // back from the second computer
        handOverResults(*trial_, common::Job::classifications);
    };
    ride(1, {8, 7, 6, 5});
    EXPECT_EQ(stored("arribada"), "1 2 3 4 8 7 6 5 10 9");
    ride(0, {2, 1, 4, 3});
    EXPECT_EQ(stored("arribada"), "2 1 4 3 8 7 6 5 10 9");
    EXPECT_EQ(classified(), "2 1 4 3 8 7 6 5 10 9");
}

TEST_F(Timing, AnOrderThatWasTypedElsewhereStaysBetweenRidersWhoAreLevel)
{
    for (const Type type : {Type::contrarrellotgeIndividual, Type::contrarrellotgeEquips}) {
        makeRace(4, type);
        sql("UPDATE master SET club=CASE dorsal WHEN 4 THEN 'Vallverd' ELSE 'Montclar' END");
        begin();
        sql("UPDATE master SET temps='03:00:00',tempsTotal='03:00:00',retirat='',arribada=5-dorsal,exequoArr='*'");
        open();
        handOverResults(*trial_, common::Job::classifications);
        EXPECT_EQ(stored("arribada,exequoArr"), "4|* 3|* 2|* 1|*") << "nobody has timed anything";
    }
    finish(1, "02:00:00");
    sql("UPDATE master SET temps='02:00:00' WHERE dorsal=1");
    handOverResults(*trial_, common::Job::none);
    EXPECT_EQ(stored("arribada,exequoArr"), "1| 4| 3| 2|");
    finish(2, "02:00:00");
    corregeixTemps(*trial_, *trial_->starting(1), at("00:00:00"), at("02:00:00"));
    corregeixTemps(*trial_, *trial_->starting(2), at("00:00:00"), at("02:00:00"));
    handOverResults(*trial_, common::Job::none);
    open();
    EXPECT_EQ(stored("arribada,clasificacio,exequo", "equips"), "1|1|* 1|1|*") << "looked at once more";
}

TEST_F(Timing, TeamMatesHaveTheirPlacesAfterAPowerCutToo)
{
    makeRace(4, Type::contrarrellotgeEquips);
    sql("UPDATE master SET club=CASE dorsal WHEN 4 THEN 'Vallverd' ELSE 'Montclar' END");
    begin();
    finish(1, "00:20:00");
    test::killedWithOpen(*race_, common::Job::timeTrialTiming);
    leaveInterruptedTrial(race_);
    EXPECT_EQ(stored("arribada,exequoArr"), "1| 2| 3| 0|");
}

TEST_F(Timing, SuggestsWhoIsStillOutButNotLongOverdue)
{
    makeRace(25);
    begin();
    for (int dorsal = 23; dorsal >= 15; --dorsal)
        finish(dorsal, "01:00:00");
    EXPECT_EQ(proposaDorsals(*trial_), (std::vector{25, 24, 14, 13, 12}));
    for (const int dorsal : {14, 13, 11})
        finish(dorsal, "01:00:00");
    EXPECT_EQ(proposaDorsals(*trial_), (std::vector{12, 10, 9, 8, 7}));
    EXPECT_EQ(buscaPropersArribar(*trial_), (std::array{12, 10}));
    sql("UPDATE master SET retirat='R' WHERE dorsal IN (12,10,9)");
    EXPECT_EQ(proposaDorsals(*trial_), (std::vector{8, 7, 6, 5, 4}));
    EXPECT_EQ(buscaPropersArribar(*trial_), (std::array{8, 7}));
}

TEST_F(Timing, WhomTheFinishEntryTakesOutStaysOut)
{
    makeRace(2);
    begin();
    finish(2, "00:20:00");
    road::ArrivalBook book(race_, 1);
    book.store({}, [&](racedata::Arrivals& arrivals) { arrivals.esborraCorredor(book.arrived().front()->id); });
    trial_->refresh();
    recalculaTemps(*trial_);
    EXPECT_EQ(stored("temps"), " ");
}

TEST_F(Timing, ATimeCorrectedInTheFinishEntryOutlastsWorkingItOutAgainAndFollowsItsStart)
{
    makeRace(2);
    begin();
    finish(1, "00:20:00");
    road::ArrivalBook book(race_, 1);
    book.store(
        {}, [&](racedata::Arrivals& arrivals) { arrivals.posaTemps(book.arrived().front()->id, at("00:18:30:250")); });
    trial_->refresh();
    recalculaTemps(*trial_);
    EXPECT_EQ(storedOf(1, "temps,centesimes,tempsArribada"), "00:18:30|250|00:19:30:250");

    sql("UPDATE master SET tempsSortida='00:02:00:000' WHERE dorsal=1");
    recalculaTemps(*trial_);
    EXPECT_EQ(storedOf(1, "temps"), "00:17:30");
}

TEST_F(Timing, TheTotalKeepsThePenaltyWhereTheRacesClassificationCountsIt)
{
    makeRace(2);
    begin();
    finish(2, "00:19:30");
    finish(1, "00:20:00");
    sql("UPDATE master SET penalTemps='00:01:00',bonifTemps='00:00:10' WHERE dorsal=1");
    EXPECT_EQ(ranking(), "1:2 2:1");
    recalculaTemps(*trial_);
    EXPECT_EQ(storedOf(1, "temps,tempsTotal,clasificacio"), "00:19:00|00:19:50|2");

    race_->changeRecord([](common::RegistreCursa& record) { record.tipusCompeticio = "VOLTES"; });
    trial_->refresh();
    recalculaTemps(*trial_);
    EXPECT_EQ(storedOf(1, "temps,tempsTotal,clasificacio"), "00:19:00|00:19:00|1")
        << "a stage race adds it to its general";

    makeDownhill(2);
    begin();
    finish(2, "00:03:00");
    sql("UPDATE master SET penalTemps='00:00:10' WHERE dorsal=2");
    finish(1, "00:04:05");
    recalculaTemps(*trial_);
    EXPECT_EQ(storedOf(2, "temps,tempsTotal,clasificacio"), "00:03:00|00:03:10|2");
    EXPECT_EQ(ranking(), "1:2 2:1") << "the run itself";
    EXPECT_EQ(ranking({.general = true}), "1:1 2:2");
}

TEST_F(Timing, WhatTheDatabaseRefusesIsCompletedAtTheNextOpeningAndADeletionStays)
{
    makeRace(4);
    begin();
    finish(4, "00:19:00");
    esborraArribada(*trial_, *trial_->starting(4));
    finish(3, "00:20:00");

    const QString refuse = "CREATE TRIGGER refuse BEFORE UPDATE ON master BEGIN SELECT raise(ABORT,'no'); END";
    sql(refuse);
    EXPECT_THROW(finish(2, "00:21:00"), platform::Failure);
    EXPECT_THROW(timekeeper_->giveDorsal(2, 1), platform::Failure); // it was not rider 3
    EXPECT_EQ(stored("tempsArribada"), "  00:20:00:000 ");

    sql("DROP TRIGGER refuse");
    open();
    EXPECT_TRUE(timekeeper_->hasWaiting());
    timekeeper_->give();
    EXPECT_EQ(stored("tempsArribada"), "00:20:00:000 00:21:00:000  ");
    EXPECT_EQ(arrivalFile(*race_, {}).read(),
        (std::vector<RegistreArribada>{{1, 4, "00:19:00:000"}, {2, 1, "00:20:00:000"}, {3, 2, "00:21:00:000"}}));
}

TEST_F(Timing, AWaitingTimeGetsItsBibInItsOwnRecord)
{
    makeRace(2);
    begin();
    finish(0, "00:20:00");
    finish(1, "00:21:00");
    using Times = std::vector<RegistreArribada>;
    sql("CREATE TRIGGER refuse BEFORE UPDATE ON master BEGIN SELECT raise(ABORT,'no'); END");
    EXPECT_THROW(timekeeper_->giveDorsal(1, 2), platform::Failure);
    EXPECT_EQ(arrivalFile(*race_, {}).read(), (Times{{-1, 2, "00:20:00:000"}, {2, 1, "00:21:00:000"}}))
        << "a mark behind it would have the whole file written anew";

    sql("DROP TRIGGER refuse");
    open();
    timekeeper_->give();
    EXPECT_EQ(stored("tempsArribada"), "00:21:00:000 00:20:00:000");
    EXPECT_EQ(arrivalFile(*race_, {}).read(), (Times{{1, 2, "00:20:00:000"}, {2, 1, "00:21:00:000"}}));
}

TEST_F(Timing, TimesThatAFullDiskRefusesGoInWithTheNextOne)
{
    makeRace(3);
    begin();
    {
        const test::FullDisk full(0);
        EXPECT_THROW(finish(3, "00:20:00"), platform::Failure);
        EXPECT_THROW(finish(2, "00:21:00"), platform::Failure);
        EXPECT_THROW(timekeeper_->choosePoint(1), platform::Failure);
    }
    finish(1, "00:22:00");
    EXPECT_EQ(stored("tempsArribada"), "00:22:00:000 00:21:00:000 00:20:00:000");
    EXPECT_EQ(platform::readBytes(race_->file("entradaCRI.dat"))->size(), 3 * 16);
}

TEST_F(Timing, ATimeThatARiderHasIsNotGivenAgainAfterADiskThatWasFullForAMoment)
{
    makeRace(2);
    begin();
    std::optional<test::FullDisk> full;
    const auto fills = QObject::connect(race_.get(), &common::Race::changed, [&] { full.emplace(0); });
    finish(2, "00:20:00");
    QObject::disconnect(fills);
    EXPECT_THROW(timekeeper_->removeMarks(), platform::Failure);
    full.reset();

    timekeeper_->removeMarks();
    open();
    EXPECT_FALSE(timekeeper_->hasWaiting()) << "it would be given again, over a correction";
}

TEST_F(Timing, TwoProgramsCaptureIntoOneList)
{
    makeRace(4);
    begin();
    Trial same(std::make_shared<common::Race>(installation(), race_->folder()), {}, hour_);
    Timekeeper other(same);
    timekeeper_->takeReading(at("00:20:00"));
    other.awaitDorsal(2);
    other.takeReading(at("00:21:00"));
    timekeeper_->takeReading(at("00:22:00"));
    other.takeReading(at("00:23:00"));
    const auto listed = [this] { return arrivalFile(*race_, {}).read(); };
    using Times = std::vector<RegistreArribada>;
    EXPECT_EQ(listed(),
        (Times{{1, 0, "00:20:00:000"}, {2, 2, "00:21:00:000"}, {3, 0, "00:22:00:000"}, {4, 0, "00:23:00:000"}}));
    other.pressStart(false);
    hour_.pass(90s);
    EXPECT_TRUE(timekeeper_->catchUp());
    EXPECT_EQ(timekeeper_->arrivals().size(), 4U);
    EXPECT_EQ(timekeeper_->clock().reading(), at("00:01:30"));
    EXPECT_FALSE(timekeeper_->catchUp());
    timekeeper_->giveDorsal(3, 1);
    other.giveDorsal(4, 3);
    EXPECT_EQ(stored("tempsArribada"), "00:22:00:000 00:21:00:000 00:23:00:000 ");
    {
        const test::FullDisk full(0);
        EXPECT_THROW(finish(4, "00:24:00"), platform::Failure);
    }
    other.takeReading(at("00:25:00"));
    timekeeper_->give();
    EXPECT_EQ(storedOf(4, "tempsArribada"), "00:24:00:000");
    EXPECT_EQ(listed().back(), (RegistreArribada{6, 4, "00:24:00:000"}));

    // As it was written before.
    arrivalFile(*race_, {}).rewrite(Times{{1, 2, "00:21:00:000"}, {1, 0, "00:30:00:000"}});
    open();
    timekeeper_->giveDorsal(2, 4);
    EXPECT_EQ(stored("tempsArribada"), "00:22:00:000 00:21:00:000 00:23:00:000 00:30:00:000");
    EXPECT_EQ(listed(), (Times{{1, 2, "00:21:00:000"}, {2, 4, "00:30:00:000"}}));
}

TEST_F(Timing, WhatARiderHadBeforeIsKnownThoughAnotherProgramHasGivenIt)
{
    makeRace(3);
    begin();
    Trial same(std::make_shared<common::Race>(installation(), race_->folder()), {}, hour_);
    Timekeeper other(same);
    finish(2, "00:20:00");
    const auto giveThere = [&](int numEntrada, int dorsal) {
        same.race().lookForForeignChanges();
        other.catchUp();
        other.giveDorsal(numEntrada, dorsal);
        timekeeper_->catchUp();
    };
    giveThere(1, 1);
    finish(0, "00:21:00");
    giveThere(2, 2);
    giveThere(1, 2); // by mistake
    timekeeper_->giveDorsal(1, 1);
    EXPECT_EQ(stored("tempsArribada"), "00:20:00:000 00:21:00:000 ");
}

TEST_F(Timing, ATimeOfWhoeverHasJustGotAnotherBibIsNotGivenInVain)
{
    makeRace(4);
    begin();
    common::Race other(installation(), race_->folder());
    const auto renumber = [&](int dorsal) {
        other.store({}, [&](platform::Transaction& transaction) {
            transaction.run("UPDATE master SET dorsal=dorsal*11 WHERE dorsal=?", {dorsal});
        });
    };
    timekeeper_->awaitDorsal(3);
    renumber(3);
    EXPECT_THROW(timekeeper_->takeTyped(at("00:20:00")), platform::Failure);
    EXPECT_EQ(timekeeper_->dorsal(), 3);

    timekeeper_->awaitDorsal(2);
    renumber(2);
    EXPECT_EQ(timekeeper_->takeReading(at("00:20:00")).unknown, QStringList("2"));
}

TEST_F(Timing, ANewOrderTakesTheCapturedTimesAwayExactlyWhenItTakesThoseOfTheRiders)
{
    makeRace(2);
    begin();
    finish(2, "00:20:00");
    sql("CREATE TRIGGER refuse BEFORE UPDATE ON master BEGIN SELECT raise(ABORT,'no'); END");
    EXPECT_THROW(ordreInversDelDorsal(*trial_), platform::Failure);
    sql("DROP TRIGGER refuse");
    open();
    EXPECT_EQ(timekeeper_->arrivals().size(), 1u);

    ordreInversDelDorsal(*trial_);
    open();
    EXPECT_TRUE(timekeeper_->arrivals().empty());
}

TEST_F(Timing, KilledAtAnyMomentACorrectedTimeBelongsToOneRider)
{
    makeRace(2);
    begin();
    finish(2, "00:20:00");
    const QString folder = race_->folder();
    for (int kill = 0; kill < 5; ++kill) {
        letGo();
        test::killedDuring(
            [&] {
                openUnlessOpen(folder);
                timekeeper_->giveDorsal(1, 3 - timekeeper_->arrivals().front().dorsalEntrada);
            },
            100);
        race_ = std::make_shared<common::Race>(installation(), folder);
        giveInterruptedTimes(race_);
        open();
        const bool isFirst = timekeeper_->arrivals().front().dorsalEntrada == 1;
        EXPECT_EQ(stored("tempsArribada"), isFirst ? "00:20:00:000 " : " 00:20:00:000");
    }
}

TEST_F(Timing, WhoeverWasTimedAgainElsewhereAfterAnInterruptedEntryKeepsTheLaterTime)
{
    makeRace(2);
    begin();
    Trial other(race_, {}, hour_);
    Timekeeper elsewhere(other);
    sql("CREATE TRIGGER refuse BEFORE UPDATE ON master BEGIN SELECT raise(ABORT,'no'); END");
    EXPECT_THROW(finish(2, "00:20:00"), platform::Failure); // only the list has it
    sql("DROP TRIGGER refuse");
    elsewhere.catchUp();
    elsewhere.awaitDorsal(2);
    elsewhere.takeReading(at("00:21:00"));
    giveInterruptedTimes(race_);
    EXPECT_EQ(storedOf(2, "tempsArribada"), "00:21:00:000");
}

TEST_F(Timing, KilledAtAnyMomentEveryTimeThatWasShownIsThere)
{
    makeRace(300);
    begin();
    timekeeper_->pressStart(false);
    const QString shown = race_->file("shown.dat");
    const QString folder = race_->folder();
    letGo();

    test::killedDuring(
        [&] {
            openUnlessOpen(folder);
            const int dorsal = int(timekeeper_->arrivals().size()) % 300 + 1;
            finish(dorsal, "09:00:00");
            platform::appendRecords(shown, "x", 1);
        },
        400);

    hour_.pass(90s);
    race_ = std::make_shared<common::Race>(installation(), folder);
    open();
    timekeeper_->give();
    const size_t times = timekeeper_->arrivals().size();
    EXPECT_GE(times, size_t(platform::readBytes(shown).value_or(QByteArray()).size()));
    EXPECT_EQ(calculaClasificacio(*trial_).rows.size(), std::min<size_t>(times, 300));
    EXPECT_EQ(timekeeper_->clock().reading(), at("00:01:30"));
}

TEST_F(Timing, TeamsKeepTheirTimesThroughEveryOpening)
{
    makeRace(6, Type::contrarrellotgeEquips);
    sql("UPDATE master SET club=CASE WHEN dorsal<=3 THEN 'Vallverd, C.C.' ELSE 'Montclar' END");
    platform::writeLines(race_->file("puntsAdEquips.pts"), {"\"Vallverd, C.C.\"", " 5 "});
    begin();
    finish(2, "00:25:10:459");
    finish(1, "00:27:00");

    sql("UPDATE master SET club='Anoia' WHERE dorsal=6");
    open();
    EXPECT_EQ(stored("club,dorsal,orden,temps,centesimes,clasificacio", "equips ORDER BY club"),
        "Anoia|3|0||0|0 Montclar|1|2|00:26:00|0|2 Vallverd, C.C.|2|1|00:25:10|450|1");
    EXPECT_EQ(storedOf(1, "dorsal,temps,puntsAdicionals"), "1|00:25:10|5.0");

    sql("UPDATE master SET temps='00:25:10',retirat=''");
    esborraArribada(*trial_, *trial_->starting(2));
    handOverResults(*trial_, common::Job::none);
    EXPECT_EQ(stored("temps,arribada"), "|0 |0 |0 00:25:10|1 00:25:10|2 00:25:10|3");
    EXPECT_EQ(stored("numeroClas", "equips ORDER BY club"), "0 3 0") << "only a team with a time is classified";
}

TEST_F(Timing, TeamsStayAsTheyAreWhenAnotherComputerLeavesTheRidersList)
{
    makeRace(6, Type::contrarrellotgeEquips);
    sql("UPDATE master SET publicitat='Forn',club=CASE WHEN dorsal<=3 THEN 'Vallverd' ELSE 'Montclar' END");
    begin();
    finish(1, "00:25:10");
    const auto teams = [&] {
        return stored("id,club,publicitat,dorsal,orden,tempsSortida,tempsArribada,temps", "equips ORDER BY club");
    };
    const QString before = teams();
    const int version = race_->database().foreignVersion();
    common::Race other(installation(), race_->folder());
    riders::refreshTeams(other);
    EXPECT_EQ(teams(), before);
    EXPECT_EQ(race_->database().foreignVersion(), version) << "nothing has changed, so nothing is written";

    other.store(common::Change::riders,
        [](platform::Transaction& transaction) { transaction.run("UPDATE master SET club='Anoia' WHERE dorsal=6"); });
    riders::refreshTeams(other);
    trial_->refresh();
    finish(2, "00:28:10");
    EXPECT_EQ(stored("club,publicitat,dorsal,temps", "equips ORDER BY club"),
        "Anoia|Forn|3| Montclar|Forn|1|00:24:10 Vallverd|Forn|2|00:28:10");
}

TEST_F(Timing, ATeamsTimeGoesAlongWhereItsRidersGetTheRightClubOneByOne)
{
    makeRace(6, Type::contrarrellotgeEquips);
    sql("UPDATE master SET club=CASE WHEN dorsal<=3 THEN 'C.C. Montclar' ELSE 'Vallverd' END");
    begin();
    finish(1, "00:25:10");
    const riders::RiderTable list(race_);
    const auto store = [&](const QString& statement) {
        const QString remark = list.store([&](platform::Transaction& transaction) { transaction.run(statement); });
        riders::refreshTeams(*race_);
        open();
        return remark;
    };
    for (const int dorsal : {1, 2, 3})
        EXPECT_EQ(store(QString("UPDATE master SET club='U.C. Montclar' WHERE dorsal=%1").arg(dorsal)), "");
    EXPECT_EQ(stored("club,dorsal,orden,temps", "equips ORDER BY club"), "U.C. Montclar|1|2|00:24:10 Vallverd|2|1|");
    EXPECT_EQ(store("UPDATE master SET club='Vallverd'"), text::timedTeamsWithoutRiders.with("U.C. Montclar"));
}

TEST_F(Timing, ATeamsTimeGoesAlongWhereACopyOfTheListBringsItsFormerNameBack)
{
    makeRace(4, Type::contrarrellotgeEquips);
    sql("UPDATE master SET club=CASE WHEN dorsal<=2 THEN 'C.C. Montclar' ELSE 'Vallverd' END");
    sql("CREATE TABLE copia AS SELECT * FROM master");
    sql("UPDATE master SET club='U.C. Montclar' WHERE dorsal<=2");
    begin();
    finish(1, "00:25:10");
    riders::recuperaCopiaSeguretat(riders::RiderTable(race_), "copia");
    open();
    EXPECT_EQ(stored("club,dorsal,orden,temps", "equips ORDER BY club"), "C.C. Montclar|1|2|00:24:10 Vallverd|2|1|");
}

TEST_F(Timing, ATeamsRidersFollowItsTimeButForThoseWhoWereDropped)
{
    makeRace(4, Type::contrarrellotgeEquips);
    sql("UPDATE master SET club='Montclar',retirat=CASE dorsal WHEN 4 THEN 'R' ELSE 'A' END");
    begin();
    finish(1, "00:25:10:459");
    sql("UPDATE master SET temps='00:27:00',centesimes=0 WHERE dorsal=3");
    const QString remark = text::ownTimesHaveChanged.with(3);
    EXPECT_EQ(corregeixTemps(*trial_, *trial_->starting(1), at("00:00:10"), {}), remark);
    EXPECT_EQ(stored("retirat,temps,centesimes"), "|00:25:00|450 |00:25:00|450 |00:26:50|0 R||0");
    EXPECT_EQ(corregeixTemps(*trial_, *trial_->starting(1), at("00:00:10"), at("00:28:10")), remark);
    EXPECT_EQ(storedOf(3, "temps"), "00:28:00") << "never before his team";
    EXPECT_EQ(corregeixTemps(*trial_, *trial_->starting(1), at("00:00:10"), at("00:25:10:450")), remark);
    EXPECT_EQ(stored("temps"), "00:25:00 00:25:00 00:26:50 ") << "it was a slip";

    sql("UPDATE master SET orden=4-dorsal");
    for (const char* start : {"01:00:00", "02:00:00"}) {
        corregeixTemps(*trial_, *trial_->starting(1), at(start), {});
        EXPECT_EQ(stored("temps,orden"), "|3 |2 |1 |0") << "a start behind the arrival";
    }
    EXPECT_EQ(corregeixTemps(*trial_, *trial_->starting(1), at("00:00:10"), {}), remark);
    EXPECT_EQ(stored("temps,orden"), "00:25:00|3 00:25:00|2 00:26:50|1 |0");

    esborraArribada(*trial_, *trial_->starting(1));
    EXPECT_EQ(stored("retirat,temps"), "A| A| A| R|");
    open();
    EXPECT_EQ(finish(1, "00:25:10:450").remark, remark);
    EXPECT_EQ(stored("retirat,temps,orden"), "|00:25:00|3 |00:25:00|2 |00:26:50|1 R||0")
        << "the team was deleted by mistake";

    open();
    EXPECT_EQ(stored("numeroClas", "equips"), "3") << "although the window was never left";

    ordreInversDelDorsal(*trial_);
    EXPECT_EQ(stored("retirat,temps"), "A| A| A| R|") << "a rehearsal leaves no times";
    finish(1, "00:24:00");
    EXPECT_EQ(stored("temps"), "00:24:00 00:24:00 00:24:00 ") << "nor does anybody get one of it back";
}

TEST_F(Timing, ATimeThatWasCapturedBeforeTheOrderIsNamedAmongWhatGoesWithANewOne)
{
    makeRace(3);
    open();
    finish(2, "10:25:10");
    finish(0, "10:25:12");
    EXPECT_EQ(resultsToLose(*trial_).size(), 2);
    ordreInversDelDorsal(*trial_);
    EXPECT_TRUE(resultsToLose(*trial_).isEmpty());
}

TEST_F(Timing, WhatWasTypedInTheFinishEntryBeforeTheOrderIsNoTimeOfARiderOfATeam)
{
    makeRace(3, Type::contrarrellotgeEquips);
    sql("UPDATE master SET club='Montclar',retirat='A'");
    sql("UPDATE master SET retirat='',arribada=1,temps='00:10:00' WHERE dorsal=2");
    open();
    EXPECT_TRUE(replacesAnything(*trial_));
    EXPECT_EQ(resultsToLose(*trial_).size(), 1);
    begin();
    EXPECT_EQ(stored("retirat,temps,arribada"), "A||0 A||0 A||0");
    finish(1, "00:25:10");
    EXPECT_EQ(stored("temps"), "00:25:10 00:25:10 00:25:10");
}

TEST_F(Timing, TheLongestDelayHoldsForWhoWasDroppedThroughSlipsAndNothingIsToBeTakenOffHisTime)
{
    makeRace(3, Type::contrarrellotgeEquips, [](auto& record) { record.retardMaximCRE = 3; });
    sql("UPDATE master SET club='Montclar'");
    begin();
    finish(1, "00:25:10");
    TeamArrival team(race_, "Montclar", at("00:25:10"));
    team.setTime(3, at("00:30:00"));
    team.save({1, 2, 3});
    for (const char* slip : {"00:24:00", "00:29:00", "00:30:40"}) {
        corregeixTemps(*trial_, *trial_->starting(1), {}, at(slip));
        corregeixTemps(*trial_, *trial_->starting(1), {}, at("00:25:10"));
        EXPECT_EQ(stored("temps"), "00:25:10 00:25:10 00:28:10") << slip;
    }
    handOverResults(*trial_, common::Job::classifications);
    results::ClassificationRun run(*race_);
    race_->store(common::Change::places, [&](platform::Transaction& transaction) { run.classify(transaction); });
    EXPECT_EQ(run.remarks(), QStringList());
    EXPECT_EQ(dorsalsWithOffset(road::ArrivalBook(race_, 0)), QStringList());
}

TEST_F(Timing, WhoWasDroppedFollowsHisTeamOnceWhicheverComputerPutsItsStartRight)
{
    makeRace(4, Type::contrarrellotgeEquips);
    sql("UPDATE master SET club=CASE dorsal WHEN 4 THEN 'Vallverd' ELSE 'Montclar' END");
    begin();
    const int team = trial_->starters().front().dorsal, other = trial_->starters().back().dorsal;
    finish(team, "00:25:10");
    sql("UPDATE master SET temps='00:27:00' WHERE dorsal=3");
    Trial there(std::make_shared<common::Race>(installation(), race_->folder()));
    corregeixTemps(there, *there.starting(team), at("00:00:30"), {});
    const QString times = stored("temps");
    finish(other, "00:28:00"); // before this one has looked at what the other has stored
    EXPECT_EQ(stored("temps", "master WHERE dorsal<4 ORDER BY dorsal"), times.trimmed());
}

TEST_F(Timing, RidersOfATeamWhoseTimeIsNotPassedOnAreLevel)
{
    makeRace(3, Type::contrarrellotgeEquips, [](auto& record) { record.modeTempsEquipCRE = 2; });
    sql("UPDATE master SET club=CASE dorsal WHEN 3 THEN 'Vallverd' ELSE 'Montclar' END");
    begin();
    finish(1, "00:25:10");
    handOverResults(*trial_, common::Job::classifications);
    EXPECT_EQ(stored("retirat,tempsTotal,arribada"), "|00:00:00|1 |00:00:00|2 A||0");
}

TEST_F(Timing, RidersWhoCarryTheirTeamsBibArriveWithItAndItsReportsArePrinted)
{
    makeRace(6, Type::contrarrellotgeEquips, [](auto& record) {
        record.dorsalsRepetits = 1;
        record.modeEquips = int(common::TeamRule::placesOfTwo);
    });
    sql("UPDATE master SET dorsal=(dorsal+1)/2");
    sql("UPDATE master SET club=CASE dorsal WHEN 1 THEN 'Vallverd' WHEN 2 THEN 'Montclar' ELSE 'Anoia' END");
    begin();
    finish(1, "00:25:10");
    finish(2, "00:45:00");
    handOverResults(*trial_, common::Job::classifications);
    results::ClassificationRun run(*race_);
    race_->store(common::Change::places, [&](platform::Transaction& transaction) { run.classify(transaction); });
    EXPECT_EQ(run.remarks(), QStringList(text::stillOnTheRoad.with(1, "3")));
    const printing::ClassifiedRace result = results::ferClassificacioCursa(*race_).front();
    EXPECT_EQ(result.record.classificats, 4) << "a team is never too late";
    EXPECT_EQ(result.record.retirats, 2);
    const printing::LotInformes reports = printing::informesDe(result);
    using printing::Report;
    for (const Report report : {Report::equips, Report::resum, Report::podiums, Report::acta})
        EXPECT_EQ(reports.lines(report).filter("Vallverd").size(), 1) << int(report);
    EXPECT_TRUE(reports.lines(Report::equips).filter("Vallverd").front().contains(result.teams.front().temps));
}

TEST_F(Timing, TheRaceClassifiesExactlyThoseWithATimeThatCountsHoweverTheWindowWasLeft)
{
    makeDownhill(3);
    begin();
    for (const int dorsal : {1, 2, 3})
        finish(dorsal, "00:05:00");
    enterSecondSeries(*trial_, {.rule = racedata::TotalRule::secondRun}, SecondRun::anew);
    timekeeper_->reopen();
    EXPECT_EQ(classified(), "1 2 3") << "until somebody is down again, the first run counts";
    finish(3, "00:03:10");
    EXPECT_EQ(classified(), "3");
    finish(2, "00:03:20");
    EXPECT_EQ(classified(), "3 2");

    open();
    enterSecondSeries(*trial_, {.rule = racedata::TotalRule::betterRun}, SecondRun::asItIs);
    esborraArribada(*trial_, *trial_->starting(2));
    EXPECT_EQ(classified(), "1 3 2");
}

TEST_F(Timing, ACorrectionReachesThePickedRiderAndAllHisTimes)
{
    makeRace(2, Type::contrarrellotgeIndividual, [](auto& record) { record.categoriesRepetides = "S"; });
    sql("UPDATE master SET numCursa=dorsal,dorsal=7");
    begin();
    finish(7, "00:20:00");
    trial_->chooseRace(2);
    timekeeper_->choosePoint(1);
    finish(7, "00:10:00");
    timekeeper_->choosePoint(0);
    trial_->chooseRace(1);

    corregeixTemps(*trial_, trial_->starters()[1], at("00:00:30"), at("00:25:00"));
    EXPECT_EQ(stored("temps,totalInter1", "master ORDER BY numCursa"), "00:19:00| 00:24:30|00:09:30:000");
    EXPECT_EQ(finish(7, "00:21:00").remark, text::arrivalWasReplaced.with(7, "00:20:00:00"));
}

TEST_F(Timing, TheTrackGetsItsThousandthsOnceHoweverOftenItIsLeft)
{
    const TimedEvent event = makeTrackEvent(3, "Kilometre_1");
    open(event);
    ordreInversDelDorsal(*trial_);
    finish(2, "00:01:05:007");
    for (int time = 0; time < 2; ++time) {
        handOverResults(*trial_, common::Job::none);
        EXPECT_EQ(stored("temps,clasificacio,arribada", "Kilometre_1 ORDER BY dorsal"), "|0|0 00:01:05:007|1|2 |0|0");
        open(event);
    }
    esborraArribada(*trial_, *trial_->starting(2));
    EXPECT_EQ(stored("orden", "Kilometre_1 ORDER BY dorsal"), "3 2 1");
    EXPECT_EQ(stored("orden,temps"), "0| 0| 0|");
}

TEST_F(Timing, ResultsThatWereTypedOnTheTrackStayWhenItsTimingWindowIsOnlyLookedAt)
{
    const struct {
        const char* event;
        const char* temps;
    } cases[] = {{"Kilometre_1", "00:01:05:100"}, {"Keirin_1", ""}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.event);
        const TimedEvent event = makeTrackEvent(3, c.event);
        sql(QString("UPDATE %1 SET arribada=4-dorsal,retirat='',temps='%2',tempsTotal='%2'").arg(c.event, c.temps));
        open(event);
        if (!event.hasOnlyStartOrder())
            recalculaTemps(*trial_);
        handOverResults(*trial_, common::Job::none);
        EXPECT_EQ(
            stored("arribada,temps", QString(c.event) + " ORDER BY dorsal"), QString("3|%1 2|%1 1|%1").arg(c.temps));
    }
}

TEST_F(Timing, ADeadHeatOnTheTrackStaysOneWhenMoreRidersAreTimed)
{
    const TimedEvent event = makeTrackEvent(3, "Kilometre_1");
    const auto timed = [&](int dorsal, const char* time) {
        open(event);
        finish(dorsal, time);
        handOverResults(*trial_, common::Job::none);
        return stored("arribada", "Kilometre_1 ORDER BY dorsal");
    };
    open(event);
    ordreInversDelDorsal(*trial_);
    timed(1, "00:01:05:250");
    timed(2, "00:01:05:250");
    sql("UPDATE Kilometre_1 SET arribada=1,exequoArr='*' WHERE dorsal<3");
    EXPECT_EQ(timed(3, "00:01:05:250"), "1 1 2");
}

TEST_F(Timing, ALookAtTheStartOrderPartsNobodyWhomAKeirinHasLeftLevel)
{
    const TimedEvent event = makeTrackEvent(3, "Keirin_1");
    sql("UPDATE Keirin_1 SET orden=dorsal,arribada=0,retirat=iif(dorsal=3,'A','')");
    open(event);
    handOverResults(*trial_, common::Job::none);
    EXPECT_EQ(stored("arribada", "Keirin_1 ORDER BY dorsal"), "0 0 3");
}

TEST_F(Timing, APursuitOnlyGetsItsOrderWhichIsNotReversed)
{
    open(makeTrackEvent(2, "Persecucion_Individual_1"));
    ordreInversDelDorsal(*trial_);
    sql("UPDATE Persecucion_Individual_1 SET clasificacio=3-dorsal");
    handOverResults(*trial_, common::Job::none);
    EXPECT_EQ(stored("orden,arribada,temps,clasificacio", "Persecucion_Individual_1 ORDER BY dorsal"),
        "1|1|xx:xx:xx:xxx|2 2|2|xx:xx:xx:xxx|1");

    // A later look at the order leaves the qualifying times; a new order takes them away.
    sql("UPDATE Persecucion_Individual_1 SET temps='00:04:31:250' WHERE dorsal=1");
    handOverResults(*trial_, common::Job::none);
    EXPECT_EQ(stored("temps", "Persecucion_Individual_1 ORDER BY dorsal"), "00:04:31:250 xx:xx:xx:xxx");
    ordreInversDelDorsal(*trial_);
    handOverResults(*trial_, common::Job::none);
    EXPECT_EQ(stored("temps", "Persecucion_Individual_1 ORDER BY dorsal"), "xx:xx:xx:xxx xx:xx:xx:xxx");
}

TEST_F(Timing, ACorrectionLeavesWhatAnotherComputerHasEnteredMeanwhile)
{
    makeRace(3);
    begin();
    finish(2, "00:22:39");
    const Row picked = trial_->starting(2);
    sql("UPDATE master SET tempsArribada='00:22:50:000' WHERE dorsal=2");
    corregeixTemps(*trial_, *picked, at("00:01:05"), picked->arrival(trial_->at()));
    EXPECT_EQ(storedOf(2, "tempsSortida,tempsArribada,temps"), "00:01:05:000|00:22:50:000|00:21:45");
    const QString told = corregeixTemps(*trial_, *picked, at("00:01:05"), at("00:22:40"));
    EXPECT_TRUE(told.contains("00:22:50") && told.contains("00:22:40")) << told.toStdString();
    EXPECT_EQ(storedOf(2, "tempsArribada"), "00:22:50:000");
}

}

}
