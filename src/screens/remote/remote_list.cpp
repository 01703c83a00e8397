#include "screens/remote/remote_list.h"

#include "common/values/times.h"
#include "platform/failure.h"
#include "screens/texts.h"

namespace screens {

using common::RaceTime;

namespace {

/// "+1:05"; nothing for the first, and for riders who have ridden fewer laps in less time.
QString gapTo(const QString& first, const QString& time)
{
    const auto leader = RaceTime::stored(first), own = RaceTime::stored(time);
    if (first.isEmpty() || time.isEmpty() || !leader || !own || *own <= *leader)
        return {};
    QString gap = (*own - *leader).text();
    while (gap.size() > 1 && (gap[0] == u'0' || gap[0] == u':'))
        gap.remove(0, 1);
    return u'+' + gap;
}

}

bool RemoteList::poll()
{
    try {
        const auto settings = DatPantalla::read(folder_);
        const bool beginsAnew = settings && (settings->avisActualitzar || !hasSettings_);
        const std::vector<RegistrePantalla> rows = remoteRows(folder_).read();
        if (DatPantalla::read(folder_) != settings)
            return false; // the rows may already be those of the new ones
        const size_t shown = rows_.size();
        if (beginsAnew) {
            settings_ = *settings;
            hasSettings_ = true;
            rows_.clear();
            taken_ = 0;
        }
        takeNew(rows);
        if (beginsAnew && settings->avisActualitzar)
            settings->takeFlagBack(folder_);
        return beginsAnew || rows_.size() != shown;
    } catch (const platform::Failure&) {
        return false; // the drive is gone, and may be back at the next look
    }
}

void RemoteList::takeNew(const std::vector<RegistrePantalla>& rows)
{
    const common::CategorySet chosen = common::CategorySet::parse(settings_.categoriesPantalla);
    for (; taken_ < rows.size(); ++taken_)
        if (settings_.categoriesPantalla.isEmpty() || chosen.contains(rows[taken_].categoria))
            rows_.push_back(rows[taken_]);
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
    for (const RegistrePantalla& rider : rows_) {
        ScreenRow row{{QString::number(table.rows.size() + 1), QString::number(rider.dorsal),
            QString(rider.cognomNom).replace(u',', ", "),
            rider.clascat > 0 ? QString::number(rider.clascat) : QString(), rider.categoria}};
        if (isWide)
            row.cells << rider.publicitat;
        row.cells << rider.temps;
        if (isWide)
            row.cells << gapTo(rows_.front().temps, rider.temps);
        if (table.rows.empty())
            row.mark = ScreenRow::Mark::leader;
        table.rows.push_back(std::move(row));
    }
    return table;
}

}
