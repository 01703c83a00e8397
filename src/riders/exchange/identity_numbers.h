#pragma once
#include "racedata/entries/paired_riders.h"
#include "riders/exchange/import.h"
#include "riders/texts.h"

#include <QHash>
#include <QSet>

#include <algorithm>

namespace riders::imports {

/// The ids of a table's riders by their identity numbers.
inline racedata::IdentityIndex rowsByIdentity(const platform::Database& database, const QString& table)
{
    racedata::IdentityIndex riders;
    database.each("SELECT id,DNI FROM " + platform::quotedName(table), {},
        [&](const platform::Row& row) { riders.add(row.text(1), row.number(0)); });
    return riders;
}

/// Those of the table, whoever its list shows, and of the lines read so far; the letter at the end may be missing.
/// Riders who bring none get one that nobody has.
class IdentityNumbers {
public:
    IdentityNumbers(const platform::Database& database, const QString& table)
    {
        static const auto columns = racedata::columnsNamed<racedata::Rider>(
            {"numCursa", "DNI", "llicencia", "codiUCI", "cognom1", "cognom2", "nom"});
        racedata::Rider rider;
        database.each(racedata::selectStatement(table, columns), {}, [&](const platform::Row& row) {
            racedata::takeRow(row, columns, rider);
            take(rider);
        });
    }
    explicit IdentityNumbers(const Import& intake)
        : IdentityNumbers(intake.transaction.database(), intake.table)
    {
    }

    bool has(const QString& DNI) const { return !taken_.of(DNI).isEmpty(); }
    /// Riders of this table may still come, and have their numbers already.
    void reserveThoseOf(const platform::Database& database, const QString& table)
    {
        database.each("SELECT DNI FROM " + platform::quotedName(table), {},
            [this](const platform::Row& row) { reserved_.insert(row.text(0)); });
    }

    /// Two riders with one number or licence are stored, but the operator reads it: what finds one by it finds both.
    /// Those with one name and birth date are probably one, whose number only one of his lines has. Who rides in
    /// several races of an event stands there once for each.
    Import::Refusal add(racedata::Rider& rider, Import& intake, const ImportLine& line)
    {
        if (const Import::Refusal refusal = intake.add(rider); !refusal.isEmpty())
            return refusal;
        if (has(rider.DNI, rider.numCursa))
            intake.remark(line, text::lineRepeatsIdentity.with(rider.DNI));
        else if (rider.numCursa == 0 && repeats(licences_, licenceOf(rider)))
            intake.remark(line, text::lineRepeatsLicence.with(rider.llicencia));
        else if (rider.numCursa == 0 && repeats(births_, birthOf(rider)))
            intake.remark(line, text::lineRepeatsBirth);
        take(rider);
        return {};
    }

    /// Nobody enters a track event without one.
    QString placeholderFor(const racedata::Rider& rider)
    {
        using racedata::makeshiftIdentity;
        QString number = rider.dorsal == 0 ? makeshiftIdentity(next_)
            : rider.codiUCI.isEmpty()      ? makeshiftIdentity(rider.dorsal)
                                           : rider.codiUCI;
        while (has(number) || reserved_.contains(number))
            number = makeshiftIdentity(++next_);
        return number;
    }

    /// For who comes from another list with a number that somebody here has already.
    void renew(racedata::Rider& rider)
    {
        racedata::renewMakeshift(rider, [this](const QString& number) { return has(number); });
        taken_.add(rider.DNI, rider.id);
    }

private:
    static QString licenceOf(const racedata::Rider& rider) { return rider.llicencia.trimmed().toUpper(); }
    static QString birthOf(const racedata::Rider& rider)
    {
        return racedata::yearOfBirth(rider.codiUCI).isEmpty() ? QString()
                                                              : racedata::fullNameKey(rider) + u'\t' + rider.codiUCI;
    }

    static bool repeats(const QSet<QString>& known, const QString& key)
    {
        return !key.isEmpty() && known.contains(key);
    }

    void take(const racedata::Rider& rider)
    {
        taken_.add(rider.DNI, rider.id);
        races_.insert(rider.id, rider.numCursa);
        licences_.insert(licenceOf(rider));
        births_.insert(birthOf(rider));
    }

    /// In that race, or with 0 in any.
    bool has(const QString& DNI, int race) const
    {
        return std::ranges::any_of(taken_.of(DNI), [&](int id) { return race == 0 || races_.value(id) == race; });
    }

    racedata::IdentityIndex taken_;
    QHash<int, int> races_; ///< of their ids
    QSet<QString> licences_;
    QSet<QString> births_; ///< with their names
    QSet<QString> reserved_;
    int next_ = racedata::highestBib + 1;
};

}
