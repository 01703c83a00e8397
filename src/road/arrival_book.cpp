#include "road/arrival_book.h"

#include "common/series_record.h"
#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/paths.h"
#include "racedata/backups.h"
#include "racedata/ranking/bonuses.h"
#include "racedata/timing/start_offsets.h"
#include "road/kind_rules.h"
#include "road/texts.h"
#include "setup/race/store_race.h"
#include "setup/race/time_limit.h"

#include <QScopeGuard>

#include <cmath>

namespace road {

using common::RaceTime;
using common::RegistreCursa;
using racedata::Finisher;
using racedata::Rider;

namespace {

bool hasOwnTypes(const common::Race& race)
{
    return rules::withSeveralRaces.holdsFor(race.kind().category);
}

/// Reads the riders, lets `change` work on these columns, and stores what it changed.
template <class Work>
void changeRiders(platform::Transaction& transaction, const QStringList& columns, const QString& rest, Work change)
{
    const auto chosen = racedata::columnsNamed<Rider>(columns);
    const auto before = racedata::readRows<Rider>(transaction, tables::riders, chosen, rest);
    auto after = before;
    change(after);
    racedata::changeRows(transaction, tables::riders, before, after, chosen);
}

double speed(double kilometres, RaceTime time)
{
    return std::nearbyint(kilometres / (double(time.seconds()) / 3600) * 100) / 100;
}

}

ArrivalBook::ArrivalBook(std::shared_ptr<common::Race> race, int number)
    : race_(std::move(race))
    , kind_(race_->kind())
    , percent_(setup::llegeixForaControl(*race_))
{
    const RegistreCursa& record = race_->record();
    if (hasOwnTypes(*race_)) {
        number = std::max(number, 1);
        kind_.type = race_->installation().raceType(record.grup(number).titol);
    }
    field_ = racedata::EventRace::of(*race_, number);
    arrivals_ = read();
    Arrivals inOrder = arrivals_;
    inOrder.renumber();
    judge(inOrder);
    if (!(inOrder == arrivals_))
        store({}, [](Arrivals& arrivals) { arrivals.renumber(); });
}

ArrivalBook::Arrivals ArrivalBook::read()
{
    version_ = race_->database().foreignVersion();
    return Arrivals::read(race_->database(), field_, kind_, racedata::tiedPoints(race_->record()));
}

void ArrivalBook::store(const Arrivals::Rows& concerned, const Edit& edit)
{
    // Another computer may have taken him out of the list while he was being corrected.
    if (std::find(concerned.begin(), concerned.end(), nullptr) != concerned.end())
        throw platform::Failure(text::riderGoneFromList);
    const auto forget = qScopeGuard([&] { next_.reset(); });
    race_->store(common::Change::finishes, [&](platform::Transaction& transaction) {
        if (race_->database().foreignVersion() != version_) {
            arrivals_ = read();
            for (const auto& shown : concerned) {
                const auto now = arrivals_.find(shown->id);
                if (!now || now->retirat != shown->retirat || now->temps != shown->temps)
                    throw platform::Failure(text::riderChangedElsewhere.with(shown->dorsal));
            }
        }
        Arrivals after = arrivals_;
        edit(after);
        judge(after);
        Arrivals::store(transaction, arrivals_, after);
        next_ = std::move(after);
    });
    if (next_)
        arrivals_ = std::move(*next_);
}

void ArrivalBook::refresh(common::Changes what)
{
    if (next_) {
        arrivals_ = *std::exchange(next_, {});
        return;
    }
    if (what & (common::Change::riders | common::Change::finishes | common::Change::places))
        arrivals_ = read();
    if (what & common::Change::settings)
        percent_ = setup::llegeixForaControl(*race_);
}

void ArrivalBook::setPercent(double percent)
{
    setup::desaForaControl(*race_, percent);
    percent_ = percent;
    store({}, [](Arrivals&) {});
}

std::optional<RaceTime> ArrivalBook::winner() const
{
    return winnerOf(arrivals_);
}

std::optional<RaceTime> ArrivalBook::winnerOf(const Arrivals& arrivals) const
{
    const auto first = arrivals.first();
    if (!first || !rules::startsApart.holdsFor(kind_))
        return first ? RaceTime::stored(first->temps) : std::nullopt;
    std::optional<RaceTime> fastest;
    for (const auto& rider : arrivals.arrived()) {
        const auto time = RaceTime::stored(rider->temps);
        if (time && time->seconds() > 0 && (!fastest || *time < *fastest))
            fastest = time;
    }
    return fastest;
}

std::optional<RaceTime> ArrivalBook::limit() const
{
    return limitOf(arrivals_);
}

std::optional<RaceTime> ArrivalBook::limitOf(const Arrivals& arrivals) const
{
    return percent_ ? racedata::tancamentControl(winnerOf(arrivals), *percent_) : std::nullopt;
}

void ArrivalBook::judge(Arrivals& arrivals) const
{
    if (const auto latest = limitOf(arrivals))
        arrivals.foraDeControlTemps(*latest);
}

ArrivalBook::Counts ArrivalBook::counts() const
{
    Counts counts;
    for (const auto& rider : arrivals_.riders()) {
        ++counts.registered;
        ++(rider->hasArrived() ? counts.arrived : rider->isOnTheRoad() ? counts.missing : counts.withdrawn);
    }
    return counts;
}

void ArrivalBook::restaDifTemps()
{
    race_->store(common::Change::finishes, [&](platform::Transaction& transaction) {
        changeRiders(transaction, {"temps", "tempsTotal", "difTemps"},
            "WHERE retirat IN ('','F') AND " + field_.condition(), racedata::restaDifTemps);
    });
    store({}, [](Arrivals&) {});
}

void ArrivalBook::close(bool backup)
{
    race_->changeRecord([&](RegistreCursa& record) {
        if (hasOwnTypes(*race_))
            racedata::posaTipusCursa(record, race_->installation(), number());
        const Counts now = counts();
        record.inscrits = now.registered;
        record.foraControl = int(std::count_if(arrivals_.riders().begin(), arrivals_.riders().end(),
            [](const auto& rider) { return rider->retirat == racedata::Status::outsideLimit; }));
        record.classificats = now.arrived - record.foraControl;
        record.retirats = now.registered - now.arrived;
        if (const auto time = winner(); time && time->seconds() > 0) {
            common::Grup& group = record.grup(std::max(number(), 1));
            group.tempsGuanyador = time->text();
            group.mitjana = speed(group.km, *time);
        }
    });
    setup::escriureCapcalera(*race_, number());
    const auto settings = common::readSeriesRecord(platform::folderOf(race_->folder()));
    race_->store(common::Change::finishes, [&](platform::Transaction& transaction) {
        changeRiders(transaction,
            {"dorsal", "retirat", "arribada", "bonifTemps", "bonifManual", "bonifMeta", "bonifMV", "bonifMont",
                "bonifES"},
            {}, [&](std::vector<Rider>& riders) {
                racedata::posaBonificacions(riders, race_->record(), kind_, settings, race_->folder());
            });
        if (backup)
            racedata::copiaSeguretatTaula(transaction, tables::riders, racedata::automaticBackup);
    });
}

}
