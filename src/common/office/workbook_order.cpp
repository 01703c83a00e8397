#include "common/office/workbook_order.h"

#include "common/texts.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/codepage.h"
#include "platform/text/numbers.h"

#include <QDateTime>
#include <QFileInfo>

namespace common {

void WorkbookOrder::writeSource(const QStringList& lines)
{
    platform::writeRenewable(source, platform::bytesOf(lines));
    if (!platform::fitsWindows1252(lines.join(u' ')))
        sourceLines = lines;
}

WorkbookHandOff::WorkbookHandOff(const QString& programFolder)
    : file_(platform::joined(programFolder, "directori.txt"))
    , lines_(platform::joined(programFolder, "directori.utf8"))
    , mark_(platform::joined(programFolder, "directori.pendent"))
{
}

bool WorkbookHandOff::isUnread() const
{
    constexpr qint64 patience = 10;
    const QFileInfo mark(platform::realPath(mark_));
    return mark.exists() && std::abs(mark.lastModified().secsTo(QDateTime::currentDateTime())) < patience;
}

void WorkbookHandOff::write(const WorkbookOrder& order) const
{
    platform::writeLines(file_,
        {order.source, order.second, order.target, order.rows, platform::numberLine(order.laps), order.mode,
            order.distance});
    if (order.sourceLines.isEmpty())
        platform::removeFile(lines_);
    else
        platform::writeBytes(lines_, order.sourceLines.join(u'\n').toUtf8());
    platform::writeRenewable(mark_, {});
}

WorkbookOrder WorkbookHandOff::read() const
{
    const QStringList lines = platform::linesIn(file_);
    if (lines.size() < 6)
        throw platform::Failure(text::noWorkbookOrdered.with(file_));
    const auto sourceLines = platform::readBytes(lines_);
    return {lines[0], lines[1], lines[2], lines[3].trimmed(), int(platform::leadingNumber(lines[4])), lines[5],
        lines.value(6).trimmed(), sourceLines ? QString::fromUtf8(*sourceLines).split(u'\n') : QStringList()};
}

void WorkbookHandOff::markRead() const
{
    platform::removeFile(mark_);
}

}
