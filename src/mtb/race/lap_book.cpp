#include "mtb/race/lap_book.h"

#include "platform/files/disk.h"
#include "platform/files/paths.h"

#include <QDataStream>

#include <algorithm>

namespace mtb {

/// A file before and after.
struct LapBook::Change {
    qint32 lap = 0;
    QByteArray before;
    QByteArray after;
};

namespace {

/// These stand for the files that say which lap that is, and what was corrected.
constexpr int lapInWork = 0;
constexpr int correctedPasses = -1;

QByteArray bytesIn(const QString& path)
{
    return platform::readBytes(path).value_or(QByteArray());
}

/// Two computers that add a pass at the same moment store the same place for both.
void numberPlaces(LapPasses& passes)
{
    int place = 0;
    for (DadesPas& pass : passes)
        pass.Posicio = ++place;
}

}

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

bool LapBook::isEmpty() const
{
    return std::ranges::all_of(laps_, [](const auto& lap) { return lap.second.passes.empty(); });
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
    finishChangeUnderWay();
    const int stored = files_.lapInWork();
    if (!isInReach())
        return false;
    bool changed = std::exchange(voltaActual_, stored) != stored;
    // The lap after the one in work holds passes that were moved there ahead of the change of lap.
    for (int number = 1; number <= voltaActual_ + 1; ++number)
        changed |= readAgain(number);
    return changed;
}

bool LapBook::readAgain(int lap)
{
    if (gathered_.contains(lap))
        return false;
    finishChangeUnderWay();
    const QByteArray bytes = bytesIn(files_.calculaFitxerVolta(lap));
    return isInReach() && take(lap, bytes);
}

/// Asked behind each look: without the drive all files only seem to be gone. For a moment the folder may still be seen.
bool LapBook::isInReach() const
{
    const QString file = files_.numberOfLap();
    return platform::isFolder(platform::folderOf(file)) && !platform::isDriveAway(file);
}

void LapBook::gather()
{
    readAgain(); // passes that a drive has refused may stand there all the same
    isGathering_ = true;
}

Place LapBook::append(int lap, DadesPas pass)
{
    Lap& held = laps_[lap];
    pass.Posicio = int(held.passes.size()) + 1;
    const auto file = files_.lap(lap);
    if (isGathering_)
        gathered_.try_emplace(lap, held);
    else
        file.append(pass);
    const QByteArray record = file.encoded({&pass, 1});
    held.bytes.truncate(qsizetype(held.passes.size()) * record.size());
    held.bytes += record;
    held.passes.push_back(file.decoded(record).front());
    return {lap, pass.Posicio};
}

void LapBook::storeGathered()
{
    isGathering_ = false;
    writeGathered();
}

void LapBook::writeGathered()
{
    const auto gathered = std::exchange(gathered_, {});
    try {
        for (const auto& [lap, before] : gathered)
            files_.lap(lap).append(std::span(laps_[lap].passes).subspan(before.passes.size()));
    } catch (const platform::Failure&) {
        for (const auto& [lap, before] : gathered)
            laps_[lap] = before;
        readAgain();
        throw;
    }
}

void LapBook::rewrite(std::vector<ChangedLap> laps, int inWork)
{
    writeGathered();
    finishChangeUnderWay();
    std::vector<Change> changes;
    if (inWork != voltaActual_)
        changes.push_back(changeOf(lapInWork, racedata::LapFiles::bytesOfLapInWork(inWork)));
    for (auto& [number, passes] : laps) {
        numberPlaces(passes);
        const QByteArray bytes = files_.lap(number).encoded(passes);
        const QByteArray& known = laps_[number].bytes;
        if (bytes == known)
            continue;
        Change& change = changes.emplace_back(changeOf(number, bytes));
        // Another computer may have added passes meanwhile.
        if (change.before.startsWith(known) && !change.after.startsWith(change.before))
            change.after += change.before.sliced(known.size());
    }
    store(changes);
    voltaActual_ = inWork;
    for (const Change& change : changes)
        if (change.lap != lapInWork)
            take(change.lap, change.after);
}

LapBook LapBook::rewritten(const std::vector<ChangedLap>& laps, int inWork) const
{
    LapBook book = *this;
    book.voltaActual_ = inWork;
    for (const auto& [number, passes] : laps) {
        book.laps_[number].passes = passes;
        numberPlaces(book.laps_[number].passes);
    }
    return book;
}

QString LapBook::pathOf(int lap) const
{
    return lap == lapInWork      ? files_.numberOfLap()
        : lap == correctedPasses ? files_.corrected().path()
                                 : files_.calculaFitxerVolta(lap);
}

LapBook::Change LapBook::changeOf(int lap, const QByteArray& bytes) const
{
    return {lap, bytesIn(pathOf(lap)), bytes};
}

/// Several files change once a single one holds all that they are to hold: else a power cut, or a disk that fills up,
/// could leave a moved pass in two laps or in none.
void LapBook::store(const std::vector<Change>& changes)
{
    const auto write = [&] {
        for (const Change& change : changes)
            platform::writeBytes(pathOf(change.lap), change.after);
    };
    if (changes.size() < 2)
        return write();
    QByteArray all;
    QDataStream out(&all, QIODevice::WriteOnly);
    for (const Change& change : changes)
        out << change.lap << change.before << change.after;
    platform::writeBytes(files_.changeUnderWay(), all);
    try {
        write();
        platform::removeFile(files_.changeUnderWay());
    } catch (const platform::Failure&) {
        mayBeHalfWritten_ = true; // the next look goes on, and says what is in the way
    }
}

/// What has been written since then is never touched.
void LapBook::finishChangeUnderWay()
{
    if (!mayBeHalfWritten_)
        return;
    std::vector<Change> waiting;
    bool isUntouched = true;
    const QByteArray all = bytesIn(files_.changeUnderWay());
    for (QDataStream in(all); !in.atEnd() && in.status() == QDataStream::Ok;) {
        Change change;
        in >> change.lap >> change.before >> change.after;
        const QByteArray now = bytesIn(pathOf(change.lap));
        isUntouched = isUntouched && in.status() == QDataStream::Ok && (now == change.before || now == change.after);
        if (now != change.after)
            waiting.push_back(change);
    }
    if (!isInReach())
        return;
    if (isUntouched)
        for (const Change& change : waiting)
            platform::writeBytes(pathOf(change.lap), change.after);
    platform::removeFile(files_.changeUnderWay());
    mayBeHalfWritten_ = false;
}

void LapBook::setLapInWork(int lap)
{
    writeGathered();
    readAgain(lap);
    files_.storeLapInWork(lap);
    voltaActual_ = lap;
}

void LapBook::deleteLapInWork()
{
    writeGathered();
    const int deleted = voltaActual_;
    const int left = std::max(deleted - 1, 1);
    readAgain(left);
    std::vector<Change> changes
        = {changeOf(lapInWork, racedata::LapFiles::bytesOfLapInWork(left)), changeOf(deleted, {})};
    LapPasses corrected = files_.corrected().read();
    if (std::erase_if(corrected, [&](const DadesPas& pass) { return pass.Voltes == deleted; }) > 0)
        changes.push_back(changeOf(correctedPasses, files_.corrected().encoded(corrected)));
    store(changes);
    voltaActual_ = left;
    take(deleted, {});
}

}
