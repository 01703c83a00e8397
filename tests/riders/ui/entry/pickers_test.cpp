#include "platform/ui/windows/window.h"
#include "racedata/entries/registration.h"
#include "riders/texts.h"
#include "riders/ui/entry/pick_club.h"
#include "riders/ui/entry/pick_rider.h"
#include "support/desk/clerk.h"
#include "support/desk/hands.h"
#include "support/office.h"

namespace riders {

using racedata::Masters;
using racedata::Rider;

class PickersTest : public test::Office {
protected:
    void SetUp() override
    {
        Office::SetUp();
        masters_ = std::make_shared<Masters>(installation());
        add("master", {"MUÑOZ", "Güell i Mañà", "MUNTANER", "O'Brien", "%", "_", "';--"});
        add("MasterVasco", {"Güell"});
        test::show(opener_);
    }

    void add(const QString& table, const QStringList& surnames)
    {
        masters_->store([&](platform::Transaction& transaction) {
            for (const QString& surname : surnames) {
                Rider rider;
                rider.cognom1 = surname;
                rider.nom = table;
                rider.categoria = surname.startsWith('M') ? "JUNIO" : "ELITE";
                rider.club = surname.startsWith('M') ? "C.C. Mas" : "C.C. Másquefa";
                rider.publicitat = "Taller " + rider.categoria;
                racedata::afegeixCorredor(transaction, table, rider);
            }
        });
    }

    RiderTable general() const { return RiderTable(masters_); }
    RiderTable vasco() const { return RiderTable(masters_, "MasterVasco", "Master Vasco"); }

    /// The surname of whoever is handed back after `act`, "nobody", or nothing without an answer.
    QString picked(const RiderTable& table, const RiderSearch& search, const std::function<void(QWidget&)>& act)
    {
        QString answer;
        pickRider(&opener_, table, search,
            {&opener_,
                [&](const std::optional<PickedRider>& rider) {
                    answer += rider ? rider->rider.cognom1 + (rider->deMasterGeneral ? " (general)" : "") : "nobody";
                }},
            general());
        act(test::opened("FormSelCognoms"));
        test::waitUntil([&] { return !answer.isEmpty(); });
        return answer;
    }

    std::shared_ptr<Masters> masters_;
    platform::Window opener_{"FormProva"};
};

TEST_F(PickersTest, RidersAreFoundAsTyped)
{
    const auto chooseFirst = [](QWidget&) { test::press(Qt::Key_Return); };
    const std::pair<const char*, const char*> cases[] = {
        {"O'B", "O´Brien"},
        {"güell i ma", "Güell i Mañà"},
        {"%", "%"},
        {"_", "_"},
        {"';--", "´;--"},
        {"x", "nobody"},
    };
    for (const auto& [typed, found] : cases) {
        SCOPED_TRACE(typed);
        EXPECT_EQ(picked(general(), {RiderSearch::By::cognom, typed}, chooseFirst), found);
    }
    EXPECT_EQ(picked(general(), {RiderSearch::By::club, "C.C. Mas"}, chooseFirst), "MUNTANER");
    const int last = cercaCorredors(general(), {RiderSearch::By::club, "C.C. Mas"}).back().id;
    EXPECT_EQ(picked(general(), {.by = RiderSearch::By::club, .text = "C.C. Mas", .last = last}, chooseFirst), "MUÑOZ");
    EXPECT_EQ(picked(general(), {RiderSearch::By::cognom, "m", common::CategorySet({"ELITE"})}, chooseFirst), "nobody");
}

TEST_F(PickersTest, WhoIsNotInTheMasterInUseIsSoughtInThePrincipalOne)
{
    const RiderSearch search{RiderSearch::By::cognom, "gü"};
    EXPECT_EQ(picked(vasco(), search, [](QWidget&) { test::press(Qt::Key_Return); }), "Güell");
    EXPECT_EQ(picked(vasco(), search,
                  [](QWidget& picker) {
                      test::click(picker, "Command3");
                      test::press(Qt::Key_Return);
                  }),
        "Güell i Mañà (general)");
    EXPECT_EQ(picked(vasco(), search, [](QWidget&) { test::press(Qt::Key_Escape); }), "nobody");
}

TEST_F(PickersTest, AClubComesWithItsSponsor)
{
    QString answer;
    pickClub(&opener_, {general()}, {ClubSearch::By::club, "cc masq"},
        {&opener_, [&](const std::optional<FoundClub>& club) { answer = club ? club->publicitat : "none"; }});
    auto& picker = test::opened("FormSelEquips");
    EXPECT_TRUE(picker.windowTitle().startsWith("1 "));
    test::press(Qt::Key_Return);
    EXPECT_EQ(answer, "Taller ELITE");
}

TEST_F(PickersTest, DotsOfAClubCountWhereTheyAreTyped)
{
    const std::pair<const char*, size_t> cases[] = {{"cc mas", 2}, {"c.c. mas", 2}, {"a.s.", 0}};
    for (const auto& [typed, found] : cases)
        EXPECT_EQ(cercaClubs(general(), {ClubSearch::By::onlyClub, typed}).size(), found) << typed;
}

TEST_F(PickersTest, AllSpellingsOfAClubBelongTogetherWhereItsRidersAreMeant)
{
    masters_->store([](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET club=CASE id%3 WHEN 0 THEN 'C.C. L´Ametlla' WHEN 1 THEN 'CC L’Ametlla'"
                        " ELSE 'U.C. Ametlla' END");
    });
    ClubSearch search{ClubSearch::By::onlyClub, "c.c. l'ametlla"};
    EXPECT_EQ(cercaClubs(general(), search).size(), 1u);
    search.inAnySpelling = true;
    int riders = 0;
    for (const FoundClub& club : cercaClubs(general(), search))
        riders += club.corredors;
    EXPECT_EQ(riders, racedata::countRows(general().database(), "master", {"club<>'U.C. Ametlla'", {}}));
    EXPECT_EQ(riders, racedata::countRows(general().database(), "master", racedata::Condition::club(search.text)));
}

