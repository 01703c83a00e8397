#include "riders/changes/team_swap.h"

#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "racedata/entries/letters.h"
#include "racedata/entries/tidied.h"
#include "riders/entry/nations.h"
#include "riders/texts.h"

namespace riders {

using platform::Transaction;

int swapTeams(const RiderTable& table, racedata::TeamText which, TeamSwap swap, const common::Folders& folders)
{
    const QString column = which == racedata::TeamText::club ? "club" : "publicitat";
    const QStringList files = racedata::filesOfSwap(table.database(), table.name(), which);
    const QString folder = platform::folderOf(table.database().path());
    const QString real = platform::joined(folder, files[0]), swappedIn = platform::joined(folder, files[1]);
    const bool isSwapped = platform::exists(real);
    if (swap == TeamSwap::restore && !isSwapped)
        throw platform::Failure(text::nothingToRestore);

    int changed = 0;
    table.store([&](Transaction& transaction) {
        platform::changeTogether(transaction, files);
        // Names that were put right since the last swap count too. An older one has not noted which it put in.
        if (!isSwapped || platform::exists(swappedIn))
            desaPerDorsal(transaction, table.name(), which, real, swappedIn);
        if (swap == TeamSwap::restore) {
            changed = posaPerDorsal(transaction, table.name(), which, real);
            return platform::removeTogether(transaction, files);
        }
        if (swap == TeamSwap::federation) {
            changed = racedata::copiaColumna(transaction, table.name(), column, "federacio");
        } else {
            const auto names = nationNames(folders, nationsFile);
            for (auto nation = names.begin(); nation != names.end(); ++nation)
                changed += posaCamp(transaction, table.name(), column, racedata::tidied(nation.value()),
                    racedata::Condition::equal("nacio", nation.key()));
        }
        desaPerDorsal(transaction, table.name(), which, swappedIn);
        if (!isSwapped && changed == 0) // else names that are old by then could be restored
            platform::removeTogether(transaction, files);
    });
    return changed;
}

}
