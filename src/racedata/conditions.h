#pragma once
#include "common/values/category_set.h"
#include "platform/tables/database.h"

namespace racedata {

/// Which rows a statement is about, with the values of its marks. An empty one means all rows.
struct Condition {
    QString text;
    platform::Values values;

    static Condition nobody() { return {"0", {}}; }
    /// Riders of these categories; none stand for all riders.
    static Condition categories(const common::CategorySet& categories);
    /// The column holds this very text, A to Z in capitals or not; an empty text reaches nobody.
    static Condition equal(const QString& column, const QString& text);
    /// Rows of this club or sponsor, by the rule of `sameClub`; an empty name reaches nobody.
    static Condition club(const QString& name);
    static Condition sponsor(const QString& name);
    static Condition contains(const QString& column, const QString& text);
    static Condition beginsWith(const QString& column, const QStringList& texts);
    static Condition rider(int id) { return {"id=?", {id}}; }
    static Condition riders(const QList<int>& ids);
    /// In time or not, as `hasCrossedTheLine` says of a rider.
    static Condition hasCrossedTheLine() { return {"retirat IN ('','F')", {}}; }
    static Condition hasWithdrawn() { return {"retirat='R'", {}}; }
    /// They count as withdrawn, too: see `Rider::didNotStart`.
    static Condition didNotStart() { return {"retirat='R' AND coalesce(IRM,'')='DNS'", {}}; }
    /// In that column of times; "99:99:99" is none.
    static Condition hasTime(const QString& column);

    Condition operator&&(const Condition& other) const;
    Condition operator||(const Condition& other) const;
    /// All other rows.
    Condition operator!() const;
    /// " WHERE ..." or nothing.
    QString where() const;
    /// The values for a statement that has marks of its own in front of the condition.
    platform::Values valuesBehind(platform::Values own) const;
};

int countRows(const platform::Database& database, const QString& table, const Condition& rows = {});

/// Sets one column of the riders; the number of rows.
int posaCamp(platform::Transaction& transaction, const QString& table, const QString& column,
    const platform::Value& value, const Condition& riders = {});

/// Deletes the riders; the number of rows.
int esborra(platform::Transaction& transaction, const QString& table, const Condition& riders);

}
