#include "mtb/screens/shown_lists.h"

#include "mtb/classification/lap_results.h"
#include "mtb/kind_rules.h"
#include "mtb/texts.h"
#include "platform/text/numbers.h"
#include "racedata/ranking/classification.h"
#include "racedata/timing/start_offsets.h"
#include "setup/texts.h"
#include "timetrial/texts.h"

#include <map>

namespace mtb {

using common::CategorySet;

namespace {

constexpr int firstSplitButton = 10;
constexpr int mostCodes = 6; ///< in a caption, or a menu is wider than the screen

bool isOfGroup(int button)
{
    return button > 0 && button < firstSplitButton;
}

bool offersGroups(const ShownLapRace& race)
{
    const int groups = race.record.numGrups;
    return groups >= 2 && groups < firstSplitButton && !rules::isRelay.holdsFor(race.kind);
}

CategorySet categoriesOf(const ShownLapRace& race, int button)
{
    if (isOfGroup(button))
        return CategorySet::parse(race.record.grup(button).categories);
    if (button >= firstSplitButton)
        return CategorySet::parse(race.record.categoriesParticio.at(size_t(button - firstSplitButton)));
    return {};
}

/// Where a category rides in several races, the number that a rider has tells in which.
bool ridesIn(const ShownLapRace& race, const Rider& rider, int button)
{
    if (!race.record.repeatsCategories() || button == 0)
        return true;
    if (isOfGroup(button))
        return rider.numCursa == button;
    const auto& groups = race.setup.groups;
    return rider.numCursa < 1 || rider.numCursa > int(groups.size())
        || groups[size_t(rider.numCursa - 1)].race == button - firstSplitButton + 1;
}

/// Whom the console ranks together: the riders of one race of the event or, where categories are repeated, of one
/// group. 0 for a rider of none.
int fieldOf(const ShownLapRace& race, const Rider& rider)
{
    const auto& groups = race.setup.groups;
    if (groups.empty())
        return 1;
    if (race.record.repeatsCategories())
        return rider.numCursa;
    if (race.setup.races == 1)
        return 1;
    const auto group
        = std::ranges::find_if(groups, [&](const racedata::LapGroup& each) { return each.has(rider.categoria); });
    return group == groups.end() ? 0 : group->race;
}

/// One field after the other, each with places of its own. No categories stand for all.
std::vector<Rider> classifica(
    const ShownLapRace& race, const CategorySet& categories, int button, bool longerRaceLeads = false)
{
    const auto fields = [&](const std::vector<Rider>& from) {
        std::map<int, std::vector<Rider>> riders;
        for (const Rider& rider : from)
            if ((categories.isEmpty() || categories.contains(rider.categoria)) && ridesIn(race, rider, button))
                riders[fieldOf(race, rider)].push_back(rider);
        riders.erase(0);
        return riders;
    };
    const auto stored = common::Ordering::parse(race.record.ordreGeneral);
    const common::Ordering order = stored.keys.empty() ? racedata::orderByLapsAndTime() : stored;
    racedata::RankingRules rules = racedata::RankingRules::of(race.record, race.kind, race.titles);
    std::vector<Rider> ranked;
    auto expected = fields(race.expected);
    for (auto& [field, riders] : fields(race.riders)) {
        rules.order = racedata::stageOrder(order, racedata::haveStartedApart(riders));
        if (longerRaceLeads)
            rules.order.keys.insert(rules.order.keys.begin(), {"nVoltes", true});
        racedata::classifica(riders, rules);
        leavePlacesFree(riders, expected[field], longerRaceLeads);
        std::ranges::move(riders, std::back_inserter(ranked));
    }
    return ranked;
}

std::vector<Rider> shown(std::vector<Rider> riders, bool withLapped)
{
    if (!withLapped)
        std::erase_if(riders, [](const Rider& rider) { return rider.voltes > 0; });
    return riders;
}

}

std::vector<RaceButton> raceButtons(const ShownLapRace& race)
{
    std::vector<RaceButton> buttons = {{0, text::todos}};
    const auto add = [&](int index, const QString& caption) {
        QStringList codes = categoriesOf(race, index).codes();
        if (codes.size() > mostCodes)
            codes = codes.first(mostCodes) << "…";
        buttons.push_back({index, caption + "  ·  " + codes.join(", ")});
    };
    if (offersGroups(race))
        for (int group = 1; group <= race.record.numGrups; ++group) {
            const double laps = race.record.grup(group).voltes;
            add(group,
                laps == 0 || race.record.repeatsCategories() ? QString::number(group)
                                                             : platform::decimalText(laps, u',') + u' ' + text::voltes);
        }
    for (int part = 1; part <= std::min(race.record.particioProves, int(race.record.categoriesParticio.size())); ++part)
        add(firstSplitButton + part - 1, text::raceOfSplitEvent.with(part));
    return buttons;
}

int firstRaceButton(const ShownLapRace& race)
{
    const int groups = race.record.numGrups;
    const bool isOfFirst = race.record.repeatsCategories() || (groups >= 3 && groups <= 5);
    return offersGroups(race) && isOfFirst ? 1 : 0;
}

std::vector<Rider> classificaCursa(const ShownLapRace& race, int button, bool withLapped)
{
    return shown(classifica(race, categoriesOf(race, button), button), withLapped);
}

std::vector<Rider> classificaCategoria(
    const ShownLapRace& race, const CategorySet& categories, int button, bool withLapped)
{
    // Its categories may have laps of their own, as in the console's list of them.
    const bool longerRaceLeads = race.setup.groups.size() > 1;
    return shown(
        classifica(race, categories, race.record.repeatsCategories() ? button : 0, longerRaceLeads), withLapped);
}

std::vector<Lider> mostraLiders(const ShownLapRace& race)
{
    std::vector<Lider> leaders;
    for (const setup::CategoryEntry& entry : race.categories)
        if (const auto riders = classificaCategoria(race, entry.categories, 0, false);
            !riders.empty() && riders.front().clasificacio == 1)
            leaders.push_back({entry.title, riders.front()});
    return leaders;
}

void posaLlocsCategories(ShownLapRace& race)
{
    QHash<int, int> places;
    for (const setup::CategoryEntry& entry : race.categories)
        for (const Rider& rider : classificaCategoria(race, entry.categories, 0, true))
            places[rider.id] = rider.clasificacio;
    for (Rider& rider : race.riders)
        rider.ClasCat = places.value(rider.id);
}

QString titolCursa(const ShownLapRace& race, int button, const std::vector<Rider>& riders)
{
    if (rules::isRelay.holdsFor(race.kind)) {
        const QString name = rules::isTeamOfThree.holdsFor(race.kind) ? "SKY SPEED" : "TEAM RELAY";
        return QString("%1 - %2 Vt").arg(name).arg(race.voltaVista);
    }
    if (race.record.repeatsCategories() && button <= 2) {
        const auto km = [&](int group) { return platform::decimalText(race.record.grup(group).km, u','); };
        return button == 0 ? QString(text::bothRaces)
            : button == 1  ? text::longRaceOf.with(km(1))
                           : text::shortRaceOf.with(km(2));
    }
    const int lapsOfGroup = isOfGroup(button) ? int(race.record.grup(button).voltes) : 0;
    const int laps = riders.empty() ? lapsOfGroup : riders.front().nVoltes;
    const bool differ = std::ranges::any_of(riders, [laps](const Rider& rider) { return rider.nVoltes != laps; });
    return laps == 0 || differ ? QString(text::classificacioGeneralDeLaCursa)
                               : QString("%1 %2 %3").arg(text::cursaDe.trimmed()).arg(laps).arg(text::voltes);
}

}
