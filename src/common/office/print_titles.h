#pragma once
#include "common/office/title.h"

#include <QString>

#include <array>

namespace common {

/// The printed words of a race's language: column titles, headings, units.
/// The races print in six languages, whatever the edition.
class PrintTitles {
public:
    PrintTitles() = default;

    /// From "impresion General cursa.txt" in the language's folder; throws a Failure without it.
    /// What a file that is cut short lacks are the program's own titles.
    static PrintTitles read(const QString& folder);
    /// The path of that file when it is cut short; else empty.
    static QString damagedFile(const QString& folder);

    /// `titles[Title::bibColumn]`
    QString operator[](Title title) const;

    /// A line that begins with this title is printed so many points larger; 0 for ordinary lines.
    int headingSize(Title title) const;

    bool operator==(const PrintTitles&) const = default;

    static constexpr int most = 400;

private:
    std::array<QString, most + 1> titles_;
    std::array<int, most + 1> sizes_ = {};
};

}
