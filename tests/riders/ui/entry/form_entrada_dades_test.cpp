#include "riders/ui/entry/form_entrada_dades.h"

#include "platform/texts.h"
#include "platform/ui/boxes/choice_box.h"
#include "racedata/entries/registration.h"
#include "racedata/texts.h"
#include "riders/texts.h"
#include "support/desk/busy_official.h"
#include "support/desk/clerk.h"
#include "support/desk/hands.h"
#include "support/killed.h"
#include "support/office.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QLineEdit>

namespace riders {

using platform::Answer;

class FormEntradaDadesTest : public test::Office {
protected:
    void SetUp() override
    {
        Office::SetUp();
        race_ = race(3);
        masters_ = std::make_shared<racedata::Masters>(installation());
        const auto categories = racedata::categoriesOpenTo(masters_->database(), {});
        race_->store(common::Change::settings, [&](platform::Transaction& transaction) {
            for (racedata::Category category : categories) {
                category.ELITES_SUB23 = category.categoria == "ELITE" || category.categoria == "F-ELI" ? "*" : "";
                racedata::addRow(transaction, "categorias", category);
            }
        });
    }

    std::unique_ptr<FormEntradaDades> open(const EntryRequest& request, std::vector<int> others = {})
    {
        auto form = std::make_unique<FormEntradaDades>(
            RiderTable(race_), installation(), request, platform::Reply<int>(), nullptr, std::move(others));
        test::show(*form);
        return form;
    }

    static QString textOf(QWidget& form, int index)
    {
        return test::control<QLineEdit>(form, QString("Texto(%1)").arg(index)).text();
    }

    std::vector<Rider> riders() const { return ridersOf(*race_); }

