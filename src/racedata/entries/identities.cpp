#include "racedata/entries/identities.h"

#include "racedata/entries/paired_riders.h"
#include "racedata/rider.h"

#include <QRegularExpression>

#include <set>

namespace racedata {

namespace {

/// "1234" of "1234X", and "X1234" of a foreigner's "X1234B"; empty for other codes.
QString figuresOf(const QString& code)
{
    const auto isDigit = [](QChar sign) { return sign.isDigit(); };
    const int first = !code.isEmpty() && code[0] >= u'X' && code[0] <= u'Z' ? 1 : 0;
    const bool isLettered = code.size() > first + 1 && code.back().isLetter()
        && std::all_of(code.begin() + first, code.end() - 1, isDigit);
    return isLettered ? code.chopped(1) : QString();
}

/// It stands in for the number of a child, and a letter tells twins apart.
bool isBirthDate(const QString& figures)
{
    if (figures.size() != 8)
        return false;
    // A season asks of ten thousand riders, and a parser of dates takes its time.
    const QStringView date = figures;
    const QDate born(date.first(4).toInt(), date.sliced(4, 2).toInt(), date.last(2).toInt());
    return born.year() >= 1900 && born <= QDate::currentDate();
}

constexpr QChar anyLetter = u'?';
constexpr int fewestFigures = 7, mostFigures = 8;

/// Of those that stand in for a number the zeros belong to it: without them it would be somebody's bib.
QString soughtIdentity(const QString& DNI)
{
    const QString code = plainIdentity(DNI);
    return isMakeshift(code) ? code : withoutFirstZeros(code);
}

}

QString plainIdentity(const QString& DNI)
{
    QString code = DNI.toUpper();
    return code.removeIf([](QChar sign) { return !sign.isLetterOrNumber(); });
}

QString withoutFirstZeros(const QString& number)
{
    const auto first = std::ranges::find_if(number, [](QChar sign) { return sign != u'0'; });
    return number.sliced(first - number.begin());
}

void IdentityIndex::add(const QString& DNI, int id)
{
    const QString code = soughtIdentity(DNI), figures = figuresOf(code);
    if (!code.isEmpty())
        ids_.insert(code, id);
    if (!figures.isEmpty())
        ids_.insert(figures + anyLetter, id);
}

QList<int> IdentityIndex::of(const QString& DNI) const
{
    const QString code = soughtIdentity(DNI), figures = figuresOf(code);
    return ids_.values(code) + ids_.values(figures.isEmpty() ? code + anyLetter : figures);
}

bool isPersonal(const QString& DNI)
{
    const QString figures = withoutLastLetters(plainIdentity(DNI));
    return figures.size() >= fewestFigures && figures.size() <= mostFigures && !isBirthDate(figures);
}

QList<int> ridersByIdentity(const platform::Database& database, const QString& table, const QString& DNI)
{
    if (!isPersonal(DNI))
        return {};
    const QString bare = withoutLastLetters(soughtIdentity(DNI));
    // Only those that begin so: a master has a hundred thousand riders.
    IdentityIndex alike;
    const auto takeBetween = [&](const QString& first, const QString& last) {
        database.each("SELECT id,DNI FROM " + platform::quotedName(table) + " WHERE DNI BETWEEN ? AND ?", {first, last},
            [&](const platform::Row& row) { alike.add(row.text(1), row.number(0)); });
    };
    for (QString figures = bare.rightJustified(fewestFigures, u'0'); figures.size() <= mostFigures;
         figures.prepend(u'0')) {
        takeBetween(figures, figures + u'Z');
        // Others are written in groups, as "46.111.333" or "X-7111223". Blank, hyphen and dot stand before "/", and
        // that before the figures.
        for (qsizetype group = 1; group < figures.size(); ++group)
            takeBetween(figures.first(group) + u' ', figures.first(group) + u'/');
    }
    return alike.of(DNI);
}

QList<int> ridersNamedBy(const platform::Database& database, const QString& table, const QString& DNI)
{
    QList<int> ids;
    std::set<QString> people;
    const auto read = [&](const Condition& riders) {
        database.each("SELECT id,DNI FROM " + platform::quotedName(table) + riders.where(), riders.values,
            [&](const platform::Row& row) {
                ids.append(row.number(0));
                people.insert(soughtIdentity(row.text(1)));
            });
    };
    read(Condition::equal("DNI", DNI));
    if (ids.isEmpty())
        read(Condition::riders(ridersByIdentity(database, table, DNI)));
    return people.size() > 1 ? QList<int>() : ids;
}

QString withoutLastLetters(const QString& DNI)
{
    constexpr int most = 5;
    QString number = DNI.trimmed().toUpper();
    for (int i = 0; i < most && !number.isEmpty() && !number.back().isDigit(); ++i) {
        number.chop(1);
        number = number.trimmed();
    }
    return number;
}

bool isShortened(const QString& DNI, const QString& whole)
{
    const QString code = soughtIdentity(DNI), itsWhole = soughtIdentity(whole);
    return plainIdentity(DNI).size() < plainIdentity(whole).size()
        && (code == itsWhole || code == withoutLastLetters(itsWhole));
}

QString makeshiftIdentity(int bib)
{
    return QString::number(bib).rightJustified(9, u'0');
}

bool isMakeshift(const QString& number)
{
    const QStringView code = QStringView(number).trimmed();
    const auto areDigits
        = [](QStringView text) { return std::ranges::all_of(text, [](QChar c) { return c >= u'0' && c <= u'9'; }); };
    const auto beginsWith = [&](QStringView text) { return code.startsWith(text, Qt::CaseInsensitive); };
    constexpr int ofBib = 9, ofBirth = 11, nation = 3;
    if (beginsWith(u"DNI-") || beginsWith(u"llicen-"))
        return true;
    if (code.size() == ofBib)
        return beginsWith(u"000") && areDigits(code);
    return code.size() == ofBirth && areDigits(code.sliced(nation))
        && std::ranges::all_of(code.first(nation), [](QChar c) { return c.isLetter(); })
        && (code.sliced(nation).startsWith(u"19") || code.sliced(nation).startsWith(u"20"));
}

bool isOwnNumber(const QString& number)
{
    return !isMakeshift(number)
        && std::ranges::any_of(number, [](QChar sign) { return sign.isDigit() && sign != u'0'; });
}

QString ownNumber(const QString& number)
{
    return isOwnNumber(number) ? withoutFirstZeros(plainIdentity(number)) : QString();
}

bool isUciId(const QString& licence)
{
    static const QRegularExpression elevenDigits("^[0-9]{11}$");
    return elevenDigits.match(licence.trimmed()).hasMatch() && isOwnNumber(licence);
}

bool repeatsIdentity(const QString& code, const Rider& rider)
{
    return withoutLastLetters(code) == withoutLastLetters(rider.DNI);
}

void keepNumbers(Rider& rider, const Rider& other, std::initializer_list<QString Rider::*> numbers)
{
    const auto worth = [](const Rider& row, QString Rider::*number, const Rider& beside) {
        constexpr int empty = 0, standIn = 1, own = 2, birth = 3;
        if ((row.*number).trimmed().isEmpty())
            return empty;
        if (number == &Rider::codiUCI && !yearOfBirth(row.codiUCI).isEmpty())
            return birth; // no other number tells it
        // In some federations the identity number is the licence.
        const bool mayBeFilledIn = number == &Rider::codiUCI
            || (number == &Rider::llicencia && isUciId(beside.llicencia) && !isUciId(row.llicencia));
        return (mayBeFilledIn && repeatsIdentity(row.*number, row)) || !isOwnNumber(row.*number) ? standIn : own;
    };
    for (const auto number : numbers)
        if (worth(other, number, rider) > worth(rider, number, other))
            rider.*number = other.*number;
}

void renewMakeshift(Rider& rider, const std::function<bool(const QString& number)>& isTaken)
{
    const QString before = rider.DNI;
    if (!isMakeshift(before))
        return;
    for (int bib = highestBib + 1; isTaken(rider.DNI); ++bib)
        rider.DNI = makeshiftIdentity(bib);
    for (QString* code : {&rider.llicencia, &rider.codiUCI})
        if (*code == before)
            *code = rider.DNI;
}

}