TEST_F(PickersTest, AClubIsFoundByOtherLettersToo)
{
    masters_->store([](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET club=CASE id%2 WHEN 0 THEN 'PEÑA ROCA' ELSE 'PENA ZAMORA' END");
    });
    const std::pair<const char*, const char*> cases[] = {{"pena", "PENA ZAMORA"}, {"peña", "PEÑA ROCA"}};
    for (const auto& [typed, first] : cases) {
        const auto found = cercaClubs(general(), {ClubSearch::By::onlyClub, typed});
        ASSERT_EQ(found.size(), 2u) << typed;
        EXPECT_EQ(found[0].club, first);
    }
}

TEST_F(PickersTest, WhereTheFirstTableHasNoClubTheOtherIsShown)
{
    for (const RiderTable& first : {general(), RiderTable(masters_, "MasterTORV", "Empty")}) {
        const ClubTables tables{first, vasco()};
        QString answer;
        pickClub(
            &opener_, tables, {}, {&opener_, [&](const auto& club) { answer = club ? club->publicitat : "none"; }});
        const bool isEmpty = first.isEmpty();
        EXPECT_EQ(test::control<QPushButton>(test::opened("FormSelEquips"), "Command3").text(),
            isEmpty ? "Empty" : "Master Vasco");
        test::press(Qt::Key_Return);
        EXPECT_EQ(answer, isEmpty ? "Taller ELITE" : "Taller JUNIO");
    }
}

TEST_F(PickersTest, AClubStandsThereOnceWhateverItsAbbreviations)
{
    const auto clubs = [&] { return cercaClubs(general(), {ClubSearch::By::club, "c.c."}).size(); };
    const auto before = clubs();
    masters_->store(
        [](platform::Transaction& t) { t.run("UPDATE master SET abrClub=CASE WHEN id%2 THEN 'X' ELSE '' END"); });
    EXPECT_EQ(clubs(), before);
}

TEST_F(PickersTest, ClubsAreMergedOnlyAfterAYes)
{
    const auto clubs = [&] { return cercaClubs(general(), {ClubSearch::By::onlyClub, "c.c."}).size(); };
    for (const auto& [answer, left] : {std::pair(platform::Answer::cancel, 2u), std::pair(platform::Answer::ok, 1u)}) {
        test::Clerk clerk;
        clerk.answers(text::compteContinuaCanviaraTotsClubsLlista, answer);
        changeClub(&opener_, ClubChange::fusio, {general()}, {ClubSearch::By::onlyClub, "c.c."}, {});
        auto& list = test::opened("FormSelEquips");
        test::press(Qt::Key_Return); // in the list it merges nothing
        EXPECT_EQ(clubs(), 2u);
        test::click(list, "Command1");
        EXPECT_EQ(clubs(), left);
    }
}

