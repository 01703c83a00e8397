#include "mtb/chips/exchanged_chips.h"

#include "mtb/passes/lap_lists.h"
#include "mtb/passes/marks.h"
#include "mtb/passes/naming.h"

namespace mtb {

void giveToOthers(LapRace& race, const std::vector<ReadOfAnother>& reads)
{
    QHash<std::pair<int, QString>, Sighting> byPass;
    for (const auto& [before, now] : reads)
        byPass.insert({before, markOf(*now.read)}, now);
    const auto give = [&](DadesPas& pass, int lap) {
        const auto now = byPass.constFind({pass.Dorsal, pass.Reserva});
        if (now == byPass.constEnd())
            return false;
        pass.Dorsal = now->dorsal;
        if (pass.kind() != DadesPas::Kind::repeated || pass.Dorsal == 0)
            namePass(pass, race.field(), lap, 0);
        if (pass.Dorsal == 0)
            pass.Nom = now->chip;
        return true;
    };
    race.changePasses([&](LapBook& book) {
        book.readAgain();
        std::vector<ChangedLap> changed;
        for (int lap = 1; lap <= book.voltaActual() + 1; ++lap) { // passes may wait in the next one
            ChangedLap each{lap, book.lap(lap)};
            bool isChanged = false;
            for (DadesPas& pass : each.passes)
                isChanged |= give(pass, lap);
            if (isChanged)
                changed.push_back(std::move(each));
        }
        markAgain(race, changed);
        book.rewrite(std::move(changed));
    });
    changeCorrected(race, [&](DadesPas& pass) { give(pass, pass.Voltes); });
}

}
