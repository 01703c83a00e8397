#pragma once
#include "racedata/conditions.h"
#include "racedata/rider.h"

#include <QHash>

/// Riders' categories: by birth year, by regulation, and as reports spell them.
namespace racedata {

/// From a UCI code such as ESP19950131; nothing from one without a year, or from the number that stands in its place.
std::optional<int> anyNaixement(const QString& codiUCI);
/// In `year` or later; 0: whenever. Whoever has no birth year may be.
bool isBornFrom(int year, const Rider& rider);

/// Every rider of a category, or without one, gets another one; the number of riders.
int replaceCategory(platform::Transaction& transaction, const QString& table, const QString& from, const QString& to);

/// Riders of this category are women: "F-ELI", "O-FEM", "DONES".
bool isWomens(const QString& category);
/// So is whoever rides in a women's category, also after she was entered in another one, and as a man with it.
template <class AnyRider> // with `sexe` and `categoria`
bool isWoman(const AnyRider& rider)
{
    return rider.sexe == u'F' || isWomens(rider.categoria);
}
/// Who has no sex yet gets it from a women's category. The others tell none: women ride there too.
void takeSexFromCategory(Rider& rider);
/// For the ages of a men's category: "F-CAD" for "CADET". Empty where there is none.
QString womensCategoryBeside(const QString& category);

/// What people write for a category: its title in the database, or words such as "Júnior", "M40" or "Cadete fémina".
class CategoryNames {
public:
    explicit CategoryNames(const platform::Database& database);
    /// Any other text stays.
    QString codeOf(const QString& written) const;

private:
    QHash<QString, QString> codes_;
};

/// Those who were born in these years get the category.
struct AgeGroup {
    QString category;
    int firstYear;
    int lastYear;
    QString womensCategory = {}; ///< empty: women get the same one
};
/// `ids` are the riders that the list shows; the others keep their category. The number of riders.
int canviaCategoriaPerAnys(
    platform::Transaction& transaction, const QString& table, const std::vector<int>& ids, const AgeGroup& group);

/// "young" up to the juniors, or "master"; nobody is soon the other. Empty for categories between them.
QString ageGroupOf(const QString& category);

/// As reports spell it: "JUNIO" as "JUNIOR". Other codes stay.
QString nomCategoria(const QString& code);

}
