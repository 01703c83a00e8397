#include "timetrial/timing/captured_list.h"

#include "platform/failure.h"
#include "racedata/entries/registration.h"
#include "timetrial/texts.h"

#include <algorithm>

namespace timetrial {

CapturedList::CapturedList(platform::RecordFile<RegistreArribada> file)
    : file_(std::move(file))
{
    for (RegistreArribada record : file_.read()) {
        const bool isMark = record.numEntrada < 0;
        record.numEntrada = std::abs(record.numEntrada);
        const size_t known = isMark ? indexOf(record.numEntrada) : times_.size();
        if (isMark && !isDue(record.numEntrada))
            due_.push_back({record.numEntrada, known < times_.size() ? times_[known].dorsalEntrada : 0});
        if (known < times_.size()) {
            times_[known] = record;
            hasMarksBehind_ = true;
            continue;
        }
        if (isMark && !firstMark_)
            firstMark_ = times_.size();
        times_.push_back(record);
    }
    stored_ = times_.size();
}

size_t CapturedList::indexOf(int numEntrada) const
{
    return size_t(std::ranges::find(times_, numEntrada, &RegistreArribada::numEntrada) - times_.begin());
}

bool CapturedList::isDue(int numEntrada) const
{
    return std::ranges::count(due_, numEntrada, &Due::numEntrada) > 0;
}

void CapturedList::add(std::span<const CapturedTime> times, bool forRiders)
{
    for (const CapturedTime& captured : times) {
        const int dorsal = captured.dorsal <= racedata::highestBib ? captured.dorsal : 0;
        times_.push_back({int(times_.size()) + 1, dorsal, captured.time.textWithThousandths()});
        if (forRiders && dorsal > 0)
            due_.push_back({times_.back().numEntrada});
    }
}

void CapturedList::store()
{
    if (isStored())
        return;
    std::vector<RegistreArribada> records(times_.begin() + qptrdiff(stored_), times_.end());
    std::optional<size_t> firstMark = firstMark_;
    for (size_t i = 0; i < records.size(); ++i)
        if (isDue(records[i].numEntrada)) {
            records[i].numEntrada *= -1;
            firstMark = firstMark.value_or(stored_ + i);
        }
    file_.append(records);
    firstMark_ = firstMark;
    stored_ = times_.size();
}

void CapturedList::giveDorsal(int numEntrada, int dorsal)
{
    const size_t index = indexOf(numEntrada);
    if (index == times_.size())
        throw platform::Failure(text::capturedTimeIsGone);
    RegistreArribada& time = times_[index];
    if (index < stored_) {
        file_.append({-numEntrada, dorsal, time.tempsEntrada});
        hasMarksBehind_ = true;
    }
    if (!isDue(numEntrada))
        due_.push_back({numEntrada, time.dorsalEntrada});
    time.dorsalEntrada = dorsal;
}

void CapturedList::settle()
{
    due_.clear();
    try {
        removeMarks();
    } catch (const platform::Failure&) {
        // The riders have their times. The window tries again within a second, and says what is wrong.
    }
}

void CapturedList::removeMarks()
{
    if (!due_.empty() || !isStored())
        return;
    if (hasMarksBehind_)
        file_.rewrite(times_);
    else if (firstMark_)
        file_.remark(*firstMark_, std::span(times_).subspan(*firstMark_));
    hasMarksBehind_ = false;
    firstMark_.reset();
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

QStringList CapturedList::unstored() const
{
    QStringList lines;
    for (const RegistreArribada& time : std::span(times_).subspan(stored_))
        lines.append(QString("%1   %2").arg(time.dorsalEntrada).arg(time.tempsEntrada));
    return lines;
}

}
