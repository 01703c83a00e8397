#pragma once
#include "capture/reads/timing_systems.h"

/// The small text files in which a capture is kept from one time to the next. What is missing has its default.
namespace capture {

/// "captura1.txt" to "captura5.txt" for the finish of each race of an event, "capSor1.txt" to "capSor5.txt" for its
/// start, in the race's folder: how many reads of the source were taken.
struct CaptureState {
    int taken = 0;
    bool inTimeOrder = false; ///< only the transponders' are sorted
    std::optional<ChipCoding> coding = {}; ///< of RFID chips
    QString last = {}; ///< the row of the last one; empty when it is not known

    /// The next ones of the source are taken too.
    void add(const std::vector<QStringList>& rows);
    /// False for the row of another read: the source was begun anew.
    bool canEndWith(const QStringList& row) const;

    /// `race` is 0 or 1 for the first one.
    static QString path(const QString& raceFolder, CourseLine line, int race);
    static CaptureState read(const QString& path);
    void write(const QString& path) const;
};

/// The sources whose reads those ten files count, by their paths, in "captura origen.txt" in the race's folder. Any
/// other source is counted from its beginning.
class CountedSources {
public:
    static CountedSources read(const QString& raceFolder);
    /// True also where no source is known.
    bool isCounted(const QString& reads, CourseLine line, int race) const;
    void set(const QString& reads, CourseLine line, int race);
    void write(const QString& raceFolder) const;

private:
    QStringList paths_;
};

/// How far the other races of the event have taken that source: their riders may carry the same chips.
std::vector<CaptureState> countsOfOthers(const QString& raceFolder, const QString& reads, int race);

/// All ten of them at once, for this source.
void reiniciaCaptures(const QString& raceFolder, const CaptureState& state, const QString& reads);

/// "captura.txt" in the race's folder: how the reads of chips are understood, in all its races and at both lines.
struct ExportSettings {
    int taken = 0;
    ReadingRules rules = {};
    bool takesBibs = false; ///< in a time trial: reads only list their bibs, and give no times

    static ExportSettings read(const QString& raceFolder);
    void write(const QString& raceFolder) const;
};

/// Of an outside system, which may read its "config.txt" too.
struct SystemSettings {
    QString repeatWait; ///< seconds before the same chip is read again
    QString reads; ///< where the reads lie; empty for the usual place
    QString address; ///< of the reader; for the Data Collector the path of its program

    static SystemSettings read(const TimingSystem& system);
    void write(const TimingSystem& system) const;

    bool operator==(const SystemSettings&) const = default;
};

/// The file with the system's reads.
QString readsPath(const TimingSystem& system, const SystemSettings& settings, const QString& programFolder);

}
