#include "track/meeting/general_classification.h"

#include "common/series/series_record.h"
#include "platform/failure.h"
#include "results/event_results.h"
#include "results/texts.h"
#include "track/meeting_fixture.h"
#include "track/results/result_book.h"

namespace track {

class GeneralClassification : public test::OnTheTrack {
protected:
    const Group& everybody = groups()[0];
    const Group& endurance = groups()[1];

    /// "bib:place:points" of those who have any.
    QString ranked(const Tally& tally, const Scorers& scorers = {}, const common::CategorySet& categories = {})
    {
        QStringList rows;
        for (const Standing& rider : classificaReunio(*race_, tally, scorers, categories))
            if (rider.*tally.points != 0)
                rows << QString("%1:%2:%3").arg(rider.dorsal).arg(rider.clasificacio).arg(rider.*tally.points);
        return rows.join(' ');
    }
    bool areOld(const results::EventResults& results)
    {
        return results.areOld(*race_, 0, [&](auto& riders) { countAsRace(Meeting(race_), riders); });
    }
    void classifyAtTheDesk(results::EventResults& results)
    {
        classifyAsRace(Meeting(race_));
        results.classify([](int) { return true; });
        results.finish(*race_);
    }
};

TEST_F(GeneralClassification, WhoScoresDecidesThePointsButNotThePlaces)
{
    hold({"Scratch_1"});
    finish("Scratch_1", {1, 2, 4, 5});
    run("UPDATE master SET copa='*' WHERE dorsal>1");
    run("UPDATE Scratch_1 SET puntsTotalsAd=-2 WHERE dorsal=5");
    const std::pair<Scorers, const char*> cases[] = {
        {{false, false}, "1 10, 2 6, 3 3, 4 -1"},
        {{true, false}, "1 0, 2 10, 3 6, 4 1"},
        {{false, true}, "1 10, 2 10, 3 6, 4 4"},
        {{true, true}, "1 0, 2 10, 3 10, 4 4"},
    };
    for (const auto& [scorers, points] : cases) {
        classificaGrup(Meeting(race_), everybody, scorers);
        EXPECT_EQ(stored("clasificacio,puntsTotals", "Scratch_1"), points);
    }
}

TEST_F(GeneralClassification, CountsBack)
{
    hold({"Scratch_1", "Scratch_2", "Kilometre_1"});
    finish("Scratch_1", {1, 2, 3, 4});
    finish("Scratch_2", {5, 3, 6, 2});
    finish("Kilometre_1", {7, 8, 2, 3});
    enter("Kilometre_1", {9});
    run("UPDATE Kilometre_1 SET clasificacio=1 WHERE dorsal=9"); // left from a result that was taken away

    classificaGrup(Meeting(race_), everybody, {});
    EXPECT_EQ(ranked(everybody), "1:1:10 5:1:10 7:1:10 2:4:10 3:4:10 8:6:6 6:7:3 4:8:1");
    EXPECT_EQ(stored("llocsTotals", "master WHERE dorsal=9"), QString(100, u'0'));
    EXPECT_EQ(ranked(everybody, {}, common::CategorySet({"SUB23"})), "5:1:10 2:2:10 8:3:6");
}

TEST_F(GeneralClassification, TheTotalAddsTheGroupsAsTheResultsAreNow)
{
    hold({"Velocidad_1", "Kilometre_1"}); // the sprint scores for everybody and for the sprinters
    finish("Velocidad_1", {5, 2});
    finish("Kilometre_1", {1, 2});
    classificaGrup(Meeting(race_), everybody, {});
    run("UPDATE Velocidad_1 SET arribada=10-arribada");
    const GeneralTotal total = sumaPuntsPista(Meeting(race_), {});
    EXPECT_TRUE(total.cleared.empty());
    EXPECT_EQ(total.repeated, QStringList{"Velocidad_1"});
    EXPECT_EQ(ranked(generalTotal()), "2:1:26 5:2:12 1:3:10");

    // What was cleared by hand stays so.
    esborraPuntsGrup(*race_, groups()[2]);
    for (int time = 1; time <= 2; ++time) {
        const GeneralTotal without = sumaPuntsPista(Meeting(race_), {});
        EXPECT_EQ(without.cleared, std::vector<const Group*>{&groups()[2]});
        EXPECT_EQ(without.repeated, QStringList()) << "the sprint counts for everybody only";
        EXPECT_EQ(ranked(generalTotal()), "2:1:16 1:2:10 5:3:6");
    }
    classificaGrup(Meeting(race_), groups()[2], {});
    EXPECT_TRUE(sumaPuntsPista(Meeting(race_), {}).cleared.empty());
}

TEST_F(GeneralClassification, WhereNobodyScoredYetTheTotalCountsWhoeverDoesNow)
{
    hold({"Scratch_1"});
    finish("Scratch_1", {1, 2});
    const Scorers onlyMarked{true, false};
    classificaGrup(Meeting(race_), everybody, onlyMarked);
    run("UPDATE master SET copa='*'");
    EXPECT_TRUE(sumaPuntsPista(Meeting(race_), onlyMarked).cleared.empty());
    EXPECT_EQ(ranked(everybody), "1:1:10 2:2:6");
}

TEST_F(GeneralClassification, TheWholeMeetingHasTheWinnerOfItsFirstGroupAndBehindItWhoRodeInOthersOnly)
{
    hold({"Scratch_1", "Velocidad_1", "Kilometre_1"});
    auto events = racedata::TrackEvents::read(race_->folder());
    for (auto& event : events.proves)
        if (event.clau == "Velocidad_1")
            event.puntua = {false, false, true, false};
    events.write(race_->folder());
    finish("Scratch_1", {1, 2, 3});
    finish("Velocidad_1", {2, 4, 6});
    enter("Kilometre_1", {5});

    // What is looked at in between changes nothing.
    for (const Group& seen : groups()) {
        classifyAsRace(Meeting(race_));
        EXPECT_EQ(stored("dorsal,clasificacio,puntos", "master WHERE retirat='' ORDER BY clasificacio"),
            "1 1 10, 2 2 6, 3 3 3, 4 4 6, 6 5 3");
        results::EventResults desk(*race_);
        classifyAtTheDesk(desk);
        classificaGrup(Meeting(race_), seen, {});
        sumaPuntsPista(Meeting(race_), {});
        EXPECT_FALSE(areOld(desk));
    }
    EXPECT_EQ(racedata::countedEvents(*race_), (QStringList{"TODOS: Scratch_1", "VELOCISTAS: Velocidad_1"}));
    run("UPDATE Velocidad_1 SET arribada=10-arribada");
    classifyAsRace(Meeting(race_));
    EXPECT_EQ(
        stored("dorsal,puntos", "master WHERE clasificacio>0 ORDER BY clasificacio"), "1 10, 2 6, 3 3, 6 10, 4 6");
    run("DELETE FROM Velocidad_1 WHERE dorsal>2");
    EXPECT_EQ(racedata::countedEvents(*race_), QStringList{"TODOS: Scratch_1"}) << "its only rider has ridden there";
}

TEST_F(GeneralClassification, WhereOnlyMarkedRidersScoreTheWholeMeetingRanksNobodyUntilOneIs)
{
    hold({"Scratch_1"});
    finish("Scratch_1", {1, 2, 3, 4, 5, 6});
    race_->changeRecord([](common::RegistreCursa& record) { record.repartimentPunts = "sacar"; });
    const auto classified = [&] {
        classifyAsRace(Meeting(race_));
        return stored("dorsal,puntos", "master WHERE clasificacio>0 ORDER BY clasificacio");
    };
    EXPECT_EQ(classified(), "") << "nobody is marked";
    results::ClassificationRun desk(*race_);
    race_->store(common::Change::places, [&](platform::Transaction& transaction) { desk.classify(transaction); });
    EXPECT_EQ(desk.remarks(), QStringList(text::nobodyIsMarked));
    run("UPDATE master SET copa='*' WHERE dorsal=2");
    EXPECT_EQ(classified(), "2 10, 1 0, 3 0, 4 0, 5 0, 6 0");
}

TEST_F(GeneralClassification, TheResultsAreOldOnceTwoRidersWithoutPointsHaveChangedPlaces)
{
    hold({"Scratch_1"});
    finish("Scratch_1", {1, 2, 3, 4, 5, 6});
    run("UPDATE master SET categoria=iif(dorsal=2,'MASTER',categoria),competicion=iif(dorsal=3,'P','C')");
    common::changeSeriesRecord(race_->folderAround(), [](common::RegistreChallenge& series) {
        series.tipus = "puntos";
        series.perGeneral = "si";
        series.totsCorredors = "N"; // the popular rider has his place in the race only
    });
    for (const auto competition : {common::Competition::oneDay, common::Competition::challenge}) {
        SCOPED_TRACE(int(competition));
        race_->changeRecord([&](common::RegistreCursa& record) { record.setCompetition(competition); });
        results::EventResults classified(*race_), stored(*race_);
        classifyAtTheDesk(classified);
        stored.read();
        for (const bool areSwapped : {false, true}) {
            if (areSwapped)
                run("UPDATE Scratch_1 SET arribada=11-arribada WHERE dorsal>4");
            EXPECT_EQ(areOld(classified), areSwapped);
            EXPECT_EQ(areOld(stored), areSwapped);
        }
    }
}

TEST_F(GeneralClassification, AnEventThatCannotBeReadLeavesTheOldStandings)
{
    hold({"Scratch_1", "Scratch_2"});
    finish("Scratch_1", {1, 2});
    finish("Scratch_2", {1, 2});
    classificaGrup(Meeting(race_), everybody, {});
    run("DROP TABLE Scratch_2");
    EXPECT_THROW(classificaGrup(Meeting(race_), everybody, {}), platform::Failure);
    EXPECT_EQ(ranked(everybody), "1:1:20 2:2:12");
}

TEST_F(GeneralClassification, BothRidersOfAPairScoreInTheGroupInWork)
{
    hold({"Madison_1"});
    auto events = racedata::TrackEvents::read(race_->folder());
    events.proves[0].puntua = {false, true, false, false};
    events.write(race_->folder());
    enter("Madison_1", {1, 2, 3, 4});
    run("UPDATE Madison_1 SET dorsal=20+dorsal%2");
    Meeting meeting(race_);
    ResultBook(meeting).chooseEvent(0);
    run("UPDATE Madison_1 SET retirat='',puntos=dorsal WHERE retirat='A'");

    classificaGrup(meeting, endurance, {});
    EXPECT_EQ(ranked(endurance), "1:1:10 3:1:10 2:3:6 4:3:6");

    for (const int marked : {1, 3}) { // one of them holds the result of the winners
        run(QString("UPDATE master SET copa=iif(dorsal IN (%1,4),'*','')").arg(marked));
        classificaGrup(meeting, endurance, {true, false});
        EXPECT_EQ(ranked(endurance, {true, false}), QString("%1:1:10 4:2:6").arg(marked));
        race_->changeRecord([](common::RegistreCursa& record) { record.repartimentPunts = "sacar"; });
        classifyAsRace(meeting);
        EXPECT_EQ(
            stored("dorsal,puntos", "master WHERE puntos>0 ORDER BY puntos DESC"), QString("%1 10, 4 6").arg(marked));
    }
}

TEST_F(GeneralClassification, APairOfTwoCategoriesScoresInOneOfThemWhoeverWasEnteredFirst)
{
    const QStringList events = {"Madison_1", "Madison_2"};
    hold(events);
    enter(events[0], {1, 2, 4, 7});
    enter(events[1], {2, 1, 4, 7});
    Meeting meeting(race_);
    for (int index = 0; index < 2; ++index) {
        run(QString("UPDATE %1 SET dorsal=20+(dorsal>2)").arg(events[index]));
        ResultBook(meeting).chooseEvent(index);
        run(QString("UPDATE %1 SET retirat='',arribada=dorsal WHERE retirat='A'").arg(events[index]));
        classificaGrup(meeting, everybody, {false, true});
        EXPECT_EQ(stored("DISTINCT dorsal,puntsTotals", events[index] + " ORDER BY dorsal"), "20 10, 21 6");
    }
}

}
