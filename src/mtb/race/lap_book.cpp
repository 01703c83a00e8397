#include "mtb/race/lap_book.h"

#include "platform/failure.h"
#include "platform/files/paths.h"

namespace mtb {

LapBook::LapBook(racedata::LapFiles files)
    : files_(std::move(files))
{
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
    return true;
}

bool LapBook::readAgain()
{
    const int stored = files_.lapInWork();
    bool changed = std::exchange(voltaActual_, stored) != stored;
    // The lap after the one in work holds passes that were moved there ahead of the change of lap.
    for (int number = 1; number <= voltaActual_ + 1; ++number)
        changed |= take(number, platform::readBytes(files_.calculaFitxerVolta(number)).value_or(QByteArray()));
    return changed;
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
    std::vector<std::pair<int, QByteArray>> written;
    try {
        for (auto& [number, passes] : laps) {
            int place = 0;
            for (DadesPas& pass : passes)
                pass.Posicio = ++place;
            const QByteArray bytes = files_.lap(number).encoded(passes);
            if (bytes == laps_[number].bytes)
                continue;
            platform::writeBytes(files_.calculaFitxerVolta(number), bytes);
            written.emplace_back(number, bytes);
        }
    } catch (const platform::Failure&) {
        for (const auto& [number, bytes] : written)
            platform::writeBytes(files_.calculaFitxerVolta(number), laps_[number].bytes);
        throw;
    }
    for (const auto& [number, bytes] : written)
        take(number, bytes);
}

void LapBook::setLapInWork(int lap)
{
    take(lap, platform::readBytes(files_.calculaFitxerVolta(lap)).value_or(QByteArray()));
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
