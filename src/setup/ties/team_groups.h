#pragma once
#include "common/race/race.h"
#include "common/race/team_rule.h"
#include "common/values/category_set.h"
#include "setup/race/race_offer.h"

namespace setup {

/// How teams are ranked by groups of categories, as `clasEquips.txt` in the folder of the race
/// or of its challenge holds it. Of each group the first riders of a team score; what they got
/// is divided by the group's divisor.
struct TeamGroups {
    /// Which points of a rider count.
    enum class Points { none, scratch, category };
    struct Group {
        Points points = Points::none;
        int divisor = 1;
        int corredors = 1; ///< who score
        common::CategorySet categories;
        bool operator==(const Group&) const = default;
    };
    /// One of the two team classifications.
    struct Classification {
        std::vector<Group> grups;
        int minimInscrits = 3; ///< riders whom a team needs on the list to be ranked
        int puntuen = 3; ///< riders who must score
        bool operator==(const Classification&) const = default;
    };
    static constexpr int mostGroups = 12; ///< in both together

    Classification primera;
    std::optional<Classification> segona;
    QString nom; ///< of the saved set it comes from
    QString mode; ///< "Cursa": points of the race, "Chall": of the challenge, "temps", or none
    bool perPuntometre = false; ///< places are added up instead of points

    /// Nothing when there is no such file; a Failure when it holds more groups than there can be.
    static std::optional<TeamGroups> read(const QString& path);
    void write(const QString& path) const;

    bool operator==(const TeamGroups&) const = default;
};

QString teamGroupsFile(const common::Race& race);

/// The mode word for a race and its team rule.
QString teamGroupsMode(const common::RegistreCursa& record, common::TeamRule rule);

/// Sets of groups that are kept for other races, by name.
QStringList savedTeamGroups(const common::Installation& installation);
QString savedTeamGroupsFile(const common::Installation& installation, const QString& name);

inline const QString teamGroupsName = QStringLiteral("clasEquips.txt");

}
