#include "common/stored_names.h"
#include "mtb/classification/classification_fixture.h"
#include "mtb/passes/corrections.h"
#include "mtb/passes/pass_list.h"
#include "mtb/race/rider_changes.h"
#include "mtb/texts.h"
#include "platform/files/paths.h"
#include "platform/text/listed.h"
#include "racedata/backups.h"
#include "racedata/laps/finish_and_laps.h"
#include "racedata/laps/lap_field.h"
#include "results/run/classification_run.h"
#include "results/texts.h"
#include "riders/changes/list_changes.h"
#include "riders/changes/recovery.h"
#include "riders/entry/rider_entry.h"
#include "riders/texts.h"
#include "road/arrivals/arrival_book.h"
#include "setup/texts.h"

namespace mtb {

class LeftLapRace : public LapClassification {
protected:
    /// Who carries the bib, and what he has: "laps behind, time".
    QString resultOf(int dorsal) const
    {
        const Rider rider = stored(dorsal);
        return QString("%1 %2").arg(rider.voltes).arg(rider.temps);
    }

    QString arrived() const
    {
        QStringList riders;
        for (const Rider& rider : ridersOf(*event_, "WHERE retirat='' ORDER BY arribada"))
            riders << QString::number(rider.dorsal) + u' ' + resultOf(rider.dorsal);
        return riders.join(", ");
    }

    /// Of these riders, in the order of the list.
    QString numbersOfArrival(const QString& riders = {}) const
    {
        QStringList numbers;
        for (const Rider& rider : ridersOf(*event_, riders + " ORDER BY id"))
            numbers << QString::number(rider.arribada);
        return numbers.join(u' ');
    }

    void correctFinish(const std::function<void(racedata::Arrivals&)>& correct) const
    {
        road::ArrivalBook(event_, 0).store({}, correct);
    }

