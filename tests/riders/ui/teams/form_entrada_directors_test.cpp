#include "riders/ui/teams/form_entrada_directors.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/clubs/team_table.h"
#include "racedata/entries/registration.h"
#include "riders/teams/team_listings.h"
#include "riders/texts.h"
#include "support/desk/clerk.h"
#include "support/desk/hands.h"
#include "support/office.h"

namespace riders {

class FormEntradaDirectorsTest : public test::Office {
protected:
    void SetUp() override
    {
        Office::SetUp();
        race_ = race(5);
        race_->store(common::Change::riders, [&](platform::Transaction& transaction) {
            transaction.run("UPDATE master SET club='C.C. MAS' WHERE dorsal=1");
            transaction.run("UPDATE master SET club='U.C. C.C. MAS' WHERE dorsal>1");
            racedata::gravaEquips(transaction, *race_);
        });
    }

    QString director(const QString& club) const
    {
        const auto teams = racedata::readRows<racedata::Team>(
            race_->database(), "equips", racedata::allColumns<racedata::Team>(), "WHERE club=?", {club});
        return teams.at(0).nomDirector + '/' + teams.at(0).cognomDirector + '/' + teams.at(0).llicencia;
    }

    std::shared_ptr<common::Race> race_;
    test::Clerk clerk_;
};

TEST_F(FormEntradaDirectorsTest, EveryMoveStoresTheDirectorOfTheTeamShown)
{
    FormEntradaDirectors form(race_, {}, nullptr);
    test::show(form);
    test::type(form, "Text1(0)", "anna\nd'arc");
    test::choose(form, "Combo1", "U.C. C.C. MAS");
    EXPECT_EQ(director("C.C. MAS"), "Anna/D´arc/");
    test::type(form, "Text1(0)", "po");
    test::press(Qt::Key_Down);
    EXPECT_EQ(director("U.C. C.C. MAS"), "Po//");
    test::press(Qt::Key_Up);
    test::typeOn("l");
    test::click(form, "botoPrimerRegistre");
    EXPECT_EQ(director("U.C. C.C. MAS"), "Pol//");
    test::type(form, "Text1(2)", "100");
    form.close();
    EXPECT_FALSE(form.isVisible());
    EXPECT_EQ(platform::readLines(race_->file("Directors.txt"))->mid(0, 4),
        QStringList({"C.C. MAS", "100", "Anna", "D´arc"}));
}

TEST_F(FormEntradaDirectorsTest, SaysThatATeamWhoseDirectorIsTypedHasAnotherNameByNow)
{
    FormEntradaDirectors form(race_, {}, nullptr);
    test::show(form);
    race_->store(common::Change::riders,
        [](platform::Transaction& transaction) { racedata::canviaNomEquip(transaction, "C.C. MAS", "C.C. PUIG"); });
    test::type(form, "Text1(0)", "anna\n");
    EXPECT_EQ(form.said(), text::teamIsGone.with("C.C. MAS"));
    test::choose(form, "Combo1", "U.C. C.C. MAS");
    test::type(form, "Text1(0)", "pol\n");
    EXPECT_EQ(director("U.C. C.C. MAS"), "Pol//");
    test::choose(form, "Combo1", "C.C. MAS");
    test::type(form, "Text1(0)", "joan");
    EXPECT_FALSE(form.close()) << "nobody would read it";
    EXPECT_EQ(form.said(), text::teamIsGone.with("C.C. MAS"));
    EXPECT_TRUE(form.close());
}

TEST_F(FormEntradaDirectorsTest, TwoComputersFillTheBoxesOfOneTeam)
{
    FormEntradaDirectors form(race_, {}, nullptr);
    test::show(form);
    race_->store(common::Change::riders, [](platform::Transaction& transaction) {
        transaction.run("UPDATE equips SET nomDirector='Joan',cognomDirector='Roca'");
    });
    test::type(form, "Text1(2)", "100\n");
    EXPECT_EQ(director("C.C. MAS"), "Joan/Roca/100");
    form.close();
    const auto printed = platform::readLines(platform::joined(installation().folders().impresio, directorsFile));
    EXPECT_EQ(printed->filter("Roca,Joan").size(), 2);
}

TEST_F(FormEntradaDirectorsTest, ADirectorIsFoundAmongTheStaff)
{
    racedata::Masters(installation()).store([](platform::Transaction& transaction) {
        for (const char* const category : {"ELITE", "DIRIG"}) {
            racedata::Rider holder;
            holder.nom = category;
            holder.cognom1 = "GÜELL";
            holder.categoria = category;
            holder.DNI = "46";
            racedata::afegeixCorredor(transaction, "master", holder);
        }
    });
    FormEntradaDirectors form(race_, {}, nullptr);
    test::show(form);
    test::type(form, "Text1(1)", "gu");
    test::click(form, "Command2");
    test::opened("FormSelCognoms");
    test::press(Qt::Key_Return);
    test::click(form, "botoUltimRegistre");
    EXPECT_EQ(director("C.C. MAS"), "DIRIG/GÜELL/46");
}

}
