#include "road/leaving.h"

#include "common/race/unfinished_work.h"
#include "common/stored_names.h"
#include "racedata/backups.h"
#include "racedata/entries/rider_counts.h"
#include "racedata/ranking/bonuses.h"
#include "road/kind_rules.h"
#include "setup/race/store_race.h"

namespace road {

using common::RegistreCursa;

namespace {

void enterCounts(RegistreCursa& record, const ArrivalBook::Counts& now)
{
    record.inscrits = now.registered;
    record.foraControl = now.late;
    record.classificats = now.arrived - now.late;
    record.retirats = now.registered - now.arrived;
}

/// Whose time is as `before` keeps the one that the classification has given him: it has counted his bonuses too.
void enterWinners(RegistreCursa& record, const ArrivalBook& book, const ArrivalBook::WinningTimes& before)
{
    for (const auto& [number, time] : book.winningTimes()) {
        common::Grup& group = record.grupOfRace(number);
        const auto known = before.find(number);
        if (known != before.end() && known->second == time && !group.tempsGuanyador.isEmpty())
            continue;
        group.tempsGuanyador = time.text();
        group.mitjana = time.cutTo(1000).speedOver(racedata::kmOfRace(record, book.kind(), number));
    }
}

void handOver(const ArrivalBook& book, const ArrivalBook::WinningTimes& before)
{
    common::Race& race = book.race();
    race.changeRecord([&](RegistreCursa& record) {
        if (rules::racesHaveOwnTypes.holdsFor(race.kind().category))
            racedata::posaTipusCursa(record, race.installation(), book.number());
        if (book.number() == 0)
            enterCounts(record, book.counts());
        enterWinners(record, book, before);
    });
    if (book.number() > 0)
        racedata::countRiders(race);
    // The record has the counts of the whole event, the header those of its race.
    RegistreCursa ofRace = race.record();
    enterCounts(ofRace, book.counts());
    setup::escriureCapcalera(race, ofRace, book.number());
    race.store(common::Change::finishes, [&](platform::Transaction& transaction) {
        racedata::posaBonificacions(transaction, race, book.kind());
        if (!racedata::isEmptied(transaction))
            racedata::copiaSeguretatTaula(transaction, tables::riders, racedata::automaticBackup);
    });
}

}

void handOverFinish(const ArrivalBook& book)
{
    handOver(book, book.winningTimesWhenOpened());
}

void leaveInterruptedFinish(const std::shared_ptr<common::Race>& race)
{
    common::UnfinishedWork::makeUpFor(race->folder(), common::Job::finishEntry,
        [&] { handOver(ArrivalBook(race, race->cursaTriada), {}); }); // nobody knows any more how it was opened
}

}