    std::shared_ptr<common::Race> race_;
    std::shared_ptr<racedata::Masters> masters_;
};

TEST_F(FormEntradaDadesTest, ANewRiderIsEnteredWithEnterAlone)
{
    int answer = -1;
    platform::Window opener("FormProva");
    test::show(opener);
    platform::Window::open(new FormEntradaDades(
        RiderTable(race_), installation(), {0, 4}, {&opener, [&](int id) { answer = id; }}, &opener));
    auto& form = test::opened("FormEntradaDades");
    const int year = race_->record().day().year() - 30;
    test::type(form, "Texto(0)", "\njoan maria\no'brien\ngüell i mañà\n100\n38123456z\n");
    EXPECT_EQ(textOf(form, 2), "O´BRIEN");
    EXPECT_EQ(test::control<platform::ChoiceBox>(form, "ComboNacio").text().left(3), "ESP");
    test::press(Qt::Key_Return);
    test::press(Qt::Key_End);
    for (const QChar figure : QString("%1").arg(year))
        test::press(Qt::Key(figure.unicode()));
    test::press(Qt::Key_Return);
    EXPECT_TRUE(test::control<platform::ChoiceBox>(form, "ComboCategoria").text().startsWith("ELITE  /  ( "));
    test::press(Qt::Key_Return);
    for (const char key : {'n', 'o'})
        QTest::keyClick(QApplication::focusWidget(), key);
    test::typeOn("\n\n\n"); // club, sponsor, "Continuar"

    ASSERT_EQ(riders().size(), 4u);
    const Rider rider = riders().back();
    EXPECT_EQ(rider.nom, "Joan Maria");
    EXPECT_EQ(rider.cognom1 + ' ' + rider.cognom2, "O´BRIEN GÜELL I MAÑÀ");
    EXPECT_EQ(rider.codiUCI, "ESP" + QString::number(year));
    EXPECT_EQ(rider.club + rider.publicitat + rider.abrClub, "NONONO");
    EXPECT_EQ(rider.dorsal, 4);
    test::waitUntil([&] { return answer >= 0; });
    EXPECT_EQ(answer, rider.id);
}

TEST_F(FormEntradaDadesTest, WhileTheDriveIsAwayARiderIsTypedOnAndStoredOnceItIsBack)
{
    const auto form = open({1});
    test::unplugDriveOf(race_->database().path());
    test::Clerk clerk;
    clerk.reads(text::driveSilent.with("C:"));
    test::type(*form, "Texto(0)", "9\n");
    test::type(*form, "Texto(1)", "Pau\t");
    EXPECT_EQ(form->said(), text::driveSilent.with("C:"));
    race_->lookForForeignChanges();
    test::waitUntil([&] { return form->said().isEmpty(); }); // without a key
    test::type(*form, "Texto(2)", "Mas\t");
    test::click(*form, "Command1");
    EXPECT_EQ(riders().front().nom + u' ' + riders().front().cognom1, "Pau MAS");
}

TEST_F(FormEntradaDadesTest, TheNumberThatTellsTwinsApartCompletesTheRider)
{
    race_->store(common::Change::riders, [](platform::Transaction& t) {
        t.run("UPDATE master SET llicencia='ESP19960131', DNI='ESP19960131' WHERE dorsal=2");
    });
    const auto form = open({0, 4});
    test::type(*form, "Texto(6)", "ESPESP19960131\n"); // the nation has been filled in, and is typed again
    EXPECT_EQ(QApplication::focusWidget()->objectName(), "Texto(4)");
    test::typeOn("\nC.C. MAS\n\n41266362S\n"); // who goes on with category and club, and then with the next rider
    EXPECT_EQ(QApplication::focusWidget()->objectName(), "Texto(4)");
    EXPECT_EQ(textOf(*form, 5), "");
    test::control<QLineEdit>(*form, "Texto(4)").selectAll();
    test::typeOn("77\n");
    EXPECT_EQ(textOf(*form, 5), "77");
    EXPECT_TRUE(test::control<platform::ChoiceBox>(*form, "ComboCategoria").text().startsWith("ELITE"));
    EXPECT_EQ(QApplication::focusWidget()->objectName(), "ComboCategoria");
}

TEST_F(FormEntradaDadesTest, TheUciCodeThatIsTypedSaysTheNationUnlessAnotherWasChosen)
{
    const struct {
        const char* chosen; ///< in the list of nations, before the code is typed
        const char* code; ///< behind what stands in its box when it is reached with Tab
        Qt::Key leaves; ///< its box; none: straight to "Continuar"
        const char* stored;
    } cases[] = {
        {"", "GBR19880501", Qt::Key_Tab, "GBR GBR19880501"},
        {"", "GBR19880502", Qt::Key_Return, "GBR GBR19880502"},
        {"", "GBR19880503", {}, "GBR GBR19880503"},
        {"", "FRA1988", {}, "FRA FRA1988"},
        {"", "19880505", {}, "ESP ESP19880505"},
        {"", "EPS19880505", {}, "ESP EPS19880505"}, // a slip is no nation
        {"", "21/05/1988", {}, "ESP ESP19880521"}, // as it stands on his card
        {"FRA", "GBR19880504", Qt::Key_Tab, "FRA GBR19880504"},
        {"FRA", "19880505", {}, "FRA FRA19880505"},
    };
    for (int dorsal = 20; const auto& c : cases) {
        SCOPED_TRACE(QString("%1 %2").arg(c.chosen, c.code).toStdString());
        const auto form = open({0, ++dorsal});
        auto& category = test::control<platform::ChoiceBox>(*form, "ComboCategoria");
        test::choose(*form, "ComboCategoria", category.itemText(0));
        for (const char* box : {"Texto(1)", "Texto(7)", "Texto(4)", "Texto(5)"})
            test::type(*form, box, QString::number(dorsal));
        test::press(Qt::Key_Tab);
        for (const QChar letter : QString(c.chosen))
            test::press(Qt::Key(letter.unicode()));
        test::press(Qt::Key_Tab);
        test::typeOn(c.code);
        if (c.leaves) {
            test::press(c.leaves);
            EXPECT_EQ(
                test::control<platform::ChoiceBox>(*form, "ComboNacio").text().left(3), QString(c.stored).left(3));
        }
        test::control<QPushButton>(*form, "botoValidarDades").click();
        EXPECT_EQ(riders().back().nacio + ' ' + riders().back().codiUCI, c.stored);
    }
}

TEST_F(FormEntradaDadesTest, ANumberThatStandsInForTheUciCodeIsNoBirthDate)
{
    for (int dorsal = 40; const char* const number : {"AAB123456", "CAT12345", "X1234567B"}) {
        const auto form = open({0, ++dorsal});
        auto& category = test::control<platform::ChoiceBox>(*form, "ComboCategoria");
        test::choose(*form, "ComboCategoria", category.itemText(0));
        for (const char* box : {"Texto(1)", "Texto(7)", "Texto(4)"})
            test::type(*form, box, QString::number(dorsal));
        test::type(*form, "Texto(5)", number);
        test::control<QPushButton>(*form, "botoValidarDades").click();
        EXPECT_EQ(riders().back().DNI, number);
    }
}

TEST_F(FormEntradaDadesTest, ABirthDateThatReplacesTheWholeCodeGetsItsNationBack)
{
    const struct {
        const char* typed;
        const char* code;
        bool isRefused;
    } cases[] = {
        {"23/03/1996", "ESP19960323", false},
        {"19960323", "ESP19960323", false},
        {"1996", "ESP1996", false},
        {"ESP1996", "ESP1996", false},
        {"23/03/96", "ESP23/03/96", true},
        {"23031996", "ESP23031996", true},
        {"230396", "ESP230396", true},
        {"ESP230396", "ESP230396", true},
        {"19961323X", "19961323X", false}, // identity numbers
        {"23131996", "23131996", false},
        {"233196", "233196", false},
    };
    for (const auto& c : cases) {
        const auto form = open({0, 4});
        test::type(*form, "Texto(6)", QString(c.typed) + "\n");
        EXPECT_EQ(test::control<QLineEdit>(*form, "Texto(6)").text(), c.code);
        EXPECT_EQ(test::find(*form, "Texto(6)")->hasFocus(), c.isRefused) << c.typed;
    }
}

TEST_F(FormEntradaDadesTest, CodesAndNumbersArePastedAsTheyAreWrittenElsewhere)
{
    const auto form = open({0, 4});
    auto& code = test::control<QLineEdit>(*form, "Texto(6)");
    test::control<platform::ChoiceBox>(*form, "ComboNacio").setText("ESP - España");
    for (const QString pasted : {"ESP19880505", "GBR19880505"}) {
        code.setText("ESP");
        QGuiApplication::clipboard()->setText(pasted);
        code.paste();
        EXPECT_EQ(code.text(), pasted);
    }
    auto& licence = test::control<QLineEdit>(*form, "Texto(4)");
    licence.clear();
    QGuiApplication::clipboard()->setText("100 777 888 12"); // as it is printed
    licence.paste();
    EXPECT_EQ(licence.text(), "10077788812");
    test::type(*form, "Texto(6)", "ESP1988050512345");
    EXPECT_EQ(code.text(), "ESP198805051") << "as much as is stored";
    code.setCursorPosition(3);
    test::typeOn("7");
    EXPECT_EQ(code.text(), "ESP198805051") << "nothing gives way";
}

TEST_F(FormEntradaDadesTest, TabChoosesInAnOpenListAndLeadsOn)
{
    const auto form = open({0, 4});
    const auto choose = [&](const char* list, const QString& typed) {
        test::find(*form, list)->setFocus();
        for (const QChar letter : typed)
            test::press(Qt::Key(letter.toUpper().unicode()));
        test::press(Qt::Key_Tab);
        return test::control<platform::ChoiceBox>(*form, list).text();
    };
    EXPECT_EQ(choose("ComboNacio", "por").left(3), "POR");
    EXPECT_TRUE(test::find(*form, "Texto(6)")->hasFocus());
    EXPECT_EQ(choose("ComboCategoria", "f").left(5), "F-ELI");
    EXPECT_TRUE(test::find(*form, "Texto(7)")->hasFocus());
}

TEST_F(FormEntradaDadesTest, WhoIsEnteredForNowRidesInTheRaceInView)
{
    const std::pair<QStringList, const char*> cases[] = {{{}, "ELITE"}, {{"SUB23", "F-ELI"}, "F-ELI"}};
    for (const auto& [inView, categoria] : cases) {
        const auto form = open({.dorsal = 9, .categories = common::CategorySet(inView)});
        test::click(*form, "Command3");
        EXPECT_TRUE(test::control<platform::ChoiceBox>(*form, "ComboCategoria").text().startsWith(categoria));
        test::click(*form, "botoNoValidar");
    }
}

TEST_F(FormEntradaDadesTest, AWomanEnteredForNowStaysAWoman)
{
    const std::pair<QStringList, const char*> cases[] = {{{}, "F-ELI"}, {{"ELITE"}, "ELITE"}};
    for (const auto& [inView, categoria] : cases) {
        const auto form = open({.dorsal = int(riders().size()) + 1, .categories = common::CategorySet(inView)});
        test::click(*form, "Option4(1)");
        test::click(*form, "Command3");
        EXPECT_TRUE(test::control<platform::ChoiceBox>(*form, "ComboCategoria").text().startsWith(categoria));
        test::click(*form, "botoValidarDades");
        EXPECT_EQ(riders().back().categoria + riders().back().sexe, categoria + QString("F"));
    }
}

TEST_F(FormEntradaDadesTest, TheCategoryOfAQuickEntryFollowsTheBirthThatIsTypedLater)
{
    race_->store(common::Change::settings, [](platform::Transaction& transaction) {
        transaction.run("UPDATE categorias SET ELITES_SUB23='*' WHERE categoria='CADET'");
    });
    const auto form = open({.dorsal = 9, .categories = common::CategorySet({"ELITE"})});
    const auto category = [&] { return test::control<platform::ChoiceBox>(*form, "ComboCategoria").text(); };
    test::click(*form, "Command3");
    test::click(*form, "Texto(6)");
    test::typeOn("\n");
    EXPECT_TRUE(category().startsWith("ELITE"));
    test::type(*form, "Texto(6)", QString("ESP%1\n").arg((race_->record().day().year() - 15) * 10000 + 131));
    EXPECT_TRUE(category().startsWith("CADET")) << category().toStdString();
}

TEST_F(FormEntradaDadesTest, ACategoryIsThatOfTheYearInWhichTheRaceIsHeld)
{
    race_->changeRecord([](common::RegistreCursa& record) { record.dataCursa = "03/01/40"; });
    race_->store(common::Change::settings, [](platform::Transaction& transaction) {
        transaction.run("UPDATE categorias SET ELITES_SUB23='*' WHERE categoria='CADET'");
    });
    const auto form = open({0, 4});
    test::type(*form, "Texto(6)", "ESP20250131\n");
    EXPECT_EQ(test::control<platform::ChoiceBox>(*form, "ComboCategoria").text(), "CADET  /  ( 2025 - 2024 )");
    EXPECT_TRUE(test::control<QLabel>(*form, "Label3").text().startsWith("15 "));
}

TEST_F(FormEntradaDadesTest, AProposedCategoryFollowsTheSexAndAChosenOneStays)
{
    const auto form = open({0, 4});
    const auto category = [&] { return test::control<platform::ChoiceBox>(*form, "ComboCategoria").text(); };
    test::type(*form, "Texto(6)", "ESP19960131\n");
    const QString men = category();
    test::click(*form, "Option4(1)");
    EXPECT_TRUE(men.startsWith("ELITE") && category().startsWith("F-ELI"));
    EXPECT_TRUE(test::find(*form, "ComboCategoria")->hasFocus()) << "the next Enter leads on to the club";
    test::choose(*form, "ComboCategoria", men);
    EXPECT_TRUE(test::find(*form, "Texto(7)")->hasFocus()) << "one Enter chooses and leads on";
    test::click(*form, "Option4(1)");
    EXPECT_EQ(category(), men) << "a woman may ride among the men";

    const auto next = open({0, 5});
    test::type(*next, "Texto(6)", "ESP19960131\n");
    test::typeOn("19960131\n");
    test::click(*next, "Option4(1)");
    EXPECT_TRUE(test::control<platform::ChoiceBox>(*next, "ComboCategoria").text().startsWith("F-ELI"))
        << "a date that was typed into the list has chosen nothing";
}

TEST_F(FormEntradaDadesTest, ClosingAsksBeforeItDropsWhatWasTyped)
{
    test::Clerk clerk;
    auto form = open({0, 4});
    test::press(Qt::Key_Escape);
    EXPECT_FALSE(form->isVisible());

    form = open({0, 4});
    test::type(*form, "Texto(1)", "joan");
    clerk.answers(text::dropTypedRider, Answer::no);
    test::press(Qt::Key_Escape);
    EXPECT_TRUE(form->isVisible());
    clerk.answers(text::dropTypedRider, Answer::no);
    EXPECT_FALSE(form->close());
    test::click(*form, "botoNoValidar");
    EXPECT_FALSE(form->isVisible());
}

TEST_F(FormEntradaDadesTest, ALicenceOfTheMasterNeedsTwoEnters)
{
    Rider holder = test::someRiders(9).back();
    holder.dorsal = 0;
    holder.hora = "31/12/2999";
    masters_->store([&](platform::Transaction& t) { racedata::afegeixCorredor(t, "master", holder); });
    const auto form = open({0, 57});
    test::type(*form, "Texto(4)", holder.llicencia + '\n');
    EXPECT_EQ(textOf(*form, 2), holder.cognom1);
    EXPECT_TRUE(test::find(*form, "Label5")->isVisible()) << "his sanction, before he is stored";
    masters_->store([](platform::Transaction& t) { t.run("UPDATE master SET hora=''"); });
    test::press(Qt::Key_Return);
    EXPECT_FALSE(form->isVisible());
    ASSERT_EQ(riders().size(), 4u);
    EXPECT_EQ(riders().back().dorsal, 57);
}

TEST_F(FormEntradaDadesTest, ATakenNumberIsSaidInTheWindowAndKeepsTheFocus)
{
    const auto form = open({0, 4});
    test::type(*form, "Texto(0)", "2\n");
    EXPECT_EQ(textOf(*form, 0), "4") << "the next free one";
    EXPECT_EQ(QApplication::focusWidget()->objectName(), "Texto(0)");
    EXPECT_TRUE(form->said().contains("2 - Roca"));
    test::press(Qt::Key_Return);
    EXPECT_EQ(QApplication::focusWidget()->objectName(), "Texto(1)");

    test::Clerk clerk;
    clerk.answers(text::jaEstaInscritVolsMarcarCom, Answer::yes);
    test::type(*form, "Texto(4)", riders()[1].llicencia + '\n');
    EXPECT_EQ(textOf(*form, 4), "");
    EXPECT_EQ(QApplication::focusWidget()->objectName(), "Texto(4)");
    EXPECT_EQ(riders()[1].preinscrito, "X");

    test::type(*form, "Texto(0)", "3");
    test::click(*form, "botoValidarDades");
    test::typeOn("57");
    EXPECT_EQ(textOf(*form, 0), "57") << "the proposed one is typed over";
}

TEST_F(FormEntradaDadesTest, WhoIsRegisteredAlreadyIsNotEnteredAgainByWhoeverTypesOn)
{
    const Rider entered = riders()[1];
    const struct {
        QString typed;
        const char* box;
        bool asks;
    } cases[] = {
        {"90\nMarc\nRoca\nVidal\n" + entered.llicencia + '\n', "Texto(4)", true},
        {"90\nMarc\nRoca\nVidal\n\n" + entered.DNI + '\n', "Texto(5)", false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.box);
        test::Clerk clerk;
        if (c.asks)
            clerk.answers(text::jaEstaInscritVolsMarcarCom, Answer::no);
        const auto form = open({0, 4});
        test::type(*form, "Texto(0)", c.typed);
        EXPECT_EQ(test::control<QLineEdit>(*form, c.box).text(), "");
        for (const char* behind : {"\n", "ESP20040311\n", "\n", "20040311\n", "C.C. Mas\n", "C.C. Mas\n", "\n", "\n"}) {
            test::typeOn(behind);
            EXPECT_EQ(QApplication::focusWidget()->objectName(), c.box) << behind;
            EXPECT_TRUE(form->said().contains("Roca")) << form->said().toStdString();
        }
        EXPECT_EQ(textOf(*form, 6) + textOf(*form, 7), "");
        EXPECT_EQ(riders().size(), 3u);

        test::type(*form, c.box, "38123456Z\n");
        EXPECT_EQ(form->said(), "");
        EXPECT_NE(QApplication::focusWidget()->objectName(), c.box);
    }
}

TEST_F(FormEntradaDadesTest, WhatIsTypedOnDoesNotAnswerTheQuestionOnARepeatedLicence)
{
    const test::BusyOfficial official({[] { test::typeOn("38123456S\n"); }});
    const auto form = open({0, 4});
    test::type(*form, "Texto(4)", riders()[1].llicencia + '\n');
    EXPECT_EQ(official.asked().size(), 1);
    EXPECT_EQ(textOf(*form, 4) + textOf(*form, 5), "");
}

TEST_F(FormEntradaDadesTest, WhoWasBornOnTheDayOfAnotherKeepsHisBirthDateWhenTheRemarkIsPutAway)
{
    race_->store(common::Change::riders,
        [](platform::Transaction& t) { t.run("UPDATE master SET codiUCI='ESP19970701' WHERE dorsal=2"); });
    const auto form = open({0, 4});
    test::type(*form, "Texto(0)", "\nAnna\nGil\n\n\n50111222\n\n19970701\n");
    EXPECT_TRUE(form->said().contains("mateix codi UCI")) << form->said().toStdString();
    test::press(Qt::Key_Escape);
    EXPECT_EQ(form->said(), "");
    EXPECT_EQ(textOf(*form, 6), "ESP19970701");
}

TEST_F(FormEntradaDadesTest, ANamesakeIsToldOf)
{
    race_->store(common::Change::riders,
        [](platform::Transaction& t) { t.run("UPDATE master SET codiUCI='ESP19970701' WHERE dorsal=2"); });
    for (const char* birth : {"1999", "19970701"}) { // the second one has been remarked on at its box
        const auto form = open({0, 4});
        test::type(*form, "Texto(0)", QString("\nMarc\nRoca\nVidal\n38123456\n\n\n%1\n\nC.C. Mas\n\n").arg(birth));
        test::Clerk clerk;
        clerk.reads("amb aquest nom: dorsal 2, Roca, Marc");
        test::press(Qt::Key_Return);
        EXPECT_FALSE(form->isVisible());
        race_->store(
            common::Change::riders, [](platform::Transaction& t) { t.run("DELETE FROM master WHERE dorsal=4"); });
    }
}

TEST_F(FormEntradaDadesTest, ATakenBibIsSaidAlsoWhenTabLeadsOnUntilItIsPutRight)
{
    const auto form = open({0, 4});
    test::type(*form, "Texto(0)", "2");
    test::press(Qt::Key_Tab);
    test::typeOn("Pau\n");
    EXPECT_TRUE(form->said().contains("2 - Roca")) << form->said().toStdString();
    test::type(*form, "Texto(0)", "57");
    test::press(Qt::Key_Tab);
    EXPECT_EQ(form->said(), "");
}

TEST_F(FormEntradaDadesTest, ARefusedSaveKeepsTheRiderAndWhatWasTyped)
{
    const auto all = riders();
    const auto form = open({all[0].id}, {all[0].id, all[1].id, all[2].id});
    test::type(*form, "Texto(1)", " ");
    {
        test::Clerk clerk;
        clerk.answers(text::dadesHanEstatModificadesVolGravarles, Answer::ok);
        test::click(*form, "boto3");
    }
    EXPECT_EQ(textOf(*form, 4), all[0].llicencia);
    EXPECT_FALSE(form->said().isEmpty());

    test::type(*form, "Texto(1)", "jan");
    for (const auto& [answer, name] : {std::pair(Answer::cancel, all[0].nom), std::pair(Answer::ok, QString("Jan"))}) {
        test::Clerk clerk;
        clerk.answers(text::dadesHanEstatModificadesVolGravarles, answer);
        test::click(*form, "boto4");
        EXPECT_EQ(textOf(*form, 4), all[2].llicencia);
        EXPECT_EQ(riders()[0].nom, name);
        test::click(*form, "boto1");
        test::type(*form, "Texto(1)", "jan");
    }
}

TEST_F(FormEntradaDadesTest, WhatAQuickEntryFillsInGivesWayToWhatIsTypedAndAChosenCategoryStays)
{
    const auto form = open({.dorsal = 57});
    const auto& category = test::control<platform::ChoiceBox>(*form, "ComboCategoria");
    const QString chosen = category.itemText(1);
    test::choose(*form, "ComboCategoria", chosen);
    test::type(*form, "Texto(0)", "\n");
    test::click(*form, "Command3");
    test::typeOn("Pau\n");
    test::click(*form, "Texto(2)");
    test::typeOn("MAS\n");
    EXPECT_EQ(category.text(), chosen);
    test::click(*form, "botoValidarDades");
    EXPECT_EQ(riders().back().nom + u' ' + riders().back().cognom1, "Pau MAS");
}

TEST_F(FormEntradaDadesTest, AProposedBibGivesWayToAnotherTableAndATypedOneIsRefused)
{
    for (const bool isNextBib : {true, false}) {
        const int bib = int(riders().size()) + 1;
        const auto form = open({.dorsal = bib, .isNextBib = isNextBib});
        test::click(*form, "Command3"); // fills what is missing
        test::type(*form, "Texto(7)", "C.C. Mas");
        race_->store(common::Change::riders, [&](platform::Transaction& transaction) {
            Rider other = test::someRiders(bib).back();
            racedata::afegeixCorredor(transaction, "master", other);
        });
        test::Clerk clerk;
        if (isNextBib)
            clerk.reads(text::otherBibInEvent.with("Corredor, Desconocido", bib, bib + 1));
        test::click(*form, "botoValidarDades");
        EXPECT_EQ(form->isVisible(), !isNextBib);
        if (!isNextBib) {
            test::press(Qt::Key_Return);
            EXPECT_EQ(QApplication::focusWidget()->objectName(), "botoValidarDades")
                << "past the boxes that are filled";
        }
    }
}

TEST_F(FormEntradaDadesTest, WhoWearsATypedBibInAnotherRaceIsNamedBesideTheNextBox)
{
    race_->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    const auto form = open({.dorsal = 4, .categories = common::CategorySet({"ELITE"}), .isNextBib = true});
    test::type(*form, "Texto(0)", "2\njan\n");
    EXPECT_TRUE(form->said().contains("2 - Roca,Marc (Cursa 2)")) << form->said().toStdString();
    EXPECT_EQ(textOf(*form, 0) + u' ' + textOf(*form, 1), "2 Jan");
}

TEST_F(FormEntradaDadesTest, WhoseBibGaveWayToASlipInHisCategoryIsTold)
{
    race_->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'F-ELI')"); });
    const auto form = open({.dorsal = 4, .categories = common::CategorySet({"F-ELI"}), .isNextBib = true});
    test::type(*form, "Texto(0)", "1\n");
    test::click(*form, "Command3");
    test::Clerk clerk;
    const auto store = [&](const char* categoria) {
        QComboBox& category = test::control<QComboBox>(*form, "ComboCategoria");
        test::choose(*form, "ComboCategoria", category.itemText(category.findText(categoria, Qt::MatchStartsWith)));
        test::click(*form, "Command1");
    };
    store("ELITE");
    EXPECT_EQ(textOf(*form, 0), "4");
    clerk.reads(text::otherBibInEvent.with("Corredor, Desconocido", 1, 4));
    store("F-ELI");
    EXPECT_EQ(riders().back().dorsal, 4);
}

