#include "riders/exchange/sheet_categories.h"

#include "common/values/names.h"
#include "racedata/entries/tidied.h"
#include "riders/entry/category_choice.h"
#include "riders/exchange/rider_lines.h"
#include "riders/texts.h"

#include <utility>

namespace riders::imports {

using racedata::fillIn;
using racedata::Rider;

namespace {

/// Riders of this category ride in the race, or in one of the event.
bool isAdmitted(const QString& category, const EntryOffer& offer)
{
    return (offer.raced.isEmpty() || offer.raced.contains(category))
        && std::ranges::count(offer.categories, category, &racedata::Category::categoria) > 0;
}

/// Of whom neither his category nor his age is known. Not every event admits elite riders.
QString usualCategory(const EntryOffer& offer, const QString& sexe)
{
    const QString elite = sexe == u'F' ? "F-ELI" : "ELITE";
    const QString first = isAdmitted(elite, offer) ? elite : offer.firstCategory({}, sexe);
    return first.isEmpty() ? elite : first;
}

/// Whose sex is not known rides among the men, unless only women ride.
bool isWoman(const Rider& rider, const EntryOffer& offer)
{
    return rider.sexe == u'F' || (rider.sexe != u'M' && offer.onlyWomenRide());
}

/// Sheets that tell the sex beside the category have "Cadete" for girls, too. True when she goes to the women's one,
/// which not every event admits.
bool joinsWomen(Rider& rider, const EntryOffer& offer)
{
    const QString womens = isWoman(rider, offer) ? racedata::womensCategoryBeside(rider.categoria) : QString();
    if (womens.isEmpty() || !isAdmitted(womens, offer))
        return false;
    rider.categoria = womens;
    return true;
}

}

bool takeCategory(Rider& rider, const EntryOffer& offer)
{
    auto riding = offer.categories;
    std::erase_if(riding, [&](const auto& category) { return !isAdmitted(category.categoria, offer); });
    const QString sex = isWoman(rider, offer) ? "F" : "M";
    fillIn(rider.categoria, categoryOfAge(riding, rider.codiUCI, offer.season, sex));
    const bool isKnown = !rider.categoria.isEmpty();
    fillIn(rider.categoria, usualCategory(offer, sex));
    return isKnown;
}

SheetCategories::SheetCategories(const Import& intake, const LicenceHolders& holders, bool areTold)
    : offer_(intake.target.offer)
    , names_(intake.transaction)
    , all_(racedata::categoriesOpenTo(intake.transaction, {}))
    , holders_(holders)
    , isAnyKnown_(areTold)
{
}

SheetCategories::Given SheetCategories::giveTo(Rider& rider) const
{
    const bool isWritten = !common::titleKey(rider.categoria).isEmpty(); // "-" and "?" say nothing
    rider.categoria = isWritten ? names_.codeOf(rider.categoria) : QString();
    const auto holder = holders_.complete(rider);
    if (holder && !isWritten) {
        rider.categoria = holder->categoria;
        if (hasOutgrownCategory(rider, all_, offer_.season))
            rider.categoria.clear();
    }
    if (joinsWomen(rider, offer_))
        return {Doubt::isWomanOfMens};
    if (isWritten || isAdmitted(rider.categoria, offer_))
        return {};

    const QString notRiding = std::exchange(rider.categoria, {});
    Rider woman = rider;
    woman.sexe = "F";
    if (!takeCategory(rider, offer_)) {
        if (ageOf(rider.codiUCI, offer_.season))
            return {Doubt::hasNoCategoryHere, text::enteredInOtherAge.with(rider.categoria)};
        if (!notRiding.isEmpty())
            return {Doubt::hasNoCategoryHere, text::enteredInOtherCategory.with(notRiding, rider.categoria)};
        return {Doubt::isUnknown, text::enteredWithoutCategory.with(rider.categoria)};
    }
    if (!notRiding.isEmpty())
        return {Doubt::isOfOtherCategory};
    takeCategory(woman, offer_);
    return {!holder && rider.sexe != u'M' && rider.categoria != woman.categoria ? Doubt::mayBeWoman : Doubt::none};
}

void SheetCategories::note(const ImportLine& line, const Given& category)
{
    isAnyKnown_ = isAnyKnown_ || category.doubt != Doubt::isUnknown;
    if (category.doubt != Doubt::none)
        remarks_[category.doubt].emplace_back(line, category.remark);
}

void SheetCategories::tell(Import& intake) const
{
    static const std::map<Doubt, platform::Text> counts = {{Doubt::isWomanOfMens, text::womenOfMensCategories},
        {Doubt::isOfOtherCategory, text::ridersOfOtherCategories}, {Doubt::mayBeWoman, text::ridersOfUnknownSex}};
    for (const auto& [doubt, riders] : remarks_) {
        if (const auto count = counts.find(doubt); count != counts.end())
            intake.remark(intake.lines.front(), count->second.with(int(riders.size())));
        else if (doubt != Doubt::isUnknown || isAnyKnown_) // else all of them ride there, which was said before
            for (const auto& [line, remark] : riders)
                intake.remark(line, remark);
    }
}

}
