#include "racedata/ranking/pass_bibs.h"

#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "platform/text/numbers.h"
#include "racedata/entries/identities.h"
#include "racedata/ranking/passes.h"
#include "racedata/texts.h"

#include <set>

namespace racedata {

namespace {

/// Other passes were entered there too, and wait until the race has them again.
QStringList passFiles(const common::RegistreCursa& record)
{
    QStringList files;
    for (const PassColumns& columns : passColumns)
        if (isHeld(record, columns.kind))
            for (const RacePass& pass : passesOf(record, columns.kind))
                files.append(pass.fileName());
    return files;
}

using BibsByPass = std::map<QString, QStringList>;

/// "Meta volant de : Puigdaura: 3, 1; Pas de muntanya 2ª : Coll: 4"
QString listed(const BibsByPass& passes)
{
    QStringList words;
    for (const auto& [pass, bibs] : passes)
        words.append(pass + ": " + bibs.join(", "));
    return words.join("; ");
}

}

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
            const QString name = QStringList{row.text(3), row.text(4), row.text(5)}.join(u' ').trimmed();
            carriers.emplace(row.number(0), Carrier{row.number(1), row.text(2), name});
        });
    return carriers;
}

PassBibs::Moves PassBibs::moves(Missing missing) const
{
    const Carriers now = carriers();
    // An imported list has rows of its own: their ids then mean other riders.
    std::map<std::pair<QString, QString>, int> bibOf;
    for (const auto& [id, rider] : now)
        if (!rider.DNI.isEmpty() || !rider.name.isEmpty())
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

    // Where riders share a bib, its places go on with whoever keeps it.
    Moves moves;
    std::set<int> given, left;
    for (const auto& [id, former] : before_) {
        const auto bib = bibNow(id, former);
        if (!bib) {
            left.insert(former.bib);
            continue;
        }
        if (former.bib > 0 && *bib != former.bib)
            given.insert(*bib);
        if (auto& move = moves.try_emplace(former.bib, *bib).first->second;
            *bib == former.bib || (move == 0 && *bib > 0))
            move = *bib;
    }
    const auto areNobodys = [&](const std::set<int>& bibs) {
        for (const int bib : bibs)
            moves.try_emplace(bib, std::nullopt);
    };
    // Once the list is numbered anew, the places of somebody who has left it are not those of the next with his bib.
    // A single rider whose bib is put right may well be the one who was meant.
    if (given.size() > 1)
        areNobodys(given);
    // Whoever deletes all riders reads them in again.
    if (missing == Missing::deleted && !now.empty())
        areNobodys(left);
    return moves;
}

QString PassBibs::follow(Missing missing)
{
    if (files_.isEmpty())
        return {};
    const Moves moves = this->moves(missing);
    const QString folder = platform::folderOf(riders_.database().path());
    const auto record = platform::readBytes(platform::joined(folder, files::raceRecord));
    const QStringList ofTheRace = passFiles(common::RegistreCursa::read(record.value_or(QByteArray())));
    BibsByPass withoutBib, nobodys;
    for (const QString& file : files_) {
        const QString path = platform::joined(folder, file);
        const auto entered = PassOrder::read(path);
        if (!entered)
            continue;
        PassOrder order = *entered;
        for (PassOrder::Place& place : order.places) {
            const int bib = int(platform::leadingNumber(place.dorsal));
            const auto move = moves.find(bib);
            if (bib <= 0 || move == moves.end() || move->second == bib)
                continue;
            const int now = move->second.value_or(0);
            place.dorsal = now == 0 ? QString() : QString::number(now);
            if (now == 0 && ofTheRace.contains(file, Qt::CaseInsensitive))
                (move->second ? withoutBib : nobodys)[order.title.simplified()].append(QString::number(bib));
        }
        if (order == *entered)
            continue;
        platform::changeTogether(riders_, {file});
        order.write(path);
    }
    if (!withoutBib.empty())
        throw platform::Failure(text::bibsStandAtPasses.with(listed(withoutBib)));
    return nobodys.empty() ? QString() : text::placesAreNobodys.with(listed(nobodys));
}

QString esborraInscrits(platform::Transaction& transaction, const QString& table, const Condition& riders)
{
    PassBibs passes(transaction);
    esborra(transaction, table, riders);
    return passes.follow(PassBibs::Missing::deleted);
}

}