TEST_F(FormEntradaDadesTest, BehindARefusalEnterLeadsThroughAllThatIsMissing)
{
    const auto form = open({0, 4});
    test::type(*form, "Texto(7)", "C.C. Mas");
    test::click(*form, "botoValidarDades");
    QStringList boxes;
    for (const char* typed : {"joan\n", "100\n", "38123456z\n", "1988\n", "\n", "\n"}) {
        boxes.append(QApplication::focusWidget()->objectName());
        test::typeOn(typed);
        EXPECT_EQ(form->said(), "") << typed;
    }
    EXPECT_EQ(boxes.join(u' '), "Texto(1) Texto(4) Texto(5) Texto(6) ComboCategoria botoValidarDades");
    EXPECT_FALSE(form->isVisible());
    const Rider rider = riders().back();
    EXPECT_EQ(
        rider.nom + u' ' + rider.llicencia + u' ' + rider.DNI + u' ' + rider.codiUCI, "Joan 100 38123456Z ESP1988");
}

TEST_F(FormEntradaDadesTest, WhatWasMissingIsSaidUntilTheBoxIsFilledAndLeft)
{
    const auto form = open({0, 4});
    test::click(*form, "botoValidarDades");
    const QString missing = form->said();
    EXPECT_FALSE(missing.isEmpty());
    test::press(Qt::Key_Tab);
    EXPECT_EQ(form->said(), missing) << "left empty";
    test::type(*form, "Texto(1)", "joan");
    EXPECT_EQ(form->said(), missing) << "not left yet";
    test::press(Qt::Key_Tab);
    EXPECT_EQ(form->said(), "");

    test::type(*form, "Texto(4)", "100");
    test::click(*form, "botoValidarDades");
    EXPECT_EQ(form->said(), missing) << "the next one";
    test::press(Qt::Key_Return);
    EXPECT_EQ(form->said(), missing) << "behind an Enter too many";
}

