#include "screens/remote/remote_list.h"

#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"
#include "racedata/ranking/ranking.h"
#include "screens/texts.h"

namespace screens {

namespace {

/// "+1:05"; nothing for the first, and for riders who have ridden fewer laps in less time.
QString gapTo(const QString& first, const QString& time)
{
    const QString gap = first.isEmpty() || time.isEmpty() ? QString() : racedata::Gap::between(first, time).text;
    return gap.isEmpty() ? QString() : u'+' + gap;
}

}

bool RemoteList::poll()
{
    try {
        if (!inTree_.isEmpty() && !platform::exists(remoteRows(folder_).path())
            && platform::exists(remoteRows(inTree_).path()))
            folder_ = inTree_;
        const auto file = remoteRows(folder_);
        const auto stored = DatPantalla::read(folder_);
        if (!platform::exists(file.path()))
            return false;
        std::vector<RegistrePantalla> rows = file.read();
        if (DatPantalla::read(folder_) != stored)
            return false; // the rows may be older than these settings
        DatPantalla settings = stored.value_or(settings_);
        settings.avisActualitzar = false;
        const bool isNew = settings != settings_ || rows != rows_;
        settings_ = std::move(settings);
        rows_ = std::move(rows);
        if (stored && stored->avisActualitzar)
            stored->takeFlagBack(folder_);
        return isNew;
    } catch (const platform::Failure&) {
        return false; // the drive is gone, and may be back at the next look
    }
}

ScreenTable RemoteList::table(bool isWide) const
{
    ScreenTable table{{{text::remotePlace, Part::place}, {text::remoteBib, Part::bib}, {text::remoteName, Part::name},
                          {text::remotePlaceInCategory, Part::figure}, {text::remoteCategory, Part::detail}},
        {}};
    if (isWide)
        table.columns.push_back({text::remoteClub, Part::detail});
    table.columns.push_back({text::remoteTime, Part::time});
    if (isWide)
        table.columns.push_back({text::remoteGap, Part::gap});
    const common::CategorySet chosen = common::CategorySet::parse(settings_.categoriesPantalla);
    QString leadersTime;
    for (const RegistrePantalla& rider : rows_) {
        if (!settings_.categoriesPantalla.isEmpty() && !chosen.contains(rider.categoria))
            continue;
        if (table.rows.empty())
            leadersTime = rider.temps;
        ScreenRow row{{QString::number(table.rows.size() + 1), QString::number(rider.dorsal),
            QString(rider.cognomNom).replace(u',', ", "), platform::numberOrNothing(rider.clascat), rider.categoria}};
        if (isWide)
            row.cells << rider.publicitat;
        row.cells << rider.temps;
        if (isWide)
            row.cells << gapTo(leadersTime, rider.temps);
        if (table.rows.empty())
            row.mark = ScreenRow::Mark::leader;
        table.rows.push_back(std::move(row));
    }
    return table;
}

}
