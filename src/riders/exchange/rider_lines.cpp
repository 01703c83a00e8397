#include "riders/exchange/rider_lines.h"

#include "platform/text/numbers.h"
#include "racedata/backups.h"
#include "racedata/clubs/same_club.h"
#include "racedata/entries/tidied.h"
#include "racedata/entries/transponders.h"
#include "riders/entry/entry_fields.h"
#include "riders/texts.h"

#include <QRegularExpression>

namespace riders::imports {

using racedata::fillIn;
using racedata::Rider;

Form formOf(const QStringList& names)
{
    Form form;
    for (const QString& name : names)
        form.push_back(racedata::findColumn<Rider>(name));
    return form;
}

int placeOf(const char* column, const Form& form)
{
    const auto place = std::ranges::find(form, racedata::findColumn<Rider>(column));
    return place == form.end() ? 0 : int(place - form.begin()) + 1;
}

QStringList unknownHeadings(const ImportLine& headings, const Form& form)
{
    QStringList unknown;
    for (size_t place = 0; place < form.size(); ++place)
        if (const QString& heading = headings.fields[qsizetype(place)]; !form[place] && !heading.isEmpty())
            unknown.append(heading);
    return unknown;
}

void nameUnknown(Import& intake, const Form& form)
{
    const ImportLine& headings = intake.lines.front();
    for (const QString& heading : unknownHeadings(headings, form))
        intake.remark(headings, text::headingNotKnown.with(heading));
}

Rider riderOf(const ImportLine& line, const Form& form)
{
    constexpr double largest = 1e9;
    Rider rider;
    for (size_t i = 0; i < std::min(form.size(), size_t(line.fields.size())); ++i) {
        const QString& field = line.fields[qsizetype(i)];
        if (!form[i] || field.isEmpty())
            continue;
        if (const auto* words = std::get_if<QString Rider::*>(&form[i]->member))
            rider.** words = field;
        else if (const auto* number = std::get_if<int Rider::*>(&form[i]->member))
            rider.** number = qRound(std::clamp(platform::leadingNumber(field), -largest, largest));
    }
    return rider;
}

void complete(Rider& rider)
{
    fillIn(rider.club, rider.publicitat);
    fillIn(rider.club, racedata::noClub);
    completeSponsor(rider);
    fillIn(rider.caducitat, racedata::inactiveTransponder);
}

void keepLetters(Rider& rider, const Rider& before)
{
    using platform::fitsWindows1252, platform::toWindows1252;
    for (const auto& column : racedata::columnsOf<Rider>())
        if (const auto* words = std::get_if<QString Rider::*>(&column.member)) {
            const QString& whole = before.**words;
            if (rider.**words != whole && toWindows1252(rider.**words) == toWindows1252(whole)
                && fitsWindows1252(rider.**words) && !fitsWindows1252(whole))
                rider.** words = whole;
        }
}

bool isBibField(const QString& field)
{
    return field.isEmpty() || platform::parseWhole(field);
}

bool hasSoundBib(const ImportLine& line, const Form& form)
{
    return isBibField(line.field(placeOf("dorsal", form)));
}

bool hasCutNumber(const QString& text)
{
    static const QRegularExpression cut(R"((?<!\w)(\d([.,]\d+)?E\+\d+|##+)(?!\w))");
    return text.contains(cut);
}

void takeMarks(Rider& rider)
{
    static const QRegularExpression yes("^([xs1tv✓✔]|cert)", QRegularExpression::CaseInsensitiveOption);
    static const QRegularExpression no("^[n0f]", QRegularExpression::CaseInsensitiveOption);
    static constexpr std::pair<QString Rider::*, const char*> marks[]
        = {{&Rider::copa, "*"}, {&Rider::clas1, "*"}, {&Rider::clas2, "*"}, {&Rider::clas3, "*"}, {&Rider::clas4, "*"},
            {&Rider::preinscrito, "X"}, {&Rider::pagat, "S"}};
    for (const auto& [column, mark] : marks) {
        if ((rider.*column).contains(yes))
            rider.*column = mark;
        else if ((rider.*column).contains(no))
            (rider.*column).clear();
    }
}

void takeEndOfChip(Import& intake, const ImportLine& line, Rider& rider)
{
    if (rider.caducitat.isEmpty())
        return;
    const auto end = racedata::endOfTransponder(rider.caducitat);
    if (!end)
        intake.remark(line, text::chipEndIsNoDate.with(rider.caducitat));
    rider.caducitat = end.value_or(racedata::inactiveTransponder);
}

racedata::PairedRiders pairedWith(const platform::Database& database, const QString& table, const ImportLines& lines,
    const std::function<Rider(const ImportLine&)>& riderOfLine, racedata::PairedRiders::Lists lists)
{
    std::vector<racedata::KnownRider> riders;
    for (const ImportLine& line : lines) {
        Rider rider = riderOfLine(line);
        rider.id = line.number;
        riders.emplace_back(rider);
    }
    return {std::move(riders), racedata::KnownRider::allOf(database, table), lists};
}

void backUp(Import& intake)
{
    if (!intake.transaction.database().isEmpty(intake.table))
        racedata::copiaSeguretatTaula(intake.transaction, intake.table, racedata::automaticBackup);
}

}
