#include "track/tournament/formats.h"

#include "platform/text/numbers.h"
#include "track/texts.h"

namespace track {

using Kind = RoundCode::Kind;

RoundCode RoundCode::parse(const QString& text)
{
    if (text.isEmpty())
        return {};
    return {text.chopped(1).toInt(), Kind(text.back().unicode())};
}

QString Heats::text() const
{
    return QString("%1%2%3").arg(count).arg(size, 2, 10, QChar(u'0')).arg(first);
}

Heats Heats::parse(const QString& text)
{
    const auto number = [&](int from, int length) { return platform::parseWhole(text.mid(from, length)).value_or(0); };
    return {number(0, 1), number(1, 2), std::max(1, number(3, -1))};
}

const std::array<Format, 8>& formats()
{
    // clang-format off
    static const std::array<Format, 8> all = {{
        {text::formatWorlds, 24, {
            {"1A", text::openingOf24, 12, "1200"},
            {"2A", text::roundOf12, 6},
            {"3R", text::repechageOf6, 0, "2037", {2, 3, 7}},
            {"4A", text::worldsRoundOf8, 4},
            {"5A", text::roundOf4, 2},
            {"6F", text::roundOfFinals, 2}}},
        {text::formatWorldCup, 16, {
            {"1A", text::openingOf16, 8, "0800"},
            {"2A", text::roundOf8, 4},
            {"3A", text::roundOf4, 2},
            {"4F", text::roundOfFinals, 2}}},
        {text::formatOlympic, 18, {
            {"1A", text::openingOf18, 9, "0900"},
            {"2R", text::repechageOf9, 0, "303X", {3, 3, 10}},
            {"3A", text::roundOf12, 6},
            {"4R", text::repechageOf6, 0, "2037", {2, 3, 7}},
            {"5A", text::roundOf8, 4},
            {"6A", text::roundOf4, 2},
            {"7F", text::roundOfFinals, 2}}},
        {text::formatFederation, 12, {
            {"1R", text::openingOfFederation, 0, "4031", {4, 3, 1}},
            {"2X", text::heatFor9To12, 0, "104X", {1, 4, 9}},
            {"3X", text::heatFor5To8, 0, "1046", {1, 4, 5}},
            {"4A", text::roundOf4, 2},
            {"5F", text::roundOfFinals, 2}}},
        {text::formatQuarterFinals, 8, {
            {"1A", text::openingOf8, 4, "0400"},
            {"2A", text::roundOf4, 2},
            {"3F", text::roundOfFinals, 2}}},
        {text::formatSemifinals, 4, {
            {"1A", text::openingOf4, 2, "0200"},
            {"2F", text::roundOfFinals, 2}}},
        {text::formatFinalsOfFour, 4, {{"1F", text::directFinalsOf4, 2, "0200"}}},
        {text::formatFinalOfTwo, 2, {{"1F", text::directFinalOf2, 1, "0100"}}},
    }};
    // clang-format on
    return all;
}

RoundPlan Format::round(int number) const
{
    const Step& step = rounds.at(size_t(number - 1));
    const QString layout = *step.composicioSeries ? QString(step.composicioSeries) : round(number - 1).composicioSeries;
    return {RoundCode::parse(step.code), step.title, step.matches, step.heats, layout};
}

RoundPlan qualifyingPlan(int riders)
{
    return {{1, Kind::matches}, text::pursuitQualifying.with(riders), (riders + 1) / 2};
}

RoundPlan specialPlan(int first, int riders)
{
    const Heats heat{1, riders, first};
    return {{1, Kind::repechage}, text::specialSeries, 0, heat, heat.text()};
}

QString wordsOf(KeirinPhase phase)
{
    static constexpr std::array words = {"", " (SEMIFINALES)", " (FINALES)", " (REPESCAS)"};
    return words[size_t(phase)];
}

RoundPlan keirinPlan(int number, KeirinPhase phase, Heats heats)
{
    RoundCode code{number, Kind::keirin};
    heats.fill = Fill::zigzag;
    switch (phase) {
    case KeirinPhase::normal:
        break;
    case KeirinPhase::repechage:
        heats.fill = Fill::byRows;
        break;
    case KeirinPhase::semifinal:
        code.kind = number == 1 ? Kind::keirin : Kind::placing;
        heats.first = 1;
        break;
    case KeirinPhase::final:
        code.kind = number == 1 ? Kind::finals : Kind::placing;
        heats.fill = number == 1 ? Fill::byRows : Fill::inOrder;
        break;
    }
    return {code, text::keirinRound.with(number) + wordsOf(phase), 0, heats, heats.count ? heats.text() : QString()};
}

}
