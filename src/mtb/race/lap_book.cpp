#include "mtb/race/lap_book.h"

#include "platform/failure.h"
#include "platform/files/paths.h"

#include <QDataStream>

#include <algorithm>

namespace mtb {

namespace {

/// A lap's file before and after.
struct Change {
    qint32 lap = 0;
    QByteArray before;
    QByteArray after;
};

QByteArray bytesOf(const std::vector<Change>& changes)
{
    QByteArray bytes;
    QDataStream out(&bytes, QIODevice::WriteOnly);
    for (const Change& change : changes)
        out << change.lap << change.before << change.after;
    return bytes;
}

std::vector<Change> changesOf(const QByteArray& bytes)
{
    std::vector<Change> changes;
    for (QDataStream in(bytes); !in.atEnd() && in.status() == QDataStream::Ok;) {
        Change& change = changes.emplace_back();
        in >> change.lap >> change.before >> change.after;
    }
    return changes;
}

QByteArray bytesOfLap(const racedata::LapFiles& files, int lap)
{
    return platform::readBytes(files.calculaFitxerVolta(lap)).value_or(QByteArray());
}

/// Two computers that add a pass at the same moment store the same place for both.
void numberPlaces(LapPasses& passes)
{
    int place = 0;
    for (DadesPas& pass : passes)
        pass.Posicio = ++place;
}

/// A power cut in the middle of a change of several laps would leave a moved pass in two of them, or in none. What has
/// been written since then is never touched.
void finishChangeUnderWay(const racedata::LapFiles& files)
{
    const std::vector<Change> changes = changesOf(platform::readBytes(files.changeUnderWay()).value_or(QByteArray()));
    const auto isWritten = [&](const Change& change) { return bytesOfLap(files, change.lap) == change.after; };
    const auto isWaiting = [&](const Change& change) { return bytesOfLap(files, change.lap) == change.before; };
    if (std::ranges::any_of(changes, isWritten)
        && std::ranges::all_of(changes, [&](const Change& each) { return isWritten(each) || isWaiting(each); }))
        for (const Change& change : changes)
            platform::writeBytes(files.calculaFitxerVolta(change.lap), change.after);
    platform::removeFile(files.changeUnderWay());
}

}

LapBook::LapBook(racedata::LapFiles files)
    : files_(std::move(files))
{
    finishChangeUnderWay(files_);
    readAgain();
}

const LapPasses& LapBook::lap(int number) const
{
    static const LapPasses none;
    const auto found = laps_.find(number);
    return found == laps_.end() ? none : found->second.passes;
}

const DadesPas* LapBook::at(Place place) const
{
    const LapPasses& passes = lap(place.lap);
    return place.number >= 1 && place.number <= int(passes.size()) ? &passes[size_t(place.number - 1)] : nullptr;
}

bool LapBook::take(int lap, const QByteArray& bytes)
{
    Lap& held = laps_[lap];
    if (held.bytes == bytes)
        return false;
    held = {bytes, files_.lap(lap).decoded(bytes)};
    numberPlaces(held.passes);
    return true;
}

bool LapBook::readAgain()
{
    const int stored = files_.lapInWork();
    bool changed = std::exchange(voltaActual_, stored) != stored;
    // The lap after the one in work holds passes that were moved there ahead of the change of lap.
    for (int number = 1; number <= voltaActual_ + 1; ++number)
        changed |= readAgain(number);
    return changed;
}

bool LapBook::readAgain(int lap)
{
    return take(lap, bytesOfLap(files_, lap));
}

Place LapBook::append(int lap, DadesPas pass)
{
    Lap& held = laps_[lap];
    pass.Posicio = int(held.passes.size()) + 1;
    const auto file = files_.lap(lap);
    file.append(pass);
    const QByteArray record = file.encoded({&pass, 1});
    held.bytes.truncate(qsizetype(held.passes.size()) * record.size());
    held.bytes += record;
    held.passes.push_back(file.decoded(record).front());
    return {lap, pass.Posicio};
}

void LapBook::rewrite(std::vector<ChangedLap> laps)
{
    std::vector<Change> changes;
    for (auto& [number, passes] : laps) {
        numberPlaces(passes);
        const QByteArray bytes = files_.lap(number).encoded(passes);
        if (bytes != laps_[number].bytes)
            changes.push_back({number, laps_[number].bytes, bytes});
    }
    size_t written = 0;
    try {
        if (changes.size() > 1)
            platform::writeBytes(files_.changeUnderWay(), bytesOf(changes));
        for (; written < changes.size(); ++written)
            platform::writeBytes(files_.calculaFitxerVolta(changes[written].lap), changes[written].after);
        platform::removeFile(files_.changeUnderWay());
    } catch (const platform::Failure&) {
        while (written-- > 0)
            platform::writeBytes(files_.calculaFitxerVolta(changes[written].lap), changes[written].before);
        throw;
    }
    for (const Change& change : changes)
        take(change.lap, change.after);
}

void LapBook::setLapInWork(int lap)
{
    readAgain(lap);
    files_.storeLapInWork(lap);
    voltaActual_ = lap;
}

void LapBook::deleteLapInWork()
{
    const int deleted = voltaActual_;
    const QString path = files_.calculaFitxerVolta(deleted);
    setLapInWork(std::max(deleted - 1, 1));
    try {
        if (platform::exists(path))
            platform::removeFile(path);
    } catch (const platform::Failure&) {
        setLapInWork(deleted);
        throw;
    }
    take(deleted, {});
}

}
