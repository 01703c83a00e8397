#include "racedata/track/track_events.h"

#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/texts.h"
#include "racedata/track/event_entries.h"

#include <algorithm>

namespace racedata {

using common::RegistreCursa;

namespace {

constexpr qsizetype linesOfEach = 7;

bool isKey(const QString& text)
{
    return !text.isEmpty() && std::all_of(text.begin(), text.end(), [](QChar character) {
        return character == u'_' || (character.unicode() < 128 && character.isLetterOrNumber());
    });
}

}

TrackEvent TrackEvent::of(const QString& clau)
{
    const auto begins = [&](std::initializer_list<const char*> with) {
        return std::any_of(with.begin(), with.end(), [&](const char* start) { return clau.startsWith(start); });
    };
    return {clau, clau, {true, begins({"Pu", "S", "E"}), begins({"V", "Ke"}), begins({"S", "Ke"})}, {}};
}

TrackEvents TrackEvents::read(const QString& folder)
{
    const QStringList lines = platform::linesIn(platform::joined(folder, files::trackEvents));
    TrackEvents events;
    for (qsizetype line = 0; line < lines.size() && events.proves.size() < size_t(most); line += linesOfEach) {
        TrackEvent event{lines.value(line).trimmed(), lines.value(line + 1), {}, lines.value(line + 6)};
        for (size_t group = 0; group < event.puntua.size(); ++group)
            event.puntua[group] = lines.value(line + 2 + qsizetype(group)) == "S";
        if (isKey(event.clau))
            events.proves.push_back(event);
    }
    return events;
}

void TrackEvents::write(const QString& folder) const
{
    QStringList lines;
    for (const TrackEvent& event : proves) {
        lines << event.clau << event.titol;
        for (const bool scores : event.puntua)
            lines << (scores ? "S" : "N");
        lines << event.reserva;
    }
    platform::writeLines(platform::joined(folder, files::trackEvents), lines);
}

TrackEvents TrackEvents::with(const TrackEventCounts& counts) const
{
    TrackEvents events;
    for (size_t kind = 0; kind < counts.size(); ++kind)
        for (int number = 1; number <= counts[kind]; ++number) {
            const QString key = trackEventKinds()[kind].prefix + QString::number(number);
            const auto known
                = std::find_if(proves.begin(), proves.end(), [&](const TrackEvent& each) { return each.clau == key; });
            events.proves.push_back(known == proves.end() ? TrackEvent::of(key) : *known);
        }
    return events;
}

void renameEvent(const QString& folder, const QString& clau, const QString& titol)
{
    const QString path = platform::joined(folder, files::trackEvents);
    QStringList lines = platform::linesIn(path);
    if (lines.isEmpty() || lines.size() % linesOfEach != 0)
        throw platform::Failure(text::eventListCutShort.with(path));
    for (qsizetype line = 0; line < lines.size(); line += linesOfEach)
        if (lines[line].trimmed() == clau)
            lines[line + 1] = titol;
    platform::writeLines(path, lines);
}

TrackEventCounts trackEventCounts(const RegistreCursa& record)
{
    TrackEventCounts counts{};
    for (size_t kind = 0; kind < counts.size(); ++kind)
        counts[kind] = std::max(0, record.*trackEventKinds()[kind].nombre);
    return counts;
}

QStringList countedEvents(const common::Race& race)
{
    if (!race.isTrackMeeting())
        return {};
    struct Group {
        QStringList events;
        QSet<int> riders;
    };
    std::array<Group, trackGroups.size()> groups;
    for (const TrackEvent& event : TrackEvents::read(race.folder()).proves) {
        const QSet<int> riders = ridersWithPartners(race.database(), event.clau, {"retirat=''", {}});
        for (size_t group = 0; group < groups.size(); ++group)
            if (event.puntua[group] && !riders.empty()) {
                groups[group].events.append(event.titol.trimmed());
                groups[group].riders += riders;
            }
    }
    QStringList lines;
    QSet<int> ranked;
    for (size_t group = 0; group < groups.size(); ++group) {
        const qsizetype before = ranked.size();
        ranked += groups[group].riders;
        if (ranked.size() > before)
            lines.append(trackGroups[group] + (": " + groups[group].events.join(", ")));
    }
    return lines;
}

QStringList eventTables(const common::Race& race)
{
    QStringList tables;
    if (race.isTrackMeeting())
        for (const TrackEvent& event : TrackEvents::read(race.folder()).proves)
            if (const QString table = event.clau.trimmed(); race.database().hasTable(table))
                tables.append(table);
    return tables;
}

}
