#include "timetrial/timing/left_out.h"

#include "timetrial/texts.h"

#include <algorithm>

namespace timetrial {

void LeftOut::add(Entry entry)
{
    entry.at = trial_.at();
    entry.time = timeOf(entry.dorsal);
    std::erase_if(all_, [&](const Entry& each) {
        return each.why == entry.why && each.at == entry.at && each.remark == entry.remark
            && shown(each) == shown(entry);
    });
    all_.push_back(std::move(entry));
}

void LeftOut::add(Why why, int dorsal, std::optional<RaceTime> typed)
{
    add(Entry{why, dorsal, typed});
}

void LeftOut::add(RaceTime typed)
{
    if (!all_.empty() && all_.back().why == Why::unknownBib && !all_.back().typed)
        all_.back().typed = typed;
    else
        add(Why::timeWithoutBib, 0, typed);
}

void LeftOut::addRemark(int dorsal, const QString& remark)
{
    add(Entry{Why::remark, dorsal, {}, remark});
}

void LeftOut::settle(RaceTime typed)
{
    std::erase_if(all_, [&](const Entry& each) { return each.typed == typed; });
}

void LeftOut::settle(int dorsal)
{
    std::erase_if(all_, [&](const Entry& each) { return dorsal > 0 && each.dorsal == dorsal; });
}

QStringList LeftOut::lines(int dorsalInWork)
{
    std::erase_if(
        all_, [this](const Entry& each) { return each.at == trial_.at() && each.time != timeOf(each.dorsal); });
    const auto told = [&](Why why) {
        QStringList shown;
        for (const Entry& each : all_)
            if (each.why == why && each.at == trial_.at()
                && (why != Why::bibWithoutTime || each.dorsal != dorsalInWork))
                shown.append(this->shown(each));
        return shown;
    };
    constexpr qsizetype mostNamed = 6; // the others follow when these have been put right
    QStringList lines;
    const std::pair<Why, const platform::Text&> others[] = {
        {Why::timeWithoutBib, text::rideNeedsBib},
        {Why::bibWithoutTime, text::bibGotNoTime},
        {Why::unknownBib, text::bibNotInStartOrder},
        {Why::listedForUnknownBib, text::timeOfUnknownBibStays},
    };
    for (const auto& [why, words] : others)
        if (QStringList shown = told(why); !shown.isEmpty()) {
            if (shown.size() > mostNamed)
                shown = QStringList("…") + shown.last(mostNamed);
            lines.append(words.with(shown.join(", ")));
        }
    if (std::ranges::any_of(all_, [this](const Entry& each) { return lacksSecondRun(each); }))
        lines.append(text::howToStartInSecondRun);
    // The window has room for four. The newest remark is always among them.
    const QStringList remarks = told(Why::remark);
    return remarks.last(std::min(remarks.size(), std::max(4 - lines.size(), qsizetype(1)))) + lines;
}

bool LeftOut::lacksSecondRun(const Entry& entry) const
{
    const bool isUnknown = entry.why == Why::unknownBib || entry.why == Why::listedForUnknownBib;
    return isUnknown && entry.at == trial_.at() && entry.at.serie == 2 && !trial_.starting(entry.dorsal)
        && std::ranges::count(trial_.starters(), entry.dorsal, &Starter::dorsal) > 0;
}

std::optional<RaceTime> LeftOut::timeOf(int dorsal) const
{
    const Row rider = trial_.starting(dorsal);
    return rider ? rider->time(trial_.at()) : std::nullopt;
}

QString LeftOut::shown(const Entry& entry) const
{
    if (entry.why == Why::remark)
        return entry.remark;
    if (!entry.typed)
        return QString::number(entry.dorsal);
    const QString time = trial_.shown(entry.typed);
    return entry.dorsal > 0 ? QString("%1 (%2)").arg(entry.dorsal).arg(time) : time;
}

}
