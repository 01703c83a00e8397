#include "racedata/masters/licence_lines.h"

#include "platform/tables/csv.h"
#include "platform/text/numbers.h"
#include "racedata/clubs/same_club.h"
#include "racedata/entries/tidied.h"
#include "racedata/entries/transponders.h"
#include "racedata/masters/licence_codes.h"
#include "racedata/masters/provinces.h"
#include "racedata/masters/ranking_points.h"

#include <cmath>

namespace racedata {

using enum LicenceField;
using platform::leadingNumber;

namespace {

/// The number that a field begins with, rounded; 0 for one that no bib could be.
int smallNumber(QStringView field)
{
    constexpr int most = 32767;
    const double number = leadingNumber(field);
    return number >= 0 && number <= most ? int(std::lround(number)) : 0;
}

/// The number by which riders are told apart, and the identity number as the file gave it.
void posaDNI(Rider& rider, const LicenceContext& context)
{
    rider.copiaDNI = rider.DNI;
    if (context.tipusDNI == 1)
        rider.DNI = rider.llicencia;
}

bool hasDigit(QStringView field)
{
    return std::ranges::any_of(field, [](QChar sign) { return sign.isDigit(); });
}

bool hasLetter(QStringView field)
{
    return std::ranges::any_of(field, [](QChar sign) { return sign.isLetter(); });
}

double codeOfThreeDigits(const LicenceLine& line)
{
    return leadingNumber(line[codi].left(3));
}

void completaTORV(Rider& rider, const LicenceLine& line, const LicenceContext& context)
{
    const QString born = line[naixement].toString(); // ddmmyyyy
    rider.codiUCI = rider.nacio.leftJustified(3) + born.right(4) + born.mid(2, 2) + born.left(2);
    fillIn(rider.club, noClub);
    categoriaFederacio(rider, leadingNumber(line[codi]), LicenceCodes::national, context.year);
    posaDNI(rider, context);
    rider.tarvenca = 1;
}

void completaTarvenca(Rider& rider, const LicenceLine& line, const LicenceContext& context)
{
    rider.dorsal = smallNumber(line.whole().left(3));
    if (rider.cognom1.isEmpty())
        std::swap(rider.cognom1, rider.cognom2);
    rider.nacio = rider.codiUCI.left(3);
    fillIn(rider.DNI, rider.llicencia);
    fillIn(rider.codiUCI, rider.llicencia);
    fillIn(rider.llicencia, rider.DNI);
    fillIn(rider.club, noClub);
    const int flag = smallNumber(line[regional]);
    rider.tarvenca = flag <= 1 ? flag + 2 : flag;
    posaDNI(rider, context); // first: here the copy goes without the staff's dot
    categoriaFederacio(rider, leadingNumber(line[codi]), LicenceCodes::tarvenca, context.year);
}

void completaBalear(Rider& rider, const LicenceLine&, const LicenceContext&)
{
    struct Beginning {
        const char* text;
        const char* categoria;
        const char* sexe;
    };
    static constexpr Beginning beginnings[] = {{"AL", "ALE-1", "M"}, {"IN", "INF-1", "M"}, {"FA", "FAL-1", "F"},
        {"FI", "FIN-1", "F"}, {"PRIN", "PRIN1", "M"}, {"CS", "SENIO", "M"}};
    rider.sexe = "M";
    for (const Beginning& beginning : beginnings)
        if (rider.categoria.startsWith(QLatin1String(beginning.text))) {
            rider.categoria = beginning.categoria;
            rider.sexe = beginning.sexe;
            break;
        }
    rider.codiUCI = rider.DNI;
    rider.nacio = "ESP";
    rider.federacio = "BALEAR";
    rider.competicion = "C";
}

void completaMadrid(Rider& rider, const LicenceLine& line, const LicenceContext& context)
{
    rider.codiUCI = rider.nacio.leftJustified(3) + line[naixement].toString(); // yyyymmdd
    rider.llicencia = rider.DNI;
    rider.federacio = "MADRID";
    fillIn(rider.club, noClub);
    categoriaFederacio(rider, codeOfThreeDigits(line), LicenceCodes::national, context.year);
    posaDNI(rider, context);
}

void completaGenerica(Rider& rider, const LicenceLine& line, const LicenceContext& context)
{
    rider.nacio = rider.codiUCI.left(3);
    rider.llicencia = rider.DNI;
    fillIn(rider.club, noClub);
    if (line.hasCategoryCode())
        categoriaFederacio(rider, codeOfThreeDigits(line), LicenceCodes::national, context.year);
    posaDNI(rider, context);
}

}

// clang-format off
const LicenceForm formaTORV{u',', 2,
    {copa, unused, dorsal, nom, cognom1, cognom2, codi, nacio, unused, DNI,
     federacio, llicencia, club, unused, publicitat, unused, unused, unused, unused, naixement},
    completaTORV};
const LicenceForm formaTarvenca{u';', 2,
    {unused, transponder, caducitat, nom, cognom1, cognom2, unused, codi, federacio, llicencia,
     DNI, club, unused, publicitat, codiUCI, unused, eMail, mobil, regional},
    completaTarvenca};
const LicenceForm formaBalear{u',', 0,
    {tipus, copa, unused, dorsal, nom, cognom1, cognom2, categoria, llicencia, DNI,
     club, publicitat, unused, unused},
    completaBalear, true, true};
const LicenceForm formaMadrid{u',', 1,
    {unused, copa, unused, dorsal, nom, cognom1, cognom2, codi, nacio, naixement,
     DNI, club, unused, publicitat},
    completaMadrid};
const LicenceForm formaGenerica{u',', 1,
    {dorsal, nom, cognom1, cognom2, codi, categoria, DNI, codiUCI, club, publicitat},
    completaGenerica};
// clang-format on

LicenceLine::LicenceLine(QStringView line, const LicenceForm& form)
    : line_(line)
    , form_(form)
{
    fields_[size_t(tipus)] = line.left(1);
    const QStringView rest = line.mid(form.before);
    if (form.quoted && rest.contains(u'"')) {
        unquoted_ = platform::csvFields(rest, form.separator);
        for (const QString& item : std::as_const(unquoted_))
            take(item);
        return;
    }
    qsizetype start = 0;
    for (qsizetype end = 0; end <= rest.size(); ++end)
        if (end == rest.size() || rest[end] == form.separator) {
            take(rest.sliced(start, end - start));
            start = end + 1;
        }
}

void LicenceLine::take(QStringView field)
{
    if (count_ < form_.fields.size() && form_.fields[count_] != unused)
        fields_[size_t(form_.fields[count_])] = field.trimmed();
    ++count_;
}

bool LicenceLine::namesSomebody() const
{
    const auto garbled = [](QChar sign) {
        return (sign < u' ' && sign != u'\t' && sign != u'\r') || sign == QChar::ReplacementCharacter;
    };
    return (hasLetter((*this)[nom]) || hasLetter((*this)[cognom1]) || hasLetter((*this)[cognom2]))
        && (hasDigit((*this)[DNI]) || hasDigit((*this)[llicencia]))
        && std::none_of(line_.begin(), line_.end(), garbled);
}

bool LicenceLine::fitsForm() const
{
    const QStringView code = (*this)[codi], surname = (*this)[cognom1];
    const auto isNumber = [this](LicenceField field) { return (*this)[field].isEmpty() || hasDigit((*this)[field]); };
    const bool hasCategory = code.isEmpty() || code.front().isDigit() || !(*this)[categoria].isEmpty();
    const bool hasClub = (*this)[club].isEmpty() || hasLetter((*this)[club]);
    // Another federation's club may stand in its place, and no licence behind that.
    const bool hasFederation = isNumber(federacio) || !(*this)[llicencia].isEmpty();
    const bool isHalfQuoted = surname.startsWith(u'"') && !surname.endsWith(u'"');
    return isNumber(DNI) && isNumber(llicencia) && hasFederation && hasCategory && hasClub && !isHalfQuoted;
}

bool LicenceLine::hasCategoryCode() const
{
    return codeOfThreeDigits(*this) != 0;
}

bool LicenceLine::isUnwanted() const
{
    return (*this)[categoria] == u"NO" && !hasCategoryCode();
}

bool LicenceLine::endsWithinDate() const
{
    constexpr int dateDigits = 8;
    return count_ == form_.fields.size() && form_.fields.back() == naixement && (*this)[naixement].size() < dateDigits;
}

Licence LicenceLine::licence(const LicenceContext& context) const
{
    const auto text = [this](LicenceField field) { return (*this)[field].toString(); };
    const auto name = [&](LicenceField field) {
        return text(field)
            .replace(u',', u'.')
            .normalized(QString::NormalizationForm_C); // a letter and its accent as one
    };
    Licence licence;
    licence.tipus = (*this)[tipus].isEmpty() ? QChar(u' ') : (*this)[tipus].front();
    Rider& rider = licence.rider;
    rider.retirat = Status::notArrived;
    rider.federado = QStringLiteral("F");
    rider.llocsUCI = rider.llocsUCIM = withoutPlace;
    rider.copa = text(copa);
    rider.dorsal = smallNumber((*this)[dorsal]);
    rider.nom = name(nom);
    rider.cognom1 = name(cognom1);
    rider.cognom2 = name(cognom2);
    rider.categoria = text(categoria);
    rider.nacio = text(nacio).toUpper().left(3);
    rider.DNI = text(DNI);
    rider.llicencia = text(llicencia);
    rider.codiUCI = text(codiUCI);
    rider.federacio = nomProvincia(text(federacio));
    rider.club = name(club);
    rider.publicitat = name(publicitat);
    rider.nTransponder = text(transponder);
    rider.caducitat = text(caducitat);
    rider.eMail = text(eMail);
    rider.mobil = text(mobil);

    form_.complete(rider, *this, context);
    fillIn(rider.caducitat, inactiveTransponder);
    fillIn(rider.publicitat, rider.club);
    rider.abrClub = rider.publicitat.left(3);
    return licence;
}

}