TEST_F(FormEntradaDadesTest, LookingThroughTheBoxesChangesNothing)
{
    race_->store(common::Change::riders, [](platform::Transaction& t) {
        t.run("UPDATE master SET sexe='F', categoria='DONES', abrClub='XYZ', pagat='N', copa=' ', "
              "caducitat='2017-01-01', pasat='N'");
    });
    const auto before = riders();
    const auto form = open({before[0].id}, {before[0].id, before[1].id});
    for (int box = 0; box < 45; ++box)
        test::press(Qt::Key_Tab);
    const test::Clerk clerk; // whom nobody asks
    test::click(*form, "boto3");
    EXPECT_EQ(textOf(*form, 4), before[1].llicencia);
    test::click(*form, "botoValidarDades");
    EXPECT_FALSE(form->isVisible());
    EXPECT_EQ(riders()[0], before[0]);
}

TEST_F(FormEntradaDadesTest, TheClubListOpensWithShiftAloneAndBringsTheSponsor)
{
    Rider holder = test::someRiders(1).front();
    holder.club = "C.C. MAS";
    holder.publicitat = "FORN MAS";
    masters_->store([&](platform::Transaction& t) { racedata::afegeixCorredor(t, "master", holder); });
    const auto form = open({riders()[0].id});
    test::type(*form, "Texto(7)", "mas");
    QWidget* box = QApplication::focusWidget();
    QTest::keyPress(box, Qt::Key_Shift);
    QTest::keyClick(box, 'S', Qt::ShiftModifier);
    QTest::keyRelease(box, Qt::Key_Shift);
    EXPECT_EQ(QApplication::activeWindow(), form.get()) << "a capital was typed";
    test::press(Qt::Key_Backspace);
    QTest::keyClick(box, Qt::Key_Shift);
    test::opened("FormSelEquips");
    test::press(Qt::Key_Return);
    EXPECT_EQ(textOf(*form, 7) + textOf(*form, 8) + textOf(*form, 9), "C.C. MASFORN MASFOR");
    QTest::keyClick(test::find(*form, "Texto(8)"), Qt::Key_Control);
    EXPECT_TRUE(test::opened("FormSelEquips").windowTitle().contains("(FORN MAS)"));
}

