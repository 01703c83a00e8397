#include "track/tournament/round_sheets.h"

#include <gtest/gtest.h>

namespace track {

TEST(RoundSheets, HaveTheirColumns)
{
    Round round{{{1}, "Ronda", 1}, {{{Seed{12, "Vidal Roca, Oriol Maria"}, Seed{7, "Mas, Pau"}}, {1}}}};
    const QString rule(59, u'_');
    EXPECT_EQ(escriuFullDuels("Elit", round, RoundSheet::results),
        (QStringList{"Elit", "", "Ronda", rule, "", "  12 - Vidal Roca, Oriol ",
            "   7 - Mas, Pau" + QString(29, u' ') + "Guanyador : 7", rule}));
    round = {keirinPlan(3, KeirinPhase::final, {2, 2}), {},
        {{{7, "Mas, Pau"}}, {{12, "Vidal, Ot"}}, {{3, "Roca, Pol"}}, {{5, "Puig, Jan"}}}};
    const QStringList keirin = escriuFullKeirin("Elit", round, KeirinPhase::final, RoundSheet::start);
    EXPECT_EQ(keirin[1], "Orden : 3 - Serie KEIRIN (FINALES)");
    EXPECT_EQ(keirin[4].mid(49), " _____");
    round.lines[0].finisher = 12;
    round.lines[1].finisher = 7;
    round.lines[2].finisher = 5;
    const QString keirinRule(56, u'_');
    EXPECT_EQ(escriuFullKeirin("Elit", round, KeirinPhase::final, RoundSheet::results).mid(4, 6),
        (QStringList{"  12 - Vidal, Ot" + QString(34, u' ') + " 1ª   12",
            "   7 - Mas, Pau" + QString(35, u' ') + " 2ª    7", keirinRule, "",
            "   5 - Puig, Jan" + QString(34, u' ') + " 3ª    5", "   3 - Roca, Pol" + QString(34, u' ')}));
}

}