TEST_F(PickersTest, ASponsorChosenInAnotherTableGoesToTheRidersOfTheList)
{
    masters_->store([](platform::Transaction& t) { t.run("UPDATE MasterVasco SET publicitat='FORN'"); });
    test::Clerk clerk;
    clerk.answers(text::compteContinuaCanviaraTotesPublicitats, platform::Answer::ok);
    changeClub(&opener_, ClubChange::unificacio, {general(), vasco()}, {ClubSearch::By::club, "masq"}, {});
    auto& list = test::opened("FormSelEquips");
    test::click(list, "Command3");
    test::click(list, "Command1");
    EXPECT_EQ(cercaClubs(general(), {ClubSearch::By::club, "masq"}).at(0).publicitat, "FORN");
}

TEST_F(PickersTest, WhoRenamesAClubHearsWhoseSponsorStillHasTheOldName)
{
    masters_->store([](platform::Transaction& t) { t.run("UPDATE master SET publicitat=club WHERE cognom1='MUÑOZ'"); });
    const std::pair<const char*, QString> cases[] = {
        {"C.C. MAS", {}}, // in capitals it is the same name
        {"Penya Mas", text::sponsorStays.with("C.C. MAS", 1, text::canviarLaPublicitatUnClub)},
    };
    for (const auto& [name, remark] : cases) {
        test::Clerk clerk;
        clerk.enters(text::opcioCanviaraNomClubTotsCorredors, name);
        ManyChanged changed;
        changeClub(&opener_, ClubChange::nom, {general()}, {ClubSearch::By::club, "mas"},
            {&opener_, [&](const ManyChanged& many) { changed = many; }});
        test::opened("FormSelEquips");
        test::press(Qt::Key_Return);
        test::waitUntil([&] { return changed.riders > 0; });
        EXPECT_EQ(changed.riders, 2);
        EXPECT_EQ(changed.remarks.join(QString()), remark);
    }
}

TEST_F(PickersTest, WhoMergesClubsHearsWhoseSponsorStillHasAnOldName)
{
    masters_->store([](platform::Transaction& t) { t.run("UPDATE master SET publicitat=club"); });
    test::Clerk clerk;
    clerk.answers(text::compteContinuaCanviaraTotsClubsLlista, platform::Answer::ok);
    ManyChanged changed;
    changeClub(&opener_, ClubChange::fusio, {general()}, {ClubSearch::By::onlyClub, "c.c."},
        {&opener_, [&](const ManyChanged& many) { changed = many; }});
    test::click(test::opened("FormSelEquips"), "Command1");
    test::waitUntil([&] { return changed.riders > 0; });
    EXPECT_EQ(changed.remarks.join(QString()),
        text::sponsorStays.with("C.C. Másquefa", changed.riders, text::canviarLaPublicitatUnClub));
}

TEST_F(PickersTest, EveryOrderEndsInThatOfTheNames)
{
    auto riders = cercaCorredors(general(), {RiderSearch::By::cognom, "mu"});
    std::reverse(riders.begin(), riders.end());
    ordena(riders, FoundOrder::categoria);
    EXPECT_EQ(riders.at(0).cognom1, "MUNTANER");
}

TEST_F(PickersTest, ASponsorIsChangedInTheCategoriesOfTheList)
{
    test::Clerk clerk;
    clerk.enters(text::opcioCanviaraPublicitatTotsCorredors, "Forn d'en Güell");
    changeClub(&opener_, ClubChange::publicitat, {general()},
        {ClubSearch::By::publicitat, "junio", common::CategorySet({"JUNIO"})}, {});
    test::opened("FormSelEquips");
    test::press(Qt::Key_Return);
    const auto found = cercaClubs(general(), {ClubSearch::By::publicitat, "forn d'en"});
    ASSERT_EQ(found.size(), 1u);
    EXPECT_EQ(found[0].publicitat, "FORN D´EN GÜELL");
    EXPECT_EQ(found[0].corredors, 2);
}

}