TEST_F(FormEntradaDadesTest, WhatFollowsFromABoxFollowsWhenAButtonIsClickedToo)
{
    race_->store(common::Change::riders, [](platform::Transaction& t) { t.run("UPDATE master SET publicitat=club"); });
    const auto form = open({riders()[0].id});
    test::type(*form, "Texto(7)", "Penya Olot");
    test::click(*form, "botoValidarDades");
    EXPECT_EQ(riders()[0].publicitat + u' ' + riders()[0].abrClub, "PENYA OLOT PEN");
}

TEST_F(FormEntradaDadesTest, WhoeverFillsTheBoxesWithTheMouseGetsNationAndCategoryToo)
{
    for (const auto& [name, code] : {std::pair("joan", "ESP19960131"), {"pau", ""}}) {
        SCOPED_TRACE(name);
        const auto form = open({0, int(riders().size()) + 1});
        const QString number = QString::number(100 + riders().size());
        for (const auto& [box, typed] :
            {std::pair("Texto(1)", QString(name)), {"Texto(4)", number}, {"Texto(6)", code}, {"Texto(7)", "C.C. Mas"}})
            test::type(*form, box, typed);
        test::click(*form, "botoValidarDades");
        ASSERT_FALSE(form->isVisible()) << form->said().toStdString();
        const Rider rider = riders().back();
        EXPECT_EQ(rider.nacio + u' ' + rider.categoria + rider.sexe, "ESP ELITEM");
        EXPECT_EQ(rider.codiUCI, *code ? code : number);
    }
}

