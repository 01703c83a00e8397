#include "platform/failure.h"
#include "results/texts.h"
#include "road/finish_fixture.h"
#include "road/texts.h"
#include "support/killed.h"

#include <gtest/gtest.h>

namespace road {

class KeyedCorrections : public FinishFixture { };

TEST_F(KeyedCorrections, TimesAreCorrectedInAChainUntilTheLastRider)
{
    open(9);
    keys("4 01:00:10 2 01:00:10 6 01:00:30");
    press(4, EntryMode::time);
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

    correctTime(2, "01:00:30");
    EXPECT_EQ(entry_->boxes().focus, FinishBox::list) << "from the menu it is one rider only";
    EXPECT_EQ(rider(2)->temps, "01:00:30");
}

TEST_F(KeyedCorrections, WhomAnotherTimeLimitPutsOutOrTakesInIsNamed)
{
    open(9);
    keys("4 01:00:00 2 01:05:00 6 01:06:00");
    EXPECT_EQ(list(), "4 2 6") << "he is only just inside";
    correctTime(4, "00:59:50");
    EXPECT_EQ(entry_->remark(), text::limitPutsOut.with("6"));
    doOnce(4, EntryMode::remove);
    EXPECT_EQ(entry_->remark(), text::limitTakesIn.with("6"));
    doOnce(2, EntryMode::insert);
    keys("8 00:59:00");
    EXPECT_EQ(entry_->remark(), text::limitPutsOut.with("2, 6"));
    entry_->press(EntryMode::withdrawn);
    keys("8");
    EXPECT_EQ(entry_->remark(), text::limitTakesIn.with("2, 6"));
    entry_->press(EntryMode::withdrawn);
    keys("1 01:06:10 3 01:06:20 5 01:06:30 7 01:06:40");
    entry_->setPercent(1);
    EXPECT_EQ(entry_->remark(), text::limitPutsManyOut.with(5, "1, 3, 5, 6, 7"));
}

TEST_F(KeyedCorrections, TimesAreTypedBehindTheBibsAndOneThatIsRefusedTellsFromWhereTheyMayBeWrong)
{
    open(9);
    entry_->setEntersTimes(false);
    keys("4 2 6 8");
    press(4, EntryMode::time);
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

TEST_F(KeyedCorrections, WhereThereWasATimeForEverybodyNoneOfThemIsToBeRepeated)
{
    open(9);
    keys("4 01:00:10 2 01:00:20 6 01:00:30 77");
    press(4, EntryMode::time);
    keys("01:00:1 01:00:11 01:00:21 01:00:3");
    EXPECT_EQ(entry_->refusals().reasons().size(), 3);
    keys("01:00:31");
    EXPECT_EQ(entry_->refusals().dorsals(), std::vector({77}));
}

TEST_F(KeyedCorrections, WhoseTimeCannotBeStoredStaysNamedUntilThereWasOneForEverybodyBehindHim)
{
    open(9);
    keys("4 01:00:10 2 01:00:20 6 01:00:30");
    press(4, EntryMode::time);
    {
        const test::FullDisk full(0);
        EXPECT_THROW(keys("01:00:11"), platform::Failure);
    }
    const QString named = text::timeNotStoredInChain.with(4).chopped(1);
    keys("01:00:21 01:00:31"); // of 2 and 6
    EXPECT_EQ(entry_->refusals().reasons().filter(named).size(), 1);
    keys("01:00:32");
    EXPECT_EQ(entry_->refusals().reasons(), QStringList());
}

TEST_F(KeyedCorrections, FromWhomOnTimesAreToBeRepeatedStaysNamedHoweverManyFollow)
{
    open(9);
    keys("4 01:00:10 2 01:00:20 6 01:00:30");
    press(4, EntryMode::time);
    entry_->enterUnseen("01:00:25");
    keys("010035 010045 010055");
    EXPECT_TRUE(entry_->refusals().reasons().contains(text::timeNotChanged.with(4)));
}

TEST_F(KeyedCorrections, WhoseTimeIsToBeRepeatedIsChosenByHisBibWhereBibsAreTypedAloneToo)
{
    for (const bool entersTimes : {true, false}) {
        open(9);
        keys("4 01:00:10 2 01:00:20 6 01:00:30");
        entry_->setEntersTimes(entersTimes);
        press(4, EntryMode::time);
        entry_->enterUnseen("01:00:25");
        keys("4 010012");
        EXPECT_EQ(list(), "4 2 6");
        EXPECT_EQ(rider(4)->temps, "01:00:12");
    }
}

TEST_F(KeyedCorrections, ANewTimeKeepsNoHundredthsOfTheOldOne)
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
        open(9, Type::gynkama);
        keys("4 000200 5");
        press(4, EntryMode::time);
        enterTime(*entry_);
        entry_->enter(FinishBox::centesimes, entry_->boxes().centesimes); // Enter alone
        EXPECT_EQ(rider(4)->centesimes, centesimes);
    }
}

