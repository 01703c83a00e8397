#pragma once
#include "common/office/print_titles.h"

#include <QStringList>

#include <array>

/// What only people can tell of a race or series: who its commissaires were and what happened. "acta.txt" in its folder
/// keeps it.
namespace printing {

struct Official {
    QString name;
    QString identityNumber;

    bool isEmpty() const { return name.isEmpty() && identityNumber.isEmpty(); }
    bool operator==(const Official&) const = default;
};

struct Acta {
    QString incidents; ///< of any number of lines
    std::array<Official, 10> officials; ///< the president, then the commissaires

    /// Of a race or series; empty while nobody has written it.
    static Acta read(const QString& folder);
    void write(const QString& folder) const;
    /// As its file holds it.
    static Acta of(const QByteArray& bytes);
    QByteArray bytes() const;
    static QString pathIn(const QString& folder);

    bool operator==(const Acta&) const = default;
};

/// A series prints its official report under this name.
inline const QString seriesOfficialReport = QStringLiteral("Acta-Challenge.txt");

/// The end of the official report: incidents, commissaires, and room for the president's signature.
QStringList closingBlock(const Acta& acta, const common::PrintTitles& titles);

/// Its last page is for other classifications, and begins with their heading: where nobody is placed in one, it ends
/// before.
QStringList withoutEmptyPage(QStringList report);

/// The lines of an official report that ended with the block `before` and now ends with `now`.
QStringList withClosingBlock(QStringList report, const QStringList& before, const QStringList& now);

}
