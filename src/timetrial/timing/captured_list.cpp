#include "timetrial/timing/captured_list.h"

#include "platform/failure.h"
#include "platform/files/paths.h"
#include "racedata/rider.h"
#include "timetrial/texts.h"

#include <algorithm>

namespace timetrial {

namespace {

using Due = CapturedList::Due;

bool isIn(const std::vector<Due>& due, int numEntrada)
{
    return std::ranges::count(due, numEntrada, &Due::numEntrada) > 0;
}

struct Content {
    std::vector<RegistreArribada> times;
    std::vector<Due> due;
};

/// Two programs may have given one number to two times.
Content contentOf(const std::vector<RegistreArribada>& records)
{
    Content content;
    auto& [times, due] = content;
    for (RegistreArribada record : records) {
        const bool isMark = record.numEntrada < 0;
        const size_t place = size_t(std::abs(record.numEntrada)) - 1;
        const bool isKnown = isMark && place < times.size() && times[place].tempsEntrada == record.tempsEntrada;
        record.numEntrada = int(isKnown ? place : times.size()) + 1;
        if (isMark && !isIn(due, record.numEntrada))
            due.push_back({record.numEntrada, isKnown ? times[place].dorsalEntrada : 0});
        if (isKnown)
            times[place] = record;
        else
            times.push_back(record);
    }
    return content;
}

}

CapturedList::CapturedList(platform::RecordFile<RegistreArribada> file)
    : file_(std::move(file))
    , bytes_(platform::readBytes(file_.path()).value_or(QByteArray()))
{
    Content content = contentOf(file_.decoded(bytes_));
    times_ = std::move(content.times);
    due_ = std::move(content.due);
    stored_ = times_.size();
}

/// What the disk has refused moves behind the times that came in there.
bool CapturedList::catchUp()
{
    const auto bytes = platform::readBytes(file_.path());
    // Without its folder the file is only out of reach.
    if (bytes.value_or(QByteArray()) == bytes_ || (!bytes && !platform::isFolder(platform::folderOf(file_.path()))))
        return false;
    bytes_ = bytes.value_or(QByteArray());
    auto [times, marked] = contentOf(file_.decoded(bytes_));
    const int moved = int(times.size()) - int(stored_);

    std::vector<Due> due;
    for (Due own : due_) {
        const RegistreArribada& time = timeOf(own);
        const bool isStored = own.numEntrada <= int(stored_);
        const auto same = std::ranges::find_if(times, [&](const RegistreArribada& each) {
            return each.numEntrada >= own.numEntrada && each.tempsEntrada == time.tempsEntrada;
        });
        if (isStored && same == times.end())
            continue; // a new order there has taken it away
        own.numEntrada = isStored ? same->numEntrada : own.numEntrada + moved;
        due.push_back(own);
    }
    std::erase_if(marked, [&](const Due& each) { return isIn(due, each.numEntrada); });

    const size_t stored = times.size();
    for (RegistreArribada refused : std::span(times_).subspan(stored_)) {
        refused.numEntrada += moved;
        times.push_back(refused);
    }
    times_ = std::move(times);
    due_ = std::move(due);
    dueElsewhere_ = std::move(marked);
    stored_ = stored;
    return true;
}

void CapturedList::add(std::span<const CapturedTime> times, For whom)
{
    for (const CapturedTime& captured : times) {
        const int dorsal = captured.dorsal <= racedata::highestBib ? captured.dorsal : 0;
        times_.push_back({int(times_.size()) + 1, dorsal, captured.time.textWithThousandths()});
        if (whom == For::riders && dorsal > 0)
            due_.push_back({times_.back().numEntrada});
    }
}

bool CapturedList::has(common::RaceTime time) const
{
    return std::ranges::count(times_, time.textWithThousandths(), &RegistreArribada::tempsEntrada) > 0;
}

const RegistreArribada* CapturedList::capturedFor(int dorsal, common::RaceTime time) const
{
    const auto found = std::ranges::find_if(times_, [&](const RegistreArribada& each) {
        return each.dorsalEntrada == dorsal && common::RaceTime::parse(each.tempsEntrada) == time;
    });
    return found == times_.end() ? nullptr : &*found;
}

void CapturedList::append(std::span<const RegistreArribada> records)
{
    file_.append(records);
    const QByteArray added = file_.encoded(records);
    bytes_.chop(bytes_.size() % (added.size() / qsizetype(records.size()))); // a record that was torn off
    bytes_ += added;
}

/// A time that nobody has to lose gets its mark in its own record, from which only the sign is taken away again.
void CapturedList::storeMark(const RegistreArribada& time, int dorsal)
{
    const RegistreArribada mark{-time.numEntrada, dorsal, time.tempsEntrada};
    const QByteArray record = file_.encoded({&mark, 1});
    const bool hasOtherMarks = bytes_.size() != qsizetype(stored_) * record.size();
    if (time.dorsalEntrada > 0 || isIn(due_, time.numEntrada) || hasOtherMarks)
        return append({&mark, 1});
    const size_t place = size_t(time.numEntrada - 1);
    file_.correct(place, {&mark, 1});
    bytes_.replace(qsizetype(place) * record.size(), record.size(), record);
}

void CapturedList::store()
{
    if (isStored())
        return;
    catchUp();
    std::vector<RegistreArribada> records(times_.begin() + qptrdiff(stored_), times_.end());
    for (RegistreArribada& record : records)
        if (isIn(due_, record.numEntrada))
            record.numEntrada *= -1;
    append(records);
    stored_ = times_.size();
}

void CapturedList::giveDorsal(int numEntrada, int dorsal)
{
    const size_t listed = times_.size();
    size_t place = size_t(numEntrada) - 1;
    const QString shown = place < listed ? times_[place].tempsEntrada : QString();
    const bool isRefused = place >= stored_;
    catchUp();
    if (isRefused)
        place += times_.size() - listed;
    if (shown.isEmpty() || place >= times_.size() || times_[place].tempsEntrada != shown)
        throw platform::Failure(text::capturedTimeIsGone);

    RegistreArribada& time = times_[place];
    if (place < stored_)
        storeMark(time, dorsal);
    if (!isIn(due_, time.numEntrada))
        due_.push_back({time.numEntrada, time.dorsalEntrada});
    time.dorsalEntrada = dorsal;
}

void CapturedList::rename(int dorsal, const CapturedTime& now)
{
    catchUp();
    if (const RegistreArribada* listed = capturedFor(dorsal, now.time)) {
        times_[size_t(listed->numEntrada - 1)].dorsalEntrada = now.dorsal;
        isOutdated_ = true;
        removeMarks();
    }
}

/// The stored times as the file is to hold them.
std::vector<RegistreArribada> CapturedList::records() const
{
    std::vector<RegistreArribada> records(times_.begin(), times_.begin() + qptrdiff(stored_));
    for (const Due& due : dueElsewhere_) {
        RegistreArribada& time = records[size_t(due.numEntrada - 1)];
        RegistreArribada mark = time;
        mark.numEntrada *= -1;
        if (due.formerDorsal == 0) {
            time = mark;
        } else {
            time.dorsalEntrada = due.formerDorsal;
            records.push_back(mark);
        }
    }
    return records;
}

void CapturedList::settle()
{
    isOutdated_ = true;
    try {
        catchUp();
        due_.clear();
        removeMarks();
    } catch (const platform::Failure&) {
        // The riders have their times. The window tries again within a second, and says what is wrong.
        due_.clear();
    }
}

void CapturedList::removeMarks()
{
    // Later than the time itself, so that nobody waits at the line. Whoever corrects it needs longer.
    if (!isOutdated_ && std::exchange(isToSettle_, false))
        file_.settle();
    if (!isOutdated_ || !due_.empty() || !isStored())
        return;
    catchUp();
    const std::vector<RegistreArribada> records = this->records();
    const QByteArray bytes = file_.encoded(records);
    if (bytes.size() != bytes_.size()) {
        file_.rewrite(records);
    } else if (bytes != bytes_) {
        const auto firstMark = std::ranges::mismatch(bytes, bytes_).in1 - bytes.begin();
        const size_t first = size_t(firstMark) * records.size() / size_t(bytes.size());
        file_.remark(first, std::span(records).subspan(first));
        isToSettle_ = true;
    }
    bytes_ = bytes;
    isOutdated_ = false;
}

QString CapturedList::waiting() const
{
    QStringList names;
    const auto add = [&](const RegistreArribada& time) {
        names.append(time.dorsalEntrada > 0 ? QString::number(time.dorsalEntrada) : time.tempsEntrada);
    };
    if (isStored())
        for (const Due& due : due_)
            add(timeOf(due));
    else
        std::for_each(times_.begin() + qptrdiff(stored_), times_.end(), add);
    return names.join(", ");
}

QStringList CapturedList::lostOnLeaving(bool isShared) const
{
    QStringList lines;
    for (const RegistreArribada& time : times_)
        if (time.numEntrada > int(stored_) || (isShared && isIn(due_, time.numEntrada)))
            lines.append(QString("%1   %2").arg(time.dorsalEntrada).arg(time.tempsEntrada));
    return lines;
}

}