TEST_F(KeyedCorrections, WhoKeepsHisTimeKeepsItsHundredthsWhereTheyAreNotAskedFor)
{
    open(9);
    keys("4 01:00:10");
    sql("UPDATE master SET centesimes=300 WHERE dorsal=4");
    entry_->refresh();
    press(4, EntryMode::time);
    keys("01:00:10");
    EXPECT_EQ(rider(4)->centesimes, 300);
    entry_->press(EntryMode::time);
    keys("01:00:11");
    EXPECT_EQ(rider(4)->centesimes, 0);
}

TEST_F(KeyedCorrections, WhetherANumberIsSecondsIsAskedUnlessABibWithoutAnyWasTypedInFrontOfIt)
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

    entry_->press(EntryMode::bonus);
    agrees_ = false;
    keys("4 6");
    EXPECT_EQ(asked_.mid(2), QStringList(text::secondsOrBib.with(4, 6))) << "4 is the bib, so 6 is none";
    EXPECT_EQ(entry_->remark(), text::secondsGiven.with(text::bonificacio, 4, 6));
    entry_->awaitDorsal();
    keys("2 4");
    EXPECT_EQ(rider(4)->bonifManual + '/' + rider(2)->bonifManual, "00:00:06/00:00:04");
    agrees_ = true;
    keys("4 15");
    EXPECT_EQ(rider(4)->bonifManual, "00:00:15");
    EXPECT_EQ(asked_.last(), text::secondsOrBib.with(15, 4)) << "he had some already";
    keys("4 0");
    EXPECT_EQ(rider(4)->bonifManual + '/' + entry_->problem(), "/") << "taken away";
    EXPECT_EQ(asked_.size(), 4);
    keys("4 - 9");
    EXPECT_EQ(rider(4)->bonifManual, "00:00:09") << "Enter was struck once too often";
}

TEST_F(KeyedCorrections, ABibKeyedDuringACorrectionReachesItsOwnRider)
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
    keys("9 010040");
    EXPECT_EQ(list(), "4 2 6") << "nobody comes in meanwhile";
    asked_.clear();
    entry_->press(EntryMode::penalty);
    keys("9 010040");
    EXPECT_EQ(list(), "4 2 6 9");
    EXPECT_TRUE(asked_.isEmpty());
}

TEST_F(KeyedCorrections, WhoeverComesInBehindACorrectionIsAFinisher)
{
    for (const char* lapsAndTime : {"0 030014", "- 030014", "030014"}) {
        SCOPED_TRACE(lapsAndTime);
        openCircuit(9, 10);
        keys("1 0 03:00:01 2 0 03:00:02 3 0 03:00:09 4 0 03:00:12");
        press(3, EntryMode::time);
        keys("03:00:08 7");
        keys(lapsAndTime);
        EXPECT_EQ(list(), "1 2 3 4 7");
        EXPECT_EQ(rider(3)->temps + u' ' + rider(4)->temps, "03:00:08 03:00:12");
        EXPECT_EQ(rider(7)->temps, "03:00:14");
    }
}

