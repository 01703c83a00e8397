#include "road/finish_fixture.h"
#include "road/texts.h"

#include <gtest/gtest.h>

#include <set>

namespace road {

class Slips : public FinishFixture { };

TEST_F(Slips, WhoeverIsKeyedInPlaceOfSomebodysRestIsEnteredOrNamedUntilHeIs)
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

TEST_F(Slips, BehindWhateverWasRefusedAsABibNobodyArrivesWhoHasNotCrossed)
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

TEST_F(Slips, TheLapsBehindARefusedBibAreNobodysBib)
{
    openCircuit(9, 5);
    keys("99 2 010000 3 1 01:00:10 98 2");
    EXPECT_EQ(list(), "3");
    EXPECT_TRUE(entry_->refusals().reasons().last().startsWith(text::finishNotEntered.with(2).chopped(1)));
    keys("2 010020 97 7 010030");
    EXPECT_EQ(list(), "3F 2 7") << "typed once more it is a bib, and nobody is seven laps behind";

    press(3, EntryMode::time);
    keys("01:00:11 99");
    entry_->enter(FinishBox::dorsal, "2");
    EXPECT_EQ(entry_->refusals().reasons().last(), "El dorsal 99 no està entrat (2)");
}

TEST_F(Slips, TheHundredthsBehindARefusedBibAreNobodysBib)
{
    openCircuit(9, 1, Type::gynkama);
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

TEST_F(Slips, AMisreadBibThatTheOfficialHasTakenBackIsNoPartOfTheNextOne)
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

TEST_F(Slips, WhoseHundredthsMayHavePassedForABibIsNamedUntilHisTimeIsPutRight)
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
        open(60, Type::contrarrellotgeIndividual);
        keys(c.typed);
        EXPECT_EQ(entry_->refusals().dorsals(), c.named) << entry_->refusals().reasons().join('\n').toStdString();
        doOnce(7, EntryMode::time);
        keys("00:24:20 50");
        EXPECT_FALSE(entry_->refusals().has(7));
    }
}

TEST_F(Slips, ATimeWithAFigureStruckTwiceIsNobodyElsesAndItsLastFigureIsNobodysBib)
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

TEST_F(Slips, ATimeWithAFigureTooManyBehindAFinishIsNamedAndTheNextRiderComesIn)
{
    open(9);
    keys("2 01:00:10 3");
    keys(entry_->boxes().temps);
    agrees_ = false;
    keys("0100102 5 010020");
    EXPECT_EQ(list(), "2 3 5");
    EXPECT_FALSE(entry_->refusals().reasons().isEmpty());
}

TEST_F(Slips, ATimeBehindOneThatWasAcceptedNamesWhoeverHasIt)
{
    open(9);
    keys("4 01:00:10 2 01:00:10 010015"); // Enter twice behind the bib
    EXPECT_EQ(entry_->refusals().reasons(), QStringList(text::timeBehindFinish.with("010015", 2, "01:00:10")));
    press(2, EntryMode::time);
    keys("01:00:15");
    EXPECT_EQ(entry_->refusals().reasons(), QStringList());

    keys("6 01:00:20");
    entry_->select(0);
    keys("010012");
    EXPECT_EQ(entry_->refusals().reasons(), QStringList(text::timeBehindFinish.with("010012", 4, "01:00:10")))
        << "his row was chosen";

    openCircuit(9);
    keys("4 1 01:00:10 010010");
    EXPECT_EQ(entry_->refusals().dorsals(), std::vector({0})) << "it is his, and 1 has nothing to do with it";
}

TEST_F(Slips, AStrayTimeStaysNamedWhateverIsKeyedBehindIt)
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

TEST_F(Slips, WhereTheFirstOfABunchHasNoTimeThoseWithHimAreToBeLookedAt)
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

TEST_F(Slips, WhoeverIsRefusedOnceMoreKeepsTheTimeThatWasKeyedForHim)
{
    open(3);
    keys("99 010000");
    const QStringList told = entry_->refusals().reasons();
    keys("99");
    EXPECT_EQ(entry_->refusals().reasons(), told);
    EXPECT_TRUE(told.last().contains("010000"));
}

TEST_F(Slips, AnEnterTooManyTakesNobodyBack)
{
    openCircuit(20, 12);
    keys("14 0 03:10:00 7 0 03:10:05 5 1 03:10:05 -");
    EXPECT_EQ(list(), "14 7 5");
    press(14, EntryMode::insert);
    keys("6 1 03:10:00 -");
    EXPECT_EQ(list(), "6 14 7 5");
    EXPECT_EQ(rider(5)->voltes + rider(6)->voltes, 2);
    EXPECT_EQ(entry_->refusals().reasons(), QStringList());
}

TEST_F(Slips, BehindEscATimeIsStillHisWhoAwaitsItAndABibIsTheRightOne)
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
        openCircuit(9);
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

    open(9, Type::gynkama);
    keys("2");
    entry_->cancel();
    keys("000131");
    entry_->cancel(); // where his hundredths are awaited
    keys("000130 20");
    EXPECT_EQ(rider(2)->temps, "00:01:30");
    EXPECT_EQ(rider(2)->centesimes, 200);
    EXPECT_EQ(entry_->refusals().reasons(), QStringList());
}

TEST_F(Slips, TheTimeOfWhoeverIsTypedUnderAQuestionReachesNobodyElse)
{
    open(9);
    keys("4 01:00:10 4"); // he may arrive once more
    entry_->enterUnseen("7");
    keys("010020");
    EXPECT_EQ(list(), "4 7");
    EXPECT_EQ(rider(4)->temps, "01:00:10");
    EXPECT_EQ(entry_->refusals().dorsals(), std::vector({4}));
}

}