    bool isFollowed() const
    {
        const common::Race elsewhere(installation(), event_->folder());
        event_->cursaTriada = 0;
        followLaterChanges(*event_);
        EXPECT_EQ(event_->cursaTriada, 0) << "the whole event stays in view";
        return !racedata::hasFieldOfLapsChanged(elsewhere);
    }
};

TEST_F(LeftLapRace, FollowsItsRidersAndLeavesWhatWasCorrectedByHand)
{
    rideTwoGroups();
    leaveConsole();
    EXPECT_EQ(resultOf(4), "1 00:30:02");
    correctFinish([&](racedata::Arrivals& arrivals) {
        arrivals.posaTemps(stored(2).id, at("29:00"));
        arrivals.posaPenalTemps(stored(1).id, "00:00:30");
        arrivals.retiraCorredor(6, 1);
    });
    run("UPDATE master SET categoria='SUB21' WHERE dorsal=4");
    EXPECT_TRUE(isFollowed());
    EXPECT_EQ(resultOf(4), "0 00:28:02");
    EXPECT_EQ(resultOf(2), "0 00:29:00");
    EXPECT_EQ(stored(1).penalTemps, "00:00:30");
    EXPECT_EQ(stored(6).retirat, Status::withdrawn);

    run("UPDATE master SET dorsal=CASE dorsal WHEN 1 THEN 7 ELSE 1 END WHERE dorsal IN (1,7)");
    EXPECT_TRUE(isFollowed());
    EXPECT_EQ(std::pair(resultOf(1), stored(7).retirat), std::pair(QString("0 00:30:00"), Status::notArrived));

    run("UPDATE master SET categoria='SUB21' WHERE dorsal=2");
    EXPECT_FALSE(isFollowed()) << "nobody knows what his time would be";
    EXPECT_EQ(resultOf(2), "0 00:29:00");
}

TEST_F(LeftLapRace, FollowsChipsThatGetTheirRiderOnlyAfterwards)
{
    start(6, twoGroups(2));
    run("UPDATE master SET nTransponder='T' || dorsal WHERE dorsal<>4");
    for (const char* const lap : {"10", "20", "30"}) {
        ride(QString("1@%1:00").arg(lap));
        for (const char* const chip : {"T4", "T6"})
            registration_->enter({0, at(lap + QString(":05")), {}, chip, true}, no);
        if (race_->hasNextLap())
            race_->openNextLap();
    }
    race_->carregaCursa(2);
    leaveConsole();
    run("UPDATE master SET categoria='ELITE' WHERE dorsal=6"); // he was entered for the other race
    EXPECT_TRUE(isFollowed());
    EXPECT_EQ(resultOf(6), "0 00:30:05");
    run("UPDATE master SET nTransponder='T4' WHERE dorsal=4");
    EXPECT_TRUE(isFollowed());
    EXPECT_EQ(resultOf(4), "0 00:30:05");
}

TEST_F(LeftLapRace, CountsWithTheStartOffsetsOfNowAndKeepsTheOrderOfAPhotoFinish)
{
    racedata::LapSetup setup = oneGroup(1);
    setup.start = racedata::StartType::individual;
    start(6, setup);
    const auto startLater = [this](const QString& offset, const QString& riders) {
        run(QString("UPDATE master SET difTemps='%1' WHERE dorsal IN (%2)").arg(offset, riders));
    };
    const auto results = [this] {
        QStringList arrived;
        for (const Rider& rider : ridersOf(*event_, "WHERE retirat='' ORDER BY arribada"))
            arrived << QString::number(rider.dorsal) + u' ' + rider.temps;
        return arrived.join(", ");
    };
    startLater("0:02:00", "3,6");
    ride("1@20:00 2@21:00 3@25:00 6@25:00");
    leaveConsole();
    correctFinish([&](racedata::Arrivals& arrivals) { arrivals.move(stored(6).id, stored(3).id); });
    startLater("0:03:00", "3,6");
    EXPECT_TRUE(isFollowed());
    EXPECT_EQ(results(), "1 00:20:00, 2 00:21:00, 6 00:22:00, 3 00:22:00");

    open();
    classification_->faClasificacio();
    startLater("0:02:00", "3,6");
    correctFinish([&](racedata::Arrivals& arrivals) { arrivals.move(stored(6).id, stored(3).id); });
    leaveConsole();
    EXPECT_EQ(results(), "1 00:20:00, 2 00:21:00, 6 00:23:00, 3 00:23:00") << "corrected while the console was open";
    startLater("0:03:00", "3,6");
    EXPECT_TRUE(isFollowed());

    correctFinish([&](racedata::Arrivals& arrivals) { arrivals.posaTemps(stored(3).id, at("22:10")); });
    startLater("0:01:00", "2");
    EXPECT_TRUE(isFollowed());
    EXPECT_EQ(results(), "1 00:20:00, 2 00:20:00, 6 00:22:00, 3 00:22:10");
    startLater("0:04:00", "3,6");
    EXPECT_FALSE(isFollowed()) << "nobody knows whether the corrected time was reckoned with the old start";
    EXPECT_EQ(results(), "1 00:20:00, 2 00:20:00, 6 00:22:00, 3 00:22:10");
}

TEST_F(LeftLapRace, LeavesTheRidersTheirOffsetsWhereEachGroupHasItsStart)
{
    rideTwoGroups();
    leaveConsole();
    run("UPDATE master SET difTemps='0:03:00' WHERE dorsal=3"); // for the finish entry, which can take it off
    EXPECT_TRUE(isFollowed());
    EXPECT_EQ(std::pair(stored(3).difTemps, resultOf(3)), std::pair(QString("0:03:00"), QString("0 00:23:00")));
}

TEST_F(LeftLapRace, SaysThatItHasMoreLapsThanAnybodyHasRidden)
{
    start(2, oneGroup(5));
    ride("1@10:00 2@10:10 | 1@20:00 2@20:10");
    const auto isTold = [&] {
        leaveConsole();
        results::ClassificationRun day(*event_);
        event_->store({}, [&](platform::Transaction& transaction) { day.classify(transaction); });
        return day.remarks().contains(text::nobodyHasAllLaps.with(5, 2, text::lapTiming, text::canviVoltesIKms));
    };
    EXPECT_TRUE(isTold());
    race_->gravasortida(oneGroup(2), race_->timed().setup);
    EXPECT_FALSE(isTold());
}

TEST_F(LeftLapRace, SaysThatItsRidersRodeOnWhenItEndsAfterATime)
{
    const struct {
        int laps;
        bool singleEntry;
        const char* story;
    } cases[] = {
        {1, false, "1@10:00 2@10:10 3@12:00 1@20:00 2@20:10 3@24:00 1@30:30 2@30:10 2@30:13 3@36:00 2@40:10 1@40:30"},
        {3, false,
            "1@10:00 2@10:10 3@12:00 | 1@20:00 2@20:10 3@24:00 | 1@30:30 2@30:10 2@30:13 3@36:00 2@40:10 1@40:30"},
        {3, true, "1@10:00 2@10:10 3@12:00 1@20:00 2@20:10 3@24:00 1@30:30 2@30:10 2@30:13 3@36:00 2@40:10 1@40:30"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(QString("%1 laps, single entry %2").arg(each.laps).arg(each.singleEntry).toStdString());
        start(3, oneGroup(each.laps), common::RaceType::resistencia);
        set(&LapOptions::singleEntry, each.singleEntry);
        ride(each.story);
        const int last = race_->voltaActual();
        EXPECT_TRUE(isPassTooMany(*race_, {last, int(race_->book().lap(last).size())})) << "the console says it";
        const auto isTold = [&] {
            leaveConsole();
            results::ClassificationRun day(*event_);
            event_->store({}, [&](platform::Transaction& transaction) { day.classify(transaction); });
            return day.remarks().contains(
                text::lapsRiddenDontCount.with(each.laps, 4, text::lapTiming, text::canviVoltesIKms));
        };
        EXPECT_TRUE(isTold());
        race_->gravasortida(oneGroup(4), race_->timed().setup);
        set(&LapOptions::classifiesAll, true);
        EXPECT_FALSE(isTold());
        EXPECT_EQ(listed(), "1:2 2:1 3:3");
    }
}

TEST_F(LeftLapRace, InATriathlonWhoGivesUpOnTheRunHasNotArrivedButWhoWasMissedOnTheWayHas)
{
    // 4 gets off the bicycle when the winner is home, and 5 or 1 was missed after the swim.
    const struct {
        const char* story;
        const char* listed;
        const char* missed;
        const char* legsOfMissed;
    } cases[] = {
        {"1@06:00 2@06:30 3@07:00 4@09:00 | 1@26:00 2@27:30 3@29:00 5@30:00 | 1@37:00 4@38:00 2@39:00 3@41:00 5@43:00",
            "1:1 2:2 3:3 4:5", "5", "        -        -00:13:00-"},
        {"2@06:30 3@07:00 4@09:00 5@09:10 | 1@26:00 2@27:30 3@29:00 5@30:00 | 1@37:00 4@38:00 2@39:00 3@41:00 5@43:00",
            "1:2 2:3 3:5 4:1", "1", "        -        -00:11:00-"},
    };
    for (const auto& [story, list, missed, legs] : cases)
        for (const bool singleEntry : {false, true}) {
            SCOPED_TRACE(QString("%1 missed, single entry %2").arg(missed).arg(singleEntry).toStdString());
            startTriathlon(5);
            set(&LapOptions::singleEntry, singleEntry);
            ride(singleEntry ? QString(story).remove(u'|') : story);
            EXPECT_EQ(listed(), list);
            leaveConsole();
            EXPECT_EQ(stored(4).tempsTotals, "00:09:00-00:29:00-        -");
            EXPECT_EQ(stored(QString(missed).toInt()).tempsTotals, legs);
            results::ClassificationRun day(*event_);
            event_->store({}, [&](platform::Transaction& transaction) { day.classify(transaction); });
            EXPECT_TRUE(day.remarks().contains(text::arrivedWithoutTaking.with(missed, text::lapTiming)));
        }
}

TEST_F(LeftLapRace, FollowsTheTakingsThatAreChosenAfterwards)
{
    const QString story = "1@10:00 2@10:10 3@10:20 | 1@40:00 2@40:10 3@41:00 | 3@55:00 2@56:00 1@57:00";
    const struct {
        common::RaceCategory category;
        int first, then; ///< takings
        const char* timeAtFirst;
        bool isToldAtFirst;
    } cases[] = {
        {common::RaceCategory::triatlo, 1, 3, "00:10:00", true},
        {common::RaceCategory::triatlo, 3, 1, "00:57:00", false},
        {common::RaceCategory::elitesSub23, 1, 3, "00:10:00", false},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(QString("%1, then %2").arg(each.first).arg(each.then).toStdString());
        event_ = race(3, QString("Sprint %1 %2").arg(int(each.category)).arg(each.first));
        const auto choose = [&](int takings) {
            event_->changeRecord([&](common::RegistreCursa& record) { record.grup(1).voltes = takings; });
        };
        const auto isTold = [&] {
            results::ClassificationRun day(*event_);
            event_->store({}, [&](platform::Transaction& transaction) { day.classify(transaction); });
            return day.remarks().contains(text::lapsRiddenDontCount.with(1, 3, text::lapTiming, text::canviVoltesIKms));
        };
        event_->changeRecord([&](common::RegistreCursa& record) {
            record.tipusEscenari = "Circuito";
            record.categoriaCursa = installation().word(each.category);
        });
        choose(each.first);
        open();
        race_->startClock();
        ride(each.first == 1 ? QString(story).remove(u'|') : story);
        leaveConsole();
        EXPECT_EQ(stored(1).tempsTotal, each.timeAtFirst);
        EXPECT_EQ(isTold(), each.isToldAtFirst);
        choose(each.then);
        EXPECT_TRUE(isFollowed());
        EXPECT_EQ(stored(1).tempsTotal, "00:57:00");
        EXPECT_FALSE(isTold());
    }
}

TEST_F(LeftLapRace, SaysHowThoseAreRankedWhoRodeLapsAndDidNotArrive)
{
    for (const common::RaceType type : {common::RaceType::linea, common::RaceType::resistencia}) {
        SCOPED_TRACE(int(type));
        start(5, oneGroup(3), type); // 5 does not start
        ride("1@10:00 3@10:20 2@12:10 4@12:20 | 1@20:00 3@21:00 2@24:10 | 1@30:00 3@32:00");
        const auto isTold = [&](const QString& bibs) {
            leaveConsole();
            results::ClassificationRun day(*event_);
            event_->store({}, [&](platform::Transaction& transaction) { day.classify(transaction); });
            return day.remarks().contains(text::lapsWithoutFinish.with(bibs, text::classificarTots, text::lapTiming));
        };
        EXPECT_TRUE(isTold("2, 4"));
        retiraCorredor(*race_, 4);
        EXPECT_TRUE(isTold("2"));
        set(&LapOptions::classifiesAll, true);
        EXPECT_FALSE(isTold("2"));
        EXPECT_EQ(listed(), "1:1 2:3 3:2");
    }
}

TEST_F(LeftLapRace, NamesBibsThatHavePassedAndThatNobodyCarriesAndTheConsoleMarksThem)
{
    const QString twoLaps = "1@10:00 2@10:10 4@10:20 | 1@20:00 ";
    const struct {
        const char* what;
        QString story;
        std::function<void()> change; ///< after the race
        const char* named;
    } cases[] = {
        {"typed for 2 at the finish", twoLaps + "99@20:10 4@20:20", [] {}, "99"},
        {"the winner has another bib since", twoLaps + "2@20:10 4@20:20",
            [this] { run("UPDATE master SET dorsal=40 WHERE dorsal=1"); }, "1"},
        {"typed and deleted", twoLaps + "99@20:05 2@20:10 4@20:20",
            [this] {
                esborraEntrada(*race_, {2, 2});
            },
            ""},
        {"a pass without a bib, and a rider of the other race", twoLaps + "0@20:05 3@20:06 2@20:10 4@20:20", [] {}, ""},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.what);
        racedata::LapSetup setup = twoGroups(2);
        setup.groups[0].voltes = 2;
        start(4, setup); // 3 rides in the second race
        ride(each.story);
        each.change();
        leaveConsole();
        race_->catchUp();
        std::set<int> marked;
        for (const int lap : {1, 2})
            for (const PassRow& row : omplirPassosVolta(*race_, lap))
                if (row.isMarked() && row.pass.Dorsal > 0)
                    marked.insert(row.pass.Dorsal);
        EXPECT_EQ(platform::listed(marked), each.named);
        results::ClassificationRun day(*event_);
        event_->store({}, [&](platform::Transaction& transaction) { day.classify(transaction); });
        const QStringList told = day.remarks().filter(QString(text::unknownBibsWithLaps).section(u':', 0, 0));
        EXPECT_EQ(told,
            marked.empty() ? QStringList() : QStringList(text::unknownBibsWithLaps.with(each.named, text::lapTiming)));
    }
}

TEST_F(LeftLapRace, NamesWhoeverHasLapsButACategoryOfNoGroup)
{
    racedata::LapSetup setup = twoGroups();
    setup.groups[0].categories = {{"ELITE"}};
    start(5, setup); // 2 and 5 are SUB23
    ride("1@10:00 2@10:10 5@12:00 3@12:30 | 1@20:00 2@20:10 3@22:30 | 1@30:00 2@30:10");
    leaveConsole();
    results::ClassificationRun day(*event_);
    event_->store({}, [&](platform::Transaction& transaction) { day.classify(transaction); });
    EXPECT_TRUE(day.remarks().contains(text::finishersInNoList.with("2, 5")))
        << day.remarks().join(u'\n').toStdString();
}

TEST_F(LeftLapRace, NamesWhoeverHasNoRaceNumberOnceCategoriesMayBeRepeated)
{
    start(3, twoGroups());
    ride("1@10:00 2@10:10 3@12:30 | 1@20:00 2@20:10 3@22:30 | 1@30:00 2@30:10");
    leaveConsole();
    storeSetup(*event_, twoGroups(), true);
    results::ClassificationRun day(*event_);
    event_->store({}, [&](platform::Transaction& transaction) { day.classify(transaction); });
    EXPECT_EQ(
        day.remarks(), QStringList(text::finishersWithoutRaceNumber.with("1, 2, 3", text::acepteCategoriesRepetides)));
}

TEST_F(LeftLapRace, KeepsTheOrderThatWasCorrectedByHand)
{
    start(4, twoGroups());
    set(&LapOptions::withoutTimes, true);
    ride("1@10:00 2@10:00 4@10:00 | 1@20:00 2@20:00 4@20:00 | 4@30:00 2@30:00 1@30:00");
    leaveConsole();
    const auto arrived = [this] {
        QStringList bibs;
        for (const Rider& rider : ridersOf(*event_, "WHERE retirat='' ORDER BY arribada"))
            bibs << QString::number(rider.dorsal);
        return bibs.join(u' ');
    };
    run("UPDATE master SET dorsal=6-dorsal WHERE dorsal IN (2,4)");
    EXPECT_TRUE(isFollowed());
    EXPECT_EQ(arrived(), "4 2 1");
    EXPECT_EQ(stored(4).categoria, "SUB23");

    correctFinish([&](racedata::Arrivals& arrivals) { arrivals.move(stored(1).id, stored(4).id); });
    run("UPDATE master SET categoria='SUB23' WHERE dorsal=1");
    EXPECT_TRUE(isFollowed());
    EXPECT_EQ(arrived(), "1 4 2");
    run("UPDATE master SET dorsal=6-dorsal WHERE dorsal IN (2,4)");
    EXPECT_FALSE(isFollowed());
    EXPECT_EQ(arrived(), "1 2 4") << "each has kept his place";
}

TEST_F(LeftLapRace, FollowsInAllItsRacesUnlessAConsoleIsOpen)
{
    start(3, twoGroups(2));
    ride("1@10:00 | 1@20:00 | 1@30:00");
    race_->carregaCursa(2);
    race_->startClock();
    ride("3@11:00 | 3@21:00");
    leaveConsole();
    const auto shorten = [this](int laps) {
        racedata::LapSetup setup = twoGroups(2);
        for (racedata::LapGroup& group : setup.groups)
            group.voltes -= laps;
        storeSetup(*event_, setup, false);
    };
    shorten(1);
    EXPECT_TRUE(isFollowed());
    EXPECT_EQ(std::pair(resultOf(1), resultOf(3)), std::pair(QString("0 00:20:00"), QString("0 00:11:00")));

    open();
    classification_->faClasificacio();
    shorten(0);
    EXPECT_FALSE(isFollowed());
    EXPECT_EQ(resultOf(1), "0 00:20:00");
}

TEST_F(LeftLapRace, KeepsWhatWasCorrectedWhenItsConsoleIsOpenedAgain)
{
    rideTwoGroups();
    leaveConsole();
    EXPECT_FALSE(racedata::hasArrivalsOfFinish(event_->database()));
    correctFinish([&](racedata::Arrivals& arrivals) {
        arrivals.posaTemps(stored(2).id, at("29:00"));
        arrivals.posaTemps(stored(4).id, at("31:00"));
        arrivals.posaArribada(7, {at("33:00")}, stored(2).id);
    });
    EXPECT_TRUE(racedata::hasArrivalsOfFinish(event_->database()));
    const auto openAgain = [&](const std::function<void()>& work) {
        open();
        classification_->faClasificacio();
        EXPECT_EQ(resultOf(2), "0 00:30:30") << "the console shows the laps";
        EXPECT_EQ(racedata::correctedAtFinish(*event_, [](const Rider&) { return true; }), (std::set{2, 4, 7}))
            << "and names whom it leaves out";
        work();
        leaveConsole();
    };
    results::ferClassificacioCursa(*event_);
    const auto classified = ridersOf(*event_);
    openAgain([] {});
    EXPECT_EQ(ridersOf(*event_), classified);

    openAgain([&] {
        ride("5@30:20");
        setTime(*race_, {3, 2}, at("30:04"));
        retiraCorredor(*race_, 6);
    });
    QStringList arrived;
    for (const Rider& rider : ridersOf(*event_, "WHERE retirat='' AND categoria<>'SUB21' ORDER BY arribada"))
        arrived << QString::number(rider.dorsal) + u' ' + resultOf(rider.dorsal);
    EXPECT_EQ(arrived.join(", "), "1 0 00:30:00, 7 0 00:33:00, 2 0 00:29:00, 5 0 00:30:20, 4 1 00:30:04");
    EXPECT_EQ(stored(6).retirat, Status::withdrawn);
}

TEST_F(LeftLapRace, KeepsWhoeverWasEnteredAtTheFinishWithoutALap)
{
    start(5, twoGroups());
    ride("1@10:00 2@10:10 | 1@20:00 2@20:10 | 1@30:00 2@30:10");
    leaveConsole();
    run("INSERT INTO master (dorsal,nom,cognom1,categoria,retirat) VALUES (9,'Anna','Prat','ELITE','A')");
    correctFinish([&](racedata::Arrivals& arrivals) { arrivals.posaArribada(9, {at("31:00")}); });
    correctFinish([&](racedata::Arrivals& arrivals) { arrivals.posaArribada(4, {at("31:40")}); });
    run("UPDATE master SET categoria='SUB21' WHERE dorsal IN (2,4)");
    EXPECT_TRUE(isFollowed());
    open();
    leaveConsole();
    EXPECT_EQ(std::tuple(resultOf(9), resultOf(4), resultOf(2)),
        std::tuple(QString("0 00:31:00"), QString("0 00:31:40"), QString("0 00:18:10")));
}

TEST_F(LeftLapRace, KeepsWhatWasCorrectedWhileAConsoleIsOpenOnAnotherComputer)
{
    start(4, oneGroup(2));
    const auto correct = [this](int dorsal, const char* time) {
        correctFinish([&](racedata::Arrivals& arrivals) { arrivals.posaTemps(stored(dorsal).id, at(time)); });
    };
    ride("1@10:00 2@10:10 3@10:20 4@10:30 | 1@20:00 2@20:10 3@20:20");
    classification_->faClasificacio();
    correct(1, "19:00");
    leaveConsole();
    correct(2, "19:10");

    open();
    classification_->faClasificacio();
    correct(3, "19:20");
    EXPECT_EQ(resultOf(2), "0 00:19:10");
    EXPECT_TRUE(racedata::areResultsOfOpenConsole(event_->database()));
    ride("4@20:30");
    setTime(*race_, {2, 1}, at("20:01"));
    const QString corrections = leaveConsole().corrections;
    QStringList results;
    for (const int dorsal : {1, 2, 3, 4})
        results << resultOf(dorsal);
    EXPECT_EQ(results.join(", "), "0 00:20:01, 0 00:19:10, 0 00:19:20, 0 00:20:30");
    EXPECT_EQ(corrections, text::correctionsStay.with("2, 3") + u'\n' + text::correctionsGiveWay.with(1));
}

TEST_F(LeftLapRace, KeepsWhatWasCorrectedAlsoWhenAnotherConsoleIsLeftFirst)
{
    start(3, oneGroup(1));
    ride("1@10:00 2@10:10");
    classification_->faClasificacio();
    correctFinish([&](racedata::Arrivals& arrivals) { arrivals.posaTemps(stored(2).id, at("10:20")); });
    {
        common::Race elsewhere(installation(), event_->folder());
        LapRace spare(elsewhere, 0, clock_);
        Classification lists(spare);
        desaTancament(spare, lists);
    }
    ride("3@10:30");
    classification_->actualitzaMasterPas();
    leaveConsole();
    EXPECT_EQ(std::pair(resultOf(2), resultOf(3)), std::pair(QString("0 00:10:20"), QString("0 00:10:30")));
}

TEST_F(LeftLapRace, KeepsAFinishThatWasEnteredUntilTheLapsReachIt)
{
    start(4, oneGroup(2));
    ride("1@10:00 2@10:10");
    classification_->faClasificacio();
    correctFinish([&](racedata::Arrivals& arrivals) {
        arrivals.posaArribades({{2, {at("19:50")}}, {3, {at("21:40")}}, {4, {at("21:50")}}});
    });
    ride("| 1@20:00 3@21:40 4@10:30"); // bib 3 was lapped, a pass of bib 4 had been missed
    classification_->faClasificacio();
    correctFinish([&](racedata::Arrivals& arrivals) { arrivals.posaPenalTemps(stored(1).id, "00:00:10"); });
    const QString corrections = leaveConsole().corrections;
    QStringList arrived;
    for (const Rider& rider : ridersOf(*event_, "ORDER BY arribada"))
        arrived << QString::number(rider.dorsal) + u' ' + resultOf(rider.dorsal);
    EXPECT_EQ(arrived.join(", "), "2 0 00:19:50, 1 0 00:20:00, 4 0 00:21:50, 3 1 00:21:40");
    EXPECT_EQ(corrections, text::correctionsStay.with("2, 4") + u'\n' + text::correctionsGiveWay.with(3));
}

TEST_F(LeftLapRace, KeepsAFinishThatWasEnteredWhicheverPassesAreAddedOrDeletedBeforeIt)
{
    start(3, oneGroup(5));
    set(&LapOptions::classifiesAll, true);
    ride("1@10:00 3@10:10 | 1@20:00 3@20:10 | 1@30:00 3@30:10 | 1@40:00 2@40:00 3@40:10 | 1@50:00 3@51:00");
    leaveConsole();
    correctFinish([&](racedata::Arrivals& arrivals) {
        arrivals.posaArribada(2, {at("50:10")}); // his chip was read once
        arrivals.posaTemps(stored(3).id, at("53:00")); // it was read before he was there
    });
    open();
    insertAt(*race_, 2, {{2, 2}});
    setTime(*race_, {2, 2}, at("20:05"));
    esborraEntrada(*race_, {5, 2});
    const QString corrections = leaveConsole().corrections;
    EXPECT_EQ(std::pair(resultOf(2), resultOf(3)), std::pair(QString("0 00:50:10"), QString("0 00:53:00")));
    EXPECT_EQ(corrections, text::correctionsStay.with("2, 3"));
}

TEST_F(LeftLapRace, KeepsNoFinishOfSomebodyWhoRodeOn)
{
    start(4, oneGroup(3));
    ride("1@10:00 2@10:10 4@10:20 | 1@20:00");
    classification_->faClasificacio();
    correctFinish([&](racedata::Arrivals& arrivals) {
        arrivals.posaArribada(2, {at("12:10")}); // another bib was meant
        arrivals.posaArribada(4, {}); // nobody knows when
    });
    ride("2@20:10 4@20:20");
    const QString corrections = leaveConsole().corrections;
    EXPECT_EQ(std::pair(stored(2).retirat, stored(4).retirat), std::pair(Status::notArrived, Status::arrived));
    EXPECT_EQ(corrections, text::correctionsStay.with(4) + u'\n' + text::correctionsGiveWay.with(2));
}

TEST_F(LeftLapRace, KeepsAFinishThatWasEnteredWhenItsRiderIsReadAgainWithinHalfALap)
{
    start(5, oneGroup(3));
    ride("1@10:00 2@10:10 3@10:20 | 1@20:00 2@20:10 3@20:20 4@20:30");
    classification_->faClasificacio();
    correctFinish([&](racedata::Arrivals& arrivals) {
        arrivals.posaArribada(2, {at("30:10")});
        arrivals.posaArribada(4, {at("30:40")}); // his chip is hardly ever read
        arrivals.posaArribada(3, {at("23:00")}); // another bib was meant
        arrivals.posaArribada(5, {at("03:00")}); // here too; he rides one lap and gives up
    });
    ride("5@20:40 | 1@30:00 3@30:20 2@33:00 4@35:00");
    const QString corrections = leaveConsole().corrections;
    EXPECT_EQ(std::tuple(resultOf(2), resultOf(4), resultOf(3), stored(5).retirat),
        std::tuple(QString("0 00:30:10"), QString("0 00:30:40"), QString("0 00:30:20"), Status::notArrived));
    EXPECT_EQ(corrections, text::correctionsStay.with("2, 4") + u'\n' + text::correctionsGiveWay.with("3, 5"));
}

TEST_F(LeftLapRace, TellsWhoRodeOnByTheReadsOfHisRace)
{
    start(4, twoGroups(2));
    run("UPDATE master SET dorsal=2 WHERE id=3");
    race_->catchUp();
    ride("1@10:00 2@10:10 4@10:20 | 1@20:00");
    classification_->faClasificacio();
    road::ArrivalBook(event_, 1).store({}, [&](racedata::Arrivals& arrivals) {
        arrivals.posaArribada(2, {at("30:10")});
        arrivals.posaArribada(4, {at("12:00")}); // another bib was meant
    });
    ride("2@20:10 4@20:20 | 1@30:00");
    race_->carregaCursa(2);
    race_->startClock();
    ride("2@25:00 | 2@50:00");
    run("UPDATE master SET categoria='SUB23' WHERE dorsal=4"); // the passes of his race have the other one
    leaveConsole();
    QStringList times;
    for (const Rider& rider : ridersOf(*event_, "WHERE dorsal=2 ORDER BY id"))
        times << rider.temps;
    EXPECT_EQ(times, QStringList({"00:30:10", "00:50:00"}));
    EXPECT_EQ(stored(4).retirat, Status::notArrived);
}

TEST_F(LeftLapRace, GivesWhoWasMarkedAsWithdrawnByMistakeHisLapsAgain)
{
    const auto markAsAbsent = [&](bool isAbsent) {
        riders::RiderEntry entry(riders::RiderTable(event_), installation());
        entry.begin({stored(2).id});
        riders::setDNS(entry.typed, isAbsent, entry.stored());
        entry.store();
    };
    const auto withdrawAtFinish = [&](bool hasWithdrawn) {
        correctFinish([&](racedata::Arrivals& arrivals) {
            hasWithdrawn ? arrivals.retiraCorredor(2, 1) : arrivals.esborraCorredor(stored(2).id);
        });
    };
    const struct {
        const char* what;
        std::function<void(bool)> mark;
        bool isConsoleLeftMeanwhile;
    } cases[] = {
        {"withdrawn at the finish", withdrawAtFinish, false},
        {"withdrawn, and the console is left again", withdrawAtFinish, true},
        {"absent", markAsAbsent, false},
        {"absent, and the console is left again", markAsAbsent, true},
    };
    for (const auto& [what, mark, isConsoleLeftMeanwhile] : cases) {
        SCOPED_TRACE(what);
        start(4, oneGroup(2));
        ride("1@10:00 2@10:10 3@10:20 4@10:30 | 1@20:00 2@20:10 3@20:20");
        leaveConsole();
        correctFinish([&](racedata::Arrivals& arrivals) { arrivals.posaTemps(stored(3).id, at("20:30")); });
        const QString before = arrived();
        mark(true);
        if (isConsoleLeftMeanwhile) {
            open();
            leaveConsole();
        }
        EXPECT_EQ(arrived(), "1 0 00:20:00, 3 0 00:20:30");
        mark(false);
        EXPECT_TRUE(isFollowed());
        EXPECT_EQ(arrived(), before);
        open();
        const QString corrections = leaveConsole().corrections;
        EXPECT_EQ(arrived(), before);
        EXPECT_EQ(corrections, text::correctionsStay.with(3));
    }
}

TEST_F(LeftLapRace, KeepsItsResultsWhenACopyOfTheListIsRestored)
{
    const auto readmitHim = [&] { readmit(*race_, 2); };
    const auto withdraw = [&] { retiraCorredor(*race_, 2); };
    const auto deleteArrival = [&] {
        leaveConsole();
        correctFinish([&](racedata::Arrivals& arrivals) { arrivals.esborraCorredor(stored(2).id); });
        open();
    };
    const auto deleteRider = [&] { riders::esborraCorredors(riders::RiderTable(event_), {stored(2)}); };
    const struct {
        const char* what;
        std::function<void()> beforeCopy, afterLap, afterFinish;
        const char* arrived = "1 0 00:20:00, 3 0 00:20:20";
    } cases[] = {
        {"withdrawn while nobody was home", [] {}, withdraw, [] {}},
        {"withdrawn after his finish", [] {}, [] {}, withdraw},
        {"his arrival was deleted", [] {}, [] {}, deleteArrival},
        {"his withdrawal was taken back", withdraw, readmitHim, [] {}, "1 0 00:20:00, 2 0 00:20:10, 3 0 00:20:20"},
        {"he was deleted", [] {}, [] {}, deleteRider, "1 0 00:20:00, 2 0 00:20:10, 3 0 00:20:20"},
    };
    for (const auto& [what, beforeCopy, afterLap, afterFinish, expected] : cases) {
        SCOPED_TRACE(what);
        start(4, oneGroup(2));
        const riders::RiderTable list(event_);
        const auto restore = [&] {
            leaveConsole();
            EXPECT_TRUE(riders::changesWith(list, racedata::manualBackup).losingArrival.empty());
            riders::recuperaCopiaSeguretat(list, racedata::manualBackup);
            open();
        };
        beforeCopy();
        list.store(
            [](platform::Transaction& t) { racedata::copiaSeguretatTaula(t, "master", racedata::manualBackup); });
        ride("1@10:00 2@10:10 3@10:20 4@10:30");
        afterLap();
        restore();
        ride("| 1@20:00 2@20:10 3@20:20");
        afterFinish();
        restore();
        EXPECT_TRUE(isFollowed());
        EXPECT_EQ(arrived(), expected);
        leaveConsole();
        EXPECT_EQ(arrived(), expected);
    }
}

TEST_F(LeftLapRace, NamesNobodyWhoHasWithdrawnSinceHisFinishGaveWay)
{
    start(2, oneGroup(2));
    ride("1@10:00 2@10:10");
    classification_->faClasificacio();
    correctFinish([&](racedata::Arrivals& arrivals) { arrivals.posaArribada(2, {at("20:50")}); });
    ride("| 1@20:00 2@20:30");
    classification_->faClasificacio();
    correctFinish([&](racedata::Arrivals& arrivals) { arrivals.retiraCorredor(2, 1); });
    const QString corrections = leaveConsole().corrections;
    EXPECT_EQ(stored(2).retirat, Status::withdrawn);
    EXPECT_EQ(corrections, "");
}

TEST_F(LeftLapRace, KeepsACorrectedOrderWhenAnotherComputerEntersSomethingMeanwhile)
{
    start(3, oneGroup(1));
    ride("1@20:00 2@20:00");
    leaveConsole();
    correctFinish([&](racedata::Arrivals& arrivals) { arrivals.move(stored(2).id, stored(1).id); });
    open();
    classification_->faClasificacio();
    correctFinish([&](racedata::Arrivals& arrivals) { arrivals.retiraCorredor(3, 1); });
    leaveConsole();
    EXPECT_EQ(std::pair(stored(2).arribada, stored(1).arribada), std::pair(1, 2));
}

TEST_F(LeftLapRace, KeepsTwoDeadHeatsApartWhenNobodyStandsBetweenThem)
{
    start(6, oneGroup(1));
    ride("1@20:00 2@20:00 3@20:00 4@20:00 5@20:00");
    leaveConsole();
    correctFinish([&](racedata::Arrivals& arrivals) {
        for (const int dorsal : {1, 2, 4, 5})
            arrivals.posaExequoArribada(stored(dorsal).id, true);
        arrivals.retiraCorredor(3, 1);
    });
    open();
    ride("6@21:00");
    leaveConsole();
    EXPECT_EQ(numbersOfArrival("WHERE retirat=''"), "1 1 3 3 5");
}

TEST_F(LeftLapRace, GivesOneNumberOfArrivalToThoseWhoShareABib)
{
    start(6, oneGroup(2), common::RaceType::resistencia);
    run("UPDATE master SET dorsal=(id+1)/2");
    race_->catchUp();
    ride("1@10:00 2@10:10 3@10:20 | 1@20:00 2@20:10");
    leaveConsole();
    correctFinish([&](racedata::Arrivals& arrivals) { arrivals.posaTemps(stored(2).id, at("19:00")); });
    open();
    ride("3@20:20");
    leaveConsole();
    EXPECT_EQ(numbersOfArrival(), "1 1 3 3 5 5");
}

TEST_F(LeftLapRace, KeepsTheFinishOfThoseOfItsRacesThatHaveNoLaps)
{
    start(4, twoGroups(2));
    correctFinish([&](racedata::Arrivals& arrivals) { arrivals.posaArribada(1, {at("29:00")}); });
    open();
    race_->carregaCursa(2);
    race_->startClock();
    ride("3@11:00 | 3@21:00");
    leaveConsole();
    EXPECT_EQ(std::pair(resultOf(1), resultOf(3)), std::pair(QString("0 00:29:00"), QString("0 00:21:00")));
}

TEST_F(LeftLapRace, NamesNobodyOfARaceThatItsConsoleHasLeftAlone)
{
    start(6, twoGroups(2));
    ride("1@10:00 | 1@20:00 | 1@30:00");
    race_->carregaCursa(2);
    race_->startClock();
    ride("3@11:00 6@11:00 | 3@21:00 6@21:00");
    leaveConsole();
    correctFinish([&](racedata::Arrivals& arrivals) {
        arrivals.posaTemps(stored(1).id, at("29:00"));
        arrivals.move(stored(6).id, stored(3).id);
    });
    open();
    race_->carregaCursa(1);
    classification_->faClasificacio();
    correctFinish([&](racedata::Arrivals& arrivals) { arrivals.retiraCorredor(2, 1); });
    const QString corrections = leaveConsole().corrections;
    EXPECT_EQ(corrections, text::correctionsStay.with(1));
    EXPECT_LT(stored(6).arribada, stored(3).arribada);
}

TEST_F(LeftLapRace, NamesWhosePenaltyACopyOfTheRidersTakesBack)
{
    rideTwoGroups();
    leaveConsole();
    const riders::RiderTable table(event_);
    table.store([](platform::Transaction& transaction) {
        racedata::copiaSeguretatTaula(transaction, "master", racedata::manualBackup);
    });
    correctFinish([&](racedata::Arrivals& arrivals) { arrivals.posaPenalTemps(stored(1).id, "00:00:30"); });
    const auto changes = riders::changesWith(table, racedata::manualBackup, racedata::CopiedResults::ofAll);
    ASSERT_EQ(changes.finishingOtherwise.size(), 1u);
    EXPECT_EQ(changes.finishingOtherwise.front().dorsal, 1);
}

TEST_F(LeftLapRace, KeepsItsFinishIfNobodyHasPassed)
{
    start(3, oneGroup(2));
    correctFinish([&](racedata::Arrivals& arrivals) {
        arrivals.posaArribades({{2, {at("29:00")}}, {1, {at("30:00")}}});
    });
    const auto finished = ridersOf(*event_);
    open();
    classification_->faClasificacio();
    EXPECT_EQ(resultOf(2), "1 ");
    leaveConsole();
    EXPECT_EQ(ridersOf(*event_), finished);
    EXPECT_FALSE(racedata::isTimedByLaps(*event_));
}

TEST_F(LeftLapRace, ARaceOfOneLapLeavesTheOptionsOfTheOthers)
{
    racedata::LapSetup setup = twoGroups(2);
    setup.groups[1].voltes = 1;
    start(4, setup);
    set(&LapOptions::classifiesAll, true);
    ride("1@10:00 4@15:00 | 1@20:00 | 1@30:00");
    race_->carregaCursa(2);
    set(&LapOptions::thousandths, true);
    for (const bool ticked : {true, false})
        set(&LapOptions::withoutTimes, ticked);
    leaveConsole();
    EXPECT_EQ(resultOf(4), "2 00:15:00");
    EXPECT_FALSE(LapOptions::read(*event_).withoutTimes);
}

}
