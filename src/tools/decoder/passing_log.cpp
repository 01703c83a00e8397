#include "tools/decoder/passing_log.h"

#include "common/stored_names.h"
#include "platform/files/paths.h"
#include "platform/tables/database.h"
#include "tools/fixed_columns.h"

namespace tools {

BibsOfTransponders obreBaseCursa(const QString& raceFolder)
{
    const platform::Database race(
        platform::joined(raceFolder, files::raceDatabase), platform::Database::Mode::readOnly);
    BibsOfTransponders bibs;
    // Backwards, so that of two riders with one transponder the first stays.
    race.each("SELECT dorsal, nTransponder FROM master WHERE nTransponder <> '' ORDER BY id DESC", {},
        [&](const platform::Row& rider) {
            bibs[rider.text("nTransponder").trimmed().toLower()] = rider.number("dorsal");
        });
    bibs.remove({});
    return bibs;
}

QString NumberedPassing::line() const
{
    return inColumn(number) + "- " + inColumn(bib ? QString::number(*bib) : QString(), 4) + "  "
        + inColumn(read.trans, 8) + "  " + read.tiempo.textWithThousandths();
}

NumberedPassing PassingLog::tractaPas(const capture::DecodedPassing& passing, QTime arrival)
{
    const auto rider = bibs.constFind(passing.code.trimmed().toLower());
    return {++count, rider == bibs.cend() ? std::nullopt : std::optional(*rider),
        {passing.code.isEmpty() ? "-ERROR-" : passing.code,
            passing.clock ? capture::timeOfDay(*passing.clock, correction) : common::RaceTime(arrival)}};
}

}
