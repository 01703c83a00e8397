#pragma once
#include "platform/text/text.h"

#include <array>
#include <vector>

/// Who rides a round and how: the eight formats of a sprint as tables, and the rounds that the official lays out.
namespace track {

/// The number of a round and a letter for its kind: "3R".
struct RoundCode {
    enum class Kind : char16_t {
        matches = u'A',
        finals = u'F',
        repechage = u'R', ///< also other heats from a range of the ranking
        placing = u'X', ///< heats for places; in a keirin the semifinals and the final
        keirin = u'Z',
    };
    int number = 0; ///< from 1
    Kind kind = Kind::matches;

    static RoundCode parse(const QString& text);
    QString text() const { return QString::number(number) + QChar(char16_t(kind)); }
};

/// The order in which the seeds go to the heats.
enum class Fill {
    byRows, ///< 1 3 5 and 2 4 6
    zigzag, ///< 1 4 5 and 2 3 6
    inOrder, ///< 1 2 3 and 4 5 6
};

struct Heats {
    int count = 0;
    int size = 0; ///< riders in each
    int first = 1; ///< position in the ranking of the best rider who takes part
    Fill fill = Fill::byRows;

    /// "2037": two heats of three from position 7.
    QString text() const;
    static Heats parse(const QString& text);
};

struct RoundPlan {
    RoundCode code;
    QString title;
    int matches = 0; ///< none in a round of heats
    Heats heats = {};
    QString composicioSeries = {}; ///< as the files name the layout
};

struct Format {
    struct Step {
        const char* code;
        platform::Text title;
        int matches;
        const char* composicioSeries = ""; ///< empty: that of the round before
        Heats heats = {};
    };
    platform::Text caption;
    int riders; ///< at least
    std::vector<Step> rounds;

    /// From 1.
    RoundPlan round(int number) const;
    /// A direct final is seeded by the marks that the riders have; all other formats begin without marks.
    bool isDirectFinal() const { return rounds.size() == 1; }
};

/// Format n stands at n - 1.
const std::array<Format, 8>& formats();
inline constexpr int qualifyingFormat = 1; ///< in a pursuit this number stands for the timed pairs of all riders
inline constexpr int federationFormat = 4; ///< also what keirins and special series are stored as
inline constexpr int finalsFormat = 7;

RoundPlan qualifyingPlan(int riders);
/// One heat in the place of the federation format's first two rounds.
RoundPlan specialPlan(int first, int riders);

/// The numbers are those of the files.
enum class KeirinPhase { normal, semifinal, final, repechage };
/// " (FINALES)", behind the name of a round; empty for a normal one.
QString wordsOf(KeirinPhase phase);
RoundPlan keirinPlan(int number, KeirinPhase phase, Heats heats);

}
