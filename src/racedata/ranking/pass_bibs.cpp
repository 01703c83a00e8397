#include "racedata/ranking/pass_bibs.h"

#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "platform/text/numbers.h"
#include "racedata/ranking/passes.h"
#include "racedata/texts.h"

#include <set>

namespace racedata {

PassBibs::PassBibs(platform::Transaction& riders)
    : riders_(riders)
    , files_(platform::fileNames(platform::folderOf(riders.database().path()), "*.pas"))
{
    if (!files_.isEmpty())
        before_ = carriers();
}

PassBibs::Carriers PassBibs::carriers() const
{
    Carriers carriers;
    riders_.database().each(
        "SELECT id,dorsal,DNI,cognom1,cognom2,nom FROM " + tables::riders, {}, [&](const platform::Row& row) {
            const QString name = QStringList{row.text(3), row.text(4), row.text(5)}.join(u'|');
            carriers.emplace(row.number(0), Carrier{row.number(1), row.text(2), name});
        });
    return carriers;
}

void PassBibs::follow()
{
    if (files_.isEmpty())
        return;
    const Carriers now = carriers();
    // An imported list has rows of its own: their ids then mean other riders.
    std::map<std::pair<QString, QString>, int> bibOf;
    for (const auto& [id, rider] : now)
        bibOf.emplace(std::pair(rider.DNI, rider.name), rider.bib);
    const auto bibNow = [&](int id, const Carrier& former) -> std::optional<int> {
        const auto row = now.find(id);
        const auto isHe = [&](const Carrier& rider) {
            return rider.name == former.name || (rider.DNI == former.DNI && !former.DNI.isEmpty());
        };
        if (row != now.end() && isHe(row->second))
            return row->second.bib;
        const auto person = bibOf.find({former.DNI, former.name});
        return person == bibOf.end() ? std::nullopt : std::optional(person->second);
    };

    // What the places of a bib become. Where riders share one, they go on with whoever keeps it.
    std::map<int, int> moves;
    std::set<int> given;
    for (const auto& [id, former] : before_) {
        const auto bib = bibNow(id, former);
        if (!bib)
            continue;
        if (former.bib > 0 && *bib != former.bib)
            given.insert(*bib);
        if (int& move = moves.try_emplace(former.bib, *bib).first->second;
            *bib == former.bib || (move == 0 && *bib > 0))
            move = *bib;
    }
    // Once the list is numbered anew, the places of somebody who has left it are not those of the next with his bib.
    // A single rider whose bib is put right may well be the one who was meant.
    const auto isNobodys = [&](int bib) { return given.size() > 1 && given.contains(bib) && !moves.contains(bib); };

    for (const QString& file : files_) {
        const QString path = platform::joined(platform::folderOf(riders_.database().path()), file);
        const auto entered = PassOrder::read(path);
        if (!entered)
            continue;
        PassOrder order = *entered;
        for (PassOrder::Place& place : order.places) {
            const int bib = int(platform::leadingNumber(place.dorsal));
            const auto move = moves.find(bib);
            if (bib <= 0 || (move != moves.end() && move->second == bib))
                continue;
            if (move != moves.end() && move->second == 0)
                throw platform::Failure(text::bibStandsAtPass.with(bib, order.title.simplified()));
            if (move != moves.end())
                place.dorsal = QString::number(move->second);
            else if (isNobodys(bib))
                place.dorsal.clear();
        }
        if (order == *entered)
            continue;
        platform::changeTogether(riders_, {file});
        order.write(path);
    }
}

}
