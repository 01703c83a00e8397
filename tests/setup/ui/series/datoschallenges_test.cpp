#include "setup/ui/series/datoschallenges.h"

#include "common/series/series_record.h"
#include "common/stored_names.h"
#include "common/texts.h"
#include "common/values/dates.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/ui/boxes/choice_box.h"
#include "platform/ui/grids/tick_grid.h"
#include "racedata/categories/category_table.h"
#include "setup/categories/category_selection.h"
#include "setup/categories/offered_categories.h"
#include "setup/scales/scale.h"
#include "setup/series/scale_titles.h"
#include "setup/series/series_entries.h"
#include "setup/texts.h"
#include "setup/ui/scales/datos_puntos.h"
#include "stored/texts.h"
#include "support/desk/clerk.h"
#include "support/desk/hands.h"
#include "support/office.h"
#include "support/series/season.h"

#include <QAbstractButton>
#include <QComboBox>
#include <QLabel>
#include <QTabWidget>

namespace setup {

namespace {

using common::RegistreChallenge;
using test::click;
using test::Season;
using test::type;

class SeriesSettings : public test::Office {
protected:
    /// With one race, and never set up.
    Season& fresh(Season::Kind kind)
    {
        season_.emplace(installation(), kind);
        season_->set([](RegistreChallenge& settings) { settings = {}; });
        season_->addRace({});
        return *season_;
    }

    Datoschallenges& open()
    {
        window_ = std::make_unique<Datoschallenges>(season_->race(1), platform::Reply<common::NextJob>());
        test::show(*window_);
        return *window_;
    }

    /// On whichever page it is.
    void press(QWidget& window, const QString& control)
    {
        for (int page = 0; page < 3 && !test::find(window, control)->isVisible(); ++page)
            turnTo(page);
        click(window, control);
    }
    void turnTo(int page) { test::control<QTabWidget>(*window_, "tabs").setCurrentIndex(page); }
    const Season& season() const { return *season_; }
    RegistreChallenge stored() const { return season_->series().record(); }
    void TearDown() override { window_.reset(); }

