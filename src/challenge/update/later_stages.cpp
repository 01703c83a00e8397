#include "challenge/update/later_stages.h"

#include "challenge/texts.h"
#include "common/race/race.h"
#include "common/stored_names.h"
#include "platform/failure.h"
#include "racedata/bibs/files_by_bib.h"
#include "racedata/entries/merged_entries.h"
#include "racedata/entries/paired_riders.h"
#include "racedata/entries/rider_counts.h"
#include "racedata/entries/withdrawals.h"
#include "results/scoring/race_of_series.h"

namespace challenge {

using racedata::Rider;
using racedata::Status;

namespace {

/// In which stage the riders left the race.
class Leavings {
public:
    /// Riders without an identity number are not in the standings: the last stage counted tells of them.
    Leavings(const Standings& standings, const common::Race& lastStage)
    {
        const auto note = [&](Rider rider, bool hasLeft) {
            rider.id = int(stages_.size());
            riders_.emplace_back(rider);
            stages_.push_back(!hasLeft ? 0 : rider.etapaRet > 0 ? rider.etapaRet : int(standings.races.size()));
        };
        for (const RiderStanding& rider : standings.riders)
            note(rider, rider.retirat == Status::withdrawn);
        for (const Rider& rider : racedata::readRows<Rider>(lastStage.database(), tables::riders, columns(), nameless))
            note(rider, rider.retirat != Status::arrived && standings.settings.acabar != u"no terminar");
    }

    /// 0 while he is in the race. Who has not been in it is not among them.
    QHash<int, int> stagesOf(const std::vector<Rider>& riders) const
    {
        const racedata::PairedRiders pairs(
            {riders.begin(), riders.end()}, riders_, racedata::PairedRiders::Lists::ofOneRace);
        QHash<int, int> stages;
        for (const Rider& rider : riders)
            if (const auto known = pairs.rowOf(rider.id))
                stages.insert(rider.id, stages_[size_t(*known)]);
        return stages;
    }

    static racedata::Columns<Rider> columns()
    {
        auto columns = racedata::KnownRider::columns();
        for (const char* column : {"retirat", "etapaRet", "IRM"})
            columns.push_back(racedata::findColumn<Rider>(column));
        return columns;
    }

private:
    static constexpr auto nameless = "WHERE trim(DNI)=''";
    std::vector<racedata::KnownRider> riders_;
    std::vector<int> stages_;
};

/// Who left between the stages counted and this one stays out of it. The numbers behind its own are those of stages
/// that have gone or moved.
void handOnWithdrawals(platform::Transaction& stage, int number, const Leavings& left, int stagesCounted)
{
    const auto columns = Leavings::columns();
    const auto riders = racedata::readRows<Rider>(stage, tables::riders, columns);
    const QHash<int, int> stages = left.stagesOf(riders);
    for (const Rider& before : riders) {
        const auto leftIn = stages.constFind(before.id);
        const bool wasHandedOn
            = racedata::hadLeftBefore(before, number) && (before.etapaRet <= stagesCounted || before.etapaRet > number);
        if (leftIn == stages.cend() || !(wasHandedOn || (before.retirat == Status::notArrived && *leftIn > 0)))
            continue;
        Rider after = before;
        after.retirat = *leftIn > 0 ? Status::withdrawn : Status::notArrived;
        after.etapaRet = *leftIn;
        racedata::changeRow(stage, tables::riders, before, after, columns);
    }
}

}

QStringList traspassaInscritsEtapes(const common::Series& series, const Standings& standings, int stages)
{
    const auto counted = int(standings.races.size());
    const QStringList names = series.raceNames();
    if (counted == 0 || counted >= names.size() || standings.lackTheLastFinish())
        return {};
    const common::Race last(series.installation(), series.raceFolder(counted));
    if (!last.record().isStageRace())
        return {};

    const Leavings left(standings, last);
    QStringList problems;
    for (const QString& name : names.mid(counted, stages)) {
        try {
            common::Race stage(series.installation(), series.file(name));
            results::joinSeries(stage);
            QString emptied;
            stage.store(common::Change::riders, [&](platform::Transaction& transaction) {
                racedata::FilesByBib files(transaction);
                // A stage that has been ridden keeps its riders as they rode it.
                if (!racedata::anybodyHasArrived(stage))
                    racedata::sincronitzaInscripcio(last.database(), transaction);
                handOnWithdrawals(transaction, stage.record().numEtapa, left, counted);
                emptied = files.follow();
            });
            if (!emptied.isEmpty())
                problems.append(name + ": " + emptied);
        } catch (const platform::Failure& failure) {
            problems.append(text::stageWithoutWithdrawals.with(name, failure.message()));
        }
    }
    return problems;
}

}
