#include "riders/exchange/import.h"

#include "common/values/names.h"
#include "racedata/clubs/same_club.h"
#include "racedata/entries/tidied.h"
#include "racedata/entries/transponders.h"
#include "racedata/masters/differences.h"
#include "racedata/masters/ranking_points.h"
#include "riders/change_of_riders.h"
#include "riders/entry/entry_fields.h"
#include "riders/kind_rules.h"
#include "riders/texts.h"

#include <algorithm>

namespace riders {

using racedata::Rider;

namespace {

bool isGarbled(const QString& text)
{
    for (const char16_t *sign = QStringView(text).utf16(), *end = sign + text.size(); sign != end; ++sign)
        if (*sign < u' ' && *sign != u'\t')
            return true;
    return false;
}

/// All that any format fills; the others keep their defaults.
const racedata::Columns<Rider>& addedColumns()
{
    static const auto columns = racedata::columnsNamed<Rider>({"retirat", "copa", "orden", "dorsal", "nom", "cognom1",
        "cognom2", "categoria", "nacio", "llicencia", "DNI", "codiUCI", "abrClub", "club", "publicitat", "clas1",
        "clas2", "clas3", "clas4", "fecha", "nTransponder", "nCurtTransponder", "federado", "competicion",
        "preinscrito", "federacio", "eMail", "mobil", "caducitat", "sexe", "talla", "pagat", "puntsUCI", "puntsUCIM",
        "puntsTORV", "puntsVK", "llocsUCI", "llocsUCIM", "numCursa", "idOCI", "codiPagament", "tarvenca", "difTemps"});
    return columns;
}

}

Import::Import(platform::Transaction& into, const ImportTarget& list, const ImportLines& all, platform::Reached reached)
    : transaction(into)
    , target(list)
    , table(list.table)
    , lines(all)
    , reached_(std::move(reached))
    , insert_(insertStatement(list.table, addedColumns()))
{
}

void Import::each(const std::function<Refusal(const ImportLine&)>& take, size_t headings)
{
    for (size_t i = headings; i < lines.size() && !stopped_; ++i) {
        const ImportLine& line = lines[i];
        line_ = &line;
        if (isGarbled(line.text))
            report_.leftOut.push_back({line.number, {}, text::lineIsGarbled});
        else if (line.text.contains(QChar::ReplacementCharacter))
            report_.leftOut.push_back({line.number, line.text, text::lettersAreDamaged});
        else if (const Refusal why = take(line); !why.isEmpty())
            report_.leftOut.push_back({line.number, line.text, why});
        else
            ++report_.taken;
        stopped_ = platform::isGivenUp(reached_, qint64(i) + 1, qint64(lines.size()));
    }
}

void Import::remark(const ImportLine& line, const QString& what)
{
    report_.remarks.push_back({line.number, line.text, what});
}

void Import::countChange(const Rider& before, const Rider& now)
{
    report_.changed += std::ranges::any_of(
        racedata::comparedColumns(), [&](const auto* column) { return racedata::differs(before, now, *column); });
}

Import::Refusal Import::add(Rider& rider)
{
    if (rider.nom.isEmpty() && rider.cognom1.isEmpty())
        return text::lineNamesNobody;
    if (rider.dorsal < 0 || rider.dorsal > racedata::highestBib)
        return text::lineHasWrongBib;
    completeFederated(rider);
    rider.retirat = racedata::Status::notArrived;
    rider.llocsUCI = rider.llocsUCIM = racedata::withoutPlace;
    if (rules::isRelay.holdsFor(target.rules.kind))
        rider.copa = rider.copa.toLower(); // people write the legs as the registration shows them, "A" to "D"
    remarkOnClub(rider.club);
    remarkOnLength(rider);
    tidy(rider, addedColumns());
    transaction.run(insert_, valuesOf(rider, addedColumns()));
    rider.id = int(transaction.lastId());
    if (rules::isRelay.holdsFor(target.rules.kind) && rider.dorsal > 0 && !isLeg(rider.copa))
        withoutLeg_.push_back(rider);
    return {};
}

void Import::giveLegs()
{
    for (const Rider& rider : withoutLeg_)
        racedata::posaCamp(transaction, target.table, "copa",
            racedata::freeLeg(racedata::ridersWithBib(transaction, target.table, rider.dorsal)),
            racedata::Condition::rider(rider.id));
}

void Import::remarkOnClub(const QString& club)
{
    QString& first = clubs_[racedata::clubKey(club)];
    if (first.isEmpty())
        first = club;
    else if (const QString name = common::titleKey(club);
             line_ && common::titleKey(first) != name && !std::exchange(isNamed_[name], true))
        remark(*line_, text::clubsAreOneNow.with(first, club, racedata::clubWidth));
}

void Import::remarkOnLength(const Rider& rider)
{
    static const auto columns = racedata::columnsNamed<Rider>({"DNI", "llicencia", "eMail", "mobil"});
    for (const auto* column : columns) {
        const QString value = racedata::withoutGroups((rider.*std::get<QString Rider::*>(column->member)).trimmed());
        if (line_ && value.size() > column->width)
            remark(*line_, text::valueIsTooLong.with(value, column->width));
    }
}

void Import::completeFederated(Rider& rider)
{
    if (!riders::completeFederated(rider))
        ++report_.takenAsFederated;
}

ImportLines ImportFormat::read(const QString& path) const
{
    return reader ? reader(path) : linesOf(foreignText(path), separator);
}

ImportReport runImport(const QString& path, const ImportFormat& format, const ImportLines& lines,
    const ImportTarget& target, const platform::Reached& reached)
{
    if (lines.empty())
        return {};
    platform::Database database(path);
    database.number("PRAGMA cache_spill=OFF"); // windows can read the file until the commit
    const platform::CheckedChanges agreed(database, target.check);
    platform::Transaction transaction(database);
    ChangeOfIdentities identities(transaction, format.changesIdentities ? target.elsewhere : OtherLists());
    ChangeOfRiders change(transaction, target.event);
    if (format.replaces && !database.isEmpty(target.table))
        racedata::buidaInscrits(transaction, target.table);
    if (format.soughtBy)
        transaction.run(
            "CREATE INDEX whileImporting ON " + platform::quotedName(target.table) + " (" + format.soughtBy + u')');

    Import intake(transaction, target, lines, reached);
    format.store(intake);
    if (intake.wasStopped())
        return {};
    intake.giveLegs();
    ImportReport report = intake.report();
    if (report.taken > 0) {
        transaction.run("DROP INDEX IF EXISTS whileImporting");
        racedata::actualitzaValidesaTransponders(transaction, target.table, target.day);
        report.toCheck = (QStringList(intake.toCheck) + change.follow()).join(u'\n').trimmed();
        identities.passOn();
        transaction.commit();
    }
    return report;
}

}