    test::Clerk clerk;

private:
    std::optional<Season> season_;
    std::unique_ptr<Datoschallenges> window_;
};

TEST_F(SeriesSettings, JerseysThatNobodyWouldWearAreToldOf)
{
    fresh(Season::Kind::stages);
    Datoschallenges& window = open();
    turnTo(1);
    const auto isTold = [&] { return test::find(window, "jerseysLeftOut")->isVisible(); };
    for (const auto& [tick, leavesOut] : {std::pair("Check3(1)", false), {"Check3(2)", false}, {"Check3(3)", true}}) {
        click(window, tick);
        EXPECT_EQ(isTold(), leavesOut) << tick;
    }
    type(window, "Text7", "4");
    EXPECT_FALSE(isTold());
    type(window, "Text7", "2");
    EXPECT_TRUE(isTold());
    type(window, "Text8(2)", "2\n");
    type(window, "Text8(3)", "2\n");
    type(window, "Text8(1)", "2\n");
    EXPECT_FALSE(isTold()) << "three of one rank";
    type(window, "Text7", "0");
    EXPECT_FALSE(isTold()) << "no list is wanted";
}

TEST_F(SeriesSettings, WhatIsTypedAfterAClickOnATickGoesIntoItsRow)
{
    fresh(Season::Kind::stages);
    Datoschallenges& window = open();
    click(window, "Check1(0)");
    test::typeOn("10\n6");
    click(window, "Check1(1)");
    test::typeOn("3");
    turnTo(1);
    click(window, "Check3(1)");
    test::typeOn("Verd");
    click(window, "Command2");
    EXPECT_EQ(stored().bonifArribada + '/' + stored().bonifMuntanya, "1006000000/0300000000");
    EXPECT_EQ(stored().maillotRegularitat, "0Verd");
}

TEST_F(SeriesSettings, AStageRaceIsStoredAsEnteredAndComesBackTheSame)
{
    Season& tour = fresh(Season::Kind::stages);
    Datoschallenges& window = open();
    test::choose(window, "ComboCategoria", installation().word(common::RaceCategory::juniors));
    click(window, "Check1(0)");
    type(window, "Text2(1)", "6");
    type(window, "Text2(2)", "123");
    click(window, "Check1(1)");
    type(window, "Text2(5)", "3");
    click(window, "Check1(1)");
    turnTo(1);
    click(window, "Check3(2)");
    type(window, "Text8(2)", "12");
    type(window, "Text1(2)", "Vermell");
    click(window, "Check3(2)");
    click(window, "Check3(2)");
    clerk.enters(text::entraNomVolsTinguiLocalProvincial, "Comarcal");
    click(window, "Check3(7)");
    click(window, "Check3(9)");
    turnTo(2);
    click(window, "Check4(0)");
    click(window, "Check4(1)");
    click(window, "Option8(1)");
    click(window, "Option6(1)");

    click(window, "Command2");
    ASSERT_TRUE(window.isVisible()) << "123 seconds do not fit";
    EXPECT_TRUE(test::find(window, "Text2(2)")->isVisible());
    type(window, "Text2(2)", "4");
    click(window, "Command2");

    const RegistreChallenge first = stored();
    EXPECT_EQ(first.tipus + '/' + first.acabar + '/' + first.desempatPassos + '/' + first.desempatMuntanya,
        "tiempo/terminar/5/2");
    EXPECT_EQ(first.bonifArribada + '/' + first.bonifMuntanya, "0006040000/");
    EXPECT_EQ(first.marcaMuntanya + '/' + first.maillotMuntanya + '/' + first.nomPrimer1, "S/1Vermell/*Comarcal");
    EXPECT_EQ(first.ordreEquips, "tempstotal,centesimestotals,puntometre,primerClas;");
    EXPECT_EQ(tour.race(1)->kind().category, common::RaceCategory::juniors);

    click(open(), "Command2");
    EXPECT_TRUE(stored() == first);

    platform::writeLines(platform::joined(tour.folder(), files::categorySelection), {"Joves", "('JUN',)"});
    Datoschallenges& unchanged = open();
    EXPECT_EQ(test::control<QAbstractButton>(unchanged, "Check3(9)").text(), "Joves");
    test::press(Qt::Key_Escape);
    EXPECT_FALSE(unchanged.isVisible()) << "nothing was changed, so nothing is asked";
}

TEST_F(SeriesSettings, TheJerseyByCategorySaysWhoseItIsAndGoesToAnotherOne)
{
    fresh(Season::Kind::stages);
    Datoschallenges& window = open();
    turnTo(1);
    auto& jersey = test::control<QAbstractButton>(window, "Check3(9)");
    EXPECT_FALSE(test::find(window, "chooseJerseyCategory")->isVisible());
    click(window, "Check3(9)");
    const QString first = SelectionFiles::ofRace(*season().race(1)).read().front().title;
    EXPECT_EQ(jersey.text(), first);
    EXPECT_TRUE(test::control<QLabel>(window, "jerseyCategory").text().contains(first));

    click(window, "chooseJerseyCategory");
    QWidget& lists = test::opened("FormFerClas");
    test::press(Qt::Key_Space); // unticks the first one
    click(lists, "botoImprimir");
    test::opened("Datoschallenges");
    EXPECT_NE(jersey.text(), first);
    click(window, "Command2");
    EXPECT_EQ(stored().marcaCategoria, "S");
}

TEST_F(SeriesSettings, AChallengeByPointsKeepsItsBestPlacesAndOnlyTheListsItUses)
{
    Season& cup = fresh(Season::Kind::points);
    const QString groups = platform::joined(cup.folder(), files::groupSelection);
    const QString categories = platform::joined(cup.folder(), files::categorySelection);
    for (const QString& file : {groups, categories})
        platform::writeLines(file, {"Elit", "('ELITE',)"});
    Datoschallenges& window = open();
    click(window, "Option1(1)");
    turnTo(2);
    click(window, "Option6(1)");
    turnTo(0);
    click(window, "Option1(0)");
    click(window, "Check2(3)");
    click(window, "Check2(2)");
    type(window, "Text3", "8");
    turnTo(2);
    clerk.enters(text::enterTieBreakPlaces, "5");
    click(window, "Command3");
    click(window, "Command2");

    const RegistreChallenge first = stored();
    EXPECT_EQ(first.perGeneral + first.perGrups + first.perCategories + first.perVoltes, "nonosino");
    EXPECT_EQ(first.ordreGeneral, "[puntsCat] DESC,[llocs] DESC,Ultimaclas,dorsal;");
    EXPECT_EQ(first.desempatGeneral + '/' + first.desempatEquips + '/' + first.ordreEquips,
        "5/1/[punts] DESC,[llocs] DESC,primerClas;");
    EXPECT_EQ(cup.race(1)->record().maximCorredorsEquip, 8);
    EXPECT_TRUE(platform::exists(categories));
    EXPECT_FALSE(platform::exists(groups));

    click(open(), "Command2");
    EXPECT_TRUE(stored() == first);
    Datoschallenges& changed = open();
    click(changed, "Option1(1)");
    clerk.answers(text::leaveUnstored, platform::Answer::no);
    test::press(Qt::Key_Escape);
    EXPECT_TRUE(changed.isVisible());
    clerk.answers(text::leaveUnstored, platform::Answer::yes);
    test::press(Qt::Key_Escape);
    EXPECT_TRUE(stored() == first);

    Datoschallenges& byTime = open();
    click(byTime, "Option1(1)");
    click(byTime, "Command2");
    EXPECT_FALSE(platform::exists(groups)) << "the general would be without those who are in none";
}

TEST_F(SeriesSettings, AWrongClickThatIsPutRightLeavesTheSeriesAsItWas)
{
    const auto selections = {files::categorySelection, files::groupSelection};
    const QString schools = installation().word(common::RaceCategory::escoles);
    const struct {
        Season::Kind kind;
        std::vector<const char*> chosen;
        const char *wrong, *right;
    } cases[] = {
        {Season::Kind::stages, {"Check1(0)", "Check5", "Option3(1)", "Option6(1)"}, "Option1(0)", "Option1(1)"},
        {Season::Kind::stages, {"Check1(0)"}, "Check1(0)", "Check1(0)"},
        {Season::Kind::points, {"Option4(2)", "Option3(1)"}, "Option1(1)", "Option1(0)"},
        {Season::Kind::points, {"Command3"}, "Option5(0)", "Option5(0)"},
        {Season::Kind::points, {"Option4(1)", "Check8"}, "Option4(0)", "Option4(1)"},
        {Season::Kind::points, {}, "Check2(3)", "Check2(0)"},
        {Season::Kind::points, {"Check2(1)"}, "Check2(3)", "Check2(1)"},
        {Season::Kind::points, {}, nullptr, nullptr},
    };
    for (int number = 0; const auto& c : cases) {
        SCOPED_TRACE(++number);
        Season& series = fresh(c.kind);
        for (const QString& name : selections)
            writeSelection(
                platform::joined(series.folder(), name), {{"Junts", common::CategorySet({"ELITE", "SUB23"})}});
        Datoschallenges& window = open();
        for (const QString choice : c.chosen) {
            if (choice == "Check8")
                clerk.chooses(text::solsPuntuaranElsEquipsUnaLlista, platform::realPath(series.folder()));
            if (choice == "Command3")
                clerk.enters(text::enterTieBreakPlaces, "4");
            press(window, choice);
            if (choice == "Check1(0)")
                type(window, "Text2(0)", "10");
        }
        click(window, "Command2");
        const auto before = common::SeriesRules::read(series.folder());
        for (const bool isRight : {false, true}) {
            Datoschallenges& again = open();
            if (c.wrong)
                press(again, isRight ? c.right : c.wrong);
            else
                test::choose(again, "ComboCategoria", isRight ? before.record.categoriaChallenge : schools);
            click(again, "Command2");
            EXPECT_EQ(common::SeriesRules::read(series.folder()) == before, isRight);
        }
    }
}

TEST_F(SeriesSettings, WhoScoresStaysWhenAnotherScopeIsTickedAndUnticked)
{
    fresh(Season::Kind::points);
    for (const char* scope : {"Check2(0)", "Check2(3)", "Check2(2)"}) {
        SCOPED_TRACE(scope);
        Datoschallenges& window = open();
        if (!test::control<QAbstractButton>(window, scope).isChecked())
            click(window, scope);
        click(window, "Command2");
        const RegistreChallenge before = stored();
        for (const char* other : {"Check2(0)", "Check2(1)", "Check2(3)"}) {
            Datoschallenges& again = open();
            click(again, other);
            click(again, other);
            click(again, "Command2");
            EXPECT_TRUE(stored() == before) << other;
        }
    }
}

TEST_F(SeriesSettings, OnlyWhatWasChangedHereReplacesWhatAnotherComputerHasStored)
{
    Season& cup = fresh(Season::Kind::points);
    click(open(), "Command2");
    Datoschallenges& window = open();
    cup.set([](RegistreChallenge& settings) {
        settings.totsCorredors = "N";
        settings.maxMaillots = 1;
        settings.penalMaxim = 4;
    });
    type(window, "Text3", "8");
    click(window, "Command2");
    EXPECT_EQ(stored().totsCorredors, "N");
    EXPECT_EQ(stored().maxMaillots, 1);
    EXPECT_EQ(stored().penalMaxim, 4);
    EXPECT_EQ(stored().maxCorredorsEquip, 8);
}

TEST_F(SeriesSettings, WithoutAChoiceThoseCategoriesScoreThatTheRaceClassifies)
{
    for (const auto kind : {Season::Kind::points, Season::Kind::stages}) {
        Season& series = fresh(kind);
        const CategorySelection classified = SelectionFiles::ofRace(*series.race(1)).read();
        ASSERT_FALSE(classified.empty());
        Datoschallenges& window = open();
        if (kind == Season::Kind::points)
            click(window, "Check2(2)");
        click(window, "Command2");
        EXPECT_EQ(readSelection(platform::joined(series.folder(), files::categorySelection)), classified);
    }
}

TEST_F(SeriesSettings, WhereGroupsScoreTheyAreChosenBeforeTheSettingsAreLeft)
{
    Season& cup = fresh(Season::Kind::points);
    Datoschallenges& window = open();
    click(window, "Check2(1)");
    turnTo(1);
    click(window, "Command2");
    EXPECT_EQ(window.said(), QString(text::scoringGroupsWanted));
    test::press(Qt::Key_Space);
    test::opened("FormFerClas").close();

    writeSelection(platform::joined(cup.folder(), files::groupSelection), {{"Elit", common::CategorySet({"ELITE"})}});
    test::opened("Datoschallenges");
    click(window, "Command2");
    EXPECT_TRUE(stored().scoresByGroups());
}

TEST_F(SeriesSettings, ListsOfCategoriesThatWereOnlyLookedAtFollowTheKindOfRiders)
{
    Season& cup = fresh(Season::Kind::points);
    const QString own = platform::joined(cup.folder(), files::categorySelection);
    const auto lookAt = [&](Datoschallenges& window) {
        click(window, "Command1(0)");
        click(test::opened("FormFerClas"), "botoImprimir");
        test::opened("Datoschallenges");
    };
    Datoschallenges& window = open();
    click(window, "Check2(2)");
    turnTo(1);
    lookAt(window);
    ASSERT_TRUE(platform::exists(own));
    const auto lists = readSelection(own);
    const QString juniors = installation().word(common::RaceCategory::juniors);
    writeSelection(platform::joined(installation().folders().seleccionsChallenge, juniors + ".txt"),
        {{"Joves", common::CategorySet({"JUNIO"})}});
    test::choose(window, "ComboCategoria", juniors);
    lookAt(window);
    EXPECT_EQ(readSelection(own), lists) << "the series is ranked by them until it is stored";
    click(window, "Command2");
    ASSERT_TRUE(readSelection(own));
    EXPECT_EQ(readSelection(own)->front().title, "Joves");
}

TEST_F(SeriesSettings, ListsOfCategoriesComeBackWithTheirKindOfRiders)
{
    const QString juniors = installation().word(common::RaceCategory::juniors);
    writeSelection(platform::joined(installation().folders().seleccions, juniors + ".txt"),
        {{"Joves", common::CategorySet({"JUNIO"})}});
    const QString own = platform::joined(fresh(Season::Kind::points).folder(), files::categorySelection);
    click(open(), "Command2");
    const QString category = stored().categoriaChallenge;
    const auto lists = readSelection(own);
    ASSERT_TRUE(lists);

    test::choose(open(), "ComboCategoria", juniors);
    clerk.answers(text::leaveUnstored, platform::Answer::yes);
    test::press(Qt::Key_Escape);
    EXPECT_EQ(readSelection(own), lists) << "left unstored";

    for (const QString& chosen : {juniors, category}) {
        Datoschallenges& window = open();
        test::choose(window, "ComboCategoria", chosen);
        click(window, "Command2");
        EXPECT_EQ(readSelection(own) == lists, chosen == category);
    }
}

TEST_F(SeriesSettings, ListsAreMadeOfTheCategoriesThatRideInTheSeries)
{
    const Season& cup = fresh(Season::Kind::points);
    Datoschallenges& window = open();
    test::choose(window, "ComboCategoria", installation().word(common::RaceCategory::juniors));
    click(window, "Check2(2)");
    click(window, "Command1(0)");
    click(test::opened("FormFerClas"), "Command1(2)");
    const auto& offered = test::control<platform::Grid>(test::opened("FormTriaCategories"), "ComboCategories");
    const auto juniors = racedata::categoriesOpenTo(cup.series().database(), "JUNIORS");
    EXPECT_EQ(size_t(offered.model()->rowCount()), juniors.size());
}

TEST_F(SeriesSettings, PrizesAreForTheCategoriesThatRideInTheSeriesInTheSeasonOfItsRaces)
{
    const Season& cup = fresh(Season::Kind::points);
    cup.race(1)->changeRecord(
        [](common::RegistreCursa& record) { record.dataCursa = common::storedDate(QDate(2031, 4, 18)); });
    Datoschallenges& window = open();
    test::choose(window, "ComboCategoria", installation().word(common::RaceCategory::juniors));
    turnTo(1);
    test::choose(window, "Combo3", text::categories1);
    click(test::opened("Datos_Puntos"), "Command4");
    const auto offered
        = test::control<platform::TickGrid>(test::opened("FormTriaCategories"), "ComboCategories").lines();
    const auto juniors = racedata::categoriesOpenTo(cup.series().database(), "JUNIORS");
    ASSERT_EQ(offered.size(), juniors.size());
    EXPECT_EQ(offered.front().cells.last(), birthYears(juniors.front(), 2031));
}

TEST_F(SeriesSettings, ANewSeriesLeavesTheRaceThatWasPutIntoItAsItIs)
{
    const std::pair<Season::Kind, common::RaceCategory> cases[]
        = {{Season::Kind::points, common::RaceCategory::mountainBike},
            {Season::Kind::stages, common::RaceCategory::cadets}, {Season::Kind::track, common::RaceCategory::pista}};
    for (const auto& [kind, category] : cases) {
        SCOPED_TRACE(int(kind));
        Season& series = fresh(kind);
        series.race(1)->changeRecord([&, which = category](common::RegistreCursa& record) {
            record.categoriaCursa = installation().word(which);
            record.maximCorredorsEquip = 7;
        });
        const common::RegistreCursa before = series.race(1)->record();
        click(open(), "Command2");
        EXPECT_TRUE(series.race(1)->record() == before);
        EXPECT_EQ(stored().categoriaChallenge, before.categoriaCursa);
    }
}

TEST_F(SeriesSettings, ANewSeriesIsForTheRacesOfItsSport)
{
    const auto made = fresh(Season::Kind::points).race(1);
    made->changeRecord([](common::RegistreCursa& record) { record.categoriaCursa.clear(); });
    common::Installation::storeSport(installation().folders(), common::Sport::triathlon);
    const auto triathlon = common::Installation::open(common::tascor);
    const common::Race race(triathlon, made->folder());
    EXPECT_EQ(SeriesEntries::of({}, race).category, triathlon.word(common::RaceCategory::triatlo));
}

TEST_F(SeriesSettings, OnTheTrackWhoScoresIsStoredAtOnce)
{
    fresh(Season::Kind::track);
    Datoschallenges& window = open();
    click(window, "Option9(1)");
    EXPECT_EQ(std::tuple(stored().repartiment, stored().tipus), std::tuple("sacar", ""));

    click(window, "Command2");
    EXPECT_EQ(std::tuple(stored().repartiment, stored().tipus), std::tuple("sacar", "puntos"));
    EXPECT_EQ(stored().categoriaChallenge, installation().word(common::RaceCategory::pista));
}

TEST_F(SeriesSettings, ScalesAndPrizesAreEnteredIntoTheSeriesFolder)
{
    Season& cup = fresh(Season::Kind::points);
    Datoschallenges& window = open();
    const auto& scales = test::control<platform::ChoiceBox>(window, "Combo1");
    EXPECT_EQ(scales.text(), QString(text::entraLaPuntuacioQueSaplicara));
    clerk.enters(text::entraTitolFitxerPuntsIndividualSegons, "Llarga, de muntanya");
    test::choose(window, "Combo1", text::entrarPuntuacionsNoves);
    test::opened("Datos_Puntos").close();
    EXPECT_EQ(scaleTitles(cup.folder(), ScalesOf::riders), QStringList("Llarga, de muntanya"));
    EXPECT_EQ(scales.text(), "Llarga, de muntanya");
    test::opened("Datoschallenges");
    clerk.enters(text::entraTitolFitxerPuntsEquipsSegons, "llarga, de Muntanya");
    test::choose(window, "Combo2", text::entrarPuntuacionsNoves);
    EXPECT_EQ(dynamic_cast<Datos_Puntos&>(test::opened("Datos_Puntos")).said(), text::scaleIsOfRidersAndTeams);
    test::opened("Datos_Puntos").close();

    test::opened("Datoschallenges");
    test::choose(window, "ComboCategoria", "ESCUELAS");
    clerk.enters(text::entraTitolFitxerPuntsEquipsSegons, "Escoles");
    test::choose(window, "Combo2", text::entrarPuntuacionsNoves);
    type(test::opened("Datos_Puntos"), "Text11(0)", "5\n");
    click(test::opened("Datos_Puntos"), "Command1");
    EXPECT_EQ(Scale::read(platform::joined(cup.folder(), "Escoles.pts"))->perClassificat, 5);

    test::opened("Datoschallenges");
    turnTo(1);
    test::choose(window, "Combo3", "Regularitat");
    test::opened("Datos_Puntos").close();
    const QStringList tables = platform::readLines(platform::joined(cup.folder(), files::prizeList)).value();
    EXPECT_EQ(tables.first(), "General Individual");
    EXPECT_TRUE(tables.contains("Muntanya") && tables.contains("Primer classificat - 2"));
}

}

}
