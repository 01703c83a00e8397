#pragma once
#include "capture/reads/chip_read.h"
#include "common/office/installation.h"
#include "platform/text/text.h"

namespace capture {

/// Where chip reads can come from, by the number that a race's options store.
enum class System {
    keyboard,
    rfid,
    decoderLink, ///< our own program amb
    dataCollector,
    cronotec,
    raceResult,
    bullTiming,
    dSports,
    bibtag,
};

/// What the operator sets for those systems that leave a choice.
struct ReadingRules {
    ChipCoding coding = ChipCoding::bibAtEnd;
    bool isRaceTime = true; ///< CRONOTEC's times; else they are times of day

    bool operator==(const ReadingRules&) const = default;
};

/// One outside system: where it leaves its reads, and what a row of them means. A text export has a row of one column,
/// its line, for each read.
struct TimingSystem {
    System system;
    platform::Text caption;
    platform::Text counted; ///< stands at the number of its reads
    platform::Text reminder; ///< which program must be running
    QStringList settingsFolders; ///< of its settings; none for our own program
    QString reads; ///< where its reads lie unless the settings name another place
    QString table; ///< empty for a text export
    QStringList columns;
    ChipRead (*readOf)(const QStringList& row, const ReadingRules& rules);
    QString settingsFile = "config.txt";
    QDate (*dayOf)(const QStringList& row) = nullptr; ///< where the reads have more than an hour

    bool isExport() const { return table.isEmpty(); }
    bool hasTransponders() const { return system == System::decoderLink || system == System::dataCollector; }
    /// The bib stands in the chip's code, or is looked up.
    bool hasCodings() const { return system == System::rfid || system == System::cronotec; }
};

/// All but the keyboard, in the order of their numbers.
const std::vector<TimingSystem>& timingSystems();
/// Not for the keyboard.
const TimingSystem& timingSystem(System system);

/// The code of the chip, of what the reads table keeps of it: CRONOTEC's reads stand there with their whole lines.
QString chipIn(const QString& xip);

}
