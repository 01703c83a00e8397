#include "riders/exchange/sheet_categories.h"

#include "racedata/entries/tidied.h"
#include "riders/entry/category_choice.h"
#include "riders/exchange/rider_lines.h"
#include "riders/texts.h"

#include <utility>

namespace riders::imports {

using racedata::fillIn;
using racedata::Rider;

namespace {

/// Sheets that tell the sex beside the category have "Cadete" for girls, too. True when she goes to the women's one,
/// which not every event admits.
bool joinsWomen(Rider& rider, const EntryOffer& offer)
{
    const QString womens = rider.sexe == u'F' ? racedata::womensCategoryBeside(rider.categoria) : QString();
    if (womens.isEmpty() || !isAdmitted(womens, offer))
        return false;
    rider.categoria = womens;
    return true;
}

/// That of his age. False when this is not known.
bool takeCategory(Rider& rider, const EntryOffer& offer)
{
    fillIn(rider.categoria, categoryOfAge(offer.categories, rider.codiUCI, offer.season, rider.sexe, offer.raced));
    const bool isKnown = !rider.categoria.isEmpty();
    fillIn(rider.categoria, usualCategory(offer, rider.sexe));
    return isKnown;
}

}

SheetCategories::SheetCategories(const Import& intake, bool areTold)
    : offer_(intake.target.offer)
    , names_(intake.transaction)
    , all_(racedata::categoriesOpenTo(intake.transaction, {}))
    , holders_(intake.target.masters)
    , isAnyKnown_(areTold)
{
}

SheetCategories::Given SheetCategories::giveTo(Rider& rider) const
{
    rider.categoria = names_.codeOf(rider.categoria);
    if (joinsWomen(rider, offer_))
        return {Doubt::isWomanOfMens};
    if (!rider.categoria.isEmpty())
        return {};
    if (const auto holder = holders_.namedIn(rider))
        return giveByMaster(rider, *holder);
    Rider woman = rider;
    woman.sexe = "F";
    if (!takeCategory(rider, offer_))
        return {Doubt::isUnknown, text::enteredWithoutCategory.with(rider.categoria)};
    takeCategory(woman, offer_);
    if (rider.sexe.isEmpty() && rider.categoria != woman.categoria)
        return {Doubt::mayBeWoman, text::enteredAsMan.with(rider.categoria)};
    return {};
}

/// As if he were entered by his number, unless he has outgrown the category that he has there.
SheetCategories::Given SheetCategories::giveByMaster(Rider& rider, const Rider& holder) const
{
    fillIn(rider.codiUCI, holder.codiUCI);
    fillIn(rider.sexe, racedata::isWomens(holder.categoria) ? "F" : holder.sexe);
    rider.categoria = holder.categoria;
    if (hasOutgrownCategory(rider, all_, offer_.season))
        rider.categoria.clear();
    if (isAdmitted(rider.categoria, offer_))
        return {};
    const QString notRiding = std::exchange(rider.categoria, {});
    const bool isOfAge = takeCategory(rider, offer_);
    if (!notRiding.isEmpty())
        return {Doubt::isNotOfMaster, text::enteredInOtherCategory.with(notRiding, rider.categoria)};
    return isOfAge ? Given() : Given{Doubt::isNotOfMaster, text::enteredWithoutCategory.with(rider.categoria)};
}

void SheetCategories::note(const ImportLine& line, const Given& category)
{
    isAnyKnown_ = isAnyKnown_ || category.doubt != Doubt::isUnknown;
    if (category.doubt != Doubt::none)
        remarks_[category.doubt].emplace_back(line, category.remark);
}

void SheetCategories::tell(Import& intake) const
{
    for (const auto& [doubt, riders] : remarks_) {
        if (doubt == Doubt::isWomanOfMens)
            intake.remark(intake.lines.front(), text::womenOfMensCategories.with(int(riders.size())));
        else if (doubt != Doubt::isUnknown || isAnyKnown_) // else all of them ride there, which was said before
            for (const auto& [line, remark] : riders)
                intake.remark(line, remark);
    }
}

}
