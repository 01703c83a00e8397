#pragma once
#include "common/category_set.h"
#include "platform/database.h"

namespace racedata {

/// Which rows a statement is about, with the values of its marks.
struct Condition {
    QString text;
    platform::Values values;

    /// Riders of these categories; none stand for all riders.
    static Condition categories(const common::CategorySet& categories);
    static Condition equal(const QString& column, const platform::Value& value);

    Condition and_(const QString& more, const platform::Values& moreValues = {}) const;
    /// " WHERE ..." or nothing.
    QString where() const;
};

}
