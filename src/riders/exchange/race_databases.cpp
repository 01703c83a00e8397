// The lists of other races, as their databases hold them.
#include "capture/texts.h"
#include "common/race/race_folder.h"
#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/text/in_lines.h"
#include "platform/texts.h"
#include "racedata/bibs/pass_bibs.h"
#include "racedata/categories/category_of_rider.h"
#include "racedata/clubs/timed_clubs.h"
#include "racedata/timing/start_offsets.h"
#include "riders/entry/category_choice.h"
#include "riders/exchange/copied_folder.h"
#include "riders/exchange/identity_numbers.h"
#include "riders/exchange/rider_files.h"
#include "riders/exchange/rider_lines.h"
#include "riders/texts.h"

namespace riders::imports {

using racedata::Rider;
using Refusal = Import::Refusal;

namespace {

/// What a rider takes along into another race.
const QStringList entryFields
    = {"dorsal", "cognom1", "cognom2", "nom", "DNI", "copa", "categoria", "nacio", "llicencia", "codiUCI", "club",
        "abrClub", "publicitat", "clas1", "clas2", "clas3", "clas4", "fecha", "nTransponder", "nCurtTransponder",
        "federado", "competicion", "preinscrito", "federacio", "eMail", "mobil", "caducitat", "sexe", "talla", "pagat",
        "puntsUCI", "puntsUCIM", "puntsTORV", "puntsVK", "numCursa", "idOCI", "codiPagament"};
const QStringList databaseFields = entryFields + QStringList{"orden", "difTemps", "retirat", "etapaRet"};

/// Behind the fields stand the folder of the race and its day, if that tells it.
ImportLines readDatabase(const QString& path)
{
    const platform::Database database(path, platform::Database::Mode::readOnly);
    const QStringList there = database.columns(tables::riders);
    if (there.isEmpty())
        throw platform::Failure(text::databaseOfOtherKind.with(path));
    QStringList selected;
    for (const QString& column : databaseFields)
        selected.append(there.contains(column, Qt::CaseInsensitive) ? column : "''");
    const QString folder = platform::folderOf(path);
    const auto record = common::recordIn(folder);
    const QString day = record ? record->day().toString(Qt::ISODate) : QString();
    int number = 0;
    return database.read(
        "SELECT " + selected.join(u',') + " FROM master ORDER BY id", {}, [&](const platform::Row& row) {
            ImportLine line{++number, {}, {}};
            for (int place = 0; place < selected.size(); ++place)
                line.fields.append(row.text(place).trimmed());
            line.text = line.fields.mid(0, 5).join(u' ');
            line.fields << folder << day;
            return line;
        });
}

Rider databaseRider(const ImportLine& line)
{
    static const Form form = formOf(databaseFields);
    return riderOf(line, form);
}

/// As he comes into this race, whose groups may have starts of their own.
Rider entrant(const Import& intake, const ImportLine& line)
{
    Rider rider = databaseRider(line);
    if (intake.target.event.groupStarts.areSetUp())
        rider.difTemps.clear();
    return rider;
}

/// The day of the race in that list, if it is not the one of this race.
std::optional<QDate> otherDay(const Import& intake, const ImportLine& line)
{
    const QDate day = QDate::fromString(line.fields.last(), Qt::ISODate);
    return day.isValid() && day != intake.target.day ? std::optional(day) : std::nullopt;
}

/// What the other race does not know stays.
void keepWhereBlank(Rider& rider, const Rider& before, const racedata::Columns<Rider>& columns)
{
    static const Rider blank;
    for (const auto* column : columns)
        std::visit(
            [&](auto member) {
                if (rider.*member == blank.*member)
                    rider.*member = before.*member;
            },
            column->member);
}

/// What officials correct, and see on his back and on paper: "Dorsal: 332 -> 6; Club: C.C. MAS -> C.C. FONT"
QString corrections(const Rider& before, const Rider& rider)
{
    const std::tuple<platform::Text, QString, QString> fields[]
        = {{text::dorsal, QString::number(before.dorsal), QString::number(rider.dorsal)},
            {text::categoria, before.categoria, rider.categoria}, {text::club, before.club, rider.club}};
    QStringList changed;
    for (const auto& [caption, there, here] : fields)
        if (there != here)
            changed.append(QString("%1: %2 -> %3").arg(caption.caption(), there, here));
    return changed.join("; ");
}

enum class Merging {
    marks, ///< of those who are in the list
    newRace, ///< everybody enters as the other race has him
    sameRace, ///< what the other race does not know stays, and so do the results
};

/// Gives the riders of the list these columns as another race has them, and adds the others.
class RaceMerger {
public:
    RaceMerger(Import& intake, const QStringList& names, Merging how)
        : intake_(intake)
        , how_(how)
        , columns_(racedata::columnsNamed<Rider>(names))
        , pairs_(pairedWith(
              intake.transaction, intake.table, intake.lines, databaseRider, racedata::PairedRiders::Lists::ofTwoRaces))
        , identities_(intake)
    {
    }

