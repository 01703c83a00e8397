#include "challenge/update/series_update.h"
#include "common/values/dates.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "racedata/backups.h"
#include "racedata/texts.h"
#include "riders/changes/list_changes.h"
#include "riders/changes/recovery.h"
#include "riders/texts.h"
#include "support/series/season.h"
#include "timetrial/leaving.h"
#include "timetrial/start/category_order.h"
#include "timetrial/start/given_starts.h"
#include "timetrial/start/list_edits.h"
#include "timetrial/start/moved_starts.h"
#include "timetrial/start/second_series.h"
#include "timetrial/texts.h"
#include "timetrial/timing/corrections.h"
#include "timetrial/timing/recalculated_times.h"
#include "timetrial/trial_fixture.h"
#include "timetrial/under_way.h"

namespace timetrial {

namespace {

class TheStartList : public TrialFixture {
protected:
    /// "bib@minute" in start order.
    QString list() const
    {
        QStringList starts;
        for (const Row& row : trial_->startList()) {
            const auto start = row->start(trial_->serieActual());
            starts << QString("%1@%2").arg(row->dorsal).arg(start ? QString::number(start->seconds() / 60) : "-");
        }
        return starts.join(u' ');
    }
    /// On the day of the race.
    static QDateTime hourOf(int hour, int minute) { return {QDate(2026, 4, 19), QTime(hour, minute)}; }
    int idOf(int dorsal) const { return storedOf(dorsal, "id").toInt(); }
    static QString bibsOf(const std::vector<racedata::Rider>& riders)
    {
        QStringList bibs;
        for (const racedata::Rider& rider : riders)
            bibs << QString::number(rider.dorsal);
        return bibs.join(u' ');
    }

    void remove(int dorsal)
    {
        std::vector<racedata::Rider> riders = ridersOf(*race_);
        std::erase_if(riders, [&](const racedata::Rider& rider) { return rider.dorsal != dorsal; });
        riders::esborraCorredors(riders::RiderTable(race_), riders);
        open();
    }
    /// By hand, after he was deleted.
    void enterAgain(int dorsal)
    {
        racedata::Rider again = ridersOf(*race_)[size_t(dorsal - 1)];
        remove(dorsal);
        const riders::RiderTable list(race_);
        again.orden = 0;
        again.tempsSortida.clear();
        list.store([&](platform::Transaction& transaction) { list.enter(transaction, again); });
        open();
    }
    /// The order once the copy has come back, and who is named as missing in it.
    void expectWithCopy(const QString& order, const QString& missing)
    {
        const QString told = riders::recuperaCopiaSeguretat(riders::RiderTable(race_), "copia");
        open();
        EXPECT_EQ(list(), order);
        EXPECT_EQ(told, missing.isEmpty() ? QString() : text::missingInStartOrder.with(missing));
    }

