#include "riders/listings/registration_list.h"

#include "common/values/names.h"
#include "platform/text/numbers.h"
#include "printing/report_lines.h"
#include "racedata/entries/transponders.h"
#include "riders/kind_rules.h"

namespace riders {

using common::PrintedTeam;
using common::Title;
using printing::fittedLeft;
using printing::fittedRight;
using R = ListedRider;

namespace {

enum { byLicence, byIdentity, byUciCode };
enum { club, sponsor, clubAndSponsor, abbreviationAndSponsor };

constexpr int titleWidth = 66;

QString figures(int number, int width)
{
    return fittedRight(QString::number(number), width);
}

/// As the race prints its teams; nothing where that is one name alone.
std::optional<QString> joinedTeam(const R& rider, PrintedTeam team)
{
    if (team == PrintedTeam::clubAndSponsor)
        return fittedLeft(rider.club.trimmed() + u'/' + rider.publicitat, 42);
    if (team == PrintedTeam::abbreviationAndSponsor)
        return fittedLeft(rider.abrClub.trimmed() + u'/' + rider.publicitat, 31);
    return {};
}

QString teamOf(const R& rider, const ListingSource& list)
{
    const bool withCode = list.view.identity == byUciCode;
    switch (list.view.team) {
    case club:
        return fittedLeft(rider.club, 25);
    case clubAndSponsor:
        return fittedLeft(rider.club + u'-' + rider.publicitat, 42);
    case abbreviationAndSponsor:
        return fittedLeft(rider.abrClub + " - " + rider.publicitat, withCode ? 40 : 31);
    default:
        return joinedTeam(rider, withCode ? list.setting.record.printedTeam() : PrintedTeam::sponsor)
            .value_or(fittedLeft(rider.publicitat, 25));
    }
}

/// Runners have a year of birth in place of a number.
QString runnerOf(const R& rider, int year)
{
    const QString nation = fittedLeft(rider.nacio, 3), born = rider.codiUCI.mid(3, 4);
    const int age = year - platform::parseWhole(born).value_or(0);
    return nation + (age < 5 || age > 99 ? QString(" ****   ") : QString(u' ' + born + "  " + nation + "  "))
        + fittedLeft(rider.club, 25);
}

QString identityAndTeam(const R& rider, const ListingSource& list)
{
    const bool codeAndClub = list.view.identity == byUciCode && list.view.team == club;
    if (codeAndClub && rules::isMountainRun.holdsFor(list.setting.kind))
        return runnerOf(rider, list.setting.day().year());
    const QString& number = list.view.identity == byLicence || codeAndClub ? rider.llicencia
        : list.view.identity == byIdentity                                 ? rider.DNI
                                                                           : rider.codiUCI;
    return fittedLeft(number, 12) + "  " + fittedLeft(rider.nacio, 3) + "  " + teamOf(rider, list);
}

QString transponderOf(const R& rider, const QString& pasat)
{
    if (rider.nTransponder.trimmed().isEmpty())
        return {};
    const bool hasNoEnd
        = rider.caducitat == racedata::inactiveTransponder || rider.caducitat == racedata::transponderWithoutEnd;
    return "    " + fittedLeft(rider.nTransponder, 15) + u' '
        + fittedLeft(hasNoEnd ? "____-__-__" : rider.caducitat, 10)
        + (pasat == u'N'        ? "***"
                : pasat == u'V' ? "?  "
                                : "   ")
        + " - " + figures(rider.nCurtTransponder, 4);
}

QString endingOf(const R& rider, ListVariant variant)
{
    const QString federated = rider.federado == u'F' ? "F" : "-";
    switch (variant) {
    case ListVariant::federated:
        return "  " + federated;
    case ListVariant::preRegistered:
        return rider.preinscrito == u'X' ? "  X" : "  -";
    case ListVariant::uciPoints:
        if (rider.puntsUCI > 0)
            return figures(rider.puntsUCI, 5);
        return rider.orden != 0 && rider.orden != racedata::startsBehindAll ? QString(figures(rider.orden, 5) + u'*')
                                                                            : QString();
    case ListVariant::sizeAndPaid:
        return u' ' + federated + "   " + fittedLeft(rider.talla, 3) + "  " + rider.pagat;
    case ListVariant::scoring:
        return rider.clas1 == u'*' ? "  *" : "  -";
    default:
        return {};
    }
}

/// Over what stands at the end of the lines; the same in every language.
QString endingTitle(const ListingSource& list, ListVariant variant)
{
    constexpr int widest = 12;
    switch (variant) {
    case ListVariant::federated:
        return "  Fed.";
    case ListVariant::preRegistered:
        return "  Pre.";
    case ListVariant::uciPoints:
        return "PtsUCI";
    case ListVariant::sizeAndPaid:
        return " Fed Tal. Pag.";
    case ListVariant::scoring:
        return "  " + list.setting.clas()[0].left(widest);
    default:
        return {};
    }
}

QString columnTitles(const ListingSource& list, ListVariant variant)
{
    static constexpr std::array identities = {Title::licenceColumn, Title::number, Title::uciCodeColumn};
    static constexpr std::array teams = {
        Title::teamColumn, Title::entrySponsorColumn, Title::clubAndSponsorColumn, Title::abbreviationAndSponsorColumn};
    if (variant == ListVariant::uci)
        return printing::posaColumnes(
            1, {{"BIB", 6}, {"NAME", 40}, {"CATEG", 47}, {"UCI-ID", 60}, {"COUNTRY", 66}, {"TEAM"}});
    if (variant == ListVariant::transponders)
        return printing::posaColumnes(1,
            {{list.title(Title::bibColumn), 6}, {list.title(Title::nameColumn), 40},
                {list.title(Title::categoryColumn), 49}, {list.title(Title::transponderColumn), 67},
                {list.title(Title::expiryColumn), 80}, {list.title(Title::shortNumberColumn)}});

    const auto [set, identity, team] = list.view;
    std::vector<printing::ReportColumn> titles = {{list.title(Title::bibColumn), 6},
        {list.title(identity == byUciCode && team == sponsor ? Title::uciNameColumn : Title::nameColumn), 40},
        {list.title(Title::categoryColumn), 47}, {list.title(identities.at(size_t(identity))), 60},
        {list.title(Title::nationColumn), 66}, {list.title(teams.at(size_t(team)))}};
    if (const QString ending = endingTitle(list, variant); !ending.isEmpty()) {
        constexpr int beforeIdentity = 47;
        titles.back().stop = beforeIdentity + int(identityAndTeam({}, list).size());
        titles.push_back({ending});
    }
    return printing::posaColumnes(1, titles);
}

QString ruleOf(const ListingSource& list, ListVariant variant)
{
    const bool isWide = variant != ListVariant::transponders;
    return printing::posaGuions(1,
        isWide && list.view.team == clubAndSponsor                                                  ? 110
            : isWide && list.view.team == abbreviationAndSponsor && list.view.identity == byLicence ? 99
                                                                                                    : 91);
}

QStringList raceLines(const ListingSource& list, bool ofUci)
{
    const common::RegistreCursa& record = list.setting.record;
    const QString title = fittedLeft(record.titolCursa, titleWidth), date = " : " + fittedLeft(record.dataCursa, 8);
    if (ofUci)
        return {"", u' ' + fittedLeft(list.title(Title::uciRace), 7) + " : " + title,
            u' ' + fittedLeft(list.title(Title::uciDate), 7) + date, ""};
    return {"", u' ' + title, u' ' + list.title(Title::raceDate) + date, ""};
}

QStringList headOf(const ListingSource& list, bool ofUci)
{
    if (!list.setting.isRace())
        return {u' ' + list.title(Title::masterList) + " : " + list.subject.title + "  " + list.filter, "", ""};
    const QString first = list.filter.isEmpty() ? list.title(ofUci ? Title::uciStartList : Title::entryList)
                                                : QString(list.title(Title::listOfRiders) + " : " + list.filter);
    return QStringList{u' ' + first} + raceLines(list, ofUci);
}

QString countOf(const ListingSource& list, Title title)
{
    return u' ' + list.title(title) + " : " + QString::number(list.riders.size());
}

}

QStringList registrationList(const ListingSource& list, ListVariant variant)
{
    const bool ofUci = variant == ListVariant::uci, ofChips = variant == ListVariant::transponders;
    const QHash<int, QString> validity = ofChips ? list.column("pasat") : QHash<int, QString>();
    QStringList lines = headOf(list, ofUci) << columnTitles(list, variant) << ruleOf(list, variant);
    walk(list.riders, list.reached, [&](const R& rider) {
        lines.append(figures(rider.dorsal, 4) + fittedLeft(rider.copa, 1) + u' '
            + fittedLeft(common::surnamesOf(rider) + u',' + rider.nom, 33) + u' '
            + fittedLeft(ofUci && rider.categoria == "SUB21" ? "SUB23" : rider.categoria, 5) + "  "
            + (ofChips ? transponderOf(rider, validity[rider.id]) : identityAndTeam(rider, list))
            + endingOf(rider, variant));
    });
    return lines << "  "
                 << countOf(list,
                        !list.setting.isRace() ? Title::ridersOfMaster
                            : ofUci            ? Title::uciRidersEntered
                                               : Title::ridersEntered);
}

QString triaFormatLlistat(const ListingSource& list)
{
    static const QStringList identities = {"llicencia", "DNI", "CodiUCI"};
    static const QStringList teams = {"Club", "Publicitat", "Club-Publicitat", "Abr.-Publicitat"};
    const int team = list.view.identity == byLicence && list.view.team == club ? int(sponsor) : list.view.team;
    return QString(list.setting.isRace() ? "Inscripció-%1-%2.txt" : "Master-%1-%2.txt")
        .arg(identities.value(list.view.identity), teams.value(team));
}

QStringList narrowList(const ListingSource& list)
{
    QStringList lines = raceLines(list, false);
    if (list.setting.isRace() && list.filter.isEmpty())
        lines.prepend(u' ' + list.title(Title::entryList));
    walk(list.riders, list.reached, [&](const R& rider) {
        lines.append(figures(rider.dorsal, 4) + u' ' + fittedLeft(rider.copa, 1)
            + fittedLeft(common::printedName(rider), 21) + u' ' + fittedLeft(rider.categoria, 5) + "  "
            + joinedTeam(rider, list.setting.record.printedTeam()).value_or(rider.club));
    });
    lines.append("  ");
    if (list.setting.isRace())
        lines.append(countOf(list, Title::ridersEntered));
    return lines;
}

std::vector<std::pair<QString, QStringList>> listsOnLeaving(const ListingSource& list)
{
    std::vector<std::pair<QString, QStringList>> lists
        = {{"Inscripciones.txt", registrationList(list)}, {narrowListFile, narrowList(list)}};
    if (!rules::withUciRegistration.holdsFor(list.setting.kind))
        return lists;

    const QStringList seniors = {"ELITE", "SUB23", "SUB21", "F-ELI", "F-S23"};
    for (const auto& [name, codes] : {std::pair("00-incripción-UCI-2.txt", seniors + QStringList{"JUNIO", "F-JUN"}),
             std::pair("00-incripción-UCI.txt", seniors)}) {
        ListingSource some = list;
        some.filter.clear();
        some.view = {ColumnSet::format, byLicence, sponsor};
        some.riders = readByNames(
            list.table.database(), list.table.name(), racedata::Condition::categories(common::CategorySet(codes)));
        some.riders = some.byBibs();
        lists.emplace_back(name, registrationList(some, ListVariant::uci));
    }
    return lists;
}

}
