#include "setup/race/pass_orders.h"

#include "common/stored_names.h"
#include "common/values/names.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "racedata/arrivals/arrivals_by_race.h"
#include "racedata/bibs/kept_places.h"
#include "racedata/ranking/passes.h"
#include "setup/ties/tie_breaks.h"

#include <algorithm>
#include <set>

namespace setup {

using racedata::PassColumns;
using racedata::PassOrder;
using racedata::RacePass;

namespace {

using Passes = std::vector<RacePass>;

struct Move {
    RacePass from;
    RacePass to;
};

/// As its file tells it, and in any capitals, which the boxes change.
QString nameOf(const RacePass& pass)
{
    return common::nameKey(platform::asFileName(pass.name));
}

/// Capitals make no other file.
QString keyOf(const RacePass& pass)
{
    return pass.fileName().toCaseFolded();
}

bool isEntered(const std::optional<PassOrder>& order)
{
    return order && std::ranges::any_of(order->places, [](const auto& place) { return !place.dorsal.isEmpty(); });
}

/// Passes that the race went without before, and whose riders wait for their return. Only the files know them.
Passes waitingPasses(const common::Race& race, const PassColumns& columns, const Passes& before)
{
    Passes waiting;
    for (const QString& file : platform::fileNames(race.folder(), QString(columns.code) + "*.pas")) {
        const qsizetype name = file.indexOf(" -  ");
        RacePass pass;
        pass.kind = columns.kind;
        pass.number = file.mid(2, name - 2).toInt();
        pass.name = file.mid(name + 4).chopped(4);
        if (keyOf(pass) == file.toCaseFolded() && std::ranges::find(before, keyOf(pass), keyOf) == before.end()
            && isEntered(PassOrder::read(race.file(file))))
            waiting.push_back(pass);
    }
    return waiting;
}

/// What each pass has become.
std::vector<Move> movesOf(Passes before, Passes waiting, Passes after)
{
    std::vector<Move> moves;
    std::set<QString> taken;
    for (const RacePass& pass : after)
        taken.insert(keyOf(pass));
    const auto become = [&](Passes& former, Passes::iterator from, Passes::iterator to) {
        moves.push_back({*from, *to});
        former.erase(from);
        return after.erase(to);
    };
    // Where one is put in, taken out or renamed, those around it stay, even if several bear one name.
    while (!before.empty() && !after.empty() && nameOf(before.front()) == nameOf(after.front()))
        become(before, before.begin(), after.begin());
    while (!before.empty() && !after.empty() && nameOf(before.back()) == nameOf(after.back()))
        become(before, before.end() - 1, after.end() - 1);
    const auto follow = [&](Passes& former, auto same) {
        for (auto to = after.begin(); to != after.end();) {
            const auto from = std::ranges::find(former, std::invoke(same, *to), same);
            to = from == former.end() ? to + 1 : become(former, from, to);
        }
    };
    follow(before, nameOf);
    follow(waiting, nameOf);
    follow(before, &RacePass::number);
    // The others wait, under a number that no pass of the race needs.
    for (const Passes& gone : {before, waiting})
        for (const RacePass& pass : gone) {
            RacePass aside = pass;
            while (!taken.insert(keyOf(aside)).second)
                ++aside.number;
            moves.push_back({pass, aside});
        }
    return moves;
}

PassOrder moved(PassOrder order, const Move& move)
{
    if (move.from.title != move.to.title)
        order.title = move.to.title;
    if (move.from.scale != move.to.scale)
        for (int place = 0; PassOrder::Place & taken : order.places)
            taken.points = move.to.scale.of(++place);
    return order;
}

void moveOrders(platform::Transaction& transaction, const common::Race& race, const std::vector<Move>& moves)
{
    std::vector<std::pair<QString, PassOrder>> orders;
    QStringList former, files;
    std::map<QString, QString> names;
    for (const Move& move : moves) {
        const auto order = PassOrder::read(race.file(move.from.fileName()));
        if (!order || (keyOf(move.from) == keyOf(move.to) && moved(*order, move) == *order))
            continue;
        former.append(move.from.fileName());
        files.append(move.to.fileName());
        names[former.last()] = files.last();
        orders.emplace_back(race.file(files.back()), moved(*order, move));
    }
    if (orders.empty())
        return;
    platform::changeTogether(transaction, files);
    platform::removeTogether(transaction, former);
    for (const auto& [path, order] : orders)
        order.write(path);
    racedata::followFiles(transaction, names);
}

}

QString changePasses(common::Race& race, const std::function<void(common::RegistreCursa&)>& change)
{
    QString remark;
    race.store(common::Change::settings | common::Change::finishes, [&](platform::Transaction& transaction) {
        // The choice of categories and the order of the general follow the kind of race in the record.
        platform::changeTogether(
            transaction, {files::categorySelection, platform::nameOf(tieBreakFile(race.folder()))});
        common::RegistreCursa before;
        remark = racedata::changeRaces(transaction, race, [&](common::RegistreCursa& record) {
            before = record;
            change(record);
        });
        for (const PassColumns& columns : racedata::passColumns) {
            const Passes former = racedata::passesOf(before, columns.kind);
            moveOrders(transaction, race,
                movesOf(former, waitingPasses(race, columns, former), racedata::passesOf(race.record(), columns.kind)));
        }
    });
    return remark;
}

QStringList enteredPassesLost(const common::Race& race, const common::RegistreCursa& after)
{
    QStringList titles;
    for (const PassColumns& columns : racedata::passColumns)
        if (!racedata::isHeld(after, columns.kind))
            for (const RacePass& pass : racedata::passesOf(race.record(), columns.kind))
                if (isEntered(PassOrder::read(race.file(pass.fileName()))))
                    titles.append(pass.title.simplified());
    return titles;
}

}
