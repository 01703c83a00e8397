#include "capture/reads/capture_files.h"

#include "platform/files/file_set.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"

namespace capture {

namespace {

constexpr int races = 5;
const QString exportSettingsFile = "captura.txt";
const QString countedSourcesFile = "captura origen.txt";

qsizetype placeOf(CourseLine line, int race)
{
    return qsizetype(line) * races + std::max(race, 1) - 1;
}

platform::Items linesOf(const QString& path)
{
    QStringList lines = platform::linesIn(path);
    for (QString& line : lines)
        line = line.trimmed();
    return platform::Items(lines);
}

QStringList linesOf(const CaptureState& state)
{
    QStringList lines = {QString::number(state.taken), state.inTimeOrder ? "1" : ""};
    if (state.coding || !state.last.isEmpty())
        lines.append(state.coding ? QString::number(int(*state.coding)) : QString());
    if (!state.last.isEmpty())
        lines.append(state.last);
    return lines;
}

std::optional<ChipCoding> codingIn(const QString& text)
{
    const auto number = platform::parseWhole(text);
    return number && *number <= int(ChipCoding::none) ? std::optional(ChipCoding(*number)) : std::nullopt;
}

QString lineOf(const QStringList& row)
{
    return row.join(u' ').simplified();
}

/// Where the system's settings lie; its first folder while there are none.
QString settingsPath(const TimingSystem& system)
{
    for (const QString& folder : system.settingsFolders)
        if (const QString path = platform::joined(folder, system.settingsFile); platform::exists(path))
            return path;
    return platform::joined(system.settingsFolders.value(0), system.settingsFile);
}

}

void CaptureState::add(const std::vector<QStringList>& rows)
{
    taken += int(rows.size());
    last = lineOf(rows.back());
}

bool CaptureState::canEndWith(const QStringList& row) const
{
    return last.isEmpty() || last == lineOf(row);
}

QString CaptureState::path(const QString& raceFolder, CourseLine line, int race)
{
    const QString name = line == CourseLine::finish ? "captura%1.txt" : "capSor%1.txt";
    return platform::joined(raceFolder, name.arg(std::max(race, 1)));
}

CaptureState CaptureState::read(const QString& path)
{
    const platform::Items lines = linesOf(path);
    return {std::max(lines.number(0), 0), lines.number(1) == 1, codingIn(lines.text(2)), lines.text(3)};
}

void CaptureState::write(const QString& path) const
{
    platform::writeLines(path, linesOf(*this));
}

CountedSources CountedSources::read(const QString& raceFolder)
{
    CountedSources sources;
    sources.paths_ = platform::linesIn(platform::joined(raceFolder, countedSourcesFile));
    sources.paths_.resize(placeOf(CourseLine::start, races) + 1);
    return sources;
}

bool CountedSources::isCounted(const QString& reads, CourseLine line, int race) const
{
    const QString& counted = paths_[placeOf(line, race)];
    return counted.isEmpty() || counted.compare(reads, Qt::CaseInsensitive) == 0;
}

void CountedSources::set(const QString& reads, CourseLine line, int race)
{
    paths_[placeOf(line, race)] = reads;
}

void CountedSources::write(const QString& raceFolder) const
{
    platform::writeLines(platform::joined(raceFolder, countedSourcesFile), paths_);
}

std::vector<CaptureState> countsOfOthers(const QString& raceFolder, const QString& reads, int race)
{
    const CountedSources sources = CountedSources::read(raceFolder);
    std::vector<CaptureState> counts;
    for (const CourseLine line : {CourseLine::finish, CourseLine::start})
        for (int other = 1; other <= races; ++other)
            if (other != std::max(race, 1) && sources.isCounted(reads, line, other))
                counts.push_back(CaptureState::read(CaptureState::path(raceFolder, line, other)));
    return counts;
}

void reiniciaCaptures(const QString& raceFolder, const CaptureState& state, const QString& reads)
{
    platform::FileSet files(platform::FileSet::Kind::lasting);
    files.add(platform::joined(raceFolder, countedSourcesFile), QStringList(2 * races, reads));
    for (const CourseLine line : {CourseLine::finish, CourseLine::start})
        for (int race = 1; race <= races; ++race)
            files.add(CaptureState::path(raceFolder, line, race), linesOf(state));
    files.putInPlace();
}

ExportSettings ExportSettings::read(const QString& raceFolder)
{
    const platform::Items lines = linesOf(platform::joined(raceFolder, exportSettingsFile));
    ExportSettings settings;
    settings.taken = std::max(lines.number(0), 0);
    // Before any export was read, the coding of RFID chips may stand with the first race's count.
    const auto ofRfid = CaptureState::read(CaptureState::path(raceFolder, CourseLine::finish, 1)).coding;
    settings.rules.coding = codingIn(lines.text(1)).value_or(ofRfid.value_or(settings.rules.coding));
    settings.rules.isRaceTime = lines.number(2, 1) != 0;
    settings.takesBibs = lines.text(3) == "Dorsal";
    return settings;
}

void ExportSettings::write(const QString& raceFolder) const
{
    platform::writeLines(platform::joined(raceFolder, exportSettingsFile),
        {QString::number(taken), platform::numberLine(int(rules.coding)), platform::numberLine(rules.isRaceTime),
            takesBibs ? "Dorsal" : "Temps"});
}

SystemSettings SystemSettings::read(const TimingSystem& system)
{
    const platform::Items lines = linesOf(settingsPath(system));
    return {lines.text(0), lines.text(1), lines.text(2)};
}

void SystemSettings::write(const TimingSystem& system) const
{
    constexpr int rfidWaitWidth = 5;
    const QString wait
        = system.system == System::rfid ? repeatWait.leftJustified(rfidWaitWidth, u' ', true) : repeatWait;
    const QString path = settingsPath(system);
    platform::makeFolder(platform::folderOf(path));
    platform::writeLines(path, {wait, reads, address});
}

QString readsPath(const TimingSystem& system, const SystemSettings& settings, const QString& programFolder)
{
    if (!settings.reads.isEmpty())
        return settings.reads;
    if (system.hasTransponders())
        return platform::joined(programFolder, system.reads);
    // A database may lie in either of its program's folders.
    for (const QString& folder : system.isExport() ? QStringList() : system.settingsFolders)
        if (const QString path = platform::joined(folder, platform::nameOf(system.reads)); platform::exists(path))
            return path;
    return system.reads;
}

}
