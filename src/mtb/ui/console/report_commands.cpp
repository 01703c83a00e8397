#include "mtb/ui/console/report_commands.h"

#include "mtb/texts.h"
#include "printing/texts.h"

namespace mtb {

using platform::Command;

std::vector<Command> reportMenus(Desk&)
{
    return {
        Command::menu("menuImprimir", text::imprimir, {}),
        Command::menu("menuedicio", text::edicio, {}),
        Command::menu("menuWord", text::word, {}),
    };
}

std::vector<Command> statisticsCommands(Desk&)
{
    return {
        Command("Command9", text::lapRaceStatistics).withTip(text::faEstadisticaCursaCalculaAproxHora),
        Command("Command5(4)", text::llistatDePasDorsalsPorVolta),
        Command("Command5(6)", text::lapChartCommand),
        Command("ut2", text::tempsPerVoltaAmbExcel),
    };
}

Command riderStatistics(Desk&, int)
{
    return {"List1", {}};
}

}
