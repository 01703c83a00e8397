#include "timetrial/hand_off.h"

#include "common/series/series_record.h"
#include "common/stored_names.h"
#include "screens/display/arrivals.h"
#include "timetrial/board.h"
#include "timetrial/start/given_starts.h"
#include "timetrial/start/second_series.h"
#include "timetrial/trial_fixture.h"

namespace timetrial {

namespace {

using platform::joined;
using screens::Extent;

class ToTheScreens : public TrialFixture {
protected:
    void transfer(Extent extent = Extent::results) { handOff(*trial_, *timekeeper_).write(extent); }
    QString file(const QString& name) const { return joined(installation().folders().transferencia, name); }
    QString copied(const QString& values, const QString& table) const
    {
        const auto rows = platform::Database(file("cursa.mdb"))
                              .read("SELECT " + values + " FROM " + table + " ORDER BY dorsal", {},
                                  [](const platform::Row& row) { return row.text(0); });
        return QStringList(rows.begin(), rows.end()).join(u' ');
    }

    /// Moves the race in work into a stage race as its next stage.
    void becomeStage(int number)
    {
        const QString tour = joined(installation().folders().volta, "Volta");
        platform::makeFolder(tour);
        if (number == 1)
            platform::copyFile(joined(installation().folders().plantilles, files::seriesDatabase),
                joined(tour, files::seriesDatabase));
        common::changeSeriesRecord(tour, [](common::RegistreChallenge& record) { record.tipus = "tiempo"; });
        race_->letGoWhile([&] {
            const QString folder = joined(tour, QString("26-04-0%1 Etapa").arg(number));
            platform::move(race_->folder(), folder);
            return folder;
        });
        race_->changeRecord([&](common::RegistreCursa& record) {
            record.tipusCompeticio = "VOLTES";
            record.numEtapa = number;
        });
    }
};

TEST_F(ToTheScreens, GoThePointInWorkTheClockAndWhoComesNext)
{
    makeRace(4);
    begin();
    timekeeper_->pressStart(false);
    finish(4, "00:20:00");
    timekeeper_->choosePoint(1);
    finish(4, "00:10:00:120");
    finish(3, "00:10:30");
    transfer();

    EXPECT_EQ(copied("arribada||'|'||tempsTotal", "masterCRI"), "0| 0| 1|00:09:30 2|00:10:00");
    EXPECT_EQ(stored("clasificacio"), "0 0 0 1") << "the race keeps its own places";
    EXPECT_EQ(platform::readLines(file("intermitg1.dat")),
        (QStringList{"3-Güell , Pau", "00:09:30:00", " 3 ", "4-Muñoz , Iván", "00:10:00:12", " 4 ", "2-Roca , Marc",
            "00:02:00:000", "1-Vidal , Oriol", "00:03:00:000"}));
    EXPECT_EQ(common::ClockStart::read(file("CRI.dat")), timekeeper_->clock().started());
    EXPECT_EQ(platform::readLines(file("actual.dat")), (QStringList{" 1 ", " 1 ", " 0 "}));
}

TEST_F(ToTheScreens, GoTheTimesOfTheSecondRunWhileItIsRidden)
{
    makeDownhill(2);
    begin();
    finish(2, "00:04:00:100");
    enterSecondSeries(*trial_, {}, SecondRun::anew);
    timekeeper_->reopen();
    desaDadesCRI(*trial_, {at("12:00:00"), at("00:01:00"), {}, 0, false, {}});
    recalculaTempsSortida(*trial_);
    finish(2, "00:05:30:200");
    transfer();
    EXPECT_EQ(platform::linesIn(file("ultimo en llegar2.dat")).mid(0, 3),
        (QStringList{"2-Roca , Marc", "00:04:30:200", " 2 "}));
    EXPECT_TRUE(hasBoard(*trial_));
}

TEST_F(ToTheScreens, GoBothRacesOfATrialAndEachHasItsLeader)
{
    makeRace(4, Type::contrarrellotgeIndividual, [](auto& record) { record.categoriesRepetides = "S"; });
    sql("UPDATE master SET numCursa=1+dorsal%2");
    begin();
    for (const int dorsal : {4, 3, 2}) {
        trial_->chooseRace(1 + dorsal % 2);
        finish(dorsal, "00:20:00");
    }
    transfer();
    EXPECT_EQ(copied("numCursa||'|'||arribada", "masterCRI"), "2|0 1|1 2|1 1|2");
    EXPECT_EQ(buscaPropersArribar(*trial_), (std::array{0, 0})) << "1 rides the other race";
}

TEST_F(ToTheScreens, GoBothRacesOfAnEventThatIsDividedByCategories)
{
    makeRace(5, Type::contrarrellotgeIndividual,
        [](auto& record) { test::splitInTwo(record, "'ELITE','SUB21')", "'SUB23')"); });
    begin();
    for (const int dorsal : {3, 4, 5})
        finish(dorsal, "00:20:00");
    transfer(Extent::opening);
    const auto shown = screens::ShownFolder(
        installation(), installation().folders().transferencia, screens::ShownFolder::Kind::display)
                           .look();
    const auto lists = screens::RankedLists::of(*shown);
    QStringList races;
    for (const screens::ShownGroup& race : lists.races)
        for (const racedata::Rider& rider : race.race)
            races << QString("%1 %2. %3").arg(race.title).arg(rider.clasificacio).arg(rider.dorsal);
    EXPECT_EQ(races, QStringList({"Cursa 1 1. 3", "Cursa 1 2. 4", "Cursa 2 1. 5"}));
    EXPECT_EQ(arrivedRiders(*shown, lists)[0].place, 1) << "of his race";
    EXPECT_EQ(expectedRiders(*shown, lists, at("00:23:30"))[0].place, 2) << "2 rides against 5";
}

TEST_F(ToTheScreens, TheBoardAndTheLivePageHaveTheWinnerOfEachRace)
{
    makeDownhill(5);
    race_->changeRecord([](auto& record) { test::splitInTwo(record, "'ELITE','SUB21')", "'SUB23')"); });
    setup::writeSelection(
        race_->file("seleccion categorias.txt"), {{"ABSOLUTA", common::CategorySet({"ELITE", "SUB23"})}});
    begin();
    for (const int dorsal : {5, 4, 3, 2})
        finish(dorsal, "00:05:00");
    const Board board = Board::of(*trial_, *timekeeper_);
    const auto rows = [](const screens::ScreenTable& table, qsizetype cells) {
        QStringList texts;
        for (const screens::ScreenRow& row : table.rows)
            texts << row.cells.first(cells).join(u' ');
        return texts;
    };
    EXPECT_EQ(rows(board.general, 4),
        QStringList({"1 3 Güell, Pau 1", "2 4 Muñoz, Iván 1", "1 2 Roca, Marc 2", "2 5 Serra, Àlex 2"}));
    ASSERT_EQ(board.categories.size(), 2U);
    EXPECT_EQ(board.categories[1].title, "ABSOLUTA · Cursa 2");
    EXPECT_EQ(rows(board.categories[1].table, 2), QStringList({"1 2", "2 5"}));

    QStringList places;
    for (const racedata::Rider& rider : livePage(*trial_).riders)
        places << QString("%1. %2").arg(rider.clasificacio).arg(rider.dorsal);
    EXPECT_EQ(places.join(u' '), "1. 3 2. 4 1. 2 2. 5");
}

TEST_F(ToTheScreens, TheRacesOwnFolderTellsTheSameWhileItIsRidden)
{
    makeRace(4);
    begin();
    timekeeper_->pressStart(false);
    finish(4, "00:20:00:120");
    finish(3, "00:20:30");
    sql("INSERT INTO masterCRI (dorsal,arribada,tempsTotal) VALUES (9,1,'00:01:00')"); // as it was some time ago

    const auto shown = screens::ShownFolder(installation(), race_->folder(), screens::ShownFolder::Kind::race).look();
    const auto lists = screens::RankedLists::of(*shown);
    ASSERT_EQ(lists.races.front().race.size(), 2U);
    EXPECT_EQ(lists.races.front().race.front().dorsal, 3);
    const auto arrived = arrivedRiders(*shown, lists);
    EXPECT_EQ(std::tuple(arrived[1].dorsal, arrived[1].time, arrived[1].fraction, arrived[1].place),
        std::tuple(4, "00:20:00", "12", 2));
    const auto expected = expectedRiders(*shown, lists, at("00:05:00"));
    EXPECT_EQ(std::tuple(expected[0].dorsal, expected[0].running), std::tuple(2, at("00:03:00")));
}

TEST_F(ToTheScreens, GoesAnEventOfTheTrackWithItsRidersNames)
{
    const TimedEvent event = makeTrackEvent(2, "Kilometre_1");
    open(event);
    ordreInversDelDorsal(*trial_);
    timekeeper_->pressStart(false);
    finish(2, "00:01:05:120");
    transfer(Extent::opening);
    EXPECT_EQ(copied("clasificacio||'|'||cognom1||'|'||temps||'|'||centesimes", "masterCRI"),
        "0|Vidal||0 1|Roca|00:01:05|120");
}

TEST_F(ToTheScreens, GoesTheGeneralWithThisStageAddedOnce)
{
    makeRace(3, Type::linea);
    becomeStage(1);
    sql("UPDATE master SET retirat='',arribada=dorsal,clasificacio=dorsal,puntometro=dorsal,temps='03:00:0'||dorsal,"
        "tempsTotal='03:00:0'||dorsal");
    makeRace(3);
    becomeStage(2);
    begin();
    finish(3, "00:20:00");
    transfer(Extent::opening);
    EXPECT_EQ(copied("tempsGen", "Master_Challenge"), "03:20:03");

    finish(2, "00:21:30");
    transfer();
    transfer(Extent::withGeneral);
    EXPECT_EQ(copied("tempsGen", "Master_Challenge"), "03:20:32 03:20:03");
    EXPECT_EQ(common::RegistreCursa::read(*platform::readBytes(file("volta.dat"))).numEtapa, 2);

    finish(1, "00:35:00"); // far behind the time limit
    transfer();
    EXPECT_EQ(copied("dorsal||retirat", "masterCRI"), "1F 2 3");
    EXPECT_EQ(copied("dorsal", "Master_Challenge"), "2 3");
    EXPECT_EQ(platform::readLines(file("configuracio Normal.dat"))->last(), " 1 ");
}

}

}
