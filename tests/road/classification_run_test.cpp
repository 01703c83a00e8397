#include "road/classification_run.h"

#include "platform/files.h"
#include "support/office.h"

namespace road {

using racedata::Rider;

namespace {

/// One finish: who, and how he did.
struct Finish {
    int dorsal;
    const char* temps;
    int arribada;
    int voltes = 0;
    const char* retirat = "";
};

/// "1 b7", "2* b3 +12 seg.": place, tie mark, bib, gap.
QStringList shown(const std::vector<Rider>& riders)
{
    QStringList lines;
    for (const Rider& rider : riders) {
        QString line = QString("%1%2 b%3").arg(rider.clasificacio).arg(rider.exequo).arg(rider.dorsal);
        if (!rider.diferencia.trimmed().isEmpty() || !rider.Unitats.isEmpty())
            line += " +" + (rider.diferencia.trimmed() + u' ' + rider.Unitats.trimmed()).trimmed();
        lines.append(line + (rider.retirat == "F" ? " F" : ""));
    }
    return lines;
}

}

class ClassificationRunTest : public test::Office {
protected:
    /// Riders who are not told of have not arrived.
    std::unique_ptr<common::Race> raceWith(int riders, const std::vector<Finish>& finishes)
    {
        auto race = this->race(riders);
        change(*race, [&](Rider& rider) {
            for (const Finish& finish : finishes)
                if (finish.dorsal == rider.dorsal) {
                    rider.temps = finish.temps;
                    rider.arribada = finish.arribada;
                    rider.voltes = finish.voltes;
                    rider.retirat = finish.retirat;
                }
        });
        return race;
    }

    template <class Change>
    void change(common::Race& race, Change change)
    {
        const auto before = ridersOf(race);
        auto after = before;
        for (Rider& rider : after)
            change(rider);
        race.store(common::Change::riders,
            [&](platform::Transaction& t) { racedata::changeRows(t, "master", before, after); });
    }

    Rider rider(common::Race& race, int dorsal)
    {
        return ridersOf(race, "WHERE dorsal=" + QString::number(dorsal)).front();
    }
};

TEST_F(ClassificationRunTest, ARoadRaceAsItReallyHappens)
{
    const auto race = raceWith(10,
        {
            {4, "03:00:00", 1},
            {7, "03:00:00", 2},
            {1, "03:00:00", 2}, // side by side with 7
            {2, "03:01:05", 4},
            {3, "03:18:00", 5}, // just inside the limit of 10 %
            {5, "03:18:01", 6}, // a second outside
            {6, "99:99:99", 7}, // nobody took his time
            {8, "02:40:00", 8, 0, "R"},
        });
    const auto results = ferClassificacioCursa(*race);
    ASSERT_EQ(results.size(), 1u);
    EXPECT_EQ(shown(results[0].riders),
        QStringList({"1 b4", "2* b1 +mt.", "2* b7 +mt.", "4 b2 +1:05 min.", "5 b3 +18:00 min.", "6 b5 +18:01 min. F",
            "7 b6 F"}));
    QStringList out;
    for (const Rider& rider : results[0].notClassified)
        out.append(QString::number(rider.dorsal) + rider.retirat);
    EXPECT_EQ(out, QStringList({"5F", "6F", "8R", "9A", "10A"}));

    const common::RegistreCursa& record = race->record();
    EXPECT_EQ(record.inscrits, 10);
    EXPECT_EQ(record.classificats, 5);
    EXPECT_EQ(record.retirats, 3);
    EXPECT_EQ(record.foraControl, 2);
    EXPECT_EQ(record.grup(1).tempsGuanyador, "03:00:00");
    EXPECT_EQ(record.grup(1).mitjana, 47.5);
    EXPECT_EQ(rider(*race, 8).tempsTotal, "");
}

TEST_F(ClassificationRunTest, ASecondRunChangesNothingAndACorrectionIsFollowed)
{
    const auto race = raceWith(6, {{1, "01:00:00", 1}, {2, "01:02:00", 2}, {3, "01:30:00", 3}});
    ferClassificacioCursa(*race);
    const auto first = platform::readBytes(race->file("cursa.mdb"));
    const auto record = platform::readBytes(race->file("volta.dat"));
    ferClassificacioCursa(*race);
    EXPECT_EQ(platform::readBytes(race->file("volta.dat")), record);
    EXPECT_TRUE(platform::readBytes(race->file("cursa.mdb")) == first);

    EXPECT_EQ(rider(*race, 3).retirat, "F");
    change(*race, [](Rider& rider) {
        if (rider.dorsal == 3)
            rider.temps = "01:03:00";
        if (rider.dorsal == 1)
            rider.retirat = "R";
    });
    EXPECT_EQ(shown(ferClassificacioCursa(*race)[0].riders), QStringList({"1 b2", "2 b3 +1:00 min."}));
    EXPECT_EQ(rider(*race, 1).clasificacio, 0) << "no place is left to a rider taken out";
}

}