TEST_F(FormEntradaDadesTest, KeysLeadRoundTheBoxesAndWriteOverNothing)
{
    const auto form = open({0, 4});
    test::press(Qt::Key_Tab);
    test::typeOn("jan\ngüe\n");
    test::press(Qt::Key_Up);
    test::typeOn("ll");
    EXPECT_EQ(textOf(*form, 2), "GÜELL");
    test::type(*form, "Texto(9)", "x");
    test::press(Qt::Key_Down);
    test::typeOn("57");
    EXPECT_EQ(textOf(*form, 0), "57") << "only the proposed bib gives way";
    test::press(Qt::Key_Up);
    EXPECT_EQ(QApplication::focusWidget()->objectName(), "Texto(9)");
    QTest::mouseDClick(QApplication::focusWidget(), Qt::LeftButton);
    EXPECT_EQ(QApplication::focusWidget()->objectName(), "ComboProvincia");
}

TEST_F(FormEntradaDadesTest, TabLeadsFromBoxToBoxAndShiftTabBackTheSameWay)
{
    const auto form = open({0, 4});
    const auto focus = [] { return QApplication::focusWidget()->objectName(); };
    const auto roundWith = [&](Qt::KeyboardModifiers modifiers) {
        QStringList controls;
        do {
            controls.append(focus());
            test::press(Qt::Key_Tab, modifiers);
        } while (focus() != "Texto(0)");
        return controls;
    };
    const QStringList there = roundWith({});
    QStringList back = roundWith(Qt::ShiftModifier);
    std::reverse(back.begin() + 1, back.end());
    EXPECT_EQ(there, back) << there.join(u' ').toStdString() << '\n' << back.join(u' ').toStdString();
    EXPECT_EQ(there.mid(5, 5).join(u' '), "Texto(5) ComboNacio Texto(6) ComboCategoria Texto(7)");
    EXPECT_TRUE(there.contains("Check3") && there.contains("Command5(1)"));
}

