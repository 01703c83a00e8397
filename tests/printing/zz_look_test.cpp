#include "finished_race.h"
#include "printing/informes.h"
#include <iostream>
class Look : public test::Office {};
TEST_F(Look, All)
{
    test::Finish f; f.riders = qEnvironmentVariableIntValue("N") ? qEnvironmentVariableIntValue("N") : 20;
    f.type = common::RaceType(qEnvironmentVariable("T", "1").toInt());
    f.category = common::RaceCategory(qEnvironmentVariable("C", "5").toInt());
    f.language = qEnvironmentVariable("L", "castella");
    auto race = test::finishedRace(installation(), f);
    race.record.modeImpresioEquip = qEnvironmentVariableIntValue("M");
    if (f.type == common::RaceType::teamRelay) test::shareBibs(race);
    if (common::rules::withCup.holdsFor(race.kind)) test::addCup(race);
    if (qEnvironmentVariableIsSet("K")) race.record.tipusCompeticio = qEnvironmentVariable("K");
    race.challenge.tipus = qEnvironmentVariable("TT");
    test::addCategories(race); test::addPoints(race); test::addTeams(race, 12, qEnvironmentVariable("R","1").toInt());
    const printing::LotInformes lot = printing::informesDe(race);
    for (int r = 0; r <= int(printing::Report::pagina); ++r) {
        if (lot.lines(printing::Report(r)).isEmpty()) continue;
        std::cout << "=== " << printing::fileOf(printing::Report(r), race, installation().folders()).path.toStdString() << "\n";
        for (const auto& l : lot.lines(printing::Report(r))) std::cout << l.toStdString() << "\n";
    }
}
