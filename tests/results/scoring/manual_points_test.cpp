#include "results/scoring/manual_points.h"
#include "support/office.h"
#include "support/series/season.h"

namespace results {

namespace {

TEST(ManualPoints, TheCupRuleMeasuresByTheSixteenthOrTheLastFinisher)
{
    const QStringList bunch(14, "00:52:00");
    const struct {
        const char* what;
        QStringList times;
        QString points;
    } cases[] = {
        {"under an hour", QStringList{"00:50:00", "00:51:00"} + bunch + QStringList{"00:59:00", ""},
            "210000000000000002"},
        {"only fifteen are rewarded", QStringList("00:50:00") + bunch + QStringList{"00:52:30", "00:58:00"},
            "21111111111111100"},
        {"few finishers", {"01:00:00", "01:01:30", "01:02:00", "99:99:99", ""}, "21022"},
        {"nobody arrived", {"", ""}, "22"},
        {"nobody entered", {}, ""},
    };
    for (const auto& c : cases) {
        ManualPoints manual;
        for (const QString& time : c.times) {
            manual.riders.emplace_back().tempsTotal = time;
            manual.riders.back().puntsAdicionals = 7;
        }
        manual.applyCupRule();
        QString points;
        for (const racedata::Rider& rider : manual.riders)
            points += QString::number(rider.puntsAdicionals);
        EXPECT_EQ(points.toStdString(), c.points.toStdString()) << c.what;
    }
}

using CupRuleTest = test::Office;

TEST_F(CupRuleTest, EachRaceOfAnEventIsMeasuredByItsOwnRiders)
{
    test::Season cup(installation(), test::Season::Kind::points);
    std::vector<racedata::Rider> riders;
    const auto add = [&](const char* category, const QStringList& times) {
        for (int place = 1; const QString& time : times) {
            riders.push_back(test::timed(int(riders.size()) + 1, place++, time));
            riders.back().categoria = category;
        }
    };
    add("ELITE", {"03:00:00", "03:01:30", "03:02:00"});
    add("SUB23", {"01:30:00", "01:30:30", "01:31:15"});
    cup.addRace(riders, {}, [](auto& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });

    auto points = ManualPoints::of(*cup.race(1));
    points.applyCupRule();
    std::ranges::sort(points.riders, {}, &racedata::Rider::dorsal);
    QString given;
    for (const racedata::Rider& rider : points.riders)
        given += QString::number(rider.puntsAdicionals);
    EXPECT_EQ(given.toStdString(), "210210");
}

}

}
