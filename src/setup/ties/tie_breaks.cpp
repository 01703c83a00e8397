#include "setup/ties/tie_breaks.h"

#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"

#include <algorithm>

namespace setup {

namespace {

/// One table for reading and writing: the lines in their order.
template <class Rules, class Text, class Number>
void eachLine(Rules& rules, Text text, Number number)
{
    number(rules.opcioGeneral);
    text(rules.ordreGeneral);
    number(rules.tipusEquips);
    text(rules.ordreEquips);
    text(rules.codiEquips);
    number(rules.modeEquips);
    text(rules.codiPassos);
    text(rules.ordreMuntanya);
    text(rules.ordreMetesVolants);
    text(rules.ordreSprintsEspecials);
    text(rules.ordreInterVolta);
    text(rules.ordreClasEspecial);
    text(rules.ordreRegularitat);
    number(rules.senseClasEquips);
    number(rules.puntuenMarcats);
    number(rules.modeExequo);
}

}

std::optional<TieBreaks> TieBreaks::read(const QString& path)
{
    const auto lines = platform::readLines(path);
    if (!lines)
        return {};
    TieBreaks rules;
    qsizetype line = 0;
    eachLine(
        rules, [&](QString& text) { text = lines->value(line++); },
        [&](int& number) { number = platform::parseWhole(lines->value(line++)).value_or(number); });
    if (rules.opcioGeneral > 3 || lines->size() < line)
        rules.opcioGeneral = none;
    return rules;
}

void TieBreaks::write(const QString& path) const
{
    QStringList lines;
    eachLine(
        *this, [&](const QString& text) { lines.append(text); },
        [&](int number) { lines.append(platform::numberLine(number)); });
    platform::writeLines(path, lines);
}

void TieBreaks::storeIn(common::RegistreCursa& record) const
{
    record.ordreGeneral = ordreGeneral;
    record.ordreEquips = ordreEquips;
    record.codiEquips = codiEquips;
    record.modeEquips = modeEquips;
    record.codiPassos = codiPassos;
    record.ordreMuntanya = ordreMuntanya;
    record.ordreMetesVolants = ordreMetesVolants;
    record.ordreSprintsEspecials = ordreSprintsEspecials;
    record.ordreInterVolta = ordreInterVolta;
    record.ordreClasEspecial = ordreClasEspecial;
    record.ordreRegularitat = ordreRegularitat;
    record.modeExequo = modeExequo;
}

PassTieBreak PassTieBreak::parse(const QString& code)
{
    const int places = code.mid(1, 1).toInt();
    return {code.startsWith(u'1'), places <= 3 ? places : 0};
}

std::optional<PassTieBreak> PassTieBreak::ofSeries(const QString& digit)
{
    static const QStringList codes = {"00", "01", "02", "03", "11", "12", "13", "10"};
    const auto place = platform::parseWhole(digit.left(1));
    return place && *place < codes.size() ? std::optional(parse(codes[*place])) : std::nullopt;
}

QString PassTieBreak::code() const
{
    return QString("%1%2").arg(int(perUltimPas)).arg(llocs);
}

template <class Rules>
void PassTieBreak::storeIn(Rules& rules) const
{
    rules.codiPassos = code();
    // The texts are kept letter by letter: other computers and programs hold the same.
    if (perUltimPas) {
        rules.ordreMuntanya = "puntsMunt DESC ,llocsCatPort DESC , ultimpasmunt DESC;";
        rules.ordreMetesVolants = "puntsMV DESC ,llocsMV DESC , UltimpasMv DESC ;";
        rules.ordreSprintsEspecials = "puntsES DESC ,llocsES DESC , UltimpasES DESC;";
        rules.ordreInterVolta = "puntsIV DESC ,llocsIV DESC , UltimpasIV DESC;";
        rules.ordreClasEspecial = "puntsCS DESC ,llocsCS DESC , UltimpasCS DESC;";
    } else {
        rules.ordreMuntanya = "puntsMunt DESC ,llocsCatPort DESC , arribada;";
        rules.ordreMetesVolants = "puntsMV DESC ,llocsMV DESC , arribada;";
        rules.ordreSprintsEspecials = "puntsES DESC ,llocsES DESC , arribada;";
        rules.ordreInterVolta = "puntsIV DESC ,llocsIV DESC , arribada;";
        rules.ordreClasEspecial = "puntsCS DESC ,llocsCS DESC , arribada;";
    }
    rules.ordreRegularitat = "puntsRegularitat DESC , arribada;";
}
template void PassTieBreak::storeIn(TieBreaks&) const;
template void PassTieBreak::storeIn(common::RegistreCursa&) const;

QString tieBreakFile(const QString& folder)
{
    return platform::joined(folder, files::tieBreaks);
}

}
