#include "mtb/texts.h"
#include "mtb/ui/console_fixture.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "results/texts.h"
#include "road/arrivals/arrival_book.h"
#include "setup/categories/category_selection.h"
#include "setup/texts.h"

#include <QTabBar>

namespace mtb {

TEST_F(LapConsole, ALapThatIsNoneLeavesTheEarlierListAlone)
{
    start(4, oneGroup(3));
    ride("1@10:00");
    const QString file = platform::joined(installation().folders().impresio, "pasos.txt");
    platform::writeLines(file, {"earlier"});
    for (const QString typed : {"", "1234", "-1", "1,5"}) {
        clerk_.enters(text::entraLaVoltaQueVulguisLlistar, typed);
        menu("subedicio(0)");
        EXPECT_EQ(window_->said().isEmpty(), typed.isEmpty());
    }
    EXPECT_EQ(platform::readLines(file), QStringList{"earlier"});
}

TEST_F(LapConsole, EscAtTheFirstPlaceOfTheClassificationGivesItUp)
{
    start(4, oneGroup(3));
    ride("1@10:00 2@10:10");
    const QString paper = platform::joined(installation().folders().impresio, "categorias-BTT.txt");
    for (const QString& typed : {QString(), QString("")}) {
        clerk_.enters(text::entraOrdreClassificacioPrimerCorredor, typed);
        menu("subedicio(2)");
        EXPECT_EQ(platform::exists(paper), !typed.isNull());
    }
}

TEST_F(LapConsole, ItsClassificationNamesWhomItLacks)
{
    start(4, twoGroups(2));
    ride("1@10:00 2@10:10");
    test::control<QTabBar>(*window_, "llistes").setCurrentIndex(1); // lists nobody by his result
    road::ArrivalBook(event_, 0).store({}, [](racedata::Arrivals& arrivals) {
        arrivals.posaArribada(4, {at("10:05")});
        arrivals.posaArribada(3, {at("10:15")}); // in the other race
    });
    const std::pair<const char*, const char*> papers[]
        = {{"subedicio(1)", "tiempos.txt"}, {"subedicio(4)", "Total-BTT.txt"}};
    for (const auto& [command, file] : papers) {
        menu(command);
        const QStringList lines
            = platform::readLines(platform::joined(installation().folders().impresio, file)).value();
        EXPECT_EQ(lines.last(), text::withoutCorrections.with(4)) << file;
    }
}

TEST_F(LapConsole, ItsClassificationNamesWhoeverMayHaveBeenMissedAtTheFinish)
{
    start(5, oneGroup(2));
    const auto isNamed = [&](int dorsal) {
        menu("subedicio(4)");
        test::opened("formRichText").close();
        test::opened("FormRavodBTT");
        const QString paper = platform::joined(installation().folders().impresio, "Total-BTT.txt");
        return platform::readLines(paper)->last() == text::mayLackTaking.with(dorsal);
    };
    ride("1@10:00 2@10:10 3@10:20 4@10:30");
    EXPECT_FALSE(isNamed(3)) << "all have their places so far";
    clerk_.answers(text::compteSiContinuaCanviaraDeVolta, platform::Answer::ok);
    test::click(*window_, "Command5(0)");
    ride("1@20:00 2@20:10 4@20:30");
    EXPECT_TRUE(isNamed(3)) << "but not 5, who has never passed";
    setup::writeSelection(event_->file("seleccion categorias.txt"), {{"LLISTA", common::CategorySet({"ELITE"})}});
    EXPECT_FALSE(isNamed(3)) << "his category has no list";
}

TEST_F(LapConsole, ThePageOfAGroupNamesNobodyOfTheOthersAsMissing)
{
    start(6, twoGroups()); // 3 and 6 ride in the second group
    ride("1@10:00 2@10:10 4@10:20 5@10:30 3@12:00 6@12:10");
    for (const char* passes : {"1@20:00 2@20:10 4@20:20 5@20:30 3@22:00", "1@30:00 2@30:10 4@30:20"}) {
        clerk_.answers(text::compteSiContinuaCanviaraDeVolta, platform::Answer::ok);
        test::click(*window_, "Command5(0)");
        ride(passes);
    }
    for (const auto& [button, missing] : {std::pair("Command8(0)", 5), {"Command8(1)", 6}}) {
        test::click(*window_, button);
        menu("subedicio(1)");
        const QString paper = platform::joined(installation().folders().impresio, "tiempos.txt");
        EXPECT_EQ(platform::readLines(paper)->last(), text::mayLackTaking.with(missing));
        test::opened("formRichText").close();
        test::opened("FormRavodBTT");
    }
}

TEST_F(LapConsole, ItsListsOfCategoriesSayWhomTheyLeaveOut)
{
    start(4, oneGroup(3));
    ride("2@10:00 1@10:10 4@10:20");
    const auto classifies = [&](const char* category) {
        setup::writeSelection(event_->file("seleccion categorias.txt"), {{"LLISTA", common::CategorySet({category})}});
    };
    const auto remarkOn = [](const char* categories) {
        return text::finishersWithoutCategoryPlace.with(categories, text::categoriesAClassificar);
    };
    classifies("ELITE");
    const std::pair<const char*, const char*> papers[] = {
        {"podis(0)", "podiums-BTT.txt"}, {"subedicio(4)", "Total-BTT.txt"}, {"subedicio(5)", "Total-tiempos-BTT.txt"}};
    for (const auto& [command, file] : papers) {
        menu(command);
        const QStringList lines
            = platform::readLines(platform::joined(installation().folders().impresio, file)).value();
        EXPECT_TRUE(lines.join(u' ').endsWith(remarkOn("SUB23 (1)"))) << file;
        EXPECT_EQ(window_->said(), remarkOn("SUB23 (1)")) << file;
        test::opened("formRichText").close();
        test::opened("FormRavodBTT");
    }
    classifies("CADET");
    menu("subedicio(4)");
    EXPECT_EQ(window_->said(), remarkOn("ELITE (2), SUB23 (1)")) << "there are riders to list";
    ride("3@10:30");
    EXPECT_EQ(window_->said(), "");
}

TEST_F(LapConsole, WhatASheetSaysUnderItsListsIsInItsOwnLanguage)
{
    start(4, oneGroup(3));
    ride("1@10:00 2@10:10");
    event_->changeRecord([&](common::RegistreCursa& record) {
        record.carpetaIdiomaImpresio = installation().folders().castella + u'\\';
    });
    setup::writeSelection(event_->file("seleccion categorias.txt"), {{"LISTA", common::CategorySet({"ELITE"})}});
    road::ArrivalBook(event_, 0).store(
        {}, [](racedata::Arrivals& arrivals) { arrivals.posaArribada(4, {at("10:05")}); });
    menu("subedicio(4)");
    const QString paper = platform::joined(installation().folders().impresio, "Total-BTT.txt");
    const QString lines = platform::readLines(paper)->join(u' ');
    EXPECT_TRUE(lines.contains("Sin puesto en su categoría: SUB23 (1)."));
    EXPECT_TRUE(lines.endsWith(text::withoutCorrections.in(platform::Language::spanish).arg("4")));
    EXPECT_TRUE(window_->said().startsWith("Sense lloc a la seva categoria: SUB23 (1)."));
}

TEST_F(LapConsole, WhomTheListsOfOneRaceLeaveOutIsNotSaidInTheNext)
{
    start(4, twoGroups(2));
    ride("1@10:00 2@10:10");
    setup::writeSelection(event_->file("seleccion categorias.txt"), {{"LLISTA", common::CategorySet({"ELITE"})}});
    menu("subedicio(4)");
    EXPECT_NE(window_->said(), "");
    test::opened("formRichText").close();
    test::click(*window_, "Command10(2)");
    EXPECT_EQ(window_->said(), "");
}

TEST_F(LapConsole, NamesTriathletesWhoLackATakingOnThePaperToo)
{
    startTriathlon(4, 3);
    ride("1@06:00 2@06:30 3@07:00 4@07:20 1@26:00 2@27:00 3@28:00 4@29:40 1@31:00 2@32:10 3@34:00");
    const QString named = text::mayLackTaking.with(4);
    menu("subedicio(4)");
    const QString paper = platform::joined(installation().folders().impresio, "Total-BTT.txt");
    EXPECT_EQ(platform::readLines(paper).value().last(), named);
    EXPECT_EQ(window_->said(), "") << "he may still be on the run";
    clock_.pass(std::chrono::minutes(10));
    menu("subedicio(4)");
    EXPECT_EQ(platform::readLines(paper).value().last(), named);
    EXPECT_EQ(window_->said(), named);
}

TEST_F(LapConsole, NamesEachOfAFewTriathletesWhoLackATaking)
{
    startTriathlon(9, 3);
    ride("1@06:00 2@06:10 3@06:20 4@06:30 5@06:40 6@06:50 7@07:00 8@07:10 9@07:20");
    ride("1@26:00 2@26:20 3@26:40 4@27:00 5@27:20 6@27:40 7@28:00 8@28:20 9@28:40");
    ride("1@31:00 2@31:30 4@32:10 5@32:30 7@33:10 8@33:40");
    clock_.pass(std::chrono::minutes(50));
    test::press(Qt::Key_Escape);
    EXPECT_EQ(window_->said(), text::mayLackTaking.with("3, 6, 9"));
}

TEST_F(LapConsole, SaysWhichTriathleteMayHaveTheFinishOfWhom)
{
    startTriathlon(4, 3);
    ride("1@06:00 2@06:20 3@06:40 4@07:00 1@26:00 2@27:00 3@28:00 4@29:00 1@36:00 2@37:10 3@38:30 3@39:40");
    clock_.pass(std::chrono::minutes(50));
    test::press(Qt::Key_Escape);
    EXPECT_EQ(
        window_->said(), text::doubtfulPasses.with(text::bibInLap.with(3, 1)) + '\n' + text::mayLackTaking.with(4));
}

TEST_F(LapConsole, ResultsGoOutWithADoubtfulPassOnceTheOfficialHasAgreedOrPutItRight)
{
    using platform::Answer;
    const QString paper = platform::joined(installation().folders().impresio, "Total-BTT.txt");
    for (const bool agrees : {false, true}) {
        SCOPED_TRACE(agrees);
        platform::removeFile(paper);
        start(3, oneGroup(2));
        ride("1@10:00 2@10:10 3@10:20");
        clerk_.answers(text::compteSiContinuaCanviaraDeVolta, Answer::ok);
        test::click(*window_, "Command5(0)");
        ride("1@20:00 2@20:10 2@20:20"); // it was 3
        test::press(Qt::Key_Escape);
        EXPECT_EQ(window_->said(), text::doubtfulPasses.with(text::bibInLap.with(2, 2)));

        clerk_.answers(text::listDoubtfulPasses, Answer::cancel);
        EXPECT_FALSE(window_->close());
        EXPECT_EQ(focus(), "MSFlexGrid1");
        EXPECT_EQ(grid("MSFlexGrid1").currentRow(), 2);
        clerk_.answers(text::listDoubtfulPasses, agrees ? Answer::ok : Answer::cancel);
        menu("subedicio(4)");
        EXPECT_EQ(platform::exists(paper), agrees);
        if (!agrees) {
            grid("MSFlexGrid1").editCell(2, 1);
            test::typeOn("3\n");
        }
        EXPECT_TRUE(window_->close());
        window_.reset();
    }
}

TEST_F(LapConsole, LeavingAlsoAsksAboutARaceThatWasLeftInDoubtForAnotherOne)
{
    start(6, twoGroups(2)); // 3 and 6 ride in the second race
    test::click(*window_, "Check1");
    ride("1@10:00 2@10:10 4@10:20 5@10:30 1@20:00 2@20:10 5@20:30 1@30:00 2@30:10 4@30:20 5@30:30");
    test::click(*window_, "Command10(2)");
    EXPECT_EQ(window_->said(), "");

    clerk_.answers(text::listDoubtfulPasses, platform::Answer::cancel);
    EXPECT_FALSE(window_->close());
    EXPECT_EQ(window_->said(), text::doubtfulPasses.with(text::bibMissedInLap.with(4, 2)));
    menu("Va6(0)");
    test::typeOn("4\n");
    test::click(*window_, "Command10(2)");
    EXPECT_TRUE(window_->close());
    EXPECT_EQ(racedata::chosenJointRace(*event_), 2);
}

TEST_F(LapConsole, WhoeverRefusesResultsStandsWhereAMissedRiderIsToBeInserted)
{
    start(3, oneGroup(4));
    test::click(*window_, "Check1");
    ride("1@10:00 2@10:10 3@10:20 1@20:00 2@20:30 1@30:00 3@30:20 2@31:00 1@40:00 3@40:20 2@42:00");
    test::press(Qt::Key_Escape);
    EXPECT_EQ(window_->said(), text::doubtfulPasses.with(text::bibMissedInLap.with(3, 2)));
    clerk_.answers(text::listDoubtfulPasses, platform::Answer::cancel);
    menu("subedicio(4)");
    menu("Va6(0)");
    test::typeOn("3\n");
    EXPECT_EQ(passesOnDisk(2), QStringList({"1 20:00", "2 20:30", "3 20:30"}));
    test::press(Qt::Key_Escape);
    EXPECT_EQ(window_->said(), "");
}

TEST_F(LapConsole, WhoeverRefusesResultsAgainStandsAtTheNextDoubt)
{
    start(4, oneGroup(4));
    test::click(*window_, "Check1");
    ride("1@10:00 2@10:10 3@10:20 4@10:30 1@20:00 2@20:30 4@20:40 1@30:00 3@30:20 2@31:00 1@40:00 3@40:20 2@42:00 "
         "4@42:30");
    const auto lapShownAfterRefusing = [this] {
        clerk_.answers(text::listDoubtfulPasses, platform::Answer::cancel);
        menu("subedicio(4)");
        return shown("Label7");
    };
    EXPECT_EQ(lapShownAfterRefusing(), "2"); // 3 has not passed there
    EXPECT_EQ(lapShownAfterRefusing(), "3"); // nor 4 here
    EXPECT_EQ(lapShownAfterRefusing(), "2");
}

TEST_F(LapConsole, ABibTypedOverTheHelpIsAPassAndNoWordOfIt)
{
    start(3, oneGroup(2));
    ride("1@10:00");
    menu("help");
    QWidget& help = test::opened("formRichText");
    ride("2@10:05");
    EXPECT_TRUE(help.close());
    test::opened("FormRavodBTT");
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "2 10:05"}));
}

TEST_F(LapConsole, ABibTypedOverTheStatisticsIsAPass)
{
    start(20, oneGroup(3));
    ride("1@10:00");
    menu("Command9");
    test::opened("List1");
    test::typeOn("1");
    test::opened("FormRavodBTT");
    ride("2@10:05");
    EXPECT_EQ(passesOnDisk(1).last(), "12 10:05");
}

TEST_F(LapConsole, TheLapChartFindsOneBibAfterAnother)
{
    start(4, oneGroup(3));
    ride("1@10:00 3@10:05");
    menu("Command5(6)");
    QWidget& chart = test::opened("FormVoltes");
    test::typeOn("1\n3\n");
    EXPECT_TRUE(test::control<QLabel>(chart, "Label2(0)").text().endsWith("--2"));
    test::press(Qt::Key_Escape);
    test::opened("FormRavodBTT");
    EXPECT_EQ(focus(), "Text1");
}

}