TEST_F(FormEntradaDadesTest, WhatWasSoughtInTheListIsTypedAgainInItsPlace)
{
    for (const auto& [sought, box, typed] : {std::tuple("cam", 2, "CAMPS"), {"41554339", 5, "41554339Z"}}) {
        const auto form = open({0, 4, sought});
        test::find(*form, QString("Texto(%1)").arg(box))->setFocus(Qt::TabFocusReason);
        test::typeOn(typed);
        EXPECT_EQ(textOf(*form, box), typed);
    }
}

TEST_F(FormEntradaDadesTest, ChangesAreMarkedUntilTheyAreRestored)
{
    race_->store(common::Change::riders,
        [](platform::Transaction& t) { t.run("UPDATE master SET abrClub='XYZ', caducitat='2117-01-01'"); });
    const auto form = open({riders()[0].id});
    const auto isMarked
        = [&](const char* box, const char* state) { return test::find(*form, box)->property(state).toBool(); };
    EXPECT_EQ(textOf(*form, 15), "");
    test::type(*form, "Texto(8)", "forn\n");
    test::type(*form, "Texto(15)", "2020-01-01\n");
    EXPECT_EQ(textOf(*form, 9), "FOR");
    EXPECT_TRUE(isMarked("Texto(9)", "changed"));
    EXPECT_TRUE(isMarked("Texto(15)", "expired"));
    test::click(*form, "botoRestaurar");
    EXPECT_EQ(textOf(*form, 9), "XYZ");
    EXPECT_FALSE(isMarked("Texto(9)", "changed") || isMarked("Texto(15)", "expired"));
}

