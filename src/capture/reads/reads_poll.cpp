#include "capture/reads/reads_poll.h"

#include "capture/texts.h"
#include "platform/files/paths.h"
#include "platform/tables/presence.h"

#include <algorithm>

namespace capture {

using namespace std::chrono_literals;

namespace {

/// Around midnight, too. Those without a time come first.
void sortByTime(std::vector<ChipRead>& reads)
{
    constexpr qint64 day = common::wholeDay.thousandths();
    const auto timed = std::ranges::find_if(reads, [](const ChipRead& read) { return read.time.has_value(); });
    if (timed == reads.end())
        return;
    const qint64 halfADayBefore = timed->time->thousandths() - day / 2;
    std::ranges::stable_sort(reads, {},
        [&](const ChipRead& read) { return read.time ? (read.time->thousandths() - halfADayBefore + day) % day : -1; });
}

/// Of outside programs nobody knows. Ours is present beside its reads while it is linked to the decoder.
bool canGrow(const Connection& connection)
{
    return connection.system != System::decoderLink
        || platform::Presence(platform::folderOf(connection.reads)).isShared();
}

}

ReadsPoll::ReadsPoll(Connection connection)
    : connection_(std::move(connection))
    , system_(timingSystem(connection_.system))
    , state_(CaptureState::read(connection_.state))
    , source_(ReadSource::of(system_, connection_.reads))
{
}

void ReadsPoll::look(std::chrono::milliseconds now)
{
    constexpr auto longestAnswer = 10s;
    if (isLooking() && now - lookedAt_ > longestAnswer)
        setProblem(text::readsDoNotAnswer.with(connection_.reads));
    if (isLooking() || !waiting_.empty())
        return;
    lookedAt_ = now;
    errands_.run(
        [source = source_, taken = state_.taken, connection = connection_] {
            ReadSource::News news = source->behind(taken);
            news.canGrow = canGrow(connection);
            return news;
        },
        [this, now](const ReadSource::News& news) { take(news, now); },
        [this](const QString& failure) { setProblem(failure); });
}

QString ReadsPoll::problemOf(const ReadSource::News& news, std::chrono::milliseconds now)
{
    const bool isLastLeftOut = staysOpen(news.openLine, now);
    if (news.isOther)
        return text::readsWereReplaced.with(news.count, state_.taken);
    if (!news.canGrow)
        return text::decoderIsNotLinked;
    return isLastLeftOut ? text::lastReadHasNoEnd.with(news.openLine) : QString();
}

/// No program pauses so long within a read: this one comes only when the next is written.
bool ReadsPoll::staysOpen(const QString& line, std::chrono::milliseconds now)
{
    constexpr auto longestPause = 5s;
    if (std::exchange(openLine_, line) != line)
        openSince_ = now;
    return now - openSince_ >= longestPause && !line.isEmpty() && system_.readOf({line}, connection_.rules).time;
}

void ReadsPoll::take(const ReadSource::News& news, std::chrono::milliseconds now)
{
    setProblem(problemOf(news, now));
    if (news.rows.empty())
        return;
    if (connection_.settling.count() > 0 && !settledAt_)
        settledAt_ = now + connection_.settling;
    if (settledAt_ && now < *settledAt_) {
        Q_EMIT changed();
        return;
    }
    settledAt_.reset();
    for (const QStringList& row : news.rows)
        waiting_.push_back(system_.readOf(row, connection_.rules));
    arrived_ = state_;
    arrived_.add(news.rows);
    // Only these: a late read must not push aside one that was taken before.
    if (state_.inTimeOrder)
        sortByTime(waiting_);
    Q_EMIT changed();
    Q_EMIT readsCame();
}

void ReadsPoll::took(int count)
{
    waiting_.erase(waiting_.begin(), waiting_.begin() + count);
    if (!waiting_.empty())
        return;
    state_ = arrived_;
    state_.write(connection_.state);
}

void ReadsPoll::setProblem(const QString& problem)
{
    if (std::exchange(problem_, problem) != problem)
        Q_EMIT changed();
}

}
