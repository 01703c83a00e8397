#include "setup/ui/race/datos_muntanya.h"

#include "common/series/series_record.h"
#include "platform/files/paths.h"
#include "platform/ui/controls/choice_box.h"
#include "racedata/ranking/passes.h"
#include "support/hands.h"
#include "support/office.h"

#include <QCheckBox>
#include <QLineEdit>

namespace setup {

class DatosMuntanyaTest : public test::Office {
protected:
    void SetUp() override
    {
        Office::SetUp();
        race_ = race(0);
        test::show(opener_);
    }

    QWidget& open(int classification)
    {
        gone_ = false;
        platform::Window::open(
            new Datos_Muntanya(race_, classification, {&opener_, [this] { gone_ = true; }}, &opener_));
        return test::opened("Datos_Muntanya");
    }
    void untilGone()
    {
        test::waitUntil([this] { return gone_; });
    }

    std::shared_ptr<common::Race> race_;
    platform::Window opener_{"FormProva"};
    bool gone_ = false;
};

TEST_F(DatosMuntanyaTest, ClimbsAreTypedStoredAndFoundAgain)
{
    QWidget& window = open(0);
    test::type(window, "Text1", "2\nColl de Vallserena\n");
    EXPECT_EQ(window.focusWidget()->objectName(), "Combo1(0)");
    test::control<platform::ChoiceBox>(window, "Combo1(0)").setText("FC");
    test::press(Qt::Key_Return);
    EXPECT_EQ(window.focusWidget()->objectName(), "Text2(1)");
    test::type(window, "Text2(1)", "Alt de la Perdiu");
    test::click(window, "Command3");
    untilGone();
    const QString stored = QString("02") + QString("Coll De Vallserena").leftJustified(33) + "FC"
        + QString("Alt De La Perdiu").leftJustified(33) + "3ª";
    EXPECT_EQ(race_->record().passosMuntanya, stored);
    EXPECT_EQ(race_->record().fitxersMuntanya, "NN");

    QWidget& again = open(0);
    EXPECT_EQ(test::control<QLineEdit>(again, "Text2(1)").text(), "Alt De La Perdiu");
    test::type(again, "Text2(0)", "X");
    test::click(again, "Command4");
    test::click(again, "Command3");
    untilGone();
    EXPECT_EQ(race_->record().passosMuntanya, stored);
}

TEST_F(DatosMuntanyaTest, WhatWasEnteredAtAPassFollowsItsNewNameAndNumber)
{
    using racedata::PassOrder;
    race_->changeRecord([](common::RegistreCursa& record) {
        record.metesVolants
            = common::PassList{{{"Ombradel", ""}, {"Puigdaura", ""}}}.text(common::PassList::Kind::plain);
    });
    PassOrder{"Meta volant de :  Ombradel", {{"7", 3}}}.write(race_->file("MV1 -  Ombradel.pas"));
    PassOrder{"Meta volant de :  Puigdaura", {{"8", 3}}}.write(race_->file("MV2 -  Puigdaura.pas"));
    QWidget& window = open(1);
    test::type(window, "Text1", "3");
    test::type(window, "Text2(0)", "Ombradell");
    test::type(window, "Text2(1)", "Vallserena");
    test::type(window, "Text2(2)", "Puigdaura");
    test::click(window, "Command3");
    untilGone();
    const auto title
        = [&](racedata::Special kind, size_t pass) { return racedata::passesOf(race_->record(), kind)[pass].title; };
    const PassOrder corrected{title(racedata::Special::metesVolants, 0), {{"7", 3}}},
        later{"Meta volant de :  Puigdaura", {{"8", 3}}};
    EXPECT_EQ(PassOrder::read(race_->file("MV1 -  Ombradell.pas")), corrected);
    EXPECT_EQ(PassOrder::read(race_->file("MV3 -  Puigdaura.pas")), later);
    EXPECT_EQ(platform::fileNames(race_->folder(), "*.pas").size(), 2) << "nobody was entered at the new one";

    race_->changeRecord([](common::RegistreCursa& record) {
        record.passosMuntanya = "01" + QString("Coll").leftJustified(33) + "3ª";
        record.puntsMuntanya3 = "0020301";
        record.puntsMuntanya2 = "0020502";
    });
    PassOrder{"Pas de muntanya 3ª :  Coll", {{"7", 3}, {"8", 1}}}.write(race_->file("MU1 -  Coll.pas"));
    QWidget& climbs = open(0);
    test::control<platform::ChoiceBox>(climbs, "Combo1(0)").setText("2ª");
    test::click(climbs, "Command3");
    untilGone();
    const PassOrder higher{title(racedata::Special::muntanya, 0), {{"7", 5}, {"8", 2}}};
    EXPECT_EQ(PassOrder::read(race_->file("MU1 -  Coll.pas")), higher);
}

TEST_F(DatosMuntanyaTest, TwoPassesChangePlacesWithWhatWasEnteredThere)
{
    using racedata::PassOrder;
    race_->changeRecord([](common::RegistreCursa& record) {
        record.metesVolants
            = common::PassList{{{"Alt de la Perdiu", ""}, {"Coll", ""}}}.text(common::PassList::Kind::plain);
    });
    PassOrder{"Alt", {{"7", 3}}}.write(race_->file("MV1 -  Alt de la Perdiu.pas"));
    PassOrder{"Coll", {{"8", 3}}}.write(race_->file("MV2 -  Coll.pas"));
    QWidget& window = open(1);
    test::type(window, "Text2(0)", "Coll");
    test::type(window, "Text2(1)", "Alt de la Perdiu");
    test::click(window, "Command3");
    untilGone();
    const auto firstAt = [&](const char* file) { return PassOrder::read(race_->file(file))->places[0].dorsal; };
    EXPECT_EQ(firstAt("MV1 -  Coll.pas"), "8");
    EXPECT_EQ(firstAt("MV2 -  Alt De La Perdiu.pas"), "7");
}

TEST_F(DatosMuntanyaTest, MorePassesThanFitAreRefusedWithoutEnterToo)
{
    for (const char* const typed : {"9", "12"}) {
        QWidget& window = open(1);
        test::type(window, "Text1", typed);
        test::click(window, "Command3");
        EXPECT_TRUE(test::find(window, "Text1")->hasFocus());
        EXPECT_EQ(race_->record().metesVolants, "");
        window.close();
        untilGone();
    }
}

TEST_F(DatosMuntanyaTest, SecondsAreAskedForWhereTheSeriesGivesThem)
{
    EXPECT_FALSE(test::find(open(1), "Check1(0)")->isVisible());
    race_->changeRecord([](common::RegistreCursa& record) {
        record.tipusCompeticio = "VOLTES";
        record.metesVolants = "01Ombradell";
    });
    common::changeSeriesRecord(
        platform::folderOf(race_->folder()), [](auto& series) { series.bonifMetesVolants = "0302010000"; });
    test::opened("Datos_Muntanya").close();
    untilGone();
    EXPECT_TRUE(test::control<QCheckBox>(open(1), "Check1(0)").isVisible());
    EXPECT_TRUE(test::control<QCheckBox>(test::opened("Datos_Muntanya"), "Check1(0)").isChecked());
}

}