TEST_F(KeyedCorrections, BehindATimeThatWasTypedUnderTheQuestionOfASingleCorrectionWhoeverComesInHasHisOwn)
{
    open(9);
    keys("4 01:00:10 2 01:00:20");
    doOnce(4, EntryMode::time);
    entry_->enterUnseen("01:00:15");
    keys("7 010030");
    EXPECT_EQ(list(), "4 2 7");
    EXPECT_EQ(rider(4)->temps, "01:00:10");
}

TEST_F(KeyedCorrections, PenaltiesTypedFromAListReachTheirOwnRidersWhateverWasRefusedBetweenThem)
{
    const QString missing = text::noEstaEntrat;
    const struct {
        const char* typed;
        const char* seconds; ///< of 4, 5, 10 and 21
        QStringList refused;
    } cases[] = {
        {"21 10 4 20 5 10", "20/10//10", {}},
        {"35 21 10 4", "//04/", {"El dorsal 35 " + missing}},
        {"4 7 35 21 10 4 5 10", "07/10/04/", {"El dorsal 35 " + missing}},
        {"20 5 10 4 21 7", "//04/07", {"El dorsal 20 " + missing}},
        {"20 000005 21 000010 4 7", "07///10", {"El dorsal 20 " + missing + " (000005)"}},
        {"000005 21 000010 4 000020", "20//05/10", {}},
        {"21 00005 5 10 4 7", "07/10//", {text::secondsNotGiven.with(21)}},
        {"21 000010 21 00005 - 4 7", "07///10", {text::secondsNotGiven.with(21)}},
        {"21 - 10 4 5 7", "/07/04/", {}},
        {"21 5 000010 4 7", "07///05", {text::secondsGiven.with(text::penalitzacio, 21, 5), "«000010»"}},
        {"21 5 4 10 5", "10///05", {text::secondsNotGiven.with(5)}},
    };
    for (const auto& [typed, seconds, refused] : cases) {
        SCOPED_TRACE(typed);
        open(30, Type::gynkama);
        keys("4 000110 5 5 000120 5 21 000130 5 10 000140 5");
        agrees_ = false;
        press(10, EntryMode::penalty);
        keys(typed);
        entry_->press(EntryMode::penalty);
        QStringList given;
        for (const int dorsal : {4, 5, 10, 21})
            given << rider(dorsal)->penalTemps.right(2);
        EXPECT_EQ(given.join(u'/'), seconds);
        EXPECT_EQ(list().remove(u'F'), "4 5 21 10") << "seconds are nobody's time";
        for (const QString& each : refused)
            EXPECT_EQ(entry_->refusals().reasons().filter(each).size(), 1) << each.toStdString();
        if (refused.isEmpty())
            EXPECT_EQ(entry_->refusals().reasons(), QStringList());
    }
}

TEST_F(KeyedCorrections, WhoseSecondsCannotBeStoredStaysNamedAndDoesNotGetTheNextBibForThem)
{
    for (const char* seconds : {"10", "000010"}) {
        SCOPED_TRACE(seconds);
        open(9);
        keys("4 010010 2 010010 6 010030");
        press(6, EntryMode::penalty);
        agrees_ = false;
        keys("4");
        {
            const test::FullDisk full(0);
            EXPECT_THROW(keys(seconds), platform::Failure);
        }
        const QString named = text::secondsNotGiven.with(4).chopped(1);
        EXPECT_TRUE(entry_->problem().startsWith(named)) << entry_->problem().toStdString();
        keys("2 5");
        EXPECT_EQ(rider(4)->penalTemps + '/' + rider(2)->penalTemps, "/00:00:05");
        EXPECT_EQ(entry_->refusals().reasons().filter(named).size(), 1);
        keys("4 10");
        EXPECT_EQ(rider(4)->penalTemps, "00:00:10");
        EXPECT_EQ(entry_->refusals().reasons(), QStringList());
    }
}

