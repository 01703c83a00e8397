#pragma once
#include <QStringList>

#include <array>
#include <optional>
#include <vector>

namespace setup {

/// The scale of a race that names none. It is a file's name, and so the same in both editions.
inline const QString usualPointsScale = QStringLiteral("Punts per a Tascor");

/// What the places of a classification give: points (files `.pts`) or money (`.prm`).
struct Scale {
    /// Places behind the single ones that all give the same. `last` 0: down to the last place.
    struct Range {
        int first = 0; ///< 0: not in use, nor are those behind it
        int last = 0;
        double value = 0;
        bool operator==(const Range&) const = default;
    };
    /// Points for a team with at least so many riders on the list.
    struct BySize {
        int riders = 0;
        double points = 0;
        bool operator==(const BySize&) const = default;
    };
    static constexpr int mostPlaces = 110;

    std::vector<double> places;
    std::array<Range, 4> ranges;
    std::array<BySize, 4> bySize;
    double perClassificat = 0; ///< further points for each classified rider
    double perInscrit = 0; ///< for each one on the list
    /// Adds to every place; behind the single ones it goes on down to 1 point.
    std::optional<int> factor;

    /// Places count from 1.
    double of(int place) const;
    /// For a team of so many riders: the last threshold that it reaches.
    double ofSize(int riders) const;
    /// Where a range can begin: behind the one before it, the first behind the single places.
    /// 0 as long as those before it are not complete.
    int nextFirst(size_t range) const;
    /// What all places together give; open ranges count nothing.
    double total() const;

    enum class Layout { plain, prizes, challenge };

    /// Whatever the layout. Nothing when there is no such file.
    static std::optional<Scale> read(const QString& path);
    /// Throws a Failure, and writes nothing, when the factor doesn't suit the places.
    void write(const QString& path, Layout layout) const;

    bool operator==(const Scale&) const = default;

private:
    std::vector<double> withFactor() const;
};

/// The first of these files that lies in the folder; without any, the first. The two editions call some scales
/// by different names.
QString scaleFileIn(const QString& folder, const QStringList& names);

}
