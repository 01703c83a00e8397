#include "mtb/link/other_computer.h"

#include "common/race/linked_race.h"
#include "common/stored_names.h"
#include "mtb/link/lap_copies.h"
#include "mtb/texts.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/tables/compaction.h"

#include <QDateTime>
#include <QFileInfo>

namespace mtb {

using platform::Failure;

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
    const platform::Database database(
        platform::joined(folder_, files::raceDatabase), platform::Database::Mode::readOnly);
    return database.read("SELECT dorsal, etapaRet FROM master WHERE retirat='R' AND dorsal>0 AND dorsal NOT IN"
                         " (SELECT dorsal FROM master WHERE retirat<>'R') ORDER BY dorsal",
        {}, [](const platform::Row& row) {
            return Withdrawal{row.number(0), row.number(1)};
        });
}

void OtherComputer::writeLap(int lap, const LapPasses& passes) const
{
    common::demandReachable(folder_);
    LapPasses numbered = passes;
    int number = 0;
    for (DadesPas& pass : numbered)
        pass.Posicio = ++number;
    files_.lap(lap).rewrite(numbered);
}

void OtherComputer::updateLap(int lap, const LapPasses& passes, const LapPasses& before) const
{
    LapPasses known = passes;
    known.insert(known.end(), before.begin(), before.end());
    std::vector<int> onlyThere;
    for (const OneSidedPass& pass : comparaPassos(known, this->lap(lap)).onlyThere)
        onlyThere.push_back(pass.dorsal);
    if (!onlyThere.empty())
        throw Failure(text::passesOnlyThere.with(joinedBibs(onlyThere), text::comparePasses));
    writeLap(lap, passes);
}

void OtherComputer::insert(int lap, int number, DadesPas pass, bool withoutTime) const
{
    LapPasses passes = this->lap(lap);
    if (number < 1 || number > int(passes.size()) + 1)
        throw Failure(text::noSuchPlaceThere.with(number, int(passes.size())));
    DadesPas ahead = passes.empty() ? DadesPas() : passes[size_t(std::max(number - 2, 0))];
    ahead.Dorsal = pass.Dorsal;
    ahead.Nom = pass.Nom;
    ahead.Categoria = pass.Categoria;
    if (withoutTime) {
        ahead.Temps.clear();
        ahead.DifPrimer.clear();
        ahead.Reserva.clear();
    }
    passes.insert(passes.begin() + number - 1, ahead);
    writeLap(lap, passes);
}

void OtherComputer::remove(int lap, int number, int dorsal) const
{
    LapPasses passes = this->lap(lap);
    if (number < 1 || number > int(passes.size()) || passes[size_t(number - 1)].Dorsal != dorsal)
        throw Failure(text::listThereHasChanged);
    passes.erase(passes.begin() + number - 1);
    writeLap(lap, passes);
}

void OtherComputer::takeRace(int lap, const LapPasses& passes, const QString& database) const
{
    common::demandReachable(folder_);
    platform::copyDatabase(database, platform::joined(folder_, files::raceDatabase));
    writeLap(lap, passes);
}

}
