#include "riders/ui/changes/change_commands.h"

#include "racedata/clubs/clubs.h"
#include "racedata/masters/ranking_points.h"
#include "riders/changes/bulk_changes.h"
#include "riders/changes/category_by_age.h"
#include "riders/changes/given_offsets.h"
#include "riders/changes/team_swap.h"
#include "riders/texts.h"
#include "riders/ui/changes/form_particio_cursa.h"
#include "riders/ui/changes/start_offsets_panel.h"
#include "setup/ui/categories/pick_categories.h"

namespace riders {

using platform::Transaction;
using racedata::Category;

namespace {

/// `work` gives the number of riders.
void store(const ListDesk& desk, const std::function<int(Transaction&, const QString& table)>& work)
{
    desk.changeMany([&] {
        return storeMany(
            desk.table(), [&](Transaction& transaction) { return work(transaction, desk.table().name()); });
    });
}

}

void canviaCategoriaCodiUCI(const ListDesk& desk)
{
    const auto picked = [desk](const Category& category) {
        const racedata::AgeGroup group = bornFor(desk.list, category);
        const auto born = [](int year, int age) { return QString("%1 (%2)").arg(year).arg(age); };
        QStringList question = {text::estaOpcioPosaraLaCategoria.trimmed(), category.categoria,
            text::totsCorredorsNeixutsEntreAny.trimmed(), born(group.firstYear, category.Edad_Final),
            text::iElAny.trimmed(), born(group.lastYear, category.Edad_Inicial), text::segonsElSeuCodiUci.trimmed()};
        if (!group.womensCategory.isEmpty())
            question.last() += u'\n' + text::womenGetCategory.with(group.womensCategory);
        std::vector<int> ids;
        for (const ListRow& rider : desk.list.rows())
            ids.push_back(rider->id);
        if (platform::confirms(
                desk.window, text::estaOpcioPosaraLaCategoria, text::cambiDeCategoria, question.join(u' ')))
            store(desk, [&](Transaction& transaction, const QString& table) {
                return racedata::canviaCategoriaPerAnys(transaction, table, ids, group);
            });
    };
    setup::pickCategory(desk.window, desk.table().database(),
        {text::elegeixCategoriaCambiaraSegonsCodiUci.trimmed(), {}, desk.grid.current()->categoria},
        {desk.window, picked});
}

void clearCupPointsOfYear(const ListDesk& desk)
{
    desk.list.showColumns(ColumnSet::punts);
    desk.display(0);
    const auto picked = [desk](const Category& category) {
        const int born = desk.table().season() - category.Edad_Inicial;
        if (platform::confirms(desk.window, text::estaOpcioTreuraPuntsCopaTarvenca, text::treurePuntsCopaTarvencaBtt,
                QString("%1 %2 %3 %4 )")
                    .arg(text::estaOpcioTreuraPuntsCopaTarvenca.trimmed(), category.titulo, text::dePrimerAny.trimmed())
                    .arg(born)))
            store(desk, [&](Transaction& transaction, const QString& table) {
                return racedata::esborraPuntsCopaAnyCategoria(transaction, table, born, category.categoria);
            });
    };
    setup::pickCategory(
        desk.window, desk.table().database(), {text::treurePuntsVkSegonsCategoriaAny.trimmed()}, {desk.window, picked});
}

void sponsorAsClub(const ListDesk& desk)
{
    const ListRow rider = desk.grid.current();
    if (rider->publicitat.trimmed().isEmpty())
        return desk.window->say(text::riderHasNoSponsor);
    if (platform::confirms(desk.window, text::compteContinuaCanviaraClubPublicitat, text::canviDePublicitat,
            QStringList{text::compteContinuaCanviaraClubPublicitat.trimmed(), rider->club, text::per.trimmed(),
                rider->publicitat}
                .join(u' ')))
        store(desk, [&](Transaction& transaction, const QString& table) {
            return racedata::posaClubIMarca(transaction, table, rider->publicitat, desk.list.categories());
        });
}

void swapTeams(const ListDesk& desk, int entry)
{
    const auto which = entry < 3 ? racedata::TeamText::club : racedata::TeamText::publicitat;
    desk.changeMany(
        [&] { return ManyChanged{swapTeams(desk.table(), which, TeamSwap(entry % 3), desk.installation.folders())}; });
}

void setStartOffsets(const ListDesk& desk)
{
    if (const ListRow rider = desk.grid.current())
        askForStartOffsets(desk.window, int(desk.list.rows().size()), rider->id, desk.startOffsets,
            [desk](const std::optional<racedata::StartOffsets>& offsets) {
                const OffsetsGiven given
                    = offsets ? giveStartOffsets(desk.list, *offsets) : copiaDifTempsSortida(desk.table());
                desk.changed();
                desk.window->report(given.outcome, {given.remark, whatCountsOfOwnStarts(desk.table())});
            });
}

void splitRace(const ListDesk& desk)
{
    const auto& race = desk.table().race();
    const platform::Reply<QString> stored{desk.window, [desk](const QString& remark) { desk.window->say(remark); }};
    const auto picked = [desk, race, stored](const common::CategorySet& first) {
        platform::Window::open(new FormParticioCursa(race, RaceSplit::proposed(*race, first), stored, desk.window));
    };
    setup::pickCategories(desk.window, race->database(), common::CategorySet::parse(race->record().grup(1).categories),
        {desk.window, picked}, {}, text::cursa1.caption());
}

}
