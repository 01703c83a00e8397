#include "setup/series/series_prizes.h"

#include "platform/files/paths.h"
#include "setup/texts.h"
#include "stored/texts.h"

namespace setup {

namespace {

/// In the order of `racedata::Special`.
constexpr std::array specialTables = {text::regularitat, text::muntanya, text::metesVolants556,
    text::esprintsEspecials557, text::interVolta534, text::classificacioEspecial};

}

QStringList tablesOfMarked(const SeriesEntries& entries, const QString& folder)
{
    const PrizeList stored = PrizeList::read(folder).value_or(PrizeList());
    const auto nameOf = [&](SeriesEntries::Row row, const platform::Text& number) {
        const SeriesEntries::Jersey& jersey = entries.jerseys[row];
        if (jersey.isOn && !jersey.name.isEmpty())
            return jersey.name;
        const auto numbered
            = std::ranges::find_if(stored.taules, [&](const PrizeTable& table) { return table.isCalled(number); });
        return numbered == stored.taules.end() ? QString(number) : numbered->nom;
    };
    return {nameOf(SeriesEntries::ofMarked1, text::primerClassificat1),
        nameOf(SeriesEntries::ofMarked2, text::primerClassificat2)};
}

PrizeList seriesPrizeList(const QString& folder, common::RaceCategory category, const QStringList& marked)
{
    const auto stored = PrizeList::read(folder);
    PrizeList list = stored.value_or(PrizeList());
    if (!stored || calculaTotalPremis(folder) == 0) {
        list = PrizeList::usual(category);
        for (const platform::Text& name : specialTables)
            list.taules.push_back({name.trimmed(), {}});
    }
    list.adaptTo(category, folder);
    std::erase_if(list.taules, [&](const PrizeTable& table) { return marked.contains(table.nom); });
    for (const QString& name : marked)
        if (qsizetype(list.taules.size()) < PrizeList::most)
            list.taules.push_back({name, {}});
    return list;
}

std::optional<Scale> prizeScale(const QString& folder, const QString& name)
{
    if (!platform::faultOfFileName(name).isEmpty())
        return {};
    auto scale = Scale::read(PrizeTable{name, {}}.scaleFile(folder));
    return scale && !scale->places.empty() ? scale : std::nullopt;
}

std::optional<Scale> prizeScale(const QString& folder, racedata::Special kind)
{
    const platform::Text& name = specialTables[size_t(kind)];
    for (const auto language : {platform::language(), platform::Language::catalan, platform::Language::spanish})
        if (auto scale = prizeScale(folder, name.in(language)))
            return scale;
    return {};
}

}
