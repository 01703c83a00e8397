#include "racedata/texts.h"
#include "riders/texts.h"
#include "road/entry_prompts.h"
#include "road/finish_fixture.h"
#include "road/notices/bib_check.h"
#include "road/texts.h"

#include <gtest/gtest.h>

namespace road {

class CheckedBibs : public FinishFixture { };

TEST_F(CheckedBibs, ARegisteredRiderWhomTheRaceDoesNotAdmitIsToldSo)
{
    open(3, [](common::RegistreCursa& record) { record.categoriesProva = "'ELITE')"; });
    keys("2");
    EXPECT_EQ(entry_->problem(), text::riderIsNotAdmitted.with("El dorsal 2", "SUB23"));
    keys("77");
    EXPECT_EQ(entry_->problem(), "El dorsal 77 no està inscrit.");
}

TEST_F(CheckedBibs, AGroupOfALapRaceIsNotCalledByTheNumberOfAnotherRace)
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
    entry_->quiet();
    entry_->search("2");
    EXPECT_EQ(entry_->problem(), text::bibRidesInOtherGroup.with(2, 2)) << "he may have been entered there";
    keys("1 0 010000");
    press(1, EntryMode::penalty);
    agrees_ = false;
    for (const int times : {1, 2}) { // instead of seconds, and as the next bib
        SCOPED_TRACE(times);
        keys("2");
        EXPECT_EQ(entry_->problem(), text::bibRidesInOtherGroup.with(2, 2));
    }
}

TEST_F(CheckedBibs, WhoDidNotStartStaysSoWhateverHisTeamDoes)
{
    open(4, Type::resistencia);
    sql("UPDATE master SET dorsal=(dorsal+1)/2");
    sql("UPDATE master SET retirat='R',IRM='DNS' WHERE id=2");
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

TEST_F(CheckedBibs, TheWayBackOfAWithdrawnRiderIsToldBehindHisOwnRefusal)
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

TEST_F(CheckedBibs, WhoLeftAStageRaceEarlierIsNotSentBackFromTheWithdrawnOfThisStage)
{
    open(9, [](common::RegistreCursa& record) {
        record.setCompetition(common::Competition::stageRace);
        record.numEtapa = 2;
    });
    entry_->press(EntryMode::withdrawn);
    keys("6 7");
    entry_->press(EntryMode::withdrawn);
    sql("UPDATE master SET etapaRet=1 WHERE dorsal=7");
    entry_->refresh();
    keys("7");
    EXPECT_TRUE(messageOf(*entry_).contains(text::leftInStage.with(1))) << messageOf(*entry_).toStdString();
    keys("6");
    EXPECT_TRUE(messageOf(*entry_).contains(text::howWithdrawnComeBack));
}

TEST_F(CheckedBibs, WhoseFinishWasRefusedForHisStatusStaysNamedUntilItIsTypedAgain)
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
    doOnce(6, EntryMode::remove);
    entry_->goToDorsal();
    const QStringList named = {text::stillToBeEntered.with(6), text::tooLongForBib.with("01:20:10"),
        text::stillToBeEntered.with(7), text::tooLongForBib.with("01:00:20")};
    EXPECT_EQ(entry_->refusals().reasons(), named);
    keys("7 01:00:20 6 01:00:30");
    EXPECT_EQ(list(), "4 7 6");
    EXPECT_EQ(entry_->refusals().dorsals(), std::vector({0, 0}));
}

TEST_F(CheckedBibs, WhoIsOutsideTheLimitWithdrawsOnceHisFinishIsDeleted)
{
    open(9);
    keys("4 01:00:00 6 01:20:00");
    entry_->press(EntryMode::withdrawn);
    keys("6");
    EXPECT_TRUE(messageOf(*entry_).contains(text::howLateRidersWithdraw));
    entry_->press(EntryMode::withdrawn);
    doOnce(6, EntryMode::remove);
    entry_->press(EntryMode::withdrawn);
    EXPECT_FALSE(messageOf(*entry_).contains(text::howLateRidersWithdraw));
    keys("6");
    EXPECT_EQ(rider(6)->retirat, racedata::Status::withdrawn);
}

TEST_F(CheckedBibs, WhoWasRefusedOutsideTheLimitIsNotToBeEnteredAgainOnceHeIsWithinIt)
{
    open(5);
    entry_->book().setPercent(1);
    keys("1 01:00:00 2 01:02:00 2");
    EXPECT_EQ(entry_->refusals().reasons(), QStringList(aboutBib(2, text::jaEstaForaDeControl)));
    entry_->book().setPercent(10);
    entry_->goOnWith(entry_->refusals());
    EXPECT_EQ(entry_->refusals().reasons(), QStringList(aboutBib(2, text::jaHaArribat)));
}

TEST_F(CheckedBibs, WhoeverIsTooLateByAMisreadBibIsToldHowHeComesIn)
{
    openCircuit(9, 8);
    entry_->book().setPercent(5);
    keys("5 0 02:00:00 8 1 02:01:31 8 02:02:28");
    EXPECT_TRUE(messageOf(*entry_).contains(text::howLateRidersComeIn)) << messageOf(*entry_).toStdString();
    doOnce(8, EntryMode::remove);
    entry_->goToDorsal();
    keys("8 0 02:02:28");
    EXPECT_EQ(list(), "5 8");
    EXPECT_FALSE(messageOf(*entry_).contains(text::howLateRidersComeIn)) << messageOf(*entry_).toStdString();
}

}
