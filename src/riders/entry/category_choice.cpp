#include "riders/entry/category_choice.h"

#include "racedata/categories/category_of_rider.h"
#include "riders/entry/uci_code.h"

namespace riders {

using racedata::isWomens;
using racedata::Rider;

void chooseCategory(Rider& rider, const QString& category)
{
    if (rider.categoria == category)
        return;
    rider.categoria = category;
    rider.sexe = isWomens(category) ? "F" : "M";
}

void proposeCategory(Rider& rider, const QString& category)
{
    const QString sex = rider.sexe;
    chooseCategory(rider, category);
    if (!sex.isEmpty())
        rider.sexe = sex;
}

QStringList preferably(const common::CategorySet& raced, const QStringList& categories)
{
    QStringList preferred = categories;
    preferred.removeIf([&](const QString& code) { return !raced.contains(code); });
    return preferred.isEmpty() ? categories : preferred;
}

QString firstOfSex(const QStringList& categories, const QString& sexe)
{
    const auto isOfSex = [&](const QString& category) { return sexe.isEmpty() || isWomens(category) == (sexe == "F"); };
    const auto first = std::ranges::find_if(categories, isOfSex);
    return first != categories.end() ? *first : categories.value(0);
}

bool isOfAge(const racedata::Category& category, int age)
{
    return category.Edad_Inicial <= age && age <= category.Edad_Final;
}

QString categoryOfAge(const std::vector<racedata::Category>& categories, const QString& codiUCI, int thisYear,
    const QString& sexe, const common::CategorySet& raced)
{
    const int age = thisYear - racedata::anyNaixement(codiUCI).value_or(0);
    QStringList ofAge;
    for (const auto& category : categories)
        if (isOfAge(category, age) && !(sexe == "M" && isWomens(category.categoria)))
            ofAge.append(category.categoria);
    return firstOfSex(preferably(raced, ofAge), sexe);
}

QString categoryByBirthYear(const std::vector<racedata::Category>& categories, const QString& codiUCI, int thisYear,
    const QString& sexe, const common::CategorySet& raced)
{
    const QString ofAge = categoryOfAge(categories, codiUCI, thisYear, sexe, raced);
    if (!ofAge.isEmpty())
        return ofAge;
    QStringList all;
    for (const auto& category : categories)
        all.append(category.categoria);
    return preferably(raced, all).value(0);
}

bool hasOutgrownCategory(const Rider& rider, const std::vector<racedata::Category>& categories, int season)
{
    const auto age = nationIn(rider.codiUCI) ? ageOf(rider.codiUCI, season) : std::nullopt; // a UCI-ID tells none
    const auto category = std::ranges::find(categories, rider.categoria, &racedata::Category::categoria);
    return age && category != categories.end() && category->Edad_Final > 0 && *age > category->Edad_Final;
}

std::optional<int> ageOf(const QString& codiUCI, int thisYear)
{
    constexpr int youngest = 5, oldest = 99;
    const auto born = racedata::anyNaixement(codiUCI);
    const int age = thisYear - born.value_or(0);
    return born && age >= youngest && age <= oldest ? std::optional(age) : std::nullopt;
}

}
