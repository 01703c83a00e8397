#include "riders/ui/exchange/master_commands.h"

#include "common/values/names.h"
#include "platform/ui/operator/background.h"
#include "racedata/conditions.h"
#include "racedata/masters/merging.h"
#include "riders/texts.h"
#include "riders/ui/entry/taula_presentacio.h"
#include "riders/ui/exchange/form_traspas.h"
#include "riders/ui/exchange/licence_panel.h"
#include "riders/ui/list/rider_commands.h"

#include <QClipboard>
#include <QGuiApplication>

namespace riders {

using platform::Answer;
using racedata::MasterChoice;

namespace {

RiderTable opened(const MasterChoice& master)
{
    return RiderTable(master, std::make_shared<racedata::Masters>(master.path));
}

/// Of this computer; the principal one where the race looks into that of its series.
MasterChoice generalMaster(const ListDesk& desk)
{
    return racedata::masterNamed(desk.installation, desk.table().isRace() ? desk.list.setting().master : QString());
}

void merge(const ListDesk& desk, const racedata::Merge& what, const std::function<void()>& afterwards = {})
{
    platform::inBackground(
        desk.window, text::traspasDeDades2913.trimmed(),
        [masters = desk.table().database().path(), what](
            platform::Progress& progress) { return fusionaMasters(masters, what, watchedBy(progress)); },
        [desk, afterwards](const racedata::Merged& merged) {
            desk.changed();
            desk.window->report(text::ridersMerged.with(merged.added, merged.updated), merged.avisos);
            if (afterwards)
                afterwards();
        });
}

void offerToDropTourists(const ListDesk& desk)
{
    const RiderTable& master = desk.table();
    const auto tourists = racedata::Condition::categories(common::CategorySet({"CLTUR", "FCLTU"}));
    if (racedata::countRows(master.database(), master.name(), tourists) == 0
        || !platform::confirmsLoss(
            desk.window, text::volsEsborraBaseDadesCicloturistes, text::borrarCorredors.trimmed()))
        return;
    master.store([&](platform::Transaction& transaction) { racedata::esborra(transaction, master.name(), tourists); });
    desk.changed();
}

QSet<int> idsOf(const ListRows& riders)
{
    QSet<int> ids;
    for (const ListRow& rider : riders)
        ids.insert(rider->id);
    return ids;
}

enum class Passed { selected, listed };

/// Nothing when the operator would rather pass nobody.
std::optional<Passed> askWhomToPass(const ListDesk& desk, const ListRows& selected, const QString& target)
{
    if (selected.empty())
        return Passed::listed;
    if (selected.size() > 1)
        return platform::confirms(desk.window, text::continuesPasarasTotsCorredors, text::traspasDeDades2913,
                   text::continuesPasarasTotsCorredors.trimmed() + u' ' + target)
            ? std::optional(Passed::selected)
            : std::nullopt;
    // Who is merely the current one need not be meant.
    const Answer whom = platform::ask(desk.window,
        {.text = text::passWhomToMaster,
            .shown = text::passWhomToMaster.with(target, common::shownName(*selected.front())),
            .title = text::traspasDeDades2913.trimmed(),
            .answers = {Answer::first, Answer::second, Answer::cancel},
            .captions = {text::onlyThisRider.caption(), text::allListedRiders.with(int(desk.list.rows().size()))}});
    if (whom == Answer::cancel)
        return {};
    return whom == Answer::first ? Passed::selected : Passed::listed;
}

/// A comparison while the operator answers it.
struct Comparing {
    ListDesk desk;
    RiderTable master;
    std::shared_ptr<MasterComparison> walk;

    void showNext() const
    {
        platform::inBackground(
            desk.window, master.title(),
            [walk = walk](platform::Progress& progress) { return walk->next(watchedBy(progress)); },
            [*this](const std::optional<MasterComparison::Pair>& pair) {
                if (!pair)
                    return end();
                const MasterDifference difference{master, pair->delMaster, pair->inscrit};
                const auto answered = [*this, difference](const ComparisonAnswer& given) { take(given, difference); };
                compareRider(desk.window, difference, ComparedRiders::many, walk->options, {desk.window, answered});
            });
    }

    void take(const ComparisonAnswer& given, const MasterDifference& difference) const
    {
        walk->options = given.options;
        if (given.answer == TransferAnswer::sortir)
            return end();
        if (given.answer == TransferAnswer::automatic)
            return changeTheRest();
        // A rider who cannot be changed does not end the run.
        platform::guarded(desk.window, [&] {
            if (const auto remark = apply(given.answer, given.options, desk.table(), difference)) {
                desk.riderChanged(difference.inscrit.id);
                addRemark(*remark);
            }
        });
        showNext();
    }

