#include "timetrial/reports/start_sheets.h"

#include "common/race/start_file.h"
#include "common/values/names.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "printing/print_language.h"
#include "printing/report_lines.h"
#include "timetrial/start/start_data.h"
#include "timetrial/start/starts_by_clock.h"
#include "timetrial/texts.h"
#include "timetrial/under_way.h"

#include <algorithm>

namespace timetrial {

using common::Title;
using printing::fittedLeft;

namespace {

struct Heading {
    std::vector<std::pair<Title, int>> titles; ///< each with the position at which it begins, from 1
    int rule;
};

Heading headingOf(Sheet sheet, bool ofTeams)
{
    using enum Title;
    // clang-format off
    if (ofTeams && sheet == Sheet::starts)
        return {{{orderColumn, 2}, {startColumn, 8}, {clubAndSponsorColumn, 18}, {hourColumn, 51}}, 62};
    if (ofTeams)
        return {{{orderColumn, 2}, {clubAndSponsorColumn, 8}, {arrivalColumn, 43}, {startOnArrivalSheet, 59}, {timeOnArrivalSheet, 71}}, 81};
    if (sheet == Sheet::starts)
        return {{{orderColumn, 2}, {hourColumn, 8}, {bibColumn, 19}, {nameColumn, 24}, {categoryColumn, 46}, {sponsorColumn, 52}, {startColumn, 79}}, 85};
    if (sheet == Sheet::notClassified)
        return {{{orderColumn, 2}, {bibColumn, 10}, {nameColumn, 14}, {categoryColumn, 36}, {sponsorColumn, 42}}, 63};
    return {{{orderColumn, 2}, {bibColumn, 10}, {nameColumn, 14}, {categoryColumn, 36}, {sponsorColumn, 42},
        {arrivalColumn, 69}, {startOnArrivalSheet, 83}, {timeOnArrivalSheet, 97}}, 107};
    // clang-format on
}

QString titleLine(const Heading& heading, const common::PrintTitles& titles)
{
    std::vector<printing::ReportColumn> columns;
    for (const auto& [title, begins] : heading.titles) {
        if (!columns.empty())
            columns.back().stop = begins - 1;
        columns.push_back({titles[title]});
    }
    return printing::posaColumnes(1, columns);
}

QString figure(int number, int width)
{
    return "  " + QString::number(number).rightJustified(width);
}

QString whoIs(const Trial& trial, const Starter& starter)
{
    if (trial.isOfTeams())
        return "  " + fittedLeft(starter.name(), 33);
    return figure(starter.dorsal, 4) + "  " + fittedLeft(common::printedName(starter), 20) + "  "
        + starter.categoria.rightJustified(5) + u' ' + fittedLeft(starter.publicitat, 25);
}

const QString blankTime = "  __:__:__-___";

RaceTime plannedZero(const DadesCRI& data)
{
    return data.horaPrimeraSortida.value_or(RaceTime()) - data.firstStart();
}

/// The hour at which the race clock reads 0. Once it runs the riders leave by it, and not by the hour that was planned:
/// but a clock that was only tried before says nothing.
RaceTime zeroHour(const Trial& trial, const DadesCRI& data)
{
    constexpr RaceTime day = RaceTime::ofSeconds(24 * 3600), hour = RaceTime::ofSeconds(3600);
    const RaceTime planned = plannedZero(data);
    const auto started = clockStartOfToday(trial);
    if (!started)
        return planned;
    const RaceTime zero = started->zeroHour();
    if (!data.sortidaHoraRavod) {
        const RaceTime firstLeaves = zero + earliestStart(trial), minute = RaceTime::ofSeconds(60);
        return firstLeaves + minute < data.horaPrimeraSortida.value_or(RaceTime()) ? planned : zero;
    }
    // It reads the hour, some minutes before this computer or behind it, at midnight too.
    for (const RaceTime near : {zero - day, zero, zero + day})
        if ((near - planned).magnitude() <= hour)
            return near;
    return planned;
}

/// On paper neither the few seconds of a finger count, nor the minutes between this computer and a chronometer that
/// reads the hour. Nothing where no hour was planned, and no clock tells it.
std::optional<RaceTime> zeroHourOnPaper(const Trial& trial, const DadesCRI& data)
{
    if (!data.horaPrimeraSortida && (data.sortidaHoraRavod || !clockStartOfToday(trial)))
        return {};
    const RaceTime smallest = RaceTime::ofSeconds(data.sortidaHoraRavod ? 5 * 60 : 5);
    const RaceTime zero = zeroHour(trial, data), planned = plannedZero(data);
    return (zero - planned).magnitude() > smallest ? zero : planned;
}

QString startLine(const Trial& trial, const Starter& starter, std::optional<RaceTime> zeroHour)
{
    if (trial.track())
        return "    ___:___:___-____" + whoIs(trial, starter);
    const auto column
        = [](std::optional<RaceTime> time) { return (time ? "  " + time->text() : QString()).leftJustified(10); };
    const auto start = starter.start(trial.serieActual());
    const auto hour = start && zeroHour ? std::optional(*zeroHour + *start) : std::nullopt;
    return column(hour) + whoIs(trial, starter) + column(start);
}

QString arrivalLine(const Trial& trial, const Starter& starter)
{
    const racedata::TimingPoint finish{trial.serieActual()};
    const auto reading
        = [](std::optional<RaceTime> time) { return time ? "  " + time->textWithThousandths() : blankTime; };
    const auto time = starter.time(finish);
    return whoIs(trial, starter)
        + (trial.track() ? QString() : reading(starter.arrival(finish)) + reading(starter.start(finish.serie)))
        + (time ? "  " + time->text() + u'-' + QString::number(time->fraction()).rightJustified(3, u'0') : blankTime);
}

/// Of the riders also those outside the start list, who come first.
std::vector<Row> notClassified(const Trial& trial)
{
    const int serie = trial.serieActual();
    const auto hasPlace = [serie](const Starter& starter) {
        if (serie > 0) // who withdrew after a run of a downhill has its time
            return starter.time({serie}).has_value();
        const bool hasFinished = starter.time({}) || starter.arribada > 0; // the finish may have placed him without one
        return hasFinished && racedata::hasCrossedTheLine(starter.retirat);
    };
    const bool onlyStarters = trial.isOfTeams() || trial.track();
    std::vector<Row> rows;
    for (size_t index = 0; index < trial.starters().size(); ++index)
        if (const Row row = trial.row(index); !hasPlace(*row) && (!onlyStarters || row->order(serie) > 0))
            rows.push_back(row);
    std::stable_sort(
        rows.begin(), rows.end(), [&](const Row& a, const Row& b) { return a->order(serie) < b->order(serie); });
    return rows;
}

}

QStringList llistatSortidaCRI(const Trial& trial, Sheet sheet, const QString& title, const common::PrintTitles& titles)
{
    const auto rows = sheet == Sheet::notClassified ? notClassified(trial) : trial.startsInTurn();
    if (rows.empty())
        return {};

    const Heading heading = headingOf(sheet, trial.isOfTeams());
    const QString rule = printing::posaGuions(1, heading.rule);
    QStringList lines;
    if (const auto& event = trial.track()) {
        const QString distance = event->distance().isEmpty() ? QString() : " (" + event->distance() + u')';
        lines = {u' ' + titles[Title::trackEventOnSheet] + event->title + distance, ""};
    } else {
        lines = {u' ' + title, "", u' ' + trial.race().record().titolCursa, "", titleLine(heading, titles), rule};
    }

    const auto zero = zeroHourOnPaper(trial, DadesCRI::read(trial));
    const racedata::StartGroups groups = sheet == Sheet::notClassified ? racedata::StartGroups() : startGroups(trial);
    // Of a group somebody may have got another start, alone.
    const auto nextLeavesApart = [&, serie = trial.serieActual()](size_t place) {
        const auto start = rows[place]->start(serie);
        const auto next = place + 1 < rows.size() ? rows[place + 1]->start(serie) : std::nullopt;
        return start && next && start != next;
    };
    int leftInGroup = groups.firstSize(rows.size());
    for (size_t place = 0; place < rows.size(); ++place) {
        const Starter& starter = *rows[place];
        const QString order = figure(starter.order(trial.serieActual()), 3);
        if (sheet == Sheet::starts)
            lines.append(order + startLine(trial, starter, zero));
        else
            lines.append(order + (sheet == Sheet::arrivals ? arrivalLine(trial, starter) : whoIs(trial, starter)));
        if (groups.size > 0 && (--leftInGroup == 0 || nextLeavesApart(place))) {
            lines.append(rule);
            leftInGroup = groups.size;
        }
    }
    return lines << "";
}

void writeStartClockFiles(const Trial& trial, const QString& drive)
{
    const DadesCRI data = DadesCRI::read(trial);
    std::vector<common::RegistreSortidaCRI> riders;
    QStringList withoutStart;
    const std::vector<Row> list = trial.startsInTurn(); // the start clock waits for one after the other
    // Its zero is the first start, which may have been put before the hour of the race.
    const RaceTime zero = std::min(earliestStart(trial), data.firstStart());
    for (const Row& row : list) {
        const auto start = row->start(trial.serieActual());
        riders.push_back({row->dorsal, row->nom, row->cognom1, row->cognom2, row->categoria, row->club, row->publicitat,
            start ? (*start - zero).text() : QString()});
        if (!start)
            withoutStart.append(QString::number(row->dorsal));
    }
    if (riders.empty())
        throw platform::Failure(text::nobodyInStartOrder);
    if (!withoutStart.isEmpty())
        throw platform::Failure(text::bibsWithoutStart.with(withoutStart.join(", ")));

    const racedata::StartIntervals intervals = data.intervals(trial);
    common::writeStartOrder(platform::joined(drive, common::startOrderName), riders);
    constexpr RaceTime day = RaceTime::ofSeconds(24 * 3600);
    const RaceTime hour = zeroHour(trial, data) + zero;
    common::writeStartHour(platform::joined(drive, common::startHourName),
        {hour < day ? hour : hour - day, intervals.interval, intervals.lastRiders, intervals.lastInterval});
    platform::writeLines(platform::joined(trial.race().installation().folders().impresio, startSheetFile),
        llistatSortidaCRI(trial, Sheet::starts, {}, printing::carregaIdiomaImpresio(trial.race())));
}

}