    Refusal take(const ImportLine& line)
    {
        Rider rider = entrant(intake_, line);
        const auto row = pairs_.rowOf(line.number);
        const auto before = row ? racedata::findRider(intake_.transaction, intake_.table, *row) : std::nullopt;
        if (const auto day = otherDay(intake_, line); day && how_ == Merging::newRace)
            keepEntryOfTheDay(rider, before.value_or(Rider()), *day);
        if (const Refusal refusal = before ? Refusal() : whyNotAdded(line, rider); !refusal.isEmpty())
            return refusal;
        const bool bringsCategory = how_ != Merging::marks && (!before || before->categoria != rider.categoria);
        if (bringsCategory && hasOutgrownCategory(rider, intake_.target.offer.categories, intake_.target.offer.season))
            intake_.remark(line, text::categoryOutgrown.with(rider.categoria));
        const bool hasResult = how_ == Merging::sameRace && before && racedata::hasEndedAnotherRace(*before, rider);
        if (!before || (hasResult && before->dorsal != rider.dorsal))
            return add(rider);
        if (hasResult)
            intake_.remark(line, text::lineTakesResultAlong.with(rider.numCursa));
        update(line, *before, rider);
        return {};
    }

private:
    Refusal whyNotAdded(const ImportLine& line, const Rider& rider) const
    {
        // Who rides two races of a day stands in the list once for each.
        if (const int other = pairs_.sameRider(line.number);
            pairs_.rowOf(other) && databaseRider(intake_.lines[size_t(other) - 1]).numCursa == rider.numCursa)
            return text::lineRepeats.with(other);
        return how_ == Merging::marks ? QString(text::lineFindsNobody) : QString();
    }

    /// When he starts, and that he has registered and paid, held for that day.
    void keepEntryOfTheDay(Rider& rider, const Rider& here, QDate dayThere)
    {
        if (racedata::offsetOf(rider) != common::RaceTime() || rider.preinscrito == u'X' || rider.pagat == u'S')
            intake_.toCheck = text::entryOfOtherDay.with(dayThere.toString("dd/MM/yyyy"));
        for (const auto member : {&Rider::difTemps, &Rider::preinscrito, &Rider::pagat, &Rider::codiPagament})
            rider.*member = here.*member;
    }

    Refusal add(Rider rider)
    {
        identities_.renew(rider);
        return intake_.add(rider);
    }

    void update(const ImportLine& line, const Rider& before, Rider rider)
    {
        rider.id = before.id;
        keepNumbers(rider, before, {&Rider::llicencia, &Rider::codiUCI});
        keepLetters(rider, before);
        if (how_ == Merging::sameRace) {
            keepWhereBlank(rider, before, columns_);
            if (const QString changed = corrections(before, rider); !changed.isEmpty())
                intake_.remark(line, changed);
        }
        if (how_ != Merging::marks)
            intake_.completeFederated(rider);
        racedata::takeSexFromCategory(rider);
        changeRow(intake_.transaction, intake_.table, before, rider, columns_);
        if (how_ != Merging::marks && pairs_.bringsNumber(line.number))
            posaCamp(intake_.transaction, intake_.table, "DNI", rider.DNI, racedata::Condition::rider(rider.id));
    }

    Import& intake_;
    const Merging how_;
    const racedata::Columns<Rider> columns_;
    const racedata::PairedRiders pairs_;
    IdentityNumbers identities_;
};

void mergeRiders(Import& intake, const QStringList& names, Merging how)
{
    RaceMerger merger(intake, names, how);
    intake.each([&](const ImportLine& line) { return merger.take(line); });
}

QStringList mergedFields()
{
    QStringList names = entryFields;
    names.removeAll("DNI");
    return names;
}

void storeMergedRace(Import& intake)
{
    mergeRiders(intake, mergedFields(), Merging::sameRace);
}

void storeNewRace(Import& intake)
{
    backUp(intake);
    QStringList fields = mergedFields() << "orden";
    if (!intake.target.event.groupStarts.areSetUp())
        fields.append("difTemps");
    mergeRiders(intake, fields, Merging::newRace);
    racedata::inicialitzaResultats(intake.transaction, intake.table);
    racedata::forgetTimedClubs(intake.transaction);
    // The folder of an earlier race was copied for this one. A list of the same day may be read in again meanwhile.
    const ImportLine& first = intake.lines.front();
    if (!otherDay(intake, first))
        return;
    intake.toCheck = platform::inLines({intake.toCheck, racedata::emptyPasses(intake.transaction),
        removeFormerDay(intake.transaction, first.fields.at(first.fields.size() - 2))});
}

void storeSeriesMaster(Import& intake)
{
    const int status = int(databaseFields.indexOf("retirat")) + 1;
    IdentityNumbers identities(intake);
    intake.each([&](const ImportLine& line) {
        Rider rider = entrant(intake, line);
        identities.renew(rider);
        const Refusal why = intake.add(rider);
        // Who has left a stage race does not start again.
        if (why.isEmpty() && intake.target.resets.isStageRace)
            intake.transaction.run(
                "UPDATE master SET retirat=?,etapaRet=? WHERE id=?", {line.field(status), rider.etapaRet, rider.id});
        return why;
    });
    racedata::tornaNoArribats(intake.transaction, intake.table, intake.target.resets);
}

template <int number>
void storeMarks(Import& intake)
{
    mergeRiders(intake, {"clas" + QString::number(number)}, Merging::marks);
}

ImportFormat ofDatabase(void (*store)(Import&))
{
    return {.store = store,
        .filter = "ACCESS (*.mdb *.MDB)",
        .fileName = files::raceDatabase,
        .reader = readDatabase,
        .changesIdentities = true};
}

}

const ImportFormat otherRaceAsNew = ofDatabase(storeNewRace);
const ImportFormat otherRaceMerged = ofDatabase(storeMergedRace);
const ImportFormat seriesMaster{.store = storeSeriesMaster, .reader = readDatabase, .replaces = true};
const std::array<ImportFormat, 4> specialMarks
    = {ofDatabase(storeMarks<1>), ofDatabase(storeMarks<2>), ofDatabase(storeMarks<3>), ofDatabase(storeMarks<4>)};

}
