#include "mtb/link/other_computer.h"

#include "common/race/linked_race.h"
#include "common/stored_names.h"
#include "mtb/link/lap_copies.h"
#include "mtb/passes/pass_list.h"
#include "mtb/texts.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/tables/compaction.h"
#include "platform/text/listed.h"
#include "racedata/conditions.h"

#include <QDateTime>
#include <QFileInfo>

#include <map>
#include <ranges>

namespace mtb {

using platform::Failure;
using racedata::Condition;

namespace {

/// How often each bib has passed.
std::map<int, int> passesByBib(const LapPasses& passes)
{
    std::map<int, int> byBib;
    for (const DadesPas& pass : passes)
        byBib[pass.Dorsal] += pass.counts();
    return byBib;
}

/// A Failure when somebody has passed there more often than in either of the others.
void demandNobodyElse(const LapPasses& there, const LapPasses& passes, const LapPasses& before)
{
    std::map<int, int> known = passesByBib(passes), sent = passesByBib(before);
    std::vector<int> onlyThere;
    for (const auto& [dorsal, times] : passesByBib(there))
        if (times > std::max(known[dorsal], sent[dorsal]))
            onlyThere.push_back(dorsal);
    if (!onlyThere.empty())
        throw Failure(text::passesOnlyThere.with(platform::listed(onlyThere), text::comparePasses));
}

}

OtherComputer::OtherComputer(QString folder, const TimedRace& timed)
    : folder_(std::move(folder))
    , timed_(timed)
    , files_(folder_, timed.setup.races, timed.number())
{
}

LapPasses OtherComputer::lap(int lap) const
{
    common::demandReachable(folder_);
    const LapPasses passes = files_.read(lap);
    if (passes.empty())
        common::demandReachable(folder_); // it may have dropped out on the way
    return passes;
}

LapPasses OtherComputer::wholeLap(int lap) const
{
    return mtb::wholeLap(files_, lap, folder_);
}

QString OtherComputer::stateOf(int lap) const
{
    common::demandReachable(folder_);
    const QFileInfo file(platform::realPath(files_.calculaFitxerVolta(lap)));
    return QString("%1 %2").arg(file.size()).arg(file.lastModified().toMSecsSinceEpoch());
}

std::optional<common::ClockStart> OtherComputer::clockStart() const
{
    common::demandReachable(folder_);
    return common::ClockStart::read(files_.clock());
}

std::vector<Rider> OtherComputer::riders() const
{
    common::demandReachable(folder_);
    const platform::Database database(
        platform::joined(folder_, files::raceDatabase), platform::Database::Mode::readOnly);
    return Field(database, timed_).riders();
}

std::vector<OtherComputer::Withdrawal> OtherComputer::withdrawn() const
{
    common::demandReachable(folder_);
    return withdrawnIn(
        platform::Database(platform::joined(folder_, files::raceDatabase), platform::Database::Mode::readOnly));
}

std::vector<OtherComputer::Withdrawal> OtherComputer::withdrawnIn(const platform::Database& race)
{
    const Condition withdrew = Condition::hasWithdrawn();
    const Condition allWithdrew = withdrew
        && Condition{"dorsal>0 AND dorsal NOT IN (SELECT dorsal FROM master" + (!withdrew).where() + ')', {}};
    return race.read(
        "SELECT dorsal, max(etapaRet) FROM master" + allWithdrew.where() + " GROUP BY dorsal ORDER BY dorsal", {},
        [](const platform::Row& row) {
            return Withdrawal{row.number(0), row.number(1)};
        });
}

void OtherComputer::changeLap(int lap, const std::function<LapPasses(const LapPasses&)>& change) const
{
    common::demandReachable(folder_);
    const auto file = files_.lap(lap);
    for (;;) {
        const QByteArray there = platform::readBytes(file.path()).value_or(QByteArray());
        const LapPasses known = file.decoded(there);
        LapPasses passes = change(known);
        int number = 0;
        for (DadesPas& pass : passes)
            pass.Posicio = ++number;
        const QByteArray bytes = file.encoded(passes);
        // A file that is not replaced loses no pass that is just being stored.
        if (bytes.startsWith(there))
            return file.append(std::span(passes).subspan(known.size()));
        if (platform::replaceBytes(file.path(), there, bytes))
            return;
    }
}

void OtherComputer::updateLap(int lap, const LapPasses& passes, const LapPasses& before) const
{
    changeLap(lap, [&](const LapPasses& there) {
        const auto [changed, added] = std::ranges::mismatch(before, passes, isSamePass);
        if (changed != before.end() || there.size() != before.size()) {
            demandNobodyElse(there, passes, before);
            return passes;
        }
        LapPasses all = there;
        all.insert(all.end(), added, passes.end());
        return all;
    });
}

void OtherComputer::insert(int lap, int number, const DadesPas& pass, bool isTimed) const
{
    changeLap(lap, [&](LapPasses passes) {
        if (number < 1 || number > int(passes.size()) + 1)
            throw Failure(text::noSuchPlaceThere.with(number, int(passes.size())));
        DadesPas ahead = passes.empty() ? DadesPas() : passes[size_t(std::max(number - 2, 0))];
        ahead.Dorsal = pass.Dorsal;
        ahead.Nom = pass.Nom;
        ahead.Categoria = pass.Categoria;
        passes.insert(passes.begin() + number - 1, isTimed ? ahead : withoutTime(ahead));
        return passes;
    });
}

void OtherComputer::remove(int lap, int number, int dorsal) const
{
    changeLap(lap, [&](LapPasses passes) {
        if (number < 1 || number > int(passes.size()) || passes[size_t(number - 1)].Dorsal != dorsal)
            throw Failure(text::listThereHasChanged);
        passes.erase(passes.begin() + number - 1);
        return passes;
    });
}

void OtherComputer::takeRace(int lap, const LapPasses& passes, const QString& database) const
{
    const LapPasses before = this->lap(lap);
    platform::copyDatabase(database, platform::joined(folder_, files::raceDatabase));
    changeLap(lap, [&](const LapPasses& there) {
        LapPasses all = passes;
        std::ranges::copy(there | std::views::drop(before.size()), std::back_inserter(all));
        return all;
    });
}

}
