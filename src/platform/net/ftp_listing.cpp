#include "platform/net/ftp_listing.h"

#include "platform/text/codepage.h"

#include <QLocale>
#include <QRegularExpression>

#include <optional>

namespace platform {

namespace {

/// "type=file;size=1536;modify=20240501100000; name"
std::optional<RemoteFile> ofFacts(const QString& line)
{
    const QString facts = line.section(u' ', 0, 0).toLower();
    const auto fact
        = [&](const QString& name) { return (';' + facts).section(';' + name + '=', 1).section(u';', 0, 0); };
    const QString type = fact("type");
    if (type.isEmpty() || type == "cdir" || type == "pdir")
        return {};
    return RemoteFile{line.section(u' ', 1), type == "dir", fact("size").toLongLong(),
        QDateTime::fromString(fact("modify").left(14), "yyyyMMddHHmmss")};
}

/// "-rw-r--r-- 1 owner group 1536 May 01 10:00 name", with the year in place of the hour for old files
std::optional<RemoteFile> ofUnix(const QString& line, QDate today)
{
    static const QRegularExpression form(R"(^([-dl])\S{9}.*?\s(\d+) (\w{3}) +(\d\d?) +(\d\d?:\d\d|\d{4}) (.+)$)");
    const auto part = form.match(line);
    if (!part.hasMatch())
        return {};
    const auto dayIn = [&](int year) {
        return QDate(year, QLocale::c().toDate(part.captured(3), "MMM").month(), part.captured(4).toInt());
    };
    const QTime hour = QTime::fromString(part.captured(5), "H:mm");
    const bool lastYear = dayIn(today.year()) > today.addDays(1);
    const QDate day = dayIn(hour.isValid() ? today.year() - lastYear : part.captured(5).toInt());
    // A link, such as "www -> public_html", mostly leads to a folder.
    const bool isLink = part.captured(1) == "l";
    return RemoteFile{isLink ? part.captured(6).section(" -> ", 0, 0) : part.captured(6), part.captured(1) != "-",
        part.captured(2).toLongLong(), QDateTime(day, hour.isValid() ? hour : QTime(0, 0))};
}

/// "05-01-24  10:00AM  <DIR>  name", with the size in place of "<DIR>" for files
std::optional<RemoteFile> ofDos(const QString& line)
{
    static const QRegularExpression form(R"(^(\d\d)-(\d\d)-\d{0,2}(\d\d) +(\d\d:\d\d[AP]M) +(<DIR>|\d+) +(.+)$)");
    const auto part = form.match(line);
    if (!part.hasMatch())
        return {};
    const QDate day(2000 + part.captured(3).toInt(), part.captured(1).toInt(), part.captured(2).toInt());
    return RemoteFile{part.captured(6), part.captured(5) == "<DIR>", part.captured(5).toLongLong(),
        QDateTime(day, QLocale::c().toTime(part.captured(4), "hh:mmAP"))};
}

}

std::vector<RemoteFile> filesOfListing(const QByteArray& listing, QDate today)
{
    std::vector<RemoteFile> files;
    for (const QString& line : fromForeignCode(listing).remove(u'\r').split(u'\n'))
        for (const auto& file : {ofFacts(line), ofUnix(line, today), ofDos(line)})
            if (file && file->name != "." && file->name != "..") {
                files.push_back(*file);
                break;
            }
    return files;
}

}
