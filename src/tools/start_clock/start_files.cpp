#include "tools/start_clock/start_files.h"

#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"
#include "platform/texts.h"
#include "tools/texts.h"

namespace tools {

using platform::joined;

namespace {
// "RAVOD.dat" beside it is the stopwatch's.
constexpr auto lastStart = "RAVOD-salidas.dat";
}

StartFiles carregar(const QString& unitat)
{
    const auto hasHour = [](const QString& drive) { return platform::exists(joined(drive, common::startHourName)); };
    const QString drive = !hasHour(unitat) && hasHour("A:") ? "A:" : unitat;
    StartFiles found;
    const auto attempt = [&](const QString& name, auto read) {
        decltype(read(name)) content;
        try {
            if (!(content = read(joined(drive, name))))
                found.problems.append(text::documentMissing.with(joined(drive, name)));
        } catch (const platform::Failure& failure) {
            found.problems.append(failure.message());
        }
        return content;
    };
    found.start = attempt(common::startHourName, common::readStartHour);
    if (auto riders = attempt(common::startOrderName, common::readStartOrder))
        found.taulaSortida = std::move(*riders);
    if (!found.problems.empty())
        found.problems.prepend(
            text::startFilesComeFromTrial.with(text::desarLlistaSortidaProgramaSortidesRavod.trimmed()));
    return found;
}

void noteStart(const QString& programFolder, const QDateTime& tempsInicial, const QDateTime& zero)
{
    platform::makeFolder(programFolder);
    platform::writeLines(joined(programFolder, lastStart),
        {platform::numberLine(tempsInicial.time().msecsSinceStartOfDay() / 1000.0), zero.toString(Qt::ISODateWithMs)});
}

std::optional<QDateTime> notedZero(const QString& programFolder)
{
    const auto lines = platform::linesIn(joined(programFolder, lastStart));
    const auto zero = QDateTime::fromString(lines.value(1), Qt::ISODateWithMs);
    return zero.isValid() ? std::optional(zero) : std::nullopt;
}

}