    std::mt19937 lot_{1};
};

TEST_F(TheStartList, ADrawTakesAwayWhatWasTimedAndLeavesOtherCategoriesOut)
{
    makeRace(8);
    begin();
    finish(8, "00:20:00");
    timekeeper_->choosePoint(1);
    finish(8, "00:10:00");
    timekeeper_->choosePoint(0);
    sql("UPDATE master SET categoria='JUNIO' WHERE dorsal=5");
    sql("UPDATE master SET retirat='R' WHERE dorsal=6");
    sql("UPDATE master SET bonifManual='00:00:05',bonifTemps='00:00:05',penalTemps='00:02:00' WHERE dorsal=8");

    ferSorteig(*trial_, {3, 1}, lot_);

    EXPECT_TRUE(list().endsWith(" 1@5 3@6")) << list().toStdString();
    EXPECT_EQ(stored("orden", "master ORDER BY orden"), "0 1 2 3 4 5 6 7");
    EXPECT_EQ(storedOf(5, "orden"), "0");
    EXPECT_EQ(storedOf(6, "retirat"), "A");
    EXPECT_EQ(storedOf(8, "retirat,temps,tempsArribada,totalInter1,clasificacio"), "A||||0");
    EXPECT_EQ(storedOf(8, "bonifManual,bonifTemps,penalTemps"), "||") << "they belonged to the time that is gone";
    EXPECT_FALSE(platform::exists(race_->file("entradaCRI.dat")));
    EXPECT_FALSE(platform::exists(race_->file("entradaCRIint1.dat")));
}

TEST_F(TheStartList, StaysWhenACopyOfTheRidersFromBeforeTheDrawComesBack)
{
    const struct {
        const char* what;
        std::function<void()> sinceTheDraw;
        QString expected = "4@0 3@1 2@2 1@3";
        QString missing = {};
        int deletedBefore = 0;
    } cases[] = {
        {"nobody has gone", [] {}},
        {"a rider was deleted by mistake", [&] { remove(3); }},
        {"all were",
            [&] {
                for (const int dorsal : {1, 2, 3, 4})
                    remove(dorsal);
            }},
        {"he was entered again, and starts last",
            [&] {
                enterAgain(3);
                moveInStartList(*trial_, idOf(3), 0);
                recalculaTempsSortida(*trial_);
            },
            "4@0 2@1 1@2 3@3"},
        {"another one starts in his place",
            [&] {
                remove(3);
                moveInStartList(*trial_, idOf(1), idOf(2));
                recalculaTempsSortida(*trial_);
            },
            "4@0 1@1 2@2", "3 Pau Güell"},
        {"he was deleted before the draw", [] {}, "4@0 2@1 1@2", "3 Pau Güell", 3},
        {"who missed his start leaves last",
            [&] {
                remove(3);
                moveInStartList(*trial_, idOf(4), 0);
            },
            "3@1 2@2 1@3 4@-"},
        {"the order was made anew without him",
            [&] {
                remove(1);
                desaDadesCRI(*trial_, {at("10:00:00"), at("00:02:00"), {}, 0, false, RaceTime()});
                ordreInversDelDorsal(*trial_);
            },
            "4@0 3@2 2@4", "1 Oriol Vidal"},
        {"all who were left were put off",
            [&] {
                remove(4);
                changeStartsFrom(*trial_, idOf(3), {at("00:10:00"), {}});
            },
            "3@10 2@12 1@13", "4 Iván Muñoz"},
        {"there is no order any more",
            [&] {
                remove(1);
                esborraOrdre(*trial_);
            },
            ""},
    };
    for (const auto& [what, sinceTheDraw, expected, missing, deletedBefore] : cases) {
        SCOPED_TRACE(what);
        makeRace(4);
        sql("CREATE TABLE copia AS SELECT * FROM master");
        remove(deletedBefore);
        begin();
        sinceTheDraw();
        expectWithCopy(expected, missing);
    }
}

TEST_F(TheStartList, HasADeletedRiderBackInHisTurnWhileMostOfTheNextOnesStartAsBefore)
{
    const struct {
        const char* what;
        std::function<void()> sinceTheDraw;
        QString expected;
        QString missing = {};
    } cases[] = {
        {"the next one missed his start",
            [&] {
                remove(4);
                moveInStartList(*trial_, idOf(3), 0);
            },
            "6@0 5@1 4@2 2@4 1@5 3@-"},
        {"the last one with a start was put off",
            [&] {
                moveInStartList(*trial_, idOf(3), 0);
                remove(1);
                changeStartsFrom(*trial_, idOf(2), {at("00:05:00"), {}});
            },
            "6@0 5@1 4@2 2@7 3@-", "1 Oriol Vidal"},
        {"intervals are longer",
            [&] {
                remove(5);
                desaDadesCRI(*trial_, {at("10:00:00"), at("00:02:00"), {}, 0, false, RaceTime()});
                recalculaTempsSortida(*trial_);
            },
            "6@0 4@2 3@4 2@6 1@8", "5 Àlex Serra"},
        {"all were put off, and a chronometer saw them leave",
            [&] {
                remove(4);
                changeStartsFrom(*trial_, idOf(6), {at("00:10:00"), {}});
                for (const char* left : {" 0006 C0  00:10:00.2570 00", " 0005 C0  00:11:00.1570 00",
                         " 0003 C0  00:13:00.3570 00", " 0002 C0  00:14:00.1000 00"})
                    line(left);
            },
            "6@10 5@11 3@13 2@14 1@15", "4 Iván Muñoz"},
        {"the list was numbered anew",
            [&] {
                remove(6);
                remove(2);
                moveInStartList(*trial_, idOf(4), idOf(5));
            },
            "6@0 4@- 5@1 3@3 2@4 1@5"},
        {"he was entered again by hand", [&] { enterAgain(4); }, "6@0 5@1 4@2 3@3 2@4 1@5"},
    };
    for (const auto& [what, sinceTheDraw, expected, missing] : cases) {
        SCOPED_TRACE(what);
        makeRace(6);
        sql("CREATE TABLE copia AS SELECT * FROM master");
        begin();
        sinceTheDraw();
        expectWithCopy(expected, missing);
    }
}

TEST_F(TheStartList, OfTheSecondRunLacksWhoWasDeletedBeforeItWasPutOff)
{
    makeDownhill(6);
    sql("CREATE TABLE copia AS SELECT * FROM master");
    begin();
    enterSecondSeries(*trial_, {}, SecondRun::anew);
    recalculaTempsSortida(*trial_);
    remove(4);
    changeStartsFrom(*trial_, trial_->startList().front()->id, {at("00:05:00"), {}});
    EXPECT_EQ(riders::recuperaCopiaSeguretat(riders::RiderTable(race_), "copia"),
        text::missingInStartOrder.with("4 Iván Muñoz"));
    EXPECT_EQ(storedOf(4, "orden,orden2"), "3|0");
}

TEST_F(TheStartList, NamesWhoseStartACopyOfTheRidersTakesBack)
{
    makeRace(4);
    begin();
    sql("CREATE TABLE copia AS SELECT * FROM master");
    moveInStartList(*trial_, idOf(3), 0);
    recalculaTempsSortida(*trial_);
    EXPECT_EQ(bibsOf(riders::changesWith(riders::RiderTable(race_), "copia").startingOtherwise), "1 2 3");

    finish(1, "00:20:00");
    riders::recuperaCopiaSeguretat(riders::RiderTable(race_), "copia");
    EXPECT_EQ(storedOf(1, "tempsSortida,tempsArribada,temps"), "00:03:00:000|00:20:00:000|00:17:00");
}

TEST_F(TheStartList, NamesWhoseResultACopyOfTheRidersTakesBack)
{
    makeRace(6);
    begin();
    for (const int dorsal : {6, 5, 4, 3, 2})
        finish(dorsal, "00:20:00");
    sql("CREATE TABLE copia AS SELECT * FROM master");
    finish(1, "00:21:00");
    corregeixTemps(*trial_, *trial_->starting(2), trial_->starting(2)->start(1), at("00:19:00"));
    sql("UPDATE master SET penalTemps='00:00:10' WHERE dorsal=3");
    sql("UPDATE master SET retirat='F' WHERE dorsal=4");
    sql("UPDATE master SET retirat='R' WHERE dorsal=5");
    EXPECT_EQ(bibsOf(riders::changesWith(riders::RiderTable(race_), "copia").finishingOtherwise), "2 3 4");
}

TEST_F(TheStartList, GivesTheResultsBackWithACopyOfTheRidersThatHasAllOfThem)
{
    makeRace(3);
    begin();
    for (const int dorsal : {3, 2, 1})
        finish(dorsal, "00:20:00");
    sql("CREATE TABLE copia AS SELECT * FROM master");
    const QString results = stored("retirat,tempsSortida,temps");
    const auto makeOrderAnew = [&] { ordreInversDelDorsal(*trial_); };
    const auto timeOne = [&] { sql("UPDATE master SET retirat='A',temps='00:48:00' WHERE dorsal=2"); };
    const std::vector<std::vector<std::function<void()>>> mistakes
        = {{makeOrderAnew}, {makeOrderAnew, timeOne}, {timeOne}};
    for (const auto& steps : mistakes) {
        for (const auto& step : steps)
            step();
        EXPECT_NE(stored("retirat,tempsSortida,temps"), results);
        riders::recuperaCopiaSeguretat(riders::RiderTable(race_), "copia");
        open();
        EXPECT_EQ(stored("retirat,tempsSortida,temps"), results);
    }

    sql("UPDATE master SET retirat='R' WHERE dorsal=2");
    const QString withoutHim = stored("retirat,tempsSortida,temps");
    riders::recuperaCopiaSeguretat(riders::RiderTable(race_), "copia");
    EXPECT_EQ(stored("retirat,tempsSortida,temps"), withoutHim) << "the rider list knows nothing of withdrawals";
    riders::recuperaCopiaSeguretat(riders::RiderTable(race_), "copia", racedata::CopiedResults::ofAll);
    EXPECT_EQ(stored("retirat,tempsSortida,temps"), results) << "the finish entry does";
}

TEST_F(TheStartList, GivesTheTeamsTheirTimesBackWithACopyOfTheirRiders)
{
    makeRace(6, Type::contrarrellotgeEquips, [](auto& record) { record.modeTempsEquipCRE = 2; }); // none for riders
    sql("UPDATE master SET club=CASE WHEN dorsal<4 THEN 'Alzina' ELSE 'Roure' END");
    begin();
    const riders::RiderTable table(race_);
    const auto copy = [&] {
        table.store([](platform::Transaction& transaction) {
            racedata::copiaSeguretatTaula(transaction, "master", racedata::manualBackup);
        });
    };
    const auto teams = [&] { return stored("club,orden,tempsSortida,temps", "equips ORDER BY club"); };
    const auto expectWithRiders = [&](const QString& expected) {
        riders::recuperaCopiaSeguretat(table, racedata::manualBackup);
        EXPECT_EQ(teams(), expected);
        open(); // from their file
        EXPECT_EQ(teams(), expected);
    };
    const auto timeWrongly
        = [&] { corregeixTemps(*trial_, *trial_->starting(2), trial_->starting(2)->start(1), at("00:48:00")); };

    copy();
    const QString first = teams();
    ferSorteig(*trial_, {2, 1}, lot_);
    EXPECT_NE(teams(), first);
    expectWithRiders(teams()); // nobody had ridden in the former order

    for (const int dorsal : {1, 2})
        finish(dorsal, "00:20:00");
    copy();
    const QString results = teams();
    const struct {
        std::function<void()> mistake;
        const char* startingOtherwise;
        const char* finishingOtherwise;
    } cases[] = {{[&] { ordreInversDelDorsal(*trial_); }, "1 2 3 4 5 6", ""}, {timeWrongly, "", "4 5 6"}};
    for (const auto& [mistake, startingOtherwise, finishingOtherwise] : cases) {
        mistake();
        EXPECT_NE(teams(), results);
        const auto changes = riders::changesWith(table, racedata::manualBackup);
        EXPECT_EQ(bibsOf(changes.startingOtherwise), startingOtherwise);
        EXPECT_EQ(bibsOf(changes.finishingOtherwise), finishingOtherwise);
        expectWithRiders(results);
    }

    sql("UPDATE equips SET temps='',tempsArribada='' WHERE club='Alzina'");
    copy();
    sql("UPDATE equips SET temps='00:19:00',tempsSortida='00:09:00:000' WHERE club='Alzina'"); // in an order made anew
    EXPECT_EQ(riders::recuperaCopiaSeguretat(table, racedata::manualBackup), text::clubsKeepStart.with("Alzina"));
}

TEST_F(TheStartList, LeavesWholeResultsAsTheyAreWhenACopyFromBeforeTheStartComesBack)
{
    makeDownhill(3);
    begin();
    sql("CREATE TABLE copia AS SELECT * FROM master");
    for (const int dorsal : {3, 2, 1})
        finish(dorsal, "00:20:00");
    enterSecondSeries(*trial_, {}, SecondRun::anew);
    recalculaTempsSortida(*trial_);
    for (const int dorsal : {3, 2, 1})
        finish(dorsal, "00:30:00");
    sql("UPDATE master SET totalInter1='00:05:00:000',penalTemps='00:00:10',bonifManual='00:00:05' WHERE dorsal=2");
    sql("UPDATE master SET sortit2=''"); // as good as "0"
    const QString columns = race_->database().columns("master").join(u',');
    const QString results = stored(columns);
    EXPECT_EQ(riders::recuperaCopiaSeguretat(riders::RiderTable(race_), "copia"), QString());
    EXPECT_EQ(stored(columns), results);
}

TEST_F(TheStartList, OfAStageHasNobodyWhoWithdrewAndBeginsAtTheClocksHour)
{
    makeRace(3, Type::contrarrellotgeIndividual, [](auto& record) { record.tipusCompeticio = "VOLTES"; });
    sql("UPDATE master SET retirat='R',etapaRet=1,orden=7 WHERE dorsal=2");
    open();
    desaDadesCRI(*trial_, {at("10:00:00"), at("00:01:00"), {}, 0, true, at("01:30:00")});
    EXPECT_EQ(
        platform::readBytes(race_->file("datosCRI.dat")), "10:00\r\n00:01:00\r\n        \r\n 0 \r\n 1 \r\n01:30\r\n");

    ordreInversDelDorsal(*trial_);
    EXPECT_EQ(list(), "3@90 1@91");
    EXPECT_EQ(storedOf(2, "retirat,orden,etapaRet"), "R|0|1") << "whoever is taken back there is free here";
    try {
        outsideStartList(*trial_);
        ADD_FAILURE() << "he may be inserted";
    } catch (const platform::Failure& failure) {
        EXPECT_EQ(failure.message(), text::onlyWithdrawnToInsert.with("2"));
    }

    changeStartsFrom(*trial_, idOf(3), {at("00:05:00"), {}});
    EXPECT_EQ(list(), "3@95 1@96");
}

TEST_F(TheStartList, OfAKeirinIsNoResultUntilItHasBeenRidden)
{
    open(makeTrackEvent(3, "Keirin_1"));
    ordreInversDelDorsal(*trial_);
    handOverResults(*trial_, common::Job::none);
    EXPECT_EQ(stored("arribada", "Keirin_1 ORDER BY dorsal"), "1 2 3");
    EXPECT_TRUE(resultsToLose(*trial_).isEmpty());
    sql("UPDATE Keirin_1 SET retirat='' WHERE dorsal=2");
    EXPECT_EQ(resultsToLose(*trial_).size(), 1);
}

TEST_F(TheStartList, FromAFileIsReadBeforeAnythingIsLost)
{
    makeRace(4);
    begin();
    finish(4, "00:20:00");
    EXPECT_THROW(importaOrdreSortida(*trial_, fileWith({"clas,dorsal,DNI", "1,1,nobody"}), OrderSource::classification),
        platform::Failure);
    EXPECT_EQ(storedOf(4, "orden,temps"), "1|00:20:00");
    EXPECT_TRUE(platform::exists(race_->file("entradaCRI.dat")));

    const auto import = importaOrdreSortida(*trial_,
        fileWith({"clas,dorsal,DNI", "12, 9, 40000001", "3,9,40000003", "5,9,nobody", ""}),
        OrderSource::classification);
    EXPECT_EQ(import.leftOut, (std::vector{1, 4}));
    EXPECT_EQ(stored("orden"), "12 0 3 0");
    EXPECT_EQ(list(), "3@0 1@1");
    const QStringList missing = trial_->named([](const Starter& starter) { return starter.orden == 0; });
    EXPECT_EQ(import.remark, text::missingInStartOrder.with(missing.join(", ")));

    importaOrdreSortida(
        *trial_, fileWith({"30,1,,9,ELITE,40000002,Roca, Jr.", "20,2,,9,ELITE,40000004,Puig"}), OrderSource::race);
    EXPECT_EQ(stored("orden"), "0 2 0 1");

    sql("UPDATE master SET DNI='40000002W' WHERE dorsal=2");
    importaOrdreSortida(
        *trial_, fileWith({"1,9,40000001T", "2,9,40000002", "3,9,40000002X"}), OrderSource::classification);
    EXPECT_EQ(stored("orden"), "1 2 0 0") << "with and without the letter";

    sql("UPDATE master SET DNI='00000000'||dorsal");
    const auto makeshift = importaOrdreSortida(
        *trial_, fileWith({"1,1,,2,SUB23,000000002,ROCA", "2,2,,4,ELITE,000000004,Puig"}), OrderSource::race);
    EXPECT_EQ(makeshift.leftOut, std::vector{2}) << "there it was somebody else's";
}

TEST_F(TheStartList, OfAnOutdatedGeneralIsTakenWithAWord)
{
    test::Season tour(installation(), test::Season::Kind::stages);
    const std::vector<racedata::Rider> riders = {test::timed(1, 1, "01:00:00"), test::timed(2, 2, "01:00:05")};
    const QString first = tour.addRace(riders);
    tour.addRace(test::someRiders(2));
    race_ = tour.race(2);
    open();
    const auto takeOrder = [&] {
        return importaOrdreSortida(
            *trial_, platform::realPath(platform::joined(first, "Orden CRI general.cri")), OrderSource::race);
    };
    challenge::calculaUltimaCursa(installation(), first, [](int, int) { return true; });
    EXPECT_FALSE(takeOrder().isDoubtful());
    EXPECT_EQ(list(), "2@0 1@0");

    tour.race(1)->store(common::Change::finishes,
        [](platform::Transaction& t) { t.run("UPDATE master SET tempsTotal='01:00:09' WHERE dorsal=1"); });
    EXPECT_TRUE(takeOrder().isDoubtful());
    EXPECT_TRUE(takeOrder().outcome().contains(platform::nameOf(first))) << takeOrder().outcome().toStdString();
}

TEST_F(TheStartList, IsEditedByRiderWhateverGapsItsOrdersHave)
{
    makeRace(5);
    begin();
    sql("UPDATE master SET orden=CASE dorsal WHEN 1 THEN 0 WHEN 2 THEN 0 ELSE orden*10 END");

    moveInStartList(*trial_, idOf(1), 0);
    EXPECT_EQ(list(), "5@0 4@1 3@2 1@-");
    moveInStartList(*trial_, idOf(2), idOf(4));
    EXPECT_EQ(list(), "5@0 2@- 4@1 3@2 1@-");
    moveInStartList(*trial_, idOf(5), idOf(3));
    EXPECT_EQ(list(), "2@- 4@1 3@2 5@- 1@-");
    EXPECT_EQ(stored("orden"), "5 1 3 2 4");

    changeStartsFrom(*trial_, idOf(3), {at("00:04:00"), at("00:02:00")});
    EXPECT_EQ(list(), "2@- 4@1 3@5 5@7 1@9");
}

TEST_F(TheStartList, ADelayKeepsTheStartsThatWereSeenAndAllTimesFollow)
{
    makeRace(4);
    begin();
    line(" 0002 C0  00:02:00.3000 00");
    for (const int dorsal : {4, 3, 2, 1})
        finish(dorsal, "00:20:00");
    changeStartsFrom(*trial_, idOf(3), {at("00:01:30"), at("00:01:00")});
    EXPECT_EQ(stored("tempsSortida,temps"),
        "00:03:30:000|00:16:30 00:02:00:300|00:17:59 00:01:30:000|00:18:30 00:00:00:000|00:20:00");
}

TEST_F(TheStartList, ADelayTakesNobodysTimeAway)
{
    makeRace(5);
    begin();
    finish(5, "00:20:00");
    finish(4, "00:21:00");
    finish(3, "00:22:10");
    for (const auto interval : {std::optional<RaceTime>(), std::optional(at("00:01:00"))}) {
        // 25 seconds were meant.
        EXPECT_EQ(
            changeStartsFrom(*trial_, idOf(4), {at("00:25:00"), interval}), text::startsWouldTakeTimes.with("4, 3"));
        EXPECT_EQ(stored("temps"), "  00:20:10 00:20:00 00:20:00");
    }
    EXPECT_EQ(list(), "5@0 4@1 3@2 2@27 1@28");
}

TEST_F(TheStartList, ADelayOfTheWholeFieldIsOneThatNewStartsWouldTakeAway)
{
    makeRace(4);
    begin();
    EXPECT_TRUE(areStartsAtIntervals(*trial_));
    changeStartsFrom(*trial_, trial_->startList().front()->id, {at("00:10:00"), {}});
    EXPECT_FALSE(areStartsAtIntervals(*trial_));
}

TEST_F(TheStartList, OtherIntervalsLeaveTheRiderFromWhomTheyCountHisStart)
{
    const struct {
        int ridersPerStart;
        int from;
        const char* list;
        const char* interval; ///< of the start data from then on
    } cases[] = {
        {0, 5, "5@0 4@2 3@4 2@6 1@8", "00:02:00"},
        {0, 3, "5@0 4@1 3@2 2@4 1@6", "00:01:00"},
        {2, 3, "5@0 4@0 3@1 2@1 1@3", "00:01:00"},
        {2, 2, "5@0 4@0 3@1 2@1 1@3", "00:01:00"}, // the second one of his group
        {2, 4, "5@0 4@0 3@2 2@2 1@4", "00:02:00"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(QString("%1 %2").arg(c.ridersPerStart).arg(c.from).toStdString());
        makeRace(5, c.ridersPerStart > 0 ? Type::contrarrellotgeGrups : Type::contrarrellotgeIndividual,
            [&](common::RegistreCursa& record) { record.corredorsPerSortida = c.ridersPerStart; });
        open();
        setLeftOverFirst(*trial_, false);
        begin();
        changeStartsFrom(*trial_, idOf(c.from), {{}, at("00:02:00")});
        EXPECT_EQ(list(), c.list);
        EXPECT_EQ(DadesCRI::read(*trial_).intervalSortida, at(c.interval));
    }
}

TEST_F(TheStartList, ADelayTakesAWholeGroupAndThoseBehindIt)
{
    const struct {
        int from;
        const char* list;
    } cases[] = {
        {5, "5@12 4@12 3@13 2@13 1@14"},
        {4, "5@12 4@12 3@13 2@13 1@14"}, // the second one of his group
        {2, "5@0 4@0 3@12 2@12 1@13"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.from);
        makeRace(5, Type::contrarrellotgeGrups, [](common::RegistreCursa& record) { record.corredorsPerSortida = 2; });
        open();
        setLeftOverFirst(*trial_, false);
        begin();
        const QString told = outcomeOf(*trial_, idOf(c.from), {at("00:12:00"), {}});
        EXPECT_EQ(told.contains(text::groupLeavesWithHim.with("5")), c.from == 4);
        changeStartsFrom(*trial_, idOf(c.from), {at("00:12:00"), {}});
        EXPECT_EQ(list(), c.list);
    }
    finish(3, "00:12:30");
    EXPECT_EQ(timesChangedBehind(*trial_, idOf(2), {at("00:12:20"), {}}), 1) << "his partner did not wait for him";
    EXPECT_EQ(changeStartsFrom(*trial_, idOf(2), {at("00:14:00"), {}}), text::startsWouldTakeTimes.with("3, 2"));
    EXPECT_EQ(list(), "5@0 4@0 3@12 2@12 1@26") << "they stay together";
}

TEST_F(TheStartList, ADelayTearsNoGroupOnceSomebodyHasLeftTheList)
{
    makeRace(7, Type::contrarrellotgeGrups, [](common::RegistreCursa& record) { record.corredorsPerSortida = 3; });
    open();
    begin();
    setLeftOverFirst(*trial_, false);
    recalculaTempsSortida(*trial_);
    ASSERT_EQ(list(), "7@0 6@0 5@0 4@1 3@1 2@1 1@2");
    remove(3);
    changeStartsFrom(*trial_, idOf(7), {at("00:12:00"), {}});
    EXPECT_EQ(list(), "7@12 6@12 5@12 4@13 2@13 1@14");
    changeStartsFrom(*trial_, idOf(4), {at("00:05:00"), {}});
    EXPECT_EQ(list(), "7@12 6@12 5@12 4@17 2@17 1@18");
}

TEST_F(TheStartList, GoesOverToAnotherClockWithTheStartsThatWereSeen)
{
    const struct {
        const char* former; ///< what the race clock read at the first start
        const char* first;
        const char* seen;
        const char* starts;
    } cases[] = {
        {"00:00:00", "10:00:00", "09:59:59:600", "10:02:00:000 10:01:00:000 09:59:59:600"}, // a moment early
        {"00:00:00", "10:00:00", "00:00:00:400", "10:02:00:000 10:01:00:000 10:00:00:400"},
        {"10:00:00", "00:00:00", "10:00:00:400", "00:02:00:000 00:01:00:000 00:00:00:400"},
        {"10:00:00", "10:30:00", "10:30:00:400", "10:32:00:000 10:31:00:000 10:30:00:400"},
        {"00:00:00", "00:01:00", "00:01:00:400", "00:03:00:000 00:02:00:000 00:01:00:400"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(QString("%1 to %2, %3").arg(c.former, c.first, c.seen).toStdString());
        const auto from = [](const char* first) {
            return DadesCRI{at("10:00:00"), at("00:01:00"), {}, 0, at(first) != RaceTime(), at(first)};
        };
        makeRace(3);
        open();
        desaDadesCRI(*trial_, from(c.former));
        ordreInversDelDorsal(*trial_);
        sql(QString("UPDATE master SET sortit1='S',tempsSortida='%1' WHERE dorsal=3").arg(c.seen));
        EXPECT_EQ(traslladaSortides(*trial_, from(c.first)), QString());
        EXPECT_EQ(stored("tempsSortida"), c.starts);
    }
}

TEST_F(TheStartList, GoesToAnotherClockAndBackWithWhoeverArrivedAheadOfAWrongFirstStart)
{
    const auto from = [](const char* first) {
        return DadesCRI{at("10:00:00"), at("00:01:00"), {}, 0, at(first) != RaceTime(), at(first)};
    };
    makeRace(4);
    open();
    desaDadesCRI(*trial_, from("10:30:00"));
    ordreInversDelDorsal(*trial_);
    finish(4, "10:20:20");
    sql("UPDATE master SET tempsInter1='10:10:00:000' WHERE dorsal=3");
    for (const char* first : {"00:00:00", "10:30:00", "10:00:00"})
        traslladaSortides(*trial_, from(first));
    EXPECT_EQ(stored("tempsSortida"), "10:03:00:000 10:02:00:000 10:01:00:000 10:00:00:000");
    EXPECT_EQ(storedOf(4, "temps"), "00:20:20");
    EXPECT_EQ(storedOf(3, "tempsInter1"), "10:10:00:000");
}

TEST_F(TheStartList, ByTheHourGoesOnWhileTheClockIsStoppedAmongItsRiders)
{
    const struct {
        const char* what;
        QDateTime start, stop, now;
        size_t underWay;
        bool isBibTimed = false; ///< to try it
    } cases[] = {
        {"under way", hourOf(10, 0), hourOf(10, 1), hourOf(10, 5), 3},
        {"tried before the start, which is late", hourOf(9, 50), hourOf(9, 52), hourOf(10, 5), 0},
        {"tried with a bib", hourOf(9, 50), hourOf(9, 52), hourOf(10, 5), 0, true},
        {"tried the evening before", hourOf(20, 0).addDays(-1), hourOf(20, 1).addDays(-1), hourOf(20, 5).addDays(-1),
            0},
        {"broken off, to be ridden on the next day", hourOf(10, 0), hourOf(10, 1), hourOf(11, 0).addDays(1), 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        makeRace(4);
        begin();
        desaDadesCRI(*trial_, {at("10:00:00"), at("00:02:00"), {}, 0, true, at("10:00:00")});
        recalculaTempsSortida(*trial_);
        hour_ = test::SetClock(c.start.time(), c.start.date());
        timekeeper_->pressStart(false);
        hour_.pass(c.stop - c.start);
        if (c.isBibTimed)
            finish(1, "09:51:00");
        timekeeper_->stopClock();
        if (c.isBibTimed)
            timekeeper_->giveDorsal(1, 0);
        timekeeper_->pressStart(true); // it waits for the chronometer
        timekeeper_->stopClock();
        if (c.now.date() > race_->record().day())
            race_->changeRecord([&](auto& record) { record.dataCursa = common::storedDate(c.now.date()); });
        open(); // the window was left for a late entry
        hour_.pass(c.now - c.stop);
        EXPECT_EQ(movedUnderWay(*trial_, at("10:00:00"), at("10:10:00")).size(), c.underWay);
        EXPECT_EQ(isUnderWay(*trial_), c.underWay > 0);

        desaDadesCRI(*trial_, {at("10:30:00"), at("00:02:00"), {}, 0, false, {}});
        recalculaTempsSortida(*trial_);
        EXPECT_FALSE(isUnderWay(*trial_)) << "it was a rehearsal, and they leave by a clock from 0";
        desaDadesCRI(*trial_, {at("10:00:00"), at("00:02:00"), {}, 0, true, at("10:00:00")});
        ordreInversDelDorsal(*trial_);
        EXPECT_FALSE(isUnderWay(*trial_)) << "a new order";
    }
}

TEST_F(TheStartList, WhoeverWouldLoseADelayIsShownBefore)
{
    makeRace(5);
    begin();
    changeStartsFrom(*trial_, idOf(2), {at("00:01:30"), at("00:01:00")});
    const QStringList shown = outcomeOf(*trial_, idOf(4), {at("00:01:00"), at("00:01:00")}).split(u'\n');
    ASSERT_EQ(shown.size(), 2);
    EXPECT_EQ(shown[1], text::startWillBe.with(2, trial_->shown(at("00:03:00")), trial_->shown(at("00:03:30"))));
}

TEST_F(TheStartList, NewIntervalsTakeNoDelayFromWhoeverStartsAheadOfThemOrHasLeft)
{
    makeRace(6);
    begin();
    changeStartsFrom(*trial_, idOf(3), {at("00:03:00"), at("00:01:00")});
    const auto keepAll = [&](int dorsal) { return areStartsBehindAtIntervals(*trial_, idOf(dorsal)); };
    EXPECT_FALSE(keepAll(5));
    EXPECT_FALSE(keepAll(4));
    EXPECT_TRUE(keepAll(3));
    changeStartsFrom(*trial_, idOf(3), {at("00:01:00"), at("00:00:45")});
    EXPECT_FALSE(keepAll(5)) << "the intervals change";
    EXPECT_TRUE(keepAll(3));
    changeStartsFrom(*trial_, idOf(1), {at("00:02:00"), {}});
    EXPECT_FALSE(keepAll(2)) << "nobody behind them";
    EXPECT_TRUE(keepAll(1));

    begin();
    line(" 0005 C0  00:01:00.3000 00");
    EXPECT_TRUE(keepAll(6));
}

TEST_F(TheStartList, LacksNobodyWhoHasLeftTheRaceOnAnEarlierDay)
{
    makeRace(3);
    begin();
    sql("UPDATE master SET orden=0,tempsSortida='',retirat='R' WHERE dorsal=1");
    EXPECT_FALSE(lacksStarts(*trial_));
    sql("UPDATE master SET retirat='A' WHERE dorsal=1");
    EXPECT_TRUE(lacksStarts(*trial_)) << "he was readmitted";
    sql("UPDATE master SET orden=3 WHERE dorsal=1");
    EXPECT_TRUE(lacksStarts(*trial_)) << "nobody knows when he starts";
    sql("UPDATE master SET tempsSortida='00:03:00:000' WHERE dorsal=1");
    EXPECT_FALSE(lacksStarts(*trial_));
}

TEST_F(TheStartList, NamesWhoeverStartsAgainUntilHeHasAStartOrAnotherArrival)
{
    const struct {
        const char* what;
        std::function<void()> prepare;
    } cases[] = {
        {"alone", [&] { makeRace(4); }},
        {"in groups",
            [&] { makeRace(4, Type::contrarrellotgeGrups, [](auto& record) { record.corredorsPerSortida = 2; }); }},
        {"teams",
            [&] {
                makeRace(4, Type::contrarrellotgeEquips);
                sql("UPDATE master SET club='Club '||dorsal");
            }},
        {"downhill", [&] { makeDownhill(4); }},
    };
    const auto ridesTwice = [this] {
        const Row rider = trial_->startList().at(2);
        const int dorsal = rider->dorsal;
        finish(dorsal, "00:20:00");
        const QString time = trial_->shown(trial_->starting(dorsal)->time(trial_->at()));
        EXPECT_EQ(whoLacksStart(*trial_), QString());

        EXPECT_EQ(moveInStartList(*trial_, rider->id, 0), text::timeStaysWithoutStart.with(dorsal, time));
        EXPECT_EQ(whoLacksStart(*trial_), text::startsAreToBeTyped.with(dorsal));
        EXPECT_EQ(finish(dorsal, "00:40:00").remark,
            text::arrivalWasReplaced.with(dorsal, trial_->shown(at("00:20:00"))) + u' '
                + text::timeWithoutStart.with(dorsal));
        EXPECT_EQ(whoLacksStart(*trial_), QString()) << "he has arrived, and was named";
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        c.prepare();
        begin();
        ridesTwice();
    }
    for (const int dorsal : {1, 3, 4})
        finish(dorsal, "00:30:00");
    enterSecondSeries(*trial_, {}, SecondRun::anew);
    timekeeper_->reopen();
    desaDadesCRI(*trial_, {at("12:00:00"), at("00:01:00"), {}, 0, false, {}});
    recalculaTempsSortida(*trial_);
    SCOPED_TRACE("second run");
    ridesTwice();
}

TEST_F(TheStartList, GivesARiderWhoIsInsertedLateTheTimeThatWasCapturedForHim)
{
    makeRace(3);
    begin();
    sql("UPDATE master SET orden=0 WHERE dorsal=1");
    finish(1, "00:20:00");
    finish(1, "00:25:00"); // on his way to the car
    EXPECT_EQ(moveInStartList(*trial_, idOf(1), 0), text::firstOfCapturedCounts.with(1, "00:20:00:00, 00:25:00:00"));
    EXPECT_EQ(whoLacksStart(*trial_), text::startsAreToBeTyped.with(1));
    recalculaTemps(*trial_);
    changeStartsFrom(*trial_, idOf(2), {at("00:01:30"), {}});
    EXPECT_EQ(storedOf(1, "tempsArribada,temps"), "00:20:00:000|") << "nobody knows yet when he started";
    race_->changeRecord([](common::RegistreCursa& record) { record.grup(1).km = 164; }); // too many for chips alone
    corregeixTemps(*trial_, *trial_->starting(1), at("00:05:00"), {});
    EXPECT_EQ(storedOf(1, "temps,retirat"), "00:15:00|");
    EXPECT_EQ(whoLacksStart(*trial_), QString());
}

TEST_F(TheStartList, WhoIsInsertedLateKeepsHisTimeWhenAnotherRidersWasCapturedForHimBefore)
{
    makeRace(3);
    begin();
    sql("UPDATE master SET orden=0 WHERE dorsal=1");
    finish(1, "00:20:00"); // it was rider 2
    finish(1, "00:25:00");
    moveInStartList(*trial_, idOf(1), 0);
    open();
    timekeeper_->giveDorsal(1, 2);
    EXPECT_EQ(stored("tempsArribada"), "00:25:00:000 00:20:00:000 ");
}

TEST_F(TheStartList, InGroupsWithoutASizeStartsInFours)
{
    makeRace(6, Type::contrarrellotgeGrups);
    begin();
    EXPECT_EQ(list(), "6@0 5@0 4@1 3@1 2@1 1@1");

    line(" 0003 C0  00:01:02.5000 00");
    EXPECT_EQ(stored("sortit1"), "S S S S  ");
    EXPECT_EQ(storedOf(1, "tempsSortida"), "00:01:02:500");

    setLeftOverFirst(*trial_, false);
    recalculaTempsSortida(*trial_, SeenStarts::replaced);
    EXPECT_EQ(list(), "6@0 5@0 4@0 3@0 2@1 1@1");
}

TEST_F(TheStartList, GivenNewStartTimesTakesNobodysTimeAway)
{
    makeRace(4);
    begin();
    for (const int dorsal : {4, 3, 2})
        finish(dorsal, "00:21:00");
    const QString times = " 00:19:00 00:20:00 00:21:00";
    const struct {
        const char* interval;
        bool byHour;
        const char* starts;
        QString times;
        const char* keeping;
    } cases[] = {
        {"00:01:00", true, "10:03:00:000 00:02:00:000 00:01:00:000 00:00:00:000", times, "4, 3, 2"},
        {"00:20:00", false, "01:00:00:000 00:02:00:000 00:20:00:000 00:00:00:000", " 00:19:00 00:01:00 00:21:00", "2"},
        {"00:01:00", false, "00:03:00:000 00:02:00:000 00:01:00:000 00:00:00:000", times, ""},
    };
    const auto giveStarts = [this](const char* interval, bool byHour) {
        desaDadesCRI(*trial_, {at("10:00:00"), at(interval), {}, 0, byHour, at("10:00:00")});
        return recalculaTempsSortida(*trial_);
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.starts);
        const QString remark = giveStarts(c.interval, c.byHour);
        EXPECT_EQ(remark, *c.keeping ? text::startsWouldTakeTimes.with(c.keeping) : QString());
        EXPECT_EQ(stored("tempsSortida"), c.starts);
        EXPECT_EQ(stored("temps"), c.times);
    }
    giveStarts("00:01:00", true);
    EXPECT_TRUE(finish(2, "10:25:00").remark.contains(text::timeReadsHour)) << "he has still started from 0";
    giveStarts("00:01:00", true);
    EXPECT_EQ(storedOf(2, "temps"), "00:23:00");
    finish(1, "10:23:00");
    EXPECT_EQ(giveStarts("00:01:00", false), text::startsWouldTakeTimes.with("2, 1")) << "they would ride for hours";
    EXPECT_EQ(storedOf(1, "temps"), "00:20:00");
}

TEST_F(TheStartList, ByCategoriesIsKeptForTheNextTime)
{
    makeRace(6);
    begin();
    CategoryOrder groups = {common::CategorySet({"SUB21", "SUB23"}), {}};
    for (int time = 0; time < 2; ++time)
        appendGroup(groups, common::CategorySet({"ELITE", "SUB23"}));
    ordenaPerCategories(*trial_, groups);
    EXPECT_EQ(list(), "6@0 5@1 3@2 2@3 4@4 1@5");
    EXPECT_EQ(categoryOrderOf(*race_), groups);
    EXPECT_FALSE(categoryOrderOf(installation().folders(), Cup::espanya).empty());
}

TEST_F(TheStartList, KeepsItsDataWhereTheirCopyForOthersCannotBeWritten)
{
    makeRace(1);
    begin();
    const DadesCRI before = DadesCRI::read(*trial_);
    const QString copy = platform::joined(installation().folders().impresio, "datosCRI.dat");
    platform::removeFile(copy);
    platform::makeFolder(copy);
    EXPECT_THROW(desaDadesCRI(*trial_, {at("12:00:00"), at("00:02:00"), {}, 0, false, {}}), platform::Failure);
    EXPECT_EQ(DadesCRI::read(*trial_), before);
}

TEST_F(TheStartList, OfTheSecondRunFollowsTheFirstAndItsTotalsTheRule)
{
    makeDownhill(3);
    begin();
    finish(3, "00:03:00:001");
    finish(2, "00:04:10:000");
    enterSecondSeries(*trial_, {}, SecondRun::anew);
    timekeeper_->reopen();
    desaDadesCRI(*trial_, {at("12:00:00"), at("00:02:00"), {}, 0, false, {}});
    recalculaTempsSortida(*trial_);
    EXPECT_EQ(list(), "1@0 2@2 3@4");

    finish(2, "00:05:20:007");
    EXPECT_EQ(stored("tempsTotal,clasificacio"), "|0 00:03:10|2 00:03:00|1");

    enterSecondSeries(*trial_, {.rule = racedata::TotalRule::secondRun}, SecondRun::asItIs);
    const QString bySecondRun = "|0|0 00:03:20|7|1 |0|0";
    EXPECT_EQ(stored("tempsTotal,centesimesTotals,clasificacio"), bySecondRun);

    trial_->chooseSerie(1);
    open();
    recalculaTemps(*trial_);
    corregeixTemps(*trial_, *trial_->starting(2), at("00:01:00"), at("00:04:00"));
    EXPECT_EQ(stored("tempsTotal,centesimesTotals,clasificacio"), bySecondRun) << "also from the first run";
    EXPECT_EQ(timekeeper_->arrivals().size(), 2u);

    sql("UPDATE master SET retirat='R' WHERE dorsal=2");
    enterSecondSeries(*trial_, {}, SecondRun::anew);
    EXPECT_EQ(list(), "1@0 3@2") << "by the stored intervals, and who has withdrawn does not start again";
}

TEST_F(TheStartList, NamesWhoComesBackWithACopyFromBeforeTheSecondRun)
{
    makeDownhill(3);
    begin();
    for (const int dorsal : {3, 2, 1})
        finish(dorsal, "00:10:00");
    enterSecondSeries(*trial_, {}, SecondRun::anew);
    recalculaTempsSortida(*trial_);
    sql("CREATE TABLE copia AS SELECT * FROM master");
    timekeeper_->reopen();
    finish(3, "00:20:00");
    finish(2, "00:20:00");
    remove(2);
    EXPECT_EQ(riders::recuperaCopiaSeguretat(riders::RiderTable(race_), "copia"), text::backWithoutSecondRun.with(2));

    racedata::arrivalFile(*race_, {.serie = 2}).rewrite({}); // as after times that were typed
    remove(2);
    EXPECT_EQ(riders::recuperaCopiaSeguretat(riders::RiderTable(race_), "copia"), text::backWithoutSecondRun.with(2));
}

TEST_F(TheStartList, OfTheSecondRunHasWhoeverWasTimedInTheFirstAfterItWasDrawnUp)
{
    makeDownhill(5);
    begin();
    finish(5, "00:03:00:000");
    finish(4, "00:04:10:000");
    sql("UPDATE master SET retirat='R' WHERE dorsal IN (2,3)");
    enterSecondSeries(*trial_, {}, SecondRun::anew);
    sql("UPDATE master SET orden=0,orden2=0 WHERE dorsal=1"); // as if he were registered now
    timekeeper_->reopen();
    ASSERT_EQ(list(), "4@- 5@-");

    timekeeper_->awaitDorsal(3);
    EXPECT_THROW(timekeeper_->takeTyped(at("00:09:00:000")), platform::Failure);
    timekeeper_->leftOut().add(LeftOut::Why::unknownBib, 3);
    EXPECT_EQ(timekeeper_->leftOut().lines(0),
        QStringList({text::bibNotInStartOrder.with(3), QString(text::howToStartInSecondRun)}));

    trial_->chooseSerie(1);
    open();
    timekeeper_->awaitDorsal(3);
    EXPECT_EQ(timekeeper_->takeTyped(at("00:05:00:000")).remark,
        text::hadWithdrawn.with(3) + u' ' + text::startsInSecondRunToo.with(3));
    moveInStartList(*trial_, idOf(1), 0);
    EXPECT_EQ(storedOf(1, "orden2"), "0") << "he has not ridden yet";
    EXPECT_EQ(corregeixTemps(*trial_, *trial_->starting(1), at("00:10:00"), at("00:12:00")),
        text::startsInSecondRunToo.with(1));
    EXPECT_EQ(corregeixTemps(*trial_, *trial_->starting(5), at("00:00:00"), at("00:04:00")), QString());
    EXPECT_EQ(corregeixTemps(*trial_, *trial_->starting(2), at("00:03:00"), at("00:06:00")),
        text::hadWithdrawn.with(2) + u' ' + text::startsInSecondRunToo.with(2));

    trial_->chooseSerie(2);
    EXPECT_EQ(list(), "4@- 5@- 3@- 1@- 2@-");
    open();
    EXPECT_EQ(list(), "4@- 5@- 3@- 1@- 2@-");
}

TEST_F(TheStartList, OfASecondRunThatIsMadeAnewHasNobodyUnderWay)
{
    makeDownhill(2);
    begin();
    finish(2, "00:03:00:000");
    enterSecondSeries(*trial_, {}, SecondRun::anew);
    desaDadesCRI(*trial_, {at("11:00:00"), at("00:02:00"), {}, 0, true, at("11:00:00")});
    recalculaTempsSortida(*trial_);
    hour_ = test::SetClock(QTime(11, 0), race_->record().day());
    open();
    timekeeper_->pressStart(false);
    timekeeper_->stopClock();
    hour_.pass(std::chrono::minutes(5));
    ASSERT_TRUE(isUnderWay(*trial_));
    enterSecondSeries(*trial_, {}, SecondRun::anew);
    EXPECT_FALSE(isUnderWay(*trial_));
}

TEST_F(TheStartList, MadeAnewBehindARehearsalOfBothRunsLeavesNothingOfThem)
{
    makeDownhill(2);
    begin();
    finish(2, "00:03:00:000");
    enterSecondSeries(*trial_, {}, SecondRun::anew);
    timekeeper_->reopen();
    finish(2, "00:01:00:000");
    trial_->chooseSerie(1);
    open();

    ordreInversDelDorsal(*trial_);
    EXPECT_EQ(storedOf(2, "orden,orden2,tempsArribada2,temps2,tempsTotal"), "1|0|||");
    EXPECT_FALSE(platform::exists(race_->file("entradaCRI2.dat")));
    finish(2, "00:04:00:000");
    EXPECT_EQ(storedOf(2, "tempsTotal,clasificacio"), "00:04:00|1");
}

}

}
