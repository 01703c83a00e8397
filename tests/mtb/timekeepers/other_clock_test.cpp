#include "mtb/timekeepers/other_clock.h"

#include <gtest/gtest.h>

namespace mtb {
namespace {

using common::RaceTime;

/// "1@20:00 3@20:05"
std::vector<Sighting> sightings(const QString& story)
{
    std::vector<Sighting> all;
    for (const QString& word : story.split(u' ', Qt::SkipEmptyParts))
        all.push_back({word.section(u'@', 0, 0).toInt(), {}, RaceTime::parse("00:" + word.section(u'@', 1))});
    return all;
}

TEST(OtherClock, WhoWasMissedHereGetsHisTimeByThisClockAndStaysBetweenHisNeighbours)
{
    const struct {
        const char* what;
        const char* here;
        const char* theirs;
        const char* fitted;
        std::optional<int> gap; ///< in seconds
    } cases[] = {
        {"started 4 s later", "1@20:00 3@20:05 4@20:09", "1@19:56 3@20:01 2@20:03 4@20:05",
            "1@20:00 3@20:05 2@20:07 4@20:09", 4},
        {"started earlier; 3 was typed late here, and 4 there", "1@20:00 3@20:45 4@20:09 5@20:15 6@20:20",
            "1@20:30 3@20:35 2@20:37 4@20:59 5@20:45 6@20:50", "1@20:00 3@20:05 2@20:07 4@20:29 5@20:15 6@20:20", -30},
        {"whole seconds change nobody's order", "1@20:00 3@20:05 4@20:06", "1@20:01 2@20:05 3@20:06 4@20:07 5@20:09",
            "1@20:00 2@20:04 3@20:05 4@20:06 5@20:08", -1},
        {"ahead of whom he came there", "1@20:00 3@20:05 4@20:06", "1@20:00 2@20:06 3@20:06 4@20:06",
            "1@20:00 2@20:05 3@20:06 4@20:06", 0},
        {"the riders' next lap", "1@20:00 3@20:05 4@20:09", "1@30:00 2@30:03 3@30:05 4@30:09",
            "1@30:00 2@30:03 3@30:05 4@30:09", 0},
        {"thousandths here, whole seconds there", "1@20:00:513 3@20:05:402 4@20:09:790",
            "1@20:00 2@20:03 3@20:05 4@20:09", "1@20:00 2@20:03 3@20:05 4@20:09", 0},
        {"half a lap apart", "1@20:00 3@20:05 4@20:09 1@30:00 3@30:25 4@30:39", "1@15:00 2@15:03 3@15:05 4@15:09",
            "1@20:00 2@20:03 3@20:05 4@20:09", 300},
        {"a pack, with laps of ten minutes", "1@20:00 3@20:01 1@30:00 3@30:01 4@30:01", "1@27:00 3@27:01 4@27:01",
            "1@30:00 3@30:01 4@30:01", 180},
        {"a single rider in common", "1@20:00", "1@19:30 2@19:40", "1@19:30 2@19:40", {}},
        {"they contradict each other", "1@20:00 3@20:05 4@20:09", "1@19:00 2@19:02 3@19:40 4@20:40",
            "1@19:00 2@19:02 3@19:40 4@20:40", {}},
        {"nobody in common", "1@20:00", "2@19:40", "2@19:40", 0},
    };
    for (const auto& [what, here, theirs, fitted, gap] : cases) {
        LapPasses passes;
        for (const Sighting& sighting : sightings(here)) {
            passes.emplace_back().Dorsal = sighting.dorsal;
            passes.back().setTime(sighting.given, true);
        }
        std::vector<Sighting> lines = sightings(theirs);
        const auto isMissedLap = [&](const Sighting& line) {
            return std::ranges::all_of(passes, [&](const DadesPas& pass) {
                return pass.Dorsal != line.dorsal
                    || (*pass.time() - *line.given).magnitude() >= RaceTime::ofSeconds(400);
            });
        };
        const auto found = gapBetween(lines, passes, isMissedLap);
        if (found)
            fitToClock(lines, *found, passes);
        EXPECT_EQ(found, gap ? std::optional(RaceTime::ofSeconds(*gap)) : std::nullopt) << what;
        QStringList words;
        for (const Sighting& line : lines)
            words << QString("%1@%2").arg(line.dorsal).arg(line.given->text().mid(3));
        EXPECT_EQ(words.join(u' '), fitted) << what;
    }
}

}
}
