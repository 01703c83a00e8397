#include "riders/changes/rewrites.h"

#include "common/stored_names.h"
#include "common/values/names.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "racedata/categories/admitted_categories.h"
#include "racedata/entries/letters.h"
#include "racedata/entries/tidied.h"
#include "riders/entry/category_choice.h"
#include "riders/exchange/export_files.h"
#include "riders/kind_rules.h"
#include "riders/texts.h"

namespace riders {

using platform::Transaction;
using racedata::Category;
using racedata::Rider;

namespace {

/// "F-M30" for "MA-30", or "F-ELI" where women have no categories by age.
QString womensCategoryFor(const RiderList& list, const Category& mens)
{
    const QString beside = racedata::womensCategoryBeside(mens.categoria);
    if (beside.isEmpty() || list.admits(beside) || !list.admits(mens.categoria))
        return beside;
    std::vector<Category> open = racedata::categoriesOpenTo(list.table().database(), {});
    std::erase_if(open, [&](const Category& each) {
        return !list.admits(each.categoria) || !racedata::isWomens(each.categoria) || !isOfAge(each, mens.Edad_Inicial)
            || !isOfAge(each, mens.Edad_Final);
    });
    const auto closest = std::ranges::min_element(
        open, {}, [](const Category& each) { return each.Edad_Final - each.Edad_Inicial; }); // "F-MAS" before "F-ELI"
    return closest == open.end() ? QString() : closest->categoria;
}

QString outcomeOf(std::span<const Rider> riders)
{
    return text::offsetsGiven.with(int(riders.size()), racedata::offsetsOf(riders));
}

/// "70 Vidal, Oriol (0:00:00)": who started otherwise than his category, and does no longer.
QString whoLostHisOwn(const std::vector<Rider>& before, const std::vector<Rider>& after)
{
    const racedata::CategoryStarts starts(before);
    QStringList riders;
    for (size_t i = 0; i < before.size(); ++i) {
        const common::RaceTime own = racedata::offsetOf(before[i]);
        if (own != racedata::offsetOf(after[i]) && own != starts.commonOffset(before[i].categoria).value_or(own))
            riders.append(QString("%1 (%2)").arg(common::bibAndName(before[i]), racedata::offsetsOf({&before[i], 1})));
    }
    return riders.isEmpty() ? QString() : text::ownOffsetsReplaced.with(riders.join("; "));
}

}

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

racedata::AgeGroup bornFor(const RiderList& list, const Category& category)
{
    const int season = list.table().season();
    return {category.categoria, season - category.Edad_Final, season - category.Edad_Inicial,
        womensCategoryFor(list, category)};
}

OffsetsGiven giveStartOffsets(const RiderList& list, const racedata::StartOffsets& offsets)
{
    std::vector<Rider> before;
    for (const ListRow& rider : list.rows())
        before.push_back(list.stored(rider->id));
    std::vector<Rider> after = before;
    const std::span<const Rider> given = posarTempsSortida(after, offsets);
    const RiderTable& table = list.table();
    const bool isStartOrder = table.isRace() && rules::startsApart.holdsFor(table.race()->kind());
    const bool isKept = isStartOrder && offsets.numbers == racedata::StartOffsets::Numbers::none;
    table.store([&](Transaction& transaction) {
        changeRows(transaction, table.name(), before, after,
            racedata::columnsNamed<Rider>(isKept ? QStringList{"difTemps"} : QStringList{"difTemps", "orden"}));
    });
    return {outcomeOf(given), whoLostHisOwn(before, after)};
}

OffsetsGiven copiaDifTempsSortida(const RiderTable& table)
{
    table.store([&](Transaction& transaction) {
        transaction.run("UPDATE " + platform::quotedName(table.name()) + " SET difTemps=substr(tempsSortida,2,7)");
    });
    return {outcomeOf(
                racedata::readRows<Rider>(table.database(), table.name(), racedata::columnsNamed<Rider>({"difTemps"}))),
        {}};
}

RaceSplit RaceSplit::proposed(const common::Race& race, const common::CategorySet& first)
{
    constexpr int room = 300;
    QStringList others = racedata::categoriesProva(race).codes();
    others.removeIf([&](const QString& code) { return first.contains(code); });
    if (common::CategorySet(others).text().size() > room) {
        const auto ridden = race.database().read("SELECT DISTINCT categoria FROM " + tables::riders, {},
            [](const platform::Row& row) { return row.text(0); });
        others.removeIf([&](const QString& code) { return std::ranges::find(ridden, code) == ridden.end(); });
    }
    const common::CategorySet second(others);
    if (first.isEmpty() || second.isEmpty())
        throw platform::Failure(text::splitNeedsTwo);
    if (first.text().size() > room || second.text().size() > room)
        throw platform::Failure(text::splitTooManyCategories);

    const bool sharesCourse = rules::lapsAreLegs.holdsFor(race.kind());
    const common::Grup &one = race.record().grup(1), &two = race.record().grup(sharesCourse ? 1 : 2);
    return {{{{first, one.km, one.voltes},
                {second, two.km > 0 ? two.km : one.km, two.voltes > 0 ? two.voltes : one.voltes}}},
        race.record().halvesPrizes(), sharesCourse};
}

void RaceSplit::storeIn(common::RegistreCursa& record) const
{
    record.numGrups = int(parts.size());
    record.premisPerDos = halvesPrizes ? "S" : "";
    for (size_t i = 0; i < parts.size(); ++i) {
        record.grups[i].categories = parts[i].categories.text();
        if (sharesCourse)
            continue;
        record.grups[i].km = parts[i].km;
        record.grups[i].voltes = parts[i].laps;
        record.grups[i].kmVolta = parts[i].laps > 0 ? parts[i].km / parts[i].laps : 0;
    }
}

}
