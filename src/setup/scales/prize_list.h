#pragma once
#include "common/race/race.h"
#include "common/values/category_set.h"
#include "setup/scales/scale.h"

namespace setup {

/// One prize table of a race: whom it pays. How much lies in the scale of its name.
struct PrizeTable {
    QString nom;
    common::CategorySet categories; ///< none: not limited to categories

    /// Named by its categories: "(CADET_INFAN)".
    static PrizeTable of(const common::CategorySet& categories);
    /// In either edition.
    bool isCalled(const platform::Text& name) const;
    /// Those that an official chooses.
    bool hasChosenCategories() const;
    QString scaleFile(const QString& folder) const;
    /// The year of birth from which it pays, where it is for the first-years of its category; 0: whatever their age.
    int bornFrom(int season) const;
    /// It pays a classification of the race by points, or that of marked riders.
    bool isOfPointsOrMarks(const common::RegistreCursa& record) const;
    bool operator==(const PrizeTable&) const = default;
};

/// The tables that a race pays, as `Reparto Premios.dat` in its folder holds them.
struct PrizeList {
    static constexpr qsizetype most = 30;
    std::vector<PrizeTable> taules;

    /// Nothing when there is no such file, or an empty one.
    static std::optional<PrizeList> read(const QString& folder);
    void write(const QString& folder) const;

    /// The tables that every race of this kind begins with.
    static PrizeList usual(common::RaceCategory category);
    /// Brings the tables of the special classifications, at the end, into line with those of the race.
    void adaptTo(const common::RegistreCursa& record);
    /// Takes the groups of categories that this kind of race begins with, in place of others that pay nothing.
    void adaptTo(common::RaceCategory category, const QString& folder);

    bool operator==(const PrizeList&) const = default;
};

/// The race's list as it is now. As long as no amount is entered it is the usual one; then the tables that pay stay.
PrizeList refreshPrizeList(const common::Race& race);
/// The same for settings that are not stored yet.
PrizeList refreshPrizeList(const common::Race& race, const common::RegistreCursa& settings);

/// Gives a table of the list another name and other categories, once its scale is stored under that name. The former
/// scale goes, or it would pay the next table that is called so.
void replaceTable(const QString& folder, const PrizeTable& former, const PrizeTable& table);

/// Nothing is paid by the table any more. Its scale stays for the day when it is listed again.
void removeTable(const QString& folder, const QString& name);

/// A classification that gets another name keeps its prizes, unless another table that pays is called so: then it has
/// those. The names are those of all classifications: one that another of them had or has is not new.
void renameTables(const QString& folder, const QStringList& former, const QStringList& names);

/// Allowances beside the prizes: how many riders or teams get how much.
struct Allowances {
    struct Each {
        double places = 0;
        double amount = 0;
        bool operator==(const Each&) const = default;
    };
    std::array<Each, 2> corredors; ///< for those classified, for those on the list
    /// For the teams of a challenge: the fund, then twice its share and the share of races to ride.
    std::array<QString, 5> equips;

    static Allowances read(const QString& folder);
    void writeRiders(const QString& folder) const;
    void writeTeams(const QString& folder) const;
    bool operator==(const Allowances&) const = default;
};

/// What one table pays.
double totalOf(const QString& folder, const PrizeTable& table);
/// All the prize money in a folder, allowances included.
double calculaTotalPremis(const QString& folder);
/// Schools events and kids' cups have prizes for teams only, and allowances.
bool paysPlacesOfRiders(common::RaceCategory category);
/// Prizes that were entered for the places of riders, where a race of this category pays none.
QStringList prizesNotPaid(const QString& folder, common::RaceCategory category);

/// Names that are the same in both languages and have allowances beside their scale.
inline const QString generalIndividual = "General Individual";
inline const QString equips = "Equipos";

}