TEST_F(FormEntradaDadesTest, WhoHasArrivedIsMarkedAsAbsentOnlyAfterAYes)
{
    race_->store(common::Change::finishes,
        [](platform::Transaction& transaction) { transaction.run("UPDATE master SET retirat='' WHERE dorsal=1"); });
    test::Clerk clerk;
    const auto mark = [&](int rider) {
        const auto form = open({riders()[size_t(rider)].id});
        test::click(*form, "Check4");
        test::click(*form, "Command1");
        return riders()[size_t(rider)].didNotStart();
    };
    clerk.answers(text::deletionTakesResults, Answer::cancel);
    EXPECT_FALSE(mark(0));
    clerk.answers(text::deletionTakesResults, Answer::ok);
    EXPECT_TRUE(mark(0));
    EXPECT_TRUE(mark(1)) << "unasked, as he has not arrived";
}

TEST_F(FormEntradaDadesTest, AutomaticHoldsForOneRiderOnly)
{
    const auto all = riders();
    for (Rider holder : {all[0], all[1]}) {
        holder.dorsal += 100;
        holder.club = "C.C. MAS";
        masters_->store([&](platform::Transaction& t) { racedata::afegeixCorredor(t, "master", holder); });
    }
    test::Clerk clerk;
    clerk.answers(text::compteOpcioModificaraAutomaticamentTotes, Answer::ok);
    const auto form = open({all[0].id}, {all[0].id, all[1].id});
    test::click(*form, "Command1");
    test::click(test::opened("taulaPresentacio"), "Command5");
    EXPECT_EQ(riders()[0].club, "C.C. MAS");
    EXPECT_EQ(riders()[0].dorsal, all[0].dorsal);

    test::click(*form, "boto3");
    test::click(*form, "botoValidarDades");
    test::opened("taulaPresentacio").close();
    test::waitUntil([&] { return !form->isVisible(); });
    EXPECT_EQ(riders()[1].club, all[1].club);
    EXPECT_EQ(masters_->find(racedata::Field::llicencia, all[1].llicencia)->club, "C.C. MAS");
}

TEST_F(FormEntradaDadesTest, WhereMasterAndEntryDifferTheOperatorChooses)
{
    const Rider entered = riders()[0];
    Rider holder = entered;
    holder.cognom1 = "Vidal i Mas";
    masters_->store([&](platform::Transaction& t) { racedata::afegeixCorredor(t, "master", holder); });
    const std::pair<const char*, QString> answers[]
        = {{"Command2", entered.cognom1}, {"Command4", entered.cognom1}, {"Command1", holder.cognom1}};
    for (const auto& [button, surname] : answers) {
        const auto form = open({entered.id});
        test::click(*form, "botoValidarDades");
        test::click(test::opened("taulaPresentacio"), button);
        test::waitUntil([&] { return !form->isVisible(); });
        EXPECT_EQ(riders()[0].cognom1, surname) << button;
        EXPECT_EQ(masters_->find(racedata::Field::llicencia, entered.llicencia)->cognom1, holder.cognom1);
    }
}

}
