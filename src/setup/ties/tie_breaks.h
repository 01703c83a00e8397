#pragma once
#include "common/race/registre_cursa.h"
#include "common/race/team_rule.h"
#include "common/values/ordering.h"
#include "setup/race/race_offer.h"

#include <optional>

namespace setup {

/// The tie-break rules of a race, as `desempates.dat` in its folder holds them. The record of
/// the race holds the same orders, and by those it is ranked; the file also says which options
/// of the tie-break window they come from. The presets for new races are such files too.
struct TieBreaks {
    static constexpr int none = -1; ///< an option that the file doesn't name

    int opcioGeneral = none; ///< 0 to 3
    QString ordreGeneral;
    int tipusEquips = none; ///< 0 to 10: one less than the team rule
    QString ordreEquips;
    QString codiEquips;
    int modeEquips = 0;
    QString codiPassos; ///< two digits, see PassTieBreak
    QString ordreMuntanya;
    QString ordreMetesVolants;
    QString ordreSprintsEspecials;
    QString ordreInterVolta;
    QString ordreClasEspecial;
    QString ordreRegularitat;
    int senseClasEquips = 0;
    int puntuenMarcats = 0;
    int modeExequo = 0;

    /// Nothing when there is no such file. What a short one lacks is blank.
    static std::optional<TieBreaks> read(const QString& path);
    /// Whether the file had all its orders.
    bool isWhole() const { return opcioGeneral != none && !ordreGeneral.isEmpty() && !ordreRegularitat.isEmpty(); }
    void write(const QString& path) const;

    common::TeamRule teamRule() const { return common::TeamRule(tipusEquips + 1); }

    /// The orders, the team rule and what tied riders get; the two switches are the record's own.
    void storeIn(common::RegistreCursa& record) const;

    bool operator==(const TieBreaks&) const = default;
};

/// How riders with the same points of the passes are told apart.
struct PassTieBreak {
    bool perUltimPas = false; ///< the last pass with points decides, else the finish
    int llocs = 0; ///< compared before that: 1 first places, 2 also second, 3 also third ones

    static PassTieBreak parse(const QString& code);
    /// As a challenge's settings hold it, in one digit; nothing for any other character.
    static std::optional<PassTieBreak> ofSeries(const QString& digit);
    QString code() const;
    /// In a race's TieBreaks or its record: both have the orders under the same names.
    template <class Rules>
    void storeIn(Rules& rules) const;
    bool operator==(const PassTieBreak&) const = default;
};

QString tieBreakFile(const QString& folder);

/// One choice of the tie-break window.
struct OrderOption {
    platform::Text caption;
    QString ordre;
    bool offered = true; ///< a stored choice can be one that is no longer offered
};
/// The four of the general classification. `normativaVoltes` is the series' rule of the last kilometres.
std::vector<OrderOption> generalOptions(const Occasion& occasion, bool normativaVoltes);

/// One of the ways in which a race can rank its teams.
struct TeamKind {
    common::TeamRule rule;
    platform::Text caption;
    platform::Text detail;
    QString ordre;
    QString codi; ///< riders who count in classification 1 and 2
    bool offered = true;
};
/// All of them, in the order of the rules. `givesPoints`: its riders can bring them; those of stages and of series by
/// time can't.
std::vector<TeamKind> teamKinds(const Occasion& occasion, bool givesPoints = true);
TeamKind kindOf(common::TeamRule rule, const std::vector<TeamKind>& kinds);
/// A type or category that prescribes how teams are ranked says nothing of the other races.
bool offerTheSameTeamRules(const Occasion& one, const Occasion& other);

/// By what the riders are ranked: the race's order, or the one of its kind when the race has
/// none that names columns of the rider list only. `withOffsets`: some riders started later.
common::Ordering generalOrdering(const common::RegistreCursa& record, const Occasion& occasion, bool withOffsets);

}
