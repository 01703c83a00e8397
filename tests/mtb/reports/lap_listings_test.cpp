#include "mtb/passes/corrections.h"
#include "mtb/reports/lap_listings.h"

#include "mtb/lap_fixture.h"
#include "mtb/reports/lap_chart.h"
#include "mtb/reports/lap_workbook.h"
#include "mtb/reports/pass_order.h"
#include "mtb/reports/statistics.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "results/lap_distance.h"
#include "results/reports/workbook_lines.h"

namespace mtb {

using Selection = LapListings::Selection;

class LapReports : public TimedLapEvent {
protected:
    /// 1 wins, 2 is lapped, 4 is read twice in the first lap; 3 starts two minutes later for two laps; 99 is unknown.
    void rideTheRace()
    {
        start(4, twoGroups());
        ride("1@10:00 4@10:20 4@10:21 99@11:00 3@13:00 2@16:00 | 1@20:30 4@21:00 3@24:30 | 1@30:00 4@31:05 2@33:00");
    }

    LapListings listings(const View& view = {})
    {
        listed(view);
        return {*race_, *classification_};
    }

    QStringList statisticsOf(int dorsal)
    {
        const Rider* rider = race_->field().buscaCorredor(dorsal, race_->voltaActual());
        return mostraEstadistiquesCorredor(*race_, classification_->inGeneral(*rider));
    }

    /// The lines that hold the text, without their runs of blanks.
    static QStringList with(const QString& text, const QStringList& lines)
    {
        QStringList found = lines.filter(text);
        for (QString& line : found)
            line = line.simplified();
        return found;
    }

