#include "results/diploma/diploma.h"

#include "common/office/chosen_file.h"
#include "common/values/times.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"
#include "racedata/clubs/same_club.h"

namespace results {

using platform::numberLine;

namespace {

constexpr qsizetype linesOfField = 11, lineCount = 49;

QString pathIn(const QString& raceFolder)
{
    return platform::joined(raceFolder, "dades_Diploma.txt");
}

QString yesOrNo(bool set)
{
    return numberLine(set ? -1 : 0);
}

/// The eleventh line is that of a tick, which has little to do with the field.
QStringList linesOf(const QString& text, const DiplomaField& field, bool tick)
{
    return {text, numberLine(field.size).replace(u'.', u','), yesOrNo(field.bold), yesOrNo(field.italic),
        yesOrNo(field.underlined), numberLine(field.colour), yesOrNo(field.struckOut), field.font, field.x, field.y,
        numberLine(tick)};
}

DiplomaField fieldOf(const QStringList& lines)
{
    const auto isSet = [&](int line) { return platform::leadingNumber(lines[line]) != 0; };
    return {lines[7].trimmed(), platform::parseDecimal(lines[1]).value_or(0), isSet(2), isSet(3), isSet(4), isSet(6),
        int(platform::leadingNumber(lines[5])), lines[8].trimmed(), lines[9].trimmed()};
}

/// Without those that are empty.
QString joined(const QStringList& words, const QString& between)
{
    QStringList trimmed;
    for (const QString& word : words)
        if (!word.trimmed().isEmpty())
            trimmed.append(word.trimmed());
    return trimmed.join(between);
}

}

DiplomaTexts DiplomaTexts::of(
    const QStringList& names, int place, const QString& club, const QString& sponsor, const QString& time)
{
    constexpr int notPlaced = 999;
    return {joined(names, " "), place == notPlaced ? 0 : place, club.trimmed(), sponsor.trimmed(),
        common::RaceTime::storedOrZero(time) == common::RaceTime() ? QString() : time};
}

DiplomaLayout::DiplomaLayout()
{
    const char* places[][2] = {{"60", "95"}, {"100", "120"}, {"165", "140"}};
    for (size_t field = 0; field < fields.size(); ++field) {
        fields[field].x = places[field][0];
        fields[field].y = places[field][1];
    }
}

DiplomaLayout DiplomaLayout::read(const QString& raceFolder, const common::Folders& folders)
{
    DiplomaLayout layout;
    const QStringList lines = platform::linesIn(pathIn(raceFolder));
    if (lines.size() < lineCount)
        return layout;
    const auto number = [&](qsizetype line) { return int(platform::leadingNumber(lines[line])); };
    for (size_t field = 0; field < layout.fields.size(); ++field) {
        const DiplomaField read = fieldOf(lines.mid(qsizetype(field) * linesOfField, linesOfField));
        if (read.size <= 0)
            return {};
        layout.fields[field] = read;
    }
    bool* const ticks[] = {&layout.withPlace, &layout.withClub, &layout.withSponsor, &layout.withTime};
    for (qsizetype tick = 0; tick < std::ssize(ticks); ++tick)
        *ticks[tick] = number((tick + 1) * linesOfField - 1) != 0;
    layout.landscape = number(44) != 1;
    layout.withPicture = number(45) == 0;
    layout.picture = layout.withPicture ? common::chosenFile(lines[46].trimmed(), folders) : QString();
    layout.copies = number(47);
    layout.withRaceTimes = number(48) != 0;
    return layout;
}

void DiplomaLayout::write(const QString& raceFolder, const DiplomaTexts& texts) const
{
    const bool ticks[] = {withPlace, withClub, withSponsor};
    QStringList lines;
    for (const Field field : {name, team, time})
        lines += linesOf(textOf(field, texts), fields[field], ticks[field]);
    lines += linesOf({}, {}, withTime);
    lines << numberLine(landscape ? 2 : 1) << numberLine(withPicture ? 0 : 1) << picture << numberLine(copies)
          << numberLine(withRaceTimes);
    platform::writeLines(pathIn(raceFolder), lines);
}

QString DiplomaLayout::textOf(Field field, const DiplomaTexts& texts) const
{
    switch (field) {
    case name:
        return withPlace && texts.place > 0 ? texts.name + "  -  " + QString::number(texts.place) + "º Clas."
                                            : texts.name;
    case team:
        if (withClub && withSponsor && racedata::sameClub(texts.club, texts.sponsor))
            return texts.club;
        return joined({withClub ? texts.club : "", withSponsor ? texts.sponsor : ""}, " / ");
    case time:
        break;
    }
    return withTime ? texts.time : QString();
}

std::vector<DiplomaLine> linesOf(const DiplomaLayout& layout, const DiplomaTexts& texts)
{
    std::vector<DiplomaLine> lines;
    for (const auto field : {DiplomaLayout::name, DiplomaLayout::team, DiplomaLayout::time}) {
        const DiplomaField& look = layout.fields[field];
        lines.push_back({layout.textOf(field, texts), platform::parseDecimal(look.x).value_or(0),
            platform::parseDecimal(look.y).value_or(0), &look, look.size});
    }
    if (!layout.withRaceTimes)
        return lines;
    const DiplomaLine final = lines.back();
    const double size = final.size - 2;
    double y = final.y - double(texts.raceTimes.size()) * size / 2;
    for (const QString& time : texts.raceTimes) {
        lines.push_back({time, final.x + 3, y, final.look, size});
        y += size / 2;
    }
    return lines;
}

}