TEST_F(KeyedCorrections, WhoeverGetsASecondBonusInPlaceOfTheFirstStaysNamed)
{
    open(9);
    keys("4 01:00:10 6 01:00:30");
    press(4, EntryMode::bonus);
    agrees_ = false;
    keys("4 10 6 6");
    EXPECT_EQ(entry_->refusals().reasons(), QStringList());
    keys("4 000003 6 000002");
    const auto replaced = [](int dorsal, const char* before, const char* now, const char* total) {
        return text::secondsReplaced.with(text::bonificacio, dorsal, now) + u' '
            + text::secondsAreNotAdded.with(before, total);
    };
    EXPECT_EQ(entry_->refusals().reasons(),
        QStringList(
            {replaced(4, "00:00:10", "00:00:03", "00:00:13"), replaced(6, "00:00:06", "00:00:02", "00:00:08")}));
    keys("6 0 4");
    entry_->enterUnseen("000003");
    EXPECT_EQ(entry_->refusals().reasons(), QStringList(replaced(4, "00:00:03", "00:00:03", "00:00:16")))
        << "a third one is no total";
    keys("4 000016");
    EXPECT_EQ(rider(4)->bonifManual, "00:00:16");
    EXPECT_EQ(entry_->refusals().reasons(), QStringList());
    keys("4 000002");
    EXPECT_EQ(entry_->refusals().reasons(), QStringList(replaced(4, "00:00:16", "00:00:02", "00:00:18")))
        << "one more sprint";
}

TEST_F(KeyedCorrections, NobodyComesInWhileSecondsAreGiven)
{
    for (const bool entersTimes : {true, false}) {
        open(9);
        entry_->setEntersTimes(entersTimes);
        keys(entersTimes ? "4 010010 6 010010" : "4 6");
        press(6, EntryMode::penalty);
        agrees_ = false;
        keys("99 7 - -"); // nobody has the bib that these seconds are for
        EXPECT_EQ(list(), "4 6");
        EXPECT_EQ(entry_->refusals().dorsals(), std::vector({99, 7}));
    }
}

TEST_F(KeyedCorrections, FinishersKeyedWhilePenaltiesAreTypedStayNamed)
{
    open(9);
    keys("4 01:00:10");
    press(4, EntryMode::penalty);
    agrees_ = false;
    for (const char* dorsal : {"2", "5"}) {
        keys(dorsal);
        entry_->enter(FinishBox::list, {});
    }
    EXPECT_EQ(entry_->refusals().dorsals(), std::vector({2, 5}));
}

TEST_F(KeyedCorrections, LapsThatAreCorrectedAreNobodysBibUnlessNobodyCanLoseSoMany)
{
    openCircuit(20, 10);
    keys("1 0 03:00:01 2 0 03:00:02");
    press(2, EntryMode::laps);
    keys("7");
    EXPECT_EQ(rider(2)->voltes, 7);
    entry_->goToDorsal();
    press(2, EntryMode::laps);
    keys("17 0 03:00:15"); // he comes in meanwhile
    EXPECT_EQ(list(), "1 2F 17");
    EXPECT_EQ(rider(2)->voltes, 7);
}

TEST_F(KeyedCorrections, LapsThatAreCorrectedAreAskedAboutWhereTheyMayBeTheBibOfWhoeverComesIn)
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
            press(2, EntryMode::laps);
            keys("5");
            EXPECT_EQ(rider(2)->voltes, 5);
            EXPECT_EQ(asked_.last(), text::lapsOrBib.with(5, 2));
            asked_.clear();
            choose(2);
            keys("0");
            EXPECT_EQ(asked_, QStringList());
        }
}

TEST_F(KeyedCorrections, WhoeverComesInWhileLapsAreCorrectedIsNamedWithTheRiderWhoHasHisBibForLaps)
{
    for (const char* typed : {"1 030015", "1 - 030015"}) {
        SCOPED_TRACE(typed);
        openCircuit(9, 10);
        keys("3 0 03:00:01 4 0 03:00:02");
        press(3, EntryMode::laps);
        keys(typed);
        EXPECT_EQ(entry_->refusals().dorsals(), std::vector({1, 3}));
        EXPECT_EQ(rider(3)->temps, "03:00:01");
        keys("1 0 030015");
        EXPECT_EQ(list(), "3F 4 1");
        EXPECT_EQ(entry_->refusals().dorsals(), std::vector({3}));
    }
}

}
