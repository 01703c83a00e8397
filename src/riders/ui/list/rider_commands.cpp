#include "riders/ui/list/rider_commands.h"

#include "common/ui/loss_question.h"
#include "common/values/names.h"
#include "platform/text/in_lines.h"
#include "platform/text/numbers.h"
#include "racedata/backups.h"
#include "racedata/entries/registration.h"
#include "racedata/ranking/classification.h"
#include "riders/changes/bulk_changes.h"
#include "riders/list/list_remarks.h"
#include "riders/texts.h"
#include "riders/ui/changes/sanction.h"
#include "setup/ui/categories/pick_categories.h"

namespace riders {

using common::bibAndFullName;
using platform::numberOrNothing;
using platform::Reply;
using racedata::Rider;

namespace {

/// "Canviar el dorsal al corredor : 12 - VIDAL ROCA, Oriol  ELITE"
QString about(const platform::Text& question, const Rider& rider)
{
    return question.trimmed() + u' ' + bibAndFullName(rider) + "  " + rider.categoria;
}

FormEntradaDades& openForm(
    const ListDesk& desk, EntryRequest request, std::vector<int> others, std::function<void(int rider)> closed)
{
    request.categories = desk.list.categories();
    request.bibsToCome = desk.list.rules().bibsToCome;
    request.numCursa = desk.list.race().numCursa.value_or(0);
    const Reply<int> reply(desk.window, [desk, closed = std::move(closed)](int rider) {
        desk.changed(rider);
        if (const QString why = rider ? whyMissing(desk.list, rider) : QString(); !why.isEmpty())
            desk.window->say(why);
        closed(rider);
    });
    auto* form = new FormEntradaDades(desk.table(), desk.installation, request, reply, desk.window, std::move(others));
    platform::Window::open(form);
    return *form;
}

common::LossQuestion questionToDelete(const RiderTable& table, const std::vector<Rider>& riders, bool areSelected)
{
    const platform::Text& question
        = areSelected ? text::compteContinuesBorrarasTotsCorredors : text::seraBorratDefinitivamentBaseDadesGeneral;
    QStringList lines = areSelected
        ? QStringList{question.trimmed(), {}} + namesOf(riders)
        : QStringList(QString("%1 ( %2 ) %3")
                          .arg(text::elCorredorDorsal.trimmed(), bibAndFullName(riders.front()), question.trimmed()));
    const auto loss = [=] {
        std::vector<Rider> now;
        for (const Rider& rider : riders)
            if (const auto stored = racedata::findRider(table.database(), table.name(), rider.id))
                now.push_back(*stored);
        return lossOf(table, lines.join(u'\n'), now);
    };
    return {question, text::borrarCorredors, loss};
}

}

FormEntradaDades& corredorNou(const ListDesk& desk, EntryRequest request, const std::function<void(int rider)>& closed)
{
    request.isNextBib = request.dorsal == 0;
    if (request.isNextBib)
        request.dorsal = desk.list.nextBib();
    return openForm(desk, std::move(request), {}, closed);
}

void editaCorredor(const ListDesk& desk, int rider, const QString& DNI)
{
    std::vector<int> listed;
    for (const ListRow& other : desk.list.rows())
        listed.push_back(other->id);
    openForm(desk, {.id = rider, .DNI = DNI}, std::move(listed), [desk](int) { desk.grid.setFocus(); });
}

void deleteRiders(const ListDesk& desk)
{
    const ListRow current = desk.grid.current();
    ListRows chosen = desk.grid.selected();
    if (!current)
        return;
    const bool areSelected = !chosen.empty();
    if (!areSelected)
        chosen = {current};
    std::vector<Rider> riders;
    for (const ListRow& rider : chosen)
        riders.push_back(desk.list.stored(rider->id));
    int row = 0;
    QStringList remarks;
    const auto deleteThem = [&] {
        row = desk.list.rowOf(riders.front().id); // the rider behind takes their place
        remarks = esborraCorredors(desk.table(), riders);
    };
    if (!common::takesAway(
            desk.window, desk.table().database(), questionToDelete(desk.table(), riders, areSelected), deleteThem))
        return;
    if (riders.size() == 1)
        desk.riderChanged(riders.front().id);
    else
        desk.changed();
    desk.grid.goTo(std::min(row, int(desk.list.rows().size()) - 1));
    desk.window->say(remarks.join(u'\n'));
}

QString askForBib(
    const ListDesk& desk, int id, Leg leg, const std::function<QString(const platform::TextQuestion&)>& ask)
{
    Rider rider = desk.list.stored(id);
    const QString question = about(text::canviarElDorsalAlCorredor, rider);
    platform::TextQuestion asked{text::canviarElDorsalAlCorredor,
        numberOrNothing(rider.dorsal ? rider.dorsal : desk.list.nextBib()), text::canviarDorsalValors09999, question};
    for (QString typed; !(typed = ask(asked)).isEmpty();) {
        const BibAnswer answer = cambiaDorsal(desk.list, rider, typed, leg);
        if (answer.refusal.isEmpty()) {
            desk.riderChanged(id);
            const QString results = whatFollowsNewBib(desk.table(), rider, desk.list.stored(id));
            return QString(answer.remark + u'\n' + results).trimmed();
        }
        asked.shown = answer.refusal + "\n\n" + question;
        if (answer.instead)
            asked.preset = numberOrNothing(*answer.instead);
        rider = desk.list.stored(id);
    }
    return {};
}

void askForBib(const ListDesk& desk, int id)
{
    const auto ask = [&desk](const platform::TextQuestion& question) { return desk.askFor(question); };
    if (const QString told = askForBib(desk, id, Leg::asBefore, ask); !told.isEmpty())
        desk.window->say(told);
}

void cambiaXip(const ListDesk& desk, int id)
{
    const Rider rider = desk.list.stored(id);
    const QString typed = desk.askFor({text::cambiarNumeroDeTransponderAlCorredor, rider.nTransponder,
        text::cambiarNumeroDeTransponder, about(text::cambiarNumeroDeTransponderAlCorredor, rider)});
    if (typed.isEmpty() || typed == rider.nTransponder)
        return;
    cambiaXip(desk.table(), rider, typed);
    desk.riderChanged(id);
    if (!desk.table().isRace())
        return;
    const Rider changed = desk.list.stored(id);
    const auto repeated = racedata::comprovaTransponderRepetit(*desk.table().race(), changed);
    const QString passes = whatFollowsNewChip(desk.table(), rider, changed);
    if (const QString told = ((repeated ? repeated->message : QString()) + u'\n' + passes).trimmed(); !told.isEmpty())
        desk.window->say(told);
}

void canviaCategoria(const ListDesk& desk, int id, Whom whom)
{
    const Rider rider = desk.list.stored(id);
    const QString asked = whom == Whom::rider ? text::canviarLaCategoriaDelCorredorSeleccionat.trimmed()
                                              : text::canviarLaCategoriaATotsElsCorredors + ": " + rider.categoria;
    setup::pickCategory(desk.window, desk.table().database(),
        {asked, QString("( %1 )").arg(bibAndFullName(rider)), rider.categoria},
        {desk.window, [desk, rider, whom](const racedata::Category& picked) {
             QStringList remarks;
             if (whom == Whom::rider) {
                 remarks.append(canviaCategoria(desk.list, rider, picked.categoria));
                 desk.riderChanged(rider.id);
             } else {
                 remarks.append(changeWholeCategory(desk.table(), rider.categoria, picked.categoria));
                 desk.changed(rider.id);
             }
             remarks.append(whyMissing(desk.list, rider.id));
             if (const QString told = platform::inLines(remarks); !told.isEmpty())
                 desk.window->say(told);
         }});
}

void askForSanction(const ListDesk& desk, int id)
{
    const Rider rider = desk.list.stored(id);
    editSanction(desk.window, rider,
        {desk.window, [desk, rider](const std::optional<QDate>& end) {
             sanciona(desk.table(), rider, end);
             desk.riderChanged(rider.id);
             desk.window->report(end ? text::riderSanctioned.with(bibAndFullName(rider), end->toString("dd/MM/yyyy"))
                                     : text::sanctionLifted.with(bibAndFullName(rider)));
         }});
}

void changeClubs(const ListDesk& desk, ClubChange change, const QString& text)
{
    ClubSearch search{ClubSearch::By::club, text, desk.list.categories()};
    if (change == ClubChange::publicitat)
        search.by = ClubSearch::By::publicitat;
    if (change == ClubChange::fusio)
        search.by = ClubSearch::By::onlyClub;
    ClubTables tables{desk.table()};
    const bool asksForName = change == ClubChange::nom || change == ClubChange::publicitat;
    if (!asksForName && desk.list.setting().record.isInSeries())
        tables.other = RiderTable(racedata::masterOfSeries(desk.table().race()->folderAround()),
            std::make_shared<racedata::Masters>(desk.installation));
    changeClub(desk.window, change, tables, search, {desk.window, [desk](const ManyChanged& many) {
                                                         desk.changed();
                                                         if (many.riders > 0)
                                                             desk.window->report(
                                                                 text::ridersChanged.with(many.riders), many.remarks);
                                                     }});
}

void askForClub(const ListDesk& desk, ClubChange change, const QString& proposed)
{
    const QString typed = desk.askFor({text::entraEquipModificarBeCadenaText, proposed, text::modificacioEquips});
    if (!typed.isEmpty())
        changeClubs(desk, change, typed);
}

}
