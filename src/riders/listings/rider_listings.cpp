#include "riders/listings/rider_listings.h"

#include "common/stored_names.h"
#include "common/values/names.h"
#include "platform/files/paths.h"
#include "printing/classification/team_lists.h"
#include "printing/report_lines.h"
#include "racedata/categories/category_table.h"
#include "riders/listings/registration_list.h"

#include <QRegularExpression>

namespace riders {

using common::Title;
using printing::fittedLeft;
using printing::fittedRight;
using printing::Output;

namespace {

QString bibOf(const ListedRider& rider)
{
    return fittedRight(QString::number(rider.dorsal), 4);
}

QString paddedTitle(const ListingSource& list)
{
    return fittedLeft(list.subject.title, 66);
}

/// Two riders to a line; for the word processor, which makes the columns itself, one.
QStringList compactList(const ListingSource& list, Output output)
{
    const bool isDocument = output == Output::document;
    const QString titles
        = fittedLeft(printing::posaColumnes(1,
                         {{list.title(Title::bibColumn), 5}, {list.title(Title::nameColumn), 24},
                             {list.title(Title::categoryColumn), 31}, {list.title(Title::sponsorColumn)}}),
            50);
    const QString rule = printing::posaGuions(1, isDocument ? 47 : 49);
    QStringList lines = {u' ' + paddedTitle(list), "", titles + (isDocument ? "    " : "¦") + titles,
        rule + (isDocument ? "      " : "¦") + rule};

    const auto half = [&](size_t row) {
        const ListedRider& rider = *list.riders[row];
        return QString(bibOf(rider) + u' ' + fittedLeft(common::printedName(rider), 18) + u' '
            + fittedLeft(rider.categoria, 5) + "  " + fittedLeft(rider.publicitat, 17) + u' ');
    };
    const size_t all = list.riders.size(), left = isDocument ? all : (all + 1) / 2;
    for (size_t row = 0; row < left && !platform::isGivenUp(list.reached, qint64(row), qint64(left)); ++row)
        lines.append(left + row < all ? QString(half(row) + " ¦" + half(left + row)) : half(row));
    return lines << "" << u' ' + list.title(Title::ridersEntered) + " : " + QString::number(all) << "";
}

printing::RidersByTeam ridersByTeam(const ListingSource& list)
{
    printing::RidersByTeam teams;
    teams.record = list.setting.record;
    teams.challenge = list.setting.series;
    teams.kind = list.setting.kind;
    teams.titles = list.subject.titles;
    teams.folder = platform::folderOf(list.table.database().path());
    for (const ListRow& row : list.byBibs())
        if (auto rider = racedata::findRider(list.table.database(), list.table.name(), row->id))
            teams.riders.push_back(std::move(*rider));
    return teams;
}

QStringList escriuLlistatCategories(const ListingSource& list)
{
    QSet<QString> shown;
    for (const ListRow& rider : list.riders)
        shown.insert(rider->categoria);
    const QStringList all = list.column("categoria").values();
    QStringList lines
        = {paddedTitle(list), "", "Categ   Titulo                          Ins   Numero", QString(52, u'-')};
    for (const auto& category : racedata::categoriesOpenTo(list.table.database(), list.setting.record.categoriaCursa))
        lines.append(fittedLeft(category.categoria, 5) + "   " + fittedLeft(category.titulo, 27)
            + (shown.contains(category.categoria)
                    ? QString("      Si" + fittedRight(QString::number(all.count(category.categoria)), 7))
                    : QString("----- NO  --- 0")));
    return lines;
}

/// Riders with UCI points whom the ranking knows under another name.
QStringList llistatPuntsUCI(const ListingSource& list)
{
    const QHash<int, QString> ranked = list.column("nomUCI");
    QStringList lines;
    for (const ListRow& rider : list.riders) {
        const QString name = rider->cognom1 + u' '
            + (rider->cognom2.isEmpty() ? QString() : QString(rider->cognom2 + u' ')) + rider->nom;
        if (rider->puntsUCI > 0 && name != ranked[rider->id])
            lines.append(bibOf(*rider) + " - " + name + " ----- " + ranked[rider->id]);
    }
    return lines;
}

/// Ten bibs to a line, each in its place, to be ticked off.
QStringList bibGrid(const ListingSource& list)
{
    constexpr int across = 10, width = 7;
    std::map<int, std::array<QString, across>> rows;
    for (const ListRow& rider : list.riders)
        if (rider->dorsal > 0)
            rows[(rider->dorsal - 1) / across][size_t((rider->dorsal - 1) % across)] = bibOf(*rider);
    if (rows.empty())
        return {};
    const QString rule = printing::posaGuions(1, across * (width + 1) + 1);
    QStringList lines = {rule};
    for (const auto& [row, bibs] : rows) {
        QString line = " |";
        for (const QString& bib : bibs)
            line += fittedLeft(bib, width) + u'|';
        lines << line << rule;
    }
    return lines;
}

/// The PDF of some riders replaces neither that of all nor that of others.
printing::ReportSubject subjectOf(const ListingSource& list)
{
    constexpr int longestFilter = 60; // many categories would leave the name of the list no room
    printing::ReportSubject subject = list.subject;
    if (!list.filter.isEmpty())
        subject.fileName = (subject.fileName.isEmpty() ? subject.title : subject.fileName) + " - "
            + list.filter.left(longestFilter).trimmed();
    return subject;
}

/// The sheets lie side by side on the table, so each has its titles and only whole rows.
void addSignatures(SheetListing& sheet, const ListingSource& list, bool withCodes)
{
    constexpr int ridersOfSheet = 23, linesOfRider = 3, spareLines = 6;
    sheet.listing.look.print.linesPerPage = ridersOfSheet * linesOfRider + spareLines;
    const QString rule = printing::posaGuions(1, 108);
    const QString titles = printing::posaColumnes(1,
        {{list.title(Title::bibColumn), 6}, {list.title(Title::nameColumn), 40},
            {list.title(Title::categoryColumn), 46}, {list.title(Title::teamColumn), 72},
            {list.title(Title::signature)}});
    QStringList& lines = sheet.listing.lines;
    for (int row = 0; const ListRow& rider : list.riders) {
        if (row++ % ridersOfSheet == 0)
            lines << (lines.isEmpty() ? QStringList{titles, rule} : QStringList{"/", titles, rule});
        const QString& team = rider->publicitat.trimmed().isEmpty() ? rider->club : rider->publicitat;
        const QString line = bibOf(*rider) + "  " + fittedLeft(common::fullName(*rider), 33) + u' '
            + fittedLeft(rider->categoria, 5) + u' ' + team.left(25);
        lines << "" << line << rule;
        if (withCodes && rider->dorsal > 0)
            sheet.barCodes.insert(line.trimmed(), QString::number(rider->dorsal));
    }
}

}

printing::Listing listingOf(
    RiderListing which, const ListingSource& list, Output output, const QString& name, const common::Folders& folders)
{
    namespace formats = printing::formats;
    const auto listing = [&](const QString& file, const QStringList& lines, const printing::ReportLook& look) {
        return printing::Listing{subjectOf(list), name, file, lines, look};
    };
    const auto registration = [&](ListVariant variant) {
        const bool isWide = list.view.team == 2; // club and sponsor
        return listing(triaFormatLlistat(list), registrationList(list, variant),
            {{isWide ? 8. : 9., 59, 12}, isWide ? 9. : 10., isWide ? formats::Formateix2 : formats::Formateix});
    };
    switch (which) {
    case RiderListing::registration:
        break;
    case RiderListing::federated:
        return registration(ListVariant::federated);
    case RiderListing::preRegistered:
        return registration(ListVariant::preRegistered);
    case RiderListing::uciPoints:
        return registration(ListVariant::uciPoints);
    case RiderListing::sizeAndPaid:
        return registration(ListVariant::sizeAndPaid);
    case RiderListing::scoring:
        return registration(ListVariant::scoring);
    case RiderListing::compact:
        return listing("inscripcio_comprimida.txt", compactList(list, output),
            {.print = {9, 65, 12},
                .document = output == Output::document ? formats::FormateixInsDos : formats::FormateixInsComp});
    case RiderListing::byTeams:
        return listing("Incripcio-Equips.txt", printing::inscripcioEquips(ridersByTeam(list)),
            {.print = {10, 59}, .document = formats::trescolumnesEquips});
    case RiderListing::byTeamsWithDirectors:
        return listing("Incripcio-UCI.txt", printing::inscripcioEquipsAmbDirector(ridersByTeam(list)), {{10, 59}});
    case RiderListing::transponders:
        return listing("Inscripció-Transporters.txt", registrationList(list, ListVariant::transponders), {{10, 61}});
    case RiderListing::categories:
        return listing("Llistat_Categories.txt", escriuLlistatCategories(list), {{9, 59}});
    case RiderListing::uciNames:
        return listing(platform::joined(folders.dades, "comparacioUCI.txt"), llistatPuntsUCI(list), {});
    }
    return registration(ListVariant::plain);
}

bool isRegistrationList(RiderListing which)
{
    return which == RiderListing::registration
        || (which >= RiderListing::transponders && which <= RiderListing::scoring);
}

QString listingName(const QString& caption)
{
    static const QRegularExpression way(R"(^(ACCESS|Imp\S+|Edici\S+)\s+)");
    const QString name = QString(caption).remove(way);
    return name.left(1).toUpper() + name.mid(1);
}

SheetListing sheetOf(Printout which, const ListingSource& list, const QString& name)
{
    SheetListing sheet{{subjectOf(list), name, {}, {}, {{8, 59}}}, {}};
    QString& title = sheet.listing.subject.title;
    if (!list.filter.isEmpty())
        title += "   " + list.filter;
    else if (list.setting.isRace() && list.setting.record.isChallenge())
        title = list.setting.series.nomChallenge.trimmed() + " - " + list.setting.series.categoriaChallenge;
    else if (list.setting.isRace())
        title += " - " + list.setting.record.categoriaCursa;
    // The other menus print lists of the same names.
    QString& fileName = sheet.listing.subject.fileName;
    fileName = (fileName.isEmpty() ? title : fileName) + " - ACCESS";

    QStringList& lines = sheet.listing.lines;
    switch (which) {
    case Printout::registration:
        lines = registrationList(list);
        break;
    case Printout::compact:
        lines = compactList(list, Output::print);
        break;
    case Printout::byTeams:
        lines = printing::inscripcioEquips(ridersByTeam(list));
        break;
    case Printout::bibGrid:
        lines = bibGrid(list);
        sheet.listing.look.print.fontSize = 10;
        break;
    case Printout::signatures:
    case Printout::signaturesWithBarCodes:
        addSignatures(sheet, list, which == Printout::signaturesWithBarCodes);
    }
    return sheet;
}

}
