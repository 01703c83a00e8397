#include "riders/entry/entry_fields.h"

#include "platform/text/numbers.h"
#include "racedata/clubs/same_club.h"
#include "racedata/entries/tidied.h"
#include "riders/entry/category_choice.h"
#include "riders/entry/uci_code.h"

#include <QRegularExpression>

namespace riders {

using racedata::fillIn;
using racedata::noClub;

namespace {

const QRegularExpression fillerNumber("^(llicen-|DNI-|ESP-)[0-9]*$");

/// About his entry in this race: a master doesn't tell it.
const racedata::Columns<Rider>& columnsOfTheRace()
{
    static const auto columns = racedata::columnsNamed<Rider>({"retirat", "IRM", "orden", "numCursa", "hora", "pagat",
        "preinscrito", "difTemps", "idOCI", "codiPagament", "tempsSortida"});
    return columns;
}

}

void placeSought(Rider& rider, const QString& sought)
{
    const QString text = racedata::tidied(sought.trimmed()).toUpper();
    const auto is = [&text](const char* pattern) {
        return QRegularExpression(QRegularExpression::anchoredPattern(pattern)).match(text).hasMatch();
    };
    if (is("[^0-9]*")) {
        rider.cognom1 = text;
    } else if (is("[0-9]{11}")) {
        rider.llicencia = text;
    } else if (is("[A-Z]{3}(19|20)[0-9]{6}")) {
        rider.codiUCI = text;
        rider.nacio = text.left(lengthOfNation);
    } else if (!is("[0-9]{1,4}")) {
        rider.DNI = text;
    }
}

bool isNoBib(const QString& typed)
{
    const QString text = typed.trimmed();
    return text.size() > racedata::longestBib
        || (text.size() > 1 && std::ranges::any_of(text, [](QChar sign) { return sign.isLetter(); }));
}

void takeHolder(Rider& rider, const Rider& holder)
{
    const Rider before = rider;
    rider = holder;
    rider.id = before.id;
    for (const auto* column : columnsOfTheRace())
        std::visit([&](auto member) { rider.*member = before.*member; }, column->member);
    for (const auto choice : {&Rider::federado, &Rider::competicion, &Rider::sexe})
        fillIn(rider.*choice, before.*choice);
    completeFederated(rider);
    if (isLeg(before.copa))
        rider.copa = before.copa;
}

bool isLeg(const QString& copa)
{
    return copa.size() == 1 && copa[0] >= u'a' && copa[0] <= u'd';
}

void chooseNation(Rider& rider, const QString& nation)
{
    rider.nacio = nation.left(lengthOfNation).toUpper();
    if (std::ranges::none_of(rider.codiUCI.left(lengthOfNation), [](QChar sign) { return sign.isDigit(); }))
        rider.codiUCI = rider.nacio + rider.codiUCI.mid(lengthOfNation);
}

void chooseFederated(Rider& rider, bool federated)
{
    rider.federado = federated ? "F" : "N";
    rider.competicion = federated ? "C" : "P";
}

bool completeFederated(Rider& rider)
{
    static const QRegularExpression no("^\\s*([np0-]|fals)", QRegularExpression::CaseInsensitiveOption);
    const QString federated = rider.federado, competes = rider.competicion;
    chooseFederated(rider, !federated.contains(no));
    if (!competes.trimmed().isEmpty())
        rider.competicion = competes.contains(no) ? "P" : "C";
    return !federated.trimmed().isEmpty();
}

void setDNS(Rider& rider, bool dns, const Rider& stored)
{
    if (dns == rider.didNotStart())
        return;
    const bool hadStarted = stored.id != 0 && !stored.didNotStart();
    if (dns) {
        rider.IRM = "DNS";
        rider.retirat = racedata::Status::withdrawn;
    } else {
        rider.IRM = stored.IRM == u"DNS" ? QString() : stored.IRM;
        rider.retirat = hadStarted ? stored.retirat : racedata::Status::notArrived;
    }
}

void completeIdentifiers(Rider& rider)
{
    if (rider.codiUCI.trimmed().size() == lengthOfNation)
        rider.codiUCI.clear();
    fillIn(rider.llicencia, rider.DNI);
    fillIn(rider.llicencia, rider.codiUCI);
    fillIn(rider.DNI, rider.llicencia);
    fillIn(rider.codiUCI, rider.DNI);
    if (birthIn(rider.codiUCI))
        fillIn(rider.nacio, rider.codiUCI.left(lengthOfNation));
}

bool isRidersNumber(const QString& text)
{
    static const QRegularExpression number("^\\S*[0-9]\\S*$");
    return number.match(text).hasMatch() && !nationIn(withBirthInOrder(withNation(text, usualNation)));
}

void completeClub(Rider& rider)
{
    fillIn(rider.club, rider.publicitat);
    fillIn(rider.publicitat, rider.club);
}

void abbreviateSponsor(Rider& rider, const QString& sponsorBefore)
{
    if (rider.publicitat != sponsorBefore)
        rider.abrClub = rider.publicitat.left(3);
}

void completeSponsor(Rider& rider)
{
    fillIn(rider.publicitat, rider.club);
    fillIn(rider.abrClub, rider.publicitat.left(3));
}

void fillForNow(Rider& rider, const QString& category)
{
    const QString bib = platform::numberOrNothing(rider.dorsal);
    fillIn(rider.nom, "Desconocido");
    fillIn(rider.cognom1, "Corredor");
    fillIn(rider.llicencia, "llicen-" + bib);
    fillIn(rider.DNI, "DNI-" + bib);
    if (rider.codiUCI.trimmed().size() <= lengthOfNation)
        rider.codiUCI = "ESP-" + bib;
    fillIn(rider.club, noClub);
    fillIn(rider.publicitat, noClub);
    fillIn(rider.abrClub, "***");
    rider.nacio = "ESP";
    proposeCategory(rider, category);
}

bool isFiller(const QString& text)
{
    static const QStringList words{"Desconocido", "Corredor", noClub, "***"};
    return words.contains(text) || fillerNumber.match(text).hasMatch();
}

void renumberFillers(Rider& rider, int number)
{
    for (QString* text : {&rider.llicencia, &rider.DNI, &rider.codiUCI})
        if (const auto match = fillerNumber.match(*text); match.hasMatch())
            *text = match.captured(1) + platform::numberOrNothing(number);
}

bool isExpired(const QString& caducitat, std::optional<QDate> day)
{
    const QDate end = QDate::fromString(caducitat.trimmed().replace(u'/', u'-'), "yyyy-MM-dd");
    return day && end.isValid() && end <= *day;
}

}
