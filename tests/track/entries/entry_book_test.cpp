#include "track/entries/entry_book.h"

#include "platform/failure.h"
#include "racedata/ranking/sprint_file.h"
#include "racedata/texts.h"
#include "racedata/track/points_rules.h"
#include "riders/changes/bulk_changes.h"
#include "riders/changes/list_changes.h"
#include "riders/changes/recovery.h"
#include "riders/changes/rider_events.h"
#include "riders/list/list_remarks.h"
#include "riders/other_stages.h"
#include "riders/texts.h"
#include "track/meeting_fixture.h"
#include "track/results/result_book.h"
#include "track/tournament/tournament_files.h"

namespace track {

using Entries = test::OnTheTrack;
using test::identityOf;

TEST_F(Entries, NoTwoRidersGetOneBibAndNoRiderTwoRows)
{
    hold({"Scratch_1"});
    run("UPDATE master SET DNI='4000' WHERE dorsal=9");
    Meeting meeting(race_);
    EntryBook book(meeting);
    EXPECT_EQ(book.enter(identityOf(2), 2, false), std::nullopt);
    EXPECT_EQ(book.enter(identityOf(1), 1, true), 1);
    EXPECT_EQ(book.enter("4000", 1, false), 3) << "a part of another identity number is another rider";
    book.enter(identityOf(4), 9999, false);
    for (const auto& [DNI, dorsal] : {std::pair(identityOf(2), 7), {QString(), 7}, {identityOf(5), 9999}})
        EXPECT_THROW(book.enter(DNI, dorsal, false), platform::Failure) << dorsal;
    EXPECT_EQ(stored("dorsal,retirat", "Scratch_1"), "2 A, 1 A, 3 A, 9999 A");

    // An import can give two riders one number. Who is entered under his own bib is told by it.
    run("UPDATE master SET DNI='40000002' WHERE dorsal=1");
    run("UPDATE master SET DNI='40000005' WHERE dorsal=6");
    book.read();
    EXPECT_EQ(book.entered().front().cognom1, stored("cognom1", "master WHERE dorsal=2"));
    EXPECT_EQ(book.others().front().dorsal, 1);
    for (const int dorsal : {1, 5, 6})
        EXPECT_THROW(book.enter(stored("DNI", "master WHERE dorsal=" + QString::number(dorsal)), dorsal, false),
            platform::Failure);
}

TEST_F(Entries, WhoIsRegisteredTwiceIsOneRiderHoweverHisSurnamesAreSplit)
{
    hold({"Scratch_1"});
    run("UPDATE master SET DNI='40000001',nom='Oriol',cognom1=iif(dorsal=1,'VIDAL','Vidal Roca'),"
        "cognom2=iif(dorsal=1,'ROCA','') WHERE dorsal IN (1,2)");
    Meeting meeting(race_);
    EntryBook book(meeting);
    book.read();
    const size_t registered = book.others().size();
    book.enter(identityOf(1), 1, false);
    EXPECT_EQ(book.others().size(), registered - 2);
}

TEST_F(Entries, ABibForSomebodyWhomAnotherComputerHasTakenOutIsRefused)
{
    hold({"Scratch_1"});
    enter("Scratch_1", {1});
    Meeting meeting(race_);
    EntryBook book(meeting);
    run("DELETE FROM Scratch_1");
    EXPECT_THROW(book.changeBib(identityOf(1), 5), platform::Failure);
}

TEST_F(Entries, PairsAreFormedByBibAndStayAsFormed)
{
    hold({"Madison_1"});
    enter("Madison_1", {1, 2, 3, 4, 5, 6});
    run("UPDATE Madison_1 SET dorsal=iif(id<4,10,iif(id<6,20,30))");
    run("UPDATE Madison_1 SET retirat='' WHERE id=4");
    Meeting meeting(race_);
    EntryBook book(meeting);
    EXPECT_EQ(book.close().at(0).bibs, (std::vector{10, 30}));
    EXPECT_EQ(stored("retirat,noms", "Madison_1"), "A, A, A, Serra-Muñoz, R, A");

    EXPECT_EQ(book.enter(identityOf(7), 7, false), 30);
    book.changeBib(identityOf(7), 30);
    book.remove(identityOf(1));
    run("UPDATE Madison_1 SET retirat='R' WHERE id=4");
    EXPECT_TRUE(book.close().empty());
    EXPECT_EQ(stored("retirat,noms", "Madison_1"), "R, A Roca-Güell, R Serra-Muñoz, R, R, A Puig-Costa");
}

TEST_F(Entries, TheResultOfAPairStaysWithItsBibWhoeverOfThemLeaves)
{
    const auto exchange = [](EntryBook& book, const std::vector<int>& riders) {
        const auto bibOf
            = [&](int rider) { return std::ranges::find(book.entered(), identityOf(rider), &Entrant::DNI)->dorsal; };
        const int first = bibOf(riders[0]), second = bibOf(riders[1]);
        book.changeBib(identityOf(riders[0]), second);
        book.changeBib(identityOf(riders[1]), first);
    };
    const auto replace = [](EntryBook& book, const std::vector<int>& riders) {
        book.remove(identityOf(riders[0]));
        book.enter(identityOf(5), 1, false);
    };
    const std::pair<std::function<void(EntryBook&, const std::vector<int>&)>, std::vector<int>> cases[]
        = {{exchange, {1, 3}}, {exchange, {2, 4}}, {exchange, {2, 3}}, {replace, {1}}, {replace, {2}}};
    hold({"Madison_1"});
    Meeting meeting(race_);
    EntryBook book(meeting);
    for (const auto& [change, riders] : cases) {
        run("DELETE FROM Madison_1");
        enter("Madison_1", {1, 2, 3, 4});
        run("UPDATE Madison_1 SET dorsal=(id+1)/2");
        book.close();
        run("UPDATE Madison_1 SET retirat='',arribada=dorsal,puntos=10-dorsal,voltesP=dorsal-1 WHERE noms<>''");
        change(book, riders);
        EXPECT_TRUE(book.close().empty());
        EXPECT_EQ(stored("dorsal,puntos,voltesP", "Madison_1 WHERE retirat='' ORDER BY dorsal"), "1 9 0, 2 8 1");
        EXPECT_EQ(stored("count(*)", "Madison_1 WHERE retirat='R'"), "2");
    }
}

TEST_F(Entries, WhatARiderHasWonFollowsHisBib)
{
    const auto match = [] {
        Match won{{Seed{1, {}}, Seed{2, {}}}};
        won.tick(0, 1);
        won.setTime(1, common::RaceTime::parse(u"00:03:20:000"));
        return won;
    };
    const struct {
        QString event;
        Round round;
    } tournaments[] = {
        {"Velocidad_1", {{{1, RoundCode::Kind::matches}, {}, 1}, {match()}}},
        {"Persecucion_Individual_1", {{{2, RoundCode::Kind::finals}, {}, 1}, {match()}}},
        {"Keirin_1", {{{1, RoundCode::Kind::keirin}, {}, 0, {1, 2}}, {}, {{{1, {}}, 2}, {{2, {}}, 1}}}},
        {"Keirin_2", {keirinPlan(1, KeirinPhase::final, {1, 2}), {}, {{{1, {}}, 2}, {{2, {}}, 1}}}},
    };
    QStringList events = {"Puntuacion_1"};
    for (const auto& each : tournaments)
        events.append(each.event);
    hold(events);
    Meeting meeting(race_);
    EntryBook book(meeting);
    const auto rename = [&](const QString& event) {
        enter(event, {1, 2});
        meeting.choose(int(meeting.keys().indexOf(event)));
        book.read();
        book.changeBib(identityOf(2), 20);
    };

    for (const auto& [event, round] : tournaments) {
        SCOPED_TRACE(event.toStdString());
        const TournamentFiles files(race_->folder(), event);
        files.gravaRonda(round, {1, round.plan.code});
        rename(event);
        const Round stored = files.llegeixRonda(round).value();
        EXPECT_EQ(stored.bibs(), (std::vector{1, 20}));
        EXPECT_EQ(stored.lines.empty() ? 20 : stored.lines[0].finisher, 20);
        EXPECT_THROW(book.changeBib(identityOf(2), 0), platform::Failure)
            << "the next with bib 20 would get his places";
        EXPECT_THROW(book.remove(identityOf(2)), platform::Failure) << "and so would a new rider";
        EXPECT_EQ(this->stored("dorsal", event), "1, 20");

        Round drawn = round;
        for (Match& drawnMatch : drawn.matches)
            drawnMatch = {{Seed{1, {}}, Seed{20, {}}}};
        for (HeatLine& line : drawn.lines)
            line = {{line.rider.dorsal == 2 ? 20 : 1, {}}, 0};
        files.gravaRonda(drawn, {1, round.plan.code});
        book.remove(identityOf(2));
        EXPECT_EQ(files.llegeixRonda(round).value().bibs(), (std::vector{1, 0}));
    }

    const QString sprints = race_->file(racedata::sprintFileOf("Puntuacion_1"));
    racedata::gravaEsprints(sprints, {{racedata::Sprint{2, 1}}, 1});
    rename("Puntuacion_1");
    EXPECT_EQ(racedata::llegeixEsprints(sprints).esprints[0], (racedata::Sprint{20, 1}));
    EXPECT_TRUE(book.remove(identityOf(2)).contains("20"));
    EXPECT_EQ(racedata::llegeixEsprints(sprints).esprints[0], (racedata::Sprint{0, 1}));
}

TEST_F(Entries, RegisteredBibsThatChangeReachTheEvents)
{
    enum Outcome { quiet, told, refused }; // of bibs, not of the places that follow them
    const QString followed = QString(text::enteredFollowedBibs).section(u'%', 0, 0);
    const struct {
        const char* commands; ///< for the registration list
        const char* bibs; ///< of riders 1 to 5 in the event, where the fifth was given 9
        racedata::Sprint sprint; ///< won by rider 3, then 1 and 5
        Outcome outcome = quiet;
    } cases[] = {
        {"UPDATE master SET dorsal=4-dorsal WHERE id<4", "3, 2, 1, 4, 9", {1, 3, 9}},
        {"UPDATE master SET dorsal=99 WHERE id=1|UPDATE master SET dorsal=1 WHERE id=3|"
         "UPDATE master SET dorsal=3 WHERE id=1",
            "3, 2, 1, 4, 9", {1, 3, 9}},
        {"UPDATE master SET dorsal=dorsal+1|UPDATE master SET dorsal=dorsal-1", "1, 2, 3, 4, 9", {3, 1, 9}},
        {"UPDATE master SET dorsal=dorsal+5", "6, 7, 8, 10, 9", {8, 6, 9}, told}, // the fifth has 9 already
        {"UPDATE master SET dorsal=7,DNI='777' WHERE id=1", "7, 2, 3, 4, 9", {3, 7, 9}},
        // Who finds his new bib taken rides with another one until it is free, or he has a free one.
        {"UPDATE master SET dorsal=2 WHERE id=1", "5, 2, 3, 4, 9", {3, 5, 9}, told},
        {"UPDATE master SET dorsal=2 WHERE id=1|UPDATE master SET dorsal=1 WHERE id=1", "1, 2, 3, 4, 9", {3, 1, 9},
            told},
        {"UPDATE master SET dorsal=2 WHERE id=1|UPDATE master SET dorsal=8 WHERE id=3|UPDATE master SET dorsal=1 WHERE "
         "id=2",
            "2, 1, 8, 4, 9", {8, 2, 9}, told},
        {"UPDATE master SET dorsal=2,DNI='777' WHERE id=1|UPDATE master SET DNI='778' WHERE id=1|"
         "UPDATE master SET dorsal=1 WHERE id=1",
            "1, 2, 3, 4, 9", {3, 1, 9}, told},
        {"DELETE FROM master WHERE id=2;UPDATE master SET dorsal=id-1 WHERE id>2", "1, 0, 2, 3, 9", {2, 1, 9}},
        {"DELETE FROM master WHERE id=2;UPDATE master SET dorsal=id-1 WHERE id>2"
         "|DELETE FROM master;INSERT INTO master SELECT * FROM first",
            "1, 2, 3, 4, 9", {3, 1, 9}},
        {"UPDATE master SET dorsal=0", "1, 2, 3, 4, 9", {3, 1, 9}, refused}, // the sprint would be nobody's
    };
    hold({"Puntuacion_1", "Madison_1"}, 5);
    run("CREATE TABLE first AS SELECT * FROM master");
    enter("Madison_1", {1, 2, 3, 4});
    const QString sprints = race_->file(racedata::sprintFileOf("Puntuacion_1"));
    for (const auto& c : cases) {
        SCOPED_TRACE(c.commands);
        for (const char* clean :
            {"DELETE FROM master", "INSERT INTO master SELECT * FROM first", "DELETE FROM Puntuacion_1"})
            run(clean);
        enter("Puntuacion_1", {1, 2, 3, 4, 5});
        run("UPDATE Puntuacion_1 SET dorsal=9 WHERE dorsal=5");
        racedata::gravaEsprints(sprints, {{racedata::Sprint{3, 1, 9}}, 1});

        Outcome outcome = quiet;
        for (const QString& command : QString(c.commands).split(u'|'))
            try {
                const QString remark = riders::storeWithIdentities(riders::RiderTable(race_), [&](auto& transaction) {
                    for (const QString& statement : command.split(u';'))
                        transaction.run(statement);
                });
                for (const QString& line : remark.split(u'\n', Qt::SkipEmptyParts))
                    if (!line.startsWith(followed))
                        outcome = told;
            } catch (const platform::Failure&) {
                outcome = refused;
            }
        EXPECT_EQ(outcome, c.outcome);
        EXPECT_EQ(stored("dorsal", "Puntuacion_1 ORDER BY id"), c.bibs);
        EXPECT_EQ(racedata::llegeixEsprints(sprints).esprints[0], c.sprint);
        EXPECT_EQ(stored("dorsal", "Madison_1 ORDER BY id"), "1, 2, 3, 4");
    }
}

TEST_F(Entries, WhoIsEnteredWhileAnotherHasHisBibGetsItOnceItIsFreeInTheSprintToo)
{
    hold({"Velocidad_1", "Mts_200_1"}, 4);
    const auto registers = [&](int id, int bib) {
        riders::storeWithIdentities(riders::RiderTable(race_), [&](platform::Transaction& transaction) {
            transaction.run("UPDATE master SET dorsal=? WHERE id=?", {bib, id});
        });
    };
    enter("Mts_200_1", {1, 2});
    registers(1, 2);
    enter("Mts_200_1", {3});
    EXPECT_EQ(stored("dorsal", "Mts_200_1 ORDER BY DNI"), "3, 2, 4");
    Meeting meeting(race_);
    ResultBook book(meeting);
    book.chooseEvent(0);
    book.copiaResultats("Mts_200_1");
    registers(1, 1);
    for (const QString event : {"Mts_200_1", "Velocidad_1"})
        EXPECT_EQ(stored("dorsal", event + " ORDER BY DNI"), "1, 2, 3") << event.toStdString();
}

TEST_F(Entries, WhoIsForgottenIsLevelWithMostWhereLapsComeFirstAndKeepsHisPointsWhereTheyAreWorthSome)
{
    using Laps = racedata::PointsRules::Laps;
    const struct {
        Laps rule;
        const char* laps; ///< of all but the first two
        const char* newcomer; ///< behind, lost and gained
    } cases[] = {
        {Laps::comeFirst, "voltes=1,voltesP=1", "1 1 0"},
        {Laps::comeFirst, "voltes=-1,voltesG=1", "-1 0 1"},
        {Laps::areWorthPoints, "voltes=1,voltesP=1,puntos=-20", "0 0 0"},
        {Laps::areWorthPoints, "voltes=-1,voltesG=1,puntos=20", "0 0 0"},
    };
    hold({"Puntuacion_1", "Madison_1"});
    Meeting meeting(race_);
    EntryBook book(meeting);
    for (size_t i = 0; i < meeting.events().size(); ++i) {
        meeting.choose(int(i));
        const QString event = meeting.event().clau;
        for (const auto& [rule, laps, newcomer] : cases) {
            SCOPED_TRACE(event.toStdString() + ": " + laps);
            run("DELETE FROM " + event);
            enter(event, {1, 2, 3, 4, 5, 6});
            run("UPDATE " + event + " SET dorsal=id+20," + laps + " WHERE id>2");
            race_->store({},
                [&, rule = rule](auto& transaction) { racedata::PointsRules{rule}.write(transaction, *race_, event); });
            book.enter(identityOf(7), 7, false);
            EXPECT_EQ(stored("voltes,voltesP,voltesG", event + " WHERE DNI=" + identityOf(7)), newcomer);
        }
    }
}

TEST_F(Entries, WhoeverDeletesARiderOrBringsHimBackIsToldWhatBecomesOfHisResults)
{
    hold({"Scratch_1", "Scratch_2"});
    finish("Scratch_2", {8});
    run("UPDATE master SET retirat=''"); // a general has counted them all
    const riders::RiderTable list(race_);
    run("CREATE TABLE copia AS SELECT * FROM master");
    run("UPDATE copia SET retirat='A'");
    EXPECT_TRUE(riders::changesWith(list, "copia").losingArrival.empty()) << "they have arrived in the events";
    const auto both = racedata::readRows<racedata::Rider>(
        race_->database(), "master", racedata::allColumns<racedata::Rider>(), " WHERE dorsal>7");
    const QStringList lost = riders::lossOf(list, {}, both).question.split(u'\n', Qt::SkipEmptyParts);
    ASSERT_EQ(lost.size(), 2);
    EXPECT_EQ(lost[0], text::deletionTakesResults);
    EXPECT_TRUE(lost[1].startsWith("8 "));
    EXPECT_TRUE(riders::bulk::deleteNotPreRegistered.lossIn(list, {}).question.endsWith(u'\n' + lost[1]));
    riders::esborraCorredors(list, both);
    EXPECT_TRUE(
        riders::recuperaCopiaSeguretat(list, "copia").contains(text::missingInEvents.with("8, 9", text::trackEntries)));
}

TEST_F(Entries, FromTheRiderListAnUnreadEventIsLeftAlone)
{
    hold({"Scratch_1", "Scratch_2", "Scratch_3"});
    enter("Scratch_1", {1});
    enter("Scratch_2", {2});
    finish("Scratch_3", {1});
    run("UPDATE Scratch_2 SET dorsal=1");
    run("ALTER TABLE Scratch_3 RENAME TO away");
    auto events = riders::carregaProvesCorredor(*race_, identityOf(1));
    run("ALTER TABLE away RENAME TO Scratch_3");

    racedata::gravaEsprints(race_->file(racedata::sprintFileOf("Scratch_1")), {{racedata::Sprint{1}}, 1});
    enter("Scratch_1", {3});
    std::swap(events[0].isEntered, events[1].isEntered);
    const QStringList remarks = riders::gravaProvesCorredor(*race_, identityOf(1), 1, events);
    ASSERT_EQ(remarks.size(), 2);
    EXPECT_TRUE(remarks[0].contains(": 1")) << "his place at a sprint";
    EXPECT_EQ(stored("dorsal", "Scratch_1"), "3");
    EXPECT_EQ(stored("dorsal", "Scratch_2"), "1, 2");
    EXPECT_EQ(stored("dorsal", "Scratch_3"), "1");
}

}
