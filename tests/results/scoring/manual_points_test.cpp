#include "results/scoring/manual_points.h"

#include <gtest/gtest.h>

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

}

}
