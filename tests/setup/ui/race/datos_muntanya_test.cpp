#include "setup/ui/race/datos_muntanya.h"

#include "common/series/series_record.h"
#include "common/texts.h"
#include "platform/files/paths.h"
#include "platform/ui/boxes/choice_box.h"
#include "racedata/ranking/passes.h"
#include "support/desk/clerk.h"
#include "support/desk/hands.h"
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
    test::type(window, "Text1", "2\nColl de Vallserena\nAlt de la Perdiu\n");
    EXPECT_EQ(window.focusWidget()->objectName(), "Command3");
    test::control<platform::ChoiceBox>(window, "Combo1(0)").setText("FC");
    test::click(window, "Command3");
    untilGone();
    const QString stored = QString("02") + QString("Coll De Vallserena").leftJustified(33) + "FC"
        + QString("Alt De La Perdiu").leftJustified(33) + "3ª";
    EXPECT_EQ(race_->record().passosMuntanya, stored);
    EXPECT_EQ(race_->record().fitxersMuntanya, "SS") << "whatever seconds the series gives";

    QWidget& again = open(0);
    EXPECT_EQ(test::control<QLineEdit>(again, "Text1").selectedText(), "2") << "another number replaces it";
    EXPECT_EQ(test::control<QLineEdit>(again, "Text2(1)").text(), "Alt De La Perdiu");
    test::type(again, "Text2(0)", "X");
    test::click(again, "Command4");
    test::click(again, "Command3");
    untilGone();
    EXPECT_EQ(race_->record().passosMuntanya, stored);
}

TEST_F(DatosMuntanyaTest, APassFromAnotherComputerStays)
{
    const auto& mountain = passClassifications().front();
    const auto titles = [&] {
        QStringList all;
        for (const PassSetting& pass : readPasses(race_->record(), mountain))
            all << pass.nom;
        return all.join(u' ');
    };
    common::Race other(installation(), race_->folder());
    for (const bool isTouched : {false, true}) {
        SCOPED_TRACE(isTouched);
        storePasses(*race_, mountain, {{"A"}});
        QWidget& window = open(0);
        other.lookForForeignChanges();
        storePasses(other, mountain, {{"A"}, {"B"}});
        if (isTouched)
            test::type(window, "Text2(0)", "Gran");
        test::click(window, "Command3");
        EXPECT_EQ(window.isVisible(), isTouched);
        EXPECT_EQ(titles(), "A B");
        if (isTouched)
            test::click(window, "Command4"), test::click(window, "Command3");
        untilGone();
        EXPECT_EQ(titles(), "A B");
    }
}

TEST_F(DatosMuntanyaTest, WhatWasEnteredAtAPassFollowsItsNewNameAndNumber)
{
    using racedata::PassOrder;
    const struct {
        std::vector<const char*> before; ///< at the first rider 7 was entered, at the second rider 8
        std::vector<const char*> typed;
        std::map<size_t, std::pair<const char*, const char*>> after; ///< by pass, from 0: its file and who is there
    } cases[] = {
        {{"Ombradel", "Puigdaura"}, {"Ombradell", "Vallserena", "Puigdaura"},
            {{0, {"MV1 -  Ombradell.pas", "7"}}, {2, {"MV3 -  Puigdaura.pas", "8"}}}},
        {{"Alt de la Perdiu", "Coll"}, {"Coll", "Alt de la Perdiu"},
            {{0, {"MV1 -  Coll.pas", "8"}}, {1, {"MV2 -  Alt De La Perdiu.pas", "7"}}}},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.typed.front());
        race_ = race(0, each.before.front());
        race_->changeRecord([&](common::RegistreCursa& record) {
            record.metesVolants
                = common::PassList{{{each.before[0], ""}, {each.before[1], ""}}}.text(common::PassList::Kind::plain);
        });
        const auto order = [&](size_t pass, const char* rider) {
            return PassOrder{passesOf(race_->record(), racedata::Special::metesVolants)[pass].title, {{rider, 3}}};
        };
        order(0, "7").write(race_->file(QString("MV1 -  %1.pas").arg(each.before[0])));
        order(1, "8").write(race_->file(QString("MV2 -  %1.pas").arg(each.before[1])));
        QWidget& window = open(1);
        test::type(window, "Text1", QString::number(each.typed.size()));
        for (size_t place = 0; place < each.typed.size(); ++place)
            test::type(window, QString("Text2(%1)").arg(place), each.typed[place]);
        test::click(window, "Command3");
        untilGone();
        for (const auto& [pass, stored] : each.after)
            EXPECT_EQ(PassOrder::read(race_->file(stored.first)), order(pass, stored.second)) << stored.first;
        EXPECT_EQ(platform::fileNames(race_->folder(), "*.pas").size(), 2) << "nobody was entered at a new one";
    }
}

TEST_F(DatosMuntanyaTest, AClimbOfAnotherCategoryGivesItsPoints)
{
    using racedata::PassOrder;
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
    const PassOrder higher{
        racedata::passesOf(race_->record(), racedata::Special::muntanya)[0].title, {{"7", 5}, {"8", 2}}};
    EXPECT_EQ(PassOrder::read(race_->file("MU1 -  Coll.pas")), higher);
}

TEST_F(DatosMuntanyaTest, MorePassesThanFitAreRefusedWithoutEnterToo)
{
    for (const char* const typed : {"9", "12"}) {
        QWidget& window = open(1);
        test::type(window, "Text1", typed);
        test::click(window, "Command3");
        EXPECT_TRUE(test::find(window, "Text1")->hasFocus());
        EXPECT_EQ(race_->record().metesVolants, "");
        test::Clerk clerk;
        clerk.answers(text::leaveUnstored, platform::Answer::yes);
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
