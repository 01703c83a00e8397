#pragma once
#include <QStringList>

#include <optional>

namespace sprints {

/// The bibs that are typed behind the last place of a sprint. They wait for the next one.
///
/// Nobody looks up while he types them, so a slip in the sprint is put right later, and then some change sides:
/// - Behind a bib too many the others were typed a place late. They move up into this sprint.
/// - One that stands alone and then takes the place of a refused bib was only typed again at once.
/// - Where bibs were left out, the first of the next sprint stand in their places, and give way to them.
class BibsBehind {
public:
    /// Stands among the bibs that wait for an Enter without a bib, which should have stored their sprint.
    inline static const QString storingEnter = QStringLiteral("\n");

    explicit BibsBehind(QStringList waiting = {}, QStringList places = {}, std::optional<size_t> leftOut = {});

    /// The places of the sprint as they are now, and the one from which on bibs may be left out.
    void type(const QString& figures, const QStringList& places, std::optional<size_t> leftOut = {});
    /// Enter; false when no bib was begun.
    bool end();
    void endSprint();
    /// Whoever goes back to the places begins the bib anew.
    void dropBegun();

    bool isBegun() const { return isBegun_; }

    // With the places of the sprint as they are now
    /// Bibs, and their `storingEnter`s.
    QStringList forNext(const QStringList& places) const;
    /// Typed here and in the sprint, and taken for one and the same entry.
    QStringList repeated(const QStringList& places) const;

private:
    QStringList givenWay(const QStringList& places) const;

    QStringList typed_;
    bool isBegun_ = false; ///< the last of them still lacks its Enter
    QStringList placesBefore_; ///< when the first of them was typed
    std::optional<size_t> leftOut_;
};

}
