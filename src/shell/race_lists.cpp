#include "shell/race_lists.h"

#include "common/race/race_folder.h"
#include "platform/files/paths.h"
#include "shell/texts.h"

#include <algorithm>

namespace shell {

const std::vector<ListRules>& raceLists()
{
    using F = common::Folders;
    static const std::vector<ListRules> all = {
        {List::curses, &F::cursa, text::provesDiaNoComportenArrosegamentCap, text::cursaNova, false},
        {List::challenges, &F::challenge, text::challengesPuntsTempsNoObligatoriAcabar, text::novaChallenge, true},
        {List::challengesPista, &F::challengePista, text::opcioNoDisponibleActualment, text::novaChallenge, true},
        {List::pista, &F::pista, text::opcioNoDisponibleActualment, text::carrerraPistaNova, false},
        {List::voltes, &F::volta, text::voltesPerEtapesPerTemps, text::voltaNova, true},
    };
    return all;
}

Place Place::of(const common::Installation& installation, List list)
{
    const ListRules& rules = raceLists()[size_t(list)];
    return {list, installation.folders().*rules.folder, rules.ofSeries};
}

Place Place::inside(const QString& series) const
{
    return {list, platform::joined(folder, series)};
}

bool Place::isInSeries() const
{
    return !ofSeries && raceLists()[size_t(list)].ofSeries;
}

common::Competition Place::competition(const common::Installation& installation) const
{
    return ofTrackChallenge ? common::Competition::challenge : common::competitionIn(folder, installation.folders());
}

QString Place::nomCarpetaLlista() const
{
    return platform::nameOf(isInSeries() ? platform::folderOf(folder) : folder);
}

std::vector<Entry> entriesOf(const Place& place)
{
    std::vector<Entry> entries;
    for (const QString& name : platform::folderNames(place.folder)) {
        const auto isMark = [](QChar sign) { return sign.isDigit() || sign == u'-'; };
        const auto end = std::find_if_not(name.begin(), name.end(), isMark) - name.begin();
        const bool hasMark = end > 0 && end < name.size() && name[end] == u' ';
        entries.push_back({name, hasMark ? name.left(end) : QString(), hasMark ? name.mid(end + 1) : name});
    }
    return entries;
}

int positionOf(const QString& name, const Place& place)
{
    return common::numberInSeries(platform::joined(place.folder, name));
}

}
