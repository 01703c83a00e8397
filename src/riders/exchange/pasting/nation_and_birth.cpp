#include "riders/exchange/pasting/nation_and_birth.h"

#include "common/values/dates.h"
#include "common/values/names.h"
#include "riders/entry/uci_code.h"

#include <QRegularExpression>

namespace riders::imports {

QString nationOf(const QString& written)
{
    static constexpr std::pair<const char*, const char*> ofTwoLetters[]
        = {{"ad", "AND"}, {"ar", "ARG"}, {"at", "AUT"}, {"au", "AUS"}, {"be", "BEL"}, {"bg", "BUL"}, {"bo", "BOL"},
            {"br", "BRA"}, {"ca", "CAN"}, {"ch", "SUI"}, {"cl", "CHI"}, {"cn", "CHN"}, {"co", "COL"}, {"cr", "CRC"},
            {"cu", "CUB"}, {"cz", "CZE"}, {"de", "GER"}, {"dk", "DEN"}, {"do", "DOM"}, {"dz", "ALG"}, {"ec", "ECU"},
            {"ee", "EST"}, {"es", "ESP"}, {"fi", "FIN"}, {"fr", "FRA"}, {"gb", "GBR"}, {"gr", "GRE"}, {"gt", "GUA"},
            {"hn", "HON"}, {"hr", "CRO"}, {"hu", "HUN"}, {"ie", "IRL"}, {"it", "ITA"}, {"jp", "JPN"}, {"lt", "LTU"},
            {"lu", "LUX"}, {"lv", "LAT"}, {"ma", "MAR"}, {"md", "MDA"}, {"mx", "MEX"}, {"nl", "NED"}, {"no", "NOR"},
            {"nz", "NZL"}, {"pe", "PER"}, {"pl", "POL"}, {"pt", "POR"}, {"py", "PAR"}, {"ro", "ROU"}, {"rs", "SRB"},
            {"ru", "RUS"}, {"se", "SWE"}, {"si", "SLO"}, {"sk", "SVK"}, {"tr", "TUR"}, {"ua", "UKR"}, {"uk", "GBR"},
            {"us", "USA"}, {"uy", "URU"}, {"ve", "VEN"}, {"za", "RSA"}};
    // Beginnings of names that do not begin as their code.
    static constexpr std::pair<const char*, const char*> others[] = {{"alem", "GER"}, {"argel", "ALG"},
        {"austri", "AUT"}, {"brit", "GBR"}, {"granbret", "GBR"}, {"regneuni", "GBR"}, {"reinouni", "GBR"},
        {"checa", "CZE"}, {"chequia", "CZE"}, {"republicache", "CZE"}, {"republicatxe", "CZE"}, {"txe", "CZE"},
        {"china", "CHN"}, {"xina", "CHN"}, {"costar", "CRC"}, {"dinamar", "DEN"}, {"danesa", "DEN"}, {"eeuu", "USA"},
        {"estadosun", "USA"}, {"estadoun", "USA"}, {"estatsun", "USA"}, {"eslovac", "SVK"}, {"eslovaq", "SVK"},
        {"eslov", "SLO"}, {"holand", "NED"}, {"neerland", "NED"}, {"paisesba", "NED"}, {"paisosba", "NED"},
        {"japo", "JPN"}, {"leton", "LAT"}, {"lituan", "LTU"}, {"novazel", "NZL"}, {"nuevazel", "NZL"},
        {"republicadom", "DOM"}, {"roman", "ROU"}, {"ruman", "ROU"}, {"serbi", "SRB"}, {"sudafr", "RSA"},
        {"suec", "SWE"}, {"suis", "SUI"}, {"suiz", "SUI"}, {"ucrai", "UKR"}, {"ucran", "UKR"}, {"xile", "CHI"}};
    const QString name = common::titleKey(written);
    if (name.isEmpty())
        return usualNation;
    for (const auto& [letters, code] : ofTwoLetters)
        if (name == QLatin1String(letters))
            return code;
    for (const auto& [beginning, code] : others)
        if (name.startsWith(QLatin1String(beginning)))
            return code;
    return name.left(3).toUpper();
}

QString birthDigits(QString date)
{
    static const QRegularExpression hour("[ T]\\d\\d?:.*"); // of midnight, as databases write dates
    static const QRegularExpression onlyYear("^(\\d\\d)?\\d\\d$");
    const bool isYear = date.remove(hour).contains(onlyYear);
    const auto day = common::parseForeignDate(isYear ? "1/1/" + date : date, QDate::currentDate().year());
    return day ? day->toString(isYear ? "yyyy0000" : "yyyyMMdd") : QString();
}

}
