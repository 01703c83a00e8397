#pragma once
#include "common/values/times.h"
#include "platform/files/record_file.h"

#include <map>
#include <set>

/// The passes of a lap race: a file for each lap of each race, a record for each pass. They are the store of the
/// timing; the riders' rows are worked out from them.
namespace racedata {

/// One crossing of the line. What kind of pass it is stands in the name.
struct DadesPas {
    enum class Kind {
        rider, ///< "VIDAL,Oriol"
        unregistered, ///< "NO INSCRITO": counts as soon as the bib is registered
        repeated, ///< "ENTRADO", "ENTRADO lugar 7": no lap, unless it lies a whole one behind the last
        unknownChip, ///< bib 0, the chip's code as name
        emptyPlace,
    };

    int Posicio = 0; ///< place in the lap, from 1
    int Dorsal = 0;
    QString Nom;
    QString Categoria;
    QString Temps; ///< on the race clock, "hh:mm:ss"; empty when none was taken
    int Centesimes = 0; ///< its thousandths
    QString DifPrimer; ///< gap to the leader, "mm:ss"; in a race with a single entry the leader's laps
    QString Reserva;
    int Voltes = 0; ///< laps behind, when this lap was last in work; fewer once a missing one was put in
    int ClasCat = 0; ///< place in the category then
    int NumCursa = 0;

    Kind kind() const;
    /// It is a lap of whoever carries the bib.
    bool counts() const { return Dorsal > 0 && !isRepeated(); }
    /// With its thousandths.
    std::optional<common::RaceTime> time() const;
    void setTime(std::optional<common::RaceTime> time, bool withThousandths);

    void markUnregistered();
    /// `firstPlace` is where the rider has passed in this lap; 0 where there is one list for all laps.
    void markRepeated(int firstPlace = 0);

    bool operator==(const DadesPas&) const = default;

    static constexpr int highestBib = 32767;
    static constexpr int nameWidth = 25;

private:
    bool isRepeated() const;
};
using LapPasses = std::vector<DadesPas>;

/// Who has passed in any race of the event.
struct PassedInLaps {
    std::set<int> bibs;
    std::set<QString> chips; ///< the codes of those that were nobody's in their race

    static PassedInLaps of(const QString& folder);
};
std::set<int> bibsWithLaps(const QString& folder);

/// The files of one race of an event.
class LapFiles {
public:
    /// `race` is 0 or 1 for the first one. One beyond the event's `races` has the files of the first, but in an event
    /// of two those of the second.
    LapFiles(QString folder, int races, int race);

    /// The race whose files these are, from 1.
    int race() const { return race_; }

    /// "003volta.vts", "003volta2.vts"
    QString calculaFitxerVolta(int lap) const;
    platform::RecordFile<DadesPas> lap(int lap) const;
    /// A lap without a file has no passes.
    LapPasses read(int number) const { return lap(number).read(); }

    /// When each bib has passed last.
    std::map<int, common::RaceTime> lastPasses() const;

    /// 1 until the first change of lap.
    int lapInWork() const;
    void storeLapInWork(int lap) const;
    /// Its file, and what that holds.
    QString numberOfLap() const;
    static QByteArray bytesOfLapInWork(int lap);

    QString clock() const;
    /// The hours of the day at which the clock read zero while it timed the passes, the latest one first. A start that
    /// is put right needs them.
    QString formerStarts() const;
    /// Passes that an official has deleted or given to another bib, as they were; `Voltes` is the lap they stood in.
    platform::RecordFile<DadesPas> corrected() const;
    /// What was seen of the point on the course whose passes come into this lap.
    platform::RecordFile<DadesPas> seenAtPoint(int lap) const;
    /// The hours of the day at which its clock may have read zero while it timed them.
    QString startsAtPoint(int lap) const;
    /// What a change of several laps is about to write.
    QString changeUnderWay() const;
    QString safetyCopy(int lap, const QString& tag) const;
    /// The lap as it was before that of another computer took its place: "003volta2.BAK".
    QString replacedLap(int lap) const;
    QString textList(int lap) const;

    /// What holds the race as it stands: clock and its former starts, lap in work, corrected passes, and the laps up to
    /// the one after that.
    QStringList whole() const;

private:
    QString file(const QString& stem, const QString& ending) const;

    QString folder_;
    int race_;
};

}
