#include "track/tournament/round_sheets.h"

#include "platform/text/numbers.h"
#include "printing/report_lines.h"
#include "track/texts.h"

#include <span>

namespace track {

using printing::blanks;

namespace {

const QString sprintRule(59, u'_');
const QString keirinRule(56, u'_');
constexpr int sprintWidth = 25;
constexpr int keirinWidth = 50;

QString bibCell(int dorsal, int width)
{
    return platform::numberOrNothing(dorsal).rightJustified(width);
}

QString placeHead(qsizetype place, int width)
{
    return (QString::number(place) + "ª").rightJustified(width);
}

QString riderPiece(const Seed& rider, int width)
{
    return (rider.dorsal ? bibCell(rider.dorsal, 4).right(4) + " - " + rider.name : QString())
        .leftJustified(width, u' ', true);
}

QStringList matchBlock(const Match& match, RoundSheet sheet)
{
    const QString first = riderPiece(match.riders[0], sprintWidth);
    const QString second = riderPiece(match.riders[1], sprintWidth);
    if (sheet == RoundSheet::start)
        return {blanks(30) + " 1ª  -  2ª  -  Des.    " + text::winnerColumn, first,
            second + "     ___ -  ___  -  ____    _____", sprintRule};
    return {"", first, second + blanks(19) + text::winnerOfMatch + " : " + match.winnerText(), sprintRule};
}

/// The places stand side by side: their heads on the first line, the bibs on the third, or on the last of a short heat.
QStringList heatBlock(const Round& round, int heat, RoundSheet sheet)
{
    QStringList riders;
    QString heads = blanks(3);
    QString results = blanks(3);
    for (auto [line, end] = round.linesOf(heat); line < end; ++line) {
        riders << riderPiece(round.lines[line].rider, sprintWidth);
        heads += placeHead(riders.size(), 7);
        results += sheet == RoundSheet::start ? QString("   ____") : bibCell(round.lines[line].finisher, 7);
    }
    while (riders.size() < 2)
        riders << blanks(sprintWidth);
    riders.front() += heads;
    riders[std::min<qsizetype>(2, riders.size() - 1)] += results;
    return QStringList{""} << riders << sprintRule;
}

/// By their places, which count on from the heats before; behind them whoever has none.
QStringList keirinResults(std::span<const HeatLine> heat, qsizetype placesBefore)
{
    QStringList placed, others;
    for (const HeatLine& place : heat) {
        const auto finisher
            = std::ranges::find(heat, place.finisher, [](const HeatLine& line) { return line.rider.dorsal; });
        if (place.finisher > 0 && finisher != heat.end())
            placed << riderPiece(finisher->rider, keirinWidth) + placeHead(placesBefore + (&place - heat.data()) + 1, 3)
                    + bibCell(place.finisher, 5);
        if (std::ranges::count(heat, place.rider.dorsal, &HeatLine::finisher) == 0)
            others << riderPiece(place.rider, keirinWidth);
    }
    return placed + others;
}

}

QStringList escriuFullDuels(const QString& heading, const Round& round, RoundSheet sheet)
{
    QStringList lines = {heading, "", round.plan.title, sprintRule};
    for (const Match& match : round.matches)
        lines << matchBlock(match, sheet);
    for (int heat = 0; heat < round.plan.heats.count; ++heat)
        lines << heatBlock(round, heat, sheet);
    return lines;
}

QStringList escriuFullKeirin(const QString& heading, const Round& round, KeirinPhase phase, RoundSheet sheet)
{
    const bool isStart = sheet == RoundSheet::start;
    const QString title = text::keirinRound.with(round.plan.code.number) + " KEIRIN" + wordsOf(phase);
    QStringList lines = {heading, (isStart ? "Orden : " : "Clasificación : ") + title, keirinRule, ""};
    for (int heat = 0; heat < round.plan.heats.count; ++heat) {
        const auto [first, end] = round.linesOf(heat);
        const std::span heatLines(round.lines.begin() + qptrdiff(first), round.lines.begin() + qptrdiff(end));
        if (isStart)
            for (const HeatLine& line : heatLines)
                lines << riderPiece(line.rider, keirinWidth) + "_____";
        else
            lines << keirinResults(heatLines, phase == KeirinPhase::final ? qsizetype(first) : 0);
        lines << keirinRule << "";
    }
    return lines;
}

}