    /// What is said of one rider stays in sight while the next is compared.
    void addRemark(const QString& remark) const
    {
        if (!remark.isEmpty())
            desk.window->say(QString(desk.window->said() + u'\n' + remark).trimmed());
    }

    void changeTheRest() const
    {
        platform::inBackground(
            desk.window, text::cambiAutomatic.trimmed(),
            [walk = walk](platform::Progress& progress) { return walk->changeTheRest(watchedBy(progress)); },
            [*this](const QString& remark) {
                if (const auto& race = desk.table().race())
                    race->notify(common::Change::riders);
                addRemark(remark);
                end();
            });
    }

    void end() const
    {
        desk.changed();
        if (desk.window->said().isEmpty()) // else the import that has started it still has something to say
            desk.window->report(text::comparisonEnded.with(walk->differences()));
    }
};

}

void mergeMaster(const ListDesk& desk, const QString& source)
{
    const RiderTable from = opened(racedata::masterNamed(desk.installation, source));
    if (platform::confirms(desk.window, text::mergeQuestion, text::actualitzacioDelMasterPrincipal,
            text::mergeQuestion.with(from.title().trimmed(), desk.table().title().trimmed())))
        merge(desk, {from.name(), desk.table().name()}, [desk] { offerToDropTourists(desk); });
}

void passToMaster(const ListDesk& desk, const QString& target)
{
    const ListRows selected = desk.grid.selected();
    const auto passed = askWhomToPass(desk, selected, target);
    if (!passed)
        return;
    racedata::Merge what{desk.table().name(), racedata::masterNamed(desk.installation, target).table};
    if (*passed == Passed::selected) {
        what.only = idsOf(selected);
        return merge(desk, what);
    }
    const Answer updates = platform::ask(desk.window,
        {text::contestesTraspasaraTotsCorredorsNous,
            text::contestesTraspasaraTotsCorredorsNous.trimmed() + "  " + target + "  "
                + text::modificaraExistentsNoSolsPasaraNous.trimmed(),
            text::traspasDeDades2913.trimmed(), {Answer::yes, Answer::no, Answer::cancel}});
    if (updates == Answer::cancel)
        return;
    what.updates = updates == Answer::yes;
    what.only = idsOf(desk.list.rows());
    merge(desk, what);
}

void keepNewRiders(const ListDesk& desk)
{
    const auto pass = [desk](racedata::DorsalsDelMaster bibs) {
        platform::inBackground(
            desk.window, text::traspasDeDades2913.trimmed(),
            [race = desk.table().database().path(), master = generalMaster(desk), bibs](platform::Progress& progress) {
                const platform::Database entered(race, platform::Database::Mode::readOnly);
                return racedata::passaInscripcioAMaster(entered, master.path, master.table, bibs, watchedBy(progress));
            },
            [desk](const racedata::Merged& merged) {
                desk.window->report(text::ridersMerged.with(merged.added, merged.updated));
            });
    };
    platform::Window::open(new FormTraspas({desk.window, pass}, desk.window));
}

void markFederated(const ListDesk& desk)
{
    if (!platform::confirms(desk.window, text::continuesCompararasTotsCorredors, text::marcarFederads))
        return;
    platform::inBackground(
        desk.window, text::marcarFederads.trimmed(),
        [list = desk.table().database().path(), table = desk.table().name(), riders = desk.list.rows(),
            master = racedata::masterNamed(desk.installation, {})](platform::Progress& progress) {
            return marcaFederatsMaster(list, table, riders, master, watchedBy(progress));
        },
        [desk](int marked) {
            if (const auto& race = desk.table().race())
                race->notify(common::Change::riders);
            desk.changed();
            desk.window->report(text::ridersChanged.with(marked));
        });
}

void compareWithMaster(const ListDesk& desk, MasterComparison::Of what, const QString& master)
{
    const auto& race = desk.table().race();
    const MasterChoice other = race && what == MasterComparison::Of::data
        ? racedata::masterNamed(*race, master.isEmpty() ? desk.list.setting().master : master)
        : generalMaster(desk);
    const RiderTable holders = opened(other);
    Comparing{desk, holders, std::make_shared<MasterComparison>(desk.table(), desk.list.rows(), holders, what)}
        .showNext();
}

void compareLicence(const ListDesk& desk)
{
    const racedata::Rider rider = desk.list.stored(desk.grid.current()->id);
    showLicencePanel(
        desk.window, opened(generalMaster(desk)), rider, {desk.window, [desk, id = rider.id](const QString& number) {
                                                              QGuiApplication::clipboard()->setText(number);
                                                              editaCorredor(desk, id, number);
                                                          }});
}

}
