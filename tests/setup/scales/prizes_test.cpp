#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "setup/race/track_meeting.h"
#include "setup/scales/prize_list.h"
#include "setup/scales/prize_sets.h"
#include "setup/scales/scale_task.h"
#include "setup/series/series_prizes.h"
#include "setup/texts.h"
#include "support/office.h"

namespace setup {

using common::CategorySet;
using common::RaceCategory;

class PrizesTest : public test::Office {
protected:
    static void pay(const common::Race& race, const QString& table, std::vector<double> amounts)
    {
        Scale scale;
        scale.places = std::move(amounts);
        scale.write(PrizeTable{table, {}}.scaleFile(race.folder()), Scale::Layout::prizes);
    }

    static QStringList names(const PrizeList& list)
    {
        QStringList result;
        for (const PrizeTable& table : list.taules)
            result.append(table.nom);
        return result;
    }
};

TEST_F(PrizesTest, ANewRaceHasTheTablesOfItsKindAndOfItsClassifications)
{
    const auto made = race(0);
    made->changeRecord([](common::RegistreCursa& record) {
        record.clasMuntanya = "S";
        record.nomClas1 = "*Local";
        record.nomClas2 = "*";
    });
    EXPECT_EQ(names(refreshPrizeList(*made)),
        QStringList({"General Individual", "SUB-23 - SUB-21", "SUB-21", "Equipos", "Categories 1", "Categories 2",
            "Categories 3", "Muntanya", "Local"}));
    EXPECT_EQ(platform::readLines(made->file("Reparto Premios.dat"))->mid(2, 4),
        QStringList({"SUB-23 - SUB-21", "('SUB23','SUB21',)", "SUB-21", "('SUB21',)"}));
}

TEST_F(PrizesTest, WhoeverHasChosenTheCategoriesOfATableThatPaysFindsThemAgain)
{
    const auto made = race(0);
    PrizeList list = refreshPrizeList(*made);
    list.taules[4] = {"(CADET_JUNIO)", CategorySet({"CADET", "JUNIO"})};
    list.taules.push_back({"Montaña", {}});
    list.write(made->folder());
    pay(*made, "(CADET_JUNIO)", {50});
    const PrizeList refreshed = refreshPrizeList(*made);
    EXPECT_EQ(refreshed.taules[4], list.taules[4]);
    EXPECT_FALSE(names(refreshed).contains("Montaña"));
}

TEST_F(PrizesTest, GroupsThatPayNothingFollowTheCategory)
{
    const auto made = race(0);
    refreshPrizeList(*made);
    pay(*made, "SUB-21", {50});
    made->changeRecord(
        [&](common::RegistreCursa& record) { record.categoriaCursa = installation().word(RaceCategory::juniors); });
    const QStringList followed = {"General Individual", "Juniors 1 año", "Feminas", "SUB-21", "Equipos", "Categories 1",
        "Categories 2", "Categories 3"};
    EXPECT_EQ(names(refreshPrizeList(*made)), followed);
    EXPECT_EQ(names(seriesPrizeList(made->folder(), RaceCategory::juniors, {})), followed);
}

TEST_F(PrizesTest, TheTotalCountsAllowancesOnceAndMissingFilesAsNothing)
{
    const auto made = race(0);
    EXPECT_EQ(calculaTotalPremis(made->folder()), 0);
    refreshPrizeList(*made);
    pay(*made, "General Individual", {300, 200, 100.25});
    pay(*made, "SUB-21", {60});
    Allowances allowances;
    allowances.corredors = {{{10, 5}, {20, 2}}};
    allowances.equips = {"400", "60", "80", "40", "50"};
    allowances.writeRiders(made->folder());
    EXPECT_EQ(calculaTotalPremis(made->folder()), 600.25 + 60 + 90);
    allowances.writeTeams(made->folder());
    EXPECT_EQ(calculaTotalPremis(made->folder()), 600.25 + 60 + 90 + 400);
    EXPECT_EQ(Allowances::read(made->folder()), allowances);
}

TEST_F(PrizesTest, ATableFindsItsMoneyInTheOtherEditionAndWithASlashInItsName)
{
    const auto made = race(0);
    made->changeRecord([](common::RegistreCursa& record) {
        record.clasMuntanya = "S";
        record.nomClas1 = "*Local/Comarcal";
    });
    refreshPrizeList(*made);
    pay(*made, "Montaña", {30});
    pay(*made, "Local/Comarcal", {12});
    EXPECT_EQ(calculaTotalPremis(made->folder()), 42);
}

TEST_F(PrizesTest, TheOtherEditionLeavesTheNamesOfTheTables)
{
    const auto made = race(0);
    made->changeRecord([](common::RegistreCursa& record) { record.clasMuntanya = "S"; });
    PrizeList list = refreshPrizeList(*made);
    for (PrizeTable& table : list.taules)
        table.nom.replace("Categories", "Categorias").replace("Muntanya", "Montaña");
    list.write(made->folder());
    EXPECT_EQ(names(refreshPrizeList(*made)), names(list));
    pay(*made, "Montaña", {30});
    EXPECT_EQ(names(refreshPrizeList(*made)), names(list));
}

TEST_F(PrizesTest, CategoriesThatHaveTheirTableAreNotChosenForAnother)
{
    const auto made = race(0);
    const PrizeTable own = PrizeTable::of(CategorySet({"F-ELI"})), next = {"Categories 2", {}};
    PrizeList{{own, next}}.write(made->folder());
    pay(*made, own.nom, {40, 20});
    const ScaleTask task = prizeTask(made->folder(), next, "Cursa", made->database().path());
    ScaleSheet sheet = task.llegeix();
    sheet.taula = own;
    sheet.scale.places = {10};
    EXPECT_THROW(task.desa(sheet), platform::Failure);
    EXPECT_EQ(totalOf(made->folder(), own), 60);
    sheet.taula = PrizeTable::of(CategorySet({"F-S23"}));
    task.desa(sheet);
    EXPECT_EQ(totalOf(made->folder(), sheet.taula), 10);

    removeTable(made->folder(), next.nom);
    EXPECT_THROW(task.desa(sheet), platform::Failure) << "another computer has taken it out";
}

TEST_F(PrizesTest, TheScaleOfTheTeamsLeavesWhatWasChosenWithThatOfTheRiders)
{
    const SharedRace made = race(0);
    made->changeRecord([](common::RegistreCursa& record) { record.puntuenNomesClassificats = record.factorCursa = 1; });
    for (const ScaleTask& task : {teamScaleTask(made), challengeScaleTask(made, "Equips", true)})
        task.desa({});
    EXPECT_EQ(made->record().puntuenNomesClassificats, 1);
    EXPECT_EQ(made->record().factorCursa, 1);
}

TEST_F(PrizesTest, TheOtherEditionFindsTheScaleOfAMeeting)
{
    const SharedRace made = race(0);
    ScaleSheet sheet;
    sheet.scale.places = {50, 40};
    meetingScaleTask(made).desa(sheet);
    platform::setLanguage(platform::Language::spanish);
    EXPECT_EQ(eventScaleTask(*made, "Madison_1", {}).llegeix(), sheet);
    sheet.scale.places = {30};
    meetingScaleTask(made).desa(sheet);
    platform::setLanguage(platform::Language::catalan);
    EXPECT_EQ(meetingScaleTask(made).llegeix(), sheet) << "there is one for both";
}

TEST_F(PrizesTest, AMeetingsScaleReachesTheEventsThatHaveNoneOfTheirOwn)
{
    const SharedRace made = race(0);
    gravaProvesPista(*made, {{{racedata::TrackEvent::of("Velocidad_1")}}}); // it leaves, and may come back
    gravaProvesPista(*made,
        {{{racedata::TrackEvent::of("Scratch_1"), racedata::TrackEvent::of("Keirin_1"),
            racedata::TrackEvent::of("Madison_1")}}});
    const auto places = [&](const char* event) { return eventScaleTask(*made, event, {}).llegeix().scale.places; };
    ScaleSheet sheet;
    sheet.scale.places = {9};
    eventScaleTask(*made, "Keirin_1", {}).desa(sheet);
    made->store(common::Change::finishes, [](platform::Transaction& transaction) {
        transaction.run("INSERT INTO Scratch_1 (dorsal,retirat) VALUES (1,'')");
    });
    sheet.scale.places = {50, 40};
    const QStringList told = meetingScaleTask(made).desa(sheet).split("\n\n");
    for (const char* event : {"Scratch_1", "Madison_1", "Velocidad_1"})
        EXPECT_EQ(places(event), sheet.scale.places) << event;
    EXPECT_EQ(places("Keirin_1"), std::vector<double>{9});
    EXPECT_EQ(told,
        (QStringList{text::resultsHaveNewPoints.with("Scratch_1", text::generalOfMeeting),
            text::eventsKeepTheirScale.with("Keirin_1", text::scaleOfEvent)}));
    EXPECT_EQ(meetingScaleTask(made).desa(sheet), "") << "the same again";
}

TEST_F(PrizesTest, ASavedSetPaysAnotherRaceTheSame)
{
    const auto first = race(0, "Primera");
    refreshPrizeList(*first);
    pay(*first, "General Individual", {300, 200});
    storePrizeSet(*first, "Copa  ");
    EXPECT_EQ(prizeSets(installation()), QStringList("Copa"));

    const auto second = race(0, "Segona");
    second->changeRecord([](common::RegistreCursa& record) { record.nomClas1 = "*Local"; });
    refreshPrizeList(*second);
    pay(*second, "SUB-21", {99});
    for (int time = 0; time < 2; ++time) {
        restorePrizeSet(*second, "Copa");
        EXPECT_EQ(calculaTotalPremis(second->folder()), 500);
        EXPECT_EQ(names(*PrizeList::read(second->folder())).count("Local"), 1);
    }
}

TEST_F(PrizesTest, SetsLieInThePrizeFolderAndNowhereElse)
{
    createPrizeSet(installation(), "Cadets", RaceCategory::cadets);
    EXPECT_THROW(removePrizeSet(installation(), "..\\datos"), platform::Failure);
    EXPECT_THROW(renamePrizeSet(installation(), "Cadets", "a/b"), platform::Failure);
    renamePrizeSet(installation(), "Cadets", "Cadets 2026");
    removePrizeSet(installation(), "Cadets 2026");
    EXPECT_TRUE(prizeSets(installation()).isEmpty());
    EXPECT_TRUE(platform::isFolder(installation().folders().dades));
}

}
