#include "capture/reads/read_source.h"

#include "capture/reads/capture_files.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/text/codepage.h"
#include "platform/texts.h"

#include <QFile>

namespace capture {

namespace {

class ReadsTable : public ReadSource {
public:
    ReadsTable(const QString& path, const QString& table, const QStringList& columns)
        : table_(path, table, columns)
    {
    }

    News behind(int taken) override
    {
        const int count = table_.count();
        const bool isKnown = count == 0 || offered_ == count;
        if (count < taken || (count == taken && isKnown))
            return {count, {}, count < taken};
        // With the last row that was taken, which tells whether it is still the same table.
        const int known = std::min(taken, 1);
        std::vector<QStringList> rows = table_.rowsBehind(taken - known);
        if (rows.empty() || (known > 0 && offered_ == taken && rows.front() != last_))
            return {count, {}, true};
        offered_ = taken - known + int(rows.size());
        last_ = rows.back();
        rows.erase(rows.begin(), rows.begin() + known);
        return {offered_, rows};
    }

private:
    platform::ForeignTable table_;
    int offered_ = 0; ///< rows up to the last look
    QStringList last_; ///< of them
};

/// A text file with a line for each read. It remembers where the lines end that were taken, and what stands there.
class ReadsExport : public ReadSource {
public:
    explicit ReadsExport(QString path)
        : path_(std::move(path))
    {
    }

    News behind(int taken) override
    {
        QFile file(platform::realPath(path_));
        if (!file.exists())
            throw platform::Failure(text::documentMissing.with(path_));
        if (!file.open(QIODevice::ReadOnly))
            throw platform::Failure(text::fileNotReadable.with(path_, file.errorString()));

        if (offered_.lines == taken)
            taken_ = offered_;
        else if (taken_.lines != taken)
            taken_ = {};
        const bool isOther = !stillHolds(file, taken_);
        Mark mark = isOther ? Mark() : taken_;
        file.seek(mark.end);
        QByteArray rest = file.readAll();
        const QByteArray openLine = rest.sliced(rest.lastIndexOf('\n') + 1);
        rest.chop(openLine.size());

        qsizetype begin = 0;
        int skipped = 0;
        for (; mark.lines + skipped < taken && begin < rest.size(); ++skipped)
            begin = rest.indexOf('\n', begin) + 1;
        const int unread = int(QByteArrayView(rest).sliced(begin).count('\n'));
        if (isOther || mark.lines + skipped < taken)
            return {mark.lines + skipped + unread, {}, true};

        taken_ = mark.behind(QByteArrayView(rest).first(begin), skipped);
        offered_ = taken_.behind(QByteArrayView(rest).sliced(begin), unread);
        News news{.count = offered_.lines, .openLine = platform::fromWindows1252(openLine)};
        for (qsizetype end = 0; begin < rest.size(); begin = end + 1) {
            end = rest.indexOf('\n', begin);
            QString line = platform::fromWindows1252(QByteArrayView(rest).sliced(begin, end - begin));
            if (line.endsWith(u'\r'))
                line.chop(1);
            news.rows.push_back({line});
        }
        return news;
    }

private:
    /// The end of a line, and the bytes before it.
    struct Mark {
        int lines = 0;
        qint64 end = 0;
        QByteArray tail = {};

        Mark behind(QByteArrayView more, int moreLines) const
        {
            constexpr qsizetype longestTail = 200;
            return {lines + moreLines, end + more.size(),
                (tail + more.last(std::min(more.size(), longestTail)).toByteArray()).right(longestTail)};
        }
    };
    static bool stillHolds(QFile& file, const Mark& mark)
    {
        return file.seek(mark.end - mark.tail.size()) && file.read(mark.tail.size()) == mark.tail;
    }

    QString path_;
    Mark taken_;
    Mark offered_; ///< with the lines of the last look
};

bool holds(ReadSource& source, const CaptureState& counted)
{
    if (counted.taken == 0)
        return true;
    const std::vector<QStringList> rows = source.behind(counted.taken - 1).rows;
    return counted.canEndWith(rows.empty() ? QStringList() : rows.front());
}

}

std::unique_ptr<ReadSource> ReadSource::of(const TimingSystem& system, const QString& path)
{
    if (system.isExport())
        return std::make_unique<ReadsExport>(path);
    return std::make_unique<ReadsTable>(path, system.table, system.columns);
}

ReadsThere readsThere(const TimingSystem& system, const QString& path, QDate today, const CaptureState& counted,
    const std::vector<CaptureState>& countedByOthers)
{
    ReadsThere there;
    there.areOthers = !holds(*ReadSource::of(system, path), counted);
    for (const CaptureState& other : countedByOthers)
        if (other.taken > there.ofOtherRaces && holds(*ReadSource::of(system, path), other))
            there.ofOtherRaces = other.taken;
    if (!system.dayOf) {
        there.count = ReadSource::of(system, path)->behind(std::numeric_limits<int>::max()).count;
        return there;
    }
    there.haveDays = true;
    for (const QStringList& row : platform::ForeignTable(path, system.table, system.columns).rowsBehind(0)) {
        ++there.count;
        const QDate day = system.dayOf(row);
        there.haveDays = there.haveDays && day.isValid();
        if (day.isValid() && day < today)
            there.ofEarlierDays = there.count;
    }
    return there;
}

}
