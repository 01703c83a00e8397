#include "mtb/reports/lap_chart.h"

#include "mtb/reports/lap_paper.h"
#include "mtb/texts.h"
#include "platform/text/numbers.h"

namespace mtb {

LapChart::LapChart(const LapRace& race)
{
    for (int number = 1; number <= race.voltaActual(); ++number) {
        Lap& lap = laps_.emplace_back();
        for (const DadesPas& pass : race.book().lap(number))
            lap.cells.push_back({pass.Dorsal, pass.Dorsal == 0 ? "----" : QString::number(pass.Dorsal) + markOf(pass),
                pass.kind() != DadesPas::Kind::rider});
    }
}

void LapChart::vuscar(const QString& sought)
{
    const double dorsal = platform::leadingNumber(sought);
    for (Lap& lap : laps_) {
        lap.found = QString("%1%2  %3").arg(text::elDorsal3070, sought, text::noPaseAquestaVolta);
        int place = 0;
        for (Cell& cell : lap.cells) {
            ++place;
            if (cell.dorsal != dorsal)
                continue;
            cell.colour = colour_;
            lap.found = QString("%1%2  %3%4").arg(text::elDorsal3070, cell.text, text::pasaAlLloc).arg(place);
        }
    }
    colour_ = (colour_ + 1) % colours;
}

void LapChart::repintar()
{
    for (Lap& lap : laps_) {
        lap.found.clear();
        for (Cell& cell : lap.cells)
            cell.colour.reset();
    }
}

}
