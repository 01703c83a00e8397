#include "capture/reads/read_source.h"

#include "capture/reads/timing_systems.h"
#include "platform/codepage.h"
#include "platform/failure.h"
#include "platform/paths.h"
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
        if (count <= taken)
            return {count, {}, count < taken};
        News news{0, table_.rowsBehind(taken)};
        news.count = taken + int(news.rows.size());
        return news;
    }

private:
    platform::ForeignTable table_;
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

        const bool isOther = !stillHolds(file, mark_);
        Mark mark = isOther || mark_.lines > taken ? Mark() : mark_;
        file.seek(mark.end);
        QByteArray rest = file.readAll();
        rest.truncate(rest.lastIndexOf('\n') + 1);

        qsizetype begin = 0;
        for (; mark.lines < taken && begin < rest.size(); ++mark.lines)
            begin = rest.indexOf('\n', begin) + 1;
        if (isOther || mark.lines < taken)
            return {mark.lines + int(rest.sliced(begin).count('\n')), {}, true};

        if (begin > 0) {
            const qsizetype kept = std::min(begin, longestTail);
            mark.tail = rest.mid(begin - kept, kept);
            mark.end += begin;
        }
        mark_ = mark;
        News news{taken};
        for (qsizetype end = 0; begin < rest.size(); begin = end + 1) {
            end = rest.indexOf('\n', begin);
            QString line = platform::fromWindows1252(QByteArrayView(rest).sliced(begin, end - begin));
            if (line.endsWith(u'\r'))
                line.chop(1);
            news.rows.push_back({line});
        }
        news.count += int(news.rows.size());
        return news;
    }

private:
    static constexpr qsizetype longestTail = 200;

    struct Mark {
        int lines = 0;
        qint64 end = 0;
        QByteArray tail = {}; ///< the bytes before the end
    };
    static bool stillHolds(QFile& file, const Mark& mark)
    {
        return file.seek(mark.end - mark.tail.size()) && file.read(mark.tail.size()) == mark.tail;
    }

    QString path_;
    Mark mark_;
};

}

std::unique_ptr<ReadSource> ReadSource::of(const TimingSystem& system, const QString& path)
{
    if (system.isExport())
        return std::make_unique<ReadsExport>(path);
    return std::make_unique<ReadsTable>(path, system.table, system.columns);
}

int countOfReads(const TimingSystem& system, const QString& path)
{
    return ReadSource::of(system, path)->behind(std::numeric_limits<int>::max()).count;
}

}