    const View seniors{View::Kind::categories, 0, "Open", common::CategorySet({"ELITE", "SUB23"})};
};

TEST_F(LapReports, AtTheEndALappedRiderGetsTheTimeOfAllHisLaps)
{
    rideTheRace();
    const QStringList lines = listings(seniors).classificationShown({.typedKm = "15,5"}).lines;
    EXPECT_EQ(with("Mitjana", lines), QStringList{"Distància : 15,5 Kms - Mitjana 31 Km/h"});
    EXPECT_EQ(lines.filter("Taller"),
        (QStringList{
            "   1     1 Vidal,Oriol          ELITE C Taller Vallverd           00  00:30:00",
            "   2     4 Muñoz,Iván           ELITE C Taller Montclar           00  00:31:05 a     1:05 min.",
            "   3     2 Roca,Marc            SUB23 C Taller Riudecols          01  00:49:30 a    19:30 min.",
        }));
    EXPECT_EQ(with("Taller", listings(seniors).classificationShown({.categoryPlaces = true, .firstPlace = 3}).lines),
        QStringList{"3 2 Roca,Marc 3 SUB23 C Taller Riudecols 01 00:49:30 a 19:30 min."});
}

TEST_F(LapReports, TheLegsOfATriathlonAreNotStretched)
{
    prepare(3, oneGroup(3));
    event_->changeRecord([&](common::RegistreCursa& record) {
        record.categoriaCursa = installation().word(common::RaceCategory::triatlo);
    });
    open();
    ride("1@10:00 2@10:10 | 1@40:00 | 1@50:00 2@51:00");
    EXPECT_EQ(with("Roca", listings().classificationShown({}).lines),
        QStringList{"2 2 Roca,Marc SUB23 C Taller Riudecols 01 00:51:00 a 1:00 min."});
}

TEST_F(LapReports, AShortenedRaceHasOnlyTheLapsThatCount)
{
    start(2, oneGroup(3));
    ride("1@10:00 2@10:10 | 1@20:00 2@20:10 | 1@30:00 2@30:10");
    race_->gravasortida(oneGroup(2), race_->timed().setup);
    const QStringList lines = listings().lapTimesShown().lines;
    EXPECT_TRUE(with("Publicitat", lines).value(0).endsWith(" 1 2 Temps")) << "over the times";
    EXPECT_TRUE(with("Vidal", lines).value(0).endsWith("00:10:00 00:10:00 - 00:20:00"));
}

TEST_F(LapReports, BeforeTheEndALappedRiderKeepsHisOwnTime)
{
    start(5, oneGroup(3));
    EXPECT_EQ(listings().classificationShown({}).lines, QStringList());
    EXPECT_EQ(listings().podiums(Selection::usual, 3).lines, QStringList());
    ride("1@10:00 2@10:10 5@10:22 | 1@20:30 4@21:00");
    const QStringList lines = listings().classificationShown({}).lines;
    EXPECT_EQ(with("Muñoz", lines), QStringList{"4 4 Muñoz,Iván ELITE C Taller Montclar 01 00:21:00 Doblat"});
    EXPECT_EQ(with("Serra", lines), QStringList{"3 5 Serra,Àlex SUB23 C Taller Serrallonga 01 00:10:22"})
        << "who has not come round yet";
    EXPECT_EQ(with("Serra",
                  listings({View::Kind::categories, 0, "", common::CategorySet({"SUB23"})})
                      .classificationShown({.typedKm = "15"})
                      .lines),
        QStringList{"2 5 Serra,Àlex SUB23 C Taller Serrallonga 01 00:10:22 a 12 seg."})
        << "nor has the first one";
}

TEST_F(LapReports, LapTimesHaveThePlacesOfTheClassificationWhileOthersAreStillRiding)
{
    start(5, oneGroup(3));
    run("UPDATE master SET codiUCI='DIA' WHERE dorsal=1");
    clock_.pass(std::chrono::minutes(31));
    ride("1@10:00 2@11:00 4@11:10 5@16:00 | 1@20:00 2@22:00 4@22:20 | 1@30:00 5@31:00");
    const auto placeIn = [&](const printing::Listing& list) { return with("Serra,", list.lines).value(0).left(3); };
    EXPECT_EQ(placeIn(listings().classificationShown({})), "4 5");
    EXPECT_EQ(placeIn(listings().lapTimesShown()), "4 5");
    Filters filters;
    filters.withoutDayRiders = true;
    classification_->setFilters(filters);
    EXPECT_EQ(placeIn(listings().lapTimesShown()), "3 5");

    const QStringList others = listings({View::Kind::notClassified}).lapTimesShown().lines;
    EXPECT_EQ(with("Roca", others).value(0).left(3), "1 2");
    EXPECT_TRUE(with("Publicitat", others).value(0).startsWith("Dor ")) << "they have no places";
}

TEST_F(LapReports, AWinnerHasNoSpeedOverTheDistanceOfAnotherGroup)
{
    racedata::LapSetup setup = twoGroups();
    setup.groups[1].km = 0;
    start(3, setup);
    ride("3@12:00 1@13:00 | 3@22:00 1@25:00");
    EXPECT_EQ(with("Mitjana", listings().classificationShown({}).lines), QStringList());
}

TEST_F(LapReports, TheSpeedIsThatOfTheLapsRiddenSoFar)
{
    start(4, oneGroup(3));
    ride("1@10:00 | 1@20:00");
    const QStringList twoOfThreeLaps = {"Distància : 15 Kms - Mitjana 30 Km/h"};
    EXPECT_EQ(with("Mitjana", listings().classificationShown({}).lines), twoOfThreeLaps);
    EXPECT_EQ(with("Mitjana", listings(seniors).classificationShown({.typedKm = "15"}).lines), twoOfThreeLaps);
    EXPECT_EQ(with("Mitjana", listings().classifications(Selection::usual).lines), twoOfThreeLaps);
}

TEST_F(LapReports, WhoStartsLaterPassesAtTheHourOfTheClock)
{
    clock_.setHour(QTime(10, 0));
    rideTheRace();
    EXPECT_EQ(with("Paso   1", statisticsOf(3)),
        QStringList{"Paso 1 vuelta : 5 tiempo 00:11:00 Tiempo de la vuelta : 00:11:00 Pasa a las : 10:13:00"});
}

TEST_F(LapReports, TheRidersStatisticsTellHisPlaceInTheGeneralWhateverIsShown)
{
    rideTheRace();
    listed(seniors);
    EXPECT_EQ(with("de la general", statisticsOf(2)), QStringList{"Classificat al lloc : 4 de la general a 1 Voltes"});
}

TEST_F(LapReports, TheTitleOfTheListIsPrintedInTheLanguageOfTheRace)
{
    rideTheRace();
    event_->changeRecord([&](common::RegistreCursa& record) {
        record.carpetaIdiomaImpresio = installation().folders().castella + u'\\';
    });
    const printing::Listing times = listings().lapTimesShown();
    EXPECT_EQ(times.lines.value(2), " Clasificación General");
    EXPECT_TRUE(times.name.contains("Clasificación General")) << times.name.toStdString();
}

TEST_F(LapReports, LapTimesCountFromTheRidersStartAndFromHisLastPass)
{
    rideTheRace();
    const QStringList laps = listings().lapTimesShown().lines;
    EXPECT_TRUE(with("Roca", laps).value(0).endsWith("00:16:00 --:--:-- 00:17:00 - 00:33:00"));
    EXPECT_TRUE(with("Güell", laps).value(0).endsWith("00:11:00 00:11:30 --:--:-- - 00:22:30"));
    EXPECT_TRUE(with("Vidal", listings().lapTimes(Selection::usual, LapTimes::atEachPass).lines)
                    .value(0)
                    .endsWith("00:10:00 00:20:30 - 00:30:00"));
    EXPECT_TRUE(with("Güell", listings().lapTimes(Selection::usual, LapTimes::atEachPass).lines)
                    .value(0)
                    .endsWith("00:11:00 --:--:-- - 00:22:30"))
        << "his group has one lap less";

    race_->changePasses([](LapBook& book) {
        LapPasses passes = book.lap(1);
        std::swap(passes[1], passes[2]);
        book.rewrite({{1, passes}});
    });
    EXPECT_TRUE(with("Muñoz", listings().lapTimesShown().lines).value(0).contains("00:10:20 00:10:40"))
        << "a repeated read that stands first is no pass";
}

TEST_F(LapReports, WithOneListEveryPassIsALap)
{
    start(2, oneGroup(2));
    set(&LapOptions::singleEntry, true);
    ride("1@10:00 1@21:00");
    EXPECT_TRUE(with("Vidal", listings().lapTimesShown().lines).value(0).endsWith("00:10:00 00:11:00 - 00:21:00"));
}

TEST_F(LapReports, AListOverSeveralGroupsSaysSoForTheClassificationHasOneForEach)
{
    rideTheRace();
    const common::CategorySet all({"ELITE", "SUB23", "SUB21"});
    setup::writeSelection(event_->file("seleccion categorias.txt"), {{"Tots", all}, {"Open", seniors.categories}});
    const QStringList headings = {"Classificació : Tots (grups 1, 2 junts)", "Classificació : Open"};
    EXPECT_EQ(with("Classificació :", listings().classifications(Selection::usual).lines), headings);
    EXPECT_EQ(with("Classificació :", listings().podiums(Selection::usual, 3).lines), headings);
}

TEST_F(LapReports, PodiumsFollowTheSelectionAsFarAsItRidesInTheRace)
{
    rideTheRace();
    QStringList many;
    for (int i = 10; i < 25; ++i)
        many << QString("XX-%1").arg(i);
    setup::writeSelection(event_->file("seleccion categorias.txt"),
        {{"Cadets", common::CategorySet({"CADET"})},
            {"Open",
                common::CategorySet(many << "ELITE"
                                         << "SUB23")}});
    const QStringList lines = listings().podiums(Selection::second, 3).lines;
    EXPECT_EQ(with(" : ", lines), QStringList{"Classificació : Open"});
    EXPECT_EQ(with("Roca", lines), QStringList{"3 2 Roca,Marc SUB23 C Taller Riudecols - 00:33:00 - Doblat"});

    setup::writeSelection(event_->file("seleccion categorias33.txt"), {{"Joves", common::CategorySet({"SUB21"})}});
    EXPECT_EQ(with(" : ", listings().podiums(Selection::second, 3).lines), QStringList{"Classificació : Joves"});
}

TEST_F(LapReports, PodiumsOfEachSizeAndListsOfEachSelectionHavePdfsOfTheirOwn)
{
    rideTheRace();
    const LapListings lists = listings();
    const auto pdfs = [&] {
        QStringList pdfs;
        for (const Selection selection : {Selection::usual, Selection::second})
            for (const printing::Listing& list :
                {lists.podiums(selection, 3), lists.podiums(selection, 4), lists.podiums(selection, 5),
                    lists.classifications(selection), lists.lapTimes(selection, LapTimes::ofEachLap)})
                pdfs << printing::pdfOf(list, installation().folders());
        return pdfs;
    };
    EXPECT_EQ(pdfs().removeDuplicates(), 5) << "a race without a second selection has the usual lists";
    setup::writeSelection(event_->file("seleccion categorias33.txt"), {{"Joves", common::CategorySet({"SUB21"})}});
    EXPECT_EQ(pdfs().removeDuplicates(), 0) << pdfs().join('\n').toStdString();
}

TEST_F(LapReports, OnlyCategoriesWithRidersAreOnPaper)
{
    racedata::LapSetup setup = twoGroups();
    setup.groups[0].categories.push_back({"CADET"});
    start(2, setup);
    ride("1@10:00 2@10:10");
    const LapListings lists = listings();
    for (const printing::Listing& list : {lists.podiums(Selection::usual, 3), lists.classifications(Selection::usual),
             lists.lapTimes(Selection::usual, LapTimes::ofEachLap)})
        EXPECT_EQ(with("Classificació : ", list.lines),
            (QStringList{"Classificació : ELITE (PROVISIONAL)", "Classificació : SUB23 (PROVISIONAL)"}));
}

TEST_F(LapReports, PodiumsAreProvisionalUntilTheWinnerOfTheirCategoryIsHome)
{
    start(6, twoGroups());
    const common::CategorySet all({"ELITE", "SUB23", "SUB21"});
    setup::writeSelection(event_->file("seleccion categorias.txt"),
        {{"Elit", seniors.categories}, {"Sub-21", common::CategorySet({"SUB21"})}, {"Tots", all}});
    ride("1@10:00 2@10:10 4@10:20 3@12:00 | 1@20:00 2@20:10 3@22:00");
    EXPECT_EQ(with("Classificació : ", listings().podiums(Selection::usual, 3).lines),
        (QStringList{"Classificació : Elit (PROVISIONAL)", "Classificació : Sub-21",
            "Classificació : Tots (grups 1, 2 junts) (PROVISIONAL)"}));
    ride("| 1@30:00 2@30:10");
    EXPECT_EQ(with("PROVISIONAL", listings().podiums(Selection::usual, 3).lines), QStringList());

    racedata::LapSetup sameLaps = twoGroups();
    sameLaps.groups[1].voltes = 3;
    start(6, sameLaps);
    setup::writeSelection(event_->file("seleccion categorias.txt"), {{"Tots", all}});
    ride("1@10:00 3@11:40 | 1@20:00 3@21:20 | 1@30:00");
    clock_.pass(std::chrono::minutes(30));
    EXPECT_EQ(with("Classificació : ", listings().podiums(Selection::usual, 3).lines),
        QStringList("Classificació : Tots (PROVISIONAL)"))
        << "3 is on his last lap";
    ride("3@31:00");
    EXPECT_EQ(with("PROVISIONAL", listings().podiums(Selection::usual, 3).lines), QStringList());
}

TEST_F(LapReports, WithRepeatedCategoriesTheHeadingNamesTheGroupThatIsListed)
{
    racedata::LapSetup setup = oneGroup(2);
    setup.groups.push_back(oneGroup(1).groups.front());
    prepare(2, setup);
    storeSetup(*event_, setup, true);
    run("UPDATE master SET numCursa=dorsal");
    open();
    race_->startClock();
    ride("1@10:00 2@11:00");
    const QStringList lines = listings({View::Kind::group, 2}).podiums(Selection::usual, 3).lines;
    EXPECT_EQ(with("cursa", lines), QStringList{"Podi Segona cursa - 5 Kms"});
    EXPECT_EQ(with("Taller", lines), QStringList{"1 2 Roca,Marc SUB23 C Taller Riudecols - 00:11:00"});
    std::set<QString> pdfs;
    for (const int group : {1, 2}) {
        listed({View::Kind::group, group});
        pdfs.insert(printing::pdfOf(listings().podiums(Selection::usual, 3), installation().folders()));
        pdfs.insert(printing::pdfOf(listings(seniors).classificationShown({}), installation().folders()));
    }
    EXPECT_EQ(pdfs.size(), 4u) << "one would replace the other";
    EXPECT_EQ(listed(), "1:2");
    EXPECT_TRUE(classification_->standings().title.endsWith("( 2 - 5 Kms )"));

    event_->changeRecord([&](common::RegistreCursa& record) {
        record.carpetaIdiomaImpresio = installation().folders().castella + u'\\';
    });
    EXPECT_EQ(with("Segunda", listings({View::Kind::group, 2}).podiums(Selection::usual, 3).lines),
        QStringList{"Podio Segunda carrera - 5 Kms"});
}

TEST_F(LapReports, ARelayListsEachLegWithItsOwnRider)
{
    prepare(3, oneGroup(4), common::RaceType::teamRelay);
    run("UPDATE master SET copa=char(96+dorsal), dorsal=7, codiUCI='DIA', publicitat='Equip'");
    open();
    race_->startClock();
    ride("7@10:00 | 7@21:30");
    listed();
    publishRelayTimes(*race_, *classification_);
    const auto lines = platform::readLines(platform::joined(installation().folders().impresio, "tiempos.txt")).value();
    EXPECT_EQ(with("  7", lines),
        (QStringList{"1 7 Equip 00:21:30", "7a DIA Vidal,Oriol ELITE 00:10:00", "7b DIA Roca,Marc SUB23 00:11:30",
            "7c DIA Güell,Pau SUB21"}));
    EXPECT_EQ(stored(7).noms, " 10:00 11:30 - 00:21:30");

    run("UPDATE master SET copa='a' WHERE copa='b'");
    open();
    const QStringList sheet = listings().lapTimesShown().lines;
    for (const char* time : {"00:10:00", "00:11:30"})
        EXPECT_EQ(sheet.filter(time).value(0).indexOf(time), 60) << "also of a leg that nobody rides";
}

TEST_F(LapReports, ARelayKeepsItsLegTimesWhenAnotherRaceHasTheSameBibs)
{
    prepare(3, twoGroups(2), common::RaceType::teamRelay);
    run("UPDATE master SET copa='a', dorsal=7 WHERE dorsal>1"); // in the first and in the second race
    open();
    for (const char* const lap : {"7@10:00", "7@12:00"}) {
        race_->startClock();
        ride(lap);
        listed();
        publishRelayTimes(*race_, *classification_);
        race_->carregaCursa(2);
    }
    EXPECT_EQ(ridersOf(*event_, "WHERE categoria='SUB23'").at(0).noms, " 10:00 - 00:10:00");
    EXPECT_EQ(ridersOf(*event_, "WHERE categoria='SUB21'").at(0).noms, " 12:00 - 00:12:00");
}

TEST_F(LapReports, PassesAreListedAndFollowedWithTheirMarks)
{
    rideTheRace();
    EXPECT_EQ(listings().passesOf(1).lines.mid(2, 4), (QStringList{"   1  ", "   4  ", "   4E ", "  99N "}));
    EXPECT_EQ(listings().passesOf(9).lines.size(), 59);
    EXPECT_FALSE(platform::exists(race_->timed().files.calculaFitxerVolta(9)));

    const QStringList order = mostraOrdrePassos(*race_);
    EXPECT_EQ(order.value(0), "ORDEN      1        2        3");
    EXPECT_EQ(order.value(4), "  3  -     4E       3        2 ");

    LapChart chart(*race_);
    chart.vuscar("4");
    chart.vuscar("2");
    EXPECT_EQ(chart.laps()[0].found.simplified(), "El dorsal 2 pasa al lloc --6");
    EXPECT_EQ(chart.laps()[1].found.simplified(), "El dorsal 2 NO pase aquesta volta");
    EXPECT_EQ(chart.laps()[0].cells[2].colour, 0);
    EXPECT_EQ(chart.laps()[0].cells[5].colour, 1);
}

TEST_F(LapReports, TheEndIsEstimatedUntilTheLastLapHasAPass)
{
    clock_.setHour(QTime(23, 40));
    start(2, oneGroup(3));
    ride("1@10:00 | 1@21:00 |");
    EXPECT_EQ(
        with("Hora e", raceStatistics(*race_)), QStringList{"Hora estimada en que finalitzarà la cursa : 00:12:00"});
    ride("2@29:00 1@30:00");
    moveEarlierToPreviousLap(*race_, {3, 2}); // it leaves an empty place at the head of the lap
    EXPECT_EQ(with("Duració", raceStatistics(*race_)), QStringList{"Duració real de la cursa : 00:30:00"});
    EXPECT_EQ(with("Paso   2", statisticsOf(1)),
        QStringList{"Paso 2 vuelta : 1 tiempo 00:21:00 Tiempo de la vuelta : 00:11:00 Pasa a las : 00:01:00"});
}

TEST_F(LapReports, TheWorkbookHasTheLapsThatEachRiderRode)
{
    rideTheRace();
    run("UPDATE master SET publicitat='Bicis, S.A.' WHERE dorsal=3");
    listed();
    const common::WorkbookOrder order = writeLapWorkbook(*race_, classification_->standings());
    EXPECT_EQ(order.laps, 3);
    EXPECT_EQ(order.distance.trimmed(), "15");
    const QStringList items = platform::itemsOf(platform::readLines(order.source)->filter("Güell").value(0));
    EXPECT_EQ(items.value(3).trimmed(), "Bicis, S.A.");
    EXPECT_EQ(items.value(5), "2");
    EXPECT_EQ(items.mid(8, 4), (QStringList{"00:22:30:000", "-", "00:11:00", "00:11:30"}));
    EXPECT_EQ(platform::readLines(event_->file("Dorsals.txt"))->size(), 12);
}

TEST_F(LapReports, APenaltyCountsInEveryTotalAndIsNotStretched)
{
    rideTheRace();
    run("UPDATE master SET penalTemps='00:00:10' WHERE dorsal=2");
    EXPECT_TRUE(with("Roca", listings(seniors).classificationShown({}).lines).value(0).contains(" 00:49:40 a"));
    EXPECT_TRUE(with("Roca", listings().lapTimesShown().lines).value(0).endsWith("00:17:00 - 00:33:10 +10"));
    EXPECT_TRUE(with("Roca", listings().lapTimes(Selection::usual, LapTimes::atEachPass).lines)
                    .value(0)
                    .endsWith(" - 00:33:00 +10"));
    const QString source = writeLapWorkbook(*race_, classification_->standings()).source;
    EXPECT_TRUE(platform::readLines(source)->filter("Roca").value(0).contains("00:33:10:000"));
}

TEST_F(LapReports, TheRecordTakesOnlyGoodFiguresFromTheSetUp)
{
    racedata::LapSetup setup = oneGroup(4);
    setup.groups[0].km = 0;
    prepare(0, setup);
    const auto figuresFrom = [&](double voltes, double km) {
        event_->changeRecord([&](common::RegistreCursa& record) { record.grup(1) = {.km = km, .voltes = voltes}; });
        results::llegirCategoriesBTT(*event_);
        return std::pair(event_->record().grup(1).voltes, event_->record().grup(1).km);
    };
    EXPECT_EQ(figuresFrom(2, 24.5), std::pair(4.0, 24.5));
    platform::removeFile(racedata::ownLapSetup(*event_));
    EXPECT_EQ(figuresFrom(2, 24.5), std::pair(2.0, 24.5));
    EXPECT_EQ(figuresFrom(0, 0).first, 6);
}

TEST(TwoRunLines, ARunWithoutAFinishHasDashes)
{
    Rider rider = test::someRiders(1).front();
    rider.tempsSortida = "10:00:00:000";
    rider.tempsArribada = "10:01:05:250";
    rider.tempsSortida2 = "11:00:00:000";
    rider.tempsTotal = "00:01:05";
    rider.centesimesTotals = 5;
    EXPECT_TRUE(
        results::carregaLiniesTempsMangues({rider}).value(0).endsWith(",00:01:05,250,--:--:--,---,00:01:05,005"));
}

}
